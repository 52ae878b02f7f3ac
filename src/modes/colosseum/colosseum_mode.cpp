// A stage of the colosseum: it costs nothing, pays the first time it is won, and keeps the best time.
#include "battle/flow/check_condition_service.h"
#include "cloud/cloud_database.h"
#include "data/names/scene_names.h"
#include "data/records/colosseum.h"
#include "framework/content/resource_paths.h"
#include "framework/events/battle_events.h"
#include "framework/scene/global_function.h"
#include "modes/colosseum/colosseum_controller.h"
#include "modes/colosseum/stage_name.h"
#include "modes/colosseum/standing.h"
#include "modes/shared/arena_mode.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "services/ri_roroviraz.h"

namespace {

class ColosseumMode final : public ArenaMode {
  public:
    ColosseumMode() : ArenaMode(SceneNameConstants::GAME_COLOSSEUM, PrefabPathUtils::ColosseumMap) {
        heroesFightAlone = keepsExperience = celebratesMaxLevel = true;
        canReplayVictory = false;
        videoPlacement = AdsPlacementType::ColosseumEndGame;
        videoSource = AnalyticsConstants::colosseum_wave_ads;
    }

    std::optional<MapTable> ReadTable(int mapId) const override {
        const MapText* text = FindTable(BaseData::Instance().colosseum_map_data, mapId);
        return text ? ReadMapData::ReadMapColosseum(*text) : std::nullopt;
    }
    std::string MapName(int mapId) const override { return ColosseumStageName(mapId); }

    bool Begin() override { return true; }
    bool BeginAgain() override { return true; }
    void ReportStart() const override {
        Record().GetDataUseHeroWhenPlayColosseumBattle();
        EventManager::InvokeEventPlayColosseum();
    }
    bool& AutoSkillChoice() override { return Record().isAutoUseSkill; }
    float* KeptSpeed() override { return &Record().speedUp; }

    // A victory counts also when the connection has gone: the lobby tells the ranking of it later.
    void Save(RewardGamePlayData& result) override {
        ColosseumUserData& record = Record();
        if (result.IsVictory) {
            if (!result.ListReward.empty())
                RewardUtils::AddData(result.ListReward, false, AnalyticsConstants::colosseum_clear_stage,
                                     std::to_string(record.GetWaveTracking(-1)));
            record.SetCurrentStage(result.MapId + 1);
            record.SetTimeClearCurrentStage(result.MapId, result.StageDuration);
            record.AddStackSaveData();
        }
        if (GlobalFunction::IsConnected() && result.StageDuration >= 1 &&
            FirebaseRDB::Instance().colosseumRDB->currDataSeasonColosseum.isLive)
            ColosseumStanding::SaveToCloud();
    }

    void OnFinished(Target&, const RewardGamePlayData& result) override {
        Report(-1, result.IsVictory ? "win" : "lose");
    }
    void ReportQuit() const override { Report(StartGameData::selectedMapId, "quit"); }

    std::vector<GiftItem> Gift(const RewardGamePlayData& result, int) const override {
        return result.ListReward;
    }
    int VideoMultiplier(const RewardGamePlayData& result) const override {
        const auto* gift = BaseData::Instance().GetLocalData<LocalDataType::ColosseumGift>(result.MapId);
        return gift && gift->isBonus > 0 && !result.ListReward.empty() ? 1 : 0;
    }
    PopupCallbackType Answer(PopupCallbackType button) const override {
        const bool leaves = button == PopupCallbackType::Quit || button == PopupCallbackType::Continue;
        return leaves ? PopupCallbackType::Colosseum : button;
    }

  private:
    static ColosseumUserData& Record() { return BaseUser::Instance().ColosseumUserData; }

    static void Report(int stageId, const std::string& status) {
        std::vector<int> heroes = StartGameData::selectedHeroes;
        heroes.resize(6, -1);
        RIRoroviraz::EndStageColosseum(Record().GetWaveTracking(stageId), status,
                                       static_cast<int>(ColosseumController::Instance()->Time), heroes);
        RIRoroviraz::ColosseumHero(Record().GetWaveTracking(-1), status,
                                   CheckConditionService::Instance().heroes);
    }
};

}  // namespace

REGISTER_BATTLE_MODE(COLOSSEUM, ColosseumMode());
