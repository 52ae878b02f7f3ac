/*
 * Leads the player to the shop and back, keeps buttons and scene objects in shape, and scrolls
 * lists to a wanted place. A question answered with yes ends in GoToShop, either directly or, from
 * a popup, once that popup has closed; WayBackTo then rebuilds the popup from its name and data.
 * The list helpers measure how far a row is from where it should be, turn that distance into a
 * share of the list's range, and hand it to ScrollTo. ScrollTo either glides over several frames
 * or, for an inactive list, jumps.
 */
#include "framework/scene/scene_utils.h"

#include "data/names/scene_names.h"
#include "engine/scene/world.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/buttons.h"

bool SceneUtils::IsSceneOpen(std::string_view nameScene) {
    return SSSceneManager::Instance().IsSceneInAnyStack(nameScene);
}

void SceneUtils::InviteToShop(std::string question, int sub, Callback<bool, int, int> decide) {
    // With `decide`, both yes and no are passed on, always with tab 0; without it a yes opens the
    // shop and a no does nothing.
    auto answer = [sub, decide](bool isSure) {
        if (decide)
            decide(isSure, 0, sub);
        else if (isSure)
            GoToShop(0, sub);
    };
    OutcomeSound::Refused();
    Popups::ShowQuestion(std::move(question), {nullptr, "InviteToShop", answer});
}

Callback<bool, int, int> SceneUtils::ShopBehind(SSController& popup, Data data) {
    auto decide = [&popup, data](bool isSure, int tab, int page) {
        if (!isSure) return;
        // Taken before Close, while the popup's name and its OnDeactivated can still be read. The
        // shop opens only from the callback of Close, so the popup is not left in front of it.
        const Action back = WayBackTo(popup, data);
        popup.Close(false, {nullptr, "shop", [tab, page, back] { GoToShop(tab, page, back); }});
    };
    return {&popup, "shop", decide};
}

Action SceneUtils::WayBackTo(const SSController& popup, Data data) {
    // Copies the name, the data and the callback and keeps no reference to the popup, since this
    // runs after the popup has closed. Handing `closed` on means that whoever waited for the first
    // popup to close is also told when the reopened one does.
    auto open = [name = popup.Object().name, data, closed = popup.OnDeactivated] {
        // He may have gone on into a battle.
        if (IsSceneOpen(SceneNameConstants::WORLD_MAP))
            SSSceneManager::Instance().PopUp(name, data, {}, closed);
    };
    return {nullptr, "back", open};
}

void SceneUtils::GoToShop(int index, int sub, Action Deactivated) {
    // An open shop is turned to the page and not added a second time. A negative tab counts as the
    // first one here.
    if (IsSceneOpen(SceneNameConstants::SHOP)) {
        SceneObject* scene = World::Instance().Find(SceneNameConstants::SHOP);
        if (auto* shop = scene ? scene->Get<ITabScreen>() : nullptr) shop->SelectTab(std::max(index, 0), sub);
        return;
    }
    SSSceneManager::Instance().AddScreen(
        SceneNameConstants::SHOP, std::vector{index, sub},
        {nullptr, "GoToShop", [](SSController&) { TimeManager::Instance().BeginCount(); }},
        {nullptr, "GoToShop", [Deactivated](SSController&) { Deactivated(); }});
}

void SceneUtils::SetStateButton(Selectable& btn, bool interactable) {
    btn.isInteractable = interactable;
    ButtonLook::Of(btn).Frame();
}
void SceneUtils::SetStateButton(Selectable& btn, bool interactable, Color colorText) {
    // Colours the labels first; the shorter form then sets the flag and refreshes the look.
    btn.Object().ForEach<Label>([=](Label& label) { label.color = colorText; }, true);
    SetStateButton(btn, interactable);
}

// Takes the last child each time, so those that remain keep their places. The loop relies on
// Destroy lowering ChildCount at once.
void GameObjectUtils::DestroyAllChildren(SceneObject& gameObject) {
    while (gameObject.ChildCount() > 0) gameObject.Child(gameObject.ChildCount() - 1).Destroy();
}

SceneObject& GameObjectUtils::AddChildren(const SceneObject& original, SceneObject& parent) {
    SceneObject& copy = original.Instantiate(parent);
    copy.SetScale({1, 1});
    copy.SetRotation(0);
    copy.SetPosition({});
    return copy;
}

SceneObject& GameObjectUtils::CreateGameObject(const SceneObject& original, SceneObject* parent) {
    return original.Instantiate(parent ? *parent : World::Instance().Root());
}

// Adds up the turns from the object to the top, where the missing parent counts as 0: a child
// turned by 30 in a parent turned by 45 gives 75.
static float WorldRotation(const SceneObject* object) {
    return object ? object->Rotation() + WorldRotation(object->Parent()) : 0;
}

void GameObjectUtils::SetPosAndRot(SceneObject& object, const SceneObject& go) {
    SetPosition(object, go);
    // SetRotation is relative to the parent, so the parent's own turn is taken off: to stand at 75
    // below a parent at 20, the object gets 55.
    object.SetRotation(WorldRotation(&go) - WorldRotation(object.Parent()));
}

void GameObjectUtils::DelayDisable(SceneObject& object, float delay) {
    object.SetActive(true);
    // Takes its values as parameters because a coroutine copies these into its own frame. Captures
    // would live in `wait`, which is gone when this method returns, long before the delay is over.
    auto wait = [](LifeRef<SceneObject> waiting, float seconds) -> Routine {
        co_await Seconds(seconds);
        // The object may have been destroyed during the wait.
        if (waiting) waiting->SetActive(false);
    };
    World::Instance().Start(wait(&object, delay));
}

void UiExtensions::SetStateCanvas(SceneObject& object, bool isEnable) {
    if (auto* canvas = object.Get<Canvas>()) canvas->SetEnabled(isEnable);
}

// ---- lists ----

static float& AxisOf(Vec2& vector, bool isVertical) { return isVertical ? vector.y : vector.x; }

// Goes a quarter of the remaining way each frame, so it starts fast and settles gently: from 0 to
// 1 it passes 0.25, 0.4375 and 0.578. Within 0.001 of the target, or when MAX_SCROLL_TIME_SEC is
// over, it lands exactly on it.
static Routine ScrollSmoothly(ScrollView* scroll, bool isVertical, float target) {
    const double end = World::Instance().RealTime() + ScrollExtensions::MAX_SCROLL_TIME_SEC;
    for (;;) {
        Vec2 place = scroll->NormalizedPosition();
        float& at = AxisOf(place, isVertical);
        at = std::abs(target - at) < 0.001f || World::Instance().RealTime() >= end
                 ? target
                 : at + (target - at) * 0.25f;
        scroll->SetNormalizedPosition(place);
        // An exact comparison is enough, since the last step assigns `target` itself.
        if (at == target) co_return;
        const float left = at;
        co_await NextFrame();
        // Reads the place again a frame later. If it is more than 0.01 from where this routine
        // left it, something else is moving the list, and the glide gives way instead of pulling
        // against it.
        Vec2 now = scroll->NormalizedPosition();
        if (std::abs(AxisOf(now, isVertical) - left) > 0.01f) co_return;
    }
}

static void ScrollTo(ScrollView& scroll, bool isVertical, float position) {
    // Ends the list's momentum and any earlier glide first, or two of them would pull the list to
    // different places.
    scroll.StopMoving();
    scroll.StopAll();
    if (scroll.IsActive()) {
        scroll.Start(ScrollSmoothly(&scroll, isVertical, Clamp01(position)));
        return;
    }
    // Its screen is only just coming back: nobody would see it glide.
    Vec2 place = scroll.NormalizedPosition();
    AxisOf(place, isVertical) = Clamp01(position);
    scroll.SetNormalizedPosition(place);
}

Rect ScrollExtensions::TransformBoundsTo(const SceneObject& source, const SceneObject& target) {
    // Goes from the source's own measure to the world and from there into the target's.
    return (target.Transform().Inverse() * source.Transform()).BoundsOf(source.LocalRect());
}

float ScrollExtensions::NormalizeScrollDistance(const ScrollView& scrollRect, bool isVertical,
                                                float distance) {
    if (!scrollRect.content) return 0;
    // The list can move only by what its scaled content exceeds the view. With content of 1000 in
    // a view of 400 the room is 600, and a distance of 150 becomes 0.25. Content that fits gives
    // 0, which also avoids a division by zero.
    Vec2 room = scrollRect.content->Size() * scrollRect.content->Scale() - scrollRect.Object().Size();
    return AxisOf(room, isVertical) > 0 ? distance / AxisOf(room, isVertical) : 0;
}

static void ScrollToCenter(ScrollView& scroll, const SceneObject& target, bool isVertical) {
    const SceneObject& view = scroll.Object();
    // The offset of the target's middle from the view's middle, in the view's measure. It is added
    // to the present place as a share of the room; ScrollTo cuts the sum to 0 to 1, so rows near
    // an end stop short of the middle.
    Vec2 away = ScrollExtensions::TransformBoundsTo(target, view).Center() - view.LocalRect().Center();
    const float way = ScrollExtensions::NormalizeScrollDistance(scroll, isVertical, AxisOf(away, isVertical));
    if (way == 0) return;
    Vec2 place = scroll.NormalizedPosition();
    ScrollTo(scroll, isVertical, AxisOf(place, isVertical) + way);
}

void ScrollExtensions::ScrollToCenterVertical(ScrollView& scrollRect, const SceneObject& target) {
    ScrollToCenter(scrollRect, target, true);
}
void ScrollExtensions::ScrollToCenterHorizontal(ScrollView& scrollRect, const SceneObject& target) {
    ScrollToCenter(scrollRect, target, false);
}
void ScrollExtensions::ShowWhole(const SceneObject& card) {
    ScrollView* scroll = card.GetInParents<ScrollView>();
    if (!scroll || !scroll->isHorizontal) return;
    const Grid* grid = scroll->content->Get<Grid>();
    // The list's own padding stays visible beside the card; without a grid 14 is kept free on both
    // sides.
    const float before = grid ? grid->padding.x : 14, after = grid ? grid->padding.w : 14;
    const Rect box = TransformBoundsTo(card, scroll->Object()), window = scroll->Object().LocalRect();
    // Positive if the card sticks out on the right, negative on the left, 0 if it is whole. In a
    // window from 0 to 400, a card from 350 to 450 with 14 after it gives 64. For a card wider
    // than the window both parts count, and equal overhangs cancel out.
    const float way =
        std::max(box.Right() + after - window.Right(), 0.0f) + std::min(box.x - before - window.x, 0.0f);
    if (std::abs(way) < 1) return;
    ScrollTo(*scroll, false, scroll->NormalizedPosition().x + NormalizeScrollDistance(*scroll, false, way));
}
void ScrollExtensions::WaitVerticalNormalizedPositionSmooth(ScrollView& scrollRect, float position) {
    ScrollTo(scrollRect, true, position);
}
void ScrollExtensions::ScrollToHorizontal(ScrollView& scrollRect, float position) {
    ScrollTo(scrollRect, false, position);
}
