/*
 * Strikes with lightning that lands at once, and casts bolts on places chosen beforehand. Both
 * lightning skills fill listDetectPos in PlaySkill, show warnings there, and let OnHit strike the
 * same list, so what was marked is what gets hit. The strike itself is shared: SpawnLightningAt
 * opens a small circle and passes those in it to a virtual handler, which the plates extend with a
 * stun. His charge and his passive work apart from that list.
 */
#include "battle/enemies/gods/jupiter_god.h"

#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(JupiterGod);
REGISTER_COMPONENT(JupiterGodSkill0);
REGISTER_COMPONENT(JupiterGodSkill1);
REGISTER_COMPONENT(JupiterGodSkill2);
REGISTER_COMPONENT(JupiterGodSkill3);

// No bullet is sent: shotTarget takes the damage in this call, even when there is no living target
// to show the impact on.
void JupiterGod::AttackRange() {
    if (!shotTarget) return;
    if (target && !target->IsDead())
        SkillKit::Show(EffectIdConstants::JUPITER_GOD_IMPACT, target->EffectPoint(), 1.5f);
    EventAttack({RollRangedDamage(), damageType, AttackType::RANGED, this, shotTarget.Get()});
}

void LightningSkill::SpawnWarning(Vec2 place) {
    Announce(SkillKit::Show(EffectIdConstants::JUPITER_GOD_SKILL_WARNING, place, 2.5f));
}

void LightningSkill::SpawnLightningAt(Vec2 place) {
    SkillKit::Show(EffectIdConstants::JUPITER_GOD_SKILL_IMPACT, place, 2);
    // The callback goes through the virtual HandleDealDamage, so a derived skill can add to the
    // blow without its own spawning code.
    SkillKit::OpenCircle({place, 1, LayerConstants::ALLY_ONLY}, {this, &LightningSkill::HandleDealDamage});
}

void LightningSkill::HandleDealDamage(BaseUnit* unit) {
    // Damage 50, shotPart 0.4 and a maxRangedDamage of 100 make 50 + 0.4 * 100 = 90.
    Strike(unit, damage + shotPart * enemy->maxRangedDamage, DamageType::MAGIC, AttackType::AOE);
}

// ---- the storm ----

void JupiterGodSkill0::Describe(Type<JupiterGodSkill0>& t) {
    t.Base<LightningSkill>();
    t.Field("rangeCircle", &JupiterGodSkill0::rangeCircle);
}

void JupiterGodSkill0::PlaySkill() {
    ChoosePlaces();
    // The routine takes its places by value, so it keeps its own copy while it waits, whatever
    // later happens to listDetectPos.
    Start(SpawnOneByOne(listDetectPos, false));
    GodSkill::PlaySkill();
}

void JupiterGodSkill0::ChoosePlaces() {
    constexpr float kScatter = 2.5f;
    std::vector<Vec2> guests;
    for (const LifeRef<BaseUnit>& unit : rangeCircle->listUnitDetect)
        if (unit) guests.push_back(unit->Position());
    // The bolts that are meant for guests are saved when there are none.
    const int aimed = guests.size() == 1 ? 1 : 2;
    listDetectPos = RandomUtils::GetRandomList(guests, battleDice);
    if (!guests.empty()) listDetectPos.resize(static_cast<size_t>(aimed));
    // With 6 bolts, three guests give two aimed and four scattered, one guest gives one and five,
    // and no guests give just four. Fewer bolts than aimed places scatter none, but do not cut the
    // aimed ones.
    for (int k = aimed; static_cast<float>(k) < bolts; ++k) {
        // Each axis is drawn in its own statement, which fixes the order of draws from battleDice.
        // The scatter is a square reaching 2.5 to each side of him.
        const float x = RandomUtils::RangeFloat(-kScatter, kScatter, battleDice);
        const float y = RandomUtils::RangeFloat(-kScatter, kScatter, battleDice);
        listDetectPos.push_back(enemy->Position() + Vec2{x, y});
    }
}

Routine JupiterGodSkill0::SpawnOneByOne(std::vector<Vec2> places, bool strikes) {
    for (Vec2 place : places) {
        strikes ? SpawnLightningAt(place) : SpawnWarning(place);
        // Warnings and bolts run through the same pause, so each bolt follows its own warning by
        // about the same delay. The tenth place comes some 0.9 seconds after the first.
        co_await Seconds(0.1f);
    }
}

// ---- the plates ----

void JupiterGodSkill1::Describe(Type<JupiterGodSkill1>& t) {
    t.Base<LightningSkill>();
    t.Field("rodEffect", &JupiterGodSkill1::rodEffect);
}

void JupiterGodSkill1::PlaySkill() {
    // Plates are looked up anew by tag for each cast, and the old places must go first or they
    // would be struck again.
    listDetectPos.clear();
    for (const SceneObject* plate : World::Instance().FindTagged("strike"))
        listDetectPos.push_back(plate->WorldPosition());
    for (Vec2 place : listDetectPos) SpawnWarning(place), SkillKit::Show(rodEffect, place);
    GodSkill::PlaySkill();
}

void JupiterGodSkill1::SpawnLightning() {
    for (Vec2 place : listDetectPos) SpawnLightningAt(place);
}

void JupiterGodSkill1::HandleDealDamage(BaseUnit* unit) {
    LightningSkill::HandleDealDamage(unit);
    SkillKit::Stun(unit, stunTime);
}

// ---- his charge ----

void JupiterGodSkill2::AddBuff() {
    Lay<JupiterGodSkill2Aura>(EffectIdConstants::JUPITER_GOD_SKILL2_AURA, enemy.Get(), [&](auto& aura) {
        // The hit harms nobody: it hands the haste and leap numbers to an aura on himself, for
        // chargeTime.
        aura.InitDataAura(enemy.Get(), chargeTime, haste, {leapChance, leapDamage, leaps, leapRange});
    });
}

JupiterGodSkill3::JupiterGodSkill3()
    : GodPassiveSkill({EFFECT_TYPE::STUN, EFFECT_TYPE::BURN, EFFECT_TYPE::IGNITE}) {}

void JupiterGodSkill3::HandleDealDamage(BaseUnit* victim) {
    // Each hit rolls once for itself, and the sign is tied to the stun effect that Stun returns.
    if (RandomUtils::RollChance(stunChance, battleDice))
        SkillKit::Adorn(signEffect, SkillKit::Stun(victim, stunTime).Get());
}
