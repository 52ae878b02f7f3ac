/*
 * Turns the runes that a hero wears into powers that work by themselves. The module sorts the
 * runes by kind and makes one passive for each kind, which looks up its record and then subscribes
 * to events in Begin; from there on those events drive it. One passive answers kills, one calls
 * lightning after enough normal hits, one releases a burst after skills have been used, and one
 * strengthens towers nearby. Only the last has to agree with its like on other heroes, as a tower
 * keeps one such aura at a time.
 */
#include "battle/heroes/passive_runes.h"

#include <map>

#include "battle/bullets/strikes.h"
#include "battle/effects/signature/tower_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "engine/draw/effects.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(HeroPassiveRuneModule);
REGISTER_COMPONENT(RuneOfAsuraPassive);
REGISTER_COMPONENT(RuneOfJupiterPassive);
REGISTER_COMPONENT(RuneOfNyxPassive);
REGISTER_COMPONENT(RuneOfSolPassive);

// Runes of one kind share a single passive, so two of a kind and one of another make two passives,
// the first holding two runes. The hero needs his id before this, since his runes are found by it.
// A kind whose template is missing is left out and the others still begin.
void HeroPassiveRuneModule::InitPassive() {
    myHero = Get<BaseHero>();
    std::map<RuneType, std::vector<RuneItem>> worn;
    for (const RuneItem* rune : BaseUser::Instance().Accessories.Runes.GetHeroRunes(myHero->id))
        if (const auto type = static_cast<RuneType>(rune->id); CheckRunePassive(type))
            worn[type].push_back(*rune);
    for (auto& [type, runes] : worn)
        if (BasePassiveRune* passive = InstantiatePassive(ToText(type)))
            passive->InitPassive(std::move(runes), myHero.Get());
}

BasePassiveRune* HeroPassiveRuneModule::InstantiatePassive(const std::string& type) {
    SceneObject* model = FindTemplate(TemplatePaths::RunePassive(type));
    if (!model) {
        Log::Error("[Rune Passive] Load null: " + type);
        return nullptr;
    }
    SceneObject& made = model->Instantiate(Object());
    made.name = type + " (" + Object().name + ")";
    return made.Get<BasePassiveRune>();
}

// Begin and TotalValue use the record without asking whether it is there, so the runes, the owner
// and the record must all be set first. Without a record the passive stays on the hero but
// subscribes to nothing.
void BasePassiveRune::InitPassive(std::vector<RuneItem> runeItems, BaseHero* owner) {
    runeData = std::move(runeItems);
    myHero = owner;
    LookUpRecord();
    if (record) Begin();
}

// Runes of one kind add up, each by its own star and level: two that are worth 0.1 and 0.15 give
// 0.25.
float BasePassiveRune::TotalValue() const {
    float total = 0;
    for (const RuneItem& rune : runeData) total += record->GetValueApply(rune.star, rune.level);
    return total;
}

// ---- Asura ----

void RuneOfAsuraPassive::Begin() {
    for (const RuneItem& rune : runeData) _totalCapDamageBonus += record->GetCapValueApply(rune.star);
    myHero->OnDealDamage += {this, &RuneOfAsuraPassive::HandleDealDamage};
    myHero->OnHeroRevive += {this, &RuneOfAsuraPassive::HandleHeroRevive};
}

void RuneOfAsuraPassive::HandleDealDamage(const Hit& hit) {
    // Only a blow that kills counts: it must have done damage, and its target must be dead by the
    // time the hero is told of it.
    if (hit.damage <= 0 || !hit.target || !hit.target->IsDead()) return;
    const float value = TotalValue();
    if (_totalDamageBonus + value <= _totalCapDamageBonus) Strengthen(value);
    _totalDamageBonus = std::min(_totalDamageBonus + value, _totalCapDamageBonus);
}

// ---- Jupiter ----

void RuneOfJupiterPassive::Describe(Type<RuneOfJupiterPassive>& t) {
    t.Base<BasePassiveRune>();
    t.Field("sfxs", &RuneOfJupiterPassive::sfxs);
    t.Field("lightningEffect", &RuneOfJupiterPassive::lightningEffect);
}

void RuneOfJupiterPassive::Begin() {
    myHero->OnHeroBeginAttack += {this, &RuneOfJupiterPassive::HandleOnAttack};
    myHero->OnHeroBeginAttackNormal += {this, &RuneOfJupiterPassive::HandleOnAttackNormal};
    myHero->OnDealDamage += {this, &RuneOfJupiterPassive::HandleDealDamage};
}

// Counts melee and ranged hits of a normal attack, and calls the lightning at the target once
// there are enough. The lightning itself strikes as AOE, so its own hits can never add to the
// count that called it.
void RuneOfJupiterPassive::HandleDealDamage(const Hit& hit) {
    const bool isAttack = hit.attackType == AttackType::MELEE || hit.attackType == AttackType::RANGED;
    if (hit.damage <= 0 || !isAttack || !_isNormalAttack || !hit.target) return;
    AddStack();
    if (!CheckCanTriggerPassive()) return;
    _stackAttack = 0;
    SpawnLightning(hit.target->EffectPoint());
}

void RuneOfJupiterPassive::SpawnLightning(Vec2 point) {
    SkillKit::Show(lightningEffect, point);
    SkillKit::OpenCircle({point, 1}, {this, &RuneOfJupiterPassive::Strike});
    SoundManager::Instance().PlaySound(sfxs.DrawSound(-1));
}

void RuneOfJupiterPassive::Strike(BaseUnit* unit) {
    // The better of his two kinds of damage is the base, so that it serves fighters and shooters
    // alike: a total of 0.5 with 40 in melee and 60 at range gives 30.
    const float damage = TotalValue() * std::max(myHero->maxDamage, myHero->maxRangedDamage);
    unit->EventGetAttacked({damage, DamageType::MAGIC, AttackType::AOE, myHero.Get(), unit});
    SkillKit::Stun(unit, record->timeStun);
}

// ---- Nyx ----

void RuneOfNyxPassive::Begin() {
    // Worked out from the health that he has at this moment, so his numbers must be loaded before
    // the passive begins. A total of 0.1 with 500 health gives 50.
    _totalDamage = TotalValue() * myHero->maxHealth;
    EventManager::HeroSkillUsed += {this, &RuneOfNyxPassive::HandleHeroUseSkillActive};
    myHero->OnDealDamage += {this, &RuneOfNyxPassive::HandleDealDamage};
}

void RuneOfNyxPassive::OnDestroy() {
    // This event belongs to no hero and outlives the passive, so it must forget the handler here,
    // or it would call an object that is gone.
    EventManager::HeroSkillUsed -= {this, &RuneOfNyxPassive::HandleHeroUseSkillActive};
}

void RuneOfNyxPassive::HandleDealDamage(const Hit& hit) {
    if (hit.damage <= 0 || !hit.target || _stack < record->stackTrigger) return;
    // Emptied before the burst is made, so that damage from the burst cannot find the stack still
    // full and release another.
    _stack = 0;
    auto* burst =
        BulletSpawner::Instance()->TakeBullet<BulletRuneOfNyx>(BulletIdConstants::BULLET_RUNE_OF_NYX);
    if (!burst) return;
    burst->Object().SetWorldPosition(hit.target->Position());
    burst->InitBulletRuneOfNyx(_totalDamage, myHero.Get());
}

// ---- Sol ----

static RuneSolAuraEffect* SolAuraOn(const BaseUnit* tower) {
    return dynamic_cast<RuneSolAuraEffect*>(tower->GetEffect(EffectIdConstants::SOL_BUFF_DAMAGE_AURA_EFFECT));
}

void RuneOfSolPassive::Describe(Type<RuneOfSolPassive>& t) {
    t.Base<BasePassiveRune>();
    t.Field("rangeDetectTower", &RuneOfSolPassive::rangeDetectTower);
    t.Field("particle", &RuneOfSolPassive::particle);
}

void RuneOfSolPassive::Begin() {
    _totalDamageBonus = TotalValue();
    rangeDetectTower->Object().SetActive(true);
    rangeDetectTower->SetRange(record->region);
    rangeDetectTower->UnitInRange += {this, &RuneOfSolPassive::HandleTowerInRange};
    rangeDetectTower->UnitOutRange += {this, &RuneOfSolPassive::HandleTowerOutRange};
    myHero->OnGetKilled += {this, &RuneOfSolPassive::OnHeroDie};
    myHero->OnHeroRevive += {this, &RuneOfSolPassive::OnHeroRevive};
}

// The strongest aura holds the tower, and on a tie the one that already lies there stays. Say 10
// lies there and 8 waits: a newcomer with 10 or less waits too. One with 12 removes the 10,
// whereupon the 8 may step in at once; the loop removes that as well, then 12 is laid and both
// others wait.
void RuneOfSolPassive::HandleTowerInRange(BaseUnit* tower) {
    if (const RuneSolAuraEffect* aura = SolAuraOn(tower); aura && aura->value >= _totalDamageBonus)
        return AddUnitToBlackList(tower);
    // When one gift goes, somebody who has waited gives his. They wait again only once this one lies there.
    std::vector<RuneOfSolPassive*> weaker;
    while (RuneSolAuraEffect* aura = SolAuraOn(tower)) {
        weaker.push_back(static_cast<RuneOfSolPassive*>(aura->myAura.Get()));
        aura->RemoveFromUnit();
    }
    Lay<RuneSolAuraEffect>(
        EffectIdConstants::SOL_BUFF_DAMAGE_AURA_EFFECT, tower,
        [&](RuneSolAuraEffect& aura) { aura.SetAuraData(_totalDamageBonus, myHero.Get(), tower, this); });
    for (RuneOfSolPassive* other : weaker) other->AddUnitToBlackList(tower);
}

// He stops waiting for this tower, and takes away the aura only if it is his own; another hero's
// stays. Removing his own lets somebody who waits step in.
void RuneOfSolPassive::HandleTowerOutRange(BaseUnit* tower) {
    RemoveUnitFromBlackList(tower);
    if (RuneSolAuraEffect* aura = SolAuraOn(tower); aura && aura->myAura == this) aura->RemoveFromUnit();
}

// Being on the list and listening to the tower go together: whoever is added here must leave
// through RemoveUnitFromBlackList, which undoes both.
void RuneOfSolPassive::AddUnitToBlackList(BaseUnit* tower) {
    _blackList.push_back(tower);
    tower->OnEffectRemoved += {this, &RuneOfSolPassive::HandleOnEffectRemoved};
}

void RuneOfSolPassive::RemoveUnitFromBlackList(BaseUnit* tower) {
    tower->OnEffectRemoved -= {this, &RuneOfSolPassive::HandleOnEffectRemoved};
    // Entries whose tower is gone are cleared out on the same occasion.
    std::erase_if(_blackList, [&](const LifeRef<BaseUnit>& known) { return !known || known == tower; });
}

void RuneOfSolPassive::HandleOnEffectRemoved(BaseUnit* tower, DynamicEffect* effect) {
    // Another who waited may have been told first, and have let this one have his turn already.
    if (effect->id != EffectIdConstants::SOL_BUFF_DAMAGE_AURA_EFFECT ||
        std::count(_blackList.begin(), _blackList.end(), tower) == 0)
        return;
    // He leaves the list before he tries again, because HandleTowerInRange puts him back on it if
    // a stronger or equal aura has come first.
    RemoveUnitFromBlackList(tower);
    if (tower->Object().IsActive()) HandleTowerInRange(tower);  // else it is being sold
}

// A circle that is switched off reports nobody as leaving.
void RuneOfSolPassive::OnHeroDie(const Hit&) {
    // Every tower in the circle is treated as if it had left, so that auras of other heroes can
    // take over while he is dead. This has to come before the circle is switched off.
    for (const LifeRef<BaseUnit>& tower : rangeDetectTower->listUnitDetect)
        if (tower) HandleTowerOutRange(tower.Get());
    rangeDetectTower->Object().SetActive(false);
    particle->Stop();
}

// No aura is laid here: that is left to HandleTowerInRange, when the circle reports a tower.
void RuneOfSolPassive::OnHeroRevive(BaseHero*) {
    rangeDetectTower->Object().SetActive(true);
    particle->Play();
}
