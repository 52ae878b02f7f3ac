/*
 * Fills the small views that show gifts, prices, heroes, runes, words and times. Each SetData
 * takes what it can use out of a Data value, often through GiftOf, and sets labels and sprites
 * from it; a kind it cannot use is either logged or passed over, leaving the view as it was.
 * PictureLayout calls the virtual LoadData for a single gift, and there the event layouts add
 * their heaps, borders and sizes, guided by one of four static sets of rules.
 */
#include "shop/views/item_layouts.h"

#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/text/string_utils.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/item_info_button.h"
#include "framework/widgets/lists.h"
#include "player/base_user.h"
#include "progression/heroes/hero_card.h"
#include "progression/runes/rune_cell.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(PictureLayout);
REGISTER_COMPONENT(CustomItemTypeBaseItemUI);
REGISTER_COMPONENT(CustomItemUIExchange);
REGISTER_COMPONENT(ItemUIXmas);
REGISTER_COMPONENT(ItemUIExchangeXmas);
REGISTER_COMPONENT(PriceLayout);
REGISTER_COMPONENT(SentenceLayout);
REGISTER_COMPONENT(HeroLayout);
REGISTER_COMPONENT(BannedHeroLayout);
REGISTER_COMPONENT(HeroPiecesLayout);
REGISTER_COMPONENT(ChosenPiecesLayout);
REGISTER_COMPONENT(RuneLayout);
REGISTER_COMPONENT(CaptionLayout);
REGISTER_COMPONENT(TimeLayout);
REGISTER_COMPONENT(ItemTypeSpentItemUI);

// Does nothing for a view without an info button. A null item clears the button, so a view that is
// filled again does not keep the info of its former gift.
static void ShowInfo(const IItemView& view, const GiftItem* item, Image* image) {
    auto* info = view.Get<ItemInfoButton>();
    if (info && item)
        info->SetData(*item, image);
    else if (info)
        info->Clear();
}

// ---- a picture in a frame ----

void PictureLayout::Describe(Type<PictureLayout>& t) {
    t.Base<IItemView>();
    t.Field("quantityLb", &PictureLayout::quantityLb);
    t.Field("img", &PictureLayout::img);
    t.Field("frame", &PictureLayout::frame);
    t.Field("canUpdateSize", &PictureLayout::canUpdateSize);
}

// Also true for an empty list, which GetCombineGift has already turned away.
static bool CheckItemPack(const std::vector<GiftItem>& list) {
    return std::ranges::all_of(list, [](const GiftItem& item) { return item.type == ItemType::Power; });
}

// The powers of one pack have a picture together.
std::optional<GiftItem> PictureLayout::GetCombineGift(const std::vector<GiftItem>& list) {
    // A single gift stands for itself, and several powers become one ItemPack with quantity 1. A
    // power together with a hero has no common picture: that is logged and nothing comes back.
    if (list.empty()) return std::nullopt;
    if (list.size() == 1) return list.front();
    if (CheckItemPack(list))
        return GiftItem(static_cast<int>(SpecialItemType::ItemPack), 1, ItemType::CustomItem);
    Log::Error("[Item] not implement: " + ValueOf<std::vector<GiftItem>>().Print(&list));
    return std::nullopt;
}

void PictureLayout::SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string&) {
    // Stored first, because Show reads it further down the same call.
    isShowNumber = showQuantity;
    const std::optional<GiftItem> item = GiftOf(data);
    if (item) {
        LoadData(*item);
    } else if (const auto list = GiftListOf(data)) {
        // Blanked beforehand, so that a list without a common picture does not leave the former
        // one standing. Show turns the picture on again. Lists do not pass through LoadData, so
        // neither its sizes nor the event rules apply to them.
        img->Object().SetActive(false);
        quantityLb->SetText("");
        if (const auto combined = GetCombineGift(*list)) Show(*combined);
    } else {
        Log::Error("[ItemView] not implement: " + data.KindName());
    }
    // Only a single gift has info; for a list or an unknown kind the button is cleared.
    ShowInfo(*this, item && canShowInfo ? &*item : nullptr, img.Get());
}

void PictureLayout::Show(const GiftItem& item) {
    quantityLb->SetText(isShowNumber ? StringUtils::NumberOfThings(item.quantity) : "");
    img->Object().SetActive(true);
    img->sprite = PathUtils::GetIcon(item);
    // A template may do without a frame.
    if (frame) frame->sprite = PathUtils::ItemFrame(item);
}

void PictureLayout::LoadData(const GiftItem& item) {
    Show(item);
    // Mileage and topaz are drawn at half the side of the rest, 45 against 90.
    const float size = item.type == ItemType::Mileage || item.type == ItemType::Topaz ? 45.0f : 90.0f;
    if (canUpdateSize) img->Object().SetSize({size, size});
}

// ---- in the manner of an event ----

static bool IsKind(const BaseItem& item, SpecialItemType kind) { return item.id == static_cast<int>(kind); }
// IsKind compares only the id, which another type could share by chance, so the type has to be
// tested before it.
static bool IsSpecialButNoFigure(const BaseItem& item) {
    return item.type == ItemType::CustomItem && !IsKind(item, SpecialItemType::SelectedHero) &&
           !IsKind(item, SpecialItemType::SelectedSkin);
}
static bool IsChosenDrawnOrSkin(const BaseItem& item) {
    return RewardUtils::IsPlayersChoice(item) || RewardUtils::IsRandomItem(item) || IsTypeHeroSkin(item.type);
}
static bool IsSpecialAtChristmas(const BaseItem& item) {
    // The second part is a range over the enum and depends on the order in which ItemType declares
    // its values: whatever stands between the two skins counts as well.
    return (IsSpecialButNoFigure(item) && !IsKind(item, SpecialItemType::ItemPack)) ||
           (item.type >= ItemType::LuciusSkin && item.type <= ItemType::GraldurSkinSanta);
}

// In the order of the fields: who gets a border, the size within it, the size of the others, and
// the types that may show a heap. Under kEvent a special item is drawn at 35 and an ordinary one
// keeps the 90 or 45 of PictureLayout; under kExchange they get 50 and 95, and there are no heaps.
const EventItemLayout::Rules EventItemLayout::kEvent{
    IsSpecialButNoFigure, 35, 0, {ItemType::ChristmasCurrency, ItemType::NewYearCurrency}};
const EventItemLayout::Rules EventItemLayout::kExchange{IsChosenDrawnOrSkin, 50, 95, {}};
const EventItemLayout::Rules EventItemLayout::kChristmas{
    IsSpecialButNoFigure, 35, 0, {ItemType::ChristmasCurrency}};
const EventItemLayout::Rules EventItemLayout::kChristmasExchange{IsSpecialAtChristmas, 50, 95, {}};

// None for a few, which have the usual picture.
static const Sprite* PileOf(const BaseItem& item) {
    // The first row that fits wins, so for each type the larger amount has to stand first. Of
    // ChristmasCurrency, 101 takes the first picture, 100 the second, and 99 none. Of
    // NewYearCurrency, 100 takes the third, 5 to 99 the fourth, and 4 none.
    constexpr struct {
        ItemType type;
        int from;
        std::string_view picture;
    } kHeaps[] = {{ItemType::ChristmasCurrency, 101, "EventsIcons/icon_snow_200"},
                  {ItemType::ChristmasCurrency, 100, "EventsIcons/icon_snow_100"},
                  {ItemType::NewYearCurrency, 100, "EventsIcons/icon_newyear_100"},
                  {ItemType::NewYearCurrency, 5, "EventsIcons/icon_newyear_30_50"}};
    for (const auto& heap : kHeaps)
        if (heap.type == item.type && item.quantity >= heap.from) return Sprite::Find(heap.picture);
    return nullptr;
}

void EventItemLayout::Describe(Type<EventItemLayout>& t) {
    t.Base<PictureLayout>();
    t.Field("border", &EventItemLayout::border);
    t.Field("sizeCustom", &EventItemLayout::sizeCustom);
    t.Field("sizeDefault", &EventItemLayout::sizeDefault);
}

void EventItemLayout::LoadData(const GiftItem& item) {
    // Comes first, as it sets the usual picture and size that the steps below replace in part.
    PictureLayout::LoadData(item);
    // The rules decide whether a type may be heaped at all: NewYearCurrency gets a heap under
    // kEvent but not under kChristmas. Where PileOf finds none, the usual picture stays.
    if (std::count(rules.heaped.begin(), rules.heaped.end(), item.type) > 0)
        if (const Sprite* heap = PileOf(item)) img->sprite = heap;
    const bool hasBorder = rules.hasBorder(item);
    if (border && hasBorder) border->SetActive(true);
    // These sizes are exposed as fields, so they may differ from the rules that first set them. A
    // value of 0 keeps what PictureLayout has set, such as 45 for topaz.
    if (const float size = hasBorder ? sizeCustom : sizeDefault; size > 0)
        img->Object().SetSize({size, size});
}

// ---- small ones ----

void PriceLayout::Describe(Type<PriceLayout>& t) {
    t.Base<IItemView>();
    t.Field("quantityLb", &PriceLayout::quantityLb);
    t.Field("img", &PriceLayout::img);
}
void PriceLayout::SetData(const Data& data, bool, bool, const std::string&) {
    const std::optional<GiftItem> item = GiftOf(data);
    if (!item) return;
    quantityLb->SetText(Wording::Number(item->quantity));
    img->sprite = PathUtils::GetIcon(*item, true);
}

void SentenceLayout::SetData(const Data& data, bool, bool, const std::string&) {
    const std::optional<GiftItem> item = GiftOf(data);
    if (!item) return;
    // The label that PriceLayout uses for the number holds the description here, so the quantity
    // is not written separately.
    quantityLb->SetText(LocalizeUtils::GetDescription(*item));
    img->sprite = PathUtils::GetEventGiftItem(static_cast<int>(item->type), item->id);
}

// ---- heroes ----

static const Sprite* HeroAsDressed(int heroId) {
    // Looks up the skin the hero wears at this moment; a later change shows only when the view is
    // filled again.
    return Sprite::Find(
        PathUtils::HeroIcon(heroId, BaseUser::Instance().Accessories.GetSkinIdCurrent(heroId)));
}

void HeroLayout::Describe(Type<HeroLayout>& t) {
    t.Base<IItemView>();
    t.Field("heroItemUI", &HeroLayout::heroItemUI);
}
void HeroLayout::SetData(const Data& data, bool, bool canShowInfo, const std::string&) {
    const std::optional<GiftItem> item = GiftOf(data);
    if (!item) return Log::Error("[Data] not implement: " + data.KindName());
    HeroItem hero(item->id);
    // HeroLevel20 means level 20 whatever level the item carries. Other heroes are shown at their
    // own level but at least 1, so 0 becomes 1.
    hero.level = item->type == ItemType::HeroLevel20 ? 20 : std::max(item->level, 1);
    // Changes only this local hero, so that he is drawn as unlocked; the player's own heroes are
    // not touched.
    hero.SetUnlock(true);
    heroItemUI->SetData(&hero, {});
    ShowInfo(*this, canShowInfo ? &*item : nullptr, heroItemUI->img.Get());
}

void BannedHeroLayout::Describe(Type<BannedHeroLayout>& t) {
    t.Base<IItemView>();
    t.Field("heroImg", &BannedHeroLayout::heroImg);
}
void BannedHeroLayout::SetData(const Data& data, bool, bool, const std::string&) {
    if (data.Is<BaseItem>()) heroImg->sprite = HeroAsDressed(data.Get<BaseItem>().id);
}

void HeroPiecesLayout::Describe(Type<HeroPiecesLayout>& t) {
    t.Base<IItemView>();
    t.Field("itemTypeUI", &HeroPiecesLayout::itemTypeUI);
}
void HeroPiecesLayout::SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string&) {
    const std::optional<GiftItem> item = GiftOf(data);
    if (!item) return;
    // A negative id means pieces of no particular hero, which get the general icon. From 0 upwards
    // the id is that of a hero.
    const bool isOfAnybody = item->id < 0;
    itemTypeUI->SetData(isOfAnybody ? PathUtils::GetIcon(*item) : HeroAsDressed(item->id),
                        showQuantity ? StringUtils::NumberOfThings(item->quantity) : "", 0, {});
    ShowInfo(*this, canShowInfo ? &*item : nullptr, &itemTypeUI->Img());
}

void ChosenPiecesLayout::Describe(Type<ChosenPiecesLayout>& t) {
    t.Base<IItemView>();
    t.Field("_iconHero", &ChosenPiecesLayout::_iconHero);
    t.Field("_textQuantity", &ChosenPiecesLayout::_textQuantity);
}
void ChosenPiecesLayout::SetData(const Data& data, bool, bool, const std::string&) {
    if (!data.Is<HeroPieceItem>()) return;
    const auto pieces = data.Get<HeroPieceItem>();
    // Asks for the icon of the hero himself, not of the pieces, by using the Hero type with their
    // id.
    _iconHero->sprite = PathUtils::GetIcon(ItemType::Hero, pieces.id, 0, true);
    _textQuantity->SetText(StringUtils::NumberOfThings(pieces.quantity));
}

// ---- runes, words and times ----

void RuneLayout::Describe(Type<RuneLayout>& t) {
    t.Base<IItemView>();
    t.Field("runeItemUI", &RuneLayout::runeItemUI);
    t.Field("quantityLb", &RuneLayout::quantityLb);
}
void RuneLayout::SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string&) {
    const std::optional<GiftItem> rune = GiftOf(data);
    // Anything but a rune is logged and leaves the former one in view.
    if (!rune || rune->type != ItemType::Rune) return Log::Error("[Data] not implement: " + data.KindName());
    const RuneItem shown(*rune);
    runeItemUI->SetData(&shown);
    // Has to follow SetData of the rune's view, so that the picture chosen here is the one that
    // remains.
    runeItemUI->img->sprite = Sprite::Find(PathUtils::RuneIconNew(rune->star));  // the large one
    quantityLb->SetText(showQuantity ? StringUtils::NumberOfThings(rune->quantity) : "");
    ShowInfo(*this, canShowInfo ? &*rune : nullptr, runeItemUI->img.Get());
}

void CaptionLayout::Describe(Type<CaptionLayout>& t) {
    t.Base<IItemView>();
    t.Field("quantityLb", &CaptionLayout::quantityLb);
}
void CaptionLayout::SetData(const Data& data, bool, bool, const std::string&) {
    if (data.Is<std::string>()) quantityLb->SetText(data.Get<std::string>());
}

void TimeLayout::Describe(Type<TimeLayout>& t) {
    t.Base<IItemView>();
    t.Field("timeRemainUI", &TimeLayout::timeRemainUI);
}
void TimeLayout::SetData(const Data& data, bool, bool, const std::string&) {
    // A bare number has no wording of its own, so only the time is passed on.
    // ItemTypeTimeRemainData below also brings the sentence around the time and the text for its
    // end. Other kinds change nothing.
    if (data.Is<int64_t>())
        return timeRemainUI->SetTimeRemain(data.Get<int64_t>(), TimeRemainFormatType::HHMMSS);
    if (!data.Is<ItemTypeTimeRemainData>()) return;
    const auto time = data.Get<ItemTypeTimeRemainData>();
    timeRemainUI->SetTimeRemain(time.TimeRemain, time.TimeRemainFormat, time.DetailsWhenEndTime,
                                TimeRemainFormatType::HHMMSS);
}
