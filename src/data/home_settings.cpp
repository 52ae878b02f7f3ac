/*
 * Ties the home settings to their text keys and looks up a hero's figures by his id. The lookups
 * check the id first and answer with null or an empty text, so callers must expect both.
 */
#include "data/home_settings.h"

#include "data/formulas/random_utils.h"

void ContentSkinHeroItem::Describe(Type<ContentSkinHeroItem>& t) {
    t.Field("palettes", &ContentSkinHeroItem::palettes);
    t.Field("assets", &ContentSkinHeroItem::assets);
    t.Field("IdleName", &ContentSkinHeroItem::IdleName);
    t.Field("_attackName", &ContentSkinHeroItem::_attackName);
    t.Field("_attackName1", &ContentSkinHeroItem::_attackName1);
}

std::string ContentSkinHeroItem::GetAsset(int skinId) const {
    return skinId >= 0 && skinId < std::ssize(assets) ? assets[static_cast<size_t>(skinId)] : "";
}

const std::string& ContentSkinHeroItem::RollAttackClip() const {
    // An even chance, on otherDice and not the battle's, because the clip is only for show.
    return RandomUtils::RollChance(0.5f, otherDice) ? _attackName : _attackName1;
}

void HomeSettings::Describe(Type<HomeSettings>& t) {
    t.Field("skins", &HomeSettings::skins);
    t.Field("splashArt", &HomeSettings::splashArt);
    t.Field("premiumGifts", &HomeSettings::premiumGifts);
}

// The pointer leads into the settings' own vector, so it is good only while that vector stays as
// it is.
static const ContentSkinHeroItem* FiguresOf(const std::vector<ContentSkinHeroItem>& heroes, int heroId) {
    return heroId >= 0 && heroId < std::ssize(heroes) ? &heroes[static_cast<size_t>(heroId)] : nullptr;
}
const ContentSkinHeroItem* HomeSettings::GetSkin(int heroId) const { return FiguresOf(skins, heroId); }
// The skin id plays no part: the result covers all skins of the hero, and GetAsset picks one.
const ContentSkinHeroItem* HomeSettings::GetSplashArt(int heroId, int) const {
    return FiguresOf(splashArt, heroId);
}
