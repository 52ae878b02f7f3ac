// A cast of the Host or the Wolf: its clip is one of those that its enemy names, and the table shakes with
// it.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/map/camera_shake.h"

class HighTableBossSkill : public AnimatedSkill {
  public:
    static void Describe(Type<HighTableBossSkill>& t);
    float _durationEffectSkill = 0;  // of the shaking; 0: as long as the cast

    void ReadRow(const SkillData& dataSkill) override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnDestroy() override { _mainCameraExtension.Dispose(); }

  protected:
    // The clip is its enemy's `NameSkill(number)`. Without a `shakeEvent` nothing shakes.
    HighTableBossSkill(int number, SkillCast cast, std::string_view shakeEvent = {});
    std::string_view Animation() const override { return enemy->clipNames.NameSkill(number); }

  private:
    void Shake();
    int number;
    std::string_view clip, shakeEvent;
    MainCameraExtension _mainCameraExtension;
};
