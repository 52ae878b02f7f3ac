/*
 * Turns what happens in the game into analytics events. The public methods build names and
 * parameters and pass them to LogEvent or LogProperty, which go through ReportToAnalytics: it
 * drops them while the gate is closed and catches what the service throws. Init opens the gate in
 * two steps, first by deciding whether this player may be counted, then by waiting for the
 * platform's answer in OnChecked. Events before that answer are lost, not queued. Methods that
 * also call a tracker ask IsOpen themselves, since the trackers do not pass through LogEvent.
 */
#include "services/game_analytics.h"

#include "data/base_data.h"
#include "data/data_utils.h"
#include "data/names/analytics_names.h"
#include "data/names/tutorial_ids.h"
#include "data/settings.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "framework/scene/global_function.h"
#include "framework/widgets/buttons.h"
#include "player/base_user.h"
#include "services/app_start.h"
#include "services/attribution.h"
#include "services/stage_fighters.h"

namespace Names = AnalyticsConstants;

// Buttons and the player's records know nobody who counts: they only say what has happened.
[[maybe_unused]] static const bool isListening = [] {
    // Subscribed while the program's globals are set up, so no caller has to register anything.
    // The handlers look up the gate when an event comes, not now.
    BaseButtonUI::countedClick +=
        {nullptr, "GameAnalytics", [](const BaseButtonUI& button) {
             GameAnalytics::ButtonClick(button.logCategory, button.logName, button.logId);
         }};
    Money::lacked += {nullptr, "GameAnalytics", [](std::string_view source, int id) {
                          GameAnalytics::LogCustomNotEnoughSource(source, std::to_string(id));
                      }};
    AnalyticsData::totalChanged +=
        {nullptr, "GameAnalytics", [](std::string_view money, bool isEarned, double total) {
             (isEarned ? GameAnalytics::LogCustomMoneyAchieve : GameAnalytics::LogCustomMoneySpend)(money,
                                                                                                    total);
         }};
    return true;
}();

namespace {

// Lasts as long as the services do.
struct AnalyticsGate : Referable {
    // IsOpen shuts out Unavailable alone, so NotAsked does not close the gate by itself; before
    // Init it is mayCount that keeps it closed.
    enum class Status { NotAsked, Unavailable, Available };
    bool isInit = false;
    bool mayCount = false;
    bool isSettled = false;
    Status dependencyStatus = Status::NotAsked;

    static AnalyticsGate& Instance() { return World::Instance().Service<AnalyticsGate>(); }
    void OnChecked(bool isAvailable) {
        // The status stays Unavailable, as Init left it, and isSettled stays false, so
        // AppStart::ReportWhenSettled waits out its ten seconds.
        if (!isAvailable) return Log::Error("[Analytics] The platform's services are unavailable");
        Log::Info("[Analytics] The platform's services are ready");
        dependencyStatus = Status::Available;
        isSettled = true;
    }
};

// A service that fails must not take down what the player is doing.
template <class F>
void ReportToAnalytics(F tell) {
    // While the gate is closed tell is not run, and Analytics::Instance() is not touched from
    // here.
    if (!GameAnalytics::IsOpen()) return;
    try {
        tell(Analytics::Instance());
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

void SetAnalyticsUser(const std::string& userId) {
    ReportToAnalytics([&](Analytics& analytics) { analytics.SetUserId(userId); });
}

const std::string& PlayerToken() { return BaseUser::Instance().UserInfoData.token_id; }

// Clicks and rewards both take their source from here, so the two can be matched by the same text.
std::string SourceOf(AdsPlacementType placement) { return Lowercase(ToText(placement)); }

void LogResourceChange(std::string_view type, const GameAnalytics::ResourceChange& change) {
    // Buying, earning and spending share this one event and differ in type. The value carries no
    // sign, so type is what gives the direction.
    GameAnalytics::LogEvent(Names::resource_update, {{Names::type, std::string(type)},
                                                     {Names::item_category, change.category},
                                                     {Names::item_name, change.branch},
                                                     {Names::item_id, change.itemId},
                                                     {Names::value, change.value},
                                                     {Names::remaining, change.remaining},
                                                     {Names::source, change.source},
                                                     {Names::source_id, change.sourceId}});
}

}  // namespace

void GameAnalytics::Init() {
    AnalyticsGate& gate = AnalyticsGate::Instance();
    // Worked out on each call, even after the first, so a player who is to be ignored from now on
    // closes the gate at the next Init.
    gate.mayCount = !AppStart::IgnoresTracking();
    if (BaseUser::Instance().UserInfoData.IsInChina()) {
        Log::Info("[Analytics] Lock analytics chin");
        // Comes after IgnoresTracking and overrules it: TestTracking does not open the gate here.
        gate.mayCount = false;
    }
    // The platform is asked once at most; later calls end here with mayCount renewed.
    if (std::exchange(gate.isInit, true)) return;
    Log::Info(std::string("[Analytics] Open analytics ") + (gate.mayCount ? "True" : "False"));
    // With counting forbidden there is no answer to wait for, so the start counts as settled at
    // once.
    gate.isSettled = !gate.mayCount;
    if (!gate.mayCount) return;

    Log::Info("[Analytics] Start attribution");
    AppsFlyerAnalytics::Init();
    // Must stand before Start: the gate is closed until the platform answers, and an answer given
    // inside the call would otherwise be overwritten.
    gate.dependencyStatus = AnalyticsGate::Status::Unavailable;
    try {
        Analytics::Instance().Start({&gate, &AnalyticsGate::OnChecked});
    } catch (const std::exception& e) {
        Log::Exception(e);
        // No answer is expected after a failed start. The status remains Unavailable, so nothing
        // is sent, but whoever waits for the start can go on.
        gate.isSettled = true;
    }
}

bool GameAnalytics::IsOpen() {
    const AnalyticsGate& gate = AnalyticsGate::Instance();
    return gate.mayCount && gate.dependencyStatus != AnalyticsGate::Status::Unavailable;
}

// Settled does not mean open: it is also true when counting is forbidden or the start has failed.
bool GameAnalytics::IsStartSettled() { return AnalyticsGate::Instance().isSettled; }

void GameAnalytics::LogEvent(std::string_view name, const Parameters& parameters) {
    ReportToAnalytics([&](Analytics& analytics) {
        // A copy, because names may be filled in and the caller's list is const.
        std::vector<Analytics::Parameter> named(parameters.begin(), parameters.end());
        // The number is the place in the whole list, named parameters included: an unnamed one in
        // third place becomes Param2.
        for (size_t i = 0; i < named.size(); ++i)
            if (named[i].name.empty()) named[i].name = "Param" + std::to_string(i);
        analytics.Event(std::string(name), named);
    });
}

void GameAnalytics::LogProperty(std::string_view name, double value) {
    ReportToAnalytics([&](Analytics& analytics) {
        analytics.SetProperty(std::string(name), FormatFloat(static_cast<float>(value)));
    });
}

// ---- the player ----

void GameAnalytics::FirstOpen() {
    // Asked here as well as in LogEvent, because the tracker below has no gate of its own.
    if (!IsOpen()) return;
    LogEvent(Names::ANALYTICS_EVENT_FIRST_OPEN);
    AdjustUtils::TrackingEvent(Settings<AdjustKey>().AdJustFirstOpen);
}

void GameAnalytics::NewRegisterUser(const std::string& userId) {
    if (!IsOpen()) return;
    LogEvent(Names::ANALYTICS_EVENT_NRU);
    // The new id is set after the event, so the event itself goes out before analytics has been
    // given this id. Login keeps the same order.
    SetAnalyticsUser(userId);
    AdjustUtils::TrackingEvent(Settings<AdjustKey>().AdjustNRU);
}

void GameAnalytics::Login(const std::string& userId) {
    LogEvent(Names::login);
    SetAnalyticsUser(userId);
}

void GameAnalytics::TapToPlay() { LogEvent(Names::tap_to_start); }

void GameAnalytics::ButtonClick(const std::string& category, const std::string& name, int id) {
    LogEvent(Names::button_click, {{Names::category, category}, {Names::name, name}, {Names::id, id}});
}

void GameAnalytics::TutorialStart() { LogEvent(Names::tutorial_start); }

void GameAnalytics::TutorialStep(int stepId, const std::string& stepName) {
    LogEvent(Names::tutorial, {{Names::step_id, stepId}, {Names::step_name, stepName}});
    // Step 3 is sent twice: once as a parameter of the common event, and once as an event of its
    // own whose name ends in _3.
    LogEvent(std::string(Names::tutorial_step) + "_" + std::to_string(stepId));
}

void GameAnalytics::TutorialEnd() {
    LogEvent(Names::tutorial_end);
    AppsFlyerAnalytics::CompleteTut(PlayerToken());
}

void GameAnalytics::TutorialSkip() {
    using AnyTutorialConstants::SKIP_TUT_ID;
    LogEvent(Names::tutorial_skip);
    // A skip also counts as a step, with the id serving as its name too.
    TutorialStep(SKIP_TUT_ID, std::to_string(SKIP_TUT_ID));
}

// ---- battles ----

void GameAnalytics::StageStart(GameMode gameMode, DifficultyType difficulty, int mapId, int, int world,
                               const std::vector<int>& heroIds) {
    static constexpr std::pair<GameMode, std::string_view> kOtherModes[] = {
        {GameMode::TOURNAMENT, Names::ANALYTICS_EVENT_TOURNAMENT_PLAY},
        {GameMode::HERO_TRIAL, Names::hero_trial},
        {GameMode::DAILY_DUNGEON_TOPAZ, Names::daily_dungeon_topaz},
        {GameMode::HALLOWEEN, Names::halloween},
        {GameMode::CHRISTMAS, Names::christmas},
        {GameMode::NEWYEAR, Names::newyear}};
    // Indexed by the number of the difficulty, so the order must follow the values of
    // DifficultyType.
    static constexpr std::string_view kByDifficulty[] = {Names::ANALYTICS_EVENT_START_NORMAL_MAP,
                                                         Names::ANALYTICS_EVENT_START_NIGHTMARE_MAP,
                                                         Names::ANALYTICS_EVENT_START_HELL_MAP};
    // The length of this table limits how many heroes are told: with five heroes the first three
    // are sent, with none the event carries the stage alone.
    static constexpr std::pair<std::string_view, std::string_view> kHeroes[] = {
        {Names::hero_1, Names::level_hero_1},
        {Names::hero_2, Names::level_hero_2},
        {Names::hero_3, Names::level_hero_3}};
    if (!IsOpen()) return;
    for (const auto& [mode, event] : kOtherModes)
        if (mode == gameMode) LogEvent(event);
    // Other modes end here. One that is missing from kOtherModes as well leaves no event at all.
    if (!GameStatic::IsCampaignMode(gameMode)) return;

    const int level = static_cast<int>(difficulty);
    LogEvent(GlobalFunction::Format(Names::ANALYTICS_EVENT_MAP_START, {mapId, level}));
    Parameters stage{{Names::stage, DataUtils::GetStageId(world, mapId, level)}};
    for (size_t i = 0; i < std::min(heroIds.size(), std::size(kHeroes)); ++i) {
        stage.push_back({kHeroes[i].first, heroIds[i]});
        stage.push_back({kHeroes[i].second, BaseUser::Instance().ProgressData.GetLevelHero(heroIds[i])});
    }
    LogEvent(Names::stage_start, stage);
    // The cast turns a negative level into a huge number, so this one check keeps both ends of the
    // table.
    if (static_cast<size_t>(level) < std::size(kByDifficulty))
        LogEvent(GlobalFunction::Format(kByDifficulty[level], {mapId}));
}

void GameAnalytics::StageEnd(int mapId, DifficultyType difficulty, bool isWin, int star, int world,
                             int lastWave, int lifePoint, int remainingGold, int stageDuration,
                             int powerUpUsed, const StageFighters& fighters) {
    if (!IsOpen()) return;
    // Built once and repeated in the events for the stage, its towers and its heroes, so that each
    // can be read without the others.
    const Parameter stage{Names::stage, DataUtils::GetStageId(world, mapId, static_cast<int>(difficulty))};
    const Parameter win{Names::win, isWin ? 1 : 0};
    LogEvent(Names::stage_end, {stage,
                                win,
                                {Names::last_wave, lastWave},
                                {Names::life_point, lifePoint},
                                {Names::star, star},
                                {Names::remaining_gold, remainingGold},
                                {Names::stage_duration, stageDuration},
                                {Names::power_up_used, powerUpUsed}});
    // A lost battle is told here with 0 stars whatever star holds, while the event above sends
    // star as it came.
    LogEvent(GlobalFunction::Format(Names::ANALYTICS_EVENT_MAP_RESULT,
                                    {mapId, ToText(difficulty), isWin ? star : 0}));

    // All towers share one event. Each adds six parameters, so two towers make twelve, with the
    // same names repeated and the order keeping them apart. An empty list still sends the event,
    // without parameters.
    auto logTowers = [&](std::string_view event, const std::vector<TowerAnalytics>& towers) {
        Parameters all;
        for (const TowerAnalytics& tower : towers)
            all.insert(all.end(), {stage,
                                   win,
                                   {Names::tower_id, tower.tower_id},
                                   {Names::tower_level, tower.tower_level},
                                   {Names::skill_1, tower.skill_1},
                                   {Names::skill_2, tower.skill_2}});
        LogEvent(event, all);
    };
    logTowers(Names::stage_tower, fighters.towers);
    logTowers(Names::stage_tower_sell, fighters.towersSell);
    Parameters heroes;
    for (const HeroAnalytics& hero : fighters.heroes)
        heroes.insert(heroes.end(), {stage,
                                     win,
                                     {Names::hero_id, hero.hero_id},
                                     {Names::level_hero, hero.level_hero},
                                     {Names::skills, hero.skills},
                                     {Names::revive, hero.revive}});
    LogEvent(Names::stage_hero, heroes);
}

void GameAnalytics::ReportNewStage(int mapId, int world, int starsBefore, int starsNow) {
    constexpr int kLastAttributedMap = 10;
    const int perDifficulty = BaseData::Instance().configMap.MaxNumberStarNormal;
    // Goes on for the first stars on a map, or when the stars complete one more difficulty. Were
    // perDifficulty 3, going from 4 to 6 would pass, as 2 is more than 1, but from 3 to 5 would
    // stop, as both divide to 1. The divisor must not be 0 once there are stars from before.
    if (!IsOpen() || (starsBefore > 0 && starsNow / perDifficulty <= starsBefore / perDifficulty)) return;
    LogProperty(Names::max_normal_stage, BaseUser::Instance().ProgressData.LastMapWon());
    // Maps up to and including 10 of world 0 are told to the tracker; later ones update the
    // property alone.
    if (mapId <= kLastAttributedMap && world == 0) AppsFlyerAnalytics::CompleteStage(PlayerToken(), mapId);
}

void GameAnalytics::WinOrLoseLevel(int level, const std::string& difficulty, bool isWin) {
    if (!IsOpen()) return;
    LogEvent(isWin ? Names::EVENT_WIN_LEVEL : Names::EVENT_LOSE_LEVEL,
             {{Names::ANALYTICS_PARAMETER_LEVEL, std::to_string(level)},
              {Names::ANALYTICS_PARAMETER_DIFFICULTY, difficulty}});
    AdjustUtils::TrackingWinLoseEvent(level, difficulty, isWin);
}

void GameAnalytics::EndStageColosseum(int wave, const std::string& status, int timePlay,
                                      const std::vector<int>& heroIds) {
    Parameters all{{Names::WAVE, wave}, {"status", status}, {"time_play", timePlay}};
    int place = 0;
    // The number is raised before use, so the names begin at hero_1. Unlike StageStart, this sends
    // as many heroes as it is given.
    for (int heroId : heroIds) all.push_back({GlobalFunction::Format("hero_{0}", {++place}), heroId});
    LogEvent(Names::colosseum, all);
}

void GameAnalytics::ColosseumHero(int wave, const std::string& status,
                                  const std::vector<HeroAnalytics>& heroStats) {
    Parameters all{{Names::WAVE, wave}, {"status", status}};
    int place = 0;
    for (const HeroAnalytics& hero : heroStats) {
        // Raises place, and the next line uses the same number, so the first hero gives hero_id_1
        // and level_hero_1. Swapping the two lines would break the pairs.
        all.push_back({GlobalFunction::Format("hero_id_{0}", {++place}), hero.hero_id});
        all.push_back({GlobalFunction::Format("level_hero_{0}", {place}), hero.level_hero});
    }
    LogEvent(Names::colosseum_hero, all);
}

// The position becomes part of the event's name, so each position is counted as an event of its
// own.
void GameAnalytics::LogAction(int position) { LogEvent(GlobalFunction::Format(Names::action, {position})); }

void GameAnalytics::ReplayCampaign(GameMode gameMode, DifficultyType difficulty, int mapId, int state) {
    LogEvent(Names::REPLAY_CAMPAIGN, {{Names::ID, mapId},
                                      {Names::GAME_MODE, ToText(gameMode)},
                                      {Names::DIFFICULTY, ToText(difficulty)},
                                      {Names::STATE, state}});
}

void GameAnalytics::ReplayTournament(int wave, int state) {
    LogEvent(Names::REPLAY_TOURNAMENT, {{Names::WAVE, wave}, {Names::STATE, state}});
}

void GameAnalytics::ReplayTrialHero(int mapId, int heroId, int state) {
    LogEvent(Names::REPLAY_TRIAL, {{Names::ID, mapId}, {Names::hero_id, heroId}, {Names::STATE, state}});
}

void GameAnalytics::ReplayDailyDungeonTopaz(DifficultyType difficulty) {
    LogEvent(Names::replay_daily_dungeon_topaz, {{Names::DIFFICULTY, ToText(difficulty)}});
}

// ---- money and videos ----

void GameAnalytics::PurchaseClick(const std::string& productId, const std::string&, const std::string&) {
    // Sent without a name of its own, so LogEvent names it by its place, Param0. The other two
    // arguments are not used.
    LogEvent(Names::purchase_click, {productId});
}

void GameAnalytics::LogIapPurchaseSuccess(const Store::Product& product, const std::string& transactionId,
                                          int level) {
    // Keeps the purchase from the tracker too while the gate is closed. The tracker gets price and
    // level as numbers, the event below as text.
    if (!IsOpen()) return;
    AdjustUtils::TrackingPurchaseEvent(transactionId, product.id, product.title, product.price,
                                       product.currency, level);
    LogEvent(Names::EVENT_PURCHASE_PACKAGE,
             {{Names::ANALYTICS_PARAMETER_LEVEL, std::to_string(level)},
              {Names::ANALYTICS_PARAMETER_PACKAGE_ID, product.id},
              {Names::ANALYTICS_PARAMETER_PACKAGE_NAME, product.title},
              {Names::ANALYTICS_PARAMETER_PACKAGE_PRICE, FormatFloat(static_cast<float>(product.price))},
              {Names::ANALYTICS_PARAMETER_PACKAGE_CURRENCY, product.currency}});
}

void GameAnalytics::LogExpertPackPurchase() { LogEvent(Names::ANALYTICS_EVENT_FIRST_OPEN_IAP); }
void GameAnalytics::StartPackPurchase() { LogEvent(Names::ANALYTICS_EVENT_START_PACK_IAP); }
void GameAnalytics::TowerBundlePurchase() { LogEvent(Names::ANALYTICS_EVENT_TOWER_BUNDLE_IAP); }
void GameAnalytics::TowerDragonBundlePurchase() { LogEvent(Names::ANALYTICS_EVENT_TOWER_DRAGON_BUNDLE_IAP); }

void GameAnalytics::AdsClick(AdsPlacementType placement, int id) {
    LogEvent(Names::ads_click, {{Names::source, SourceOf(placement)}, {Names::source_id, id}});
}

void GameAnalytics::AdsReward(AdsPlacementType placement, int id) {
    if (!IsOpen()) return;
    // The number of the placement goes into the name, so changing the order of AdsPlacementType
    // would change what these events mean. The next event carries the placement as text instead.
    LogEvent(GlobalFunction::Format(Names::ANALYTICS_EVENT_REWARD_ADS, {static_cast<int>(placement)}));
    LogEvent(Names::ads_reward, {{Names::source, SourceOf(placement)}, {Names::source_id, id}});
    AppsFlyerAnalytics::AdComplete(PlayerToken(), Names::reward, SourceOf(placement));
}

// ---- what the player owns ----

void GameAnalytics::LogResource(const std::string& category, const std::string& branch, int itemId,
                                int quantity, double remaining, const std::string& source,
                                const std::string& sourceId, bool isPurchase) {
    if (!IsOpen()) return;
    // An empty source is logged as an error, but the change is still sent.
    if (source.empty()) Log::Error("[Analytics] Source null");
    // Spending 30 arrives as -30 and is stored as 30. Converting to double first lets even the
    // smallest int lose its sign without overflow.
    const ResourceChange change{category,  branch, itemId,  std::abs(static_cast<double>(quantity)),
                                remaining, source, sourceId};
    // A purchase is told as bought whatever its quantity. Otherwise the sign decides between
    // earned and spent, and a quantity of 0 sends nothing.
    if (isPurchase)
        LogBuyVirtualCurrency(change);
    else if (quantity > 0)
        LogEarnVirtualCurrency(change);
    else if (quantity < 0)
        LogSpentVirtualCurrency(change);
}

void GameAnalytics::LogBuyVirtualCurrency(const ResourceChange& change) {
    LogResourceChange(Names::buy, change);
}
void GameAnalytics::LogEarnVirtualCurrency(const ResourceChange& change) {
    LogResourceChange(Names::earn, change);
}
void GameAnalytics::LogSpentVirtualCurrency(const ResourceChange& change) {
    LogResourceChange(Names::spend, change);
}
