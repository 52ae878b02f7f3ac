// What is counted of the player, to make the game better: how much he earned and spent, and how long he
// plays. It stays on this device.
#pragma once
#include "player/record.h"

class AnalyticsData final : public SavedRecord<AnalyticsData> {
  public:
    AnalyticsData() : SavedRecord("analytics_data") {}
    static void Describe(Type<AnalyticsData>& t);
    void InitData() override;
    void InsertData(const AnalyticsData& loaded) override;
    void RefreshData() override;

    // One balance of the player: what is more than before was earned, what is less was spent.
    struct Count {
        double balance = 0, earned = 0, used = 0;
        void Set(double value);
        // Starts anew when the two do not come to the balance.
        void Check(double value);
    };
    Count Ruby, Topaz, RuneKey, Mileage, Colosseum;
    void SetRuby(double value) { Ruby.Set(value); }
    void SetMileage(double value) { Mileage.Set(value); }
    void SetColosseum(double value) { Colosseum.Set(value); }
    // These are also reported.
    void SetTopaz(double value) { SetAndReport(Topaz, value, "Topaz"); }
    void SetKey(double value) { SetAndReport(RuneKey, value, "RuneKey"); }

    bool firstOpenIAP = false;  // something was bought with money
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
    void CheckAndSetDailyDay();

    // How often a popup was opened since the game started.
    bool CanFirstOpen(const std::string& key) const { return GetNumberOpen(key) == 0; }
    int GetNumberOpen(const std::string& key) const;
    void AddNumberOpen(const std::string& key) { ++mapOpenPopup[key]; }

  private:
    static void SetAndReport(Count& count, double value, const std::string& moneyType);
    std::map<std::string, int> mapOpenPopup;
};
