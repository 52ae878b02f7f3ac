// A real battle whose waves never begin: the test builds the towers and sends the enemies.
#pragma once
#include <gtest/gtest.h>

#include <functional>

#include "battle/enemies/base_enemy.h"
#include "battle/towers/base_tower.h"
#include "engine/scene/world.h"

class Battlefield {
  public:
    // Any warning or error in the log fails the test.
    explicit Battlefield(std::vector<int> heroes = {}, int mapId = 3);
    ~Battlefield();

    // On the free plot that is nearest to the road, whatever the map and the gold allow. Troops gather at
    // `spot`.
    BaseTower& Build(TowerType type, int level, int branch = 0);
    // Until it has that level, 1 to 3.
    static void Buy(BaseTower& tower, int skill, int level);
    static void Sell(BaseTower& tower);

    // With its own numbers, so far along the road from `spot`.
    BaseEnemy& Send(int id, float ahead = 0);
    // One that does not walk, has no defence, no skill that it could cast, and health for any test.
    static constexpr float kHealth = 100000;
    BaseEnemy& Stand(float ahead = 0, int id = 1);
    static void Kill(BaseUnit& unit);

    void Run(float seconds);
    // False when that does not come about in time.
    bool RunUntil(const std::function<bool()>& isDone, float seconds = 60);
    float Now() const { return static_cast<float>(world.GameTime()); }

    // Every hit on an enemy that was sent, before its defence.
    struct Blow : Hit {
        float time = 0;
    };
    std::vector<Blow> blows;

    World world;
    Vec2 spot;  // on the road, beside the first plot

  private:
    const Lane* lane = nullptr;
    std::vector<TowerPointController*> plots;
    decltype(Log::listener) listenerBefore;
};

// What one skill of a branch has to do.
struct SkillCase {
    TowerType type;
    int branch;
    int skill;
    struct Bought {
        Battlefield& field;
        BaseTower& tower;
        TowerSkillTable& data;
        int level;  // 0 to 2
        float Number(std::string_view column) const { return data.Value(column, level); }
        float Share(std::string_view column) const { return data.Value(column, level, true); }
        float Cooldown() const { return data.cooldown[static_cast<size_t>(level)]; }
    };
    std::function<void(const Bought&)> check;
    // Phrases of what the player is told, with the table's {columns} in place of the numbers.
    std::vector<std::string> told{};
    std::vector<int> heroes{};
    std::function<void(Battlefield&)> prepare{};  // before the tower is built
};

// The description of that skill of the tower has these phrases; see SkillCase::told.
void ExpectTold(const BaseTower& tower, int skill, int level, const std::vector<std::string>& phrases);

// Checks each case at each level in a battle of its own. Then sells the tower, wherever the check left it,
// and, without heroes, demands that half a minute later nothing hits any more and no effect is left on
// anybody.
void CheckSkills(const std::vector<SkillCase>& cases);
