#include "player/taken_receipts.h"

#include "player/base_user.h"

// Each payment has come as if it was new. But of the days of his membership there he has had those whose
// gifts he has taken. `before` is the one that he had here.
static void LeaveOutDaysHad(const DayClaims& before, const DayClaims& there) {
    MembershipData& now = BaseUser::Instance().ShopData.MembershipData;
    auto payments = [](const DayClaims& days) { return days.currentDay > 0 ? 1 + days.paidAgain : 0; };
    const int here = payments(before), come = payments(now) - here, last = 1 + there.paidAgain;
    if (come <= 0 || there.listDayClaimed.empty()) return;
    // Those that it was before are over. Where only its last part is new, both have begun with the same days.
    const int hadHere = static_cast<int>(before.listDayClaimed.size()),
              hadThere = static_cast<int>(there.listDayClaimed.size()),
              had = here == 0      ? hadThere
                    : come >= last ? hadHere + hadThere
                                   : std::max(hadHere, hadThere);
    now.ResetPackage();
    now.paidAgain = here + (here == 0 ? last : std::min(come, last)) - 1;
    if (had >= now.Days()) {
        now.timeEnd = 0;
        return now.ResetPackage();
    }
    for (int day = 1; day <= had; ++day) now.AddDayClaim(day);
    now.currentDay = had;
    now.BeginWithDate(true);
}

Purse TakeReceipts(const ShopData& from, const ShopData::Receipts& missing, const Purse& left) {
    ShopData& shop = BaseUser::Instance().ShopData;
    Purse come, rest = left;
    if (missing.IsEmpty()) return come;
    const Lineage::ChangesWithoutPlaying comesByItself;
    shop.TakeChoicesOf(from);
    const DayClaims before = shop.MembershipData;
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
