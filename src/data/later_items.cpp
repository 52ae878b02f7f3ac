/*
 * Tells whether an item lies beyond what this build knows, by its id for kinds with a list of
 * their own and by its type for the rest.
 */
#include "data/later_items.h"

#include "data/hero_type.h"
#include "data/records/runes.h"

bool IsOfLaterVersion(const BaseItem& item) {
    switch (item.type) {
        case ItemType::Rune:
            return item.id >= static_cast<int>(RuneType::None);
        case ItemType::Hero:
        case ItemType::PieceHero:
        case ItemType::SkinHero:
            return item.id >= static_cast<int>(HeroType::None);
        case ItemType::CustomItem:
            // SelectedGodHammer is 31 and None 32, so a custom item of id 32 or more has to wait.
            return item.id >= static_cast<int>(SpecialItemType::None);
        default:
            return NamesOf(item.type).Name(static_cast<int>(item.type)).empty();
    }
}
