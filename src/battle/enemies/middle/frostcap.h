// What the people of Frostcap can do.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "data/names/animation_names.h"

// A skill whose damage is a part of its enemy's. It is worked out when it is first needed, and stays so for
// that life.
class ScaledSkill : public AnimatedSkill {
  public:
    void ReadRow(const SkillData& dataSkill) override { AnimatedSkill::ReadRow(dataSkill), _damage = 0; }

  protected:
    using AnimatedSkill::AnimatedSkill;
    float PartOf(float damage) { return _damage > 0 ? _damage : _damage = damage * ownPart; }

  private:
    Share ownPart{data.ratio};
    float _damage = 0;
};

// The reaver's cleaver silences.
class FrostReaverSkill0 final : public ScaledSkill {
  public:
    FrostReaverSkill0() : ScaledSkill({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}

  private:
    Number silenceTime = data.time;
    void OnHit() override;
};

// The hunter counts his hits. After so many comes a shot with a second, magic wound.
class LongbowHunterSkill0 final : public ScaledSkill {
  public:
    LongbowHunterSkill0() : ScaledSkill({.animation = Anim::SKILL_PASSIVE1_NAME, .sound = 0}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;

  private:
    Number hitsToShot = data.value;
    void HandleStackSkill(const Hit& hit);
    void OnHit() override;
    void HandleFlyFinish(BaseUnit* unit);
    float _currentStack = 0;
};

// He ducks behind his shield, and takes less of blows and arrows.
class IceShieldBearerSkill0 final : public AnimatedSkill {
  public:
    IceShieldBearerSkill0() : AnimatedSkill({.animation = Anim::SKILL_NAME, .sound = 0}) {}

  private:
    Share protection{data.ratio};
    Number shieldTime = data.time;
    void OnHit() override;
};

// The aurora mage drops a ball of light where her target stands.
class AuroraMageSkill0 final : public ScaledSkill {
  public:
    AuroraMageSkill0() : ScaledSkill({.animation = Anim::SKILL_NAME, .sound = 0}) {}

  private:
    void OnHit() override;
};
