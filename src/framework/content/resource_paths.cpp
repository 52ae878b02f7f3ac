/*
 * Builds resource paths from ids and picks the sprites for items. The PathUtils and TemplatePaths
 * methods mostly join a fixed folder and name with their numbers through Path, without asking
 * whether the resource exists. For an item, GetIcon asks IconPath for the path, which in turn uses
 * the single path methods and GetSpecialItemPath. An empty path means that there is no picture,
 * and GetIcon turns it into a log entry and the unknown item. Apart from the player's membership,
 * which decides one icon, the paths depend on the arguments alone.
 */
#include "framework/content/resource_paths.h"

#include "data/data_utils.h"
#include "data/hero_type.h"
#include "data/language_type.h"
#include "data/player_view.h"
#include "data/records/shop.h"
#include "engine/core/log.h"
#include "engine/draw/draw.h"

// Numbers and texts behind each other.
template <class... Parts>
static std::string Path(const Parts&... parts) {
    std::string path;
    auto add = [&path](const auto& part) {
        // Only a plain int is written as digits. Another integer type, such as size_t, would take
        // the other branch and be appended as a single character, so cast it to int before passing
        // it.
        if constexpr (std::is_same_v<std::decay_t<decltype(part)>, int>)
            path += std::to_string(part);
        else
            path += part;
    };
    (add(parts), ...);
    return path;
}

// The hero's id appears twice, in the folder and in the file name: kind hero_icon, hero 3 and skin
// 2 give HeroIcons/Hero_3/hero_icon_3_2. The public methods below differ only in the kind they
// pass.
static std::string HeroPicture(const char* kind, int heroId, int skinId) {
    return Path("HeroIcons/Hero_", heroId, "/", kind, "_", heroId, "_", skinId);
}
std::string PathUtils::HeroIcon(int heroId, int skinId) { return HeroPicture("hero_icon", heroId, skinId); }
std::string PathUtils::HeroIngameIcon(int heroId, int skinId) {
    return HeroPicture("hero_icon_ingame", heroId, skinId);
}
std::string PathUtils::HeroLargeIcon(int heroId, int skinId) {
    return HeroPicture("hero_large", heroId, skinId);
}
std::string PathUtils::HeroInfoIcon(int heroId, int skinId) {
    return HeroPicture("hero_info_icon", heroId, skinId);
}
std::string PathUtils::HeroSplashArt(int heroId, int skinId) {
    return HeroPicture("hero_info_splash", heroId, skinId);
}
std::string PathUtils::HeroSkillIcon(int heroId, int skillIndex) {
    // Here the index comes before the hero and has no underscore in front: hero 3 and skill 1 give
    // HeroIcons/Hero_3/hero_skill_icon1_3.
    return Path("HeroIcons/Hero_", heroId, "/hero_skill_icon", skillIndex, "_", heroId);
}
std::string PathUtils::SaleBundleHeroBorder(int heroId) {
    return Path("SaleBundleHeroBorders/heroborder_", heroId);
}

// The switch finds the file name and the folder is added once at the end. isMeleeAttack matters
// for DAMAGE alone.
std::string PathUtils::StatIcon(StatType statType, bool isMeleeAttack) {
    // Each case must set the name or return, because appending a null pointer to a string is
    // undefined.
    const char* name = nullptr;
    switch (statType) {
        case StatType::HEALTH:
            name = "icon_life";
            break;
        case StatType::MOVE_SPEED:
            name = "icon_move_speed";
            break;
        case StatType::ATTACK_SPEED:
            name = "icon_atk_speed";
            break;
        case StatType::ARMOR:
            name = "icon_armor";
            break;
        case StatType::RESISTANCE:
            name = "icon_resistance";
            break;
        case StatType::DAMAGE:
            name = isMeleeAttack ? "icon_damage" : "icon_range_damage";
            break;
        case StatType::CRIT_RATE:
            name = "icon_crit_rate";
            break;
        case StatType::CRIT_DAMAGE:
            name = "icon_crit_damage";
            break;
        case StatType::LIFE_STEAL:
            name = "icon_life_steal";
            break;
        case StatType::ATTACK_RANGE:
            name = "icon_range";
            break;
        case StatType::HP_REGEN:
            name = "icon_hp_regen";
            break;
        case StatType::TIME_RESPAWN:
            name = "icon_respawn_time";
            break;
        case StatType::SKILL_COOLDOWN:
            name = "icon_cooldown_reduction";
            break;
        case StatType::IGNORE_DEF:
            name = "icon_armor_penetration";
            break;
        case StatType::IGNORE_MAGIC_RES:
            name = "icon_magic_res_penetration";
            break;
        default:
            Log::Error("[Path] Stat not implement");
            // Returns at once, since GuideUnknown is already a whole path and must not get
            // UI/Stats/ in front.
            return GuideUnknown();
    }
    return Path("UI/Stats/", name);
}
std::string PathUtils::EnemyMiniIcon(int id) { return Path("EnemiesIcons/enemy_miniicon_", id); }
std::string PathUtils::GuideEnemyIcon(int id) { return Path("GuideEnemies/guide_", id); }
// Takes the branch before the level, while TemplatePaths::Tower takes the level before the branch.
// All are ints, so the compiler does not notice a swap.
std::string PathUtils::GuideTowerIcon(int branch, int level) {
    return Path("GuideTowers/tower_", branch, "_", level);
}
std::string PathUtils::GuideRuneIcon(int id) { return Path("GuideRunes/rune_guide_", id); }
std::string PathUtils::EncyclopediaTips(int id) { return Path("GameplayTips/", id); }
// The 5 is part of the text and is not taken from UNLOCK_PURPLE_TOWER_LEVEL; changing that
// constant leaves this path as it is.
std::string PathUtils::TowerPurpleIcon(int towerId) { return Path("EventsIcons/tower_", towerId, "_5"); }
std::string PathUtils::SkillGodIcon(int godId, int skillId) {
    return Path("GodIcons/God_", godId, "/Skill", skillId);
}
std::string PathUtils::GodIconUpcoming(int godId) {
    // The god's id stands in both the folder and the file: god 2 gives
    // GodIcons/God_2/god_2_avatar_upcoming.
    return Path("GodIcons/God_", godId, "/god_", godId, "_avatar_upcoming");
}

std::string PathUtils::MapIcon(int id) { return Path("MapsIcons/map_icon_", id); }
// Shares the pictures of the ordinary maps. A negative id is raised to 0, so -1 shows map_icon_0.
std::string PathUtils::TournamentMapIcon(int id) { return MapIcon(std::max(id, 0)); }
std::string PathUtils::DailyDungeonTopazIcon(int index) {
    return index >= 0 && index < 3 ? Path("MapsIcons/daily_dungeon_topaz_map_icon_", index)
                                   : "MapsIcons/map_icon_";
}
std::string PathUtils::HalloweenMapIcon(int id) { return Path("MapsIcons/halloween_map_icon_", id); }
std::string PathUtils::ChristmasMapIcon(int id) { return Path("MapsIcons/christmas_map_icon_", id); }
std::string PathUtils::NewYearMapIcon(int id) { return Path("MapsIcons/newyear_map_icon_", id); }

std::string PathUtils::ShopIcon(int imageId) { return Path("Shop/shop_image_", imageId); }
std::string PathUtils::ShopWeekBundle(int imageId) { return Path("Shop/shop_bundle_", imageId); }
std::string PathUtils::ShopHeroIcon(int id) { return Path("Shop/shop_hero_", id); }
std::string PathUtils::ShopSubIcon(int id) { return Path("Shop/shop_sub_", id); }
std::string PathUtils::ShopResourceIcon(int id) { return Path("Shop/shop_resource_", id); }
std::string PathUtils::ShopBg(int id) { return Path("Shop/shop_panel_", id); }
std::string PathUtils::ShopTowerIcon(int id) { return Path("Shop/shop_tower_", id); }
std::string PathUtils::EventGiftIcon(int itemType, int id) {
    return Path("Events/FederycLaunch/gift_", itemType, "_", id);
}
std::string PathUtils::RuneIcon(int star) { return Path("RunesIcons/rune_", star); }
std::string PathUtils::RuneIconNew(int star) { return Path("RunesIcons/rune_new_", star); }
std::string PathUtils::RuneTypeIcon(int id) { return Path("RunesIcons/rune_type_", id); }
// Pictures of runes count their stars from zero.
std::string PathUtils::RandomRuneStar(int star) {
    // Three stars give rune_random_2_star and six give rune_random_5_star. The empty string for
    // other counts is left to the caller to handle.
    return star >= 3 && star <= 6 ? Path("DailysIcons/rune_random_", star - 1, "_star") : "";
}
std::string PathUtils::FrameRandomRuneStar(int id) { return Path("DailysIcons/frame_", id); }
std::string PathUtils::GemIcon(int variant) {
    // Variant 1 is the bulk picture and every other number the large one, so the default typeIcon
    // of 0 in GetIcon leads to gem_large. PictureSets keeps the same order for GemShop.
    return variant == 1 ? "SpentsIcons/gem_bulk" : "SpentsIcons/gem_large";
}
std::string PathUtils::ItemViewPath(int type) { return Path("UI/ItemView/ItemView_", type); }

// Gives a bare file name without a folder; IconPath puts EventsIcons/ in front. Several items
// share one picture, and those where the player selects something mostly show "select".
std::string PathUtils::GetSpecialItemPath(int id) {
    auto item = static_cast<SpecialItemType>(id);
    switch (item) {
        case SpecialItemType::Rune5Star:
        case SpecialItemType::RandomRune5Star:
        case SpecialItemType::SelectedRune5Star:
        case SpecialItemType::SelectedRune5StarLevel5:
        case SpecialItemType::SelectedRune5StarLevel10:
        case SpecialItemType::SelectedRune5StarLevel15:
            // The number in the name is one less than the stars: five stars use rune_4, three
            // stars rune_2.
            return "rune_4_-1";
        case SpecialItemType::RandomRune3Star:
            return "rune_2_-1";
        case SpecialItemType::RandomRune4Star:
        case SpecialItemType::SelectedRune4Star:
        case SpecialItemType::Rune3Power3Wisdom:
        case SpecialItemType::Rune4StarPower:
            return "rune_3_-1";
        case SpecialItemType::ItemPack:
            return "icon_5_powerup";
        case SpecialItemType::SecretChest:
            return "secret_chest";
        case SpecialItemType::RandomRune6Star:
            return "rune_5_-1";
        case SpecialItemType::SelectedHero:
        case SpecialItemType::SelectedRune6Star:
        case SpecialItemType::SelectedSkin:
        case SpecialItemType::SelectedRune6StarLevel20:
        case SpecialItemType::SelectedHeroPiece:
            return "select";
        case SpecialItemType::None:
            // None is an expected value, so it gives an empty name without a log entry here,
            // unlike an unknown id below. GetIcon still logs both, because the path stays empty.
            return "";
        default:
            Log::Error("not implement: " + ToText(item));
            return "";
    }
}

std::string PathUtils::CountryImagePath(std::string_view code) { return Path(COUNTRY_IMAGE, code); }
std::string PathUtils::LanguageIcon(int index) {
    // The file name holds both the number and the name of the language, as in index, underscore,
    // name. Reordering or renaming LanguageType therefore means renaming the pictures too.
    return Path("LanguagesIcons/", index, "_", ToText(static_cast<LanguageType>(index)));
}
ItemType PathUtils::GetEnergyItemType(GameMode mode) { return DataUtils::GetEnergyItemType(mode); }
std::string PathUtils::TierIcon(int tier) { return Path("TournamentRanksIcons/rank_", tier); }

// Empty for items without a picture.
static std::string IconPath(ItemType type, int id, int star, bool isLarge, int typeIcon) {
    // isLarge changes only Ruby and Topaz, and typeIcon only a large Ruby. For the other types
    // both are ignored.
    switch (type) {
        case ItemType::Ruby:
            return isLarge ? PathUtils::GemIcon(typeIcon) : "EventsIcons/gem";
        case ItemType::Power:
            return Path("EventsIcons/item_event_", id);
        case ItemType::Hero:
        case ItemType::UpLevelHero:
            // Heroes are shown in skin 0, whatever star says.
            return PathUtils::HeroIcon(id, 0);
        case ItemType::PieceHero:
            // A negative id stands for a piece of no particular hero; 0 and above name the hero
            // whose picture is shown.
            return id < 0 ? "EventsIcons/piece_random" : PathUtils::HeroIcon(id, 0);
        case ItemType::SkinHero:
            // For this type star carries the skin's id. The path is not tested here, so there is
            // no fallback to the default skin as in PictureSets::GetHeroImageFromResources.
            return PathUtils::HeroIcon(id, star);
        case ItemType::Topaz:
            return isLarge ? PathUtils::CrystalIcon() : "EventsIcons/crystal";
        case ItemType::TournamentElo:
            return "EventsIcons/tournament_medal";
        case ItemType::Rune:
            // The star goes into the name unchanged, so it has to count from zero like the
            // pictures: star 4 gives rune_4_-1, the same picture that Rune5Star gets.
            return Path("EventsIcons/rune_", star, "_-1");
        case ItemType::TournamentEnergy:
            return "EventsIcons/stamina_tournament";
        case ItemType::RewardVideo:  // members get its gift without one
            // Asked anew on each call, so a sprite fetched before the membership changed has to be
            // fetched again.
            return PlayerView::Current().HasMembership() ? "UI/gift" : "UI/video";
        case ItemType::RuneKey:
            return PathUtils::CrystalKeyOpen();
        case ItemType::CustomItem: {
            // Like those of fewer stars, and not like a hero to choose.
            const auto special = static_cast<SpecialItemType>(id);
            // GetSpecialItemPath would answer "select" for these two. With the id swapped first,
            // the path becomes EventsIcons/rune_5_-1. The id is a copy, so the caller's item keeps
            // its own.
            if (special == SpecialItemType::SelectedRune6Star ||
                special == SpecialItemType::SelectedRune6StarLevel20)
                id = static_cast<int>(SpecialItemType::RandomRune6Star);
            std::string name = PathUtils::GetSpecialItemPath(id);
            // An empty name must stay empty. With the folder in front it would no longer look
            // empty, and GetIcon would not fall back to the unknown item.
            return name.empty() ? "" : "EventsIcons/" + name;
        }
        case ItemType::GiftRandom:
            return "UI/gift_random";
        case ItemType::HeroSelectedSpecial:
            return "UI/hero_choice";
        case ItemType::Mileage:
        case ItemType::Vip:
            return PathUtils::MileageIcon();
        case ItemType::UnlockTowerPurple:
            return PathUtils::TowerPurpleIcon(id);
        case ItemType::CampaignEnergy:
        case ItemType::Stamina:
            return "EventsIcons/stamina";
        case ItemType::DailyDungeonTopazEnergy:
            return "EventsIcons/dungeon_stamina";
        case ItemType::HalloweenEnergy:
            return "EventsIcons/stamina_halloween";
        case ItemType::ChristmasEnergy:
            return "EventsIcons/stamina_christmas";
        case ItemType::NewYearEnergy:
            return "EventsIcons/stamina_newyear";
        case ItemType::HalloweenCandy:
            return "EventsIcons/icon_candy_hlw";
        case ItemType::ChristmasCurrency:
            return "EventsIcons/icon_christmas";
        case ItemType::NewYearCurrency:
            return "EventsIcons/icon_newyear";
        case ItemType::ColosseumCurrency:
            return "EventsIcons/icon_colosseum_coin";
        case ItemType::AutoTicket:
            // A day of them, and all days.
            return id > 0 ? Path("Shop/auto_", id) : "EventsIcons/icon_auto_scroll";
        case ItemType::RookieMedal:
            return "EventsIcons/icon_rookie_medal";
        case ItemType::ZirozoCoin:
            return "EventsIcons/zirozo_coin";
        case ItemType::BronzeHammer:
            return "EventsIcons/bronze_hammer";
        case ItemType::SilverHammer:
            return "EventsIcons/silver_hammer";
        case ItemType::GoldHammer:
            return "EventsIcons/gold_hammer";
        case ItemType::BronzeChest:
            return "EventsIcons/bronze_chest";
        case ItemType::SilverChest:
            return "EventsIcons/silver_chest";
        case ItemType::GoldChest:
            return "EventsIcons/gold_chest";
        default:
            // Some item types each stand for the skins of one hero. Their hero comes from the type
            // and the skin from type and id together. This test must come first, since other types
            // that reach this point have no hero to ask for.
            if (!IsTypeHeroSkin(type)) return "";
            return PathUtils::HeroIcon(static_cast<int>(GetHeroType(type)), GetSkinId(type, id));
    }
}

// The rarity is an index into kFrames, from 0 for the plain frame to 4 for the special one.
// SkinRarity gives the starting value, and the switch replaces it for types with a fixed colour.
const Sprite* PathUtils::ItemFrame(const GiftItem& item) {
    static constexpr std::string_view kFrames[] = {"UI/item_frame", "UI/item_frame_rare",
                                                   "UI/item_frame_epic", "UI/item_frame_legend",
                                                   "UI/item_frame_special"};
    int rarity = SkinRarity(item);
    switch (item.type) {
        case ItemType::Power:
            rarity = 1;
            break;
        case ItemType::CustomItem:  // as what it stands for: only the powers have a colour
            // ItemPack is drawn with a power-up icon, so it gets the same frame as Power; other
            // custom items get the plain one.
            rarity = item.id == static_cast<int>(SpecialItemType::ItemPack) ? 1 : 0;
            break;
        case ItemType::UnlockTowerPurple:
            rarity = 2;
            break;
        case ItemType::BronzeChest:
        case ItemType::SilverChest:
        case ItemType::GoldChest:
            rarity = 3;
            break;
        default:
            break;
    }
    // A negative rarity becomes the plain frame. There is no upper limit here, so a rarity above 4
    // needs a new entry in kFrames first.
    return Sprite::Find(kFrames[std::max(rarity, 0)]);
}

const Sprite* PathUtils::GetIcon(ItemType type, int id, int star, bool isLarge, int typeIcon) {
    std::string path = IconPath(type, id, star, isLarge, typeIcon);
    // The type and id are logged so that an item added without a case in IconPath can be found.
    // The screen goes on with SpentsIcons/item_unknown. This covers only an empty path; one that
    // is spelled but has no resource is not noticed here.
    if (path.empty()) Log::Error("Icon not implement: " + ToText(type) + " index: " + std::to_string(id));
    return Sprite::Find(path.empty() ? GuideUnknown() : path);
}

const Sprite* PathUtils::GetIcon(const GiftItem& data, bool isLarge, int typeIcon) {
    // IconPath expects a skin's id in the place of the star, but GiftItem keeps the two in
    // separate fields. Passing data.star for a skin would ask for the wrong look.
    const int star = data.type == ItemType::SkinHero ? data.idSkin : data.star;
    return GetIcon(data.type, data.id, star, isLarge, typeIcon);
}

// Does not pass through IconPath, so it has neither the log entry nor the unknown item of GetIcon.
const Sprite* PathUtils::GetEventGiftItem(int type, int id) { return Sprite::Find(EventGiftIcon(type, id)); }

const Sprite* PathUtils::GetFrame(ItemType type, int id) {
    // The id of the custom item is used directly as the number of the frame. Other types give
    // null, so callers must check before drawing.
    return type == ItemType::CustomItem ? Sprite::Find(FrameRandomRuneStar(id)) : nullptr;
}

std::string TemplatePaths::Enemy(int id) { return Path("Enemies/enemy_", id); }
std::string TemplatePaths::Soldier(int id) { return Path("Soldiers/soldier_", id); }
std::string TemplatePaths::DragonSoldier(int index) {
    if (index < 0 || index > 5) return "Soldiers/dragon_";
    // Indices 0 to 3 raise the first number and leave the second at 0; from there on the second
    // one rises. Index 2 gives dragon_4_2_0, 3 gives dragon_4_3_0 and 5 gives dragon_4_3_2.
    return Path("Soldiers/dragon_4_", std::min(index, 3), "_", std::max(index - 3, 0));
}
std::string TemplatePaths::Tower(int id, int level, int branch) {
    return Path("Towers/tower_", id, "_", level, "_", branch);
}
std::string TemplatePaths::Bullet(int id) { return Path("Bullets/bullet_", id); }
std::string TemplatePaths::Effect(int id) { return Path("Effects/effect_", id); }
std::string TemplatePaths::Item(int id) { return Path("Items/item_", id); }
std::string TemplatePaths::UI(int id) { return Path("UI/UI_", id); }
// The skin's id is accepted but not used, and the name always ends in _0.
std::string TemplatePaths::Hero(int heroId, int) { return Path("Heroes/hero_", heroId, "_0"); }
std::string TemplatePaths::SkillHero(int id) { return Path("SkillHeroes/skillhero_", id); }
std::string TemplatePaths::Aura(int id) { return Path("Aura/aura_", id); }
std::string TemplatePaths::UIHeroColosseum(int heroId) {
    // A negative id is raised to 0, so -1 loads Hero_0. The enemies below have no such limit.
    return Path("Colosseum/UIHeroes/Hero_", std::max(heroId, 0));
}
std::string TemplatePaths::UIEnemyColosseum(int enemyId) {
    return Path("Colosseum/UIEnemies/Enemy_", enemyId);
}

std::string TemplatePaths::Map(int id) { return Path("Maps/map_", id); }
std::string TemplatePaths::DailyDungeonTopazMap(int id) { return Path("Maps/daily_dungeon_topaz_map_", id); }
// The one map template here that lies in EndlessMaps/ and not in Maps/, although its icon comes
// from the ordinary MapsIcons/.
std::string TemplatePaths::TournamentMap(int id) { return Path("EndlessMaps/tournament_map_", id); }
std::string TemplatePaths::HalloweenMap(int id) { return Path("Maps/halloween_map_", id); }
std::string TemplatePaths::ChristmasMap(int id) { return Path("Maps/christmas_map_", id); }
std::string TemplatePaths::NewYearMap(int id) { return Path("Maps/newyear_map_", id); }
std::string TemplatePaths::ColosseumMap(int stageId) {
    // min, not max: every stage from 0 up becomes 0, so stage 7 loads colosseum_map_0 too.
    return Path("Maps/colosseum_map_", std::min(stageId, 0));
}
std::string TemplatePaths::TrialOfGodsMap(int stageId) {
    // max, unlike the line for the colosseum: stage 7 keeps its own map 7, and only negative
    // stages become 0.
    return Path("Maps/trial_of_god_map_", std::max(stageId, 0));
}
