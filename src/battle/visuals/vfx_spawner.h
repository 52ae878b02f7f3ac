// The pool of free visual objects, by kind and name: templates/VFX/KIND/NAME. Skills hang them onto their
// units and hand them back.
#pragma once
#include <map>

#include "engine/scene/object.h"

// How a template names one of them: "Tower/fire_ball".
struct VfxData {
    std::string effectType, effectName;
    bool operator==(const VfxData&) const = default;
};

template <>
struct Value<VfxData> final : PlainValue<VfxData> {
    std::string Name() const override { return "a template below VFX (Tower/fire_ball)"; }
    bool Read(VfxData& value, std::string_view text) const override;
    std::string Write(const VfxData& value) const override;
};

class VfxSpawner : public Component {
  public:
    static VfxSpawner* Instance() { return instance.Get(); }
    // None, with a line in the log, when there is no such template.
    SceneObject* TakeEffect(std::string_view type, std::string_view name, Vec2 position, float rotation = 0);
    // What is not of this pool is destroyed.
    void ReturnEffect(SceneObject* effect);
    void OnWake() override;

  private:
    static inline Ref<VfxSpawner> instance;
    std::map<std::string, std::vector<Ref<SceneObject>>, std::less<>> poolEffect;  // by the object's name
    std::string path;  // of the last request; its memory is kept
};
