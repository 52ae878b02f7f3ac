/*
 * Reads boxes of gifts and draws from them, and deals out pieces of heroes. A box is a tree:
 * weights become shares once, when the box is made, and each draw then walks down by those shares
 * until a group offers no more choice. The gifts at that point are worked out row by row. Pieces
 * of heroes go first to those who can still be promoted.
 */
#include "data/records/gift_tables.h"

#include <deque>

#include "data/formulas/random_utils.h"
#include "data/game_limits.h"
#include "data/names/columns.h"
#include "data/player_view.h"
#include "data/records/special_item.h"

void GiftBoxRow::Describe(Type<GiftBoxRow>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::rate_point, &GiftBoxRow::ratePoint);
    t.Field(Column::minimum, &GiftBoxRow::Minimum);
    t.Field(Column::maximum, &GiftBoxRow::Maximum);
}

// Gives each child the sum of the shares before it. Points of 1 and 3 make a total of 4, so the
// children start at 0 and 0.25. Without any points the group is logged and its shares are left
// alone, which also avoids dividing by zero.
void GiftBoxRow::CalculateRatePercent() {
    float total = 0;
    for (const GiftBoxRow& child : ItemsData) total += child.ratePoint;
    if (total <= 0) return Log::Error("sum rate point error");
    float share = 0;
    for (GiftBoxRow& child : ItemsData) {
        child.shareBefore = share;
        // Only groups with a choice need shares; GetRandomGift stops at smaller ones without
        // asking for them.
        if (child.ItemsData.size() > 1) child.CalculateRatePercent();
        share += child.ratePoint / total;
    }
}

// Searches from the back for the last child that starts at or below the share. With starts 0 and
// 0.25, a share of 0.2 gives the first and 0.25 the second. The result points into the list, so it
// is valid only as long as the list is unchanged.
const GiftBoxRow* GiftBoxRow::ItemAtShare(float share, const std::vector<GiftBoxRow>& itemsData) {
    for (auto item = itemsData.rbegin(); item != itemsData.rend(); ++item)
        if (item->shareBefore <= share) return &*item;
    return itemsData.empty() ? nullptr : &itemsData.front();
}

std::vector<GiftItem> GiftBoxRow::GetRandomGift() const {
    const GiftBoxRow* node = this;
    while (node->ItemsData.size() > 1)
        node = ItemAtShare(RandomUtils::RangeFloat(0, 1, otherDice), node->ItemsData);
    return node->DrawAll();
}

// With children, each is drawn once; a row without any is drawn `quantity` times, with a new
// amount each time.
std::vector<GiftItem> GiftBoxRow::DrawAll() const {
    std::vector<GiftItem> gifts;
    for (const GiftBoxRow& child : ItemsData) AppendGifts(gifts, child.DrawRow());
    if (ItemsData.empty())
        for (int i = 0; i < quantity; ++i) AppendGifts(gifts, DrawRow());
    return gifts;
}

std::vector<GiftItem> GiftBoxRow::DrawRow() const {
    if (type == ItemType::CustomItem) return ExpandGift(*this);
    const bool isRange = Minimum < Maximum;
    const int amount = isRange ? RandomUtils::Range(Minimum, Maximum, otherDice) : Minimum;
    constexpr std::pair<ItemType, ItemType> kRanges[] = {{ItemType::RandomKey, ItemType::RuneKey},
                                                         {ItemType::RandomGem, ItemType::Ruby},
                                                         {ItemType::RandomCrystal, ItemType::Topaz}};
    // These kinds stand for an amount of money, so the gift carries the money's type and id 0. If
    // the minimum is not below the maximum, they give nothing, while other kinds then give exactly
    // the minimum.
    for (const auto& [range, money] : kRanges)
        if (type == range) return std::vector<GiftItem>(isRange ? 1 : 0, GiftItem(0, amount, money));
    return {GiftItem(id, amount, type)};
}

std::vector<GiftBoxRow> GiftBoxRow::ReadGiftData(const CsvTable& table) {
    std::deque<GiftBoxRow> groups;  // they have to stay where they are while more are added
    CSVReader::ReadByPosition<GiftBoxRow>(
        table, Column::ITEM_ID, [&](const CsvRow& row, int) -> auto& {
            return groups.emplace_back(CSVReader::Parse<GiftBoxRow>(row));
        });
    return {groups.begin(), groups.end()};
}

// The children have to be in place before the shares are calculated, since the calculation walks
// through them.
GiftBoxRow GiftBoxRow::CreateRandomItemData(int id, std::vector<GiftBoxRow> itemsData) {
    GiftBoxRow box;
    static_cast<BaseItem&>(box) = {id, 1, ItemType::None};
    box.SetItemsData(std::move(itemsData));
    box.CalculateRatePercent();
    return box;
}

std::vector<GiftItem> GiftBoxRow::Draw(TableKind table, int box, int draws) {
    std::vector<GiftItem> gifts;
    if (const auto* from = BaseData::Instance().GetTableRow<GiftBoxRow>(table, box))
        for (int i = 0; i < draws; ++i) AppendGifts(gifts, from->GetRandomGift());
    return gifts;
}

// The two columns are read independently, so a row without a gift can still set the required
// number.
void RewardVideoData::AddData(const CsvRow& row) {
    if (GiftItem gift; row.Read("gift", gift)) Gifts.push_back(gift);
    row.Read("require_number", RequireNumber);
}

std::vector<GiftItem> RankGiftsRow::GetGifts() const {
    return ExpandGifts({ItemsData.begin(), ItemsData.end()});
}

void BattlePassItemData::Describe(Type<BattlePassItemData>& t) {
    t.Field("wave", &BattlePassItemData::wave);
    t.Field("free", &BattlePassItemData::free);
    t.Field("premium", &BattlePassItemData::premium);
}

bool RandomPiecesHero::IsComplete(int heroId) {
    return PlayerView::Current().GetHero(heroId).promoteLevel >= ConfigStatics::MAX_LEVEL_PROMOTE_HERO;
}

// Leaves out the hero who is never given and those already promoted to the limit. The result may
// be empty, which GetIdHeroRandom has to handle.
std::vector<int> RandomPiecesHero::HeroesWithUse(int numHeroes) {
    std::vector<int> heroes;
    for (int id = 0; id < numHeroes; ++id)
        if (id != ConfigStatics::HERO_ID_SKIP && !IsComplete(id)) heroes.push_back(id);
    return heroes;
}

int RandomPiecesHero::GetIdHeroRandom(int numHeroes) {
    if (const std::vector<int> heroes = HeroesWithUse(numHeroes); !heroes.empty())
        return heroes[static_cast<size_t>(RandomUtils::Next(static_cast<int>(heroes.size()), otherDice))];
    // Once nobody has a use for pieces, one hero fewer is drawn from and the skipped id is stepped
    // over. With 5 heroes and 2 as the skipped id, 0 to 3 become 0, 1, 3 and 4.
    const int any = RandomUtils::Next(numHeroes - 1, otherDice);
    return any < ConfigStatics::HERO_ID_SKIP ? any : any + 1;
}

// Each piece is drawn on its own, and pieces for the same hero are added to one gift. The
// quantities therefore add up to `quantityPieces`, and zero or less gives an empty list.
std::vector<GiftItem> RandomPiecesHero::GetGiftRandom(int quantityPieces, int numHeroes, ItemType itemType) {
    std::vector<GiftItem> shares;
    for (int i = 0; i < quantityPieces; ++i) {
        const int hero = GetIdHeroRandom(numHeroes);
        const auto share = std::find_if(shares.begin(), shares.end(), [&](auto& s) { return s.id == hero; });
        if (share == shares.end())
            shares.emplace_back(hero, 1, itemType);
        else
            ++share->quantity;
    }
    return shares;
}
