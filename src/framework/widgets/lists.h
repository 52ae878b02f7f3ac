// Lists that fill themselves from data, go to an entry of their own accord, or stop at one at a time.
#pragma once
#include "engine/animation/tween.h"
#include "engine/canvas/canvas.h"
#include "engine/core/data.h"

ENUM(ScrollType, HORIZONTAL, VERTICAL, BOTH)

// Beside a ScrollView: brings an entry into sight.
class BaseScrollView : public Component {
  public:
    ::ScrollType ScrollType = ::ScrollType::HORIZONTAL;
    float offset = 0;  // added to every place that it goes to, as part of the whole way
    float defaultTweenDuration = 0.3f;

    static void Describe(Type<BaseScrollView>& t);
    ScrollView& ScrollRect();
    // The place is index / number of entries: in a vertical list, their number is the upper end.
    virtual void Scroll(int index, float duration);
    virtual void Scroll(int index) { Scroll(index, defaultTweenDuration); }
    int GetIndexCurrent();

  private:
    void EndScroll() { ScrollRect().isInteractable = true; }
    Ref<ScrollView> _scrollRect;
    bool isDraggable = true;

  public:
    // ---- nobody calls these at present ----
    // Whether a finger may take the list while it moves by itself.
    void SetDragScroll(bool isDrag) { isDraggable = isDrag; }
};

// Always rests on one entry; a swipe goes on to the next.
class SnapScrollView : public BaseScrollView {
  public:
    Ref<Button> _nextOffsetButton;
    Ref<Button> _preOffsetButton;
    float _defaultTweenDuration = 0.2f;

    static void Describe(Type<SnapScrollView>& t);
    void OnEnable() override;
    void OnDisable() override;
    void ReloadContents();
    void Scroll(int index, float duration) override;
    void Scroll(int index) override { Scroll(index, 0); }
    void ShowItemOffset(int offset) { ShowItemOffset(offset, _defaultTweenDuration); }
    void ShowItemOffset(int offset, float duration);
    void ShowNext() { ShowItemOffset(1); }
    void ShowPrevious() { ShowItemOffset(-1); }
    // A drag that another component passes on.
    void InitDragContents(Vec2 startPoint);
    void EndDragContent(Vec2 endPoint);
    Vec2 GetContentsPosToMove(int index) const { return -_contentPos.at(static_cast<size_t>(index)); }

  private:
    void OnReleased(Vec2 way);
    std::vector<Vec2> _contentPos;  // of the active entries
    int _index = 0;
    Vec2 _startDrag;
};

// Pages side by side, as the banners of the shop; one is shown at a time.
class ScrollSnapRect : public Component {
  public:
    Ref<ScrollView> scrollRectComponent;
    int pageCount = 0;
    int currentPage = 0;

    static void Describe(Type<ScrollSnapRect>& t);
    void OnStart() override;
    void OnDisable() override;
    void Frame() override;
    void TurnToPage(int index);

  private:
    void OnReleased(Vec2 way);
    Vec2 WayToPage() const;  // which the screen's shape may change at any time
};

// One entry of a list that is filled from data.
class BaseDataUI : public Component {
  public:
    Callback<const Data&, int> callback;  // for whoever wants to know of a choice
    int dataIndex = 0;

    static void Describe(Type<BaseDataUI>& t) { t.Base<Component>(); }
    virtual void SetData(const Data& data, int index);
    virtual void Select() {}
};

// A list page: one entry for each piece of data.
class BaseContentUI : public Component {
  public:
    Ref<BaseScrollView> ScrollView;
    Ref<SceneObject> itemTemplate;  // with a BaseDataUI
    std::vector<Ref<BaseDataUI>> listItemUI;

    static void Describe(Type<BaseContentUI>& t);
    virtual void SetData(const std::vector<Data>& list);
    void Select(int index, bool isScroll, float duration);
};

enum class EaseProgress { MINIMIZED, ANIMATING, MAXIMIZED };

// A menu that folds into its arrow by drawing its entries together.
class DropdownAccordion : public Component {
  public:
    Ref<Grid> bottomMenu;
    std::vector<Ref<SceneObject>> expandedMenu;  // shown only while it is open
    Ref<SceneObject> expandButton;               // the arrow
    float expandButtonRotationVector = 180;
    Ease easeType = Ease::OutQuad;
    EaseProgress progress = EaseProgress::MAXIMIZED;
    bool isExpanded = true;  // when the scene opens
    float startValue = 0;    // the spacing when open
    float endValue = 0;      // when folded
    float lifeTime = 0.2f;
    float deltaToEnd = 0.1f;

    static void Describe(Type<DropdownAccordion>& t);
    void OnWake() override;
    void OnStart() override;
    void OnClickExpandBottomMenu();

  private:
    void Follow(float spacing, bool isOpening);
    void ShowEntries(bool isShown);
};

// Grows with screens that are wider than 16:9.
class ScreenScaleFit : public Component {
  public:
    static void Describe(Type<ScreenScaleFit>& t) { t.Base<Component>(); }
    void OnWake() override;

  private:
    float _ratio = 1;
};

// A picture with a text that can be chosen.
class PictureChoice : public Component {
  public:
    Ref<Image> img;
    Ref<Label> textLb;
    bool isNativeSize = false;
    int index = 0;
    Callback<int> onClick;

    static void Describe(Type<PictureChoice>& t);
    Image& Img() const { return *img; }
    void SetData(const Sprite* sprite, std::string text, int index, Callback<int> onClick);
    void OnClickBtn() { onClick(int(index)); }
};

// Hides the shade at the end of a list once the end is reached.
class HidesShadeAtEnd : public Component {
  public:
    float _posEndScroll = 1;
    Ref<ScrollView> scrollView;
    Ref<SceneObject> imgBlur;

    static void Describe(Type<HidesShadeAtEnd>& t);
    void Frame() override;
};
