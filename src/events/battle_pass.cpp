#include "events/battle_pass.h"

#include "battle/flow/chosen_battle.h"
#include "data/event_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_screen.h"
#include "framework/events/event_manager.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popups.h"
#include "framework/widgets/card_grid.h"
#include "framework/widgets/reward_item_ui.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"
#include "shop/views/choice_layout.h"

static BattlePassEventData& PassProgress() { return BaseUser::Instance().LastingEvents.battlePassEventData; }

static const FeatureRow<WorldMapStep> kFollowTournaments{
    {.moment = VisitMoment::Settled, .run = [](WorldMapScene&) { BattlePassService::Instance().Init(); }}};
static const FeatureRow<WorldMapBadge> kPassBadge{
    {.order = 12, .type = BadgeType::EventBattlePass, .count = BattlePassService::CanReceive}};

template <class... Args>
static void ListenOnce(Signal<Args...>& signal, BattlePassService* service,
                       void (BattlePassService::*method)(Args...)) {
    signal -= {service, method};
    signal += {service, method};
}

void BattlePassService::Init() {
    ListenOnce(EventManager::BattleStarted, this, &BattlePassService::HandleOnStartGame);
    ListenOnce(EventManager::BattleFinished, this, &BattlePassService::HandleFinishGame);
    BeginPassIfNew();
}

// Each battle's end drops all who listen to waves, and a replay does not pass the map of the world.
void BattlePassService::HandleOnStartGame() {
    isBestWave = false;
    ListenOnce(EventManager::NewWaveStarted, this, &BattlePassService::HandleWaveEvent);
}

void BattlePassService::HandleWaveEvent(int wave) {
    if (ChosenBattle::selectedMode != GameMode::TOURNAMENT || wave <= PassProgress().wave) return;
    PassProgress().wave = wave;
    isBestWave = true;
}

void BattlePassService::HandleFinishGame(bool) {
    if (isBestWave) PassProgress().QueueSave();
}

void BattlePassService::BeginPassIfNew() {
    if (TournamentService::HasSession() && !PassProgress().IsInitialized())
        PassProgress().ResetData(TournamentService::SessionOfGrandSeason());
}

bool BattlePassService::CanReceive() { return PassProgress().CanReceive(); }

void BattlePassService::UpdateBadge() {
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::EventBattlePass, CanReceive());
}

// ---- the page ----

REGISTER_COMPONENT(PassOfferUI);

void PassOfferUI::Describe(Type<PassOfferUI>& t) {
    t.Base<Component>();
    t.Field("buyButton", &PassOfferUI::buyButton);
    t.Field("extras", &PassOfferUI::extras);
}

void PassOfferUI::Show(const ShopItemData& product, bool isBought) {
    buyButton->SetActive(!isBought);
    extras->Object().SetActive(!isBought);
    if (isBought) return;
    buyButton->Object().GetInChildren<Label>()->SetText(IAPManager::Instance().GetPrice(product));
    std::string atOnce;
    for (const GiftItem& gift : product.GetGiftsConfig()) atOnce += PriceText(gift) + "  ";
    extras->SetText(atOnce + PriceText(BaseItem(0, product.GetVipPoint(), ItemType::Mileage)));
}

REGISTER_COMPONENT(PassStandingUI);

void PassStandingUI::Describe(Type<PassStandingUI>& t) {
    t.Base<Component>();
    t.Field("words", &PassStandingUI::words);
}

void PassStandingUI::Show(const std::string& step) {
    words->SetText(LocalizeUtils::GetFormattedText("event/pass_standing", {step}));
}

REGISTER_COMPONENT(PassRewardUI);

void PassRewardUI::Describe(Type<PassRewardUI>& t) {
    t.Base<Component>();
    t.Field("view", &PassRewardUI::view);
    t.Field("outlight", &PassRewardUI::outlight);
    t.Field("lockBgr", &PassRewardUI::lockBgr);
    t.Field("tickBgr", &PassRewardUI::tickBgr);
    t.Field("claimGo", &PassRewardUI::claimGo);
    t.Field("chooseGo", &PassRewardUI::chooseGo);
    t.Action("OnClickChoose", &PassRewardUI::OnClickChoose);
    t.Action("OnClickClaim", &PassRewardUI::OnClickClaim);
}

void PassRewardUI::SetData(const GiftItem& gift, State state, Action onClaim, const std::string& choiceKey) {
    claim = std::move(onClaim);
    const bool canChoose =
        !choiceKey.empty() && RewardUtils::IsPlayersChoice(gift) && state != State::Received;
    view->SetData(gift, {}, true, true, canChoose ? choiceKey : "");
    chooseGo->SetActive(canChoose);
    outlight->SetActive(state == State::Claimable);
    claimGo->SetActive(state == State::Claimable);
    lockBgr->SetActive(state == State::Locked);
    tickBgr->SetActive(state == State::Received);
}

void PassRewardUI::OnClickChoose() { view->ItemViewUi()->Get<ChoiceLayout>()->HandleOnClick(); }

void PassRewardUI::OnClickClaim() {
    const Action touched = claim;  // a claim fills this view anew
    touched();
}

REGISTER_COMPONENT(BattlePassItemUI);

void BattlePassItemUI::Describe(Type<BattlePassItemUI>& t) {
    t.Base<Component>();
    t.Field("freeItem", &BattlePassItemUI::freeItem);
    t.Field("premiumItems", &BattlePassItemUI::premiumItems);
    t.Field("reachedGo", &BattlePassItemUI::reachedGo);
    t.Field("imgFree", &BattlePassItemUI::imgFree);
    t.Field("imgPremium", &BattlePassItemUI::imgPremium);
    t.Field("captionLb", &BattlePassItemUI::captionLb);
}

void BattlePassItemUI::SetData(const BattlePassItemData& step, std::string caption, State free, State premium,
                               Action onClickFree, Action onClickPremium,
                               const std::vector<std::string>& choiceKeys) {
    freeItem->SetData(step.free.at(0), free, onClickFree);
    Fill<PassRewardUI>(*premiumItems, step.premium, [&](PassRewardUI& view, const GiftItem& gift, int place) {
        view.SetData(gift, premium, onClickPremium,
                     choiceKeys.empty() ? "" : choiceKeys[static_cast<size_t>(place)]);
    });
    reachedGo->SetActive(free != State::Locked);
    captionLb->SetText(std::move(caption));
}

void BattlePassItemUI::DimUnclaimable(State free, State premium) {
    imgFree->color.a = free == State::Claimable ? 1 : 0.5f;
    imgPremium->color.a = premium == State::Claimable ? 1 : 0.5f;
}

void BattlePassItemUI::ShowNext(ScrollView& scroll, int next, int count) {
    SceneObject& steps = *scroll.content;
    if (auto* cards = steps.Get<CardGrid>()) cards->Frame();  // it was measured before it was filled
    steps.Get<Grid>()->Arrange();
    const float step = steps.Size().x * steps.Scale().x / static_cast<float>(count);
    scroll.SetOffset({step * static_cast<float>(next - 1), 0});
}

class BattlePassController final : public EventContainer {
  public:
    Ref<Label> titleBattlePass;
    Ref<PassStandingUI> standing;
    Ref<PassOfferUI> offer;
    Ref<ScrollView> scrollRect;  // the first child of its content is the model of a step

    static void Describe(Type<BattlePassController>& t) {
        t.Base<Component>();
        t.Field("titleBattlePass", &BattlePassController::titleBattlePass);
        t.Field("standing", &BattlePassController::standing);
        t.Field("offer", &BattlePassController::offer);
        t.Field("scrollRect", &BattlePassController::scrollRect);
        t.Action("OnClickBuy", &BattlePassController::OnClickBuy);
    }

    void OnWake() override { LatePurchases::Follow(this, &BattlePassController::ShowAnew); }
    void OnDisable() override { canScroll = true; }

    void ShowPage(bool) override {
        titleBattlePass->SetText(LocalizeUtils::GetText("event/event_tab_name_1"));
        BattlePassService::BeginPassIfNew();
        standing->Show(Caption(PassProgress().wave));
        Fill<BattlePassItemUI>(*scrollRect->content, Steps(),
                               [&](BattlePassItemUI& view, const BattlePassItemData& step, int i) {
                                   view.Object().name = "step_" + std::to_string(i);
                                   view.SetData(step, Caption(step.wave), StateOf(step, false),
                                                StateOf(step, true),
                                                {this, "free", [this, i] { HandleOnClickFree(i); }},
                                                {this, "premium", [this, i] { HandleOnClickPremium(i); }});
                               });
        offer->Show(ShopItem(), PassProgress().IsPremium());
        if (std::exchange(canScroll, false)) ScrollToClaims();
    }

  private:
    using State = PassRewardUI::State;
    static std::string Caption(int wave) {
        return LocalizeUtils::GetFormattedText(LocalizeKey::wave_format, {wave});
    }
    static const std::vector<BattlePassItemData>& Steps() {
        return Settings<EventSettings>().battlePassItems;
    }
    static const ShopItemData& ShopItem() { return Settings<EventSettings>().premiumBundle; }
    static int& ClaimedWave(bool isPremium) {
        return isPremium ? PassProgress().wavePremium : PassProgress().waveFree;
    }

    static State StateOf(const BattlePassItemData& step, bool isPremium) {
        if (ClaimedWave(isPremium) >= step.wave) return State::Received;
        const bool isOpen = PassProgress().wave >= step.wave && (!isPremium || PassProgress().IsPremium());
        return isOpen ? State::Claimable : State::Locked;
    }
    static int CountClaimed(bool isPremium) {
        const auto isReceived = [&](const auto& step) { return StateOf(step, isPremium) == State::Received; };
        return static_cast<int>(std::ranges::count_if(Steps(), isReceived));
    }

    void ScrollToClaims() {
        const int next = PassProgress().IsPremium() ? std::min(CountClaimed(false), CountClaimed(true))
                                                    : CountClaimed(false);
        BattlePassItemUI::ShowNext(*scrollRect, next, static_cast<int>(std::ssize(Steps())));
    }

    void HandleOnClickFree(int index) { Claim(index, false); }
    void HandleOnClickPremium(int index) { Claim(index, true); }

    void Claim(int index, bool isPremium) {
        const BattlePassItemData& step = Steps().at(static_cast<size_t>(index));
        if (StateOf(step, isPremium) != State::Claimable) return;
        if (index != CountClaimed(isPremium))
            return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::need_get_first));
        ClaimedWave(isPremium) = step.wave;
        const std::vector<GiftItem> gifts = RewardUtils::RollGifts(isPremium ? step.premium : step.free);
        RewardUtils::GiveGifts(gifts, true, isPremium ? "battle_pass_premium" : "battle_pass");
        PassProgress().QueueSave();
        HudTextManager::Instance().ShowGifts(gifts);
        ShowAnew();
    }

    void OnClickBuy() {
        if (!PassProgress().IsPremium())
            ShopService::Buy(ShopItem(), {this, &BattlePassController::OnBought});
    }

    void OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
        if (!isBought) return;
        canScroll = true;  // to the first of them
        BaseUser::AskForBackup("[Battle pass] Auto save when unlock premium battle pass");
        Popups::ShowGiftPopup(gifts);
        ShowAnew();
    }

    void ShowAnew() {
        BattlePassService::UpdateBadge();
        if (IsActive()) ShowPage(true);
    }

    bool canScroll = true;  // the next filling shows where he stands
};
REGISTER_COMPONENT(BattlePassController);
