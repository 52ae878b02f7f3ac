// No enemy leaves anything behind, whatever happens to it in the middle of a skill.
#include "battle/enemies/enemy_field.h"
#include "content/content_check.h"

namespace {

struct DisturbedEnemy : testing::TestWithParam<int> {};

TEST_P(DisturbedEnemy, GoesOnOrLeavesNothingBehind) { CheckDisturbedEnemy(GetParam()); }

// All who come down a road: no gods, nor the two who sit on their maps.
std::vector<int> Walkers() {
    std::vector<int> ids;
    for (const std::string& file : ContentFiles("templates/Enemies", ".xml")) {
        const size_t number = file.rfind('_') + 1;
        int id = 0;
        if (ParseNumber(file.substr(number, file.rfind('.') - number), id) && id < 1000 && id != 40 &&
            id != 41)
            ids.push_back(id);
    }
    return ids;
}
INSTANTIATE_TEST_SUITE_P(Walkers, DisturbedEnemy, testing::ValuesIn(Walkers()),
                         testing::PrintToStringParamName());

}  // namespace
