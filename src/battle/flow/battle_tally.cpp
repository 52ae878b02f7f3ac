/*
 * Counts what happens in a battle by listening to its events. Init hooks the handlers for the
 * start and for new waves, and the start handler then hooks the others and sets the counters to
 * zero. Standing towers are kept as entries found by their address, heroes as entries found by
 * their id. The getters at the end work their answers out from these counters and lists.
 */
#include "battle/flow/battle_tally.h"

#include "battle/enemies/base_enemy.h"
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_state.h"
#include "battle/towers/tower_manager.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

namespace {

// Pointers to members, so that one row names both counters of a tower type and the handlers can
// change them through this->* without a switch.
struct TowerCounters {
    int BattleTally::*built;
    int BattleTally::*sold;
};

// None for the elves' barrack, which nobody builds.
const TowerCounters* CountersOf(TowerType type) {
    // The rows stand in the order of TowerType's values, which serve as the index; a reordered
    // enum would count for the wrong tower. A value past the last row gives null, and callers then
    // count nothing.
    static constexpr TowerCounters kByType[] = {{&BattleTally::archersBuilt, &BattleTally::archersSold},
                                                {&BattleTally::barracksBuilt, &BattleTally::barracksSold},
                                                {&BattleTally::magesBuilt, &BattleTally::magesSold},
                                                {&BattleTally::golemsBuilt, &BattleTally::golemsSold},
                                                {&BattleTally::dragonsBuilt, &BattleTally::dragonsSold}};
    const auto index = static_cast<size_t>(type);
    return index < std::size(kByType) ? &kByType[index] : nullptr;
}

}  // namespace

// Holds each handler once, however many battles there were.
template <class... Args, class M>
static void Listen(Signal<Args...>& event, BattleTally* service, M method) {
    event -= {service, method};
    event += {service, method};
}

void BattleTally::Init(GameMode gameMode) {
    _gameMode = gameMode;
    Listen(EventManager::BattleStarted, this, &BattleTally::HandleStartGame);
    Listen(EventManager::NewWaveStarted, this, &BattleTally::HandleNewWaveStarted);
    // The lists are emptied here, before the battle, whereas the plain counters go back to zero in
    // HandleStartGame.
    heroes.clear();
    towers.clear();
    towersSell.clear();
    listHeroDealDamage.clear();
}

void BattleTally::HandleStartGame() {
    Listen(GamePlay::BattleState::OnGoldChange, this, &BattleTally::HandleGoldChange);
    Listen(EventManager::NewTowerBuilt, this, &BattleTally::HandleNewTowerBuilt);
    Listen(EventManager::TowerSold, this, &BattleTally::HandleSellTower);
    Listen(EventManager::TowerUpgraded, this, &BattleTally::HandleUpgradeTower);
    Listen(EventManager::EnemyGotThrough, this, &BattleTally::HandleEnemyPassGate);
    Listen(EventManager::PowerUsed, this, &BattleTally::HandlePowerUsed);
    Listen(EventManager::BattleFinished, this, &BattleTally::HandleFinishGame);
    Listen(EventManager::NewHeroSpawned, this, &BattleTally::HandleNewHeroSpawned);
    Listen(EventManager::HeroRevived, this, &BattleTally::HandleHeroRevive);
    Listen(EventManager::TowerSkillUpgraded, this, &BattleTally::HandleUpgradeSkill);
    Listen(EventManager::HeroSkillCast, this, &BattleTally::HandleHeroSkill);
    Listen(EventManager::HeroKilled, this, &BattleTally::HandleHeroFallen);
    archersBuilt = barracksBuilt = magesBuilt = golemsBuilt = dragonsBuilt = 0;
    archersSold = barracksSold = magesSold = golemsSold = dragonsSold = 0;
    PowerUp = heroesStanding = enemiesThrough = Victory = godBarsEmptied = 0;
    TotalDealDamageGod = GodBarsHealth = 0;
    livesTaken.clear();
    leastGold = leastGoldBefore = 0;
}

void BattleTally::HandleEnemyPassGate(BaseEnemy* enemy) {
    ++enemiesThrough;
    // Lives still to lose, after what all kinds have taken so far. With 20 at the start and 18
    // taken, an enemy that costs 5 is booked with 2, so the sum stays at 20.
    int left = GamePlay::BattleState::Instance().StartLives;
    for (const auto& [id, lives] : livesTaken) left -= lives;
    livesTaken[enemy->id] += std::min(enemy->cost, left);
}

void BattleTally::HandleGoldChange() {
    leastGold = std::min(leastGold, GamePlay::BattleState::Instance().Gold());
}

// ---- towers ----

std::vector<TowerAnalytics>::iterator BattleTally::FindTower(const BaseTower* tower) {
    return std::find_if(towers.begin(), towers.end(),
                        [&](const TowerAnalytics& entry) { return entry.builtTower == tower; });
}

void BattleTally::CountRemovedTower(const BaseTower* tower) {
    if (const TowerCounters* counters = CountersOf(tower->GetTowerType())) ++(this->*counters->sold);
}

void BattleTally::HandleNewTowerBuilt(BaseTower* tower) {
    if (!tower) return;
    const TowerCounters* counters = CountersOf(tower->GetTowerType());
    // Towers that the map places itself do not count as built, but they still get an entry below,
    // which CountStanding needs.
    if (counters && !TowerManager::isMapBuilding) ++(this->*counters->built);
    if (FindTower(tower) == towers.end())
        towers.push_back({tower, tower->id, tower->level, tower->GetSkillLevel(0), tower->GetSkillLevel(1)});
}

// The old stage counts as sold and loses its entry. Nothing is added for the next one here: its
// entry and its count come from HandleNewTowerBuilt.
void BattleTally::HandleUpgradeTower(BaseTower* current, BaseTower* next) {
    if (!current || !next) return;
    if (!TowerManager::isMapBuilding) CountRemovedTower(current);
    if (auto entry = FindTower(current); entry != towers.end()) towers.erase(entry);
}

void BattleTally::HandleSellTower(BaseTower* tower) {
    if (!tower) return;
    CountRemovedTower(tower);
    const TowerCounters* counters = CountersOf(tower->GetTowerType());
    // A tower at level 2 was counted as built three times, for levels 0, 1 and 2. Two upgrades and
    // the sale just counted above make three sold. Taking level + 1 = 3 from both brings them back
    // to 0, so CountRemovedTower has to run first.
    if (counters && tower->IsPlanned())  // as if neither it nor its lower stages had been built
        for (auto count : {counters->built, counters->sold}) this->*count -= tower->level + 1;
    auto entry = FindTower(tower);
    if (entry == towers.end()) return;
    // The entry is copied before it is erased, since erasing ends the iterator's life.
    towersSell.push_back(*entry);
    towers.erase(entry);
}

void BattleTally::HandleUpgradeSkill(BaseTower* tower, TowerSkillTable*, int) {
    // A null tower is harmless here: no entry holds null, so the search fails before the tower is
    // used.
    auto entry = FindTower(tower);
    if (entry == towers.end()) return;
    entry->skill_1 = tower->GetSkillLevel(0);
    entry->skill_2 = tower->GetSkillLevel(1);
}

// ---- heroes ----

HeroAnalytics* BattleTally::FindHero(const BaseUnit* unit) {
    // The result points into the vector, so it must not be kept past the next push_back in
    // AddHero.
    for (HeroAnalytics& hero : heroes)
        if (unit && hero.hero_id == unit->id) return &hero;
    return nullptr;
}

// Serves both spawning and reviving. The first arrival of an id makes its entry, with a level of
// at least 1, and each later one counts as a revival, whichever event brought it.
void BattleTally::AddHero(const BaseUnit* unit) {
    ++heroesStanding;
    if (HeroAnalytics* hero = FindHero(unit))
        ++hero->revive;
    else
        heroes.push_back({unit->id, std::max(BaseUser::Instance().ProgressData.GetLevelHero(unit->id), 1)});
}

void BattleTally::HandleNewHeroSpawned(BaseUnit* unit) {
    if (unit) AddHero(unit);
}

void BattleTally::HandleHeroRevive(BaseUnit* unit) {
    if (unit) AddHero(unit);
}

void BattleTally::HandleHeroSkill(BaseUnit* unit) {
    if (HeroAnalytics* hero = FindHero(unit)) ++hero->skills;
}

void BattleTally::HandleHeroFallen(BaseUnit* unit) {
    if (!unit) return;
    heroesStanding = std::max(heroesStanding - 1, 0);
    // The time of the fall is kept in the colosseum only, and a hero who falls again overwrites it
    // with the later one.
    if (HeroAnalytics* hero = _gameMode == GameMode::COLOSSEUM ? FindHero(unit) : nullptr)
        hero->timeAlive = static_cast<int>(BaseGameController::Instance()->Time);
}

void BattleTally::HandleHeroDealDamage(const Hit& hit) {
    // Hits without damage, without an attacker or from one who is already dead count for nobody.
    if (hit.damage <= 0 || !hit.attacker || hit.attacker->IsDead()) return;
    for (auto& [id, damage] : listHeroDealDamage)
        if (id == hit.attacker->id) return static_cast<void>(damage += hit.damage);
    listHeroDealDamage.emplace_back(hit.attacker->id, hit.damage);
}

// ---- what others ask ----

BattleUse BattleTally::GetBattleUse() const {
    BattleUse use;
    use.archer = archersBuilt;
    use.barrack = barracksBuilt;
    use.mage = magesBuilt;
    use.golem = golemsBuilt;
    use.dragon = dragonsBuilt;
    use.powerUp = PowerUp;
    use.heroUse = static_cast<int>(heroes.size());  // also who has fallen
    use.battleWon = Victory;
    return use;
}

int BattleTally::GetTowerBuild(TowerType type) const {
    const TowerCounters* counters = CountersOf(type);
    return counters ? this->*counters->built : 0;
}

// Also those that the map gave, which count as neither built nor sold.
int BattleTally::CountStanding(TowerType type) const {
    // Compares the entries' tower ids with the enum's value, so the two numberings have to agree.
    const auto standing = std::ranges::count(towers, static_cast<int>(type), &TowerAnalytics::tower_id);
    return CountersOf(type) ? static_cast<int>(standing) : 0;
}

// Damages of 30, 50 and 20 give a total of 100, a best of 50 and a share of 0.5. On a tie the hero
// who struck first stays, because only a greater damage replaces him. With no damage at all the
// division is skipped and the share stays 0.
BattleTally::MVP BattleTally::GetHeroMVP() const {
    MVP best;
    for (auto [id, damage] : listHeroDealDamage) {
        best.total += damage;
        if (damage > best.damage) best.heroId = id, best.damage = damage;
    }
    if (best.total > 0) best.share = best.damage / best.total;
    return best;
}
