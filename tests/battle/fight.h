// Whole battles, fought to their end by one of the program's own players.
#pragma once
#include <fmt/format.h>

#include "battle/bullets/base_bullet.h"
#include "battle/bullets/timed_area.h"
#include "battle/effects/dynamic_effect.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/gods/base_god.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/expected_player.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/robot_player.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/heroes/roster/lucius.h"
#include "battle/map/map_controller.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/names/pool_ids.h"
#include "data/player_view.h"
#include "data/records/maps.h"
#include "data/settings.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/scene/scene_file.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

// A new player, who has all that.
inline void StartAsPlayer(const ExpectedPlayer& owner) {
    BaseUser::Forget();
    Preferences::Instance().DeleteAll();  // nothing is left of the battle before
    BaseUser::Instance().LoadData();
    owner.Become();
}

// One battle, and who fights it.
struct Match {
    int map = 1;
    std::string player = "sensible";  // with changes of his habits, as "sensible,towers=AG"
    uint64_t seed = 1;
    int speed = 12;
    DifficultyType difficulty = DifficultyType::NORMAL;
    float strength = 1;                   // how many times as healthy all enemies are
    std::optional<ExpectedPlayer> owner;  // none: what such a player has there without paying
    bool hasAllTowers = false;            // also the third branches and the dragons
    GameMode mode = GameMode::CAMPAIGN;   // on hell that is a challenge
    std::function<void()> prepare = {};   // what else the mode needs, once the player is there
    std::function<void()> watch = {};     // twice a second while it is fought
};

struct Result {
    BattleResult data;
    RobotPlayer::Deeds deeds;
    std::string course;  // what happened when, to the last number
    std::string faults;  // what must not happen in any battle
};

inline ExpectedPlayer OwnerOf(const Match& match) {
    if (match.owner) return *match.owner;
    ExpectedPlayer owner = Settings<ExpectedPlayers>().At(match.map, match.difficulty);
    // The weak player has missed some of what he could own by then, the strong one nothing.
    const auto [upgrades, level] = match.player.starts_with("weak")     ? std::pair(0.7f, 0.85f)
                                   : match.player.starts_with("strong") ? std::pair(1.15f, 1.05f)
                                                                        : std::pair(1.0f, 1.0f);
    owner.upgrades = static_cast<int>(std::lround(upgrades * static_cast<float>(owner.upgrades)));
    owner.heroLevel = static_cast<int>(std::lround(level * static_cast<float>(owner.heroLevel)));
    if (match.difficulty == DifficultyType::HELL)
        for (const ChallengeData* row : BaseData::Instance().GetTableRows<TableKind::ChallengeMode>())
            for (const ChallengeCondition& rule : row->conditions)
                if (row->mapId == match.map && rule.conditionType == ChallengeConditionType::HERO_USE)
                    owner.heroes.resize(static_cast<size_t>(rule.conditionValue));
    return owner;
}

// Any heroes at any level with any upgrades, by the match's seed. Most enemies are weakened, or he who does
// anything would never see the last waves.
inline void RollOwner(Match& match, size_t heroes = 3) {
    Random dice;
    dice.Seed(match.seed);
    match.strength = 1.0f / static_cast<float>(1 << dice.Whole(0, 4));
    match.hasAllTowers = dice.Whole(0, 2) == 1;
    ExpectedPlayer& owner = match.owner.emplace();
    owner.heroLevel = dice.Whole(1, 26);
    owner.upgrades = dice.Whole(0, 200);
    while (owner.heroes.size() < heroes) {
        const int hero = dice.Whole(0, static_cast<int>(HeroType::None));
        if (hero != static_cast<int>(HeroType::Asura) && std::ranges::count(owner.heroes, hero) == 0)
            owner.heroes.push_back(hero);
    }
}

// Looks at the field every ten seconds, for what cannot be and for who has got stuck.
class Referee {
  public:
    void CheckField(Result& result) {
        const GamePlay::BattleState& state = GamePlay::BattleState::Instance();
        if (state.Gold() < 0 || state.LivesLeft() < 0 || state.LivesLeft() > state.StartLives)
            result.faults += fmt::format("{} gold, {} lives\n", state.Gold(), state.LivesLeft());
        result.course += fmt::format("{}: {} {}", state.CurrentWave(), state.Gold(), state.LivesLeft());
        std::map<const BaseUnit*, Sight> now;
        auto see = [&](const BaseUnit& unit, bool hasToGoOn, int mostLooks) {
            if (!std::isfinite(unit.health + unit.Position().x + unit.Position().y))
                result.faults += unit.Object().name + " has lost its numbers\n";
            if (!hasToGoOn) return;
            const Sight& before = seen[&unit];
            const bool isSame = before.place == unit.Position() && before.health == unit.health;
            now[&unit] = {unit.Position(), unit.health, isSame ? before.looks + 1 : 0};
            if (now[&unit].looks == mostLooks)
                result.faults += fmt::format("{} is stuck at {} {} in wave {}\n", unit.Object().name,
                                             unit.Position().x, unit.Position().y, state.CurrentWave());
        };
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField) {
            result.course += fmt::format(" {}@{}/{}", enemy->id, enemy->Position().x, enemy->health);
            see(*enemy, enemy->maxMoveSpeed > 0, 4);
            // Who still hits somebody is not stuck: no tower may reach him, and his victim may heal.
            const Callback<const Hit&> hits(enemy.Get(), "referee",
                                            [this, unit = enemy.Get()](const Hit&) { seen[unit].looks = 0; });
            enemy->OnDealDamage -= hits;
            enemy->OnDealDamage += hits;
        }
        for (const BaseHero* hero : HeroSpawner::Instance()->LivingHeroes())
            see(*hero, hero->myState != StateUnit::IDLE && hero->myState != StateUnit::REST && !hero->target,
                9);
        seen = std::move(now);
        result.course += "\n";
    }

    // Every second. One who stops under the towers is shot down long before `CheckField` would miss him.
    void CheckWalkers(Result& result) {
        constexpr int kMostGlances = 4;  // longer than a rage or a cast on the road
        std::map<const BaseUnit*, Sight> now;
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField) {
            const bool isHeld =
                enemy->isStunned || enemy->isRooted || enemy->isTaunted || enemy->moveSpeed <= 0;
            if (!enemy->IsMoving() || enemy->IsDead() || enemy->isHunting || isHeld) continue;
            const Sight& before = walkers[enemy.Get()];
            const int looks = before.place == enemy->Position() ? before.looks + 1 : 0;
            now[enemy.Get()] = {.place = enemy->Position(), .looks = looks};
            if (looks == kMostGlances)
                result.faults += fmt::format("{} does not walk on at {} {}\n", enemy->Object().name,
                                             enemy->Position().x, enemy->Position().y);
        }
        walkers = std::move(now);
    }

    // Once the last shots have landed, everything that was lent rests again. Those who have overrun the place
    // are struck down first, and so are those whose duel no tower reached until the battle was called won.
    static void CheckAfterEnd(World& world, Result& result) {
        const bool hasSurvivors =
            !result.data.IsVictory || result.data.StageDuration > 720 || BattleMode::Current().quitEndsBattle;
        if (GameController* game = GameController::Instance()) game->waveController->StopWaves();
        // Dragon and host go on from their seats after a defeat.
        std::vector<BaseEnemy*> seated;
        world.Root().ForEach<BaseEnemy>([&](BaseEnemy& enemy) {
            if (hasSurvivors && enemy.maxMoveSpeed <= 0 && !enemy.ownLane) seated.push_back(&enemy);
        });
        for (BaseEnemy* enemy : seated) enemy->Object().SetActive(false);
        for (int second = 0; second < (hasSurvivors ? 45 : 30); ++second) {
            if (hasSurvivors && second < 15) EnemySpawner::Instance()->KillAllEnemies();
            world.SetTimeScale(10);
            for (int frame = 0; frame < 6; ++frame) world.RunFrame(World::kStep);
        }
        auto rests = [&](Component& lent) { result.faults += lent.Object().name + " is still out\n"; };
        world.Root().ForEach<BaseEnemy>([&](BaseEnemy& enemy) {
            // The dragon stays on her shelf, and a god in his arena.
            if (enemy.maxMoveSpeed > 0 && !dynamic_cast<IGod*>(&enemy)) rests(enemy);
        });
        int courage = 0;
        world.Root().ForEach<BaseBullet>([&](BaseBullet& bullet) {
            if (bullet.id == BulletIdConstants::SILVAN_HUNTER_SKILL1_BULLET) return;  // a trap waits
            if (dynamic_cast<IGod*>(bullet.target.Get())) return;  // who stays is still shot at
            // Lucius gives courage to the whole field as long as he lives.
            const bool isCourage = bullet.id == BulletIdConstants::CIRCLE_COLLIDER &&
                                   bullet.area->Get<CircleArea>()->radius == LuciusSkill3::kAuraRadius;
            if (!isCourage || ++courage > 1) rests(bullet);
        });
        world.Root().ForEach<BaseEffect>([&](BaseEffect& effect) {
            if (effect.id == EffectIdConstants::SELECT_HERO) return;  // it waits until somebody is chosen
            // Pools that are left hurt a troop just now.
            if (effect.id == EffectIdConstants::ENEMY_DEAD_EXPLODE ||
                effect.id == EffectIdConstants::SILVER_KNIGHT_LOOSE_BUTTON)
                return;
            // Auras and poisonous pools keep theirs on the living.
            const auto* laid = dynamic_cast<DynamicEffect*>(&effect);
            if (laid && laid->target && !laid->target->IsDead()) return;
            if (effect.Object().Parent() == &EffectSpawner::Instance()->Object()) rests(effect);
        });
    }

  private:
    struct Sight {
        Vec2 place;
        float health = 0;
        int looks = 0;  // for so many nothing has changed
    };
    std::map<const BaseUnit*, Sight> seen, walkers;
};

inline Result Fight(const Match& match) {
    World world;
    DataStorage::Instance().LoadData();
    App::player = match.player;
    App::seed = match.seed;
    const bool isChallenge = match.mode == GameMode::CAMPAIGN && match.difficulty == DifficultyType::HELL;
    ChosenBattle::Choose(isChallenge ? GameMode::CHALLENGE : match.mode, match.difficulty, match.map, 0);
    StartAsPlayer(OwnerOf(match));
    if (match.hasAllTowers)
        for (int tower = 0; tower <= static_cast<int>(UnlockTowerPurpleType::EarthDragon); ++tower)
            BaseUser::Instance().ShopData.GivePurpleTower(static_cast<UnlockTowerPurpleType>(tower));
    if (match.prepare) match.prepare();
    // An enemy has its table's health times 1 + map / 40 + one of these.
    BuildSettings& limits = BuildSettings::Instance();
    const std::pair bonuses(limits.AddPercentMaxHealthEnemy, limits.AddPercentMaxHealthEnemyBoss);
    for (float* bonus : {&limits.AddPercentMaxHealthEnemy, &limits.AddPercentMaxHealthEnemyBoss})
        *bonus += (match.strength - 1) * (1 + static_cast<float>(match.map) / 40 + *bonus);

    Result result;
    auto listenerBefore = std::exchange(Log::listener, [&](Log::Level level, std::string_view line) {
        if (level != Log::Level::Info) (result.faults += line) += "\n";
    });
    LoadScene(BattleMode::Current().scene, world.Root());
    BaseGameController& game = *BaseGameController::Instance();
    game.PlayGame();

    bool isOver = false;
    Callback<const BattleResult&> finish(&game, "test", [&](const BattleResult& data) {
        result.data = data;
        isOver = true;
    });
    GameController::finished += finish;
    for (int frame = 0; !game.isReady && frame < 600; ++frame) world.RunFrame(World::kStep);
    const uint64_t start = world.StepCount();
    Referee referee;
    world.On(Turn::Update) += Callback<>(&game, "test", [&] {
        const uint64_t step = world.StepCount() - start;
        if (!isOver && step % 30 == 0 && match.watch) match.watch();
        if (!isOver && step % 60 == 0) referee.CheckWalkers(result);
        if (!isOver && step % 600 == 0) referee.CheckField(result);
    });
    // Scenes within a battle set their own speed.
    for (int frame = 0; game.isReady && !isOver && frame < 1500 * 60 / match.speed; ++frame) {
        if (world.TimeScale() > 0) world.SetTimeScale(static_cast<float>(match.speed));
        world.RunFrame(World::kStep);
    }
    GameController::finished -= finish;
    if (const auto* robot = game.Get<RobotPlayer>()) result.deeds = robot->deeds;
    if (!isOver) result.faults += "it does not end\n";
    if (isOver) Referee::CheckAfterEnd(world, result);
    Log::listener = listenerBefore;
    std::tie(limits.AddPercentMaxHealthEnemy, limits.AddPercentMaxHealthEnemyBoss) = bonuses;
    App::player.clear();
    BaseUser::Forget();
    PlayerView::SetCurrent(nullptr);
    BaseData::Instance().RenewHeroStats(-1);
    return result;
}

// How many times as healthy all enemies could be before he loses every second battle. Each victory makes them
// healthier and each defeat less so, by a step that shrinks whenever his luck turns.
inline float Margin(Match match, int battles) {
    float step = 0.24f, sum = 0;
    std::optional<bool> hasWon;
    for (int i = 0; i < battles; ++i, ++match.seed) {
        const bool wins = Fight(match).data.IsVictory;
        if (hasWon == !wins) step = std::max(step / 2, 0.03f);
        hasWon = wins;
        match.strength *= std::exp(wins ? step : -step);
        if (i >= battles / 2) sum += match.strength;
    }
    return sum / static_cast<float>(battles - battles / 2);
}
