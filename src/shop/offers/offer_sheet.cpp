/*
 * Draws an offer on the shared sheet and checks that the player has made his choices in it. Show
 * fills in gifts, worth and price; ShowOwned may write over worth and price, so it has to come
 * after Show. ListedGifts serves both ShowGifts and RequireChoices, because a choice is kept under
 * a key made from the row and the gift's place, and both must count places alike.
 */
#include "shop/offers/offer_sheet.h"

#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"
#include "shop/offers/gift_row.h"
#include "shop/store/iap_manager.h"

REGISTER_COMPONENT(OfferSheet);

static float DiscountOf(const ShopItemData& row) {
    // A price of 5 that was 20 gives 75. Without an earlier price there is no discount, and the
    // test also keeps zero out of the division.
    return row.pricePrevious > 0 ? (1 - row.price / row.pricePrevious) * 100 : 0;
}

std::string ValueText(const ShopItemData& row, Worth worth) {
    const float discount = DiscountOf(row);
    if (worth == Worth::Discount) return Wording::Fill("-{0:00}%", {discount}).value();
    // The old price as a share of the new one: a discount of 75 gives 100 / 0.25 = 400.
    return Wording::Fill("{0:00}%", {100 / (1 - discount / 100)}).value();
}

// Each gift at its place in the row, under which its choice is kept.
static std::vector<GiftItem> ListedGifts(const ShopItemData& row) {
    if (const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&row))
        return WithoutOwned(bundle->GiftsToShow());
    if (row.GetGiftsConfig().empty()) return row.RollGifts();
    std::vector<GiftItem> gifts = row.GetGiftsConfig();
    // Added last, so the places of the gifts before it stay as they are.
    if (row.vipPoint > 0) gifts.push_back(*row.GetVipPointItem());
    return gifts;
}

void OfferSheet::Describe(Type<OfferSheet>& t) {
    t.Base<Component>();
    t.Field("picture", &OfferSheet::picture);
    t.Field("lbPercent", &OfferSheet::lbPercent);
    t.Field("lbWorth", &OfferSheet::lbWorth);
    t.Field("scrollView", &OfferSheet::scrollView);
    t.Field("timeRemain", &OfferSheet::timeRemain);
    t.Field("buyBtn", &OfferSheet::buyBtn);
    t.Field("lbPrice", &OfferSheet::lbPrice);
    t.Field("notAgainToday", &OfferSheet::notAgainToday);
    t.Field("note", &OfferSheet::note);
    t.Field("complete", &OfferSheet::complete);
}

void OfferSheet::Show(const ShopItemData& row, Worth worth) {
    ShowGifts(&row);
    // Without a discount the value would read 100%, which says nothing, so an empty text hides the
    // star.
    ShowValue(worth == Worth::Discount || DiscountOf(row) > 0 ? ValueText(row, worth) : "", worth);
    lbPrice->SetText(IAPManager::Instance().GetPrice(row));
}

void OfferSheet::ShowGifts(const ShopItemData* row) {
    std::vector<std::pair<GiftItem, int>> shown;  // with their places
    int place = 0;
    for (GiftItem& gift : row ? ListedGifts(*row) : std::vector<GiftItem>()) {
        // Looked up anew for each gift, since emplace_back may move the vector's storage.
        const auto heap = std::ranges::find(shown, ItemType::Ruby, [](auto& of) { return of.first.type; });
        if (gift.type == ItemType::Ruby && heap != shown.end())
            heap->first.quantity += gift.quantity;  // what he has already makes one heap of rubies
        else
            shown.emplace_back(std::move(gift), place);
        // Merged rubies count too. Rubies 10, a hero, rubies 5 and a chest give three entries: 15
        // rubies at place 0, the hero at 1, the chest at 3.
        ++place;
    }
    Fill<SaleBundleGiftItemUI>(
        *scrollView->content, shown, [row](SaleBundleGiftItemUI& view, const auto& listed, int) {
            const auto& [gift, placeInRow] = listed;
            // A null row leaves the list empty, so row is not dereferenced then.
            if (RewardUtils::IsPlayersChoice(gift))
                view.ShowGiftToChoose(gift, false, DataUtils::GetKeySelected(*row, placeInRow));
            else
                view.SetSaleBundleData(gift);
        });
    ArrangeGifts(*scrollView);
}

void OfferSheet::ShowOwned(bool isOwned) {
    complete->SetActive(isOwned);
    scrollView->Object().SetActive(!isOwned);
    note->SetActive(!isOwned);
    SceneUtils::SetStateButton(*buyBtn, !isOwned);
    if (!isOwned) return;
    ShowValue("", Worth::Value);
    lbPrice->SetText(LocalizeUtils::GetText(LocalizeKey::OWNED));
}

void OfferSheet::ShowValue(const std::string& text, Worth worth) {
    lbPercent->Object().Parent()->SetActive(!text.empty());
    lbPercent->SetText(text);
    lbWorth->SetText(LocalizeUtils::GetText(worth == Worth::Value ? "shop/value" : "shop/sale"));
}

void OfferSheet::ShowTime(std::optional<int64_t> secondsLeft) {
    timeRemain->Object().SetActive(secondsLeft.has_value());
    if (secondsLeft) timeRemain->EndsIn(*secondsLeft);
}

bool OfferSheet::RequireChoices(const ShopItemData& row) {
    int place = 0;
    for (const GiftItem& gift : ListedGifts(row)) {
        // The place moves on before the test below, so gifts without a choice are counted just as
        // in ShowGifts.
        const std::string key = DataUtils::GetKeySelected(row, place++);
        if (!RewardUtils::IsPlayersChoice(gift) || BaseUser::Instance().ShopData.GetItemSelected(key))
            continue;
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
        return false;
    }
    return true;
}
