// The toadstools of Glimmermere: the Moon Howler, the Hush Witch, the Thorn Archer and the Drummer.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/animation_names.h"

class CastCircle;

// The howler strikes faster with each blow, until he has to wait too long for the next.
class MoonHowlerSkill0 final : public PassiveSkill {
  public:
    static void Describe(Type<MoonHowlerSkill0>& t);
    int howlEffect = 0;  // it grows with his haste
    void ReadRow(const SkillData& dataSkill) override;
    void OnWake() override;

  private:
    Share hasteStep{data.ratio}, mostHaste{data.ratio1};
    Number patience = data.time;
    void HandleOnAttack(const Hit& hit);
    void CalmDown() { _valueIncrease = 0; }
    float _valueIncrease = 0;
};

using HushWitch = BaseRangedEnemy;

// The witch's shout slows the feet and the arms of the first who hear it.
class HushWitchSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<HushWitchSkill0>& t);
    Ref<CastCircle> _rangeSkill;
    int ringEffect = 0;  // as far as she is heard
    HushWitchSkill0() : AnimatedSkill({.animation = Anim::SKILL_NAME, .hitAfter = 0.0f, .sound = 0}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void OnHit() override;
    void OnDestroy() override { s_listUnitGetAffect.clear(); }

  private:
    Count victims{data.value};
    Share slowness{data.ratio};
    Number slowTime = data.time;
    void Hush(BaseUnit* unit);
    static Routine HushFor(LifeRef<BaseUnit> unit, float time);
    static inline std::vector<LifeRef<BaseUnit>> s_listUnitGetAffect;  // no second witch slows these
};

// The archer remembers his last blow for his skill.
class ThornArcher final : public BaseRangedEnemy {
  public:
    float damage = 0;
    using BaseRangedEnemy::Init;
    void Init() override { BaseEnemy::Init(), damage = 0; }
    void Attack() override;
};

// An arrow with twice that blow, which opens a wound.
class ThornArcherSkill0 final : public AnimatedSkill {
  public:
    ThornArcherSkill0() : AnimatedSkill({.animation = Anim::SKILL_NAME, .sound = 0}) {}
    void OnHit() override;

    // The wound. Some arrows look critical.
    Share ratioCritical{data.ratio};
    Number durationBleed = data.time, damagePerSecond = data.valuePerTime;
    Number bleedWeakness = data.value;  // the part of his blows that the victim loses
};

// Now and then the drummer falls into a march, and beats his pot at the next turn of the road.
class Drummer final : public BaseEnemy {
  public:
    float cooldown = 0;  // between two marches
    void EndMarch();
    void SetDirection(Vec2 value) override;
    void UpdateMoveState() override;

  private:
    void BeatPot();
    void ShowMarch();
    Routine WaitCountTimeCooldown();
    RoutineId cooling = 0;
    bool hasCast = false;  // in this march
};

// The beat hurries the feet and the arms of the enemies around him. He never stops to cast it.
class DrummerSkill0 final : public PassiveSkill {
  public:
    static void Describe(Type<DrummerSkill0>& t);
    Ref<CastCircle> _rangeSkill;
    int beatEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;
    float GetDurationSkill() const override { return enemy->GetAnimationLength(enemy->skillGait); }
    void BeginBeat();

  private:
    Count mostHastened{data.value};
    Share haste{data.ratio}, pace{data.ratio1};
    Number hasteTime = data.time, radius = data.range;
    void Hurry(BaseUnit* unit);
};
