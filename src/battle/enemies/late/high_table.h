// The table silver of the High Table: the Oath Guard and the Thunder Priest.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/animation_names.h"

class CastCircle;

using OathGuard = BaseEnemy;

// The guard's tray softens every hit, and he returns a part of it to whoever is no tower.
class OathGuardSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<OathGuardSkill0>& t);
    Ref<SceneObject> _effect1;  // the glow, while it lasts
    OathGuardSkill0()
        : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    void OnHit() override;
    void OnWake() override;

  private:
    Share protection{data.ratio}, returned{data.ratio1};
    Number shieldTime = data.time;
    void BeginShield(float time);
    void ReturnHit(const Hit& hit);
    void EndShield();
    void HandleOnGetKilled(const Hit&) { EndShield(); }
    bool isStrikingBack = false;
};

// A slam in front of him that hurts and weakens. It is spent only when it lands.
class OathGuardSkill1 final : public AnimatedSkill {
  public:
    static void Describe(Type<OathGuardSkill1>& t);
    Vec2 _posEffect;  // when he faces right
    float _liveTimeEffect = 1;
    int signEffect = 0;  // there, while he swings
    OathGuardSkill1()
        : AnimatedSkill({.animation = Anim::SKILL2_NAME, .sound = 1, .first = FirstCast::AT_ONCE}) {}
    void PlaySkill() override;
    void OnHit() override;

  private:
    Number damage = data.value, weakTime = data.time;
    Share weakness{data.ratio};
};

using ThunderPriest = BaseRangedEnemy;

// The priest calls thunder on the first who are around him, and it may stun them.
class ThunderPriestSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<ThunderPriestSkill0>& t);
    Ref<CastCircle> _collider;
    int _idEffectThunder = 0;
    int cloudEffect = 0;  // over each whom it is going to strike
    ThunderPriestSkill0()
        : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    void OnHit() override;

  private:
    Number damage = data.value, stunTime = data.time;
    Count furtherVictims{data.value1};
    Share stunChance{data.ratio};
    void Choose(BaseUnit* unit);
    std::vector<LifeRef<BaseUnit>> _listAlly;
};
