// One thing in its frame, with how many of it there are.
#pragma once
#include "data/item.h"
#include "engine/canvas.h"

class RewardItemUI : public Component {
  public:
    Ref<Image> image;
    Ref<Label> lbQuantity;
    bool isChangeIcon = true;  // else it keeps the picture of its scene

    static void Describe(Type<RewardItemUI>& t);
    void SetData(const BaseItem& item);
    const BaseItem& Item() const { return item; }
    void SetActive(bool isActive) { Object().SetActive(isActive); }

    // Shows the items in the cells of a row: copies of its first child, as many as are needed.
    static void ShowAll(SceneObject& row, const std::vector<BaseItem>& items);

  private:
    BaseItem item;
};
