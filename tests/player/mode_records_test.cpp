/*
 * Plays through the records of two game modes, the colosseum and the trial of gods, and the
 * rewards that go with them. The tests change the one global user through short accessors and read
 * him back, some after Restart, which saves to the disk, forgets the user and loads him again.
 * Several records hang on the current account or season, so the order in which these are switched
 * decides what a test may expect.
 */
#include "data/records/colosseum.h"
#include "data/records/trial_of_gods.h"
#include "framework/events/event_manager.h"
#include "player/new_player_test.h"
#include "rewards/reward_utils.h"

namespace {

using Track = EnumTypeItemRewardColosseumPass;

struct ModeRecords : NewPlayerTest {
    static BaseUser& User() { return BaseUser::Instance(); }
    static ColosseumUserData& Arena() { return User().ColosseumUserData; }
    static TrialOfGodsUserData& Trial() { return User().TrialOfGodsUserData; }
    // The accessors ask for the instance at each call, so they work on both sides of a Restart.
    static void Restart() {
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
        User().LoadData();
    }
};

TEST_F(ModeRecords, StagesNeverGoBackAndKeepTheirBestTime) {
    std::vector<int> passed;
    const Callback<int> hear(&User(), "passed", [&](int stage) { passed.push_back(stage); });
    // The callback writes to a local vector, so it has to be taken off again before the test ends.
    EventManager::ColosseumStagePassed += hear;
    // 5 comes after 7 and is not told; 81 is told as 79, the upper bound.
    for (int stage : {7, 5, 78, 81}) Arena().ReachStage(stage);
    EventManager::ColosseumStagePassed -= hear;
    EXPECT_EQ(passed, (std::vector{7, 78, 79}));

    // Stage 3 keeps 40, the lowest of its three times; with the 25 of stage 4 that makes 65
    // seconds over 2 stages.
    for (int time : {50, 40, 45}) Arena().SaveBestTime(3, time);
    Arena().SaveBestTime(4, 25);
    EXPECT_EQ(Arena().GetTotalStageClear(), 2);
    EXPECT_EQ(Arena().GetTotalTimeClear(), 65);
}

TEST_F(ModeRecords, APlaceInARankingBelongsToTheAccountThatWonIt) {
    std::string& account = User().UserInfoData.token_id;
    account = "ade";
    for (int stage : {0, 1, 2}) Arena().SaveBestTime(stage, 20);
    Trial().SaveBestScore(5000);
    Trial().AddChallengeLog("hero_0_1_0_5000", false);
    account = "ben";
    EXPECT_EQ(Arena().GetTotalStageClear(), 0);
    EXPECT_TRUE(Arena().HasWonStage(2)) << "its gift is not given again";
    EXPECT_EQ(Trial().BestScore(), 0);
    // Ben takes over stage 2, so ade keeps two stages of 20 seconds each, 40 in all. The trial has
    // no such split: once ben has his 70, the 5000 are gone even when ade is back.
    Arena().SaveBestTime(2, 30);
    Trial().SaveBestScore(70);
    for (const auto& [name, stages, seconds, score] : {std::tuple{"ben", 1, 30, 70.f}, {"ade", 2, 40, 0.f}}) {
        account = name;
        EXPECT_EQ(Arena().GetTotalStageClear(), stages) << name;
        EXPECT_EQ(Arena().GetTotalTimeClear(), seconds) << name;
        EXPECT_EQ(Trial().BestScore(), score) << name;
        EXPECT_EQ(Trial().LogDamage(), "") << name;
    }
}

TEST_F(ModeRecords, EachPassHasItsOwnTracks) {
    Arena().ClaimFirstPass(3, Track::Normal);
    Arena().ClaimFirstPass(3, Track::Normal);
    EXPECT_FALSE(Arena().IsItemClaimed(3, Track::Premium));
    // The premium item is unclaimed, but it waits only once the premium pass is bought.
    EXPECT_FALSE(Arena().IsItemStateWaitingClaimed(3));
    Arena().SetFirstPassPremium();
    EXPECT_TRUE(Arena().IsItemStateWaitingClaimed(3));
    Arena().ClaimFirstPass(3, Track::Premium);
    Restart();
    EXPECT_TRUE(Arena().IsItemClaimed(3, Track::Normal));
    EXPECT_FALSE(Arena().IsItemStateWaitingClaimed(3));
    EXPECT_FALSE(Arena().IsSecondPassItemClaimed(3, Track::Normal));
    EXPECT_FALSE(Arena().IsSecondPassPremium());
}

TEST_F(ModeRecords, OnlyAnotherSeasonTakesStagesPassesAndSales) {
    constexpr ItemType kSale = ItemType::FlashSaleColosseumModeBundle1;
    const std::string pick = "arenaflash1_1";
    Arena().BeginSeasonAnew(5);
    Arena().HeroesBySlot[0] = 2;
    Arena().AddHeroPieces(2, 9);
    Arena().ReachStage(6);
    Arena().SetSecondPassPremium();
    Arena().OpenOfferFor(kSale, 100);
    const int64_t end = Arena().GetTimeEndBundleFlashSale(kSale);
    // The offer is already open, so this call must not move its end.
    Arena().OpenOfferFor(kSale, 9000);
    User().ShopData.SetItemSelected(pick, GiftItem(2, 5, ItemType::PieceHero));

    for (int season : {0, 5}) Arena().BeginSeasonAnew(season);  // 0: it could not be read
    Restart();
    EXPECT_EQ(Arena().CurrentStage(), 6);
    EXPECT_TRUE(Arena().IsSecondPassPremium());
    EXPECT_EQ(Arena().GetTimeEndBundleFlashSale(kSale), end);
    EXPECT_TRUE(User().ShopData.GetItemSelected(pick));

    // Stage, pass, sale and the item picked in it go with season 5; hero pieces and the team stay.
    Arena().BeginSeasonAnew(6);
    EXPECT_EQ(Arena().CurrentStage(), 0);
    EXPECT_FALSE(Arena().IsSecondPassPremium());
    EXPECT_EQ(Arena().GetTimeEndBundleFlashSale(kSale), 0);
    EXPECT_FALSE(User().ShopData.GetItemSelected(pick));
    EXPECT_EQ(Arena().GetQuantityPiecesHero(2), 9);
    EXPECT_EQ(Arena().HeroesInTeam(), std::vector{2});

    // A clock was wrong: he has never been in season 4, and left season 5 at its stage 6.
    Arena().ReachStage(40);
    // Stage 40 belongs to season 6. It follows neither into season 4, which starts at 0, nor into
    // season 5, whose own stage 6 is remembered.
    Arena().BeginSeasonAnew(4);
    EXPECT_EQ(Arena().CurrentStage(), 0);
    Arena().BeginSeasonAnew(5);
    EXPECT_EQ(Arena().CurrentStage(), 6);
}

TEST_F(ModeRecords, TheTrialKeepsItsFightsButNeitherGodNorRank) {
    Trial().BeginSeasonAnew(4, 3);
    Trial().SetPlacePrev(17);
    for (float score : {1200.f, 900.f}) Trial().SaveBestScore(score);
    // An @ parts the pieces of a fight, a _ the fields of a piece. The empty piece between @@ does
    // not keep the archer after it from being read.
    for (const char* fight :
         {"hero_3_12_1_1500.5@@archer_2_4_320", "", "mage_1_2_8@hero_x@golem_1_1_1", "mage_0_1_1"})
        Trial().AddChallengeLog(fight, false);
    Trial().DataChildQuantityBundlePurchased.CountBundlePurchased(2);
    Restart();
    EXPECT_EQ(Trial().CurrentSeason(), 4);
    EXPECT_EQ(Trial().CurrentGod() + Trial().PlacePrev(), 0);
    EXPECT_EQ(Trial().BestScore(), 1200);
    EXPECT_EQ(Trial().DataChildQuantityBundlePurchased.QuantityBundlePurchased(2), 1);

    const auto fights = TrialOfGodsFightLog::Parse(Trial().LogDamage());
    ASSERT_EQ(fights.size(), 2u);
    const auto &hero = fights[0].heroes.at(0), &tower = fights[0].towers.at(0);
    EXPECT_EQ(std::tuple(hero.id, hero.level, hero.skinId, hero.totalDamage), std::tuple(3, 12, 1, 1500.5f));
    EXPECT_EQ(std::tuple(tower.id, tower.numberBuild, tower.totalDamage), std::tuple(2, 4, 320.f));
    EXPECT_EQ(fights[1].towers.size(), 1u);

    Trial().BeginSeasonAnew(5, 4);
    EXPECT_TRUE(TrialOfGodsFightLog::Parse(Trial().LogDamage()).empty());
    EXPECT_EQ(Trial().DataChildQuantityBundlePurchased.QuantityBundlePurchased(2), 0);
}

TEST_F(ModeRecords, AChestsColumnsAreFoundByAWordOfTheirName) {
    const std::pair<const char*, int> cases[] = {
        {"type_chest,item_type,quantity_min,quantity_max,rate\n2,7,1,5,12.5\n", 7},
        {"item_type,type_chest,quantity_min,quantity_max,rate\n7,2,1,5,12.5\n", 2}};
    // In both tables itemType gets the value of the second column: 7 where item_type stands there,
    // 2 where type_chest does, as both names contain the word type. The order of these columns in
    // a table therefore matters. The rate is a percentage, 12.5 becoming 0.125.
    for (const auto& [text, itemType] : cases) {
        const auto chests =
            CSVReader::ReadItemLocalData<TrialOfGodsChestReward>(CsvTable("chests", text), "type_chest");
        const ChestReward& reward = chests.at(0).ItemRewardData.at(0);
        EXPECT_EQ(std::tuple(reward.typeChest, reward.itemType, reward.quantityMax, reward.dropRate),
                  std::tuple(2, itemType, 5, 0.125f));
    }
}

TEST_F(ModeRecords, ChestsThatAreGivenOpenAtOnceEachByItsKind) {
    // The contents are drawn at random, so 200 chests are opened and the sums checked within a
    // margin: about 4 coins and 0.45 hammers a chest.
    RewardUtils::GiveGifts(GiftItem(0, 200, ItemType::BronzeChest), true, "test");
    const Money& money = User().MoneyData;
    EXPECT_NEAR(money.ZirozoCoin(), 800, 60);
    EXPECT_NEAR(money.BronzeHammer(), 90, 35);
    EXPECT_EQ(money.SilverHammer() + money.GoldHammer(), 0);
    EXPECT_TRUE(RewardUtils::ContentsOfChests({{0, 1, ItemType::Ruby}}).empty());
}

TEST_F(ModeRecords, EveryStageHasGiftsAndEverySaleLosesItsPriceRow) {
    const auto& stages = BaseData::Instance().GetTableRows<TableKind::ColosseumGift>();
    ASSERT_EQ(std::ssize(stages), ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM);
    EXPECT_EQ(stages.back()->id, ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM - 1);
    for (const auto* sale : BaseData::Instance().GetTableRows<TableKind::FlashSaleModeColosseum>())
        EXPECT_EQ(std::ranges::count(sale->ItemsData(), sale->type, &BaseItem::type), 0) << sale->id;
}

TEST_F(ModeRecords, WhoIsPastTheColosseumsMapIsSparedTheRemainingLessons) {
    User().TutorialData.AddCompletedStep(1000);
    // The star on map 10 comes first and does not suffice; with one on map 11 the tutorial counts
    // as complete.
    for (int map : {10, 11}) {
        User().ProgressData.GetMap(map)->star = 1;
        Restart();
        EXPECT_EQ(User().TutorialData.IsCompleteFirstTutorial(), map == 11);
    }
}

}  // namespace
