#include "player/taken_receipts.h"

#include "data/records/shop.h"
#include "player/base_user.h"

// How many payments for a membership have come to that game.
static int CountMemberships(const ShopData& shop) {
    const auto& bundles = BaseData::Instance().GetTableRows<TableKind::MEMBERSHIP_BUNDLE>();
    return static_cast<int>(std::ranges::count_if(shop.LastReceipts(), [&](const auto& receipt) {
        return !bundles.empty() && receipt.second == bundles[0]->productID;
    }));
}

// So many of their days have begun, with those that are over and forgotten.
static int CountDaysBegun(const MembershipData& last, int payments, int length) {
    return std::max(payments - last.Days() / length, 0) * length + last.DaysBegun();
}

// Each payment has come as if it was new. But a membership ends on the same day in all games of his, and the
// days that have begun there have a gift here, too. `before` is the one that he had here.
static void EndMembershipAsIn(const ShopData& from, const MembershipData& before) {
    const ShopData& shop = BaseUser::Instance().ShopData;
    MembershipData& now = BaseUser::Instance().ShopData.MembershipData;
    const MembershipData& there = from.MembershipData;
    auto payments = [](const DayClaims& days) { return days.currentDay > 0 ? 1 + days.paidAgain : 0; };
    const int all = payments(now), come = all - payments(before);
    if (come <= 0 || now.Days() == 0) return;
    const int length = now.Days() / all, most = length * come;
    const int paidHere = CountMemberships(shop) - come, paidThere = CountMemberships(from);
    const int common = std::max(paidThere - come, 0);  // what has come to both before
    const int begun = CountDaysBegun(there, paidThere, length) -
                      std::min(CountDaysBegun(before, paidHere, length), common * length);
    const int here = before.DaysToCome(), bothToday = here > 0 && there.DaysToCome() > 0;
    // The first gift of each payment comes with it.
    now.GoOnWith(here + std::clamp(there.DaysToCome() - (common >= paidHere ? here : bothToday), 0, most),
                 before.GiftsDue() + std::clamp(begun - come, 0, most));
}

Purse TakeReceipts(const ShopData& from, const ShopData::Receipts& missing, const Purse& left) {
    ShopData& shop = BaseUser::Instance().ShopData;
    Purse come, rest = left;
    if (missing.IsEmpty()) return come;
    const Lineage::ChangesWithoutPlaying comesByItself;
    shop.TakeChoicesOf(from);
    shop.TakeDaysOf(from, missing);
    const MembershipData before = shop.MembershipData;
    std::vector<std::pair<ShopData::Receipts, Purse>> brought;
    for (const auto& [id, what] : missing) {
        ShopData::Receipts receipt;
        receipt[id] = what;
        const Purse had = Purse::Current();
        BaseUser::AddMissingReceipts(receipt);
        const Purse change = Purse::Current() - had, all = change.LimitedTo(change);
        brought.emplace_back(receipt, all);
        rest = rest + all - change;  // what has cost something there has cost it here, too
    }
    EndMembershipAsIn(from, before);
    for (const auto& [receipt, all] : brought) {
        const Purse stays = all.LimitedTo(from.MoneyOf(receipt).value_or(all)).LimitedTo(rest - come);
        come = come + stays;
        if (stays == all) continue;
        (stays - all).AddToCurrentGame();
        shop.NoteReceived(receipt.begin()->first, receipt.begin()->second, stays - all);
    }
    shop.KeepPayersOf(from, missing);
    return come;
}
