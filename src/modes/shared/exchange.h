// What the exchanges of the colosseum and of the trial of gods have in common: cards that take the mode's
// coins, a card that gives some for a video, and the question how many of a thing he wants.
#pragma once
#include "data/ads_placement.h"
#include "data/item.h"
#include "engine/canvas/canvas.h"

class ItemViewUI;
class TimeRemainUI;

// The money of one mode.
struct ModeCoins {
    ItemType type = ItemType::None;
    std::string_view source, videoSource;
    AdsPlacementType placement{};
    int (*videosToday)() = nullptr;
    void (*countVideo)() = nullptr;
    void (*changed)() = nullptr;  // after he has paid, or been paid

    int Balance() const;
    // If he cannot pay that, he is told.
    bool RequireCoins(int price) const;
    // The same, and takes the price.
    bool Pay(int price) const;
};

// A pill with how many coins he has.
class CoinBalanceUI final : public Component {
  public:
    ItemType coin = ItemType::None;
    Ref<Label> amount;

    static void Describe(Type<CoinBalanceUI>& t);
    void OnEnable() override;
    void OnDisable() override;

  private:
    void UpdateResource();
};

// The two things that a card of an exchange can be touched for.
class TouchableCard : public Component {
  public:
    static void Describe(Type<TouchableCard>& t);
    virtual void OnClickBtnInfoItem();
    virtual void OnClickBtnExchangeItem() = 0;

  protected:
    GiftItem item;
};

// Template Modes/ExchangeCard.
class BaseItemExchange : public TouchableCard {
  public:
    Ref<ItemViewUI> view;
    Ref<Label> _textPackage, _textPrice;
    static void Describe(Type<BaseItemExchange>& t);

  protected:
    void Show(const GiftItem& thing, std::string title);
    void ShowPrice(const BaseItem& price);
};

// Coins for a video, so many times a day (template Modes/VideoCard).
class ItemExchangeVideo final : public BaseItemExchange {
  public:
    Ref<TimeRemainUI> _timeRemain;
    Ref<SceneObject> _btnWatchVideo;

    static void Describe(Type<ItemExchangeVideo>& t);
    void SetData(const ModeCoins& mode, int quantity, int limitNumberInDay);
    void OnClickBtnExchangeItem() override;

  private:
    bool CanWatch() const { return coins->videosToday() < _limitNumberInDay; }
    void SetStateButtonWatchVideo();
    void ActionWhenEndTime();
    void AskForVideo();
    void HandleRewardVideo(bool isFinished);

    const ModeCoins* coins = nullptr;
    int _limitNumberInDay = 0;
};

// The cards of an exchange, in the order of its table.
class ExchangeCards final : public Component {
  public:
    Ref<SceneObject> itemExchange, itemExchangeVideo;  // templates
    static void Describe(Type<ExchangeCards>& t);

    template <class Card, class Rows, class... Args>
    void Create(const ModeCoins& coins, const Rows& rows, Args... args) {
        for (const auto* row : rows) {
            const bool isVideo = row->type == ItemType::RewardVideo;
            SceneObject& card = (isVideo ? itemExchangeVideo : itemExchange)->Instantiate(Object());
            card.name = isVideo ? "video_card" : "card_" + std::to_string(row->id);
            if (isVideo)
                card.Get<ItemExchangeVideo>()->SetData(coins, row->quantity, row->limitNumberInDay);
            else
                card.Get<Card>()->SetData(*row, args...);
        }
    }
};

// Lies over an exchange and asks how many units he wants (template Modes/QuantityPicker).
class QuantityPicker final : public Component {
  public:
    Ref<SceneObject> _content;  // the panel
    Ref<ItemViewUI> view;
    Ref<Label> _textTitle, _textQuantity, _textPrice;
    Ref<Slider> _slider;
    int minQuantity = 1;

    static void Describe(Type<QuantityPicker>& t);
    // `hand` gets what he has paid for.
    void Show(const ModeCoins& mode, const GiftItem& unit, std::string title, int pricePerUnit, int mostUnits,
              void (*hand)(const GiftItem& goods));
    bool IsShow() const { return Object().IsSelfActive(); }
    // For the back key: false when there was nothing to close.
    bool Dismiss();

  private:
    void ChangeQuantity(int step) { _slider->SetValue(static_cast<float>(Units() + step)); }
    void OnClickBtnPlus() { ChangeQuantity(1); }
    void OnClickBtnMinus() { ChangeQuantity(-1); }
    void SlideValueChange(float) { UpdateQuantity(); }
    void OnClickBtnExchange();
    void OnClickBtnClose();
    int Units() const { return static_cast<int>(_slider->value); }
    void UpdateQuantity();
    // Then he gets so many units.
    Routine WaitClose(int units);

    const ModeCoins* coins = nullptr;
    void (*Hand)(const GiftItem& goods) = nullptr;
    GiftItem _unit;
    int _price = 0;  // of a unit
    bool isClosing = false;
};
using CanvasChooseQuantity = QuantityPicker;
using TrialOfGodPopupExchange = QuantityPicker;

// ---- nobody uses these names at present ----
using TrialOfGodItemExchangeVideo = ItemExchangeVideo;
