// From the start of a battle to its result: dice, modes, what is saved and what is shown.
#include <gtest/gtest.h>

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/expected_player.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/game_play_scene.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/challenge_rules.h"
#include "battle/ui/pause_popup.h"
#include "battle/ui/result_popup.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/unit_info.h"
#include "battle/visuals/selection_and_pay.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/data_utils.h"
#include "data/records/maps.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/storage/preferences.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/common_popups.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

namespace {

// One run of the program, by a new player.
struct Session {
    // The order of these members matters. The scenes live in the world, and the listener writes to
    // the errors, so each must come after what it uses.
    World world;
    SSSceneManager& scenes = world.Create("scenes").Add<SSSceneManager>();
    std::string errors;
    // The listener that was there before is kept, as the destructor has to put it back. The new
    // one holds a pointer to this session and must not outlive it.
    decltype(Log::listener) listener = std::exchange(Log::listener, [this](Log::Level level, auto line) {
        if (level == Log::Level::Error) errors += line;
    });

    // The saved player is forgotten and the preferences closed before loading, so nothing from an
    // earlier test remains. Map 3 and hero 0 are what a test gets unless it chooses otherwise.
    Session() {
        DataStorage::Instance().LoadData();
        BaseUser::Forget();
        Preferences::Close();
        BaseUser::Instance().LoadData();
        Choose(GameMode::CAMPAIGN, 3);
        ChosenBattle::ChooseHeroes({0});
        Run(1);
    }
    // This runs before the members are destroyed. The listener goes first, so that nothing logged
    // later writes to the errors of a dying session, and then the next test finds the usual choice
    // and a new player.
    ~Session() {
        Log::listener = listener;
        Choose(GameMode::CAMPAIGN, 3);
        BaseUser::Forget();
        Preferences::Close();
        BaseUser::Instance().LoadData();
    }
    static void Choose(GameMode mode, int map) { ChosenBattle::Choose(mode, DifficultyType::NORMAL, map, 0); }
    // Sixty steps make a second, so Run(3) advances the world by 180 frames.
    void Run(float seconds) {
        for (int i = 0; i < seconds * 60; ++i) world.RunFrame(World::kStep);
    }
    GameController& Open() {
        GamePlayUtils::PlayGame(false);
        Run(3);
        // An exception instead of an expectation, because the callers use the controller at once.
        // The logged errors go with it, since they usually say why the battle failed to load.
        if (!GameController::Instance()) throw std::runtime_error("the battle does not begin: " + errors);
        return *GameController::Instance();
    }
    template <class T>
    T& Show(const char* scene, const BattleResult& result) {
        scenes.PopUp(scene, result);
        Run(3);
        // The cast to a reference throws if the scene has a controller of another type, so a
        // caller never gets a null popup.
        return dynamic_cast<T&>(*scenes.GetController(scene));
    }
};

TEST(BattleFlow, TwoBattlesOfARunDifferAndTheSameSeedGivesTheSameTwo) {
    auto dice = [](uint64_t seed) {
        // The seed must be in place before the session exists, as the battle's dice are drawn from
        // it. The old one is put back before returning.
        const uint64_t before = std::exchange(App::seed, seed);
        Session session;
        session.Open();
        // One number from the dice of each battle stands for its whole course: one drawn in the
        // first battle, one after the replay.
        const uint32_t first = battleDice.Next();
        EXPECT_TRUE(GamePlayUtils::Replay(nullptr, false));
        session.Run(6);
        EXPECT_TRUE(GameController::Instance()->isReady);
        App::seed = before;
        return std::pair(first, battleDice.Next());
    };
    const auto run = dice(7);
    EXPECT_NE(run.first, run.second);
    // The pair as a whole must repeat. A replay that took its dice from anything but the seed
    // would change the second number.
    EXPECT_EQ(dice(7), run);
    EXPECT_NE(dice(8).second, run.second);
}

TEST(BattleFlow, QuestsCountABattleAndEachReplayOfIt) {
    Session session;
    std::string heard;
    // Both callbacks write to a local string, so they are taken off again at the end of the test.
    const Action battle{nullptr, "battle", [&heard] { heard += "battle "; }};
    const Callback<int, QUEST_TYPE> hero{nullptr, "hero",
                                         [&heard](int id, QUEST_TYPE) { heard += std::to_string(id) + " "; }};
    EventManager::CampaignMapStarted += battle;
    EventManager::HeroEnteredBattle += hero;
    session.Open();
    // The hero with id 0 is announced before the battle, and once only.
    EXPECT_EQ(heard, "0 battle ");
    EXPECT_TRUE(GamePlayUtils::Replay(nullptr, false));
    session.Run(6);
    EXPECT_EQ(heard, "0 battle 0 battle ");
    EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    // Adding the negative of what he has leaves exactly nothing, so the second replay cannot be
    // paid.
    energy.AddEnergy(EnergyType::CAMPAIGN, -energy.GetEnergy(EnergyType::CAMPAIGN));
    EXPECT_FALSE(GamePlayUtils::Replay(nullptr, false));
    BattleResult result;
    // Saving after the refused replay must not announce a battle or a hero again either.
    BattleMode::Current().Save(result);
    EXPECT_EQ(heard, "0 battle 0 battle ") << "a replay that he cannot pay changes nothing";
    EventManager::CampaignMapStarted -= battle;
    EventManager::HeroEnteredBattle -= hero;
}

TEST(BattleFlow, ALentHeroComesAgainUntilTheMapIsWon) {
    Session session;
    Session::Choose(GameMode::CAMPAIGN, 1);
    BattleMode& mode = BattleMode::Current();
    // Exactly one, so lending him again for a replay must not list him twice.
    auto isThere = [] {
        return std::ranges::count(ChosenBattle::selectedHeroes, static_cast<int>(HeroType::Zivado)) == 1;
    };
    EXPECT_TRUE(mode.Begin());
    EXPECT_TRUE(isThere());
    EXPECT_TRUE(mode.BeginAgain());
    EXPECT_TRUE(isThere());
    // One star counts as having won the map, after which the loan is not renewed.
    BaseUser::Instance().ProgressData.GetMap(1)->star = 1;
    EXPECT_TRUE(mode.BeginAgain());
    EXPECT_FALSE(isThere());

    Session::Choose(GameMode::CAMPAIGN, 2);
    EXPECT_TRUE(mode.Begin());
    // The heroes that the first battle brings must stay the same when it begins again, even though
    // another map was begun just before.
    Session::Choose(GameMode::CAMPAIGN, 0);
    EXPECT_TRUE(mode.Begin());
    const std::vector<int> heroes = ChosenBattle::selectedHeroes;
    EXPECT_TRUE(mode.BeginAgain());
    EXPECT_EQ(ChosenBattle::selectedHeroes, heroes) << "nobody leaves the first battle";
}

TEST(BattleFlow, AMapThatLacksAnEnemyDoesNotBeginAndCostsNothing) {
    Session session;
    BaseUser::Instance().TutorialData.SkipAll();  // else he begins the prologue at home
    EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    // Whatever has regained with time is credited first, so it cannot be mistaken for a change
    // made by the failed start.
    energy.GiveRegainedEnergy();
    const int before = energy.GetEnergy(EnergyType::CAMPAIGN);
    // The callback runs when the map has been read and adds one enemy of a kind that has no model,
    // which the check before the battle has to find.
    EventManager::MapRead +=
        {&session.scenes, "stranger", [] { GamePlay::BattleState::Instance().enemyCounts[777] = 1; }};
    GamePlayUtils::PlayGame(false);
    session.Run(5);
    // The message has to name the missing id, and the battle scene must never have been opened, so
    // nothing has been paid.
    EXPECT_NE(session.errors.find("needs enemy 777"), std::string::npos) << session.errors;
    EXPECT_FALSE(session.scenes.IsSceneInAnyStack("GamePlay"));
    EXPECT_EQ(energy.GetEnergy(EnergyType::CAMPAIGN), before);
}

TEST(BattleFlow, AHeldVictoryIsSavedAtOnceAndShownEvenIfItsSceneNeverEnds) {
    Session session;
    GameController& game = session.Open();
    // Nobody in this test ends the hold, as if the scene that holds the victory had broken.
    game.isVictoryHeld = true;
    game.EndBattle(true);
    session.Run(1);
    // One second after the end the stars are already saved for map 3, so closing the program
    // during the scene loses nothing.
    EXPECT_EQ(BaseUser::Instance().ProgressData.GetMap(3)->star, 3);
    session.Run(15);
    // At 16 seconds the hold is still respected. By 41 it must have been given up, and the result
    // appears by itself.
    EXPECT_FALSE(session.scenes.IsSceneInAnyStack("RewardPopupScene"));
    session.Run(25);
    EXPECT_TRUE(session.scenes.IsSceneInAnyStack("RewardPopupScene"));
}

TEST(BattleFlow, NobodyLeavesBetweenTheEndAndTheResult) {
    Session session;
    session.Open().EndBattle(true);
    session.Run(1);
    // The click falls into the gap after the battle has ended and before its result is shown. It
    // must be ignored, or a player could leave with the victory half settled.
    GamePlayScene::Instance()->OnClickPause();
    session.Run(4);
    EXPECT_FALSE(session.scenes.IsSceneInAnyStack("PausePopupScene"));
    EXPECT_TRUE(session.scenes.IsSceneInAnyStack("RewardPopupScene"));
}

TEST(BattleFlow, ABattleWithoutALoadingScreenHearsTheBackKey) {
    Session session;
    session.Open();
    EXPECT_TRUE(GamePlayScene::Instance()->TakesBackKey);
}

TEST(BattleFlow, WhoHasWonTheFirstMapCanPauseThere) {
    // Each round has its own session, and the star is set before the battle opens, because that is
    // when the button is shown or hidden. With 0 stars it is hidden, with 1 it is there.
    for (const int stars : {0, 1}) {
        Session session;
        Session::Choose(GameMode::CAMPAIGN, 1);
        BaseUser::Instance().ProgressData.GetMap(1)->star = stars;
        EXPECT_EQ(session.Open().managerUI->btnPause->IsActive(), stars > 0);
    }
}

TEST(BattleFlow, AShakeLeavesTheMapUnderAFingerThatDragsIt) {
    Session session;
    session.Open();
    CameraController& camera = *CameraController::Instance();
    camera.SetState(CAMERA_STATE::MOVE);
    camera.Shake(1, {0, 0.4f}, 10, 0);
    session.Run(0.1f);
    // The finger moves the map while the shake is still running. When the shake ends it must not
    // return the camera to where it began, or the drag would be undone.
    camera.SetPosition({0, 1});
    session.Run(2);
    EXPECT_FLOAT_EQ(camera.Position().y, 1);
}

TEST(BattleFlow, AHeroWhoReachesTheHighestLevelIsShownBeforeTheResult) {
    Session session;
    const int highest = BuildSettings::Instance().LimitMaxLevelHero;
    // The saved level is one below the highest and the hero on the field gets the highest, so this
    // battle is the one that crosses the limit.
    BaseUser::Instance().ProgressData.GetHeroItem(0)->level = highest - 1;
    GameController& game = session.Open();
    HeroSpawner::Instance()->HeroOnField(0)->level = highest;
    game.EndBattle(true);
    session.Run(8);
    EXPECT_EQ(session.scenes.GetCurrentScreen(), "HeroLevelUpScene");
    // Closing the hero's scene must lead on to the result, which has waited behind it.
    session.scenes.Close();
    session.Run(2);
    EXPECT_EQ(session.scenes.GetCurrentScreen(), "RewardPopupScene");
    EXPECT_EQ(session.errors, "");
}

TEST(BattleFlow, TheRowsOfATrialAreWavesOfTheirOwnThatNobodyCounts) {
    Session session;
    Session::Choose(GameMode::TRIALOFGODS, 0);
    MapTable table = BattleMode::Current().ReadTable(0).value();
    // The first row is doubled so that the table has more than one, and each row must become a
    // wave of its own.
    table.waves.push_back(table.waves.front());
    GamePlay::BattleState::Reset();
    GamePlay::BattleState& data = GamePlay::BattleState::Instance();
    data.SetMap(table);
    ASSERT_EQ(data.enemyWaves.size(), table.waves.size());
    // The waves of a trial have ids from 1000 on, and neither the total nor the list of kinds
    // knows about them.
    EXPECT_GE(data.GetListEnemyStartInfoByWave(0)->front().id, 1000);
    EXPECT_EQ(data.TotalWave, 0);
    EXPECT_TRUE(data.EnemyKinds().empty());
    // The state is shared by the whole program, so the trial's map must not be left in it for the
    // next test.
    GamePlay::BattleState::Reset();
}

TEST(BattleFlow, AReplayTakesWhatItsButtonSays) {
    Session session;
    BaseUser& user = BaseUser::Instance();
    // Enough for all three replays, so a refusal could only come from the mode itself.
    user.EnergyUserData.AddEnergy(EnergyType::CAMPAIGN, 100);
    for (auto [mode, difficulty] : {std::pair{GameMode::CAMPAIGN, DifficultyType::NORMAL},
                                    std::pair{GameMode::CAMPAIGN, DifficultyType::NIGHTMARE},
                                    std::pair{GameMode::CHALLENGE, DifficultyType::HELL}}) {
        ChosenBattle::Choose(mode, difficulty, 5, 0);
        // The price is asked for as the button asks, before beginning again, and the energy must
        // fall by just that amount. A nightmare or challenge that showed one price and took
        // another would fail here.
        const BaseItem price = BattleMode::Current().ChosenPrice(true).value().item;
        const int before = user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN);
        EXPECT_TRUE(BattleMode::Current().BeginAgain());
        EXPECT_EQ(user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN), before - price.quantity);
    }
    Session::Choose(GameMode::CAMPAIGN, 0);
    EXPECT_FALSE(BattleMode::Current().ChosenPrice(true)) << "the first battle is free";
}

TEST(BattleFlow, TheGoalsOfEachChallengeAreWorthItsThreeStars) {
    Session session;
    // Every map of the campaign is checked, so a new challenge whose goals add up to more or less
    // than three is caught.
    for (int map = 1; map <= ConfigStatics::MAX_NUMBER_MAP_CAMPAIGN; ++map) {
        int stars = 0;
        for (const ChallengeGoal& goal : GetChallengeGoals(map)) stars += goal.stars;
        EXPECT_EQ(stars, 3) << map;
    }
}

TEST(BattleFlow, AChallengeCountsWhatItAllowsOnlySoOften) {
    Session session;
    auto& service = BattleTally::Instance();
    // Five different numbers, so a rule that reads the wrong counter shows a wrong one.
    service.barracksBuilt = 1, service.archersBuilt = 2, service.golemsBuilt = 3, service.magesBuilt = 4,
    service.PowerUp = 5;
    using Type = ChallengeConditionType;
    // The rules on heroes and the empty rule have nothing to count during a battle, so they give
    // no text instead of a count such as 0/9.
    for (const auto& [type, count] : {std::pair(Type::BARRACK, "1/9"),
                                      {Type::ARCHER, "2/9"},
                                      {Type::GOLEM, "3/9"},
                                      {Type::MAGE, "4/9"},
                                      {Type::POWER_UP, "5/9"},
                                      {Type::HERO_USE, ""},
                                      {Type::NONE, ""}})
        EXPECT_EQ(ChallengeCountOf({type, 9}), count);
}

TEST(BattleFlow, TheMineIsPaidForAndPaysOnlyWhenItIsWon) {
    Session session;
    Session::Choose(GameMode::DAILY_DUNGEON_TOPAZ, 0);
    const BaseItem price = BattleMode::Current().ChosenPrice(true).value().item;
    BaseUser& user = BaseUser::Instance();
    while (user.MoneyData.CanPay(price)) RewardUtils::PayPrice(price, false, "test");
    // He has spent until he can no longer afford one visit, so a replay is refused.
    EXPECT_FALSE(BattleMode::Current().RequireReplay());
    // He gets back the price of exactly one visit, which makes the last check of this test
    // meaningful.
    RewardUtils::GiveGifts(price, false, "test");
    // Measured after the gift, so the difference is only what the results pay: nothing for the
    // defeat, the mine's reward for the victory.
    const double topaz = user.MoneyData.Topaz();
    BattleResult result;
    GamePlayUtils::SaveResult(result);
    EXPECT_EQ(user.MoneyData.Topaz(), topaz);
    EXPECT_TRUE(BattleMode::Current().BeginAgain());
    result.IsVictory = true;
    GamePlayUtils::SaveResult(result);
    EXPECT_EQ(user.MoneyData.Topaz() - topaz,
              Settings<BattleSettings>().GetDailyDungeonTopazReward(DifficultyType::NORMAL).quantity);
    // Whatever was left before was less than one price, so this proves that beginning again has
    // taken what was given.
    EXPECT_FALSE(user.MoneyData.CanPay(price));
}

TEST(BattleFlow, OnlyAllStarsOpenAHarderMineAndNoneClosesAgain) {
    using enum DifficultyType;
    Session session;
    struct Case {
        DifficultyType difficulty;
        bool isVictory;
        int star, open;
    };
    // Stars are counted on through the difficulties: three complete the normal mine and six the
    // nightmare one. A defeat with 3 opens nothing, 5 is one short, and the later normal victory
    // with 3 must leave 2 open instead of setting it back to 1.
    for (const Case& battle : {Case{NORMAL, false, 3, 0}, Case{NORMAL, true, 2, 0}, Case{NORMAL, true, 3, 1},
                               Case{NIGHTMARE, true, 5, 1}, Case{NIGHTMARE, true, 6, 2},
                               Case{NORMAL, true, 3, 2}, Case{HELL, true, 9, 2}}) {
        ChosenBattle::Choose(GameMode::DAILY_DUNGEON_TOPAZ, battle.difficulty, 0, 0);
        BattleResult result;
        result.IsVictory = battle.isVictory;
        result.Star = battle.star;
        // Nothing is reset between the cases, so each one starts from what the earlier ones have
        // opened.
        GamePlayUtils::SaveResult(result);
        EXPECT_EQ(BaseUser::Instance().Daily.DailyDungeon.dungeonDifficultyUnlocked, battle.open)
            << battle.star;
    }
}

TEST(BattleFlow, OnlyLeavingLeadsToAModesOwnPlace) {
    using enum PopupAnswer;
    Session session;
    for (auto [mode, place] :
         {std::pair{GameMode::COLOSSEUM, Colosseum}, std::pair{GameMode::HERO_TRIAL, RewardTrialHero}}) {
        // Leaving and continuing both lead to the mode's own screen, but the wish to play again
        // must pass through unchanged.
        EXPECT_EQ(BattleMode::Of(mode).Answer(Quit), place);
        EXPECT_EQ(BattleMode::Of(mode).Answer(Continue), place);
        EXPECT_EQ(BattleMode::Of(mode).Answer(Replay), Replay);
    }
    Session::Choose(GameMode::HERO_TRIAL, 5);
    EXPECT_TRUE(GamePlayUtils::Replay(nullptr, false));
    EXPECT_EQ(session.errors, "") << "a trial costs no item";
    EXPECT_FLOAT_EQ(GamePlayUtils::PriceOfBuyBack(1, 2, 0.507f), 150.7f);
}

TEST(BattleFlow, TheResultShowsTheStarsOfItsDifficultyAndNoEmptyReward) {
    Session session;
    session.Open();
    BattleResult result;
    result.IsVictory = true;
    // Eight are the six of the two easier difficulties and two of the third. So two stars are lit
    // in the violet of that difficulty and the last one stays dark.
    result.Star = 8;
    auto& popup = session.Show<RewardPopupScene>("RewardPopupScene", result);
    EXPECT_TRUE(popup.stars[1]->IsActive());
    EXPECT_FALSE(popup.stars[2]->IsActive());
    EXPECT_EQ(popup.stars[1]->sprite, Sprite::Find("UI/star_won_violet"));
    // The result holds no reward at all, so the line for gems is hidden instead of showing a zero.
    EXPECT_FALSE(popup.lbGem->IsActive());
    EXPECT_EQ(session.errors, "");
}

TEST(BattleFlow, ADefeatNamesWhoTookMostLivesAndWhatHelpsAgainstHim) {
    Session session;
    session.Open();
    EventManager::OnEnemyGotThrough(EnemySpawner::Instance()->TakeEnemy(1));
    // Far more of them than there are lives, so the count must stop at what was left to take.
    // Enemy 1 came first and took one of twenty, so enemy 4 is charged with 19 and not 25.
    for (int i = 0; i < 25; ++i) EventManager::OnEnemyGotThrough(EnemySpawner::Instance()->TakeEnemy(4));
    auto& popup = session.Show<RewardPopupScene>("RewardPopupScene", BattleResult());
    EXPECT_EQ(popup.culpritName->Text(), LocalizeUtils::GetEnemyName(4));
    EXPECT_EQ(popup.livesTaken->Text(), "-19") << "of twenty";
    EXPECT_EQ(popup.advice->text, "gameplay/advice_god");
    // Those who got through are ranked by the lives they took, so enemy 1 comes second. The third
    // place has nobody and is hidden.
    EXPECT_EQ(popup.winningGuests[1]->sprite, Sprite::Find(PathUtils::GuideEnemyIcon(1)));
    EXPECT_FALSE(popup.winningGuests[2]->IsActive());
    EXPECT_EQ(session.errors, "");
}

TEST(BattleFlow, AVictoryAsksForNothingOnceHeHasTouchedAButtonOfTheResult) {
    for (const bool wantsVideo : {false, true}) {
        Session session;
        session.Open();
        // The counter is local to this round, so its callback is removed before the round ends.
        int asked = 0;
        const Action question{nullptr, "question", [&asked] { ++asked; }};
        ResultPopup::celebrated += question;
        BattleResult result;
        result.IsVictory = true;
        auto& popup = session.Show<RewardPopupScene>("RewardPopupScene", result);
        // The popup has been open for three seconds by now and has not asked yet. A click at this
        // point must cancel the question that would otherwise come within the next three.
        if (wantsVideo) popup.OnClickRewardVideoBtn();
        session.Run(3);
        ResultPopup::celebrated -= question;
        EXPECT_EQ(asked, wantsVideo ? 0 : 1);
    }
}

TEST(BattleFlow, WhoLeavesABattleHearsWhatHeHasPaidForIt) {
    for (const bool isReplay : {false, true}) {
        Session session;
        // The replay costs energy even on this map, so he needs enough of it, or he would be
        // refused.
        BaseUser::Instance().EnergyUserData.AddEnergy(EnergyType::CAMPAIGN, 100);
        Session::Choose(GameMode::CAMPAIGN, 1);  // the first battle there is free
        session.Open();
        if (isReplay) {
            EXPECT_TRUE(GamePlayUtils::Replay(nullptr, false));
        }
        session.Run(6);
        session.scenes.PopUp("PausePopupScene");
        session.Run(1);
        dynamic_cast<PausePopupScene&>(*session.scenes.GetController("PausePopupScene")).OnClickQuit();
        session.Run(1);
        const auto& question =
            dynamic_cast<RequirePopupScene&>(*session.scenes.GetController("RequirePopupScene"));
        // Both rounds look for the price of a replay, though only the second one has paid it. The
        // free battle must not warn of a loss that he does not have.
        const BaseItem price = BattleMode::Current().ChosenPrice(true).value().item;
        const bool isNamed =
            question.lbContent->Text().find(BattleLosses::LineOf({price})) != std::string::npos;
        EXPECT_EQ(isNamed, isReplay) << question.lbContent->Text();
    }
}

TEST(BattleFlow, TheResultOfATrialCountsChestsApartFromWhatWasInThem) {
    Session session;
    session.Open();
    // Damage of 300 out of 1200 fills a quarter of the bar and is also written out in full.
    BattleTally::Instance().TotalDealDamageGod = 300;
    BattleTally::Instance().GodBarsHealth = 1200;
    BattleResult result;
    result.IsVictory = true;
    // Two bronze chests, no silver and one gold give the joined digits 201. The rubies come from
    // inside the chests and must not be counted as one.
    result.ListReward = {BaseItem(0, 40, ItemType::Ruby), BaseItem(0, 2, ItemType::BronzeChest),
                         BaseItem(0, 1, ItemType::GoldChest)};
    auto& popup = session.Show<RewardTrialOfGodPopupScene>("RewardTrialOfGodScene", result);
    EXPECT_EQ(popup.txtTotalDamage->Text(), "300/1200");
    EXPECT_EQ(popup.hpBoss->fill, 0.25f);
    EXPECT_EQ(popup.txtNumberBronzeChest->Text() + popup.txtNumberSilverChest->Text() +
                  popup.txtNumberGodChest->Text(),
              "201");
    EXPECT_EQ(session.errors, "");
}

TEST(BattleFlow, AVisitToAGodIsAVictoryOnlyWithAChest) {
    for (const bool hasChest : {true, false}) {
        Session session;
        session.Open();
        BattleTally::Instance().TotalDealDamageGod = 300;
        BattleResult result;
        // The result says victory both times, so only the chest can decide the title. The damage
        // is the same as well.
        result.IsVictory = true;
        if (hasChest) result.ListReward = {BaseItem(0, 1, ItemType::BronzeChest)};
        auto& popup = session.Show<RewardTrialOfGodPopupScene>("RewardTrialOfGodScene", result);
        EXPECT_EQ(popup.title->text, hasChest ? "gameplay/victory" : "trial_of_god/title");
    }
}

TEST(BattleFlow, TheScreenFollowsWhatChangesOnTheField) {
    Session session;
    UIManager& screen = *session.Open().managerUI;
    BaseHero& hero = *HeroSpawner::Instance()->HeroOnField(0);
    EventManager::OnUnitSelected(&hero);
    const auto& ring = *session.world.Root().GetInChildren<SelectUnitEffect>();
    EXPECT_EQ(ring.myRenderer->color, hero.selectedColor);
    const std::string words = screen.unitInfo->attackSpeedText->Text();
    // The new value lies far from the old one whichever it was, so the rounded text is sure to
    // change.
    hero.attackTime = hero.attackTime > 1 ? 0.2f : 5;
    // The hero is not selected again, so the panel must notice the new speed by itself.
    session.Run(0.1f);
    EXPECT_NE(screen.unitInfo->attackSpeedText->Text(), words);

    const SceneObject& arrow = *StartButtonManager::Instance()->startWaveButtons.front()->pointer;
    const float angle = arrow.Rotation();
    SceneObject& camera = CameraController::Instance()->Object();
    // The pointer aims from the screen at the start of the wave, so moving the camera must turn
    // it. Frame is called directly, which updates it without letting the world run on.
    camera.SetPosition(camera.Position() + Vec2{2, 2});
    StartButtonManager::Instance()->startWaveButtons.front()->Frame();
    EXPECT_GT(std::abs(arrow.Rotation() - angle), 5);
}

TEST(BattleFlow, TheRingNamesWhatASalePaysAlsoWhenTheBattleBeginsMeanwhile) {
    Session session;
    session.Open();
    auto& point = *session.world.Root().GetInChildren<TowerPointController>();
    // Enough gold for the tower, so the building cannot fail for want of it.
    GamePlay::BattleState::Instance().SetGold(1000);
    EXPECT_TRUE(TowerManager::Instance()->Build(point, 0));
    session.Run(1);
    point.OnPressed();
    session.Run(1);
    const TowerButton& sale = *TowerOption::Instance()->myButton[5];
    // The price is read while the ring is open and before the battle begins, as a tower sells for
    // less from then on.
    const int before = sale.iCost;
    GamePlay::BattleState::Instance().Begin();
    session.Run(1);
    // The ring stayed open all the time, so it has to follow the tower's new price by itself. A
    // stale number would promise more than the sale pays.
    EXPECT_EQ(sale.iCost, point.myTower->SellPrice());
    EXPECT_LT(sale.iCost, before);
    EXPECT_EQ(sale.cost->Text(), "+" + std::to_string(sale.iCost));
}

TEST(BattleFlow, AutoSkillsSayWhatTheyNeedAndTakeOneTicketABattle) {
    Session session;
    UIManager& screen = *session.Open().managerUI;
    Money& money = BaseUser::Instance().MoneyData;
    // Without a ticket the wish leads to the shop, and the skills must not start.
    money.SetAutoTicket(0);
    screen.ToggleAutoCast();
    session.Run(1);
    EXPECT_EQ(session.scenes.GetCurrentScreen(), "ShopAutoScrollOffer");
    EXPECT_FALSE(AutoCast::IsAutoPlay);
    // As soon as he has one, the skills that he has asked for begin.
    money.SetAutoTicket(2);
    // The event is what a purchase in the shop would send. The wish from before is still
    // remembered, so no second toggle is needed.
    PostEvent(&screen, EventID::ReloadShop, 0);
    session.Run(1);
    EXPECT_TRUE(AutoCast::IsAutoPlay);
    GamePlay::BattleState::Instance().SetCurrentWave(1);
    // Four toggles switch off and on twice and end switched on. Of the two tickets one must be
    // left, so switching on again in the same battle costs nothing.
    for (int i = 0; i < 4; ++i) screen.ToggleAutoCast();
    EXPECT_EQ(money.AutoTicket(), 1);
    EXPECT_EQ(session.errors, "");
}

TEST(BattleFlow, WhoeverJumpsToAMapBringsWhatIsExpectedThere) {
    Session session;
    Session::Choose(GameMode::CAMPAIGN, 10);
    const ExpectedPlayer& expected = Settings<ExpectedPlayers>().maps.at(10);
    // The player is changed before the battle opens, because heroes and upgrades are read when it
    // starts.
    expected.Become();
    session.Open();
    ASSERT_EQ(HeroSpawner::Instance()->HeroesOnField().size(), expected.heroes.size());
    // Levels and upgrades are checked on the field and in the player's view, so it is not enough
    // that the right number of heroes has come.
    EXPECT_GT(HeroSpawner::Instance()->HeroesOnField().front()->level, 5);
    EXPECT_GT(PlayerView::Current().GetTowerUpgradeLevel(UpgradeType::Archer), 1);
}

}  // namespace
