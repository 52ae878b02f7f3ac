// Quests count what the player really does, in the running game.
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_controller.h"
#include "battle/ui/start_button_manager.h"
#include "data/player_changed.h"
#include "engine/core/app.h"
#include "events/rookie/rookie_days.h"
#include "framework/events/event_manager.h"
#include "home/title_test.h"
#include "quests/test_quests.h"
#include "services/achievements.h"
#include "services/social_manager.h"

namespace {

// Drives the running game by scripts handed to Do and reads what the quests in probes have counted
// meanwhile. A test adds its probes under a name of deed and target, sometimes with a third word
// that merely keeps two probes for one deed apart, does the deed, and then reads the count with
// probes[name].
struct QuestDeedsTest : TitleTest {
    TestQuests probes;
    // Only the first one, or each as soon as it can be called.
    void CallWavesToTheEnd(bool isEager) {
        // Ends when the battle is over or after 900 passes, whichever comes first. It doesn't tell
        // the caller which it was, so a test that depends on the end has to ask IsBattleOver
        // itself.
        for (int second = 0; second < 900 && !GameController::IsBattleOver(); ++second) {
            // A button gets up to two touches in one pass. IsActive is asked before each, so a
            // button that the first touch has switched off isn't pressed again.
            if (isEager || second == 0)
                for (const auto& button : StartButtonManager::Instance()->startWaveButtons)
                    for (int touch = 0; touch < 2 && button->IsActive(); ++touch) button->OnPressed();
            Do("wait 1");
        }
    }
    void TearDown() override {
        // App::player is static and would outlast the test: a "sensible" or "strong" player left
        // here would go on playing in the next one.
        App::player.clear();
        TitleTest::TearDown();
    }
};

TEST_F(QuestDeedsTest, WhatHeBuysAtHome) {
    Open("WorldMap");
    for (const char* name :
         {"UPGRADE STAR_SILVER", "UPGRADE STAR_GOLD", "SPENT GEM", "BUY HERO", "COUNT HERO"})
        probes.Add(name);
    // The subject is a level to be passed: the battle test below compares this same probe with
    // CountHeroesAbove(1). One hero raised once therefore makes it 1.
    probes.Add("COUNT ANY_HERO_LEVEL", {1});
    Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 1\ntap BuyUpgradeButton\n"
       "tap powers_tab\ntap NyxUpgrades/node_0\ntap BuyUpgradeButton\nback\nuntil WorldMap");
    EXPECT_EQ(probes["UPGRADE STAR_SILVER"], 1);
    EXPECT_EQ(probes["UPGRADE STAR_GOLD"], 1);
    // This probe adds up the gems paid, so two purchases give 80 and not 2.
    EXPECT_EQ(probes["SPENT GEM"], 80);

    probes.Add("BUY ITEM");
    Do("grant Ruby 0 510\ntap BtnMenuShop\nuntil ShopScene\nwait 1\ntap equipment_tab\ntap power_tab\n"
       "tap power_page/buy\nwait 1");
    EXPECT_EQ(probes["BUY ITEM"], 1);
    Do("back\nuntil WorldMap");

    Do("tap BtnMenuHero\nuntil HeroScene\nwait 1\ntap LevelUpButton\ntap RequirePopupScene/yes");
    EXPECT_EQ(probes["COUNT ANY_HERO_LEVEL"], 1);

    // With the subject 2 the first promotion isn't enough: the count is still 0 after one tap and
    // 1 after two more. By then the 21 granted pieces are used up, which is why the script expects
    // 0/9.
    probes.Add("COUNT HERO_PROMOTE", {2});
    Do("grant PieceHero 0 21\ntap promotion_tab\ntap PromoteButton");
    EXPECT_EQ(probes["COUNT HERO_PROMOTE"], 0);
    Do("wait 0.3\ntap PromoteButton\nwait 0.3\ntap PromoteButton\nexpect pieces_needed 0/9");
    EXPECT_EQ(probes["COUNT HERO_PROMOTE"], 1);

    Do("back\nwon 2\ngrant Ruby 0 400\ntap HeroItem4\ntap UnlockButton\nwait 0.5\ntap "
       "RequirePopupScene/yes\nwait 1");
    EXPECT_EQ(probes["BUY HERO"], 1);
    // COUNT HERO takes in all the heroes he has, three by now, while BUY HERO rose by the single
    // purchase.
    EXPECT_EQ(probes["COUNT HERO"], 3);
}

TEST_F(QuestDeedsTest, ABattleForNothingCountsForNothing) {
    Open("WorldMap");
    const std::vector<std::string> names{"KILL ENEMY", "PLAY PLAY", "KILL_BY TOWER 0", "CAST HERO"};
    for (const std::string& name : names) probes.Add(name, {0});
    probes.Add("PLAY TRIAL_HERO");
    // Both handlers raise the same counter, so a 0 at the end means that neither event was raised
    // in either battle.
    int told = 0;
    const Action start{nullptr, "start", [&told] { ++told; }};
    const Callback<int> tower{nullptr, "tower", [&told](int) { ++told; }};
    // The events are static and the handlers write to a local variable, so they must be taken off
    // again before the test returns. They are named objects because -= is given the same ones.
    EventManager::CampaignMapStarted += start;
    EventManager::TowerUsedInCampaign += tower;

    // The prologue once more, which its towers win alone.
    Do("tap Stage0\nuntil StartWave0 40\nwait 4");
    CallWavesToTheEnd(false);
    // CallWavesToTheEnd also returns when its passes run out, and this line tells that case from a
    // finished battle.
    EXPECT_TRUE(GameController::IsBattleOver());
    Do("until RewardPopupScene 30\nwait 3\ntap HomeButton\nuntil WorldMap 20");
    // A hero who is only tried.
    Do("tap BtnMenuHero\nuntil HeroScene\nwait 1\ntap HeroItem3\ntap trial\nuntil StartWave0 20\nwait 4\n"
       "tap TowerPoint3\ntap TowerButton2\ntap TowerButton2\ntap StartWave0\ntap StartWave0\nspawn 20\n"
       "wait 60");
    // The trial is ended by hand as a defeat, after a tower was ordered and enemy 20 was spawned,
    // so there were deeds that a campaign battle would have counted.
    GameController::Instance()->EndBattle(false);
    Do("until RewardPopupScene 30");

    EventManager::CampaignMapStarted -= start;
    EventManager::TowerUsedInCampaign -= tower;
    for (const std::string& name : names) EXPECT_EQ(probes[name], 0) << name;
    EXPECT_EQ(told, 0);
    EXPECT_EQ(probes["PLAY TRIAL_HERO"], 1);
    const Guide& book = BaseUser::Instance().GuideData;
    // Enemy 20 is the one the trial's script spawned. The guide remembers meeting him although the
    // battle raised no kill count.
    EXPECT_TRUE(book.IsEnemyUnlocked(20)) << "he has been introduced";
    EXPECT_FALSE(book.CheckUnlockTower(2, 0)) << "its page opens enhancements";
}

// Map 1 costs nothing until it is won.
TEST_F(QuestDeedsTest, AFewDefeatsForNothingCountAndEachVictory) {
    Open("WorldMap");
    const std::vector<std::string> names{"PLAY PLAY", "KILL ENEMY", "USE ITEM"};
    for (const std::string& name : names) probes.Add(name);
    probes.Add("PLAY_VICTORY MAP");
    const RookieMission skills{1, 2};
    // The mission's row comes from a table. Were it of another kind, the checks of timesDone below
    // would say nothing about hero skills, so the test stops here.
    ASSERT_EQ(skills.Row().typeQuest, RookieRushQuestType::UseHeroSkillXxxTimes);
    constexpr int kPaid = BattleMode::kFreeTriesThatCount;
    // The first kPaid battles are lost and count, the next is lost and doesn't, and the last is
    // won and counts again.
    for (int battle = 1; battle <= kPaid + 2; ++battle) {
        const bool isWon = battle == kPaid + 2;
        // Cleared just before the defeat that is past the limit. The final 1 can then come only
        // from the victory: that defeat must add nothing.
        if (battle == kPaid + 1) skills.Saved().timesDone = 0;
        Do("tap Stage1\nuntil SelectHeroScene/title\ntap StartButton\nuntil StartWave0 40\nwait 4\n"
           "spawn 1\nwait 1\nenemy 1 health 0");
        // Power and skill are raised directly instead of being tapped. Together with the one enemy
        // killed by the script, a battle holds exactly one of each deed, so the three probes can
        // share one sum below.
        EventManager::OnPowerUsed(0, 1);
        EventManager::OnHeroSkillUsed(2);
        GameController::Instance()->EndBattle(isWon);
        Do("until RewardPopupScene 30\nwait 3\ntap HomeButton\nuntil WorldMap 20\nwait 1");
        // If kPaid were 3, the five battles would leave counts of 1, 2, 3, 3 and 4: min stops the
        // defeats at 3, and isWon adds 1 for the victory.
        for (const std::string& name : names)
            EXPECT_EQ(probes[name], std::min(battle, kPaid) + isWon) << name << battle;
    }
    EXPECT_EQ(skills.Saved().timesDone, 1);
    EXPECT_EQ(probes["PLAY_VICTORY MAP"], 1);

    for (const GameMode mode : {GameMode::DAILY_DUNGEON_TOPAZ, GameMode::COLOSSEUM, GameMode::HALLOWEEN}) {
        ChosenBattle::Choose(mode, DifficultyType::NORMAL, 0, 0);
        BattleMode& battle = BattleMode::Current();
        // The comma fixes the order: the try is noted first, and then the battle is asked whether
        // it counts with that try included.
        auto begin = [&battle] { return battle.CountFreeTry(), battle.Counts(); };
        // Twice as many rounds as there are free tries. If a victory didn't make up for its own
        // try, begin would turn false after kPaid rounds.
        for (int won = 0; won < 2 * kPaid; ++won) {
            EXPECT_TRUE(begin());
            battle.CountWonBattle();
        }
        // The victories before have used up nothing, so all kPaid defeats still count, and the
        // first one beyond them doesn't.
        for (int lost = 0; lost < kPaid; ++lost) EXPECT_TRUE(begin());
        EXPECT_FALSE(begin()) << ToText(mode);
        // Winning that very battle makes it count after all, without a new try being noted.
        battle.CountWonBattle();
        EXPECT_TRUE(battle.Counts()) << ToText(mode);
    }
}

TEST_F(QuestDeedsTest, WhatHeDoesInABattleAndInTheNext) {
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    // Stage3 is played below, so the maps before it are marked as won with three stars.
    for (int map : {0, 1, 2}) user.ProgressData.GetMap(map)->star = 3;
    const std::vector<std::string> rising = {"KILL ENEMY",
                                             "BUILD TOWER",
                                             "BUILD MAGE_TOWER",
                                             "CAST HERO",
                                             "USE ITEM",
                                             "PLAY PLAY",
                                             "PLAY_VICTORY MAP",
                                             "COMPLETE MAP_CAMPAIGN_ANY",
                                             "PLAY_VICTORY MAP_CAMPAIGN_ANY"};
    for (const std::string& name : rising) probes.Add(name);
    // This probe and the next differ only in name and in the third argument: with 100 the sale is
    // counted, with 99 it isn't.
    probes.Add("SELL TOWER", {}, 100);
    probes.Add("SELL TOWER never", {}, 99);
    // A probe with a subject must ignore other enemies: it stays at 0 while the plain KILL ENEMY
    // rises.
    probes.Add("KILL ENEMY absent", {39});
    probes.Add("COUNT STARS");
    probes.Add("COUNT ANY_HERO_LEVEL", {1});
    for (int family = 0; family < 4; ++family)
        probes.Add("KILL_BY TOWER " + std::to_string(family), {family});
    // Enemy 3 has to be unknown at the start, or finding him in the guide at the end would prove
    // nothing about the battles.
    ASSERT_FALSE(user.GuideData.IsEnemyUnlocked(3));
    App::player = "sensible";
    Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nuntil WorldMap\nwait 0.1\n"
       "tap Stage3\nuntil SelectHeroScene/title\ntap StartButton");

    for (int battle = 1; battle <= 2; ++battle) {
        SCOPED_TRACE(battle);
        // Counts are noted anew at the start of each battle, so a quest that stopped counting
        // after the first one would fail in the second.
        std::map<std::string, int> before;
        for (const auto& [name, quest] : probes.quests) before[name] = quest->currentCount();
        Do("until GoldLabel 30\nwait 100\ngold 2500\nwait 25\n"
           "tap BagButton\ntap ItemButton1\ntap 320 200\nwait 1\n"
           "tap TowerPoint3\ntap TowerButton5\ntap TowerButton5");
        EXPECT_EQ(probes["KILL ENEMY"], before["KILL ENEMY"]) << "kills wait for the end";
        Do("until RewardPopupScene 900\nwait 3");
        for (const std::string& name : rising) EXPECT_GT(probes[name], before[name]) << name;
        for (const char* family :
             {"KILL_BY TOWER 0", "KILL_BY TOWER 1", "KILL_BY TOWER 2", "KILL_BY TOWER 3"})
            EXPECT_GT(probes[family], before[family]) << family;
        EXPECT_EQ(probes["SELL TOWER"], 1);
        EXPECT_EQ(probes["SELL TOWER never"] + probes["KILL ENEMY absent"], 0);
        // These two probes mirror a total of the player, so they are compared with his own figures
        // and not with before. A replay needn't win any new star.
        EXPECT_EQ(probes["COUNT STARS"], user.MoneyData.Star());
        EXPECT_EQ(probes["COUNT ANY_HERO_LEVEL"], user.ProgressData.CountHeroesAbove(1));
        // Waiting for the popup to go matters, because the next pass waits for RewardPopupScene
        // again and could take the old one for the new.
        if (battle == 1) Do("tap ReplayButton\nuntil not RewardPopupScene");
    }
    EXPECT_GT(probes["COUNT ANY_HERO_LEVEL"], 0) << "levels won in battle";
    EXPECT_TRUE(user.GuideData.IsEnemyUnlocked(3));
    EXPECT_TRUE(user.GuideData.CheckUnlockTower(2, 1));
}

TEST_F(QuestDeedsTest, TheHarderDifficultiesAndTheirStars) {
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    user.ProgressData.GetMap(1)->star = 3;
    // The stars were written straight into the map's record, so the total that MoneyData keeps has
    // to be counted again.
    user.MoneyData.RecountStars();
    const struct {
        const char *button, *target, *stars;
    } difficulties[] = {{"Difficulty1", "MAP_NIGHTMARE", "EARN STAR_GOLD"},
                        {"Difficulty2", "MAP_CHALLENGE", "EARN STAR_PURPLE"}};
    probes.Add("PLAY_VICTORY MAP_CAMPAIGN_ANY");
    App::player = "strong";
    // So that neither is the first battle of the run.
    Do("battle 1\nuntil GoldLabel 20\nwait 4\ngold 5000\nuntil RewardPopupScene 900\nwait 3\ntap HomeButton");
    for (const auto& [button, target, stars] : difficulties) {
        SCOPED_TRACE(target);
        // These references are still read after another Add and a whole battle, so TestQuests must
        // not move a quest once it has been added.
        const BaseQuest& won = probes.Add(std::string("PLAY_VICTORY ") + target, {1});
        const BaseQuest& full = probes.Add(std::string("COMPLETE ") + target, {1});
        probes.Add(stars);
        for (HeroItem& hero : user.ProgressData.Heroes) hero.SetLevel(20);
        PlayerChanged::Run();
        Do("until WorldMap\ntap Stage1\nuntil SelectHeroScene/title\ntap " + std::string(button) +
           "\ntap StartButton\nuntil GoldLabel 20\nwait 4\ngold 5000\n"
           "until RewardPopupScene 900\nwait 3\ntap HomeButton\nuntil WorldMap 20");
        EXPECT_EQ(won.currentCount(), 1);
        EXPECT_EQ(full.currentCount(), 1);
        // One victory gives 3 here: the probe counts the stars earned and not the battles won.
        EXPECT_EQ(probes[stars], 3);
    }
    // One for the ordinary battle at the start and one for each of the two harder difficulties,
    // which are campaign battles too.
    EXPECT_EQ(probes["PLAY_VICTORY MAP_CAMPAIGN_ANY"], 3);
}

TEST_F(QuestDeedsTest, ATrialIsNoBattleOfTheCampaign) {
    Open("WorldMap");
    for (const char* name : {"PLAY TRIAL_HERO", "PLAY_VICTORY TRIAL_HERO", "PLAY PLAY"}) probes.Add(name);
    Do("tap Stage1\nuntil SelectHeroScene/title\ntap HeroItem4\ntap RequirePopupScene/yes\nuntil HeroScene\n"
       "wait 1\ntap trial\nuntil HeroButton0 20\nwait 4");
    // This trial runs to its own end, unlike the one above that EndBattle cut short, and must
    // still not appear under PLAY PLAY.
    CallWavesToTheEnd(true);
    Do("wait 0.1");
    EXPECT_EQ(probes["PLAY TRIAL_HERO"], 1);
    EXPECT_EQ(probes["PLAY_VICTORY TRIAL_HERO"], 0);
    EXPECT_EQ(probes["PLAY PLAY"], 0);

    Do("until RewardPopupScene 20\nwait 3\ntap ReplayButton\nuntil not RewardPopupScene\nuntil HeroButton0 "
       "20\nwait 4");
    CallWavesToTheEnd(true);
    Do("wait 0.1");
    // A replay begun from the reward popup is a trial of its own and counts like the first.
    EXPECT_EQ(probes["PLAY TRIAL_HERO"], 2);
}

// Nobody builds anything, so both battles are lost.
TEST_F(QuestDeedsTest, EveryWaveCalledEarlyAndHeroesWhoFall) {
    Open("WorldMap");
    probes.Add("COUNT WAVE");
    BaseQuest& streak = probes.Add("SURVIVAL HERO");
    Do("tap Stage1\nuntil SelectHeroScene/title\ntap StartButton");
    for (const bool isEager : {true, false}) {
        // The streak is given a value to lose. From 0 the check below would pass even if a fallen
        // hero changed nothing.
        streak.SetCurrentCount(3);
        Do("until GoldLabel 20\nwait 4");
        CallWavesToTheEnd(isEager);
        Do("until RewardPopupScene 20\nwait 3");
        // isEager is compared as 1 or 0. The first battle, with each wave called, brings the count
        // to 1; the second, where only the first wave is called, must put it back to 0.
        EXPECT_EQ(probes["COUNT WAVE"], isEager);
        EXPECT_EQ(streak.currentCount(), 0);
        if (isEager) Do("tap ReplayButton\nuntil not RewardPopupScene");
    }
}

TEST_F(QuestDeedsTest, WhatHeDoesWithRunes) {
    Open("WorldMap");
    for (const char* name : {"EQUIP_RUNE ANY_STARS", "COMPOSE ANY_RUNE", "ENHANCE ANY_RUNE",
                             "EARN CRYSTAL_SELL_RUNE", "SPENT CRYSTAL"})
        probes.Add(name);
    // Stars are numbered from 0. The three like runes below have 1 as their third number, so the
    // probe for 1 counts and the one for 2 doesn't.
    probes.Add("EQUIP_RUNE STARS", {1});
    probes.Add("EQUIP_RUNE STARS other", {2});
    // The steps depend on one another: a rune must sit in RuneSlot0 before it can be fused from
    // there, and one must still be in the bag at the end to be sold. That takes the four runes
    // granted.
    Do("grant Rune 3 1 1 0\ngrant Rune 3 1 1 0\ngrant Rune 3 1 1 0\ngrant Rune 1 1 0 0\n"
       "tap BtnMenuHero\nuntil HeroScene\nwait 0.5\ntap runes_tab\ntap BagRune0\ntap EquipButton\n"
       "tap RuneSlot0\ntap FuseButton\ntap FuseNowButton\nuntil fuse_result/RuneFusion 1\nwait 1\n"
       "tap CloseFuseButton\ntap EnhanceButton\ntap EnhanceOnceButton\nwait 1\n"
       "tap BagRune0\ntap SellButton\ntap SellNowButton");
    for (const char* name :
         {"EQUIP_RUNE ANY_STARS", "EQUIP_RUNE STARS", "COMPOSE ANY_RUNE", "ENHANCE ANY_RUNE"})
        EXPECT_EQ(probes[name], 1) << name;
    EXPECT_EQ(probes["EQUIP_RUNE STARS other"], 0);
    EXPECT_GT(probes["EARN CRYSTAL_SELL_RUNE"], 0);
    // The books must balance: he begins with 200, and what he spent and earned must lead to what
    // he holds. With 50 spent and 20 earned it would be 170. The quests say crystal where
    // MoneyData says Topaz.
    EXPECT_EQ(200 - probes["SPENT CRYSTAL"] + probes["EARN CRYSTAL_SELL_RUNE"],
              BaseUser::Instance().MoneyData.Topaz());
}

TEST_F(QuestDeedsTest, ARuneOfSixStarsReachesItsLevelOnce) {
    Open("WorldMap");
    probes.Add("ENHANCE RUNE_6_STAR");
    probes.Add("ENHANCE RUNE_6_STAR at", {2});
    probes.Add("ENHANCE ANY_RUNE at", {2});
    // The third number, 5, makes a rune of six stars, since stars are numbered from 0. It starts
    // at level 0.
    Do("grant Rune 3 1 5 0\ngrant Topaz 0 900\ntap BtnMenuHero\nuntil HeroScene\nwait 0.5\ntap runes_tab\n"
       "tap BagRune0\ntap EnhanceButton");
    for (int attempt = 0; attempt < 3; ++attempt) Do("tap EnhanceOnceButton\nwait 2");
    // Without a subject all three attempts count. With the subject 2 only coming to level 2 does,
    // and the rune does that once.
    EXPECT_EQ(probes["ENHANCE RUNE_6_STAR"], 3);
    EXPECT_EQ(probes["ENHANCE RUNE_6_STAR at"], 1);
    EXPECT_EQ(probes["ENHANCE ANY_RUNE at"], 1);
}

using LongQuestDeedsTest = QuestDeedsTest;

// With the game's own tables: the map of Barduck and the Rattlewings, twice.
TEST_F(LongQuestDeedsTest, TheGrowthPlanAndTheFirstDragonComeNearerWithEachBattle) {
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    // Map 1 is won before the plan is bought, so its reward can be claimed only if buying the plan
    // looks back at earlier victories.
    Do("set store confirm\nwait 1\nwon 1\npopup PlansScene 2\nwait 0.5\ntap buy\n"
       "until RewardGiftPopupScene\nwait 0.5\nback\nwait 0.5\nback");
    // The plan's quests are numbered from 0 and the maps from 1, so map 5 is quest 4.
    auto canClaim = [&](int map) { return user.ShopData.GrowthData.GetQuest(map - 1)->CanReceive(); };
    EXPECT_TRUE(canClaim(1));
    EXPECT_FALSE(canClaim(5));
    for (HeroItem& hero : user.ProgressData.Heroes) hero.SetLevel(19);
    PlayerChanged::Run();
    user.EventData.NoteRated();  // else this map asks for it
    App::player = "strong";
    probes.Add("SURVIVAL HERO");
    Do("battle 5");
    const std::vector<BaseQuest*> baby = QuestManager::Instance().Dragons().GetListQuestByBundleId(5);
    for (int battle = 1; battle <= 2; ++battle) {
        // Adding a probe under a name already used starts it afresh, so this count is 1 after
        // either battle while the streak and the dragon's quests go on rising.
        const BaseQuest& completed = probes.Add("COMPLETE MAP", {5});
        Do("until GoldLabel 30\nwait 4\ngold 5000\nuntil RewardPopupScene 900\nwait 3");
        EXPECT_EQ(completed.currentCount(), 1);
        EXPECT_EQ(probes["SURVIVAL HERO"], battle);
        // The kills add up over the battles: more than 15 after the first and more than 30 after
        // the second.
        EXPECT_GT(baby[2]->currentCount(), 15 * battle) << "Rattlewings";
        EXPECT_EQ(baby[3]->currentCount(), battle) << "Barduck";
        if (battle == 1) Do("tap ReplayButton\nuntil not RewardPopupScene");
    }
    EXPECT_TRUE(canClaim(5));
    EXPECT_FALSE(canClaim(6));
}

TEST_F(QuestDeedsTest, RunesOutOfTheChest) {
    Open("WorldMap");
    probes.Add("SUMMON ANY_RUNE");
    probes.Add("SUMMON GOLDEN_RUNE");
    Do("grant Ruby 0 1000\ntap BtnMenuShop\nuntil ShopScene\nwait 1\ntap equipment_tab\nwait 0.5\n"
       "tap summon_many/buy\ntap RequirePopupScene/yes\nwait 3");
    // One purchase, but ANY_RUNE counts the eleven runes that came out of it, while GOLDEN_RUNE
    // stands at 1.
    EXPECT_EQ(probes["SUMMON ANY_RUNE"], 11);
    EXPECT_EQ(probes["SUMMON GOLDEN_RUNE"], 1);
}

TEST_F(QuestDeedsTest, TheLastUpgradeOfEachPage) {
    Open("WorldMap");
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    // Gives him stars to spend on all three pages. The total must be recounted afterwards, as the
    // maps were changed directly.
    for (MapItem& map : info.Maps) map.star = 9;
    BaseUser::Instance().MoneyData.RecountStars();
    Do("grant Ruby 0 5000\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait 1");
    probes.Add("UPGRADE STAR_PURPLE");
    const struct {
        const char *quest, *taps;
        // A reference into the player's own record, so that the levels written below are the ones
        // the game reads.
        std::vector<Upgrade>& trees;
    } pages[] = {
        {"COMPLETE COMPLETE_STAR_GOLD", "tap powers_tab\ntap NyxUpgrades/node_0", info.PowerUpUpgrades},
        {"COMPLETE COMPLETE_STAR_PURPLE", "tap purple_tab\ntap ArcherPurple/node_0",
         info.TowerUpgradesPurple},
        {"COMPLETE COMPLETE_STAR_SILVER", "tap towers_tab\ntap ArcherUpgrades/node_0", info.TowerUpgrades}};
    for (const auto& page : pages) {
        const BaseQuest& quest = probes.Add(page.quest);
        Do(std::string(page.taps) + "\ntap BuyUpgradeButton");
        EXPECT_FALSE(quest.IsComplete()) << page.quest;
        for (Upgrade& tree : page.trees) {
            tree.level = ConfigStatics::UPGRADE_MAX_LEVEL;
            // The upgrade just bought is the one at level 1. It goes to 4 and the others to 5,
            // which leaves a single step on the whole page for the next purchase to take.
            for (int& level : tree.itemLevels) level = level == 1 ? 4 : 5;
        }
        Do(std::string(page.taps) + "\ntap BuyUpgradeButton\ntap RequirePopupScene/yes");
        EXPECT_TRUE(quest.IsComplete()) << page.quest;
    }
    // The first and the last purchase on the purple page. Levels written by hand in between don't
    // count as upgrades.
    EXPECT_EQ(probes["UPGRADE STAR_PURPLE"], 2);
}

// Nobody is asked to sign in before map 5. He may do it for his account, or for the awards themselves.
TEST_F(QuestDeedsTest, WhoSignsInHasTheAwardsForWhatHeHasWonBefore) {
    Open("WorldMap");
    // The maps are won before he signs in, so no victory is raised afterwards: the awards have to
    // be worked out from his progress.
    Do("grant UnlockMapTo 10 1\ntap SettingsButton\ntap awards\nwait 1");
    AchievementKeeper& awards = SocialManager::Instance().Achievements();
    EXPECT_TRUE(awards.Achievements["first_victory"].unlock);
    EXPECT_TRUE(awards.Achievements["map_10"].unlock);
    // Catching up must stop at what he has really won.
    EXPECT_FALSE(awards.Achievements["map_20"].unlock);
}

TEST_F(QuestDeedsTest, AnEasyVictoryLosesNoHeroAndUnlocksAnAward) {
    Open("WorldMap");
    AchievementKeeper& awards = SocialManager::Instance().Achievements();
    // He signs in before the battle here, so the award has to come from the victory itself.
    Do("tap player\nuntil BackupRestorePopupScene\ntap sign_in\nuntil save\nback");
    probes.Add("SURVIVAL HERO");
    for (HeroItem& hero : BaseUser::Instance().ProgressData.Heroes) hero.SetLevel(20);
    PlayerChanged::Run();
    App::player = "sensible";
    App::seed = 1;  // whatever battles came before
    Do("wait 0.3\ntap Stage1\nuntil SelectHeroScene/title\ntap StartButton\nuntil RewardPopupScene 900\nwait "
       "3");
    EXPECT_EQ(probes["SURVIVAL HERO"], 1);
    // Stops the test if the award isn't listed at all, since the next line reads the entry.
    ASSERT_TRUE(awards.Achievements.Contains("first_victory"));
    EXPECT_TRUE(awards.Achievements["first_victory"].unlock);
    EXPECT_FALSE(awards.Achievements["map_10"].unlock);
}

}  // namespace
