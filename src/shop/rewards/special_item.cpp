/*
 * Turns a reward that stands for others into the items and runes it is worth, and tells how many
 * stars such a reward has. GetGifts takes its stars from GetStarRune for the random runes and from
 * the limit in LockScene for the others. Both work from the arguments and that limit and change
 * nothing in the player's record.
 */
#include "shop/rewards/special_item.h"

#include "data/lock_scene.h"
#include "data/records/runes.h"
#include "data/unit_types.h"

int SpecialItem::GetStarRune(SpecialItemType type) {
    switch (type) {
        case SpecialItemType::RandomRune3Star:
            return 2;
        // Stars count from 0, so a four-star rune is 3 here.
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
        // The same 0 also means one star, so it does not prove that the type is no rune.
        default:
            return 0;
    }
}

SpecialItem SpecialItem::GetGifts(SpecialItemType type, int quantity) {
    const int highest = LockScene::Instance().LimitMaxStarRune;
    auto runes = [](RuneType kind, int count, int star) {
        return RuneItem(static_cast<int>(kind), count, star, 0);
    };
    switch (type) {
        case SpecialItemType::Rune5Star:  // its quantity is the kind
            // Kinds below -1 are raised to -1, and the count is 1 whatever the quantity.
            return {{}, {runes(static_cast<RuneType>(std::max(quantity, -1)), 1, highest)}};
        case SpecialItemType::RandomRune3Star:
        case SpecialItemType::RandomRune4Star:
        case SpecialItemType::RandomRune5Star:
        case SpecialItemType::RandomRune6Star:
            return {{}, {runes(RuneType::Random, quantity, GetStarRune(type))}};
        case SpecialItemType::Rune3Power3Wisdom:
            return {{},
                    {runes(RuneType::Damage, 3 * quantity, highest),
                     runes(RuneType::Cooldown, 3 * quantity, highest)}};
        case SpecialItemType::Rune4StarPower:
            // One star below the limit: with a limit of 4 this gives 3.
            return {{}, {runes(RuneType::Damage, quantity, highest - 1)}};
        case SpecialItemType::ItemPack: {
            SpecialItem pack;
            // PowerType::None ends the list of powers and gets no item itself.
            for (int power = 0; power < static_cast<int>(PowerType::None); ++power)
                pack.items.emplace_back(power, quantity, ItemType::Power);
            return pack;
        }
        default:
            // The types the player chooses from end here too, with an error in the log and an
            // empty reward.
            Log::Error("[SpecialItem] Not implement: " + ToText(type));
            return {};
    }
}
