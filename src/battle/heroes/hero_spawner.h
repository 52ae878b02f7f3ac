// The pool of heroes: those who fight, and those who wait to be called.
#pragma once
#include <vector>

#include "engine/scene/object.h"

class BaseHero;

class HeroSpawner : public Component {
  public:
    static void Describe(Type<HeroSpawner>& t) { t.Base<Component>(); }
    static HeroSpawner* Instance() { return instance.Get(); }

    // Inactive; the caller places and activates him. None when there is no such hero.
    BaseHero* TakeHero(int id);
    BaseHero* HeroOnField(int id) const;
    std::vector<BaseHero*> LivingHeroes() const;
    const std::vector<Ref<BaseHero>>& HeroesOnField() const { return heroesOnField; }
    void ReturnHero(BaseHero* hero);
    // So that he is ready when the battle needs him.
    void PreloadHero(int heroId);

    void OnWake() override;

  private:
    BaseHero* InstantiateHero(int id);

    static inline Ref<HeroSpawner> instance;
    std::vector<Ref<BaseHero>> idleHeroes;
    std::vector<Ref<BaseHero>> heroesOnField;  // in the order in which they came
};
