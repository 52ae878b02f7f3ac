#include "battle/enemies/bosses/wolf.h"

#include "battle/bullets/thunder.h"
#include "battle/effects/skill_kit.h"
#include "data/names/animation_names.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(WolfEnemy39);
REGISTER_COMPONENT(WolfEnemy39Skill0);
REGISTER_COMPONENT(WolfEnemy39Skill1);
REGISTER_COMPONENT(WolfEnemy39Skill2);
REGISTER_COMPONENT(WolfEnemy39Skill3);

static constexpr std::string_view kWolfBite = Anim::ATTACK_MELEE_NAME;

void WolfEnemy39::Describe(Type<WolfEnemy39>& t) {
    t.Base<BaseEnemy>();
    t.Field("blockerPlace", &WolfEnemy39::blockerPlace);
}

void WolfEnemy39::RegisterAnimationEvents() {
    SubscribeAnimationEvent({this, &WolfEnemy39::Attack}, kWolfBite);
}

void WolfEnemy39::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    for (const std::string& clip : clipNames._nameMeleeAttack) needs.Clip(clip, kWolfBite);
}

void WolfEnemy39::Attack() {
    if (target) EventAttack({2 * target->maxHealth, DamageType::KO, AttackType::AOE, this, target.Get()});
}

void WolfEnemy39::PlayAttackSound() { SoundManager::Instance().PlaySound(AttackSound.Audios.front()); }

void WolfEnemy39::SetDirection(Vec2 value) {
    if (!isStun) BaseEnemy::SetDirection(value);
}

Vec2 WolfEnemy39::GetCombatPoint(const BaseUnit*) const { return PlaceBeside(blockerPlace); }

void WolfEnemy39::StopFor(BaseUnit* challenger) {
    if (IsDead())
        Start(SendChallengerAway(challenger));
    else if (challenger && !challenger->isStun)
        BaseEnemy::StopFor(challenger);
}

Routine WolfEnemy39::SendChallengerAway(LifeRef<BaseUnit> challenger) {
    co_await Seconds(_timeDelayToReadyAttack);
    if (IsDead()) BaseEnemy::StopFor(challenger.Get());
}

// ---- his skills ----

void WolfEnemy39Skill0::PlaySkill() {
    _listTargetAffected.clear();
    SkillKit::OpenCircle({enemy->Position(), Reach(), LayerConstants::ALLY_ONLY, GetDurationSkill()},
                         {this, &WolfEnemy39Skill0::Catch});
    BossSkill::PlaySkill();
}

void WolfEnemy39Skill0::Catch(BaseUnit* unit) {
    if (std::find(_listTargetAffected.begin(), _listTargetAffected.end(), unit) == _listTargetAffected.end())
        _listTargetAffected.emplace_back(unit);
}

void WolfEnemy39Skill0::OnHit() {
    for (const LifeRef<BaseUnit>& unit : _listTargetAffected) {
        if (!unit || unit->IsDead()) continue;
        enemy->EventAttack({damage, TypeOfDamage(), AttackType::RANGED, enemy.Get(), unit.Get()});
        SkillKit::Stun(unit.Get(), stunTime);
    }
}

void WolfEnemy39Skill1::Describe(Type<WolfEnemy39Skill1>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("mealEffect", &WolfEnemy39Skill1::mealEffect);
}

void WolfEnemy39Skill1::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    enemy->SubscribeAnimationEvent({this, &WolfEnemy39Skill1::CountBite}, kWolfBite);
}

void WolfEnemy39Skill1::CountBite() {
    if (++_countTriggerSkill < bitesToMeal) return;
    _countTriggerSkill = 0;
    // At once: a healing of half a second would give twice as much.
    if (SkillKit::Heal(enemy.Get(), healing * enemy->maxHealth))
        SkillKit::Show(mealEffect, enemy->EffectPoint());
}

void WolfEnemy39Skill2::Describe(Type<WolfEnemy39Skill2>& t) {
    t.Base<BossSkill>();
    t.Field("_idEffect", &WolfEnemy39Skill2::_idEffect);
    t.Field("_effectSkill", &WolfEnemy39Skill2::_effectSkill);
    t.Field("candlePoint", &WolfEnemy39Skill2::candlePoint);
}

void WolfEnemy39Skill2::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim) return;
    SkillKit::Show(_effectSkill, enemy->Position());
    if (auto* chain = PutEffect<WolfLightning>(_idEffect, enemy->Position())) {
        chain->SetEffect(enemy.Get(), victim, {leaps, damage * leapDamage, leapWidth, TypeOfDamage()});
        chain->Init();
    }
    EffectThunder::Show(enemy->PlaceBeside(candlePoint), victim->Position());
    enemy->EventAttack({damage, TypeOfDamage(), AttackType::AOE, enemy.Get(), victim});
}

void WolfEnemy39Skill3::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    enemy->RefuseEffects(EFFECT_TYPE::STUN);
    enemy->RefuseEffectId(EffectIdConstants::SLOW_GLACIA);
}
