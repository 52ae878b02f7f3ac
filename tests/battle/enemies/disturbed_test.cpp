// No enemy leaves anything behind, whatever happens to it in the middle of a skill.
#include "battle/enemies/enemy_field.h"

namespace {

struct DisturbedEnemy : testing::TestWithParam<int> {};

TEST_P(DisturbedEnemy, GoesOnOrLeavesNothingBehind) { CheckDisturbedEnemy(GetParam()); }

INSTANTIATE_TEST_SUITE_P(FirstLands, DisturbedEnemy, testing::Values(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 33),
                         testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(SandsToShore, DisturbedEnemy, testing::Range(10, 27),
                         testing::PrintToStringParamName());

}  // namespace
