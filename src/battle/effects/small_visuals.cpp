/*
 * Three small battle visuals: a marker that follows the selected unit, a text label drawn in the
 * world, and a reward number that rises and ends. The marker is driven by the global select and
 * deselect events: selecting dresses, places and activates it, and the update moves it along with
 * its target. The reward number is started by one call to its Init, from wherever its object
 * stands at that moment.
 */
#include "battle/effects/small_visuals.h"

#include "battle/enemies/base_enemy.h"
#include "battle/heroes/base_hero.h"
#include "battle/towers/base_tower.h"
#include "engine/animation/tween.h"
#include "framework/events/battle_events.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(SelectUnitEffect);
REGISTER_COMPONENT(WorldLabel);
REGISTER_COMPONENT(GemEffect);

void SelectUnitEffect::Describe(Type<SelectUnitEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("enemyColor", &SelectUnitEffect::enemyColor);
    t.Field("allyColor", &SelectUnitEffect::allyColor);
    t.Field("normalSprite", &SelectUnitEffect::normalSprite);
    t.Field("heroSprite", &SelectUnitEffect::heroSprite);
    t.Field("unitSize", &SelectUnitEffect::unitSize);
}

// The subscriptions last from waking to destruction, not just while enabled: the marker is
// inactive between selections and must still hear the next one.
void SelectUnitEffect::OnWake() {
    BaseEffect::OnWake();
    EventManager::SelectUnit += {this, &SelectUnitEffect::HandleSelectUnit};
    EventManager::DeselectUnit += {this, &SelectUnitEffect::HandleDeselectUnit};
}

void SelectUnitEffect::OnDestroy() {
    EventManager::SelectUnit -= {this, &SelectUnitEffect::HandleSelectUnit};
    EventManager::DeselectUnit -= {this, &SelectUnitEffect::HandleDeselectUnit};
}

void SelectUnitEffect::OnDisable() {
    BaseEffect::OnDisable();
    UpdateManager::Instance().Unregister(this);
}

void SelectUnitEffect::UpdateManually() {
    if (_target) SetPosition(_target->Position() + _target->DrawnShift());
}

void SelectUnitEffect::HandleSelectUnit(BaseUnit* unit) {
    // Selecting a tower changes nothing here, so a marker already shown stays on its unit.
    if (!unit || dynamic_cast<BaseTower*>(unit)) return;
    const auto* hero = dynamic_cast<BaseHero*>(unit);
    myRenderer->sprite = hero && heroSprite ? heroSprite : normalSprite;
    myRenderer->color = hero ? hero->selectedColor : dynamic_cast<BaseEnemy*>(unit) ? enemyColor : allyColor;
    const auto size = static_cast<size_t>(unit->mySize);
    // A size with no entry in the list keeps the scale of the unit marked before.
    if (size < unitSize.size()) Object().SetScale(unitSize[size]);
    _target = unit;
    // Placed before it is activated, so it does not show up at the last unit's spot first.
    UpdateManually();
    Object().SetActive(true);
}

void SelectUnitEffect::HandleDeselectUnit(BaseUnit*) {
    _target = nullptr;
    Object().SetActive(false);
}

void WorldLabel::Describe(Type<WorldLabel>& t) {
    t.Base<Visual>();
    t.Field("label", &WorldLabel::label);
}

void WorldLabel::Draw(Painter& painter, const Matrix& toScreen) {
    constexpr float kUnit = 1 / kPixelsPerUnit;
    if (label) label->Draw(painter, toScreen * Matrix{{kUnit, 0}, {0, kUnit}, {}});
}

void GemEffect::Describe(Type<GemEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("textUI", &GemEffect::textUI);
    t.Field("objGem", &GemEffect::objGem);
    t.Field("objGold", &GemEffect::objGold);
}

void GemEffect::Init(int number, TYPE type) {
    objGem->SetActive(type == TYPE::GEM);
    objGold->SetActive(type == TYPE::GOLD);
    if (type == TYPE::GEM) SoundManager::Instance().PlayUISound(UI_SOUND::GEM_PICK);
    textUI->SetText("+ " + std::to_string(number));
    // The rise starts from the present position, so the object must be placed before Init is
    // called.
    Tween::Move(Object(), Object().Position() + Vec2{0, 0.8f}, liveTime).SetEase(Ease::OutQuad);
    BaseEffect::Init();
}
