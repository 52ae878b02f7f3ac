// A god in a play:
//     god 1002 calm      he casts nothing until he is told to ("enemy 1002 cast 1")
//     god 1002 bar       a hero empties his bar
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "engine/play/play.h"

PLAY_STEP(god) {
    int id = 0;
    if (words.size() != 2 || !ParseNumber(words[0], id)) return "needs a god's id, and calm or bar";
    if (!HeroSpawner::Instance()) return "there is no battle";
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    for (const Ref<BaseEnemy>& god : EnemySpawner::Instance()->enemiesOnField) {
        if (god->id != id) continue;
        if (words[1] == "calm")
            for (const Ref<BaseSkillEnemy>& skill : god->skills) skill->SetReady(false);
        else if (words[1] == "bar" && !heroes.empty())
            god->EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::OTHER, heroes[0], god.Get()});
        else
            return "that cannot be done to him";
        return "";
    }
    return "he is not on the field";
}
