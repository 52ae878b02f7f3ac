#include "battle/flow/expected_player.h"

#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "data/build_settings.h"
#include "data/player_changed.h"
#include "engine/play/play.h"
#include "player/base_user.h"

void ExpectedPlayer::Describe(Type<ExpectedPlayer>& t) {
    t.Field("heroes", &ExpectedPlayer::heroes);
    t.Field("heroLevel", &ExpectedPlayer::heroLevel);
    t.Field("upgrades", &ExpectedPlayer::upgrades);
}

void ExpectedPlayers::Describe(Type<ExpectedPlayers>& t) {
    t.Field("maps", &ExpectedPlayers::maps);
    t.Field("difficulties", &ExpectedPlayers::difficulties);
}

ExpectedPlayer ExpectedPlayers::At(int map, DifficultyType difficulty) const {
    ExpectedPlayer player = maps.at(static_cast<size_t>(map));
    const ExpectedPlayer& gained = difficulties.at(static_cast<size_t>(difficulty));
    player.heroLevel += gained.heroLevel;
    player.upgrades += gained.upgrades;
    return player;
}

// One for each tree in turn, and in a tree one for each place. Answers how many found no room.
static int BuyUpgrades(std::vector<Upgrade>& trees, int count) {
    constexpr int kPlaces = ConfigStatics::UPGRADE_MAX_LEVEL, kLevels = 5;
    for (int level = 1; level <= kLevels; ++level)
        for (int place = 0; place < kPlaces; ++place)
            for (Upgrade& tree : trees) {
                if (count == 0) return 0;
                --count;
                tree.level = std::max(tree.level, place + 1);
                tree.SetItemLevel(place, level);
            }
    return count;
}

void ExpectedPlayer::Become() const {
    BaseUser& user = BaseUser::Instance();
    ProgressRecord& info = user.ProgressData;
    int slot = 0;
    for (int id : heroes) {
        if (BattleMode::Current().TrialRow(static_cast<HeroType>(id))) continue;  // the battle lends him
        info.GetHeroItem(id)->SetUnlock(true);
        user.SettingData.SetSlotHeroId(GameMode::CAMPAIGN, static_cast<SlotType>(slot++), id);
    }
    const BuildSettings& limits = BuildSettings::Instance();
    for (HeroItem& hero : info.Heroes) {
        hero.level = std::min(heroLevel, limits.LimitMaxLevelHero);
        hero.levelPromote = heroLevel - hero.level;
        // His points go to all skills in turn. Only who is owned has any.
        for (int i = 0; i < 4 * limits.LimitMaxSkillHero && hero.SkillPointsLeft() > 0; ++i)
            if (Skill& skill = *hero.GetSkill(i % 4); hero.level >= 5 * skill.level) ++skill.level;
    }
    BuyUpgrades(info.TowerUpgradesPurple, BuyUpgrades(info.TowerUpgrades, upgrades));
    ChosenBattle::ChooseHeroes(heroes);
    PlayerChanged::Run();
}

// In a play, "stars 40 3": the player's record has so many for that map.
PLAY_STEP(stars) {
    int id = 0, stars = 0;
    if (words.size() != 2 || !ParseNumber(words[0], id) || !ParseNumber(words[1], stars))
        return "needs the number of a map, and its stars";
    const MapItem* map = BaseUser::Instance().ProgressData.GetMap(id);
    if (!map) return "there is no such map";
    return map->star == stars ? "" : "it has " + std::to_string(map->star);
}

// In a play, "won 2": that map has a star, for what opens only after it.
PLAY_STEP(won) {
    int id = 0;
    if (words.size() != 1 || !ParseNumber(words[0], id)) return "needs the number of a map";
    MapItem* map = BaseUser::Instance().ProgressData.GetMap(id);
    if (!map) return "there is no such map";
    map->star = std::max(map->star, 1);
    return "";
}
