/*
 * Turns what a tester types into the id of a god and that id into a stage, keeping the choice
 * between the first god and the last.
 */
#include "data/qa_manager.h"

#include "data/names/pool_ids.h"
#include "engine/core/strings.h"

REGISTER_COMPONENT(QAManager);

static bool IsLaterGod(int id) { return id > EnemyIdConstants::ASURA_GOD && id <= EnemyIdConstants::NYX_GOD; }

ChosenGod::ChosenGod() : IDGodSelect(EnemyIdConstants::NYX_GOD) {}

int ChosenGod::IDMap() const {
    return IsLaterGod(IDGodSelect) ? IDGodSelect - EnemyIdConstants::ASURA_GOD : 0;
}

// A typed 2 becomes ASURA_GOD + 1, for which IDMap gives 1. Whatever falls outside the later gods
// ends as ASURA_GOD, with stage 0.
int ChosenGod::ChooseGod(std::string_view input) {
    int id = 0;
    if (ParseNumber(Trim(input), id) && id >= 2 && id <= 5) id += EnemyIdConstants::ASURA_GOD - 1;
    return IDGodSelect = IsLaterGod(id) ? id : EnemyIdConstants::ASURA_GOD;
}
