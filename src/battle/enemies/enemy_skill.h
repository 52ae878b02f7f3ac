// What an enemy can do besides striking. Each skill is a component on the enemy's object and gets the row of
// its table that fits the difficulty with each life. It is an AnimatedSkill, which is cast in place of the
// next blow, or a PassiveSkill, which acts when something happens to its enemy.
#pragma once
#include <optional>

#include "battle/enemies/base_enemy.h"

class BaseEffect;
class Data;

class BaseSkillEnemy : public Component {
  public:
    enum SKILL_TYPE { ACTIVE, PASSIVE };

    static void Describe(Type<BaseSkillEnemy>& t);
    Ref<BaseEnemy> enemy;  // its own; none: the one on its object
    bool isReady = false;
    int order = 0;  // for enemies that sort their skills, highest first
    int Order() const { return order; }
    virtual SKILL_TYPE skillType() const = 0;

    // With each life of its enemy.
    virtual void ReadRow(const SkillData& dataSkill);
    const SkillData& GetData() const { return data; }
    virtual bool CanBeCast() const;
    void StartCooldown();
    virtual void SetReady() { isReady = true; }
    // Also drops a cooldown that is running.
    void SetReady(bool ready);
    virtual void PlaySkill();
    // How long the cast holds its enemy.
    virtual float GetDurationSkill() const;
    virtual void OnCastEnded() {}
    // The enemy goes on with its fight, or its way, after that time.
    void LetGoAfter(float timeOut);
    void HoldCaster(float timeOut);

    void OnWake() override;

  protected:
    SkillData data;
    // A skill gives the columns of its table that it needs names of its own, once, where it is declared:
    //     Number damage = data.value, stunTime = data.time;
    //     Share slowness{data.ratio};
    // These are the columns themselves. A plain float would stay what it is before the table comes: 0.
    using Number = const float&;
    struct Count {
        Number column;
        operator int() const { return static_cast<int>(column); }
    };
    struct Share {  // the table holds 25 for 0.25
        Number column;
        operator float() const { return column * 0.01f; }
    };
    DamageType TypeOfDamage() const { return static_cast<DamageType>(data.damageType); }
    // The ids that its row lists, as in "25_28_31".
    std::vector<int> ListedEnemies() const;

  private:
    void LetEnemyGoOn();
    Routine EndSkillAfter(float timeOut);
    RoutineId endSkill = 0;
};

class PassiveSkill : public BaseSkillEnemy {
  public:
    SKILL_TYPE skillType() const final { return PASSIVE; }
};

// When a skill may be cast for the first time in its enemy's life.
enum class FirstCast {
    AFTER_COOLDOWN,
    AT_ONCE,
    AFTER_START_BATTLE,  // one cooldown after the fight with a god has begun
};

// How a skill is cast.
struct SkillCast {
    std::string_view animation{};     // once, then idle; none for a skill that is not seen
    std::string_view event{};         // at which it hits; none: the one with the animation's name
    std::optional<float> hitAfter{};  // so many seconds after the beginning, in place of an event
    int sound = -1;                   // which of its enemy's skill sounds
    bool soundsAtHit = false;         // and not at the beginning
    FirstCast first = FirstCast::AFTER_COOLDOWN;
    float duration = 0;      // for which it holds its enemy; 0: as long as the animation, or else a blow
    bool endsSkill = false;  // afterwards its enemy decides anew whether it fights or walks
};

// Plays its animation, and does its work in `OnHit`.
class AnimatedSkill : public BaseSkillEnemy, public IAsksForClips {
  public:
    static void Describe(Type<AnimatedSkill>& t);
    // What is seen when the cast begins and when it lands; 0 for nothing.
    // They are as large as the skill reaches, or else stand at its victim.
    int windUpEffect = 0, blowEffect = 0;
    bool showsAtVictim = false;
    SKILL_TYPE skillType() const final { return ACTIVE; }
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    float GetDurationSkill() const override;
    void AskForClips(ClipNeeds& needs) const override;

  protected:
    explicit AnimatedSkill(SkillCast given) : cast(given) {
        if (cast.event.empty()) cast.event = cast.animation;
    }
    virtual void OnHit() = 0;
    // The clip, for skills that take its name from their enemy.
    virtual std::string_view Animation() const { return enemy->ClipName(cast.animation); }

    // How far it reaches around its enemy, if it does. What is seen of it is as large.
    virtual float Reach() const { return 0; }
    // Where the shots of its enemy begin, who is one that shoots.
    Vec2 FirePoint() const;

    // The enemy's target, while it can be reached by a blow.
    BaseUnit* Victim() const;
    void Strike(BaseUnit* unit, float damage, DamageType type, AttackType attack) const;
    // Tells `handler` of everybody in its reach on that layer.
    void ForAllInReach(int layer, Callback<BaseUnit*> handler) const;

  private:
    void Land();
    BaseEffect* Show(int effectId) const;
    void HandleStartBattle(Referable*, const Data&) { StartCooldown(); }
    SkillCast cast;
};

// What the skills of several enemies of one kind share.
struct SOBaseDataSkillEnemy {
    bool isSetData = false;
    virtual ~SOBaseDataSkillEnemy() = default;
    virtual void ReadRow(const SkillData&) {}

    // ---- nobody calls these at present ----
    void ResetWhenDestroyEnemy() { isSetData = false; }
};
