/*
 * Drives an archer hero: plain arrows, an aimed arrow that bursts, volleys, stacking marks and
 * growing attack speed. The skills read their numbers in SetData, then act on animation events,
 * timers or the hero's own attack and hit events. Plain and volley arrows both leave through
 * SetAttackRange. The bursting arrow is a separate object from the spawner: DaenaSkill0 fills a
 * Shot for it, and it reports whom it hit through the callback in that Shot. The skin decides
 * which arrow, skill object, explosion and mark are used, so the code asks SkinIds for them.
 */
#include "battle/heroes/daena.h"

#include "battle/effects/mark_effects.h"
#include "battle/effects/skill_steps.h"
#include "battle/enemies/base_enemy.h"
#include "battle/map/camera_controller.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Daena);
REGISTER_COMPONENT(DaenaSkill0);
REGISTER_COMPONENT(DaenaSkill1);
REGISTER_COMPONENT(DaenaSkill2);
REGISTER_COMPONENT(DaenaSkill3);
REGISTER_COMPONENT(DaenaReadySkill0);
REGISTER_COMPONENT(DaenaReadySkill3);

const Daena::Skin& Daena::SkinIds() const {
    using namespace BulletIdConstants;
    using namespace SkillHeroIdConstants;
    using namespace EffectIdConstants;
    // SkinId is the index into these rows, so their order must follow the skin numbers.
    static constexpr Skin skins[] = {
        {DaenaBullet, DaenaSkill, DaenaActiveExplode, MAGE_STACK_MARK_EFFECT},
        {DaenaBulletNorthWarden, DaenaSkillNorthWarden, DaenaActiveExplodeNorthWarden,
         MAGE_STACK_MARK_EFFECT_NORTH_WARDEN},
        {DaenaBulletDragonSlayer, DaenaSkillDragonSlayer, DaenaActiveExplodeDragonSlayer,
         MAGE_STACK_MARK_EFFECT_DRAGON_SLAYER},
        {DaenaBulletNorthWarden, DaenaSkillHalloween, DaenaActiveExplodeHalloween,
         MAGE_STACK_MARK_EFFECT_HALLOWEEN},
        {DaenaBulletSwimSuit, DaenaSkillSwimSuit, DaenaActiveExplodeSwimSuit,
         MAGE_STACK_MARK_EFFECT_SWIMSUIT},
    };
    // A number outside the table falls back to row 0. A negative SkinId becomes a huge size_t, so
    // the single comparison covers it too.
    const auto skin = static_cast<size_t>(SkinId());
    return skins[skin < std::size(skins) ? skin : 0];
}

std::string_view Daena::GetAnimationName(AnimationType type) {
    return type == AnimationType::MELEE_ATTACK ? EitherOf(ATTACK_MELEE1_NAME, ATTACK_MELEE2_NAME)
                                               : BaseHero::GetAnimationName(type);
}

void Daena::HeroAttack() {
    // Remembers whom the shot was meant for when it began, so a change of target before
    // AttackRange runs does not send the arrow elsewhere.
    if (attackModule->AttackTypeUnit == AttackType::RANGED) targetRange = target;
    BaseHero::HeroAttack();
}

void Daena::AttackRange() {
    // Emptying targetRange while reading it gives one arrow per attack: a second call before the
    // next HeroAttack finds nobody and shoots nothing.
    if (BaseUnit* victim = std::exchange(targetRange, LifeRef<BaseUnit>()).Get()) SetAttackRange(victim, 0);
}

// Zero or negative damage means a fresh roll of the usual ranged damage, held at 0 or above; a
// positive value is used as given. AttackRange and the first arrow of a volley pass 0 for this
// reason.
void Daena::SetAttackRange(BaseUnit* victim, float damage) {
    LaunchBullet(SkinIds().arrow, {.damage = damage > 0 ? damage : std::max(GetRandomRangedDamage(), 0.0f),
                                   .shooter = this,
                                   .from = FirePoint(),
                                   .target = victim,
                                   .time = 0.4f,
                                   .onFinish = {this, &Daena::HandleOnFlyFinish}});
}

// ---- frost ----

void DaenaSkill0::Describe(Type<DaenaSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("audioClip", &DaenaSkill0::audioClip);
    t.Field("audioImpactClip", &DaenaSkill0::audioImpactClip);
}

void DaenaSkill0::SetData(int level) {
    BaseSkillHero::SetData(level);
    if (!IsReady) return;
    damage = Param("damage");
    region = Param("region");
    bonus_attack_percent = Percent("bonus_attack_percent");
    slow_percent = Percent("slow_percent");
    slow_time = Param("slow_time");
}

// Starts the animation and the cooldown at once, while the arrow itself waits for Release a second
// later. The kill count and both flags are cleared here, so each cast counts its own kills.
void DaenaSkill0::PlaySkill(Vec2 position, const std::vector<BaseUnit*>& targets) {
    BaseSkillHero::PlaySkill(position, targets);
    const std::string_view animation = myHero->GetAnimationName(AnimationType::SKILL0);
    myHero->SetTriggerAnim(animation, false, IDLE_NAME);
    // The bow is bent for a while before the arrow leaves.
    InvokeProxy::Iinvoke().Invoke(this, &DaenaSkill0::Release, 1);
    StartEndSkillCoroutine(myHero->GetDurationAnim(animation), true);
    StartCooldown();
    numberKill = 0;
    isCalculateCooldown = isDeal = false;
    myHero->PlaySkillSound(0);
    SoundManager::Instance().PlaySound(audioClip);
}

void DaenaSkill0::Release() {
    const auto* daena = dynamic_cast<const Daena*>(myHero.Get());
    // He may have died during the second of waiting, and then no arrow leaves although the
    // cooldown has already begun.
    if (!daena || daena->isDead || !SkillHeroSpawner::Instance()) return;
    BaseSkillHero* made = SkillHeroSpawner::Instance()->GetSkill(daena->SkinIds().skill);
    auto* arrow = dynamic_cast<DaenaReadySkill0*>(made);
    if (!arrow) return SkillHeroSpawner::Instance()->PushSkill(made);
    arrow->myHero = myHero;
    DaenaReadySkill0::Shot shot;
    shot.from = daena->FirePoint();
    shot.to = SkillPosition;
    shot.timeFly = 0.75f;
    // The bonus is a part of his highest ranged damage, not of a roll: damage 100, maxRangedDamage
    // 40 and a bonus of 0.5 give 120.
    shot.damage = damage + daena->maxRangedDamage * bonus_attack_percent;
    shot.region = region;
    shot.onDealDamage = {this, &DaenaSkill0::HandleOnDealDamage};
    arrow->Launch(std::move(shot));
    isDeal = false;
}

// Runs once for each unit hit, or once with null when the burst met nobody. The damage has been
// dealt by then, so a dead unit here counts as a kill, and the living are slowed.
void DaenaSkill0::HandleOnDealDamage(BaseUnit* unit) {
    if (unit && unit->IsDead()) {
        ++numberKill;
        // The first kill starts one timer and later kills just add to numberKill. The burst stays
        // open for the same 0.1 seconds, so a crowd killed together is paid for in one
        // ReduceCooldown: three kills pass 3.
        if (!std::exchange(isCalculateCooldown, true))
            InvokeProxy::Iinvoke().Invoke(this, &DaenaSkill0::HandleKills, 0.1f);
    } else {
        Steps::Slow(unit, slow_percent * 100, slow_time);
    }
    // The explosion and its sound belong to the burst, not to each victim, so they come with the
    // first report and the rest stop here.
    if (std::exchange(isDeal, true)) return;
    const auto* daena = dynamic_cast<const Daena*>(myHero.Get());
    Steps::Show(daena->SkinIds().explosion, SkillPosition, 2);
    SoundManager::Instance().PlaySound(audioImpactClip);
}

// A second off the wait for each of them.
void DaenaSkill0::HandleKills() {
    ReduceCooldown(cooldown(), static_cast<float>(std::exchange(numberKill, 0)));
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

// Prepares an arrow that may have flown before, so the flags, layer, radius and renderer are all
// set again. It is placed and turned before SetActive, so that it does not show up where it last
// lay.
void DaenaReadySkill0::Launch(Shot given) {
    shot = std::move(given);
    isTrigger = false;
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
    // After Open the arrow stays where it fell, and this check keeps Open from running again on
    // the next frame.
    if (!flying) return;
    flight.Advance(TimeManager::GetDeltaTime());
    Object().SetWorldPosition(flight.Position());
    Object().SetRotation(flight.Angle());
    if (flight.IsOver()) Open();
}

// Turns the flying arrow into a burst. OnEnter does not look at flying, so the change of layer is
// what separates flight from burst: ENEMY_ONLY from here until Close puts DEFAULT back 0.1 seconds
// later. Hide follows after another 0.4.
void DaenaReadySkill0::Open() {
    flying = false;
    Object().layer = LayerConstants::ENEMY_ONLY;
    if (myRender) myRender->SetEnabled(false);
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
    InvokeProxy::Iinvoke().Invoke(this, &DaenaReadySkill0::Close, 0.1f);
}

void DaenaReadySkill0::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || unit->IsDead() || !myHero) return;
    isTrigger = true;
    // Damage must come before the callback, because DaenaSkill0 tells a kill from a slow by
    // whether the unit is dead when it is told.
    myHero->EventAttack({shot.damage, DamageType::PHYSICS, AttackType::AOE, myHero.Get(), unit});
    shot.onDealDamage(unit);
}

void DaenaReadySkill0::Close() {
    Object().layer = LayerConstants::DEFAULT;
    // With nobody hit the callback has not run yet, so it is called once with null to bring the
    // explosion and the sound.
    if (!isTrigger) shot.onDealDamage(nullptr);
    InvokeProxy::Iinvoke().Invoke(this, &DaenaReadySkill0::Hide, 0.4f);
}

void DaenaReadySkill3::OnWake() {
    if (auto* area = Get<CircleArea>()) area->entered += {this, &DaenaReadySkill3::OnEnter};
}

// The list is emptied before the object goes active, so enemies met on activation land in the new
// list and are not wiped.
void DaenaReadySkill3::Init() {
    list.clear();
    Object().layer = LayerConstants::ENEMY_ONLY;
    Object().SetActive(true);
}

void DaenaReadySkill3::OnEnter(const Contact& contact) {
    if (auto* enemy = dynamic_cast<BaseEnemy*>(UnitOf(contact))) list.push_back(enemy);
}

// ---- volleys ----

void DaenaSkill1::SetData(int level) {
    BaseSkillHero::SetData(level);
    stackCurrent = 0;
    if (!IsReady) return;
    stack = Param("stack");
    arrow_number = Param("arrow_number");
    attack_percent = Percent("attack_percent");
}

// Counts a shot at its animation event rather than at its start, and not while he is silenced. The
// volley is let go by its own clip's event, so it adds nothing to the count.
void DaenaSkill1::HandleTriggerEvent(std::string_view name) {
    if (name == ATTACK_RANGE_NAME && !myHero->isSilent) ++stackCurrent;
    if (name == SKILL_PASSIVE1_NAME && !myHero->isDead) Volley();
}

bool DaenaSkill1::CheckCondition() {
    // The volley takes the place of the last shot in the row: with a stack of 4, three counted
    // shots are enough and the fourth attack is the volley.
    return BaseSkillHero::CheckCondition() && static_cast<float>(stackCurrent) >= stack - 1 &&
           myHero->attackModule->AttackTypeUnit == AttackType::RANGED;
}

void DaenaSkill1::PlaySkill() {
    BaseSkillHero::PlaySkill();
    myHero->SetTriggerAnim(SKILL_PASSIVE_NAME, false, IDLE_NAME);
    stackCurrent = 0;
}

// Gives each enemy in sight one arrow, and sends the arrows left over to his current target. With
// three arrows and two enemies in sight, the third goes to the target, or is dropped if that one
// is dead or gone.
void DaenaSkill1::Volley() {
    const std::vector<BaseUnit*> seen = myHero->GetEnemiesInSights();
    BaseUnit* spare = myHero->target && !myHero->target->IsDead() ? myHero->target.Get() : nullptr;
    for (int i = 0; i < static_cast<int>(arrow_number); ++i) {
        const auto place = static_cast<size_t>(i);
        BaseUnit* victim = place < seen.size() ? seen[place] : spare;
        if (victim) Start(IEShoot(victim, i));
    }
}

// Arrows leave 0.1 seconds apart. The victim is held by LifeRef since it may be gone after the
// wait, and the hero is checked again too. The first arrow rolls normal damage; the others deal a
// set part of his maximum.
Routine DaenaSkill1::IEShoot(LifeRef<BaseUnit> victim, int index) {
    co_await Seconds(0.1f * static_cast<float>(index));
    auto* daena = dynamic_cast<Daena*>(myHero.Get());
    if (daena && victim && !daena->isDead)
        daena->SetAttackRange(victim.Get(), index == 0 ? 0 : daena->maxRangedDamage * attack_percent);
}

// ---- marks ----

void DaenaSkill2::SetData(int level) {
    BaseSkillHero::SetData(level);
    if (!IsReady) return;
    stack = Param("stack");
    slowPercent = Percent("slow_percent");
    slowTime = Param("slow_time");
    reduce_armor_percent = Percent("reduce_armor_percent");
    reduce_resistance_percent = Percent("reduce_resistance_percent");
    reduce_time = Param("reduce_time");
    // SetData can run again at a new level. Taking the handler off before adding it keeps one hit
    // from being counted twice.
    myHero->OnDealDamage -= {this, &DaenaSkill2::HandleTriggerSkill};
    myHero->OnDealDamage += {this, &DaenaSkill2::HandleTriggerSkill};
}

// Takes ranged hits alone, so the burst of DaenaSkill0, which strikes as AOE, lays no marks. A
// mark that still accepts stacks grows; otherwise a new one is laid.
void DaenaSkill2::HandleTriggerSkill(const Hit& hit) {
    if (hit.attackType != AttackType::RANGED || myHero->isSilent || !hit.target || hit.target->IsDead())
        return;
    const int markEffectId = dynamic_cast<const Daena&>(*myHero).SkinIds().mark;
    if (auto* mark = dynamic_cast<StackMarkEffect*>(hit.target->GetEffect(markEffectId));
        mark && mark->isAcceptable) {
        mark->SetIncreaseStack();
        // Asked again because the stack just added may have been the last one, and a mark that
        // takes no more is not prolonged.
        if (mark->isAcceptable) mark->SetIncreaseTimeExpire(slowTime);
        return;
    }
    Lay<StackMarkEffect>(markEffectId, hit.target, [&](StackMarkEffect& mark) {
        mark.SetStackMarkData(0, static_cast<int>(stack), {this, &DaenaSkill2::HandleOnIncreaseStack});
        mark.SetTime(slowTime);
        mark.SetAlpha(0);
    });
}

void DaenaSkill2::HandleOnIncreaseStack(StackMarkEffect* mark) {
    // Each stack adds a quarter of the opacity: one gives 0.25, two 0.5, and four or more show it
    // fully.
    mark->SetAlpha(Clamp01(0.25f * static_cast<float>(mark->StackCurrent())));
    if (!mark->IsMaxStack()) return;
    BaseUnit* victim = mark->target.Get();
    if (victim && !victim->IsDead()) {
        Steps::Slow(victim, slowPercent * 100, slowTime);
        Steps::LowerByPart(victim, StatType::ARMOR, reduce_armor_percent, reduce_time, {.by = myHero.Get()});
        Steps::LowerByPart(victim, StatType::RESISTANCE, reduce_resistance_percent, reduce_time,
                           {.by = myHero.Get()});
        myHero->PlaySkillSound(2);
    }
    // The full mark stays 0.667 seconds longer before it is removed, even if the victim has died.
    // IERemove holds it by LifeRef, as it may vanish sooner by itself.
    Start(IERemove(mark));
}

Routine DaenaSkill2::IERemove(LifeRef<StackMarkEffect> mark) {
    co_await Seconds(0.667f);
    if (mark) mark->OnGetRemove();
}

// ---- haste ----

void DaenaSkill3::SetData(int level) {
    BaseSkillHero::SetData(level);
    currentStack = 0;
    if (!IsReady) return;
    stack = Param("stack");
    increase_attack_speed_percent = Percent("increase_attack_speed_percent");
    myHero->OnHeroBeginAttackNormal -= {this, &DaenaSkill3::HandleOnHeroBeginAttack};
    myHero->OnHeroBeginAttackNormal += {this, &DaenaSkill3::HandleOnHeroBeginAttack};
    myHero->OnGetKilled -= {this, &DaenaSkill3::HandleOnGetKilled};
    myHero->OnGetKilled += {this, &DaenaSkill3::HandleOnGetKilled};
}

// Each normal attack adds one step until the stack is full. With 0.1 a step, the third attack sets
// the raise to 0.3 in all.
void DaenaSkill3::HandleOnHeroBeginAttack() {
    if (static_cast<float>(currentStack) >= stack || myHero->isSilent) return;
    ++currentStack;
    // The whole of it: a new one takes the place of the last.
    const float part = increase_attack_speed_percent * static_cast<float>(currentStack);
    Steps::RaiseByPart(myHero.Get(), StatType::ATTACK_SPEED, part, UNCONTROL_LIFETIME,
                       {.kind = EFFECT_TYPE::DAENA_SKILL});
}
