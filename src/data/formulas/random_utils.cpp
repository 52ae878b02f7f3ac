/*
 * Draws indices, either evenly without repeats or by weight, from the dice the caller passes in,
 * and picks a rune type from the table of rune rates.
 */
#include "data/formulas/random_utils.h"

#include "data/records/runes.h"

RuneType RandomUtils::GetRandomRuneType() {
    const auto* rates = BaseData::Instance().GetTableRow<TableKind::RUNE_RATE_TYPE_DATA>(0);
    // Damage stands in when the table has no row 0.
    return rates ? rates->GetRandomRuneType() : RuneType::Damage;
}

std::vector<int> RandomUtils::GetRandomIndexList(int count, ::Random& dice) {
    return GetRandomIndex(count, count, dice);
}

std::vector<int> RandomUtils::GetRandomIndex(int numIndex, int count, ::Random& dice) {
    std::vector<int> pool(static_cast<size_t>(std::max(count, 0)));
    for (size_t i = 0; i < pool.size(); ++i) pool[i] = static_cast<int>(i);
    const size_t wanted = std::min(static_cast<size_t>(std::max(numIndex, 0)), pool.size());
    // Each place swaps with itself or a later one, so no index comes twice and the loop can stop
    // early.
    for (size_t i = 0; i < wanted; ++i)
        std::swap(pool[i], pool[static_cast<size_t>(dice.Whole(static_cast<int>(i), count))]);
    pool.resize(wanted);
    return pool;
}

int RandomFromDistribution::RandomChoiceFollowingDistribution(const std::vector<float>& probabilities,
                                                              Random& dice) {
    float sum = 0;
    for (float probability : probabilities) sum += probability;
    float drawn = dice.Between(0, sum);
    int last = 0;  // rounding may leave a little behind the last one
    for (size_t i = 0; i < probabilities.size(); ++i) {
        // For {0.2, 0, 0.3} a draw of 0.35 leaves 0.15 after index 0, skips index 1 and falls
        // below 0 at index 2.
        if (probabilities[i] <= 0) continue;
        last = static_cast<int>(i);
        if ((drawn -= probabilities[i]) < 0) break;
    }
    return last;
}
