// The rune page of the hero room: the bag on the right, the hero's slots in the middle, and on the left his
// numbers, the chosen rune, or what is being done with it.
#pragma once
#include "progression/heroes/hero_card.h"
#include "progression/runes/rune_panel.h"

class HeroNumbers;
class WornSlots;
class SlotsOwner;
class RuneBag;
class RuneMenuContent;
class RuneSetController;

// Hears what the panels report, and decides which of them shows.
class RunePanels : public Component {
  public:
    static constexpr size_t EQUIP_COLOR_INDEX = 0, UNEQUIP_COLOR_INDEX = 1;

    std::vector<Ref<RuneContentUI>> Items;  // by RuneReport: slots, fusing, enhancing, selling
    Ref<RuneBag> runeContent;
    Ref<WornSlots> runeHeroContent;
    Ref<RuneMenuContent> menuLeft;
    Ref<SlotsOwner> heroPanel;
    Ref<SceneObject> idleGo;  // the left side while no rune is chosen
    Ref<HeroNumbers> heroDetails;
    Ref<SceneObject> _runeNotice, _emptyRuneNotice;
    std::vector<Color> _noticeColor;

    static void Describe(Type<RunePanels>& t);
    void OnEnable() override { ShowNotice(); }  // the player may come back from the shop
    // For that hero, with no rune chosen.
    void SetData(int heroId);
    void SetData(RuneReport actionType, RuneId data);
    void ShowSellRune() { SetData(RuneReport::Sell, NO_RUNE); }
    // False when no panel is open.
    bool GoBack();
    void OnEquipmentItemClick();

  private:
    void ReloadUI();
    void ShowNotice();
    void Open(RuneReport type, RuneId rune);
    void ShowGrownRunes();
    void ShowRuneEquipNotice();

    std::vector<RuneItem> _lastRuneItems;  // what the hero wore when the player was last told
    int heroId = 0;
};

class RuneSceneContent : public ITabContentHeroInfo {
  public:
    Ref<RuneBag> runeContent;
    Ref<RunePanels> runePanels;
    Ref<RuneSetController> runeSetController;
    Ref<RuneMenuContent> menuLeft;
    Ref<SceneObject> heroStage;  // the page needs the room where the hero stands

    static void Describe(Type<RuneSceneContent>& t);
    void OnEnable() override;
    void OnDisable() override;
    void SetData(int heroId) override;
    void HandleOnClickBagRune(RuneId rune) { runePanels->SetData(RuneReport::Menu, rune); }
    void OnClickBuyRuneBtn() { GoToSummon(); }
    static void GoToSummon();
};
