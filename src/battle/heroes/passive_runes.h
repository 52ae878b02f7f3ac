// What the runes of the four gods do for the hero who wears them. All his runes of one kind make one passive,
// an object below him that stays for the whole battle, and their values add up.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/records/runes.h"
#include "player/rune_data.h"

class Particles;

class BasePassiveRune : public Component {
  public:
    static void Describe(Type<BasePassiveRune>& t) { t.Base<Component>(); }
    std::vector<RuneItem> runeData;  // of one kind, at least one
    Ref<BaseHero> myHero;

    void InitPassive(std::vector<RuneItem> runeItems, BaseHero* owner);

  protected:
    // Only when the tables know its kind.
    virtual void Begin() = 0;
    float TotalValue() const;
    const RuneItemData* record = nullptr;

  private:
    void LookUpRecord() { record = RuneRowOf(runeData.at(0).id); }
};

// Gives a hero who comes to a battle the passives of the runes that he wears then.
class HeroPassiveRuneModule final : public Component {
  public:
    static void Describe(Type<HeroPassiveRuneModule>& t) { t.Base<Component>(); }
    static bool CheckRunePassive(RuneType type) { return type >= RuneType::Asura && type <= RuneType::Nyx; }
    void OnStart() override { InitPassive(); }

  private:
    void InitPassive();
    BasePassiveRune* InstantiatePassive(const std::string& type);
    Ref<BaseHero> myHero;
};

// Each kill adds to his damage, up to a limit. His own fall takes none of it.
class RuneOfAsuraPassive final : public BasePassiveRune {
  public:
    static void Describe(Type<RuneOfAsuraPassive>& t) { t.Base<BasePassiveRune>(); }

  private:
    void Begin() override;
    void HandleDealDamage(const Hit& hit);
    void HandleHeroRevive(BaseHero*) { Strengthen(_totalDamageBonus); }
    void Strengthen(float damage) { myHero->AddDamage(damage, damage, damage, damage, false); }
    float _totalDamageBonus = 0, _totalCapDamageBonus = 0;
};

// Every so many plain attacks, lightning strikes and stuns around his victim.
class RuneOfJupiterPassive final : public BasePassiveRune {
  public:
    static void Describe(Type<RuneOfJupiterPassive>& t);
    HeroSound sfxs;
    int lightningEffect = 0;

  private:
    void Begin() override;
    void HandleOnAttack() { _isNormalAttack = false; }
    void HandleOnAttackNormal() { _isNormalAttack = true; }
    void HandleDealDamage(const Hit& hit);
    void AddStack() { _stackAttack += !CheckCanTriggerPassive(); }
    bool CheckCanTriggerPassive() const { return _stackAttack >= record->stackTrigger; }
    void SpawnLightning(Vec2 point);
    void Strike(BaseUnit* unit);
    int _stackAttack = 0;
    bool _isNormalAttack = false;  // no skill has taken the place of his last attack
};

// After so many of the player's casts his next hit bursts, the harder the more health he came with.
class RuneOfNyxPassive final : public BasePassiveRune {
  public:
    static void Describe(Type<RuneOfNyxPassive>& t) { t.Base<BasePassiveRune>(); }
    void OnDestroy() override;

  private:
    void Begin() override;
    void HandleHeroUseSkillActive(int heroId) { _stack += heroId == myHero->id; }
    void HandleDealDamage(const Hit& hit);
    int _stack = 0;
    float _totalDamage = 0;
};

// Towers near him strike harder while he lives. Of several heroes' gifts a tower has the greatest.
class RuneOfSolPassive final : public BasePassiveRune {
  public:
    static void Describe(Type<RuneOfSolPassive>& t);
    Ref<RangeCircle> rangeDetectTower;
    Ref<Particles> particle;

  private:
    void Begin() override;
    void HandleTowerInRange(BaseUnit* tower);
    void HandleTowerOutRange(BaseUnit* tower);
    void AddUnitToBlackList(BaseUnit* tower);
    void RemoveUnitFromBlackList(BaseUnit* tower);
    void HandleOnEffectRemoved(BaseUnit* tower, DynamicEffect* effect);
    void OnHeroDie(const Hit&);
    void OnHeroRevive(BaseHero*);
    float _totalDamageBonus = 0;
    std::vector<LifeRef<BaseUnit>> _blackList;  // near him, but with the gift of another
};
