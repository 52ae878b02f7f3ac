/*
 * Plays the world map from the start of the game as a player would and checks what it shows, opens
 * and remembers. A test first puts its rows and switches in place, then boots through Open, drives
 * the game with lines of steps and reads back scenes, records and a string of noted words. A
 * FeatureRow is handed to nothing: while the object lives the map finds it, so the rows are built
 * before the boot. The fixture resets the player, the preferences and the build settings between
 * tests, but not the screen or Log::IsTest, so a test that changes one of these puts it back
 * itself.
 */
#include "home/world_map.h"
#include "framework/popups/popups.h"

#include <gtest/gtest.h>

#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "framework/content/resource_paths.h"
#include "framework/device/diagnostics.h"
#include "framework/events/event_manager.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/scene_manager.h"
#include "home/log_viewer.h"
#include "home/select_hero_modes.h"
#include "home/select_hero_scene.h"
#include "home/settings.h"
#include "home/side_map.h"
#include "home/title_test.h"
#include "player/base_user.h"
#include "progression/heroes/hero_scene.h"
#include "progression/heroes/hero_skills.h"

namespace {

// Adds a notebook to the fixture: callbacks made here write their word into one string, so a
// single comparison proves which of them ran, how often and in what order.
struct WorldMapTest : TitleTest {
    WorldMapScene& Map() { return *world.FindComponent<WorldMapScene>(); }
    // The word is copied into the callback, but the string is reached through this, so a callback
    // may run only while the test object lives. Each call adds the word and a space, which is why
    // the expected texts end with one.
    std::function<void()> Note(std::string word) {
        return [this, word] { heard += word + " "; };
    }
    // The same note for rows whose callbacks are given the map, which it ignores.
    std::function<void(WorldMapScene&)> NoteOnMap(std::string word) {
        return [note = Note(word)](WorldMapScene&) { note(); };
    }
    // Grows through the whole test. Clear it just before the part that counts, or notes from the
    // boot and earlier visits are compared too.
    std::string heard;
};

// One star number holds three difficulties of three stars each. The shown stars follow (star - 1)
// % 3 + 1: 5 gives 2 on the nightmare flag, 7 gives 1 on the challenge flag. A full three leads on
// to the next difficulty, anything less stays at the same one.
TEST_F(WorldMapTest, FlagsTellHowFarAStageIsWonAndLeadToWhatComesNextThere) {
    Open("WorldMap");
    auto& map = *world.FindComponent<WorldMapScene>();
    struct Case {
        int star;
        const char* flag;
        int shownStars;
        DifficultyType next;
        GameMode mode;
    };
    const Case cases[] = {
        {2, "UI/stage_normal", 2, DifficultyType::NORMAL, GameMode::CAMPAIGN},
        {3, "UI/stage_normal_full", 3, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN},
        {5, "UI/stage_nightmare", 2, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN},
        {6, "UI/stage_nightmare_full", 3, DifficultyType::HELL, GameMode::CHALLENGE},
        {7, "UI/stage_challenge", 1, DifficultyType::HELL, GameMode::CHALLENGE},
        {9, "UI/stage_challenge_full", 3, DifficultyType::NORMAL, GameMode::CAMPAIGN},  // played last
    };
    // Raised before use, so the cases land on maps 1 to 6 and the prologue at index 0 is left
    // alone.
    int id = 0;
    for (const Case& c : cases) BaseUser::Instance().ProgressData.GetMap(++id)->star = c.star;
    // The stars were written straight into the records while the map was open, so it has to be
    // told to load them anew before its flags are read.
    map.FollowSettings(PopupAnswer::ReloadWorldMap);

    id = 0;
    for (const Case& c : cases) {
        const ButtonMapUI& button = *map.listBtnMap[static_cast<size_t>(++id)];
        EXPECT_EQ(button.img->sprite->name, c.flag);
        int shown = 0;
        // The three star children are switched on one by one, and each active one adds 1.
        for (int i = 0; i < 3; ++i) shown += button.starsGo->Child(i).IsSelfActive();
        EXPECT_EQ(shown, c.shownStars) << c.flag;
        map.OnClickBtnMap(button);
        EXPECT_EQ(ChosenBattle::selectedMapId, id);
        EXPECT_EQ(ChosenBattle::selectedDifficulty, c.next) << c.flag;
        EXPECT_EQ(ChosenBattle::selectedMode, c.mode) << c.flag;
    }

    // The seventh comes next, the eighth has to wait, and behind the last one in play there is only a notice.
    EXPECT_TRUE(map.listBtnMap[7]->newGo->IsSelfActive());
    // Neither of these two clicks may choose a battle, so the choice is still 6 from the last turn
    // of the loop. Index LimitNumberMap + 1 is the flag behind the last playable map.
    map.OnClickBtnMap(*map.listBtnMap[8]);
    map.OnClickBtnMap(*map.listBtnMap[static_cast<size_t>(BuildSettings::Instance().LimitNumberMap + 1)]);
    EXPECT_EQ(ChosenBattle::selectedMapId, 6);
    map.OnClickBtnMap(*map.listBtnMap[7]);
    EXPECT_EQ(ChosenBattle::selectedMapId, 7);
}

// With tutorials switched on the start leads past the map into a battle, so the test waits for
// GoldLabel instead of WorldMap and finds map 0 chosen.
TEST_F(WorldMapTest, WhoHasNotLearnedTheGameBeginsWithThePrologue) {
    TutorialData::isSwitchedOff = false;
    Open("GoldLabel 20");
    EXPECT_EQ(ChosenBattle::selectedMapId, 0);
}

// Follows one door through its uses: folded behind MoreButton with a dot, refused by its entry
// check, then reached from a battle through its game mode, and at last closed again.
TEST_F(WorldMapTest, ADoorBringsItsButtonAsksBeforeItOpensAndIsTheWayOnForItsMode) {
    const FeatureRow<WorldMapDoor> arena{{
        .place = DoorPlace::Folded,
        .button = "Arena",
        .icon = "UI/colosseum",
        .badge = BadgeType::Quest,
        .scene = "CreditScene",
        .isPopup = true,
        .mode = GameMode::COLOSSEUM,
        .entry =
            [](Action enter) {
                // The door opens only if enter is called. While map 1 has no star the check fails,
                // and the player gets a notice instead of the scene.
                if (WorldMapScene::RequireOnlineAndMapWon(1)) enter();
            },
        .onClosed = NoteOnMap("closed"),
    }};
    // A count above zero puts the dot on the door with this badge type, and also on MoreButton,
    // behind which the door is folded.
    const FeatureRow<WorldMapBadge> badge{{.order = 99, .type = BadgeType::Quest, .count = [] { return 2; }}};
    // Due at any time on purpose: if the map let something open by itself on the way to the door,
    // its word would turn up in the notes.
    const FeatureRow<WorldMapPopup> popup{
        {.kind = PopupKind::WayOn, .isDue = [](WorldMapScene&) { return true; }, .open = NoteOnMap("popup")}};
    Open("WorldMap");
    Do("expect MoreButton/dot\ntap MoreButton\nexpect Arena/dot\ntap Arena\nexpect NotifyPopupScene\nwait "
       "3\nexpect not CreditScene");
    // Meets the condition of the entry check, which refused the door a moment ago.
    BaseUser::Instance().ProgressData.GetMap(1)->star = 1;
    Do("tap Stage0\nuntil StartWave0 20\nwait 4");
    // Drops what was noted before the battle, so that only the way to the door and back is judged.
    heard.clear();
    SSSceneManager::Instance().GoColosseum();
    Do("until CreditScene 20\nwait 1\nback");
    Map().PlayGame(PopupAnswer::Exit);
    Do("wait 1");
    EXPECT_EQ(heard, "closed ") << "nothing opens by itself for one who is passing through";
}

TEST_F(WorldMapTest, TheSideMenuFoldsForWhateverThePlayerDoesBesideIt) {
    Open("WorldMap");
    const Vec2 before = Map().scroll->Offset();
    // A drag beside the menu does two things at once: it folds the menu and still scrolls the map,
    // which the changed offset proves after the wait.
    Do("tap MoreButton\nexpect BookButton\ndrag 800 120 400 120\nexpect not BookButton\nwait 3");
    EXPECT_NE(Map().scroll->Offset(), before);
    Do("tap MoreButton\ntap QuestButton\nexpect QuestScene\nexpect not BookButton\nback\nwait 1");
    // Time alone does not fold the menu: it is still open after 31 seconds, and the next drag
    // closes it.
    Do("tap MoreButton\nwait 31\nexpect BookButton\ndrag 800 120 400 120\nexpect MoreButton");
    // The back key is used up by folding the menu. If it also reached the map, RequirePopupScene
    // would come up.
    Do("wait 1\ntap MoreButton\nback\nexpect MoreButton\nwait 1\nexpect not RequirePopupScene");
}

// A notice lies over the map without taking input: the quest button under it can be tapped, and
// the back key closes the quests and not the notice.
TEST_F(WorldMapTest, ANoticeLetsTouchesAndTheBackKeyThrough) {
    Open("WorldMap");
    Popups::ShowNotifyPopup(std::string(200, 'm'));  // a long one
    Do("wait 0.6\nexpect NotifyPopupScene\ntap QuestButton\nuntil QuestScene\nwait 0.5");
    Do("back\nwait 0.5\nexpect not QuestScene\nexpect NotifyPopupScene\nuntil not NotifyPopupScene");

    Popups::ShowNotifyPopup("Not now.");
    Do("wait 0.1");
    // Comes 0.1 seconds after the first and takes its place instead of queueing behind it: half a
    // second later the new text stands there, and after 2.2 more the notice is gone.
    Popups::ShowNotifyPopup("Tomorrow.");
    Do("wait 0.5\nexpect NotifyPopupScene/text Tomorrow.\nwait 2.2\nexpect not NotifyPopupScene");
}

// The row notes two things: open, when the popup gets its turn, and always, which comes at the end
// of a visit even if nothing was opened.
TEST_F(WorldMapTest, WhatOpensByItselfComesAfterANoticeUnlessHeGoesOn) {
    const FeatureRow<WorldMapPopup> popup{{.kind = PopupKind::WayOn,
                                           .isDue = [](WorldMapScene&) { return true; },
                                           .open = NoteOnMap("popup"),
                                           .always = NoteOnMap("over")}};
    Open("WorldMap");
    Do("wait 2");
    Popups::ShowNotifyPopup(std::string(200, 'm'));
    Do("until NotifyPopupScene");
    // The map had its first visit during the boot and the wait, and the row was due then too, so
    // those notes are thrown away.
    heard.clear();
    Map().PlayGame(PopupAnswer::Exit);  // it looks a second later
    // After 1.3 seconds the look that comes one second later is past, but the notice still stands,
    // so nothing may have been noted yet.
    Do("wait 1.3\nexpect NotifyPopupScene");
    EXPECT_EQ(heard, "");
    Do("until not NotifyPopupScene\nwait 0.5");
    EXPECT_EQ(heard, "popup over ");

    heard.clear();
    Popups::ShowNotifyPopup(std::string(200, 'm'));
    Do("wait 0.6");
    Map().PlayGame(PopupAnswer::Exit);
    // This time he goes to the heroes while the notice is up. The popup loses its turn, yet the
    // always part still runs, and without waiting for the notice to go.
    Do("tap BtnMenuHero\nuntil HeroScene\nwait 1\nexpect NotifyPopupScene");
    EXPECT_EQ(heard, "over ");
}

// Twelve rows, of which numbers 1 and 6 are hidden, so 0, 2, 3, 4, 5, 7, 8, 9, 10 and 11 take the
// places in that order.
TEST_F(WorldMapTest, OffersFillTwoColumnsThenScrollAndCloseUpWhenOneEnds) {
    // A deque does not move its elements when it grows at the end, so what refers to a name or a
    // row stays good. The names are declared first and therefore outlive the rows.
    std::deque<std::string> names;
    std::deque<FeatureRow<WorldMapOffer>> offers;
    // Ten of them show, before those of the game.
    for (int i = 0; i < 12; ++i)
        offers.emplace_back(WorldMapOffer{
            .order = -10 + i,
            .button = names.emplace_back("Offer" + std::to_string(i)),
            .icon = "UI/gift",
            .text = "worldmap/events",
            .state =
                [i] {
                    // Offer 0 has 2 seconds left and ends during the test, the others have 90000.
                    // Even numbers carry a dot: 2 has one, 3 has none.
                    return WorldMapOffer::State{i != 1 && i != 6, i % 2 == 0, i == 0 ? 2 : 90000, i % 3};
                },
            .tap = NoteOnMap(std::to_string(i)),
            .hidesAtEnd = true,
        });
    Open("WorldMap");
    // Taken while offer 0 still holds the first place, to compare with whoever moves up into it.
    const Vec2 first = world.Find("Offer0")->Position();
    Do("expect not Offer1\nexpect Offer2/dot\nexpect not Offer3/dot\nexpect not Offer3/time\ntap "
       "Offer7\nwait 0.1\ndrag 60 480 60 200\nwait 0.5\ntap Offer11\nwait 4\nexpect not Offer0");
    EXPECT_EQ(heard, "7 11 ");
    // With offer 0 gone, 2 moves into the first place. Offers 2, 3, 4 and 5 fill a column of four,
    // so 7, the fifth, stands at the top of the next one, level with the first.
    EXPECT_EQ(world.Find("Offer2")->Position(), first);
    EXPECT_EQ(world.Find("Offer7")->Position().y, first.y);
}

// A flag that scrolls in among the offers is faded out instead of showing through the gaps. The
// odd screen size and margins have to be set before the map opens.
TEST_F(WorldMapTest, NoFlagShowsBetweenTheOffersNorIsTheFirstOneBelowThem) {
    std::deque<FeatureRow<WorldMapOffer>> offers;
    for (int i = 0; i < 8; ++i)
        offers.emplace_back(WorldMapOffer{
            .order = -9, .button = "Offer", .icon = "UI/gift", .text = "worldmap/events", .state = [] {
                return WorldMapOffer::State{.isShown = true};
            }});
    Screen::SetSize({1704, 786});
    Screen::SetMargins(118, 0, 118, 42);  // a long camera hole
    Open("WorldMap");
    // Reads how visible a flag is: 1 in full, 0 not at all. The flag stays in the list either way.
    auto shown = [this](size_t flag) { return Map().listBtnMap[flag]->Object().Get<CanvasGroup>()->alpha; };
    Do("wait 1");
    EXPECT_EQ(shown(0), 1);
    // Moves the map by 180, enough to bring flag 0 among the offers while flag 1 stays clear of
    // them.
    Map().scroll->SetOffset({180, 0});
    Do("wait 0.1");
    EXPECT_EQ(shown(0), 0);
    EXPECT_EQ(shown(1), 1);
    // The screen is shared by the whole program and TearDown does not touch it, so later tests
    // would otherwise run at this size.
    Screen::SetMargins(0, 0, 0, 0);
    Screen::SetSize({1280, 720});
}

// The view grows from 1280 to 1600 at the same height. Near the end of the map this matters most,
// as a wider view has less way left to scroll, and still the offset must not change.
TEST_F(WorldMapTest, TheMapStaysWhereItIsWhenThePhoneIsUnfolded) {
    Open("WorldMap");
    constexpr float kNearItsEnd = 4700;
    Map().scroll->SetOffset({kNearItsEnd, 0});
    Screen::SetSize({1600, 720});
    Do("wait 1");
    EXPECT_EQ(Map().scroll->Offset().x, kNearItsEnd);
    Screen::SetSize({1280, 720});
}

// A visit looks for a tutorial first, then for popups in their order, and opens the first one due.
// The always part is separate from that choice and runs even when its own row was passed over.
TEST_F(WorldMapTest, AVisitOpensOnePopupAtMostAndNoneOverAnotherOrATutorial) {
    auto always = [](WorldMapScene&) { return true; };
    // Read by reference when the row is asked, so the test can make the tutorial due later, with
    // the map already open.
    bool isTutorialDue = false;
    const FeatureRow<WorldMapTutorial> tutorial{
        {.isDue = [&] { return isTutorialDue; }, .begin = Note("tutorial")}};
    // Order -19 comes after the -20 of the row below, although this one is listed first, so its
    // open must not be heard.
    const FeatureRow<WorldMapPopup> second{{.order = -19,
                                            .kind = PopupKind::WayOn,
                                            .isDue = always,
                                            .open = NoteOnMap("second"),
                                            .always = NoteOnMap("always")}};
    const FeatureRow<WorldMapPopup> first{
        {.order = -20, .kind = PopupKind::WayOn, .isDue = always, .open = NoteOnMap("first")}};
    Open("WorldMap");
    // One visit is a trip to the upgrades and back. Notes are cleared while he is away. The extra
    // steps run as soon as he returns, and since they are joined to the next step they must be
    // empty or end with a line break.
    auto visit = [&](const std::string& steps) {
        Do("wait 1\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait 1");
        heard.clear();
        Do("back\n" + steps + "wait 1");
        return heard;
    };
    EXPECT_EQ(visit(""), "first always ");
    // He opens the settings himself before the map has its look, so no popup follows, only the
    // always part.
    EXPECT_EQ(visit("tap SettingsButton\nwait 1\nback\n"), "always ");
    // Held back, the visit does nothing at all: even the always part is silent, unlike in the case
    // before.
    WorldMapScene::holdsPopupsBack = true;
    EXPECT_EQ(visit(""), "");
    WorldMapScene::holdsPopupsBack = false;
    BaseUser::Instance().TutorialData.SkipAllTutorial = false;
    BaseUser::Instance().ProgressData.GetMap(1)->star = 1;
    isTutorialDue = true;
    EXPECT_EQ(visit(""), "tutorial always ");
}

// Checks the order of the show after a win: stars on stage 8 first, then the line runs on, and
// only then stage 9 appears with the arrow.
TEST_F(WorldMapTest, AWinLandsItsStarsThenLightsTheWayAndRaisesTheNextFlagInView) {
    OpenQuietMap();
    Do("wait 1");
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    // Ends at 7, so stage 8 is the next one to win and stage 9 is still unseen.
    for (int stage = 1; stage < 8; ++stage) info.GetMap(stage)->star = 1;
    Do("battle 8\nuntil StartWave0 20\nwait 1");
    // Written while the battle is left running, in place of playing it to its end. The map finds
    // the new star when he comes home.
    info.GetMap(8)->star = 2;
    SSSceneManager::Instance().GoHome();
    Do("until Stage8/arrow 20\nexpect not Stage9\nwait 1\nexpect Stage8/star2\nexpect not Stage8/arrow\n"
       "expect not Stage9");
    // The stars have landed but the line is still on its way, so it has not reached 9. It must be
    // there once stage 9 can be tapped.
    EXPECT_LT(Map().line->open, 9);
    Do("wait 1.6\nexpect Stage9/arrow\ntap Stage9\nuntil SelectHeroScene");  // it can be reached
    EXPECT_EQ(Map().line->open, 9);
}

TEST_F(WorldMapTest, AnOfferLeavesHimTheMomentOfANewFlagAndFollowsNeitherADefeatNorTheLastVictory) {
    // Has a name, under which its rest is kept: after it was shown it stays away for some days, so
    // the test moves the clock on between the fights.
    const FeatureRow<WorldMapPopup> offer{{.order = -20, .name = "an_offer", .open = NoteOnMap("offer")}};
    OpenQuietMap();
    // Goes into a battle, writes its outcome and comes home with the matching result. Zero stars
    // make a defeat, anything above a victory that also unlocks.
    auto fight = [this](int map, int stars) {
        Do("wait 1\nbattle " + std::to_string(map) + "\nuntil StartWave0 20\nwait 1");
        BaseUser::Instance().ProgressData.GetMap(map)->star = stars;
        SSSceneManager::Instance().GoHome(
            BattleResult{.IsVictory = stars > 0, .IsMapUnlocked = stars > 0, .Star = stars, .MapId = map});
        Do("until WorldMap 20");
    };
    fight(1, 0);
    // Let go only now that he is home from the defeat, so that the offer has not been shown before
    // the first check.
    WorldMapScene::holdsPopupsBack = false;
    Do("wait 3");
    EXPECT_EQ(heard, "");
    Do("until not NotifyPopupScene\nexpect UpgradeScene\nback\nwait 1");  // his way on
    EXPECT_EQ(heard, "offer ");

    Do("later 8 d");
    heard.clear();
    fight(1, 2);
    // Stage 2 is new. A second after its arrow the offer is still silent, and 1.5 seconds later it
    // has come.
    Do("until Stage2/arrow 5\nwait 1");
    EXPECT_EQ(heard, "");
    Do("wait 1.5");
    EXPECT_EQ(heard, "offer ");

    Do("later 15 d");  // it rests longer now
    heard.clear();
    fight(1, 2);
    Do("wait 3");
    EXPECT_EQ(heard, "offer ") << "he has won again, if nothing new";

    Do("later 8 d");
    heard.clear();
    fight(BuildSettings::Instance().LimitNumberMap, 2);
    Do("wait 8\nexpect StoryOverScene");  // that the valley is his again
    EXPECT_EQ(heard, "");
}

// After a defeat the way on depends on what he can do: learn a skill, else buy an upgrade, else
// stay on the map. An empty result is no defeat and leads nowhere.
TEST_F(WorldMapTest, WhoGoesOnAfterADefeatComesToWhatMakesHimStronger) {
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    struct Case {
        int level, rubies;
        Data result;
        const char* place;
    };
    const BattleResult defeat;
    // Each call fights map 3 anew and sets level and rubies during the battle, so the decision at
    // home sees exactly these values.
    auto comeHome = [&](int level, int rubies, const Data& result) {
        Do("battle 3\nuntil StartWave0 20\nwait 1");
        user.ProgressData.GetHeroItem(0)->level = level;  // each brings a point to learn with
        user.MoneyData.SetRuby(rubies);
        SSSceneManager::Instance().GoHome(result);
        Do("until WorldMap 20\nwait 3\nuntil not NotifyPopupScene");  // the words that say why
    };
    for (const Case& c : {Case{3, 9999, defeat, "HeroScene"}, Case{1, 9999, defeat, "UpgradeScene"},
                          Case{1, 0, defeat, "WorldMap"}, Case{3, 9999, {}, "WorldMap"}}) {
        comeHome(c.level, c.rubies, c.result);
        EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), c.place);
        // Found only where the hero scene is open, so in the other cases this check is skipped. An
        // empty reason means that the train button is not barred.
        if (const auto* skills = world.FindComponent<ContentSkillHero>()) {
            EXPECT_EQ(ButtonLook::Of(*skills->btnTrain).whyNot, "") << "it shows what he can learn now";
        }
        SSSceneManager::Instance().BackToScreen();
        Do("wait 1");
        // From a place that makes him stronger the way back leads to the choice of heroes for his
        // battle. Who was left on the map has nothing to go back from.
        const bool hasGrown = std::string_view(c.place) != "WorldMap";
        EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), hasGrown ? "SelectHeroScene" : "WorldMap")
            << "his battle waits for him";
    }
    user.ProgressData.GetMap(2)->star = 1;
    // Level 3 alone would again lead to the skills of hero 0, but 400 rubies are enough for Gale,
    // and filling the empty place goes first.
    comeHome(3, 400, defeat);
    EXPECT_EQ(world.FindComponent<HeroScene>()->HeroId(), static_cast<int>(HeroType::Gale))
        << "he has an empty place in his team, and can pay for him";
    SSSceneManager::Instance().BackToScreen();
    // Now hero 2 has points while hero 0 is back at level 1 and there are no rubies, so the search
    // must pass over the first hero and stop at the second.
    user.ProgressData.GetHeroItem(2)->level = 3;
    comeHome(1, 0, defeat);
    EXPECT_EQ(world.FindComponent<HeroScene>()->HeroId(), 2) << "the first one has nothing left to learn";
}

// The steps are listed as play, read, loading but must run as loading, read, play: the moment
// decides, not the order of listing.
TEST_F(WorldMapTest, TheStartRunsWhatFeaturesHaveListedAndShowsTheLogToWhoUnlockedIt) {
    const FeatureRow<StartStep> canPlay{{.moment = StartMoment::CanPlay, .run = Note("play")}};
    // Notes early instead of read if it runs before the player's data is there, so a wrong moment
    // shows in the final text.
    const FeatureRow<StartStep> read{{.moment = StartMoment::DataRead, .run = [this] {
                                          heard += BaseUser::Instance().IsDataLoaded() ? "read " : "early ";
                                      }}};
    const FeatureRow<StartStep> loading{{.moment = StartMoment::Loading, .run = Note("loading")}};
    // Has to be set before the boot, as the log button is there from the start for whoever has
    // unlocked it.
    Preferences::Instance().SetInt(PlayerPrefsConstants::UNLOCK_LOG_INIT, 1);
    const bool wasTest = Log::IsTest;
    Open("WorldMap");
    EXPECT_EQ(heard, "loading read play ");
    Log::Info("a line");
    Do("tap LogButton");
    EXPECT_EQ(world.FindComponent<LogViewer>()->list->VisibleCell(0)->Get<Label>()->text, "a line");
    Log::IsTest = wasTest;
}

TEST_F(WorldMapTest, APromisedPlaceComesIntoViewAndSaysThatItIsToCome) {
    Open("WorldMap");
    std::vector<std::string> faults;
    // The place is built from text: the marks with # tie the button's image, shade and glow to
    // objects by name. A wrong name or tag would be listed in faults, so these must be empty
    // before the model is used.
    const auto model =
        ReadSceneText("place.xml", R"(<Object name="place" active="false" rect="center 0 0 90 90">
        <Image sprite="UI/card"/><Button/><SideMapBtnUI img="#place" shade="#shield" effectImg="#glow"/>
        <Object name="shield"><Image/></Object><Object name="glow" active="false"><Image/></Object></Object>)",
                      faults);
    ASSERT_EQ(faults, std::vector<std::string>());
    auto* place = model->Instantiate(*world.Root().FindByName("QuestButton")->Parent()).Get<SideMapBtnUI>();
    // Replaces the map's own list, so the routine started next has just this one place to show.
    Map().sideMapBtn = {place};
    Map().Start(Map().IEScrollSideMap({&Map(), "shown", Note("shown")}));
    // The place begins inactive and the test never switches it on, so a visible glow proves that
    // the routine did. Once the glow is over a tap brings a notice.
    Do("until place/glow 5\nuntil not place/glow 3\nwait 0.1\ntap place\nexpect NotifyPopupScene");
    EXPECT_EQ(heard, "shown ");
    EXPECT_EQ(place->shade->color.a, 0);
}

TEST_F(WorldMapTest, ALogThatIsGivenShowsAtOnce) {
    const bool wasTest = Log::IsTest;
    Open("WorldMap");
    // The button comes with the gift itself, without a new start or a reload of the map.
    Do("expect not LogButton\ngrant UnlockLog 0 1\nexpect LogButton");
    EXPECT_TRUE(world.FindComponent<FPS>());
    Log::IsTest = wasTest;
}

TEST_F(WorldMapTest, AQualityButtonSetsItsLevel) {
    Open("WorldMap");
    auto& button = world.Create("button").Add<SettingButton>();
    // Low sets 0 and High sets 2. MoreGame is no quality button, so the level must stay at the 2
    // of the turn before.
    for (auto [type, level] : {std::pair{TypeBtnSetting::Quality_Low, 0},
                               {TypeBtnSetting::Quality_High, 2},
                               {TypeBtnSetting::MoreGame, 2}}) {
        button.type = type;
        button.OnClickBtn();
        EXPECT_EQ(BaseUser::Instance().SettingData.QualityLevel(), level);
    }
    Do("wait 0.1");  // and no error
}

TEST_F(WorldMapTest, TheWayIntoABattleShowsItsModeAndCountsTheTeam) {
    Open("WorldMap");
    // Notes hero and quest type together, so the final text shows that both heroes are counted
    // once, in the order of their slots, for the campaign.
    const Callback<int, QUEST_TYPE> count{nullptr, "count", [this](int hero, QUEST_TYPE type) {
                                              heard += std::to_string(hero) + ToText(type) + " ";
                                          }};
    EventManager::HeroEnteredBattle += count;
    // The battle and its team are set before the scene opens, since its picture and its slots are
    // taken from them.
    ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, 3, 0);
    BaseUser::Instance().SettingData.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT0, 0);
    BaseUser::Instance().SettingData.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT1, 2);
    HeroChoiceData choice;
    choice.callback = [](PopupAnswer) { GamePlayUtils::PlayGame(false); };
    SSSceneManager::Instance().PopUp("SelectHeroScene", choice);
    Do("until SelectHeroScene/title\nwait 0.5\nexpect not SelectHeroScene/star_0");
    EXPECT_EQ(world.FindComponent<SelectHeroScene>()->imgMap->sprite, Sprite::Find(PathUtils::MapIcon(3)));
    Do("expect goals_tab\ntap StartButton\nuntil GoldLabel\nwait 1");
    // Taken off again before the test ends, because the callback writes into this test object and
    // the event is shared.
    EventManager::HeroEnteredBattle -= count;
    EXPECT_EQ(heard, "0USE_HERO_CAMPAIGN 2USE_HERO_CAMPAIGN ");
    EXPECT_TRUE(SelectHeroScene::HasTakenTeam());
    EventManager::PlayerRestored();
    EXPECT_FALSE(SelectHeroScene::HasTakenTeam());
}

TEST_F(WorldMapTest, AFreePlaceTakesWhomHeHasAndThenLeadsToWhoCostsLeast) {
    Open("WorldMap");
    BaseUser::Instance().SettingData.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT0, 2);
    // Place 1 is filled from the heroes he owns. For place 2 nobody is left, so a question comes
    // up, and yes leads to Gale's page.
    Do("popup SelectHeroScene\nwait 0.5\ntap place_1\nwait 0.5\nexpect HeroSlot1\ntap place_2\nwait 0.5\n"
       "tap yes\nuntil HeroScene\nwait 0.5");
    EXPECT_EQ(world.FindComponent<HeroScene>()->HeroId(), static_cast<int>(HeroType::Gale));
}

// A mode without a team of its own borrows the campaign's, cut down to what the map's rule allows,
// and a refused start must not lose it.
TEST_F(WorldMapTest, WhoIsNewToAModeFindsHisTeamThereAndKeepsItWithoutEnergy) {
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    // Six stars are a full nightmare, which opens the challenge on maps 4 and 5.
    for (int map : {4, 5}) user.ProgressData.GetMap(map)->star = 6;
    const std::vector<int> heroes = {0, 2, 3};
    for (int slot = 0; slot < 3; ++slot) {
        user.ProgressData.GetHeroItem(heroes[static_cast<size_t>(slot)])->SetUnlock(true);
        user.SettingData.SetSlotHeroId(GameMode::CAMPAIGN, static_cast<SlotType>(slot),
                                       heroes[static_cast<size_t>(slot)]);
    }
    ChosenBattle::Choose(GameMode::CHALLENGE, DifficultyType::HELL, 4, 0);
    Do("popup SelectHeroScene\nwait 0.5\nexpect HeroSlot2\nback\nwait 0.5");
    ChosenBattle::ChooseMap(5, 0);  // its rule wants two at most
    Do("popup SelectHeroScene\nwait 0.5\nexpect HeroSlot1\nexpect not HeroSlot2");
    Do("tap Difficulty1\nexpect HeroSlot2\ntap Difficulty2\nexpect not HeroSlot2");  // each has its own team
    user.SettingData.SetSlotHeroId(GameMode::CHALLENGE, SlotType::SLOT0, 3);
    ChosenBattle::Choose(GameMode::CHALLENGE, DifficultyType::HELL, 4, 0);
    Do("back\nwait 0.5\npopup SelectHeroScene\nwait 0.5\nexpect HeroSlot2\ntap HeroSlot2\ntap Difficulty1\n"
       "wait 0.2\nexpect not HeroSlot2\nback\nwait 0.5");  // this one he has changed himself
    ChosenBattle::Choose(GameMode::CHALLENGE, DifficultyType::HELL, 5, 0);
    Do("popup SelectHeroScene\nwait 0.5");

    // Adding the negative of what he has brings the energy to exactly zero, so the start asks a
    // question. After no, the team is still in its places.
    user.EnergyUserData.AddEnergy(EnergyType::CAMPAIGN, -user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN));
    Do("tap StartButton\nuntil RequirePopupScene\nwait 0.5\ntap no\nwait 0.5\nexpect HeroSlot1");
}

TEST_F(WorldMapTest, ANewHeroJoinsTheTeamAndAFreePlaceTakesTheNextOne) {
    Open("WorldMap");
    // The number 1 is hero 4's level and tells him from hero 5, who comes with a higher one. The
    // emptied place takes 4 again, and the slots checked below confirm it.
    Do("grant Hero 4 1\ngrant HeroLevel20 5 1\ntap Stage1\nuntil SelectHeroScene/title\nwait 0.5\n"
       "expect HeroSlot2/number 1\n"
       "tap HeroSlot2\nwait 0.5\nexpect not HeroSlot2\ntap place_2\nexpect HeroSlot2/number 1");
    EXPECT_EQ(BaseUser::Instance().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN), std::vector({0, 2, 4}));
}

// A new hero takes the first free slot of the teams that already have somebody: with hero 2 in
// slot 1 he goes before him, with hero 2 in slot 0 behind him. A mode without a team stays empty.
TEST_F(WorldMapTest, ANewHeroJoinsWhoHasFoughtElsewhere) {
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    user.SettingData.SetSlotHeroId(GameMode::DAILY_DUNGEON_TOPAZ, SlotType::SLOT1, 2);
    user.ColosseumUserData.HeroesBySlot[0] = 2;
    Do("grant Hero 4 1");
    EXPECT_EQ(user.SettingData.GetAllSlotHeroId(GameMode::DAILY_DUNGEON_TOPAZ), std::vector({4, 2}));
    EXPECT_EQ(user.ColosseumUserData.HeroesInTeam(), std::vector({2, 4}));
    EXPECT_TRUE(user.SettingData.GetAllSlotHeroId(GameMode::TOURNAMENT).empty())
        << "alone he would keep the campaign's team away";
}

}  // namespace
