// What the hero room tells of a hero: his panel with level, price and skills, and all his numbers.
#pragma once
#include "data/event_type.h"
#include "progression/heroes/hero_card.h"

class RunePanels;
class WornSlots;
class UISplashArtHero;
class VipBonusUI;
enum class RuneReport;
struct Skill;
struct ShopItemData;
struct ShopUnlockHeroItemData;

// A skill and how far it is learned; a touch chooses it.
class SkillHeroItemUI : public BaseButtonUI {
  public:
    Ref<Image> imgSkill;
    std::vector<Ref<SceneObject>> listUpgrade;  // one for each level
    Ref<Label> title;
    Ref<SceneObject> check;
    Callback<int> OnChange;
    int index = 0;

    static void Describe(Type<SkillHeroItemUI>& t);
    void InitData(Callback<int> OnChange, int index);
    // The skill at this card's place.
    void SetData(int heroId, bool isSelected);
    void OnClickBtn() override;
};

// The hero's numbers; green is what all that he has adds to them.
class HeroNumbers : public ITabContentHeroInfo {
  public:
    Ref<SceneObject> list;  // its first child is one line

    static void Describe(Type<HeroNumbers>& t);
    void SetData(int heroId) override;
};

// He is for sale for things of the game, and the player has enough of them.
bool CanBuyHero(int heroId);
// Each of these calls him until he has looked into their room, on every day anew. -1 when nobody does.
int NewHeroWithBadge();
void MarkNewHeroesSeen();

// For heroes whom the player does not have yet: what they cost.
class UnlockButtonUI : public Component {
  public:
    Ref<SceneObject> onlyBuyGo;        // for things of the game
    Ref<SceneObject> unlockOnlyBuyGo;  // covers it until a map was won
    Ref<SceneObject> onlyPurchaseGo;   // in the store; both show for a hero with both prices
    Ref<SceneObject> goToEventGo;      // in place of them all, while an event gives the hero
    Ref<Label> priceLb, purchasePriceLb;
    Ref<VipBonusUI> vipBonusItemUI;

    static void Describe(Type<UnlockButtonUI>& t);
    void SetData(int heroId);
    void OnClickConditionUnlock();
    void OnClickBtnGotoEvent();
    // The event that gives him now, so that nobody sells him meanwhile; NONE when there is none.
    static EventType EventThatGives(const ShopUnlockHeroItemData& hero);

  private:
    void ShowWayToEvent();
    EventType eventType = EventType::NONE;
    int mapUnlockId = -1;
};

class HeroPanel : public Component {
  public:
    Ref<Label> textName, textNickName;
    Ref<Label> textLevel, textMaxLevel;
    Ref<Label> lbExpHero;
    Ref<Image> imgExpHero;
    Ref<Label> textPower;  // how strong he is in all
    Ref<UISplashArtHero> imageSplashHero;
    Ref<SceneObject> levelUp;
    Ref<Label> levelUpPriceLb;
    Ref<Image> levelUpPriceImg;
    Ref<UnlockButtonUI> unlock;
    Ref<SceneObject> skillsGo;  // the skills, or
    Ref<HeroNumbers> contentInfoHero;
    Ref<SceneObject> swap;  // the button that shows the others; a tall screen has room for both
    std::vector<Ref<SkillHeroItemUI>> skills;
    Ref<Label> skillDetails;            // what the touched one does
    std::vector<Ref<Image>> listStars;  // of his promotion
    std::vector<const Sprite*> spriteStars;
    Ref<WornSlots> heroContent;
    Ref<RunePanels> runePanels;
    Callback<int, const ShopItemData&, int> onLevelUp;  // the hero, the row of his next level, the price

    static void Describe(Type<HeroPanel>& t);
    void SetData(int heroId);
    void HandleOnClickLevelUp();
    void ShowSkillsOrNumbers();
    void Frame() override;

  private:
    void HandleCallback(RuneReport type, int64_t rune);
    void ShowSkill(int index);
    void ShowExpElement();
    int heroId = 0;
    int levelUpPrice = 0;
};
