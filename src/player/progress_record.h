// How far the player has come: his heroes, the stars of every map, his god powers, and the upgrades that
// last. All lists are as long as the tables, and an entry's id is its place.
#pragma once
#include "data/game_mode.h"
#include "data/settings.h"
#include "player/energy.h"
#include "player/table_list.h"

struct Skill : BaseItem {
    int level = 0;  // 0: not learned
    static void Describe(Type<Skill>& t);
};

struct HeroItem : BaseItem {
    int level = 1;
    float exp = 0;
    float unlock = 0;  // above 0 when the player has him
    std::vector<Skill> passives;
    std::vector<Skill> actives;
    int levelPromote = 0;

    HeroItem() = default;
    explicit HeroItem(int id) : BaseItem(id, 0, ItemType::Hero) { InitData(); }
    void InitData();
    void InsertData(const HeroItem& loaded);

    bool IsUnlocked() const { return unlock > 0; }
    void SetUnlock(bool isUnlock) { unlock = isUnlock; }
    void SetLevel(int value) { level = value; }

    // 0 is the active skill, the passive ones follow. None for any other.
    Skill* GetSkill(int index);
    const Skill* GetSkill(int index) const { return const_cast<HeroItem*>(this)->GetSkill(index); }
    // What he may still spend on skills.
    int SkillPointsLeft() const;
    void ResetAllLevelSkill();
    void LearnFirstLevels();

    int GetSkinSelectedId() const;
    bool HasSkin(int skinId) const;

    static void Describe(Type<HeroItem>& t);

    // ---- nobody calls these at present ----
    bool SetSkinSelect(int skinId);
    void GiveSkin(int skinId);
    void AddLevel(int increment) { level += increment; }
};

// A map with a difficulty to play it at.
struct MapPlayData {
    int mapId = 0;
    DifficultyType difficultyType = DifficultyType::NORMAL;
    GameMode gameMode = GameMode::CAMPAIGN;
};

struct MapItem : BaseItem {
    int star = 0;           // 1 to 3 normal, 4 to 6 with those of the nightmare, 7 to 9 with those of hell
    int requireMapId = -1;  // has to be won before this one opens

    bool HasBeenWon() const { return star > 0; }
    bool HasAllNormalStars() const;
    bool HasAllNightmareStars() const;
    bool HasAllChallengeStars() const;
    MapPlayData CalculateNextDifficulty() const;
    bool CheckUnlockDifficulty(DifficultyType difficultyType) const;

    static void Describe(Type<MapItem>& t);

    // ---- nobody calls these at present ----
    bool HasWonNightmare() const;
    bool HasWonChallenge() const;
    // Those of the difficulty that he plays next.
    int CalculateStar() const;
};

// A god power; its quantity is how many of it the player holds.
using PowerItem = BaseItem;

// One tree of upgrades.
struct Upgrade : BaseItem {
    int level = 0;  // how many of its upgrades are open
    std::vector<int> itemLevels;

    int GetItemLevel(int index) const;
    void SetItemLevel(int index, int value);
    void ResetAllItemLevel() { std::fill(itemLevels.begin(), itemLevels.end(), 0); }
    static void Describe(Type<Upgrade>& t);
};

class ProgressRecord final : public SavedRecord<ProgressRecord> {
  public:
    ProgressRecord();
    static void Describe(Type<ProgressRecord>& t);
    void InitData() override;
    void InsertData(const ProgressRecord& loaded) override;

    TableList<HeroItem> Heroes;
    TableList<MapItem> Maps;
    TableList<PowerItem> Powers;
    std::vector<Upgrade> TowerUpgrades, PowerUpUpgrades, TowerUpgradesPurple;  // by UpgradeType, or god power
    std::vector<bool> UnlockTowerUpgradeStarPurple;
    AutoSkillData autoSkillData;
    bool hasSeenFeastScenes = false;

    // ---- heroes; none for an id that nobody has ----
    HeroItem* GetHeroItem(int heroId);
    const HeroItem* GetHeroItem(int heroId) const {
        return const_cast<ProgressRecord*>(this)->GetHeroItem(heroId);
    }
    int GetLevelHero(int heroId) const;  // -1 for nobody
    bool HasHero(int heroId) const;
    int GetMaxLevelHero() const;
    int CountHeroesAbove(int minimumLevel) const;
    int GetNumberUnlockedHero() const;
    int GetNumberHero() const;
    // Their ids, without those whom no screen shows.
    std::vector<int> GetListHero() const;
    // Those who can still be bought.
    std::vector<int> GetLockedHeroes(const std::vector<int>& heroesIdIgnore = {}) const;

    // ---- looks of heroes, as items ----
    bool HasSkin(ItemType itemType) const;
    std::vector<GiftItem> AllSkins() const;
    std::vector<GiftItem> GetLockedSkins() const;

    // ---- maps ----
    MapItem* GetMap(int id);
    const MapItem* GetMap(int id) const { return const_cast<ProgressRecord*>(this)->GetMap(id); }
    bool IsMapWon(int mapId) const;
    int LastMapWon() const;  // -1 for none
    // None when there is none, or when it waits for another difficulty.
    MapItem* GetMapNext(int mapIdCurrent, DifficultyType difficultyType);
    MapPlayData NextBattleFor(StarType starType) const;

    // ---- stars ----
    int GetNormalStar() const;
    int GetNightmareStar() const;
    int GetChallengeStar() const;
    int GetNumberStar(StarType starType) const;
    static int GetNumberStar(int star, StarType starType);  // of one map
    int GetMaxStar() const;

    // ---- god powers and upgrades ----
    PowerItem* GetPower(int itemId);
    const PowerItem* GetPower(int itemId) const {
        return const_cast<ProgressRecord*>(this)->GetPower(itemId);
    }
    // Those of a tree that there is not are all 0.
    const Upgrade& GetTowerUpgrade(int type) const { return UpgradeOf(TowerUpgrades, type); }
    const Upgrade& GetTowerUpgradePurple(int type) const { return UpgradeOf(TowerUpgradesPurple, type); }
    const Upgrade& GetPowerUpUpgrade(int type) const { return UpgradeOf(PowerUpUpgrades, type); }
    int GetTowerUpgradeLevel(int type) const { return GetTowerUpgrade(type).level; }
    int GetTowerUpgradeStarPurpleLevel(int type) const { return GetTowerUpgradePurple(type).level; }
    // Whether the player could buy an upgrade now.
    bool CheckCanUpgrade() const;
    bool CheckCompleteUpgradeSilverStar() const { return IsComplete(TowerUpgrades); }
    bool CheckCompleteUpgradeGoldStar() const { return IsComplete(PowerUpUpgrades); }
    bool CheckCompleteUpgradePurpleStar() const { return IsComplete(TowerUpgradesPurple); }
    void ResetUpgrade();

    bool HadShowAnimationSideMap() const { return hadShowAnimationSideMap > 0; }

  private:
    static const Upgrade& UpgradeOf(const std::vector<Upgrade>& tree, int type);
    static bool IsComplete(const std::vector<Upgrade>& tree);

    bool isUnlockLandMine = false;
    std::vector<bool> unlockPowerUpUpgrade;  // always the same: only older games look at it
    int hadShowAnimationSideMap = 0;

  public:
    // ---- nobody calls these at present ----
    bool CheckUnlockHeroes(const std::vector<GiftItem>& items) const;
    bool ExistHeroMinimumLevel(int level) const;
    bool IsSkinUnlocked(const BaseItem& item) const;
    MapItem* GetMapCurrent();  // the same, or the first
    int GetLimitNumberStar(StarType starType) const;
    void UnlockLandMine() { isUnlockLandMine = true; }
    bool CanShowAnimationSideMap() const { return !HadShowAnimationSideMap(); }
    void SetHadShowAnimationSideMap(bool value) { hadShowAnimationSideMap = value; }
};
