// The enemies of every difficulty and mode, and the gods, with their skills.
#include "data/data_storage.h"
#include "data/names/constants.h"
#include "data/records/gods.h"
#include "data/records/units.h"

class EnemyDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        Skills skills;
        load.ReadRequired([&] {
            auto normal = load.Into<TableKind::EnemyNormal>();
            auto hard = load.Into<TableKind::EnemyHard>();
            auto challenge = load.Into<TableKind::EnemyChallenge>();
            Read(load, normal, "enemy/enemy", EnemyDataType::NORMAL, skills);
            Read(load, hard, "enemy/enemy_hard", EnemyDataType::NIGHTMARE, skills);
            Read(load, challenge, "enemy/enemy_challenge", EnemyDataType::CHALLENGE, skills);
            for (auto* other : {&hard, &challenge})
                if (other->Count() != normal.Count())
                    other->Fault("[ReadEnemy] Error enemy and enemy hard match count mismatch");

            // The tournament's enemies use their skills as in a challenge.
            auto tournament = load.Into<TableKind::EnemyTournament>();
            Read(load, tournament, "enemy/enemy_tournament", EnemyDataType::CHALLENGE, skills);
            auto gods = load.Into<TableKind::EnemyGod>();
            Read(load, gods, "enemy/enemy_god", EnemyDataType::TRIALOFGODS, skills);
        });
        auto godSkills = load.Into<TableKind::EnemyGodSkillData>();
        for (const auto& [id, tables] : skills)
            if (tables && GodSkillData::IsGod(id)) godSkills.Add(GodSkillData()).SetData(id, *tables);
    }

    // By the enemy's id: all its records share them.
    using Skills = std::map<int, std::shared_ptr<const std::vector<SkillAllLevelData>>>;

    static void Read(TableLoad& load, TableBuilder<BaseEnemyData>& enemies, std::string_view path,
                     EnemyDataType type, Skills& skills) {
        enemies.Rows(path).ForEachRecord([&](BaseEnemyData& enemy, int) {
            auto& own = skills[enemy.id];
            if (!own) own = std::make_shared<const std::vector<SkillAllLevelData>>(ReadSkills(load, enemy));
            enemy.enemyDataType = type;
            enemy.SetSkills(own);
        });
    }

    static std::vector<SkillAllLevelData> ReadSkills(TableLoad& load, const BaseEnemyData& enemy) {
        // Their tables are numbered without a gap: to look for each that there might be takes as long as to
        // read all that there are.
        std::vector<SkillAllLevelData> skills;
        for (int skill = 0; skill < Constants::MAX_NUMBER_ENEMY_SKILL; ++skill) {
            const std::string path =
                "enemy/enemy_skills/enemy" + std::to_string(enemy.id) + "_skill" + std::to_string(skill);
            if (skill >= enemy.numberSkill && !load.Exists(path)) break;
            skills.emplace_back().ParseData(load.Read(path));
        }
        return skills;
    }
};
DATA_LOADER(EnemyDataLoader, LoadOrder::Own);
