/*
 * Keeps the player's colosseum record: stages won with their best times, claims on two passes,
 * hero pieces and timed offers. ReachStage and SaveBestTime carry progress forward, and the
 * ranking totals leave out stages noted under another account. BeginSeasonAnew swaps the seasonal
 * fields for those of another season, while team, pieces and video count stay. Claim, SetPremium
 * and OpenOfferFor save at once; the stage methods change only memory, so their caller saves
 * afterwards.
 */
#include "player/colosseum_user_data.h"

#include "data/game_limits.h"
#include "data/names/pref_keys.h"
#include "data/records/gift_tables.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/past_period.h"

static constexpr int kLastStage = ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM - 1;

// A stored Both answers yes for either track. Asking for Both is stricter: a stage that holds only
// Normal answers no.
bool ColosseumPassState::IsClaimed(int stage, Track track) const {
    const Track* taken = claimed.Find(stage);
    return taken && (*taken == track || *taken == Track::Both);
}

// With Normal taken and no premium nothing is left; once premium is bought, the same stage waits
// again until it holds Both.
bool ColosseumPassState::IsWaiting(int stage) const {
    return !claimed.Contains(stage) || (isPremium && !IsClaimed(stage, Track::Both));
}

// The end is exclusive: an offer that ends at 4600 can be bought at 4599 but no longer at 4600.
bool ColosseumOffer::CanPurchase() const {
    return !isPurchaseBundle && timeEndBundle > TimeManager::Instance().NowInSeconds();
}

void ColosseumOffer::Describe(Type<ColosseumOffer>& t) {
    t.Field("timeEndBundle", &ColosseumOffer::timeEndBundle).Json("_0");
    t.Field("isPurchaseBundle", &ColosseumOffer::isPurchaseBundle).Json("_1");
}

ColosseumUserData::ColosseumUserData() : SavedRecord(PlayerPrefsConstants::Colosseum) {}

void ColosseumUserData::InitData() { *this = {}; }

// The numbers are the keys inside saved games, so each must stay with its member. Field names
// ending in 1 belong to the second pass, whose members end in 2.
void ColosseumUserData::Describe(Type<ColosseumUserData>& t) {
    using C = ColosseumUserData;
    t.Field("heroesCollection", &C::HeroesBySlot).Json("0");
    t.Field("currentStage", &C::_currentStage).Json("1");
    t.Field("timeClearStages", &C::_timeClearStages).Json("2");
    t.Field("currentSeason", &C::_currentSeason).Json("3");
    t.Field("dataStateLockItemColosseumPass", &C::claimedOfPass1).Json("4");
    t.Field("dataPieceHeroes", &C::_dataPieceHeroes).Json("5");
    t.Field("numCountWatchVideoInExchange", &C::_numCountWatchVideoInExchange).Json("6");
    t.Field("isPremiumColosseumPass", &C::_isPremiumColosseumPass).Json("7");
    t.Field("numBundleOpenInFlashSale", &C::_numBundleOpenInFlashSale).Json("8");
    t.Field("dataUserBundleFlashSale", &C::OpenedOffers).Json("9");
    t.Field("isPremiumColosseumPass1", &C::isPremiumColosseumPass2).Json("10");
    t.Field("dataStateLockItemColosseumPass1", &C::claimedOfPass2).Json("11");
    t.Field("isPremiumUnseen", &C::isPremiumUnseen).Json("12");
    t.Field("isPremium1Unseen", &C::isPremium2Unseen).Json("13");
    t.Field("accountOfStages", &C::accountOfStages).Json("14");
    t.Field("NumBundleOpenInFlashSale", &C::_numBundleOpenInFlashSale).WriteOnly();
    t.Field("DataUserBundleFlashSale", &C::OpenedOffers).WriteOnly();
}

void ColosseumUserData::ClearData() {
    InitData();
    ForgetPicks();
}

// ---- the season ----

void ColosseumUserData::BeginSeasonAnew(int seasonId) {
    // After a season that could not be read, the running one would look new and take his passes.
    if (seasonId < 1 || seasonId == _currentSeason) return;
    ColosseumUserData season;
    // Must run while this record still holds the season that ends. A lower number counts as going
    // back even if EndAndBegin answers false.
    const bool isBack =
        PastPeriod::EndAndBegin(*this, _currentSeason, seasonId, season) || seasonId < _currentSeason;
    // What he has paid for meanwhile is his.
    const bool isPaid = isBack && _isPremiumColosseumPass, isPaid1 = isBack && isPremiumColosseumPass2;
    // Copied one by one, because assigning the whole record would also wipe team, pieces and
    // videos. A new seasonal field has to be added here, or it leaks into the next season.
    _timeClearStages = season._timeClearStages;
    accountOfStages = season.accountOfStages;
    claimedOfPass1 = season.claimedOfPass1;
    claimedOfPass2 = season.claimedOfPass2;
    _currentStage = season._currentStage;
    _numBundleOpenInFlashSale = season._numBundleOpenInFlashSale;
    // Premium holds if that season had it, if a delivered track is still unseen, or if he returns
    // to a season with it in hand. Moving on to a new season with a track already seen drops it.
    _isPremiumColosseumPass = season._isPremiumColosseumPass || isPremiumUnseen || isPaid;
    isPremiumColosseumPass2 = season.isPremiumColosseumPass2 || isPremium2Unseen || isPaid1;
    OpenedOffers = season.OpenedOffers;
    ForgetPicks();
    _currentSeason = seasonId;
}

void ColosseumUserData::ForgetPicks() { BaseEventItemData::ForgetChoices(TableKind::FlashSaleModeColosseum); }

// ---- the team ----

void ColosseumUserData::UpdateHeroesCollection(const OrderedMap<int, int>& heroes) {
    // Only existing places are filled. With two places and heroes for 1 and 7, place 1 changes, 7
    // is ignored and place 0 keeps its hero.
    const int places = static_cast<int>(HeroesBySlot.Count());
    for (int slot = 0; slot < places; ++slot)
        if (const int* hero = heroes.Find(slot)) HeroesBySlot[slot] = *hero;
}

void ColosseumUserData::CountHeroesOfBattle() const {
    EventColosseumData& event = BaseUser::Instance().EventData.eventColosseumData;
    for (int hero : HeroesInTeam()) {
        event.CountHeroUse(hero);
        EventManager::OnHeroEnteredBattle(hero, QUEST_TYPE::USE_HERO_COLOSSEUM);
    }
    event.QueueSave();
}

// ---- the stages ----

void ColosseumUserData::ReachStage(int stage) {
    // Told before the check, so a replay of an earlier stage is heard too; the event further down
    // is held back for it.
    EventManager::ColosseumStageReached(stage);
    if (stage < _currentStage) return;
    _currentStage = stage > ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM ? kLastStage : stage;
    EventManager::OnColosseumStagePassed(_currentStage);
}

// The first games noted no account.
bool ColosseumUserData::IsWonByAccount(int stage) const {
    const std::string* account = accountOfStages.Find(stage);
    // A stage without a noted account counts for whichever account is in use, until SaveBestTime
    // notes one.
    return !account || *account == BaseUser::Instance().UserInfoData.token_id;
}

void ColosseumUserData::SaveBestTime(int stage, int time) {
    // HasWonStage comes first because an unwon stage reads as time 0, which no real time beats.
    // With 40 stored, 55 changes nothing and 35 replaces it; if another account set the 40, 55
    // replaces it as well.
    if (!HasWonStage(stage) || !IsWonByAccount(stage) || time < GetTimeClearStage(stage)) {
        _timeClearStages[stage] = time;
        BaseUser::Instance().Lineage.CountGain(time);
    }
    // Noted even when the time was no better, so an older win without an account gets one here.
    accountOfStages[stage] = BaseUser::Instance().UserInfoData.token_id;
}

int ColosseumUserData::GetTimeClearStage(int stageId) const {
    const int* time = _timeClearStages.Find(stageId);
    return time ? *time : 0;
}

int ColosseumUserData::GetTotalStageClear() const {
    return static_cast<int>(std::ranges::count_if(
        _timeClearStages, [this](const auto& stage) { return IsWonByAccount(stage.first); }));
}

int ColosseumUserData::GetTotalTimeClear() const {
    int total = 0;
    for (const auto& [stage, time] : _timeClearStages)
        if (IsWonByAccount(stage)) total += time;
    return total;
}

// The last stage is left open but unwon. Times already stored below it are overwritten with 10.
void ColosseumUserData::UnlockAllColosseumStage() {
    _currentStage = kLastStage;
    for (int stage = 0; stage < kLastStage; ++stage) _timeClearStages[stage] = 10;
}

int ColosseumUserData::StageForAnalytics(int stageId) const {
    // Season 7 and stage 12 give 7012; the two stay apart as long as stages are below 1000.
    return _currentSeason * 1000 + (stageId < 0 ? _currentStage : stageId);
}

// ---- the passes ----

ColosseumPassState ColosseumUserData::Pass(ColosseumPassId pass) const {
    // The claims are passed by reference and follow later changes, while the two flags are copies
    // from this moment.
    if (pass == FirstPass) return {claimedOfPass1, _isPremiumColosseumPass, isPremiumUnseen};
    return {claimedOfPass2, isPremiumColosseumPass2, isPremium2Unseen};
}

void ColosseumUserData::Claim(ColosseumPassId pass, int stage, Track track) {
    auto& claimed = pass == FirstPass ? claimedOfPass1 : claimedOfPass2;
    const Track* taken = claimed.Find(stage);
    if (taken && *taken == track) return;
    // A second, different track completes the stage: Normal stored and Premium claimed gives Both.
    claimed[stage] = taken ? Track::Both : track;
    SaveData();
    // Sent after the change is stored, so listeners who ask Pass see the new claim.
    passClaimed(pass);
}

void ColosseumUserData::SetPremium(ColosseumPassId pass, bool isPremium) {
    (pass == FirstPass ? _isPremiumColosseumPass : isPremiumColosseumPass2) = isPremium;
    SaveData();
}

void ColosseumUserData::DeliverPremium(ColosseumPassId pass) {
    (pass == FirstPass ? isPremiumUnseen : isPremium2Unseen) = true;
    // The unseen mark is set first, so that the save in SetPremium covers both flags.
    SetPremium(pass);
}

void ColosseumUserData::SeePremium(ColosseumPassId pass) {
    if (std::exchange(pass == FirstPass ? isPremiumUnseen : isPremium2Unseen, false)) SaveData();
}

// ---- the exchange ----

static void RefillColosseumVideos() { BaseUser::Instance().ColosseumUserData.ResetNumCountWatchVideo(); }
ON_NEW_DAY(ColosseumVideos, RefillColosseumVideos);

void ColosseumUserData::AddHeroPieces(int idHero, int amount) {
    _dataPieceHeroes[idHero] += amount;
    SaveData();
}

int ColosseumUserData::GetQuantityPiecesHero(int idHero) const {
    const int* pieces = _dataPieceHeroes.Find(idHero);
    return pieces ? *pieces : 0;
}

// The coins are only reckoned here; the caller has to credit them, as RefreshData does, or they
// are lost with the pieces.
int ColosseumUserData::TakeSparePieces() {
    int pieces = 0;
    for (auto& [hero, held] : _dataPieceHeroes)
        if (RandomPiecesHero::IsComplete(hero)) pieces += std::exchange(held, 0);
    if (pieces > 0) QueueSave();
    return pieces * RandomPiecesHero::kCoins;
}

// Games of earlier versions still hold some.
void ColosseumUserData::RefreshData() {
    const int coins = TakeSparePieces();
    if (coins < 1) return;
    Money& money = BaseUser::Instance().MoneyData;
    money.SetColosseumCoin(money.ColosseumCoin() + coins);
    money.QueueSave();
}

// ---- the flash sales ----

void ColosseumUserData::OpenOfferFor(ItemType type, int64_t duration) {
    // An offer that has run out or been bought is still in the map, so it does not open again
    // until the offers are replaced with the season.
    if (OpenedOffers.Contains(type)) return;
    OpenedOffers[type].timeEndBundle = TimeManager::Instance().NowInSeconds() + duration;
    SaveData();
}

int64_t ColosseumUserData::GetTimeEndBundleFlashSale(ItemType type) const {
    const auto* bundle = OpenedOffers.Find(type);
    return bundle ? bundle->timeEndBundle : 0;
}

void ColosseumUserData::RaiseNumBundleOpenInFlashSale(int value) {
    // An equal value passes and is merely saved again.
    if (value < _numBundleOpenInFlashSale) return;
    _numBundleOpenInFlashSale = value;
    SaveData();
}
