// What the player has just received.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"
#include "player/rune_data.h"
#include "shop/views/item_view.h"

struct RewardGiftPopupData {
    std::vector<BaseItem> Gifts;
    std::vector<RuneItem> Runes;  // each on its own
    std::string Details;
    std::string Title;  // empty: the usual one
};

class RewardGiftPopupScene : public SSController {
  public:
    Ref<SceneObject> panel;
    Ref<ListItemViewUI> listItemViewUI;
    Ref<ScrollView> scrollRect;
    Ref<Label> textTitle;

    static void Describe(Type<RewardGiftPopupScene>& t);
    // One item, a list of them or of runes, or a RewardGiftPopupData.
    void OnSet(const Data& data) override;
};
