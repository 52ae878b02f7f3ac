/*
 * Works out what each tower's record holds from its table, the levels the player has given it and
 * the master's rows its kind has earned. A change of the player runs ApplyEnhancements, which goes
 * through the five kinds and applies a tower's own rows first, then the master's. GrantMasterBonus
 * raises a kind's mastery, saves it and announces such a change itself. The rest turns records and
 * rows into pictures, numbers and lines of text, trying things out on copies.
 */
#include "progression/enhancement/tower_enhancement.h"

#include <cmath>
#include <limits>

#include "data/names/loc_keys.h"
#include "data/player_changed.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "player/base_user.h"

static UserTowerEnhanceData& Enhancements() { return BaseUser::Instance().UserTowerEnhanceData; }

// ---- the tables ----

std::vector<TowerStage> TowerExtensions::TowersOf(TowerType type) {
    std::vector<TowerStage> towers;
    for (int id = 0; id < BaseData::Instance().CountTableRows(GetDataTypeTower(type)); ++id)
        towers.push_back({type, id});
    return towers;
}

const BaseTowerData& TowerExtensions::Record(TowerStage tower) {
    const auto& records = BaseData::Instance().GetTableRows<BaseTowerData>(GetDataTypeTower(tower.towerType));
    return *records.at(static_cast<size_t>(tower.id));
}

const TowerExtensions::Rows& TowerExtensions::Levels(TowerStage tower) {
    return BaseData::Instance().GetTableRows<EnhanceUnitData>(
        GetTypeDataEnhanceTower(tower.towerType, tower.id));
}

const TowerExtensions::Rows& TowerExtensions::MasterRows(TowerType type) {
    return BaseData::Instance().GetTableRows<EnhanceUnitMasterData>(GetTypeDataEnhanceMasterTower(type));
}

// ---- the player's ----

bool TowerExtensions::IsTowerUnlocked(TowerStage tower) {
    constexpr int kPurpleBranch = 5;
    const bool isDragon = tower.towerType == TowerType::Dragon;
    // Stages other than 5 are open from the start, except for dragons, whose every stage has to be
    // unlocked. Stage 5 of another kind opens through either the guide's data or the shop's; a
    // dragon has only the first way.
    if (!isDragon && tower.id != kPurpleBranch) return true;
    const BaseUser& user = BaseUser::Instance();
    const int kind = static_cast<int>(tower.towerType);
    return user.GuideData.CheckUnlockTower(kind, tower.id) ||
           (!isDragon && user.ShopData.HasPurpleTower(kind));
}

int TowerExtensions::Level(TowerStage tower) {
    return Enhancements().GetLevelEnhance(tower.towerType, tower.id);
}

int TowerExtensions::IndexMaster(TowerType type) {
    const TowerMastery* master = Enhancements().MasteryByTower.Find(type);
    return master ? master->IndexMaster() : -1;
}

// The tower that lags furthest decides, and a single locked one holds back the whole kind. True
// means that the mastery has really risen, so a second call without further levels changes
// nothing.
bool TowerExtensions::GrantMasterBonus(TowerType type) {
    int lowest = std::numeric_limits<int>::max();
    for (TowerStage tower : TowersOf(type)) {
        if (!IsTowerUnlocked(tower)) return false;
        lowest = std::min(lowest, Level(tower));
    }
    const Rows& rows = MasterRows(type);
    if (rows.empty() || lowest > rows.back()->level) return false;
    // Needs the rows in rising order of level. With rows for levels 5, 10 and 15 and a lowest
    // tower at 12, the first row ahead has index 2, so index 1 is earned. Below level 5 the result
    // is -1, which cannot beat even an IndexMaster of -1.
    const auto ahead = std::ranges::find_if(rows, [lowest](const auto* row) { return row->level > lowest; });
    const int earned = static_cast<int>(ahead - rows.begin()) - 1;
    if (earned <= IndexMaster(type)) return false;
    // Adds an entry for a kind that has none yet. This comes before the announcement because
    // rebuilding the records reads the mastery.
    Enhancements().MasteryByTower[type].RaiseTo(earned);
    Enhancements().SaveData();
    PlayerChanged::Run();
    return true;
}

// ---- into the records ----

static void ApplyFirstRows(BaseTowerData& tower, const TowerExtensions::Rows& rows, int count) {
    // A count beyond the table is cut to its size, and zero applies nothing. Level 3 takes rows 0,
    // 1 and 2.
    for (int i = 0; i < std::min(count, static_cast<int>(rows.size())); ++i)
        tower.EnhanceStats(*rows[static_cast<size_t>(i)]);
}

// A locked tower gets none of its own rows, whatever level is stored for it.
void LogicEnhanceTower::ApplyOwnLevels(BaseTowerData& towerData, int levelEnhanceUser, int idIndexTower) {
    const TowerStage tower{towerData.GetTowerType(), idIndexTower};
    if (TowerExtensions::IsTowerUnlocked(tower))
        ApplyFirstRows(towerData, TowerExtensions::Levels(tower), levelEnhanceUser);
}

// Also for a tower that is still locked.
void LogicEnhanceTower::ApplyMasterLevels(BaseTowerData& towerData) {
    const TowerType type = towerData.GetTowerType();
    // Turns the index into a count: -1 gives no rows, 1 gives the first two.
    ApplyFirstRows(towerData, TowerExtensions::MasterRows(type), TowerExtensions::IndexMaster(type) + 1);
}

template <TableKind Kind>
static void EnhanceRecordsOf() {
    BaseData& data = BaseData::Instance();
    const auto& records = data.GetTableRows<Kind>();
    for (int id = 0; id < static_cast<int>(records.size()); ++id) {
        const TowerStage view{records[static_cast<size_t>(id)]->GetTowerType(), id};
        const int level = TowerExtensions::Level(view), master = TowerExtensions::IndexMaster(view.towerType);
        // Packs what the change depends on into one number: level 3, master's index 1 and unlocked
        // give (300 + 1) * 2 + 1 = 603. Different combinations stay apart as long as the index
        // lies between -1 and 98.
        const int64_t state = (level * 100 + master) * 2 + TowerExtensions::IsTowerUnlocked(view);
        data.ChangeTableRow<Kind>(id, state, [&](BaseTowerData& tower) {
            LogicEnhanceTower::ApplyOwnLevels(tower, level, id);
            LogicEnhanceTower::ApplyMasterLevels(tower);
        });
    }
}

void LogicEnhanceTower::SetValueBaseTowersData() {
    EnhanceRecordsOf<TableKind::Archer>();
    EnhanceRecordsOf<TableKind::Barrack>();
    EnhanceRecordsOf<TableKind::Mage>();
    EnhanceRecordsOf<TableKind::Golem>();
    EnhanceRecordsOf<TableKind::Dragon>();
}
static void ApplyEnhancements() { LogicEnhanceTower::SetValueBaseTowersData(); }
ON_PLAYER_CHANGED(Towers, ApplyEnhancements);

// ---- in pictures and words ----

const Sprite* TowerExtensions::GetSpriteTower(TowerStage tower) {
    return Sprite::Find(IsTowerUnlocked(tower)
                            ? PathUtils::GuideTowerIcon(static_cast<int>(tower.towerType), tower.id)
                            : PathUtils::GuideUnknown());
}

bool TowerExtensions::IsPercent(StatType stat) {
    return stat == StatType::CRIT_RATE || stat == StatType::CRIT_DAMAGE || stat == StatType::LIFE_STEAL ||
           stat == StatType::IGNORE_DEF || stat == StatType::IGNORE_MAGIC_RES;
}

std::string TowerExtensions::GetStringValueStats(float value, bool isPercent) {
    // Rounds to two decimals before formatting: 0.125 as a percentage becomes 1250 hundredths,
    // then 12.5%.
    const double hundredths = std::nearbyint(static_cast<double>(isPercent ? value * 100 : value) * 100);
    return *Wording::Fill(isPercent ? "{0:0.##}%" : "{0:0.##}", {hundredths / 100});
}

std::string TowerExtensions::GetStringValueStats(float value1, float value2, bool isPercent) {
    // A second value of zero or less means that there is no range. A range is written without a
    // percent sign, whatever isPercent says.
    if (value2 <= 0) return GetStringValueStats(value1, isPercent);
    return GetStringValueStats(value1, false) + " - " + GetStringValueStats(value2, false);
}

std::string TowerExtensions::NameStatsUnit(StatType stats, bool isMeleeAttack) {
    switch (stats) {
        case StatType::DAMAGE:
            return LocalizeUtils::GetText(isMeleeAttack ? LocalizeKey::damage : LocalizeKey::rangedDamage);
        case StatType::IGNORE_DEF:
            return LocalizeUtils::GetText(LocalizeKey::s_ignoreDef);
        case StatType::IGNORE_MAGIC_RES:
            return LocalizeUtils::GetText(LocalizeKey::s_ignoreRes);
        case StatType::NONE:
        case StatType::HP_REGEN:
        case StatType::SKILL_COOLDOWN:
            return "???";
        default:
            return LocalizeUtils::GetStatName(stats);
    }
}

UnitStats TowerExtensions::StatsInBattle(const BaseTowerData& tower) {
    return tower.GetTotals(tower.id, PlayerView::Current().GetTowerUpgradeLevel(tower.GetUpgradeType()), 0);
}

std::string TowerExtensions::StatsUnit(BaseTowerData tower, StatType stat, bool isMeleeAttack, bool isExact) {
    // Overwrites only the stats part with the totals that include upgrades; the rest of the tower
    // stays for GetValueStat. The parameter is a copy, so the shared record is untouched.
    static_cast<UnitStats&>(tower) = StatsInBattle(tower);
    const auto [least, most] = tower.GetValueStat(stat, isMeleeAttack);
    if (stat == StatType::DAMAGE && !isExact) return DescriptionUtils::GetDamageText(least, most);
    if ((stat == StatType::HEALTH || stat == StatType::ATTACK_RANGE) && !isExact)
        return Wording::Number(least, "0.#");
    return GetStringValueStats(least, most, IsPercent(stat));
}

// Tried on a copy: a row shortens the time between two blows, and what is shown are the blows of a second.
std::string TowerExtensions::StatsUnit(BaseTowerData tower, const EnhanceUnitData& row, bool isMeleeAttack) {
    // The row goes in before the upgrades are added, in the same order as for the real records.
    tower.EnhanceStats(row);
    return StatsUnit(tower, row.statsUnitEnum, isMeleeAttack);
}

std::vector<std::string> InfoMaster::GetTextInfoMasterEnhance(TowerType type) {
    std::vector<std::string> lines;
    for (const EnhanceUnitMasterData* row : TowerExtensions::MasterRows(type)) {
        // The number of lines so far is this row's index. Without the cast, an IndexMaster of -1
        // would be compared as a huge unsigned number and every row would count as active.
        const bool isActive = static_cast<int>(lines.size()) <= TowerExtensions::IndexMaster(type);
        lines.push_back(GetInfoAMasterTower(*row, isActive, type));
    }
    return lines;
}

std::string InfoMaster::GetInfoAMasterTower(const EnhanceUnitMasterData& row, bool isActive, TowerType type) {
    const StatType stat = row.statsUnitEnum;
    const std::string gain = (stat == StatType::TIME_RESPAWN ? "-" : "+") +
                             TowerExtensions::GetStringValueStats(
                                 row.enhanceValue, row.isPercent || TowerExtensions::IsPercent(stat));
    // The colour and bold tags open in the third argument and close in the fourth, so the
    // localized text has to place the stat's name before the gain.
    return LocalizeUtils::GetFormattedText(
        LocalizeKey::KEY_TEXT_MASTER_ENHANCE_TOWER,
        {LocalizeUtils::GetText(std::string(LocalizeKey::KEY_TEXT_NAME_TOWER) +
                                std::to_string(static_cast<int>(type))),
         row.level,
         (isActive ? "<color=#2C6E32><b>" : "<color=#5A3526><b>") +
             TowerExtensions::NameStatsUnit(stat, type == TowerType::Barrack),
         gain + "</b></color>"});
}
