// Whatever lies on a device and in the cloud when somebody signs in, and whatever he does then: each game is
// still somewhere, he owns what he has paid for, once, and nobody gets what another has paid for. Whoever
// adds a way into an account or out of it adds a row.
#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <random>

#include "cloud/cloud_claim.h"
#include "cloud/cloud_test.h"
#include "cloud/ownership.h"
#include "cloud/player_service.h"
#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "data/records/trial_of_gods.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
#include "framework/text/text_codec.h"
#include "framework/time/time_manager.h"
#include "player/counters.h"
#include "player/past_period.h"
#include "player/taken_receipts.h"
#include "progression/runes/owned_runes.h"
#include "rewards/sale_goods.h"

namespace {

// What the device holds before Ben signs in. EveryGameFindsItsPlayer builds it: in the last three
// somebody has signed in with the game, played, signed out and played on, Ben in HisBefore and Ade
// in the other two. The order counts, for the test compares with >= to tell those who have signed
// in before, and the games of the other account, from the rest. kHere names them in the same
// order.
enum class Here { NewGame, Map3, Map30, HisBefore, Ades, BoughtByAde };
// What lies under Ben's account, made from a copy of the device's game: Older lacks its last day,
// Newer has one more day and a purchase, Another has a different name, a day of its own and a
// purchase. kThere has to keep this order.
enum class There { Nothing, Same, Older, Newer, Another };
// One thing that Ben may do after he has signed in. The answer goes to SignInAs(), the steps are a
// script for Do(). The words EARLIER, RESTORE, TAKE BACK and HOME in the steps are no commands of
// that script: EveryGameFindsItsPlayer replaces them by what it does itself.
struct Way {
    const char* name;
    const char* answer;  // when he is asked which game he wants; "no": that on the device is not his
    const char* steps;
    bool isHisInTheEnd = true;  // the game in hand
    // With isDeleted the copy in the cloud is not looked for afterwards. With isLost just the
    // games in the cloud count in the end, since what lay on the device has gone with it.
    bool isDeleted = false, isLost = false;
};
// GoogleTest finds this by the type of its argument and prints the name of the row when a case
// fails, where it would print the bytes of the struct otherwise.
void PrintTo(const Way& way, std::ostream* out) { *out << way.name; }
// It begins with a line break so that it can be appended to a script whose last line is still
// open. GoHome() skips that character. The wait for the notice to vanish keeps the next tap from
// hitting it.
constexpr const char* kHome =
    "\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nuntil not NotifyPopupScene\nwait 1";
// The place of a row matters, too: Records() deals the rows out by counting them, so a new one in
// the middle moves others between the short run and the long one. " HOME" within a step stands for
// kHome and needs its leading space, which is replaced with it.
const Way kWays[] = {
    {"PlaysOn", "device/go_on", "won 4\nwait 1"},
    {"TakesTheOther", "cloud/go_on", "won 4\nwait 1"},
    {"WantsNeither", "neither", "won 4\nwait 1"},
    {"LeavesTheOther", "no", "won 4\nwait 1"},
    {"Saves", "device/go_on", "tap player\nuntil save\nwait 0.3\ntap save\ntap yes\nwait 1\nback"},
    {"Restores", "cloud/go_on", "RESTORE"},
    {"BringsTheOtherBack", "cloud/go_on", "EARLIER"},
    {"SignsOut", "device/go_on",
     "won 8\nwait 1\ntap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\nwait "
     "0.2 HOME",
     false},
    {"BuysAndSignsOut", "device/go_on",
     "buy ruby1\nwait 1\ntap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\n"
     "wait 0.2 HOME",
     false},
    {"TakesItBack", "device/go_on", "TAKE BACK"},
    {"TakesItBackAndLosesTheDevice", "device/go_on", "TAKE BACK", true, false, true},
    {"Deletes", "device/go_on", "tap player\nuntil delete\nwait 0.3\ntap delete\ntap yes\nwait 0.5", false,
     true},
    {"LosesTheDevice", "device/go_on", "wait 0.1", true, false, true},
    {"TakesTheOtherAndLosesTheDevice", "cloud/go_on", "wait 0.1", true, false, true},
};

// Plays several people on one device, with a cloud whose contents the tests write themselves. They
// edit saved games as JSON: record "13" is the lineage, with the game's name in "0", its days in
// "1", its map in "6", its rubies in "8", when it was played in "9", its purchases in "13", a mark
// that it waits for a choice in "14", and in "15" the days of games that it was preferred to.
struct SharedDevice : CloudTest {
    // The rubies that the product ruby1 brings. The expected sums are built from it, so a purchase
    // that is lost or counted twice shows as a difference of 550.
    static constexpr int kPack = 550;

    // The form in which a game lies in the cloud: its JSON as compressed text. LineageOf() is the
    // way back. Where several games are kept in one place they are joined by blanks, so the packed
    // text must have none of its own, as GamesInCloud() splits it there.
    static std::string Pack(const Json& copy) {
        return StringCompressor::CompressString(JsonTree::Print(copy));
    }
    // The game in hand, as somebody else might have saved it.
    static Json Copy() {
        // The lineage sums up map, rubies and purchases, and is brought up to date first, so that
        // the copy does not carry the sums from before the last steps.
        Player().Lineage.Update();
        return Json::parse(Player().CopyForCloud());
    }
    // The same, as another game that was begun elsewhere.
    static Json OtherGame(const char* name) {
        // The name and the days alone are new. Map, money and receipts are those of the game in
        // hand at this moment, so tests that want the other game to be behind call this before
        // they win more maps, and those that want it ahead set "6" themselves.
        Json copy = Copy();
        copy["13"]["0"] = name, copy["13"]["1"] = {{"elsewhere", 1}};
        return copy;
    }
    // As a double, because it is multiplied with rubies, which are doubles, too.
    static double Bought() { return static_cast<double>(Player().ShopData.CountReceived()); }
    static Lineage LineageOf(const std::string& packed) {
        return BaseUser::LineageOf(StringCompressor::DecompressString(packed));
    }
    // Writes a purchase of ruby1 into a copy as if another device had made it. The receipt, what
    // it brought, both counts and both sums of rubies have to agree, or the game would claim a
    // purchase without its money. It uses one fixed receipt, so it fits a copy once: a second call
    // would raise the counts and the rubies but add no receipt.
    static void AddPurchase(Json& copy) {
        copy["13"]["1"]["only bought+"] = 1;
        copy["sh"]["41"]["bought elsewhere"] = "ruby1";
        copy["sh"]["42"]["bought elsewhere"] = {{"0", kPack}};
        // A count that is missing starts at 0, as in a game that has bought nothing so far. The
        // rubies below have to be there already, since reading a missing number as a double
        // throws.
        for (auto [record, count] : {std::pair{"sh", "07"}, {"13", "13"}})
            copy[record][count] = copy[record].value(count, 0) + 1;
        for (auto [record, rubies] : {std::pair{"mo", "g"}, {"13", "8"}})
            copy[record][rubies] = copy[record][rubies].get<double>() + kPack;
    }
    // The id that the sign-in gives to an account of this name, so that a test can fill its place
    // in the cloud before anybody has signed in. It is the 64-bit FNV-1a hash, which wraps around
    // on overflow, written as "u" and 16 hexadecimal digits. If the two ways ever differed, Put()
    // would write where nobody reads.
    static std::string IdOf(const std::string& account) {
        uint64_t hash = 14695981039346656037u;
        for (char c : account) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
        return fmt::format("u{:016x}", hash);
    }
    void GoHome() { Do(kHome + 1); }
    // Whether the last SignInAs() met the question whose the game on the device is, and the
    // question which of two games he wants. Each sign-in sets both anew, so they have to be read
    // before the next one.
    bool wasAskedWhose = false, wasAsked = false;
    // Signs in as whoever the games service knows, and answers.
    void SignInAs(const std::string& name, const std::string& answer) {
        // The first question gets a yes for whatever answer is neither "no" nor "neither". An
        // empty answer or a plain "yes" is thus enough where no second question is expected; if
        // one came, Choose() would find no card of that name.
        Play::Set("account " + name);
        Auth::Instance().SignInGoogle();
        Frames(60);
        wasAskedWhose = SSSceneManager::Instance().IsSceneActive("RequirePopupScene");
        if (wasAskedWhose)
            Do((answer == "no"        ? "tap no"
                : answer == "neither" ? "back"
                                      : "tap yes") +
               std::string("\nwait 0.5"));
        // Looked up after the first answer, because the second question follows from it: whoever
        // says that the game is not his may still be asked about others.
        wasAsked = SSSceneManager::Instance().IsSceneActive("RequirePopupBackupScene");
        // With "no" the game on the device is not his, so if two cards are shown he takes the one
        // of the cloud.
        wasAsked ? Choose(answer == "no" ? "cloud/go_on" : answer) : Settle();
    }
    // As the map asks him.
    void AnswerMap(const std::string& answer) {
        // A failed ASSERT leaves this method and not the test that has called it, so the test goes
        // on with its own checks.
        ASSERT_TRUE(Ownership::Instance().HasToChoose());
        Ownership::Instance().AskToChooseGame(Ownership::Instance().otherGame);
        Do("until RequirePopupBackupScene\nwait 0.5");
        Choose(answer);
    }
    // Waits until the sign-in or the choice has had its effect. When another game was taken up the
    // title opens again, and the way to the map is walked here; otherwise the map is still there
    // and nothing is tapped. The frames at the end give time to what the cloud answers after the
    // map has opened.
    void Settle() {
        Frames(60);
        const SSSceneManager& scenes = SSSceneManager::Instance();
        if (scenes.IsShowLoading() || !scenes.IsSceneActive("WorldMap")) GoHome();
        Frames(60);
    }
    // Of both games side by side. He has what its card has shown him, and what was bought in a third one.
    void Choose(const std::string& answer) {
        // "device/go_on" gives the card "device", whose rubies are in the label device/ruby.
        // "neither" has no slash, so find() returns npos and the whole word remains.
        const std::string card = answer.substr(0, answer.find('/'));
        // With "neither" no card is taken, and what he has in hand already is the least that he
        // must have afterwards. The number is read before the tap, as the cards are gone after it.
        const double shown = answer == "neither"
                                 ? Player().MoneyData.Ruby()
                                 : std::stod(Play::ShownText(*Play::FindShown(card + "/ruby")));
        Do("tap RequirePopupBackupScene/" + answer + "\nwait 0.5");
        Settle();
        // Not an equality: money that was bought in a third game may arrive on top of what the
        // card has promised. Tests that know the exact sum check it themselves.
        EXPECT_GE(Player().MoneyData.Ruby(), shown) << answer;
    }
    // Map 4 is won here, and map 9 in the cloud.
    void PlayOnElsewhere() {
        // Leaves the same game twice: on the device at map 4, and in the account of Cat at map 9
        // with all that the device has. The next look at the cloud therefore finds a newer copy
        // and no second game.
        Open("WorldMap");
        Do("set offers held\nwait 1\nwon 4");
        SignInAs("Cat", "");
        const std::string onPhone = JsonTree::Print(Copy());
        Do("won 9\nwait 1");
        Put("/users-backup/" + IdOf("Cat"), Pack(Copy()));
        // Puts the game in hand back to map 4 without a word to the cloud, as if map 9 had been
        // won on another device.
        BaseUser::ReplaceWithCopy(onPhone);
    }
    // Needs the map on the screen, and leaves the two cards open. So a test can look at what they
    // show, or tap "neither" to get to the next game, before it chooses.
    void OpenEarlier() {
        Do("tap player\nuntil earlier\nwait 0.5\ntap earlier\nuntil RequirePopupBackupScene\nwait 0.5");
    }
    void TakeEarlier() { OpenEarlier(), Choose("cloud/go_on"); }
    // In Cat's account: the games "2" and "3", which TakeEarlier() takes up in this order.
    void KeepTwoOthers() {
        // Both get a day of their own in place of the shared "elsewhere", so that neither looks
        // like a copy of the other. The time of play decides their order, the latest first:
        // 2,999,999,998 for the game "2" comes before 2,999,999,997 for "3".
        std::vector<std::string> kept;
        for (int64_t number : {2, 3}) {
            const std::string name = std::to_string(number);
            Json game = OtherGame(name.c_str());
            game["13"]["1"] = {{name, 1}}, game["13"]["9"] = 3'000'000'000 - number;
            kept.push_back(Pack(game));
        }
        // This replaces whatever was kept for Cat before.
        Put("/users-backup-kept/" + IdOf("Cat"), Join(kept, " "));
    }
    void SignOut() {
        Do("tap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\nwait 0.2");
        GoHome();
    }

    // Gathers the places where a game can lie after somebody has come or gone: in hand, in the
    // drawer without a name, where the game from before the sign-in waits, in the drawer of the
    // account, and in both places of the cloud. A game that is in none of them is lost.
    std::vector<Lineage> AllGames(const std::string& account) {
        Player().Lineage.Update();
        std::vector<Lineage> games{Player().Lineage};
        // An empty drawer gives an empty text and is left out. The copies in the drawers are plain
        // JSON, so they go to BaseUser::LineageOf() without being unpacked first.
        for (const std::string& drawer : {std::string(), account})
            if (const std::string copy = BaseUser::CopyInDrawer(drawer); !copy.empty())
                games.push_back(BaseUser::LineageOf(copy));
        for (const Lineage& game : GamesInCloud(account)) games.push_back(game);
        return games;
    }
    // The games of an account, with that of /users-backup/ in front. Tests rely on this when they
    // take element 0 as the current one; if that place is empty, the first of the kept ones is
    // there instead.
    std::vector<Lineage> GamesInCloud(const std::string& account) {
        std::vector<Lineage> games;
        for (const char* place : {"/users-backup/", "/users-backup-kept/"}) {
            const Json stored = Stored(place + account);
            // A place that was never written or was emptied with {} is null and no string. It
            // becomes an empty text here, which has no words and so no games.
            const std::string text = stored.is_string() ? stored.get<std::string>() : "";
            for (std::string_view packed : Words(text)) games.push_back(LineageOf(std::string(packed)));
        }
        return games;
    }
    // A game lives on if some copy has everything that was played in it. An older copy has lost
    // something, and one that has gone its own way lacks a part, so neither of them counts.
    static bool Lives(const Lineage& game, const std::vector<Lineage>& all) {
        return std::ranges::any_of(all, [&](const Lineage& other) {
            const CopyRelation kin = other.CompareTo(game);
            return kin == CopyRelation::Same || kin == CopyRelation::Newer;
        });
    }
};
// Takes one value from each axis: what is here, what is there, and what he does. Records() picks
// the combinations.
struct OwnershipTest : SharedDevice, testing::WithParamInterface<std::tuple<Here, There, Way>> {};

// She begins anew on each new phone, and goes on with that game.
TEST_F(SharedDevice, WhatSheHasPaidForComesToEachNewGameOfHers) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    // Made before the purchase is added, so the game in hand has map 9 without any purchase, and
    // the one in the cloud has the same map with one.
    Json paid = OtherGame("the buyer's");
    AddPurchase(paid);
    const std::string cat = IdOf("Cat");
    Put("/users-backup/" + cat, Pack(paid));
    for (int phone = 1; phone <= 3; ++phone) {
        // A new value here makes the same process pass for another phone. Together with
        // BecomeNewGame() she then holds a game at map 9 that has nothing in common with the one
        // of the turn before.
        Preferences::Instance().SetText(PlayerPrefsConstants::PRIZE_DEVICE, std::to_string(phone));
        Player().Lineage.BecomeNewGame();
        SignInAs("Cat", "device/go_on");
        Frames(120);
        EXPECT_TRUE(Player().ShopData.HasReceived("bought elsewhere")) << phone;
        // One pack on each phone, and not one more with each turn: the same receipt is found in
        // her account three times and pays once in each new game.
        EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack);
        EXPECT_EQ(Player().Lineage.map, 9);
        Player().Lineage.isTried = false;  // she plays it on another one
        SignOut();
        EXPECT_EQ(Player().Lineage.map, 9) << "the game on this phone, as it was";
        EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem);
        // Without this the next phone would find the account's game of the last one in its drawer,
        // which a new phone does not have.
        BaseUser::EmptyDrawer(cat);
    }
}

TEST_F(SharedDevice, WhoHasPaidWithoutAnAccountFindsItInHisOwnThoughAFriendWasFirst) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9\nbuy ruby1\nwait 0.5");
    // The friend comes first and says no, the owner says yes, and a third one comes when the game
    // is already in the owner's account. After each of them the purchase still lies on the device.
    for (const auto& [name, isTaken] : {std::pair{"Friend", false}, {"Owner", true}, {"Third", false}}) {
        SignInAs(name, isTaken ? "device/go_on" : "no");
        EXPECT_EQ(Player().Lineage.map == 9, isTaken) << name;
        EXPECT_EQ(Player().ShopData.CountReceived() == 1, isTaken) << name;
        SignOut();
        EXPECT_EQ(Player().ShopData.CountReceived(), 1u) << "it waits here";
    }
}

TEST_F(SharedDevice, AFriendReachesTheGameOnTheDeviceOnlyBySigningOut) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1");
    // Copied before map 9 and the purchase, so the games that both friends get in the cloud below
    // have two maps and no receipt.
    Json theirs = Copy();
    theirs["13"]["6"] = 2;
    Do("won 9\nbuy ruby1\nwait 0.5");
    for (const char* name : {"Friend", "Another"}) {
        theirs["13"]["0"] = name, theirs["13"]["1"] = {{name, 1}};
        Put("/users-backup/" + IdOf(name), Pack(theirs));
        SignInAs(name, "no");
        EXPECT_TRUE(wasAskedWhose);
        EXPECT_EQ(Player().ShopData.CountReceived(), 0u);
        TakeEarlier();
        // Taking up the game that was here before ends the sign-in, as it belongs to nobody's
        // account. If he stayed signed in, her purchase would go into his.
        EXPECT_FALSE(Auth::IsUserLoggedIn);
        EXPECT_EQ(Player().ShopData.CountReceived(), 1u);
        EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack);
    }
}

// Bought before he signed in; his old game has the rubies from then on, and whichever he goes back to.
TEST_F(SharedDevice, RubiesGoWithHimFromGameToGame) {
    Open("WorldMap");
    Do("set account Ann\nset store confirm\nset offers held\nwait 1");
    Json old = OtherGame("old");
    old["13"]["6"] = 12;
    Put("/users-backup/" + IdOf("Ann"), Pack(old));
    Do("won 3\nbuy ruby1\nwait 0.5");
    SignInAs("Ann", "device/go_on");
    Do("won 4");
    const double initial = BuildSettings::Instance().InitialGem;
    // A copy of the lineage and not a reference, for it has to stay as it is while other games are
    // taken up below.
    const Lineage bought = Player().Lineage;
    for (const char* other : {"the old game", "the new one", "the old one"}) {
        TakeEarlier();
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack) << other;
        // The change of games itself must leave a trace that counts as played. Another device that
        // holds this state would otherwise believe that it has seen everything, and would not
        // follow.
        EXPECT_FALSE(bought.HasAllPlayedIn(Player().Lineage)) << "another device follows it";
    }
    // Each time she signs out, and buys once more in the game that is on the device then.
    int packs = 1;
    // Of each turn, the purchase is made without an account and arrives in the game that she
    // chooses: two packs after the first, then three, then four, which is 1100, 1650 and 2200
    // rubies above the initial ones.
    for (const char* answer : {"cloud/go_on", "device/go_on", "cloud/go_on"}) {
        SignOut();
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack * packs) << "the device's game is whole";
        Do("buy ruby1\nwait 0.5");
        SignInAs("Ann", answer);
        Frames(120);
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack * ++packs) << answer;
    }
}

// The tournament's tries are in his account.
TEST_F(SharedDevice, WhatAGameHasPaidForTheAccountCostsNoOtherOneAnything) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    Put("/users-backup-kept/" + IdOf("Ann"), Pack(OtherGame("old")));
    Do("buy ruby1\nwait 1");
    // Takes 3 x 10 rubies and notes each payment under the prefix for things that belong to the
    // account. The note makes the difference: spending that has no such note follows the money
    // into the next game.
    for (const char* id : {"1", "2", "3"}) {
        Player().MoneyData.SetRuby(Player().MoneyData.Ruby() - 10);
        Player().ShopData.NoteReceived(std::string(ShopData::kPaidForAccount) + id, "10");
    }
    Do("won 10\nwait 1");
    const double whole = BuildSettings::Instance().InitialGem + kPack;
    // The old game gets the full pack though 30 rubies of it are spent, going back shows the 30
    // missing where they were paid, and the old game is whole once more.
    for (const double rubies : {whole, whole - 30, whole}) {
        TakeEarlier();
        EXPECT_EQ(Player().MoneyData.Ruby(), rubies) << Player().Lineage.Game();
    }
}

TEST_F(SharedDevice, WhatArrivesWhileTheCloudChangesHisGamesIsNotLost) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    Json old = OtherGame("old");
    old["13"]["6"] = 12;
    Put("/users-backup-kept/" + IdOf("Ann"), Pack(old));
    OpenEarlier();
    // The purchase falls into the time between the tap and the slow answer of the cloud. At that
    // moment the game that he leaves is still in hand, so the receipt lands there and has to be
    // carried over.
    Do("set cloud slow 2\ntap cloud/go_on\nbuy ruby1\nwait 1");
    EXPECT_TRUE(SSSceneManager::Instance().IsShowLoading()) << "he cannot play on meanwhile";
    Do(std::string("set cloud ok") + kHome);
    Frames(120);
    EXPECT_EQ(Player().Lineage.Game(), "old");
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack);
}

// She has never signed in.
TEST_F(SharedDevice, AFriendWhoSignsInLeavesHerGameAloneThoughNothingWasPaidInIt) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 30");
    Play::Set("account Ben");
    Auth::Instance().SignInGoogle();
    Do("until RequirePopupScene\nwait 0.5\ntap no\nuntil NotifyPopupScene\nexpect NotifyPopupScene " +
       LocalizeUtils::GetText("social/other_waits") + kHome);
    // Map 0 shows that he begins a new game after his "no", and map 30 below that hers is in hand
    // again as soon as his is deleted.
    EXPECT_EQ(Player().Lineage.map, 0);
    Do("tap player\nuntil delete\nwait 0.3\ntap delete\nuntil RequirePopupScene\nwait 0.5\ntap yes\nwait "
       "0.5");
    GoHome();
    EXPECT_EQ(Player().Lineage.map, 30);
}

TEST_F(SharedDevice, AFriendIsAskedOnceAboutAGameThatNobodyPlays) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 30");
    // She plays before the first and the third visit but not before the second. An answer thus
    // holds until there is something new in the game that it was about.
    for (const bool hasSheJustPlayed : {true, false, true}) {
        if (hasSheJustPlayed) Do("later 1 h\ngrant Ruby 0 1\nwait 1");
        SignInAs("Ben", "no");
        EXPECT_EQ(wasAskedWhose, hasSheJustPlayed);
        // He plays as well, in his own game. That must not count as news in hers, or he would be
        // asked in the second turn, too.
        Do("later 1 h\ngrant Ruby 0 1\nwait 1");
        EXPECT_EQ(Player().Lineage.map, 0);
        SignOut();
        EXPECT_EQ(Player().Lineage.map, 30);
    }
}

// The account's page shows her the way.
TEST_F(SharedDevice, WhoSaysByMistakeThatHerGameIsNotHersIsAskedAgainOnceSheHasChosenIt) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 8");
    // Her "no" gives her an empty game in her account and sends map 8 to wait on the device. The
    // second sign-in below finds that answer and does not ask.
    SignInAs("Ada", "no");
    Do("later 1 h\nwon 1\nwait 0.5");
    SignOut();
    SignInAs("Ada", "");
    EXPECT_FALSE(wasAskedWhose);
    Do("later 1 h\nwait 0.5");
    TakeEarlier();
    EXPECT_EQ(Player().Lineage.map, 8);
    // TakeEarlier() has signed her out with the old game in hand. Choosing it has undone the "no",
    // so the question comes again and she can say yes this time.
    SignInAs("Ada", "device/go_on");
    EXPECT_TRUE(wasAskedWhose);
    EXPECT_EQ(Player().Lineage.map, 8);
}

// He was not asked while she had won two maps.
TEST_F(SharedDevice, AFriendIsAskedOnceThereIsMoreInAGameThatHeGotUnasked) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 2");
    // Two maps are too little to ask about, so he goes on with a copy of her game. His answer
    // about it is thus still open when there is more in it.
    SignInAs("Ben", "");
    EXPECT_FALSE(wasAskedWhose);
    Do("won 3\nwait 0.5");
    const double his = Player().MoneyData.Ruby();
    SignOut();
    Do("later 1 h\nwon 10\nbuy ruby1\nwait 0.5");
    SignInAs("Ben", "no");
    EXPECT_TRUE(wasAskedWhose);
    EXPECT_EQ(Player().Lineage.map, 3);
    // He is back in the game that he had at map 3, with the same rubies: her ten maps and her
    // purchase are not in it, though both games began as one.
    EXPECT_EQ(Player().MoneyData.Ruby(), his);
    SignOut();
    EXPECT_EQ(Player().Lineage.map, 10);
}

// The device still knows him as the one who plays on it.
TEST_F(SharedDevice, WhatShePaysForAfterAVisitIsNotTheVisitors) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ben", "no");
    Do("grant Ruby 0 1\nwait 0.5");
    SignOut();
    // The games service still has Ben as its account here, for nothing has changed it since his
    // visit. The purchase is therefore made under his name in a game that he has said is not his,
    // and his "no" has to count for more than that name.
    Do("later 1 h\nbuy ruby1\nwait 0.5");
    const double initial = BuildSettings::Instance().InitialGem;
    SignInAs("Ben", "no");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + 1);
    SignOut();
    SignInAs("Ann", "yes");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
}

// He has even played it. She has not signed in yet.
struct GoesBack : SharedDevice, testing::WithParamInterface<bool> {};
// With true he goes back to his own game on another phone and this device hears of it through the
// cloud; with false he does it here.
INSTANTIATE_TEST_SUITE_P(OnHisPhone, GoesBack, testing::Bool());
TEST_P(GoesBack, ToHisOwnGameAndLeavesHerTheOneThatHeTookForHis) {
    const bool isOnPhone = GetParam();
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 3");
    const std::string his = Pack(OtherGame("his")), backup = "/users-backup/" + IdOf("Ben");
    Put(backup, his);
    Do("won 9\nwait 0.5");
    SignInAs("Ben", "device/go_on");
    Do("later 1 h\nwon 10\nwait 0.5");
    if (!isOnPhone) TakeEarlier();
    Player().Lineage.Update();
    // What the other phone would write: his own game with the note that he has preferred it to the
    // one in hand. It is worked out before he signs out, because the lineage in hand is another
    // one after that.
    Lineage chosen = LineageOf(his);
    chosen.PreferTo(Player().Lineage);
    SignOut();
    if (isOnPhone) {
        Put(backup, StringCompressor::CompressString(
                        BaseUser::CopyWithLineage(StringCompressor::DecompressString(his), chosen)));
        Play::Set("account Ann");  // or the tablet would pay for him
    }
    Do("later 1 h\nbuy ruby1\nwon 11\nwait 0.5");
    const double initial = BuildSettings::Instance().InitialGem;
    SignInAs("Ben", "no");
    EXPECT_TRUE(wasAskedWhose);
    EXPECT_EQ(Player().MoneyData.Ruby(), initial);
    // She has bought something and won a map since, and still he must not be able to claim the
    // game that waits here.
    EXPECT_FALSE(Ownership::MayOwnGameFromBefore(*Ownership::GameFromBefore()));
    SignOut();
    SignInAs("Ann", "yes");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
}

// He has signed in with it, and not played since. Where he has paid for it, nobody asks.
TEST_F(SharedDevice, HisAccountKeepsHisGameWhenHeSaysThatItIsNotHis) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 30");
    // Ade has paid for nothing and is asked. Bea has bought in this game under her name, so it is
    // hers whatever she answers, and her "no" at the second sign-in meets no question.
    for (const auto& [name, isPaid] : {std::pair{"Ade", false}, {"Bea", true}}) {
        if (isPaid) Do("set account Bea\nbuy ruby1\nwait 0.5");
        SignInAs(name, "device/go_on");
        SignOut();
        SignInAs(name, "no");
        EXPECT_EQ(wasAskedWhose, !isPaid);
        EXPECT_EQ(Player().Lineage.map, isPaid ? 30 : 0);
        // Exactly one: his answer must neither remove the game from his account nor lay a second
        // copy beside it.
        EXPECT_EQ(std::ranges::count(GamesInCloud(IdOf(name)), 30, &Lineage::map), 1);
        const Lineage other = LineageOf(Pack(Copy()));  // that another device follows
        SignOut();
        SignInAs(name, "device/go_on");
        EXPECT_EQ(Player().Lineage.map, 30);
        if (!isPaid) {
            // Compares by what was chosen and not by what was played. A device that still holds
            // the empty game sees that it was chosen against, and follows to map 30.
            EXPECT_EQ(other.CompareByChoice(GamesInCloud(IdOf(name))[0]), CopyRelation::Older)
                << "it gives way";
            SignOut();
            SignInAs(name, "no");
            TakeEarlier();
            SignOut();
            SignInAs(name, "no");
            EXPECT_FALSE(wasAskedWhose) << "he has chosen it";
            EXPECT_EQ(Player().Lineage.map, 30);
        }
        SignOut();
    }
}

// Her real one is on another device.
TEST_F(SharedDevice, AGameWithNothingInItGivesWayToHisRealOne) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1");
    // A game in which nothing was won, kept for the last part, where it lies in the cloud as if a
    // phone had just begun it.
    const std::string begun = Pack(Copy()), ade = IdOf("Ade");
    Do("won 30\nwait 0.5");
    const Json real = OtherGame("real");
    for (bool isPaid : {false, true}) {
        SignInAs("Ade", "no");
        EXPECT_TRUE(Player().Lineage.IsNew());
        if (isPaid) Do("buy ruby1\nwait 0.5");
        // His real game arrives in the cloud after he has begun an empty one here. The next look,
        // an hour later, has to take it up without a question, since there is nothing in the empty
        // one to choose.
        Put("/users-backup/" + ade, Pack(real));
        Do(std::string("later 1 h\nwait 1") + kHome);
        Frames(120);
        EXPECT_EQ(Player().Lineage.Game(), "real") << "on the next day";
        // A purchase in the empty game does not make it worth a question, but its rubies go along:
        // the bool adds 0 or 550.
        EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack * isPaid);
        SignOut();
        BaseUser::EmptyDrawer(ade);
        // Both places and the drawer are emptied, so the second turn starts with an account that
        // knows nothing of the first.
        for (const char* place : {"/users-backup/", "/users-backup-kept/"}) Put(place + ade, {});
    }
    // Here the empty game is the current one in the cloud and the real one lies among those that
    // are kept, so looking at the first place alone would give him the wrong one.
    Put("/users-backup/" + ade, begun);
    Put("/users-backup-kept/" + ade, Pack(real));
    // Takes up a drawer that nobody has filled, and with it a new game, as on a phone that has
    // just been unpacked.
    BaseUser::LoadFromDrawer("of a new phone");
    GoBackToTitle();
    GoHome();
    SignInAs("Ade", "");
    EXPECT_EQ(Player().Lineage.Game(), "real") << "on a new phone";
}

// The tablet has bought something, and the phone has been without a network.
TEST_F(SharedDevice, TwoCardsWithTheSameLinesAreNoQuestion) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ade", "");
    Json tablet = Copy();
    AddPurchase(tablet);
    Put("/users-backup/" + IdOf("Ade"), Pack(tablet));
    // The script goes straight from the save button to the title, without an answer between them.
    // If a question came up it would get stuck here.
    Do(std::string("tap player\nuntil save\nwait 0.3\ntap save\nwait 0.5") + kHome);
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack);
}

// Both play in her account at the same time.
TEST_F(SharedDevice, WhoPutsHerPhoneAwayWritesOverNothingThatHerChildHasWon) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    Json child = Copy();
    // A day that her phone does not know, and map 12. While the cloud refuses her, she wins map
    // 10, so each of the two has something that the other lacks.
    child["13"]["1"]["elsewhere"] = 1, child["13"]["6"] = 12;
    const std::string backup = "/users-backup/" + IdOf("Ann"), won = Pack(child);
    Do("set cloud refuse\nwon 10\nwait 1\nset cloud ok");
    Put(backup, won);
    // Going into the background saves at once. The save has to notice that the cloud holds
    // something which it has not seen, and keep that.
    App::SetInBackground(true);
    Frames(60);
    App::SetInBackground(false);
    EXPECT_TRUE(Lives(LineageOf(won), GamesInCloud(IdOf("Ann"))));
    // Nor does a save that has looked before.
    Put(backup, Pack(Copy()));
    Do("wait 1\nset cloud slow 1\nwon 11");
    // This save looks at the cloud, which takes a second to answer. In between the child's next
    // state arrives, with the count of its day raised from 1 to 2, so a save that trusted its
    // first look would write over it.
    Ownership::Instance().SaveChanges("test");
    child["13"]["1"]["elsewhere"] = 2;
    Do("wait 0.6");
    Put(backup, Pack(child));
    Do("wait 6\nset cloud ok");
    EXPECT_TRUE(Lives(LineageOf(Pack(child)), GamesInCloud(IdOf("Ann"))));
}

// Neither knows of the other: one of them had no network.
struct OnlyPaidFor : SharedDevice, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(IsHere, OnlyPaidFor, testing::Bool());
// Of two copies of one game, one has a purchase and the other has map 10. With true the purchase
// is on the device and the play in the cloud, with false the other way round. Both have to become
// one game without a question, since a purchase alone is no second way of playing.
TEST_P(OnlyPaidFor, ACopyComesTogetherWithTheOneThatWasPlayed) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ade", "");
    Json paid = Copy();
    AddPurchase(paid);
    Do("set network off\nwon 10\nlater 1 h\nwait 1");
    Json other = Copy();
    if (GetParam()) {
        // The device loses map 10 here and holds map 9 with the purchase. The extra day marks the
        // cloud's copy as one that was played where this device has not been.
        BaseUser::ReplaceWithCopy(JsonTree::Print(paid));
        other["13"]["1"]["elsewhere"] = 1;
    } else {
        other = paid;
    }
    Play::Set("network on");
    Put("/users-backup/" + IdOf("Ade"), Pack(other));
    Do("later 1 h\nwait 1");
    Settle();
    EXPECT_FALSE(Ownership::Instance().HasToChoose());
    EXPECT_EQ(Player().Lineage.map, 10);
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack);
    const Lineage saved = GamesInCloud(IdOf("Ade"))[0];
    EXPECT_EQ(saved.map, 10);
    // The merged game has to reach the cloud as well, with the purchase counted once though both
    // sides have told of it.
    EXPECT_EQ(saved.purchases, 1);
}

TEST_F(SharedDevice, OnlyWhatHasAReceiptIsNoPlay) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    Player().Lineage.Update();
    const Lineage& game = Player().Lineage;
    // Does the steps and tells whether the state before them still has everything that was played.
    // `before` is a copy and `game` refers to the living lineage, so both are at hand afterwards.
    // In any case the new state must be the newer one, or no other device would fetch it.
    auto isNoPlay = [this, &game](const std::string& steps) {
        const Lineage before = game;
        Do(steps);
        Player().Lineage.Update();
        EXPECT_EQ(game.CompareTo(before), CopyRelation::Newer) << steps;
        return before.HasAllPlayedIn(game);
    };
    Json elsewhere = Copy();
    // A purchase can be repeated in any copy from its receipt, so it does not make the copies
    // differ. Candy without a receipt, the choice of a game and a battle below cannot be brought
    // back that way, and count as play.
    EXPECT_TRUE(isNoPlay("buy ruby1\nwait 2"));
    EXPECT_EQ(Copy()["13"]["2"], 0) << "an earlier version that plays on begins another day";
    EXPECT_FALSE(isNoPlay("grant HalloweenCandy 0 5\nwait 0.5"));
    elsewhere["13"]["1"]["elsewhere"] = 1;
    Player().Lineage.PreferTo(LineageOf(Pack(elsewhere)));
    EXPECT_FALSE(LineageOf(Pack(elsewhere)).HasAllPlayedIn(game)) << "he has gone back to what he had here";
    EXPECT_FALSE(
        isNoPlay("tap Stage3\nuntil SelectHeroScene/title\ntap StartButton\nuntil StartWave0 30\nwait 4\n"
                 "tap StartWave0\nwait 1\ntap StartWave0\nwait 3\ntap PauseButton\nwait 1"))
        << "a battle's deeds count for quests";
}

TEST_F(SharedDevice, AMembershipEndsOnTheSameDayInAllGamesOfHis) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    const Json begun = Copy();
    // After `day` days of the last payments there, with all gifts. Those before them are over.
    auto there = [&begun](const std::string& game, int day, int payments, int before) {
        Json copy = begun;
        copy["13"]["0"] = game;
        for (int payment = 0; payment < before + payments; ++payment)
            copy["sh"]["41"][fmt::format("{} {}", game, payment)] = "membership0";
        Json& membership = copy["sh"]["20"];
        // The day within the membership, 0 once all 30 days of each payment are over: day 91 of
        // three payments lies behind the 90th.
        membership["0"] = day > 30 * payments ? 0 : day;
        for (int claimed = 1; claimed <= std::min(day, 30 * payments); ++claimed)
            membership["1"].push_back(claimed);
        // The end is 30 days for each payment, less those that have passed. For day 91 of 90 this
        // is -1, which is yesterday.
        membership["2"] = TimeManager::Instance().EndOfGameDaySeconds(30 * payments - day);
        membership["paidAgain"] = payments - 1;
        return JsonTree::Print(copy);
    };
    // In the first case 30 - 20 = 10 days are left and 20 - 1 = 19 gifts are due. In the fourth
    // the 5 days left there are added to the 27 left here, which makes 32. In the last one two
    // older payments are over and bring 29 gifts each, so 58 and the 4 of the running one make 62.
    struct Case {
        int day, payments, dayHere, left, gifts, before = 0;
    };
    // In those with a third number he has paid for another one here.
    for (const auto& [day, payments, dayHere, left, gifts, before] : {Case{20, 1, 0, 10, 19},
                                                                      {50, 2, 0, 10, 48},
                                                                      {91, 3, 0, 0, 87},
                                                                      {25, 1, 3, 32, 24},
                                                                      {91, 3, 3, 27, 87},
                                                                      {5, 1, 0, 25, 62, 2}}) {
        SCOPED_TRACE(fmt::format("day {} of {} there, {} here", day, payments, dayHere));
        const std::string copy = there(fmt::format("{} {}", day, dayHere), day, payments, before);
        Json anotherGame = begun;
        // A fresh game for each case, so that neither receipts nor days of the case before are
        // counted.
        anotherGame["13"]["0"] = fmt::format("beside {} {}", day, dayHere);
        ASSERT_TRUE(BaseUser::ReplaceWithCopy(JsonTree::Print(anotherGame)));
        MembershipData& here = Player().ShopData.MembershipData;
        if (dayHere > 0) {
            Do("buy membership0\nwait 0.5");
            // Moves the membership to the wanted day. The day that is running counts among those
            // handed over: on day 3 these are 28, while the time that remains is 27 full days.
            here.GoOnWith(31 - dayHere, 0);
        }
        const ShopData from = BaseUser::ShopOf(copy);
        TakeReceipts(from, Player().ShopData.ReceiptsOnlyIn(from, "", true), {});
        EXPECT_EQ(here.CheckMembershipOpen(), left > 0);
        EXPECT_EQ(here.GiftsDue(), gifts) << "but for the first of each, he has had them only there";
        if (left > 0) {
            EXPECT_EQ(here.GetTimeRemain() / TimeManager::kDay, left);
        }
    }
}

// It has run since the 20th day before, and a guest's for 16 days, when he has signed in with his game.
TEST_F(SharedDevice, TwoMembershipsThatRunAtOnceBringAllTheirGiftsToBothGames) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9\nbuy membership0\nwait 0.5");
    MembershipData& here = Player().ShopData.MembershipData;
    // On the 20th day 31 - 20 = 11 days are handed over, the running one included, and 19 gifts
    // are still due.
    here.GoOnWith(11, 19);
    Json copy = Copy();
    copy["13"]["0"] = "the guest's";
    copy["sh"]["41"]["the guest's"] = "membership0";
    Json& both = copy["sh"]["20"];
    // Two payments in one record: 20 days of his and 16 of the guest's are 36 days used of 60, so
    // it ends 24 days from now.
    both["0"] = 36, both["paidAgain"] = 1;
    both["2"] = TimeManager::Instance().EndOfGameDaySeconds(60 - 36);
    const ShopData from = BaseUser::ShopOf(JsonTree::Print(copy));
    TakeReceipts(from, Player().ShopData.ReceiptsOnlyIn(from, "", true), {});
    // His 19 gifts are still due, and of the guest's 16 days all but the first bring one. Were
    // both memberships counted as one stretch, some of these would be taken for gifts that he has
    // had already.
    EXPECT_EQ(here.GiftsDue(), 19 + 15);
    EXPECT_EQ(here.GetTimeRemain() / TimeManager::kDay, 60 - 36);
}

// All that lay on one device was copied to the other.
TEST_F(SharedDevice, TwoDevicesNeverCountTheStepsOfADayTogether) {
    Open("WorldMap");
    auto countDays = [this](const std::string& steps) {
        Do(steps);
        return Copy()["13"]["1"].size();
    };
    const size_t days = countDays("won 9");
    // Winning another map on the same device raises the count of the running day and adds no new
    // one.
    EXPECT_EQ(countDays("won 10"), days);
    // The same day on another machine gets an entry of its own. With a shared entry, each would
    // count upwards from the same number, and different play would look alike. The value is static
    // and is cleared at the end, or later tests would run on the other machine, too.
    DeviceClock::run = "of another machine";
    Player().Lineage.Begin();
    EXPECT_EQ(countDays("won 11"), days + 1);
    DeviceClock::run.clear();
}

TEST_F(SharedDevice, WhatIsBoughtComesAlongAsItWasChosenAndDrawn) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    const std::string before = Player().CopyForCloud();
    const ShopItemData& bundle = *BaseData::Instance().GetTableRows<TableKind::TrialOfGodBundle>()[1];
    // Writes down what was drawn and what was chosen: the runes with all their properties, and how
    // many there are of both hammers. Two such texts are equal if the receipts have brought back
    // the very same things.
    auto bought = [] {
        std::string all = JsonTree::Print(ToJson(OwnedRunes::Record()));
        for (const ItemType hammer : {ItemType::BronzeHammer, ItemType::SilverHammer})
            all += " " + std::to_string(Counter::Find(hammer)->get());
        return all;
    };
    for (const ItemType hammer : {ItemType::SilverHammer, ItemType::BronzeHammer}) {
        // The choice is set aside before the purchase, so the receipt can tell what was in the
        // bundle. Both turns buy the same product with a different hammer, so the product's name
        // alone would not do.
        Player().ShopData.SetItemSelected(bundle.productID, BaseItem(0, 6, hammer));
        SaleGoods::SetAsideChoices({bundle.productID});
        Do("buy " + bundle.productID + "\nwait 1");
    }
    Do("buy expertpack0\nwait 1");
    const std::string all = bought();
    // The copy is from before the purchases. Taking it up brings them along from their receipts,
    // and nothing may be drawn a second time.
    BaseUser::ReplaceWithCopy(before);
    EXPECT_EQ(bought(), all);
}

// She has never signed in, and paid. What others say of her game changes nothing for her.
struct HerGame : SharedDevice {
    // What a new game starts with. The checks in these tests count packs on top of it.
    const double initial = BuildSettings::Instance().InitialGem;
    // Each of these tests starts here: map 9 and one pack, bought while the games service knows
    // Ann but nobody has signed in. The device thus has her name as the payer, and the game is in
    // no account.
    void SetUp() override {
        SharedDevice::SetUp();
        Open("WorldMap");
        Do("set account Ann\nset store confirm\nset offers held\nwait 1\nwon 9\nbuy ruby1\nwait 0.5");
    }
    // Waits first, as money may still be on its way from the cloud, and updates the lineage, so
    // the map is the one that the game really has and not the one that a saved lineage names.
    void Expect(int map, int packs, const char* when) {
        Frames(120);
        Player().Lineage.Update();
        EXPECT_EQ(Player().Lineage.map, map) << when;
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack * packs) << when;
    }
    // One of his own.
    void GiveAGame(const char* name) {
        // A bare save with a lineage that names map 7 and one purchase without a receipt, but
        // without any progress. That is why the tests find map 0 when this game is in hand.
        Put("/users-backup/" + IdOf(name),
            Pack(Json::parse(
                R"({"sh":{"07":1},"13":{"0":"his","1":{"elsewhere":1},"6":7,"8":100,"9":1,"13":1}})")));
    }
};

// However often he takes it along, and whichever he then chooses: his own has nothing of it.
TEST_F(HerGame, IsWholeAndInHisAccountOnceWhenAFriendSaysThatItIsHis) {
    GiveAGame("Ben");
    int map = 9;
    // Each answer comes twice, since a second visit finds what the first has left in his account.
    // She wins a map after each, from 10 to 13, so there is something new to ask about.
    for (const char* answer : {"cloud/go_on", "cloud/go_on", "device/go_on", "device/go_on"}) {
        const std::string hers = Player().Lineage.Game();
        SignInAs("Ben", answer);
        const bool isHers = answer == std::string_view("device/go_on");
        Expect(isHers ? map : 0, isHers, answer);
        // Whichever he chooses, the other one has to stay in his account. A count above 0 is
        // enough, as copies of one game may lie there side by side.
        for (const std::string& game : {std::string("his"), hers})
            EXPECT_TRUE(std::ranges::count(GamesInCloud(IdOf("Ben")), game, &Lineage::Game) > 0) << answer;
        SignOut();
        Expect(map, 1, "on her phone");
        Do("won " + std::to_string(++map) + "\nwait 0.5");
    }
    SignInAs("Ann", "device/go_on");
    Expect(map, 1, "in her account, though his was first");
    SignOut();
    Expect(map, 1, "on her phone");
}

TEST_F(HerGame, IsAskedForAgainWhenAFriendHasOnlyTakenItForHis) {
    for (bool hasGame : {false, true}) {
        if (hasGame) GiveAGame("Ben");
        SignInAs("Ben", "device/go_on");
        Expect(9, 1, "he sees her game");
        SignOut();
        // The first time he took her game and did nothing in it, so his "yes" may have been a
        // slip. He is asked again, and now neither her rubies nor her maps may remain in what he
        // holds.
        SignInAs("Ben", "no");
        EXPECT_TRUE(wasAskedWhose);
        EXPECT_EQ(Player().MoneyData.Ruby(), initial);
        EXPECT_EQ(Player().Lineage.Game() == "his", hasGame);
        Do("won 4\nwait 0.5");
        SignOut();
        Expect(9, 1, "on her phone");
        // His own game has map 4 by now. The second "no" has to lead back to it and not to another
        // empty one.
        SignInAs("Ben", "no");
        EXPECT_EQ(Player().Lineage.Game() == "his", hasGame);
        EXPECT_EQ(Player().Lineage.map, 4);
        SignOut();
        // The second turn needs an account without a past, in both places of the cloud and in the
        // drawer on the device.
        Put("/users-backup/" + IdOf("Ben"), {});
        Put("/users-backup-kept/" + IdOf("Ben"), {});
        BaseUser::EmptyDrawer(IdOf("Ben"));
    }
}

// He says so on her phone. On another one he may have signed in before, and perhaps played it.
TEST_F(HerGame, IsGoneFromAllHisPhonesOnceHeSaysThatItIsNotHis) {
    const std::string places[] = {"/users-backup/" + IdOf("Ben"), "/users-backup-kept/" + IdOf("Ben")};
    SignInAs("Ben", "device/go_on");
    SignOut();
    SignInAs("Ben", "no");
    // The state of his account right after his "no". It is put back below to play the part of an
    // answer given on another phone.
    const Json answered[] = {Stored(places[0]), Stored(places[1])};
    SignOut();
    for (bool hasPlayedIt : {false, true}) {
        // Makes this device one of his other phones: it knows nothing of the answer and takes the
        // game along again.
        BaseUser::EmptyDrawer(IdOf("Ben"));
        for (const std::string& place : places) Put(place, {});
        SignInAs("Ben", "device/go_on");
        if (hasPlayedIt) Do("won 10\nwait 0.5");
        for (int i : {0, 1}) Put(places[i], answered[i]);
        Do("later 1 h\nwait 1");
        if (!hasPlayedIt) GoHome();
        EXPECT_FALSE(Ownership::Instance().HasToChoose());
        // If he has merely taken it, the answer from the other phone removes it and he stands at
        // map 0. If he has won map 10 in it since, that is his own play and stays in his hands,
        // without a question in either case.
        EXPECT_EQ(Player().Lineage.map, hasPlayedIt ? 10 : 0);
        SignOut();
    }
    for (int i : {0, 1}) Put(places[i], answered[i]);
    BaseUser::EmptyDrawer(IdOf("Ben"));
    // An empty drawer instead of his game: on this phone the sign-in has nothing to compare with
    // and goes by the cloud alone.
    BaseUser::LoadFromDrawer("of a new phone");
    GoBackToTitle();
    GoHome();
    Auth::Instance().SignInGoogle();
    Do("until NotifyPopupScene\nexpect NotifyPopupScene " + LocalizeUtils::GetText("social/other_kept") +
       kHome);
    Expect(0, 0, "on a new phone");
}

TEST_F(HerGame, IsNotHisInTheCloudEitherThoughTheNetworkGoesAsHeSaysSo) {
    SignInAs("Ben", "device/go_on");
    SignOut();
    // Cuts the network at the very moment when the account's game is exchanged, which no script
    // could hit. The action is taken off again after the sign-in, or it would cut the network
    // whenever somebody leaves.
    const Action lose(nullptr, "test", [] { Play::Set("network off"); });
    PlayerCloud::playerLeaving += lose;
    SignInAs("Ben", "no");
    PlayerCloud::playerLeaving -= lose;
    Play::Set("network on");
    Frames(120);
    // When the network is back his answer has to be made up for: the current game of his account
    // is the empty one and no longer hers.
    EXPECT_EQ(GamesInCloud(IdOf("Ben"))[0].map, 0);
}

// Her son plays on in it, on the phone that she has left to him. What she has paid for goes with her.
TEST_F(HerGame, IsHersAndHisWhenHeGetsHerOldPhone) {
    SignInAs("Ann", "device/go_on");
    Do("won 10\nwait 0.5");
    SignOut();
    SignInAs("Son", "device/go_on");
    EXPECT_TRUE(wasAskedWhose);
    Do("won 12\nwait 0.5");
    // He gets her maps and plays on to 12, but none of her packs, since they are in her own
    // account already.
    Expect(12, 0, "his");
    const std::vector<Lineage> hers = GamesInCloud(IdOf("Ann"));
    ASSERT_FALSE(hers.empty());
    EXPECT_EQ(hers[0].rubies, initial + kPack);
    SignOut();
    Expect(9, 1, "on the phone, as she had left it");
    SignInAs("Son", "");
    EXPECT_FALSE(wasAskedWhose) << "his has all that was played in it";
    Expect(12, 0, "his");
    SignOut();
    // The device has her game from before at map 9, and her account has it at map 10. Her "no" is
    // there for a question that may come; her own game is in hand in the end either way.
    SignInAs("Ann", "no");
    Expect(10, 1, "hers");
}

// He has left her phone without signing out.
TEST_F(HerGame, IsAllThereWhenSheHasPlayedForWeeksInHisAccount) {
    SignInAs("Son", "device/go_on");
    // A mark for a period that was paid. It has to go along with the game like her maps, or a day
    // that has paid her once could do so again.
    PastPeriod::Keep("test", 5, true);
    Do("won 20\nbuy ruby1\nwait 0.5\nlater 200 h\nwait 1\nwon 21\nwait 0.5");
    SignOut();
    Expect(9, 1, "as it was before");
    TakeEarlier();
    // Two purchases lie in the game now. Outside his account the one made in it is taken out,
    // which leaves her map 21 with one pack.
    Expect(21, 1, "as she has played it, but for what his account has paid");
    EXPECT_EQ(PastPeriod::Find("test", 5), true) << "no day pays her twice";
    TakeEarlier();
    Expect(9, 1, "there is a way back");
    // A third change, because the second one has gone back to map 9: the two games take turns.
    TakeEarlier();
    SignInAs("Ann", "device/go_on");
    Expect(21, 1, "in her account: for the other one his has paid");
    SignOut();
    SignInAs("Son", "device/go_on");
    // In his account the game has both packs again. What was taken out for her was not taken from
    // him.
    Expect(21, 2, "in his");
}

TEST_F(HerGame, HasNothingOfWhatAFriendHasPaidForInHisAccount) {
    auto isMember = [] { return Player().ShopData.MembershipData.CheckMembershipOpen(); };
    // Noted before his visit, as his purchases bring points as well, and these have to disappear
    // from her game like the rubies.
    const double points = Player().MoneyData.Mileage();
    SignInAs("Cem", "device/go_on");
    // One purchase of each kind that works differently: money, a membership that runs, and
    // something that is unlocked for good. The hero stands for what he has bought with the rubies.
    Do("buy ruby1\nwait 0.5\nbuy membership0\nwait 0.5\nbuy autoforever\nwait 0.5\ngrant Hero 3 1");
    const double his = Player().MoneyData.Ruby();
    Do("won 12\nwait 0.5");
    SignOut();
    TakeEarlier();
    // Her maps grow to the 12 that he has won in her game, while all that his money has brought
    // stays behind.
    Expect(12, 1, "without an account");
    EXPECT_FALSE(isMember());
    EXPECT_FALSE(Player().ProgressData.autoSkillData.isUnlocked);
    EXPECT_FALSE(Player().ProgressData.HasHero(3)) << "for his rubies";
    EXPECT_EQ(Player().MoneyData.Mileage(), points);
    Do("won 13\nwait 0.5");
    SignInAs("Cem", "device/go_on");
    Frames(120);
    EXPECT_EQ(Player().Lineage.map, 13);
    EXPECT_EQ(Player().MoneyData.Ruby(), his) << "he has it all again";
    EXPECT_TRUE(isMember());
}

// And in the next account, and the one after that.
TEST_F(HerGame, IsThereWithItsMoneyWhenAFriendHasSpentIt) {
    // Leo comes twice, the second time with a game of hers that he has already spent empty.
    // Neither visit may reach the rubies that wait on the device.
    for (const char* name : {"Leo", "Ben", "Leo"}) {
        SignInAs(name, "device/go_on");
        Do("won 12\nwait 0.5");
        Player().MoneyData.SetRuby(0);
        SignOut();
        Expect(9, 1, name);
    }
    SignInAs("Leo", "");
    EXPECT_EQ(Player().Lineage.map, 12);
    EXPECT_EQ(Player().MoneyData.Ruby(), 0) << "his own is as he has left it";
}

TEST_F(HerGame, IsAsSheHasLeftItWhenHeSpendsItsMoneyOnAnotherDevice) {
    SignInAs("Son", "device/go_on");
    // The hour without a network lets the device go on by itself, so that the copy written below
    // is news to it.
    Do("won 20\nwait 1\nset network off\nlater 1 h\nwait 1\nset network on");
    Json spent = Copy();
    // The wallet and the lineage are both set to 0. With just one of them changed the two would
    // contradict each other.
    spent["13"]["1"]["elsewhere"] = 1, spent["13"]["8"] = spent["mo"]["g"] = 0;
    Put("/users-backup/" + IdOf("Son"), Pack(spent));
    Do(std::string("later 1 h\nwait 1") + kHome);
    EXPECT_EQ(Player().MoneyData.Ruby(), 0) << "her phone follows his game";
    SignOut();
    Expect(9, 1, "on her phone");
}

// She still finds what she has paid for behind others who were wrong, and only two of them have it, too.
TEST_F(HerGame, PaysForTheFirstTwoWhoTakeItAlong) {
    SignInAs("Ben", "device/go_on");
    Expect(9, 1, "Ben's");
    Do("won 10\nwait 0.5");
    SignOut();
    // Ben and Dan get her pack, and Eve and Flo get her maps without it. Each of them has a game
    // of his own, so it makes no difference whether there was a choice between two cards.
    for (const auto& [name, packs] : {std::pair{"Dan", 1}, {"Eve", 0}, {"Flo", 0}}) {
        GiveAGame(name);
        SignInAs(name, "device/go_on");
        Expect(9, packs, name);
        SignOut();
        Expect(9, 1, "on her phone");
    }
    TakeEarlier();
    Expect(10, 1, "as Ben has played it");
    // He takes the game as Ben has played it on. Another map must not open the count of those who
    // are paid for anew.
    SignInAs("Fay", "device/go_on");
    Expect(10, 0, "that one has not come for others again");
    SignOut();
    SignInAs("Ann", "device/go_on");
    Expect(10, 1, "in her account");
}

// On her phone she has spent her rubies on a hero, and her son has won some since.
TEST_F(HerGame, BringsOthersOnlyItsMapsOnceItHasBeenInHerAccount) {
    SignInAs("Ann", "device/go_on");
    SignOut();
    constexpr int kWon = 800;
    // Winnings since she signed out, much more than a pack, so the membership and the hero have
    // something to be paid from. What is left is noted after both.
    Player().MoneyData.SetRuby(kWon);
    Do("buy membership0\nwait 0.5\ngrant Hero 3 1\nwait 0.5");
    const double left = Player().MoneyData.Ruby();
    // Two who have a game and so see two cards, and a son who has none. All three get map 9 and
    // nothing that was paid or won in it, for the game is known to be in her account.
    for (const auto& [name, hasGame] : {std::pair{"Ben", true}, {"Cem", true}, {"Son", false}}) {
        if (hasGame) GiveAGame(name);
        SignInAs(name, "device/go_on");
        EXPECT_TRUE(wasAskedWhose) << name;
        EXPECT_EQ(wasAsked, hasGame);
        Expect(9, 0, name);
        EXPECT_EQ(Player().Lineage.Game() == "his", hasGame);
        EXPECT_FALSE(Player().ProgressData.HasHero(3)) << name;
        EXPECT_FALSE(Player().ShopData.MembershipData.CheckMembershipOpen()) << name;
        EXPECT_TRUE(Player().TutorialData.IsCompleteFirstTutorial()) << "he has played it";
        SignOut();
        EXPECT_EQ(Player().MoneyData.Ruby(), left) << "on her phone";
        EXPECT_TRUE(Player().ProgressData.HasHero(3));
    }
    SignInAs("Son", "no");
    EXPECT_TRUE(wasAskedWhose);
    // After his "no" even the maps go, as he has added nothing to them.
    Expect(0, 0, "he has none of her maps any more");
    SignOut();
    SignInAs("Ann", "device/go_on");
    EXPECT_TRUE(Player().ProgressData.HasHero(3)) << "in her account";
}

// He has a game of his own, in which he has won no star yet.
TEST_F(HerGame, LeavesHimTheMapThatHeHadBefore) {
    SignInAs("Ann", "device/go_on");
    SignOut();
    // Ben takes her map 9 along and finds map 0 as his other game, Cem does the reverse. 9 - map
    // gives the other one in both turns.
    for (const auto& [name, answer, map] :
         {std::tuple{"Ben", "device/go_on", 9}, {"Cem", "cloud/go_on", 0}}) {
        GiveAGame(name);
        const Lineage before = GamesInCloud(IdOf(name))[0];
        SignInAs(name, answer);
        Expect(map, 0, name);
        // His choice must look newer than what was in the cloud, or his other phone would keep
        // what it has.
        EXPECT_EQ(GamesInCloud(IdOf(name))[0].CompareTo(before), CopyRelation::Newer) << "his phone follows";
        TakeEarlier();
        Expect(9 - map, 0, "the other one");
        SignOut();
    }
}

// She has left her old phone to him, and he pays before he signs in.
TEST_F(HerGame, GivesHimWhatHeHasPaidForInItHimself) {
    SignInAs("Ann", "device/go_on");
    SignOut();
    // The number of packs that he has bought himself by then. The second time he answers "no" and
    // still keeps map 9 with two packs: his account has that game since the first time, with his
    // payments in it.
    for (const auto& [packs, answer] : {std::pair{1, "yes"}, {2, "no"}}) {
        Do("set account Son\nbuy ruby1\nwait 0.5");
        SignInAs("Son", answer);
        EXPECT_TRUE(wasAskedWhose);
        Expect(9, packs, "his");
        SignOut();
        Expect(9, 1 + packs, "on the phone");
    }
    SignInAs("Ann", "");
    // Her own pack and the two that he has bought in her game on the phone.
    Expect(9, 3, "hers: it is her game");
}

// Her phone shows an earlier map then, and she might think that all is lost.
TEST_F(HerGame, SaysWhereTheOneIsThatSheHasSignedOutOf) {
    // GameInAccount() is empty unless the phone should point to a game that lies in an account.
    // The text is shown with a failure, for the same check comes three times.
    auto expect = [](bool isThere, const char* when) {
        EXPECT_EQ(Ownership::GameInAccount().has_value(), isThere) << when;
    };
    expect(false, "nobody has signed in yet");
    GiveAGame("Ben");
    SignInAs("Ben", "no");
    Do("won 8\nwait 0.5");
    SignOut();
    expect(true, "he may look for his, too");
    Do("won 10\nwait 0.5");
    // As soon as she plays on without an account, the hint about the game in Ben's has done its
    // work and disappears.
    expect(false, "she has played on without an account");
    SignInAs("Ann", "device/go_on");
    Do("won 12\nwait 0.5\ntap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\n"
       "until touch_to_play\nwait 1\nexpect sign_in");
    GoHome();
    // The hint names map 12 and the rubies of the game in the account, not map 11, which she has
    // won on the phone since.
    Do("won 11\nwait 0.5\ntap player\nwait 0.5\nexpect hint " +
       LocalizeUtils::GetFormattedText(
           "social/game_in_account",
           {LocalizeUtils::GetFormattedText("popup/game_at_map", {12, initial + kPack}), "Ann"}));
}

TEST_F(HerGame, TellsWhoeverMightMissSomethingWhereItIs) {
    SignInAs("Ben", "device/go_on");
    SignOut();
    // Ben has taken the purchase along, so it is in the cloud and the device is not its only
    // place.
    EXPECT_FALSE(Ownership::IsPaidOnlyHere());
    SignInAs("Ann", "no");
    Do("tap player\nuntil earlier\nwait 0.5\nexpect hint " + LocalizeUtils::GetText("social/other_waits") +
       "\nback\nwait 0.5");
    SignOut();
    // A new purchase after both visits is in no account yet, and the page says so before she loses
    // the phone.
    Do("buy ruby1\nwait 0.5\ntap player\nwait 0.5\nexpect hint " +
       LocalizeUtils::GetText("social/paid_only_here"));
}

TEST_F(HerGame, BringsNoMoneyOfAnotherAccountToAFriend) {
    SignInAs("Work", "device/go_on");
    Do("won 10\nbuy ruby1\nwait 0.5");
    SignOut();
    TakeEarlier();
    // What Work has bought is not hers and is gone, what was won in his account stays.
    Expect(10, 1, "on her phone, as it was played on");
    GiveAGame("Ben");
    SignInAs("Ben", "device/go_on");
    EXPECT_TRUE(wasAskedWhose);
    // Two packs were bought in this game, but Ben gets just the one that lies on the phone. The
    // other one belongs to an account.
    Expect(10, 1, "what the other account has bought stays there");
}

TEST_F(HerGame, StaysWhenAFriendDeletesWhatHeTookForHis) {
    Do("buy membership0\nwait 0.5\nbuy autoforever\nwait 0.5");
    const double paid = Player().MoneyData.Ruby();
    SignInAs("Ben", "device/go_on");
    Json chosen = Copy();  // with another device, which does nothing else
    // A day whose name ends with a plus, as in AddPurchase(): there was no play in it. So the copy
    // is taken over without a notice, which the next line makes sure of.
    chosen["13"]["1"]["there+"] = 1;
    Put("/users-backup/" + IdOf("Ben"), Pack(chosen));
    Do("later 1 h\nwait 1\nexpect not NotifyPopupScene");
    Do("tap player\nuntil delete\nwait 0.3\ntap delete\nuntil RequirePopupScene\nwait 0.3");
    const std::string told = Play::ShownText(*Play::FindShown("RequirePopupScene/text"));
    // Before he deletes, he has to be told by name what he loses, apart from rubies and maps: the
    // membership and what was unlocked.
    for (const char* name : {"event/membership", "shop/nametab_auto"})
        EXPECT_NE(told.find(LocalizeUtils::GetText(name)), std::string::npos) << told;
    EXPECT_TRUE(told.starts_with("Delete Ben's game in the cloud?")) << told;
    Do("tap yes\nwait 0.5");
    GoHome();
    EXPECT_EQ(Player().Lineage.map, 9);
    EXPECT_EQ(Player().MoneyData.Ruby(), paid) << "on her phone";
}

TEST_F(HerGame, IsNotAmongThoseThatGoWithHisAccount) {
    GiveAGame("Ben");
    SignInAs("Ben", "cloud/go_on");
    Do("tap player\nuntil delete\nwait 0.3\ntap delete\nuntil RequirePopupScene\nwait 0.3");
    const std::string told = Play::ShownText(*Play::FindShown("RequirePopupScene/text"));
    EXPECT_TRUE(told.starts_with("Delete Ben's game for good")) << told;
    // Her game lies in his account as well, but it is not his. It must not be listed as one of his
    // others, while the text still says that map 9 is here.
    EXPECT_EQ(told.find("Ben's other games"), std::string::npos) << told;
    EXPECT_NE(told.find("Map 9"), std::string::npos) << told;
}

// Ann has paid in the game on her phone, and Ben says that it is his. After her Cat does so, too.
enum class Paid {
    // Who the purchases belong to depends on when and under whose name they are made. This one
    // comes after her sign-in, so the game on the device does not have it once she has signed out.
    InHerAccount,
    // She buys first and signs in afterwards. Her account and her phone both have it then, but Ben
    // does not get it, because her account has been first.
    BeforeSheSignsIn,
    WithoutAnAccount,
    // The store keeps the purchases back until Ben is signed in with her game, so they arrive in
    // his hands first and have to reach the phone later.
    ArrivesLater,
    OnHerFathersPhone,  // without an account
    // The test forgets the name of the payer and notes the receipts again, so the device has
    // receipts and does not know whose they are.
    OnUnknownPhone,
    OnNobodysPhone,  // whose account has no name
};
// The last field is a step for Do() where it begins with "won", and a word that the test acts on
// itself otherwise.
struct Payment {
    const char* name;
    Paid when;
    const char* ben;  // what he does after that
};
void PrintTo(const Payment& payment, std::ostream* out) { *out << payment.name; }
struct PaidByAnn : SharedDevice, testing::WithParamInterface<Payment> {};
INSTANTIATE_TEST_SUITE_P(
    ForEachRecord, PaidByAnn,
    testing::Values(Payment{"InHerAccount", Paid::InHerAccount, ""},
                    Payment{"InHerAccountAndHePlaysOn", Paid::InHerAccount, "won 12"},
                    Payment{"BeforeSheSignsIn", Paid::BeforeSheSignsIn, ""},
                    Payment{"BeforeSheSignsInAndHePlaysOn", Paid::BeforeSheSignsIn, "won 12"},
                    Payment{"WithoutAnAccount", Paid::WithoutAnAccount, ""},
                    Payment{"WithoutAnAccountAndHePlaysOn", Paid::WithoutAnAccount, "won 12"},
                    Payment{"WithoutAnAccountAndHeTakesItBack", Paid::WithoutAnAccount, "takes it back"},
                    Payment{"WithoutAnAccountAndHeDeletesHis", Paid::WithoutAnAccount, "deletes"},
                    Payment{"AndItArrivesWhileHeIsSignedIn", Paid::ArrivesLater, ""},
                    Payment{"AndItArrivesWhileHePlaysOn", Paid::ArrivesLater, "won 12"},
                    Payment{"OnHerFathersPhoneAndHeComesAgain", Paid::OnHerFathersPhone, "comes again"},
                    Payment{"OnUnknownPhoneAndHeComesAgain", Paid::OnUnknownPhone, "comes again"},
                    Payment{"OnUnknownPhoneAndHeGoesOnWithHisOwn", Paid::OnUnknownPhone, "has his own"},
                    Payment{"OnNobodysPhoneAndHeGoesOnWithHisOwn", Paid::OnNobodysPhone, "has his own"},
                    Payment{"InHerAccountAndHeGoesOnWithHisOwn", Paid::InHerAccount, "has his own"}),
    [](const auto& info) { return info.param.name; });
TEST_P(PaidByAnn, BelongsToHerAndToWhoeverTakesItAlongBeforeHer) {
    const Payment& payment = GetParam();
    const std::string then = payment.ben;
    // Ben gets the purchases unless they have been in her account before he comes. The checks
    // below follow from this one value.
    const bool isInAccount = payment.when == Paid::InHerAccount, isLate = payment.when == Paid::ArrivesLater,
               isBens = !isInAccount && payment.when != Paid::BeforeSheSignsIn,
               isFathers = payment.when == Paid::OnHerFathersPhone, hasOwn = then == "has his own";
    const std::string phone = isFathers ? "Dad" : payment.when == Paid::OnNobodysPhone ? "Guest 7" : "Ann";
    Open("WorldMap");
    Do("set account " + phone + "\nset store confirm\nset offers held\nwait 1\nwon 3");
    if (hasOwn) Put("/users-backup/" + IdOf("Ben"), Pack(OtherGame("Ben's")));
    Do("won 9");
    const double initial = BuildSettings::Instance().InitialGem;
    if (isInAccount) SignInAs("Ann", "");
    // A late purchase ends with a notice that has to be closed before the next product can be
    // bought.
    const std::string closed = isLate ? "\nuntil NotifyRequirePopupScene 40\nwait 0.5\nback" : "";
    if (isLate) Do("set store late");
    // Three kinds that have to move together: rubies that can be counted, a membership with an
    // end, and something that is unlocked.
    for (const char* product : {"ruby1", "membership0", "autoforever"})
        Do("buy " + std::string(product) + closed + "\nwait 0.5");
    if (payment.when == Paid::OnUnknownPhone) {
        Preferences::Instance().Delete(PlayerPrefsConstants::PAYER);
        // Copied first, because the loop writes into the records that it would otherwise be
        // reading.
        const ShopData::Receipts all = Player().ShopData.LastReceipts();
        for (const auto& [id, what] : all) Player().ShopData.NoteReceived(id, what);
    }
    // If the store is late nothing has arrived yet, and this is no more than the initial sum. It
    // is read again after the delivery.
    double paid = Player().MoneyData.Ruby();
    auto expect = [&](bool hasPaid, const char* where) {
        EXPECT_EQ(Player().MoneyData.Ruby(), hasPaid ? paid : initial) << where;
        EXPECT_EQ(Player().ShopData.MembershipData.CheckMembershipOpen(), hasPaid) << where;
        EXPECT_EQ(Player().ProgressData.autoSkillData.isUnlocked, hasPaid) << where;
    };
    if (payment.when == Paid::BeforeSheSignsIn) SignInAs("Ann", "device/go_on");
    if (Auth::IsUserLoggedIn) SignOut();
    expect(!isInAccount && !isLate, "on her phone");
    SignInAs("Ben", hasOwn ? "cloud/go_on" : "device/go_on");
    if (isLate) {
        Do("deliver\nuntil RewardGiftPopupScene\nwait 0.5\nback\nwait 0.5");
        paid = Player().MoneyData.Ruby();
        EXPECT_GE(paid, initial + kPack);
    }
    expect(isBens, "Ben's");
    EXPECT_EQ(Player().Lineage.map, hasOwn ? 3 : 9);
    // Goes from his own game at map 3 to hers at map 9 and back. The purchases may be in whichever
    // he holds, and must not add up on the way.
    for (int map : hasOwn ? std::vector{9, 3} : std::vector<int>()) {
        TakeEarlier();
        EXPECT_EQ(Player().Lineage.map, map);
        expect(isBens, "once, in whichever he goes on with");
    }
    if (then.starts_with("won")) Do(then + "\nwait 0.5");
    if (then == "deletes") {
        Do("tap player\nuntil delete\nwait 0.3\ntap delete\ntap yes\nwait 0.5");
        GoHome();
    } else {
        SignOut();
    }
    if (isLate) Do("until RewardGiftPopupScene\nwait 0.5\nback\nwait 0.5");
    // Whatever Ben has done, the phone is as it was. A late purchase has arrived here, too, by
    // now.
    expect(!isInAccount, "on her phone");
    if (then == "takes it back") {
        SignInAs("Ben", "no");
        expect(false, "Ben's own");
        SignOut();
    }
    if (then == "comes again") {
        // Something new in her game, so that he is asked again and takes it along a second time.
        Do("won 10\nwait 0.5");
        SignInAs("Ben", "device/go_on");
        expect(true, "Ben's");
        SignOut();
    }
    SignInAs("Ann", "device/go_on");
    expect(true, "Ann's");
    SignOut();
    SignInAs("Cat", "device/go_on");
    // Cat comes after both and gets nothing, as the purchases have found their owner by then. Her
    // father, who has paid on his own phone, still finds them below.
    expect(false, "Cat's");
    if (!isFathers) return;
    SignOut();
    SignInAs("Dad", "device/go_on");
    expect(true, "her father's");
}

// She takes his game for hers, and goes back to her own at once or later.
struct FinnsPayment {
    // In the first two rows she has played his game in her account before he pays, in the last two
    // the store delivers while she is signed in. In both pairs she answers once for the device and
    // once for the cloud.
    const char *name, *ada;  // and what she answers
    bool wasThere = false, isLate = false;
};
void PrintTo(const FinnsPayment& payment, std::ostream* out) { *out << payment.name; }
struct PaidByFinn : SharedDevice, testing::WithParamInterface<FinnsPayment> {};
INSTANTIATE_TEST_SUITE_P(ForEachRecord, PaidByFinn,
                         testing::Values(FinnsPayment{"Device", "device/go_on", true},
                                         FinnsPayment{"Cloud", "cloud/go_on", true},
                                         FinnsPayment{"DeviceLate", "device/go_on", false, true},
                                         FinnsPayment{"CloudLate", "cloud/go_on", false, true}),
                         [](const auto& test) { return test.param.name; });
TEST_P(PaidByFinn, StaysInHisGame) {
    const auto& [name, ada, wasThere, isLate] = GetParam();
    // Lets the store deliver what Finn has bought, while Ada has his game in hand. Where the
    // purchase came in time this does nothing.
    const auto receive = [this, late = isLate] {
        if (late) Do("deliver\nuntil RewardGiftPopupScene\nwait 0.5\nback\nwait 0.5");
    };
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    Put("/users-backup/" + IdOf("Ada"), Pack(OtherGame("her own")));
    Do("won 12");
    if (wasThere) {
        SignInAs("Ada", "device/go_on");
        Do("later 1 h\nwon 13\nwait 1");
        SignOut();
    }
    Do("later 1 h\nset account Finn");
    Do(isLate ? "set store late\nbuy ruby1\nuntil NotifyRequirePopupScene 40\nwait 0.5\nback\nwait 1"
              : "buy ruby1\nwon 14\nwait 1");
    SignInAs("Ada", ada);
    const double initial = BuildSettings::Instance().InitialGem;
    if (Player().Lineage.Game() != "her own") {
        receive();
        Do("later 1 h\nwait 1");
        // As long as she holds his game she sees his purchase in it. It must stay there when she
        // goes back to her own.
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
        TakeEarlier();
        // There may be more than one earlier game, among them his as she has played it. "neither"
        // turns to the next card, and the loop ends when her own is in hand.
        while (Player().Lineage.Game() != "her own")
            OpenEarlier(), Do("tap neither\nwait 0.5"), Choose("cloud/go_on");
    } else if (isLate) {
        Do("deliver\nwait 1");
    }
    Do("later 1 h\nwait 1");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial);
    SignOut();
    Do("wait 2");
    if (isLate && SSSceneManager::Instance().IsSceneActive("RewardGiftPopupScene")) Do("back\nwait 0.5");
    // His 550 rubies are in the game on the phone, once, no matter who was signed in when they
    // arrived.
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack) << "his";
}

// He pays before he signs in, on his phone or on his father's, and goes on with the game that he has.
struct PaidBeforehand : SharedDevice, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(OnPhoneOf, PaidBeforehand, testing::Values("Ben", "Dad"),
                         [](const auto& info) { return std::string(info.param); });
TEST_P(PaidBeforehand, TellsWhetherItComesAlong) {
    // The parameter is a pointer to characters, so one side is made a string: otherwise the
    // addresses would be compared.
    const bool isHis = GetParam() == std::string("Ben");
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 3");
    Put("/users-backup/" + IdOf("Ben"), Pack(OtherGame("Ben's")));
    Do(std::string("set account ") + GetParam() + "\nwon 9\nbuy ruby1\nwait 0.5\nbuy herobundle0\nwait 0.5");
    const double had = Player().MoneyData.Ruby();
    Play::Set("account Ben");
    Auth::Instance().SignInGoogle();
    Do("until RequirePopupScene\nwait 0.5\ntap yes\nuntil RequirePopupBackupScene\nwait 0.5");
    // When he has paid on his own phone the purchase goes with him, and the hint is the usual one.
    // On his father's it stays in that game, and he is told so before he chooses.
    EXPECT_EQ(Play::FindShown("RequirePopupBackupScene/text")->GetInChildren<Label>()->Text(),
              isHis ? "social/which_game_hint" : "social/bought_in_game");
    auto shown = [](const char* place) { return std::stod(Play::ShownText(*Play::FindShown(place))); };
    // What the card promises for the game in the cloud. The checks below demand exactly this, so
    // neither may a purchase come along unannounced nor an announced one be missing.
    const double rubies = shown("cloud/ruby"), heroes = shown("cloud/heroes");
    Do("tap cloud/go_on\nuntil NotifyPopupScene\nexpect NotifyPopupScene " +
       LocalizeUtils::GetText(isHis ? "social/restore_finish" : "social/other_kept") + kHome);
    Frames(120);
    EXPECT_EQ(Player().MoneyData.Ruby(), rubies);
    EXPECT_EQ(Player().ProgressData.GetNumberUnlockedHero(), heroes);
    TakeEarlier();
    EXPECT_EQ(Player().MoneyData.Ruby(), had);
}

TEST_F(SharedDevice, WhatAFriendBuysBeforeHeSignsInStaysInHerGame) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    SignOut();
    const double initial = BuildSettings::Instance().InitialGem;
    Do("buy ruby1\nwait 0.5");
    // The purchase was made in her game after she had signed out. He says that the game is not
    // his, so it waits here until she signs in and takes it into her account.
    SignInAs("Ben", "no");
    EXPECT_TRUE(wasAskedWhose);
    EXPECT_EQ(Player().MoneyData.Ruby(), initial);
    SignOut();
    SignInAs("Ann", "");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
}

// Her child plays on in her game while she is signed out, and she has been told so.
TEST_F(SharedDevice, SheIsAskedWhichGameSheWantsWhenSomethingWasSpentWhileSheWasSignedOut) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9\nbuy ruby1\nwait 0.5");
    SignInAs("Ann", "");
    int map = 9;
    // The second turn signs out without a network, so the last state cannot be saved then and has
    // to wait on the device.
    for (const auto& [answer, isOnline] :
         {std::pair{"device/go_on", true}, {"device/go_on", false}, {"cloud/go_on", true}}) {
        Do(std::string(isOnline ? "" : "set network off\n") +
           "tap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3");
        const std::string told = Play::ShownText(*Play::FindShown("RequirePopupScene/text"));
        EXPECT_NE(told.find(LocalizeUtils::GetText("popup/logout_stays_here")), std::string::npos) << told;
        Do(std::string("tap yes\nwait 0.2") + kHome + "\nset network on");
        const double had = Player().MoneyData.Ruby();
        // 100 rubies are spent and a map is won while she is signed out. Each of the two games has
        // thus something that the other has not, and neither can replace the other by itself.
        Player().MoneyData.SetRuby(had - 100);
        Do("won " + std::to_string(++map) + "\nwait 0.5");
        SignInAs("Ann", answer);
        EXPECT_TRUE(wasAsked);
        const bool isDevice = answer == std::string("device/go_on");
        // The card that she takes decides: the device's has 100 rubies less, the cloud's is as she
        // had left it.
        EXPECT_EQ(Player().MoneyData.Ruby(), isDevice ? had - 100 : had);
    }
    const double now = Player().MoneyData.Ruby();
    TakeEarlier();
    // She has chosen the cloud in the last turn, so the other game is the one in which the 100
    // were spent.
    EXPECT_EQ(Player().MoneyData.Ruby(), now - 100) << "the other one";
}

// On the phone he has gone back to his first game and spent most of the money there.
TEST_F(SharedDevice, WhatHasGoneBackToAnotherGameIsNotHereASecondTime) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1");
    Json phone = OtherGame("on the phone");
    phone["13"]["6"] = 12;
    AddPurchase(phone);
    const std::string backup = "/users-backup/" + IdOf("Cat");
    Put(backup, Pack(phone));
    Do("won 20");
    SignInAs("Cat", "device/go_on");
    Do("won 21\nwait 0.5");
    const double initial = BuildSettings::Instance().InitialGem;
    // She goes on with the game from the device, and the pack that was bought in the cloud's has
    // come along.
    ASSERT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    const Json tablet = Copy(), here = tablet["13"];
    SignOut();
    // The kept copy of this game has lent its pack to the other one: 550 rubies are taken out of
    // its wallet, and the lineage notes that they are lent.
    Loans lent;
    lent.rubies = kPack;
    Put("/users-backup-kept/" + IdOf("Cat"),
        StringCompressor::CompressString(lent.CopyWithLoans(JsonTree::Print(tablet), {-double(kPack), 0})));
    const auto day = std::prev(here["1"].end());
    // One day of play after that, and in "15" the last day of the game here: the phone has seen
    // this game and has preferred its own to it.
    phone["13"]["1"]["later"] = 1, phone["13"]["15"] = {{day.key(), day.value()}};
    phone["13"]["9"] = here["9"].get<int64_t>() + 60;
    Loans loans;
    loans.lenders[here["0"]] = {kPack, 0};
    constexpr int kSpent = 440;
    // The phone's game has lent nothing but counts the pack as borrowed from this one, and has
    // spent 440 of its 550 rubies.
    Put(backup,
        StringCompressor::CompressString(loans.CopyWithLoans(JsonTree::Print(phone), {-double(kSpent), 0})));
    SignInAs("Cat", "");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack - kSpent);
    TakeEarlier();
    EXPECT_EQ(Player().Lineage.map, 21);
    // This game has its initial rubies, and the phone's brings what is left of its own: its
    // initial ones and 550 - 440 = 110.
    EXPECT_EQ(Player().MoneyData.Ruby(), 2 * initial + kPack - kSpent) << "all that both have left";
}

// He has gone on with another game on another device, and what he had paid for went along.
TEST_F(SharedDevice, MoneyIsInOneGameOnly) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    const double initial = BuildSettings::Instance().InitialGem;
    int packs = 0, spent = 0, counted = 0;
    // Counts what the game reports as spent. Lending lowers the wallet as well, and must not look
    // like spending.
    EventManager::RubySpent += {nullptr, "test", [&counted](int rubies) { counted += rubies; }};
    // What was bought elsewhere has never been here, and nothing of it can be missing.
    for (const auto& [isBoughtHere, spends] : {std::pair{false, 0}, {true, 0}, {true, 200}}) {
        if (isBoughtHere) Do("buy ruby1\nwait 1");
        // The tablet's game is made from the one in hand, with a new name and one day of its own,
        // and says that it has borrowed all packs so far: 550, then 1100, then 1650.
        Json other = Copy();
        if (!isBoughtHere) AddPurchase(other);
        const std::string game = other["13"]["0"];
        other["13"]["0"] = "other", other["13"]["1"] = {{fmt::format("elsewhere {}", packs), 1}};
        Loans loans;
        loans.lenders[game] = {double(kPack * ++packs), 0};
        // The phone has no network, and knows nothing of it.
        Play::Set("network off");
        // Spent without a network, after the tablet has counted on the whole sum.
        Player().MoneyData.SetRuby(Player().MoneyData.Ruby() - spends);
        spent += spends;
        Do("later 1 h\nwait 1");
        Play::Set("network on");
        Put("/users-backup/" + IdOf("Cat"),
            StringCompressor::CompressString(loans.CopyWithLoans(JsonTree::Print(other), {})));
        Do("later 1 h\nwait 1");
        // What was lent is taken out of the wallet. In the last turn 200 of it are spent already,
        // so the wallet stops at 0 and does not go below.
        EXPECT_EQ(Player().MoneyData.Ruby(), spends > 0 ? 0 : initial);
        // Nothing has left this game when the purchase was made elsewhere, so there is nothing to
        // tell in the first turn.
        EXPECT_EQ(Ownership::Instance().HasLentSinceAsked(), isBoughtHere) << "he is told at once";
        OpenEarlier();
        Do("tap neither\nuntil NotifyPopupScene\nexpect NotifyPopupScene " +
           LocalizeUtils::GetText("social/bought_waits") + "\nuntil not NotifyPopupScene\nback\nwait 1");
        EXPECT_FALSE(Ownership::Instance().HasLentSinceAsked());
        OpenEarlier();
        Choose("device/go_on");
        Do("back\nwait 1");
        // When he keeps this game the money comes back from the other one, less what he has spent.
        // The packs still count from turn to turn.
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack * packs - spent);
    }
    // Taken off with the same target and name but another function, so these two are what it is
    // found by. It has to go, since it refers to a local variable.
    EventManager::RubySpent -= {nullptr, "test", [](int) {}};
    EXPECT_EQ(counted, spent) << "for his quests";
}

// On his phone, in the game that is here, too. Then he went on with another one on his tablet.
TEST_F(SharedDevice, WhatHeHasBoughtComesToTheGameThatHeKeepsThoughItWasNeverHere) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    // Both have the same receipt: the phone has bought it in the game that is here, and the tablet
    // has borrowed its money. The copy of the phone waits for a choice and has an empty purse.
    Json phone = Copy(), tablet = OtherGame("on the tablet");
    AddPurchase(phone), AddPurchase(tablet);
    phone["13"]["14"] = true;
    Loans lent, lenders;
    lent.rubies = kPack, lenders.lenders[phone["13"]["0"]] = {kPack, 0};
    const std::string cat = IdOf("Cat");
    Put("/users-backup-kept/" + cat,
        StringCompressor::CompressString(lent.CopyWithLoans(JsonTree::Print(phone), {-double(kPack), 0})));
    Put("/users-backup/" + cat,
        StringCompressor::CompressString(lenders.CopyWithLoans(JsonTree::Print(tablet), {})));
    Do("later 1 h\nwait 1");
    Ownership::Instance().AskToChooseGame(Ownership::Instance().otherGame);
    Do("until RequirePopupBackupScene\nwait 0.5\nset cloud slow 1\ntap device/go_on");
    // The money lies in the tablet's game until the cloud has written both. He must not play
    // before that, or he would go on without it.
    EXPECT_TRUE(SSSceneManager::Instance().IsShowLoading()) << "his money is still on its way";
    Play::Set("cloud ok");
    Settle();
    const double initial = BuildSettings::Instance().InitialGem;
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    const std::vector<Lineage> games = GamesInCloud(cat);
    const auto left = std::ranges::find(games, "on the tablet", &Lineage::Game);
    ASSERT_NE(left, games.end());
    // The tablet's game falls back to its initial rubies, so the pack is in one game and not in
    // two.
    EXPECT_EQ(left->rubies, initial) << "it has gone along";
}

// Though his network goes then, or the game ends.
struct ChosenAtSignIn : SharedDevice, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Game, ChosenAtSignIn, testing::Values("device/go_on", "cloud/go_on"),
                         [](const auto& test) { return test.param[0] == 'd' ? "Device" : "Cloud"; });
TEST_P(ChosenAtSignIn, HasAtOnceWhatHeHasPaidForInTheOtherOne) {
    // The purchase is put into the game that he does not choose, so it has to travel in both
    // cases.
    const bool isDevice = GetParam() == std::string_view("device/go_on");
    Open("WorldMap");
    Do("set account Cat\nset store confirm\nset offers held\nwait 1\nwon 9");
    Json other = OtherGame("elsewhere");
    if (isDevice) AddPurchase(other);
    Put("/users-backup/" + IdOf("Cat"), Pack(other));
    const double initial = Player().MoneyData.Ruby();
    Do(isDevice ? "won 10" : "won 10\nbuy ruby1\nwait 1");
    Auth::Instance().SignInGoogle();
    Frames(60);
    Do(std::string("tap yes\nuntil RequirePopupBackupScene\nwait 0.5\nset cloud slow 1\ntap ") + GetParam());
    while (Player().UserInfoData.token_id.empty()) Frames(1);
    // Checked as soon as the account is known, while the cloud has not answered yet. If the game
    // ended now the rubies would be there already.
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    Play::Set("cloud ok");
    Settle();
    // The same sum again when the cloud has answered: what was given in advance must not be added
    // a second time.
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    TakeEarlier();
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
}

// The game had ended before his choice reached the cloud.
TEST_F(SharedDevice, WhatHeHasChosenReachesTheCloudAtTheNextLook) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    Json other = OtherGame("left");
    AddPurchase(other);
    // Both places hold the other game, as before his choice, and the next line notes the choice on
    // the device alone. This is what remains if the game ends in between.
    for (const char* place : {"/users-backup/", "/users-backup-kept/"}) Put(place + IdOf("Cat"), Pack(other));
    Player().Lineage.PreferTo(LineageOf(Pack(other)));
    const double initial = Player().MoneyData.Ruby();
    Do("later 1 h\nwait 2");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    // The current one in the cloud has to be the one in hand: the device makes up for the write
    // that was missed.
    EXPECT_EQ(LineageOf(Stored("/users-backup/" + IdOf("Cat")).get<std::string>()).Game(),
              Player().Lineage.Game());
}

// He has gone on with another one elsewhere, and wants a third one here, or what he has won elsewhere in this
// one.
enum class Third { Game, Copy, CopyWithThePurchase, Refused, ReplacedAtOnce };
// The third one is another game, a copy of the one here, or such a copy that has the purchase in
// it. In the last two he refuses it, or takes it and loses the network at once.
struct TakesThird : SharedDevice, testing::WithParamInterface<Third> {};
INSTANTIATE_TEST_SUITE_P(Kinds, TakesThird,
                         testing::Values(Third::Game, Third::Copy, Third::CopyWithThePurchase, Third::Refused,
                                         Third::ReplacedAtOnce));
TEST_P(TakesThird, AndHasWhatHeHasPaidForThoughItLiesInNeither) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    const double initial = BuildSettings::Instance().InitialGem;
    const Third kind = GetParam();
    const bool isCopy = kind == Third::Copy || kind == Third::CopyWithThePurchase;
    // A copy is taken before the purchase below, so it lacks the receipt. CopyWithThePurchase
    // builds it anew after the purchase, with the money marked as lent.
    Json third = isCopy ? Copy() : OtherGame("third");
    Do("buy ruby1\nwait 1");
    Json latest = OtherGame("latest");
    Loans lenders, lent;
    // The latest game has borrowed the first pack from the one here, though this device has not
    // heard of it yet.
    lenders.lenders[Player().Lineage.Game()] = {kPack, 0};
    if (kind == Third::CopyWithThePurchase) {
        lent.SetLent({kPack, 0});
        third = Json::parse(lent.CopyWithLoans(JsonTree::Print(Copy()), {-kPack, 0}));
    }
    third["13"]["1"]["elsewhere"] = 1, third["13"]["6"] = 12;
    // Says that the latest game was preferred to the third one, whose day is "elsewhere". A mere
    // copy of the game here gets no such note.
    if (!isCopy) latest["13"]["1"] = {{"later", 1}}, latest["13"]["15"]["elsewhere"] = 1;
    Put("/users-backup-kept/" + IdOf("Cat"), Pack(third));
    Put("/users-backup/" + IdOf("Cat"),
        StringCompressor::CompressString(lenders.CopyWithLoans(JsonTree::Print(latest), {})));
    Do("later 1 h\nwait 1");
    EXPECT_EQ(Player().MoneyData.Ruby(), initial) << "it has gone along";
    // A second pack, after the first has left. From now on one purchase is in this game and the
    // other one in the latest, and whichever he takes must have both.
    Do("buy ruby1\nwait 1");
    const double all = initial + 2 * kPack;
    // This copy has everything that was played here, so it is taken up without a question, and
    // what is left to answer is the choice between it and the latest game.
    if (kind == Third::CopyWithThePurchase) {
        Settle();  // it has all that is here, and is here now
        AnswerMap("device/go_on");
    } else {
        OpenEarlier();
        // Both cards have to promise the full sum, as the money will follow him either way.
        Do(fmt::format(
            "tap neither\nwait 0.5\nexpect cloud/map 12\nexpect cloud/ruby {0}\nexpect device/ruby {0}",
            all));
    }
    if (kind == Third::Game || kind == Third::Copy) Choose("cloud/go_on");
    if (kind == Third::Refused) Choose("device/go_on"), Do("back\nwait 1");
    if (kind == Third::ReplacedAtOnce) {
        // His network goes as soon as he has it, and then he wants the latest one.
        Do("set cloud slow 1\ntap cloud/go_on");
        while (Player().Lineage.Game() != "third") Frames(1);
        Do("set network off\nset cloud ok");
        Settle();
        Do("set network on\nlater 1 h\nwait 5");
        AnswerMap("cloud/go_on");
    }
    EXPECT_FALSE(Ownership::Instance().HasToChoose());
    // Goes around the three games and finds both packs in each. An hour passes before each look,
    // so that a late correction by the cloud would show.
    for (int game = 0; game < 3; ++game) {
        Do("later 1 h\nwait 1");
        EXPECT_EQ(Player().MoneyData.Ruby(), all) << Player().Lineage.Game();
        TakeEarlier();
    }
}

// Of several games he takes the next one each time. His tablet still has the first, as it was.
TEST_F(SharedDevice, WhatWasSpentInTheSecondGameIsNotInTheFirstOneOnHisTablet) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    KeepTwoOthers();
    Do("buy ruby1\nwait 1");
    // The first game with the pack still in it, as the tablet has it. It is put back below to let
    // this device be the tablet.
    const std::string onTablet = JsonTree::Print(Copy());
    TakeEarlier();
    const double initial = BuildSettings::Instance().InitialGem;
    // The pack is spent in the second game. When he goes on to the third, nothing is left that
    // could come along.
    Player().MoneyData.SetRuby(initial);
    Do("won 10\nwait 1");
    TakeEarlier();
    EXPECT_EQ(Player().Lineage.Game(), "3");
    BaseUser::ReplaceWithCopy(onTablet);
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    Do("later 1 h\nwait 1");
    // The tablet believes in its 550 rubies until it looks at the cloud, and then learns that they
    // were taken along and spent.
    EXPECT_EQ(Player().MoneyData.Ruby(), initial);
}

TEST_F(SharedDevice, ACopyInWhichHeHasOnlyBoughtSomethingIsNoSecondGame) {
    PlayOnElsewhere();
    Do("set store confirm\nbuy ruby1\nwait 1\nlater 1 h\nwait 1");
    Settle();
    EXPECT_EQ(Player().Lineage.map, 9);
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack);
    // One game in the cloud: the purchase was moved into the copy at map 9, and the copy with
    // nothing but the purchase has not been kept beside it.
    EXPECT_EQ(GamesInCloud(IdOf("Cat")).size(), 1u);
}

TEST_F(SharedDevice, ASeasonsPassComesAlongOnlyInItsSeason) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 10");
    SignInAs("Cat", "");
    KeepTwoOthers();
    Do("buy arenapass2\nwait 1");
    TakeEarlier();
    // Within the season the pass works in the second game as well. A week later it is over, and
    // the receipt must not open the pass of the next season in the third one.
    EXPECT_TRUE(Player().ColosseumUserData.IsSecondPassPremium());
    Do("later 7 d\nwait 1");
    TakeEarlier();
    EXPECT_EQ(Player().Lineage.Game(), "3");
    EXPECT_FALSE(Player().ColosseumUserData.IsSecondPassPremium());
}

TEST_F(SharedDevice, WhatWasSpentWithoutANetworkDoesNotComeAlong) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    Put("/users-backup-kept/" + IdOf("Cat"), Pack(OtherGame("other")));
    // The long wait lets the purchase reach the cloud before the network goes. The cloud therefore
    // knows 550 bought rubies and nothing of their being spent.
    Do("buy ruby1\nwait 12\nset network off\nlater 1 d\nwait 1");
    constexpr int kLeft = 300;
    Player().MoneyData.SetRuby(kLeft);
    Do("won 10\nwait 1\nset network on");
    TakeEarlier();
    // Of the pack and the initial rubies 300 are left here. They go along, and the other game has
    // its own initial ones: what was spent offline is not given back from the cloud's older state.
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kLeft);
}

// One of them waits until he says whether he wants it, and has lent the money of its first purchase.
TEST_F(SharedDevice, WhoTakesAThirdGameHasAnsweredAndHasWhatHeHasPaidForInAll) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    Json third = OtherGame("third");
    third["13"]["1"] = {{"third", 1}};
    Do("buy ruby1\nwait 1");
    Loans lent;
    lent.SetLent({kPack, 0});
    // The waiting game was copied after the first purchase and has lent its 550 rubies, and then
    // gets a purchase of its own. Both games and the one in hand have thus a part in the final
    // sum.
    Json waiting = Json::parse(lent.CopyWithLoans(JsonTree::Print(OtherGame("waiting")), {-kPack, 0}));
    AddPurchase(waiting);
    waiting["13"]["14"] = true;
    Put("/users-backup-kept/" + IdOf("Cat"), Pack(waiting) + " " + Pack(third));
    Do("later 1 h\nwait 1");
    ASSERT_TRUE(Ownership::Instance().HasToChoose());
    OpenEarlier();
    // The game that waits for an answer is shown first. By turning it down and taking the third
    // one he has answered, and both packs have to be there.
    Do("tap neither\nwait 0.5");
    Choose("cloud/go_on");
    EXPECT_EQ(Player().Lineage.Game(), "third");
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + 2 * kPack);
    EXPECT_FALSE(Ownership::Instance().HasToChoose());
}

// She sells something of hers in it each time, and wants the rubies back.
TEST_F(SharedDevice, WhatSheHasSpentStaysSpentWhicheverGameHerAccountTakesUp) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    const double initial = BuildSettings::Instance().InitialGem;
    SignInAs("Ann", "");
    Do("buy ruby1\nwait 0.5\ngrant Hero 3 1\nwait 0.5");
    // The rubies are gone and the hero is what she has got for them. Getting the rubies back while
    // she keeps the hero would be a gain out of nothing.
    Player().MoneyData.SetRuby(0);
    Do("won 10\nwait 0.5");
    int map = 10;
    for (const char* answer : {"device/go_on", "device/go_on", "device/go_on", "cloud/go_on"}) {
        SignOut();
        TakeEarlier();
        EXPECT_EQ(Player().Lineage.map, map);
        // The copy on the phone was bought with money that her account has spent. It may show her
        // maps, but not the hero as well.
        EXPECT_FALSE(Player().ProgressData.HasHero(3)) << "he was bought with her rubies";
        Do("grant Topaz 0 10\nwon " + std::to_string(++map) + "\nwait 0.5");
        SignInAs("Ann", answer);
        Frames(120);
        EXPECT_LE(Player().MoneyData.Ruby(), initial) << map;
        // In the first turn alone, when the map has gone from 10 to 11: looks into the other game
        // and comes back, to see that changing there and back creates no rubies either.
        if (map == 11) {
            TakeEarlier();
            EXPECT_TRUE(Player().ProgressData.HasHero(3)) << "he is still in the other one";
            TakeEarlier();
            EXPECT_LE(Player().MoneyData.Ruby(), initial);
        }
        Do("won " + std::to_string(++map) + "\nwait 0.5");
    }
    TakeEarlier();
    EXPECT_LE(Player().MoneyData.Ruby(), initial);
}

// Her phone still has the copy in which nothing was bought, and she takes it up each time.
TEST_F(SharedDevice, WhatHasGoneAlongToACopyIsNotInTheOtherOneToo) {
    // She wins a map on the phone's copy before each sign-in, so it differs from the game in her
    // account and she can choose it each time.
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    const double initial = BuildSettings::Instance().InitialGem;
    SignInAs("Ann", "");
    Do("buy ruby1\nwait 0.5\nwon 10\nwait 0.5");
    int map = 10;
    // The pack comes along at the first sign-in. It is spent then, so in the later turns nothing
    // may follow but the initial rubies.
    for (int left : {kPack, 0, 0}) {
        SignOut();
        Do("won " + std::to_string(++map) + "\nwait 0.5");
        SignInAs("Ann", "device/go_on");
        Frames(120);
        EXPECT_EQ(Player().MoneyData.Ruby(), initial + left);
        Player().MoneyData.SetRuby(0);
        Do("won " + std::to_string(++map) + "\nwait 0.5");
        TakeEarlier();
        EXPECT_LE(Player().MoneyData.Ruby(), initial) << "she has spent it in the other one";
        Player().MoneyData.SetRuby(0);
    }
}

// "It waits here until you sign in again."
struct Meanwhile {
    const char* name;
    int map;  // that he has reached on another device
    bool isAsked;
};
void PrintTo(const Meanwhile& meanwhile, std::ostream* out) { *out << meanwhile.name; }
struct SignedOutUnsaved : SharedDevice, testing::WithParamInterface<Meanwhile> {};
INSTANTIATE_TEST_SUITE_P(ForEachRecord, SignedOutUnsaved,
                         testing::Values(Meanwhile{"PlayedNowhereElse", 0, false},
                                         Meanwhile{"PlayedElsewhere", 10, true},
                                         Meanwhile{"GotFurtherElsewhere", 20, true}),
                         [](const auto& info) { return info.param.name; });
TEST_P(SignedOutUnsaved, GivesWayToNoOtherGameUnasked) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    Do("won 10\nwait 1");
    // The state that has still reached the cloud. What follows is done without a network and
    // exists on the device alone.
    Json other = Copy();
    Do("set network off\nwon 12\ngrant Hero 3 1\nwait 0.5");
    SignOut();
    Do("set network on");
    if (const int map = GetParam().map; map > 0) {
        other["13"]["1"]["elsewhere"] = 1, other["13"]["6"] = map;
        // Played an hour later than the one here, so it is the latest by the clock as well. Even
        // so it must not replace what waits on the device.
        other["13"]["9"] = other["13"]["9"].get<int64_t>() + 3600;
        Put("/users-backup/" + IdOf("Cat"), Pack(other));
    }
    SignInAs("Cat", "");
    EXPECT_EQ(Ownership::Instance().HasToChoose(), GetParam().isAsked);
    // In this question the cloud's card stands for the game that has waited, as the one from the
    // cloud is already in hand. Taking it gives map 12 and the hero back.
    if (GetParam().isAsked) AnswerMap("cloud/go_on");
    EXPECT_EQ(Player().Lineage.map, 12);
    EXPECT_TRUE(Player().ProgressData.HasHero(3));
    EXPECT_TRUE(Lives(LineageOf(Pack(other)), GamesInCloud(IdOf("Cat"))));
}

// Both devices were played at the same moment.
TEST_F(SharedDevice, HeChoosesOnlyBetweenCopiesThatLookDifferent) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    for (int map : {9, 12}) {
        Do("grant Topaz 0 1\nlater 1 h\nwait 1");
        Json other = Copy();
        const Lineage here = Player().Lineage;
        Json& days = other["13"]["1"];
        // Takes the last day out and puts a day of another device in. Now both have a day that the
        // other lacks, and neither is newer.
        days.erase(std::prev(days.end()));
        days[fmt::format("elsewhere {}", map)] = 1, other["13"]["6"] = map;
        // With equal maps and equal money the cards would look the same, so in the first turn
        // there is nothing to choose. In the second the other one has more maps and less money,
        // and only he can say which he prefers.
        if (map != 9) other["13"]["12"] = other["mo"]["0"] = 0;  // each has something that the other lacks
        Put("/users-backup/" + IdOf("Cat"), Pack(other));
        Do("later 1 h\nwait 1");
        if (map == 9)
            Do("until NotifyPopupScene\nexpect NotifyPopupScene " +
               LocalizeUtils::GetText("social/played_on_both"));
        Settle();
        EXPECT_EQ(Ownership::Instance().HasToChoose(), map != 9);
        // Where he was not asked, the copy in hand must have taken over the days of the other one,
        // or the same difference would come up at the next look.
        EXPECT_EQ(Player().Lineage.CompareTo(LineageOf(Pack(other))) == CopyRelation::Diverged, map != 9);
        EXPECT_TRUE(Lives(here, GamesInCloud(IdOf("Cat")))) << "the other one is kept";
    }
}

// A third device has a game of his, too, and knows little of the others.
TEST_F(SharedDevice, AGameThatWaitsForHisChoiceKeepsItsMoney) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    Json third = Copy();
    Loans loans;
    // The third game says that it has borrowed a pack from the one here, but it was copied before
    // that purchase and has no such money. Choosing the device must not take from it what it does
    // not have.
    loans.lenders[third["13"]["0"]] = {kPack, 0};
    third["13"]["0"] = "third", third["13"]["1"] = {{"elsewhere", 1}}, third["13"]["14"] = true;
    Do("buy ruby1\nwait 1");
    Put("/users-backup-kept/" + IdOf("Cat"),
        StringCompressor::CompressString(loans.CopyWithLoans(JsonTree::Print(third), {})));
    Do("later 1 h\nwait 1");
    OpenEarlier();
    Choose("device/go_on");
    const double initial = BuildSettings::Instance().InitialGem;
    EXPECT_EQ(Player().MoneyData.Ruby(), initial + kPack);
    const std::vector<Lineage> kept = GamesInCloud(IdOf("Cat"));
    const auto waiting = std::ranges::find(kept, "third", &Lineage::Game);
    ASSERT_NE(waiting, kept.end());
    // It still waits with its initial rubies, neither emptied nor enriched.
    EXPECT_EQ(waiting->rubies, initial);
}

TEST_F(SharedDevice, NobodyIsTakenOutOfABattleThoughTheCloudHasAnsweredLate) {
    PlayOnElsewhere();
    // The newer game at map 9 arrives in the middle of the battle. The title must not open over
    // it, so map 4 stays in hand.
    Do("set cloud slow 2\nlater 1 h\nwait 3\nbattle 4\nuntil hud\nwait 8\nexpect hud");
    EXPECT_EQ(Player().Lineage.map, 4);
}

TEST_F(SharedDevice, HeGoesOnWithWhatHeHasWonElsewhereThoughHisNetworkWasGoneForAMoment) {
    PlayOnElsewhere();
    // The network goes while the slow answer is on its way, so that look fails. A later one has to
    // be made without anything that he does.
    Do("set cloud slow 2\nlater 1 h\nwait 3\nset network off\nwait 3\nset network on\nset cloud ok\nwait 10");
    Settle();
    EXPECT_EQ(Player().Lineage.map, 9);
}

// On his tablet, before he went on with another game there.
TEST_F(SharedDevice, HeChoosesBetweenTheOtherGameAndAllThatHeHasWonInThisOne) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 4");
    SignInAs("Cat", "");
    const std::string onPhone = JsonTree::Print(Copy());
    Do("won 9\nwait 1");
    const Json later = Copy();
    Json other = OtherGame("other");
    other["13"]["6"] = 14;
    // The best state of this game lies among the kept ones and another game is the current one,
    // while the phone is still at map 4.
    Put("/users-backup-kept/" + IdOf("Cat"), Pack(later));
    Put("/users-backup/" + IdOf("Cat"), Pack(other));
    BaseUser::ReplaceWithCopy(onPhone);
    Do("later 1 h\nwait 1");
    Settle();
    ASSERT_TRUE(Ownership::Instance().HasToChoose());
    Ownership::Instance().AskToChooseGame(Ownership::Instance().otherGame);
    // The device's card shows map 9, so the kept copy was joined with the game in hand before he
    // was asked. With map 4 on it he would think that five maps are lost.
    Do("until RequirePopupBackupScene\nwait 0.5\nexpect device/map 9\nexpect cloud/map 14");
}

TEST_F(SharedDevice, HeFindsWhatHeHasPutAsideThoughAnotherGameWaitsForHisChoice) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Cat", "");
    Json aside = OtherGame("aside");
    aside["13"]["6"] = 12;
    Json waiting = aside;
    waiting["13"]["0"] = "waiting", waiting["13"]["6"] = 5, waiting["13"]["14"] = true;
    Put("/users-backup-kept/" + IdOf("Cat"), Pack(aside) + " " + Pack(waiting));
    Do("later 1 h\nwait 1");
    OpenEarlier();
    // The game that waits for an answer comes before the one that he has put aside, though it has
    // fewer maps. "neither" leads on to that one.
    Do("expect cloud/map 5\ntap neither\nwait 0.5\nexpect cloud/map 12");
    Choose("cloud/go_on");
    EXPECT_EQ(Player().Lineage.Game(), "aside");
}

// Ann lends her phone for months, and everybody does what he likes. As long as all say what is true, each has
// what he has paid for and nothing else. Whatever they say, he has it, and nothing twice.
struct LentForMonths : SharedDevice, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(All, LentForMonths, testing::Values("SayWhatIsTrue", "SayWhatTheyLike", "SpendIt"),
                         [](const auto& info) { return std::string(info.param); });
TEST_P(LentForMonths, EachHasWhatHeHasPaidFor) {
    const std::string_view habit = GetParam();
    const bool isTrue = habit == "SayWhatIsTrue", isSpent = habit == "SpendIt";
    // Restoring is limited by this setting, and the many changes of the game below should not come
    // up against it.
    BuildSettings::Instance().LimitRestore = 9999;
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 3");
    Put("/users-backup/" + IdOf("Ben"), Pack(OtherGame("Ben's")));
    SignInAs("Cat", "");  // who has none, and begins with a copy of Ann's
    SignOut();
    Do("buy ruby1\nwait 0.5");
    SignInAs("Ann", "");
    // Who held the game when a receipt was first seen. The emplace() below does not replace an
    // entry, so a receipt that turns up with somebody else later still has its first payer.
    std::map<std::string, std::string> payers;
    // A fixed seed: the sequence of this generator is laid down by the standard, so a failure
    // comes back at the same step.
    std::minstd_rand random(3);
    std::string who = "Ann", did = "signed in";
    int map = 3;
    for (int step = 0; step < 60 && !HasFailure(); ++step) {
        const ShopData& shop = Player().ShopData;
        // The receipts that belong to the account in hand, seen from an empty shop. When nobody is
        // signed in the device is Ann's.
        const ShopData::Receipts own =
            ShopData().ReceiptsOnlyIn(shop, Auth::IsUserLoggedIn ? Auth::GetUserId() : IdOf("Ann"), false);
        for (const auto& [id, what] : shop.LastReceipts()) {
            if (!own.Contains(id)) continue;
            const std::string& payer = payers.emplace(id, who).first->second;
            if (isTrue) {
                ASSERT_EQ(payer, who) << step << ": " << did;
            }
        }
        for (const auto& [id, payer] : payers)
            if (Auth::IsUserLoggedIn && payer == who) {
                ASSERT_TRUE(own.Contains(id)) << step << ": " << did;
            }
        Money& money = Player().MoneyData;
        const BuildSettings& initial = BuildSettings::Instance();
        // Rubies become topaz, which stays where they were spent, or comes along as well: also to whoever
        // takes that game along, like its heroes.
        const double bought = isSpent ? static_cast<double>(shop.CountReceived()) : Bought(),
                     had = money.Ruby() + money.Topaz(),
                     paid = initial.InitialGem + initial.InitialCrystal + kPack * bought;
        // Holds whatever they say: nobody has more than the initial sum and 550 for each purchase
        // that counts in his game. While nothing is spent, the next check demands exactly that
        // much.
        ASSERT_LE(had, paid) << step << ": " << did;
        if (!isSpent) {
            ASSERT_EQ(had, paid) << step << ": " << did;
        }
        // Spending turns 200 rubies into as many topaz, so the sum of both stays the same, and a
        // ruby that came back after being spent would raise it.
        if (isSpent && money.Ruby() >= 200 && random() % 2 == 0)
            money.SetRuby(money.Ruby() - 200), money.SetTopaz(money.Topaz() + 200);
        // One in six each for buying, playing and resting, and half of the time somebody comes or
        // goes.
        const unsigned act = random() % 6;
        if (act == 0) did = who + " buys", Do("buy ruby1\nwait 0.5");
        // The map runs around between 3 and 32, so now and then a game is played at a lower map
        // than before.
        if (act == 1) did = who + " plays", Do("won " + std::to_string(++map % 30 + 3) + "\nwait 0.5");
        if (act == 2) did = who + " rests", Do("later 1 h\nwait 1");
        if (act >= 3 && !Auth::IsUserLoggedIn) {
            who = std::array{"Ann", "Ben", "Cat"}[random() % 3];
            // Ann says truly that the game is hers. Of the others, those who say what they like
            // claim it two times out of three.
            const bool mayBeHis = who == "Ann" || (!isTrue && random() % 3 > 0);
            const char* answer = !mayBeHis ? "no" : random() % 2 == 0 ? "device/go_on" : "cloud/go_on";
            did = who + " signs in: " + answer;
            SignInAs(who, answer);
        } else if (act == 3) {
            did = who + " signs out";
            SignOut();
            who = "Ann";
            Play::Set("account Ann");
        } else if (act > 3) {
            Do("tap player\nuntil save\nwait 0.5");
            // Without an earlier game there is no such button. The page is closed and the next
            // step begins at once.
            if (!Play::FindShown("earlier")) {
                Do("back\nwait 0.5");
                continue;
            }
            Do("tap earlier\nuntil RequirePopupBackupScene\nwait 0.5");
            did = who + " takes " + Play::ShownText(*Play::FindShown("cloud/title"));
            Choose("cloud/go_on");
            // Going back to the game from before has signed him out, and the phone is Ann's again.
            if (!Auth::IsUserLoggedIn) who = "Ann", Play::Set("account Ann");
        }
        Frames(120);
    }
}

TEST_F(SharedDevice, WhatIsDeletedWithOneDeviceComesBackOnlyByHisWish) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    // A save with hardly more than a name, as another device might have begun it after the
    // deletion.
    const Json newGame = Json::parse(R"({"i":{},"13":{"0":"begun after it"}})");
    for (const auto& [isKept, left] : {std::pair{true, std::string()}, {false, Pack(newGame)}}) {
        SignInAs("Ann", "");
        const std::string backup = "/users-backup/" + Auth::GetUserId();
        Frames(60);
        EXPECT_NE(Stored(backup), "");
        Put(backup, left);
        // The mark that the deletion leaves in the cloud, with the device that has done it. It
        // tells a deleted game from a place that is just empty, which this device would fill
        // again.
        Put("/prize-holders/" + Auth::GetUserId() + "/" + DeletionOf(Player().Lineage), "another device");
        for (bool isOn : {false, true}) Auth::Instance().SetEnabled(isOn);  // as at the next start
        Do("wait 0.5\nwon 10\nlater 1 h\nwait 1");
        // He has won a map and an hour has passed, and still nothing was written: without his
        // answer the deletion holds.
        EXPECT_EQ(Stored(backup), left);
        Do("tap player\nuntil earlier\nwait 0.5\ntap earlier\nuntil RequirePopupScene\nwait 0.5");
        Do(isKept ? "tap no\nwait 1\nback\nwait 0.5"
                  : std::string("tap yes\nwait 1\ntap yes") + kHome);  // the one on the device, too
        // If he keeps the game it is written into the cloud again, and if he agrees the place
        // stays as the other device has left it.
        EXPECT_EQ(Stored(backup) != left, isKept);
        EXPECT_EQ(Player().Lineage.map == 0, !isKept);
    }
}

TEST_F(SharedDevice, HeIsAskedAboutADeletedGameBeforeAnythingThatHeHasPaidForIsLost) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    const std::string backup = "/users-backup/" + Auth::GetUserId();
    Put(backup, "");
    Put("/prize-holders/" + Auth::GetUserId() + "/" + DeletionOf(Player().Lineage), "another device");
    Do("later 1 h\nwait 1\nset offers due");
    // The first time he goes back without an answer and buys something, so the question comes
    // again at the next start. Then he says no, and the purchase has to be in the cloud.
    for (const char* answer : {"back\nwait 0.5\nbuy ruby1", "tap no"}) {
        SSSceneManager::Instance().Screen("MainMenu");
        Do("until touch_to_play\ntap touch_to_play\nuntil RequirePopupScene\nwait 0.5\nexpect yes " +
           LocalizeUtils::GetText("popup/delete_too") + "\n" + answer + "\nwait 1");
    }
    EXPECT_EQ(LineageOf(Stored(backup)).purchases, 1);
}

// The title opens with another game, which has doors of its own.
TEST_F(SharedDevice, WhoSignsInAtADoorPassesItWithTheGameInHandAlone) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 5");
    for (const auto& [name, answer, isHis] : {std::tuple{"Ben", "no", false}, {"Ann", "yes", true}}) {
        std::vector<bool> answers;
        Play::Set(std::string("account ") + name);
        PlayerService::RequireSignIn({nullptr, "", [&](bool isIn) { answers.push_back(isIn); }}, true);
        Do("until RequirePopupLogin\nwait 0.5\ntap RequirePopupLogin/sign_in\nuntil RequirePopupScene\nwait "
           "0.5\n"
           "tap " +
           std::string(answer) + "\nwait 0.5");
        Settle();
        EXPECT_TRUE(Auth::IsUserLoggedIn);
        // Ben gets a new game and the title opens, so the door that he stood at must not open for
        // him: nothing was answered. Ann goes on with the game in hand and is let in once. The
        // vector has one `true` or is empty.
        EXPECT_EQ(answers, std::vector<bool>(isHis, true)) << name;
        SignOut();
    }
}

// On this device she has signed out, and somebody has played since: in another game, or in the very same.
struct DeletedSinceSheSignedOut : SharedDevice, testing::WithParamInterface<std::tuple<bool, bool>> {};
INSTANTIATE_TEST_SUITE_P(SameGameAndKept, DeletedSinceSheSignedOut,
                         testing::Combine(testing::Bool(), testing::Bool()));
// The account's copy on this device was deleted by another one, and the game was played on here
// after the sign-out. Both parameters together give four cases: the same game or another one, kept
// or not.
TEST_P(DeletedSinceSheSignedOut, TheCopyThatIsLeftComesIntoHerAccountOnlyByHerWish) {
    const auto [isSameGame, isKept] = GetParam();
    const std::string account = IdOf("Ann");
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 4");
    if (!isSameGame) Put("/users-backup/" + account, Pack(OtherGame("hers")));
    SignInAs("Ann", isSameGame ? "device/go_on" : "no");
    Do("won 5\nwait 0.5");
    const std::string deleted = Player().Lineage.Game();
    SignOut();
    Do("won 6\nwait 0.5");
    // Both places are emptied and the deletion is noted, as another device would leave the cloud.
    for (const char* place : {"/users-backup/", "/users-backup-kept/"}) Put(place + account, {});
    Put("/prize-holders/" + account + "/deleted " + deleted, "another device");
    SignInAs("Ann", "device/go_on");
    EXPECT_FALSE(wasAskedWhose || wasAsked) << "it is not in the cloud";
    EXPECT_TRUE(GamesInCloud(account).empty());
    Do("tap player\nuntil earlier\nwait 0.5\ntap earlier\nuntil RequirePopupScene\nwait 0.5\nexpect yes " +
       LocalizeUtils::GetText("popup/delete_too") +
       (isKept ? "\ntap no\nwait 1\nback" : "\ntap yes\nwait 1"));
    // In the same game there is a second question, about the state that was played on without an
    // account.
    if (isSameGame && !isKept) Do("tap no\nwait 0.5");  // as it was played on
    if (!isKept) GoHome();
    Frames(60);
    EXPECT_EQ(GamesInCloud(account).size(), isKept);
    // Kept is her account's copy at map 5. If she lets it go, the game on the device is left, and
    // that was played on to map 6.
    EXPECT_EQ(Player().Lineage.map, isKept ? 5 : 6);
}

// What she did there without a network waits for her, as she was told when she signed out.
TEST_F(SharedDevice, ADeletedGameGivesWayToTheOneThatSheHasBegunSince) {
    const std::string account = IdOf("Ann");
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 5");
    Json begun = OtherGame("begun since");
    for (const auto& [done, isUnsaved] :
         {std::pair{"wait 0.5", false}, {"won 6\nwait 0.5", false}, {"won 7\nwait 0.5", true}}) {
        SCOPED_TRACE(done);
        SignInAs("Ann", "device/go_on");
        Do(done);
        const std::string deleted = Player().Lineage.Game();
        // Won without a network after the last save, so this part was never in the cloud and was
        // not deleted with the rest.
        if (isUnsaved) Do("set network off\nwon 8\nwait 0.5");
        SignOut();
        Do("set network on\nwait 0.5");
        Put("/users-backup/" + account, Pack(begun));
        Put("/users-backup-kept/" + account, {});
        Put("/prize-holders/" + account + "/deleted " + deleted, "another device");
        SignInAs("Ann", "");
        EXPECT_FALSE(wasAskedWhose || wasAsked);
        EXPECT_EQ(Player().Lineage.Game(), "begun since");
        // What was unsaved has to wait for her answer beside the new game. In the other turns the
        // cloud had everything, and the deletion settles it.
        EXPECT_EQ(Ownership::Instance().HasToChoose(), isUnsaved);
        EXPECT_EQ(GamesInCloud(account).size(), isUnsaved ? 2u : 1u);
        SignOut();
        BaseUser::EmptyDrawer(account);
        for (const char* place : {"/users-backup/", "/users-backup-kept/", "/prize-holders/"})
            Put(place + account, {});
    }
}

// The device has it from before she signed in, and her account has another one here, or none. She says truly
// that it is hers.
TEST_F(SharedDevice, ADeletedGameThatIsStillOnTheDeviceComesBackOnlyByHerWish) {
    const std::string account = IdOf("Ann");
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 5");
    const std::string deleted = Player().Lineage.Game();
    Json begun = OtherGame("begun since");
    begun["13"]["6"] = 4;
    for (const auto& [isBegun, isBack] :
         {std::pair{true, false}, {true, true}, {false, false}, {false, true}}) {
        SCOPED_TRACE(testing::Message() << isBegun << isBack);
        Put("/users-backup/" + account, isBegun ? Json(Pack(begun)) : Json());
        Put("/users-backup-kept/" + account, {});
        Put("/prize-holders/" + account + "/deleted " + deleted, "another device");
        SignInAs("Ann", "cloud/go_on");
        // Instead of the two cards she gets a question about the deletion first, and in the first
        // two turns the cards follow only if she wants the game back.
        EXPECT_TRUE(wasAskedWhose && !wasAsked);
        Do(isBack ? "tap yes\nwait 0.5" : "tap no\nwait 0.5");
        const bool hasBoth = isBegun && isBack;
        hasBoth ? Choose("device/go_on") : Settle();
        EXPECT_EQ(Player().Lineage.Game() == deleted, isBack);
        const std::vector<Lineage> games = GamesInCloud(account);
        EXPECT_EQ(std::ranges::count(games, deleted, &Lineage::Game), isBack);
        // Two games if hers has come back beside the one begun since. In the other turns there is
        // one, which is a new game if she had none and has let the old one go.
        EXPECT_EQ(games.size(), hasBoth ? 2u : 1u);
        SignOut();
        EXPECT_EQ(Player().Lineage.Game(), deleted) << "it stays here";
        // Her answer has to outlast the sign-out, though the deleted game is still on the device
        // and would raise the same question.
        if (isBegun && !isBack) {
            SignInAs("Ann", "");
            EXPECT_FALSE(wasAskedWhose || wasAsked) << "she has answered";
            EXPECT_EQ(GamesInCloud(account).size(), 1u);
            SignOut();
        }
        BaseUser::EmptyDrawer(account);
    }
    // With this device, and then she has kept what was here before.
    Put("/users-backup/" + account, {});
    // The deletion bears the name of this very device. Whoever has deleted the game here and then
    // plays it on has decided already.
    Put("/prize-holders/" + account + "/deleted " + deleted, CloudClaim::NameOfDevice());
    SignInAs("Ann", "");
    EXPECT_EQ(GamesInCloud(account).size(), 1u) << "she is not asked again";
}

// He has said once that it is his, and gone on with another one, at once or with another device. The next one
// who plays it here may be a child.
struct OnceTakenForHis : SharedDevice, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(ThenChose, OnceTakenForHis, testing::Values("cloud/go_on", "device/go_on"),
                         [](const auto& info) { return info.index == 0 ? "AtOnce" : "Elsewhere"; });
TEST_P(OnceTakenForHis, AGameThatIsPlayedOnIsAskedForAgainAndStaysWhenHeDeletesHis) {
    const std::string backup = "/users-backup/" + IdOf("Ade");
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 5");
    Json other = OtherGame("his");
    other["13"]["6"] = 12;
    Put(backup, Pack(other));
    SignInAs("Ade", GetParam());
    if (GetParam() == std::string_view("device/go_on")) {
        // The days of the game in hand, written into the other one as days that it was preferred
        // to. That is how another device tells this one of his choice.
        other["13"]["15"] = Copy()["13"]["1"];
        Put(backup, Pack(other));
        Do("later 1 h\nwait 1");
        GoHome();
    }
    EXPECT_EQ(Player().Lineage.Game(), "his");
    SignOut();
    Do("won 20\nwait 0.5");
    SignInAs("Ade", "no");
    // Once she has played on to map 20, his old "yes" does not cover the game any more.
    EXPECT_TRUE(wasAskedWhose);
    EXPECT_EQ(Player().Lineage.Game(), "his");
    Do(std::string("tap player\nuntil delete\nwait 0.3\ntap delete\nuntil RequirePopupScene\nwait 0.5\n"
                   "tap yes") +
       kHome);
    EXPECT_EQ(Player().Lineage.map, 20);
}

// She has won nothing since she signed in: the game from before is the very one that she wants to be rid of.
// Or she has chosen another one, when she signed in or since, with the device with which she has deleted
// both.
TEST_F(SharedDevice, WhatSheHasNotPlayedSinceSheSignedInGoesFromHereToo) {
    Open("WorldMap");
    const std::string account = IdOf("Ann"), backup = "/users-backup/" + account;
    // When she has turned to another game: not at all, at the sign-in, or later with another
    // device.
    enum class Left { Never, AtSignIn, Since };
    for (const auto& [left, answer] : {std::pair{Left::Never, "tap no"},
                                       {Left::Never, "tap yes"},
                                       {Left::AtSignIn, "tap yes"},
                                       {Left::Since, "tap yes"},
                                       {Left::Since, "tap no"}}) {
        // A deletion from the turn before would otherwise still hold for this one.
        Put("/prize-holders/" + account, {});
        Do("set offers held\nwait 1\nwon 9");
        const Json before = Copy()["13"]["1"];
        Json first = OtherGame("her first");
        first["13"]["6"] = 12;
        if (left != Left::Never) Put(backup, Pack(first));
        SignInAs("Ann", left == Left::AtSignIn ? "cloud/go_on" : "device/go_on");
        if (left == Left::Since) {
            Json chosen = OtherGame("chosen");
            // Just the days since the sign-in are named, as those from before are taken out again.
            // The game from before is thus not expressly turned down, and has to be recognised as
            // the same one all the same.
            Json& days = chosen["13"]["15"] = Copy()["13"]["1"];
            for (const auto& day : before.items()) days.erase(day.key());
            Put(backup, Pack(chosen));
            Do("later 1 h\nwait 1");
            GoHome();
            EXPECT_EQ(Player().Lineage.Game(), "chosen");
        }
        for (const char* place : {"/users-backup/", "/users-backup-kept/"}) Put(place + account, "");
        Put("/prize-holders/" + account + "/" + DeletionOf(Player().Lineage), "another device");
        Do("later 1 h\nwait 1\ntap player\nuntil earlier\nwait 0.5\ntap earlier\nuntil RequirePopupScene\n"
           "wait 0.5\ntap yes\nwait 1\n" +
           std::string(answer) + kHome);
        EXPECT_FALSE(Auth::IsUserLoggedIn);
        // The first yes deletes the account's game, and the second question is about the one on
        // the device: map 9 if she keeps it, a new game if not.
        EXPECT_EQ(Player().Lineage.map, answer == std::string("tap no") ? 9 : 0);
    }
}

// Nor with this one. Whoever goes back at the second question sees that the first has deleted nothing.
TEST_F(SharedDevice, WhatSheHasNotPlayedSinceSheSignedInCanBeDeleted) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Ann", "device/go_on");
    const std::string first = "\nuntil RequirePopupScene\nwait 0.5\nexpect yes " +
                              LocalizeUtils::GetText("settings/delete") + "\n",
                      second =
                          "tap yes\nwait 1\nexpect yes " + LocalizeUtils::GetText("popup/delete_too") + "\n";
    // Gets to the second question, goes back, and meets the first one again. The check below sees
    // that nothing was deleted on the way there.
    Do("tap player\nuntil delete\nwait 0.3\ntap delete" + first + second + "back" + first);
    EXPECT_EQ(GamesInCloud(IdOf("Ann")).size(), 1u);
    Do(second + "tap yes" + kHome);
    EXPECT_TRUE(GamesInCloud(IdOf("Ann")).empty());
    EXPECT_EQ(Player().Lineage.map, 0);
}

// Nobody asks the cloud before he puts the phone away.
TEST_F(SharedDevice, WhatIsDeletedWhileHePlaysStaysDeleted) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    const std::string account = IdOf("Ann"), backup = "/users-backup/" + account;
    // In the first turn the game is deleted elsewhere, and she keeps it at the end. The second
    // turn then sees that saving works again, and stops there.
    for (bool isKept : {false, true}) {
        Do("grant Ruby 0 7\nlater 1 h\nwait 1");
        EXPECT_EQ(LineageOf(Stored(backup)).rubies, Player().MoneyData.Ruby());
        if (isKept) break;
        Put(backup, "");
        Put("/prize-holders/" + account + "/" + DeletionOf(Player().Lineage), "another device");
        // Seven more rubies give it something to save. It must see the mark and leave the place
        // empty.
        Do("grant Ruby 0 7\nlater 1 h\nwait 1");
        EXPECT_EQ(Stored(backup), "");
        Do("tap player\nuntil earlier\nwait 0.5\ntap earlier\nuntil RequirePopupScene\nwait 0.5\ntap no\n"
           "wait 1\nback\nwait 0.5");
    }
}

// With his account all games go that lie in it, and each of his devices has another one in hand.
TEST_F(SharedDevice, EachGameThatGoesWithHisAccountIsKnownAsDeleted) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 9");
    SignInAs("Ann", "");
    const std::string account = IdOf("Ann"), kept = "/users-backup-kept/" + account;
    const Json hers = Copy(), other = OtherGame("her phone's"), older = OtherGame("her tablet's");
    Put("/users-backup/" + account, Pack(other));
    Put(kept, Pack(older) + " " + Pack(hers));
    const std::string deletion = DeletionOf(Player().Lineage);
    Put("/prize-holders/" + account + "/" + deletion, "another device");  // but she has kept it then
    Do("later 1 h\nwait 1");
    // The mark is there, but so is the game, among the kept ones. Then it counts as kept and not
    // as deleted.
    EXPECT_FALSE(Ownership::Instance().otherGame.isDeleted);
    bool isDone = false;
    Database().DeleteBackup({nullptr, "", [&](bool isDeleted) { isDone = isDeleted; }});
    Frames(30);
    EXPECT_TRUE(isDone);
    // The place itself is gone, and not merely an empty text.
    EXPECT_EQ(Stored(kept), Json());
    const Json known = Stored("/prize-holders/" + account);
    // A mark for each of the three games, since another device may hold any of them and would
    // otherwise bring it back.
    for (const std::string& game :
         std::vector<std::string>{deletion, "deleted her phone's", "deleted her tablet's"})
        EXPECT_TRUE(known.contains(game)) << game;
}

// He has gone on with the copy of another device before, and this one has kept how he had played on here.
struct PlayedOnAndDeleted : SharedDevice, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(AndFromBefore, PlayedOnAndDeleted, testing::Bool());
TEST_P(PlayedOnAndDeleted, NothingOfItIsOfferedOnTheDevice) {
    const bool isBoth = GetParam();
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 3");
    SignInAs("Ann", "device/go_on");
    Do("won 6\nlater 1 h\nwait 1");
    Json other = Copy();
    Json& days = other["13"]["1"];
    // Makes the two copies part ways: each has a last day of its own, so he is asked, and the one
    // from here is kept when he takes the other.
    days.erase(std::prev(days.end()));
    days["elsewhere"] = 1, other["13"]["6"] = 5, other["13"]["12"] = other["mo"]["0"] = 1000;
    Put("/users-backup/" + IdOf("Ann"), Pack(other));
    Do("later 1 h\nwait 1");
    AnswerMap("cloud/go_on");
    Do("tap player\nuntil delete\nwait 0.3\ntap delete\nuntil RequirePopupScene\nwait 0.3\ntap yes\nwait 1\n"
       "tap " +
       std::string(isBoth ? "yes" : "no") + "\nwait 0.5");
    GoHome();
    EXPECT_EQ(Player().Lineage.map, isBoth ? 0 : 3);
    // Starts at 1, so a call that is not answered fails, too. No frame runs in between: without an
    // account the answer has to come at once.
    size_t found = 1;
    Ownership::Instance().FindEarlierGames(
        {nullptr, "", [&](bool, const std::vector<SavedGame>& games) { found = games.size(); }});
    EXPECT_EQ(found, 0u);
}

// Her account has no name yet.
TEST_F(SharedDevice, SheHearsThatWhatSheHasPaidForIsOnlyHereAndIsAskedWhoseItIs) {
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1\nwon 5\nbuy ruby1\nwait 1");
    SignInAs("Ben", "no");
    Do("won 8\nwait 0.5");
    SignOut();
    Do("tap player\nwait 0.5\nexpect hint " + LocalizeUtils::GetText("social/paid_only_here"));
    Play::Set("account Guest 7");
    Auth::Instance().SignInGoogle();
    // A purchase that nobody has taken along makes the device ask even an account without a name.
    Do("until RequirePopupScene\nwait 0.5\nexpect yes " + LocalizeUtils::GetText("social/mine"));
}

// He may have lost the way back with the device.
TEST_F(SharedDevice, WhatIsOnlyHereIsToldBeforeHeSignsInAndAfterHeHasSignedOut) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 5");
    // Ann hears that the game lies nowhere else, and Ben that it is not in his account. After
    // either has taken it along and signed out, a copy is in the cloud.
    for (const auto& [name, told] :
         {std::pair{"Ann", "social/stays_only_here"}, {"Ben", "social/not_in_yours"}}) {
        Play::Set(std::string("account ") + name);
        Auth::Instance().SignInGoogle();
        Do("until RequirePopupScene\nwait 0.5");
        const std::string question = Play::ShownText(*Play::FindShown("RequirePopupScene/text"));
        EXPECT_NE(question.find(LocalizeUtils::GetText(told)), std::string::npos) << question;
        Do("tap yes\nwait 0.5");
        Settle();
        SignOut();
        EXPECT_FALSE(Ownership::IsNoLongerSaved());
    }
    Do("later 1 h\nwon 6\nwait 0.5");
    // The new map is in no account, so the copies there are no longer enough.
    EXPECT_TRUE(Ownership::IsNoLongerSaved());
}

TEST_F(SharedDevice, NoEarlierGameMakesRoomForAnotherOneOrItsCopies) {
    Open("WorldMap");
    SignInAs("Cat", "");
    Json game = Copy();
    constexpr int kGames = 25, kKept = 20;
    for (int day = 1; day <= kGames; ++day) {
        // Days 6, 12, 18 and 24 are games of their own, and the other 21 are copies of one game
        // that differ in their day. There is room for 20, so five of the 25 have to go, and they
        // may be copies alone.
        game["13"]["0"] = day % 6 == 0 ? "game " + std::to_string(day) : "copied";
        game["13"]["1"] = {{"day " + std::to_string(day), 1}};
        game["13"]["6"] = day;
        PlayerCloud::Instance().SaveEarlierGame(Pack(game), {});
        Frames(5);
    }
    std::set<int> maps;
    for (const Lineage& kept : GamesInCloud(Auth::GetUserId())) maps.insert(kept.map);
    EXPECT_EQ(maps.size(), kKept + 1);
    // Map 0 is the current game in /users-backup/, which is the one above the 20. The four games
    // of their own are still there, and so is the latest copy.
    for (int day : {0, 6, 12, 18, 24, 25}) EXPECT_TRUE(maps.contains(day)) << day;
    EXPECT_FALSE(maps.contains(1)) << "the oldest copy";
}

// Each writes them all, and neither knew of the other's.
TEST_F(SharedDevice, TwoDevicesThatKeepAGameAtOnceKeepBoth) {
    Open("WorldMap");
    SignInAs("Cat", "");
    auto copyOf = [game = Copy()](const char* name) mutable {
        game["13"]["0"] = name, game["13"]["1"] = {{name, 1}};
        return Pack(game);
    };
    Do("set cloud slow 1");
    PlayerCloud::Instance().SaveEarlierGame(copyOf("the phone's"), {});
    Frames(90);
    const std::string kept = "/users-backup-kept/" + Auth::GetUserId();
    // Writes past the first save, which has read the list and not yet written it. The save has to
    // notice that and add its game to the new list.
    CloudDatabase::Instance().Update({{kept, copyOf("the tablet's")}}, {});
    Frames(400);
    Do("set cloud ok");
    // The current game and both of those that were kept.
    EXPECT_EQ(GamesInCloud(Auth::GetUserId()).size(), 3u);
}

TEST_F(SharedDevice, OfCopiesThatLookTheSameHeIsShownOne) {
    Open("WorldMap");
    Do("set offers held\nwait 1\nwon 5");
    SignInAs("Cat", "device/go_on");
    Json game = Copy();
    std::vector<std::string> kept;
    for (const auto& [day, more] : {std::pair{"like this one", 0}, {"richer", 100}, {"as rich", 0}}) {
        game["13"]["1"] = {{day, 1}};
        // The rubies add up from turn to turn: the first copy is like the one in hand, and the
        // second and third have 100 more.
        for (auto [record, rubies] : {std::pair{"mo", "g"}, {"13", "8"}})
            game[record][rubies] = game[record][rubies].get<double>() + more;
        kept.push_back(Pack(game));
    }
    Put("/users-backup-kept/" + Auth::GetUserId(), Join(kept, " "));
    std::vector<SavedGame> found;
    Ownership::Instance().FindEarlierGames(
        {nullptr, "", [&](bool, const std::vector<SavedGame>& games) { found = games; }});
    Frames(5);
    EXPECT_EQ(found.size(), 3u);
    const std::vector<SavedGame> shown = Ownership::LeaveOutEqualGames(found);
    ASSERT_EQ(shown.size(), 1u);
    // Of games that show the same on their cards, the one with the most rubies remains.
    EXPECT_EQ(shown[0].lineage.rubies, Player().MoneyData.Ruby() + 100);
}

TEST_F(SharedDevice, TheLatestOfHisEarlierGamesComesFirst) {
    Open("WorldMap");
    SignInAs("Cat", "");
    Json game = Copy();
    std::vector<std::string> kept;
    for (int day : {2, 3, 1}) {
        // The maps are equal, so the time of play alone can decide. The order in the cloud is 2,
        // 3, 1 and the expected one 3, 2, 1.
        game["13"]["0"] = std::to_string(day), game["13"]["6"] = 5, game["13"]["1"] = {{"elsewhere", 1}},
        game["13"]["9"] = day;
        kept.push_back(Pack(game));
    }
    Put("/users-backup-kept/" + Auth::GetUserId(), Join(kept, " "));
    std::vector<int64_t> days;
    auto hear = [&](bool, const std::vector<SavedGame>& games) {
        for (const SavedGame& found : games) days.push_back(found.lineage.playedAt);
    };
    Ownership::Instance().FindEarlierGames({nullptr, "", hear});
    Frames(5);
    EXPECT_EQ(days, (std::vector<int64_t>{3, 2, 1}));
}

TEST_P(OwnershipTest, EveryGameFindsItsPlayer) {
    const auto& [here, there, way] = GetParam();
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1");
    if (here == Here::Map3) Do("won 3");
    if (here == Here::Map30) Do("won 30\nbuy ruby1\nwait 0.5");
    if (here >= Here::HisBefore) {
        Do("won 3");
        SignInAs(here == Here::HisBefore ? "Ben" : "Ade", "device/go_on");
        Do(here == Here::Ades ? "won 5" : "won 5\nbuy ruby1\nwait 0.5");
        SignOut();
        Do(here == Here::Ades ? "won 6" : "won 6\nbuy ruby1\nwait 0.5");
    }
    // Copy() is called for its effect on the lineage, which it brings up to date. The result is
    // dropped, and the lineage is kept as a value to compare with at the end.
    const Lineage device = (Copy(), Player().Lineage);

    // What Ben has in the cloud.
    const std::string ben = IdOf("Ben");
    Json copy = Copy();
    Json& days = copy["13"]["1"];
    // A new game may have no day yet, and there would be nothing to erase.
    if (there == There::Older && !days.empty()) days.erase(std::prev(days.end()));
    if (there == There::Newer) days["elsewhere"] = 1, AddPurchase(copy);
    if (there == There::Another)
        copy["13"]["0"] = "another game", days = {{"elsewhere", 1}}, AddPurchase(copy);
    copy["ui"]["i"] = ben;
    Put("/users-backup/" + ben, there == There::Nothing ? Json() : Json(Pack(copy)));
    const Lineage cloud = LineageOf(Pack(copy));

    // Somebody else's waits untouched.
    const bool isOfOtherAccount = here >= Here::Ades;
    // A game of Ade's is not Ben's, so he truly says no, whatever the row has. The one exception
    // is "neither", where he goes back without an answer.
    SignInAs("Ben", isOfOtherAccount && way.answer != std::string_view("neither") ? "no" : way.answer);
    Player().Lineage.Update();
    // Kept before the steps, for some of them sign him out. Whoever has turned away from the
    // question is not signed in, and the steps are left out for him.
    const bool isIn = Auth::IsUserLoggedIn;
    std::string steps = way.steps;
    if (steps == "EARLIER") {
        Do("tap player\nwait 0.5");
        const bool isShown = Play::FindShown("earlier") != nullptr;
        if (wasAsked) {
            EXPECT_TRUE(isShown) << "it says that the other one is there";
        }
        Do("back\nwait 0.5");
        steps.clear();
        if (wasAsked) TakeEarlier();
    }
    // If the cloud has the same game, the text says so and the two cards come up after the yes.
    // Otherwise the title opens, and the step is just the way to the map.
    if (steps == "RESTORE") {
        Do("tap player\nuntil restore\nwait 0.5\ntap restore\nwait 0.5");
        const bool isSame = Play::ShownText(*Play::FindShown("RequirePopupScene/text")) ==
                            LocalizeUtils::GetText("social/same_in_cloud");
        Do("tap yes\nwait 0.5");
        steps = isSame ? "" : kHome + 1;
        if (isSame) Choose("cloud/go_on");
    }
    if (steps == "TAKE BACK") {
        // Says "no" at the second sign-in about the game that he may have taken at the first.
        if (isIn) SignOut(), SignInAs("Ben", "no");
        steps.clear();
    }
    // The five characters of " HOME" give way to the script, which starts with its own line break.
    if (const size_t home = steps.find(" HOME"); home != std::string::npos) steps.replace(home, 5, kHome);
    if (isIn) Do(steps);
    if (way.isDeleted && isIn) {
        if (SSSceneManager::Instance().IsSceneActive("RequirePopupScene"))
            Do("tap no\nwait 0.2");  // the earlier game stays
        GoHome();
    }
    Frames(60);

    const std::vector<Lineage> all = way.isLost ? GamesInCloud(ben) : AllGames(ben);
    // He plays the device's game now, so it has to be in his account as well and must survive the
    // loss of the device.
    const bool isAdopted = !isOfOtherAccount && Player().Lineage.IsSameGame(device);
    if (!way.isLost || isAdopted || wasAsked) {
        EXPECT_TRUE(Lives(device, all)) << "the game that was on the device";
    }
    if (there != There::Nothing && !way.isDeleted) {
        EXPECT_TRUE(Lives(cloud, all)) << "the game in the cloud";
    }
    // In a game that is in no account the id is empty. It would otherwise be saved into Ben's when
    // somebody else plays it.
    EXPECT_EQ(Player().UserInfoData.token_id, isIn && way.isHisInTheEnd ? ben : "");
    // Whoever has said no plays another game, and the one that was here lies in the drawer exactly
    // as it was, down to its rubies.
    if (isIn && way.isHisInTheEnd &&
        (isOfOtherAccount || (wasAskedWhose && way.answer == std::string_view("no")))) {
        EXPECT_FALSE(isAdopted);
        EXPECT_EQ(Ownership::GameFromBefore()->rubies, device.rubies);
        EXPECT_EQ(Ownership::GameFromBefore()->CompareTo(device), CopyRelation::Same);
    }
    // All rubies were bought.
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem + kPack * Bought());
    if (!way.isHisInTheEnd) {
        EXPECT_EQ(Player().Lineage.map, device.map) << "it is as he has found it";
        EXPECT_EQ(Player().Lineage.rubies, device.rubies);
    }
    if (isIn && way.isHisInTheEnd) {
        // The receipt was put into the cloud's copy in these two cases, and it has to be in his
        // game whichever card he took.
        EXPECT_EQ(Player().ShopData.HasReceived("bought elsewhere"),
                  there == There::Newer || there == There::Another);
    }
}

// Indexed with the values of the two enums, so the order has to be the same. Their lengths also
// set how far Records() counts.
constexpr const char *kHere[] = {"NewGame", "Map3", "Map30", "HisBefore", "Ades", "BoughtByAde"},
                     *kThere[] = {"Nothing", "Same", "Older", "Newer", "Another"};

// Each pair of them at all times, and all three together where it may take long.
std::vector<OwnershipTest::ParamType> Records(bool isPairs) {
    std::vector<OwnershipTest::ParamType> records;
    // 6 x 5 x 14 rows make 420. For each pair of places the count starts at here + there and every
    // third row is taken, so 140 go into the short run and 280 into the long one. As the start
    // shifts, each way still meets each place of either kind.
    for (int here = 0; here < static_cast<int>(std::size(kHere)); ++here)
        for (int there = 0; there < static_cast<int>(std::size(kThere)); ++there)
            for (int number = here + there; const Way& way : kWays)
                if ((number++ % 3 == 0) == isPairs)
                    records.emplace_back(static_cast<Here>(here), static_cast<There>(there), way);
    return records;
}
// GoogleTest wants names of letters and digits that differ from each other. This one gives for
// instance Map3AndOlderSaves.
std::string NameOfRecord(const testing::TestParamInfo<OwnershipTest::ParamType>& info) {
    const auto& [here, there, way] = info.param;
    return std::string(kHere[static_cast<int>(here)]) + "And" + kThere[static_cast<int>(there)] + way.name;
}
// The two lists complete each other: a combination is in one of them and not in both. The prefix
// Long tells the larger one apart, so that it can be left out by a filter.
INSTANTIATE_TEST_SUITE_P(ForEachRecord, OwnershipTest, testing::ValuesIn(Records(true)), NameOfRecord);
INSTANTIATE_TEST_SUITE_P(LongForEachRecord, OwnershipTest, testing::ValuesIn(Records(false)), NameOfRecord);

}  // namespace
