// Controls on which one finger still lies while another goes on: two thumbs play at the same time.
#pragma once

class Selectable;

class HeldControls {
  public:
    // What is meant already is clicked now, and no longer when its finger leaves. Only a control that was
    // pressed between these times of the scene.
    static void Click(double after, double before, bool (*isMeant)(const Selectable&));
};
