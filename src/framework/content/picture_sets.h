// Pictures and colours that screens ask for by their place in a set.
#pragma once
#include "engine/core/enum_names.h"
#include "engine/core/math.h"

struct Sprite;

ENUM(ImageType, None, GemShop, ShopCrystalItem, PowerItem, PowerItemMini, Language, EnemyGuide, TowerGuide,
     ImgSecret, Gem, QuestIcon, TournamentElo, TournamentRank, TournamentEnergy, RewardVideo,
     DailyDungeonEnergy)
ENUM(ColorType, None, SaleBundle)

// How the name of a hero is written on the card of a bundle.
struct SaleBundleColor {
    Color GradientColor, GradientColor1;
    Color OutlineColor;
    Color ShadowColor;
};

struct PictureSets {
    // None outside the set, and for a kind that has no set.
    static const Sprite* GetImage(ImageType type, int id);
    static const SaleBundleColor* GetColor(ColorType colorType, int index);
    // The hero's first look for one that has no picture: other players may wear looks of a newer game.
    static const Sprite* GetHeroImageFromResources(int heroId, int skinId);
};
