// The numbers of the skills of towers and their troops, a table for each.
#include "battle/towers/tower_skill.h"
#include "data/data_storage.h"

class TowerSkillLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.ReadRequired([&] {
            for (TowerSkillTable& skill : TowerSkillTable::All())
                skill.ReadSkillData(load.Read("tower/skill_data/" + std::string(skill.name)));
        });
    }
};
DATA_LOADER(TowerSkillLoader, LoadOrder::Own);
