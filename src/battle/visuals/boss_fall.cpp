/*
 * Starts the effect of a falling boss and lets its impact follow later. Show takes the effect from
 * the spawner, places it, triggers the animation and adds the gold to the next burst; Land,
 * offered as an action by name, then plays the sound, shakes camera and crowd and lets the coins
 * fly from where the effect stands.
 */
#include "battle/visuals/boss_fall.h"

#include "battle/enemies/base_enemy.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/flying_coins.h"
#include "battle/visuals/crowd_layout.h"
#include "data/names/pool_ids.h"
#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(BossFall);

void BossFall::Describe(Type<BossFall>& t) {
    t.Base<BaseEffect>();
    t.Field("impactSound", &BossFall::impactSound);
    t.Action("Land", &BossFall::Land);
}

void BossFall::Show(const BaseEnemy& boss, int gold, std::string_view way) {
    EffectSpawner* effects = EffectSpawner::Instance();
    auto* fall = effects ? effects->TakeEffect<BossFall>(EffectIdConstants::BOSS_FALL) : nullptr;
    // Without an effect there is no Land to release the gold, so none is added to the burst.
    if (!fall) return;
    // Whoever tips over lies behind his feet.
    const float behind = boss.IsDead() ? -0.6f * boss.effectOffset.y : 0;
    // With an effectOffset.y of 1.5, behind is -0.9 for a dead boss and 0 for a living one.
    fall->Init(boss.PointBesideBody({behind, 0}) + boss.DrawnShift());
    fall->myAnim->SetTrigger(way);
    FlyingCoins::AddToNextBurst(gold);
}

void BossFall::Land() {
    SoundManager::Instance().PlaySound(impactSound);
    if (CameraController* camera = CameraController::Instance()) camera->Shake(0.6f, {0, 0.18f}, 10, 0);
    CrowdLayout::ShakeCrowd(Object().WorldPosition());
    FlyingCoins::Burst(Object().WorldPosition());
}
