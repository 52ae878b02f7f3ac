#include "modes/modes_to_come.h"

#include "battle/flow/game_play_utils.h"
#include "data/names/scene_names.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/scene_manager.h"

namespace {

// Halloween, Christmas and New Year, each with a hero as its guest.
class SeasonMode final : public ModeToCome {
  public:
    SeasonMode(std::string (*map)(int), std::vector<MapText> BaseData::*tables, HeroType guest, bool isBare)
        : ModeToCome(map), tables(tables), guest(guest) {
        heroesFightBare = isBare;
    }
    std::optional<MapTable> ReadTable(int mapId) const override {
        return ReadWaves(BaseData::Instance().*tables, mapId);
    }
    std::optional<int> TrialRow(HeroType hero) const override {
        return hero == guest ? std::optional(1) : std::nullopt;
    }
    int VideoMultiplier(const RewardGamePlayData&) const override { return 0; }

  private:
    std::vector<MapText> BaseData::*tables;
    HeroType guest;
};

class ArenaMode : public ModeToCome {
  public:
    bool& AutoSkillChoice() override { return isAutoUseSkill; }

  protected:
    ArenaMode(std::string_view arena, std::string (*map)(int)) : ModeToCome(map) {
        scene = arena;
        isArena = true;
        autoSkill = AutoSkill::Free;
    }

  private:
    bool isAutoUseSkill = false;  // until the game is closed
};

class TrialOfGodsMode final : public ArenaMode {
  public:
    TrialOfGodsMode()
        : ArenaMode(SceneNameConstants::TRIAL_OF_GODS_GAME_PLAY, PrefabPathUtils::TrialOfGodsMap) {
        sheltersNewEnemies = quitEndsBattle = true;
    }
    std::optional<MapTable> ReadTable(int mapId) const override {
        const MapText* text = FindTable(BaseData::Instance().trial_of_gods_map_data, mapId);
        return text ? ReadMapData::ReadMapTrialOfGods(*text) : std::nullopt;
    }
    LocalDataType EnemyTable() const override { return LocalDataType::EnemyGod; }
    void ShowResult(const RewardGamePlayData& result) const override {
        SSSceneManager::Instance().PopUp(SceneNameConstants::TRIAL_OF_GOD_REWARD, result);
    }
};

}  // namespace

REGISTER_BATTLE_MODE(HALLOWEEN, SeasonMode(PrefabPathUtils::HalloweenMap, &BaseData::halloween_map_data,
                                           HeroType::Viren, false));
REGISTER_BATTLE_MODE(CHRISTMAS, SeasonMode(PrefabPathUtils::ChristmasMap, &BaseData::christmas_map_data,
                                           HeroType::Melaena, false));
REGISTER_BATTLE_MODE(NEWYEAR, SeasonMode(PrefabPathUtils::NewYearMap, &BaseData::newyear_map_data,
                                         HeroType::Melaena, true));
REGISTER_BATTLE_MODE(TRIALOFGODS, TrialOfGodsMode());
