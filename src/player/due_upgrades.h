// Whether the player could buy an upgrade of that tree now, or the next level of one.
#pragma once
#include "data/settings.h"

bool CanUpgrade(StarType tree);
