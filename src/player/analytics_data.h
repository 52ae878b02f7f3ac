// What is counted of the player, to make the game better: how much he earned and spent, and how long he
// plays. It stays on this device.
#pragma once
#include "player/saved_record.h"

class AnalyticsData final : public SavedRecord<AnalyticsData> {
  public:
    AnalyticsData();
    static void Describe(Type<AnalyticsData>& t);
    void InitData() override;
    void InsertData(const AnalyticsData& loaded) override;
    void RefreshData() override;

    // The balances as they are now: what is more than before was earned, what is less was spent.
    void NoteRuby(double value) { Count(Ruby, RubyEarned, RubyUse, value); }
    void NoteTopaz(double value) { Count(Topaz, TopazEarned, TopazUse, value, "Topaz"); }
    void NoteKey(double value) { Count(RuneKey, KeyEarned, KeySpent, value, "RuneKey"); }
    void NoteMileage(double value) { Count(Mileage, MileageEarned, MileageUse, value); }
    void NoteColosseum(double value) { Count(Colosseum, ColosseumEarned, ColosseumUse, value); }
    // Of topaz and keys: the kind of money, whether it was earned, and that total.
    static inline Signal<std::string_view, bool, double> totalChanged;
    double RubyEarned = 0, RubyUse = 0, TopazEarned = 0, TopazUse = 0, KeyEarned = 0, KeySpent = 0;
    double MileageEarned = 0, MileageUse = 0, ColosseumEarned = 0, ColosseumUse = 0;

    bool hasBoughtForMoney = false;
    int numberPlayTournament = 0, numberSelectTournament = 0;
    bool firstUseRubyUpLevelHero = false;
    double timeUserOnline = 0;  // seconds
    int numberMapCurrent = 0;
    int64_t SessionNumber = 0;
    int NumberClickRewardVideo = 0, NumberWatchRewardVideo = 0;
    int NumberDayPlay = 0;
    int64_t EndDayPlayedSeconds = 0;  // the end of the last day that was counted
    int LogTextureFormat = 0;
    int64_t StartMapCount = 0, StartGameTime = 0;
    void AddSessionNumber(int n) { SessionNumber += n; }
    // Counts a day on which the game is played.
    void CountDayPlayed();

    int GetNumberOpen(const std::string& key) const;
    void AddNumberOpen(const std::string& key) { ++timesOpened[key]; }

  private:
    static void Count(double& balance, double& earned, double& used, double value,
                      std::string_view toldAs = {});
    double Ruby = 0, Topaz = 0, RuneKey = 0, Mileage = 0, Colosseum = 0;
    std::map<std::string, int> timesOpened;

  public:
    // ---- nobody calls these at present ----
    // How often a popup was opened since the game started.
    bool CanFirstOpen(const std::string& key) const { return GetNumberOpen(key) == 0; }
};
