/*
 * Keeps the readiness and the timing of a skill, from its row of data to the moment its enemy goes
 * on. SetData makes it ready, PlaySkill starts the cooldown and books ActionEndSkill for the end
 * of the cast, and EndSkill or StartEndSkillCoroutine releases the enemy.
 */
#include "battle/enemies/skill_enemy.h"

#include "data/names/animation_names.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

void BaseSkillEnemy::Describe(Type<BaseSkillEnemy>& t) {
    t.Base<Component>();
    t.Field("enemy", &BaseSkillEnemy::enemy);
    t.Field("isPassive", &BaseSkillEnemy::isPassive);
    t.Field("order", &BaseSkillEnemy::order);
}

void BaseSkillEnemy::OnWake() {
    if (!enemy) enemy = Object().GetInParents<BaseEnemy>();
}

void BaseSkillEnemy::SetData(const SkillData& dataSkill) {
    data = dataSkill;
    isReady = true;
}

bool BaseSkillEnemy::CheckCondition() const { return isReady && enemy->CheckCanSkill(); }

void BaseSkillEnemy::StartCooldown() {
    isReady = false;
    // SetReady has two overloads; the cast picks the one without arguments. SetReady(bool) cancels
    // the same one, so an old cooldown cannot overrule it.
    InvokeProxy::Iinvoke().Invoke(this, static_cast<void (BaseSkillEnemy::*)()>(&BaseSkillEnemy::SetReady),
                                  data.cooldown);
}

void BaseSkillEnemy::SetReady(bool ready) {
    isReady = ready;
    InvokeProxy::Iinvoke().CancelInvoke(this,
                                        static_cast<void (BaseSkillEnemy::*)()>(&BaseSkillEnemy::SetReady));
}

void BaseSkillEnemy::PlaySkill() {
    // The cooldown counts from the start of the cast: with 10 seconds and a cast of 2, the skill
    // is ready 8 seconds after the cast.
    StartCooldown();
    InvokeProxy::Iinvoke().Invoke(this, &BaseSkillEnemy::ActionEndSkill, GetDurationSkill());
}

void BaseSkillEnemy::PlayCast(std::string_view animation, int sound) {
    enemy->SetAnimation(animation, false, AnimationConstants::IDLE_NAME, true);
    if (sound >= 0) enemy->PlaySkillSound(sound);
}

float BaseSkillEnemy::GetDurationSkill() const { return enemy->attackSpeed; }

void BaseSkillEnemy::EndSkill(float timeOut) {
    InvokeProxy::Iinvoke().Invoke(this, &BaseSkillEnemy::LetEnemyGoOn, timeOut);
}

void BaseSkillEnemy::LetEnemyGoOn() {
    enemy->canAttack = true;
    enemy->ReadyToAttack();
    enemy->UpdateAIState();
}

void BaseSkillEnemy::StartEndSkillCoroutine(float timeOut) {
    Stop(endSkill);
    endSkill = Start(IEEndSkill(timeOut));
}

Routine BaseSkillEnemy::IEEndSkill(float timeOut) {
    co_await NextStep();
    enemy->SetReadyAttack(timeOut);
    co_await Seconds(timeOut);
    // A time shorter than the attack interval does not give canAttack back here.
    if (timeOut >= enemy->attackSpeed) enemy->canAttack = true;
    enemy->UpdateAIState();
}
