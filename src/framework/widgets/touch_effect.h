// The small ring that shows where a finger touched a menu.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/core/data.h"

class TouchEffect : public Component {
  public:
    Ref<SceneObject> effectTouch;  // the template of one ring

    static void Describe(Type<TouchEffect>& t);
    void OnStart() override;
    void OnDestroy() override;
    void Frame() override;
    void ShowEffect(Vec2 screen);

  private:
    void HandleChangeScene(Referable* sender, const Data& data);
    Canvas* GetParentEffect() const;
    SceneObject& GetPoolEffect();

    std::vector<Ref<SceneObject>> _poolEffect;  // every ring made so far
    std::string _currentScene;
    Ref<Canvas> _panelEffect;
};

// On each ring: lets it grow and fade, and puts it back when its time is over.
class TouchRing : public Component {
  public:
    float deathTimer = 10;

    static void Describe(Type<TouchRing>& t);
    void SetParent(SceneObject& pool) { _parentPool = &pool; }
    void OnEnable() override;
    void OnDisable() override;
    void Frame() override;
    void Despawn();

  private:
    Ref<SceneObject> _parentPool;
    float timer = 0;
};
