/*
 * Tells from the name of an ItemType whether it is a hero's skin and whose, so new items must
 * follow that naming.
 */
#include "data/hero_type.h"

#include "engine/core/log.h"

bool IsTypeHeroSkin(ItemType type) {
    std::string_view name = NamesOf(type).Name(static_cast<int>(type));
    auto has = [name](std::string_view word) { return name.find(word) != std::string_view::npos; };
    return type != ItemType::SkinHero && has("Skin") && !has("Shop");
}

HeroType GetHeroType(ItemType type) {
    std::string_view name = NamesOf(type).Name(static_cast<int>(type));
    // The first hero, in the order of the enumeration, whose name occurs anywhere in the item's
    // name wins: DaenaSkinHalloween gives Daena.
    for (const auto& hero : NamesOf(HeroType::None).Entries())
        if (name.find(hero.name) != std::string_view::npos) return static_cast<HeroType>(hero.value);
    Log::Error((IsTypeHeroSkin(type) ? "Hero not implement: " : "[Reward] Skin type not found: ") +
               ToText(type));
    return HeroType::None;
}
