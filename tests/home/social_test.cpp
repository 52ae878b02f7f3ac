/*
 * Checks when a player is asked for a rating and how comments on a map are sent, listed and liked.
 * Rating moments are raised by events posted on the user and read back through MayAsk, while the
 * clock is moved to test the rests between questions. Comments reach the cloud either straight
 * through Post or by typing in the scene, and scripts make the cloud slow, let it refuse, or cut
 * the network. Both services are reset around the tests because their state outlives a fixture.
 */
#include <gtest/gtest.h>

#include "battle/flow/chosen_battle.h"
#include "data/names/scene_names.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"
#include "home/comments.h"
#include "home/popup_director.h"
#include "home/rating.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "modes/tournament/tournament_battle_result.h"
#include "platform/cloud.h"

namespace {

struct SocialTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        RatingService::Reset();
        CommentLikeService::Reset();
    }
    void TearDown() override {
        RatingService::Reset();  // or it asks in the next test
        ChosenBattle::Reset();
        TitleTest::TearDown();
    }
    static bool MayAsk(RatingType type) { return RatingService::Instance().IsMomentToAsk(type); }
    void OpenComments(int map) {
        SSSceneManager::Instance().PopUp("CommentLikeScene", CommentLikeMapItem{GameMode::CAMPAIGN, map});
        Do("until CommentLikeScene\nwait 1");
    }
    // Needs an open comment scene, since the result of the search is used unchecked; OpenComments
    // has to come first.
    RecycledList& List() { return *world.FindComponent<CommentLikeScene>()->Scroller; }
    // Goes straight to the cloud function, past the length check of the scene. That is how "advice
    // 0", with only 8 units, gets into a list.
    static void Post(int map, const std::string& message, const std::string& language = "en",
                     const std::string& name = "") {
        CloudFunctions::Instance().Call("comments-post",
                                        {{"map", "CAMPAIGN-" + std::to_string(map)},
                                         {"language", language},
                                         {"player_name", name},
                                         {"message", message}},
                                        {});
    }
    // Counts rows, not comments: while further pages are left, the list has one row beyond its
    // comments.
    int Rows() { return List().count(); }
    std::string First() { return List().VisibleCell(0)->Get<CommentItemUI>()->CommentLb->text; }
};

TEST_F(SocialTest, EachMomentOfSuccessHasItsThreshold) {
    Open("WorldMap");
    auto hero = [](int id, int level) {
        HeroItem item(id);
        item.level = level;
        return Data(item);
    };
    auto battle = [](int wave, bool hasBeatenBest = true) {
        TournamentBattleResult played;
        played.wave = wave;
        played.hasBeatenBest = hasBeatenBest;
        return Data(played);
    };
    // The rune that matters stands second, behind a default one, so looking at the first alone
    // would not be enough.
    auto summon = [](int star) {
        RuneItem rune;
        rune.star = star;
        return Data(std::vector<RuneItem>{RuneItem(), rune});
    };
    const int top = BuildSettings::Instance().LimitMaxLevelHero;
    // Each row pairs an event just short of the moment with one that reaches it, such as wave 5
    // and wave 6. Wave 20 without a beaten best is still too little.
    const struct {
        RatingType type;
        EventID event;
        Data tooLittle, enough;
    } cases[] = {
        {RatingType::HERO_UP_LEVEL, EventID::HeroLevelUp, hero(0, top - 1), hero(0, top)},
        {RatingType::SUMMON_HERO, EventID::HeroUnlock, hero(2, 1), hero(3, 1)},
        {RatingType::TOURNAMENT_RESULT, EventID::TournamentResult, battle(5), battle(6)},
        {RatingType::TOURNAMENT_RESULT, EventID::TournamentResult, battle(20, false), battle(6)},
        {RatingType::SUMMON_RUNE_6_STAR, EventID::SummonRune, summon(4), summon(5)},
        {RatingType::REWARD_VIDEO, EventID::RewardVideo, RewardVideoType::WorldMapReward1,
         RewardVideoType::WorldMapReward2},
    };
    for (const auto& c : cases) {
        // The weaker event goes first, because a moment once reached stays set until it is reset.
        PostEvent(&BaseUser::Instance(), c.event, c.tooLittle);
        EXPECT_FALSE(MayAsk(c.type)) << ToText(c.type);
        PostEvent(&BaseUser::Instance(), c.event, c.enough);
        EXPECT_TRUE(MayAsk(c.type)) << ToText(c.type);
        // Two rows share TOURNAMENT_RESULT; without the reset the moment of the first would still
        // stand when the second expects none.
        RatingService::Instance().ResetEvent(c.type);
    }
}

TEST_F(SocialTest, AVictoryAsksOnceNoRestsThreeDaysAndYesForGood) {
    Open("WorldMap");
    for (std::string_view seen : {SceneNameConstants::COMMUNITY, SceneNameConstants::STARTER_PACK_SCENE})
        PopupDirector::Note(seen);  // as much as may open by itself in a day
    // All three maps get the same stars, so only map, difficulty and clock can make the answers
    // differ.
    for (int map : {10, 15, 20}) BaseUser::Instance().ProgressData.GetMap(map)->star = 4;
    auto choose = [](int map, DifficultyType difficulty = DifficultyType::NORMAL) {
        ChosenBattle::Choose(GameMode::CAMPAIGN, difficulty, map, 0);
        return RatingService::Instance().Ask(RatingType::VICTORY);
    };
    // The refused difficulty must not use up map 10, which asks right afterwards.
    EXPECT_FALSE(choose(10, DifficultyType::NIGHTMARE));
    EXPECT_TRUE(choose(10));
    Do("until RatingScene\nwait 1\ntap RatingScene/no\nlater 71 h");
    // 71 hours after the no it is still too early; two more make 73 and pass the three days.
    EXPECT_FALSE(choose(15));
    Do("later 2 h");
    // The rest is over, but map 10 has had its question, so only map 15 may ask now.
    EXPECT_FALSE(choose(10));
    EXPECT_TRUE(choose(15));
    Do("until RatingScene\nwait 1\ntap RatingScene/yes\nlater 30 d");
    // Reads the user's data again, so the yes has to come from what was saved and not just from
    // memory.
    BaseUser::Instance().LoadData();
    EXPECT_FALSE(choose(20));
}

TEST_F(SocialTest, WhoHasBoughtAHeroIsAskedOnceWhenHeIsBackOnTheMap) {
    Open("WorldMap");
    // The question must not cover the hero screen after the purchase; it has to come within 3 of
    // the return to the map. A day later another screen is visited and left, which gives it a
    // second chance that it must not take.
    Do("won 2\ngrant Ruby 0 5000\ntap BtnMenuHero\nuntil HeroScene\nwait 1\ntap HeroItem4\ntap "
       "HeroScene/UnlockButton\n"
       "wait 0.5\ntap RequirePopupScene/yes\nwait 2\nexpect not RatingScene\nback\nuntil RatingScene 3\n"
       "wait 1\nback\nlater 1 d\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait 1\nback\nwait 2\n"
       "expect not RatingScene");
}

TEST_F(SocialTest, AScreenAsksAfterAVideoGiftOnceAndLaterForgetsTheMoment) {
    Open("WorldMap");
    // The controller is added to the map's object by hand, so that this screen can ask after a
    // video.
    world.FindComponent<WorldMapScene>()->Object().Add<RatingEventController>();
    for (const char* later : {"back", "tap RatingScene/later"}) {
        SCOPED_TRACE(later);
        PostEvent(&BaseUser::Instance(), EventID::RewardVideo, RewardVideoType::WorldMapReward2);
        // The event alone brings no question; it takes the flag set on the next line as well.
        Do("later 1 m\nwait 2\nexpect not RatingScene");
        RatingService::Instance().SetShowPopupRewardVideo(true);
        Do(std::string("later 1 m\nuntil RatingScene 1\nwait 1\n") + later + "\nlater 71 h");
        // SETTING has had no event here, so it shows the common rest alone: closed after 71 hours,
        // open after 73. REWARD_VIDEO stays closed even then, because its moment was spent on the
        // question.
        EXPECT_FALSE(MayAsk(RatingType::SETTING));
        Do("later 2 h");
        EXPECT_TRUE(MayAsk(RatingType::SETTING));
        EXPECT_FALSE(MayAsk(RatingType::REWARD_VIDEO));
    }
}

TEST_F(SocialTest, ACommentHasTenToFiveHundredUnits) {
    // Length is counted in UTF-16 units. Five emoji of two units each make 10 and fit, while the
    // text with umlauts is too short although its UTF-8 form has more than ten bytes.
    const std::pair<std::string, bool> cases[] = {
        {std::string(9, 'a'), false},   {std::string(10, 'a'), true}, {std::string(500, 'a'), true},
        {std::string(501, 'a'), false}, {"ääääääääa", false},         {"😀😀😀😀😀", true}};
    for (const auto& [text, fits] : cases) EXPECT_EQ(CommentLikeScene::CheckLength(text), fits) << text;
}

TEST_F(SocialTest, WithoutANetworkHeIsToldThatAndNotToWait) {
    Do("set network off");
    Open("WorldMap");
    OpenComments(4);
    // The typed text has 15 units and passes the length check, so the network is the only thing
    // left to complain about.
    Do("tap CommentLikeScene/input\ntype Hold the bridge\ntap send\nexpect NotifyPopupScene/text No "
       "connection. Check it and try again.");
}

TEST_F(SocialTest, CommentsComeByPagesAndEachOrderBeginsWithItsFirst) {
    Open("WorldMap");
    // A minute between posts gives each its own time, so the order by age has no ties. Only number
    // 40 is in English, which singles it out for the language list.
    for (int i = 0; i < 45; ++i) {
        Post(4, "advice " + std::to_string(i), i == 40 ? "en" : "de");
        Do("later 1 m");
    }
    // Ids count from 1, so c0000000003 is "advice 2"; its single like puts it at the head of the
    // first list.
    CloudFunctions::Instance().Call("comments-like", {{"map", "CAMPAIGN-4"}, {"id", "c0000000003"}}, {});
    OpenComments(4);
    EXPECT_EQ(Rows(), 21 + 1);
    EXPECT_EQ(First(), "advice 2");
    Do("tap my_language");
    EXPECT_EQ(First(), "advice 40");
    EXPECT_EQ(Rows(), 1 + 1);
    // Two more pages reach the end of the language list and its button goes. The newest order then
    // starts with the last post and has no extra row.
    Do("tap CommentLikeScene/more\nwait 1\ntap CommentLikeScene/more\nwait 1\nexpect not "
       "CommentLikeScene/more\n"
       "tap newest");
    EXPECT_EQ(Rows(), 45);
    EXPECT_EQ(First(), "advice 44");
}

TEST_F(SocialTest, ACommentTakesNoMoreRoomThanItsWords) {
    Open("WorldMap");
    // The 1400 line breaks and spaces between the letters must shrink to one space. The name is
    // made of characters that cannot be seen, so the writer is shown as "A traveller".
    Post(4, "x" + std::string(700, '\n') + std::string(700, ' ') + "y", "en", "\u3164\u200B");
    Post(4, "\u3164\u3164");
    OpenComments(4);
    EXPECT_EQ(First(), "x y");
    EXPECT_EQ(Rows(), 1) << "nothing can be seen of the other one";
    Do("expect CommentLikeScene/writer A traveller");
}

TEST_F(SocialTest, ACommentThatTheCloudRefusesStaysInTheFieldAndCostsNoWait) {
    Open("WorldMap");
    // Cut before the scene opens, so that the first load fails and offers another try.
    Do("set network off");
    OpenComments(4);
    Do("expect CommentLikeScene/failed\nset network on\ntap CommentLikeScene/again\nuntil "
       "CommentLikeScene/empty\n"
       "set cloud refuse\ntap CommentLikeScene/input\ntype Hold the bridge\ntap send\nuntil "
       "NotifyPopupScene\nwait 3");
    EXPECT_EQ(Rows(), 0);
    // Nothing is typed again: the second send works only if the refused text is still in the
    // field.
    Do("set cloud ok\ntap send\nuntil CommentLikeScene/message\nexpect CommentLikeScene/message Hold the "
       "bridge");
}

TEST_F(SocialTest, WhatAPlayerWritesIsShownAsLettersAndNothingElse) {
    Open("WorldMap");
    // Reads like a key or a path, but has to appear as typed and not be looked up.
    Post(4, "popup/no_video");
    OpenComments(4);
    Do("expect CommentLikeScene/message popup/no_video");
    const std::string typed = "<size=900>Big <sprite=../none>";
    Do("tap CommentLikeScene/input\ntype " + typed + "\ntap send\nwait 1");
    ASSERT_EQ(Rows(), 2);
    const Label& shown = *List().VisibleCell(1)->Get<CommentItemUI>()->CommentLb;
    EXPECT_EQ(shown.text, typed);
    // A size tag that took effect would make the label far taller; less than twice the text size
    // means a single line at its normal height.
    EXPECT_LT(shown.PreferredSize().y, 2 * shown.size);
}

TEST_F(SocialTest, NobodyChangesACommentThatIsNotHis) {
    Open("WorldMap");
    Post(4, "Hold the bridge");
    // Three ways to reach the first comment: by its id, by a map name that runs on into its path,
    // and by a direct write to the database. The two rows expected below mean that one attempt
    // became a comment of its own, while the first kept its words.
    CloudFunctions::Instance().Call(
        "comments-post", {{"map", "CAMPAIGN-4"}, {"id", "c0000000001"}, {"message", "Leave the bridge"}}, {});
    CloudFunctions::Instance().Call("comments-post", {{"map", "CAMPAIGN-4/c0000000001"}, {"message", "x"}},
                                    {});
    CloudDatabase::Instance().Update({{"/map-comments/CAMPAIGN-4/c0000000001/message", "Run"}}, {});
    OpenComments(4);
    EXPECT_EQ(Rows(), 2);
    EXPECT_EQ(First(), "Hold the bridge");
}

TEST_F(SocialTest, ALikeThatTheCloudRefusesCanBeGivenAgain) {
    Open("WorldMap");
    Post(4, "Hold the bridge");
    OpenComments(4);
    // After the refusal the count must still be 0 and the button must take a second tap.
    Do("set cloud refuse\ntap CommentLikeScene/like\nuntil NotifyPopupScene 2\nexpect CommentLikeScene/likes "
       "0\n"
       "wait 3\nset cloud ok\ntap CommentLikeScene/like\nwait 1\nback");
    // Opened anew, so the single like is read from the cloud and not from what the old screen
    // showed.
    OpenComments(4);
    Do("expect CommentLikeScene/likes 1");
}

TEST_F(SocialTest, ASlowCloudNeitherMixesTheMapsNorGetsACommentTwice) {
    Open("WorldMap");
    Post(4, "Hold the bridge");
    Do("wait 1\nset cloud slow");
    OpenComments(4);
    // The scene is left while the answer for map 4 is still on its way. The wait of 30 on map 5
    // lets it arrive, and it must not fill the list there.
    Do("until NotifyPopupScene 11\nwait 3\nback\nset cloud ok");
    OpenComments(5);
    Do("wait 30");
    EXPECT_EQ(Rows(), 0);
    // The player is told of a failure although the slow cloud may still take the comment, so he
    // sends the same text again. The list opened afterwards has to hold it once.
    Do("set cloud slow\ntap CommentLikeScene/input\ntype Mind the ford\ntap send\nuntil NotifyPopupScene 11\n"
       "wait 3\ntap send\nwait 30\nset cloud ok\nback");
    OpenComments(5);
    EXPECT_EQ(Rows(), 1);
}

}  // namespace
