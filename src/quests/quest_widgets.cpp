/*
 * Puts quests in order and fills the rows and tabs that show them. A quest enters a row through
 * the shorter SetData, which unpacks it for the longer one; that one keeps the gifts, the id and
 * the callback, and sets those widgets the row has. A press on the row then reaches the callback
 * only if the last SetData found it claimable. A tab works apart from the rows and shows its badge
 * and one of three texts about time.
 */
#include "quests/quest_widgets.h"

#include <cmath>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/popups/popups.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/earning_card.h"
#include "framework/widgets/item_info_button.h"
#include "framework/widgets/reward_item_ui.h"

REGISTER_COMPONENT(QuestItemUI);
REGISTER_COMPONENT(QuestTabBarButtonUI);

// The state of a quest sets its band, and order and id sort within it. With order 3 and id 7, an
// open quest gets 300 + 100000 - 7 = 100293, a claimable one that is not yet received 300 + 300 +
// 200000 + 100000 - 7 = 300593, and a received one 293. The bands stay apart only while 100 *
// order is small beside 100000, and ids that differ by 100 or more can outweigh a step of order.
int QuestSortOrder::GetScore(const BaseQuest& quest) {
    const int weight = 100 * quest.order;
    return weight + (quest.CanReceive() ? weight + 200000 : 0) + (quest.IsReceived() ? 0 : 100000) - quest.id;
}

int QuestSortOrder::Compare(const BaseQuest& questX, const BaseQuest& questY) {
    const int x = GetScore(questX), y = GetScore(questY);
    // The higher score goes first: 300593 against 100293 gives -1, the reverse gives 1, and equal
    // scores give 0.
    return (x < y) - (x > y);
}

// ---- a row ----

void QuestItemUI::Describe(Type<QuestItemUI>& t) {
    t.Base<Component>();
    t.Field("completeGo", &QuestItemUI::completeGo);
    t.Field("sign", &QuestItemUI::sign);
    t.Field("detailsLb", &QuestItemUI::detailsLb);
    t.Field("progressLb", &QuestItemUI::progressLb);
    t.Field("fillImg", &QuestItemUI::fillImg);
    t.Field("giftsUI", &QuestItemUI::giftsUI);
    t.Field("card", &QuestItemUI::card);
    t.Field("receivedGo", &QuestItemUI::receivedGo);
    t.Field("claimBtn", &QuestItemUI::claimBtn);
    // The action is bound under a name other than the method's, so a search for OnClickBtn does
    // not find its uses by name.
    t.Action("OnClickClaim", &QuestItemUI::OnClickBtn);
}

// The narrowest match wins: first the kind of tower that must do the killing, then runes to equip,
// then the table by target, and last a general picture.
std::string_view QuestItemUI::SignOf(const BaseQuest& quest) {
    static constexpr std::string_view kTowers[] = {"Towers/archer_2_icon", "Towers/barrack_2_icon",
                                                   "Towers/mage_2_icon", "Towers/golem_2_icon"};
    // A negative subject turns into a huge size_t and fails the bound check like any other unknown
    // kind. Such a quest, or one without subjects, falls through to the table and gets
    // "UI/towers". Subject 2 gives "Towers/mage_2_icon".
    if (quest.questType == QUEST_TYPE::KILL_BY && quest.targetType == TARGET_TYPE::TOWER &&
        !quest.subjects.empty())
        if (const auto kind = static_cast<size_t>(quest.subjects[0]); kind < std::size(kTowers))
            return kTowers[kind];
    if (quest.questType == QUEST_TYPE::EQUIP_RUNE) return "UI/rune";
    static constexpr std::pair<TARGET_TYPE, std::string_view> kSigns[] = {
        {TARGET_TYPE::MAP_CAMPAIGN_ANY, "UI/awards"},
        {TARGET_TYPE::PLAY, "UI/sword"},
        {TARGET_TYPE::ENEMY, "UI/enemies"},
        {TARGET_TYPE::TOWER, "UI/towers"},
        {TARGET_TYPE::HERO, "UI/skills"},
        {TARGET_TYPE::ANY_HERO_LEVEL, "UI/level_up"},
        {TARGET_TYPE::STARS, "UI/star_normal"},
        {TARGET_TYPE::STAR_GOLD, "UI/star_nightmare"},
        {TARGET_TYPE::STAR_SILVER, "UI/upgrades"},
        {TARGET_TYPE::ITEM, "UI/bag"},
        {TARGET_TYPE::ANY_RUNE, "UI/chest_gold"},
        {TARGET_TYPE::MAP, "UI/awards"},
        {TARGET_TYPE::MAP_CHALLENGE, "UI/star_challenge"},
        {TARGET_TYPE::STAR_PURPLE, "UI/star_challenge"},
        {TARGET_TYPE::MAGE_TOWER, "Towers/mage_2_icon"},
        {TARGET_TYPE::DRAGON_TOWER, "GuideTowers/tower_4_0"},
        {TARGET_TYPE::COLOSSEUM, "UI/colosseum"},
        {TARGET_TYPE::CLEAR_COLOSSEUM, "UI/colosseum"},
        {TARGET_TYPE::DAMAGE_TRIAL_OF_GOD, "UI/trial"},
        {TARGET_TYPE::TRIAL_OF_GOD_DROP_CHEST, "UI/chest_bronze"},
        {TARGET_TYPE::HERO_PROMOTE, "UI/star_promote"},
        {TARGET_TYPE::CRYSTAL, "UI/topaz"}};
    for (auto [target, picture] : kSigns)
        if (target == quest.targetType) return picture;
    return "UI/quests";
}

void QuestItemUI::SetData(const BaseQuest& quest, Callback<QuestItemUI&> receive) {
    if (sign) sign->sprite = Sprite::Find(SignOf(quest));
    // A recycled row must not go on showing another quest, so one without an entry shows a fresh one.
    const QuestItem item = quest.QuestData() ? *quest.QuestData() : QuestItem(quest.id);
    // The item is a local copy, so its address holds only for this call; the other SetData reads
    // it and does not keep it. The bonus of 0 leaves the gifts as they are.
    SetData(&item, item.CanReceive(), quest.RawGifts(), 0, quest.Goal(), quest.description, quest.id,
            std::move(receive));
}

// Without questData the row only becomes unclaimable and loses its received mark. Its texts,
// gifts, id and callback stay as they were, and canReceive being false keeps that old callback
// from running.
void QuestItemUI::SetData(const QuestItem* questData, bool isClaimable, std::vector<GiftItem> gifts,
                          float vipBonusPercent, int count, std::string description, int questId,
                          Callback<QuestItemUI&> receive) {
    canReceive = questData && isClaimable;
    const bool isReceived = questData && questData->IsReceived();
    if (claimBtn)
        ButtonLook::Of(*claimBtn).whyNot = canReceive ? "" : LocalizeUtils::GetText(LocalizeKey::NOT_REWARD);
    if (receivedGo) receivedGo->SetActive(isReceived);
    if (!questData) return;

    Gifts = WithVipBonus(std::move(gifts), vipBonusPercent);
    onReceive = std::move(receive);
    id = questId;
    if (completeGo) completeGo->SetActive(questData->IsComplete());
    if (detailsLb) detailsLb->SetText(std::move(description));
    // Progress beyond the goal is cut off in the text: 12 of 10 reads as 10 of 10.
    if (progressLb)
        progressLb->SetText(Wording::Number(std::min(questData->Count, count)) + "/" +
                            Wording::Number(count));
    ShowHowFar(questData->Count, count);
    // Only a received quest loses its button. One that is still open keeps it, with the reason set
    // above.
    if (claimBtn) claimBtn->Object().SetActive(!isReceived);
    if (card) card->sprite = EarningCardPicture(isReceived, canReceive);
    // The member is shown, not the parameter, which has been moved from and lacks the bonus.
    ShowGifts(Gifts);
}

void QuestItemUI::ShowHowFar(int currentCount, int maxCount) {
    // A goal of 0 would divide by zero, so it shows an empty bar. The casts keep the fraction: 3
    // of 4 gives 0.75, where whole numbers would give 0.
    if (fillImg)
        fillImg->fill = maxCount == 0 ? 0 : static_cast<float>(currentCount) / static_cast<float>(maxCount);
}

// The share is a fraction, not a percentage: 0.5 adds half. In the default rounding mode lrint
// takes a tie to the even number, so 3 with a share of 0.5 is 4.5 and becomes 4, while 5 becomes
// 7.5 and then 8. A share of 0 or less changes nothing.
std::vector<GiftItem> QuestItemUI::WithVipBonus(std::vector<GiftItem> gifts, float share) {
    if (share > 0)
        for (GiftItem& gift : gifts)
            gift.quantity = static_cast<int>(std::lrint(static_cast<float>(gift.quantity) * (1 + share)));
    return gifts;
}

// Each slot is set on every call, so a recycled row hides those it no longer needs. Gifts beyond
// the number of slots are not shown.
void QuestItemUI::ShowGifts(const std::vector<GiftItem>& shown) {
    for (size_t i = 0; i < giftsUI.size(); ++i) {
        giftsUI[i]->SetActive(i < shown.size());
        if (i < shown.size()) giftsUI[i]->SetData(shown[i]);
    }
}

// Needs at least one slot, and an ItemInfoButton on the first. The picture may be any gift, but a
// touch opens the list that SetData stored in Gifts, so SetData has to come before the touch.
void QuestItemUI::ShowOneGiftUI(const GiftItem& gift) {
    ShowGifts({gift});
    auto& button = *giftsUI.front()->Get<ItemInfoButton>();
    button.Clear();
    button.btn->SetEnabled(true);
    button.onClickBtn = {this, &QuestItemUI::HandleOnClickOneGift};
}

void QuestItemUI::HandleOnClickOneGift() {
    if (!Gifts.empty()) Popups::ShowGiftPopup(Gifts);
}

void QuestItemUI::OnClickBtn() {
    // A copy: the claim fills this row anew.
    const auto receive = onReceive;
    // The check is made here too, so a press on a row that is not claimable does nothing, whatever
    // the button looks like.
    if (canReceive) receive(*this);
}

// ---- a tab ----

void QuestTabBarButtonUI::Describe(Type<QuestTabBarButtonUI>& t) {
    t.Base<Component>();
    t.Field("badgeGo", &QuestTabBarButtonUI::badgeGo);
    t.Field("timeRemainUI", &QuestTabBarButtonUI::timeRemainUI);
    t.Field("tabGo", &QuestTabBarButtonUI::tabGo);
    t.Field("questType", &QuestTabBarButtonUI::questType);
}

void QuestTabBarButtonUI::SetData(bool canReceive, bool isActive, int64_t timeRemain, bool isShowTime,
                                  bool isForGood) {
    SetActive(isActive);
    UpdateBadge(canReceive);
    timeRemainUI->Object().SetActive(isShowTime);
    // An earlier countdown is stopped before the new text is set, as the same tab may go from a
    // timed list to one without an end.
    timeRemainUI->StopUpdateTimeRemain();
    // This is tested first, so a negative time reads as unlimited even when isForGood is set. A
    // time of 0 still counts as an end.
    if (timeRemain < 0)
        timeRemainUI->SetText(LocalizeUtils::GetText(LocalizeKey::TIME_UNLIMITED));
    else if (isForGood)
        timeRemainUI->EndsIn(timeRemain);
    else
        timeRemainUI->ComesIn(LocalizeKey::REFRESH_IN, timeRemain);
}

void QuestTabBarButtonUI::UpdateBadge(bool isShow) { badgeGo->UpdateBadge(isShow); }
