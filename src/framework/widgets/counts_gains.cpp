/*
 * Lets pictures fly to a counter whose amount has grown and counts up as they land. Presses leave
 * in the shared SeenThings where the pictures around the button stood. Frame compares the
 * counter's text with the amount last seen under its name and calls Begin on a gain; after a few
 * quiet frames TakeOff sets the starting points, and Show moves the fliers until the last one
 * lands and End hides them. While `framesToWait` is above zero the run still waits; an `age` below
 * zero means that there is none.
 */
#include "framework/widgets/counts_gains.h"

#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/text/string_utils.h"

REGISTER_COMPONENT(CountsGains);

namespace {

constexpr int kMostFliers = 8;
// In seconds. Eight fliers take 0.3 + 7 * 0.07 + 0.45 = 1.24 from the burst to the last landing.
constexpr float kBurstTime = 0.3f, kFlightTime = 0.45f, kNextFlier = 0.07f;

constexpr int kFramesToWait = 3;  // one window after another, and the first not before the next frame

// What the player saw last of each thing.
struct SeenThings : Referable {
    // On whichever screen, by the counter's name, without what time has brought.
    std::map<std::string, double> amounts;
    struct Card {
        Ref<SceneObject> screen;
        // Points in the window rather than references to the pictures, so they still serve when
        // those are gone.
        std::vector<std::pair<const Sprite*, Vec2>> places;
    };
    std::vector<Card> cards;  // on each open screen the one on which he pressed a button last
};

// One picture may have several names.
bool HaveSamePicture(const Sprite* a, const Sprite* b) {
    return a && b && a->page == b->page && a->uv == b->uv;
}

Vec2 MiddleOf(const SceneObject& object) {
    return object.GetInParents<Canvas>()->ToScreen(object).Apply(object.LocalRect().Center());
}

Rect PlaceInWindow(const SceneObject& object) {
    return object.GetInParents<Canvas>()->ToScreen(object).BoundsOf(object.LocalRect());
}

SceneObject* ScreenInUse() {
    if (SSSceneManager::IsNull()) return nullptr;
    const SSSceneManager& scenes = SSSceneManager::Instance();
    return scenes.GetRoot(scenes.SceneInUse());
}

}  // namespace

bool CountsGains::IsCounted(const Sprite* thing) {
    bool isCounted = false;
    World::Instance().Root().ForEach<CountsGains>(
        [&](const CountsGains& counter) { isCounted |= HaveSamePicture(counter.icon->sprite, thing); });
    return isCounted;
}

void CountsGains::NoteThingsBeside(const SceneObject& button) {
    constexpr float kLargestCard = 0.4f;  // of the screen
    auto& cards = World::Instance().Service<SeenThings>().cards;
    SceneObject* screen = ScreenInUse();
    // The earlier card of this screen goes as well: each screen keeps one, and the newest is at
    // the back, where NoteThing adds to it.
    std::erase_if(cards, [&](const auto& card) { return !card.screen || card.screen == screen; });
    if (!screen || !button.IsInside(*screen)) return;
    cards.push_back({.screen = screen});
    auto& places = cards.back().places;
    const Vec2 whole = Canvas::ReferenceSize();
    // Goes outward from the button, so of equal pictures one in the innermost part is noted and
    // later ones are skipped. It ends at the first part that covers more than 0.4 of the screen;
    // on 1000 by 2000 that is an area above 800000.
    for (const SceneObject* part = &button; part != screen; part = part->Parent()) {
        if (part->Size().x * part->Size().y > kLargestCard * whole.x * whole.y) break;
        part->ForEach<Image>([&](const Image& image) {
            const auto isNoted = [&](const auto& noted) {
                return HaveSamePicture(noted.first, image.sprite);
            };
            if (image.sprite && std::ranges::none_of(places, isNoted))
                places.emplace_back(image.sprite, MiddleOf(image.Object()));
        });
    }
}

void CountsGains::NoteThing(const Sprite* thing, const SceneObject& picture) {
    auto& cards = World::Instance().Service<SeenThings>().cards;
    // PlaceOfThing takes the first match, so a place that the press itself noted for this picture
    // goes before the one added here.
    if (!cards.empty()) cards.back().places.emplace_back(thing, MiddleOf(picture));
}

void CountsGains::Describe(Type<CountsGains>& t) {
    t.Base<Component>();
    t.Field("amount", &CountsGains::amount);
    t.Field("lit", &CountsGains::lit);
    t.Field("counting", &CountsGains::counting);
    t.Field("litIcon", &CountsGains::litIcon);
    t.Field("icon", &CountsGains::icon);
    t.Field("flier", &CountsGains::flier);
    t.Field("sound", &CountsGains::sound);
}

// PlaceOfThing tells by this whether the last click came before the counter was shown.
void CountsGains::OnEnable() { shownSince = World::Instance().RealTime(); }

void CountsGains::Frame() {
    if (framesToWait > 0) {
        const bool isComing = !SSSceneManager::IsNull() && SSSceneManager::Instance().IsBusy();
        LeaveTitles();
        // While a scene is on its way the wait starts over, so the flight needs three quiet frames
        // in a row. LeaveTitles runs in each of them because TakeOff reckons with `aside`.
        framesToWait = isComing ? kFramesToWait : framesToWait - 1;
        if (framesToWait == 0) TakeOff();
    } else if (age >= 0) {
        Show(age += World::Instance().FrameTime());
    }
    if (amount->Text() == seen) return;
    seen = amount->Text();
    auto& amounts = World::Instance().Service<SeenThings>().amounts;
    // Taken out, not just read: if the text is no amount this time, nothing stays stored, and the
    // next amount counts as the first one and brings no flight.
    const auto before = amounts.extract(Object().name);
    double now = 0;
    // Energy has the time beside it until more comes by itself.
    const bool isAmount = Wording::Read(seen.substr(0, seen.find(" (")), now);
    if (isAmount) amounts[Object().name] = now - regained;
    // Otherwise it shows a time, or a part of a whole.
    const double last = isAmount && before ? before.mapped() + regained : now;
    if (isAmount && before && last == now) return;
    // Any other change ends a run in progress; only a gain starts a new one.
    End();
    if (last < now) Begin(last, now);
}

// Shows the old amount at once, but `count` and the flights are set only by TakeOff: Show must not
// run before that, which `framesToWait` sees to.
void CountsGains::Begin(double first, double last) {
    from = first, to = last, age = 0, arrived = 0;
    framesToWait = kFramesToWait;
    lit->SetActive(true);
    litIcon->sprite = icon->sprite;  // a season's purse gets its own while it runs
    counting->SetText(StringUtils::PurseToString(from));
}

// The window that has come over the counter may have its title there: what stands in for the counter then
// goes to the left of it, and of those that went before.
void CountsGains::LeaveTitles() {
    constexpr float kGap = 8;
    const SceneObject* screen = ScreenInUse();
    std::vector<Rect> taken;
    if (screen && !Object().IsInside(*screen))
        screen->ForEach<Image>([&, ribbon = Sprite::Find("UI/ribbon")](const Image& image) {
            if (HaveSamePicture(image.sprite, ribbon)) taken.push_back(PlaceInWindow(image.Object()));
        });
    if (!taken.empty())
        World::Instance().Root().ForEach<CountsGains>([&](const CountsGains& other) {
            if (&other != this && other.IsCounting()) taken.push_back(PlaceInWindow(*other.lit));
        });
    // Measured at the counter, not at `lit`, which is moved below; otherwise the shifts of several
    // frames would add up.
    Rect place = PlaceInWindow(Object());
    const float home = place.x, pixel = Canvas::PixelsPerUnit();
    const auto isInTheWay = [&](const Rect& thing) {
        const Rect common = thing.Intersect(place);
        return common.w > 0 && common.h > 0;
    };
    // After each move the search starts again, as the new place may touch something else. Each
    // move goes further left, so it ends. A place at 500, 100 wide, over a ribbon that begins at
    // 450 goes to 450 - 100 - 8 = 342 at one pixel per unit.
    for (auto thing = taken.begin(); (thing = std::ranges::find_if(taken, isInTheWay)) != taken.end();)
        place.x = thing->x - place.w - kGap * pixel;
    aside = {(place.x - home) / pixel, 0};
    lit->SetPosition(aside);
}

Vec2 CountsGains::PlaceOfThing() const {
    const SceneObject* screen = ScreenInUse();
    for (const auto& card : World::Instance().Service<SeenThings>().cards)
        for (const auto& [picture, place] : card.places)
            if (card.screen == screen && HaveSamePicture(picture, icon->sprite)) return place;
    // A window has come over this screen: it shows what there was.
    const Image* found = nullptr;
    if (screen && !Object().IsInside(*screen))
        screen->ForEach<Image>([&](const Image& image) {
            if (!found && HaveSamePicture(image.sprite, icon->sprite)) found = &image;
        });
    if (found) return MiddleOf(found->Object());
    // What was won on the screen before has no place on this one: it comes from below its counter.
    constexpr float kBelow = 90;
    // Now less the seconds since the click is the time of the click: at 100, with 4 seconds gone,
    // it was at 96, which is before a counter shown since 98.
    const bool isFromBefore = World::Instance().RealTime() - TouchDelay::SecondsSinceClick() <= shownSince;
    return isFromBefore ? MiddleOf(icon->Object()) + Vec2{0, kBelow * Canvas::PixelsPerUnit()}
                        : TouchDelay::PlaceOfLastClick();
}

void CountsGains::TakeOff() {
    // One flier for each whole unit gained, within limits: a gain of 0.5 sends 1, of 3 sends 3, of
    // 250 sends 8.
    count = static_cast<int>(std::clamp(to - from, 1.0, double{kMostFliers}));
    const Canvas& canvas = *Object().GetInParents<Canvas>();
    // Turned into the flier's own units, as an offset from its middle. `aside` is taken off
    // because Show adds it again.
    const Vec2 source =
        canvas.ToScreen(*flier).Inverse().Apply(PlaceOfThing()) - flier->LocalRect().Center() - aside;
    // Never shrinks, so that the objects of a larger run are used again; Show moves only the first
    // `count` of them.
    flights.resize(std::max(flights.size(), static_cast<size_t>(count)));
    for (Flight& flight : flights) {
        if (!flight.object) flight.object = &flier->Instantiate(Object());
        flight.object->Get<Image>()->sprite = icon->sprite;
        flight.start = source;
        flight.burst = source + Vec2{otherDice.Between(-60.0f, 60.0f), otherDice.Between(-50.0f, 40.0f)};
    }
    Show(0);
}

void CountsGains::Show(float time) {
    int landed = 0;
    for (int i = 0; i < count; ++i) {
        const Flight& flight = flights[static_cast<size_t>(i)];
        const float burst = ApplyEase(Ease::OutCubic, std::min(time / kBurstTime, 1.0f));
        // Each flier leaves 0.07 seconds after the one before: the third sets out at 0.44 and
        // lands at 0.89. Before its start `way` is 0, and from 1 on it has landed.
        const float way =
            std::max(0.0f, time - kBurstTime - kNextFlier * static_cast<float>(i)) / kFlightTime;
        landed += way >= 1;
        flight.object->SetActive(way < 1);
        flight.object->SetScale(Vec2{1, 1} * burst * (1.3f - 0.4f * way));
        // The offset shrinks with the square of the way, so a flier starts slowly, gains speed and
        // ends exactly at the place of `flier`, moved by `aside`.
        flight.object->SetPosition(flier->Position() + aside +
                                   Lerp(flight.start, flight.burst, burst) * (1 - way * way));
    }
    // Counts in step with the landings: from 100 to 110 with 3 of 8 landed it is 103.75, shown as
    // 103.
    counting->SetText(StringUtils::PurseToString(std::floor(from + (to - from) * landed / count)));
    // What follows runs only in a frame in which something has landed; several landings in one
    // frame sound once.
    if (std::exchange(arrived, landed) == landed) return;
    SoundManager::Instance().PlaySound(sound);
    Tween::Stop(*lit);
    Tween::PunchScale(*lit, {0.1f, 0.1f}, 0.2f).RealTime();
    if (landed == count) End();
}

void CountsGains::End() {
    // Also calls off a run that still waits for TakeOff. With no run in progress the next line
    // returns before anything shown is touched.
    framesToWait = 0;
    if (std::exchange(age, -1.0f) < 0 || !lit) return;
    lit->SetActive(false);
    for (const Flight& flight : flights)
        if (flight.object) flight.object->SetActive(false);
}
