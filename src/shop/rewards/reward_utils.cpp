/*
 * Turns an item into changes of the player's records, and a price into the same with a negative
 * quantity. AddData first takes out runes and special items, then lets ChangeGame handle what acts
 * on the game itself. The rest travels as a Grant through Give, whose helpers change a record and
 * note in the Grant what is to be saved and reported. Only then does AddData ask for the saves and
 * log the grant. The remaining functions name items for that log, merge lists of gifts and put
 * rubies in place of things.
 */
#include "shop/rewards/reward_utils.h"

#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/lock_scene.h"
#include "data/names/analytics_names.h"
#include "data/names/pref_keys.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "engine/storage/preferences.h"
#include "framework/events/battle_events.h"
#include "framework/events/event_dispatcher.h"
#include "player/base_user.h"
#include "services/ri_roroviraz.h"
#include "shop/rewards/special_item.h"

namespace {

// What a grant has changed, and what is told of it.
struct Grant {
    // A copy, since AddSkin replaces the id with that of the skin for the log.
    BaseItem item;
    std::string branch;
    int quantity;  // that is told
    // What the player holds afterwards. It stays 0 where a helper has no such number, as with maps
    // and skins.
    double remaining = 0;
    bool isTold = true;
    // Points into the player's own records and owns nothing. A helper must list a record here, or
    // AddData does not ask for its save.
    std::vector<IData*> changed;
};

BaseUser& Player() { return BaseUser::Instance(); }

// The getter and setter come as member pointers, so one body serves every currency that is kept as
// an int. The balance is read again after the setter, so the log gets the stored value and not the
// sum.
void AddMoney(Grant& grant, int (Money::*get)() const, void (Money::*set)(int)) {
    Money& money = Player().MoneyData;
    (money.*set)((money.*get)() + grant.item.quantity);
    grant.remaining = (money.*get)();
    grant.changed = {&money};
}
// The same for currencies kept as a double; the type of the member pointers picks the overload. A
// property name, where there is one, also sends the new balance as a property of the player.
void AddMoney(Grant& grant, double (Money::*get)() const, void (Money::*set)(double),
              std::string_view property = {}) {
    Money& money = Player().MoneyData;
    (money.*set)((money.*get)() + grant.item.quantity);
    grant.remaining = (money.*get)();
    grant.changed = {&money};
    if (!property.empty()) RIRoroviraz::LogProperty(property, grant.remaining);
}
void AddEnergy(Grant& grant, EnergyType type) {
    EnergyUserData& energy = Player().EnergyUserData;
    energy.AddEnergy(type, grant.item.quantity);
    grant.remaining = energy.GetEnergy(type);
    grant.changed = {&energy};
}

void AddPower(Grant& grant) {
    PowerItem* power = Player().InfoData.GetItem(grant.item.id);
    if (!power) return Log::Error("[Reward] there is no power " + std::to_string(grant.item.id));
    power->quantity += grant.item.quantity;
    // Only a gain is announced as bought. A negative quantity lowers the number without this
    // event.
    if (grant.item.quantity > 0) EventManager::OnBuyItem(grant.item.id, grant.item.quantity);
    grant.remaining = power->quantity;
    grant.changed = {&Player().InfoData, &Player().QuestData};
}

// Sets the level and does not add to it, up to the limit of the game. The experience is then
// forced into the band of that level: for level 8 it lies between GetExpHeroUpLevel(7) and
// GetExpHeroUpLevel(8). The clamp needs those values to rise with the level.
void RaiseLevel(HeroItem& hero, int level) {
    hero.level = std::min(level, LockScene::Instance().LimitMaxLevelHero);
    hero.exp = std::clamp(hero.exp, StatsUtils::GetExpHeroUpLevel(hero.level - 1),
                          StatsUtils::GetExpHeroUpLevel(hero.level));
}

void AddHero(Grant& grant) {
    Info& info = Player().InfoData;
    HeroItem* hero = info.GetHeroItem(grant.item.id);
    if (!hero) {
        // With no record listed either, an unknown hero is neither saved nor logged as a grant.
        // Give still answers true, so AddData does not add the error about an unknown type.
        grant.isTold = false;
        return Log::Error("[Hero] Hero null: " + std::to_string(grant.item.id));
    }
    grant.changed = {&info};
    switch (grant.item.type) {
        case ItemType::UpLevelHero:
            // Puts the experience at the end of the present level before RaiseLevel clamps it.
            // From level 5 to 8 it starts as the value for 5 and is lifted to
            // GetExpHeroUpLevel(7), the least that level 8 allows.
            hero->exp = StatsUtils::GetExpHeroUpLevel(hero->level);
            // The quantity is the level to reach here, not a number of levels to add.
            RaiseLevel(*hero, grant.item.quantity);
            grant.isTold = false;
            break;
        case ItemType::HeroLevel20:
            // Whoever is further on already loses nothing.
            hero->SetUnlock(true);
            // RaiseLevel would set a hero of level 25 back to 20, hence the test.
            if (hero->level < 20) RaiseLevel(*hero, 20);
            // RaiseLevel may leave the experience anywhere within the band, so this lifts it to
            // the top of level 20. A hero with more keeps what he has.
            hero->exp = std::max(hero->exp, StatsUtils::GetExpHeroUpLevel(20));
            for (int i = 0; i < ConfigStatics::MAX_SKILL_HERO; ++i)
                if (Skill* skill = hero->GetSkill(i)) skill->level = ConfigStatics::HERO_MAX_LEVEL_SKILL;
            break;
        default:
            hero->SetUnlock(true);
            PostEvent(&Player(), EventID::HeroUnlock, hero->id);
            EventManager::OnBuyHero(hero->id, grant.item.quantity);
            RIRoroviraz::LogProperty(AnalyticsConstants::heroes_owned, info.GetNumberUnlockedHero());
            // A hero is owned or not, so the log gets 1 for both numbers whatever the item says.
            // OnBuyHero above still receives the quantity of the item.
            grant.quantity = 1;
            grant.remaining = 1;
            grant.changed.push_back(&Player().QuestData);
    }
}

// The row knows both the skin and, through its type, the hero it belongs to. A skin of hero 3 is
// logged under the branch skin_hero_3 with the id of the skin.
void AddSkin(Grant& grant, const UnlockHeroSkinItemData& row) {
    const int hero = static_cast<int>(GetHeroType(row.itemSkinType));
    Player().Accessories.AddHeroSkin(hero, row.skinId);
    grant.item.id = row.skinId;
    grant.branch = "skin_hero_" + std::to_string(hero);
    grant.changed = {&Player().Accessories};
}
void AddSkins(Grant& grant) {
    const bool isAll = grant.item.type == ItemType::UnlockAllSkinHero;
    for (const auto* row : BaseData::Instance().GetAllLocalData<LocalDataType::UNLOCK_HERO_SKIN>()) {
        // A single skin is found by its item type, and the first row that fits ends the loop. For
        // UnlockAllSkinHero every row is taken.
        if (!isAll && row->itemSkinType != grant.item.type) continue;
        AddSkin(grant, *row);
        if (!isAll) break;
    }
}

// Stars for one map, or for all up to it.
void UnlockMaps(Grant& grant) {
    Info& info = Player().InfoData;
    const int last = grant.item.id;
    // Maps count from 0, so an id equal to their number is already out of range; then nothing is
    // changed, saved or logged.
    grant.isTold = last < static_cast<int>(info.Maps.size());
    if (!grant.isTold) return;
    const int most = 3 * BaseData::Instance().configMap.MaxNumberStarNormal;
    // UnlockMap with id 4 touches map 4 alone, UnlockMapTo with id 4 the maps 0 to 4. The quantity
    // is the number of stars to set, not to add, and is held between 0 and the most a map can
    // have.
    for (int id = grant.item.type == ItemType::UnlockMap ? last : 0; id <= last; ++id)
        if (MapItem* map = info.GetMap(id)) map->star = std::clamp(grant.item.quantity, 0, most);
    Player().MoneyData.UpdateStar();
    Player().UserInfoData.IgnoreTracking = true;
    grant.changed = {&info};
}

// What works on the game itself; gift codes of the makers hold such things. False for other items.
bool ChangeGame(const BaseItem& item) {
    BaseUser& user = Player();
    switch (item.type) {
        // An empty item counts as handled, so it passes without the error for unknown types.
        case ItemType::None:
            return true;
        case ItemType::UnlockEncylopedia:
            user.GuideData.UnlockAllEnemy();
            user.GuideData.UnlockAllTower();
            // AddData returns right after ChangeGame has answered true and never gets to its own
            // saving, so the save is asked for here, whatever isSaveData says.
            user.GuideData.AddStackSaveData();
            user.UserInfoData.IgnoreTracking = true;
            return true;
        case ItemType::ClearData:
            user.UserInfoData.IgnoreTracking = true;
            user.ClearStored();
            return true;
        case ItemType::UnlockLogInit:
            // Keeps the number in the preferences and then goes on to do all that UnlockLog does.
            Preferences::Instance().SetInt(PlayerPrefsConstants::UNLOCK_LOG_INIT, item.quantity);
            [[fallthrough]];
        case ItemType::UnlockLog:
            LockScene::Instance().ShowFPS = true;
            LockScene::Instance().SetLog(true);
            Log::IsTest = true;
            // Set before Init is called, which is meant to find the player already marked.
            user.UserInfoData.IgnoreTracking = true;
            RIRoroviraz::Init();  // which stays away from this player now
            return true;
        case ItemType::SetTimeInDaySeconds:
            LockScene::Instance().SetTimeOfDay(item.quantity);
            Preferences::Instance().SetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS, item.quantity);
            return true;
        case ItemType::ResetPromoteLevelAllHero:
            for (HeroItem& hero : user.InfoData.Heroes) hero.levelPromote = 0;
            user.InfoData.AddStackSaveData();
            return true;
        default:
            return false;
    }
}

// False for what the game cannot give.
bool Give(Grant& grant) {
    // A new kind of item needs a case here or in ChangeGame; without one AddData logs an error and
    // gives nothing.
    switch (grant.item.type) {
        case ItemType::Ruby:
            AddMoney(grant, &Money::Ruby, &Money::SetRuby, AnalyticsConstants::remaining_ruby);
            return true;
        case ItemType::Topaz:
            AddMoney(grant, &Money::Topaz, &Money::SetTopaz, AnalyticsConstants::remaining_topaz);
            return true;
        case ItemType::RuneKey:
            AddMoney(grant, &Money::RuneKey, &Money::SetRuneKeyNumber);
            return true;
        case ItemType::Mileage:
            AddMoney(grant, &Money::Mileage, &Money::SetMileage);
            return true;
        case ItemType::ColosseumCurrency:
            AddMoney(grant, &Money::ColosseumCoin, &Money::SetColosseumCoin);
            return true;
        case ItemType::AutoTicket:
            AddMoney(grant, &Money::AutoTicket, &Money::SetAutoTicket);
            return true;
        case ItemType::RookieMedal:
            AddMoney(grant, &Money::RookieMedal, &Money::SetRookieMedal);
            return true;
        case ItemType::ZirozoCoin:
            AddMoney(grant, &Money::ZirozoCoin, &Money::SetZirozoCoin);
            return true;
        case ItemType::BronzeHammer:
            AddMoney(grant, &Money::BronzeHammer, &Money::SetBronzeHammer);
            return true;
        case ItemType::SilverHammer:
            AddMoney(grant, &Money::SilverHammer, &Money::SetSilverHammer);
            return true;
        case ItemType::GoldHammer:
            AddMoney(grant, &Money::GoldHammer, &Money::SetGoldHammer);
            return true;
        // Two item types fill the same store of energy.
        case ItemType::CampaignEnergy:
        case ItemType::Stamina:
            AddEnergy(grant, EnergyType::CAMPAIGN);
            return true;
        case ItemType::DailyDungeonTopazEnergy:
            AddEnergy(grant, EnergyType::DAILY_DUNGEON_TOPAZ);
            return true;
        case ItemType::HalloweenEnergy:
            AddEnergy(grant, EnergyType::HALLOWEEN);
            return true;
        case ItemType::ChristmasEnergy:
            AddEnergy(grant, EnergyType::CHRISTMAS);
            return true;
        case ItemType::NewYearEnergy:
            AddEnergy(grant, EnergyType::NEWYEAR);
            return true;
        case ItemType::Power:
            AddPower(grant);
            return true;
        case ItemType::UpLevelHero:
        case ItemType::Hero:
        case ItemType::HeroLevel20:
            AddHero(grant);
            return true;
        case ItemType::UnlockMap:
        case ItemType::UnlockMapTo:
            UnlockMaps(grant);
            return true;
        case ItemType::RuneClearAll:
            Player().Accessories.Runes.ClearAllRune();
            Player().UserInfoData.IgnoreTracking = true;
            grant.isTold = false;
            grant.changed = {&Player().Accessories, &Player().UserInfoData};
            return true;
        default:
            // Skins have many item types, so they are recognised by a test and not by a case for
            // each.
            if (!IsTypeHeroSkin(grant.item.type)) return false;
            AddSkins(grant);
            return true;
    }
}

}  // namespace

void RewardUtils::AddData(const RuneItem& data, std::string_view source, const std::string& sourceId,
                          bool isPurchase) {
    Accessory& record = Player().Accessories;
    for (int i = 0; i < data.quantity; ++i) {
        // Each rune is stored singly, with quantity 1 and the star and level asked for. The random
        // kind is drawn inside the loop, so a grant of three random runes can bring three
        // different kinds.
        RuneItem rune(data.id, 1, data.star, data.level);
        if (rune.id == static_cast<int>(RuneType::Random))
            rune.id = static_cast<int>(RandomUtils::GetRandomRuneType());
        record.Runes.AddRune(rune);
    }
    record.AddStackSaveData();
    // Logged once for the whole grant and under the id that was asked for, so random runes are
    // counted as random and not as what was drawn.
    RIRoroviraz::LogResource(GetAnalyticsCategory(data.type), GetCategoryBranch(data.type), data.id,
                             data.quantity, record.Runes.GetNumberRunes(), std::string(source), sourceId,
                             isPurchase);
}

void RewardUtils::AddData(const BaseItem& data, bool isSaveData, std::string_view source,
                          const std::string& sourceId, bool isPurchase) {
    // A plain item has no star or level, so its runes start with 0 for both.
    if (data.type == ItemType::Rune)
        return AddData(RuneItem(data.id, data.quantity, 0, 0), source, sourceId, isPurchase);
    if (data.type == ItemType::CustomItem) {
        const SpecialItem gifts = SpecialItem::GetGifts(static_cast<SpecialItemType>(data.id), data.quantity);
        // Runes go out separately because their own overload keeps star and level, which the way
        // through BaseItem would set to 0. The other gifts come back through AddData one by one,
        // so each is handled by its own type.
        for (const RuneItem& rune : gifts.runes) AddData(rune, source, sourceId, isPurchase);
        return AddData(gifts.items, isSaveData, source, sourceId, isPurchase);
    }
    // Has to come before Give, which does not know these types and would have them reported as
    // errors.
    if (ChangeGame(data)) return;
    Grant grant{data, GetCategoryBranch(data.type), data.quantity};
    if (!Give(grant)) return Log::Error("[Reward] type not implement: " + ToText(data.type));
    if (isSaveData)
        for (IData* record : grant.changed) record->AddStackSaveData();
    // Id, branch and quantity are taken from the grant, since the helpers may have changed them;
    // the category still follows the type that was asked for.
    if (grant.isTold)
        RIRoroviraz::LogResource(GetAnalyticsCategory(data.type), grant.branch, grant.item.id, grant.quantity,
                                 grant.remaining, std::string(source), sourceId, isPurchase);
}

void RewardUtils::AddData(const std::vector<BaseItem>& data, bool isSaveData, std::string_view source,
                          const std::string& sourceId, bool isPurchase) {
    for (const BaseItem& item : data) AddData(item, isSaveData, source, sourceId, isPurchase);
}

void RewardUtils::AddSpentData(const BaseItem& item, bool isSaveData, std::string_view source,
                               const std::string& sourceId, bool isPurchase) {
    // A price of 300 rubies becomes a grant of -300: a balance of 1000 goes to 700, and the log
    // shows -300 with 700 remaining.
    AddData(BaseItem(item.id, -item.quantity, item.type), isSaveData, source, sourceId, isPurchase);
}

std::string RewardUtils::GetAnalyticsCategory(ItemType type) {
    namespace Names = AnalyticsConstants;
    auto name = [type]() -> std::string_view {
        switch (type) {
            case ItemType::Ruby:
            case ItemType::CrystalMineLevel:
            case ItemType::Topaz:
            case ItemType::TournamentElo:
            case ItemType::TournamentEnergy:
            case ItemType::RuneKey:
            case ItemType::Vip:
            case ItemType::Mileage:
            case ItemType::DailyDungeonTopazEnergy:
                return Names::currency;
            case ItemType::Power:
            case ItemType::UpLevelHero:
            case ItemType::Enemy:
            case ItemType::Tower:
            case ItemType::StarNormal:
            case ItemType::StarNightmare:
            case ItemType::StarHell:
                return Names::power;
            case ItemType::Hero:
                return Names::character;
            case ItemType::Quest:
                return Names::quest;
            case ItemType::Rune:
                return Names::equipment;
            case ItemType::RewardVideo:
                return Names::ads;
            case ItemType::UnlockTowerPurple:
                return Names::BUTTON_NAME_UNLOCK_TOWER_PURPLE;
            default:
                // A type that is not listed above and is not a skin is counted under none.
                return IsTypeHeroSkin(type) ? Names::skin : Names::none;
        }
    };
    return std::string(name());
}

static std::string Lower(std::string text) {
    // tolower is undefined for negative values, which a plain char can have; hence the step
    // through unsigned char.
    for (char& letter : text) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return text;
}
std::string RewardUtils::GetCategoryBranch(ItemType type) { return Lower(ToText(type)); }

std::vector<BaseItem> RewardUtils::CompactGift(const std::vector<BaseItem>& gifts) {
    std::vector<BaseItem> merged;
    for (const BaseItem& gift : gifts) {
        // Ruby 100, Power 2 and Ruby 50 give Ruby 150 and Power 2. A rune never matches, so it is
        // always appended. The search runs anew for each gift, because push_back may invalidate an
        // iterator kept from before.
        auto same = std::find_if(merged.begin(), merged.end(), [&](const BaseItem& item) {
            return gift.type != ItemType::Rune && item.CheckSame(gift);
        });
        if (same == merged.end())
            merged.push_back(gift);
        else
            same->quantity += gift.quantity;
    }
    return merged;
}

static bool IsSpecial(const BaseItem& item, std::string_view word) {
    // The type is tested first, because only for a CustomItem does the id stand for a
    // SpecialItemType. The answer rests on the text of that value, so renaming one can change
    // which rewards count as selected or random.
    return item.type == ItemType::CustomItem &&
           ToText(static_cast<SpecialItemType>(item.id)).find(word) != std::string::npos;
}
bool RewardUtils::IsCustomSelected(const BaseItem& item) { return IsSpecial(item, "Selected"); }
bool RewardUtils::IsRandomItem(const BaseItem& item) { return IsSpecial(item, "Random"); }

BaseItem RewardUtils::GetConvertRewardToRuby(const BaseItem& item) {
    // Every hero is worth the same, whatever his id.
    if (item.type == ItemType::Hero) return {0, 3000, ItemType::Ruby};
    if (item.type == ItemType::UnlockTowerPurple) {
        // Indexed by the id of the tower, so the order matters, and the 8 in the test below must
        // match the number of entries. Id 5 gives 300 rubies, while id 8 or -1 gives a default
        // item.
        constexpr int kRubies[] = {1500, 1500, 1500, 1500, 1500, 300, 1200, 1200};
        return item.id >= 0 && item.id < 8 ? BaseItem(0, kRubies[item.id], ItemType::Ruby) : BaseItem();
    }
    Log::Error("Not implement type: " + ToText(item.type));
    return {};
}
