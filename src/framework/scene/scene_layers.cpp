// The part of the scene manager that lays scenes over each other and puts shields between them.
#include <climits>

#include "engine/animation/tween.h"
#include "engine/scene/scene_file.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/shield_ui.h"

REGISTER_COMPONENT(ShieldUI);

void ShieldUI::Describe(Type<ShieldUI>& t) {
    t.Base<Component>();
    t.Field("ShieldCanvas", &ShieldUI::ShieldCanvas);
    t.Field("ShieldImage", &ShieldUI::ShieldImage);
}

// A layer of 1 is a popup's; those of screens lie between 0 and 1.
static int OrderOf(float layer) {
    return static_cast<int>(std::nearbyint(static_cast<double>(SSSceneManager::DEPTH_DISTANCE * layer)));
}

void SSSceneManager::SetCameras(SceneObject& scene, float layer) {
    SSRoot* root = scene.Get<SSRoot>();
    if (!root) return;
    std::vector<size_t> order;
    for (size_t i = 0; i < root->m_Cameras.size(); ++i)
        if (root->m_Cameras[i]) order.push_back(i);
    std::stable_sort(order.begin(), order.end(), [root](size_t a, size_t b) {
        return root->m_Cameras[a]->depth < root->m_Cameras[b]->depth;
    });
    int depth = OrderOf(layer);
    for (size_t i : order) {
        root->m_Cameras[i]->clears = layer == 0 && root->Clears(i);
        root->m_Cameras[i]->depth = static_cast<float>(++depth);
    }
}

void SSSceneManager::SetCanvases(SceneObject& scene, float layer) {
    int count = 0, lowest = INT_MAX;
    scene.ForEach<Canvas>([&](Canvas& canvas) { ++count, lowest = std::min(lowest, canvas.order); }, true);
    // The lowest takes its place there, the others stay above it as they were.
    const int shift = OrderOf(layer) + 1 - lowest;
    scene.ForEach<Canvas>([shift](Canvas& canvas) { canvas.order += shift; }, true);
    if (layer < 1 && tutorialUi) tutorialUi->SetSortingOrder(count + OrderOf(layer) + 1);
}

void SSSceneManager::SetCanvasesTutorial(Canvas& canvas) {
    canvas.order = OrderOf(static_cast<float>(CurrentStack().size()) / DEPTH_DISTANCE + 0.3f) + 2;
}

void SSSceneManager::ShowCamera() { m_SolidCamera->Object().SetActive(true); }
void SSSceneManager::HideCamera() { m_SolidCamera->Object().SetActive(false); }
void SSSceneManager::SetTagCameraMainTutorial(bool isMain) {
    m_SolidCamera->Object().tag = isMain ? "MainCamera" : "Untagged";
}

// ---- shields ----

SceneObject* SSSceneManager::CreateShield(int index) {
    SceneObject* model = FindTemplate("uGUIShield");
    if (!model) throw std::runtime_error("the template uGUIShield is missing: no scene can be covered");
    SceneObject& shield = model->Instantiate(*m_Shields);
    shield.name = "Shield" + std::to_string(index);
    shield.Get<Canvas>()->order = DEPTH_DISTANCE * (index + 1);
    return &shield;
}

void SSSceneManager::ShieldOn(int index, bool isColor, bool isTarget) {
    if (static_cast<size_t>(index) == m_ListShield.size()) m_ListShield.push_back(CreateShield(index));
    SceneObject& shield = *m_ListShield[static_cast<size_t>(index)];
    shield.SetActive(true);
    shield.Get<Canvas>()->order = DEPTH_DISTANCE * (index + 1);
    Image& image = *shield.GetInChildren<Image>();
    image.catchesTouches = isTarget;
    image.color = m_DefaultShieldColor0;
    FadeShield(shield, isColor ? m_DefaultShieldColor : m_DefaultShieldColor0, 0.4f);
}

void SSSceneManager::FadeShield(SceneObject& shield, Color to, float seconds) {
    Ref<Image> image = shield.GetInChildren<Image>();
    Tween::Stop(shield);
    if (image->color == to) return;
    Tween::Tint(shield, image->color, to, seconds, [image](Color color) { image->color = color; })
        .SetEase(Ease::Linear)
        .RealTime();
}

bool SSSceneManager::IsShieldActive(int index) const {
    return index >= 0 && static_cast<size_t>(index) < m_ListShield.size() &&
           m_ListShield[static_cast<size_t>(index)]->IsActive();
}

// Puts the popups from that one on, and their shields, in their places.
void SSSceneManager::SortPopUps(size_t from) {
    for (size_t i = from; i < m_StackPopUp.size(); ++i) {
        m_ListShield[i]->Get<Canvas>()->order = DEPTH_DISTANCE * static_cast<int>(i + 1);
        SceneObject* popup = GetRoot(m_StackPopUp[i]);
        if (!popup) continue;
        SetCameras(*popup, static_cast<float>(i + 1));
        SetCanvases(*popup, static_cast<float>(i + 1));
    }
}

void SSSceneManager::HideSpareShields() {
    for (size_t i = m_StackPopUp.size(); i < m_ListShield.size(); ++i) m_ListShield[i]->SetActive(false);
}

void SSSceneManager::ShowEmptyShield() {
    if (!m_ShieldEmpty) {
        m_ShieldEmpty = CreateShield(SHIELD_TOP_INDEX - 2);
        m_ShieldEmpty->GetInChildren<Image>()->color = {0, 0, 0, 0};
    }
    m_ShieldEmpty->SetActive(true);
}

void SSSceneManager::HideEmptyShield() {
    if (m_ShieldEmpty) m_ShieldEmpty->SetActive(false);
}
