// What an enemy can do besides striking. Each skill is a component on the enemy's object and gets the row of
// its table that fits the difficulty with each life. Active ones are cast in place of the next blow; passive
// ones act when something happens to their enemy.
#pragma once
#include "battle/enemies/base_enemy.h"

class BaseSkillEnemy : public Component {
  public:
    enum SKILL_TYPE { ACTIVE, PASSIVE };

    static void Describe(Type<BaseSkillEnemy>& t);
    Ref<BaseEnemy> enemy;  // its own; none: the one on its object
    bool isReady = false;
    bool isPassive = false;
    int order = 0;  // for enemies that sort their skills, highest first
    int Order() const { return order; }
    SKILL_TYPE skillType() const { return isPassive ? PASSIVE : ACTIVE; }

    // With each life of its enemy.
    virtual void SetData(const SkillData& dataSkill);
    const SkillData& GetData() const { return data; }
    virtual bool CheckCondition() const;
    virtual void StartCooldown();
    virtual void SetReady() { isReady = true; }
    // Also drops a cooldown that is running.
    void SetReady(bool ready);
    virtual void PlaySkill();
    // How long the cast holds its enemy.
    virtual float GetDurationSkill() const;
    virtual void ActionEndSkill() {}
    // The enemy goes on with its fight, or its way, after that time.
    void EndSkill(float timeOut);
    void StartEndSkillCoroutine(float timeOut);

    void OnWake() override;

  protected:
    // The cast of most skills: the animation once, then idle; and the sound of that number, if any.
    void PlayCast(std::string_view animation, int sound = -1);

    SkillData data;

  private:
    void LetEnemyGoOn();
    Routine IEEndSkill(float timeOut);
    RoutineId endSkill = 0;
};

// What the skills of several enemies of one kind share.
struct SOBaseDataSkillEnemy {
    bool isSetData = false;
    virtual ~SOBaseDataSkillEnemy() = default;
    virtual void SetData(const SkillData&) {}
    void ResetWhenDestroyEnemy() { isSetData = false; }
};
