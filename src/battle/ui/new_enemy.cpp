/*
 * Announces enemies the player has not met yet. NewEnemyController gathers their numbers from the
 * guide, moves one to the waiting line when it first spawns and gives it to a free NewEnemyItemUI.
 * The icon reports back through its callback, either untouched after a while or touched, and in
 * the second case the controller pauses the battle and opens NewEnemyScene. Either way the place
 * goes to the next one waiting.
 */
#include "battle/ui/new_enemy.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/ui_manager.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(NewEnemyItemUI);
REGISTER_COMPONENT(NewEnemyController);
REGISTER_COMPONENT(NewEnemyScene);

static constexpr std::string_view kPopup = SceneNameConstants::NEW_ENEMY_SCENE;
static constexpr float kGap = 4;  // from the heroes

// ---- one icon ----

void NewEnemyItemUI::Describe(Type<NewEnemyItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("enemyIcon", &NewEnemyItemUI::enemyIcon);
}

void NewEnemyItemUI::SetData(int id, Callback<bool, int> onHidden) {
    enemyId = id;
    onHide = std::move(onHidden);
    const BaseEnemy* model = EnemySpawner::Instance()->Peek(id);
    // The callback is already stored here, so the controller hears of it, forgets this number and
    // goes on to the next.
    if (!model) return Hide(false);
    enemyIcon->sprite = model->myIcon;
    Object().SetActive(true);
    TouchDelay::Begin(Object(), 0.5f);
    hiding = Start(IEHide());
    PlayAnimation();
}

void NewEnemyItemUI::PlayAnimation() {
    Tween::Stop(Object());
    // A pulse stopped halfway leaves the icon smaller; the new one has to begin at full size, from
    // where it swings to 0.9 and back.
    Object().SetScale({1, 1});
    Tween::Scale(Object(), {0.9f, 0.9f}, 0.5f).Yoyo().Repeat(-1);
}

// An icon nobody touches gives up its place after a minute, without the popup.
Routine NewEnemyItemUI::IEHide() {
    co_await Seconds(60);
    Hide(false);
}

void NewEnemyItemUI::Hide(bool isShowPopup) {
    // Comes before the callback, because HandleOnHide shows the next enemy at once and may pick
    // this same icon; a reset afterwards would wipe it.
    Reset();
    if (onHide) onHide(isShowPopup, enemyId);
}

void NewEnemyItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    // While the popup is already there, the touch changes nothing and the icon's minute goes on.
    if (SSSceneManager::Instance().IsSceneInAnyStack(kPopup)) return;
    // Otherwise the old minute would run out later and hide whichever enemy the icon shows by
    // then.
    Stop(hiding);
    Hide(true);
}

// ---- who is new ----

void NewEnemyController::Describe(Type<NewEnemyController>& t) {
    t.Base<Component>();
    t.Field("listEnemyUI", &NewEnemyController::listEnemyUI);
    t.Field("place", &NewEnemyController::place);
}

void NewEnemyController::OnWake() {
    EventManager::BattleStarted += {this, &NewEnemyController::HandleStartGame};
    EventManager::NewEnemySpawned += {this, &NewEnemyController::HandleNewEnemySpawned};
    HandleStartGame();
}

void NewEnemyController::OnDestroy() {
    EventManager::BattleStarted -= {this, &NewEnemyController::HandleStartGame};
    EventManager::NewEnemySpawned -= {this, &NewEnemyController::HandleNewEnemySpawned};
}

// Starts the lists afresh for a battle. Only enemies whose guide entry has unlock at 0 can be
// announced.
void NewEnemyController::HandleStartGame() {
    shownEnemies.clear();
    waitingEnemies.clear();
    enemies.clear();
    for (const Ref<NewEnemyItemUI>& icon : listEnemyUI) icon->Reset();
    for (const UnitItem& enemy : BaseUser::Instance().GuideData.Enemies)
        if (enemy.unlock == 0) enemies.push_back(enemy.id);
}

void NewEnemyController::HandleNewEnemySpawned(BaseEnemy* enemy) {
    // Erasing the number is also the test: if enemy 7 spawns five times, the first removes it from
    // the list and the other four find nothing and stop here.
    if (!enemy || std::erase(enemies, enemy->id) == 0) return;
    waitingEnemies.push_back(enemy->id);
    ShowNextIcon();
}

// Shows at most three at a time, in the order they came; a fourth waits until HandleOnHide calls
// this again.
void NewEnemyController::ShowNextIcon() {
    if (shownEnemies.size() >= 3 || waitingEnemies.empty()) return;
    auto free = std::find_if(listEnemyUI.begin(), listEnemyUI.end(),
                             [](const Ref<NewEnemyItemUI>& icon) { return !icon->Object().IsSelfActive(); });
    if (free == listEnemyUI.end()) return Log::Error("New enemy null");
    const int id = waitingEnemies.front();
    waitingEnemies.erase(waitingEnemies.begin());
    // Noted as shown before SetData, which may call HandleOnHide straight away and then has to
    // find the number here to remove it.
    shownEnemies.push_back(id);
    (*free)->SetData(id, {this, &NewEnemyController::HandleOnHide});
}

// Few battles have more heroes than there is room for at the left of it. In an arena they come after the
// enemies.
void NewEnemyController::Frame() {
    // Starts from where the place is now, so it only ever moves to the right. A hero's button at
    // 100 with a width of 80 pushes it to at least 184.
    RectLayout layout = place->Layout();
    for (const Ref<HeroButton>& hero : UIManager::Instance()->listBtnHero) {
        const RectLayout& button = hero->Object().Layout();
        if (hero->IsActive())
            layout.position.x = std::max(layout.position.x, button.position.x + button.size.x + kGap);
    }
    place->SetLayout(layout);
}

static void PauseGame(SSController&) { TimeManager::SetTimeScale(0); }

void NewEnemyController::HandleOnHide(bool isShowPopup, int enemyId) {
    if (isShowPopup) {
        // Read before the popup sets the scale to 0. A battle at double speed goes on at 2, and
        // one that stood at 0 goes on at 1 instead of staying frozen.
        const float speed = std::max(TimeManager::GetTimeScale(), 1.0f);
        auto resume = [speed](SSController&) { TimeManager::SetTimeScale(speed); };
        // The number travels as the popup's data, and NewEnemyScene::OnSet reads it as an int, so
        // both types must change together.
        SSSceneManager::Instance().PopUp(kPopup, enemyId, {this, "pause", PauseGame},
                                         {this, "resume", resume});
    }
    std::erase(shownEnemies, enemyId);
    std::erase(waitingEnemies, enemyId);
    ShowNextIcon();
}

// ---- the popup ----

void NewEnemyScene::Describe(Type<NewEnemyScene>& t) {
    t.Base<SSController>();
    t.Field("nameLb", &NewEnemyScene::nameLb);
    t.Field("detailsLb", &NewEnemyScene::detailsLb);
    t.Field("newDetailsLb", &NewEnemyScene::newDetailsLb);
    t.Field("myIcon", &NewEnemyScene::myIcon);
}

void NewEnemyScene::OnSet(const Data& data) {
    SSController::OnSet(data);
    enemyId = data.Get<int>();
    LoadUI();
}

// The labels get keys made of a prefix and the enemy's number, so each enemy needs its texts and
// guide icon under that number.
void NewEnemyScene::LoadUI() {
    const std::string id = std::to_string(enemyId);
    nameLb->SetText(std::string(LocalizeKey::ENEMY_NAME) + id);
    detailsLb->SetText(std::string(LocalizeKey::ENEMY_DETAILS) + id);
    newDetailsLb->SetText(std::string(LocalizeKey::ENEMY_NEW_DETAILS) + id);
    myIcon->sprite = Sprite::Find(PathUtils::GuideEnemyIcon(enemyId));
}

// Remembers what the camera was allowed to do before forbidding it, so that OnDisable does not
// permit a movement that was already forbidden when the popup opened.
void NewEnemyScene::OnEnable() {
    CameraController* camera = CameraController::Instance();
    if (!camera) return;
    canZoomCamera = camera->CanZoomCamera();
    canMoveCamera = camera->CanMoveCamera();
    camera->SetCanZoom(false);
    camera->SetCanMoveCamera(false);
}

void NewEnemyScene::OnDisable() {
    CameraController* camera = CameraController::Instance();
    if (!camera) return;
    camera->SetCanZoom(canZoomCamera);
    camera->SetCanMoveCamera(canMoveCamera);
}
