// The silver knights turn an enemy's resistance against him, and fight best when it goes badly.
#pragma once
#include "battle/soldiers/soldier.h"
#include "engine/audio/audio.h"

class SilverKnight final : public SkilledSoldier {
  public:
    void Attack() override;
    void SetDeathState() override;
    std::string_view ChooseClip(AnimationType type) override;
    void AskForClips(ClipNeeds& needs) const override;
};

// Each blow marks its victim; a full mark bursts.
class SilverKnightSkill0 final : public SoldierSkill {
  public:
    static void Describe(Type<SilverKnightSkill0>& t);
    Sound audioSkill;
    void StartListening() override;
    void StopListeningToSignals() override;

  private:
    void HandleOnAttack(const Hit& hit);
    void Mark(BaseUnit* victim);
};

// Below a part of his health he strikes faster and his blows heal him.
class SilverKnightSkill1 final : public SoldierSkill {
  public:
    void Init() override;
    void StartListening() override;
    void StopListeningToSignals() override;

  private:
    void HandleOnTakeDamage(const Hit& hit);
    void OnChangingHealth();
    void Buff();
    void EndBuff();
    bool _hasEffect = false;
    float healthBefore = 1;  // a part of all
    LifeRef<DynamicEffect> _visualLifeStealEffect, _aspdEffect, _lifeStealEffect;
};

// ---- nobody uses these names at present ----
using SilverKnightSkill0Data = TowerSkillTable;
using SilverKnightSkill1Data = TowerSkillTable;
