/*
 * Runs the goddess of night: instant bolts from head or hand, a marked execution, a draining zone,
 * totems and a strength that grows with fallen heroes. Her skills choose or prepare in PlaySkill
 * or OnHit and leave the rest to timers, routines and range events. The zone lays an effect on
 * those inside, and that effect drains through her own attack event. The totem skill puts the
 * curse numbers into the shared NyxCurses and clears them when it is destroyed. Units are held in
 * life references across waits and tested before use.
 */
#include "battle/enemies/gods/nyx_god.h"

#include "battle/effects/signature/curse_effect.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/units/range_detectors.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(NyxFx);
REGISTER_COMPONENT(NyxGod);
REGISTER_COMPONENT(NyxGodSkill0);
REGISTER_COMPONENT(NyxDarknessEffect);
REGISTER_COMPONENT(NyxGodSkill1);
REGISTER_COMPONENT(Totem);
REGISTER_COMPONENT(NyxGodSkill2);
REGISTER_COMPONENT(NyxGodSkill3);

// ---- her bolts ----

void NyxFx::Describe(Type<NyxFx>& t) {
    t.Base<Component>();
    t.Field("_posTargetAtkOnBody", &NyxFx::_posTargetAtkOnBody);
    t.Field("_posTargetAtkOnEnemy", &NyxFx::_posTargetAtkOnEnemy);
}

void NyxFx::SetAnimFx(Vec2 origin, Vec2 targetPoint) {
    _posTargetAtkOnBody->SetWorldPosition(origin);
    _posTargetAtkOnEnemy->SetWorldPosition(targetPoint);
    // Both ends are placed before the object is shown, so the bolt does not appear at its former
    // place.
    Object().SetActive(true);
    TimerService::Instance().Invoke(this, &NyxFx::Hide, 0.25f);
}

void NyxGod::Describe(Type<NyxGod>& t) {
    t.Base<BaseRangedGod>();
    t.Field("_posHeadRangedAttack", &NyxGod::_posHeadRangedAttack);
    t.Field("_posHandRangedAttack", &NyxGod::_posHandRangedAttack);
    t.Field("_nyxFx", &NyxGod::_nyxFx);
}

std::string_view NyxGod::ChooseClip(AnimationType type) {
    using enum TypeRangeAttackNyxGod;
    const std::string_view name = BaseRangedGod::ChooseClip(type);
    // The clip decides where the bolt starts and how it sounds. AttackRange and PlayAttackSound
    // read this value later, so it has to be set when the clip is chosen.
    if (type == AnimationType::MELEE_ATTACK || type == AnimationType::RANGE_ATTACK)
        _typeRangeAttack = name == clipNames.NameRangeAttack(0) ? Head : LeftHand;
    return name;
}

void NyxGod::AttackRange() {
    if (!shotTarget) return;
    const bool isHead = _typeRangeAttack == TypeRangeAttackNyxGod::Head;
    _nyxFx->SetAnimFx(PointBesideBody(isHead ? _posHeadRangedAttack : _posHandRangedAttack),
                      shotTarget->EffectPoint());
    // The stretched bolt is just a picture; the damage is dealt here without any flight.
    EventAttack({RollDamage(), DamageType::PHYSICAL, AttackType::RANGED, this, shotTarget.Get()});
}

void NyxGod::PlayAttackSound() {
    // The enum value is the index, so the sounds must lie in its order: head first, left hand
    // second.
    SoundManager::Instance().PlaySound(AttackSound.Audios.at(static_cast<size_t>(_typeRangeAttack)));
}

// ---- lights out ----

void NyxGodSkill0::Describe(Type<NyxGodSkill0>& t) {
    t.Base<GodSkill>();
    t.Field("capEffect", &NyxGodSkill0::capEffect);
}

void NyxGodSkill0::ChooseVictims() {
    _listVictims.clear();
    for (BaseHero* hero : HeroSpawner::Instance()->LivingHeroes()) _listVictims.push_back(hero);
    SoldierSpawner::Instance()->Object().ForEach<Soldier>([this](Soldier& soldier) {
        if (!soldier.IsDead()) _listVictims.push_back(&soldier);
    });
    // The negated health sorts the healthiest to the front. The sort is stable and heroes were
    // added first, so at equal health a hero comes before a soldier.
    std::ranges::stable_sort(_listVictims, {}, [](const auto& unit) { return -unit->health; });
    // A fractional count is rounded up and at least one is taken: 2.4 gives 3, and 0 gives 1.
    const auto most = static_cast<size_t>(std::max(std::ceil(victims), 1.0f));
    if (_listVictims.size() > most) _listVictims.resize(most);
}

void NyxGodSkill0::PlaySkill() {
    ChooseVictims();
    GodSkill::PlaySkill();
    HoldCaster(3);
    // The marks are asked for twice the cast's duration, so they do not run out before the hit;
    // InflictDamage takes them off.
    for (const LifeRef<BaseUnit>& victim : _listVictims)
        Announce(Lay(EffectIdConstants::NYX_GOD_EXECUTION_MARK, victim.Get(), 2 * GetDurationSkill()).Get());
}

void NyxGodSkill0::OnHit() {
    // The list is emptied as it is read, and whoever has died since the marking is passed over.
    for (const LifeRef<BaseUnit>& victim : std::exchange(_listVictims, {}))
        if (victim && !victim->IsDead()) InflictDamage(victim.Get());
}

void NyxGodSkill0::InflictDamage(BaseUnit* victim) {
    victim->RemoveAllEffect(EffectIdConstants::NYX_GOD_EXECUTION_MARK);
    SkillKit::Show(capEffect, victim->Position());
    enemy->EventAttack({damage, DamageType::KO, AttackType::AOE, enemy.Get(), victim});
}

// ---- the darkness ----

void NyxDarknessEffect::InitEffect(BaseUnit* unit, float timeLive) {
    target = unit;
    liveTime = timeLive;
    Init();
    if (isAttached) Start(DrainEachSecond());
}

void NyxDarknessEffect::Begin() {
    _effectReduceAtk =
        SkillKit::LowerByPart(target.Get(), StatType::DAMAGE, _dataSkill.RatioReduceAtk, liveTime,
                              {.by = _dataSkill.Attacker.Get(), .kind = EFFECT_TYPE::REDUCE_DAMAGE});
}

void NyxDarknessEffect::End() {
    // The cut was given the whole liveTime, so it has to be ended by hand when the darkness goes
    // sooner.
    if (_effectReduceAtk) _effectReduceAtk->Expire();
}

Routine NyxDarknessEffect::DrainEachSecond() {
    // The first drain comes at once: 2.5 seconds give three, at 0, 1 and 2. Losing the effect or
    // the target stops the loop at its next turn.
    for (float left = liveTime; left > 0 && isAttached && target; --left) {
        BaseUnit* nyx = _dataSkill.Attacker.Get();
        nyx->EventAttack(
            {_dataSkill.DamagePerSecond, DamageType::DIRECT, AttackType::AOE, nyx, target.Get()});
        co_await Seconds(1);
    }
}

void NyxGodSkill1::Describe(Type<NyxGodSkill1>& t) {
    t.Base<GodSkill>();
    t.Field("_idEffect", &NyxGodSkill1::_idEffect);
    t.Field("groundEffect", &NyxGodSkill1::groundEffect);
}

void NyxGodSkill1::OnHit() {
    // The end time is set before the zone opens, since Darken reads it and may be called for those
    // already inside.
    _timeEndSkill = World::Instance().GameTime() + darkTime;
    zone.Open({enemy->Position(), Reach(), LayerConstants::ALLY_ONLY, darkTime}, enemy.Get(),
              {this, &NyxGodSkill1::Darken});
    SkillKit::Show(groundEffect, enemy->Position(), darkTime, Reach());
    HoldCaster(GetDurationSkill());
}

void NyxGodSkill1::Darken(BaseUnit* unit) {
    // Whoever enters late gets what remains: in a darkness of 6 seconds, entering after 4 gives an
    // effect of 2. At zero or below none is laid.
    const auto left = static_cast<float>(_timeEndSkill - World::Instance().GameTime());
    if (left <= 0) return;
    zone.AddGivenEffect(Lay<NyxDarknessEffect>(_idEffect, unit, [&](auto& dark) {
        dark._dataSkill = {damage, weakness, enemy.Get()};
        dark.InitEffect(unit, left);
    }));
}

// ---- the totems ----

void Totem::RiseAt(Vec2 place) {
    SetPosition(place);
    isHunting = false;
    PrepareHunting();
    // It stays immortal for exactly the length of the rising clip; WakeUp then lifts that and
    // starts the hunt.
    SetImmortal(true);
    const std::string& rising = clipNames.NameSpecialAnim(0);
    PlayAttack(rising);
    TimerService::Instance().Invoke(this, &Totem::WakeUp, GetAnimationLength(rising));
}

void Totem::WakeUp() {
    SetImmortal(false);
    StartHunting();
}

std::string_view Totem::ChooseClip(AnimationType type) {
    // The constructor clears its melee clips, so a melee attack has to borrow a ranged one. As it
    // does not walk, moving shows the idle clip.
    if (type == AnimationType::MELEE_ATTACK) type = AnimationType::RANGE_ATTACK;
    return BaseRangedEnemy::ChooseClip(type == AnimationType::MOVE ? AnimationType::IDLE : type);
}

// It cannot follow anybody: so it takes the first whom it can reach, and else keeps looking.
void Totem::ChooseNextTarget() {
    for (const LifeRef<BaseUnit>& seen : enemiesInSight) {
        // The range test takes no argument and looks at the stored target, so each candidate is
        // stored before it is tested.
        target = seen;
        if (seen && seen->IsValidTarget() && IsInShootingRange()) return SetState(AI_STATE::ATTACK);
    }
    target = nullptr;
    // This state means looking around here: UpdateMoveState is empty, so nothing moves it.
    AIState = AI_STATE::MOVE;
}

void Totem::OnEnemyGetOutRange(BaseUnit* unit) {
    // References to units that are gone are swept out along with the one who leaves.
    std::erase_if(enemiesInSight, [unit](const auto& seen) { return !seen || seen == unit; });
}

void Totem::HuntAndWalk() {
    if (canAttack && readyToAttack) ChooseNextTarget();
}

void Totem::PrepareTaunt(BaseUnit* hero, float) {
    // A taunt is ignored by a dead totem, and by one that already has that hero as its target
    // within striking range.
    if (IsDead() || (target == hero && IsInStrikingRange())) return;
    readyToAttack = canAttack = false;
    isTaunted = true;
    target = nullptr;
    // The taunt position is its own place, so the taunt does not draw it away.
    _posTaunt = Position();
}

void NyxGodSkill2::Describe(Type<NyxGodSkill2>& t) {
    t.Base<GodSkill>();
    t.Field("riseEffect", &NyxGodSkill2::riseEffect);
}

void NyxGodSkill2::ReadRow(const SkillData& dataSkill) {
    GodSkill::ReadRow(dataSkill);
    // Her totems' curses work from these shared numbers, handed over once the base has read the
    // row.
    NyxCurses::Instance().SetData(curseChance, cursesToSilence, silenceTime, cursesToDeath, curseTime);
    EnemySpawner::Instance()->PreLoadEnemy(EnemyIdConstants::TOTEM);
}

void NyxGodSkill2::SummonTotem() {
    const std::vector<SceneObject*> patches = World::Instance().FindTagged("totem");
    // Entry i belongs to patch i, so this relies on FindTagged keeping its order between casts.
    // Resizing keeps the totems already listed.
    _listTotems.resize(patches.size());
    for (size_t i = 0; i < patches.size(); ++i) {
        LifeRef<Totem>& totem = _listTotems[i];
        if (totem && !totem->IsDead()) continue;
        totem = dynamic_cast<Totem*>(EnemySpawner::Instance()->TakeEnemy(EnemyIdConstants::TOTEM));
        // When no totem can be had the entry stays null, and a later cast tries that patch again.
        if (!totem) return;
        totem->RiseAt(patches[i]->WorldPosition());
        SkillKit::Show(riseEffect, totem->Position());
        return;
    }
}

// NyxCurses outlives this skill, so what it holds must be cleared here.
void NyxGodSkill2::OnDestroy() { NyxCurses::Instance().Clear(); }

// ---- her harvest ----

void NyxGodSkill3::Describe(Type<NyxGodSkill3>& t) {
    t.Base<GodPassiveSkill>();
    t.Field("rangeCircle", &NyxGodSkill3::rangeCircle);
    t.Field("soulEffect", &NyxGodSkill3::soulEffect);
}

NyxGodSkill3::NyxGodSkill3()
    : GodPassiveSkill({EFFECT_TYPE::STUN, EFFECT_TYPE::SILENT, EFFECT_TYPE::BURN, EFFECT_TYPE::IGNITE}) {}

void NyxGodSkill3::OnWake() {
    GodPassiveSkill::OnWake();
    rangeCircle->UnitInRange += {this, &NyxGodSkill3::ListenToVictim};
    rangeCircle->UnitOutRange += {this, &NyxGodSkill3::StopListeningToVictim};
}

void NyxGodSkill3::ReadRow(const SkillData& dataSkill) {
    GodPassiveSkill::ReadRow(dataSkill);
    rangeCircle->SetRange(radius);
}

void NyxGodSkill3::ListenToVictim(BaseUnit* unit) {
    // Removing the handler first keeps it single when the same unit is reported twice; otherwise
    // one death would count double.
    StopListeningToVictim(unit);
    if (dynamic_cast<BaseHero*>(unit)) unit->OnGetKilled += {this, &NyxGodSkill3::HandleHeroDeath};
}

void NyxGodSkill3::StopListeningToVictim(BaseUnit* unit) {
    unit->OnGetKilled -= {this, &NyxGodSkill3::HandleHeroDeath};
}

void NyxGodSkill3::HandleHeroDeath(const Hit& hit) {
    // With furtherHeroes at 2 and strength 0.1, three deaths raise her damage by 0.1, 0.2 and 0.3,
    // and a fourth is ignored until the count is forgotten.
    if (_countStack > furtherHeroes) return;
    const float gain = strength * static_cast<float>(++_countStack);
    const auto stronger =
        SkillKit::RaiseByPart(enemy.Get(), StatType::DAMAGE, gain, strongTime, {.by = hit.attacker});
    SkillKit::Adorn(signEffect, stronger.Get(), _countStack);
    SkillKit::Show(soulEffect, hit.target->Position());
    // Forgetting resets just the count; a raise already given runs for its own strongTime.
    TimerService::Instance().Invoke(this, &NyxGodSkill3::ForgetStack, untilForgotten);
}
