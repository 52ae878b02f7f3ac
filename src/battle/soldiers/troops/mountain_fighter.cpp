/*
 * Gives a melee soldier two skills and his sounds. The first counts enemies who die within a
 * circle around him and heals him for each, either when the drinking animation plays the skill or,
 * if another animation breaks in, one step later. The count in fallen links the two ways:
 * whichever reaches Heal first empties it, and the other finds nothing to do. The second skill
 * lays protection and a damage bonus on him for the same length of time.
 */
#include "battle/soldiers/troops/mountain_fighter.h"

#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(MountainFighter);
REGISTER_COMPONENT(MountainFighterSkill0);
REGISTER_COMPONENT(MountainFighterSkill1);

void MountainFighter::Attack() {
    Soldier::Attack();
    SoundManager::Instance().PlayBarrackMountainFighterCast();
}

void MountainFighter::SetDeathState() {
    Soldier::SetDeathState();
    SoundManager::Instance().PlayBarrackMountainFighterDie();
}

// ---- the drink ----

void MountainFighterSkill0::Describe(Type<MountainFighterSkill0>& t) {
    t.Base<TriggeredSkill>();
    t.Field("audioSkill", &MountainFighterSkill0::audioSkill);
    t.Field("_detectRange", &MountainFighterSkill0::_detectRange);
}

void MountainFighterSkill0::StartListening() {
    TriggeredSkill::StartListening();
    // The circle's own activity tells whether the handlers are hooked. A second call must not hook
    // them again, or each death would count twice; the range is read again every time, since it
    // may have changed.
    if (!_detectRange->IsActive()) {
        _detectRange->Object().SetActive(true);
        _detectRange->UnitInRange += {this, &MountainFighterSkill0::HandleEnemyInRange};
        _detectRange->UnitOutRange += {this, &MountainFighterSkill0::HandleEnemyOutRange};
        Troop().animationStarted += {this, &MountainFighterSkill0::HandleStartAnim};
    }
    _detectRange->SetRange(Number("healing_range"));
}

void MountainFighterSkill0::StopListeningToSignals() {
    TriggeredSkill::StopListeningToSignals();
    // Drops the drinks still owed, so a Heal that is already on its way does nothing.
    fallen = 0;
    // Those still in the circle each carry a handler of this skill, and no signal of their leaving
    // will be heard once the lines below have run.
    for (const auto& unit : _detectRange->listUnitDetect)
        if (unit) HandleEnemyOutRange(unit.Get());
    _detectRange->UnitInRange -= {this, &MountainFighterSkill0::HandleEnemyInRange};
    _detectRange->UnitOutRange -= {this, &MountainFighterSkill0::HandleEnemyOutRange};
    Troop().animationStarted -= {this, &MountainFighterSkill0::HandleStartAnim};
    _detectRange->Object().SetActive(false);
}

void MountainFighterSkill0::HandleEnemyInRange(BaseUnit* unit) {
    // Unhooking first leaves exactly one handler, even if the same enemy is reported twice.
    HandleEnemyOutRange(unit);
    unit->OnGetKilled += {this, &MountainFighterSkill0::HandleOnKill};
}

void MountainFighterSkill0::HandleEnemyOutRange(BaseUnit* unit) {
    unit->OnGetKilled -= {this, &MountainFighterSkill0::HandleOnKill};
}

void MountainFighterSkill0::HandleOnKill(const Hit& hit) {
    using namespace AnimationConstants;
    // One death counts once, even if the body rises again as another enemy before the circle has
    // noticed that it left.
    HandleEnemyOutRange(hit.target);
    Soldier& fighter = Troop();
    if (fighter.isSilent || fighter.IsDead() || !_detectRange->IsActive()) return;
    if (fighter.health >= fighter.maxHealth) return;  // a drink would only cost him a blow
    ++fallen;
    // On his way to the flag he does not stop to drink; the healing comes without the animation.
    if (fighter.myState() == Blocker::AI_STATE::RALLY) return HealSoon();
    SkillKit::Adorn(EffectIdConstants::MOUNTAIN_FIGHTER_REFILL, &fighter);
    // No healing happens here: it comes when the animation calls PlaySkill, or through
    // HandleStartAnim if another clip takes over.
    fighter.SetAnimation(skillData->trigger, false, fighter.IsMoving() ? RUN_NAME : IDLE_NAME, true);
}

// Called away with the tankard at his lips, as he is whenever the fallen one was his own, he still has his
// drink.
void MountainFighterSkill0::HandleStartAnim(std::string_view name) {
    // The drinking clip itself must not count as an interruption, or he would be healed before he
    // has drunk.
    if (fallen > 0 && name != skillData->trigger) HealSoon();
}

// One healing takes the place of another, so all who fall in one step count together.
void MountainFighterSkill0::HealSoon() {
    // The delay is the length of one step. If two enemies fall in the same step, the second call
    // replaces the first and Heal finds fallen at 2.
    TimerService::Instance().Invoke(this, &MountainFighterSkill0::Heal, TimeManager::GetDeltaTime());
}

void MountainFighterSkill0::Heal() {
    // The drink may have been taken already, by the animation or by the timer.
    if (fallen == 0) return;
    // The count is emptied as it is read, so no death is paid for twice. With 3 fallen and 30
    // health for each, he gets 90.
    SkillKit::Heal(myUnit.Get(), static_cast<float>(std::exchange(fallen, 0)) * Number("healing_health"));
    SkillKit::Show(EffectIdConstants::MOUNTAIN_FIGHTER_CHEERS, myUnit->Position());
    SoundManager::Instance().PlaySound(audioSkill);
}

// ---- the face of stone ----

void MountainFighterSkill1::Describe(Type<MountainFighterSkill1>& t) {
    t.Base<TriggeredSkill>();
    t.Field("audioSkill", &MountainFighterSkill1::audioSkill);
}

void MountainFighterSkill1::PlaySkill() {
    StartCooldown();
    BaseUnit* fighter = myUnit.Get();
    // One duration serves protection, shield and damage bonus, so that all three end together.
    const float time = Number("effect_lifetime");
    SkillKit::Protect(fighter, Share("reduced_damage"), time);
    Lay(EffectIdConstants::MOUNTAIN_SHIELD_EFFECT, fighter, time);
    // A fixed part and a share of his greatest health, not of what he has left: 10 with 0.05 of
    // 400 makes 30. It is reckoned once, so health gained while the effect lasts does not raise
    // it.
    const float bonus = Number("pure_damage_bonus") + fighter->maxHealth * Share(Column::hp_per);
    Lay<DamageBonusEachAttacksEffect>(EffectIdConstants::DAMAGE_BONUS_EACH_ATTACK_EFFECT, fighter,
                                      [&](DamageBonusEachAttacksEffect& effect) {
                                          effect.SetData(time, fighter->Position(), fighter, 1, false);
                                          effect.SetBonusDamage(bonus, DamageType::DIRECT);
                                      });
    SoundManager::Instance().PlaySound(audioSkill);
}
