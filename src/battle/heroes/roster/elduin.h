// Elduin, the duellist: the longer he fights the faster he strikes, he answers blows instead of taking them,
// and his thrown blades pass through a whole row. His sharp eye is no skill here: it is among his numbers.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/heroes/base_hero.h"
#include "battle/visuals/vfx_spawner.h"
#include "data/names/animation_names.h"

class BaseEffect;

class Elduin final : public BaseHero {
  public:
    static void Describe(Type<Elduin>& t) { t.Base<BaseHero>(); }
    void HandleOnTakeDamage(const Hit& hit) override;
    void SetParrying(bool value) { isParrying = value; }

  private:
    bool isParrying = false;  // he answers a blow, and nothing touches him
};

// The player's: three small blades and a large one. Each that kills brings the next throw nearer.
class ElduinSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<ElduinSkill0>& t);
    ElduinSkill0()
        : BaseSkillHero(
              {.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    std::vector<VfxData> effectBulletFinal;  // where the large one leaves his hands, by skin

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void Throw(int bulletId, float share);
    void ThrowLargeBlade();
    void HandleEnemyDie() { ShortenCooldown(cooldown(), _reduceTime); }
    float _totalDamage = 0, _reduceTime = 0;
    int _countAttack = 0;  // throws of this cast
};

// Each attack makes him faster, until he pauses.
class ElduinSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<ElduinSkill1>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleBonusAspd(const Hit& hit);
    void RemoveAttackSpeed();
    void Expire();
    void Forget() { totalPercent = attackSpeedOffset = 0; }
    float aspPercent = 0, timeExpire = 0;
    float totalPercent = 0;
    float attackSpeedOffset = 0;  // what that has done to the wait between his blows
};

// Sometimes a blow misses him, and he answers with a slash that turns armour against its wearer.
class ElduinSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<ElduinSkill2>& t);
    ElduinSkill2()
        : BaseSkillHero(
              {.animation = Anim::SKILL_PASSIVE2_NAME, .event = Anim::SKILL_PASSIVE2_NAME, .sound = 0}) {}
    Vec2 pointDefault;  // where the slash flies: from his feet, while he faces right
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void EndCounter();
    float ratio = 0, damage = 0, armorPercentConvert = 0;
};

// What he throws goes through everybody on its way, and looks as his skin wants it.
class ElduinBlade : public StraightBullet {
  public:
    static void Describe(Type<ElduinBlade>& t);
    std::vector<const Sprite*> skinSprites;

  protected:
    void Fly(const BaseHero& owner, const Shot& shot);
};

class ElduinThrownBlade final : public ElduinBlade {
  public:
    static void Describe(Type<ElduinThrownBlade>& t) { t.Base<ElduinBlade>(); }
    ElduinThrownBlade();
    // It flies twice the distance.
    void Init(float damageSkill, Vec2 targetPoint, BaseHero* caster, float distance, Action onEnemyDie);

  private:
    void Wound(BaseUnit* unit) override;
    Action _enemyDieCallback;
};

class BulletSkill2Elduin final : public ElduinBlade {
  public:
    static void Describe(Type<BulletSkill2Elduin>& t);
    BulletSkill2Elduin();
    std::vector<Ref<BaseEffect>> impactTemplates;  // by skin
    void Init(float damageSkill, float ratioConvertArmor, Vec2 targetPoint, BaseHero* caster);

  private:
    void Wound(BaseUnit* unit) override;
    float _ratioConvertArmor = 0;
    int impactOfSkin = 0;
};
