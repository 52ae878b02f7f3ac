/*
 * Plays a battle by itself, through the same buttons, taps and tower orders that a user's input
 * would reach. OnEnable turns the words in App::player into habits and gathers the plots; from
 * then on Step thinks once in every habits->seconds and spends gold, calls waves, leads heroes and
 * calls gods, in that order. The order of the plots in points is shared by building, branch choice
 * and the valuing of offers, so changing it changes all three. Successful special actions are
 * added to deeds, which Report prints when the battle finishes.
 */
#include "battle/flow/robot_player.h"

#include <cstdio>

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/button_switch_state_reinhard.h"
#include "battle/ui/challenge_rules.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/ui_manager.h"
#include "data/names/tags_layers.h"
#include "engine/core/app.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(RobotPlayer);

using GamePlay::BattleState;

// These names are the words that Read accepts before an equals sign. The player's own name is left
// out, so it cannot be changed that way.
void RobotPlayer::Habits::Describe(Type<Habits>& t) {
    t.Field("towers", &Habits::towers);
    t.Field("idle", &Habits::idle);
    t.Field("call", &Habits::call);
    t.Field("seconds", &Habits::seconds);
    t.Field("choosesPlaces", &Habits::choosesPlaces);
    t.Field("leadsHeroes", &Habits::leadsHeroes);
    t.Field("dragons", &Habits::dragons);
    t.Field("buysBestValue", &Habits::buysBestValue);
    t.Field("branches", &Habits::branches);
    t.Field("skills", &Habits::skills);
    t.Field("skillWorth", &Habits::skillWorth);
    t.Field("movesFlags", &Habits::movesFlags);
    t.Field("early", &Habits::early);
    t.Field("gods", &Habits::gods);
}

std::string RobotPlayer::Read(Habits& habits, std::string_view words) {
    // The values follow the order in which Habits declares its fields: name, towers, idle, call,
    // seconds, choosesPlaces, leadsHeroes. A field inserted among them would shift these rows;
    // whatever a row leaves out keeps its default.
    static const Habits kAll[] = {
        {"weak", "AABAAMABAGAAMB", 0.15f, 0, 3, false, false},
        {"sensible"},
        {"strong", "ABMGAMAGBMAGAM", 0, 0.4f, 0.5f},
        {"random", "", 0, 0.5f, 2, false, true},
    };
    const std::vector<std::string_view> parts = Split(words, ',');
    const auto* known = std::ranges::find(kAll, parts.empty() ? "" : parts[0], &Habits::name);
    if (known == std::end(kAll))
        return "a player is weak, sensible, strong or random, not " + std::string(words);
    // Overwritten before the changes are read, so after a fault in a later word habits is already
    // half changed. OnEnable throws it away then.
    habits = *known;
    for (size_t i = 1; i < parts.size(); ++i) {
        const std::vector<std::string_view> change = Split(parts[i], '=');
        const FieldInfo* field = TypeOf<Habits>().FindField(change[0]);
        // The count is checked before change[1] is read, so a word without an equals sign is
        // answered as a fault.
        if (!field || change.size() != 2 || !field->value->Parse(field->At(&habits), change[1], {}))
            return "a player has no habit " + std::string(parts[i]);
    }
    return "";
}

void RobotPlayer::AddToBattle(SceneObject& battle) {
    if (!App::player.empty() && !battle.Get<RobotPlayer>()) battle.Add<RobotPlayer>();
}

void RobotPlayer::OnEnable() {
    deeds = {};
    habits = Habits();
    if (const std::string fault = Read(*habits, App::player); !fault.empty()) {
        // Without habits he stays in the battle but Step does nothing; the result is still printed
        // at the end.
        habits.reset();
        Log::Error("[Player] " + fault);
    }
    // The battle's own seed makes the shuffle below and the random player's choices repeat when
    // the same battle is run again.
    dice.Seed(BaseGameController::Instance()->seed);
    points.clear();
    for (SceneObject* point : World::Instance().FindTagged(TagConstants::TOWER_POINT))
        points.push_back(point->Get<TowerPointController>());
    // Shuffles from the back: each place swaps with one at or before it, so every order can come
    // up. Players who choose their places keep the order in which the plots were found.
    if (habits && !habits->choosesPlaces)
        for (size_t i = points.size(); i > 1; --i)
            std::swap(points[i - 1], points[static_cast<size_t>(dice.Whole(0, static_cast<int>(i)))]);
    GameController::finished += {this, &RobotPlayer::Report};
}

// The event outlives the battle's objects and would otherwise call a player that is gone.
void RobotPlayer::OnDestroy() { GameController::finished -= {this, &RobotPlayer::Report}; }

// A lesson keeps the user's hands off the field, and the prologue is one from end to end.
static bool IsInLesson() {
    // IsNull is asked first, so that Instance is not called without a scene manager.
    const TutorialLayer* layer =
        SSSceneManager::IsNull() ? nullptr : SSSceneManager::Instance().tutorialUi.Get();
    return layer && !BaseUser::Instance().TutorialData.SkipAllTutorial &&
           (layer->IsInTutorial() || ChosenBattle::IsPrologue());
}

void RobotPlayer::Step() {
    if (!habits || GameController::IsBattleOver() || IsInLesson()) return;
    timeToThink -= static_cast<float>(World::kStep);
    if (timeToThink > 0) return;
    // Set anew rather than added to, so time beyond zero is not carried over. As it starts at
    // zero, the first step that gets this far thinks at once.
    timeToThink = habits->seconds;
    // An empty build order is what marks the random player. He makes one attempt per thought,
    // while the others buy until nothing more suits them; waves, heroes and gods are handled alike
    // for both.
    if (habits->towers.empty())
        ActAtRandom();
    else
        SpendGold();
    CallNextWave();
    LeadHeroes();
    CallGods();
}

void RobotPlayer::SpendGold() {
    bool hasBought = false;
    while (Buy()) hasBought = true;
    // Flags are weighed again after a purchase only, since a new or raised tower can change which
    // spot is covered best.
    if (hasBought && habits->movesFlags) MoveFlags();
}

static bool IsUnlocked(const BaseTower& model) {
    return BattleState::Instance().CheckTowerUnlock(model.id, model.level, model.branch);
}

// The position of a letter is the number of its type, so M is 2. BuildNext turns letters into
// numbers by it and DigitsOf goes the other way.
static constexpr std::string_view kTypes = "ABMGD";  // by TowerType

// What "A01M2" says of a type: the digits after its letter.
static std::string_view DigitsOf(int type, std::string_view text) {
    const size_t letter = text.find(kTypes[static_cast<size_t>(type)]);
    if (letter == text.npos) return "";
    text.remove_prefix(letter + 1);
    // For type 2 "A01M2" gives "2", for type 0 it gives "01", and a type whose letter is missing
    // gives an empty text.
    return text.substr(0, text.find_first_not_of("0123456789"));
}

// What the tower on that plot becomes next, or -1. The plots take the unlocked branches in turn, the same in
// every battle, unless he has one in mind.
int RobotPlayer::ChooseNext(const BaseTower& tower, size_t plot) const {
    std::vector<int> open;
    for (size_t i = 0; i < tower.nextLevelTower.size(); ++i)
        if (IsUnlocked(*tower.nextLevelTower[i])) open.push_back(static_cast<int>(i));
    // A wish counts only where there is a choice, and the digits are compared as a whole: "A2"
    // asks for branch 2, but "A01" matches neither 0 nor 1.
    for (const int branch : open)
        if (open.size() > 1 && DigitsOf(tower.id, habits->branches) == std::to_string(branch)) return branch;
    // With branches 0 and 1 open, plot 3 takes 3 % 2, branch 1. The plot decides and not the dice,
    // so the same tower is offered the same branch at each thought.
    return open.empty() ? -1 : open[plot % open.size()];
}

struct RobotPlayer::Offer {
    int price = 0;
    TowerPointController* point = nullptr;
    int next = -1, skill = -1;
};

// What it adds for its gold: a level makes a tower nearly twice as strong, and most of all at the best place.
float RobotPlayer::ValueForGold(const Offer& offer) const {
    constexpr float kGrowth = 1.9f, kLastPlace = 0.3f;
    const BaseTower& tower = *offer.point->myTower;
    const float first =
        static_cast<float>(TowerManager::Instance()->basicTower[static_cast<size_t>(tower.id)]->cost);
    const float added = offer.next >= 0 ? kGrowth - 1 : habits->skillWorth;
    const auto place = std::ranges::find(points, offer.point, &Ref<TowerPointController>::Get);
    const float part = static_cast<float>(place - points.begin()) / static_cast<float>(points.size());
    // A tower whose type costs 100 at first, now at level 1 on the first plot, offers 100 * 1.9 *
    // 0.9 = 171 for its next level; at a price of 190 that is a value of 0.9. On the sixth of ten
    // plots part is 0.5 and the factor 0.65, which brings it to 0.585.
    return first * std::pow(kGrowth, static_cast<float>(tower.level)) * added * Lerp(1.0f, kLastPlace, part) /
           static_cast<float>(offer.price);
}

bool RobotPlayer::IsTooExpensive(int price) const {
    // With idle at 0.08 and 100 gold, 92 may be spent: a price of 90 passes and 95 does not.
    return static_cast<float>(price) >
           static_cast<float>(BattleState::Instance().Gold()) * (1 - habits->idle);
}

bool RobotPlayer::Buy() {
    const auto built = std::ranges::count_if(points, [](const auto& point) { return !!point->myTower; });
    // Raising waits until every plot has a tower. While one is free and the next tower costs too
    // much, he saves for it and upgrades nothing.
    return built < std::ssize(points) ? BuildNext(static_cast<size_t>(built)) : UpgradeTower();
}

bool RobotPlayer::BuildNext(size_t built) {
    TowerManager& orders = *TowerManager::Instance();
    // The order starts over at its end: with "AG" the fourth tower, built being 3, is a G.
    auto type = kTypes.find(habits->towers[built % habits->towers.size()]);
    constexpr auto kDragon = static_cast<size_t>(TowerType::Dragon);
    // The fifth, tenth and so on, counted by towers standing and not by plot; the letter that the
    // order holds for that turn is passed over.
    if (habits->dragons && built % 5 == 4 && IsUnlocked(*orders.basicTower[kDragon])) type = kDragon;
    // Under a rule he builds no more of a type than he may also raise twice.
    int raisings = 2;
    for (const auto& point : points)
        if (point->myTower && point->myTower->id == static_cast<int>(type))
            raisings += std::max(2 - point->myTower->level, 0);
    if (!IsAllowedByChallenge(type, 1 + raisings))
        type = static_cast<size_t>(type == 0 ? TowerType::Mage : TowerType::Archer);
    if (IsTooExpensive(orders.basicTower[type]->cost)) return false;
    // Buy comes here only while fewer towers than plots are counted, so a free one is found. It is
    // the first in points.
    const auto free = std::ranges::find_if(points, [](const auto& point) { return !point->myTower; });
    return orders.Build(**free, static_cast<int>(type)) || orders.Build(**free, 0);
}

bool RobotPlayer::UpgradeTower() {
    Offer best;
    auto consider = [&](const Offer& offer) {
        // Equal offers do not replace the one held, so the earlier plot wins a tie.
        if (!best.point ||
            (habits->buysBestValue ? ValueForGold(offer) > ValueForGold(best) : offer.price < best.price))
            best = offer;
    };
    for (const auto& point : points) {
        // Needs a tower on every plot, which Buy has made sure of by its count.
        const BaseTower& tower = *point->myTower;
        if (const int next = ChooseNext(tower, static_cast<size_t>(&point - &points.front()));
            next >= 0 && IsAllowedByChallenge(static_cast<size_t>(tower.id), 1))
            consider({tower.nextLevelTower[static_cast<size_t>(next)]->cost, point.Get(), next, -1});
        // A dragon's third skill is its own from the start.
        for (int i = 0; i < std::min(static_cast<int>(tower.mySkills.size()), 2); ++i) {
            const SkillState& skill = tower.mySkills[static_cast<size_t>(i)];
            if (DigitsOf(tower.id, habits->skills).find(std::to_string(i)) == std::string::npos) continue;
            // The price is that of the level to be bought, so the one above the present must still
            // be in the table: at MaxLevel - 1 there is none left to offer.
            if (skill.skill && skill.level < TowerSkillTable::MaxLevel - 1)
                consider({skill.skill->GetPrice(skill.level + 1), point.Get(), -1, i});
        }
    }
    // If the chosen offer costs too much he takes no lesser one but waits. That is how he saves up
    // for the best value.
    if (!best.point || IsTooExpensive(best.price)) return false;
    TowerManager& orders = *TowerManager::Instance();
    // A next of -1 marks an offer of a skill. The count goes up only when the order succeeds, and
    // being above zero then it makes the answer true.
    if (best.next < 0) return orders.UpgradeSkill(*best.point, best.skill) && ++deeds.skills;
    if (!orders.Upgrade(*best.point, best.next)) return false;
    // myTower is read again after the upgrade; a tower with nothing to follow counts as finished.
    deeds.finished += best.point->myTower->nextLevelTower.empty();
    return true;
}

// Where an enemy who is held there is hit by most towers.
void RobotPlayer::MoveFlags() {
    constexpr float kStep = 0.4f;
    for (const auto& point : points) {
        auto* troops = dynamic_cast<TroopTower*>(point->myTower.Get());
        if (!troops) continue;
        auto countTowers = [&](Vec2 place) {
            // Troop towers are left out, this one among them: what counts is who can shoot at the
            // enemies its soldiers hold.
            return std::ranges::count_if(points, [&](const auto& other) {
                const BaseTower* tower = other->myTower.Get();
                return tower && !dynamic_cast<const TroopTower*>(tower) &&
                       Distance(tower->Position(), place) < tower->attackRange;
            });
        };
        Vec2 best = troops->rallyModule.rallyPoint;
        auto most = countTowers(best);
        for (const Path& path : MapController::Instance()->GetPaths()) {
            const std::vector<Vec2>& road = MapController::Instance()->MidLaneOf(path.gateLanes[0]).points;
            // Tries a spot every 0.4 along each stretch: one of length 1 is tried at 0, 0.4 and
            // 0.8, and its end is the start of the next.
            for (size_t i = 1; i < road.size(); ++i)
                for (float way = 0; way < Distance(road[i - 1], road[i]); way += kStep) {
                    const Vec2 place = road[i - 1] + (road[i] - road[i - 1]).Normalized() * way;
                    if (Distance(place, troops->Position()) > troops->rallyRange) continue;
                    // Only a spot with more towers replaces the best, and the search starts from
                    // the present flag. A flag that is as good as any stays, so repeated calls do
                    // not send the troops to and fro.
                    if (const auto towers = countTowers(place); towers > most) most = towers, best = place;
                }
        }
        if (best == troops->rallyModule.rallyPoint) continue;
        troops->HandleOnRallyDone(best, true);
        ++deeds.flags;
    }
}

bool RobotPlayer::ActAtRandom() {
    if (points.empty()) return false;
    TowerPointController& point =
        *points[static_cast<size_t>(dice.Whole(0, static_cast<int>(points.size())))];
    TowerManager& orders = *TowerManager::Instance();
    if (!point.myTower) return orders.Build(point, dice.Whole(0, 5));
    // Of twelve equal chances one sells, two go to a skill and nine to an upgrade. The order may
    // fail, for want of gold for instance, and the thought is then spent.
    switch (dice.Whole(0, 12)) {
        case 0:
            return orders.SellTower(point);
        case 1:
        case 2:
            return orders.UpgradeSkill(point, dice.Whole(0, 2));
        default:
            // Kept to at least 1 so that the dice have a number to give; a tower without a next
            // level is asked for 0.
            return orders.Upgrade(
                point, dice.Whole(0, std::max(static_cast<int>(point.myTower->nextLevelTower.size()), 1)));
    }
}

void RobotPlayer::CallNextWave() {
    if (!GameController::Instance()) return;  // an arena has no waves
    const BattleState& data = BattleState::Instance();
    const int left = GameController::Instance()->waveController->timeRemain;
    // With a countdown of 20 and call at 0.3, most is 14: he calls once 14 or less remain. Before
    // the first wave he does not wait for this.
    const float most = static_cast<float>(data.TimeAutoNextWave) * (1 - habits->call);
    if (data.CurrentWave() > 0 && (habits->call == 0 || static_cast<float>(left) > most)) return;
    // The gold is worth it only to those whose field is clear.
    auto isAlive = [](const Ref<BaseEnemy>& enemy) { return !enemy->IsDead(); };
    // With early at 0 a single living enemy holds him back. Players who do not choose their places
    // skip this test.
    if (habits->choosesPlaces &&
        std::ranges::count_if(EnemySpawner::Instance()->enemiesOnField, isAlive) > habits->early)
        return;
    StartButtonManager* buttons = StartButtonManager::Instance();
    if (!buttons) return;
    for (const auto& button : buttons->startWaveButtons) {
        if (!button->IsActive()) continue;
        // The first touch shows who comes.
        for (int i = 0; i < 2 && button->IsActive(); ++i) button->OnPressed();
        // left was read before the button was pressed, so it still tells whether the countdown was
        // running. One button is enough for a thought.
        deeds.early += left > 0;
        return;
    }
}

// ---- heroes ----

// No tower reaches the edges; who has no lane sits beside the road.
static bool IsOnField(const Ref<BaseEnemy>& enemy) {
    return enemy && !enemy->IsDead() && enemy->ownLane && std::abs(enemy->Position().x) < 9;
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
    const std::vector<Vec2>& points = enemy.ownLane->points;
    // From (0, 0) with (3, 0) and (3, 4) still to come it is 3 + 4 = 7. The enemy must have a
    // lane; a nextPoint below zero counts as the first point, and one past the end leaves 0.
    for (auto i = static_cast<size_t>(std::max(enemy.nextPoint, 0)); i < points.size(); ++i)
        way += Distance(std::exchange(from, points[i]), points[i]);
    return way;
}

struct Crowd {
    int size = 0;  // a boss is a crowd by himself
    Vec2 place;    // when a skill that is cast now lands
};

// Around one of those whom he can reach.
template <class F>
static Crowd FindCrowd(F canReach) {
    constexpr float kTogether = 1.2f, kCastTime = 0.5f;
    Crowd most;
    const auto& enemies = EnemySpawner::Instance()->enemiesOnField;
    for (const auto& enemy : enemies) {
        if (!IsWorthASkill(enemy) || !canReach(*enemy)) continue;
        int size = 0;
        // The enemy counts himself too, and his neighbours count even when canReach would refuse
        // them. A boss with two others close by makes 3 + 1 + 1 = 5.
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
    // When the press before it did not leave the screen waiting for a target, the tap is dropped,
    // as it might otherwise hit something else.
    if (UIManager::Instance()->MyUIState() == UI_STATE::TARGET)
        camera.EventOnTap(camera.WorldToScreen(place));
}

// Reinhard holds the road on foot, and takes to the air while he is badly hurt.
static void ChooseStance(HeroButton& button) {
    auto* stance = button.Object().GetInChildren<ButtonSwitchStateReinhard>();
    if (!stance || !stance->Get<Button>()->isInteractable) return;
    const float health = button.hero->HealthPercent();
    // The gap between the two limits keeps him from switching at each thought: at 0.6 he stays as
    // he is, in the air or on foot.
    if (button.hero->IsType(UnitType::FLY) ? health > 0.8f : health < 0.4f) stance->OnClickBtnSwitchState();
}

void RobotPlayer::LeadHeroes() {
    UIManager* screen = UIManager::Instance();
    if (!screen || screen->isLock || !CameraController::Instance()) return;
    for (const Ref<HeroButton>& button : screen->listBtnHero) {
        // Cast is tried before leadsHeroes is looked at, so a hero who is not led still uses his
        // skill. One who has just cast, or is about to, is not sent elsewhere.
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
    const BaseSkillHero* skill = hero.skillModule->OrderedSkill();
    float& waited = skillWaits[hero.id];
    // The wait starts over whenever the skill is not ready, so patience is counted afresh for each
    // use.
    if (!skill || !skillButton || !skillButton->isAvailable) return waited = 0, false;
    if (skillButton->isOrdered) return true;  // he is on his way to cast it
    // Adds a whole thought, as this runs once per thought for each hero; calling it more often
    // would shorten his patience.
    waited += habits->seconds;
    // A skill without an aim helps in a fight that has begun.
    if (!skill->needsPlace && !hero.target) return false;
    const float reach = skill->needsPlace ? std::max(skill->range, kStepAside) : hero.attackRange;
    const Crowd crowd = FindCrowd([&](const BaseEnemy& enemy) {
        return CanHit(hero, enemy) && Distance(enemy.Position(), hero.Position()) <= reach;
    });
    // Three are wanted at first, two once he has waited 5 seconds and one from 10 on, but never
    // none. A boss alone counts as three and is enough at once.
    if (crowd.size < std::max(3 - static_cast<int>(waited / kPatience), 1)) return false;
    // With charges left the button has chosen itself again.
    if (!skillButton->isSelected || UIManager::Instance()->MyUIState() != UI_STATE::TARGET)
        skillButton->OnPressed();
    if (skill->needsPlace) TouchMap(crowd.place);
    return true;
}

// Who has nothing to do goes to meet the enemy that has come furthest; who shoots keeps his distance.
void RobotPlayer::Send(HeroButton& button) {
    constexpr float kUnderTowers = 0.75f;  // of a road: before that the towers cannot help him
    const BaseHero& hero = *button.hero;
    // A hero who fights, walks or casts keeps his order, so a new thought does not call him off.
    if (hero.target || hero.myState == StateUnit::MOVE || hero.myState == StateUnit::SKILL) return;
    const BaseEnemy* foremost = nullptr;
    float least = 0;
    for (const auto& enemy : EnemySpawner::Instance()->enemiesOnField) {
        if (!IsOnField(enemy) || !CanHit(hero, *enemy)) continue;
        const float way = WayLeft(*enemy);
        // Passes over enemies who still have three quarters of their road before them; of the
        // rest, the one with the least way left is chosen.
        if (way < kUnderTowers * enemy->ownLane->length && (!foremost || way < least))
            foremost = enemy.Get(), least = way;
    }
    if (!foremost) return;
    const float walk = Distance(hero.Position(), foremost->Position()) / std::max(hero.moveSpeed, 0.1f);
    // Both walk towards each other, so half the enemy's way is reckoned. Over a distance of 6 at a
    // hero speed of 2 the walk takes 3 seconds; an enemy of speed 1 is met 1.5 ahead, and an
    // attack range of 2 adds 1.4, which makes 2.9.
    const float ahead = (foremost->IsMoving() ? foremost->moveSpeed * walk / 2 : 0) + 0.7f * hero.attackRange;
    // Held back to 3 before the end of the lane, and to 0 when less than that is left.
    const Vec2 place = foremost->PointOnLaneAt(std::min(ahead, std::max(least - 3, 0.0f)));
    // So short a way is not worth an order, which would otherwise be given again at each thought.
    if (Distance(place, hero.Position()) < 1) return;
    button.OnPressed();
    TouchMap(place);
}

// Upon a crowd that has come past the middle of its road. Who helps towers is called to those beside it.
void RobotPlayer::CallGods() {
    constexpr int kCrowd = 5;
    InventoryButton* bag = InventoryButton::Instance();
    if (!bag || habits->gods.empty()) return;
    const Crowd crowd =
        FindCrowd([](const BaseEnemy& enemy) { return WayLeft(enemy) < enemy.ownLane->length / 2; });
    if (crowd.size < kCrowd) return;
    // The order of the digits is the order of preference. Each digit is the place of the item's
    // button and the number of its power alike, and one call ends the thought.
    for (const char god : habits->gods) {
        ItemButton& power = *bag->myItemButton[static_cast<size_t>(god - '0')];
        const PowerItem* stock = BaseUser::Instance().ProgressData.GetPower(god - '0');
        if (!power.isAvailable || !stock || stock->quantity <= 0) continue;
        Vec2 place = crowd.place;
        // Starts from the crowd's own place and moves to the nearest plot that has a tower. With
        // no tower standing, the crowd's place is kept.
        if (power.myItem->IsForTowers())
            for (float nearest = 1e6; const auto& point : points)
                if (const float way = Distance(point->Object().WorldPosition(), crowd.place);
                    point->myTower && way < nearest)
                    nearest = way, place = point->myTower->Position();
        bag->OnPressed();
        power.OnPressed();
        TouchMap(place);
        // Counted when the button is no longer available after the tap, which shows that the call
        // went through and not merely that it was pressed.
        deeds.gods += !power.isAvailable;
        return;
    }
}

void RobotPlayer::Report(const BattleResult& result) {
    std::printf("map %d: %s, %d lives, %d stars, %d gold, %d s\n", result.MapId,
                result.IsVictory ? "victory" : "defeat", result.LivesLeft, result.IsVictory ? result.Star : 0,
                result.RemainingGold, result.StageDuration);
    std::printf("  %d towers finished, %d levels of skills, %d flags moved, %d waves called early, %d gods\n",
                deeds.finished, deeds.skills, deeds.flags, deeds.early, deeds.gods);
    // Output to a pipe or file is buffered, so the lines are pushed out now and can be read while
    // further battles run.
    std::fflush(stdout);
}
