// Chance. Every call names its dice: `rules` for what decides a battle, `looks` for how something looks or
// sounds and for all that happens on a screen. The battle's dice are seeded only when it loads.
//
//     if (RandomUtils::RollChance(critRate, battleDice)) ...
//     effect.SetRotation(RandomUtils::RangeFloat(0, 360, otherDice));
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "engine/core/enum_names.h"
#include "engine/core/math.h"
#include "engine/core/random.h"

// What takes part in a weighted choice.
struct IRateData {
    virtual int Weight() const = 0;
    float Rate = 0;  // its part of all weights, once it was calculated

  protected:
    ~IRateData() = default;
};

enum class RuneType : int;

struct RandomUtils {
    // A whole number from `inclusiveMin` up to, but not including, `exclusiveMax`.
    static int Range(int inclusiveMin, int exclusiveMax, ::Random& dice) {
        return dice.Whole(inclusiveMin, exclusiveMax);
    }
    static int Range(float, float, ::Random&) = delete;  // RangeFloat: Range(0, 1) is always 0
    static float RangeFloat(float inclusiveMin, float inclusiveMax, ::Random& dice) {
        return inclusiveMin >= inclusiveMax ? inclusiveMin : dice.Between(inclusiveMin, inclusiveMax);
    }
    static int Next(int maxValue, ::Random& dice) { return dice.Whole(0, maxValue); }
    // True in `rate` of all cases: never for 0, always for 1.
    static bool RollChance(float rate, ::Random& dice) { return dice.Between(0, 1) < rate; }

    // As often as the table of runes says.
    static RuneType GetRandomRuneType();

    // 0 to count - 1 in any order.
    static std::vector<int> GetRandomIndexList(int count, ::Random& dice);
    // `numIndex` of them, or as many as there are.
    static std::vector<int> GetRandomIndex(int numIndex, int count, ::Random& dice);

    // Any element, or a default one of an empty list; with `maxValue` one of the first so many.
    template <class T>
    static T Random(const std::vector<T>& list, int maxValue, ::Random& dice) {
        return list.empty() ? T{} : list[static_cast<size_t>(dice.Whole(0, maxValue))];
    }
    template <class T>
    static T Random(const std::vector<T>& list, ::Random& dice) {
        return Random(list, static_cast<int>(list.size()), dice);
    }
    template <class T>
    static std::vector<T> GetRandomList(const std::vector<T>& list, ::Random& dice) {
        std::vector<T> mixed;
        for (int i : GetRandomIndexList(static_cast<int>(list.size()), dice))
            mixed.push_back(list[static_cast<size_t>(i)]);
        return mixed;
    }
    // Any value of the enumeration but these; one at least must remain.
    template <NamedEnum E>
    static E RandomEnumValue(std::initializer_list<E> itemIgnores, ::Random& dice) {
        std::vector<E> values;
        for (const auto& entry : NamesOf(E{}).Entries()) {
            auto value = static_cast<E>(entry.value);
            if (std::find(itemIgnores.begin(), itemIgnores.end(), value) == itemIgnores.end())
                values.push_back(value);
        }
        return Random(values, dice);
    }

    // ---- weighted choices, from lists of things that have a Weight(); none from an empty list ----
    template <class T>
    static float WeightSum(const std::vector<T*>& list) {
        float sum = 0;
        for (const T* item : list) sum += static_cast<float>(item->Weight());
        return sum;
    }
    // Never one without weight.
    template <class T>
    static T* RandomWeight(const std::vector<T*>& list, ::Random& dice) {
        int drawn = dice.Whole(0, static_cast<int>(WeightSum(list)));
        for (T* item : list)
            if ((drawn -= item->Weight()) < 0) return item;
        return nullptr;
    }

    // ---- nobody calls these at present ----
    static Vec2 RandomPointOnUnitCircle(float radius, ::Random& dice) {
        float angle = dice.Between(0, 6.2831855f);
        return {std::sin(angle) * radius, std::cos(angle) * radius};
    }
    template <class T>
    static void CalculateRate(const std::vector<T*>& list) {
        const float sum = WeightSum(list);
        for (T* item : list) item->Rate = static_cast<float>(item->Weight()) / sum;
    }
    // The same choice; it writes no rates, so that table records can take part.
    template <class T>
    static T* RandomRate(const std::vector<T*>& list, ::Random& dice) {
        return RandomWeight(list, dice);
    }
};

struct RandomFromDistribution {
    // A place in the list, as likely as its entry is large; they need not add up to 1.
    static int RandomChoiceFollowingDistribution(const std::vector<float>& probabilities, ::Random& dice);
};
