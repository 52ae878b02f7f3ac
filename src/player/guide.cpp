/*
 * Builds the entries of enemies and towers from the tables and lays the stored unlock marks over
 * them. InitData makes all entries locked but the first ones, InsertData brings in the stored
 * marks, and RefreshData unlocks what the maps won so far imply and queues a save. Enemies are
 * searched by id, towers looked up by their unlock key.
 */
#include "player/guide.h"

#include "data/base_data.h"
#include "data/names/pref_keys.h"
#include "data/records/units.h"
#include "player/base_user.h"

void UnitItem::Describe(Type<UnitItem>& t) {
    t.Base<BaseItem>();
    t.Field("unlock", &UnitItem::unlock).Json("u");
    t.Computed<&UnitItem::IsUnlocked>("IsUnlock");
}

Guide::Guide() : SavedRecord(PlayerPrefsConstants::GUIDE) {}

void Guide::Describe(Type<Guide>& t) {
    t.Field("Enemies", &Guide::Enemies).Json("en");
    t.Field("Towers", &Guide::Towers).Json("00");
}

void Guide::InitData() {
    const ConfigGuide& config = BaseData::Instance().configGuide;
    // Emptied first, so that a second call does not double the enemies.
    Enemies.clear();
    Towers.Clear();
    for (const BaseEnemyData* enemy : BaseData::Instance().GetTableRows<TableKind::EnemyNormal>())
        Enemies.emplace_back(enemy->id, 0, ItemType::Enemy);
    // The place in this array is the tower type passed to GetTowerIdUnlock, so the order must
    // stay; a new type also needs the loop's 5 raised.
    const int towers[] = {config.MaxNumberArcherTower, config.MaxNumberBarrackTower,
                          config.MaxNumberMageTower, config.MaxNumberGolemTower, config.MaxNumberDragonTower};
    for (int type = 0; type < 5; ++type)
        for (int i = 0; i < towers[type]; ++i) {
            const int id = ConfigStatics::GetTowerIdUnlock(type, i);
            Towers[id] = UnitItem(id, 0, ItemType::Tower);
        }
    UnlockFirst();
}

void Guide::InsertData(const Guide& loaded) {
    // Just the mark is taken from the stored enemy; the rest stays as the tables gave it.
    Enemies.InsertData(loaded.Enemies,
                       [](UnitItem& enemy, const UnitItem& stored) { enemy.unlock = stored.unlock; });
    // Also those that the tables do not have: nobody asks for them, and they are not lost.
    for (const auto& [id, stored] : loaded.Towers) Towers[id] = UnitItem(id, stored.unlock, ItemType::Tower);
}

void Guide::RefreshData() {
    UnlockFirst();
    UnlockMetEnemies();
    QueueSave();
}

void Guide::UnlockFirst() {
    // The first enemy goes by its place in the list, the archer by key 0. A higher mark is kept.
    if (!Enemies.empty()) Enemies[0].unlock = std::max(Enemies[0].unlock, 1);
    if (UnitItem* archer = Towers.Find(0)) archer->unlock = std::max(archer->unlock, 1);
}

void Guide::UnlockMetEnemies() {
    // With map 3 won last, maps 0 to 3 count; with none won, map 0 still does. Ids without an
    // entry are skipped.
    const int last = std::max(BaseUser::Instance().ProgressData.LastMapWon(), 0);
    const auto& maps = ConfigStatics::ENEMY_IN_MAP;
    for (int map = 0; map <= last && map < static_cast<int>(maps.size()); ++map)
        for (int id : maps[static_cast<size_t>(map)])
            if (auto enemy = std::ranges::find(Enemies, id, &UnitItem::id); enemy != Enemies.end())
                enemy->unlock = 1;
}

bool Guide::IsEnemyUnlocked(int id) const {
    const auto enemy = std::ranges::find(Enemies, id, &UnitItem::id);
    return enemy != Enemies.end() && enemy->IsUnlocked();
}
// A tower without an entry counts as locked.
bool Guide::CheckUnlockTower(int towerType, int towerId) const {
    const UnitItem* tower = Towers.Find(ConfigStatics::GetTowerIdUnlock(towerType, towerId));
    return tower && tower->IsUnlocked();
}
void Guide::UnlockAllEnemy() {
    for (UnitItem& enemy : Enemies) enemy.unlock = 1;
}
void Guide::UnlockAllTower() {
    for (auto& [id, tower] : Towers) tower.unlock = 1;
}
