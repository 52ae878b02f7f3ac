/*
 * Gives boss skills a first cast that is ready at once, whatever the caller's SkillCast says, and
 * lets an event in the skill's clip shake the camera; an empty shakeEvent means no shake.
 */
#include "battle/enemies/bosses/boss_skill.h"

static SkillCast ReadyAtOnce(SkillCast cast) {
    cast.first = FirstCast::AT_ONCE;
    return cast;
}

BossSkill::BossSkill(int number, SkillCast cast, std::string_view shakeEvent)
    : AnimatedSkill(ReadyAtOnce(cast)), number(number), clip(cast.animation), shakeEvent(shakeEvent) {}

void BossSkill::Describe(Type<BossSkill>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_durationEffectSkill", &BossSkill::_durationEffectSkill);
}

void BossSkill::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    if (!shakeEvent.empty()) enemy->SubscribeAnimationEvent({this, &BossSkill::Shake}, shakeEvent);
}

void BossSkill::AskForClips(ClipNeeds& needs) const {
    AnimatedSkill::AskForClips(needs);
    if (!shakeEvent.empty()) needs.Clip(clip, shakeEvent);
}

// A positive _durationEffectSkill wins, so 0.5 shakes for 0.5; with 0 the shake lasts as long as
// GetDurationSkill().
void BossSkill::Shake() {
    _mainCameraExtension.Shake(_durationEffectSkill > 0 ? _durationEffectSkill : GetDurationSkill());
}
