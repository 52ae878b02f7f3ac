// A figure that moves: a soldier, a hero, a dragon, a god. It is first a clock that knows what the figure
// does and tells of blows and endings, whether or not anybody looks; the drawing follows the clock.
//
//     puppet->Play("attack_melee_1", false).OnComplete({this, &Soldier::AttackAgain});
//     puppet->event += {this, &Soldier::HandleAnimationEvent};
//     void HandleAnimationEvent(std::string_view name)
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/animation_clock.h"
#include "engine/animation/skeleton.h"
#include "engine/draw/draw.h"

// Which parts of a figure with a gap are drawn: a tower's crew stands between two puppets.
ENUM(GapSide, both, behind, before)

class Puppet : public Visual, public Animated {
  public:
    Puppet() { layer = SortingLayer::unit; }
    GapSide side = GapSide::both;
    // For a canvas: one of its pixels for each unit of the drawing, from the figure's sharper pictures.
    bool isLarge = false;
    Color glaze{1, 1, 1, 0};  // lies over the whole figure: the green of poison
    Color rim{1, 1, 1, 0};    // a line around all of it that stands on the ground
    static void Describe(Type<Puppet>& t);

    // content/puppets/NAME.txt, and one of its palettes (none: the first). What it plays goes on in the new
    // look.
    void SetFigure(std::string skeletonName, std::string skinName);
    void SetSkin(std::string skinName) { SetFigure(skeleton, std::move(skinName)); }
    const std::string& Skin() const { return skin; }
    const std::string& SkeletonName() const { return skeleton; }
    const std::string& FirstAnimation() const { return animation; }

    // Puts the figures of a tree onto the battle's shared pages. Any other gets there when it is first drawn.
    static void Prepare(SceneObject& tree);

    // One run of an animation, or many when it loops.
    class Playback {
      public:
        float timeScale = 1;
        // Called once, when the first run has come to its end by itself.
        void OnComplete(Action action);

      private:
        friend class Puppet;
        float time = 0;      // in this run
        float nextNews = 0;  // nothing is told before that time
        int runs = 0;        // before this one
        std::string_view name;
        std::string_view unnamedEvent;
        const Skeleton::Clip* clip = nullptr;
        bool loops = false;
        bool isDone = false;
        uint64_t number = 0;
        Action onComplete;
        uint32_t life = 0;
        uint32_t ownerLife = 0;
    };

    // Now, in place of what that track plays and would play next. Track 0 is what the figure does; a higher
    // one moves only the parts that its animation has keys for. The answer is good until the next call.
    Playback& Play(std::string_view name, bool loops, int track = 0);
    // After what that track plays; a loop ends with its present run.
    Playback& Queue(std::string_view name, bool loops, int track = 0);
    void Clear(int track);

    // The name under which it plays; stays after the end of an animation that does not loop. Empty for an
    // empty track.
    std::string_view Current(int track = 0) const;
    float TrackTime() const;  // since the first track's animation began, through all its runs
    // 0 when the figure has no such animation. Played all the same, that one lasts half a second, with its
    // event in the middle, and the log warns of it.
    float Duration(std::string_view name) const;

    Signal<int, std::string_view> started{SignalOption::Isolated};    // track, animation
    Signal<int, std::string_view> completed{SignalOption::Isolated};  // each run
    Signal<std::string_view> event{SignalOption::Isolated};

    // Lights up white, for a hit.
    void Flash(float seconds = 0.12f, float strength = 1);

    void OnEnable() override;
    void OnDisable() override { StopClock(); }
    void Draw(Painter& painter, const Matrix& toScreen) override;

  private:
    struct Track {
        float sinceStart = 0;
        Playback current;
        std::vector<Playback> next;
        const Skeleton::Clip* before = nullptr;  // what it moves away from
        float beforeTime = 0;
    };
    struct Figure;

    const Figure& Look() const;
    Playback Find(std::string_view name, bool loops) const;
    Playback FindOrWarn(std::string_view name, bool loops) const;
    void Begin(int track, Playback playback);
    void Tick(float seconds) override;
    void Advance(int track, float seconds);
    bool Plays(int track, uint64_t number) const;
    void Tell(int track, float from, float to);

    std::string skeleton = "soldier";
    std::string skin;
    std::string animation = "idle";  // loops from the beginning
    mutable const Figure* figure = nullptr;
    float flashTime = 1;
    float flashStrength = 1;
    // Every step needs the rest, so it lies side by side.
    float flash = 0;        // seconds left
    bool hasMoved = false;  // since it was switched on
    std::vector<Track> tracks;

  public:
    float timeScale = 1;  // of everything it plays
};
