/*
 * Serves the shops of the modes, where coins of a mode are earned by videos and spent on goods.
 * ModeCoins describes one such currency, and cards and picker keep a pointer to it while they
 * work. A video card counts a finished video, gives the coins and reports the change; the picker
 * lets the player choose a number of units, pays through ModeCoins and then hands out the goods.
 * Balances on the screen follow the UPDATE_RESOURCE notification.
 */
#include "modes/shared/exchange.h"

#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "framework/content/resource_paths.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popups.h"
#include "framework/text/string_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "player/counters.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"

REGISTER_COMPONENT(CoinBalanceUI);
REGISTER_COMPONENT(ItemExchangeVideo);
REGISTER_COMPONENT(ExchangeCards);
REGISTER_COMPONENT(QuantityPicker);

// ---- coins ----

static int CoinsOwned(ItemType coin) { return static_cast<int>(Counter::Find(coin)->get()); }

int ModeCoins::Balance() const { return CoinsOwned(type); }

// Asks without taking anything; Pay asks again before it takes the coins.
bool ModeCoins::RequireCoins(int price) const {
    return BaseUser::Instance().MoneyData.RequirePrice({0, price, type});
}

// False means that nothing was taken, so goods may be handed out on true alone. The change is
// reported after the payment, when the new balance can be read.
bool ModeCoins::Pay(int price) const {
    if (!RequireCoins(price)) return false;
    RewardUtils::PayPrice({0, price, type}, true, source);
    changed();
    return true;
}

void CoinBalanceUI::Describe(Type<CoinBalanceUI>& t) {
    t.Base<Component>();
    t.Field("coin", &CoinBalanceUI::coin);
    t.Field("amount", &CoinBalanceUI::amount);
    t.Action(PushKeyConstants::UPDATE_RESOURCE, &CoinBalanceUI::UpdateResource);
}

// The balance is also read at once, because changes made while this was disabled were not
// observed.
void CoinBalanceUI::OnEnable() {
    NotificationCenter::DefaultCenter().AddObserver(this, PushKeyConstants::UPDATE_RESOURCE);
    UpdateResource();
}

void CoinBalanceUI::OnDisable() {
    NotificationCenter::DefaultCenter().RemoveObserver(this, PushKeyConstants::UPDATE_RESOURCE);
}

void CoinBalanceUI::UpdateResource() { amount->SetText(StringUtils::PurseToString(CoinsOwned(coin))); }

// ---- cards ----

void TouchableCard::Describe(Type<TouchableCard>& t) {
    t.Base<Component>();
    t.Action("OnClickBtnInfoItem", &TouchableCard::OnClickBtnInfoItem);
    t.Action("OnClickBtnExchangeItem", &TouchableCard::OnClickBtnExchangeItem);
}

void TouchableCard::OnClickBtnInfoItem() {
    // Runes open no info popup; a touch on them is ignored.
    if (item.type == ItemType::Rune) return;
    Popups::OpenPopupInfoItem(item, PathUtils::GetIcon(item, true));
}

void BaseItemExchange::Describe(Type<BaseItemExchange>& t) {
    t.Base<TouchableCard>();
    t.Field("view", &BaseItemExchange::view);
    t.Field("_textPackage", &BaseItemExchange::_textPackage);
    t.Field("_textPrice", &BaseItemExchange::_textPrice);
}

void BaseItemExchange::Show(const GiftItem& thing, std::string title) {
    item = thing;
    view->SetData(item, {}, true, false);
    _textPackage->SetText(std::move(title));
}

void BaseItemExchange::ShowPrice(const BaseItem& price) {
    _textPrice->SetText(PriceText(price));
    PriceButton::Show(_textPrice->Object(), price);
}

void ItemExchangeVideo::Describe(Type<ItemExchangeVideo>& t) {
    t.Base<BaseItemExchange>();
    t.Field("_timeRemain", &ItemExchangeVideo::_timeRemain);
    t.Field("_btnWatchVideo", &ItemExchangeVideo::_btnWatchVideo);
}

// The address of the mode is kept, so it must outlive the card. ActionWhenEndTime has to come
// last, as it uses the coins and sets the button by the day's limit.
void ItemExchangeVideo::SetData(const ModeCoins& mode, int quantity, int limitNumberInDay) {
    coins = &mode;
    const BaseItem pay(0, quantity, coins->type);
    Show(pay, LocalizeUtils::GetItemName(pay));
    _limitNumberInDay = limitNumberInDay;
    // The placement is copied, so this question does not depend on the pointer to the mode.
    ButtonLook::Of(*_btnWatchVideo).askWhyNot = [placement = mode.placement] {
        return AdsManager::Instance().WhyNoVideo(placement);
    };
    ActionWhenEndTime();  // he may have stayed in the lobby over midnight
}

// Either the button or the countdown is visible, not both. When videos are left, the countdown is
// stopped, so it does not fire behind the button.
void ItemExchangeVideo::SetStateButtonWatchVideo() {
    _btnWatchVideo->SetActive(CanWatch());
    _timeRemain->Object().SetActive(!CanWatch());
    if (CanWatch()) return _timeRemain->StopUpdateTimeRemain();
    const TimeManager& time = TimeManager::Instance();
    // The rest of the day in seconds: with the end at 86400 and the present at 86000, the
    // countdown runs for 400 and then calls ActionWhenEndTime.
    _timeRemain->ComesIn(LocalizeKey::REFRESH_IN, time.EndTimeOfDaySeconds() - time.SeasonNowInSeconds(),
                         {this, &ItemExchangeVideo::ActionWhenEndTime});
}

// Only the new day itself brings videos back: else the map of the world would do so a second time.
void ItemExchangeVideo::ActionWhenEndTime() {
    // The daily data is renewed first, so that the listeners and the button see the new day's
    // state.
    BaseUser::Instance().Daily.RefreshAll();
    coins->changed();
    SetStateButtonWatchVideo();
}

// The limit belongs to a day, so the video is asked for once the time is synced. AskForVideo may
// therefore run later than the touch.
void ItemExchangeVideo::OnClickBtnExchangeItem() {
    TimeManager::Instance().ExecuteIfSyncedTime({this, &ItemExchangeVideo::AskForVideo});
}

void ItemExchangeVideo::AskForVideo() {
    if (!CanWatch()) return;  // a second touch has waited for the server's time, too
    AdsManager& ads = AdsManager::Instance();
    if (ads.RequireRest()) ads.ShowRewardAds(coins->placement, {this, &ItemExchangeVideo::HandleRewardVideo});
}

// A video broken off brings nothing and is not counted. A finished one is counted before the
// button is set, so that the button already reflects it, and changed comes last, when the coins
// have been given.
void ItemExchangeVideo::HandleRewardVideo(bool isFinished) {
    if (!isFinished) return;
    coins->countVideo();
    SetStateButtonWatchVideo();
    RewardUtils::GiveGifts(item, true, coins->videoSource);
    HudTextManager::Instance().ShowGifts({item});
    coins->changed();
}

void ExchangeCards::Describe(Type<ExchangeCards>& t) {
    t.Base<Component>();
    t.Field("itemExchange", &ExchangeCards::itemExchange);
    t.Field("itemExchangeVideo", &ExchangeCards::itemExchangeVideo);
}

// ---- how many ----

void QuantityPicker::Describe(Type<QuantityPicker>& t) {
    t.Base<Component>();
    t.Field("_content", &QuantityPicker::_content);
    t.Field("view", &QuantityPicker::view);
    t.Field("_textTitle", &QuantityPicker::_textTitle);
    t.Field("_textQuantity", &QuantityPicker::_textQuantity);
    t.Field("_textPrice", &QuantityPicker::_textPrice);
    t.Field("_slider", &QuantityPicker::_slider);
    t.Field("minQuantity", &QuantityPicker::minQuantity);
    t.Action("OnClickBtnPlus", &QuantityPicker::OnClickBtnPlus);
    t.Action("OnClickBtnMinus", &QuantityPicker::OnClickBtnMinus);
    t.Action("SlideValueChange", &QuantityPicker::SlideValueChange);
    t.Action("OnClickBtnExchange", &QuantityPicker::OnClickBtnExchange);
    t.Action("OnClickBtnClose", &QuantityPicker::OnClickBtnClose);
}

// A call while the picker is open is ignored, also during its closing animation, since the object
// is still active then. The mode is kept by address and must outlive the picker.
void QuantityPicker::Show(const ModeCoins& mode, const GiftItem& unit, std::string title, int pricePerUnit,
                          int mostUnits, void (*hand)(const GiftItem& goods)) {
    if (IsShow()) return;
    coins = &mode;
    Hand = hand;
    _unit = unit;
    _price = pricePerUnit;
    isClosing = false;
    Object().SetActive(true);
    view->SetData(unit, {}, false, false);
    _textTitle->SetText(std::move(title));
    _slider->least = static_cast<float>(minQuantity);
    _slider->most = static_cast<float>(mostUnits);
    _slider->SetValue(_slider->least);
    // Called outright, so that the texts fit the new unit and price even if the slider's value is
    // the same as last time.
    UpdateQuantity();
    // Starts from nothing and grows to full size, in real time, so a paused or slowed game does
    // not hold it up.
    _content->SetScale({});
    Tween::Scale(*_content, {1, 1}, 0.35f).SetEase(Ease::OutBack).RealTime();
}

// Both figures grow with the units: for 3 units of 50 pieces at 20 coins each, it shows x150 and a
// price of 60.
void QuantityPicker::UpdateQuantity() {
    _textQuantity->SetText("x" + Wording::Number(Units() * _unit.quantity));
    const BaseItem price(0, Units() * _price, coins->type);
    _textPrice->SetText(PriceText(price));
    PriceButton::Show(_textPrice->Object(), price);
}

// True says that the picker was open and has taken the request, even if it was closing already.
bool QuantityPicker::Dismiss() {
    if (!IsShow()) return false;
    OnClickBtnClose();
    return true;
}

// Zero units mean closing without a purchase.
void QuantityPicker::OnClickBtnClose() {
    if (!isClosing) Start(WaitClose(0));
}

void QuantityPicker::OnClickBtnExchange() {
    // With too few coins the picker stays open. The units are read now and passed on, so moving
    // the slider during the animation does not alter the purchase.
    if (!isClosing && coins->RequireCoins(Units() * _price)) Start(WaitClose(Units()));
}

// The flag is raised before the first wait, so a second touch cannot start another purchase.
// Payment comes after the animation, and Pay checks the balance again; if it fails, no goods are
// handed out.
Routine QuantityPicker::WaitClose(int units) {
    isClosing = true;
    // The opening animation may still be running and would pull the scale the other way.
    Tween::Stop(*_content);
    Tween::Scale(*_content, {}, 0.35f).SetEase(Ease::InBack).RealTime();
    // A little longer than the 0.35 seconds of the animation, so the content has shrunk before
    // anything else appears.
    co_await RealSeconds(0.4f);
    if (units > 0 && coins->Pay(units * _price)) {
        GiftItem goods = _unit;
        // Multiplied in a copy, so _unit keeps the size of a single unit: 3 units of 50 hand out
        // 150.
        goods.quantity *= units;
        Hand(goods);
    }
    // Reached with or without a purchase; from here on Show can open the picker again.
    Object().SetActive(false);
}
