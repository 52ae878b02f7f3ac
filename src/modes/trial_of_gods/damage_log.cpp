/*
 * Sums the damage of one fight by who dealt it, and writes the sums as text. A hit is traced from
 * its attacker to a hero or a kind of tower, then added to that source's entry. The total and the
 * text are read from the same list, and the text also asks how many towers stand at the moment it
 * is written.
 */
#include "modes/trial_of_gods/damage_log.h"

#include <fmt/format.h>

#include "battle/flow/battle_tally.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/archer_tower.h"
#include "battle/towers/mage_tower.h"

// Crews and soldiers count for their kind of tower. A unit that matches none of the casts gives
// nullopt, and Add leaves its hit out.
static std::optional<DamageLog::Source> SourceOf(const BaseUnit& attacker) {
    auto towers = [](TowerType type) { return DamageLog::Source{.id = static_cast<int>(type)}; };
    if (const auto* hero = dynamic_cast<const BaseHero*>(&attacker))
        return DamageLog::Source{true, hero->id, hero->level, hero->SkinId()};
    if (dynamic_cast<const Archer*>(&attacker)) return towers(TowerType::Archer);
    if (dynamic_cast<const Mage*>(&attacker)) return towers(TowerType::Mage);
    if (const auto* soldier = dynamic_cast<const Soldier*>(&attacker)) {
        // A soldier without a home tower counts for the barracks.
        const bool isDragon = soldier->homeTower && soldier->homeTower->GetTowerType() == TowerType::Dragon;
        return towers(isDragon ? TowerType::Dragon : TowerType::Barrack);
    }
    // Golems, and the skills that other towers cast without their crews.
    if (const auto* tower = dynamic_cast<const BaseTower*>(&attacker)) return towers(tower->GetTowerType());
    return std::nullopt;
}

void DamageLog::Add(const Hit& hit) {
    // Asked this way round, the test also drops a NaN, for which both comparisons are false.
    if (!(hit.damage > 0 && hit.damage < kKnockOutDamage)) return;
    if (!hit.attacker) {
        // Damage without an attacker is shared evenly by the sources known so far: 90 among three
        // adds 30 to each. With no source yet, it is not counted.
        for (auto& [source, total] : damageBySource)
            total += hit.damage / static_cast<double>(damageBySource.size());
        return;
    }
    const std::optional<Source> source = SourceOf(*hit.attacker);
    if (!source) return;
    const auto known = std::ranges::find(damageBySource, *source, &std::pair<Source, double>::first);
    if (known == damageBySource.end())
        damageBySource.emplace_back(*source, hit.damage);
    else
        known->second += hit.damage;
}

float DamageLog::GetTotalDamage() const {
    double sum = 0;
    for (const auto& [source, total] : damageBySource) sum += total;
    return static_cast<float>(sum);
}

std::string DamageLog::GetLogDamage() const {
    // Indexed by the TowerType value, so the order here must follow that enum.
    static constexpr const char* kTowers[] = {"archer", "barrack", "mage", "golem", "dragon"};
    std::string text;
    for (const auto& [source, total] : damageBySource) {
        if (!text.empty()) text += '@';
        if (source.isHero)
            text += fmt::format("hero_{}_{}_{}", source.id, source.level, source.skin);
        else
            text += fmt::format("{}_{}_{}", kTowers[source.id], source.id,
                                BattleTally::Instance().CountStanding(static_cast<TowerType>(source.id)));
        text += fmt::format("_{}", static_cast<float>(total));
    }
    return text;
}
