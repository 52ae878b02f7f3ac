// The way into the daily dungeon: the card of the topaz mine, and behind it a door for each difficulty.
#pragma once
#include "data/game_mode.h"
#include "framework/scene/scene_controller.h"
#include "rewards/item_view.h"

class TimeRemainUI;

// The card, with the most that there is to win.
class DungeonCardUI final : public BaseButtonUI {
  public:
    Ref<ItemViewUI> uiItemView;
    static void Describe(Type<DungeonCardUI>& t);
    void SetData(const GiftItem& item, Action onClick);
};

// One difficulty.
class DungeonDoorUI final : public BaseButtonUI {
  public:
    Ref<Label> textDifficulty, textClaimed, textRewardTitle;
    Ref<SceneObject> lockGo;
    Ref<SceneObject> restsGo;  // no energy for this one
    Ref<ItemViewUI> uiItemView;
    static void Describe(Type<DungeonDoorUI>& t);
    void SetData(const GiftItem& gift, DifficultyType difficulty, bool canPlay, bool isClaimed,
                 Callback<DifficultyType> onClick);
};

// The page of the three.
class DungeonDoors final : public Component {
  public:
    Ref<SceneObject> uiButtonExit, baseButton;  // the screen's, which give way to the page
    std::vector<Ref<DungeonDoorUI>> uiItems;
    Ref<TimeRemainUI> remainUI;
    Ref<SceneObject> clockGo;
    static void Describe(Type<DungeonDoors>& t);

    void OnEnable() override;
    void OnDisable() override;
    void Frame() override;
    void HandleOnClick(DifficultyType difficulty);

  private:
    bool needsNetwork = false;
};

class DailyDungeonScene final : public SSController {
  public:
    Ref<DungeonCardUI> dungeonCard;
    std::vector<Ref<SceneObject>> contentsGo;
    static void Describe(Type<DailyDungeonScene>& t);

    void OnSet(const Data&) override;
    void HandleOnClickTopaz() { contentsGo.at(0)->SetActive(true); }
    // From a page back to the card.
    bool HandleBackKey() override;
    void OnClickBack();
};
