// One item as it is being given to the player, or taken from him. What each type of item does is a row of a
// table, and a feature adds its own from its own folder:
//
//     static void GiveMineStorage(Grant& grant) { ... }
//     GRANT(GiveMineStorage, ItemType::CrystalMineStorage);
//
// What is merely counted needs no row here, but one in player/counters.h.
#pragma once
#include <initializer_list>

#include "data/item.h"

class StoredRecord;

class Grant {
  public:
    using Row = void (*)(Grant&);
    // None for what cannot be given.
    static Row Find(ItemType type);
    static bool Register(Row row, std::initializer_list<ItemType> types);

    Grant(bool isSaveData, std::string_view source, std::string sourceId, bool isPurchase)
        : isSaveData(isSaveData), isPurchase(isPurchase), source(source), sourceId(std::move(sourceId)) {}
    // Gives them in their order, and sees to what follows from them.
    void GiveAll(const std::vector<GiftItem>& gifts);

    // ---- for the rows ----
    GiftItem item;
    bool isSaveData;
    bool isPurchase;
    std::string branch;  // under which it is counted: the name of its type

    std::string_view Source() const { return source; }
    // Has the record saved if the giver asks for it. What is saved in any case says so to its record.
    void Save(StoredRecord& record) const;
    // Tells analytics of the item as it stands now, and how much of it the player has left.
    void LogToAnalytics(double remaining) const;
    // It bears on his heroes, runes, looks or membership: PlayerChanged runs, once for all gifts.
    void SetPlayerChanged() { isPlayerChanged = true; }
    // For an item that stands for others.
    void GiveInstead(const std::vector<GiftItem>& gifts);

  private:
    std::string source, sourceId;
    bool isPlayerChanged = false;
};

#define GRANT(row, ...) [[maybe_unused]] static const bool kGrant##row = Grant::Register(row, {__VA_ARGS__})
