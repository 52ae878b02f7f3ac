/*
 * Turns a player's record into a flat set of paths and values for the cloud, and fills it again
 * from the record the cloud gives back. AsUpdate starts from Standing, which has WriteClaims add
 * the prizes, and then adds profile, balances and names in result tables; Read goes the other way
 * and hands each claim to ReadClaim. Prizes are kept twice: giftsClaim holds the gifts themselves,
 * claims the texts by key. Gifts are written from the first, the marks of claimed sessions and
 * grand seasons from the second.
 */
#include "cloud/user_record.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "cloud/cloud_values.h"
#include "data/records/special_item.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

// ---- writing ----

static void AddNameIn(const std::string& table, Json& changes, const UserRecord& user,
                      const std::string& country) {
    changes[table + "/" + user.userId + "/username"] = user.userName;
    changes[table + "/" + user.userId + "/country"] = country;
}
// Leaves out the group's table, which NameInAllResults adds itself. Empty ids are skipped, because
// they would give a path with a gap such as "/session-result//uid/username".
static void AddNameInResults(Json& changes, const UserRecord& user, const std::string& country) {
    if (!user.currSession.empty()) AddNameIn("/session-result/" + user.currSession, changes, user, country);
    if (!user.currGrand.empty()) AddNameIn("/grand-result/" + user.currGrand, changes, user, country);
    AddNameIn("/all-grand-result", changes, user, country);
}

Json UserRecord::NameInAllResults() const {
    Json changes = Json::object();
    if (IsMissingUID()) return changes;
    if (!currGroup.empty()) AddNameIn("/group-result/" + currGroup, changes, *this, country);
    AddNameInResults(changes, *this, country);
    return changes;
}

Json UserRecord::AsUpdate() const { return AsUpdate(BaseUser::Instance().UserInfoData.country); }

Json UserRecord::AsUpdate(const std::string& writtenCountry) const {
    const BaseUser& player = BaseUser::Instance();
    const std::string prefix = "/users/" + userId + "/";
    // Standing makes the object that the lines below add to, so it comes first. userId has to be
    // set by then, as it is part of each path under "/users/".
    Json changes = Standing();
    changes[prefix + "country"] = writtenCountry;
    changes[prefix + "used-hero"] = usedHero.empty() ? Json() : Json(ConvertUsedHeroToData());
    changes[prefix + "language"] = language;
    changes[prefix + "username"] = userName;
    changes[prefix + "email"] = email;
    changes[prefix + "provider"] = loginProvider;
    changes[prefix + "block"] = block;
    changes[prefix + "network-days"] = networkDays;
    changes[prefix + "last-network-day"] = CloudValue::Stamp(lastNetworkDay);
    // Balances go out as whole numbers in text, 1234.0 as "1234". Read does not take them back:
    // for money the device has the say, not this record.
    changes[prefix + "gem"] = fmt::format("{:.0f}", player.MoneyData.Ruby());
    changes[prefix + "crystal"] = fmt::format("{:.0f}", player.MoneyData.Topaz());
    changes[prefix + "energy"] = player.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN);
    if (!currGrand.empty()) AddNameInResults(changes, *this, writtenCountry);
    return changes;
}

Json UserRecord::Standing() const {
    const std::string prefix = "/users/" + userId + "/";
    Json changes = Json::object();
    changes[prefix + "tournamentenergy"] = tournamentEnergy;
    // An empty note is left out, so that this update does not put an empty one in place of what
    // the cloud has.
    if (!energyNote.empty()) changes[prefix + "energy-note"] = energyNote;
    changes[prefix + "energy-videos"] = energyVideos;
    changes[prefix + "currgroup"] = currGroup;
    changes[prefix + "currsession"] = currSession;
    changes[prefix + "currgrand"] = currGrand;
    WriteClaims(changes, prefix + "claims/");
    changes[prefix + "time-login"] = CloudValue::Stamp(energyFilledAt);
    return changes;
}

// Runes, and under "other" whatever else is no money, are four numbers each.
void UserRecord::WriteClaims(Json& changes, const std::string& prefix) const {
    // Without gifts the loop below would write none of these four keys, so they are emptied here
    // by hand.
    if (giftsClaim.empty()) {
        changes[prefix + "gem"] = 0;
        changes[prefix + "gold"] = 0;
        changes[prefix + "rune"] = "";
        changes[prefix + "other"] = nullptr;
    }
    for (const GiftItem& item : giftsClaim) {
        if (item.type == ItemType::Ruby || item.type == ItemType::Topaz) {
            // The amount is assigned, not added: the list should hold at most one entry of each of
            // these two types, or the last one wins.
            changes[prefix + (item.type == ItemType::Ruby ? "gem" : "gold")] = item.quantity;
            continue;
        }
        // Asking for a key that is not there yet makes it null, which is how the next line knows
        // that it needs no separator. A gift with id 5, type 7, quantity 1 and 2 stars gives
        // "5_7_1_2"; a second one is appended after another "_". ReadClaim relies on this order of
        // the four.
        Json& list = changes[prefix + (item.type == ItemType::Rune ? "rune" : "other")];
        list = fmt::format("{}{}{}_{}_{}_{}", CloudValue::Text(list), list.is_null() ? "" : "_", item.id,
                           static_cast<int>(item.type), item.quantity, item.star);
    }
    // Only the two marks are taken from claims. Its texts for gems, gold and runes are what was
    // last read, and giftsClaim may have changed since.
    for (const char* key : {"sessionclaim", "grandclaim"})
        if (claims.contains(key)) changes[prefix + key] = claims.at(key);
}

std::string UserRecord::ConvertUsedHeroToData() const { return fmt::format("{}", fmt::join(usedHero, ",")); }

// ---- reading ----

void UserRecord::Read(const std::string& id, const Json& record) {
    // Cleared before the check for null, so that prizes of an earlier read do not survive a
    // missing record, and because ReadClaim appends and would otherwise double the gifts on a
    // second read. The other fields keep their values when the record is null.
    claims.clear();
    giftsClaim.clear();
    lastSession = {};
    if (record.is_null()) return;
    userId = id;
    CloudValue::ReadMember(record, "country", country);
    if (record.contains("used-hero")) usedHero = CloudValue::Ints(CloudValue::Text(record["used-hero"]), ',');
    CloudValue::ReadMember(record, "language", language);
    CloudValue::ReadMember(record, "tournamentenergy", tournamentEnergy);
    CloudValue::ReadMember(record, "energy-note", energyNote);
    CloudValue::ReadMember(record, "energy-videos", energyVideos);
    CloudValue::ReadMember(record, "username", userName);
    CloudValue::ReadMember(record, "currgroup", currGroup);
    CloudValue::ReadMember(record, "currsession", currSession);
    CloudValue::ReadMember(record, "currgrand", currGrand);
    CloudValue::ReadMember(record, "sessionplay", playedSession);
    CloudValue::ReadMember(record, "email", email);
    CloudValue::ReadMember(record, "provider", loginProvider);
    CloudValue::ReadMember(record, "block", block);
    for (const auto& claim : CloudValue::Child(record, "claims").items())
        ReadClaim(claim.key(), claim.value());
    CloudValue::ReadMember(record, "time-login", energyFilledAt);
    CloudValue::ReadMember(record, "network-days", networkDays);
    CloudValue::ReadMember(record, "last-network-day", lastNetworkDay);
    // Like "sessionplay" and "last-session", this is only read; no update made here writes it.
    CloudValue::ReadMember(record, "rank", tier);
    const Json& last = CloudValue::Child(record, "last-session");
    CloudValue::ReadMember(last, "id", lastSession.id);
    CloudValue::ReadMember(last, "place", lastSession.place);
    CloudValue::ReadMember(last, "rise", lastSession.rise);
    CloudValue::ReadMember(last, "grand-place", lastSession.grandPlace);
}

// Keys are matched by a word they contain, not as a whole. A claim that gives no gift, because its
// amount is below 1, its key unknown or its list malformed, returns early and leaves no text in
// claims either. The marks for session and grand season skip the gifts and are only stored as
// text.
void UserRecord::ReadClaim(const std::string& key, const Json& value) {
    auto says = [&key](const char* word) { return key.find(word) != key.npos; };
    const std::string text = CloudValue::Text(value);
    if (says("gem") || says("gold")) {
        const int quantity = CloudValue::Int(value);
        if (quantity < 1) return;
        giftsClaim.emplace_back(0, quantity, says("gem") ? ItemType::Ruby : ItemType::Topaz);
    } else if (!says("sessionclaim") && !says("grandclaim")) {
        const std::vector<std::string_view> parts = Split(text, '_');
        // The empty text that WriteClaims puts under "rune" ends here too, whether splitting it
        // gives no part or a single empty one.
        if (!(says("rune") || says("other")) || parts.empty() || parts.size() % 4 != 0) return;
        auto number = [&parts](size_t i) { return CloudValue::Int(std::string(parts[i])); };
        // The text has the type before the quantity, the constructor wants them the other way
        // round, hence i + 2 before i + 1.
        for (size_t i = 0; i < parts.size(); i += 4)
            giftsClaim.emplace_back(number(i), number(i + 2), static_cast<ItemType>(number(i + 1)),
                                    number(i + 3));
    }
    claims[key] = text;
}

// The prizes go too: they are not those of whoever signs in next.
void UserRecord::ClearData() {
    // Heroes and the time of the energy are carried over into a fresh record before it replaces
    // this one; everything else falls back to its default, except the tier, which becomes -1
    // instead of 0.
    UserRecord empty;
    empty.tier = -1;
    empty.usedHero = usedHero;
    empty.energyFilledAt = energyFilledAt;
    *this = std::move(empty);
}

// ---- prizes ----

bool UserRecord::HasClaim(const std::string& key, const std::string& value) const {
    // The stored id is compared with the current one, so a prize counts as not taken again as soon
    // as a new session begins, without anybody removing the old mark.
    return claims.contains(key) && claims.at(key) == value;
}

std::string UserRecord::ClaimedSessionId() const {
    return claims.contains("sessionclaim") ? claims.at("sessionclaim") : "";
}

int UserRecord::ClaimedNumber(const std::string& key) const {
    return claims.contains(key) ? CloudValue::Int(claims.at(key)) : 0;
}

// With "30" stored, a value of 20 gives "50" when isPlus is set and "20" when not. A missing claim
// counts as 0, and the sum is not kept above 0.
void UserRecord::ChangeClaim(const std::string& key, int value, bool isPlus) {
    const int sum = value + (isPlus ? ClaimedNumber(key) : 0);
    claims[key] = std::to_string(sum);
}

void UserRecord::ClaimReward(int& gold, int& gem) {
    gold = ClaimedNumber("gold");
    gem = ClaimedNumber("gem");
    ResetClaim();
}

void UserRecord::AddRewardEndSeason(const std::vector<TournamentConfig::Reward>& rewards) {
    for (const TournamentConfig::Reward& reward : rewards) {
        const GiftItem item(reward.id, reward.quantity, static_cast<ItemType>(reward.type));
        // Custom items are rolled now and their contents stored, so what waits for the player is
        // already settled when he claims it.
        if (item.type != ItemType::CustomItem)
            giftsClaim.push_back(item);
        else
            for (const GiftItem& gift :
                 SpecialItem::RollGifts(static_cast<SpecialItemType>(item.id), item.quantity))
                giftsClaim.push_back(gift);
    }
    giftsClaim = RewardUtils::CompactGift(giftsClaim);
}
