#include "battle/bullets/area_effect.h"

void AreaEffect::Describe(Type<AreaEffect>& t) {
    t.Base<ImpactEffect>();
    t.Field("area", &AreaEffect::area);
    t.Field("hitWay", &AreaEffect::hitWay);
    t.Field("damageType", &AreaEffect::damageType);
    t.Field("attackType", &AreaEffect::attackType);
}

void AreaEffect::OnWake() {
    ImpactEffect::OnWake();
    if (!area) area = Object().GetInChildren<TimedArea>();
    if (!area) return Log::Error("[Effect] " + PlaceOf(this) + " needs a TimedArea");
    (area->pulse > 0 ? area->pulsed : area->entered) += {this, &AreaEffect::OnMeet};
    area->left += {this, &AreaEffect::OnLeave};
}

void AreaEffect::Arm(float amount, BaseUnit* from) {
    damage = amount;
    shooter = from;
    Init();
    area->Begin();
}

void AreaEffect::OnMeet(BaseUnit* unit) {
    if (!unit->IsDead()) Wound(unit);
}
