/*
 * Drives a hero with two forms, a lady who shoots and a dragon who flies far and breathes fire. A
 * skill order goes from OrderSkill through Move to a flight as a dragon; the breath is cast from
 * that form, and its end calls ComeDown to make her a lady again. ChangeShape keeps form, figure,
 * clip and sound in step, and whatever interrupts a flight must also stop its looping sound. Burn
 * events fill the stack of the last skill, whose charged shot then takes the place of normal ones
 * in AttackRange.
 */
#include "battle/heroes/roster/azarish.h"

#include "battle/bullets/base_bullet.h"
#include "battle/units/range_detectors.h"
#include "data/names/columns.h"
#include "data/text/text_value.h"
#include "engine/animation/puppet.h"
#include "engine/draw/draw.h"
#include "engine/physics/ground.h"
#include "framework/events/event_dispatcher.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Azarish);
REGISTER_COMPONENT(AzarishSkill0);
REGISTER_COMPONENT(AzarishSkill1);
REGISTER_COMPONENT(AzarishSkill2);
REGISTER_COMPONENT(AzarishSkill3);
TEXT_VALUE(azarish_full_fire, AzarishSkill3::MAX_STACK);

void Azarish::Describe(Type<Azarish>& t) {
    t.Base<BaseHero>();
    t.Field("handFirePoint", &Azarish::handFirePoint);
    t.Field("mouthFirePoint", &Azarish::mouthFirePoint);
    t.Field("soundTransformStart", &Azarish::soundTransformStart);
    t.Field("soundTransformEnd", &Azarish::soundTransformEnd);
    t.Field("voiceSkillActives", &Azarish::voiceSkillActives);
    t.Field("changeEffect", &Azarish::changeEffect);
}

// The change into the dragon is asked for in the human form as well, because ChangeShape plays
// both changes on the lady's figure.
void Azarish::AskForClips(ClipNeeds& needs) const {
    BaseHero::AskForClips(needs);
    for (std::string_view clip : {TRANSFORM_START, TRANSFORM_END, ANIM_REVIVE})
        needs.Clip(clip, {}, STATE_HUMAN);
}

// ---- her forms ----

void Azarish::ChangeShape(State state, Action callback) {
    StopFlyingSound();
    StopClips();
    SetForm(state);
    ShowEffect(changeEffect);
    const bool isDragon = state == STATE_DRAGON;
    SoundManager::Instance().PlaySound(isDragon ? soundTransformStart : soundTransformEnd);
    // Both changes are clips of the lady's figure; the dragon's comes with its first own clip.
    const HeroForm& lady = *Get<HeroForm>();
    // Has to follow SetForm: her form is already the new one while the old figure plays the
    // change. PlayClip later notices the difference in skeletons and puts on the right figure.
    myAnimSkeleton->SetFigure(lady.skeleton, heroSkinComponent->SkinNameCurrent());
    if (!callback) callback = Action(this, &Azarish::PlayIdleAnim);
    animationModule->SetAnimation(lady.ClipName(isDragon ? TRANSFORM_START : TRANSFORM_END), false, {}, 0,
                                  std::move(callback));
}

void Azarish::PlayClip(std::string_view name, bool loop, std::string_view addIdle, float timeScale) {
    if (myAnimSkeleton->SkeletonName() != Form().skeleton) SetForm(FormIndex());
    BaseHero::PlayClip(name, loop, addIdle, timeScale);
}

// Any earlier loop is stopped first, or its index would be overwritten and nothing could stop it
// again.
void Azarish::StartFlying() {
    StopFlyingSound();
    _indexSoundFly = SoundManager::Instance().PlayLoopSound(soundModule->MoveSound.Audios.at(0));
    PlayMoveClip();
}

// The exchange empties the index, so the many callers may call this twice or without a flight.
void Azarish::StopFlyingSound() {
    if (const std::optional<int> index = std::exchange(_indexSoundFly, std::nullopt))
        SoundManager::Instance().StopLoopSound(soundModule->MoveSound.Audios.at(0), *index);
}

// ---- fall and return ----

void Azarish::InitHero(bool isFirst) {
    if (IsDragon()) StopClips(), SetForm(STATE_HUMAN);
    BaseHero::InitHero(isFirst);
    if (isFirst) ChangeShape(STATE_HUMAN);
}

void Azarish::Die() {
    StopFlyingSound();
    TimerService::Instance().CancelInvoke(this, &Azarish::FlyToSkillPoint);
    BaseHero::Die();
    // Comes after BaseHero::Die, since an earlier cancel could not reach a timer that Die sets.
    TimerService::Instance().CancelInvoke(this, &BaseHero::ShowGrave);
}

void Azarish::Revive() {
    if (!isDead) return;
    flipGo->SetActive(false);
    BaseHero::Revive();
    myAnimSkeleton->Clear(1);
    PlayClip(ClipName(ANIM_REVIVE), false, ChooseClip(AnimationType::IDLE));
    TimerService::Instance().Invoke(this, &Azarish::Rekindle, 1.667f);
}

// Checked again because in the 1.667 s since Revive she may have died or turned into a dragon.
void Azarish::Rekindle() {
    if (!isDead && !IsDragon()) animationModule->SetAnimation(ClipName(ANIM_MIX), false, {}, 1);
}

void Azarish::SetStun(float time) {
    StopFlyingSound();
    BaseHero::SetStun(time);
}

void Azarish::OnDisable() {
    StopFlyingSound();
    BaseHero::OnDisable();
}

// ---- her way ----

void Azarish::Move(Vec2 position, HeroMoveType type) {
    if (isDead) return;
    TimerService::Instance().CancelInvoke(this, &Azarish::FlyToSkillPoint);
    heroMoveType = type;
    // The old move's callback must not run, or HandleOnMoveComplete would end the flight sound and
    // change her shape in the middle of the new order.
    movementModule->StopMoveIgnoreCallback();
    PlayMoveClip();
    // Short ways keep her form and moveSpeed, long ones make her a dragon with moveSpeedFast. A
    // skill flight makes her a dragon at any distance, but the speed still follows the distance.
    const bool isNear = Distance(Position(), position) < DISTANCE_TRIGGER_CHANGE_STATUS_MOVE;
    SetState(StateUnit::MOVE);
    movementModule->idleTime = 0;
    if (IsOnSkillFlight()) {
        // Takes the voices in turn: with three of them, index 0 leads to 1, 2 and 0 again. The
        // list must not be empty, as the remainder by zero is undefined.
        _indexVoiceSkill = (_indexVoiceSkill + 1) % voiceSkillActives.size();
        SoundManager::Instance().PlayVoiceSound(voiceSkillActives[_indexVoiceSkill]);
    }
    if (!isNear || IsOnSkillFlight()) ChangeShape(STATE_DRAGON, {this, &Azarish::StartFlying});
    movementModule->Move(position, isNear ? moveSpeed : moveSpeedFast, type,
                         {this, &Azarish::HandleOnMoveComplete});
}

// On a skill flight she stays a dragon for the breath. After other moves a dragon turns back, and
// a lady goes idle.
void Azarish::HandleOnMoveComplete(Vec2) {
    if (isDead) return;
    StopFlyingSound();
    if (!IsOnSkillFlight()) IsDragon() ? ChangeShape(STATE_HUMAN) : PlayIdleAnim();
    HandleOnMoveAnimationComplete();
}

void Azarish::OrderSkill(Vec2 position, BaseUnit*) {
    if (isDead) return SetState(StateUnit::DIE);
    BaseHeroSkillModule& skills = *skillModule;
    if (!skills.canCast || skills.OrderedSkill()->Level < 0) return;
    // The point is stored even when she cannot cast yet; isSkillHeld then marks the order as held,
    // and she does not set off.
    skills.NextPoint = position;
    skills.isSkillWaiting = true;
    isSkillHeld = !CheckCanUseSkill();
    if (isSkillHeld) return;
    // She aims beside the point, on the side she comes from: for a point to her right that is
    // OFFSET_X to its left. If that place is not walkable she takes the other side, and ComeDown
    // deals with the ground there.
    const float side = position.x < Position().x ? OFFSET_X : -OFFSET_X;
    const Vec2 nearer = position + Vec2{side, OFFSET_y};
    OnCancelCombat();
    canAttack = false;
    Move(Ground::IsWalkable(nearer) ? nearer : position + Vec2{-side, OFFSET_y}, HeroMoveType::STRAIGHT);
}

void Azarish::CancelSkill() {
    if (skillModule->isSkillWaiting) {
        // Read before the calls below, which may change the state. Only a flight that had begun
        // needs a landing; a held order just loses its flags.
        const bool isUnderWay = myState == StateUnit::MOVE;
        movementModule->RallyPoint = Position();
        OnCancelCombat();
        movementModule->StopMoveIgnoreCallback();
        if (isUnderWay) ComeDown();
    }
    skillModule->isSkillWaiting = isSkillHeld = false;
}

// On walkable ground she turns back where she is. Elsewhere she stays a dragon and after 0.8 s
// flies to the skill point; Move and Die cancel that timer.
void Azarish::ComeDown() {
    if (isDead) return;
    if (Ground::IsWalkable(Position())) return ChangeShape(STATE_HUMAN);
    PlayMoveClip();
    // Or she would fight in the air, and walk back there to rest.
    canAttack = false;
    movementModule->RallyPoint = skillModule->NextPoint;
    TimerService::Instance().Invoke(this, &Azarish::FlyToSkillPoint, 0.8f);
}

void Azarish::FlyToSkillPoint() {
    if (!movementModule->CheckCanMove()) return;
    SetState(StateUnit::MOVE);
    movementModule->Move(movementModule->RallyPoint, moveSpeedFast, HeroMoveType::STRAIGHT,
                         {this, &Azarish::HandleOnMoveComplete});
}

// ---- her shot ----

void Azarish::HeroAttack() {
    if (IsDragon()) ChangeShape(STATE_HUMAN);
    BaseHero::HeroAttack();
}

// The clip chosen decides the rest: a name ending in '2' shoots from the mouth with the matching
// sound, other names from the hand.
void Azarish::StartRangeAttack() {
    Face(target->Position());
    const std::string_view clip = ChooseClip(AnimationType::RANGE_ATTACK);
    const bool isFromMouth = clip.ends_with('2');
    firePoint = isFromMouth ? mouthFirePoint : handFirePoint;
    PlayClip(clip, false, ChooseClip(AnimationType::IDLE), AttackAnimationSpeedTimeScale);
    soundModule->PlaySound(SoundType::ATTACK_RANGE, isFromMouth);
}

// A ready charge replaces the normal shot, but only while there is a shotTarget.
void Azarish::AttackRange() {
    BaseSkillHero& charge = *skillModule->GetSkill(3);
    if (shotTarget && charge.IsReady) return charge.CastByItself();
    BaseHero::AttackRange();
}

// ---- the breath ----

void AzarishSkill0::Describe(Type<AzarishSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("detectEnemy", &AzarishSkill0::detectEnemy);
    t.Field("breathEffects", &AzarishSkill0::breathEffects);
    t.Field("warningEffect", &AzarishSkill0::warningEffect);
    t.Field("scorchEffect", &AzarishSkill0::scorchEffect);
}

void AzarishSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _attackDamage = Param(Column::DAMAGE);
    _resistancePercent = Share(Column::RESISTANCE_PERCENT);
    _duration = Param(Column::DURATION);
    _interval = Param(Column::INTERVAL);
    _hpPercentConvertBurnDamage = Share(Column::HP_PERCENT);
    _burnTime = Param(Column::BURN_TIME);
}

// The dragon's form is set without a change clip, and before the base cast, so that the breath
// plays on the right figure.
void AzarishSkill0::CastForPlayer(Vec2 position, const std::vector<BaseUnit*>& targets) {
    myHero->SetFacingRight(position.x >= myHero->Position().x);
    myHero->StopClips();
    myHero->SetForm(Azarish::STATE_DRAGON);
    BaseSkillHero::CastForPlayer(position, targets);
}

// She lands after it, and does not idle.
float AzarishSkill0::PlayAnimation(std::string_view clip) {
    myHero->PlayClip(clip, false);
    return myHero->GetDurationAnim(clip);
}

// The detector is placed before the cast event so that its list can fill by the time the fire
// starts.
void AzarishSkill0::OnCastBegin() {
    detectEnemy->Object().SetWorldPosition(SkillPosition);
    detectEnemy->Object().SetActive(true);
    SkillKit::Show(warningEffect, SkillPosition);
}

// Those already inside burn after 0.2 s, later comers as they enter. Damage repeats apart from the
// burns until _duration is over, and the scorch mark stays for _burnTime longer.
void AzarishSkill0::OnCastEvent() {
    TimerService& timers = TimerService::Instance();
    timers.Invoke(this, &AzarishSkill0::BurnAll, 0.2f);
    Listen(detectEnemy->UnitInRange, &AzarishSkill0::Burn);
    timers.InvokeRepeating(this, &AzarishSkill0::DealDamage, 0, _interval);
    timers.Invoke(this, &AzarishSkill0::EndFire, _duration);
    SkillKit::Show(scorchEffect, SkillPosition, _duration + _burnTime);
    flames = SkillKit::Show(myHero->BySkin(breathEffects), SkillPosition, _duration);
    if (flames) flames->Object().SetScale({myHero->IsFacingRight() ? 1.0f : -1.0f, 1});
}

void AzarishSkill0::Burn(BaseUnit* unit) {
    SkillKit::Burn(unit, unit->maxHealth * _hpPercentConvertBurnDamage, _burnTime, myHero.Get());
}

void AzarishSkill0::BurnAll() {
    for (const auto& unit : std::vector(detectEnemy->listUnitDetect))
        if (unit) Burn(unit.Get());
}

// Resistance is read at each tick, so changes count at once: 40 damage, 60 resistance and a share
// of 0.5 give 70. The loop runs over a copy because a blow may change the list.
void AzarishSkill0::DealDamage() {
    const float damage = _attackDamage + myHero->resistance * _resistancePercent;
    for (const auto& unit : std::vector(detectEnemy->listUnitDetect))
        if (unit)
            unit->EventGetAttacked(
                {damage, DamageType::MAGIC, AttackType::DAMAGE_OVER_TIME, myHero.Get(), unit.Get()});
}

// Runs from its timer or from OnCastEnded, whichever is first, so it also cancels its own timer
// and must bear a second call.
void AzarishSkill0::EndFire() {
    detectEnemy->UnitInRange -= {this, &AzarishSkill0::Burn};
    detectEnemy->Object().SetActive(false);
    TimerService::Instance().CancelInvoke(this, &AzarishSkill0::DealDamage);
    TimerService::Instance().CancelInvoke(this, &AzarishSkill0::EndFire);
}

// Also when it was cut off: no fire comes from a dragon who is not there.
void AzarishSkill0::OnCastEnded() {
    EndFire();
    if (flames) flames->ReturnEffect();
    static_cast<Azarish&>(*myHero).ComeDown();
}

// ---- her warmth ----

void AzarishSkill1::Describe(Type<AzarishSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("detectAlly", &AzarishSkill1::detectAlly);
    t.Field("auraLook", &AzarishSkill1::auraLook);
    t.Field("spritesAura", &AzarishSkill1::_spritesAura);
}

void AzarishSkill1::Learn(int level) {
    constexpr int kNewYear = 3;
    // The comparison serves as an index: skin 3 takes sprite 1, others sprite 0, so two sprites
    // are needed.
    auraLook->sprite = _spritesAura.at(myHero->SkinId() == kNewYear);
    BaseSkillHero::Learn(level);
}

void AzarishSkill1::ReadLevel() {
    // Fixed when the level is read: 10 plus 0.02 of 1000 health gives 30, and later health does
    // not change it.
    _totalDamageBonus = Param(Column::DAMAGE_BONUS) + myHero->maxHealth * Share(Column::HP_PERCENT);
    _hpRegen = Param(Column::HP_REGEN_EACH_HIT_ENEMY);
    Listen(myHero->OnHeroRevive, &AzarishSkill1::OpenAura);
    Listen(myHero->OnGetKilled, &AzarishSkill1::CloseAura);
    Listen(detectAlly->UnitOutRange, &AzarishSkill1::Leave);
    OpenAura(myHero.Get());
}

void AzarishSkill1::OpenAura(BaseHero* hero) {
    detectAlly->Object().SetActive(true);
    company.Open(*detectAlly, hero, {this, &AzarishSkill1::StrengthenHero});
    TimerService::Instance().Invoke(this, &AzarishSkill1::StrengthenHerself, 2);
}

// The kill listeners go first, while the detector's list still tells who is inside.
void AzarishSkill1::CloseAura(const Hit&) {
    for (const auto& unit : detectAlly->listUnitDetect)
        if (unit) Leave(unit.Get());
    company.Close();
    detectAlly->Object().SetActive(false);
}

LifeRef<DynamicEffect> AzarishSkill1::Strengthen(BaseUnit* unit) {
    Listen(unit->OnKill, &AzarishSkill1::HealKiller);
    return SkillKit::Raise(unit, StatType::DAMAGE, _totalDamageBonus, UNTIL_REMOVED,
                           {.by = myHero.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT})
        .Get();
}

void AzarishSkill1::StrengthenHerself() { Strengthen(myHero.Get()); }

// She is left out because StrengthenHerself serves her; only other heroes' effects are handed to
// the company.
void AzarishSkill1::StrengthenHero(BaseUnit* unit) {
    if (unit != myHero.Get() && dynamic_cast<BaseHero*>(unit)) company.AddGivenEffect(Strengthen(unit));
}

void AzarishSkill1::Leave(BaseUnit* unit) {
    if (unit != myHero.Get()) unit->OnKill -= {this, &AzarishSkill1::HealKiller};
}

void AzarishSkill1::HealKiller(const Hit& hit) {
    auto* killer = dynamic_cast<BaseHero*>(hit.attacker);
    if (killer && !killer->IsDead())
        killer->SetHealth(std::min(killer->health + _hpRegen, killer->maxHealth), 0);
}

// ---- the coat ----

void AzarishSkill2::Describe(Type<AzarishSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("coatEffect", &AzarishSkill2::coatEffect);
}

void AzarishSkill2::ReadLevel() {
    range = Param(Column::RANGE);
    // The reduction grows with her health: 0.1 plus 0.02 for each 500 of 1500 health gives 0.16.
    // HP_CONVERT must not be zero.
    _totalRatioReduce =
        Share(Column::RATIO) + Share(Column::BONUS_PERCENT) * (myHero->maxHealth / Param(Column::HP_CONVERT));
    _hpPercentBurn = Share(Column::HP_PERCENT);
    _timeEffect = Param(Column::DURATION);
    _timeBurn = Param(Column::BURN_TIME);
}

void AzarishSkill2::OnCastEvent() {
    myHero->ShowEffect(coatEffect);
    Coat(myHero.Get());
    // She may be found in her own circle, so she is skipped here to be coated once.
    for (BaseUnit* ally : SkillKit::UnitsIn({myHero->Position(), range, LayerConstants::ALLY_ONLY}))
        if (ally != myHero.Get()) Coat(ally);
}

void AzarishSkill2::Coat(BaseUnit* unit) {
    SkillKit::Protect(unit, _totalRatioReduce, _timeEffect);
    Lay<FireArmorEffect>(
        EffectIdConstants::FIRE_ARMOR_EFFECT_FOR_SKIN_AZARISH, unit,
        [&](FireArmorEffect& fire) { fire.SetFireArmorData(_hpPercentBurn, _timeBurn, _timeEffect, unit); });
}

// ---- the charge ----

void AzarishSkill3::Describe(Type<AzarishSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("chargedBullets", &AzarishSkill3::chargedBullets);
}

void AzarishSkill3::ReadLevel() {
    range = Param(Column::RANGE);
    _damage = Param(Column::DAMAGE);
    _stack = Param(Column::STACK);
    _limitBullet = Param(Column::limit_number);
    _percentConvertResist = Share(Column::PERCENT_CONVERT_RESIST);
    _currBullet = 0;
    SetStackCurrent(0);
    const EventDispatcher::Listener listener(this, &AzarishSkill3::HandleStack);
    // ReadLevel runs again with a new level, so the old listener is removed, or each burn would
    // count twice.
    EventDispatcher::Instance().RemoveListener(EventID::OnBurnUnit, listener);
    EventDispatcher::Instance().RegisterListener(EventID::OnBurnUnit, listener);
}

void AzarishSkill3::SetStackCurrent(float value) {
    _currStack = value;
    SetReady(value >= MAX_STACK);
    myHero->ShowStack(value / MAX_STACK, true);
}

// Burns are reported from the whole field, so only units within range of her count. A full stack
// takes no more.
void AzarishSkill3::HandleStack(Referable*, const Data& burning) {
    if (myHero->isDead || _currStack >= MAX_STACK) return;
    SkillKit::UnitsIn near({myHero->Position(), range});
    if (std::find(near.begin(), near.end(), burning.Get<BaseUnit*>()) != near.end())
        SetStackCurrent(_currStack + _stack);
}

void AzarishSkill3::OnCastBegin() {
    BaseHero& hero = *myHero;
    if (!hero.target) return;
    LaunchBullet(hero.BySkin(chargedBullets), {.damage = _damage + hero.resistance * _percentConvertResist,
                                               .shooter = &hero,
                                               .from = hero.FirePoint(),
                                               .target = hero.target.Get(),
                                               .time = 0.35f,
                                               .stay = 0.1f,
                                               .onFinish = {this, &AzarishSkill3::HandleOnFlyFinish}});
    // The charge lasts for several shots: with a limit of 3, two leave the stack full and the
    // third empties it. A cast without a target returns earlier and costs nothing.
    if (++_currBullet < _limitBullet) return;
    _currBullet = 0;
    SetStackCurrent(0);
}
