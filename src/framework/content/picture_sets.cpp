/*
 * Looks up sprites and bundle colours in fixed tables built on first use. A kind picks the table
 * and a number picks the place in it, so the order of the entries is part of the contract with
 * callers. Hero pictures take another way: their path comes from PathUtils and falls back to the
 * default skin.
 */
#include "framework/content/picture_sets.h"

#include "data/names/constants.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"

const Sprite* PictureSets::GetImage(ImageType type, int id) {
    // Stands before sets because both power kinds copy this list when the map is built.
    static const std::vector<std::string_view> powers = {
        "EventsIcons/item_event_0", "EventsIcons/item_event_1", "EventsIcons/item_event_2",
        "EventsIcons/item_event_3", "EventsIcons/item_event_4"};
    static const std::map<ImageType, std::vector<std::string_view>> sets = {
        {ImageType::GemShop, {"SpentsIcons/gem_large", "SpentsIcons/gem_bulk"}},
        {ImageType::PowerItem, powers},
        {ImageType::PowerItemMini, powers},
        {ImageType::Gem, {"EventsIcons/gem"}},
        {ImageType::QuestIcon, {"UI/quests"}},
        {ImageType::TournamentElo, {"EventsIcons/tournament_medal"}},
        {ImageType::RewardVideo, {"UI/video"}},
    };
    const auto set = sets.find(type);
    // GemShop has two pictures, so ids 0 and 1 are found and 2 gives null. The test for negative
    // ids must come before the cast below.
    if (set == sets.end() || id < 0 || id >= std::ssize(set->second)) return nullptr;
    return Sprite::Find(set->second[static_cast<size_t>(id)]);
}

const SaleBundleColor* PictureSets::GetColor(ColorType colorType, int index) {
    // Gold, blue and purple.
    static const SaleBundleColor colors[] = {
        {Color::FromHex(0xFFF3B0), Color::FromHex(0xFFC23C), Color::FromHex(0x8A4B14),
         Color::FromHex(0x4A2810)},
        {Color::FromHex(0xD8F4FF), Color::FromHex(0x5CB8F0), Color::FromHex(0x1F4E86),
         Color::FromHex(0x142A4A)},
        {Color::FromHex(0xF3DCFF), Color::FromHex(0xB57BEA), Color::FromHex(0x54288A),
         Color::FromHex(0x2E1848)},
    };
    // The pointer leads into the static table: it stays valid, and callers must not free it.
    return colorType == ColorType::SaleBundle && index >= 0 && index < std::ssize(colors) ? &colors[index]
                                                                                          : nullptr;
}

const Sprite* PictureSets::GetHeroImageFromResources(int heroId, int skinId) {
    const std::string path = PathUtils::HeroIcon(heroId, skinId);
    // Only the wanted skin is tested with Has; the default skin goes to Find unchecked.
    return Sprite::Find(Sprite::Has(path) ? path
                                          : PathUtils::HeroIcon(heroId, Constants::DEFAULT_HERO_SKIN_ID));
}
