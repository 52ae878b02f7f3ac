// A skill of a hero: cast by the player, by the hero himself in place of a blow, or at work all the time.
//
//     PlaySkill -> the hero's animation -> HandleTriggerEvent at its moment -> the hero fights on
//
// What a skill leaves on the field beside the hero (a flying arrow, an area) is a skill object of its own,
// which has a pool and a number.
#pragma once
#include <map>

#include "battle/ui/skill_button_data.h"
#include "battle/units/base_unit.h"
#include "data/records/skills.h"

class BaseHero;

ENUM(SkillType, AUTO, CONTROL)        // by the hero himself, by the player
ENUM(AutoSkillType, PASSIVE, ACTIVE)  // reacts to what happens; takes the place of a blow

class BaseSkillHero : public Component {
  public:
    static void Describe(Type<BaseSkillHero>& t);

    AutoSkillType myType = AutoSkillType::PASSIVE;
    SkillType typeSkill = SkillType::AUTO;
    Ref<BaseHero> myHero;                      // none: the one on its object
    bool moveToUse = true;                     // the player chooses a place for it
    int id = -1;                               // of a skill object; its pool and template
    const UnitSkillData* skillData = nullptr;  // its table
    int Level = -1;                            // from 0; -1: not learned
    float range = 0;                           // how far it reaches; 0: any distance
    float m_cooldown = 0;                      // as the table says
    bool IsReady = false;
    Vec2 SkillPosition;  // where it was cast last

    // Reads its numbers for that level, and begins to listen.
    virtual void SetData(int level);
    void SetDataAllLevel(const UnitSkillData* data) { skillData = data; }
    virtual void Hide() {}  // a skill object goes back to its pool
    // A moment of the hero's animation.
    virtual void HandleTriggerEvent(std::string_view /*name*/) {}
    virtual bool CheckCondition();
    virtual void PlaySkill(Vec2 position, const std::vector<BaseUnit*>& targets);  // by the player
    virtual void PlaySkill();                                                      // by the hero himself
    virtual SkillButtonData GetSkillButtonData() { return {}; }
    virtual void ActionEndSkill() {}  // the hero has ended it

    // ---- the wait for the next one ----
    float cooldown() const;  // with what the hero saves
    void StartCooldown() { StartCooldown(cooldown()); }
    void StartCooldown(float seconds);
    void StopCooldown();
    float CooldownRemain() const;
    void IReady() { IsReady = true; }
    void SetReady(bool isReady) { IsReady = isReady; }
    // Takes seconds off the wait that runs, of which 0.2 always stay; its button follows.
    void ReduceCooldown(float cooldown, float cooldownOffset);
    // Makes every later wait shorter.
    void ReduceCooldown(float valueReduce) {
        if (m_cooldown > 0) m_cooldown -= valueReduce;
    }

    // ---- the hero is busy with it until he rests again, or `timeOut` seconds have passed ----
    void StartEndSkillCoroutine(float timeOut, bool isActive);
    void StopCoroutineEndSkill();
    void StopEndSkillOthers();
    void EndSkill();

    void OnWake() override;

  protected:
    float Param(std::string_view column) const { return skillData ? skillData->GetParam(column, Level) : 0; }
    float Percent(std::string_view column) const {
        return skillData ? skillData->GetParam(column, Level, true) : 0;
    }
    SkillButtonData OneCharge() const { return {cooldown(), 1, 0}; }

  private:
    Routine IEEndSkill(float timeOut, bool isActive);
    void GiveBackHero(bool isActive);

    RoutineId coroutineEndSkill = 0;
    bool isActiveEnding = false;
    double endTimeCooldown = 0;  // game time
};

// The pools of skill objects.
class SkillHeroSpawner : public Component {
  public:
    static void Describe(Type<SkillHeroSpawner>& t) { t.Base<Component>(); }
    static SkillHeroSpawner* Instance() { return instance.Get(); }

    // Inactive; the caller sets it up. None, with a line in the log, when there is no such template.
    BaseSkillHero* GetSkill(int id);
    void PushSkill(BaseSkillHero* skill);
    BaseSkillHero* InstantiateSkill(int id);
    void OnWake() override { instance = this; }

  private:
    static inline Ref<SkillHeroSpawner> instance;
    std::map<int, std::vector<Ref<BaseSkillHero>>> map;  // the first one back is the first one out
};
