// How lists show that they go on.
#pragma once
#include <vector>

// By how much the gaps of a list have to grow so that its window ends within a line and not between two: only
// a line that is cut shows that the list goes on. `starts` are those of its lines, then the end of the last.
// 0 when that takes more than `most`: wide empty bands look torn, and of tall cards a narrow strip is enough.
float WiderGap(const std::vector<float>& starts, float spacing, float window, float most = 32);
