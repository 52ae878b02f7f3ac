// What the game's formulas want to know of the player: his upgrades, heroes, runes and membership. The
// player's record answers it; until one is loaded, everybody is a beginner who owns nothing.
#pragma once
#include <array>
#include <vector>

#include "data/item_type.h"

// The trees of upgrades that last. The first four are towers and have the tower's number.
ENUM(UpgradeType, Archer, Barrack, Mage, Golem, Hero, Dragon)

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
    virtual int GetTowerUpgradeLevel(UpgradeType) const { return 0; }
    virtual int GetTowerUpgradeItemLevel(UpgradeType, int /*index*/) const { return 0; }
    // The same for the trees that are paid with purple stars.
    virtual int GetTowerUpgradeStarPurpleLevel(UpgradeType) const { return 0; }
    virtual int GetTowerUpgradePurpleItemLevel(UpgradeType, int /*index*/) const { return 0; }
    virtual int GetPowerUpItemLevel(int /*powerItem*/, int /*index*/) const { return 0; }

    virtual Hero GetHero(int /*heroId*/) const { return {}; }
    virtual std::vector<Rune> GetHeroRunes(int /*heroId*/) const { return {}; }
    virtual bool HasMembership() const { return false; }

    // What he owns, so that nothing is sold to him twice.
    virtual bool HasHero(int /*heroId*/) const { return false; }
    virtual bool HasAllHeroes() const { return false; }
    virtual bool HasSkin(ItemType) const { return false; }
    virtual bool HasPurpleTower(int /*id*/) const { return false; }
    // Whether he has chosen among the gifts of an offer; see DataUtils::GetKeySelected.
    virtual bool HasChosen(std::string_view /*key*/) const { return true; }

    // The player of this run. Whoever answers for him says so with SetCurrent, and takes it back with
    // nullptr.
    static const PlayerView& Current() { return current ? *current : nobody; }
    static void SetCurrent(const PlayerView* player) { current = player; }

  private:
    static const PlayerView nobody;
    static inline const PlayerView* current = nullptr;
};
inline const PlayerView PlayerView::nobody;
