/*
 * Carries a press on a button or toggle to its effects and keeps the look of buttons in step with
 * whether they can be used. OnClickBtn of BaseButtonUI gives sound and wobble, holds off further
 * touches through TouchBlocker, lets ButtonLook refuse with a reason, and then runs what the scene
 * file wired before what code has set. ButtonLook works out anew in each frame whether its button
 * is grey. The classes for on and off at the end swap sprites.
 */
#include "framework/widgets/buttons.h"

#include "engine/animation/tween.h"
#include "engine/scene/scene_file.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/counts_gains.h"
#include "framework/widgets/small_visuals.h"

REGISTER_COMPONENT(BaseButtonUI);
REGISTER_COMPONENT(ButtonExit);
REGISTER_COMPONENT(ButtonLook);
REGISTER_COMPONENT(TouchBlocker);
REGISTER_COMPONENT(BaseToggleUI);
REGISTER_COMPONENT(ToggleButton);

// Buttons answer while the battle stands still, too.
static void Wobble(SceneObject& object, Vec2 strength) {
    Tween::PunchScale(object, strength, 0.2f, 10, 1).RealTime();
}

// ---- buttons ----

void BaseButtonUI::Describe(Type<BaseButtonUI>& t) {
    t.Base<Component>();
    t.Field("btn", &BaseButtonUI::btn);
    t.Field("sound", &BaseButtonUI::TypeSound);
    t.Field("isSound", &BaseButtonUI::IsSound);
    t.Field("isAnimation", &BaseButtonUI::IsAnimation);
    t.Field("logCategory", &BaseButtonUI::logCategory);
    t.Field("logName", &BaseButtonUI::logName);
    t.Field("logId", &BaseButtonUI::logId);
    t.Field("click", &BaseButtonUI::click);
    t.Action("OnClickBtn", &BaseButtonUI::OnClickBtn);
}

void BaseButtonUI::ListenToButton() {
    // A Button on this object goes before the one that the scene file named, which counts only
    // when there is none here.
    if (Button* own = Get<Button>()) btn = own;
    if (btn && !btn->click.IsWired()) btn->click += {this, &BaseButtonUI::OnClickBtn};
}

void BaseButtonUI::SetCallbackData(Callback<const Data&> onClick, Data data) {
    onClickDataBtn = std::move(onClick);
    baseItem = std::move(data);
}

void BaseButtonUI::OnClickBtn() {
    if (IsSound) SoundManager::Instance().PlayUISound(TypeSound);
    if (IsAnimation) PlayAnimationClick();
    TouchBlocker::Instance().BlockFor(0.05f);
    // A refused press has sounded, wobbled and blocked touches by now, but it is not counted and
    // reaches none of the three callbacks below.
    if (const auto* look = Get<ButtonLook>(); look && !look->whyNot.empty())
        return Popups::ShowNotifyPopup(look->whyNot);
    if (!logCategory.empty() && !logName.empty()) countedClick(*this);
    // Comes before the callbacks, since these may change the amounts or remove the very pictures
    // from whose places the gains will fly.
    CountsGains::NoteThingsBeside(Object());
    click();
    onClickBtn();
    onClickDataBtn(Data(baseItem));  // a copy: the answer may give the button its next item
}

void BaseButtonUI::PlayAnimationClick() { Wobble(Object(), MIN_SCALE); }

void ButtonExit::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    if (click.IsWired()) return;  // it closes something smaller
    // By then another popup may lie above: it stays.
    if (auto* scene = Object().GetInParents<SSController>())
        scene->Close();
    else
        SSSceneManager::Instance().Close();
}

ButtonLook& ButtonLook::Of(SceneObject& button) {
    auto* look = button.Get<ButtonLook>();
    return look ? *look : button.Add<ButtonLook>();
}

void ButtonLook::Frame() {
    if (!control) control = Get<Selectable>();
    // With a question set, its answer replaces `whyNot` in each frame, so a text written there by
    // hand does not last.
    if (askWhyNot) whyNot = askWhyNot();
    const bool cannot = isTooDear || !whyNot.empty() || (control && !control->isInteractable);
    // The empty optional equals neither true nor false, so the first frame always colours. Later
    // the children are walked only when the answer changes; a picture added in between keeps its
    // own colour until then.
    if (isGrey == cannot) return;
    isGrey = cannot;
    Object().ForEach<Image>([=](Image& image) { image.isGrey = cannot; }, true);
    Object().ForEach<Label>([=](Label& label) { label.isGrey = cannot; }, true);
}

void ButtonLook::Dress(SceneObject& button, std::string_view likeTemplate) {
    SceneObject* model = FindTemplate(likeTemplate);
    // An unknown template leaves the button as it was. Otherwise both need a `lip` and a `face`
    // with an Image each, and the template a `label` too.
    if (!model) return;
    for (const char* part : {"lip", "face"})
        button.FindByName(part)->Get<Image>()->sprite = model->FindByName(part)->Get<Image>()->sprite;
    const Color line = model->FindByName("label")->Get<Label>()->outlineColor;
    button.ForEach<Label>(
        [=](Label& label) {
            if (label.outline > 0) label.outlineColor = line;
        },
        true);
}

// ---- the guard ----

void TouchBlocker::Describe(Type<TouchBlocker>& t) {
    t.Base<Component>();
    t.Field("loadingImg", &TouchBlocker::loadingImg);
}

void TouchBlocker::OnWake() {
    SingletonMonoDontDestroy::OnWake();
    // The base may have destroyed this object while waking it; then no cover may be built on it.
    if (Object().IsDestroyed()) return;
    if (!loadingImg) {
        SceneObject& cover = Object().AddChild("loadingImg");
        cover.SetActive(false);
        auto& canvas = cover.Add<Canvas>();
        canvas.layer = SortingLayer::Tutorial;
        canvas.order = 30000;  // over everything
        // With an alpha of 0 the cover lies over everything without being seen.
        cover.Add<Image>().color = {0, 0, 0, 0};
        loadingImg = &cover;
    }
    HideLoading();
}

Routine TouchBlocker::IEDelayClick(float time) {
    ShowLoading();
    // Real seconds, so that the cover also goes away while game time stands still.
    co_await RealSeconds(time);
    HideLoading();
}

// ---- toggles ----

void BaseToggleUI::Describe(Type<BaseToggleUI>& t) {
    t.Base<Component>();
    t.Field("sound", &BaseToggleUI::TypeSound);
    t.Field("isSound", &BaseToggleUI::IsSound);
    t.Field("isAnimation", &BaseToggleUI::IsAnimation);
    t.Field("toggle", &BaseToggleUI::toggle);
    t.Action("OnValueChanged", &BaseToggleUI::OnValueChanged);
}

// Overwrites what was set before waking: whoever wants another value, with which OnValueChanged
// makes no sound, has to set it afterwards.
void BaseToggleUI::OnWake() { typePlaySound = TypePlaySound::Exit; }

void BaseToggleUI::OnValueChanged(bool isSelect) {
    if (!isSelect) return;
    if (IsSound && typePlaySound == TypePlaySound::Exit) SoundManager::Instance().PlayUISound(TypeSound);
    if (IsAnimation) Wobble(Object(), MIN_SCALE);
}

// Gives the same answer as a toggle that comes on, but leaves the state of the toggle itself
// alone.
void BaseToggleUI::Select() {
    if (toggle) OnValueChanged(true);
}

// ---- looks ----

void ImageStateOnOff::SetStateButton(bool isOn) { _image->sprite = _spriteButton->GetSprite(isOn); }

void ButtonStateOnOff::SetStateButton(bool isOn) {
    ImageStateOnOff::SetStateButton(isOn);
    _icon.SetStateButton(isOn);
}

void ToggleButton::Describe(Type<ToggleButton>& t) {
    t.Base<Component>();
    t.Field("spriteOn", &ToggleButton::spriteOn);
    t.Field("spriteOff", &ToggleButton::spriteOff);
    t.Field("isOn", &ToggleButton::isOn);
    t.Action("OnClick", &ToggleButton::OnClick);
}

void ToggleButton::OnStart() {
    // SetImage, and so OnClick, relies on this picture and must not run before it has been looked
    // up.
    image = Get<Image>();
    SetImage();
}
void ToggleButton::SetImage() { image->sprite = isOn ? spriteOn : spriteOff; }
void ToggleButton::OnClick() {
    isOn = !isOn;
    SetImage();
}
