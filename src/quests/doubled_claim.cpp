/*
 * Decides how a claim is paid: plainly, or doubled for a video. OfferDouble pays at once when
 * there is no video, sends members straight to it and asks the others through Ask, whose answer
 * leads to `pay` or to the video.
 */
#include "quests/doubled_claim.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popup_data.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "services/ads_manager.h"

// The answer comes after this function has returned, so the lambda holds copies of its arguments.
// Without a network it opens the question again and then the notice, and `pay` stays uncalled
// until a later answer.
static void Ask(AdsPlacementType placement, const std::vector<GiftItem>& gifts, const Callback<bool>& pay) {
    auto answer = [=](bool wantsVideo) {
        if (!wantsVideo) return pay(false);
        if (GlobalFunction::IsConnected()) return AdsManager::Instance().ShowRewardAds(placement, pay);
        Ask(placement, gifts, pay);  // the video is not lost with the network
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(GlobalFunction::HowToConnect()));
    };
    QuestionData question;
    question.details = LocalizeUtils::GetText(LocalizeKey::double_reward_ads);
    question.btnExitName = LocalizeUtils::GetText(LocalizeKey::CLAIM);
    question.items = gifts;
    question.callback = {pay.Owner(), "double", answer};
    SSSceneManager::Instance().PopUp(SceneNameConstants::FASTER_BATTLE_QUESTION, question);
}

void DoubledClaim::OfferDouble(AdsPlacementType placement, std::vector<GiftItem> gifts, Callback<bool> pay) {
    AdsManager& ads = AdsManager::Instance();
    // Here `pay` runs before OfferDouble returns, so callers must be ready for it.
    if (!ads.CanOfferVideo(placement)) return pay(false);
    if (PlayerView::Current().HasMembership()) return ads.ShowRewardAds(placement, pay);  // there is no catch
    Ask(placement, gifts, pay);
}
