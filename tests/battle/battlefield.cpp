/*
 * Sets up a campaign battle under a fixed seed and gives tests direct control of it. The
 * constructor loads the scene, waits until the game is ready, picks a point of the road as the
 * spot and sorts the plots by distance from it; Build and Send both depend on that. Sent enemies
 * note their hits in blows, which tests read after stepping the world with Run or RunUntil.
 * CheckSkills puts these pieces together, with a new battle for each skill and level.
 */
#include "battle/battlefield.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/enemies/enemy_skill.h"
#include "battle/fight.h"
#include "battle/towers/tower_manager.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_manager.h"

Battlefield::Battlefield(std::vector<int> heroes, int mapId) {
    // The former listener is kept for the destructor. Until then, any line that is not plain
    // information fails the running test.
    listenerBefore = std::exchange(Log::listener, [](Log::Level level, std::string_view line) {
        if (level != Log::Level::Info) ADD_FAILURE() << line;
    });
    DataStorage::Instance().LoadData();
    App::seed = 7;
    ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, mapId, 0);
    StartAsPlayer({});
    ChosenBattle::selectedHeroes = std::move(heroes);
    LoadScene("GamePlay", world.Root());
    GameController& game = *GameController::Instance();
    game.PlayGame();
    EXPECT_TRUE(RunUntil([&] { return game.isReady; }));

    // The middle of the road, so that there is room to both sides.
    const MapController& map = *MapController::Instance();
    // Points into the map's own data, so it holds only while the scene lives.
    lane = &map.LaneOf(0, static_cast<int>(LANE::MID));
    // Skips the first quarter and takes half of the points: of 40 points, those with index 10 to
    // 29.
    const std::span middle =
        std::span(lane->points).subspan(lane->points.size() / 4, lane->points.size() / 2);
    auto nearest = [&](const TowerPointController* plot) {
        return std::ranges::min(middle, {},
                                [&](Vec2 point) { return Distance(point, plot->Object().WorldPosition()); });
    };
    world.Root().ForEach<TowerPointController>([&](TowerPointController& plot) { plots.push_back(&plot); });
    // The plot closest to the middle stretch decides, and the spot is a copy of its nearest road
    // point. Send finds that point again by exact comparison.
    spot = nearest(std::ranges::min(
        plots, {}, [&](auto* plot) { return Distance(nearest(plot), plot->Object().WorldPosition()); }));
    // Stable, so plots at equal distance keep their scene order and Build chooses the same ones in
    // each run.
    std::ranges::stable_sort(plots, {},
                             [&](auto* plot) { return Distance(spot, plot->Object().WorldPosition()); });
}

// These settings are shared by the whole process and would reach the next test. The world is a
// member and is torn down after this body, when the former listener already hears the log.
Battlefield::~Battlefield() {
    Log::listener = listenerBefore;
    BaseUser::Forget();
    PlayerView::SetCurrent(nullptr);
    BaseData::Instance().RenewHeroStats(-1);
}

// Takes the first empty plot in order of distance, so at least one must be free.
BaseTower& Battlefield::Build(TowerType type, int level, int branch) {
    TowerPointController& plot = **std::ranges::find_if(plots, [](auto* free) { return !free->myTower; });
    BaseTower& tower = *TowerSpawner::Instance()->TakeTower(static_cast<int>(type), level, branch);
    plot.defaultRallyPoint = spot;
    plot.myTower = &tower;
    tower.SetPosition(plot.Object().WorldPosition());
    tower.InitTower(&plot);
    EventManager::OnNewTowerBuilt(&tower);
    return tower;
}

void Battlefield::Buy(BaseTower& tower, int skill, int level) {
    // Buys one level at a time: from level 1 to 3 it upgrades twice, and a tower that already has
    // the level is left as it is.
    for (int had = tower.GetSkillLevel(skill); had < level; ++had) tower.UpgradeTowerSkill(skill);
}

void Battlefield::Sell(BaseTower& tower) { TowerManager::Instance()->SellTower(*tower.myPoint); }

BaseEnemy& Battlefield::Send(int id, float ahead) {
    BaseEnemy& enemy = *EnemySpawner::Instance()->TakeEnemy(id);
    enemy.Init(lane);
    // First the way from the start of the road to the enemy, then what is left of it within one
    // segment. With points at 0, 2 and 8, the spot at 2 and 1 ahead, it is 3, then 1 in the second
    // segment, so the enemy stands at 3.
    float way = ahead;
    for (size_t i = 0; lane->points[i] != spot; ++i) way += Distance(lane->points[i], lane->points[i + 1]);
    size_t from = 0;
    // The checked access throws when the wanted place lies beyond the end of the road.
    for (; way > Distance(lane->points[from], lane->points.at(from + 1)); ++from)
        way -= Distance(lane->points[from], lane->points[from + 1]);
    const Vec2 heading = (lane->points[from + 1] - lane->points[from]).Normalized();
    enemy.PutBehindPoint(static_cast<int>(from), lane->points[from] + heading * way);
    enemy.EndHiding();
    const Callback<const Hit&> note(&enemy, "blows", [this](const Hit& hit) {
        blows.push_back({hit, Now()});
    });
    // Removed before it is added, so an enemy object that already carries the note does not record
    // each hit twice.
    enemy.OnTakeDamage -= note;
    enemy.OnTakeDamage += note;
    EventManager::OnNewEnemySpawned(&enemy);
    return enemy;
}

BaseEnemy& Battlefield::Stand(float ahead, int id) {
    BaseEnemy& enemy = Send(id, ahead);
    // Set after Send, so that these values replace the enemy's own.
    enemy.maxHealth = enemy.health = kHealth;
    enemy.maxMoveSpeed = enemy.moveSpeed = 0;
    enemy.maxArmor = enemy.armor = enemy.maxResistance = enemy.resistance = 0;
    for (const Ref<BaseSkillEnemy>& skill : enemy.skills) skill->SetReady(false);
    return enemy;
}

void Battlefield::Kill(BaseUnit& unit) {
    unit.EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::MELEE, &unit, &unit});
}

void Battlefield::Run(float seconds) {
    RunUntil([] { return false; }, seconds);
}

bool Battlefield::RunUntil(const std::function<bool()>& isDone, float seconds) {
    // The condition is tested before each frame and once more at the end, so one that already
    // holds costs no frame and one met by the last frame still counts.
    for (uint64_t i = World::StepsIn(seconds); i > 0 && !isDone(); --i) world.RunFrame(World::kStep, 1);
    return isDone();
}

void ExpectTold(const BaseTower& tower, int skill, int level, const std::vector<std::string>& phrases) {
    TowerSkillTable& data = *tower.mySkills[static_cast<size_t>(skill)].skill;
    const std::string text = data.GetDetails(
        fmt::format("tower/tower_skill_details_{}_{}_{}", tower.id, tower.RowOfType(), skill), level);
    for (std::string phrase : phrases) {
        // Each pass replaces one {column} by its value at this level: if damage is 40, "{damage}
        // damage" becomes "40 damage".
        for (size_t from; (from = phrase.find('{')) != std::string::npos;) {
            const size_t length = phrase.find('}') - from;
            phrase.replace(from, length + 1,
                           FormatFloat(data.Value(phrase.substr(from + 1, length - 1), level)));
        }
        EXPECT_NE(text.find(phrase), std::string::npos) << '"' << text << "\" lacks \"" << phrase << '"';
    }
}

void CheckSkills(const std::vector<SkillCase>& cases) {
    for (const SkillCase& row : cases)
        for (int level = 0; level < TowerSkillTable::MaxLevel; ++level) {
            SCOPED_TRACE(ToText(row.type) + " branch " + std::to_string(row.branch) + ", skill " +
                         std::to_string(row.skill) + " at level " + std::to_string(level + 1));
            Battlefield field(row.heroes);
            if (row.prepare) row.prepare(field);
            BaseTower& tower = field.Build(row.type, 3, row.branch);
            // The loop counts levels from 0, as the table does, while a tower's bought levels
            // count from 1.
            Battlefield::Buy(tower, row.skill, level + 1);
            ASSERT_EQ(tower.GetSkillLevel(row.skill), level + 1);
            if (!row.told.empty()) ExpectTold(tower, row.skill, level, row.told);
            row.check({field, tower, *tower.mySkills[static_cast<size_t>(row.skill)].skill, level});

            // A check may have sold the tower itself.
            if (tower.Object().IsActive()) Battlefield::Sell(tower);
            if (!row.heroes.empty()) continue;  // they fight on
            // Gives whatever is still in flight or burning 25 seconds to end; only hits of the 5
            // seconds after that count against the sale.
            field.Run(25);
            field.blows.clear();
            field.Run(5);
            EXPECT_TRUE(field.blows.empty()) << "it still hits after the sale";
            field.world.Root().ForEach<BaseUnit>([](BaseUnit& unit) {
                for (const auto& effect : unit.myEffects)
                    EXPECT_FALSE(effect) << effect->Object().name << " still lies on " << unit.Object().name;
            });
        }
}
