// What a hero consists of beside himself: how he moves, whom he fights and from where, his numbers, his look
// and voice, and what he has learned.
#pragma once
#include "battle/heroes/base_skill_hero.h"
#include "battle/heroes/hero_sound.h"
#include "data/stat_bonus.h"

class BaseEnemy;
class HeroButton;
class PathAgent;
class RangeCircle;
class SkillButton;
struct HeroStatsLayer;
struct BaseHeroData;
struct HeroItem;
enum class StateUnit;

ENUM(HeroMoveType, STRAIGHT, AROUND)  // in a straight line, or around what is in the way
ENUM(MoveType, NORMAL, FLY, TELEPORT, JUMP)

class BaseHeroMovementModule : public Component {
  public:
    static void Describe(Type<BaseHeroMovementModule>& t);

    Ref<PathAgent> agent;
    Ref<BaseHero> myHero;
    Ref<HeroButton> btnHeroUI;  // none when nobody sees the battle
    MoveType moveType = MoveType::NORMAL;
    HeroMoveType heroMoveType = HeroMoveType::STRAIGHT;
    Callback<Vec2> onMoveComplete;
    Vec2 NextPoint;   // where he is going, or will go
    Vec2 RallyPoint;  // where he rests
    float MoveSpeed = 0;
    bool CanControl = true;      // the player may send him
    float idleTime = 0;          // how long he has had nothing to do
    bool mayMoveBack = false;    // he may walk back to where he rests, once
    bool isMoveWaiting = false;  // an order waits until he can move
    bool IsMoving = false;
    bool canMove = true;
    float LimitMoveFast = 0;
    float LimitWidth = 0, LimitHeight = 0;  // half of the field that he keeps to; 0: no limit

    // `onMoveComplete` is called once at its end, however it ends, unless it is stopped without a word.
    virtual void Move(Vec2 position, float moveSpeed, HeroMoveType type, Callback<Vec2> onMoveComplete);
    virtual void MoveComplete(Vec2 position);
    void StopMove();
    void StopMoveIgnoreCallback();
    // Each step, before the hero himself.
    virtual void UpdateMove();

    Vec2 Direction() const { return direction; }
    void SetDirection(Vec2 value);  // also turns him
    void TurnTo(Vec2 position);
    float TimeMove() const;  // until he arrives, along his way
    bool CheckCanMove() const;
    bool CheckCanMoveBack() const;
    bool IsOffMap(Vec2 position) const;  // it lies outside
    void SetMoveSpeed(float speed);

    void OnWake() override;

  protected:
    void MoveStraight(Vec2 position);
    void MoveAround(Vec2 position);

  private:
    void HandleStarted() { TurnTo(NextPoint); }
    void HandleCorner(Vec2 corner);
    void HandleReached();
    void HandleInvalid() { MoveStraight(destination); }

    Vec2 direction;
    Vec2 destination;
    float speedFactor = 1;  // MoveSpeed over the speed that he has

  public:
    // ---- nobody calls these at present ----
    void SetLimitMap(float width, float height) { LimitWidth = width, LimitHeight = height; }
};

class BaseHeroAttackModule : public Component {
  public:
    static void Describe(Type<BaseHeroAttackModule>& t);

    Ref<RangeCircle> strikingCircle;       // whom he can reach
    Ref<RangeCircle> shootingCircle;       // whom he can shoot; none for those who never do
    float attackAnimationDuration = 0.5f;  // played faster for those who strike faster
    Ref<BaseHero> _owner;
    AttackType AttackTypeUnit = AttackType::MELEE;
    bool ReadyToAttack = true;
    bool isInPlaceToFight = false;  // he stands where he can strike
    bool maySeekFight = true;       // he may look for a fight, once
    bool isHelping = false;         // his target has another opponent
    bool canAttack = true;

    // Whether there is a fight for him, and of which kind: whoever is near comes first.
    bool ChooseAttackKind(bool canHeroAttack, bool isDead, bool isSkillFinish, StateUnit state);
    // Where he stands to fight that enemy: before it, or behind when it already fights somebody else.
    Vec2 ChooseFightingPlace(BaseUnit* enemy);
    // How far apart the two stand; never so far that he would lose sight of it.
    float FightingDistance(const BaseUnit& enemy) const;
    // Nearer than one step: he then stands exactly there.
    bool ArriveIfNear(Vec2 point, float moveSpeed);
    bool IsInShootingRange(const BaseUnit* target) const;
    BaseUnit* ChooseEnemyToStrike();
    BaseUnit* EnemyToShoot();
    void SortTarget();
    std::vector<BaseUnit*> GetEnemiesInSight() const;
    void WidenShootingCircle(float ratio);

    void OnWake() override;

    // ---- nobody calls these at present ----
    void SetActiveRangedDetect(bool isActive);
};

// His numbers: from the tables and the player's record or, in battles that lend him, as strong as they say.
class BaseHeroDataModule : public Component {
  public:
    static void Describe(Type<BaseHeroDataModule>& t) { t.Base<Component>(); }

    BonusDamageItem BonusDamageBaseOnArmor, BonusDamageBaseOnResistance;
    BonusDamageItem DamageIgnoreArmor, DamageIgnoreResistance;
    BonusAffectItem BonusReduceTakenDamageWhenRespawn, AntiDebuffWhenRespawn;
    float ReduceTimeDebuff = 0;
    const BaseHeroData* baseHeroData = nullptr;

    void LoadBaseData(BaseHero& hero);
    void LoadSkillData(BaseHero& hero);

  private:
    void SetLevelExp(const HeroItem* saved, BaseHero& hero);
    void SetBaseData(const BaseHeroData* record, BaseHero& hero);
    void LoadHero(const BaseHeroData& record, BaseHero& hero);      // with all that the player has given him
    void LoadHeroBase(const BaseHeroData& record, BaseHero& hero);  // with nothing but his level
    void LoadTotalBonuses(const BaseHeroData& record);
    void LoadBaseBonuses(const BaseHeroData& record);
    void LoadBonuses(const HeroStatsLayer& bonus);
    static void GiveStats(const BaseHeroData& record, const HeroStatsLayer& stats, BaseHero& hero);
    void SetLevelSkillHero(const HeroItem* saved, const BaseHeroData& record, BaseHero& hero, int level);
};

class BaseHeroAnimationModule : public Component {
  public:
    static void Describe(Type<BaseHeroAnimationModule>& t);
    Ref<Puppet> skeletonAnimation;
    Signal<std::string_view> OnTriggerEvent;  // the moments of all animations

    // `addIdle` loops after it. A newer animation on track 0 takes the place of `complete` too.
    void SetAnimation(std::string_view name, bool loop, std::string_view addIdle = {}, int track = 0,
                      Action complete = {}, float timeScale = 1);
    float GetDurationAnim(std::string_view name) const;
    std::string_view GetAnimationNameCurrent() const;
    float GetAnimationCurrentDuration() const { return GetDurationAnim(GetAnimationNameCurrent()); }
    void StopClips();  // he plays nothing
    bool IsPlayingClipWith(std::string_view part) const;
    void OnWake() override;

  private:
    void HandleEvent(std::string_view name) { OnTriggerEvent(name); }
    void NotifyClipEnded() { std::exchange(onComplete, Action{})(); }
    Action onComplete;

  public:
    // ---- nobody calls these at present ----
    float GetAnimationCurrentTime() const;
    // It plays on, but nobody is told of its end.
    void StopAnimation() { onComplete = {}; }
};

ENUM(SoundType, ATTACK, ATTACK_RANGE, SKILL0, SKILL1, SKILL2, SKILL3, TAKE_DAMAGE, DIE, VOICE_HERO,
     VOICE_SKILL0, MOVE)

class BaseHeroSoundModule : public Component {
  public:
    static void Describe(Type<BaseHeroSoundModule>& t);
    HeroSound AttackSound, AttackRangeSound, DieSound, TakeDamageSound;
    HeroSound SkillSound0, SkillSound1, SkillSound2, SkillSound3, MoveSound, SkillVoice0;
    std::vector<Sound> VoiceSounds;  // his answers to an order, in turn
    void PlaySound(SoundType type, int index = -1);

  private:
    size_t _indexVoice = 0;
};

// The looks of a hero, by their ids. Skills ask which he wears.
class HeroSkinComponent : public Component {
  public:
    static void Describe(Type<HeroSkinComponent>& t);
    std::vector<std::string> skins;  // palettes of his figure
    int Id();
    void SetId(int id);
    void Init();
    const std::string& SkinNameCurrent() const { return skinNameCurrent; }

  private:
    int _id = 0;
    std::string skinNameCurrent;
};

class BaseHeroSkillModule : public Component {
  public:
    static void Describe(Type<BaseHeroSkillModule>& t) { t.Base<Component>(); }

    Ref<SkillButton> btnSkillUI;                    // none when nobody sees the battle
    std::vector<Ref<BaseSkillHero>> orderedSkills;  // what the player casts
    std::vector<Ref<BaseSkillHero>> ownSkills;      // what the hero does himself; the first has priority
    Vec2 NextPoint;                                 // where the player's skill is cast, or will be
    bool isSkillWaiting = false;                    // it waits: he is on his way, or cannot cast yet
    bool isFreeOfSkills = true;                     // no skill keeps him busy
    bool isCastingOrder = false;                    // the player's skill does
    bool canCast = false;

    virtual void LoadSkill();
    BaseSkillHero* ChooseOwnSkill(SkillType type) const;
    BaseSkillHero* OrderedSkill() const { return orderedSkills.empty() ? nullptr : orderedSkills[0].Get(); }
    BaseSkillHero* GetSkill(int index) const;  // 0: the player's
    bool ReachesWithSkill(Vec2 position) const;
    // As near to the position as the skill needs.
    Vec2 PlaceToCastFrom(Vec2 position) const;
    void ShortenLaterCooldowns(float valueReduce);
    template <class F>
    void ForEachSkill(F visit) const {
        for (const auto* list : {&orderedSkills, &ownSkills})
            for (const Ref<BaseSkillHero>& skill : *list)
                if (skill) visit(*skill);
    }

  protected:
    virtual bool DecidesOn(BaseSkillHero& skill) const { return skill.DecidesToCast(); }

  public:
    // ---- nobody calls these at present ----
    std::vector<SkillButtonData> GetInfoSkillsActive() const;
};

// A skill that has begun something and cannot be cast again before it has ended.
class IStateSkillPending {
  public:
    virtual bool isPending() const = 0;
};

// A skill that begins anew when its hero says so.
class IBeginsAnew {
  public:
    virtual void Initialize() = 0;
};

// Takes the skills that its template lists, also those of other objects.
class HeroSkillModule final : public BaseHeroSkillModule {
  public:
    static void Describe(Type<HeroSkillModule>& t);
    std::vector<Ref<BaseSkillHero>> _listSkillHeroes;
    void LoadSkill() override;

  protected:
    bool DecidesOn(BaseSkillHero& skill) const override;
};

// The fallen, in the order in which heroes came; the one whom a god power calls is not among them.
struct FallenHeroList {
    static std::vector<BaseHero*> FallenHeroes(const BaseHero* heroIgnore = nullptr);

    // ---- nobody calls these at present ----
    static std::vector<BaseHero*> ListHeroRevive(int numHeroRevive);
};
