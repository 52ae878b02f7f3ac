/*
 * Builds the player's progress, lays saved values over it and answers questions about it. InitData
 * makes every list afresh from the tables and settings, and InsertData then fills those entries
 * from a loaded record, so the tables decide how many heroes, maps and powers there are. Ids
 * follow the places, which lets maps, powers and upgrades be looked up by index. The stars of a
 * map are one running number, from which its difficulty, the next battle and all sums are worked
 * out.
 */
#include "player/progress_record.h"

#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "player/base_user.h"
#include "player/due_upgrades.h"

// ---- heroes ----

void Skill::Describe(Type<Skill>& t) {
    t.Base<BaseItem>();
    t.Field("level", &Skill::level);
}

// The short names are the keys in the saved text. With another key, the value in a game already
// saved would no longer be found.
void HeroItem::Describe(Type<HeroItem>& t) {
    t.Base<BaseItem>();
    t.Field("level", &HeroItem::level).Json("le");
    t.Field("exp", &HeroItem::exp).Json("ex");
    t.Field("unlock", &HeroItem::unlock).Json("un");
    t.Field("passives", &HeroItem::passives).Json("pa");
    t.Field("actives", &HeroItem::actives).Json("ac");
    t.Field("levelPromote", &HeroItem::levelPromote).Json("lvpr");
}

// The levels are set last, because that walks the lists which the two resizes have just made.
void HeroItem::InitData() {
    level = 1;
    passives.resize(ConfigStatics::MAX_SKILL_PASSIVE);
    for (size_t i = 0; i < passives.size(); ++i) passives[i].id = static_cast<int>(i);
    actives.resize(ConfigStatics::MAX_SKILL_ACTIVE);
    ResetAllLevelSkill();
}

// What an entry is follows from its place, whatever was stored.
template <class T>
static void TakeOver(T& entry, const T& stored) {
    // The exchange copies the whole stored entry and hands back the old one, whose id is then
    // restored. An entry at place 3 stays number 3 even if 7 was stored with it.
    const int id = std::exchange(entry, stored).id;
    entry.id = id;
}
// Entries beyond the shorter list stay as they are.
template <class T>
static void Merge(std::vector<T>& list, const std::vector<T>& loaded) {
    // Stored entries beyond the end are dropped, so the list keeps the length it was made with: of
    // 6 stored, a list of 4 takes the first 4.
    for (size_t i = 0; i < list.size() && i < loaded.size(); ++i) TakeOver(list[i], loaded[i]);
}

// Leaves id and type as the constructor set them. A stored level below 1 becomes 1, since no hero
// starts lower.
void HeroItem::InsertData(const HeroItem& loaded) {
    quantity = loaded.quantity;
    level = std::max(loaded.level, 1);
    exp = loaded.exp;
    unlock = loaded.unlock;
    levelPromote = loaded.levelPromote;
    Merge(passives, loaded.passives);
    Merge(actives, loaded.actives);
}

Skill* HeroItem::GetSkill(int index) {
    auto& list = index == 0 ? actives : passives;
    // Index 0 and index 1 both lead to place 0, but in different lists; index 3 is the third
    // passive skill. A negative index is raised to 0 before the cast, where it would wrap round to
    // a huge number, and is refused in the next line.
    const auto place = static_cast<size_t>(std::max(index - 1, 0));
    return index >= 0 && place < list.size() ? &list[place] : nullptr;
}

// Nothing spent is stored: the points are his level less the levels of all his skills. At level 10
// with an active skill at 3 and passive ones at 2 and 1, 4 are left. If the skills add up to more
// than his level the result is 0, and a locked hero has none.
int HeroItem::SkillPointsLeft() const {
    if (!IsUnlocked()) return 0;
    int points = level;
    for (const auto* list : {&actives, &passives})
        for (const Skill& skill : *list) points -= skill.level;
    return std::clamp(points, 0, BuildSettings::Instance().LimitMaxLevelHero);
}
// An active skill falls back to 1 and not to 0, so it stays learned and goes on taking up one
// point.
void HeroItem::ResetAllLevelSkill() {
    for (Skill& skill : actives) skill.level = 1;
    for (Skill& skill : passives) skill.level = 0;
}
void HeroItem::LearnFirstLevels() {
    for (Skill& skill : actives) skill.level = 1;
    for (Skill& skill : passives) skill.level = 1;
}

// The looks are kept with the accessories under the hero's id, so they are not part of what is
// saved here.
int HeroItem::GetSkinSelectedId() const { return BaseUser::Instance().Accessories.GetSkinIdCurrent(id); }
bool HeroItem::SetSkinSelect(int skinId) {
    return BaseUser::Instance().Accessories.SetSkinIdCurrent(id, skinId);
}
void HeroItem::GiveSkin(int skinId) { BaseUser::Instance().Accessories.AddHeroSkin(id, skinId); }
bool HeroItem::HasSkin(int skinId) const { return BaseUser::Instance().Accessories.HasSkin(id, skinId); }

ProgressRecord::ProgressRecord() : SavedRecord(PlayerPrefsConstants::INFO) {}

// Compares ids instead of taking the place. The pointer leads into the list and is good only until
// InitData builds it anew.
HeroItem* ProgressRecord::GetHeroItem(int heroId) {
    if (heroId < 0) return nullptr;
    for (HeroItem& hero : Heroes)
        if (hero.id == heroId) return &hero;
    return nullptr;
}
int ProgressRecord::GetLevelHero(int heroId) const {
    const HeroItem* hero = GetHeroItem(heroId);
    return hero ? hero->level : -1;
}
bool ProgressRecord::HasHero(int heroId) const {
    const HeroItem* hero = GetHeroItem(heroId);
    return hero && hero->IsUnlocked();
}
// One hero among the items whom the player already has is enough; an empty list gives false.
bool ProgressRecord::CheckUnlockHeroes(const std::vector<GiftItem>& items) const {
    return std::any_of(items.begin(), items.end(), [this](const BaseItem& item) {
        return item.type == ItemType::Hero && HasHero(item.id);
    });
}

// Called by a god power: no screen shows them.
static bool IsSkipped(const HeroItem& hero) { return hero.id == ConfigStatics::HERO_ID_SKIP; }
// He comes with the game.
static bool IsGift(int heroId) { return std::ranges::count(ConfigStatics::HERO_ID_NOT_BUY, heroId) > 0; }

// Locked heroes and the skipped one take part too. Without any heroes the result is -1.
int ProgressRecord::GetMaxLevelHero() const {
    int level = -1;
    for (const HeroItem& hero : Heroes) level = std::max(level, hero.level);
    return level;
}
bool ProgressRecord::ExistHeroMinimumLevel(int level) const {
    // The check for an empty list matters for a level of -1 or less, which the -1 for no heroes
    // would otherwise reach.
    return !Heroes.empty() && GetMaxLevelHero() >= level;
}
// Strictly above: with a minimum of 10, a hero at 10 is left out and one at 11 counts. Whether he
// is unlocked is not asked.
int ProgressRecord::CountHeroesAbove(int minimumLevel) const {
    return static_cast<int>(std::count_if(Heroes.begin(), Heroes.end(), [&](const HeroItem& hero) {
        return !IsSkipped(hero) && hero.level > minimumLevel;
    }));
}
int ProgressRecord::GetNumberUnlockedHero() const {
    return static_cast<int>(std::count_if(Heroes.begin(), Heroes.end(), [](const HeroItem& hero) {
        return !IsSkipped(hero) && hero.IsUnlocked();
    }));
}
int ProgressRecord::GetNumberHero() const { return static_cast<int>(GetListHero().size()); }

std::vector<int> ProgressRecord::GetListHero() const {
    std::vector<int> ids;
    for (const HeroItem& hero : Heroes)
        if (!IsSkipped(hero)) ids.push_back(hero.id);
    return ids;
}
// Starts from the shown heroes and strikes out those he has, the gifts and the ones to ignore. A
// gift is struck out even if he is not unlocked.
std::vector<int> ProgressRecord::GetLockedHeroes(const std::vector<int>& heroesIdIgnore) const {
    std::vector<int> ids = GetListHero();
    std::erase_if(
        ids, [&](int id) { return HasHero(id) || IsGift(id) || std::ranges::count(heroesIdIgnore, id) > 0; });
    return ids;
}

// ---- looks ----

bool ProgressRecord::HasSkin(ItemType itemType) const {
    // The item type names both the hero and the look, and is taken apart only once it is known to
    // be a skin.
    if (!IsTypeHeroSkin(itemType)) return false;
    const HeroItem* hero = GetHeroItem(static_cast<int>(GetHeroType(itemType)));
    return hero && hero->HasSkin(GetSkinId(itemType, 0));
}
std::vector<GiftItem> ProgressRecord::AllSkins() const {
    std::vector<GiftItem> skins;
    // The items carry id 0 and quantity 1, as the type alone tells one skin from another.
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        skins.emplace_back(0, 1, row->itemSkinType);
    return skins;
}
std::vector<GiftItem> ProgressRecord::GetLockedSkins() const {
    std::vector<GiftItem> skins;
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        if (!row->isLock && !HasSkin(row->itemSkinType)) skins.emplace_back(0, 1, row->itemSkinType);
    return skins;
}
bool ProgressRecord::IsSkinUnlocked(const BaseItem& item) const {
    const std::vector<GiftItem> locked = GetLockedSkins();
    // Has to compare types, because the id is 0 in every entry of the list.
    return std::none_of(locked.begin(), locked.end(),
                        [&](const BaseItem& skin) { return skin.type == item.type; });
}

// ---- maps ----

static const ConfigMap& Limits() { return BaseData::Instance().configMap; }

void MapItem::Describe(Type<MapItem>& t) {
    t.Base<BaseItem>();
    t.Field("star", &MapItem::star).Json("s");
    // Written but not taken over on loading: InitData derives it from the place of the map.
    t.Field("requireMapId", &MapItem::requireMapId).Json("r").WriteOnly();
}

// With limits of 3, 6 and 9, the first nightmare star makes 4, so "more than 3" means won once,
// while "at least 6" means all nightmare stars.
bool MapItem::HasWonNightmare() const { return star > Limits().MaxNumberStarNormal; }
bool MapItem::HasWonChallenge() const { return star > Limits().MaxNumberStarNightmare; }
bool MapItem::HasAllNormalStars() const { return star >= Limits().MaxNumberStarNormal; }
bool MapItem::HasAllNightmareStars() const { return star >= Limits().MaxNumberStarNightmare; }
bool MapItem::HasAllChallengeStars() const { return star >= Limits().MaxNumberStarChallenge; }

// With those limits, 2 stars lead to normal, 3 to nightmare and 6 to hell. A map with all 9 still
// answers hell.
MapPlayData MapItem::CalculateNextDifficulty() const {
    if (!HasAllNormalStars()) return {id, DifficultyType::NORMAL, GameMode::CAMPAIGN};
    if (!HasAllNightmareStars()) return {id, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN};
    return {id, DifficultyType::HELL, GameMode::CHALLENGE};
}
// Needs the difficulties to be declared from easy to hard. At 4 stars nightmare is next, so normal
// and nightmare are open and hell is not.
bool MapItem::CheckUnlockDifficulty(DifficultyType difficultyType) const {
    return CalculateNextDifficulty().difficultyType >= difficultyType;
}
// Takes off the stars of the finished difficulties: 5 gives 2, and 3 gives 0, as nightmare has
// only begun.
int MapItem::CalculateStar() const {
    if (HasAllNightmareStars()) return star - Limits().MaxNumberStarNightmare;
    return HasAllNormalStars() ? star - Limits().MaxNumberStarNormal : star;
}

MapItem* ProgressRecord::GetMap(int id) {
    return id >= 0 && id < static_cast<int>(Maps.size()) ? &Maps[static_cast<size_t>(id)] : nullptr;
}
bool ProgressRecord::IsMapWon(int mapId) const {
    const MapItem* map = GetMap(mapId);
    return map && map->HasBeenWon();
}
// Searches from the back, so gaps do not matter: with maps 0, 1 and 4 won it is 4.
int ProgressRecord::LastMapWon() const {
    auto last = std::find_if(Maps.rbegin(), Maps.rend(), [](const MapItem& map) { return map.HasBeenWon(); });
    return last == Maps.rend() ? -1 : last->id;
}
MapItem* ProgressRecord::GetMapCurrent() { return GetMap(std::max(LastMapWon(), 0)); }

// A next map not yet won is given for any difficulty. One already won is given only if its own
// next difficulty is the one asked for: when it has 3 stars, asking for normal gives null. Past
// the last map there is null too.
MapItem* ProgressRecord::GetMapNext(int mapIdCurrent, DifficultyType difficultyType) {
    MapItem* map = GetMap(mapIdCurrent + 1);
    const bool waits =
        map && map->HasBeenWon() && map->CalculateNextDifficulty().difficultyType != difficultyType;
    return waits ? nullptr : map;
}

MapPlayData ProgressRecord::NextBattleFor(StarType starType) const {
    // Finds the first map whose stars lie from `from` up to, but not including, `to`: those with
    // that difficulty open and stars still to win.
    auto first = [this](int from, int to) {
        auto found = std::find_if(Maps.begin(), Maps.end(),
                                  [=](const MapItem& map) { return map.star >= from && map.star < to; });
        return found == Maps.end() ? nullptr : &*found;
    };
    const ConfigMap& limits = Limits();
    switch (starType) {
        case StarType::CHALLENGE:
            if (const MapItem* map = first(limits.MaxNumberStarNightmare, limits.MaxNumberStarChallenge))
                return {map->id, DifficultyType::HELL, GameMode::CHALLENGE};
            // With no battle left here, the next easier kind is tried. For maps with 9, 4 and 1
            // stars, a challenge finds none from 6 to 8 and settles on the second map at
            // nightmare. The search never goes to a harder kind.
            [[fallthrough]];
        case StarType::HARD:
            if (const MapItem* map = first(limits.MaxNumberStarNormal, limits.MaxNumberStarNightmare))
                return {map->id, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN};
            [[fallthrough]];
        case StarType::NORMAL:
            if (const MapItem* map = first(0, limits.MaxNumberStarNormal)) return {map->id};
            // Every normal star is won, so the last map is offered again, or number 0 when there
            // are no maps.
            return {Maps.empty() ? 0 : Maps.back().id};
    }
    return {};
}

// ---- stars ----

int ProgressRecord::GetNumberStar(int star, StarType starType) {
    const ConfigMap& limits = Limits();
    const int from = starType == StarType::NORMAL ? 0
                     : starType == StarType::HARD ? limits.MaxNumberStarNormal
                                                  : limits.MaxNumberStarNightmare;
    const int to = starType == StarType::NORMAL ? limits.MaxNumberStarNormal
                   : starType == StarType::HARD ? limits.MaxNumberStarNightmare
                                                : limits.MaxNumberStarChallenge;
    // Cuts out the part of the running number that belongs to one type. For 5 stars, normal gives
    // 3 - 0 = 3, hard 5 - 3 = 2 and challenge 6 - 6 = 0.
    return std::clamp(star, from, to) - from;
}
int ProgressRecord::GetNumberStar(StarType starType) const {
    int sum = 0;
    for (const MapItem& map : Maps)  // the normal stars of the first battle ever are a gift
        if (starType != StarType::NORMAL || map.id != 0) sum += GetNumberStar(map.star, starType);
    return sum;
}
int ProgressRecord::GetNormalStar() const { return GetNumberStar(StarType::NORMAL); }
int ProgressRecord::GetNightmareStar() const { return GetNumberStar(StarType::HARD); }
int ProgressRecord::GetChallengeStar() const { return GetNumberStar(StarType::CHALLENGE); }

int ProgressRecord::GetLimitNumberStar(StarType starType) const {
    // A full map goes through the same split: 9 stars give 3 of the type, so 20 maps give 60.
    return static_cast<int>(Maps.size()) * GetNumberStar(Limits().MaxNumberStarChallenge, starType);
}
int ProgressRecord::GetMaxStar() const {
    return BuildSettings::Instance().LimitNumberMap * Limits().MaxNumberStarNormal;
}

// ---- god powers and upgrades ----

void Upgrade::Describe(Type<Upgrade>& t) {
    t.Base<BaseItem>();
    t.Field("level", &Upgrade::level).Json("l");
    t.Field("itemLevels", &Upgrade::itemLevels).Json("11");
}
int Upgrade::GetItemLevel(int index) const {
    return index >= 0 && index < static_cast<int>(itemLevels.size()) ? itemLevels[static_cast<size_t>(index)]
                                                                     : 0;
}
void Upgrade::SetItemLevel(int index, int value) {
    if (index < 0) return;
    const auto place = static_cast<size_t>(index);
    // Grows the list only as far as needed and fills the gap with 0: index 4 in an empty list
    // makes five entries. GetItemLevel reads 0 beyond the end, so a short list and one full of
    // zeros mean the same.
    if (itemLevels.size() <= place) itemLevels.resize(place + 1);
    itemLevels[place] = value;
}

PowerItem* ProgressRecord::GetPower(int itemId) {
    return itemId >= 0 && itemId < static_cast<int>(Powers.size()) ? &Powers[static_cast<size_t>(itemId)]
                                                                   : nullptr;
}

const Upgrade& ProgressRecord::UpgradeOf(const std::vector<Upgrade>& tree, int type) {
    // Static, since a reference to it is returned. Callers can read a level of any type without
    // checking for null.
    static const Upgrade none;
    return type >= 0 && type < static_cast<int>(tree.size()) ? tree[static_cast<size_t>(type)] : none;
}
bool ProgressRecord::IsComplete(const std::vector<Upgrade>& tree) {
    // Without the first check an empty tree would count as complete, because all_of is true for no
    // entries.
    return !tree.empty() && std::all_of(tree.begin(), tree.end(), [](const Upgrade& upgrade) {
        return upgrade.level == ConfigStatics::UPGRADE_MAX_LEVEL;
    });
}

bool ProgressRecord::CheckCanUpgrade() const {
    return CanUpgrade(StarType::NORMAL) || CanUpgrade(StarType::HARD) || CanUpgrade(StarType::CHALLENGE);
}

void ProgressRecord::ResetUpgrade() {
    for (auto* tree : {&TowerUpgrades, &PowerUpUpgrades, &TowerUpgradesPurple}) {
        // Replaces every entry, so bought levels are gone and the ids have to be numbered again.
        // Stars and unlock flags are not touched.
        tree->assign(ConfigStatics::UPGRADE_MAX_NUMBER, {});
        for (size_t i = 0; i < tree->size(); ++i) (*tree)[i].id = static_cast<int>(i);
    }
}

// ---- the record ----

void ProgressRecord::Describe(Type<ProgressRecord>& t) {
    t.Field("Heroes", &ProgressRecord::Heroes).Json("he");
    t.Field("Maps", &ProgressRecord::Maps).Json("ma");
    t.Field("Items", &ProgressRecord::Powers).Json("it");
    t.Field("TowerUpgrades", &ProgressRecord::TowerUpgrades).Json("up");
    t.Field("PowerUpUpgrades", &ProgressRecord::PowerUpUpgrades).Json("po");
    t.Field("isUnlockLandMine", &ProgressRecord::isUnlockLandMine).Json("lm");
    t.Field("unlockPowerUpUpgrade", &ProgressRecord::unlockPowerUpUpgrade).Json("ul");
    t.Field("UnlockTowerUpgradeStarPurple", &ProgressRecord::UnlockTowerUpgradeStarPurple).Json("00");
    t.Field("TowerUpgradesPurple", &ProgressRecord::TowerUpgradesPurple).Json("01");
    t.Field("hadShowAnimationSideMap", &ProgressRecord::hadShowAnimationSideMap).Json("02");
    t.Field("autoSkillData", &ProgressRecord::autoSkillData).Json("au");
    t.Field("hasSeenFeastScenes", &ProgressRecord::hasSeenFeastScenes).Json("03");
    t.Computed<&ProgressRecord::HadShowAnimationSideMap>("HadShowAnimationSideMap");
}

void ProgressRecord::InitData() {
    const BaseData& data = BaseData::Instance();
    Heroes.clear();
    for (const BaseHeroData* hero : data.GetTableRows<TableKind::Hero>()) Heroes.emplace_back(hero->id);
    for (HeroItem& hero : Heroes) {
        hero.SetUnlock(IsGift(hero.id));
        // The constructor leaves passive skills at 0, so this hero gets the first level of each
        // here.
        if (IsSkipped(hero)) hero.LearnFirstLevels();
    }
    Maps.clear();
    Maps.resize(static_cast<size_t>(data.configMap.MaxNumberMap));
    for (size_t i = 0; i < Maps.size(); ++i) {
        Maps[i].id = static_cast<int>(i);
        // Map 0 gets -1, which is no map, and map 5 waits for map 4.
        Maps[i].requireMapId = Maps[i].id - 1;
    }
    Powers.clear();
    // He begins with two of each god power.
    for (int i = 0; i < data.configItem.MaxNumberItem; ++i) Powers.emplace_back(i, 2, ItemType::Ruby);
    ResetUpgrade();
    unlockPowerUpUpgrade.assign(ConfigStatics::UPGRADE_MAX_NUMBER, false);
    // The resize fills only the places it adds: the first UPGRADE_MAX_NUMBER flags stay false and
    // as many again are true.
    unlockPowerUpUpgrade.resize(2 * ConfigStatics::UPGRADE_MAX_NUMBER, true);
    UnlockTowerUpgradeStarPurple.assign(ConfigStatics::UPGRADE_MAX_NUMBER, false);
    autoSkillData = {};
}

// Expects the lists as InitData made them, since stored values only fill entries that are there.
// unlockPowerUpUpgrade is not taken over and keeps its fixed pattern.
void ProgressRecord::InsertData(const ProgressRecord& loaded) {
    Heroes.InsertData(loaded.Heroes, [](HeroItem& hero, const HeroItem& stored) { hero.InsertData(stored); });
    Maps.InsertData(loaded.Maps, [](MapItem& map, const MapItem& stored) { map.star = stored.star; });
    Powers.InsertData(loaded.Powers, TakeOver<PowerItem>);
    Merge(TowerUpgrades, loaded.TowerUpgrades);
    Merge(PowerUpUpgrades, loaded.PowerUpUpgrades);
    Merge(TowerUpgradesPurple, loaded.TowerUpgradesPurple);
    isUnlockLandMine = loaded.isUnlockLandMine;
    // This list is replaced whole, with its length, so an empty stored one must not wipe out the
    // flags set by InitData.
    if (!loaded.UnlockTowerUpgradeStarPurple.empty())
        UnlockTowerUpgradeStarPurple = loaded.UnlockTowerUpgradeStarPurple;
    hadShowAnimationSideMap = loaded.hadShowAnimationSideMap;
    autoSkillData = loaded.autoSkillData;
    hasSeenFeastScenes = loaded.hasSeenFeastScenes;
}
