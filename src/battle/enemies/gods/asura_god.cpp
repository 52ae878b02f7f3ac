#include "battle/enemies/gods/asura_god.h"

#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/skill_steps.h"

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
    const float damage = std::max(data.value + data.Ratio() * unit->resistance, 0.0f);
    Strike(unit, damage, DamageType::PHYSICS, AttackType::AOE);
}

void AsuraGodSkill1::OnHit() {
    ForAllInReach(LayerConstants::ALLY_ONLY, {this, &AsuraGodSkill1::DealDamage});
}

void AsuraGodSkill1::DealDamage(BaseUnit* unit) {
    Strike(unit, data.value + data.Ratio() * enemy->maxDamage, DamageType::PHYSICS, AttackType::AOE);
    Steps::Stun(unit, data.time);
}

void AsuraGodSkill2::AddBuff() {
    Lay<AsuraGodSkill2Aura>(EffectIdConstants::ASURA_GOD_SKILL2_AURA, enemy.Get(), [&](auto& aura) {
        aura.InitDataAura(enemy.Get(), data.time, data.Ratio(), data.Ratio1());
    });
}

AsuraGodSkill3::AsuraGodSkill3() : GodNature({EFFECT_TYPE::STUN, EFFECT_TYPE::BLEED}) {}

void AsuraGodSkill3::HandleResetHp() {
    auto grow = [this](float& base, float& present) {
        const float grown = base * (1 + data.Ratio());
        if (present <= 0 || grown >= std::numeric_limits<float>::max()) return;
        present += grown - base;
        base = grown;
    };
    grow(enemy->minDamageInit, enemy->minDamage);
    grow(enemy->maxDamageInit, enemy->maxDamage);
    Steps::Adorn(signEffect, enemy.Get());
}
