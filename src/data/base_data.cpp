#include "data/base_data.h"

void BaseData::ClearMap() {
    for (auto* maps : {&map_data, &tournament_map_data, &trialhero_map_data, &chanllenge_map_data,
                       &daily_dungeon_toppaz_data, &halloween_map_data, &christmas_map_data,
                       &newyear_map_data, &colosseum_map_data, &trial_of_gods_map_data})
        maps->clear();
}

int BaseData::GetNumberFromMap(LocalDataType kind) const {
    const LocalDataList* list = List(kind);
    return list ? static_cast<int>(list->Count()) : 0;
}

void BaseData::SetLocalData(LocalDataType kind, std::unique_ptr<LocalDataList> records) {
    auto& place = lists[static_cast<size_t>(kind)];
    if (place) old.push_back(std::move(place));
    place = std::move(records);
}
