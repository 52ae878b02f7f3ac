// A stage of the colosseum: it costs nothing, pays the first time it is won, and keeps the best time.
#include "battle/flow/battle_tally.h"
#include "cloud/player_cloud.h"
#include "data/names/scene_names.h"
#include "data/records/colosseum.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "modes/colosseum/colosseum_controller.h"
#include "modes/colosseum/stage_name.h"
#include "modes/colosseum/standing.h"
#include "modes/shared/arena_mode.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

namespace {

// The rules that ArenaMode asks for when a battle is a stage of the colosseum. The class keeps no
// state of its own: progress, speed and auto skill live in the player's record, and the chosen
// stage and team in ChosenBattle.
class ColosseumMode final : public ArenaMode {
  public:
    ColosseumMode() : ArenaMode(SceneNameConstants::GAME_COLOSSEUM, TemplatePaths::ColosseumMap) {
        heroesFightAlone = celebratesMaxLevel = true;
        canReplayVictory = false;
        videoPlacement = AdsPlacementType::ColosseumEndGame;
        videoSource = AnalyticsConstants::colosseum_wave_ads;
    }

    // A stage without a table gives an empty optional, as does a text that cannot be read.
    std::optional<MapTable> ReadTable(int mapId) const override {
        const MapFile* text = FindTable(BaseData::Instance().colosseum_map_data, mapId);
        return text ? ReadMapData::ReadMapColosseum(*text) : std::nullopt;
    }
    std::string MapName(int mapId) const override { return ColosseumStageName(mapId); }

    bool Begin() override { return true; }
    // Experience stays for the first victory at a stage. The question must come before Save, which
    // records the victory and so changes the answer.
    bool KeepsExperience(const BattleResult& result) const override {
        return result.IsVictory && !Record().HasWonStage(result.MapId);
    }
    void ReportStart() const override {
        Record().CountHeroesOfBattle();
        EventManager::OnColosseumPlayed();
    }
    // This and the speed below hand out the record's own fields, so a change made through them
    // lands in the record directly.
    bool& AutoSkillChoice() override { return Record().isAutoUseSkill; }
    float* SavedGameSpeed() override { return &Record().speedUp; }

    // A victory counts also when the connection has gone: the ranking hears of it later.
    void Save(BattleResult& result) override {
        ColosseumUserData& record = Record();
        if (result.IsVictory) {
            // Gifts are given before ReachStage, so the stage named to analytics is taken from the
            // record as it was before this victory.
            if (!result.ListReward.empty())
                RewardUtils::GiveGifts(result.ListReward, false, AnalyticsConstants::colosseum_clear_stage,
                                       std::to_string(record.StageForAnalytics(-1)));
            // Winning stage 4 makes 5 the reached one, which is then open to fight in the lobby.
            record.ReachStage(result.MapId + 1);
            record.SaveBestTime(result.MapId, result.StageDuration);
            record.QueueSave();
        }
        // Stands outside the victory branch, so a defeat also sends the standing, as long as the
        // battle lasted at least 1 and the season is live.
        if (result.StageDuration >= 1 &&
            PlayerCloud::Instance().colosseumRankings->currDataSeasonColosseum.isLive)
            ColosseumStanding::SaveToCloud();
    }

    void OnFinished(Referable&, const BattleResult& result) override {
        Report(-1, result.IsVictory ? "win" : "lose");
    }
    void ReportQuit() const override { Report(ChosenBattle::selectedMapId, "quit"); }

    std::vector<GiftItem> Gift(const BattleResult& result, int) const override { return result.ListReward; }
    // Gives 1 when the stage's gift is marked as bonus and this battle really paid something, else
    // 0. A stage missing from the gift table gives 0 too.
    int VideoMultiplier(const BattleResult& result) const override {
        const auto* gift = BaseData::Instance().GetTableRow<TableKind::ColosseumGift>(result.MapId);
        return gift && gift->isBonus > 0 && !result.ListReward.empty() ? 1 : 0;
    }
    // Quit and Continue both lead back to the colosseum; other buttons keep their meaning.
    PopupAnswer Answer(PopupAnswer button) const override {
        const bool leaves = button == PopupAnswer::Quit || button == PopupAnswer::Continue;
        return leaves ? PopupAnswer::Colosseum : button;
    }

  protected:
    bool IsWorthWinning() const override { return !Record().HasWonStage(ChosenBattle::selectedMapId); }

  private:
    static ColosseumUserData& Record() { return BaseUser::Instance().ColosseumUserData; }

    static void Report(int stageId, const std::string& status) {
        // A copy, so that filling it up leaves the chosen team alone. The report takes exactly six
        // places: a team of four gets two entries of -1.
        std::vector<int> heroes = ChosenBattle::selectedHeroes;
        heroes.resize(6, -1);
        // The time is cut to whole units, so 83.9 is reported as 83. The controller must still
        // exist when this runs.
        GameAnalytics::EndStageColosseum(Record().StageForAnalytics(stageId), status,
                                         static_cast<int>(ColosseumController::Instance()->Time), heroes);
        GameAnalytics::ColosseumHero(Record().StageForAnalytics(-1), status, BattleTally::Instance().heroes);
    }
};

}  // namespace

REGISTER_BATTLE_MODE(COLOSSEUM, ColosseumMode());
