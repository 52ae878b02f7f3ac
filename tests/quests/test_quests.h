// Quests of any kind and target, made for a test.
#pragma once
#include <deque>
#include <map>

#include "engine/core/strings.h"
#include "quests/quest_manager.h"

struct TestQuests {
    // "KILL ENEMY", and whatever else tells two of them apart.
    BaseQuest& Add(const std::string& name, std::vector<int> subjects = {}, int order = 0,
                   std::vector<int> counts = {1000}) {
        // The first word names the quest type and the second the target type; a third only makes
        // another key for the map. Under a key already used, the new quest replaces the old one.
        const std::vector<std::string_view> words = Split(name, ' ');
        QuestItemData& row = rows.emplace_back();
        row.questType = FromName<QUEST_TYPE>(words[0]);
        row.targetType = FromName<TARGET_TYPE>(words[1]);
        row.subjects = std::move(subjects);
        row.order = order;
        row.counts = std::move(counts);
        BaseQuest& quest = *(quests[name] = QuestManager::CreateQuest(row.questType));
        quest.SetTableData(&row);
        quest.Init();
        return quest;
    }
    int operator[](const std::string& name) const { return quests.at(name)->currentCount(); }

    template <class Enum>
    static Enum FromName(std::string_view name) {
        for (const auto& entry : NamesOf(Enum{}).Entries())
            if (entry.name == name) return static_cast<Enum>(entry.value);
        throw std::runtime_error("unknown: " + std::string(name));
    }
    // A deque leaves its rows in place as it grows, which the pointers given to SetTableData need;
    // in a vector they could dangle. Declared before the quests, so it outlives them.
    std::deque<QuestItemData> rows;
    std::map<std::string, std::unique_ptr<BaseQuest>> quests;
};
