// Aldrych, foreman of the night shift: he rings a bell over his enemies, borrows their strength and puts the
// fallen to work. A long way he does not walk, and his first death he does not notice.
#pragma once
#include "battle/effects/signature/curse_effect.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "data/names/animation_names.h"
#include "data/names/loc_keys.h"

// It puts him at a far destination in one step.
class AldrychMovementModule final : public BaseHeroMovementModule {
  public:
    static void Describe(Type<AldrychMovementModule>& t) { t.Base<BaseHeroMovementModule>(); }
    bool CheckCanMoveTeleport(Vec2 position) const;
    void Move(Vec2 position, float moveSpeed, HeroMoveType type, Callback<Vec2> onComplete) override;
    void UpdateMove() override;

  private:
    void MoveTeleport(Vec2 position);
};

class Aldrych final : public BaseHero, public ICanBeSoul {
  public:
    static void Describe(Type<Aldrych>& t);
    int attackEffect = 0, teleportEffect = 0;
    float CooldownImmortal = 1;  // seconds that his bell waits while he is a soul
    bool IsSkillImmortal = false;

    bool IsSoulState() const override { return isSoulState; }
    void SetSoul(bool value) override { isSoulState = value; }
    // Leaves `CooldownImmortal` of the wait for the player's skill.
    void ShortenBellCooldown();

    void InitHero(bool isFirst) override;
    void Init() override;
    void Die() override;
    void Attack() override;
    void HandleOnTakeDamage(const Hit& hit) override;
    std::string_view ChooseClip(AnimationType type) override;
    void Move(Vec2 destination, HeroMoveType type) override;
    void OrderSkill(Vec2 point, BaseUnit* unit) override;
    void CastOrdered(Vec2 point, const std::vector<BaseUnit*>& targets) override;
    void CancelSkill() override;
    void CancelSelectSkillHero() override;
    bool CheckCanAutoSelectSkill() override { return !IsTeleporting() && !isDead; }

  private:
    static constexpr float _teleportTime = 0.9f;  // to go, and again to come
    bool RefuseDeath(const Hit& hit) override;
    void SetStun(float time) override;
    bool IsTeleporting() const;
    void ShowTeleportEffect(Vec2 place, bool isFirst, bool facesRight);
    void HandleOnStartMoveAnimationComplete();
    void HandleAldrychMoveComplete(Vec2 place);
    void HandleOnAldrychMoveAnimationComplete();
    void DropMoveStages();
    void GiveUpMove();
    Vec2 position;  // where he was sent last
    bool isSoulState = false;
};

// The player's: a bell hangs over everybody at a place, and tolls two seconds later wherever they are by
// then. Bones fly from those who fall.
class AldrychSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<AldrychSkill0>& t);
    AldrychSkill0() : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    std::vector<int> explodeEffects;  // by skin, over each victim
    int warningEffect = 0;
    int boneBullet = 0;
    Sound tollSound;
    bool DecidesToCast() override { return false; }

  private:
    using Victims = std::vector<LifeRef<BaseUnit>>;
    void ReadLevel() override;
    void OnCastBegin() override;
    void Choose(BaseUnit* unit) { targets.push_back(unit); }
    Routine TollThenStrike();
    void ShowTolls(const Victims& victims);
    void StrikeBell(const Victims& victims);
    Routine FireSecondVolley(Vec2 place);
    float region = 0, damage = 0, maxAttackPercent = 0, secondRange = 0, secondDamagePercent = 0;
    float totalDamage = 0;  // of the last toll
    Victims targets;
};

// He spills his mug over his target: all around it are hurt, and lend him a part of their damage.
class AldrychSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<AldrychSkill1>& t);
    AldrychSkill1()
        : BaseSkillHero(
              {.animation = Anim::SKILL_PASSIVE1_NAME, .event = Anim::SKILL_PASSIVE1_NAME, .sound = 1}) {}
    std::vector<int> wardEffects;  // by skin
    int markEffect = 0;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void Mark(BaseUnit* unit);
    float time = 0, damage = 0, hpPercent = 0, attackPercent = 0;
};

// Enemies who fall near him may get up as skeletons; those that bear his mark always do.
class AldrychSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<AldrychSkill2>& t);
    int minionSkill = 0;             // the number of the skeleton's skill object
    std::vector<int> appearEffects;  // by skin
    Ref<RangeCircle> _range;

  private:
    void ReadLevel() override;
    void ListenToEnemy(BaseUnit* unit);
    void StopListeningToEnemy(BaseUnit* unit);
    void HandleEffectRemoved(BaseUnit* unit, DynamicEffect* effect);
    void HandleOnDead(const Hit& hit);
    void SummonSkeleton(Vec2 place);
    float summonPercent = 0, convertPercent = 0;
    LifeRef<BaseUnit> fellMarked;  // death takes the mark away before he hears of it
};

// Killed, he stays for a while as a soul that nothing can hurt.
class AldrychSkill3 final : public BaseSkillHero, public IBeginsAnew {
  public:
    static void Describe(Type<AldrychSkill3>& t);
    int soulEffect = 0;
    bool DecidesToCast() override { return BaseSkillHero::DecidesToCast() && readyImmortal; }
    void Init() override;
    void Initialize() override { Init(); }

  private:
    Aldrych& Owner() const { return static_cast<Aldrych&>(*myHero); }
    void ReadLevel() override;
    void OnCastBegin() override;
    Routine IEExpire();
    float soulTime = 0;
    bool readyImmortal = true;
    RoutineId expiry = 0;
};

// One of the raised. He has no tower, and goes back with the skill object that carries him.
class AldrychMinion final : public Soldier {
  public:
    static void Describe(Type<AldrychMinion>& t) { t.Base<Soldier>(); }
    std::string MyName() const override;
    std::string GetUnitTagKey() const override {
        return std::string(LocalizeKey::SKELETON_TAG) + std::to_string(id);
    }
    void ReturnToPool() override;
};

class AldrychRaisedSkeleton final : public BaseSkillHero {
  public:
    static void Describe(Type<AldrychRaisedSkeleton>& t);
    Ref<Soldier> skeleton;
    Sound appearClip;
    // He loses the part `valueConvert` of the row's health, damage, armour and resistance.
    void LoadStats(const BaseUnitData& row, Vec2 place, float valueConvert);
    void Init() override;
    void Stop() override;
    void Push();
};
