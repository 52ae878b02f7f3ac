/*
 * Moves rubies and topaz between games, and keeps account of what was lent. Amounts are added to
 * the JSON form of a record, which serves the running game and a saved copy alike. The loans have
 * no record of their own: they are read from the JSON of the lineage and merged back into it.
 */
#include "player/purse.h"

#include <nlohmann/json.hpp>

#include "data/names/push_keys.h"
#include "framework/scene/scene_utils.h"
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

static void Add(const Purse& money, Json& record, const char* rubies, const char* topaz) {
    // An absent entry counts as 0, but the record has to be a JSON object already.
    for (const auto& [name, amount] : {std::pair{rubies, money.rubies}, {topaz, money.topaz}})
        record[name] = record.value(name, 0.0) + amount;
}

// ---- the game in hand ----

Purse Purse::Current() {
    const Money& money = BaseUser::Instance().MoneyData;
    return {money.Ruby(), money.Topaz()};
}

// It has only changed its place: no quest counts it as spent.
void Purse::AddToCurrentGame() const {
    Money& money = BaseUser::Instance().MoneyData;
    Json record;
    money.ToJson(record);
    Add(*this, record, "g", "0");
    money.InsertJson(record);
    money.QueueSave();
    // Comes last, so that whoever listens reads the new sums.
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

Loans Loans::Of(const Lineage& game) {
    Json lineage;
    game.ToJson(lineage);
    Loans loans;
    FromJson(loans, lineage);
    return loans;
}
Loans Loans::Current() { return Of(BaseUser::Instance().Lineage); }

void Loans::SaveToCurrentGame() const {
    Lineage& here = BaseUser::Instance().Lineage;
    Json lineage;
    here.ToJson(lineage);
    // Overwrites only the entries of the loans and leaves the rest of the lineage as it was.
    lineage.update(ToJson(*this));
    here.InsertJson(lineage);
    here.QueueSave();
}

// ---- copies ----

std::string Loans::CopyWithLoans(const std::string& copy, const Purse& money) const {
    Json records = JsonTree::TryParse(copy);
    // A copy that cannot be read, or has no lineage, goes back unchanged.
    if (!records.is_object() || !records.contains("13")) return copy;
    Json& lineage = records["13"];
    Add(money, records["mo"], "g", "0");
    Add(money, lineage, "8", "12");
    lineage["4"] = "";  // nobody has played
    lineage.update(ToJson(*this));
    return JsonTree::Print(records);
}

Purse Loans::MoneyMovedAway(const Lineage& game, const Loans& latest) const {
    const Purse* gone = latest.lenders.Find(game.Game());
    // If the lender's entry says 100 rubies and Lent() is 30, 70 remain, limited by the game's own
    // purse.
    return gone ? (*gone - Lent()).LimitedTo(Purse::Of(game)) : Purse();
}
