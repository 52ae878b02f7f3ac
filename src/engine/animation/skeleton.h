// A skeleton says how a drawn figure moves: its parts, what they may look like, and the clips they play.
// content/puppets/soldier.txt explains the text it is read from.
#pragma once

#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Skeleton {
    enum class Easing { Smooth, Linear, In, Out, Hold };

    // Where a part is at one moment of a clip, as a change to the drawing: degrees clockwise, picture pixels.
    struct Key {
        float time = 0, angle = 0, x = 0, y = 0, scale = 1;
        Easing easing = Easing::Smooth;  // of the way from the key before
    };
    struct Event {
        std::string name;  // none: that of the name under which the clip is played
        float time = 0;
    };
    struct Clip {
        std::string name;
        float length = 0;
        bool loop = false;
        std::vector<std::vector<Key>> keys;  // for each part; the last row moves the whole figure
        std::vector<Event> events;           // by time
    };
    // A name under which a clip is played, and what its unnamed events are called then.
    struct NamedClip {
        int clip = 0;
        std::string event;
    };
    using Names = std::map<std::string, NamedClip, std::less<>>;
    struct Part {
        std::string name;
        int parent = kAll;  // an earlier or later part, kAll or kGround
    };
    // A cutout of the whole figure, for portraits.
    struct View {
        int x = 0, y = 0, width = 0, height = 0, pixels = 0, corner = 0;
    };
    // A picture of the figure standing still.
    struct Portrait {
        std::string view, picture;
        std::vector<std::string> parts;  // none: all but those on the ground
    };
    // What a unit wears.
    struct Palette {
        std::string name;
        std::vector<std::pair<std::string, std::string>> colours;  // class, colour
        std::vector<std::string> wear, without;  // drawn parts that replace others; parts left out
        std::vector<Portrait> portraits;
        Names names;  // of clips, where they differ from the skeleton's
    };
    struct Point {
        float x = 0, y = 0;
    };
    // Where a part's pivot stands on the drawing, and how the part is turned and scaled about it.
    struct Pose {
        float x = 0, y = 0, angle = 0, scale = 1;
        float cos = 1, sin = 0;  // of the angle
    };

    static constexpr int kAll = -1, kGround = -2;

    std::string name, picture;
    float size = 0.5f;        // reference pixels for one unit of the drawing
    float large = 0;          // picture pixels for one unit, where it is shown large; 0: it never is
    int gap = -1;             // the part in whose place other figures stand
    std::vector<Part> parts;  // in the order in which they are drawn
    std::vector<int> order;   // the same, but each after the part it hangs on
    std::vector<Clip> clips;
    Names names;  // of clips, with aliases
    std::map<std::string, View> views;
    std::vector<Palette> palettes;

    // Gives the text of a file below the content folder; none when there is no such file.
    using Files = std::function<std::optional<std::string>(std::string_view path)>;
    // Reads puppets/NAME.txt and those that it is like; throws std::runtime_error with file, line and reason.
    static Skeleton Read(const std::string& name, const Files& files);

    // What is played under a name; none when there is no such clip.
    const NamedClip* Find(std::string_view name, const Palette* palette = nullptr) const;

    // The folder of the pictures of a palette's parts.
    std::string Folder(const Palette& palette, bool isLarge) const {
        return "Puppets/" + name + "/" + palette.name + (isLarge ? ".large" : "");
    }

    const Palette* FindPalette(std::string_view name) const;

    // A clip at a time, as one of several that make a pose together.
    struct Moment {
        const Clip* clip = nullptr;
        float time = 0;
        float weight = 1;        // against those before it
        bool isOverlay = false;  // moves only the parts that it has keys for
    };
    // Where every part is. `pivots` are those of the parts in the drawing; the figure as a whole turns about
    // `foot`.
    void At(const std::vector<Moment>& moments, const std::vector<Point>& pivots, Point foot,
            std::vector<Pose>& out) const;
    void At(const Clip& clip, float time, const std::vector<Point>& pivots, Point foot,
            std::vector<Pose>& out) const {
        At({{&clip, clip.loop ? std::fmod(time, clip.length) : time}}, pivots, foot, out);
    }
};
