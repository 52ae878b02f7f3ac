// The popup in which the player types a code for a gift. The cloud decides what a code is worth, and whether
// he has used it.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"

// One gift of the cloud's answer.
struct GiftCodeItem {
    int id = 0, number = 0, type = 0, star = 0, level = 0;

    // What is missing, or no whole number, stays 0.
    static GiftCodeItem Read(const Json& entry);
    GiftItem Gift() const { return {id, number, static_cast<ItemType>(type), star, level}; }
};

class GiftCodeScene : public SSController {
  public:
    Ref<InputField> inputField;

    static void Describe(Type<GiftCodeScene>& t);
    void OnClickBtn();
    // Tells the player when the length is wrong.
    static bool RequireCodeLength(std::string_view giftCode);
};
