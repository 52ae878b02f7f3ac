// What runs for this player alone, from when he has first seen or bought it, and ends once and for good:
// packs, flash sales, looks, First Days. The calendar's events end for everybody.
#pragma once
#include <cstdint>
#include <functional>
#include <vector>

struct OwnOffers {
    static constexpr int64_t kSecondsOfSkinOffer = 3 * 86400;  // after its hero has come
    // `move` changes the end of each, in seconds since 1970; what has not begun has none. All is saved.
    static void MoveEnds(const std::function<void(int64_t& end)>& move);
    // So many days after that time, all of it needed a network that he did not have. Answers the new ends.
    static std::vector<int64_t> SkipDays(int64_t left, int64_t days);
    // A look's hero may have come while the others waited, or by a clock that ran ahead. And before his first
    // network he could buy none.
    static void RenewLooks(bool isFirstNetwork);
};
