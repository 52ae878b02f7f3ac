// A hero or a rune has reached the highest level. The game stands still while the player enjoys it.
#pragma once
#include "framework/popups/hero_level_up_data.h"
#include "framework/scene/scene_controller.h"
#include "player/rune_data.h"

class ListItemViewUI;
struct HeroItem;
enum class RatingType : int;

struct RuneLevelUpData {
    std::vector<RuneItem> Runes;
    Action Callback;
};

class HeroLevelUpItemUI : public Component {
  public:
    Ref<Image> heroImg;
    Ref<Label> levelLb;
    static void Describe(Type<HeroLevelUpItemUI>& t);
    void SetData(const HeroItem* hero);
};

class LevelUpScene : public SSController {
  public:
    Ref<SceneObject> heroGo;  // a row; its first child is the model of a hero
    Ref<ListItemViewUI> runeGo;

    static void Describe(Type<LevelUpScene>& t);
    void OnSet(const Data& data) override;
    void SetData(const HeroLevelUpData& data);
    void SetData(const RuneLevelUpData& data);
    void OnEnable() override;
    void OnDisable() override;
    void OnClickBtnOk() { Close(); }

  private:
    Action callback;
    RatingType moment{};
    float timeScale = 1;
};
