/*
 * Shows short texts that rise and fade, on a canvas of its own. The overloads of ShowGiftText turn
 * items into names and give each text a height and a delay; Show then takes a label from the pool
 * through Get and animates it. A label counts as free while it is inactive, so the end of the
 * animation is what returns it.
 */
#include "shop/rewards/hud_text.h"

#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "engine/scene/scene_file.h"

REGISTER_COMPONENT(HudTextManager);

void HudTextManager::OnWake() {
    SingletonMonoDontDestroy::OnWake();
    // The base class may have destroyed this object just before, and a canvas that is there
    // already is kept.
    if (Object().IsDestroyed() || Component::Get<Canvas>()) return;
    auto& canvas = Object().Add<Canvas>();
    canvas.layer = SortingLayer::Tutorial;  // over every popup
}

void HudTextManager::ShowGiftText(const std::vector<std::string>& texts, float endValue, float time) {
    // With three texts and the defaults, the heights are 180, 170 and 160 and the delays 0, 0.5
    // and 1 second.
    const auto count = static_cast<float>(texts.size());
    for (size_t i = 0; i < texts.size(); ++i)
        Show(texts[i], HeightText * (count - static_cast<float>(i)) + endValue, time,
             TimeShowDelay * static_cast<float>(i));
}
void HudTextManager::ShowGiftText(const std::string& text, float endValue, float time) {
    if (!text.empty()) Show(text, endValue, time, 0);
}
void HudTextManager::ShowGiftText(const BaseItem& item) {
    ShowGiftText(LocalizeUtils::GetItemName(item, true));
}
void HudTextManager::ShowGiftText(const std::vector<GiftItem>& items, bool showQuantity) {
    std::vector<std::string> texts;
    // Items without a name are left out here, so they take up neither a height nor a delay.
    for (const BaseItem& item : items)
        if (std::string name = LocalizeUtils::GetItemName(item, showQuantity); !name.empty())
            texts.push_back(std::move(name));
    ShowGiftText(texts);
}

SceneObject& HudTextManager::Get() {
    for (const Ref<SceneObject>& text : list)
        if (!text->IsSelfActive()) return *text;
    const Ref<SceneObject> original = FindTemplate("HudText");
    list.emplace_back(&original->Instantiate(Object()));
    return *list.back();
}

void HudTextManager::Show(const std::string& text, float endValue, float time, float delay) {
    SceneObject& shown = Get();
    Ref<Label> label = shown.Get<Label>();
    label->SetText(text);
    label->color.a = 0;
    shown.SetPosition({});
    // Active from now on, though unseen until the delay is over, so that the next call of Get does
    // not pick the same label.
    shown.SetActive(true);
    // It rises for its whole time and fades in the second half.
    const float fade = time * 0.5f + 0.1f, whole = time * 0.5f + fade;
    // With a time of 1, fade is 0.6 and whole 1.1: the text rises until 1, begins to fade at 0.5
    // and is gone at 1.1.
    Tween::Run(shown, whole,
               [label, endValue, time, whole, fade](float part) {
                   if (!label) return;
                   const float passed = part * whole;
                   label->Object().SetPosition(
                       {0, endValue * ApplyEase(Ease::OutCubic, std::min(passed / time, 1.0f))});
                   const float faded = std::max(passed - time * 0.5f, 0.0f) / fade;
                   label->color.a = 1 - ApplyEase(Ease::OutSine, std::min(faded, 1.0f));
                   if (part >= 1) label->Object().SetActive(false);
               })
        .Delay(delay)
        .RealTime();
}
