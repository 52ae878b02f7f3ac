/*
 * Turns gift entries that stand for something else into the things to be granted. ExpandGift sorts
 * them: random boxes and pieces of a random hero are drawn, a CustomItem goes to RollGifts, and
 * the rest pass unchanged. RollGifts draws runes, lays out packs or, through PickOf, fetches what
 * the player has chosen. Since chance and the player's present choices decide, two calls for one
 * entry can differ, so the list that is granted has to be the one that is shown.
 */
#include "data/records/special_item.h"

#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/formulas/random_utils.h"
#include "data/player_view.h"
#include "data/records/gift_tables.h"
#include "data/records/runes.h"
#include "data/unit_types.h"

// Stars are stored from 0: five stars are 4. A type without a case gives 0, which is also what one
// star would be.
int SpecialItem::GetStarRune(SpecialItemType type) {
    switch (type) {
        case SpecialItemType::RandomRune3Star:
            return 2;
        case SpecialItemType::RandomRune4Star:
        case SpecialItemType::SelectedRune4Star:
        case SpecialItemType::Rune4StarPower:
            return 3;
        case SpecialItemType::Rune5Star:
        case SpecialItemType::RandomRune5Star:
        case SpecialItemType::SelectedRune5Star:
        case SpecialItemType::SelectedRune5StarLevel5:
        case SpecialItemType::SelectedRune5StarLevel10:
        case SpecialItemType::SelectedRune5StarLevel15:
            return 4;
        case SpecialItemType::RandomRune6Star:
        case SpecialItemType::SelectedRune6Star:
        case SpecialItemType::SelectedRune6StarLevel20:
            return 5;
        default:
            return 0;
    }
}

int SpecialItem::GetLevelRune(SpecialItemType type) {
    if (type == SpecialItemType::SelectedRune5StarLevel5) return 5;
    if (type == SpecialItemType::SelectedRune5StarLevel10) return 10;
    if (type == SpecialItemType::SelectedRune5StarLevel15) return 15;
    return type == SpecialItemType::SelectedRune6StarLevel20 ? 20 : 0;
}

// A negative kind is drawn once, so the whole quantity is of that one kind.
static GiftItem RuneGift(int kind, int quantity, int star) {
    return {kind < 0 ? static_cast<int>(RandomUtils::GetRandomRuneType()) : kind, quantity, ItemType::Rune,
            star};
}
// Counts down from the limit: with a limit of 6, 1 gives star 5, which stands for six stars.
GiftItem SpecialItem::BelowTop(int kind, int quantity, int stars) {
    return RuneGift(kind, quantity, BuildSettings::Instance().LimitMaxStarRune - stars);
}
// Here the star counts from 1: 5 is stored as 4.
GiftItem SpecialItem::GetRandomRuneStarFromQuantity(int quantity, int star) {
    return RuneGift(-1, quantity, star - 1);
}

// The choice is kept under a key made from the bundle and the place, and comes back with its own
// quantity. Without a bundle there is no key, and then even the fallback is not given.
static std::vector<GiftItem> PickOf(const ShopItemData* bundle, int index,
                                    std::optional<GiftItem> otherwise = {}) {
    if (!bundle) {
        Log::Error("Data null");
        return {};
    }
    if (auto pick = PlayerView::Current().GetItemSelected(DataUtils::GetKeySelected(*bundle, index)))
        return {*pick};
    if (otherwise) return {*otherwise};
    Log::Warning("Item selected null");
    return {};
}

// The place and the bundle matter only for the Selected types.
std::vector<GiftItem> SpecialItem::RollGifts(SpecialItemType type, int quantity, int index,
                                             const ShopItemData* data) {
    constexpr int kDamage = static_cast<int>(RuneType::Damage),
                  kCooldown = static_cast<int>(RuneType::Cooldown);
    std::vector<GiftItem> gifts;
    switch (type) {
        case SpecialItemType::Rune5Star:  // its quantity is the kind
            return {RollTopRune(quantity)};
        case SpecialItemType::RandomRune3Star:
        case SpecialItemType::RandomRune4Star:
        case SpecialItemType::RandomRune5Star:
        case SpecialItemType::RandomRune6Star:
            // Drawn one by one, so that three runes can be of three kinds.
            for (int i = 0; i < quantity; ++i) gifts.push_back(RuneGift(-1, 1, GetStarRune(type)));
            return gifts;
        case SpecialItemType::Rune3Power3Wisdom:
            // A quantity of 2 gives 12 entries, six of each kind in turn.
            for (int i = 0; i < 3 * quantity; ++i)
                for (int kind : {kDamage, kCooldown}) gifts.push_back(RollTopRune(kind));
            return gifts;
        case SpecialItemType::Rune4StarPower:
            for (int i = 0; i < quantity; ++i) gifts.push_back(RollRuneBelowTop(kDamage, 1));
            return gifts;
        case SpecialItemType::ItemPack:
            // The loop takes None's value as the number of powers, so a power placed after it
            // would be left out.
            for (int i = 0; i < quantity; ++i)
                for (int power = 0; power < static_cast<int>(PowerType::None); ++power)
                    gifts.emplace_back(power, 1, ItemType::Power);
            return gifts;
        case SpecialItemType::SecretChest:
            gifts = GiftBoxRow::Draw(TableKind::SECRET_CHEST, 0, quantity);
            if (gifts.empty()) Log::Info("random empty");
            return gifts;
        case SpecialItemType::SelectedRune4Star:
        case SpecialItemType::SelectedRune5Star:
        case SpecialItemType::SelectedRune5StarLevel5:
        case SpecialItemType::SelectedRune5StarLevel10:
        case SpecialItemType::SelectedRune5StarLevel15:
        case SpecialItemType::SelectedRune6Star:
        case SpecialItemType::SelectedRune6StarLevel20:
        case SpecialItemType::SelectedHero:
            // The type's star and level and the entry's quantity are not looked at here: the gift
            // comes as it was chosen.
            return PickOf(data, index);
        case SpecialItemType::SelectedBronzeHammer:
            // With no choice made the player still gets the hammer of id 0, in the entry's
            // quantity.
            return PickOf(data, index, GiftItem(0, quantity, ItemType::BronzeHammer));
        case SpecialItemType::SelectedSilverHammer:
            return PickOf(data, index, GiftItem(0, quantity, ItemType::SilverHammer));
        case SpecialItemType::SelectedGodHammer:
            return PickOf(data, index, GiftItem(0, quantity, ItemType::GoldHammer));
        default:
            Log::Error("[SpecialItem] Not implement: " + ToText(type));
            return gifts;
    }
}

std::vector<GiftItem> ExpandGift(const GiftItem& entry, int index, const ShopItemData* bundle) {
    constexpr int kHeroesWithPieces = 15;
    if (entry.type == ItemType::GiftRandom)
        return GiftBoxRow::Draw(TableKind::GIFT_RANDOM, entry.id, entry.quantity);
    // A negative id means pieces of no particular hero; with an id of 0 or more the entry passes
    // unchanged.
    if (entry.type == ItemType::PieceHero && entry.id < 0)
        return RandomPiecesHero::GetGiftRandom(entry.quantity, kHeroesWithPieces, entry.type);
    if (entry.type != ItemType::CustomItem) return {entry};
    // A CustomItem carries its SpecialItemType in the id.
    return SpecialItem::RollGifts(static_cast<SpecialItemType>(entry.id), entry.quantity, index, bundle);
}

// Entries are expanded once, in order; what they yield is not expanded again here.
std::vector<GiftItem> ExpandGifts(const std::vector<GiftItem>& entries) {
    std::vector<GiftItem> gifts;
    for (const GiftItem& entry : entries) AppendGifts(gifts, ExpandGift(entry));
    return gifts;
}
