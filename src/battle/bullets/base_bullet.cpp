/*
 * Takes a shot from its pool through launch and hits and back again. The spawner keeps a queue for
 * each id and builds from a template when that queue is empty. A woken bullet listens to its area,
 * and Launch copies the Shot into its fields. Wounds dealt here run through HitUnit, which calls
 * Wound and then the launcher's callback. Returning switches the object off and queues it;
 * PoolReset runs when it is next taken, so it must come before Launch.
 */
#include "battle/bullets/base_bullet.h"

#include <set>

#include "battle/bullets/timed_area.h"
#include "battle/effects/skill_kit.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "engine/draw/effects.h"
#include "engine/draw/presence.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BulletSpawner);

void BaseBullet::Describe(Type<BaseBullet>& t) {
    t.Base<Component>();
    t.Field("id", &BaseBullet::id);
    t.Field("particleSystem", &BaseBullet::particleSystem);
    t.Field("myAnim", &BaseBullet::myAnim);
    t.Field("area", &BaseBullet::area);
    t.Field("hits", &BaseBullet::hits);
    t.Field("hitWay", &BaseBullet::hitWay);
    t.Field("damageType", &BaseBullet::damageType);
    t.Field("keepsDamageType", &BaseBullet::keepsDamageType);
    t.Field("attackType", &BaseBullet::attackType);
    t.Field("impactEffect", &BaseBullet::impactEffect);
    t.Field("audios", &BaseBullet::audios);
}

void BaseBullet::OnWake() {
    if (!myAnim) myAnim = Get<SpriteAnimator>();
    if (!area) area = Object().GetInChildren<TimedArea>();
    if (!area) {
        // Relies on the order of ShotHits: FirstOnTouch and those after it need an area, while the
        // earlier ones can do without. A new value has to be placed accordingly.
        if (hits >= ShotHits::FirstOnTouch) Log::Error("[Bullet] " + PlaceOf(this) + " needs a TimedArea");
        return;
    }
    area->entered += {this, &BaseBullet::OnMeet};
    area->left += {this, &BaseBullet::OnLeave};
    // Decided once at waking, so changing `hits` later neither adds nor removes the pulse.
    if (hits == ShotHits::AllOnPulse) area->pulsed += {this, &BaseBullet::HitUnit};
}

void BaseBullet::SetHit(ShotHits whom, HitWay way, DamageType type, AttackType attack) {
    hits = whom;
    hitWay = way;
    damageType = type;
    keepsDamageType = true;
    attackType = attack;
}

void BaseBullet::Launch(const Shot& shot) {
    damage = shot.damage;
    shooter = shot.shooter;
    target = shot.target;
    onWound = shot.onWound;
    // The shot's own type wins, then the shooter's, then PHYSICAL: a MAGIC shot from a PHYSICAL
    // shooter stays MAGIC. A type fixed by SetHit is left alone.
    if (!keepsDamageType)
        damageType = shot.damageType.value_or(shooter ? shooter->shotDamageType : DamageType::PHYSICAL);
    if (shot.from) Object().SetWorldPosition(*shot.from);
    if (area && shot.radius) area->SetRadius(*shot.radius);
    if (area && shot.layer) area->meets = *shot.layer;
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
}

void BaseBullet::ReturnBullet() {
    if (particleSystem) particleSystem->Stop(), particleSystem->Clear();
    BulletSpawner::Instance()->ReturnBullet(this);
}

void BaseBullet::ReturnBullet(float delay) {
    // Zero or a negative delay returns it at once, without a timer.
    if (delay <= 0) return ReturnBullet();
    if (auto* presence = Get<Presence>()) presence->LeaveIn(delay);
    TimerService::Instance().Invoke(this, &BaseBullet::ReturnToPool, delay);
}

void BaseBullet::PoolReset() {
    // Clears what belonged to the last shot, so a reused one cannot keep its target or call its
    // launcher.
    shooter = nullptr;
    target = nullptr;
    onWound = {};
}

void BaseBullet::OnMeet(BaseUnit* unit) {
    if (hits == ShotHits::AllOnTouch && !unit->IsDead()) HitUnit(unit);
}

void BaseBullet::HitUnit(BaseUnit* unit) {
    // Wound may end the victim, so the reference is tested again before the callback receives the
    // pointer.
    const LifeRef<BaseUnit> victim = unit;
    Wound(unit);
    if (victim) onWound(unit);
}

void BaseBullet::HitAllInside() {
    area->ForEachLiving([this](BaseUnit* unit) { HitUnit(unit); });
}

void BaseBullet::MakeImpact(Vec2 place) {
    ShowEffect(impactEffect, place);
    SoundManager::Instance().PlayRandomSound(audios);
}

void BaseBullet::PutDown(Vec2 place) {
    Object().SetWorldPosition(place);
    // Depth follows height: y = -3 gives -0.3, y = 2 gives 0.2.
    Object().SetDepth(place.y / 10);
}

void BaseBullet::ShowEffect(int effectId, Vec2 position) {
    if (effectId > 0) SkillKit::Show(effectId, position);
}

void BulletSpawner::OnWake() {
    instance = this;
    poolBullet.resize(MAX_NUMBER_BULLET);
}

BaseBullet* BulletSpawner::TakeBullet(int id) { return Take(id, nullptr); }

BaseBullet* BulletSpawner::TakeBullet(const BaseBullet* model) {
    // With the pool empty, the model itself is copied instead of a template being looked up by
    // number.
    return model ? Take(model->id, &model->Object()) : nullptr;
}

BaseBullet* BulletSpawner::Take(int id, const SceneObject* model) {
    BaseBullet* bullet = nullptr;
    if (id >= 0 && id < MAX_NUMBER_BULLET && !poolBullet[static_cast<size_t>(id)].empty()) {
        auto& pool = poolBullet[static_cast<size_t>(id)];
        bullet = pool.front();
        pool.erase(pool.begin());
        bullet->Object().SetActive(true);
    } else {
        if (!model) model = FindTemplate(TemplatePaths::Bullet(id));
        if (model) bullet = model->Instantiate(Object()).Get<BaseBullet>();
        if (!bullet) {
            static std::set<int> missing;
            // The set lets each missing number be logged once, however often it is fired.
            if (missing.insert(id).second)
                Log::Error("[Bullet] there is no shot at templates/" + TemplatePaths::Bullet(id) + ".xml");
            return nullptr;
        }
    }
    // Runs for new and reused shots alike, so subclasses can rely on it before every use.
    bullet->PoolReset();
    bullet->isInPool = false;
    return bullet;
}

void BulletSpawner::ReturnBullet(BaseBullet* bullet) {
    // A second return is ignored; otherwise the shot would stand in the queue twice and be handed
    // to two shooters.
    if (!bullet || bullet->isInPool) return;
    bullet->isInPool = true;
    bullet->Object().SetActive(false);
    bullet->Object().EndLives();
    // Numbers outside 0 to 499 have no queue. Take builds a new object for them each time, so they
    // are destroyed here.
    if (bullet->id < 0 || bullet->id >= MAX_NUMBER_BULLET) return bullet->Object().Destroy();
    poolBullet[static_cast<size_t>(bullet->id)].push_back(bullet);
}

void BulletSpawner::PushAllBulletActive() {
    // Collected first, because returning a shot switches off or destroys objects that the walk is
    // still passing through.
    std::vector<BaseBullet*> active;
    Object().ForEach<BaseBullet>([&](BaseBullet& bullet) { active.push_back(&bullet); });
    for (BaseBullet* bullet : active) bullet->ReturnBullet();
}

void LaunchBullet(int bulletId, const Shot& shot) {
    if (BaseBullet* bullet = BulletSpawner::Instance()->TakeBullet(bulletId)) bullet->Launch(shot);
}
