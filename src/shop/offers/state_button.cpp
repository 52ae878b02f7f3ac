/*
 * Sets up a button with two ends, still to be claimed or already received. SetData resets the
 * whole look, the picture, the reason for refusal, the pressable state and the text, so a caller
 * that wants a price on it calls SetName afterwards.
 */
#include "shop/offers/state_button.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/scene/scene_utils.h"

REGISTER_COMPONENT(StateReceiveButtonUI);

void StateReceiveButtonUI::Describe(Type<StateReceiveButtonUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("nameLb", &StateReceiveButtonUI::nameLb);
    t.Field("img", &StateReceiveButtonUI::img);
    t.Field("otherGo", &StateReceiveButtonUI::otherGo);
}

void StateReceiveButtonUI::SetData(bool interactable, bool isReceived, const std::string& canClickBtnName,
                                   const std::string& receivedBtnName) {
    if (img) img->SetEnabled(!isReceived);
    ButtonLook& look = ButtonLook::Of(*this);
    // A button used again would otherwise keep the reason of its last item; whoever has a new one
    // gives it after this call.
    look.askWhyNot = nullptr;
    look.whyNot.clear();
    SceneUtils::SetStateButton(*Get<Button>(), interactable);
    if (!nameLb) return;
    const std::string& name = isReceived ? receivedBtnName : canClickBtnName;
    SetName(!name.empty() ? name
                          : LocalizeUtils::GetText(isReceived ? LocalizeKey::CLAIMED : LocalizeKey::CLAIM));
}

void StateReceiveButtonUI::SetName(std::string name) {
    if (nameLb) nameLb->SetText(std::move(name));
}

void StateReceiveButtonUI::SetActionOtherGo(bool isActive) {
    for (const Ref<SceneObject>& other : otherGo) other->SetActive(isActive);
}
