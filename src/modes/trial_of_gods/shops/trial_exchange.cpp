// The exchange of the trial of gods: on its first page the trial's coins buy things and runes, on its second
// stand the bundles.
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/records/trial_of_gods.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/tab_bar.h"
#include "modes/shared/exchange.h"
#include "modes/trial_of_gods/shops/bundles.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "shop/screen/shop_item.h"

// What the shared exchange has to know of this mode's coins. The count of videos is reached
// through functions, so the player's record is looked up at each call and not while this constant
// is being built.
static const ModeCoins kZirozoCoins{
    .type = ItemType::ZirozoCoin,
    .source = AnalyticsConstants::trial_of_god_exchange,
    .videoSource = AnalyticsConstants::trial_of_god_exchange_ads,
    .placement = AdsPlacementType::ToGExchange,
    .videosToday = [] { return BaseUser::Instance().TrialOfGodsUserData.NumCountWatchVideo(); },
    .countVideo = [] { BaseUser::Instance().TrialOfGodsUserData.AddWatchedVideo(); },
    .changed = TrialSeason::PostTrialBadges};

// A row with a rune star below 1 is a plain item, known by its type alone with the id 0. A rune
// takes its id from the first entry of ItemsData, which must exist, since at throws on an empty
// list.
static GiftItem GoodsOf(const TrialOfGodExchangeItemData& row) {
    if (row.runeStar < 1) return {0, row.quantity, row.type};
    return {row.ItemsData.at(0).id, row.quantity, ItemType::Rune, row.runeStar};
}

// Runes are named by their id and other goods by their type, as their id is 0.
static std::string NameOfGoods(const GiftItem& goods) {
    return goods.type == ItemType::Rune ? LocalizeUtils::GetRuneName(goods.id)
                                        : LocalizeUtils::GetItemName({0, 0, goods.type});
}

// Handed to the popup as the function that delivers the goods. Runes are given one by one: a
// quantity of 3 becomes three gifts of 1, each with the same id and star. Other goods stay one
// gift with its full quantity.
static void HandGoods(const GiftItem& goods) {
    std::vector<GiftItem> gifts{goods};
    if (goods.type == ItemType::Rune)
        gifts.assign(static_cast<size_t>(goods.quantity), {goods.id, 1, goods.type, goods.star});
    RewardUtils::GiveGifts(gifts, true, kZirozoCoins.source);
    HudTextManager::Instance().ShowGifts(gifts);
}

// A card that shows its row and reports a tap. It does not look at the coins:
// TrialOfGodExchangeContent hears the event, checks the balance and opens the popup.
class TrialOfGodItemExchange final : public BaseItemExchange {
  public:
    static void Describe(Type<TrialOfGodItemExchange>& t) { t.Base<BaseItemExchange>(); }

    void SetData(const TrialOfGodExchangeItemData& row) {
        // Only the pointer is kept, and it is also what the event carries, so the row must outlive
        // the card.
        _data = &row;
        Show(GoodsOf(row), NameOfGoods(GoodsOf(row)));
        ShowPrice({0, row.priceItem, kZirozoCoins.type});
    }
    void OnClickBtnExchangeItem() override { PostEvent(this, EventID::ToGExchangeItem, _data); }

  private:
    const TrialOfGodExchangeItemData* _data = nullptr;
};
REGISTER_COMPONENT(TrialOfGodItemExchange);

class TrialOfGodExchangeContent final : public Component {
  public:
    Ref<ExchangeCards> content;
    Ref<TrialOfGodPopupExchange> popupExchange;

    static void Describe(Type<TrialOfGodExchangeContent>& t) {
        t.Base<Component>();
        t.Field("content", &TrialOfGodExchangeContent::content);
        t.Field("popupExchange", &TrialOfGodExchangeContent::popupExchange);
    }

    // The page listens only while it is enabled. OnDisable has to name the same event and method,
    // so that what was added here is what is removed.
    void OnEnable() override {
        EventDispatcher::Instance().RegisterListener(EventID::ToGExchangeItem,
                                                     {this, &TrialOfGodExchangeContent::HandleExchangeItem});
    }
    void OnDisable() override {
        EventDispatcher::Instance().RemoveListener(EventID::ToGExchangeItem,
                                                   {this, &TrialOfGodExchangeContent::HandleExchangeItem});
    }

    void ShowUi() {
        // The cards are made on the first visit only.
        if (content->Object().ChildCount() > 0) return;
        content->Create<TrialOfGodItemExchange>(
            kZirozoCoins, BaseData::Instance().GetTableRows<TableKind::TrialOfGodExchange>());
    }

  private:
    void HandleExchangeItem(Referable*, const Data& told) {
        // The type must match what the card posts, including the const; anything else is ignored.
        if (!told.Is<const TrialOfGodExchangeItemData*>()) return;
        const auto* row = told.Get<const TrialOfGodExchangeItemData*>();
        // Asks for the price of a single purchase, and the popup opens only if that is granted.
        if (kZirozoCoins.RequireCoins(row->priceItem)) SetDataExchange(*row);
    }

    void SetDataExchange(const TrialOfGodExchangeItemData& row) {
        const GiftItem unit = GoodsOf(row);
        // The most he can afford: 250 coins at a price of 60 allow 4. A price of 0 or less gives
        // 0, which also keeps the division from meeting a zero.
        const int most = row.priceItem > 0 ? kZirozoCoins.Balance() / row.priceItem : 0;
        popupExchange->Show(kZirozoCoins, unit, NameOfGoods(unit), row.priceItem, most, HandGoods);
    }
};
REGISTER_COMPONENT(TrialOfGodExchangeContent);

class TrialOfGodExchangeScene final : public SSController {
  public:
    Ref<TabBar> tabBar;
    Ref<TrialOfGodExchangeContent> contentTabExchange;
    Ref<TrialOfGodBundleContent> contentTabBundle;

    static void Describe(Type<TrialOfGodExchangeScene>& t) {
        t.Base<SSController>();
        t.Field("tabBar", &TrialOfGodExchangeScene::tabBar);
        t.Field("contentTabExchange", &TrialOfGodExchangeScene::contentTabExchange);
        t.Field("contentTabBundle", &TrialOfGodExchangeScene::contentTabBundle);
        t.Action("OnTabBarChanged", &TrialOfGodExchangeScene::OnTabBarChanged);
    }

    // Starts on the exchange page. The pages are filled in OnTabBarChanged and not here.
    void OnSet(const Data&) override { tabBar->SetSelected(0); }
    // The key goes to the popup of the exchange first, and its answer is passed on as the scene's
    // own.
    bool HandleBackKey() override { return contentTabExchange->popupExchange->Dismiss(); }

  private:
    // Every index other than 0 means the bundles. Coming back to a tab is cheap, as both pages
    // return early once they have cards.
    void OnTabBarChanged(int index) {
        index == 0 ? contentTabExchange->ShowUi() : contentTabBundle->ShowUi();
    }
};
REGISTER_COMPONENT(TrialOfGodExchangeScene);
