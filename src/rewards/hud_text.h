// Words that rise from what the player has touched for it, and fade: what has just been won.
//
//     HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetHeroName(heroId));
#pragma once
#include "data/item.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/singleton.h"

// One line of them (template HudText). It is switched off while it is free for the next.
class HudTextItemUI : public Component {
  public:
    Ref<Label> lbText;

    static void Describe(Type<HudTextItemUI>& t);
    void SetData(const std::string& text, Vec2 position, float endValue, float time, float timeDelay);

  private:
    void MoveUp(float endValue, float time, float timeDelay);
};

class HudTextManager : public SingletonMonoDontDestroy<HudTextManager> {
  public:
    static constexpr float TimeShowDelay = 0.5f;  // between one and the next
    static constexpr float HeightText = 10;       // the next one rises so much less
    static constexpr float Rise = 150;
    static constexpr float Widest = 1000;

    static void Describe(Type<HudTextManager>& t) { t.Base<Component>(); }
    void OnWake() override;
    void ShowGiftText(const std::vector<std::string>& texts, float endValue = Rise, float time = 1);
    void ShowGiftText(const std::string& text, float endValue = Rise, float time = 1);
    void ShowGiftText(const BaseItem& item);
    // From the one who has gained it, and as narrow as he is where numbers stand beside him.
    void ShowGainOf(const SceneObject& gainer, const std::vector<std::string>& texts,
                    bool staysWithin = false);
    void ShowGiftText(const std::vector<GiftItem>& items, bool showQuantity = true);
    // What he was given, and not what he has bought: money flies to its counter, and only other things have a
    // window of their own.
    void ShowGifts(const std::vector<GiftItem>& gifts);

  private:
    void Show(const std::vector<std::string>& texts, Vec2 position, float endValue, float time,
              float width = Widest);
    Routine TellLater(std::vector<GiftItem> gifts, Vec2 position);
    HudTextItemUI& Get(float width = Widest);
    std::vector<Ref<HudTextItemUI>> list;  // every one made so far
};
