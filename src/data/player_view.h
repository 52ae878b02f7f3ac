// What the game's formulas want to know of the player: his upgrades, heroes, runes and membership. The
// player's record answers it; until one is loaded, everybody is a beginner who owns nothing.
#pragma once
#include <array>
#include <vector>

#include "data/item.h"

// The trees of upgrades that last. The first four are towers and have the tower's number.
ENUM(UpgradeType, Archer, Barrack, Mage, Golem, Hero, Dragon)

// The towers that are bought once: the third branches, which have their tower's number, and the dragons.
ENUM(UnlockTowerPurpleType, Archer, Barrack, Mage, Golem, IceDragon, BabyDragon, FireDragon, EarthDragon)

// The bundles that keep the player's choices in a way of their own.
enum class BundleWithPicks { Special, BattleOrder, Winning };

class PlayerView {
  public:
    // Levels from 1; 0 is a skill that is not learned, the first look or no promotion.
    struct Hero {
        int level = 1;
        int promoteLevel = 0;
        int skinId = 0;
        std::array<int, 4> skillLevels{};
    };
    struct Rune {
        int id = 0;  // its RuneType
        int star = 0;
        int level = 0;
    };
    virtual ~PlayerView() = default;

    // How many upgrades of a tree are open, and how far the one at `index` is bought.
    virtual int GetTowerUpgradeLevel(UpgradeType tree) const = 0;
    virtual int GetTowerUpgradeItemLevel(UpgradeType tree, int index) const = 0;
    // The same for the trees that are paid with purple stars.
    virtual int GetTowerUpgradeStarPurpleLevel(UpgradeType tree) const = 0;
    virtual int GetTowerUpgradePurpleItemLevel(UpgradeType tree, int index) const = 0;
    virtual int GetPowerUpItemLevel(int powerItem, int index) const = 0;

    virtual Hero GetHero(int heroId) const = 0;
    virtual std::vector<Rune> GetHeroRunes(int heroId) const = 0;
    virtual bool HasMembership() const = 0;
    virtual bool IsMapWon(int mapId) const = 0;

    // What he owns, so that nothing is sold to him twice.
    virtual bool HasHero(int heroId) const = 0;
    virtual bool HasAllHeroes() const = 0;
    virtual bool HasSkin(ItemType skin) const = 0;
    virtual bool HasPurpleTower(int id) const = 0;
    // What he has chosen for a gift of an offer; see DataUtils::GetKeySelected.
    virtual std::optional<GiftItem> GetItemSelected(std::string_view key) const = 0;
    bool HasChosen(std::string_view key) const { return GetItemSelected(key).has_value(); }
    virtual std::vector<GiftItem> GetBundlePicks(BundleWithPicks bundle) const = 0;

    // The player of this run. Whoever answers for him says so with SetCurrent, and takes it back with
    // nullptr.
    static const PlayerView& Current();
    static void SetCurrent(const PlayerView* player) { current = player; }

  private:
    static inline const PlayerView* current = nullptr;
};

// Owns nothing and has done nothing.
struct BeginnerPlayer : PlayerView {
    int GetTowerUpgradeLevel(UpgradeType) const override { return 0; }
    int GetTowerUpgradeItemLevel(UpgradeType, int) const override { return 0; }
    int GetTowerUpgradeStarPurpleLevel(UpgradeType) const override { return 0; }
    int GetTowerUpgradePurpleItemLevel(UpgradeType, int) const override { return 0; }
    int GetPowerUpItemLevel(int, int) const override { return 0; }
    Hero GetHero(int) const override { return {}; }
    std::vector<Rune> GetHeroRunes(int) const override { return {}; }
    bool HasMembership() const override { return false; }
    bool IsMapWon(int) const override { return false; }
    bool HasHero(int) const override { return false; }
    bool HasAllHeroes() const override { return false; }
    bool HasSkin(ItemType) const override { return false; }
    bool HasPurpleTower(int) const override { return false; }
    std::optional<GiftItem> GetItemSelected(std::string_view) const override { return std::nullopt; }
    std::vector<GiftItem> GetBundlePicks(BundleWithPicks) const override { return {}; }
};

inline const PlayerView& PlayerView::Current() {
    static const BeginnerPlayer nobody;
    return current ? *current : nobody;
}
