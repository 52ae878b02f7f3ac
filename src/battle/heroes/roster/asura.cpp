/*
 * Brings a summoned fighter into battle for a limited stay and takes him out again. Show resets
 * him, starts the landing routine and adds the item's bonuses; the routine sets the timer that
 * later calls Hide. Running out of time and falling in battle share Die, which tells them apart by
 * hasTimeRunOut and leaves through LeaveBattle. The skills deal damage around him or in a placed
 * circle.
 */
#include "battle/heroes/roster/asura.h"

#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "data/names/pool_ids.h"
#include "engine/animation/sprite_animator.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Asura);
REGISTER_COMPONENT(AsuraSkill0);
REGISTER_COMPONENT(AsuraSkill1);
REGISTER_COMPONENT(AsuraReadySkill0);

namespace {
constexpr std::string_view kFlyOut = "fly_out";
}  // namespace

void Asura::Describe(Type<Asura>& t) {
    t.Base<BaseHero>();
    t.Field("stunEffect", &Asura::stunEffect);
    t.Field("impactEffect", &Asura::impactEffect);
    t.Field("audioAppear", &Asura::audioAppear);
    t.Field("audioDisappear", &Asura::audioDisappear);
    t.Field("audioDie", &Asura::audioDie);
}

void Asura::OnWake() {
    BaseHero::OnWake();
    HeroSelected += {this, &Asura::HandleSelected};
}

// A wait for a target point is dropped here too, so that a late TargetDone cannot move him while
// he is switched off.
void Asura::OnDisable() {
    BaseHero::OnDisable();
    TimerService::Instance().CancelInvoke(this, &Asura::Hide);
    EventManager_UIStateChanged();
}

void Asura::AskForClips(ClipNeeds& needs) const {
    BaseHero::AskForClips(needs);
    needs.Clip(APPEAR_NAME);
    needs.Clip(kFlyOut);
}

// ---- he comes ----

void Asura::Show(Vec2 position, const AsuraItemData& given) {
    SetPosition(position);
    SetFacingRight(true);
    hasTimeRunOut = false;
    InitHero(true);  // each time anew: what the last call had added is gone
    SetState(StateUnit::NONE);
    movementModule->CanControl = false;
    Start(IShow());
    ApplyUpgrade(given);
    SoundManager::Instance().PlaySound(audioAppear);
}

// He appears after 0.5 s, strikes at 0.8 s and can fight at 1.5 s. The stay is counted from his
// appearance: with stayTime 60 the timer fires at 60.5 s, which leaves about 59 s of fighting.
Routine Asura::IShow() {
    SetActiveHealthBar(false);
    ShowEffect(EffectIdConstants::ASURA_SIGN);
    PlaySoundRecall();
    SetDetectingEnemies(false);
    SetVisibleToEnemies(false);
    flipGo->SetActive(false);
    co_await Seconds(0.5f);
    TimerService::Instance().Invoke(this, &Asura::Hide, stayTime);
    flipGo->SetActive(true);
    PlayClip(APPEAR_NAME, false, IDLE_NAME);
    co_await Seconds(0.3f);
    SkillKit::OpenCircle({Position(), 2}, {this, &Asura::DealDamage});
    ShowEffect(impactEffect);
    SetActiveHealthBar(true);
    if (CameraController* camera = CameraController::Instance()) camera->Shake(0.7f, {0, 0.15f}, 10, 0);
    co_await Seconds(0.7f);
    SetDetectingEnemies(true);
    SetVisibleToEnemies(true);
    movementModule->CanControl = true;
    movementModule->idleTime = 0;
    SetState(StateUnit::IDLE);
}

// Adds to what InitHero has set, so it must come after it. Current values follow the raised
// maximum: 500 health and a bonus of 100 give 600 of 600. Haste of 0.25 turns an attack time of 1
// s into 0.8 s. Later hits and kills read the record through the pointer, so it must outlive his
// stay.
void Asura::ApplyUpgrade(const AsuraItemData& given) {
    data = &given;
    lifeSteal = MaxLifeSteal += given.lifeSteal;
    health = maxHealth += given.hp;
    armor = maxArmor += given.armor;
    resistance = maxResistance += given.resistance;
    minDamage += given.damage, maxDamage += given.damage;
    SetAttackTime(attackTime / (1 + given.attackHaste));
    critChance += given.critRate;
    // Taken off before it is put on, since Show can run again and a doubled handler would act
    // twice. A ratio of zero clears an earlier stun.
    OnDealDamage -= {this, &Asura::HandleOnDealDamageStun};
    if (given.stunRatio > 0) OnDealDamage += {this, &Asura::HandleOnDealDamageStun};
    OnKill -= {this, &Asura::HandleOnKillUpgrade};
    OnKill += {this, &Asura::HandleOnKillUpgrade};
}

void Asura::HandleOnKillUpgrade(const Hit&) {
    minDamage += data->bonusDamagePerKill;
    maxDamage += data->bonusDamagePerKill;
}

void Asura::HandleOnDealDamageStun(const Hit& hit) {
    if (hit.target && !hit.target->IsDead() && RandomUtils::RollChance(data->stunRatio, battleDice))
        SkillKit::Stun(hit.target, data->stunTime, stunEffect);
}

void Asura::DealDamage(BaseUnit* unit) {
    unit->EventGetAttacked({maxDamage, DamageType::MAGIC, AttackType::OTHER, this, unit});
}

// ---- he goes ----

void Asura::Hide() {
    if (isDead) return;
    // Must be set before the blow, because Die reads it to choose the clip and the sound.
    hasTimeRunOut = true;
    SetImmortal(false);
    EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_OVER_TIME, nullptr, this});
}

// Cancelling Hide keeps a fall before his time from being followed by a second ending. The last
// 0.833 s on the field let the closing clip show.
void Asura::Die() {
    if (!BeginDeath()) return;
    StopAll();  // also when he has not landed yet
    PlayClip(hasTimeRunOut ? kFlyOut : ChooseClip(AnimationType::DIE), false);
    SoundManager::Instance().PlaySound(hasTimeRunOut ? audioDisappear : audioDie);
    TimerService::Instance().CancelInvoke(this, &Asura::Hide);
    TimerService::Instance().Invoke(this, &Asura::LeaveBattle, 0.833f);
}

void Asura::LeaveBattle() {
    if (HeroSpawner* heroes = HeroSpawner::Instance())
        heroes->ReturnHero(this);
    else
        Object().SetActive(false);
}

// ---- orders: whoever touches him chooses where he goes at once ----

void Asura::HandleSelected() {
    // The listeners are added after the switch to TARGET, so that a UIStateChanged raised by the
    // switch itself cannot end the wait. Old ones are dropped first, or a second selection would
    // double them.
    if (UIManager* ui = UIManager::Instance()) ui->SetMyUIState(UI_STATE::TARGET);
    EventManager_UIStateChanged();
    EventManager::TargetDone += {this, &Asura::EventManager_TargetDone};
    EventManager::UIStateChanged += {this, &Asura::EventManager_UIStateChanged};
}

void Asura::EventManager_UIStateChanged() {
    EventManager::TargetDone -= {this, &Asura::EventManager_TargetDone};
    EventManager::UIStateChanged -= {this, &Asura::EventManager_UIStateChanged};
}

void Asura::EventManager_TargetDone(Vec2 position, bool isSuccess, BaseUnit*) {
    if (isSuccess) SendTo(position);
    EventManager::OnUnitDeselected(this);
}

// ---- his skills ----

void AsuraSkill0::ReadLevel() {
    damage = Param(Column::value);
    region = Param(Column::REGION);
}
void AsuraSkill1::ReadLevel() {
    damage = Param(Column::DAMAGE);
    region = Param(Column::REGION);
    time = Param(Column::TIME);
}

// Strike is virtual, so the pointer to the base method still reaches AsuraSkill1's version, and
// the stun needs no cast event of its own.
void AsuraSkill0::OnCastEvent() {
    SkillKit::OpenCircle({myHero->Position(), region}, {this, &AsuraSkill0::Strike});
}

void AsuraSkill0::Strike(BaseUnit* unit) {
    unit->EventGetAttacked({damage, DamageType::MAGIC, AttackType::AOE, myHero.Get(), unit});
}
void AsuraSkill1::Strike(BaseUnit* unit) {
    AsuraSkill0::Strike(unit);
    SkillKit::Stun(unit, time);
}

void AsuraReadySkill0::OnWake() {
    if (auto* area = Get<CircleArea>()) area->entered += {this, &AsuraReadySkill0::OnEnter};
}

void AsuraReadySkill0::Init() {
    value = Param(Column::value);
    region = Param(Column::REGION);
    time = Param(Column::TIME);
    Object().SetScale({region, region});
    Object().layer = LayerConstants::ENEMY_ONLY;
    Object().SetActive(true);
    Get<SpriteAnimator>()->SetTrigger(IDLE);
    TimerService::Instance().Invoke(this, &AsuraReadySkill0::Close, 0.1f);
}

// New contacts end after 0.1 s, but the object stays on for the stun's length and one step more,
// because StunNextStep starts each stun a step late.
void AsuraReadySkill0::Close() {
    Object().layer = LayerConstants::DEFAULT;
    TimerService::Instance().Invoke(this, &AsuraReadySkill0::Hide, time + static_cast<float>(World::kStep));
}

void AsuraReadySkill0::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || !myHero) return;
    unit->EventGetAttacked({value, DamageType::PHYSICAL, AttackType::MELEE, myHero.Get(), unit});
    Start(StunNextStep(unit));
}

Routine AsuraReadySkill0::StunNextStep(LifeRef<BaseUnit> unit) {
    co_await NextStep();
    SkillKit::Stun(unit.Get(), time);
}
