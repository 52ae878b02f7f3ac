/*
 * Runs the book's pages of enemies, towers and tips, and hands the rune rows to their own page. A
 * menu card calls Open, which picks a tab; the tab's change reaches ShowContent, which turns on
 * one page and fills it. The unit page keeps pointers to table rows in `units` and the position
 * read in `dataIndex`. The list draws its cells from these two, and a click comes back through
 * OnSelectUnit, which redraws the list and writes the details. The tips page works the same way
 * with an index alone.
 */
#include "home/encyclopedia.h"

#include "battle/enemies/base_enemy.h"
#include "data/base_data.h"
#include "data/formulas/stats_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "data/records/units.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/widgets/says_name.h"
#include "home/guide_runes.h"
#include "player/base_user.h"
#include "progression/enhancement/tower_enhancement.h"

REGISTER_COMPONENT(GuideUnitItemUI);
REGISTER_COMPONENT(GuideTowerVoices);
REGISTER_COMPONENT(GuideContentUnit);
REGISTER_COMPONENT(GameplayTipItemUI);
REGISTER_COMPONENT(GameplayTipsContent);
REGISTER_COMPONENT(EncyclopediaScene);

static const FeatureRow<WorldMapDoor> kBookDoor{{
    .place = DoorPlace::Folded,
    .order = 5,
    .button = "BookButton",
    .icon = "UI/book",
    .text = "worldmap/book",
    .scene = SceneNameConstants::ENCYCLOPEDIA,
    .isPopup = true,
    .countsTime = true,
}};

// Tail of the text keys for a tower's name, description and skills: id 2 in row 3 of its type
// gives "2_3". The texts must be keyed by this same pair.
static std::string TowerKey(const BaseTowerData& tower) {
    return std::to_string(tower.id) + "_" + std::to_string(tower.RowOfType());
}
// A tower is known by its id together with its row, so one row of a type can be known while the
// next is not. An enemy is known by id alone, which makes him known on the three difficulties at
// once.
static bool IsKnown(const BaseUnitData& unit) {
    const Guide& guide = BaseUser::Instance().GuideData;
    if (auto* tower = dynamic_cast<const BaseTowerData*>(&unit))
        return guide.CheckUnlockTower(tower->id, tower->RowOfType());
    return guide.IsEnemyUnlocked(unit.id);
}
static std::string IconOf(const BaseUnitData& unit) {
    if (auto* tower = dynamic_cast<const BaseTowerData*>(&unit))
        return PathUtils::GuideTowerIcon(tower->id, tower->RowOfType());
    return PathUtils::GuideEnemyIcon(unit.id);
}

// ---- one of the list ----

void GuideUnitItemUI::Describe(Type<GuideUnitItemUI>& t) {
    t.Base<Component>();
    t.Field("frame", &GuideUnitItemUI::frame);
    t.Field("guideIcon", &GuideUnitItemUI::guideIcon);
    t.Field("questionMark", &GuideUnitItemUI::questionMark);
    t.Field("chosen", &GuideUnitItemUI::chosen);
    t.Action("OnClickUnit", &GuideUnitItemUI::OnClickUnit);
}

// An empty icon string is the one sign for an unknown unit: it greys the frame, hides the icon and
// shows the question mark. Both branches are set on each call, because a cell may have shown
// another unit before.
void GuideUnitItemUI::SetData(int index, const std::string& icon, bool isChosen) {
    dataIndex = index;
    frame->color = icon.empty() ? Color::FromHex(0xB4B0B8) : Color{};
    guideIcon->Object().SetActive(!icon.empty());
    // Left alone when the icon is empty, since there is no sprite to look up and the image is
    // hidden anyway.
    if (!icon.empty()) guideIcon->sprite = Sprite::Find(icon);
    questionMark->SetActive(icon.empty());
    chosen->SetActive(isChosen);
}

// ---- enemies and towers ----

void GuideTowerVoices::Describe(Type<GuideTowerVoices>& t) {
    t.Base<Component>();
    t.Field("archerTower", &GuideTowerVoices::archerTower);
    t.Field("barrackTower", &GuideTowerVoices::barrackTower);
    t.Field("golemTower", &GuideTowerVoices::golemTower);
    t.Field("mageTower", &GuideTowerVoices::mageTower);
}

// The id is read as a TowerType. Whatever has no bank of its own falls through to the archers, so
// the result is a valid reference for unexpected ids too.
const std::vector<Sound>& GuideTowerVoices::GetTowerVoices(int id) const {
    const auto type = static_cast<TowerType>(id);
    return type == TowerType::Barrack ? barrackTower
           : type == TowerType::Mage  ? mageTower
           : type == TowerType::Golem ? golemTower
                                      : archerTower;
}

// Level and branch are added to give the place in the bank: level 3 with branch 1 asks for sound
// 4. If the bank holds four sounds, 4 lies outside and the last one is played. An empty bank gives
// an empty Sound, and that check must stay ahead of back().
Sound GuideTowerVoices::GetTowerVoice(int id, int level, int branch) const {
    const std::vector<Sound>& bank = GetTowerVoices(id);
    if (bank.empty()) return {};
    const int index = level + branch;
    return index >= 0 && index < std::ssize(bank) ? bank[static_cast<size_t>(index)] : bank.back();
}

void GuideContentUnit::Describe(Type<GuideContentUnit>& t) {
    t.Base<Component>();
    t.Field("list", &GuideContentUnit::list);
    t.Field("_iconImage", &GuideContentUnit::_iconImage);
    t.Field("_nameText", &GuideContentUnit::_nameText);
    t.Field("_skillText", &GuideContentUnit::_skillText);
    t.Field("_descriptionText", &GuideContentUnit::_descriptionText);
    t.Field("_hpText", &GuideContentUnit::_hpText);
    t.Field("_atkText", &GuideContentUnit::_atkText);
    t.Field("_defText", &GuideContentUnit::_defText);
    t.Field("_resText", &GuideContentUnit::_resText);
    t.Field("_moveSpdText", &GuideContentUnit::_moveSpdText);
    t.Field("_atkSpdText", &GuideContentUnit::_atkSpdText);
    t.Field("_rangeText", &GuideContentUnit::_rangeText);
    t.Field("_critRateText", &GuideContentUnit::_critRateText);
    t.Field("_critDamageText", &GuideContentUnit::_critDamageText);
    t.Field("difficultyPanel", &GuideContentUnit::difficultyPanel);
    t.Field("difficultyText", &GuideContentUnit::difficultyText);
    t.Field("voices", &GuideContentUnit::voices);
    t.Action("OnClickNextDifficulty", &GuideContentUnit::OnClickNextDifficulty);
    t.Action("OnClickPrevDifficulty", &GuideContentUnit::OnClickPrevDifficulty);
}

// Fills `units` from the table of the chosen difficulty; whatever is neither HELL nor NIGHTMARE
// reads the normal one. It does not redraw, so the caller must follow it with SetData or
// OnSelectUnit.
void GuideContentUnit::ReadEnemies() {
    const BaseData& data = BaseData::Instance();
    const auto& rows =
        selectedDifficulty == DifficultyType::HELL        ? data.GetTableRows<TableKind::EnemyChallenge>()
        : selectedDifficulty == DifficultyType::NIGHTMARE ? data.GetTableRows<TableKind::EnemyHard>()
                                                          : data.GetTableRows<TableKind::EnemyNormal>();
    units.clear();
    for (const BaseEnemyData* enemy : rows)
        if (enemy->id <= 99) units.push_back(enemy);  // gods have their own place
}

void GuideContentUnit::ShowEnemies() {
    ReadEnemies();
    SetData();
}

// The order of types here is the order in the list. Towers have no difficulty, so
// selectedDifficulty stays as it was for the next visit to the enemies.
void GuideContentUnit::ShowTowers() {
    units.clear();
    for (TowerType type :
         {TowerType::Archer, TowerType::Barrack, TowerType::Mage, TowerType::Golem, TowerType::Dragon})
        for (const BaseTowerData* tower :
             BaseData::Instance().GetTableRows<BaseTowerData>(GetTowerDataType(type)))
            units.push_back(tower);
    SetData();
}

// Starts a freshly filled list at its first unit. The two lambdas read `units` and `dataIndex`
// when they are called, so later changes need a Reload but no new lambdas.
void GuideContentUnit::SetData() {
    dataIndex = 0;
    list->count = [this] { return static_cast<int>(units.size()); };
    list->fill = [this](int index, SceneObject& cell) {
        auto& item = *cell.Get<GuideUnitItemUI>();
        const BaseUnitData& unit = *units[static_cast<size_t>(index)];
        item.SetData(index, IsKnown(unit) ? IconOf(unit) : "", index == dataIndex);
        // Cells are used again for other rows. Without clearing, one click would call OnSelectUnit
        // once for each time the cell had been filled.
        item.selected.Clear();
        item.selected += {this, &GuideContentUnit::OnSelectUnit};
    };
    list->Reload();
    // Writes the details of the first unit as if he had been clicked. With an empty list it
    // returns at its range check.
    OnSelectUnit(dataIndex);
}

// Steps must not be negative, because % would then give a negative difficulty. Going back is
// therefore two steps forward: from 0, (0 + 2) % 3 is 2, and from 2, (2 + 2) % 3 is 1.
void GuideContentUnit::ChangeDifficulty(int steps) {
    selectedDifficulty = static_cast<DifficultyType>((static_cast<int>(selectedDifficulty) + steps) % 3);
    // The pointers in `units` belong to the table of the former difficulty, so they are read anew
    // before the details are written. The position is kept, so that the same place in the list can
    // be compared.
    ReadEnemies();
    OnSelectUnit(dataIndex);
}

// Common end of a click, a new list and a new difficulty. An index outside `units` changes
// nothing.
void GuideContentUnit::OnSelectUnit(int index) {
    if (index < 0 || index >= static_cast<int>(units.size())) return;
    dataIndex = index;
    // Comes after dataIndex is set, because the fill lambda compares with it to place the rim of
    // the chosen cell.
    list->Reload(true);
    const BaseUnitData& unit = *units[static_cast<size_t>(index)];
    const bool isLock = !IsKnown(unit);
    _iconImage->sprite = Sprite::Find(isLock ? PathUtils::GuideUnknown() : IconOf(unit));
    // `units` is filled by ReadEnemies and ShowTowers alone, so whatever is not a tower is an
    // enemy. That is what the static_cast below rests on; a third kind of unit would need a branch
    // of its own.
    if (auto* tower = dynamic_cast<const BaseTowerData*>(&unit))
        ShowTower(*tower);
    else
        ShowEnemy(static_cast<const BaseEnemyData&>(unit));
    ShowProperties(unit, isLock);
}

// Name, skill and description are hidden one by one for an unknown enemy, but the difficulty can
// still be changed.
void GuideContentUnit::ShowEnemy(const BaseEnemyData& enemy) {
    const std::string id = std::to_string(enemy.id);
    const bool isKnown = IsKnown(enemy);
    _nameText->SetText(isKnown ? LocalizeUtils::GetEnemyName(enemy.id) : "???");
    _skillText->SetText(isKnown ? LocalizeUtils::GetText(std::string(LocalizeKey::ENEMY_SKILL) + id) : "???");
    _descriptionText->SetText(isKnown ? LocalizeUtils::GetText(std::string(LocalizeKey::ENEMY_DETAILS) + id)
                                      : "???");
    difficultyPanel->SetActive(true);
    difficultyText->SetText(LocalizeUtils::GetDifficultyText(selectedDifficulty));
}

// An unknown tower gets a description of its own that tells of the lock, where an unknown enemy
// gets question marks.
void GuideContentUnit::ShowTower(const BaseTowerData& tower) {
    const std::string key = TowerKey(tower);
    const bool isKnown = IsKnown(tower);
    _nameText->SetText(isKnown ? LocalizeUtils::GetText(std::string(LocalizeKey::TOWER_NAME) + key) : "???");
    _descriptionText->SetText(LocalizeUtils::GetText(isKnown
                                                         ? std::string(LocalizeKey::TOWER_DESCRIPTION) + key
                                                         : std::string(LocalizeKey::TOWER_DESCRIPTION_LOCK)));
    // Starts empty for a known tower, so that the first skill found stands alone and the second is
    // joined to it by the list format. For an unknown one the question marks stay, as the loop
    // adds nothing.
    std::string skills = isKnown ? "" : "???";
    for (const char* skill : {"_0", "_1"}) {
        const std::string name =
            LocalizeUtils::GetText(std::string(LocalizeKey::TOWER_SKILL_NAME) + key + skill);
        // A tower may have one skill or none: a key that gives an empty text is passed over.
        if (!isKnown || name.empty()) continue;
        skills =
            skills.empty() ? name : LocalizeUtils::GetFormattedText("default/format_list", {skills, name});
    }
    _skillText->SetText(skills);
    difficultyPanel->SetActive(false);
    // Speaks on each selection of a known tower, also on the one that SetData makes when the page
    // opens.
    if (isKnown)
        SoundManager::Instance().PlayVoiceSound(voices->GetTowerVoice(tower.id, tower.level, tower.branch));
}

// As the next battle brings it: a tower with the player's upgrades, an enemy as tough as his kind comes.
static UnitStats StatsInBattle(const BaseUnitData& unit) {
    if (auto* tower = dynamic_cast<const BaseTowerData*>(&unit))
        return TowerExtensions::StatsInBattle(*tower);
    // A copy of the stats, so that the new health does not get into the row of the table.
    UnitStats stats = unit;
    // Whether he is a boss and which map is his home stand on the enemy's template, not in his
    // row. Without a template or its BaseEnemy the health of the row is shown unchanged.
    const SceneObject* model = FindTemplate(TemplatePaths::Enemy(unit.id));
    const BaseEnemy* enemy = model ? model->Get<BaseEnemy>() : nullptr;
    if (enemy) stats.health = StatsUtils::GetEnemyHealth(unit.health, enemy->IsBoss(), enemy->homeMap);
    return stats;
}

// Each value goes through `show`, which handles the card as well as the text. A locked unit gets
// "?" for its values, while its cards are still shown or hidden by its real stats.
void GuideContentUnit::ShowProperties(const BaseUnitData& unit, bool isLock) {
    auto show = [isLock](const Ref<Label>& label, StatType stat, const std::string& value,
                         bool isShown = true) {
        SceneObject& card = *label->Object().Parent();
        // The label's parent is the card. Hiding the label alone would leave an empty card, so a
        // label must stay a direct child of its card in the scene.
        card.SetActive(isShown);
        card.Get<SaysName>()->words = LocalizeUtils::GetStatName(stat);
        label->SetText(isLock ? "?" : value);
    };
    // Cuts off the fraction and does not round: 99.9 is shown as 99.
    auto whole = [](float value) { return Wording::Number(static_cast<int>(value)); };
    // At most two decimals and then the word: 1.25 becomes "1.25 (word)".
    auto inWords = [](float value, const std::string& word) {
        return *Wording::Fill("{0:0.##} ({1})", {value, word});
    };
    const auto* tower = dynamic_cast<const BaseTowerData*>(&unit);
    const UnitStats stats = StatsInBattle(unit);
    const bool hasBody = !tower || tower->GetTowerType() == TowerType::Barrack;  // somebody who can be hit
    show(_hpText, StatType::HEALTH, whole(stats.health), hasBody);
    show(_defText, StatType::ARMOR, whole(stats.armor), hasBody);
    show(_resText, StatType::RESISTANCE, whole(stats.resistance), hasBody);
    // Hidden for a tower, even one with soldiers.
    show(_moveSpdText, StatType::MOVE_SPEED,
         inWords(stats.moveSpeed, DescriptionUtils::GetMoveText(stats.moveSpeed)), !tower);

    // Melee damage below 1 counts as none, and the ranged value takes its place. With melee 0 to 0
    // and ranged 12 to 18, the card shows 12 to 18.
    const float least = stats.minDamage < 1 ? stats.minRangedDamage : stats.minDamage;
    const float most = stats.maxDamage < 1 ? stats.maxRangedDamage : stats.maxDamage;
    std::string damage = DescriptionUtils::GetDamageText(least, most);
    // Whoever has both gets two lines, melee first and ranged below, with the double sign. A
    // locked unit keeps the single sign, because its text is one "?".
    const bool strikesAndShoots = !isLock && stats.minDamage >= 1 && stats.minRangedDamage > 0;
    if (strikesAndShoots)
        damage += "\n" + DescriptionUtils::GetDamageText(stats.minRangedDamage, stats.maxRangedDamage);
    SceneObject& attack = *_atkText->Object().Parent();
    attack.FindByName("both_signs")->SetActive(strikesAndShoots);
    attack.FindByName("sign")->SetActive(!strikesAndShoots);
    // Set even while this sign is hidden, so that it does not depend on the unit shown before.
    attack.FindByName("sign")->Get<Image>()->sprite =
        Sprite::Find(stats.minDamage < 1 ? "UI/ranged" : "UI/melee");
    // A unit with neither kind of damage has no damage card.
    show(_atkText, StatType::DAMAGE, damage, stats.minDamage >= 1 || stats.minRangedDamage > 0);
    // The row holds the time of one attack and the card shows its inverse: 0.5 gives 2. Zero is
    // caught first, as it cannot be divided by. The word is chosen from the time, not from the
    // inverse.
    show(_atkSpdText, StatType::ATTACK_SPEED,
         stats.attackTime == 0
             ? "0"
             : inWords(1 / stats.attackTime, DescriptionUtils::GetAttackSpeedText(stats.attackTime)));
    show(_rangeText, StatType::ATTACK_RANGE,
         inWords(stats.attackRange, DescriptionUtils::GetRangeText(stats.attackRange)));
    // Chance and damage are kept as fractions: 0.25 is shown as 25 percent.
    show(_critRateText, StatType::CRIT_RATE, Wording::Percent(static_cast<int>(stats.critChance * 100)));
    show(_critDamageText, StatType::CRIT_DAMAGE, Wording::Percent(static_cast<int>(stats.critDamage * 100)));
}

// ---- tips ----

void GameplayTipItemUI::Describe(Type<GameplayTipItemUI>& t) {
    t.Base<Component>();
    t.Field("NameLb", &GameplayTipItemUI::NameLb);
    t.Field("selectedImg", &GameplayTipItemUI::selectedImg);
    t.Action("OnClickTip", &GameplayTipItemUI::OnClickTip);
}

// The number of the tip is kept for the click and also ends the text key of its title, so titles
// are numbered from 0.
void GameplayTipItemUI::SetData(int tip, bool isChosen) {
    index = tip;
    NameLb->SetText(std::string(LocalizeKey::ENCYCLOPEDIA_GAMEPLAY_TIP_TITLE) + std::to_string(tip));
    selectedImg->SetActive(isChosen);
}

void GameplayTipsContent::Describe(Type<GameplayTipsContent>& t) {
    t.Base<Component>();
    t.Field("Scroller", &GameplayTipsContent::Scroller);
    t.Field("TipNameLb", &GameplayTipsContent::TipNameLb);
    t.Field("TipLb", &GameplayTipsContent::TipLb);
    t.Field("TipImg", &GameplayTipsContent::TipImg);
    t.Field("NumberTips", &GameplayTipsContent::NumberTips);
}

// Shows NumberTips tips, numbered from 0. The count is set in the scene, so texts and pictures
// must exist up to NumberTips - 1.
void GameplayTipsContent::SetData() {
    Scroller->count = [this] { return NumberTips; };
    Scroller->fill = [this](int index, SceneObject& cell) {
        auto& item = *cell.Get<GameplayTipItemUI>();
        item.SetData(index, index == currentIndex);
        // As in the list of units, a reused cell must drop its former listener before it gets one.
        item.selected.Clear();
        item.selected += {this, &GameplayTipsContent::HandleOnClickItem};
    };
    Scroller->Reload();
    HandleOnClickItem(0);
}

// The index goes in first, since the reload reads it to mark the chosen tip. It then picks title,
// text and picture, which must share one numbering.
void GameplayTipsContent::HandleOnClickItem(int index) {
    currentIndex = index;
    Scroller->Reload(true);
    TipNameLb->SetText(std::string(LocalizeKey::ENCYCLOPEDIA_GAMEPLAY_TIP_TITLE) + std::to_string(index));
    TipLb->SetText(std::string(LocalizeKey::ENCYCLOPEDIA_GAMEPLAY_DESCRIPTION) + std::to_string(index));
    TipImg->sprite = Sprite::Find(PathUtils::EncyclopediaTips(index));
}

// ---- the book ----

void EncyclopediaScene::Describe(Type<EncyclopediaScene>& t) {
    t.Base<SSController>();
    t.Field("contentMenuGo", &EncyclopediaScene::contentMenuGo);
    t.Field("contentInfoGo", &EncyclopediaScene::contentInfoGo);
    t.Field("unitsContent", &EncyclopediaScene::unitsContent);
    t.Field("runesContent", &EncyclopediaScene::runesContent);
    t.Field("tipsContent", &EncyclopediaScene::tipsContent);
    t.Field("tabBar", &EncyclopediaScene::tabBar);
    t.Action("OnTabBarChanged", &EncyclopediaScene::OnTabBarChanged);
    t.Action("OnClickTips", &EncyclopediaScene::OnClickTips);
    t.Action("OnClickEnemies", &EncyclopediaScene::OnClickEnemies);
    t.Action("OnClickTowers", &EncyclopediaScene::OnClickTowers);
    t.Action("OnClickRunes", &EncyclopediaScene::OnClickRunes);
}

// Coming back to the book leads to the menu, whichever page was open before.
void EncyclopediaScene::OnEnable() {
    contentMenuGo->SetActive(true);
    contentInfoGo->SetActive(false);
}

// Does not fill the page itself: that is left to OnTabBarChanged, the one caller of ShowContent.
// The tabs must stand in the order of ContentType, because the number is cast both ways.
void EncyclopediaScene::Open(ContentType type) {
    contentMenuGo->SetActive(false);
    contentInfoGo->SetActive(true);
    tabBar->SetSelected(static_cast<int>(type));
}

void EncyclopediaScene::ShowContent(ContentType type) {
    tipsContent->Object().SetActive(type == ContentType::Tip);
    // Enemies and towers share one page object, which ShowEnemies or ShowTowers fills below.
    unitsContent->Object().SetActive(type == ContentType::Enemy || type == ContentType::Tower);
    runesContent->Object().SetActive(type == ContentType::Rune);
    const auto& runes = BaseData::Instance().GetTableRows<TableKind::RuneItem>();
    // The page is switched on before it is filled, and filled anew at each change of tab, so what
    // was unlocked meanwhile shows up.
    if (type == ContentType::Tip)
        tipsContent->SetData();
    else if (type == ContentType::Enemy)
        unitsContent->ShowEnemies();
    else if (type == ContentType::Tower)
        unitsContent->ShowTowers();
    else
        runesContent->SetData(std::vector<Data>(runes.begin(), runes.end()));
}
