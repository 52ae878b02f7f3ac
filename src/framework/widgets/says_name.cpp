#include "framework/widgets/says_name.h"

#include "framework/popups/popup_utils.h"

REGISTER_COMPONENT(SaysName);

void SaysName::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    PopupUtils::ShowNotifyPopup(words);
}
