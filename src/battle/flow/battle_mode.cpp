/*
 * Keeps one object for each kind of battle and looks up the chosen one, and supplies the default
 * rules that a mode may override. It also decides whether a battle without a price counts for
 * quests and events. CountFreeTry sets this as the battle begins, CountDeed then runs deeds at
 * once or holds them back, and CountWonBattle releases what was held. The number of free tries is
 * kept per mode and day, outside the mode objects.
 */
#include "battle/flow/battle_mode.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/game_play_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "player/past_period.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

// The table is a local static, so it is built on first use and is ready for registrations that run
// during static initialisation, whichever source file comes first. NONE has a slot too; a value
// beyond it makes at() throw.
static std::unique_ptr<BattleMode>& PlaceOfMode(GameMode mode) {
    static std::array<std::unique_ptr<BattleMode>, static_cast<size_t>(GameMode::NONE) + 1> modes;
    return modes.at(static_cast<size_t>(mode));
}

bool BattleMode::Register(GameMode mode, std::unique_ptr<BattleMode> object) {
    // Registration by the macro runs before main, so a duplicate ends the program at its start
    // instead of replacing the first mode.
    if (PlaceOfMode(mode)) throw std::logic_error("the battle mode " + ToText(mode) + " is registered twice");
    PlaceOfMode(mode) = std::move(object);
    return true;
}

BattleMode& BattleMode::Of(GameMode mode) {
    BattleMode* object = PlaceOfMode(mode).get();
    if (!object) throw std::logic_error("nobody has registered the battle mode " + ToText(mode));
    return *object;
}

BattleMode& BattleMode::Current() { return Of(ChosenBattle::selectedMode); }

bool BattleMode::WaitsForVictory() {
    return BaseGameController::Instance() && !BaseGameController::IsBattleOver() && Current().isPractice &&
           Current().IsWorthWinning();
}

bool BattleMode::CanCountDeeds() {
    return !BaseGameController::Instance() || Current().Counts() || WaitsForVictory();
}

void BattleMode::CountDeed(Action add) {
    // Held deeds run only in CountWonBattle; the next CountFreeTry drops them. What an action
    // captures must therefore outlive the moment of the deed.
    if (WaitsForVictory())
        Current().deedsThatWait.push_back(std::move(add));
    else
        add();
}

static std::string NameOfTries() { return "tries." + ToText(ChosenBattle::selectedMode); }
static int FreeTriesToday() {
    const Json tries = PastPeriod::Find(NameOfTries(), PastPeriod::Today());
    // No entry for today, or one that is not an integer, counts as zero tries.
    return tries.is_number_integer() ? tries.get<int>() : 0;
}
static void SaveFreeTries(int tries) { PastPeriod::Keep(NameOfTries(), PastPeriod::Today(), tries); }

bool BattleMode::Counts() const { return !isPractice; }

// IsFree looks at `paid` by default, so the price must be noted before this is called. With 4
// tries saved today the battle counts and 5 is saved; with 5 it becomes practice and the number
// stays.
void BattleMode::CountFreeTry() {
    isCountedTry = isPractice = false;
    deedsThatWait.clear();
    if (!IsFree()) return;
    isCountedTry = FreeTriesToday() < kFreeTriesThatCount;
    isPractice = !isCountedTry;
    if (isCountedTry) SaveFreeTries(FreeTriesToday() + 1);
}

// Either the counted try is given back or the practice battle is made to count, since at most one
// of the two flags is set. The start is reported before the held deeds, so they arrive after the
// beginning of their battle. Clearing `isPractice` first lets a deed that calls CountDeed run
// directly, and a second call finds nothing left to do.
void BattleMode::CountWonBattle() {
    if (!IsWorthWinning()) return;
    UndoFreeTry();
    if (!std::exchange(isPractice, false)) return;
    ReportStart();
    for (const Action& add : std::exchange(deedsThatWait, {})) add();
}

void BattleMode::UndoFreeTry() {
    // The flag allows one return per try. When midnight has passed since the start, today's number
    // may still be 0, and max keeps it from becoming -1.
    if (std::exchange(isCountedTry, false)) SaveFreeTries(std::max(FreeTriesToday() - 1, 0));
}

BattleMode::BattleMode(std::string (*mapTemplate)(int))
    : scene(SceneNameConstants::GAME_PLAY), mapTemplate(mapTemplate) {}

const MapFile* BattleMode::FindTable(const std::vector<MapFile>& tables, int index) {
    // The sign is tested before the cast, which would turn -1 into a huge index.
    if (index >= 0 && index < static_cast<int>(tables.size())) return &tables[static_cast<size_t>(index)];
    Log::Error("[Battle] " + ToText(ChosenBattle::selectedMode) + " has no table for map " +
               std::to_string(index));
    return nullptr;
}

std::optional<MapTable> BattleMode::ReadWaves(const std::vector<MapFile>& tables, int index) {
    const MapFile* text = FindTable(tables, index);
    return text ? ReadMapData::ReadUsualMap(*text) : std::nullopt;
}

TableKind BattleMode::EnemyTable() const {
    return GamePlayUtils::GetEnemyDataType(ChosenBattle::selectedDifficulty);
}

std::optional<BattleMode::Price> BattleMode::ChosenPrice(bool isReplay) const {
    return PriceOf(ChosenBattle::selectedMapId, ChosenBattle::selectedDifficulty, isReplay);
}

void BattleMode::CountHeroes(QUEST_TYPE quest) {
    // Walks over a copy, so the loop stays valid even if the chosen heroes change while an event
    // is handled.
    for (int hero : std::vector(ChosenBattle::selectedHeroes)) EventManager::OnHeroEnteredBattle(hero, quest);
}

bool BattleMode::RequireVictoryPrice() const {
    // Requires a mode whose PriceOf names a price for a replay; value() throws on none.
    const BaseItem item = ChosenPrice(true).value().item;
    if (BaseUser::Instance().MoneyData.CanPay(item)) return true;
    Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_ITEM_PLAY,
                                                            {LocalizeUtils::GetItemName(item)}));
    return false;
}

void BattleMode::PayVictoryPrice(std::string_view source) const {
    RewardUtils::PayPrice(ChosenPrice(true).value().item, false, source);
}

void BattleMode::ReportQuit() const {
    GameAnalytics::ButtonClick("stage", "quit", ChosenBattle::selectedMapId);
}

Json BattleMode::ResultOfInterruption() const {
    // Stays null when nothing was lost, and PayAfterInterruption loops over null as over an empty
    // list.
    Json losses;
    for (const BaseItem& item : BattleLosses::Instance().All()) losses.push_back(ToJson(item));
    return losses;
}

void BattleMode::PayAfterInterruption(const Json& noted, Action told) const {
    std::vector<BaseItem> losses;
    // Earlier versions have noted the price alone.
    for (const Json& item : noted.is_object() ? Json::array({noted}) : noted)
        if (BaseItem loss; FromJson(loss, item)) losses.push_back(loss);
    const std::string text = LocalizeUtils::GetText("popup/battle_cut_short") + BattleLosses::LineOf(losses);
    Popups::ShowLongText("", text, {}, told);
}

bool& BattleMode::AutoSkillChoice() { return BaseUser::Instance().SettingData.autoSkill; }

int BattleMode::CountStars(bool) const {
    const GamePlay::BattleState& state = GamePlay::BattleState::Instance();
    const int lives = state.LivesLeft();
    // The higher threshold is tested first, and fewer lives than both still give 1. Two stars at
    // difficulty value 1 make 2 + 3 = 5.
    const int stars = lives >= state.livesFor3Stars ? 3 : lives >= state.livesFor2Stars ? 2 : 1;
    return stars + 3 * static_cast<int>(ChosenBattle::selectedDifficulty);
}

void BattleMode::ShowResult(const BattleResult& result) const {
    SSSceneManager::Instance().PopUp(SceneNameConstants::REWARD_POPUP, result);
}

std::string BattleMode::MapName(int mapId) const {
    return LocalizeUtils::GetText(std::string(LocalizeKey::MAP_NAME) + std::to_string(mapId));
}

std::vector<GiftItem> BattleMode::Gift(const BattleResult& result, int multiplier) const {
    return {BaseItem(0, multiplier * result.Gem, ItemType::Ruby)};
}
