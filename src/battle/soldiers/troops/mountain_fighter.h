// The mountain fighters drink to every enemy who falls near them, and can turn to stone for a while.
#pragma once
#include "battle/soldiers/triggered_skill.h"
#include "engine/audio/audio.h"

class RangeCircle;

class MountainFighter final : public SkilledSoldier {
  public:
    void Attack() override;
    void SetDeathState() override;
};

// Heals him for each enemy who dies in his circle, by whoever's hand.
class MountainFighterSkill0 final : public TriggeredSkill {
  public:
    static void Describe(Type<MountainFighterSkill0>& t);
    Sound audioSkill;
    Ref<RangeCircle> _detectRange;  // off until the skill is bought

    void StartListening() override;
    void StopListeningToSignals() override;
    void PlaySkill() override { Heal(); }

  private:
    void HandleEnemyInRange(BaseUnit* unit);
    void HandleEnemyOutRange(BaseUnit* unit);
    void HandleOnKill(const Hit& hit);  // of one in his circle, by whoever strikes
    void HandleStartAnim(std::string_view name);
    void HealSoon();
    void Heal();
    int fallen = 0;  // to whom he has not drunk yet
};

// For a while he takes less damage, and each of his blows is followed by one that no armour stops.
class MountainFighterSkill1 final : public TriggeredSkill {
  public:
    static void Describe(Type<MountainFighterSkill1>& t);
    Sound audioSkill;
    void PlaySkill() override;
};

// ---- nobody uses these names at present ----
using MountainFighterSkill0Data = TowerSkillTable;
using MountainFighterSkill1Data = TowerSkillTable;
