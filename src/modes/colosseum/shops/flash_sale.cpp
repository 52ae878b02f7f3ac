/*
 * Sells the colosseum's bundles in a popup and tells the store how to deliver them. The opened
 * rows of the table become cards in a strip; each card counts down its own time, while the popup
 * keeps one card chosen and shows it in the sheet. The offers in the player's record are the
 * shared state: cards ask them whether a bundle can still be bought, and the delivery marks the
 * purchase there. When a card's time ends, control goes back to the popup, which hides dead cards,
 * settles the choice and closes once nothing is left.
 */
#include "modes/colosseum/shops/flash_sale.h"

#include "data/names/analytics_names.h"
#include "data/records/colosseum.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/sales/sale_bundle.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/growing_list.h"
#include "modes/colosseum/shops/badges.h"
#include "player/base_user.h"
#include "rewards/reward_picker.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "shop/store/iap_manager.h"

static ColosseumUserData& SaleRecord() { return BaseUser::Instance().ColosseumUserData; }

// An offer without an entry in the record counts as not for sale, just like one whose entry
// refuses the purchase.
static bool IsOnSale(const ShopItemData& row) {
    const auto* state = SaleRecord().OpenedOffers.Find(row.type);
    return state && state->CanPurchase();
}

// One whose time is over is as good as sold.
static const SaleRules kFlashSaleRules{
    .table = TableKind::FlashSaleModeColosseum,
    .purchases =
        [](int index) { return IsOnSale(*kFlashSaleRules.Rows().at(static_cast<size_t>(index))) ? 0 : 1; },
    .limit = [](const EventOfferRow&) { return 1; }};

// ---- in the store ----

std::vector<GiftItem> GetRewardFlashSaleModeColosseum(int number) {
    // Bundles count from 1 and rows from 0, so bundle 3 reads row 2.
    const auto* row = BaseData::Instance().GetTableRow<TableKind::FlashSaleModeColosseum>(number - 1);
    return row ? SaleGoods::Of(*row, SaleGoods::kHeroesInSales) : std::vector<GiftItem>();
}

static std::vector<GiftItem> GiveFlashSaleBundle(const ShopItemData& row, std::string_view source) {
    // The number is the distance from the first bundle's type, so the bundle types must follow
    // each other in ItemType: Bundle3 lies 2 after Bundle1 and gives 3.
    const int number =
        static_cast<int>(row.type) - static_cast<int>(ItemType::FlashSaleColosseumModeBundle1) + 1;
    const std::vector<GiftItem> goods = GetRewardFlashSaleModeColosseum(number);
    RewardUtils::GiveGifts(goods, true, std::string(source) + std::to_string(number), std::to_string(number));
    // A new season may have closed it while the store was busy.
    if (auto* state = SaleRecord().OpenedOffers.Find(row.type)) state->isPurchaseBundle = true;
    // Saved after the goods are given and the offer is marked, so that one save holds both. It
    // also runs when the offer is gone, as the goods were given all the same.
    SaleRecord().SaveData();
    return goods;
}

// Hands over the whole table, opened or not; which bundles a player gets to see is settled by the
// popup.
static const FeatureRow<StoreShelf> kFlashSaleShelf{
    {.add = [](IAPManager& manager) { manager.AddProducts(TableKind::FlashSaleModeColosseum); }}};

// The bundles share one analytics name and one delivery function, which works out from the type
// which bundle was bought.
static FeatureRow<PurchaseKind> BundleKind(ItemType type) {
    return FeatureRow<PurchaseKind>(
        {type, AnalyticsConstants::BUNDLE_FLASH_SALE_MODE_COLOSSEUM, GiveFlashSaleBundle});
}
// A further bundle needs its type here, directly after the last one in ItemType, and a table row
// at the matching position, since the delivery derives the row from the type.
static const FeatureRow<PurchaseKind> kFlashSaleKinds[] = {
    BundleKind(ItemType::FlashSaleColosseumModeBundle1), BundleKind(ItemType::FlashSaleColosseumModeBundle2),
    BundleKind(ItemType::FlashSaleColosseumModeBundle3), BundleKind(ItemType::FlashSaleColosseumModeBundle4),
    BundleKind(ItemType::FlashSaleColosseumModeBundle5), BundleKind(ItemType::FlashSaleColosseumModeBundle6),
    BundleKind(ItemType::FlashSaleColosseumModeBundle7), BundleKind(ItemType::FlashSaleColosseumModeBundle8)};

// ---- a bundle of the strip ----

class ItemFlashSaleBundle final : public Component {
  public:
    Ref<Label> _textBundle, _textProfit, _textChar;
    Ref<TimeRemainUI> _textTime;
    Ref<Image> picture;
    Ref<SceneObject> _frameSelect;

    static void Describe(Type<ItemFlashSaleBundle>& t) {
        t.Base<Component>();
        t.Field("_textBundle", &ItemFlashSaleBundle::_textBundle);
        t.Field("_textProfit", &ItemFlashSaleBundle::_textProfit);
        t.Field("_textChar", &ItemFlashSaleBundle::_textChar);
        t.Field("_textTime", &ItemFlashSaleBundle::_textTime);
        t.Field("picture", &ItemFlashSaleBundle::picture);
        t.Field("_frameSelect", &ItemFlashSaleBundle::_frameSelect);
        t.Action("OnClickBtnItem", &ItemFlashSaleBundle::OnClickBtnItem);
    }

    // `index` counts from 0, but the object, its text and its picture are numbered from 1: index 2
    // shows "flash_sale_3". The card keeps the address of `record`, so it has to be a row that
    // stays in place, as those of the table do.
    void SetData(const FlashSaleColosseumModeItemData& record, int index,
                 FlashSaleColosseumModeScene& popup) {
        row = &record;
        _index = index;
        owner = &popup;
        // Has to come before the first CanBuy, which finds nothing for a type that has no entry in
        // the record.
        SaleRecord().OpenOfferFor(row->type, row->DurationBundle);
        const std::string number = std::to_string(index + 1);
        Object().name = "bundle_" + number;
        _textBundle->SetText(LocalizeUtils::GetText("colosseum/name_flash_sale_bundle_" + number));
        _textProfit->SetText(Wording::Percent(row->Profit));
        picture->sprite = Sprite::Find("Colosseum/flash_sale_" + number);
        _textChar->SetText(Mark());
        // The parent is switched, not the label alone, so that an empty badge does not stay
        // behind.
        _textChar->Object().Parent()->SetActive(!Mark().empty());
        // Without this check CountDown would call the popup back for an expired offer while the
        // popup is still filling its list. Such a card is hidden later, by LastOfferOnSale.
        if (CanBuy()) CountDown();
    }

    bool CanBuy() const { return IsOnSale(*row); }

    // The popup passes the chosen index to every card, so one round moves the frame; -1 matches no
    // card and clears them all.
    void SetStateItem(int index) { _frameSelect->SetActive(index == _index); }

    // The clock is stopped too, so that a hidden card does not call the popup back later.
    void DisableBundle() {
        _textTime->StopUpdateTimeRemain();
        Object().SetActive(false);
    }

  private:
    // Of pieces that he chooses, or that chance does.
    std::string Mark() const {
        const BaseItem chosen(static_cast<int>(SpecialItemType::SelectedHeroPiece), 0, ItemType::CustomItem);
        std::string mark;
        // The last matching item decides: a chosen piece followed by a random one gives "?", the
        // other order gives "+".
        for (const BaseItem& item : row->itemList) {
            if (item.CheckSame(chosen)) mark = "+";
            if (RewardDraw::IsRandomHeroPiece(item)) mark = "?";
        }
        return mark;
    }

    // Both starts the clock and answers when it runs out. If the offer can still be bought by
    // then, the clock is set again with the time left; otherwise the popup looks for another
    // offer.
    void CountDown() {
        if (!CanBuy()) return owner->SelectOfferOnSale();
        // The clock takes a duration, not a moment: an end at 5000 with the time now at 4400
        // leaves 600 seconds.
        _textTime->EndsIn(
            SaleRecord().GetTimeEndBundleFlashSale(row->type) - TimeManager::Instance().NowInSeconds(),
            {this, &ItemFlashSaleBundle::CountDown});
    }

    // An offer can end while its card is on screen; a touch then tidies the strip instead of
    // choosing a dead bundle.
    void OnClickBtnItem() { CanBuy() ? owner->SelectOffer(_index) : owner->SelectOfferOnSale(); }

    // Null until SetData; CanBuy and the clock read it without a check, so a card must be filled
    // before anything else is asked of it.
    const FlashSaleColosseumModeItemData* row = nullptr;
    int _index = 0;
    Ref<FlashSaleColosseumModeScene> owner;
};
REGISTER_COMPONENT(ItemFlashSaleBundle);

// ---- the popup ----

REGISTER_COMPONENT(FlashSaleColosseumModeScene);

void FlashSaleColosseumModeScene::Describe(Type<FlashSaleColosseumModeScene>& t) {
    using S = FlashSaleColosseumModeScene;
    t.Base<SSController>();
    t.Field("_parentListBundle", &S::_parentListBundle);
    t.Field("_scrollRect", &S::_scrollRect);
    t.Field("sheet", &S::sheet);
    t.Action("SelectOfferOnSale", &S::SelectOfferOnSale);
}

// The cards come first, because LastOfferOnSale searches them. It also hides the dead ones, so
// SelectOffer centres a strip that is already cleared.
void FlashSaleColosseumModeScene::OnSet(const Data&) {
    ShowOpenBundles();
    SelectOffer(LastOfferOnSale());
}

// OnSet leaves -1 when nothing can be bought; the popup then closes as soon as it is shown.
void FlashSaleColosseumModeScene::OnShow() {
    if (CurrentIndex < 0) Close();
}

void FlashSaleColosseumModeScene::ShowOpenBundles() {
    const auto& all = BaseData::Instance().GetTableRows<TableKind::FlashSaleModeColosseum>();
    std::vector<const FlashSaleColosseumModeItemData*> open(all.begin(), all.end());
    // Bundles open from the start of the table: with 3 open, rows 0 to 2 get a card. The smaller
    // number is taken because resizing beyond the table would add null rows.
    open.resize(std::min(open.size(), static_cast<size_t>(SaleRecord().NumBundleOpenInFlashSale())));
    _listBundle = Fill<ItemFlashSaleBundle>(
        *_parentListBundle, open,
        [this](ItemFlashSaleBundle& view, const auto* row, int index) { view.SetData(*row, index, *this); });
}

// Not a mere question: it also hides each card that can no longer be bought. With cards 0 and 2 on
// sale and 1 expired, it hides card 1 and returns 2.
int FlashSaleColosseumModeScene::LastOfferOnSale() {
    int last = -1;
    for (size_t i = 0; i < _listBundle.size(); ++i)
        if (_listBundle[i]->CanBuy())
            last = static_cast<int>(i);
        else
            _listBundle[i]->DisableBundle();
    return last;
}

void FlashSaleColosseumModeScene::SelectOfferOnSale() {
    const int last = LastOfferOnSale();
    // The end of another one must not change what he is about to buy.
    const bool stays = CurrentIndex >= 0 && _listBundle[static_cast<size_t>(CurrentIndex)]->CanBuy();
    // Chosen again even when the choice stays, since a card hidden just now makes the strip
    // narrower and the chosen one has to be centred anew.
    SelectOffer(stays ? CurrentIndex : last);
    if (last < 0) Close();
}

void FlashSaleColosseumModeScene::SelectOffer(int index) {
    CurrentIndex = index;
    for (const auto& bundle : _listBundle) bundle->SetStateItem(index);
    sheet->Object().SetActive(index >= 0);
    // -1 stands for no choice: the frames and the sheet are cleared by now, and there is no card
    // to look up below.
    if (index < 0) return;
    // The card's index serves as the row's index too. That holds because the cards are made from
    // the start of the table without gaps, and hidden ones keep their place in the list.
    sheet->SetData(kFlashSaleRules, index);
    ScrollToCenter(_listBundle[static_cast<size_t>(index)]->Object());
}

void FlashSaleColosseumModeScene::ScrollToCenter(const SceneObject& target) {
    Grid& strip = *_parentListBundle->Get<Grid>();
    // Starting one spacing below zero cancels the gap counted before the first card. Three cards
    // of 100 with a spacing of 10 give a width of 320, and the middle of the second is 210 - 50 =
    // 160. Every card is taken to be as wide as the target.
    float width = -strip.spacing.x, middle = 0;
    for (const auto& bundle : _listBundle) {
        if (!bundle->Object().IsSelfActive()) continue;
        width += strip.spacing.x + target.Size().x;
        if (&bundle->Object() == &target) middle = width - target.Size().x / 2;
    }
    // A short strip stands in the middle.
    const float window = _scrollRect->WindowSize().x;
    // For a strip of 320, a window of 500 leaves 90 at each end; a window of 300 would give -10,
    // so the spacing of 10 is used instead.
    strip.padding.x = strip.padding.w = std::max((window - width) / 2, strip.spacing.x);
    strip.Arrange();
    // Set after Arrange, so that the offset applies to the new padding. With padding 10, middle
    // 160 and a window of 300 it is 10 + 160 - 150 = 20.
    _scrollRect->SetOffset({strip.padding.x + middle - window / 2, 0});
}

// ---- nobody uses these names at present ----
using ItemViewFlashSaleModeColo = ItemViewFlashSaleEventSummer;
