/*
 * Marks the chosen unit with a ring and shows pay as a rising line of text. The ring listens to
 * the selection events for as long as it exists and switches itself on and off with them; while it
 * is on, it is registered with the update manager, whose calls keep it under its target. A payment
 * gets its number and kind in Init, looks for a free line above its place and rises there by a
 * tween. The lines in use are kept in one static table that all payments share.
 */
#include "battle/visuals/selection_and_pay.h"

#include "battle/enemies/base_enemy.h"
#include "battle/heroes/base_hero.h"
#include "battle/towers/base_tower.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(SelectUnitEffect);
REGISTER_COMPONENT(WorldLabel);
REGISTER_COMPONENT(PayEffect);

void SelectUnitEffect::Describe(Type<SelectUnitEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("enemyColor", &SelectUnitEffect::enemyColor);
    t.Field("allyColor", &SelectUnitEffect::allyColor);
    t.Field("normalSprite", &SelectUnitEffect::normalSprite);
    t.Field("heroSprite", &SelectUnitEffect::heroSprite);
    t.Field("unitSize", &SelectUnitEffect::unitSize);
}

void SelectUnitEffect::OnWake() {
    BaseEffect::OnWake();
    // Listens from OnWake and not from OnEnable, because the ring is off while nothing is chosen
    // and must still hear of the next choice. OnDestroy ends it.
    EventManager::UnitSelected += {this, &SelectUnitEffect::HandleSelectUnit};
    EventManager::UnitDeselected += {this, &SelectUnitEffect::HandleDeselectUnit};
}

void SelectUnitEffect::OnDestroy() {
    EventManager::UnitSelected -= {this, &SelectUnitEffect::HandleSelectUnit};
    EventManager::UnitDeselected -= {this, &SelectUnitEffect::HandleDeselectUnit};
}

void SelectUnitEffect::OnDisable() {
    BaseEffect::OnDisable();
    UpdateManager::Instance().Unregister(this);
}

void SelectUnitEffect::UpdateManually() {
    if (!_target) return;
    // Follows the picture and not the true place, as a unit in a crowd is drawn a little aside.
    SetPosition(_target->Position() + _target->DrawnShift());
    Object().SetDepth(Object().Depth() - _target->DrawnNear() + 0.002f);  // right behind the figure
}

void SelectUnitEffect::HandleSelectUnit(BaseUnit* unit) {
    if (!unit || dynamic_cast<BaseTower*>(unit)) return;
    const auto* hero = dynamic_cast<BaseHero*>(unit);
    // A hero falls back to the normal ring when no heroSprite is set.
    myRenderer->sprite = hero && heroSprite ? heroSprite : normalSprite;
    myRenderer->color = hero ? hero->selectedColor : dynamic_cast<BaseEnemy*>(unit) ? enemyColor : allyColor;
    const auto size = static_cast<size_t>(unit->mySize);
    // A size beyond the list leaves the scale as it is.
    if (size < unitSize.size()) Object().SetScale(unitSize[size]);
    _target = unit;
    // Placed before it is switched on, or it could be seen for a moment under the unit chosen
    // before.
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
    // The label is measured in pixels, the battlefield in units: a text kPixelsPerUnit wide
    // becomes one unit wide.
    constexpr float kUnit = 1 / kPixelsPerUnit;
    if (label) label->Draw(painter, toScreen * Matrix{{kUnit, 0}, {0, kUnit}, {}});
}

void PayEffect::Describe(Type<PayEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("textUI", &PayEffect::textUI);
    t.Field("objGem", &PayEffect::objGem);
    t.Field("objGold", &PayEffect::objGold);
}

// Pay for kills in one spot rises to lines of its own, so that each can be read.
static Vec2 FreeLineAbove(Vec2 wanted, float seconds) {
    constexpr Vec2 kLine{1, 0.42f};
    struct Taken {
        Vec2 place;
        double until = 0;
    };
    // A ring of twelve: the thirteenth payment overwrites the first.
    static std::array<Taken, 12> lines;
    static size_t count = 0;
    const double now = World::Instance().RealTime();
    auto isInTheWay = [&](const Taken& line) {
        return now < line.until && std::abs(line.place.x - wanted.x) < kLine.x &&
               std::abs(line.place.y - wanted.y) < kLine.y;
    };
    // Rises by half lines of 0.21. Over a payment in the same spot, one step is still in the way
    // and about two clear it. After eight tries, 1.68 higher, the place is taken even if it is not
    // free, which bounds the search.
    for (int tries = 0; tries < 8 && std::ranges::any_of(lines, isInTheWay); ++tries) wanted.y += kLine.y / 2;
    lines[count++ % lines.size()] = {wanted, now + seconds};
    return wanted;
}

void PayEffect::Init(int number, TYPE type) {
    objGem->SetActive(type == TYPE::GEM);
    objGold->SetActive(type == TYPE::GOLD);
    if (type == TYPE::GEM) SoundManager::Instance().PlayUISound(UI_SOUND::GEM_PICK);
    textUI->SetText("+ " + Wording::Number(number));
    // The line is held for half of the rise only: with a liveTime of 2, a payment that comes more
    // than a second later may use it again. OutCubic has covered 87.5% of the way by half time.
    const Vec2 end = FreeLineAbove(Object().Position() + Vec2{0, 0.8f}, liveTime / 2);
    Tween::Move(Object(), end, liveTime).SetEase(Ease::OutCubic);
    BaseEffect::Init();
}
