/*
 * Runs a row of tabs: it finds them below the bar, gives each an open or closed look and tells
 * listeners the chosen index. A touch goes from `OnClickTab` to the bar's `OnTabClicked`, then
 * through `Open` and `ShowLook` to one of the `SetTabActive` variants, which end in `SetOpen`.
 * `Begin` has to run before `tabs` is used, so `Open` and the two methods that change the hidden
 * tabs call it themselves. Hidden tabs are absent from `tabs`, and much of the code relies on
 * that.
 */
#include "framework/widgets/tab_bar.h"

#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(TabBar);
REGISTER_COMPONENT(TabBarTab);
REGISTER_COMPONENT(PlanTab);
REGISTER_COMPONENT(TabInactiveItemUI);
REGISTER_COMPONENT(TabButton);

// ---- the bar ----

void TabBar::Describe(Type<TabBar>& t) {
    t.Base<Component>();
    t.Field("colorActive", &TabBar::colorActive);
    t.Field("colorInactive", &TabBar::colorInactive);
    t.Field("colorTextActive", &TabBar::colorTextActive);
    t.Field("colorTextInactive", &TabBar::colorTextInactive);
    t.Field("initialIndex", &TabBar::initialIndex);
    t.Field("OnTabClickedListeners", &TabBar::OnTabClickedListeners);
    t.Field("listIndexTabHide", &TabBar::listIndexTabHide);
    t.Field("isChangeTabColor", &TabBar::isChangeTabColor);
    t.Field("isScale", &TabBar::isScale);
    t.Field("isChangeImg", &TabBar::isChangeImg);
    t.Field("isChangeColorText", &TabBar::isChangeColorText);
    t.Field("imgsButton", &TabBar::imgsButton);
}

// A screen wakes before its bar, and may use one that stands on a page which has never been shown.
void TabBar::Begin() {
    // The flag is set before the work starts, so a page that appears below and calls the bar does
    // not begin it a second time.
    if (std::exchange(hasBegun, true)) return;
    activeIndex = initialIndex;
    CollectTabs();
    HideListedTabs();
    // The first tab is only shown; listeners are not told of it.
    for (const auto& tab : std::vector(tabs)) ShowLook(*tab, tab->index == activeIndex, true);
}

void TabBar::CollectTabs() {
    tabs.clear();
    Object().ForEach<TabBarTab>([this](TabBarTab& tab) { tabs.emplace_back(&tab); }, true);
    // A tab's references are looked up here because the tab itself may not have woken yet.
    for (const auto& tab : tabs) tab->FindReference();
}

void TabBar::HideListedTabs() {
    for (int hidden : listIndexTabHide) {
        auto tab = std::find_if(tabs.begin(), tabs.end(), [&](const auto& t) { return t->index == hidden; });
        // An index without a tab, or one already taken out, is passed over, so running this again
        // does no harm.
        if (tab == tabs.end()) continue;
        // Taken before the erase, which makes the iterator invalid.
        SceneObject& object = (*tab)->Object();
        tabs.erase(tab);
        object.SetActive(false);
    }
}

void TabBar::ShowLook(TabBarTab& tab, bool on, bool isFirstLook) {
    // The list needs both pictures, open and closed, or has to be empty.
    const Sprite* sprite = imgsButton.empty() ? nullptr : imgsButton.at(on ? 0 : 1);
    const float scale = on ? 1.05f : 0.95f;
    const bool hasOption = isScale || isChangeImg || isChangeColorText;
    // The first branch that fits wins, so the order ranks the options. With pictures, `isScale`
    // comes before any colours; without them, a bar with both `isScale` and `isChangeTabColor`
    // changes its colours and not its scale.
    if (isScale && sprite)
        tab.SetTabActive(on, sprite, scale);
    else if (isChangeTabColor)
        tab.SetTabActive(on, colorActive, colorInactive, colorTextActive, colorTextInactive);
    else if (isChangeImg && sprite && isChangeColorText)
        tab.SetTabActive(on, colorTextActive, colorTextInactive, sprite);
    else if (sprite && (isChangeImg || (isFirstLook && !hasOption)))
        tab.SetTabActive(on, sprite);
    else if (!isChangeImg && isChangeColorText)
        tab.SetTabActive(on, colorTextActive, colorTextInactive);
    else if (isScale)
        tab.SetTabActive(on, scale);
    else
        tab.SetTabActive(on);
}

bool TabBar::Open(int index) {
    Begin();
    bool isFound = false;
    for (const auto& tab : std::vector(tabs)) {  // a page that appears may hide a tab
        // A tab hidden since the copy was made must be skipped, because `SetOpen` would switch its
        // object on again.
        if (std::find(tabs.begin(), tabs.end(), tab) == tabs.end()) continue;
        ShowLook(*tab, tab->index == index, false);
        // The loop goes on after a match, since the remaining tabs still have to be closed. If
        // none matches, `activeIndex` keeps its old value.
        if (tab->index != index) continue;
        activeIndex = index;
        isFound = true;
    }
    return isFound;
}

// The letters of all words are as large as the longest lets them be. What goes on in a second line has no
// say.
void TabBar::Frame() {
    float part = 1;
    for (const auto& tab : tabs)
        for (const auto& [label, size] : tab->words) {
            // Back to the drawn size before measuring; otherwise the shrunken letters of the last
            // frame would be measured.
            label->size = size;
            // The room divided by what the text needs: 90 for a text of 100 gives 0.9. If another
            // tab has 0.95, the words of both are drawn at 0.9. As `part` starts at 1, letters do
            // not grow beyond their drawn size.
            const float own = label->Object().Size().x / label->PreferredSize().x;
            if (own >= label->shrinkTo) part = std::min(part, own);
        }
    for (const auto& tab : tabs)
        for (const auto& [label, size] : tab->words) label->size = size * part;
}

void TabBar::SetSelected(int index) {
    // Listeners hear of it after the page is switched and `activeIndex` is set, so they can rely
    // on both.
    if (Open(index)) OnTabClickedListeners(index);
}

void TabBar::Deselect() {
    // No tab may have the index -1: finding none is what closes them all. `Open` leaves
    // `activeIndex` alone in that case, hence the next line.
    Open(NO_TAB);
    activeIndex = NO_TAB;
}

void TabBar::OnTabClicked(const SceneObject& go) {
    // The old index has to be read before `Open` overwrites it.
    const int chosen = go.Get<TabBarTab>()->index, before = activeIndex;
    Open(chosen);
    if (activeIndex != before) OnTabClickedListeners(chosen);
}

void TabBar::AddTabHide(int tabIndex) {
    Begin();
    // Each index is listed once, and a repeated call changes nothing.
    if (std::count(listIndexTabHide.begin(), listIndexTabHide.end(), tabIndex) > 0) return;
    listIndexTabHide.push_back(tabIndex);
    HideListedTabs();
}

void TabBar::RemoveTabHide(int tabIndex) {
    Begin();
    if (std::erase(listIndexTabHide, tabIndex) == 0) return;
    // The list is built anew so that the tab returns to its place in the tree's order. This brings
    // back the other hidden tabs too, which the last line takes out again. With 1 and 2 hidden,
    // freeing 1 collects 0, 1 and 2, switches 1 on and drops 2.
    CollectTabs();
    auto tab = std::find_if(tabs.begin(), tabs.end(), [&](const auto& t) { return t->index == tabIndex; });
    if (tab != tabs.end()) (*tab)->Object().SetActive(true);
    HideListedTabs();
}

// ---- a tab ----

void TabBarTab::Describe(Type<TabBarTab>& t) {
    t.Base<Component>();
    t.Field("index", &TabBarTab::index);
    t.Field("isChangeState", &TabBarTab::isChangeState);
    t.Field("contentContainer", &TabBarTab::contentContainer);
    t.Field("img", &TabBarTab::img);
    t.Field("focus", &TabBarTab::focus);
    t.Field("text", &TabBarTab::text);
    t.Field("iconTargetOn", &TabBarTab::iconTargetOn);
    t.Field("iconTargetOff", &TabBarTab::iconTargetOff);
    t.Action("OnTabClicked", &TabBarTab::OnClickTab);
}

// Runs on waking and at every collection. References set in the scene are kept and only the empty
// ones are filled.
void TabBarTab::FindReference() {
    if (!img) img = Get<Image>();
    if (!text) text = Object().GetInChildren<Label>(true);
    button = Get<Button>();
    // The sizes are taken once, before `TabBar::Frame` shrinks the labels; a later reading could
    // take a shrunken size for the drawn one.
    if (!words.empty()) return;
    for (const Ref<Image>& look : {focus, iconTargetOff})
        if (Label* word = look ? look->Object().GetInChildren<Label>(true) : nullptr)
            words.push_back({word, word->size});
}

// Goes to a bar among its parents, so a tab cannot be touched without one above it.
void TabBarTab::OnClickTab() { Object().GetInParents<TabBar>()->OnTabClicked(Object()); }

void TabBarTab::SetOpen(bool value) {
    // The tab itself is switched on even when it is being closed, which is why hidden tabs must
    // not get here.
    Object().SetActive(true);
    if (contentContainer) contentContainer->SetActive(value);
    if (iconTargetOff) iconTargetOff->Object().SetActive(!value);
    // Without `isChangeState`, or with only one of the two icons, `iconTargetOn` stays as the
    // scene has it.
    if (isChangeState && iconTargetOn && iconTargetOff) iconTargetOn->Object().SetActive(value);
    if (focus) focus->Object().SetActive(value);
    // Arranged last, when the pieces already have their new state.
    if (Grid* row = Object().Parent()->Get<Grid>()) row->Arrange();
}

void TabBarTab::SetTabActive(bool value, Color colorActiveText, Color colorInactiveText) {
    if (text) text->color = value ? colorActiveText : colorInactiveText;
    SetOpen(value);
}

void TabBarTab::SetTabActive(bool value, Color colorActive, Color colorInactive, Color colorActiveText,
                             Color colorInactiveText) {
    // The overlay lies over a closed tab, so it gets the opposite of `value`.
    if (auto* overlay = Object().GetInChildren<TabInactiveItemUI>(true))
        overlay->SetData(!value, colorInactive);
    if (img) img->color = value ? colorActive : colorInactive;
    SetTabActive(value, colorActiveText, colorInactiveText);
}

void TabBarTab::SetTabActive(bool value, const Sprite* sprite) {
    if (img) {
        img->sprite = sprite;
        // The image takes the size of its new sprite. The variant with a scale leaves the size
        // alone.
        img->SetNativeSize();
    }
    SetOpen(value);
}

void TabBarTab::SetTabActive(bool value, float scale) {
    Tween::Stop(Object());  // the wobble of the touch would end at the old scale
    Object().SetScale({scale, scale});
    SetOpen(value);
}

void TabBarTab::SetTabActive(bool value, const Sprite* sprite, float scale) {
    if (img) img->sprite = sprite;
    SetTabActive(value, scale);
}

void TabBarTab::SetTabActive(bool value, Color colorActiveText, Color colorInactiveText,
                             const Sprite* sprite) {
    if (text) text->color = value ? colorActiveText : colorInactiveText;
    SetTabActive(value, sprite);
}

// ---- its pieces ----

void PlanTab::Describe(Type<PlanTab>& t) {
    t.Base<TabBarTab>();
    t.Field("nameTab", &PlanTab::nameTab);
}

void PlanTab::OnWake() {
    TabBarTab::OnWake();
    // Only the tabs with index 0 and 1 carry the name; for others the label is emptied.
    nameTab->SetText(index == 0 || index == 1 ? LocalizeUtils::GetText("shop/thirty_days") : "");
}

void TabInactiveItemUI::Describe(Type<TabInactiveItemUI>& t) {
    t.Base<Component>();
    t.Field("img", &TabInactiveItemUI::img);
}

void TabInactiveItemUI::SetData(bool isActive, Color color) {
    // The image is looked up on first use, so the overlay can be filled without anyone calling
    // `SetReference` before.
    if (!img) SetReference();
    Object().SetActive(isActive);
    img->color = color;
}

// A wobble that began inside another would end at a scale from the middle of that one.
void TabButton::PlayAnimationClick() {
    // A touch during a running wobble starts no new one.
    if (!Tween::IsRunning(Object())) Tween::PunchScale(Object(), -MIN_SCALE, 0.2f, 10, 1).RealTime();
}
