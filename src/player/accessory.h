// What the heroes wear: their looks, and the runes of the player. With them goes the luck that brings them.
#pragma once
#include "data/hero_type.h"
#include "engine/core/random.h"
#include "player/rune_data.h"
#include "player/saved_record.h"

// The looks of one hero.
struct HeroSkin {
    std::vector<int> list;  // that the player owns; 0 is the first one, which every hero has
    int skinSelected = 0;

    void AddSkin(int skinId);
    bool HasSkin(int skinId) const;
    // Only one that is owned; answers whether it is.
    bool SetSkinSelected(int skinId);
    static void Describe(Type<HeroSkin>& t);
};

class Accessory final : public SavedRecord<Accessory> {
  public:
    Accessory();
    static void Describe(Type<Accessory>& t);
    void InitData() override { ClearHeroSkin(); }
    void RefreshData() override;

    RuneData Runes;

    HeroSkin& GetOrCreateHeroSkin(int heroId);
    void AddHeroSkin(int heroId, int skinId) { GetOrCreateHeroSkin(heroId).AddSkin(skinId); }
    int GetSkinIdCurrent(int heroId) const;
    bool SetSkinIdCurrent(int heroId, int skinId) {
        return GetOrCreateHeroSkin(heroId).SetSkinSelected(skinId);
    }
    bool HasSkin(int heroId, int skinId) const;
    bool HasSkin(HeroType hero, int skinId) const { return HasSkin(static_cast<int>(hero), skinId); }
    // Whether the look that this item is, such as DaenaSkinHalloween, is owned.
    bool HasSkin(ItemType skinType) const;
    void ClearHeroSkin() { heroSkin.Clear(); }

    int chestsOpened = 0, largeChestsOpened = 0;

  private:
    friend class OwnLuck;
    OrderedMap<int, HeroSkin> heroSkin;  // by the hero's id
    int64_t luck = 0;                    // a seed; 0 in a record that has not been played on yet
};

// While it lives, `looks` draws what is meant for this player and that chance: whoever takes back a chest, a
// spin or a try by restoring an older game draws the same again.
//
//     const OwnLuck luck("chest", ++accessories.chestsOpened);
class OwnLuck {
  public:
    OwnLuck(std::string_view what, int64_t which);
    ~OwnLuck();
    OwnLuck(const OwnLuck&) = delete;

  private:
    const Random before;
};
