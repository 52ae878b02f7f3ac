// The counters of gems, crystals, energy and the like at the top of a screen. A screen brings the ones that
// it spends; they follow the player's record by themselves.
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/popups/popups.h"
#include "framework/time/time_remain_ui.h"

class ResourceBar : public Component {
  public:
    Ref<Label> lbGem;
    Ref<Label> lbMileage;
    Ref<Label> lbStar;
    Ref<Label> lbStarHard;
    Ref<Label> starHellLb;
    Ref<Label> crystalLb;
    Ref<Label> runeKeyLb;
    Ref<TimeRemainUI> autoScrollLb;
    Ref<TimeRemainUI> campaignEnergyLb;
    Ref<SceneObject> energyNeedsNetwork;
    Ref<Label> textDungeonEnergy;
    Ref<Label> zirozoCoinLb;
    Ref<Label> bronzeHammerLb;
    Ref<Label> silverHammerLb;
    Ref<Label> goldHammerLb;
    std::vector<Ref<Label>> powerUpLbs;  // by the number of the power item

    static void Describe(Type<ResourceBar>& t);
    void OnEnable() override;
    void OnDisable() override;
    void LoadData();
    void UpdateResource() { LoadData(); }

    void OnClickBtnCrystal() { GoToShop(0, 0); }
    void OnClickBtnGem() { GoToShop(0, 1); }
    void OnClickBtnStamina() { GoToShop(0, 2); }
    void OnClickBtnMileage() { GoToShop(3, 0); }
    void OnClickBtnAutoScroll() { GoToShop(5, 0); }
    void GoToShop(int index, int subIndex);
    // What no shop sells a touch explains.
    template <ItemType type>
    void ShowInfoOf() {
        Popups::OpenPopupInfoItem(type, 0);
    }
};
