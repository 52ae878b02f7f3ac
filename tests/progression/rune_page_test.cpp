/*
 * Tests the rune page from its sorted bag to the numbers a hero takes into battle. Most tests put
 * chosen runes into the shared record, work the page by script and then compare record, purse and
 * labels. Prices are checked as differences from the 1000 topaz and 100 rubies a test starts with.
 * The long test at the end makes random touches, derives the fair price of each from the runes
 * before and after it, and now and then reloads the user to see that he returns in a state he
 * really had.
 */
#include <fmt/format.h>

#include <set>

#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "engine/core/format.h"
#include "engine/core/random.h"
#include "framework/events/event_manager.h"
#include "home/title_test.h"
#include "progression/heroes/hero_info.h"
#include "progression/heroes/hero_scene.h"
#include "progression/runes/rune_bag.h"
#include "progression/runes/rune_page.h"
#include "progression/runes/rune_sell.h"

namespace {

struct RunePageTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        // The grant brings the purse to the round 1000 topaz that the tests below count from.
        Do("grant Topaz 0 800\ntap BtnMenuHero\nuntil HeroScene\nwait 0.5");
    }
    static RuneData& Runes() { return OwnedRunes::Record(); }
    static int Topaz() { return static_cast<int>(BaseUser::Instance().MoneyData.Topaz()); }
    static int Rubies() { return static_cast<int>(BaseUser::Instance().MoneyData.Ruby()); }
    // Kind, star and level; unique ids count from 0.
    static void Own(std::initializer_list<std::array<int, 3>> runes) {
        // Ids follow the order of the list in an empty record, so a test can name its runes by
        // their place in it.
        for (const auto& [kind, star, level] : runes) Runes().AddRune({kind, 1, star, level});
    }
    // Gives what hero 0 wears in the set now selected, as a set of ids, so slots play no part in a
    // comparison.
    static std::set<RuneId> Worn() {
        std::set<RuneId> worn;
        for (const RuneItem* rune : Runes().GetHeroRunes(0)) worn.insert(rune->uId);
        return worn;
    }
    // Puts the rune on hero 2 in set 1 and then returns to set 0. The page thus shows a set in
    // which the rune looks free although another set uses it.
    static void WearInSecondSet(RuneId rune) {
        Runes().SetSetsIndex(1);
        Runes().EquipRune(rune, 2, 0);
        Runes().SetSetsIndex(0);
    }
};

TEST_F(RunePageTest, TheBagIsSortedByStarKindAndLevelAndEndsWithAnOffer) {
    Do("tap runes_tab\nexpect bag_empty\nexpect not MoreRunes\nback");
    Own({{1, 0, 9}, {1, 2, 0}, {3, 0, 0}, {1, 0, 12}});
    Do("tap runes_tab\nexpect MoreRunes\nexpect bag_count 4/60\nexpect BagRune1/new\n"
       "tap BagRune1\nexpect BagRune1/chosen\nexpect not BagRune1/new\nexpect rune_gives Health +6");
    // BagRune numbers are places in this list, not ids. Higher stars come first, then higher
    // kinds, then higher levels: rune 1 has star 2, rune 2 kind 3, and rune 3 beats rune 0 by
    // level 12 to 9. The tapped BagRune1 is therefore rune 2, which is at place 2 once the list is
    // reversed. The reference lets the second check see the new order.
    const auto& listed = world.FindComponent<RuneBag>()->ListData();
    EXPECT_EQ(listed, (std::vector<RuneId>{1, 2, 3, 0}));
    Do("tap ReverseButton\nexpect BagRune2/chosen\ntap HeroItem0\nexpect rune_idle\nexpect not "
       "BagRune2/chosen");
    EXPECT_EQ(listed, (std::vector<RuneId>{0, 3, 2, 1}));
}

TEST_F(RunePageTest, TheBackKeyLeavesAPanelBeforeThePage) {
    Own({{0, 1, 0}});
    // Each pair holds what to open and what must show after one step back. The first opens nothing
    // beyond the rune's own menu, so back leads straight to the idle page.
    const char* const panels[][2] = {
        {"", "rune_idle"}, {"tap FuseButton", "rune_menu"}, {"tap EnhanceButton", "rune_menu"}};
    for (const auto& [open, behind] : panels)
        Do(std::string("tap runes_tab\ntap BagRune0\n") + open + "\nback\nexpect " + behind);
    Do("back\nexpect rune_idle\ntap SellRunesButton\nback\nexpect rune_idle\nback\nexpect not runes_page\n"
       "expect HeroScene");
}

TEST_F(RunePageTest, APriceIsNamedToWhoCannotPayItAndAnEmptyBagSaysThatItIs) {
    for (const char* button : {"AutoEquipButton", "SellRunesButton"})
        Do(std::string("tap runes_tab\ntap ") + button +
           "\nexpect NotifyPopupScene\nuntil not NotifyPopupScene");
    // This leaves 10 of the 100 rubies. A grey button must still take the tap and lead to the
    // question, so that the player learns what he lacks.
    Do("expect rune_idle\ngrant Ruby 0 -90\nwait 0.1");
    EXPECT_TRUE(world.Find("ExpandBagButton")->FindByName("face")->Get<Image>()->isGrey);
    for (const char* dear : {"RuneSet2/unlock", "ExpandBagButton"})
        Do(std::string("tap ") + dear +
           "\nwait 1.2\ntap RequireBuyItemScene/yes\nuntil RequirePopupScene\nwait 0.5\ntap "
           "RequirePopupScene/no\nwait 0.5");
    EXPECT_EQ(Rubies(), 10);
    EXPECT_FALSE(Runes().CheckUnlockRuneSet(2));
    EXPECT_EQ(Runes().BagSize(), 60);
}

TEST_F(RunePageTest, AutoEquipFillsFreeSlotsAndOnlyThenBettersWhatIsWorn) {
    Own({{0, 2, 0},
         {0, 2, 3},
         {1, 2, 3},
         {2, 2, 5},
         {9, 5, 0},
         {3, 3, 9},
         {4, 3, 8},
         {5, 3, 0},
         {1, 2, 4},
         {0, 0, 9}});
    // Runes 0 to 3 go into the slots of the same number on hero 0, which leaves two slots free.
    for (int slot = 0; slot < 4; ++slot) Runes().EquipRune(slot, 0, slot);
    WearInSecondSet(4);
    Do("tap runes_tab\ntap AutoEquipButton");
    // Only the two free slots are filled, although rune 0 is weaker than the newcomers. Rune 4 has
    // the most stars but serves in the second set, so it is passed over. Runes 5, 6 and 7 share
    // star 3, and the two of higher kind go in.
    EXPECT_EQ(Worn(), (std::set<RuneId>{0, 1, 2, 3, 6, 7}));
    Do("tap AutoEquipButton");
    // With no slot free, rune 5 takes the place of rune 0 with its higher star, and rune 8 that of
    // rune 2, which is the same kind one level lower. Neither exchange costs topaz.
    EXPECT_EQ(Worn(), (std::set<RuneId>{5, 1, 8, 3, 6, 7}));
    EXPECT_EQ(Topaz(), 1000);

    const RuneItem grown(0, 1, 2, 20), fresh(0, 1, 3, 0);  // the fourth star gives less than twenty levels
    EXPECT_TRUE(RuneBag::IsBetterThan(grown, fresh));
    EXPECT_FALSE(RuneBag::IsBetterThan(fresh, grown));
}

TEST_F(RunePageTest, AFullBagIsToldBeforeAnythingIsPaidOrMoved) {
    // Six of the 66 are put on by AutoEquipButton and do not count towards the bag, which leaves
    // it exactly full at 60.
    for (int i = 0; i < 66; ++i) Own({{0, 1, 0}});
    Do("tap runes_tab\ntap AutoEquipButton\nexpect bag_count 60/60");
    const auto worn = Worn();
    Do("tap BagRune0\ntap EquipButton\ntap ReplaceSlot2\ntap FullRuneBagScene/sell\n"
       "expect SellNowButton\ntap CloseSellButton\n"
       "tap RuneSlot2\ntap UnequipButton\nexpect FullRuneBagScene\ntap FullRuneBagScene/expand");
    // Both the swap and the taking off were refused, so no topaz is gone. The 50 rubies paid for
    // the larger bag alone.
    EXPECT_EQ(Worn(), worn);
    EXPECT_EQ(Topaz(), 1000);
    EXPECT_EQ(Rubies(), 50);
    Do("tap BagRune0\ntap EquipButton\ntap ReplaceSlot2\ntap RuneSlot2\ntap UnequipButton\nexpect bag_count "
       "61/70");
    // The swap leaves 60 in the bag and taking the rune off makes it 61. Together they cost 10
    // topaz.
    EXPECT_EQ(Topaz(), 990);
}

TEST_F(RunePageTest, FusingKeepsTheChosenRuneAndTakesTheLowestUnwornOnes) {
    Own({{0, 1, 9}, {0, 1, 0}, {0, 1, 5}, {0, 1, 2}, {0, 1, 1}});
    WearInSecondSet(1);
    Do("tap runes_tab\ntap BagRune0\ntap FuseButton\ntap FuseNowButton\nexpect sound rune_fuse");
    // Leaving in the middle of it must not leave the screen covered.
    for (int step = 0; step < 3; ++step) world.FindComponent<HeroScene>()->OnClickExit();
    Do("tap runes_tab\ntap BagRune0\nexpect rune_name Power +0\ntap FuseButton\n"
       "tap FuseNowButton\nexpect NotifyPopupScene");
    // Rune 1 has the lowest level but is worn in the second set, so runes 4 and 3, at levels 1 and
    // 2, are used up. Rune 0 gains a star and starts again at level 0. The second attempt finds no
    // partners and costs nothing, so 25 topaz is the price of one fusion.
    EXPECT_EQ(Runes().GetRune(0)->star, 2);
    EXPECT_EQ(Runes().GetNumberRunes(), 3);
    EXPECT_TRUE(Runes().GetRune(1));
    EXPECT_TRUE(Runes().GetRune(2));
    EXPECT_EQ(Topaz(), 975);
}

TEST_F(RunePageTest, RepeatedEnhancingEndsWithTheMoneyOrThePanelAndCountsOnlyRealTries) {
    Own({{0, 0, 0}});
    int tries = 0;
    const Action count{nullptr, "count", [&] { ++tries; }};
    EventManager::RuneEnhanceTried += count;
    Do("tap runes_tab\ntap BagRune0\ntap EnhanceButton\ntap EnhanceAllButton\nwait 1.6\n"
       "tap CloseEnhanceButton\nwait 4\nexpect rune_name Power +2");
    // The first two tries cost 4 and 5. Closing the panel must end the series, or the wait of 4
    // would have bought more.
    EXPECT_EQ(Topaz(), 1000 - 4 - 5);
    Do("grant Topaz 0 -983\ntap EnhanceButton\ntap EnhanceAllButton\nwait 5\nexpect not StopEnhanceButton");
    EventManager::RuneEnhanceTried -= count;
    // From 991 topaz the grant leaves 8. The third try takes 6, and the remaining 2 do not pay for
    // a fourth, which must not be counted.
    EXPECT_EQ(tries, 3);
    EXPECT_EQ(Topaz(), 2);
}

TEST_F(RunePageTest, ASaleAsksBeforeItTakesAWornOrAPreciousRune) {
    Own({{0, 4, 3}, {1, 1, 0}, {2, 0, 2}});
    WearInSecondSet(1);
    // AutoSelectButton takes only the plain rune 2, worth 7. With that taken back, rune 0 brings
    // 83, and rune 1 adds 10 only after a yes, because it is worn in the second set. Refusing the
    // last question must leave all three runes in place.
    Do("tap runes_tab\ntap SellRunesButton\ntap AutoSelectButton\nexpect sell_total 7\n"
       "tap SellSlot0\ntap BagRune0\nexpect sell_total 83\ntap BagRune1\ntap RequirePopupScene/no\nexpect "
       "sell_total 83\n"
       "tap BagRune1\ntap RequirePopupScene/yes\nexpect sell_total 93\ntap SellNowButton\ntap "
       "RequirePopupScene/no");
    EXPECT_EQ(Runes().GetNumberRunes(), 3);
    Do("tap SellNowButton\ntap RequirePopupScene/yes\nexpect sell_total 0\nexpect bag_count 1/60\n"
       "tap SellNowButton\nuntil NotifyPopupScene\nuntil not NotifyPopupScene\n"
       "tap BagRune0\ntap SellNowButton\nexpect rune_idle\nexpect bag_empty");
    // The sale of 93 and the later one of 7 bring 1000 to 1100. The last rune is plain and unworn,
    // so it goes without a question.
    EXPECT_EQ(Topaz(), 1100);
}

TEST_F(RunePageTest, ASetIsBoughtOnceAndALockedHeroWearsNothing) {
    Own({{0, 0, 0}});
    Do("grant Ruby 0 200\ntap runes_tab\ntap RuneSet2/unlock\ntap RequireBuyItemScene/yes\ntap RuneSet2\n"
       "tap HeroItem3\ntap AutoEquipButton\ntap BagRune0\ntap EquipButton\nexpect NotifyPopupScene");
    // Of 300 rubies the set took 250. Tapping RuneSet2 afterwards only selects it.
    EXPECT_EQ(Rubies(), 50);
    EXPECT_EQ(Runes().SetsIndex(), 2);
    EXPECT_TRUE(Runes().GetRuneEquipAllSet().empty());
}

TEST_F(RunePageTest, WhatHeCannotPayIsGreyAlsoAfterHeHasTried) {
    Own({{3, 0, 0}});
    BaseUser::Instance().MoneyData.SetTopaz(0);
    Do("tap runes_tab\ntap BagRune0\ntap EnhanceButton\ntap EnhanceOnceButton\nuntil RequirePopupScene\n"
       "wait 0.5\ntap RequirePopupScene/no\nwait 0.5");
    // The page is drawn again after the refused try, and the buttons must not come back in their
    // payable look.
    for (const char* button : {"EnhanceOnceButton", "EnhanceAllButton"})
        EXPECT_TRUE(world.Find(button)->FindByName("face")->Get<Image>()->isGrey) << button;
}

TEST_F(RunePageTest, TheNoticeOfAChangeCountsFromWhatAWornRuneHasBecome) {
    Own({{3, 0, 0}});
    Do("tap runes_tab\ntap AutoEquipButton\ntap RuneSlot0\ntap EnhanceButton\ntap EnhanceOnceButton\n"
       "tap CloseEnhanceButton\ntap UnequipButton");
    std::string shown;
    world.Root().ForEach<Label>([&](Label& label) { shown += label.Text(); });
    // The rune gives 6 health at level 0 and 6.18 after one level. Taking it off must announce the
    // loss of the grown value, not of the 6 it began with.
    EXPECT_NE(shown.find("Health -6.18"), std::string::npos);
}

TEST_F(RunePageTest, TheSharesOfTheGodsRunesGrowInPerCent) {
    Own({{13, 0, 0}, {11, 0, 0}});
    // Kind 13 sorts before kind 11, so it is BagRune0. Both values fit the same growth of 3 per
    // cent a level: 1 to 1.03 and 4 to 4.12.
    Do("tap runes_tab\ntap BagRune0\ntap EnhanceButton\nexpect stat_next Burst 1.03%\n"
       "tap BagRune1\ntap EnhanceButton\nexpect stat_next Lightning 4.12%");
}

// The battle's panel tells only some of them, and some in words.
TEST_F(RunePageTest, AllNumbersOfThePageAreThoseOfTheNextBattle) {
    // Each outfit has six runes, one for each slot, so AutoEquipButton puts on everything owned.
    const std::array<int, 6> outfits[] = {{0, 1, 2, 3, 5, 6}, {4, 4, 4, 4, 7, 8}, {9, 9, 9, 8, 8, 8}};
    for (const auto& kinds : outfits) {
        Runes().ClearAllRune();
        for (int kind : kinds) Own({{kind, 4, 7}});
        Do("tap runes_tab\ntap AutoEquipButton");
        const SceneObject& facts = *world.FindComponent<RunePanels>()->heroDetails->list;
        // The texts are copied now, because the page is left for the battle before they are
        // compared.
        std::vector<std::string> promised;
        for (int i = 0; i < facts.ChildCount(); ++i)
            if (facts.Child(i).IsActive()) promised.push_back(facts.Child(i).GetInChildren<Label>()->Text());

        Do("back\nback\nuntil WorldMap\nbattle 3\nuntil HeroButton0 20\nwait 4");
        const BaseHero& hero = *HeroSpawner::Instance()->HeroOnField(0);
        auto one = [](float value) { return *TryFormat("{0:0.##}", {value}); };
        // The order must be that of the active rows on the page, since the two lists are matched
        // by index. Some values are turned into the page's terms: an attack time of 0.8 becomes
        // 1.25 attacks, a chance of 0.05 becomes 5, and a cooldown cut gets its minus sign only
        // when there is one.
        const std::string had[] = {
            *TryFormat("{0:0.#}", {hero.maxHealth}),
            one(hero.minDamage) + " - " + one(hero.maxDamage),
            one(hero.minRangedDamage) + " - " + one(hero.maxRangedDamage),
            one(hero.armor),
            one(hero.resistance),
            one(1 / hero.attackTime),
            one(hero.attackRange),
            one(hero.critChance * 100),
            one(hero.critDamage * 100),
            one(hero.regenRate),
            one(hero.lifeSteal * 100),
            one(hero.maxMoveSpeed),
            one(hero.timeRevive),
            (hero.MaxCooldownReducePercent > 0 ? "-" : "") + one(hero.MaxCooldownReducePercent * 100)};
        // This must be an ASSERT, because the loop below uses the same index for both lists.
        ASSERT_EQ(promised.size(), std::size(had));
        // Only the beginning is compared, since a row may go on after its number, for example with
        // a unit.
        for (size_t i = 0; i < promised.size(); ++i) EXPECT_EQ(promised[i].substr(0, had[i].size()), had[i]);
        Do("back\ntap PausePopupScene/quit\ntap RequirePopupScene/yes\nuntil WorldMap 20\n"
           "tap BtnMenuHero\nuntil HeroScene\nwait 0.5");
    }
}

// Touches whatever can be touched, and works out from the runes alone what each touch should have cost.
struct LongRunePageTest : RunePageTest {
    // Building a State takes a copy of the runes and both purses at that moment, so it can be
    // compared with the live record after a touch.
    struct State {
        RuneData runes = Runes();
        int topaz = Topaz(), rubies = Rubies();
    };
    // Writes the whole state as one line, so that two states are equal when their texts are. The
    // map orders the runes by id, which keeps their order in storage out of it. On the way it
    // checks that ids are unique, that each worn rune still exists, and that heroes 0 and 2 share
    // none in the current set.
    static std::string Summary() {
        std::string text =
            fmt::format("{} {} {} {}:", Topaz(), Rubies(), Runes().BagSize(), Runes().SetsIndex());
        std::map<RuneId, std::string> runes;
        for (const RuneItem& rune : Runes().GetAllRunes())
            runes[rune.uId] = fmt::format("{}/{}", rune.GetKeyCheckSame(), rune.enhanceRatioBonus);
        EXPECT_EQ(std::ssize(runes), Runes().GetNumberRunes());
        for (const auto& [id, rune] : runes) text += fmt::format(" {}={}", id, rune);
        for (const auto& worn : Runes().GetRuneEquipAllSet()) {
            EXPECT_TRUE(runes.contains(worn.uId));
            text += fmt::format(" {}@{}", worn.uId, worn.slotIndex);
        }
        std::set<RuneId> wornNow;
        for (int hero : {0, 2})
            for (const RuneItem* rune : Runes().GetHeroRunes(hero))
                EXPECT_TRUE(wornNow.insert(rune->uId).second);
        return text;
    }
    // The script asks for the opposite, so a failure text means that the thing is there. Asking
    // through RunText keeps a plain no from failing the test.
    bool Shows(const std::string& name) { return !play.RunText("look", "expect not " + name).empty(); }

    // Starts from the purses before the touch, walks over the runes owned then, and adds or takes
    // what each change is worth. The result must equal the live purses, so a price charged twice
    // or not at all shows up.
    void ExpectFairPrices(const State& before, const std::string& touched,
                          const std::vector<RuneId>& onCounter) {
        int topaz = before.topaz, rubies = before.rubies, lost = 0, fused = 0;
        for (const RuneItem& old : before.runes.GetAllRunes()) {
            const RuneItemData& kind = *RuneRowOf(old.id);
            const RuneItem* now = Runes().GetRune(old.uId);
            if (!now) {
                EXPECT_FALSE(before.runes.IsWornInAnySet(old.uId));
                // A vanished rune was either sold from the counter or used up in a fusion. The
                // second kind is only counted here and matched with the fusions at the end.
                if (std::count(onCounter.begin(), onCounter.end(), old.uId))
                    topaz += kind.GetSellReward(old.star, old.level)->quantity;
                else
                    ++lost;
            } else if (now->star != old.star) {
                // The star has to be looked at before the level, because a fusion also resets the
                // level and would otherwise be priced as an enhancement.
                ++fused;
                topaz -= kind.PriceToCompose(old.star + 1)->quantity;
            } else if (now->level != old.level || now->enhanceRatioBonus != old.enhanceRatioBonus) {
                // A try that fails leaves the level alone but changes the bonus, and it costs the
                // same as one that succeeds.
                topaz -= kind.PriceToEnhance(old.star, old.level + 1)[1].quantity;
            } else if (touched == "UnequipButton" && before.runes.IsWornInCurrentSet(old.uId) &&
                       !Runes().IsWornInCurrentSet(old.uId)) {
                // Only UnequipButton is expected to cost something. A rune that leaves its slot by
                // a swap or by UnequipAllButton is reckoned as free.
                topaz -= kind.PriceToTakeOff(old.star)->quantity;
            }
        }
        const auto& row = *BaseData::Instance().GetTableRow<TableKind::RuneSummon>(0);
        if (Runes().BagSize() != before.runes.BagSize())
            rubies -= row.PriceOfLargerBag(before.runes.BagSize())->quantity;
        // Sets are numbered from 0 and the fields from 1, so set 2 goes with itemUnlockSet3.
        for (int set = 2; const auto& price : {row.itemUnlockSet3, row.itemUnlockSet4, row.itemUnlockSet5}) {
            if (Runes().CheckUnlockRuneSet(set) != before.runes.CheckUnlockRuneSet(set))
                rubies -= price->quantity;
            ++set;
        }
        // Each fusion uses up two runes besides the one it keeps, so any other number means that a
        // rune was lost.
        EXPECT_EQ(lost, 2 * fused);
        EXPECT_LE(Runes().GetNumberRunes(), before.runes.GetNumberRunes());
        EXPECT_EQ(Topaz(), topaz);
        EXPECT_EQ(Rubies(), rubies);
    }
};

TEST_F(LongRunePageTest, TenThousandTouchesWithKillsLoseNoRuneAndTakeEachPriceOnce) {
    const auto controls = Words(
        "BagRune0 BagRune3 BagRune7 BagRune12 RuneSlot0 RuneSlot2 RuneSlot5 ReplaceSlot1 ReplaceSlot4 "
        "HeroItem0 "
        "HeroItem2 RuneSet0 RuneSet1 RuneSet2 RuneSet4 RuneSet2/unlock RuneSet4/unlock AutoEquipButton "
        "ReverseButton ExpandBagButton SellRunesButton");
    const auto panels = Words(
        "EquipButton UnequipButton UnequipAllButton FuseButton EnhanceButton SellButton FuseNowButton "
        "EnhanceOnceButton AutoSelectButton SellNowButton SellSlot0 CloseSellButton CloseFuseButton");
    const auto answers =
        Words("RequirePopupScene/yes RequirePopupScene/no RequireBuyItemScene/yes RequireBuyItemScene/no");
    Random dice(5);
    Do("grant Topaz 0 900000\ngrant Ruby 0 90000\ntap runes_tab\nwait 1");
    // Holds every state since the last reload. What was saved may lag behind the latest touch, but
    // it must be one of these.
    std::set<std::string> sinceKill{Summary()};
    std::map<std::string, int> counts;
    // Only touches that went through count as done, while misses counts the failed picks in a row
    // and starts again after a success. HasFailure ends the loop at the first broken check, since
    // an EXPECT alone would let it run on.
    for (int done = 0, misses = 0; done < 10000 && !HasFailure();) {
        ASSERT_LT(++misses, 5000) << "nothing can be touched after touch " << done;
        if (Shows("NotifyPopupScene")) Do("until not NotifyPopupScene");
        const bool isAsked = Shows("RequirePopupScene") || Shows("RequireBuyItemScene");
        // An open question allows only its answers. Otherwise seven picks in eight go to the
        // panels, whose buttons can be touched only after others have opened them. The upper bound
        // of Whole is exclusive, as its use as an index needs.
        const auto& from = isAsked ? answers : dice.Whole(0, 8) ? panels : controls;
        const std::string touched(from[static_cast<size_t>(dice.Whole(0, static_cast<int>(from.size())))]);
        if (!Shows(touched)) continue;
        SCOPED_TRACE(fmt::format("touch {} on {}", done, touched));
        // State and counter must be read before the tap, because a sale removes the runes and
        // empties the counter.
        const State before;
        const auto onCounter = Shows("sell_panel")
                                   ? world.FindComponent<RuneSellRunesContent>()->GetRunesSelect()
                                   : std::vector<RuneId>();
        const std::string failure = play.RunText("touch", "tap " + touched);
        // A tap that cannot be made is an ordinary miss, but an error in the log ends the test.
        ASSERT_EQ(failure.find("the log says"), std::string::npos) << failure;
        if (!failure.empty()) continue;  // grey, or covered
        ++done, ++counts[touched], misses = 0;
        ExpectFairPrices(before, touched, onCounter);
        sinceKill.insert(Summary());
        if (Shows("RequirePopupScene") || Shows("RequireBuyItemScene")) continue;
        // About one touch in fifty is followed by a sudden end of the game. Saves still waiting
        // are dropped, the user is forgotten and then loaded again from what was stored.
        if (dice.Whole(0, 50) == 0) {
            AutoSaveData::Instance().ForgetWaiting();
            BaseUser::Forget();
            BaseUser::Instance().LoadData();
            ASSERT_TRUE(sinceKill.contains(Summary())) << "the player came back as he never was";
            // From here on only the loaded state counts. Falling back to an older one at the next
            // reload would be a loss.
            sinceKill = {Summary()};
            ++counts["kills"];
            // The scene still shows the forgotten user, so it has to be drawn again from the new
            // one.
            world.FindComponent<HeroScene>()->UpdateUI();
        }
        if (touched == "FuseNowButton" || touched == "RequirePopupScene/yes") Do("wait 1.2");
        // Sales and fusions would soon empty the bag, so it is kept at 20 free runes or more. Two
        // kinds and two stars make equal runes likely, which fusing needs. This comes after the
        // price check, which allows no growth in number, and each grant is noted as a state of its
        // own because a reload may return to it.
        while (Runes().RunesInNoSet().size() < 20) {
            Do(fmt::format("grant Rune {} 1 {} 0", dice.Whole(0, 2) * 10, dice.Whole(0, 2) * 4));
            sinceKill.insert(Summary());
            world.FindComponent<HeroScene>()->UpdateUI();
        }
    }
    for (const auto& [what, count] : counts) std::cout << what << ' ' << count << ", ";
    // A run that hardly reached a button would prove little about it. Reading through the index
    // gives 0 for a button that was never touched, and that fails too.
    for (std::string_view name : panels) EXPECT_GT(counts[std::string(name)], 10) << name;
}

}  // namespace
