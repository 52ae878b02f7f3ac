/*
 * Opens the encyclopedia from the world map by scripted taps and reads its pages. The first test
 * grants UnlockEncyclopedia and goes through units and runes one by one; the second does without
 * the grant and compares a unit that is known with one that is not.
 */
#include "home/encyclopedia.h"

#include "data/base_data.h"
#include "data/records/runes.h"
#include "home/guide_runes.h"
#include "home/title_test.h"

namespace {

struct EncyclopediaTest : TitleTest {};

// Their keys are put together from numbers, which no check of names can follow.
TEST_F(EncyclopediaTest, EveryEntryHasItsWordsAndItsPicture) {
    Open("WorldMap");
    Do("grant UnlockEncyclopedia 0 1\ntap MoreButton\ntap BookButton\ntap EnemiesCard");
    auto& book = *world.FindComponent<EncyclopediaScene>();
    // A brace would be a placeholder left unfilled, an underscore a key shown instead of its
    // words.
    auto expectWords = [](std::initializer_list<Ref<Label>> labels) {
        for (const Ref<Label>& label : labels)
            EXPECT_TRUE(!label->text.empty() && label->text.find_first_of("{_") == std::string::npos &&
                        label->text != "???")
                << label->Object().name << ": " << label->text;
    };
    GuideContentUnit& units = *book.unitsContent;
    for (const std::string tab : {"enemies_tab", "towers_tab"}) {
        Do("tap " + tab);
        for (int i = 0; i < units.list->count(); ++i) {
            // Failures inside the lambda all report the same line, so the trace names the entry.
            SCOPED_TRACE(tab + " " + std::to_string(i));
            units.OnSelectUnit(i);
            expectWords({units._nameText, units._descriptionText});
            EXPECT_NE(units._iconImage->sprite, Sprite::Find("SpentsIcons/item_unknown"));
        }
    }
    Do("tap runes_tab");
    GuideContentRune& runes = *book.runesContent;
    for (const RuneItemData* rune : BaseData::Instance().GetTableRows<TableKind::RuneItem>())
        for (int star = 0; star <= BuildSettings::Instance().LimitMaxStarRune; ++star) {
            SCOPED_TRACE("rune " + std::to_string(rune->id) + " star " + std::to_string(star));
            // The star applies to the rune on show, so the rune is selected first.
            runes.OnSelect(rune, rune->id);
            runes.ChangeRuneStar(star);
            expectWords({runes._runeNameText, runes._bonusValueText});
        }
}

TEST_F(EncyclopediaTest, WhoeverStrikesAndShootsShowsBothUnlessNobodyHasMetHim) {
    Open("WorldMap");
    Do("tap MoreButton\ntap BookButton\ntap EnemiesCard\nexpect unit_name Goblin Archer\nexpect shot_sign");
    const GuideContentUnit& units = *world.FindComponent<EncyclopediaScene>()->unitsContent;
    // One line for each of his two attacks; shot_sign is expected along with them.
    EXPECT_EQ(units._atkText->text, "3 - 5\n4 - 6");
    Do("tap 250 320\nexpect attack_value ?\nexpect not shot_sign");
}

}  // namespace
