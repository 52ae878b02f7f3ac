// One bundle of a flash sale, whichever sale it is: what is in it, what the player has chosen of that, how
// often he may still have it, and the button that buys it. It only shows and asks; the purchase gives and
// counts (sale_purchases.cpp). The template Events/SaleRow makes it a row of a list, Events/SaleSheet the
// side of a popup.
//
//     static const SaleRules kRules{.table = TableKind::FlashSaleEventSummer, .purchases = ...};
//     Fill<SaleBundle>(*list, kRules.Rows(), [](SaleBundle& row, auto*, int i) { row.SetData(kRules, i); });
#pragma once
#include "data/event_type.h"
#include "data/records/event_rows.h"
#include "engine/canvas/canvas.h"
#include "events/sales/reward_slots.h"

class SaleBundleGiftItemUI;
class VipBonusUI;
struct SaleSlot;

// What tells one sale from another.
struct SaleRules {
    EventType event = EventType::NONE;  // with which it ends; none: it has a clock of its own
    bool (*isOver)() = nullptr;         // by that clock; none: the purchases tell
    TableKind table{};
    int (*purchases)(int index) = nullptr;                 // in this season
    int (*limit)(const EventOfferRow& row) = nullptr;      // none: the row's quantity
    bool (*isWithdrawn)() = nullptr;                       // he has no use for it, bought or not
    std::vector<RuneType> (*runes)() = nullptr;            // that he chooses from; none: all
    std::string_view slot = "UI/ItemView/ItemViewSelect";  // the template in which he chooses
    bool asksAnew = false;                                 // for his choices after each purchase
    // The looks that he cannot choose: those of the seasons are to be had in their seasons only.
    std::vector<ItemType> (*skinsIgnored)() = SkinsOfEvents;

    static std::vector<ItemType> SkinsOfEvents();
    const std::vector<const EventOfferRow*>& Rows() const {
        return BaseData::Instance().GetTableRows<EventOfferRow>(table);
    }
};

class SaleBundle final : public Component {
  public:
    Ref<SceneObject> gifts;  // its first child is the model of a gift
    Ref<Button> _btnBuy;
    Ref<Label> _textPrice;
    // Each of these only where the layout has room for it. Name and picture are the screen's to fill.
    Ref<Label> _textLimit, _textBundleName;
    Ref<Label> choiceHint;  // names what is next to be chosen
    Ref<Image> _iconBundle;
    Ref<VipBonusUI> vipBonus;  // without it the points are one of the gifts
    Event<> bought;            // for the screen's own dots; the gifts are being shown
    static void Describe(Type<SaleBundle>& t);

    // `rules` have to outlive it. Call it whenever the screen opens.
    void SetData(const SaleRules& rules, int index);
    bool IsStillSold() const;
    void OnClickBtnBuy();
    void OnWake() override;
    void OnDestroy() override;

  private:
    const EventOfferRow& Row() const { return *_rules->Rows().at(static_cast<size_t>(_index)); }
    bool IsOver() const;
    bool IsWithdrawn() const;
    int Limit() const { return _rules->limit ? _rules->limit(Row()) : Row().quantity; }
    void CreateItemViewRewardUI();
    void ShowNextChoice();
    void SetStateBtnBuy();
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
    void ShowPurchased();
    // A hero or a look that another bundle has brought is no choice any more.
    void DropOwnedChoices();

    static inline Signal<> heroesChanged;
    const SaleRules* _rules = nullptr;
    int _index = 0;
    // What the player chooses stands in the place of a gift.
    struct Choice {
        Ref<SaleBundleGiftItemUI> place;
        Ref<ChoiceSlotView> slot;
    };
    void ShowGift(SaleBundleGiftItemUI& place, const SaleSlot& slot);
    std::vector<Choice> choices;
};

using ItemViewFlashSaleEventSummer = ItemViewSelect;

// ---- nobody uses these names at present ----
using LargeItemFlashSale = SaleBundle;
using ItemFlashSaleEventColosseum = SaleBundle;
using ContentRewardFlashSaleNewRune = SaleBundle;
using ContentRewardFlashSaleNewRune1 = SaleBundle;
using ItemViewFlashSaleEventNewRune = ItemViewSelect;
using ItemViewFlashSaleEventNewRune1 = ItemViewSelect;
