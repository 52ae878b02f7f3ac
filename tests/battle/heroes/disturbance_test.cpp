// Whatever a hero is doing, death, a stun, silence or an order may come in between.
#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/heroes/roster/reinhard.h"
#include "battle/heroes/roster/reinhard_dragon.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/ui_manager.h"
#include "engine/animation/puppet.h"
#include "framework/events/event_manager.h"

namespace {

// A hero who has learned one skill, and an enemy for him.
struct Stage {
    // Everything here is borrowed from the fixture, and a new Stage is built each time a doing
    // begins, so a begin function must not keep it.
    HeroField& field;
    BaseHero& hero;
    BaseSkillHero& skill;
    BaseEnemy& foe;
};

// One row of the table below: who is called, which skill he learns, and how the thing to be
// disturbed is set going. A plain function pointer suffices, as all that begin needs comes with
// the Stage.
struct Doing {
    const char* name;
    HeroType hero;
    int skill;
    void (*begin)(const Stage&);
    bool hasClips = true;  // else it is a state in which he goes on as usual
    int skin = 0;
    // Whether Reinhard has to be in his flying form before it begins and whenever he is compared
    // with his calm state.
    bool rides = false;
};
// GoogleTest finds this by argument-dependent lookup and makes the test's name from it. Names in
// the table must therefore be unique and consist of letters, digits and underscores.
void PrintTo(const Doing& doing, std::ostream* out) { *out << doing.name; }

void Aim(const Stage& on) { on.hero.OrderSkill(on.foe.Position(), &on.foe); }
// Where nobody stands, for what he gains by his victims is meant to stay.
void AimAside(const Stage& on) { on.hero.OrderSkill(on.field.Road(-1.5f), nullptr); }
void AimFarAside(const Stage& on) { on.hero.OrderSkill(on.field.Road(-5), nullptr); }
void Travel(const Stage& on) { on.hero.SendTo(on.field.Road(-5)); }
// For skills that are set off by being struck instead of being cast.
void Strike(const Stage& on) { HeroField::Hurt(on.hero, 1e6f); }
// The event is static and names no hero, so the Stage goes unused and is there to fit the
// signature of begin.
void Mount(const Stage&) { Reinhard::EventChangeStateHero(true); }
void Dismount(const Stage&) { Reinhard::EventChangeStateHero(false); }

// The long cooldown keeps him from casting by himself while he gets into position. Callers then
// cast directly or lift the cooldown, so that the skill starts at a known moment.
void Engage(const Stage& on) {
    on.skill.StartCooldown(60);
    on.foe.SetPosition(on.field.spot + Vec2{0.7f, 0});
    EXPECT_TRUE(on.field.RunUntil([&] { return on.hero.attackModule->isInPlaceToFight; }, 3));
}
void CastInAFight(const Stage& on) {
    Engage(on);
    on.skill.CastByItself();
}
// Clears the cooldown of all the skill components on the hero, not just the one in the Stage, so
// that the skill is ready whichever form he is in. The casting is left to him once the enemy is
// close.
void CastInEitherStance(const Stage& on) {
    on.hero.Object().ForEach<BaseSkillHero>([](BaseSkillHero& skill) { skill.StopCooldown(); });
    on.foe.SetPosition(on.field.spot + Vec2{0.7f, 0});
}
// The answer comes by chance, so he is struck with blows of 1 until its clip plays. No time passes
// between the blows, and the check for his death keeps the loop from running forever.
void Parry(const Stage& on) {
    Engage(on);
    on.skill.StopCooldown();
    while (on.hero.myAnimSkeleton->Current() != "skill_passive_2" && !on.hero.isDead)
        on.hero.EventGetAttacked({1, DamageType::DIRECT, AttackType::MELEE, &on.foe, &on.hero});
}
void StrikeWhenReady(const Stage& on) {
    on.skill.StopCooldown();
    Strike(on);
}

// Short rows follow the order of the fields, and rows that skip some use designated initializers.
// The skill named is the one he learns, even in rows where begin only moves him or changes his
// form.
const Doing kDoings[] = {
    {"LuciusSpear", HeroType::Lucius, 0, Aim},
    {"LuciusWave", HeroType::Lucius, 1, CastInAFight},
    {"DaenaFrost", HeroType::Daena, 0, Aim},
    {"DaenaVolley", HeroType::Daena, 1, CastInAFight},
    {"LydiaBlast", HeroType::Lydia, 0, Aim},
    {"LydiaShot", HeroType::Lydia, 1, CastInAFight},
    {"LydiaShield", HeroType::Lydia, 2, CastInAFight, false},
    {"LydiaFlight", HeroType::Lydia, 0, Travel},
    {"GaleLeap", HeroType::Gale, 0, Aim},
    {"GaleStomp", HeroType::Gale, 3, CastInAFight},
    {"AldrychBell", HeroType::Aldrych, 0, Aim},
    {"AldrychMug", HeroType::Aldrych, 1, CastInAFight},
    {"AldrychSoul", HeroType::Aldrych, 3, Strike, false},
    {"AldrychDoor", HeroType::Aldrych, 0, Travel},
    {"GraldurThump", HeroType::Graldur, 0, AimAside},
    {"GraldurHug", HeroType::Graldur, 1, CastInAFight},
    {"GraldurTantrum", HeroType::Graldur, 3, CastInAFight},
    {.name = "GraldurSleigh", .hero = HeroType::Graldur, .skill = 0, .begin = AimFarAside, .skin = 2},
    {"ElduinKnives", HeroType::Elduin, 0, Aim},
    {"ElduinAnswer", HeroType::Elduin, 2, Parry},
    {"ZanniaPot", HeroType::Zannia, 0, Aim},
    {"ZanniaSpark", HeroType::Zannia, 3, CastInAFight},
    {"AzarishBreath", HeroType::Azarish, 0, Aim},
    {"AzarishCoat", HeroType::Azarish, 2, CastInAFight},
    {"AzarishFlight", HeroType::Azarish, 0, Travel},
    {"VirenLeap", HeroType::Viren, 0, Aim},
    {"VirenGround", HeroType::Viren, 1, CastInAFight},
    {"VirenSpin", HeroType::Viren, 3, CastInAFight},
    {"MelaenaSmile", HeroType::Melaena, 0, Aim},
    {"MelaenaCall", HeroType::Melaena, 1, CastInAFight},
    {"MelaenaWave", HeroType::Melaena, 2, CastInAFight},
    {"ArrelyFan", HeroType::Arrely, 0, Aim},
    {"ArrelyEscape", HeroType::Arrely, 1, StrikeWhenReady, false},
    {"ArrelyVolley", HeroType::Arrely, 2, CastInAFight},
    {"ZivadoBlessing", HeroType::Zivado, 0, Aim},
    {"ZivadoWaking", HeroType::Zivado, 2, CastInAFight},
    {"ZivadoSoup", HeroType::Zivado, 3, CastInAFight},
    {"ReinhardArrows", HeroType::Reinhard, 0, Aim},
    {"ReinhardDragon", HeroType::Reinhard, 2, CastInEitherStance, false},
    {"ReinhardCleave", HeroType::Reinhard, 3, CastInEitherStance},
    {"ReinhardMounts", HeroType::Reinhard, 0, Mount},
    {.name = "RiderArrows", .hero = HeroType::Reinhard, .skill = 0, .begin = Aim, .rides = true},
    {.name = "RiderBolt", .hero = HeroType::Reinhard, .skill = 2, .begin = CastInEitherStance, .rides = true},
    {.name = "RiderDive", .hero = HeroType::Reinhard, .skill = 3, .begin = CastInEitherStance, .rides = true},
    {.name = "RiderDismounts", .hero = HeroType::Reinhard, .skill = 0, .begin = Dismount, .rides = true},
};

// SetUp records how the hero looks at rest, Rehearse finds out which clips a doing plays, and
// Disturb repeats the doing and breaks into it. All of this happens on one field, so each step has
// to end in the calm state from which the next one starts.
class Disturbed : public testing::TestWithParam<Doing> {
  protected:
    void SetUp() override {
        std::array<int, 4> levels{};
        // Only the skill under test is learned, so no other skill of his can interfere. An index
        // outside the four would throw here.
        levels.at(static_cast<size_t>(doing.skill)) = 1;
        hero = &field.Call(doing.hero, levels, {}, doing.skin);
        hero->timeRevive = 1;
        TakeHisStance();
        field.Run(3);
        // Taken after 3 s, when he has settled in his stance. All later comparisons depend on this
        // moment being a quiet one.
        calm = State();
    }

    // Leaves him alone if his form is already right, for the event would otherwise start a
    // needless change. It is called again after disturbances and revivals, as these may have
    // altered his form.
    void TakeHisStance() {
        if (doing.hero == HeroType::Reinhard && hero->IsType(UnitType::FLY) != doing.rides)
            Reinhard::EventChangeStateHero(doing.rides);
    }

    // Hands back the enemy it placed. The caller has to return it, or the hero would go on
    // fighting and never be calm.
    BaseEnemy& Begin() {
        BaseEnemy& foe = field.Foe(field.Road(2) - field.spot);
        field.Run(0.1f);
        doing.begin({field, *hero, *hero->skillModule->GetSkill(doing.skill), foe});
        return foe;
    }

    // What has to be the same whenever he stands about: his numbers, his look, and what else is on the field.
    std::string State() const {
        const Puppet& figure = *hero->myAnimSkeleton;
        std::string state = fmt::format("{} {} {} {}", hero->IsImmortal() ? "immortal" : "mortal",
                                        figure.SkeletonName(), figure.Skin(), figure.Current());
        // Rounded to thousandths, so tiny errors from adding and removing bonuses don't count:
        // 1.00004 and 1 both give 1000. The length of flipGo's position shows whether his figure
        // has been left off its place.
        for (float number : {hero->maxHealth, hero->moveSpeed, hero->attackTime, hero->maxDamage,
                             hero->maxRangedDamage, hero->armor, hero->resistance, hero->critChance,
                             hero->flipGo->Position().Length(), static_cast<float>(hero->myEffects.size())})
            state += " " + std::to_string(std::lround(number * 1000));
        // Each component found adds the name of its object, so anything left on him or under the
        // spawners makes the text longer, and the difference in a failure tells what it was.
        auto name = [&](const Component& shown) { state += " " + shown.Object().name; };
        hero->Object().ForEach<Component>(name);
        HeroSpawner::Instance()->Object().ForEach<DragonReinhard>(name);
        EffectSpawner::Instance()->Object().ForEach<BaseEffect>(name);
        BulletSpawner::Instance()->Object().ForEach<BaseBullet>(name);
        return state;
    }

    void ExpectCalm() {
        // Waits up to 30 s in steps of 0.5 s and stops as soon as the states agree. The comparison
        // after it is made once more in order to print both texts.
        for (int waits = 0; waits < 60 && State() != calm; ++waits) field.Run(0.5f);
        EXPECT_EQ(State(), calm);
    }

    void ExpectHeComesBack() {
        // An order given while he is dead or busy with a cast the player ordered would be lost, so
        // both have to be over before he is sent.
        auto obeys = [&] { return !hero->isDead && !hero->skillModule->isCastingOrder; };
        ASSERT_TRUE(field.RunUntil(obeys, 5));
        TakeHisStance();
        hero->SendTo(field.spot);
        EXPECT_TRUE(field.RunUntil([&] { return Distance(hero->Position(), field.spot) < 0.01f; }, 12));
    }

    // Some of them no blow can kill for a while.
    void KillAsSoonAsPossible() {
        // Each try lifts his immortality, strikes and reports whether he died. The first is made
        // at once; if a skill saves him, the tries go on for up to 10 s.
        auto falls = [&] { return hero->SetImmortal(false), Battlefield::Kill(*hero), hero->isDead; };
        EXPECT_TRUE(falls() || field.RunUntil(falls, 10));
    }

    void SendAway() {
        // The player's own cast is not called off by a touch.
        if (!hero->skillModule->isCastingOrder) sentTo = field.Road(-2);
        hero->SendTo(field.Road(-2));
    }

    // He plays one clip after another when he is left alone: which, and for how long.
    std::vector<std::pair<std::string, float>> Rehearse() {
        std::vector<std::pair<std::string, float>> clips;
        BaseEnemy& foe = Begin();
        std::string last;
        field.RunUntil(
            [&] {
                const std::string clip(hero->myAnimSkeleton->Current());
                // Ordinary clips are passed over until the first special one has been seen; after
                // that they mean that the doing is over.
                if (clip.ends_with("idle") || clip.ends_with("run") || clip.find("attack_") != clip.npos)
                    return !clips.empty();
                // A new entry begins when the clip changes, and each check adds one step to the
                // newest entry, so its length is the number of steps seen times kStep.
                if (std::exchange(last, clip) != clip) clips.emplace_back(clip, 0);
                clips.back().second += World::kStep;
                return false;
            },
            8);
        // He is brought back to the spot and to calm, so that the first disturbance starts just as
        // the rehearsal did.
        foe.ReturnEnemy();
        field.Run(8);
        ExpectHeComesBack();
        ExpectCalm();
        return clips;
    }

    void Disturb(const std::string& clip, float later, const std::function<void()>& disturb) {
        int casts = 0;
        const Callback<BaseUnit*> count(hero, "casts", [&](BaseUnit*) { ++casts; });
        // The callback refers to a local variable, so it has to be taken off again before this
        // method returns.
        EventManager::HeroSkillCast += count;
        BaseEnemy& foe = Begin();
        // Without a clip there is nothing to wait for, and the delay counts from the beginning of
        // the doing.
        EXPECT_TRUE(clip.empty() ||
                    field.RunUntil([&] { return hero->myAnimSkeleton->Current() == clip; }, 8));
        field.Run(later);
        disturb();
        field.Run(3);
        foe.ReturnEnemy();
        field.Run(5);
        EventManager::HeroSkillCast -= count;
        // A disturbance may prevent the cast, but it must not lead to a second one.
        EXPECT_LE(casts, 1);
        TakeHisStance();
        ExpectCalm();  // by himself, for the next order would hide much
        // This has to come before he is sent back to the spot. The exchange also empties the note,
        // so the next disturbance doesn't check an old destination.
        if (const auto place = std::exchange(sentTo, std::nullopt)) {
            EXPECT_LT(Distance(hero->Position(), *place), 0.3f);
        }
        ExpectHeComesBack();

        // Now he must still fight, die, revive and grow calm again, which brings out damage that
        // standing idle would not show.
        BaseEnemy& next = field.Foe({0.8f, 0});
        EXPECT_TRUE(field.RunUntil([&] { return next.health < next.maxHealth; }, 4));
        next.ReturnEnemy();
        KillAsSoonAsPossible();
        ExpectHeComesBack();
        ExpectCalm();
    }

    const Doing& doing = GetParam();
    HeroField field;
    BaseHero* hero = nullptr;
    std::string calm;
    // Set only when he was free to obey, as a cast ordered by the player goes on regardless of the
    // touch.
    std::optional<Vec2> sentTo;
};

}  // namespace

TEST_P(Disturbed, HeObeysFightsAndRevivesAndNothingIsLeft) {
    const std::pair<const char*, std::function<void()>> disturbances[] = {
        {"killed", [&] { KillAsSoonAsPossible(); }},
        {"stunned", [&] { SkillKit::Stun(hero, 1); }},
        {"silenced", [&] { SkillKit::Silence(hero, 1); }},
        {"sent away", [&] { SendAway(); }},
    };
    // A state without clips is treated as one nameless clip of 2 s, which is disturbed 0.4 s and
    // 1.6 s after it began.
    const auto clips = doing.hasClips ? Rehearse() : decltype(Rehearse()){{"", 2}};
    ASSERT_FALSE(clips.empty());
    // Each clip is disturbed at two moments in four ways, so a doing with three clips goes through
    // 24 rounds.
    for (const auto& [clip, length] : clips)
        for (float part : {0.2f, 0.8f})  // before the moment at which it acts, and after it
            for (const auto& [name, disturb] : disturbances) {
                SCOPED_TRACE(fmt::format("{} {:.2f} s into \"{}\"", name, length * part, clip));
                Disturb(clip, length * part, disturb);
                // The rounds share one field, so after a failure the later ones would start from a
                // spoiled state and report errors that are not their own.
                if (HasFailure()) return;
            }
}

INSTANTIATE_TEST_SUITE_P(Heroes, Disturbed, testing::ValuesIn(kDoings), testing::PrintToStringParamName());

TEST(Silence, PutsAwayASkillThatIsBeingAimed) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Daena, {1, 0, 0, 0});
    SkillButton& button = *hero.skillModule->btnSkillUI;
    // Pressing the button starts the aiming. It is asserted first, for otherwise the checks after
    // the silence would pass without proving anything.
    button.OnPressed();
    ASSERT_TRUE(UIManager::Instance()->IsAiming());
    SkillKit::Silence(&hero, 1);
    EXPECT_FALSE(UIManager::Instance()->IsAiming());
    EXPECT_FALSE(button.isSelected);
}
