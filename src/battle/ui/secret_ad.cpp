/*
 * Keeps a video offer for a battle: a button with a ring that fills while it can be pressed.
 * OnWake hides the button and starts Refresh, which hides it again and books its own next run.
 * Show stops that loop, saves when the next offer may come and lets Hide run after
 * timeShowSeconds. A click holds the offer open until the video reports back, and both ends pass
 * through Hide, which starts Refresh again.
 */
#include "battle/ui/secret_ad.h"

#include "data/formulas/random_utils.h"
#include "data/names/analytics_names.h"
#include "data/records/gift_tables.h"
#include "data/records/special_item.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "engine/storage/preferences.h"
#include "framework/popups/popups.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"

REGISTER_COMPONENT(BattleSecretRewardAds);

void BattleSecretRewardAds::Describe(Type<BattleSecretRewardAds>& t) {
    t.Base<Component>();
    t.Field("adsGo", &BattleSecretRewardAds::adsGo);
    t.Field("imageFillAmount", &BattleSecretRewardAds::imageFillAmount);
    t.Field("timeShowSeconds", &BattleSecretRewardAds::timeShowSeconds);
    t.Field("timeReShowSeconds", &BattleSecretRewardAds::timeReShowSeconds);
}

void BattleSecretRewardAds::OnWake() {
    adsGo->SetActive(false);
    imageFillAmount->fill = 0;
    adsGo->SetData({this, &BattleSecretRewardAds::HandleOnClick});
    TimerService::Instance().Invoke(this, &BattleSecretRewardAds::Refresh,
                                    static_cast<float>(RandomUtils::Range(5, 10, otherDice)));
}

void BattleSecretRewardAds::Refresh() {
    adsGo->SetActive(false);
    // Seconds until the saved time; zero or less once it has passed. With the defaults, an offer
    // that ends after 10 seconds leaves 290, so Refresh runs again 291 seconds later.
    const int64_t wait =
        Preferences::Instance().GetInt(keySecretRewardAds) - TimeManager::Instance().NowInSeconds();
    TimerService::Instance().Invoke(this, &BattleSecretRewardAds::Refresh,
                                    wait < 1 ? timeShowSeconds : static_cast<float>(wait + 1));
}

void BattleSecretRewardAds::Show() {
    // Counted from the start of the offer, so one that nobody presses uses up the wait as well.
    const int64_t next = TimeManager::Instance().NowInSeconds() + static_cast<int64_t>(timeReShowSeconds);
    Preferences::Instance().SetInt(keySecretRewardAds, static_cast<int>(next));
    // It would hide the offer before its time; the offer's end starts it again.
    TimerService::Instance().CancelInvoke(this, &BattleSecretRewardAds::Refresh);
    adsGo->SetActive(true);
    TouchDelay::Begin(adsGo->Object(), 0.5f);
    imageFillAmount->fill = 0;
    // A fill still running from an earlier Show would write to the same image.
    Tween::Stop(imageFillAmount->Object());
    Tween::Value(imageFillAmount->Object(), 0, 1, timeShowSeconds,
                 [image = imageFillAmount](float part) { image->fill = part; });
    TimerService::Instance().Invoke(this, &BattleSecretRewardAds::Hide, timeShowSeconds);
}

void BattleSecretRewardAds::Hide() {
    // OnVideo calls this directly too, so a timed Hide still pending must not run a second time.
    TimerService::Instance().CancelInvoke(this, &BattleSecretRewardAds::Hide);
    Refresh();
}

void BattleSecretRewardAds::HandleOnClick() {
    // Otherwise the timer could take the button away and start Refresh while the video still
    // plays.
    TimerService::Instance().CancelInvoke(this, &BattleSecretRewardAds::Hide);
    AdsManager::Instance().ShowRewardAds(AdsPlacementType::SecretRewardAds,
                                         {this, &BattleSecretRewardAds::OnVideo});
}

void BattleSecretRewardAds::OnVideo(bool isWatched) {
    // Before the check, so that a video broken off also ends the offer and starts Refresh again.
    Hide();
    if (!isWatched) return;
    // Both draws go into one list, so that one grant and one popup cover them.
    std::vector<GiftItem> gifts = GiftBoxRow::Draw(TableKind::BATTLE_SECRET_REWARD_ADS_GEM, 0, 1);
    AppendGifts(gifts, GiftBoxRow::Draw(TableKind::BATTLE_SECRET_REWARD_ADS_POWER, 0, 1));
    RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::secret_reward_ads);
    Popups::ShowGiftPopup(gifts);
}
