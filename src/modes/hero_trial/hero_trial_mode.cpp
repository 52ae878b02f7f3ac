// Trying a hero before buying him: endless waves with every tower, for nothing, and nothing of it is kept.
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_play_utils.h"
#include "data/data_utils.h"
#include "framework/content/resource_paths.h"
#include "services/ri_roroviraz.h"

namespace {

class HeroTrialMode final : public BattleMode {
  public:
    HeroTrialMode() : BattleMode(PrefabPathUtils::TournamentMap) {
        isEndless = true;
        locksTowers = canReplayVictory = false;
        powerItems = PowerItems::Locked;
    }

    std::optional<MapTable> ReadTable(int) const override {
        constexpr int kOwnTable = 0;  // the tournament's are too fast to watch a hero
        const MapText* text = FindTable(BaseData::Instance().tournament_map_data, kOwnTable);
        return text ? ReadMapData::ReadMapTournament(*text, true) : std::nullopt;
    }

    bool Begin() override { return true; }
    bool BeginAgain() override { return true; }
    bool Counts() const override { return false; }
    // A trial has no end of its own, so none counts as finished.
    void ReportReplay(int) const override {
        RIRoroviraz::ReplayTrialHero(StartGameData::selectedMapId, StartGameData::selectedHeroes.at(0),
                                     DataUtils::GetStateAnalytics(false, false));
    }
    std::optional<int> TrialRow(HeroType) const override { return 0; }
    void Save(RewardGamePlayData&) override {}
    std::vector<GiftItem> Gift(const RewardGamePlayData&, int) const override { return {}; }

    PopupCallbackType Answer(PopupCallbackType button) const override {
        const bool leaves = button == PopupCallbackType::Quit || button == PopupCallbackType::Continue;
        return leaves ? PopupCallbackType::RewardTrialHero : button;
    }
};

}  // namespace

REGISTER_BATTLE_MODE(HERO_TRIAL, HeroTrialMode());
