#include "battle/flow/robot_player.h"

#include <cstdio>

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/ui_manager.h"
#include "data/names/tags_layers.h"
#include "engine/core/app.h"

REGISTER_COMPONENT(RobotPlayer);

using GamePlay::GameData;

const RobotPlayer::Habits* RobotPlayer::Find(std::string_view name) {
    static constexpr Habits kAll[] = {
        {"weak", "AABAAMABAGAAMB", 0.15f, 0, 3, false, false},
        {"sensible", "ABMAGAMBAGMAAM", 0.08f, 0.3f, 1, true, true},
        {"strong", "ABMGAMAGBMAGAM", 0, 0.4f, 0.5f, true, true},
        {"random", "", 0, 0.5f, 2, false, true},
    };
    for (const Habits& habits : kAll)
        if (habits.name == name) return &habits;
    return nullptr;
}

void RobotPlayer::Join(SceneObject& battle) {
    if (Find(App::player) && !battle.Get<RobotPlayer>()) battle.Add<RobotPlayer>();
}

void RobotPlayer::OnEnable() {
    habits = Find(App::player);
    dice.Seed(BaseGameController::Instance()->seed);
    points.clear();
    for (SceneObject* point : Scene().FindTagged(TagConstants::TOWER_POINT))
        points.push_back(point->Get<TowerPointController>());
    if (habits && !habits->choosesPlaces)
        for (size_t i = points.size(); i > 1; --i)
            std::swap(points[i - 1], points[static_cast<size_t>(dice.Whole(0, static_cast<int>(i)))]);
    GameController::finished += {this, &RobotPlayer::Report};
}

void RobotPlayer::OnDestroy() { GameController::finished -= {this, &RobotPlayer::Report}; }

void RobotPlayer::Step() {
    if (!habits || GameController::IsEndGame()) return;
    timeToThink -= static_cast<float>(World::kStep);
    if (timeToThink > 0) return;
    timeToThink = habits->seconds;
    if (habits->towers.empty())
        BuyAnything();
    else
        Spend();
    CallWave();
    LeadHeroes();
}

void RobotPlayer::Spend() {
    while (Buy()) {
    }
}

static bool IsUnlocked(const BaseTower& model) {
    return GameData::Instance().CheckTowerUnlock(model.id, model.level, model.branch);
}

// What the tower on that plot becomes next, or -1. The plots take the unlocked branches in turn, the same in
// every battle.
static int ChooseNext(const BaseTower& tower, size_t plot) {
    std::vector<int> open;
    for (size_t i = 0; i < tower.nextLevelTower.size(); ++i)
        if (IsUnlocked(*tower.nextLevelTower[i])) open.push_back(static_cast<int>(i));
    return open.empty() ? -1 : open[plot % open.size()];
}

bool RobotPlayer::Buy() {
    const float gold = static_cast<float>(GameData::Instance().Gold()) * (1 - habits->idle);
    auto isDear = [&](int price) { return static_cast<float>(price) > gold; };
    TowerManager& orders = *TowerManager::Instance();
    size_t built = 0;
    for (const auto& point : points) built += point->myTower ? 1 : 0;
    if (built < points.size()) {
        auto type = std::string_view("ABMG").find(habits->towers[built % habits->towers.size()]);
        // Whoever has dragons gives them every fifth plot.
        constexpr auto kDragon = static_cast<size_t>(TowerType::Dragon);
        if (built % 5 == 4 && IsUnlocked(*orders.basicTower[kDragon])) type = kDragon;
        if (isDear(orders.basicTower[type]->cost)) return false;
        for (const auto& point : points)
            if (!point->myTower)
                return orders.Build(*point, static_cast<int>(type)) || orders.Build(*point, 0);
    }
    // The cheapest that would make a tower better.
    struct Offer {
        int price = 0;
        TowerPointController* point = nullptr;
        int next = -1, skill = -1;
    } best;
    auto consider = [&](const Offer& offer) {
        if (!best.point || offer.price < best.price) best = offer;
    };
    for (const auto& point : points) {
        const BaseTower& tower = *point->myTower;
        if (const int next = ChooseNext(tower, static_cast<size_t>(&point - &points.front())); next >= 0)
            consider({tower.nextLevelTower[static_cast<size_t>(next)]->cost, point.Get(), next, -1});
        // A dragon's third skill is its own from the start.
        for (int i = 0; i < std::min(static_cast<int>(tower.mySkills.size()), 2); ++i) {
            const Skills& skill = tower.mySkills[static_cast<size_t>(i)];
            if (skill.skill && skill.level < BaseSkill::MaxLevel - 1)
                consider({skill.skill->GetPrice(skill.level + 1), point.Get(), -1, i});
        }
    }
    if (!best.point || isDear(best.price)) return false;
    return best.next >= 0 ? orders.Upgrade(*best.point, best.next)
                          : orders.UpgradeSkill(*best.point, best.skill);
}

bool RobotPlayer::BuyAnything() {
    if (points.empty()) return false;
    TowerPointController& point =
        *points[static_cast<size_t>(dice.Whole(0, static_cast<int>(points.size())))];
    TowerManager& orders = *TowerManager::Instance();
    if (!point.myTower) return orders.Build(point, dice.Whole(0, 5));
    switch (dice.Whole(0, 12)) {
        case 0:
            return orders.Sell(point);
        case 1:
        case 2:
            return orders.UpgradeSkill(point, dice.Whole(0, 2));
        default:
            return orders.Upgrade(
                point, dice.Whole(0, std::max(static_cast<int>(point.myTower->nextLevelTower.size()), 1)));
    }
}

void RobotPlayer::CallWave() {
    if (!GameController::Instance()) return;  // an arena has no waves
    const GameData& data = GameData::Instance();
    const int left = GameController::Instance()->waveController->timeRemain;
    const float most = static_cast<float>(data.TimeAutoNextWave) * (1 - habits->call);
    if (data.CurrentWave() > 0 && (habits->call == 0 || static_cast<float>(left) > most)) return;
    // The gold is worth it only to those whose field is clear.
    if (habits->choosesPlaces && GameController::Instance()->activeEnemy > 0) return;
    StartButtonManager* buttons = StartButtonManager::Instance();
    if (!buttons) return;
    for (const auto& button : buttons->btnInUsed) {
        if (!button->IsActive()) continue;
        // The first touch shows who comes.
        for (int i = 0; i < 2 && button->IsActive(); ++i) button->OnPressed();
        return;
    }
}

// Where most enemies stand together within reach, and how many they are.
static int FindCrowd(Vec2 from, float reach, Vec2& place) {
    constexpr float kTogether = 1.2f;
    int most = 0;
    const auto& enemies = EnemySpawner::Instance()->poolEnemyActive;
    for (const auto& enemy : enemies) {
        if (!enemy || enemy->IsDead() || Distance(enemy->Position(), from) > reach) continue;
        if (std::abs(enemy->Position().x) > 8.5f) continue;  // no tower reaches the edges
        int count = 0;
        for (const auto& other : enemies)
            count += other && !other->IsDead() && Distance(other->Position(), enemy->Position()) < kTogether;
        if (count > most) most = count, place = enemy->Position();
    }
    return most;
}

void RobotPlayer::LeadHeroes() {
    UIManager* screen = UIManager::Instance();
    CameraController* camera = CameraController::Instance();
    if (!screen || !camera) return;
    // Whatever waits for a place on the map gets this one.
    auto touch = [&](Vec2 place) {
        if (screen->MyUIState() == UI_STATE::TARGET) camera->EventOnTap(camera->WorldToScreen(place));
    };
    for (const Ref<HeroButton>& button : screen->listBtnHero) {
        BaseHero* hero = button->hero.Get();
        if (!hero || hero->IsDead()) continue;
        Vec2 crowd;
        SkillButton* skill = button->mySkill.Get();
        if (skill && skill->isAvailable && !skill->isSelected && FindCrowd(hero->Position(), 4, crowd) >= 3) {
            skill->OnPressed();
            touch(crowd);
        } else if (habits->leadsHeroes && hero->enemyInSight.empty() && hero->myState != StateUnit::MOVE &&
                   FindCrowd(hero->Position(), 7, crowd) > 0 && Distance(crowd, hero->Position()) > 2) {
            button->OnPressed();
            touch(crowd);
        }
    }
}

void RobotPlayer::Report(const RewardGamePlayData& result) {
    std::printf("map %d: %s, %d lives, %d stars, %d gold, %d s\n", result.MapId,
                result.IsVictory ? "victory" : "defeat", result.LifePoint, result.IsVictory ? result.Star : 0,
                result.RemainingGold, result.StageDuration);
    std::fflush(stdout);
}
