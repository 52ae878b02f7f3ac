// Enemies whom the player has never met announce themselves with an icon; a touch tells what they are. Three
// at most show at once, beside the heroes, and the others wait.
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/buttons.h"

class BaseEnemy;

class NewEnemyItemUI : public BaseButtonUI {
  public:
    static void Describe(Type<NewEnemyItemUI>& t);

    Ref<Image> enemyIcon;
    Callback<bool, int> onHide;  // whether to tell more, and the enemy
    int enemyId = 0;

    void SetData(int id, Callback<bool, int> onHidden);
    void Hide(bool isShowPopup);
    void Reset() { Object().SetActive(false); }
    void OnClickBtn() override;
    void PlayAnimation();

  private:
    Routine IEHide();
    RoutineId hiding = 0;
};

class NewEnemyController : public Component {
  public:
    static void Describe(Type<NewEnemyController>& t);

    std::vector<Ref<NewEnemyItemUI>> listEnemyUI;
    Ref<SceneObject> place;  // of all icons

    void HandleStartGame();
    void HandleNewEnemySpawned(BaseEnemy* enemy);
    void HandleOnHide(bool isShowPopup, int enemyId);

    void OnWake() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void ShowNextIcon();

    std::vector<int> shownEnemies;    // the enemies that show
    std::vector<int> waitingEnemies;  // and those that wait
    std::vector<int> enemies;         // still unknown
};

// The popup that tells about one.
class NewEnemyScene : public SSController {
  public:
    static void Describe(Type<NewEnemyScene>& t);

    Ref<Label> nameLb, detailsLb, newDetailsLb;
    Ref<Image> myIcon;
    int enemyId = 0;

    void OnSet(const Data& data) override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    void LoadUI();
    bool canZoomCamera = false, canMoveCamera = false;
};
