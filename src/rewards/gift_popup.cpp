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
void RewardGiftPopupScene::SayOnce(const std::string& hint) { hintOnce = {hint, Scene().RealTime() + 1}; }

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
    const auto [once, until] = std::exchange(hintOnce, {});
    if (given.Details.empty() && Scene().RealTime() < until) given.Details = once;
    textTitle->SetText(given.Title.empty() ? LocalizeUtils::GetText(LocalizeKey::REWARDS_NAME) : given.Title);
    hint->SetText(given.Details.empty() ? LocalizeUtils::GetText("reward/touch_for_details") : given.Details);

    // One row, two rows, or more that scroll: then the third looks out below, so that one sees it goes on.
    constexpr int NumberChild1Row = 6, NumberChild2Row = 12;
    constexpr float kRow = 156;
    std::ranges::transform(given.Gifts, given.Gifts.begin(), AsReceived);
    const std::vector<GiftItem> gifts = RewardUtils::CompactGift(given.Gifts);
    const int rows = (static_cast<int>(gifts.size()) + NumberChild1Row - 1) / NumberChild1Row;
    const bool scrolls = std::ssize(gifts) > NumberChild2Row;
    const float shown = scrolls ? 2.4f : static_cast<float>(std::max(rows, 1));
    // As wide as its gifts, but never narrower than the hint below them.
    const int narrowest = given.Details.empty() ? 3 : 4;
    const auto columns =
        static_cast<float>(std::clamp(static_cast<int>(gifts.size()), narrowest, NumberChild1Row));
    panel->SetSize({76 + columns * kRow, 170 + shown * kRow});
    listItemViewUI->SetData(gifts);
    scrollRect->isInteractable = scrolls;
    scrollRect->SetOffset({0, 0});
    OutcomeSound::GiftsReceived();
}
