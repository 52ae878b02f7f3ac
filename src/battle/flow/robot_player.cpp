#include "battle/flow/robot_player.h"

#include <cstdio>

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/check_condition_service.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/button_switch_state_reinhard.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/ui_manager.h"
#include "data/names/tags_layers.h"
#include "engine/core/app.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_ui.h"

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

// A lesson keeps the user's hands off the field, and the prologue is one from end to end.
static bool IsInLesson() {
    const TutorialUi* layer = TutorialUi::Find();
    return layer && !TutorialManager::IsSkipped() &&
           (layer->IsInTutorial() || StartGameData::IsFirstTutorial());
}

void RobotPlayer::Step() {
    if (!habits || GameController::IsEndGame() || IsInLesson()) return;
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

// Whether the rules of a challenge allow so many more buildings or raisings of that type.
static bool KeepsRules(size_t type, int more) {
    if (!BattleMode::Current().hasChallenges) return true;
    const MapDataUse now = CheckConditionService::Instance().GetConditionData();
    MapDataUse then = now;
    *std::array{&then.archer, &then.barrack, &then.mage, &then.golem, &then.dragon}[type] += more;
    for (const ChallengeData* row : BaseData::Instance().GetAllLocalData<LocalDataType::ChallengeMode>())
        if (row->mapId == StartGameData::selectedMapId)
            for (const ChallengeCondition& rule : row->conditions)
                if (rule.IsPass(now) && !rule.IsPass(then)) return false;
    return true;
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
        // Under a rule he builds no more of a type than he may also raise twice.
        auto hasRoom = [&] {
            int raisings = 2;
            for (const auto& point : points)
                if (point->myTower && point->myTower->id == static_cast<int>(type))
                    raisings += std::max(2 - point->myTower->level, 0);
            return KeepsRules(type, 1 + raisings);
        };
        if (!hasRoom()) type = static_cast<size_t>(type == 0 ? TowerType::Mage : TowerType::Archer);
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
        if (const int next = ChooseNext(tower, static_cast<size_t>(&point - &points.front()));
            next >= 0 && KeepsRules(static_cast<size_t>(tower.id), 1))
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
    auto isAlive = [](const Ref<BaseEnemy>& enemy) { return !enemy->IsDead(); };
    if (habits->choosesPlaces && std::ranges::any_of(EnemySpawner::Instance()->poolEnemyActive, isAlive))
        return;
    StartButtonManager* buttons = StartButtonManager::Instance();
    if (!buttons) return;
    for (const auto& button : buttons->btnInUsed) {
        if (!button->IsActive()) continue;
        // The first touch shows who comes.
        for (int i = 0; i < 2 && button->IsActive(); ++i) button->OnPressed();
        return;
    }
}

// ---- heroes ----

// No tower reaches the edges; who has no lane sits beside the road.
static bool IsOnField(const Ref<BaseEnemy>& enemy) {
    return enemy && !enemy->IsDead() && enemy->path && std::abs(enemy->Position().x) < 9;
}

// In an arena nobody has one.
static bool IsWorthASkill(const Ref<BaseEnemy>& enemy) {
    return BattleMode::Current().isArena ? enemy && enemy->IsActive() && !enemy->IsDead() : IsOnField(enemy);
}

static bool CanHit(const BaseHero& hero, const BaseEnemy& enemy) {
    return hero.attackRange > 0 || !enemy.IsType(UnitType::FLY);
}

static float WayLeft(const BaseEnemy& enemy) {
    float way = 0;
    Vec2 from = enemy.Position();
    const std::vector<Vec2>& points = enemy.path->points;
    for (auto i = static_cast<size_t>(std::max(enemy.nextPoint, 0)); i < points.size(); ++i)
        way += Distance(std::exchange(from, points[i]), points[i]);
    return way;
}

struct Crowd {
    int size = 0;  // a boss is a crowd by himself
    Vec2 place;    // when a skill that is cast now lands
};

static Crowd FindCrowd(const BaseHero& hero, float reach) {
    constexpr float kTogether = 1.2f, kCastTime = 0.5f;
    Crowd most;
    const auto& enemies = EnemySpawner::Instance()->poolEnemyActive;
    for (const auto& enemy : enemies) {
        if (!IsWorthASkill(enemy) || !CanHit(hero, *enemy) ||
            Distance(enemy->Position(), hero.Position()) > reach)
            continue;
        int size = 0;
        for (const auto& other : enemies)
            if (IsWorthASkill(other) && Distance(other->Position(), enemy->Position()) < kTogether)
                size += other->IsBoss() ? 3 : 1;
        if (size > most.size) most = {size, enemy->GetFuturePosition(kCastTime)};
    }
    return most;
}

// Whatever waits for a place on the map gets this one.
static void TouchMap(Vec2 place) {
    CameraController& camera = *CameraController::Instance();
    if (UIManager::Instance()->MyUIState() == UI_STATE::TARGET)
        camera.EventOnTap(camera.WorldToScreen(place));
}

// Reinhard holds the road on foot, and takes to the air while he is badly hurt.
static void ChooseStance(HeroButton& button) {
    auto* stance = button.Object().GetInChildren<ButtonSwitchStateReinhard>();
    if (!stance || !stance->Get<Button>()->isInteractable) return;
    const float health = button.hero->HealthPercent();
    if (button.hero->IsType(UnitType::FLY) ? health > 0.8f : health < 0.4f) stance->OnClickBtnSwitchState();
}

void RobotPlayer::LeadHeroes() {
    UIManager* screen = UIManager::Instance();
    if (!screen || screen->isLock || !CameraController::Instance()) return;
    for (const Ref<HeroButton>& button : screen->listBtnHero) {
        if (!button->hero || button->hero->IsDead() || Cast(*button) || !habits->leadsHeroes) continue;
        ChooseStance(*button);
        Send(*button);
    }
}

// At a crowd; the longer none has come, the fewer will do.
bool RobotPlayer::Cast(HeroButton& button) {
    constexpr float kStepAside = 2.5f;  // so far he walks for a skill that hits where he stands
    constexpr float kPatience = 5;      // seconds for each enemy less
    const BaseHero& hero = *button.hero;
    SkillButton* skillButton = button.mySkill.Get();
    const BaseSkillHero* skill = hero.skillModule->GetSkillCurrent();
    float& waited = skillWaits[hero.id];
    if (!skill || !skillButton || !skillButton->isAvailable) return waited = 0, false;
    if (skillButton->hasClick) return true;  // he is on his way to cast it
    waited += habits->seconds;
    // A skill without an aim helps in a fight that has begun.
    if (!skill->moveToUse && !hero.target) return false;
    const Crowd crowd =
        FindCrowd(hero, skill->moveToUse ? std::max(skill->range, kStepAside) : hero.attackRange);
    if (crowd.size < std::max(3 - static_cast<int>(waited / kPatience), 1)) return false;
    // With charges left the button has chosen itself again.
    if (!skillButton->isSelected || UIManager::Instance()->MyUIState() != UI_STATE::TARGET)
        skillButton->OnPressed();
    if (skill->moveToUse) TouchMap(crowd.place);
    return true;
}

// Who has nothing to do goes to meet the enemy that has come furthest; who shoots keeps his distance.
void RobotPlayer::Send(HeroButton& button) {
    constexpr float kUnderTowers = 0.75f;  // of a road: before that the towers cannot help him
    const BaseHero& hero = *button.hero;
    if (hero.target || hero.myState == StateUnit::MOVE || hero.myState == StateUnit::SKILL) return;
    const BaseEnemy* foremost = nullptr;
    float least = 0;
    for (const auto& enemy : EnemySpawner::Instance()->poolEnemyActive) {
        if (!IsOnField(enemy) || !CanHit(hero, *enemy)) continue;
        const float way = WayLeft(*enemy);
        if (way < kUnderTowers * enemy->path->length && (!foremost || way < least))
            foremost = enemy.Get(), least = way;
    }
    if (!foremost) return;
    const float walk = Distance(hero.Position(), foremost->Position()) / std::max(hero.moveSpeed, 0.1f);
    const float ahead = (foremost->IsMove() ? foremost->moveSpeed * walk / 2 : 0) + 0.7f * hero.attackRange;
    const Vec2 place = foremost->GetDistancePosition(std::min(ahead, std::max(least - 3, 0.0f)));
    if (Distance(place, hero.Position()) < 1) return;
    button.OnPressed();
    TouchMap(place);
}

void RobotPlayer::Report(const RewardGamePlayData& result) {
    std::printf("map %d: %s, %d lives, %d stars, %d gold, %d s\n", result.MapId,
                result.IsVictory ? "victory" : "defeat", result.LifePoint, result.IsVictory ? result.Star : 0,
                result.RemainingGold, result.StageDuration);
    std::fflush(stdout);
}
