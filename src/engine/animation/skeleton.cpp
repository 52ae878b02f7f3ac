#include "engine/animation/skeleton.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace {

constexpr const char* kEasings[] = {"smooth", "linear", "in", "out", "hold"};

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

Skeleton::Key Mix(const Skeleton::Key& a, const Skeleton::Key& b, float t) {
    auto mix = [t](float from, float to) { return from + (to - from) * t; };
    return {b.time, mix(a.angle, b.angle), mix(a.x, b.x), mix(a.y, b.y), mix(a.scale, b.scale), b.easing};
}

Skeleton::Key Between(const std::vector<Skeleton::Key>& keys, float time) {
    if (keys.empty()) return {};
    auto next = std::find_if(keys.begin(), keys.end(), [&](auto& key) { return key.time > time; });
    if (next == keys.begin()) return keys.front();
    if (next == keys.end()) return keys.back();
    const auto& a = next[-1];
    const auto& b = *next;
    return Mix(a, b, Eased(b.easing, (time - a.time) / (b.time - a.time)));
}

Skeleton::Key Together(const std::vector<Skeleton::Moment>& moments, size_t part) {
    static const std::vector<Skeleton::Key> kNone;
    Skeleton::Key key;
    for (const auto& moment : moments) {
        const auto& keys = part < moment.clip->keys.size() ? moment.clip->keys[part] : kNone;
        if (keys.empty() && moment.isOverlay) continue;
        Skeleton::Key own = Between(keys, moment.time);
        key = moment.weight >= 1 ? own : Mix(key, own, moment.weight);
    }
    return key;
}

// A part that hangs at an offset from another's pivot, and is turned and scaled with it and by its own key.
Skeleton::Pose Carried(const Skeleton::Pose& by, float x, float y, const Skeleton::Key& key) {
    Skeleton::Pose pose = by;
    pose.x += by.scale * (x * by.cos - y * by.sin);
    pose.y += by.scale * (x * by.sin + y * by.cos);
    pose.scale *= key.scale;
    if (key.angle == 0) return pose;
    pose.angle += key.angle;
    const float radians = pose.angle * 3.14159265f / 180;
    pose.cos = std::cos(radians);
    pose.sin = std::sin(radians);
    return pose;
}

// Gives a figure the clips of the one that it is like. Keys go to the parts of the same name.
void TakeClips(Skeleton& skeleton, const Skeleton& model) {
    skeleton.names = model.names;
    for (const auto& original : model.clips) {
        auto& keys = skeleton.clips.emplace_back(original).keys;
        keys.assign(skeleton.parts.size(), {});
        for (size_t own = 0; own < skeleton.parts.size(); own++)
            for (size_t its = 0; its < model.parts.size(); its++)
                if (skeleton.parts[own].name == model.parts[its].name) keys[own] = original.keys[its];
        keys.push_back(original.keys.back());
    }
}

// A stream for each line would take most of the time in which a battle's figures are read.
void SplitWords(std::string_view line, std::vector<std::string>& words) {
    constexpr std::string_view kSpaces = " \t\r";
    words.clear();
    line = line.substr(0, line.find('#'));
    for (size_t first = line.find_first_not_of(kSpaces); first != line.npos;) {
        const size_t end = std::min(line.find_first_of(kSpaces, first), line.size());
        words.emplace_back(line.substr(first, end - first));
        first = line.find_first_not_of(kSpaces, end);
    }
}

// `askers` are the figures that are like this one and wait for it.
Skeleton ReadSkeleton(const std::string& name, const Skeleton::Files& files, std::set<std::string> askers) {
    using Clip = Skeleton::Clip;
    using Play = Skeleton::Play;
    constexpr int kAll = Skeleton::kAll;
    const std::string path = "puppets/" + name + ".txt", file = "content/" + path;
    const std::optional<std::string> text = files(path);
    if (!text) throw std::runtime_error(file + " cannot be read");
    askers.insert(name);
    Skeleton skeleton, model;
    skeleton.name = name;
    std::istringstream lines{*text};
    std::set<std::string> ownNames;
    bool isBegun = false, arePartsKnown = false;
    std::vector<std::pair<int, std::string>> parents;  // looked up when all parts are known
    Clip* clip = nullptr;
    Skeleton::Palette* palette = nullptr;
    int number = 0;
    auto fail = [&](const std::string& reason) {
        throw std::runtime_error(fmt::format("{}:{}: {}", file, number, reason));
    };
    auto toNumber = [&](const std::string& word) {
        size_t used = 0;
        float value = 0;
        try {
            value = std::stof(word, &used);
        } catch (const std::exception&) {
        }
        if (used == 0 || used != word.size()) fail(fmt::format("\"{}\" is no number", word));
        return value;
    };
    auto partOf = [&](const std::string& part) {
        for (size_t i = 0; i < skeleton.parts.size(); i++)
            if (skeleton.parts[i].name == part) return int(i);
        return kAll;
    };
    auto endParts = [&] {
        if (std::exchange(arePartsKnown, true)) return;
        if (skeleton.parts.empty()) skeleton.parts = model.parts;
        TakeClips(skeleton, model);
    };
    auto claim = [&](const std::string& clipName) {
        if (palette ? palette->names.contains(clipName) : !ownNames.insert(clipName).second)
            fail(fmt::format("there is a clip \"{}\" already", clipName));
    };

    std::vector<std::string> words;
    for (std::string line; std::getline(lines, line);) {
        number++;
        SplitWords(line, words);
        if (words.empty()) continue;
        const std::string& verb = words[0];
        auto need = [&](size_t least, size_t most) {
            if (words.size() - 1 < least || words.size() - 1 > most)
                fail(fmt::format("\"{}\" takes {} to {} words, here are {}", verb, least, most,
                                 words.size() - 1));
        };

        if (auto equals = std::find(words.begin(), words.end(), "="); equals != words.end()) {
            const auto count = words.end() - equals;
            if (count != 2 && count != 3)
                fail("after \"=\" stands a clip, and the name of its event if it differs");
            endParts();
            const Play* target = skeleton.Find(equals[1]);
            if (!target) fail(fmt::format("there is no clip \"{}\" above this line", equals[1]));
            Skeleton::Names& names = palette ? palette->names : skeleton.names;
            for (auto alias = words.begin(); alias != equals; ++alias) {
                claim(*alias);
                names[*alias] = {target->clip, count == 3 ? equals[2] : *alias};
            }
        } else if (verb == "like") {
            need(1, 1);
            if (isBegun) fail("\"like\" stands first");
            if (askers.contains(words[1])) fail("some figures are like each other in a ring");
            model = ReadSkeleton(words[1], files, askers);
            skeleton.size = model.size;
            skeleton.views = model.views;
        } else if (verb == "size" || verb == "large") {
            need(1, 1);
            float& pixels = verb == "size" ? skeleton.size : skeleton.large;
            pixels = toNumber(words[1]);
            if (pixels <= 0) fail("a figure is larger than nothing");
        } else if (verb == "gap") {
            need(1, 1);
            endParts();
            skeleton.gap = partOf(words[1]);
            if (skeleton.gap < 0) fail(fmt::format("there is no part \"{}\"", words[1]));
        } else if (verb == "picture") {
            need(1, 1);
            skeleton.picture = words[1];
        } else if (verb == "part") {
            need(1, 2);
            if (arePartsKnown) fail("parts stand before clips");
            if (words.size() > 2)
                parents.emplace_back(number, words[2]);
            else
                parents.emplace_back(number, "all");
            skeleton.parts.push_back({words[1]});
        } else if (verb == "view") {
            need(6, 7);
            Skeleton::View& view = skeleton.views[words[1]] = {};
            int* fields[] = {&view.x, &view.y, &view.width, &view.height, &view.pixels, &view.corner};
            for (size_t i = 2; i < words.size(); i++) *fields[i - 2] = int(toNumber(words[i]));
            if (view.width <= 0 || view.height <= 0 || view.pixels <= 0)
                fail("a view is larger than nothing");
        } else if (verb == "palette") {
            need(1, 1);
            palette = &skeleton.palettes.emplace_back();
            palette->name = words[1];
            clip = nullptr;
        } else if (palette && verb == "colour") {
            if (words.size() % 2 == 0) fail("after \"colour\" stand pairs of a class and a colour");
            for (size_t i = 1; i < words.size(); i += 2)
                palette->colours.emplace_back(words[i], words[i + 1]);
        } else if (palette && verb == "wear") {
            palette->wear.insert(palette->wear.end(), words.begin() + 1, words.end());
        } else if (palette && verb == "without") {
            palette->without.insert(palette->without.end(), words.begin() + 1, words.end());
        } else if (palette && verb == "portrait") {
            need(2, 99);
            if (!skeleton.views.count(words[1])) fail(fmt::format("there is no view \"{}\"", words[1]));
            palette->portraits.push_back({words[1], words[2], {words.begin() + 3, words.end()}});
        } else if (verb == "clip") {
            need(2, 3);
            if (words.size() == 4 && words[3] != "loop") fail("only \"loop\" stands after a clip's length");
            endParts();
            palette = nullptr;
            claim(words[1]);
            // In the place of a taken clip of this name, so that its other names lead here too.
            auto taken = std::find_if(skeleton.clips.begin(), skeleton.clips.end(),
                                      [&](auto& other) { return other.name == words[1]; });
            clip = taken != skeleton.clips.end() ? &*taken : &skeleton.clips.emplace_back();
            skeleton.names[words[1]] = {int(clip - skeleton.clips.data()), words[1]};
            *clip = {words[1], toNumber(words[2]), words.size() == 4, {}, {}};
            clip->keys.resize(skeleton.parts.size() + 1);
            if (clip->length <= 0) fail("a clip lasts longer than 0 seconds");
        } else if (clip && verb == "event") {
            need(1, 2);
            clip->events.push_back({words.size() > 2 ? words[2] : "", toNumber(words[1])});
            if (clip->events.back().time > clip->length) fail("the event comes after the clip's end");
            std::stable_sort(clip->events.begin(), clip->events.end(),
                             [](auto& a, auto& b) { return a.time < b.time; });
        } else if (int part = partOf(verb); clip && (part >= 0 || verb == "all")) {
            need(2, 6);
            Skeleton::Key key;
            auto easing = std::find(std::begin(kEasings), std::end(kEasings), words.back());
            if (easing != std::end(kEasings)) {
                key.easing = Skeleton::Easing(easing - kEasings);
                words.pop_back();
            }
            if (words.size() < 3) fail("a key has at least a time and an angle");
            float* fields[] = {&key.time, &key.angle, &key.x, &key.y, &key.scale};
            for (size_t i = 1; i < words.size(); i++)
                *fields[std::min<size_t>(i - 1, 4)] = toNumber(words[i]);
            auto& keys = part >= 0 ? clip->keys[part] : clip->keys.back();
            if (key.time > clip->length || (!keys.empty() && key.time <= keys.back().time))
                fail("the times of a part's keys rise up to the clip's length");
            keys.push_back(key);
        } else {
            fail(fmt::format("\"{}\" is neither a part nor anything that can stand here", verb));
        }
        isBegun = true;
    }
    endParts();
    for (size_t i = 0; i < parents.size(); i++) {
        const std::string& parent = parents[i].second;
        number = parents[i].first;
        int& index = skeleton.parts[i].parent;
        index = parent == "ground" ? Skeleton::kGround : partOf(parent);
        if (index == kAll && parent != "all") fail(fmt::format("there is no part \"{}\"", parent));
    }
    std::vector<bool> placed(skeleton.parts.size());
    for (bool found = true; found;) {
        found = false;
        for (size_t i = 0; i < placed.size(); i++) {
            int parent = skeleton.parts[i].parent;
            if (placed[i] || (parent >= 0 && !placed[parent])) continue;
            skeleton.order.push_back(int(i));
            placed[i] = found = true;
        }
    }
    if (skeleton.order.size() < placed.size()) fail("some parts hang on each other in a ring");
    return skeleton;
}

}  // namespace

Skeleton Skeleton::Read(const std::string& name, const Files& files) { return ReadSkeleton(name, files, {}); }

const Skeleton::Play* Skeleton::Find(std::string_view name, const Palette* palette) const {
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

void Skeleton::At(const std::vector<Moment>& moments, const std::vector<Point>& pivots, Point foot,
                  std::vector<Pose>& out) const {
    Key whole = Together(moments, parts.size());
    const Pose ground{foot.x, foot.y}, all = Carried(ground, whole.x, whole.y, whole);
    out.resize(parts.size());
    for (int part : order) {
        int parent = parts[part].parent;
        const Pose& by = parent == kGround ? ground : parent == kAll ? all : out[parent];
        const Point from = parent >= 0 ? pivots[parent] : foot;
        Key key = Together(moments, part);
        out[part] = Carried(by, pivots[part].x + key.x - from.x, pivots[part].y + key.y - from.y, key);
    }
}
