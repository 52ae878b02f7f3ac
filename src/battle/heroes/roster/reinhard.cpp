/*
 * Keeps a hero in one of two stances, riding or on foot, and makes his attacks, passive and skills
 * follow it. EventChangeStateHero is shared by the class and reaches both the hero, who changes
 * flag, fire point and form, and ReinhardSkillMain, which picks the matching skill. The rules of a
 * stance change at once, while the figure catches up at the next PlayClip, whether the climbing
 * clip has ended or been interrupted. Moves and ordered skills can be held back in routines, and a
 * newer order replaces one still waiting.
 */
#include "battle/heroes/roster/reinhard.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/units/range_detectors.h"
#include "data/names/columns.h"
#include "engine/animation/puppet.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Reinhard);
REGISTER_COMPONENT(ReinhardStateModule);
REGISTER_COMPONENT(ReinhardSkill0);
REGISTER_COMPONENT(ReinhardSkill1);
REGISTER_COMPONENT(ReinhardSkillMain);

static constexpr std::string_view kMountClip = "mount", kDismountClip = "dismount";

// ---- his stances ----

void ReinhardStateModule::SetState(bool isRiderState, float duration) {
    BaseHero& hero = *Get<BaseHero>();
    SetDetectAttack(isRiderState);
    hero.SetForm(isRiderState ? kRider : kOnFoot);
    // A duration of 0, as BeginOnFoot passes, leaves the health bar alone. Any longer one hides
    // the bar and lets a timer bring it back.
    if (duration <= 0) return;
    hero.SetActiveHealthBar(false);
    TimerService::Instance().Invoke(this, &ReinhardStateModule::ShowBar, duration);
}

void ReinhardStateModule::SetDetectAttack(bool isRiderState) {
    // The striking circle works on foot only; a rider has no use for it, since StartMeleeAttack
    // turns his attack into a shot.
    Get<BaseHeroAttackModule>()->strikingCircle->Object().SetActive(!isRiderState);
}

void Reinhard::Describe(Type<Reinhard>& t) {
    t.Base<BaseHero>();
    t.Field("footFirePoint", &Reinhard::footFirePoint);
    t.Field("riderFirePoint", &Reinhard::riderFirePoint);
    t.Field("switchEffect", &Reinhard::switchEffect);
}

void Reinhard::AskForClips(ClipNeeds& needs) const {
    BaseHero::AskForClips(needs);
    // Each clip is asked for on the form he leaves, because SwitchState plays it on the old
    // figure: he mounts from the ground and dismounts from the saddle.
    needs.Clip(kMountClip, {}, ReinhardStateModule::kOnFoot);
    needs.Clip(kDismountClip, {}, ReinhardStateModule::kRider);
}

void Reinhard::OnEnable() {
    BaseHero::OnEnable();
    // He starts on foot whatever stance he was in when he was last disabled.
    BeginOnFoot();
    EventChangeStateHero += {this, &Reinhard::SwitchState};
}

void Reinhard::OnDisable() {
    BaseHero::OnDisable();
    // The event belongs to the class and outlives him, so a handler left behind would still be
    // called for a disabled hero.
    EventChangeStateHero -= {this, &Reinhard::SwitchState};
}

void Reinhard::OnDestroy() {
    BaseHero::OnDestroy();
    EventChangeStateHero.Clear();
}

void Reinhard::BeginOnFoot() {
    // Cleared first, or the idle clip below would finish a switch left over from before and show
    // its effect.
    isSwitching = false;
    SetStance(false, 0);
    PlayIdleAnim();
}

void Reinhard::Init() {
    BaseHero::Init();
    _dataStateReinhard.TimeDelayMoveWhenPlaySkill = 0;
    _dataStateReinhard.isRidersSkillOn = false;
}

void Reinhard::SetStance(bool isRider, float duration) {
    // The flag, the fire point and the form have to change together, since attacks, damage and
    // skills each read a different one of them.
    _dataStateReinhard.IsRiderState = isRider;
    firePoint = isRider ? riderFirePoint : footFirePoint;
    Get<ReinhardStateModule>()->SetState(isRider, duration);
}

// The stance counts at once. Only his figure follows when he has climbed up or down, or has something else
// to do.
void Reinhard::SwitchState(bool isRider) {
    constexpr float kBarAway = 0.3f;
    // Taken before SetStance, because Form() answers with the new form afterwards and the climbing
    // clip needs the old one.
    const HeroForm& left = Form();
    _dataStateReinhard.TimeDelayMoveWhenPlaySkill = 0;
    SetStance(isRider, kBarAway);
    // A dead hero changes stance but plays no clip, and isSwitching stays as it was.
    if (isDead) return;
    isSwitching = true;
    // The form is new by now, so the old figure has to be put back for the climb.
    myAnimSkeleton->SetFigure(left.skeleton, BySkin(left.skins));
    // Goes to the animation module directly: PlayClip would see isSwitching and end the switch
    // before the climb was seen. Leaving a form that flies means dismounting.
    animationModule->SetAnimation(left.flies ? kDismountClip : kMountClip, false, {}, 0,
                                  {this, &Reinhard::EndSwitch});
}

// Neither branch touches the figure itself; the clip it starts passes through PlayClip, and this
// shows the new stance.
void Reinhard::EndSwitch() { movementModule->IsMoving ? PlayMoveAnim() : PlayIdleAnim(); }

void Reinhard::ShowStance() {
    myAnimSkeleton->SetFigure(Form().skeleton, BySkin(Form().skins));
    ShowEffect(switchEffect);
}

void Reinhard::PlayClip(std::string_view name, bool loop, std::string_view addIdle, float timeScale) {
    // The exchange clears the flag before ShowStance runs, so a switch is completed once. The
    // figure is set before the clip is handed on, so that the clip plays on the right skeleton.
    if (std::exchange(isSwitching, false)) ShowStance();
    BaseHero::PlayClip(name, loop, addIdle, timeScale);
}

// ---- fighting and moving ----

void Reinhard::StartMeleeAttack() {
    _dataStateReinhard.IsRiderState ? StartRangeAttack() : BaseHero::StartMeleeAttack();
}

void Reinhard::TakeDamage(const Hit& hit) {
    const BaseSkillHero* tough = skillModule->GetSkill(1);
    // The cap needs the second skill, present and ready, and a knockout blow ignores it. With a
    // cap of 200, a hit of 500 counts as 200 and one of 120 stays as it is.
    if (hit.damageType == DamageType::KO || !tough || !tough->IsReady) return BaseHero::TakeDamage(hit);
    BaseHero::TakeDamage(hit.With(std::min(hit.damage, _dataStateReinhard.MostDamageTaken())));
}

void Reinhard::Move(Vec2 position, HeroMoveType type) {
    // Any new order cancels a move still waiting, even if the new one starts at once.
    Stop(std::exchange(lateMove, 0));
    if (isDead || _dataStateReinhard.TimeDelayMoveWhenPlaySkill <= 0) return BaseHero::Move(position, type);
    // Stops without the callback, so that this halt is not taken for an arrival that sets off a
    // waiting skill. The MOVE state set next is what MoveLater checks when its wait is over.
    movementModule->StopMoveIgnoreCallback();
    SetState(StateUnit::MOVE);
    lateMove = Start(MoveLater(position, type));
}

Routine Reinhard::MoveLater(Vec2 position, HeroMoveType type) {
    co_await Seconds(_dataStateReinhard.TimeDelayMoveWhenPlaySkill);
    // The routine is past its wait, so its id is dropped before a later Move could try to stop it.
    // The base Move is called below, because the override might delay the order again.
    lateMove = 0;
    // Death, a stun or a cast may have come in between.
    if (myState == StateUnit::MOVE) BaseHero::Move(position, type);
}

void Reinhard::HandleOnMoveAnimationComplete() {
    // Settled before the base call, which may change his state. The waiting flag is used up only
    // if he is alive and not held; otherwise the exchange is not reached and the skill goes on
    // waiting.
    const bool casts = !isDead && !isSkillHeld && std::exchange(skillModule->isSkillWaiting, false);
    BaseHero::HandleOnMoveAnimationComplete();
    if (!casts) return;
    std::vector<BaseUnit*> targets;
    // His own target goes alone if he has one; otherwise the whole field is offered, in the
    // spawner's order.
    if (target)
        targets.push_back(target.Get());
    else
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField)
            targets.push_back(enemy.Get());
    CastOrdered(skillModule->NextPoint, targets);
}

// ---- the player's skill ----

void Reinhard::OrderSkill(Vec2 position, BaseUnit* unit) {
    Stop(std::exchange(lateSkill, 0));
    // The unit is kept as a LifeRef during the wait, because it may be gone before the order is
    // carried out. Without automatic play the loop is passed at once, even if the rider's skill is
    // on.
    lateSkill = Start(WaitCompletePassiveSkill(position, unit));
}

Routine Reinhard::WaitCompletePassiveSkill(Vec2 position, LifeRef<BaseUnit> unit) {
    while (AutoCast::IsAutoPlay && _dataStateReinhard.isRidersSkillOn) co_await NextStep();
    BaseHero::OrderSkill(position, unit.Get());
}

bool Reinhard::IsUseSkillInRange(const BaseUnit* unit) const {
    // No unit means a cast at a bare point, which counts as in range. Otherwise the reach is
    // measured from the fire point, which differs between the stances.
    return !unit || _dataArrowActive.Reaches(unit->Position() - FirePoint());
}

void ReinhardSkill0::Describe(Type<ReinhardSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("_idNormalBullet", &ReinhardSkill0::_idNormalBullet);
    t.Field("_idPowerUpBullet", &ReinhardSkill0::_idPowerUpBullet);
    t.Field("sightsEffect", &ReinhardSkill0::sightsEffect);
}

void ReinhardSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _dataSkill = {Param(Column::DAMAGE), Share(Column::ARMOR_PERCENT), Share(Column::HP_PERCENT)};
    _numStack = std::trunc(Param(Column::STACK));
    _timeDelayStack = Param("time_stack");
    _orderMainPower = static_cast<int>(Param(Column::count));
    // Reading a level starts the cycle of NextArrowId again from its first arrow.
    _countBullet = 0;
}

void ReinhardSkill0::CastForPlayer(Vec2 position, const std::vector<BaseUnit*>& targets) {
    _target = targets.empty() ? nullptr : targets[0];
    // The target is settled before the base cast, because OnCastEvent hands it to the arrow.
    // Outside automatic play SeekTarget changes nothing, and the player's choice stands even if it
    // is empty.
    if (!_target || !_target->IsValidTarget()) SeekTarget();
    BaseSkillHero::CastForPlayer(position, targets);
}

void ReinhardSkill0::SeekTarget() {
    if (!AutoCast::IsAutoPlay) return;
    const Reinhard& hero = ReinhardOf(*this);
    const auto& enemies = EnemySpawner::Instance()->enemiesOnField;
    // Takes the first match in the spawner's order, not the nearest. If there is none, the earlier
    // target is left in place.
    const auto found = std::ranges::find_if(enemies, [&](const Ref<BaseEnemy>& enemy) {
        return enemy->IsValidTarget() && hero.IsUseSkillInRange(enemy.Get());
    });
    if (found != enemies.end()) _target = found->Get();
}

void ReinhardSkill0::OnCastBegin() {
    if (const auto sights = SkillKit::Show(sightsEffect, myHero->FirePoint()))
        sights->SetRotation(DegreesOf(SkillPosition - myHero->FirePoint()));
}

int ReinhardSkill0::NextArrowId() {
    // With an order of 3 the arrows run normal, normal, powerful, and then the count begins again.
    // With 1 each arrow is powerful.
    if (++_countBullet != _orderMainPower) return _idNormalBullet;
    _countBullet = 0;
    return _idPowerUpBullet;
}

void ReinhardSkill0::OnCastEvent() {
    // The arrow is counted even when the spawner has none to give. Its data must be set before
    // Init, which sends it off.
    auto* arrow = BulletSpawner::Instance()->TakeBullet<ReinhardPiercingArrow>(NextArrowId());
    if (!arrow) return;
    arrow->_dataArrow = ReinhardOf(*this)._dataArrowActive;
    arrow->_dataSkill = _dataSkill;
    arrow->Init(myHero.Get(), SkillPosition, myHero->FirePoint(), myHero->SkinId(), _target.Get());
}

// ---- a tough pair ----

void ReinhardSkill1::Describe(Type<ReinhardSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("armorEffect", &ReinhardSkill1::armorEffect);
    t.Field("resistanceEffect", &ReinhardSkill1::resistanceEffect);
}

void ReinhardSkill1::ReadLevel() {
    Reinhard& hero = ReinhardOf(*this);
    // Turns shares of his full health into fixed amounts: 0.1 of 3000 caps a hit at 300. They are
    // not recalculated here if his health grows later.
    hero._dataStateReinhard.mostDamageRiding = Share("ratio_rider") * hero.maxHealth;
    hero._dataStateReinhard.mostDamageOnFoot = Share("ratio_landing") * hero.maxHealth;
    _valueIncreaseArmor = Param(Column::ARMOR_INCREASE);
    _valueIncreaseRes = Param(Column::RESISTANCE_INCREASE);
    // The maxima, because he learns before his first life has given him his present numbers.
    _maxValueIncreaseArmor = Param("maximum_armor") + hero.maxArmor;
    // The limits rest on his own maxima but hold for each hero he toughens: 50 over his 100 makes
    // 150 for all of them.
    _maxValueIncreaseResistance = Param("maximum_resistance") + hero.maxResistance;
    Listen(hero.OnKill, &ReinhardSkill1::ToughenHeroes);
}

void ReinhardSkill1::ToughenHeroes(const Hit&) {
    const bool isRider = ReinhardOf(*this)._dataStateReinhard.IsRiderState;
    for (const Ref<BaseHero>& hero : HeroSpawner::Instance()->HeroesOnField()) {
        // Riding gives armour, walking gives resistance. A step that would pass the limit is
        // skipped whole, not cut down: with a limit of 150 and a step of 10, a hero at 140 reaches
        // 150, while one at 145 gets nothing.
        if (isRider ? hero->armor + _valueIncreaseArmor > _maxValueIncreaseArmor
                    : hero->resistance + _valueIncreaseRes > _maxValueIncreaseResistance)
            continue;
        isRider ? hero->AddArmor(_valueIncreaseArmor) : hero->AddResistance(_valueIncreaseRes);
        // The dead gain the bonus too; only the effect is kept for the living.
        if (!hero->isDead)
            SkillKit::Show(isRider ? armorEffect : resistanceEffect,
                           hero->EffectHeadPoint() + hero->DrawnShift());
    }
}

// ---- one skill for each stance ----

void ReinhardSkillMain::Describe(Type<ReinhardSkillMain>& t) {
    t.Base<BaseSkillHero>();
    t.Field("_skillRider", &ReinhardSkillMain::_skillRider);
    t.Field("_skillOnFoot", &ReinhardSkillMain::_skillOnFoot);
}

void ReinhardSkillMain::ReadLevel() {
    Listen(Reinhard::EventChangeStateHero, &ReinhardSkillMain::SetStateSkill);
    // Both skills learn now, with this skill's data and level, so that a change of stance only has
    // to choose between them. The choice for the present stance comes last, when both are ready
    // for use.
    for (const Ref<BaseSkillHero>& skill : {_skillRider, _skillOnFoot}) {
        skill->SetDataAllLevel(skillData);
        skill->Learn(Level);
    }
    SetStateSkill(ReinhardOf(*this)._dataStateReinhard.IsRiderState);
}

void ReinhardSkillMain::SetStateSkill(bool isRider) {
    _skillHero = isRider ? _skillRider : _skillOnFoot;
    // The cast is to a reference, so a skill that is not an IStanceSkill throws instead of giving
    // null. Both fields must be filled with such skills.
    dynamic_cast<IStanceSkill&>(*_skillHero).EnableStateSkill();
}

void ReinhardSkillMain::CastByItself() {
    _skillHero->CastByItself();
    // The caster is held for as long as the chosen skill asks, so the hold differs between the
    // stances.
    HoldCaster(dynamic_cast<IStanceSkill&>(*_skillHero).TimeOutSkill(), false);
}
