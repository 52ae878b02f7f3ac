/*
 * Lays things on the ground that wait for units or work on them for a time. Most are launched as
 * zones: units that come in reach OnMeet, HandleEnemyInRange or Wound, and timers or routines do
 * what comes later. Frighten has no use for a zone and works on a list that it is given. Several
 * launch at their own Position(), so they must be put in place before Init. As they come from a
 * pool and are used again, each Init has to renew the state that the last use left behind.
 */
#include "battle/bullets/traps.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/towers/mage_tower.h"
#include "engine/animation/sprite_animator.h"
#include "engine/animation/tween.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Trap);
REGISTER_COMPONENT(HealingWard);
REGISTER_COMPONENT(LandMineBullet);
REGISTER_COMPONENT(SpaceHole);
REGISTER_COMPONENT(IceAge);
REGISTER_COMPONENT(Frighten);
REGISTER_COMPONENT(ShockWave);

// ---- the trap ----

void Trap::Describe(Type<Trap>& t) {
    t.Base<ZoneBullet>();
    t.Field("_delayPushToPool", &Trap::_delayPushToPool);
    t.Field("audioSkill", &Trap::audioSkill);
}

void Trap::Init(Vec2 position, float effectDuration, float addedDamage, Action onActiveCallback) {
    SetData(position, effectDuration, addedDamage, std::move(onActiveCallback));
    PlayAppearAnimation();
}

void Trap::SetData(Vec2 position, float effectDuration, float addedDamage, Action onActiveCallback) {
    _effectDuration = effectDuration;
    _addedDamage = addedDamage;
    // Must be reset before the launch: a trap that comes back from the pool still counts as sprung
    // and would catch nobody.
    isSprung = false;
    _onActiveEvent = std::move(onActiveCallback);
    Launch({.point = position});
}

void Trap::SetAnim(std::string_view name) {
    if (myAnim) myAnim->Play(name);
}

void Trap::OnMeet(BaseUnit* unit) {
    if (CanCatch(unit)) Trigger(unit);
}

// One who already bears the stun or the broken resistance of a trap is passed over, so two traps
// that lie together are not both spent on him.
bool Trap::CanCatch(const BaseUnit* unit) const {
    return !isSprung && !unit->IsDead() && !unit->IsType(UnitType::FLY) &&
           !unit->HasEffect(EffectIdConstants::SILVAN_HUNTER_TRAP_STUN_EFFECT) &&
           !unit->HasEffect(EffectIdConstants::SILVAN_HUNTER_TRAP_BROKEN_RESISTANCE_EFFECT);
}

void Trap::Trigger(BaseUnit* unit) {
    // Set before anything else, since the trap stays on the field for `_delayPushToPool` seconds
    // more and others may walk into it. It catches one unit only.
    isSprung = true;
    Stun(unit);
    ExposeVictim(unit);
    PlayActiveAnimation();
    _onActiveEvent();
    SoundManager::Instance().PlaySound(audioSkill);
    ReturnBullet(_delayPushToPool);
}

// Lays the very effect that CanCatch() looks for, so a unit stunned through this function does not
// spring a trap either.
void StunAsInTrap(BaseUnit* unit, float time) {
    Lay<StunEffect>(EffectIdConstants::SILVAN_HUNTER_TRAP_STUN_EFFECT, unit, [&](StunEffect& stun) {
        stun.SetStunData(time, unit->Position(), unit->IsFacingRight(), unit, SkillKit::SizeOf(*unit));
    });
}

void Trap::Stun(BaseUnit* unit) { StunAsInTrap(unit, _effectDuration); }

// The added damage lasts exactly as long as the stun.
void Trap::ExposeVictim(BaseUnit* unit) { SkillKit::Expose(unit, _addedDamage, _effectDuration); }

// ---- the healing ward ----

void HealingWard::Describe(Type<HealingWard>& t) {
    t.Base<ZoneBullet>();
    t.Field("myEffect", &HealingWard::myEffect);
    t.Field("immortalEffect", &HealingWard::immortalEffect);
    t.Field("healPerSec", &HealingWard::healPerSec);
}

void HealingWard::Init(float range, float time, float immortal) {
    immortalTime = immortal;
    SoundManager::Instance().PlayItemHealing();
    Launch({.point = Position(), .time = time, .radius = range, .layer = LayerConstants::ALLY_ONLY});
    // Opens the short spell in which entering also saves. EndSavingEntrants() ends it after 0.2
    // seconds, so it favours those who stand there when the ward is set; later comers are only
    // healed.
    savesWhoEnters = true;
    Start(EndSavingEntrants());
}

Routine HealingWard::EndSavingEntrants() {
    co_await Seconds(0.2f);
    savesWhoEnters = false;
}

void HealingWard::OnMeet(BaseUnit* unit) {
    if (unit->IsDead()) return;
    Lay<HealingEffect>(myEffect, unit,
                       [&](HealingEffect& heal) { heal.SetHealingData(unit, healPerSec, 0, this); });
    // An `immortalTime` of 0 turns off the cleansing too, not just the immortality.
    if (!savesWhoEnters || immortalTime <= 0) return;
    unit->RemoveAllEffectDebuff();
    Lay<ImmortalEffect>(immortalEffect, unit, immortalTime, SkillKit::SizeOf(*unit));
}

// ---- the mine ----

void LandMineBullet::Describe(Type<LandMineBullet>& t) {
    t.Base<ZoneBullet>();
    t.Field("damageCircleBullet", &LandMineBullet::damageCircleBullet);
    t.Field("stunCircleBullet", &LandMineBullet::stunCircleBullet);
    t.Field("hpTakenCircleBullet", &LandMineBullet::hpTakenCircleBullet);
    t.Field("explodeEffect", &LandMineBullet::explodeEffect);
    t.Field("idleEffect", &LandMineBullet::idleEffect);
}

void LandMineBullet::SetData(Vec2 position, float blastRadius, float range, float amount, DamageType type,
                             float stunTime, float, float healthShare, float killedBelow) {
    // Two radii are at work: `region` is how far the blast reaches, `range` how near a unit must
    // come to set it off. With 2 and 0.5, a unit at 1.5 does not wake the mine but is hit once
    // another has.
    region = blastRadius;
    time = stunTime;
    takenPercentHp = healthShare;
    killsBelow = killedBelow;
    Launch({.damage = amount, .damageType = type, .point = position, .radius = range});
    // Takes away the idle picture of an earlier use before its reference is overwritten below.
    HideMine();
    unitEffect = SkillKit::Show(idleEffect, position, 0);
}

void LandMineBullet::HideMine() {
    if (unitEffect) unitEffect->ReturnEffect();
}

// A mine that is called back without having gone off must take its idle picture along.
void LandMineBullet::ReturnBullet() {
    HideMine();
    BaseBullet::ReturnBullet();
}

void LandMineBullet::HandleEnemyInRange(BaseUnit* unit) {
    // Explode() shuts the area, so a second unit that is reported in the same step finds it closed
    // and the mine goes off only once.
    if (area->IsOpen() && !unit->IsDead() && !unit->IsType(UnitType::FLY)) Explode();
}

void LandMineBullet::Explode() {
    area->Close();
    HideMine();
    if (const auto explosion = SkillKit::Show(explodeEffect, Position())) explosion->SetSize(region);
    Start(BlastSoon());
}

// The harm follows the picture by 0.2 seconds and comes from up to three bullets of the pool, each
// with a task of its own. If the pool has none of one kind, the others still work. The mine
// returns last, because its fields feed all three.
Routine LandMineBullet::BlastSoon() {
    co_await Seconds(0.2f);
    BulletSpawner& pool = *BulletSpawner::Instance();
    if (auto* blast = pool.TakeBullet<DamageCircle>(damageCircleBullet))
        blast->Init(damage, region, damageType, AttackType::AOE, Position(), nullptr);
    // With a share of 0 there is no toll, and then KillIfWeak() is not called either, whatever
    // `killsBelow` says.
    if (auto* toll =
            takenPercentHp > 0 ? pool.TakeBullet<HpTakenCircleBullet>(hpTakenCircleBullet) : nullptr) {
        toll->SetData(0, nullptr, nullptr, DamageType::MAGIC, AttackType::AOE);
        toll->Init(Position(), takenPercentHp, {this, &LandMineBullet::KillIfWeak}, 0);
    }
    if (auto* stun = pool.TakeBullet<StunCircle>(stunCircleBullet))
        stun->Init(region, time, Position(), nullptr, nullptr, 0.1f);
    ReturnBullet();
}

void LandMineBullet::KillIfWeak(BaseUnit* unit) {
    // The limit itself is spared: with 0.2 and a highest health of 500, a unit at 99 is killed and
    // one at 100 lives. Bosses never die of this.
    if (unit && !unit->IsDead() && !unit->IsBoss() && unit->health < killsBelow * unit->maxHealth)
        shooter.Strike(HitWay::GetAttacked, unit, kKnockOutDamage, DamageType::KO, attackType);
}

// ---- the hole ----

void SpaceHole::Init(float duration) {
    Launch({.point = Position()});
    myAnim->SetTrigger(Anim::EFFECT_OPEN);
    // A duration of 3 closes the hole after 3.33 seconds; it returns one second later, at 4.33,
    // which leaves time for the closing animation.
    TimerService::Instance().Invoke(this, &SpaceHole::CloseHole, duration + 0.33f);
}

void SpaceHole::CloseHole() {
    myAnim->SetTrigger(Anim::EFFECT_CLOSE);
    ReturnBullet(1);
}

void SpaceHole::OnMeet(BaseUnit* unit) {
    auto* enemy = dynamic_cast<BaseEnemy*>(unit);
    // The world runs the routine, not the hole, which may go back to its pool within those 0.8
    // seconds. The enemy would otherwise be left on the DEFAULT layer.
    if (enemy && !enemy->IsBoss() && !enemy->IsType(UnitType::FLY))
        World::Instance().Start(TeleportEnemy(enemy), "teleport");
}

// Takes the enemy off his layer, waits, then puts him back on it and at his start. The reference
// is a LifeRef because he may vanish during the wait, so it is tested again before use.
Routine SpaceHole::TeleportEnemy(LifeRef<BaseEnemy> enemy) {
    enemy->SetLayer(LayerConstants::DEFAULT);
    co_await Seconds(0.8f);
    // One whom a poison has killed meanwhile must not be seen by the towers again.
    if (!enemy || enemy->IsDead()) co_return;
    enemy->SetLayer(LayerConstants::ENEMY);
    enemy->ReturnToStart();
}

// ---- the ice ----

void IceAge::Describe(Type<IceAge>& t) {
    t.Base<ZoneBullet>();
    t.Field("towerArea", &IceAge::towerArea);
}

void IceAge::OnWake() {
    ZoneBullet::OnWake();
    // Connected once, on waking. In Init it would be added again at each use, and a tower would be
    // frozen several times over.
    towerArea->entered += {this, &IceAge::FreezeTower};
}

void IceAge::Init(float amount, float freezeTime, float radius) {
    constexpr float kGrowTime = 0.5f;
    timeFreeze = freezeTime;
    Launch({.damage = amount,
            .shooter = shooter.Get(),
            .point = Position(),
            .time = kGrowTime,
            .radius = radius});
    towerArea->SetRadius(radius);
    // Towers are met by an area of their own with the same radius. They go to FreezeTower() and
    // take no damage, while units go to Wound().
    towerArea->Begin();
    Object().SetScale({});
    Tween::Scale(Object(), {1, 1}, kGrowTime).SetEase(Ease::OutQuad);
}

void IceAge::Wound(BaseUnit* unit) {
    Strike(unit, damage);
    SkillKit::Freeze(unit, timeFreeze);
}

void IceAge::FreezeTower(BaseUnit* tower) {
    SkillKit::Freeze(tower, timeFreeze);
    // The mage on top is a unit apart from his tower and would go on casting if only the tower
    // were frozen.
    if (const auto* mageTower = dynamic_cast<MageTower*>(tower))
        SkillKit::Freeze(mageTower->myMage.Get(), timeFreeze);
}

// ---- the fright ----

void Frighten::SetData(const std::vector<LifeRef<BaseEnemy>>& enemies, BaseUnit* from, float delay,
                       float time) {
    shooter = from;
    // Chosen by the caller and copied: an enemy who comes near later is not frightened.
    victims = enemies;
    Start(IEInit(delay, time));
}

// With a delay of 0.3 and a time of 2, they turn at 0.3 and turn back at 2.3. Both turns go
// through the same list, so whoever is still alive gets his old direction again.
Routine Frighten::IEInit(float delay, float time) {
    co_await Seconds(delay);
    TurnAll(true);
    co_await Seconds(time);
    TurnAll(false);
    ReturnBullet();
}

void Frighten::TurnAll(bool isReverse) {
    for (const auto& enemy : victims)
        if (enemy && !enemy->IsDead()) enemy->SetReverseMove(isReverse);
}

// ---- the wave ----

void ShockWave::Describe(Type<ShockWave>& t) {
    t.Base<ZoneBullet>();
    t.Action("EndBlow", &ShockWave::EndBlow);
}

ShockWave::ShockWave() {
    SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::PHYSICAL, AttackType::DAMAGE_OVER_TIME);
    liveTime = 0.5f;
}

void ShockWave::Init(float amount, BaseUnit* from) {
    Launch({.damage = amount, .shooter = from, .point = Position()});
}

void ShockWave::Wound(BaseUnit* unit) {
    // Once its shooter is gone the wave hurts nobody, even if it still runs. Fliers are passed
    // over.
    if (shooter && !unit->IsType(UnitType::FLY)) Strike(unit, damage);
}
