#include "battle/heroes/base_skill_hero.h"

#include "battle/heroes/base_hero.h"
#include "battle/ui/skill_button.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/battle_events.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SkillHeroSpawner);

void BaseSkillHero::Describe(Type<BaseSkillHero>& t) {
    t.Base<Component>();
    t.Field("myType", &BaseSkillHero::myType);
    t.Field("myHero", &BaseSkillHero::myHero);
    t.Field("typeSkill", &BaseSkillHero::typeSkill);
    t.Field("moveToUse", &BaseSkillHero::moveToUse);
    t.Field("id", &BaseSkillHero::id);
}

void BaseSkillHero::OnWake() {
    if (!myHero) myHero = Get<BaseHero>();
}

void BaseSkillHero::SetData(int level) {
    Level = level;
    IsReady = level >= 0;
    if (!IsReady) return;
    if (skillData && skillData->IsExistParam("cooldown")) m_cooldown = Param("cooldown");
    auto& moments = myHero->animationModule->OnTriggerEvent;
    moments -= {this, &BaseSkillHero::HandleTriggerEvent};
    moments += {this, &BaseSkillHero::HandleTriggerEvent};
}

bool BaseSkillHero::CheckCondition() { return IsReady && myHero->CheckCanUseSkill(); }

void BaseSkillHero::PlaySkill(Vec2 position, const std::vector<BaseUnit*>&) {
    EventManager::OnHeroSkill(myHero.Get());
    SkillPosition = position;
}

void BaseSkillHero::PlaySkill() {
    SkillPosition = myHero->target ? myHero->target->Position() : myHero->Position();
}

// ---- the wait for the next one ----

float BaseSkillHero::cooldown() const {
    return std::max((1 - myHero->CooldownReducePercent) * m_cooldown, 1.0f);
}

void BaseSkillHero::StartCooldown(float seconds) {
    IsReady = false;
    endTimeCooldown = Scene().GameTime() + seconds;
    InvokeProxy::Iinvoke().Invoke(this, &BaseSkillHero::IReady, seconds);
}

void BaseSkillHero::StopCooldown() {
    InvokeProxy::Iinvoke().CancelInvoke(this, &BaseSkillHero::IReady);
    IsReady = true;
}

float BaseSkillHero::CooldownRemain() const {
    return IsReady ? 0 : std::max(static_cast<float>(endTimeCooldown - Scene().GameTime()), 0.0f);
}

void BaseSkillHero::ReduceCooldown(float whole, float cooldownOffset) {
    constexpr float kLeast = 0.2f;
    const float remain = CooldownRemain();
    if (remain <= kLeast || myHero->isDead || whole <= 0) return;
    const float left = std::max(std::min(remain, remain - cooldownOffset), kLeast);
    if (SkillButton* button = myHero->skillModule->btnSkillUI.Get();
        button && typeSkill == SkillType::CONTROL)
        button->UpdateTimeCooldownRemain(left, left / whole);
    StartCooldown(left);
}

// ---- the hero is busy with it ----

void BaseSkillHero::StartEndSkillCoroutine(float timeOut, bool isActive) {
    StopEndSkillOthers();
    if (myHero->isDead) return;
    isActiveEnding = isActive;
    coroutineEndSkill = Start(IEEndSkill(timeOut, isActive));
}

Routine BaseSkillHero::IEEndSkill(float timeOut, bool isActive) {
    BaseHeroSkillModule& skills = *myHero->skillModule;
    skills.IsPlaySkillFinish = false;
    if (isActive) {
        myHero->attackModule->ReadyToAttack = false;
        skills.IsSkillActivePlaying = true;
    }
    const double end = Scene().GameTime() + timeOut;
    co_await NextStep();
    while (!myHero->animationModule->InfoIsTagHash(myHero->GetAnimationName(AnimationType::IDLE)) &&
           Scene().GameTime() < end)
        co_await NextStep();
    coroutineEndSkill = 0;
    GiveBackHero(isActive);
    ActionEndSkill();
}

void BaseSkillHero::GiveBackHero(bool isActive) {
    BaseHero& hero = *myHero;
    hero.attackModule->canAttack = hero.attackModule->CanListenAttack = true;
    hero.skillModule->IsPlaySkillFinish = true;
    if (!isActive) return;
    hero.skillModule->IsSkillActivePlaying = false;
    hero.attackModule->ReadyToAttack = true;
    if (hero.isDead) return;
    hero.canAttack = true;
    hero.SetState(StateUnit::IDLE);
}

void BaseSkillHero::StopCoroutineEndSkill() { Stop(std::exchange(coroutineEndSkill, 0)); }

void BaseSkillHero::StopEndSkillOthers() {
    myHero->skillModule->ForEachSkill([](BaseSkillHero& skill) {
        if (!skill.coroutineEndSkill) return;
        skill.StopCoroutineEndSkill();
        // The player's skill holds the hero; whatever takes its place has to let him go.
        if (skill.isActiveEnding) skill.GiveBackHero(true);
    });
}

void BaseSkillHero::EndSkill() {
    StopCoroutineEndSkill();
    myHero->canAttack = true;
    myHero->SetState(StateUnit::IDLE);
    myHero->skillModule->IsPlaySkillFinish = true;
}

// ---- pools ----

BaseSkillHero* SkillHeroSpawner::GetSkill(int id) {
    if (id < 0) return nullptr;
    auto& pool = map[id];
    if (pool.empty()) return InstantiateSkill(id);
    BaseSkillHero* skill = pool.front().Get();
    pool.erase(pool.begin());
    return skill;
}

BaseSkillHero* SkillHeroSpawner::InstantiateSkill(int id) {
    const std::string path = PrefabPathUtils::SkillHero(id);
    SceneObject* model = FindTemplate(path);
    if (!model || !model->Get<BaseSkillHero>()) {
        Log::ExceptionOnce("SkillHeroSpawner",
                           std::runtime_error("the template " + path + " is missing or holds no skill"));
        return nullptr;
    }
    SceneObject& made = model->Instantiate(Object());
    made.SetActive(false);
    return made.Get<BaseSkillHero>();
}

void SkillHeroSpawner::PushSkill(BaseSkillHero* skill) {
    if (!skill) return;
    skill->Object().layer = 0;
    skill->Object().SetActive(false);
    skill->Object().EndLives();
    map[skill->id].push_back(skill);
}
