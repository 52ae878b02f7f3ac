/*
 * Draws a hero's shield as a strip on his health bar. Show finds or makes the strip, InitProgress
 * fixes its side and layer from the health he has at that moment, and Frame then follows the
 * shield down until nothing is left and the strip hides.
 */
#include "battle/ui/shield_progress_controller.h"

#include "battle/heroes/base_hero.h"
#include "battle/units/range_detectors.h"
#include "engine/draw/draw.h"
#include "engine/scene/scene_file.h"

REGISTER_COMPONENT(ShieldProgressController);

void ShieldProgressController::Describe(Type<ShieldProgressController>& t) {
    t.Base<Component>();
    t.Field("progress", &ShieldProgressController::progress);
}

ShieldProgressController* ShieldProgressController::Show(BaseHero& hero, float ratio, float shieldPoint) {
    HealthBarModule* health = hero.Object().GetInChildren<HealthBarModule>(true);
    if (!health) return nullptr;
    auto* bar = health->Object().GetInChildren<ShieldProgressController>(true);
    if (!bar)
        bar =
            FindTemplate("UI/ShieldProgress")->Instantiate(health->Object()).Get<ShieldProgressController>();
    bar->InitProgress(&hero, ratio, shieldPoint);
    return bar;
}

void ShieldProgressController::InitProgress(BaseHero* hero, float, float shieldPoint) {
    owner = hero;
    currShieldPoint = shieldPoint;
    percentHp = hero->HealthPercent();
    // Behind the health it shows where that ends; a full bar leaves no room for it but on top, from the
    // right.
    progress->Get<SpriteRenderer>()->order = percentHp >= 1 ? 3 : 1;
    // A negative x scale mirrors the strip, so that it grows from the other end.
    Object().SetScale({percentHp >= 1 ? -1.0f : 1.0f, 1});
    Object().SetActive(true);
    UpdateFill();
}

void ShieldProgressController::UpdateFill() {
    // With 200 health at most and a shield of 50 the part is 0.25: an unhurt hero gets a scale of
    // 0.25, one at 0.6 gets 0.85, and one at 0.9 is held at 1.
    const float part = owner->maxHealth > 0 ? currShieldPoint / owner->maxHealth : 0;
    progress->SetScale({std::clamp(percentHp >= 1 ? part : percentHp + part, 0.0f, 1.0f), 1});
}

void ShieldProgressController::Frame() {
    // Only a loss is followed here; a larger shield shows after the next InitProgress.
    if (!owner || owner->ShieldLeft() >= currShieldPoint) return;
    currShieldPoint = owner->ShieldLeft();
    UpdateFill();
    if (currShieldPoint <= 0) Object().SetActive(false);
}
