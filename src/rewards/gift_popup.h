// What the player has just received.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"
#include "rewards/item_view.h"

struct RewardGiftPopupData {
    std::vector<GiftItem> Gifts;
    std::string Details;  // where they come from; empty: how to look at them
    std::string Title;    // empty: the usual one
};

class RewardGiftPopupScene : public SSController {
  public:
    Ref<SceneObject> panel;
    Ref<ListItemViewUI> listItemViewUI;
    Ref<ScrollView> scrollRect;
    Ref<Label> textTitle, hint;

    static void Describe(Type<RewardGiftPopupScene>& t);
    // In place of the usual hint, for the one that opens at once.
    static void SetHintOnce(const std::string& hint);
    // One item or row of a table, a list of gifts, or a RewardGiftPopupData.
    void OnSet(const Data& data) override;
};
