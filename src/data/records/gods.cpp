/*
 * Reads the settings of the trial of gods and answers questions about a god's skills from the
 * tables that SetData stored. Both answers go through Table, which turns an index out of range
 * into null, and through AtFirstLevel, which turns an empty column into 0.
 */
#include "data/records/gods.h"

#include "data/names/pool_ids.h"
#include "data/text/wording.h"

void TrialOfGodsConfig::Describe(Type<TrialOfGodsConfig>& t) {
    t.Field("time_countdown", &TrialOfGodsConfig::timeCountdown);
    t.Field("map_unlock", &TrialOfGodsConfig::mapUnlock);
    t.Field("time_wait", &TrialOfGodsConfig::timeWait);
    t.Field("max_attack", &TrialOfGodsConfig::maxAttack);
    t.Field("max_watch_ads", &TrialOfGodsConfig::maxWatchAds);
    t.Field("range_detect_increase_ratio", &TrialOfGodsConfig::rangeDetectIncreaseRatio);
    t.Field("hp_god_increase_ratio", &TrialOfGodsConfig::hpGodIncreasePercent);
}

bool GodSkillData::IsGod(int enemyId) {
    using namespace EnemyIdConstants;
    // Holds only while the ids of the gods form one unbroken run from ASURA_GOD to NYX_GOD.
    return enemyId >= ASURA_GOD && enemyId <= NYX_GOD;
}

const SkillAllLevelData* GodSkillData::Table(int index) const {
    return index >= 0 && index < std::ssize(skills) ? &skills[static_cast<size_t>(index)] : nullptr;
}

static float AtFirstLevel(const SkillAllLevelData::Values& values) { return values.empty() ? 0 : values[0]; }

float GodSkillData::GetCooldown(int skillId) const {
    const SkillAllLevelData* table = Table(skillId);
    return table ? AtFirstLevel(table->cooldown) : 0;
}

std::string GodSkillData::GetDetails(int skillIndex, std::string_view column) const {
    const SkillAllLevelData* table = Table(skillIndex);
    // The test of the field's type is what makes the cast below valid: only columns of per-level
    // values get through.
    for (const FieldInfo& field : TypeOf<SkillAllLevelData>().fields)
        if (table && field.name == column && field.value == &ValueOf<SkillAllLevelData::Values>())
            return Wording::Number(
                AtFirstLevel(*static_cast<const SkillAllLevelData::Values*>(field.At(table))));
    return "";
}
