// What the common popups are opened with: what they say, and the callback through which they answer.
#pragma once
#include <functional>

#include "data/item.h"
#include "engine/core/callback.h"

struct Sprite;

struct NotifyButtonPopupData {
    std::string Title;
    std::string ButtonName;
    std::string Content;
    Callback<bool> callback;
};

struct LongTextData {
    std::string title;
    std::string content;
    int sizeTextContent = 25;
    float lineSpacing = 1.2f;
    bool isPicText = false;                       // the body is a list of lines:
    std::vector<std::string> listContentPicText;  // these, with pictures in them
    float spaceItemPicText = 0;                   // pixels between them
};

// What a "yes" does: it only goes on, it pays, or it does what cannot be undone and is red.
ENUM(QuestionKind, Plain, Spends, Loses)

struct QuestionData {
    std::string details;
    std::string title;  // empty, as the names of the buttons: the usual ones
    std::string btnOkName;
    std::string btnExitName;
    Callback<bool> callback;  // true for OK
    std::vector<GiftItem> items;
    QuestionKind kind = QuestionKind::Plain;
    Action neither;  // both buttons go on, and this is for whoever leaves it by the back key
};

struct RequireBuyItemData {
    std::string require;
    Callback<bool> callback;         // true for OK
    Callback<bool> onNotAgainToday;  // whether not to ask again today
    std::vector<GiftItem> items;
    bool offersNotToday = false;  // offers not to ask again
};

ENUM(RequireChoiceCallbackType, RewardVideo, Gem, Exit, None)
struct RequireChoicePopupData {
    RewardItem leftItem;                      // the price
    RewardItem rightItem;                     // the video; 0 of it when there is none
    std::function<std::string()> whyNoVideo;  // a touch tells it then
    Callback<RequireChoiceCallbackType> callback;
    std::string message;
};

struct RequirePopLoginData {
    Callback<bool> callbackLogin;
};

struct ItemInfoData {
    GiftItem baseItem;
    const Sprite* itemSpr = nullptr;
    bool isHero = false;
    std::string description;  // in place of the usual one
};
