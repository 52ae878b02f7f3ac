// The way into a battle: its map and what it asks for, how hard it is to be, what it costs, and the heroes
// who come along. Whoever opens it starts the battle when the player has said START.
#pragma once
#include "battle/flow/battle_result.h"
#include "data/game_mode.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/tab_bar.h"

struct MapPlayData;
class TeamPlaceUI;

// A hero of the list.
class ButtonHeroUI : public BaseButtonUI {
  public:
    Ref<Label> lbLevel;
    Ref<SceneObject> levelGo;  // the disc behind the level
    Ref<Image> img;
    Ref<SceneObject> checkGo;  // he comes along
    Ref<SceneObject> lockGo;
    int id = 0;
    Callback<ButtonHeroUI&> callback;  // he wants a place
    Ref<TeamPlaceUI> placeTaken;

    static void Describe(Type<ButtonHeroUI>& t);
    void SetData(int id, int level);
    // Whether he comes along. One who is lent does so without being with the player.
    void ShowTaken(bool isTaken);
    void OnClickBtn() override;
    // Gives him a place, or takes it away.
    void ToggleSelectHeroButton();
    void SelectHeroButton() { callback(*this); }
    void GoToHeroScene();
};

// A place in the team; it is free while its object is switched off.
class TeamPlaceUI : public BaseButtonUI {
  public:
    Ref<SceneObject> emptyGo;  // shown while it is free
    Ref<Image> img;
    Ref<Label> lbLevel;
    Ref<ButtonHeroUI> btnHero;

    static void Describe(Type<TeamPlaceUI>& t);
    void Select(ButtonHeroUI& hero);
    void Deselect();
    void OnClickBtn() override;
};

// One of the difficulties.
class DifficultyButtonUI : public BaseButtonUI {
  public:
    Ref<SceneObject> selectGo, deselectGo;
    Ref<SceneObject> lockGo;

    static void Describe(Type<DifficultyButtonUI>& t);
    void Select(bool isSelect);
    // A locked one still answers why.
    void Lock(bool isLock);
    // In a tournament and the like there is nothing to choose.
    void HideWithoutChoice(bool hasNoChoice) { SetActive(!hasNoChoice); }
};

class SelectHeroScene : public SSController {
  public:
    Ref<TabBar> tabBar;  // the story and the goals
    Ref<Image> imgMap;
    Ref<Label> lbTitle, lbDetailsMap;
    Ref<ScrollView> scrollView;
    Ref<SceneObject> grid;     // its first child is the model of a hero's button
    Ref<SceneObject> starRow;  // only in the campaign
    std::vector<Ref<Image>> listStarsGo;
    std::vector<const Sprite*> listSpriteStar;  // of each difficulty
    std::vector<Ref<TeamPlaceUI>> teamPlaces;
    std::vector<Ref<DifficultyButtonUI>> difficultyButtons;
    std::vector<Ref<Label>> _challengeCondition;
    std::vector<Ref<Image>> listStarsCondition;
    Ref<Label> energyLb;
    Ref<Image> imageEnergy;
    Ref<SceneObject> startButton;
    Ref<SceneObject> priceGo, freeGo;  // its faces
    Ref<SceneObject> groupButton;

    static void Describe(Type<SelectHeroScene>& t);
    void OnSet(const Data& data) override;
    void OnDisable() override;

    ButtonHeroUI* GetHeroButton(int id) const;
    void PlayGame();
    void TapDifficulty(int idMode);
    void ClickBtnHero(ButtonHeroUI& button);
    // Where he can be won. The way back from there leads here.
    void MeetHero(int id);
    void OnTabBarChanged(int index) { indexTabCurrent = index; }
    void OnClickPrevious() { OnClickScrollBtn(-1); }
    void OnClickNext() { OnClickScrollBtn(1); }
    void OnClickScrollBtn(int id);
    void OnClickBtnAdvice();
    void OnClickBtnComment();
    // The difficulty of the last battle of the campaign.
    static MapPlayData LastChoice();
    // Whether a team has gone into a battle before; the tutorial asks.
    static bool HasTakenTeam() { return !lastBattleHeroes.empty(); }
    // Whom he can win for the fewest rubies; -1 when he has them all.
    static int CheapestNewHero();
    void OnCloseSelectHeroTutorial();
    // Another player's record has taken the place of this one.
    static void HandleOnRestoreData() { lastBattleHeroes.clear(); }

  private:
    enum { STORY_TAB, GOALS_TAB };

    int MapStars() const;
    std::string RuleBrokenByTeam() const;
    std::optional<BaseItem> PriceOfStart() const;
    void PayAndChoose();
    void NoteChoice();  // so that the next window shows it again, and the battle knows it
    HeroChoiceData AsOpened() const { return {onAnswer}; }
    void ChooseBattle();
    void ChooseOpenDifficulty(DifficultyType requested);
    void ShowHeroListToSelect();
    void ShowLastTeam();
    std::vector<int> Team() const;  // whom the places hold
    void ShowPlayMode();
    void UpdateDifficultyState(bool canPlayNightmare, bool canPlayChallenge);
    void ChooseDifficulty(int idMode);
    void LoadLocalize();
    void ShowConditions();
    void ShowStarMode();
    void ShowEnergy();
    void OnClickPlace();
    void OnClickMode0() { TapDifficulty(0); }
    void OnClickMode1() { TapDifficulty(1); }
    void OnClickMode2() { TapDifficulty(2); }

    static inline std::vector<int> lastBattleHeroes;  // who went into the last battle: they come first
    std::vector<Ref<ButtonHeroUI>> heroButtons;
    std::vector<int> lastTeam;  // as it came; he may have changed it since
    int idMap = 0;
    int indexTabCurrent = GOALS_TAB;
    DifficultyType difficultyType = DifficultyType::NORMAL;
    GameMode playType = GameMode::CAMPAIGN;
    std::function<void(PopupAnswer)> onAnswer;
    PopupAnswer callbackType = PopupAnswer::Exit;
    bool isPuttingBack = false;  // the last team takes its places again

  public:
    // ---- nobody calls these at present ----
    // Takes a list to `position`, 0 to 1, in ten frames.
    static Routine IScroll(float position, Ref<ScrollView> scroller, bool isHorizontal, Action complete);
    // That team takes the places.
    void ShowSelectedHeroList();
};
