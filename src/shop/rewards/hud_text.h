// Words that rise from the middle of the screen and fade: what has just been won.
//
//     HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetHeroName(heroId));
#pragma once
#include "data/item.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/singleton.h"

class HudTextManager : public SingletonMonoDontDestroy<HudTextManager> {
  public:
    static constexpr float TimeShowDelay = 0.5f;  // between one and the next
    static constexpr float HeightText = 10;       // the first one rises highest

    static void Describe(Type<HudTextManager>& t) { t.Base<Component>(); }
    void OnWake() override;
    void ShowGiftText(const std::vector<std::string>& texts, float endValue = 150, float time = 1);
    void ShowGiftText(const std::string& text, float endValue = 150, float time = 1);
    void ShowGiftText(const BaseItem& item);
    void ShowGiftText(const std::vector<GiftItem>& items, bool showQuantity = true);

  private:
    void Show(const std::string& text, float endValue, float time, float delay);
    SceneObject& Get();
    std::vector<Ref<SceneObject>> list;  // every one made so far
};
