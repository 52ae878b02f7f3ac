/*
 * Holds the fixed list of tower skills, fills each from its table, and carries their cooldowns and
 * the links to the units that use them. A row names the skill; ReadSkillData then supplies prices
 * and cooldowns, with the row's own figures where the table has none. A BaseSkill is one entry
 * shared by whoever finds it, while a Skills object points to such an entry and keeps its own
 * readiness. TowerSkill and SoldierSkill hold pointers to both, so Init or SetData must come
 * before they are used.
 */
#include "battle/towers/skill_base.h"

#include <cmath>

#include "battle/towers/shooting_tower.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "data/text/wording.h"
#include "engine/draw/draw.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

// The skills, what casts them on a troop, and the columns that their texts show from {0} on.
struct SkillRow {
    // The rows below are filled by position, so a new field belongs at the end, with a default. A
    // row that gives two strings is a PASSIVE skill without a trigger.
    std::string_view name;  // of its table in tower/skill_data
    std::string_view description;
    BaseSkill::SKILL_TYPE type = BaseSkill::PASSIVE;
    std::string_view trigger = {};
    float cooldown = 0;  // at each level, and the price: for tables that do not say them
    std::array<int, BaseSkill::MaxLevel> price{};
};

namespace {
constexpr auto kCast = BaseSkill::ACTIVE_NO_TARGET;
constexpr auto kAimed = BaseSkill::ACTIVE_TARGET;
constexpr SkillRow kSkills[] = {
    {"silvan_hunter_skill_data0", "attack_speed_bonus duration poison_rate effect_duration cooldown"},
    {"silvan_hunter_skill_data1", "cooldown effect_duration broken_resistance max_of_trap"},
    {"royal_sentinel_skill_data0", "bonus_attack_index bonus_damage_by_armor"},
    {"royal_sentinel_skill_data1", "bonus_damage_per_head effect_duration max_stack"},
    {"blackwood_warden_skill0_data", "damage convert_per time_rooting cooldown"},
    {"blackwood_warden_skill1_data", "damage convert_per time_bleed hp_bleed reduce_atk_percent cooldown"},

    {"mountain_fighter_skill0_data", "healing_health armor_percent", BaseSkill::PASSIVE, Anim::SKILL1_NAME},
    {"mountain_fighter_skill1_data", "reduced_damage effect_lifetime pure_damage_bonus hp_per cooldown",
     kCast, Anim::SKILL2_NAME},
    {"silver_knight_skill0_data", "effect_lifetime damage_bonus_by_magic_resistance"},
    {"silver_knight_skill1_data", "health_condition aspd_bonus lifesteal_bonus health_condition"},
    {"silvan_warrior_skill0_data", "trigger_rate damage percent_convert_resist", kAimed, Anim::SKILL1_NAME},
    {"silvan_warrior_skill1_data", "trigger_rate damage percent_convert_armor", kAimed, Anim::SKILL2_NAME},

    {"arcane_druid_tower_skill0_data", "damage slow_percent slow_time hp_regen_each_hit_enemy cooldown"},
    {"arcane_druid_tower_skill1_data", "shield_percent bonus_attack_percent effect_duration cooldown"},
    {"mystic_skill0_data", "active_rate damage_base_on_attack"},
    {"mystic_skill1_data", "aspd_bonus effect_duration stack auto_debuff_time"},
    {"dark_bishop_tower_skill0_data", "rate time damage_percent"},
    {"dark_bishop_tower_skill1_data", "damage resistance_percent silent_time cooldown"},

    {"abyssal_guardian_skill0_data",
     "effect_duration slow_percent hp_burn aspd_bonus auto_debuff_time cooldown"},
    {"abyssal_guardian_skill1_data", "damage percent_convert_armor stun_time cooldown"},
    {"celestial_guardian_skill0_data", "damage_bonus aspd_bonus"},
    {"celestial_guardian_skill1_data", "damage percent_convert_resist cooldown"},
    {"terrestrial_guardian_skill0_data", "duration reduce_atk_percent cooldown"},
    {"terrestrial_guardian_skill1_data", "limit_number duration damage percent_convert_armor cooldown"},

    {"fire_dragon_skill0_data",
     "damage atk_percent_convert duration_effect hp_per_convert_damage duration cooldown", kAimed,
     Anim::SKILL1_NAME},
    {"fire_dragon_skill1_data", "blows damage atk_percent_convert cooldown", kAimed, Anim::SKILL2_NAME},
    {"fire_dragon_skill_passive_data", "time_burn"},
    {"earth_dragon_skill0_data",
     "duration_effect ratio_reduce ratio_reduce damage res_percent_convert cooldown",
     kAimed,
     Anim::SKILL1_NAME,
     16,
     {50, 60, 70}},
    {"earth_dragon_skill1_data",
     "hp_buff armor_bonus duration stack max_shield_percent",
     BaseSkill::PASSIVE,
     "",
     0,
     {50, 60, 70}},
    {"earth_dragon_skill_passive_data", "time_poison"},
    {"ice_dragon_skill0_data", "damage percent_convert_armor ratio_slow time_slow blows cooldown", kAimed,
     Anim::SKILL1_NAME},
    {"ice_dragon_skill1_data", "stack time_freeze damage ratio_atk_convert blows", kCast, "", 12},
    {"ice_dragon_skill_passive_data", "chance time_freeze"},
};
}  // namespace

// One BaseSkill for each row, made on first use and kept for the rest of the program. The array
// never grows, so the pointers that Find hands out stay good.
struct SkillList {
    std::array<BaseSkill, std::size(kSkills)> all;
    SkillList() {
        for (size_t i = 0; i < all.size(); ++i) {
            all[i].row = &kSkills[i];
            all[i].name = kSkills[i].name;
            all[i].trigger = kSkills[i].trigger;
            all[i].myType = kSkills[i].type;
        }
    }
    static SkillList& Instance() {
        static SkillList list;
        return list;
    }
};

std::span<BaseSkill> BaseSkill::All() { return SkillList::Instance().all; }

BaseSkill* BaseSkill::Find(std::string_view name) {
    for (BaseSkill& skill : All())
        if (skill.name == name) return &skill;
    Log::Error("[Skill] there is no tower skill \"" + std::string(name) + "\"");
    return nullptr;
}

void BaseSkill::LoadAll() {
    for (BaseSkill& skill : All()) skill.SetPriceFromCached();
}

void BaseSkill::ReadSkillData(const CsvTable& table) {
    skillData.ParseData(table);
    cooldown = skillData.Values(Column::COOLDOWN);
    // If the table has no cooldown values, every level gets the row's figure: 12 for
    // ice_dragon_skill1_data, 0 for rows that state none.
    if (cooldown.empty()) cooldown.assign(MaxLevel, row->cooldown);
    price.clear();
    for (float value : skillData.Values(Column::PRICE)) price.push_back(static_cast<int>(value));
    if (price.empty()) price.assign(row->price.begin(), row->price.end());
    // Every level has a value, so that nobody reads beyond the end in a battle.
    if (price.size() < MaxLevel || cooldown.size() < MaxLevel) {
        table.Fault(0, "", "needs a row for each of " + std::to_string(MaxLevel) + " levels");
        // Neither list can be empty here, since the defaults went in above, so back() is valid.
        // Cooldowns of 12 and 10 go on with 10 for the levels that are missing.
        price.resize(MaxLevel, price.back());
        cooldown.resize(MaxLevel, cooldown.back());
    }
    priceCached = price;
}

const Sprite* BaseSkill::Icon() const { return Sprite::Find("TowerSkills/" + std::string(name)); }

void BaseSkill::ReducePrice(float reduction) {
    // Starts from the full price each time, so a second reduction replaces the first and does not
    // add to it.
    price = priceCached;
    // The part taken off is cut to a whole number: 70 with a reduction of 0.15 loses 10, not 10.5,
    // and costs 60.
    for (int& value : price) value -= static_cast<int>(reduction * static_cast<float>(value));
}

int BaseSkill::GetPrice(int level) const {
    return level >= 0 && level < static_cast<int>(price.size()) ? price[static_cast<size_t>(level)] : 0;
}

const SkillDetailsData& BaseSkill::GetDetails(int level) {
    // The place of a column in the description is its number in the text. The row
    // earth_dragon_skill0_data names ratio_reduce twice and so fills {1} and {2} with it.
    const std::vector<std::string_view> columns = Words(row->description);
    for (size_t i = 0; i < columns.size(); ++i) {
        // The cooldown comes from the prepared list and not from the table, which may lack it. The
        // level is clamped for this, so -1 reads the first entry.
        if (columns[i] == Column::COOLDOWN)
            info.param[i] = cooldown[static_cast<size_t>(std::clamp(level, 0, MaxLevel - 1))];
        else
            info.param[i] = Value(columns[i], level);
    }
    // This is a reference to one object per skill, and the next call writes over it.
    return info;
}

const SkillUnlockDetailsData& BaseSkill::GetUnlockDetails() {
    const std::vector<std::string_view> columns = Words(row->description);
    for (size_t i = 0; i < columns.size(); ++i)
        unlockInfo.param[i] =
            GetUnlockDetails(columns[i] == Column::COOLDOWN ? cooldown : skillData.Values(columns[i]), false);
    return unlockInfo;
}

// Gives one text for all levels: 10, 20 and 30 are joined with slashes, while 5, 5 and 5 become a
// single 5. The written texts are compared, not the values, so numbers that look the same once
// written count as alike.
std::string BaseSkill::GetUnlockDetails(std::span<const float> values, bool isPercent) {
    std::vector<std::string> texts;
    for (float value : values) {
        if (isPercent) {
            texts.push_back(std::to_string(static_cast<int>(std::nearbyint(value * 100))));
        } else {
            texts.push_back(Wording::Number(value));
        }
    }
    bool areAlike =
        std::all_of(texts.begin(), texts.end(), [&](auto& text) { return text == texts.front(); });
    return texts.empty() ? "" : areAlike ? texts.front() : Join(texts, "/");
}

void Skills::StartCooldown(Component* caller, float time) {
    isReady = false;
    TimerService::Instance().Invoke(caller, Action(this, &Skills::ReadyForSkill), time);
}

void Skills::ReadyForSkill() {
    // Set before the listeners run: one that starts the cooldown again at once turns it back to
    // false, and that must be the last word.
    isReady = true;
    onReady();
}

void Skills::RegisterListenReadySkillEvent(Action callback) {
    if (!callback) return;
    onReady += std::move(callback);
    // Whoever registers while the skill is already ready would otherwise wait for the next
    // cooldown to hear of it. The call goes to the whole list, so earlier listeners hear it again.
    if (isReady) onReady();
}

bool Value<Skills>::Read(Skills& value, std::string_view text) const {
    // An unknown name leaves skill null and makes the read fail, and Find has logged it by then.
    value.skill = BaseSkill::Find(Trim(text));
    return value.skill != nullptr;
}
std::string Value<Skills>::Write(const Skills& value) const {
    return value.skill ? std::string(value.skill->name) : "";
}

void TowerSkill::Describe(Type<TowerSkill>& t) {
    t.Base<BoughtSkill>();
    t.Field("audioSkill", &TowerSkill::audioSkill);
}

void TowerSkill::Init(ShootingTower* tower, const BaseTowerData* towerData, ::Skills* given,
                      BaseSkill* data) {
    baseTower = tower;
    baseTowerData = towerData;
    skills = given;
    skillData = data;
}

// A tower that is switched off is not named as the attacker, so callers must be ready for null.
BaseUnit* TowerSkill::GetAttacker() const { return baseTower->Object().IsActive() ? &*baseTower : nullptr; }

void TowerSkill::PlaySkillSound() const { SoundManager::Instance().PlayRandomSound(audioSkill); }

void TowerSkill::ShootArrow(int bulletId, float damage, float flyTime, Callback<BaseUnit*> onFinish) const {
    LaunchBullet(bulletId, {.damage = damage,
                            .shooter = &*baseTower,
                            .from = baseTower->ShootPoint(),
                            .target = baseTower->target.Get(),
                            .time = flyTime,
                            .stay = 2.0f,
                            .onFinish = std::move(onFinish)});
}

void SoldierSkill::SetData(BaseUnit* unit, ::Skills* given, BaseSkill* data) {
    myUnit = unit;
    skills = given;
    skillData = data;
    Init();
}

// Unlike SetData this does not call Init; it renews the links and then listens for events if the
// condition holds.
void SoldierSkill::UpgradeSkill(BaseUnit* unit, ::Skills* given, BaseSkill* data) {
    myUnit = unit;
    skills = given;
    skillData = data;
    if (IsMatchRegisterEventCondition()) RegisterEvent();
}

void SoldierSkill::RegisterEvent() {
    // Taken off first, so that registering again after an upgrade leaves one subscription and
    // HandleOnOwnerDeath runs once per death.
    myUnit->OnGetKilled -= {this, &SoldierSkill::HandleOnOwnerDeath};
    myUnit->OnGetKilled += {this, &SoldierSkill::HandleOnOwnerDeath};
}

void SoldierSkill::IgnoreEvent() {
    // Can come before a unit was given, hence the test; the timers are cancelled in either case.
    if (myUnit) myUnit->OnGetKilled -= {this, &SoldierSkill::HandleOnOwnerDeath};
    TimerService::Instance().CancelInvoke(this);
}
