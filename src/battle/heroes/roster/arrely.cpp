/*
 * Plays a hero who throws daggers, and who for the time of an aura throws a whole fan with every
 * attack. While throwsFans is set, her attack methods swap in the skill's clip and sound, and the
 * clip's event brings control to ArrelySkill0, which launches the daggers. Both fan and volley
 * build their shots with DaggerTowards(). Her hits come back through OnDealDamage, where kills
 * shorten the first skill's wait and the last skill lays or stacks its mark.
 */
#include "battle/heroes/roster/arrely.h"

#include "battle/bullets/hero_shots.h"
#include "battle/effects/skill_kit.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "engine/scene/world.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Arrely);
REGISTER_COMPONENT(ArrelySkill0);
REGISTER_COMPONENT(ArrelySkill1);
REGISTER_COMPONENT(ArrelySkill2);
REGISTER_COMPONENT(ArrelySkill3);

void Arrely::TakeDamage(const Hit& hit) {
    // While she is immortal a hit with damage above 0 is dropped whole; one of 0 or less still
    // goes through.
    if (hit.damage <= 0 || !_isImmortal) BaseHero::TakeDamage(hit);
}

bool Arrely::RefuseDeath(const Hit&) {
    BaseSkillHero& escape = *skillModule->GetSkill(1);
    // Silence keeps her from escaping, even when the skill is ready.
    if (!escape.IsReady || isSilent) return false;
    health = 1;
    // Set before the cast, so that no blow gets through in between. The timer that
    // ArrelySkill1::OnCastBegin() starts ends it.
    _isImmortal = true;
    escape.CastByItself();
    return true;
}

void Arrely::HeroAttack() {
    // The aim is fixed as the attack begins. The daggers leave later, at the clip's event, and fly
    // to where the target was then.
    if (throwsFans && target) targetPointActive = target->EffectPoint();
    BaseHero::HeroAttack();
}

void Arrely::StartRangeAttack() {
    if (!throwsFans) return BaseHero::StartRangeAttack();
    StartMeleeAttack();  // the fan is the same throw, near or far
    PlayAttackSound();
}

void Arrely::PlayAttackSound() { throwsFans ? PlaySkillSound(0) : BaseHero::PlayAttackSound(); }

std::string_view Arrely::ChooseClip(AnimationType type) {
    const bool isAttack = type == AnimationType::MELEE_ATTACK || type == AnimationType::RANGE_ATTACK;
    // Near and far attacks share the skill's clip during the aura, as its event is the one that
    // HandleTriggerEvent() waits for.
    return isAttack && throwsFans ? SKILL_ACTIVE_NAME : BaseHero::ChooseClip(type);
}

Shot Arrely::DaggerTowards(Vec2 aim, float degrees, float damage) {
    // From her middle: an enemy who stands very close may be behind her hand.
    const Vec2 way = aim - EffectPoint();
    // The way is turned about her middle, so all points of a fan lie equally far from her, and the
    // dagger at 0 degrees goes straight to the aim. Its flight is bounded by her attack range, not
    // by that point.
    return {.damage = damage,
            .shooter = this,
            .from = EffectPoint(),
            .point = EffectPoint() + Turned(way, degrees),
            .speed = 6,
            .range = maxAttackRange};
}

// ---- the fan ----

void ArrelySkill0::Describe(Type<ArrelySkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("throwAngles", &ArrelySkill0::throwAngles);
}

// The clip is asked for together with the event without which no fan would leave her hand.
void ArrelySkill0::AskForClips(ClipNeeds& needs) const { needs.Clip(SKILL_ACTIVE_NAME, ATTACK_RANGE1_NAME); }

void ArrelySkill0::ReadLevel() {
    _durationEffect = Param(Column::DURATION);
    _hpPercentConvertDamagePhysical = Share(Column::HP_PERCENT);
    _timeIncrease = Param(Column::TIME_INCREASE);
    _timeReduce = Param(Column::REDUCE_TIME);
    _maximumIncrease = Param(Column::maximum);
}

void ArrelySkill0::OnCastBegin() {
    Arrely& hero = Owner();
    Listen(hero.OnDealDamage, &ArrelySkill0::HandleOnDealDamage);
    // A second cast during the aura keeps the effect that is already on her.
    if (!_effectAura) {
        _effectAura = EffectSpawner::Instance()->TakeEffect<ArrelySkillAuraEffect>(
            EffectIdConstants::ARRELY_SKILL_AURA);
        _effectAura->SetEffectData(&hero);
        _effectAura->Init();
    }
    hero.SetThrowingFans(true);
    // The older routine must not live on: its last lines would take the effect and the listener
    // from the new aura.
    Stop(aura);
    aura = Start(EndAuraWhenOver());
    hero.soundModule->PlaySound(SoundType::VOICE_SKILL0);
    hero.PlayIdleAnim();  // the order may have stopped her in her run
    HoldCaster(0, true);
}

Routine ArrelySkill0::EndAuraWhenOver() {
    constexpr float kLastThrow = 0.1f;
    // HandleTriggerEvent() adds to this total while the loop runs, so the end is checked anew at
    // every step. With 6 seconds and two throws of 0.5 it lasts 7.
    _totalDurationEffect = _durationEffect;
    const double begin = World::Instance().GameTime();
    for (double passed = 0; passed < _totalDurationEffect && !myHero->isDead;) {
        // In the last 0.1 seconds she goes back to plain attacks, so that no new fan begins just
        // as the aura ends.
        if (_totalDurationEffect - passed <= kLastThrow) Owner().SetThrowingFans(false);
        co_await NextStep();
        passed = World::Instance().GameTime() - begin;
    }
    // Needed here too, because her death leaves the loop at any moment.
    Owner().SetThrowingFans(false);
    if (_effectAura) _effectAura->ReturnEffect();
    // The empty pointer tells HandleTriggerEvent() that there is no aura to prolong, and the next
    // cast to take a new effect.
    _effectAura = nullptr;
    myHero->OnDealDamage -= {this, &ArrelySkill0::HandleOnDealDamage};
    _timeCountAura = 0;
}

void ArrelySkill0::HandleTriggerEvent(std::string_view name) {
    if (name != ATTACK_RANGE1_NAME) return;
    // A throw that ends after its aura must not use up the next one's time.
    if (_effectAura && _timeCountAura <= _maximumIncrease)
        _timeCountAura += _timeIncrease, _totalDurationEffect += _timeIncrease;
    Arrely& hero = Owner();
    // Without a target no dagger flies, though the throw has already prolonged the aura.
    if (!hero.target) return;
    // Rolled once, so all daggers of one fan carry the same damage.
    const float damage = hero.RollRangedDamage();
    for (float degrees : throwAngles)
        if (auto* dagger = BulletSpawner::Instance()->TakeBullet<ArrelyActiveBullet>(
                BulletIdConstants::HERO_ARRELY_BULLET_ACTIVE))
            dagger->Init(hero.DaggerTowards(hero.targetPointActive, degrees, damage),
                         _hpPercentConvertDamagePhysical);
}

void ArrelySkill0::HandleOnDealDamage(const Hit& hit) {
    // Only kills by her melee and ranged attacks count; a kill by a hit of another attack type
    // takes nothing off the wait.
    if (hit.damage > 0 && hit.attacker == myHero.Get() && hit.target->IsDead() &&
        (hit.attackType == AttackType::MELEE || hit.attackType == AttackType::RANGED))
        ShortenCooldown(cooldown(), _timeReduce);
}

// ---- the blow that misses ----

void ArrelySkill1::ReadLevel() {
    _durationEffect = Param(Column::DURATION);
    _atkPercentBuff = Share(Column::ATTACK_PERCENT);
    _aspdPercentBuff = Share(Column::ASPD_BONUS);
}

void ArrelySkill1::OnCastBegin() {
    BaseHero* hero = myHero.Get();
    // The protection lasts as long as the glow and both buffs below. It is RefuseDeath() that
    // switches it on, not this cast.
    TimerService::Instance().Invoke(this, &ArrelySkill1::EndImmortal, _durationEffect);
    if (auto* look =
            EffectSpawner::Instance()->TakeEffect<ArrelyGlow>(EffectIdConstants::ARRELY_SKILL_IMMORTAL)) {
        look->SetData(_durationEffect, hero->Position(), false, 1);
        look->SetEffectData(hero);
        look->Init();
    }
    const SkillKit::StatOptions buff{.by = hero, .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    SkillKit::RaiseByPart(hero, StatType::DAMAGE, _atkPercentBuff, _durationEffect, buff);
    SkillKit::RaiseByPart(hero, StatType::ATTACK_SPEED, _aspdPercentBuff, _durationEffect, buff);
}

// ---- the volley ----

void ArrelySkill2::Describe(Type<ArrelySkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("throwAngles", &ArrelySkill2::throwAngles);
}

void ArrelySkill2::ReadLevel() {
    _damage = Param(Column::DAMAGE);
    _atkPercentConvert = Share(Column::ATTACK_PERCENT);
    _moveSpeedReduce = Share(Column::REDUCE_MOVE_SPEED_PERCENT);
    _timeSlow = Param(Column::SLOW_TIME);
}

void ArrelySkill2::OnCastEvent() {
    Arrely& hero = Owner();
    const Vec2 ahead = hero.EffectPoint() + Vec2{hero.IsFacingRight() ? 1.0f : -1.0f, 0};
    // The target may be lost between the start of the cast and this event. She then throws the way
    // she faces, with a point one unit ahead to give the direction.
    const Vec2 aim = hero.target ? hero.target->EffectPoint() : ahead;
    for (float degrees : throwAngles)
        if (auto* dagger = BulletSpawner::Instance()->TakeBullet<ArrelyPassiveBullet>(
                BulletIdConstants::HERO_ARRELY_BULLET_PASSIVE))
            dagger->Init(hero.DaggerTowards(aim, degrees, _damage), _atkPercentConvert, _moveSpeedReduce,
                         _timeSlow);
    // The wait begins with the throw itself, not with the start of the clip.
    StartCooldown();
}

// ---- the ticking ----

void ArrelySkill3::ReadLevel() {
    _duration = Param(Column::DURATION);
    _atkPercentConvert = Share(Column::ATTACK_PERCENT);
    _timeIgnore = Param(Column::TIME);
    Listen(myHero->OnDealDamage, &ArrelySkill3::HandleOnDealDamage);
}

void ArrelySkill3::HandleOnDealDamage(const Hit& hit) {
    constexpr int kMark = EffectIdConstants::ARRELY_SKILL_PASSIVE_3;
    BaseUnit* enemy = hit.target;
    // A hit that took nothing or has killed leaves no mark, nor does any hit while she is silent.
    if (hit.damage <= 0 || myHero->isSilent || !enemy || enemy->IsDead()) return;
    // An enemy who bears a mark does not get a second one: the hit adds to the first if it can
    // still stack, and otherwise does nothing here.
    if (auto* mark = dynamic_cast<ArrelyStackMarkEffect*>(enemy->GetEffect(kMark))) {
        if (mark->CheckCanStack()) mark->StackMark();
        return;
    }
    Lay<ArrelyStackMarkEffect>(kMark, enemy, [&](ArrelyStackMarkEffect& mark) {
        // The mark gets its damage when it is laid, from her initial maximum: a share of 0.3 of
        // 100 gives 30, whatever buffs she has.
        mark.SetStackMarkData(myHero.Get(), _atkPercentConvert * myHero->maxRangedDamageInit, _duration);
        mark.SetData(_timeIgnore, enemy->Position(), enemy, 1, false);
    });
}
