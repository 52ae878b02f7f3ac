// Nyx, goddess of night: she sends the healthiest to bed, spreads darkness, raises totems that curse, and
// grows with every hero who falls near her. Her skills do not wait for the fight to begin.
#pragma once
#include "battle/effects/while_inside.h"
#include "battle/enemies/gods/base_god.h"
#include "data/names/animation_names.h"

// Her dark bolt, stretched between two places for a moment.
class NyxFx final : public Component {
  public:
    static void Describe(Type<NyxFx>& t);
    Ref<SceneObject> _posTargetAtkOnBody, _posTargetAtkOnEnemy;  // where it begins and ends
    void SetAnimFx(Vec2 origin, Vec2 targetPoint);

  private:
    void Hide() { Object().SetActive(false); }
};

enum class TypeRangeAttackNyxGod { Head, LeftHand };

class NyxGod final : public BaseRangedGod {
  public:
    static void Describe(Type<NyxGod>& t);
    Vec2 _posHeadRangedAttack, _posHandRangedAttack;  // when she faces right
    Ref<NyxFx> _nyxFx;
    std::string_view ChooseClip(AnimationType type) override;
    void AttackRange() override;
    void PlayAttackSound() override;

  private:
    TypeRangeAttackNyxGod _typeRangeAttack = TypeRangeAttackNyxGod::Head;
};

// She marks the healthiest of the heroes and soldiers, and puts them out.
class NyxGodSkill0 final : public GodSkill {
  public:
    static void Describe(Type<NyxGodSkill0>& t);
    NyxGodSkill0() : GodSkill({.animation = Anim::SKILL_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    int capEffect = 0;
    void PlaySkill() override;

  private:
    Number damage = data.value, victims = data.value1;
    void ChooseVictims();
    void InflictDamage(BaseUnit* victim);
    void OnHit() override;
    std::vector<LifeRef<BaseUnit>> _listVictims;
};

// What her darkness does to those in it.
struct NyxDarkness {
    float DamagePerSecond = 0;
    float RatioReduceAtk = 0;
    Ref<BaseUnit> Attacker;
};

class NyxDarknessEffect final : public DynamicEffect {
  public:
    NyxDarkness _dataSkill;
    void InitEffect(BaseUnit* unit, float timeLive);

  protected:
    void Begin() override;
    void End() override;

  private:
    Routine DrainEachSecond();
    LifeRef<DynamicEffect> _effectReduceAtk;
};

// Darkness around her drains and weakens everybody for as long as he is in it.
class NyxGodSkill1 final : public GodSkill {
  public:
    static void Describe(Type<NyxGodSkill1>& t);
    NyxGodSkill1()
        : GodSkill({.animation = Anim::SKILL1_NAME, .hitAfter = 0, .sound = 1, .first = FirstCast::AT_ONCE}) {
    }
    int _idEffect = 0, groundEffect = 0;

  private:
    Number damage = data.value, darkTime = data.time;
    Share weakness{data.ratio};
    float Reach() const override { return data.range; }
    void OnHit() override;
    void Darken(BaseUnit* unit);
    WhileInside zone;
    double _timeEndSkill = 0;
};

// Two carved owls that never move. Their bolts may curse.
class Totem final : public BaseRangedEnemy {
  public:
    Totem() { meleeAnimations.clear(); }
    // Nothing can hurt it until it stands.
    void RiseAt(Vec2 place);
    std::string_view ChooseClip(AnimationType type) override;
    void ChooseNextTarget() override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    void UpdateMoveState() override {}
    void HuntAndWalk() override;
    void PrepareTaunt(BaseUnit* hero, float timeMove) override;

  private:
    void WakeUp();
};

// Each cast raises a totem on the first of her arena's moon patches that has none.
class NyxGodSkill2 final : public GodSkill {
  public:
    static void Describe(Type<NyxGodSkill2>& t);
    NyxGodSkill2() : GodSkill(SkillCast{.hitAfter = 0}) {}
    int riseEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;
    float GetDurationSkill() const override { return 0; }
    void OnDestroy() override;

  private:
    Share curseChance{data.ratio};
    Count cursesToSilence{data.stack}, cursesToDeath{data.value};
    Number silenceTime = data.time, curseTime = data.time1;
    void OnHit() override { SummonTotem(); }
    void SummonTotem();
    std::vector<LifeRef<Totem>> _listTotems;  // by patch
};

// Each hero who falls near her makes her bolts harder, the more so the more have just fallen.
class NyxGodSkill3 final : public GodPassiveSkill {
  public:
    static void Describe(Type<NyxGodSkill3>& t);
    NyxGodSkill3();
    Ref<RangeCircle> rangeCircle;
    int soulEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;
    void OnWake() override;

  private:
    Share strength{data.ratio};
    Count furtherHeroes{data.timeStack};
    Number strongTime = data.time, untilForgotten = data.time1, radius = data.region;
    void ListenToVictim(BaseUnit* unit);
    void StopListeningToVictim(BaseUnit* unit);
    void HandleHeroDeath(const Hit& hit);
    void ForgetStack() { _countStack = 0; }
    int _countStack = 0;
};
