// Whatever a table names has to exist: enemies, maps, heroes, looks, towers and texts.
#include <nlohmann/json.hpp>

#include "content/absences.h"
#include "content/content_check.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/event_settings.h"
#include "data/game_limits.h"
#include "data/map_table.h"
#include "data/names/loc_keys.h"
#include "data/records/gods.h"
#include "data/records/maps.h"
#include "data/records/plans.h"
#include "data/records/power_items.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "data/records/tutorial.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"
#include "engine/core/content.h"
#include "player/shop/plan_data.h"

// The tables as the game has them.
static BaseData& Load() {
    // An empty map_data is taken as the sign that nothing has been loaded, so later calls reuse
    // the tables that are there.
    if (BaseData::Instance().map_data.empty()) DataStorage::Instance().LoadData();
    return BaseData::Instance();
}

static TableLoad ReadStrictly() {
    TableLoad load;
    load.isStrict = true;
    DataStorage::ReadAll(load);
    return load;
}

// A map's guests are looked up in the tables: what is missing there would be told again for each of them.
static bool AreTablesWhole(std::vector<std::string>& faults) {
    // The tables are read strictly once for all callers, but each caller gets its own fault. A
    // check that stops here therefore fails instead of passing without having looked.
    static const bool areWhole = ReadStrictly().faults.empty();
    if (!areWhole) faults.push_back("not looked at before Content.Tables passes");
    return areWhole;
}

// Looks from both sides: what the strict reading finds wrong inside the tables, and which files in
// the folder that reading never opened.
CONTENT_CHECK(Tables) {
    const TableLoad load = ReadStrictly();
    // This assignment replaces the whole list, so it has to come before anything is added to it.
    faults = load.faults;
    const std::set<std::string> read(load.files.begin(), load.files.end());
    for (const std::string& file : ContentFiles("tables", ".csv"))
        if (!read.contains(file)) faults.push_back(file + ": nothing reads this table");
}

ABSENCE_CHECK(TableKinds) {
    BaseData::Reset();  // other tests register records of their own
    // Loads directly after the reset, so that HasTable answers for what the game's own loading
    // brings and not for records left by another test.
    DataStorage::Instance().LoadData();
    for (const auto& kind : NamesOf(TableKind{}).Entries())
        if (kind.value != 0)
            absences.Need(BaseData::Instance().HasTable(static_cast<TableKind>(kind.value)), "table",
                          std::string(kind.name), "data/table_kind.h");
}

// Compares the loaded settings with a default-constructed object, name by name. A setting that
// equals its default counts as absent, whether the file omits it or spells out the same value.
// Both sides come from the same type, so each name looked up in blank is there; the const lookup
// must not meet a missing key.
ABSENCE_CHECK(EventSettings) {
    const Json settings = ToJson(Settings<EventSettings>()), blank = ToJson(EventSettings());
    for (const auto& [name, value] : settings.items())
        absences.Need(value != blank[name], "setting", name, "settings/event.json");
}

// A step may leave either key empty, which means there is no text to look for. A key "tap" is
// sought as "tutorial/tap".
ABSENCE_CHECK(TutorialTexts) {
    for (const StepTutorialData* step : Load().GetTableRows<TableKind::TUTORIAL_CONFIG>())
        for (const std::string& key : {step->dialog, step->descFocus})
            if (!key.empty()) absences.NeedText("tutorial/" + key, "tables/tutorial/tutorial_config.csv");
}

// Each kind of map goes through its own reader, which receives the fault list and can add to it.
// The lambdas then test what needs other tables or several values together, and leave out a map
// whose table could not be read.
CONTENT_CHECK(MapTables) {
    if (!AreTablesWhole(faults)) return;
    BaseData& data = Load();
    // Maps count from 0, so with 20 maps the limit has to be 19.
    if (const int last = data.configMap.MaxNumberMap - 1; BuildSettings::Instance().LimitNumberMap != last)
        faults.push_back("settings/start.json: LimitNumberMap is not the last campaign map, " +
                         std::to_string(last));
    auto check = [&](const std::vector<MapFile>& maps, auto read) {
        for (const MapFile& map : maps) read(map);
    };
    for (auto* maps : {&data.map_data, &data.challenge_map_data, &data.daily_dungeon_topaz_data,
                       &data.halloween_map_data, &data.christmas_map_data, &data.newyear_map_data})
        check(*maps, [&](const MapFile& map) {
            auto table = ReadMapData::ReadUsualMap(map, &faults);
            if (!table) return;
            // Level and branch together give the row in the tower's table. Level 3 with branch 1
            // means row 4, so the table needs at least five rows.
            for (const TowerInfo& tower : table->forbiddenTowers)
                if (tower.level + tower.branch >= data.CountTableRows(GetTowerDataType(TowerType(tower.id))))
                    faults.push_back(map.path + ".csv: tower_lock: there is no such tower");
            // The order has to be startLives >= livesFor3Stars >= livesFor2Stars, and equal values
            // pass. With 20 lives at the start, 18 and 10 are accepted, while 21 for three stars
            // is reported.
            if (table->livesFor3Stars < table->livesFor2Stars || table->startLives < table->livesFor3Stars)
                faults.push_back(map.path + ".csv: rate_3_star: the stars cannot be reached");
        });
    // Nothing is tested beyond what the reader itself puts into faults.
    check(data.tournament_map_data,
          [&](const MapFile& map) { ReadMapData::ReadMapTournament(map, false, &faults); });
    check(data.colosseum_map_data, [&](const MapFile& map) {
        auto table = ReadMapData::ReadMapColosseum(map, &faults);
        // Without a table the loop runs over an empty vector. The conditional yields a temporary
        // copy, which the loop keeps alive until it ends.
        for (const ColosseumMapData& enemy :
             table ? table->colosseumMapData : std::vector<ColosseumMapData>())
            if (!data.IsEnemy(enemy.enemyId))
                faults.push_back(map.path + ".csv: enemy_id: there is no enemy " +
                                 std::to_string(enemy.enemyId));
    });
    check(data.trial_of_gods_map_data, [&](const MapFile& map) {
        auto table = ReadMapData::ReadMapTrialOfGods(map, &faults);
        if (!table) return;
        // Only the first entry of a wave is compared with the gods, so each wave must have one.
        for (const auto& wave : table->waves) {
            const auto& gods = data.GetTableRows<TableKind::EnemyGod>();
            if (std::none_of(gods.begin(), gods.end(), [&](auto* god) { return god->id == wave[0].id; }))
                faults.push_back(map.path + ".csv: enemy_id: there is no god " + std::to_string(wave[0].id));
        }
    });
}

// Whoever may enter has seen them all, and rivals have fought on each.
CONTENT_CHECK(TournamentMaps) {
    auto read = [](const char* file) { return Json::parse(*Content::Read(file)); };
    // A missing key makes at() throw, so the check cannot pass quietly on a file without the list.
    const Json maps = read("settings/local_services.json").at("tournamentMaps");
    // The unlocking stage itself is still allowed; only higher numbers are faults.
    for (const int map : maps)
        if (map > ConfigStatics::STAGE_UNLOCK_TOURNAMENT)
            faults.push_back("settings/local_services.json: tournamentMaps: a newcomer has not seen map " +
                             std::to_string(map));
    // Only the counts are compared, so one ladder too many is a fault as well as one too few.
    if (read("settings/rivals.json").at("tournament").at("ladders").size() != maps.size())
        faults.push_back("settings/rivals.json: the tournament needs a ladder for each of its maps");
}

// The encyclopedia knows an enemy from the map on whose waves first bring him.
CONTENT_CHECK(EnemiesByMap) {
    // Broken tables have to stop the check here: a map skipped further down would leave its
    // enemies out of met, and a later map would be blamed for them.
    if (!AreTablesWhole(faults)) return;
    // Grows from map to map, so the maps must be walked in campaign order.
    std::set<int> met;
    for (size_t map = 0; map < ConfigStatics::ENEMY_IN_MAP.size(); ++map) {
        // at() throws if ENEMY_IN_MAP has more entries than there are maps.
        const MapFile& text = Load().map_data.at(map);
        const auto table = ReadMapData::ReadUsualMap(text, &faults);
        if (!table) continue;
        // A copy to be used up: each enemy who is new on this map is struck off, and what remains
        // is wrong.
        std::set<int> listed(ConfigStatics::ENEMY_IN_MAP[map].begin(),
                             ConfigStatics::ENEMY_IN_MAP[map].end());
        // The erase runs only for an enemy met for the first time. Say map 0 brought 1 and 2, and
        // map 1 has 2 and 3 in its waves and in its list. Then 3 is struck off, but 2 was met
        // before and stays in listed.
        for (const auto& wave : table->waves)
            for (const EnemySpawnInfo& enemy : wave)
                if (met.insert(enemy.id).second && listed.erase(enemy.id) == 0)
                    faults.push_back(text.path + ".csv: ENEMY_IN_MAP lacks the new enemy " +
                                     std::to_string(enemy.id));
        // What is left either came on an earlier map or does not appear in this map's waves at
        // all.
        for (int id : listed)
            faults.push_back(text.path + ".csv: ENEMY_IN_MAP lists " + std::to_string(id) +
                             ", who is not new here");
    }
}

// Follows the references from one table to another and asks each named thing for its name. The
// three helpers share one form of message, table: id: what is wrong, so a fault leads to its row.
CONTENT_CHECK(NamesInTables) {
    BaseData& data = Load();
    auto tell = [&](const std::string& table, int id, const std::string& what) {
        faults.push_back(table + ": " + std::to_string(id) + ": " + what);
    };
    // Valid maps run from 0 to MaxNumberMap - 1.
    auto needMap = [&](const std::string& table, int id, int map) {
        if (map < 0 || map >= data.configMap.MaxNumberMap)
            tell(table, id, "there is no map " + std::to_string(map));
    };
    auto needName = [&](const std::string& table, int id, const std::string& name) {
        if (name.empty()) tell(table, id, "has no name in content/texts/en.txt");
    };

    // A gate is identified by its map, so the same number serves as the row's id and as the map to
    // look for.
    for (const SideGateRow* gate : data.GetTableRows<TableKind::SIDE_GATE_DATA>())
        needMap("side_gate_data", gate->mapId, gate->mapId);
    for (const ChallengeData* map : data.GetTableRows<TableKind::ChallengeMode>())
        needMap("challenge_text_asset", map->id, map->mapId);
    for (const TrialHeroData* trial : data.GetTableRows<TableKind::TrialHero>())
        needMap("trial_hero", trial->id, trial->mapId);
    // A mapUnlockId of -1 is exempt, as it refers to no map; any other negative number is still a
    // fault.
    for (const ShopUnlockHeroItemData* hero : data.GetTableRows<TableKind::ShopUnlockHero>())
        if (hero->mapUnlockId != -1) needMap("hero_unlock", hero->id, hero->mapUnlockId);

    const auto& skins = data.GetTableRows<TableKind::HERO_SKIN>();
    for (const HeroSkinData* skin : skins)
        if (skin->heroId < 0 || skin->heroId >= data.configHero.MaxNumberHero)
            tell("hero_skin_data", skin->id, "there is no hero " + std::to_string(skin->heroId));
    // A look is found by hero and skinId together, since a skinId alone does not tell whose it is.
    // The offer holds only a skin type, from which the hero is derived first.
    for (const UnlockHeroSkinItemData* offer : data.GetTableRows<TableKind::UNLOCK_HERO_SKIN>()) {
        const int hero = static_cast<int>(GetHeroType(offer->itemSkinType));
        if (std::none_of(skins.begin(), skins.end(),
                         [&](auto* skin) { return skin->heroId == hero && skin->skinId == offer->skinId; }))
            tell("hero_skin_unlock", offer->id, "hero_skin_data has no such look");
        needName("hero_skin_unlock", offer->id, LocalizeUtils::GetHeroSkinName(hero, offer->skinId));
    }

    for (const BaseEnemyData* enemy : data.GetTableRows<TableKind::EnemyNormal>())
        needName("enemy", enemy->id, enemy->MyName());
    // The five kinds share BaseTowerData, so one loop can read them with the kind given at run
    // time. Towers are told by RowOfType rather than by an id.
    for (TableKind kind :
         {TableKind::Archer, TableKind::Barrack, TableKind::Mage, TableKind::Golem, TableKind::Dragon})
        for (const BaseTowerData* tower : data.GetTableRows<BaseTowerData>(kind))
            needName(ToText(kind), tower->RowOfType(), tower->MyName());
    for (const PowerUpItemData* power : data.GetTableRows<TableKind::Item>())
        needName("power_up_item", power->id, power->MyName());

    const BuildSettings& limits = BuildSettings::Instance();
    for (const RuneItemData* rune : data.GetTableRows<TableKind::RuneItem>()) {
        needName("runes_data", rune->id, rune->MyName());
        // The size must exceed the highest star, because values are counted from star 0: with a
        // limit of 5, six values are needed. Prices and enhancement are asked for the highest star
        // and level only.
        if (static_cast<int>(rune->values.size()) <= limits.LimitMaxStarRune ||
            !rune->PricesAtStar(limits.LimitMaxStarRune) || !rune->GetRuneEnhance(limits.LimitMaxEnhanceRune))
            tell("runes_data", rune->id, "lacks values or prices for the highest star or level");
    }
}

// Each name in the text of a skill is a column of its table, or a rule's own number.
CONTENT_CHECK(SkillTexts) {
    const BaseData& data = Load();
    // GetNamedText calls back for the names in a text, and tell answers from the skill's table. An
    // empty answer is a fault unless TextValue knows the name. The answer is handed back so that
    // the text is filled as usual.
    auto check = [&](const std::string& key, auto tell) {
        LocalizeUtils::GetNamedText(key, [&](std::string_view column) {
            std::string told = tell(column);
            if (told.empty() && !TextValue::All().contains(column))
                faults.push_back(fmt::format("{}: {{{}}} has no number in the skill's table", key, column));
            return told;
        });
    };
    // The skip test stands in the loop's condition, so the hero with HERO_ID_SKIP gets no round at
    // all. For the others, skills 0 to 3 are all required.
    for (const BaseHeroData* hero : data.GetTableRows<TableKind::Hero>())
        for (int skill = 0; hero->id != ConfigStatics::HERO_ID_SKIP && skill < 4; ++skill) {
            // Hero 2 with skill 3 gives a key that ends in "2_3".
            const std::string key = fmt::format("{}{}_{}", LocalizeKey::HERO_DETAILSSKILL, hero->id, skill);
            if (const UnitSkillData* table = hero->GetSkill(skill))
                check(key, [&](std::string_view column) { return table->GetDetails(column, 1); });
            else
                faults.push_back(key + ": there is no such skill");
        }
    // One row answers for all four skills of a god, so the skill's number goes along with the
    // column and there is no separate table that could be missing.
    for (const GodSkillData* god : data.GetTableRows<TableKind::EnemyGodSkillData>())
        for (int skill = 0; skill < 4; ++skill)
            check(fmt::format(LocalizeKey::DESC_SKILL_GOD, god->GodId, skill),
                  [&](std::string_view column) { return god->GetDetails(skill, column); });
}

CONTENT_CHECK(GiftsAndPrices) {
    // An item is nothing when its quantity is zero or negative, or when its type's number has no
    // name in ItemType.
    auto check = [&](const std::string& where, const std::vector<GiftItem>& items) {
        for (const BaseItem& item : items)
            if (item.quantity <= 0 || NamesOf(ItemType{}).Name(static_cast<int>(item.type)).empty())
                faults.push_back(where + ": " + ValueOf<BaseItem>().Print(&item) + " is nothing");
    };
    const auto& wheel = Settings<SpinSettings>();
    check("ad_gift_config", wheel.gifts);
    // Gifts and rates are separate lists, so their lengths have to agree.
    if (wheel.gifts.size() != wheel.dropRate.size())
        faults.push_back("ad_gift_config: each gift needs a dropRate");
    check("game_play", Settings<BattleSettings>().dailyDungeonTopazRewards);
    const auto& upgrades = Settings<UpgradeSettings>();
    // More rows than levels are accepted; fewer would leave the highest levels without a
    // condition.
    for (const auto* rows :
         {&upgrades.towerConditions, &upgrades.powerConditions, &upgrades.purpleConditions})
        if (rows->size() < ConfigStatics::UPGRADE_MAX_LEVEL)
            faults.push_back("upgrade: a level has no conditions");
}

// The sums on the cards of the plans are what their days and quests pay.
CONTENT_CHECK(SumsOfPlans) {
    // Growth plans pay by quests and are added up gift by gift; the other plans pay by days and
    // are tested by division.
    for (const PlanRow* plan : Load().GetTableRows<TableKind::ShopPlan>()) {
        const std::string place = "shop/subscription_bundle: " + plan->productID;
        if (const auto* growth = dynamic_cast<const GrowthItemData*>(plan)) {
            for (int i = 0; i < 2; ++i) {
                // Starts anew for each of the two sums on the card and counts only gifts of that
                // sum's type. Quests that pay 100 and 200 of it need a card that says 300.
                int sum = 0;
                for (int quest = 0; quest < std::ssize(growth->QuestData); ++quest)
                    for (const GiftItem& gift : growth->GetGiftQuest(quest))
                        if (gift.type == growth->GetGiftIndex(i)->type) sum += gift.quantity;
                if (sum != growth->GetGiftIndex(i)->quantity)
                    faults.push_back(place + ": its quests pay " + std::to_string(sum));
            }
        } else if (plan->dayNumberReceive != PlanRecord::kDays ||
                   plan->GetGiftIndex(1)->quantity % PlanRecord::kDays != 0) {
            // Reached when the plan's number of days differs from kDays, or when its gift at index
            // 1 cannot be split evenly over them. If kDays were 30, a sum of 300 would pass and
            // 310 would not.
            faults.push_back(place + ": its days do not pay the sum");
        }
    }
}
