// The Dark Bishop: a mage who marks enemies for their end, and rings a bell that silences all around him.
#include "battle/effects/skill_kit.h"
#include "battle/towers/shooting_tower.h"
#include "data/formulas/random_utils.h"
#include "data/names/columns.h"

// Some of his hits mark; such a hit on one who is marked kills him. A boss is only hurt.
class DarkBishopTowerSkill0 final : public TowerSkill {
  public:
    void OnUpgrade() override {
        if (IsJustBought()) baseTower->OnDealDamage += {this, &DarkBishopTowerSkill0::HandleOnDealDamage};
    }
    void OnSell() override { baseTower->OnDealDamage -= {this, &DarkBishopTowerSkill0::HandleOnDealDamage}; }

  private:
    void HandleOnDealDamage(const Hit& hit) {
        if (hit.attackType != AttackType::RANGED || !CanAttack(hit.target) ||
            !RandomUtils::RollChance(Share(Column::rate), battleDice) || hit.damage <= 0)
            return;
        if (hit.target->HasEffect(EffectIdConstants::DarkBishopMark))
            Execute(*hit.target, hit.damageType);
        else
            Lay(EffectIdConstants::DarkBishopMark, hit.target, Number(Column::TIME));
        PlaySkillSound();
    }

    void Execute(BaseUnit& enemy, DamageType typeOnBoss) {
        SkillKit::Show(EffectIdConstants::DarkBishopMarkKill, enemy.Position(), Number(Column::TIME));
        enemy.RemoveEffect(EffectIdConstants::DarkBishopMark);
        const bool isBoss = enemy.IsBoss();
        enemy.EventGetAttacked(
            {isBoss ? baseTower->GetMaxDamage() * Share(Column::damage_percent) : kKnockOutDamage,
             isBoss ? typeOnBoss : DamageType::DIRECT, AttackType::OTHER, &*baseTower, &enemy});
    }
};
REGISTER_COMPONENT(DarkBishopTowerSkill0);

// A burst around the tower that hurts the more the more one resists magic, and silences.
class DarkBishopTowerSkill1 final : public CastTowerSkill {
  public:
    void OnCastBegin() override {
        SkillKit::Show(EffectIdConstants::DARK_BISHOP_BELL_SIGN, baseTower->GetEffectPosition());
        PlaySkillSound();
    }

    void Utilize() override {
        StartCooldown();
        const Vec2 center = baseTower->GetEffectPosition();
        SkillKit::Show(EffectIdConstants::DarkBishopSkill2, center, 2);
        SkillKit::OpenCircle({.center = center, .radius = 4, .time = 0.2f},
                             {this, &DarkBishopTowerSkill1::HandleInRangeCollider});
    }

  private:
    void HandleInRangeCollider(BaseUnit* enemy) {
        if (!enemy) return;
        enemy->EventGetAttacked(
            {Number(Column::DAMAGE) + Share(Column::RESISTANCE_PERCENT) * enemy->resistance, GetDamageType(),
             AttackType::OTHER, GetAttacker(), enemy});
        SkillKit::Silence(enemy, Number(Column::silent_time));
    }
};
REGISTER_COMPONENT(DarkBishopTowerSkill1);

// ---- nobody uses these names at present ----
using DarkBishopTowerSkill0Data = TowerSkillTable;
using DarkBishopTowerSkill1Data = TowerSkillTable;
