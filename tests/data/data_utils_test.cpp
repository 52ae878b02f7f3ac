/*
 * Checks the helpers between the tables and what a player is shown: prices in their local form,
 * whether an offer still has something to give, the texts of hero skills and items written in one
 * string. The question about offers is answered through the current PlayerView, so its test puts
 * in a player of its own. The test of the skills needs the real tables loaded and listens to the
 * log, since a fault in a text may show only there.
 */
#include "data/data_utils.h"

#include <gtest/gtest.h>

#include "data/data_storage.h"
#include "data/player_view.h"

TEST(DataUtils, PricesKeepTheirForm) {
    struct Case {
        const char* price;
        float multiplier;
        const char* changed;
    } cases[] = {{"$4.99", 2, "$8.99"},
                 {"¥499", 2, "¥998"},
                 {"4,99 €", 10, "40,99 €"},
                 {"₫1,299,000", 2, "₫2,598,000"},
                 {"Rp 999.000", 2, "Rp 1.998.000"},
                 {"1\u00a0299,00 kr", 3, "3\u00a0897,00 kr"},
                 {"3.50", 1.5f, "4.50"},
                 {"5", 1.5f, "8"},
                 {"free", 2, "free"}};
    for (auto& c : cases) EXPECT_EQ(DataUtils::ChangeNumberInPriceLocal(c.price, c.multiplier), c.changed);
}

TEST(DataUtils, NothingIsSoldTwice) {
    // Owns hero 2 and has chosen a gift for "pack_1" alone. The key is the product's id and the
    // place of the gift in the bundle.
    struct Player : BeginnerPlayer {
        bool HasHero(int heroId) const override { return heroId == 2; }
        std::optional<GiftItem> GetItemSelected(std::string_view key) const override {
            return key == "pack_1" ? std::optional(GiftItem(0, 1, ItemType::Rune)) : std::nullopt;
        }
    } player;
    PlayerView::SetCurrent(&player);
    SaleBundleItemData bundle;
    bundle.productID = "pack";
    bundle.gifts = {{2, 1, ItemType::Hero}};
    EXPECT_FALSE(DataUtils::IsBundleStillWanted(bundle));
    // The custom gift stands at place 1, for which a choice exists.
    bundle.gifts = {{3, 1, ItemType::Hero}, {4, 1, ItemType::CustomItem}};
    EXPECT_TRUE(DataUtils::IsBundleStillWanted(bundle, true));
    // Now the custom gift is at place 0, and nothing is chosen for "pack_0". That matters only
    // when the second argument asks for the choice to be made.
    std::swap(bundle.gifts[0], bundle.gifts[1]);
    EXPECT_FALSE(DataUtils::IsBundleStillWanted(bundle, true)) << "the first gift is still to be chosen";
    EXPECT_TRUE(DataUtils::IsBundleStillWanted(bundle));
    ShopItemData hero;  // no bundle: it gives what it is
    hero.type = ItemType::Hero;
    EXPECT_TRUE(DataUtils::IsBundleStillWanted(hero));
    hero.id = 2;
    EXPECT_FALSE(DataUtils::IsBundleStillWanted(hero));
    // The view points to a local player, so it must be cleared before he is gone.
    PlayerView::SetCurrent(nullptr);
}

TEST(DataUtils, EveryHeroSkillIsExplainedInFull) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    std::string faults;
    // Errors in the log are gathered, not tested one by one. The listener refers to the local
    // string and has to be removed before the test ends.
    Log::listener = [&faults](Log::Level level, std::string_view line) {
        if (level == Log::Level::Error) faults += std::string(line) + "\n";
    };
    for (int hero = 0; hero < 15; ++hero) {
        if (hero == ConfigStatics::HERO_ID_SKIP) continue;
        EXPECT_GT(DataUtils::GetCombatPowerHero(hero), 0) << hero;
        for (int skill = 0; skill < 4; ++skill) {
            auto texts = DataUtils::GetSkillTexts(hero, skill);
            EXPECT_FALSE(texts.title.empty()) << hero << "_" << skill;
            EXPECT_FALSE(texts.info.empty()) << hero << "_" << skill;
            // Traces of a value that was not filled in: two spaces around nothing, a space left
            // before a percent sign or a full stop, or an open brace.
            for (const char* gap : {"  ", " %", " .", "{"})
                EXPECT_EQ(texts.info.find(gap), std::string::npos)
                    << hero << "_" << skill << ": " << texts.info;
        }
    }
    Log::listener = nullptr;
    EXPECT_EQ(faults, "");
    EXPECT_EQ(DataUtils::GetEnergyPlay(GameMode::TOURNAMENT, DifficultyType::NORMAL), 1);
    EXPECT_GT(DataUtils::GetEnergyPlay(GameMode::CHALLENGE, DifficultyType::HELL), 0);
}

TEST(DataUtils, ItemsAreReadBetweenAnySeparators) {
    // Separators at the start or doubled are passed over, which leaves 3, 50 and 9 as id, quantity
    // and type. Fewer than three parts, or a part that is no number, give nothing.
    EXPECT_EQ(DataUtils::ParseSplitFromString("_3__50_9", '_').value().GetKeyCheckSame(),
              BaseItem(3, 50, ItemType::Topaz).GetKeyCheckSame());
    for (const char* text : {"3_50", "3_many_9", ""})
        EXPECT_FALSE(DataUtils::ParseSplitFromString(text, '_')) << text;
}
