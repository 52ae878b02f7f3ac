// Opens the common popups.
#pragma once
#include "data/text/server_messages.h"
#include "engine/core/data.h"
#include "framework/popups/popup_data.h"

struct Popups {
    // A line that closes itself.
    static void ShowNotifyPopup(std::string text);
    static void ShowNotifyError();
    // That the player has only so many of what he is to pay.
    static std::string NotEnoughText(const BaseItem& price, double held);
    static void ShowNotEnough(const BaseItem& price, double held) {
        ShowNotifyPopup(NotEnoughText(price, held));
    }
    // Why a server refused something: its code, or the body of its answer.
    template <class Key>
    static void ShowNotifyError(Key code) {
        ShowNotifyPopup(ServerMessages::GetServerMessage(code));
    }
    template <class Key>
    static void ShowNotifyError(std::string_view errorResponse) {
        ShowNotifyPopup(ServerMessages::GetServerMessageFromServerResponse<Key>(errorResponse));
    }
    // A title, a text and one button; the callback gets true when the button was pressed.
    static void ShowNotifyButtonPopup(std::string value, std::string title, std::string btnName,
                                      Callback<bool> callback = {}, Action onActive = {},
                                      Action onDeactivated = {});
    static void ShowForceUpdatePopup(std::string value, std::string title, std::string btnName,
                                     Callback<bool> callback = {}, Action onActive = {},
                                     Action onDeactivated = {});
    // A text that may be long; the large one has room for a page of rules.
    static void ShowLongText(std::string title, std::string value, Action onActive = {},
                             Action onDeactivated = {});
    static void ShowPageOfText(std::string title, std::string value);
    // A question; the callback gets the answer. Empty names are the usual ones.
    static void ShowQuestion(std::string question, Callback<bool> callback, std::string title = "",
                             std::string btnExitName = "", std::string btnOkName = "");
    // The same for what costs something or cannot be undone. A verb on the button says what it does.
    static void Ask(QuestionKind kind, std::string question, Callback<bool> callback,
                    std::string btnOkName = "", std::vector<GiftItem> items = {});
    // The same before something is taken: it shows the things and names the price.
    static void AskAtPrice(std::string question, const BaseItem& price, std::vector<GiftItem> things,
                           Callback<bool> callback);
    // "Price: 50", with the sign of what is paid.
    static std::string PriceLine(const BaseItem& price, std::string_view text = "popup/price");
    // Whether to watch a video for a faster battle.
    static void AskForFasterBattle(Callback<bool> callback);
    static void AskToSignIn(Callback<bool> callback);
    // Whether to buy things; with the second callback it offers not to ask again today, and tells the choice.
    static void AskToBuy(std::string question, std::vector<GiftItem> items, Callback<bool> callback);
    static void AskToBuy(std::string question, const GiftItem& item, Callback<bool> callback,
                         Callback<bool> onNotAgainToday = {});

    static void ShowSelectItemPopup(Data data);
    static void ShowDetailItemShopPopup(Data data);
    // What the player has just received: one item, a list, or a RewardGiftPopupData.
    static void ShowGiftPopup(Data data, Action onActive = {}, Action onDeactivated = {});
    static void ShowGiftPopup(ItemType itemType, int id, int quantity);
    // What an item is good for. The first picture shown for an item stays its picture.
    static void OpenPopupInfoItem(const GiftItem& item, const Sprite* icon = nullptr,
                                  std::string description = "");
    static void OpenPopupInfoItem(ItemType itemType, int id, const Sprite* icon = nullptr) {
        OpenPopupInfoItem(GiftItem(id, 0, itemType), icon);
    }

    // ---- nobody calls these at present ----
    template <class Key>
    static void ShowNotify(Key code) {
        ShowNotifyError(code);
    }
};
