#include "data/records/skills.h"

#include "data/formulas/stats_utils.h"
#include "data/lock_scene.h"
#include "data/names/columns.h"
#include "data/names/parameter_names.h"
#include "data/text/description_utils.h"
#include "data/text/wording.h"

// One list of names for the levels and for the whole table, so that GetSkillData can walk both side by side.
template <class T>
static void DescribeSkill(Type<T>& t) {
    using namespace NameConstants;
    t.Field(COOLDOWN, &T::cooldown);
    t.Field("cooldown1", &T::cooldown1);
    t.Field("cooldown2", &T::cooldown2);
    t.Field(VALUE, &T::value);
    t.Field(VALUE1, &T::value1);
    t.Field("value2", &T::value2);
    t.Field(MAX_VALUE, &T::maxValue);
    t.Field(VALUE_PER_TIME, &T::valuePerTime);
    t.Field(TIME_PER_TIME, &T::timePerTime);
    t.Field(RANGE, &T::range);
    t.Field(TIME, &T::time);
    t.Field(TIME1, &T::time1);
    t.Field(REGION, &T::region);
    t.Field(REGION1, &T::region1);
    t.Field(RATIO, &T::ratio);
    t.Field(RATIO1, &T::ratio1);
    t.Field("ratio2", &T::ratio2);
    t.Field(ACTIVE, &T::active).Lenient();
    t.Field(DAMAGE_TYPE, &T::damageType).Lenient();
    t.Field(STACK, &T::stack);
    t.Field(TIME_STACK, &T::timeStack);
    t.Field("content", &T::content).Lenient();
}
void SkillData::Describe(Type<SkillData>& t) { DescribeSkill(t); }
void SkillAllLevelData::Describe(Type<SkillAllLevelData>& t) { DescribeSkill(t); }

void SkillAllLevelData::ParseData(const CsvTable& rows) {
    for (const FieldInfo& field : TypeOf<SkillAllLevelData>().fields)
        if (field.value == &ValueOf<Values>())
            rows.ReadColumn(field.name, *static_cast<Values*>(field.At(this)), field.isLenient);
    for (size_t i = 0; i < rows.Count(); ++i)
        if (auto text = rows[i].Find("content"); text && !text->empty()) content.emplace_back(*text);
}

SkillData SkillAllLevelData::GetSkillData(int index) const {
    SkillData data;
    if (index < 0 || index >= LockScene::Instance().LimitMaxSkillHero) return data;
    const auto level = static_cast<size_t>(index);
    auto target = TypeOf<SkillData>().fields.begin();
    for (const FieldInfo& field : TypeOf<SkillAllLevelData>().fields) {
        void* value = target++->At(&data);
        if (field.value == &ValueOf<std::vector<std::string>>()) {
            if (level < content.size()) *static_cast<std::string*>(value) = content[level];
            continue;
        }
        const auto& values = *static_cast<const Values*>(field.At(this));
        if (level < values.size()) *static_cast<float*>(value) = values[level];
    }
    return data;
}

float SkillAllLevelData::GetValueFloat(int level, const Values& values) {
    return level >= 1 && level <= static_cast<int>(values.size()) ? values[static_cast<size_t>(level) - 1]
                                                                  : 0;
}

std::string SkillAllLevelData::Written(int level, const Values& values) {
    return DescriptionUtils::GetSkillValueDesc(level, values, false);
}

std::string SkillAllLevelData::GetDetailsFrom(int index, int level) const {
    const Values* kPlaces[] = {&value,  &ratio,    &time1,       &time,   nullptr,
                               &ratio1, &maxValue, &timePerTime, &value1, &stack};
    if (index == 4) return DescriptionUtils::GetSkillDPSDesc(level, time, valuePerTime, timePerTime);
    if (index == 10) return Wording::Number(GetValueFloat(level, time1) - GetValueFloat(level, time));
    if (index < 0 || index >= static_cast<int>(std::size(kPlaces))) return "";
    return Written(level, *kPlaces[index]);
}

void CooldownStats::ApplyStats(float reductionPercent) {
    for (size_t i = 0; i < cooldowns.size(); ++i)
        cooldowns[i] = StatsUtils::ClampSkillCooldownTime((1 - reductionPercent) * baseCooldowns[i]);
}
float CooldownStats::GetCooldownForHeroRoom(int level) const {
    if (cooldowns.empty()) return 0;
    return cooldowns[std::clamp<size_t>(static_cast<size_t>(std::max(level, 1)) - 1, 0,
                                        cooldowns.size() - 1)];
}

void UnitSkillData::ParseData(const CsvTable& rows) {
    mapParams.clear();
    for (std::string_view column : rows.Columns())
        rows.ReadColumn(column, mapParams.emplace_back(column, std::vector<float>()).second);
    levelCount = static_cast<int>(rows.Count());
    if (hasCooldown) cooldownStats = std::make_shared<CooldownStats>(Values(Column::COOLDOWN));
}

const std::vector<float>& UnitSkillData::Values(std::string_view name) const {
    static const std::vector<float> none;
    for (const auto& [column, values] : mapParams)
        if (column == name) return values;
    return none;
}

float UnitSkillData::GetParam(std::string_view name, int level, bool isPercent) const {
    const std::vector<float>& values = Values(name);
    if (level >= 0 && level < static_cast<int>(values.size())) {
        float value = values[static_cast<size_t>(level)];
        return isPercent ? value / 100 : value;
    }
    Log::Error("[Skill] Get param null or empty: " + std::string(name) + " level: " + std::to_string(level));
    return 0;
}

std::string UnitSkillData::GetDetails(int type, int level) const {
    std::vector<std::string_view> places = Words(description);
    if (type < 0 || type >= static_cast<int>(places.size())) return "";
    std::string_view shown = places[static_cast<size_t>(type)];
    if (shown.starts_with('=')) return std::string(shown.substr(1));
    if (shown == Column::COOLDOWN && cooldownStats)
        return DescriptionUtils::GetSkillValueDesc(level, cooldownStats->Cooldowns(), false);
    const size_t plus = shown.find('+');
    std::vector<float> values = Values(shown.substr(0, plus));
    if (plus != shown.npos)
        std::ranges::transform(values, Values(shown.substr(plus + 1)), values.begin(), std::plus());
    return DescriptionUtils::GetSkillValueDesc(level, values, false);
}

namespace {

// What the places of a skill's text show, from {0} on: the column's numbers for all levels, the sum of two
// columns, or after "=" a fixed text. The numbers are shown as the tables hold them, which is also how the
// player reads per cent.
struct HeroSkill {
    std::string_view name;
    bool hasCooldown;
    std::string_view description;
};
constexpr HeroSkill kHeroSkills[] = {
    {"LuciusSkillData0", true, "attack_damage bonus_attack_percent slow_percent hp_double_damage_percent"},
    {"LuciusSkillData1", false, "ratio damage bonus_attack_percent"},
    {"LuciusSkillData2", false,
     "attack_speed_percent =1 attack_per_attack_speed lifesteal_percent =1 hp_per_lifesteal"},
    {"LuciusSkillData3", false, "stack attack_increase resistance_increase"},
    {"DaenaSkillData0", true, "damage bonus_attack_percent slow_time"},
    {"DaenaSkillData1", false, "stack attack_percent"},
    {"DaenaSkillData2", false, "slow_time slow_percent reduce_armor_percent reduce_time"},
    {"DaenaSkillData3", false, "stack increase_attack_speed_percent"},
    {"LydiaSkillData0", true, "damage_magic bonus_attack_percent resistance_ignore_percent"},
    {"LydiaSkillData1", false, "enhance_percent damage_magic bonus_resistance_percent slow_percent"},
    {"LydiaSkillData2", true, "damage resistance_percent time attack_speed_percent"},
    {"LydiaSkillData3", false, "stack duration time"},
    {"GaleSkillData0", true, "damage health_percent stun_time"},
    {"GaleSkillData1", false, "trigger_rate convert_per hp_convert hp_per"},
    {"GaleSkillData2", false, "health_bonus damage_bonus attack_speed_percent respawn_time"},
    {"GaleSkillData3", false, "stack health_percent slow_percent time_expire"},
    {"AldrychSkillData0", true, "damage max_atk_percent damage_second_per"},
    {"AldrychSkillData1", true, "damage hp_per time atk_per"},
    {"AldrychSkillData2", false, "summon_per convert_per"},
    {"AldrychSkillData3", false, "soul_time skill_active_time"},
    {"GraldurSkillData0", true, "damage armor_percent stun_time damage_bonus"},
    {"GraldurSkillData1", true, "cooldown duration shield_point armor_percent"},
    {"GraldurSkillData2", false, "health_trigger reduce_time health_bonus"},
    {"GraldurSkillData3", false, "stack damage health_percent stun_chance"},
    {"ElduinSkillData0", true, "damage max_atk_percent"},
    {"ElduinSkillData1", false, "increase_attack_speed_percent time_expire"},
    {"ElduinSkillData2", false, "ratio damage armor_percent"},
    {"ElduinSkillData3", false, "increase_crit_rate"},
    {"ZanniaSkillData0", true, "damage max_atk_percent burn_time hp_percent"},
    {"ZanniaSkillData1", false, "reduce_resistance_percent duration"},
    {"ZanniaSkillData2", false,
     "aspd_bonus aspd_convert_percent value_convert0 attack_increase damage_bonus value_convert1 duration"},
    {"ZanniaSkillData3", true, "damage percent_convert_resist duration reduce_time"},
    {"AzarishSkillData0", true, "damage resistance_percent interval duration burn_time hp_percent"},
    {"AzarishSkillData1", false, "damage_bonus hp_percent hp_regen_each_hit_enemy"},
    {"AzarishSkillData2", true, "ratio bonus_percent hp_convert duration burn_time"},
    {"AzarishSkillData3", false, "stack limit_number damage percent_convert_resist"},
    {"VirenSkillData0", true, "damage hp_percent hp_enemy_ko hp_boss_ko convert_per"},
    {"VirenSkillData1", true, "duration crit_rate damage damage_bonus hp_convert reduce_time"},
    {"VirenSkillData2", false, "damage_bonus atk_per hp_per"},
    {"VirenSkillData3", false, "trigger_rate damage health_percent slow_percent slow_time"},
    {"MelaenaSkillData0", true,
     "damage_magic health_percent stun_time duration stack damage_physic max_hp_percent"},
    {"MelaenaSkillData1", true, "duration reduce_take_damage_percent"},
    {"MelaenaSkillData2", true, "damage_magic percent_convert_armor slow_percent slow_time"},
    {"MelaenaSkillData3", false, "stack health_regen armor_percent"},
    {"ArrelySkillData0", true, "duration hp_percent time_increase maximum+time_increase reduce_time"},
    {"ArrelySkillData1", true, "duration attack_percent aspd_bonus"},
    {"ArrelySkillData2", true, "damage attack_percent reduce_moveSpeed_percent slow_time"},
    {"ArrelySkillData3", false, "duration attack_percent time"},
    {"ZivadoSkillData0", true, "time_expire bonus_attack_percent slow_percent range"},
    {"ZivadoSkillData1", false,
     "count attack_damage damage_bonus hp_per_lifesteal time_expire reduce_atk_percent reduce_time"},
    {"ZivadoSkillData2", true, "attack_percent increase_crit_rate time_expire"},
    {"ZivadoSkillData3", true, "health_bonus health_regen quantity hp_percent time_expire"},
    {"ReinhardSkillData0", true, "damage armor_percent count hp_percent stack"},
    {"ReinhardSkillData1", false,
     "ratio_rider armor_increase maximum_armor ratio_landing resistance_increase maximum_resistance"},
    {"ReinhardSkillData2", false,
     "cooldown_rider damage_magic percent_convert_armor mark_time hp_percent_rider cooldown_landing "
     "burn_time hp_percent_landing duration ratio"},
    {"ReinhardSkillData3", false,
     "damage_rider hp_percent_rider stun_time increase_crit_rate effect_duration damage_landing "
     "hp_percent_landing mark_time duration cooldown_rider cooldown_landing"},
};

}  // namespace

UnitSkillData GetSkillHero(int heroId, int index) {
    if (heroId < 0 || heroId > 15)
        Log::Error("do not implement for this hero type: " + std::to_string(heroId));
    // The warrior that a god sends, hero 1, has no text of his own.
    if (heroId < 0 || heroId == 1 || heroId > 14 || index < 0 || index > 3) return UnitSkillData();
    const HeroSkill& skill = kHeroSkills[(heroId == 0 ? 0 : heroId - 1) * 4 + index];
    return UnitSkillData(skill.description, skill.hasCooldown);
}
