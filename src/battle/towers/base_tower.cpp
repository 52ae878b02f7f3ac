/*
 * Takes towers from template to build point and back to the pool. UpdateTemplates first writes
 * stats, costs and sale values into the templates, from which new towers are copied. TakeTower
 * hands out an active tower that is not set up; InitTower puts it on its point, enters it among
 * the standing and applies the purple upgrades; RemoveFromPoint returns it. The damage bonus
 * depends on how many towers of a type stand, so it is shared out again when one is set up or
 * leaves its point.
 */
#include "battle/towers/base_tower.h"

#include "battle/effects/skill_kit.h"
#include "battle/flow/battle_state.h"
#include "battle/map/geometry.h"
#include "data/base_data.h"
#include "data/game_limits.h"
#include "data/names/loc_keys.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "data/player_view.h"
#include "data/records/units.h"
#include "data/records/upgrades.h"
#include "data/text/localize_utils.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(BaseTower);
REGISTER_COMPONENT(TowerSpawner);

void TowerSound::Describe(Type<TowerSound>& t) {
    t.Field("Audios", &TowerSound::Audios);
    t.Field("ratio", &TowerSound::ratio);
}

void BaseTower::Describe(Type<BaseTower>& t) {
    t.Base<BaseUnit>();
    t.Field("level", &BaseTower::level);
    t.Field("branch", &BaseTower::branch);
    t.Field("nextLevelTower", &BaseTower::nextLevelTower);
    t.Field("sellValue", &BaseTower::sellValue).Runtime();
    t.Field("unsellable", &BaseTower::unsellable);
    t.Field("maxRallyRange", &BaseTower::maxRallyRange);
    t.Field("maxRallyRange2", &BaseTower::maxRallyRange2);
    t.Field("mySkills", &BaseTower::mySkills);
    t.Field("buildVoices", &BaseTower::buildVoices);
    t.Field("firstSkillVoices", &BaseTower::firstSkillVoices);
    t.Field("secondSkillVoices", &BaseTower::secondSkillVoices);
}

std::string BaseTower::MyName() const { return LocalizeUtils::GetTowerName(id, RowOfType()); }
std::string BaseTower::GetUnitTagKey() const {
    return std::string(LocalizeKey::TOWER_TAG) + std::to_string(id);
}

void BaseTower::InitBaseTowerData(const BaseUnitData* data, int levelUpgrade, int levelUpgradeStarPurple) {
    if (!data) return;
    id = data->id;
    const UnitStats total = data->GetTotals(data->id, levelUpgrade, levelUpgradeStarPurple);
    maxHealth = total.health;
    maxMoveSpeed = total.moveSpeed;
    maxAttackTime = total.attackTime;
    maxArmor = total.armor;
    maxResistance = total.resistance;
    minDamage = minDamageInit = total.minDamage;
    maxDamage = maxDamageInit = total.maxDamage;
    minRangedDamage = minRangedDamageInit = total.minRangedDamage;
    maxRangedDamage = maxRangedDamageInit = total.maxRangedDamage;
    maxAttackRange = total.attackRange;
    maxCritChance = total.critChance;
    maxCritDamage = total.critDamage;
    maxRegenRate = total.hpRegen;
    damageType = data->damageType;
    shotDamageType = data->rangedDamageType;
}

// Level and branch are added to find the row: the lower levels use rows 0 to 2 and the branches of
// level 3 use rows 3 to 5, so level 3 with branch 2 reads row 5.
const BaseTowerData* BaseTower::Row() const {
    return BaseData::Instance().GetTableRow<BaseTowerData>(GetTowerDataType(GetTowerType()), RowOfType());
}

// Apart from the dragon, a tower type and its upgrade tree must have the same number in both
// enums, since the value is simply cast.
static UpgradeType TreeOf(TowerType type) {
    return type == TowerType::Dragon ? UpgradeType::Dragon : static_cast<UpgradeType>(type);
}
int BaseTower::UpgradeLevel() const {
    return PlayerView::Current().GetTowerUpgradeLevel(TreeOf(GetTowerType()));
}
int BaseTower::PurpleLevel() const {
    if (GetTowerType() == TowerType::Dragon) return 0;  // purple stars buy nothing for dragons
    return PlayerView::Current().GetTowerUpgradeStarPurpleLevel(TreeOf(GetTowerType()));
}

void BaseTower::InitData() {
    const BaseTowerData* row = Row();
    // Without a row the template keeps the values it has.
    if (!row) return;
    const int upgrade = UpgradeLevel(), purple = PurpleLevel();
    InitBaseTowerData(row, upgrade, purple);
    cost = row->GetTotalCost(row->id, upgrade, purple);
    sellValue = row->GetTotalSellCost(row->id, upgrade, purple);
    const float reduction = row->GetCostReducedPercent(upgrade, purple);
    for (SkillState& skill : mySkills)
        if (skill.skill) skill.skill->ReducePrice(reduction);
}

int BaseTower::TotalPaid() const {
    int paid = cost;
    // Below the highest level the branch is 0, so the stage is also the row. A tower of level 3
    // adds rows 0, 1 and 2 to its own cost, whichever branch it is.
    for (int stage = 0; stage < level; ++stage)
        if (const auto* row =
                BaseData::Instance().GetTableRow<BaseTowerData>(GetTowerDataType(GetTowerType()), stage))
            paid += row->GetTotalCost(row->id, UpgradeLevel(), PurpleLevel());
    // Skill levels count from -1, which is locked and adds nothing. A skill at level 1 was bought
    // twice and adds prices 0 and 1.
    for (const SkillState& skill : mySkills)
        for (int bought = 0; bought <= skill.level; ++bought) paid += skill.skill->GetPrice(bought);
    return paid;
}

bool BaseTower::IsPlanned() const {
    // A tower on a given point is never planned, so even during planning it brings only its
    // SellValue.
    return GamePlay::BattleState::Instance().IsPlanning() && !(myPoint && myPoint->isGiven);
}
int BaseTower::SellPrice() const { return IsPlanned() ? TotalPaid() : SellValue(); }

void BaseTower::InitTower(TowerPointController* point) {
    BaseUnit::Init();
    target = nullptr;
    Object().layer = LayerConstants::TOWER;
    myPoint = point;
    rallyRange = maxRallyRange;
    rallyRange2 = maxRallyRange2;
    rangeBonus = 0;
    // Only a tower of the lowest level starts from nothing. UpgradeTo writes goldPutIn into a
    // higher one before setting it up, and that amount must survive.
    if (level < 1) goldPutIn = 0;
    // A tower from the pool may still hold the skills of its last use, so each is locked again.
    for (SkillState& skill : mySkills) skill.level = -1, skill.isReady = true;
    auto& standing = TowerSpawner::Instance()->towersStanding;
    // A tower that is set up twice must not be entered twice, or CountStanding would make the
    // damage bonus of its type too high.
    if (std::find(standing.begin(), standing.end(), Ref<BaseTower>(this)) == standing.end())
        standing.push_back(this);
    SkillKit::Show(EffectIdConstants::BUILD_TOWER, Position());
    // Must come after the entry in the list and before the sharing: it sets the bonus per tower
    // and clears the current one, so ShareDamageBonus then adds the full amount to this tower.
    ApplyPurpleUpgrades();
    ShareDamageBonus();
    SubInitTower();
    PlayBuildVoice();
}

void BaseTower::UpgradeTo(int next) {
    BaseTower* tower = TowerSpawner::Instance()->TakeTower(id, level + 1, next);
    // When there is no such tower, this one stays on its point unchanged.
    if (!tower) return;
    tower->SetPosition(Position());
    // Written before the set-up, because InitTower leaves goldPutIn alone from level 1 upwards.
    tower->goldPutIn = SellValue();
    if (myPoint) myPoint->myTower = tower;
    SetUpNextTower(*tower);
    // Comes last, since SetUpNextTower works while this tower still stands. Until then both can be
    // counted: a lone tower of its type counts as two during the change, and the sharing in
    // RemoveFromPoint brings the bonus back to one.
    RemoveFromPoint();
}

void BaseTower::RemoveFromPoint() {
    Object().layer = LayerConstants::DEFAULT;
    // Takes the tower off the list of those that stand, so the sharing that follows counts only
    // the ones that remain.
    TowerSpawner::Instance()->ReturnTower(this);
    ShareDamageBonus();
}

void BaseTower::SelectUnit() {
    if (myPoint) myPoint->OnPressed();
}

void BaseTower::UpgradeTowerSkill(int index) {
    if (index < 0 || index >= static_cast<int>(mySkills.size())) return;
    SkillState& skill = mySkills[static_cast<size_t>(index)];
    // The levels run from -1 to MaxLevel - 1; if MaxLevel were 3, a skill at level 2 would be
    // full.
    if (skill.level >= TowerSkillTable::MaxLevel - 1) return;
    // The voice belongs to the unlocking; later levels are silent.
    if (skill.level < 0) PlayUpgradeSkillVoice(index);
    // The price is that of the level being bought, so it is read before the level rises: from -1
    // the first purchase adds price 0.
    if (skill.skill) goldPutIn += skill.skill->GetPrice(skill.level + 1);
    ++skill.level;
}

int BaseTower::GetSkillLevel(int index) const {
    bool exists = index >= 0 && index < static_cast<int>(mySkills.size());
    // Shifts the stored level, which starts at -1: a stored 1 is reported as 2. An index outside
    // the list gives 0, just as a locked skill does.
    return exists ? mySkills[static_cast<size_t>(index)].level + 1 : 0;
}

void BaseTower::SetRangeBonus(float ratioScale) {
    rangeBonus = ratioScale;
    // Computed from the maximum each time, so a new bonus replaces the last instead of adding to
    // it: with a maximum of 5, a bonus of 0.2 gives 6, and a later 0 gives 5 again.
    rallyRange = maxRallyRange * (1 + ratioScale);
    rallyRange2 = maxRallyRange2 * (1 + ratioScale);
}

void BaseTower::PlayBuildVoice() const { SoundManager::Instance().PlayVoiceSound(buildVoices.DrawSound(-1)); }
void BaseTower::PlayUpgradeSkillVoice(int index) const {
    if (index == 0) SoundManager::Instance().PlayVoiceSound(firstSkillVoices.DrawSound(-1));
    if (index == 1) SoundManager::Instance().PlayVoiceSound(secondSkillVoices.DrawSound(-1));
}

// ---- upgrades for purple stars ----

void BaseTower::ApplyPurpleUpgrades() {
    // Cleared before the early return, so a tower from the pool keeps nothing from its last use.
    // The steps below build on each other: whoever has reached a higher level also gets what the
    // lower ones give.
    armorPenetrate = resistancePenetrate = damageIncreasePerActive = damageIncreaseCurrent = 0;
    const int upgraded = PurpleLevel();
    if (upgraded < ConfigStatics::LEVEL_UPGRADE_PURPLE_2) return;
    const UpgradeType tree = TreeOf(GetTowerType());
    const UpgradeStarPurpleData& data = GetTowerUpgradePurpleData(tree);
    auto item = [&](int index) { return PlayerView::Current().GetTowerUpgradePurpleItemLevel(tree, index); };
    armorPenetrate = resistancePenetrate =
        data.GetIgnoreArmorResistancePercent(upgraded, item(ConfigStatics::LEVEL_UPGRADE_PURPLE_2_INDEX));
    if (upgraded >= ConfigStatics::LEVEL_UPGRADE_PURPLE_4)
        damageIncreasePerActive =
            data.GetIncreaseDamagePerActive(upgraded, item(ConfigStatics::LEVEL_UPGRADE_PURPLE_4_INDEX));
    if (upgraded >= ConfigStatics::LEVEL_UPGRADE_PURPLE_5)
        ApplyLastPurpleUpgrade(data, upgraded, item(ConfigStatics::LEVEL_UPGRADE_PURPLE_5_INDEX));
}

// One of this type has come or gone.
void BaseTower::ShareDamageBonus() const {
    const TowerSpawner& towers = *TowerSpawner::Instance();
    const auto count = static_cast<float>(towers.CountStanding(id));
    for (const Ref<BaseTower>& tower : towers.TowersStanding()) {
        if (!tower || tower->id != id) continue;
        // The count includes the tower itself. At 3 for each tower, a third one lifts the bonus
        // from 6 to 9; the exchange stores the 9 and only the difference of 3 is added. When a
        // tower leaves, the difference is negative and takes damage off again.
        const float bonus = tower->damageIncreasePerActive * count;
        const float change = bonus - std::exchange(tower->damageIncreaseCurrent, bonus);
        if (change != 0) tower->AddDamageBonus(change);
    }
}

float Penetrate(const Hit& hit, float armorPart, float resistancePart) {
    if (!hit.target) return hit.damage;
    // Resistance matters only to MAGIC and armour only to PHYSICAL. Another type, a part of 0 or a
    // missing target returns the damage as it was.
    if (hit.damageType == DamageType::MAGIC && resistancePart > 0)
        return MathUtils::GetDamageIgnoreResistance(hit.damage, hit.target->resistance, resistancePart);
    if (hit.damageType == DamageType::PHYSICAL && armorPart > 0)
        return MathUtils::GetDamageIgnoreArmor(hit.damage, hit.target->armor, armorPart);
    return hit.damage;
}

// ---- the pool ----

namespace {
// These must agree with the sizes of poolTower in the header: PoolOf checks against them alone,
// and a larger number here would let it reach beyond the array.
constexpr int kTypes = 5, kLevels = 4, kBranches = 3;
}

void TowerSpawner::OnWake() {
    instance = this;
    TowersAssets::UpdateTemplates();
}

TowerSpawner::Pool* TowerSpawner::PoolOf(int type, int level, int branch) {
    const bool exists =
        type >= 0 && type < kTypes && level >= 0 && level < kLevels && branch >= 0 && branch < kBranches;
    return exists ? &poolTower[type][level][branch] : nullptr;
}

BaseTower* TowerSpawner::TakeTower(int type, int level, int branch) {
    BaseTower* tower = nullptr;
    if (Pool* pool = PoolOf(type, level, branch); pool && !pool->empty())
        tower = pool->back().Get(), pool->pop_back();
    // Makes a new tower when the pool is empty, and also when the reference taken from it no
    // longer leads to an object.
    if (!tower) tower = InstantiateTower(type, level, branch);
    if (!tower) return nullptr;
    tower->Object().SetActive(true);
    tower->ForbidAttack();
    // Only InitTower enters a tower among the standing, so one that is merely taken does not count
    // for the damage bonus.
    towersActive.push_back(tower);
    return tower;
}

int TowerSpawner::CountStanding(int type) const {
    return static_cast<int>(std::count_if(towersStanding.begin(), towersStanding.end(),
                                          [&](const auto& tower) { return tower && tower->id == type; }));
}

static BaseTower* FindTower(int type, int level, int branch) {
    const std::string path = TemplatePaths::Tower(type, level, branch);
    SceneObject* found = FindTemplate(path);
    BaseTower* tower = found ? found->Get<BaseTower>() : nullptr;
    if (!tower) Log::Error("[Tower] there is no tower at templates/" + path + ".xml");
    return tower;
}

BaseTower* TowerSpawner::InstantiateTower(int type, int level, int branch) {
    const BaseTower* model = FindTower(type, level, branch);
    if (!model) return nullptr;
    BaseTower* tower = model->Object().Instantiate(Object()).Get<BaseTower>();
    // Raised only for a newly made object, not for one that comes back from the pool.
    EventManager::OnTowerObjectCreated(tower);
    return tower;
}

void TowerSpawner::ReturnTower(BaseTower* tower) {
    if (!tower) return;
    tower->ForbidAttack();
    std::erase(towersActive, Ref<BaseTower>(tower));
    std::erase(towersStanding, Ref<BaseTower>(tower));
    tower->Object().SetActive(false);
    tower->Object().EndLives();
    // Filed under the tower's own type, level and branch, which must be those that TakeTower is
    // asked for, or it would not be found again.
    Pool* pool = PoolOf(tower->id, tower->level, tower->branch);
    // A tower that fits no pool cannot be kept and is destroyed.
    if (!pool) return tower->Object().Destroy();
    // A tower returned twice must not lie in the pool twice, or TakeTower could hand the same
    // object to two points.
    if (std::find(pool->begin(), pool->end(), Ref<BaseTower>(tower)) == pool->end()) pool->push_back(tower);
}

std::vector<BaseTower*> TowersAssets::TemplatesOf(TowerType type) {
    std::vector<BaseTower*> all;
    // Only the highest level has branches, so a type has at most 1 + 1 + 1 + 3 = 6 templates. One
    // that is not found is logged by FindTower and left out.
    for (int level = 0; level < kLevels; ++level)
        for (int branch = 0; branch < (level == kLevels - 1 ? kBranches : 1); ++branch)
            if (BaseTower* tower = FindTower(static_cast<int>(type), level, branch)) all.push_back(tower);
    return all;
}

void TowersAssets::UpdateTemplates() {
    // Comes before the templates are computed, because InitData applies the price reductions to
    // the skills; a reset afterwards would undo them.
    TowerSkillTable::ResetPrices();
    for (int type = 0; type < kTypes; ++type)
        for (BaseTower* tower : TemplatesOf(static_cast<TowerType>(type))) tower->InitData();
}
