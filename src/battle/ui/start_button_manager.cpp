/*
 * Keeps a list of wave buttons in which a gate's id is its index, and passes showing, hiding and
 * merging on to them. RegisterButton has to come first, as ShowButton finds a button only by the
 * id that Init has given it. Merging looks at active buttons alone, so it belongs after they are
 * shown.
 */
#include "battle/ui/start_button_manager.h"

REGISTER_COMPONENT(StartButtonManager);

void StartButtonManager::Describe(Type<StartButtonManager>& t) {
    t.Base<Component>();
    t.Field("startWaveButtons", &StartButtonManager::startWaveButtons);
}

void StartButtonManager::RegisterButton(Vec2 point, int id) {
    // The scene has the first one; every other gate gets a copy.
    while (!startWaveButtons.empty() && static_cast<int>(startWaveButtons.size()) <= id) {
        // With one button in the list, id 2 makes two copies, StartWave1 and StartWave2. An empty
        // list stays empty.
        SceneObject& copy = startWaveButtons[0]->Object().Instantiate(Object());
        copy.name = "StartWave" + std::to_string(startWaveButtons.size());
        startWaveButtons.push_back(copy.Get<StartWaveButton>());
    }
    if (id < static_cast<int>(startWaveButtons.size()))
        startWaveButtons[static_cast<size_t>(id)]->Init(point, id);
}

void StartButtonManager::ShowButton(int id, float duration) {
    if (!canShowButton) return;
    for (Ref<StartWaveButton>& button : startWaveButtons) {
        if (button->id != id) continue;
        // Waking a hidden button sets its gates back to its own, which undoes an earlier merge.
        button->Object().SetActive(true);
        return button->Show(duration);
    }
}

void StartButtonManager::HideAllBtn() {
    for (Ref<StartWaveButton>& button : startWaveButtons) button->Hide();
}

void StartButtonManager::MergeNearButtons() {
    for (size_t i = 0; i < startWaveButtons.size(); ++i) {
        for (size_t j = i + 1; j < startWaveButtons.size(); ++j) {
            StartWaveButton &first = *startWaveButtons[i], &second = *startWaveButtons[j];
            if (!first.IsActive() || !second.IsActive() ||
                Distance(first.TargetPosition(), second.TargetPosition()) >= 1)
                continue;
            // On a tie the second one stays.
            if (first.EnemyIcon > second.EnemyIcon)
                first.MergeGates(second);
            else
                second.MergeGates(first);
        }
    }
}
