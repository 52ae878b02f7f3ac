// Signing in, naming, backing up, restoring and deleting as a player does them, with a cloud that fails.
#include "cloud/auth.h"
#include "cloud/cloud_calls.h"
#include "cloud/cloud_test.h"
#include "cloud/cloud_values.h"
#include "cloud/forced_update.h"
#include "cloud/game_remote_config.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "data/text/localize_utils.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/text_codec.h"
#include "framework/time/time_manager.h"
#include "modes/tournament/tournament_service.h"
#include "platform/local/cloud_world.h"
#include "rewards/reward_utils.h"

namespace {

// Plays the account's errands through the interface against a simulated cloud, then compares what
// the cloud stores with what the player owns. Scripts given to Do touch the buttons, Put writes
// straight into the cloud as another device would, and Frames lets answers arrive, sixty frames to
// a second. The record paths are built from the user who is signed in at that moment, so a test
// that signs out or deletes has to keep its path beforehand. Later suites derive from this
// fixture: one crosses errands with troubles of the cloud, others start the game with different
// regions or remote settings.
struct AccountTest : CloudTest {
    static std::string Backup() { return "/users-backup/" + Auth::GetUserId(); }
    static std::string Kept() { return "/users-backup-kept/" + Auth::GetUserId(); }
    static std::string User() { return "/users/" + Auth::GetUserId(); }

    void VisitMapAnew() {
        SSSceneManager::Instance().Screen("MainMenu");
        Do("until touch_to_play\ntap touch_to_play\nuntil WorldMap");
    }
    // Waits for the notice to go as well as to come; otherwise the next wait for a notice could be
    // met by this one.
    void Save() { Do("tap save\ntap yes\nuntil NotifyPopupScene\nuntil not NotifyPopupScene"); }
    // What the player owns, without the day's counts.
    static Json PlayerProgress() {
        Json all = Json::parse(Player().CopyForCloud());
        // The order matters to callers: index 1 is the "mo" part, which some tests compare alone.
        return {all["i"], all["mo"], all["0"], all["ui"]["n"], all["ui"]["c"]};
    }
    static void Win(int map) {
        // No battle is fought: the gift unlocks, then the stars are set by hand on the map's
        // entry.
        RewardUtils::GiveGifts(BaseItem(map, 1, ItemType::UnlockMapTo), true, "test");
        Player().ProgressData.GetMap(map)->star = 3;
    }
    // Begins and ends with a line break, so steps can be joined to either side. It leads from the
    // title to the open account page.
    static constexpr const char* kToAccount =
        "\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 0.5\ntap player\nwait 0.5\n";
    void SignOut() {
        // Needs the account page open, and leaves it open with the sign-in button showing.
        Do(std::string("tap sign_out\nuntil yes\nwait 0.3\ntap yes") + kToAccount + "until sign_in");
    }
    // His own game takes the place of the one from before.
    void SignInAgain() { Do(std::string("tap sign_in") + kToAccount + "until save"); }
    // The game in hand as another device would have it.
    static std::string Copy(const char* game, const char* day) {
        // The lineage is brought up to date first, so that the copy contains what was played just
        // before.
        Player().Lineage.Update();
        Json copy = Json::parse(Player().CopyForCloud());
        // An empty name keeps this game's own identity, so the copy is a further state of the same
        // game. Any other name makes it a different game.
        if (*game) copy["13"]["0"] = game;
        // This mark is missing from the game in hand, so the copy has something that this device
        // lacks.
        copy["13"]["1"][day] = 1;
        return StringCompressor::CompressString(copy.dump());
    }
};

TEST_F(AccountTest, ARestoredPlayerIsTheOneWhoWasSaved) {
    // The same saved game is reached in two ways: by signing out and in again, and by an explicit
    // restore.
    Play::Set("offers held");
    SignIn();
    EXPECT_TRUE(TimeManager::Instance().IsSyncedTimeWithServer);
    EXPECT_EQ(Stored(User() + "/tournamentenergy"), 5);
    const Json beginner = PlayerProgress();
    // The typed name looks like a path, yet it has to be stored as plain text in the username
    // record. Only its end is compared, since the field may already hold some text.
    Do("grant Ruby 0 4321\ngrant Hero 3 1\ngrant Rune 2 1\ntap rename\ntap name_field\ntype /../x\ntap ok");
    Win(4);
    Do("until not TournamentSetNameScene");
    Save();
    const Json saved = PlayerProgress();
    const std::string name = Player().UserInfoData.name;
    EXPECT_TRUE(name.ends_with("/../x"));
    EXPECT_EQ(Stored(User() + "/username"), name);
    // Without a network, the login and the name can come only from what the device has kept.
    Play::Set("network off");
    for (bool isOn : {false, true}) Auth::Instance().SetEnabled(isOn);
    Frames(5);
    EXPECT_TRUE(Auth::IsUserLoggedIn) << "as at the next start";
    EXPECT_EQ(Player().UserInfoData.name, name) << "as at the next start";
    Play::Set("network on");

    SignOut();
    EXPECT_EQ(PlayerProgress()[1], beginner[1]) << "the game from before he signed in";
    SignInAgain();
    EXPECT_EQ(PlayerProgress(), saved);
    EXPECT_EQ(Player().UserInfoData.name, name);
    Do("tap restore\nuntil yes\nwait 0.3\ntap yes\nuntil not BackupRestorePopupScene\nuntil touch_to_play");
    EXPECT_EQ(PlayerProgress(), saved);
    // Signing in again brought the game back as well, but only the explicit restore is counted.
    EXPECT_EQ(Player().Daily.BackupRestore.number_restore, 1);
}

TEST_F(AccountTest, WhatTheCloudDoesNotTakeWaitsOnTheDevice) {
    SignIn();
    Do("grant Ruby 0 4321");
    const Json owned = PlayerProgress();
    // Answering no keeps him signed in, so the second round can start from the same page.
    // Answering yes signs him out although the cloud has refused the game.
    for (const auto& [trouble, answer] : {std::pair{"network off", "no"}, {"cloud refuse", "yes"}}) {
        Play::Set(trouble);
        // The question names what would stay unsaved: the 4321 rubies granted here and the 100 he
        // had before make 4421.
        Do("tap sign_out\nuntil yes\nwait 0.4\nexpect RequirePopupScene/text " +
           LocalizeUtils::GetFormattedText("popup/require_logout_unsaved",
                                           {LocalizeUtils::GetFormattedText("popup/your_game", {4421})}) +
           "\ntap " + answer + "\nwait 0.5");
        Play::Set("network on");
        Play::Set("cloud ok");
    }
    // Carries on from the yes of the last round, which has led back to the title.
    Do(std::string("wait 0") + kToAccount + "until sign_in");
    EXPECT_NE(PlayerProgress()[1], owned[1]);
    // The cloud has refused this game, so it can return only from what was kept on the device.
    SignInAgain();
    EXPECT_EQ(PlayerProgress(), owned);
}

TEST_F(AccountTest, AnotherGameInTheCloudIsAskedAboutAndKept) {
    SignIn();
    Win(3);
    // With another identity in the copy, neither game is a later state of the other.
    Put(Backup(), Copy("another", "there"));
    const Json other = Stored(Backup());
    // A backup that nobody has confirmed must leave the foreign game where it is. The question
    // waits for the next visit to the map.
    BaseUser::AskForBackup("first");
    Frames(10);
    EXPECT_EQ(Stored(Backup()), other);
    VisitMapAnew();
    Do("until RequirePopupBackupScene\nwait 0.5\ntap device/go_on\nwait 1\nset offers held");
    // Choosing the device's game moves the replaced one to the kept record. Only the beginning is
    // compared, because more may follow the packed game there.
    EXPECT_TRUE(Stored(Kept()).get<std::string>().starts_with(other.get<std::string>()));
    EXPECT_NE(Stored(Backup()), other);

    // The page brings it back, and keeps the one that it replaces.
    const Json mine = PlayerProgress();
    Do("tap player\nuntil earlier\nwait 0.3\ntap earlier\nuntil RequirePopupBackupScene\nwait 0.5\ntap "
       "cloud/go_on\n"
       "until touch_to_play");
    EXPECT_EQ(Player().Lineage.Game(), "another");
    // The second exchange undoes the first: the game replaced a moment ago is now the earlier one,
    // and comes back whole.
    Do(std::string("wait 0") + kToAccount +
       "tap earlier\nuntil RequirePopupBackupScene\nwait 0.5\ntap cloud/go_on" + kToAccount +
       "back\nwait 0.5");
    EXPECT_EQ(PlayerProgress(), mine);

    // From now on it is backed up by itself, but not more often than every ten seconds: then what came too
    // early.
    Frames(600);
    Put(User() + "/currgroup", "g7");
    // With the record in memory forgotten, a backup that wrote before reading would put an old
    // group over g7.
    Database().ForgetUser();
    const std::string log = "/users-backup-description/" + Auth::GetUserId();
    const size_t before = Stored(log).size();
    // The first request is logged at once. The second comes after 180 frames, too early, and is
    // made up for by frame 610, just past ten seconds. The third follows that one closely, so ten
    // frames later there are still two lines.
    for (const auto& [frames, lines] : {std::pair{180, 1u}, {430, 2u}, {10, 2u}}) {
        BaseUser::AskForBackup("auto");
        Frames(frames);
        EXPECT_EQ(Stored(log).size() - before, lines);
    }
    EXPECT_EQ(Stored(User() + "/currgroup"), "g7") << "a record is not written before it is read";
}

TEST_F(AccountTest, WhatAnotherDeviceHasSavedSinceIsNotOverwritten) {
    Play::Set("offers held");
    SignIn();
    Win(3);
    Save();
    // Copied after map 3 and before map 4, so the cloud's game has a mark that the device lacks,
    // while the device gets a map that the cloud lacks.
    const std::string playedOn = Copy("", "there");
    Put(Backup(), playedOn);
    Win(4);
    // Neither game contains the other, so an automatic backup may not decide and the cloud's copy
    // stays.
    BaseUser::AskForBackup("stale");
    Frames(10);
    EXPECT_EQ(Stored(Backup()), playedOn);
    EXPECT_TRUE(Ownership::Instance().HasToChoose()) << "both have gone on";
    Do("tap delete\nwait 0.5");
    const std::string question = Play::ShownText(*Play::FindShown("RequirePopupScene/text"));
    // The cloud's copy ends at map 3 while the device is at map 4, so the text shows that the
    // question speaks of the cloud's game too.
    EXPECT_NE(question.find("map 3"), question.npos) << "that one would go, too: " << question;
    Do("tap RequirePopupScene/no\nwait 0.5");

    // He loses this device before he has chosen. The next one asks him.
    const std::string account = Auth::GetUserId();
    SignOut();
    // Without the drawer, signing in can find only what the cloud holds.
    BaseUser::EmptyDrawer(account);
    SignInAgain();
    EXPECT_EQ(Player().Lineage.map, 3);
    // The game with map 4 is still offered, so it must have reached the cloud before the drawer
    // was emptied.
    Do("tap earlier\nuntil RequirePopupBackupScene\nwait 0.5\nexpect cloud/map 4\ntap cloud/go_on" +
       std::string(kToAccount));
    EXPECT_TRUE(Player().ProgressData.GetMap(4)->star > 0);
    EXPECT_FALSE(Ownership::Instance().HasToChoose());

    // So does the other device, which is not asked again.
    const Lineage chosen = Player().Lineage;
    // The choice is part of the lineage: the copy that lost counts as older, so a device that
    // still holds it can follow without a question.
    EXPECT_EQ(BaseUser::LineageOf(StringCompressor::DecompressString(playedOn)).CompareByChoice(chosen),
              CopyRelation::Older);
}

TEST_F(AccountTest, WhoHasPlayedWithoutANetworkIsAskedAsSoonAsItIsBack) {
    SignIn();
    Win(3);
    Save();
    Do("back\nwait 0.5");
    Put(Backup(), Copy("", "there"));
    Play::Set("network off");
    for (bool isOn : {false, true}) Auth::Instance().SetEnabled(isOn);  // as at the next start
    // Now both sides have gone on since the save. While the network is off there is no question,
    // as the cloud's copy cannot be seen; it comes once the network is back, without a touch.
    Win(4);
    Do("wait 2\nexpect not RequirePopupBackupScene\nset network on\nuntil RequirePopupBackupScene 20");
}

TEST_F(AccountTest, WhoOnlyLooksHasNotPlayed) {
    Play::Set("offers held");
    SignIn();
    Do("back\nwait 0.5\nwon 2");
    for (int map : {1, 2}) EventManager::OnMapWon(map, 3);
    Do("wait 1");
    Player().Lineage.Update();
    // Taken after the two wins, as the state that eight days of mere visits must not change.
    const Lineage played = Player().Lineage;
    const double rubies = Player().MoneyData.Ruby();
    for (int day = 0; day < 8; ++day) {
        Do("later 24 h\nwait 2");
        VisitMapAnew();
    }
    Player().Lineage.Update();
    // Rubies that come to him with the days do not make the game newer. Otherwise a device that
    // was only opened would compete with the one he plays on.
    EXPECT_EQ(Player().Lineage.CompareTo(played), CopyRelation::Same);
    EXPECT_GT(Player().MoneyData.Ruby(), rubies) << "what he had not collected has come to him";

    // The counterpart: each of these gifts does count as progress, even where it is only energy or
    // candy.
    for (const ItemType type : {ItemType::CampaignEnergy, ItemType::HalloweenCandy, ItemType::PieceHero}) {
        const Lineage before = Player().Lineage;
        RewardUtils::GiveGifts(BaseItem(4, 15, type), true, "test");
        Player().Lineage.Update();
        EXPECT_EQ(Player().Lineage.CompareTo(before), CopyRelation::Newer) << ToText(type);
    }
}

TEST_F(AccountTest, FirstDaysPayForTheDaysOnWhichHeCameElsewhere) {
    Play::Set("offers held");
    SignIn();
    Win(7);
    VisitMapAnew();
    const double rubies = Player().MoneyData.Ruby();
    // The account's own count of days is written to the cloud before the clock moves on, so the
    // game can learn of days that it did not see itself.
    Put(User() + "/network-days", 10);
    Do("later 10 d\nwait 2");
    EXPECT_EQ(Player().MoneyData.Ruby() - rubies, 70);

    EventRookieRushData& firstDays = Player().EventData.eventRookieRushData;
    firstDays.Reset();
    firstDays.StartRookieClock(10);
    // A count heard while the game belongs to another account must not move the day: 100 would
    // otherwise open all the days at once.
    Player().UserInfoData.token_id = "another account";
    firstDays.HearNetworkDays(100);
    EXPECT_EQ(firstDays.dayCurrent, 1) << "these were not this game's";
    Do("later 1 d\nwait 1");
    EXPECT_EQ(firstDays.dayCurrent, 2) << "nobody has asked the account";
    Do("later 1 d\nwait 1");
    // The day expected is the count less 100, plus one: 102 gives day 3. The day that was opened
    // here without the account is not added a second time.
    firstDays.HearNetworkDays(102);
    EXPECT_EQ(firstDays.dayCurrent, 3) << "yesterday has opened its day here";
    // From here on he stays at the title for a day. The count of 104 still gives day 5, so a day
    // without the map is not lost.
    SSSceneManager::Instance().Screen("MainMenu");
    Do("until touch_to_play\nlater 1 d\nuntil touch_to_play");
    firstDays.HearNetworkDays(103);
    Do("later 1 d\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");
    firstDays.HearNetworkDays(104);
    EXPECT_EQ(firstDays.dayCurrent, 5) << "he has seen the title only";
}

TEST_F(AccountTest, WhoHasOnlyLookedFollowsHisOtherDevice) {
    Play::Set("offers held");
    SignIn();
    Win(3);
    Save();
    Do("back\nwait 0.5");
    Json copy = Json::parse(Player().CopyForCloud());
    // The extra mark makes the cloud's game the later one, and nothing has been played here since
    // the save. So it is taken over without a question, and 777 rubies replace his own.
    copy["13"]["1"]["there"] = 1;
    copy["mo"]["g"] = 777;
    copy["sh"]["41"]["bought there"] = "ruby0";
    Put(Backup(), StringCompressor::CompressString(copy.dump()));
    // He is told before the game returns to the title, where it starts with the other device's
    // state.
    Do("later 1 h\nuntil NotifyPopupScene\nexpect NotifyPopupScene " +
       LocalizeUtils::GetText("social/played_elsewhere") + "\nuntil touch_to_play");
    EXPECT_EQ(Player().MoneyData.Ruby(), 777);
}

TEST_F(AccountTest, WhatHeChangesWithOneDeviceIsNotUndoneByTheOther) {
    SignIn();
    Win(3);
    Database().Rename("first", "us", "en", {});
    Frames(10);
    Player().UserInfoData.name = "first";
    // The cloud now differs from what this device last wrote, as if another one had changed both
    // fields.
    for (const char* key : {"username", "language"}) Put(User() + "/" + key, "changed");
    // Only the language is changed here, so the backup may write that field and has to leave the
    // username alone.
    PlayerService::UpdateUserInfoFromLanguage("ja");
    BaseUser::AskForBackup("auto");
    Frames(10);
    EXPECT_EQ(Stored(User() + "/username"), "changed");
    EXPECT_EQ(Stored(User() + "/language"), "ja");
}

TEST_F(AccountTest, ABackupDoesNotUndoWhatTheCloudStillTakes) {
    SignIn();
    // In the slow round the energy falls from 5 to 4, and the backup sent meanwhile still holds 5;
    // it must not undo the 4. In the refused round 4 to 3 fails, and the backup holds an unchanged
    // 4; it must not replace the 1 of the other device.
    for (const auto& [cloud, stored] : {std::pair{"cloud slow 1", 4}, {"cloud refuse", 1}}) {
        UserRecord user = Database().userRecord;
        --user.tournamentEnergy;
        Play::Set(cloud);
        Database().UpdateUserData(user, {nullptr, "test", [&](bool isDone) {
                                             // The record in memory follows only after success, so
                                             // a refused change leaves no trace there.
                                             if (isDone) Database().userRecord = user;
                                         }});
        Frames(5);
        Play::Set("cloud ok");
        Database().UpdateUserData(Database().userRecord);
        // The callback refers to this round's user, so its answer has to arrive before the round
        // ends.
        Frames(90);
        EXPECT_EQ(Stored(User() + "/tournamentenergy"), stored) << cloud;
        Put(User() + "/tournamentenergy", 1);  // meanwhile, on another device
    }
}

TEST_F(AccountTest, WhatIsReadAloneIsNotWrittenBack) {
    SignIn();
    const std::string energy = User() + "/tournamentenergy";
    Put(energy, 2);
    Database().ReadEnergy();
    Frames(10);
    EXPECT_EQ(Database().userRecord.tournamentEnergy, 2);
    Put(energy, 1);  // another device has spent one
    // The record in memory still says 2. Since that was read and not changed here, it must not go
    // out again over the 1.
    Database().UpdateUserData(Database().userRecord);
    Frames(10);
    EXPECT_EQ(Stored(energy), 1);
}

// As when it was moved to another phone.
TEST_F(AccountTest, WhoseRecordIsGoneHasTheDaysAttempts) {
    SignIn();
    Put(User(), nullptr);
    GameRemoteConfig::Instance().tournament.energy.reset();  // it comes later than he does
    // Neither a stored count nor the remote setting is there when the record is read, and he still
    // has five attempts.
    Database().ReadUser({});
    Frames(10);
    EXPECT_EQ(TournamentService::Instance().Energy(), 5);
}

TEST_F(AccountTest, AnOldBackupDoesNotBringAnOldNameBack) {
    SignIn();
    Save();
    // The saved copy contains the name from before this one, and the restore must not bring that
    // back.
    Do("tap rename\ntap name_field\ntype II\ntap ok\nuntil not TournamentSetNameScene");
    const std::string name = Player().UserInfoData.name;
    Do("tap restore\nuntil yes\nwait 0.3\ntap yes\nuntil not BackupRestorePopupScene\nuntil touch_to_play");
    EXPECT_EQ(Player().UserInfoData.name, name);
}

TEST_F(AccountTest, HisRecordIsWrittenAlsoWhenNobodyTakesHisNameIntoTheResults) {
    SignIn();
    UserRecord user = Database().userRecord;
    user.currSession = "no.session";
    user.currGrand = "g1";
    bool isDone = false;
    // One call carries both fields. Whatever becomes of the session, the group field must be
    // stored and the caller told of success.
    Database().UpdateUserData(user, {nullptr, "test", [&](bool told) { isDone = told; }});
    Frames(5);
    EXPECT_TRUE(isDone);
    EXPECT_EQ(Stored(User() + "/currgrand"), "g1");
}

TEST_F(AccountTest, AGiftCodePaysOnce) {
    SignIn();
    auto redeem = [&](const char* code) {
        Json reply;
        // The reply is filled in while the frames run. If no answer comes in five frames, an empty
        // value is returned, which equals none of the expected replies.
        CloudCalls::Instance().ActivateGiftCode(code,
                                                {nullptr, "test", [&](const Json& told) { reply = told; }});
        Frames(5);
        return reply;
    };
    auto isUsed = [&] {
        bool answer = false;
        Database().CheckGiftLogExist("WELCOME", {nullptr, "test", [&](bool told) { answer = told; }});
        Frames(5);
        return answer;
    };
    // An attempt that does not reach the cloud must not use the code up: it is still unused
    // afterwards and then pays its 100.
    Play::Set("network off");
    EXPECT_EQ(redeem("WELCOME"), (Json{{"Error", CloudCalls::kNotReached}}));
    Play::Set("network on");
    EXPECT_FALSE(isUsed());
    EXPECT_EQ(redeem("WELCOME")["Result"]["0"]["number"], "100");
    EXPECT_TRUE(isUsed());
    CloudCalls::Instance().ReportGiftCode("WELCOME");
    Frames(5);
    EXPECT_EQ(redeem("WELCOME"), (Json{{"Error", 1}}));
    // A code that looks like a path gets an error of its own, different from that of a used code.
    EXPECT_EQ(redeem("../users"), (Json{{"Error", 5}}));
}

TEST_F(AccountTest, WhatACodeHasBroughtIsBackedUp) {
    SignIn();
    Win(3);
    Do("back\nwait 0.4\npopup GiftCodeScene\nuntil GiftCodeScene\nwait 0.3\ntap code_field\ntype WELCOME\n"
       "tap redeem\nuntil RewardGiftPopupScene\nwait 1");
    // Nobody has touched the save button here, so a backup can exist only because the reward
    // caused one.
    const Json backup = Stored(Backup());
    ASSERT_TRUE(backup.is_string());
    const Json saved = Json::parse(StringCompressor::DecompressString(backup.get<std::string>()));
    EXPECT_EQ(saved["mo"], Json::parse(Player().CopyForCloud())["mo"]);
}

TEST_F(AccountTest, TheSessionGoesToTheLatestWhoAsked) {
    SignIn();
    std::vector<std::string> heard;
    auto askTwice = [&] {
        for (const char* who : {"first ", "second "})
            Database().GetCurrSession({nullptr, who, [&heard, who](const CurrSessionModel& session) {
                                           heard.push_back(who + session.GroupOfTier(6));
                                       }});
        Frames(5);
    };
    Database().GetCurrSession({});  // the server has done its jobs before the test writes over them
    // Tier 6 is answered from the entry numbered 5.
    Put(PlayerCloud::PathOfSession(), {{"curr-group-5", "g5"}, {"end-session", "06/09/2025 15:30:00"}});
    askTwice();
    Play::Set("network off");
    askTwice();
    // Of two requests under way only the later is answered. Without a network it is still called,
    // with an empty group, so its caller does not wait for ever.
    EXPECT_EQ(heard, (std::vector<std::string>{"second g5", "second "}));
}

TEST_F(AccountTest, ADayAllowsSoManyBackupsAndRestores) {
    BuildSettings::Instance().LimitBackUp = 2;
    BuildSettings::Instance().LimitRestore = 1;
    SignIn();
    const std::string refused = "\nuntil NotifyPopupScene\nexpect NotifyPopupScene " +
                                LocalizeUtils::GetText("worldmap/max_number") +
                                "\nuntil not NotifyPopupScene\n";
    // These two use up the day's limit, so the third is refused until 24 hours have passed.
    Save();
    Save();
    Do("tap save" + refused + "later 24 h");
    VisitMapAnew();
    Do("wait 1\ntap player\nuntil save");
    Save();
    Do("tap restore\ntap yes\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\ntap player\ntap "
       "restore" +
       refused);
    const std::string saved = Stored(Backup());
    // The limit on restores is used up here, yet the question still comes, because the cloud's
    // game now has something that this device lacks.
    Put(Backup(), Copy("", "there"));
    Do("tap restore\nuntil yes\nwait 0.5\ntap no\nwait 0.5");  // what he has done elsewhere is his at any
                                                               // time
    Put(Backup(), saved);
    // With his own copy back in the cloud the limit holds again, until the granted item resets the
    // counts within the same day.
    Do("tap restore" + refused + "grant ResetBackupRestore 0 1\ntap restore\nuntil yes");
}

TEST_F(AccountTest, ARestoreAsksAlsoWhereBothGamesLookTheSame) {
    SignIn();
    Save();
    // The rune comes after the save, so a restore would take it away although the two games may
    // look alike to him.
    Do("grant Rune 2 1 3 7\ntap restore\nuntil cloud/go_on 5");
}

TEST_F(AccountTest, WhatIsDeletedCannotBeRestored) {
    SignIn();
    Do("grant Ruby 0 4321");
    Save();
    // Kept now, because deleting also signs him out and the path would then be built from another
    // user.
    const std::string backup = Backup();
    Do("tap delete\ntap yes\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 0.5");
    EXPECT_FALSE(Auth::IsUserLoggedIn);
    EXPECT_EQ(Stored(backup), "");
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem);
    // Signing in again must find nothing, in the cloud or on the device: there is no question, and
    // he keeps a beginner's rubies.
    Do("tap player\ntap sign_in\nuntil save\nwait 0.5");
    EXPECT_FALSE(SSSceneManager::Instance().IsSceneActive("RequirePopupBackupScene"));
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem);
}

TEST_F(AccountTest, ABadBackupChangesNothing) {
    SignIn();
    Save();
    const std::string good = Stored(Backup());
    const Json before = PlayerProgress();
    // Each is broken at another stage. The first is half the text, cut at a multiple of four so
    // that whole Base64 groups remain: 1004 characters become 500. Then come text that was not
    // packed, packed games with parts missing or of the wrong type, and a good one whose first
    // four bytes are replaced.
    for (const std::string& bad : {good.substr(0, good.size() / 8 * 4), std::string("hello"),
                                   StringCompressor::CompressString(R"({"level": 3})"),
                                   StringCompressor::CompressString(R"({"mo": [1]})"),
                                   ToBase64("\xff\xff\xff\x7f" + FromBase64(good)->substr(4))}) {
        Put(Backup(), bad);
        Do("tap restore\ntap yes\nexpect error cannot be restored\nuntil NotifyPopupScene\nexpect "
           "NotifyPopupScene " +
           LocalizeUtils::GetText("social/backup_damaged") + "\nuntil not NotifyPopupScene");
        EXPECT_EQ(PlayerProgress(), before);
        // The bad copy stays in the cloud and the attempt does not count against the day's
        // restores.
        EXPECT_EQ(Stored(Backup()), bad);
        EXPECT_EQ(Player().Daily.BackupRestore.number_restore, 0);
    }
}

// His other device has got an update that this one lacks.
TEST_F(AccountTest, AGameThatNeedsALaterVersionIsLeftAlone) {
    Play::Set("offers held");
    SignIn();
    Save();
    Json copy = Json::parse(Player().CopyForCloud()), money = {{"needs", "9.0.0"}};
    // The cloud's game asks for a higher version than this one, and its extra mark makes it the
    // later one.
    money.update(copy["mo"]);
    copy["mo"] = money;
    copy["13"]["1"]["elsewhere"] = 1;
    const std::string backup = Backup(), packed = StringCompressor::CompressString(copy.dump());
    Put(backup, packed);
    const Json before = PlayerProgress();
    const std::string question = "\nuntil RequirePopupScene\nexpect RequirePopupScene " +
                                 LocalizeUtils::GetText("social/game_needs_update") + "\ntap no\nwait 0.5\n";
    Do("tap save" + question + "tap restore" + question + "back\nwait 0.5");
    // After the two errands he starts himself, these are the ways in which the game saves without
    // him. None may replace the copy.
    Win(5);
    PlayerCloud::Instance().AutoSaveToCloud("test");
    Ownership::Instance().SaveChanges("test");
    Frames(120);
    EXPECT_EQ(Stored(backup), packed);
    Do(std::string("tap player\nwait 0.5\ntap sign_out\nuntil yes\nwait 0.3\ntap yes") + kToAccount +
       "until sign_in");
    // Declining the update leaves him signed out, with the game he had before signing in.
    Do("tap sign_in" + question);
    EXPECT_FALSE(Auth::IsUserLoggedIn) << "else his next battles would belong to neither game";
    EXPECT_EQ(Stored(backup), packed);
    EXPECT_EQ(PlayerProgress()[1], before[1]);
}

// The question may stay open in his pocket while he plays with the tablet.
TEST_F(AccountTest, WhoSavesSeesWhatHasComeIntoTheCloudMeanwhile) {
    Play::Set("offers held");
    SignIn();
    Save();
    Do("grant Ruby 0 7\ntap save\nuntil yes\nwait 0.5");
    // Taken before map 5 is won, so the tablet's game and this one each have something that the
    // other lacks.
    const std::string tablet = Copy("", "there");
    Win(5);
    Put(Backup(), tablet);
    // The yes was meant for the cloud as it was when the question opened. The cloud has to be
    // looked at again before writing, and a new question comes instead.
    Do("tap yes\nuntil RequirePopupBackupScene");
    EXPECT_EQ(Stored(Backup()), tablet);
}

TEST_F(AccountTest, NobodyReachesAnotherPlayersRecords) {
    SignIn();
    Save();
    Put("/users-backup/other", Stored(Backup()));
    auto load = [&](const std::string& id) {
        // Stays empty if no answer comes, so a missing answer is not mistaken for a refusal.
        std::optional<RestoreResult> result;
        Database().RestoreGameOf(id, {nullptr, "test", [&](RestoreResult told) { result = told; }});
        Frames(5);
        return result;
    };
    EXPECT_EQ(load("other"), RestoreResult::Failed);
    BuildSettings::Instance().IsTest = true;
    // An id becomes part of a path, so an empty one or one with slashes must not lead to some
    // other place. These fail even with the test setting on.
    for (const char* id : {"", "other/", "/other", "../users/other"})
        EXPECT_EQ(load(id), RestoreResult::Failed) << id;
    EXPECT_EQ(load("other"), RestoreResult::Failed) << "the cloud has its own rule";
    Play::Set("account Support");
    Auth::Instance().SignInGoogle();
    Frames(20);
    EXPECT_EQ(load("other"), RestoreResult::Done);

    UserRecord other;
    other.userId = "other";
    std::optional<bool> isWritten;
    // Being allowed to read another's game does not include writing his record. The optional shows
    // that the refusal was really answered.
    Database().UpdateUserData(other, {nullptr, "test", [&](bool isDone) { isWritten = isDone; }});
    Database().BlockUserByID(Auth::GetUserId(), true, {});
    Frames(10);
    EXPECT_EQ(isWritten, false);
    EXPECT_TRUE(Stored("/users/other").is_null());
    EXPECT_FALSE(Database().userRecord.block);
}

TEST_F(AccountTest, TheGateAsksForASignInAndANameHasItsLength) {
    OpenAccount();
    // Backing out of the sign-in leaves the name scene open, so the next steps go on there without
    // opening it again.
    Do("tap rename\ntap ok\nuntil RequirePopupLogin\nback\nuntil NotifyPopupScene\nexpect NotifyPopupScene " +
       LocalizeUtils::GetText("social/not_authenticated") + "\nuntil not NotifyPopupScene");
    Do("tap name_field\ntype Grace\ntap ok\ntap RequirePopupLogin/sign_in\nuntil not TournamentSetNameScene\n"
       "until not NotifyPopupScene");
    EXPECT_EQ(Stored(User() + "/username"), "Grace");
    // Twenty characters are the most: 20 are taken and 21 are not. A name with blanks around it is
    // not taken as typed, and letters outside ASCII are allowed.
    for (const auto& [name, isTaken] : {std::pair<std::string, bool>{" Ada ", false},
                                        {"     ", false},
                                        {std::string(21, 'a'), false},
                                        {std::string(20, 'a'), true},
                                        {"Åsa!", true}}) {
        // The scene closes after a name is taken and stays open after a refusal.
        if (!SSSceneManager::Instance().IsSceneActive("TournamentSetNameScene")) Do("tap rename");
        world.FindComponent<InputField>()->SetText(name);
        Do("tap ok\nwait 3");
        EXPECT_EQ(Player().UserInfoData.name == name, isTaken) << name;
    }
}

TEST_F(AccountTest, TheGamesServiceIsAskedForBeforeWhatNeedsIt) {
    Play::Set("network off");
    Open("WorldMap");
    int runs = 0;
    // The count runs on through all three rounds, so the last 1 also shows that the two earlier
    // requests are not made up for once the network is back.
    for (const auto& [steps, expected] :
         {std::pair{"back", 0}, {"tap yes", 0}, {"set network on\ntap yes", 1}}) {
        LoginController::Instance().Login({nullptr, "test", [&] { ++runs; }});
        Do(std::string("until yes\nwait 0.5\n") + steps);
        Frames(240);
        EXPECT_EQ(runs, expected) << steps;
    }
    EXPECT_TRUE(WasTold("social/not_authenticated"));
}

TEST_F(AccountTest, APurchaseIsLoggedWithItsOrder) {
    SignIn();
    Store::Instance().confirmed = [](const Store::Purchase& bought) {
        // The comma logs the purchase first and then returns true, whatever becomes of the log.
        return Database().LogIAPTransaction(bought), true;
    };
    Store::Instance().Connect({{"rubies"}}, {});
    Do("set store confirm\nwait 0.1");
    Store::Instance().Buy("rubies");
    Frames(10);
    const Json log = Stored("/users-log");
    // Stops here if the log does not have exactly one entry, as the lines below read the first
    // one.
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log.front()["uid"], Auth::GetUserId());
    EXPECT_EQ(log.front()["orderId"], log.front()["data"]["transaction_id"]);
}

// ---- a cloud that fails ----

struct Errand {
    // Becomes part of the test's name, so it may hold only letters and digits.
    const char* name;
    const char* steps;  // up to the last touch
    // The touch that starts the request. It stands apart from the steps so that the trouble can be
    // set just before it.
    const char* last;
    // Whether the errand changes the cloud. It decides which cases are run and what may be
    // different afterwards.
    bool writes;
};
constexpr Errand kErrands[] = {
    {"SignIn", "", "sign_in", false},      {"Rename", "tap rename\ntap name_field\ntype X", "ok", true},
    {"Save", "tap save", "yes", true},     {"Restore", "tap restore", "cloud/go_on", false},
    {"Delete", "tap delete", "yes", true},
};
struct Penalty {
    const char* name;
    const char* set;
};
// Slow means 40 seconds, less than the 45 that the test waits, so that a late answer still arrives
// within it.
constexpr Penalty kTroubles[] = {
    {"Offline", "network off"}, {"Slow", "cloud slow 40"}, {"Refused", "cloud refuse"}};

struct FailingCloudTest : AccountTest, testing::WithParamInterface<std::tuple<Errand, Penalty, bool>> {};

TEST_P(FailingCloudTest, ThePlayerIsToldAndLosesNothing) {
    // The third value says whether the trouble begins at once or while the errand is under way.
    const auto [errand, trouble, isInTheMiddle] = GetParam();
    const bool isSignIn = errand.last == std::string_view("sign_in");
    const bool isSlow = trouble.name == std::string_view("Slow");
    if (isSignIn) {
        OpenAccount();
    } else {
        SignIn();
        Save();
    }
    // Comes after the save, so the device holds something that the cloud lacks and that a failed
    // errand could lose.
    Do("grant Ruby 0 7");
    auto state = [&] {
        const auto& counts = Player().Daily.BackupRestore;
        // All backups and user records are compared, so a write to the wrong place would show as
        // well.
        return Json{PlayerProgress(), Stored("/users-backup"), Stored("/users"), counts.number_backup,
                    counts.number_restore};
    };
    const Json before = state();
    Do(errand.steps);
    // In the middle: the first request has got through, unless it is the only one.
    Play::Set(isInTheMiddle ? "cloud slow 1" : trouble.set);
    Do(std::string("tap ") + errand.last);
    // Cleared after the touch, so only what he is told about this errand counts.
    notices.clear();
    if (isInTheMiddle) {
        // A write is refused as it is sent, which is when the read before it has been answered.
        const bool isRefused = trouble.name == std::string_view("Refused");
        // With one second of delay, 70 frames let the first answer in and the next request go out.
        // Ten frames end before any answer: enough for an errand with a single request, and needed
        // for a refusal, which has to be set before the write is sent.
        Frames((errand.writes || isSignIn) && !isRefused ? 70 : 10);
        Play::Set(trouble.set);
    }
    Frames(45 * 60);
    Play::Set("network on");
    Play::Set("cloud ok");

    EXPECT_FALSE(notices.empty());
    EXPECT_FALSE(SSSceneManager::Instance().IsShowLoading());
    // The one case in which the cloud may change: the write was already under way and arrives
    // late. He is told that the cloud is slow, and the name on the device has to agree with the
    // stored one.
    if (isSlow && isInTheMiddle && errand.writes) {
        EXPECT_TRUE(WasTold("social/cloud_slow"));
        EXPECT_NE(state(), before) << "a write that arrives late counts";
        EXPECT_EQ(Player().UserInfoData.name, Stored(User() + "/username"));
    } else {
        EXPECT_EQ(state(), before);
        for (const char* done : {"social/backup_finish", "social/restore_finish", "social/backup_deleted"})
            EXPECT_FALSE(WasTold(done));
    }
    // A failed deletion must not sign him out, nor a failed sign-in leave him half signed in.
    EXPECT_EQ(Auth::IsUserLoggedIn, !isSignIn);
    // The page has to be still there and answer to the back button, not be stuck behind a loading
    // screen.
    Do("expect BackupRestorePopupScene\nback\nuntil not BackupRestorePopupScene 1");
}

// Refusals are left out for errands that do not write: three writing errands with six cases each
// and two others with four make 26.
std::vector<std::tuple<Errand, Penalty, bool>> FailingCases() {
    std::vector<std::tuple<Errand, Penalty, bool>> cases;
    for (const Errand& errand : kErrands)
        for (const Penalty& trouble : kTroubles)
            for (bool isInTheMiddle : {false, true})
                if (errand.writes || trouble.name != std::string_view("Refused"))
                    cases.emplace_back(errand, trouble, isInTheMiddle);
    return cases;
}
// GoogleTest needs names that are unique and made of letters, digits or underscores, such as
// SaveSlowMidway.
std::string NameOfCase(const testing::TestParamInfo<FailingCloudTest::ParamType>& info) {
    return std::string(std::get<0>(info.param).name) + std::get<1>(info.param).name +
           (std::get<2>(info.param) ? "Midway" : "");
}
INSTANTIATE_TEST_SUITE_P(ForEachRecord, FailingCloudTest, testing::ValuesIn(FailingCases()), NameOfCase);

// ---- the start ----

TEST_F(AccountTest, AnOldVersionIsStopped) {
    // The game's own version is still let in; one higher stops it. The higher value is set while
    // the game runs and takes effect at the next way through the title.
    Play::Set("remote.force_update " + std::to_string(BuildSettings::GetVersionToInt()));
    Open("WorldMap");
    Do("wait 1\nexpect not ForceUpdatePopup\nset remote.force_update " +
       std::to_string(BuildSettings::GetVersionToInt() + 1));
    VisitMapAnew();
    Do("until ForceUpdatePopup\nexpect ForceUpdatePopup/text " +
       LocalizeUtils::GetText("social/notify_update_client") +
       "\nback\ntap ok\nwait 1\nexpect ForceUpdatePopup");
    // The popup cannot be left by back or ok, and after a new start the title does not offer its
    // button.
    SSSceneManager::Instance().Screen("MainMenu");
    Do("wait 8\nexpect ForceUpdatePopup\nexpect not touch_to_play");
}

TEST_F(AccountTest, ALateServerStillSetsTheClock) {
    LoadScene("Boot", world.Root());
    // The device's clock is 26 hours ahead and the server does not answer in time, yet the game
    // has to start.
    Do("set cloud slow\nset clock +26h\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap");
    EXPECT_FALSE(TimeManager::Instance().IsSyncedTimeWithServer);
    Do("wait 45");
    EXPECT_TRUE(TimeManager::Instance().IsSyncedTimeWithServer);
    // Once the answer has come, the server's time counts and the 26 hours are gone, even though
    // the game has long been running.
    EXPECT_LT(std::chrono::abs(CloudCalls::TimeServer() - CloudWorld::Now()), std::chrono::minutes(1));
    EXPECT_EQ(CloudCalls::Instance().Country(), "us");
}

struct RegionCase {
    const char *language, *country;
    bool isBlocked;
};
struct RegionTest : AccountTest, testing::WithParamInterface<RegionCase> {
    struct Phone : Device {
        std::string Language() override { return GetParam().language; }
    };
    struct Server : CloudFunctions {
        // Every function gets the same reply, since the start needs only the time and the country
        // from it.
        void Call(const std::string&, const Json&, Callback<const Result&> answer) override {
            const Json time = {{"datetime", "2025-06-02T10:00:00Z"}, {"country", GetParam().country}};
            Answers::Add(answer, Result{true, true, time});
        }
    };
    // The base fixture is built first, so these replace whatever it has set up, and they are in
    // place before the test opens a scene.
    RegionTest() {
        Device::Use(std::make_unique<Phone>());
        CloudFunctions::Use(std::make_unique<Server>());
    }
    // Both replacements serve the whole program and read GetParam, which is valid only within a
    // parameterized test, so they must not outlast this one.
    ~RegionTest() override {
        Device::Use(std::make_unique<Device>());
        CloudFunctions::Use(nullptr);
    }
};

TEST_P(RegionTest, OneRegionMayNotPlay) {
    // The first two cases share a language and differ in country, so the language alone does not
    // block anyone.
    Open(GetParam().isBlocked ? "NotifyRequirePopupScene" : "WorldMap");
}
INSTANTIATE_TEST_SUITE_P(ForEachRecord, RegionTest,
                         testing::Values(RegionCase{"zh-Hant", "CHN", true},
                                         RegionCase{"zh-Hant", "tw", false}, RegionCase{"zh", "cn", false}));

struct RemoteCase {
    const char* set;
    // What is expected after the start: whether the switches arrived, whether the tournament has
    // its energy settings, and whether an error was reported.
    bool hasSwitches, hasTournament, isTold;
};
struct RemoteSettingsTest : AccountTest, testing::WithParamInterface<RemoteCase> {};

TEST_P(RemoteSettingsTest, WhatIsMissingOrBrokenLeavesTheDefaults) {
    const RemoteCase& c = GetParam();
    // The first switch is a proper value; the second is no boolean and has to count as missing.
    for (const char* set : {c.set, "remote.switch_rating false", "remote.skip_all_tut yes"}) Play::Set(set);
    LoadScene("Boot", world.Root());
    // The listener is set aside while the broken settings are read, and put back before the last
    // steps.
    const auto listener = std::exchange(Log::listener, nullptr);
    Frames(5 * 60);
    const GameRemoteConfig& remote = GameRemoteConfig::Instance();
    // The default is true and the cloud says false, so false shows that the setting arrived.
    // Offline the default remains.
    EXPECT_EQ(remote.GetValue(GameRemoteConfig::switchRating, true), !c.hasSwitches);
    EXPECT_TRUE(remote.GetValue(GameRemoteConfig::skip_all_tut, true));
    // Nobody has set this one, so the default given by the caller comes back.
    EXPECT_EQ(remote.GetValue(GameRemoteConfig::HeroSkinOffer, 4), 4);
    EXPECT_EQ(TournamentService::Instance().Config.energy.has_value(), c.hasTournament);
    // An unreachable cloud is not reported as a broken configuration; a missing or unreadable one
    // is.
    EXPECT_EQ(WasTold("Can't Load Config Arena"), c.isTold);
    Log::listener = listener;
    // Whatever was missing, the game has to get as far as the map.
    Do("tap touch_to_play\nuntil WorldMap");
}
// The last two break the tournament's settings in different ways: one is JSON that stops too
// early, the other is valid JSON with a list in place of a number.
INSTANTIATE_TEST_SUITE_P(
    ForEachRecord, RemoteSettingsTest,
    testing::Values(RemoteCase{"network on", true, true, false},
                    RemoteCase{"network off", false, false, false},
                    RemoteCase{"remote.tournamentconfig none", true, false, true},
                    RemoteCase{R"(remote.tournamentconfig {"energy":{"max":5)", true, false, true},
                    RemoteCase{R"(remote.tournamentconfig {"energy":{"max":[]}})", true, false, true}));

}  // namespace
