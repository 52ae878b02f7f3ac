/*
 * Works out what Asura's skills do once their moment has come. The slam and the leap send
 * everybody in reach through a DealDamage of their own, the war cry lays a timed aura on himself,
 * and the passive raises his damage whenever a hit has emptied bars.
 */
#include "battle/enemies/gods/asura_god.h"

#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/skill_kit.h"

REGISTER_COMPONENT(AsuraGod);
REGISTER_COMPONENT(AsuraGodSkill0);
REGISTER_COMPONENT(AsuraGodSkill1);
REGISTER_COMPONENT(AsuraGodSkill2);
REGISTER_COMPONENT(AsuraGodSkill3);

void AsuraGodSkill0::OnHit() {
    ForAllInReach(LayerConstants::ALLY_ONLY, {this, &AsuraGodSkill0::DealDamage});
}

void AsuraGodSkill0::DealDamage(BaseUnit* unit) {
    // However low the resistance, a slam does not heal.
    const float harm = std::max(damage + resistancePart * unit->resistance, 0.0f);
    Strike(unit, harm, DamageType::PHYSICAL, AttackType::AOE);
}

void AsuraGodSkill1::OnHit() {
    ForAllInReach(LayerConstants::ALLY_ONLY, {this, &AsuraGodSkill1::DealDamage});
}

void AsuraGodSkill1::DealDamage(BaseUnit* unit) {
    Strike(unit, damage + blowPart * enemy->maxDamage, DamageType::PHYSICAL, AttackType::AOE);
    SkillKit::Stun(unit, stunTime);
}

void AsuraGodSkill2::AddBuff() {
    Lay<AsuraGodFury>(EffectIdConstants::ASURA_GOD_SKILL2_AURA, enemy.Get(),
                      [&](auto& aura) { aura.InitDataAura(enemy.Get(), furyTime, strength, critChance); });
}

AsuraGodSkill3::AsuraGodSkill3() : GodPassiveSkill({EFFECT_TYPE::STUN, EFFECT_TYPE::BLEED}) {}

void AsuraGodSkill3::OnBarEmptied() {
    // The present value gains the same amount as the base, not the same factor, so a passing bonus
    // is not multiplied: base 100 and present 150 become 110 and 160 at a growth of 0.1.
    auto grow = [this](float& base, float& present) {
        const float grown = base * (1 + growth);
        // Damage that was set to 0 stays 0, and growth stops before the float would overflow.
        if (present <= 0 || grown >= std::numeric_limits<float>::max()) return;
        present += grown - base;
        base = grown;
    };
    grow(enemy->minDamageInit, enemy->minDamage);
    grow(enemy->maxDamageInit, enemy->maxDamage);
    SkillKit::Adorn(signEffect, enemy.Get());
}
