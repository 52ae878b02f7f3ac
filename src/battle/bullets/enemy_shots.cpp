/*
 * Moves the shots that pass from one unit to others, and the things that enemies throw or let
 * grow. The sentinel's shot homes in on its target and then leaps by its own clock, choosing a new
 * unit after each strike. The wizard's beam hits during its launch and sends out further beams a
 * moment later. The egg and the stone hand their ending to a callback, which decides what comes of
 * it.
 */
#include "battle/bullets/enemy_shots.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_kinds.h"
#include "battle/visuals/text_effect.h"
#include "data/formulas/random_utils.h"
#include "data/records/skills.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SentinelShot);
REGISTER_COMPONENT(BulletSkillWizard);
REGISTER_COMPONENT(EggSpiderBullet);
REGISTER_COMPONENT(HarpyStone);
REGISTER_COMPONENT(TentacleBossEloraBullet);

// ---- the sentinel ----

void SentinelShot::Describe(Type<SentinelShot>& t) {
    t.Base<HomingBullet>();
    t.Field("vfxSkill", &SentinelShot::vfxSkill);
}

SentinelShot::SentinelShot() {
    SetHit(hits, HitWay::GetAttacked, DamageType::PHYSICAL, AttackType::RANGED);
    facesItsWay = false;
}

void SentinelShot::PoolReset() {
    HomingBullet::PoolReset();
    // The object is used again, so leaps, chosen units and the glow of the last flight must not
    // reach the next one.
    activeSkill = isLeaping = false;
    leapsDone = 0;
    listCache.clear();
    if (vfxSkill) vfxSkill->SetActive(false);
}

void SentinelShot::Init(float amount, BaseUnit* caster, BaseUnit* to, const LeapingHits& hits, float delay) {
    leaping = hits;
    // One roll settles the whole flight. It has to come before Launch, which calls LoseTarget at
    // once when there is no target, and that already asks whether the shot may leap.
    activeSkill = RandomUtils::RollChance(leaping.chance, battleDice);
    if (vfxSkill) vfxSkill->SetActive(activeSkill);
    Launch({.damage = amount, .shooter = caster, .target = to, .delay = delay});
}

void SentinelShot::UpdateManually() {
    constexpr float kLeapTime = 0.5f;
    if (!isLeaping) return HomingBullet::UpdateManually();
    BaseUnit* unit = leapTarget.Get();
    // The unit is gone before the shot came to it. The leap is not counted, but he stays on the
    // list of those chosen.
    if (!unit) return LeapToNext();
    leapTime += TimeManager::GetDeltaTime();
    // A leap takes half a second whatever the distance, and its end follows the unit: after 0.25
    // seconds the shot is midway between its start and where he is now.
    Object().SetWorldPosition(Lerp(leapStart, unit->EffectPoint(), std::min(leapTime / kLeapTime, 1.0f)));
    if (leapTime < kLeapTime) return;
    ++leapsDone;
    // Leaps do not build on each other: with 100 damage and a factor of 0.5, every leap deals 50.
    HitNow(unit, damage * leaping.damage);
    LeapToNext();
}

void SentinelShot::ArriveAndHit() {
    // A target is certain here, because the homing update turns to LoseTarget when there is none.
    HitNow(&*target, damage);
    LeapToNext();
}

// Losing the first target does not end a shot that may leap: it looks for the next unit from where
// it is.
void SentinelShot::LoseTarget() { LeapToNext(); }

void SentinelShot::HitNow(BaseUnit* unit, float amount) {
    // The place is read before the strike, which may kill the unit.
    MakeImpact(unit->EffectPoint());
    Strike(unit, amount);
}

void SentinelShot::LeapToNext() {
    // With 3 leaps allowed, leapsDone passes through 0, 1 and 2, so the shot can strike three more
    // units after its first target.
    BaseUnit* next = activeSkill && leapsDone < leaping.leaps ? Choose() : nullptr;
    // From here on the homing flight stands still, and UpdateManually moves the shot by its leap
    // instead.
    flying = false;
    isLeaping = next;
    if (!next) return ReturnBullet();
    leapTarget = next;
    listCache.push_back(next);
    leapStart = Position();
    leapTime = 0;
}

// It looks at no more of them than it can strike.
BaseUnit* SentinelShot::Choose() {
    // Squared distances order the units just as true ones would, without a square root.
    auto distance = [&](const BaseUnit* unit) { return (unit->Position() - Position()).SqrLength(); };
    BaseUnit* nearest = nullptr;
    int seen = 0;
    for (BaseUnit* unit : SkillKit::UnitsIn({Position(), leaping.range, LayerConstants::ALLY_ONLY})) {
        if (target == unit || std::find(listCache.begin(), listCache.end(), unit) != listCache.end())
            continue;
        if (!nearest || distance(unit) < distance(nearest)) nearest = unit;
        // So the result is the nearest of the first few, not of all in range: with 2 leaps and
        // units found at distances 3, 2 and 1 in that order, the one at 2 is chosen.
        if (++seen >= leaping.leaps) break;
    }
    return nearest;
}

// ---- the wizard ----

void BulletSkillWizard::Describe(Type<BulletSkillWizard>& t) {
    t.Base<BaseBullet>();
    t.Field("beam", &BulletSkillWizard::beam);
}

void BulletSkillWizard::Launch(const Shot& shot) {
    BaseBullet::Launch(shot);
    // The beam has no flight: its end is put on the target, who must exist, and the hit follows at
    // once. The half second before its return is for the eye and for Link.
    beam->end = target->EffectPoint();
    HitUnit(shot.target);
    ReturnBullet(0.5f);
}

void BulletSkillWizard::SetData(float amount, BaseUnit* caster, BaseUnit* to, const LeapingHits& hits) {
    const auto* wizard = dynamic_cast<const EnemyWizard*>(caster);
    const Vec2 hand = wizard ? wizard->AttackRangePosition() : caster->EffectPoint();
    Launch({.damage = amount, .shooter = caster, .from = hand, .target = to});
    if (!wizard) return;
    links = hits;
    // Must stay below the half second after which the beam is returned, as Link still reads its
    // damage and place.
    TimerService::Instance().Invoke(this, &BulletSkillWizard::Link, 0.2f);
}

void BulletSkillWizard::Link() {
    if (!target || !shooter) return;
    float countStack = 0;
    for (BaseUnit* unit : SkillKit::UnitsIn({target->Position(), links.range, LayerConstants::ALLY_ONLY})) {
        if (target == unit) continue;
        // With 100 damage, a factor of 0.5 and 3 leaps, the linked units take 50, 100 and 150, and
        // a fourth ends the loop. The first target is passed over without using up a number.
        if (++countStack > links.leaps) break;
        const float amount = damage * links.damage * countStack;
        // Linked beams start through Launch and not SetData, so they set no timer and never link
        // on themselves.
        LaunchBullet(id, {.damage = amount, .shooter = shooter.Get(), .from = Position(), .target = unit});
    }
}

// ---- thrown and grown ----

void EggSpiderBullet::Init(float seconds, Vec2 start, Vec2 end, Action complete) {
    onComplete = std::move(complete);
    Launch({.from = start, .point = end, .time = seconds, .onLand = {this, &EggSpiderBullet::Complete}});
}

void HarpyStone::Describe(Type<HarpyStone>& t) {
    t.Base<ZoneBullet>();
    t.Field("myEffect", &HarpyStone::myEffect);
}

void HarpyStone::Init(float amount, float damageRange, DamageType type, Burst finish) {
    onFlyFinish = std::move(finish);
    // The stone lies where it already is and gathers allies within the radius; its landing is set
    // off by calling ArriveAndHit.
    Launch({.damage = amount,
            .damageType = type,
            .point = Position(),
            .radius = damageRange,
            .layer = LayerConstants::ALLY_ONLY});
}

void HarpyStone::BurstOnAllies() {
    SetLayer(LayerConstants::ALLY_ONLY);
    ArriveAndHit();
}

void HarpyStone::ArriveAndHit() {
    ShowEffect(myEffect, Position());
    TextEffect::Show(TEXT_TYPE::EXPLODE, Position() + Vec2{0, 1});
    // The list is handed over before the stone is returned, while its area still holds the units.
    // The exchange empties the callback first, so one burst cannot report twice.
    std::exchange(onFlyFinish, {})(area->Inside(), Position());
    ReturnBullet();
}

void TentacleBossEloraBullet::Describe(Type<TentacleBossEloraBullet>& t) {
    t.Base<ZoneBullet>();
    t.Field("sprite", &TentacleBossEloraBullet::sprite);
}

void TentacleBossEloraBullet::Init(float time, Vec2 position) {
    // Size and mirroring draw from otherDice, so mere looks do not shift the rolls made with
    // battleDice.
    const float size = RandomUtils::RangeFloat(0.5f, 1.5f, otherDice);
    Object().SetScale({size, size});
    if (sprite) sprite->flipX = RandomUtils::RollChance(0.5f, otherDice);
    Launch({.point = position, .time = time});
}
