/*
 * Turns game events and the player's records into the counts of quests. For each kind, Subscribe
 * picks the events that fit targetType, CatchUp counts what the records already hold, and Text
 * words the goal. Some events add to the count, while others set it from a total, so that hearing
 * them twice does no harm. The subjects narrow a quest down, for example to a level, a star or a
 * chest, and several branches check that there is one before they use it.
 */
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "cloud/player_cloud.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "quests/quest_kinds.h"

constexpr int kSixStars = 5;  // a rune's stars count from 0

static const ProgressRecord& PlayerProgress() { return BaseUser::Instance().ProgressData; }
static const Money& PlayerMoney() { return BaseUser::Instance().MoneyData; }
static const RuneData& Runes() { return BaseUser::Instance().Accessories.Runes; }

// ---- buying and spending ----

void BuyQuest::Subscribe() {
    // One event counts as one, whatever numbers it carries.
    auto count = [this](int, int) { Add(1); };
    if (targetType == TARGET_TYPE::ITEM) Listen(EventManager::PowerReceived, count);
    if (targetType == TARGET_TYPE::HERO) Listen(EventManager::HeroReceived, count);
}

// Everybody begins with the first hero.
void BuyQuest::CatchUp() {
    // HasHero(0) takes the first hero off again: 4 unlocked heroes with him among them give 3.
    if (targetType == TARGET_TYPE::HERO && IsOpen())
        SetCurrentCount(PlayerProgress().GetNumberUnlockedHero() - PlayerProgress().HasHero(0));
}

std::string BuyQuest::Text() const {
    return CountedFor({{TARGET_TYPE::ITEM, LocalizeKey::QUEST_BUY_POWER_ITEM},
                       {TARGET_TYPE::HERO, LocalizeKey::QUEST_BUY_HERO}});
}

void SpentQuest::Subscribe() {
    // Adds the amount and not the number of purchases: spending 50 once adds 50.
    auto count = [this](int amount) { Add(amount); };
    if (targetType == TARGET_TYPE::GEM) Listen(EventManager::RubySpent, count);
    if (targetType == TARGET_TYPE::CRYSTAL) Listen(EventManager::TopazSpent, count);
}

std::string SpentQuest::Text() const {
    return CountedFor({{TARGET_TYPE::GEM, LocalizeKey::QUEST_SPENT_GEM},
                       {TARGET_TYPE::CRYSTAL, LocalizeKey::QUEST_SPENT_CRYSTAL}});
}

// ---- what he has and has reached ----

void CountQuest::Subscribe() {
    // Counts again from the records and ignores what the event carries, so the event must come
    // after the record has changed.
    auto catchUp = [this](const Data&) { CatchUp(); };
    switch (targetType) {
        case TARGET_TYPE::HERO:
            return Listen(EventID::HeroUnlock, catchUp);
        case TARGET_TYPE::ANY_HERO_LEVEL:
            // A level that was won in battle is the player's once the result is saved.
            Listen(EventManager::MapWon, [this](int, int) { CatchUp(); });
            return Listen(EventID::HeroLevelUp, catchUp);
        case TARGET_TYPE::HERO_PROMOTE:
            return Listen(EventID::HeroPromote, [this](const Data& heroId) {
                const HeroItem* hero = PlayerProgress().GetHeroItem(heroId.Get<int>());
                // Counts a hero at the moment he reaches the level, hence the equality. With a
                // subject of 2, going from 1 to 2 adds one and going on to 3 adds nothing. CatchUp
                // uses >= instead, because it looks at heroes who may be past it already.
                if (hero && hero->levelPromote == Subject()) Add(1);
            });
        case TARGET_TYPE::STARS:
            // The total of stars, not the number of maps won, so a win that brings no new star
            // changes nothing.
            return Listen(EventManager::MapWon, [this](int, int) { SetCurrentCount(PlayerMoney().Star()); });
        case TARGET_TYPE::WAVE:
            return CountEarlyWaves();
        case TARGET_TYPE::TOURNAMENT_RANK:
            return Listen(EventID::LoadCompleteTournament, [this](const Data&) {
                const int tier = PlayerCloud::Instance().userRecord.tier;
                // The stored count or the tier from the cloud may reach the rank. With a subject
                // of 4, tier 3 does nothing, while 4 or 5 finishes the quest at once.
                if (!subjects.empty() && std::max(currentCount(), tier) >= Subject()) Finish();
            });
        case TARGET_TYPE::WATCH_ADS:
            return Listen(EventManager::VideoFinished, [this] { Add(1); });
        default:
            // Also reached by targets without an event of their own, such as CHECK_IN. They match
            // no branch there and move on through CatchUp alone.
            return CountTrial();
    }
}

void CountQuest::CountEarlyWaves() {
    // Each battle begins as a success, and one late call spoils it. Calls with 5, 3 and 0 seconds
    // left after the first wave make the flag false, and it stays so until the next battle.
    OnBattleStart([this] { calledAllEarly = true; });
    // The first wave waits for the player, so it has no seconds left to be early by.
    ListenInBattles(EventManager::NextWaveCalled, [this](int secondsLeft) {
        if (secondsLeft <= 0 && GamePlay::BattleState::Instance().CurrentWave() > 1) calledAllEarly = false;
    });
    // The flag becomes a count of 1 or 0. The battle's own result is ignored, so a lost battle can
    // count too.
    OnBattleEnd([this](bool) { SetCurrentCount(calledAllEarly); });
}

// The number of subjects tells two quests with the same target apart: two are a trial and a type
// of chest, one is a trial whose damage counts. The other two targets add up chests or damage
// without naming a trial.
void CountQuest::CountTrial() {
    using Chests = const std::vector<GiftItem>&;
    if (targetType == TARGET_TYPE::TRIAL_OF_GOD && subjects.size() == 2)
        Listen(EventManager::ChestsDropped, [this](Chests chests) {
            for (const GiftItem& chest : chests)
                if (IsTrialOfGods(Subject()) && static_cast<int>(chest.type) == subjects[1])
                    Add(chest.quantity);
        });
    if (targetType == TARGET_TYPE::TRIAL_OF_GOD && subjects.size() == 1)
        OnBattleEnd([this](bool) {
            // Hands over the total of this one battle, so the damage of separate battles is not
            // added up. DAMAGE_TRIAL_OF_GOD below does add up what its events report.
            if (IsTrialOfGods(Subject())) RaiseTo(BattleTally::Instance().TotalDealDamageGod);
        });
    if (targetType == TARGET_TYPE::TRIAL_OF_GOD_DROP_CHEST)
        Listen(EventManager::ChestsDropped, [this](Chests chests) {
            // A festival lasts as long as a season.
            if (ChosenBattle::selectedMode != GameMode::TRIALOFGODS ||
                BattleTally::Instance().isGodSeasonOver)
                return;
            // Asks IsComplete for each chest, since an earlier one in the same list may have
            // completed the quest.
            for (const GiftItem& chest : chests)
                if (!IsComplete() && static_cast<int>(chest.type) == Subject()) Add(chest.quantity);
        });
    if (targetType == TARGET_TYPE::DAMAGE_TRIAL_OF_GOD)
        Listen(EventID::DamageTrialOfGod, [this](const Data& told) {
            // Zero and negative damage are left out, so the count can't go down here.
            if (const auto damage = told.Get<float>(); damage > 0) Add(damage);
        });
}

void CountQuest::CatchUp() {
    // The first two targets need no subject and so stand before the check for one; those after it
    // read Subject().
    if (targetType == TARGET_TYPE::HERO) RaiseTo(PlayerProgress().GetNumberUnlockedHero());
    if (targetType == TARGET_TYPE::CHECK_IN) CheckIn();
    if (subjects.empty()) return;
    if (targetType == TARGET_TYPE::ANY_HERO_LEVEL) RaiseTo(PlayerProgress().CountHeroesAbove(Subject()));
    if (targetType == TARGET_TYPE::HERO_PROMOTE)
        RaiseTo(static_cast<int>(std::ranges::count_if(PlayerProgress().Heroes, [this](const HeroItem& hero) {
            return hero.IsUnlocked() && hero.levelPromote >= Subject();
        })));
}

// Once in each of the server's days. The entry's quantity, which nothing else needs, keeps the last of them.
void CountQuest::CheckIn() {
    const TimeManager& time = TimeManager::Instance();
    QuestItem* item = QuestData();
    // May be called many times a day. If the entry holds day 200 and today is 201, the day is
    // noted and the count goes up by one; the next call finds 201 and leaves. After a gap, say
    // from 198 to 201, it still adds just one. Without a synced clock nothing is counted, as the
    // day can't be known.
    if (!item || !time.IsSyncedTimeWithServer || item->quantity == time.NowInDays()) return;
    item->quantity = static_cast<int>(time.NowInDays());
    SetCurrentCount(currentCount() + 1);
    QueueRecordSave();
}

std::string CountQuest::Text() const {
    // Levels count from 0 in the data and from 1 on the screen: a subject of 9 reads as level 10.
    if (targetType == TARGET_TYPE::ANY_HERO_LEVEL && !subjects.empty())
        return LocalizeUtils::GetFormattedText(LocalizeKey::QUEST_HAVE_HERO_LEVEL, {Goal(), Subject() + 1});
    if (targetType == TARGET_TYPE::TOURNAMENT_RANK && !subjects.empty())
        return LocalizeUtils::GetFormattedText(
            LocalizeKey::QUEST_ACHIEVE_RANK,
            {LocalizeUtils::GetText(std::string(LocalizeKey::TOURNAMENT_RANK) + std::to_string(Subject()))});
    return CountedFor({{TARGET_TYPE::HERO, LocalizeKey::QUEST_OWNER_HERO},
                       {TARGET_TYPE::CHECK_IN, LocalizeKey::quest_check_in}});
}

void UpgradeQuest::Subscribe() {
    if (targetType == TARGET_TYPE::STAR_SILVER) CountEach(EventID::UpgradeStarSilver);
    if (targetType == TARGET_TYPE::STAR_GOLD) CountEach(EventID::UpgradeStarGold);
    if (targetType == TARGET_TYPE::STAR_PURPLE) CountEach(EventID::UpgradeStarPurple);
    // The event carries the mine's level, so the count is set to it and not raised by one as for
    // the stars.
    if (targetType == TARGET_TYPE::CRYSTAL_MINE)
        Listen(EventID::UpgradeCrystalMine, [this](const Data& mine) { SetCurrentCount(mine.Get<int>()); });
}

void UpgradeQuest::CatchUp() {
    // Lets levels that were built before the quest came count as well.
    if (targetType == TARGET_TYPE::CRYSTAL_MINE) RaiseTo(BaseUser::Instance().CrystalMine.level);
}

std::string UpgradeQuest::Text() const {
    return CountedFor({{TARGET_TYPE::STAR_SILVER, LocalizeKey::QUEST_UPGRADE_STAR_SILVER},
                       {TARGET_TYPE::STAR_GOLD, LocalizeKey::QUEST_UPGRADE_STAR_GOLD},
                       {TARGET_TYPE::STAR_PURPLE, LocalizeKey::QUEST_UPGRADE_STAR_PURPLE},
                       {TARGET_TYPE::CRYSTAL_MINE, LocalizeKey::QUEST_UPGRADE_CRYSTAL_MINE}});
}

void EarnQuest::Subscribe() {
    // Filters wins by campaign mode and difficulty, then leaves the counting to CatchUp. The
    // difficulty is captured by value because the parameter is gone when the event comes.
    auto followStars = [this](DifficultyType difficulty) {
        Listen(EventManager::MapWon, [this, difficulty](int, int) {
            if (GameStatic::IsCampaignMode(ChosenBattle::selectedMode) &&
                ChosenBattle::selectedDifficulty == difficulty)
                CatchUp();
        });
    };
    if (targetType == TARGET_TYPE::STAR_GOLD) followStars(DifficultyType::NIGHTMARE);
    if (targetType == TARGET_TYPE::STAR_PURPLE) followStars(DifficultyType::HELL);
    // Adds the crystals that the sale brought, not the number of runes sold.
    if (targetType == TARGET_TYPE::CRYSTAL_SELL_RUNE)
        Listen(EventID::CrystalSellRune, [this](const Data& topaz) { Add(topaz.Get<int>()); });
    if (targetType == TARGET_TYPE::DRAGON_TOWER && !subjects.empty())
        Listen(EventID::UnlockTowerDragon, [this](const Data& dragon) {
            if (dragon.Get<int>() == Subject()) Add(1);
        });
}

void EarnQuest::CatchUp() {
    // Sets the total of stars held, so playing a map again without a new star adds nothing: with
    // 12 stars the count is 12 however often they are counted.
    if (targetType == TARGET_TYPE::STAR_GOLD) SetCurrentCount(PlayerMoney().NightmareStar());
    if (targetType == TARGET_TYPE::STAR_PURPLE) SetCurrentCount(PlayerMoney().HellStar());
}

std::string EarnQuest::Text() const {
    return CountedFor({{TARGET_TYPE::CRYSTAL_SELL_RUNE, LocalizeKey::QUEST_EARN_CRYSTAL_SELL_RUNE}});
}

// ---- runes ----

int EquipRuneQuest::starRune() const { return targetType == TARGET_TYPE::STARS ? Subject() : -1; }

void EquipRuneQuest::Subscribe() {
    if (targetType != TARGET_TYPE::STARS && targetType != TARGET_TYPE::ANY_STARS) return;
    // Counts the runes on the hero who has just put one on, not those of all heroes together. If
    // the goal is star 5 and he now wears three such runes, the count is raised to 3. An event
    // without a rune is ignored. With STARS and a subject below 0, a rune that does not match adds
    // one instead.
    Listen(EventManager::RuneEquipped, [this](int heroId, int, RuneItem* rune) {
        if (!rune) return;
        if (targetType == TARGET_TYPE::ANY_STARS || rune->star == starRune())
            RaiseTo(Runes().CountWornRunes(starRune(), heroId));
        else if (starRune() < 0)
            Add(1);
    });
}

void EquipRuneQuest::CatchUp() {
    // Looks for the single hero who wears the most matching runes, in keeping with the count for
    // one hero in Subscribe. A star of -1 stands for any.
    if ((targetType == TARGET_TYPE::STARS || targetType == TARGET_TYPE::ANY_STARS) && IsOpen())
        RaiseTo(Runes().MostRunesWorn(starRune()));
}

std::string EquipRuneQuest::Text() const {
    if (starRune() >= 0)
        return LocalizeUtils::GetFormattedText(LocalizeKey::EQUIP_RUNE_STAR_ANY_HERO,
                                               {Goal(), starRune() + 1});
    return CountedFor({{TARGET_TYPE::STARS, LocalizeKey::EQUIP_ANY_RUNE_FOR_HERO},
                       {TARGET_TYPE::ANY_STARS, LocalizeKey::EQUIP_ANY_RUNE_FOR_HERO}});
}

void SummonQuest::Subscribe() {
    if (targetType == TARGET_TYPE::GOLDEN_RUNE) CountEach(EventID::OpenGoldenRune);
    if (targetType == TARGET_TYPE::ANY_RUNE)
        Listen(EventID::SummonRune, [this](const Data& runes) {
            // What the event carries is checked before it is read, and anything but a list of
            // runes is passed over. A summon of 10 runes adds 10.
            if (runes.Is<std::vector<RuneItem>>())
                Add(static_cast<int>(runes.Get<std::vector<RuneItem>>().size()));
        });
}

std::string SummonQuest::Text() const {
    return CountedFor({{TARGET_TYPE::ANY_RUNE, LocalizeKey::QUEST_SUMMON_ANY_RUNE},
                       {TARGET_TYPE::GOLDEN_RUNE, LocalizeKey::QUEST_SUMMON_GOLDEN_RUNE}});
}

void EnhanceQuest::Subscribe() {
    const bool isSixStars = targetType == TARGET_TYPE::RUNE_6_STAR;
    if (!isSixStars && targetType != TARGET_TYPE::ANY_RUNE) return;
    // A six-star quest with a subject waits for the event of a success; the others listen to
    // RuneEnhance.
    Listen(isSixStars && !subjects.empty() ? EventID::RuneEnhanceSuccess : EventID::RuneEnhance,
           [this, isSixStars](const Data& told) {
               const auto rune = told.Get<RuneItem>();
               // A level below 1 accepts any. Otherwise the level must match exactly, so a rune
               // counts when it arrives there: with a subject of 10, reaching 10 adds one and
               // reaching 11 does not add it again.
               if ((!isSixStars || rune.star == kSixStars) && (Subject() < 1 || rune.level == Subject()))
                   Add(1);
           });
}

void EnhanceQuest::CatchUp() {
    if (targetType != TARGET_TYPE::RUNE_6_STAR || subjects.empty()) return;
    // Counts runes at or above the level, since they may have gone past it before the quest
    // looked. Setting the total also replaces what the events have added.
    SetCurrentCount(
        static_cast<int>(std::ranges::count_if(Runes().GetAllRunes(), [this](const RuneItem& rune) {
            return rune.star == kSixStars && rune.level >= Subject();
        })));
}

std::string EnhanceQuest::Text() const {
    if (targetType != TARGET_TYPE::ANY_RUNE) return {};
    // The level is shown as it is stored, without the 1 that is added to stars and hero levels.
    return Subject() < 1 ? Counted(LocalizeKey::QUEST_ENHANCE_ANY_RUNE_NOT_LEVEL)
                         : LocalizeUtils::GetFormattedText(LocalizeKey::QUEST_ENHANCE_ANY_RUNE, {Subject()});
}

void ComposeQuest::Subscribe() {
    if (targetType != TARGET_TYPE::ANY_RUNE) return;
    // The star is read once, when the quest subscribes. A rune with that star or more counts, and
    // as stars begin at 0, a subject below 0 lets each composed rune count.
    Listen(EventID::ComposeRune, [this, starCompose = Subject()](const Data& rune) {
        if (rune.Get<RuneItem>().star >= starCompose) Add(1);
    });
}

std::string ComposeQuest::Text() const {
    if (targetType != TARGET_TYPE::ANY_RUNE) return {};
    // Without a star the text names just the count. Otherwise the star is shown from 1: a subject
    // of 3 reads as 4 stars.
    return Subject() < 0 ? Counted(LocalizeKey::QUEST_COMPOSE_ANY_RUNE)
                         : LocalizeUtils::GetFormattedText(LocalizeKey::QUEST_COMPOSE_ANY_RUNE_STAR,
                                                           {Subject() + 1, Goal()});
}
