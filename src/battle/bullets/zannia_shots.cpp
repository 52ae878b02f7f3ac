/*
 * Dresses Zannia's shots in her skin and sets how their hits count. ZanniaShot calls Dress before
 * the flight begins, so the skin number taken from the shooter is already stored when ShowImpact
 * colours the landing.
 */
#include "battle/bullets/zannia_shots.h"

#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"

REGISTER_COMPONENT(ZanniaFire);
REGISTER_COMPONENT(ZanniaBullet);
REGISTER_COMPONENT(ZanniaBulletSkill3);
REGISTER_COMPONENT(ZanniaBulletSkillActive);

void ZanniaFire::Describe(Type<ZanniaFire>& t) {
    t.Base<Component>();
    t.Field("effects", &ZanniaFire::effects);
    t.Field("myEffect", &ZanniaFire::myEffect);
}

void ZanniaFire::Dress(const BaseUnit* shooter) {
    const auto* hero = dynamic_cast<const BaseHero*>(shooter);
    _skinId = hero ? hero->SkinId() : 0;
    // Skin 3 shows entry 2. Skins 0 and 1 both show entry 0, and so does a shooter who is no hero.
    if (!effects.empty()) ShowSkin(effects, std::max(_skinId - 1, 0));
}

void ZanniaFire::ShowImpact(Vec2 place) const {
    auto* impact = EffectSpawner::Instance()->TakeEffect<SkinImpact>(myEffect);
    if (!impact) return;
    impact->WearSkin(_skinId);
    impact->Init(place);
}

ZanniaBulletSkill3::ZanniaBulletSkill3() {
    SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::MAGIC, AttackType::AOE);
    opensAt = 0.9f;
    areaTime = AreaTime::Both;
    restTime = 0.1f;
}

ZanniaBulletSkillActive::ZanniaBulletSkillActive() {
    SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::MAGIC, AttackType::AOE);
    opensAt = 0.8f;
    restTime = 0.1f;
}

// Both numbers are stored before Launch, so that they are there for the first Wound.
void ZanniaBulletSkillActive::Init(const Shot& shot, float hpPercentConvertBurnDamage, float timeBurning) {
    _hpPercentConvertBurnDamage = hpPercentConvertBurnDamage;
    _timeBurning = timeBurning;
    Launch(shot);
}

// The blow comes first, then the fire: with a maxHealth of 500 and a share of 0.04, Burn is given
// 20.
void ZanniaBulletSkillActive::Wound(BaseUnit* unit) {
    Strike(unit, damage);
    SkillKit::Burn(unit, unit->maxHealth * _hpPercentConvertBurnDamage, _timeBurning, shooter.Get());
}
