// Daena, the archer: she shoots far, rains frost on a chosen place, lets volleys fly, and breaks the armour
// of whoever she keeps hitting.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class CircleArea;
class StackMarkEffect;
struct Contact;

class Daena final : public BaseHero {
  public:
    static void Describe(Type<Daena>& t) { t.Base<BaseHero>(); }
};

// The player's: an arrow of frost bursts at a chosen place. Whoever it kills brings the next one nearer.
class DaenaSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<DaenaSkill0>& t);
    DaenaSkill0() : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    Sound audioImpactClip;
    std::vector<int> explodeEffects;  // by skin

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void Release();
    void HandleOnDealDamage(BaseUnit* unit);
    void ShortenByKills();
    float damage = 0, region = 0, bonusAttackPercent = 0, slowShare = 0, slowTime = 0;
    int numberKill = 0;
    bool areKillsWaiting = false;
    bool hasExploded = false;
};

// Every so many shots three arrows fly at once.
class DaenaSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<DaenaSkill1>& t) { t.Base<BaseSkillHero>(); }
    DaenaSkill1()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE_NAME,
                         .event = Anim::SKILL_PASSIVE1_NAME,
                         .holdsHero = false}) {}
    bool DecidesToCast() override;
    void HandleTriggerEvent(std::string_view name) override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override { stackCurrent = 0; }
    void OnCastEvent() override;
    Routine ShootInTurn(LifeRef<BaseUnit> victim, int index);
    float stack = 0, attackPercent = 0;
    int stackCurrent = 0;
};

// Each arrow marks its victim; the last mark slows it and breaks its armour and resistance.
class DaenaSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<DaenaSkill2>& t);
    std::vector<int> markEffects;  // by skin

  private:
    void ReadLevel() override;
    void HandleTriggerSkill(const Hit& hit);
    void HandleOnIncreaseStack(StackMarkEffect* mark);
    Routine RemoveMarkLater(LifeRef<StackMarkEffect> mark);
    float stack = 0, slowShare = 0, slowTime = 0;
    float reduceArmorPercent = 0, reduceResistancePercent = 0, reduceTime = 0;
};

// She shoots faster with each attack, until she falls.
class DaenaSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<DaenaSkill3>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleOnHeroBeginAttack();
    void HandleOnGetKilled(const Hit&) { currentStack = 0; }  // what she had gained goes with her
    float stack = 0, attackSpeedIncreasePercent = 0;
    int currentStack = 0;
};

// The arrow of frost: it flies in an arc and strikes everybody where it lands.
class DaenaReadySkill0 final : public BaseSkillHero, public IUpdatable {
  public:
    static void Describe(Type<DaenaReadySkill0>& t);
    Ref<CircleArea> circle;
    Ref<SpriteRenderer> myRender;
    Ref<Trail> myTrail;
    struct FrostShot {
        Vec2 from, to;
        float timeFly = 0, damage = 0, region = 0;
        Callback<BaseUnit*> onDealDamage;  // for each victim; once with none when it hit nobody
    };
    void Launch(FrostShot shot);
    void UpdateManually() override;
    void OnWake() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override { UpdateManager::Instance().Unregister(this); }

  private:
    void Open();
    void Close();
    void OnEnter(const Contact& contact);
    FrostShot shot;
    Flight flight;
    bool flying = false;
    bool hasHit = false;
};

// An area that remembers the enemies who came into it.
class DaenaReadySkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<DaenaReadySkill3>& t) { t.Base<BaseSkillHero>(); }
    std::vector<LifeRef<BaseEnemy>> list;
    void Init() override;
    void Show() override;
    void OnWake() override;

  private:
    void OnEnter(const Contact& contact);
};
