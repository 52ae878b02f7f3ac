/*
 * Fills the card of the selected unit. Show writes everything: the picture, the names, which rows
 * are visible, and then the figures through ShowNumbers. ShowStat is the cheap path for repeated
 * calls: it compares ten figures with those kept in `shown` and rewrites the labels only when one
 * differs. Both first pass the unit through WithNumbers, so that a tower on display is read from
 * its template. ShowStat switches no rows on or off, so Show has to come first for each newly
 * selected unit.
 */
#include "battle/ui/unit_info.h"

#include "battle/heroes/base_hero.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/ui/ui_manager.h"
#include "data/build_settings.h"
#include "data/text/description_utils.h"
#include "data/text/wording.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/text/string_utils.h"

REGISTER_COMPONENT(UnitInfo);

void UnitInfo::Describe(Type<UnitInfo>& t) {
    t.Base<Component>();
    t.Field("unitIcon", &UnitInfo::unitIcon);
    t.Field("unitName", &UnitInfo::unitName);
    t.Field("unitTag", &UnitInfo::unitTag);
    t.Field("livesTakenText", &UnitInfo::livesTakenText);
    t.Field("healthText", &UnitInfo::healthText);
    t.Field("damageText", &UnitInfo::damageText);
    t.Field("magicDamageText", &UnitInfo::magicDamageText);
    t.Field("attackSpeedText", &UnitInfo::attackSpeedText);
    t.Field("rangeText", &UnitInfo::rangeText);
    t.Field("armorText", &UnitInfo::armorText);
    t.Field("magicArmorText", &UnitInfo::magicArmorText);
    t.Field("moveSpeedText", &UnitInfo::moveSpeedText);
    t.Field("testStats", &UnitInfo::testStats);
    t.Field("hpRegenText", &UnitInfo::hpRegenText);
    t.Field("lifeStealText", &UnitInfo::lifeStealText);
    t.Field("critDamageText", &UnitInfo::critDamageText);
    t.Field("critRateText", &UnitInfo::critRateText);
    t.Field("respawnTimeText", &UnitInfo::respawnTimeText);
}

static std::string Number(std::string_view pattern, float value) { return *Wording::Fill(pattern, {value}); }

// Tenths of a large one would only make it small to read.
static std::string HealthText(float health) {
    // Below 100 the fraction is passed on, so 99.6 stays 99.6, while 100.4 becomes 100 before it
    // is turned into text.
    return StringUtils::ConvertBigNumberToString(health < 100 ? health : std::round(health));
}

// A tower that is only shown has no numbers of its own yet.
static const BaseUnit& WithNumbers(const BaseUnit& unit) {
    // A tower with canAttack unset counts as one that is only shown. Its template is looked up by
    // id, level and branch; if there is none, the unit itself is used. The result refers to the
    // template or to the unit and is no copy, so it must not be kept beyond them.
    const auto* tower = dynamic_cast<const BaseTower*>(&unit);
    const SceneObject* model =
        tower && !tower->canAttack
            ? FindTemplate(TemplatePaths::Tower(tower->id, tower->level, tower->branch))
            : nullptr;
    return model ? *model->Get<BaseTower>() : unit;
}

// The snapshot by which ShowStat notices a change. A figure that is missing here, such as
// regenRate or critChance, does not bring about a rewrite on its own.
UnitInfo::Numbers UnitInfo::NumbersOf(const BaseUnit& unit) {
    return {unit.health,    unit.maxHealth,       unit.armor,           unit.resistance,  unit.minDamage,
            unit.maxDamage, unit.minRangedDamage, unit.maxRangedDamage, unit.attackRange, unit.attackTime};
}

void UnitInfo::Show(const BaseUnit& selected) {
    const BaseUnit& unit = WithNumbers(selected);
    // Stored before anything is written, so that the next ShowStat stays idle until a figure
    // really changes.
    shown = NumbersOf(unit);
    UIManager::ShowPicture(*unitIcon, unit.myAvatar ? unit.myAvatar : unit.myIcon, {52, 54});
    unitName->SetText(unit.MyName());
    unitTag->SetText(unit.GetUnitTag());

    // Of a tower with troops its rows tell what they are.
    const auto* tower = dynamic_cast<const BaseTower*>(&unit);
    const auto* barrack = dynamic_cast<const TroopTower*>(&unit);
    // Three cases: a tower with troops is described by its troop template, which may be absent;
    // another tower has no fighter, and its four rows are hidden; any other unit stands for
    // itself.
    const BaseUnit* fighter = barrack ? barrack->troopTemplate.Get() : tower ? nullptr : &unit;
    for (const auto& text : {healthText, armorText, magicArmorText, moveSpeedText})
        text->Object().Parent()->SetActive(fighter != nullptr);
    // ShowNumbers leaves these rows alone for towers, so they are written here, from the maximum
    // values of the template.
    if (barrack && fighter) {
        healthText->SetText(HealthText(fighter->maxHealth));
        armorText->SetText(Number("{0:0.#}", fighter->maxArmor));
        magicArmorText->SetText(Number("{0:0.#}", fighter->maxResistance));
    }
    if (fighter) {
        // Here a tower can only be one with troops, whose template gives its maximum speed; any
        // other unit gives its present one. ShowStat does not touch this row, so a unit that is
        // slowed later keeps the old text until the next Show.
        const float speed = tower ? fighter->maxMoveSpeed : fighter->moveSpeed;
        moveSpeedText->SetText(BuildSettings::Instance().IsTest ? Number("{0:0.##}", speed)
                                                                : DescriptionUtils::GetMoveText(speed));
    }
    // The cost of a tower is left out, however high, and a unit that costs nothing hides the row.
    const bool takesLives = !tower && unit.cost > 0;
    livesTakenText->Object().Parent()->SetActive(takesLives);
    if (takesLives) livesTakenText->SetText(Wording::Number(unit.cost));
    // An archer's blows, or a swordsman's shots, are no news.
    damageText->Object().Parent()->SetActive(unit.maxDamage > 0);
    magicDamageText->Object().Parent()->SetActive(unit.maxRangedDamage > 0);
    SwitchTestStats();
    ShowNumbers(unit);
}

// The finger comes in screen coordinates. The inverse of the card's own transform takes it into
// the card's space, so place and scale are allowed for. The card must lie under a Canvas; a hidden
// card answers before one is looked for.
bool UnitInfo::IsUnder(Vec2 finger) const {
    const SceneObject& card = Object();
    return card.IsActive() &&
           card.LocalRect().Contains(card.GetInParents<Canvas>()->ToScreen(card).Inverse().Apply(finger));
}

void UnitInfo::ShowStat(const BaseUnit& selected) {
    const BaseUnit& unit = WithNumbers(selected);
    const Numbers now = NumbersOf(unit);
    // The new snapshot is stored and the old one compared in a single step. One difference, say
    // health falling from 80 to 79.5, rewrites all the figures.
    if (std::exchange(shown, now) != now) ShowNumbers(unit);
}

void UnitInfo::ShowNumbers(const BaseUnit& unit) {
    // The rows of a tower with troops go on telling what its troops are.
    if (!dynamic_cast<const BaseTower*>(&unit)) {
        healthText->SetText(HealthText(unit.health) + "/" + HealthText(unit.maxHealth));
        armorText->SetText(Number("{0:0.#}", unit.armor));
        magicArmorText->SetText(Number("{0:0.#}", unit.resistance));
    }
    damageText->SetText(DescriptionUtils::GetDamageText(unit.minDamage, unit.maxDamage));
    magicDamageText->SetText(DescriptionUtils::GetDamageText(unit.minRangedDamage, unit.maxRangedDamage));
    // The order matters: in test builds ShowStatTest writes its raw figures over the range and
    // attack speed texts set here.
    ShowReach(unit);
    ShowStatTest(unit);
}

void UnitInfo::ShowReach(const BaseUnit& unit) {
    // Zero or less counts as not set, and the maximum steps in: an attackRange of 0 with a
    // maxAttackRange of 3 is described as 3. The attack time below follows the same rule.
    rangeText->SetText(
        DescriptionUtils::GetRangeText(unit.attackRange > 0 ? unit.attackRange : unit.maxAttackRange));
    attackSpeedText->SetText(
        DescriptionUtils::GetAttackSpeedText(unit.attackTime > 0 ? unit.attackTime : unit.maxAttackTime));
}

void UnitInfo::SwitchTestStats() { testStats->SetActive(BuildSettings::Instance().IsTest); }

void UnitInfo::ShowStatTest(const BaseUnit& unit) {
    if (!BuildSettings::Instance().IsTest) return;
    hpRegenText->SetText(Number("{0}", unit.regenRate));
    lifeStealText->SetText(Number("{0}", unit.lifeSteal));
    critDamageText->SetText(Number("{0}", unit.critDamage));
    // critChance is a fraction: 0.25 is shown as 25%.
    critRateText->SetText(Number("{0}%", unit.critChance * 100));
    const auto* hero = dynamic_cast<const BaseHero*>(&unit);
    const auto* barrack = dynamic_cast<const TroopTower*>(&unit);
    // A hero shows its time to revive, a tower with troops the time to train a soldier, and
    // everyone else 0.
    respawnTimeText->SetText(Number("{0}", hero      ? hero->timeRevive
                                           : barrack ? barrack->timeTrainNewSoldier
                                                     : 0));
    rangeText->SetText(Number("{0:0.##}", unit.attackRange));
    // Attacks per unit of time, the inverse of attackTime: 0.8 gives 1.25. A time of zero would
    // divide by zero, so 10 is shown instead.
    attackSpeedText->SetText(Number("{0:0.##}", unit.attackTime > 0 ? 1 / unit.attackTime : 10));
}
