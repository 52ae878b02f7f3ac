/*
 * Draws the upgrade screen and carries out its purchases and resets. A scene holds one panel per
 * tab, and each panel works on one tree of the player's progress record through a table of member
 * pointers, so the same code serves all three trees. The choice of kind and item lives in the
 * panel; price, star requirement, texts and icon are all worked out from it at the moment they are
 * asked for. A click changes the choice, then the scene redraws everything. A purchase or reset
 * changes the record, queues the saves and redraws, and leaving the screen announces the change
 * once.
 */
#include "progression/upgrades/upgrade_scene.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/player_changed.h"
#include "data/records/power_items.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "player/due_upgrades.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(UpgradeItemUI);
REGISTER_COMPONENT(UpgradePanel);
REGISTER_COMPONENT(UpgradeScene);

// The door and the badge row below meet through BadgeType::Upgrade, so both have to keep the same
// type.
static const FeatureRow<WorldMapDoor> kUpgradeDoor{{
    .place = DoorPlace::Menus,
    .order = 4,
    .button = "BtnMenuUpgrade",
    .icon = "UI/upgrades",
    .text = "worldmap/upgrades",
    .badge = BadgeType::Upgrade,
    .scene = SceneNameConstants::UPGRADE,
    .countsTime = true,
}};
static const FeatureRow<WorldMapBadge> kUpgradeBadge{{
    .order = 3,
    .type = BadgeType::Upgrade,
    .count = [] { return BaseUser::Instance().ProgressData.CheckCanUpgrade(); },
}};

// ---- one upgrade ----

void UpgradeItemUI::Describe(Type<UpgradeItemUI>& t) {
    t.Base<Component>();
    t.Field("disc", &UpgradeItemUI::disc);
    t.Field("img", &UpgradeItemUI::img);
    t.Field("unlockGo", &UpgradeItemUI::unlockGo);
    t.Field("lbStar", &UpgradeItemUI::lbStar);
    t.Field("lockGo", &UpgradeItemUI::lockGo);
    t.Field("lineGo", &UpgradeItemUI::lineGo);
    t.Field("selected", &UpgradeItemUI::selected);
    t.Action("OnClickItem", &UpgradeItemUI::OnClickItem);
}

// Level 0 reads "I" just like level 1, since an upgrade not yet bought is shown with the level
// that the first purchase gives. Anything above 5 is clamped to the entry for the maximum.
std::string UpgradeItemUI::GetItemLevel(int itemLevel) {
    static constexpr const char* kNames[] = {"I", "I", "II", "III", "IV", "default/max"};
    return LocalizeUtils::Translate(kNames[std::clamp(itemLevel, 0, 5)]);
}

void UpgradeItemUI::SetData(int itemLevel, bool isOpen, bool isAvailable, bool isSelected) {
    // Grey means out of reach: neither open nor next in turn. One that could be opened now keeps
    // its colours although it has no level yet.
    disc->isGrey = img->isGrey = !isOpen && !isAvailable;
    unlockGo->SetActive(isOpen);
    lbStar->SetText(GetItemLevel(itemLevel));
    lockGo->SetActive(!isOpen && !isAvailable);
    if (lineGo) lineGo->SetActive(isOpen);
    selected->SetActive(isSelected);
}

void UpgradeItemUI::OnClickItem() {
    // The choice has to move first, because the scene's SetData reads the price, texts and icon of
    // whatever the panel has chosen.
    Object().GetInParents<UpgradePanel>()->Select(*this);
    Object().GetInParents<UpgradeScene>()->SetData();
}

// ---- one tree ----

namespace {

// What differs between the trees. The member pointers are applied to the player's ProgressData and
// MoneyData, so a row holds no player state itself. `total` is a method that is compared with
// requirements, while `remaining` is a plain number that purchases lower.
struct Tree {
    std::vector<Upgrade> ProgressRecord::*upgrades;
    TableKind stars;
    int (Money::*total)() const;
    int Money::*remaining;
    std::string_view texts, source;
    EventID event;
};
// The enum value is used directly as the index, without a range check, so the rows must stay in
// the order of StarType and a new type needs a row here.
const Tree kTrees[] = {
    // by StarType
    {&ProgressRecord::TowerUpgrades, TableKind::TowerUpgradeStar, &Money::Star, &Money::StarsLeft, "upgrade/",
     AnalyticsConstants::upgrade_tower, EventID::UpgradeStarSilver},
    {&ProgressRecord::PowerUpUpgrades, TableKind::PowerUpUpgradeStar, &Money::NightmareStar,
     &Money::NightmareStarsLeft, "power_up_upgrade/", AnalyticsConstants::upgrade_power,
     EventID::UpgradeStarGold},
    {&ProgressRecord::TowerUpgradesPurple, TableKind::TowerUpgradePurpleStar, &Money::HellStar,
     &Money::HellStarsLeft, "tower_upgrade_purple/", AnalyticsConstants::upgrade_purple,
     EventID::UpgradeStarPurple},
};
const Tree& Of(StarType tree) { return kTrees[static_cast<size_t>(tree)]; }

// GetItemLevel has its text for the maximum at this same index, so the two must change together.
constexpr int kHighestLevel = 5;

const UpgradeSettings& Prices() { return Settings<UpgradeSettings>(); }

}  // namespace

void UpgradePanel::Describe(Type<UpgradePanel>& t) {
    t.Base<Component>();
    t.Field("tree", &UpgradePanel::tree);
}

std::vector<Upgrade>& UpgradePanel::Upgrades() const {
    // Member access binds tighter than `.*`, so the row's pointer is fetched first and then
    // applied to ProgressData. The result is a reference into the player's record: what callers
    // write there is the player's progress.
    return BaseUser::Instance().ProgressData.*Of(tree).upgrades;
}
std::vector<UpgradeItemUI*> UpgradePanel::Items() const {
    std::vector<UpgradeItemUI*> items;
    Object().ForEach<UpgradeItemUI>([&](UpgradeItemUI& item) { items.push_back(&item); }, true);
    return items;
}

// `level` counts the open items of a kind, and they open from left to right. With level 2, items 0
// and 1 are open and only item 2 can be available, provided the table has a row for the kind and
// data for that item.
bool UpgradePanel::IsAvailable(int category, int item) const {
    const auto* row = BaseData::Instance().GetTableRow<UpgradeItemData>(Of(tree).stars, category);
    return row && row->GetDataFromIndex(item) && item == Upgrades()[static_cast<size_t>(category)].level;
}

void UpgradePanel::SetData() {
    int place = 0;
    for (UpgradeItemUI* view : Items()) {
        // The position among the views decides which upgrade is drawn: the eighth view has place
        // 7, so it is kind 1, item 2. Adding, removing or reordering views in the tree shifts all
        // that follow.
        const int category = place / NODES, item = place % NODES;
        ++place;
        const Upgrade& upgrade = Upgrades()[static_cast<size_t>(category)];
        view->SetData(upgrade.GetItemLevel(item), item < upgrade.level, IsAvailable(category, item),
                      category == selectedCategory && item == selectedItem);
    }
}

// The reverse of the mapping in SetData: place 7 becomes kind 1, item 2. The item has to stand in
// this panel, as there is no answer here for one that is not found.
void UpgradePanel::Select(const UpgradeItemUI& item) {
    const auto items = Items();
    const int place = static_cast<int>(std::find(items.begin(), items.end(), &item) - items.begin());
    selectedCategory = place / NODES;
    selectedItem = place % NODES;
}

void UpgradePanel::SelectDue() {
    // CanUpgrade and Price read the chosen kind and item, so the search below moves the members
    // themselves instead of using local counters. Returning in the middle of it is what leaves the
    // found upgrade chosen.
    auto canBuy = [this] { return CanUpgrade() && BaseUser::Instance().MoneyData.Ruby() >= Price(); };
    if (canBuy()) return;
    const int category = selectedCategory, item = selectedItem;
    for (selectedCategory = 0; selectedCategory < std::ssize(Upgrades()); ++selectedCategory)
        for (selectedItem = 0; selectedItem < NODES; ++selectedItem)
            if (canBuy()) return;
    // Nothing can be bought, and the loops have run past the end, so the earlier choice must be
    // put back before anything indexes with it.
    selectedCategory = category;
    selectedItem = item;
}

bool UpgradePanel::HasAnyUpgrade() const {
    return std::any_of(Upgrades().begin(), Upgrades().end(), [](const Upgrade& u) { return u.level > 0; });
}
int UpgradePanel::ItemLevel() const {
    return Upgrades()[static_cast<size_t>(selectedCategory)].GetItemLevel(selectedItem);
}
int UpgradePanel::TotalStar() const { return (BaseUser::Instance().MoneyData.*Of(tree).total)(); }
int UpgradePanel::StarRequirement() const { return Prices().GetStar(tree, selectedItem, ItemLevel()); }
// The cost of the next level: at level 2 it asks for that of level 3. At the highest level it
// stays with the cost of level 5, so no price is looked up beyond it.
int UpgradePanel::Price() const { return Prices().GetCost(tree, std::min(ItemLevel() + 1, kHighestLevel)); }

// Adds up each level that was paid for. An upgrade at level 3 counts the costs of levels 1, 2 and
// 3; one at level 0 counts nothing.
int UpgradePanel::RubiesSpent() const {
    int rubies = 0;
    for (const Upgrade& upgrade : Upgrades())
        for (int item = 0; item < NODES; ++item)
            for (int level = 1; level <= upgrade.GetItemLevel(item); ++level)
                rubies += Prices().GetCost(tree, level);
    return rubies;
}

// Compares the stars in total, not those left. An item that is already open may be raised further;
// a closed one must be next in turn. Rubies are left to the callers.
bool UpgradePanel::CanUpgrade() const {
    if (TotalStar() < StarRequirement() || ItemLevel() >= kHighestLevel) return false;
    return selectedItem < Upgrades()[static_cast<size_t>(selectedCategory)].level ||
           IsAvailable(selectedCategory, selectedItem);
}

bool UpgradePanel::OnClickUpgrade() {
    BaseUser& user = BaseUser::Instance();
    // Taken before the levels change, because Price() follows the item's level and would name the
    // following level's cost afterwards.
    const BaseItem price(0, Price(), ItemType::Ruby);
    if (!CanUpgrade() || !user.MoneyData.RequirePrice(price)) return false;
    Upgrade& upgrade = Upgrades()[static_cast<size_t>(selectedCategory)];
    const auto* row = BaseData::Instance().GetTableRow<UpgradeItemData>(Of(tree).stars, selectedCategory);
    const int stars = row ? row->GetStarFromIndex(upgrade.level) : 0;
    user.MoneyData.*Of(tree).remaining -= stars;
    // Opening item 3 with three open gives max(3, 4) = 4. Raising item 0 again gives max(3, 1) =
    // 3, so the later items stay open.
    upgrade.level = std::max(upgrade.level, selectedItem + 1);
    upgrade.SetItemLevel(selectedItem, upgrade.GetItemLevel(selectedItem) + 1);
    RewardUtils::PayPrice(price, false, Of(tree).source, std::to_string(selectedItem));
    PostEvent(this, Of(tree).event, stars);
    return true;
}

// Clears the whole tree, not just the chosen kind, and leaves the choice where it is. Saving and
// redrawing are up to the caller.
void UpgradePanel::OnClickReset() {
    for (Upgrade& upgrade : Upgrades()) {
        upgrade.level = 0;
        upgrade.ResetAllItemLevel();
    }
    BaseUser::Instance().MoneyData.RefreshData();
}

// The kind is that of the choice, only the item is free. In the tree with "upgrade/", kind 1 and
// item 2 give the key "upgrade/upgrade_name_1_2".
std::string UpgradePanel::NameOf(int item) const {
    return LocalizeUtils::GetText(std::string(Of(tree).texts) + "upgrade_name_" +
                                  std::to_string(selectedCategory) + "_" + std::to_string(item));
}
std::string UpgradePanel::NeededBefore() const {
    // With level 2, items 0 to 2 need nothing, while item 4 gives the name of item 3. Item 0
    // passes for any level from 0 up, so the name before it is never asked for.
    const bool isNext = selectedItem <= Upgrades()[static_cast<size_t>(selectedCategory)].level;
    return isNext ? "" : NameOf(selectedItem - 1);
}
// Fetches the wording by tree, kind and item, then lets the data of that upgrade turn it into the
// description for `itemLevel`. The two tower trees look up their data by kind alone; god powers
// need the item too, and without data the text is empty.
std::string UpgradePanel::Text(std::string_view key, int itemLevel) const {
    const std::string text =
        LocalizeUtils::GetText(std::string(Of(tree).texts) + std::string(key) +
                               std::to_string(selectedCategory) + "_" + std::to_string(selectedItem));
    const auto kind = static_cast<UpgradeType>(selectedCategory);
    if (tree == StarType::NORMAL)
        return GetTowerUpgradeData(kind).GetDescription(selectedItem, itemLevel, text);
    if (tree == StarType::CHALLENGE)
        return GetTowerUpgradePurpleData(kind).GetDescription(selectedItem, itemLevel, text);
    const PowerUpUpgradeData* power = GetPowerUpUpgradeData(selectedCategory, selectedItem);
    return power ? power->GetDescription(selectedItem, itemLevel, text) : "";
}
std::string UpgradePanel::Description() const {
    // Before the first purchase this tells of level 1, as level 0 has nothing to describe.
    return Text("upgrade_description_", std::max(ItemLevel(), 1));
}
std::string UpgradePanel::NextDescription() const {
    if (ItemLevel() >= kHighestLevel) return "";
    return LocalizeUtils::GetText(LocalizeKey::NextLevel) +
           Text("upgrade_description_next_", std::max(ItemLevel() + 1, 2));
}
// Borrowed from the view in the tree, so its grey state is only right after the panel's SetData
// has run.
const Image& UpgradePanel::Icon() const {
    return *Items()[static_cast<size_t>(selectedCategory * NODES + selectedItem)]->img;
}

// ---- the screen ----

void UpgradeScene::Describe(Type<UpgradeScene>& t) {
    t.Base<SSController>();
    t.Field("panels", &UpgradeScene::panels);
    t.Field("badges", &UpgradeScene::badges);
    t.Field("tabBar", &UpgradeScene::tabBar);
    t.Field("upgradeIcon", &UpgradeScene::upgradeIcon);
    t.Field("upgradeDisc", &UpgradeScene::upgradeDisc);
    t.Field("upgradeNameLb", &UpgradeScene::upgradeNameLb);
    t.Field("upgradeLevelLb", &UpgradeScene::upgradeLevelLb);
    t.Field("upgradeDetailLb", &UpgradeScene::upgradeDetailLb);
    t.Field("upgradeNextDetailLb", &UpgradeScene::upgradeNextDetailLb);
    t.Field("nextLevel", &UpgradeScene::nextLevel);
    t.Field("needs", &UpgradeScene::needs);
    t.Field("stars", &UpgradeScene::stars);
    t.Field("neededBefore", &UpgradeScene::neededBefore);
    t.Field("imageStar", &UpgradeScene::imageStar);
    t.Field("spriteStars", &UpgradeScene::spriteStars);
    t.Field("textStarRequirement", &UpgradeScene::textStarRequirement);
    t.Field("textStar", &UpgradeScene::textStar);
    t.Field("textRuby", &UpgradeScene::textRuby);
    t.Field("forSale", &UpgradeScene::forSale);
    t.Field("complete", &UpgradeScene::complete);
    t.Field("btnUpgrade", &UpgradeScene::btnUpgrade);
    t.Field("btnReset", &UpgradeScene::btnReset);
    t.Action("OnTabBarChanged", &UpgradeScene::OnTabBarChanged);
    t.Action("OnClickBtnUpgrade", &UpgradeScene::OnClickBtnUpgrade);
    t.Action("OnClickBtnReset", &UpgradeScene::OnClickBtnReset);
    t.Action("OnClickBtnInfo", &UpgradeScene::OnClickBtnInfo);
    t.Action("OnClickExit", &UpgradeScene::OnClickExit);
}

// Opens where something can be bought.
void UpgradeScene::OnSet(const Data&) {
    const auto canBuy = [](const Ref<UpgradePanel>& panel) { return CanUpgrade(panel->tree); };
    // The end stands for "stay": it is taken when the open tab has something to buy, and also when
    // no tab has. If only the third panel does, the distance from the beginning selects tab 2.
    const auto due = canBuy(panels[static_cast<size_t>(selectedTab)]) ? panels.end()
                                                                      : std::ranges::find_if(panels, canBuy);
    tabBar->SetSelected(due == panels.end() ? selectedTab : static_cast<int>(due - panels.begin()));
}

void UpgradeScene::OnEnable() {
    // Each visit starts clean, so OnDisable reacts only to what was changed during this one.
    isChanged = false;
    SetData();
}

void UpgradeScene::OnShow() {
    using namespace AnyTutorialConstants;
    if (!TutorialManager::CheckCompleteGroupTutorial(FIRST_UPGRADE_GROUP))
        TutorialManager::Instance().LeadOn(FOCUS_BUTTON_UPGRADE, FOCUS_BUTTON_UPGRADE_ARCHER);
}

// Towers take their upgrades when a battle begins; heroes and god powers are shown before.
void UpgradeScene::OnDisable() {
    if (isChanged) PlayerChanged::Run();
}

void UpgradeScene::OnTabBarChanged(int index) {
    selectedTab = index;
    // `selectedTab` must be set before this, since OpenPanel() reads it, and the choice must be
    // settled before SetData draws it.
    OpenPanel().SelectDue();
    SetData();
}

// The background belongs to the label's parent, which therefore needs an Image of its own.
static void ShowCard(Label& text, bool isForSale) {
    text.Object().Parent()->Get<Image>()->sprite = Sprite::Find(isForSale ? "UI/card_on_gain" : "UI/card");
    text.color = Color::FromHex(isForSale ? 0x2C6E32 : 0x8F5A38);
}

void UpgradeScene::SetData() {
    // Badges are matched to panels by index, so there must be at least as many. All tabs are
    // refreshed, because rubies and stars may have changed with a purchase in the open one.
    for (size_t tab = 0; tab < panels.size(); ++tab) badges[tab]->UpdateBadge(CanUpgrade(panels[tab]->tree));
    UpgradePanel& panel = OpenPanel();
    // Has to come before the icon is copied below, as this is what sets its grey state.
    panel.SetData();
    const bool canUpgrade = panel.CanUpgrade();
    const int itemLevel = panel.ItemLevel();
    upgradeIcon->sprite = panel.Icon().sprite;
    upgradeIcon->isGrey = upgradeDisc->isGrey = panel.Icon().isGrey;
    upgradeNameLb->SetText(panel.Name());
    // The price stands for the card that is green: until the first purchase that is what this level gives.
    upgradeLevelLb->SetText(itemLevel >= kHighestLevel ? LocalizeUtils::GetText(LocalizeKey::LIMIT_LEVEL)
                            : itemLevel > 0 ? LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL) + " " +
                                                  UpgradeItemUI::GetItemLevel(itemLevel)
                                            : LocalizeUtils::GetText("upgrade/you_get"));
    // Exactly one card is green: the first at level 0, the second from level 1 on. At the highest
    // level the second is hidden, because its text is empty.
    ShowCard(*upgradeDetailLb, itemLevel == 0);
    ShowCard(*upgradeNextDetailLb, itemLevel > 0);
    upgradeDetailLb->SetText(panel.Description());
    const std::string next = panel.NextDescription();
    nextLevel->SetActive(!next.empty());
    upgradeNextDetailLb->SetText(next);
    imageStar->sprite = spriteStars[static_cast<size_t>(selectedTab)];
    textStarRequirement->SetText(Wording::Number(panel.StarRequirement()));
    const bool hasStars = panel.TotalStar() >= panel.StarRequirement();
    textStarRequirement->color = Color::FromHex(hasStars ? 0x2C6E32 : 0xAE2C46);
    textStar->SetText(LocalizeUtils::GetFormattedText("upgrade/you_have", {panel.TotalStar()}));
    // Missing stars come first: while they are short, the upgrade before is not mentioned, and the
    // requirement is shown instead.
    const std::string before = hasStars ? panel.NeededBefore() : "";
    neededBefore->SetText(before);
    neededBefore->Object().SetActive(!before.empty());
    stars->SetActive(before.empty() && panel.StarRequirement() > 0);
    // Reads the state that the line above has just set, so the order matters. The whole block goes
    // when there is neither an upgrade to name nor a star requirement above 0.
    needs->SetActive(!before.empty() || stars->IsSelfActive());
    const BaseItem price(0, panel.Price(), ItemType::Ruby);
    textRuby->SetText(PriceText(price));
    PriceButton::Show(btnUpgrade->Object(), price);
    forSale->SetActive(itemLevel < kHighestLevel);
    complete->SetActive(itemLevel >= kHighestLevel);
    // CanUpgrade does not look at rubies, so a lack of them gives no reason here.
    ButtonLook::Of(*btnUpgrade).whyNot = canUpgrade ? ""
                                         : hasStars
                                             ? LocalizeUtils::GetFormattedText("upgrade/get_first", {before})
                                             : LocalizeUtils::GetText("upgrade/needs_stars");
    ButtonLook::Of(*btnReset).whyNot =
        panel.HasAnyUpgrade() ? "" : LocalizeUtils::GetText("popup/nothing_to_reset");
}

// Both records are saved, since a purchase touches the levels in one and the stars and rubies in
// the other.
void UpgradeScene::Changed() {
    isChanged = true;
    BaseUser::Instance().ProgressData.QueueSave();
    BaseUser::Instance().MoneyData.QueueSave();
    SetData();
}

void UpgradeScene::OnClickBtnUpgrade() {
    const UpgradePanel& panel = OpenPanel();
    // Nothing is bought yet. BuyUpgrade is handed over as the callback, and the panel checks the
    // conditions and the price again there before it changes anything.
    if (panel.CanUpgrade())
        PriceButton::Pay({0, panel.Price(), ItemType::Ruby}, panel.Name(), {this, &UpgradeScene::BuyUpgrade});
}
void UpgradeScene::BuyUpgrade() {
    // A refused purchase leaves the record as it was, so it is neither saved nor counted as a
    // change.
    if (OpenPanel().OnClickUpgrade()) Changed();
}

void UpgradeScene::OnClickBtnReset() {
    // Worked out before asking, so that the question can name the rubies that would be lost. The
    // reset itself waits for the answer in Reset.
    const int lost = OpenPanel().RubiesSpent();
    Popups::Ask(QuestionKind::Loses,
                LocalizeUtils::GetFormattedText(LocalizeKey::POPUP_REQUIRE_RESET_UPGRADE, {lost}),
                {this, &UpgradeScene::Reset}, LocalizeUtils::GetText("button/reset"));
}
void UpgradeScene::Reset(bool isSure) {
    if (!isSure) return;
    OpenPanel().OnClickReset();
    Changed();
}

void UpgradeScene::OnClickBtnInfo() {
    Popups::ShowPageOfText(LocalizeUtils::GetText("upgrade/title"),
                           LocalizeUtils::GetText(LocalizeKey::UPGRADE_RULE));
}
