#include "modes/tournament/tournament_service.h"

#include "player/data_service.h"

void TournamentData::Describe(Type<TournamentData>& t) {
    t.Field("_season_end_time", &TournamentData::_season_end_time);
    t.Field("rank_current", &TournamentData::rank_current);
    t.Field("bestScore", &TournamentData::bestScore);
    t.Field("_data_version", &TournamentData::_data_version);
}

void TournamentService::SetConfig(TournamentConfig config) {
    Config = std::move(config);
    Config.SaveData();
    DataService::Instance().validVersions = Config.valid_version;
    Data._data_version = Config.version;
    Data.AddStackSaveData();
}

void TournamentService::LoadData() {
    AutoSaveData::Instance().CheckAndSaveData();  // what has changed would be read over
    Data.LoadAndInsertData();
    Data.AddStackSaveData();
}
