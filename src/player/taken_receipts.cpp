#include "player/taken_receipts.h"

#include "data/records/shop.h"
#include "player/base_user.h"

// Each payment has come as if it was new. But of the days of his membership he has had some there.
static void LeaveOutDaysHad(const MembershipData& before, const MembershipData& there) {
    MembershipData& now = BaseUser::Instance().ShopData.MembershipData;
    auto payments = [](const DayClaims& days) { return days.currentDay > 0 ? 1 + days.paidAgain : 0; };
    const int here = payments(before), come = payments(now) - here, last = 1 + there.paidAgain;
    if (come <= 0 || there.DaysHad() == 0) return;
    // Those that it was before are over. Where only its last part is new, both have begun with the same days.
    const int had = here == 0      ? there.DaysHad()
                    : come >= last ? before.DaysHad() + there.DaysHad()
                                   : std::max(before.DaysHad(), there.DaysHad());
    now.paidAgain = here + (here == 0 ? last : std::min(come, last)) - 1;
    if (had < now.Days()) return now.GoOnAfter(had, true);
    now.timeEnd = 0;
    now.ResetPackage();
}

void GoOnWithMembership(const ShopData& left) {
    ShopData& shop = BaseUser::Instance().ShopData;
    const auto& bundles = BaseData::Instance().GetTableRows<TableKind::MEMBERSHIP_BUNDLE>();
    auto isUnknownThere = [&](const auto& receipt) {
        const auto& [id, what] = receipt;
        return bundles.size() > 0 && what == bundles[0]->productID && !left.HasReceived(id);
    };
    const bool isSame = std::ranges::none_of(shop.LastReceipts(), isUnknownThere);
    shop.MembershipData.LeaveOutAbsence(isSame ? &left.MembershipData : nullptr);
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
    LeaveOutDaysHad(before, from.MembershipData);
    for (const auto& [receipt, all] : brought) {
        const Purse stays = all.LimitedTo(from.MoneyOf(receipt).value_or(all)).LimitedTo(rest - come);
        come = come + stays;
        if (stays == all) continue;
        (stays - all).AddToCurrentGame();
        shop.NoteReceived(receipt.begin()->first, receipt.begin()->second, stays - all);
    }
    return come;
}
