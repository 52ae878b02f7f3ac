// What the player has just received, and the card that a touched thing opens.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/buttons.h"

struct RewardGiftPopupData {
    std::vector<BaseItem> Gifts;
    std::string Details;
    std::string Title;  // empty: the usual one
};

class RewardGiftPopupScene : public SSController {
  public:
    Ref<SceneObject> panel;
    Ref<SceneObject> list;  // a row of cells
    Ref<ScrollView> scrollRect;
    Ref<Label> textTitle;

    static void Describe(Type<RewardGiftPopupScene>& t);
    // One item, a list of them, or a RewardGiftPopupData.
    void OnSet(const Data& data) override;
};

// On a thing in its frame: a touch tells what it is good for.
class ItemInfoButton : public BaseButtonUI {
  public:
    static void Describe(Type<ItemInfoButton>& t) { t.Base<BaseButtonUI>(); }
    void OnClickBtn() override;
};
