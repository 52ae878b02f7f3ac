#include "battle/ui/ui_manager.h"

#include "battle/core/camera_controller.h"
#include "battle/core/game_controller.h"
#include "engine/ground.h"
#include "framework/events/battle_events.h"
#include "framework/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(UIManager);

using GamePlay::GameData;

void UIManager::Describe(Type<UIManager>& t) {
    t.Base<Component>();
    t.Field("textWaveStatus", &UIManager::textWaveStatus);
    t.Field("textHealthStatus", &UIManager::textHealthStatus);
    t.Field("textGold", &UIManager::textGold);
    t.Field("scoreLb", &UIManager::scoreLb);
    t.Field("btnPause", &UIManager::btnPause);
    t.Field("ImgSpeedUp", &UIManager::ImgSpeedUp);
    t.Field("ListSpriteSpeedUp", &UIManager::ListSpriteSpeedUp);
    t.Field("mainGraphicRaycaster", &UIManager::mainGraphicRaycaster);
}

void UIManager::OnWake() {
    instance = this;
    GameData::OnGoldChange += {this, &UIManager::HandleOnGoldChange};
    GameData::OnHealthChange += {this, &UIManager::HandleOnHealthChange};
    GameData::OnWaveChange += {this, &UIManager::HandleOnWaveChange};
    EventManager::SelectUnit += {this, &UIManager::HandleSelectUnit};
    EventManager::DeselectUnit += {this, &UIManager::HandleDeselectUnit};
}

void UIManager::OnStart() {
    CameraController* camera = CameraController::Instance();
    if (!camera) return;
    camera->OnTap += {this, &UIManager::HandleOnTap};
    camera->OnCameraMove += {this, &UIManager::HandleOnCameraMove};
    camera->OnCameraZoom += {this, &UIManager::HandleOnCameraMove};
}

void UIManager::OnDestroy() {
    GameData::OnGoldChange -= {this, &UIManager::HandleOnGoldChange};
    GameData::OnHealthChange -= {this, &UIManager::HandleOnHealthChange};
    GameData::OnWaveChange -= {this, &UIManager::HandleOnWaveChange};
    EventManager::SelectUnit -= {this, &UIManager::HandleSelectUnit};
    EventManager::DeselectUnit -= {this, &UIManager::HandleDeselectUnit};
}

void UIManager::SetMyUIState(UI_STATE state) {
    myUIState = state;
    EventManager::OnUIStateChanged();
}

void UIManager::TryOpenUI(Component* owner, UIGameplay* ui) {
    if (isLock) return;
    CloseCurrentUI(false);
    currentOwner = owner;
    currentUI = ui;
    SetMyUIState(ui->GetUIType());
    ui->Open();
    SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
}

void UIManager::CloseOpenUI() {
    if (currentOwner) currentUI->Close();
}

void UIManager::CloseCurrentUI(bool free) {
    CloseOpenUI();
    if (free) SetMyUIState(UI_STATE::FREE);
    currentOwner = nullptr;
    currentUI = nullptr;
}

void UIManager::HandleOnTap(Vec2 position) {
    const Vec2 point = CameraController::Instance()->ScreenToWorld(position);
    const UI_STATE state = myUIState;
    if (state == UI_STATE::SOFT || state == UI_STATE::NORMAL) CloseOpenUI();
    if (state == UI_STATE::SELECT) EventManager::OnDeselectUnit(currentUnit.Get());
    if (state == UI_STATE::RALLY) EventManager::OnRallyDone(point, Ground::IsWalkable(point));
    if (state == UI_STATE::RALLY2) EventManager::OnRally2Done(point, Ground::IsWalkable(point));
    if (state == UI_STATE::TARGET) EventManager::OnTargetDone(point, Ground::IsWalkable(point), nullptr);
    if (state == UI_STATE::RALLY || state == UI_STATE::RALLY2 || state == UI_STATE::TARGET) {
        isLock = true;
        InvokeProxy::Iinvoke().Invoke(this, &UIManager::Unlock, 0.05f);
    }
    SetMyUIState(UI_STATE::FREE);
}

void UIManager::HandleOnCameraMove() {
    if (myUIState == UI_STATE::SOFT) CloseOpenUI();
}

void UIManager::HandleOnGoldChange() {
    if (textGold) textGold->SetText(std::to_string(GameData::Instance().Gold()));
}

void UIManager::HandleOnHealthChange() {
    if (textHealthStatus) textHealthStatus->SetText(std::to_string(GameData::Instance().CurrentHealth()));
}

void UIManager::HandleOnWaveChange() {
    if (!textWaveStatus || GameController::IsEndGame()) return;
    const GameData& data = GameData::Instance();
    const GameMode mode = StartGameData::selectedMode;
    if (mode == GameMode::TOURNAMENT || mode == GameMode::HERO_TRIAL)
        return textWaveStatus->SetText(std::to_string(std::max(data.CurrentWave(), 1)));
    textWaveStatus->SetText(std::to_string(data.CurrentWave() == 0 ? 1 : data.CurrentWaveDisplay()) + "/" +
                            std::to_string(data.TotalWaveDisplay()));
}

void UIManager::ShowWaveInfo(Vec2, const std::vector<int>&) {}
void UIManager::HideWaveInfo() {}

void UIManager::SetHideBtnPause(bool isShown) {
    if (btnPause) btnPause->SetActive(isShown);
}

void UIManager::UpdateUISpeedUp(int speed) {
    const size_t index = speed == 1 ? 0 : speed == 3 ? 2 : 1;
    if (ImgSpeedUp && index < ListSpriteSpeedUp.size()) ImgSpeedUp->sprite = ListSpriteSpeedUp[index];
}
