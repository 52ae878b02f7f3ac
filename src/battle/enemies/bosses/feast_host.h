// The Host of the Table, who stands on his chair on map 40 and does nothing but cast. He leaves soon after
// the last wave has begun, and asks for the scenes in which the Wolf comes and the story ends.
#pragma once
#include "battle/enemies/bosses/high_table_boss_skill.h"
#include "data/names/animation_names.h"

class StartWaveButton;

class FeastHost final : public BaseEnemy {
  public:
    void LoadStats(const BaseUnitData* data) override;
    void UpdateManually() override;
    void UpdateAttackState() override;
    void OnCancelCombat() override;
    void PrepareTaunt(BaseUnit*, float) override {}          // nothing draws him off his chair
    bool CanBeStruckBack() const override { return false; }  // nor does anybody climb it to strike back
    std::string_view ChooseClip(AnimationType type) override;
    void PlaySkillSound(int index) override;

    void HandleWave(int wave);
    void ChangePhase();
    void HandleWaveConfirmed(StartWaveButton* button);
    void ShowCutsceneEndMap40(bool isVictory);

    void OnWake() override;
    void OnEnable() override;
    void OnDestroy() override;

  private:
    void Leave();
    bool hasFirstWaveBegun = false;
};

// He pours his gravy: lava wells up under some heroes and soldiers.
class FeastHostSkill0 final : public HighTableBossSkill {
  public:
    static void Describe(Type<FeastHostSkill0>& t);
    FeastHostSkill0()
        : HighTableBossSkill(0, {.animation = Anim::SKILL1_NAME, .sound = 0, .endsSkill = true},
                             Anim::SKILL1_NAME) {}
    int _idEffectLava = 0;

  private:
    Count victims{data.active};
    Number damage = data.value, burnTime = data.time1;
    void OnHit() override;
};

// He drinks to his guests: those of some kinds grow stronger, once in their lives.
class FeastHostSkill1 final : public HighTableBossSkill {
  public:
    static void Describe(Type<FeastHostSkill1>& t);
    FeastHostSkill1()
        : HighTableBossSkill(1, {.animation = Anim::SKILL2_NAME, .sound = 1, .endsSkill = true}, "shake_2") {}
    int guestEffect = 0;  // over each of them
    void ReadRow(const SkillData& dataSkill) override;

  private:
    Share growth{data.ratio};
    void OnHit() override;
    void Empower(BaseEnemy& guest) const;
    std::vector<int> _arrayIdEnemyBuff;
};

// He turns his key, and some towers are locked.
class FeastHostSkill2 final : public HighTableBossSkill {
  public:
    static void Describe(Type<FeastHostSkill2>& t);
    FeastHostSkill2()
        : HighTableBossSkill(2, {.animation = Anim::SKILL3_NAME, .sound = 2, .endsSkill = true}) {}
    int towerEffect = 0;  // at each of them

  private:
    Count towers{data.value};
    Number lockTime = data.time;
    void OnHit() override;
};
