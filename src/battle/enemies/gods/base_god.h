// The gods of the trial. One of them stays on the field for the whole battle and cannot be killed: for each
// bar of health that is emptied he gets a larger one.
//
// One visit, from the battle's side:
//     BaseEnemy* god = PlaceGod(id, place);      he is there, and hidden
//     god->Object().SetActive(true);
//     dynamic_cast<IGod&>(*god).Appear();
//     PostEvent(this, EventID::StartBattle);     the cooldowns of his skills begin
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/heroes/hero_sound.h"

struct TrialOfGodsConfig;

// What the battle and his skills see of any god.
class IGod {
  public:
    // His entrance; when it is over he fights.
    virtual void Appear() = 0;
    // Only a stun makes him break off this clip: what he has announced, he does.
    std::string_view unbreakableClip;
    bool isHeld = false;  // by a skill, for longer than its clip
};

// What the one who walks and those who shoot have in common.
template <class Enemy>
class God : public Enemy, public IGod {
  public:
    static void Describe(Type<God>& t);
    std::string pictures;  // the folder of what only he shows
    int effectAppear = 0;
    Vec2 _appearCameraShake{0, 0.15f};

    void Appear() override;
    void StartHunting() override;
    void UpdateManually() override;
    void PlayIdleAnim() override;
    void TakeDamage(const Hit& hit) override;
    // Gives him new bars until he has health again, and tells how many that took.
    int GiveNewBars();
    void ShowHealthBar() override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnWake() override;

  protected:
    bool IsBusy() const;
    bool RefuseDeath(const Hit& hit) override;
    virtual void OnBarsEmptied(int /*count*/) {}
    float arrivesAfter = 0, shakesFor = 0;  // seconds of his entrance

  private:
    void Arrive();
    void LogDamage(const Hit& hit, float taken) const;
    const TrialOfGodsConfig* _trialOfGodsConfig = nullptr;
};

// Walks up to whom he strikes.
class BaseGod : public God<BaseEnemy> {
  public:
    void SetDirection(Vec2 value) override;

  protected:
    float DefenseAgainst(DamageType type) const override { return GetValueDefense(type); }
    void OnBarsEmptied(int count) override;
};

// Stays where he is, and shoots also at whoever stands before him.
class BaseRangedGod : public God<BaseRangedEnemy> {
  public:
    static void Describe(Type<BaseRangedGod>& t);
    BaseRangedGod() { meleeAnimations.clear(); }
    HeroSound soundAppear;

    void Appear() override;
    void StartHunting() override;
    void SetDirection(Vec2 value) override { _direction = value, timeWaitMoveCurrent = 0; }
    std::string_view ChooseClip(AnimationType type) override;
    void ChooseNextTarget() override;
    void HuntAndWalk() override;
    void HuntAndStrike() override;
    void OnEnable() override { AIState = AI_STATE::NONE; }
};

// Takes that god from the pool and stands him there, ready to hunt but switched off. None when there is no
// such god.
BaseEnemy* PlaceGod(int id, Vec2 place);

// A skill that a god casts.
class GodSkill : public AnimatedSkill {
  public:
    static void Describe(Type<GodSkill>& t);
    int warningEffect = 0;  // on the ground until the blow, as large as the skill reaches
    void PlaySkill() override;
    void Step() override;

  protected:
    using AnimatedSkill::AnimatedSkill;
    // The usual cast: first possible one cooldown after the fight has begun.
    GodSkill(std::string_view animation, int sound, std::string_view event = {})
        : AnimatedSkill({.animation = animation,
                         .event = event,
                         .sound = sound,
                         .first = FirstCast::AFTER_START_BATTLE}) {}
    IGod& Caster() const { return dynamic_cast<IGod&>(*enemy); }
    // That sign keeps step with his clip, however he is slowed, and goes when a stun breaks the cast off.
    void Announce(LifeRef<BaseEffect> sign) { signs.push_back(sign); }

  private:
    std::vector<LifeRef<BaseEffect>> signs;
};

// What a god is by nature: some states never take hold of him.
class GodPassiveSkill : public PassiveSkill {
  public:
    static void Describe(Type<GodPassiveSkill>& t);
    int signEffect = 0;  // seen each time it acts
    void ReadRow(const SkillData& dataSkill) override;

  protected:
    explicit GodPassiveSkill(std::vector<EFFECT_TYPE> refused) : refused(std::move(refused)) {}
    // For each hit that empties a bar, or several.
    virtual void OnBarEmptied() {}
    // For each of his shots that hurts somebody who lives on.
    virtual void HandleDealDamage(BaseUnit* /*victim*/) {}

  private:
    void HandleBarEmptied(Referable*, const Data&) { OnBarEmptied(); }
    void HandleDamage(const Hit& hit);
    std::vector<EFFECT_TYPE> refused;
};
