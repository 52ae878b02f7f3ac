#include "framework/widgets/tab_bar.h"

#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(ShopTabbarWidget);
REGISTER_COMPONENT(ShopTabbarTabWidget);
REGISTER_COMPONENT(ShopTabMonthly);
REGISTER_COMPONENT(TabInactiveItemUI);
REGISTER_COMPONENT(ShopTab);

// ---- the bar ----

void ShopTabbarWidget::Describe(Type<ShopTabbarWidget>& t) {
    t.Base<Component>();
    t.Field("colorActive", &ShopTabbarWidget::colorActive);
    t.Field("colorInactive", &ShopTabbarWidget::colorInactive);
    t.Field("colorTextActive", &ShopTabbarWidget::colorTextActive);
    t.Field("colorTextInactive", &ShopTabbarWidget::colorTextInactive);
    t.Field("initialIndex", &ShopTabbarWidget::initialIndex);
    t.Field("OnTabClickedListeners", &ShopTabbarWidget::OnTabClickedListeners);
    t.Field("listIndexTabHide", &ShopTabbarWidget::listIndexTabHide);
    t.Field("isChangeTabColor", &ShopTabbarWidget::isChangeTabColor);
    t.Field("isScale", &ShopTabbarWidget::isScale);
    t.Field("isChangeImg", &ShopTabbarWidget::isChangeImg);
    t.Field("isChangeColorText", &ShopTabbarWidget::isChangeColorText);
    t.Field("imgsButton", &ShopTabbarWidget::imgsButton);
}

// A screen wakes before its bar, and may use one that stands on a page which has never been shown.
void ShopTabbarWidget::Begin() {
    if (std::exchange(hasBegun, true)) return;
    activeIndex = initialIndex;
    CollectTabs();
    HideListedTabs();
    for (const auto& tab : std::vector(tabs)) ShowLook(*tab, tab->index == activeIndex, true);
}

void ShopTabbarWidget::CollectTabs() {
    tabs.clear();
    Object().ForEach<ShopTabbarTabWidget>([this](ShopTabbarTabWidget& tab) { tabs.emplace_back(&tab); },
                                          true);
    for (const auto& tab : tabs) tab->FindReference();
}

void ShopTabbarWidget::HideListedTabs() {
    for (int hidden : listIndexTabHide) {
        auto tab = std::find_if(tabs.begin(), tabs.end(), [&](const auto& t) { return t->index == hidden; });
        if (tab == tabs.end()) continue;
        SceneObject& object = (*tab)->Object();
        tabs.erase(tab);
        object.SetActive(false);
    }
}

void ShopTabbarWidget::ShowLook(ShopTabbarTabWidget& tab, bool on, bool isFirstLook) {
    const Sprite* sprite = imgsButton.empty() ? nullptr : imgsButton.at(on ? 0 : 1);
    const float scale = on ? 1.05f : 0.95f;
    const bool hasOption = isScale || isChangeImg || isChangeColorText;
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

bool ShopTabbarWidget::Open(int index) {
    Begin();
    bool isFound = false;
    for (const auto& tab : std::vector(tabs)) {  // a page that appears may hide a tab
        if (std::find(tabs.begin(), tabs.end(), tab) == tabs.end()) continue;
        ShowLook(*tab, tab->index == index, false);
        if (tab->index != index) continue;
        activeIndex = index;
        isFound = true;
    }
    return isFound;
}

void ShopTabbarWidget::SetSelected(int index) {
    if (Open(index)) OnTabClickedListeners(index);
}

void ShopTabbarWidget::Deselect() {
    Open(NO_TAB);
    activeIndex = NO_TAB;
}

void ShopTabbarWidget::OnTabClicked(const SceneObject& go) {
    const int chosen = go.Get<ShopTabbarTabWidget>()->index, before = activeIndex;
    Open(chosen);
    if (activeIndex != before) OnTabClickedListeners(chosen);
}

void ShopTabbarWidget::AddTabHide(int tabIndex) {
    Begin();
    if (std::count(listIndexTabHide.begin(), listIndexTabHide.end(), tabIndex) > 0) return;
    listIndexTabHide.push_back(tabIndex);
    HideListedTabs();
}

void ShopTabbarWidget::RemoveTabHide(int tabIndex) {
    Begin();
    if (std::erase(listIndexTabHide, tabIndex) == 0) return;
    CollectTabs();
    auto tab = std::find_if(tabs.begin(), tabs.end(), [&](const auto& t) { return t->index == tabIndex; });
    if (tab != tabs.end()) (*tab)->Object().SetActive(true);
    HideListedTabs();
}

// ---- a tab ----

void ShopTabbarTabWidget::Describe(Type<ShopTabbarTabWidget>& t) {
    t.Base<Component>();
    t.Field("index", &ShopTabbarTabWidget::index);
    t.Field("isChangeState", &ShopTabbarTabWidget::isChangeState);
    t.Field("contentContainer", &ShopTabbarTabWidget::contentContainer);
    t.Field("img", &ShopTabbarTabWidget::img);
    t.Field("focus", &ShopTabbarTabWidget::focus);
    t.Field("text", &ShopTabbarTabWidget::text);
    t.Field("iconTargetOn", &ShopTabbarTabWidget::iconTargetOn);
    t.Field("iconTargetOff", &ShopTabbarTabWidget::iconTargetOff);
    t.Action("OnTabClicked", &ShopTabbarTabWidget::OnClickTab);
}

void ShopTabbarTabWidget::FindReference() {
    if (!img) img = Get<Image>();
    if (!text) text = Object().GetInChildren<Label>(true);
    button = Get<Button>();
}

void ShopTabbarTabWidget::OnClickTab() { Object().GetInParents<ShopTabbarWidget>()->OnTabClicked(Object()); }

void ShopTabbarTabWidget::Common(bool value) {
    Object().SetActive(true);
    if (contentContainer) contentContainer->SetActive(value);
    if (iconTargetOff) iconTargetOff->Object().SetActive(!value);
    if (isChangeState && iconTargetOn && iconTargetOff) iconTargetOn->Object().SetActive(value);
    if (focus) focus->Object().SetActive(value);
    if (Grid* row = Object().Parent()->Get<Grid>()) row->Arrange();
}

void ShopTabbarTabWidget::SetTabActive(bool value, Color colorActiveText, Color colorInactiveText) {
    if (text) text->color = value ? colorActiveText : colorInactiveText;
    Common(value);
}

void ShopTabbarTabWidget::SetTabActive(bool value, Color colorActive, Color colorInactive,
                                       Color colorActiveText, Color colorInactiveText) {
    if (auto* overlay = Object().GetInChildren<TabInactiveItemUI>(true))
        overlay->SetData(!value, colorInactive);
    if (img) img->color = value ? colorActive : colorInactive;
    SetTabActive(value, colorActiveText, colorInactiveText);
}

void ShopTabbarTabWidget::SetTabActive(bool value, const Sprite* sprite) {
    if (img) {
        img->sprite = sprite;
        img->SetNativeSize();
    }
    Common(value);
}

void ShopTabbarTabWidget::SetTabActive(bool value, float scale) {
    Tween::Stop(Object());  // the wobble of the touch would end at the old scale
    Object().SetScale({scale, scale});
    Common(value);
}

void ShopTabbarTabWidget::SetTabActive(bool value, const Sprite* sprite, float scale) {
    if (img) img->sprite = sprite;
    SetTabActive(value, scale);
}

void ShopTabbarTabWidget::SetTabActive(bool value, Color colorActiveText, Color colorInactiveText,
                                       const Sprite* sprite) {
    if (text) text->color = value ? colorActiveText : colorInactiveText;
    SetTabActive(value, sprite);
}

// ---- its pieces ----

void ShopTabMonthly::Describe(Type<ShopTabMonthly>& t) {
    t.Base<ShopTabbarTabWidget>();
    t.Field("nameTab", &ShopTabMonthly::nameTab);
}

void ShopTabMonthly::OnWake() {
    ShopTabbarTabWidget::OnWake();
    nameTab->SetText(index == 0 || index == 1 ? LocalizeUtils::GetText("shop/thirty_days") : "");
}

void TabInactiveItemUI::Describe(Type<TabInactiveItemUI>& t) {
    t.Base<Component>();
    t.Field("img", &TabInactiveItemUI::img);
}

void TabInactiveItemUI::SetData(bool isActive, Color color) {
    if (!img) SetReference();
    Object().SetActive(isActive);
    img->color = color;
}

// A wobble that began inside another would end at a scale from the middle of that one.
void ShopTab::PlayAnimationClick() {
    if (!Tween::IsRunning(Object())) Tween::PunchScale(Object(), -MIN_SCALE, 0.2f, 10, 1).RealTime();
}
