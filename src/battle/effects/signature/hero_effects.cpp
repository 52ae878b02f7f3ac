/*
 * Carries out what single heroes lay on units or on the ground: looks by skin, marks that count
 * hits, a mark that shortens cooldowns, and a burst that comes after a delay. A setter stores the
 * numbers of an effect first, and the later steps (Begin, End or a TimerService call) read them,
 * so the setter has to run before the effect is attached. Melaena's parts form a chain:
 * MelaenaSkillActiveEffect hurts and stuns the units in its circle and lays MelaenaMarkEffect on
 * the survivors, which counts further hits and then strikes through its hero.
 */
#include "battle/effects/signature/hero_effects.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/vfx_spawner.h"
#include "data/game_limits.h"
#include "data/names/pool_ids.h"
#include "data/text/wording.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(GraldurShieldEffect);
REGISTER_COMPONENT(FireArmorEffectAzarish);
REGISTER_COMPONENT(SkinImpact);
REGISTER_COMPONENT(MelaenaSkillActiveImpact);
REGISTER_COMPONENT(ArrelyImpact);
REGISTER_COMPONENT(ArrelyGlow);
REGISTER_COMPONENT(ArrelySkillAuraEffect);
REGISTER_COMPONENT(EffectReduceCooldownAllHeroes);
REGISTER_COMPONENT(ExtendExistTimeEffect);
REGISTER_COMPONENT(ArrelyStackMarkEffect);
REGISTER_COMPONENT(MelaenaMarkEffect);
REGISTER_COMPONENT(ZanniaSkill3Mark);
REGISTER_COMPONENT(MelaenaSkillActiveEffect);

namespace {
// The cast gives null for a null unit as well as for one that is no hero, so both count as skin 0.
int SkinOf(const BaseUnit* unit) {
    const auto* hero = dynamic_cast<const BaseHero*>(unit);
    return hero ? hero->SkinId() : 0;
}

void ShowSprite(SpriteRenderer& renderer, const std::vector<const Sprite*>& sprites, int skinId) {
    // A negative id becomes a huge number here and fails the size test like one that is too high.
    // With two sprites, -1 and 2 both show sprite 0. The list must not be empty, or at() throws.
    const auto index = static_cast<size_t>(skinId);
    renderer.sprite = sprites.at(index < sprites.size() ? index : 0);
}
}  // namespace

void ShowSkin(const std::vector<Ref<SceneObject>>& looks, int skinId) {
    // The comparison is signed, so -1 passes unchanged, matches no index below and switches off
    // whatever is there. With three looks, skin 3 falls back to look 0.
    if (skinId >= std::ssize(looks)) skinId = 0;
    for (size_t i = 0; i < looks.size(); ++i)
        if (looks[i]) looks[i]->SetActive(static_cast<int>(i) == skinId);
}

void GraldurShieldEffect::Describe(Type<GraldurShieldEffect>& t) {
    t.Base<ShieldEffect>();
    t.Field("looks", &GraldurShieldEffect::looks);
}
void FireArmorEffectAzarish::Describe(Type<FireArmorEffectAzarish>& t) {
    t.Base<FireArmorEffect>();
    t.Field("looks", &FireArmorEffectAzarish::looks);
}
void FireArmorEffectAzarish::Begin() {
    // The skin is read from the player's current choice for Azarish, not from the unit that bears
    // the armour.
    ShowSkin(looks, BaseUser::Instance().Accessories.GetSkinIdCurrent(static_cast<int>(HeroType::Azarish)));
    FireArmorEffect::Begin();
}
void SkinImpact::Describe(Type<SkinImpact>& t) {
    t.Base<ImpactEffect>();
    t.Field("looks", &SkinImpact::looks);
}

// ---- Arrely ----

void ArrelyGlow::Describe(Type<ArrelyGlow>& t) {
    t.Base<BaseEffect>();
    t.Field("looks", &ArrelyGlow::looks);
}

void ArrelyGlow::SetEffectData(BaseUnit* owner) {
    // An owner that is no hero leaves this empty, and Step then does not move the glow.
    _owner = dynamic_cast<BaseHero*>(owner);
    ShowSkin(looks, SkinOf(owner));
    // Puts the glow on the hero at once, instead of leaving it at its old place until the next
    // step.
    Step();
}

void ArrelyGlow::Step() {
    if (_owner) SetPosition(_owner->Position());
}

void ArrelySkillAuraEffect::SetEffectData(BaseUnit* owner) {
    ArrelyGlow::SetEffectData(owner);
    liveTime = UNTIL_REMOVED;
}

void ArrelyStackMarkEffect::Describe(Type<ArrelyStackMarkEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("icon", &ArrelyStackMarkEffect::icon);
    t.Field("txtCount", &ArrelyStackMarkEffect::txtCount);
    t.Field("burstEffect", &ArrelyStackMarkEffect::burstEffect);
}

// Has to come before Begin, which starts the burst timer from _durationEffect.
void ArrelyStackMarkEffect::SetStackMarkData(BaseUnit* shooter, float damage, float durationEffect) {
    _shooter = shooter;
    _damage = damage;
    _durationEffect = durationEffect;
}

// As long on a boss as on everybody else.
void ArrelyStackMarkEffect::ApplyLiveTime(float time) {
    // This timer ends the mark, while the one set in Begin only bursts it. Called with 8 seconds
    // and a _durationEffect of 3, hits count for 3 seconds and the mark then lies closed for 5
    // more. Zero or less sets no end here.
    if (time > 0) TimerService::Instance().Invoke(this, &ArrelyStackMarkEffect::Expire, time);
}

void ArrelyStackMarkEffect::Begin() {
    // Begin wipes what an earlier use left behind. The StackMark call below counts the laying
    // itself, so the mark starts at 1.
    _currStack = 0;
    isBurstOver = false;
    if (icon) icon->SetActive(true);
    StackMark();
    TimerService::Instance().Invoke(this, &ArrelyStackMarkEffect::Explode, _durationEffect);
}

// Does not check whether the burst is over; CheckCanStack answers that for the caller.
void ArrelyStackMarkEffect::StackMark() {
    ++_currStack;
    if (txtCount) txtCount->SetText(Wording::Number(_currStack));
}

void ArrelyStackMarkEffect::Explode() {
    // Closed before the blow goes out, so CheckCanStack already refuses any hit that the blow
    // brings about.
    isBurstOver = true;
    if (icon) icon->SetActive(false);
    if (txtCount) txtCount->SetText("");
    if (!target) return;
    SceneObject* burst = VfxSpawner::Instance()->TakeEffect("Hero", burstEffect, target->EffectPoint());
    // On an enemy the burst becomes a child of its object and moves along with it; for other
    // targets it is not attached.
    if (burst && dynamic_cast<BaseEnemy*>(target.Get())) burst->SetParent(target->Object(), true);
    // One blow for the whole count: a _damage of 20 with 4 stacks gives 80. Without the hero, or
    // on a dead target, only the visual burst is shown.
    if (_shooter && !target->isDead)
        _shooter->EventAttack({_damage * static_cast<float>(_currStack), DamageType::DIRECT,
                               AttackType::DAMAGE_BONUS, _shooter.Get(), target.Get()});
}

// ---- Melaena's mark ----

void MelaenaMarkEffect::Describe(Type<MelaenaMarkEffect>& t) {
    t.Base<CountingMarkEffect>();
    t.Field("markSprites", &MelaenaMarkEffect::markSprites);
}

void MelaenaMarkEffect::SetData(BaseUnit* unit, BaseUnit* attacker, float damagePhysical,
                                float bonusDamageByMaxHp, float lifeTime, int maxStackCount) {
    target = unit;
    if (!unit) return ReturnEffect();
    _attacker = attacker;
    ShowSprite(*myRenderer, markSprites, SkinOf(attacker));
    _damagePhysical = damagePhysical;
    _bonusDamageByMaxHp = bonusDamageByMaxHp;
    liveTime = lifeTime;
    _maxStackCount = maxStackCount;
    hasBurst = false;
    _stack = 0;
    // Comes last because AddStack reads the fields set above. Laying the mark counts as the first
    // stack: with a maximum of 4, three more hits burst it, and with 1 it bursts right here.
    AddStack();
}

void MelaenaMarkEffect::Begin() { target->OnTakeDamage += {this, &MelaenaMarkEffect::HandleOnTakeDamage}; }
// Must name the same object and method as Begin, or the handler would stay on the unit after the
// mark has left.
void MelaenaMarkEffect::End() { target->OnTakeDamage -= {this, &MelaenaMarkEffect::HandleOnTakeDamage}; }

void MelaenaMarkEffect::HandleOnTakeDamage(const Hit& hit) {
    if (LiesOn(hit.target) && hit.damage > 0) AddStack();
}

void MelaenaMarkEffect::AddStack() {
    // The burst hurts the bearer too, which can lead back here through OnTakeDamage. Since
    // hasBurst is set before the blow, that hit adds no stack and sets off no second burst.
    if (hasBurst || !target) return;
    ShowCount(++_stack);
    if (_stack < _maxStackCount) return;
    hasBurst = true;
    // Before the burst: when that kills the bearer, this life of the mark is over.
    TimerService::Instance().Invoke(this, &MelaenaMarkEffect::Expire, 0.55f);
    // Flat damage plus a part of the highest health, not of what is left: 50 with 2000 health and
    // a part of 0.05 gives 150.
    if (_attacker)
        _attacker->EventAttack({_damagePhysical + target->maxHealth * _bonusDamageByMaxHp,
                                DamageType::PHYSICAL, AttackType::OTHER, _attacker.Get(), target.Get()});
}

// ---- Zannia's mark ----

void ZanniaSkill3Mark::Describe(Type<ZanniaSkill3Mark>& t) {
    t.Base<DynamicEffect>();
    t.Field("markSprites", &ZanniaSkill3Mark::markSprites);
}

void ZanniaSkill3Mark::SetData(BaseUnit* unit, float time, Callback<const Hit&> onEnemyDie) {
    target = unit;
    liveTime = time;
    // Needed before the mark begins: Begin hands this callback to OnGetKilled, and End takes the
    // same one off.
    _onEnemyDie = std::move(onEnemyDie);
}

void ZanniaSkill3Mark::SetSkin(int skinId) { ShowSprite(*myRenderer, markSprites, skinId); }

// ---- time won ----

void EffectReduceCooldownAllHeroes::Describe(Type<EffectReduceCooldownAllHeroes>& t) {
    t.Base<DynamicEffect>();
    t.Field("_spritesIcon", &EffectReduceCooldownAllHeroes::_spritesIcon);
}

void EffectReduceCooldownAllHeroes::InitEffect(BaseUnit* unit, float timeReduce, float timeLive, int idSkin) {
    // Skins 1 and 2 share the second icon; any other id, such as 0 or 3, gets the first.
    ShowSprite(*myRenderer, _spritesIcon, idSkin == 1 || idSkin == 2 ? 1 : 0);
    target = unit;
    _timeReduce = timeReduce;
    liveTime = timeLive;
    Init();
}

void EffectReduceCooldownAllHeroes::End() {
    // A mark that ends on a living bearer shortens nothing.
    if (!target->isDead) return;
    const auto& skipped = ConfigStatics::LIST_HERO_ID_SKIP;
    HeroSpawner::Instance()->Object().ForEach<BaseHero>(
        [&](BaseHero& hero) {
            // One who has never been on the field has no skills yet.
            if (hero.skillModule && std::find(skipped.begin(), skipped.end(), hero.id) == skipped.end())
                hero.skillModule->ShortenLaterCooldowns(_timeReduce);
        },
        true);
}

void ExtendExistTimeEffect::SetData(float time, float extendExistTime, Vec2 position, BaseUnit* unit) {
    DynamicEffect::SetData(time, position, unit, 1, false);
    _extendExistTime = extendExistTime;
}

float ExtendExistTimeEffect::Use() {
    // Read before the removal, because the effect may be reset or used again once it has left the
    // unit.
    const float seconds = _extendExistTime;
    RemoveFromUnit();
    return seconds;
}

// ---- Melaena's burst ----

void MelaenaSkillActiveEffect::Describe(Type<MelaenaSkillActiveEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("rangeCircle", &MelaenaSkillActiveEffect::rangeCircle);
    t.Field("looks", &MelaenaSkillActiveEffect::looks);
}

void MelaenaSkillActiveEffect::SetEffectData(BaseUnit* owner, const Numbers& newNumbers, float time,
                                             Vec2 position) {
    _owner = owner;
    numbers = newNumbers;
    ShowSkin(looks, SkinOf(owner));
    liveTime = time;
    SetPosition(position);
    // The circle is read when Impact runs, so a unit that walks out within the 0.638 seconds is
    // spared and one that walks in is hit.
    TimerService::Instance().Invoke(this, &MelaenaSkillActiveEffect::Impact, DELAY_IMPACT);
}

void MelaenaSkillActiveEffect::Impact() {
    EffectSpawner& effects = *EffectSpawner::Instance();
    const Vec2 place = Object().WorldPosition();
    if (auto* flash =
            effects.TakeEffect<MelaenaSkillActiveImpact>(EffectIdConstants::MelaenaSkillActiveImpact)) {
        // If the hero is gone by now, SkinOf gets null and the flash wears the first look.
        flash->WearSkin(SkinOf(_owner.Get()));
        flash->SetData(3, place, false, 1);
        flash->Init();
    }
    if (!rangeCircle) return;
    // A copy, because a blow can kill a unit and so change the circle's own list during the loop.
    const auto inside = rangeCircle->listUnitDetect;
    for (const auto& unit : inside) {
        if (!unit || unit->isDead) continue;
        unit->EventGetAttacked(
            {numbers.damage, DamageType::MAGIC, AttackType::AOE, _owner.Get(), unit.Get()});
        // The blow may have killed the unit or emptied the reference; the stun and the mark are
        // for survivors.
        if (!unit || unit->isDead) continue;
        SkillKit::Stun(unit.Get(), numbers.timeStun);
        // Laid after the blow, so on a unit without a mark this blow is not counted. With a
        // stackMark of 3, the laying counts one and two later hits burst it.
        Lay<MelaenaMarkEffect>(EffectIdConstants::MelaenaMark, unit.Get(), [&](MelaenaMarkEffect& mark) {
            mark.SetData(unit.Get(), _owner.Get(), numbers.damagePhysical, numbers.maxHpConvert,
                         numbers.timeMark, numbers.stackMark);
        });
    }
}
