// Halloween, Christmas and the New Year are the same screens. This is what tells them apart; what they sell
// and count is in their records' HolidayRules.
#pragma once
#include <string_view>

#include "data/event_type.h"
#include "data/game_mode.h"
#include "data/hero_type.h"
#include "data/item.h"

class HolidayRecord;

struct HolidayInfo {
    EventType type;
    std::string_view name;
    std::string_view titleKey, descriptionKey;
    std::string_view levelPassScene, exchangeScene, bundleScene;
    std::string_view openKey;  // under which its visits are counted
    // Under which names its gifts are counted.
    struct Sources {
        std::string_view season, passFree, passPremium, bundle, exchange;
    } sources;
    std::string_view bundleNameKey, bundlePicture;  // a number follows
    GameMode mode;
    HeroType hero;  // the guest of its battle

    // Its screen leads either to quests or to that battle.
    std::string_view questScene{};
    std::string_view mapKey{};
    bool passCountsStars = false;   // else a hero's levels
    bool givesFirstBundle = false;  // without a video

    static const HolidayInfo& Of(EventType type);
    HolidayRecord& Record() const;
    ItemType Currency() const;
    // What these gifts are when it is over: its currency is worth rubies then, one for one, as its exchange
    // has them.
    std::vector<GiftItem> InRubies(std::vector<GiftItem> gifts) const;
    // There is energy for its map, or a quest has a reward.
    bool CanPlayOrClaim() const;
    // What he played last, won or lost: his next visit begins with it.
    DifficultyType LastDifficulty() const;
    void SaveDifficulty(DifficultyType played) const;

    // Gives all of them what a new day brings: energy, free bundles and quests.
    static void BeginDay();
};
