// How a thing looks wherever the game shows one, as a gift, a price or an offer: a slot is given anything and
// puts the layout that fits it into itself (UI/ItemView/ItemView_0, drawn 140 pixels large).
//
//     slot->SetData(BaseItem(3, 1, ItemType::Hero), {this, &Shop::OnClickGift});
//     row->SetData(gifts);
//     price->ShowAs(BaseItem(0, 50, ItemType::Ruby), ItemViewType::BASE_IMAGE_QUANTITY_MINI);
#pragma once
#include "data/item.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"

// The number is also the template's.
ENUM(ItemViewType, NONE = -1, BASIC_EVENT_ICON, HERO, RUNE, SHOP_ITEM, TIME_REMAIN, BASE_IMAGE_QUANTITY_MINI,
     ONCE_TEXT, BASIC_ICON_1 = 10, SKIN_ICON, BASIC_MINI_ICON_2, SELECTED, PIECE_HERO, SELECT_PIECE_HERO = 18)

// The root of a layout (item_layouts.h).
class IItemView : public Component {
  public:
    ::ItemViewType ItemViewType = ::ItemViewType::NONE;
    static void Describe(Type<IItemView>& t);
    // What it is not made for leaves it as it is. `key` is where the player's choice for this gift is kept.
    virtual void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) = 0;
};

// A slot for one thing.
class ItemViewUI : public BaseButtonUI {
  public:
    Ref<SceneObject> basicLayout;  // optional: a template of its own for plain things
    static void Describe(Type<ItemViewUI>& t);
    void SetData(const Data& item, Callback<const Data&> onClick = {}, bool isShowQuantity = true,
                 bool canShowInfo = true, const std::string& key = "");
    // In a layout of one's choice, which may show other things than items.
    void ShowAs(const Data& data, ItemViewType type, Callback<const Data&> onClick = {},
                bool isShowQuantity = true, bool canShowInfo = true, const std::string& key = "");
    static ItemViewType GetItemViewFromType(const Data& item);
    ItemViewType GetItemViewType() const {
        return itemViewUI ? itemViewUI->ItemViewType : ItemViewType::NONE;
    }
    IItemView* ItemViewUi() const { return itemViewUI.Get(); }
    bool HasLayout(ItemViewType type) const { return itemViewUI && GetItemViewType() == type; }
    const Data& GetData() const { return baseItem; }

  private:
    void CreateLayout(ItemViewType type);
    void RemoveItemView();
    Ref<IItemView> itemViewUI;
};

// As many slots as there are things: copies of its first child.
class ListItemViewUI : public IItemListView {
  public:
    static void Describe(Type<ListItemViewUI>& t) { t.Base<Component>(); }
    void ShowItems(const std::vector<GiftItem>& items) override { SetData(items); }
    template <class T>
    void SetData(const std::vector<T>& items, Callback<const Data&> onClick = {}, bool canShowInfo = true) {
        Object().SetActive(!items.empty());
        Fill<ItemViewUI>(Object(), items, [&](ItemViewUI& slot, const T& item) {
            slot.SetData(item, onClick, true, canShowInfo);
        });
    }
    // This row stays, also while it is empty.
    template <class T>
    void ShowAs(const std::vector<T>& items, ItemViewType type, Callback<const Data&> onClick = {},
                bool canShowInfo = true) {
        Object().SetActive(true);
        Fill<ItemViewUI>(Object(), items, [&](ItemViewUI& slot, const T& item) {
            slot.ShowAs(item, type, onClick, true, canShowInfo);
        });
    }
};
