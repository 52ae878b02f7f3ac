/*
 * Holds the skills of the keeper and of the dragon. The keeper's blaze casts itself whenever its
 * cooldown ends and hangs a chance of burning on his melee blows for as long as it lasts. The
 * dragon's breath chooses one of two roads, and its fire animation calls back through
 * EventSpawnImpact to lay one burning patch after another. Her fireball marks the place of a
 * random unit in range and later flies to that place.
 */
#include "battle/enemies/bosses/shelf_dragon_skills.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/enemy_shells.h"
#include "battle/effects/skill_kit.h"
#include "data/formulas/random_utils.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(DragonKeeperSkill0);
REGISTER_COMPONENT(DragonKeeperSkill1);
REGISTER_COMPONENT(DragonKeeperSkill2);
REGISTER_COMPONENT(ShelfDragonSkill0);
REGISTER_COMPONENT(EventSpawnImpact);
REGISTER_COMPONENT(ShelfDragonSkill1);

// ---- the keeper ----

void DragonKeeperSkill1::OnHit() {
    SkillKit::RaiseByPart(enemy.Get(), StatType::ATTACK_SPEED, haste, hasteTime,
                          {.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
}

namespace {
constexpr std::string_view kBlazeClip = Anim::SKILL3_NAME;
constexpr int kBlazeTrack = 1;
}  // namespace

void DragonKeeperSkill2::Describe(Type<DragonKeeperSkill2>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("blazeEffect", &DragonKeeperSkill2::blazeEffect);
}

void DragonKeeperSkill2::AskForClips(ClipNeeds& needs) const { needs.Clip(kBlazeClip); }

void DragonKeeperSkill2::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    // The first blaze comes after a full cooldown and not as soon as he appears.
    StartCooldown();
}

// The end of the cooldown is itself the trigger, so the blaze does not wait to be chosen between
// blows. A dead keeper is marked ready but casts nothing.
void DragonKeeperSkill2::SetReady() {
    isReady = true;
    if (!enemy->IsDead()) PlaySkill();
}

void DragonKeeperSkill2::PlaySkill() {
    BaseSkillEnemy::PlaySkill();
    BeginBuff();
    TimerService::Instance().Invoke(this, &DragonKeeperSkill2::ExpireBuff, blazeTime);
}

void DragonKeeperSkill2::BeginBuff() {
    // Ending the old blaze first keeps TriggerBurn from being subscribed twice, which would roll
    // for a burn twice with each blow.
    ExpireBuff();
    enemy->SetMixAnimation(kBlazeClip, true, kBlazeTrack);
    enemy->PlaySkillSound(2);
    Lay(blazeEffect, enemy.Get(), blazeTime);
    SkillKit::RaiseByPart(enemy.Get(), StatType::DAMAGE, strength, blazeTime,
                          {.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
    enemy->OnAttack += {this, &DragonKeeperSkill2::TriggerBurn};
}

void DragonKeeperSkill2::TriggerBurn(const Hit& hit) {
    if (hit.attackType != AttackType::MELEE || hit.target->IsDead()) return;
    if (RandomUtils::RollChance(burnChance, battleDice))
        SkillKit::Burn(hit.target, hit.target->health * burnPart, burnTime, enemy.Get(), {.size = 0.5f});
}

void DragonKeeperSkill2::ExpireBuff() {
    // The timer may fire when the enemy is already gone.
    if (!enemy) return;
    enemy->ClearMixAnimation(kBlazeTrack);
    enemy->OnAttack -= {this, &DragonKeeperSkill2::TriggerBurn};
}

// ---- the dragon ----

void ShelfDragonSkill0::Describe(Type<ShelfDragonSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("fireAnimator", &ShelfDragonSkill0::fireAnimator);
    t.Field("_listPosImpact1", &ShelfDragonSkill0::_listPosImpact1);
    t.Field("_listPosImpact2", &ShelfDragonSkill0::_listPosImpact2);
}

void ShelfDragonSkill0::OnHit() {
    // The upper bound is not drawn, so this gives 1 or 2, which picks both the animation's trigger
    // and the list of places in SpawnImpact.
    _indexRandom = RandomUtils::Range(1, 3, battleDice);
    SceneObject& fire = fireAnimator->Object();
    fire.SetWorldPosition({});  // its animations know the roads by their places on the map
    fire.SetActive(true);
    fireAnimator->SetTrigger("anim_fire_" + std::to_string(_indexRandom));
    TimerService::Instance().Invoke(this, &ShelfDragonSkill0::ResetAttack, GetDurationSkill());
}

// Runs at the end of the cast, and earlier when the dragon falls asleep. Setting the index back
// lets the next breath begin at the first place of its road.
void ShelfDragonSkill0::ResetAttack() {
    if (fireAnimator) fireAnimator->Object().SetActive(false);
    _indexPos = 0;
}

void ShelfDragonSkill0::SpawnImpact() {
    const std::vector<Vec2>& road = _indexRandom == 1 ? _listPosImpact1 : _listPosImpact2;
    // Each call takes the next place, so on a road of three the fourth call does nothing. The
    // index moves on even where PutEffect yields no patch.
    if (_indexPos >= road.size()) return;
    if (auto* zone = PutEffect<ShelfDragonBreathPatch>(EffectIdConstants::ENEMY_17_DRAGON_SKILL_1_IMPACT,
                                                       road[_indexPos++]))
        zone->InitImpact(enemy.Get(), interval, damage, burnTime);
}

void EventSpawnImpact::Describe(Type<EventSpawnImpact>& t) {
    t.Base<Component>();
    t.Field("objControl", &EventSpawnImpact::objControl);
    t.Action("InitImpact", &EventSpawnImpact::InitImpact);
}

void EventSpawnImpact::InitImpact() {
    if (objControl) objControl->SpawnImpact();
}

void ShelfDragonSkill1::Describe(Type<ShelfDragonSkill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("targetAttack", &ShelfDragonSkill1::targetAttack);
    t.Field("_rangeCircle", &ShelfDragonSkill1::_rangeCircle);
}

void ShelfDragonSkill1::PlaySkill() {
    // With nobody in range the base cast is run directly, which passes over the clip, the mark and
    // the sound.
    if (!ChoosePlace()) return BaseSkillEnemy::PlaySkill();
    AnimatedSkill::PlaySkill();
    targetAttack->SetWorldPosition(targetPos);
    targetAttack->SetActive(true);
    enemy->PlaySkillSound(RandomUtils::Range(1, 3, otherDice));
}

// What is kept is a place and not a unit, so the ball goes where the unit stood when the cast
// began.
bool ShelfDragonSkill1::ChoosePlace() {
    const SkillKit::UnitsIn units({enemy->Position(), _rangeCircle, LayerConstants::ALLY_ONLY});
    if (units.size() == 0) return false;
    // The empty case has returned above, since there would be no index to draw. Three units give
    // 0, 1 or 2.
    const int drawn = RandomUtils::Range(0, static_cast<int>(units.size()), battleDice);
    targetPos = units[static_cast<size_t>(drawn)]->Position();
    return true;
}

void ShelfDragonSkill1::OnHit() {
    if (auto* ball = PutBullet<ShelfDragonFireball>(BulletIdConstants::ENEMY_17_DRAGON, FirePoint()))
        ball->Init(damage, 1, enemy.Get(), targetPos);
    // The mark goes away even when no ball could be had.
    HideMark();
}
