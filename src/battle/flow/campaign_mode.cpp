// The battles on the maps of the world, for energy and stars; on hell they are challenges with conditions.
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/game_play_utils.h"
#include "battle/towers/base_tower.h"
#include "data/data_utils.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/quest_type.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

namespace {

// `paid` holds what this battle has cost and is empty for a free one. Pay sets it, Refund gives it
// back, and ReportStart and Save decide by it which of them counts the battle.
class CampaignMode : public BattleMode {
  public:
    CampaignMode() : BattleMode(TemplatePaths::Map) {
        dropsGems = celebratesMaxLevel = true;
        autoSkill = AutoSkill::ForTicket;
    }

    std::optional<MapTable> ReadTable(int mapId) const override {
        return ReadWaves(BaseData::Instance().map_data, mapId);
    }

    // The first map is free, and those that lend a hero until they are won.
    std::optional<Price> PriceOf(int mapId, DifficultyType difficulty, bool isReplay) const override {
        if (mapId == ConfigStatics::MapTutorialId) return std::nullopt;
        // Lending frees only the first start. A replay skips this line and asks for the price,
        // even while the hero is still lent.
        if (!isReplay && ChosenBattle::IsHeroLent(mapId, GameMode::CAMPAIGN, difficulty)) return std::nullopt;
        return Price{DataUtils::GetEnergyPlayItem(GameMode::CAMPAIGN, difficulty).value()};
    }

    // The price is checked before anything is taken, so a refusal leaves the payment and the
    // chosen heroes as they were.
    bool Begin() override {
        const std::optional<Price> price = ChosenPrice(false);
        if (price && !Purse().RequirePrice(price->item)) return false;
        Pay(price);
        // Remembered so that BeginAgain can tell whether the hero is still lent.
        lent = LentHero();
        if (ChosenBattle::selectedMapId == ConfigStatics::MapTutorialId)
            ChosenBattle::ChooseHeroes({2, 0, 3, 4});
        if (!lent) return true;
        // This is a copy of the saved slots: the lent hero joins the player's own heroes for this
        // battle without entering the settings.
        std::vector<int> heroes = BaseUser::Instance().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN);
        heroes.push_back(static_cast<int>(*lent));
        ChosenBattle::ChooseHeroes(std::move(heroes));
        return true;
    }

    // The shop is only named: the battle still stands there.
    bool RequireReplay() const override {
        const std::optional<Price> price = ChosenPrice(true);
        if (!price || Purse().CanPay(price->item)) return true;
        auto say = [&price](std::string_view text) {
            return LocalizeUtils::GetFormattedText(text, {LocalizeUtils::GetItemName(price->item, true)});
        };
        // A negative waiting time selects the message that adds the connection's hint; otherwise
        // the player just lacks the item.
        const bool needsNetwork =
            BaseUser::Instance().EnergyUserData.SecondsToNextEnergy(EnergyType::CAMPAIGN) < 0;
        Popups::ShowNotifyPopup(needsNetwork ? say(LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_ITEM_PLAY) + "\n" +
                                                   LocalizeUtils::GetText(Connectivity::WhyNoDate().hint)
                                             : say(LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_SHOES));
        return false;
    }
    bool BeginAgain() override {
        // Unlike Begin, this does not look into the purse first, so RequireReplay has to have
        // agreed before.
        Pay(ChosenPrice(true));
        // A victory sends him home.
        if (lent && lent != LentHero()) std::erase(ChosenBattle::selectedHeroes, static_cast<int>(*lent));
        return true;
    }

    // The prologue can be fought again for nothing, and the towers that stand there win it alone.
    bool Counts() const override {
        // The prologue therefore counts until the first tutorial is complete, and not after that.
        if (ChosenBattle::IsPrologue()) return !BaseUser::Instance().TutorialData.IsCompleteFirstTutorial();
        return BattleMode::Counts();
    }
    bool KeepsExperience(const BattleResult&) const override {
        return !ChosenBattle::IsPrologue() && Counts();
    }
    // One that is free counts when it has been fought; the first of all ends before its battle does.
    void ReportStart() const override {
        // Save counts the other battles, under the opposite condition. While `paid` stays as it is
        // between the two calls, no battle is counted twice.
        if (paid || ChosenBattle::IsPrologue()) CountBattle();
    }

    void ReportReplay(int state) const override {
        using Chosen = ChosenBattle;
        GameAnalytics::StageReplay(Chosen::selectedMode, Chosen::selectedDifficulty, Chosen::selectedMapId,
                                   GamePlayUtils::ChosenMapStars(), Chosen::worldNumber,
                                   Chosen::selectedHeroes);
        GameAnalytics::ReplayCampaign(Chosen::selectedMode, Chosen::selectedDifficulty, Chosen::selectedMapId,
                                      state);
    }

    void Refund() override {
        // Has to be a named local: it must live until the gifts are given, and an unnamed
        // temporary would be gone before that line.
        const Lineage::UncountedChanges nothingPlayed;
        if (paid) RewardUtils::GiveGifts(*paid, true, AnalyticsConstants::CAMPAIGN);
        // Emptied so that a second call gives nothing back.
        paid.reset();
    }

    std::optional<int> TrialRow(HeroType hero) const override {
        // When nobody is lent, LentHero is empty and equals no hero, so there is no trial row
        // either.
        return hero == LentHero() ? std::optional(0) : std::nullopt;
    }

    float* SavedGameSpeed() override { return &BaseUser::Instance().SettingData.speedUpCampaign; }

    void Save(BattleResult& result) override {
        // Has to read `paid` before the next line empties it. Once that is done, Refund has
        // nothing more to return.
        if (!paid && !ChosenBattle::IsPrologue() && Counts()) CountBattle();
        paid.reset();
        RewardUtils::GiveGifts(BaseItem(0, result.Gem, ItemType::Ruby), true, AnalyticsConstants::CAMPAIGN,
                               std::to_string(ChosenBattle::selectedMapId));
        if (result.IsVictory) {
            // SaveStars also raises the first-win flags in the result, which VideoMultiplier
            // reads, so the multiplier is to be asked for after saving.
            SaveStars(result);
            if (Counts()) CountTowers();
        }
        GameAnalytics::StageEnd(result.MapId, ChosenBattle::selectedDifficulty, result.IsVictory, result.Star,
                                ChosenBattle::worldNumber, result.LastWave, result.LivesLeft,
                                result.RemainingGold, result.StageDuration, result.PowerUpUsed,
                                BattleTally::Instance());
    }

    // Only first victories bring more, and only by the server's clock: it depends on the videos of the day.
    int VideoMultiplier(const BattleResult& result) const override {
        const auto& settings = Settings<BattleSettings>();
        if (!TimeManager::Instance().IsSyncedTimeWithServer) return 1;
        // Stands before the check for a new map because both can be true: a map that goes from 0
        // to 5 stars is newly unlocked and a first nightmare win, and it takes the multiplier at
        // index 0, whatever videos were watched.
        if (result.IsFirstNightmareWin || result.IsFirstHellWin) return settings.GetNumberMultiplierReward(0);
        if (!result.IsMapUnlocked) return 1;
        return settings.GetNumberMultiplierReward(BaseUser::Instance().AdsData.WatchedToday(videoPlacement));
    }

    void OnSaved() override {
        const int mapId = ChosenBattle::selectedMapId;
        // Maps numbered below 1 ask for no backup.
        if (GamePlayUtils::CheckCanAutoSave(ChosenBattle::selectedMode) && mapId >= 1)
            BaseUser::AskForBackup("[Campaign] Auto save when complete map " + std::to_string(mapId));
    }

    void OnFinished(Referable& battle, const BattleResult& result) override {
        PostEvent(&battle, EventID::FinishCampaign, result);
    }

    std::string MapName(int mapId) const override {
        return (mapId > 0 ? std::to_string(mapId) + ". " : "") + BattleMode::MapName(mapId);
    }

  protected:
    bool IsFree() const override { return !paid && !ChosenBattle::IsPrologue(); }

  private:
    static std::optional<HeroType> LentHero() {
        if (ChosenBattle::IsZivadoLent()) return HeroType::Zivado;
        if (ChosenBattle::IsGaleLent()) return HeroType::Gale;
        return std::nullopt;
    }

    // With what has come back meanwhile.
    static Money& Purse() {
        // Energy regained since the last look is credited first, so that a price is not refused
        // for energy the player already has.
        BaseUser::Instance().EnergyUserData.GiveRegainedEnergy();
        return BaseUser::Instance().MoneyData;
    }

    void Pay(const std::optional<Price>& price) {
        // Emptied even when the new battle is free; otherwise Refund could give back the price of
        // an earlier one.
        paid.reset();
        if (!price) return;
        paid = price->item;
        RewardUtils::PayPrice(*paid, true, AnalyticsConstants::CAMPAIGN);
    }

    // Stars only rise; an equal or lower result changes nothing. Going from 2 to 5 stars is a
    // first nightmare win, as 5 lies within 4 to 6 and 2 does not exceed 3. Going from 5 to 6 is
    // saved but raises no flag. The flags are joined with |=, so one that was already set stays
    // set.
    static void SaveStars(BattleResult& result) {
        MapItem* map = BaseUser::Instance().ProgressData.GetMap(ChosenBattle::selectedMapId);
        if (!map || result.Star <= map->star) return;
        const int before = std::exchange(map->star, result.Star);
        result.IsMapUnlocked |= before == 0;
        result.IsFirstNightmareWin |= result.Star > 3 && result.Star <= 6 && before <= 3;
        result.IsFirstHellWin |= result.Star > 6 && result.Star <= 9 && before <= 6;
        BaseUser::Instance().MoneyData.RecountStars();
        GameAnalytics::ReportNewStage(result.MapId, ChosenBattle::worldNumber, before, result.Star);
    }

    static void CountBattle() {
        CountHeroes(QUEST_TYPE::USE_HERO_CAMPAIGN);
        EventManager::OnCampaignMapStarted();
    }

    // Quests ask for the towers that a victory was won with.
    static void CountTowers() {
        // One event for each active tower, so two of the same id are reported twice.
        for (const Ref<BaseTower>& tower : TowerSpawner::Instance()->TowersActive())
            if (tower && tower->Object().IsActive()) EventManager::OnTowerUsedInCampaign(tower->id);
    }

    // Set by Begin and kept through replays, so it can name a hero who is no longer lent.
    std::optional<HeroType> lent;
};

// Payment, counting and saving are the campaign's; only the source of the waves and the reckoning
// of the stars differ.
class ChallengeBattleMode final : public CampaignMode {
  public:
    ChallengeBattleMode() { hasChallenges = true; }

    std::optional<MapTable> ReadTable(int) const override {
        // The challenge's table has its own row id, which is why the map id passed in is ignored.
        return ReadWaves(BaseData::Instance().challenge_map_data, ChosenBattle::selectedMapDataId);
    }

    int CountStars(bool isVictory) const override {
        const int star = isVictory ? GetChallengeStar() : 0;
        Log::Info("[Challenge] star is: " + std::to_string(star));
        return star;
    }

  private:
    static int GetChallengeStar() {
        const BattleUse use = BattleTally::Instance().GetBattleUse();
        int star = 0;
        for (const ChallengeGoal& goal : GetChallengeGoals(ChosenBattle::selectedMapId))
            if (goal.rule.IsPass(use)) star += goal.stars;
        // Each difficulty has its own band of three stars, and the goals fill it up to 3 at most.
        // With a difficulty value of 2 and passed goals worth 1 and 1, the result is 2 * 3 + 2 =
        // 8; goals worth 4 would still give 9.
        return static_cast<int>(ChosenBattle::selectedDifficulty) * 3 + std::min(star, 3);
    }
};

}  // namespace

REGISTER_BATTLE_MODE(CAMPAIGN, CampaignMode());
REGISTER_BATTLE_MODE(CHALLENGE, ChallengeBattleMode());
