/*
 * Carries a hero's skill from learning through cast and cooldown, and keeps pools of reusable
 * skill objects. A cast starts the wait, plays the hero's clip and remembers that its event is
 * due; the event lets the skill act, unless Break cuts the cast off first. Meanwhile a routine
 * marks the hero as busy, and gives him back once he idles, dies or runs out of time. The skill's
 * table has to be set before Learn, which reads the cooldown from it and hooks the skill to the
 * clip events.
 */
#include "battle/heroes/base_skill_hero.h"

#include "battle/heroes/base_hero.h"
#include "battle/ui/skill_button.h"
#include "data/names/columns.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SkillHeroSpawner);

void BaseSkillHero::Describe(Type<BaseSkillHero>& t) {
    t.Base<Component>();
    t.Field("myType", &BaseSkillHero::myType);
    t.Field("myHero", &BaseSkillHero::myHero);
    t.Field("typeSkill", &BaseSkillHero::typeSkill);
    t.Field("needsPlace", &BaseSkillHero::needsPlace);
    t.Field("audioClip", &BaseSkillHero::audioClip);
    t.Field("id", &BaseSkillHero::id);
}

void BaseSkillHero::OnWake() {
    if (!myHero) myHero = Object().GetInParents<BaseHero>();
}

void BaseSkillHero::Learn(int level) {
    Level = level;
    IsReady = level >= 0;
    isCasting = false;
    if (!IsReady) return;
    hasCooldown = skillData && skillData->IsExistParam(Column::COOLDOWN);
    // Read afresh at each level, so earlier cuts by ShortenLaterCooldowns are gone.
    if (hasCooldown) tableCooldown = Param(Column::COOLDOWN);
    Listen(myHero->animationModule->OnTriggerEvent, &BaseSkillHero::HandleAnimationEvent);
    ReadLevel();
    if (cast.beginsOnCooldown) StartCooldown();
}

void BaseSkillHero::AskForClips(ClipNeeds& needs) const {
    if (!cast.animation.empty()) needs.Clip(cast.animation, cast.event, cast.form);
}

void BaseSkillHero::Hide() { SkillHeroSpawner::Instance()->ReturnSkill(this); }

// ---- the cast ----

bool BaseSkillHero::DecidesToCast() { return IsReady && myHero->CheckCanUseSkill(); }

void BaseSkillHero::CastForPlayer(Vec2 position, const std::vector<BaseUnit*>&) {
    EventManager::OnHeroSkillCast(myHero.Get());
    SkillPosition = position;
    Cast(true);
}

void BaseSkillHero::CastByItself() {
    SkillPosition = myHero->target ? myHero->target->Position() : myHero->Position();
    Cast(false);
}

void BaseSkillHero::Cast(bool isOrdered) {
    if (hasCooldown && cast.startsCooldown) StartCooldown();
    if (!cast.animation.empty()) {
        const float length = PlayAnimation(myHero->ClipName(Animation()));
        // Set after the clip has started, so a Break that comes with that start does not end this
        // very cast.
        isCasting = !cast.event.empty();
        if (cast.holdsHero) HoldCaster(length, isOrdered);
    }
    myHero->PlaySkillSound(cast.sound);
    SoundManager::Instance().PlaySound(audioClip);
    OnCastBegin();
}

float BaseSkillHero::PlayAnimation(std::string_view clip) {
    // Who casts on his way must not slide along standing afterwards.
    const bool isOnHisWay = myHero->movementModule->IsMoving && myHero->myState != StateUnit::SKILL;
    myHero->PlayClip(clip, false, myHero->ChooseClip(isOnHisWay ? AnimationType::MOVE : AnimationType::IDLE));
    return myHero->GetDurationAnim(clip);
}

void BaseSkillHero::HandleAnimationEvent(std::string_view name) {
    // The subscription stays when a skill is set back to level -1, so its events are dropped here.
    if (Level >= 0 && !myHero->isDead) HandleTriggerEvent(name);
}

void BaseSkillHero::HandleTriggerEvent(std::string_view name) {
    if (name != cast.event) return;
    isCasting = false;
    OnCastEvent();
}

void BaseSkillHero::Break() {
    // The flag is cleared first: if acting starts another clip, a second Break finds nothing to
    // do.
    if (!std::exchange(isCasting, false)) return;
    cast.isSure && !myHero->isDead ? OnCastEvent() : OnBroken();
}

// ---- the wait for the next one ----

float BaseSkillHero::cooldown() const {
    // A table value of 20 with 0.25 saved gives 15; 1.2 with 0.5 saved gives 0.6, which is raised
    // to 1.
    return std::max((1 - myHero->CooldownReducePercent) * tableCooldown, 1.0f);
}

void BaseSkillHero::StartCooldown(float seconds) {
    IsReady = false;
    // Only the timer makes the skill ready; this time serves CooldownRemain, so both use the same
    // seconds.
    endTimeCooldown = World::Instance().GameTime() + seconds;
    TimerService::Instance().Invoke(this, &BaseSkillHero::BecomeReady, seconds);
}

void BaseSkillHero::StopCooldown() {
    // Otherwise the old call could end a later cooldown too early.
    TimerService::Instance().CancelInvoke(this, &BaseSkillHero::BecomeReady);
    IsReady = true;
}

float BaseSkillHero::CooldownRemain() const {
    return IsReady ? 0 : std::max(static_cast<float>(endTimeCooldown - World::Instance().GameTime()), 0.0f);
}

void BaseSkillHero::ShortenCooldown(float whole, float cooldownOffset) {
    constexpr float kLeast = 0.2f;
    const float remain = CooldownRemain();
    if (remain <= kLeast || myHero->isDead || whole <= 0) return;
    // With 5 left, an offset of 2 leaves 3, and 6 leaves 0.2; a negative offset leaves 5. For a
    // whole of 10, the 3 shows on the button as 0.3.
    const float left = std::max(std::min(remain, remain - cooldownOffset), kLeast);
    if (SkillButton* button = myHero->skillModule->btnSkillUI.Get();
        button && typeSkill == SkillType::CONTROL)
        button->ShortenCooldown(left, left / whole);
    StartCooldown(left);
}

// ---- the hero is busy with it ----

void BaseSkillHero::HoldCaster(float timeOut, bool isOrdered) {
    // Must come before the new routine, because giving the hero back would clear the marks that
    // routine sets.
    ReleaseFromOthers();
    if (myHero->isDead) return;
    holdsForOrder = isOrdered;
    casterHold = Start(EndSkillAfter(timeOut, isOrdered));
}

Routine BaseSkillHero::EndSkillAfter(float timeOut, bool isOrdered) {
    BaseHeroSkillModule& skills = *myHero->skillModule;
    skills.isFreeOfSkills = false;
    if (isOrdered) {
        myHero->attackModule->ReadyToAttack = false;
        skills.isCastingOrder = true;
    }
    // A hero who casts on his way goes on to his move clip, not to idle, so this limit may be what
    // ends the hold.
    const double end = World::Instance().GameTime() + timeOut;
    co_await NextStep();
    while (!myHero->isDead &&
           !myHero->animationModule->IsPlayingClipWith(myHero->ChooseClip(AnimationType::IDLE)) &&
           World::Instance().GameTime() < end)
        co_await NextStep();
    // Cleared before the callbacks, so an EndSkill called from OnCastEnded does not take the hold
    // for a running one.
    casterHold = 0;
    GiveBackHero(isOrdered);
    OnCastEnded();
}

void BaseSkillHero::GiveBackHero(bool isOrdered) {
    BaseHero& hero = *myHero;
    hero.attackModule->canAttack = hero.attackModule->maySeekFight = true;
    hero.skillModule->isFreeOfSkills = true;
    if (!isOrdered) return;
    hero.skillModule->isCastingOrder = false;
    hero.attackModule->ReadyToAttack = true;
    // The marks are reset for a dead hero too, but he must not be put back to IDLE.
    if (hero.isDead) return;
    hero.canAttack = true;
    hero.SetState(StateUnit::IDLE);
}

// Cuts the routine off before its last steps, so the caller has to give the hero back.
void BaseSkillHero::StopHolding() { Stop(std::exchange(casterHold, 0)); }

void BaseSkillHero::ReleaseFromOthers() {
    myHero->skillModule->ForEachSkill([](BaseSkillHero& skill) {
        if (!skill.casterHold) return;
        skill.StopHolding();
        // The player's skill holds the hero; whatever takes its place has to let him go.
        if (skill.holdsForOrder) skill.GiveBackHero(true);
    });
}

void BaseSkillHero::EndSkill() {
    // Read before StopHolding zeroes it; holdsForOrder may be left from an earlier hold and counts
    // only with this.
    const bool wasRunning = casterHold;
    StopHolding();
    GiveBackHero(wasRunning && holdsForOrder);
    if (!myHero->isDead) {
        myHero->canAttack = true;
        myHero->SetState(StateUnit::IDLE);
    }
    if (wasRunning) OnCastEnded();
}

// ---- pools ----

BaseSkillHero* SkillHeroSpawner::TakeSkill(int id) {
    if (id < 0) return nullptr;
    auto& pool = map[id];
    if (pool.empty()) return InstantiateSkill(id);
    BaseSkillHero* skill = pool.front().Get();
    pool.erase(pool.begin());
    return skill;
}

BaseSkillHero* SkillHeroSpawner::InstantiateSkill(int id) {
    const std::string path = TemplatePaths::SkillHero(id);
    SceneObject* model = FindTemplate(path);
    if (!model || !model->Get<BaseSkillHero>()) {
        Log::RepeatedException("SkillHeroSpawner",
                               std::runtime_error("the template " + path + " is missing or holds no skill"));
        return nullptr;
    }
    SceneObject& made = model->Instantiate(Object());
    made.SetActive(false);
    return made.Get<BaseSkillHero>();
}

void SkillHeroSpawner::ReturnSkill(BaseSkillHero* skill) {
    if (!skill) return;
    skill->Object().layer = 0;
    skill->Object().SetActive(false);
    skill->Object().EndLives();
    // The pool is chosen by the object's own id, which must be the number it was taken by. Return
    // it once per use, or two takers would share it.
    map[skill->id].push_back(skill);
}
