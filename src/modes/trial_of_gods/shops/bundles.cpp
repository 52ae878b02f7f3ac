/*
 * Shows the trial's bundles as cards and gives out what is bought or earned by a video. The
 * content makes one card for each table row, and the row's place in the table becomes the index
 * under which purchases are counted. Paid cards order through the shop, and GiveTrialBundle makes
 * up the gifts and counts the purchase. The free card gives and counts by itself once its video
 * has been watched. The card with a choice keeps the pick in the player's shop data under the
 * product id, where the card and its slot look it up.
 */
#include "modes/trial_of_gods/shops/bundles.h"

#include <fmt/format.h>

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/records/trial_of_gods.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/widgets/small_visuals.h"
#include "player/base_user.h"
#include "rewards/item_view.h"
#include "rewards/reward_picker.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "services/ads_manager.h"
#include "shop/screen/shop_item.h"
#include "shop/store/shop_service.h"

namespace {

// Of this bundle's first gifts he gets the one that he picks, and the one after them.
constexpr int kPickBundle = 1;
// Gifts 0 to 2 are the choices, and gift 3 is the one that comes with whichever he picks.
constexpr size_t kChoices = 3;

// Holds nothing until the slot has stored a pick for this product.
std::optional<GiftItem> PickFor(const std::string& productID) {
    return BaseUser::Instance().ShopData.GetItemSelected(productID);
}

// None in a bundle that holds only its choices.
std::vector<GiftItem> GiftBesidePick(const std::vector<GiftItem>& gifts) {
    if (gifts.size() <= kChoices) return {};
    return {gifts[kChoices]};
}

// The index must be the one that the card was given, since the card reads its remaining purchases
// under the same number.
void CountBundle(int index) {
    TrialOfGodsUserData& record = BaseUser::Instance().TrialOfGodsUserData;
    record.DataChildQuantityBundlePurchased.CountBundlePurchased(index);
    record.QueueSave();
}

std::vector<GiftItem> GiveTrialBundle(const ShopItemData& row, std::string_view source) {
    // ToGBundle1 gives 1 and ToGBundle4 gives 4, so the four enum values must follow one another
    // and the rows must stand at the same places in the table. Index 0 is not reached by these
    // types.
    const int index = static_cast<int>(row.type) - static_cast<int>(ItemType::ToGBundle1) + 1;
    std::vector<GiftItem> gifts = row.RollGifts();
    // What is paid is never left out: a pick that has been lost since is made for him.
    if (index == kPickBundle) {
        // Taken before the list is cut, because the first gift is the fallback. The fallback is
        // worked out even when a choice exists, and at throws on an empty list, so this bundle
        // must roll at least one gift.
        const GiftItem pick = SaleGoods::OrderedChoice(row.productID).value_or(gifts.at(0));
        // From the gifts A, B, C, D with B picked, D is kept here and B is put before it, which
        // gives B, D.
        gifts = GiftBesidePick(gifts);
        gifts.insert(gifts.begin(), pick);
    }
    // The index is added to the source, so that each bundle is told apart there.
    RewardUtils::GiveGifts(gifts, true, std::string(source) + std::to_string(index), std::to_string(index));
    CountBundle(index);
    return gifts;
}

const FeatureRow<StoreShelf> kTrialShelf{
    {.add = [](IAPManager& manager) { manager.AddProducts(TableKind::TrialOfGodBundle); }}};
using TrialKind = FeatureRow<PurchaseKind>;
// All kinds share one giver, which tells them apart by the type of the row. Another paid bundle
// needs a line here and the enum value right after ToGBundle4.
const TrialKind kTrialKinds[] = {
    TrialKind({ItemType::ToGBundle1, AnalyticsConstants::trial_of_god_bundle, GiveTrialBundle}),
    TrialKind({ItemType::ToGBundle2, AnalyticsConstants::trial_of_god_bundle, GiveTrialBundle}),
    TrialKind({ItemType::ToGBundle3, AnalyticsConstants::trial_of_god_bundle, GiveTrialBundle}),
    TrialKind({ItemType::ToGBundle4, AnalyticsConstants::trial_of_god_bundle, GiveTrialBundle})};

}  // namespace

// Template Trial/BundleCard.
class TrialOfGodItemBundleBaseUi : public Component {
  public:
    Ref<ListItemViewUI> listItemViews;
    Ref<Label> textTitle, textLimit, textPrice;
    Ref<Image> picture;
    Ref<VipBonusUI> vipBonus;
    Ref<CanvasGroup> btnBuy;

    static void Describe(Type<TrialOfGodItemBundleBaseUi>& t) {
        using B = TrialOfGodItemBundleBaseUi;
        t.Base<Component>();
        t.Field("listItemViews", &B::listItemViews);
        t.Field("textTitle", &B::textTitle);
        t.Field("textLimit", &B::textLimit);
        t.Field("textPrice", &B::textPrice);
        t.Field("picture", &B::picture);
        t.Field("vipBonus", &B::vipBonus);
        t.Field("btnBuy", &B::btnBuy);
        // The template's BuyClick action leads to OnClickBuy and not to the virtual method of that
        // name, so a tap passes the limit check first, whatever the kind of card.
        t.Action("BuyClick", &B::OnClickBuy);
    }

    // Has to run before the card can be drawn or bought, as both read the row and the index. The
    // card keeps a pointer to the row and no copy, so the row must outlive it.
    void SetDataBundle(int bundleIndex, const SaleBundleItemData& row) {
        index = bundleIndex;
        itemDataBundle = &row;
        vipBonus->SetActive(row.vipPoint > 0);
        vipBonus->SetData(row.vipPoint);
        picture->sprite = Sprite::Find("Trial/offering_" + std::to_string(index));
        ShowUi();
        ShowRewards();
    }

  protected:
    virtual void ShowRewards() = 0;
    virtual void BuyClick() {
        // Put aside before the order is made: GiveTrialBundle later asks for the ordered choice by
        // this product id.
        SaleGoods::SetAsideChoices({itemDataBundle->productID});
        ShopService::Buy(*itemDataBundle, {this, &TrialOfGodItemBundleBaseUi::ShowBought});
    }

    // The gifts are only shown here, not given. The purchase must be counted before this call, or
    // the card would be redrawn with the old number left.
    void ShowBought(bool isBought, const std::vector<GiftItem>& gifts) {
        if (!isBought) return;
        Popups::ShowGiftPopup(gifts);
        ShowUi();
    }

    // With a limit of 3 he can buy at 0, 1 and 2 purchases, and the card is sold out at 3.
    bool IsLeft() const { return Purchases() < itemDataBundle->limitTotalNumber; }

    const SaleBundleItemData* itemDataBundle = nullptr;
    int index = 0;

  private:
    int Purchases() const {
        return BaseUser::Instance()
            .TrialOfGodsUserData.DataChildQuantityBundlePurchased.QuantityBundlePurchased(index);
    }

    void ShowUi() {
        textTitle->SetText(LocalizeUtils::GetText(fmt::format(LocalizeKey::SHOP_TRIAL_OF_GOD_BUNDLE, index)));
        // Never shows less than 0, even if more purchases are recorded than the limit allows.
        textLimit->SetText(LocalizeUtils::GetFormattedText(
            LocalizeKey::bundle_limit, {std::max(itemDataBundle->limitTotalNumber - Purchases(), 0)}));
        // A card without a price label ends here, so its button is not switched off by the limit
        // below.
        if (!textPrice) return;
        textPrice->SetText(IsLeft() ? IAPManager::Instance().GetPrice(*itemDataBundle)
                                    : LocalizeUtils::GetText(LocalizeKey::SOLD_OUT));
        btnBuy->Get<Button>()->isInteractable = IsLeft();
    }

    // The limit is checked again at the tap, as the count may have changed since the card was
    // drawn. If nothing is left, the card is only redrawn.
    void OnClickBuy() { IsLeft() ? BuyClick() : ShowUi(); }
};

class TrialOfGodItemBundleFree final : public TrialOfGodItemBundleBaseUi {
  public:
    static void Describe(Type<TrialOfGodItemBundleFree>& t) { t.Base<TrialOfGodItemBundleBaseUi>(); }
    void OnWake() override {
        // Gives the reason why the button cannot be used. Before the card has its row, only the
        // videos can be asked, and the null test must come first because IsLeft reads the row.
        // Once the limit is reached, that is the reason given, whatever the state of the videos.
        ButtonLook::Of(*btnBuy).askWhyNot = [this] {
            return !itemDataBundle || IsLeft()
                       ? AdsManager::Instance().WhyNoVideo(AdsPlacementType::ToGBundle)
                       : LocalizeUtils::GetText(LocalizeKey::WARNING_CANT_BUY_MORE_BUNDLE);
        };
    }

  private:
    // The roll is kept as it is shown, and HandleRewardVideo gives this same list. ShowUi does not
    // roll again, so a further video on the same card gives the same gifts.
    void ShowRewards() override { listItemViews->SetData(listGifts = itemDataBundle->RollGifts()); }

    void BuyClick() override {
        AdsManager::Instance().ShowRewardAds(AdsPlacementType::ToGBundle,
                                             {this, &TrialOfGodItemBundleFree::HandleRewardVideo});
    }

    // This bundle does not pass through GiveTrialBundle, so it is given and counted here. A video
    // that was not finished gives nothing and uses up no purchase.
    void HandleRewardVideo(bool isFinished) {
        if (!isFinished) return;
        RewardUtils::GiveGifts(listGifts, true, AnalyticsConstants::trial_of_god_bundle_ads);
        CountBundle(index);
        ShowBought(true, listGifts);
    }

    std::vector<GiftItem> listGifts;  // he gets what he sees
};
REGISTER_COMPONENT(TrialOfGodItemBundleFree);

class TrialOfGodItemBundleNormal final : public TrialOfGodItemBundleBaseUi {
  public:
    Ref<Image> bgrItem;
    SOSprite spriteBgrItem;

    static void Describe(Type<TrialOfGodItemBundleNormal>& t) {
        t.Base<TrialOfGodItemBundleBaseUi>();
        t.Field("bgrItem", &TrialOfGodItemBundleNormal::bgrItem);
        t.Field("spriteBgrItem", &TrialOfGodItemBundleNormal::spriteBgrItem);
    }

  private:
    // Nothing is drawn for the card: the purchase would draw something else.
    void ShowRewards() override {
        listItemViews->SetData(
            std::vector<GiftItem>(itemDataBundle->itemList.begin(), itemDataBundle->itemList.end()));
        // Bundle 3 takes background 1, bundle 4 takes background 2, and the others take background
        // 0.
        bgrItem->sprite = spriteBgrItem.GetSprite(index == 4 ? 2 : index == 3 ? 1 : 0);
    }
};
REGISTER_COMPONENT(TrialOfGodItemBundleNormal);

// The gift that he picks.
class TrialOfGodSelectedItemUI final : public Component {
  public:
    Ref<ItemViewUI> iconSelect;
    Ref<SceneObject> goAddIcon, changeGo;
    std::vector<Ref<Image>> choices;  // what he can pick, until he has

    static void Describe(Type<TrialOfGodSelectedItemUI>& t) {
        t.Base<Component>();
        t.Field("choices", &TrialOfGodSelectedItemUI::choices);
        t.Field("iconSelect", &TrialOfGodSelectedItemUI::iconSelect);
        t.Field("goAddIcon", &TrialOfGodSelectedItemUI::goAddIcon);
        t.Field("changeGo", &TrialOfGodSelectedItemUI::changeGo);
        t.Action("OnClickBtnSelect", &TrialOfGodSelectedItemUI::OnClickBtn);
    }

    // The key is the product id of the bundle, under which the pick is stored. Slots beyond the
    // number of gifts are hidden, so a bundle with fewer choices leaves no stale icons.
    void SetDataSelectItem(std::vector<GiftItem> gifts, std::string key) {
        _listSelect = std::move(gifts);
        _key = std::move(key);
        for (size_t i = 0; i < choices.size(); ++i) {
            choices[i]->Object().SetActive(i < _listSelect.size());
            if (i < _listSelect.size())
                choices[i]->sprite = PathUtils::GetIcon(_listSelect[i].type, _listSelect[i].id, 0, true);
        }
        ShowUi();
    }

  private:
    // Either the sign to add a gift is shown, or the pick together with the sign to change it.
    void ShowUi() {
        const std::optional<GiftItem> pick = PickFor(_key);
        goAddIcon->SetActive(!pick);
        changeGo->SetActive(pick.has_value());
        iconSelect->SetActive(pick.has_value());
        if (pick) iconSelect->SetData(*pick, {}, true, false);
    }

    // The present pick is not offered again: from A, B and C with B picked, he chooses between A
    // and C. Without a pick all of them are offered.
    void OnClickBtn() {
        std::vector<GiftItem> others = _listSelect;
        if (const std::optional<GiftItem> pick = PickFor(_key))
            std::erase_if(others, [&](const GiftItem& choice) { return choice.CheckSame(*pick); });
        RewardPicker::SelectItemBase({this, &TrialOfGodSelectedItemUI::HandleSelectItem}, others);
    }

    // Stored first, since ShowUi reads the pick back from the shop data.
    void HandleSelectItem(const GiftItem& pick) {
        BaseUser::Instance().ShopData.SetItemSelected(_key, pick);
        ShowUi();
    }

    std::vector<GiftItem> _listSelect;
    std::string _key;
};
REGISTER_COMPONENT(TrialOfGodSelectedItemUI);

class TrialOfGodItemBundleSelected final : public TrialOfGodItemBundleBaseUi {
  public:
    Ref<TrialOfGodSelectedItemUI> pickSlot;

    static void Describe(Type<TrialOfGodItemBundleSelected>& t) {
        t.Base<TrialOfGodItemBundleBaseUi>();
        t.Field("pickSlot", &TrialOfGodItemBundleSelected::pickSlot);
    }

  private:
    // One roll is split in two: of four gifts, the fourth goes to the list and the first three to
    // the slot. The list must be served first, because the resize drops the fourth.
    void ShowRewards() override {
        std::vector<GiftItem> gifts = itemDataBundle->RollGifts();
        listItemViews->SetData(GiftBesidePick(gifts));
        gifts.resize(std::min(gifts.size(), kChoices));
        pickSlot->SetDataSelectItem(std::move(gifts), itemDataBundle->productID);
    }

    void BuyClick() override {
        // Nothing is ordered until he has picked; he is asked to do so instead.
        if (PickFor(itemDataBundle->productID)) return TrialOfGodItemBundleBaseUi::BuyClick();
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
    }
};
REGISTER_COMPONENT(TrialOfGodItemBundleSelected);

REGISTER_COMPONENT(TrialOfGodBundleContent);

void TrialOfGodBundleContent::Describe(Type<TrialOfGodBundleContent>& t) {
    t.Base<Component>();
    t.Field("goContent", &TrialOfGodBundleContent::goContent);
    t.Field("itemFree", &TrialOfGodBundleContent::itemFree);
    t.Field("itemSelected", &TrialOfGodBundleContent::itemSelected);
    t.Field("itemNormal", &TrialOfGodBundleContent::itemNormal);
}

void TrialOfGodBundleContent::ShowUi() {
    // The cards are made once, and later visits to the page keep them as they are.
    if (goContent->ChildCount() > 0) return;
    int index = 0;
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::TrialOfGodBundle>()) {
        // The price is looked at first, so a row without a price gets the free card at any place
        // in the table. The card with the choice goes by place alone, and must therefore stay in
        // step with kPickBundle.
        SceneObject& card = (row->price <= 0        ? itemFree
                             : index == kPickBundle ? itemSelected
                                                    : itemNormal)
                                ->Instantiate(*goContent);
        card.name = "bundle_" + std::to_string(index);
        // Each template must carry one of the card classes, which is found here by their common
        // base.
        card.Get<TrialOfGodItemBundleBaseUi>()->SetDataBundle(index++, *row);
    }
}
