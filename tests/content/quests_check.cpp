// Every list of quests has its record, and every deed that a kind of quest waits for is done somewhere.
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

ABSENCE_CHECK(QuestDeeds) {
    std::set<std::string> raised;
    for (const SourceFile& file : Sources()) {
        bool isPosting = false;
        for (size_t at = 2; at < file.tokens.size(); ++at) {
            const std::string &word = file.Word(at), &hub = file.Word(at - 2);
            if (word == "PostEvent" || word == ";") isPosting = word != ";";
            const bool isCalled = (hub == "EventManager" || hub == "EventGame") && file.Word(at + 1) == "(";
            if (isCalled || (isPosting && hub == "EventID")) raised.insert(word);
        }
    }
    for (const char* deed :
         {"SummonRune", "OpenGoldenRune", "RuneEquip", "RuneEnhance", "RuneEnhanceSuccess", "ComposeRune",
          "CrystalSellRune", "HeroPromote", "UpgradeCrystalMine", "TournamentResult",
          "LoadCompleteTournament", "InvokeEventPassStageColosseum", "ClearStageColosseum", "OnChestDrop",
          "DamageTrialOfGod", "OnReceiveNewYearDailyQuest"})
        absences.Need(raised.contains(deed), "deed", deed, "quests/quest_kinds.h");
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
