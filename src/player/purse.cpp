#include "player/purse.h"

#include <nlohmann/json.hpp>

#include "engine/storage/preferences.h"
#include "player/base_user.h"

void Purse::Describe(Type<Purse>& t) {
    t.Field("rubies", &Purse::rubies).Json("0");
    t.Field("topaz", &Purse::topaz).Json("1");
}

void Loans::Describe(Type<Loans>& t) {
    t.Field("rubies", &Loans::rubies).Json("lent_rubies");
    t.Field("topaz", &Loans::topaz).Json("lent_topaz");
    t.Field("lenders", &Loans::lenders).Json("lenders");
}

static Loans Read(const Json& lineage) {
    Loans loans;
    FromJson(loans, lineage);
    return loans;
}
static void Write(const Loans& loans, Json& lineage) { lineage.update(ToJson(loans)); }

static void Add(const Purse& change, Json& lineage, Json& money) {
    auto add = [](double amount, Json& record, const char* name) {
        record[name] = record.value(name, 0.0) + amount;
    };
    add(change.rubies, money, "g"), add(change.topaz, money, "0");
    add(change.rubies, lineage, "8"), add(change.topaz, lineage, "12");
    lineage["4"] = "";  // nobody has played
}

// ---- the game in hand ----

Purse Purse::InHand() {
    const Money& money = BaseUser::Instance().MoneyData;
    return {money.Ruby(), money.Topaz()};
}

void Purse::AddToHand() const {
    Money& money = BaseUser::Instance().MoneyData;
    money.SetRuby(money.Ruby() + rubies);
    money.SetTopaz(money.Topaz() + topaz);
    money.QueueSave();
}

Loans Loans::InHand() {
    Json lineage;
    BaseUser::Instance().Lineage.ToJson(lineage);
    return Read(lineage);
}

void Loans::WriteToHand() const {
    Lineage& here = BaseUser::Instance().Lineage;
    Json lineage;
    here.ToJson(lineage);
    Write(*this, lineage);
    here.InsertJson(lineage);
    here.QueueSave();
}

// ---- copies ----

Loans Loans::Of(const std::string& copy) {
    const Json records = JsonTree::TryParse(copy);
    return records.is_object() && records.contains("13") ? Read(records["13"]) : Loans();
}

std::string Loans::WriteTo(const std::string& copy, const Purse& money) const {
    Json records = JsonTree::TryParse(copy);
    if (!records.is_object() || !records.contains("13")) return copy;
    Add(money, records["13"], records["mo"]);
    Write(*this, records["13"]);
    return JsonTree::Print(records);
}

Purse Loans::Owed(const Lineage& game, const Loans& latest) const {
    const Purse* gone = latest.lenders.Find(game.Game());
    return gone ? (*gone - Lent()).AtMost(Purse::Of(game)) : Purse();
}

// ---- drawers ----

static void ChangeDrawer(const std::string& drawer,
                         const std::function<void(Json& lineage, Json& money, Json& shop)>& change) {
    Preferences& kept = Preferences::Instance();
    const BaseUser& user = BaseUser::Instance();
    const StoredRecord* const records[] = {&user.Lineage, &user.MoneyData, &user.ShopData};
    Json texts[3];
    auto keyOf = [&](int i) { return BaseUser::PlaceOf(drawer) + std::string(records[i]->key); };
    for (int i = 0; i < 3; ++i) texts[i] = JsonTree::Parse(kept.GetText(keyOf(i), "{}"));
    change(texts[0], texts[1], texts[2]);
    for (int i = 0; i < 3; ++i) kept.SetText(keyOf(i), JsonTree::Print(texts[i]));
}

void Purse::BorrowFromDrawer(const std::string& drawer) const {
    ChangeDrawer(drawer, [this](Json& lineage, Json& money, Json&) {
        Loans loans = Read(lineage);
        loans.SetLent(loans.Lent() + *this);
        Write(loans, lineage);
        Add(Purse() - *this, lineage, money);
    });
}

void Purse::TakeFromDrawer(const std::string& drawer, const OrderedMap<std::string, std::string>& receipts,
                           int purchases) const {
    ChangeDrawer(drawer, [&](Json& lineage, Json& money, Json& shop) {
        Add(Purse() - *this, lineage, money);
        for (const auto& [id, what] : receipts) shop["41"].erase(id);
        for (Json* count : {&shop["07"], &lineage["13"]}) *count = count->get<int>() - purchases;
    });
}
