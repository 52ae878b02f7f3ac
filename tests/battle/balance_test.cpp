// Long: what tools/balance/guide.md wants of heroes and maps, held against thousands of battles.
#include <gtest/gtest.h>

#include "battle/fight.h"

namespace balance {

// By how many percent each hero alone raises the margin, with the level and the towers of each map.
TEST(LongBalance, NoHeroIsWorthTwiceAsMuchAsAnother) {
    constexpr int kMaps[] = {9, 10, 14, 18, 25, 32};  // one road and two, bosses, fliers, armour
    auto margins = [&](const std::vector<int>& heroes) {
        std::vector<float> found;
        for (int map : kMaps) {
            Match match{.map = map, .strength = 0.7f};
            match.owner = OwnerOf(match);
            match.owner->heroes = heroes;
            found.push_back(Margin(match, 14));
        }
        return found;
    };
    const std::vector<float> alone = margins({});
    std::vector<float> gains;
    std::string table;
    for (int hero = 0; hero < static_cast<int>(HeroType::None); ++hero) {
        if (hero == static_cast<int>(HeroType::Asura)) continue;
        const std::vector<float> led = margins({hero});
        float& gain = gains.emplace_back();
        table += fmt::format("{:9}", ToText(static_cast<HeroType>(hero)));
        for (size_t i = 0; i < led.size(); ++i) {
            const float percent = 100 * (led[i] / alone[i] - 1);
            gain += percent / static_cast<float>(led.size());
            table += fmt::format("{:5.0f}", percent);
        }
        table += fmt::format(" |{:5.0f}\n", gain);
    }
    fmt::print("{:9}{:5} |  all\n{}", "map", fmt::join(kMaps, ""), table);
    EXPECT_LE(std::ranges::max(gains), 2 * std::ranges::min(gains));
}

}  // namespace balance
