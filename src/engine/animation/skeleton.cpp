/*
 * Turns the text of a figure into parts, looks and clips, and works out where each part stands at
 * a given moment. Reading goes line by line: a table of verbs picks the method for a line, and the
 * open clip or palette decides what may stand there and where it is stored. Parents are looked up
 * and the parts put in order only after the last line. Posing needs that order, since a part takes
 * its place from the finished pose of its carrier. A mistake in the text ends the reading with an
 * exception that names the line.
 */
#include "engine/animation/skeleton.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace {

// AddKey casts a word's position in this list straight to Skeleton::Easing, so the order here must
// be that of the enum.
constexpr const char* kEasings[] = {"smooth", "linear", "in", "out", "hold"};

// Bends the way from one key to the next, with t from 0 up to 1. At t = 0.25 Smooth gives 0.0625 *
// 2.5 = 0.156, In 0.0625 and Out 0.4375. Hold stays on the earlier key until KeyAt passes the
// later one, and then the part jumps.
float Eased(Skeleton::Easing easing, float t) {
    switch (easing) {
        case Skeleton::Easing::Smooth:
            return t * t * (3 - 2 * t);
        case Skeleton::Easing::Linear:
            return t;
        case Skeleton::Easing::In:
            return t * t;
        case Skeleton::Easing::Out:
            return t * (2 - t);
        case Skeleton::Easing::Hold:
            return 0;
    }
    return t;
}

// Time and easing cannot be mixed and come from b. The angle goes straight from number to number,
// so 350 to 10 turns back through 180 and not forward through 360.
Skeleton::Key Blend(const Skeleton::Key& a, const Skeleton::Key& b, float t) {
    auto mix = [t](float from, float to) { return from + (to - from) * t; };
    return {b.time, mix(a.angle, b.angle), mix(a.x, b.x), mix(a.y, b.y), mix(a.scale, b.scale), b.easing};
}

// Needs keys whose times rise, which AddKey enforces. Outside their range the first or last key
// holds; nothing wraps around for a loop. The easing is that of the later key: from angle 0 at
// time 0 to angle 40 at time 2 with Out, time 1 gives 0.5 * 1.5 = 0.75 and so 30.
Skeleton::Key KeyAt(const std::vector<Skeleton::Key>& keys, float time) {
    if (keys.empty()) return {};
    // Strictly later, so that a time exactly on a key starts from that key, and the division below
    // never meets two equal times.
    auto next = std::find_if(keys.begin(), keys.end(), [&](auto& key) { return key.time > time; });
    if (next == keys.begin()) return keys.front();
    if (next == keys.end()) return keys.back();
    const auto& a = next[-1];
    const auto& b = *next;
    return Blend(a, b, Eased(b.easing, (time - a.time) / (b.time - a.time)));
}

// Lays the moments over each other in their order, so a later one covers or pulls at what stands
// so far: angle 10, then 30 at weight 0.25, gives 15. A part number equal to the count of parts
// asks for the keys of "all".
Skeleton::Key SumOfClips(const std::vector<Skeleton::Moment>& moments, size_t part) {
    static const std::vector<Skeleton::Key> kNone;
    Skeleton::Key key;
    for (const auto& moment : moments) {
        const auto& keys = part < moment.clip->keys.size() ? moment.clip->keys[part] : kNone;
        // An overlay leaves alone the parts it has no keys for. Any other clip without keys draws
        // the part back to the default key.
        if (keys.empty() && moment.isOverlay) continue;
        Skeleton::Key own = KeyAt(keys, moment.time);
        key = moment.weight >= 1 ? own : Blend(key, own, moment.weight);
    }
    return key;
}

// A part that hangs at an offset from another's pivot, and is turned and scaled with it and by its own key.
Skeleton::Pose Carried(const Skeleton::Pose& by, float x, float y, const Skeleton::Key& key) {
    Skeleton::Pose pose = by;
    // The offset is turned and scaled by the carrier alone; the part's own key counts only from
    // its pivot on. With a carrier at 90 degrees and scale 2, an offset of (3, 0) becomes (0, 6).
    // The key's x and y are not read here: callers add them to the offset.
    pose.x += by.scale * (x * by.cos - y * by.sin);
    pose.y += by.scale * (x * by.sin + y * by.cos);
    pose.scale *= key.scale;
    // Without a turn of its own the part keeps the carrier's sine and cosine, which saves
    // computing them again.
    if (key.angle == 0) return pose;
    pose.angle += key.angle;
    const float radians = pose.angle * 3.14159265f / 180;
    pose.cos = std::cos(radians);
    pose.sin = std::sin(radians);
    return pose;
}

// Gives a figure the clips of the one that it is like. Keys go to the parts of the same name.
void CopyClips(Skeleton& skeleton, const Skeleton& model) {
    // The names hold positions in the list of clips, so they fit only if the model's clips land at
    // the same positions. The figure must have no clips of its own yet; EndParts sees to that.
    skeleton.names = model.names;
    for (const auto& original : model.clips) {
        auto& keys = skeleton.clips.emplace_back(original).keys;
        // The model's lists follow the model's part numbers. They are cleared and laid out anew
        // for this figure's parts, and a part that the model lacks keeps an empty list.
        keys.assign(skeleton.parts.size(), {});
        for (size_t own = 0; own < skeleton.parts.size(); own++)
            for (size_t its = 0; its < model.parts.size(); its++)
                if (skeleton.parts[own].name == model.parts[its].name) keys[own] = original.keys[its];
        // The list for "all" is last in every clip, behind those of the parts.
        keys.push_back(original.keys.back());
    }
}

// A stream for each line would take most of the time in which a battle's figures are read.
void SplitWords(std::string_view line, std::vector<std::string>& words) {
    constexpr std::string_view kSpaces = " \t\r";
    words.clear();
    // Without a '#', find gives npos and the whole line stays. "part arm body # left" leaves three
    // words, and a line that is only a comment leaves none.
    line = line.substr(0, line.find('#'));
    for (size_t first = line.find_first_not_of(kSpaces); first != line.npos;) {
        const size_t end = std::min(line.find_first_of(kSpaces, first), line.size());
        words.emplace_back(line.substr(first, end - first));
        first = line.find_first_not_of(kSpaces, end);
    }
}

// Reads a figure, line by line.
class SkeletonReader {
  public:
    // `askers` are the figures that are like this one and wait for it.
    SkeletonReader(const std::string& name, const Skeleton::Files& files, std::set<std::string> askers)
        : files(files), askers(std::move(askers)), path("puppets/" + name + ".txt") {
        // The figure joins its own askers, so one that is like itself is caught as a ring too.
        this->askers.insert(name);
        skeleton.name = name;
    }

    Skeleton Read() {
        const std::optional<std::string> text = files(path);
        if (!text) throw std::runtime_error("content/" + path + " cannot be read");
        std::istringstream lines{*text};
        for (std::string line; std::getline(lines, line);) {
            // Empty lines count as well, so that messages name the line an editor shows.
            number++;
            SplitWords(line, words);
            if (words.empty()) continue;
            ReadLine();
            isBegun = true;
        }
        // Does nothing if a clip, a gap or a further name has closed the list of parts already.
        // HangParts needs that list complete, and OrderParts needs the parents that HangParts
        // fills in.
        EndParts();
        HangParts();
        OrderParts();
        return std::move(skeleton);
    }

  private:
    // What a line may begin with, where it may stand, and how many words follow.
    enum class Where { Anywhere, InPalette, InClip };
    struct Verb {
        std::string_view name;
        Where where;
        size_t least, most;
        void (SkeletonReader::*read)();
    };
    static constexpr size_t kAny = 10000;

    void ReadLine() {
        using R = SkeletonReader;
        using enum Where;
        static constexpr Verb kVerbs[] = {
            {"like", Anywhere, 1, 1, &R::ReadBaseSkeleton},  {"size", Anywhere, 1, 1, &R::ReadSize},
            {"large", Anywhere, 1, 1, &R::ReadSize},         {"gap", Anywhere, 1, 1, &R::ReadGap},
            {"picture", Anywhere, 1, 1, &R::ReadPicture},    {"part", Anywhere, 1, 2, &R::AddPart},
            {"view", Anywhere, 6, 7, &R::AddView},           {"palette", Anywhere, 1, 1, &R::BeginPalette},
            {"colour", InPalette, 0, kAny, &R::AddColours},  {"wear", InPalette, 0, kAny, &R::AddWorn},
            {"without", InPalette, 0, kAny, &R::AddLeftOut}, {"portrait", InPalette, 2, 99, &R::AddPortrait},
            {"clip", Anywhere, 2, 3, &R::BeginClip},         {"event", InClip, 1, 2, &R::AddEvent}};
        // Comes before the verbs because such a line begins with a freely chosen name, which could
        // be that of a verb.
        if (std::ranges::find(words, "=") != words.end()) return NameClip();
        for (const Verb& verb : kVerbs)
            if (verb.name == words[0] &&
                (verb.where == Anywhere || (verb.where == InClip ? !!clip : !!palette))) {
                // The count is checked before the method runs, so the methods may use the words
                // they require without looking.
                Need(verb.least, verb.most);
                return (this->*verb.read)();
            }
        // A verb out of its place also gets here, and is read as a key if a part has that name.
        if (clip && (PartOf(words[0]) >= 0 || words[0] == "all")) return AddKey();
        Fail(fmt::format("\"{}\" is neither a part nor anything that can stand here", words[0]));
    }

    // ---- the figure ----

    void ReadBaseSkeleton() {
        if (isBegun) Fail("\"like\" stands first");
        if (askers.contains(words[1])) Fail("some figures are like each other in a ring");
        ReadModel(words[1]);
        // Copied at once, so that later lines can replace them. Clips wait for EndParts, since
        // they must be fitted to this figure's parts. Palettes, picture, gap and the large size
        // are not taken over.
        skeleton.size = model.size;
        skeleton.views = model.views;
    }
    // A crowd is like the same few: none of them is read again as long as its text is the same.
    void ReadModel(const std::string& name) {
        // One store for each thread, so it needs no lock. Entries of a map stay where they are, so
        // the references below survive the names that a nested Read adds.
        thread_local std::map<std::string, std::pair<std::string, Skeleton>> known;
        auto& [text, read] = known[name];
        std::string now = files("puppets/" + name + ".txt").value_or("");
        // A text that is like another is read every time, because a change in that other would not
        // show in its own text. The added line break lets the search find "like" on the first line
        // too. An empty text goes to Read, which throws if the file cannot be read.
        if (now.empty() || now != text || ("\n" + now).find("\nlike ") != now.npos) {
            read = SkeletonReader(name, files, askers).Read();
            // Stored only after Read has succeeded, so a figure that failed is tried again the
            // next time.
            text = std::move(now);
        }
        model = read;
    }
    void ReadSize() {
        float& pixels = words[0] == "size" ? skeleton.size : skeleton.large;
        pixels = ToNumber(words[1]);
        if (pixels <= 0) Fail("a figure is larger than nothing");
    }
    void ReadGap() {
        // The gap is kept as a part's number, so the list must be closed first; a "part" line
        // below it is refused.
        EndParts();
        skeleton.gap = PartOf(words[1]);
        if (skeleton.gap < 0) Fail(fmt::format("there is no part \"{}\"", words[1]));
    }
    void ReadPicture() { skeleton.picture = words[1]; }
    void AddView() {
        // A view of this name from the model is emptied first, so a corner left out does not keep
        // the old value.
        Skeleton::View& view = skeleton.views[words[1]] = {};
        int* fields[] = {&view.x, &view.y, &view.width, &view.height, &view.pixels, &view.corner};
        for (size_t i = 2; i < words.size(); i++) *fields[i - 2] = int(ToNumber(words[i]));
        if (view.width <= 0 || view.height <= 0 || view.pixels <= 0) Fail("a view is larger than nothing");
    }

    // ---- its parts ----

    void AddPart() {
        if (arePartsKnown) Fail("parts stand before clips");
        // Only the parent's name and the line are kept, since the parent may stand further down.
        parents.emplace_back(number, words.size() > 2 ? words[2] : "all");
        skeleton.parts.push_back({words[1]});
    }
    void EndParts() {
        if (std::exchange(arePartsKnown, true)) return;
        // Parts taken from the model already have their parents as numbers. `parents` is then
        // empty and HangParts leaves them as they are.
        if (skeleton.parts.empty()) skeleton.parts = model.parts;
        CopyClips(skeleton, model);
    }
    int PartOf(const std::string& part) const {
        for (size_t i = 0; i < skeleton.parts.size(); i++)
            if (skeleton.parts[i].name == part) return int(i);
        // Also the answer for an unknown name, so callers must tell "all" from a mistake
        // themselves.
        return Skeleton::kAll;
    }
    void HangParts() {
        for (size_t i = 0; i < parents.size(); i++) {
            const std::string& parent = parents[i].second;
            // Set back to the line of the part, so that Fail points there and not at the end of
            // the text.
            number = parents[i].first;
            int& index = skeleton.parts[i].parent;
            index = parent == "ground" ? Skeleton::kGround : PartOf(parent);
            if (index == Skeleton::kAll && parent != "all")
                Fail(fmt::format("there is no part \"{}\"", parent));
        }
    }
    // Each behind the one that carries it.
    void OrderParts() {
        std::vector<bool> placed(skeleton.parts.size());
        // Each round places the parts whose carrier is placed, until a round finds none. For hand
        // on arm, arm on body, body on "all", listed in that order, three rounds place body, arm
        // and hand: 2, 1, 0.
        for (bool found = true; found;) {
            found = false;
            for (size_t i = 0; i < placed.size(); i++) {
                int parent = skeleton.parts[i].parent;
                if (placed[i] || (parent >= 0 && !placed[parent])) continue;
                skeleton.order.push_back(int(i));
                placed[i] = found = true;
            }
        }
        // Parts in a ring wait for each other forever, so they are still missing here.
        if (skeleton.order.size() < placed.size()) Fail("some parts hang on each other in a ring");
    }

    // ---- its looks ----

    void BeginPalette() {
        palette = &skeleton.palettes.emplace_back();
        palette->name = words[1];
        // At most one of clip and palette is set, so keys and events are refused until the next
        // clip begins.
        clip = nullptr;
    }
    void AddColours() {
        // The verb counts as a word, so whole pairs make an odd number: "colour coat red hat blue"
        // is five.
        if (words.size() % 2 == 0) Fail("after \"colour\" stand pairs of a class and a colour");
        for (size_t i = 1; i < words.size(); i += 2) palette->colours.emplace_back(words[i], words[i + 1]);
    }
    void AddWorn() { palette->wear.insert(palette->wear.end(), words.begin() + 1, words.end()); }
    void AddLeftOut() { palette->without.insert(palette->without.end(), words.begin() + 1, words.end()); }
    void AddPortrait() {
        if (!skeleton.views.count(words[1])) Fail(fmt::format("there is no view \"{}\"", words[1]));
        palette->portraits.push_back({words[1], words[2], {words.begin() + 3, words.end()}});
    }

    // ---- its clips ----

    void BeginClip() {
        if (words.size() == 4 && words[3] != "loop") Fail("only \"loop\" stands after a clip's length");
        EndParts();
        // Must come before Claim, which would otherwise look for the name among those of the
        // palette.
        palette = nullptr;
        Claim(words[1]);
        // In the place of a taken clip of this name, so that its other names lead here too.
        auto taken = std::ranges::find(skeleton.clips, words[1], &Skeleton::Clip::name);
        clip = taken != skeleton.clips.end() ? &*taken : &skeleton.clips.emplace_back();
        skeleton.names[words[1]] = {int(clip - skeleton.clips.data()), words[1]};
        *clip = {words[1], ToNumber(words[2]), words.size() == 4, {}, {}};
        // One list for each part and one at the back for "all". Nothing of a taken clip's keys or
        // events is left.
        clip->keys.resize(skeleton.parts.size() + 1);
        if (clip->length <= 0) Fail("a clip lasts longer than 0 seconds");
    }
    void AddEvent() {
        clip->events.push_back({words.size() > 2 ? words[2] : "", ToNumber(words[1])});
        if (clip->events.back().time > clip->length) Fail("the event comes after the clip's end");
        // Stable, so events at the same time stay in the order of the text.
        std::stable_sort(clip->events.begin(), clip->events.end(),
                         [](auto& a, auto& b) { return a.time < b.time; });
    }
    void AddKey() {
        Need(2, 6);
        const int part = PartOf(words[0]);
        Skeleton::Key key;
        // The easing may follow any number of values, so it is looked for at the end and removed
        // before they are counted. "arm 0.5 30 out" leaves time 0.5 and angle 30.
        auto easing = std::find(std::begin(kEasings), std::end(kEasings), words.back());
        if (easing != std::end(kEasings)) {
            key.easing = Skeleton::Easing(easing - kEasings);
            words.pop_back();
        }
        if (words.size() < 3) Fail("a key has at least a time and an angle");
        float* fields[] = {&key.time, &key.angle, &key.x, &key.y, &key.scale};
        for (size_t i = 1; i < words.size(); i++) *fields[std::min<size_t>(i - 1, 4)] = ToNumber(words[i]);
        auto& keys = part >= 0 ? clip->keys[part] : clip->keys.back();
        // Equal times are refused as well, because KeyAt divides by the distance between two keys.
        if (key.time > clip->length || (!keys.empty() && key.time <= keys.back().time))
            Fail("the times of a part's keys rise up to the clip's length");
        keys.push_back(key);
    }
    // "run_90 = run": further names for a clip.
    void NameClip() {
        const auto equals = std::ranges::find(words, "=");
        const auto count = words.end() - equals;
        if (count != 2 && count != 3)
            Fail("after \"=\" stands a clip, and the name of its event if it differs");
        EndParts();
        // Looks only among the figure's general names, even inside a palette. A further name can
        // be a target too: its entry already holds the number of the real clip.
        const Skeleton::NamedClip* target = skeleton.Find(equals[1]);
        if (!target) Fail(fmt::format("there is no clip \"{}\" above this line", equals[1]));
        Skeleton::Names& names = palette ? palette->names : skeleton.names;
        for (auto alias = words.begin(); alias != equals; ++alias) {
            Claim(*alias);
            // Without a third word the event takes the new name itself: "run_90 run_270 = run"
            // gives one clip with the events run_90 and run_270, while "run_90 = run step" gives
            // step.
            names[*alias] = {target->clip, count == 3 ? equals[2] : *alias};
        }
    }
    void Claim(const std::string& name) {
        // Outside a palette only names from this text count, so an inherited clip may be replaced,
        // but only once. A palette may reuse any general name, and then covers it.
        if (palette ? palette->names.contains(name) : !ownNames.insert(name).second)
            Fail(fmt::format("there is a clip \"{}\" already", name));
    }

    // ---- words ----

    [[noreturn]] void Fail(const std::string& reason) const {
        throw std::runtime_error(fmt::format("content/{}:{}: {}", path, number, reason));
    }
    void Need(size_t least, size_t most) const {
        if (words.size() - 1 < least || words.size() - 1 > most)
            Fail(fmt::format("\"{}\" takes {} to {} words, here are {}", words[0], least, most,
                             words.size() - 1));
    }
    float ToNumber(const std::string& word) const {
        size_t used = 0;
        float value = 0;
        try {
            value = std::stof(word, &used);
        } catch (const std::exception&) {
        }
        // stof stops at the first character it cannot use, so "12px" uses 2 of 4 and is refused.
        // When it throws, `used` is still 0 and the same message follows.
        if (used == 0 || used != word.size()) Fail(fmt::format("\"{}\" is no number", word));
        return value;
    }

    const Skeleton::Files& files;
    std::set<std::string> askers;
    std::string path;
    int number = 0;  // of the line
    std::vector<std::string> words;
    // Without a "like" line the model stays empty, and EndParts copies nothing from it.
    Skeleton skeleton, model;
    Skeleton::Clip* clip = nullptr;  // that the lines belong to, or else the palette
    Skeleton::Palette* palette = nullptr;
    std::set<std::string> ownNames;
    std::vector<std::pair<int, std::string>> parents;  // looked up when all parts are known
    bool isBegun = false, arePartsKnown = false;
};

}  // namespace

Skeleton Skeleton::Read(const std::string& name, const Files& files) {
    return SkeletonReader(name, files, {}).Read();
}

const Skeleton::NamedClip* Skeleton::Find(std::string_view name, const Palette* palette) const {
    // A palette's own names go first, so one look can play another clip under the same name; what
    // it does not name falls through to the figure's.
    if (palette)
        if (auto found = palette->names.find(name); found != palette->names.end()) return &found->second;
    auto found = names.find(name);
    return found == names.end() ? nullptr : &found->second;
}

const Skeleton::Palette* Skeleton::FindPalette(std::string_view name) const {
    auto found =
        std::find_if(palettes.begin(), palettes.end(), [&](auto& palette) { return palette.name == name; });
    return found == palettes.end() ? nullptr : &*found;
}

// Fills `out` by part number, not in drawing or carrying order. `pivots` needs an entry for each
// part, in the same measure as `foot`.
void Skeleton::At(const std::vector<Moment>& moments, const std::vector<Point>& pivots, Point foot,
                  std::vector<Pose>& out) const {
    Key whole = SumOfClips(moments, parts.size());
    // The figure as a whole turns and grows around its foot. Parts on the ground hang on `ground`
    // and so do not follow the keys of "all".
    const Pose ground{foot.x, foot.y}, all = Carried(ground, whole.x, whole.y, whole);
    out.resize(parts.size());
    // Carriers come first in `order`, so out[parent] is finished when a part reads it.
    for (int part : order) {
        int parent = parts[part].parent;
        const Pose& by = parent == kGround ? ground : parent == kAll ? all : out[parent];
        const Point from = parent >= 0 ? pivots[parent] : foot;
        Key key = SumOfClips(moments, part);
        // The offset is the distance between the two pivots at rest plus the key's shift: an arm
        // at (12, 30) on a body at (10, 20) with a shift of 3 hangs at (5, 10), which then turns
        // with the body.
        out[part] = Carried(by, pivots[part].x + key.x - from.x, pivots[part].y + key.y - from.y, key);
    }
}
