// Puts the picture of a video before the word on a button, whoever writes it. Members are shown none: their
// button is green, as for all gifts.
#pragma once
#include "engine/canvas/canvas.h"

class VideoSign final : public Component {
  public:
    Ref<Label> word;

    static void Describe(Type<VideoSign>& t);
    static std::string Before(std::string_view text);
    static std::string_view ButtonTemplate();
    void OnEnable() override { Frame(); }
    void Frame() override;

  private:
    std::string shown;
};
