#include "framework/widgets/counts_gains.h"

#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_pause.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"
#include "framework/text/string_utils.h"

REGISTER_COMPONENT(CountsGains);

namespace {

constexpr int kMostFliers = 8;
constexpr float kBurstTime = 0.3f, kFlightTime = 0.45f, kNextFlier = 0.07f;

// What the player saw last of each thing, on whichever screen; by the counter's name.
struct SeenAmounts : Referable {
    std::map<std::string, double> amounts;
};

}  // namespace

void CountsGains::Describe(Type<CountsGains>& t) {
    t.Base<Component>();
    t.Field("amount", &CountsGains::amount);
    t.Field("counting", &CountsGains::counting);
    t.Field("icon", &CountsGains::icon);
    t.Field("flier", &CountsGains::flier);
    t.Field("sound", &CountsGains::sound);
}

void CountsGains::Frame() {
    if (age >= 0) Show(age += Scene().FrameTime());
    if (amount->Text() == seen) return;
    seen = amount->Text();
    auto& amounts = Scene().Service<SeenAmounts>().amounts;
    const auto before = amounts.extract(Object().name);
    End();
    double now = 0;
    if (!Wording::Read(seen, now)) return;  // it shows a time, or a part of a whole
    amounts[Object().name] = now;
    if (before && before.mapped() < now) Begin(before.mapped(), now);
}

void CountsGains::Begin(double first, double last) {
    from = first, to = last, age = 0, arrived = 0;
    count = static_cast<int>(std::clamp(last - first, 1.0, double{kMostFliers}));
    const Canvas& canvas = *Object().GetInParents<Canvas>();
    const Vec2 source =
        canvas.ToScreen(*flier).Inverse().Apply(TouchPause::PlaceOfLastClick()) - flier->LocalRect().Center();
    flights.resize(std::max(flights.size(), static_cast<size_t>(count)));
    for (Flight& flight : flights) {
        if (!flight.object) flight.object = &flier->Instantiate(Object());
        flight.object->Get<Image>()->sprite = icon->sprite;
        flight.start = source;
        flight.burst = source + Vec2{otherDice.Between(-110.0f, 110.0f), otherDice.Between(-80.0f, 50.0f)};
    }
    amount->color.a = 0;
    counting->Object().SetActive(true);
    Show(0);
}

void CountsGains::Show(float time) {
    int landed = 0;
    for (int i = 0; i < count; ++i) {
        const Flight& flight = flights[static_cast<size_t>(i)];
        const float burst = ApplyEase(Ease::OutCubic, std::min(time / kBurstTime, 1.0f));
        const float way =
            std::max(0.0f, time - kBurstTime - kNextFlier * static_cast<float>(i)) / kFlightTime;
        landed += way >= 1;
        flight.object->SetActive(way < 1);
        flight.object->SetScale(Vec2{1, 1} * burst * (1.3f - 0.4f * way));
        flight.object->SetPosition(flier->Position() +
                                   Lerp(flight.start, flight.burst, burst) * (1 - way * way));
    }
    counting->SetText(StringUtils::PurseToString(std::floor(from + (to - from) * landed / count)));
    if (std::exchange(arrived, landed) == landed) return;
    SoundManager::Instance().PlaySound(sound);
    Tween::Stop(icon->Object());
    Tween::PunchScale(icon->Object(), {0.25f, 0.25f}, 0.2f).RealTime();
    if (landed == count) End();
}

void CountsGains::End() {
    if (std::exchange(age, -1.0f) < 0 || !amount || !counting) return;
    amount->color.a = 1;
    counting->Object().SetActive(false);
    for (const Flight& flight : flights)
        if (flight.object) flight.object->SetActive(false);
}
