/*
 * Puts into a slot the layout that fits the data handed to it. ItemViewUI derives a layout type
 * from the item, or takes the caller's choice, instantiates the template of that number inside
 * itself and passes the data on through IItemView::SetData. The layout is kept while its type
 * stays the same, so SetData may run many times on one layout and has to undo what an earlier fill
 * left. Layouts that can explain their item also fill or clear an ItemInfoButton found on the same
 * object.
 */
#include "shop/views/item_view.h"

#include "data/hero_type.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popup_utils.h"
#include "framework/time/countdown_label.h"
#include "player/rune_data.h"
#include "progression/heroes/hero_card.h"
#include "shop/rewards/gifts.h"

REGISTER_COMPONENT(ItemInfoButton);
REGISTER_COMPONENT(ItemViewUI);
REGISTER_COMPONENT(ListItemViewUI);
REGISTER_COMPONENT(ItemTypeBaseItemUI);
REGISTER_COMPONENT(ItemTypeHeroItemUI);
REGISTER_COMPONENT(ItemTypeRuneItemUI);
REGISTER_COMPONENT(ItemTypeBaseMiniItemUI);
REGISTER_COMPONENT(ItemTypeOnceTextItemUI);
REGISTER_COMPONENT(ItemTypeTimeRemainUI);

// ---- what it is good for ----

void ItemInfoButton::SetData(const BaseItem& given, Image* icon) {
    // The item is copied, but of the picture only the Image is kept: its sprite is read at the
    // touch, so the popup shows whatever the image holds by then.
    item = given;
    image = icon;
    Get<Button>()->SetEnabled(true);
}
void ItemInfoButton::Clear() { Get<Button>()->SetEnabled(false); }

void ItemInfoButton::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    PopUpUtils::OpenPopupInfoItem(item, image ? image->sprite : nullptr);
}

// ---- a slot ----

void ItemViewUI::Describe(Type<ItemViewUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("itemViewUI", &ItemViewUI::itemViewUI).Runtime();  // a copy has its own
}

// Both hero types share one layout, which tells them apart by itself. Layouts for offers, times,
// prices and texts are not chosen here; they are reached only by naming them in SyncData.
ItemViewType ItemViewUI::GetItemViewFromType(const BaseItem& item) {
    switch (item.type) {
        case ItemType::Hero:
        case ItemType::HeroLevel20:
            return ItemViewType::HERO;
        case ItemType::Rune:
            return ItemViewType::RUNE;
        case ItemType::PieceHero:
            return ItemViewType::PIECE_HERO;
        default:
            return item.type == ItemType::SkinHero || IsTypeHeroSkin(item.type)
                       ? ItemViewType::SKIN_ICON
                       : ItemViewType::BASIC_EVENT_ICON;
    }
}

void ItemViewUI::SetData(const Data& item, Callback<const Data&> onClick, bool isShowQuantity,
                         bool canShowInfo) {
    if (item.Is<BaseItem>())
        return SyncData(item, GetItemViewFromType(item.Get<BaseItem>()), std::move(onClick), isShowQuantity,
                        canShowInfo);
    // Empty data is the quiet way to clear a slot: callback and data are replaced and the layout
    // goes, with nothing logged.
    SetCallbackData(std::move(onClick), item);
    RemoveItemView();
    if (!item.IsEmpty()) Log::Error("[ItemView] Data not implement: " + Object().name + " needs an item");
}

void ItemViewUI::SyncData(const Data& data, ItemViewType type, Callback<const Data&> onClick,
                          bool isShowQuantity, bool canShowInfo) {
    // Without an answer of its own the slot leaves touches to the list around it.
    if (Button* own = Get<Button>()) own->SetEnabled(static_cast<bool>(onClick));
    // The callback is moved away here, so the test of onClick above has to come first.
    SetCallbackData(std::move(onClick), data);
    // A slot that goes from Hero to HeroLevel20 keeps its layout, one that goes from Hero to Rune
    // gets a new one. Without a layout the type reads NONE, so a fill that found no template is
    // tried again next time.
    if (GetItemViewType() != type) CreatePrefabItemView(type);
    if (itemViewUI) itemViewUI->SetData(data, isShowQuantity, canShowInfo);
}

void ItemViewUI::CreatePrefabItemView(ItemViewType type) {
    // The old layout goes before the template is looked up, so a missing template leaves the slot
    // empty instead of showing the former item.
    RemoveItemView();
    const SceneObject* original = FindTemplate(PathUtils::ItemViewPath(static_cast<int>(type)));
    if (!original) return Log::Error("[ItemView] can not get item view by type: " + ToText(type));
    SceneObject& layout = original->Instantiate(Object());
    // Layouts are drawn in one size and slots come in many.
    const float scale = Object().Size().y / layout.Size().y;
    // Only the heights are compared, and one factor serves both axes to keep the proportions: a
    // slot 70 high and a layout 140 high give 0.5.
    layout.SetScale({scale, scale});
    layout.SetPosition({});
    // The ItemViewType set in the template must equal the type it was loaded for, as SyncData
    // compares the two; otherwise the layout would be rebuilt at each fill.
    itemViewUI = layout.Get<IItemView>();
}

void ItemViewUI::RemoveItemView() {
    if (itemViewUI) itemViewUI->Object().Destroy();
    // GetItemViewType reports NONE from here on, which makes the next SyncData build a layout.
    itemViewUI = nullptr;
}

// ---- layouts ----

void IItemView::Describe(Type<IItemView>& t) {
    t.Base<Component>();
    t.Field("ItemViewType", &IItemView::ItemViewType);
}

// A null item means there is nothing to explain. The button must then be cleared, as a reused
// layout would still tell of its former item.
static void ShowInfo(const IItemView& view, const BaseItem* item, Image* image) {
    auto* info = view.Get<ItemInfoButton>();
    if (info && item)
        info->SetData(*item, image);
    else if (info)
        info->Clear();
}

void ItemTypeBaseItemUI::Describe(Type<ItemTypeBaseItemUI>& t) {
    t.Base<IItemView>();
    t.Field("quantityLb", &ItemTypeBaseItemUI::quantityLb);
    t.Field("img", &ItemTypeBaseItemUI::img);
    t.Field("frame", &ItemTypeBaseItemUI::frame);
    t.Field("frames", &ItemTypeBaseItemUI::frames);
}

// The powers of one pack have a picture together.
std::optional<BaseItem> ItemTypeBaseItemUI::GetCombineGift(const std::vector<GiftItem>& list) {
    if (list.size() == 1) return list.front();
    const bool isPack = std::all_of(list.begin(), list.end(),
                                    [](const BaseItem& item) { return item.type == ItemType::Power; });
    // all_of also holds for an empty list, hence the second test. Two powers become one ItemPack;
    // a power and a hero give no picture and an error.
    if (isPack && !list.empty())
        return BaseItem(static_cast<int>(SpecialItemType::ItemPack), 1, ItemType::CustomItem);
    if (!list.empty()) Log::Error("[Item] not implement: one picture for things of several kinds");
    return {};
}

void ItemTypeBaseItemUI::SetData(const Data& data, bool showQuantity, bool canShowInfo) {
    const auto list = GiftListOf(data);
    const bool isList = list.has_value();
    const std::optional<BaseItem> item = isList ? GetCombineGift(*list) : data.Get<BaseItem>();
    img->Object().SetActive(item.has_value());
    // A quantity of 1 is written out here, while the rune layout starts at 2.
    quantityLb->SetText(item && showQuantity && item->quantity > 0 ? std::to_string(item->quantity) : "");
    if (item) {
        img->sprite = PathUtils::GetIcon(*item);
        frame->sprite = frames.GetSprite(item->type);
    }
    // A list gets no info, even if it holds a single gift. The pointer leads to a local, which
    // works because ItemInfoButton copies the item.
    ShowInfo(*this, item && !isList && canShowInfo ? &*item : nullptr, img.Get());
}

void ItemTypeHeroItemUI::Describe(Type<ItemTypeHeroItemUI>& t) {
    t.Base<IItemView>();
    t.Field("heroItemUI", &ItemTypeHeroItemUI::heroItemUI);
}
void ItemTypeHeroItemUI::SetData(const Data& data, bool, bool canShowInfo) {
    const auto item = data.Get<BaseItem>();
    // This hero is made for the one call and shown unlocked whether or not the player owns it. It
    // is gone when the function returns, so heroItemUI must not use the pointer later.
    HeroItem hero(item.id);
    hero.SetUnlock(true);
    if (item.type == ItemType::HeroLevel20) hero.SetLevel(20);
    heroItemUI->SetData(&hero, {});
    ShowInfo(*this, canShowInfo ? &item : nullptr, heroItemUI->img.Get());
}

void ItemTypeRuneItemUI::Describe(Type<ItemTypeRuneItemUI>& t) {
    t.Base<IItemView>();
    t.Field("gem", &ItemTypeRuneItemUI::gem);
    t.Field("sign", &ItemTypeRuneItemUI::sign);
    t.Field("levelGo", &ItemTypeRuneItemUI::levelGo);
    t.Field("levelLb", &ItemTypeRuneItemUI::levelLb);
    t.Field("quantityLb", &ItemTypeRuneItemUI::quantityLb);
}
void ItemTypeRuneItemUI::SetData(const Data& data, bool showQuantity, bool canShowInfo) {
    const BaseItem item = data.Is<RuneItem>() ? data.Get<RuneItem>() : data.Get<BaseItem>();
    // Star, level and quantity are read from the gift form, so the data must be something GiftOf
    // can turn into a gift.
    const GiftItem rune = *GiftOf(data);
    gem->sprite = Sprite::Find(PathUtils::RuneIconNew(rune.star));
    sign->Object().SetActive(rune.id >= 0);  // else it is a surprise
    if (rune.id >= 0) sign->sprite = Sprite::Find(PathUtils::RuneTypeIcon(rune.id));
    levelGo->SetActive(rune.level > 0);
    levelLb->SetText(std::to_string(rune.level));
    quantityLb->SetText(showQuantity && rune.quantity > 1 ? std::to_string(rune.quantity) : "");
    ShowInfo(*this, canShowInfo ? &item : nullptr, gem.Get());
}

void ItemTypeBaseMiniItemUI::Describe(Type<ItemTypeBaseMiniItemUI>& t) {
    t.Base<IItemView>();
    t.Field("quantityLb", &ItemTypeBaseMiniItemUI::quantityLb);
    t.Field("img", &ItemTypeBaseMiniItemUI::img);
}
void ItemTypeBaseMiniItemUI::SetData(const Data& data, bool, bool) {
    const auto item = data.Get<BaseItem>();
    // A price shows its number in any case, whatever showQuantity says.
    quantityLb->SetText(std::to_string(item.quantity));
    img->sprite = PathUtils::GetIcon(item, true);
}

void ItemTypeOnceTextItemUI::Describe(Type<ItemTypeOnceTextItemUI>& t) {
    t.Base<IItemView>();
    t.Field("quantityLb", &ItemTypeOnceTextItemUI::quantityLb);
}
void ItemTypeOnceTextItemUI::SetData(const Data& data, bool, bool) {
    quantityLb->SetText(data.Get<std::string>());
}

void ItemTypeTimeRemainUI::Describe(Type<ItemTypeTimeRemainUI>& t) {
    t.Base<IItemView>();
    t.Field("timeRemainUI", &ItemTypeTimeRemainUI::timeRemainUI);
}
void ItemTypeTimeRemainUI::SetData(const Data& data, bool, bool) {
    if (!data.Is<ItemTypeTimeRemainData>())
        return timeRemainUI->SetTimeRemain(data.Get<int64_t>(), TimeRemainFormatType::HHMMSS);
    const auto time = data.Get<ItemTypeTimeRemainData>();
    timeRemainUI->SetTimeRemain(time.TimeRemain, time.TimeRemainFormat, time.DetailsWhenEndTime,
                                TimeRemainFormatType::HHMMSS);
}
