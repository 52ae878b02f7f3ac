/*
 * Plays the promotion of heroes on the real hero scene, partly by scripted taps and partly by
 * calling the page. The tests set rubies, pieces and levels straight in the player's record, let
 * the page act, and compare both what it shows and what the record holds afterwards. They cover
 * refused promotions, the price and effect of all 20 steps, the star's sparkle, where surplus
 * pieces go, and whether the skill texts fit.
 */
#include "progression/heroes/hero_promotion.h"

#include "data/data_utils.h"
#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "home/title_test.h"
#include "progression/heroes/hero_scene.h"

namespace {

struct HeroPromotionTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        Do("tap BtnMenuHero\nuntil HeroScene\nwait 0.5");
    }
    static HeroItem& Hero(int id) { return *BaseUser::Instance().ProgressData.GetHeroItem(id); }
    static int Pieces(int id) { return BaseUser::Instance().ColosseumUserData.GetQuantityPiecesHero(id); }
    static Money& Purse() { return BaseUser::Instance().MoneyData; }
    // Joins the shown texts, not the values, so that the card of the next step can be compared
    // with the card of the current one after promoting.
    static std::string Numbers(const PromoteInfoUi& card) {
        std::string all;
        for (const Ref<Label>& number :
             {card.txtHp, card.txtMeleeDamage, card.txtRangeDamage, card.txtArmorDamage, card.txtResistance})
            all += number->Text() + "; ";
        return all;
    }
    // With all that he can learn.
    void MakeMaster(int id) {
        Do("grant HeroLevel20 " + std::to_string(id) + " 1");
        HeroScene::Instance->Select(id);
    }
    ContentPromotion& Page() { return *world.FindComponent<ContentPromotion>(); }
};

TEST_F(HeroPromotionTest, NothingIsTakenWhileSomethingIsMissing) {
    Do("tap promotion_tab");
    // The first step costs 20 rubies and 6 pieces. Hero 0 lacks a ruby, hero 2 a piece, and hero 4
    // has enough of both. The colour follows the rubies alone, so hero 2 is shown the second one
    // although he can't be promoted.
    const struct {
        int hero, rubies, pieces;
        const char* rubiesShown;
    } cases[] = {{0, 19, 6, "<color='#AE2C46'>19</color>/20"},
                 {2, 20, 5, "<color='#2C6E32'>20</color>/20"},
                 {4, 20, 6, "<color='#2C6E32'>20</color>/20"}};  // he is locked
    for (const auto& row : cases) {
        Purse().SetRuby(row.rubies);
        BaseUser::Instance().ColosseumUserData.AddHeroPieces(row.hero, row.pieces);
        HeroScene::Instance->Select(row.hero);
        EXPECT_EQ(Page().txtRubyReq->Text(), row.rubiesShown);
        const ButtonLook& look = ButtonLook::Of(*Page().btnPromote);
        EXPECT_TRUE(look.isTooDear || !look.whyNot.empty());
        Page().PromoteClick();
        EXPECT_EQ(Hero(row.hero).levelPromote, 0);
        EXPECT_EQ(Purse().Ruby(), row.rubies);
        EXPECT_EQ(Pieces(row.hero), row.pieces);
    }
}

TEST_F(HeroPromotionTest, EveryStepOfEveryHeroGivesWhatItShowedForItsPrice) {
    Do("tap promotion_tab");
    for (const auto* hero : BaseData::Instance().GetTableRows<TableKind::Hero>()) {
        if (hero->id == ConfigStatics::HERO_ID_SKIP) continue;
        SCOPED_TRACE(hero->id);
        Purse().SetRuby(5000);
        Do("grant PieceHero " + std::to_string(hero->id) + " 400");
        MakeMaster(hero->id);
        for (int step = 0; step < 20; ++step) {
            // Read before promoting, because afterwards this card already shows the step after.
            const std::string promised = Numbers(*Page().nextPromoteInfoUi);
            Page().Promote();
            ASSERT_EQ(Numbers(*Page().currPromoteInfoUi), promised) << step;
        }
        // A step beyond the twentieth must change nothing. The 20 before it cost 4200 rubies and
        // 310 of the 400 pieces; the 90 left over became 8 coins each, 720 in all.
        Page().Promote();
        EXPECT_EQ(Hero(hero->id).levelPromote, 20);
        EXPECT_EQ(Purse().Ruby(), 800);
        EXPECT_EQ(Pieces(hero->id), 0);
        EXPECT_EQ(Purse().ColosseumCoin(), 8 * 90) << "for the pieces that he needs no more";
        // Coins would add up from hero to hero, while the rubies are set anew for each.
        Purse().SetColosseumCoin(0);
        Do("expect not step_next\nexpect not step_arrow\nexpect not PromoteButton\nexpect promoted");
    }
}

TEST_F(HeroPromotionTest, TheNewStarSparklesOnceInTheColourOfItsTier) {
    // Five stars make a tier. Level 5 fills place_4 with sparks_0, and level 6 starts again at
    // place_0 with sparks_1. The fourth star, earned before the page was opened, must not sparkle.
    Hero(0).levelPromote = 4;
    Do("grant Ruby 0 500\ngrant PieceHero 0 50\ntap promotion_tab\nexpect not step_now/place_3/sparks_0\n"
       "tap PromoteButton\ntap RequirePopupScene/yes\nexpect step_now/place_4/sparks_0\nexpect "
       "step_next/place_0/sparks_1\n"
       "wait 1.6\nexpect not step_now/place_4/sparks_0\n"
       "tap PromoteButton\ntap RequirePopupScene/yes\nexpect step_now/place_0/sparks_1\nexpect not "
       "step_now/place_1/star");
}

TEST_F(HeroPromotionTest, PiecesOfAnyHeroGoToThoseWhoNeedThem) {
    auto piecesOfAll = [] {
        int all = 0;
        for (int hero = 0; hero < 15; ++hero) all += Pieces(hero);
        return all;
    };
    Do("grant PieceHero -1 40");
    EXPECT_EQ(piecesOfAll(), 40);
    constexpr int kLast = 14;
    // Setting the level directly leaves the pieces of these heroes where they are. Hero 14 is now
    // the one who still needs some, so he gets all of the next 40.
    for (int hero = 0; hero < kLast; ++hero)
        if (hero != ConfigStatics::HERO_ID_SKIP) Hero(hero).levelPromote = 20;
    const int before = Pieces(kLast);
    Do("grant PieceHero -1 40");
    EXPECT_EQ(std::pair(Pieces(kLast), piecesOfAll()), std::pair(before + 40, 80));
    EXPECT_EQ(Purse().ColosseumCoin(), 0);
    Hero(kLast).levelPromote = 20;
    // Nobody needs pieces any more, so these 5 turn into 40 coins at once, while the 80 handed out
    // before stay until RefreshData turns them into 640 more.
    Do("grant PieceHero -1 5");
    EXPECT_EQ(std::pair(piecesOfAll(), Purse().ColosseumCoin()), std::pair(80, 40));
    BaseUser::Instance().RefreshData();  // as a game is read in which complete heroes have kept theirs
    EXPECT_EQ(std::pair(piecesOfAll(), Purse().ColosseumCoin()), std::pair(0, 40 + 8 * 80));
}

TEST_F(HeroPromotionTest, TheRoomHasRoomForEverySkillOfAMaster) {
    Label& words = *HeroScene::Instance->heroDetails->skillDetails;
    // Measures at the smallest size the text may shrink to. Done once before the loop, as each
    // further time would make it smaller still.
    words.size *= words.shrinkTo;
    for (int hero = 0; hero < 15; ++hero) {
        if (hero == ConfigStatics::HERO_ID_SKIP) continue;
        MakeMaster(hero);
        for (int skill = 0; skill < 4; ++skill) {
            words.SetText(DataUtils::GetSkillTexts(hero, skill).info);
            EXPECT_LE(words.PreferredSize().y, words.Object().Size().y) << words.Text();
        }
    }
}

}  // namespace
