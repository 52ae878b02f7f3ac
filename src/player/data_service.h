// Whether this version of the game may take part in tournaments, and the versions of the data it has loaded.
#pragma once
#include "framework/singleton.h"
#include "player/record.h"

class DataVersion final : public SavedRecord<DataVersion> {
  public:
    DataVersion() : SavedRecord("version_update_data") {}
    static void Describe(Type<DataVersion>& t);
    void InitData() override { versions.Clear(); }
    int GetVersion(int type, const std::string& fileName) const;  // 0 when there is none
    void SetVersion(int type, const std::string& fileName, int version) {
        versions[type][fileName] = version;
    }

  private:
    OrderedMap<int, OrderedMap<std::string, int>> versions;
};
