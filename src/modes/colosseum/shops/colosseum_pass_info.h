// The two passes of the colosseum. Each stage has a free and a premium reward, which he may claim once he has
// reached it; a new season takes the claims and the premium tracks away.
#pragma once
#include "data/records/event_rows.h"
#include "modes/colosseum/shops/badges.h"
#include "player/colosseum_user_data.h"

// All that tells one pass from the other.
struct ColosseumPassInfo {
    using Track = EnumTypeItemRewardColosseumPass;

    ColosseumPassId id;
    TableKind table;
    ItemType premiumType;
    ColosseumBadge badge;
    std::string_view backupReason;

    static const ColosseumPassInfo& Of(ColosseumPassId id);

    // The row that the store sells; none in a table without one.
    const ColosseumPassItemData* Product() const;
    // All other rows; the id of each is its stage.
    std::vector<const ColosseumPassItemData*> Stages() const;
    bool IsPremium() const;
    bool IsLocked(int stage, Track track) const;
    bool IsClaimed(int stage, Track track) const;
    // At any stage that he has reached.
    bool HasReward() const;
    // As the table lists it: chance has its say when it is claimed.
    static const BaseItem& Reward(const ColosseumPassItemData& stage, Track track);
    // What he got; nothing when it is locked or claimed.
    std::vector<GiftItem> Claim(const ColosseumPassItemData& stage, Track track) const;
    // Enters that season. What he has reached in the last one and not taken comes to him before.
    static void BeginSeason(int seasonId);
};
