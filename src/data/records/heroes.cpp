/*
 * Turns what the tables and the player's state say of a hero into finished stats. RenewLayers is
 * the centre: it stores a base layer, a layer for each other source and the skill layers, sums
 * them into Total, then passes the cooldown reduction in Total on to the skills. The order counts,
 * since some layers take their parts of the base, and one skill reads the sum of the layers built
 * before it. The layers sit behind a shared pointer, so const methods can rewrite them, and a copy
 * of a record shares them with it.
 */
#include "data/records/heroes.h"

#include "data/formulas/stats_utils.h"
#include "data/names/columns.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"

// Without a row the default record stands in, whose bonuses are all 0, so callers need no check of
// their own.
static MembershipBenefits BenefitsOfMembers() {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::MEMBERSHIP_BENEFIT>();
    return rows.empty() ? MembershipBenefits() : *rows.front();
}
// The first two bonuses are kept as fractions, so 0.05 becomes 5 in a text. The energy is a whole
// number and goes in as it is.
TEXT_VALUE(membership_rubies, BenefitsOfMembers().rubyDropBonus * 100);
TEXT_VALUE(membership_critical, BenefitsOfMembers().critRateBonus * 100);
TEXT_VALUE(membership_energy, BenefitsOfMembers().shoesBonus);

// Raises the ranged damage even for a hero who does not shoot. AddStats leaves that half out for
// him when the total is made.
void HeroStatsLayer::AddDamage(float value) {
    minDamage += value;
    maxDamage += value;
    minRangedDamage += value;
    maxRangedDamage += value;
}

void HeroStatsLayer::AddStats(const HeroStatsLayer& layer, bool isRangedUnit, bool hasDifferentMoveSpeed) {
    health += layer.health;
    armor += layer.armor;
    resistance += layer.resistance;
    moveSpeed += layer.moveSpeed;
    if (hasDifferentMoveSpeed) moveSpeedFast += layer.moveSpeedFast;
    minDamage += layer.minDamage;
    maxDamage += layer.maxDamage;
    // A melee hero must keep a ranged damage of 0 in his total: GetTotalMaxAttack takes anything
    // above 0 there as the sign of a hero who shoots.
    if (isRangedUnit) {
        minRangedDamage += layer.minRangedDamage;
        maxRangedDamage += layer.maxRangedDamage;
        attackRange += layer.attackRange;
    }
    critChance += layer.critChance;
    critDamage += layer.critDamage;
    respawnTime += layer.respawnTime;
    hpRegen += layer.hpRegen;
    lifeSteal += layer.lifeSteal;
    cooldownReductionPercent += layer.cooldownReductionPercent;
    reduceTimeDebuff += layer.reduceTimeDebuff;
    bonusDamageArmor.AddStat(layer.bonusDamageArmor, true);
    bonusDamageResistance.AddStat(layer.bonusDamageResistance, true);
    damageIgnoreArmor.AddStat(layer.damageIgnoreArmor, true);
    damageIgnoreResistance.AddStat(layer.damageIgnoreResistance, true);
    bonusReduceTakenDamageWhenRespawn.AddStat(layer.bonusReduceTakenDamageWhenRespawn, true, true);
    antiDebuffWhenRespawn.AddStat(layer.antiDebuffWhenRespawn, true, true);
}

// Meant for a finished sum. A single layer holds differences, such as a respawn time below 0, and
// those are no times that a limit could apply to.
void HeroStatsLayer::ClampStatsLimit() {
    respawnTime = StatsUtils::ClampRespawnTime(respawnTime);
    cooldownReductionPercent = StatsUtils::ClampSkillCooldownReductionPercent(cooldownReductionPercent);
    attackTime = StatsUtils::ClampAttackTime(attackTime);
}

void PromoteHeroData::Describe(Type<PromoteHeroData>& t) {
    t.Field(Column::LEVEL, &PromoteHeroData::level);
    t.Field("hero_piece_require", &PromoteHeroData::heroPieceRequire);
    t.Field("ruby_require", &PromoteHeroData::rubyRequire);
    t.Field("health_increment", &PromoteHeroData::hpIncrement);
    t.Field("melee_atk_increment", &PromoteHeroData::meleeAtkIncrement);
    t.Field("ranged_atk_increment", &PromoteHeroData::rangedAtkIncrement);
    t.Field("armor_increment", &PromoteHeroData::armorIncrement);
    t.Field("resistance_increment", &PromoteHeroData::resistanceIncrement);
    t.Field("name_star", &PromoteHeroData::nameStar);
}

// Lists only what improves the hero. The respawn time is stored below 0, so its sign is turned
// here: a stored -2 is listed as 2 and survives the filter, which drops every bonus of 0 or less.
std::vector<std::pair<StatType, float>> HeroSkinData::Bonuses() const {
    std::vector<std::pair<StatType, float>> all = {{StatType::ARMOR, armor},
                                                   {StatType::ATTACK_RANGE, range},
                                                   {StatType::ATTACK_SPEED, attackHaste},
                                                   {StatType::CRIT_DAMAGE, critDamage},
                                                   {StatType::CRIT_RATE, critRate},
                                                   {StatType::DAMAGE, damage},
                                                   {StatType::HEALTH, health},
                                                   {StatType::HP_REGEN, healthRegen},
                                                   {StatType::LIFE_STEAL, lifeSteal},
                                                   {StatType::MOVE_SPEED, movementSpeed},
                                                   {StatType::RESISTANCE, magicResistance},
                                                   {StatType::SKILL_COOLDOWN, skillCooldown},
                                                   {StatType::TIME_RESPAWN, -respawnTime}};
    std::erase_if(all, [](const auto& bonus) { return bonus.second <= 0; });
    return all;
}

void HeroSkinData::Describe(Type<HeroSkinData>& t) {
    t.Field(Column::id, &HeroSkinData::id).Lenient();
    t.Field(Column::HERO_ID, &HeroSkinData::heroId).Lenient();
    t.Field(Column::SKIN_ID, &HeroSkinData::skinId).Lenient();
    t.Field(Column::HEALTH, &HeroSkinData::health).Lenient();
    t.Field(Column::DAMAGE, &HeroSkinData::damage).Lenient();
    t.Field(Column::ARMOR, &HeroSkinData::armor).Lenient();
    t.Field(Column::MAGIC_RESISTANCE, &HeroSkinData::magicResistance).Lenient();
    t.Field(Column::ATTACK_SPEED, &HeroSkinData::attackHaste).Lenient().Percent();
    t.Field(Column::RANGE, &HeroSkinData::range).Lenient().Percent();
    t.Field(Column::CRIT_RATE, &HeroSkinData::critRate).Lenient().Percent();
    t.Field(Column::CRIT_DAMAGE, &HeroSkinData::critDamage).Lenient().Percent();
    t.Field(Column::HEALTH_REGEN, &HeroSkinData::healthRegen).Lenient();
    t.Field(Column::LIFE_STEAL, &HeroSkinData::lifeSteal).Lenient().Percent();
    t.Field(Column::MOVEMENT_SPEED, &HeroSkinData::movementSpeed).Lenient().Percent();
    t.Field(Column::RESPAWN_TIME, &HeroSkinData::respawnTime).Lenient().Percent();
    t.Field(Column::SKILL_COOLDOWN, &HeroSkinData::skillCooldown).Lenient().Percent();
}

void BaseHeroData::Describe(Type<BaseHeroData>& t) {
    t.Base<BaseUnitData>();
    t.Inherited(Column::DAMAGE_TYPE).Lenient();
    t.Inherited("ranged_damage_type").Lenient();
    t.Field("regent_rate", &BaseHeroData::hpRegen);  // the name of this column in the tables of heroes
    t.Field("exp_up_level", &BaseHeroData::expLevelUp);
    t.Field("time_revive", &BaseHeroData::respawnTime);
    t.Field("move_speed_fast", &BaseHeroData::moveSpeedFast);
    t.Field(Column::LIFE_STEAL, &BaseHeroData::lifeSteal);
    t.Field("time_cooldown_regent_rate", &BaseHeroData::idleTimeBeforeRest);
    t.Field("detect_range", &BaseHeroData::detectRange);
}

std::string BaseHeroData::MyName() const { return LocalizeUtils::GetHeroName(id); }

// The pointer leads into `skills` itself and is good only as long as that list is not changed.
const UnitSkillData* BaseHeroData::GetSkill(int index) const {
    return index >= 0 && index < static_cast<int>(skills.size()) ? &skills[static_cast<size_t>(index)]
                                                                 : nullptr;
}

// Asks the player's state anew at each call, so a change of look shows in the next
// CalculateTotalStats, while the stored Total waits for RenewLayers. A row must match both the
// hero and the look; the first that does is taken.
const HeroSkinData* BaseHeroData::GetHeroSkinData() const {
    const int skinId = PlayerView::Current().GetHero(id).skinId;
    for (const HeroSkinData* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>())
        if (skin->heroId == id && skin->skinId == skinId) return skin;
    return nullptr;
}

// The enum's value is the index, so a new StatsLayer also needs a larger array in Layers.
const HeroStatsLayer& BaseHeroData::Layer(StatsLayer type) const {
    return statsLayers->layers[static_cast<size_t>(type)];
}

float BaseHeroData::GetTotalMaxAttack(int, int, int) const {
    return Total().maxRangedDamage > 0 ? Total().maxRangedDamage : Total().maxDamage;
}

// Grows in a straight line: the hero's own row plus the step times the level itself, not the level
// less one. With a health of 100 and a step of 5, level 10 gives 150, and level 0 gives the bare
// row.
HeroStatsLayer BaseHeroData::CalculateBaseStats(int heroLevel) const {
    // Stands in when the hero has no levelUpData, so that the sums below need no null check.
    static const BaseHeroData nothing;
    const BaseHeroData& step = levelUpData ? *levelUpData : nothing;
    const auto level = static_cast<float>(heroLevel);
    // Takes a member pointer, so that the same stat is read from the hero's row and from the step.
    auto at = [&](float BaseHeroData::*stat) { return this->*stat + step.*stat * level; };

    HeroStatsLayer base;
    base.health = at(&BaseHeroData::health);
    base.armor = at(&BaseHeroData::armor);
    base.resistance = at(&BaseHeroData::resistance);
    base.moveSpeed = at(&BaseHeroData::moveSpeed);
    base.moveSpeedFast = at(&BaseHeroData::moveSpeedFast);
    base.minDamage = at(&BaseHeroData::minDamage);
    base.maxDamage = at(&BaseHeroData::maxDamage);
    base.minRangedDamage = at(&BaseHeroData::minRangedDamage);
    base.maxRangedDamage = at(&BaseHeroData::maxRangedDamage);
    base.attackRange = at(&BaseHeroData::attackRange);
    base.critChance = at(&BaseHeroData::critChance);
    base.critDamage = at(&BaseHeroData::critDamage);
    base.hpRegen = at(&BaseHeroData::hpRegen);
    base.lifeSteal = at(&BaseHeroData::lifeSteal);
    // Taken over as it is; levels do not change it.
    base.reduceTimeDebuff = reduceTimeDebuff;
    // Growing up makes these two shorter.
    base.attackTime = attackTime - step.attackTime * level;
    base.respawnTime = respawnTime - step.respawnTime * level;
    return base;
}

// Two kinds of level meet here: the upgrade level comes from the caller, the level of each item
// from the player's state. The item's index decides which stat it strengthens, so the numbers 0 to
// 4 must stay with their lines.
HeroStatsLayer BaseHeroData::CalculateUpgradeStats(int levelUpgrade) const {
    const TowerUpgradeData& upgrade = GetTowerUpgradeData(UpgradeType::Hero);
    auto item = [](int index) {
        return PlayerView::Current().GetTowerUpgradeItemLevel(UpgradeType::Hero, index);
    };
    HeroStatsLayer layer;
    // Goes into attackHaste, not attackTime: CalculateTotalStats adds up the haste of all layers
    // before it divides the time once.
    layer.attackHaste = upgrade.GetAttackSpeedPercent(levelUpgrade, item(0));
    layer.AddDamage(upgrade.GetAttack(levelUpgrade, item(1)));
    layer.health = upgrade.GetHealth(levelUpgrade, item(2));
    layer.armor = upgrade.GetArmor(levelUpgrade, item(3));
    layer.resistance = upgrade.GetResistance(levelUpgrade, item(4));
    return layer;
}

HeroStatsLayer BaseHeroData::CalculateUpgradePurpleStats(const HeroStatsLayer& base, int levelPurple) const {
    const UpgradeStarPurpleData& upgrade = GetTowerUpgradePurpleData(UpgradeType::Hero);
    auto item = [](int index) {
        return PlayerView::Current().GetTowerUpgradePurpleItemLevel(UpgradeType::Hero, index);
    };
    HeroStatsLayer layer;
    // A layer holds what is added, not the new speed: a base of 3 and a part of 0.1 give 0.3 here.
    layer.moveSpeed = base.moveSpeed * upgrade.GetIncreaseMoveSpeedPercent(levelPurple, item(0));
    // One item serves both armour and resistance, so its value is looked up once and stored twice.
    const float ignored = upgrade.GetIgnoreArmorResistancePercent(levelPurple, item(1));
    layer.damageIgnoreArmor = {ignored, 100, StatType::ARMOR};
    layer.damageIgnoreResistance = {ignored, 100, StatType::RESISTANCE};
    // Turned below 0, because AddStats only adds and the layer has to shorten the time.
    layer.respawnTime = -upgrade.GetTimeReviveReduce(levelPurple, item(2));
    layer.increaseDamagePerActives = upgrade.GetIncreaseDamagePerActive(levelPurple, item(3));
    return layer;
}

HeroStatsLayer BaseHeroData::CalculatePromoteStats(const HeroStatsLayer& base, int levelPromote) const {
    HeroStatsLayer layer;
    // Steps add up: promotion level 2 gives the sum of steps 0 and 1. They count by their place in
    // the list, not by their own `level`, so the list must be in order. A level beyond the list
    // gives all steps, and a level of 0 none.
    for (int i = 0; i < std::min(levelPromote, static_cast<int>(promoteHeroData.size())); ++i) {
        const PromoteHeroData& step = promoteHeroData[static_cast<size_t>(i)];
        layer.health += step.hpIncrement;
        layer.minDamage += step.meleeAtkIncrement;
        layer.maxDamage += step.meleeAtkIncrement;
        // Judged by the hero's base, so that promotion gives no ranged damage to one who has none.
        if (base.minRangedDamage > 0) {
            layer.minRangedDamage += step.rangedAtkIncrement;
            layer.maxRangedDamage += step.rangedAtkIncrement;
        }
        layer.armor += step.armorIncrement;
        layer.resistance += step.resistanceIncrement;
    }
    return layer;
}

// Two passive skills change the hero's stats. They see the layers that are built so far.
HeroStatsLayer BaseHeroData::CalculateSkillStatsChange(int skill, int level) const {
    HeroStatsLayer change;
    // The index is not checked here; RenewLayers passes only indices within `skills`.
    const UnitSkillData& table = skills[static_cast<size_t>(skill)];
    // Levels count from 1 and the rows of the table from 0, hence the `level - 1` below. A skill
    // at level 0 changes nothing, nor does a level beyond the table.
    if (level < 1 || level > table.LevelCount()) return change;
    if (id == static_cast<int>(HeroType::Elduin) && skill == 3) {
        change.critChance = table.GetParam(Column::INCREASE_CRIT_RATE, level - 1, true);
    } else if (id == static_cast<int>(HeroType::Graldur) && skill == 2) {
        // So many seconds less for each full measure of health.
        const float measure = table.GetParam(Column::HEALTH_TRIGGER, level - 1);
        // Guards the division. With a total health of 2500, a measure of 1000 and 1.5 seconds for
        // each, two full measures count and the layer holds -3. The health is summed afresh from
        // the layers, because the stored Total is still that of the last renewal.
        if (measure > 0)
            change.respawnTime = -std::trunc(CalculateTotalStats().health / measure) *
                                 table.GetParam(Column::REDUCE_TIME, level - 1);
    }
    return change;
}

void BaseHeroData::RenewLayers(int levelHero, int levelUpgrade, int levelUpgradeStarPurple,
                               const std::vector<PlayerView::Rune>& listRune, int levelPromote) const {
    auto layer = [&](StatsLayer type) -> HeroStatsLayer& {
        return statsLayers->layers[static_cast<size_t>(type)];
    };
    // The enum has four places for skills in a row, starting at Skill. The next place is
    // UpgradePurple, so the index must stay below 4.
    auto skillLayer = [&](size_t skill) -> HeroStatsLayer& {
        return statsLayers->layers[static_cast<size_t>(StatsLayer::Skill) + skill];
    };
    // Clears what the last call left. Otherwise the sum that a skill asks for below would still
    // hold old skill layers, and a skill that the loop no longer reaches would keep its bonus.
    for (size_t i = 0; i < 4; ++i) skillLayer(i) = {};

    // Kept as a copy as well as stored: the layers that take a part of the hero's stats take it of
    // this base, so their bonuses do not build on one another.
    const HeroStatsLayer base = layer(StatsLayer::Base) = CalculateBaseStats(levelHero);
    // For him these layers are left untouched, yet he still gets his skill layers and a total.
    if (id != ConfigStatics::HERO_ID_SKIP) {  // the warrior that a god sends is nobody's hero
        layer(StatsLayer::Upgrade) = CalculateUpgradeStats(levelUpgrade);
        layer(StatsLayer::UpgradePurple) = CalculateUpgradePurpleStats(base, levelUpgradeStarPurple);
        layer(StatsLayer::Rune) = CalculateRuneStats(base, listRune);
        layer(StatsLayer::RuneSet) = CalculateRuneSetStats(base, listRune);
        layer(StatsLayer::Vip) = {};
        layer(StatsLayer::Vip).respawnTime = -StatsUtils::GetRespawnTimeBonusFromVip();
        layer(StatsLayer::Promote) = CalculatePromoteStats(base, levelPromote);
    }
    const auto levels = PlayerView::Current().GetHero(id).skillLevels;
    // Comes after the other sources, since a skill may measure the hero's summed health. The
    // shorter of the two lists sets the end, so neither is read beyond its last entry.
    for (size_t i = 0; i < std::min(skills.size(), levels.size()); ++i)
        skillLayer(i) = CalculateSkillStatsChange(static_cast<int>(i), levels[i]);
    // Total has to be stored before the cooldowns are shortened, because ShortenCooldowns reads
    // the reduction from it.
    layer(StatsLayer::Total) = CalculateTotalStats();
    ShortenCooldowns(0);
}

// Before the other layers, so that its parts are taken of the hero's own stats.
static void CalculateHeroSkinBaseBonus(const HeroSkinData& skin, HeroStatsLayer& total) {
    total.health += skin.health;
    total.minDamage += skin.damage;
    total.maxDamage += skin.damage;
    // Only a hero who already has ranged damage gets the bonus on it; a melee hero's stays at 0.
    if (total.minRangedDamage > 0 && total.maxRangedDamage > 0) {
        total.minRangedDamage += skin.damage;
        total.maxRangedDamage += skin.damage;
    }
    total.resistance += skin.magicResistance;
    total.armor += skin.armor;
    // Faster blows divide the time: 1.5 seconds with a haste of 0.25 become 1.2. The haste of the
    // layers divides that result again later, so the two multiply and do not add.
    total.attackTime = total.attackTime / (1 + skin.attackHaste);
    total.attackRange += total.attackRange * skin.range;
    total.critDamage += total.critDamage * skin.critDamage;
    total.hpRegen += skin.healthRegen;
    total.moveSpeed += total.moveSpeed * skin.movementSpeed;
    total.moveSpeedFast += total.moveSpeedFast * skin.movementSpeed;
    // Already below 0 since ParseData, so adding it shortens the time.
    total.respawnTime += skin.respawnTime;
    total.cooldownReductionPercent += skin.skillCooldown;
}

// Both are plain additions to stats that ClampStatsLimit leaves alone, so it makes no difference
// that they come after the layers.
static void CalculateHeroSkinCurrentBonus(const HeroSkinData& skin, HeroStatsLayer& total) {
    total.critChance += skin.critRate;
    total.lifeSteal += skin.lifeSteal;
}

// Starts from a copy of the base and stores nothing, so it can be asked while RenewLayers is still
// at work; it then counts the layers as they stand.
HeroStatsLayer BaseHeroData::CalculateTotalStats() const {
    // Decided by the hero's own row and not by the sum, so no bonus can turn a melee hero into one
    // who shoots.
    const bool isRanged = attackRange > 0 && maxRangedDamage > 0 && minRangedDamage > 0;
    const bool hasFastSpeed = moveSpeedFast > 0;
    HeroStatsLayer total = Layer(StatsLayer::Base);

    const HeroSkinData* skin = GetHeroSkinData();
    if (skin) CalculateHeroSkinBaseBonus(*skin, total);

    float faster = 0;
    // Total and Base come first in the enum, so starting at Upgrade takes in every other layer. A
    // source placed before Upgrade would be left out, and Total must not be added to itself.
    for (size_t i = static_cast<size_t>(StatsLayer::Upgrade); i < statsLayers->layers.size(); ++i) {
        total.AddStats(statsLayers->layers[i], isRanged, hasFastSpeed);
        faster += statsLayers->layers[i].attackHaste;
    }
    // The layers' haste is added up first: 0.1 and 0.1 divide the time by 1.2, not by 1.1 twice.
    total.attackTime = total.attackTime / (1 + faster);

    if (skin) CalculateHeroSkinCurrentBonus(*skin, total);
    if (PlayerView::Current().HasMembership()) total.critChance += BenefitsOfMembers().critRateBonus;
    // Limits come last, so that they hold for the whole sum, with the look's part in it.
    total.ClampStatsLimit();
    return total;
}

// Const, yet it changes the skills' cooldowns through the pointers they hand out. It reads the
// stored Total, so RenewLayers must have run before. Skills that hand out no cooldown are passed
// over.
void BaseHeroData::ShortenCooldowns(float percentInGameBonus) const {
    for (const UnitSkillData& skill : skills)
        if (CooldownStats* cooldown = skill.GetCooldownStats())
            cooldown->ApplyStats(Total().cooldownReductionPercent + percentInGameBonus);
}

void TrialHeroData::Describe(Type<TrialHeroData>& t) {
    t.Base<BaseItemData>();
    t.Field("map_id", &TrialHeroData::mapId);
    t.Field(Column::HEALTH, &TrialHeroData::health);
    t.Field("hero_level", &TrialHeroData::heroLevel);
    t.Field("skill_level", &TrialHeroData::skillLevel);
    t.Field("start_gold", &TrialHeroData::startGold);
}
// Column and field differ in name here: the column for gold fills rubyDropBonus, and the one for
// shoes fills shoesBonus, the campaign energy.
void MembershipBenefits::Describe(Type<MembershipBenefits>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::INCREASE_GOLD_DROP, &MembershipBenefits::rubyDropBonus).Percent();
    t.Field(Column::INCREASE_CRIT_RATE, &MembershipBenefits::critRateBonus).Percent();
    t.Field(Column::INCREASE_SHOES, &MembershipBenefits::shoesBonus);
    t.Field(Column::DAY_BONUS, &MembershipBenefits::lengthInDays);
}
