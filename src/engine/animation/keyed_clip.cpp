/*
 * Turns lines of text into tracks of keys and timed calls, and plays them on objects.
 * KeyedClip::Read() checks and adds one line at a time. ClipPlayer::Begin() looks up one target
 * for each track, and Show() sets every target to its state at a time, so it can be called with
 * any step. The player keeps a pointer to the clip, which has to outlive its use.
 */
#include "engine/animation/keyed_clip.h"

#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/canvas/canvas.h"
#include "engine/core/content.h"

std::string KeyedClip::Read(const std::vector<std::string_view>& words) {
    Key key;
    if (words[0] == "call") {
        if (words.size() != 3 || !ParseNumber(words[1], key.time) || key.time < 0)
            return "\"call\" takes seconds and an action";
        calls.push_back({std::string(words[2]), key.time});
        // NextCall() walks the list by index and needs it by time. The stable sort leaves calls of
        // the same moment in the order of the text.
        std::stable_sort(calls.begin(), calls.end(), [](auto& a, auto& b) { return a.time < b.time; });
        length = std::max(length, key.time);
        return "";
    }
    int channelNumber = 0;
    if (words.size() < 4 || !NamesOf(KeyChannel{}).Find(words[1], channelNumber))
        return "a line is: OBJECT CHANNEL SECONDS VALUES...; channels are " +
               ValueOf<KeyChannel>().Name().substr(7);
    const auto channel = static_cast<KeyChannel>(channelNumber);
    if (!ParseNumber(words[2], key.time) || key.time < 0)
        return "\"" + std::string(words[2]) + "\" is no time in seconds";
    std::vector<std::string_view> values(words.begin() + 3, words.end());
    // A last word is an ease only if a value remains before it: "turn 0.4 10 OutBack" loses its
    // last word, while in "play 1 Linear" the word stays the animation's name.
    if (float last; values.size() > 1 && !ParseNumber(values.back(), last) &&
                    ValueOf<Ease>().Parse(&key.ease, values.back(), {}))
        values.pop_back();
    std::string fault;
    auto number = [&](size_t i, float& value) {
        if (i >= values.size() || !ParseNumber(values[i], value))
            fault = "\"" + std::string(words[1]) + "\" needs " + (i ? "more numbers" : "a number");
    };
    // Counts the words a channel has taken; whatever is left over is refused after the switch.
    size_t used = 1;
    switch (channel) {
        case KeyChannel::move:
            // Numbers travel in the parts of a colour, x in r and y in g, so that one Lerp serves
            // all channels.
            number(0, key.value.r);
            number(1, key.value.g);
            used = 2;
            break;
        case KeyChannel::scale:
            number(0, key.value.r);
            // One number scales both ways: "scale 0 1.5" gives 1.5 and 1.5.
            key.value.g = key.value.r;
            if (values.size() > 1) number(1, key.value.g), used = 2;
            break;
        case KeyChannel::turn:
        case KeyChannel::alpha:
            number(0, key.value.r);
            break;
        case KeyChannel::tint:
            if (!ValueOf<Color>().Parse(&key.value, values[0], {}))
                fault = "\"" + std::string(values[0]) + "\" is no colour";
            break;
        case KeyChannel::picture:
            if (!Sprite::Has(values[0]))
                fault = "there is no picture \"" + std::string(values[0]) + "\"";
            else
                key.sprite = Sprite::Find(values[0]);
            break;
        case KeyChannel::show:
            if (values[0] != "on" && values[0] != "off") fault = "\"show\" is on or off";
            key.value.r = values[0] == "on";
            break;
        case KeyChannel::play:
            key.animation = values[0];
            // Any other second word is not counted as used, so "fly lop" is reported instead of
            // playing once.
            key.loops = values.size() > 1 && values[1] == "loop";
            used = key.loops ? 2 : 1;
            break;
    }
    if (!fault.empty()) return fault;
    if (values.size() > used) return "\"" + std::string(values[used]) + "\" is one word too many";
    auto track = std::find_if(tracks.begin(), tracks.end(),
                              [&](const Track& t) { return t.object == words[0] && t.channel == channel; });
    // Made only after the values have passed. A new track has no keys, so the check of times below
    // cannot refuse its first line and leave it empty.
    if (track == tracks.end()) track = tracks.insert(track, {std::string(words[0]), channel, {}});
    // Equal times are refused too: Show() divides by the distance between neighbouring keys.
    if (!track->keys.empty() && track->keys.back().time >= key.time)
        return "the times of an object's " + std::string(words[1]) + " rise from line to line";
    length = std::max(length, key.time);
    track->keys.push_back(std::move(key));
    return "";
}

void ReadClipLines(
    const std::string& path,
    const std::function<std::string(const std::vector<std::string_view>& words, int line)>& read) {
    const std::optional<std::string> text = Content::Read(path);
    if (!text) return Log::Error("content/" + path + " cannot be read");
    int number = 0;
    for (std::string_view line : Split(*text, '\n')) {
        ++number;
        // Everything from # on is dropped, which is why a colour is written without one. Blank
        // lines still count, so the number in a message fits the file.
        const std::vector<std::string_view> words = Words(line.substr(0, line.find('#')));
        const std::string fault = words.empty() ? "" : read(words, number);
        if (!fault.empty()) Log::Error("content/" + path + ":" + std::to_string(number) + ": " + fault);
    }
}

bool CallAction(SceneObject& from, std::string_view name) {
    for (SceneObject* object = &from; object; object = object->Parent())
        for (const auto& component : object->Components()) {
            const ActionInfo* action = component->GetType().info().FindAction(name);
            // An action of this name that takes a value is passed over, and the search goes on
            // upwards.
            if (!action || action->parameter != TypeName<void()>()) continue;
            (static_cast<Referable*>(component.get())->*action->method)();
            return true;
        }
    return false;
}

void ClipPlayer::Begin(const KeyedClip& played, SceneObject& owner, bool drawnOnly) {
    // Must come before isDrawnOnly changes, for it tells how the last clip was played. The object
    // is asked first, since its visual dies with it.
    for (const Target& target : targets)
        if (isDrawnOnly && target.object && target.visual) target.visual->pose = {};
    clip = &played;
    isDrawnOnly = drawnOnly;
    Rewind();
    targets.clear();
    for (const KeyedClip::Track& track : clip->tracks) {
        // A name that is not found still gets an entry, an empty one: Show() pairs targets and
        // tracks by index.
        SceneObject* object = track.object == "self" ? &owner : owner.FindByName(track.object);
        if (!object) Log::Warning("an animation looks for \"" + track.object + "\" below " + owner.name);
        auto* visual = object ? object->Get<Visual>() : nullptr;
        auto* graphic = object && !visual ? object->Get<Graphic>() : nullptr;
        targets.push_back({object, visual, graphic});
    }
}

void ClipPlayer::Show(float time) {
    for (size_t i = 0; i < targets.size(); ++i)
        if (SceneObject* object = targets[i].object.Get()) Show(clip->tracks[i], targets[i], *object, time);
    // Set after all tracks, so that each compares its play keys with the time of the previous
    // call.
    shown = time;
}

void ClipPlayer::Show(const KeyedClip::Track& track, const Target& target, SceneObject& object, float time) {
    const KeyedClip::Key* before = nullptr;
    const KeyedClip::Key* after = nullptr;
    for (const KeyedClip::Key& key : track.keys) {
        if (key.time > time) {
            after = &key;
            break;
        }
        before = &key;
    }
    // Before the first key the object stays as it is. After the last key `after` is null and the
    // last value holds.
    if (!before) return;
    Color value = before->value;
    // The ease belongs to the key that is being approached. With turn -10 at 0 and 10 at 0.4, a
    // linear ease at 0.1 has gone a quarter of the way: -5.
    if (after)
        value = Lerp(value, after->value,
                     ApplyEase(after->ease, (time - before->time) / (after->time - before->time)));
    Visual* visual = target.visual;
    Graphic* graphic = target.graphic;
    Color* color = visual ? &visual->color : graphic ? &graphic->color : nullptr;
    // A Graphic has no pose here, so its object is moved even when only drawing was asked for.
    DrawnPose* pose = isDrawnOnly && visual ? &visual->pose : nullptr;
    switch (track.channel) {
        case KeyChannel::move:
            return pose ? void(pose->offset = {value.r, value.g}) : object.SetPosition({value.r, value.g});
        case KeyChannel::turn:
            return pose ? void(pose->turn = value.r) : object.SetRotation(value.r);
        case KeyChannel::scale:
            return pose ? void(pose->scale = {value.r, value.g}) : object.SetScale({value.r, value.g});
        case KeyChannel::alpha:
            if (pose)
                pose->alpha = value.r;
            else if (color)
                color->a = value.r;
            return;
        case KeyChannel::tint:
            // The alpha is kept, so a tint track does not undo an alpha track on the same object.
            if (color) *color = value.WithAlpha(color->a);
            return;
        case KeyChannel::picture:
            if (auto* renderer = dynamic_cast<SpriteRenderer*>(visual)) renderer->sprite = before->sprite;
            if (auto* image = dynamic_cast<Image*>(graphic)) image->sprite = before->sprite;
            return;
        case KeyChannel::show:
            return object.SetActive(before->value.r > 0);
        case KeyChannel::play:
            // Without this each call would start the animation over. A key at 1.2 plays when the
            // time goes from 1.19 to 1.21 and not again after. Rewind() sets `shown` to -1, so
            // that a key at 0 plays too.
            if (before->time <= shown) return;  // it has begun already
            if (auto* puppet = dynamic_cast<Puppet*>(visual)) puppet->Play(before->animation, before->loops);
            if (auto* animator = object.Get<SpriteAnimator>()) animator->SetTrigger(before->animation);
            return;
    }
}
