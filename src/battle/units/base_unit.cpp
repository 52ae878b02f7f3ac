/*
 * Carries a unit through its lives: it loads and resets stats, deals and takes hits, and keeps the
 * states of stun, silence, hiding and immortality. A hit travels through events: Attack() raises
 * OnAttack, the victim's OnGetAttacked leads to its OnTakeDamage, and from there TakeDamage()
 * applies defence, percentages and shield before LoseHealth() changes the health. The attacker
 * then hears OnDealDamage, and a death is told through OnGetKilled, which passes on to the
 * killer's OnKill. OnWake() must have subscribed the handlers before that chain works, and Init()
 * copies the loaded maxima into the values a fight changes, so it belongs after LoadStats().
 */
#include "battle/units/base_unit.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/ui/ui_manager.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/blow_marks.h"
#include "battle/visuals/text_effect.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "data/text/localize_utils.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/draw/presence.h"
#include "engine/scene/world.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/small_visuals.h"

REGISTER_COMPONENT(BaseUnit);

void BaseUnit::Describe(Type<BaseUnit>& t) {
    t.Base<AffectedUnit>();
    t.Field("id", &BaseUnit::id);
    t.Field("myName", &BaseUnit::myName);
    t.Field("myIcon", &BaseUnit::myIcon);
    t.Field("myAvatar", &BaseUnit::myAvatar);
    t.Field("myType", &BaseUnit::myType);
    t.Field("mySize", &BaseUnit::mySize);
    t.Field("effectOffset", &BaseUnit::effectOffset);
    t.Field("headEffectOffset", &BaseUnit::headEffectOffset);
    t.Field("meleeDistance", &BaseUnit::meleeDistance);
    t.Field("isHunting", &BaseUnit::isHunting);
    t.Field("ArmorPartLost", &BaseUnit::armorPartLost);
    t.Field("ResistancePartLost", &BaseUnit::resistancePartLost);
    t.Field("maxHealth", &BaseUnit::maxHealth);
    t.Field("maxMoveSpeed", &BaseUnit::maxMoveSpeed);
    t.Field("maxAttackTime", &BaseUnit::maxAttackTime);
    t.Field("maxArmor", &BaseUnit::maxArmor);
    t.Field("maxResistance", &BaseUnit::maxResistance);
    t.Field("maxDamageInit", &BaseUnit::maxDamageInit);
    t.Field("minDamageInit", &BaseUnit::minDamageInit);
    t.Field("maxRangedDamageInit", &BaseUnit::maxRangedDamageInit);
    t.Field("minRangedDamageInit", &BaseUnit::minRangedDamageInit);
    t.Field("maxAttackRange", &BaseUnit::maxAttackRange);
    t.Field("maxCritChance", &BaseUnit::maxCritChance);
    t.Field("maxCritDamage", &BaseUnit::maxCritDamage);
    t.Field("maxRegenRate", &BaseUnit::maxRegenRate);
    t.Field("MaxLifeSteal", &BaseUnit::MaxLifeSteal);
    t.Field("cost", &BaseUnit::cost);
    t.Field("damageType", &BaseUnit::damageType);
    t.Field("shotDamageType", &BaseUnit::shotDamageType);
}

BaseUnit::BaseUnit() {
    takenPhysical.damageType = DamageType::PHYSICAL;
    takenMagic.damageType = DamageType::MAGIC;
    takenKnockOut.damageType = DamageType::KO;
}

// ---- life ----

void BaseUnit::OnWake() {
    // So that a fight allocates nothing.
    enemiesInSight.reserve(16), myEffects.reserve(16);
    OnNewEffectAdded.Reserve(16), OnGetKilled.Reserve(24), OnTakeDamage.Reserve(4);
    presence = Get<Presence>();
    // The unit listens to its own events, and these handlers are what moves a hit onward. Without
    // them raising OnAttack or OnTakeDamage would cost nobody any health.
    OnAttack += {this, &BaseUnit::HandleOnAttack};
    OnGetAttacked += {this, &BaseUnit::HandleOnGetAttacked};
    OnDealDamage += {this, &BaseUnit::HandleOnDealDamage};
    OnTakeDamage += {this, &BaseUnit::HandleOnTakeDamage};
    OnGetKilled += {this, &BaseUnit::HandleOnGetKilled};
    OnKill += {this, &BaseUnit::HandleOnKill};
    OnCrit += {this, &BaseUnit::HandleOnCrit};
    RegisterAnimationEvents();
}

void BaseUnit::LoadStats(const BaseUnitData* data) {
    if (!data) return;
    // Must be worked out before the next line overwrites the id it compares with.
    const bool isRenamed = id != data->id || myName.empty();  // from its pool it comes back with its name
    id = data->id;
    maxHealth = data->health;
    maxMoveSpeed = data->moveSpeed;
    maxAttackTime = data->attackTime;
    maxArmor = data->armor;
    maxResistance = data->resistance;
    // Damage and range set the base value and the current one together; health, armour and the
    // like reach their current values only in Init().
    maxDamageInit = maxDamage = data->maxDamage;
    minDamageInit = minDamage = data->minDamage;
    maxRangedDamageInit = maxRangedDamage = data->maxRangedDamage;
    minRangedDamageInit = minRangedDamage = data->minRangedDamage;
    maxAttackRange = attackRange = data->attackRange;
    maxCritChance = data->critChance;
    maxCritDamage = data->critDamage;
    maxRegenRate = data->hpRegen;
    MaxCooldownReducePercent = data->cooldownReducePercent;
    if (isRenamed) SetMyName(data->MyName());
    damageType = data->damageType;
    shotDamageType = data->rangedDamageType;
}

void BaseUnit::Init() {
    if (!IsVisible()) SetVisible(true);  // its last life may have ended in a cocoon
    // From here on each current value is taken from its maximum or base, so nothing that changed
    // only the current values in an earlier life remains.
    health = maxHealth;
    moveSpeed = maxMoveSpeed;
    attackTime = maxAttackTime;
    armor = maxArmor;
    resistance = maxResistance;
    attackRange = maxAttackRange;
    critChance = maxCritChance;
    critDamage = maxCritDamage;
    regenRate = maxRegenRate;
    lifeSteal = MaxLifeSteal;
    maxDamage = maxDamageInit;
    minDamage = minDamageInit;
    maxRangedDamage = maxRangedDamageInit;
    minRangedDamage = minRangedDamageInit;
    CooldownReducePercent = MaxCooldownReducePercent;
    pastLimits = {};

    enemiesInSight.clear();
    canAttack = true;
    SetStunned(false);
    SetSilenced(false);
    // Both flags go together: with isDeathTold still set, NotifyDeath() would keep silent.
    isDead = isDeathTold = false;
    // Also stops a timer left from a timed immortality, which could otherwise end one granted in
    // the new life.
    SetImmortal(false);
    BeginAnimation();
    SetShieldLeft(0);
    // Has to come before the next line. With a share of 0.3 running, zeroing first and ending the
    // exposure afterwards would leave -0.3.
    EndExposure();
    extraWhileStunned = 0;
    // Whoever listens by now hears of a hit before it is applied.
    OnTakeDamage -= {this, &BaseUnit::HandleOnTakeDamage};
    OnTakeDamage += {this, &BaseUnit::HandleOnTakeDamage};
}

void BaseUnit::OnDisable() {
    // Here and not with their next step: by then the unit may be out again, and would lose what it never had.
    if (!myEffects.empty()) RemoveAllEffect();
    // Gathered first and despawned afterwards, so that the walk over the objects is not disturbed
    // by what Despawn() changes.
    std::vector<DestroyMe*> visuals;
    Object().ForEach<DestroyMe>([&](DestroyMe& visual) { visuals.push_back(&visual); }, true);
    for (DestroyMe* visual : visuals) visual->Despawn();
}

void BaseUnit::OnDestroy() {
    AnimatedUnit::OnDestroy();
    // A call still pending would otherwise reach a unit that no longer exists.
    TimerService::Instance().CancelInvoke(this);
}

void BaseUnit::SetPosition(Vec2 position) {
    Object().SetWorldPosition(position);
    // Depth follows height on the field, so units sort by where they stand: y = 25 gives a depth
    // of 2.5.
    Object().SetDepth(position.y / 10);
}

Vec2 BaseUnit::DrawnShift() const { return presence ? presence->shift : Vec2{}; }
float BaseUnit::DrawnNear() const { return presence ? presence->near : 0; }

void BaseUnit::FadeAwayIn(float seconds) {
    if (presence) presence->LeaveIn(seconds);
}

// ---- stats ----

bool BaseUnit::IsType(UnitType type) const {
    return std::find(myType.begin(), myType.end(), type) != myType.end();
}

std::string BaseUnit::GetUnitTag() const { return LocalizeUtils::GetText(GetUnitTagKey()); }

void BaseUnit::RaiseMaxHealth(float value) {
    // Both rise by the same amount, so the missing health stays the same: 40 of 100 raised by 20
    // becomes 60 of 120.
    maxHealth += value, health += value;
    if (auto* bar = Get<HealthBarModule>()) bar->Show();
}

// Adds flat amounts to melee and ranged damage. A kind whose minimum is 0 is skipped, so a unit
// without ranged damage does not gain any. With canAddInit the base values change too, and with
// them what Init() restores.
void BaseUnit::AddDamage(float minMelee, float maxMelee, float minRanged, float maxRanged, bool canAddInit) {
    auto add = [](float& value, float change, float otherwise) {
        value += change;
        // A value pushed to 0 or below falls back on its base: 5 changed by -8 gives -3, so
        // minDamageInit is taken instead.
        if (value <= 0) value = otherwise;
    };
    // The current values go first because they fall back on the base as it was before this change.
    if (minDamage > 0) add(minDamage, minMelee, minDamageInit), add(maxDamage, maxMelee, maxDamageInit);
    if (minRangedDamage > 0) {
        add(minRangedDamage, minRanged, minRangedDamageInit);
        add(maxRangedDamage, maxRanged, maxRangedDamageInit);
    }
    if (!canAddInit) return;
    // The base values have nothing behind them and stop at 0.
    if (minDamageInit > 0) add(minDamageInit, minMelee, 0), add(maxDamageInit, maxMelee, 0);
    if (minRangedDamageInit > 0)
        add(minRangedDamageInit, minRanged, 0), add(maxRangedDamageInit, maxRanged, 0);
}

// The percent is a share to be added: 0.2 makes 60 out of 50. Taking it back with -0.2 gives 48,
// not 50, so the opposite call does not restore the old value.
void BaseUnit::AddDamageMultiplier(float percent, bool canAddInit) {
    for (float* value : {&minDamage, &maxDamage, &minRangedDamage, &maxRangedDamage})
        *value += *value * percent;
    if (!canAddInit) return;
    for (float* value : {&minDamageInit, &maxDamageInit, &minRangedDamageInit, &maxRangedDamageInit})
        *value += *value * percent;
}

// Here the percent is the factor itself: 0.2 makes 10 out of 50. The base values stay as they are.
void BaseUnit::MultiplyDamage(float percent) {
    for (float* value : {&minDamage, &maxDamage, &minRangedDamage, &maxRangedDamage}) *value *= percent;
}

// Returns the change that was really made, which the clamp can make smaller than the bonus.
// Whoever wants to undo it has to take back this result and not the bonus.
float BaseUnit::AddAttackTime(float bonus) {
    const float before = attackTime;
    attackTime = StatsUtils::ClampAttackTime(attackTime + bonus);
    return attackTime - before;
}

// Works like AddAttackTime(): the result is what remained of the bonus after the clamp.
float BaseUnit::BonusLifeSteal(float bonus) {
    const float before = lifeSteal;
    lifeSteal = StatsUtils::ClampLifeSteal(lifeSteal + bonus);
    return lifeSteal - before;
}

void BaseUnit::SetAttackTime(float value) {
    attackTime = value;
    // The cast finds units that also implement the interface; for others the new time is simply
    // stored.
    if (auto* animated = dynamic_cast<IUpdateAttackAnimationSpeed*>(this))
        animated->UpdateAttackAnimationSpeed();
}

float BaseUnit::RollMeleeDamage() const { return RandomUtils::RangeFloat(minDamage, maxDamage, battleDice); }
float BaseUnit::RollRangedDamage() const {
    return RandomUtils::RangeFloat(minRangedDamage, maxRangedDamage, battleDice);
}
float BaseUnit::RollDamage() const {
    return PreferAttackType() == AttackType::MELEE ? RollMeleeDamage() : RollRangedDamage();
}
float BaseUnit::GetMaxDamage() const {
    return PreferAttackType() == AttackType::MELEE ? maxDamage : maxRangedDamage;
}

// Orders by current health, not by the share of the maximum. Any unit ranks above null.
int BaseUnit::CompareTo(const BaseUnit* other) const {
    if (!other) return 1;
    return health < other->health ? -1 : health > other->health ? 1 : 0;
}

// ---- a hit on its way ----

void BaseUnit::Attack() {
    LifeRef<BaseUnit> victim = target;
    if (!victim) return;
    // The floor keeps a negative roll from healing the victim. The roll happens once, so a victim
    // chosen during OnStartAttack receives the same damage.
    Hit hit{std::max(RollMeleeDamage(), 0.0f), damageType, AttackType::MELEE, this, victim.Get()};
    OnStartAttack(hit);
    // Whoever heard of the attack may have chosen another target, or have sent this one away.
    if (target) victim = target;
    // The reference can have become empty while OnStartAttack was being heard.
    if (!victim) return;
    hit.target = victim.Get();
    OnAttack(hit);
}

void BaseUnit::RegisterAnimationEvents() {
    // The animation decides when a blow lands: each of these events makes one Attack(), so a clip
    // that raises two of them strikes twice.
    for (std::string_view event : Anim::BLOW_EVENTS)
        SubscribeAnimationEvent({this, &BaseUnit::Attack}, event);
}

void BaseUnit::HandleOnAttack(const Hit& hit) {
    if (RandomUtils::RangeFloat(0, 1, battleDice) < critChance) {
        // critDamage is the share added on top: 20 damage with 0.5 becomes 30. OnCrit is raised
        // before the victim takes the hit.
        const Hit critical = hit.With(hit.damage * critDamage + hit.damage);
        OnCrit(critical);
        critical.target->OnGetAttacked(critical);
    } else {
        hit.target->OnGetAttacked(hit);
    }
}

void BaseUnit::HandleOnCrit(const Hit& hit) {
    if (!hit.target) return;
    BlowMarks::Show(*hit.target, hit, true);
    // Towers and troops would say it all the time. Over the victim, for the hero himself has to be seen.
    if (IsType(UnitType::HERO)) TextEffect::Show(TEXT_TYPE::CRIT, hit.target->EffectHeadPoint());
}

void BaseUnit::HandleOnGetAttacked(const Hit& hit) {
    // Stops hits on a unit that is already dead, before anyone who listens to OnTakeDamage hears
    // of them.
    if (!isDead) OnTakeDamage(hit);
}

void BaseUnit::HandleOnTakeDamage(const Hit& hit) {
    // A dead unit whose death has not been told yet is let through, so that NotifyDeath() below
    // can still catch up.
    if (isDead && isDeathTold) return;
    const float before = health;
    float lost = before;
    if (!isDead) {
        // Marks that a hit is being worked on and puts the earlier value back at the end of the
        // block, which keeps nested hits right. While it is set, LoseHealth() leaves telling of a
        // death to this method, so the attacker hears OnDealDamage before anyone hears
        // OnGetKilled.
        struct Guard {
            bool& flag;
            bool was = std::exchange(flag, true);
            ~Guard() { flag = was; }
        };
        {
            Guard guard{isInHit};
            TakeDamage(hit);
        }
        // Counts the health really lost, after defence and shield and without the excess: a blow
        // of 50 on a unit with 30 left gives 30. Healing gives a negative number, which is not
        // reported as damage.
        lost = before - health;
        if (lost > 0 && hit.attacker) hit.attacker->OnDealDamage(hit.With(lost));
    }
    if (health <= 0) return NotifyDeath(hit.With(lost));
    if (isStunned && extraWhileStunned > 0 && hit.damage > 0 && !isDead &&
        hit.attackType != AttackType::DAMAGE_BONUS) {
        // The extra is a share of the hit before defence: 0.3 on a hit of 40 gives 12, which then
        // passes through the protections itself. It goes straight to TakeDamage(), so it raises no
        // second OnTakeDamage. If it kills, LoseHealth() tells of the death, unless an outer hit
        // is still being worked on.
        Hit bonus = hit.With(extraWhileStunned * hit.damage);
        bonus.attackType = AttackType::DAMAGE_BONUS;
        TakeDamage(bonus);
    }
}

void BaseUnit::NotifyDeath(const Hit& hit) {
    // The flag is set before the event is raised, so a listener that leads back here does not tell
    // of the same death twice.
    if (!std::exchange(isDeathTold, true)) OnGetKilled(hit);
}

void BaseUnit::TakeDamage(const Hit& hit) {
    // No value means that the hit does not count at all. A value of 0 still goes on, so the blow
    // is shown.
    if (const std::optional<float> left = DamageAfterProtection(hit)) LoseHealth(hit.With(*left));
}

float BaseUnit::DefenseAgainst(DamageType type) const {
    // Only the part not lost protects: armour 50 with 0.2 lost counts as 40. Magic looks at
    // resistance, physical damage at armour, and other types find 0.
    return GetValueDefense(type) * (1 - (type == DamageType::MAGIC ? resistancePartLost : armorPartLost));
}

// Takes a hit through its stages in a fixed order: the attacker's changes, defence, percentages,
// shield. The result is the health to take away, or nothing when the unit is dead or immortal.
std::optional<float> BaseUnit::DamageAfterProtection(const Hit& hit) {
    float value = hit.attacker ? hit.attacker->GetModifyDealDamage(hit) : hit.damage;
    // Negative values are healing, which an immortal unit still receives.
    if (isDead || (isImmortal && value >= 0)) return std::nullopt;
    if (hit.damageType == DamageType::MAGIC || hit.damageType == DamageType::PHYSICAL)
        value = AfterDefense(value, DefenseAgainst(hit.damageType), hit.damageType);

    if (hit.damageType == DamageType::PHYSICAL && hit.attackType == AttackType::MELEE)
        SkillKit::Show(EffectIdConstants::DEAL_DAMAGE, EffectPoint());

    // The percentages come before the shield, which therefore wears down only by what is left: 100
    // with 0.2 less becomes 80, and a shield of 30 lets 50 through.
    value = GetModifyDamageTaken(value, hit.damageType);
    value = AbsorbByShield(value);
    // An enemy always feels an attack, unless something protects it. Healing and burning are no attacks.
    if (value == 0 && hit.attackType != AttackType::DAMAGE_OVER_TIME && ShieldLeft() <= 0 &&
        takenPhysical.Percent == 0 && takenMagic.Percent == 0 && takenAny.Percent == 0 &&
        Object().tag == TagConstants::ENEMY)
        value = maxHealth / 10;
    return value;
}

// Returns what gets through and lowers the shield by the rest: 50 against a shield of 30 leaves no
// shield and returns 20, while 20 against 30 leaves 10 and returns 0. Healing passes without
// touching the shield.
float BaseUnit::AbsorbByShield(float damage) {
    const float shield = ShieldLeft();
    if (damage <= 0 || shield <= 0) return damage;
    SetShieldLeft(std::max(shield - damage, 0.0f));
    return std::max(damage - shield, 0.0f);
}

void BaseUnit::ShowBlow(const Hit& hit) {
    BlowMarks::Show(*this, hit);
    // Under a hail of blows it keeps its colours between the flashes.
    if (!hit.IsBlow() || hit.damage == 0 || !myAnimSkeleton || World::Instance().GameTime() < nextFlash)
        return;
    // Bosses wait longer between two flashes, 0.8 against 0.3 of game time.
    nextFlash = World::Instance().GameTime() + (IsBoss() ? 0.8 : 0.3);
    // One blow on ten who stand together is no white cloud, and whom one looks for does not seem to vanish.
    const bool isSought = IsBoss() || IsType(UnitType::HERO);
    // A boss or hero has a fixed 0.5; for others the value sinks as the crowd grows, so a crowd of
    // 0.4 gives 0.8.
    myAnimSkeleton->Flash(0.12f, isSought ? 0.5f : 1 - 0.5f * crowd);
}

void BaseUnit::LoseHealth(const Hit& hit) {
    ShowBlow(hit);
    // Cleared so that a death caused by this very hit can be told.
    isDeathTold = false;
    const float before = health;
    // Healing comes as negative damage and stops at the maximum: 90 of 100 with -30 ends at 100.
    health = std::min(health - hit.damage, maxHealth);
    if (health > 0) return;
    // Whoever refuses death may set a health of its own; if it is still 0 or less, the unit goes
    // on with 1.
    if (RefuseDeath(hit)) {
        if (health <= 0) health = 1;
        return;
    }
    health = 0;
    isDead = true;
    // A changed speed would otherwise carry over into what the figure plays once dead.
    SetAnimationSpeed(1);
    // Inside a hit HandleOnTakeDamage() tells of the death once the attacker has been informed.
    // For a direct loss it is told here, with the health the unit still had as the damage.
    if (!isInHit) NotifyDeath(hit.With(before));
}

float BaseUnit::GetModifyDamageTaken(float damage, DamageType type) const {
    if (damage <= 0 || type == DamageType::KO) return damage;
    const float own = type == DamageType::PHYSICAL ? takenPhysical.Percent
                      : type == DamageType::MAGIC  ? takenMagic.Percent
                                                   : takenDirect.Percent;
    // Protections add up; more than the whole hit they do not take.
    return std::max(own * damage + damage + takenAny.Percent * damage, 0.0f);
}

void BaseUnit::HandleOnGetKilled(const Hit& hit) {
    // The killer hears of it first, before the death is given its text.
    NotifyKiller(hit);
    ShowDeathEffect(hit);
}

void BaseUnit::NotifyKiller(const Hit& hit) {
    if (hit.attacker) hit.attacker->OnKill(hit);
}

void BaseUnit::ShowDeathEffect(const Hit& hit) {
    // Half of the deaths at most get a text, and none in a dense crowd. The roll uses otherDice,
    // so this ornament does not draw from the dice that decide the fight.
    const bool isShown = RandomUtils::RollChance(0.5f, otherDice) && crowd < 0.4f;
    if (!isShown || hit.attackType == AttackType::DAMAGE_OVER_TIME || hit.attackType == AttackType::AOE ||
        hit.attackType == AttackType::DAMAGE_BONUS)
        return;
    // Stays for melee, and for ranged kills that are neither physical nor magic.
    TEXT_TYPE text = TEXT_TYPE::MELEE;
    if (hit.attackType == AttackType::RANGED && hit.damageType == DamageType::PHYSICAL) text = TEXT_TYPE::BOW;
    if (hit.attackType == AttackType::RANGED && hit.damageType == DamageType::MAGIC) text = TEXT_TYPE::MAGIC;
    TextEffect::Show(text, EffectHeadPoint());
}

float BaseUnit::AfterDefense(float damage, float valueDefense, DamageType type) {
    if (type == DamageType::KO) return kKnockOutDamage;
    if (type == DamageType::DIRECT) return damage;
    // Each further point helps less and damage never reaches 0: a defence of 50 lets about 67 of
    // 100 through, one of 100 lets 50.
    if (valueDefense >= 0) return damage * 100 / (valueDefense + 100);
    // A negative defence adds damage, approaching double: -50 gives 2 - 100/150, so 100 becomes
    // about 133. At 0 both formulas agree on the full damage.
    return damage * (2 - 100 / (100 - valueDefense));
}

float BaseUnit::GetValueDefense(DamageType type) const {
    return type == DamageType::MAGIC ? resistance : type == DamageType::PHYSICAL ? armor : 0;
}

// Returns a raised damage that still has to pass the defence. With 100 damage, a defence of 100
// and 0.4 ignored, the defence would take 50; 20 of that is added, and the resulting 120 comes out
// as 60 instead of 50.
float BaseUnit::CalculateDamageIgnoreDefense(float damage, float valueDefense, float ignorePercent,
                                             DamageType type) {
    if (damage <= 0 || valueDefense <= 0) return damage;
    return (damage - AfterDefense(damage, valueDefense, type)) * ignorePercent + damage;
}

// ---- what changes a hit ----

void BaseUnit::AddTakenDamage(float percent, DamageChangeType type) {
    // Shares from several sources add up here: above 0 the unit takes more, below 0 less. Each
    // source has to take back exactly what it gave.
    float& value = TakenDamageOf(type).Percent;
    value += percent;
    // DamageAfterProtection() compares these shares with exactly 0, so a remainder from rounding
    // would count as a protection.
    if (std::abs(value) < 1e-5f) value = 0;  // what came and went again leaves no trace
}

// Returns the record itself and not a copy, since AddTakenDamage() writes through it. An unknown
// type is logged and falls to the record for any damage.
ChangeTakenDamagePercentData& BaseUnit::TakenDamageOf(DamageChangeType type) {
    switch (type) {
        case DamageChangeType::PHYSICAL:
            return takenPhysical;
        case DamageChangeType::MAGIC:
            return takenMagic;
        case DamageChangeType::DIRECT:
            return takenDirect;
        case DamageChangeType::KO:
            return takenKnockOut;
        case DamageChangeType::ANY:
            return takenAny;
    }
    Log::Error("[DamageChange] damage type not implement");
    return takenAny;
}

DamageChangeType BaseUnit::GetDamageChangeType(DamageType type, bool isOfAllKinds) {
    // A change meant for all kinds ignores the type of the damage.
    if (isOfAllKinds) return DamageChangeType::ANY;
    switch (type) {
        case DamageType::PHYSICAL:
            return DamageChangeType::PHYSICAL;
        case DamageType::MAGIC:
            return DamageChangeType::MAGIC;
        case DamageType::DIRECT:
            return DamageChangeType::DIRECT;
        case DamageType::KO:
            return DamageChangeType::KO;
    }
    return DamageChangeType::ANY;
}

void BaseUnit::SetImmortal(bool immortal) {
    isImmortal = immortal;
    // The handle is emptied as the timer is stopped, so a later call finds no old one.
    if (!immortal) Stop(std::exchange(immortalTimer, 0));
}

// A new call replaces the one that is running: 5 seconds left and a call with 2 end after 2. The
// argument has to be a float, for an int fits this overload and the bool one equally well and does
// not compile.
void BaseUnit::SetImmortal(float time) {
    SetImmortal(false);
    isImmortal = true;
    immortalTimer = Start(EndImmortalAfter(time));
}

Routine BaseUnit::EndImmortalAfter(float time) {
    co_await Seconds(time);
    isImmortal = false;
}

void BaseUnit::ExposeWhileStunned(float share, float time) {
    // An exposure replaces the one before it, so shares from repeated calls do not pile up. With a
    // time of 0 or less the call only ends the running one.
    EndExposure();
    if (time <= 0) return;
    // Kept apart from the sum, so that EndExposure() takes off exactly what was added here.
    exposureShare = share;
    extraWhileStunned += share;
    exposureTimer = Start(EndExposureAfter(time));
}

Routine BaseUnit::EndExposureAfter(float time) {
    co_await Seconds(time);
    // Emptied first because EndExposure() stops the timer it finds, and that would be the very
    // routine which is running.
    exposureTimer = 0;
    EndExposure();
}

void BaseUnit::EndExposure() {
    Stop(std::exchange(exposureTimer, 0));
    // The share becomes 0 as it is taken off, so a second call subtracts nothing.
    extraWhileStunned -= std::exchange(exposureShare, 0.0f);
}

void BaseUnit::ListenToShots(Action callback) {
    if (callback) shotBegins += std::move(callback);
}

void BaseUnit::ReplaceNextAttack(Action callback) {
    // There is room for one replacement: a later call displaces an earlier one, and an empty
    // callback leaves it alone.
    if (callback) insteadOfAttack = std::move(callback);
}

// The field is emptied before the callback runs, so it acts once, and a replacement it sets itself
// remains for the attack after.
void BaseUnit::DoInsteadOfAttack() { std::exchange(insteadOfAttack, Action{})(); }

// ---- control ----

void BaseUnit::SetStunned(bool value) {
    // The events follow with each call, even when nothing changes: Init() raises OnStunExpired for
    // a unit that was never stunned. Listeners see the new state already in place.
    isStunned = value;
    if (value)
        OnStunned();
    else
        OnStunExpired();
}

void BaseUnit::LeaveFight() {
    BaseUnit* opponent = target.Get();
    // Cleared before the opponent is told, so that whatever it does in OnCancelCombat() finds this
    // unit already free.
    target = nullptr;
    // An opponent that is busy with someone else keeps its fight.
    if (opponent && (!opponent->target || opponent->target == this)) opponent->OnCancelCombat();
}

void BaseUnit::SetSilenced(bool value) {
    isSilent = value;
    onSilent(value);
}

// ---- as a target ----

BaseUnit* BaseUnit::FindEnemyDetected(int index) const {
    // Counts the living from the target onward. With A, B, C in sight and B as target, index 0
    // gives B and 1 gives C; 2 runs off the end and gives the target again. That is also the
    // result when the target is not in sight, and it can be null.
    bool isBehindTarget = false;
    for (const auto& seen : enemiesInSight) {
        BaseUnit* unit = seen.Get();
        if (!unit) continue;
        isBehindTarget |= target == unit;
        if (isBehindTarget && !unit->isDead && index-- == 0) return unit;
    }
    return target.Get();
}

void BaseUnit::SetTargetable(bool value) {
    if (value) {
        // A layerPrevious below 0 means that the unit is not hidden, so showing it twice changes
        // nothing.
        if (layerPrevious >= 0) Object().layer = std::exchange(layerPrevious, -1);
    } else {
        // Remembered only at the first hiding; a second one would otherwise store DEFAULT as the
        // layer to return to.
        if (layerPrevious < 0) layerPrevious = Object().layer;
        Object().layer = LayerConstants::DEFAULT;
    }
}

void BaseUnit::HideFor(float time) {
    SetTargetable(false);
    TimerService::Instance().Invoke(this, &BaseUnit::ShowUnitAgain, time);
}

void BaseUnit::EndHiding() {
    // Cancelled first, so that the old timer cannot cut short a hiding that begins later.
    TimerService::Instance().CancelInvoke(this, &BaseUnit::ShowUnitAgain);
    SetTargetable(true);
}

void BaseUnit::SelectUnit() {
    UIManager* ui = UIManager::Instance();
    if (isDead || !ui || ui->isLock) return;
    // Listeners learn of the chosen unit before the UI changes to its selected state.
    EventManager::OnUnitSelected(this);
    ui->SetMyUIState(UI_STATE::SELECT);
}
