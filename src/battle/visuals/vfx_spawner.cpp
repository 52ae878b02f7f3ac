/*
 * Lends out visual effects by kind and name and takes them back, so a template is copied only when
 * no idle object of it is left. The path KIND/NAME is the key of the pool and also the name of
 * each object made here, which is how ReturnEffect finds the right list; renaming a lent object
 * would break that.
 */
#include "battle/visuals/vfx_spawner.h"

#include "engine/core/content.h"
#include "engine/scene/scene_file.h"
#include "framework/widgets/small_visuals.h"

REGISTER_COMPONENT(VfxSpawner);

bool Value<VfxData>::Read(VfxData& value, std::string_view text) const {
    const size_t slash = text.find('/');
    // Needs a slash and an existing template. "Tower/fire_ball" is split at the first slash into
    // Tower and fire_ball.
    if (slash == text.npos || !Content::Exists("templates/VFX/" + std::string(text) + ".xml")) return false;
    value = {std::string(text.substr(0, slash)), std::string(text.substr(slash + 1))};
    return true;
}
std::string Value<VfxData>::Write(const VfxData& value) const {
    return value.effectType + "/" + value.effectName;
}

void VfxSpawner::OnWake() {
    instance = this;
    DestroyMe::ReturnEffect = [](SceneObject& effect) {
        // True means the effect has been dealt with, false that there is no spawner to take it.
        if (VfxSpawner* spawner = Instance()) return spawner->ReturnEffect(&effect), true;
        return false;
    };
}

SceneObject* VfxSpawner::TakeEffect(std::string_view type, std::string_view name, Vec2 position,
                                    float rotation) {
    path.assign(type).append("/").append(name);
    // A map keeps this reference valid when a nested request adds another key.
    auto& idle = poolEffect[path];
    // The longest idle is taken first; those destroyed meanwhile read as null and are dropped.
    SceneObject* effect = nullptr;
    while (!effect && !idle.empty()) effect = idle.front().Get(), idle.erase(idle.begin());
    if (!effect) {
        const SceneObject* model = FindTemplate("VFX/" + path);
        if (!model) {
            Log::Error("[VFX] Load null: " + std::string(name));
            return nullptr;
        }
        std::string known = path;  // whatever wakes with it may ask for another
        effect = &model->Instantiate(Object());
        effect->name = std::move(known);
    }
    effect->SetWorldPosition(position);
    effect->SetRotation(rotation);
    // An idle one is placed before it is switched on, so whatever reads its position in OnEnable
    // finds the new one.
    effect->SetActive(true);
    return effect;
}

void VfxSpawner::ReturnEffect(SceneObject* effect) {
    if (!effect || effect->IsDestroyed()) return;
    auto idle = poolEffect.find(effect->name);
    if (idle == poolEffect.end()) return effect->Destroy();
    // A second entry in the list would lend one object to two takers.
    if (effect->Parent() == &Object() && !effect->IsSelfActive()) return;  // it is back already
    effect->SetActive(false);
    effect->EndLives();
    effect->SetParent(Object(), true);
    idle->second.push_back(effect);
}
