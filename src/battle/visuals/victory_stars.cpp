/*
 * Plays the celebration of a victory from actions named for an animation. VictoryStars decides
 * when and where, and EffectCopies makes the sparks by copying one of its children, which it
 * collected on waking; child 0 is used for a star, child 1 for the victory.
 */
#include "battle/visuals/victory_stars.h"

#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(EffectCopies);
REGISTER_COMPONENT(VictoryStars);

void EffectCopies::OnWake() {
    for (int i = 0; i < Object().ChildCount(); ++i) {
        Particle.push_back(&Object().Child(i));
        // The children are only models and stay off; their order gives the index for Show.
        Object().Child(i).SetActive(false);
    }
}

void EffectCopies::Show(int index, Vec2 position) {
    std::erase(onScreenParticles, nullptr);  // those that have ended
    if (index < 0 || index >= static_cast<int>(Particle.size())) return;
    // The copy becomes a child too, but the list of models was filled on waking, so the indexes do
    // not shift.
    SceneObject& copy = Particle[static_cast<size_t>(index)]->Instantiate(Object());
    copy.SetWorldPosition(position);
    copy.SetActive(true);
    onScreenParticles.push_back(&copy);
}

void EffectCopies::destroyParticles() {
    for (Ref<SceneObject> shown : onScreenParticles)
        if (shown) shown->Destroy();
    // The models are untouched, so Show works again afterwards.
    onScreenParticles.clear();
}

void VictoryStars::Describe(Type<VictoryStars>& t) {
    t.Base<Component>();
    t.Field("effects", &VictoryStars::effects);
    t.Field("victoryStars", &VictoryStars::victoryStars);
    t.Field("listEfxVictory", &VictoryStars::listEfxVictory);
    t.Action("PlaySoundStar0", &VictoryStars::PlaySoundStar0);
    t.Action("PlaySoundStar1", &VictoryStars::PlaySoundStar1);
    t.Action("PlaySoundStar2", &VictoryStars::PlaySoundStar2);
    t.Action("IEShowEffectVictory", &VictoryStars::ShowEffectVictory);
    t.Action("ShowEffectGem", &VictoryStars::ShowEffectGem);
}

void VictoryStars::PlaySoundStar(int i) {
    if (i < 0 || i >= static_cast<int>(victoryStars.size())) return;
    SceneObject* star = victoryStars[static_cast<size_t>(i)].Get();
    // A star that is missing or switched off gets neither sound nor sparks.
    if (!star || !star->IsActive()) return;
    SoundManager::Instance().PlayStar(i);
    if (effects) effects->Show(0, star->WorldPosition());
}

Routine VictoryStars::IEShowEffectVictory() {
    for (size_t i = 0; i < listEfxVictory.size(); ++i) {
        if (effects && listEfxVictory[i]) effects->Show(1, listEfxVictory[i]->WorldPosition());
        // One place in each frame: five places spread their copies over five frames instead of
        // making all at once.
        co_await EndOfFrame();
    }
}
