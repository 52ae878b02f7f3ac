// Enhancing: a try at a rune's next level, or one try after another. A failure costs the same, and makes the
// next try likelier.
#pragma once
#include "progression/runes/rune_panel.h"

class RewardItemUI;

class RuneEnhanceContent : public RuneContentUI {
  public:
    Ref<Label> detailsLb, detailsSetLb, bonusLb;
    std::vector<Ref<RuneEnhanceDetailsItemUI>> detailsItem;
    std::vector<Ref<RewardItemUI>> spentItemsUI;
    Ref<RuneComposeItemUI> itemUI;
    std::vector<Ref<SceneObject>> enhanceVFX;  // of a success, of a failure
    Ref<SceneObject> stopMultiEnhanceGo;
    Ref<Button> enhanceOnceBtn, enhanceAllBtn;
    Sound s_enhance_success, s_enhance_multi_success, s_enhance_fail, s_enhance_multi_fail;

    static void Describe(Type<RuneEnhanceContent>& t);
    void OnEnable() override { SetMultiEnhance(false); }
    void SetData(RuneId data, RuneCallback callback, int heroId) override;
    void OnClickEnhanceBtn();
    void OnClickEnhanceAllBtn();
    void OnClickStopMultiEnhanceBtn();
    void OnClickExitBtn() { Report(RuneReport::Menu, data); }
    void GoBack() override { OnClickExitBtn(); }

  private:
    void ShowDetails();
    void SetMultiEnhance(bool isOn);
    Routine IEAutoEnhance();
    // Tells the player what stands in the way.
    bool RequireCanEnhance() const;
    // False when it could not be tried.
    bool Enhance();
    bool RandomEnhanceResult() const;
    void FinishTry(bool isSuccess);
    void CelebrateTopLevel() const;
    void PlayAnimationEnhance(bool isSuccess);

    std::vector<BaseItem> spentItem;  // of the next try
    float chance = 0;                 // in per cent, without the rune's own bonus
    bool isMultiEnhance = false;
};
