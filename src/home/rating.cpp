/*
 * Decides when to put the rating question and handles the answer. Game events raise a highest
 * value for each RatingType in RatingService, and Ask compares it with a threshold, then with the
 * once-a-day rule of PopupDirector, before it opens the popup. Ask is called after a celebrated
 * victory and by a RatingEventController on a screen; the map goes through its own row instead,
 * and the settings button opens the popup directly. RatingController then writes the answer into
 * the player's EventData, whose CanRate gates all later questions. Init has to run once the
 * player's data is read, since it takes the limits and registers the listeners.
 */
#include "home/rating.h"

#include "battle/flow/chosen_battle.h"
#include "battle/ui/result_popup.h"
#include "cloud/game_remote_config.h"
#include "data/ads_placement.h"
#include "data/build_settings.h"
#include "data/game_limits.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/device/social_links.h"
#include "framework/events/event_dispatcher.h"
#include "framework/rows/setting_rows.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/popup_director.h"
#include "modes/tournament/tournament_battle_result.h"
#include "player/base_user.h"

REGISTER_COMPONENT(RatingController);
REGISTER_COMPONENT(RatingEventController);

static const FeatureRow<StartStep> kStartRating{
    {.moment = StartMoment::DataRead, .run = [] { RatingService::Instance().Init(); }}};

// The player asks for this himself, so it goes straight to Open, past the thresholds and the daily
// rule. The button is there only while CanRate holds.
static const FeatureRow<SettingKind> kRateSetting{{
    .type = TypeBtnSetting::Rate,
    .action = [] { RatingService::Open(RatingType::SETTING); },
    .order = 6,
    .button = "rate",
    .icon = "UI/rate",
    .text = "settings/rate",
    .isShown = [] { return BaseUser::Instance().EventData.CanRate(); },
}};

// As a Moment it may open once a day, does not need a synced clock and is not held up by the limit
// on other windows. Ask passes this same row to MayOpen, so questions from the map, a victory or a
// screen share one day's allowance.
static const FeatureRow<WorldMapPopup> kRatingQuestion{
    {.kind = PopupKind::Moment,
     .name = SceneNameConstants::RATING_SCENE,
     .isDue = [](WorldMapScene&) { return RatingService::Instance().IsToAskOnMap(); },
     .open = [](WorldMapScene&) { RatingService::Instance().OpenOnMap(); }}};

// ---- the moments ----

[[maybe_unused]] static const bool isListening = [] {
    // A victory leaves no value in reached; IsVictoryToRate looks at the chosen battle when the
    // question is due.
    ResultPopup::celebrated +=
        {nullptr, "rating", [] { RatingService::Instance().Ask(RatingType::VICTORY); }};
    return true;
}();

void RatingService::Init() {
    later.reset();  // the player may be another one by now
    // These replace the defaults of 20 and 15 in the header, so both thresholds follow the limits
    // of the build.
    NUMBER_LEVEL_HERO = BuildSettings::Instance().LimitMaxLevelHero;
    NUMBER_LEVEL_RUNE_ENHANCE = BuildSettings::Instance().LimitMaxEnhanceRune;
    if (!BaseUser::Instance().EventData.CanRate()) return;
    const std::pair<EventID, EventDispatcher::Listener> listeners[] = {
        {EventID::RewardVideo, {this, &RatingService::HandleRewardVideo}},
        {EventID::HeroLevelUp, {this, &RatingService::HandleHeroLevelUp}},
        {EventID::RuneEnhance, {this, &RatingService::HandleRuneEnhance}},
        {EventID::TournamentResult, {this, &RatingService::HandleTournamentResult}},
        {EventID::SummonRune, {this, &RatingService::HandleSummonRune}},
        {EventID::HeroUnlock, {this, &RatingService::HandleHeroUnlocked}}};
    for (const auto& [event, listener] : listeners) {
        // Init can run again in the same run, when the player is read anew. Taking the listener
        // off first keeps it from being registered twice.
        EventDispatcher::Instance().RemoveListener(event, listener);
        EventDispatcher::Instance().RegisterListener(event, listener);
    }
}

void RatingService::Reach(RatingType type, int value) {
    // Keeps the maximum, so a weaker event does not undo a stronger one: after a hero reaches
    // level 20, another reaching level 5 leaves 20 here.
    int& highest = reached[static_cast<size_t>(type)];
    highest = std::max(highest, value);
}

void RatingService::ResetEvent(RatingType type) { reached[static_cast<size_t>(type)] = 0; }

void RatingService::HandleRewardVideo(Referable*, const Data& kind) {
    // The value is set to the threshold itself, so a single video of this kind is enough. Is comes
    // before Get here and in the other handlers, because the event's data may be of another type.
    if (kind.Is<RewardVideoType>() && kind.Get<RewardVideoType>() == RewardVideoType::WorldMapReward2)
        Reach(RatingType::REWARD_VIDEO, NUMBER_REWARD_VIDEO);
}

void RatingService::HandleHeroLevelUp(Referable*, const Data& hero) {
    if (hero.Is<HeroItem>()) Reach(RatingType::HERO_UP_LEVEL, hero.Get<HeroItem>().level);
}

void RatingService::HandleRuneEnhance(Referable*, const Data& rune) {
    if (rune.Is<RuneItem>()) Reach(RatingType::RUNE_ENHANCE, rune.Get<RuneItem>().level);
}

// Each of these battles ends with a defeat. It went well when he has beaten himself.
void RatingService::HandleTournamentResult(Referable*, const Data& battle) {
    if (battle.Is<TournamentBattleResult>() && battle.Get<TournamentBattleResult>().hasBeatenBest)
        Reach(RatingType::TOURNAMENT_RESULT, battle.Get<TournamentBattleResult>().wave);
}

void RatingService::HandleSummonRune(Referable*, const Data& runes) {
    // Stars are counted from zero here, so 5 stands for six stars.
    constexpr int kSixStars = 5;
    if (!runes.Is<std::vector<RuneItem>>()) return;
    for (const RuneItem& rune : runes.Get<std::vector<RuneItem>>())
        if (rune.star == kSixStars) Reach(RatingType::SUMMON_RUNE_6_STAR, 1);
}

// The first three come with the story.
void RatingService::HandleHeroUnlocked(Referable*, const Data& hero) {
    if (hero.Is<HeroItem>() && hero.Get<HeroItem>().id > 2 &&
        BaseUser::Instance().TutorialData.IsCompleteFirstTutorial())
        Reach(RatingType::SUMMON_HERO, 1);
}

static int ChosenCampaignId() {
    // Map 5 at difficulty value 0 gives 500, which is in CAMPAIGN_RATING; the same map at value 1
    // gives 510, which is not.
    return RatingService::ConvertCampaignId(ChosenBattle::selectedMapId, ChosenBattle::selectedDifficulty);
}

static bool IsVictoryToRate() {
    constexpr int kTournamentTutorial = 3;
    BaseUser& user = BaseUser::Instance();
    const int mapId = ChosenBattle::selectedMapId;
    const MapItem* map = user.ProgressData.GetMap(mapId);
    // The map can be null, so that is tested before its stars are read. On the stage that unlocks
    // the tournament the question also waits until that tutorial group is complete.
    return std::ranges::count(RatingService::CAMPAIGN_RATING, ChosenCampaignId()) > 0 &&
           user.EventData.MayAskAfter(ChosenCampaignId()) && map && map->star > 0 &&
           (mapId != ConfigStatics::STAGE_UNLOCK_TOURNAMENT ||
            user.TutorialData.CheckCompleteGroupTutorial(kTournamentTutorial));
}

bool RatingService::IsMomentToAsk(RatingType type) const {
    // Loaded data is tested first, because CanRate reads from it.
    if (!BaseUser::Instance().IsDataLoaded() || !BaseUser::Instance().EventData.CanRate()) return false;
    // His yes leads to the store.
    if (type != RatingType::SETTING && !GlobalFunction::IsConnected()) return false;
    const int value = reached[static_cast<size_t>(type)];
    switch (type) {
        case RatingType::VICTORY:
            return IsVictoryToRate();
        case RatingType::REWARD_VIDEO:
            return value >= NUMBER_REWARD_VIDEO;
        case RatingType::HERO_UP_LEVEL:
            return value >= NUMBER_LEVEL_HERO;
        case RatingType::RUNE_ENHANCE:
            return value >= NUMBER_LEVEL_RUNE_ENHANCE;
        case RatingType::TOURNAMENT_RESULT:
            return value >= TOURNAMENT_WAVE;
        case RatingType::SETTING:
            return true;
        default:
            // Six-star runes and summoned heroes end here: once is enough.
            return value > 0;
    }
}

bool RatingService::Ask(RatingType type) {
    // Not over the tutorial's hand.
    const TutorialLayer* tutorial =
        SSSceneManager::IsNull() ? nullptr : SSSceneManager::Instance().tutorialUi.Get();
    if (tutorial && tutorial->IsInTutorial()) return false;

    // Nothing is noted when either test fails, so a later call may still ask.
    if (!IsMomentToAsk(type) || !PopupDirector::MayOpen(kRatingQuestion.row)) return false;
    if (type == RatingType::VICTORY) {
        // Notes the same id that IsVictoryToRate passes to MayAskAfter, and queues a save so that
        // it outlasts this run.
        BaseUser::Instance().EventData.NoteRatingAsked(ChosenCampaignId());
        BaseUser::Instance().EventData.QueueSave();
    }
    Open(type);
    return true;
}

void RatingService::Open(RatingType type) {
    // The type travels as the scene's data to OnSet. RootScene::PopUp notes the day, so a question
    // opened from the settings also uses up today's.
    SSSceneManager::Instance().PopUp(SceneNameConstants::RATING_SCENE, type);
}

// ---- the question ----

void RatingController::Describe(Type<RatingController>& t) {
    t.Base<SSController>();
    t.Field("content", &RatingController::content);
    t.Field("panelMain", &RatingController::panelMain);
    t.Field("panelSwitch", &RatingController::panelSwitch);
    t.Action("OnClickBtnYes", &RatingController::OnClickBtnYes);
    t.Action("OnClickBtnNo", &RatingController::OnClickBtnNo);
    t.Action("OnClickBtnLater", &RatingController::OnClickBtnLater);
}

void RatingController::OnSet(const Data& data) {
    TakesBackKey = true;
    // Without a type in the data it counts as SETTING, whose entry in reached is not read by any
    // threshold.
    ratingType = data.GetOr(RatingType::SETTING);
    content->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::REQUIRE_RATING,
                                                     {LocalizeUtils::GetText("default/game_name")}));
    // Exactly one of the two panels is active, whichever way the setting goes.
    const bool isSwitched = GameRemoteConfig::Instance().GetValue(GameRemoteConfig::switchRating, true);
    panelSwitch->SetActive(isSwitched);
    panelMain->SetActive(!isSwitched);
}

void RatingController::OnClickBtnYes() {
    // Without a connection the popup stays open and nothing is noted, so he can press yes again.
    if (!GlobalFunction::RequireConnection()) return;
    // Yes counts as rated before the store opens; what he does there is not checked.
    BaseUser::Instance().EventData.NoteRated();
    SocialUtils::OpenStoreLink();
    Close();
}

void RatingController::OnClickBtnNo() {
    // With a day of 86400 seconds the pause ends 259200 seconds from now.
    BaseUser::Instance().EventData.PauseRatingUntil(TimeManager::Instance().NowInSeconds() +
                                                    3 * BuildSettings::Instance().SecondsPerDay());
    Close();
}

void RatingController::OnClickBtnLater() {
    // Later pauses as long as no does, but also clears the value, so the moment must be reached
    // again. After a plain no the value stays and can count once the pause is over.
    RatingService::Instance().ResetEvent(ratingType);
    OnClickBtnNo();
}

// ---- on a screen ----

void RatingEventController::Describe(Type<RatingEventController>& t) {
    t.Base<Component>();
    t.Field("ratingType", &RatingEventController::ratingType);
}

void RatingEventController::OnEnable() {
    App::backgroundChanged += {this, &RatingEventController::OnBackgroundChanged};
    Start(AskAfter(1));
}

void RatingEventController::OnDisable() {
    // Undoes what OnEnable added, so that a disabled component is not called.
    App::backgroundChanged -= {this, &RatingEventController::OnBackgroundChanged};
}

void RatingEventController::OnBackgroundChanged(bool isAway) {
    if (!isAway) Start(AskAfter(0.5f));
}

Routine RatingEventController::AskAfter(float timeDelay) {
    co_await RealSeconds(timeDelay);
    RatingService& rating = RatingService::Instance();
    // Tested after the wait, since the popup may have opened meanwhile, for instance through a
    // second routine started on the return to the game.
    if (SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::RATING_SCENE)) co_return;
    // A video also needs the flag of a gift just received. It is cleared only when Ask has opened
    // the popup; a refused question keeps it for the next try.
    if (ratingType != RatingType::REWARD_VIDEO)
        rating.Ask(ratingType);
    else if (rating.IsShowPopupGiftRewardVideo() && rating.Ask(ratingType))
        rating.SetShowPopupRewardVideo(false);
}
