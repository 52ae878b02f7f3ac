/*
 * Four skills of one hero, three of which strike through a range circle or a hit event and one of
 * which raises his own stats. The leap is driven from two sides: a routine moves his figure and
 * then himself, while the events of his clips make the cuts. Both use the same range circle, which
 * goes ahead to the target, comes back to his side and is centred on him again when he lands. The
 * other three hang on his kill, damage and attack events, to which they subscribe when their level
 * is read.
 */
#include "battle/heroes/roster/viren.h"

#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "engine/scene/world.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Viren);
REGISTER_COMPONENT(VirenImpact);
REGISTER_COMPONENT(VirenSkill0);
REGISTER_COMPONENT(VirenSkill1);
REGISTER_COMPONENT(VirenSkill2);
REGISTER_COMPONENT(VirenSkill3);

static void ShowVirensCut(int effectId, Vec2 place, int skinId) {
    auto* cut = EffectSpawner::Instance()->TakeEffect<VirenImpact>(effectId);
    if (!cut) return;
    cut->WearSkin(skinId);
    cut->Init(place);
}

// A copy of the list, because who is killed leaves it.
template <class F>
static void ForEachInVirensReach(const RangeCircle& reach, F visit) {
    const std::vector<LifeRef<BaseUnit>> units = reach.listUnitDetect;
    // A visit may kill a unit further down the copy, so each is tested just before its own turn.
    for (const LifeRef<BaseUnit>& unit : units)
        if (unit && !unit->IsDead()) visit(*unit);
}

// ---- the leap ----

void VirenSkill0::Describe(Type<VirenSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeDetectEnemy", &VirenSkill0::rangeDetectEnemy);
    t.Field("pointTarget", &VirenSkill0::pointTarget);
    t.Field("pointPhase3Active", &VirenSkill0::_pointPhase3Active);
    t.Field("cutEffect", &VirenSkill0::cutEffect);
    t.Field("greatCutEffect", &VirenSkill0::greatCutEffect);
}

void VirenSkill0::AskForClips(ClipNeeds& needs) const {
    for (std::string_view clip : {SKILL_ACTIVE_NAME, SKILL_ACTIVE2_NAME}) needs.Clip(clip, clip);
}

void VirenSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _damage = Param(Column::DAMAGE);
    _hpPercentConvertDamage = Share(Column::HP_PERCENT);
    _hpPercentConvertHpRegen = Share(Column::convert_per);
    _hpEnemyPercentKO = Share("hp_enemy_ko");
    _hpBossPercentKO = Share("hp_boss_ko");
}

// No idle follows it, which would end the skill half way.
float VirenSkill0::PlayAnimation(std::string_view clip) {
    myHero->PlayClip(clip, false);
    // The answer covers both clips, because LandAtPlace starts the second one later by itself.
    // With clips of 1.2 and 0.8 seconds it is 2.0.
    return myHero->GetDurationAnim(clip) + myHero->GetDurationAnim(SKILL_ACTIVE2_NAME);
}

void VirenSkill0::OnCastBegin() {
    BaseHero& hero = *myHero;
    // Worked out once and kept, so later changes of his health do not count. With 100 damage, a
    // share of 0.05 and 1000 health it is 150.
    if (_totalDamage <= 0) _totalDamage = _damage + _hpPercentConvertDamage * hero.maxHealth;
    _countEventActive = 0;
    _totalDealDamage = 0;
    hero.SetActiveHealthBar(false);
    hero.SetActiveAura(false);
    hero.SetFacingRight(SkillPosition.x >= hero.Position().x);
    pointTarget->SetWorldPosition(SkillPosition);
    pointTarget->SetActive(true);
    // The circle goes to the place at once, while he himself stays where he was until LandAtPlace.
    // The first two cuts therefore fall there without him.
    rangeDetectEnemy->Object().SetWorldPosition(SkillPosition);
    hero.soundModule->PlaySound(SoundType::VOICE_HERO);
    // Two leaps at a time would both move the same figure.
    Stop(leap);
    leap = Start(LeapToPlace());
}

Routine VirenSkill0::LeapToPlace() {
    constexpr float kTakeOff = 0.15f, kFlight = 0.3f;  // while his clip has him in the air
    const double begin = World::Instance().GameTime();
    const float length = myHero->GetDurationAnim(SKILL_ACTIVE_NAME);
    for (float passed = 0; HoldsHero() && passed < length;) {
        const float part = Clamp01((passed - kTakeOff) / kFlight);
        myHero->flipGo->SetPosition((SkillPosition - myHero->Position()) * part);
        co_await NextStep();
        passed = static_cast<float>(World::Instance().GameTime() - begin);
    }
    // The offset must be gone before he is moved, or the figure would stand as far beyond the
    // place as he has leapt. Nothing is awaited between the two calls, so no step shows him back
    // at the start.
    ResetPointTarget();
    LandAtPlace();
    while (HoldsHero()) co_await NextStep();
    // Reached after the order has ended, so that the great cut counts towards the heal as well.
    HealAndGoOn();
}

// The first clip calls twice and the second once, which makes 0.2 + 0.2 + 0.6, the whole damage.
// Of 500 an enemy that stays for all three takes 100, 100 and 300 before defence. The circle
// leaves 0.3 seconds after the second cut, later than the 0.1 that FinishTheWeak needs at the same
// place.
void VirenSkill0::HandleTriggerEvent(std::string_view name) {
    if (name == SKILL_ACTIVE2_NAME) return Cut(0.6f, greatCutEffect);
    if (name != SKILL_ACTIVE_NAME) return;
    Cut(0.2f, cutEffect);
    if (++_countEventActive == 2) TimerService::Instance().Invoke(this, &VirenSkill0::LeaveFirstPlace, 0.3f);
}

void VirenSkill0::Cut(float part, int effectId) {
    const float damage = _totalDamage * part;
    ShowVirensCut(effectId, rangeDetectEnemy->Object().WorldPosition(), myHero->SkinId());
    ForEachInVirensReach(*rangeDetectEnemy, [&](BaseUnit& enemy) {
        myHero->EventAttack({damage, DamageType::MAGIC, AttackType::AOE, myHero.Get(), &enemy});
        // Counted for each enemy: a cut of 100 through three of them adds 300.
        _totalDealDamage += damage;
    });
    TimerService::Instance().Invoke(this, &VirenSkill0::FinishTheWeak, 0.1f);
}

// This position is relative to its parent, unlike the world position that OnCastBegin gave it.
void VirenSkill0::LeaveFirstPlace() { rangeDetectEnemy->Object().SetPosition(_pointPhase3Active); }

// Looks at whoever stands in the circle now, whether the cut met him or not. A share equal to the
// limit survives: with a limit of 0.1, 50 of 600 health falls and 60 of 600 does not. The attack
// type is one that VirenSkill2 passes over, so the finishing blow draws no bonus from it.
void VirenSkill0::FinishTheWeak() {
    ForEachInVirensReach(*rangeDetectEnemy, [&](BaseUnit& enemy) {
        const float limit = enemy.IsType(UnitType::BOSS) ? _hpBossPercentKO : _hpEnemyPercentKO;
        if (enemy.health / enemy.maxHealth >= limit) return;
        enemy.EventGetAttacked(
            {kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_OVER_TIME, myHero.Get(), &enemy});
    });
}

void VirenSkill0::LandAtPlace() {
    BaseHero& hero = *myHero;
    // A call still pending would push the circle aside after it has been centred below. It is
    // dropped even when he is dead.
    TimerService::Instance().CancelInvoke(this, &VirenSkill0::LeaveFirstPlace);
    if (hero.isDead) return;
    hero.SetPosition(SkillPosition);
    // Zero is his own position, so the great cut falls around him where he has landed.
    rangeDetectEnemy->Object().SetPosition({});
    hero.SetActiveHealthBar(true);
    hero.SetActiveAura(true);
    // Who was cut off in the air still comes down there, but without his great blow.
    if (HoldsHero()) hero.PlayClip(SKILL_ACTIVE2_NAME, false, hero.ChooseClip(AnimationType::IDLE));
}

void VirenSkill0::HealAndGoOn() {
    BaseHero& hero = *myHero;
    // With a share of 0.1 and 900 dealt he gets 90 back. A cast that was cut off still heals for
    // the cuts it made, if he lives.
    const float heal = _hpPercentConvertHpRegen * _totalDealDamage;
    if (hero.isDead) return;
    BaseHeroMovementModule& move = *hero.movementModule;
    move.moveType = MoveType::NORMAL;
    move.mayMoveBack = true;
    move.idleTime = 0;
    hero.skillModule->isSkillWaiting = false;
    // Healing is damage below zero; with nothing dealt no event is sent.
    if (heal > 0) hero.EventTakeDamage({-heal, DamageType::DIRECT, AttackType::RANGED, nullptr, &hero});
}

void VirenSkill0::ResetPointTarget() {
    pointTarget->SetActive(false);
    myHero->flipGo->SetPosition({});
}

// ---- his ground ----

void VirenSkill1::Describe(Type<VirenSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("zoneBullets", &VirenSkill1::zoneBullets);
    t.Field("zoneRadius", &VirenSkill1::zoneRadius);
}

void VirenSkill1::ReadLevel() {
    _damage = Param(Column::DAMAGE);
    _critRate = Share(Column::CRIT_RATE);
    _reduceTime = Param(Column::REDUCE_TIME);
    _duration = Param(Column::DURATION);
    // Every HP_CONVERT points of health are worth DAMAGE_BONUS: 1000 health, 100 and 3 give 30. It
    // is fixed when the level is read, and HP_CONVERT must not be zero.
    totalAtkBonus = myHero->maxHealth / Param(Column::HP_CONVERT) * Param(Column::DAMAGE_BONUS);
    Listen(myHero->OnKill, &VirenSkill1::ReduceCooldownSkill);
}

void VirenSkill1::OnCastEvent() {
    // The old ground ends before the new one is taken, so he has one at most. If no bullet is to
    // be had, he is left with none.
    ground.Close();
    if (_rangeSkill) _rangeSkill->ReturnBullet();
    _rangeSkill = BulletSpawner::Instance()->TakeBullet<CircleColliderBullet>(myHero->BySkin(zoneBullets));
    if (!_rangeSkill) return;
    ground.OpenAt(*_rangeSkill, myHero.Get(), {this, &VirenSkill1::Inspire});
    _rangeSkill->Init(zoneRadius, _duration, myHero->Position(), {this, &VirenSkill1::VirenInRange},
                      {this, &VirenSkill1::VirenOutRange}, LayerConstants::ALLY_ONLY);
    myHero->PlaySkillSound(1);
}

// The zone reports allies of all kinds, but he alone is let in. A count above zero therefore means
// that he stands on his ground, which ReduceCooldownSkill relies on.
void VirenSkill1::VirenInRange(BaseUnit* unit) {
    if (unit == myHero.Get()) ground.Enter(unit);
}

// Neither raise has a time limit, so both are handed to the ground as effects it has given.
void VirenSkill1::Inspire(BaseUnit* unit) {
    auto raise = [&](StatType stat, EFFECT_TYPE kind, float amount) {
        ground.AddGivenEffect(
            SkillKit::Raise(unit, stat, amount, UNTIL_REMOVED,
                            {.by = unit, .kind = kind, .effectId = EffectIdConstants::BUFF_STAT_EFFECT}));
    };
    raise(StatType::CRIT_RATE, EFFECT_TYPE::CRIT_RATE, _critRate);
    raise(StatType::DAMAGE, EFFECT_TYPE::INCREASE_DAMAGE, totalAtkBonus + _damage);
}

// A kill away from his ground changes nothing. On it, both this skill and the one the player
// orders come sooner.
void VirenSkill1::ReduceCooldownSkill(const Hit&) {
    if (ground.Count() == 0) return;
    for (BaseSkillHero* skill : {static_cast<BaseSkillHero*>(this), myHero->skillModule->OrderedSkill()})
        skill->ShortenCooldown(skill->cooldown(), _reduceTime);
}

// ---- the wounded ----

void VirenSkill2::ReadLevel() {
    _damageBonus = Param(Column::DAMAGE_BONUS);
    _attackPercentConvert = Share(Column::atk_per);
    _hpPercentTrigger = Share(Column::hp_per);
    Listen(myHero->OnDealDamage, &VirenSkill2::HandleOnDealDamage);
}

// The extra damage is fixed at his first hit: 200 initial damage, a share of 0.5 and a bonus of 30
// give 130. It goes out as DAMAGE_BONUS, which the test below refuses, so it cannot set itself off
// again.
void VirenSkill2::HandleOnDealDamage(const Hit& hit) {
    if (_totalDamage <= 0) _totalDamage = myHero->maxDamageInit * _attackPercentConvert + _damageBonus;
    BaseUnit* enemy = hit.target;
    if (hit.damage <= 0 || (hit.attackType != AttackType::AOE && hit.attackType != AttackType::MELEE) ||
        !DecidesToCast() || !enemy || enemy->IsDead() ||
        enemy->health / enemy->maxHealth >= _hpPercentTrigger)
        return;
    enemy->EventGetAttacked({_totalDamage, DamageType::MAGIC, AttackType::DAMAGE_BONUS, myHero.Get(), enemy});
}

// ---- the spin ----

void VirenSkill3::Describe(Type<VirenSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeDetect", &VirenSkill3::rangeDetect);
    t.Field("impactEffects", &VirenSkill3::impactEffects);
    t.Field("spinEffect", &VirenSkill3::spinEffect);
}

void VirenSkill3::ReadLevel() {
    _damageBonus = Param(Column::DAMAGE);
    _triggerRate = Share(Column::TRIGGER_RATE);
    _hpPercent = Share(Column::HEALTH_PERCENT);
    _slowPercent = Share(Column::SLOW_PERCENT);
    _slowTime = Param(Column::SLOW_TIME);
    // Not ready until a blow has won the roll in TriggerAttack; the beginning of the cast takes
    // the readiness away again.
    SetReady(false);
    Listen(myHero->OnAttack, &VirenSkill3::TriggerAttack);
    rangeDetect->Object().SetActive(true);
}

void VirenSkill3::TriggerAttack(const Hit& hit) {
    if (hit.damage > 0 && hit.attackType == AttackType::MELEE &&
        RandomUtils::RollChance(_triggerRate, battleDice))
        SetReady(true);
}

void VirenSkill3::OnCastEvent() {
    ShowVirensCut(spinEffect, myHero->Position() + myHero->DrawnShift(), myHero->SkinId());
    ForEachInVirensReach(*rangeDetect, [&](BaseUnit& enemy) {
        SkillKit::Show(myHero->BySkin(impactEffects), enemy.EffectPoint());
        // The victim's own full health counts: 40 and a share of 0.05 of 1000 make 90.
        enemy.EventGetAttacked({_damageBonus + enemy.maxHealth * _hpPercent, DamageType::MAGIC,
                                AttackType::MELEE, myHero.Get(), &enemy});
        // The share is a fraction and Slow is given percents, so 0.3 goes in as 30.
        SkillKit::Slow(&enemy, _slowPercent * 100, _slowTime);
    });
}
