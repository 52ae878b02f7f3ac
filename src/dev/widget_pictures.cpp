// "set widgets on" in a play: each thing, button, question, amount, time and list that comes to rest on a
// screen is photographed in every look that it has there, into widgets/. tools/show_widgets lays them side by
// side.
#include <fmt/format.h>

#include <cstdio>
#include <filesystem>
#include <set>

#include "engine/canvas/canvas.h"
#include "engine/draw/capture.h"
#include "engine/play/play.h"
#include "engine/scene/world.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/card_grid.h"
#include "framework/widgets/card_row.h"
#include "framework/widgets/counts_gains.h"
#include "framework/widgets/reward_item_ui.h"
#include "rewards/item_view.h"
#include "rewards/price_button.h"

namespace {

// "0d 00:00:00": so a time is known, whoever writes it.
std::string FormOf(std::string text) {
    for (char& c : text)
        if (c >= '0' && c <= '9') c = '0';
    return text;
}

// The picture in a frame.
std::string ThingOn(const SceneObject& object) {
    std::string name;
    object.ForEach<Image>([&](const Image& image) {
        if (name.empty() && image.sprite && !image.Object().name.starts_with("frame") &&
            image.sprite->name != "UI/item_frame")
            name = image.sprite->name;
    });
    return name;
}

std::string ColorOf(const SceneObject& button) {
    const auto* image = button.GetInChildren<Image>();
    return image && image->sprite ? image->sprite->name + (image->isGrey ? " grey" : "") : "";
}

std::string AnswersOn(const SceneObject& popup) {
    std::string answers;
    int count = 0;
    popup.ForEach<ButtonLook>([&](const ButtonLook& look) {
        if (look.Object().Get<ButtonExit>()) return;
        answers += ColorOf(look.Object()) + " " + Play::ShownText(look.Object()) + " ";
        ++count;
    });
    return count == 2 ? answers : "";
}

struct Widget {
    std::string_view kind;
    std::string look;  // like ones lie side by side
};

std::vector<Widget> WidgetsOn(const SceneObject& object) {
    constexpr float kWidestQuestion = 700;
    std::vector<Widget> widgets;
    if (object.Get<ItemViewUI>() || object.Get<RewardItemUI>()) widgets.push_back({"thing", ThingOn(object)});
    if (object.Get<ButtonLook>()) widgets.push_back({"button", ColorOf(object)});
    if (object.Get<CountsGains>() || object.Get<PriceButton>()) widgets.push_back({"money", ThingOn(object)});
    if (object.Get<CardGrid>() || object.Get<CardRow>() || object.Get<RecycledList>())
        widgets.push_back({"list", ""});
    if (object.name == "panel" && object.Size().x < kWidestQuestion)
        widgets.push_back({"question", AnswersOn(object)});
    if (object.Get<Label>()) {
        const std::string form = FormOf(Play::ShownText(object));
        if (form.find("0:00") != form.npos) widgets.push_back({"time", form});
    }
    std::erase_if(widgets, [](const Widget& widget) { return widget.look.empty() && widget.kind != "list"; });
    return widgets;
}

class WidgetPictures : public Referable {
  public:
    WidgetPictures() { World::Instance().On(Turn::Draw).Add({this, &WidgetPictures::Look}); }

  private:
    struct Found {
        Rect place;  // in pixels of the window
        int looks = 0;
    };

    void Look() {
        constexpr uint64_t kEvery = 5;
        const SSSceneManager& scenes = SSSceneManager::Instance();
        // What flies to its counter hides other things, and a notice dims them.
        bool isCovered = scenes.IsBusy() || scenes.GetCurrentScreen() != scenes.SceneInUse();
        World::Instance().Root().ForEach<CountsGains>(
            [&](const CountsGains& counter) { isCovered |= counter.IsCounting(); });
        if (World::Instance().FrameCount() % kEvery != 0 || isCovered) return;
        screen = {};
        std::map<std::string, Found> found;
        const Vec2 size = Canvas::ReferenceSize() * Canvas::PixelsPerUnit();
        for (const Canvas* canvas : Canvas::FromBackToFront())
            Visit(canvas->Object(), *canvas, {0, 0, size.x, size.y}, found);
        last = std::move(found);
    }

    void Visit(const SceneObject& object, const Canvas& canvas, Rect window,
               std::map<std::string, Found>& found) {
        constexpr int kLooks = 3;  // until then it may be on its way

        if (&object != &canvas.Object() && object.Get<Canvas>()) return;  // it has its own turn
        if (const auto* group = object.Get<CanvasGroup>(); group && group->alpha < 0.95f) return;
        const Rect place = canvas.ToScreen(object).BoundsOf(object.LocalRect());
        if (object.Get<Clip>()) window = window.Intersect(place);
        const Rect seen = window.Intersect(place);
        const bool isWhole = seen.w >= place.w - 1 && seen.h >= place.h - 1;
        for (const Widget& widget : WidgetsOn(object)) {
            if (!isWhole && (widget.kind != "list" || seen.w < 1 || seen.h < 1)) continue;
            std::string name = Play::NameOf(object);
            std::erase_if(name, [](char c) { return c >= '0' && c <= '9'; });  // one card stands for its row
            const std::string key = fmt::format("{}\t{}\t{}", widget.kind, widget.look, name);
            if (taken.contains(key) || found.contains(key)) continue;
            const SceneObject* top = Touches::ObjectAt(seen.Center());
            if (!top || top->GetInParents<Canvas>() != &canvas) continue;  // a popup lies over it
            const auto before = last.find(key);
            const bool rests = before != last.end() && before->second.place == seen;
            const int looks = rests ? before->second.looks + 1 : 1;
            found[key] = {seen, looks};
            if (looks == kLooks) Take(key, seen);
        }
        for (int i = 0; i < object.ChildCount(); ++i)
            if (object.Child(i).IsActive()) Visit(object.Child(i), canvas, window, found);
    }

    void Take(const std::string& key, const Rect& place) {
        constexpr float kAround = 10;  // dots, plates and rims stand out
        taken.insert(key);
        if (screen.pixels.empty() && !ScreenCapture::Read(screen).empty()) return;
        const int left = std::max(0, static_cast<int>(place.x - kAround));
        const int top = std::max(0, static_cast<int>(place.y - kAround));
        Bitmap picture(std::min(screen.width, static_cast<int>(place.Right() + kAround)) - left,
                       std::min(screen.height, static_cast<int>(place.Top() + kAround)) - top);
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) picture.At(x, y) = screen.At(left + x, top + y);
        std::filesystem::create_directories("widgets");
        const std::string file = fmt::format("widgets/{}.png", taken.size());
        if (!ScreenCapture::Write(picture, file).empty()) return;
        std::printf("WIDGET %s\t%s\t%d\t%d\n", key.c_str(), file.c_str(), picture.width, picture.height);
        std::fflush(stdout);
    }

    Bitmap screen;  // as it stands in this frame; empty until it is asked for
    std::map<std::string, Found> last;
    std::set<std::string> taken;
};

}  // namespace

PLAY_SWITCH(widgets) {
    if (words[0] != "on") return "is on";
    World::Instance().Service<WidgetPictures>();
    return "";
}
