// The picture of an event's tab, with the arrow that points at its page and the time that it has left.
#pragma once
#include "framework/widgets/buttons.h"

class ImageTab final : public ImageStateOnOff {
  public:
    // The picture's first child is the arrow, its third the time.
    ImageTab(Image* image, const SOSprite* spriteButton)
        : ImageStateOnOff(image, spriteButton),
          _arrow(&image->Object().Child(0)),
          _textTime(image->Object().Child(2).Get<Label>()) {}

    void SetStateButton(bool isOn) override {
        ImageStateOnOff::SetStateButton(isOn);
        _arrow->SetActive(isOn);
    }
    void SetTextTime(std::string time) { _textTime->SetText(std::move(time)); }

  private:
    Ref<SceneObject> _arrow;
    Ref<Label> _textTime;
};
