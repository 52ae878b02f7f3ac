// Where the steps find what they point at. Each answers none while the thing is not there.
#pragma once
#include <string_view>

class HeroScene;
class Map1Script;
class Map2Script;
class PrologueScript;
class RewardPopupScene;
class SceneObject;
class SelectHeroScene;
class ShopScene;
class UpgradeScene;
class WorldMapScene;

struct FindingObjects {
    // These count the maps, the scripts' own names count the stages after the prologue.
    static PrologueScript* FindPrologueScript();
    static Map1Script* FindMap1Script();
    static Map2Script* FindMap2Script();

    static HeroScene* FindHeroSceneController();
    static ShopScene* FindShopSceneController();
    static RewardPopupScene* FindRewardPopupSceneController();
    static UpgradeScene* FindUpgradeSceneController();
    static SelectHeroScene* FindSelectHeroScene();
    static WorldMapScene* FindWorldMapScene();
    static SceneObject* FindTournamentScene();

    static SceneObject* FindButtonHero() { return FindDoor("BtnMenuHero"); }
    static SceneObject* FindButtonShop() { return FindDoor("BtnMenuShop"); }
    static SceneObject* FindButtonUpgrade() { return FindDoor("BtnMenuUpgrade"); }
    static SceneObject* FindButtonTournament() { return FindDoor("BtnTournament"); }
    static SceneObject* FindButtonColosseum() { return FindDoor("BtnColosseum"); }
    // The arrow in the corner of a full screen.
    static SceneObject* FindButtonExit(std::string_view screen);

  private:
    static SceneObject* FindDoor(std::string_view button);
};
