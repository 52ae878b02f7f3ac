/*
 * A touch runs the base button's handling, then shows `words` in a popup.
 */
#include "framework/widgets/says_name.h"

#include "framework/popups/popups.h"

REGISTER_COMPONENT(SaysName);

void SaysName::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    Popups::ShowNotifyPopup(words);
}
