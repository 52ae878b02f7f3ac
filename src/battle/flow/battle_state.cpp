/*
 * Keeps the numbers of the running battle and answers questions about its waves. SetMap has to
 * come first: it empties the lists and fills them from the map's table, and Init then starts gold
 * and lives from the values stored there. The setters store their value before they signal, so an
 * observer that reads back sees the new one. Lookups take a wave's index from 0, and an index
 * outside the list gives null or an empty result instead of an error.
 */
#include "battle/flow/battle_state.h"

#include <algorithm>

#include "battle/flow/battle_mode.h"
#include "data/base_data.h"
#include "data/formulas/random_utils.h"
#include "data/player_view.h"
#include "data/records/shop.h"
#include "framework/events/event_manager.h"

std::vector<EnemySpawnInfo> EnemyWave::GetEnemySpawns(int gate) const {
    std::vector<EnemySpawnInfo> found;
    for (const EnemySpawnInfo& enemy : listEnemies)
        if (enemy.gate == gate) found.push_back(enemy);
    return found;
}

namespace GamePlay {

template <class List, class T>
static bool Contains(const List& list, const T& value) {
    return std::find(list.begin(), list.end(), value) != list.end();
}

BattleState::BattleState() { ClearListEnemy(); }
BattleState::~BattleState() = default;

void BattleState::SetMap(const MapTable& map) {
    ClearListEnemy();
    forbiddenTowers = map.forbiddenTowers;
    livesFor2Stars = map.livesFor2Stars;
    livesFor3Stars = map.livesFor3Stars;
    StartLives = map.startLives;
    StartGold = map.startGold;
    TimeShowButtonNextWave = map.timeShowButtonNextWave;
    TimeAutoNextWave = map.timeAutoNextWave;
    MinBonusGem = map.minBonusGem;
    MaxBonusGem = map.maxBonusGem;
    colosseumMapData = map.colosseumMapData;
    // An arena's rows go in whole, past AddEnemy, so its checks do not run and neither TotalWave
    // nor enemyCounts grows. EnemyKinds is therefore empty in an arena.
    if (BattleMode::Current().isArena) {
        // Its rows only say who stands there: no wave is counted or shown.
        for (const auto& wave : map.waves) enemyWaves.push_back({wave});
    } else {
        for (const auto& wave : map.waves)
            for (const EnemySpawnInfo& enemy : wave) AddEnemy(enemy);
        SetLimitWaveDisplay(map.limitWaveDisplay);
        // Has to follow the loop, because AddEnemy raises TotalWave there. A limit of 0 in the
        // table then means all waves: with 12 waves it becomes 12.
        CalculateLimitWaveDisplay();
    }
    EventManager::OnMapRead();
}

void BattleState::Init() {
    SetCurrentWave(0);
    hasBegun = false;
    SetLivesLeft(StartLives);
    SetGold(StartGold);
    _gem = gemBonus = PowerUpUsed = 0;
}

void BattleState::ClearListEnemy() {
    forbiddenTowers.clear();
    enemyWaves.clear();
    usedGate.clear();
    enemyID.clear();
    enemyNum.clear();
    enemyCounts.clear();
}

// Waves must come without gaps: an enemy may join a known wave or open the next one. With waves 0
// and 1 stored, wave 2 opens a third and wave 3 throws. A negative number turns huge in the cast
// and throws too. Both checks precede the first change, so a refused enemy leaves the lists as
// they were.
void BattleState::AddEnemy(const EnemySpawnInfo& enemy) {
    const auto wave = static_cast<size_t>(enemy.wave);
    if (wave > enemyWaves.size())
        throw std::out_of_range("wave " + std::to_string(enemy.wave) + " comes before wave " +
                                std::to_string(enemyWaves.size()));
    if (!BaseData::Instance().IsEnemy(enemy.id))
        throw std::out_of_range("there is no enemy " + std::to_string(enemy.id));
    if (wave == enemyWaves.size()) enemyWaves.emplace_back();
    enemyWaves[wave].listEnemies.push_back(enemy);
    TotalWave = std::max(TotalWave, enemy.wave + 1);
    ++enemyCounts[enemy.id];
}

void BattleState::SetGold(int value) {
    gold = std::max(value, 0);
    OnGoldChange();
}

void BattleState::SetLivesLeft(int value) {
    // The inner max keeps the upper bound from falling below 0, since std::clamp is undefined when
    // its bounds are crossed.
    livesLeft = std::clamp(value, 0, std::max(StartLives, 0));
    OnLivesChange();
}

void BattleState::SetCurrentWave(int value) {
    currentWave = value;
    OnWaveChange();
}

int BattleState::RollBonusGems() const {
    return RandomUtils::Range(MinBonusGem, MaxBonusGem + 1, battleDice);
}

const EnemyWave* BattleState::GetEnemyWave(int wave) const {
    // The pointer leads into enemyWaves and is not to be kept: ClearListEnemy, or an AddEnemy that
    // opens a wave, can make it dangle.
    return wave >= 0 && wave < static_cast<int>(enemyWaves.size()) ? &enemyWaves[static_cast<size_t>(wave)]
                                                                   : nullptr;
}

const std::vector<EnemySpawnInfo>* BattleState::GetListEnemyStartInfoByWave(int wave) const {
    const EnemyWave* found = GetEnemyWave(wave);
    return found ? &found->listEnemies : nullptr;
}

std::vector<EnemySpawnInfo> BattleState::GetListEnemyStartInfoByWave(int wave, int gate) const {
    const EnemyWave* found = GetEnemyWave(wave);
    return found ? found->GetEnemySpawns(gate) : std::vector<EnemySpawnInfo>();
}

std::vector<int> BattleState::EnemyKinds() const {
    std::vector<int> ids;
    for (const auto& [id, count] : enemyCounts) ids.push_back(id);
    return ids;
}

// enemyID and enemyNum run in parallel, one index for one kind. Enemies 7, 9, 7 give the ids {7,
// 9} and the numbers {2, 1}. An unknown wave leaves all three lists empty.
void BattleState::CreateWaveStatistic(int wave) {
    usedGate.clear();
    enemyID.clear();
    enemyNum.clear();
    const EnemyWave* found = GetEnemyWave(wave);
    if (!found) return;
    for (const EnemySpawnInfo& enemy : found->listEnemies) {
        if (!Contains(usedGate, enemy.gate)) usedGate.push_back(enemy.gate);
        auto known = std::find(enemyID.begin(), enemyID.end(), enemy.id);
        if (known != enemyID.end()) {
            ++enemyNum[static_cast<size_t>(known - enemyID.begin())];
            continue;
        }
        enemyID.push_back(enemy.id);
        enemyNum.push_back(1);
    }
}

bool BattleState::CheckTowerUnlock(int id, int level, int branch) const {
    if (!BattleMode::Current().locksTowers) return true;
    const bool isAllowed = !Contains(forbiddenTowers, TowerInfo{id, level, branch});
    constexpr int kDragon = 4;
    using Bought = UnlockTowerPurpleType;
    auto has = [](Bought tower) { return PlayerView::Current().HasPurpleTower(static_cast<int>(tower)); };
    // For the dragon, the first stage and the three grown forms depend on the purchase alone; the
    // stages between them follow the map's forbidden list.
    if (id == kDragon) {
        constexpr Bought kGrown[] = {Bought::FireDragon, Bought::EarthDragon, Bought::IceDragon};
        if (level == 0) return has(Bought::BabyDragon);
        if (level == 3 && branch >= 0 && branch < 3) return has(kGrown[branch]);
        return isAllowed;
    }
    // Of the towers below the dragon only this one branch can need a purchase. Without a row in
    // the shop it is free, and a row marked as coming soon keeps it locked.
    if (id > kDragon || branch != ConfigStatics::TOWER_BRANCH_INDEX_2) return isAllowed;
    const auto* offer = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(id);
    if (!offer) return isAllowed;
    return isAllowed && offer->comingSoon < 1 && has(static_cast<Bought>(id));
}

void BattleState::CalculateLimitWaveDisplay() {
    if (limitWaveDisplay == 0) limitWaveDisplay = TotalWave;
}

int BattleState::GetIconTypeEnemy(int gate) const {
    int kind = 0;
    const EnemyWave* wave = GetEnemyWave(currentWave);
    if (!wave) return kind;
    for (const EnemySpawnInfo& enemy : wave->listEnemies) {
        if (enemy.gate != gate) continue;
        // A boss settles the answer at once, while a flier only raises it to 1, because a boss may
        // still follow in the list.
        if (Contains(ConfigStatics::listBossEnemyId, enemy.id)) return 2;
        if (Contains(ConfigStatics::listFlyEnemyId, enemy.id)) kind = 1;
    }
    return kind;
}

}  // namespace GamePlay
