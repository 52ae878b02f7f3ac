/*
 * Keeps two records for each prize: a note in this device's preferences while a claim is open, and
 * a receipt in the player's ShopData once it is paid. Claim writes the note and then asks the
 * cloud; PayIfClaimedHere asks again when a note is left over; Give pays what Unpaid finds
 * missing, writes the receipt and drops the note. PrizeNotes ties this to the running game: it
 * settles leftover notes on the world map and queues what was paid in `untold`, which a map popup
 * then empties one by one.
 */
#include "modes/shared/season_prize.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "cloud/auth.h"
#include "data/names/scene_names.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/timer_service.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/gift_popup.h"
#include "rewards/reward_utils.h"

namespace {

constexpr std::string_view kNotes = "prizes_asked_for", kReceipt = "prize ";

// One JSON object from prize id to prize text. Text that does not parse to an object counts as no
// notes, so callers can index and erase without checking.
Json Notes() {
    const Json notes = JsonTree::TryParse(Preferences::Instance().GetText(kNotes));
    return notes.is_object() ? notes : Json::object();
}

void Forget(const std::string& id) {
    Json notes = Notes();
    if (notes.erase(id) > 0) Preferences::Instance().SetText(kNotes, JsonTree::Print(notes));
}

SeasonPrize Read(const std::string& text) {
    SeasonPrize prize;
    FromJson(prize, JsonTree::TryParse(text));
    return prize;
}

WorldMapScene* MapOnTop() {
    SSSceneManager& scenes = SSSceneManager::Instance();
    if (scenes.GetCurrentScreen() != SceneNameConstants::WORLD_MAP) return nullptr;
    return dynamic_cast<WorldMapScene*>(scenes.GetController(SceneNameConstants::WORLD_MAP));
}

// An older game of his has been restored.
void PayAgain(const std::string& id, const std::string& what) {
    // Other receipts come through the same event, so the prefix picks out the prizes. Give works
    // out for itself what the restored game still has, and pays only the rest.
    if (id.starts_with(kReceipt)) Read(what).Give();
}

struct PrizeNotes final : Referable {
    std::vector<RewardGiftPopupData> untold;  // paid without a window of their mode

    PrizeNotes() {
        Connectivity::askAgain += {this, &PrizeNotes::PayClaimedPrizes};
        BaseUser::missesReceipt += {this, "prizes", PayAgain};
    }
    // Whoever is in a lobby is paid there.
    void PayClaimedPrizes() {
        if (!MapOnTop() || !Auth::IsUserLoggedIn) return;
        const Json notes = Notes();
        // Runs over a local copy, because paying a prize rewrites the stored notes through Forget.
        for (const auto& note : notes.items()) {
            const SeasonPrize prize = Read(note.value().get<std::string>());
            // Id is built from the account signed in now. A note that another account wrote does
            // not match, and stays until that account is back.
            if (prize.Id() == note.key()) prize.PayIfClaimedHere({});  // else it is another account's
        }
    }
};
// Creating the service is what subscribes it to both events, so it is created as soon as the data
// has been read.
const FeatureRow<StartStep> kListen{
    {.moment = StartMoment::DataRead, .run = [] { World::Instance().Service<PrizeNotes>(); }}};

// Shows one prize and calls itself when that window closes; with none left it hands over to the
// map's next popup. The entry is copied before it is popped, as a reference to it would dangle.
void ShowNewPrizes(WorldMapScene& map) {
    std::vector<RewardGiftPopupData>& untold = World::Instance().Service<PrizeNotes>().untold;
    if (untold.empty()) return map.OpenNextPopup();
    const RewardGiftPopupData paid = untold.back();
    untold.pop_back();
    Popups::ShowGiftPopup(paid, {}, {&map, "next prize", [&map] { ShowNewPrizes(map); }});
}
const FeatureRow<WorldMapPopup> kTellPrizes{
    {.order = -20,
     .kind = PopupKind::Paid,
     .name = "late_prizes",
     .isDue = [](WorldMapScene&) { return !World::Instance().Service<PrizeNotes>().untold.empty(); },
     .open = ShowNewPrizes}};
const FeatureRow<WorldMapStep> kSettleNotes{
    {.run = [](WorldMapScene&) { World::Instance().Service<PrizeNotes>().PayClaimedPrizes(); }}};

}  // namespace

// Notes and receipts are stored under these keys, so a renamed key no longer finds what is already
// on players' devices.
void SeasonPrize::Describe(Type<SeasonPrize>& t) {
    t.Field("name", &SeasonPrize::name);
    t.Field("mode", &SeasonPrize::mode);
    t.Field("gifts", &SeasonPrize::gifts);
    t.Field("source", &SeasonPrize::source);
    t.Field("sourceId", &SeasonPrize::sourceId);
}

// Account u1 and name "fight 45.7" give "prize u1 fight 45.7". CountBefore, SeasonOf and
// MostOfOneAccount take this form apart again, so its spaces and its dot carry meaning.
std::string SeasonPrize::Id() const { return fmt::format("{}{} {}", kReceipt, Auth::GetUserId(), name); }

std::string SeasonPrize::Text() const { return JsonTree::Print(ToJson(*this)); }

// ---- what he has had ----

static std::vector<GiftItem> Received(const std::string& id) {
    const std::string* receipt = BaseUser::Instance().ShopData.LastReceipts().Find(id);
    return receipt ? Read(*receipt).gifts : std::vector<GiftItem>();
}

// The numbers of one account's prizes may have gaps: how many came before "prize u1 fight 45.7".
static int64_t CountBefore(std::string_view id) {
    // With receipts 45.2, 45.5 and 45.9 of the same account, 45.7 has two before it. Numbers are
    // compared, not text, so 10 comes after 9.
    const size_t number = id.rfind('.') + 1;
    const auto isBefore = [&](const auto& receipt) {
        int its = 0, own = 0;
        return receipt.first.starts_with(id.substr(0, number)) &&
               ParseNumber(std::string_view(receipt.first).substr(number), its) &&
               ParseNumber(id.substr(number), own) && its < own;
    };
    return std::ranges::count_if(BaseUser::Instance().ShopData.LastReceipts(), isBefore);
}

// "tournament s81" of "prize u1 tournament s81 g20": what follows differs between accounts.
static std::string SeasonOf(std::string_view id) {
    const std::vector<std::string_view> words = Split(id, ' ');
    const std::string season = words.size() > 3 ? fmt::format("{} {}", words[2], words[3]) : "";
    const size_t dot = season.find('.');
    // The number after the dot is replaced by its rank within the account: with two earlier
    // receipts "fight 45.7" becomes "fight 45.2". So the third prize of one account is matched
    // with the third of another, whatever their numbers are.
    return dot == std::string::npos ? season : season.substr(0, dot + 1) + std::to_string(CountBefore(id));
}

// One game is paid once for a season, through however many accounts it has gone.
static std::vector<GiftItem> ReceivedByGame(const SeasonPrize& prize) {
    std::vector<GiftItem> gifts = Received(prize.Id());
    const std::string own = fmt::format("{}{} ", kReceipt, Auth::GetUserId());
    const std::string season = SeasonOf(prize.Id());
    for (const auto& [id, what] : BaseUser::Instance().ShopData.LastReceipts()) {
        // Of his own account only the receipt with exactly this id counts, and that is already in
        // `gifts`; his other prizes must not be set against this one.
        if (!id.starts_with(kReceipt) || id.starts_with(own)) continue;
        if (SeasonOf(id) == season) AppendGifts(gifts, Read(what).gifts);
    }
    return gifts;
}

std::vector<GiftItem> SeasonPrize::Unpaid() const {
    const ShopData& shop = BaseUser::Instance().ShopData;
    // Marked as received but with its receipt no longer kept: the amounts cannot be compared, so
    // all of it counts as paid.
    if (shop.HasReceived(Id()) && !shop.LastReceipts().Find(Id())) return {};  // so long ago
    std::vector<GiftItem> received = ReceivedByGame(*this), unpaid;
    for (GiftItem gift : gifts) {
        for (GiftItem& had : received) {
            if (!had.CheckSame(gift) || had.star != gift.star) continue;
            const int both = std::min(had.quantity, gift.quantity);
            // The received amount is used up as it is matched, so it cannot cover two gifts of the
            // prize. Had 60 and due 100: both is 60, and 40 remain unpaid.
            had.quantity -= both;
            gift.quantity -= both;
        }
        if (gift.quantity > 0) unpaid.push_back(gift);
    }
    return unpaid;
}

int SeasonPrize::MostOfOneAccount(std::string_view kind) {
    const std::string name = fmt::format(" {}", kind);
    std::map<std::string, int> counts;
    int most = 0;
    for (const auto& [id, what] : BaseUser::Instance().ShopData.LastReceipts()) {
        const size_t end = id.find(name);
        // What stands before the kind, such as "prize u1", is the key of the account. Two fights
        // of u1 and one of u2 give 2.
        if (id.starts_with(kReceipt) && end != std::string::npos)
            most = std::max(most, ++counts[id.substr(0, end)]);
    }
    return most;
}

bool SeasonPrize::IsPaid() const {
    // A prize without gifts has nothing unpaid even before it is claimed, so a receipt is asked
    // for as well.
    const bool isKnown = BaseUser::Instance().ShopData.HasReceived(Id()) || !ReceivedByGame(*this).empty();
    return isKnown && Unpaid().empty();
}

// ---- paying ----

void SeasonPrize::Claim(Callback<ClaimHolder> answer) const {
    Json notes = Notes();
    notes[Id()] = Text();
    Preferences::Instance().SetText(kNotes, JsonTree::Print(notes));
    // The note must be on the disk before the cloud hears of the claim. Otherwise a game that ends
    // here would hold the prize without knowing it, so a failed write ends the claim unasked.
    if (!Preferences::Instance().WriteNow()) return answer(ClaimHolder::Unknown);
    auto hear = [id = Id(), answer](ClaimHolder holder) {
        // Only a prize held elsewhere drops the note. After Unknown it stays for the next try, and
        // after ThisDevice until Give has paid. The id was taken when asking, so a change of
        // account meanwhile does not matter.
        if (holder == ClaimHolder::AnotherDevice) Forget(id);
        answer(holder);
    };
    CloudClaim::Claim(name, {nullptr, "taken", hear});
}

void SeasonPrize::PayIfClaimedHere(Callback<ClaimHolder> answer) const {
    if (!Notes().contains(Id())) return CloudClaim::FindHolder(name, answer);
    auto hear = [prize = *this, answer](ClaimHolder holder) {
        // The note is looked up again when the answer arrives: Give removes it, so of two answers
        // under way only the first pays. After a change of account the id differs, and nothing is
        // paid to the wrong one.
        if (holder == ClaimHolder::ThisDevice && Notes().contains(prize.Id())) {
            const std::vector<GiftItem> paid = prize.Give();
            if (!paid.empty())  // an older copy of the game has not heard that he has had it
                World::Instance().Service<PrizeNotes>().untold.push_back(
                    {paid, LocalizeUtils::GetText("event/left_gifts"), LocalizeUtils::GetText(prize.mode)});
            if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("A prize is not on the disk yet");
            // The player may have left the map while the answer was on its way, so it is looked up
            // only now.
            if (WorldMapScene* map = MapOnTop())
                TimerService::Instance().Invoke(map, &WorldMapScene::OpenNextPopup, 1);
        }
        answer(holder);
    };
    Claim({nullptr, "settled", hear});
}

std::vector<GiftItem> SeasonPrize::Give() const {
    const std::vector<GiftItem> unpaid = Unpaid(), opened = OpenChests(unpaid, Id());
    SeasonPrize receipt = *this;
    // The receipt lists chests unopened, as the prize does, so that Unpaid can compare the two
    // later. It adds to what this account had before: 60 had and 40 paid now leave 100 noted.
    receipt.gifts = Received(Id());
    AppendGifts(receipt.gifts, unpaid);
    const Lineage::ChangesWithReceipt comeAlong;
    // Taken before the gifts are given, so that the difference stored with the receipt is what
    // this payment changed.
    const Purse before = Purse::Current();
    RewardUtils::GiveGifts(opened, true, source, sourceId);
    BaseUser::Instance().ShopData.NoteReceived(Id(), receipt.Text(), Purse::Current() - before);
    Forget(Id());
    return opened;
}

std::vector<GiftItem> SeasonPrize::OpenChests(const std::vector<GiftItem>& gifts, const std::string& id) {
    std::optional<OwnLuck> luck;
    // Unused by name, but it has to live until the chests below are drawn: it ties their contents
    // to the id. Without an id the draw is left to ordinary luck.
    if (!id.empty()) luck.emplace(id, 0);
    std::vector<GiftItem> opened, chests;
    for (const GiftItem& gift : gifts) {
        const bool isChest = gift.type == ItemType::BronzeChest || gift.type == ItemType::SilverChest ||
                             gift.type == ItemType::GoldChest;
        // Three chests in one gift become three entries, and a quantity of zero or less adds none.
        // Other gifts keep their single entry.
        isChest ? chests.insert(chests.end(), std::max(0, gift.quantity), gift)
                : opened.insert(opened.end(), gift);
    }
    if (chests.empty()) return opened;
    for (const GiftItem& gift : RewardUtils::ContentsOfChests(chests)) opened.push_back(gift);
    return RewardUtils::CompactGift(opened);
}
