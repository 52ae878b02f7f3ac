// Gifts that the player chooses: what he is offered, and how his answer settles a list.
#include "data/data_utils.h"
#include "data/event_settings.h"
#include "data/records/special_item.h"
#include "framework/popups/popups.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "rewards/select_item.h"

// None for what he is not asked about.
static std::optional<TypeSelectItem> KindOfChoice(const BaseItem& item) {
    // The id is a SpecialItemType only for custom items, so the type has to be checked before the
    // cast below.
    if (item.type != ItemType::CustomItem) return std::nullopt;
    const auto type = static_cast<SpecialItemType>(item.id);
    if (type == SpecialItemType::SelectedHero) return TypeSelectItem::Hero;
    if (type == SpecialItemType::SelectedSkin) return TypeSelectItem::Skin;
    // Matched by the start of its text, so each type named this way counts as a rune;
    // OfferOfChoice reads the star and level from the type itself.
    if (ToText(type).starts_with("SelectedRune")) return TypeSelectItem::Rune;
    return std::nullopt;
}

// No hero or look that he has, or has chosen for another place of the same product.
static std::vector<GiftItem> OfferOfChoice(TypeSelectItem kind, SpecialItemType type,
                                           const std::string& key) {
    const BaseUser& user = BaseUser::Instance();
    const auto& allowed = Settings<EventSettings>();
    std::vector<GiftItem> offer;
    if (kind == TypeSelectItem::Rune) {
        // Offers one rune for each id from 0 to MaxNumberRune - 1. It returns before the filter
        // below, so a rune chosen elsewhere in the product can be chosen again.
        for (int id = 0; id < BaseData::Instance().configData.MaxNumberRune; ++id)
            offer.emplace_back(id, 1, ItemType::Rune, SpecialItem::GetStarRune(type),
                               SpecialItem::GetLevelRune(type));
        return offer;
    }
    auto isIn = [](const auto& list, auto one) { return std::count(list.begin(), list.end(), one) > 0; };
    if (kind == TypeSelectItem::Hero) {
        for (int id : user.ProgressData.GetLockedHeroes())
            if (isIn(allowed.heroesSelected, static_cast<HeroType>(id)))
                offer.emplace_back(id, 1, ItemType::Hero);
    } else {
        for (const GiftItem& skin : user.ProgressData.GetLockedSkins())
            if (isIn(allowed.skinsSelected, skin.type)) offer.push_back(skin);
    }
    // Removes what was already picked under this product, so two hero places in one product cannot
    // both give the same hero.
    for (const GiftItem& taken : user.ShopData.GetAllItemSelectedByProduct(key))
        std::erase_if(offer, [&](const GiftItem& one) { return one.CheckSame(taken); });
    return offer;
}

// Plain gifts are expanded at once, a choice already made under the key is taken as it stands, and
// an open one is asked in a popup. Without a key or loaded user data an open choice is left out.
// The whole list shares one key, so a list should hold no more than one choice.
std::vector<GiftItem> RewardUtils::ResolveChoices(const std::vector<GiftItem>& gifts, GiftsCallback callback,
                                                  const std::string& key) {
    // Shared, because the answer may come after this function has returned, and hear must still
    // find the gifts settled so far.
    const auto all = std::make_shared<std::vector<GiftItem>>();
    auto hear = [all, callback, key](const std::vector<GiftItem>& chosen) {
        if (!callback) return;
        // No choice made: the caller hears false, with only the gifts that needed no answer.
        if (chosen.empty()) return callback(false, *all);
        all->push_back(chosen[0]);
        // Recorded before the callback runs, so that the callback already finds the choice in the
        // shop data.
        if (BaseUser::Instance().IsDataLoaded())
            BaseUser::Instance().ShopData.SetItemSelected(key, chosen[0]);
        callback(true, *all);
    };
    bool isAsked = false;
    for (const GiftItem& entry : gifts) {
        const std::optional<TypeSelectItem> kind = KindOfChoice(entry);
        if (!kind) {
            AppendGifts(*all, ExpandGift(entry));
        } else if (const auto pick = PlayerView::Current().GetItemSelected(key)) {
            all->push_back(*pick);
        } else if (!key.empty() && BaseUser::Instance().IsDataLoaded()) {
            SelectItemData question;
            question.DataSelect = OfferOfChoice(*kind, static_cast<SpecialItemType>(entry.id), key);
            question.OnSelected = {nullptr, "chosen", hear};
            question.TypeSelectItem = *kind;
            Popups::ShowSelectItemPopup(question);
            isAsked = true;
        }
    }
    // With a question open, the callback is left to hear; calling it here as well would report the
    // list before the answer is in it.
    if (!isAsked) callback(true, *all);
    // A copy of what is settled by now. A later answer reaches the callback, not this list.
    return *all;
}

std::vector<GiftItem> RewardUtils::ResolvedGifts(const ShopItemData& data) {
    std::vector<GiftItem> all;
    int place = 0;
    // Each gift is resolved alone, under the key of its own place. Plain gifts count as places
    // too: in a hero choice, gold and a skin choice, the skin has place 2. Reordering the gifts of
    // a product therefore changes their keys.
    for (const GiftItem& gift : data.gifts)
        AppendGifts(all, ResolveChoices({gift}, {}, DataUtils::GetKeySelected(data, place++)));
    return all;
}
