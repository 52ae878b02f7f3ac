// The hero room: the player looks at his heroes, wins new ones, and makes them stronger.
#pragma once
#include "framework/scene/scene_controller.h"
#include "framework/widgets/tab_bar.h"
#include "progression/heroes/hero_info.h"
#include "progression/heroes/hero_voices.h"

class RuneSceneContent;

class HeroScene : public SSController {
  public:
    Ref<HeroList> _heroList;
    Ref<HeroPanel> heroDetails;
    Ref<TabBar> tabBar;
    std::vector<Ref<ITabContentHeroInfo>> contents;  // by the index of their tab
    Ref<RuneSceneContent> _runeSceneContent;
    Ref<HeroVoices> heroVoice;
    Ref<SceneObject> btnTry;  // tries a hero whom the player does not have

    Ref<Label> welcome;  // on a ribbon at the feet of who has just joined

    static void Describe(Type<HeroScene>& t);
    static inline Ref<HeroScene> Instance;

    void OnWake() override;
    // With the id of a hero it opens at him.
    void OnSet(const Data& data) override;
    void OnEnable() override;
    void OnDisable() override;
    bool HandleBackKey() override;

    void OpenSkills();
    void ClosePage();
    void Select(int id);
    // A touch on a card: on the chosen hero's it only lets go of the chosen rune.
    void OnSelect(int id);
    void UpdateUI();
    void OnTabBarChanged(int index);
    void OnClickExit();
    static bool LacksHero(int heroId);
    // Shows the counter where runes are sold, from wherever the player is.
    static void GoToSellRunes();
    // Opens the room at the skills of a hero who has something to learn.
    static void GoToSkillsOf(int heroId);
    void OnBtnUnlockHero();
    void OnClickPurchaseUnlockHero();
    void TryHero();
    void OnClickPrevious() { OnClickScrollBtn(-1); }
    void OnClickNext() { OnClickScrollBtn(1); }
    void OnClickScrollBtn(int id);
    int HeroId() const { return heroId; }

  private:
    // All but the open page.
    void ShowHero();
    void HandleOnLevelUp(int heroId, const ShopItemData& expHero, int levelUpPrice);
    void PayForHero(int heroId);
    void WelcomeHero(int heroId);
    Routine CelebrateWelcome(int heroId);
    void OnChanged(Referable*, const Data&) { UpdateUI(); }
    ITabContentHeroInfo* OpenPage() const;
    void HidePage();
    int heroId = 0;
};
