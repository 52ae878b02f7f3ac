/*
 * Plays rewarded videos, ad loading and the offer wall against a running game world and checks
 * what the player gets. Ask() makes a request through AdsManager, whose callback adds "paid " or
 * "unpaid " to answers, and ExpectEnd() then takes that text and checks that the game is free
 * again. Some tests steer the outcome with "set ads" commands; others put in StagedNetwork and
 * raise the network's events by hand. Nothing moves on unless frames are run, so each step is
 * followed by Pass() or by a waiting command.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "battle/flow/battle_result.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_scene.h"
#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "framework/scene/scene_manager.h"
#include "home/title_test.h"
#include "services/ads/ad_service.h"
#include "services/ads/mediation.h"
#include "services/ads_manager.h"
#include "shop/store/offerwall.h"

namespace {

// Does only what the test tells it to.
struct StagedNetwork final : AdNetwork {
    // Units that were loaded and placements that were shown, in the order of the calls, each with
    // a space after it.
    std::string asked;
    void Start(const std::string&, Callback<bool> answer) override { Answers::Add(answer, true); }
    // Reports no result. A test that wants a load to fail has to raise LoadFailed itself.
    void Load(AdFormat, const std::string& unit) override { asked += unit + " "; }
    bool IsReady(AdFormat, const std::string&) override { return true; }
    // The show has no end of its own: Rewarded, Hidden or ShowFailed come from the test through
    // happened().
    void Show(AdFormat, const std::string&, const std::string& placement) override {
        asked += placement + " ";
    }
    void Hide(AdFormat, const std::string&) override {}
    // Empties the record as it reads it, so a check sees what was asked since the last one.
    std::string Asked() { return std::exchange(asked, ""); }
};

struct AdsTest : TitleTest {
    static constexpr AdsPlacementType kPlace = AdsPlacementType::ColosseumEndGame;
    std::string answers;

    // The network is shared by the whole process, so the staged one is taken out before the world
    // goes down.
    void TearDown() override {
        AdNetwork::Use(nullptr);
        TitleTest::TearDown();
    }
    // AdNetwork owns the staged network. The cast holds because Instance() is asked right after
    // Use(), and the reference is good until TearDown().
    StagedNetwork& Stage() {
        AdNetwork::Use(std::make_unique<StagedNetwork>());
        return static_cast<StagedNetwork&>(AdNetwork::Instance());
    }
    // Counts 60 frames to a second: Pass(5) runs 300 frames, Pass(0.3f) runs 18.
    void Pass(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) world.RunFrame(World::kStep);
    }
    void Ask() {
        // It appends and does not overwrite, so a second answer would show as "paid paid " and
        // fail ExpectEnd().
        auto note = [this](bool isPaid) { answers += isPaid ? "paid " : "unpaid "; };
        AdsManager::Instance().ShowRewardAds(kPlace, {nullptr, "test", note});
    }
    // It was answered once, and the game is the player's again.
    void ExpectEnd(const char* notice) {
        if (notice)
            Do("until NotifyPopupScene 3\nexpect NotifyPopupScene/text " + LocalizeUtils::GetText(notice));
        // Runs on for three seconds after the outcome, which gives a surplus answer time to arrive
        // and the notice time to leave the map on top.
        Pass(3);
        EXPECT_EQ(std::exchange(answers, ""), notice ? "unpaid " : "paid ");
        EXPECT_FALSE(SSSceneManager::Instance().IsShowLoading());
        EXPECT_TRUE(SSSceneManager::Instance().canKeyBack);
        EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), "WorldMap");
    }
};

// The cases share one player and build on each other, so their order matters. The first pays and
// makes the count 1, three refusals leave it there, the member makes it 2 and the next video 3. At
// 3 both the player and the member are refused, until the new day starts again at 1.
TEST_F(AdsTest, OnlyAVideoThatWasWatchedPaysAndNoneLocksTheGame) {
    struct Member : BeginnerPlayer {
        bool HasMembership() const override { return true; }
    } member;
    struct Case {
        const char* before;
        bool isMember;
        const char* notice;  // none: it pays
        int counted;
    };
    const Case cases[] = {
        {"set ads watch", false, nullptr, 1},
        {"set ads skip", false, "popup/skip_video", 1},
        {"set ads none", false, "popup/no_video", 1},
        {"set ads watch\nset network off", false, "social/connect_internet", 1},
        {"set ads none", true, nullptr, 2},
        {"set ads watch\nset network on", false, nullptr, 3},
        {"set ads watch", false, "popup/max_ads_per_day", 3},
        {"set ads watch", true, "popup/max_ads_per_day", 3},
        {"later 1 d\ngrant ResetNewDay 0 1", false, nullptr, 1},
    };
    Open("WorldMap");
    const PlayerView& player = PlayerView::Current();
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        Do(c.before);
        PlayerView::SetCurrent(c.isMember ? &member : &player);
        // A skip is known only once the video has run, so WhyNoVideo() has no reason to give
        // beforehand. The other notices are known before anything is shown. The string_view makes
        // this compare the text and not the pointers.
        const bool isOffered = !c.notice || c.notice == std::string_view("popup/skip_video");
        EXPECT_EQ(AdsManager::Instance().WhyNoVideo(kPlace),
                  isOffered ? "" : LocalizeUtils::GetText(c.notice));
        Ask();
        // The member's view is in place just for the question and the request; the checks that
        // follow run with the player's own.
        PlayerView::SetCurrent(&player);
        ExpectEnd(c.notice);
        EXPECT_EQ(AdsManager::Data().WatchedToday(kPlace), c.counted);
    }
    // Four cases paid, the first, fifth, sixth and ninth. This count runs on over the new day,
    // while WatchedToday() went back.
    EXPECT_EQ(Preferences::Instance().GetInt("reward_video_count"), 4);
    // Loads the user again to show that today's count was saved and not just held in memory.
    BaseUser::Instance().LoadData();
    EXPECT_EQ(AdsManager::Data().WatchedToday(kPlace), 1);
}

// A reward that comes after Hidden must still pay, a second Rewarded must not pay again, and the
// Hidden after a failed show must not bring another answer.
TEST_F(AdsTest, AShowEndsOnceInWhateverOrderTheNetworkTells) {
    using Event = AdNetwork::Event;
    struct Case {
        std::vector<Event::Kind> told;
        const char* notice;
    };
    const Case cases[] = {
        {{Event::Hidden, Event::Rewarded}, nullptr},
        {{Event::Rewarded, Event::Rewarded, Event::Hidden}, nullptr},
        {{Event::ShowFailed, Event::Hidden}, "popup/no_video"},
    };
    StagedNetwork& network = Stage();
    Open("WorldMap");
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        // Throws away the loads asked for so far, so that the record of this case begins with its
        // own placement.
        network.Asked();
        Ask();
        for (Event::Kind kind : c.told) {
            // The gap puts 18 frames between two events. In the first case the manager must
            // therefore not settle on "unpaid" as soon as it hears Hidden.
            Pass(0.3f);
            network.happened({.kind = kind});
        }
        ExpectEnd(c.notice);
        // The unit "video" right behind the placement is the load of the next video; more may
        // follow it.
        EXPECT_TRUE(network.Asked().starts_with("ColosseumEndGame video"));
    }
    EXPECT_EQ(AdsManager::Data().WatchedToday(kPlace), 2);
}

TEST_F(AdsTest, FormatsWithAUnitAreLoadedAndOneFailureLoadsAllAgain) {
    StagedNetwork& network = Stage();
    AdServiceSettings settings;
    settings.androidMaxApplovinBannerUnitId = "banner";
    settings.androidMaxApplovinRewardedVideoUnitId = "video";
    AdService service;
    service.Start(settings);
    // No interstitial unit was set, so there is no object for that format.
    EXPECT_EQ(service.Interstitial, nullptr);
    // Within 0.9 seconds the service has started but asked for nothing yet; the first loads come
    // in the five seconds after.
    Pass(0.9f);
    EXPECT_TRUE(service.Initialized);
    EXPECT_EQ(network.Asked(), "");
    Pass(5);
    EXPECT_EQ(network.Asked(), "banner video ");

    // Starts with a code other than the expected one, so the check below passes only if the
    // handler ran.
    AdErrorCode heard = AdErrorCode::Unexpected;
    service.Banner->OnLoadFailed += {nullptr, "test", [&](const AdError& error) { heard = error.ErrorCode; }};
    network.happened({.kind = AdNetwork::Event::LoadFailed, .format = AdFormat::Banner, .error = 204});
    // Nothing at 3.9 seconds and both units at 4.1 puts the second wait at about four seconds. The
    // video is loaded again too, although only the banner failed.
    Pass(3.9f);
    EXPECT_EQ(network.Asked(), "") << "each wait is longer than the one before";
    Pass(0.2f);
    EXPECT_EQ(heard, AdErrorCode::NoAdToShow);
    EXPECT_EQ(network.Asked(), "banner video ");
}

TEST_F(AdsTest, WaitsGrowUntilALoadSucceeds) {
    ExponentialCooldown cooldown(3, 2);
    int requests = 0;
    cooldown.OnRequest += {nullptr, "test", [&] { ++requests; }};
    // Asks twice on purpose: two requests during one wait must lead to a single OnRequest. The
    // limit of 600 steps, ten seconds, ends the loop when nothing comes.
    auto wait = [&] {
        cooldown.Request();
        cooldown.Request();
        int steps = 0;
        for (const int before = requests; requests == before && steps < 600; ++steps)
            world.RunFrame(World::kStep);
        // Rounds to the nearest second, so 121 steps give 151 / 60 = 2.
        return (steps + 30) / 60;
    };
    // The wait doubles from 2 to 8 and then stays there; a success brings it back to 2.
    for (int seconds : {2, 4, 8, 8}) EXPECT_EQ(wait(), seconds);
    cooldown.MarkSuccess();
    EXPECT_EQ(wait(), 2);
    cooldown.Cancel();
    wait();
    // Four growing waits and the one after the success make five. The requests made after Cancel()
    // add none.
    EXPECT_EQ(requests, 5);
}

TEST_F(AdsTest, SeveralRewardsComeOnceMoreAndCountWhereTheirModeSays) {
    Open("WorldMap");
    const Money& money = BaseUser::Instance().MoneyData;
    const double rubies = money.Ruby(), topaz = money.Topaz();
    BattleResult result;
    result.IsVictory = true;
    result.MapId = 4;  // a stage with a bonus
    result.ListReward = {BaseItem(0, 7, ItemType::Ruby), BaseItem(0, 30, ItemType::Topaz)};
    // The mode has to be chosen before the popup opens, since it decides that the video counts for
    // ColosseumEndGame.
    ChosenBattle::ChooseMode(GameMode::COLOSSEUM);
    SSSceneManager::Instance().PopUp("RewardPopupScene", result);
    Do("set ads watch\nuntil VideoButtonMulti\nwait 2\ntap VideoButtonMulti\nuntil "
       "not VideoButtonMulti 15\nexpect not RewardGiftPopupScene\nexpect rewards/number 60");
    ChosenBattle::Reset();
    // The popup shows the doubled 60 topaz, yet the money grows by 7 and 30: what is paid here is
    // the second helping alone.
    EXPECT_EQ(money.Ruby(), rubies + 7);
    EXPECT_EQ(money.Topaz(), topaz + 30);
    EXPECT_EQ(AdsManager::Data().WatchedToday(AdsPlacementType::ColosseumEndGame), 1);
}

TEST_F(AdsTest, TheOfferInABattleSaysNoAtOnceAndYesAfterItsVideo) {
    Open("WorldMap");
    Do("set ads watch\ntap Stage1\nuntil SelectHeroScene\ntap StartButton\nuntil StartWave0 20\nwait 4");
    auto note = [this](bool isPaid) { answers += isPaid ? "paid " : "unpaid "; };
    world.FindComponent<GamePlayScene>()->AskForSpeedVideo({nullptr, "test", note});
    Do("wait 1\ntap yes\nwait 1");
    // One request is answered twice here: "unpaid " at once, and "paid " when the player has said
    // yes and the video is over.
    EXPECT_EQ(answers, "unpaid paid ");
    EXPECT_EQ(BaseUser::Instance().AdsData.WatchedToday(AdsPlacementType::SPEED_UP), 1);
    ChosenBattle::Reset();
}

TEST_F(AdsTest, TheOfferWallPaysWhatIsReported) {
    Open("WorldMap");
    const double before = BaseUser::Instance().MoneyData.Topaz();
    // The null, the empty object and the negative number add nothing. The text "12" counts like a
    // number, so 12 + 30 makes the 42 below.
    for (const char* report : {"null", "{}", R"({"credits":-3})", R"({"credits":"12"})", R"({"credits":30})"})
        OfferwallManager::Instance().GiveCredits(Json::parse(report));
    EXPECT_EQ(BaseUser::Instance().MoneyData.Topaz(), before + 42);
}

}  // namespace
