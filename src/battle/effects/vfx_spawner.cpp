/*
 * Lends out visual objects made from templates and takes them back for reuse. The path of kind and
 * name is both the key of the idle queue and the name of the object, which is how a returned
 * object finds its queue again.
 */
#include "battle/effects/vfx_spawner.h"

#include "engine/scene/scene_file.h"
#include "framework/widgets/small_visuals.h"

REGISTER_COMPONENT(VfxSpawner);

void VfxSpawner::OnWake() {
    instance = this;
    DestroyMe::PushEffect = [](SceneObject& effect) {
        if (VfxSpawner* spawner = Instance()) return spawner->PushEffect(&effect), true;
        return false;
    };
}

SceneObject* VfxSpawner::GetEffect(std::string_view type, std::string_view name, Vec2 position,
                                   float rotation) {
    std::string path(type);
    path.append("/").append(name);
    // The queue is created on the first request, and its existence is what tells PushEffect that
    // an object belongs to this pool.
    auto& idle = poolEffect[path];
    // Idle objects that were destroyed in the meantime come out as null and are dropped until a
    // living one is found.
    SceneObject* effect = nullptr;
    while (!effect && !idle.empty()) effect = idle.front().Get(), idle.pop_front();
    if (!effect) {
        const SceneObject* model = FindTemplate("VFX/" + path);
        if (!model) {
            Log::Error("[VFX] Load null: " + std::string(name));
            return nullptr;
        }
        effect = &model->Instantiate(Object());
        // Renaming a lent object would make PushEffect destroy it or put it into another queue.
        effect->name = path;
    }
    effect->SetWorldPosition(position);
    effect->SetRotation(rotation);
    effect->SetActive(true);
    return effect;
}

void VfxSpawner::PushEffect(SceneObject* effect) {
    if (!effect || effect->IsDestroyed()) return;
    auto idle = poolEffect.find(effect->name);
    if (idle == poolEffect.end()) return effect->Destroy();
    // Queued twice, the same object would be lent to two users at once.
    if (effect->Parent() == &Object() && !effect->IsSelfActive()) return;  // it is back already
    effect->SetActive(false);
    effect->EndLives();
    effect->SetParent(Object(), true);
    idle->second.push_back(effect);
}
