/*
 * Puts heroes and foes into a test battle and compares what they do with the data tables.
 * CheckHeroSkills leads the way: for each case and level it builds a new field, calls the hero
 * with that one skill, compares the text the player reads and then runs the case's own check.
 * Levels and skins travel through the saved progress of BaseUser, which is global, so Call writes
 * all four levels each time.
 */
#include "battle/heroes/hero_field.h"

#include "battle/heroes/hero_spawner.h"
#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/records/heroes.h"
#include "data/text/description_utils.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

// The order counts: levels and skin are saved first, the stats are renewed from them, and only
// then is the hero taken, placed, switched on and initialised. A skin of 0 leaves the saved choice
// alone.
BaseHero& HeroField::Call(HeroType type, std::array<int, 4> levels, Vec2 offset, int skin) {
    HeroItem& saved = *BaseUser::Instance().ProgressData.GetHeroItem(static_cast<int>(type));
    for (int i = 0; i < 4; ++i) saved.GetSkill(i)->level = levels[static_cast<size_t>(i)];
    if (skin > 0) saved.GiveSkin(skin), saved.SetSkinSelect(skin);
    BaseData::Instance().RenewHeroStats(static_cast<int>(type));
    BaseHero& hero = *HeroSpawner::Instance()->TakeHero(static_cast<int>(type));
    EventManager::OnNewHeroSpawned(&hero);
    hero.SetPosition(spot + offset);
    hero.Object().SetActive(true);
    hero.InitHero(true);
    // Done after InitHero, so that nothing set up there brings back critical hits and spoils the
    // exact damage numbers.
    hero.maxCritChance = hero.critChance = 0;
    return hero;
}

BaseEnemy& HeroField::Foe(Vec2 offset) {
    BaseEnemy& enemy = Stand();
    enemy.SetPosition(spot + offset);
    enemy.minDamage = enemy.maxDamage = 0;
    return enemy;
}

// Lets an enemy stand there and reads its position, which has to happen before it is returned.
Vec2 HeroField::Road(float ahead) {
    BaseEnemy& scout = Stand(ahead);
    const Vec2 place = scout.Position();
    scout.ReturnEnemy();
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
    // For a slow of 0.3 over 2 s, the speed must be 0.7 of the full one at 1.9 s and whole again
    // at 2.1 s.
    field.Run(time - 0.1f);
    EXPECT_NEAR(unit.moveSpeed / unit.maxMoveSpeed, 1 - part, 0.001f);
    field.Run(0.2f);
    EXPECT_NEAR(unit.moveSpeed / unit.maxMoveSpeed, 1, 0.001f);
}

float ChanceOf(const std::function<bool()>& holds) {
    // With so many tries the result strays by about 0.0035 at most as a standard deviation.
    // `holds` runs every time, so it has to reset whatever it changes.
    constexpr int kTries = 20000;
    int times = 0;
    for (int i = 0; i < kTries; ++i) times += holds();
    return static_cast<float>(times) / kTries;
}

void ExpectTold(const BaseHero& hero, int skill, int level, const std::vector<std::string>& phrases) {
    const std::string text = DataUtils::GetSkillTexts(hero.id, skill).info;
    const UnitSkillData& table = *hero.dataModule->baseHeroData->GetSkill(skill);
    for (std::string phrase : phrases) {
        // In "for {stun_time} s" the brace is at 4 and length is 10, so the column is the 9
        // characters from 5 on, and 11 are replaced. Every opening brace needs its closing one.
        for (size_t from; (from = phrase.find('{')) != std::string::npos;) {
            const size_t length = phrase.find('}') - from;
            const auto& numbers = table.Values(phrase.substr(from + 1, length - 1));
            phrase.replace(from, length + 1, DescriptionUtils::GetSkillValueDesc(level, numbers, false));
        }
        EXPECT_NE(text.find(phrase), std::string::npos) << '"' << text << "\" lacks \"" << phrase << '"';
    }
}

void CheckHeroSkills(HeroType type, const std::vector<HeroSkillCase>& cases) {
    for (const HeroSkillCase& row : cases)
        for (bool isLast : {false, true}) {
            HeroField field;
            const int level = isLast ? BuildSettings::Instance().LimitMaxSkillHero : 1;
            SCOPED_TRACE("skill " + std::to_string(row.skill) + " at level " + std::to_string(level));
            BaseHero& hero = CallWithOnly(field, type, row.skill, level);
            // Holds references only, so it must not outlive the field of this round.
            const Learned learned{field, hero, *hero.skillModule->GetSkill(row.skill)};
            ExpectTold(hero, row.skill, level, row.told);
            row.check(learned);
        }
}
