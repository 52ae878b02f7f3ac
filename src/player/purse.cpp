#include "player/purse.h"

#include <nlohmann/json.hpp>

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
    lineage.update(ToJson(*this));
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
    Json &lineage = records["13"], &purse = records["mo"];
    auto add = [](double amount, Json& record, const char* name) {
        record[name] = record.value(name, 0.0) + amount;
    };
    add(money.rubies, purse, "g"), add(money.topaz, purse, "0");
    add(money.rubies, lineage, "8"), add(money.topaz, lineage, "12");
    lineage["4"] = "";  // nobody has played
    lineage.update(ToJson(*this));
    return JsonTree::Print(records);
}

Purse Loans::Owed(const Lineage& game, const Loans& latest) const {
    const Purse* gone = latest.lenders.Find(game.Game());
    return gone ? (*gone - Lent()).AtMost(Purse::Of(game)) : Purse();
}
