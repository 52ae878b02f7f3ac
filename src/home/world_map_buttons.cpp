/*
 * Fills the buttons around the map and keeps their locks, badges, times and places current. Rows
 * of data go in through SetData and Refresh; a tap goes back out through the WorldMapScene found
 * among the parents, so the doors, the offers and the folded menu have to sit below one. The
 * offers also reach into the map itself each frame and fade the flags that slide under them. The
 * folded menu closes when the map scrolls, and the player's name and flag follow an event while
 * they are enabled.
 */
#include "home/world_map_buttons.h"

#include "data/names/scene_names.h"
#include "framework/content/resource_paths.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/growing_list.h"
#include "home/daily_badges.h"
#include "home/world_map.h"
#include "player/base_user.h"

REGISTER_COMPONENT(WorldMapDoorUI);
REGISTER_COMPONENT(BundleButtonUi);
REGISTER_COMPONENT(WorldMapOffersUI);
REGISTER_COMPONENT(FoldedMenuUI);
REGISTER_COMPONENT(UserInfoUI);

// ---- doors ----

void WorldMapDoorUI::Describe(Type<WorldMapDoorUI>& t) {
    t.Base<Component>();
    t.Field("icon", &WorldMapDoorUI::icon);
    t.Field("label", &WorldMapDoorUI::label);
    t.Field("badge", &WorldMapDoorUI::badge);
    t.Field("lockGo", &WorldMapDoorUI::lockGo);
    t.Action("OnClickDoor", &WorldMapDoorUI::OnClickDoor);
}

void WorldMapDoorUI::SetData(const WorldMapDoor& row) {
    door = row;
    Object().name = door.button;
    icon->sprite = Sprite::Find(door.icon);
    label->SetText(std::string(door.text));
    // The kind has to be set before Refresh, which may switch the badge on.
    badge->Type = door.badge;
    Refresh();
}

void WorldMapDoorUI::Refresh() {
    // A row without mapToWin is never locked. With one, progress is asked anew at each call, so
    // after a win the lock stays until the next Refresh.
    const bool isLocked = door.mapToWin && !BaseUser::Instance().ProgressData.IsMapWon(door.mapToWin());
    Object().SetActive(!door.isShown || door.isShown());
    badge->Object().SetActive(door.badge != BadgeType::None && !isLocked);
    if (lockGo) lockGo->SetActive(isLocked);
}

void WorldMapDoorUI::OnClickDoor() {
    DailyBadges::MarkSeen(door.button);
    Object().GetInParents<WorldMapScene>()->Open(door);
}

// ---- offers ----

void BundleButtonUi::Describe(Type<BundleButtonUi>& t) {
    t.Base<BaseButtonUI>();
    t.Field("icon", &BundleButtonUi::icon);
    t.Field("nameLb", &BundleButtonUi::nameLb);
    t.Field("timeRemainUI", &BundleButtonUi::timeRemainUI);
    t.Field("badgeUI", &BundleButtonUi::badgeUI);
    t.Field("_formatType", &BundleButtonUi::_formatType);
    t.Field("_isCustomFormatTypeTime", &BundleButtonUi::_isCustomFormatTypeTime);
}

void BundleButtonUi::SetData(bool isActive, bool isActiveTimeRemain, int64_t timeRemain, int badgeCount,
                             Action tap, Action callbackEndTimeRemain) {
    SetActive(isActive);
    SetData(isActiveTimeRemain, timeRemain, badgeCount, std::move(tap), std::move(callbackEndTimeRemain));
}

void BundleButtonUi::SetData(bool isActiveTimeRemain, int64_t timeRemain, int badgeCount, Action tap,
                             Action callbackEndTimeRemain) {
    if (timeRemainUI) {
        timeRemainUI->Object().SetActive(isActiveTimeRemain);
        // Without a time to show, the clock is stopped too, so that a countdown from an earlier
        // state does not run on behind the hidden label.
        if (!isActiveTimeRemain)
            timeRemainUI->StopUpdateTimeRemain();
        else if (_isCustomFormatTypeTime)
            timeRemainUI->SetTimeRemain(timeRemain, _formatType, std::move(callbackEndTimeRemain));
        else
            timeRemainUI->SetTimeRemain(timeRemain, TimeRemainFormatType::HHMMSS);
    }
    SetBadge(badgeCount);
    callback = std::move(tap);
}

void BundleButtonUi::SetBadge(int count) {
    if (badgeUI) badgeUI->UpdateBadge(count > 0);
}

void BundleButtonUi::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    const Action tap = callback;  // a copy: it may refresh this button
    tap();
}

void WorldMapOffersUI::Describe(Type<WorldMapOffersUI>& t) {
    t.Base<Component>();
    t.Field("scroll", &WorldMapOffersUI::scroll);
    t.Field("more", &WorldMapOffersUI::more);
}

void WorldMapOffersUI::Refresh() {
    WorldMapScene* map = Object().GetInParents<WorldMapScene>();
    // The actions made here run long after Refresh has returned. They therefore hold map, offer
    // and this as copied pointers, and button as the component itself, not as a local of this
    // call.
    auto fill = [&](BundleButtonUi& button, const WorldMapOffer* offer) {
        button.Object().name = offer->button;
        button.icon->sprite = Sprite::Find(offer->icon);
        button.nameLb->SetText(std::string(offer->text));
        Action atEnd;
        if (offer->hidesAtEnd)
            atEnd = {&button, "end", [this, &button] { button.SetActive(false), Arrange(); }};
        const WorldMapOffer::State now = offer->state();
        // A hidden offer counts as having no time, whatever its state says, which also stops its
        // clock.
        button.SetData(now.isShown, now.isShown && now.hasTime, now.secondsLeft, now.badge,
                       {map, "tap",
                        [map, offer] {
                            offer->tap(*map);
                            DailyBadges::MarkSeen(offer->button);
                        }},
                       atEnd);
    };
    buttons = Fill<BundleButtonUi>(*scroll->content, FeatureRow<WorldMapOffer>::All(), fill);
    // Comes after the filling, since it places only the buttons that were just switched on.
    Arrange();
}

void WorldMapOffersUI::Frame() {
    if (Height() != height) Arrange();  // the phone was unfolded
    more->SetActive(scroll->IsEnabled() && scroll->NormalizedPosition().y > 0.1f);
    FadeFlagsBelow();
}

void WorldMapOffersUI::FadeFlagsBelow() const {
    constexpr float kFading = 40;
    const auto& flags = Object().GetInParents<WorldMapScene>()->listBtnMap;
    // Offers and flags may lie under different canvases. This carries a rectangle from the offers'
    // canvas into that of the flags, so the two can be compared. The canvas is taken from the
    // first flag, so there must be one.
    const Matrix toMap = flags.front()->Object().GetInParents<Canvas>()->FromWorld().Inverse() *
                         Object().GetInParents<Canvas>()->FromWorld();
    auto placeOf = [](const SceneObject& object) { return object.Transform().BoundsOf(object.LocalRect()); };
    const Rect list = placeOf(scroll->Object());
    std::vector<Rect> offers;
    for (const Ref<BundleButtonUi>& button : buttons) {
        if (!button->Object().IsSelfActive()) continue;
        const Rect sign = placeOf(button->Object());  // below it stand its name and its time
        // Cut to the list's window, so that an offer scrolled out of it fades nothing. What is
        // left of such a one has no height and is passed over below.
        offers.push_back(toMap.BoundsOf(Rect{sign.x - 25, sign.y - 40, 122, 126}.Intersect(list)));
    }
    for (const Ref<ButtonMapUI>& flag : flags) {
        const Rect place = placeOf(flag->Object());
        // How far the flag's left edge lies to the left of an offer's right edge, taking the
        // largest among the offers at its height. With an offer ending at 300 and a flag starting
        // at 290 it is 10, and alpha becomes 0.75. From 20 on the flag takes no touches, and from
        // 40 on it is invisible. It stays so further left, even past the offer.
        float below = 0;
        for (const Rect& offer : offers)
            if (offer.h > 0 && place.y < offer.Top() && place.Top() > offer.y)
                below = std::max(below, offer.Right() - place.x);
        auto& group = *flag->Object().Get<CanvasGroup>();
        group.alpha = 1 - Clamp01(below / kFading);
        group.catchesTouches = group.alpha > 0.5f;
    }
}

float WorldMapOffersUI::Height() const { return Object().GetInParents<Canvas>()->Object().Size().y; }

// With a height of 720, (720 - 204) / 129 gives 4 rows in sight. Eleven offers then need
// max(min(11, 4), 12 / 2) = 6 rows, and the list scrolls; five need max(4, 3) = 4, and it does
// not.
void WorldMapOffersUI::Arrange() {
    constexpr Vec2 kStep{126, 129};
    constexpr float kAroundList = 204;  // above it and below it
    height = Height();
    const int rowsInSight = static_cast<int>((height - kAroundList) / kStep.y);
    // The first child marks the first place. If it is itself a shown button it gets this same
    // place again, so the columns do not drift from call to call.
    const Vec2 first = scroll->content->Child(0).Position();
    std::vector<Ref<BundleButtonUi>> shown = buttons;
    std::erase_if(shown, [](const auto& button) { return !button->Object().IsSelfActive(); });
    const int count = static_cast<int>(shown.size()),
              rows = std::max(std::min(count, rowsInSight), (count + 1) / 2);
    // Two full columns are always in sight, however many follow them in pairs.
    for (int i = 0; i < count; ++i) {
        // With 4 rows in sight, offers 0 to 3 fill the left column and 4 to 7 the right one; 8 and
        // 9 then share row 4, and 10 starts row 5. The test also guards the division: with no row
        // in sight, nothing is divided by rowsInSight.
        const bool isInSight = i < 2 * rowsInSight;
        const int column = isInSight ? i / rowsInSight : i % 2, row = isInSight ? i % rowsInSight : i / 2;
        shown[static_cast<size_t>(i)]->Object().SetPosition(
            first + Vec2{static_cast<float>(column) * kStep.x, static_cast<float>(row) * -kStep.y});
    }
    // No larger than it has to be: beside it lies the map.
    const Vec2 size{(count > rowsInSight ? 2 : 1) * kStep.x + 12, static_cast<float>(rows) * kStep.y + 28};
    scroll->Object().SetSize({size.x, std::min(size.y, rowsInSight * kStep.y + 12)});
    scroll->content->SetSize(size);
    more->SetPosition(scroll->Object().Position() + Vec2{2 * kStep.x + 26, -rowsInSight * kStep.y});
    scroll->SetEnabled(rows > rowsInSight);
    scroll->SetOffset(scroll->Offset());
}

// ---- the side menu ----

void FoldedMenuUI::Describe(Type<FoldedMenuUI>& t) {
    t.Base<Component>();
    t.Field("otherGo", &FoldedMenuUI::otherGo);
    t.Field("items", &FoldedMenuUI::items);
    t.Field("btnDownGo", &FoldedMenuUI::btnDownGo);
    t.Field("badge", &FoldedMenuUI::badge);
    t.Action("UpdateBadgeExtra", &FoldedMenuUI::UpdateBadgeExtra);
    t.Action("OnClickShowOther", &FoldedMenuUI::OnClickShowOther);
    t.Action("OnClickHideOther", &FoldedMenuUI::OnClickHideOther);
}

void FoldedMenuUI::OnWake() {
    NotificationCenter::DefaultCenter().AddObserver(this, "UpdateBadgeExtra");
    Object().GetInParents<WorldMapScene>()->scroll->changed +=
        {this, "fold", [this](Vec2) { OnScrollValueChanged(); }};
}
void FoldedMenuUI::OnStart() { Show(false); }

void FoldedMenuUI::OnClickShowOther() {
    // A second tap while the menu is open ends here, so no second watch is started beside the
    // first.
    if (std::exchange(isShow, true)) return;
    Show(true);
    updateCloseCoroutine = Start(WatchForTouch());
}

void FoldedMenuUI::OnClickHideOther() {
    // Scrolling and disabling call this too, mostly with the menu already folded; then there is
    // nothing to do.
    if (!std::exchange(isShow, false)) return;
    Show(false);
    Stop(updateCloseCoroutine);
}

Routine FoldedMenuUI::WatchForTouch() {
    constexpr float kLimit = 30;  // seconds
    auto isBeside = [this](const Touch& touch) {
        // Only a touch that has just gone down is looked up. One that is held or dragged counts as
        // inside, so a finger that began in the menu may leave it. A touch on nothing counts as
        // beside.
        const SceneObject* touched = touch.wentDown ? Touches::ObjectAt(touch.position) : items.Get();
        return !touched || !touched->IsInside(*items);
    };
    for (float elapsed = 0; elapsed < kLimit; elapsed += World::Instance().FrameTime()) {
        co_await NextFrame();
        if (std::ranges::none_of(Touches::All(), isBeside)) continue;
        // Not OnClickHideOther, which would stop this very routine. The menu folds at once, but
        // isShow stays true for another 0.1 seconds: if the same touch clicks the opening button
        // in that time, OnClickShowOther returns without unfolding the menu again.
        Show(false);
        co_await RealSeconds(0.1f);
        isShow = false;
        co_return;
    }
}

// Leaves isShow alone; the callers keep it, because WatchForTouch changes it later than the
// picture.
void FoldedMenuUI::Show(bool isOpen) {
    otherGo->SetActive(isOpen);
    btnDownGo->SetActive(!isOpen);
    UpdateBadgeExtra();
}

void FoldedMenuUI::UpdateBadgeExtra() {
    bool isAnyShown = false;
    // Asks each badge for its own switch, so the answer does not depend on whether the menu around
    // it is open.
    items->ForEach<BadgeUI>([&](const BadgeUI& inside) { isAnyShown |= inside.Go->IsSelfActive(); });
    badge->UpdateBadge(isAnyShown);
}

// ---- the player ----

void UserInfoUI::Describe(Type<UserInfoUI>& t) {
    t.Base<Component>();
    t.Field("nameLb", &UserInfoUI::nameLb);
    t.Field("countryImg", &UserInfoUI::countryImg);
    t.Action("OnClickBtnBackupRestore", &UserInfoUI::OnClickBtnBackupRestore);
}

void UserInfoUI::OnEnable() {
    // Changes made while this was disabled were not heard, so it reads the user afresh before it
    // listens again.
    Refresh();
    EventManager::UserInfoChanged += {this, &UserInfoUI::Refresh};
}
void UserInfoUI::OnDisable() { EventManager::UserInfoChanged -= {this, &UserInfoUI::Refresh}; }

void UserInfoUI::Refresh() {
    const UserInfo& user = BaseUser::Instance().UserInfoData;
    nameLb->SetText(user.ShownName());
    const std::string flag = PathUtils::CountryImagePath(user.country);
    // A country without a picture hides the image instead of leaving the previous flag in view.
    countryImg->Object().SetActive(Sprite::Has(flag));
    if (Sprite::Has(flag)) countryImg->sprite = Sprite::Find(flag);
}

void UserInfoUI::OnClickBtnBackupRestore() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::BACKUP_RESTORE_POPUP);
}
