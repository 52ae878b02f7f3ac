// The player's copy for the cloud (BaseUser::CopyForCloud), as he was last saved. His records are texts by
// then, so it costs next to nothing.
#pragma once
#include <string>

std::string SavedCopy();
