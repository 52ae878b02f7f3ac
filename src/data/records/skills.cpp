/*
 * Reads skill tables column by column and answers for one level at a time. An enemy's table fills
 * the lists of SkillAllLevelData through its described fields, from which GetSkillData cuts one
 * SkillData; other skills keep their columns by name in UnitSkillData. Levels are counted in two
 * ways: GetSkillData and GetParam start at 0, while GetValueFloat, GetCooldownForHeroRoom and the
 * texts start at 1. Cooldowns are held apart in CooldownStats, because they change after parsing.
 */
#include "data/records/skills.h"

#include "data/build_settings.h"
#include "data/formulas/stats_utils.h"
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
    // The address of ValueOf<Values>() tells the field's type, which makes the cast from void*
    // valid; content is a list of strings and is read below.
    for (const FieldInfo& field : TypeOf<SkillAllLevelData>().fields)
        if (field.value == &ValueOf<Values>())
            rows.ReadColumn(field.name, *static_cast<Values*>(field.At(this)), field.isLenient);
    // An empty cell adds no entry, so the texts after it move up a place.
    for (size_t i = 0; i < rows.Count(); ++i)
        if (auto text = rows[i].Find("content"); text && !text->empty()) content.emplace_back(*text);
}

SkillData SkillAllLevelData::GetSkillData(int index) const {
    SkillData data;
    if (index < 0 || index >= BuildSettings::Instance().LimitMaxSkillHero) return data;
    const auto level = static_cast<size_t>(index);
    auto target = TypeOf<SkillData>().fields.begin();
    for (const FieldInfo& field : TypeOf<SkillAllLevelData>().fields) {
        // Steps on once for each field, text or number, so that both lists stay side by side.
        void* value = target++->At(&data);
        if (field.value == &ValueOf<std::vector<std::string>>()) {
            if (level < content.size()) *static_cast<std::string*>(value) = content[level];
            continue;
        }
        const auto& values = *static_cast<const Values*>(field.At(this));
        // A list too short for this level leaves the default 0.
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
    // Must come before the lookup, since place 4 holds a null pointer.
    if (index == 4) return DescriptionUtils::GetSkillDPSDesc(level, time, valuePerTime, timePerTime);
    // Place 10 is a difference: time1 of 8 and time of 5 give 3.
    if (index == 10) return Wording::Number(GetValueFloat(level, time1) - GetValueFloat(level, time));
    if (index < 0 || index >= static_cast<int>(std::size(kPlaces))) return "";
    return Written(level, *kPlaces[index]);
}

// Starts from the table's values each time, so reductions do not pile up: 0.3 applied twice leaves
// 14 of 20 seconds, not 9.8.
void CooldownStats::ApplyStats(float reductionPercent) {
    for (size_t i = 0; i < cooldowns.size(); ++i)
        cooldowns[i] = StatsUtils::CalculateReduceSkillCooldown(baseCooldowns[i], reductionPercent);
}
float CooldownStats::GetCooldownForHeroRoom(int level) const {
    if (cooldowns.empty()) return 0;
    // Levels below 1 take the first entry and levels beyond the table the last; the check above
    // keeps size() - 1 from wrapping round.
    return cooldowns[std::clamp<size_t>(static_cast<size_t>(std::max(level, 1)) - 1, 0,
                                        cooldowns.size() - 1)];
}

void UnitSkillData::ParseData(const CsvTable& rows) {
    mapParams.clear();
    // The reference from emplace_back is used at once, because adding the next column may move the
    // vector's elements.
    for (std::string_view column : rows.Columns())
        rows.ReadColumn(column, mapParams.emplace_back(column, std::vector<float>()).second);
    levelCount = static_cast<int>(rows.Count());
    // Copies of this object share one CooldownStats through the pointer, so a reduction applied to
    // one shows in the others.
    if (IsExistParam(Column::COOLDOWN))
        cooldownStats = std::make_shared<CooldownStats>(Values(Column::COOLDOWN));
}

// The reference points into mapParams and holds until the next ParseData.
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

std::string UnitSkillData::GetDetails(std::string_view column, int level) const {
    // Shows the cooldowns with the player's reduction, not those of the table.
    if (column == Column::COOLDOWN && cooldownStats)
        return DescriptionUtils::GetSkillValueDesc(level, cooldownStats->Cooldowns(), false);
    const size_t plus = column.find('+');
    std::vector<float> values = Values(column.substr(0, plus));
    if (values.empty()) return "";
    // Adds level by level and stops at the shorter list: 10, 20, 30 plus 1, 2 gives 11, 22, 30.
    if (plus != column.npos)
        std::ranges::transform(values, Values(column.substr(plus + 1)), values.begin(), std::plus());
    return DescriptionUtils::GetSkillValueDesc(level, values, false);
}
