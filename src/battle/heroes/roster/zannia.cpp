/*
 * Two thrown attacks and two answers to her own hits and kills, which feed one another. The pot
 * and the spark are bullets that carry their damage with them, and the spark also carries a
 * callback that marks its victim. A marked enemy's death shortens the wait for the pot. Her hits
 * turn enemy resistance into damage for her, and her kills turn her own resistance into damage and
 * attack speed. Some totals are worked out at first use and then kept, while others are read
 * afresh each time.
 */
#include "battle/heroes/roster/zannia.h"

#include "battle/bullets/zannia_shots.h"
#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/signature/stat_buffs.h"
#include "battle/effects/skill_kit.h"
#include "data/formulas/stats_utils.h"
#include "data/names/columns.h"

REGISTER_COMPONENT(Zannia);
REGISTER_COMPONENT(ZanniaSkill0);
REGISTER_COMPONENT(ZanniaSkill1);
REGISTER_COMPONENT(ZanniaSkill2);
REGISTER_COMPONENT(ZanniaSkill3);

// Seconds in the air, for the pot and the spark alike.
static constexpr float kZanniaThrowTime = 0.5f;

// ---- the pot ----

void ZanniaSkill0::Describe(Type<ZanniaSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("potBullets", &ZanniaSkill0::potBullets);
    t.Field("firePoint", &ZanniaSkill0::firePoint);
}

void ZanniaSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _attackDamage = Param(Column::DAMAGE);
    _maxAtkPercent = Share(Column::MAX_ATK_PERCENT);
    _hpPercentConvertBurnDamage = Share(Column::HP_PERCENT);
    _burnTime = Param(Column::BURN_TIME);
}

void ZanniaSkill0::OnCastEvent() {
    BaseHero& hero = *myHero;
    // Kept from the first cast on: 100 damage and a share of 0.5 of 80 ranged damage make 140.
    if (_totalDamage <= 0) _totalDamage = _attackDamage + _maxAtkPercent * hero.maxRangedDamage;
    auto* pot = BulletSpawner::Instance()->TakeBullet<ZanniaBulletSkillActive>(hero.BySkin(potBullets));
    if (!pot) return;
    // The burn's share and time go along with the pot, since the fire starts where it lands and
    // not here.
    pot->Init({.damage = _totalDamage,
               .shooter = &hero,
               .from = hero.PointOfBody(firePoint),
               .point = SkillPosition,
               .time = kZanniaThrowTime},
              _hpPercentConvertBurnDamage, _burnTime);
}

// ---- stolen resistance ----

void ZanniaSkill1::ReadLevel() {
    _duration = Param(Column::DURATION);
    _reduceResPercent = Share(Column::REDUCE_RESISTANCE_PERCENT);
    Listen(myHero->OnDealDamage, &ZanniaSkill1::HandleTriggerSkill);
}

// Runs at each damage she deals, but an enemy already stripped answers 0 and gives her nothing. If
// she has died meanwhile, the enemy still loses its resistance and she gains nothing.
void ZanniaSkill1::HandleTriggerSkill(const Hit& hit) {
    if (!DecidesToCast()) return;
    const float amount = ReduceResist(hit.target);
    if (amount > 0 && !myHero->isDead) IncreaseDamage(amount);
}

float ZanniaSkill1::ReduceResist(BaseUnit* enemy) {
    // The dead and vanished are cleared out first, so the list does not grow through the battle.
    // Who lives stays in it even after the effect has run out, and is not stripped a second time.
    std::erase_if(lstEnemy, [](const auto& known) { return !known || known->IsDead(); });
    if (!enemy || enemy->IsDead() || std::find(lstEnemy.begin(), lstEnemy.end(), enemy) != lstEnemy.end())
        return 0;
    lstEnemy.push_back(enemy);
    // A part of less than nothing would give resistance back.
    const float amount = std::max(enemy->resistance, 0.0f) * _reduceResPercent;
    // With 40 resistance and a share of 0.25 the enemy loses 10, and the same 10 becomes her
    // damage. At -20 the amount is 0, yet the enemy counts as stripped.
    Lay<ReduceResistanceEffect>(EffectIdConstants::REDUCE_RESISTANCE, enemy,
                                [&](auto& effect) { effect.SetResistanceChange(amount, _duration, enemy); });
    return amount;
}

// Resistance turns into damage one for one, and lasts as long as the enemy's loss.
void ZanniaSkill1::IncreaseDamage(float amount) {
    BaseHero* hero = myHero.Get();
    Lay<BuffDamageZanniaSkill1>(EffectIdConstants::INCREASE_DAMAGE_ZANNIA, hero,
                                [&](auto& effect) { effect.SetAttackDamageChange(amount, _duration, hero); });
}

// ---- the heat ----

void ZanniaSkill2::ReadLevel() {
    _duration = Param(Column::DURATION);
    _aspdBonusPercent = Share(Column::ASPD_BONUS);
    _valueConvertAspd = Param(Column::VALUE_CONVERT0);
    _aspdConvertPercent = Share(Column::ASPD_CONVERT_PERCENT);
    _atkBonus = Param(Column::ATTACK_INCREASE);
    _valueConvertAtk = Param(Column::VALUE_CONVERT1);
    _atkConvert = Param(Column::DAMAGE_BONUS);
    Listen(myHero->OnKill, &ZanniaSkill2::HandleTriggerSkill);
}

void ZanniaSkill2::HandleTriggerSkill(const Hit&) {
    BaseHero& hero = *myHero;
    if (!DecidesToCast() || hero.isDead) return;  // her fires outlive her
    // The old buff goes first, so a new kill starts the full time again instead of adding a second
    // buff.
    hero.RemoveEffect(EffectIdConstants::BUFF_ZANNIA_SKILL2);
    // Both bonuses are kept once they are above zero. With 50 resistance, a base of 0.1, and 0.02
    // for every 10 points, she is 0.2 faster; a base of 5 and 3 for every 25 points give 11
    // damage. Neither divisor may be zero.
    if (_damageBonus <= 0 || _aspdBonus <= 0) {
        const float faster = _aspdBonusPercent + hero.resistance / _valueConvertAspd * _aspdConvertPercent;
        _aspdBonus = StatsUtils::GetAttackSpeedIncrease(faster, hero.attackTime);
        _damageBonus = _atkBonus + hero.resistance / _valueConvertAtk * _atkConvert;
    }
    Lay<BuffZanniaSkill2>(EffectIdConstants::BUFF_ZANNIA_SKILL2, &hero,
                          [&](auto& effect) { effect.SetData(_damageBonus, _aspdBonus, _duration, &hero); });
}

// ---- the spark ----

void ZanniaSkill3::Describe(Type<ZanniaSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("sparkBullets", &ZanniaSkill3::sparkBullets);
}

void ZanniaSkill3::ReadLevel() {
    _damage = Param(Column::DAMAGE);
    _resistancePercentConvert = Share(Column::PERCENT_CONVERT_RESIST);
    _reduceTime = Param(Column::REDUCE_TIME);
    _duration = Param(Column::DURATION);
}

void ZanniaSkill3::CastByItself() {
    if (HasTarget()) BaseSkillHero::CastByItself();
}

void ZanniaSkill3::OnCastEvent() {
    // The target may have fallen between the beginning of the cast and this moment of the clip, so
    // it is looked at again. Without one nothing is thrown.
    if (!HasTarget()) return StopCooldown();
    BaseHero& hero = *myHero;
    // Her resistance is read at each throw, unlike the pot's stored total: 30 and a share of 0.5
    // of 40 make 50.
    LaunchBullet(hero.BySkin(sparkBullets), {.damage = _damage + _resistancePercentConvert * hero.resistance,
                                             .shooter = &hero,
                                             .from = hero.FirePoint(),
                                             .target = hero.target.Get(),
                                             .time = kZanniaThrowTime,
                                             .onWound = {this, &ZanniaSkill3::HandleMarkEnemy}});
}

// Called when the spark wounds. Whoever died of it gets no mark, so that death does not shorten
// the wait for the pot.
void ZanniaSkill3::HandleMarkEnemy(BaseUnit* enemy) {
    if (enemy->IsDead()) return;
    Lay<ZanniaSkill3Mark>(EffectIdConstants::ZANNIA_SKILL3_MARK, enemy, [&](ZanniaSkill3Mark& mark) {
        mark.SetData(enemy, _duration, {this, &ZanniaSkill3::HandleEnemyMarkedDie});
        mark.SetSkin(myHero->SkinId());
    });
}

void ZanniaSkill3::HandleEnemyMarkedDie(const Hit&) {
    // The skill that the player orders, which for her is the pot.
    BaseSkillHero& pot = *myHero->skillModule->OrderedSkill();
    pot.ShortenCooldown(pot.cooldown(), _reduceTime);
}
