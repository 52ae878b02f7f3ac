#include "data/records/gods.h"

#include <array>
#include <map>

#include "data/names/pool_ids.h"
#include "data/text/wording.h"

void TrialOfGodsConfig::Describe(Type<TrialOfGodsConfig>& t) {
    t.Field("time_countdown", &TrialOfGodsConfig::timeCountdown);
    t.Field("map_unlock", &TrialOfGodsConfig::mapUnlock);
    t.Field("time_wait", &TrialOfGodsConfig::timeWait);
    t.Field("max_attack", &TrialOfGodsConfig::maxAttack);
    t.Field("max_watch_ads", &TrialOfGodsConfig::maxWatchAds);
    t.Field("range_detect_increase_ratio", &TrialOfGodsConfig::rangeDetectIncreaseRatio);
    t.Field("hp_god_increase_ratio", &TrialOfGodsConfig::hpGodIncreaseRatio);
}

using GodColumns = std::array<std::vector<SkillAllLevelData::Values SkillAllLevelData::*>, 4>;

// By god and skill, in the order of the places in the text.
static const std::map<int, GodColumns>& ToldOfGods() {
    using S = SkillAllLevelData;
    using namespace EnemyIdConstants;
    static const std::map<int, GodColumns> told{
        {ASURA_GOD,
         {{{&S::value, &S::ratio},
           {&S::value, &S::ratio, &S::time},
           {&S::ratio, &S::ratio1, &S::time},
           {&S::ratio}}}},
        {JUPITER_GOD,
         {{{&S::maxValue, &S::value, &S::ratio},
           {&S::value, &S::ratio, &S::time},
           {&S::time, &S::ratio, &S::ratio1, &S::stack, &S::ratio2},
           {&S::ratio, &S::time}}}},
        {GLACIA_GOD,
         {{{&S::value, &S::ratio, &S::time, &S::time, &S::time1},
           {&S::time, &S::value, &S::ratio},
           {&S::ratio, &S::time},
           {&S::time}}}},
        {SOL_GOD,
         {{{&S::value1, &S::time, &S::value, &S::ratio, &S::ratio1, &S::time1},
           {&S::ratio, &S::ratio1},
           {&S::time, &S::value, &S::ratio, &S::time1},
           {&S::time}}}},
        {NYX_GOD,
         {{{&S::value, &S::value1},
           {&S::time, &S::value, &S::ratio},
           {&S::ratio, &S::stack, &S::time, &S::value},
           {&S::ratio, &S::time, &S::timeStack, &S::time1}}}},
    };
    return told;
}

bool GodSkillData::IsGod(int enemyId) { return ToldOfGods().contains(enemyId); }

const SkillAllLevelData* GodSkillData::Table(int index) const {
    return index >= 0 && index < std::ssize(skills) ? &skills[static_cast<size_t>(index)] : nullptr;
}

static float AtFirstLevel(const SkillAllLevelData::Values& values) { return values.empty() ? 0 : values[0]; }

float GodSkillData::GetCooldown(int skillId) const {
    const SkillAllLevelData* table = Table(skillId);
    return table ? AtFirstLevel(table->cooldown) : 0;
}

std::vector<std::string> GodSkillData::GetDetails(int skillIndex) const {
    std::vector<std::string> details;
    const SkillAllLevelData* table = Table(skillIndex);
    const auto index = static_cast<size_t>(skillIndex);
    if (!table || !IsGod(GodId) || index >= std::tuple_size_v<GodColumns>) return details;
    for (auto column : ToldOfGods().at(GodId)[index])
        details.push_back(Wording::Number(AtFirstLevel(table->*column)));
    return details;
}
