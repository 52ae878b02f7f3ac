/*
 * Asks the player to choose between two ways to pay and tells the caller which he took. OnSet
 * fills both sides and keeps the callback, a button notes its answer and closes the popup, and
 * OnDisable hands the answer over.
 */
#include "rewards/choice_popup.h"

#include "framework/scene/scene_utils.h"
#include "rewards/price_button.h"

REGISTER_COMPONENT(RequireChoicePopupScene);

void RequireChoicePopupScene::Describe(Type<RequireChoicePopupScene>& t) {
    t.Base<SSController>();
    t.Field("ContentLb", &RequireChoicePopupScene::ContentLb);
    t.Field("leftItem", &RequireChoicePopupScene::leftItem);
    t.Field("rightItem", &RequireChoicePopupScene::rightItem);
    t.Field("leftBtn", &RequireChoicePopupScene::leftBtn);
    t.Field("rightBtn", &RequireChoicePopupScene::rightBtn);
    t.Action("OnClickLeft", &RequireChoicePopupScene::OnClickLeft);
    t.Action("OnClickRight", &RequireChoicePopupScene::OnClickRight);
    t.Action("OnClickExit", &RequireChoicePopupScene::OnClickExit);
}

void RequireChoicePopupScene::OnSet(const Data& data) {
    auto given = data.GetOr<RequireChoicePopupData>({});
    // An answer left from an earlier showing must not be reported for this one.
    callbackType = RequireChoiceCallbackType::None;
    callback = given.callback;
    ContentLb->SetText(given.message);
    leftItem->SetData(given.leftItem);
    rightItem->SetData(given.rightItem);
    PriceButton::Show(leftBtn->Object(), given.leftItem);
    ButtonLook::Of(*rightBtn).askWhyNot = given.whyNoVideo;
    SceneUtils::SetStateButton(*leftBtn, given.leftItem.quantity > 0);
    // The video button stays usable with a quantity of 0 if there is a reason to give for the
    // missing video.
    SceneUtils::SetStateButton(*rightBtn, given.rightItem.quantity > 0 || given.whyNoVideo);
}

void RequireChoicePopupScene::OnClickBtn(RequireChoiceCallbackType type) {
    callbackType = type;
    Close();
}

// The callback is taken out before it runs, so it is called once, and one that sets this popup
// anew does not have its new callback wiped afterwards.
void RequireChoicePopupScene::OnDisable() { std::exchange(callback, {})(callbackType); }
