/*
 * Settles what an offer, a bundle or a step of a pass gives when the player picks part of it
 * himself. His choice lies in ShopData under a key made from the row and a number. SetAsideChoices
 * copies it to a second key for the order, and OrderedChoice later reads that copy first. Where no
 * valid choice is left, InPlaceOfChoice finds something to fill the place. Nothing is granted
 * here; callers should take the list before granting it, since ownership changes the result.
 */
#include "rewards/sale_goods.h"

#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/records/gift_tables.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "player/base_user.h"
#include "rewards/reward_picker.h"
#include "rewards/reward_utils.h"

bool SaleGoods::IsChosen(const BaseItem& item) {
    return (item.type == ItemType::CustomItem || item.type == ItemType::HeroSelectedSpecial) &&
           ToText(static_cast<SpecialItemType>(item.id)).starts_with("Selected");
}

// Only heroes and looks can be owned in this sense; for runes and hero pieces the answer is false,
// so a choice of those stays valid.
static bool IsOwnedByNow(const GiftItem& gift) {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    if (gift.type == ItemType::Hero || gift.type == ItemType::HeroLevel20) return info.HasHero(gift.id);
    return IsTypeHeroSkin(gift.type) && info.HasSkin(gift.type);
}

std::vector<SaleSlot> SaleGoods::Slots(const EventOfferRow& row) {
    std::vector<SaleSlot> slots;
    int place = 0;
    for (const BaseItem& item : row.itemList) {
        // The place also counts items that need no choice, so putting a new item into the middle
        // of a row shifts the keys of those behind it.
        const std::string key = DataUtils::GetKeySelected(row, place++);
        // An empty key marks a slot without a choice. A quantity of 3 becomes three slots of one
        // each, with _0, _1 and _2 after the key, so that each can be picked separately. Hero
        // pieces and HeroSelectedSpecial keep one slot with the whole quantity.
        if (!IsChosen(item))
            slots.push_back({item, ""});
        else if (item.type == ItemType::HeroSelectedSpecial || item.quantity == 1 ||
                 item.id == static_cast<int>(SpecialItemType::SelectedHeroPiece))
            slots.push_back({item, key});
        else
            for (int copy = 0; copy < item.quantity; ++copy)
                slots.push_back({{item.id, 1, item.type}, key + "_" + std::to_string(copy)});
    }
    return slots;
}

// A hero or look that he has come to own since he chose it counts as no choice.
std::optional<GiftItem> SaleGoods::ChoiceOf(const std::string& key) {
    const std::optional<GiftItem> choice = BaseUser::Instance().ShopData.GetItemSelected(key);
    return choice && !IsOwnedByNow(*choice) ? choice : std::nullopt;
}

static std::string KeyOfOrder(const std::string& key) { return std::string(ShopData::kOrdered) + key; }

void SaleGoods::SetAsideChoices(const std::vector<std::string>& keys) {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (const std::string& key : keys) {
        // Cleared first, so that the copy from an earlier order is not taken for this one when he
        // has no valid choice now.
        shop.ClearItemSelected(KeyOfOrder(key));
        if (const std::optional<GiftItem> choice = ChoiceOf(key))
            shop.SetItemSelected(KeyOfOrder(key), *choice);
    }
    shop.QueueSave();
}

// Either every choice is valid and all are set aside, or he is told and nothing changes. A row
// without choices passes, as all_of is true for an empty list.
bool SaleGoods::SetAsideChoices(const EventOfferRow& row) {
    std::vector<std::string> keys;
    for (const SaleSlot& slot : Slots(row))
        if (!slot.key.empty()) keys.push_back(slot.key);
    if (!std::ranges::all_of(keys, [](const std::string& key) { return ChoiceOf(key).has_value(); })) {
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
        return false;
    }
    SetAsideChoices(keys);
    return true;
}

// He may have chosen again since he paid.
std::optional<GiftItem> SaleGoods::OrderedChoice(const std::string& key) {
    // This copy goes through ChoiceOf as well, so an ordered hero whom he has got in the meantime
    // is passed over.
    const std::optional<GiftItem> ordered = ChoiceOf(KeyOfOrder(key));
    return ordered ? ordered : ChoiceOf(key);
}

// The first hero or look that he lacks; who has them all gets what the last hero costs.
static std::vector<GiftItem> InPlaceOfChoice(const BaseItem& item) {
    const auto type = static_cast<SpecialItemType>(item.id);
    std::vector<GiftItem> gifts;
    // A star above 0 marks a rune, which is drawn by chance; the steps further down deal with
    // heroes and looks only.
    if (SpecialItem::GetStarRune(type) > 0) {
        RewardDraw::AddListRewardItemRune(item, gifts);
        return gifts;
    }
    if (type == SpecialItemType::SelectedHeroPiece)
        return RandomPiecesHero::GetGiftRandom(item.quantity, SaleGoods::kHeroesInSales, ItemType::PieceHero);
    gifts = type == SpecialItemType::SelectedSkin ? BaseUser::Instance().ProgressData.GetLockedSkins()
                                                  : RewardPicker::HeroesToPick(type, "");
    // RubiesInstead answers 3000 for any hero. A look that cannot be replaced brings the same 3000
    // here, not the 500 of a look.
    if (gifts.empty())
        return {RewardUtils::RubiesInstead({static_cast<int>(HeroType::Reinhard), 1, ItemType::Hero})};
    // HeroesToPick has set the level but left the type at Hero, so the type is changed here.
    if (type == SpecialItemType::SelectedHeroLevel20) gifts[0].type = ItemType::HeroLevel20;
    return {gifts[0]};
}

std::vector<GiftItem> SaleGoods::Of(const EventOfferRow& row, int heroesWithPieces) {
    std::vector<GiftItem> gifts;
    for (const auto& [item, key] : Slots(row)) {
        // A choice goes before all else, and a slot with a key but no choice gets its replacement.
        // Random pieces are drawn among the heroes that the caller allows, which is why they do
        // not go to ExpandGift. A look is fetched by its type, and value() throws when AllSkins
        // does not have it.
        if (const std::optional<GiftItem> choice = OrderedChoice(key))
            gifts.push_back(*choice);
        else if (!key.empty())
            AppendGifts(gifts, InPlaceOfChoice(item));
        else if (RewardDraw::IsRandomHeroPiece(item))
            AppendGifts(gifts, RandomPiecesHero::GetGiftRandom(item.quantity, heroesWithPieces, item.type));
        else if (item.type == ItemType::SkinHero)  // in these tables its id is the look's item type
            gifts.push_back(RewardPicker::GetItemDataSkinHero(static_cast<ItemType>(item.id)).value());
        else
            AppendGifts(gifts, ExpandGift(item));
    }
    // Whichever branch brought such a hero, he leaves with level 20.
    for (GiftItem& gift : gifts)
        if (gift.type == ItemType::HeroLevel20) gift.level = RewardDraw::kHeroLevel;
    return gifts;
}

static std::vector<GiftItem> SettleGift(const GiftItem& gift, const std::optional<GiftItem>& choice) {
    // The gift decides first: whatever is stored under the key of an ordinary gift is ignored.
    if (!SaleGoods::IsChosen(gift)) return ExpandGift(gift);
    return choice ? std::vector{*choice} : InPlaceOfChoice(gift);
}

// Every place gets a key, whether it needs a choice or not, because OfListed pairs keys[i] with
// row.gifts[i].
std::vector<std::string> SaleGoods::KeysOfListed(const ShopItemData& row) {
    std::vector<std::string> keys;
    for (int place = 0; place < std::ssize(row.gifts); ++place)
        keys.push_back(DataUtils::GetKeySelected(row, place));
    return keys;
}

std::vector<GiftItem> SaleGoods::OfListed(const ShopItemData& row) {
    const std::vector<std::string> keys = KeysOfListed(row);
    std::vector<GiftItem> gifts;
    for (size_t i = 0; i < keys.size(); ++i)
        AppendGifts(gifts, SettleGift(row.gifts[i], OrderedChoice(keys[i])));
    return gifts;
}

static std::map<std::string, BaseItem> ChosenInBundle(const SaleBundleItemData& row) {
    std::map<std::string, BaseItem> chosen;
    // GetItem has to return an item for each place below NumberItem(), as the pointer is read
    // straight away.
    for (int place = 0; place < row.NumberItem(); ++place)
        if (const BaseItem& item = *row.GetItem(place); RewardUtils::IsPlayersChoice(item))
            chosen.emplace(DataUtils::GetKeySelected(row, place), item);
    return chosen;
}

// Refuses nothing, unlike the version for event offers: a missing choice merely gets no copy, and
// OfBundle fills the gap.
void SaleGoods::SetAsideChoices(const SaleBundleItemData& row) {
    std::vector<std::string> keys;
    for (const auto& [key, item] : ChosenInBundle(row)) keys.push_back(key);
    SetAsideChoices(keys);
}

// It finds his choices under their keys: so what he has ordered stands there for a moment.
std::vector<GiftItem> SaleGoods::OfBundle(const SaleBundleItemData& row) {
    ShopData& shop = BaseUser::Instance().ShopData;
    std::map<std::string, std::optional<GiftItem>> before;
    for (const auto& [key, item] : ChosenInBundle(row)) {
        // What stood there is remembered before it is overwritten, even when it was nothing.
        before[key] = shop.GetItemSelected(key);
        const std::optional<GiftItem> choice = OrderedChoice(key);
        shop.SetItemSelected(key, choice ? *choice : InPlaceOfChoice(item).at(0));
    }
    // The roll sees the temporary choices. Leaving the function between storing and restoring
    // would keep them as if he had picked them.
    const std::vector<GiftItem> gifts = row.RollGifts();
    // A key that held nothing before is cleared again, so that a replacement does not pass for his
    // own choice.
    for (const auto& [key, choice] : before)
        choice ? shop.SetItemSelected(key, *choice) : shop.ClearItemSelected(key);
    return gifts;
}

// Gives one key for each premium gift, in the same order, since OfStep pairs the two by index.
std::vector<std::string> SaleGoods::KeysOfStep(const ShopItemData& pass, const BattlePassItemData& step) {
    std::vector<std::string> keys;
    for (int place = 0; place < std::ssize(step.premium); ++place)
        keys.push_back(DataUtils::GetKeySelected(pass, place * step.wave));
    return keys;
}

// Long after the pass was paid he may choose anew, until he claims the step.
std::vector<GiftItem> SaleGoods::OfStep(const ShopItemData& pass, const BattlePassItemData& step) {
    const std::vector<std::string> keys = KeysOfStep(pass, step);
    std::vector<GiftItem> gifts;
    for (size_t i = 0; i < keys.size(); ++i) {
        // Asking ChoiceOf first turns the order of OrderedChoice round: the copy set aside counts
        // only when there is no newer choice, or he owns that one by now.
        const std::optional<GiftItem> latest = ChoiceOf(keys[i]);
        AppendGifts(gifts, SettleGift(step.premium[i], latest ? latest : OrderedChoice(keys[i])));
    }
    return gifts;
}

std::vector<GiftItem> SaleGoods::Of(TableKind table, int index, int heroesWithPieces) {
    const auto& rows = BaseData::Instance().GetTableRows<EventOfferRow>(table);
    // A negative index becomes a huge size_t, so at() throws for it just as for one past the end.
    return Of(*rows.at(static_cast<size_t>(index)), heroesWithPieces);
}
