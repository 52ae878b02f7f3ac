/*
 * Turns points, places and clock times into pictures for the painter. Line and Trail gather window
 * points in one shared list and hand it to DrawRibbon, which builds a strip of triangles; Beam
 * lays a rectangle between two places. Trail and Particles note in Frame where the object is, and
 * their Draw looks back along that path, so Frame has to run for them to follow a moving object.
 * No list of particles exists: Play sets a start and a seed, and Draw works out from the clock
 * which numbers are in flight and has DrawOne compute them.
 */
#include "engine/draw/effects.h"

#include "engine/core/random.h"
#include "engine/draw/shared_pages.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Line);
REGISTER_COMPONENT(Trail);
REGISTER_COMPONENT(Beam);
REGISTER_COMPONENT(Particles);

// A value between evenly spread ones; `otherwise` when there are none.
template <class T>
static T ValueAlong(const std::vector<T>& values, float part, T otherwise) {
    if (values.empty()) return otherwise;
    // With three values and part 0.75 the place is 1.5: halfway between the second and the third.
    // A part of 1 or a single value has no neighbour to blend with and gives the last value.
    float place = Clamp01(part) * static_cast<float>(values.size() - 1);
    auto index = static_cast<size_t>(place);
    if (index + 1 >= values.size()) return values.back();
    return Lerp(values[index], values[index + 1], place - static_cast<float>(index));
}

// ---- path ----

void TravelledWay::Add(double time, Vec2 position, double memory) {
    points.reserve(static_cast<size_t>(memory / World::kStep) + 4);  // once, for all of its lives
    // While it rests only the last point grows older.
    size_t count = points.size();
    // Two equal points are needed before the time may be moved on: they mark the start and the end
    // of the rest. With one alone, At() would spread the last movement over the whole rest.
    if (count > 1 && points[count - 1].position == position && points[count - 2].position == position)
        points.back().time = time;
    else
        points.push_back({time, position});
    // The newest point beyond the memory stays as well, so that At() can still blend from it
    // towards the next one at the very limit.
    size_t old = 0;
    while (old + 1 < points.size() && points[old + 1].time < time - memory) ++old;
    points.erase(points.begin(), points.begin() + static_cast<std::ptrdiff_t>(old));
}

// Searches from the newest point back. Times before the first point give its position, times after
// the last give the last one, and an empty path gives zero.
Vec2 TravelledWay::At(double time) const {
    for (size_t i = points.size(); i-- > 0;) {
        if (points[i].time > time && i > 0) continue;
        if (points[i].time >= time || i + 1 == points.size()) return points[i].position;
        // The span is above zero here: this point lies before the time, and the loop has just
        // passed the next one because it lies after it.
        double span = points[i + 1].time - points[i].time;
        return Lerp(points[i].position, points[i + 1].position,
                    static_cast<float>((time - points[i].time) / span));
    }
    return {};
}

// ---- lines ----

// A ribbon through points of the window. Called for many lines a frame, so its lists are kept.
static void DrawRibbon(Painter& painter, const std::vector<Vec2>& points, float scale,
                       const std::vector<float>& widths, const std::vector<Color>& colors, const Color& color,
                       const Sprite* sprite) {
    static std::vector<Painter::Vertex> vertices;
    static std::vector<int> indices;
    vertices.clear();
    indices.clear();
    float length = 0, passed = 0;
    for (size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1], points[i]);
    // This also catches an empty list and a single point, before the last index is computed and
    // points[0] is read.
    if (length <= 0) return;
    if (sprite && !SharedPages::PreparePicture(*sprite)) return;
    const Rect uv = sprite ? sprite->uv : Rect{};
    const size_t last = points.size() - 1;
    // A closed line repeats its first point at the end, as Line::Draw does. Its neighbours are
    // then looked up past that copy, at last - 1 and at 1, so that the seam bends like other
    // corners.
    const bool isClosed = points[0] == points[last];
    for (size_t i = 0; i <= last; ++i) {
        Vec2 before, after;
        if (i > 0 || isClosed) before = (points[i] - points[i > 0 ? i - 1 : last - 1]).Normalized();
        if (i < last || isClosed) after = (points[i < last ? i + 1 : 1] - points[i]).Normalized();
        if (i > 0) passed += Distance(points[i - 1], points[i]);
        float part = passed / length;
        Vec2 way = (before + after).Normalized();
        // In a bend the edge is further away than half the width; sharp ones are cut.
        float bend = before == Vec2{} || after == Vec2{} ? 1 : std::max(0.5f, Dot(way, after));
        // The bend is the cosine of half the turn. At a right angle it is 0.71, which puts the
        // edge 1.41 times as far out; the floor of 0.5 ends this at twice the distance.
        Vec2 side = Vec2{-way.y, way.x} * (ValueAlong(widths, part, 0.1f) * scale / 2 / bend);
        Color tint = ValueAlong(colors, part, Color{}) * color;
        float u = uv.x + uv.w * part;
        vertices.push_back({points[i] - side, {u, uv.y}, tint});
        vertices.push_back({points[i] + side, {u, uv.Top()}, tint});
        // Corners 0 and 1 are the pair of the point before, 2 and 3 the pair just added. The first
        // point has no pair before it and so makes no triangles.
        int first = static_cast<int>(vertices.size()) - 4;
        if (i > 0)
            for (int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(first + corner);
    }
    painter.Triangles(sprite ? sprite->page : -1, vertices.data(), static_cast<int>(vertices.size()),
                      indices.data(), static_cast<int>(indices.size()));
}

// Shared by Line::Draw and Trail::Draw to save allocations. Each clears it first and is done with
// it on return, so two of them must not draw at the same time.
static std::vector<Vec2> ribbon;

void Line::Describe(Type<Line>& t) {
    t.Base<Visual>();
    t.Field("points", &Line::points);
    t.Field("widths", &Line::widths);
    t.Field("colors", &Line::colors);
    t.Field("sprite", &Line::sprite);
    t.Field("isClosed", &Line::isClosed);
}

void Line::Draw(Painter& painter, const Matrix& toScreen) {
    ribbon.clear();
    for (Vec2 point : points) ribbon.push_back(toScreen.Apply(point));
    if (isClosed && points.size() > 2) ribbon.push_back(ribbon.front());
    // The length of the matrix's x axis turns widths from the object's units into those of the
    // window, so a line grows with its object.
    DrawRibbon(painter, ribbon, toScreen.x.Length(), widths, colors, color, sprite);
}

void Trail::Describe(Type<Trail>& t) {
    t.Base<Visual>();
    t.Field("life", &Trail::life);
    t.Field("widths", &Trail::widths);
    t.Field("colors", &Trail::colors);
    t.Field("sprite", &Trail::sprite);
}

// Noted by the same clock that Draw measures the end of the trail with; another clock would make
// the trail too long or too short.
void Trail::Frame() { path.Add(World::Instance().DrawnTime(), Object().WorldPosition(), life); }

void Trail::Draw(Painter& painter, const Matrix& toScreen) {
    // The path is kept in world places while toScreen starts from the object's own, so the
    // object's transform is taken out again.
    const Matrix fromWorld = toScreen * Object().Transform().Inverse();
    const double end = World::Instance().DrawnTime() - life;
    const auto& points = path.Points();
    ribbon.clear();
    // From the newest point to the oldest, so that widths and colors begin at the object.
    for (size_t i = points.size(); i-- > 0;) {
        // The tail is cut between two points, so it shrinks evenly instead of jumping. With the
        // end at 9.7 and points at 9.68 and 9.72, it lies halfway between them.
        bool isEnd = points[i].time <= end;
        Vec2 point = fromWorld.Apply(isEnd ? path.At(end) : points[i].position);
        if (ribbon.empty() || Distance(ribbon.back(), point) > 0.5f) ribbon.push_back(point);
        if (isEnd) break;
    }
    DrawRibbon(painter, ribbon, toScreen.x.Length(), widths, colors, color, sprite);
}

void Beam::Describe(Type<Beam>& t) {
    t.Base<Visual>();
    t.Field("from", &Beam::from);
    t.Field("to", &Beam::to);
    t.Field("end", &Beam::end);
    t.Field("sprite", &Beam::sprite);
    t.Field("width", &Beam::width);
    t.Field("isTiled", &Beam::isTiled);
}

void Beam::Draw(Painter& painter, const Matrix& toScreen) {
    const Matrix fromWorld = toScreen * Object().Transform().Inverse();
    SceneObject *first = from.Get(), *last = to.Get();
    Vec2 a = first ? first->WorldPosition() : Object().WorldPosition();
    Vec2 b = last ? last->WorldPosition() : end;
    float length = Distance(a, b);
    if (length <= 0 || width <= 0) return;
    Vec2 way = (b - a) / length;
    // Along the beam x leads from the first place to the second.
    Matrix along = fromWorld * Matrix{way, {-way.y, way.x}, a};
    Rect place{0, -width / 2, length, width};
    if (!sprite) return painter.Fill(along, place, color);
    if (!SharedPages::PreparePicture(*sprite)) return;
    if (!isTiled) return painter.Part(sprite->page, sprite->uv, along, place, color);
    // The world size of one unit of the picture. With a width of 0.3 and a shown height of 60 it
    // is 0.005, so a beam 3 long is tiled over 600 by 60: a longer beam repeats the picture more
    // often and does not stretch it.
    float unit = width / sprite->shown.h;
    painter.Tiled(*sprite, {along.x * unit, along.y * unit, along.origin},
                  {0, -sprite->shown.h / 2, length / unit, sprite->shown.h}, color);
}

// ---- particles ----

void Particles::Describe(Type<Particles>& t) {
    t.Base<Visual>();
    t.Field("sprite", &Particles::sprite);
    t.Field("rate", &Particles::rate);
    t.Field("burst", &Particles::burst);
    t.Field("burstEvery", &Particles::burstEvery);
    t.Field("duration", &Particles::duration);
    t.Field("life", &Particles::life);
    t.Field("shape", &Particles::shape);
    t.Field("area", &Particles::area);
    t.Field("speed", &Particles::speed);
    t.Field("angle", &Particles::angle);
    t.Field("spread", &Particles::spread);
    t.Field("isOutward", &Particles::isOutward);
    t.Field("gravity", &Particles::gravity);
    t.Field("drag", &Particles::drag);
    t.Field("size", &Particles::size);
    t.Field("sizes", &Particles::sizes);
    t.Field("colors", &Particles::colors);
    t.Field("turn", &Particles::turn);
    t.Field("spin", &Particles::spin);
    t.Field("facesFlight", &Particles::facesFlight);
    t.Field("isLocal", &Particles::isLocal);
    t.Field("isRealTime", &Particles::isRealTime);
    t.Field("playsAtOnce", &Particles::playsAtOnce);
}

double Particles::Time() const {
    return (isRealTime ? World::Instance().RealTime() : World::Instance().DrawnTime()) - start;
}

double Particles::LastEmission() const {
    // With a rate or repeated bursts the emission is as good as endless, hence the huge number; a
    // single burst is over at 0. Duration and stop can only shorten this: a duration of 2 stopped
    // at 1.5 gives 1.5.
    double last = rate > 0 || burstEvery > 0 ? 1e9 : 0;
    if (duration > 0) last = std::min<double>(last, duration);
    return stop >= 0 ? std::min(last, stop) : last;
}

void Particles::Play() {
    Object().ForEach<Particles>([](Particles& p) {
        // One that is at it goes on; a single burst is fired again.
        if (p.isStarted && p.LastEmission() > 0 && p.Time() < p.LastEmission()) return;
        // Times on the path count from the start, so points of an earlier run would be misread.
        // Particles still flying from that run vanish, since start and seed change too.
        p.path.Clear();
        p.isStarted = true;
        p.start = p.isRealTime ? World::Instance().RealTime() : World::Instance().GameTime();
        p.stop = -1;
        p.seed = otherDice.Next();
    });
}
void Particles::Stop() {
    Object().ForEach<Particles>([](Particles& p) {
        // The first stop counts. It is held at 0 or more because a negative value means that
        // nobody has stopped it.
        if (p.stop < 0) p.stop = std::max(0.0, p.Time());
    });
}
void Particles::Clear() {
    Object().ForEach<Particles>([](Particles& p) { p.isStarted = false; });
}

// By the clock alone, so that it is the same whether anybody looks or not.
bool Particles::IsAlive() const {
    // True while one among the object and its children may still show something. A duration of 2
    // with lives of up to 1 second counts as alive for 3 seconds.
    bool isAlive = false;
    Object().ForEach<Particles>([&](const Particles& p) {
        double passed =
            (p.isRealTime ? World::Instance().RealTime() : World::Instance().GameTime()) - p.start;
        isAlive |= p.isStarted && passed < p.LastEmission() + p.life.y;
    });
    return isAlive;
}

void Particles::OnEnable() {
    // Has to come before Play, which would otherwise take an unfinished run for one that goes on
    // and leave it alone.
    isStarted = false;
    if (playsAtOnce) Play();
}

void Particles::Frame() {
    // By Time(), because DrawOne asks the path with birth times, which also count from the start.
    // The longest life is memory enough: whatever is older has no living particle.
    if (isStarted && !isLocal) path.Add(Time(), Object().WorldPosition(), life.y);
}

void Particles::Draw(Painter& painter, const Matrix& toScreen) {
    const double now = Time(), last = std::min(now, LastEmission());
    if (!isStarted || !sprite || now > last + life.y) return;
    const Matrix place = isLocal ? toScreen : toScreen * Object().Transform().Inverse();
    // Whoever was born before this is past the longest life, so counting starts here. At 10 a
    // second, 5 seconds in and with lives up to 1, the numbers 40 to 50 are tried.
    const double oldest = std::max(0.0, now - life.y);
    // Each particle has a number, which decides all that is random about it: so none has to be kept.
    if (rate > 0)
        for (auto i = static_cast<uint64_t>(std::ceil(oldest * rate)); static_cast<double>(i) <= last * rate;
             ++i)
            DrawOne(painter, place, i, static_cast<double>(i) / rate, now);
    // Waves too old to show are skipped: with a burst every 2 seconds, lives up to 1.5 and 5
    // seconds passed, it begins with wave 2, born at 4, and ends before wave 3.
    for (uint64_t wave = burstEvery > 0 ? static_cast<uint64_t>(std::ceil(oldest / burstEvery)) : 0;
         burst > 0; ++wave) {
        double born = static_cast<double>(wave) * burstEvery;
        if (born > last) break;
        // The high bit keeps these numbers apart from those of the steady stream, and the shift
        // leaves room for 65536 particles in a wave.
        for (int i = 0; i < burst; ++i)
            DrawOne(painter, place, uint64_t{1} << 40 | wave << 16 | static_cast<uint64_t>(i), born, now);
        if (burstEvery <= 0) break;
    }
}

void Particles::DrawOne(Painter& painter, const Matrix& toScreen, uint64_t number, double born,
                        double now) const {
    // The same seed and number give the same picks in each frame. Their order is therefore part of
    // the look, and no pick may depend on the age, or particles would jump about in flight.
    Random random(seed ^ number * 0x9E3779B97F4A7C15u);
    auto pick = [&random](Vec2 range) { return random.Between(range.x, range.y); };
    const auto age = static_cast<float>(now - born);
    const float part = age / std::max(pick(life), 0.001f);
    if (part >= 1) return;

    Vec2 from;
    const float around = random.Between(0, 6.2831853f), out = random.Between(0, 1);
    // The root spreads them evenly over the disc: half the radius holds a quarter of the area, and
    // 0.25 becomes 0.5. Without it they would crowd in the middle.
    if (shape == ParticleShape::Disc) from = Vec2{std::cos(around), std::sin(around)} * std::sqrt(out);
    if (shape == ParticleShape::Ring) from = {std::cos(around), std::sin(around)};
    if (shape == ParticleShape::Box) from = {random.Between(-1, 1), random.Between(-1, 1)};
    from = from * area;
    const float flight = (angle + random.Between(-spread / 2, spread / 2)) * kDegToRad;
    // A particle born exactly in the middle has no outward direction and takes the angle instead.
    Vec2 way = isOutward && from != Vec2{} ? from.Normalized() : Vec2{std::cos(flight), std::sin(flight)};
    Vec2 velocity = way * pick(speed);
    // Speed fades exponentially, and the way flown is its exact sum up to this age, so no steps
    // are needed. With a drag of 2, after one second 0.14 of the speed is left and 0.43 of a
    // second's way is covered. Gravity is not slowed.
    const float slowed = drag > 0 ? std::exp(-drag * age) : 1;
    Vec2 at = from + velocity * (drag > 0 ? (1 - slowed) / drag : age) + gravity * (age * age / 2);
    // Places it where the object was at its birth, so that it stays behind when the object moves
    // on. Until Frame has noted a point, the present position has to do.
    if (!isLocal) at += path.Points().empty() ? Object().WorldPosition() : path.At(born);

    const float height = pick(size) * ValueAlong(sizes, part, 1.0f);
    float degrees = pick(turn) + pick(spin) * age;
    if (facesFlight) {
        // The speed that belongs to the position above; a change to one formula needs the same
        // change in the other.
        Vec2 ahead = velocity * slowed + gravity * age;
        degrees += std::atan2(ahead.y, ahead.x) / kDegToRad;
    }
    const float width = height * sprite->size.x / sprite->size.y;
    painter.Picture(*sprite, toScreen * Matrix::Make(at, degrees, {1, 1}),
                    {-width / 2, -height / 2, width, height}, ValueAlong(colors, part, Color{}) * color);
}
