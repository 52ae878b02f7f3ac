/*
 * Checks how values are put into texts and how the words around them change with the language.
 * Tables of cases go through TryFormat, Wording::Fill and the LocalizeUtils getters, and a null in
 * a row stands either for a refusal or for a part that isn't compared. The language is one state
 * shared by the whole process, set with LocalizeUtils::SetLanguage and read by the functions
 * without being passed in. Tests that change it therefore go back to English at their end, since
 * others compare English words without setting it.
 */
#include <gtest/gtest.h>

#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "framework/text/string_utils.h"

TEST(Format, FillsEveryKindOfPlace) {
    struct Case {
        const char* text;
        FormatValue value;
        // Null where TryFormat must give no value: a place without an argument, a word where the
        // number should be, or a brace left open. The numbers sit on edges of rounding: 0.3f * 100
        // is slightly above 30 as a float and must still read 30, 1.255f is slightly below 1.255
        // and gives 1.25, and -0.001 loses its minus once it's rounded to 0.00. In -0012 the sign
        // doesn't count among the four digits.
        const char* result;
    } cases[] = {{"{0}", 0.3f * 100, "30"},     {"{0:0.#} s", 2.04, "2 s"}, {"{0:0.0#}", 1.255f, "1.25"},
                 {"{0:00}:{0:00}", 7, "07:07"}, {"{0:F}", -0.001, "0.00"},  {"{0:D4}", -12, "-0012"},
                 {"{{{0}}}", "gold", "{gold}"}, {"{0:0.}", 59.94, "60"},    {"{1}", 1, nullptr},
                 {"50 % {off}", 1, nullptr},    {"{0", 1, nullptr},         {"none", 1, "none"}};
    for (auto& c : cases) {
        auto result = TryFormat(c.text, {c.value});
        EXPECT_EQ(result.has_value(), c.result != nullptr) << c.text;
        // Both have to be there: an empty result can't be read, and a null text can't be compared.
        if (result && c.result) {
            EXPECT_EQ(*result, c.result);
        }
    }
}

TEST(Texts, AreReadInThePlayersLanguage) {
    std::string logged;
    Log::listener = [&](Log::Level, std::string_view line) { logged = line; };
    EXPECT_EQ(LocalizeUtils::GetText("default/day_name"), "Day");
    // An unknown key gives an empty text here, while Translate gives the key itself back.
    EXPECT_EQ(LocalizeUtils::GetText("no/such_key"), "");
    EXPECT_EQ(LocalizeUtils::Translate("no/such_key"), "no/such_key");
    EXPECT_EQ(LocalizeUtils::GetDateFormat("default/day_name", 3), "Day 3");
    LocalizeUtils::SetLanguage(LanguageType::ja);
    EXPECT_EQ(LocalizeUtils::GetDateFormat("default/day_name", 3), "3 日");
    EXPECT_EQ(LocalizeUtils::GetNameOfDay(3), "3日目");
    LocalizeUtils::SetLanguage(LanguageType::ko);
    // The rule quotes the button by name, so the Korean text must contain exactly the words that
    // stand on the button.
    EXPECT_NE(LocalizeUtils::GetText("upgrade/upgrade_rule")
                  .find("'" + LocalizeUtils::GetText("button/reset") + "'"),
              std::string::npos);
    LocalizeUtils::SetLanguage(LanguageType::en);
    EXPECT_EQ(LocalizeUtils::GetFormattedText("colosseum/text_rank_reward_leaderboard", {4}), "Place 4");
    EXPECT_EQ(LocalizeUtils::GetFormattedText("items/item_name_190_0", {"Gale"}), "Gale at level 20");
    // Nothing has been logged so far, not even for the unknown key. The fill without its argument,
    // next, is what writes a line.
    EXPECT_EQ(logged, "");
    EXPECT_EQ(LocalizeUtils::GetFormattedText("colosseum/text_rank_reward_leaderboard", {}), "");
    // 59 is the length of the expected beginning; what the line says after it is left open.
    EXPECT_EQ(logged.substr(0, 59), "Key: colosseum/text_rank_reward_leaderboard, Language: en, ");
    EXPECT_EQ(LocalizeUtils::GetStatName(StatType(9)), "");
    // The listener refers to a local string, so it has to go before the test returns.
    Log::listener = nullptr;
}

// The forms after the bar are chosen by the number. Polish shows four: 1 poziom, 2 poziomy, 5 and
// also 21 poziomów, 1,5 poziomu. Russian treats 21 like 1, and French and Portuguese use the
// singular for 0 and 1,5. The third form in Spanish, Italian and French is for a round million,
// which needs a "de" or "di" before the noun.
TEST(Texts, CountAsEachLanguageDoes) {
    // Korean has no plural, but its particle follows the sound of the number as it is read: 을
    // after a final consonant, as in 0, 1 and a million, and 를 after a vowel, as in 2, 5 and 1.5.
    struct {
        LanguageType language;
        const char *text, *shown;  // with 0, 1, 2, 5, 21, 1.5 and a million
    } cases[] = {
        {LanguageType::en, "{0} {0|rune|runes}",
         "0 runes, 1 rune, 2 runes, 5 runes, 21 runes, 1.5 runes, 1,000,000 runes"},
        {LanguageType::de, "{0} {0|Rune|Runen}",
         "0 Runen, 1 Rune, 2 Runen, 5 Runen, 21 Runen, 1,5 Runen, 1.000.000 Runen"},
        {LanguageType::nl, "{0} {0|rune|runen}",
         "0 runen, 1 rune, 2 runen, 5 runen, 21 runen, 1,5 runen, 1.000.000 runen"},
        {LanguageType::es, "{0} {0|runa|runas|de runas}",
         "0 runas, 1 runa, 2 runas, 5 runas, 21 runas, 1,5 runas, 1.000.000 de runas"},
        {LanguageType::it, "{0} {0|moneta|monete|di monete}",
         "0 monete, 1 moneta, 2 monete, 5 monete, 21 monete, 1,5 monete, 1.000.000 di monete"},
        {LanguageType::pt, "{0} {0|runa|runas}",
         "0 runa, 1 runa, 2 runas, 5 runas, 21 runas, 1,5 runa, 1.000.000 runas"},
        {LanguageType::fr, "{0} {0|rune|runes|de runes}",
         "0 rune, 1 rune, 2 runes, 5 runes, 21 runes, 1,5 rune, 1_000_000 de runes"},
        {LanguageType::pl, "{0} {0|poziom|poziomy|poziomów|poziomu}",
         "0 poziomów, 1 poziom, 2 poziomy, 5 poziomów, 21 poziomów, 1,5 poziomu, 1_000_000 poziomów"},
        {LanguageType::ru, "{0} {0|руна|руны|рун}",
         "0 рун, 1 руна, 2 руны, 5 рун, 21 руна, 1,5 руны, 1_000_000 рун"},
        {LanguageType::tr, "{0} rün", "0 rün, 1 rün, 2 rün, 5 rün, 21 rün, 1,5 rün, 1.000.000 rün"},
        {LanguageType::id, "{0} rune", "0 rune, 1 rune, 2 rune, 5 rune, 21 rune, 1,5 rune, 1.000.000 rune"},
        {LanguageType::vi, "{0} cổ ngữ",
         "0 cổ ngữ, 1 cổ ngữ, 2 cổ ngữ, 5 cổ ngữ, 21 cổ ngữ, 1,5 cổ ngữ, 1.000.000 cổ ngữ"},
        {LanguageType::th, "รูน {0} อัน",
         "รูน 0 อัน, รูน 1 อัน, รูน 2 อัน, รูน 5 อัน, รูน 21 อัน, รูน 1.5 อัน, รูน 1,000,000 อัน"},
        {LanguageType::zh, "{0}个符文",
         "0个符文, 1个符文, 2个符文, 5个符文, 21个符文, 1.5个符文, 1,000,000个符文"},
        {LanguageType::ja, "ルーン{0}個",
         "ルーン0個, ルーン1個, ルーン2個, ルーン5個, ルーン21個, ルーン1.5個, ルーン1,000,000個"},
        {LanguageType::ko, "룬 {0}을(를)",
         "룬 0을, 룬 1을, 룬 2를, 룬 5를, 룬 21을, 룬 1.5를, 룬 1,000,000을"},
    };
    for (const auto& c : cases) {
        LocalizeUtils::SetLanguage(c.language);
        std::vector<std::string> shown;
        // The order has to match the lists in the table, because the results are joined and
        // compared as one string.
        for (const FormatValue& number : {FormatValue(0), FormatValue(1), FormatValue(2), FormatValue(5),
                                          FormatValue(21), FormatValue(1.5f), FormatValue(1000000)})
            shown.push_back(Wording::Fill(c.text, {number}).value_or("nothing"));
        // No-break spaces look like plain ones in the source, so they're compared as underscores:
        // a French million is 1_000_000.
        EXPECT_EQ(ReplaceAll(Join(shown, ", "), "\u00A0", "_"), c.shown);
        double read = 0;
        // What Number writes, Read must understand in the same language, although the signs swap
        // their meaning: 12,345.5 in English is 12.345,5 in German.
        EXPECT_TRUE(Wording::Read(Wording::Number(12345.5), read) && read == 12345.5) << c.text;
        // A number with something behind it is refused as a whole and not read as 30.
        EXPECT_FALSE(Wording::Read("30 (04:59)", read));
    }
    LocalizeUtils::SetLanguage(LanguageType::en);
}

// Words before a value look at its beginning, words after it at its end. Italian says l'8% and
// l'11% because otto and undici begin with a vowel, but il 18. Turkish moves the percent sign to
// the front and fits the ending to the spoken number: 20'si, 30'unu, 6'sıyla. A single form serves
// for 7 as well, and a place without a value gives no result.
TEST(Texts, FitTheWordsAroundThem) {
    struct {
        LanguageType language;
        const char* text;
        // A value may be a text that holds several numbers and colour tags. For "2,5/1" the German
        // word follows the 1 and is Sekunde; for "2/2,5" the Polish one follows the fraction and
        // is razu.
        std::vector<FormatValue> values;
        const char* shown;
    } cases[] = {
        {LanguageType::en, "{0} {0|hero|heroes}, {1} {1|rune|runes}", {1, 2}, "1 hero, 2 runes"},
        // A skill's levels: the last one is what the word follows.
        {LanguageType::ru,
         "{0} {0|враг|врага|врагов}",
         {"1/2/<color=red>5</color>"},
         "1/2/<color=red>5</color> врагов"},
        {LanguageType::pl, "{0} {0|raz|razy|razy|razu}", {"2/2,5"}, "2/2,5 razu"},
        {LanguageType::de, "{0} {0|Sekunde|Sekunden}", {"2,5/1"}, "2,5/1 Sekunde"},
        {LanguageType::de, "{0} {0|Rubin|Rubine}", {12345.5f}, "12.345,5 Rubine"},
        {LanguageType::fr,
         "Morceau de {0}, plus que {1}",
         {"Élise", "Gale"},
         "Morceau d'Élise, plus que Gale"},
        {LanguageType::tr, "+{0:0.#}%, %{1}", {41.5, 3}, "+%41,5, %3"},
        {LanguageType::it, "il {0}% e del {1}%, col {2}%", {8, 20, "11"}, "l'8% e del 20%, con l'11%"},
        {LanguageType::it, "il {0}%, il {1}, il {2}", {"1/1,5", 1000, 18}, "l'1/1,5%, il 1000, il 18"},
        {LanguageType::tr,
         "%{0}'(s)i, %{1}'(s)ini, %{2}'(s)iyle",
         {20, "10/<color=red>30</color>", 6},
         "%20'si, %10/<color=red>30</color>'unu, %6'sıyla"},
        {LanguageType::tr,
         "{0}'(n)in, {1}'(n)in, {2}'(y)e, {3}'(s)i",
         {"Asura", "Sol", "Élise", 12000},
         "Asura'nın, Sol'un, Élise'ye, 12.000'i"},
        {LanguageType::ko, "'{0}'이(가) {1}과(와) {2}(으)로", {"룬", "게일", "솔"}, "'룬'이 게일과 솔로"},
        {LanguageType::en, "{0|rune}", {7}, "rune"},
        {LanguageType::en, "{1|a|b}", {7}, nullptr},
    };
    for (const auto& c : cases) {
        // Has to come before Fill, which gets the text and the values but no language.
        LocalizeUtils::SetLanguage(c.language);
        const auto shown = Wording::Fill(c.text, c.values);
        EXPECT_EQ(shown.has_value(), c.shown != nullptr) << c.text;
        if (shown && c.shown) {
            EXPECT_EQ(*shown, c.shown);
        }
    }
    LocalizeUtils::SetLanguage(LanguageType::en);
}

TEST(Texts, HaveTheColonOfTheirLanguage) {
    std::string shown;
    for (const LanguageType language : {LanguageType::de, LanguageType::fr, LanguageType::ja}) {
        LocalizeUtils::SetLanguage(language);
        // Without a value Named ends at the colon. The space before the second Gale merely parts
        // the two results, so German gives "Gale: 3 Gale: ". French has a no-break space before
        // the colon, Japanese a wide colon with no space after it.
        shown += Wording::Named("Gale", "3") + Wording::Named(" Gale") + " ";
    }
    EXPECT_EQ(ReplaceAll(shown, "\u00A0", "_"), "Gale: 3 Gale: Gale_: 3 Gale_: Gale：3 Gale： ");
    LocalizeUtils::SetLanguage(LanguageType::en);
}

TEST(Texts, HaveCapitalsInEveryAlphabet) {
    // ß grows into two letters, so the result can be longer than the input; Thai has no capitals
    // and stays as it is.
    EXPECT_EQ(StringUtils::ToUpper("Größe, idée, łup, битва, วัน 30"), "GRÖSSE, IDÉE, ŁUP, БИТВА, วัน 30");
    LocalizeUtils::SetLanguage(LanguageType::tr);
    // Turkish has two letters i, and the dot must survive: ı becomes I, i becomes İ. That's why
    // ToUpper depends on the language in force.
    EXPECT_EQ(StringUtils::ToUpper("ışık, iki"), "IŞIK, İKİ");
    LocalizeUtils::SetLanguage(LanguageType::en);
}

TEST(Texts, NameItemsAndRewards) {
    struct Case {
        GiftItem item;
        // Null where it's enough that there is a name, whatever it says.
        const char* name;
        // Null where the description isn't compared.
        const char* description;
    } cases[] = {
        {{0, 50, ItemType::Ruby}, "Rubies x50", "50 rubies"},
        {SkinItem(2, 1, ItemType::SkinHero, 1), "Daena: Warden of the North x1", nullptr},
        {{2, 1, ItemType::Hero}, "Daena x1", "Daena joins you"},
        {{4, 1, ItemType::UnlockTowerPurple}, nullptr, nullptr},
        {{9, 2, ItemType::UnlockTowerPurple}, " x2", nullptr},
        {{16, 2, ItemType::CustomItem}, nullptr, "2 x a rune with 5 stars of your choice, +5"},
        {{0, 1, ItemType::HeroLevel20}, " at level 20 x1", nullptr},
    };
    for (auto& c : cases) {
        std::string name = LocalizeUtils::GetItemName(c.item, true);
        if (c.name) {
            EXPECT_EQ(name, c.name);
        } else {
            // The count follows the name after a space, so a missing name shows as a space in
            // front, as in the expected " x2".
            EXPECT_NE(name.front(), ' ') << "no name";
        }
        if (c.description) {
            EXPECT_EQ(LocalizeUtils::GetDescription(c.item), c.description);
        }
    }
    // A list gives one line for each gift, with no line break after the last.
    EXPECT_EQ(LocalizeUtils::GetDescription({{0, 5, ItemType::Ruby}, {0, 2, ItemType::RuneKey}}),
              "- 5 rubies\n- 2 rune keys");
    // The stars are passed as 4 and told as 5.
    EXPECT_EQ(LocalizeUtils::GetDescription(GiftItem(3, 2, ItemType::Rune, 4)),
              "2 x " + LocalizeUtils::GetRuneName(3) + ", 5-star");
}
