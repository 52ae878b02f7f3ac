// What each branch is worth for its gold: how much it adds to a small defence against four kinds of attack.
#include "battle/battlefield.h"

namespace branch_worth {

struct Attack {
    const char* name;
    int enemy;
    float health, blow, armor, resistance;
    float gap;  // seconds between two
};
// Their second wave is as strong as those in the middle of the campaign.
constexpr Attack kAttacks[] = {{"column", 5, 650, 28, 15, 20, 1.2f},
                               {"armour", 4, 950, 36, 55, 10, 2.2f},
                               {"swarm", 1, 280, 14, 0, 0, 0.45f},
                               {"fliers", 33, 440, 0, 0, 10, 0.9f}};

struct Toll {
    float damage = 0;  // health that the enemies lost
    float hold = 0;    // seconds that they lost on their way
};

// Five waves walk past the spot, from one that any defence kills to one that none does.
Toll Withstand(Battlefield& field, const Attack& attack) {
    constexpr float kWave = 20, kPause = 10, kReach = 6, kLook = 0.1f;
    struct Walker {
        LifeRef<BaseEnemy> enemy;
        Vec2 place;
        float health = 0, way = 0;
    };
    std::vector<Walker> walkers;
    Toll toll;
    for (float now = 0, next = 0; now < 5 * (kWave + kPause); now += kLook) {
        if (now >= next && std::fmod(now, kWave + kPause) < kWave) {
            next = now + attack.gap - kLook / 2;
            BaseEnemy& enemy = field.Send(attack.enemy, -kReach);
            enemy.health = enemy.maxHealth =
                attack.health * std::pow(1.6f, std::floor(now / (kWave + kPause)) - 1);
            enemy.minDamage = enemy.minDamageInit = enemy.maxDamage = enemy.maxDamageInit = attack.blow;
            enemy.armor = enemy.maxArmor = attack.armor;
            enemy.resistance = enemy.maxResistance = attack.resistance;
            walkers.push_back({&enemy, enemy.Position(), enemy.health});
        }
        field.Run(kLook);
        std::erase_if(walkers, [&](Walker& walker) {
            BaseEnemy& enemy = *walker.enemy;
            const float step = Distance(std::exchange(walker.place, enemy.Position()), enemy.Position());
            const float health = std::max(enemy.health, 0.0f);
            toll.damage += std::exchange(walker.health, health) - health;
            toll.hold += std::max(kLook - step / enemy.maxMoveSpeed, 0.0f);
            if ((walker.way += step) > 2 * kReach) Battlefield::Kill(enemy);
            return enemy.IsDead();
        });
    }
    return toll;
}

struct Purchase {
    TowerType type;
    int level, branch, skills;
};

// What the tower adds to a barrack, an archer and a mage of the third level, for 100 gold of all that it
// cost.
struct Worth {
    float gold = 0;
    std::array<Toll, std::size(kAttacks)> added;
    // A second of hold counts as half a second of a finished tower.
    float Against(size_t attack) const { return added[attack].damage + 50 * added[attack].hold; }
};

// Without a purchase the best plot stays empty.
Toll Defend(const Attack& attack, const Purchase* bought, float& gold) {
    Battlefield field;
    BaseTower& tower =
        bought ? field.Build(bought->type, bought->level, bought->branch) : field.Build(TowerType::Archer, 0);
    for (TowerType beside : {TowerType::Barrack, TowerType::Archer, TowerType::Mage}) field.Build(beside, 2);
    if (bought) {
        for (int skill : {0, 1}) Battlefield::Buy(tower, skill, bought->skills);
        gold = static_cast<float>(tower.TotalPaid());
    } else {
        Battlefield::Sell(tower);
    }
    field.Run(5);
    return Withstand(field, attack);
}

Worth Measure(const Purchase& bought) {
    static std::map<size_t, Toll> without;
    Worth worth;
    std::string line;
    for (size_t i = 0; i < worth.added.size(); ++i) {
        if (!without.contains(i)) without[i] = Defend(kAttacks[i], nullptr, worth.gold);
        const Toll with = Defend(kAttacks[i], &bought, worth.gold);
        // Who is killed sooner is held for less long, which is no loss.
        worth.added[i] = {std::max(with.damage - without[i].damage, 0.0f) * 100 / worth.gold,
                          std::max(with.hold - without[i].hold, 0.0f) * 100 / worth.gold};
        line += fmt::format(" | {} {:4.0f} {:4.1f} s = {:4.0f}", kAttacks[i].name, worth.added[i].damage,
                            worth.added[i].hold, worth.Against(i));
    }
    fmt::print("{:7} level {} branch {} skills {} {:5} gold{}\n", ToText(bought.type), bought.level,
               bought.branch, bought.skills, worth.gold, line);
    return worth;
}

using LongBranchWorth = testing::TestWithParam<TowerType>;
TEST_P(LongBranchWorth, NoBranchIsAlwaysBestAndEachIsWorthItsPriceSomewhere) {
    const TowerType type = GetParam();
    const Worth before = Measure({type, 2, 0, 0});
    std::array<Worth, 3> bare, full;
    for (size_t branch = 0; branch < 3; ++branch) {
        bare[branch] = Measure({type, 3, static_cast<int>(branch), 0});
        full[branch] = Measure({type, 3, static_cast<int>(branch), TowerSkillTable::MaxLevel});
    }
    for (size_t branch = 0; branch < 3; ++branch) {
        SCOPED_TRACE("branch " + std::to_string(branch));
        float nearest = 0, farthest = 1, raised = 0, skilled = 0;
        for (size_t i = 0; i < std::size(kAttacks); ++i) {
            // Golems and swords do not reach fliers.
            if (full[branch].Against(i) < 0.2f * full[branch].Against(0)) continue;
            const float best = std::max({full[0].Against(i), full[1].Against(i), full[2].Against(i)});
            nearest = std::max(nearest, full[branch].Against(i) / best);
            farthest = std::min(farthest, full[branch].Against(i) / best);
            raised = std::max(raised, bare[branch].Against(i) / std::max(before.Against(i), 1.0f));
            skilled = std::max(skilled, full[branch].Against(i) * full[branch].gold /
                                            (bare[branch].Against(i) * bare[branch].gold));
        }
        EXPECT_LT(farthest, 0.97f) << "it is always the best";
        EXPECT_GT(nearest, 0.9f) << "another branch is always better";
        EXPECT_GT(raised, 0.8f) << "its gold is better spent on lower towers";
        EXPECT_GT(skilled, 1.4f) << "its skills are never worth buying";
    }
}
INSTANTIATE_TEST_SUITE_P(LongAll, LongBranchWorth,
                         testing::Values(TowerType::Archer, TowerType::Barrack, TowerType::Mage,
                                         TowerType::Golem, TowerType::Dragon),
                         [](auto& info) { return ToText(info.param); });

}  // namespace branch_worth
