/*
 * Keeps two maps in one saved record: the enhancement of each tower by type and level, and the
 * mastery by type alone. Enhancements are reached through a text key that both accessors build in
 * the same way.
 */
#include "player/tower_enhance.h"

void TowerEnhanceLevel::Describe(Type<TowerEnhanceLevel>& t) {
    t.Field("levelEnhance", &TowerEnhanceLevel::levelEnhance).Json("000");
    t.Field("LevelEnhance", &TowerEnhanceLevel::levelEnhance).WriteOnly();
}
void TowerMastery::Describe(Type<TowerMastery>& t) {
    t.Field("indexMaster", &TowerMastery::indexMaster).Json("000");
    t.Field("IndexMaster", &TowerMastery::indexMaster).WriteOnly();
}

UserTowerEnhanceData::UserTowerEnhanceData() : SavedRecord("LocalData.EnhancedTower.UserTowerEnhanceData") {}

void UserTowerEnhanceData::Describe(Type<UserTowerEnhanceData>& t) {
    t.Field("dicDataTowerEnhance", &UserTowerEnhanceData::_dicDataTowerEnhance).Json("01");
    t.Field("dicDataTowerMaster", &UserTowerEnhanceData::MasteryByTower).Json("02");
    t.Field("DicDataTowerMaster", &UserTowerEnhanceData::MasteryByTower).WriteOnly();
}

// Empties both maps, so every tower reads as level 0 again.
void UserTowerEnhanceData::ClearData() {
    StoredRecord::ClearData();
    _dicDataTowerEnhance.Clear();
    MasteryByTower.Clear();
}

// Type 1 at level 12 gives "1-12", and type 11 at level 2 gives "11-2"; without the dash both
// would be "112". The keys are saved, so another format would no longer find stored entries.
static std::string KeyOf(TowerType type, int levelTower) {
    return std::to_string(static_cast<int>(type)) + "-" + std::to_string(levelTower);
}
TowerEnhanceLevel& UserTowerEnhanceData::EnhanceLevelOf(TowerType type, int levelTower) {
    return _dicDataTowerEnhance[KeyOf(type, levelTower)];
}
// Uses Find so that asking leaves no entry behind.
int UserTowerEnhanceData::GetLevelEnhance(TowerType type, int levelTower) const {
    const TowerEnhanceLevel* tower = _dicDataTowerEnhance.Find(KeyOf(type, levelTower));
    return tower ? tower->levelEnhance : 0;
}
