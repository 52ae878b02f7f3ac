// What the game relies on in the outside services. It speaks to their interfaces alone, but for the switches
// that make a network fail or an advert end early; another implementation has to pass the same cases. Those
// of the cloud are asked of both its homes.
#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>
#include <set>

#include "engine/core/app.h"
#include "engine/play/play.h"
#include "platform/account.h"
#include "platform/ads.h"
#include "platform/cloud.h"
#include "platform/local/cloud_world.h"
#include "platform/store.h"
#include "platform/test_world.h"

namespace {

// Drives the account, cloud, store and advert services inside a World, frame by frame, and
// compares their answers with what the game expects. The helpers build on one another: Await asks
// and runs a few frames for the answer, SignIn chains three such questions and leaves the player's
// id in me, and Update and Read put that id where a path says ME. So SignIn has to come before a
// path with ME means anything. Set changes how the outside world behaves, and the cloud cases run
// once for each of two homes.
struct ContractTest : Referable, testing::Test {
    std::optional<World> world{std::in_place};
    std::string me;

    void TearDown() override { App::dataFolder.clear(); }
    // Eight frames are all the time a service has to answer: Await and Read look at the result
    // straight afterwards, so a slower answer counts as missing.
    void Settle() {
        for (int i = 0; i < 8; ++i) world->RunFrame(World::kStep);
    }
    // An empty text from Play::Set is success. The ASSERT leaves this helper alone; the test
    // itself goes on with the failure noted.
    void Set(const char* text) { ASSERT_EQ(Play::Set(text), ""); }
    std::string Run(const char* steps) {
        return Play([this](int n) { world->RunFrame(World::kStep, n); }).RunText("", steps);
    }
    // Asks, and gives the one answer.
    template <class T, class Ask>
    std::decay_t<T> Await(Ask ask) {
        // T may be a reference, such as const std::string&, so the answers are kept as decayed
        // copies that outlast the callback.
        std::vector<std::decay_t<T>> answers;
        ask(Callback<T>(this, "await", [&](T answer) { answers.push_back(answer); }));
        // The game may count on an answer coming after the call has returned, not from inside it,
        // so the list must still be empty here.
        EXPECT_TRUE(answers.empty()) << "an answer within the call";
        Settle();
        EXPECT_EQ(answers.size(), 1u);
        // With no answer at() throws, which fails the test instead of reading from an empty
        // vector.
        return answers.at(0);
    }
    // Each step feeds the next: the player is authenticated, a code is asked for, and the account
    // signs in with that code. A later call overwrites me, so a test that still needs the former
    // id copies it first.
    void SignIn() {
        GamesService& games = GamesService::Instance();
        ASSERT_TRUE(Await<bool>([&](auto answer) { games.Authenticate(false, answer); }));
        const std::string code =
            Await<const std::string&>([&](auto answer) { games.ServerAuthCode(true, answer); });
        Await<Account::SignedIn>([&](auto answer) { Account::Instance().SignIn({}, code, answer); });
        me = Account::Instance().Current().value().id;
    }
    // ME is replaced at the moment of the call, so the same text writes to another record after
    // somebody else has signed in.
    bool Update(const std::string& changes) {
        const Json tree = Json::parse(ReplaceAll(changes, "ME", me));
        return Await<bool>([&](auto answer) { CloudDatabase::Instance().Update(tree, answer); });
    }
    // What is heard is appended, so several hearings stay visible in their order: null and then 1
    // give "null1". An absent value reads "null", which is a different answer from "failed".
    CloudDatabase::Answer Note(std::string& text) {
        return {this, "note", [&text](CloudDatabase::State state, const Json& value) {
                    text += state == CloudDatabase::State::Failed ? "failed" : value.dump();
                    EXPECT_EQ(state == CloudDatabase::State::Found, !value.is_null());
                }};
    }
    // The result is empty if no answer came within Settle, and two answers would show as two texts
    // run together, so comparing the text also checks that there was one.
    std::string Read(CloudDatabase::Query query) {
        std::string text;
        query.path = ReplaceAll(query.path, "ME", me);
        CloudDatabase::Instance().Read(query, Note(text));
        Settle();
        return text;
    }
    CloudFunctions::Result Call(const char* name, const Json& argument) {
        return Await<const CloudFunctions::Result&>(
            [&](auto answer) { CloudFunctions::Instance().Call(name, argument, answer); });
    }
};

struct CloudContractTest : ContractTest, testing::WithParamInterface<std::string> {
    std::optional<TestWorld> shared;
    void SetUp() override {
        // For "File" the world stays as the base fixture built it; the rest of SetUp is for the
        // shared home.
        if (GetParam() == "File") return;
        // Without a server the body is skipped and not failed, but TearDown still runs.
        if (!TestWorld::HasServer()) GTEST_SKIP() << "start it with tests/with_server FOLDER";
        shared.emplace().AddKeeper();
        CloudWorld::Instance().Open(shared->players, false);
    }
    void TearDown() override {
        // Members of a derived fixture are destroyed before those of its base, so shared would go
        // first while the world was still open on it. Ending the world here turns that order
        // round.
        world.reset();
        ContractTest::TearDown();
    }
};
INSTANTIATE_TEST_SUITE_P(, CloudContractTest, testing::Values("File", "Shared"),
                         [](const auto& home) { return home.param; });

TEST_P(CloudContractTest, AnUpdateIsTakenWholeOrNotAtAll) {
    EXPECT_FALSE(Update(R"({"/users/somebody/a": 1})"));
    SignIn();
    // The cases run in this order on one record and build on each other: the second writes a/deep
    // beneath the text "t" and so makes a an object, and the third removes a with null. A case put
    // in the middle changes what the later ones must expect.
    const struct {
        // A path under /unchanged/ is a condition and not a write. "game" holds against the stored
        // "his game" and "two" against "one two", but "one" does not, so the end of the stored
        // text has to match. An empty text holds only where nothing is stored, and a condition on
        // another player's record is refused even then.
        const char* changes;
        // One bad path refuses the whole update: b stays 2 when /users/other/b comes along with
        // it. An entry of prize-holders that says "phone" cannot become "tablet", neither directly
        // nor through its parent, while a new entry beside it is taken.
        bool isTaken;
        // After a refusal this is the record of the case before. In the third case block and rank
        // are accepted, yet they do not appear in it.
        const char* record;
    } cases[] = {
        {R"({"/users/ME/b": {"x": 1.5, "y": [1, 2]}, "users/ME/a": "t"})", true,
         R"({"a":"t","b":{"x":1.5,"y":[1,2]}})"},
        {R"({"/users/ME/a/deep": true, "/users/ME/b": 2})", true, R"({"a":{"deep":true},"b":2})"},
        {R"({"/users/ME/a": null, "/users/ME/block": false, "/users/ME/rank": 7})", true, R"({"b":2})"},
        {R"({"/users/ME/b": 3, "/users/other/b": 3})", false, R"({"b":2})"},
        {R"({"/users/ME/b": 3, "/users/ME/../other/b": 3})", false, R"({"b":2})"},
        {R"({"/users/ME/b": 3, "/users-backup/": "x"})", false, R"({"b":2})"},
        {R"({"/users/ME": {"rank": 7}})", false, R"({"b":2})"},
        {R"({"/users-log/k1/uid": "ME"})", true, R"({"b":2})"},
        {R"({"/users-log/k1/uid": "another"})", false, R"({"b":2})"},
        {R"({"/prize-holders/ME/a": "phone"})", true, R"({"b":2})"},
        {R"({"/prize-holders/ME/a": "tablet"})", false, R"({"b":2})"},
        {R"({"/prize-holders/ME": {"a": "tablet"}})", false, R"({"b":2})"},
        {R"({"/prize-holders/ME/b": "tablet"})", true, R"({"b":2})"},
        {R"({"/prize-holders/other/a": "phone"})", false, R"({"b":2})"},
        {R"({"/session-groups/s1-0-1/session": "s1"})", true, R"({"b":2})"},
        {R"({"/users-backup/ME": "his game"})", true, R"({"b":2})"},
        {R"({"/unchanged/users-backup/ME": "game", "/users/ME/b": 3})", true, R"({"b":3})"},
        {R"({"/unchanged/users-backup/ME": "gone", "/users/ME/b": 4})", false, R"({"b":3})"},
        {R"({"/unchanged/users-backup/ME": "", "/users/ME/b": 4})", false, R"({"b":3})"},
        {R"({"/unchanged/users-backup-kept/ME": "", "/users/ME/b": 4})", true, R"({"b":4})"},
        {R"({"/unchanged/users-backup-kept/ME": "game", "/users/ME/b": 5})", false, R"({"b":4})"},
        {R"({"/unchanged/users-backup/other": "", "/users/ME/b": 5})", false, R"({"b":4})"},
        {R"({"/users/ME/b": "one two"})", true, R"({"b":"one two"})"},
        {R"({"/unchanged/users/ME/b": "one", "/users/ME/b": 6})", false, R"({"b":"one two"})"},
        {R"({"/unchanged/users/ME/b": "two", "/users/ME/b": 6})", true, R"({"b":6})"},
        {R"({"/users/ME/b": null})", true, "null"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Update(c.changes), c.isTaken) << c.changes;
        EXPECT_EQ(Read({"/users/ME"}), c.record) << c.changes;
    }
    // The write to s1-0-1 above was taken, but a reader finds no value there, and no failure
    // either.
    EXPECT_EQ(Read({"/session-groups"}), "null");
    // This pins the two sides of the limit on a key's length, 150 taken and 250 refused, and asks
    // for it in two different trees.
    for (const auto& [length, isTaken] : {std::pair{150, true}, {250, false}}) {
        const std::string key(length, 'k');
        EXPECT_EQ(Update("{\"/users/ME/" + key + "\": 1}"), isTaken);
        EXPECT_EQ(Update("{\"/colosseum-ranking/ME/" + key + "\": 1}"), isTaken);
    }
    EXPECT_EQ(Read({"/users/"}), "failed");
    for (const char* state : {"cloud refuse", "network off"}) {
        Set(state);
        EXPECT_FALSE(Update(R"({"/users/ME/b": 4})")) << state;
    }
    // The network is still off from the last pass of the loop, and that must read as a failure,
    // not as an empty record.
    EXPECT_EQ(Read({"/users/ME"}), "failed");
}

TEST_P(CloudContractTest, ABackupIsReadOnlyByItsOwner) {
    SignIn();
    ASSERT_TRUE(Update(R"({"/users-backup/ME": 1, "/users-backup-kept/ME": 2})"));
    EXPECT_EQ(Read({"/users-backup/ME"}), "1");
    for (const char* path : {"/users-backup", "/users-log", "/gift-log/WELCOME"})
        EXPECT_EQ(Read({path}), "failed") << path;
    EXPECT_EQ(Read({"/gift-log/WELCOME/ME"}), "null");
    // SignIn as another player overwrites me, so the owner's id is kept for the reads that follow.
    const std::string owner = me;
    Account::Instance().SignOut();
    EXPECT_EQ(Read({"/users-backup/" + owner}), "failed");
    Set("account Another");
    SignIn();
    EXPECT_EQ(Read({"/users-backup/" + owner}), "failed");
    // A path without its leading slash names the same record and must be refused just the same.
    EXPECT_EQ(Read({"users-backup-kept/" + owner}), "failed");
}

TEST_P(CloudContractTest, OrderedQueriesAscendByValueThenByKey) {
    SignIn();
    ASSERT_TRUE(Update(
        R"({"/users/ME/l": {"d": {"e": 5}, "a": {"e": 10}, "c": {"e": 5}, "b": {"n": "x"}, "z": {"e": -1}}})"));
    // After the path come the field to order by, how many entries to keep from the end, and the
    // value to match. By "e" the order is b, which has no e, then z with -1, c and d with 5 in the
    // order of their keys, and a with 10; the last two are "da". A count of 0 sets no limit, and 9
    // is more than there are.
    const std::pair<CloudDatabase::Query, const char*> cases[] = {
        {{"/users/ME/l"}, "abcdz"},         {{"/users/ME/l", "", 2}, "dz"},
        {{"/users/ME/l", "e"}, "bzcda"},    {{"/users/ME/l", "e", 2}, "da"},
        {{"/users/ME/l", "e", 9}, "bzcda"}, {{"/users/ME/l", "e", 0, 5}, "cd"},
        {{"/users/ME/l", "e", 0, 6}, ""},
    };
    for (const auto& [query, expected] : cases) {
        std::string keys;
        const Json found = Json::parse(Read(query));
        // This relies on Json keeping members in the order of the text; sorted by key, "bzcda"
        // could not come out.
        for (const auto& entry : found.items()) keys += entry.key();
        EXPECT_EQ(keys, expected);
    }
}

TEST_P(CloudContractTest, AListenerHearsTheFirstValueAndEveryOtherOneOnce) {
    SignIn();
    std::string heard, other;
    CloudDatabase& database = CloudDatabase::Instance();
    database.Listen({"/users/" + me + "/a"}, Note(heard));
    const int second = database.Listen({"/users/" + me + "/a"}, Note(other));
    // Of these three writes one is heard: the second repeats the value, and the third goes to
    // another path.
    for (const char* changes : {R"({"/users/ME/a": 1})", R"({"/users/ME/a": 1})", R"({"/users/ME/b": 2})"})
        Update(changes);
    database.StopListening(second);
    Set("cloud slow 1");
    // Written directly, because Update would want its answer within Settle, and the cloud has just
    // been made slow. So 3 is not heard after eight frames but is after 2.5 seconds.
    database.Update({{"/users/" + me + "/a", 3}}, {});
    Settle();
    EXPECT_EQ(heard, "null1");
    EXPECT_EQ(Run("wait 2.5"), "");
    EXPECT_EQ(heard, "null13");
    EXPECT_EQ(other, "null1");
    const std::string first = database.NewKey();
    // A later key sorts after an earlier one, so entries ordered by key are in the order of their
    // making.
    EXPECT_LT(first, database.NewKey());
}

TEST_P(CloudContractTest, AGiftCodeIsGoodOnceForWhoeverIsSignedInAndUntilItHasArrived) {
    auto redeem = [&](const char* code, const char* device = "phone", const char* edition = "") {
        return Call("giftcode-activeGiftCode",
                    {{"user_id", me + edition}, {"code", code}, {"device", device}});
    };
    EXPECT_FALSE(redeem("WELCOME").isDone);
    SignIn();
    // As long as the gift has not been reported as received, the same device gets it again, so a
    // lost reply costs the player nothing. Another device, or the id with an edition added, is
    // turned away meanwhile.
    for (int lost = 0; lost < 2; ++lost) EXPECT_EQ(redeem("WELCOME").value["0"]["number"], "100");
    EXPECT_EQ(redeem("WELCOME", "tablet").error, 1);
    EXPECT_EQ(redeem("WELCOME", "phone", "paid").error, 1);
    EXPECT_TRUE(redeem("FIRSTGUEST").isDone);
    // This report closes the code: the same phone that could repeat it before now gets error 1
    // below. A code that was not redeemed cannot be reported.
    EXPECT_TRUE(Call("giftcode-received", {{"user_id", me}, {"code", "WELCOME"}}).isDone);
    EXPECT_FALSE(Call("giftcode-received", {{"user_id", me}, {"code", "OLDNEWS"}}).isDone);
    for (auto [code, error] : {std::pair{"WELCOME", 1}, {"../users", 5}, {"OLDNEWS", 10}})
        EXPECT_EQ(redeem(code).error, error);
    Set("account Bea");
    SignIn();
    // The first player took this code, and that uses it up for Bea as well, though she never had
    // it.
    EXPECT_EQ(redeem("FIRSTGUEST").error, 14);
    Set("network off");
    // isReached tells a missing network from a refusal by the service.
    EXPECT_FALSE(redeem("WELCOME").isReached);
}

TEST_F(ContractTest, WhatWasPaidIsDeliveredUntilTheGameHasTakenIt) {
    App::dataFolder = testing::TempDir() + "store" + std::to_string(getpid());
    std::filesystem::create_directories(App::dataFolder);
    std::string heard;
    bool takes = true;
    // Building the world anew stands for a restart of the game. It also makes the first call
    // necessary, since the fixture's own world was built before dataFolder was set.
    auto start = [&] {
        world.emplace();
        Store& store = Store::Instance();
        store.confirmed = [&](const Store::Purchase& purchase) {
            // The comma notes the product and then returns takes, which tells the store whether
            // the game has taken the purchase.
            return heard += purchase.productId + " ", takes;
        };
        store.failed += {this, "failed", [&](const std::string&, const std::string&) { heard += "failed "; }};
        Await<Store::State>([&](auto answer) {
            store.Connect({{.id = "gems", .price = 4.99}, {"hero", false}}, answer);
        });
    };
    // Returns what was heard during this purchase alone, since exchange empties the text for the
    // next one.
    auto buy = [&](const char* state, const char* product, const char* steps = "wait 0.2") {
        Set(state);
        Store::Instance().Buy(product);
        EXPECT_EQ(Run(steps), "");
        return std::exchange(heard, "");
    };
    start();
    EXPECT_EQ(buy("store ask", "gems", "until LocalStore\nexpect LocalStore/text $4.99\ntap confirm"),
              "gems ");
    EXPECT_EQ(buy("store ask", "gems", "until LocalStore\nback\nexpect not LocalStore"), "failed ");
    EXPECT_EQ(buy("store fail", "gems"), "failed ");
    EXPECT_EQ(buy("store confirm", "nothing"), "failed ");
    // A late purchase brings neither success nor failure now; it must turn up after the restart
    // below.
    EXPECT_EQ(buy("store late", "gems"), "");
    takes = false;
    EXPECT_EQ(buy("store confirm", "hero"), "hero ");
    takes = true;
    start();
    // Both open purchases arrive on connecting: the gems that came late and the hero that the game
    // had not taken.
    EXPECT_EQ(std::exchange(heard, ""), "gems hero ");
    start();
    Await<bool>([&](auto answer) { Store::Instance().Restore(answer); });
    // Nothing is delivered a second time by the start itself, as heard was empty before it.
    // Restore then brings back the hero but not the gems.
    EXPECT_EQ(heard, "hero ");
    std::filesystem::remove_all(App::dataFolder);
}

TEST_F(ContractTest, OnlyAnAdvertThatRanToItsEndRewards) {
    using Event = AdNetwork::Event;
    // The advert ends between 4 and 5.2 seconds: closed at 4 it is paid but not rewarded. Showing
    // one that failed to load must still give an answer, ShowFailed.
    const struct {
        const char *state, *steps;
        std::vector<int> events;
    } cases[] = {
        {"ads ask",
         "expect LocalAd\nwait 5.2",
         {Event::Loaded, Event::Shown, Event::Paid, Event::Rewarded, Event::Hidden}},
        {"ads ask", "wait 4\ntap LocalAd/close", {Event::Loaded, Event::Shown, Event::Paid, Event::Hidden}},
        {"ads none", "wait 0.1", {Event::LoadFailed, Event::ShowFailed}},
    };
    std::vector<int> heard;
    AdNetwork& ads = AdNetwork::Instance();
    ads.happened += {this, "heard", [&](const Event& event) { heard.push_back(event.kind); }};
    for (const auto& c : cases) {
        Set(c.state);
        ads.Load(AdFormat::RewardedVideo, "video");
        // The load has to be answered before Show, or the events would not come in the order of
        // the table.
        Settle();
        ads.Show(AdFormat::RewardedVideo, "video", "gift");
        EXPECT_EQ(Run(c.steps), "");
        EXPECT_EQ(std::exchange(heard, {}), c.events) << c.steps;
    }
}

}  // namespace
