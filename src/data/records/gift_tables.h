// Gifts as tables and settings list them: boxes that chance draws from, groups that are given whole, the
// steps of a pass. Whatever is drawn is drawn anew by each call: grant and show the same list.
#pragma once
#include "data/ads_placement.h"
#include "data/base_data.h"
#include "data/csv.h"
#include "data/item.h"

// A row of a box, or a box of rows and boxes. A row's quantity is how often it is drawn, not an amount.
struct GiftBoxRow : BaseItemData {
    float ratePoint = 0;    // its weight among its neighbours
    float shareBefore = 0;  // that of its neighbours before it, from 0 to 1
    int Minimum = 0;
    int Maximum = 0;  // of the amount; never reached
    std::vector<GiftBoxRow> ItemsData;

    void AddData(const CsvRow& row) { AddData(CSVReader::Parse<GiftBoxRow>(row)); }
    void AddData(GiftBoxRow record) { ItemsData.push_back(std::move(record)); }
    void SetItemsData(std::vector<GiftBoxRow> items) { ItemsData = std::move(items); }
    // Once all rows are in.
    void CalculateRatePercent();
    // The one in whose share that number falls; none of an empty list.
    static const GiftBoxRow* ItemAtShare(float share, const std::vector<GiftBoxRow>& itemsData);
    // One draw.
    std::vector<GiftItem> GetRandomGift() const;
    // What it gives when the draw ends here.
    std::vector<GiftItem> DrawAll() const;
    // What its own row gives once.
    std::vector<GiftItem> DrawRow() const;

    // The groups of a table, each at the place of its "item_id". A group weighs as much as its first row.
    static std::vector<GiftBoxRow> ReadGiftData(const CsvTable& table);
    // The box that holds these groups.
    static GiftBoxRow CreateRandomItemData(int id, std::vector<GiftBoxRow> itemsData);
    // So many draws from the box at that place of that table.
    static std::vector<GiftItem> Draw(TableKind table, int box, int draws);
    static void Describe(Type<GiftBoxRow>& t);
};
TABLE_RECORD(GIFT_RANDOM, GiftBoxRow);
TABLE_RECORD(SECRET_CHEST, GiftBoxRow);

// What so many videos bring.
struct RewardVideoData : RewardItemData {
    std::vector<GiftItem> Gifts;  // one from each of its rows
    int RequireNumber = 0;

    RewardVideoType rewardId() const { return static_cast<RewardVideoType>(id); }
    const std::vector<GiftItem>& GetGifts() const { return Gifts; }
    void AddData(const CsvRow& row);
    static void Describe(Type<RewardVideoData>& t) { t.Base<RewardItemData>(); }
};
TABLE_RECORD(AdsRewardVideo, RewardVideoData);

// All that one rank or one result brings.
struct RankGiftsRow : BaseItemData {
    std::vector<BaseItem> ItemsData;

    void AddData(const CsvRow& row) { AddData(row.Read<BaseItem>()); }
    void AddData(const BaseItem& record) { ItemsData.push_back(record); }
    std::vector<GiftItem> GetGifts() const;
    static void Describe(Type<RankGiftsRow>& t) { t.Base<BaseItemData>(); }
};
TABLE_RECORD(TOURNAMENT_GIFT_NEW_MECHANIC, RankGiftsRow);
// Their ids are the first ranks of their brackets; the last is for all who took part.
TABLE_RECORD(ColosseumRankingGift, RankGiftsRow);
TABLE_RECORD(TrialOfGodsRankingGift, RankGiftsRow);

// One step of an event's pass. ExpandGifts makes of its lists what is granted.
struct BattlePassItemData {
    int wave = 0;  // the progress that opens it
    std::vector<GiftItem> free, premium;
    static void Describe(Type<BattlePassItemData>& t);
};

struct DailyGiftRow : BaseItemData {
    BaseItem Gift() const { return *this; }
    static void Describe(Type<DailyGiftRow>& t) { t.Base<BaseItemData>(); }
};
TABLE_RECORD(DailyGift, DailyGiftRow);

struct RandomPiecesHero {
    static constexpr int kCoins = 8;  // of the colosseum, for one of any hero
    // He has all his stars, and no use for pieces.
    static bool IsComplete(int heroId);
    // Those below that number who still need pieces.
    static std::vector<int> HeroesWithUse(int numHeroes);
    // Any of them; of all, when nobody needs any.
    static int GetIdHeroRandom(int numHeroes);
    // One item for each hero who was drawn, in the order of their first pieces.
    static std::vector<GiftItem> GetGiftRandom(int quantityPieces, int numHeroes, ItemType itemType);
    // The same, given to the player and shown. It stands with the colosseum's exchange.
    static void GivePieces(int quantityPieces, int numHeroes, ItemType itemType);
};
