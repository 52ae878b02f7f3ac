/*
 * Makes the look of a skin on the first call and from then on only switches it: SetData shows and
 * replays it, OnDisable hides it.
 */
#include "battle/bullets/skin_particles.h"

#include <fmt/format.h>

#include "engine/core/log.h"
#include "engine/draw/effects.h"
#include "engine/scene/scene_file.h"

REGISTER_COMPONENT(SkinParticles);

void SkinParticles::Describe(Type<SkinParticles>& t) {
    t.Base<Component>();
    t.Field("_pathParticle", &SkinParticles::_pathParticle);
}

void SkinParticles::SetData(int idSkinHero) {
    // The flag is set even when loading fails, so a missing template is looked for and logged
    // once, not at each use.
    if (!std::exchange(_isParticle, true))
        _particle = LoadSkinLook(_pathParticle, idSkinHero == 1 || idSkinHero == 2 ? 1 : 0, Object());
    if (!_particle) return;
    _particle->SetActive(true);
    if (auto* particles = _particle->GetInChildren<Particles>()) particles->Play();
}

void SkinParticles::SetData(int idSkinHero, std::string_view pathParticle) {
    // A path counts only before the first load; later ones are ignored.
    if (!_isParticle) _pathParticle = pathParticle;
    SetData(idSkinHero);
}

void SkinParticles::OnDisable() {
    if (_particle) _particle->SetActive(false);
}

SceneObject* LoadSkinLook(std::string_view path, int number, SceneObject& parent) {
    const std::string name = fmt::format(fmt::runtime(path), number);
    if (const SceneObject* model = FindTemplate(name)) return &model->Instantiate(parent);
    Log::Error("[Effect] there is no look at templates/" + name + ".xml");
    return nullptr;
}
