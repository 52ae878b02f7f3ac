// What heroes, their looks, runes and god powers do when they are given.
#include "data/build_settings.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/analytics_names.h"
#include "data/records/gift_tables.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "data/records/special_item.h"
#include "data/text/text_value.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/grant.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

// Registered so that an empty gift passes quietly instead of being logged as a type without a row.
static void GiveNothing(Grant&) {}
GRANT(GiveNothing, ItemType::None);

// The contents go back through GiveInstead, so each one finds its own row and keeps this grant's
// source and save setting.
static void GiveCustomItem(Grant& grant) { grant.GiveInstead(ExpandGift(grant.item)); }
GRANT(GiveCustomItem, ItemType::CustomItem, ItemType::GiftRandom);

// Changes nothing in the player's record; the request is only logged, with 0 as the remaining
// amount.
static void GiveTournamentEnergy(Grant& grant) {
    Log::Error("[Reward] tournament energy is granted by the cloud database");
    grant.LogToAnalytics(0);
}
GRANT(GiveTournamentEnergy, ItemType::TournamentEnergy);

static void GiveNewDay(Grant& grant) {
    // Refreshed before the event, so that whoever listens to OnDayBegan finds the new day in
    // place.
    BaseUser::Instance().Daily.RefreshNewDay();
    grant.Save(BaseUser::Instance().Daily);
    EventManager::OnDayBegan();
}
GRANT(GiveNewDay, ItemType::ResetNewDay);

static void GiveBackupsAnew(Grant& grant) {
    BaseUser::Instance().Daily.BackupRestore.InitData();
    // Saved whatever the giver asked for, unlike records that go through grant.Save.
    BaseUser::Instance().Daily.QueueSave();
    grant.item.quantity = 0;  // there is no more in his game than before
}
GRANT(GiveBackupsAnew, ItemType::ResetBackupRestore);

static void GivePower(Grant& grant) {
    BaseUser& user = BaseUser::Instance();
    PowerItem* power = user.ProgressData.GetPower(grant.item.id);
    if (!power) return Log::Error("[Reward] there is no power " + std::to_string(grant.item.id));
    // A negative quantity takes powers away on the same path, but only a gain raises the event
    // below.
    const int remaining = power->quantity += grant.item.quantity;
    if (grant.item.quantity > 0) EventManager::OnPowerReceived(grant.item.id, grant.item.quantity);
    grant.Save(user.ProgressData);
    grant.Save(user.Achievements);
    grant.LogToAnalytics(remaining);
}
GRANT(GivePower, ItemType::Power);

// ---- runes ----

// Those of any kind get one each.
static void GiveRunes(Grant& grant) {
    Accessory& record = BaseUser::Instance().Accessories;
    for (int i = 0; i < grant.item.quantity; ++i) {
        RuneItem rune(grant.item);
        rune.quantity = 1;
        if (rune.id == static_cast<int>(RuneType::Random))
            rune.id = static_cast<int>(RandomUtils::GetRandomRuneType());
        record.Runes.AddRune(rune);
    }
    record.QueueSave();
    grant.SetPlayerChanged();
    grant.LogToAnalytics(record.Runes.GetNumberRunes());
}
GRANT(GiveRunes, ItemType::Rune);

// ---- the gods' chests ----

static void OpenChests(Grant& grant) {
    // One entry for each chest. A negative quantity is raised to 0 before the cast, as it would
    // otherwise turn into an enormous size.
    const std::vector<GiftItem> chests(static_cast<size_t>(std::max(grant.item.quantity, 0)), grant.item);
    // Set before GiveInstead, whose copies take it over: the contents are not logged as purchases,
    // even if the chest was one.
    grant.isPurchase = false;
    grant.GiveInstead(RewardUtils::ContentsOfChests(chests));
}
GRANT(OpenChests, ItemType::BronzeChest, ItemType::SilverChest, ItemType::GoldChest);

// ---- heroes ----

// Those of any hero are shared out.
static void GivePieces(Grant& grant) {
    std::vector<GiftItem> coins;
    for (const GiftItem& share : ExpandGift(grant.item)) {
        // Only gains are exchanged; pieces taken away stay pieces, as they would otherwise become
        // a negative sum of coins.
        const GiftItem received = share.quantity > 0 ? AsReceived(share) : share;
        if (received.type == ItemType::PieceHero)
            BaseUser::Instance().ColosseumUserData.AddHeroPieces(share.id, share.quantity);
        else
            coins.push_back(received);
    }
    grant.LogToAnalytics(0);
    // The coins are given as gifts in their own right, so their type's own row adds and logs them.
    if (!coins.empty()) grant.GiveInstead(RewardUtils::CompactGift(coins));
}
GRANT(GivePieces, ItemType::PieceHero);

// The hero whom the grant is about to change.
static HeroItem* HeroToChange(Grant& grant) {
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    HeroItem* hero = info.GetHeroItem(grant.item.id);
    if (!hero) {
        Log::Error("[Hero] Hero null: " + std::to_string(grant.item.id));
        return nullptr;
    }
    grant.Save(info);
    grant.SetPlayerChanged();
    return hero;
}

// Caps the level, then moves the experience into that level's span: for level 5 it ends between
// the thresholds of levels 4 and 5. The clamp relies on thresholds that do not fall from one level
// to the next.
static void RaiseLevel(HeroItem& hero, int level) {
    hero.level = std::min(level, BuildSettings::Instance().LimitMaxLevelHero);
    hero.exp = std::clamp(hero.exp, StatsUtils::GetExpHeroUpLevel(hero.level - 1),
                          StatsUtils::GetExpHeroUpLevel(hero.level));
}

// A negative id marks an empty slot. The first one is filled and saved; a full team stays as it is
// and is not saved.
static void JoinTeam(GameMode mode, int heroId) {
    Setting& setting = BaseUser::Instance().SettingData;
    for (SlotType slot : {SlotType::SLOT0, SlotType::SLOT1, SlotType::SLOT2}) {
        if (setting.GetSlotHeroId(mode, slot) >= 0) continue;
        setting.SetSlotHeroId(mode, slot, heroId);
        return setting.QueueSave();
    }
}

// An arena team with no heroes is left alone. Otherwise the first place that is absent or negative
// is taken: with 0 and 1 filled and 2 absent, the hero goes to 2. Saving is left to the caller.
static void JoinArena(ModeLineup& team, int heroId) {
    constexpr int kPlaces = 6;
    if (team.HeroesInTeam().empty()) return;
    for (int place = 0; place < kPlaces; ++place) {
        const int* hero = team.HeroesBySlot.Find(place);
        if (hero && *hero >= 0) continue;
        team.HeroesBySlot[place] = heroId;
        return;
    }
}

// A new one takes an empty place of each team, so that the player meets him in the next battle, whatever it
// is. Where no team has fought yet, that of the campaign comes, or he puts one together.
static void Unlock(HeroItem& hero) {
    // A hero given again stops here, so he is not put into the teams a second time.
    if (hero.IsUnlocked()) return;
    hero.SetUnlock(true);
    BaseUser& user = BaseUser::Instance();
    JoinTeam(GameMode::CAMPAIGN, hero.id);
    // The new hero is unlocked by now, so he is excluded by id; his own presence must not pass for
    // a team that the player has put together.
    const auto isOldHero = [&](int id) { return id != hero.id && user.ProgressData.HasHero(id); };
    for (GameMode mode : {GameMode::DAILY_DUNGEON_TOPAZ, GameMode::TOURNAMENT, GameMode::HALLOWEEN,
                          GameMode::CHRISTMAS, GameMode::NEWYEAR})
        if (std::ranges::any_of(user.SettingData.GetAllSlotHeroId(mode), isOldHero)) JoinTeam(mode, hero.id);
    JoinArena(user.ColosseumUserData, hero.id);
    JoinArena(user.TrialOfGodsUserData, hero.id);
    user.ColosseumUserData.QueueSave();
    user.TrialOfGodsUserData.QueueSave();
}

static void GiveHero(Grant& grant) {
    HeroItem* hero = HeroToChange(grant);
    if (!hero) return;
    BaseUser& user = BaseUser::Instance();
    Unlock(*hero);
    // Called before the quantity is overwritten below, so listeners get the amount that was really
    // granted.
    EventManager::HeroUnlocked(*hero, grant.item.id, grant.item.quantity);
    GameAnalytics::LogProperty(AnalyticsConstants::heroes_owned, user.ProgressData.GetNumberUnlockedHero());
    grant.Save(user.Achievements);
    // However many were granted, analytics and the gain count in GiveInstead see one hero.
    grant.item.quantity = 1;
    grant.LogToAnalytics(1);
}
GRANT(GiveHero, ItemType::Hero);

// The quantity is the level to reach, not a number of levels to add. From level 3 to 7 the
// experience starts at the threshold of 3 and RaiseLevel lifts it to that of 6, the beginning of
// level 7.
static void GiveHeroLevel(Grant& grant) {
    HeroItem* hero = HeroToChange(grant);
    if (!hero) return;
    hero->exp = StatsUtils::GetExpHeroUpLevel(hero->level);
    RaiseLevel(*hero, grant.item.quantity);
    GameAnalytics::HeroLevelUp(hero->level, ToText(static_cast<HeroType>(hero->id)));
}
GRANT(GiveHeroLevel, ItemType::UpLevelHero);

// Whoever is further on already loses nothing.
static constexpr int kVeteranLevel = 20;
TEXT_VALUE(veteran_level, kVeteranLevel);
static void GiveHeroLevel20(Grant& grant) {
    HeroItem* hero = HeroToChange(grant);
    if (!hero) return;
    Unlock(*hero);
    if (hero->level < kVeteranLevel) RaiseLevel(*hero, kVeteranLevel);
    // RaiseLevel may leave the experience at the threshold of level 19, so it is lifted to that of
    // 20 here; a higher value is kept.
    hero->exp = std::max(hero->exp, StatsUtils::GetExpHeroUpLevel(kVeteranLevel));
    for (int i = 0; i < ConfigStatics::MAX_SKILL_HERO; ++i)
        if (Skill* skill = hero->GetSkill(i)) skill->level = ConfigStatics::HERO_MAX_LEVEL_SKILL;
}
GRANT(GiveHeroLevel20, ItemType::HeroLevel20);

// One look, or all of them: those are counted as the last one.
static void GiveSkins(Grant& grant) {
    Accessory& record = BaseUser::Instance().Accessories;
    const bool isAll = grant.item.type == ItemType::UnlockAllSkinHero;
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>()) {
        if (!isAll && row->itemSkinType != grant.item.type) continue;
        const int hero = static_cast<int>(GetHeroType(row->itemSkinType));
        record.AddHeroSkin(hero, row->skinId);
        grant.item.id = row->skinId;
        grant.branch = "skin_hero_" + std::to_string(hero);
        grant.Save(record);
        grant.SetPlayerChanged();
        if (!isAll) break;
    }
    grant.LogToAnalytics(0);
}
// LuciusSkin stands for the other looks too: Grant::Find falls back to its row for a hero skin
// type without one.
GRANT(GiveSkins, ItemType::LuciusSkin, ItemType::UnlockAllSkinHero);
