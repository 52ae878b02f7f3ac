// The battles of the tournament: ever stronger waves on the session's map, for points.
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/quest_type.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "home/select_hero_modes.h"
#include "modes/tournament/tournament_result.h"
#include "modes/tournament/tournament_scorer.h"
#include "modes/tournament/tournament_service.h"
#include "services/game_analytics.h"

namespace {

// One payment covers one battle. A payment leaves isBattlePaid set on the service, Begin turns
// that flag into the price held in paid, and from then on either Refund gives the energy back or
// Save clears the price because the battle has counted.
class TournamentMode final : public BattleMode {
  public:
    TournamentMode() : BattleMode(TemplatePaths::TournamentMap) {
        isEndless = hasScore = dropsGems = hasBuyBack = true;
        hasMapEvents = false;
        powerItems = PowerItems::Counted;
        autoSkill = AutoSkill::ForTicket;
    }

    // A map with no table in the tournament data gives nullopt, so the caller must be ready for a
    // battle without one.
    std::optional<MapTable> ReadTable(int mapId) const override {
        const MapFile* text =
            FindTable(BaseData::Instance().tournament_map_data, GamePlayUtils::TournamentTableOf(mapId));
        return text ? ReadMapData::ReadMapTournament(*text) : std::nullopt;
    }
    TableKind EnemyTable() const override { return TableKind::EnemyTournament; }

    // The price is usage_per_play from the config whatever the map or difficulty, so the arguments
    // stay unnamed.
    std::optional<Price> PriceOf(int, DifficultyType, bool) const override {
        const int usage = TournamentService::Instance().Config.energy.value().usage_per_play;
        return Price{BaseItem(0, usage, ItemType::TournamentEnergy)};
    }
    // It was paid with the choice of the heroes.
    bool Begin() override {
        TournamentService& service = TournamentService::Instance();
        paid.reset();
        // Remembered from the start, so that NoticeAtPause speaks only in a battle that began
        // while the session was open.
        canCount = TournamentService::CheckCanPlay();
        // The exchange uses the flag up: the next battle must be paid anew. If it was not set,
        // paid stays empty and Refund has nothing to return.
        if (std::exchange(service.isBattlePaid, false)) paid = ChosenPrice(false)->item;
        ChosenBattle::AllowPowers(service.Config.player.value().max_item_usage);
        ChosenBattle::ChooseDifficulty(DifficultyType::NIGHTMARE);
        return true;
    }

    // Paying takes a while: the battle is asked for again when that is done.
    bool BeginAgain() override {
        // With the flag still clear this makes the offer and answers false. Once the payment has
        // set it, the same call goes on to Begin, which clears it again for the replay after that.
        if (TournamentService::Instance().isBattlePaid) return Begin();
        TournamentService::Instance().BeginTournamentBattle({nullptr, "replay", HandleOffer}, false);
        return false;
    }

    bool KeepsExperience(const BattleResult&) const override { return true; }
    void ReportStart() const override { CountHeroes(QUEST_TYPE::USE_HERO_TOURNAMENT); }
    void ReportReplay(int) const override {
        // Outside a battle there may be no scorer, and then nothing is reported.
        if (const auto* scorer = TournamentScorer::Instance())
            GameAnalytics::ReplayTournament(scorer->Wave(), DataUtils::GetStateAnalytics(false, false));
    }

    std::string NoticeAtPause() override {
        // Told once: canCount is cleared below, so later pauses of the same battle get an empty
        // text.
        if (!canCount || TournamentService::CheckCanPlay()) return {};
        canCount = false;
        return LocalizeUtils::GetText("social/tournament_too_late");
    }

    void Refund() override {
        // Emptying paid in the same step keeps a second call from giving the energy back twice.
        if (std::exchange(paid, std::nullopt)) TournamentService::Instance().GiveEnergyBack();
    }

    void AddToBattle(SceneObject& battle) const override {
        auto& scorer = battle.Add<TournamentScorer>();
        scorer.ListenToBattle(true);
        scorer.Init(true);
    }

    void Save(BattleResult&) override {
        // From here on the battle has counted, and a later Refund finds nothing to give back.
        paid.reset();
        result = TournamentScorer::Instance()->GetResultEndGameData();
        TournamentResultScene::Settle(result);
    }

    void ShowResult(const BattleResult&) const override {
        PostEvent(TournamentScorer::Instance(), EventID::TournamentResult, result);
        SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_RESULT, result);
    }

  private:
    // Who does not pay for another battle finds this one paused.
    static void HandleOffer(PopupAnswer answer) {
        TournamentService& service = TournamentService::Instance();
        auto replay = [](bool isPaid) {
            if (isPaid) GamePlayUtils::Replay(nullptr, false);
        };
        // Play without a payment pays first and replays when that succeeds. Play with the flag
        // already set replays at once, and other answers reach replay as false and do nothing.
        if (answer == PopupAnswer::Play && !service.isBattlePaid)
            return service.PayForBattle({nullptr, "replay", replay});
        replay(answer == PopupAnswer::Play);
    }

    bool canCount = false;          // its session has not ended, as far as he knows
    TournamentBattleResult result;  // as it was paid: guests who still fall behind the result add nothing
};

// Checks the network, then the session, and only then asks for energy. The given action runs only
// after a successful payment.
void PayTournamentEnergy(Action paid) {
    if (!GlobalFunction::IsConnected()) {
        // A battle that waits below is not lost with the network.
        if (SceneUtils::IsSceneOpen(SceneNameConstants::WORLD_MAP)) SSSceneManager::Instance().GoHome();
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(GlobalFunction::HowToConnect()));
    }
    // The session may have ended while he was choosing his heroes.
    if (!TournamentService::CheckCanPlay()) {
        auto tell = [] { Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/tournament_closed")); };
        return SSSceneManager::Instance().Close(false, {nullptr, "closed", tell});
    }
    auto hear = [paid](bool isPaid) {
        if (isPaid) paid();
    };
    TournamentService::Instance().PayForBattle({paid.Owner(), "paid", hear});
}

const FeatureRow<SelectHeroMode> kTournamentHeroes{{
    .mode = GameMode::TOURNAMENT,
    .icon = PathUtils::TournamentMapIcon,
    .storyKey = "social/tournament_story",
    .mapId = [] { return TournamentService::Instance().Config.GetMapId(); },
    .pay = PayTournamentEnergy,
}};

}  // namespace

REGISTER_BATTLE_MODE(TOURNAMENT, TournamentMode());
