// Heroes, as the tables know them and as the player has made them: a hero's stats are layers, one for what
// each source gives, and the Total layer that adds them up. RenewLayers builds them whenever a source
// changes; whoever reads a total takes the finished number.
#pragma once
#include "data/hero_type.h"
#include "data/records/units.h"
#include "data/stat_bonus.h"
#include "data/stat_type.h"

ENUM(StatsLayer, Total, Base, Upgrade, Rune, RuneSet, Vip, Skill, Skill1, Skill2, Skill3, UpgradePurple,
     Promote)

struct BaseHeroData;

// One layer. The Base and Total layers have an `attackTime`, all others an `attackHaste`.
struct HeroStatsLayer : UnitStats {
    float attackHaste = 0;  // how much faster blows come: 0.2 for 20 %
    float moveSpeedFast = 0;
    float respawnTime = 0;  // below 0 in a layer that shortens it
    float lifeSteal = 0;
    float cooldownReductionPercent = 0;
    float reduceTimeDebuff = 0;
    float increaseDamagePerActives = 0;
    // Damage that grows with the hero's armour or resistance.
    BonusDamageItem bonusDamageArmor{0, 0, StatType::ARMOR};
    BonusDamageItem bonusDamageResistance{0, 0, StatType::RESISTANCE};
    // The part of the enemy's armour or resistance that skills and attacks ignore.
    BonusDamageItem damageIgnoreArmor{0, 0, StatType::ARMOR};
    BonusDamageItem damageIgnoreResistance{0, 0, StatType::RESISTANCE};
    BonusAffectItem bonusReduceTakenDamageWhenRespawn;
    BonusAffectItem antiDebuffWhenRespawn;

    // Everything but the attack speed. Some things only count for heroes who shoot, or who have a second
    // speed.
    void AddStats(const HeroStatsLayer& layer, bool isRangedUnit, bool hasDifferentMoveSpeed);
    void AddDamage(float value);
    void ClampStatsLimit();
};

// One step of a hero's promotion: what it costs, and what it adds.
struct PromoteHeroData {
    int level = 0;
    int heroPieceRequire = 0;
    int rubyRequire = 0;
    float hpIncrement = 0;
    float meleeAtkIncrement = 0;
    float rangedAtkIncrement = 0;
    float armorIncrement = 0;
    float resistanceIncrement = 0;
    std::string nameStar;
    static void Describe(Type<PromoteHeroData>& t);
};

// What a look gives to the hero who wears it.
struct HeroSkinData {
    int id = 0;
    int heroId = 0;
    int skinId = 0;
    float health = 0;
    float damage = 0;
    float armor = 0;
    float magicResistance = 0;
    float attackHaste = 0;
    float range = 0;
    float critRate = 0;
    float critDamage = 0;
    float healthRegen = 0;
    float lifeSteal = 0;
    float movementSpeed = 0;
    float respawnTime = 0;  // seconds; below 0, since it shortens the time
    float skillCooldown = 0;
    // What it adds to the hero's numbers.
    std::vector<std::pair<StatType, float>> Bonuses() const;
    void ParseData(const CsvRow&) { respawnTime = -respawnTime; }
    static void Describe(Type<HeroSkinData>& t);
};
TABLE_RECORD(HERO_SKIN, HeroSkinData);

struct BaseHeroData final : BaseUnitData {
    float expLevelUp = 0;
    float respawnTime = 0;
    float moveSpeedFast = 0;  // above 0 for heroes who have a second, faster speed
    float lifeSteal = 0;
    float idleTimeBeforeRest = 0;
    float detectRange = 0;
    float reduceTimeDebuff = 0;
    std::shared_ptr<const BaseHeroData> levelUpData;  // what each level adds
    std::vector<UnitSkillData> skills;
    std::vector<PromoteHeroData> promoteHeroData;

    std::string MyName() const override;
    // None outside the hero's skills.
    const UnitSkillData* GetSkill(int index) const;
    // What the hero wears; none for a look without a row.
    const HeroSkinData* GetHeroSkinData() const;

    // The whole Total layer; the levels that units of other kinds are asked for are already in it.
    const HeroStatsLayer& Total() const { return Layer(StatsLayer::Total); }
    // What one source gives. Empty for a skill that changes no stats.
    const HeroStatsLayer& Layer(StatsLayer type) const;
    UnitStats GetTotals(int, int, int) const override { return Total(); }
    // The ranged damage of a hero who shoots, else the melee damage.
    float GetTotalMaxAttack(int level, int levelUpgrade, int levelUpgradeStarPurple) const;

    float GetReviveTimeByType(StatsLayer type) const { return Layer(type).respawnTime; }

    // Builds all layers anew. They belong to the player, not to the table, so a constant record has them too.
    void RenewLayers(int levelHero, int levelUpgrade, int levelUpgradeStarPurple,
                     const std::vector<PlayerView::Rune>& listRune, int levelPromote) const;
    // What the tables say for a hero of that level, without anything of the player's.
    HeroStatsLayer CalculateBaseStats(int heroLevel) const;
    // The sum of the layers as they are now.
    HeroStatsLayer CalculateTotalStats() const;
    // `percentInGameBonus` is what the battle adds to the hero's own reduction.
    void ShortenCooldowns(float percentInGameBonus) const;

    static void Describe(Type<BaseHeroData>& t);

  private:
    struct Layers {
        std::array<HeroStatsLayer, 12> layers;
    };
    HeroStatsLayer CalculateUpgradeStats(int levelUpgrade) const;
    HeroStatsLayer CalculateUpgradePurpleStats(const HeroStatsLayer& base, int levelPurple) const;
    HeroStatsLayer CalculatePromoteStats(const HeroStatsLayer& base, int levelPromote) const;
    HeroStatsLayer CalculateSkillStatsChange(int skill, int level) const;

    std::shared_ptr<Layers> statsLayers = std::make_shared<Layers>();

  public:
    // ---- nobody calls these at present ----
    float GetTotalTimeRevive(int, int, int) const { return Total().respawnTime; }
    float GetTotalMoveSpeedFast(int, int, int) const { return Total().moveSpeedFast; }
    float GetTotalLifeSteal(int, int, int) const { return Total().lifeSteal; }
    float GetTotalCooldownReduction() const { return Total().cooldownReductionPercent; }
    BonusAffectItem GetBonusReduceTakenDamageWhenRespawn() const {
        return Total().bonusReduceTakenDamageWhenRespawn;
    }
    BonusAffectItem GetAntiDebuffWhenRespawn() const { return Total().antiDebuffWhenRespawn; }
    BonusDamageItem GetSkillAndAttackIgnoreArmor() const { return Total().damageIgnoreArmor; }
    BonusDamageItem GetSkillAndAttackIgnoreResistance() const { return Total().damageIgnoreResistance; }
    float GetReduceTimeDebuff() const { return Total().reduceTimeDebuff; }
    // One stat of one layer.
    float GetHealthByType(StatsLayer type) const { return Layer(type).health; }
    float GetArmorByType(StatsLayer type) const { return Layer(type).armor; }
    float GetResistanceByType(StatsLayer type) const { return Layer(type).resistance; }
    float GetMinDamageByType(StatsLayer type) const { return Layer(type).minDamage; }
    float GetMaxDamageByType(StatsLayer type) const { return Layer(type).maxDamage; }
    float GetMinRangeDamageByType(StatsLayer type) const { return Layer(type).minRangedDamage; }
    float GetMaxRangeDamageByType(StatsLayer type) const { return Layer(type).maxRangedDamage; }
    float GetMoveSpeedByType(StatsLayer type) const { return Layer(type).moveSpeed; }
    float GetTotalMoveSpeedFastByType(StatsLayer type) const { return Layer(type).moveSpeedFast; }
    float GetAttackTimeByType(StatsLayer type) const { return Layer(type).attackTime; }
    float GetAttackRangeByType(StatsLayer type) const { return Layer(type).attackRange; }
    float GetCritChanceByType(StatsLayer type) const { return Layer(type).critChance; }
    float GetCritDamageByType(StatsLayer type) const { return Layer(type).critDamage; }
    float GetRegenRateByType(StatsLayer type) const { return Layer(type).hpRegen; }
    float GetLifeStealByType(StatsLayer type) const { return Layer(type).lifeSteal; }
    float GetCooldownReductionByType(StatsLayer type) const { return Layer(type).cooldownReductionPercent; }
    BonusDamageItem GetBonusDamageBaseOnArmor(StatsLayer type) const { return Layer(type).bonusDamageArmor; }
    BonusDamageItem GetBonusDamageBaseOnResistance(StatsLayer type) const {
        return Layer(type).bonusDamageResistance;
    }
};
TABLE_RECORD(Hero, BaseHeroData);

// The battles in which a hero can be tried, and how strong a hero is whom a battle brings along.
struct TrialHeroData : BaseItemData {
    int mapId = 0;
    int health = 0;
    int heroLevel = 0;
    int skillLevel = 0;
    int startGold = 0;
    static void Describe(Type<TrialHeroData>& t);
};
TABLE_RECORD(TrialHero, TrialHeroData);

// What a membership gives; the first row counts.
struct MembershipBenefits : BaseItemData {
    float rubyDropBonus = 0;  // more gems from enemies
    float critRateBonus = 0;  // for every hero
    int shoesBonus = 0;       // campaign energy, once a day
    int lengthInDays = 0;
    static void Describe(Type<MembershipBenefits>& t);
};
TABLE_RECORD(MEMBERSHIP_BENEFIT, MembershipBenefits);
