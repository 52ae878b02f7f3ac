/*
 * Turns what happens in and around battles into quest counts. Each kind's Subscribe picks its
 * events by targetType, and the handlers check the chosen mode, map or subject before they call
 * Add, RaiseTo, Finish or SetCurrentCount. Some kinds count at once, while others gather in a
 * member during the battle and hand over the sum when it ends. Text supplies the wording, and an
 * empty one lets the base class fall back to the row's description. The encyclopedia kind moves no
 * count: it unlocks guide entries instead.
 */
#include "battle/enemies/base_enemy.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "battle/soldiers/soldier.h"
#include "battle/towers/archer_tower.h"
#include "battle/towers/golem_tower.h"
#include "battle/towers/mage_tower.h"
#include "battle/towers/tower_manager.h"
#include "data/base_data.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"
#include "quests/quest_kinds.h"

// From this order on a quest counts towers the moment that they are built or sold.
constexpr int kCountsAtOnce = 100;

static bool IsMode(GameMode mode) { return ChosenBattle::selectedMode == mode; }
static bool IsCampaign() { return GameStatic::IsCampaignMode(ChosenBattle::selectedMode); }

bool IsTrialOfGods(int victim) {
    // A victim's id is its map's id plus 1000, so victim 1003 belongs to map 3.
    return IsMode(GameMode::TRIALOFGODS) && victim == ChosenBattle::selectedMapId + 1000;
}

// ---- enemies ----

void KillQuest::Subscribe() {
    if (targetType != TARGET_TYPE::ENEMY) return;
    // Kills gather in tempCount and reach the quest in one sum. Clearing it here drops what a
    // battle without an end has left behind.
    OnBattleStart([this] { tempCount = 0; });
    // The subject is read once, while subscribing, so the row's data has to be set before Init.
    ListenInBattles(EventManager::EnemyKilled, [this, enemyID = Subject()](BaseEnemy* enemy, BaseUnit*) {
        // With VALUE_ALL the enemy may be null; a named enemy needs the object to compare its id.
        if (enemyID == ConfigStatics::VALUE_ALL || (enemy && enemy->id == enemyID)) ++tempCount;
    });
    OnBattleEnd([this](bool) {
        // The exchange leaves zero behind, so the same kills cannot be added twice. The save is
        // queued after the sum is in.
        Add(std::exchange(tempCount, 0));
        QueueRecordSave();
    });
}

std::string KillQuest::Text() const {
    if (targetType != TARGET_TYPE::ENEMY) return {};
    // A negative subject names no enemy, so the wording carries the goal alone.
    if (Subject() < 0) return Counted(LocalizeKey::QUEST_KILL_ENEMY);
    return LocalizeUtils::GetFormattedText(LocalizeKey::QUEST_KILL_ENEMY_NUMBER,
                                           {LocalizeUtils::GetEnemyName(Subject()), Goal()});
}

// These numbers are what a row's subject holds, and they index kFamilies in KillByQuest::Text: 0
// archers, 1 soldiers, 2 mages, 3 golems. Change both together. A null killer fails each cast and
// gives nullopt.
static std::optional<int> FamilyOf(const BaseUnit* killer) {
    if (dynamic_cast<const Archer*>(killer)) return 0;
    if (dynamic_cast<const GolemTower*>(killer)) return 3;
    if (dynamic_cast<const Mage*>(killer)) return 2;
    if (dynamic_cast<const Soldier*>(killer)) return 1;
    return std::nullopt;
}

void KillByQuest::Subscribe() {
    if (targetType != TARGET_TYPE::TOWER) return;
    Listen(EventManager::EnemyKilled, [this](BaseEnemy*, BaseUnit* killer) {
        // An empty optional never equals a number, so kills by anything outside the four families
        // are passed over.
        if (FamilyOf(killer) == Subject()) Add(1);
    });
    // Kills are counted one by one as they come, but the save is asked for once a battle.
    OnBattleEnd([this](bool) { QueueRecordSave(); });
}

std::string KillByQuest::Text() const {
    static constexpr std::string_view kFamilies[] = {LocalizeKey::ARCHER_NAME, LocalizeKey::BARRACK_NAME,
                                                     LocalizeKey::MAGE_NAME, LocalizeKey::GOLEM_NAME};
    // The cast turns a negative subject into a huge number, so the one range check below catches
    // both ends.
    const auto family = static_cast<size_t>(Subject());
    if (targetType != TARGET_TYPE::TOWER || family >= std::size(kFamilies)) return {};
    return LocalizeUtils::GetFormattedText(LocalizeKey::QUEST_KILL_ENEMY_WITH,
                                           {Goal(), LocalizeUtils::GetText(kFamilies[family])});
}

// ---- towers ----

void BuildQuest::Subscribe() {
    // Such a row needs two subjects: first the victim, then the tower type. What counts is how
    // many of that type still stand when the trial ends, not how many were built.
    if (targetType == TARGET_TYPE::TRIAL_OF_GOD && subjects.size() > 1)
        OnBattleEnd([this](bool) {
            if (IsTrialOfGods(Subject()))
                Add(BattleTally::Instance().CountStanding(static_cast<TowerType>(subjects[1])));
        });
    // A trial quest leaves here, with just the listener above. Other unknown targets leave with
    // none.
    if (targetType != TARGET_TYPE::TOWER && targetType != TARGET_TYPE::MAGE_TOWER) return;
    // Maps a build point to the towers counted there in this battle.
    OnBattleStart([this] { built.clear(); });
    ListenInBattles(EventManager::NewTowerBuilt, [this](BaseTower* tower) {
        // Towers that appear while the map itself is being set up are not the player's deed.
        if (TowerManager::isMapBuilding) return;
        // Counted at once and not entered in built, so the sum at the battle's end adds nothing
        // for such a quest.
        if (order >= kCountsAtOnce) return Add(1);
        // A mage quest asks for the row of the tower's type, or takes each mage tower with
        // VALUE_ALL.
        const bool isAskedMage = dynamic_cast<MageTower*>(tower) &&
                                 (Subject() == ConfigStatics::VALUE_ALL || tower->RowOfType() == Subject());
        // A point seen for the first time starts at zero, so its first tower makes it 1.
        if (targetType == TARGET_TYPE::TOWER || isAskedMage) ++built[tower->myPoint.Get()];
    });
    // What is sold again before the first wave has cost nothing, so it counts for nothing.
    ListenInBattles(EventManager::TowerSold, [this](BaseTower* tower) {
        // Forgets the whole point, with everything that was counted on it.
        if (tower->IsPlanned()) built.erase(tower->myPoint.Get());
    });
    OnBattleEnd([this](bool) {
        int sum = 0;
        // Two points with counts of 1 and 2 add 3. The exchange empties the map, so a second end
        // would add zero.
        for (const auto& [place, count] : std::exchange(built, {})) sum += count;
        Add(sum);
    });
}

std::string BuildQuest::Text() const {
    return CountedFor({{TARGET_TYPE::MAGE_TOWER, LocalizeKey::QUEST_BUILD_MAGE_TIER_3}});
}

void SellQuest::Subscribe() {
    if (targetType != TARGET_TYPE::TOWER) return;
    // Takes the count back to zero, so the goal has to be met within one battle. It goes through
    // Add, the same way as the sales.
    OnBattleStart([this] { Add(-currentCount()); });
    if (order >= kCountsAtOnce) ListenInBattles(EventManager::TowerSold, [this](BaseTower*) { Add(1); });
}

// ---- heroes and powers ----

void CastQuest::Subscribe() {
    if (targetType == TARGET_TYPE::HERO)
        ListenInBattles(EventManager::HeroSkillCast, [this](BaseUnit*) { Add(1); });
}

std::string CastQuest::Text() const {
    return CountedFor({{TARGET_TYPE::HERO, LocalizeKey::QUEST_CAST_HERO_SKILL}});
}

void UseQuest::Subscribe() {
    if (targetType == TARGET_TYPE::ITEM)
        Listen(EventManager::PowerUsed, [this](int item, int) {
            // Here a negative subject accepts whichever item was used.
            if (Subject() < 0 || item == Subject()) Add(1);
        });
    if (targetType == TARGET_TYPE::TRIAL_OF_GOD)
        OnBattleEnd([this](bool) {
            // The count is the best of one battle, not a sum: trials with 2, 3 and 1 heroes leave
            // it at 3. The check keeps a finished quest from announcing itself again.
            if (IsMode(GameMode::TRIALOFGODS) && !IsComplete())
                RaiseTo(static_cast<int>(BattleTally::Instance().heroes.size()));
        });
}

std::string UseQuest::Text() const {
    if (targetType != TARGET_TYPE::ITEM) return {};
    if (Subject() < 0) return Counted(LocalizeKey::QUEST_USE_POWER_ITEM);
    return LocalizeUtils::GetFormattedText(LocalizeKey::QUEST_USE_POWER_ITEM_WITH,
                                           {LocalizeUtils::GetPowerUpName(Subject()), Goal()});
}

void SurvivalQuest::Subscribe() {
    if (targetType != TARGET_TYPE::HERO) return;
    // A battle begun without heroes cannot prolong the streak.
    OnBattleStart([this] { isUnbroken = !ChosenBattle::selectedHeroes.empty(); });
    ListenInBattles(EventManager::HeroKilled, [this](BaseUnit*) { isUnbroken = false; });
    OnBattleEnd([this](bool) {
        // A count of 3 becomes 4 when no hero fell and 0 when one did. SetCurrentCount is used
        // because RaiseTo would ignore the fall to zero.
        SetCurrentCount(isUnbroken ? currentCount() + 1 : 0);
        BaseUser::Instance().AnalyticData.QueueSave();
    });
}

// ---- battles ----

void PlayQuest::Subscribe() {
    // The inner handler copies the mode, as this helper is gone by the time a battle ends. Defeats
    // count as well, since the result is ignored.
    auto countMode = [this](GameMode mode) {
        OnBattleEnd([this, mode](bool) {
            if (IsMode(mode)) Add(1);
        });
    };
    switch (targetType) {
        case TARGET_TYPE::PLAY:
            return countMode(GameMode::CAMPAIGN);
        case TARGET_TYPE::TRIAL_HERO:
            return countMode(GameMode::HERO_TRIAL);
        case TARGET_TYPE::TOURNAMENT:
            return CountEach(EventID::TournamentResult);
        case TARGET_TYPE::TRIAL_OF_GOD:
            return OnBattleEnd([this](bool) {
                // Without subjects each trial counts until the goal is met; with one, just the
                // trial of that victim.
                if (subjects.empty() ? IsMode(GameMode::TRIALOFGODS) && !IsComplete()
                                     : IsTrialOfGods(Subject()))
                    Add(1);
            });
        case TARGET_TYPE::COLOSSEUM:
            // Counted on entering, so leaving the battle early does not lose it.
            return OnBattleStart([this] {
                if (IsMode(GameMode::COLOSSEUM) && !IsComplete()) Add(1);
            });
        default:
            // Nothing is subscribed, which is how IsListening tells that the target is unknown to
            // this kind.
            return;
    }
}

std::string PlayQuest::Text() const {
    return CountedFor({{TARGET_TYPE::PLAY, LocalizeKey::QUEST_PLAY_GAME},
                       {TARGET_TYPE::TOURNAMENT, LocalizeKey::QUEST_PLAY_TOURNAMENT},
                       {TARGET_TYPE::TRIAL_HERO, LocalizeKey::QUEST_PLAY_TRIAL_HERO},
                       {TARGET_TYPE::COLOSSEUM, LocalizeKey::QUEST_PLAY_COLOSSEUM}});
}

void PlayVictoryQuest::Subscribe() {
    // Subscribes whatever the target is; IsAskedBattle sorts out the rest when the battle ends.
    OnBattleEnd([this](bool isVictory) {
        if (isVictory && IsAskedBattle()) Add(1);
    });
}

bool PlayVictoryQuest::IsAskedBattle() const {
    // Mode, difficulty and map must all fit. The two other cases below look at the mode alone.
    auto isMapAt = [this](DifficultyType difficulty) {
        return IsCampaign() && ChosenBattle::selectedDifficulty == difficulty &&
               (Subject() == ConfigStatics::VALUE_ALL || Subject() == ChosenBattle::selectedMapId);
    };
    switch (targetType) {
        case TARGET_TYPE::MAP:
            return isMapAt(DifficultyType::NORMAL);
        case TARGET_TYPE::MAP_NIGHTMARE:
            return isMapAt(DifficultyType::NIGHTMARE);
        case TARGET_TYPE::MAP_CHALLENGE:
            return isMapAt(DifficultyType::HELL);
        case TARGET_TYPE::MAP_CAMPAIGN_ANY:
            return IsCampaign();
        default:
            return targetType == TARGET_TYPE::TRIAL_HERO && IsMode(GameMode::HERO_TRIAL);
    }
}

std::string PlayVictoryQuest::Text() const {
    return CountedFor({{TARGET_TYPE::TRIAL_HERO, LocalizeKey::QUEST_PLAY_TRIAL_HERO}});
}

// ---- what is done with ----

static const ConfigMap& StarLimits() { return BaseData::Instance().configMap; }
// Holds at whole multiples of the normal limit: if that were 3, then 3, 6 and 9 pass and 5 does
// not. Zero passes too, so callers ask IsWon as well. The limit must not be zero.
static bool IsFullStars(int stars) { return stars % StarLimits().MaxNumberStarNormal == 0; }

static int StarsOfMap(int mapId) {
    const MapItem* map = BaseUser::Instance().ProgressData.GetMap(mapId);
    // A map without an entry has no stars, which IsWon reads as not won.
    return map ? map->star : 0;
}

void CompleteQuest::Subscribe() {
    // The event is just the occasion to look; whether the whole branch is done is read from the
    // player's progress.
    auto checkUpgrades = [this](const Data&) {
        if (AreUpgradesComplete()) Finish();
    };
    switch (targetType) {
        case TARGET_TYPE::MAP:
        case TARGET_TYPE::MAP_NIGHTMARE:
        case TARGET_TYPE::MAP_CHALLENGE:
        case TARGET_TYPE::MAP_CAMPAIGN_ANY:
            return Listen(EventManager::MapWon, [this](int map, int stars) { OnMapWon(map, stars); });
        case TARGET_TYPE::ALL_DAILY_QUEST:
            return CountEach(EventID::OnReceiveDailyQuest);
        case TARGET_TYPE::ALL_WEEKLY_QUEST:
            return CountEach(EventID::OnReceiveWeeklyQuest);
        case TARGET_TYPE::NEW_YEAR_ALL_DAILY_QUEST:
            return CountEach(EventID::OnReceiveNewYearDailyQuest);
        case TARGET_TYPE::COMPLETE_STAR_SILVER:
            return Listen(EventID::UpgradeStarSilver, checkUpgrades);
        case TARGET_TYPE::COMPLETE_STAR_GOLD:
            return Listen(EventID::UpgradeStarGold, checkUpgrades);
        case TARGET_TYPE::COMPLETE_STAR_PURPLE:
            return Listen(EventID::UpgradeStarPurple, checkUpgrades);
        case TARGET_TYPE::COLOSSEUM:
            return Listen(EventManager::ColosseumStagePassed, [this](int stage) {
                // The stage number itself becomes the count: passing stage 4 shows 4, whatever
                // stood there before.
                if (!IsComplete()) SetCurrentCount(stage);
            });
        case TARGET_TYPE::CLEAR_COLOSSEUM:
            return Listen(EventManager::ColosseumStageReached, [this](int stage) {
                // Just the named stage counts; reaching a different one adds nothing.
                if (!IsComplete() && stage == Subject()) Add(1);
            });
        default:
            return;
    }
}

// A map has one star total for all difficulties, and each harder one begins above the limit of the
// one before. With limits of 3 and 6, a total of 5 wins nightmare but not the challenge. Targets
// that are not a single map get false.
bool CompleteQuest::IsWon(int stars) const {
    if (targetType == TARGET_TYPE::MAP_NIGHTMARE) return stars > StarLimits().MaxNumberStarNormal;
    if (targetType == TARGET_TYPE::MAP_CHALLENGE) return stars > StarLimits().MaxNumberStarNightmare;
    return targetType == TARGET_TYPE::MAP && stars > 0;
}

// False for targets other than the three star colours, so CatchUp can ask it of each quest of this
// kind.
bool CompleteQuest::AreUpgradesComplete() const {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    if (targetType == TARGET_TYPE::COMPLETE_STAR_SILVER) return info.CheckCompleteUpgradeSilverStar();
    if (targetType == TARGET_TYPE::COMPLETE_STAR_GOLD) return info.CheckCompleteUpgradeGoldStar();
    return targetType == TARGET_TYPE::COMPLETE_STAR_PURPLE && info.CheckCompleteUpgradePurpleStar();
}

void CompleteQuest::OnMapWon(int mapId, int stars) {
    if (!IsCampaign()) return;
    // A campaign quest counts each win, even of the same map again.
    if (targetType == TARGET_TYPE::MAP_CAMPAIGN_ANY) {
        if (Subject() < 0 || mapId == Subject()) Add(1);
    } else if (mapId != Subject()) {
        return;
    } else if (!IsQuestAchievement) {
        // An ordinary quest wants its difficulty with full stars: with limits of 3 and 6,
        // nightmare needs 6, and 5 is not enough.
        if (IsWon(stars) && IsFullStars(stars)) Add(1);
    } else if (subjects.size() > 1) {
        // Here the second subject is the least number of stars.
        if (stars >= subjects[1]) Add(1);
    } else if (IsWon(stars)) {
        // One win is enough, so the count jumps to the goal.
        Finish();
    }
}

void CompleteQuest::CatchUp() {
    // SetData calls this after restoring the count. A quest already complete or received is left
    // alone, so it is not announced anew.
    if (!IsOpen()) return;
    const int stars = StarsOfMap(Subject());
    // Covers what was reached before the quest began to listen, for which no event may come again.
    if ((IsWon(stars) && IsFullStars(stars)) || AreUpgradesComplete()) Finish();
}

void CompleteQuest::CatchUpWithMaps() {
    if (!IsQuestAchievement || IsComplete()) return;
    // An achievement is content with the win and does not ask for full stars.
    if (IsWon(StarsOfMap(Subject()))) Finish();
}

std::string CompleteQuest::Text() const {
    auto ofMap = [this](std::string_view key) {
        // Maps are numbered from 0 in the data and from 1 for the player: subject 4 reads as map
        // 5.
        return LocalizeUtils::GetFormattedText(key, {Subject() + 1, StarLimits().MaxNumberStarNormal});
    };
    if (targetType == TARGET_TYPE::MAP) return ofMap(LocalizeKey::QUEST_COMPLETE_MAP);
    if (targetType == TARGET_TYPE::MAP_NIGHTMARE) return ofMap(LocalizeKey::QUEST_COMPLETE_MAP_NIGHTMARE);
    if (targetType == TARGET_TYPE::MAP_CHALLENGE) return ofMap(LocalizeKey::QUEST_COMPLETE_MAP_CHALLENGE);
    // The New Year's achievements count the same claims as its day's last quest, and say so in their own
    // words.
    if (targetType == TARGET_TYPE::NEW_YEAR_ALL_DAILY_QUEST && !rowDescription.empty()) return "";
    // A target missing here yields an empty text, and RefreshLocalize takes the row's description.
    return CountedFor({{TARGET_TYPE::MAP_CAMPAIGN_ANY, LocalizeKey::QUEST_COMPLETE_CAMPAIGN_ANY_MAP},
                       {TARGET_TYPE::ALL_DAILY_QUEST, LocalizeKey::COMPLETE_ALL_QUEST_BELOW},
                       {TARGET_TYPE::ALL_WEEKLY_QUEST, LocalizeKey::COMPLETE_ALL_QUEST_BELOW},
                       {TARGET_TYPE::NEW_YEAR_ALL_DAILY_QUEST, LocalizeKey::COMPLETE_ALL_QUEST_BELOW},
                       {TARGET_TYPE::COMPLETE_STAR_SILVER, LocalizeKey::QUEST_COMPLETE_UPGRADE_SILVER_STAR},
                       {TARGET_TYPE::COMPLETE_STAR_GOLD, LocalizeKey::QUEST_COMPLETE_UPGRADE_GOLD_STAR},
                       {TARGET_TYPE::COMPLETE_STAR_PURPLE, LocalizeKey::QUEST_COMPLETE_UPGRADE_PURPLE_STAR}});
}

// ---- the encyclopedia ----

// Whoever has been introduced stands there. A tower's page opens its enhancements, so it has to be the
// player's own.
void EncyclopediaQuest::Subscribe() {
    ListenInBattles(EventManager::NewEnemySpawned, [](BaseEnemy* enemy) {
        // Unlocks an entry that is there already; an enemy without one changes nothing.
        for (UnitItem& entry : BaseUser::Instance().GuideData.Enemies)
            if (enemy && entry.id == enemy->id) entry.unlock = 1;
    });
    ListenInBattles(EventManager::NewTowerBuilt, [](BaseTower* tower) {
        // Checked when the tower is built, before the deed is handed on.
        if (!tower || !BattleMode::CanCountDeeds() ||
            !BaseUser::Instance().TutorialData.HasDoneFirstLessons())
            return;
        // Worked out now, so that the deed holds a plain number and not the tower, which may be
        // gone when it runs.
        const int key = ConfigStatics::GetTowerIdUnlock(tower->id, tower->RowOfType());
        auto add = [key] {
            if (UnitItem* entry = BaseUser::Instance().GuideData.Towers.Find(key)) entry->unlock = 1;
        };
        // The deed has no owner, as it touches the player's guide and not this quest.
        BattleMode::CountDeed({nullptr, "tower", add});
    });
}
