// Fusing: three runes of a kind and star become one with a star more. It never fails.
#pragma once
#include "data/records/runes.h"
#include "progression/runes/rune_panel.h"

class RuneComposeContent : public RuneContentUI {
  public:
    Ref<Label> detailsLb, nameLb, composePriceLb;
    Ref<Image> composeImg;
    Ref<Button> button;
    Ref<RuneComposeItemUI> result;
    std::vector<Ref<RuneComposeItemUI>> items;
    Ref<SceneObject> composeVFX;
    Sound s_compose_star;

    static void Describe(Type<RuneComposeContent>& t);
    void OnDisable() override;
    void SetData(RuneId data, RuneCallback callback, int heroId) override;
    void OnClickComposeBtn();
    void OnClickExitBtn() { Report(RuneReport::Menu, data); }
    void GoBack() override { OnClickExitBtn(); }

  private:
    bool CheckCanCompose() const;
    void Compose();
    void FuseRunes();
    Routine ShowFusion();
    void EmptySlots();
    void EndFusion();

    std::vector<RuneId> listCompose;  // the chosen one first
    std::optional<RewardItemData> spentItem;
    std::vector<Vec2> itemPlaces;  // kept while the fusion shows
};
