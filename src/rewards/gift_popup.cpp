/*
 * Shows received gifts in a panel sized to fit them. OnSet brings the kinds of data it accepts
 * into one form, settles the title and hint, then works out rows and columns from the compacted
 * list. A hint left through SetHintOnce waits in a static and is used up by the next OnSet.
 */
#include "rewards/gift_popup.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/sound/outcome_sound.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(RewardGiftPopupScene);

void RewardGiftPopupScene::Describe(Type<RewardGiftPopupScene>& t) {
    t.Base<SSController>();
    t.Field("panel", &RewardGiftPopupScene::panel);
    t.Field("listItemViewUI", &RewardGiftPopupScene::listItemViewUI);
    t.Field("scrollRect", &RewardGiftPopupScene::scrollRect);
    t.Field("textTitle", &RewardGiftPopupScene::textTitle);
    t.Field("hint", &RewardGiftPopupScene::hint);
}

static std::pair<std::string, double> hintOnce;  // until then
void RewardGiftPopupScene::SetHintOnce(const std::string& hint) {
    // Lapses once RealTime has moved on by 1, so a popup that opens much later does not show it.
    hintOnce = {hint, World::Instance().RealTime() + 1};
}

void RewardGiftPopupScene::OnSet(const Data& data) {
    RewardGiftPopupData given;
    if (data.Is<RewardGiftPopupData>())
        given = data.Get<RewardGiftPopupData>();
    else if (const auto gift = GiftOf(data))
        given.Gifts = {*gift};
    else if (const auto list = GiftListOf(data))
        given.Gifts = *list;
    else
        Log::Error("[Gift] not implement: " + data.KindName());
    // Taken out even if it is late or the popup has details of its own, so it cannot turn up on a
    // later one.
    const auto [once, until] = std::exchange(hintOnce, {});
    if (given.Details.empty() && World::Instance().RealTime() < until) given.Details = once;
    textTitle->SetText(given.Title.empty() ? LocalizeUtils::GetText(LocalizeKey::REWARDS_NAME) : given.Title);
    hint->SetText(given.Details.empty() ? LocalizeUtils::GetText("reward/touch_for_details") : given.Details);

    // As many rows as the screen holds. Of more, the next looks out below, so that one sees it goes on.
    constexpr int NumberChild1Row = 6;
    constexpr float kRow = 156, kAround = 170, kBeside = 66;  // on the panel, and above and below it
    std::ranges::transform(given.Gifts, given.Gifts.begin(), AsReceived);
    const std::vector<GiftItem> gifts = RewardUtils::CompactGift(given.Gifts);
    const int count = static_cast<int>(gifts.size());
    // Rounded up: 13 gifts need 3 rows. An empty list still gets one row, which also keeps the
    // division for the columns from dividing by zero.
    const int rows = std::max((count + NumberChild1Row - 1) / NumberChild1Row, 1);
    const int most = static_cast<int>((Canvas::ReferenceSize().y - kAround - kBeside) / kRow);
    const bool scrolls = rows > most;
    // If 5 rows fit and 6 are needed, 4.4 are shown.
    const float shown = static_cast<float>(scrolls ? most - 1 : rows) + (scrolls ? 0.4f : 0.0f);
    // As wide as its gifts, but never narrower than the hint below them.
    const int narrowest = given.Details.empty() ? 3 : 4;
    // Spreads the gifts evenly: 7 gifts in 2 rows give 4 columns, so 4 and 3 instead of 6 and 1.
    const int columns = (count + rows - 1) / rows;  // no row has one alone
    listItemViewUI->Get<Grid>()->columns = std::max(columns, 1);
    // Two gifts with the usual hint take the width of 3 columns, 76 + 3 * 156 = 544, and the
    // height of one row, 170 + 156 = 326.
    panel->SetSize({76 + static_cast<float>(std::max(columns, narrowest)) * kRow, kAround + shown * kRow});
    listItemViewUI->SetData(gifts);
    scrollRect->isInteractable = scrolls;
    // Back to the start, as the view may still be scrolled from an earlier list.
    scrollRect->SetOffset({0, 0});
    OutcomeSound::GiftsReceived();
}
