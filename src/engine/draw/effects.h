// Visuals that live for a moment: particles, trails, lines and beams. All of their looks are data, so that a
// scene file is enough for a new effect. They follow the clock of the game, stand still while it is paused
// and never decide anything.
#pragma once
#include <vector>

#include "engine/draw/draw.h"

// Where something was lately.
class TravelledWay {
  public:
    struct Point {
        double time;
        Vec2 position;
    };
    // Forgets what is older than `memory` seconds.
    void Add(double time, Vec2 position, double memory);
    Vec2 At(double time) const;
    void Clear() { points.clear(); }
    const std::vector<Point>& Points() const { return points; }

  private:
    std::vector<Point> points;
};

// A line through points, in the object's own place.
class Line : public Visual {
  public:
    std::vector<Vec2> points;
    std::vector<float> widths{0.1f};  // spread evenly from the first point to the last
    std::vector<Color> colors;        // the same; times `color`
    const Sprite* sprite = nullptr;   // stretched along the line
    bool isClosed = false;
    static void Describe(Type<Line>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;
};

// What a moving object draws behind itself.
class Trail : public Visual {
  public:
    float life = 0.3f;                   // seconds until a point has faded
    std::vector<float> widths{0.2f, 0};  // from the object to the end
    std::vector<Color> colors{{1, 1, 1, 1}, {1, 1, 1, 0}};
    const Sprite* sprite = nullptr;
    static void Describe(Type<Trail>& t);
    // Before the object appears somewhere else.
    void Clear() { path.Clear(); }
    void OnEnable() override { Clear(); }
    void Frame() override;
    void Draw(Painter& painter, const Matrix& toScreen) override;

  private:
    TravelledWay path;
};

// A picture stretched or repeated between two places: a ray, a chain, a rope.
class Beam : public Visual {
  public:
    Ref<SceneObject> from;  // none: the object itself
    Ref<SceneObject> to;    // none: `end`
    Vec2 end;               // in the world
    const Sprite* sprite = nullptr;
    float width = 0.3f;
    bool isTiled = false;
    static void Describe(Type<Beam>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;
};

ENUM(ParticleShape, Point, Disc, Ring, Box)
// Many small pictures that fly for a while. Pairs are the least and the most, picked for each particle.
class Particles : public Visual {
  public:
    const Sprite* sprite = nullptr;
    float rate = 0;        // a second
    int burst = 0;         // at once, when it starts
    float burstEvery = 0;  // seconds to the next burst; 0: only one
    float duration = 0;    // of the emission; 0: until it is stopped
    Vec2 life{0.5f, 1};

    ParticleShape shape = ParticleShape::Point;  // where they begin
    Vec2 area;                                   // half its width and height
    Vec2 speed;
    float angle = 90;        // where they fly, in degrees: 0 right, 90 up
    float spread = 360;      // how far they stray from there, on both sides together
    bool isOutward = false;  // away from the middle instead
    Vec2 gravity;
    float drag = 0;  // the higher, the sooner they slow down

    Vec2 size{0.3f, 0.3f};      // the height, in units of the world
    std::vector<float> sizes;   // times this, from the beginning of a life to its end
    std::vector<Color> colors;  // the same; times `color`
    Vec2 turn;                  // degrees
    Vec2 spin;                  // degrees a second
    bool facesFlight = false;   // the picture's right side goes first

    bool isLocal = false;     // they move with the object
    bool isRealTime = false;  // also while the game is paused
    bool playsAtOnce = true;  // each time the object is switched on
    static void Describe(Type<Particles>& t);

    // These also reach the particles of all children.
    void Play();
    void Stop();   // no new ones; those that fly fly on
    void Clear();  // no one is left
    bool IsAlive() const;
    void SetLife(float seconds) { life = {seconds, seconds}; }

    void OnEnable() override;
    void Frame() override;
    void Draw(Painter& painter, const Matrix& toScreen) override;

  private:
    double Time() const;
    double LastEmission() const;
    void DrawOne(Painter& painter, const Matrix& toScreen, uint64_t number, double born, double now) const;
    TravelledWay path;
    double start = 0;
    double stop = -1;  // seconds after the start
    uint64_t seed = 0;
    bool isStarted = false;
};
