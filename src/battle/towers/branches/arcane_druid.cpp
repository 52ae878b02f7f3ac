// The Arcane Druid: a mage whose blast slows a crowd and heals his friends, and who looks after heroes.
#include "battle/bullets/tower_shots.h"
#include "battle/effects/signature/stat_buffs.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"
#include "battle/towers/mage_tower.h"
#include "battle/units/animation_choosers.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/columns.h"

// He casts from one leaf and from the other in turn.
class ArcaneDruid final : public Mage {
  public:
    static void Describe(Type<ArcaneDruid>& t) {
        t.Base<Mage>();
        t.Field("casts", &ArcaneDruid::casts);
        t.Field("firePointLeftBehind", &ArcaneDruid::firePointLeftBehind);
        t.Field("firePointRightBehind", &ArcaneDruid::firePointRightBehind);
    }
    Ref<RangedAttackSequentiallyAnimator> casts;
    Vec2 firePointLeftBehind, firePointRightBehind;  // of all his casts but the first

    Vec2 ShootPoint() const override {
        if (casts->CurrentAnimationIndex() == 1) return Mage::ShootPoint();
        return Object().Transform().Apply(facesUp ? firePointRightBehind : firePointLeftBehind);
    }
};
REGISTER_COMPONENT(ArcaneDruid);

// Both skills reach the friends in a circle around the tower, which is as large at every level.
class ArcaneDruidSkill : public CastTowerSkill {
  public:
    static void Describe(Type<ArcaneDruidSkill>& t) {
        t.Base<TowerSkill>();
        t.Field("_range", &ArcaneDruidSkill::_range);
    }
    Ref<RangeCircle> _range;

    void Init(ShootingTower* tower, const BaseTowerData* towerData, SkillState* skill,
              TowerSkillTable* data) override {
        CastTowerSkill::Init(tower, towerData, skill, data);
        _range->SetRange(data->Value(RangeColumn(), 0));
    }
    void SetRangeBonus(float ratioScale) override { _range->myCircle->radius *= 1 + ratioScale; }

  protected:
    virtual std::string_view RangeColumn() const = 0;
};

// A blast around the target. The more it catches, the more it heals.
class ArcaneDruidTowerSkill0 final : public ArcaneDruidSkill {
  public:
    void OnCastBegin() override {
        if (BaseUnit* enemy = baseTower->target.Get())
            SkillKit::Show(EffectIdConstants::ARCANE_DRUID_GARDEN_SIGN, enemy->GetFuturePosition(0.8f));
    }
    // It stays ready when its target is gone.
    void Utilize() override {
        if (!CanAttack(baseTower->target.Get())) return;
        Summon();
        StartCooldown();
    }

  private:
    std::string_view RangeColumn() const override { return Column::HP_REGEN_RANGE; }

    void Summon() {
        auto* blast = BulletSpawner::Instance()->TakeBullet<ArcaneDruidSkill0Bullet>(
            BulletIdConstants::ARCANE_DRUID_SKILL0_IMPACT);
        if (!blast) return;
        caster = &*dynamic_cast<MageTower&>(*baseTower).myMage;
        blast->Init(baseTower->target->GetFuturePosition(0.4f),
                    {this, &ArcaneDruidTowerSkill0::OnExplodingCallback});
        PlaySkillSound();
    }

    void OnExplodingCallback(const std::vector<LifeRef<BaseUnit>>& enemies) {
        const float health = Number(Column::HP_REGEN_EACH_HIT_ENEMY) * static_cast<float>(enemies.size());
        for (const LifeRef<BaseUnit>& enemy : enemies)
            if (CanAttack(enemy.Get()))
                caster.Strike(HitWay::Attack, enemy.Get(), Number(Column::DAMAGE), GetDamageType(),
                              AttackType::AOE);
        for (const LifeRef<BaseUnit>& enemy : enemies)
            SkillKit::Slow(enemy.Get(), Number(Column::SLOW_PERCENT), Number(Column::SLOW_TIME),
                           EffectIdConstants::ARCANE_DRUID_SKILL0_SLOW);
        for (const LifeRef<BaseUnit>& ally : _range->listUnitDetect) SkillKit::Heal(ally.Get(), health);
    }

    Shooter caster;
};
REGISTER_COMPONENT(ArcaneDruidTowerSkill0);

// A shield and more damage for one of the heroes near him. It waits until there is one.
class ArcaneDruidTowerSkill1 final : public ArcaneDruidSkill {
  public:
    bool IsReady() const override { return CastTowerSkill::IsReady() && HasTarget(); }
    void OnCastBegin() override { SkillKit::Adorn(EffectIdConstants::ARCANE_DRUID_KNITTING, &*baseTower); }

    void Utilize() override {
        if (BaseUnit* hero = ChooseHero(); CanAttack(hero)) {
            const float time = skillData->Value(Column::EFFECT_DURATION, 0);
            const auto shield = SkillKit::Shield(hero, Share(Column::SHIELD_PERCENT) * hero->maxHealth, time);
            SkillKit::Adorn(EffectIdConstants::ARCANE_DRUID_CLOAK, shield.Get());
            PlaySkillSound();
            Lay<BonusAtkEffect>(EffectIdConstants::BONUS_ATK_PERCENT, hero, [&](BonusAtkEffect& blessing) {
                blessing.SetData(Share(Column::BONUS_ATTACK_PERCENT), time, hero);
            });
        }
        StartCooldown();
    }

  private:
    std::string_view RangeColumn() const override { return Column::RANGE; }
    static bool IsHero(const LifeRef<BaseUnit>& unit) { return dynamic_cast<BaseHero*>(unit.Get()); }
    bool HasTarget() const { return std::ranges::any_of(_range->listUnitDetect, IsHero); }

    BaseUnit* ChooseHero() {
        listHero.clear();
        for (const LifeRef<BaseUnit>& unit : _range->listUnitDetect)
            if (IsHero(unit)) listHero.push_back(unit.Get());
        return RandomUtils::Random(listHero, battleDice);
    }

    std::vector<BaseUnit*> listHero;  // kept for its memory
};
REGISTER_COMPONENT(ArcaneDruidTowerSkill1);

// ---- nobody uses these names at present ----
using ArcaneDruidTowerSkill0Data = TowerSkillTable;
using ArcaneDruidTowerSkill1Data = TowerSkillTable;
