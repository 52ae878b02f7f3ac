// The popup in which the player picks one gift out of several. The first touch on one closes it.
#pragma once
#include "framework/scene/scene_controller.h"
#include "rewards/select_item.h"

class ListItemViewUI;

// Beside each choice: its name, and for a rune a button that tells what it does.
class RuneSelectItemUI : public Component {
  public:
    Ref<Label> runeNameLb;
    Ref<SceneObject> descriptionButton;

    static void Describe(Type<RuneSelectItemUI>& t);
    void SetData(const GiftItem& choice);
    void OnClickRuneDescription();

  private:
    GiftItem item;
};

class SelectItemPopupScene : public SSController {
  public:
    Ref<SceneObject> panel;
    Ref<ScrollView> _scrollRect;
    int mostWithoutScrolling = 0;  // so many fit without scrolling
    Ref<ListItemViewUI> itemsUI;
    Ref<Label> descriptionLb;

    static void Describe(Type<SelectItemPopupScene>& t);
    // Anything but a SelectItemData leaves it empty.
    void OnSet(const Data& given) override;
    void OnHide() override;
    void LoadData(const SelectItemData& selectData);
    void HandleOnClick(const Data& item);
    void ClearItemSelected() { itemSelected.clear(); }

  private:
    SelectItemData data;
    std::vector<GiftItem> itemSelected;
};
