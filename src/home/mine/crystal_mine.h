// The popup of the topaz mine: what it has dug, and what a deeper one would. It keeps nothing of its own.
#pragma once
#include "framework/scene/scene_controller.h"

class CrystalMineScene final : public SSController {
  public:
    Ref<Label> currentStorage, currentProductionRate, currentMaxStorage, timeToFullMineStorage, level;
    Ref<Label> remainingUpgradeTime, upgradePrice, nextProductionRate, nextMaxStorage;
    Ref<Image> currentStorageProgress;
    Ref<SceneObject> nextMineStatPanel;
    Ref<SceneObject> deepestGo;  // in its place at the last level
    Ref<SceneObject> diggingGo;  // in the place of the buttons that collect, during an upgrade
    Ref<Button> collectButton, collectDoubleButton, upgradeButton, decreaseTimeButton;
    static void Describe(Type<CrystalMineScene>& t);

    void OnSet(const Data&) override { Refresh(); }
    void Frame() override { Refresh(); }
    void Refresh();
    void SetStorageFillAmount(int current, int target);

    void OnClickCollectButton();
    void OnClickCollectDoubleButton();
    void OnClickUpgradeButton();
    void OnClickUpgradeDecreaseTimeButton();

    // These need the server's clock, and tell the player why not.
    bool RequireTopazToTake();
    void CollectCrystal();
    void CollectDoubleCrystal();
    void PayOutTopaz(bool isDouble);
    void UpgradeCrystalMine();

  private:
    void OnDoubleVideo(bool isWatched);
    void OnUpgradeAnswered(bool isSure);
    void OnSpeedUpAnswered(bool isSure);
    void OnSpeedUpVideo(bool isWatched);
};
