// "widgets button" in a play: a page with all states of a widget, made from the templates and classes of the
// screens, as high as it needs. "widgets off" takes it away.
#include <fmt/format.h>

#include <filesystem>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/canvas/canvas.h"
#include "engine/core/content.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "framework/popups/common_popups.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/reward_item_ui.h"
#include "rewards/item_view.h"
#include "rewards/price_button.h"

namespace {

constexpr std::string_view kPage = "WidgetStates";

// From left to right, and on below.
class StatePage {
  public:
    explicit StatePage(Color ground) : root(World::Instance().Root().AddChild(std::string(kPage))) {
        auto& canvas = root.Add<Canvas>();
        canvas.layer = SortingLayer::Tutorial;
        canvas.order = 1;  // below what flies to its counter
        SceneObject& back = root.AddChild("ground");
        back.SetLayout({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .size = {}});
        back.Add<Image>().color = ground;
        ink = ground.r < 0.5f ? Color::FromHex(0xD8CBEA) : Color::FromHex(0x8F5A38);
    }
    // A place of that size for one state.
    SceneObject& Place(Vec2 size, std::string_view caption) {
        if (x + size.x > kWidth) EndLine();
        SceneObject& place = At({x, y, size.x, size.y});
        auto& words = At({x, y + size.y + 2, size.x, 18}).Add<Label>();
        words.size = 15;
        words.color = ink;
        words.isVerbatim = true;
        words.SetText(std::string(caption));
        x += size.x + kGap;
        height = std::max(height, size.y);
        return place;
    }
    SceneObject& Copy(std::string_view base, Vec2 size, std::string_view caption) {
        SceneObject& copy = FindTemplate(base)->Instantiate(Place(size, caption));
        copy.SetLayout({.size = copy.Size()});
        // What a scene has to choose.
        copy.ForEach<Image>([](Image& image) {
            if (!image.sprite && image.color.a > 0) image.sprite = Sprite::Find("UI/ruby");
        });
        return copy;
    }
    void EndLine() {
        if (x > kGap) y += height + 2 * kGap;
        x = kGap, height = 0;
    }
    void Finish() {
        EndLine();
        Screen::SetSize({kWidth, std::max(y, 720.0f)});
    }

  private:
    static constexpr float kWidth = 1280, kGap = 16;
    SceneObject& At(Rect place) {
        SceneObject& object = root.AddChild("place");
        object.SetLayout({.anchorMin = {0, 1},
                          .anchorMax = {0, 1},
                          .position = {place.x + place.w / 2, -place.y - place.h / 2},
                          .size = place.Size()});
        return object;
    }
    SceneObject& root;
    Color ink;
    float x = kGap, y = kGap, height = 0;
};

const Color kCream = Color::FromHex(0xF6E3BC), kPlum = Color::FromHex(0x3A2A52);

template <class T>
std::vector<std::string> TemplatesWith() {
    std::vector<std::string> found;
    const std::filesystem::path top = std::filesystem::path(Content::folder) / "templates";
    for (const auto& file : std::filesystem::recursive_directory_iterator(top)) {
        if (file.path().extension() != ".xml") continue;
        const std::string name = file.path().lexically_relative(top).replace_extension("").string();
        if (const SceneObject* model = FindTemplate(name); model && model->Get<T>()) found.push_back(name);
    }
    std::ranges::sort(found);
    return found;
}

void ShowButtons() {
    StatePage page(kCream);
    const BaseItem price(0, 50, ItemType::Ruby), tooDear(0, 1 << 30, ItemType::Ruby);
    struct State {
        std::string_view name;
        std::function<void(SceneObject&, Label*)> apply;
    };
    const State states[] = {
        {"free", [](SceneObject&, Label*) {}},
        {"pressed", [](SceneObject& button, Label*) { button.Get<Button>()->OnPress({}); }},
        {"cannot", [](SceneObject& button, Label*) { button.Get<Button>()->isInteractable = false; }},
        {"tells why not", [](SceneObject& button, Label*) { ButtonLook::Of(button).whyNot = "?"; }},
        {"waits",
         [](SceneObject& button, Label* word) {
             button.Get<Button>()->isInteractable = false;
             if (word) word->SetText(TimeManager::TimeLeft(754));
         }},
        {"has a dot",
         [](SceneObject& button, Label*) {
             FindTemplate("Badge")->Instantiate(button).Get<BadgeUI>()->UpdateBadge(true);
         }},
        {"costs",
         [&](SceneObject& button, Label* word) {
             if (word) word->SetText(PriceText(price));
             PriceButton::Show(button, {0, 0, ItemType::Ruby});
         }},
        {"too dear",
         [&](SceneObject& button, Label* word) {
             if (word) word->SetText(PriceText(price));
             PriceButton::Show(button, tooDear);
         }},
    };
    for (const std::string& name : TemplatesWith<ButtonLook>()) {
        if (name == "Button") continue;  // it has no colour yet
        const Vec2 size = FindTemplate(name)->Size();
        for (const State& state : states) {
            const bool isFirst = &state == states;
            SceneObject& button = page.Copy(name, {140, size.y + 8}, isFirst ? name : state.name);
            button.SetSize({std::min(size.x, 140.0f), size.y});
            const SceneObject* word = button.FindByName("label");
            Label* label = word && button.Get<Button>()->face && word->IsInside(*button.Get<Button>()->face)
                               ? word->Get<Label>()
                               : nullptr;
            if (label) label->SetText("button/btnyes");
            state.apply(button, label);
        }
        page.EndLine();
    }
    page.Finish();
}

// One for each way in which a thing is shown.
constexpr std::string_view kThings[] = {
    "0@300@Ruby",          "0@2500@Topaz",  "0@30@CampaignEnergy",   "0@5@RuneKey",    "0@12@BronzeHammer",
    "0@2@Power",           "4@1@Hero",      "4@10@PieceHero",        "3@1@Rune",       "0@1@GaleSkin",
    "0@1@UpLevelHero",     "0@1@GoldChest", "0@1@UnlockTowerPurple", "3@1@CustomItem", "23@1@CustomItem",
    "0@40@HalloweenCandy",
};

void ShowThings() {
    StatePage page(kCream);
    const Vec2 size{102, 102};
    auto slot = [&](const BaseItem& item, std::string_view caption, bool hasNumber = true) -> SceneObject& {
        SceneObject& place = page.Copy("ItemSlot", size, caption);
        place.SetSize(size);
        place.Get<ItemViewUI>()->SetData(item, {}, hasNumber);
        return place;
    };
    for (std::string_view text : kThings) {
        const BaseItem item = BaseItem::ParseFromStringValue(text);
        slot(item, ToText(item.type));
        slot(item, "without number", false);
        if (auto* button = slot(item, "touched before").Child(0).Get<BaseButtonUI>())
            button->PlayAnimationClick();
        page.Copy("RewardItem", size, "RewardItem").Get<RewardItemUI>()->SetData(item);
        SceneObject& price = page.Copy("BodyText", size, "as a price");
        price.SetSize(size);
        price.Get<Label>()->SetText(PriceText(item));
    }
    page.Finish();
}

// ---- questions ----

// The panel of a popup, as it stands on the screen.
template <class Popup>
void ShowPopup(StatePage& page, std::string_view scene, const Data& data, std::string_view caption) {
    SceneObject* root = LoadScene(scene, World::Instance().Root());
    root->Get<Popup>()->OnSet(data);
    SceneObject& panel = *root->FindByName("panel");
    const Vec2 size = panel.Size();
    panel.SetParent(page.Place(size + Vec2{0, 40}, caption));
    panel.SetLayout({.position = {0, -20}, .size = size});
    root->Destroy();
}

void ShowQuestions() {
    StatePage page(kPlum);
    const std::string words = LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_ITEM);
    const std::vector<GiftItem> things{{0, 300, ItemType::Ruby}, {3, 1, ItemType::Rune}};
    for (QuestionKind kind : {QuestionKind::Plain, QuestionKind::Spends, QuestionKind::Loses})
        for (const auto& items : {std::vector<GiftItem>(), things})
            ShowPopup<RequirePopupScene>(page, "RequirePopupScene",
                                         QuestionData{.details = words, .items = items, .kind = kind},
                                         ToText(kind));
    ShowPopup<RequirePopupScene>(page, "RequirePopupAdsIngameScene", QuestionData{.details = words},
                                 "a video");
    ShowPopup<RequireBuyItemScene>(
        page, "RequireBuyItemScene",
        RequireBuyItemData{.require = words, .items = things, .offersNotToday = true}, "a purchase");
    page.Finish();
}

// ---- money ----

void ShowMoney() {
    StatePage page(kPlum);
    const Vec2 size{1200, 210};
    SceneObject& bar = page.Copy("ResourceBar", size, "");
    bar.SetLayout({.size = size});
    Grid& grid = *bar.Get<Grid>();
    grid.columns = 5;
    grid.spacing.y = 20;
    grid.align = TextAlign::TopLeft;
    for (int i = 0; i < bar.ChildCount(); ++i) {
        bar.Child(i).name += " of the page";  // those below it count what is gained by themselves
        bar.Child(i).SetActive(true);
    }
    page.EndLine();
    for (int price : {50, 1 << 30}) {
        SceneObject& button = page.Copy("ButtonGreen", {220, 76}, price == 50 ? "can be paid" : "too dear");
        button.FindByName("label")->Get<Label>()->SetText(PriceText({0, 50, ItemType::Ruby}));
        PriceButton::Show(button, {0, price, ItemType::Ruby});
    }
    page.Finish();
}

// ---- time ----

void ShowTimes() {
    StatePage page(kCream);
    const int64_t day = TimeManager::kDay;
    for (int64_t seconds : {9 * day + 3600, day, int64_t{10802}, int64_t{10800}, int64_t{60}, int64_t{0}}) {
        auto plate = [&](std::string_view caption, auto begin) {
            begin(*page.Copy("TimePlate", {290, 44}, caption).Get<TimeRemainUI>());
        };
        plate("ends", [&](TimeRemainUI& time) { time.EndsIn(seconds); });
        plate("comes", [&](TimeRemainUI& time) { time.ComesIn(LocalizeKey::REFRESH_IN, seconds); });
        plate("without words", [&](TimeRemainUI& time) { time.hasWords = false, time.EndsIn(seconds); });
        plate("in a battle",
              [&](TimeRemainUI& time) { time.isOfBattle = true, time.SetTimeRemain(seconds); });
    }
    page.Finish();
}

// ---- lists ----

// The shop's, with few and many cards on screens of each shape.
void ShowLists() {
    StatePage page(kPlum);
    for (Vec2 screen : {Vec2{1280, 960}, Vec2{1280, 720}, Vec2{1600, 720}, Vec2{1700, 720}})
        for (int cards : {1, 3, 5, 12}) {
            constexpr float kScale = 0.23f;
            SceneObject& list = page.Copy("Shop/Page", screen * kScale,
                                          fmt::format("{}x{}, {} cards", screen.x, screen.y, cards));
            list.SetLayout({.size = screen - Vec2{150, 106}});
            list.SetScale({kScale, kScale});
            list.Add<Image>().color = kCream;
            for (int i = 0; i < cards; ++i) {
                SceneObject& card = FindTemplate("Shop/Card")->Instantiate(*list.FindByName("cards"));
                card.FindByName("picture")->Get<Image>()->sprite = Sprite::Find("UI/ruby");
            }
            list.SetActive(true);
        }
    page.Finish();
}

struct PageOf {
    std::string_view kind;
    void (*show)();
};
constexpr PageOf kPages[] = {{"thing", ShowThings}, {"button", ShowButtons}, {"question", ShowQuestions},
                             {"money", ShowMoney},  {"time", ShowTimes},     {"list", ShowLists}};

}  // namespace

PLAY_STEP(widgets) {
    if (SceneObject* before = World::Instance().Root().FindByName(kPage)) before->Destroy();
    if (words.size() == 1 && words[0] == "off") return "";
    for (const PageOf& page : kPages)
        if (words.size() == 1 && words[0] == page.kind) return page.show(), "";
    return "needs the name of a widget, or off";
}
