// A fight with a god costs one of the season's attacks, cannot be lost or begun again, and pays in chests.
#include <nlohmann/json.hpp>

#include "battle/flow/chosen_battle.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "modes/shared/arena_mode.h"
#include "modes/shared/season_prize.h"
#include "modes/trial_of_gods/trial_controller.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

namespace {

// Follows one attack through its fight. Begin marks it as taken, Refund hands it back if the fight
// does not come about, and Save ends that right and turns the result into opened chests. For a
// fight that was cut off, ResultOfInterruption notes the score and PayAfterInterruption pays from
// the note later.
class TrialOfGodsMode final : public ArenaMode {
  public:
    TrialOfGodsMode()
        : ArenaMode(SceneNameConstants::TRIAL_OF_GODS_GAME_PLAY, TemplatePaths::TrialOfGodsMap) {
        sheltersNewEnemies = quitEndsBattle = true;
    }
    std::optional<MapTable> ReadTable(int mapId) const override {
        const MapFile* text = FindTable(BaseData::Instance().trial_of_gods_map_data, mapId);
        // A map number without a file gives no table, which the caller can tell from an empty one.
        return text ? ReadMapData::ReadMapTrialOfGods(*text) : std::nullopt;
    }
    TableKind EnemyTable() const override { return TableKind::EnemyGod; }
    bool& AutoSkillChoice() override { return TrialSeason::Record().isAutoUseSkill; }

    // The attack is taken, and spent once the fight has loaded.
    bool Begin() override {
        // Both marks start anew with each fight; a notice given in the last one must not silence
        // this one's.
        isPaid = true;
        knowsItIsOver = false;
        return true;
    }
    bool BeginAgain() override { return false; }
    void Refund() override {
        // The mark is cleared as it is read, so a second call, or one after Save, gives nothing
        // back.
        if (std::exchange(isPaid, false)) TrialSeason::GiveAttackBack();
    }

    std::string NoticeAtPause() override {
        const TrialOfGodController* fight = TrialOfGodController::Instance();
        // Told once in a fight, at the first pause after its score has become too late for the
        // season. Before the god has come there is no score to speak of.
        if (knowsItIsOver || !fight || !fight->HasBegun() || !fight->Score().IsTooLate()) return {};
        knowsItIsOver = true;
        return LocalizeUtils::GetText("trial_of_god/season_over");
    }

    // The reward comes as closed chests, one by one, and leaves as their contents with the chests behind.
    void Save(BattleResult& result) override {
        // The result counts from here, so a later Refund must find nothing to return.
        isPaid = false;
        const TrialOfGodController* fight = TrialOfGodController::Instance();
        GiveChests(result, fight ? fight->Score().receipt : "");
    }
    static void GiveChests(BattleResult& result, const std::string& receipt) {
        const std::vector<GiftItem> chests = RewardUtils::CompactGift(result.ListReward);
        // The list changes its meaning here, from closed chests to what was in them. Should
        // nothing come out, no gift is given, but the chests are still listed and announced below.
        result.ListReward = SeasonPrize::OpenChests(chests, receipt);
        if (!result.ListReward.empty())
            RewardUtils::GiveGifts(result.ListReward, true, AnalyticsConstants::trial_of_god_clear_stage,
                                   std::to_string(result.MapId));
        // Added only after GiveGifts, for the reward screen to show. Put in earlier, they would be
        // handed out along with their own contents.
        result.ListReward.insert(result.ListReward.end(), chests.begin(), chests.end());
        EventManager::OnChestsDropped(chests);
    }
    void ShowResult(const BattleResult& result) const override {
        SSSceneManager::Instance().PopUp(SceneNameConstants::TRIAL_OF_GOD_REWARD, result);
    }

    Json ResultOfInterruption() const override {
        const TrialOfGodController* fight = TrialOfGodController::Instance();
        // An empty note means that the god had not come, and PayAfterInterruption then leaves the
        // matter to the base.
        return fight && fight->HasBegun() ? ToJson(fight->Score()) : Json();
    }
    void PayAfterInterruption(const Json& noted, Action told) const override {
        if (noted.is_null()) return BattleMode::PayAfterInterruption(noted, told);  // the god had not come
        TrialScore score;
        FromJson(score, noted);
        // A score that has been paid gives no second reward; the caller just goes on.
        if (score.IsPaid()) return told();
        BattleResult result;
        result.IsVictory = true;
        result.MapId = score.mapId;
        // No battle has been set up at this point, so mode and map are chosen by hand before the
        // score is counted and BattleMode::Current() is asked to show the result.
        ChosenBattle::Choose(GameMode::TRIALOFGODS, DifficultyType::NORMAL, score.mapId, 0);
        score.Count(result);
        GiveChests(result, score.receipt);
        if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("A fight's reward is not on the disk yet");
        // The caller goes on only after two popups: the text opens the result, and closing the
        // result passes `told` on.
        result.callback = [told](PopupAnswer) { SSSceneManager::Instance().Close(false, told); };
        const char* counts = score.IsTooLate() ? "trial_of_god/season_over" : "trial_of_god/cut_short_counts";
        Popups::ShowLongText(
            "", LocalizeUtils::GetText("trial_of_god/cut_short") + "\n" + LocalizeUtils::GetText(counts), {},
            {nullptr, "result", [result] { BattleMode::Current().ShowResult(result); }});
        if (score.IsRanked()) TrialSeason::SaveToCloud({}, false);  // he has just read how it stands
    }

  protected:
    bool IsFree() const override { return false; }

  private:
    bool isPaid = false;         // and not counted yet
    bool knowsItIsOver = false;  // the season
};

}  // namespace

REGISTER_BATTLE_MODE(TRIALOFGODS, TrialOfGodsMode());
