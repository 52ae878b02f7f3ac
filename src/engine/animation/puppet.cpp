/*
 * Plays the clips of a skeleton on numbered tracks and draws its parts as posed sprites. Play(),
 * Queue() and Begin() set up a Playback; Tick() moves its time on and leaves to Advance() whatever
 * raises an event or ends a run. Draw() turns the tracks into moments, has the skeleton make poses
 * of them and paints these. Skeletons and figures are read once and shared by all puppets.
 * Listeners may change the tracks while they are called, so the code checks a playback's number
 * after calling them.
 */
#include "engine/animation/puppet.h"

#include <map>
#include <set>
#include <tuple>

#include "engine/core/content.h"
#include "engine/draw/shared_pages.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Puppet);

namespace {

constexpr float kBlend = 0.08f;  // seconds from one animation to the next
constexpr float kRim = 0.055f;   // units of the world

// Names outlive whoever gives them.
std::string_view Keep(std::string_view name) {
    // Nothing is ever removed, and a set does not move its entries, so the views handed out stay
    // good. The comparison by less<> finds a view without building a string first.
    static std::set<std::string, std::less<>> names;
    auto found = names.find(name);
    return found != names.end() ? *found : *names.emplace(name).first;
}

const Skeleton::Clip& MissingClip() {
    // Stands in for a clip that is not there: half a second with one unnamed event in the middle.
    // Whoever waits for an event or the end of an unknown animation still gets both.
    static const Skeleton::Clip clip{"", 0.5f, false, {}, {{"", 0.25f}}};
    return clip;
}

Rect AroundPivot(const Sprite& part) {
    const Vec2 corner = -part.pivot / kPixelsPerUnit, size = part.size / kPixelsPerUnit;
    return part.ShownIn({corner.x, corner.y, size.x, size.y});
}

// Read once; an empty one stands for a file that cannot be read.
const Skeleton& FindSkeleton(const std::string& name) {
    // Figures and playbacks point into this map, whose entries do not move as it grows. A failed
    // read is stored as well, so its error is logged only once.
    static std::map<std::string, Skeleton> skeletons;
    auto found = skeletons.find(name);
    if (found != skeletons.end()) return found->second;
    Skeleton read;
    try {
        read = Skeleton::Read(name, Content::Read);
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
    return skeletons.emplace(name, std::move(read)).first->second;
}

}  // namespace

// What all figures of one skeleton and palette share.
struct Puppet::Figure {
    const Skeleton* skeleton;
    const Skeleton::Palette* palette;
    std::string folder;                // of its pictures
    // This list and pivots, shown, lit and shownLit all go by the number of the skeleton's part,
    // so each part adds an entry to every one of them, even without a picture.
    std::vector<const Sprite*> parts;  // none for a part that is left out
    const Sprite* anyPart = nullptr;
    std::vector<Skeleton::Point> pivots;
    std::vector<Rect> shown;         // of each part, around its pivot
    std::vector<const Sprite*> lit;  // its white twin; none for what lies on the ground
    std::vector<Rect> shownLit;
    Skeleton::Point foot;
    Rect bounds;  // around the foot, whatever it does

    Figure(const std::string& name, const std::string& skin, bool isLarge)
        : skeleton(&FindSkeleton(name)), palette(skeleton->FindPalette(skin)) {
        // An unknown skin falls back to the first palette; only a skin that was asked for by name
        // is worth an error.
        if (!palette && !skeleton->palettes.empty()) {
            if (!skin.empty()) Log::Error("the puppet " + name + " has no palette \"" + skin + "\"");
            palette = &skeleton->palettes.front();
        }
        if (isLarge && skeleton->large <= 0) Log::Error("the puppet " + name + " has no line \"large\"");
        // Without a "large" line the figure takes the ordinary pictures, after the error above.
        if (palette) folder = skeleton->Folder(*palette, isLarge && skeleton->large > 0);
        for (const auto& part : skeleton->parts) {
            const std::string picture = folder + "/" + part.name;
            const Sprite* sprite = Sprite::Has(picture) ? Sprite::Find(picture) : nullptr;
            parts.push_back(sprite);
            pivots.emplace_back();
            shown.push_back(sprite ? AroundPivot(*sprite) : Rect{});
            const Sprite* twin = sprite && part.parent != Skeleton::kGround ? sprite->White() : nullptr;
            // White() may answer the sprite itself; that counts as having no twin.
            lit.push_back(twin != sprite ? twin : nullptr);
            shownLit.push_back(lit.back() ? AroundPivot(*lit.back()) : Rect{});
            if (!sprite) continue;
            anyPart = sprite;
            // In parts of the skeleton's size, counted from the top: with a size of 100, a picture
            // 200 high and a pivot 50 above its lower edge, y is 1.5.
            pivots.back() = {sprite->pivot.x / skeleton->size,
                             (sprite->size.y - sprite->pivot.y) / skeleton->size};
            if (part.name == "shadow") foot = pivots.back();
            // The whole drawing, and as much again for what the figure swings and jumps.
            const Vec2 size = sprite->size / kPixelsPerUnit;
            // Sideways one width to each side, upright one height down and one and a half up: a
            // drawing of 2 by 2 units gets -2 to 2 across and -2 to 3 in height.
            bounds = {-size.x, -size.y, size.x * 2, size.y * 2.5f};
        }
    }
};

void Puppet::Describe(Type<Puppet>& t) {
    t.Base<Visual>();
    t.Field("skeleton", &Puppet::skeleton);
    t.Field("skin", &Puppet::skin);
    t.Field("side", &Puppet::side);
    t.Field("isLarge", &Puppet::isLarge);
    t.Field("rim", &Puppet::rim);
    t.Field("animation", &Puppet::animation);
    t.Field("timeScale", &Puppet::timeScale);
    t.Field("isRealTime", &Puppet::isRealTime);
}

const Puppet::Figure& Puppet::Look() const {
    if (figure) return *figure;
    static std::map<std::tuple<std::string, std::string, bool>, Figure> figures;
    auto key = std::tuple(skeleton, skin, isLarge);
    auto found = figures.find(key);
    if (found == figures.end()) found = figures.emplace(key, Figure(skeleton, skin, isLarge)).first;
    // The map never moves its entries, so the pointer can be kept. It also means that a new
    // skeleton, skin or size shows only once `figure` is null again.
    return *(figure = &found->second);
}

void Puppet::SetFigure(std::string skeletonName, std::string skinName) {
    skeleton = std::move(skeletonName);
    skin = std::move(skinName);
    // Has to happen before the refit, for Find() goes through Look() and would answer with clips
    // of the old skeleton.
    figure = nullptr;
    auto refit = [this](Playback& playback) {
        const Playback same = Find(playback.name, playback.loops);
        playback.clip = same.clip;
        playback.unnamedEvent = same.unnamedEvent;
        // Time, runs and callbacks stay. The old moment of the next event may not fit the new
        // clip, and 0 sends the next tick through Advance(), which works it out again.
        playback.nextNews = 0;
    };
    for (Track& track : tracks) {
        // The clip to blend from belongs to the old skeleton.
        track.before = nullptr;
        if (!track.current.clip) continue;
        refit(track.current);
        for (Playback& next : track.next) refit(next);
    }
}

// ---- the clock ----

void Puppet::OnEnable() {
    StartClock();
    // Whatever plays next starts without a blend, as the old pose has not been seen since the
    // puppet was switched off.
    hasMoved = false;
    flash = 0;
    // A playback that is still on the first track goes on; the preset animation only fills an
    // empty one.
    if (Current().empty() && !animation.empty()) Play(animation, true);
}

void Puppet::Playback::OnComplete(Action action) {
    onComplete = std::move(action);
    // Advance() compares this with the owner's Life() at the end and drops the action if it has
    // changed.
    ownerLife = onComplete.Owner() ? onComplete.Owner()->Life() : 0;
}

Puppet::Playback Puppet::Find(std::string_view name, bool loops) const {
    static uint64_t lastNumber = 0;
    const Figure& look = Look();
    const Skeleton::NamedClip* play = look.skeleton->Find(name, look.palette);
    Playback playback;
    playback.name = Keep(name);
    playback.clip = play ? &look.skeleton->clips[static_cast<size_t>(play->clip)] : &MissingClip();
    playback.unnamedEvent = play ? std::string_view(play->event) : playback.name;
    playback.loops = loops;
    // Unique among all puppets. Two playbacks of the same clip can thus be told apart, which
    // Plays() relies on.
    playback.number = ++lastNumber;
    playback.life = Life();
    return playback;
}

Puppet::Playback Puppet::FindOrWarn(std::string_view name, bool loops) const {
    static std::set<std::pair<std::string, std::string_view>> told;
    Playback playback = Find(name, loops);
    // The missing clip is a single object, so its address is enough to know it. Each pair of
    // skeleton and name is told once.
    if (playback.clip == &MissingClip() && told.emplace(skeleton, playback.name).second)
        Log::Warning("the puppet " + skeleton + " has no clip \"" + std::string(name) + "\"");
    return playback;
}

Puppet::Playback& Puppet::Play(std::string_view name, bool loops, int track) {
    if (static_cast<size_t>(track) >= tracks.size()) tracks.resize(static_cast<size_t>(track) + 1);
    tracks[static_cast<size_t>(track)].next.clear();
    tracks[static_cast<size_t>(track)].next.reserve(1);  // now, and not in the middle of a fight
    Begin(track, FindOrWarn(name, loops));
    // Looked up afresh: listeners to `started` may have played on a new track, which moves all
    // tracks in memory.
    return tracks[static_cast<size_t>(track)].current;
}

Puppet::Playback& Puppet::Queue(std::string_view name, bool loops, int track) {
    // With nothing to wait for it starts at once. Otherwise it follows at the end of the current
    // run, even if that one loops.
    if (Current(track).empty()) return Play(name, loops, track);
    return tracks[static_cast<size_t>(track)].next.emplace_back(FindOrWarn(name, loops));
}

void Puppet::Clear(int track) {
    if (static_cast<size_t>(track) >= tracks.size()) return;
    Track& cleared = tracks[static_cast<size_t>(track)];
    cleared.next.clear();
    // The playback goes without `completed` and without its onComplete being called.
    cleared.current = {};
    cleared.before = nullptr;
}

void Puppet::Begin(int index, Playback playback) {
    Track& track = tracks[static_cast<size_t>(index)];
    // The old clip is held at the time it had reached and fades into the new one. Before the first
    // tick after enabling there is no pose to fade from.
    track.before = hasMoved ? track.current.clip : nullptr;
    track.beforeTime = track.current.time;
    track.sinceStart = 0;
    track.current = std::move(playback);
    started(index, track.current.name);
}

std::string_view Puppet::Current(int track) const {
    return static_cast<size_t>(track) < tracks.size() ? tracks[static_cast<size_t>(track)].current.name
                                                      : std::string_view();
}
float Puppet::TrackTime() const {
    if (Current().empty()) return 0;
    const Playback& playback = tracks[0].current;
    // Whole runs count too: 0.2 into the third run of a one-second clip is 2.2. One that is done
    // stands at its length, with its last run taken off the count.
    return static_cast<float>(playback.runs) * playback.clip->length + playback.time;
}
float Puppet::Duration(std::string_view name) const {
    const Skeleton::NamedClip* play = Look().skeleton->Find(name, Look().palette);
    // An unknown name answers 0, although playing it takes as long as the missing clip.
    return play ? Look().skeleton->clips[static_cast<size_t>(play->clip)].length : 0;
}

void Puppet::Tick(float seconds) {
    hasMoved = true;
    flash = std::max(0.0f, flash - seconds);
    for (size_t i = 0; i < tracks.size(); ++i) {
        Playback& playback = tracks[i].current;
        // Blend and flash run on plain seconds; timeScale changes only the animations.
        tracks[i].sinceStart += seconds;
        const float passed = seconds * timeScale, to = playback.time + passed * playback.timeScale;
        // The usual case: nothing to tell before this moment, so adding is enough. By index, since
        // Advance() calls listeners that may add tracks.
        if (to <= playback.nextNews)
            playback.time = to;
        else
            Advance(static_cast<int>(i), passed);
    }
}

// Listeners may play something else, which ends this round of the track.
bool Puppet::Plays(int track, uint64_t number) const {
    return IsActive() && tracks[static_cast<size_t>(track)].current.number == number;
}

// The end of a run, a little early, for sums are rounded.
static float EndOf(const Skeleton::Clip& clip) { return clip.length - 1e-4f; }

static float NextNews(const Skeleton::Clip& clip, float time) {
    for (const auto& told : clip.events)
        if (told.time >= time) return std::min(told.time, EndOf(clip));
    return EndOf(clip);
}

void Puppet::Advance(int index, float seconds) {
    while (seconds > 0) {
        Playback& playback = tracks[static_cast<size_t>(index)].current;
        // Nothing to play, or standing still. Past this line it is sure that the division by
        // timeScale below is by more than zero.
        if (!playback.clip || playback.timeScale <= 0) return;
        const float from = playback.time, to = from + seconds * playback.timeScale;
        const uint64_t number = playback.number;
        const float length = playback.clip->length;
        if (!playback.isDone) {
            const bool isOver = to > EndOf(*playback.clip);
            playback.time = std::min(to, length);
            playback.nextNews = isOver ? 0 : NextNews(*playback.clip, to);
            // The upper bound is left out, so an event at exactly `to` is told by the next call,
            // which starts there. At the end of a run the bound lies past the clip, so that its
            // last moment is included.
            Tell(index, from, isOver ? length + 1 : to);
            if (!isOver || !Plays(index, number)) return;
            // What is left for the next run. From 0.9 in a one-second clip, 0.3 seconds at double
            // speed lead to 1.5; the 0.5 too much are 0.25 seconds.
            seconds = std::max(0.0f, to - length) / playback.timeScale;
            ++playback.runs;
            playback.time = 0;
            if (!playback.loops) playback.isDone = true, --playback.runs, playback.time = length;
            // The copy keeps the action alive while it runs, even if a listener replaces the
            // playback. The original is emptied, so a looping clip calls its action after the
            // first run only, while `completed` is raised after each.
            Playback ended = playback;
            tracks[static_cast<size_t>(index)].current.onComplete = {};
            completed(index, ended.name);
            const Referable* owner = ended.onComplete.Owner();
            if (ended.life == Life() && (!owner || owner->Life() == ended.ownerLife)) ended.onComplete();
            // Something else was begun or the puppet was switched off; a new playback starts
            // without the seconds left over.
            if (!Plays(index, number)) return;
        }
        std::vector<Playback>& next = tracks[static_cast<size_t>(index)].next;
        if (!next.empty()) {
            // Taken out before Begin(), whose listeners may call Play() and clear the queue.
            Playback following = std::move(next.front());
            next.erase(next.begin());
            Begin(index, std::move(following));
        } else if (tracks[static_cast<size_t>(index)].current.isDone) {
            // It rests on its last moment until something is queued or played.
            return;
        }
    }
}

// Raises the events from a moment up to, but not including, another.
void Puppet::Tell(int track, float from, float to) {
    const Playback& playback = tracks[static_cast<size_t>(track)].current;
    // Number and name are copied out, as a listener can replace the playback they belong to.
    const uint64_t number = playback.number;
    const std::string_view unnamed = playback.unnamedEvent;
    for (const auto& told : playback.clip->events) {
        if (told.time < from || told.time >= to) continue;
        event(told.name.empty() ? unnamed : std::string_view(told.name));
        if (!Plays(track, number)) return;
    }
}

// ---- the drawing ----

void Puppet::Flash(float seconds, float strength) {
    flash = flashTime = seconds;
    flashStrength = strength;
}

void Puppet::Prepare(SceneObject& tree) {
    // Look() also builds the figure, so that neither this nor its pages wait for the first
    // drawing.
    tree.ForEach<Puppet>([](Puppet& puppet) { SharedPages::Preload(puppet.Look().folder); }, true);
}

void Puppet::Draw(Painter& painter, const Matrix& ownToScreen) {
    // Kept between calls to save allocating for each puppet; their contents mean nothing after the
    // call.
    static std::vector<Skeleton::Moment> moments;
    static std::vector<Skeleton::Pose> poses;
    static std::vector<Painter::Piece> rims, pieces;
    const Figure& look = Look();
    const float pixels = kPixelsPerUnit / look.skeleton->size;
    const Matrix toScreen = isLarge ? ownToScreen * Matrix::Make({}, 0, {pixels, pixels}) : ownToScreen;
    if (!look.anyPart || !painter.Shows(toScreen, look.bounds)) return;
    // Game time moves in steps, and this shows how far a clip has come since the last one. A
    // puppet in real time ticks every frame and needs no such addition.
    const float ahead = isRealTime ? 0 : World::Instance().SinceStep() * timeScale;
    moments.clear();
    for (size_t i = 0; i < tracks.size(); ++i) {
        const Track& track = tracks[i];
        const Playback& playback = track.current;
        if (!playback.clip) continue;
        float time = playback.time + (playback.isDone ? 0 : ahead * playback.timeScale);
        const float length = playback.clip->length;
        // The time ahead may pass the end before Advance() has seen it: 1.02 of a looping second
        // shows 0.02, while a clip that does not loop stops at its length.
        time = playback.loops && time > length ? time - length : std::min(time, length);
        // Only the first track blends: 0.04 seconds after the start the new clip has a weight of
        // 0.04 / 0.08 = 0.5. The old moment goes in first, as the new one is laid over it.
        const bool isBlending = i == 0 && track.before && track.sinceStart < kBlend;
        if (isBlending) moments.push_back({track.before, track.beforeTime});
        moments.push_back({playback.clip, time, isBlending ? track.sinceStart / kBlend : 1, i > 0});
    }
    look.skeleton->At(moments, look.pivots, look.foot, poses);
    // Half through a flash of strength 0.8 the glaze has gone 0.4 of the way to the flash colour.
    // A puppet that never flashed has a flashTime of 0, which must not be divided by.
    const Color over = Lerp(glaze, Color{}, flashTime > 0 ? flash / flashTime * flashStrength : 0);
    const float unitsPerDrawn = look.skeleton->size / kPixelsPerUnit;
    rims.clear(), pieces.clear();
    const auto gap = static_cast<size_t>(look.skeleton->gap);
    // Lets something be drawn between two halves of a figure. With the gap at 5 of 9 parts,
    // `behind` draws 0 to 4 and `before` draws 6 to 8; part 5 itself belongs to neither half.
    const size_t end = side == GapSide::behind ? std::min(gap, poses.size()) : poses.size();
    for (size_t i = side == GapSide::before ? gap + 1 : 0; i < end; ++i) {
        const Sprite* sprite = look.parts[i];
        if (!sprite) continue;
        const auto& pose = poses[i];
        // The foot becomes the origin, and y is turned round to count upwards.
        Vec2 at{pose.x - look.foot.x, look.foot.y - pose.y};
        const Vec2 across{pose.cos * pose.scale, -pose.sin * pose.scale};  // a drawing counts downwards
        Matrix part = toScreen * Matrix{across, {-across.y, across.x}, at * unitsPerDrawn};
        pieces.push_back({sprite, part, look.shown[i], color});
        if (!look.lit[i]) continue;
        const Rect& twin = look.shownLit[i];
        // Follows its part directly, so that parts further in front cover the glaze as well. Its
        // alpha is multiplied by the figure's, and both fade together.
        if (over.a > 0) pieces.push_back({look.lit[i], part, twin, over.WithAlpha(color.a * over.a)});
        if (rim.a > 0)
            rims.push_back({look.lit[i],
                            part,
                            {twin.x - kRim, twin.y - kRim, twin.w + 2 * kRim, twin.h + 2 * kRim},
                            rim});
    }
    // All rims go first. The figure then covers them where its parts overlap, and only the outer
    // edge stays visible.
    painter.Pieces(rims);
    painter.Pieces(pieces);
}
