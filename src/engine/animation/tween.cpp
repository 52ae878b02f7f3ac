/*
 * Changes a value of an object, or one given to a callback, over time. The static makers take a
 * Tween from a pool that belongs to the world, and the chained setters adjust it before its first
 * step. Tweens then calls Advance on each step or frame, which reads the starting value once the
 * delay is over and hands the reached part to Apply. Ended tweens are cleared and used for others,
 * so a reference from a maker must not be kept beyond the tween's end.
 */
#include "engine/animation/tween.h"

#include "engine/animation/paused_motions.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"

namespace {

constexpr float kPi = 3.14159265f;

// Four arcs of one parabola, each narrower than the last, that meet at height 1. The later ones
// dip to `top` at `middle`: 0.75, then 0.9375, then 0.984375.
float Bounce(float t) {
    constexpr float kHeight = 7.5625f, kPart = 2.75f;
    if (t < 1 / kPart) return kHeight * t * t;
    float middle = t < 2 / kPart ? 1.5f : t < 2.5f / kPart ? 2.25f : 2.625f;
    float top = t < 2 / kPart ? 0.75f : t < 2.5f / kPart ? 0.9375f : 0.984375f;
    t -= middle / kPart;
    return kHeight * t * t + top;
}

// The second half mirrors the first.
template <class F>
float InOut(float t, F in) {
    // With a square, 0.25 gives 0.125 and 0.75 gives 0.875.
    return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}

}  // namespace

// Each Out curve is its In curve turned round, 1 - in(1 - t). Back and elastic curves leave the
// range 0 to 1 on the way, so what takes the result must bear that.
float ApplyEase(Ease ease, float t) {
    auto quad = [](float x) { return x * x; };
    auto cubic = [](float x) { return x * x * x; };
    auto sine = [](float x) { return 1 - std::cos(x * kPi / 2); };
    auto back = [](float x) { return x * x * (2.70158f * x - 1.70158f); };
    // The formula gives about 0.001 at 0, hence the case of its own.
    auto expo = [](float x) { return x <= 0 ? 0 : std::exp2(10 * x - 10); };
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InQuad:
            return quad(t);
        case Ease::OutQuad:
            return 1 - quad(1 - t);
        case Ease::InOutQuad:
            return InOut(t, quad);
        case Ease::InCubic:
            return cubic(t);
        case Ease::OutCubic:
            return 1 - cubic(1 - t);
        case Ease::InOutCubic:
            return InOut(t, cubic);
        case Ease::InSine:
            return sine(t);
        case Ease::OutSine:
            return 1 - sine(1 - t);
        case Ease::InOutSine:
            return (1 - std::cos(t * kPi)) / 2;
        case Ease::InBack:
            return back(t);
        case Ease::OutBack:
            return 1 - back(1 - t);
        case Ease::InOutBack:
            return InOut(t, back);
        case Ease::OutBounce:
            return Bounce(t);
        case Ease::OutElastic:
            // The ends are cases of their own because the formula gives about 1.0005 at 1.
            return t <= 0 || t >= 1 ? t : std::exp2(-10 * t) * std::sin((10 * t - 0.75f) * 2 * kPi / 3) + 1;
        case Ease::InExpo:
            return expo(t);
        case Ease::OutExpo:
            return 1 - expo(1 - t);
    }
    return t;
}

// All tweens of the running world. Ended ones are used again.
class Tweens : public Referable {
  public:
    // Game time moves in fixed steps and real time by frames, so each has its turn; a tween is
    // moved in the one that fits its `isRealTime`.
    Tweens() {
        World::Instance().On(Turn::Motion).Add({this, &Tweens::RunStep});
        World::Instance().On(Turn::RealMotion).Add({this, &Tweens::RunFrame});
    }

    static Tweens& All() { return World::Instance().Service<Tweens>(); }

    // The tweens are held by pointer, so the reference stays good while the lists grow or are
    // packed.
    Tween& Add() {
        if (spare.empty()) spare.push_back(std::unique_ptr<Tween>(new Tween));
        running.push_back(std::move(spare.back()));
        spare.pop_back();
        running.back()->isOver = false;
        return *running.back();
    }

    // Tweens leave the list only at the end of Run, so a visit may start or end some without
    // upsetting the indices.
    template <class F>
    void ForEach(const SceneObject& owner, F visit) {
        // What a visit starts is not visited.
        for (size_t i = 0, count = running.size(); i < count; ++i)
            if (Tween& tween = *running[i]; !tween.isOver && tween.owner == &owner) visit(tween);
    }

  private:
    void RunStep() { Run(false, static_cast<float>(World::kStep)); }
    void RunFrame() { Run(true, World::Instance().FrameTime()); }

    void Run(bool isRealTime, float passed) {
        for (size_t i = 0, count = running.size(); i < count; ++i) {
            Tween& tween = *running[i];
            // The object is gone, and with it what the tween would change.
            if (!tween.owner) tween.isOver = true;
            if (tween.isOver || tween.isPaused || tween.isRealTime != isRealTime) continue;
            // Only endless tweens are held back here; one that will end goes on, and its `onEnd`
            // still comes.
            if (tween.times < 0 && PausedMotions::Holds(*tween.owner)) continue;
            // This frame's real time had passed before the tween began.
            bool isNew = isRealTime && tween.startFrame == World::Instance().FrameCount();
            // One that throws is ended, so the others still move and the same error does not
            // return at each step.
            try {
                tween.Advance(isNew ? 0 : passed);
            } catch (const std::exception& e) {
                tween.isOver = true;
                Log::RepeatedException("a tween of " + (tween.owner ? tween.owner->name : "a lost object"),
                                       e);
            }
        }
        // Takes the size anew, so it also covers tweens that were started in the loop above and
        // stopped again.
        for (size_t i = 0; i < running.size(); ++i)
            if (running[i]->isOver) ClearForReuse(*running[i]);
        // Closes the gaps without changing the order, as a later tween of the same value must
        // still have the last word. Of a, b, c with b over, a and c are left and b goes to the
        // spare ones.
        size_t kept = 0;
        for (size_t i = 0; i < running.size(); ++i) {
            if (running[i]->isOver) {
                spare.push_back(std::move(running[i]));
            } else if (kept++ != i) {
                running[kept - 1] = std::move(running[i]);
            }
        }
        running.resize(kept);
    }

    // Keeps the memory of its lists.
    static void ClearForReuse(Tween& tween) {
        std::vector<Vec2> points = std::move(tween.points);
        std::vector<float> lengths = std::move(tween.lengths);
        points.clear();
        lengths.clear();
        // Also lets go of the callbacks and what they hold, which would otherwise live on in the
        // spare list.
        tween = Tween();
        tween.points = std::move(points);
        tween.lengths = std::move(lengths);
        // Run still has to tell by this flag which tweens go to the spare ones.
        tween.isOver = true;
    }

    std::vector<std::unique_ptr<Tween>> running;
    std::vector<std::unique_ptr<Tween>> spare;
};

Tween& Tween::Make(const SceneObject& owner, Kind kind, float seconds) {
    Tween& tween = Tweens::All().Add();
    tween.owner = &owner;
    tween.kind = kind;
    // A negative duration counts as none, and such a tween reaches its end in its first step.
    tween.seconds = std::max(0.0f, seconds);
    tween.startFrame = World::Instance().FrameCount();
    return tween;
}

// `from` and `to` are colours so that one pair of fields serves each kind; a point lies in r and
// g, a single number in r.
static Color Numbers(Vec2 value) { return {value.x, value.y, 0, 0}; }

// The callback gets the eased part from 0 to 1, which some eases overshoot.
Tween& Tween::Run(SceneObject& owner, float seconds, std::function<void(float)> apply) {
    return Value(owner, 0, 1, seconds, std::move(apply));
}
Tween& Tween::Move(SceneObject& object, Vec2 to, float seconds) {
    Tween& tween = Make(object, Kind::Move, seconds);
    return tween.to = Numbers(to), tween;
}
Tween& Tween::MoveWorld(SceneObject& object, Vec2 to, float seconds) {
    Tween& tween = Make(object, Kind::MoveWorld, seconds);
    return tween.to = Numbers(to), tween;
}
Tween& Tween::Scale(SceneObject& object, Vec2 to, float seconds) {
    Tween& tween = Make(object, Kind::Scale, seconds);
    return tween.to = Numbers(to), tween;
}
Tween& Tween::Rotate(SceneObject& object, float toDegrees, float seconds) {
    Tween& tween = Make(object, Kind::Rotate, seconds);
    return tween.to = Numbers({toDegrees, 0}), tween;
}
Tween& Tween::Path(SceneObject& object, std::vector<Vec2> points, float seconds) {
    Tween& tween = Make(object, Kind::Path, seconds);
    // These are only corners until Begin, which puts the rounded curve in their place, starting
    // where the object stands then.
    tween.points = std::move(points);
    return tween;
}
Tween& Tween::Value(SceneObject& owner, float from, float to, float seconds, std::function<void(float)> set) {
    Tween& tween = Make(owner, Kind::Value, seconds);
    tween.from = Numbers({from, 0});
    tween.to = Numbers({to, 0});
    tween.set = std::move(set);
    return tween;
}
Tween& Tween::Tint(SceneObject& owner, Color from, Color to, float seconds, std::function<void(Color)> set) {
    Tween& tween = Make(owner, Kind::Tint, seconds);
    tween.from = from;
    tween.to = to;
    tween.tint = std::move(set);
    return tween;
}

Tween& Tween::Wobble(SceneObject& object, Kind kind, Vec2 strength, float seconds, int vibrato,
                     float elasticity) {
    // Two at once would take each other's swing for the place to come back to.
    Tweens::All().ForEach(object, [kind](Tween& other) {
        // Punches of the scale end only their like, while PunchMove and Shake end each other,
        // since both move the position.
        if (!other.IsWobble() || (other.kind == Kind::PunchScale) != (kind == Kind::PunchScale)) return;
        // Puts the object back to where that wobble began, so that the new one starts from its
        // place of rest. One that has not begun has moved nothing.
        if (other.hasBegun) other.Apply(1);
        other.isOver = true;
    });
    Tween& tween = Make(object, kind, seconds);
    tween.to = Numbers(strength);
    // `vibrato` counts swings in a second: 10 over 0.5 seconds makes 5. With fewer than 2 a shake
    // would have no point between its two ends and would stand still.
    tween.swings = std::max(2, static_cast<int>(static_cast<float>(vibrato) * seconds));
    tween.elasticity = elasticity;
    return tween;
}
Tween& Tween::PunchScale(SceneObject& object, Vec2 punch, float seconds, int vibrato, float elasticity) {
    return Wobble(object, Kind::PunchScale, punch, seconds, vibrato, elasticity);
}
Tween& Tween::PunchMove(SceneObject& object, Vec2 punch, float seconds, int vibrato) {
    return Wobble(object, Kind::PunchMove, punch, seconds, vibrato, 1);
}
Tween& Tween::ShakeMove(SceneObject& object, float strength, float seconds, int vibrato) {
    Tween& tween = Wobble(object, Kind::Shake, {strength, 0}, seconds, vibrato, 1);
    // A seed of its own lets Apply work out the same random points at each step without storing
    // them.
    return tween.seed = otherDice.Next(), tween;
}

Tween& Tween::SetEase(Ease value) { return ease = value, *this; }
// Waiting is negative time; the tween begins when `time` reaches 0.
Tween& Tween::Delay(float value) { return delay = value, time = -value, *this; }
// Below zero it runs without end; 0 and 1 both play it once.
Tween& Tween::Repeat(int value) { return times = value, *this; }
Tween& Tween::Yoyo() { return isYoyo = true, *this; }
Tween& Tween::RealTime() { return isRealTime = true, *this; }
Tween& Tween::OnEnd(Action action) { return onEnd = std::move(action), *this; }

// Starting values are read after the delay and not when the tween is made, so it goes on from
// wherever the object has got to by then. Value and Tint were given theirs.
void Tween::Begin(SceneObject& object) {
    hasBegun = true;
    switch (kind) {
        case Kind::Move:
        case Kind::PunchMove:
        case Kind::Shake:
            from = Numbers(object.Position());
            break;
        case Kind::MoveWorld:
            from = Numbers(object.WorldPosition());
            break;
        case Kind::Scale:
        case Kind::PunchScale:
            from = Numbers(object.Scale());
            break;
        case Kind::Rotate:
            from = Numbers({object.Rotation(), 0});
            break;
        case Kind::Path:
            RoundPath(object.WorldPosition());
            break;
        default:
            break;
    }
}

void Tween::Advance(float passed) {
    time += passed;
    if (time < -1e-5f) return;
    if (!hasBegun) Begin(*owner);
    // There and back is one cycle, so a yoyo that plays once takes twice its `seconds`.
    float cycle = seconds * (isYoyo ? 2.0f : 1.0f);
    // A rounding error must not cost another step.
    if (times >= 0 && time >= cycle * static_cast<float>(std::max(1, times)) - 1e-4f) return JumpToEnd();
    float inCycle = cycle > 0 ? std::fmod(std::max(0.0f, time), cycle) : 0;
    if (times < 0 && cycle > 0 && time > cycle) time = inCycle;  // stays exact however long it runs
    // Runs to 2 in a yoyo, and the second half is turned back below. With 0.5 seconds and time 0.8
    // the part is 1.6, applied as 0.4.
    float part = seconds > 0 ? inCycle / seconds : 1;
    Apply(part > 1 ? 2 - part : part);
}

void Tween::JumpToEnd() {
    if (!hasBegun) Begin(*owner);
    // Set before any callback runs, so that a Stop from within one passes over this tween and does
    // not end it twice.
    isOver = true;
    Action action = onEnd;
    // A yoyo ends where it began. The callback may destroy the owner, in which case `onEnd` is
    // left out.
    Apply(isYoyo ? 0 : 1);
    if (owner) action();
}

// Turns the corner points into a curve of short straight pieces with known lengths, so that the object keeps
// its speed however the points lie.
void Tween::RoundPath(Vec2 start) {
    constexpr int kPieces = 16;
    std::vector<Vec2> corners{start};
    // Leaves out points that lie on the one before. Pieces without length would make AlongPath
    // divide by zero.
    for (Vec2 point : points)
        if (Distance(point, corners.back()) > 1e-3f) corners.push_back(point);
    points.assign(1, start);
    lengths.assign(1, 0.0f);
    for (size_t i = 0; i + 1 < corners.size(); ++i) {
        Vec2 a = corners[i], b = corners[i + 1];
        // The ends lack a neighbour, so one is made by carrying the line on: from (0, 0) to (2, 0)
        // the point before is (-2, 0).
        Vec2 before = i > 0 ? corners[i - 1] : a * 2 - b,
             after = i + 2 < corners.size() ? corners[i + 2] : b * 2 - a;
        for (int piece = 1; piece <= kPieces; ++piece) {
            float t = static_cast<float>(piece) / kPieces;
            // A Catmull-Rom curve: it gives `a` at t = 0 and `b` at t = 1, so it passes through
            // each corner, and its neighbours set the direction there.
            Vec2 point = (a * 2 + (b - before) * t + (before * 2 - a * 5 + b * 4 - after) * (t * t) +
                          (a * 3 - before - b * 3 + after) * (t * t * t)) /
                         2;
            lengths.push_back(lengths.back() + Distance(point, points.back()));
            points.push_back(point);
        }
    }
}

// Finds the piece in which the wanted length falls. With lengths 0, 3 and 5, part 0.8 means a way
// of 4, halfway along the second piece. An ease that overshoots rests at the first or last point.
Vec2 Tween::AlongPath(float part) const {
    float way = part * lengths.back();
    size_t next = std::upper_bound(lengths.begin(), lengths.end(), way) - lengths.begin();
    if (next == 0) return points.front();
    if (next == lengths.size()) return points.back();
    return Lerp(points[next - 1], points[next],
                (way - lengths[next - 1]) / (lengths[next] - lengths[next - 1]));
}

void Tween::Apply(float part) {
    SceneObject* object = owner.Get();
    if (!object) return;
    // The ends go past the ease, so the last step lands exactly on the target whatever the curve.
    float t = part <= 0 ? 0 : part >= 1 ? 1 : ApplyEase(ease, part);
    Vec2 start{from.r, from.g}, end{to.r, to.g};
    switch (kind) {
        case Kind::Move:
            return object->SetPosition(Lerp(start, end, t));
        case Kind::MoveWorld:
            return object->SetWorldPosition(Lerp(start, end, t));
        case Kind::Scale:
            return object->SetScale(Lerp(start, end, t));
        case Kind::Rotate:
            return object->SetRotation(Lerp(start.x, end.x, t));
        case Kind::Path:
            return object->SetWorldPosition(AlongPath(t));
        case Kind::Value:
            return set(Lerp(start.x, end.x, t));
        case Kind::Tint:
            return tint(Lerp(from, to, t));
        case Kind::PunchScale:
        case Kind::PunchMove: {
            // Half waves that die away: with 5 swings the first peak, at t = 0.1, reaches 0.9 of
            // the strength. At 1 it is exactly zero, so the object comes back to `start`; Wobble
            // and Stop rely on that.
            float swing = t < 1 ? std::sin(t * kPi * static_cast<float>(swings)) * (1 - t) : 0;
            // `elasticity` scales only the swings to the far side; with 0 there are none.
            Vec2 value = start + end * (swing < 0 ? swing * elasticity : swing);
            return kind == Kind::PunchMove ? object->SetPosition(value) : object->SetScale(value);
        }
        case Kind::Shake: {
            // From one random point to the next, each about opposite to the last.
            auto point = [this](int i) -> Vec2 {
                // No offset at either end, so a shake leaves its place and returns to it without a
                // jump.
                if (i <= 0 || i >= swings) return {};
                float angle =
                    static_cast<float>(i) * kPi + Random(seed + static_cast<uint32_t>(i)).Between(-1, 1);
                return {std::cos(angle), std::sin(angle)};
            };
            // With 5 swings, t = 0.45 gives 2.25: a quarter of the way from point 2 to point 3, at
            // 0.55 of the strength.
            float place = t * static_cast<float>(swings);
            int last = static_cast<int>(place);
            Vec2 offset = Lerp(point(last), point(last + 1), place - static_cast<float>(last));
            return object->SetPosition(start + offset * (to.r * (1 - t)));
        }
    }
}

// Without `jumpToEnd` the object stays where it is and `onEnd` is not called. A wobble is the
// exception and goes back to its start, or half a swing would remain as a lasting shift.
void Tween::Stop(const SceneObject& owner, bool jumpToEnd) {
    Tweens::All().ForEach(owner, [jumpToEnd](Tween& tween) {
        if (jumpToEnd) return tween.JumpToEnd();
        tween.isOver = true;
        if (tween.IsWobble() && tween.hasBegun) tween.Apply(1);
    });
}
void Tween::Pause(const SceneObject& owner) {
    Tweens::All().ForEach(owner, [](Tween& tween) { tween.isPaused = true; });
}
void Tween::Resume(const SceneObject& owner) {
    Tweens::All().ForEach(owner, [](Tween& tween) { tween.isPaused = false; });
}
// Reaches only tweens that have not ended. The starting value from the first Begin is kept, and
// with a delay the object stays as it is until that is over.
void Tween::Restart(const SceneObject& owner) {
    Tweens::All().ForEach(owner, [](Tween& tween) {
        tween.isPaused = false;
        tween.time = -tween.delay;
        if (tween.hasBegun && tween.delay <= 0) tween.Apply(0);
    });
}
bool Tween::IsRunning(const SceneObject& owner) {
    bool isRunning = false;
    // One that still waits for its delay counts as running, a paused one does not.
    Tweens::All().ForEach(owner, [&](Tween& tween) { isRunning |= !tween.isPaused; });
    return isRunning;
}
