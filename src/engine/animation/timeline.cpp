#include "engine/animation/timeline.h"

#include <map>

#include "engine/core/content.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Timeline);

static KeyedClip ReadClip(const std::string& name) {
    KeyedClip clip;
    const std::string path = "timelines/" + name + ".txt";
    std::optional<std::string> text = Content::Read(path);
    if (!text) {
        Log::Error("content/" + path + " cannot be read");
        return clip;
    }
    int number = 0;
    for (std::string_view line : Split(*text, '\n')) {
        ++number;
        std::vector<std::string_view> words = Words(line.substr(0, line.find('#')));
        if (words.empty()) continue;
        std::string fault = clip.Read(words);
        if (!fault.empty()) Log::Error("content/" + path + ":" + std::to_string(number) + ": " + fault);
    }
    return clip;
}

void Timeline::Describe(Type<Timeline>& t) {
    t.Base<Component>();
    t.Field("timeline", &Timeline::timeline);
    t.Field("playsAtOnce", &Timeline::playsAtOnce);
    t.Field("isRealTime", &Timeline::isRealTime);
    t.Field("ended", &Timeline::ended);
    t.Action("Play", &Timeline::Play);
    t.Action("Skip", &Timeline::Skip);
    t.Action("Hurry", &Timeline::Hurry);
}

void Timeline::OnEnable() {
    StartClock();
    if (playsAtOnce && !timeline.empty()) Play();
}
void Timeline::OnDisable() {
    StopClock();
    Stop();
}

void Timeline::Play() {
    static std::map<std::string, KeyedClip> clips;
    auto found = clips.find(timeline);
    if (found == clips.end()) found = clips.emplace(timeline, ReadClip(timeline)).first;
    clip = &found->second;
    time = 0;
    isPlaying = true;
    ++started;
    player.Begin(*clip, Object(), false);
    player.Show(0);
}

void Timeline::Stop() { isPlaying = false; }

void Timeline::Skip() {
    if (isPlaying) GoTo(clip->length + 1);
}

void Timeline::Hurry() {
    if (!isPlaying) return;
    float next = Length() + 1;
    for (const KeyedClip::Track& track : clip->tracks)
        for (const KeyedClip::Key& key : track.keys)
            if (track.channel == KeyChannel::show && key.value.r > 0 && key.time > time)
                next = std::min(next, key.time);
    GoTo(next);
}

void Timeline::GoTo(float to) {
    if (!isPlaying) return;
    const uint32_t run = started;
    const bool isOver = to > clip->length;
    time = std::min(to, clip->length);
    player.Show(time);
    while (const std::string* name = player.NextCall(to)) {
        if (!CallAction(Object(), *name))
            Log::Error("the timeline " + timeline + " calls \"" + *name + "\", but no component from " +
                       Object().name + " up has this action");
        if (!isPlaying || started != run) return;
    }
    if (!isOver) return;
    isPlaying = false;
    ended();
}
