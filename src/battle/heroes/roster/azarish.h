// Azarish, a very grand lady who is half a dragon. She flies every long way as one, and as one she breathes
// fire wherever the player points. On foot she spits sparks, warms her friends and feeds on what burns.
#pragma once
#include "battle/effects/while_inside.h"
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Data;

class Azarish final : public BaseHero {
  public:
    static void Describe(Type<Azarish>& t);
    enum State { STATE_HUMAN, STATE_DRAGON };  // her forms, in their order
    static constexpr float DISTANCE_TRIGGER_CHANGE_STATUS_MOVE = 3.5f;
    static constexpr float OFFSET_X = 2.05f, OFFSET_y = 0.86f;  // from her fire to where she hovers

    Vec2 handFirePoint, mouthFirePoint;  // from her feet, while she faces right
    Sound soundTransformStart, soundTransformEnd;
    std::vector<Sound> voiceSkillActives;  // in turn
    int changeEffect = 0;

    State CurrStateAnim() const { return static_cast<State>(FormIndex()); }
    // `callback` follows the change, unless another clip cuts that off; without one she idles.
    void ChangeShape(State state, Action callback = {});
    // She lands, or flies to the place of her fire when there is no ground below her.
    void ComeDown();

    void InitHero(bool isFirst) override;
    void Die() override;
    void Revive() override;
    void Move(Vec2 position, HeroMoveType type) override;
    void HandleOnMoveComplete(Vec2 position) override;
    void OrderSkill(Vec2 position, BaseUnit* unit) override;
    void CancelSkill() override;
    void HeroAttack() override;
    void StartRangeAttack() override;
    void AttackRange() override;
    void PlayClip(std::string_view name, bool loop, std::string_view addIdle = {},
                  float timeScale = 1) override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnDisable() override;

  private:
    // Clips of the lady, without her prefix.
    static constexpr std::string_view ANIM_MIX = "fx", ANIM_REVIVE = "reborn";
    static constexpr std::string_view TRANSFORM_START = "transform_start";
    static constexpr std::string_view TRANSFORM_END = "transform_end";
    bool IsDragon() const { return CurrStateAnim() == STATE_DRAGON; }
    bool IsOnSkillFlight() const { return skillModule->isSkillWaiting && !isSkillHeld; }
    void HandleOnGetKillSound() override { soundModule->PlaySound(SoundType::DIE, CurrStateAnim()); }
    void SetStun(float time) override;
    void PlayMoveClip() { PlayClip(ChooseClip(AnimationType::MOVE), true); }
    void StartFlying();
    void StopFlyingSound();
    void FlyToSkillPoint();
    void Rekindle();
    std::optional<int> _indexSoundFly;
    size_t _indexVoiceSkill = 0;
};

// The player's: the dragon's breath hurts everybody in it again and again, and sets them on fire.
class AzarishSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<AzarishSkill0>& t);
    AzarishSkill0()
        : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME,
                         .event = Anim::SKILL_ACTIVE_NAME,
                         .sound = 0,
                         .form = Azarish::STATE_DRAGON}) {}
    Ref<RangeCircle> detectEnemy;
    std::vector<int> breathEffects;  // by skin
    int warningEffect = 0, scorchEffect = 0;
    void CastForPlayer(Vec2 position, const std::vector<BaseUnit*>& targets) override;
    void OnCastEnded() override;

  private:
    void ReadLevel() override;
    float PlayAnimation(std::string_view clip) override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void Burn(BaseUnit* unit);
    void BurnAll();
    void DealDamage();
    void EndFire();
    float _attackDamage = 0, _resistancePercent = 0, _duration = 0, _interval = 0;
    float _hpPercentConvertBurnDamage = 0, _burnTime = 0;
    LifeRef<BaseEffect> flames;
};

// She and the heroes near her strike harder, and each of their kills heals them.
class AzarishSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<AzarishSkill1>& t);
    Ref<RangeCircle> detectAlly;
    Ref<SpriteRenderer> auraLook;
    std::vector<const Sprite*> _spritesAura;  // her usual one, and that of the new year
    void Learn(int level) override;

  private:
    void ReadLevel() override;
    void OpenAura(BaseHero*);
    void CloseAura(const Hit&);
    LifeRef<DynamicEffect> Strengthen(BaseUnit* unit);
    void StrengthenHerself();
    void StrengthenHero(BaseUnit* unit);
    void Leave(BaseUnit* unit);
    void HealKiller(const Hit& hit);
    float _hpRegen = 0, _totalDamageBonus = 0;
    WhileInside company;
};

// Scales of fire for her and all allies around: they take less, and whoever hurts them burns.
class AzarishSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<AzarishSkill2>& t);
    AzarishSkill2()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE2_NAME,
                         .event = Anim::SKILL_PASSIVE2_NAME,
                         .sound = 2,
                         .beginsOnCooldown = true}) {}
    int coatEffect = 0;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void Coat(BaseUnit* unit);
    float _totalRatioReduce = 0, _hpPercentBurn = 0, _timeEffect = 0, _timeBurn = 0;
};

// Each enemy who catches fire near her adds to a charge. It is ready when that is full, and then takes the
// place of her next shots.
class AzarishSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<AzarishSkill3>& t);
    static constexpr float MAX_STACK = 100;
    std::vector<int> chargedBullets;  // by skin
    void SetStackCurrent(float value);

  private:
    void ReadLevel() override;
    void HandleStack(Referable* sender, const Data& burning);
    void OnCastBegin() override;
    void HandleOnFlyFinish(BaseUnit*) { myHero->OnShotLanded(); }
    float _damage = 0, _stack = 0, _limitBullet = 0, _percentConvertResist = 0;
    float _currStack = 0, _currBullet = 0;

  public:
    // ---- nobody calls these at present ----
    float StackCurrent() const { return _currStack; }
};
