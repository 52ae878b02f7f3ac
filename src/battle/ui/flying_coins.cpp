/*
 * Holds back gold from the counter until the coins that stand for it arrive. AddToNextBurst
 * promises a sum, Burst throws the coins, Frame places each from the burst's age alone, and Count
 * lowers the promise as they land and tells the counter. The static calls go through one shared
 * instance and do nothing without it. A promise has to be made before its burst, which takes over
 * whatever is still promised.
 */
#include "battle/ui/flying_coins.h"

#include "battle/flow/battle_state.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/tower_option.h"
#include "engine/animation/tween.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(FlyingCoins);

void FlyingCoins::Describe(Type<FlyingCoins>& t) {
    t.Base<Component>();
    t.Field("coin", &FlyingCoins::coin);
    t.Field("icon", &FlyingCoins::icon);
    t.Field("sound", &FlyingCoins::sound);
}

// While the tower options are open nothing is promised, so the gold counts at once.
void FlyingCoins::AddToNextBurst(int gold) {
    if (instance && instance->IsActive() && !TowerOption::Instance()->IsOpen()) instance->promised += gold;
}

void FlyingCoins::CountFlyingGold() {
    // Set to 0 before the event, so whoever asks GoldNotCountedYet in answer to it gets 0. The
    // coins fly on and bring nothing more.
    if (instance && std::exchange(instance->promised, 0) > 0) GamePlay::BattleState::OnGoldChange();
}

void FlyingCoins::Burst(Vec2 place) {
    constexpr size_t kCoins = 14;
    FlyingCoins* self = instance.Get();
    if (!self || !self->IsActive()) return;
    // A burst during another one takes the coins back to the new place; gold not yet counted is
    // spread over them again.
    self->age = 0, self->arrived = 0;
    const Matrix toScreen = self->Object().GetInParents<Canvas>()->ToScreen(*self->icon);
    // Brought into the icon's own space, where the goal of the flight is simply the origin.
    self->start = toScreen.Inverse().Apply(CameraController::Instance()->WorldToScreen(place));
    self->coins.resize(kCoins);
    float side = 0;
    for (Coin& coin : self->coins) {
        // Made at the first burst and used again by later ones.
        if (!coin.object) coin.object = &self->coin->Instantiate(*self->icon);
        side += 137.5f * kDegToRad;  // all around, and never two together
        coin.height = otherDice.Between(60.0f, 210.0f);
        coin.landing =
            self->start + Vec2{190 * std::cos(side), 90 * std::sin(side)} * otherDice.Between(0.45f, 1.0f);
    }
    // Places the coins at once, before they could be seen where the last burst left them.
    self->Frame();
}

void FlyingCoins::Frame() {
    // The coins leave one after another: the first at 0.5 and the last of 14 at 0.89, which lands
    // at 1.31.
    constexpr float kThrown = 0.5f, kNext = 0.03f, kFlown = 0.42f;  // seconds
    if (age < 0) return;
    age += World::Instance().FrameTime();
    const float thrown = std::min(age / kThrown, 1.0f);
    float leaves = kThrown;
    int landed = 0;
    for (const Coin& coin : coins) {
        const float flown = std::max(age - leaves, 0.0f) / kFlown;
        leaves += kNext;
        landed += flown >= 1;
        coin.object->SetActive(flown < 1);
        // The arc 4t(1 - t) is 0 at both ends and 1 halfway, where the coin is at its full height.
        const Vec2 thrownTo = Lerp(start, coin.landing, ApplyEase(Ease::OutQuad, thrown)) +
                              Vec2{0, coin.height * 4 * thrown * (1 - thrown)};
        coin.object->SetPosition(thrownTo * (1 - flown * flown));
        // They spin while they are in the air.
        const float width = thrown < 1 || flown > 0 ? std::cos(age * 14 + leaves * 60) : 1;
        // They come out of the dust, and do not hide who lies there.
        coin.object->SetScale(Vec2{width, 1} * std::min(0.3f + 2 * thrown, 1.0f));
    }
    // Several may land within one long frame; they are counted together, with one sound.
    if (landed > arrived) Count(landed);
}

void FlyingCoins::Count(int landed) {
    SoundManager::Instance().PlaySound(sound);
    Tween::Stop(*icon);
    Tween::PunchScale(*icon, {0.25f, 0.25f}, 0.2f).RealTime();
    const int all = static_cast<int>(coins.size());
    // Each coin takes an equal part of the rest. Of 140 the first leaves 140 * 13 / 14 = 130, and
    // two more at once leave 130 * 11 / 13 = 110. The last leaves exactly 0, so rounding loses no
    // gold. The exchange yields the former count, which is below the total here, so the divisor is
    // not 0.
    promised = promised * (all - landed) / (all - std::exchange(arrived, landed));
    GamePlay::BattleState::OnGoldChange();
    if (landed == all) End();
}

// Also runs when the component is disabled in mid-flight; clearing the promise keeps that gold
// from staying uncounted.
void FlyingCoins::End() {
    age = -1;
    promised = 0;
    for (const Coin& coin : coins)
        if (coin.object) coin.object->SetActive(false);
}
