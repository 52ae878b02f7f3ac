// What holds for every hero.
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "data/records/heroes.h"
#include "engine/animation/puppet.h"
#include "engine/physics/overlap.h"
#include "engine/scene/scene_file.h"

// The hero and skin pairs are collected first, then each pair gets a field of its own, so no
// effect, cooldown or foe of one look reaches the next. The trace names the pair when a check
// fails.
TEST(Roster, EveryHeroFightsAndCastsInEverySkin) {
    std::vector<std::pair<int, int>> looks;
    {
        // Only the ids are copied out, so nothing points into the tables once this field is gone.
        HeroField field;
        for (const HeroSkinData* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>())
            looks.emplace_back(skin->heroId, skin->skinId);
    }
    for (const auto& [id, skin] : looks) {
        SCOPED_TRACE("hero " + std::to_string(id) + " in skin " + std::to_string(skin));
        HeroField field;
        BaseHero& hero = field.Call(static_cast<HeroType>(id), {5, 5, 5, 5}, {}, skin);
        ASSERT_EQ(hero.SkinId(), skin);
        field.Build(TowerType::Barrack, 0);
        BaseEnemy& far = field.Stand(2);
        field.Run(3);
        hero.OrderSkill(far.Position(), &far);
        field.Run(3);
        for (const auto& skill : hero.skillModule->ownSkills) skill->CastByItself(), field.Run(1.3f);
        // Foe takes its place relative to field.spot, hence the subtraction: the foe stands 0.4
        // beside the hero wherever his skills have taken him.
        field.Foe(hero.Position() - field.spot + Vec2{0.4f, 0});
        auto isHis = [&](const Hit& hit) { return hit.attacker == &hero; };
        // Hits from the skills just cast must not count; the hero has to land a new one within 4
        // s.
        field.blows.clear();
        EXPECT_TRUE(field.RunUntil([&] { return std::ranges::any_of(field.blows, isHis); }, 4));
    }
}

TEST(Roster, AFormChangesFigureNamesBodyAndOverlayAtOnce) {
    HeroField field;
    SceneObject& made = FindTemplate("Heroes/hero_2_0")->Instantiate(field.world.Root());
    BaseHero& hero = *made.Get<BaseHero>();
    HeroForm& other = made.AddChild("other").Add<HeroForm>();
    other.skeleton = "heroes/azarish", other.skins = {"azarish"};
    other.prefix = "Azarish/", other.overlay = "fx";
    other.effectOffset = {0, 1.6f}, other.bodyRadius = 0.6f, other.flies = true;
    hero.InitHero(true);
    const Vec2 middle = hero.effectOffset;
    // The ward is already up when the form changes, so it shows that running effects move to the
    // new centre, 1.6 high.
    const auto ward = SkillKit::Protect(&hero, 0.1f, 10);
    ward->typePoint = EFFECT_POINT::CENTER;

    hero.SetForm(1);
    hero.PlayIdleAnim();
    EXPECT_EQ(hero.myAnimSkeleton->Current(), "Azarish/idle");
    EXPECT_EQ(hero.myAnimSkeleton->Current(1), "Azarish/fx");
    EXPECT_EQ(ward->effectOffset, other.effectOffset);
    EXPECT_TRUE(hero.IsType(UnitType::FLY));
    Battlefield::Kill(hero);
    EXPECT_EQ(hero.myAnimSkeleton->Current(1), "");

    hero.SetForm(0);
    EXPECT_EQ(hero.myAnimSkeleton->Skin(), "daena");
    EXPECT_EQ(hero.effectOffset, middle);
    EXPECT_EQ(made.Get<CircleArea>()->radius, 0.22f);
    EXPECT_FALSE(hero.IsType(UnitType::FLY));
}

TEST(Roster, ALongWayCanHaveItsOwnBeginningAndSpeed) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Lucius);
    hero.myAnimSkeleton->SetFigure("heroes/graldur", "");
    // The way of 4 is over the limit of 2, so it is run at speed 4 and takes 1 s. The starting
    // clip does not hold him back: after 0.75 s, 0.25 s remain, and at 1.05 s he is idle.
    hero.limitMoveFast = 2, hero.isLongMoveFast = true, hero.moveSpeedFast = 4;
    hero.longMoveStart = "transform_start", hero.longMoveWay = "run_xmas";
    hero.Move(field.spot + Vec2{4, 0}, HeroMoveType::STRAIGHT);
    EXPECT_EQ(hero.myAnimSkeleton->Current(), "transform_start");
    field.Run(0.75f);
    EXPECT_EQ(hero.myAnimSkeleton->Current(), "run_xmas");
    EXPECT_NEAR(hero.movementModule->TimeMove(), 0.25f, 0.02f);
    field.Run(0.3f);
    EXPECT_EQ(hero.myAnimSkeleton->Current(), "idle");
}
