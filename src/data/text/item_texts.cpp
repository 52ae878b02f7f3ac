/*
 * Builds the names, descriptions and reward sentences of gift items, as part of LocalizeUtils. The
 * item's type decides the way: a fixed key, a key numbered by type and id, or, for the looks of
 * heroes, the hero and look taken from the item or from its type. GetItemName adds the quantity to
 * what Name finds, GetItemDescription sends looks to SkinDescription, which reads the table of
 * hero skins, and GetDescription fills a sentence with values whose order depends on the type.
 */
#include "data/hero_type.h"
#include "data/names/loc_keys.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"

static std::string Text(std::string_view area, int type, int id) {
    return LocalizeUtils::GetText(std::string(area) + std::to_string(type) + "_" + std::to_string(id));
}

// The late towers have ids behind the five that get a fifth level.
static std::string UnlockedTower(std::string_view area, int id) {
    // Ids 5, 6 and 7 are all texts of tower 4, at parts 0, 3 and 4, so id 6 reads "4_3". Ids 0 to
    // 4 read their own part 5, and other ids give an empty string.
    constexpr int kDragonLevels[] = {0, 3, 4};
    if (id >= 0 && id < 5) return Text(area, id, 5);
    if (id >= 5 && id < 8) return Text(area, 4, kDragonLevels[id - 5]);
    return "";
}

// Several heroes have looks of one name.
static std::string NameOfLook(int hero, int look) {
    return Wording::Named(LocalizeUtils::GetHeroName(hero), LocalizeUtils::GetHeroSkinName(hero, look));
}

static std::string Name(const GiftItem& item) {
    const int id = item.id;
    auto text = [](std::string_view key) { return LocalizeUtils::GetText(key); };
    // Types with a way of their own return from the switch. The rest go on to the skin types,
    // whose hero and look are found from the type alone, or to a key made of type and id.
    switch (item.type) {
        case ItemType::Ruby:
            return text(LocalizeKey::GEM_NAME);
        case ItemType::Power:
            return LocalizeUtils::GetPowerUpName(id);
        case ItemType::Hero:
            return LocalizeUtils::GetHeroName(id);
        case ItemType::Topaz:
            return text(LocalizeKey::CRYSTAL_NAME);
        case ItemType::Rune:
            return LocalizeUtils::GetRuneName(id);
        case ItemType::RuneKey:
            return text(LocalizeKey::RUNE_OPEN_KEY);
        case ItemType::CustomItem:
            return LocalizeUtils::GetCustomItemName(id);
        case ItemType::Mileage:
            return text(LocalizeKey::MILEAGE_NAME);
        case ItemType::UnlockTowerPurple:
            return UnlockedTower(LocalizeKey::TOWER_NAME, id);
        case ItemType::CampaignEnergy:
            return text(LocalizeKey::CAMPAIGN_ENERGY_NAME);
        case ItemType::Stamina:
            return text(LocalizeKey::NAME_STAMINA);
        case ItemType::DailyDungeonTopazEnergy:
            return text(LocalizeKey::DAILY_DUNGEON_ENERGY);
        case ItemType::HalloweenEnergy:
            return text(LocalizeKey::HALLOWEEN_ENERGY);
        case ItemType::HalloweenCandy:
            return text(LocalizeKey::HALLOWEEN_CANDY);
        case ItemType::ChristmasEnergy:
            return text(LocalizeKey::christmas_energy);
        case ItemType::ChristmasCurrency:
            return text(LocalizeKey::christmas_snowflake);
        case ItemType::NewYearEnergy:
            return text(LocalizeKey::newyear_energy);
        case ItemType::NewYearCurrency:
            return text(LocalizeKey::newyear_envelope);
        case ItemType::ColosseumCurrency:
            return text(LocalizeKey::ITEM_COLOSSEUM_COIN);
        case ItemType::PieceHero:
            return text(LocalizeKey::KEY_NAME_ITEM_PIECE_HERO);
        case ItemType::SkinHero:
            // This type carries hero and look in the item, unlike the skin types handled after the
            // switch.
            return NameOfLook(id, item.idSkin);
        case ItemType::AutoTicket:
            return id > 0 ? text(std::string(LocalizeKey::SHOP_AUTO_SCROLL_NAME) + std::to_string(id))
                          : text(LocalizeKey::ITEM_AUTO_SCROLL);
        case ItemType::RookieMedal:
            return text(LocalizeKey::KEY_ROOKIE_RUSH_MEDAL);
        case ItemType::HeroLevel20:
            // The text gets one value in either case, so its place is filled even when no hero is
            // named.
            return LocalizeUtils::GetFormattedText(LocalizeKey::KEY_ITEM_NAME_190,
                                                   {id > 0 ? LocalizeUtils::GetHeroName(id) : ""});
        default:
            break;
    }
    if (!IsTypeHeroSkin(item.type)) return LocalizeUtils::GetText(LocalizeKey::GetItemNameKey(item.type, id));
    const int skin = GetSkinId(item.type, -1);
    // A negative look ends in an empty name, so no text key is built from it.
    return skin < 0 ? "" : NameOfLook(static_cast<int>(GetHeroType(item.type)), skin);
}

std::string LocalizeUtils::GetItemName(const GiftItem& item, bool isShowQuantity) {
    if (!isShowQuantity) return Name(item);
    switch (item.type) {
        case ItemType::CampaignEnergy:
        case ItemType::TournamentEnergy:
        case ItemType::DailyDungeonTopazEnergy:
            // The energy format is given just the quantity, so Name is not asked and these three
            // types read alike.
            return GetFormattedText(LocalizeKey::REWARD_ENERGY_FORMAT, {item.quantity});
        default:
            return Name(item) + " x" + std::to_string(item.quantity);
    }
}

// What a look gives its hero; one that gives nothing has his motto.
static std::string SkinDescription(int hero, int look) {
    std::string lines;
    // The whole table is walked, and each bonus of a matching row becomes a line. The break goes
    // before a line, so none is left at the end.
    for (const auto* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>())
        if (skin->heroId == hero && skin->skinId == look)
            for (const auto& [stat, value] : skin->Bonuses())
                lines +=
                    (lines.empty() ? "" : "\n") + Wording::Named(LocalizeUtils::GetStatName(stat),
                                                                 DescriptionUtils::GetBonusText(stat, value));
    // This also answers for a look that the table does not have.
    return lines.empty() ? LocalizeUtils::GetText(std::string(LocalizeKey::HERO_TAG) + std::to_string(hero))
                         : lines;
}

std::string LocalizeUtils::GetItemDescription(const GiftItem& item) {
    switch (item.type) {
        case ItemType::UnlockTowerPurple:
            return UnlockedTower(LocalizeKey::TOWER_DESCRIPTION, item.id);
        case ItemType::PieceHero:
            // A negative id means a piece of a random hero, so there is no name to fill in.
            return item.id < 0 ? GetText(LocalizeKey::KEY_DESCRIPTION_ITEM_PIECE_RANDOM)
                               : GetFormattedText(LocalizeKey::KEY_DESCRIPTION_ITEM_PIECE_NORMAL,
                                                  {GetHeroName(item.id)});
        case ItemType::SkinHero:
            return SkinDescription(item.id, item.idSkin);
        case ItemType::HeroLevel20:
            return GetText(LocalizeKey::KEY_ITEM_DESC_190);
        case ItemType::AutoTicket:
            // Tickets with a positive id share one text; the others fall through to a key of type
            // and id.
            if (item.id > 0) return GetText(LocalizeKey::SHOP_AUTO_SCROLL_DESC);
            [[fallthrough]];
        default:
            return IsTypeHeroSkin(item.type)
                       ? SkinDescription(static_cast<int>(GetHeroType(item.type)), GetSkinId(item.type, 0))
                       : Text(LocalizeKey::ITEM_DESCRIPTION_, static_cast<int>(item.type), item.id);
    }
}

std::string LocalizeUtils::GetDescription(const GiftItem& item, const std::vector<FormatValue>& further) {
    // These two make the key at the end. The second stays 0 except for custom items, which have a
    // sentence for each id.
    int type = static_cast<int>(item.type), sub = 0;
    const std::string name = item.type == ItemType::Hero                ? GetHeroName(item.id)
                             : item.type == ItemType::Rune              ? GetRuneName(item.id)
                             : item.type == ItemType::UnlockTowerPurple ? GetTowerName(item.id, 5)
                             : IsTypeHeroSkin(item.type)                ? Name(item)
                                                                        : "";
    // The order of the values is the order of the places in the text, so the two must be changed
    // together: for a rune {0} is the quantity, {1} the name and {2} the stars.
    std::vector<FormatValue> args;
    switch (item.type) {
        case ItemType::Ruby:
        case ItemType::Topaz:
        case ItemType::RuneKey:
        case ItemType::Mileage:
            args = {item.quantity};
            break;
        case ItemType::Hero:
        case ItemType::UnlockTowerPurple:
            args = {name};
            break;
        case ItemType::Rune:
            // Stars count from 0 in the item and from 1 on the screen: 4 is shown as 5.
            args = {item.quantity, name, item.star + 1};
            break;
        case ItemType::CustomItem: {
            sub = item.id;
            auto special = static_cast<SpecialItemType>(item.id);
            // Custom items that none of these tests match keep an empty list, so further values
            // start at {0} for them.
            if (special == SpecialItemType::RandomRune5Star || special == SpecialItemType::SelectedRune5Star)
                args = {item.quantity, 5};
            if (special == SpecialItemType::SelectedRune5StarLevel5) args = {item.quantity, 5, "+5"};
            if (special == SpecialItemType::SelectedRune5StarLevel10) args = {item.quantity, 5, "+10"};
            if (special == SpecialItemType::SelectedRune5StarLevel15) args = {item.quantity, 5, "+15"};
            break;
        }
        case ItemType::HeroSelectedSpecial:
        case ItemType::CampaignEnergy:
            break;
        default:
            if (IsTypeHeroSkin(item.type)) {
                type = static_cast<int>(ItemType::LuciusSkin);  // one sentence serves all skins
                args = {name};
            } else {
                // The method goes on after the message: the key is still looked up, with the
                // further values alone.
                Log::Error("[Localize] Not implement type: " + ToText(item.type));
            }
    }
    // Further values are numbered after the type's own: the first is {1} for Ruby and {3} for
    // Rune.
    args.insert(args.end(), further.begin(), further.end());
    return GetFormattedText(
        std::string(LocalizeKey::REWARD_DETAILS_) + std::to_string(type) + "_" + std::to_string(sub), args);
}

std::string LocalizeUtils::GetDescription(const std::vector<GiftItem>& gifts) {
    std::vector<std::string> lines;
    for (const GiftItem& gift : gifts) lines.push_back("- " + GetDescription(gift));
    return Join(lines, "\n");
}

std::string LocalizeUtils::GetButtonNameReceived(const SaleBundleItemData& data) {
    // One hero or look in the bundle is enough to call it owned rather than sold out.
    for (const GiftItem& gift : data.GiftsToShow())
        if (gift.type == ItemType::Hero || IsTypeHeroSkin(gift.type)) return GetText(LocalizeKey::OWNED);
    return GetText(LocalizeKey::SOLD_OUT);
}
