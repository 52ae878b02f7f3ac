/*
 * Gives a soldier his own sounds and melee clip, and two skills that live on his signals. The
 * first hears OnAttack and marks the unit that was struck, or renews the mark it already bears.
 * The second hears OnTakeDamage, looks at his health a moment later, and lays or ends three
 * lasting effects as the health crosses a threshold. Both skills subscribe in StartListening,
 * unsubscribe in StopListeningToSignals, and begin nothing new while the unit is silent.
 */
#include "battle/soldiers/troops/silver_knight.h"

#include "battle/effects/mark_effects.h"
#include "battle/effects/skill_kit.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SilverKnight);
REGISTER_COMPONENT(SilverKnightSkill0);
REGISTER_COMPONENT(SilverKnightSkill1);

void SilverKnight::Attack() {
    Soldier::Attack();
    SoundManager::Instance().PlayBarrackSilverKnightCast();
}

void SilverKnight::SetDeathState() {
    Soldier::SetDeathState();
    SoundManager::Instance().PlayBarrackSilverKnightDie();
}

std::string_view SilverKnight::ChooseClip(AnimationType type) {
    return type == AnimationType::MELEE_ATTACK ? RandomMeleeAnimation() : Soldier::ChooseClip(type);
}

void SilverKnight::AskForClips(ClipNeeds& needs) const {
    Soldier::AskForClips(needs);
    needs.Blow(Anim::ATTACK_MELEE2_NAME);
}

// ---- the mark ----

void SilverKnightSkill0::Describe(Type<SilverKnightSkill0>& t) {
    t.Base<SoldierSkill>();
    t.Field("audioSkill", &SilverKnightSkill0::audioSkill);
}

void SilverKnightSkill0::StartListening() {
    SoldierSkill::StartListening();
    // Taking the handler off first keeps a single subscription when listening starts twice; with
    // two, one blow would mark its victim twice.
    myUnit->OnAttack -= {this, &SilverKnightSkill0::HandleOnAttack};
    myUnit->OnAttack += {this, &SilverKnightSkill0::HandleOnAttack};
}

void SilverKnightSkill0::StopListeningToSignals() {
    SoldierSkill::StopListeningToSignals();
    myUnit->OnAttack -= {this, &SilverKnightSkill0::HandleOnAttack};
}

void SilverKnightSkill0::HandleOnAttack(const Hit& hit) {
    // The burst is an attack too, of the type OTHER.
    if (hit.target && !hit.target->IsDead() && hit.attackType != AttackType::OTHER && !myUnit->isSilent)
        Mark(hit.target);
}

void SilverKnightSkill0::Mark(BaseUnit* victim) {
    constexpr int kMark = EffectIdConstants::WARRIOR_MARK_EFFECT;
    const float factor = Share("damage_bonus_by_magic_resistance"), time = Number("effect_lifetime");
    // The cast gives null both when there is no effect under this id and when it is of another
    // class, and both lead to a new mark. Only a new mark is told the stack_count; a known one
    // keeps its own.
    if (auto* known = dynamic_cast<WarriorMarkEffect*>(victim->GetEffect(kMark)))
        known->Mark(myUnit.Get(), factor, time);
    else
        Lay<WarriorMarkEffect>(kMark, victim, [&](WarriorMarkEffect& mark) {
            mark.SetData(victim, myUnit.Get(), factor, time, static_cast<int>(Number("stack_count")));
        });
    SoundManager::Instance().PlaySound(audioSkill);
}

// ---- the rage ----

void SilverKnightSkill1::Init() {
    SoldierSkill::Init();
    _hasEffect = false;
    _visualLifeStealEffect = _aspdEffect = _lifeStealEffect = nullptr;
}

void SilverKnightSkill1::StartListening() {
    SoldierSkill::StartListening();
    myUnit->OnTakeDamage -= {this, &SilverKnightSkill1::HandleOnTakeDamage};
    myUnit->OnTakeDamage += {this, &SilverKnightSkill1::HandleOnTakeDamage};
    // A knight who is already below the threshold when he starts gets the rage now, without
    // waiting for a hit.
    OnChangingHealth();
}

void SilverKnightSkill1::StopListeningToSignals() {
    SoldierSkill::StopListeningToSignals();
    myUnit->OnTakeDamage -= {this, &SilverKnightSkill1::HandleOnTakeDamage};
}

void SilverKnightSkill1::HandleOnTakeDamage(const Hit&) {
    // The health is read one delta time later, outside the damage signal. He may be silenced in
    // between, so OnChangingHealth tests isSilent again.
    if (!myUnit->isSilent)
        TimerService::Instance().Invoke(this, &SilverKnightSkill1::OnChangingHealth,
                                        TimeManager::GetDeltaTime());
}

void SilverKnightSkill1::OnChangingHealth() {
    if (myUnit->isSilent) return;
    const float health = myUnit->HealthPercent();
    // Zero health does not count as low, so the rage ends at a check that finds him dead. With a
    // condition of 0.4, 0.3 is low, while 0.4 and 0 are not.
    const bool isLow = health > 0 && health < Share("health_condition");
    // Acts only on a crossing, so further hits below the threshold do not lay the effects again.
    if (isLow != _hasEffect) isLow ? Buff() : EndBuff();
    constexpr float kNearly = 0.2f;
    // The exchange stores the new health and returns that of the last check. With a condition of
    // 0.4, a fall from 0.7 to 0.55 shows the warning, being under 0.6; a fall to 0.35 does not,
    // since the rage has begun.
    const bool isFalling = health < std::exchange(healthBefore, health);
    if (isFalling && !isLow && health < Share("health_condition") + kNearly)
        SkillKit::Adorn(EffectIdConstants::SILVER_KNIGHT_LOOSE_BUTTON, myUnit.Get());
}

void SilverKnightSkill1::Buff() {
    using namespace EffectIdConstants;
    _hasEffect = true;
    BaseUnit* knight = myUnit.Get();
    // None of the three effects runs out by itself, so each is kept in a field for EndBuff to end.
    _visualLifeStealEffect = Lay(SILVER_KNIGHT_RAGE_SHIELD_EFFECT, knight, UNTIL_REMOVED);
    _aspdEffect =
        SkillKit::RaiseByPart(knight, StatType::ATTACK_SPEED, Share(Column::ASPD_BONUS), UNTIL_REMOVED,
                              {.by = knight, .effectId = SILVER_KNIGHT_RAGE_ASPD_EFFECT});
    _lifeStealEffect = SkillKit::Raise(knight, StatType::LIFE_STEAL, Share("lifesteal_bonus"), UNTIL_REMOVED,
                                       {.by = knight, .effectId = SILVER_KNIGHT_RAGE_LIFE_STEAL_EFFECT});
}

void SilverKnightSkill1::EndBuff() {
    _hasEffect = false;
    // Each field is emptied before its effect expires, and an effect that has already gone gives
    // null and is passed over.
    for (LifeRef<DynamicEffect>* buff : {&_visualLifeStealEffect, &_aspdEffect, &_lifeStealEffect})
        if (DynamicEffect* effect = std::exchange(*buff, nullptr).Get()) effect->Expire();
}
