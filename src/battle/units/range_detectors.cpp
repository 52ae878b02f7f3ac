/*
 * Turns the contacts of a circle into calls on the unit that owns it, or into a list of units with
 * signals of its own, and draws a health bar. OnWake connects the circles; from then on a contact
 * goes through UnitOf, so that a body on an object of its own counts as its unit. The health bar
 * has no link to the circles: its callers hand it the health, and ShowShare turns that into a
 * scale.
 */
#include "battle/units/range_detectors.h"

#include "battle/units/unit_interfaces.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(RangeDetectEnemy);
REGISTER_COMPONENT(RangeCircle);
REGISTER_COMPONENT(MeleeRangeCircle);
REGISTER_COMPONENT(UnitBody);
REGISTER_COMPONENT(HealthBarModule);

BaseUnit* UnitOf(const Contact& contact) {
    Area* area = contact.area.Get();
    if (!area) return nullptr;
    if (auto* unit = area->Get<BaseUnit>()) return unit;
    const auto* body = area->Get<UnitBody>();
    return body ? body->myUnit.Get() : nullptr;
}

void RangeDetectEnemy::Describe(Type<RangeDetectEnemy>& t) {
    t.Base<Component>();
    t.Field("myHost", &RangeDetectEnemy::myHost);
    t.Field("myCircle", &RangeDetectEnemy::myCircle);
}

void RangeDetectEnemy::OnWake() {
    if (!myHost) myHost = Object().GetInParents<BaseUnit>();
    if (!myCircle) myCircle = Get<CircleArea>();
    // An unset host fails this cast too. Nothing is connected after an error, so the circle then
    // stays silent.
    if (!dynamic_cast<ISeesEnemies*>(myHost.Get()))
        return Log::Error("[Range] " + PlaceOf(this) + " belongs to no unit that looks for enemies");
    if (!myCircle) return Log::Error("[Range] " + PlaceOf(this) + " has no CircleArea");
    myCircle->entered += {this, &RangeDetectEnemy::OnEnter};
    myCircle->exited += {this, &RangeDetectEnemy::OnExit};
}

void RangeDetectEnemy::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    auto* host = myHost ? As<ISeesEnemies>(*myHost) : nullptr;
    // The dead are left out on entry only. OnExit does not ask, so a host can hear of a unit
    // leaving that it was never told about.
    if (host && unit && !unit->isDead) host->OnDetectEnemyInRange(unit);
}

void RangeDetectEnemy::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    auto* host = myHost ? As<ISeesEnemies>(*myHost) : nullptr;
    if (host && unit) host->OnEnemyGetOutRange(unit);
}

void RangeCircle::Describe(Type<RangeCircle>& t) {
    t.Base<Component>();
    t.Field("myCircle", &RangeCircle::myCircle);
}

void RangeCircle::OnWake() {
    if (!myCircle) myCircle = Get<CircleArea>();
    if (!myCircle) return Log::Error("[Range] " + PlaceOf(this) + " has no CircleArea");
    myCircle->entered += {this, &RangeCircle::OnEnter};
    myCircle->exited += {this, &RangeCircle::OnExit};
}

// Needs a circle: unless myCircle was set beforehand, it is there only after OnWake.
void RangeCircle::SetRange(float radius) { myCircle->radius = radius; }

void RangeCircle::OnDisable() { listUnitDetect.clear(); }

BaseUnit* RangeCircle::First() const {
    // Death alone takes nobody off the list, so the dead are passed over here and stay until they
    // leave the circle or it is switched off.
    for (const auto& unit : listUnitDetect)
        if (unit && !unit->IsDead()) return unit.Get();
    return nullptr;
}

void RangeCircle::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    // OnExit asks Sees again. Its answer for a unit has to stay the same while that is inside, or
    // the unit would remain in the list.
    if (!unit || unit->isDead || !Sees(*unit)) return;
    listUnitDetect.push_back(unit);
    UnitInRange(unit);
}

void RangeCircle::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || !Sees(*unit)) return;
    // References that have become empty are swept out along with the unit. The signal below fires
    // even if the unit was not in the list, as with one that was dead when it entered.
    std::erase_if(listUnitDetect, [&](const auto& known) { return !known || known == unit; });
    UnitOutRange(unit);
}

void UnitBody::Describe(Type<UnitBody>& t) {
    t.Base<Component>();
    t.Field("myUnit", &UnitBody::myUnit);
}

// ---- health bar ----

void HealthBarModule::Describe(Type<HealthBarModule>& t) {
    t.Base<Component>();
    t.Field("healthBarFrame", &HealthBarModule::healthBarFrame);
    t.Field("healthBar", &HealthBarModule::healthBar);
    t.Field("hpText", &HealthBarModule::hpText);
}

void HealthBarModule::SetReference() {
    if (!healthBarFrame) healthBarFrame = &Object();
    // The first child with a matching name wins. A healthBar that is already set ends the loop
    // before it starts.
    for (int i = 0; !healthBar && i < Object().ChildCount(); ++i)
        if (Object().Child(i).name.find("HealthBar") != std::string::npos) healthBar = &Object().Child(i);
}

void HealthBarModule::Show() {
    if (healthBarFrame) healthBarFrame->SetActive(true);
}
void HealthBarModule::Hide() {
    if (healthBarFrame) healthBarFrame->SetActive(false);
}

void HealthBarModule::ShowWounds(float hp, float maxHp) {
    if (hp == maxHp) return Hide();
    ShowHealth(hp, maxHp);
}

void HealthBarModule::ShowHealth(float hp, float maxHp) {
    if (maxHp <= 0 || hp <= 0) return Hide();
    Show();
    // The 0 keeps ShowShare away from the label, which gets the health itself with its fraction
    // cut off: 49.9 of 100 scales the bar to 0.499 and writes 49.
    ShowShare(hp / maxHp, 0);
    if (hpText) hpText->SetText(Wording::Number(static_cast<int64_t>(hp)));
}

void HealthBarModule::ShowRefill(float timeRegen, float maxHp) {
    Show();
    // Empties the bar at once; the tween then raises the share from 0 to 1. With a maxHp of 2000,
    // a share of 0.25 writes 500. The callback holds a Ref and tests it, as the bar may be gone
    // before the time is over.
    ShowShare(0, maxHp);
    Tween::Value(Object(), 0, 1, timeRegen, [bar = Ref(this), maxHp](float part) {
        if (bar) bar->ShowShare(part, maxHp);
    });
}

void HealthBarModule::ShowShare(float part, float maxHp) {
    if (healthBar) healthBar->SetScale({part, healthBar->Scale().y});
    if (hpText && maxHp > 0)
        hpText->SetText(Wording::Number(static_cast<int64_t>(std::nearbyint(part * maxHp))));
}
