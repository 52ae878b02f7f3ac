// The player's copy for the cloud (BaseUser::CopyForCloud), as he was last saved. His records are texts by
// then, so it costs next to nothing.
#pragma once
#include <set>
#include <string>

std::string SavedCopy();

// All maps that were won in the other copy are won in this one, and whatever else he wins or collects is the
// same in both, but for money.
bool HasAllMapsAndNoLess(const std::string& copy, const std::string& other);

// How many of these heroes that copy lacks.
int CountMissingHeroes(const std::string& copy, const std::set<int>& heroes);
