// Enemies in a play; each line is for the living one of that kind who came last:
//     enemy 27 at 5        he stands at that point of his lane, and casts nothing until he is told to
//     enemy 27 cast 2      that skill of his is ready, and comes in place of his next blow
//     enemy 10 dummy 900   he has that much health, stays where he is and strikes no more
//     enemy 34 health 30   a hit leaves him so many of a hundred
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/map/map_controller.h"
#include "engine/play/play.h"

static BaseEnemy* LastOfKind(int id) {
    BaseEnemy* last = nullptr;
    if (const EnemySpawner* pool = EnemySpawner::Instance())
        for (const Ref<BaseEnemy>& enemy : pool->enemiesOnField)
            if (enemy->id == id && !enemy->IsDead()) last = enemy.Get();
    if (last || !MapController::Instance()) return last;
    // A map's own boss is in no pool.
    BaseEnemy* seated = MapController::Instance()->Object().GetInChildren<BaseEnemy>();
    return seated && seated->id == id && !seated->IsDead() ? seated : nullptr;
}

PLAY_STEP(enemy) {
    int id = 0, number = 0;
    if (words.size() != 3 || !ParseNumber(words[0], id) || !ParseNumber(words[2], number))
        return "needs an enemy's id, at, cast, dummy or health, and a number";
    BaseEnemy* enemy = LastOfKind(id);
    if (!enemy) return "no such enemy is on the field";
    if (words[1] == "health") {
        const float damage = enemy->health - enemy->maxHealth * static_cast<float>(number) / 100;
        const DamageType type = number > 0 ? DamageType::DIRECT : DamageType::KO;
        enemy->EventGetAttacked(
            {damage + enemy->ShieldLeft(), type, AttackType::DAMAGE_OVER_TIME, nullptr, enemy});
        return "";
    }
    if (words[1] == "dummy") {
        enemy->maxHealth = enemy->health = static_cast<float>(number);
        enemy->maxMoveSpeed = enemy->moveSpeed = enemy->minDamage = enemy->maxDamage = 0;
        return "";
    }
    if (words[1] == "at") {
        if (!enemy->ownLane || number < 0 || number >= std::ssize(enemy->ownLane->points))
            return "his lane has no such point";
        enemy->PutBehindPoint(number, enemy->ownLane->points[static_cast<size_t>(number)]);
        enemy->EndHiding();
        for (const Ref<BaseSkillEnemy>& skill : enemy->skills) skill->SetReady(false);
        return "";
    }
    BaseSkillEnemy* skill = words[1] == "cast" ? enemy->GetSkill(number) : nullptr;
    if (!skill) return "he has no such skill";
    skill->SetReady();
    return "";
}
