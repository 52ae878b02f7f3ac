// A row of heroes from which the player fills a few places, and the bundle whose heroes he picks so.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"

class HeroItemUI;

class SelectedHeroUI final : public Component {
  public:
    int numberScroll = 5;  // cards for a touch on an arrow
    float timeScroll = 0.2f;
    Ref<SceneObject> layout;  // its first child is the model of a card
    std::vector<Ref<HeroItemUI>> slots;
    std::vector<Ref<SceneObject>> free;  // shown in each while it is
    Ref<ScrollView> scrollView;
    static void Describe(Type<SelectedHeroUI>& t);

    // With so many of its places, all empty.
    void SetData(int numberSelected, Action onSlotChange, const std::vector<int>& heroesData);
    std::vector<int> GetHeroesIdSelected() const;
    void HandleOnSelect(int heroId);
    void HandleDeselect(int heroId);
    void OnClickScroll(bool isNext);
    void OnClickNext() { OnClickScroll(true); }
    void OnClickPrevious() { OnClickScroll(false); }

  private:
    void LoadHeroes(const std::vector<int>& heroesData);
    void Put(size_t slot, std::optional<int> heroId);
    std::optional<size_t> GetSlotHeroSelected(std::optional<int> heroId) const;
    std::optional<size_t> GetSlotHeroSelectEmpty() const { return GetSlotHeroSelected(std::nullopt); }
    HeroItemUI* GetHeroUI(int heroId) const;

    std::vector<Ref<HeroItemUI>> cards;
    std::vector<std::optional<int>> picked;  // by the place
    Action changed;
};

class ShopSaleBundleSpecialScene final : public SSController {
  public:
    Ref<SelectedHeroUI> picker;
    Ref<Label> descriptionLb, lbPrice;
    Ref<Button> buyBtn;
    Ref<SceneObject> complete;  // in the picker's place when nobody is left
    static void Describe(Type<ShopSaleBundleSpecialScene>& t);
    void OnSet(const Data&) override { LoadData(); }
    void OnClickBtnBuy();

  private:
    void LoadData();
    void ShowWhetherReady();
    void OnHeroesBought(bool isBought, const std::vector<GiftItem>& gifts);
};
