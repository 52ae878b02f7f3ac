// The part of the scene manager that lays scenes over each other and puts shades between them.
#include <climits>

#include "engine/animation/tween.h"
#include "engine/scene/scene_file.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/shade_ui.h"

REGISTER_COMPONENT(ShadeUI);

void ShadeUI::Describe(Type<ShadeUI>& t) {
    t.Base<Component>();
    t.Field("ShadeCanvas", &ShadeUI::ShadeCanvas);
    t.Field("ShadeImage", &ShadeUI::ShadeImage);
}

// A layer of 1 is a popup's; those of screens lie between 0 and 1.
static int OrderOf(float layer) {
    // Rounded to the nearest, not cut: layers such as 1 / DEPTH_DISTANCE + 0.3 are inexact in
    // float, and cutting could lose a step.
    return static_cast<int>(std::nearbyint(static_cast<double>(SSSceneManager::DEPTH_DISTANCE * layer)));
}

void SSSceneManager::SetCameras(SceneObject& scene, float layer) {
    SSRoot* root = scene.Get<SSRoot>();
    if (!root) return;
    // Indexes are sorted instead of cameras because Clears() goes by the place in m_Cameras. The
    // stable sort keeps cameras of equal depth in list order.
    std::vector<size_t> order;
    for (size_t i = 0; i < root->m_Cameras.size(); ++i)
        if (root->m_Cameras[i]) order.push_back(i);
    std::stable_sort(order.begin(), order.end(), [root](size_t a, size_t b) {
        return root->m_Cameras[a]->depth < root->m_Cameras[b]->depth;
    });
    int depth = OrderOf(layer);
    for (size_t i : order) {
        // Above layer 0 no camera may clear, or it would wipe out the screens beneath. The answer
        // comes from SSRoot's record, as `clears` itself may be false from an earlier layer;
        // OnWake() must have filled that record.
        root->m_Cameras[i]->clears = layer == 0 && root->Clears(i);
        // Depths become consecutive: at layer 0, cameras with 5, -2 and 5 get 2, 1 and 3.
        root->m_Cameras[i]->depth = static_cast<float>(++depth);
    }
}

void SSSceneManager::SetCanvases(SceneObject& scene, float layer) {
    std::vector<Canvas*> canvases;
    scene.ForEach<Canvas>([&](Canvas& canvas) { canvases.push_back(&canvas); }, true);
    // The lowest takes its place there, the others stay above it as they were.
    const auto lowest = std::ranges::min_element(canvases, {}, &Canvas::order);
    // Orders 3, 5 and 10 at layer 0 give a shift of 0 + 1 - 3 = -2, hence 1, 3 and 8. A second
    // call shifts by 0, so SortPopups() may repeat this freely.
    const int shift = lowest == canvases.end() ? 0 : OrderOf(layer) + 1 - (*lowest)->order;
    for (Canvas* canvas : canvases) canvas->order += shift;
    const int count = static_cast<int>(canvases.size());
    // Popups leave the tutorial where it is. For a base screen with three canvases it gets 3 + 0 +
    // 1 = 4.
    if (layer < 1 && tutorialUi) tutorialUi->SetSortingOrder(count + OrderOf(layer) + 1);
}

void SSSceneManager::SetCanvasesTutorial(Canvas& canvas) {
    // The layer is the one that Open() would give to the next added screen. That screen's lowest
    // canvas would get OrderOf() + 1, this one gets one more.
    canvas.order = OrderOf(static_cast<float>(CurrentStack().size()) / DEPTH_DISTANCE + 0.3f) + 2;
}

void SSSceneManager::ShowCamera() { m_SolidCamera->Object().SetActive(true); }
void SSSceneManager::HideCamera() { m_SolidCamera->Object().SetActive(false); }
void SSSceneManager::SetTagCameraMainTutorial(bool isMain) {
    m_SolidCamera->Object().tag = isMain ? "MainCamera" : "Untagged";
}

// ---- shades ----

SceneObject* SSSceneManager::CreateShade(int index) {
    SceneObject* model = FindTemplate("uGUIShade");
    if (!model) throw std::runtime_error("the template uGUIShade is missing: no scene can be covered");
    SceneObject& shade = model->Instantiate(*m_Shades);
    shade.name = "Shade" + std::to_string(index);
    // Index 0 belongs to the popup at layer 1: the shade gets DEPTH_DISTANCE, the popup's lowest
    // canvas DEPTH_DISTANCE + 1.
    shade.Get<Canvas>()->order = DEPTH_DISTANCE * (index + 1);
    return &shade;
}

void SSSceneManager::ShadeOn(int index, bool isColor, bool isTarget) {
    // Shades are kept and used again, so the list grows by one at most; `index` must not be beyond
    // its size.
    if (static_cast<size_t>(index) == m_ListShade.size()) m_ListShade.push_back(CreateShade(index));
    SceneObject& shade = *m_ListShade[static_cast<size_t>(index)];
    shade.SetActive(true);
    // Set again because closing or raising a popup rotates m_ListShade, and a spare shade may
    // still have the order of another place.
    shade.Get<Canvas>()->order = DEPTH_DISTANCE * (index + 1);
    Image& image = *shade.GetInChildren<Image>();
    image.catchesTouches = isTarget;
    image.color = m_DefaultShadeColor0;
    FadeShade(shade, isColor ? m_DefaultShadeColor : m_DefaultShadeColor0, 0.4f);
}

void SSSceneManager::FadeShade(SceneObject& shade, Color to, float seconds) {
    Ref<Image> image = shade.GetInChildren<Image>();
    // Comes before the comparison: a fade still running would carry the colour away even if it
    // equals `to` at this moment.
    Tween::Stop(shade);
    if (image->color == to) return;
    Tween::Tint(shade, image->color, to, seconds, [image](Color color) { image->color = color; })
        .SetEase(Ease::Linear)
        .RealTime();
}

bool SSSceneManager::IsShadeActive(int index) const {
    return index >= 0 && static_cast<size_t>(index) < m_ListShade.size() &&
           m_ListShade[static_cast<size_t>(index)]->IsActive();
}

// Puts the popups from that one on, and their shades, in their places.
void SSSceneManager::SortPopups(size_t from) {
    // Popup i uses shade i, so callers bring both lists into the same order first. When the second
    // of three popups closes, SortPopups(1) moves the third from layer 3 to layer 2.
    for (size_t i = from; i < popupStack.size(); ++i) {
        m_ListShade[i]->Get<Canvas>()->order = DEPTH_DISTANCE * static_cast<int>(i + 1);
        SceneObject* popup = GetRoot(popupStack[i]);
        if (!popup) continue;
        SetCameras(*popup, static_cast<float>(i + 1));
        SetCanvases(*popup, static_cast<float>(i + 1));
    }
}

void SSSceneManager::HideSpareShades() {
    // IEClose() calls this after the closing motion, so that the shade it has moved to the end of
    // the list can fade out meanwhile.
    for (size_t i = popupStack.size(); i < m_ListShade.size(); ++i) m_ListShade[i]->SetActive(false);
}

void SSSceneManager::ShowEmptyShade() {
    if (!m_ShadeEmpty) {
        // One DEPTH_DISTANCE below the shade of the loading overlay. Run() shows it to keep
        // touches away while a step is running.
        m_ShadeEmpty = CreateShade(SHADE_TOP_INDEX - 2);
        m_ShadeEmpty->GetInChildren<Image>()->color = {0, 0, 0, 0};
    }
    m_ShadeEmpty->SetActive(true);
}

void SSSceneManager::HideEmptyShade() {
    if (m_ShadeEmpty) m_ShadeEmpty->SetActive(false);
}
