/*
 * Runs the wheel from the tap to the shown prize. SpinClick asks for a video, OnVideo draws and
 * gives the prize and counts the spin, SpinIt works out an even braking that ends on it, Frame
 * turns the wheel, and OnStopped shows the gift. Between spins, timers let the wheel swing a
 * little. The state they share is _indexReward: from 0 up it names the prize being spun for and
 * bars closing, a second spin and the idle swing; -1 means the wheel is free.
 */
#include "shop/extras/lucky_spin.h"

#include <numeric>

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/names/scene_names.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/random.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/buttons.h"
#include "home/daily_badges.h"
#include "player/base_user.h"
#include "rewards/item_view.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"

REGISTER_COMPONENT(SpinScene);

static const FeatureRow<WorldMapDoor> kSpinDoor{{
    .place = DoorPlace::Folded,
    .order = 3,
    .button = "SpinButton",
    .icon = "UI/wheel",
    .text = "worldmap/wheel",
    .badge = BadgeType::LuckySpin,
    .scene = SceneNameConstants::LUCKY_SPIN,
}};
static const FeatureRow<WorldMapBadge> kSpinBadge{{
    .order = 13,
    .type = BadgeType::LuckySpin,
    .count = [] { return DailyBadges::ShowsAfterFirstDay("SpinButton", SpinScene::RemainingSpins() > 0); },
}};

static constexpr float kRest = 5;  // seconds after a spin

static const SpinSettings& WheelConfig() { return Settings<SpinSettings>(); }

void SpinScene::Describe(Type<SpinScene>& t) {
    t.Base<SSController>();
    t.Field("listRewards", &SpinScene::listRewards);
    t.Field("wheel", &SpinScene::wheel);
    t.Field("txtNumberSpin", &SpinScene::txtNumberSpin);
    t.Field("spinButton", &SpinScene::spinButton);
    t.Field("effect", &SpinScene::effect);
    t.Field("block", &SpinScene::block);
    t.Field("audioSpin", &SpinScene::audioSpin);
    t.Field("audioWin", &SpinScene::audioWin);
    t.Action("SpinClick", &SpinScene::SpinClick);
    t.Action("OnClickExit", &SpinScene::OnClickExit);
    t.Action("ShowCounter", &SpinScene::ShowCounter);
}

int SpinScene::RemainingSpins() {
    const BaseUser& user = BaseUser::Instance();
    // The day's limit less the spins made, held between 0 and the videos left: a limit of 5 with 2
    // spun and 2 videos left gives clamp(3, 0, 2) = 2.
    return std::clamp(WheelConfig().limitWatchAds - user.Daily.DailyLucky.numberSpin, 0,
                      user.AdsData.AdsLeft(AdsPlacementType::LuckySpin));
}

// Weights 1, 3, 6 add up to 1, 4, 10; a part of 0.35 looks for 3.5 and finds place 1. The search
// leaves out the last sum, so the last place is the answer when no earlier one reaches. The
// weights must not be empty.
int SpinScene::PrizeAt(std::span<const float> weights, float part) {
    std::vector<float> sums(weights.size());
    std::partial_sum(weights.begin(), weights.end(), sums.begin());
    return static_cast<int>(std::lower_bound(sums.begin(), sums.end() - 1, part * sums.back()) -
                            sums.begin());
}

void SpinScene::OnEnable() {
    const std::vector<GiftItem>& gifts = WheelConfig().gifts;
    const bool needsNoScrolls = BaseUser::Instance().ProgressData.autoSkillData.isUnlocked;
    prizes.clear();
    for (size_t i = 0; i < listRewards.size() && i < gifts.size(); ++i) {
        // Whoever has auto skill unlocked gets the last gift in place of the tickets. OnVideo
        // gives from `prizes`, not from the settings, so what is given matches what the views
        // show.
        prizes.push_back(needsNoScrolls && gifts[i].type == ItemType::AutoTicket ? gifts.back() : gifts[i]);
        listRewards[i]->SetData(prizes.back());
    }
    _indexReward = -1;
    _rotateVelocity = 0;
    effect->SetActive(false);
    block->SetActive(false);
    ShowCounter();
    SwingAfter(1);
}

// Yesterday's spins count until the server has told that there is a new day.
static bool IsDayUnknown() {
    return SpinScene::RemainingSpins() < 1 && !TimeManager::Instance().IsSyncedTimeWithServer;
}

void SpinScene::ShowCounter() {
    txtNumberSpin->SetText(IsDayUnknown() ? "default/needs_network" : Wording::Number(RemainingSpins()));
}

void SpinScene::OnClickExit() {
    if (_indexReward < 0) Close();
}

void SpinScene::SpinClick() {
    if (RemainingSpins() > 0 && _indexReward < 0)
        AdsManager::Instance().ShowRewardAds(AdsPlacementType::LuckySpin, {this, &SpinScene::OnVideo});
}

void SpinScene::OnVideo(bool isWatched) {
    if (!isWatched) return;
    {
        // The key is the day's number times 100 plus the spins left: day 20000 with 3 left gives
        // 2000003. Days do not overlap while fewer than 100 spins are left. It has to be read
        // before the spin is counted below.
        const OwnLuck luck("wheel", TimeManager::Instance().NowInDays() * 100 + RemainingSpins());
        // Only the weights of places that are shown take part, so dropRate needs at least as many
        // entries as `prizes`.
        _indexReward =
            PrizeAt(std::span(WheelConfig().dropRate).first(prizes.size()), otherDice.Between(0, 1));
    }
    RewardUtils::GiveGifts(prizes[static_cast<size_t>(_indexReward)], true, AnalyticsConstants::lucky_spin,
                           std::to_string(_indexReward));
    // Counted before the badge is posted, since RemainingSpins reads this number.
    ++BaseUser::Instance().Daily.DailyLucky.numberSpin;
    BaseUser::Instance().Daily.QueueSave();
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::LuckySpin, RemainingSpins());
    SpinIt(_indexReward);
}

// It slows down evenly, over three turns and more.
void SpinScene::SpinIt(int arcResultIndex) {
    SoundManager::Instance().PlaySound(audioSpin);
    block->SetActive(true);
    effect->SetActive(true);
    SSSceneManager::Instance().canKeyBack = false;
    TimerService::Instance().CancelInvoke(this, &SpinScene::DelaySwing);
    // Gives the screen back after 8 seconds if the wheel has not stopped by then; OnStopped
    // cancels it.
    TimerService::Instance().Invoke(this, &SpinScene::Unblock, 8);
    // A full turn is taken off so that the target lies below any start angle from 0 to 360, as the
    // wheel turns towards negative angles.
    _angleNeedStop = 36 * static_cast<float>(arcResultIndex) - 360;
    const float angle = wheel->Rotation() - 360 * std::floor(wheel->Rotation() / 360);
    _rotateVelocity = -500;
    // From v² = 2as, with the way to go as s. For place 3 from 30 degrees: the target is 108 - 360
    // = -252, the way -252 - 30 - 1080 = -1362, the braking about 92. The wheel ends at -1332,
    // which is 108 less four turns. For places 0 to 9 the way is 1116 to 1800 degrees, which takes
    // 4.5 to 7.2 seconds.
    _rotateAcceleration = -_rotateVelocity * _rotateVelocity / (2 * (_angleNeedStop - angle - 1080));
}

void SpinScene::SwingAfter(float seconds) {
    TimerService::Instance().Invoke(this, &SpinScene::DelaySwing, seconds);
}

void SpinScene::DelaySwing() {
    if (_indexReward >= 0) return;
    // Behind its prize it rests: who closes that sees where the needle stood.
    if (SSSceneManager::Instance().GetCurrentScreen() != SceneNameConstants::LUCKY_SPIN)
        return SwingAfter(kRest);
    // An idle swing starts at 10 degrees a second and brakes over 5 seconds, so it covers about 25
    // degrees, each time the other way.
    _rotateVelocity = _lastSwingRight ? 10 : -10;
    _rotateAcceleration = -_rotateVelocity / 5;
    _lastSwingRight = !_lastSwingRight;
}

// By the mean of a frame's two speeds: long frames must not carry it past its prize.
void SpinScene::Frame() {
    ButtonLook::Of(*spinButton).whyNot =
        IsDayUnknown()         ? LocalizeUtils::GetText(GlobalFunction::WhyNoAnswer())
        : RemainingSpins() > 0 ? AdsManager::Instance().WhyNoVideo(AdsPlacementType::LuckySpin)
                               : LocalizeUtils::GetText(LocalizeKey::MAX_ADS_PER_DAY);
    if (_rotateVelocity == 0) return;
    const float before = _rotateVelocity, seconds = World::Instance().FrameTime();
    _rotateVelocity += _rotateAcceleration * seconds;
    // A speed that reached zero or changed its sign means the wheel has come to rest; without this
    // it would turn back.
    if (_rotateVelocity * before <= 0) return OnStopped();
    wheel->SetRotation(wheel->Rotation() + (before + _rotateVelocity) / 2 * seconds);
}

void SpinScene::OnStopped() {
    _rotateVelocity = 0;
    // The end of an idle swing, not of a spin: only the next swing is due.
    if (_indexReward < 0) return SwingAfter(1);
    SoundManager::Instance().PlaySound(audioWin);
    TimerService::Instance().CancelInvoke(this, &SpinScene::Unblock);
    Unblock();
    effect->SetActive(false);
    // The exchange takes the prize's place and frees the wheel in one step, so closing and
    // spinning are allowed again from here.
    Popups::ShowGiftPopup(prizes[static_cast<size_t>(std::exchange(_indexReward, -1))]);
    SwingAfter(kRest);
    ShowCounter();
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

void SpinScene::Unblock() {
    block->SetActive(false);
    SSSceneManager::Instance().canKeyBack = true;
}
