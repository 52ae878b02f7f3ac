// The ladder in the colosseum's lobby: a row for each stage, with what its first victory brings.
#pragma once
#include "framework/widgets/earning_card.h"

class RewardItemUI;
struct StageGiftRow;

// The card of the chosen stage; all others look like whatever is earned.
class StageCardPictures final : public Component {
  public:
    static void Describe(Type<StageCardPictures>& t);
    const Sprite* SpriteFrameItemStage(bool isCurrent, bool isWon) const {
        return isCurrent ? _spriteCurrent : EarningCardPicture(isWon, false);
    }

  private:
    const Sprite* _spriteCurrent = nullptr;
};

class ItemStage final : public Component {
  public:
    static void Describe(Type<ItemStage>& t);
    // `numStage` counts from 1; a touch tells the stage from 0.
    void SetDataItem(bool isCurrent, int numStage, const StageGiftRow& reward, Callback<int> onClick);
    void ItemClick() { _itemClick(int(_stageId)); }

  private:
    void ShowUi(bool isCurrent);
    void ShowRewards(const StageGiftRow& reward);

    Ref<Label> textStageOn, textStageOff;
    Ref<Image> imageFrame;
    Ref<StageCardPictures> frame;
    Ref<SceneObject> arrow, lockGo;
    Ref<SceneObject> wonGo;  // its gifts are his already
    std::vector<Ref<RewardItemUI>> rewards;
    Callback<int> _itemClick;
    int _stageId = 0;
};

class ColosseumListStageUi final : public Component {
  public:
    static void Describe(Type<ColosseumListStageUi>& t);
    // The stage that the player has reached; the last one once he has won them all.
    static int ReachedStage();

    void OnWake() override;
    // From the stage that he has reached.
    void ShowUi();
    // Posts ColosseumStageClick.
    void StageSelected(int stageId);
    int GetNumberOfCells() const { return static_cast<int>(_listRewardStages.size()); }

  private:
    void GetCellView(int index, SceneObject& cell);

    Ref<RecycledList> list;
    std::vector<const StageGiftRow*> _listRewardStages;
    int _currStage = 0;
};
