#include "battle/heroes/hero_field.h"

#include "battle/effects/skill_steps.h"
#include "battle/heroes/hero_spawner.h"
#include "data/data_utils.h"
#include "data/lock_scene.h"
#include "data/text/description_utils.h"
#include "framework/events/battle_events.h"
#include "player/base_user.h"

BaseHero& HeroField::Call(HeroType type, std::array<int, 4> levels, Vec2 offset, int skin) {
    HeroItem& saved = *BaseUser::Instance().InfoData.GetHeroItem(static_cast<int>(type));
    for (int i = 0; i < 4; ++i) saved.GetSkill(i)->level = levels[static_cast<size_t>(i)];
    if (skin > 0) saved.UpdateBuySkin(skin), saved.SetSkinSelect(skin);
    BaseData::Instance().UpdateCacheHero(static_cast<int>(type));
    BaseHero& hero = *HeroSpawner::Instance()->GetHero(static_cast<int>(type));
    EventManager::OnNewHeroSpawned(&hero);
    hero.SetPosition(spot + offset);
    hero.Object().SetActive(true);
    hero.InitHero(true);
    hero.maxCritChance = hero.critChance = 0;
    return hero;
}

BaseEnemy& HeroField::Foe(Vec2 offset) {
    BaseEnemy& enemy = Stand();
    enemy.SetPosition(spot + offset);
    enemy.minDamage = enemy.maxDamage = 0;
    return enemy;
}

Vec2 HeroField::Road(float ahead) {
    BaseEnemy& scout = Stand(ahead);
    const Vec2 place = scout.Position();
    scout.PushEnemy();
    return place;
}

void HeroField::Hurt(BaseUnit& unit, float damage) {
    unit.EventGetAttacked({damage, DamageType::DIRECT, AttackType::OTHER, nullptr, &unit});
}

std::vector<Battlefield::Blow> HeroField::BlowsOn(const BaseUnit& unit, AttackType type) const {
    std::vector<Blow> found;
    for (const Blow& blow : blows)
        if (blow.target == &unit && blow.attackType == type) found.push_back(blow);
    return found;
}

static BaseHero& CallWithOnly(HeroField& field, HeroType type, int skill, int level) {
    std::array<int, 4> levels{};
    levels[static_cast<size_t>(skill)] = level;
    return field.Call(type, levels);
}

void ExpectSlowed(HeroField& field, const BaseUnit& unit, float part, float time) {
    field.Run(time - 0.1f);
    EXPECT_NEAR(unit.moveSpeed / unit.maxMoveSpeed, 1 - part, 0.001f);
    field.Run(0.2f);
    EXPECT_NEAR(unit.moveSpeed / unit.maxMoveSpeed, 1, 0.001f);
}

float ChanceOf(const std::function<bool()>& holds) {
    constexpr int kTries = 20000;
    int times = 0;
    for (int i = 0; i < kTries; ++i) times += holds();
    return static_cast<float>(times) / kTries;
}

static void ExpectTold(const Learned& learned, const HeroSkillCase& row) {
    const std::string text = DataUtils::GetTitleAndInfoSkin(learned.hero.id, row.skill).info;
    const BaseSkillHero& skill = learned.skill;
    for (std::string phrase : row.told) {
        for (size_t from; (from = phrase.find('{')) != std::string::npos;) {
            const size_t length = phrase.find('}') - from;
            const auto& numbers = skill.skillData->Values(phrase.substr(from + 1, length - 1));
            phrase.replace(from, length + 1,
                           DescriptionUtils::GetSkillValueDesc(skill.Level + 1, numbers, false));
        }
        EXPECT_NE(text.find(phrase), std::string::npos) << '"' << text << "\" lacks \"" << phrase << '"';
    }
}

void CheckHeroSkills(HeroType type, const std::vector<HeroSkillCase>& cases) {
    for (const HeroSkillCase& row : cases)
        for (bool isLast : {false, true}) {
            HeroField field;
            const int level = isLast ? LockScene::Instance().LimitMaxSkillHero : 1;
            SCOPED_TRACE("skill " + std::to_string(row.skill) + " at level " + std::to_string(level));
            BaseHero& hero = CallWithOnly(field, type, row.skill, level);
            const Learned learned{field, hero, *hero.skillModule->GetSkill(row.skill)};
            ExpectTold(learned, row);
            row.check(learned);
        }
}

// What has to be the same whenever he stands about unhurt.
static std::string StateOf(const BaseHero& hero) {
    std::string state = hero.IsImmortal() ? "immortal" : "mortal";
    for (float number :
         {hero.maxHealth, hero.moveSpeed, hero.attackSpeed, hero.maxDamage, hero.maxRangedDamage, hero.armor,
          hero.resistance, static_cast<float>(hero.myEffects.size())})
        state += " " + std::to_string(std::lround(number * 1000));
    hero.Object().ForEach<Component>([&](const Component& shown) { state += " " + shown.Object().name; });
    return state;
}

void CheckDisturbedCasts(HeroType type, const std::vector<int>& skills, void (*prepare)(BaseSkillHero&),
                         float lasts) {
    for (int index : skills) {
        HeroField field;
        BaseHero& hero = CallWithOnly(field, type, index, 1);
        BaseSkillHero& skill = *hero.skillModule->GetSkill(index);
        if (prepare) prepare(skill);
        hero.timeRevive = 2;
        const Vec2 away = field.Road(-3), aim = field.Road(2);
        field.Run(2);
        const std::string calm = StateOf(hero);
        const std::pair<const char*, std::function<void()>> disturbances[] = {
            {"killed", [&] { hero.SetImportal(false), Battlefield::Kill(hero); }},
            {"stunned", [&] { Steps::Stun(&hero, 1); }},
            {"silenced", [&] { Steps::Silence(&hero, 1); }},
            {"sent away", [&] { hero.HandleOnSelectPosition(away); }},
        };
        for (const auto& [name, disturb] : disturbances) {
            SCOPED_TRACE("skill " + std::to_string(index) + ", " + name);
            BaseEnemy& foe = field.Foe(aim - field.spot);
            field.Run(0.1f);
            int casts = 0;
            const Callback<BaseUnit*> count(&hero, "casts", [&](BaseUnit*) { ++casts; });
            EventManager::HeroSkill += count;
            index == 0 ? hero.Skill(aim, &foe) : skill.PlaySkill();
            field.Run(0.25f);
            disturb();
            field.Run(lasts);
            EventManager::HeroSkill -= count;
            EXPECT_EQ(casts, index == 0 ? 1 : 0);

            foe.PushEnemy();
            hero.HandleOnSelectPosition(field.spot);
            EXPECT_TRUE(field.RunUntil([&] { return Distance(hero.Position(), field.spot) < 0.01f; }, 6));
            field.Run(2);
            EXPECT_EQ(StateOf(hero), calm);
            BaseEnemy& next = field.Foe({0.8f, 0});
            EXPECT_TRUE(field.RunUntil([&] { return next.health < next.maxHealth; }, 3));
            next.PushEnemy();
            field.Run(2);
        }
    }
}
