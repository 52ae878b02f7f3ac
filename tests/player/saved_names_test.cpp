// Every key and every number that a released game has saved. They never change: players have them on their
// devices and in the cloud. docs/saved_games.md tells what to do instead.
#include <fmt/format.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "data/ads_placement.h"
#include "data/event_type.h"
#include "data/hero_type.h"
#include "data/names/server_codes.h"
#include "data/records/plans.h"
#include "data/records/quests.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "data/stat_type.h"
#include "engine/core/content.h"
#include "home/comments.h"
#include "modes/tournament/tournament_service.h"
#include "player/new_player_test.h"
#include "shop/store/iap_manager.h"

namespace {

using Names = std::set<std::string>;

// ---- keys ----

// A map takes it for an entry, a record carries it as it is.
const std::string kProbe = "4711";
const Json kMark = {{"?", "?"}};

// Puts something into whatever is empty, so that a record reading it has to make an entry and show
// its fields. {"a": null, "b": 3} becomes {"a": {probe}, "b": 3, probe}, where probe is kProbe
// with kMark. The probe is added after the loop, and marks are passed over, so they stay equal to
// kMark.
void Fill(Json& json) {
    if (json.is_null()) json = Json::object();
    if (json.is_array() && json.empty()) json.push_back(Json::object());
    if (!json.is_structured()) return;
    for (Json& inner : json)
        if (inner != kMark) Fill(inner);
    if (json.is_object() && !json.contains(kProbe)) json[kProbe] = kMark;
}

void AddKeys(const Json& json, const std::string& way, Names& names) {
    const bool isRecord = json.is_object() && json.value(kProbe, Json()) == kMark;
    for (const auto& inner : json.items()) {
        if (isRecord && (inner.key() == kProbe || kMark.contains(inner.key()))) continue;
        const std::string below = way + "/" + (isRecord ? inner.key() : "*");
        if (isRecord) names.insert(below);
        if (inner.value().is_structured()) AddKeys(inner.value(), below, names);
    }
}

// InsertJson makes the record read the filled-in entries, and ToJson then writes them with their
// own fields, whose empty places the next round fills. The record is left full of probes, so it is
// of no use as a player's data afterwards.
void AddKeysOf(StoredRecord& record, Names& names) {
    Json json;
    record.ToJson(json);
    for (int depth = 0; depth < 6; ++depth) {  // each fills what the one before has made
        Fill(json);
        record.InsertJson(json);
        record.ToJson(json);
    }
    AddKeys(json, std::string(record.key), names);
}

// Those of whatever lies beside the records, too.
void AddKeysOfDevice(Names& names) {
    // The header is read as text, so a key must stand on one line with its name. In x = "abc"; the
    // match is at 1, four characters are skipped, and the end mark at 8 leaves 8 - 1 - 4 = 3
    // letters: abc.
    std::ifstream source(Content::folder + "/../src/data/names/pref_keys.h");
    for (std::string line; std::getline(source, line);)
        if (const size_t from = line.find(" = \""); from != line.npos)
            names.insert(line.substr(from + 4, line.find("\";") - from - 4));
}

// ---- numbers ----

template <NamedEnum E>
void AddNumbersOf(Names& names) {
    // The width of 4 sorts numbers as numbers within the set: 4 comes before 10, since a blank
    // sorts before a digit.
    const auto& entries = NamesOf(E{}).Entries();
    for (const EnumNames::Entry& entry : entries)
        if (entry.name != "None" || &entry != &entries.back())  // which only marks the end
            names.insert(fmt::format("{} {:4} {}", TypeName<E>(), entry.value, entry.name));
}
template <NamedEnum... Es>
void AddNumbers(Names& names) {
    (AddNumbersOf<Es>(names), ...);
}

// ---- rows ----

// Looks and quests are saved by the number that their table gives them, purchases by their product. One that
// is under way needs its row, too, to be given.
void AddRows(Names& names) {
    // The hero is joined to "Look:" without a blank, so a name still has three words, as
    // TellLostNumber expects, and each hero's looks form a group of their own.
    const BaseData& tables = BaseData::Instance();
    for (const auto* look : tables.GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        names.insert(fmt::format("Look:{} {:4} {}", ToText(GetHeroType(look->itemSkinType)),
                                 GetSkinId(look->itemSkinType, 0), ToText(look->itemSkinType)));
    auto addQuest = [&names](std::string_view list, const QuestItemData& quest) {
        names.insert(
            fmt::format("{} {:4} {}:{}", list, quest.id, ToText(quest.questType), ToText(quest.targetType)));
    };
    using enum TableKind;
    for (const TableKind table :
         {QuestNormal, QUEST_DAILY, QUEST_WEEKLY, QuestAchievement, TrialOfGodAchievement, NewYearQuestDaily,
          NewYearAchievementQuest, QuestEventToG, UnlockDragonTower})
        for (const auto* quest : tables.GetTableRows<QuestItemData>(table)) addQuest(ToText(table), *quest);
    for (const auto* plan : tables.GetTableRows<ShopPlan>())
        if (const auto* growth = dynamic_cast<const GrowthItemData*>(plan))
            for (const QuestItemData& quest : growth->QuestData) addQuest("Growth", quest);
    IAPManager::Instance().ReadIAPData();
    for (const auto& [product, row] : IAPManager::Instance().Products)
        names.insert(fmt::format("Product {} {}", product, ToText(row->type)));
}

// The records of the player come as const, but AddKeysOf must write into them, hence the cast.
// They hold probes from then on; the steps after that do not read them.
Names NamesNow() {
    Names names;
    for (const StoredRecord* record : BaseUser::Instance().Records())
        AddKeysOf(const_cast<StoredRecord&>(*record), names);
    TournamentData tournament;
    CommentLikeData likes;
    for (StoredRecord* record : std::initializer_list<StoredRecord*>{&tournament, &likes})
        AddKeysOf(*record, names);
    AddKeysOfDevice(names);
    // Only the enums in this list are watched, so one whose numbers are newly saved has to be
    // added here.
    AddNumbers<ItemType, SpecialItemType, RuneType, HeroType, TowerType, PowerType, UnlockTowerPurpleType,
               UpgradeType, DifficultyType, GameMode, EnergyType, AdsPlacementType, RewardVideoType, StatType,
               LanguageType, EventType, EnumTypeItemRewardColosseumPass, ServerMessageKey,
               GiftCodeServerMessageKey>(names);
    AddRows(names);
    return names;
}

const char* const kHelp = "docs/saved_games.md tells what may change, and where a conversion goes.";

void TellLostKey(const std::string& key) {
    ADD_FAILURE() << "Players have saved \"" << key
                  << "\", and nothing reads it any more: whoever updates loses "
                  << "what it held. If the field has only got a new name, give it its old key back: .Json(\""
                  << key.substr(key.rfind('/') + 1) << "\").\n"
                  << kHelp;
}

// "HeroType    4 Gale"
void TellLostNumber(const std::string& name, const Names& now) {
    // The last word is cut off, leaving "HeroType    4 ". The first present name not below that
    // either starts with it, and then tells what 4 means now, or shows that the number is gone.
    const std::vector<std::string_view> words = Words(name);
    const std::string start = name.substr(0, name.size() - words[2].size());
    const auto other = now.lower_bound(start);
    const bool isOther = other != now.end() && other->starts_with(start);
    ADD_FAILURE() << "Players have saved " << words[1] << " for " << words[0] << "::" << words[2]
                  << ", and it means "
                  << (isOther ? other->substr(start.size()) + " now: whoever updates has that instead. "
                              : "nothing now: whoever updates loses it. ")
                  << "New names of an ENUM and new rows of a table come last, and old ones stay.\n"
                  << kHelp;
}

using SavedNames = NewPlayerTest;

TEST_F(SavedNames, StayAsTheyWereReleased) {
    const std::string file = "tests/player/saved_names.txt";
    const Names now = NamesNow();
    std::ifstream lines(Content::folder + "/../" + file);
    Names released;
    std::string lost, added;
    // Relies on the file being sorted like the set. After a lost key a, lost is "a/" and hides
    // a/b; after a lost number it is "HeroType " and hides the other missing heroes. A blank tells
    // numbers from keys, so a key must not contain one.
    for (std::string name; std::getline(lines, name);) {
        released.insert(name);
        // What lies below a lost key, or comes behind a lost number, follows from that.
        if (now.contains(name) || (!lost.empty() && name.starts_with(lost))) continue;
        const size_t type = name.find(' ');
        type == name.npos ? TellLostKey(name) : TellLostNumber(name, now);
        lost = type == name.npos ? name + "/" : name.substr(0, type + 1);
    }
    for (const std::string& name : now)
        if (!released.contains(name)) added += name + "\n";
    // A renamed key is both lost and new. The new names are held back until nothing is lost, so
    // that nobody adds one to the list instead of giving the field its old key back.
    if (!added.empty() && lost.empty())
        ADD_FAILURE() << "These are new, and stay from now on. Put them in their places in " << file << ":\n"
                      << added;
}

}  // namespace
