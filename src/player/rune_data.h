// The runes that the player owns, and who wears them. Heroes can be dressed in five ways, the sets; one of
// them counts at a time. A rune is known by its unique id, which no other rune ever gets.
#pragma once
#include "data/item.h"
#include "player/saved_record.h"

struct RuneItem : BaseItem {  // its id is its RuneType
    int star = 0;             // from 0: a rune of star 0 shows one
    int level = 0;
    float enhanceRatioBonus = 0;  // in per cent, for the next try to enhance it
    int64_t uId = 0;
    int showNewRune = 0;  // above 0 until the player has looked at it

    RuneItem() { type = ItemType::Rune; }
    RuneItem(int id, int quantity, int star, int level)
        : BaseItem(id, quantity, ItemType::Rune), star(star), level(level) {}
    explicit RuneItem(const GiftItem& gift) : RuneItem(gift.id, gift.quantity, gift.star, gift.level) {}
    bool CheckSame(const RuneItem& other) const { return BaseItem::CheckSame(other) && star == other.star; }
    // "id_type_star_level"
    std::string GetKeyCheckSame() const;
    // A new rune of its kind: within the highest star and level, and without a bonus.
    void Reset();
    // A failure makes the next try likelier.
    void Enhance(bool isSuccess);
    static void Describe(Type<RuneItem>& t);
};

// One rune that a hero wears.
struct RuneHeroItemData {
    int64_t uId = 0;
    int slotIndex = 0;  // 0 to 5
    static void Describe(Type<RuneHeroItemData>& t);
};

// What one hero wears in one set.
struct RuneHeroItem : BaseItem {
    std::vector<RuneItem> listRuneOld;  // as early games kept them
    std::vector<RuneHeroItemData> listRunes;
    static void Describe(Type<RuneHeroItem>& t);
};

class RuneData final : public SubRecord<RuneData> {
  public:
    static constexpr int SETS = 5;
    static void Describe(Type<RuneData>& t);
    void InitData() override;
    void InsertData(const RuneData& loaded) override;
    void RefreshData() override;

    // ---- the bag; whoever changes something has the record saved ----
    void AddRune(RuneItem rune);
    // Also takes it off whoever wears it.
    void RemoveRune(int64_t uId);
    void RemoveRune(const std::vector<int64_t>& uIds);
    void ClearAllRune();
    const std::vector<RuneItem>& GetAllRunes() const { return runes; }
    int GetNumberRunes() const { return static_cast<int>(runes.size()); }
    // None when the player has no such rune.
    RuneItem* GetRune(int64_t uId);
    const RuneItem* GetRune(int64_t uId) const { return const_cast<RuneData*>(this)->GetRune(uId); }
    std::vector<const RuneItem*> UnwornRunes() const;   // that nobody wears in the current set
    std::vector<const RuneItem*> RunesInNoSet() const;  // that nobody wears in any set
    int BagSize() const { return bagSize; }
    void SetBagSize(int value) { bagSize = value; }
    // Whether so many more runes are too many. Those that are worn now take no room.
    bool WouldOverfill(int requireNumber) const;
    bool HoldsMostRunes() const;
    bool IsBagLargest() const;

    // ---- sets; changing them has the record saved ----
    int SetsIndex() const { return setsIndex; }
    void SetSetsIndex(int index);
    bool CheckUnlockRuneSet(int setIndex) const;
    void SetUnlockSet(int index);
    int LastOpenSet() const;

    // ---- wearing; in the current set, if nothing else is said ----
    // Whatever was in that slot goes back to the bag.
    void EquipRune(int64_t uId, int heroId, int slotIndex);
    // To unequip a rune is to put it back into the bag; whoever asks for it takes the price.
    void UnequipRune(int slotIndex, int heroId);
    void UnequipRune(const RuneItem& rune, int heroId);
    void UnequipFromAllSets(int64_t uId);
    // Of all heroes, set by set.
    std::vector<RuneHeroItemData> GetRuneEquipAllSet() const;
    std::vector<const RuneItem*> GetHeroRunes(int heroId) const;
    const RuneItem* GetHeroRune(int heroId, int slotIndex) const;
    // Whether that slot is taken, or whether he wears that rune. A unique id would pass for a slot.
    bool CheckExistsRuneEquip(int heroId, int slotIndex) const {
        return GetHeroRune(heroId, slotIndex) != nullptr;
    }
    bool CheckExistsRuneEquip(int heroId, const RuneItem& rune) const;
    bool CheckExistsRuneEquip(int heroId, int64_t uId) const = delete;
    bool IsWornInCurrentSet(int64_t uId) const { return IsWornIn(uId, Set(setsIndex)); }
    bool IsWornInAnySet(int64_t uId) const;
    // Whether he wears it with others of its kind, so many in all.
    bool IsSetBonus(const RuneItem& rune, int numberRuneOfSet, int heroId) const;
    // How many runes of a star a hero wears, or of any star below 0; the second: the most of all heroes and
    // sets.
    int CountWornRunes(int star, int heroId) const;
    int MostRunesWorn(int star) const;

    // ---- composing: three of a kind and star become one of the next ----
    // The rune and those that would be used up with it: the lowest levels first, and none that is worn.
    std::vector<int64_t> GetListCompose(int64_t uId) const;
    // The first one grows and stays where it is worn, the others are gone.
    void ComposeRune(const std::vector<int64_t>& used);

  private:
    using HeroRunes = OrderedMap<int, RuneHeroItem>;  // by the hero's id
    HeroRunes& Set(int index);
    const HeroRunes& Set(int index) const { return const_cast<RuneData*>(this)->Set(index); }
    static bool IsWornIn(int64_t uId, const HeroRunes& set);
    int CountStar(const RuneHeroItem& hero, int star) const;
    void ConvertOldRunes();
    void AddFreeSets();

    std::vector<RuneItem> runes;
    int bagSize = 0;
    int64_t runeUId = 0;  // of the next one
    int setsIndex = 0;
    HeroRunes heroRunes, heroRunes1, heroRunes2, heroRunes3, heroRunes4;
    std::vector<int> unlockSet;
    HeroRunes heroRunesOld;
    std::vector<RuneItem> runesOld;

  public:
    // ---- nobody calls these at present ----
    int NumberBagCurrent() const { return GetNumberRunes(); }
};
