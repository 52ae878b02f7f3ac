// Every list of quests has its record, and every moment that asks for a rating is there.
#include "content/absences.h"
#include "content/content_check.h"
#include "content/sources.h"
#include "engine/core/content.h"
#include "quests/quest_lists.h"

ABSENCE_CHECK(QuestLists) {
    for (const auto& list : NamesOf(QuestType{}).Entries())
        absences.Need(
            !FeatureRow<QuestListSource>::Where(&QuestListSource::type, QuestType(list.value)).empty(),
            "quest-list", std::string(list.name), "quests/quest_lists.h");
}

// The battlefield's events forget who listened when a battle is torn down.
CONTENT_CHECK(QuestsCountInEveryBattle) {
    std::set<std::string> forgetful;
    for (const SourceFile& file : Sources())
        if (file.path == "src/framework/events/event_manager.cpp")
            for (size_t at = 0; at < file.tokens.size(); ++at)
                if (file.Word(at) == "clear" && file.Word(at + 1) == "(")
                    for (at += 2; file.Word(at) != ";"; ++at) forgetful.insert(file.Word(at));
    if (!forgetful.contains("NewTowerBuilt"))
        faults.emplace_back("EventManager::DropListeners clears no event");
    for (const SourceFile& file : Sources())
        for (size_t at = 4; file.path.starts_with("src/quests/") && at < file.tokens.size(); ++at)
            if (file.Word(at - 4) == "Listen" && file.Word(at - 2) == "EventManager" &&
                forgetful.contains(file.Word(at)))
                faults.push_back(file.Place(at) + ": " + file.Word(at) +
                                 " is forgotten after a battle; ListenInBattles hears it in each");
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
