// The player's runes as the screens reach them. A screen keeps a rune's unique id, never the rune: any sale,
// fusion or restore moves the others.
#pragma once
#include "player/rune_data.h"

using RuneId = int64_t;
inline constexpr RuneId NO_RUNE = -1;

namespace RuneConstants {
inline constexpr int MAX_RUNE_EQUIPPED = 6;
}

namespace OwnedRunes {
RuneData& Record();
// None when it is gone.
RuneItem* Find(RuneId rune);
// Copies, in the order in which the hero put them on.
std::vector<RuneItem> WornBy(int heroId);
// -1 when he wears six.
int GetEmptySlot(int heroId);
// Puts it on, saves, and tells whoever counts that under `logPrefix`.
void PutRuneOn(RuneId rune, int heroId, int slotIndex, std::string_view logPrefix = "");
// Saves; when the change is one to what somebody wears now, the heroes' stats follow.
void Save(bool changesHeroes);
}  // namespace OwnedRunes
