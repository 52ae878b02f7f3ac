/*
 * Offers fallen heroes for gold and carries out the purchase. The controller hooks up the items
 * and refreshes them ten times a second until the battle is over; an item shows its hero's price
 * and whether the gold is enough. A touch goes back to the controller, which works out the price
 * anew, since the one on show may be older, then revives, takes the gold and raises the count that
 * enters the next price.
 */
#include "battle/ui/buy_back_hero.h"

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/base_hero.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/ui_manager.h"
#include "data/text/wording.h"
#include "engine/canvas/touch_delay.h"
#include "framework/sound/outcome_sound.h"

REGISTER_COMPONENT(BuyBackHeroItemUI);
REGISTER_COMPONENT(BuyBackHeroController);

// Without a portrait there is no waiting time, and 0 makes CheckCanBuyBack refuse him.
static float SecondsToRevive(const BaseHero& hero) {
    const HeroButton* portrait = hero.movementModule->btnHeroUI.Get();
    return portrait ? portrait->GetCooldownDeadRemain() : 0;
}

static float BuyBackPrice(const BaseHero& hero) {
    return GamePlayUtils::PriceOfBuyBack(hero.level, BuyBackHeroService::Instance().BuyBackNumber,
                                         SecondsToRevive(hero));
}

// Strictly more: 100 gold buys at 99.5 but not at 100.
static bool HasMoreGoldThan(float price) {
    return price < static_cast<float>(GamePlay::BattleState::Instance().Gold());
}

void BuyBackHeroItemUI::Describe(Type<BuyBackHeroItemUI>& t) {
    t.Base<Component>();
    t.Field("activeGo", &BuyBackHeroItemUI::activeGo);
    t.Field("blockGo", &BuyBackHeroItemUI::blockGo);
    t.Field("goldLb", &BuyBackHeroItemUI::goldLb);
    t.Action("OnClickBtn", &BuyBackHeroItemUI::OnClickBtn);
}

void BuyBackHeroItemUI::SetHero(BaseHero* value) { hero = value; }

void BuyBackHeroItemUI::OnClickBtn() { onClick(hero.Get()); }

bool BuyBackHeroItemUI::CheckCanBuyBack(float goldSpent) const {
    // An item without a hero looks at the gold alone.
    return (!hero || hero->IsDead()) && HasMoreGoldThan(goldSpent);
}

void BuyBackHeroItemUI::RefreshData(float deltaTime) {
    constexpr float kReadable = 0.5f;
    if (!hero) return;
    // Else a price that he cannot pay would begin as the 0 of the living.
    const bool hasJustFallen = hero->IsDead() && !activeGo->IsSelfActive();
    // Has to follow hasJustFallen, which compares his death with what was shown until now.
    activeGo->SetActive(hero->IsDead());
    // The finger was on its way to him, not to his price.
    if (hasJustFallen) TouchDelay::Begin(*activeGo, 0.5f);
    const float price = BuyBackPrice(*hero);
    const bool can = CheckCanBuyBack(price);
    blockGo->SetActive(!can);
    // The number is written when he falls, when it comes within reach, and otherwise about every
    // half second. The block above follows at each refresh, so it may change before the number
    // does.
    if (hasJustFallen || (can && !canBuyBackPrevious) || time >= kReadable) {
        time = 0;
        goldLb->SetText(Wording::Number(std::lrint(price)));
    } else {
        time += deltaTime;
    }
    canBuyBackPrevious = can;
}

void BuyBackHeroController::Describe(Type<BuyBackHeroController>& t) {
    t.Base<Component>();
    t.Field("buyBacksUI", &BuyBackHeroController::buyBacksUI);
}

void BuyBackHeroController::OnEnable() {
    // The count outlives the battle in its service, so the price would start high if it were not
    // set back here.
    BuyBackHeroService::Instance().ResetBuyBackNumber();
    const bool isOffered = BattleMode::Current().hasBuyBack;
    for (const Ref<BuyBackHeroItemUI>& item : buyBacksUI) {
        item->SetCallback({this, &BuyBackHeroController::HandleOnClick});
        item->Object().SetActive(isOffered);
    }
    if (isOffered) Start(RefreshUntilOver());
}

// Refreshes once before the first wait, so prices are right from the start. The end of the battle
// is noticed after a wait, at most one step late.
Routine BuyBackHeroController::RefreshUntilOver() {
    do {
        Refresh();
        co_await Seconds(TIME_UPDATE_REFRESH);
    } while (!BaseGameController::IsBattleOver());
}

void BuyBackHeroController::Refresh() {
    // Passes the step and not the measured time. The additional refresh after a purchase counts as
    // a full step too.
    for (const Ref<BuyBackHeroItemUI>& item : buyBacksUI) item->RefreshData(TIME_UPDATE_REFRESH);
}

void BuyBackHeroController::HandleOnClick(BaseHero* hero) {
    // Without a skill button nothing happens, not even the sound of a refusal.
    if (!hero || !hero->skillModule->btnSkillUI) return;
    const float price = BuyBackPrice(*hero);
    if (!CheckCanBuyBack(hero, SecondsToRevive(*hero), price)) {
        // Other reasons, such as a hero who is already up, give the sound without the message
        // about gold.
        if (!HasMoreGoldThan(price)) UIManager::Instance()->ShowNotEnoughGold();
        return OutcomeSound::Refused();
    }
    ReviveForGold(*hero, price);
    // Otherwise his price would stay on the portrait until the next step.
    UpdateBuyBackUI();
}

bool BuyBackHeroController::CheckCanBuyBack(const BaseHero* hero, float cooldownRemain, float goldBuyBack) {
    return hero && hero->IsDead() && hero->movementModule->btnHeroUI && cooldownRemain > 0 &&
           HasMoreGoldThan(goldBuyBack);
}

// Checks nothing itself, so CheckCanBuyBack has to come first. The price must be worked out before
// the call, since it depends on the time he still has to wait. Fractions are dropped: 99.5 takes
// 99.
void BuyBackHeroController::ReviveForGold(BaseHero& hero, float goldSpent) {
    hero.Revive();
    GamePlay::BattleState& data = GamePlay::BattleState::Instance();
    data.SetGold(data.Gold() - static_cast<int>(goldSpent));
    ++BuyBackHeroService::Instance().BuyBackNumber;
}
