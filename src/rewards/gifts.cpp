/*
 * Turns loosely typed values into gifts and rewrites or checks gifts against what the player
 * already has. GiftOf and GiftListOf do the unpacking, while WithoutOwned and HasAllOf share
 * IsOwned, whose three answers are owned, lacking and not applicable.
 */
#include "rewards/gifts.h"

#include "data/records/gift_tables.h"
#include "data/records/shop.h"
#include "player/base_user.h"
#include "player/rune_data.h"
#include "rewards/reward_utils.h"

// The plain BaseItem is tried last, so that a richer kind is taken as itself first and keeps its
// star, level or look.
std::optional<GiftItem> GiftOf(const Data& data) {
    if (data.Is<GiftItem>()) return data.Get<GiftItem>();
    if (data.Is<RuneItem>()) return data.Get<RuneItem>();
    if (data.Is<HeroItem>()) return data.Get<HeroItem>();
    if (data.Is<SkinItem>()) return data.Get<SkinItem>();
    if (data.Is<BaseItem>()) return data.Get<BaseItem>();
    return std::nullopt;
}

template <class Item>
static std::vector<GiftItem> AsGifts(const std::vector<Item>& items) {
    return std::vector<GiftItem>(items.begin(), items.end());
}

std::optional<std::vector<GiftItem>> GiftListOf(const Data& data) {
    if (data.Is<std::vector<GiftItem>>()) return data.Get<std::vector<GiftItem>>();
    if (data.Is<std::vector<RuneItem>>()) return AsGifts(data.Get<std::vector<RuneItem>>());
    if (data.Is<std::vector<BaseItem>>()) return AsGifts(data.Get<std::vector<BaseItem>>());
    return std::nullopt;
}

// None for what he can have more of.
static std::optional<bool> IsOwned(const GiftItem& gift) {
    if (gift.type == ItemType::Hero) return RewardUtils::HasHero(gift.id);
    if (gift.type == ItemType::UnlockTowerPurple) return RewardUtils::CheckUnlockTower(gift.id);
    if (IsTypeHeroSkin(gift.type)) return BaseUser::Instance().ProgressData.HasSkin(gift.type);
    return std::nullopt;
}

// Only a named hero can be complete, so pieces with a negative id pass unchanged; GivePieces
// shares those out first and then asks again for each share.
GiftItem AsReceived(const GiftItem& gift) {
    if (gift.type != ItemType::PieceHero || gift.id < 0 || !RandomPiecesHero::IsComplete(gift.id))
        return gift;
    return {0, RandomPiecesHero::kCoins * gift.quantity, ItemType::ColosseumCurrency};
}

std::vector<GiftItem> WithoutOwned(std::vector<GiftItem> gifts) {
    for (GiftItem& gift : gifts)
        if (IsOwned(gift) == true) gift = RewardUtils::RubiesInstead(gift);
    return gifts;
}

bool HasAllOf(const std::vector<GiftItem>& gifts) {
    // An item that cannot be owned gives nullopt, which equals neither true nor false. An owned
    // hero with rubies therefore yields true, while rubies alone or an empty list yield false.
    const auto is = [&gifts](bool isOwned) {
        return std::ranges::find(gifts, isOwned, IsOwned) != gifts.end();
    };
    return is(true) && !is(false);
}
