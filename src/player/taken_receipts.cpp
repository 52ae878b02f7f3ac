#include "player/taken_receipts.h"

#include "player/base_user.h"

Purse TakeReceipts(const ShopData& from, const ShopData::Receipts& missing, const Purse& left) {
    ShopData& shop = BaseUser::Instance().ShopData;
    Purse come, rest = left;
    if (missing.IsEmpty()) return come;
    const Lineage::ChangesWithoutPlaying comesByItself;
    shop.TakeChoicesOf(from);
    const bool wasMember = shop.MembershipData.CheckMembershipOpen();
    std::vector<std::pair<ShopData::Receipts, Purse>> brought;
    for (const auto& [id, what] : missing) {
        ShopData::Receipts receipt;
        receipt[id] = what;
        const Purse before = Purse::Current();
        BaseUser::AddMissingReceipts(receipt);
        const Purse change = Purse::Current() - before, all = change.LimitedTo(change);
        brought.emplace_back(receipt, all);
        rest = rest + all - change;  // what has cost something there has cost it here, too
    }
    // Of its days he has had those whose gifts he has taken there.
    if (!wasMember && shop.MembershipData.CheckMembershipOpen() &&
        !from.MembershipData.listDayClaimed.empty()) {
        DayClaims& days = shop.MembershipData;
        days = from.MembershipData;
        days.currentDay = days.GetLastDayClaimed();
        shop.MembershipData.BeginWithDate(true);
    }
    for (const auto& [receipt, all] : brought) {
        const Purse stays = all.LimitedTo(from.MoneyOf(receipt).value_or(all)).LimitedTo(rest - come);
        come = come + stays;
        if (stays == all) continue;
        (stays - all).AddToCurrentGame();
        shop.NoteReceived(receipt.begin()->first, receipt.begin()->second, stays - all);
    }
    return come;
}
