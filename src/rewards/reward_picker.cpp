/*
 * Turns rewards that still leave something open into definite gifts. The RewardPicker methods
 * gather candidates and hand them to AskToPick, which opens the popup and passes the choice on to
 * the callback; a caller must not count on having an answer when the method returns. RewardDraw
 * asks nobody and puts its gifts into a list straight away. Neither of them grants anything, so
 * whoever receives the gifts still has to give them.
 */
#include "rewards/reward_picker.h"

#include "data/formulas/random_utils.h"
#include "data/hero_type.h"
#include "data/names/loc_keys.h"
#include "data/records/gift_tables.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/sale_goods.h"
#include "rewards/select_item.h"

// HeroesToPick begins its list of heroes to leave out with this id, so he is not offered.
static constexpr int kHeroOfNobody = static_cast<int>(HeroType::Asura);

// The kind becomes the gift's id, while star and level are read from the special item's type.
static GiftItem RuneOfSpecial(SpecialItemType type, int kind) {
    return {kind, 1, ItemType::Rune, SpecialItem::GetStarRune(type), SpecialItem::GetLevelRune(type)};
}

static void AskToPick(TypeSelectItem kind, std::vector<GiftItem> offer, RewardPicker::Picked callback) {
    auto hear = [callback](const std::vector<GiftItem>& chosen) {
        // The popup answers with a list, of which only the first entry is passed on; an empty one
        // ends here without a call.
        if (!chosen.empty()) callback(chosen[0]);
    };
    SelectItemData question;
    question.DataSelect = std::move(offer);
    question.OnSelected = {nullptr, "picked", hear};
    question.TypeSelectItem = kind;
    Popups::ShowSelectItemPopup(question);
}

// Ids run from 0 to MaxNumberRune - 1: with five kinds and {1, 3} ignored, 0, 2 and 4 remain.
std::vector<RuneType> RewardPicker::RunesBut(const std::vector<RuneType>& runesIgnore) {
    std::vector<RuneType> kinds;
    for (int id = 0; id < BaseData::Instance().configData.MaxNumberRune; ++id)
        if (std::ranges::count(runesIgnore, RuneType(id)) == 0) kinds.push_back(RuneType(id));
    return kinds;
}

void RewardPicker::SelectRune(SpecialItemType type, Picked callback,
                              const std::vector<RuneType>& runesIgnore) {
    SelectRuneInArray(type, callback, RunesBut(runesIgnore));
}

void RewardPicker::SelectRuneInArray(SpecialItemType type, Picked callback,
                                     const std::vector<RuneType>& runesShow) {
    std::vector<GiftItem> runes;
    for (RuneType kind : runesShow) runes.push_back(RuneOfSpecial(type, static_cast<int>(kind)));
    AskToPick(TypeSelectItem::Rune, runes, callback);
}

std::vector<GiftItem> RewardPicker::HeroesToPick(SpecialItemType type, const std::string& key) {
    const BaseUser& user = BaseUser::Instance();
    // Heroes picked before for the same product join this list. The key is cut at its first "_",
    // so "offer7_2_0" is looked up as "offer7", and a key without one is used whole.
    std::vector<int> leftOut = {kHeroOfNobody};
    // The events' products have no "_" in their ids.
    for (const GiftItem& pick : user.ShopData.GetAllItemSelectWithProductId(key.substr(0, key.find('_'))))
        if (pick.type == ItemType::Hero || pick.type == ItemType::HeroLevel20) leftOut.push_back(pick.id);
    const int level = type == SpecialItemType::SelectedHeroLevel20 ? RewardDraw::kHeroLevel : 0;
    // The type stays Hero even when the level is 20; whoever needs HeroLevel20 has to change it.
    std::vector<GiftItem> heroes;
    for (int id : user.ProgressData.GetLockedHeroes(leftOut))
        heroes.emplace_back(id, 1, ItemType::Hero, 0, level);
    return heroes;
}

void RewardPicker::SelectHero(SpecialItemType type, const std::string& key, Picked callback) {
    const std::vector<GiftItem> heroes = HeroesToPick(type, key);
    // With nobody left to offer he gets a notice, and the callback is not called.
    if (heroes.empty())
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::WARNING_FULL_HERO));
    AskToPick(TypeSelectItem::Hero, heroes, callback);
}

void RewardPicker::SelectHeroLevel20(SpecialItemType type, const std::string& key, Picked callback) {
    // The choice arrives as a Hero with the level already set, so only its type is changed before
    // it goes on to the caller.
    auto prepare = [callback](const GiftItem& hero) {
        callback(GiftItem(hero.id, hero.quantity, ItemType::HeroLevel20, 0, hero.level));
    };
    SelectHero(type, key, {nullptr, "prepared", prepare});
}

void RewardPicker::SelectPieceHero(int quantity, Picked callback) {
    std::vector<GiftItem> pieces;
    for (int hero : RandomPiecesHero::HeroesWithUse(SaleGoods::kAllHeroes))
        pieces.emplace_back(hero, quantity, ItemType::PieceHero);
    // Without candidates one entry is offered, made by AsReceived from hero id 0, so that the
    // popup does not open with an empty list.
    if (pieces.empty()) pieces = {AsReceived({0, quantity, ItemType::PieceHero})};
    AskToPick(TypeSelectItem::PieceHero, pieces, callback);
}

// Offers the looks that he lacks, less those whose item type is listed. When none remain an error
// notice appears and the callback stays silent.
void RewardPicker::SelectSkinHero(Picked callback, const std::vector<ItemType>& listSkinNotSelect) {
    std::vector<GiftItem> skins = BaseUser::Instance().ProgressData.GetLockedSkins();
    std::erase_if(skins,
                  [&](const GiftItem& skin) { return std::ranges::count(listSkinNotSelect, skin.type) > 0; });
    if (skins.empty()) return Popups::ShowNotifyError();
    AskToPick(TypeSelectItem::Skin, skins, callback);
}

void RewardPicker::SelectItemBase(Picked callback, std::vector<GiftItem> listItemSelect) {
    AskToPick(TypeSelectItem::ItemNormal, std::move(listItemSelect), callback);
}

std::optional<GiftItem> RewardPicker::GetItemDataSkinHero(ItemType idItemTypeSkin) {
    for (const GiftItem& skin : BaseUser::Instance().ProgressData.AllSkins())
        if (skin.type == idItemTypeSkin) return skin;
    return std::nullopt;
}

void RewardDraw::AddListRewardItemRune(const BaseItem& data, std::vector<GiftItem>& listReward) {
    const auto type = static_cast<SpecialItemType>(data.id);
    // Another type is only logged; the loop below draws runes for it all the same.
    if (!IsItemRandomRune(data.id) && !ToText(type).starts_with("SelectedRune"))
        Log::Error("Error!!! RewardDraw at Reward Item Rune hasn't update yet");
    const int kinds = BaseData::Instance().configData.MaxNumberRune;
    // Each rune has a draw of its own: a quantity of 3 adds three entries of one rune each,
    // perhaps of different kinds, and 0 or less adds none.
    for (int i = 0; i < data.quantity; ++i)
        listReward.push_back(RuneOfSpecial(type, RandomUtils::Range(0, kinds, otherDice)));
}

std::vector<GiftItem> RewardDraw::Draw(const BaseItem& reward) {
    // Every custom item takes the rune path here, so one that stands for a hero or a look has to
    // be settled before.
    if (reward.type != ItemType::CustomItem) return ExpandGift(reward);
    std::vector<GiftItem> runes;
    AddListRewardItemRune(reward, runes);
    return runes;
}

void RewardDraw::AddListRewardItemHero(const GiftItem& data, std::vector<GiftItem>& listReward,
                                       SpecialItemType type) {
    // The gift is copied as it is, and for a hero of level 20 the copy is then replaced through
    // this reference. A type that is not known here is logged, but its copy stays in the list.
    GiftItem& gift = listReward.emplace_back(data);
    if (type == SpecialItemType::SelectedHeroLevel20)
        gift = {data.id, 1, ItemType::HeroLevel20, 0, kHeroLevel};  // its grant sees to his skills
    else if (type != SpecialItemType::SelectedHero && type != SpecialItemType::SelectedHeroPiece)
        Log::Error("Error!!! RewardDraw at Reward Item Hero hasn't update yet   " + ToText(type) + "  " +
                   ToText(data.type));
}
