/*
 * Keeps the fixed list of tower and troop skills, fills it from the tables, and runs the parts
 * that all skills share: prices, texts, cooldowns and listening. SkillList makes one
 * TowerSkillTable for each row of kSkills, and ReadSkillData must fill it before its prices,
 * cooldowns or texts are used. A SkillState points to its shared entry and adds the level and
 * readiness of a single owner. TowerSkill and SoldierSkill work on both, once Init or BelongTo has
 * handed them over.
 */
#include "battle/towers/tower_skill.h"

#include <cmath>

#include "battle/towers/shooting_tower.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/draw/draw.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

// The skills, and what casts them on a troop.
struct SkillRow {
    std::string_view name;  // of its table in tower/skill_data
    TowerSkillTable::SKILL_TYPE type = TowerSkillTable::PASSIVE;
    std::string_view trigger = {};
    float cooldown = 0;  // at each level, and the price: for tables that do not say them
    std::array<int, TowerSkillTable::MaxLevel> price{};
};

namespace {
constexpr auto kCast = TowerSkillTable::ACTIVE_NO_TARGET;
constexpr auto kAimed = TowerSkillTable::ACTIVE_TARGET;
// Find knows only the skills that have a row here. A row that stops early takes the defaults:
// passive, no trigger, and zero for cooldown and prices.
constexpr SkillRow kSkills[] = {
    {"silvan_hunter_skill_data0"},
    {"silvan_hunter_skill_data1"},
    {"royal_sentinel_skill_data0"},
    {"royal_sentinel_skill_data1"},
    {"blackwood_warden_skill0_data"},
    {"blackwood_warden_skill1_data"},

    {"mountain_fighter_skill0_data", TowerSkillTable::PASSIVE, Anim::SKILL1_NAME},
    {"mountain_fighter_skill1_data", kCast, Anim::SKILL2_NAME},
    {"silver_knight_skill0_data"},
    {"silver_knight_skill1_data"},
    {"silvan_warrior_skill0_data", kAimed, Anim::SKILL1_NAME},
    {"silvan_warrior_skill1_data", kAimed, Anim::SKILL2_NAME},

    {"arcane_druid_tower_skill0_data"},
    {"arcane_druid_tower_skill1_data"},
    {"mystic_skill0_data"},
    {"mystic_skill1_data"},
    {"dark_bishop_tower_skill0_data"},
    {"dark_bishop_tower_skill1_data"},

    {"abyssal_guardian_skill0_data"},
    {"abyssal_guardian_skill1_data"},
    {"celestial_guardian_skill0_data"},
    {"celestial_guardian_skill1_data"},
    {"terrestrial_guardian_skill0_data"},
    {"terrestrial_guardian_skill1_data"},

    {"fire_dragon_skill0_data", kAimed, Anim::SKILL1_NAME},
    {"fire_dragon_skill1_data", kAimed, Anim::SKILL2_NAME},
    {"fire_dragon_skill_passive_data"},
    {"earth_dragon_skill0_data", kAimed, Anim::SKILL1_NAME, 16, {50, 60, 70}},
    {"earth_dragon_skill1_data", TowerSkillTable::PASSIVE, "", 0, {50, 60, 70}},
    {"earth_dragon_skill_passive_data"},
    {"ice_dragon_skill0_data", kAimed, Anim::SKILL1_NAME},
    {"ice_dragon_skill1_data", kCast, "", 12},
    {"ice_dragon_skill_passive_data"},
};
}  // namespace

// The array never grows or moves, so the pointers that Find hands out stay valid while the program
// runs.
struct SkillList {
    std::array<TowerSkillTable, std::size(kSkills)> all;
    SkillList() {
        for (size_t i = 0; i < all.size(); ++i) {
            all[i].row = &kSkills[i];
            all[i].name = kSkills[i].name;
            all[i].trigger = kSkills[i].trigger;
            all[i].myType = kSkills[i].type;
        }
    }
    // Built at the first call, so it does not matter which static object asks for a skill first.
    static SkillList& Instance() {
        static SkillList list;
        return list;
    }
};

std::span<TowerSkillTable> TowerSkillTable::All() { return SkillList::Instance().all; }

TowerSkillTable* TowerSkillTable::Find(std::string_view name) {
    for (TowerSkillTable& skill : All())
        if (skill.name == name) return &skill;
    Log::Error("[Skill] there is no tower skill \"" + std::string(name) + "\"");
    return nullptr;
}

// Undoes ReducePrice for all skills; an entry whose table has not been read yet has no cached
// prices and ends up with none.
void TowerSkillTable::ResetPrices() {
    for (TowerSkillTable& skill : All()) skill.ResetPrice();
}

void TowerSkillTable::ReadSkillData(const CsvTable& table) {
    skillData.ParseData(table);
    cooldown = skillData.Values(Column::COOLDOWN);
    // The row stands in only when the table gives no values at all. The same goes for the price
    // below, and both then have three entries, so back() further down always finds one.
    if (cooldown.empty()) cooldown.assign(MaxLevel, row->cooldown);
    price.clear();
    for (float value : skillData.Values(Column::PRICE)) price.push_back(static_cast<int>(value));
    if (price.empty()) price.assign(row->price.begin(), row->price.end());
    // Every level has a value, so that nobody reads beyond the end in a battle.
    if (price.size() < MaxLevel || cooldown.size() < MaxLevel) {
        table.Fault(0, "", "needs a row for each of " + std::to_string(MaxLevel) + " levels");
        // The last known value fills the missing levels: prices of 50 and 60 become 50, 60, 60.
        price.resize(MaxLevel, price.back());
        cooldown.resize(MaxLevel, cooldown.back());
    }
    priceCached = price;
}

const Sprite* TowerSkillTable::Icon() const { return Sprite::Find("TowerSkills/" + std::string(name)); }

void TowerSkillTable::ReducePrice(float reduction) {
    // Starts from the table's prices each time, so a second call replaces the first reduction
    // instead of adding to it. The part taken off is cut to whole gold: 0.15 of 70 is 10.5, so 10
    // goes and 60 remains.
    price = priceCached;
    for (int& value : price) value -= static_cast<int>(reduction * static_cast<float>(value));
}

// A level outside the list costs 0, which looks the same as a free one, so callers have to check
// the level themselves.
int TowerSkillTable::GetPrice(int level) const {
    return level >= 0 && level < static_cast<int>(price.size()) ? price[static_cast<size_t>(level)] : 0;
}

std::string TowerSkillTable::GetDetails(std::string_view key, int level) const {
    return LocalizeUtils::GetNamedText(key, [&](std::string_view column) -> std::string {
        // Taken from the member and not from the table, because it may have come from the skill's
        // row. The clamp lets a locked skill, at -1, show the cooldown of its first level.
        if (column == Column::COOLDOWN)
            return Wording::Number(cooldown[static_cast<size_t>(std::clamp(level, 0, MaxLevel - 1))]);
        // A column that the table does not have leaves its place in the text empty.
        return skillData.IsExistParam(column) ? Wording::Number(Value(column, level)) : "";
    });
}

std::string TowerSkillTable::GetUnlockDetails(std::string_view key) const {
    return LocalizeUtils::GetNamedText(key, [&](std::string_view column) {
        return GetUnlockDetails(column == Column::COOLDOWN ? cooldown : skillData.Values(column), false);
    });
}

std::string TowerSkillTable::GetUnlockDetails(std::span<const float> values, bool isPercent) {
    std::vector<std::string> texts;
    // Shares are rounded, not cut, so that a product just below a whole number does not lose one:
    // 0.15 gives "15".
    for (float value : values)
        texts.push_back(isPercent ? std::to_string(static_cast<int>(std::nearbyint(value * 100)))
                                  : Wording::Number(value));
    // Compares the finished texts, so values that read the same count as alike: 5, 5, 5 gives "5",
    // while 10, 15, 20 gives "10/15/20". With no values the lambda is never called, and front() is
    // not touched.
    bool areAlike =
        std::all_of(texts.begin(), texts.end(), [&](auto& text) { return text == texts.front(); });
    return texts.empty() ? "" : areAlike ? texts.front() : Join(texts, "/");
}

void SkillState::StartCooldown(Component* caller, float time) {
    isReady = false;
    TimerService::Instance().Invoke(caller, Action(this, &SkillState::BecomeReady), time);
}

void SkillState::BecomeReady() {
    // Set before the signal, so that a listener who asks finds the skill ready and may start the
    // next cooldown at once.
    isReady = true;
    onReady();
}

void SkillState::RegisterListenReadySkillEvent(Action callback) {
    if (!callback) return;
    onReady += std::move(callback);
    if (isReady) onReady();
}

// An unknown name fails the read and leaves the skill null. Level and readiness are not part of
// the text, here or in Write.
bool Value<SkillState>::Read(SkillState& value, std::string_view text) const {
    value.skill = TowerSkillTable::Find(Trim(text));
    return value.skill != nullptr;
}
std::string Value<SkillState>::Write(const SkillState& value) const {
    return value.skill ? std::string(value.skill->name) : "";
}

void TowerSkill::Describe(Type<TowerSkill>& t) {
    t.Base<BoughtSkill>();
    t.Field("audioSkill", &TowerSkill::audioSkill);
}

void TowerSkill::Init(ShootingTower* tower, const BaseTowerData* towerData, SkillState* given,
                      TowerSkillTable* data) {
    baseTower = tower;
    baseTowerData = towerData;
    state = given;
    skillData = data;
}

// An inactive tower gives null, so callers must check the result. Init must have set the tower
// before this is called.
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

void SoldierSkill::BelongTo(BaseUnit* unit, SkillState* given, TowerSkillTable* data) {
    myUnit = unit;
    state = given;
    skillData = data;
    // Comes last because Init writes through the state that was just set.
    Init();
}

// Runs again with each purchase. It leaves out Init, so a cooldown that is still running is not
// cut short.
void SoldierSkill::UpgradeSkill(BaseUnit* unit, SkillState* given, TowerSkillTable* data) {
    myUnit = unit;
    state = given;
    skillData = data;
    if (IsMatchRegisterEventCondition()) StartListening();
}

void SoldierSkill::StartListening() {
    // Removed first, so that repeated purchases leave one handler and not several.
    myUnit->OnGetKilled -= {this, &SoldierSkill::HandleOnOwnerDeath};
    myUnit->OnGetKilled += {this, &SoldierSkill::HandleOnOwnerDeath};
}

void SoldierSkill::StopListeningToSignals() {
    if (myUnit) myUnit->OnGetKilled -= {this, &SoldierSkill::HandleOnOwnerDeath};
    // This also drops the cooldown timer, which runs under this component, so isReady can stay
    // false until Init sets it again in the troop's next life.
    TimerService::Instance().CancelInvoke(this);
}
