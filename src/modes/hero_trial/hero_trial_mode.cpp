// Trying a hero before buying him: endless waves with every tower, for nothing, and nothing of it is kept.
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_play_utils.h"
#include "data/data_utils.h"
#include "framework/content/resource_paths.h"
#include "services/game_analytics.h"

namespace {

class HeroTrialMode final : public BattleMode {
  public:
    HeroTrialMode() : BattleMode(TemplatePaths::TournamentMap) {
        isEndless = true;
        locksTowers = canReplayVictory = false;
        powerItems = PowerItems::Locked;
    }

    std::optional<MapTable> ReadTable(int) const override {
        constexpr int kOwnTable = 0;  // the tournament's are too fast to watch a hero
        const MapFile* text = FindTable(BaseData::Instance().tournament_map_data, kOwnTable);
        return text ? ReadMapData::ReadMapTournament(*text, true) : std::nullopt;
    }

    bool Begin() override { return true; }
    bool Counts() const override { return false; }
    // A trial has no end of its own, so none counts as finished.
    void ReportReplay(int) const override {
        GameAnalytics::ReplayTrialHero(ChosenBattle::selectedMapId, ChosenBattle::selectedHeroes.at(0),
                                       DataUtils::GetStateAnalytics(false, false));
    }
    std::optional<int> TrialRow(HeroType) const override { return 0; }
    void Save(BattleResult&) override {}
    std::vector<GiftItem> Gift(const BattleResult&, int) const override { return {}; }

    PopupAnswer Answer(PopupAnswer button) const override {
        const bool leaves = button == PopupAnswer::Quit || button == PopupAnswer::Continue;
        return leaves ? PopupAnswer::RewardTrialHero : button;
    }

  protected:
    bool IsWorthWinning() const override { return false; }
};

}  // namespace

REGISTER_BATTLE_MODE(HERO_TRIAL, HeroTrialMode());
