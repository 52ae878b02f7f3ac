/*
 * Shows short texts that rise and fade, and chooses how newly won gifts are announced. Show and
 * ShowGiftText take a free line from the pool through Get, and the line's tween switches it off at
 * the end, which frees it again. ShowGifts opens the popup unless all gifts can fly to a counter;
 * what has no counter on screen is then told in words. Positions are measured from the middle of
 * the screen with y upwards.
 */
#include "rewards/hud_text.h"

#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/sound/sound_manager.h"
#include "framework/widgets/counts_gains.h"

REGISTER_COMPONENT(HudTextItemUI);
REGISTER_COMPONENT(HudTextManager);

void HudTextItemUI::Describe(Type<HudTextItemUI>& t) {
    t.Base<Component>();
    t.Field("lbText", &HudTextItemUI::lbText);
}

void HudTextItemUI::SetData(const std::string& text, Vec2 position, float endValue, float time,
                            float timeDelay) {
    lbText->SetText(text);
    // The line is active during its delay, so it has to start transparent; the tween sets the
    // alpha later.
    lbText->color.a = 0;
    // All of it stays on the screen while it rises, and below the counters at the top.
    constexpr float kEdge = 20, kCounters = 108;
    const Vec2 half = Canvas::ReferenceSize() / 2;
    // Never below zero, because clamp needs ordered bounds; a text wider than the screen ends up
    // centred.
    const float side = std::max(half.x - kEdge - lbText->PreferredSize().x / 2, 0.0f);
    // The upper bound leaves room for the rise. With half.y 360 and endValue 150, y lies between
    // -320 and 102, and 102 + 150 = 252 is just 108 below the top edge.
    Object().SetPosition({std::clamp(position.x, -side, side),
                          std::clamp(position.y, 2 * kEdge - half.y, half.y - kCounters - endValue)});
    // An active line counts as taken, so Get will not hand it out again while it is still waiting
    // for its delay.
    Object().SetActive(true);
    MoveUp(endValue, time, timeDelay);
}

// It rises for its whole time and fades in the second half.
void HudTextItemUI::MoveUp(float endValue, float time, float timeDelay) {
    // For time 1, fade is 0.6 and whole 1.1: the text reaches its height at 1.0, starts fading at
    // 0.5 and is gone at 1.1.
    const float fade = time * 0.5f + 0.1f, whole = time * 0.5f + fade;
    // The start position is captured by value and each step is computed from it, so rounding does
    // not add up. The label is checked at each step because it may be gone before the tween ends.
    auto move = [label = lbText, from = Object().Position(), endValue, time, whole, fade](float part) {
        if (!label) return;
        const float passed = part * whole;
        const float risen = endValue * ApplyEase(Ease::OutCubic, std::min(passed / time, 1.0f));
        label->Object().SetPosition({from.x, from.y + risen});
        const float faded = std::max(passed - time * 0.5f, 0.0f) / fade;
        label->color.a = 1 - ApplyEase(Ease::OutSine, std::min(faded, 1.0f));
        if (part >= 1) label->Object().SetActive(false);
    };
    Tween::Run(Object(), whole, move).Delay(timeDelay).RealTime();
}

void HudTextManager::OnWake() {
    SingletonMonoDontDestroy::OnWake();
    // The base class may have destroyed this object in its OnWake, so nothing is added to it then.
    if (Object().IsDestroyed() || Component::Get<Canvas>()) return;
    auto& canvas = Object().Add<Canvas>();
    canvas.layer = SortingLayer::Tutorial;  // over every popup
}

// From the middle of the screen.
static Vec2 PlaceOf(Vec2 pixels) {
    // Pixels count from the top left with y downwards, hence the flipped sign. On a 1280 by 720
    // screen at one pixel per unit, (960, 180) becomes (320, 180).
    const Vec2 way = (pixels - Screen::Size() / 2) / Canvas::PixelsPerUnit();
    return {way.x, -way.y};
}

void HudTextManager::ShowGiftText(const std::vector<std::string>& texts, float endValue, float time) {
    Show(texts, PlaceOf(TouchDelay::PlaceOfLastClick()), endValue, time);
}
void HudTextManager::Show(const std::vector<std::string>& texts, Vec2 position, float endValue, float time,
                          float width) {
    const auto count = static_cast<float>(texts.size());
    // Three texts with endValue 150 rise by 180, 170 and 160 and start after 0, 0.5 and 1 second,
    // so earlier lines end above later ones.
    for (size_t i = 0; i < texts.size(); ++i)
        Get(width).SetData(texts[i], position, HeightText * (count - static_cast<float>(i)) + endValue, time,
                           TimeShowDelay * static_cast<float>(i));
}
void HudTextManager::ShowGiftText(const std::string& text, float endValue, float time) {
    if (!text.empty()) Get().SetData(text, PlaceOf(TouchDelay::PlaceOfLastClick()), endValue, time, 0);
}
void HudTextManager::ShowGiftText(const BaseItem& item) {
    ShowGiftText(LocalizeUtils::GetItemName(item, true));
}
void HudTextManager::ShowGainOf(const SceneObject& gainer, const std::vector<std::string>& texts,
                                bool staysWithin) {
    const Vec2 middle = gainer.GetInParents<Canvas>()->ToScreen(gainer).Apply(gainer.LocalRect().Center());
    Show(texts, PlaceOf(middle), Rise, 1, staysWithin ? gainer.Size().x : Widest);
}
// Items without a name are left out, so the result can be shorter than the list.
static std::vector<std::string> NamesOf(const std::vector<GiftItem>& items, bool showQuantity) {
    std::vector<std::string> names;
    for (const GiftItem& item : items)
        if (std::string name = LocalizeUtils::GetItemName(item, showQuantity); !name.empty())
            names.push_back(std::move(name));
    return names;
}
void HudTextManager::ShowGiftText(const std::vector<GiftItem>& items, bool showQuantity) {
    ShowGiftText(NamesOf(items, showQuantity));
}

// The coins of a mode or a festival only where their purse is.
static bool FliesToCounter(const GiftItem& gift) {
    switch (gift.type) {
        case ItemType::Ruby:
        case ItemType::Topaz:
        case ItemType::CampaignEnergy:
        case ItemType::Stamina:
        case ItemType::RookieMedal:  // its bar stands on the only screen that gives it
            return true;
        case ItemType::ColosseumCurrency:
        case ItemType::ZirozoCoin:
        case ItemType::HalloweenCandy:
        case ItemType::ChristmasCurrency:
        case ItemType::NewYearCurrency:
            return CountsGains::IsCounted(PathUtils::GetIcon(gift));
        default:
            return false;
    }
}

// What one sees arrive need not be told.
static std::vector<GiftItem> WithoutCounted(std::vector<GiftItem> gifts) {
    std::erase_if(gifts, [](const GiftItem& gift) {
        return gift.type == ItemType::RookieMedal || CountsGains::IsCounted(PathUtils::GetIcon(gift));
    });
    return gifts;
}

void HudTextManager::ShowGifts(const std::vector<GiftItem>& gifts) {
    // An empty list passes this test, so it opens no popup and shows no words.
    if (!std::ranges::all_of(gifts, FliesToCounter)) return Popups::ShowGiftPopup(gifts);
    SoundManager::Instance().PlayUISound(UI_SOUND::GEM_COUNT);
    const std::vector<GiftItem> told = WithoutCounted(gifts);
    // Equal sizes mean that no gift is seen arriving, so the words can come at once. Otherwise
    // they wait, and the place of the touch is taken now, before another touch can replace it.
    if (told.size() == gifts.size())
        ShowGiftText(told);
    else
        Start(TellLater(told, PlaceOf(TouchDelay::PlaceOfLastClick())));
}

// What flies would cover the words. He may have gone to a screen that counts the rest.
Routine HudTextManager::TellLater(std::vector<GiftItem> gifts, Vec2 position) {
    constexpr float kTakeOff = 1;
    co_await RealSeconds(kTakeOff);
    Show(NamesOf(WithoutCounted(std::move(gifts)), true), position, Rise, 1);
}

// Reuses the first inactive line and makes a new one only when all are busy, so the list grows to
// the largest number shown at once and does not shrink.
HudTextItemUI& HudTextManager::Get(float width) {
    auto line = std::ranges::find_if(list, [](const auto& each) { return !each->Object().IsSelfActive(); });
    if (line == list.end()) {
        const Ref<SceneObject> hudTextTemplate = FindTemplate("HudText");
        // insert returns an iterator to the new element, which stays usable even if the vector had
        // to move its storage.
        line = list.insert(line, hudTextTemplate->Instantiate(Object()).Get<HudTextItemUI>());
    }
    SceneObject& words = (*line)->Object();
    // Set on every use, since a reused line still has the width of its last text.
    words.SetSize({width, words.Size().y});
    return **line;
}
