// The pool of free visual objects, by kind and name: templates/VFX/KIND/NAME. Skills hang them onto their
// units and hand them back.
#pragma once
#include <deque>
#include <map>

#include "engine/scene/object.h"

class VfxSpawner : public Component {
  public:
    static VfxSpawner* Instance() { return instance.Get(); }
    // None, with a line in the log, when there is no such template.
    SceneObject* GetEffect(std::string_view type, std::string_view name, Vec2 position, float rotation = 0);
    // What is not of this pool is destroyed.
    void PushEffect(SceneObject* effect);
    void OnWake() override;

  private:
    static inline Ref<VfxSpawner> instance;
    std::map<std::string, std::deque<Ref<SceneObject>>, std::less<>> poolEffect;  // by the object's name
};
