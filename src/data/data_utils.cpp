/*
 * Answers questions about prices, gifts, heroes and energy for the rest of the game, without
 * keeping any state of its own. What the player owns comes from PlayerView::Current() and the
 * table rows from BaseData, so the answers hold only for the moment of the call. A bundle is
 * judged gift by gift through IsStillWanted, with keys from GetKeySelected, and the energy item of
 * a mode joins GetEnergyItemType with GetEnergyPlay.
 */
#include "data/data_utils.h"

#include "data/names/loc_keys.h"
#include "data/records/heroes.h"
#include "data/records/maps.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/strings.h"

// Multiplies only the whole part and keeps the currency text, the marks and the fraction as they
// are: "$4.99" times 2 is "$8.99", and "$1,234.56" times 2 is "$2,468.56". A price without digits
// comes back unchanged.
std::string DataUtils::ChangeNumberInPriceLocal(std::string_view price, float multiplier) {
    const char* kDigits = "0123456789";
    const size_t begin = price.find_first_of(kDigits);
    if (begin == std::string_view::npos) {
        Log::Error("the price \"" + std::string(price) + "\" has no number");
        return std::string(price);
    }
    const size_t end = price.find_last_of(kDigits) + 1;
    std::string_view number = price.substr(begin, end - begin);
    // Three digits behind the last mark are a group, any other count is the fraction.
    size_t lastRun = number.find_last_not_of(kDigits);
    lastRun = lastRun == std::string_view::npos ? 0 : lastRun + 1;
    std::string_view whole = number, fraction;
    if (lastRun > 0 && number.size() - lastRun != 3) {
        // The whole part ends at the last digit before the mark, so a mark of several characters
        // goes to the fraction undivided.
        whole = number.substr(0, number.find_last_of(kDigits, lastRun - 1) + 1);
        fraction = number.substr(whole.size());
    }
    std::string digits;
    for (char c : whole)
        if (c >= '0' && c <= '9') digits += c;
    double value = 0;
    ParseNumber(digits, value);
    std::string changed = std::to_string(std::llrint(value * multiplier));  // halves to the even neighbour
    // The first mark inside the whole part is taken for grouping. Without one the result gets none
    // either: "999" times 2 is "1998".
    size_t group = std::min(whole.find_first_not_of(kDigits), whole.size());
    std::string_view mark = whole.substr(group);
    mark = mark.substr(0, std::min(mark.find_first_of(kDigits), mark.size()));
    // Goes from the right, so earlier places stay valid: 1234567 becomes 1234,567 and then
    // 1,234,567. Stopping at 3 keeps a mark from the front of 123456.
    if (!mark.empty())
        for (size_t at = changed.size(); at > 3;) changed.insert(at -= 3, mark);
    return std::string(price.substr(0, begin)) + changed + std::string(fraction) +
           std::string(price.substr(end));
}

// The product comes before the save key; with neither there is no key at all, not a bare "_0".
std::string DataUtils::GetKeySelected(const ShopItemData& shopData, int index) {
    const std::string& name = shopData.productID.empty() ? shopData.keySave : shopData.productID;
    return name.empty() ? "" : name + "_" + std::to_string(index);
}

// One gift that the player no longer needs is enough to refuse the whole bundle; a bundle without
// gifts is wanted.
bool DataUtils::IsBundleStillWanted(const ShopItemData& shopData, bool canCheckSelected) {
    std::vector<GiftItem> gifts = shopData.GetGiftsConfig();
    const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&shopData);
    // The configured gifts have to stay in front, since the place in the joined list is the index
    // in the key of a choice.
    AppendGifts(gifts, bundle ? bundle->GiftsToShow() : shopData.RollGifts());
    for (size_t i = 0; i < gifts.size(); ++i)
        if (!IsStillWanted(gifts[i], canCheckSelected, GetKeySelected(shopData, static_cast<int>(i))))
            return false;
    return true;
}

bool DataUtils::IsStillWanted(const BaseItem& item, bool canCheckSelected, std::string_view key) {
    const PlayerView& player = PlayerView::Current();
    if (item.type == ItemType::UnlockTowerPurple) return !player.HasPurpleTower(item.id);
    if (item.type == ItemType::Hero) return !player.HasHero(item.id);
    if (item.type == ItemType::HeroSelectedSpecial) return !player.HasAllHeroes();
    // A skin is told by its type alone; the id plays no part.
    if (IsTypeHeroSkin(item.type)) return !player.HasSkin(item.type);
    // The id is read as a SpecialItemType only for custom items. Such a choice is unwanted only
    // while `canCheckSelected` is set and nothing has been chosen under `key`.
    const bool isChoice = item.type == ItemType::CustomItem &&
                          ToText(static_cast<SpecialItemType>(item.id)).starts_with("Selected");
    return !canCheckSelected || !isChoice || player.HasChosen(key);
}

bool DataUtils::IsPlaceholder(std::string_view name) {
    const std::string lower = Lowercase(name);
    return lower == "none" || lower == "random";
}

// The order is id, quantity, type: "5,10,2" split at the comma is 10 of item 5 with type 2. Empty
// parts are dropped, so "5,,10,2" gives the same, and parts after the third are ignored.
std::optional<BaseItem> DataUtils::ParseSplitFromString(std::string_view itemString, char charSplit) {
    std::vector<std::string_view> parts = Split(itemString, charSplit);
    std::erase(parts, "");
    int id = 0, quantity = 0, type = 0;
    if (parts.size() < 3 || !ParseNumber(parts[0], id) || !ParseNumber(parts[1], quantity) ||
        !ParseNumber(parts[2], type))
        return std::nullopt;
    return BaseItem(id, quantity, static_cast<ItemType>(type));
}

int DataUtils::GetCombatPowerHero(int heroId) {
    const auto* hero = BaseData::Instance().GetTableRow<TableKind::Hero>(heroId);
    if (!hero) return 0;
    const HeroStatsLayer& total = hero->Total();
    const PlayerView& player = PlayerView::Current();
    const float attack =
        hero->GetTotalMaxAttack(player.GetHero(heroId).level, player.GetTowerUpgradeLevel(UpgradeType::Hero),
                                player.GetTowerUpgradeStarPurpleLevel(UpgradeType::Hero));
    // Without an attack time the attack part of the power is 0 instead of a division by zero.
    const float blows = total.attackTime == 0 ? 0 : 1 / total.attackTime;
    // An attack of 100 with attack time 0.5, critChance 0.5, critDamage 1 and no life steal adds
    // 100 * 2 * 1.5 * 3 = 900. The last term rewards a respawn time below the base one, 80 for
    // each unit saved.
    const float power =
        (1 + total.lifeSteal) * (attack * blows) * (total.critChance * total.critDamage + 1) * 3 +
        total.armor * 30 + total.resistance * 30 + total.health * 0.8f + total.moveSpeed * 40 +
        total.cooldownReductionPercent * 300 +
        (hero->GetReviveTimeByType(StatsLayer::Base) - total.respawnTime) * 80;
    return static_cast<int>(power);
}

DataUtils::SkillTexts DataUtils::GetSkillTexts(int heroId, int index) {
    // Hero 3 with index 1 gives "3_1", the ending of both the name key and the details key.
    const std::string place = std::to_string(heroId) + "_" + std::to_string(index);
    SkillTexts texts{LocalizeUtils::GetText(std::string(LocalizeKey::HERO_NAMESKILL) + place), "", ""};
    const auto* hero = BaseData::Instance().GetTableRow<TableKind::Hero>(heroId);
    const UnitSkillData* skill = hero ? hero->GetSkill(index) : nullptr;
    // The name is still answered when the hero or skill is not found; cooldown and info stay
    // empty.
    if (!skill) return texts;
    const auto& levels = PlayerView::Current().GetHero(heroId).skillLevels;
    // Levels are kept for indices 0 to 3; any other counts as level 0.
    const int level = index >= 0 && index < 4 ? levels[static_cast<size_t>(index)] : 0;

    hero->ShortenCooldowns(0);
    if (CooldownStats* cooldown = skill->GetCooldownStats())
        texts.cooldown =
            LocalizeUtils::GetFormattedText(LocalizeKey::SECONDS, {cooldown->GetCooldownForHeroRoom(level)});

    texts.info = LocalizeUtils::GetNamedText(
        std::string(LocalizeKey::HERO_DETAILSSKILL) + place,
        [&](std::string_view column) { return skill->GetDetails(column, level); });
    return texts;
}

// Only campaign modes and the topaz dungeon have costs by difficulty, in row 0 of their tables.
// Every other mode costs 1 whatever the difficulty; a missing row or a difficulty not named below
// costs 0.
int DataUtils::GetEnergyPlay(GameMode gameMode, DifficultyType type) {
    const EnergyRules* costs = nullptr;
    if (GameStatic::IsCampaignMode(gameMode))
        costs = BaseData::Instance().GetTableRow<TableKind::CONFIG_CAMPAIGN_ENERGY>(0);
    else if (gameMode == GameMode::DAILY_DUNGEON_TOPAZ)
        costs = BaseData::Instance().GetTableRow<TableKind::CONFIG_DAILY_DUNGEON_TOPAZ_ENERGY>(0);
    else
        return 1;
    if (!costs) return 0;
    return type == DifficultyType::NORMAL      ? costs->energyPlayNormal
           : type == DifficultyType::NIGHTMARE ? costs->energyPlayNightmare
           : type == DifficultyType::HELL      ? costs->energyPlayChallenge
                                               : 0;
}

ItemType DataUtils::GetEnergyItemType(GameMode mode) {
    switch (mode) {
        case GameMode::CAMPAIGN:
        case GameMode::CHALLENGE:
            return ItemType::CampaignEnergy;
        case GameMode::TOURNAMENT:
            return ItemType::TournamentEnergy;
        case GameMode::DAILY_DUNGEON_TOPAZ:
            return ItemType::DailyDungeonTopazEnergy;
        case GameMode::HALLOWEEN:
            return ItemType::HalloweenEnergy;
        case GameMode::CHRISTMAS:
            return ItemType::ChristmasEnergy;
        case GameMode::NEWYEAR:
            return ItemType::NewYearEnergy;
        default:
            return ItemType::None;
    }
}

std::optional<BaseItem> DataUtils::GetEnergyPlayItem(GameMode gameMode, DifficultyType type) {
    const ItemType energy = GetEnergyItemType(gameMode);
    // Tournament energy has a type but gets no item here, so callers must be ready for an empty
    // answer.
    if (energy == ItemType::None || energy == ItemType::TournamentEnergy) {
        Log::Error("[GamePlay] Not implement: " + ToText(gameMode));
        return std::nullopt;
    }
    return BaseItem(0, GetEnergyPlay(gameMode, type), energy);
}

// Counts on the numeric order of DifficultyType: the value 0 gives one set of stars, the value 2
// three sets.
int DataUtils::GetMaxStar(DifficultyType difficultyType) {
    return (static_cast<int>(difficultyType) + 1) * ConfigStatics::CAMPAIGN_MAX_NUMBER_STAR;
}
