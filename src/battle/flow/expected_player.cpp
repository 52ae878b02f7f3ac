#include "battle/flow/expected_player.h"

#include "battle/flow/battle_mode.h"
#include "battle/flow/start_game_data.h"
#include "data/lock_scene.h"
#include "data/player_changed.h"
#include "engine/play/play.h"
#include "player/base_user.h"

void ExpectedPlayer::Describe(Type<ExpectedPlayer>& t) {
    t.Field("heroes", &ExpectedPlayer::heroes);
    t.Field("heroLevel", &ExpectedPlayer::heroLevel);
    t.Field("upgrades", &ExpectedPlayer::upgrades);
}

void ExpectedPlayer::Become() const {
    BaseUser& user = BaseUser::Instance();
    Info& info = user.InfoData;
    for (HeroItem& hero : info.Heroes) {
        hero.level = heroLevel;
        // His points go to all skills in turn.
        for (int i = 0; i < 4 * LockScene::Instance().LimitMaxSkillHero && hero.GetPointSkill() > 0; ++i)
            if (Skill& skill = *hero.GetSkill(i % 4); hero.level >= 5 * skill.level) ++skill.level;
    }
    for (int i = 0; i < upgrades; ++i) {
        Upgrade& tree = info.TowerUpgrades[static_cast<size_t>(i) % info.TowerUpgrades.size()];
        tree.SetItemLevel(tree.level++, 1);
    }
    int slot = 0;
    for (int id : heroes) {
        if (BattleMode::Current().TrialRow(static_cast<HeroType>(id))) continue;  // the battle lends him
        info.GetHeroItem(id)->SetUnlock(true);
        user.SettingData.SetSlotHeroId(GameMode::CAMPAIGN, static_cast<SlotType>(slot++), id);
    }
    StartGameData::ChooseHeroes(heroes);
    PlayerChanged::Run();
}

// In a play, "won 2": that map has a star, for what opens only after it.
PLAY_STEP(won) {
    int id = 0;
    if (words.size() != 1 || !ParseNumber(words[0], id)) return "needs the number of a map";
    MapItem* map = BaseUser::Instance().InfoData.GetMap(id);
    if (!map) return "there is no such map";
    map->star = std::max(map->star, 1);
    return "";
}
