// The shaking of the battle's camera when something heavy falls.
#pragma once
#include "engine/draw/draw.h"

class MainCameraExtension {
  public:
    float _strengthDefault = 0.3f;
    int _vibratoDefault = 20;

    // Takes hold of the main camera, unless it has one already.
    void RegisterCam();
    void Shake(float duration);
    // The next shake takes the main camera anew.
    void Dispose() { _mainCamera = nullptr; }

  private:
    Ref<Camera> _mainCamera;

  public:
    // ---- nobody calls these at present ----
    void ResetCam();
};
