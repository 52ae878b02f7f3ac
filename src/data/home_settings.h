// How the heroes show themselves at home, and what the premium edition brings along.
#pragma once
#include "data/settings.h"

// The figures of one hero, by the id of his skin.
struct ContentSkinHeroItem {
    std::vector<std::string> palettes;
    std::vector<std::string> assets;  // puppets
    std::string IdleName, _attackName, _attackName1;

    // Empty for a skin that has no figure.
    std::string GetAsset(int skinId) const;
    // Either of the two.
    const std::string& RollAttackClip() const;
    static void Describe(Type<ContentSkinHeroItem>& t);
};

struct HomeSettings {
    static constexpr std::string_view Name = "home";
    std::vector<ContentSkinHeroItem> skins;      // by hero: where a skin is tried on
    std::vector<ContentSkinHeroItem> splashArt;  // by hero: where he stands large
    std::vector<GiftItem> premiumGifts;

    // None for a hero beyond the list.
    const ContentSkinHeroItem* GetSkin(int heroId) const;
    const ContentSkinHeroItem* GetSplashArt(int heroId, int skinId) const;
    static void Describe(Type<HomeSettings>& t);
};
