// Worlds that players on many machines share: who may do what there, and what is left when a part of it dies.
#include "platform/shared/database_world.h"

#include <fmt/format.h>

#include <barrier>
#include <filesystem>
#include <future>
#include <random>
#include <thread>

#include "engine/core/app.h"
#include "platform/local/cloud_file.h"
#include "platform/local/cloud_world.h"
#include "platform/local/server/cloud_server.h"
#include "platform/local/server/season_clock.h"
#include "platform/shared/page_address.h"
#include "platform/shared/served_world.h"
#include "platform/test_world.h"

namespace {

using namespace std::chrono_literals;

PlayerKey KeyOfNumber(int number) { return PlayerKey::Of(fmt::format("secret {}", number)); }

struct SharedWorldTest : Referable, testing::Test {
    std::optional<TestWorld> world;
    void SetUp() override {
        if (!TestWorld::HasServer()) GTEST_SKIP() << "start it with tests/with_server FOLDER";
        world.emplace();
    }
    void MoveClockTo(DateTime time) {
        const int64_t now = world->Number("SELECT world.clock()");
        world->Ask(fmt::format("SELECT world.pass({})", time.time_since_epoch().count() - now));
    }
    // The address for a player with a login of her own, which may have so many connections.
    std::string AddEve(int limit) { return AddLogin("eve_" + world->name, limit); }
    std::string AddLogin(const std::string& login, int limit) {
        world->Ask(fmt::format("CREATE ROLE {} LOGIN PASSWORD '{}' CONNECTION LIMIT {}", login,
                               std::getenv("PGPASSWORD"), limit));
        return "postgresql://" + login + "@/" + world->name;
    }
};

TEST_F(SharedWorldTest, APlayersLoginAndPlainSqlReachNothingOfOthers) {
    MoveClockTo(SeasonTime{200, 24}.Time());  // no results are taken in a season's last two hours
    world->AddKeeper();
    const PlayerKey victim = KeyOfNumber(1), thief = KeyOfNumber(2);
    DatabaseWorld game(world->players);
    game.Ask({{"update", {{"/users/" + victim.id + "/a", 1}, {"/users-backup/" + victim.id, "all he has"}}}},
             victim);
    game.Ask({{"update", {{"/users-log/k1/uid", victim.id}, {"/users/" + victim.id + "/email", "a@b.c"}}}},
             victim);
    EXPECT_EQ(game.Read({"users/" + victim.id}, victim)["email"], "a@b.c");
    EXPECT_FALSE(game.Read({"users"}, thief)[victim.id].contains("email"));
    const Json result = {{"uid", victim.id}, {"elo", 7}, {"wave", 3}};
    const Json score = game.Read({"session-grands/curr-gs/curr-group-0"}, {});
    const std::string group = "group-result/" + score.get<std::string>();
    game.Ask({{"update", {{group + "/" + victim.id, result}}}}, victim);

    auto state = [&] {
        std::string all;
        const Postgres::Rows rows = world->Ask(
            "SELECT string_agg(path || value, ' ' ORDER BY path) FROM world.leaves"
            " UNION ALL SELECT string_agg(id, ' ' ORDER BY id) FROM world.accounts");
        for (int row = 0; row < rows.Count(); ++row) all += rows.Text(row, 0);
        return all;
    };
    auto write = [](const std::string& who, const std::string& changes) {
        return "SELECT world.write(" + who + ", '" + changes + "')";
    };
    const std::string himself = "'" + thief.id + "', '" + thief.secret + "'",
                      list = ReplaceAll(group, "/", "\\t");
    const std::string attempts[] = {
        "SELECT * FROM world.leaves",
        "SELECT * FROM world.accounts",
        "SELECT * FROM world.calls",
        "UPDATE world.leaves SET value = '9'",
        "DELETE FROM world.rules",
        "SELECT world.put('[[\"server\", {}]]')",
        "SELECT world.tree('users-backup', '', 0, NULL)",
        "SELECT world.pass(1000)",
        "SELECT world.read(" + himself + ", E'users-backup\\t" + victim.id + "', '', 0, NULL)",
        "SELECT world.read('" + victim.id + "', 'guessed', E'users-backup\\t" + victim.id + "', '', 0, NULL)",
        "SELECT world.read(" + himself + ", 'users-log', '', 0, NULL)",
        "SELECT world.read('.*', 'x', 'users-backup', '', 0, NULL)",
        "SELECT world.read('" + victim.id + "paid', 'x', 'users-backup', '', 0, NULL)",
        // He has never been here.
        "SELECT world.read('" + KeyOfNumber(3).id + "', 'mine now', 'users', '', 0, NULL)",
        write("NULL, NULL", "[[\"users\\t" + victim.id + "\\ta\", {\"\": 2}]]"),
        write("'" + victim.id + "', NULL", "[[\"users\\t" + victim.id + "\\ta\", {\"\": 2}]]"),
        write(himself, "[[\"users\\t" + victim.id + "\\ta\", {\"\": 2}]]"),
        write(himself, "[[\"" + list + "\\t" + thief.id + "\", {\"\\telo\": 999}]]"),
        write(himself, "[[\"server\\tclock\", {\"\": 999}]]"),
        write(himself, "[[\"users-log\\tk1\", {}]]"),
        write(himself, "[[\"users-log\\tk1\\tuid\\tdeep\", {\"\": 1}]]"),
        write(himself, "[[\"users\\t" + thief.id + "\\ta\", {\"\\n\": 1}]]"),
        write(himself, "[[\"users\\t" + thief.id + "\\t\", {\"\": 1}]]"),
        "SET ROLE host",
        "DROP OWNED BY host",
        "SELECT * FROM world.rules",
        "CREATE TABLE public.mine (a int)",
        "CREATE TEMP TABLE leaves (path text)",
        "COPY (SELECT 1) TO PROGRAM 'id'",
        "ALTER ROLE friends SET search_path = '" + std::string(9000, 'x') + "'",
        "ALTER ROLE friends PASSWORD 'SCRAM-SHA-256$4096:" + std::string(4'000'000, 'x') + "$" +
            std::string(43, 'A') + "=:" + std::string(43, 'A') + "='",
    };
    Postgres plain(world->players, 60s, TestWorld::kNoEnd);
    // What no game can read spoils only his own record, and no list in which that stands.
    plain.Ask(write(himself, "[[\"users\\t" + thief.id + "\\ta\", {\"\": [1e999]}]]").c_str());
    EXPECT_EQ(game.Read({"users"}, {})[thief.id]["a"], "[1e999]");
    const std::string before = state();
    for (const std::string& attempt : attempts)
        EXPECT_THROW(plain.Ask(attempt.c_str()), std::runtime_error) << attempt;
    // Taken, and passed over.
    plain.Ask(write(himself, "[[\"users\\t" + thief.id + "\\trank\", {\"\": 7}]]").c_str());
    // With this, texts within the functions would be read in another way.
    plain.Ask("SET standard_conforming_strings = off");
    const std::string brokenKey = "[[\"users\\t" + thief.id + "\\ta\\nb\", {\"\": 1}]]";
    EXPECT_THROW(plain.Ask("SELECT world.write($1, $2, $3)", {thief.id, thief.secret, brokenKey}),
                 Postgres::Denied);
    // No list could show that team, and everybody behind it would be paid for a worse place.
    const Json unreadable = {{"uid", thief.id}, {"elo", 999}, {"used-hero", "1"}};
    for (const Json& changes : {Json{{group + "/" + victim.id, nullptr}}, Json{{"server/clock", 5}},
                                Json{{group + "/" + thief.id, unreadable}}})
        EXPECT_THROW(game.Ask({{"update", changes}}, thief), CloudTree::Refused);
    EXPECT_EQ(state(), before);
}

TEST_F(SharedWorldTest, WhatIsTooLongIsRefusedOrPassedOver) {
    constexpr SeasonTime kLive{81, 10}, kOver{81, SeasonTime::kLiveHours};
    MoveClockTo(kLive.Time());
    world->AddKeeper();
    DatabaseWorld game(world->players);
    const PlayerKey me = KeyOfNumber(1), loud = KeyOfNumber(2);
    const std::string backup = "/users-backup/" + me.id, text(500'000, 'x');
    game.Ask({{"update", {{backup, text}, {"/users-backup-kept/" + me.id, text}}}}, me);
    EXPECT_EQ(game.Read({backup}, me), text);
    EXPECT_THROW(game.Ask({{"update", {{backup, std::string(5'000'000, 'x')}}}}, me), CloudTree::Refused);

    const std::string list = "trial-of-god-ranking/81", entry = list + "/" + loud.id;
    auto send = [&](const PlayerKey& who, int damage) {
        game.Ask({{"update",
                   {{list + "/" + who.id,
                     {{"uid", who.id}, {"season-id", 81}, {"highest_damage", 100'000'000 + damage}}}}}},
                 who);
    };
    send(me, 1);
    send(loud, 2);
    EXPECT_THROW(game.Ask({{"update", {{entry + "/username", text}}}}, loud), CloudTree::Refused);
    auto fill = [&] {
        for (int part = 0; part < 9; ++part)
            game.Ask({{"update", {{fmt::format("{}/part{}", entry, part), text.substr(0, 1000)}}}}, loud);
    };
    EXPECT_THROW(fill(), CloudTree::Refused);

    // However it came there.
    world->Ask("INSERT INTO world.leaves VALUES (E'" + ReplaceAll(entry, "/", "\\t") +
               "\\tusername', '\"' || repeat('x', 60000000) || '\"')");
    EXPECT_EQ(game.Read({list, "highest_damage", 2}, {})[loud.id]["highest_damage"], 100'000'002);
    MoveClockTo(kOver.Time());
    const auto end = Postgres::Clock::now() + 30s;
    while (game.Read({entry + "/rank"}, {}) != 1 && Postgres::Clock::now() < end) usleep(10'000);
    EXPECT_EQ(game.Read({"trial-of-god-ranking-prev/place02/uid"}, {}), me.id);
}

TEST_F(SharedWorldTest, WhoAsksForTooMuchStandsBehindTheOthers) {
    world->Ask("INSERT INTO world.keepers VALUES ('nobody', clock_timestamp())");
    Postgres crowd(world->players, 60s, TestWorld::kNoEnd), other(world->owners, 60s, TestWorld::kNoEnd);
    const char* const ask = "SELECT world.ask(NULL, NULL, '{}')";
    auto flood = [&] {
        for (int i = 0; i < 1000; ++i) crowd.Ask(ask);
    };
    EXPECT_THROW(flood(), Postgres::Denied);
    const std::string his(other.Ask(ask).Text(0, 0));
    EXPECT_EQ(world->Number("SELECT count(*) FROM world.calls WHERE turn = 0 AND number <= " + his), 2);
}

TEST_F(SharedWorldTest, NobodyFillsTheDisk) {
    // They wait for longer than a game, so that only a rule ends what they ask.
    auto connect = [](const std::string& address) { return Postgres(address, 60s, TestWorld::kNoEnd); };
    auto write = [](Postgres& way, int number, const std::string& place, const Json& value) {
        const PlayerKey account = KeyOfNumber(number);
        const std::string change = WorldTables::ChangeOf(CloudTree::StoredPath(place + account.id), value);
        way.Ask("SELECT world.write($1, $2, $3)", {account.id, account.secret, "[" + change + "]"});
    };
    auto backUp = [&, text = std::string(3'900'000, 'x')](Postgres& way, int number) {
        write(way, number, "/users-backup/", text);
    };
    Postgres hers = connect(AddEve(1)), game = connect(world->players);
    for (int number = 0; number < 5; ++number) backUp(hers, number);
    for (int number = 5; number < 8; ++number) EXPECT_THROW(backUp(hers, number), Postgres::Denied) << number;
    backUp(game, 9);
    world->Ask("UPDATE world.amounts SET day = day - 1");
    backUp(hers, 10);

    // Each of these is short, and has a row of its own.
    Json small = Json::object();
    for (int key = 0; key < 1000; ++key) small[std::to_string(key)] = 1;
    auto fill = [&] {
        for (int number = 20; number < 40; ++number) write(hers, number, "/users/", small);
    };
    EXPECT_THROW(fill(), Postgres::Denied);

    // All who play on the page.
    Postgres phones = connect(AddLogin("phones", 1));
    for (int number = 11; number < 18; ++number) EXPECT_NO_THROW(backUp(phones, number)) << number;
    world->Ask("ALTER ROLE phones RENAME TO phones_" + world->name);
}

TEST_F(SharedWorldTest, AnOpenTransactionHoldsUpNobody) {
    const PlayerKey idler = KeyOfNumber(1), me = KeyOfNumber(2);
    Postgres open(world->players, 60s, TestWorld::kNoEnd);
    const std::string change = "[[\"users\\t" + idler.id + "\\ta\", {\"\": 1}]]";
    for (const char* sql : {"SET idle_in_transaction_session_timeout = 0", "BEGIN"}) open.Ask(sql);
    open.Ask("SELECT world.write($1, $2, $3)", {idler.id, idler.secret, change});
    const auto begun = Postgres::Clock::now();
    world->Make();
    DatabaseWorld(world->players).Ask({{"update", {{"/users/" + me.id + "/a", 1}}}}, me);
    EXPECT_LT(Postgres::Clock::now() - begun, 20s);
    world->AddKeeper();
    usleep(13'000'000);
    EXPECT_THROW(open.Ask("SELECT 1"), Postgres::NoAnswer);
}

TEST_F(SharedWorldTest, WhileOneSeasonEndsAllElseIsAnswered) {
    MoveClockTo(SeasonTime{81, 10}.Time());
    world->AddKeeper();
    WorldTables other(world->owners, TestWorld::kNoEnd);
    DatabaseWorld game(world->players);
    const PlayerKey me = KeyOfNumber(1);
    const Json result = {{"uid", me.id}, {"elo", 5}, {"wave", 1}};
    const Json send = {{"update", {{"group-result/s82-0-1/" + me.id, result}}}};
    other.Transaction([&] {
        other.Lock("tournament");  // the first in turn
        MoveClockTo(SeasonTime{82, 0}.Time());
        EXPECT_THROW(game.Ask(send, me), CloudTree::Refused);
        const Json like = {{"call", "comments-like"}, {"argument", {{"map", "1"}, {"id", "c1"}}}};
        EXPECT_EQ(game.Ask(like, me)["error"], 5);
        EXPECT_EQ(game.Read({"curr-session-colosseum/seasonid"}, {}), 82);
    });
}

TEST_F(SharedWorldTest, OfTwoResultsAtOneMomentTheBestCounts) {
    MoveClockTo(SeasonTime{81, 10}.Time());
    world->AddKeeper();
    const PlayerKey me = KeyOfNumber(1);
    DatabaseWorld phone(world->players), tablet(world->players);
    auto send = [&me](SharedWorld& device, int score) {
        const Json result = {{"uid", me.id}, {"elo", score}, {"wave", 1}};
        device.Ask({{"update", {{"group-result/s81-0-1/" + me.id, result}}}}, me);
    };
    for (int score = 10; score <= 200; score += 10) {
        auto other = std::async(std::launch::async, [&] { send(tablet, score + 1); });
        send(phone, score);
        other.get();
        ASSERT_EQ(phone.Read({"all-grand-result/" + me.id + "/elo"}, {}), score + 1);
    }
}

// What somebody with an ordinary login sends again and again, by many lines at once.
struct Attack {
    const char* name;
    std::function<void(Postgres& line, const PlayerKey& eve, int season)> send;
};
const Attack kAttacks[] = {
    // Never for long enough to be sent away as idle.
    {"holds all that she may write of her record",
     [](Postgres& line, const PlayerKey& eve, int) {
         std::string changes;
         for (const char* key : {"rank", "last-session", "username", "claims"})
             changes +=
                 fmt::format("{}[\"users\\t{}\\t{}\", {{\"\": 2}}]", changes.empty() ? "" : ",", eve.id, key);
         line.Ask("BEGIN");
         line.Ask("SELECT world.write($1, $2, $3)", {eve.id, eve.secret, "[" + changes + "]"});
         usleep(8'000'000);
         line.Ask("COMMIT");
     }},
    {"asks for nothing",
     [](Postgres& line, const PlayerKey& eve, int) {
         std::string calls = "SELECT ";
         for (int i = 0; i < 20; ++i) calls += "world.ask($1, $2, '{\"update\": {}}'), ";
         line.Ask((calls + "1").c_str(), {eve.id, eve.secret});
     }},
    {"has much looked up",
     [](Postgres& line, const PlayerKey& eve, int season) {
         const std::string log = fmt::format("users-log\\tbig{}", season);
         const std::string text(3'900'000, 'x');
         line.Ask("SELECT world.write($1, $2, $3)",
                  {eve.id, eve.secret, "[[\"" + log + "\", {\"\\t0\": \"" + text + "\", \"\\t1\": 1}]]"});
         std::string paths;
         for (int i = 0; i < 600; ++i)
             paths += fmt::format("{}\"users-log/big{}/{}\":1", i ? "," : "", season, i + 1);
         for (int i = 0; i < 20; ++i)
             line.Ask("SELECT world.ask($1, $2, $3)", {eve.id, eve.secret, "{\"update\":{" + paths + "}}"});
     }},
    {"fills the table of locks",
     [](Postgres& line, const PlayerKey&, int) {
         for (const char* lock : {"SELECT pg_advisory_lock(i) FROM generate_series(1, 100000) i",
                                  "SELECT lo_unlink(lo_create(i)) FROM generate_series(1, 100000) i"})
             EXPECT_THROW(line.Ask(lock), Postgres::Denied) << lock;
         usleep(100'000);
     }},
    {"writes what no list shows, or no index takes",
     [](Postgres& line, const PlayerKey& eve, int season) {
         Json wide = Json::object(), deep = 1;
         for (int key = 100; key < 1100; ++key) wide[std::to_string(key)] = 1;
         for (int depth = 0; depth < 4; ++depth) {
             std::string key;
             for (int i = 0; i < 700; ++i) key += static_cast<char>('a' + (i * i + depth * i) % 26);
             deep = Json{{key, deep}};
         }
         for (Json entry : {wide, deep}) {
             entry.update({{"uid", eve.id},
                           {"season-id", season},
                           {"highest_damage", 1e30},
                           {"elo", 999'999'999},
                           {"stage-clear", 999},
                           {"total-time-clear", 1}});
             for (const std::string& list :
                  {fmt::format("trial-of-god-ranking/{}", season), std::string("colosseum-ranking"),
                   fmt::format("group-result/s{}-0-1", season)})
                 line.Ask(
                     "SELECT world.ask($1, $2, $3)",
                     {eve.id, eve.secret, JsonTree::Print({{"update", {{list + "/" + eve.id, entry}}}})});
         }
         usleep(100'000);
     }},
};

// Each of them for a whole season, while somebody plays in all three modes.
TEST_F(SharedWorldTest, NobodyHoldsUpTheEndOfASeason) {
    MoveClockTo(SeasonTime{81, 10}.Time());
    world->AddKeeper();
    DatabaseWorld game(world->players);
    const PlayerKey eve = KeyOfNumber(1), ben = KeyOfNumber(2);
    const std::string herWay = AddEve(-1);
    int season = 81;
    for (const Attack& attack : kAttacks) {
        SCOPED_TRACE(attack.name);
        auto within = [&](std::chrono::seconds time, auto holds) {
            const auto end = Postgres::Clock::now() + time;
            while (Postgres::Clock::now() < end) try {
                    if (holds()) return true;
                    usleep(50'000);
                } catch (const CloudTree::Refused&) {
                }
            return false;
        };
        std::atomic<bool> isOver = false;
        std::vector<std::thread> lines;
        for (int line = 0; line < 4; ++line)
            lines.emplace_back([&] {
                while (!isOver) try {
                        Postgres hers(herWay, 60s, TestWorld::kNoEnd);
                        while (!isOver) attack.send(hers, eve, season);
                    } catch (const std::exception&) {
                        usleep(10'000);
                    }
            });
        usleep(500'000);
        const std::string trial = fmt::format("trial-of-god-ranking/{}", season);
        const Json result = {{"uid", ben.id},      {"season-id", season},   {"highest_damage", 1e9},
                             {"stage-clear", 900}, {"total-time-clear", 5}, {"elo", 90'000'000}};
        EXPECT_TRUE(within(10s, [&] {
            game.Ask({{"update",
                       {{trial + "/" + ben.id, result},
                        {"colosseum-ranking/" + ben.id, result},
                        {fmt::format("group-result/s{}-0-1/{}", season, ben.id), result}}}},
                     ben);
            return true;
        }));
        const Json shown = game.Read({trial, "highest_damage", 1}, ben);
        MoveClockTo(SeasonTime{season + 1, 0}.Time());
        EXPECT_TRUE(within(8s, [&] {
            return game.Read({"users/" + ben.id + "/last-session/id"}, ben) == fmt::format("s{}", season) &&
                   game.Read({"curr-session-trial-of-god/seasonid"}, ben) == season + 1 &&
                   game.Read({"curr-session-colosseum/seasonid"}, ben) == season + 1;
        }));
        EXPECT_EQ(game.Read({trial + "/" + ben.id + "/rank"}, ben), 1);
        EXPECT_EQ(game.Read({"colosseum-ranking/" + ben.id + "/rank"}, ben), 1);
        EXPECT_EQ(game.Read({"users/" + ben.id + "/last-session/place"}, ben), 1);
        EXPECT_TRUE(shown.contains(ben.id));
        isOver = true;
        for (std::thread& line : lines) line.join();
        ++season;
        MoveClockTo(SeasonTime{season, 10}.Time());
    }
}

TEST_F(SharedWorldTest, AnUpdateOfTheWorldFailsNoCall) {
    std::atomic<bool> isOver = false;
    std::atomic<int> calls = 0;
    std::string fault;
    std::thread player([&] {
        const PlayerKey me = KeyOfNumber(1);
        while (!isOver && fault.empty()) try {
                DatabaseWorld game(world->players);  // whose line knows no function yet
                game.Ask({{"update", {{"/users/" + me.id + "/a", ++calls}}}}, me);
                game.Read({"users"}, me);
                game.Now();
            } catch (const std::exception& e) {
                fault = e.what();
            }
    });
    for (int update = 0; update < 20; ++update) world->Make();
    isOver = true;
    player.join();
    EXPECT_EQ(fault, "");
    EXPECT_GT(calls, 20);
}

TEST_F(SharedWorldTest, BothHomesKeepTheSameTree) {
    CloudFile file("");
    WorldTables tables(world->owners, TestWorld::kNoEnd);
    std::minstd_rand random(5);
    auto below = [&](int most) { return static_cast<int>(random() % most); };
    for (int round = 0; round < 30; ++round) {
        std::vector<std::pair<std::string, Json>> writes;
        for (int i = below(12); i >= 0; --i) {
            std::string path = "t";
            for (int depth = below(4); depth > 0; --depth) path += "/" + std::to_string(below(3));
            writes.emplace_back(path, below(4) == 0   ? Json()
                                      : below(3) == 0 ? Json{{"0", below(9)}, {"2", {{"1", "x"}}}}
                                                      : Json(below(100)));
        }
        const bool isUndone = below(4) == 0;
        for (CloudTree* tree : {static_cast<CloudTree*>(&file), static_cast<CloudTree*>(&tables)}) try {
                tree->Transaction([&] {
                    for (const auto& [path, value] : writes)
                        value.is_null() ? tree->Forget(path) : tree->Write(path, value);
                    if (isUndone) throw CloudTree::Refused("");
                });
            } catch (const CloudTree::Refused&) {
            }
        ASSERT_EQ(tables.Read({"t"}), file.Read({"t"})) << round;
    }
}

TEST_F(SharedWorldTest, WithoutAKeeperOnlyFunctionsAreOutOfReach) {
    const PlayerKey me = KeyOfNumber(1);
    DatabaseWorld game(world->players);
    const Json like = {{"call", "comments-like"}, {"argument", {{"map", "1"}, {"id", "c1"}}}};
    EXPECT_THROW(game.Ask(like, me), CloudTree::Refused);
    game.Ask({{"update", {{"/users-backup/" + me.id, "all"}}}}, me);
    EXPECT_EQ(game.Read({"/users-backup/" + me.id}, me), "all");
    world->AddKeeper();
    EXPECT_EQ(game.Ask(like, me)["error"], 5);
    EXPECT_EQ(game.Ask({{"call", "anything else"}}, me)["error"], 3);
    EXPECT_EQ(world->Number("SELECT count(*) FROM world.locks WHERE subject LIKE 'any%'"), 0);
}

TEST_F(SharedWorldTest, OfTwoDevicesAtOneMomentOneHasThePrize) {
    MoveClockTo(SeasonTime{81, 10}.Time());
    world->AddKeeper();
    const PlayerKey me = KeyOfNumber(1);
    std::atomic<int> taken = 0;
    std::barrier both(2);
    // By itself, or with a result, which a keeper takes.
    auto play = [&](const char* device, const std::string& list, int lastResult) {
        DatabaseWorld game(world->players);
        for (int week = 0; week < 150; ++week) {
            Json changes = {{fmt::format("/prize-holders/{}/trial-{}", me.id, week), device}};
            if (week < lastResult) changes[list + "/" + me.id] = {{"uid", me.id}, {"season-id", 81}};
            both.arrive_and_wait();
            try {
                game.Ask({{"update", changes}}, me);
                ++taken;
            } catch (const CloudTree::Refused&) {
            }
        }
    };
    std::thread phone(play, "phone", "trial-of-god-ranking/81", 100);
    play("tablet", "colosseum-ranking", 50);
    phone.join();
    EXPECT_EQ(taken, 150);
}

TEST_F(SharedWorldTest, ResultsInAnyOrderHoldUpNobody) {
    MoveClockTo(SeasonTime{81, 10}.Time());
    world->AddKeeper();
    const PlayerKey me = KeyOfNumber(1);
    int number = 2;
    while (!KeyOfNumber(number).id.ends_with(me.id.substr(me.id.size() - 2))) ++number;
    auto play = [&](const PlayerKey& player, std::vector<std::string> lists) {
        DatabaseWorld game(world->players);
        for (int i = 0; i < 200; ++i) {
            Json changes;
            for (const std::string& list : lists)
                changes[list + "/" + player.id] = {{"uid", player.id}, {"season-id", 81}};
            EXPECT_NO_THROW(game.Ask({{"update", changes}}, player));
        }
    };
    const std::string trial = "trial-of-god-ranking/81", colosseum = "colosseum-ranking";
    std::thread other([&] { play(KeyOfNumber(number), {colosseum, trial}); });
    play(me, {trial, colosseum});
    other.join();
}

TEST_F(SharedWorldTest, ALostConnectionIsTheNetworksAbsence) {
    World frames;
    CloudWorld& cloud = CloudWorld::Instance();
    cloud.Open(world->players, true);
    auto runUntil = [&](auto holds) {
        const auto end = std::chrono::steady_clock::now() + 30s;
        while (!holds() && std::chrono::steady_clock::now() < end)
            frames.RunFrame(World::kStep), usleep(1000);
        return holds();
    };
    auto write = [&](int value) {
        std::optional<bool> isTaken;
        CloudDatabase::Instance().Update({{fmt::format("users-log/k{}", value), value}},
                                         {this, "", [&](bool is) { isTaken = is; }});
        runUntil([&] { return isTaken.has_value(); });
        return isTaken == true;
    };
    Json heard;
    CloudDatabase::Instance().Listen({"map-comments/other"},
                                     {this, "", [&](auto, const Json& value) { heard = value; }});
    EXPECT_TRUE(write(1));
    const std::string players =
        " FROM pg_stat_activity WHERE usename = 'friends' AND datname = '" + world->name + "'";
    ASSERT_EQ(world->Number("SELECT count(*)" + players), 1);

    world->Ask("REVOKE CONNECT ON DATABASE " + world->name + " FROM PUBLIC");
    world->Ask("SELECT pg_terminate_backend(pid)" + players);
    EXPECT_TRUE(runUntil([&] { return !cloud.HasNetwork(); }));
    EXPECT_FALSE(write(2));
    world->Ask("SELECT world.put('[[\"map-comments\\tother\", {\"\": 5}]]')");
    world->Ask("GRANT CONNECT ON DATABASE " + world->name + " TO PUBLIC");
    EXPECT_TRUE(runUntil([&] { return cloud.HasNetwork() && heard == 5; }));
    EXPECT_TRUE(write(3));

    // A line that is dead without saying so.
    const pid_t silent = static_cast<pid_t>(world->Number("SELECT pid" + players));
    kill(silent, SIGSTOP);
    EXPECT_FALSE(write(4));
    kill(silent, SIGCONT);
    EXPECT_TRUE(runUntil([&] { return cloud.HasNetwork(); }));
    EXPECT_TRUE(write(5));
}

TEST(PostgresTest, OnlyThisMachineIsSpokenToWithoutTls) {
    for (auto [address, mode] : {std::pair{"postgresql:///dinner", "prefer"},
                                 {"postgresql://a@localhost/dinner", "prefer"},
                                 {"postgresql://127.0.0.1/dinner?sslmode=disable", "disable"},
                                 {"postgresql://a@example.org/dinner", "require"},
                                 {"postgresql://a@example.org/dinner?sslmode=disable", "require"},
                                 {"postgresql://a@localhost,example.org/dinner", "require"},
                                 {"postgresql://a@127.example.org/dinner", "require"},
                                 {"postgresql://localhost/dinner?hostaddr=10.0.0.1", "require"},
                                 {"postgresql://a@example.org/dinner?sslmode=verify-full", "verify-full"}})
        EXPECT_EQ(Postgres::Security(address), mode) << address;
    EXPECT_NE(Postgres::Fault("postgresql://a:b@localhost/dinner"), "");
    EXPECT_EQ(Postgres::Fault("postgresql://a@localhost/dinner"), "");
}

TEST(PageAddressTest, IsReadAsABrowserDoes) {
    const struct {
        const char *text, *name, *world;
    } pages[] = {{"https://dinner.example.org", "dinner.example.org", "/world"},
                 {"https://Dinner.example.org:443/?from=ben#top", "dinner.example.org", "/world"},
                 {"https://example.org/game/", "example.org", "/game/world"},
                 {"http://192.168.1.5:8080/", "192.168.1.5:8080", "/world"},
                 {"http://[fe80::1]:80", "[fe80::1]", "/world"}};
    for (const auto& page : pages) {
        const std::optional<PageAddress> read = PageAddress::Of(page.text);
        ASSERT_TRUE(read) << page.text;
        EXPECT_EQ(read->Name(), page.name);
        EXPECT_EQ(read->world, page.world);
    }
    for (const char* text : {"https://", "http://:8080", "http://a:b@example.org", "http://example.org:99999",
                             "https://example.org/a b", "https://exa%mple.org"})
        EXPECT_NE(SharedWorld::Fault(text), "") << text;
    EXPECT_EQ(SharedWorld::Fault("worlds/dinner.db"), "");
}

// The server ends the line of whoever sends so much, and a game without an answer tries for ten seconds.
TEST(ServedWorldTest, WhatIsTooLongIsNotEvenSent) {
    ServedWorld world(PageAddress::Of("http://127.0.0.1:1").value());
    EXPECT_THROW(world.Ask({{"update", {{"a", std::string(ServedWorld::kLongestCall, 'x')}}}}, {}),
                 CloudTree::Refused);
    EXPECT_TRUE(world.IsReached());
    EXPECT_THROW(world.Ask({{"update", {{"a", "x"}}}}, {}), CloudTree::Refused);
    EXPECT_FALSE(world.IsReached()) << "nobody serves a world there";
}

TEST(PlayerKeysTest, WhoComesByThePageKeepsTheAccountOfHisLogin) {
    const std::string folder = testing::TempDir() + "keys" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    App::dataFolder = folder;
    const std::string page = "dinner.example.org", database = page + ":5432/dinner";
    std::optional<PlayerKey> ada;
    {
        World world;
        ada = PlayerKeys::Instance().FindOrMake(database, "Ada");
        EXPECT_EQ(PlayerKeys::Instance().FirstPlayer(page), "Ada");
        PlayerKeys::Instance().FindOrMake(page, "Ben");  // plays on the same computer
    }
    World world;
    const PlayerKeys& keys = PlayerKeys::Instance();
    for (const std::string& name : {page, database}) EXPECT_EQ(keys.Find(name, "Ada")->id, ada->id) << name;
    EXPECT_TRUE(keys.Find(page, "Ben"));
    for (const char* other : {"example.org", "dinner.example.org.uk", "dinner.example.org:5432/lunch"})
        EXPECT_FALSE(keys.Find(other, "Ada")) << other;
    App::dataFolder.clear();
    std::filesystem::remove_all(folder);
}

// These end the whole server again and again, so they have one of their own.
struct KilledWorldTest : SharedWorldTest {
    // As when its machine fails: it comes back by itself.
    void CrashServer() {
        Postgres line(world->owners, 60s, TestWorld::kNoEnd);
        kill(static_cast<pid_t>(std::stoi(std::string(line.Ask("SELECT pg_backend_pid()").Text(0, 0)))),
             SIGKILL);
    }
    // However long the server is away.
    template <class Work>
    auto Insist(Work work) {
        for (int tries = 0;; ++tries) try {
                return work();
            } catch (const std::exception&) {
                if (tries == 200) throw;
                usleep(100'000);
            }
    }
};

// A play waits for each of its answers.
TEST_F(KilledWorldTest, AFrozenServerIsWaitedForOnce) {
    World frames;
    CloudWorld& cloud = CloudWorld::Instance();
    cloud.Open(world->players, false);
    frames.RunFrame(World::kStep);
    std::vector<pid_t> frozen;
    const Postgres::Rows rows = world->Ask(
        "SELECT split_part(pg_read_file('postmaster.pid'), E'\\n', 1) UNION ALL"
        " SELECT pid::text FROM pg_stat_activity WHERE usename = 'friends'");
    for (int row = 0; row < rows.Count(); ++row)
        frozen.push_back(static_cast<pid_t>(std::stoi(std::string(rows.Text(row, 0)))));
    ASSERT_EQ(frozen.size(), 2u);
    for (pid_t process : frozen) kill(process, SIGSTOP);
    const auto begun = Postgres::Clock::now();
    for (int second = 0; second < 60; ++second) {
        CloudDatabase::Instance().Read({"users"}, {});
        frames.RunFrame(World::kStep, 60);
    }
    EXPECT_FALSE(cloud.HasNetwork());
    EXPECT_LT(Postgres::Clock::now() - begun, 30s);
    for (pid_t process : frozen) kill(process, SIGCONT);
    for (int tries = 0; !cloud.HasNetwork() && tries < 1000; ++tries)
        frames.RunFrame(World::kStep), usleep(10'000);
    EXPECT_TRUE(cloud.HasNetwork());
}

TEST_F(KilledWorldTest, ASeasonEndsOnceWhoeverDies) {
    constexpr int kPlayers = 40;
    constexpr SeasonTime kLive{81, 10}, kNext{82, 0};
    MoveClockTo(kLive.Time());
    world->AddKeeper();
    world->AddKeeper();
    CloudFile twin("");  // the same happens here, where nobody dies
    std::minstd_rand random(7);
    DatabaseWorld game(world->players);
    const Json group = Insist([&] { return game.Read({"session-grands/curr-gs/curr-group-0"}, {}); });
    SeasonClock::RunAllDueJobs(twin, kLive.Time());
    for (int number = 1; number <= kPlayers; ++number) {
        const PlayerKey me = KeyOfNumber(number);
        const int score = number * 37 % 101 * 1000 + 500'000;
        const Json request = {{"update",
                               {{"users/" + me.id + "/username", "Guest"},
                                {"group-result/" + group.get<std::string>() + "/" + me.id,
                                 {{"uid", me.id}, {"elo", score}, {"wave", 3}}},
                                {"colosseum-ranking/" + me.id,
                                 {{"uid", me.id},
                                  {"stage-clear", 80},
                                  {"total-time-clear", 1 + score / 1000},
                                  {"season-id", 81}}},
                                {"trial-of-god-ranking/81/" + me.id,
                                 {{"uid", me.id}, {"highest_damage", 1e8 + score}, {"season-id", 81}}}}}};
        twin.Transaction([&] { CloudServer::Answer(twin, request, Account::User{me.id, ""}, kLive.Time()); });
        if (number % 10 == 5) world->KillKeeper(), Insist([&] { world->AddKeeper(); });
        if (number == 20) CrashServer();
        Insist([&] { return game.Ask(request, me); });
    }
    while (!world->keepers.empty()) world->KillKeeper();

    SeasonClock::RunAllDueJobs(twin, kNext.Time());
    Insist([&] { MoveClockTo(kNext.Time()); });
    auto isDone = [&] {
        return Insist([&] {
            return world->Number(
                       "SELECT count(*) FROM world.leaves WHERE path LIKE E'server\\t%\\tseason' AND value = "
                       "'82'") == 3;
        });
    };
    // Each of them lives a little longer.
    int lives = 0;
    for (double life = 5'000; !isDone(); life *= 1.3, ++lives) {
        world->StartKeeper();
        usleep(static_cast<useconds_t>(life));
        if (lives % 5 == 4) CrashServer();
        world->KillKeeper();
    }
    EXPECT_GT(lives, 3);
    WorldTables tables(world->owners, TestWorld::kNoEnd);
    for (const char* tree :
         {"users", "group-result", "session-grands", "session-result", "grand-result", "all-grand-result",
          "top-master-prev", "colosseum-ranking", "colosseum-ranking-prev", "trial-of-god-ranking",
          "trial-of-god-ranking-prev", "server/tournament"})
        EXPECT_TRUE(tables.Read({tree}) == twin.Read({tree})) << tree;
    EXPECT_EQ(tables.Read({"colosseum-ranking/" + KeyOfNumber(30).id + "/claimed"}), false);
}

}  // namespace
