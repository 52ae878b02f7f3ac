// The records of the cloud on their way there and back.
#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "modes/tournament/tournament_service.h"
#include "player/new_player_test.h"
#include "services/game_client.h"

using CloudRecordsTest = NewPlayerTest;

TEST_F(CloudRecordsTest, PrizesAndStampsComeBackAsTheyWereWritten) {
    UserRecord user, back;
    user.userId = "me";
    user.usedHero = {3, 7};
    user.energyFilledAt = CloudValue::Time("2025-06-02T15:30:00.250Z");
    user.giftsClaim = {{0, 50, ItemType::Ruby},
                       {0, 20, ItemType::Topaz},
                       {4, 1, ItemType::Rune, 2},
                       {5, 1, ItemType::Rune, 3},
                       {0, 2, ItemType::RuneKey}};
    auto sendAndRead = [&] {
        // The update is one flat table of paths and values. unflatten() nests it into the tree
        // that the database would hold, so back.Read() gets the subtree of the user as a real
        // answer would bring it.
        const Json record = user.AsUpdate().unflatten();
        back.Read("me", record["users"]["me"]);
        return record;
    };
    const Json record = sendAndRead();
    EXPECT_EQ(record.size(), 1u) << "no grand season, no name in its tables";
    // A rune takes four numbers: the rune with id 4 becomes 4, its type 12, its count 1 and its
    // last field 2, and the next one follows after another underscore. The rune key is not among
    // them.
    EXPECT_EQ(record["users"]["me"]["claims"]["rune"], "4_12_1_2_5_12_1_3");
    EXPECT_EQ(back.energyFilledAt, CloudValue::Time("06/02/2025 03:30:00 AM"));
    EXPECT_EQ(back.usedHero, user.usedHero);
    EXPECT_EQ(ValueOf<std::vector<GiftItem>>().Print(&back.giftsClaim),
              ValueOf<std::vector<GiftItem>>().Print(&user.giftsClaim));

    user.ResetClaim();
    user.currGrand = "g1";
    const Json emptied = sendAndRead();
    // The record that was read before still had gifts in `back`, so an emptied claim has to
    // overwrite them and not just be left out.
    EXPECT_TRUE(back.IsNoneClaim());
    EXPECT_TRUE(back.claims.empty());
    EXPECT_TRUE(emptied.contains("grand-result"));
    EXPECT_FALSE(emptied.contains("session-result"));

    // Six numbers are one whole rune and half of another. The whole text counts for nothing then,
    // the first rune included.
    back.Read("me", Json::parse(R"({"claims": {"rune": "1_12_1_2_3_12"}})"));
    EXPECT_TRUE(back.IsNoneClaim());
    EXPECT_TRUE(back.claims.empty());
    EXPECT_THROW(back.Read("me", {{"rank", "first"}}), std::runtime_error);
}

TEST_F(CloudRecordsTest, AResultIsScoredAndReadAsAnEntryOfARanking) {
    TournamentConfig config;
    FromJson(
        config,
        Json::parse(
            R"({"score": {"score_per_second_call_wave_early": 5, "enemy_score": {"7": 15, "12": 40}}})"));
    TournamentService::Instance().SetConfig(config);
    TournamentModel result;
    result.monsterkill[7] = 10, result.monsterkill[12] = 3, result.monsterkill[99] = 50;
    result.callwaveearly = 20;
    result.usedHeroes = "4-0,9-2,";
    result.CalculateElo(config.score);
    EXPECT_EQ(result.AsUpdate()["monster-kill/12"], 3);
    RankModel entry;
    entry.Read(result.AsUpdate());
    // 10 x 15 for monster 7, 3 x 40 for monster 12 and 20 x 5 for the early waves make 150 + 120 +
    // 100 = 370. The 50 monsters of kind 99 have no score in the table and add nothing.
    EXPECT_EQ(entry.elo, 370);
    EXPECT_EQ(entry.heroSkins, (std::map<int, int>{{4, 0}, {9, 2}}));
    // A hero named twice, a hero without a skin and a hero that is no number are refused, while
    // the comma at the end of "4-0,9-2," above is accepted.
    for (const char* team : {"4-0,4-1", "4", "x-1"})
        EXPECT_THROW(entry.ConvertUsedHero(team), std::runtime_error) << team;

    CurrSessionModel session;
    session.Read({{"curr-group-0", "low"}, {"curr-group-5", "high"}, {"live-session", true}});
    // Tier 7 has no key of its own and takes the group of 5, the next one below it. Tiers -1 and 8
    // lie outside the ladder and fall back to the group of tier 0.
    for (const auto& [tier, group] : {std::pair{-1, "low"}, {0, "low"}, {5, "high"}, {7, "high"}, {8, "low"}})
        EXPECT_EQ(session.GroupOfTier(tier), group);
}

TEST_F(CloudRecordsTest, TheBonusOfTournamentsHasSixLevels) {
    TournamentUserData& data = BaseUser::Instance().TournamentUserData;
    EXPECT_EQ(data.GetStatBuffType(), StatType::HEALTH);
    data.StatsBuff[2] = 0, data.StatsBuff[32] = 2;
    EXPECT_EQ(data.GetStatBuffType(), StatType::DAMAGE);
    EXPECT_GT(data.GetStatBuffValueNextLevel()->value, data.GetStatBuffValue().value);
    EXPECT_TRUE(data.CanUpgradeLevelBuff());
    data.StatsBuff[32] = 6;
    EXPECT_TRUE(data.IsUpgradeLevelMax());
    EXPECT_FALSE(data.GetStatBuffValueNextLevel());
    EXPECT_FALSE(data.CanUpgradeLevelBuff());
}

TEST(GameClientTest, ParametersCannotBreakOutOfTheirQuery) {
    EXPECT_EQ(GameClient::PrepareParam({}), "");
    // The names are escaped as well as the values, and a letter outside ASCII goes out as its
    // UTF-8 bytes: ä becomes C3 A4.
    EXPECT_EQ(GameClient::PrepareParam({{"a", "1"}, {"b c", "&=ä"}}), "?a=1&b%20c=%26%3D%C3%A4");
}
