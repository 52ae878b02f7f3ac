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
    t.Field("claims", &Loans::claims).Json("claims");
    t.Field("givenUp", &Loans::givenUp).Json("given_up");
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

// It knows best itself what he last said of it.
void Loans::TakeClaims(const Loans& other, const Lineage& game) {
    for (const auto& [claim, paid] : other.claims)
        if (!claim.starts_with(game.Game()) && !givenUp.Contains(claim)) claims[claim] = paid;
    for (const auto& [claim, gone] : other.givenUp)
        if (claims.Remove(claim) || !claim.starts_with(game.Game())) givenUp[claim] = gone;
}

// ---- drawers ----

void Purse::BorrowFromDrawer(const std::string& drawer) const {
    Preferences& kept = Preferences::Instance();
    const BaseUser& user = BaseUser::Instance();
    const std::string place = BaseUser::PlaceOf(drawer), ofLineage = place + std::string(user.Lineage.key),
                      ofMoney = place + std::string(user.MoneyData.key);
    Json lineage = JsonTree::Parse(kept.GetText(ofLineage, "{}")),
         money = JsonTree::Parse(kept.GetText(ofMoney, "{}"));
    Loans loans = Read(lineage);
    loans.SetLent(loans.Lent() + *this);
    Write(loans, lineage);
    Add(Purse() - *this, lineage, money);
    kept.SetText(ofLineage, JsonTree::Print(lineage));
    kept.SetText(ofMoney, JsonTree::Print(money));
}
