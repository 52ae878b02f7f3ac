/*
 * Runs one dragon's breath, its charged nova and its freezing passive. The breath starts by flying
 * to the target, whereas the nova is cast directly from code and ended by a timer. Ranged attack
 * events fill the nova's charge through the shared SkillState: once enough are counted, isReady
 * lets the soldier's next skill check pass. Casting empties the count again.
 */
#include "battle/soldiers/dragons/ice_dragon.h"

#include "battle/effects/skill_kit.h"
#include "battle/visuals/vfx_spawner.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(IceDragonSoldier);
REGISTER_COMPONENT(IceDragonSkill0);
REGISTER_COMPONENT(IceDragonSkill1);
REGISTER_COMPONENT(IceDragonSkillPassive);

// Skill 0 goes first. The nova needs no flight and no clip of its own, so it is cast on the spot.
bool IceDragonSoldier::StartSkill() {
    if (CheckSkillCondition(0))
        return FlyToTarget(0, {2.2f, 0}, SoundManager::Instance().dragon_ice_skill.at(0));
    if (!CheckSkillCondition(1)) return false;
    Face(rangeTarget->Position());
    CastSkill2();
    return true;
}

void IceDragonSoldier::OnCastBegin(float) {
    SkillKit::Show(EffectIdConstants::ICE_DRAGON_BREATH_SIGN, Aim());
}

// Relies on the second SoldierSkill of the object being an area skill; with another type there the
// reference cast throws std::bad_cast.
DragonAreaSkill& IceDragonSoldier::Nova() const { return dynamic_cast<DragonAreaSkill&>(*skills[1]); }

void IceDragonSoldier::CastSkill2() {
    // One length serves both the hold on attacks and the timer that ends the nova, so change them
    // together.
    constexpr float kSeconds = 1;
    SoundManager& sounds = SoundManager::Instance();
    sounds.PlaySound(sounds.dragon_ice_skill.at(1));
    PlayIdleAnim();
    Nova().PlaySkill();
    HoldAttack(kSeconds);
    TimerService::Instance().Invoke(this, &IceDragonSoldier::DoneSkill2, kSeconds);
}

void IceDragonSoldier::DoneSkill2() { Nova().StopDealDamage(); }

void IceDragonSoldier::MoveToRallyPoint() {
    // NormalAttack clears this flag; setting it here keeps a move to the flag from leaving the
    // dragon waiting on its last attack.
    readyToAttack = true;
    GrownDragon::MoveToRallyPoint();
}

void IceDragonSkill0::Wound(BaseUnit* unit) {
    // Uses the armour of the moment, not maxArmor: damage 20 with a share of 0.5 against 30 armour
    // makes 35.
    Strike(unit, Number(Column::DAMAGE) + Share(Column::PERCENT_CONVERT_ARMOR) * unit->armor,
           DamageType::MAGIC);
    SkillKit::Slow(unit, Number("ratio_slow"), Number("time_slow"));
}

// ---- the nova ----

void IceDragonSkill1::Init() {
    DragonAreaSkill::Init();
    _countStack = 0;
}

void IceDragonSkill1::UpgradeSkill(BaseUnit* unit, SkillState* given, TowerSkillTable* data) {
    SoldierSkill::UpgradeSkill(unit, given, data);  // without a cooldown
}

void IceDragonSkill1::StartListening() {
    SoldierSkill::StartListening();  // no animation casts it
    myUnit->SubscribeAnimationEvent({this, &IceDragonSkill1::HandleStack}, Anim::ATTACK_RANGE_NAME);
}

void IceDragonSkill1::StopListeningToSignals() {
    DragonAreaSkill::StopListeningToSignals();
    myUnit->UnsubscribeAnimationEvent({this, &IceDragonSkill1::HandleStack}, Anim::ATTACK_RANGE_NAME);
}

void IceDragonSkill1::HandleStack() {
    // The count rises only while the skill is not ready, since the left side is tested first. With
    // STACK at 5 the fifth shot makes it ready; shots after that add nothing to the count but show
    // the sign again.
    if (!state->isReady && ++_countStack >= static_cast<int>(Number(Column::STACK))) state->isReady = true;
    if (state->isReady) SkillKit::Adorn(EffectIdConstants::ICE_DRAGON_GLOBE_SIGN, myUnit.Get());
}

void IceDragonSkill1::PlaySkill() {
    // Charging starts from zero after each cast, whatever had made the skill ready.
    _countStack = 0;
    // The effect hangs on the dragon so that it moves along with it. If no effect can be had, the
    // damage below still runs.
    if (SceneObject* nova = VfxSpawner::Instance()->TakeEffect("Tower", VFX_SKILL, myUnit->Position()))
        nova->SetParent(myUnit->Object(), true);
    DragonAreaSkill::PlaySkill();
}

void IceDragonSkill1::Wound(BaseUnit* unit) {
    Strike(unit, Number(Column::DAMAGE) + Share("ratio_atk_convert") * myUnit->maxRangedDamage,
           DamageType::MAGIC);
    SkillKit::Freeze(unit, Number("time_freeze"));
}

void IceDragonSkillPassive::Afflict(BaseUnit* unit) {
    // The chance is rolled anew at each call. The decoration is given the freeze effect rather
    // than the unit.
    if (RandomUtils::RollChance(Share("chance"), battleDice))
        SkillKit::Adorn(EffectIdConstants::ICE_DRAGON_SUNDAE,
                        SkillKit::Freeze(unit, Number("time_freeze")).Get());
}
