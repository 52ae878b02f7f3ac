// Where a season's currency is spent: shelves, each of which opens when something was taken from the last.
#include "data/data_utils.h"
#include "data/event_settings.h"
#include "data/names/loc_keys.h"
#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "events/holidays/holiday_screen.h"
#include "framework/popups/popups.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "shop/views/item_layouts.h"

using ExchangeCallback = Callback<const ShopItemData&>;

// One thing to exchange: its gift, its price and how often it can still be taken. It decides
// nothing about the exchange; a touch hands the row to the callback from the scene.
class HolidayExchangeItemUI final : public Component {
  public:
    Ref<ItemViewUI> gift;
    Ref<BaseButtonUI> buttonBuy;
    Ref<Label> textBuy, textLimit;

    static void Describe(Type<HolidayExchangeItemUI>& t) {
        t.Base<Component>();
        t.Field("gift", &HolidayExchangeItemUI::gift);
        t.Field("buttonBuy", &HolidayExchangeItemUI::buttonBuy);
        t.Field("textBuy", &HolidayExchangeItemUI::textBuy);
        t.Field("textLimit", &HolidayExchangeItemUI::textLimit);
        t.Action("OnClickBuy", &HolidayExchangeItemUI::OnClickBuy);
    }

    void SetData(const HolidayRecord& record, const ShopItemData& row, ExchangeCallback onClickBuy,
                 bool isOpen) {
        // Only the address is kept, so the row must outlive this view. The scene passes rows from
        // the season's rules.
        data = &row;
        buy = std::move(onClickBuy);
        Object().name = "exchange_" + std::to_string(row.id);
        // Only the first gift is shown, and a row without gifts would throw here. The key for
        // place 0 is the one that the scene uses for its question, so both speak of the same
        // choice.
        gift->SetData(row.gifts.at(0), {}, true, true, DataUtils::GetKeySelected(row, 0));
        // Its yellow rim calls, and nothing here can be taken yet.
        if (auto* layout = gift->ItemViewUi()->Get<EventItemLayout>(); layout && !isOpen)
            layout->border->SetActive(false);
        const BaseItem price = row.PriceInGame();
        const int left = record.ExchangesLeft(row);
        textBuy->SetText(PriceText(price));
        PriceButton::Show(buttonBuy->Object(), price);
        textLimit->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::bundle_limit, {left}));
        // The first reason that holds wins: on a closed shelf where nothing is left, the text is
        // about the shelf. It is set on every fill, so an old reason does not stay behind after an
        // exchange.
        ButtonLook::Of(*buttonBuy).whyNot =
            !isOpen    ? LocalizeUtils::GetText(LocalizeKey::halloween_floor_lock_desc)
            : left < 1 ? LocalizeUtils::GetText(LocalizeKey::WARNING_CANT_BUY_MORE_BUNDLE)
            : !DataUtils::IsBundleStillWanted(row, false) ? LocalizeUtils::GetText(LocalizeKey::OWNED)
                                                          : "";
    }

  private:
    void OnClickBuy() {
        const ExchangeCallback touched = buy;  // an exchange fills this view anew
        touched(*data);
    }
    // Null until SetData, which must run before a touch can reach OnClickBuy.
    const ShopItemData* data = nullptr;
    ExchangeCallback buy;
};
REGISTER_COMPONENT(HolidayExchangeItemUI);

// One tier of the exchange. It passes the record and the callback on to its items and shows
// whether the tier is open.
class HolidayShelfUI final : public Component {
  public:
    Ref<SceneObject> uiItems;  // its first child is the model
    Ref<SceneObject> lockGo;
    Ref<Label> textTitle, textTitleLock;

    static void Describe(Type<HolidayShelfUI>& t) {
        t.Base<Component>();
        t.Field("uiItems", &HolidayShelfUI::uiItems);
        t.Field("lockGo", &HolidayShelfUI::lockGo);
        t.Field("textTitle", &HolidayShelfUI::textTitle);
        t.Field("textTitleLock", &HolidayShelfUI::textTitleLock);
    }

    void SetData(const HolidayRecord& record, const ListShopItemData& list, ExchangeCallback onClick,
                 bool canBuy, int index) {
        Object().name = "shelf_" + std::to_string(index);
        Fill<HolidayExchangeItemUI>(*uiItems, list.items,
                                    [&](HolidayExchangeItemUI& view, const ShopItemData& row) {
                                        view.SetData(record, row, onClick, canBuy);
                                    });
        // Locked and open are opposites, so each fill sets both objects; a shelf that has just
        // opened loses its lock in the same pass.
        lockGo->SetActive(!canBuy);
        textTitle->Object().SetActive(canBuy);
        // Both labels get the text, so the right one is there in either state. Shelves count from
        // 0 and titles from 1: index 0 takes the title that ends in 1.
        for (const Ref<Label>& title : {textTitle, textTitleLock})
            title->SetText(LocalizeUtils::GetText(std::string(LocalizeKey::halloween_floor_title) +
                                                  std::to_string(index + 1)));
    }
};
REGISTER_COMPONENT(HolidayShelfUI);

// Fills the shelves from the season's rules and carries out the exchange. A touch goes through
// RequireCanExchange, a question with the price, the same check again, and then Exchange, which
// fills everything anew.
class HolidayExchangeScene final : public HolidayScreen {
  public:
    Ref<SceneObject> uiItems;  // its first child is the model
    Ref<HolidayCurrencyUI> currency;

    static void Describe(Type<HolidayExchangeScene>& t) {
        t.Base<HolidayScreen>();
        t.Field("uiItems", &HolidayExchangeScene::uiItems);
        t.Field("currency", &HolidayExchangeScene::currency);
    }

    void OnSet(const Data&) override {
        currency->changed = {this,
                             &HolidayExchangeScene::LoadData};  // bundles are bought on top of this screen
        LoadData();
    }

  private:
    // The order matters: a tier's place in this list is the index that CheckCanBuy gets and the
    // number in its title.
    const std::vector<ListShopItemData>& Tiers() const { return Holiday().Record().Rules().tiers; }

    void LoadData() {
        // All shelves are filled each time and not just the one touched, since taking something
        // from one can open the next.
        Fill<HolidayShelfUI>(
            *uiItems, Tiers(), [&](HolidayShelfUI& view, const ListShopItemData& tier, int i) {
                view.SetData(Holiday().Record(), tier, {this, &HolidayExchangeScene::HandleOnClickBuy},
                             Holiday().Record().CheckCanBuy(i), i);
            });
    }

    // Tells the player what he lacks.
    bool RequireCanExchange(const ShopItemData& row) const {
        // Ends without a message of its own; the button already carries the reason from SetData.
        if (Holiday().Record().ExchangesLeft(row) == 0) return false;
        // The price is asked about before the choice, so a player who lacks both hears of the
        // price first.
        if (!BaseUser::Instance().MoneyData.RequirePrice(row.PriceInGame())) return false;
        if (DataUtils::IsBundleStillWanted(row, true)) return true;
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
        return false;
    }

    void HandleOnClickBuy(const ShopItemData& row) {
        if (!RequireCanExchange(row)) return;
        // Two questions can wait for their answers, and the first may take what the second has counted on.
        auto hear = [this, &row](bool isYes) {
            // The check is repeated with what he has now. With 100 of the currency and two
            // questions open at 60 each, both passed the first check; a yes to one leaves 40, and
            // a yes to the other then stops here. `row` is held by reference and must live until
            // the answer comes.
            if (isYes && RequireCanExchange(row)) Exchange(row);
        };
        // What chance decides is drawn when he has paid.
        const GiftItem shown = PlayerView::Current()
                                   .GetItemSelected(DataUtils::GetKeySelected(row, 0))
                                   .value_or(row.gifts.at(0));
        // Shows the item that the player has chosen, or the row's first gift if he has chosen
        // none.
        Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_ITEM), row.PriceInGame(),
                           {shown}, {this, "exchange", hear});
    }

    void Exchange(const ShopItemData& row) {
        // Checks nothing itself: call it only right after RequireCanExchange has passed.
        HolidayRecord& record = Holiday().Record();
        // Counted and queued for saving before price and gifts change hands.
        record.ExchangesTaken.AddNumberPurchased(row.id);
        record.QueueSave();
        // Resolved once, so that the list given and the list shown agree even where chance
        // decides.
        const std::vector<GiftItem> gifts = RewardUtils::ResolvedGifts(row);
        RewardUtils::PayPrice(row.PriceInGame(), true, Holiday().sources.exchange, std::to_string(row.id));
        RewardUtils::GiveGifts(gifts, true, Holiday().sources.exchange, std::to_string(row.id));
        HudTextManager::Instance().ShowGifts(gifts);
        // Must follow the count above: the fill reads ExchangesLeft and CheckCanBuy, and so shows
        // the lower limit and any shelf that this exchange has opened.
        LoadData();
    }
};
REGISTER_COMPONENT(HolidayExchangeScene);

// ---- nobody uses these names at present ----
using ChristmasExchangeScene = HolidayExchangeScene;
using NewYearExchangeScene = HolidayExchangeScene;
using VirenExchangeScene = HolidayExchangeScene;
using UIChristmasExchange = HolidayShelfUI;
using UINewYearExchange = HolidayShelfUI;
using UIHalloweenExchange = HolidayShelfUI;
using UIChristmasExchangeItem = HolidayExchangeItemUI;
using UINewYearExchangeItem = HolidayExchangeItemUI;
using UIHalloweenExchangeItem = HolidayExchangeItemUI;
