#include "battle/ui/start_button_manager.h"

REGISTER_COMPONENT(StartButtonManager);

void StartButtonManager::Describe(Type<StartButtonManager>& t) {
    t.Base<Component>();
    t.Field("btnInUsed", &StartButtonManager::btnInUsed);
}

void StartButtonManager::RegisterButton(Vec2 point, int id) {
    // The scene has the first one; every other gate gets a copy.
    while (!btnInUsed.empty() && static_cast<int>(btnInUsed.size()) <= id) {
        SceneObject& copy = btnInUsed[0]->Object().Instantiate(Object());
        copy.name = "StartWave" + std::to_string(btnInUsed.size());
        btnInUsed.push_back(copy.Get<StartWaveButton>());
    }
    if (id < static_cast<int>(btnInUsed.size())) btnInUsed[static_cast<size_t>(id)]->Init(point, id);
}

void StartButtonManager::ShowButton(int id, float duration) {
    if (!canShowButton) return;
    for (Ref<StartWaveButton>& button : btnInUsed) {
        if (button->id != id) continue;
        button->Object().SetActive(true);
        return button->Show(duration);
    }
}

void StartButtonManager::HideAllBtn() {
    for (Ref<StartWaveButton>& button : btnInUsed) button->Hide();
}

void StartButtonManager::MergeNearButtons() {
    for (size_t i = 0; i < btnInUsed.size(); ++i) {
        for (size_t j = i + 1; j < btnInUsed.size(); ++j) {
            StartWaveButton &first = *btnInUsed[i], &second = *btnInUsed[j];
            if (!first.IsActive() || !second.IsActive() ||
                Distance(first.TargetPosition(), second.TargetPosition()) >= 1)
                continue;
            if (first.EnemyIcon > second.EnemyIcon)
                first.MergeGates(second);
            else
                second.MergeGates(first);
        }
    }
}
