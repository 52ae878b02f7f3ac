// Every list of quests has its record, and every moment that asks for a rating is there.
#include "content/absences.h"
#include "content/content_check.h"
#include "content/sources.h"
#include "engine/core/content.h"
#include "quests/quest_lists.h"

ABSENCE_CHECK(QuestLists) {
    for (const auto& list : NamesOf(QuestType{}).Entries())
        absences.Need(!HomeRow<QuestListSource>::Where(&QuestListSource::type, QuestType(list.value)).empty(),
                      "quest-list", std::string(list.name), "quests/quest_lists.h");
}

// At these two moments no code asks for a rating: a screen does, by its RatingEventController.
ABSENCE_CHECK(RatingMoments) {
    std::string screens;
    for (const char* folder : {"scenes", "templates"})
        for (const std::string& file : ContentFiles(folder, ".xml")) screens += *Content::Read(file);
    for (const std::string type : {"REWARD_VIDEO", "TOURNAMENT_RESULT"})
        absences.Need(screens.find("ratingType=\"" + type + "\"") != screens.npos, "rating", type,
                      "home/rating.h");
}
