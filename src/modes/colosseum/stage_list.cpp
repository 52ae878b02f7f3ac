/*
 * Shows the ladder of stages and lets the player choose one. The list has a row for each entry of
 * the gift table, opens at the stage he has reached and fills its cells through GetCellView; each
 * cell reads from his record whether it is locked or won. A touch goes from the cell through its
 * callback to StageSelected, which moves the highlight and posts the event. OnWake has to connect
 * the list before ShowUi reloads it.
 */
#include "modes/colosseum/stage_list.h"

#include "data/game_limits.h"
#include "data/records/colosseum.h"
#include "framework/events/event_dispatcher.h"
#include "framework/widgets/item_info_button.h"
#include "framework/widgets/reward_item_ui.h"
#include "modes/colosseum/stage_name.h"
#include "player/base_user.h"

REGISTER_COMPONENT(StageCardPictures);
REGISTER_COMPONENT(ItemStage);
REGISTER_COMPONENT(ColosseumListStageUi);

void StageCardPictures::Describe(Type<StageCardPictures>& t) {
    t.Base<Component>();
    t.Field("_spriteCurrent", &StageCardPictures::_spriteCurrent);
}

// ---- a row ----

void ItemStage::Describe(Type<ItemStage>& t) {
    t.Base<Component>();
    t.Field("textStageOn", &ItemStage::textStageOn);
    t.Field("textStageOff", &ItemStage::textStageOff);
    t.Field("imageFrame", &ItemStage::imageFrame);
    t.Field("frame", &ItemStage::frame);
    t.Field("arrow", &ItemStage::arrow);
    t.Field("lockGo", &ItemStage::lockGo);
    t.Field("wonGo", &ItemStage::wonGo);
    t.Field("rewards", &ItemStage::rewards);
    t.Action("ItemClick", &ItemStage::ItemClick);
}

void ItemStage::SetDataItem(bool isCurrent, int numStage, const StageGiftRow& reward, Callback<int> onClick) {
    // Set before ShowUi, which takes the label and the state from it. Row 5 is stage 4, and its
    // object is named "ArenaStage5".
    _stageId = numStage - 1;
    _itemClick = std::move(onClick);
    Object().name = "ArenaStage" + std::to_string(numStage);
    ShowUi(isCurrent);
    ShowRewards(reward);
}

void ItemStage::ShowUi(bool isCurrent) {
    for (const Ref<Label>& label : {textStageOn, textStageOff}) label->SetText(ColosseumStageName(_stageId));
    textStageOn->Object().SetActive(isCurrent);
    textStageOff->Object().SetActive(!isCurrent);
    arrow->SetActive(isCurrent);
    const ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    const bool isLocked = _stageId > record.CurrentStage();  // also one that he had won last season
    // With the current stage at 3, stage 3 is open and 4 is locked; a locked one never shows as
    // won, whatever the record says.
    const bool isWon = !isLocked && record.HasWonStage(_stageId);
    lockGo->SetActive(isLocked);
    wonGo->SetActive(isWon);
    imageFrame->sprite = frame->SpriteFrameItemStage(isCurrent, isWon);
}

void ItemStage::ShowRewards(const StageGiftRow& reward) {
    const std::vector<GiftItem> gifts = reward.GetGifts();
    // Goes through the views, not the gifts: with 4 views and 2 gifts the last two are hidden,
    // which also clears what a reused cell showed before.
    for (size_t i = 0; i < rewards.size(); ++i) {
        RewardItemUI& view = *rewards[i];
        view.SetActive(i < gifts.size());
        if (i >= gifts.size()) continue;
        view.SetData(gifts[i]);
        view.Object().FindByName("piece")->SetActive(gifts[i].type == ItemType::PieceHero);
        if (auto* info = view.Get<ItemInfoButton>())
            info->SetData(BaseItem(gifts[i].id, 0, gifts[i].type), view.image.Get());
    }
}

// ---- the list ----

void ColosseumListStageUi::Describe(Type<ColosseumListStageUi>& t) {
    t.Base<Component>();
    t.Field("list", &ColosseumListStageUi::list);
}

int ColosseumListStageUi::ReachedStage() {
    // Once all stages are won the current one lies past the end: with 30 stages, 30 becomes 29. A
    // negative one becomes 0.
    return std::clamp(BaseUser::Instance().ColosseumUserData.CurrentStage(), 0,
                      ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM - 1);
}

void ColosseumListStageUi::OnWake() {
    list->count = [this] { return GetNumberOfCells(); };
    list->fill = [this](int index, SceneObject& cell) { GetCellView(index, cell); };
}

void ColosseumListStageUi::ShowUi() {
    _listRewardStages = BaseData::Instance().GetTableRows<TableKind::ColosseumGift>();
    _currStage = ReachedStage();
    list->Reload();
    list->JumpTo(_currStage);
    // Ends any scrolling still under way, which would carry the list off the stage just jumped to.
    list->scroll->StopMoving();
}

void ColosseumListStageUi::GetCellView(int index, SceneObject& cell) {
    cell.Get<ItemStage>()->SetDataItem(index == _currStage, index + 1,
                                       *_listRewardStages[static_cast<size_t>(index)],
                                       {this, &ColosseumListStageUi::StageSelected});
}

void ColosseumListStageUi::StageSelected(int stageId) {
    // Stored before the reload, because GetCellView compares each row with it to place the
    // highlight.
    _currStage = stageId;
    list->Reload(true);
    PostEvent(this, EventID::ColosseumStageClick, stageId);
}
