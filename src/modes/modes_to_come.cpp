/*
 * Describes the trial of gods as an arena battle. ArenaMode fixes the scene, the arena flag and
 * the free automatic skills, and TrialOfGodsMode adds its own map, enemies and result popup. Begin
 * and Save are final in ModeToCome, so neither class can change them.
 */
#include "modes/modes_to_come.h"

#include "battle/flow/game_play_utils.h"
#include "data/names/scene_names.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/scene_manager.h"

namespace {

class ArenaMode : public ModeToCome {
  public:
    // Hands out a reference, so whoever flips the switch changes the mode's own field.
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
    // An id without a table gives an empty result instead of a map.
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

REGISTER_BATTLE_MODE(TRIALOFGODS, TrialOfGodsMode());
