// How a thing looks wherever the game shows one, as a gift, a price or an offer: a slot is given anything and
// puts the layout that fits it into itself (UI/ItemView/ItemView_0, drawn 140 pixels large).
//
//     slot->SetData(BaseItem(3, 1, ItemType::Hero), {this, &Shop::OnClickGift});
//     row->SetData(gifts);
//     price->SyncData(BaseItem(0, 50, ItemType::Ruby), ItemViewType::BASE_IMAGE_QUANTITY_MINI);
#pragma once
#include "data/item.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/small_visuals.h"

class HeroItemUI;
class TimeRemainUI;

// The number is also the template's.
ENUM(ItemViewType, NONE = -1, BASIC_EVENT_ICON, HERO, RUNE, SHOP_ITEM, TIME_REMAIN, BASE_IMAGE_QUANTITY_MINI,
     ONCE_TEXT, SKIN_ICON = 11, PIECE_HERO = 14)

// A touch tells what the thing is good for. While it has none to tell of, the touch is for whoever lies
// below.
class ItemInfoButton : public BaseButtonUI {
  public:
    static void Describe(Type<ItemInfoButton>& t) { t.Base<BaseButtonUI>(); }
    void SetData(const BaseItem& item, Image* image);
    void Clear();
    void OnClickBtn() override;

  private:
    BaseItem item;
    Ref<Image> image;
};

// The root of a layout.
class IItemView : public Component {
  public:
    ::ItemViewType ItemViewType = ::ItemViewType::NONE;
    static void Describe(Type<IItemView>& t);
    virtual void SetData(const Data& data, bool showQuantity, bool canShowInfo) = 0;
};

// A slot for one thing.
class ItemViewUI : public BaseButtonUI {
  public:
    static void Describe(Type<ItemViewUI>& t);
    void SetData(const Data& item, Callback<const Data&> onClick = {}, bool isShowQuantity = true,
                 bool canShowInfo = true);
    // In a layout of one's choice, which may show other things than items.
    void SyncData(const Data& data, ItemViewType type, Callback<const Data&> onClick = {},
                  bool isShowQuantity = true, bool canShowInfo = true);
    static ItemViewType GetItemViewFromType(const BaseItem& item);
    ItemViewType GetItemViewType() const {
        return itemViewUI ? itemViewUI->ItemViewType : ItemViewType::NONE;
    }
    const Data& GetData() const { return baseItem; }

  private:
    void CreatePrefabItemView(ItemViewType type);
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
    template <class T>
    void SyncData(const std::vector<T>& items, ItemViewType type, Callback<const Data&> onClick = {}) {
        Fill<ItemViewUI>(Object(), items,
                         [&](ItemViewUI& slot, const T& item) { slot.SyncData(item, type, onClick); });
    }
};

// ---- layouts ----

// A picture in a frame that tells how rare the thing is, with how many of it there are.
class ItemTypeBaseItemUI : public IItemView {
  public:
    Ref<Label> quantityLb;
    Ref<Image> img;
    Ref<Image> frame;
    SOSpriteFrameItemType frames;

    static void Describe(Type<ItemTypeBaseItemUI>& t);
    // An item, or a list that one picture stands for.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo) override;

  private:
    static std::optional<BaseItem> GetCombineGift(const std::vector<GiftItem>& list);
};

class ItemTypeHeroItemUI : public IItemView {
  public:
    Ref<HeroItemUI> heroItemUI;
    static void Describe(Type<ItemTypeHeroItemUI>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo) override;
};

// A rune: its gem tells the star, the sign on it the kind.
class ItemTypeRuneItemUI : public IItemView {
  public:
    Ref<Image> gem;
    Ref<Image> sign;
    Ref<SceneObject> levelGo;  // hidden for a rune that was never enhanced
    Ref<Label> levelLb;
    Ref<Label> quantityLb;
    static void Describe(Type<ItemTypeRuneItemUI>& t);
    // An owned one, or any of its kind.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo) override;
};

// A price: a small picture and a number.
class ItemTypeBaseMiniItemUI : public IItemView {
  public:
    Ref<Label> quantityLb;
    Ref<Image> img;
    static void Describe(Type<ItemTypeBaseMiniItemUI>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo) override;
};

class ItemTypeOnceTextItemUI : public IItemView {
  public:
    Ref<Label> quantityLb;
    static void Describe(Type<ItemTypeOnceTextItemUI>& t);
    void SetData(const Data& data, bool showQuantity, bool canShowInfo) override;
};

struct ItemTypeTimeRemainData {
    int64_t TimeRemain = 0;  // seconds
    std::string DetailsWhenEndTime;
    std::string TimeRemainFormat;  // {0} is the time
};

class ItemTypeTimeRemainUI : public IItemView {
  public:
    Ref<TimeRemainUI> timeRemainUI;
    static void Describe(Type<ItemTypeTimeRemainUI>& t);
    // Or a plain number of seconds.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo) override;
};
