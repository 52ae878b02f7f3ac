#include "player/taken_receipts.h"

#include "data/records/shop.h"
#include "player/base_user.h"

// Whether all payments for the membership of the game in hand have come there, too.
static bool HasSameMembership(const ShopData& there) {
    const auto& bundles = BaseData::Instance().GetTableRows<TableKind::MEMBERSHIP_BUNDLE>();
    return std::ranges::none_of(BaseUser::Instance().ShopData.LastReceipts(), [&](const auto& receipt) {
        const auto& [id, what] = receipt;
        return bundles.size() > 0 && what == bundles[0]->productID && !there.HasReceived(id);
    });
}

// Each payment has come as if it was new. But a membership ends on the same day in all games of his, and the
// days that have begun there have a gift here, too. `before` is the one that he had here.
static void EndMembershipAsIn(const ShopData& from, const MembershipData& before) {
    MembershipData& now = BaseUser::Instance().ShopData.MembershipData;
    const MembershipData& there = from.MembershipData;
    auto payments = [](const DayClaims& days) { return days.currentDay > 0 ? 1 + days.paidAgain : 0; };
    const int all = payments(now), come = all - payments(before);
    if (come <= 0) return;
    const int length = now.Days() / all;
    const int most = length * come, here = before.DaysToCome(), due = before.GiftsDue();
    const bool isSame = HasSameMembership(from);
    const int bothToday = here > 0 && there.DaysToCome() > 0;
    // So many payments there were known here already. Below 0: some that come are over and forgotten there.
    const int others = there.Days() / length - come;
    // The first gift of each comes with the payment.
    const int begun = there.DaysBegun() - others * length - come;
    now.GoOnWith(here + std::clamp(there.DaysToCome() - (isSame ? here : bothToday), 0, most),
                 due + std::clamp(begun, 0, most));
}

Purse TakeReceipts(const ShopData& from, const ShopData::Receipts& missing, const Purse& left) {
    ShopData& shop = BaseUser::Instance().ShopData;
    Purse come, rest = left;
    if (missing.IsEmpty()) return come;
    const Lineage::ChangesWithoutPlaying comesByItself;
    shop.TakeChoicesOf(from);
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
    return come;
}
