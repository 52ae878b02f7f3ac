// Enemies in a real battle, against soldiers who cannot fall.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/heroes/hero_field.h"

class EnemyField : public HeroField {
  public:
    EnemyField();
    // A soldier who stands so far from `spot` and does nothing; there are eight. He has no defence.
    BaseUnit& Friend(Vec2 offset);
    // The one soldier who fights. He holds the road at `spot` and hardly hurts.
    BaseUnit& Blocker() { return *blocker; }
    // At `spot`, with health for any test and without critical hits. It casts nothing unless it is told to.
    BaseEnemy& Meet(int id);
    // Makes the skill ready, and waits until its enemy begins to cast it.
    void BeginCast(BaseSkillEnemy& skill);
    // From now on the hits on that one, but no healing, are among the `blows`.
    void Watch(BaseUnit& unit);

    bool wasReadyAtOnce[8] = {};  // the skills of whom it has met last

  private:
    std::vector<BaseUnit*> reserve;
    BaseUnit* blocker = nullptr;
};

// An enemy that has met its blocker, or shoots at him, and one of its skills.
struct EnemyCase {
    EnemyField& field;
    BaseEnemy& enemy;
    BaseUnit& blocker;
    BaseSkillEnemy& skill;
    const SkillData& data;
    // One cast, from its beginning, at which the `blows` are forgotten, to its end.
    void Cast() const;
    std::vector<Battlefield::Blow> HitsOn(const BaseUnit& unit, AttackType type) const {
        return field.BlowsOn(unit, type);
    }
    // That one has taken exactly one hit of this kind, and it was so hard.
    void ExpectHit(const BaseUnit& unit, float damage, DamageType type, AttackType attack) const;
};

struct EnemySkillCase {
    int enemy;
    int skill;
    std::function<void(const EnemyCase&)> check;
    bool isReadyAtOnce = false;  // asked of skills that are cast
};
// Checks each case in a battle of its own.
void CheckEnemySkills(const std::vector<EnemySkillCase>& cases);

// Kills, stuns and freezes the enemy early, midway and late in what `begin` starts, which answers how long it
// takes. One that lives has to go on afterwards. Once it is dead no tower may stay locked, nobody hidden or
// held, no shot or zone lie about, and nothing keep the battle from ending.
void CheckDisturbed(int id, const std::function<float(EnemyField&, BaseEnemy&)>& begin);
// The same for each skill that it casts.
void CheckDisturbedEnemy(int id, void (*prepare)(EnemyField&, BaseEnemy&) = nullptr);
