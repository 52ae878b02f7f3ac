// The shade over the home screen while another screen lies above it.
#pragma once
#include "engine/canvas/canvas.h"

class ShieldUI : public Component {
  public:
    Ref<Canvas> ShieldCanvas;
    Ref<Image> ShieldImage;
    static void Describe(Type<ShieldUI>& t);
    void OnWake() override { Hide(); }
    void Show() { ShieldImage->SetEnabled(true); }
    void Hide() { ShieldImage->SetEnabled(false); }
    void UpdateSortOrderCanvasHomeScene(int order) { ShieldCanvas->order = order + 1; }
};
