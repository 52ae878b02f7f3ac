// Asks the player to rate the game, at moments when he has reason to like it: never again once he has said
// yes, and not for three days after no, later or the back key.
//
//     RatingService::Instance().Ask(RatingType::SUMMON_HERO);
#pragma once
#include "data/game_mode.h"
#include "engine/scene/singleton.h"
#include "framework/scene/scene_controller.h"

ENUM(RatingType, VICTORY, REWARD_VIDEO, HERO_UP_LEVEL, RUNE_ENHANCE, TOURNAMENT_RESULT, SUMMON_RUNE_6_STAR,
     SUMMON_HERO, SETTING)

// Counts what happens in this run.
class RatingService final : public Singleton<RatingService> {
  public:
    static constexpr int NUMBER_REWARD_VIDEO = 3;
    static constexpr int TOURNAMENT_WAVE = 6;
    static constexpr int CAMPAIGN_RATING[] = {500, 1000, 1500, 2000};
    static int ConvertCampaignId(int mapId, DifficultyType difficulty) {
        return mapId * 100 + static_cast<int>(difficulty) * 10;
    }

    // Nothing is counted for a player who may not be asked now.
    void Init();
    bool IsMomentToAsk(RatingType type) const;
    // Opens the popup when this is such a moment, and tells whether it was.
    bool Ask(RatingType type);
    static void Open(RatingType type);
    // The same when he is back on the map of the world.
    void AskOnMap(RatingType type) { later = type; }
    bool IsToAskOnMap() const { return later && IsMomentToAsk(*later); }
    void OpenOnMap() { Open(*std::exchange(later, std::nullopt)); }
    void ResetEvent(RatingType type);

    // A video gift was just received.
    bool IsShowPopupGiftRewardVideo() const { return isShowGiftRewardVideo; }
    void SetShowPopupRewardVideo(bool value) { isShowGiftRewardVideo = value; }

  private:
    void HandleRewardVideo(Referable*, const Data& kind);
    void HandleHeroLevelUp(Referable*, const Data& hero);
    void HandleRuneEnhance(Referable*, const Data& rune);
    void HandleTournamentResult(Referable*, const Data& battle);
    void HandleSummonRune(Referable*, const Data& runes);
    void HandleHeroUnlocked(Referable*, const Data& hero);
    void Reach(RatingType type, int value);

    // How far each moment has come: the highest level or wave, or how often it happened.
    std::array<int, kCountOf<RatingType>> reached{};
    int NUMBER_LEVEL_HERO = 20, NUMBER_LEVEL_RUNE_ENHANCE = 15;
    std::optional<RatingType> later;
    bool isShowGiftRewardVideo = false;
};

class RatingController : public SSController {
  public:
    static void Describe(Type<RatingController>& t);
    Ref<Label> content;
    Ref<SceneObject> panelMain, panelSwitch;  // two ways to lay out the answers; the remote settings choose

    void OnSet(const Data& data) override;
    void OnBackKeyPressed() override { OnClickBtnLater(); }
    void OnClickBtnYes();
    void OnClickBtnNo();
    void OnClickBtnLater();

  private:
    RatingType ratingType = RatingType::SETTING;
};

// On a screen: asks a moment after the player has come to it, or back to the game.
class RatingEventController : public Component {
  public:
    static void Describe(Type<RatingEventController>& t);
    RatingType ratingType = RatingType::REWARD_VIDEO;
    void OnEnable() override;
    void OnDisable() override;
    Routine AskAfter(float timeDelay);

  private:
    void OnBackgroundChanged(bool isAway);
};

// ---- nobody uses these names at present ----
using RatingPopupScene = SSController;
