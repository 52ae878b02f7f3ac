// What the game knows of tournaments without asking the cloud's database: their settings, and the little that
// this device remembers.
#pragma once
#include "data/records/tournament.h"
#include "player/record.h"

class TournamentData final : public SavedRecord<TournamentData> {
  public:
    TournamentData() : SavedRecord("tournament_config_local") {}
    static void Describe(Type<TournamentData>& t);
    void InitData() override { *this = {}; }
    void ResetVersionData() { _data_version = 0; }

    int64_t _season_end_time = 0;
    int rank_current = 0;
    float bestScore = 0;
    int _data_version = 0;  // of the settings that came last
};

class TournamentService final : public Target {
  public:
    TournamentService() { Data.LoadAndInsertData(); }
    static TournamentService& Instance() { return Scene().Service<TournamentService>(); }

    TournamentConfig Config;  // empty until one has come
    TournamentData Data;

    void SetConfig(TournamentConfig config);
    void LoadData();
};
