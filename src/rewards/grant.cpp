/*
 * Finds the function that gives an item type and runs it on a private copy of the grant for each
 * gift. Counted types go to GiveCounted and others to the rows that features register during
 * static initialization. A row may itself call GiveInstead, so gifts can nest, and the changed
 * flag travels back up to GiveAll.
 */
#include "rewards/grant.h"

#include "data/names/analytics_names.h"
#include "data/player_changed.h"
#include "framework/sound/outcome_sound.h"
#include "player/base_user.h"
#include "player/counters.h"
#include "player/saved_record.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

// A local static is built on first use, so registrations from other files work in whatever order
// their statics are initialized.
static std::map<ItemType, Grant::Row>& GrantRows() {
    static std::map<ItemType, Grant::Row> rows;
    return rows;
}

// Energy that comes back by itself is counted like any other gift.
[[maybe_unused]] static const bool isListening = [] {
    EnergyUserData::regained +=
        {nullptr, "GameAnalytics", [](int quantity, int remain) {
             constexpr ItemType type = ItemType::CampaignEnergy;
             GameAnalytics::LogResource(RewardUtils::GetAnalyticsCategory(type),
                                        RewardUtils::GetCategoryBranch(type), 0, quantity, remain,
                                        std::string(AnalyticsConstants::CAMPAIGN), "", false);
         }};
    return true;
}();

// emplace keeps the first row of a type; a second one is logged and dropped.
bool Grant::Register(Row row, std::initializer_list<ItemType> types) {
    for (ItemType type : types)
        if (!GrantRows().emplace(type, row).second) Log::Error(ToText(type) + " is granted in two ways");
    return true;
}

// Find hands this out only when the type has a counter, which is why the pointer is dereferenced
// unchecked.
static void GiveCounted(Grant& grant) {
    const Counter& counter = *Counter::Find(grant.item.type);
    counter.add(grant.item.quantity);
    // Energy is spent on a battle, which has a beginning of its own.
    if (grant.item.quantity < 0 && &counter.record() != &BaseUser::Instance().EnergyUserData)
        OutcomeSound::Paid(grant.Source());
    if (counter.isAlwaysSaved || grant.isSaveData) counter.record().QueueSave();
    if (!counter.property.empty()) GameAnalytics::LogProperty(counter.property, counter.get());
    grant.LogToAnalytics(counter.get());
}

Grant::Row Grant::Find(ItemType type) {
    if (Counter::Find(type)) return GiveCounted;
    auto row = GrantRows().find(type);
    // Every look has a type of its own, and one row serves them all.
    if (row == GrantRows().end() && IsTypeHeroSkin(type)) row = GrantRows().find(ItemType::LuciusSkin);
    return row == GrantRows().end() ? nullptr : row->second;
}

void Grant::GiveAll(const std::vector<GiftItem>& gifts) {
    GiveInstead(gifts);
    if (isPlayerChanged) PlayerChanged::Run();
}

// Each gift gets its own copy, so a row may alter the item, branch or isPurchase without touching
// the next gift. Only isPlayerChanged is carried back.
void Grant::GiveInstead(const std::vector<GiftItem>& gifts) {
    for (const GiftItem& gift : gifts) {
        Grant one = *this;
        one.item = gift;
        one.branch = RewardUtils::GetCategoryBranch(gift.type);
        if (const Row row = Find(gift.type))
            row(one);
        else
            Log::Error("[Reward] type not implement: " + ToText(gift.type));
        isPlayerChanged |= one.isPlayerChanged;
        // Read after the row has run: a row that sets the quantity to 0 keeps its gift out of the
        // gain count, as do items taken away.
        if (one.item.quantity <= 0) continue;
        Lineage& game = BaseUser::Instance().Lineage;
        // Weighs the gain by type and id: 2 of type value 3 with id 1 count as 2 * (1 + 3 + 1000)
        // = 2008. The int64_t factor makes the whole product 64 bits wide.
        game.CountGain(one.item.quantity *
                       (1 + static_cast<int>(one.item.type) + int64_t{1000} * one.item.id));
        Save(game);
    }
}

void Grant::Save(StoredRecord& record) const {
    if (isSaveData) record.QueueSave();
}

void Grant::LogToAnalytics(double remaining) const {
    GameAnalytics::LogResource(RewardUtils::GetAnalyticsCategory(item.type), branch, item.id, item.quantity,
                               remaining, source, sourceId, isPurchase);
}
