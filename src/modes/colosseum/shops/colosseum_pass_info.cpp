/*
 * Holds the rules of the two colosseum passes: what each stage pays, what is locked or claimed,
 * and how a pass is sold. Both passes share this code and differ in their table, premium type and
 * badge, which Of looks up by id. Claims and progress live in the player's record, so these
 * objects never change. Claim is the one way to a reward here, and BeginSeason uses it to hand out
 * what is left before the record starts anew. Buying a pass marks it in the record and refreshes
 * its dot.
 */
#include "modes/colosseum/shops/colosseum_pass_info.h"

#include "data/names/analytics_names.h"
#include "data/records/special_item.h"
#include "events/event_end.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "shop/store/iap_manager.h"

static ColosseumUserData& PassRecord() { return BaseUser::Instance().ColosseumUserData; }

// Both are built once, on the first call, and live as long as the program, so references to them
// may be kept.
const ColosseumPassInfo& ColosseumPassInfo::Of(ColosseumPassId id) {
    static const ColosseumPassInfo kFirst{ColosseumPassId::FirstPass, TableKind::ColosseumPassReward,
                                          ItemType::ColosseumPassPremium, ColosseumBadge::Pass,
                                          "[Colosseum pass] Auto save when unlock premium Colosseum pass"};
    static const ColosseumPassInfo kSecond{
        ColosseumPassId::SecondPass, TableKind::ColosseumPass1Reward, ItemType::ColosseumPass1Premium,
        ColosseumBadge::SecondPass, "[Colosseum pass 1] Auto save when unlock premium Colosseum pass 1"};
    return id == ColosseumPassId::FirstPass ? kFirst : kSecond;
}

// The table holds the product for sale next to the stages; its row is known by having the premium
// type as first item. Null when there is none.
const ColosseumPassItemData* ColosseumPassInfo::Product() const {
    for (const auto* row : BaseData::Instance().GetTableRows<ColosseumPassItemData>(table))
        if (row->itemList.at(0).type == premiumType) return row;
    return nullptr;
}

std::vector<const ColosseumPassItemData*> ColosseumPassInfo::Stages() const {
    const auto& rows = BaseData::Instance().GetTableRows<ColosseumPassItemData>(table);
    std::vector<const ColosseumPassItemData*> stages(rows.begin(), rows.end());
    // Works on a copy of the row pointers, so the table keeps its product row.
    std::erase(stages, Product());
    return stages;
}

bool ColosseumPassInfo::IsPremium() const { return PassRecord().Pass(id).isPremium; }

// Reaching a stage opens its free reward: with 5 as the current stage, 5 is open and 6 is locked.
// The premium reward needs the bought pass as well.
bool ColosseumPassInfo::IsLocked(int stage, Track track) const {
    return PassRecord().CurrentStage() < stage || (track == Track::Premium && !IsPremium());
}

bool ColosseumPassInfo::IsClaimed(int stage, Track track) const {
    return PassRecord().Pass(id).IsClaimed(stage, track);
}

bool ColosseumPassInfo::HasReward() const {
    const int reached = PassRecord().CurrentStage();
    for (const auto* stage : Stages()) {
        // Stops at the first stage not yet reached, so the rows must rise by id. A player below
        // stage 1 has nothing waiting.
        if (reached < 1 || stage->id > reached) break;
        if (PassRecord().Pass(id).IsWaiting(stage->id)) return true;
    }
    return false;
}

const BaseItem& ColosseumPassInfo::Reward(const ColosseumPassItemData& stage, Track track) {
    // A stage's list holds the free reward at 0 and the premium one at 1.
    return stage.itemList.at(track == Track::Premium ? 1 : 0);
}

std::vector<GiftItem> ColosseumPassInfo::Claim(const ColosseumPassItemData& stage, Track track) const {
    // A locked or already claimed reward gives an empty list and changes nothing, so callers may
    // try every stage without checking first.
    if (IsLocked(stage.id, track) || IsClaimed(stage.id, track)) return {};
    const std::vector<GiftItem> gifts = ExpandGift(Reward(stage, track));
    RewardUtils::GiveGifts(gifts, true,
                           track == Track::Premium ? AnalyticsConstants::colosseum_pass_premium
                                                   : AnalyticsConstants::colosseum_pass_free,
                           std::to_string(stage.id));
    PassRecord().Claim(id, stage.id, track);
    return gifts;
}

void ColosseumPassInfo::BeginSeason(int seasonId) {
    const Lineage::UncountedChanges byItself;
    EndedEvent end{"colosseum/season", {}, {}};
    // Leftovers are handed out when the season is newer than the saved one and at least one stage
    // was reached. This must precede BeginSeasonAnew, because Claim judges by the stage and the
    // passes of the season that ends.
    if (seasonId > PassRecord().CurrentSeason() && PassRecord().CurrentStage() > 0)
        for (ColosseumPassId pass : {ColosseumPassId::FirstPass, ColosseumPassId::SecondPass})
            for (const ColosseumPassItemData* stage : Of(pass).Stages())
                for (Track track : {Track::Normal, Track::Premium})
                    if (track == Track::Normal || !PassRecord().Pass(pass).isUnseen)
                        AppendGifts(end.gifts, Of(pass).Claim(*stage, track));
    PassRecord().BeginSeasonAnew(seasonId);
    PassRecord().QueueSave();
    // Also reached when nothing was left to claim; the gifts are then empty.
    EventEnd::ShowOnMap(std::move(end));
}

// ---- in the store ----

template <ColosseumPassId id>
static std::vector<GiftItem> OpenPremiumTrack(const ShopItemData&, std::string_view) {
    // The pass goes into the record before the push, so the dot is worked out with the premium
    // track open and can show rewards of stages already passed. No gifts are returned, as the
    // purchase opens a track and hands over no items.
    PassRecord().DeliverPremium(id);
    NotifyColosseum::Push(ColosseumPassInfo::Of(id).badge);
    return {};
}

// The products are looked up when the store runs this, not while statics are being built.
static const FeatureRow<StoreShelf> kPassShelf{{.add = [](IAPManager& manager) {
    manager.AddProducts(ColosseumPassInfo::Of(ColosseumPassId::FirstPass).Product());
    manager.AddProducts(ColosseumPassInfo::Of(ColosseumPassId::SecondPass).Product());
}}};
static constexpr int kSeasonDays = 7;
static const FeatureRow<PurchaseKind> kFirstPassKind{{.type = ItemType::ColosseumPassPremium,
                                                      .source = AnalyticsConstants::colosseum_pass_premium,
                                                      .grant = OpenPremiumTrack<ColosseumPassId::FirstPass>,
                                                      .days = kSeasonDays}};
static const FeatureRow<PurchaseKind> kSecondPassKind{{.type = ItemType::ColosseumPass1Premium,
                                                       .source = AnalyticsConstants::colosseum_pass_premium,
                                                       .grant = OpenPremiumTrack<ColosseumPassId::SecondPass>,
                                                       .days = kSeasonDays}};
