// The layouts that a slot (item_view.h) puts into itself, one for each kind of thing.
#pragma once
#include "framework/widgets/small_visuals.h"
#include "rewards/item_view.h"

class HeroItemUI;
class PictureChoice;
class TimeRemainUI;
struct ShopItemData;

// A picture in a frame that tells how rare the thing is, with how many of it there are.
class PictureLayout : public IItemView {
  public:
    Ref<Label> quantityLb;
    Ref<Image> img;
    Ref<Image> frame;
    bool canUpdateSize = true;  // else the picture is as large as its template says

    static void Describe(Type<PictureLayout>& t);
    // An item, or a list that one picture stands for.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;

  protected:
    virtual void LoadData(const GiftItem& item);

  private:
    static std::optional<GiftItem> GetCombineGift(const std::vector<GiftItem>& list);
    void Show(const GiftItem& item);
    bool isShowNumber = true;
};

// The same in the manner of an event: what is special stands smaller within a border, and much of the event's
// currency is a larger heap.
class EventItemLayout : public PictureLayout {
  public:
    Ref<SceneObject> border;
    float sizeCustom;   // of a picture within the border
    float sizeDefault;  // of the others; 0 leaves them as they are
    static void Describe(Type<EventItemLayout>& t);

  protected:
    struct Rules {
        bool (*hasBorder)(const BaseItem& item);
        float sizeCustom, sizeDefault;
        std::vector<ItemType> heaped;
    };
    explicit EventItemLayout(const Rules& rules)
        : sizeCustom(rules.sizeCustom), sizeDefault(rules.sizeDefault), rules(rules) {}
    void LoadData(const GiftItem& item) override;
    static const Rules kEvent, kExchange, kChristmas, kChristmasExchange;

  private:
    const Rules& rules;
};
struct CustomItemTypeBaseItemUI : EventItemLayout {
    CustomItemTypeBaseItemUI() : EventItemLayout(kEvent) {}
};
struct CustomItemUIExchange : EventItemLayout {
    CustomItemUIExchange() : EventItemLayout(kExchange) {}
};
struct ItemUIXmas : EventItemLayout {
    ItemUIXmas() : EventItemLayout(kChristmas) {}
};
struct ItemUIExchangeXmas : EventItemLayout {
    ItemUIExchangeXmas() : EventItemLayout(kChristmasExchange) {}
};

// A price: a small picture and a number.
class PriceLayout : public IItemView {
  public:
    Ref<Label> quantityLb;
    Ref<Image> img;
    static void Describe(Type<PriceLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

// The gift of an event, with a sentence for the number.
class SentenceLayout : public PriceLayout {
  public:
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

// A hero at the level at which he comes.
class HeroLayout : public IItemView {
  public:
    Ref<HeroItemUI> heroItemUI;
    static void Describe(Type<HeroLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

// A hero who may not take part.
class BannedHeroLayout : public IItemView {
  public:
    Ref<Image> heroImg;
    static void Describe(Type<BannedHeroLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

// Pieces of a hero, who wears the look that the player has chosen for him.
class HeroPiecesLayout : public IItemView {
  public:
    Ref<PictureChoice> itemTypeUI;
    static void Describe(Type<HeroPiecesLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

// Pieces that the player has picked: a HeroPieceItem.
class ChosenPiecesLayout : public IItemView {
  public:
    Ref<Image> _iconHero;
    Ref<Label> _textQuantity;
    static void Describe(Type<ChosenPiecesLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

class RuneItemUI;

// A rune: its gem tells the star, the sign on it the kind.
class RuneLayout : public IItemView {
  public:
    Ref<RuneItemUI> runeItemUI;
    Ref<Label> quantityLb;
    static void Describe(Type<RuneLayout>& t);
    // An owned one, or any of its kind.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

class CaptionLayout : public IItemView {
  public:
    Ref<Label> quantityLb;
    static void Describe(Type<CaptionLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

struct ItemTypeTimeRemainData {
    int64_t TimeRemain = 0;  // seconds
    std::string DetailsWhenEndTime;
    std::string TimeRemainFormat;  // {0} is the time
};

class TimeLayout : public IItemView {
  public:
    Ref<TimeRemainUI> timeRemainUI;
    static void Describe(Type<TimeLayout>& t);
    // Or a plain number of seconds.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
};

// An offer, and how it stands with the player.
struct ItemViewShopItemData {
    const ShopItemData* shopItemData = nullptr;
    int64_t timeRemainReceiveFree = 0;  // seconds
    bool CanBuy = false;
    bool IsReceived = false;
    Color colorWhenNotReceive;
    int numberBuyCurrent = 0;
    std::string NameButtonCanNotBuy;
};

// Marks an object as a price.
struct ItemTypeSpentItemUI : Component {};

// ---- nobody uses these names at present ----
using ItemPieceViewPopupReward = HeroPiecesLayout;
