// What stands around the map of the world.
#pragma once
#include "framework/rows/world_map_rows.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/buttons.h"

// The button of a door.
class WorldMapDoorUI : public Component {
  public:
    Ref<Image> icon;
    Ref<Label> label;
    Ref<BadgeUI> badge;       // switched off until it knows its kind, and while the door is locked
    Ref<SceneObject> lockGo;  // only the modes have one
    static void Describe(Type<WorldMapDoorUI>& t);
    void SetData(const WorldMapDoor& row);
    void Refresh();
    void OnClickDoor();

  private:
    WorldMapDoor door;
};

// The button of an offer or an event.
class BundleButtonUi : public BaseButtonUI {
  public:
    Ref<Image> icon;
    Ref<Label> nameLb;
    Ref<TimeRemainUI> timeRemainUI;
    Ref<BadgeUI> badgeUI;
    TimeRemainFormatType _formatType = TimeRemainFormatType::AutoDetect;
    bool _isCustomFormatTypeTime = false;  // else hours, minutes and seconds, and no call at their end
    static void Describe(Type<BundleButtonUi>& t);

    void SetData(bool isActive, bool isActiveTimeRemain, int64_t timeRemain, int badgeCount, Action callback,
                 Action callbackEndTimeRemain);
    void SetData(bool isActiveTimeRemain, int64_t timeRemain, int badgeCount, Action callback,
                 Action callbackEndTimeRemain);
    void SetBadge(int count);
    void OnClickBtn() override;

  private:
    Action callback;
};

// The left edge: four offers in a column, then a second column; more than those scroll.
class WorldMapOffersUI : public Component {
  public:
    Ref<ScrollView> scroll;  // the first child of its content is the model of a button
    Ref<SceneObject> more;   // a sign that others follow below
    static void Describe(Type<WorldMapOffersUI>& t);
    void Refresh();
    void Frame() override;

  private:
    float Height() const;
    void Arrange();
    // Half a flag between two offers shows nothing: it fades where the map carries it below them.
    void FadeFlagsBelow() const;
    std::vector<Ref<BundleButtonUi>> buttons;  // one for each row, shown or not
    float height = 0;                          // of the screen that they are arranged for
};

// The folded menu at the right edge, with what one needs less often.
class FoldedMenuUI : public Component {
  public:
    Ref<SceneObject> otherGo;    // the open menu
    Ref<SceneObject> items;      // in it
    Ref<SceneObject> btnDownGo;  // opens it
    Ref<BadgeUI> badge;          // on that: one of those inside shows
    static void Describe(Type<FoldedMenuUI>& t);
    void OnWake() override;
    void OnStart() override;
    void OnDisable() override { OnClickHideOther(); }
    void OnClickShowOther();
    void OnClickHideOther();
    void OnScrollValueChanged() { OnClickHideOther(); }

  private:
    void Show(bool isOpen);
    // A touch beside the menu folds it, and does what it would have done anyway.
    Routine WatchForTouch();
    void UpdateBadgeExtra();

    bool isShow = false;
    RoutineId updateCloseCoroutine{};
};

// The player's name and flag.
class UserInfoUI : public Component {
  public:
    Ref<Label> nameLb;
    Ref<Image> countryImg;
    static void Describe(Type<UserInfoUI>& t);
    void OnEnable() override;
    void OnDisable() override;
    void OnClickBtnBackupRestore();

  private:
    void Refresh();
};
