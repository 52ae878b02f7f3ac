// The Pale Count, the boss of Glimmermere. While he casts he neither walks, strikes nor leaves a fight.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/animation_names.h"

class PaleCount final : public BaseRangedEnemy {
  public:
    bool IsPlayingSkill() const;
    void UpdateManually() override;
    void UpdateAttackState() override;
    void UpdateAIState() override;
    void StopFor(BaseUnit* blocker) override;
    void OnCancelCombat() override;
    void ChooseNextTarget() override;
    void OnEnable() override;

  private:
    bool wasLeft = false;  // his fight ended while he was casting
};

// All of his skills wait a cooldown before their first cast.
class PaleCountSkill : public AnimatedSkill {
  protected:
    PaleCountSkill(std::string_view animation, int sound, std::optional<float> hitAfter = {})
        : AnimatedSkill({.animation = animation, .hitAfter = hitAfter, .sound = sound, .endsSkill = true}) {}
};

// Shields for himself and the enemies around him.
class PaleCountSkill0 final : public PaleCountSkill {
  public:
    static void Describe(Type<PaleCountSkill0>& t);
    float _rangeDetect = 2;  // when his table names none
    PaleCountSkill0() : PaleCountSkill(Anim::SKILL1_NAME, 0) {}
    void OnHit() override;

  private:
    Number shieldHealth = data.value, shieldTime = data.time;
    float Reach() const override { return data.range > 0 ? data.range : _rangeDetect; }
    void Shield(BaseUnit* unit);
};

// Spilled wine around him that burns and breaks resistance, and haste for himself.
class PaleCountSkill1 final : public PaleCountSkill {
  public:
    PaleCountSkill1() : PaleCountSkill(Anim::SKILL2_NAME, 1) {}
    void OnHit() override;

  private:
    Number damage = data.value, wineTime = data.time;
    Share weakness{data.ratio}, haste{data.ratio1};
    void Stain(BaseUnit* unit);
};

// He drinks from the first who stand near him, for as long as they stay.
class PaleCountSkill2 final : public PaleCountSkill {
  public:
    static void Describe(Type<PaleCountSkill2>& t);
    Ref<RangeCircle> rangeCircle;
    Ref<SceneObject> posBlood;  // where the straws end
    PaleCountSkill2() : PaleCountSkill(Anim::SKILL3_NAME, 2, 0.0f) {}
    void ReadRow(const SkillData& dataSkill) override;
    void OnHit() override;
    void OnWake() override;

  private:
    Number victims = data.maxValue, healthPerDrink = data.valuePerTime, interval = data.time1,
           drinkTime = data.time;
    float Reach() const override { return data.range; }
    void HandleUnitOutRange(BaseUnit* unit);
};

// Wrapped in his cape he takes less damage, and comes down with a blast.
class PaleCountSkill3 final : public PaleCountSkill {
  public:
    PaleCountSkill3() : PaleCountSkill(Anim::SKILL4_NAME, 3) {}
    void PlaySkill() override;
    void OnHit() override;

  private:
    Number damage = data.value;
    Share protection{data.ratio};
    float Reach() const override { return data.range; }
};
