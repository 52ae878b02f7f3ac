/*
 * Gathers what the running battle has cost: used items are merged by kind here, while the price
 * stays with the mode and joins them only when the losses are listed.
 */
#include "battle/flow/battle_losses.h"

#include "battle/flow/battle_mode.h"
#include "data/text/localize_utils.h"

void BattleLosses::Begin() {
    used.clear();
    hasLeft = false;
}

void BattleLosses::Use(const BaseItem& item) {
    // Using 1 and then 2 of the same item leaves one entry with quantity 3.
    const auto same =
        std::ranges::find_if(used, [&](const BaseItem& other) { return other.CheckSame(item); });
    if (same == used.end())
        used.push_back(item);
    else
        same->quantity += item.quantity;
    changed();
}

void BattleLosses::Leave() {
    // With price and used items both gone, All() comes back empty.
    BattleMode::Current().paid.reset();
    used.clear();
    hasLeft = true;
    changed();
}

std::vector<BaseItem> BattleLosses::All() const {
    std::vector<BaseItem> losses = used;
    if (const auto& price = BattleMode::Current().paid) losses.insert(losses.begin(), *price);
    return losses;
}

std::string BattleLosses::LineOf(const std::vector<BaseItem>& losses) {
    std::string names;
    for (const BaseItem& item : losses) {
        const std::string name = LocalizeUtils::GetItemName(item, true);
        // Folds pairwise: A, then A with B, then that text with C.
        names = names.empty() ? name : LocalizeUtils::GetFormattedText("default/format_list", {names, name});
    }
    return names.empty() ? "" : "\n" + LocalizeUtils::GetFormattedText("popup/not_given_back", {names});
}
