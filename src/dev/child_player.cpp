// "child 300" in a play: so many touches by a girl of eight, who touches whatever is brightest and has not
// been touched as often; --seed changes a little what charms her. She may spend what the game gives her. But
// nothing is sold, reset, deleted or paid for with money unless she has touched something red for it.
#include <numeric>

#include "battle/flow/base_game_controller.h"
#include "engine/canvas/canvas.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/core/strings.h"
#include "engine/draw/capture.h"
#include "engine/play/play.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"

namespace {

constexpr std::string_view kGameIsGone = "the game is gone";

// What would make her father sad.
struct Belongings {
    std::string game, account;
    size_t runes = 0, purchases = 0;
    double topaz = 0;
    int upgrades = 0;

    static Belongings Now() {
        const BaseUser& user = BaseUser::Instance();
        Belongings now{user.Lineage.Game(), user.UserInfoData.token_id};
        now.runes = user.Accessories.Runes.GetAllRunes().size();
        now.purchases = user.ShopData.CountReceived();
        now.topaz = user.MoneyData.Topaz();
        for (const Upgrade& tree : user.ProgressData.TowerUpgrades)
            now.upgrades = std::accumulate(tree.itemLevels.begin(), tree.itemLevels.end(), now.upgrades);
        return now;
    }
    // None when nothing is missing. To fuse runes costs topaz, to sell them brings some. Who signs in chooses
    // between two copies, and the other one stays among the earlier games.
    std::string_view LostSince(const Belongings& before) const {
        if (game != before.game || (account.empty() && !before.account.empty())) return kGameIsGone;
        if (account != before.account) return "";
        return purchases > before.purchases                   ? "money is spent"
               : upgrades < before.upgrades                   ? "upgrades are reset"
               : runes < before.runes && topaz > before.topaz ? "runes are sold"
                                                              : "";
    }
};

struct Light {
    float r = 0, g = 0, b = 0;
    // Colourful and light: grey and dark things call nobody.
    float Shine() const {
        return (0.3f * r + 0.59f * g + 0.11f * b) * (std::max({r, g, b}) - std::min({r, g, b}));
    }
    bool IsRed() const { return r > 1.6f * g && r > 1.6f * b; }
};

class ChildPlayer {
  public:
    std::string Touch(int touches);

  private:
    struct Choice {
        std::string name;
        Vec2 place;
        Light light;
    };
    std::optional<Choice> Choose();
    Light LightOf(const SceneObject& object, const Canvas& canvas) const;
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Play::Pass(World::Instance().DueSteps(World::kStep));
    }

    Random dice{App::seed};
    Bitmap picture;
    std::map<std::string, int> touched;
};

std::string ChildPlayer::Touch(int touches) {
    Belongings before = Belongings::Now();
    std::map<std::string, int> losses;
    constexpr int kBattle = 12;
    int inBattle = 0;
    int sinceRed = 100;  // touches
    for (int i = 0; i < touches; ++i) {
        Frames(40);
        // There is nothing to lose in a battle: her father soon calls her back to the map.
        inBattle = BaseGameController::Instance() ? inBattle + 1 : 0;
        if (inBattle == kBattle) SSSceneManager::Instance().GoHome();
        const std::optional<Choice> choice = Choose();
        if (!choice) continue;
        ++touched[choice->name];
        std::printf("%d %s%s\n", i, choice->name.c_str(), choice->light.IsRed() ? " (red)" : "");
        Touches::Move(0, choice->place, true);
        Frames(3);
        Touches::Move(0, choice->place, false);
        Frames(20);
        const Belongings now = Belongings::Now();
        const std::string lost(now.LostSince(before));
        before = now;
        sinceRed = choice->light.IsRed() && !choice->name.ends_with("/close") ? 0 : sinceRed + 1;
        if (lost.empty()) continue;
        ++losses[lost];
        // What she asks for may come a little later; a game goes with the start of the next one.
        if (sinceRed > (lost == kGameIsGone ? 3 : 1)) return choice->name + " is not red, and " + lost;
    }
    for (const auto& [lost, times] : losses)
        std::printf("with something red: %s, %d times\n", lost.c_str(), times);
    std::printf("%zu things touched\n", touched.size());
    return "";
}

Light ChildPlayer::LightOf(const SceneObject& object, const Canvas& canvas) const {
    const Rect place = canvas.ToScreen(object).BoundsOf(object.LocalRect());
    constexpr int kSamples = 12;
    Light sum;
    int count = 0;
    for (int i = 0; i < kSamples * kSamples; ++i) {
        const float x = place.x + place.w * (static_cast<float>(i % kSamples) + 0.5f) / kSamples;
        const float y = place.y + place.h * (static_cast<float>(i / kSamples) + 0.5f) / kSamples;
        if (x < 0 || y < 0 || x >= static_cast<float>(picture.width) ||
            y >= static_cast<float>(picture.height))
            continue;
        const Bitmap::Pixel& pixel = picture.At(static_cast<int>(x), static_cast<int>(y));
        sum.r += pixel.r, sum.g += pixel.g, sum.b += pixel.b, ++count;
    }
    const float part = count ? 1.0f / static_cast<float>(count) : 0;
    return {sum.r * part, sum.g * part, sum.b * part};
}

// The brightest of those that a finger can press; each touch takes a part of its charm.
std::optional<ChildPlayer::Choice> ChildPlayer::Choose() {
    if (SSSceneManager::Instance().IsBusy() || !ScreenCapture::Read(picture).empty()) return std::nullopt;
    std::optional<Choice> best;
    float most = 0;
    for (Canvas* canvas : Canvas::FromBackToFront())
        canvas->Object().ForEach<Selectable>([&](Selectable& control) {
            Vec2 place;
            if (dynamic_cast<ScrollView*>(&control) || !Play::PlaceToTap(control.Object(), place).empty())
                return;
            Choice choice{Play::NameOf(control.Object()), place, LightOf(control.Object(), *canvas)};
            const auto known = touched.find(choice.name);
            const int times = known == touched.end() ? 0 : known->second;
            const float charm = choice.light.Shine() / static_cast<float>(1 + times) * dice.Between(0.6f, 1);
            if (charm > most) most = charm, best = std::move(choice);
        });
    return best;
}

}  // namespace

PLAY_STEP(child) {
    int touches = 0;
    if (words.size() != 1 || !ParseNumber(words[0], touches)) return "needs the number of touches";
    return ChildPlayer().Touch(touches);
}
