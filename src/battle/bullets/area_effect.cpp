/*
 * Ties a ground effect to a timed area and wounds whomever that area reports. Waking subscribes to
 * its events once; each use then goes through Arm, which stores damage and shooter and begins the
 * area. Its opening shows the blow, and each meeting passes through OnMeet to Wound.
 */
#include "battle/bullets/area_effect.h"

#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"

void AreaEffect::Describe(Type<AreaEffect>& t) {
    t.Base<ImpactEffect>();
    t.Field("area", &AreaEffect::area);
    t.Field("blow", &AreaEffect::blow);
    t.Field("blowSound", &AreaEffect::blowSound);
    t.Field("hitWay", &AreaEffect::hitWay);
    t.Field("damageType", &AreaEffect::damageType);
    t.Field("attackType", &AreaEffect::attackType);
}

void AreaEffect::OnWake() {
    ImpactEffect::OnWake();
    if (!area) area = Object().GetInChildren<TimedArea>();
    if (!area) return Log::Error("[Effect] " + PlaceOf(this) + " needs a TimedArea");
    (area->pulse > 0 ? area->pulsed : area->entered) += {this, &AreaEffect::OnMeet};
    area->left += {this, &AreaEffect::OnLeave};
    area->opened += {this, &AreaEffect::ShowBlow};
}

void AreaEffect::PoolReset() {
    // A reused effect must not show the last blow before its area opens again.
    if (blow) blow->SetActive(false);
}

void AreaEffect::ShowBlow() {
    if (blow) blow->SetActive(true);
    if (myAnim) myAnim->SetTrigger("blow");
    SoundManager::Instance().PlayRandomSound(blowSound);
}

void AreaEffect::Arm(float amount, BaseUnit* from) {
    damage = amount;
    shooter = from;
    Init();
    // This comes last because units met from here on are struck with the damage and shooter set
    // above.
    area->Begin();
}

void AreaEffect::OnMeet(BaseUnit* unit) {
    if (!unit->IsDead()) Wound(unit);
}
