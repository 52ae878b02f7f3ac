// Random numbers that are the same on every machine for the same seed.
#pragma once
#include <cstdint>

class Random {
  public:
    explicit Random(uint64_t seed = 1) { Seed(seed); }
    void Seed(uint64_t seed) { state = seed * 6364136223846793005u + 1442695040888963407u, Next(); }

    uint32_t Next() {
        uint64_t old = state;
        state = old * 6364136223846793005u + 1442695040888963407u;
        auto mixed = static_cast<uint32_t>(((old >> 18) ^ old) >> 27);
        auto turn = static_cast<uint32_t>(old >> 59);
        return mixed >> turn | mixed << (-turn & 31);
    }
    // From `low` up to, but not including, `high`; `low` when there is nothing between them.
    int Whole(int low, int high) {
        if (high <= low) return low;
        auto span = static_cast<uint64_t>(static_cast<int64_t>(high) - low);
        return static_cast<int>(low + static_cast<int64_t>(Next() * span >> 32));
    }
    // From `low` up to `high`.
    float Between(float low, float high) {
        return low + (high - low) * (static_cast<float>(Next() >> 8) * 0x1p-24f);
    }

  private:
    uint64_t state = 0;
};

// Drawn only by rules inside the steps of a battle, so that one seed gives one battle.
inline Random battleDice;
// For all else: what chests and the wheel give, whether a rune is enhanced, sounds and looks.
inline Random otherDice;
