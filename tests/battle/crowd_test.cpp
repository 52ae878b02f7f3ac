// Long: a fight that one can read. Nobody is told from the others where enemies stand on each other.
#include <gtest/gtest.h>

#include "battle/fight.h"
#include "data/text/localize_utils.h"
#include "engine/draw/presence.h"

namespace crowd {

// Where most enemies were seen on the space of one tower, 96 x 64 pixels, and who they were.
struct Heap {
    size_t size = 0;
    int wave = 0;
    float second = 0;
    Vec2 place;
    std::map<int, int> who;
};

void Look(float second, Heap& largest) {
    constexpr Vec2 kTower{96 / 62.5f, 64 / 62.5f};
    struct Seen {
        Vec2 place;
        int id;
    };
    std::vector<Seen> enemies;
    for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField)
        if (!enemy->IsDead())
            enemies.push_back({enemy->Position() + enemy->Get<Presence>()->shift, enemy->id});
    if (enemies.size() <= largest.size) return;
    // The fullest space has somebody on its left edge and somebody on its lower one.
    for (const Seen& left : enemies)
        for (const Seen& low : enemies) {
            const Vec2 corner{left.place.x, low.place.y};
            auto isHere = [&](const Seen& enemy) {
                const Vec2 way = enemy.place - corner;
                return way.x >= 0 && way.y >= 0 && way.x <= kTower.x && way.y <= kTower.y;
            };
            const auto size = static_cast<size_t>(std::ranges::count_if(enemies, isHere));
            if (size <= largest.size) continue;
            largest = {size, GamePlay::BattleState::Instance().CurrentWave(), second, corner, {}};
            for (const Seen& enemy : enemies)
                if (isHere(enemy)) ++largest.who[enemy.id];
        }
}

// Where to look, and who stood there.
std::string Tell(const Heap& heap) {
    std::string who;
    for (const auto& [id, count] : heap.who)
        who += fmt::format(", {} {}", count, LocalizeUtils::GetEnemyName(id));
    return fmt::format("{:2} in wave {:2} after {:3.0f} s at {:4.1f} {:4.1f}{}", heap.size, heap.wave,
                       heap.second, heap.place.x, heap.place.y, who);
}

Heap FindLargest(Match match) {
    Heap largest;
    float second = 0;
    match.watch = [&] { Look(second += 0.5f, largest); };
    Fight(match);
    return largest;
}

// Each difficulty in several parts, so that they run side by side.
constexpr int kParts = 4, kMaps = 41;
class LongCrowd : public testing::TestWithParam<int> {};

TEST_P(LongCrowd, NoMoreThanTenStandOnTheSpaceOfOneTower) {
    const auto difficulty = static_cast<DifficultyType>(GetParam() / kParts);
    for (int map = GetParam() % kParts; map < kMaps; map += kParts)
        for (const char* player : {"weak", "sensible"}) {
            if (map == 0 && difficulty != DifficultyType::NORMAL) continue;
            const Heap largest = FindLargest({.map = map, .player = player, .difficulty = difficulty});
            fmt::print("Map {:2}, {:9}, {:8}: {}\n", map, ToText(difficulty), player, Tell(largest));
            EXPECT_LE(largest.size, 10u);
        }
}

INSTANTIATE_TEST_SUITE_P(LongAll, LongCrowd, testing::Range(0, 3 * kParts));

}  // namespace crowd
