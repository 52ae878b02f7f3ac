// The battles of the daily dungeon, for topaz: they are paid for only when they are won.
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "data/data_utils.h"
#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

namespace {

// Nothing is charged at the start: Begin merely agrees, RequireReplay asks whether the price of a
// victory can be met, and Save takes it.
class TopazDungeonMode final : public BattleMode {
  public:
    TopazDungeonMode() : BattleMode(TemplatePaths::DailyDungeonTopazMap) {
        videoPlacement = AdsPlacementType::DailyDungeonEndGame;
    }

    // The argument is ignored; the waves come from the data id held in ChosenBattle, which must be
    // set before the table is read.
    std::optional<MapTable> ReadTable(int) const override {
        return ReadWaves(BaseData::Instance().daily_dungeon_topaz_data, ChosenBattle::selectedMapDataId);
    }

    std::string MapName(int mapId) const override {
        return LocalizeUtils::GetText("map/dungeon_map_name_" + std::to_string(mapId));
    }

    // value() is taken without a check, so every difficulty offered here needs an energy item in
    // the data.
    std::optional<Price> PriceOf(int, DifficultyType difficulty, bool) const override {
        return Price{DataUtils::GetEnergyPlayItem(GameMode::DAILY_DUNGEON_TOPAZ, difficulty).value(), true};
    }
    bool Begin() override { return true; }
    bool RequireReplay() const override { return RequireVictoryPrice(); }
    bool KeepsExperience(const BattleResult& result) const override { return result.IsVictory; }
    void ReportStart() const override { EventManager::OnDailyDungeonPlayed(); }
    void ReportReplay(int) const override {
        GameAnalytics::ReplayDailyDungeonTopaz(ChosenBattle::selectedDifficulty);
    }

    // A defeat leaves before anything is paid, given or unlocked. After a victory the price goes
    // first, then the gift comes, and the unlocking is last because it may be skipped.
    void Save(BattleResult& result) override {
        if (!result.IsVictory) return;
        PayVictoryPrice(AnalyticsConstants::daily_dungeon_topaz);
        RewardUtils::GiveGifts(Gift(result, 1), false, AnalyticsConstants::daily_dungeon_topaz);
        // Multiples of the maximum go on. Were it 3, a result of 1 or 2 stars would stop here and
        // one of 3 would pass.
        if (result.Star % ConfigStatics::CAMPAIGN_MAX_NUMBER_STAR != 0) return;
        // All stars open the next difficulty.
        DailyDungeonData& dungeon = BaseUser::Instance().Daily.DailyDungeon;
        const DifficultyType next = GamePlayUtils::NextDifficulty(ChosenBattle::selectedDifficulty);
        // The larger value wins, so repeating an easier battle takes nothing away: with 2 stored,
        // a victory whose next difficulty is 1 leaves 2.
        dungeon.dungeonDifficultyUnlocked =
            std::max(dungeon.dungeonDifficultyUnlocked, static_cast<int>(next));
        dungeon.QueueSave();
    }

    // A defeat brings nothing, so it shows nothing.
    std::vector<GiftItem> Gift(const BattleResult& result, int) const override {
        if (!result.IsVictory) return {};
        // The reward hangs on the difficulty alone; neither the stars nor the second argument
        // change it.
        return {Settings<BattleSettings>().GetDailyDungeonTopazReward(ChosenBattle::selectedDifficulty)};
    }
};

}  // namespace

REGISTER_BATTLE_MODE(DAILY_DUNGEON_TOPAZ, TopazDungeonMode());
