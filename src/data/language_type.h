// The languages of the game; the names are their codes.
#pragma once
#include "engine/core/enum_names.h"

ENUM(LanguageType, en, vi, pt, th, zh, ko, ja, de, it, es, fr, id, ru, nl, tr, pl)
