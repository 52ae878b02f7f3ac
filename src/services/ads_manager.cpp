/*
 * Runs reward videos for the whole game: one request at a time passes from ShowRewardAds through
 * ShowOrRefuse to a service, and comes back through EndAdRequest, which lifts the cover, tells the
 * player, counts the video and answers the caller. The request lives in callback, _adsPlacement
 * and adsId, so a new request overwrites the one before. Init must have filled adsService before a
 * service can be found. lastViewVideo is shared by the start, the end and the rest check. Three
 * static rows reset and make the world map's request for ads and add a test button.
 */
#include "services/ads_manager.h"

#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "engine/canvas/canvas.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "services/game_analytics.h"
#include "services/reward_video_services.h"

REGISTER_COMPONENT(AdsManager);

// Lowers the flag when the menu opens, so the next visit to the world map asks for ads again.
static const FeatureRow<StartStep> kReloadAdsLater{
    {.moment = StartMoment::MenuOpened, .run = [] { AdsManager::Instance().SetHasAskedForAds(false); }}};

static const FeatureRow<WorldMapStep> kRequestAds{{
    .moment = VisitMoment::Enabling,
    .order = 5,
    .run =
        [](WorldMapScene&) {
            AdsManager& ads = AdsManager::Instance();
            // The flag goes up after these checks, so a visit without a connection or before Init
            // has succeeded leaves it down, and a later visit tries again.
            if (!GlobalFunction::IsConnected() || !ads.IsInitialize() || ads.hasAskedForAds) return;
            ads.SetHasAskedForAds(true);
            ads.RequestAds();
        },
}};

// Shown in test builds alone. Its placement, IAP_PROMO, goes to the first service without a
// question whether a video is ready.
static const FeatureRow<WorldMapDoor> kTestPromoDoor{{
    .place = DoorPlace::Folded,
    .order = 99,
    .button = "PromoButton",
    .icon = "UI/video",
    .text = "worldmap/test_ad",
    .isShown = [] { return BuildSettings::Instance().IsTest; },
    .entry =
        [](Action) {
            auto log = [](bool isWatched) {
                Log::Info(std::string("IAP promo result: ") + (isWatched ? "True" : "False"));
            };
            AdsManager::Instance().ShowRewardAds(AdsPlacementType::IAP_PROMO, {nullptr, "promo", log});
        },
}};

static constexpr std::chrono::seconds kUsualVideo{15};

static void CoverForAd(float timeOut) {
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().ShowLoading(0.5f, timeOut);
}
static void UncoverAfterAd(bool isForced) {
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().HideLoading(isForced);
}

AdsData& AdsManager::Data() { return BaseUser::Instance().AdsData; }

void AdsManager::Init() {
    Log::Info("[Ads] Init ads");
    // One second back, so the rest that RequireRest asks for is over almost at once after the
    // start.
    lastViewVideo = TimeManager::Instance().Now() - std::chrono::seconds(1);
    try {
        for (AdsType type : adsConfig.config) {
            if (type == AdsType::MAX)
                adsService.push_back(std::make_shared<MaxMediationAds>());
            else
                adsService.push_back(std::make_shared<IronSourceService>());
            // The service is in the list before it is initialized. If this throws, the loop stops,
            // the service stays listed and isInit stays false, so the world map does not ask for
            // ads.
            adsService.back()->Initialize();
        }
        isInit = true;
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

IAdsService* AdsManager::GetAdsService(int index) const {
    // A negative index becomes a huge size_t, so it gives nullptr just like one past the end.
    return static_cast<size_t>(index) < adsService.size() ? adsService[static_cast<size_t>(index)].get()
                                                          : nullptr;
}

IAdsService* AdsManager::FindReady(AdsPlacementType placement) const {
    // The order of adsConfig.config decides: the first service that is ready wins.
    for (const auto& service : adsService)
        if (service->CanShowAds(placement)) return service.get();
    return nullptr;
}

bool AdsManager::CanOfferVideo(AdsPlacementType placement) const {
    try {
        return Data().CanWatchAds(placement) &&
               (PlayerView::Current().HasMembership() || FindReady(placement));
    } catch (const std::exception& e) {
        Log::Exception(e);
        return false;
    }
}

std::string AdsManager::WhyNoVideo(AdsPlacementType placement) const {
    // The daily limit comes first because it holds for members too. Members skip the check of the
    // connection, as they are paid without a video.
    if (!Data().CanWatchAds(placement)) return LocalizeUtils::GetText(LocalizeKey::MAX_ADS_PER_DAY);
    // One that is loaded waits for the network to come back.
    if (!PlayerView::Current().HasMembership() && !GlobalFunction::IsConnected())
        return LocalizeUtils::GetText(GlobalFunction::HowToConnect());
    return CanOfferVideo(placement) ? "" : LocalizeUtils::GetText(LocalizeKey::NO_VIDEO);
}

void AdsManager::RequestAds() {
    try {
        // One try covers the whole loop: a service that throws keeps those after it from being
        // asked.
        for (const auto& service : adsService) service->RequestAds();
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

double AdsManager::SecondsSinceVideo() const {
    const std::chrono::duration<double> passed = TimeManager::Instance().Now() - lastViewVideo;
    // lastViewVideo lies ahead while a video is in its first 15 seconds. The difference is then
    // negative, and 15 is given instead: 4 seconds into a video, passed is -11 and the answer 15.
    return passed.count() < 0 ? static_cast<double>(kUsualVideo.count()) : passed.count();
}

bool AdsManager::RequireRest() const {
    if (SecondsSinceVideo() > VIEW_ADS_INTERVAL) return true;
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::NO_VIDEO));
    return false;
}

void AdsManager::ShowRewardAds(AdsPlacementType placement, Callback<bool> done, int id) {
    CoverForAd(30);
    GameAnalytics::AdsClick(placement, id);
    // The request must be stored before ShowOrRefuse, which may reach EndAdRequest within the
    // call. A caller that still waited is dropped without an answer.
    callback = std::move(done);
    _adsPlacement = placement;
    adsId = id;
    try {
        ShowOrRefuse(placement);
    } catch (const std::exception& e) {
        Log::Exception(e);
        EndAdRequest(ShowAdsResult::FAILED);
    }
}

void AdsManager::ShowOrRefuse(AdsPlacementType placement) {
    if (!Data().CanWatchAds(placement)) return EndAdRequest(ShowAdsResult::MAX_ADS_PER_DAY);
    // Stands after the daily limit and before the connection: a member is held to the limit but
    // can be paid offline.
    if (PlayerView::Current().HasMembership()) {
        EndAdRequest(ShowAdsResult::FINISHED);
        return Log::Info("ignore ads when open membership");
    }
    if (!GlobalFunction::IsConnected()) return EndAdRequest(ShowAdsResult::NO_INTERNET_CONNECT);
    IAdsService* service = placement == AdsPlacementType::IAP_PROMO ? GetAdsService(0) : FindReady(placement);
    if (!service) {
        Log::Info("[Ads] Ads not found");
        return EndAdRequest(ShowAdsResult::FAILED);
    }
    // Both this and the cover come before ShowAds, since a service may end the request inside that
    // call; done afterwards, they would overwrite the time of the end and cover the screen again.
    lastViewVideo = TimeManager::Instance().Now() + kUsualVideo;
    CoverForAd(0);  // a video takes as long as it takes
    service->ShowAds(placement);
}

void AdsManager::EndAdRequest(ShowAdsResult result) {
    // FINISHED has no row, so a video watched to its end shows no notice.
    static constexpr std::pair<ShowAdsResult, std::string_view> kNotices[] = {
        {ShowAdsResult::FAILED, LocalizeKey::NO_VIDEO},
        {ShowAdsResult::SKIPPED, LocalizeKey::SKIP_VIDEO},
        {ShowAdsResult::MAX_ADS_PER_DAY, LocalizeKey::MAX_ADS_PER_DAY},
        {ShowAdsResult::NO_INTERNET_CONNECT, LocalizeKey::REQUIRE_INTERNET}};
    const bool isFinished = result == ShowAdsResult::FINISHED;
    const Callback<bool> done = std::exchange(callback, {});  // it may ask for the next video
    lastViewVideo = TimeManager::Instance().Now();
    try {
        UncoverAfterAd(true);
        for (const auto& [outcome, notice] : kNotices)
            if (outcome == result) Popups::ShowNotifyPopup(LocalizeUtils::GetText(notice));
        if (isFinished) {
            // Counting reads _adsPlacement and adsId, so it must come before done, which may start
            // another request and replace them.
            CountAdsInDay(_adsPlacement);
            SaveCountRewardVideoAds(1);
            GameAnalytics::AdsReward(_adsPlacement, adsId);
            EventManager::OnVideoFinished();
        }
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
    // Whatever went wrong in the counting, who has watched is paid.
    try {
        done(isFinished);
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

void AdsManager::OnCloseAds() {
    // Restarts the rest but leaves the request open: the stored callback is answered by
    // EndAdRequest alone.
    lastViewVideo = TimeManager::Instance().Now();
    try {
        UncoverAfterAd(false);
        callbackRewardVideoClose();
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

void AdsManager::CountAdsInDay(AdsPlacementType placement) {
    Data().CountAdsInDay(placement);
    Data().SaveData();  // with what it pays, also while the game stands still
}

void AdsManager::SaveCountRewardVideoAds(int increment) {
    Preferences& kept = Preferences::Instance();
    kept.SetInt(PlayerPrefsConstants::REWARD_VIDEO_COUNT,
                kept.GetInt(PlayerPrefsConstants::REWARD_VIDEO_COUNT) + increment);
}
