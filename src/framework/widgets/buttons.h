// What all buttons and switches of the game have in common: a sound, a short wobble, a moment in which a
// second touch does nothing, and then what they are for.
#pragma once
#include <functional>
#include <optional>

#include "engine/canvas/canvas.h"
#include "engine/core/data.h"
#include "engine/scene/singleton.h"
#include "framework/sound/sound_manager.h"

struct SOSprite;

class BaseButtonUI : public Component {
  public:
    static constexpr Vec2 MIN_SCALE{0.1f, 0.1f};  // how far the wobble goes

    Ref<Button> btn;  // on the same object
    UI_SOUND TypeSound = UI_SOUND::CLICK;
    bool IsSound = true;
    bool IsAnimation = true;
    std::string logCategory;  // with a name, each click is counted under both
    std::string logName;
    int logId = 0;
    static inline Signal<const BaseButtonUI&> countedClick;
    Event<> click;  // what a scene file says that the button does
    Action onClickBtn;
    Callback<const Data&> onClickDataBtn;
    Data baseItem;  // what `onClickDataBtn` is given

    static void Describe(Type<BaseButtonUI>& t);
    virtual void OnClickBtn();
    virtual void PlayAnimationClick();
    virtual void ShowEffect(const Data&) {}

    void SetActive(bool isActive) { Object().SetActive(isActive); }
    void SetData(Action onClick) { onClickBtn = std::move(onClick); }
    void SetCallbackData(Callback<const Data&> onClick, Data data);
    void SetButtonName(std::string name) { logName = std::move(name); }
    // Listens to the button, unless the scene file told it to do something else.
    void ListenToButton();
    void OnWake() override { ListenToButton(); }

    // ---- nobody calls these at present ----
    void SetShowAnimation(bool isShown) { IsAnimation = isShown; }
};

// Closes the screen or popup that it stands on.
class ButtonExit : public BaseButtonUI {
  public:
    static void Describe(Type<ButtonExit>& t) { t.Base<BaseButtonUI>(); }
    void OnClickBtn() override;
};

// Alone decides whether a button is grey, with all that is on it, and what it answers then:
//
//     ButtonLook::Of(*button).whyNot = points > 0 ? "" : LocalizeUtils::GetText("hero/no_points");
//
// What costs something is a PriceButton. One that cannot be pressed at all says why on its face: "Owned".
class ButtonLook : public Component {
  public:
    std::string whyNot;                      // a touch tells it and does nothing else
    std::function<std::string()> askWhyNot;  // in each frame, for what comes and goes by itself
    bool isTooDear = false;                  // what it does tells the player what he lacks
    static void Describe(Type<ButtonLook>& t) { t.Base<Component>(); }
    static ButtonLook& Of(SceneObject& button);
    static ButtonLook& Of(const Component& button) { return Of(button.Object()); }
    // In the colours of another template for such buttons: "ButtonRed".
    static void Dress(SceneObject& button, std::string_view likeTemplate);
    void OnWake() override { Frame(); }
    void Frame() override;

  private:
    Ref<Selectable> control;
    std::optional<bool> isGrey;
};

// Takes all touches for a moment.
class TouchBlocker : public SingletonMonoDontDestroy<TouchBlocker> {
  public:
    Ref<SceneObject> loadingImg;  // covers the screen; made when the scene brings none

    static void Describe(Type<TouchBlocker>& t);
    void BlockFor(float time) { Start(IEDelayClick(time)); }
    void ShowLoading() { loadingImg->SetActive(true); }
    void HideLoading() { loadingImg->SetActive(false); }
    void OnWake() override;

  private:
    Routine IEDelayClick(float time);
};

enum class TypePlaySound { Enter, Exit };

class BaseToggleUI : public Component {
  public:
    static constexpr Vec2 MIN_SCALE{0.1f, 0.1f};

    UI_SOUND TypeSound = UI_SOUND::BACK;
    TypePlaySound typePlaySound = TypePlaySound::Exit;  // only then it sounds
    bool IsSound = true;
    bool IsAnimation = true;
    Ref<Toggle> toggle;

    static void Describe(Type<BaseToggleUI>& t);
    void OnWake() override;
    // Answers the toggle: one that is switched on sounds and wobbles.
    virtual void OnValueChanged(bool isSelect);
    virtual void Select();
};

// A picture with a look for on and one for off.
class ImageStateOnOff {
  public:
    ImageStateOnOff(Image* image, const SOSprite* soSprite) : _image(image), _spriteButton(soSprite) {}
    virtual ~ImageStateOnOff() = default;
    virtual void SetStateButton(bool isOn);

  private:
    Ref<Image> _image;
    const SOSprite* _spriteButton;
};

// The same for a button and the icon on it.
class ButtonStateOnOff : public ImageStateOnOff {
  public:
    ButtonStateOnOff(Image* image, const SOSprite* soSprite, Image* icon, const SOSprite* spriteIcon)
        : ImageStateOnOff(image, soSprite), _icon(icon, spriteIcon) {}
    void SetStateButton(bool isOn) override;

  private:
    ImageStateOnOff _icon;
};

// A picture that changes its look with each touch.
class ToggleButton : public Component {
  public:
    const Sprite* spriteOn = nullptr;
    const Sprite* spriteOff = nullptr;
    bool isOn = false;

    static void Describe(Type<ToggleButton>& t);
    void OnStart() override;
    void SetImage();
    void OnClick();

  private:
    Ref<Image> image;  // on the same object
};
