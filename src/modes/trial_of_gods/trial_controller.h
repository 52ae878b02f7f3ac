// Leads a fight with a god. The player has a while to build; then the god appears, and all the damage that he
// takes until the clock runs out, or the player leaves, is the score. Each bar that is emptied drops a chest.
#pragma once
#include "engine/core/data.h"
#include "modes/shared/arena_controller.h"
#include "modes/trial_of_gods/damage_log.h"
#include "modes/trial_of_gods/trial_season.h"

struct Hit;

// What a fight has come to, at any moment.
struct TrialScore {
    int season = 0;  // of its attack, however late its end is told
    int64_t seasonEnd = 0;
    std::string receipt;
    int mapId = 0;
    float damage = 0, bars = 0;  // done, and of all bars that were met
    std::string log;
    std::vector<GiftItem> chests;
    static void Describe(Type<TrialScore>& t);
    // His record is still in its season. Else it is ranked nowhere.
    bool IsRanked() const;
    // It counts for nothing that belongs to the season.
    bool IsTooLate() const;
    // An older copy of the game may come back to a fight that was paid, and whose chests lie in the cloud's.
    bool IsPaid() const;
    // Notes it in the player's record, and lays his chests into the result.
    void Count(BattleResult& result) const;
    // Has it ranked, and tells him if that cannot be.
    void Send() const;

  private:
    void NotePaid() const;
};

class TrialOfGodController final : public ArenaController {
  public:
    static void Describe(Type<TrialOfGodController>& t);
    static TrialOfGodController* Instance() {
        return dynamic_cast<TrialOfGodController*>(BaseGameController::Instance());
    }

    Ref<SceneObject> hpBoss;  // hidden until he comes
    Ref<TimeRemainUI> timePrepare;
    Ref<SceneObject> goTimePrepare;

    // The god has come, or the player has given up before that.
    bool HasBegun() const { return fight.has_value(); }
    TrialScore Score() const;
    std::string GetLogDamage() const { return damageLog.GetLogDamage(); }
    float GetTotalDamage() const { return damageLog.GetTotalDamage(); }

    void EndBattle(bool isVictory) override;
    void RegisterEvent() override;
    void DropListeners() override;
    void OnWake() override;

  private:
    int64_t TimeCountdown() const override;
    int GetSlotIndexHero(int heroId) const override;
    void OnFinishReadingMapData() override;
    Routine PrepareEnemies() override;
    void OnHeroPlaced(BaseHero& hero) override;
    void HandleLoadingComplete() override { WaitToStartBattle(); }
    void WaitToStartBattle();
    void BeginFight();
    void HandleEndCountDown() { goTimePrepare->SetActive(false); }
    void ReleaseEnemies() override;
    void HandleNewTowerBuilt(BaseTower* tower) override;
    void HandleGodTakeDamage(const Hit& hit) { damageLog.Add(hit); }
    void HandleResetHp(Referable*, const Data& param);
    void CallbackTimeout() override { EndBattle(true); }
    void HandleExitBattle(Referable*, const Data&) { EndBattle(true); }
    void FillResult(BattleResult& result) override;

    std::optional<TrialFight> fight;
    DamageLog damageLog;
    std::vector<GiftItem> _listChestDrop;
};
