/*
 * Plays a keyed clip once over the objects of a template and calls actions on the way. Play sets
 * the clip to its beginning; Tick, Skip and Hurry all go through GoTo, which shows the new moment,
 * makes the calls that are due and raises `ended` at the end. An action may stop or restart the
 * timeline while GoTo runs, so it checks for that after each call.
 */
#include "engine/animation/timeline.h"

#include <map>

REGISTER_COMPONENT(Timeline);

static KeyedClip ReadClip(const std::string& name) {
    KeyedClip clip;
    ReadClipLines("timelines/" + name + ".txt", [&clip](auto& words, int) { return clip.Read(words); });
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
    // Timelines of one name share a clip, read at the first Play. Map entries do not move, so
    // `clip` stays good when others are added.
    static std::map<std::string, KeyedClip> clips;
    auto found = clips.find(timeline);
    if (found == clips.end()) found = clips.emplace(timeline, ReadClip(timeline)).first;
    clip = &found->second;
    time = 0;
    isPlaying = true;
    ++started;
    player.Begin(*clip, Object(), false);
    // Shows the first moment but makes no calls; those at time 0 come with the first GoTo.
    player.Show(0);
}

// Leaves the objects as they stand and does not raise `ended`.
void Timeline::Stop() { isPlaying = false; }

void Timeline::Skip() {
    if (isPlaying) GoTo(clip->length + 1);
}

void Timeline::Hurry() {
    if (!isPlaying) return;
    // One past the end, as in Skip, unless a nearer key is found. At time 1, with things shown at
    // 0.5, 2 and 3, it goes to 2.
    float next = Length() + 1;
    for (const KeyedClip::Track& track : clip->tracks)
        for (const KeyedClip::Key& key : track.keys)
            if (track.channel == KeyChannel::show && key.value.r > 0 && key.time > time)
                next = std::min(next, key.time);
    GoTo(next);
}

void Timeline::GoTo(float to) {
    if (!isPlaying) return;
    // `isPlaying` alone would not tell that an action has called Play again; the number of the run
    // does.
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
    // Cleared before `ended`, so that a listener can call Play and the new run goes on.
    isPlaying = false;
    ended();
}
