#include "battle/visuals/crowd_layout.h"

#include <algorithm>
#include <utility>

#include "battle/map/geometry.h"
#include "battle/units/base_unit.h"
#include "engine/animation/puppet.h"
#include "engine/draw/presence.h"
#include "engine/physics/ground.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(CrowdMember);
REGISTER_COMPONENT(CrowdLayout);

namespace {

constexpr Vec2 kElbowRoom{0.88f, 0.605f};               // wider than a bar, and half as high as a figure
constexpr float kStride = 0.2f;                         // seconds between two looks around
constexpr float kGivingWay = 1.6f, kComingBack = 0.7f;  // parts a second; with more a dense crowd trembles
constexpr float kPace = 1.5f;                           // rooms a second: nobody hops
constexpr float kAtRest = 0.08f;                        // or heroes without room glide for a minute
constexpr float kFollowSpeed = 2.5f;                    // rooms a second
constexpr size_t kLargestCrowd = 150;  // among more there is no room to give, and looking for it is dear

// In rooms.
constexpr float kNeighbour = 1.5f;                          // who counts as standing close by
constexpr float kRoomOfHero = 1.5f, kRoomOfSoldier = 1.3f;  // from enemies; a boss has a hero's
constexpr float kDuel = 0.7f;                               // of that room is left to whom he fights
constexpr float kReach = 1.9f;                              // how far the largest makes somebody give way
constexpr Vec2 kHides{0.9f, 1.9f};  // how far beside and behind it a figure hides others

// Enemies who have stopped spread along the road.
constexpr float kFarther = 2, kSlower = 0.5f;  // times as far from their places, and as fast back to them
constexpr float kMoreRoom = 0.3f;              // for each of two, as part of the usual

// In depth, which is a tenth of the height on the field.
constexpr float kInFront = 0.02f;  // as far as two of them may stray from their places
constexpr float kBeforeWalkers = 0.12f;
constexpr float kInSight = 0.02f, kAboveRoofs = 0.26f, kAboveAll = 0.38f, kBehindTheLiving = -0.06f;
constexpr Color kInTheRear{0.81f, 0.78f, 0.89f, 1};
const Color kBossRim = Color::FromHex(0xFF4A3A);  // his bar's red, so he is not taken for one of ours

enum class Side { Hero, Soldier, Enemy };

struct Fighter {
    const CrowdMember* elbows;
    BaseUnit* unit;
    Presence* presence;
    Side side = Side::Enemy;
    bool standsOut = false;  // stays bright and in front
    bool isBoss = false;     // on foot, and to be stopped
    bool isFlier = false;    // drawn above roofs
    float height = 1;        // of the figure, from 1 for a man to 1.5
    Vec2 ownShift;           // where it is drawn when it has room
    Vec2 speed;              // of its picture, in rooms a second
    Vec2 step;               // since the last look around, in rooms
    Vec2 heading;            // of its last step
    float rear = 0;          // of an enemy: how many stand before it, from 0 to 1
    float stopped = 0;       // of an enemy: from 0 to 1, some time after its last step
    Vec2 followed;           // of a soldier: as far beside its place whom he fights is drawn, in rooms
    // As the last look around found him, in rooms: two men who are 1 apart do not touch.
    Vec2 standsAt;
    float order = 0;
    Vec2 drawnAt;
    Vec2 push;
    // Who stands close by.
    int neighbours = 0, ahead = 0;
    bool isHeldByHero = false;

    bool IsOurs() const { return side != Side::Enemy; }
    bool IsWalking() const { return step != Vec2{}; }
    Vec2 Within(Vec2 shift) const;
    bool LeavesRoad(Vec2 shift) const;
    void FollowOpponent();
    void Settle();
    void Show() const;
    void ApplyShock(float age) const;
};
std::vector<Fighter> fighters;

// Where the ground was struck last.
struct Shock {
    Vec2 place;
    double time = 0;
    bool isFelt = false;
} shock;

Vec2 InRooms(Vec2 way) {
    constexpr Vec2 kRooms{1 / kElbowRoom.x, 1 / kElbowRoom.y};
    return way * kRooms;
}

Vec2 Within(Vec2 shift, float leeway) {
    const float distance = shift.SqrLength();
    return distance > leeway * leeway ? shift * (leeway / std::sqrt(distance)) : shift;
}

// What moves somebody away who is nearer than that.
Vec2 Push(Vec2 way, float sqrDistance, float room) {
    return sqrDistance > 0 ? way * (room / std::sqrt(sqrDistance) - 1) : Vec2{room, 0};
}

// Of one side, who touch give way to each other.
void Part(Fighter& one, Fighter* first, const Fighter* end) {
    const Vec2 place = one.drawnAt, heading = one.heading;
    const float height = one.height;
    const bool isHero = one.side == Side::Hero;
    Vec2 push;
    int neighbours = 0, ahead = 0;
    for (Fighter* other = first; other != end; ++other) {
        const Vec2 way = other->drawnAt - place;
        const float distance = way.SqrLength();
        if (distance >= kNeighbour * kNeighbour) continue;
        ++neighbours, ++other->neighbours;
        ahead += Dot(way, heading) > 0.2f;
        other->ahead += Dot(way, other->heading) < -0.2f;
        const float room = (height + other->height) / 2 * (1 + kMoreRoom * (one.stopped + other->stopped));
        if (distance >= room * room || (isHero && other->side == Side::Hero)) continue;
        const Vec2 away = Push(way, distance, room);
        push += away;
        other->push += away;
    }
    one.push -= push;
    one.neighbours += neighbours;
    one.ahead += ahead;
}

// Two heroes stand and walk side by side, and pass each other with room between them, or one would hide the
// other.
void StepAside(Fighter& one, Fighter& other) {
    constexpr float kBeside = 1.2f, kPassing = 0.1f;
    const auto isClose = [](Vec2 way) { return std::abs(way.x) < kHides.y && std::abs(way.y) < kHides.y; };
    const Vec2 way = other.drawnAt - one.drawnAt, course = one.step - other.step;
    if (!isClose(way) && !isClose(way - course)) return;  // nor will they be by the next look around
    const bool isPassing = course.SqrLength() > kPassing * kPassing;
    const Vec2 middle = (one.drawnAt + other.drawnAt) / 2 * kElbowRoom;
    const auto hasRoom = [middle](float side) {
        return Ground::CanStand(middle, middle + Vec2{side * kBeside / 2 * kElbowRoom.x, 0});
    };
    const Vec2 beside = isPassing                   ? Vec2{course.y, -course.x}.Normalized()
                        : hasRoom(-1) && hasRoom(1) ? Vec2{1, 0}
                        : way == Vec2{}             ? Vec2{0, 1}
                                                    : way.Normalized();
    const float apart = Dot(way, beside);
    if (std::abs(apart) >= kBeside) return;
    const Vec2 push = beside * (3 * (apart < 0 ? -kBeside - apart : kBeside - apart));
    one.push -= push;
    other.push += push;
}

// How near somebody has to be drawn so that this enemy does not hide him.
inline float InFrontOf(const Fighter& enemy, Vec2 way) {
    const Vec2 reach = kHides * enemy.height;
    if (std::abs(way.x) >= reach.x || std::abs(way.y) >= reach.y) return 0;
    return enemy.presence->near - way.y * kElbowRoom.y / 10 + kInFront;
}

// Enemies make room for one of ours and for their boss. These come before whatever would hide them: heroes
// and bosses before roofs too, a soldier before walkers and the boss whom he holds.
void MakeRoomForHeroes(Fighter& one, Fighter* first, const Fighter* end) {
    const float free = one.side == Side::Soldier ? kRoomOfSoldier : kRoomOfHero;
    float near = kInSight;
    for (Fighter* enemy = first; enemy != end; ++enemy) {
        const Vec2 way = enemy->drawnAt - one.drawnAt;
        if (std::abs(way.x) >= kReach || enemy == &one) continue;
        const bool isDuel = one.unit->target == enemy->unit;
        const float distance = way.SqrLength();
        const float room = free * (1 + enemy->height) / 2 * (isDuel ? kDuel : 1);
        enemy->isHeldByHero |= one.side == Side::Hero && enemy->unit->target == one.unit;
        if (distance < room * room) enemy->push += Push(way, distance, room) * 1.6f;
        const float most = enemy->isBoss ? kAboveAll : kBeforeWalkers;
        if (one.side == Side::Soldier) near = std::max(near, std::min(InFrontOf(*enemy, way), most));
        if (!one.isBoss && distance < kNeighbour * kNeighbour) ++one.neighbours, ++enemy->neighbours;
    }
    one.presence->near = one.side == Side::Hero ? kAboveAll : one.isBoss ? kAboveRoofs : near;
}

// So that nothing blinks when somebody comes or goes.
void Slide(float& value, float aim) { value += std::clamp(aim - value, -0.24f, 0.24f); }

// Nobody is pushed out of the picture.
Vec2 Fighter::Within(Vec2 shift) const {
    constexpr float kMostAside = VisibleField::kMostAside / kElbowRoom.x;
    shift = followed + ::Within(shift - followed, elbows->leeway * Lerp(1.0f, kFarther, stopped));
    const float most = std::max(std::abs(standsAt.x), kMostAside);
    return {std::clamp(shift.x, -most - standsAt.x, most - standsAt.x), shift.y};
}

bool Fighter::LeavesRoad(Vec2 shift) const {
    constexpr float kEdge = 0.2f;  // he may stand on it
    const Vec2 place = standsAt * kElbowRoom, way = shift * kElbowRoom,
               inwards = place - way.Normalized() * kEdge;
    return Ground::CanStand(inwards, inwards) && !Ground::CanStand(inwards, place + way);
}

// A soldier goes along with whom he fights, so that a crowd parts into duels.
void Fighter::FollowOpponent() {
    constexpr float kArm = 1.5f;
    const BaseUnit* opponent = IsWalking() ? nullptr : unit->target.Get();
    const bool isDuel =
        opponent && InRooms(opponent->Position() - unit->Position()).SqrLength() < kArm * kArm;
    const Vec2 aim = isDuel ? InRooms(opponent->DrawnShift()) : Vec2{};
    followed += ::Within(aim - followed, kFollowSpeed * kStride);
}

// What the last look around has found out becomes visible, over the time until the next one.
void Fighter::Settle() {
    if (unit->isDead) {
        speed = {};
        presence->near = IsOurs() || unit->IsBoss() ? 0 : kBehindTheLiving;
        return Show();
    }
    if (side == Side::Soldier) FollowOpponent();
    Slide(stopped, IsOurs() || isBoss || isHeldByHero || IsWalking() ? 0.0f : 1.0f);
    const Vec2 shift = InRooms(presence->shift), wayBack = InRooms(ownShift) + followed - shift;
    const float back = kComingBack * Lerp(1.0f, kSlower, stopped);
    const Vec2 wanted = Within(shift + (push * kGivingWay + wayBack * back) * kStride);
    // Half of the last speed stays, or strong pushes make a crowd tremble. Heroes would sway.
    const Vec2 kept = side == Side::Hero ? Vec2{} : speed * kStride;
    Vec2 aim = Within((shift + wanted + kept) / 2);
    if (aim.SqrLength() > shift.SqrLength() && LeavesRoad(aim)) {
        const Vec2 along[] = {{shift.x, aim.y}, {aim.x, shift.y}, shift};
        const auto* free = std::ranges::find_if_not(along, [this](Vec2 to) { return LeavesRoad(to); });
        aim = free == std::end(along) ? shift * 0.8f : *free;
    }
    speed = ::Within((aim - shift) / kStride, kPace);
    if (side == Side::Hero && speed.SqrLength() < kAtRest * kAtRest) speed = {};
    Slide(unit->crowd, std::clamp(static_cast<float>(neighbours - 1) / 3, 0.0f, 1.0f));
    if (!IsOurs() && !standsOut) Slide(rear, std::min(static_cast<float>(ahead) / 2, 1.0f));
    Show();
}

void Fighter::Show() const {
    Puppet* figure = unit->myAnimSkeleton.Get();
    if (!figure) return;
    figure->color = Lerp(Color{}, kInTheRear, rear);
    if (isBoss) figure->rim = kBossRim.WithAlpha(unit->isDead ? 0 : 1);
}

void Fighter::ApplyShock(float age) const {
    constexpr float kSpeed = 11, kJump = 0.36f, kLook = 1.1f;  // units a second; seconds
    Puppet* figure = unit->myAnimSkeleton.Get();
    if (!figure) return;
    figure->pose = {};
    const Vec2 way = shock.place - unit->Position();
    const float distance = way.Length(), since = age - distance / kSpeed;
    if (since < 0 || since > kLook || unit->isDead) return;
    const bool facesRight = figure->Object().Transform().x.x > 0;
    if (std::abs(way.x) > 0.5f && facesRight != (way.x > 0)) figure->pose.scale.x = -1;
    if (since > kJump) return;
    const float part = since / kJump;
    const float height = 4 * part * (1 - part) / (1 + distance / 6);
    figure->pose.offset.y = 0.45f * height;
    figure->pose.turn = 14 * height;  // backwards
}

}  // namespace

void CrowdMember::Describe(Type<CrowdMember>& t) {
    t.Base<Component>();
    t.Field("leeway", &CrowdMember::leeway);
    t.Field("standsOut", &CrowdMember::standsOut);
}

void CrowdMember::OnEnable() {
    Fighter one{this, Get<BaseUnit>(), Get<Presence>()};
    one.ownShift = one.presence->shift;
    one.height = std::clamp(one.unit->headEffectOffset.y, 1.0f, 1.5f);
    one.unit->crowd = 0;
    if (!one.unit->AsEnemy()) one.side = one.unit->IsType(UnitType::HERO) ? Side::Hero : Side::Soldier;
    one.isFlier = one.unit->IsType(UnitType::FLY);
    one.isBoss = one.unit->IsBoss() && !one.isFlier && one.unit->CanBeStruckBack();
    one.standsOut = standsOut || one.isFlier || one.unit->IsBoss();
    one.presence->near = one.side == Side::Hero ? kAboveAll
                         : one.isFlier          ? kAboveRoofs
                         : one.standsOut        ? kInSight
                                                : 0;
    one.Show();
    if (Puppet* figure = one.unit->myAnimSkeleton.Get()) figure->pose = {};
    fighters.push_back(one);
}

void CrowdMember::OnDisable() {
    std::erase_if(fighters, [this](const Fighter& one) { return one.elbows == this; });
}

void CrowdLayout::OnWake() {
    fighters.reserve(4 * kLargestCrowd);
    shock = {};  // that of the last battle
}

void CrowdLayout::Frame() {
    const double now = World::Instance().DrawnTime();
    const float seconds = std::min(static_cast<float>(now - std::exchange(lastTime, now)), kStride);
    if (shock.isFelt) {
        constexpr float kOver = 3;
        const auto age = static_cast<float>(now - shock.time);
        for (const Fighter& one : fighters) one.ApplyShock(age);
        shock.isFelt = age < kOver;
    }
    if (seconds <= 0 || fighters.size() > kLargestCrowd) return;
    if (now >= nextCheck) {
        nextCheck = now + kStride;
        ArrangeCrowd();
    }
    for (Fighter& one : fighters) one.presence->shift += one.speed * kElbowRoom * seconds;
}

void CrowdLayout::ShakeCrowd(Vec2 place) { shock = {place, World::Instance().DrawnTime(), true}; }

void CrowdLayout::ForEachWalker(const std::function<void(Vec2 middle, float height)>& visit) {
    for (const Fighter& one : fighters)
        if (one.side != Side::Hero && !one.isFlier && !one.unit->isDead)
            visit(one.unit->EffectPoint() + one.presence->shift, one.height);
}

void CrowdLayout::ArrangeCrowd() {
    // Ours before enemies, each side row by row, as high as a room and from left to right: so who touches
    // stands close by in the same row or in the next. They nearly stand in that order already, for nobody
    // gets far between two looks.
    constexpr float kRow = 100;             // more rooms than the field is wide
    constexpr float kEnemies = 100 * kRow;  // more rows than it is high
    constexpr float kNowhere = 1e9f;
    for (Fighter& one : fighters) {
        const Vec2 place = InRooms(one.unit->Position());
        const Vec2 step = place - std::exchange(one.standsAt, place);
        const float length = step.SqrLength();
        const bool isWalking = length > 1e-6f && length < 1;
        one.step = isWalking ? step : Vec2{};
        if (isWalking) one.heading = step.Normalized();
        one.drawnAt = place + InRooms(one.presence->shift);
        one.push = {};
        one.neighbours = one.ahead = 0;
        one.isHeldByHero = false;
        const auto row = static_cast<float>(static_cast<int>(one.drawnAt.y + kRow / 2));
        one.order = one.unit->isDead ? kNowhere : (one.IsOurs() ? 0 : kEnemies) + row * kRow + one.drawnAt.x;
    }
    for (size_t i = 1; i < fighters.size(); ++i)
        for (size_t j = i; j > 0 && fighters[j].order < fighters[j - 1].order; --j)
            std::swap(fighters[j], fighters[j - 1]);

    Fighter* const first = fighters.data();
    const auto from = [first](float order) {
        return std::lower_bound(first, first + fighters.size(), order,
                                [](const Fighter& one, float wanted) { return one.order < wanted; });
    };
    Fighter *const enemies = from(kEnemies), *const end = from(kNowhere);
    Fighter *right = first, *above = first, *aboveRight = first;
    const auto advance = [end](Fighter*& to, float order) {
        while (to != end && to->order < order) ++to;
    };
    for (Fighter* one = first; one != end; ++one) {
        advance(right, one->order + kNeighbour);
        advance(above, one->order + kRow - kNeighbour);
        advance(aboveRight, one->order + kRow + kNeighbour);
        Part(*one, one + 1, right);
        Part(*one, above, aboveRight);
    }
    constexpr float kFarthest = 2 * kRow + kReach;
    for (Fighter* one = first; one != end; ++one) {
        const float order = one->order + (one->IsOurs() ? kEnemies : 0);
        if (one->IsOurs() || one->isBoss)
            MakeRoomForHeroes(*one, from(order - kFarthest), from(order + kFarthest));
        for (Fighter* other = one + 1; one->side == Side::Hero && other < enemies; ++other)
            if (other->side == Side::Hero) StepAside(*one, *other);
    }
    for (Fighter& one : fighters) one.Settle();
}
