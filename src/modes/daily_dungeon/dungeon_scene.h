// The way into the daily dungeon: the card of the topaz mine, and behind it a door for each difficulty.
#pragma once
#include "data/game_mode.h"
#include "framework/scene/scene_controller.h"
#include "rewards/item_view.h"

class TimeRemainUI;

// The card, with the most that there is to win.
class UITabTopazMine final : public BaseButtonUI {
  public:
    Ref<ItemViewUI> uiItemView;
    static void Describe(Type<UITabTopazMine>& t);
    void SetData(const GiftItem& item, Action onClick);
};

// One difficulty.
class UITopazMineItem final : public BaseButtonUI {
  public:
    Ref<Label> textDifficulty, textClaimed, textRewardTitle;
    Ref<SceneObject> lockGo;
    Ref<ItemViewUI> uiItemView;
    static void Describe(Type<UITopazMineItem>& t);
    void SetData(const GiftItem& gift, DifficultyType difficulty, bool canPlay, bool isClaimed,
                 Callback<DifficultyType> onClick);
};

// The page of the three.
class TopazMineContent final : public Component {
  public:
    Ref<SceneObject> uiButtonExit, baseButton;  // the screen's, which give way to the page
    std::vector<Ref<UITopazMineItem>> uiItems;
    Ref<TimeRemainUI> remainUI;
    Ref<SceneObject> clockGo;
    static void Describe(Type<TopazMineContent>& t);

    void OnEnable() override;
    void OnDisable() override;
    void HandleOnClick(DifficultyType difficulty);
};

class DailyDungeonScene final : public SSController {
  public:
    Ref<UITabTopazMine> uiTabTopazMine;
    std::vector<Ref<SceneObject>> contentsGo;
    static void Describe(Type<DailyDungeonScene>& t);

    void OnSet(const Data&) override;
    void HandleOnClickTopaz() { contentsGo.at(0)->SetActive(true); }
    // From a page back to the card.
    bool HandleBackKey() override;
    void OnClickBack();
};
