/*
 * Gives a boss a bite that hits for twice its victim's maximum health, and four skills beside it.
 * One event of the bite clip drives both the strike and the count of bites that ends in a healing.
 * The pounce gathers victims while it is being cast and hits them together in OnHit, whereas the
 * lightning takes whoever is his target at that moment.
 */
#include "battle/enemies/bosses/wolf.h"

#include "battle/bullets/thunder.h"
#include "battle/effects/skill_kit.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(Wolf);
REGISTER_COMPONENT(WolfSkill0);
REGISTER_COMPONENT(WolfSkill1);
REGISTER_COMPONENT(WolfSkill2);
REGISTER_COMPONENT(WolfSkill3);

static constexpr std::string_view kWolfBite = Anim::ATTACK_MELEE_NAME;

void Wolf::Describe(Type<Wolf>& t) {
    t.Base<BaseEnemy>();
    t.Field("blockerPlace", &Wolf::blockerPlace);
}

void Wolf::RegisterAnimationEvents() { SubscribeAnimationEvent({this, &Wolf::Attack}, kWolfBite); }

void Wolf::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    for (const std::string& clip : clipNames._nameMeleeAttack) needs.Clip(clip, kWolfBite);
}

void Wolf::Attack() {
    // A victim with 300 maximum health gets a hit of 600, however little it has left.
    if (target) EventAttack({2 * target->maxHealth, DamageType::KO, AttackType::AOE, this, target.Get()});
}

void Wolf::PlayAttackSound() { SoundManager::Instance().PlaySound(AttackSound.Audios.front()); }

void Wolf::SetDirection(Vec2 value) {
    if (!isStunned) BaseEnemy::SetDirection(value);
}

Vec2 Wolf::GetCombatPoint(const BaseUnit*) const { return PointBesideBody(blockerPlace); }

// Alive, he ignores a missing or stunned blocker and keeps his present target. Dead, he makes the
// blocker wait before the base class lets it go.
void Wolf::StopFor(BaseUnit* blocker) {
    if (IsDead())
        Start(SendBlockerAwayLater(blocker));
    else if (blocker && !blocker->isStunned)
        BaseEnemy::StopFor(blocker);
}

Routine Wolf::SendBlockerAwayLater(LifeRef<BaseUnit> blocker) {
    co_await Seconds(_timeDelayToReadyAttack);
    // He may be alive again after the wait, and then the base StopFor would take the blocker as
    // his target instead of freeing it.
    if (IsDead()) BaseEnemy::StopFor(blocker.Get());
}

// ---- his skills ----

void WolfSkill0::PlaySkill() {
    _listTargetAffected.clear();
    SkillKit::OpenCircle({enemy->Position(), Reach(), LayerConstants::ALLY_ONLY, GetDurationSkill()},
                         {this, &WolfSkill0::Catch});
    HighTableBossSkill::PlaySkill();
}

void WolfSkill0::Catch(BaseUnit* unit) {
    // A unit reported twice must stay one entry, or OnHit would strike it twice.
    if (std::find(_listTargetAffected.begin(), _listTargetAffected.end(), unit) == _listTargetAffected.end())
        _listTargetAffected.emplace_back(unit);
}

void WolfSkill0::OnHit() {
    for (const LifeRef<BaseUnit>& unit : _listTargetAffected) {
        if (!unit || unit->IsDead()) continue;
        enemy->EventAttack({damage, TypeOfDamage(), AttackType::RANGED, enemy.Get(), unit.Get()});
        SkillKit::Stun(unit.Get(), stunTime);
    }
}

void WolfSkill1::Describe(Type<WolfSkill1>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("mealEffect", &WolfSkill1::mealEffect);
}

void WolfSkill1::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    enemy->SubscribeAnimationEvent({this, &WolfSkill1::CountBite}, kWolfBite);
}

void WolfSkill1::CountBite() {
    // With bitesToMeal at 3, two bites return here and the third resets the count and heals. Bites
    // without a target count too.
    if (++_countTriggerSkill < bitesToMeal) return;
    _countTriggerSkill = 0;
    // At once: a healing of half a second would give twice as much.
    if (SkillKit::Heal(enemy.Get(), healing * enemy->maxHealth))
        SkillKit::Show(mealEffect, enemy->EffectPoint());
}

void WolfSkill2::Describe(Type<WolfSkill2>& t) {
    t.Base<HighTableBossSkill>();
    t.Field("_idEffect", &WolfSkill2::_idEffect);
    t.Field("_effectSkill", &WolfSkill2::_effectSkill);
    t.Field("candlePoint", &WolfSkill2::candlePoint);
}

void WolfSkill2::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim) return;
    SkillKit::Show(_effectSkill, enemy->Position());
    if (auto* chain = PutEffect<WolfLightning>(_idEffect, enemy->Position())) {
        // With damage 200 and leapDamage 0.5 the chain is given 100, while the direct hit below
        // carries the full 200.
        chain->SetEffect(enemy.Get(), victim, {leaps, damage * leapDamage, leapRange, TypeOfDamage()});
        chain->Init();
    }
    EffectThunder::Show(enemy->PointBesideBody(candlePoint), victim->Position());
    enemy->EventAttack({damage, TypeOfDamage(), AttackType::AOE, enemy.Get(), victim});
}

void WolfSkill3::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    enemy->RefuseEffects(EFFECT_TYPE::STUN);
    enemy->RefuseEffectId(EffectIdConstants::SLOW_GLACIA);
}
