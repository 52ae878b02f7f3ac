/*
 * Shows a ring where the first finger goes down outside a battle. TouchEffect finds the canvas,
 * takes an idle ring from its pool or copies the template, places it and switches it on. From then
 * on TouchRing runs by itself: it grows, fades and goes back inactive under the pool's object.
 * There is no list of free rings; a ring's own active flag tells whether it can be used again.
 */
#include "framework/widgets/touch_effect.h"

#include "engine/scene/world.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"

REGISTER_COMPONENT(TouchEffect);
REGISTER_COMPONENT(TouchRing);

void TouchEffect::Describe(Type<TouchEffect>& t) {
    t.Base<Component>();
    t.Field("effectTouch", &TouchEffect::effectTouch);
}

void TouchEffect::OnStart() {
    EventDispatcher::Instance().RegisterListener(EventID::ChangeScene,
                                                 {this, &TouchEffect::HandleChangeScene});
}
void TouchEffect::OnDestroy() {
    EventDispatcher::Instance().RemoveListener(EventID::ChangeScene, {this, &TouchEffect::HandleChangeScene});
}

void TouchEffect::HandleChangeScene(Referable*, const Data& data) { _currentScene = data.Get<std::string>(); }

// The topmost canvas of the scene.
Canvas* TouchEffect::GetParentEffect() const {
    Canvas* top = nullptr;
    if (SceneObject* root = SSSceneManager::Instance().GetRoot(_currentScene))
        root->ForEach<Canvas>(
            [&top](Canvas& canvas) {
                // Of two canvases with the same order, the one visited first stays on top.
                if (!top || canvas.order > top->order) top = &canvas;
            },
            true);
    return top;
}

void TouchEffect::Frame() {
    // In a battle a touch is an order, and its answer shows there.
    if (SSSceneManager::Instance().IsBattleActive()) return;
    for (const Touch& touch : Touches::All())
        if (touch.finger == 0 && touch.wentDown) ShowEffect(touch.position);
}

void TouchEffect::ShowEffect(Vec2 screen) {
    auto& tutorial = SSSceneManager::Instance().tutorialUi;
    // When the scene yields no canvas, the last one found is kept.
    if (Canvas* canvas = GetParentEffect()) _panelEffect = canvas;
    Canvas* panel = _panelEffect.Get();
    if (tutorial && tutorial->IsInTutorial())
        if (auto* own = tutorial->Object().GetInChildren<Canvas>()) panel = own;
    if (!panel || !effectTouch) return;
    SceneObject& effect = GetPoolEffect();
    effect.SetParent(panel->Object());
    effect.SetSiblingIndex(panel->Object().ChildCount() - 1);
    effect.SetPosition(panel->FromScreen(screen) - panel->Object().LocalRect().Center());
    // This is the ring's own SetParent: it moves nothing and only notes where Despawn has to put
    // the ring back.
    effect.Get<TouchRing>()->SetParent(Object());
    effect.SetActive(true);
}

SceneObject& TouchEffect::GetPoolEffect() {
    // References to destroyed rings must go first, for the loop below dereferences each one.
    std::erase_if(_poolEffect, [](const Ref<SceneObject>& effect) { return !effect; });
    for (const Ref<SceneObject>& effect : _poolEffect)
        if (!effect->IsSelfActive()) return *effect;
    std::unique_ptr<SceneObject> copy = effectTouch->Copy();
    copy->SetActive(false);
    SceneObject& made = Object().Adopt(std::move(copy));
    _poolEffect.push_back(&made);
    return made;
}

void TouchRing::Describe(Type<TouchRing>& t) {
    t.Base<Component>();
    t.Field("deathTimer", &TouchRing::deathTimer);
}

void TouchRing::OnEnable() {
    // A reused ring still holds the full time of its last run and would despawn at once without
    // this.
    timer = 0;
    Frame();
}

void TouchRing::Frame() {
    timer += World::Instance().DeltaTime();
    if (timer >= deathTimer) return Despawn();
    float way = timer / deathTimer;
    // Grows fast and then slows: at half the time the size is 0.35 + 0.65 * 0.75 = 0.8375, while
    // the alpha is 0.5.
    float size = 0.35f + 0.65f * (1 - (1 - way) * (1 - way));
    Object().SetScale({size, size});
    if (auto* image = Get<Image>()) image->color.a = 1 - way;
}

void TouchRing::Despawn() {
    if (!Object().IsSelfActive()) return;
    if (_parentPool) Object().SetParent(*_parentPool);
    Object().SetActive(false);
}

// Hidden together with its screen, it would stay there for good.
void TouchRing::OnDisable() {
    // A ring that ran its full time has timer at or above deathTimer and is kept for the pool.
    if (timer < deathTimer) Object().Destroy();
}
