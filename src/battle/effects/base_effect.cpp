/*
 * Runs the short-lived effects of a battle and keeps them for reuse. EffectSpawner hands out an
 * idle effect or builds one from its template; the caller sets it up, and Init plans its end from
 * liveTime. When the time is up the effect goes back through ReturnEffect, after a fade if it has
 * one, and the spawner switches it off, drops what was planned for it and files it under its id.
 * The flag isInPool tells both sides whether an effect is in use.
 */
#include "battle/effects/base_effect.h"

#include "battle/effects/dynamic_effect.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/draw/effects.h"
#include "engine/draw/presence.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BaseEffect);
REGISTER_COMPONENT(EffectSpawner);

void BaseEffect::Describe(Type<BaseEffect>& t) {
    t.Base<Component>();
    t.Field("id", &BaseEffect::id);
    t.Field("liveTime", &BaseEffect::liveTime);
    t.Field("isSingleton", &BaseEffect::isSingleton);
    t.Field("hasFadeAnim", &BaseEffect::hasFadeAnim);
    t.Field("myAnim", &BaseEffect::myAnim);
    t.Field("myRenderer", &BaseEffect::myRenderer);
    t.Field("particle", &BaseEffect::particle);
    t.Action("ReturnToPool", &BaseEffect::ReturnToPool);
}

void BaseEffect::Init(Vec2 position) {
    SetPosition(position);
    Init();
}

void BaseEffect::Init() {
    // The time is read once, here: SetTime or SetData must come before Init, and a later change
    // does not move the planned end.
    if (liveTime > 0) EndIn(liveTime);
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
    if (particle) particle->Play();
}

void BaseEffect::EndIn(float seconds) {
    // The fade is added to the time: an effect of 2 seconds starts to fade at 2 and goes back at
    // 2.5. Without a fade it goes back at 2, and the presence is told when to leave.
    if (hasFadeAnim) return TimerService::Instance().Invoke(this, &BaseEffect::Fade, seconds);
    TimerService::Instance().Invoke(this, &BaseEffect::ReturnEffect, seconds);
    if (presence) presence->LeaveIn(seconds);
}

void BaseEffect::ReturnEffect() {
    if (auto* spawner = EffectSpawner::Instance())
        spawner->ReturnEffect(this);
    else
        Object().SetActive(false);
}

void BaseEffect::DelayPushEffect() { TimerService::Instance().Invoke(this, &BaseEffect::ReturnEffect, 1); }

void BaseEffect::SetSize(float size) {
    if (Object().Scale().x != size) Object().SetScale({size, size});
}

void BaseEffect::SetPosition(Vec2 position) {
    Object().SetWorldPosition(position);
    // Depth follows the place on the map, so effects are sorted by height: y 5 gives 0.5 and y 12
    // gives 1.2.
    Object().SetDepth(position.y / 10);
}

void BaseEffect::DrawWith(const BaseUnit& unit) {
    Presence* drawn = presence.Get();
    if (!drawn) return;
    drawn->shift = unit.DrawnShift();
    drawn->near = unit.DrawnNear();
    // The size slides from full to the least one as the crowd grows: a least size of 0.6 and a
    // crowd of 0.5 give 0.8.
    drawn->size = Lerp(1.0f, drawn->leastSize, unit.crowd);
}

void BaseEffect::SetDirection(bool isMirrored) {
    if (myRenderer) myRenderer->flipX = isMirrored;
}

void BaseEffect::SetData(float time, Vec2 position, bool isMirrored, float size) {
    liveTime = time;
    SetPosition(position);
    SetSize(size);
    SetDirection(isMirrored);
}

// Unlike SetDirection, this also records the flag that IsMirrored reports.
void BaseEffect::Mirror(bool flip) {
    _isMirrored = flip;
    if (myRenderer) myRenderer->flipX = flip;
}

void BaseEffect::SetVisible(bool visible) {
    if (myRenderer) myRenderer->SetEnabled(visible);
}

void BaseEffect::Fade() {
    if (myAnim) myAnim->SetTrigger(Anim::EFFECT_FADE);
    TimerService::Instance().Invoke(this, &BaseEffect::ReturnEffect, 0.5f);
}

void BaseEffect::OnWake() {
    presence = Get<Presence>();
    if (!myAnim) myAnim = Object().GetInChildren<SpriteAnimator>();
    if (!myRenderer) myRenderer = Object().GetInChildren<SpriteRenderer>();
    if (!particle) particle = Object().GetInChildren<Particles>();
}

// Particles left over from this use would otherwise show up again when the pool hands the effect
// out.
void BaseEffect::OnDisable() {
    if (!particle) return;
    particle->Stop();
    particle->Clear();
}

// ---- the pool ----

void EffectSpawner::OnWake() {
    instance = this;
    poolEffect.resize(MAX_NUMBER_EFFECT);
}

BaseEffect* EffectSpawner::Take(int id, const ComponentType& kind) {
    const bool isKnown = id >= 0 && id < MAX_NUMBER_EFFECT;
    BaseEffect* effect = nullptr;
    if (isKnown && !poolEffect[static_cast<size_t>(id)].empty()) {
        auto& idle = poolEffect[static_cast<size_t>(id)];
        effect = idle.front();
        // A singleton stays in its list, so each caller gets the same object, even while it is in
        // use.
        if (!effect->isSingleton) idle.erase(idle.begin());
    } else {
        const SceneObject* model = FindTemplate(TemplatePaths::Effect(id));
        if (model && model->Get<BaseEffect>()) {
            effect = model->Instantiate(Object()).Get<BaseEffect>();
        } else {
            // The insertion succeeds only the first time, so a missing template is logged once and
            // not at every take.
            if (missing.insert(id).second)
                Log::Error("[Effect] there is no effect in the template \"" + TemplatePaths::Effect(id) +
                           "\"");
            SceneObject& object = Object().AddChild("effect_" + std::to_string(id));
            // The substitute is built as the class the caller asked for, so TakeEffect<T> still
            // finds its type. The cast requires that class to derive from BaseEffect.
            effect = &static_cast<BaseEffect&>(object.Add(kind));
            effect->liveTime = 0.1f;
        }
        // The number asked for replaces the template's own, so that ReturnEffect files the effect
        // in the list from which Take will look for it.
        effect->id = id;
        // Singletons enter their list here, once; ReturnEffect does not add them again.
        if (effect->isSingleton && isKnown) poolEffect[static_cast<size_t>(id)].push_back(effect);
    }
    effect->Object().SetActive(true);
    effect->isInPool = false;
    effect->PoolReset();
    ++numberEffect;
    return effect;
}

void EffectSpawner::ReturnEffect(BaseEffect* effect) {
    // A timer and a caller may both return the same effect. The second return stops here, or the
    // effect would lie in the pool twice and be lent to two users.
    if (!effect || effect->isInPool) return;
    effect->isInPool = true;
    --numberEffect;
    SceneObject& object = effect->Object();
    // What was planned for it goes with this life; only then may the next one begin.
    object.SetActive(false);
    object.EndLives();
    // An effect may have been hung on another object; back under the spawner it no longer depends
    // on that parent.
    if (object.Parent() != &Object()) object.SetParent(Object(), true);
    if (!effect->isSingleton && effect->id >= 0 && effect->id < MAX_NUMBER_EFFECT)
        poolEffect[static_cast<size_t>(effect->id)].push_back(effect);
}

void EffectSpawner::PushAllEffectActive() {
    // Collected first, because returning an effect can move it in the very tree that ForEach
    // walks.
    std::vector<Ref<BaseEffect>> active;
    Object().ForEach<BaseEffect>([&](BaseEffect& effect) { active.push_back(&effect); });
    for (const auto& effect : active) {
        if (!effect || effect->isInPool) continue;
        // An attached status effect leaves through its unit, so that the unit lets go of it as
        // well.
        if (auto* status = dynamic_cast<DynamicEffect*>(effect.Get()); status && status->IsAttached())
            status->RemoveFromUnit();
        else
            effect->ReturnEffect();
    }
}

void EffectSpawner::ReportKind(int id, std::string_view wanted) {
    Log::Error("[Effect] " + std::to_string(id) + " is no " + std::string(wanted));
}
