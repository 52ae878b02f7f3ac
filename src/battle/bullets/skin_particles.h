// The sparks of a hero's shot or spell, which depend on the skin that the hero wears.
#pragma once
#include "engine/scene/object.h"

class ILoadEffect {
  public:
    virtual void SetData(int idSkin) = 0;
    virtual void SetData(int idSkin, std::string_view pathParticle) = 0;
};

// It loads its look once and keeps it for all later uses of its object.
class SkinParticles final : public Component, public ILoadEffect {
  public:
    static void Describe(Type<SkinParticles>& t);
    std::string _pathParticle;  // of a template; "{0}" becomes 1 for the skins 1 and 2, else 0
    void SetData(int idSkinHero) override;
    void SetData(int idSkinHero, std::string_view pathParticle) override;
    void OnDisable() override;

  private:
    bool _isParticle = false;
    Ref<SceneObject> _particle;
};

// A copy below `parent` of the template at `path`, with `number` in the place of its "{0}". None, with a line
// in the log, when there is no such template.
SceneObject* LoadSkinLook(std::string_view path, int number, SceneObject& parent);
