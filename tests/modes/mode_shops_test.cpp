/*
 * Plays the exchanges, passes, flash sale, bundles and achievements of the colosseum and the
 * trial, and checks what is paid, given and refused. A typical test brings the player's record
 * into a state, opens a popup with Show, buys with Take or Pick, or expects a notice with Refused,
 * and then compares coins, pieces or holdings. A Holdings made before a purchase is the baseline:
 * the expected changes are added to it, and it is compared with one made afterwards. The popups
 * and the checks share the one player in BaseUser, so coins and claims carry over from step to
 * step within a test.
 */
#include <set>

#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "data/records/colosseum.h"
#include "engine/core/strings.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/buttons.h"
#include "home/frame_clock_test.h"
#include "modes/colosseum/shops/badges.h"
#include "modes/colosseum/shops/flash_sale.h"
#include "quests/quest_manager.h"
#include "rewards/reward_utils.h"
#include "shop/holdings.h"

namespace {

struct ModeShops : FrameClockTest {
    void SetUp() override {
        FrameClockTest::SetUp();
        OpenQuietMap();
        // Purchases go through and videos are watched to the end unless a test sets otherwise; a
        // test that does so sets it back before it buys again.
        Do("set store confirm\nset ads watch\nwait 2");
    }

    static ColosseumUserData& PlayerColosseum() { return BaseUser::Instance().ColosseumUserData; }
    static int Coins() { return BaseUser::Instance().MoneyData.ColosseumCoin(); }
    static int GodCoins() { return BaseUser::Instance().MoneyData.ZirozoCoin(); }
    static bool IsDotShown(ColosseumBadge key) { return NotifyColosseum::Resolve(key)->isShow; }
    static SceneObject& Top() {
        return *SSSceneManager::Instance().GetRoot(SSSceneManager::Instance().GetCurrentScreen());
    }
    // Each name is looked for beneath the one before, so "card_5/buy" is the buy button of that
    // card and not the first one on the page. The path has to exist on the current screen, as the
    // result is dereferenced at once.
    static Button& ButtonAt(std::string_view button) {
        SceneObject* found = &Top();
        for (std::string_view name : Split(button, '/')) found = found->FindByName(name);
        return *found->Get<Button>();
    }
    // Wherever it is, and without a frame to answer.
    static void Press(std::string_view button) { ButtonAt(button).OnClick(); }
    // Sums over all heroes, for pieces whose hero is drawn at random.
    static int AllPieces() {
        int pieces = 0;
        for (int hero = 0; hero < 15; ++hero) pieces += PlayerColosseum().GetQuantityPiecesHero(hero);
        return pieces;
    }
    // The season has to be set both in the cloud's data and in the player's record. The record
    // begins anew with it, so stages are reached after this call, not before.
    static void EnterSeason(int id) {
        PlayerCloud::Instance().colosseumRankings->currDataSeasonColosseum.seasonId = id;
        PlayerColosseum().BeginSeasonAnew(id);
    }

    void Show(const std::string& popup) { Do("popup " + popup + "\nwait 0.5"); }
    void Leave() { Do("back\nwait 0.5"); }
    void Take(const std::string& button) {
        Do("tap " + button);
        Receive();
    }
    void Refused(const std::string& button) {
        // Waits until the notice has gone as well, so that it does not take the next tap.
        Do("tap " + button + "\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\nwait 0.4");
    }
    void Pick(const std::string& slot, int choice) {
        Do("tap " + slot + "\nuntil SelectItemPopupScene\nwait 0.4");
        // The choice counts from 0 and child 0 is passed over, so choice 1 is child 2. The row is
        // renamed because the script can only tap by name.
        Top().FindByName("choices")->Child(choice + 1).name = "wanted";
        Do("tap wanted\nwait 0.5");
    }
};

TEST_F(ModeShops, PiecesArePaidOnceForAsManyAsHeHadChosen) {
    Do("grant ColosseumCurrency 0 35");
    Show("ColosseumExchange");
    Do("tap card_1/info\nuntil ItemInfoScene\nwait 0.4\nback\nwait 0.4");
    Press("card_5/buy");
    // The picker keeps to 1 at the lower end and 20 at the upper. The coins do not limit it here:
    // 20 pieces can be picked with 35 coins, and only the exchange refuses.
    Do("wait 0.5\ntap less\nexpect picker/quantity x1\ndrag 640 405 1200 405\nexpect picker/quantity x20\n"
       "tap more\nexpect picker/quantity x20");
    Refused("picker/exchange");
    Do("back\nwait 0.5\nexpect not picker\nexpect ColosseumExchange");

    Press("card_5/buy");
    Do("wait 0.5\nexpect picker/quantity x1\ntap more\ntap more");
    // All four presses come without a frame between them. Only the first may count: three pieces
    // at 10 each leave 5 of the 35 coins, and neither the second exchange nor the later less
    // changes that.
    for (const char* button : {"exchange", "exchange", "less", "leave"}) Press(button);
    Receive();
    EXPECT_EQ(std::pair(Coins(), PlayerColosseum().GetQuantityPiecesHero(0)), std::pair(5, 3));
    Do("expect coins/amount 5\ngrant ColosseumCurrency 0 5");

    Press("card_5/buy");
    // He has exactly the 10 coins for one piece when he taps, and loses one before the payment.
    // The price is checked again then, so he keeps 9 coins and gets no piece.
    Do("wait 0.5\ntap picker/exchange\ngrant ColosseumCurrency 0 -1\nuntil NotifyPopupScene 2");
    EXPECT_EQ(std::pair(Coins(), AllPieces()), std::pair(9, 3));
}

TEST_F(ModeShops, ThePriceOfAPieceIsRoundedDownButNeverToNothing) {
    // The table is shared by the whole process, so the row is changed in place and put back at the
    // end. Keep to EXPECT in between: a failing ASSERT would return before that.
    auto& row =
        const_cast<ExchangeItemData&>(*BaseData::Instance().GetTableRow<TableKind::ColosseumExchange>(5));
    const ExchangeItemData before = row;
    Do("grant ColosseumCurrency 0 100");
    // One row holds three pieces and he buys six. At a price of 10, a piece costs 10 / 3 rounded
    // down, 3, so he pays 18 and not 20. At a price of 2, rounding down would make a piece free,
    // yet he pays 4.
    for (const auto& [price, paid] : {std::pair(10, 18), std::pair(2, 4)}) {
        row.quantity = 3;
        row.priceItem = price;
        const int coins = Coins();
        Show("ColosseumExchange");
        Press("card_5/buy");
        Do("wait 0.5\ntap more\nexpect picker/quantity x6");
        Take("picker/exchange");
        Leave();
        EXPECT_EQ(coins - Coins(), paid);
    }
    row = before;
}

TEST_F(ModeShops, LooksAndRandomPiecesAskFirst) {
    Show("ColosseumExchange");
    Refused("card_2/buy");
    // Backing out of the question costs nothing: the two purchases that follow take 1540 together
    // and leave 1500.
    Do("grant ColosseumCurrency 0 3040\ntap card_1/buy\nwait 0.4\nback\nwait 0.4");
    for (const std::string card : {"card_1", "card_2"}) {
        Do("tap " + card + "/buy\nwait 0.4");
        Take("yes");
    }
    Do("expect card_2/owned\nexpect not card_2/buy/label");
    EXPECT_FALSE(ButtonAt("card_2/buy").isInteractable);
    EXPECT_EQ(std::pair(Coins(), AllPieces()), std::pair(1500, 5));
    EXPECT_TRUE(BaseUser::Instance().Accessories.HasSkin(0, 2));
}

TEST_F(ModeShops, VideosPayThreeTimesADay) {
    for (const auto& [scene, coins, pay] :
         {std::tuple("ColosseumExchange", &Coins, 10), std::tuple("TrialOfGodExchange", &GodCoins, 5)}) {
        Show(scene);
        Do("set ads skip");
        // A skipped video pays nothing, which the total of exactly three payments below confirms.
        Do("tap video_card/buy\nuntil NotifyPopupScene 10\nuntil not NotifyPopupScene\nwait 16\nset ads "
           "watch");
        for (int i = 0; i < 3; ++i) Take("video_card/buy");
        Leave();
        // Opened again, so that the spent videos are read from the record and not left over from
        // the open page.
        Show(scene);
        Do("expect not video_card/buy\nexpect video_card/time");
        EXPECT_EQ(coins(), 3 * pay);
        // The dot is the colosseum's in both rounds. In the first its videos are spent; by the
        // second a day has passed at the end of the first, so they are ready again.
        EXPECT_EQ(IsDotShown(ColosseumBadge::Exchange), coins != &Coins);
        Do("later 24 h\nuntil video_card/buy 5");
        Leave();
    }
}

TEST_F(ModeShops, WhileNoVideoCanComeItsButtonSaysSo) {
    // Show puts the page into a script, so the third entry can carry further lines that open the
    // tab.
    const std::pair<const char*, const char*> buttons[] = {
        {"ColosseumExchange", "video_card/buy"},
        {"TrialOfGodExchange", "video_card/buy"},
        {"TrialOfGodExchange\nwait 0.5\ntap bundles_tab", "bundles/buy"}};
    for (const auto& [page, button] : buttons) {
        Do("set ads none");
        Show(page);
        EXPECT_NE(ButtonLook::Of(ButtonAt(button)).whyNot, "") << page;
        Do("set ads watch\nwait 20");
        EXPECT_EQ(ButtonLook::Of(ButtonAt(button)).whyNot, "") << page;
        Leave();
    }
}

// The even stages 2 to 24 are claimed already, which leaves 26 as the next. Nothing scrolls before
// the tap, so the page itself has to open at that step.
TEST_F(ModeShops, APassOpensWithTheNextRewardInSight) {
    EnterSeason(7);
    PlayerColosseum().ReachStage(26);
    for (int stage = 2; stage < 26; stage += 2)
        PlayerColosseum().Claim(ColosseumPassId::FirstPass, stage, EnumTypeItemRewardColosseumPass::Normal);
    Show("ColosseumPass");
    Take("step_26/free/claim");
}

TEST_F(ModeShops, EachPassPaysWhatIsReachedOnceAndBeginsAnewWithTheSeason) {
    PlayerColosseum().ReachStage(4);
    Show("ColosseumPass");
    Refused("buy");  // the season is not known
    Leave();
    EnterSeason(7);
    PlayerColosseum().ReachStage(4);
    Show("ColosseumPass");
    Do("expect not season\nexpect not step_6/free/claim\nexpect not step_2/premium/claim");
    // Two presses without a frame between them pay once; the sum of coins below would show a
    // second payment.
    Press("step_2/free/claim");
    Press("step_2/free/claim");
    Receive();
    EXPECT_TRUE(IsDotShown(ColosseumBadge::Pass));
    Take("step_4/free/claim");
    EXPECT_FALSE(IsDotShown(ColosseumBadge::Pass));
    // A cancelled purchase leaves the premium rewards closed. After the confirmed one, those of
    // the stages already reached can be claimed, so the dot comes back.
    Do("set store cancel\ntap buy\nwait 1\nexpect not step_2/premium/claim\nset store confirm\ntap buy\nwait "
       "1\n"
       "expect not buy\nexpect not step_6/premium/claim");
    EXPECT_TRUE(IsDotShown(ColosseumBadge::Pass));
    // Taken from the higher step to the lower, so the order of claims does not matter.
    for (const char* button : {"step_4/premium/claim", "step_2/premium/claim"}) Take(button);
    EXPECT_FALSE(IsDotShown(ColosseumBadge::Pass));
    EXPECT_EQ(Coins(), 120);
    Leave();

    PlayerColosseum().ReachStage(5);
    Holdings expected;
    Show("ColosseumPass1");
    Do("expect not step_5/premium/claim\ntap buy\nwait 1");
    Take("step_5/premium/claim");
    EXPECT_TRUE(IsDotShown(ColosseumBadge::SecondPass));
    Take("step_5/free/claim");
    EXPECT_FALSE(IsDotShown(ColosseumBadge::SecondPass));
    expected.Add({{0, 220, ItemType::Ruby}, {0, 100, ItemType::Mileage}});
    EXPECT_EQ(Holdings(), expected);
    Leave();

    // With the new season the pass is for sale again, step 2 can be claimed once more and the
    // premium side is closed.
    EnterSeason(8);
    PlayerColosseum().ReachStage(2);
    Show("ColosseumPass");
    Do("expect buy\nexpect step_2/free/claim\nexpect not step_2/premium/claim");
}

TEST_F(ModeShops, AFlashSaleSellsEachOpenBundleOnceAndOnlyInItsTime) {
    PlayerColosseum().RaiseNumBundleOpenInFlashSale(3);
    PlayerColosseum().OpenOfferFor(ItemType::FlashSaleColosseumModeBundle1, 100);
    PlayerColosseum().OpenOfferFor(ItemType::FlashSaleColosseumModeBundle3, 3);
    Show("FlashSaleColosseumMode");
    // Bundle 3 is chosen first and runs out while the page is open, so the choice moves on to
    // bundle 2. Its sign + stands for a gift still to be picked, without which the purchase is
    // refused.
    Do("expect bundle_3/sign ?\nexpect bundle_3/chosen\nexpect not bundle_4\nuntil not bundle_3 6\nexpect "
       "bundle_2/chosen\n"
       "expect bundle_2/sign +");
    Refused("buy");
    Pick("sheet/pick", 1);
    Holdings expected;
    Press("buy");
    Press("buy");
    Receive();
    expected.Add(
        {{0, 200, ItemType::Ruby}, {0, 100, ItemType::ColosseumCurrency}, {0, 20, ItemType::Mileage}});
    EXPECT_EQ(Holdings(), expected);
    // The second choice, index 1, is hero 2.
    EXPECT_EQ(PlayerColosseum().GetQuantityPiecesHero(2), 10);
    Leave();

    Show("FlashSaleColosseumMode");
    Do("expect not bundle_2\nexpect bundle_1/chosen");
    Pick("sheet/pick", 0);
    // The offer ends while the page is open with a gift already picked, so only the time can be
    // the reason for the refusal.
    Do("later 1 h");
    Refused("buy");
    Leave();
    EXPECT_EQ(Holdings(), expected);
    EXPECT_FALSE(NotifyFlashSaleModeColosseum::HasOfferOnSale());
    Do("popup FlashSaleColosseumMode\nwait 1\nexpect not FlashSaleColosseumMode");
}

TEST_F(ModeShops, AFlashSalesRandomPiecesAreNeverOfTheNewestHero) {
    std::set<int> heroes;
    for (int i = 0; i < 50; ++i)
        for (const GiftItem& gift : GetRewardFlashSaleModeColosseum(3))
            if (gift.type == ItemType::PieceHero) heroes.insert(gift.id);
    // All of 0 and 2 to 13 have to turn up within the 50 draws, and 14 never.
    EXPECT_EQ(heroes, (std::set{0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}));
    EXPECT_TRUE(GetRewardFlashSaleModeColosseum(9).empty());
}

TEST_F(ModeShops, TheTrialSellsAsManyAsHisCoinsBuy) {
    Show("TrialOfGodExchange");
    Refused("card_1/buy");
    Do("expect not picker\ngrant ZirozoCoin 0 635");
    // Made after the coins were granted, so what he spends shows as -620 of the 635.
    Holdings expected;
    Press("card_6/buy");
    Do("wait 0.5\ntap more\ntap more\ntap more\nexpect picker/quantity x3");
    Take("picker/exchange");
    for (const RuneItem& rune : BaseUser::Instance().Accessories.Runes.GetAllRunes())
        EXPECT_EQ(std::pair(rune.id, rune.star), std::pair(10, 4));
    // The picker already opens at 100, as the second visit buys 100 without a tap on more. Topaz
    // comes without the popup that shows rewards.
    Do("tap card_4/buy\nwait 0.5\ntap more\nexpect picker/quantity x100\nback\nwait 0.5\ntap "
       "card_4/buy\nwait 0.5\ntap picker/exchange\nwait 1\nexpect not RewardGiftPopupScene");
    expected.Add({{0, 3, ItemType::Rune}, {0, 100, ItemType::Topaz}, {0, -620, ItemType::ZirozoCoin}});
    EXPECT_EQ(Holdings(), expected);
}

TEST_F(ModeShops, TheTrialsBundlesAreLimitedForTheSeason) {
    Show("TrialOfGodExchange");
    Do("tap bundles_tab\nwait 0.2");
    Holdings expected;
    for (int i = 0; i < 3; ++i) Take("bundle_0/buy");
    Take("bundle_4/buy");
    Do("expect bundle_0/limit 0 left");
    Refused("bundle_0/buy");
    EXPECT_FALSE(ButtonAt("bundle_4/buy").isInteractable);
    Refused("bundle_1/buy");
    Pick("bundle_1/choose", 0);
    // A pick can be changed before the purchase, and the list then leaves out the present one.
    Pick("bundle_1/choose", 1);  // of the two others
    Take("bundle_1/buy");
    expected.Add({{0, 3, ItemType::BronzeHammer},
                  {0, 14 + 3, ItemType::GoldHammer},
                  {0, 2150, ItemType::Ruby},
                  {0, 630, ItemType::ZirozoCoin},
                  {0, 220, ItemType::Mileage}});
    EXPECT_EQ(Holdings(), expected);
    Leave();
    // A new season brings the limits back, while bundle_1 still shows a pick.
    BaseUser::Instance().TrialOfGodsUserData.BeginSeasonAnew(9, 1);
    Show("TrialOfGodExchange");
    Do("tap bundles_tab\nwait 0.2\nexpect bundle_4/limit 1 left\nexpect bundle_1/picked");
}

TEST_F(ModeShops, AGodsAchievementsPayOnceAndThenStandLast) {
    QuestList& quests = QuestManager::Instance().ListOf(QuestType::TrialOfGodAchievement);
    quests.Find(0)->SetCurrentCount(2);
    // One beyond the goal, so that a count which has passed it can be claimed too.
    quests.Find(10)->SetCurrentCount(quests.Find(10)->Goal() + 1);
    Show("TrialOfGodAchievement 1");
    Do("expect not quest_0\nexpect god_0/dot\nexpect god_1/dot\nexpect not god_2/dot");
    SceneObject& rows = *Top().FindByName("quests");
    // What can be claimed stands first; child 0 is passed over, as in Pick.
    EXPECT_EQ(rows.Child(1).name, "quest_10");
    Holdings expected;
    expected.Add(quests.Find(10)->RawGifts());
    Take("quest_10/claim");
    Do("expect not god_1/dot\nexpect quest_10/progress Done\ntap god_0\nwait 0.2\nexpect quest_0");
    EXPECT_EQ(Holdings(), expected);
    EXPECT_EQ(quests.GetCountCanReceive(), 1);
    // Going to another god and back lists the quests anew, and the claimed one is now last.
    Do("tap god_1\nwait 0.2");
    EXPECT_EQ(rows.Child(rows.ChildCount() - 1).name, "quest_10");
}

}  // namespace
