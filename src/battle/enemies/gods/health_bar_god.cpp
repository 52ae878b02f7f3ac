/*
 * Turns two global events into a filling bar, a number and a counter of emptied bars, listening
 * from OnEnable to OnDisable. The events share deltaHp: an emptied bar sets it, and later health
 * updates take it off the maximum, so a new bar starts out at nothing lost.
 */
#include "battle/enemies/gods/health_bar_god.h"

#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "framework/events/event_dispatcher.h"
#include "framework/text/string_utils.h"

REGISTER_COMPONENT(HealthBarGod);

void HealthBarGod::Describe(Type<HealthBarGod>& t) {
    t.Base<Component>();
    t.Field("hp", &HealthBarGod::hp);
    t.Field("txtHp", &HealthBarGod::txtHp);
    t.Field("txtResetHp", &HealthBarGod::txtResetHp);
}

void HealthBarGod::OnEnable() {
    EventDispatcher::Instance().RegisterListener(EventID::UpdateHpGodBar,
                                                 {this, &HealthBarGod::HandleUpdateHp});
    EventDispatcher::Instance().RegisterListener(EventID::ResetGodHp, {this, &HealthBarGod::OnBarEmptied});
    txtResetHp->SetText("0");
}

void HealthBarGod::OnDisable() {
    EventDispatcher::Instance().RemoveListener(EventID::UpdateHpGodBar,
                                               {this, &HealthBarGod::HandleUpdateHp});
    EventDispatcher::Instance().RemoveListener(EventID::ResetGodHp, {this, &HealthBarGod::OnBarEmptied});
}

void HealthBarGod::HandleUpdateHp(Referable*, const Data& param) {
    if (!param.Is<GodHealth>()) return;
    const auto [health, maxHealth] = param.Get<GodHealth>();
    // With a maximum of 1000, deltaHp 100 and health 700, the bar is 900 long, 200 of it is lost
    // and the fill is about 0.22. Health above the bar's length counts as no loss, and a bar of no
    // length avoids the division.
    const float bar = maxHealth - deltaHp, lost = std::max(bar - health, 0.0f);
    hp->fill = bar > 0 ? lost / bar : 0;
    txtHp->SetText(StringUtils::ConvertBigNumberToString(lost));
}

void HealthBarGod::OnBarEmptied(Referable*, const Data& param) {
    if (!param.Is<EmptiedBars>()) return;
    const auto [count, carried] = param.Get<EmptiedBars>();
    deltaHp = carried;
    txtResetHp->SetText(count < 1 ? "" : Wording::Number(count));
    // A count below one blanks the label and skips the punch, but deltaHp has been taken over by
    // then.
    if (count < 1) return;
    Tween::Stop(txtResetHp->Object());
    Tween::PunchScale(txtResetHp->Object(), {1.1f, 1.1f}, 0.2f, 10, 1);
}
