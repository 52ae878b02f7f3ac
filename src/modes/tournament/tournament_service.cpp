/*
 * Guards the way into the tournament and keeps count of the energy that its battles cost. A battle
 * starts at BeginTournamentBattle, which passes to PlayOrPay; a player short of energy is asked
 * there and may go through a video, gems or the shop, and playCall carries the answer back. Energy
 * gained on the device is added to Data.unsentEnergy and saved before the cloud is told, and
 * Energy() adds that amount to the cloud's figure. PayForBattle works the other way round: the
 * cloud takes the energy first, and only then does the battle count as paid.
 */
#include "modes/tournament/tournament_service.h"

#include "battle/flow/chosen_battle.h"
#include "cloud/cloud_calls.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_wait.h"
#include "cloud/game_remote_config.h"
#include "cloud/player_cloud.h"
#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popup_data.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "modes/tournament/tournament_cloud.h"
#include "player/base_user.h"
#include "player/past_period.h"
#include "player/version_check.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "services/game_analytics.h"

static constexpr float kEnergyWaitSeconds = 10;

static const FeatureRow<CloudStep> kTakeConfig{{
    .moment = CloudMoment::TournamentConfigured,
    .run = [] { TournamentService::Instance().SetConfig(GameRemoteConfig::Instance().tournament); },
}};

// Another player's, or another copy's, lies under its key.
static void ReadAnew() { TournamentService::Instance().Data.LoadAndInsertData(); }
static const FeatureRow<CloudStep> kReadAfterSignOut{
    {.moment = CloudMoment::PlayerForgotten, .run = ReadAnew}};
static const FeatureRow<CloudStep> kReadReplaced{{.moment = CloudMoment::PlayerReplaced, .run = ReadAnew}};

TournamentData::TournamentData() : SavedRecord(PlayerPrefsConstants::TOURNAMENT_LOCAL_DATA) {}

void TournamentData::Describe(Type<TournamentData>& t) {
    t.Field("_season_end_time", &TournamentData::_season_end_time);
    t.Field("_can_receive", &TournamentData::_can_receive).WriteOnly();
    t.Field("rank_current", &TournamentData::rank_current);
    t.Field("bestScore", &TournamentData::bestScore);
    t.Field("_data_version", &TournamentData::_data_version);
    t.Field("Energy", &TournamentData::Energy).WriteOnly();
    t.Field("unsentEnergy", &TournamentData::unsentEnergy);
    t.Field("unsentVideos", &TournamentData::unsentVideos);
    t.Field("givenBack", &TournamentData::givenBack);
    t.Field("unansweredEnergy", &TournamentData::unansweredEnergy);
    t.Field("energyDay", &TournamentData::energyDay);
    t.Field("unsentResult", &TournamentData::unsentResult);
    t.Field("hallSeenIn", &TournamentData::hallSeenIn);
}

// What the cloud has had was that day's, and so is what was given back.
void TournamentData::EndEarlierDay(int64_t today, int arrived) {
    if (std::exchange(energyDay, today) == today) return;
    // Two amounts may have to go: what has arrived and what was given back. They can overlap, so
    // the smaller remainder is used instead of subtracting both. With 3 unsent, 1 given back and 1
    // arrived, both remainders are 2 and 2 stay. With 3 arrived nothing stays, and the result is
    // not allowed below 0.
    const int kept = unsentEnergy - std::exchange(givenBack, 0);
    unsentEnergy = std::max(std::min(unsentEnergy - arrived, kept), 0);
    BaseUser& player = BaseUser::Instance();
    // If the player's daily data has yet to turn to the new day, its count of videos belongs to an
    // earlier one and is taken as 0.
    const int videosOfToday =
        player.Daily.CheckNewDay() ? 0 : player.AdsData.WatchedToday(AdsPlacementType::TOURNAMENT_ENERGY);
    unsentVideos = std::min(unsentVideos, videosOfToday);
    // The notes can go because `arrived` has already been subtracted above.
    unansweredEnergy.Clear();
    QueueSave();
}

void TournamentData::SetSeasonEndTime(int64_t time) {
    _season_end_time = time;
    Log::Info("[Tournament] Time end season: " + std::to_string(time));
}

TournamentService::TournamentService() {
    Data.LoadAndInsertData();
    // From here on, a purchase receipt that the player's record lacks leads to ChargeAgain.
    BaseUser::missesReceipt += {this, &TournamentService::ChargeAgain};
}

void TournamentService::SetConfig(TournamentConfig config) {
    Config = std::move(config);
    Config.SaveData();
    // RequireOpenTournament ends in a check by VersionCheck, so the list there has to change
    // together with the settings.
    VersionCheck::Instance().validVersions = Config.valid_version;
    Data._data_version = Config.version;
    Data.QueueSave();
}

void TournamentService::LoadData() {
    if (Data.Text() == Data.StoredText()) return;  // to write it would write the whole player
    AutoSaveData::Instance().SaveIfWaiting();      // what has changed would be read over
    Data.LoadAndInsertData();
    Data.QueueSave();
}

void TournamentService::SaveBestBattle(const TournamentBattleResult& data) {
    // On equal scores the earlier battle stays.
    if (!bestBattle || data.Score > bestBattle->Score) bestBattle = data;
}

// ---- the door ----

int TournamentService::SessionOfGrandSeason() { return PlayerCloud::Instance().currDataSession.sessionCount; }
bool TournamentService::HasSession() { return !PlayerCloud::Instance().currDataSession.sessionId.empty(); }
bool TournamentService::CheckCanPlay() {
    const CurrSessionModel& session = PlayerCloud::Instance().currDataSession;
    return session.isLiveSession && CloudCalls::TimeServer() < session.endSession;
}
bool TournamentService::HasWonTournamentMap() {
    return BaseUser::Instance().ProgressData.IsMapWon(ConfigStatics::TOURNAMENT_REQUIRED_MAP);
}

// Each way through answers the callback or hands it on: the two returns do so themselves, and the
// branches that only show a message fall through to the last line. The order decides what the
// player is told: whoever has not won the required map hears that first, even without a
// connection.
void TournamentService::RequireOpenTournament(Callback<bool> callback) {
    const auto* event = EventService::Instance().GetEventData(EventType::Tournament);
    if (!HasWonTournamentMap())
        Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(LocalizeKey::REQUIRE_PASS_MAP,
                                                                {ConfigStatics::TOURNAMENT_REQUIRED_MAP}));
    else if (!GlobalFunction::RequireConnection())
        return callback(false);
    else if (!event || !TimeManager::Instance().IsSyncedTimeWithServer || !event->isLive)
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SERVER_MAINTENANCE));
    else if (PlayerCloud::Instance().userRecord.block)
        Popups::ShowLongText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                             LocalizeUtils::GetText(LocalizeKey::BAN_TOURNAMENT));
    else
        return VersionCheck::Instance().RequireValidVersion(std::move(callback));
    callback(false);
}

// ---- a battle ----

// Before a battle that is begun now would.
static bool EndsSoon() {
    constexpr std::chrono::minutes kBattle(10);
    // For a session that ends at 12:00 this is true at 11:51 and still false at exactly 11:50. It
    // is also true once the session is over.
    return PlayerCloud::Instance().currDataSession.endSession < CloudCalls::TimeServer() + kBattle;
}

// With a new day it is back, also where the cloud has not been asked since.
int TournamentService::Energy() const {
    const UserRecord& user = PlayerCloud::Instance().userRecord;
    // Applies the loss that EndEarlierDay will book, without touching the record. With 2 in the
    // cloud, 3 unsent and 1 of those given back, the player has 5 on the same day; if that day is
    // past and the cloud's figure is still 2, he has 4.
    const int ofEarlierDay = Data.energyDay == PastPeriod::Today() ? 0 : Data.givenBack;
    return TournamentCloud::EnergyOfNewDay(user).value_or(user.tournamentEnergy) + Data.unsentEnergy -
           ofEarlierDay;
}

void TournamentService::BeginTournamentBattle(PlayCall playCall, bool isShowSelectHero) {
    if (!EndsSoon()) return PlayOrPay(playCall, isShowSelectHero);
    // The answer comes after this method has returned, so the lambda holds copies of its
    // arguments. A refusal is reported as Quit, so that the caller hears of it too.
    auto hear = [=, this](bool isSure) {
        isSure ? PlayOrPay(playCall, isShowSelectHero) : playCall(PopupAnswer::Quit);
    };
    Popups::ShowQuestion(LocalizeUtils::GetText("social/tournament_ends_soon"), {this, "late", hear});
}

void TournamentService::PlayOrPay(PlayCall playCall, bool isShowSelectHero) {
    // At least 1 is asked for, even if the settings say 0. It is a lambda because the answer to
    // the question below has to be tested against the energy of that later moment.
    const auto hasEnergy = [this] { return Energy() >= std::max(Config.energy.value().usage_per_play, 1); };
    if (hasEnergy()) return isShowSelectHero ? GoToSelectHeroScene(playCall) : playCall(PopupAnswer::Play);
    auto hear = [=, this](RequireChoiceCallbackType choice) {
        const bool wantsToPlay =
            choice == RequireChoiceCallbackType::RewardVideo || choice == RequireChoiceCallbackType::Gem;
        if (wantsToPlay && hasEnergy())  // a new day has begun over the question
            PlayOrPay(playCall, isShowSelectHero);
        else if (choice == RequireChoiceCallbackType::RewardVideo)
            ShowRewardVideo(playCall, isShowSelectHero);
        else if (choice != RequireChoiceCallbackType::Gem)
            playCall(PopupAnswer::Quit);
        else if (CanAffordEnergy())
            BuyEnergyWithGems(playCall);
        else
            ShowPopupBuyGem(playCall, isShowSelectHero);
    };
    const bool hasVideo = AdsManager::Instance().CanOfferVideo(AdsPlacementType::TOURNAMENT_ENERGY);
    RequireChoicePopupData question;
    question.leftItem = RewardItem(0, EnergyPrice(), ItemType::Ruby);
    // An amount of 0 says that no video can be offered now; whyNoVideo then supplies the reason.
    question.rightItem = RewardItem(0, hasVideo ? 1 : 0, ItemType::RewardVideo);
    question.message = LocalizeUtils::GetText(LocalizeKey::TOURNAMENT_BUY_ENERGY_CHOICE);
    question.callback = {this, "choice", hear};
    question.whyNoVideo = [] {
        return AdsManager::Instance().WhyNoVideo(AdsPlacementType::TOURNAMENT_ENERGY);
    };
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_CHOICE_POPUP, question);
}

void TournamentService::GoToSelectHeroScene(PlayCall playCall) const {
    // The map is chosen before the heroes, since PayForBattle later names ChosenBattle's map to
    // the cloud.
    ChosenBattle::ChooseMap(Config.GetMapId(), 0);
    HeroChoiceData choice;
    choice.callback = [playCall](PopupAnswer answer) { playCall(answer); };
    SSSceneManager::Instance().PopUp(SceneNameConstants::SELECT_HERO, choice);
}

// The battle begins when the cloud has taken the energy, so that ending the game does not bring it back.
void TournamentService::PayForBattle(Callback<bool> callback) {
    // Used when the cloud has not answered within the 10 seconds: the caller is told that the
    // battle is unpaid and need not wait longer.
    const Action goOn(this, "unpaid", [callback] { callback(false); });
    auto hear = [this, callback, wait = CloudWait(0, kEnergyWaitSeconds, goOn)](TournamentOutcome outcome) {
        const int usage = Config.energy.value().usage_per_play;
        // Booked for a late answer as well, because GiveEnergyBack adds the same amount again.
        if (outcome == TournamentOutcome::Done) Data.Energy -= usage;
        // End() stands first so that the wait is ended even if the caller has gone. The result is
        // true only if the answer came in time and somebody still listens.
        const bool isAwaited = wait.End() && callback.IsAlive();
        isBattlePaid = isAwaited && outcome == TournamentOutcome::Done;
        // Suppose the cloud takes the energy after 12 seconds. The caller has already been told
        // false, so no battle will follow, and the second branch returns the energy. A refusal as
        // NotDue is explained even when late, while other failures are shown only to someone who
        // still waits.
        if (isBattlePaid)
            EventManager::OnTournamentPlayed();
        else if (outcome == TournamentOutcome::Done)
            GiveEnergyBack();
        else if (outcome == TournamentOutcome::NotDue)
            Popups::ShowNotifyPopup(LocalizeUtils::GetText(Energy() < usage ? "social/tournament_no_energy"
                                                                            : "social/tournament_closed"));
        else if (isAwaited)
            ShowCloudFailure();
        if (isAwaited) callback(isBattlePaid);
    };
    TournamentCloud::Instance().PayForBattle(ChosenBattle::selectedMapId, {this, "paid", hear});
}

void TournamentService::GiveEnergyBack() {
    const int usage = Config.energy.value().usage_per_play;
    // Noted apart from unsentEnergy, which SaveEnergy raises by the same amount, so that this
    // share can lapse with the day while bought energy stays.
    Data.givenBack += usage;
    SaveEnergy(usage);
    TournamentCloud::Instance().SendEnergy({});
}

// It is his whatever the cloud says: the next record that is written takes it along.
void TournamentService::SaveEnergy(int amount) {
    Data.Energy += amount;
    // This is the number that Energy() reads, so the player sees the gain at once. The line above
    // only keeps the count of this run.
    Data.unsentEnergy += amount;
    Data.SaveData();
}

// ---- more energy ----

bool TournamentService::CanAffordEnergy() const {
    return BaseUser::Instance().MoneyData.Ruby() >= EnergyPrice();
}

// He has it, whatever the cloud answers.
void TournamentService::SendEnergy(PlayCall playCall, bool isShowSelectHero) {
    const Action goOn(this, "not yet", [playCall] { playCall(PopupAnswer::Quit); });
    auto hear = [=, this, wait = CloudWait(0, kEnergyWaitSeconds, goOn)](TournamentOutcome) {
        if (!wait.End())
            playCall(PopupAnswer::Quit);
        else if (isShowSelectHero)
            GoToSelectHeroScene(playCall);
        else
            playCall(PopupAnswer::Play);
    };
    TournamentCloud::Instance().SendEnergy({this, "energy", hear});
}

// Price and energy are on the disk before the cloud hears of them: whoever ends the game then has both.
void TournamentService::BuyEnergyWithGems(PlayCall playCall) {
    // The prefix is how ChargeAgain recognises such a purchase, and the new key tells one purchase
    // from another.
    const std::string receipt = std::string(ShopData::kPaidForAccount) + CloudDatabase::Instance().NewKey();
    // Read once, so that the rubies taken and the price on the receipt agree.
    const int price = EnergyPrice();
    ChangeRubies(-price);
    BaseUser::Instance().ShopData.NoteReceived(receipt, std::to_string(price));
    SaveEnergy(1);
    // A failed write does not stop the purchase: it is logged, and the backup and the cloud call
    // still follow.
    if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("A paid battle is not on the disk yet");
    BaseUser::AskForBackup("[Tournament] Back up when buy energy");
    SendEnergy(std::move(playCall), true);
}

void TournamentService::ChangeRubies(int amount) {
    // A negative amount takes rubies away by the same route that gives them.
    RewardUtils::GiveGifts(BaseItem(0, amount, ItemType::Ruby), true,
                           AnalyticsConstants::TOURNAMENT_BUY_ENERGY);
}

// The energy is his account's, and an older copy of his game has not paid for it.
void TournamentService::ChargeAgain(const std::string& receipt, const std::string& price) {
    int rubies = 0;
    // Receipts of other purchases, and prices that are not numbers, are left alone.
    if (!receipt.starts_with(ShopData::kPaidForAccount) || !ParseNumber(price, rubies)) return;
    // Takes no more than he has: at a price of 50 and with 30 rubies it takes 30. The receipt is
    // then noted with the full price.
    ChangeRubies(-std::min(rubies, static_cast<int>(BaseUser::Instance().MoneyData.Ruby())));
    BaseUser::Instance().ShopData.NoteReceived(receipt, price);
}

void TournamentService::ShowPopupBuyGem(PlayCall playCall, bool isShowSelectHero) {
    // No way leads from the shop back to a battle: there he is only told, and goes on.
    if (!SceneUtils::IsSceneOpen(SceneNameConstants::WORLD_MAP)) {
        Popups::ShowNotEnough(BaseItem(0, EnergyPrice(), ItemType::Ruby),
                              BaseUser::Instance().MoneyData.Ruby());
        return playCall(PopupAnswer::Quit);
    }
    auto comeBack = [=, this] {
        // The way back goes through BeginTournamentBattle and not straight to PlayOrPay, because
        // the session may have come close to its end during the visit to the shop. If the rubies
        // still fall short, it ends in Quit instead of asking again.
        if (CanAffordEnergy()) return BeginTournamentBattle(playCall, isShowSelectHero);
        playCall(PopupAnswer::Quit);
    };
    const Action openShop(this, "shop", [=, this] { SceneUtils::GoToShop(0, 1, {this, "back", comeBack}); });
    auto hear = [=, this](bool isSure, int, int) {
        // The shop is handed to Close as the action to follow, so that it opens once the present
        // screen has gone.
        if (isSure)
            SSSceneManager::Instance().Close(false, openShop);
        else
            playCall(PopupAnswer::Quit);
    };
    SceneUtils::InviteToShop(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_GEM), 1,
                             {this, "gems", hear});
}

void TournamentService::ShowRewardVideo(PlayCall playCall, bool isShowSelectHero) {
    auto hear = [=, this](bool isWatched) { OnEnergyVideo(isWatched, isShowSelectHero, playCall); };
    AdsManager::Instance().ShowRewardAds(AdsPlacementType::TOURNAMENT_ENERGY, {this, "video", hear});
}

void TournamentService::OnEnergyVideo(bool isWatched, bool isShowSelectHero, PlayCall playCall) {
    if (!isWatched) return playCall(PopupAnswer::Quit);
    // Raised before SaveEnergy, whose write then holds both the energy and the video that earned
    // it. EndEarlierDay later trims this count to the videos of the new day.
    ++Data.unsentVideos;
    SaveEnergy(1);
    const std::string kind = RewardUtils::GetCategoryBranch(ItemType::TournamentEnergy);
    // Logged after the energy was added, so the total from Energy() includes the new one.
    GameAnalytics::LogResource(kind, kind, 0, 1, Energy(),
                               std::string(AnalyticsConstants::tournament_energy_ads), "0", false);
    SendEnergy(std::move(playCall), isShowSelectHero);
}
