/*
 * Runs a healer hero: her ranged attack and four skills that work on units, towers and fallen
 * heroes around her. The skills are joined by the hero's CastSignal: skills 0, 2 and 3 announce
 * their casts there, and skill 1 counts them until its own effect is due. Shots report their hits
 * through OnShotHit, which skill 1 hears beside OnAttack. Each skill takes its numbers in
 * ReadLevel, and skills 1 to 3 also subscribe there, so nothing is counted or watched before it
 * has run.
 */
#include "battle/heroes/roster/zivado.h"

#include "battle/bullets/range_bullets.h"
#include "battle/bullets/skin_particles.h"
#include "battle/effects/signature/zivado_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/base_game_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/units/range_detectors.h"
#include "data/names/columns.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Zivado);
REGISTER_COMPONENT(CastSignal);
REGISTER_COMPONENT(ZivadoSkill0);
REGISTER_COMPONENT(ZivadoSkill1);
REGISTER_COMPONENT(ZivadoSkill2);
REGISTER_COMPONENT(ZivadoSkill3);

// PrepareAttack is asked first and so runs even while a skill keeps her busy; only the attack
// itself is held back.
void Zivado::UpdateAttack() {
    if (!PrepareAttack() || IsBusyWithSkill()) return;
    OnHeroBeginAttack();
    AttackOrCast();
}

void Zivado::Shoot(BaseUnit* victim, float damage) {
    auto* shot = BulletSpawner::Instance()->TakeBullet<BulletAttackRangeZivado>(BySkin(shotBullets));
    if (!shot) return;
    shot->Object().SetWorldPosition(FirePoint());
    // Set before Init, so the shot already knows whom to tell when it starts.
    shot->onHit = {this, &Zivado::HandleShotHit};
    shot->Init(damage, shotSpeed, shotDamageType, this, victim, SkinId());
}

// A reset drops every listener of skillCast, the counting of skill 1 included, which then stands
// still until it listens again.
void CastSignal::NotifyCast(bool resetEvent) {
    skillCast();
    if (resetEvent) Reset();
}

// The hero must carry a CastSignal; the result is dereferenced without a test.
static CastSignal& CastsOf(const Ref<BaseHero>& hero) { return *hero->Get<CastSignal>(); }

// ---- the blessing ----

void ZivadoSkill0::Describe(Type<ZivadoSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("waveEffect", &ZivadoSkill0::waveEffect);
}

void ZivadoSkill0::ReadLevel() {
    _rangeCollider = Param(Column::RANGE);
    _timeBuffAlly = Param(Column::TIME_EXPIRE);
    _ratioBuffAtk = Share(Column::BONUS_ATTACK_PERCENT);
    _ratioSlowEnemy = Share(Column::SLOW_PERCENT);
    _timeSlow = Param(Column::SLOW_TIME);
}

// Announced when the cast begins, so it counts for skill 1 even if the animation's event never
// comes.
void ZivadoSkill0::OnCastBegin() { CastsOf(myHero).NotifyCast(); }

void ZivadoSkill0::OnCastEvent() {
    SkillKit::Show(waveEffect, myHero->Position(), 0.6f, _rangeCollider);
    for (BaseUnit* unit :
         SkillKit::UnitsIn({myHero->Position(), _rangeCollider, LayerConstants::ALLY_ONLY})) {
        unit->SetImmortal(_timeBuffAlly);
        Lay<EffectBuffActiveZivado>(EffectIdConstants::ZIVADO_BUFF_ACTIVE, unit, [&](auto& blessing) {
            blessing.SetData(_timeBuffAlly, unit->Position(), unit, 1, false);
            blessing.InitEffect(GetDamageBonus(), _ratioSlowEnemy, _timeSlow, myHero->SkinId());
        });
    }
}

// An amount and not a ratio, taken from the greater of her two initial maxima, so everybody
// blessed gets the same. With a ratio of 0.2 and maxima of 50 and 80 it is 16.
float ZivadoSkill0::GetDamageBonus() const {
    return _ratioBuffAtk * std::max(myHero->maxDamageInit, myHero->maxRangedDamageInit);
}

// ---- the towers' share ----

void ZivadoSkill1::Describe(Type<ZivadoSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("_idEffectTower", &ZivadoSkill1::_idEffectTower);
}

void ZivadoSkill1::ReadLevel() {
    _maxCountSkill = static_cast<int>(Param(Column::count));
    const float step = Param(Column::HP_PER_LIFE_STEAL);
    // Reckoned once per reading of the level, so later changes of her health do not count until
    // the next one. Parts of a step count too: 5 + 1000 / 400 * 2 gives 10. A step of 0 or less is
    // replaced by 1, which avoids dividing by zero.
    _damageBonusTower = Param(Column::ATTACK_DAMAGE) +
                        myHero->maxHealth / (step > 0 ? step : 1) * Param(Column::DAMAGE_BONUS);
    _timeExpireSkill = Param(Column::TIME_EXPIRE);
    _reduceAtkPercent = Share(Column::REDUCE_ATK_PERCENT);
    _timeReduce = Param(Column::REDUCE_TIME);
    Listen(CastsOf(myHero).skillCast, &ZivadoSkill1::CountCast);
    Listen(myHero->OnAttack, &ZivadoSkill1::HandleHeroAttack);
    Listen(myHero->Get<Zivado>()->OnShotHit, &ZivadoSkill1::HandleHeroAttack);
}

// With a limit of 3 the first two casts only count; the third sets the count back to 0 and starts
// the effect. A limit of 1 or less starts it at each cast.
void ZivadoSkill1::CountCast() {
    if (++_countSkill < _maxCountSkill) return;
    _countSkill = 0;
    isActive = true;
    // A new round forgets whom she weakened before, so they can be weakened again.
    _listEnemyAffect.clear();
    TimerService::Instance().Invoke(this, &ZivadoSkill1::EndWeakening, _timeReduce);
    TimerService::Instance().Invoke(this, &ZivadoSkill1::EndBuffTower, _timeExpireSkill);
    Listen(EventManager::NewTowerBuilt, &ZivadoSkill1::HandleNewTowerBuilt);
    // Kept so that a tower built later can be given only the rest of the time.
    _startTimeBuffTower = World::Instance().GameTime();
    for (const Ref<BaseTower>& tower : TowerSpawner::Instance()->TowersStanding())
        BuffDamageTower(tower.Get(), _timeExpireSkill);
}

// Only stops the watch for new towers. The bonuses already given run out by their own time.
void ZivadoSkill1::EndBuffTower() {
    EventManager::NewTowerBuilt -= {this, &ZivadoSkill1::HandleNewTowerBuilt};
}

void ZivadoSkill1::HandleNewTowerBuilt(BaseTower* tower) {
    // A time of 0 would be for ever.
    const float left =
        _timeExpireSkill - static_cast<float>(World::Instance().GameTime() - _startTimeBuffTower);
    // With 10 seconds in all, a tower built after 4 gets 6, and so loses its bonus together with
    // the others.
    if (left > 0) BuffDamageTower(tower, left);
}

void ZivadoSkill1::BuffDamageTower(BaseTower* tower, float timeExpire) {
    const auto buff = SkillKit::Raise(tower, StatType::DAMAGE, _damageBonusTower, timeExpire,
                                      {.by = myHero.Get(), .effectId = _idEffectTower});
    if (auto* look = buff ? buff->Get<ILoadEffect>() : nullptr) look->SetData(myHero->SkinId());
}

// Takes both her plain attacks and her shots. A target that still bears her weakening gets no
// second one; once that effect is gone, its reference is empty and no longer bars the target.
void ZivadoSkill1::HandleHeroAttack(const Hit& hit) {
    auto liesOnTarget = [&](const LifeRef<AffectStatEffect>& weak) {
        return weak && weak->target == hit.target;
    };
    if (!isActive || std::ranges::any_of(_listEnemyAffect, liesOnTarget)) return;
    _listEnemyAffect.push_back(SkillKit::LowerByPart(hit.target, StatType::DAMAGE, _reduceAtkPercent,
                                                     _timeReduce, {.by = myHero.Get()}));
}

// ---- waking the fallen ----

void ZivadoSkill2::Describe(Type<ZivadoSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("_idEffectRevive", &ZivadoSkill2::_idEffectRevive);
}

void ZivadoSkill2::ReadLevel() {
    _numHeroRevive = static_cast<int>(Param(Column::count));
    _atkBonusPercent = Share(Column::ATTACK_PERCENT);
    _criticalBonusPercent = Share(Column::INCREASE_CRIT_RATE);
    _timeBuff = Param(Column::TIME_EXPIRE);
    _rangeSkill = Param(Column::RANGE);
    Listen(myHero->OnGetKilled, &ZivadoSkill2::StopSearch);
}

// The old search is stopped before a new one starts, so two never fill the same list.
void ZivadoSkill2::BecomeReady() {
    BaseSkillHero::BecomeReady();
    Stop(search);
    search = Start(WaitForFallenHero());
}

Routine ZivadoSkill2::WaitForFallenHero() {
    _listHeroRevive.clear();
    while (_listHeroRevive.empty()) {
        // The wait comes before the look, so even a hero who already lies there is woken a second
        // after readiness at the earliest.
        co_await Seconds(1);
        if (!IsReady) co_return;
        if (BaseGameController::IsBattleOver()) co_return;  // no gong behind the result
        if (myHero->isDead) continue;                       // she looks again when she is back
        // One find is enough to end the search: with a limit of 2 and a single fallen hero in
        // range, she wakes that one and does not wait for another.
        for (BaseHero* fallen : FallenHeroList::FallenHeroes(myHero.Get()))
            if (std::ssize(_listHeroRevive) < _numHeroRevive &&
                Distance(fallen->Position(), myHero->Position()) <= _rangeSkill)
                _listHeroRevive.push_back(fallen);
    }
    WakeFallen();
}

void ZivadoSkill2::WakeFallen() {
    // The search itself is running this, so its id is dropped before the cast, and nothing that
    // follows can stop it halfway.
    search = 0;
    CastsOf(myHero).NotifyCast();
    CastByItself();
}

void ZivadoSkill2::OnCastEvent() {
    // The list is emptied as it is taken, so a second event would wake nobody twice. Whoever has
    // vanished since the search is skipped.
    for (const LifeRef<BaseHero>& fallen : std::exchange(_listHeroRevive, {})) {
        auto* call =
            fallen ? EffectSpawner::Instance()->TakeEffect<EffectReviveHero>(_idEffectRevive) : nullptr;
        if (call)
            call->InitEffect(myHero->SkinId(), fallen.Get(),
                             {_atkBonusPercent, _criticalBonusPercent, _timeBuff});
    }
}

// Her death costs her the readiness: the skill cools down again, and the next BecomeReady starts a
// fresh search.
void ZivadoSkill2::StopSearch(const Hit&) {
    Stop(std::exchange(search, 0));
    StartCooldown();
}

// ---- soup for the wounded ----

void ZivadoSkill3::Describe(Type<ZivadoSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("_rangeCircle", &ZivadoSkill3::_rangeCircle);
    t.Field("_idEffectSkill3", &ZivadoSkill3::_idEffectSkill3);
    t.Field("audioImpactClip", &ZivadoSkill3::audioImpactClip);
}

void ZivadoSkill3::ReadLevel() {
    _numUnitBuff = static_cast<int>(Param(Column::quantity));
    _bonusHp = Param(Column::HEALTH_BONUS);
    _valueBonusPercentHp = Share(Column::HEALTH_REGEN);
    _valueRatioDamage = Share(Column::HP_PERCENT);
    _timeExpire = Param(Column::TIME_EXPIRE);
    _percentHpAllyCondition = Share(Column::LIFE_STEAL_PERCENT);
    _rangeCircle->SetRange(Param(Column::RANGE));
    Listen(_rangeCircle->UnitInRange, &ZivadoSkill3::HandleUnitInRange);
    Listen(_rangeCircle->UnitOutRange, &ZivadoSkill3::HandleUnitOutRange);
    // She enters herself, so her own wounds count whether or not the circle reports her.
    // HandleUnitOutRange never lets her go.
    HandleUnitInRange(myHero.Get());
}

void ZivadoSkill3::HandleUnitInRange(BaseUnit* ally) {
    // One entry and one subscription for each ally, or a single hit would be answered twice.
    if (std::count(_listAllyBuff.begin(), _listAllyBuff.end(), ally) > 0) return;
    _listAllyBuff.push_back(ally);
    Listen(ally->OnTakeDamage, &ZivadoSkill3::HandleTriggerBuff);
}

void ZivadoSkill3::HandleUnitOutRange(BaseUnit* ally) {
    if (ally == myHero.Get()) return;
    ally->OnTakeDamage -= {this, &ZivadoSkill3::HandleTriggerBuff};
    // Entries whose unit no longer exists are swept out on the same occasion.
    std::erase_if(_listAllyBuff, [&](const LifeRef<BaseUnit>& known) { return !known || known == ally; });
}

// The limit itself is not low enough: at 0.3, a share of 0.29 triggers and 0.3 does not.
bool ZivadoSkill3::IsTriggerCondition(const BaseUnit* ally) const {
    // One who went to his pool beside her may be out again somewhere else.
    return ally && ally->HealthPercent() < _percentHpAllyCondition &&
           std::count(_listAllyBuff.begin(), _listAllyBuff.end(), ally) > 0;
}

// The order matters: DecidesToCast is asked only after a hit that really hurt a watched ally below
// the limit, while no order is being cast.
void ZivadoSkill3::HandleTriggerBuff(const Hit& hit) {
    if (hit.damage > 0 && !myHero->skillModule->isCastingOrder && IsTriggerCondition(hit.target) &&
        DecidesToCast() && !myHero->isDead)
        CastByItself();
}

void ZivadoSkill3::OnCastEvent() {
    CastsOf(myHero).NotifyCast();
    SoundManager::Instance().PlaySound(audioImpactClip);
    std::vector<BaseUnit*> living;
    for (const LifeRef<BaseUnit>& ally : _listAllyBuff)
        if (ally && !ally->IsDead()) living.push_back(ally.Get());
    // Sorted by health points, not by share: 80 of 100 comes before 90 of 1000. Equals keep the
    // order in which they came near.
    std::ranges::stable_sort(living, {}, &BaseUnit::health);
    // Never grows the list, which would add null pointers: with 2 living and 3 to serve it stays
    // at 2.
    living.resize(std::min(living.size(), static_cast<size_t>(_numUnitBuff)));
    for (BaseUnit* ally : living) BuffAlly(ally);
}

// Healing stops at the maximum: 50 of 100 with a bonus of 20 and 40 * 0.25 from her ranged damage
// gives 80. The zone is reckoned from the health after healing, so a ratio of 0.1 hands it 8.
void ZivadoSkill3::BuffAlly(BaseUnit* unit) {
    unit->health =
        std::min(unit->maxHealth, unit->health + _bonusHp + myHero->maxRangedDamage * _valueBonusPercentHp);
    // A hero takes the new value through SetHealth; for other units the bar must be told directly.
    if (auto* hero = dynamic_cast<BaseHero*>(unit))
        hero->SetHealth(hero->health, 0);
    else if (auto* bar = unit->Object().GetInChildren<HealthBarModule>(true))
        bar->ShowWounds(unit->health, unit->maxHealth);
    if (auto* zone = EffectSpawner::Instance()->TakeEffect<ZivadoEffectSkill3>(_idEffectSkill3))
        zone->InitEffect(unit->health * _valueRatioDamage, _timeExpire, unit);
}
