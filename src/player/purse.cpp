#include "player/purse.h"

#include <nlohmann/json.hpp>

#include "engine/storage/preferences.h"
#include "player/base_user.h"

// Only a copy that waits lends something, so no record reads these.
static constexpr const char *kLentRubies = "lent_rubies", *kLentTopaz = "lent_topaz";

static Purse LentBy(const Json& lineage) {
    return {lineage.value(kLentRubies, 0.0), lineage.value(kLentTopaz, 0.0)};
}

static void Change(const Purse& change, const Purse& lent, Json& lineage, Json& money) {
    auto add = [](double amount, Json& record, const char* name) {
        record[name] = record.value(name, 0.0) + amount;
    };
    add(change.rubies, money, "g"), add(change.topaz, money, "0");
    add(change.rubies, lineage, "8"), add(change.topaz, lineage, "12");
    lineage[kLentRubies] = lent.rubies, lineage[kLentTopaz] = lent.topaz;
    lineage["4"] = "";  // nobody has played
}

Purse Purse::InHand() {
    const Money& money = BaseUser::Instance().MoneyData;
    return {money.Ruby(), money.Topaz()};
}

Purse Purse::LentBy(const std::string& copy) {
    const Json records = JsonTree::TryParse(copy);
    return records.is_object() && records.contains("13") ? ::LentBy(records["13"]) : Purse();
}

std::string Purse::AddTo(const std::string& copy, const Purse& lent) const {
    Json records = JsonTree::TryParse(copy);
    if (!records.is_object() || !records.contains("13")) return copy;
    Change(*this, lent, records["13"], records["mo"]);
    return JsonTree::Print(records);
}

void Purse::BorrowFromDrawer(const std::string& drawer) const {
    Preferences& kept = Preferences::Instance();
    const std::string place = BaseUser::PlaceOf(drawer);
    auto keyOf = [&place](const StoredRecord& record) { return place + std::string(record.key); };
    const std::string ofLineage = keyOf(BaseUser::Instance().Lineage),
                      ofMoney = keyOf(BaseUser::Instance().MoneyData);
    Json lineage = JsonTree::Parse(kept.GetText(ofLineage)), money = JsonTree::Parse(kept.GetText(ofMoney));
    Change(Purse() - *this, ::LentBy(lineage) + *this, lineage, money);
    kept.SetText(ofLineage, JsonTree::Print(lineage));
    kept.SetText(ofMoney, JsonTree::Print(money));
}
