/*
 * Runs an archer's four skills, each reading its numbers in ReadLevel. The frost shot is shared by
 * two objects: DaenaSkill0 waits, takes a DaenaReadySkill0 from the spawner and launches it with a
 * callback, and the arrow flies, opens its circle on landing and reports back who was hit, so that
 * the skill can slow the living and count the dead. The other three live on what the hero does:
 * her shots fill a counter for a volley, her ranged hits build marks on a victim, and her attacks
 * raise her own speed. DaenaReadySkill3 stands apart and gathers the enemies who enter its area.
 */
#include "battle/heroes/roster/daena.h"

#include "battle/effects/mark_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/map/camera_controller.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Daena);
REGISTER_COMPONENT(DaenaSkill0);
REGISTER_COMPONENT(DaenaSkill1);
REGISTER_COMPONENT(DaenaSkill2);
REGISTER_COMPONENT(DaenaSkill3);
REGISTER_COMPONENT(DaenaReadySkill0);
REGISTER_COMPONENT(DaenaReadySkill3);

// ---- frost ----

void DaenaSkill0::Describe(Type<DaenaSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("explodeEffects", &DaenaSkill0::explodeEffects);
    t.Field("audioImpactClip", &DaenaSkill0::audioImpactClip);
}

void DaenaSkill0::ReadLevel() {
    damage = Param(Column::DAMAGE);
    region = Param(Column::REGION);
    bonusAttackPercent = Share(Column::BONUS_ATTACK_PERCENT);
    slowShare = Share(Column::SLOW_PERCENT);
    slowTime = Param(Column::SLOW_TIME);
}

void DaenaSkill0::OnCastBegin() {
    // The steps that follow add up to the same 1.85: 1 second until Release, 0.75 of flight and
    // 0.1 with the circle open. Change one of them and this sign has to be looked at too.
    SkillKit::Show(EffectIdConstants::SKILL_SIGN, SkillPosition, 1.85f, region);
    // The bow is bent for a while before the arrow leaves.
    TimerService::Instance().Invoke(this, &DaenaSkill0::Release, 1);
    numberKill = 0;
    areKillsWaiting = hasExploded = false;
}

void DaenaSkill0::Release() {
    using namespace SkillHeroIdConstants;
    static constexpr std::array kArrows{DaenaSkill, DaenaSkillNorthWarden, DaenaSkillDragonSlayer,
                                        DaenaSkillHalloween, DaenaSkillSwimSuit};
    // A second has gone by since the cast began, and she may have fallen in it; then no arrow
    // leaves.
    if (myHero->isDead) return;
    BaseSkillHero* made = SkillHeroSpawner::Instance()->TakeSkill(myHero->BySkin(kArrows));
    auto* arrow = dynamic_cast<DaenaReadySkill0*>(made);
    // If what the spawner gave is no DaenaReadySkill0, it goes back at once and this cast stays
    // without an arrow.
    if (!arrow) return SkillHeroSpawner::Instance()->ReturnSkill(made);
    // The arrow strikes in her name: without a hero its OnEnter passes over everybody.
    arrow->myHero = myHero;
    DaenaReadySkill0::FrostShot shot;
    shot.from = myHero->FirePoint();
    shot.to = SkillPosition;
    shot.timeFly = 0.75f;
    // With damage 100, a highest ranged damage of 200 and a bonus share of 0.5 the arrow carries
    // 200. The sum is made at release, so it takes her strength of that moment.
    shot.damage = damage + myHero->maxRangedDamage * bonusAttackPercent;
    shot.region = region;
    shot.onDealDamage = {this, &DaenaSkill0::HandleOnDealDamage};
    arrow->Launch(std::move(shot));
    hasExploded = false;
}

// The arrow calls this after its damage is dealt, so a dead unit here counts as a kill and a
// living one is slowed. A null unit means that nobody was hit; the burst is still shown.
void DaenaSkill0::HandleOnDealDamage(BaseUnit* unit) {
    if (unit && unit->IsDead()) {
        ++numberKill;
        // The first kill starts the wait and later ones only raise numberKill, so three kills make
        // one call that takes off 3 seconds. The flag stays set until the next cast begins.
        if (!std::exchange(areKillsWaiting, true))
            TimerService::Instance().Invoke(this, &DaenaSkill0::ShortenByKills, 0.1f);
    } else {
        SkillKit::Slow(unit, slowShare * 100, slowTime);
    }
    // One arrow may report many victims, but only the first report gets past this line, so there
    // is one burst and one sound.
    if (std::exchange(hasExploded, true)) return;
    SkillKit::Show(myHero->BySkin(explodeEffects), SkillPosition, 2);
    SoundManager::Instance().PlaySound(audioImpactClip);
}

// A second off the wait for each of them.
void DaenaSkill0::ShortenByKills() {
    // The count is emptied as it is read, so no kill is paid for twice.
    ShortenCooldown(cooldown(), static_cast<float>(std::exchange(numberKill, 0)));
}

void DaenaReadySkill0::Describe(Type<DaenaReadySkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("circle", &DaenaReadySkill0::circle);
    t.Field("myRender", &DaenaReadySkill0::myRender);
    t.Field("myTrail", &DaenaReadySkill0::myTrail);
}

void DaenaReadySkill0::OnWake() {
    if (!circle) circle = Get<CircleArea>();
    circle->entered += {this, &DaenaReadySkill0::OnEnter};
}

// Arrows are used again, so whatever the last flight left behind is set anew here. Place, angle
// and the flying flag come before SetActive, which lets OnEnable register an arrow that is ready
// to be moved.
void DaenaReadySkill0::Launch(FrostShot given) {
    shot = std::move(given);
    hasHit = false;
    flying = true;
    circle->radius = shot.region;
    Object().layer = LayerConstants::DEFAULT;
    Object().SetWorldPosition(shot.from);
    flight.Begin(shot.from, shot.to, shot.timeFly, 1);
    Object().SetRotation(flight.Angle());
    if (myRender) myRender->SetEnabled(true);
    Object().SetActive(true);
}

void DaenaReadySkill0::UpdateManually() {
    if (!flying) return;
    flight.Advance(TimeManager::GetDeltaTime());
    // The last position is set before Open is called, so the circle opens where the flight ended.
    Object().SetWorldPosition(flight.Position());
    Object().SetRotation(flight.Angle());
    if (flight.IsOver()) Open();
}

// Only now does the layer become ENEMY_ONLY; in flight it was DEFAULT. The picture is hidden but
// the object stays active, for the circle still has to meet enemies during the next 0.1 seconds.
void DaenaReadySkill0::Open() {
    flying = false;
    Object().layer = LayerConstants::ENEMY_ONLY;
    if (myRender) myRender->SetEnabled(false);
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
    TimerService::Instance().Invoke(this, &DaenaReadySkill0::Close, 0.1f);
}

void DaenaReadySkill0::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || unit->IsDead() || !myHero) return;
    hasHit = true;
    // The blow comes before the report, because the skill asks the unit whether it is dead. Turned
    // round, a kill would be taken for a survivor and slowed.
    myHero->EventAttack({shot.damage, DamageType::PHYSICAL, AttackType::AOE, myHero.Get(), unit});
    shot.onDealDamage(unit);
}

void DaenaReadySkill0::Close() {
    Object().layer = LayerConstants::DEFAULT;
    // An arrow that met nobody reports once with null, or the skill would show no burst and play
    // no sound.
    if (!hasHit) shot.onDealDamage(nullptr);
    TimerService::Instance().Invoke(this, &DaenaReadySkill0::Hide, 0.4f);
}

void DaenaReadySkill3::OnWake() {
    if (auto* area = Get<CircleArea>()) area->entered += {this, &DaenaReadySkill3::OnEnter};
}

void DaenaReadySkill3::Init() {
    // Emptied before Show changes the layer, so enemies met from then on are not wiped away with
    // those of the last use.
    list.clear();
    Show();
}

void DaenaReadySkill3::Show() {
    Object().layer = LayerConstants::ENEMY_ONLY;
    Object().SetActive(true);
}

void DaenaReadySkill3::OnEnter(const Contact& contact) {
    // A contact without a unit, or with one that is no BaseEnemy, gives null and is passed over.
    // An enemy reported twice is listed twice.
    if (auto* enemy = dynamic_cast<BaseEnemy*>(UnitOf(contact))) list.push_back(enemy);
}

// ---- volleys ----

void DaenaSkill1::ReadLevel() {
    stackCurrent = 0;
    stack = Param(Column::STACK);
    attackPercent = Share(Column::ATTACK_PERCENT);
}

void DaenaSkill1::HandleTriggerEvent(std::string_view name) {
    if (name == ATTACK_RANGE_NAME && !myHero->isSilent) ++stackCurrent;
    BaseSkillHero::HandleTriggerEvent(name);
}

bool DaenaSkill1::DecidesToCast() {
    // The volley takes the place of the last shot in the row: with stack at 5 it is ready once 4
    // shots are counted. OnCastBegin then sets the count back to 0.
    return BaseSkillHero::DecidesToCast() && static_cast<float>(stackCurrent) >= stack - 1 &&
           myHero->attackModule->AttackTypeUnit == AttackType::RANGED;
}

void DaenaSkill1::OnCastEvent() {
    constexpr int kArrows = 3;
    const std::vector<BaseUnit*> seen = myHero->GetEnemiesInSight();
    BaseUnit* spare = myHero->target && !myHero->target->IsDead() ? myHero->target.Get() : nullptr;
    for (int i = 0; i < kArrows; ++i) {
        const auto place = static_cast<size_t>(i);
        // The first three in sight get an arrow each, and her living target takes those left over.
        // With A and B in sight and A as target they go to A, B and A; without a living target the
        // third is dropped.
        BaseUnit* victim = place < seen.size() ? seen[place] : spare;
        if (!victim) continue;
        SkillKit::Show(EffectIdConstants::SKILL_SIGN, victim->Position(), 0.6f, 0.45f);
        Start(ShootInTurn(victim, i));
    }
}

Routine DaenaSkill1::ShootInTurn(LifeRef<BaseUnit> victim, int index) {
    co_await Seconds(0.1f * static_cast<float>(index));
    // The arrows leave at 0, 0.1 and 0.2 seconds, so victim and archer are looked at again after
    // the wait.
    if (!victim || myHero->isDead) co_return;
    // The first arrow rolls like a plain shot. The others do not roll: a highest damage of 200 at
    // a share of 0.5 gives 100.
    myHero->Shoot(victim.Get(),
                  index == 0 ? myHero->RollRangedDamage() : myHero->maxRangedDamage * attackPercent);
}

// ---- marks ----

void DaenaSkill2::Describe(Type<DaenaSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("markEffects", &DaenaSkill2::markEffects);
}

void DaenaSkill2::ReadLevel() {
    stack = Param(Column::STACK);
    slowShare = Share(Column::SLOW_PERCENT);
    slowTime = Param(Column::SLOW_TIME);
    reduceArmorPercent = Share(Column::REDUCE_ARMOR_PERCENT);
    reduceResistancePercent = Share(Column::REDUCE_RESISTANCE_PERCENT);
    reduceTime = Param(Column::REDUCE_TIME);
    Listen(myHero->OnDealDamage, &DaenaSkill2::HandleTriggerSkill);
}

void DaenaSkill2::HandleTriggerSkill(const Hit& hit) {
    if (hit.attackType != AttackType::RANGED || myHero->isSilent || !hit.target || hit.target->IsDead())
        return;
    const int markEffectId = myHero->BySkin(markEffects);
    if (auto* mark = dynamic_cast<StackMarkEffect*>(hit.target->GetEffect(markEffectId));
        mark && mark->isAccepted) {
        mark->CountOneMore();
        // Asked again because counting may have closed the mark; one that takes no more hits keeps
        // the time it has.
        if (mark->isAccepted) mark->LastFor(slowTime);
        return;
    }
    Lay<StackMarkEffect>(markEffectId, hit.target, [&](StackMarkEffect& mark) {
        mark.SetStackMarkData(0, static_cast<int>(stack), {this, &DaenaSkill2::HandleOnIncreaseStack});
        mark.SetTime(slowTime);
        mark.SetAlpha(0);
    });
}

void DaenaSkill2::HandleOnIncreaseStack(StackMarkEffect* mark) {
    // The mark grows clearer with its count: 1 gives 0.25, 2 gives 0.5, and from 4 on it is fully
    // visible, whatever the stack needed.
    mark->SetAlpha(Clamp01(0.25f * static_cast<float>(mark->StackCurrent())));
    if (!mark->IsMaxStack()) return;
    BaseUnit* victim = mark->target.Get();
    if (victim && !victim->IsDead()) {
        SkillKit::Slow(victim, slowShare * 100, slowTime);
        SkillKit::LowerByPart(victim, StatType::ARMOR, reduceArmorPercent, reduceTime, {.by = myHero.Get()});
        SkillKit::LowerByPart(victim, StatType::RESISTANCE, reduceResistancePercent, reduceTime,
                              {.by = myHero.Get()});
        SkillKit::Show(EffectIdConstants::DAENA_LOOSE_BUCKLES, victim->EffectPoint());
        myHero->PlaySkillSound(2);
    }
    // Outside the test above, so that a full mark is cleared even when its victim is already dead.
    Start(RemoveMarkLater(mark));
}

Routine DaenaSkill2::RemoveMarkLater(LifeRef<StackMarkEffect> mark) {
    co_await Seconds(0.667f);
    if (mark) mark->RemoveFromUnit();
}

// ---- haste ----

void DaenaSkill3::ReadLevel() {
    currentStack = 0;
    stack = Param(Column::STACK);
    attackSpeedIncreasePercent = Share(Column::INCREASE_ATTACK_SPEED_PERCENT);
    Listen(myHero->OnHeroBeginAttackNormal, &DaenaSkill3::HandleOnHeroBeginAttack);
    Listen(myHero->OnGetKilled, &DaenaSkill3::HandleOnGetKilled);
}

void DaenaSkill3::HandleOnHeroBeginAttack() {
    // At the limit nothing has to be renewed, since the last raise was given with UNTIL_REMOVED.
    if (static_cast<float>(currentStack) >= stack || myHero->isSilent) return;
    ++currentStack;
    // The whole of it: a new one takes the place of the last.
    const float part = attackSpeedIncreasePercent * static_cast<float>(currentStack);
    SkillKit::RaiseByPart(
        myHero.Get(), StatType::ATTACK_SPEED, part, UNTIL_REMOVED,
        {.kind = EFFECT_TYPE::DAENA_SKILL, .effectId = EffectIdConstants::DAENA_WARM_FINGERS});
}
