#include "shop/offers/state_button.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"

REGISTER_COMPONENT(StateReceiveButtonUI);

void StateReceiveButtonUI::Describe(Type<StateReceiveButtonUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("nameLb", &StateReceiveButtonUI::nameLb);
    t.Field("img", &StateReceiveButtonUI::img);
    t.Field("otherGo", &StateReceiveButtonUI::otherGo);
    t.Field("colorReceived", &StateReceiveButtonUI::colorReceived);
    t.Field("colorNotReceive", &StateReceiveButtonUI::colorNotReceive);
}

void StateReceiveButtonUI::SetData(bool interactable, bool isReceived, const std::string& canClickBtnName,
                                   const std::string& receivedBtnName, bool isShowOutlineWhenReceive) {
    const Color disabled = Color::FromHex(0xE9E7EE);
    Get<Button>()->isInteractable = interactable;
    if (img) img->SetEnabled(!isReceived);
    auto write = [&](Label& label) {
        label.color = interactable ? colorNotReceive : disabled;
        label.outlineColor.a = interactable || (isReceived && isShowOutlineWhenReceive) ? 1 : 0;
    };
    Object().ForEach<Label>(write, true);
    Object().ForEach<Image>([&](Image& image) { image.isGrey = !interactable; }, true);
    if (!nameLb) return;
    const std::string& name = isReceived ? receivedBtnName : canClickBtnName;
    SetName(!name.empty() ? name
                          : LocalizeUtils::GetText(isReceived ? LocalizeKey::CLAIMED : LocalizeKey::CLAIM));
    if (isReceived) nameLb->color = colorReceived;
}

void StateReceiveButtonUI::SetName(std::string name) {
    if (nameLb) nameLb->SetText(std::move(name));
}

void StateReceiveButtonUI::SetActionOtherGo(bool isActive) {
    for (const Ref<SceneObject>& other : otherGo) other->SetActive(isActive);
}
