// The screen of a battle without the battle: its panels, buttons and clocks.
#include <gtest/gtest.h>

#include "battle/bullets/base_bullet.h"
#include "battle/effects/base_effect.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/lane.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/wave_info_manager.h"
#include "data/data_storage.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

using GamePlay::BattleState;

namespace {

// Writes its name with + or - into the log of the test, so the order of opening and closing can be
// read as one text. The log must be set before the panel is opened, because both methods write
// through the pointer unchecked.
struct Panel : Component, UIGameplay {
    static void Describe(Type<Panel>& t) { t.Base<Component>(); }
    std::string* log = nullptr;
    void Open() override { *log += Object().name + "+ "; }
    void Close() override { *log += Object().name + "- "; }
    bool IsOpen() const override { return true; }
    UI_STATE GetUIType() const override { return UI_STATE::NORMAL; }
};

struct InterfaceTest : testing::Test {
    World world;
    SceneObject* hud = nullptr;
    UIManager* screen = nullptr;

    // The data and the chosen battle come before BattleState is reset and the screen is built.
    // UIManager is asked for last, when BattleHud already stands in the world.
    InterfaceTest() {
        DataStorage::Instance().LoadData();
        BaseUser::Instance().LoadData();
        ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, 3, 0);
        BattleState::Reset();
        hud = &FindTemplate("BattleHud")->Instantiate(world.Root());
        screen = UIManager::Instance();
    }
    // Plays a whole number of fixed steps, so the tests can check a clock shortly before and
    // shortly after it runs out.
    void Run(float seconds) {
        for (uint64_t i = World::StepsIn(seconds); i > 0; --i) world.RunFrame(World::kStep, 1);
    }
};

}  // namespace

TEST_F(InterfaceTest, OnePanelIsOpenAtATime) {
    std::string log;
    int changes = 0;
    auto panel = [&](const char* name) {
        auto& made = world.Create(name).Add<Panel>();
        made.log = &log;
        return &made;
    };
    Panel *first = panel("ring"), *second = panel("bag");
    // Counts by reference into this test's local variable.
    EventManager::UIStateChanged += Callback<>(screen, "test", [&] { ++changes; });
    screen->TryOpenUI(first);
    screen->TryOpenUI(second);
    EXPECT_EQ(log, "ring+ ring- bag+ ");
    // The log has three entries, but closing the ring to make room for the bag is not told as a
    // change of its own.
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(screen->MyUIState(), UI_STATE::NORMAL);

    // While the lock is set, the next attempt to open a panel leaves the log as it was, and the
    // bag stays open.
    screen->isLock = true;  // the touch was an answer
    screen->TryOpenUI(first);
    EXPECT_EQ(log, "ring+ ring- bag+ ");
    screen->CloseCurrentUI(true);
    EXPECT_EQ(log, "ring+ ring- bag+ bag- ");
    EXPECT_EQ(screen->MyUIState(), UI_STATE::FREE);
}

TEST_F(InterfaceTest, ChargesOfASkillComeBackOneByOne) {
    BaseHero& hero = *FindTemplate("Heroes/hero_0_0")->Get<BaseHero>();
    SkillButton& button = *hud->GetInChildren<SkillButton>(true);
    AutoCast::IsAutoPlay = true;
    button.Object().SetActive(true);
    // As the checks below show, a charge takes 10 seconds to come back, there are 2 of them, and 1
    // second has to pass between two casts.
    button.Init(&hero, {10, 2, 1});

    button.OnCastStarted();
    EXPECT_EQ(button.stackCurrent, 1);
    EXPECT_FALSE(button.isAvailable);
    Run(1.1f);
    EXPECT_TRUE(button.isAvailable);

    Run(2.9f);
    button.OnCastStarted();  // the last one waits for the first to come back
    EXPECT_EQ(button.stackCurrent, 0);
    // 1.1, 2.9 and 5.8 seconds make 9.8 since the first cast, just short of the 10 that its charge
    // needs. The next 0.4 seconds step over that limit.
    Run(5.8f);
    EXPECT_FALSE(button.isAvailable);
    Run(0.4f);
    EXPECT_TRUE(button.isAvailable);
    EXPECT_EQ(button.stackCurrent, 1);
    Run(10);
    EXPECT_EQ(button.stackCurrent, 2);
    // Another 10 seconds add nothing, since the stock is already full at two.
    Run(10);
    EXPECT_EQ(button.stackCurrent, 2);
}

TEST_F(InterfaceTest, TheSkillOfWhoNeverComesBackStaysDark) {
    SkillButton& button = *hud->GetInChildren<SkillButton>(true);
    button.Object().SetActive(true);
    button.Init(FindTemplate("Heroes/hero_0_0")->Get<BaseHero>(), {10, 1, 0});
    button.ShowLastAbsence();
    Run(1);
    const Image& cover = *button.skillCooldown->img;
    // A full cover after a second shows that no cooldown is running down.
    EXPECT_EQ(cover.fill, 1);
    // The alpha is set to 1 on the compared colour, so only black is checked here; how dark the
    // cover is follows on its own.
    EXPECT_EQ(cover.color.WithAlpha(1), (Color{0, 0, 0, 1}));
    EXPECT_GT(cover.color.a, 0.5f);
}

TEST_F(InterfaceTest, AGateTellsWhoComesThroughIt) {
    // Adds count enemies of one kind at one gate and leaves the wave at its default.
    auto add = [&](int id, int gate, int count) {
        for (int i = 0; i < count; ++i) {
            EnemySpawnInfo enemy;
            enemy.id = id, enemy.gate = gate;
            BattleState::Instance().AddEnemy(enemy);
        }
    };
    add(7, 2, 1);
    add(2, 0, 3);
    add(2, 1, 2);
    add(7, 1, 2);
    add(5, 2, 4);
    BattleState::Instance().CreateWaveStatistic(0);
    using Quantities = WaveInfoManager::Quantities;
    // Gate 1 gives two of kind 7, and gates 0 and 1 together give 3 + 2 of kind 2. What comes
    // through gate 2 is left out, and gate 9, where nobody comes, adds nothing.
    EXPECT_EQ(screen->waveInfo->GetEnemyQuantities({0, 1, 9}), (Quantities{{7, 2}, {2, 5}}));
    BattleState::Instance().SetCurrentWave(1);
    // No enemy was added for wave 1, so the same gates now answer with an empty list.
    EXPECT_EQ(screen->waveInfo->GetEnemyQuantities({0, 1}), Quantities{});
}

TEST_F(InterfaceTest, APowerOfTheBagComesBackSoonerWhenItsHeroFights) {
    ItemButton& power = *InventoryButton::Instance()->myItemButton[0];
    Run(0.1f);
    power.myItem->cooldown = 20;
    // The stock belongs to the shared user, so it is remembered here and put back at the end.
    const int stock = BaseUser::Instance().ProgressData.GetPower(0)->quantity;
    power.UseItem();
    EXPECT_EQ(BaseUser::Instance().ProgressData.GetPower(0)->quantity, stock - 1);
    // Of the 20 seconds 12 remain, so the power is still dark after 11.8 and ready after 12.2.
    power.ShortenCooldown(8);
    Run(11.8f);
    EXPECT_FALSE(power.isAvailable);
    Run(0.4f);
    EXPECT_TRUE(power.isAvailable);

    power.UseItem();
    // Taking off more than the whole cooldown makes the power ready at once, without a frame in
    // between.
    power.ShortenCooldown(30);
    EXPECT_TRUE(power.isAvailable);
    BaseUser::Instance().ProgressData.GetPower(0)->quantity = stock;
}

TEST_F(InterfaceTest, HeroesCastByThemselvesWhenAnEnemyIsThereOrAfterAWhile) {
    // The fixture does not drive UpdateManager, so this test ties it to the update turn itself.
    world.On(Turn::Update) += {nullptr, "round", [] { UpdateManager::Instance().Update(); }};
    world.Create("bullets").Add<BulletSpawner>();
    world.Create("effects").Add<EffectSpawner>();
    auto& enemies = world.Create("enemies").Add<EnemySpawner>();
    enemies.ChooseStats();
    SkillButton& button = *hud->GetInChildren<SkillButton>(true);
    BaseHero& hero = *FindTemplate("Heroes/hero_0_0")->Instantiate(world.Root()).Get<BaseHero>();
    hero.InitHero(true);
    hero.myState = StateUnit::NONE;  // he is not to fight here
    button.Init(&hero, {10, 1, 0});
    button.SetShown(true);
    int casts = 0;
    EventManager::HeroSkillUsed += Callback<int>(screen, "test", [&](int) { ++casts; });
    PostEvent(screen, EventID::UpdateStatusAutoUseSkill, true);

    Lane lane;
    lane.AddPoint({5, 0}), lane.AddPoint({-5, 0});
    BaseEnemy& enemy = *enemies.TakeEnemy(4);
    enemy.Init(&lane);
    // The first cast by itself falls between 14 and 16 seconds, which the two runs enclose.
    Run(14);
    EXPECT_EQ(casts, 0);
    Run(2);
    EXPECT_EQ(casts, 1);

    // The next one waits for the end of this one, which never comes when he falls on his way.
    auto stand = [&](bool isDead) {
        // Puts the hero into the given state with the enemy as his target and lets a few frames
        // pass, so that the button can react.
        hero.isDead = isDead;
        hero.myState = StateUnit::NONE;
        hero.target = &enemy;
        Run(0.1f);
    };
    // Alive and with a target he still does not cast again, because the first cast has not ended.
    // The frames in which he is dead release the button, and once he stands again the second cast
    // follows.
    stand(false);
    EXPECT_EQ(casts, 1);
    stand(true);
    stand(false);
    EXPECT_EQ(casts, 2);

    PostEvent(screen, EventID::UpdateStatusAutoUseSkill, false);
    // The function is empty here, so the subscription is found by its owner and name. It has to go
    // before casts does, which it holds by reference.
    EventManager::HeroSkillUsed -= Callback<int>(screen, "test", {});
    UpdateManager::Instance().OnDestroy();
}
