// The Mystic: a mage who now and then throws a heavy ball, and whom every kill makes faster.
#include "battle/bullets/tower_shots.h"
#include "battle/effects/skill_kit.h"
#include "battle/towers/mage_tower.h"
#include "data/formulas/random_utils.h"
#include "data/names/columns.h"
#include "framework/time/timer_service.h"

// A ball that bursts, in place of a part of his spells. It has no cooldown.
class MysticSkill0 final : public CastTowerSkill {
  public:
    // Each question rolls the dice.
    bool DecidesToCast() const override {
        return state->isReady && RandomUtils::RollChance(Share(Column::ACTIVE_RATE), battleDice);
    }

    void Utilize() override {
        BaseUnit* enemy = baseTower->target.Get();
        if (!CanAttack(enemy)) return;
        auto* ball =
            BulletSpawner::Instance()->TakeBullet<MysticSkill0Ball>(BulletIdConstants::MYSTIC_SKILL0_BULLET);
        if (!ball) return;
        ball->Init(baseTower->GetMaxDamage() * Share(Column::DAMAGE_BASE_ON_ATTACK), 0.6f,
                   &*dynamic_cast<MageTower&>(*baseTower).myMage, enemy);
        PlaySkillSound();
    }
};
REGISTER_COMPONENT(MysticSkill0);

// Each kill shortens the wait between his spells, until he has hit nobody for a time.
class MysticSkill1 final : public TowerSkill {
  public:
    void OnUpgrade() override {
        if (!IsJustBought()) return;
        MyMage().OnKill += {this, &MysticSkill1::OnKill};
        MyMage().OnAttack += {this, &MysticSkill1::OnAttack};
    }
    void OnSell() override {
        ExpireMurderEffect();
        MyMage().OnKill -= {this, &MysticSkill1::OnKill};
        MyMage().OnAttack -= {this, &MysticSkill1::OnAttack};
    }

  private:
    Mage& MyMage() const { return *dynamic_cast<MageTower&>(*baseTower).myMage; }

    void OnKill(const Hit&) {
        if (static_cast<float>(_killCount) >= Number(Column::STACK)) return;
        ++_killCount;
        SkillKit::Show(EffectIdConstants::MYSTIC_OPEN_EYE, MyMage().Object().WorldPosition(), 1.2f,
                       0.7f + 0.1f * static_cast<float>(_killCount));
        BonusAspd();
    }
    void OnAttack(const Hit&) { InvokeExpireMurderEffect(); }

    void BonusAspd() {
        if (_effect) _effect->RemoveFromUnit();
        _effect = SkillKit::RaiseByPart(
            &*baseTower, StatType::ATTACK_SPEED, Share(Column::ASPD_BONUS) * static_cast<float>(_killCount),
            UNTIL_REMOVED, {.by = &*baseTower, .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
        SkillKit::Adorn(EffectIdConstants::MYSTIC_THOUGHTS, _effect.Get(), _killCount);
        InvokeExpireMurderEffect();
        PlaySkillSound();
    }

    void InvokeExpireMurderEffect() {
        TimerService::Instance().Invoke(this, &MysticSkill1::ExpireMurderEffect,
                                        Number(Column::AUTO_DEBUFF_TIME));
    }
    void ExpireMurderEffect() {
        if (_effect) _effect->RemoveFromUnit();
        _killCount = 0;
    }

    int _killCount = 0;
    LifeRef<AffectStatEffect> _effect;
};
REGISTER_COMPONENT(MysticSkill1);

// ---- nobody uses these names at present ----
using MysticSkill0Data = TowerSkillTable;
using MysticSkill1Data = TowerSkillTable;
