// Fights in the colosseum, by teams from a fresh one to a finished one.
#pragma once
#include "battle/fight.h"
#include "data/player_changed.h"
#include "data/records/runes.h"

struct ArenaTeam {
    int heroes = 2;
    int level = 8;      // what goes beyond the last level are promotions
    int runeStars = 0;  // of six runes on each hero; 0: none
    int runeLevel = 0;
};

// The chosen heroes take the slots in turn, one in front and one behind, and cast by themselves.
inline void LineUp(ModeLineup& record) {
    constexpr int kSlots[] = {1, 4, 0, 3, 2, 5};
    const int* slot = kSlots;
    for (int hero : ChosenBattle::selectedHeroes) record.HeroesBySlot[*slot++] = hero;
    record.isAutoUseSkill = true;
}

inline void LineUpForColosseum() { LineUp(BaseUser::Instance().ColosseumUserData); }
inline void LineUpForTrial() { LineUp(BaseUser::Instance().TrialOfGodsUserData); }

inline void WearRunes(const ArenaTeam& team) {
    using enum RuneType;
    RuneData& bag = BaseUser::Instance().Accessories.Runes;
    for (int hero : ChosenBattle::selectedHeroes) {
        int slot = 0;
        for (RuneType kind : {Damage, Damage, Health, Health, AttackSpeed, Armor}) {
            bag.AddRune(RuneItem(static_cast<int>(kind), 1, team.runeStars - 1, team.runeLevel));
            bag.EquipRune(bag.GetAllRunes().back().uId, hero, slot++);
        }
    }
    PlayerChanged::Run();
}

inline Match ColosseumMatch(int stage, ArenaTeam team, uint64_t seed = 1) {
    Match match{.map = stage, .player = "", .seed = seed, .mode = GameMode::COLOSSEUM};
    match.owner = ExpectedPlayer{{0, 2, 4, 3, 6, 5}, team.level};
    match.owner->heroes.resize(static_cast<size_t>(team.heroes));
    match.prepare = [team] {
        LineUpForColosseum();
        if (team.runeStars > 0) WearRunes(team);
    };
    return match;
}
