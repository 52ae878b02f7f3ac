/*
 * Fills a slot with the layout that suits the data it is given. SetData picks a layout type for an
 * item and passes on to ShowAs, which callers may also use directly with a type of their choice. A
 * layout is kept while the type stays the same and is replaced otherwise, so refilling a slot with
 * similar things only updates its contents.
 */
#include "rewards/item_view.h"

#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "player/counters.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(ItemViewUI);
REGISTER_COMPONENT(ListItemViewUI);

void IItemView::Describe(Type<IItemView>& t) {
    t.Base<Component>();
    t.Field("ItemViewType", &IItemView::ItemViewType);
}

void ItemViewUI::Describe(Type<ItemViewUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("basicLayout", &ItemViewUI::basicLayout);
    t.Field("itemViewUI", &ItemViewUI::itemViewUI).Runtime();  // a copy has its own
}

// Types without a case of their own still get the basic icon; an error is logged only if they are
// neither a hero skin nor counted. Data that is no item gives NONE.
ItemViewType ItemViewUI::GetItemViewFromType(const Data& data) {
    if (!data.Is<BaseItem>()) {
        Log::Error("[ItemView] data null");
        return ItemViewType::NONE;
    }
    const auto item = data.Get<BaseItem>();
    switch (item.type) {
        case ItemType::Hero:
        case ItemType::HeroLevel20:
            return ItemViewType::HERO;
        case ItemType::Rune:
            return ItemViewType::RUNE;
        case ItemType::CustomItem:
            return RewardUtils::IsPlayersChoice(item) ? ItemViewType::SELECTED
                                                      : ItemViewType::BASIC_EVENT_ICON;
        case ItemType::PieceHero:
            // Asks data rather than item, because item is a plain BaseItem copy and no longer
            // shows whether it was a HeroPieceItem.
            return data.Is<HeroPieceItem>() ? ItemViewType::SELECT_PIECE_HERO : ItemViewType::PIECE_HERO;
        case ItemType::SkinHero:
            return ItemViewType::SKIN_ICON;
        case ItemType::Power:
        case ItemType::UpLevelHero:
        case ItemType::TournamentElo:
        case ItemType::Vip:
        case ItemType::UnlockTowerPurple:
        case ItemType::GiftRandom:
        case ItemType::HeroSelectedSpecial:
        case ItemType::HalloweenCandy:
        case ItemType::ChristmasCurrency:
        case ItemType::NewYearCurrency:
        case ItemType::BronzeChest:
        case ItemType::SilverChest:
        case ItemType::GoldChest:
            return ItemViewType::BASIC_EVENT_ICON;
        default:
            if (IsTypeHeroSkin(item.type)) return ItemViewType::SKIN_ICON;
            if (!Counter::Find(item.type))
                Log::Error("[ItemView] Item view type not found: " + ToText(item.type));
            return ItemViewType::BASIC_EVENT_ICON;
    }
}

void ItemViewUI::SetData(const Data& item, Callback<const Data&> onClick, bool isShowQuantity,
                         bool canShowInfo, const std::string& key) {
    if (item.Is<BaseItem>())
        return ShowAs(item, GetItemViewFromType(item), std::move(onClick), isShowQuantity, canShowInfo, key);
    // Reached by data that is not an item: the old layout goes, so the slot does not show
    // something it no longer holds. Empty data is the quiet way to clear a slot, anything else is
    // logged.
    SetCallbackData(std::move(onClick), item);
    RemoveItemView();
    if (!item.IsEmpty()) Log::Error("[ItemView] Data not implement: " + item.KindName());
}

void ItemViewUI::ShowAs(const Data& data, ItemViewType type, Callback<const Data&> onClick,
                        bool isShowQuantity, bool canShowInfo, const std::string& key) {
    // Without an answer of its own the slot leaves touches to the list around it.
    if (Button* own = Get<Button>()) own->SetEnabled(static_cast<bool>(onClick));
    SetCallbackData(std::move(onClick), data);
    // HasLayout compares the ItemViewType stored in the layout itself, so a template whose field
    // differs from the requested type is built anew on each call.
    if (!HasLayout(type)) CreateLayout(type);
    // Still null if no template was found; the slot then stays empty but keeps its data and
    // callback.
    if (itemViewUI) itemViewUI->SetData(data, isShowQuantity, canShowInfo, key);
}

void ItemViewUI::CreateLayout(ItemViewType type) {
    // Comes first, so that a slot never holds two layouts; if the template is missing, the old one
    // is gone all the same.
    RemoveItemView();
    const SceneObject* original = basicLayout && type == ItemViewType::BASIC_EVENT_ICON
                                      ? basicLayout.Get()
                                      : FindTemplate(PathUtils::ItemViewPath(static_cast<int>(type)));
    if (!original) return Log::Error("[ItemView] can not get item view by type: " + ToText(type));
    SceneObject& layout = original->Instantiate(Object());
    // Layouts are drawn in one size and slots come in many.
    const float scale = Object().Size().y / layout.Size().y;
    // Height decides for both axes, which keeps the proportions: a layout 140 high in a slot 70
    // high is scaled by 0.5, whatever the slot's width.
    layout.SetScale({scale, scale});
    layout.SetPosition({});
    itemViewUI = layout.Get<IItemView>();
}

void ItemViewUI::RemoveItemView() {
    if (itemViewUI) itemViewUI->Object().Destroy();
    // Cleared at once, so that HasLayout answers false and the next ShowAs builds a new layout.
    itemViewUI = nullptr;
}
