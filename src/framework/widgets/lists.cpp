/*
 * Brings entries of a ScrollView into place, fills lists from data and folds a menu.
 * BaseScrollView works with normalized places, a share of the whole way, while SnapScrollView and
 * ScrollSnapRect measure how far an entry lies from the middle of the window and shift the content
 * by that much. SnapScrollView moves by a tween or a jump; in ScrollSnapRect turning a page just
 * changes the number that Frame steers by. BaseContentUI needs SetData before Select, which passes
 * the scrolling on to its BaseScrollView. The remaining components work on their own.
 */
#include "framework/widgets/lists.h"

#include "engine/scene/world.h"
#include "framework/widgets/growing_list.h"

REGISTER_COMPONENT(BaseScrollView);
REGISTER_COMPONENT(SnapScrollView);
REGISTER_COMPONENT(ScrollSnapRect);
REGISTER_COMPONENT(BaseContentUI);
REGISTER_COMPONENT(DropdownAccordion);
REGISTER_COMPONENT(ScreenScaleFit);
REGISTER_COMPONENT(PictureChoice);
REGISTER_COMPONENT(HidesShadeAtEnd);

// The places of the active children, in their parent.
static std::vector<Vec2> PlacesIn(const SceneObject& content) {
    std::vector<Vec2> places;
    // Undoing the content's own transform gives places that stay the same however far the list is
    // scrolled. Inactive children are left out, so an index into the result counts active ones.
    Matrix inside = content.Transform().Inverse();
    for (int i = 0; i < content.ChildCount(); ++i)
        if (content.Child(i).IsSelfActive()) places.push_back(inside.Apply(content.Child(i).WorldPosition()));
    return places;
}

// The content's place, from the middle of the window.
static Vec2 PlaceOf(const SceneObject& content) {
    return content.Parent()->Transform().Inverse().Apply(content.WorldPosition()) -
           content.Parent()->LocalRect().Center();
}

// ---- going to an entry ----

void BaseScrollView::Describe(Type<BaseScrollView>& t) {
    t.Base<Component>();
    t.Field("ScrollType", &BaseScrollView::ScrollType);
    t.Field("offset", &BaseScrollView::offset);
    t.Field("defaultTweenDuration", &BaseScrollView::defaultTweenDuration);
}

ScrollView& BaseScrollView::ScrollRect() {
    // Looked up at the first use, so callers need not wait for this component to start.
    if (!_scrollRect) _scrollRect = Get<ScrollView>();
    return *_scrollRect;
}

void BaseScrollView::Scroll(int index, float duration) {
    if (ScrollType == ::ScrollType::BOTH) return;
    ScrollView& rect = ScrollRect();
    int count = rect.content->ChildCount();
    // Entry 3 of 12 with offset 0 gives 0.25. An index equal to the count is allowed and gives 1;
    // an empty list gives 0 without dividing, and without the offset.
    float target =
        count == 0 ? 0 : static_cast<float>(std::clamp(index, 0, count)) / static_cast<float>(count) + offset;
    bool isVertical = ScrollType == ::ScrollType::VERTICAL;
    auto place = [&rect, isVertical](float part) {
        // The place across the list is read again at every step and kept, so only the list's own
        // axis is driven.
        Vec2 now = rect.NormalizedPosition();
        rect.SetNormalizedPosition(isVertical ? Vec2{now.x, part} : Vec2{part, now.y});
    };
    Tween::Stop(rect.Object());
    // Unlocked before the early return, so a jump that cuts off a tween does not leave the view
    // locked by it.
    rect.isInteractable = true;
    if (duration <= 0) return place(target);
    Vec2 now = rect.NormalizedPosition();
    // Locked for the length of the tween if dragging is switched off; EndScroll unlocks it again.
    rect.isInteractable = isDraggable;
    Tween::Value(rect.Object(), isVertical ? now.y : now.x, target, duration, place)
        .RealTime()
        .SetEase(Ease::OutQuad)
        .OnEnd({this, &BaseScrollView::EndScroll});
}

int BaseScrollView::GetIndexCurrent() {
    if (ScrollType == ::ScrollType::BOTH) return 0;
    Vec2 place = ScrollRect().NormalizedPosition();
    float part = ScrollType == ::ScrollType::VERTICAL ? place.y : place.x;
    // The fraction is cut off: place 0.3 among 12 children is 3.6 and answers 3. At place 1 the
    // answer is the number of children itself.
    return static_cast<int>(part * static_cast<float>(ScrollRect().content->ChildCount()));
}

// ---- one entry at a time ----

void SnapScrollView::Describe(Type<SnapScrollView>& t) {
    t.Base<BaseScrollView>();
    t.Field("_nextOffsetButton", &SnapScrollView::_nextOffsetButton);
    t.Field("_preOffsetButton", &SnapScrollView::_preOffsetButton);
    // Steps and swipes take this duration, not the defaultTweenDuration of the base class.
    t.Field("_defaultTweenDuration", &SnapScrollView::_defaultTweenDuration);
    t.Action("ShowNext", &SnapScrollView::ShowNext);
    t.Action("ShowPrevious", &SnapScrollView::ShowPrevious);
}

void SnapScrollView::OnEnable() {
    // The first and last entry also come to rest in the middle of the window, which can put the
    // content beyond its usual ends.
    ScrollRect().isBounded = false;
    ScrollRect().released += {this, &SnapScrollView::OnReleased};
    ReloadContents();
}
void SnapScrollView::OnDisable() {
    // Asks for the view afresh and checks it, because ScrollRect() would dereference a null if
    // there is none.
    if (auto* rect = Get<ScrollView>()) rect->released -= {this, &SnapScrollView::OnReleased};
}

void SnapScrollView::ReloadContents() {
    Tween::Stop(Object());
    _contentPos = PlacesIn(*ScrollRect().content);
}

void SnapScrollView::Scroll(int index, float duration) {
    // Entries may have been shown, hidden or moved since the last time, so the places are measured
    // anew before the index is checked against them.
    ReloadContents();
    if (index < 0 || index >= static_cast<int>(_contentPos.size())) return;
    SceneObject& content = *ScrollRect().content;
    ScrollRect().StopMoving();
    // An entry at 300 inside content that stands at -100 appears at 200. The way is -300 - (-100)
    // = -200, which leaves the content at -300 and the entry at 0, the middle.
    Vec2 way = GetContentsPosToMove(index) - PlaceOf(content);
    if (duration > 0) {
        // A tween in a horizontal list keeps just x, in a vertical one just y. A jump corrects
        // both axes.
        if (ScrollType != ::ScrollType::HORIZONTAL) way.x = 0;
        if (ScrollType != ::ScrollType::VERTICAL) way.y = 0;
    }
    // The way was measured from where the content stands now, so an older tween must not move it
    // any further.
    Tween::Stop(content);
    if (duration > 0)
        Tween::Move(content, content.Position() + way, duration).RealTime().SetEase(Ease::OutQuad);
    else
        content.SetPosition(content.Position() + way);
    if (_nextOffsetButton)
        _nextOffsetButton->isInteractable = _index < static_cast<int>(_contentPos.size()) - 1;
    if (_preOffsetButton) _preOffsetButton->isInteractable = _index > 0;
}

void SnapScrollView::ShowItemOffset(int by, float duration) {
    // Steps past either end stay on the outermost entry and centre it again. For an empty list the
    // upper bound is -1 and the outer max still gives 0, where std::clamp would have an invalid
    // range; Scroll then rejects the index.
    _index = std::max(0, std::min(_index + by, static_cast<int>(_contentPos.size()) - 1));
    Scroll(_index, duration);
}

void SnapScrollView::InitDragContents(Vec2 startPoint) {
    Tween::Stop(Object());
    _startDrag = startPoint;
}

void SnapScrollView::EndDragContent(Vec2 endPoint) {
    Vec2 way = endPoint - _startDrag;
    // Movement across a direction that the view does not scroll in is dropped before normalizing,
    // so a slightly slanted swipe in a horizontal list still counts as straight. A swipe of (-120,
    // 15) becomes (-1, 0) and the step is +1, the next entry.
    if (!ScrollRect().isHorizontal) way.x = 0;
    if (!ScrollRect().isVertical) way.y = 0;
    way = way.Normalized();
    // Only a straight swipe is a whole step.
    ShowItemOffset(-static_cast<int>(way.x == 0 ? way.y : way.x), _defaultTweenDuration);
}

void SnapScrollView::OnReleased(Vec2 way) {
    // With the start at the origin, the way of the finger is itself the end point.
    InitDragContents({});
    EndDragContent(way);
}

// ---- pages ----

void ScrollSnapRect::Describe(Type<ScrollSnapRect>& t) {
    t.Base<Component>();
    t.Field("scrollRectComponent", &ScrollSnapRect::scrollRectComponent);
}

void ScrollSnapRect::OnStart() {
    // Comes first because it also finds the view that the next lines use. A page chosen before the
    // start is kept, as long as it exists.
    TurnToPage(currentPage);
    scrollRectComponent->isBounded = false;
    scrollRectComponent->released += {this, &ScrollSnapRect::OnReleased};
}

// Whoever comes back finds a page, not the gap between two.
void ScrollSnapRect::OnDisable() {
    // Without pages there is no child for WayToPage to measure, and before the first TurnToPage
    // the view may not be known.
    if (!scrollRectComponent || pageCount == 0) return;
    SceneObject& container = *scrollRectComponent->content;
    container.SetPosition(container.Position() + WayToPage());
}

Vec2 ScrollSnapRect::WayToPage() const {
    const SceneObject& container = *scrollRectComponent->content;
    const Vec2 page = container.Transform().Inverse().Apply(container.Child(currentPage).WorldPosition());
    // The same sum as in SnapScrollView::Scroll: where the content has to stand for the page to be
    // in the middle, less where it stands.
    return -page - PlaceOf(container);
}

void ScrollSnapRect::TurnToPage(int index) {
    if (!scrollRectComponent) scrollRectComponent = Get<ScrollView>();  // a screen may ask before the start
    // Every child is a page, active or not. Children added later count from the next call on.
    // Without any, the inner max keeps the range valid and the page is 0.
    pageCount = scrollRectComponent->content->ChildCount();
    currentPage = std::clamp(index, 0, std::max(pageCount - 1, 0));
}

void ScrollSnapRect::OnReleased(Vec2 way) {
    bool isTurned = std::abs(way.x) > 40;  // less is a finger that thought better of it
    // Moving left by 60 goes to the next page, right by 60 to the previous one. After 30 the page
    // stays the same and Frame draws it back.
    TurnToPage(currentPage + (!isTurned ? 0 : way.x < 0 ? 1 : -1));
}

void ScrollSnapRect::Frame() {
    // While a finger holds the list, it must not be pulled away from under it.
    if (pageCount == 0 || scrollRectComponent->IsPressed()) return;
    Vec2 way = WayToPage();
    if (way.SqrLength() < 1e-4f) return;
    // Covers a share of the rest that depends on the time passed, so the speed does not vary with
    // the frame rate: about 18% in 1/60 s, 33% in 1/30 s. Within one unit it goes the whole way at
    // once, as shares alone would never arrive.
    if (way.SqrLength() > 1) way = way * (1 - std::exp(-12 * World::Instance().FrameTime()));
    scrollRectComponent->StopMoving();
    SceneObject& container = *scrollRectComponent->content;
    container.SetPosition(container.Position() + way);
}

// ---- filled from data ----

void BaseDataUI::SetData(const Data&, int index) { dataIndex = index; }

void BaseContentUI::Describe(Type<BaseContentUI>& t) {
    t.Base<Component>();
    t.Field("ScrollView", &BaseContentUI::ScrollView);
    t.Field("itemTemplate", &BaseContentUI::itemTemplate);
}

void BaseContentUI::SetData(const std::vector<Data>& list) {
    // Holds exactly the entries shown for this list, in its order; those left over from a longer
    // one are hidden and cannot be selected.
    listItemUI =
        Fill<BaseDataUI>(*ScrollView->ScrollRect().content, *itemTemplate, list,
                         [](BaseDataUI& entry, const Data& data, int index) { entry.SetData(data, index); });
}

void BaseContentUI::Select(int index, bool isScroll, float duration) {
    // An index without an entry neither selects nor scrolls.
    if (index < 0 || index >= static_cast<int>(listItemUI.size())) return;
    listItemUI[static_cast<size_t>(index)]->Select();
    if (isScroll) ScrollView->Scroll(index, duration);
}

// ---- a folding menu ----

void DropdownAccordion::Describe(Type<DropdownAccordion>& t) {
    t.Base<Component>();
    t.Field("bottomMenu", &DropdownAccordion::bottomMenu);
    t.Field("expandedMenu", &DropdownAccordion::expandedMenu);
    t.Field("expandButton", &DropdownAccordion::expandButton);
    t.Field("expandButtonRotationVector", &DropdownAccordion::expandButtonRotationVector);
    t.Field("easeType", &DropdownAccordion::easeType);
    t.Field("isExpanded", &DropdownAccordion::isExpanded);
    t.Field("startValue", &DropdownAccordion::startValue);
    t.Field("endValue", &DropdownAccordion::endValue);
    t.Field("lifeTime", &DropdownAccordion::lifeTime);
    t.Field("deltaToEnd", &DropdownAccordion::deltaToEnd);
    t.Action("OnClickExpandBottomMenu", &DropdownAccordion::OnClickExpandBottomMenu);
}

void DropdownAccordion::OnWake() {
    // Set on waking, so that a click has a state to start from.
    progress = isExpanded ? EaseProgress::MAXIMIZED : EaseProgress::MINIMIZED;
}

void DropdownAccordion::OnStart() {
    bottomMenu->spacing.x = isExpanded ? startValue : endValue;
    ShowEntries(isExpanded);
    if (expandButton) expandButton->SetRotation(isExpanded ? 0 : 180);
}

void DropdownAccordion::ShowEntries(bool isShown) {
    for (const Ref<SceneObject>& entry : expandedMenu)
        if (entry) entry->SetActive(isShown);
}

void DropdownAccordion::OnClickExpandBottomMenu() {
    // The state changes only near the end of a movement, so a click while the menu is still
    // opening starts the opening again from the folded spacing.
    bool isOpening = progress == EaseProgress::MINIMIZED;
    Tween::Stop(Object());
    Tween::Value(Object(), isOpening ? endValue : startValue, isOpening ? startValue : endValue, lifeTime,
                 [this, isOpening](float spacing) { Follow(spacing, isOpening); })
        .SetEase(easeType)
        .RealTime();
}

void DropdownAccordion::Follow(float spacing, bool isOpening) {
    bottomMenu->spacing.x = spacing;
    // With endValue -100, startValue 0 and deltaToEnd 0.1, the entries appear once the spacing is
    // past -99.9, not while they still lie on top of each other.
    if (isOpening && std::abs(spacing - endValue) > deltaToEnd) ShowEntries(true);
    EaseProgress aim = isOpening ? EaseProgress::MAXIMIZED : EaseProgress::MINIMIZED;
    // Several steps may fall within deltaToEnd of the goal. The check of the state lets just the
    // first of them through, or the arrow would turn more than once.
    if (progress == aim || std::abs(spacing - (isOpening ? startValue : endValue)) > deltaToEnd) return;
    progress = aim;
    // When folding, the entries stay visible until they have been drawn together.
    if (!isOpening) ShowEntries(false);
    if (expandButton) expandButton->SetRotation(expandButton->Rotation() + expandButtonRotationVector);
}

// ---- small ones ----

void ScreenScaleFit::OnWake() {
    Vec2 screen = Screen::Size();
    // 1 at 16:9 and less on wider screens: 2400 x 1080 gives 0.45 / 9 * 16 = 0.8. The object then
    // grows by 1 - 0.8 + 0.05 = 0.25, so a scale of 1 becomes 1.25. The growth is added to the
    // scale, not multiplied.
    _ratio = screen.y / screen.x / 9 * 16;
    if (_ratio >= 1) return;
    float more = 1 - _ratio + 0.05f;
    Object().SetScale(Object().Scale() + Vec2{more, more});
}

void PictureChoice::Describe(Type<PictureChoice>& t) {
    t.Base<Component>();
    t.Field("img", &PictureChoice::img);
    t.Field("textLb", &PictureChoice::textLb);
    t.Field("isNativeSize", &PictureChoice::isNativeSize);
    t.Field("index", &PictureChoice::index);
    t.Action("OnClickBtn", &PictureChoice::OnClickBtn);
}

void PictureChoice::SetData(const Sprite* sprite, std::string text, int newIndex, Callback<int> newOnClick) {
    img->sprite = sprite;
    // Has to follow the new sprite, whose size it takes.
    if (isNativeSize) img->SetNativeSize();
    if (textLb) textLb->SetText(std::move(text));
    index = newIndex;
    onClick = std::move(newOnClick);
}

void HidesShadeAtEnd::Describe(Type<HidesShadeAtEnd>& t) {
    t.Base<Component>();
    t.Field("_posEndScroll", &HidesShadeAtEnd::_posEndScroll);
    t.Field("scrollView", &HidesShadeAtEnd::scrollView);
    t.Field("imgBlur", &HidesShadeAtEnd::imgBlur);
}

void HidesShadeAtEnd::Frame() {
    if (!scrollView || !imgBlur) return;
    // A view that scrolls in neither direction leaves the shade as it is.
    if (!scrollView->isHorizontal && !scrollView->isVertical) return;
    Vec2 place = scrollView->NormalizedPosition();
    float part = scrollView->isHorizontal ? place.x : place.y;
    // A list that fits has no more to show.
    bool isLonger = scrollView->TakesDrag(scrollView->isHorizontal ? Vec2{1, 0} : Vec2{0, 1});
    // The small margin absorbs rounding: with _posEndScroll at 1 the shade goes at 0.999 already.
    imgBlur->SetActive(isLonger && part < _posEndScroll - 1e-3f);
}
