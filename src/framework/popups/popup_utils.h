// Opens the common popups.
#pragma once
#include "framework/popups/common_popups.h"

struct PopUpUtils {
    // A line that closes itself.
    static void ShowNotifyPopup(std::string text);
    static void ShowNotifyError();
    // A title, a text and one button; the callback gets true when the button was pressed.
    static void ShowNotifyButtonPopup(std::string value, std::string title, std::string btnName,
                                      Callback<bool> callback = {}, Action onActive = {},
                                      Action onDeactive = {});
    static void ShowForceUpdatePopup(std::string value, std::string title, std::string btnName,
                                     Callback<bool> callback = {}, Action onActive = {},
                                     Action onDeactive = {});
    // A text that may be long; the large one has room for a page of rules.
    static void ShowNotifyRequirePopup(std::string title, std::string value, Action onActive = {},
                                       Action onDeactive = {});
    static void ShowNotifyRequireLargePopup(std::string title, std::string value, Action onActive = {},
                                            Action onDeactive = {});
    // A question; the callback gets the answer. Empty names are the usual ones.
    static void ShowRequirePopup(std::string question, Callback<bool> callback, std::string title = "",
                                 std::string btnExitName = "", std::string btnOkName = "");
    // Whether to watch a video for a faster battle.
    static void ShowRequirePopupAdsIngame(Callback<bool> callback);
};
