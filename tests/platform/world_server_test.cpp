// What phones may ask of the server that has sent them the page, wherever its world lies.
#include "web/server/world_server.h"

#include <fmt/format.h>

#include <future>
#include <semaphore>

#include "engine/core/json.h"
#include "platform/device_clock.h"
#include "platform/shared/player_keys.h"
#include "platform/test_world.h"

namespace {

// Puts the same questions to a WorldServer in two homes, "file" and "database", the second being a
// TestWorld with a keeper at work. Send hands over raw text and waits for the answer; Ask adds a
// number and the player's secret and unpacks the value; Read and Update build on Ask. Tests that
// need many calls under way at once go to the server directly and collect the answers themselves.
struct WorldServerTest : testing::TestWithParam<const char*> {
    std::optional<TestWorld> world;
    std::unique_ptr<WorldServer> house;
    const PlayerKey ada = PlayerKey::Of("ada's"), eve = PlayerKey::Of("eve's");
    int asked = 0;
    size_t taken = 0;  // of the disk, by the last call

    void SetUp() override {
        // Both homes start from one fixed time, so the tests need not care on which day they run.
        DeviceClock::utcNow = [] { return DeviceClock::kRehearsalStart; };
        if (GetParam() == std::string_view("file")) {
            house = std::make_unique<WorldServer>("");
            return;
        }
        if (!TestWorld::HasServer()) GTEST_SKIP() << "start it with tests/with_server FOLDER";
        world.emplace();
        // The database keeps a clock of its own. It is moved by the difference: if it shows 400
        // and the start is 1000, 600 must pass. This comes before the keeper starts, so that the
        // seasons it opens belong to the new time.
        const int64_t ahead =
            DeviceClock::kRehearsalStart.time_since_epoch().count() - world->Number("SELECT world.clock()");
        world->Ask("SELECT world.pass(" + std::to_string(ahead) + ")");
        world->AddKeeper();
        house = std::make_unique<WorldServer>(world->players);
    }
    // The clock is global and would stay fixed for the tests that follow.
    void TearDown() override { DeviceClock::utcNow = {}; }

    Json Send(const std::string& call) {
        std::promise<std::string> answer;
        // The callback refers to locals of Send, which waits below until the answer is set. As
        // taken is stored before that, it belongs to this call once Send returns.
        house->Ask(call, [&](WorldServer::Reply reply) {
            taken = reply.taken;
            answer.set_value(reply.begin + *reply.rest);
        });
        return JsonTree::Parse(answer.get_future().get());
    }
    // What it answers; "refused" for no.
    Json Ask(const PlayerKey& me, Json call) {
        // The number goes up with each call, and the server must give it back, so an answer to
        // another call would be noticed.
        call["number"] = ++asked;
        call["secret"] = me.secret;
        const Json answer = Send(JsonTree::Print(call));
        EXPECT_EQ(answer["number"], asked);
        return answer.contains("value") ? answer["value"] : "refused";
    }
    Json Read(const PlayerKey& me, const std::string& path) { return Ask(me, {{"read", {{"path", path}}}}); }
    Json Update(const PlayerKey& me, const std::string& path, const Json& value) {
        // The value of asked before Ask raises it marks this update: the first call of a test
        // sends once 0 with number 1. Two equal updates therefore carry different marks and are
        // not taken for a repetition.
        return Ask(me, {{"ask", {{"update", {{path, value}}}, {"once", asked}}}});
    }
};

TEST_P(WorldServerTest, EachHasHisOwnRecordAndAllTheSameLists) {
    const std::string backup = "users-backup/" + ada.id, record = "users/" + ada.id;
    const Json score = Read(ada, "session-grands/curr-gs/curr-group-0");
    const std::string list = "group-result/" + score.get<std::string>() + "/";
    EXPECT_EQ(Update(ada, backup, "all she has"), nullptr);
    EXPECT_EQ(Update(ada, record + "/email", "a@b.c"), nullptr);
    EXPECT_EQ(Update(ada, list + ada.id, {{"uid", ada.id}, {"elo", 7}, {"wave", 3}}), nullptr);
    EXPECT_EQ(Read(ada, backup), "all she has");
    EXPECT_EQ(Read(ada, record + "/email"), "a@b.c");
    EXPECT_EQ(Read(eve, list + ada.id + "/elo"), 7);

    // Eve may change neither Ada's backup, record and result nor the server's clock.
    for (const std::string& path : {backup, record + "/a", list + ada.id, std::string("server/clock")})
        EXPECT_EQ(Update(eve, path, 5), "refused") << path;
    EXPECT_EQ(Read(eve, backup), "refused");
    EXPECT_EQ(Read(eve, "users-backup"), "refused");
    // The email is hidden rather than refused: it reads as null, and is left out when the record
    // or the whole tree is read.
    EXPECT_EQ(Read(eve, record + "/email"), nullptr);
    EXPECT_FALSE(Read(eve, record).contains("email"));
    EXPECT_FALSE(Read(eve, "users")[ada.id].contains("email"));
}

// The comment is posted twice with the same once but different numbers. The second answer must
// carry the id of the first, and the list must hold one comment.
TEST_P(WorldServerTest, WhatIsAskedAgainIsDoneOnce) {
    const Json post = {
        {"ask",
         {{"call", "comments-post"},
          {"once", 77},
          {"argument", {{"map", "m"}, {"language", "en"}, {"player_name", "Ada"}, {"message", "Hold!"}}}}}};
    const Json first = Ask(ada, post);
    ASSERT_TRUE(first.contains("value"));
    EXPECT_EQ(Ask(ada, post)["value"]["id"], first["value"]["id"]);
    EXPECT_EQ(Read(eve, "map-comments/m").size(), 1u);
    for (const char* path : {"users-log/k1/uid", "prize-holders/ME/s1"})
        for (int time = 0; time < 2; ++time) {
            // These paths keep their first value. Here each update has a mark of its own, so
            // "phone" is accepted again because it is equal to what is there, while "tablet" is
            // refused in both rounds.
            EXPECT_EQ(Update(ada, ReplaceAll(path, "ME", ada.id), "phone"), nullptr) << path;
            EXPECT_EQ(Update(ada, ReplaceAll(path, "ME", ada.id), "tablet"), "refused") << path;
        }
}

// Broken text, wrong types, an empty part in a path, a million open brackets and a record of 5000
// keys must each bring an answer, not an exception or a caller left waiting.
TEST_P(WorldServerTest, WhatNoGameSendsIsRefused) {
    const std::string deep(1'000'000, '[');
    Json wide = Json::object();
    for (int key = 0; key < 5000; ++key) wide[std::to_string(key)] = 1;
    for (const std::string& call :
         {std::string(), std::string("[]"), std::string("{"), deep, std::string("{\"read\": 5}"),
          std::string("{\"read\": {\"path\": \"a//b\"}}"), "{\"ask\": {\"update\": " + deep,
          JsonTree::Print(
              {{"secret", eve.secret}, {"ask", {{"update", {{"users/" + eve.id + "/a", wide}}}}}})})
        EXPECT_TRUE(Send(call).contains("refused")) << call.substr(0, 50);
    // A game that did not know which of its calls was refused would ask again for ever.
    EXPECT_EQ(Update(eve, "users/" + eve.id + "/a", wide), "refused");
    // A refused update takes no room on the disk; the small one that follows does.
    EXPECT_EQ(taken, 0u);
    EXPECT_EQ(Update(eve, "users/" + eve.id + "/a", 1), nullptr);
    EXPECT_GT(taken, 1000u);
    EXPECT_TRUE(Ask(ada, {{"clock", true}}).is_number());
}

TEST_P(WorldServerTest, NobodyReadsMoreThanAServerCanHold) {
    // Each part is small enough to be written, but 60 times 90,000 characters are more than one
    // read may return. A single part can still be read.
    const std::string record = "users/" + eve.id, text(90'000, 'x');
    for (int part = 0; part < 60; ++part)
        EXPECT_EQ(Update(eve, fmt::format("{}/part{}", record, part), text), nullptr);
    for (const std::string& path : {record, std::string("users")}) EXPECT_EQ(Read(ada, path), "refused");
    EXPECT_EQ(Read(ada, record + "/part0"), text);
}

TEST_P(WorldServerTest, WhoWaitsForHimselfKeepsNobodyElseWaiting) {
    if (!world) GTEST_SKIP() << "a file is changed by one after the other";
    Postgres other(world->players, std::chrono::seconds(60), TestWorld::kNoEnd);
    other.Ask("BEGIN");
    // Writes for Eve and leaves the transaction open, so her later changes have to wait for it.
    other.Ask("SELECT world.write($1, $2, '[]')", {eve.id, eve.secret});
    constexpr int kCalls = 40;
    std::counting_semaphore<kCalls> answers(0);
    // All but those that are told at once that they are too many.
    std::atomic<int> answersAfterWaiting = 0;
    const Json change = {{"ask", {{"update", {{"users/" + eve.id + "/a", 1}}}}}, {"secret", eve.secret}};
    for (int call = 0; call < kCalls; ++call)
        house->Ask(JsonTree::Print(change), [&](WorldServer::Reply reply) {
            if (reply.rest->find("too much at once") == std::string::npos) ++answersAfterWaiting;
            answers.release();
        });
    EXPECT_EQ(Update(ada, "users/" + ada.id + "/a", 1), nullptr);
    // Ada has been served meanwhile, and none of Eve's waiting calls can have finished before the
    // commit.
    EXPECT_EQ(answersAfterWaiting, 0);
    other.Ask("COMMIT");
    // All 40 answers must be in before the test ends, since the callbacks refer to its locals.
    for (int call = 0; call < kCalls; ++call) answers.acquire();
    EXPECT_GT(answersAfterWaiting, 0);
}

// Many look at the same list when a season ends.
TEST_P(WorldServerTest, EachFindsHisOwnResultInAListThatAllReadAtOnce) {
    constexpr int kPhones = 40;
    const Json season = Read(ada, "curr-session-trial-of-god/seasonid");
    const std::string list = "trial-of-god-ranking/" + season.dump();
    std::vector<std::promise<std::string>> answers(kPhones);
    for (int phone = 0; phone < kPhones; ++phone) {
        const PlayerKey me = PlayerKey::Of(std::to_string(phone));
        const Json result = {{"uid", me.id}, {"season-id", season}, {"highest_damage", 1e9 + phone}};
        // Runs when the phone's own result is stored, so the list it then asks for must contain
        // it. The phone is copied, as the loop has gone on by then. With 40 phones and a limit of
        // 100, nobody drops off the list.
        const auto read = [&, phone](WorldServer::Reply) {
            const Json call = {{"read", {{"path", list}, {"order", "highest_damage"}, {"last", 100}}},
                               {"number", phone + 1}};
            house->Ask(JsonTree::Print(call), [&answers, phone](WorldServer::Reply reply) {
                answers[phone].set_value(reply.begin + *reply.rest);
            });
        };
        const Json call = {{"ask", {{"update", {{list + "/" + me.id, result}}}}}, {"secret", me.secret}};
        house->Ask(JsonTree::Print(call), read);
    }
    for (int phone = 0; phone < kPhones; ++phone) {
        const Json answer = JsonTree::Parse(answers[phone].get_future().get());
        // Equal questions may be answered together, but each phone must get its own number back.
        EXPECT_EQ(answer["number"], phone + 1);
        EXPECT_TRUE(answer["value"].contains(PlayerKey::Of(std::to_string(phone)).id)) << phone;
    }
}

INSTANTIATE_TEST_SUITE_P(Homes, WorldServerTest, testing::Values("file", "database"),
                         [](const auto& home) { return std::string(home.param); });

}  // namespace
