/*
 * Runs an enemy's skill from its table row to its blow. ReadRow stores the row and makes the skill
 * ready, CanBeCast asks for that and for a free enemy, and PlaySkill starts the cooldown and the
 * cast together. An AnimatedSkill then reaches Land by an animation event or by a timer, and Land
 * calls the skill's own OnHit. LetGoAfter and HoldCaster are two ways to give the enemy back to
 * its fight.
 */
#include "battle/enemies/enemy_skill.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/columns.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/timer_service.h"

void BaseSkillEnemy::Describe(Type<BaseSkillEnemy>& t) {
    t.Base<Component>();
    t.Field("enemy", &BaseSkillEnemy::enemy);
    t.Field("order", &BaseSkillEnemy::order);
}

void BaseSkillEnemy::OnWake() {
    if (!enemy) enemy = Object().GetInParents<BaseEnemy>();
}

// The row is assigned in place, so references that skills hold to columns of `data` show the new
// values.
void BaseSkillEnemy::ReadRow(const SkillData& dataSkill) {
    data = dataSkill;
    isReady = true;
}

// "25_28_31" gives 25, 28 and 31; a piece that is no number is logged and left out, and the others
// still count.
std::vector<int> BaseSkillEnemy::ListedEnemies() const {
    std::vector<int> ids;
    for (std::string_view piece : Split(data.content, Column::SPLIT_ITEM)) {
        if (int id = 0; ParseNumber(piece, id))
            ids.push_back(id);
        else
            Log::Error("[Skill] " + PlaceOf(this) + ": \"" + std::string(piece) + "\" is no enemy's id");
    }
    return ids;
}

bool BaseSkillEnemy::CanBeCast() const { return isReady && enemy->IsFreeToCast(); }

// The cast picks the SetReady without an argument from the two overloads. It is virtual, so a
// skill's own version runs when the time is up.
void BaseSkillEnemy::StartCooldown() {
    isReady = false;
    TimerService::Instance().Invoke(this, static_cast<void (BaseSkillEnemy::*)()>(&BaseSkillEnemy::SetReady),
                                    data.cooldown);
}

// After SetReady(false) no timer makes the skill ready again; something has to call SetReady or
// StartCooldown.
void BaseSkillEnemy::SetReady(bool ready) {
    isReady = ready;
    TimerService::Instance().CancelInvoke(this,
                                          static_cast<void (BaseSkillEnemy::*)()>(&BaseSkillEnemy::SetReady));
}

// Both times count from the start of the cast: a cooldown of 5 seconds and a cast of 2 leave 3
// seconds of waiting after it.
void BaseSkillEnemy::PlaySkill() {
    StartCooldown();
    TimerService::Instance().Invoke(this, &BaseSkillEnemy::OnCastEnded, GetDurationSkill());
}

float BaseSkillEnemy::GetDurationSkill() const { return enemy->attackTime; }

void BaseSkillEnemy::LetGoAfter(float timeOut) {
    TimerService::Instance().Invoke(this, &BaseSkillEnemy::LetEnemyGoOn, timeOut);
}

// The state is chosen last, when the enemy may already attack again.
void BaseSkillEnemy::LetEnemyGoOn() {
    enemy->canAttack = true;
    enemy->EndAttackWait();
    enemy->UpdateAIState();
}

// A new hold replaces one that is still running, so the older one can't free the enemy early.
void BaseSkillEnemy::HoldCaster(float timeOut) {
    Stop(endSkill);
    endSkill = Start(EndSkillAfter(timeOut));
}

Routine BaseSkillEnemy::EndSkillAfter(float timeOut) {
    co_await NextStep();
    enemy->PauseAttack(timeOut);
    co_await Seconds(timeOut);
    // With an attackTime of 1.5, a hold of 2 seconds gives the attack back, while one of 1 second
    // leaves canAttack as it is.
    if (timeOut >= enemy->attackTime) enemy->canAttack = true;
    enemy->UpdateAIState();
}

// ---- casts ----

void AnimatedSkill::Describe(Type<AnimatedSkill>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("windUpEffect", &AnimatedSkill::windUpEffect);
    t.Field("blowEffect", &AnimatedSkill::blowEffect);
    t.Field("showsAtVictim", &AnimatedSkill::showsAtVictim);
}

// The base has just made the skill ready. AT_ONCE leaves it so, AFTER_COOLDOWN takes it back for
// one cooldown, and AFTER_START_BATTLE until HandleStartBattle has started one.
void AnimatedSkill::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    if (!cast.hitAfter) enemy->SubscribeAnimationEvent({this, &AnimatedSkill::Land}, cast.event);
    if (cast.first == FirstCast::AFTER_COOLDOWN) StartCooldown();
    if (cast.first != FirstCast::AFTER_START_BATTLE) return;
    isReady = false;
    // It keeps listening while it is switched off: a god waits hidden for his fight.
    const EventDispatcher::Listener listener{this, &AnimatedSkill::HandleStartBattle};
    // This runs with each life, so the earlier registration is dropped before the new one is made.
    EventDispatcher::Instance().RemoveListener(EventID::StartBattle, listener);
    EventDispatcher::Instance().RegisterListener(EventID::StartBattle, listener);
}

void AnimatedSkill::AskForClips(ClipNeeds& needs) const {
    if (!cast.animation.empty()) needs.Clip(cast.animation, cast.hitAfter ? std::string_view() : cast.event);
}

// A fixed duration wins, then the length of the clip, then the enemy's attackTime.
float AnimatedSkill::GetDurationSkill() const {
    if (cast.duration > 0) return cast.duration;
    return cast.animation.empty() ? BaseSkillEnemy::GetDurationSkill()
                                  : enemy->GetAnimationLength(Animation());
}

void AnimatedSkill::PlaySkill() {
    BaseSkillEnemy::PlaySkill();
    if (!cast.animation.empty())
        enemy->SetAnimation(Animation(), false, enemy->ChooseClip(AnimationType::IDLE), true);
    if (cast.sound >= 0 && !cast.soundsAtHit) enemy->PlaySkillSound(cast.sound);
    // One who is chilled winds up more slowly, and his warning must not end before his blow.
    const float pace = enemy->GetAnimationSpeed();
    // At a pace of 0.5 a sign that lives 1 second is given 2. A pace of 0 is left out, as it would
    // divide by zero.
    if (BaseEffect* sign = Show(windUpEffect); sign && pace > 0 && pace < 1)
        sign->EndIn(sign->liveTime / pace);
    if (cast.endsSkill) LetGoAfter(GetDurationSkill());
    // No hitAfter means that the animation event calls Land; 0 is a set value and lands at once,
    // within this call.
    if (!cast.hitAfter) return;
    *cast.hitAfter > 0 ? TimerService::Instance().Invoke(this, &AnimatedSkill::Land, *cast.hitAfter) : Land();
}

// The event or timer may come after the caster's death, and then nothing lands.
void AnimatedSkill::Land() {
    if (enemy->IsDead()) return;
    if (cast.sound >= 0 && cast.soundsAtHit) enemy->PlaySkillSound(cast.sound);
    Show(blowEffect);
    OnHit();
}

// A reach of 3 gives size 3 around the caster; at the victim, or without a reach, the size is 1.
// Gives null when there is no effect or no unit to show it at.
BaseEffect* AnimatedSkill::Show(int effectId) const {
    const BaseUnit* unit = showsAtVictim ? enemy->target.Get() : enemy.Get();
    if (effectId <= 0 || !unit) return nullptr;
    const float reach = Reach();
    BaseEffect* effect = SkillKit::Show(effectId, unit->Position() + unit->DrawnShift()).Get();
    if (effect) effect->SetSize(showsAtVictim || reach <= 0 ? 1 : reach);
    return effect;
}

// Only for skills of a BaseRangedEnemy: the cast to a reference throws for any other enemy.
Vec2 AnimatedSkill::FirePoint() const { return dynamic_cast<BaseRangedEnemy&>(*enemy).GetFirePoint(); }

// Null for a missing, dead or flying target, so callers must check.
BaseUnit* AnimatedSkill::Victim() const {
    BaseUnit* victim = enemy->target.Get();
    return victim && !victim->IsDead() && !victim->IsType(UnitType::FLY) ? victim : nullptr;
}

void AnimatedSkill::Strike(BaseUnit* unit, float damage, DamageType type, AttackType attack) const {
    unit->EventGetAttacked({damage, type, attack, enemy.Get(), unit});
}

// Reach() is 0 unless the skill overrides it, and it is the radius here.
void AnimatedSkill::ForAllInReach(int layer, Callback<BaseUnit*> handler) const {
    SkillKit::OpenCircle({enemy->Position(), Reach(), layer}, std::move(handler));
}
