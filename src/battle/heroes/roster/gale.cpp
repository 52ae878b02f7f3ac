/*
 * Runs a hero whose ordered skill is a leap timed to end at the chosen place, with three more
 * skills that feed on his blows and his surroundings. An order first makes him run; each update
 * compares the time left on the way with the length of his clip, and Leap then casts while the run
 * goes on. isLeaping marks that span, and new orders and arrivals are held off until Recover or
 * CancelSkill clears it. The passive skills subscribe to hero events or open an aura in ReadLevel,
 * so their numbers must be read before their handlers can run.
 */
#include "battle/heroes/roster/gale.h"

#include "battle/effects/signature/companion_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/map/camera_controller.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "data/names/pool_ids.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Gale);
REGISTER_COMPONENT(GaleSkill0);
REGISTER_COMPONENT(GaleSkill1);
REGISTER_COMPONENT(GaleSkill2);
REGISTER_COMPONENT(GaleSkill3);

// ---- the leap ----

void Gale::Init() {
    // A leap left over from before would make OrderSkill refuse every new order.
    isLeaping = false;
    BaseHero::Init();
}

void Gale::OrderSkill(Vec2 position, BaseUnit* unit) {
    // The order stands until the leap is over: a stun that ends meanwhile would give it again.
    if (!isLeaping) BaseHero::OrderSkill(position, unit);
}

void Gale::CancelSkill() {
    // Hurry and Recover test this flag, so a timer from Leap that fires while it is clear changes
    // nothing.
    isLeaping = false;
    BaseHero::CancelSkill();
}

void Gale::UpdateManually() {
    constexpr float kLead = 0.8f;  // of his clip, before he would arrive
    BaseHero::UpdateManually();
    // A stun only puts the take-off back: the order stays, and the test is made again at the next
    // update.
    if (!IsRunningUp() || isStunned) return;
    // With a clip of 1.5 s he takes off once 1.2 s or less of the way is left. If the place is
    // nearer than that, he leaps at the first update.
    if (movementModule->TimeMove() <= kLead * GetDurationAnim(SKILL_ACTIVE_NAME)) Leap();
}

void Gale::Leap() {
    // Set before the cast, so that IsRunningUp turns false and the next update does not leap
    // again.
    isLeaping = true;
    CastOrdered(skillModule->NextPoint, {});
    movementModule->RallyPoint = movementModule->NextPoint;  // he stays where he lands
    // Taking off 1.2 s away, he has 0.9 s left after this wait, and doubled speed makes that 0.45
    // s.
    TimerService::Instance().Invoke(this, &Gale::Hurry, 0.3f);
    TimerService::Instance().Invoke(this, &Gale::Recover, 1.7f);
}

void Gale::Hurry() {
    if (isLeaping) movementModule->SetMoveSpeed(movementModule->MoveSpeed * 2);
}

// The end of the run belongs to the leap. The base hears of an arrival only when he is neither
// leaping nor running up to one.
void Gale::HandleOnMoveComplete(Vec2 position) {
    if (!isLeaping && !IsRunningUp()) BaseHero::HandleOnMoveComplete(position);
}

void Gale::Recover() {
    // The exchange reads and clears in one step: a cancelled leap stops here, and a dead hero
    // loses the flag but does not go back to fighting.
    if (!std::exchange(isLeaping, false) || isDead) return;
    // Must be cleared now that isLeaping is false, or IsRunningUp could be true again and start a
    // second leap on the spot.
    skillModule->isSkillWaiting = false;
    OnCancelCombat();
}

void GaleSkill0::Describe(Type<GaleSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("audioImpactClip", &GaleSkill0::audioImpactClip);
    t.Field("impactEffect", &GaleSkill0::impactEffect);
}

void GaleSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    damage = Param(Column::DAMAGE);
    healthPercent = Share(Column::HEALTH_PERCENT);
    stunTime = Param(Column::STUN_TIME);
    region = Param(Column::REGION);
}

void GaleSkill0::OnCastBegin() {
    SkillKit::Show(EffectIdConstants::SKILL_SIGN, SkillPosition, 0.95f, region);
}

void GaleSkill0::OnCastEvent() {
    // Centred on where he stands at the event, not on SkillPosition, so the harm is done where he
    // really came down.
    SkillKit::OpenCircle({myHero->Position(), region}, {this, &GaleSkill0::DealDamage});
    myHero->ShowEffect(impactEffect);
    SoundManager::Instance().PlaySound(audioImpactClip);
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
}

void GaleSkill0::DealDamage(BaseUnit* unit) {
    SkillKit::Stun(unit, stunTime);
    // With damage 100, maxHealth 2000 and a share of 0.1 the hit is 300. The stun comes first,
    // while the unit has not yet taken it.
    unit->EventGetAttacked({damage + myHero->maxHealth * healthPercent, DamageType::DIRECT,
                            AttackType::RANGED, myHero.Get(), unit});
}

// ---- the deadly blow ----

void GaleSkill1::ReadLevel() {
    _triggerPercent = Share(Column::TRIGGER_RATE);
    _hpConvert = Param(Column::HP_CONVERT);
    _numberPercentConvert = Share(Column::convert_per);
    _hpBossPercent = Share(Column::hp_per);
    Listen(myHero->OnAttack, &GaleSkill1::HandleOnAttack);
}

bool GaleSkill1::DecidesToCast() {
    // The chance is rolled last, so battleDice is drawn from only when the base agrees.
    return BaseSkillHero::DecidesToCast() &&
           RandomUtils::RollChance(_triggerPercent + _totalTriggerBonus, battleDice);
}

void GaleSkill1::HandleOnAttack(const Hit& hit) {
    // Reckoned anew at each attack, before DecidesToCast reads it. With maxHealth 3000, _hpConvert
    // 100 and a share of 0.01 the bonus is 0.3; a _hpConvert of zero gives none instead of
    // dividing by it.
    _totalTriggerBonus = _hpConvert > 0 ? myHero->maxHealth / _hpConvert * _numberPercentConvert : 0;
    const bool isBlow = hit.attackType == AttackType::MELEE || hit.attackType == AttackType::AOE;
    // The blow itself has landed already.
    if (hit.damage <= 0 || !isBlow || hit.target->IsDead() || !DecidesToCast()) return;
    // Sent as OTHER, so it would fail the isBlow test and cannot set off a further deadly blow.
    Hit deadly{kKnockOutDamage, DamageType::KO, AttackType::OTHER, myHero.Get(), hit.target};
    // The part is taken from the health a boss still has: 10000 left and a share of 0.1 make 1000.
    if (hit.target->IsBoss())
        deadly.damage = hit.target->health * _hpBossPercent, deadly.damageType = DamageType::DIRECT;
    SkillKit::Show(EffectIdConstants::GALE_LUCKY_SWING, hit.target->Position());
    hit.target->EventGetAttacked(deadly);
    myHero->PlaySkillSound(1);
}

// ---- barracks ----

void GaleSkill2::Describe(Type<GaleSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeSkill", &GaleSkill2::rangeSkill);
}

void GaleSkill2::ReadLevel() {
    healthGiven = 0;  // it went with his old numbers
    _hpBonusPercent = Share(Column::HEALTH_BONUS);
    _attackBonus = Param(Column::DAMAGE_BONUS);
    _aspdBonusPercent = Share(Column::ATTACK_SPEED_PERCENT);
    _trainingBonus = Param(Column::RESPAWN_TIME);
    // Taken before the aura opens, so that the gain from barracks is reckoned without itself and
    // does not compound.
    _hpBaseCache = myHero->maxHealth;
    rangeSkill->Object().SetActive(true);
    // Opened last, since Buff and ApplyHealthOfBarracks use the numbers read above.
    _listBuffs.Open(*rangeSkill, myHero.Get(), {this, &GaleSkill2::Buff},
                    {.endsWithSilence = true, .changed = {this, &GaleSkill2::ApplyHealthOfBarracks}});
}

// Barracks and soldiers get different effects, other units none. Each effect is handed to
// _listBuffs, which has to know it in order to take it back.
void GaleSkill2::Buff(BaseUnit* unit) {
    using namespace EffectIdConstants;
    if (auto* barrack = dynamic_cast<BarrackTower*>(unit)) {
        _listBuffs.AddGivenEffect(Lay<GaleReduceTimeSpawnSoldierEffect>(
            GALE_REDUCE_TIME_SPAWN_SOLDIER, unit,
            [&](auto& sooner) { sooner.SetDataEffect(_trainingBonus, barrack); }));
    } else if (dynamic_cast<Soldier*>(unit)) {
        _listBuffs.AddGivenEffect(SkillKit::Raise(unit, StatType::DAMAGE, _attackBonus, UNTIL_REMOVED,
                                                  {.by = myHero.Get(), .effectId = GALE_SKILL_ATTACK}));
        _listBuffs.AddGivenEffect(
            SkillKit::RaiseByPart(unit, StatType::ATTACK_SPEED, _aspdBonusPercent, UNTIL_REMOVED,
                                  {.by = myHero.Get(), .effectId = GALE_SKILL_ATTACK_SPEED}));
    }
}

void GaleSkill2::ApplyHealthOfBarracks() {
    const float health =
        _hpBaseCache * _hpBonusPercent * static_cast<float>(_listBuffs.Count<BarrackTower>());
    // Only the difference is added, so other changes to maxHealth survive. With base 1000 and a
    // share of 0.05, going from one barrack to two turns 50 into 100 and adds 50; losing one takes
    // 50 away.
    myHero->maxHealth += health - std::exchange(healthGiven, health);
    // A lower maximum cuts his health down to it; a higher one does not heal him.
    myHero->health = std::min(myHero->health, myHero->maxHealth);
}

// ---- the stomp ----

static constexpr float kStompRadius = 1.5f;

void GaleSkill3::ReadLevel() {
    // One less than the column: a STACK of 5 is full after four blows. A STACK of 1 gives zero,
    // and then the first blow makes him ready.
    _stack = Param(Column::STACK) - 1;
    _slowPercent = Share(Column::SLOW_PERCENT);
    _healthPercent = Share(Column::HEALTH_PERCENT);
    _timeExpire = Param(Column::TIME_EXPIRE);
    Listen(myHero->OnDealDamage, &GaleSkill3::HandleOnDealDamage);
    IsReady = false;
    SetStackCurrent(0);
}

void GaleSkill3::SetStackCurrent(float value) {
    _stackCurrent = value;
    myHero->ShowStack(_stack > 0 ? value / _stack : 0, Level >= 0);
}

void GaleSkill3::HandleOnDealDamage(const Hit& hit) {
    // The stomp itself is AOE and so does not fill its own stack.
    if (hit.damage <= 0 || hit.attackType != AttackType::MELEE) return;
    if (!IsMaxStack()) SetStackCurrent(std::min(_stackCurrent + 1, _stack));
    if (IsMaxStack()) IsReady = true;
}

void GaleSkill3::OnCastBegin() {
    SkillKit::Show(EffectIdConstants::SKILL_SIGN, myHero->Position(), 0.45f, kStompRadius);
    // Emptied when the clip begins, so blows dealt before the stomp lands already count for the
    // next one.
    IsReady = false;
    SetStackCurrent(0);
}

void GaleSkill3::OnCastEvent() {
    myHero->ShowEffect(EffectIdConstants::GALE_BIG_BOOTS);
    SkillKit::OpenCircle({.center = myHero->Position(), .radius = kStompRadius, .time = 0.2f},
                         {this, &GaleSkill3::Stomp});
}

void GaleSkill3::Stomp(BaseUnit* unit) {
    // The circle stays open for 0.2 s, and he may fall before it meets somebody.
    if (myHero->isDead) return;
    unit->EventGetAttacked(
        {myHero->maxHealth * _healthPercent, DamageType::PHYSICAL, AttackType::AOE, myHero.Get(), unit});
    if (unit->IsDead()) return;
    // Slow wants whole percents: a share of 0.3 is passed as 30.
    SkillKit::Slow(unit, _slowPercent * 100, _timeExpire);
    SkillKit::Silence(unit, _timeExpire);
}
