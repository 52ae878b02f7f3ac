/*
 * Gives arrows their pictures, sounds and effects, and the special kinds their wounds. Launch
 * clears the stuck flag and shows the flying picture; ArriveAndHit sets the flag, and MakeImpact
 * reads it to tell the ground from a hit. The special kinds change only single steps, such as
 * Wound or the return to the pool.
 */
#include "battle/bullets/arrows.h"

#include "battle/effects/skill_kit.h"
#include "battle/visuals/text_effect.h"
#include "engine/animation/tween.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Arrow);
REGISTER_COMPONENT(LongbowArrow);
REGISTER_COMPONENT(FadingArrow);
REGISTER_COMPONENT(DeadlyArrow);
REGISTER_COMPONENT(IgnoreArmorArrow);
REGISTER_COMPONENT(SleepArrow);

void Arrow::Describe(Type<Arrow>& t) {
    t.Base<ArcBullet>();
    t.Field("flyingPicture", &Arrow::flyingPicture);
    t.Field("stuckPicture", &Arrow::stuckPicture);
    t.Field("myEffectType", &Arrow::myEffectType);
}

void Arrow::Launch(const Shot& shot) {
    isStuck = false;
    Show(flyingPicture, SortingLayerConstants::BULLET);
    ArcBullet::Launch(shot);
}

void Arrow::Init(float amount, float seconds, BaseUnit* from, BaseUnit* to, Callback<BaseUnit*> finish,
                 float delayPush) {
    Launch({.damage = amount,
            .shooter = from,
            .target = to,
            .time = seconds,
            .stay = delayPush,
            .onFinish = finish});
}

void Arrow::Init(float amount, DamageType type, float seconds, BaseUnit* from, BaseUnit* to,
                 Callback<BaseUnit*> finish, float delayPush) {
    Init(amount, seconds, from, to, std::move(finish), delayPush);
    // Set after the launch, because launching picks a damage type from the shot or shooter and
    // would overwrite it. Kinds with a fixed type ignore the argument.
    if (!keepsDamageType) damageType = type;
}

void Arrow::Show(const Sprite* picture, SortingLayer layer) {
    if (!myRender) return;
    myRender->sprite = picture;
    myRender->layer = layer;
}

void Arrow::ArriveAndHit() {
    // Must precede the base call, or a landing would count as a hit in MakeImpact and run Impact.
    isStuck = true;
    Show(stuckPicture ? stuckPicture : flyingPicture, SortingLayerConstants::UNIT);
    ArcBullet::ArriveAndHit();
}

void Arrow::MakeImpact(Vec2 place) {
    const ArrowEffectType now = isStuck ? ArrowEffectType::ON_STOP : ArrowEffectType::ON_IMPACT;
    if (myEffectType == now || myEffectType == ArrowEffectType::BOTH) ShowEffect(impactEffect, place);
    if (!isStuck) Impact();
}

void Arrow::Impact() { SoundManager::Instance().PlayRandomSound(audios); }

void FadingArrow::ReturnBullet() {
    const Color color = myRender->color;
    Tween::Tint(Object(), color, color.WithAlpha(0), FADE_OUT_TIME,
                [render = myRender](Color now) { render->color = now; });
    // The timer lasts as long as the tint, and EndFade calls the base return directly; calling
    // this override again would only start another fade.
    TimerService::Instance().Invoke(this, &FadingArrow::EndFade, FADE_OUT_TIME);
}

void FadingArrow::PoolReset() {
    Arrow::PoolReset();
    // The fade leaves alpha at 0, so without this a reused arrow would be invisible.
    myRender->color.a = 1;
}

void DeadlyArrow::Wound(BaseUnit* unit) {
    if (unit->IsBoss()) return Arrow::Wound(unit);
    // Taken before the strike, since the victim may be gone afterwards.
    const Vec2 head = unit->EffectHeadPoint();
    shooter.Strike(hitWay, unit, kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_OVER_TIME);
    TextEffect::Show(TEXT_TYPE::HEADSHOT, head);
}

void SleepArrow::Describe(Type<SleepArrow>& t) {
    t.Base<Arrow>();
    t.Field("sleepTime", &SleepArrow::sleepTime);
}

void SleepArrow::Wound(BaseUnit* unit) {
    Arrow::Wound(unit);
    SkillKit::Stun(unit, sleepTime, EffectIdConstants::SLEEP);
}
