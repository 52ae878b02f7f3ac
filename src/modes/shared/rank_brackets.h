// What a season pays for which place. Each bracket's id is its first place, in rising order; the last one is
// for everybody who took part.
#pragma once
#include <string>
#include <vector>

struct RankGiftsRow;

struct RankBrackets {
    std::vector<const RankGiftsRow*> rows;

    static RankBrackets Colosseum();
    static RankBrackets TrialOfGods();
    // None for a place before the first bracket: it is paid nothing.
    const RankGiftsRow* Of(int place) const;
    // What the colosseum's list shows: for such a place the first bracket.
    int BracketOfPlace(int place) const;
    // What the trial's list shows: for such a place the last one. None without brackets.
    const RankGiftsRow* ShownRowOfPlace(int place) const;
    // "Place 4 - 10"
    std::string NameOfBracket(int index) const;
};
