// Where the pictures and templates of everything that has an id are found. Nothing else spells these paths.
#pragma once
#include <string>
#include <string_view>

#include "data/game_mode.h"
#include "data/item_type.h"
#include "data/stat_type.h"

struct GiftItem;
struct Sprite;

struct PathUtils {
    // ---- heroes, by hero and skin ----
    static std::string HeroIcon(int heroId, int skinId);
    static std::string HeroIngameIcon(int heroId, int skinId);
    static std::string HeroLargeIcon(int heroId, int skinId);
    static std::string HeroInfoIcon(int heroId, int skinId);
    static std::string HeroSplashArt(int heroId, int skinId);
    static std::string HeroSkillIcon(int heroId, int skillIndex);
    static std::string SaleBundleHeroBorder(int heroId);

    // ---- the rest of the battle ----
    static std::string StatIcon(StatType statType, bool isMeleeAttack);
    static std::string EnemyMiniIcon(int id);
    static std::string GuideEnemyIcon(int id);
    static std::string GuideTowerIcon(int branch, int level);
    static std::string GuideRuneIcon(int id);
    static std::string EncyclopediaTips(int id);
    static std::string TowerPurpleIcon(int towerId);
    static std::string SkillGodIcon(int godId, int skillId);
    static std::string GodIconUpcoming(int godId);
    static std::string MapIcon(int id);
    static std::string TournamentMapIcon(int id);
    static std::string DailyDungeonTopazIcon(int index);
    static std::string HalloweenMapIcon(int id);
    static std::string ChristmasMapIcon(int id);
    static std::string NewYearMapIcon(int id);

    // ---- shop, items and runes ----
    static std::string ShopIcon(int imageId);
    static std::string ShopWeekBundle(int imageId);
    static std::string ShopHeroIcon(int id);
    static std::string ShopSubIcon(int id);
    static std::string ShopResourceIcon(int id);
    static std::string ShopBg(int id);
    static std::string ShopTowerIcon(int id);
    static std::string EventGiftIcon(int itemType, int id);
    static std::string RuneIcon(int star);
    static std::string RuneIconNew(int star);
    static std::string RuneTypeIcon(int id);
    static std::string RandomRuneStar(int star);  // 3 to 6; empty for others
    static std::string FrameRandomRuneStar(int id);
    static std::string GemIcon(int variant);
    static std::string CrystalIcon() { return "SpentsIcons/crystal_large"; }
    static std::string CrystalKeyOpen() { return "EventsIcons/runekeyopen"; }
    static std::string MileageIcon() { return "SpentsIcons/mileage"; }
    static std::string GuideUnknown() { return "SpentsIcons/item_unknown"; }
    static std::string ItemViewPath(int type);
    // The icon's name below EventsIcons/; empty where there is none.
    static std::string GetSpecialItemPath(int id);

    // ---- the player's world ----
    static std::string CountryImagePath(std::string_view code);
    static std::string LanguageIcon(int index);
    static std::string TierIcon(int tier);

    static constexpr std::string_view COUNTRY_IMAGE = "CountryImage/";
    static constexpr int UNLOCK_PURPLE_TOWER_LEVEL = 5;
    // Where the splash arts of the hero room stand.
    static constexpr std::string_view pathDataFixPosSplashHeroRoom = "fix_pos_splash_hero";

    // What a battle of that mode costs; None where it costs nothing.
    static ItemType GetEnergyItemType(GameMode mode);

    // The icon of any item. `star` is a rune's star or a skin's id. What has no picture of its own shows the
    // unknown item.
    static const Sprite* GetIcon(ItemType type, int id, int star = 0, bool isLarge = false, int typeIcon = 0);
    static const Sprite* GetIcon(const GiftItem& data, bool isLarge = false, int typeIcon = 0);
    // Its colour tells how rare the thing is, wherever it is shown.
    static const Sprite* ItemFrame(const GiftItem& item);
    static const Sprite* GetEventGiftItem(int type, int id);

    // ---- nobody calls these at present ----
    static std::string PowerItemUnknown() { return "SpentsIcons/power_item_unknown"; }
    // Behind an icon; none for most items.
    static const Sprite* GetFrame(ItemType type, int id);
};

struct TemplatePaths {
    static std::string Enemy(int id);
    static std::string Soldier(int id);
    static std::string DragonSoldier(int index);  // 0 to 5: three levels, then three branches
    static std::string Tower(int id, int level, int branch);
    static std::string Bullet(int id);
    static std::string Effect(int id);
    // Every hero has one template; the skin is put on afterwards.
    static std::string Hero(int heroId, int skinId);
    static std::string SkillHero(int id);
    static std::string RunePassive(const std::string& god) { return "RunePassive/Rune" + god + "Passive"; }
    static std::string Aura(int id);
    static std::string UIHeroColosseum(int heroId);
    static std::string UIEnemyColosseum(int enemyId);

    static std::string Map(int id);
    static std::string DailyDungeonTopazMap(int id);
    static std::string TournamentMap(int id);
    static std::string HalloweenMap(int id);
    static std::string ChristmasMap(int id);
    static std::string NewYearMap(int id);
    static std::string ColosseumMap(int stageId);  // one arena for all stages
    static std::string TrialOfGodsMap(int stageId);

    // ---- nobody calls these at present ----
    static std::string Item(int id);
    static std::string UI(int id);
};
