// Whatever the player has so many of: currencies, keys, hammers, energies. One row for each tells how much he
// has and how that changes; rewards, prices and the question whether he can pay all go by it.
//
// A feature adds its own beside its record:
//
//     COUNTERS(Halloween, {ItemType::HalloweenCandy, Candy, AddCandy, EventRecord});
#pragma once
#include <initializer_list>
#include <string_view>

#include "data/item_type.h"

class StoredRecord;

struct Counter {
    ItemType type;
    double (*get)();
    void (*add)(int quantity);  // below 0 to spend
    StoredRecord& (*record)();
    bool isAlwaysSaved = false;      // else only when whoever changes it asks for it
    std::string_view property = {};  // under which analytics keep what is left

    // None for what is not counted.
    static const Counter* Find(ItemType type);
    static bool Register(std::initializer_list<Counter> rows);
};

#define COUNTERS(Name, ...) \
    [[maybe_unused]] static const bool kCounters##Name = Counter::Register({__VA_ARGS__})
