/*
 * Runs circles that gather units for a moment and then act on them. Init empties the list and
 * opens the circle, OnEnter fills the list, and GatherThenAct closes the circle and starts the
 * ActOnTargets of the kind in question. SetData has to come before Init, which takes the radius
 * from it. Both kinds change the units they gathered, by a handler or by added values, and undo
 * this at the end or when disabled.
 */
#include "battle/effects/signature/buff_zones.h"

#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"

REGISTER_COMPONENT(RemoveDebuff);
REGISTER_COMPONENT(CircleBuff);

void BuffZone::Describe(Type<BuffZone>& t) {
    t.Base<BaseBullet>();
    t.Field("myCircle", &BuffZone::myCircle);
}

void BuffZone::OnWake() {
    BaseBullet::OnWake();
    if (!myCircle) myCircle = Get<CircleArea>();
    myCircle->entered += {this, &BuffZone::OnEnter};
}

void BuffZone::SetData(float time, float radius, int layer, Vec2 position) {
    liveTime = time;
    region = radius;
    Object().layer = layer;
    Object().SetWorldPosition(position);
}

void BuffZone::Init() {
    targets.clear();
    Object().SetActive(true);
    myCircle->radius = region;
    myCircle->SetEnabled(true);
    routine = Start(GatherThenAct());
}

void BuffZone::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    // A unit may touch the circle more than once while it is open; a double entry would give it
    // the buff twice.
    if (unit && std::find(targets.begin(), targets.end(), unit) == targets.end()) targets.push_back(unit);
}

Routine BuffZone::GatherThenAct() {
    co_await Seconds(0.1f);
    myCircle->SetEnabled(false);
    // The number of the new routine replaces that of this one, so StopActing stops whichever stage
    // is under way.
    routine = Start(ActOnTargets());
}

void BuffZone::StopActing() {
    Stop(std::exchange(routine, 0));
    myCircle->SetEnabled(false);
}

// ---- cleansing ----

void RemoveDebuff::Describe(Type<RemoveDebuff>& t) {
    t.Base<BuffZone>();
    t.Field("effect", &RemoveDebuff::effect);
}

Routine RemoveDebuff::ActOnTargets() {
    for (size_t i = 0; i < targets.size(); ++i) {
        const LifeRef<BaseUnit> unit = targets[i];
        if (!unit || unit->isDead) continue;
        unit->RemoveAllEffectDebuff();
        // Without a lasting time the cleansing is all there is: no effect is laid and no handler
        // added.
        if (liveTime <= 0) continue;
        co_await NextStep();
        // A step has passed since the first check, and the unit may have died in it.
        if (!unit || unit->isDead) continue;
        if (effect > 0) Lay(effect, unit.Get(), liveTime, SkillKit::SizeOf(*unit));
        unit->OnNewEffectAdded += {this, &RemoveDebuff::HandleOnNewEffectAdded};
        heard.push_back(unit.Get());
    }
    co_await Seconds(liveTime);
    StopRefusing();
    co_await NextStep();
    ReturnBullet();
}

void RemoveDebuff::HandleOnNewEffectAdded(DynamicEffect* newcomer) {
    if (newcomer->IsDebuffEffect() &&
        std::find(targets.begin(), targets.end(), newcomer->target) != targets.end())
        newcomer->isAccepted = false;
}

void RemoveDebuff::StopRefusing() {
    for (const Ref<BaseUnit>& unit : heard)
        if (unit) unit->OnNewEffectAdded -= {this, &RemoveDebuff::HandleOnNewEffectAdded};
    heard.clear();
}

// ---- hardening ----

void CircleBuff::SetData(float time, float radius, float armor, float resistance, int layer, Vec2 position,
                         Action onEnd) {
    BuffZone::SetData(time, radius, layer, position);
    armorBuff = armor;
    resistanceBuff = resistance;
    onComplete = std::move(onEnd);
}

Routine CircleBuff::ActOnTargets() {
    isGiven = true;
    for (const auto& unit : targets)
        if (unit) unit->armor += armorBuff, unit->resistance += resistanceBuff;
    co_await Seconds(liveTime);
    RemoveBuff();
    co_await NextStep();
    // The callback may do away with this zone. The reference shows whether it is still there to be
    // returned.
    const LifeRef<CircleBuff> zone = this;
    onComplete();
    if (zone) ReturnBullet();
}

void CircleBuff::RemoveBuff() {
    for (const auto& unit : targets) {
        // The routine's end, Expire and OnDisable all come here; isGiven lets the values be taken
        // back once.
        if (!unit || !isGiven) continue;
        // Armour 20 with a buff of 15 is 35. If something else took 10 meanwhile, 25 - 15 would
        // leave 10, and a maxArmor of 20 lifts it back to 20.
        unit->armor = std::max(unit->armor - armorBuff, unit->maxArmor);
        unit->resistance = std::max(unit->resistance - resistanceBuff, unit->maxResistance);
    }
    isGiven = false;
    targets.clear();
}

void CircleBuff::Expire() {
    // The waiting routine must stop first, or it would call onComplete a second time.
    StopActing();
    RemoveBuff();
    onComplete();
}
