// Reinhard, who is two heroes in one: on foot he holds the road with blade and bow, on his dragon he shoots
// from above. The player switches with a button of its own, and two of his skills change with him.
#pragma once
#include "battle/heroes/base_hero.h"
#include "battle/heroes/roster/reinhard_shots.h"
#include "data/names/animation_names.h"

// What he and his skills have to know of each other.
struct ReinhardStance {
    float TimeDelayMoveWhenPlaySkill = 0;  // seconds that an order waits for a skill
    float mostDamageRiding = 0, mostDamageOnFoot = 0;
    bool IsRiderState = false;
    bool isRidersSkillOn = false;
    float MostDamageTaken() const { return IsRiderState ? mostDamageRiding : mostDamageOnFoot; }
};

// Gives his body a stance. The measures of each stand in his two forms.
class ReinhardStateModule final : public Component {
  public:
    static void Describe(Type<ReinhardStateModule>& t) { t.Base<Component>(); }
    static constexpr int kOnFoot = 0, kRider = 1;  // his forms
    // His bar is away for `duration`, so that it is not seen to jump.
    void SetState(bool isRiderState, float duration);
    void SetDetectAttack(bool isRiderState);

  private:
    void ShowBar() { Get<BaseHero>()->SetActiveHealthBar(true); }
};

class Reinhard final : public BaseHero {
  public:
    static void Describe(Type<Reinhard>& t);
    static inline Signal<bool> EventChangeStateHero{SignalOption::Unique};  // true: he is to ride

    ReinhardStance _dataStateReinhard;
    ReinhardArrowFlight _dataArrowActive;
    Vec2 footFirePoint, riderFirePoint;
    int switchEffect = 0;  // hides the moment in which the dragon comes or goes

    void SwitchState(bool isRider);
    bool IsUseSkillInRange(const BaseUnit* unit) const;

    void Init() override;
    void StartMeleeAttack() override;
    void TakeDamage(const Hit& hit) override;
    void Move(Vec2 position, HeroMoveType type) override;
    void HandleOnMoveAnimationComplete() override;
    void OrderSkill(Vec2 position, BaseUnit* unit) override;
    // Unlike other heroes he walks only for somebody: a mere place is a direction, however far away it is.
    bool ReachesWithSkill(Vec2, const BaseUnit* unit) const override { return IsUseSkillInRange(unit); }
    void PlayClip(std::string_view name, bool loop, std::string_view addIdle = {},
                  float timeScale = 1) override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

  private:
    void BeginOnFoot();
    void SetStance(bool isRider, float duration);
    void ShowStance();
    void EndSwitch();
    Routine MoveLater(Vec2 position, HeroMoveType type);
    Routine WaitCompletePassiveSkill(Vec2 position, LifeRef<BaseUnit> unit);

    bool isSwitching = false;  // his figure is still that of the stance that he leaves
    RoutineId lateMove = 0, lateSkill = 0;
};

// The player's: arrows that go through everybody in their way. Every few arrows one is stronger.
class ReinhardSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<ReinhardSkill0>& t);
    ReinhardSkill0()
        : BaseSkillHero(
              {.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    int _idNormalBullet = 0, _idPowerUpBullet = 0;
    int sightsEffect = 0;  // shows which way they will fly

    void CastForPlayer(Vec2 position, const std::vector<BaseUnit*>& targets) override;
    SkillButtonData GetSkillButtonData() override { return {cooldown(), _numStack, _timeDelayStack}; }

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void SeekTarget();  // only while the heroes cast by themselves
    int NextArrowId();
    ReinhardArrowHits _dataSkill;
    float _numStack = 1, _timeDelayStack = 0;
    int _orderMainPower = 0;
    uint8_t _countBullet = 0;  // since the last strong one
    LifeRef<BaseUnit> _target;
};

// No hit takes more than a part of his health, and each of his kills toughens all heroes.
class ReinhardSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<ReinhardSkill1>& t);
    int armorEffect = 0, resistanceEffect = 0;

  private:
    void ReadLevel() override;
    void ToughenHeroes(const Hit& hit);
    float _valueIncreaseArmor = 0, _valueIncreaseRes = 0;
    float _maxValueIncreaseArmor = 0, _maxValueIncreaseResistance = 0;
};

// A skill that he has in one stance only.
class IStanceSkill {
  public:
    virtual float TimeOutSkill() const = 0;  // how long it keeps him busy
    virtual void EnableStateSkill() = 0;     // its stance has come
};

// A place among his skills that holds one for each stance. Each of the two has its own wait.
class ReinhardSkillMain final : public BaseSkillHero {
  public:
    static void Describe(Type<ReinhardSkillMain>& t);
    Ref<BaseSkillHero> _skillRider, _skillOnFoot;

    void CastByItself() override;
    bool DecidesToCast() override { return _skillHero && _skillHero->DecidesToCast(); }
    void SetStateSkill(bool isRider);
    void Step() override { IsReady = _skillHero && _skillHero->IsReady; }

  private:
    void ReadLevel() override;
    Ref<BaseSkillHero> _skillHero;  // that of his stance
};

// The hero of one of his skills.
inline Reinhard& ReinhardOf(const BaseSkillHero& skill) { return static_cast<Reinhard&>(*skill.myHero); }
