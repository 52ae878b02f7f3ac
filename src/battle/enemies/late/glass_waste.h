// The glassware of the Glass Waste: the Glass Wasp, the Ruin Brute and the Twin Adept.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/animation_names.h"

// The wasp has one attack for near and far: it strikes and shoots in the same moment.
class GlassWasp final : public BaseRangedEnemy {
  public:
    void RegisterAnimationEvents() override;
    void AskForClips(ClipNeeds& needs) const override { BaseEnemy::AskForClips(needs); }
};

// A sting that bursts. It is spent only when it flies.
class GlassWaspSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<GlassWaspSkill0>& t);
    int _idBulletSkill = 0;
    float _speedBullet = 6;
    GlassWaspSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME, .first = FirstCast::AT_ONCE}) {}
    void PlaySkill() override { AnimatedSkill::PlaySkill(), SetReady(true); }
    void OnHit() override;

  private:
    Number damage = data.value, burstRadius = data.range;
};

// A hit makes it wobble along slowly for a while.
class GlassWaspSkill1 final : public PassiveSkill {
  public:
    static void Describe(Type<GlassWaspSkill1>& t);
    int chipEffect = 0;
    void OnWake() override;

  private:
    Share slowness{data.ratio};
    Number slowTime = data.time;
    void HandleOnTakeDamage(const Hit& hit);
    void Recover() { enemy->usesSkillGait = false; }
};

// The brute stands still while he flies into his rage.
class RuinBrute final : public BaseEnemy {
  public:
    void UpdateMoveState() override;
    void AskForClips(ClipNeeds& needs) const override;
};

// Once in his life, when he is badly hurt.
class RuinBruteSkill0 final : public PassiveSkill {
  public:
    static void Describe(Type<RuinBruteSkill0>& t);
    int windUpEffect = 0, blowEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;

  private:
    Share ragesBelow{data.value}, haste{data.ratio}, strength{data.ratio1};
    Number rageTime = data.time;
    void Watch();
    void HandleOnTakeDamage(const Hit& hit);
    void ShowBlowEffect();
    void EndRageClip();
    bool _isActiveSkill = false;
};

// The adept shoots in turn like a Thorn Archer and like a Hush Witch, and as hard as they do.
class TwinAdept final : public BaseRangedEnemy {
  public:
    static void Describe(Type<TwinAdept>& t);
    int _idArrow = 0, _idBullet = 0;
    float _speedBullet = 6;
    Vec2 _center;  // from his feet to where the reach of his blows is measured

    std::string_view ChooseClip(AnimationType type) override;
    bool IsInStrikingRange() const override;
    void AttackRange() override;
    void PlayAttackRangeSound() override {}  // each shot is heard when it leaves
    void AskForClips(ClipNeeds& needs) const override;
    void OnWake() override;

  private:
    std::string_view NextShotClip();
    void ThrowArrow();
    void ShootBullet();
    float RollArrowDamage() const;
    float RollMagicDamage() const;
    bool _isRangeAttackArrow = false;
    float _minDamageArrowAttackRange = 0, _maxDamageArrowAttackRange = 0;
    float _minDamageMagicAttackRange = 0, _maxDamageMagicAttackRange = 0;
};
