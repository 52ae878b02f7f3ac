/*
 * Explains the button that was pressed in the ring of tower options. The press events reach one of
 * two handlers, which find the tower behind the button, fill the texts through ShowTower or
 * ShowSkill, and end in Show. Show remembers the button, arranges the panel to its new height and
 * has Frame look for a place; Frame then repeats that search while the panel is visible, so it
 * follows the ring. HideEvent puts the panel away.
 */
#include "battle/ui/instruction.h"

#include <cmath>

#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/tower_manager.h"
#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/scene/scene_utils.h"
#include "player/base_user.h"

REGISTER_COMPONENT(Instruction);

void Instruction::Describe(Type<Instruction>& t) {
    t.Base<Component>();
    t.Field("myTransform", &Instruction::myTransform);
    t.Field("title", &Instruction::title);
    t.Field("body", &Instruction::body);
    t.Field("stats", &Instruction::stats);
    t.Field("healthText", &Instruction::healthText);
    t.Field("armorText", &Instruction::armorText);
    t.Field("resistText", &Instruction::resistText);
    t.Field("damageText", &Instruction::damageText);
    t.Field("meleeText", &Instruction::meleeText);
    t.Field("speedText", &Instruction::speedText);
    t.Field("rangeText", &Instruction::rangeText);
    t.Field("controls", &Instruction::controls);
    t.Field("leftLimit", &Instruction::leftLimit);
    t.Field("rightLimit", &Instruction::rightLimit);
    t.Field("distance", &Instruction::distance);
}

void Instruction::OnWake() {
    instance = this;
    TowerButton::OnPressed += {this, &Instruction::HandleOnPress};
    // A tower the player cannot pay yet is explained like one he can.
    TowerButton::OnNotEnoughGold += {this, &Instruction::HandleOnPress};
    TowerButton::OnPressedLocked += {this, &Instruction::HandleOnPressedLocked};
    TowerOption::HideEvent += {this, &Instruction::HandleOnHide};
}

// The events belong to the classes and not to one button, so they can outlast this panel. Each
// subscription of OnWake needs its removal here, or a later press would call a destroyed object.
void Instruction::OnDestroy() {
    TowerButton::OnPressed -= {this, &Instruction::HandleOnPress};
    TowerButton::OnNotEnoughGold -= {this, &Instruction::HandleOnPress};
    TowerButton::OnPressedLocked -= {this, &Instruction::HandleOnPressedLocked};
    TowerOption::HideEvent -= {this, &Instruction::HandleOnHide};
}

void Instruction::HandleOnHide() { myTransform->SetActive(false); }

// What the button would put on the point; none for the buttons of what stands there already.
static const BaseTower* TowerBehind(const TowerButton& button, TowerOption::ACTION action) {
    if (action == TowerOption::BUILD)
        return TowerManager::Instance()
            ->basicTower[static_cast<size_t>(TowerOption::BasicTowerOf(button))]
            .Get();
    // Of the other actions only an upgrade leads to a tower.
    if (action != TowerOption::UPGRADE) return nullptr;
    const TowerPointController* point = TowerOption::Instance()->openPoint.Get();
    const BaseTower* tower = point ? point->myTower.Get() : nullptr;
    const auto next = static_cast<size_t>(button.GetNextTowerIndex());
    // A negative index becomes a huge one when made unsigned, so this one comparison turns away
    // both ends.
    return tower && next < tower->nextLevelTower.size() ? tower->nextLevelTower[next].Get() : nullptr;
}

// Which victory of the campaign brings a tower that this map withholds.
static std::string TextOfUnlock(const BaseTower& tower) {
    // A map without a table counts as not locked, which also ends the search below after the last
    // map.
    auto isLocked = [lock = TowerInfo{tower.id, tower.level, tower.branch}](int map) {
        const auto table = BattleMode::Of(GameMode::CAMPAIGN).ReadTable(map);
        return table && std::ranges::count(table->forbiddenTowers, lock) > 0;
    };
    // Goes on while the following map forbids the tower too. Chosen map 4, forbidden on 5 and 6
    // but not on 7: last becomes 6, and winning map 6 is what the text asks for. If that map is
    // won already, the tower is merely withheld here, and the other text says so.
    int last = ChosenBattle::selectedMapId;
    while (isLocked(last + 1)) ++last;
    return BaseUser::Instance().ProgressData.IsMapWon(last)
               ? LocalizeUtils::GetText("shop/shop_not_on_this_map")
               : LocalizeUtils::GetFormattedText(LocalizeKey::TITLE_UNLOCK_AFTER_MAP, {last});
}

void Instruction::HandleOnPress(TowerButton* button, ACTION action) {
    // Fast clicking leaves out these explanations; a locked button is still explained, as its
    // handler does not ask.
    if (BaseUser::Instance().SettingData.enableFastClickGameplay) return;
    // Null for selling and for skills, which is why those are told apart by the action before the
    // tower is looked at.
    const BaseTower* tower = TowerBehind(*button, action);
    if (action == TowerOption::SELL) {
        title->SetText("tower/sell");
        body->SetText(LocalizeUtils::GetFormattedText("tower/sell_details", {button->iCost}));
        stats->SetActive(false);
    } else if (action == TowerOption::SKILL) {
        // A skill button needs an open point with a tower on it; neither is tested here.
        const BaseTower& owner = *TowerOption::Instance()->openPoint->myTower;
        ShowSkill(owner, TowerOption::SkillIndexOf(*button, owner));
    } else if (tower) {
        ShowTower(*tower);
    } else {
        // Nothing to explain: an older text must not stay beside the new button.
        return HandleOnHide();
    }
    Show(*button);
}

void Instruction::HandleOnPressedLocked(TowerButton* button, ACTION action) {
    const BaseTower* tower = TowerBehind(*button, action);
    if (!tower) return;
    ShowTower(*tower);
    // Decides between two ways to get the tower: the shop, or a victory that TextOfUnlock looks
    // for.
    const bool isForSale = tower->branch >= 2 || tower->GetTowerType() == TowerType::Dragon;
    // Replaces the description that ShowTower has just set, so it has to come after it.
    body->SetText(isForSale ? LocalizeUtils::GetText(LocalizeKey::GO_TO_SHOP_UNLOCK_TOWER)
                            : TextOfUnlock(*tower));
    Show(*button);
}

static std::string KeyOf(std::string_view what, const BaseTower& tower) {
    // For "name", id 3 and row 1 this is tower/tower_name_3_1; ShowSkill appends the skill's
    // index, as in _0.
    return "tower/tower_" + std::string(what) + "_" + std::to_string(tower.id) + "_" +
           std::to_string(tower.RowOfType());
}

void Instruction::ShowTower(const BaseTower& tower) {
    title->SetText(KeyOf("name", tower));
    body->SetText(KeyOf("description", tower));
    ShowStats(tower);
}

void Instruction::ShowSkill(const BaseTower& tower, int index) {
    const SkillState& skill = tower.mySkills[static_cast<size_t>(index)];
    const std::string number = "_" + std::to_string(index);
    title->SetText(KeyOf("skill_name", tower) + number);
    // Describes the level the player would buy, not the one he has: at level 0 the details are
    // those of 1. At the highest level the clamp keeps the index on the last row.
    body->SetText(skill.skill->GetDetails(KeyOf("skill_details", tower) + number,
                                          std::clamp(skill.level + 1, 0, TowerSkillTable::MaxLevel - 1)));
    stats->SetActive(false);
}

// Halves go away from zero, so 12.5 shows as 13.
static std::string WholeNumber(float value) { return Wording::Number(static_cast<int>(std::round(value))); }

void Instruction::ShowStats(const BaseTower& tower) {
    stats->SetActive(true);
    damageText->SetText(DescriptionUtils::GetDamageText(tower.minRangedDamage, tower.maxRangedDamage));
    // Test builds show plain numbers, others the wording of DescriptionUtils.
    if (BuildSettings::Instance().IsTest) {
        rangeText->SetText(*Wording::Fill("{0:0.##}", {tower.maxAttackRange}));
        // Turns the time between attacks into attacks per second: 0.8 gives 1.25.
        speedText->SetText(*Wording::Fill("{0:0.##}", {1 / tower.maxAttackTime}));
    } else {
        rangeText->SetText(DescriptionUtils::GetRangeText(tower.maxAttackRange));
        speedText->SetText(DescriptionUtils::GetAttackSpeedText(tower.maxAttackTime));
    }
    const auto* barrack = dynamic_cast<const TroopTower*>(&tower);
    // The values come from the model of the troops, so they do not depend on any soldier standing
    // on the field.
    const Soldier* soldier = barrack ? barrack->troopTemplate.Get() : nullptr;
    // The parent is switched and not the text, so whatever else stands in that row goes with it.
    // This happens for each tower, since the panel is used again for the next.
    for (const auto& text : {healthText, armorText, resistText})
        text->Object().Parent()->SetActive(soldier != nullptr);
    const bool strikes = soldier && tower.maxDamage > 0;  // a dragon only spits
    // Exactly one of the two damage rows is visible: melee for troops that strike, ranged for all
    // else.
    meleeText->Object().Parent()->SetActive(strikes);
    damageText->Object().Parent()->SetActive(!strikes);
    // The rows below are hidden by now, so their old texts do no harm.
    if (!soldier) return;
    healthText->SetText(WholeNumber(soldier->maxHealth));
    armorText->SetText(WholeNumber(soldier->maxArmor));
    resistText->SetText(WholeNumber(soldier->maxResistance));
    meleeText->SetText(DescriptionUtils::GetDamageText(tower.minDamage, tower.maxDamage));
}

// The order matters: the body's height depends on the text just set, the outer grid on the heights
// of body and stats, and Frame on the size that results.
void Instruction::Show(TowerButton& button) {
    // Set before Frame, which does nothing without a button.
    explained = &button;
    myTransform->SetActive(true);
    SceneObject& text = body->Object();
    text.SetSize({text.Size().x, body->PreferredSize().y});
    if (stats->IsActive()) stats->Get<Grid>()->Arrange();
    myTransform->Get<Grid>()->Arrange();
    Frame();
}

// Beside the ring, which moves when the phone is unfolded: on the button's side if there is room, else on the
// other one or above the controls.
void Instruction::Frame() {
    constexpr float kUsualReach = 120;  // of the ring's buttons to either side
    constexpr float kRim = 12, kStep = 12, kOtherSide = 60, kCovering = 100, kOutside = 1e6f;
    if (!myTransform->IsActive() || !explained) return;
    const TowerOption& ring = *TowerOption::Instance();
    const SceneObject& screen = *Object().Parent();
    const Vec2 middle = ring.Object().Position(), room = screen.Size();
    // The rim is added on both sides, so the panel keeps 12 away from the controls.
    const Vec2 size = myTransform->Size() + Vec2{2, 2} * kRim;
    // How far out the panel's middle has to be on that side. Multiplying by the side makes
    // positions to the left positive as well. With a distance of 200, buttons within 120 leave it
    // at 200, while one at 160 moves it to 160 + 200 - 120 = 240.
    auto beside = [&](float side) {
        float reach = distance;
        for (const Ref<TowerButton>& other : ring.myButton)
            if (other->IsActive())
                reach = std::max(reach, side * other->Object().Position().x + distance - kUsualReach);
        return middle.x + side * reach;
    };
    // In the coordinates of the screen, as the places below are; a hidden control takes no room.
    std::vector<Rect> taken;
    for (const Ref<SceneObject>& control : controls)
        if (control->IsActive()) taken.push_back(ScrollExtensions::TransformBoundsTo(*control, screen));
    // How far the middle may be from the screen's centre: a height of 720 and a panel of 300 leave
    // 202. A panel too tall for the screen gets 0, which keeps the bounds of the clamp in order.
    const float height = std::max((room.y - myTransform->Size().y) / 2 - 8, 0.0f);
    const float level = std::clamp(middle.y, -height, height);
    const float near = explained->Object().Position().x > 0 ? 1 : -1;
    std::pair<Vec2, float> best{{}, INFINITY};
    // Tries places in steps away from the ring's height, upwards and downwards, on the near side
    // first. Twice the height is enough to reach the far edge from any starting level.
    for (const float side : {near, -near})
        for (float away = 0, x = beside(side); away <= 2 * height; away += kStep)
            for (const float y : {level + away, level - away}) {
                const Vec2 place{x, y};
                // The other side costs as much as a shift of 60: it wins over a free place 72
                // away, but not over one 48 away.
                float cost = away + (side == near ? 0 : kOtherSide);
                // Places beyond the limits are made very dear, not forbidden, so the search ends
                // with a place even if none fits.
                if (place.x < leftLimit - room.x / 2 || place.x > room.x / 2 - rightLimit ||
                    std::abs(y) > height)
                    cost += kOutside;
                for (const Rect& control : taken) {
                    const Vec2 corner = place - size / 2;
                    const Rect covered = control.Intersect({corner.x, corner.y, size.x, size.y});
                    // The shared area weighs far more than distance: 10 by 10 units cost 10000, so
                    // a long shift is taken before a control is covered.
                    cost += kCovering * covered.w * covered.h;
                }
                // Of equal places the earlier stays, which favours the near side and, on one side,
                // the upper of two.
                if (cost < best.second) best = {place, cost};
            }
    // Moves this component's own object, while the size above was taken from myTransform.
    Object().SetPosition(best.first);
}
