// A touch tells what a thing is good for. While it has none to tell of, the touch is for whoever lies below.
#pragma once
#include "framework/popups/common_popups.h"
#include "framework/widgets/buttons.h"

class ItemInfoButton : public BaseButtonUI {
  public:
    // With `noData` it always tells of this type, and shows the picture of its own object.
    ItemType itemType = ItemType::None;
    bool noData = false;
    ItemInfoData itemInfoData;  // that it has shown last

    static void Describe(Type<ItemInfoButton>& t);
    // The card shows what that image shows at the time of the touch.
    void SetData(const GiftItem& item, Image* image);
    void Clear();
    void OnClickBtn() override;

  private:
    std::optional<GiftItem> item;
    Ref<Image> image;
};
