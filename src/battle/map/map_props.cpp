/*
 * Brings a map's props to life: gates that open with a wave, decorations that play by chance,
 * plants the player can tap, and areas that harm or hide the units inside. Much of it runs on
 * TimerService, where a method sets the timer for its own next turn, and on NewWaveStarted, which
 * wakes the plants and opens the side gate. A tap spends a plant's readiness, and a cooldown timer
 * starts its growth again. Areas follow units by their enter and exit contacts.
 */
#include "battle/map/map_props.h"

#include "battle/bullets/zones.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/powers/god_zones.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/loaders/environment_data_loader.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "data/records/maps.h"
#include "engine/animation/sprite_animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/effects.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SideGateController);
REGISTER_COMPONENT(EnvironmentAnimation);
REGISTER_COMPONENT(FrozenFlower);
REGISTER_COMPONENT(BurstingPlant);
REGISTER_COMPONENT(IgniteArea);
REGISTER_COMPONENT(ToxicArea);
REGISTER_COMPONENT(IndoorArea);
REGISTER_COMPONENT(RandomEffect);
REGISTER_COMPONENT(Twinkling);
REGISTER_COMPONENT(Sheep);

static TimerService& Timers() { return TimerService::Instance(); }

// Depth is a tenth of the height: at y 5 it is 0.5, at y -5 it is -0.5, so higher props lie
// further back.
static void StandInOrder(Component& prop) { prop.Object().SetDepth(prop.Object().WorldPosition().y / 10); }

// ---- side gate ----

void SideGateController::Describe(Type<SideGateController>& t) {
    t.Base<Component>();
    t.Field("gateAnimator", &SideGateController::gateAnimator);
    t.Field("soundOpenGate", &SideGateController::soundOpenGate);
}

void SideGateController::OnStart() {
    // Without map events the trigger is 0, so only a wave numbered 0 would open the gate.
    waveTrigger = !BattleMode::Current().hasMapEvents
                      ? 0
                      : GetWaveTriggerSideGate(ChosenBattle::selectedMapId, ChosenBattle::selectedDifficulty);
    EventManager::NewWaveStarted += {this, &SideGateController::HandleNewWaveStarted};
    if (gateAnimator) gateAnimator->Play(Anim::EFFECT_CLOSE);
}

void SideGateController::OnDestroy() {
    EventManager::NewWaveStarted -= {this, &SideGateController::HandleNewWaveStarted};
}

void SideGateController::HandleNewWaveStarted(int wave) {
    if (wave != waveTrigger) return;
    SoundManager::Instance().PlaySound(soundOpenGate);
    if (gateAnimator) gateAnimator->Play(Anim::EFFECT_OPEN);
}

// ---- decorations: their dice are not the battle's ----

void EnvironmentAnimation::Describe(Type<EnvironmentAnimation>& t) {
    t.Base<Component>();
    t.Field("myAnimSkeleton", &EnvironmentAnimation::myAnimSkeleton);
    t.Field("animations", &EnvironmentAnimation::animations);
    t.Field("timeRandom", &EnvironmentAnimation::timeRandom);
    t.Field("sound", &EnvironmentAnimation::sound);
}

void EnvironmentAnimation::OnStart() {
    if (!animations.empty()) Wait();
}

void EnvironmentAnimation::OnClickBtn() {
    SoundManager::Instance().PlaySound(sound);
    Play();
}

void EnvironmentAnimation::Wait() {
    // With timeRandom at 0 or below nothing plays by itself, only on a click.
    if (timeRandom > 0)
        Timers().Invoke(this, &EnvironmentAnimation::Play, RandomUtils::RangeFloat(0, timeRandom, otherDice));
}

void EnvironmentAnimation::Play() {
    if (!animations.empty()) myAnimSkeleton->Play(RandomUtils::Random(animations, otherDice));
    Wait();
}

void RandomEffect::Describe(Type<RandomEffect>& t) {
    t.Base<Component>();
    t.Field("_effectRoot", &RandomEffect::_effectRoot);
    t.Field("_duration", &RandomEffect::_duration);
    t.Field("_minEffects", &RandomEffect::_minEffects);
    t.Field("_maxEffects", &RandomEffect::_maxEffects);
    t.Field("_delayShowEffects", &RandomEffect::_delayShowEffects);
    t.Field("_delayShowEffectsRange", &RandomEffect::_delayShowEffectsRange);
    t.Field("_delay2Effect", &RandomEffect::_delay2Effect);
    t.Field("_delay2EffectRange", &RandomEffect::_delay2EffectRange);
}

void RandomEffect::ShowEffects() {
    const int count = _effectRoot->ChildCount();
    // Capped by the children there are, so that no more are drawn than exist.
    const int shown = std::min(RandomUtils::Range(_minEffects, _maxEffects + 1, otherDice), count);
    std::vector<int> chosen = RandomUtils::GetRandomIndex(shown, count, otherDice);
    // Sorted, so that the chosen ones appear in the order of the children and not of the draw.
    std::sort(chosen.begin(), chosen.end());
    for (int i = 0; i < count; ++i) _effectRoot->Child(i).SetActive(false);
    float time = 0;
    for (int i : chosen) {
        // The delays add up: with 0.5 and no spread, three effects come at 0.5, 1 and 1.5. With
        // _delayShowEffects 1 and _duration 2 the next round then starts at 4.5.
        time += _delay2Effect + RandomUtils::RangeFloat(-_delay2EffectRange, _delay2EffectRange, otherDice);
        Start(ShowAfter(&_effectRoot->Child(i), time));
    }
    time += _delayShowEffects + _duration +
            RandomUtils::RangeFloat(-_delayShowEffectsRange, _delayShowEffectsRange, otherDice);
    // The spreads can push the sum to 0 or below; the least delay of 0.1 keeps the rounds apart.
    Timers().Invoke(this, &RandomEffect::ShowEffects, std::max(time, 0.1f));
}

Routine RandomEffect::ShowAfter(Ref<SceneObject> effect, float delay) {
    co_await Seconds(delay);
    // The child may have been destroyed during the wait.
    if (effect) effect->SetActive(true);
}

void Twinkling::Describe(Type<Twinkling>& t) {
    t.Base<Component>();
    t.Field("_delayStart", &Twinkling::_delayStart);
    t.Field("_minAlpha", &Twinkling::_minAlpha);
    t.Field("_maxAlpha", &Twinkling::_maxAlpha);
    t.Field("_alphaRange", &Twinkling::_alphaRange);
    t.Field("_holdDuration", &Twinkling::_holdDuration);
    t.Field("_holdDurationRange", &Twinkling::_holdDurationRange);
    t.Field("_durationTransfer", &Twinkling::_durationTransfer);
    t.Field("_durationTransferRange", &Twinkling::_durationTransferRange);
    t.Field("_target", &Twinkling::_target);
}

void Twinkling::OnStart() {
    if (!_target) _target = Get<SpriteRenderer>();
    if (_target) Start(Twinkle());
}

// At least 0.05, even if the spread reaches below: 0.1 with a range of 0.2 draws from -0.1 to 0.3.
// This keeps a real pause in each turn of Twinkle.
static float RandomNear(float middle, float range) {
    return std::max(RandomUtils::RangeFloat(middle - range, middle + range, otherDice), 0.05f);
}

Routine Twinkling::Twinkle() {
    co_await Seconds(_delayStart);
    for (bool isLow = true;; isLow = !isLow) {
        // Swings between a low value from _minAlpha upwards and a high one from _maxAlpha
        // downwards, starting low.
        const float alpha = isLow ? RandomUtils::RangeFloat(_minAlpha, _minAlpha + _alphaRange, otherDice)
                                  : RandomUtils::RangeFloat(_maxAlpha - _alphaRange, _maxAlpha, otherDice);
        const float way = RandomNear(_durationTransfer, _durationTransferRange);
        // The tween's callback holds its own Ref, so it does not lean on this routine's locals.
        Ref<SpriteRenderer> picture = _target;
        Tween::Value(Object(), picture->color.a, alpha, way, [picture](float a) { picture->color.a = a; });
        // Waits for the whole fade and then the hold, so that one fade ends before the next
        // begins.
        co_await Seconds(way + RandomNear(_holdDuration, _holdDurationRange));
    }
}

void Sheep::Describe(Type<Sheep>& t) {
    t.Base<Component>();
    t.Field("myAnim", &Sheep::myAnim);
    t.Field("min", &Sheep::min);
    t.Field("max", &Sheep::max);
    t.Field("sound", &Sheep::sound);
}

void Sheep::OnStart() {
    StandInOrder(*this);
    Wait();
}

void Sheep::Wait() { Timers().Invoke(this, &Sheep::Idle, RandomUtils::RangeFloat(min, max, otherDice)); }

// Sets its own next timer, with a new random delay each time; a tap leaves that timer alone.
void Sheep::Idle() {
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
    Wait();
}

void Sheep::OnTap() {
    SoundManager::Instance().PlaySound(sound);
    if (myAnim) myAnim->SetTrigger(Anim::ATTACK);
}

// ---- what the player can tap ----

void FrozenFlower::Describe(Type<FrozenFlower>& t) {
    t.Base<Component>();
    t.Field("cooldown", &FrozenFlower::cooldown);
    t.Field("timeFreeze", &FrozenFlower::timeFreeze);
    t.Field("myAnim", &FrozenFlower::myAnim);
    t.Action("Ready", &FrozenFlower::Ready);
}

void FrozenFlower::OnStart() {
    EventManager::NewWaveStarted += {this, &FrozenFlower::HandleNewWaveStarted};
    StandInOrder(*this);
}

void FrozenFlower::OnDestroy() {
    EventManager::NewWaveStarted -= {this, &FrozenFlower::HandleNewWaveStarted};
}

void FrozenFlower::HandleNewWaveStarted(int) {
    // Used here to stop listening, so only the first wave counts. It runs again when the flower is
    // destroyed, so removing the handler twice must do no harm.
    OnDestroy();
    Bloom();
}

// Only triggers the animation. isReady is not set here; Describe offers Ready as an action by
// name.
void FrozenFlower::Bloom() {
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
}

void FrozenFlower::OnTap() {
    // Reads and clears the readiness in one step, so further taps do nothing until isReady is set
    // again.
    if (!std::exchange(isReady, false)) return;
    const Vec2 place = Object().WorldPosition();
    if (myAnim) myAnim->SetTrigger(Anim::ATTACK);
    SkillKit::Show(EffectIdConstants::FROZEN_FLOWER, place);
    // Scale, place and slowTime are set before Init, so that it starts with this flower's values.
    // Without a bullet the tap is still spent and the cooldown runs.
    if (auto* nova = BulletSpawner::Instance()->TakeBullet<FrostNova>(BulletIdConstants::FROST_NOVA)) {
        nova->Object().SetScale(FROST_NOVA_SCALE);
        nova->Object().SetWorldPosition(place);
        nova->slowTime = timeFreeze;
        nova->Init();
    }
    Timers().Invoke(this, &FrozenFlower::Bloom, cooldown);
}

void BurstingPlant::Describe(Type<BurstingPlant>& t) {
    t.Base<Component>();
    t.Field("myAnim", &BurstingPlant::myAnim);
    t.Field("particle", &BurstingPlant::particle);
    t.Field("sound", &BurstingPlant::sound);
}

void BurstingPlant::OnStart() {
    EventManager::NewWaveStarted += {this, &BurstingPlant::HandleNewWaveStarted};
    StandInOrder(*this);
    HideParticles();
}

void BurstingPlant::HideParticles() { particle->Object().SetActive(false); }

void BurstingPlant::OnDestroy() {
    EventManager::NewWaveStarted -= {this, &BurstingPlant::HandleNewWaveStarted};
}

void BurstingPlant::HandleNewWaveStarted(int) {
    // As with the flower, only the first wave matters; after that the cooldown takes over.
    OnDestroy();
    Grow();
}

void BurstingPlant::Grow() {
    if (myAnim) myAnim->SetTrigger(Anim::LOOP);
    // Unlike the flower, the plant is ready as soon as the animation is triggered, and also
    // without one.
    isReady = true;
}

void BurstingPlant::OnClickBtn() {
    const BurstingPlantData& data = EnvironmentDataLoader::burstingPlantData;
    if (isReady) Init(data.damage, data.region, data.damageType, data.stunTime, Object().WorldPosition());
}

void BurstingPlant::Init(float damage, float region, DamageType damageType, float stunTime, Vec2 place) {
    // Cleared first, so that another click cannot set off a second blast before Grow.
    isReady = false;
    BulletSpawner& bullets = *BulletSpawner::Instance();
    if (myAnim) myAnim->SetTrigger(Anim::ATTACK);
    if (auto* blast = bullets.TakeBullet<DamageCircle>(BulletIdConstants::DAMAGE_CIRCLE))
        blast->Init(damage, region, damageType, AttackType::AOE, place, nullptr);
    if (stunTime > 0)
        if (auto* stun = bullets.TakeBullet<StunCircle>(BulletIdConstants::STUN_CIRCLE))
            stun->Init(region, stunTime, place, nullptr, nullptr, 0.1f);
    // By itself this ring would stay for good.
    SkillKit::Show(EffectIdConstants::YELLOW_REGION, place, 0.6f, region);
    particle->Object().SetActive(true);
    particle->Play();
    Timers().Invoke(this, &BurstingPlant::HideParticles, 2);
    SoundManager::Instance().PlaySound(sound);
    // The cooldown comes from the loader and not from the parameters, so it is the same whatever
    // values Init is given.
    Timers().Invoke(this, &BurstingPlant::Grow, EnvironmentDataLoader::burstingPlantData.cooldown);
}

// ---- ground that harms ----

void IgniteArea::Describe(Type<IgniteArea>& t) {
    t.Base<Component>();
    t.Field("LoopTime", &IgniteArea::LoopTime);
    t.Field("damageIgnitePercent", &IgniteArea::damageIgnitePercent);
    t.Field("EffectTime", &IgniteArea::EffectTime);
    t.Field("EffectId", &IgniteArea::EffectId);
}

void IgniteArea::OnStart() {
    Object().layer = LayerConstants::ALLY_AND_ENEMY;
    if (Area* area = Get<Area>()) {
        area->entered += {this, &IgniteArea::OnEnter};
        area->exited += {this, &IgniteArea::OnExit};
    }
    // The first pass comes without delay; after that, one every LoopTime.
    Timers().InvokeRepeating(this, &IgniteArea::HarmAll, 0, LoopTime);
}

void IgniteArea::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || unit->IsType(UnitType::FLY)) return;
    // Listed once only, even if several contacts come for the same unit.
    if (std::find(victim.begin(), victim.end(), LifeRef<BaseUnit>(unit)) != victim.end()) return;
    victim.push_back(unit);
    // The newcomer is harmed now and not only at the next pass; for those already under the effect
    // this renews it.
    HarmAll();
}

void IgniteArea::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit) return;
    // Leaving ends the effect at once, without waiting for EffectTime to run out.
    unit->RemoveEffect(EffectId);
    std::erase(victim, LifeRef<BaseUnit>(unit));
}

void IgniteArea::HarmAll() {
    // Clears out the dead first; the loop then goes by index and checks each unit again, so it
    // holds even if harming one changes the list.
    std::erase_if(victim, [](const LifeRef<BaseUnit>& unit) { return !unit || unit->IsDead(); });
    for (size_t i = 0; i < victim.size(); ++i) {
        if (!victim[i]) continue;
        // A unit that already has the effect gets its time renewed instead of a second dose on
        // top.
        if (DynamicEffect* effect = victim[i]->GetEffect(EffectId))
            effect->ApplyLiveTime(effect->liveTime);
        else
            Harm(*victim[i]);
    }
}

void IgniteArea::Harm(BaseUnit& unit) {
    // A share of the greatest health: 200 with 3 percent gives 6.
    SkillKit::Poison(&unit, unit.maxHealth * damageIgnitePercent / 100, EffectTime, nullptr,
                     {.effectId = EffectId});
}

void ToxicArea::Harm(BaseUnit& unit) {
    // The harm comes from the table's first row as a fixed amount, not a share of health, and also
    // slows walking and attacks. An empty table means no harm.
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::POISON_AFFECT_STAT_DATA>();
    if (rows.empty()) return;
    SkillKit::Poison(&unit, rows.front()->damagePerSecond, EffectTime, nullptr,
                     {.effectId = EffectId,
                      .slower = rows.front()->reduceMoveSpeedPercent,
                      .slowerAttacks = rows.front()->reduceAttackSpeedPercent});
}

// ---- roof ----

void IndoorArea::OnWake() {
    // It meets enemies, hidden ones too.
    Object().layer = LayerConstants::IGNORE_RAYCAST;
    if (Area* area = Get<Area>()) {
        area->entered += {this, &IndoorArea::OnEnter};
        area->exited += {this, &IndoorArea::OnExit};
    }
}

static void SetIndoors(const Contact& contact, bool isIndoors) {
    BaseUnit* unit = UnitOf(contact);
    // The dead stay hidden wherever they fall.
    if (!unit || unit->IsDead()) return;
    // Only a unit on the expected layer is moved, so one that is on a third layer keeps it.
    const int before = isIndoors ? LayerConstants::ENEMY : LayerConstants::IGNORE_RAYCAST;
    if (unit->Object().layer == before)
        unit->SetLayer(isIndoors ? LayerConstants::IGNORE_RAYCAST : LayerConstants::ENEMY);
    // Shooters lose their range detector under the roof and get it back outside, whatever their
    // layer.
    auto* shooter = dynamic_cast<BaseRangedEnemy*>(unit);
    if (shooter && shooter->myRange) shooter->myRange->SetEnabled(!isIndoors);
}

void IndoorArea::OnEnter(const Contact& contact) { SetIndoors(contact, true); }
void IndoorArea::OnExit(const Contact& contact) { SetIndoors(contact, false); }
