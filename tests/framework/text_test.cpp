/*
 * Checks how texts for the player come about: values put into formats, keys looked up in the
 * chosen language, capitals, and the names and descriptions of items. The language and the log
 * listener are shared by the process, so a test that changes one puts it back before it ends.
 */
#include <gtest/gtest.h>

#include "data/text/localize_utils.h"
#include "engine/core/log.h"
#include "framework/text/string_utils.h"

// Some values sit just beside a round number: 0.3f * 100 is a hair above 30, and 1.255f is
// slightly below 1.255, so it gives 1.25. A negative number that rounds to zero loses its sign,
// and D4 pads the digits without counting the minus.
TEST(Format, FillsEveryKindOfPlace) {
    // A null result marks a text that cannot be filled, such as {1} with a single value, a word in
    // the braces or a brace left open.
    struct Case {
        const char* text;
        FormatValue value;
        const char* result;
    } cases[] = {{"{0}", 0.3f * 100, "30"},     {"{0:0.#} s", 2.04, "2 s"}, {"{0:0.0#}", 1.255f, "1.25"},
                 {"{0:00}:{0:00}", 7, "07:07"}, {"{0:F}", -0.001, "0.00"},  {"{0:D4}", -12, "-0012"},
                 {"{{{0}}}", "gold", "{gold}"}, {"{0:0.}", 59.94, "60"},    {"{1}", 1, nullptr},
                 {"50 % {off}", 1, nullptr},    {"{0", 1, nullptr},         {"none", 1, "none"}};
    for (auto& c : cases) {
        auto result = TryFormat(c.text, {c.value});
        EXPECT_EQ(result.has_value(), c.result != nullptr) << c.text;
        if (result && c.result) {
            EXPECT_EQ(*result, c.result);
        }
    }
}

TEST(Texts, AreReadInThePlayersLanguage) {
    std::string logged;
    // Keeps only the last line. It refers to a local string, so it must be taken off before the
    // test ends.
    Log::listener = [&](Log::Level, std::string_view line) { logged = line; };
    EXPECT_EQ(LocalizeUtils::GetText("default/day_name"), "Day");
    EXPECT_EQ(LocalizeUtils::GetText("no/such_key"), "");
    EXPECT_EQ(LocalizeUtils::Translate("no/such_key"), "no/such_key");
    EXPECT_EQ(LocalizeUtils::GetDateFormat("default/day_name", 3), "Day 3");
    LocalizeUtils::SetLanguage(LanguageType::ja);
    EXPECT_EQ(LocalizeUtils::GetDateFormat("default/day_name", 3), "3 日");
    EXPECT_EQ(LocalizeUtils::GetNameOfDay(3), "3日目");
    LocalizeUtils::SetLanguage(LanguageType::en);
    EXPECT_EQ(LocalizeUtils::GetFormattedText("colosseum/text_rank_reward_leaderboard", {4}), "Place 4");
    EXPECT_EQ(LocalizeUtils::GetFormattedText("items/item_name_190_0", {"Gale"}), "Gale at level 20");
    // The unknown keys above went by without a line in the log.
    EXPECT_EQ(logged, "");
    // The text has a place but no value comes for it, so the result is empty and a line is logged.
    EXPECT_EQ(LocalizeUtils::GetFormattedText("colosseum/text_rank_reward_leaderboard", {}), "");
    // 59 is the length of the expected start; what follows it is left open.
    EXPECT_EQ(logged.substr(0, 59), "Key: colosseum/text_rank_reward_leaderboard, Language: en, ");
    EXPECT_EQ(LocalizeUtils::GetStatName(StatType(9)), "");
    Log::listener = nullptr;
}

TEST(Texts, HaveCapitalsInEveryAlphabet) {
    // The ß becomes two letters, so the result can be longer than the input. Thai has no capitals
    // and stays as it is.
    EXPECT_EQ(StringUtils::ToUpper("Größe, idée, łup, битва, วัน 30"), "GRÖSSE, IDÉE, ŁUP, БИТВА, วัน 30");
    // Turkish has two letters i, and each keeps its dot or lack of one: ı gives I, and i gives İ.
    LocalizeUtils::SetLanguage(LanguageType::tr);
    EXPECT_EQ(StringUtils::ToUpper("ışık, iki"), "IŞIK, İKİ");
    LocalizeUtils::SetLanguage(LanguageType::en);
}

TEST(Texts, NameItemsAndRewards) {
    // A null name means only that there must be one, and a null description is not checked. An
    // unknown id leaves the name empty, so just the rest remains, as in " x2".
    struct Case {
        BaseItem item;
        const char* name;
        const char* description;
    } cases[] = {
        {{0, 50, ItemType::Ruby}, "Rubies x50", "50 rubies"},
        {{2, 1, ItemType::Hero}, "Daena x1", "Daena joins you"},
        {{4, 1, ItemType::UnlockTowerPurple}, nullptr, nullptr},
        {{9, 2, ItemType::UnlockTowerPurple}, " x2", nullptr},
        {{16, 2, ItemType::CustomItem}, nullptr, "2 x a rune with 5 stars of your choice, +5"},
        {{0, 1, ItemType::HeroLevel20}, " at level 20 x1", nullptr},
    };
    for (auto& c : cases) {
        // With true the count is added, so even a missing name leaves some text for front() to
        // look at.
        std::string name = LocalizeUtils::GetItemName(c.item, true);
        if (c.name) {
            EXPECT_EQ(name, c.name);
        } else {
            EXPECT_NE(name.front(), ' ') << "no name";
        }
        if (c.description) {
            EXPECT_EQ(LocalizeUtils::GetDescription(c.item), c.description);
        }
    }
    // Several items get a line each with a dash, which a single one does not have.
    EXPECT_EQ(LocalizeUtils::GetDescription({{0, 5, ItemType::Ruby}, {0, 2, ItemType::RuneKey}}),
              "- 5 rubies\n- 2 rune keys");
    // The 4 is shown as 5-star, so stars count from 0 inside an item.
    EXPECT_EQ(LocalizeUtils::GetDescription(GiftItem(3, 2, ItemType::Rune, 4)),
              "2 x " + LocalizeUtils::GetRuneName(3) + ", 5-star");
}
