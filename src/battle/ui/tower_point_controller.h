// A place on the map where a tower can stand.
#pragma once
#include "engine/scene/object.h"

class BaseTower;
class SpriteRenderer;

class TowerPointController : public Component {
  public:
    static void Describe(Type<TowerPointController>& t);
    Ref<BaseTower> myTower;  // the tower on it, or the preview of one
    bool isGiven = false;    // its tower stood there from the start, and nobody has paid for it
    Vec2 defaultRallyPoint;  // where the troops of a tower gather that is built here
    Ref<SpriteRenderer> myRenderer;
    Ref<SceneObject> chosen;  // shown while its ring is open
    // A tap on it or on its tower: opens the ring of what can be done here.
    void OnPressed();
    void SetVisible(bool visible);
    void OnWake() override;
};
