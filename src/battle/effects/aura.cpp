/*
 * Keeps units inside a circle under the effect of the strongest aura around them. AuraSpawner
 * lends auras from its pools and lists the active ones; the range events of each aura lead to
 * GiveStrongest, which asks the spawner who should act on the unit and swaps the effect when that
 * has changed. An aura must come from TakeAura, or Strongest does not see it, and then needs Init
 * for its owner, radius and layer. EndAura first lets the units leave and returns the aura a
 * moment later. The celestial guardian's version hangs two stat raises on its effect and renews
 * them when a tower of the same id is built.
 */
#include "battle/effects/aura.h"

#include "battle/effects/skill_kit.h"
#include "battle/towers/base_tower.h"
#include "battle/units/range_detectors.h"
#include "data/names/pool_ids.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BaseAuraInstance);
REGISTER_COMPONENT(BaseAura);
REGISTER_COMPONENT(AuraSpawner);
REGISTER_COMPONENT(CelestialGuardianAura);
REGISTER_COMPONENT(CelestialGuardianAuraInstance);

void BaseAuraInstance::Init(BaseUnit* unit, BaseAura* aura, int auraPriority) {
    target = unit;
    myAura = aura;
    priority = auraPriority;
    // The inherited Init comes last, so that target, aura and priority are in place when the
    // effect starts.
    Init();
}

void BaseAura::Describe(Type<BaseAura>& t) {
    t.Base<Component>();
    t.Field("id", &BaseAura::id);
    t.Field("myLayer", &BaseAura::myLayer);
    t.Field("givenEffectId", &BaseAura::givenEffectId);
    t.Field("range", &BaseAura::range);
}

void BaseAura::OnWake() {
    if (!range) range = Object().GetInChildren<RangeCircle>();
    // Coming and going share one handler, because it works out the right aura afresh each time.
    range->UnitInRange += {this, &BaseAura::GiveStrongest};
    range->UnitOutRange += {this, &BaseAura::GiveStrongest};
}

void BaseAura::Init(BaseUnit* owner, float radius, int auraPriority) {
    auraOwner = owner;
    priority = auraPriority;
    range->SetRange(radius);
    // EndAura leaves the circle on layer 0, so a reused aura needs its own layer back here.
    range->Object().layer = myLayer;
}

bool BaseAura::Contains(const BaseUnit* unit) const {
    const auto& inside = range->listUnitDetect;
    return std::find(inside.begin(), inside.end(), unit) != inside.end();
}

// Somebody came or went, or grew stronger: who acts on that unit now?
void BaseAura::GiveStrongest(BaseUnit* unit) {
    // The circle's list must already show the change when its event is raised. Take a unit inside
    // auras of priority 1 and 3: when it leaves the 3, Strongest returns the 1, the present effect
    // still names the 3, and so it is removed and the 1 applies its own.
    auto* spawner = AuraSpawner::Instance();
    BaseAura* strongest = spawner ? spawner->Strongest(unit, givenEffectId) : nullptr;
    auto* present = dynamic_cast<BaseAuraInstance*>(unit->GetEffect(givenEffectId));
    // The right aura already acts, so its effect runs on instead of being restarted.
    if (present && strongest && present->myAura == strongest) return;
    if (present) present->RemoveFromUnit();
    if (strongest && !unit->isDead) strongest->ApplyAura(unit);
}

void BaseAura::ApplyAura(BaseUnit* unit) {
    Lay<BaseAuraInstance>(givenEffectId, unit,
                          [&](BaseAuraInstance& given) { given.Init(unit, this, priority); });
}

void BaseAura::EndAura() {
    range->Object().layer = 0;  // everybody leaves it with the next step
    // The aura stays active for these 0.2 seconds, so that the leaving events are handled and
    // weaker auras can take over before it is switched off.
    TimerService::Instance().Invoke(this, &BaseAura::Push, 0.2f);
}

void BaseAura::Push() {
    if (auto* spawner = AuraSpawner::Instance()) spawner->ReturnAura(this);
}

// ---- the pool ----

void AuraSpawner::OnWake() {
    instance = this;
    // One list of idle auras for each template number, which is why numbers are checked against 0
    // to 29 before they are used as an index.
    poolAura.resize(MAX_NUMBER_AURA);
}

BaseAura* AuraSpawner::TakeAura(int id) {
    BaseAura* aura = nullptr;
    if (id >= 0 && id < MAX_NUMBER_AURA && !poolAura[static_cast<size_t>(id)].empty()) {
        auto& idle = poolAura[static_cast<size_t>(id)];
        aura = idle.front().Get();
        idle.erase(idle.begin());
        aura->Object().SetActive(true);
    } else {
        const std::string path = TemplatePaths::Aura(id);
        const SceneObject* model = FindTemplate(path);
        if (model) aura = model->Instantiate(Object()).Get<BaseAura>();
        if (!aura) {
            Log::Error("[Aura] there is no aura in the template \"" + path + "\"");
            return nullptr;
        }
    }
    aura->PoolReset();
    active.push_back(aura);
    return aura;
}

void AuraSpawner::ReturnAura(BaseAura* aura) {
    // Only an aura that is still listed as active is taken back, so a second return does nothing
    // and cannot put it into the pool twice.
    if (std::erase_if(active, [&](const auto& known) { return known == aura; }) == 0) return;
    aura->Object().SetActive(false);
    aura->Object().EndLives();
    // The pool is chosen by the aura's own id, not by the number passed to TakeAura, so a template
    // must carry the number under which it is filed.
    if (aura->id >= 0 && aura->id < MAX_NUMBER_AURA) poolAura[static_cast<size_t>(aura->id)].push_back(aura);
}

BaseAura* AuraSpawner::Strongest(const BaseUnit* unit, int givenEffectId) const {
    BaseAura* strongest = nullptr;
    // The strict comparison keeps the first of equals, and the list is in order of arrival:
    // priorities 2, 5, 5 give the second aura.
    for (const auto& aura : active)
        if (aura && aura->givenEffectId == givenEffectId && aura->Contains(unit) &&
            (!strongest || aura->priority > strongest->priority))
            strongest = aura.Get();
    return strongest;
}

// ---- the celestial guardian's ----

void CelestialGuardianAura::Init(BaseUnit* owner, float radius, int auraPriority, float newAtkBonus,
                                 float newAttackSpeedBonus) {
    atkBonus = newAtkBonus;
    atkSpdBonus = newAttackSpeedBonus;
    Init(owner, radius, auraPriority);
}

void CelestialGuardianAura::ApplyAura(BaseUnit* unit) {
    Lay<CelestialGuardianAuraInstance>(givenEffectId, unit, [&](CelestialGuardianAuraInstance& given) {
        // Both bonuses must be set before Init, because Begin passes them on through Buff.
        given.atkBonus = atkBonus;
        given.atkSpdBonus = atkSpdBonus;
        given.Init(unit, this, priority);
    });
}

void CelestialGuardianAuraInstance::Begin() {
    Buff();
    EventManager::NewTowerBuilt += {this, &CelestialGuardianAuraInstance::HandleNewTowerBuilt};
}

void CelestialGuardianAuraInstance::End() {
    // Left subscribed, an ended effect would go on answering new towers.
    EventManager::NewTowerBuilt -= {this, &CelestialGuardianAuraInstance::HandleNewTowerBuilt};
    EndBuff();
}

void CelestialGuardianAuraInstance::Buff() {
    // Neither raise has a time of its own, so the handles are kept for EndBuff to remove them.
    _listEffect[0] = SkillKit::RaiseByPart(target.Get(), StatType::DAMAGE, atkBonus, UNTIL_REMOVED,
                                           {.effectId = EffectIdConstants::BUFF_DAMAGE_AURA_EFFECT});
    _listEffect[1] = SkillKit::RaiseByPart(target.Get(), StatType::ATTACK_SPEED, atkSpdBonus, UNTIL_REMOVED,
                                           {.effectId = EffectIdConstants::BUFF_ASPD_AURA_EFFECT});
}

void CelestialGuardianAuraInstance::EndBuff() {
    for (const auto& effect : _listEffect)
        if (effect) effect->RemoveFromUnit();
}

// A tower of that kind has new values: they are raised anew.
void CelestialGuardianAuraInstance::HandleNewTowerBuilt(BaseTower* built) {
    if (!target || !built || built->id != target->id) return;
    // The old raises go first. A second Buff would overwrite their handles, and EndBuff could no
    // longer reach them.
    EndBuff();
    Buff();
}
