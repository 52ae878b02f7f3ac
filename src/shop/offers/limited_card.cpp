/*
 * Fills the card of a bundle whose purchases may be limited. Show() sets Count(), which the
 * derived card supplies, against Limit(), and IsSoldOut() decides between the button and the sign
 * that it is sold out.
 */
#include "shop/offers/limited_card.h"

#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "shop/offers/state_button.h"

void LimitedBundleCard::Describe(Type<LimitedBundleCard>& t) {
    t.Base<ShopItemUI>();
    t.Field("lbLimit", &LimitedBundleCard::lbLimit);
    t.Field("soldOut", &LimitedBundleCard::soldOut);
    t.Field("uiButton", &LimitedBundleCard::uiButton);
}

int LimitedBundleCard::LimitOf(const ShopItemData& row) {
    // A total limit wins over a daily one: 3 and 1 give 3, 0 and 2 give 2, 0 and 0 mean no limit.
    return row.limitTotalNumber > 0 ? row.limitTotalNumber : row.limitNumberInDay;
}

bool LimitedBundleCard::IsSoldOut() const { return Limit() > 0 && Count() >= Limit(); }

void LimitedBundleCard::Show() {
    lbPercent->Object().Parent()->SetActive(data->bonus > 0);
    lbPercent->SetText(Wording::Percent(data->bonus));
    bonusVipPoint->SetActive(data->GetVipPoint() > 0);
    bonusVipPoint->SetData(Wording::Number(data->GetVipPoint()));
    lbLimit->Object().Parent()->SetActive(Limit() > 0);
    // A count past the limit, say 4 of 3, is shown as 0 left and not as -1.
    lbLimit->SetText(LocalizeUtils::GetFormattedText(
        data->IsLimitNumberInDay() ? LocalizeKey::daily_bundle_limit : LocalizeKey::bundle_limit,
        {std::max(Limit() - Count(), 0)}));
    soldOut->SetActive(IsSoldOut());
    uiButton->SetActive(!IsSoldOut());
}
