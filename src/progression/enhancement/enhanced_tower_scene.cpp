/*
 * Lets the player raise the levels of his towers with hammers: a list of cards for one kind of
 * tower, a bench for the chosen one, and a popup with the bonuses for mastering a kind. A tab
 * fills the list; a card or a bench button hands its tower to SetDataContentEnhanced, which puts
 * it on the bench and redraws bench and buttons. There OnClickBtnEnhance checks, pays and raises
 * the level, in that order. TowerOnBench works out price and limit from the saved level at each
 * call, so a screen is up to date only after it has been filled again.
 */
#include "progression/enhancement/enhanced_tower_scene.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/player_changed.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/text/string_utils.h"
#include "framework/widgets/earning_card.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"

REGISTER_COMPONENT(ItemStatsTowerUI);
REGISTER_COMPONENT(ButtonViewTower);
REGISTER_COMPONENT(ItemViewEnhancedTowerUI);
REGISTER_COMPONENT(HammerPriceUI);
REGISTER_COMPONENT(ContentEnhanceTower);
REGISTER_COMPONENT(MasterBonusUI);
REGISTER_COMPONENT(MasterBuilderScene);
REGISTER_COMPONENT(EnhancedTowerScene);

static const FeatureRow<WorldMapDoor> kEnhanceDoor{{
    .place = DoorPlace::Menus,
    .order = 3,
    .button = "TowersButton",
    .icon = "UI/towers",
    .text = "worldmap/towers",
    .scene = SceneNameConstants::ENHANCE_TOWER,
    .isPopup = true,
}};

// ---- the hammers ----

namespace {

// Pointers to members let the same code serve each kind of hammer: price picks the column in a
// level's row, held and set reach the player's stock of that kind.
struct Hammer {
    const char* picture;
    int EnhanceUnitData::*price;
    int (Money::*held)() const;
    void (Money::*set)(int);
    bool IsEnough(const EnhanceUnitData& row, const Money& money) const {
        return (money.*held)() >= row.*price;
    }
};

// The order has to be that of HammerKind, because HammerOf takes the enum's value as the index:
// value 0 gets the bronze entry.
constexpr Hammer kHammers[] = {
    {"UI/hammer_bronze", &EnhanceUnitData::quantityBronzeHammer, &Money::BronzeHammer,
     &Money::SetBronzeHammer},
    {"UI/hammer_silver", &EnhanceUnitData::quantitySilverHammer, &Money::SilverHammer,
     &Money::SetSilverHammer},
    {"UI/hammer_gold", &EnhanceUnitData::quantityGoldHammer, &Money::GoldHammer, &Money::SetGoldHammer}};
const Hammer& HammerOf(HammerKind type) { return kHammers[static_cast<size_t>(type)]; }

}  // namespace

// What stands between a tower and its next level; empty when nothing does.
static std::string WhyNotEnhanced(TowerStage tower) {
    const TowerOnBench chosen{tower};
    // The limit is asked first, because Row() at the highest level still gives the last row, and
    // its price would be held against a tower that has nothing left to buy.
    if (chosen.IsLevelMax()) return LocalizeUtils::GetText(LocalizeKey::LIMIT_LEVEL);
    // Each kind has to suffice by itself. For a price of 10 bronze, 0 silver and 1 gold, a player
    // with 10, 0 and 1 can pay; with 50, 20 and 0 he cannot.
    const bool canPay = std::ranges::all_of(kHammers, [&](const Hammer& hammer) {
        return hammer.IsEnough(chosen.Row(), BaseUser::Instance().MoneyData);
    });
    return canPay ? ""
                  : "<color=#FF8A7A>" + LocalizeUtils::GetText(LocalizeKey::KEY_TEXT_NOT_ENOUGH_MATERIAL) +
                        "</color>\n" + LocalizeUtils::GetText("tower/where_hammers_come_from");
}

// ---- the towers ----

void ItemStatsTowerUI::Describe(Type<ItemStatsTowerUI>& t) {
    t.Base<Component>();
    t.Field("_iconStat", &ItemStatsTowerUI::_iconStat);
    t.Field("_textNumberStats", &ItemStatsTowerUI::_textNumberStats);
    t.Field("name", &ItemStatsTowerUI::name);
}

// The row's object is named after the stat alone, so the two damage rows of one tower carry the
// same object name and differ in icon and label.
void ItemStatsTowerUI::SetData(StatType stat, std::string valueStats, bool isMeleeAttack) {
    Object().name = ToText(stat);
    _iconStat->sprite = Sprite::Find(PathUtils::StatIcon(stat, isMeleeAttack));
    _textNumberStats->SetText(std::move(valueStats));
    // The label is optional: a layout without one shows just the icon and the value.
    if (name) name->SetText(TowerExtensions::NameStatsUnit(stat, isMeleeAttack));
}

// All that a tower has; of a locked one, nothing.
static void ShowNumbers(SceneObject& list, TowerStage tower) {
    const BaseTowerData& record = TowerExtensions::Record(tower);
    struct Number {
        StatType stat;
        bool isMelee = true;
    };
    // The rows appear in this order, as erasing keeps it. Damage stands here twice, once for melee
    // and once for ranged, and a tower shows whichever of them it has.
    std::vector<Number> numbers = {
        {StatType::HEALTH},        {StatType::MOVE_SPEED},      {StatType::ATTACK_SPEED},
        {StatType::ARMOR},         {StatType::RESISTANCE},      {StatType::DAMAGE},
        {StatType::DAMAGE, false}, {StatType::CRIT_RATE},       {StatType::CRIT_DAMAGE},
        {StatType::LIFE_STEAL},    {StatType::ATTACK_RANGE},    {StatType::TIME_RESPAWN},
        {StatType::IGNORE_DEF},    {StatType::IGNORE_MAGIC_RES}};
    const bool isUnlocked = TowerExtensions::IsTowerUnlocked(tower);
    const bool hasTroops = tower.towerType == TowerType::Barrack || tower.towerType == TowerType::Dragon;
    // A stat goes when even the upper end of its range is not above zero: 0 to 0 disappears, 0 to
    // 5 stays. For a locked tower the first condition removes everything, so the list is filled
    // with no rows.
    std::erase_if(numbers, [&](const Number& number) {
        const auto [least, most] = record.GetValueStat(number.stat, number.isMelee);
        return !isUnlocked || std::max(least, most) <= 0 ||
               (number.stat == StatType::HEALTH && !hasTroops) ||  // nobody hits a tower
               (number.stat == StatType::LIFE_STEAL && tower.towerType != TowerType::Barrack);
    });
    Fill<ItemStatsTowerUI>(list, numbers, [&](ItemStatsTowerUI& row, const Number& number) {
        row.SetData(number.stat, TowerExtensions::StatsUnit(record, number.stat, number.isMelee, false),
                    number.isMelee);
    });
}

void ButtonViewTower::Describe(Type<ButtonViewTower>& t) {
    t.Base<BaseButtonUI>();
    t.Field("_iconTower", &ButtonViewTower::_iconTower);
    t.Field("_textLevel", &ButtonViewTower::_textLevel);
    t.Field("lockGo", &ButtonViewTower::lockGo);
    t.Field("_bgSelect", &ButtonViewTower::_bgSelect);
}

// Shared by the pictures of the master builder, the buttons beside the bench and, through the
// derived class, the cards of the list. The mark of selection is left alone here;
// SetDataButtonView sets it afterwards.
void ButtonViewTower::SetData(TowerStage tower, Callback<TowerStage> onSelect) {
    _dataViewTower = tower;
    _actionSelect = std::move(onSelect);
    const bool isUnlocked = TowerExtensions::IsTowerUnlocked(tower);
    _iconTower->sprite = TowerExtensions::GetSpriteTower(tower);
    _textLevel->SetText(Wording::Number(TowerExtensions::Level(tower)));
    // The label's parent is switched, not the label, so whatever else hangs under that parent is
    // hidden with the level of a locked tower.
    _textLevel->Object().Parent()->SetActive(isUnlocked);
    lockGo->SetActive(!isUnlocked);
}

void ButtonViewTower::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    ToBench();
}

void ButtonViewTower::ToBench() {
    const Callback<TowerStage> select = _actionSelect;  // it fills this button anew
    // The tower is passed as a copy for the same reason. From a bench button the call runs through
    // SetDataContentEnhanced and SetDataButtonView into SetData, which writes _dataViewTower while
    // the callback is still using its argument.
    select(TowerStage(_dataViewTower));
}

void ItemViewEnhancedTowerUI::Describe(Type<ItemViewEnhancedTowerUI>& t) {
    t.Base<ButtonViewTower>();
    t.Field("toBench", &ItemViewEnhancedTowerUI::toBench);
    t.Field("hammer", &ItemViewEnhancedTowerUI::hammer);
    t.Field("complete", &ItemViewEnhancedTowerUI::complete);
    t.Field("textName", &ItemViewEnhancedTowerUI::textName);
    t.Field("_contentStats", &ItemViewEnhancedTowerUI::_contentStats);
    t.Action("ToBench", &ItemViewEnhancedTowerUI::ToBench);
}

// The base class fills picture, level and lock; what follows sorts the card into one of three
// states: locked, open to enhancement, or complete.
void ItemViewEnhancedTowerUI::SetData(TowerStage tower, Callback<TowerStage> onSelect) {
    ButtonViewTower::SetData(tower, std::move(onSelect));
    const BaseTowerData& record = TowerExtensions::Record(tower);
    textName->SetText(record.MyName());

    const bool isUnlocked = TowerExtensions::IsTowerUnlocked(tower);
    // Level and number of rows are compared directly, since each row is one step: with five rows,
    // level 5 is the highest.
    const bool isMax = TowerExtensions::Level(tower) >= std::ssize(TowerExtensions::Levels(tower));
    toBench->Object().SetActive(isUnlocked && !isMax);
    // The button keeps the reason it would be refused. A locked tower gets none, as its button is
    // hidden anyway.
    toBench->whyNot = isUnlocked ? WhyNotEnhanced(tower) : "";
    // The last kind with a price wins, so a step for 3 bronze and 1 silver shows the silver
    // hammer. If no kind has a price, the picture stays as it was.
    for (const Hammer& kind : kHammers)
        if (TowerOnBench{tower}.Row().*kind.price > 0) hammer->sprite = Sprite::Find(kind.picture);
    complete->SetActive(isUnlocked && isMax);
    _iconTower->Object().SetScale(isUnlocked ? Vec2{1, 1} : Vec2{0.5f, 0.5f});  // the question mark is small
    ShowNumbers(*_contentStats, tower);
}

// ---- the chosen one ----

const TowerExtensions::Rows& TowerOnBench::DataEnhanceTowerSelect() const {
    return TowerExtensions::Levels(DataViewTowerSelect);
}

// The level counts the steps already taken. With five rows, levels 0 to 4 each have a step ahead,
// and at 5 there is none.
bool TowerOnBench::IsLevelMax() const {
    return LevelEnhanceTowerSelect() >= static_cast<int>(DataEnhanceTowerSelect().size());
}

// Gives the step that comes next: at level 2 it is rows[2], the third one. At the highest level it
// stays on the last row, so callers that show or charge a price must ask IsLevelMax first. There
// has to be at least one row.
const EnhanceUnitData& TowerOnBench::Row() const {
    const TowerExtensions::Rows& rows = DataEnhanceTowerSelect();
    return *rows.at(IsLevelMax() ? rows.size() - 1 : static_cast<size_t>(LevelEnhanceTowerSelect()));
}

// Takes no payment and checks no limit; OnClickBtnEnhance has done both before. The level is saved
// before PlayerChanged runs. From then on Row() gives the following step, though
// DataViewTowerSelect is the same.
void TowerOnBench::GainTowerLevel() const {
    UserTowerEnhanceData& record = BaseUser::Instance().UserTowerEnhanceData;
    const int next = LevelEnhanceTowerSelect() + 1;
    record.EnhanceLevelOf(DataViewTowerSelect.towerType, DataViewTowerSelect.id).RaiseEnhanceLevel(next);
    record.SaveData();
    PlayerChanged::Run();
}

void HammerPriceUI::Describe(Type<HammerPriceUI>& t) {
    t.Base<Component>();
    t.Field("_type", &HammerPriceUI::_type);
    t.Field("_textEnhance", &HammerPriceUI::_textEnhance);
}

int HammerPriceUI::GetNumHammerEnhance(const EnhanceUnitData& row) const {
    return row.*HammerOf(_type).price;
}
int HammerPriceUI::GetNumUserHammer(const Money& money) const { return (money.*HammerOf(_type).held)(); }
bool HammerPriceUI::IsEnoughQuantity(const EnhanceUnitData& row, const Money& money) const {
    return HammerOf(_type).IsEnough(row, money);
}

// A kind that this step does not need is hidden, so a price of 0 never stands on the bench.
void HammerPriceUI::SetText(const EnhanceUnitData& row, const Money& money) {
    const int price = GetNumHammerEnhance(row);
    Object().SetActive(price > 0);
    _textEnhance->SetText(StringUtils::PurseOfPrice(GetNumUserHammer(money), price));
}

// Does not check the stock: the caller must know that it suffices, or the count would go below
// zero. With 12 held and a price of 5, 7 are written back; a price of 0 writes the same number
// again. Each call saves.
void HammerPriceUI::PayHammers(const EnhanceUnitData& row, Money& money) const {
    (money.*HammerOf(_type).set)(GetNumUserHammer(money) - GetNumHammerEnhance(row));
    money.SaveData();
}

// ---- the bench ----

void ContentEnhanceTower::Describe(Type<ContentEnhanceTower>& t) {
    t.Base<Component>();
    t.Field("_iconTowerSelect", &ContentEnhanceTower::_iconTowerSelect);
    t.Field("textName", &ContentEnhanceTower::textName);
    t.Field("_textCurrentLevel", &ContentEnhanceTower::_textCurrentLevel);
    t.Field("_textNextLevel", &ContentEnhanceTower::_textNextLevel);
    t.Field("_textCurrentStat", &ContentEnhanceTower::_textCurrentStat);
    t.Field("_textNextStat", &ContentEnhanceTower::_textNextStat);
    t.Field("_iconArrow1", &ContentEnhanceTower::_iconArrow1);
    t.Field("_iconArrow2", &ContentEnhanceTower::_iconArrow2);
    t.Field("materials", &ContentEnhanceTower::materials);
    t.Field("button", &ContentEnhanceTower::button);
    t.Field("ahead", &ContentEnhanceTower::ahead);
    t.Field("complete", &ContentEnhanceTower::complete);
    t.Field("numbers", &ContentEnhanceTower::numbers);
    t.Field("cheer", &ContentEnhanceTower::cheer);
    t.Field("s_enhance", &ContentEnhanceTower::s_enhance);
    t.Field("s_master", &ContentEnhanceTower::s_master);
    t.Field("enhanced", &ContentEnhanceTower::enhanced);
    t.Action("OnClickBtnEnhance", &ContentEnhanceTower::OnClickBtnEnhance);
}

// Draws the bench from the saved level and the hammers held now, so it has to run again after
// either changes or another tower is chosen.
void ContentEnhanceTower::SetContentUI() {
    const TowerOnBench& chosen = _dataContentEnhance;
    const bool isMax = chosen.IsLevelMax();
    const EnhanceUnitData& row = chosen.Row();
    const BaseTowerData& tower = chosen.TowerDataSelect();
    _iconTowerSelect->sprite = TowerExtensions::GetSpriteTower(chosen.DataViewTowerSelect);
    textName->SetText(tower.MyName());
    for (const Ref<SceneObject>& part : ahead) part->SetActive(!isMax);
    complete->SetActive(isMax);
    // A finished tower shows all its numbers instead of a step. Going on would present the last
    // row, which it already has, as the next level.
    if (isMax) return ShowNumbers(*numbers, chosen.DataViewTowerSelect);

    const bool isMelee = tower.GetTowerType() == TowerType::Barrack;
    const std::string name =
        Wording::Named(TowerExtensions::NameStatsUnit(row.statsUnitEnum, isMelee)) + "\n";
    // Name and value share one text, with the value on a second line. The current text reads the
    // tower as it is; the next one below is given the row as well, so the player can compare the
    // two.
    _textCurrentStat->SetText(name + TowerExtensions::StatsUnit(tower, row.statsUnitEnum, isMelee));
    auto level = [](int number) {
        return fmt::format("{} {}", LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL), number);
    };
    _textCurrentLevel->SetText(level(chosen.LevelEnhanceTowerSelect()));
    _textNextLevel->SetText(level(chosen.LevelEnhanceTowerSelect() + 1));
    _textNextStat->SetText(name + TowerExtensions::StatsUnit(tower, row, isMelee));
    for (const Ref<HammerPriceUI>& hammer : materials) hammer->SetText(row, BaseUser::Instance().MoneyData);
    // The highest level has returned above, so here WhyNotEnhanced can only report missing
    // hammers, and the button looks too dear for that reason alone.
    button->isTooDear = !IsEnoughMaterials();
    _iconArrow1->color.a = _iconArrow2->color.a = button->isTooDear ? 0.5f : 1;
}

bool ContentEnhanceTower::IsEnoughMaterials() const {
    return WhyNotEnhanced(_dataContentEnhance.DataViewTowerSelect).empty();
}

void ContentEnhanceTower::OnClickBtnEnhance() {
    // Asked again at the click, because neither PayHammers nor GainTowerLevel would refuse. The
    // same text that explains the refusal is shown to the player.
    if (const std::string whyNot = WhyNotEnhanced(_dataContentEnhance.DataViewTowerSelect); !whyNot.empty())
        return Popups::ShowNotifyPopup(whyNot);
    TouchDelay::BeginForClicked();
    // All kinds are paid before the level rises, because Row() follows the level. At level 2 the
    // price is in rows[2]; after GainTowerLevel the same call would give rows[3], and he would pay
    // for the wrong step.
    for (const Ref<HammerPriceUI>& hammer : materials)
        hammer->PayHammers(_dataContentEnhance.Row(), BaseUser::Instance().MoneyData);
    _dataContentEnhance.GainTowerLevel();
    // Comes after the level is raised, so that the new level counts towards the bonus. The result
    // decides only how the success is celebrated.
    const bool isMaster =
        TowerExtensions::GrantMasterBonus(_dataContentEnhance.DataViewTowerSelect.towerType);
    // The bench is redrawn before enhanced is called, so whoever listens finds the new level and
    // prices already in place.
    SetContentUI();
    enhanced();
    Celebrate(isMaster);
}

void ContentEnhanceTower::Celebrate(bool isMaster) {
    SceneObject& tower = _iconTowerSelect->Object();
    // The effect goes beside the tower's picture under the same parent, and takes the first place
    // among the children there.
    cheer->Instantiate(*tower.Parent()).SetSiblingIndex(0);
    for (SceneObject* grown : {&tower, &_textCurrentLevel->Object()}) {
        // With quick clicks the punch from the last one may still be running; it is stopped so
        // that two do not pull at one scale.
        Tween::Stop(*grown);
        Tween::PunchScale(*grown, {0.18f, 0.18f}, 0.45f, 6).RealTime();
    }
    // One sound or the other is played: the master's replaces the usual one.
    SoundManager::Instance().PlaySound(isMaster ? s_master : s_enhance);
    if (isMaster) HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetText("tower/text_tower_master"));
}

// ---- the master builder ----

void MasterBonusUI::Describe(Type<MasterBonusUI>& t) {
    t.Base<Component>();
    t.Field("card", &MasterBonusUI::card);
    t.Field("level", &MasterBonusUI::level);
    t.Field("words", &MasterBonusUI::words);
    t.Field("count", &MasterBonusUI::count);
    t.Field("done", &MasterBonusUI::done);
    t.Field("ahead", &MasterBonusUI::ahead);
}

void MasterBuilderScene::Describe(Type<MasterBuilderScene>& t) {
    t.Base<SSController>();
    t.Field("towers", &MasterBuilderScene::towers);
    t.Field("bonuses", &MasterBuilderScene::bonuses);
}

// Expects the kind of tower that OnClickBtnTowerMaster passes along, and falls back on the archers
// when none is given.
void MasterBuilderScene::OnSet(const Data& given) {
    const auto kind = given.GetOr(TowerType::Archer);
    const std::vector<TowerStage> all = TowerExtensions::TowersOf(kind);
    // The empty callback is deliberate: these buttons serve as pictures and lead to no bench.
    Fill<ButtonViewTower>(*towers, all,
                          [](ButtonViewTower& picture, TowerStage tower) { picture.SetData(tower, {}); });
    const TowerExtensions::Rows& rows = TowerExtensions::MasterRows(kind);
    const int earned = TowerExtensions::IndexMaster(kind);
    Fill<MasterBonusUI>(*bonuses, InfoMaster::GetTextInfoMasterEnhance(kind),
                        [&](MasterBonusUI& bonus, const std::string& words, int i) {
                            // Texts and rows are matched by position, so MasterRows must have a
                            // row for each text that GetTextInfoMasterEnhance gives.
                            const int level = rows[static_cast<size_t>(i)]->level;
                            // Counts the towers that have come far enough for this bonus. For
                            // level 3, unlocked towers at 3, 4 and 2 beside a locked one make 2
                            // out of 4; the locked one still belongs to the total.
                            const auto there = std::ranges::count_if(all, [level](TowerStage tower) {
                                return TowerExtensions::IsTowerUnlocked(tower) &&
                                       TowerExtensions::Level(tower) >= level;
                            });
                            // earned is the index of the highest bonus reached, and those before
                            // it count as reached too: with 1, bonuses 0 and 1 are done and 2 is
                            // ahead. A value below 0 leaves them all ahead.
                            bonus.card->sprite = EarningCardPicture(i <= earned, false);
                            bonus.level->SetText(Wording::Number(level));
                            bonus.words->SetText(words);
                            bonus.count->SetText(StringUtils::PurseOfPrice(static_cast<double>(there),
                                                                           static_cast<int>(all.size())));
                            bonus.done->SetActive(i <= earned);
                            bonus.ahead->SetActive(i > earned);
                        });
}

// ---- the screen ----

void EnhancedTowerScene::Describe(Type<EnhancedTowerScene>& t) {
    t.Base<SSController>();
    t.Field("_btnTabs", &EnhancedTowerScene::_btnTabs);
    t.Field("_scrollRect", &EnhancedTowerScene::_scrollRect);
    t.Field("_contentBtnView", &EnhancedTowerScene::_contentBtnView);
    t.Field("_contentEnhanced", &EnhancedTowerScene::_contentEnhanced);
    t.Field("_btnBackContentEnhanced", &EnhancedTowerScene::_btnBackContentEnhanced);
    t.Action("OnClickBtnTabContent", &EnhancedTowerScene::OnClickBtnTabContent);
    t.Action("OnClickBtnCloseContentEnhance", &EnhancedTowerScene::OnClickBtnCloseContentEnhance);
    t.Action("OnClickBtnTowerMaster", &EnhancedTowerScene::OnClickBtnTowerMaster);
    t.Action("OnClickExit", &EnhancedTowerScene::OnClickExit);
    t.Action("SetDataButtonView", &EnhancedTowerScene::SetDataButtonView);
}

// The screen opens on the list. The shrinking that ShowBench(false) has just begun is stopped at
// once, so the player does not see a bench leave that he never opened.
void EnhancedTowerScene::OnSet(const Data&) {
    ShowBench(false);
    Tween::Stop(_contentEnhanced->Object(), true);
    // The kind chosen last is selected again. The cards are not filled here but in
    // OnClickBtnTabContent, the action for the tabs.
    _btnTabs->SetSelected(static_cast<int>(_typeCurrent));
}

// The tab's number is taken as the TowerType itself, so the tabs must stand in the order of that
// enum.
void EnhancedTowerScene::OnClickBtnTabContent(int type) {
    _typeCurrent = static_cast<TowerType>(type);
    CreateItemViewUpgradeTowerUI();
    // The list is halted before it goes back to the top; otherwise a swing left from the last kind
    // could carry the new cards away.
    _scrollRect->StopMoving();
    _scrollRect->SetOffset({0, 0});
    if (!_isShowEnhance) return;
    // No tower of the kind before may stay on the bench under this tab.
    const TowerStage first{_typeCurrent, 0};
    // With the first tower locked, the bench is closed before the call below. That call then shows
    // the notice about the lock and stops, since _isShowEnhance is already false.
    if (!TowerExtensions::IsTowerUnlocked(first)) ShowBench(false);
    SetDataContentEnhanced(first);
}

// Reads levels, prices and locks again for each card, so it also serves to refresh the list after
// something was enhanced.
void EnhancedTowerScene::CreateItemViewUpgradeTowerUI() {
    Fill<ItemViewEnhancedTowerUI>(
        *_scrollRect->content, TowerExtensions::TowersOf(_typeCurrent),
        [this](ItemViewEnhancedTowerUI& card, TowerStage tower) {
            card.Object().name = "TowerCard" + std::to_string(tower.id);
            card.SetData(tower, {this, &EnhancedTowerScene::SetDataContentEnhanced});
        });
}

void EnhancedTowerScene::SetDataButtonView() {
    auto fill = [this](ButtonViewTower& button, TowerStage tower) {
        button.Object().name = "BenchTower" + std::to_string(tower.id);
        button.SetData(tower, {this, &EnhancedTowerScene::SetDataContentEnhanced});
        // Compares with the tower on the bench, so DataViewTowerSelect must be set before the
        // buttons are filled.
        button._bgSelect->SetActive(tower == _contentEnhanced->_dataContentEnhance.DataViewTowerSelect);
    };
    // The buttons are kept in the order of TowersOf. SetDataContentEnhanced looks them up by
    // tower.id, so the ids of a kind must run from 0 in that same order.
    _listBtnView =
        Fill<ButtonViewTower>(*_contentBtnView->content, TowerExtensions::TowersOf(_typeCurrent), fill);
}

// Cards, bench buttons and tabs all end here. The choice is stored first, because both the bench
// and the marks on the buttons are drawn from it. An open bench is not shown again, so changing
// towers does not repeat its growing.
void EnhancedTowerScene::SetDataContentEnhanced(TowerStage tower) {
    if (TowerExtensions::IsTowerUnlocked(tower)) {
        _contentEnhanced->_dataContentEnhance.DataViewTowerSelect = tower;
        if (!_isShowEnhance) ShowBench(true);
        _contentEnhanced->SetContentUI();
        SetDataButtonView();
    } else {
        // The bench keeps the tower it had. If it is open, the code below still scrolls to the
        // locked one that was clicked.
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::KEY_TEXT_TOWER_BEING_LOCK));
    }
    if (!_isShowEnhance) return;
    // The grid is arranged now, so that the scrolling below measures the buttons where they belong
    // and not where they stood before the filling.
    _contentBtnView->content->Get<Grid>()->Arrange();
    ScrollExtensions::ScrollToCenterVertical(*_contentBtnView,
                                             _listBtnView.at(static_cast<size_t>(tower.id))->Object());
}

void EnhancedTowerScene::ShowBench(bool isShowEnhance) {
    constexpr float kSeconds = 0.35f;
    // The flag changes at once, although a closing bench takes another 0.35 seconds to shrink.
    // Clicks and the back key in that time already count as made on the list.
    _isShowEnhance = isShowEnhance;
    _btnBackContentEnhanced->SetActive(isShowEnhance);
    _scrollRect->Object().SetActive(!isShowEnhance);
    SceneObject& bench = _contentEnhanced->Object();
    bench.Get<CanvasGroup>()->catchesTouches = isShowEnhance;  // nothing is bought on a bench that is leaving
    // Needed above all when the bench is opened again while it is still closing: the old tween
    // would otherwise reach its end and call PutBenchAway on a bench in use.
    Tween::Stop(bench);
    if (isShowEnhance) {
        bench.SetActive(true);
        // Starts from almost nothing, so the bench grows from the same size to which closing
        // shrinks it.
        bench.SetScale({0.01f, 0.01f});
        Tween::Scale(bench, {1, 1}, kSeconds).SetEase(Ease::OutBack).RealTime();
    } else {
        // The bench is put away only when the shrinking ends; doing it here would cut the movement
        // off.
        Tween::Scale(bench, {0.01f, 0.01f}, kSeconds)
            .SetEase(Ease::InBack)
            .RealTime()
            .OnEnd({this, &EnhancedTowerScene::PutBenchAway});
    }
}

void EnhancedTowerScene::OnClickBtnCloseContentEnhance() {
    ShowBench(false);
    // The cards still show the levels and prices from before the bench was opened, so they are
    // filled again.
    CreateItemViewUpgradeTowerUI();
}

// First away from the bench, then out of the workshop.
bool EnhancedTowerScene::HandleBackKey() {
    // False tells the caller that nothing was closed here, and leaves him to close the screen.
    if (!_isShowEnhance) return false;
    OnClickBtnCloseContentEnhance();
    return true;
}
void EnhancedTowerScene::OnClickExit() {
    // The button goes the same two steps as the back key: with the bench open, the first click
    // only returns to the list.
    if (!HandleBackKey()) Close();
}

void EnhancedTowerScene::OnClickBtnTowerMaster() {
    // The kind under the current tab goes along as data, and MasterBuilderScene::OnSet reads it.
    SSSceneManager::Instance().PopUp("MasterBuilderScene", _typeCurrent);
}
