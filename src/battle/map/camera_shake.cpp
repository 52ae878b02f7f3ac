/*
 * Tilts the main camera to and fro for a while, with swings that die away.
 */
#include "battle/map/camera_shake.h"

#include "engine/animation/tween.h"

void MainCameraExtension::RegisterCam() {
    if (!_mainCamera) _mainCamera = Camera::Main();
}

void MainCameraExtension::Shake(float duration) {
    RegisterCam();
    if (!_mainCamera) return;
    SceneObject& object = _mainCamera->Object();
    // It only turns, so that the player can move it meanwhile.
    Tween::Run(object, duration, [&object, strength = _strengthDefault, swings = _vibratoDefault](float t) {
        // With the defaults, t = 0.025 gives a sine of 1 and a turn of 0.3 * 0.975 = 0.2925; the
        // last step sets exactly 0.
        float swing = std::sin(t * 3.1415927f * static_cast<float>(swings));
        object.SetRotation(t < 1 ? strength * (1 - t) * swing : 0);
    }).RealTime();
}

void MainCameraExtension::ResetCam() {
    if (_mainCamera) _mainCamera->Object().SetRotation(0);
}
