/*
 * Ties a camera shake to a named event in the clip of a boss's cast. With an event name given,
 * ReadRow subscribes Shake to it and AskForClips asks for the clip together with that event.
 */
#include "battle/enemies/bosses/high_table_boss_skill.h"

static SkillCast ReadyAtOnce(SkillCast cast) {
    cast.first = FirstCast::AT_ONCE;
    return cast;
}

HighTableBossSkill::HighTableBossSkill(int number, SkillCast cast, std::string_view shakeEvent)
    : AnimatedSkill(ReadyAtOnce(cast)), number(number), clip(cast.animation), shakeEvent(shakeEvent) {}

void HighTableBossSkill::Describe(Type<HighTableBossSkill>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_durationEffectSkill", &HighTableBossSkill::_durationEffectSkill);
}

void HighTableBossSkill::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    if (!shakeEvent.empty()) enemy->SubscribeAnimationEvent({this, &HighTableBossSkill::Shake}, shakeEvent);
}

void HighTableBossSkill::AskForClips(ClipNeeds& needs) const {
    AnimatedSkill::AskForClips(needs);
    if (!shakeEvent.empty()) needs.Clip(clip, shakeEvent);
}

void HighTableBossSkill::Shake() {
    // Zero or a negative length falls back on the cast's own: 0 with a cast of 1.5 seconds shakes
    // for 1.5.
    _mainCameraExtension.Shake(_durationEffectSkill > 0 ? _durationEffectSkill : GetDurationSkill());
}
