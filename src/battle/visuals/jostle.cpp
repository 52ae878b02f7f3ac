#include "battle/visuals/jostle.h"

#include <algorithm>
#include <utility>

#include "battle/units/base_unit.h"
#include "engine/animation/puppet.h"
#include "engine/draw/presence.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Elbows);
REGISTER_COMPONENT(Jostle);

namespace {

constexpr Vec2 kElbowRoom{0.88f, 0.605f};            // wider than a bar, and half as high as a figure
constexpr float kGivingWay = 2, kComingBack = 1.5f;  // parts a second
constexpr float kStride = 0.148f;  // seconds between two looks around; longer ones make a dense crowd tremble
constexpr size_t kLargestCrowd = 150;  // among more there is no room to give, and looking for it is dear

// In rooms.
constexpr float kNeighbour = 1.5f;                          // who counts as standing close by
constexpr float kRoomOfHero = 1.5f, kRoomOfSoldier = 1.3f;  // from enemies; a boss has a hero's
constexpr float kReach = 1.9f;                              // how far the largest makes somebody give way
constexpr Vec2 kHides{0.9f, 1.9f};  // how far beside and behind it a figure hides others

// In depth, which is a tenth of the height on the field.
constexpr float kInFront = 0.004f;
constexpr float kBeforeGuards = 0.1f, kBeforeBosses = 0.12f;
constexpr float kInSight = 0.02f, kAboveRoofs = 0.26f, kAboveAll = 0.45f, kBehindTheLiving = -0.06f;
constexpr Color kInTheRear{0.81f, 0.78f, 0.89f, 1};

enum class Side { Hero, Soldier, Enemy };

struct Fighter {
    const Elbows* elbows;
    BaseUnit* unit;
    Presence* presence;
    Side side = Side::Enemy;
    bool isWatched = false;  // stays bright and in front
    bool isBoss = false;     // on foot
    float height = 1;        // of the figure, from 1 for a man to 1.5
    Vec2 ownShift;           // where it is drawn when it has room
    Vec2 speed;              // of its picture, a second
    Vec2 heading;            // of its last step
    float rear = 0;          // of an enemy: how many stand before it, from 0 to 1
    // As the last look around found him, in rooms: two men who are 1 apart do not touch.
    Vec2 standsAt;
    float order = 0;
    Vec2 drawnAt;
    Vec2 push;
    // Who stands close by.
    int neighbours = 0, ahead = 0;

    bool IsOurs() const { return side != Side::Enemy; }
    void Settle();
    void Show() const;
    void FeelShock(float age) const;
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

// What moves somebody away who is nearer than that.
Vec2 Push(Vec2 way, float room) {
    const float distance = way.Length();
    return distance > 0 ? way * ((room - distance) / distance) : Vec2{room, 0};
}

// Two of one side who touch give way to each other.
inline void Part(Fighter& one, Fighter& other) {
    const Vec2 way = other.drawnAt - one.drawnAt;
    const float distance = way.SqrLength();
    if (distance >= kNeighbour * kNeighbour || one.IsOurs() != other.IsOurs()) return;
    ++one.neighbours, ++other.neighbours;
    if (Dot(way, one.heading) > 0.2f) ++one.ahead;
    if (Dot(way, other.heading) < -0.2f) ++other.ahead;
    const float room = (one.height + other.height) / 2;
    if (distance >= room * room) return;
    const Vec2 push = Push(way, room);
    one.push -= push;
    other.push += push;
}

// Of two heroes one would hide behind the other.
void StepAside(Fighter& one, const Fighter& other, Vec2 way) {
    constexpr float kBeside = 1.2f;
    if (&one == &other || std::abs(way.x) >= kBeside || std::abs(way.y) >= kHides.y) return;
    const float apart = other.standsAt.x - one.standsAt.x;  // who passes by comes out on the other side
    const bool isLeft = apart > 0 || (apart == 0 && &one < &other);
    one.push.x += 3 * (isLeft ? way.x - kBeside : way.x + kBeside);
}

// How near somebody has to be drawn so that this enemy does not hide him.
inline float InFrontOf(const Fighter& enemy, Vec2 way) {
    const Vec2 reach = kHides * enemy.height;
    if (std::abs(way.x) >= reach.x || std::abs(way.y) >= reach.y) return 0;
    return enemy.presence->near - way.y * kElbowRoom.y / 10 + kInFront;
}

// Enemies make room for one of ours and for their boss, who come before those that would hide them: a hero
// before fliers and roofs too, the others before walkers.
void StandFree(Fighter& one, Fighter* first, Fighter* end) {
    const bool isHero = one.side == Side::Hero;
    const float free = one.side == Side::Soldier ? kRoomOfSoldier : kRoomOfHero;
    float near = kInSight;
    for (Fighter* enemy = first; enemy != end; ++enemy) {
        const Vec2 way = enemy->drawnAt - one.drawnAt;
        if (std::abs(way.y) >= 3 || std::abs(way.x) >= kReach) continue;
        if (isHero && enemy->side == Side::Hero) StepAside(one, *enemy, way);
        if (enemy->IsOurs() || enemy == &one) continue;
        const float distance = way.SqrLength(), room = free * (1 + enemy->height) / 2;
        if (distance < room * room) enemy->push += Push(way, room) * 1.6f;
        near = std::max(near, InFrontOf(*enemy, way));
        if (one.isBoss) continue;
        if (distance < kNeighbour * kNeighbour) ++one.neighbours, ++enemy->neighbours;
    }
    one.presence->near = isHero ? kAboveAll : std::min(near, one.isBoss ? kBeforeGuards : kBeforeBosses);
}

Vec2 Within(Vec2 shift, float leeway) { return shift / std::max(1.0f, shift.Length() / leeway); }

// So that nothing blinks when somebody comes or goes.
void Slide(float& value, float aim) { value += std::clamp(aim - value, -0.18f, 0.18f); }

// What the last look around has found out becomes visible, over the time until the next one.
void Fighter::Settle() {
    if (unit->isDead) {
        speed = {};
        presence->near = IsOurs() || unit->IsBoss() ? 0 : kBehindTheLiving;
        return Show();
    }
    const Vec2 shift = InRooms(presence->shift), wayBack = InRooms(ownShift) - shift;
    const Vec2 wanted = Within(shift + (push * kGivingWay + wayBack * kComingBack) * kStride, elbows->leeway);
    // Half of the last speed stays, or strong pushes make a crowd tremble.
    const Vec2 aim = Within(shift + (wanted - shift + InRooms(speed) * kStride) / 2, elbows->leeway);
    speed = (aim - shift) / kStride * kElbowRoom;
    Slide(unit->crowd, std::clamp(static_cast<float>(neighbours - 1) / 3, 0.0f, 1.0f));
    if (!IsOurs() && !isWatched) Slide(rear, std::min(static_cast<float>(ahead) / 2, 1.0f));
    Show();
}

void Fighter::Show() const {
    Puppet* figure = unit->myAnimSkeleton.Get();
    if (!figure) return;
    figure->color = Lerp(Color{}, kInTheRear, rear);
}

void Fighter::FeelShock(float age) const {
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

void Elbows::Describe(Type<Elbows>& t) {
    t.Base<Component>();
    t.Field("leeway", &Elbows::leeway);
    t.Field("isWatched", &Elbows::isWatched);
}

void Elbows::OnEnable() {
    Fighter one{this, Get<BaseUnit>(), Get<Presence>()};
    one.ownShift = one.presence->shift;
    one.height = std::clamp(one.unit->effectHeadPoint.y, 1.0f, 1.5f);
    one.unit->crowd = 0;
    if (!one.unit->AsEnemy()) one.side = one.unit->IsType(UnitType::HERO) ? Side::Hero : Side::Soldier;
    const bool isFlier = one.unit->IsType(UnitType::FLY);
    one.isBoss = one.unit->IsBoss() && !isFlier;
    one.isWatched = isWatched || isFlier || one.isBoss;
    one.presence->near = one.side == Side::Hero ? kAboveAll
                         : isFlier              ? kAboveRoofs
                         : one.isWatched        ? kInSight
                                                : 0;
    one.Show();
    if (Puppet* figure = one.unit->myAnimSkeleton.Get()) figure->pose = {};
    fighters.push_back(one);
}

void Elbows::OnDisable() {
    std::erase_if(fighters, [this](const Fighter& one) { return one.elbows == this; });
}

void Jostle::OnWake() {
    fighters.reserve(4 * kLargestCrowd);
    shock = {};  // that of the last battle
}

void Jostle::Frame() {
    const double now = Scene().DrawnTime();
    const float seconds = std::min(static_cast<float>(now - std::exchange(lastTime, now)), kStride);
    if (shock.isFelt) {
        constexpr float kOver = 3;
        const auto age = static_cast<float>(now - shock.time);
        for (const Fighter& one : fighters) one.FeelShock(age);
        shock.isFelt = age < kOver;
    }
    if (seconds <= 0 || fighters.size() > kLargestCrowd) return;
    if (now >= nextLook) {
        nextLook = now + kStride;
        LookAround();
    }
    for (Fighter& one : fighters)
        if (one.speed != Vec2{}) one.presence->shift += one.speed * seconds;
}

void Jostle::Startle(Vec2 place) { shock = {place, Scene().DrawnTime(), true}; }

void Jostle::LookAround() {
    // Row by row, each as high as a room and from left to right: so who touches stands close by in the same
    // row or in the next. They nearly stand in that order already, for nobody gets far between two looks.
    constexpr float kRow = 100;  // more rooms than the field is wide
    constexpr float kNowhere = 1e9f;
    for (Fighter& one : fighters) {
        const Vec2 place = InRooms(one.unit->Position());
        const Vec2 step = place - std::exchange(one.standsAt, place);
        if (const float length = step.SqrLength(); length > 1e-6f && length < 1)
            one.heading = step.Normalized();
        one.drawnAt = place + InRooms(one.presence->shift);
        one.push = {};
        one.neighbours = one.ahead = 0;
        const auto row = static_cast<float>(static_cast<int>(one.drawnAt.y + kRow / 2));
        one.order = one.unit->isDead ? kNowhere : row * kRow + one.drawnAt.x;
    }
    for (size_t i = 1; i < fighters.size(); ++i)
        for (size_t j = i; j > 0 && fighters[j].order < fighters[j - 1].order; --j)
            std::swap(fighters[j], fighters[j - 1]);

    Fighter* const first = fighters.data();
    Fighter* const end = std::find_if(first, first + fighters.size(),
                                      [](const Fighter& one) { return one.order == kNowhere; });
    Fighter* next = first;
    for (Fighter* one = first; one != end; ++one) {
        for (Fighter* other = one + 1; other != end && other->order < one->order + kNeighbour; ++other)
            Part(*one, *other);
        while (next != end && next->order <= one->order + kRow - kNeighbour) ++next;
        for (Fighter* other = next; other != end && other->order < one->order + kRow + kNeighbour; ++other)
            Part(*one, *other);
    }
    constexpr float kFarthest = 3 * kRow + kReach;
    const auto isBefore = [](const Fighter& one, float order) { return one.order < order; };
    for (Fighter* one = first; one != end; ++one)
        if (one->IsOurs() || one->isBoss)
            StandFree(*one, std::lower_bound(first, one, one->order - kFarthest, isBefore),
                      std::lower_bound(one, end, one->order + kFarthest, isBefore));
    for (Fighter& one : fighters) one.Settle();
}
