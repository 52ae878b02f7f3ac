// The heroes whom the player sends into the colosseum or against a god, and how he likes those battles to
// run.
#pragma once
#include "engine/core/type.h"

struct ModeLineup {
    // The hero of each place in the team; an empty place has no entry. Whoever changes it has it saved.
    OrderedMap<int, int> HeroesBySlot;
    // What he chose in the last battle, for the next. Until the game is closed.
    bool isAutoUseSkill = false;
    float speedUp = 0;  // 0: he has not chosen

    std::vector<int> HeroesInTeam() const {
        std::vector<int> heroes;
        for (const auto& [slot, hero] : HeroesBySlot)
            if (hero >= 0) heroes.push_back(hero);
        return heroes;
    }
    // 0 for a hero who is not in the team.
    int GetSlotIndexHero(int heroId) const {
        for (const auto& [slot, hero] : HeroesBySlot)
            if (hero == heroId) return slot;
        return 0;
    }
};
