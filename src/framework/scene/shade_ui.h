// The shade over the home screen while another screen lies above it.
#pragma once
#include "engine/canvas/canvas.h"

class ShadeUI : public Component {
  public:
    Ref<Canvas> ShadeCanvas;
    Ref<Image> ShadeImage;
    static void Describe(Type<ShadeUI>& t);
    void OnWake() override { Hide(); }
    void Show() { ShadeImage->SetEnabled(true); }
    void Hide() { ShadeImage->SetEnabled(false); }
    void UpdateSortOrderCanvasHomeScene(int order) { ShadeCanvas->order = order + 1; }
};
