// Pay, or watch a video. Each button says what it takes.
#pragma once
#include "framework/popups/popup_data.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/reward_item_ui.h"

// Each of the three handlers goes through OnClickBtn and differs only in its answer, so a new
// button needs just a new RequireChoiceCallbackType and a handler of its own.
class RequireChoicePopupScene : public SSController {
  public:
    Ref<Label> ContentLb;
    Ref<RewardItemUI> leftItem;
    Ref<RewardItemUI> rightItem;
    Ref<Button> leftBtn;
    Ref<Button> rightBtn;
    static void Describe(Type<RequireChoicePopupScene>& t);
    void OnSet(const Data& data) override;
    void OnDisable() override;
    void OnClickLeft() { OnClickBtn(RequireChoiceCallbackType::Gem); }
    void OnClickRight() { OnClickBtn(RequireChoiceCallbackType::RewardVideo); }
    void OnClickExit() { OnClickBtn(RequireChoiceCallbackType::Exit); }
    void OnClickBtn(RequireChoiceCallbackType type);

  private:
    Callback<RequireChoiceCallbackType> callback;
    // Stays None until a button is pressed, so a popup that is disabled in another way reports
    // None, which callers can tell from Exit.
    RequireChoiceCallbackType callbackType = RequireChoiceCallbackType::None;
};
