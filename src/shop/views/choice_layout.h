// The layout of a gift that the player chooses: a question mark until he has, then his choice. A touch lets
// him choose anew; where no key says where a choice is kept, it only tells what the gift is.
#pragma once
#include "shop/views/item_layouts.h"

class ChoiceLayout : public PictureLayout {
  public:
    Ref<ItemViewUI> uiItemSelected;
    Ref<SceneObject> selectGo;  // marks a choice as one that can be changed
    Ref<SceneObject> chooseButton;

    static void Describe(Type<ChoiceLayout>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;
    void HandleOnClick();

  private:
    void ShowChoice();

    GiftItem item;
    std::string key;
    bool showsQuantity = true;
};
