// The Royal Sentinel: archers whom every kill makes stronger for a while, and whose arrows then find the
// seams of an armour.
#include "battle/effects/skill_kit.h"
#include "battle/towers/shooting_tower.h"
#include "data/names/columns.h"
#include "framework/time/timer_service.h"

// After so many hits on one enemy his own armour strikes him. It counts what the tower itself shoots, the
// arrows of the other skill, and not those of the archers.
class RoyalSentinelSkill0 final : public TowerSkill {
  public:
    bool DecidesToCast() const override {
        return state->isReady && baseTower->target == targetCache.Get() &&
               Number("bonus_attack_index") <= static_cast<float>(targetHitCount);
    }
    void OnUpgrade() override {
        if (IsJustBought()) baseTower->OnAttack += {this, &RoyalSentinelSkill0::OnAttack};
    }
    void OnSell() override {
        baseTower->OnAttack -= {this, &RoyalSentinelSkill0::OnAttack};
        targetCache = nullptr;
    }

  private:
    void OnAttack(const Hit& hit) {
        NoteTarget(hit.target);
        if (!CanAttack(targetCache.Get()) || isAffectSkill) return;
        ++targetHitCount;
        if (targetHitCount + 1 == static_cast<int>(Number("bonus_attack_index")))
            SkillKit::Adorn(EffectIdConstants::ROYAL_SENTINEL_OPENER, hit.target);
        CastIfDue(hit.target);
    }

    void NoteTarget(BaseUnit* enemy) {
        if (targetCache && targetCache == enemy) return;
        if (CanAttack(enemy)) targetCache = enemy;
        targetHitCount = 0;
        isAffectSkill = false;
    }

    void CastIfDue(BaseUnit* enemy) {
        if (!DecidesToCast()) return;
        targetHitCount = 0;
        AffectSkill(enemy);
        targetCache = nullptr;
    }

    void AffectSkill(BaseUnit* enemy) {
        // A hit of nothing would cost an enemy a tenth of his health.
        const float damage = CalculateDamage();
        if (damage <= 0) return;
        isAffectSkill = true;
        SkillKit::Show(EffectIdConstants::ROYAL_SENTINEL_ARMOR_STRIKE, enemy->EffectPoint());
        PlaySkillSound();
        baseTower->EventAttack({damage, GetDamageType(), AttackType::RANGED, &*baseTower, enemy});
    }

    float CalculateDamage() const { return targetCache->armor * Share("bonus_damage_by_armor"); }

    LifeRef<BaseUnit> targetCache;  // whose hits are counted
    int targetHitCount = 0;
    bool isAffectSkill = false;  // the strike is an attack of the tower too, and must not count
};
REGISTER_COMPONENT(RoyalSentinelSkill0);

// Each kill adds damage, until there has been none for a time. Meanwhile the arrows are the tower's own.
class RoyalSentinelSkill1 final : public TowerSkill {
  public:
    static constexpr float FLY_TIME = 0.4f;
    Turn CastTurn() const override { return Turn::SHOT; }
    bool DecidesToCast() const override { return state->isReady && _killCount > 0; }

    void OnUpgrade() override {
        if (IsJustBought())
            baseTower->OnKill += {this, &RoyalSentinelSkill1::OnKill};
        else if (result && _killCount >= GetMaxHeadStack())
            BonusDamage();
    }
    void OnSell() override {
        baseTower->OnKill -= {this, &RoyalSentinelSkill1::OnKill};
        ExpireMurderEffect();
    }

    void Utilize() override {
        if (!CanAttack(baseTower->target.Get())) return;
        ShootArrow(BulletIdConstants::ROYAL_SENTINEL_SKILL0_BULLET, baseTower->RollDamage(), FLY_TIME);
        PlaySkillSound();
    }

  private:
    int GetMaxHeadStack() const { return static_cast<int>(Number("max_stack")); }
    float GetTotalDamageBonus() const {
        return Share("bonus_damage_per_head") * static_cast<float>(_killCount);
    }

    void OnKill(const Hit&) {
        if (_killCount >= GetMaxHeadStack()) return InvokeExpireMurderEffect();
        ++_killCount;
        BonusDamage();
    }

    void BonusDamage() {
        if (result) result->RemoveFromUnit();
        ShootingTower& tower = *baseTower;
        const float average = (tower.minRangedDamageInit + tower.maxRangedDamageInit) * 0.5f;
        result = SkillKit::Raise(&tower, StatType::DAMAGE, average * GetTotalDamageBonus(), UNTIL_REMOVED,
                                 {.by = &tower, .effectId = EffectIdConstants::MURDER_EFFECT});
        SkillKit::Adorn(EffectIdConstants::ROYAL_SENTINEL_ROSETTES, result.Get(), _killCount);
        InvokeExpireMurderEffect();
        PlaySkillSound();
    }

    void InvokeExpireMurderEffect() {
        TimerService::Instance().Invoke(this, &RoyalSentinelSkill1::ExpireMurderEffect,
                                        Number(Column::EFFECT_DURATION));
    }
    void ExpireMurderEffect() {
        if (result) result->RemoveFromUnit();
        _killCount = 0;
    }

    int _killCount = 0;
    LifeRef<AffectStatEffect> result;  // what the kills have added
};
REGISTER_COMPONENT(RoyalSentinelSkill1);

// ---- nobody uses these names at present ----
using RoyalSentinelSkillData0 = TowerSkillTable;
using RoyalSentinelSkillData1 = TowerSkillTable;
