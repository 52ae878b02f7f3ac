// Who has done how much damage to the god in one fight: each hero by himself, the towers by their kind.
#pragma once
#include <string>
#include <vector>

struct Hit;

class DamageLog {
  public:
    void Add(const Hit& hit);
    float GetTotalDamage() const;
    // "hero_3_12_0_15230.5@archer_0_4_8120", with the towers that stand now; empty when nobody has hit him.
    std::string GetLogDamage() const;

    struct Source {
        bool isHero = false;
        int id = 0;  // of the hero, or the TowerType
        int level = 0, skin = 0;
        bool operator==(const Source&) const = default;
    };

  private:
    // In the order of their first hits. A float would lose the small hits of a long fight.
    std::vector<std::pair<Source, double>> damageBySource;
};
