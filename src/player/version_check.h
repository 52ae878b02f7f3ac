// Whether this version of the game may take part in tournaments, and the versions of the data it has loaded.
#pragma once
#include "engine/scene/singleton.h"
#include "engine/storage/preferences.h"
#include "player/saved_record.h"

class DataVersion final : public SavedRecord<DataVersion> {
  public:
    DataVersion();
    static void Describe(Type<DataVersion>& t);
    void InitData() override { versions.Clear(); }

  private:
    OrderedMap<int, OrderedMap<std::string, int>> versions;

  public:
    // ---- nobody calls these at present ----
    int GetVersion(int type, const std::string& fileName) const;  // 0 when there is none
    void SetVersion(int type, const std::string& fileName, int version) {
        versions[type][fileName] = version;
    }
};

// One value, of whatever type, that belongs to no record.
template <class T>
struct DataGameJson {
    static constexpr std::string_view kKey = "T";
    // A default one when there is none of that type.
    static T Load() {
        T value{};
        return ValueOf<T>().Parse(&value, Preferences::Instance().GetText(kKey), {}) ? value : T{};
    }
    static void Save(const T& value) { Preferences::Instance().SetText(kKey, ValueOf<T>().Print(&value)); }
    static void Delete() { Preferences::Instance().Delete(kKey); }

    // ---- nobody calls these at present ----
    static bool isData() { return Preferences::Instance().Has(kKey); }
};

class VersionCheck final : public Singleton<VersionCheck> {
  public:
    enum class VerifyResponseCode { Normal, ShouldUpdate, ForceUpdate, None };  // None: nobody knows
    VerifyResponseCode GameVerifyResponseCode = VerifyResponseCode::Normal;
    // The versions that tournaments take, each as BuildSettings::GetVersionToInt gives it. Those who read the
    // configuration of tournaments fill it.
    std::vector<int> validVersions;

    // Whether the player may open a tournament now. He is told why not.
    void RequireValidVersion(Callback<bool> callback);
    void CompareVersions();
    bool IsUpdateDue() const {
        return GameVerifyResponseCode == VerifyResponseCode::ShouldUpdate ||
               GameVerifyResponseCode == VerifyResponseCode::ForceUpdate;
    }
    bool IsVersionValid() const { return GameVerifyResponseCode == VerifyResponseCode::Normal; }

    // How often the main menu has read the player's data since the game started.
    int NumberLoadMainMenu = 0;
    bool IsFirstReadOfRun() const { return NumberLoadMainMenu == 0; }
    void AddNumberLoadMainMenu(int n) { NumberLoadMainMenu += n; }

    // ---- nobody calls these at present ----
    static std::string RootPath();
};
