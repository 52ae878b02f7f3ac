// Gold for a fallen hero.
#include "battle/battlefield.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_state.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/ui/buy_back_hero.h"
#include "battle/ui/hero_button.h"

TEST(BuyBack, CostsByTheSecondAndMoreEachTime) {
    // A reference, so this switches the mode itself. It is on only while the battlefield is built
    // and goes back at once, since the second test must find no offer.
    bool& isOffered = BattleMode::Of(GameMode::CAMPAIGN).hasBuyBack;
    isOffered = true;
    Battlefield field({0});
    isOffered = false;
    GamePlay::BattleState& battle = GamePlay::BattleState::Instance();
    BaseHero& hero = *HeroSpawner::Instance()->HeroOnField(0);
    HeroButton& portrait = *hero.movementModule->btnHeroUI;
    BuyBackHeroItemUI& offer = *portrait.buyBackItemUI;
    EXPECT_FALSE(offer.activeGo->IsActive());

    for (int bought = 0; bought < 3; ++bought) {
        Battlefield::Kill(hero);
        field.Run(2.055f);
        // Read after the run, when the cooldown has already ticked. Each earlier purchase adds 50
        // per level: at level 2 the third round adds 2 * 2 * 50 = 200. The tolerance of 75 is
        // worth three quarters of a second.
        const float price =
            portrait.GetCooldownDeadRemain() * 100 + static_cast<float>(hero.level * bought * 50);
        EXPECT_TRUE(offer.activeGo->IsActive());
        EXPECT_NEAR(std::stof(offer.goldLb->text), price, 75);

        // With a price of 1234.5, 1234 gold is refused, while 1235 is enough and leaves 1, so the
        // fraction is not charged.
        battle.SetGold(static_cast<int>(price));
        offer.OnClickBtn();
        ASSERT_TRUE(hero.IsDead()) << "it takes more than the price";
        battle.SetGold(static_cast<int>(price) + 1);
        offer.OnClickBtn();
        ASSERT_FALSE(hero.IsDead());
        EXPECT_EQ(battle.Gold(), 1);
        EXPECT_FALSE(offer.activeGo->IsActive());

        battle.SetGold(5000);
        offer.OnClickBtn();
        EXPECT_EQ(battle.Gold(), 5000) << "the living cost nothing";
        field.Run(3);
    }
}

TEST(BuyBack, IsNotOfferedInTheCampaign) {
    Battlefield field({0});
    BaseHero& hero = *HeroSpawner::Instance()->HeroOnField(0);
    Battlefield::Kill(hero);
    field.Run(1);
    EXPECT_FALSE(hero.movementModule->btnHeroUI->buyBackItemUI->activeGo->IsActive());
}
