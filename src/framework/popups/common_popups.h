// The small popups through which most screens talk to the player. What they say comes in a record; the answer
// goes back through the record's callback, once, when the popup has gone. The back key answers "no".
#pragma once
#include "framework/popups/popup_data.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/reward_item_ui.h"

// A line that closes itself.
class NotifyPopupScene : public SSController {
  public:
    Ref<Label> lbText;
    Ref<Image> imgBg;
    static void Describe(Type<NotifyPopupScene>& t);
    void OnSet(const Data& data) override;
    void Hide();

  private:
    Routine IEHide(float seconds);
    bool canHide = false;
};

// A notice with a title and one button.
class NotifyButtonPopupScene : public SSController {
  public:
    Ref<Label> lbText;
    Ref<Label> titleLb;
    Ref<Label> btnNameLb;
    static void Describe(Type<NotifyButtonPopupScene>& t);
    void OnSet(const Data& data) override;
    void OnDisable() override;
    virtual void OnClickBtn();

  protected:
    Callback<bool> callback;
    bool isOk = false;
};

// The build is too old to go on: the notice stays, whatever one presses.
class ForceUpdatePopupScene : public NotifyButtonPopupScene {
  public:
    static void Describe(Type<ForceUpdatePopupScene>& t);
    void OnDisable() override {}
    void OnClickBtn() override { callback(true); }
    bool HandleBackKey() override { return true; }
};

// A long text that scrolls.
class NotifyRequirePopupScene : public SSController {
  public:
    Ref<Label> lbText;
    Ref<Label> titleLb;
    Ref<ScrollView> _scroll;
    static void Describe(Type<NotifyRequirePopupScene>& t);
    void OnSet(const Data& data) override;
};

// A question with two answers, and the things that it is about.
class RequirePopupScene : public SSController {
  public:
    bool isForVideo = false;  // it offers one: that is blue, and green the gift that needs none
    Ref<SceneObject> panel;
    Ref<IItemListView> uiListItemView;
    Ref<Label> lbBtnExit;
    Ref<Label> lbBtnOk;
    Ref<Label> lbTitle;
    Ref<Label> lbContent;
    static void Describe(Type<RequirePopupScene>& t);
    void OnSet(const Data& data) override;
    void OnDisable() override;
    void OnClickOk() { OnClickBtn(true); }
    void OnClickExit() { OnClickBtn(false); }
    void OnClickBtn(bool ok);

  private:
    QuestionData data;
    std::optional<bool> isOk;
};

// Whether to buy some things; it can be told not to ask again today.
class RequireBuyItemScene : public SSController {
  public:
    Ref<Label> RequireLb;
    Ref<IItemListView> layout;
    Ref<SceneObject> notTodayGo;
    Ref<SceneObject> notTodayTick;
    static void Describe(Type<RequireBuyItemScene>& t);
    void OnSet(const Data& data) override;
    void OnHide() override;
    void OnClickOk() { OnClickBtn(true); }
    void OnClickExit() { OnClickBtn(false); }
    void OnClickBtn(bool ok);
    void ToggleNotToday() { notTodayTick->SetActive(!notTodayTick->IsSelfActive()); }

  private:
    RequireBuyItemData data;
    bool isOk = false;
};

// What a thing is good for.
class ItemInfoScene : public SSController {
  public:
    Ref<Label> nameTxt;
    Ref<Label> descriptionTxt;
    Ref<Image> itemImg;
    Ref<Label> typeTxt;
    Ref<Image> frame;
    Ref<Image> _frameItemPieceHero;
    const Sprite* _spriteNormalPieceHero = nullptr;
    const Sprite* _spriteRandomPieceHero = nullptr;
    static void Describe(Type<ItemInfoScene>& t);
    void OnSet(const Data& data) override;
};

// The news.
class NewsFeedScene : public SSController {
  public:
    Ref<Label> lb;
    Ref<SceneObject> empty;  // shown when there are none
    static void Describe(Type<NewsFeedScene>& t);
    void OnEnable() override;
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnHide() override { HideContents(); }
    void HideContents();

  private:
    void Fade(float alpha);
};
