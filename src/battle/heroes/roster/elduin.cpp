/*
 * Runs a duellist whose skills work through thrown blades, a growing attack speed and a parry.
 * Blows reach HandleOnTakeDamage first, which either passes them to BaseHero or drops them and
 * casts the third skill; a flag on the hero then keeps further blows off until that skill's timer
 * clears it. The blades come from the bullet spawner, get their look and direction in
 * ElduinBlade::Fly, and differ in what Wound does to a unit. Kills by the thrown ones go back to
 * their skill through a callback and shorten its cooldown.
 */
#include "battle/heroes/roster/elduin.h"

#include "battle/effects/skill_kit.h"
#include "battle/map/camera_controller.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/columns.h"
#include "data/names/pool_ids.h"
#include "data/text/text_value.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Elduin);
REGISTER_COMPONENT(ElduinSkill0);
REGISTER_COMPONENT(ElduinSkill1);
REGISTER_COMPONENT(ElduinSkill2);
REGISTER_COMPONENT(ElduinThrownBlade);
REGISTER_COMPONENT(BulletSkill2Elduin);

static constexpr float kFullSpeed = 1;  // so much faster, of his plain speed
// Made from the same constant that HandleBonusAspd tests, so the 100 in the text and the limit of
// 1 move together.
TEXT_VALUE(elduin_full_speed, kFullSpeed * 100);

void Elduin::HandleOnTakeDamage(const Hit& hit) {
    if (isDead || isParrying) return;
    BaseSkillHero& skillPassive2 = *skillModule->GetSkill(2);
    // The order matters: DecidesToCast rolls a die, so blows without damage or without an attacker
    // are sorted out before it. A blow that fails any of these tests is taken in the usual way.
    if (hit.damage <= 0 || !hit.attacker || !skillPassive2.DecidesToCast() || !target || !canAttack)
        return BaseHero::HandleOnTakeDamage(hit);
    // Set before the cast, so that a blow arriving during it is already dropped. The present one
    // never reaches BaseHero either.
    SetParrying(true);
    skillPassive2.CastByItself();
}

// ---- thrown knives ----

void ElduinSkill0::Describe(Type<ElduinSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("effectBulletFinal", &ElduinSkill0::effectBulletFinal);
}

void ElduinSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _reduceTime = Param(Column::REDUCE_TIME);
    // Worked out when the level is read, not at the throw: 100 and a share of 0.5 of 200 make 200
    // until the next reading.
    _totalDamage = Param(Column::DAMAGE) + myHero->maxDamage * Share(Column::MAX_ATK_PERCENT);
}

void ElduinSkill0::OnCastBegin() {
    _countAttack = 0;
    myHero->soundModule->PlaySound(SoundType::VOICE_HERO);
}

void ElduinSkill0::OnCastEvent() {
    constexpr int kSmallBlades = 3;
    // The clip's events are counted, and those after the third throw nothing.
    if (++_countAttack > kSmallBlades) return;
    // Three small blades at 0.2 and the large one at 0.4 share out the whole damage: of 200 they
    // carry 40, 40, 40 and 80.
    Throw(BulletIdConstants::HERO_7_SKILL_ACTIVE_SMALL, 0.2f);
    if (_countAttack == kSmallBlades)
        TimerService::Instance().Invoke(this, &ElduinSkill0::ThrowLargeBlade, 0.53f);
}

void ElduinSkill0::Throw(int bulletId, float share) {
    if (auto* blade = BulletSpawner::Instance()->TakeBullet<ElduinThrownBlade>(bulletId))
        blade->Init(_totalDamage * share, SkillPosition, myHero.Get(), range,
                    {this, &ElduinSkill0::HandleEnemyDie});
}

void ElduinSkill0::ThrowLargeBlade() {
    // The large blade leaves 0.53 seconds after the third small one, and he may have died
    // meanwhile.
    if (myHero->isDead) return;
    Throw(BulletIdConstants::HERO_7_SKILL_ACTIVE, 0.4f);
    const VfxData& flash = myHero->BySkin(effectBulletFinal);
    const Vec2 hands = myHero->EffectPoint();
    VfxSpawner::Instance()->TakeEffect(flash.effectType, flash.effectName, hands,
                                       DegreesOf(SkillPosition - hands));
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
}

// ---- getting started ----

void ElduinSkill1::ReadLevel() {
    aspPercent = Share(Column::INCREASE_ATTACK_SPEED_PERCENT);
    timeExpire = Param(Column::TIME_EXPIRE);
    Listen(myHero->OnAttack, &ElduinSkill1::HandleBonusAspd);
    // A new life begins with his plain speed: there is nothing to take back.
    Listen(myHero->OnHeroInit, &ElduinSkill1::Forget);
}

void ElduinSkill1::HandleBonusAspd(const Hit&) {
    if (!DecidesToCast()) return;
    if (totalPercent < kFullSpeed) {
        // The old gain is taken back before the new total is applied, so gains don't pile up on
        // each other. At 0.25 an attack the total runs 0.25, 0.5, 0.75, 1, and a fifth attack
        // leaves it there.
        RemoveAttackSpeed();
        totalPercent += aspPercent;
        attackSpeedOffset =
            myHero->AddAttackTime(-StatsUtils::GetAttackSpeedIncrease(totalPercent, myHero->maxAttackTime));
    }
    // Stands outside the test, so an attack at full speed asks for the wait as well.
    TimerService::Instance().Invoke(this, &ElduinSkill1::Expire, timeExpire);
}

// The offset is what AddAttackTime returned. A wait of 0.8 with an offset of -0.2 goes back to 1;
// after Forget the offset is 0 and the wait stays as it is.
void ElduinSkill1::RemoveAttackSpeed() { myHero->SetAttackTime(myHero->attackTime - attackSpeedOffset); }

void ElduinSkill1::Expire() {
    // Must come before Forget, which wipes the offset needed here.
    RemoveAttackSpeed();
    Forget();
}

// ---- the answer ----

void ElduinSkill2::Describe(Type<ElduinSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("pointDefault", &ElduinSkill2::pointDefault);
}

void ElduinSkill2::ReadLevel() {
    ratio = Share(Column::RATIO);
    damage = Param(Column::DAMAGE);
    armorPercentConvert = Share(Column::ARMOR_PERCENT);
}

bool ElduinSkill2::DecidesToCast() {
    // The die is rolled last, only when the skill could be cast at all. Asking is not free: a
    // second call rolls again.
    return BaseSkillHero::DecidesToCast() && !myHero->skillModule->isCastingOrder &&
           RandomUtils::RollChance(ratio, battleDice);
}

void ElduinSkill2::OnCastBegin() {
    // The parry is as long as the clip of the answer, so a longer clip also shields him longer.
    TimerService::Instance().Invoke(this, &ElduinSkill2::EndCounter, myHero->GetDurationAnim(Animation()));
}

void ElduinSkill2::OnCastEvent() {
    if (auto* slash =
            BulletSpawner::Instance()->TakeBullet<BulletSkill2Elduin>(BulletIdConstants::HERO_7_SKILL_2))
        slash->Init(damage, armorPercentConvert, myHero->PointOfBody(pointDefault), myHero.Get());
}

// The cast to a reference throws if the hero is no Elduin, so this skill can't be given to
// another.
void ElduinSkill2::EndCounter() { dynamic_cast<Elduin&>(*myHero).SetParrying(false); }

// ---- his blades ----

void ElduinBlade::Describe(Type<ElduinBlade>& t) {
    t.Base<StraightBullet>();
    t.Field("skinSprites", &ElduinBlade::skinSprites);
}

void ElduinBlade::Fly(const BaseHero& owner, const Shot& shot) {
    myRender->sprite = owner.BySkin(skinSprites);
    // Turned to the left it would lie on its back.
    Object().SetScale({1, shot.point.x < shot.from->x ? -1.0f : 1.0f});
    Launch(shot);
}

ElduinThrownBlade::ElduinThrownBlade() {
    SetHit(ShotHits::AllOnTouch, HitWay::GetAttacked, DamageType::PHYSICAL, AttackType::MELEE);
}

void ElduinThrownBlade::Init(float damageSkill, Vec2 targetPoint, BaseHero* caster, float distance,
                             Action onEnemyDie) {
    // Kept before the blade is launched, since Wound calls it.
    _enemyDieCallback = std::move(onEnemyDie);
    Fly(*caster, {.damage = damageSkill,
                  .shooter = caster,
                  .from = caster->EffectPoint(),
                  .point = targetPoint,
                  .range = 2 * distance});
}

void ElduinThrownBlade::Wound(BaseUnit* unit) {
    Strike(unit, damage);
    // Asked after the strike and for each unit, so a blade that kills three shortens the cooldown
    // three times.
    if (unit->IsDead()) _enemyDieCallback();
}

void BulletSkill2Elduin::Describe(Type<BulletSkill2Elduin>& t) {
    t.Base<ElduinBlade>();
    t.Field("impactTemplates", &BulletSkill2Elduin::impactTemplates);
}

BulletSkill2Elduin::BulletSkill2Elduin() {
    SetHit(ShotHits::AllOnTouch, HitWay::GetAttacked, DamageType::DIRECT, AttackType::MELEE);
}

void BulletSkill2Elduin::Init(float damageSkill, float ratioConvertArmor, Vec2 targetPoint,
                              BaseHero* caster) {
    constexpr float kFlightTime = 0.5f;
    _ratioConvertArmor = ratioConvertArmor;
    impactOfSkin = caster->BySkin(impactTemplates)->id;
    // The reach follows from the speed: at a speed of 12 half a second gives 6.
    Fly(*caster, {.damage = damageSkill,
                  .shooter = caster,
                  .from = caster->Position(),
                  .point = targetPoint,
                  .range = speed * kFlightTime});
}

// Armour adds to the blow: damage 50 and a share of 0.5 of 40 armour make 70. At -120 armour the
// sum is -10 and nothing is struck, though the effect is still shown.
void BulletSkill2Elduin::Wound(BaseUnit* unit) {
    ShowEffect(impactOfSkin, unit->EffectPoint());
    // Armour that is broken below nothing must not turn the slash into a heal.
    if (const float amount = damage + _ratioConvertArmor * unit->armor; amount > 0) Strike(unit, amount);
}
