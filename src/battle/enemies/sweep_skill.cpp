/*
 * Hands each of the player's units within radius of the enemy to Wound when the cast hits.
 */
#include "battle/enemies/sweep_skill.h"

#include "battle/effects/skill_kit.h"

void SweepSkill::Describe(Type<SweepSkill>& t) {
    t.Base<AnimatedSkill>();
    t.Field("radius", &SweepSkill::radius);
}

void SweepSkill::OnHit() {
    for (BaseUnit* unit : SkillKit::UnitsIn({enemy->Position(), radius, LayerConstants::ALLY_ONLY}))
        Wound(unit);
}
