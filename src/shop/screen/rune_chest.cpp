/*
 * Plays the show of a summon with timed tweens. RuneChest::Open deals the runes to cards, lets the
 * chest fall and burst, and sends the cards out one after another; Spin later turns them face up.
 * Both fit their steps into the seconds the caller gives, so the caller can wait that long without
 * being told of the end. RuneChestVeil darkens the shop behind and passes a tap on when its button
 * is enabled and its time has come.
 */
#include "shop/screen/rune_chest.h"

#include "data/build_settings.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "engine/scene/world.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/growing_list.h"
#include "player/rune_data.h"

REGISTER_COMPONENT(ClaimRuneItemUI);
REGISTER_COMPONENT(RuneChest);
REGISTER_COMPONENT(RuneChestVeil);

// The chest plans its gaps with these same times, so a change here moves the cards without making
// the show longer.
static constexpr float kHalfTurnSeconds = 0.15f, kFlightSeconds = 0.45f;

// ---- a card ----

void ClaimRuneItemUI::Describe(Type<ClaimRuneItemUI>& t) {
    t.Base<Component>();
    t.Field("back", &ClaimRuneItemUI::back);
    t.Field("border", &ClaimRuneItemUI::border);
    t.Field("icon", &ClaimRuneItemUI::icon);
    t.Field("typeIcon", &ClaimRuneItemUI::typeIcon);
    t.Field("starBar", &ClaimRuneItemUI::starBar);
    t.Field("nameLb", &ClaimRuneItemUI::nameLb);
    t.Field("spritesBack", &ClaimRuneItemUI::spritesBack);
    t.Field("spritesBorder", &ClaimRuneItemUI::spritesBorder);
}

void ClaimRuneItemUI::SetData(const RuneItem& rune) {
    // Stars count from 0, so more than 3 means five stars or more. The bool then serves as index 0
    // or 1 into the sprite lists.
    const bool isRare = rune.star > 3;
    back->sprite = spritesBack.at(isRare);
    border->sprite = spritesBorder.at(isRare);
    icon->sprite = Sprite::Find(PathUtils::RuneIconNew(rune.star));
    // Both star and limit count from 0, hence the two additions: star 2 under a limit of 4 fills
    // 3/5 of the bar.
    typeIcon->sprite = Sprite::Find(PathUtils::RuneTypeIcon(rune.id));
    starBar->fill = static_cast<float>(rune.star + 1) /
                    static_cast<float>(BuildSettings::Instance().LimitMaxStarRune + 1);
    nameLb->SetText(LocalizeUtils::GetRuneName(rune.id));
    // A card may be used again after it was turned, so both sides get their full size back and
    // just the back is shown.
    for (const auto& side : {back, border}) {
        Tween::Stop(side->Object());
        side->Object().SetScale({1, 1});
        side->Object().SetActive(side == back);
    }
}

void ClaimRuneItemUI::Turn(float delay) {
    // Half a turn is the width shrinking to 0 while the card grows a little taller. ShowFace swaps
    // the sides at that moment, when neither can be seen.
    Tween::Scale(back->Object(), {0, 1.1f}, kHalfTurnSeconds)
        .Delay(delay)
        .SetEase(Ease::InQuad)
        .OnEnd({this, &ClaimRuneItemUI::ShowFace});
}

void ClaimRuneItemUI::ShowFace() {
    back->Object().SetActive(false);
    border->Object().SetActive(true);
    // Starts with the size at which the back ended, so the height does not jump.
    border->Object().SetScale({0, 1.1f});
    Tween::Scale(border->Object(), {1, 1}, kHalfTurnSeconds).SetEase(Ease::OutBack);
}

// ---- the chest ----

void RuneChest::Describe(Type<RuneChest>& t) {
    t.Base<Component>();
    t.Field("chest", &RuneChest::chest);
    t.Field("rays", &RuneChest::rays);
    t.Field("shut", &RuneChest::shut);
    t.Field("open", &RuneChest::open);
    t.Field("spritesShut", &RuneChest::spritesShut);
    t.Field("spritesOpen", &RuneChest::spritesOpen);
    t.Field("cardsGo", &RuneChest::cardsGo);
}

void RuneChest::Open(const std::vector<RuneItem>& runes, float seconds) {
    // Comes before Start, so that the routine begins on an active object.
    Object().SetActive(true);
    cards = Fill<ClaimRuneItemUI>(*cardsGo, runes, [](ClaimRuneItemUI& card, const RuneItem& rune) {
        card.SetData(rune);
        // A flight left from an earlier chest would move the card again. It stays hidden until
        // FlyOut places it.
        Tween::Stop(card.Object());
        card.Object().SetActive(false);
    });
    shut->sprite = spritesShut.at(runes.size() > 1);
    open->sprite = spritesOpen.at(runes.size() > 1);
    // Ends the routine of an earlier opening, which would otherwise move the same chest and cards.
    StopAll();
    Start(OpenAfterFall(seconds));
}

// It falls, rattles three times, each time harder, bursts, and makes room for its cards.
Routine RuneChest::OpenAfterFall(float seconds) {
    // The burst comes at 0.55 + 3 * 0.4 = 1.75 seconds. The seconds given must exceed this and one
    // flight, or the gap between cards turns negative.
    constexpr float kFall = 0.55f, kRattle = 0.4f, kBurstsAt = kFall + 3 * kRattle;
    shut->Object().SetActive(true);
    open->Object().SetActive(false);
    rays->SetActive(false);
    Tween::Stop(*chest);
    chest->SetScale({1.7f, 1.7f});
    chest->SetPosition({0, 760});
    Tween::Move(*chest, {0, 170}, kFall).SetEase(Ease::OutBounce);
    co_await Seconds(kFall);
    for (float strength : {0.06f, 0.12f, 0.2f}) {
        // The punch is 0.1 shorter than the wait, which leaves a short rest between two rattles.
        Tween::PunchScale(*chest, {strength, -strength}, kRattle - 0.1f);
        co_await Seconds(kRattle);
    }
    shut->Object().SetActive(false);
    open->Object().SetActive(true);
    rays->SetActive(true);
    Tween::Move(*chest, {0, 0}, 0.3f).SetEase(Ease::OutCubic);
    Tween::Scale(*chest, {1, 1}, 0.3f).SetEase(Ease::OutBack);
    // The turning below repeats, so one from an earlier chest is stopped before the next begins.
    Tween::Stop(*rays);
    rays->SetRotation(0);
    Tween::Rotate(*rays, -360, 30).Repeat(-1);
    // What remains after burst and last flight is shared among the cards. Eleven cards in 3.433
    // seconds get 1.233 / 11, about 0.112 each; the last lands at about 3.32.
    const float gap = (seconds - kBurstsAt - kFlightSeconds) / static_cast<float>(cards.size());
    for (size_t i = 0; i < cards.size(); ++i) FlyOut(i, gap * static_cast<float>(i));
}

// One card stands large above the chest, many in rows of six.
void RuneChest::FlyOut(size_t index, float delay) {
    constexpr size_t kInRow = 6;
    // The last row may be shorter and is centred by its own count. Card 7 of eleven (from 0) is in
    // row 1 with five cards: column 1 - 2 = -1, so it lands at x -160, y 220.
    const size_t row = index / kInRow, inRow = std::min(kInRow, cards.size() - row * kInRow);
    const float column = static_cast<float>(index % kInRow) - static_cast<float>(inRow - 1) / 2;
    const bool isAlone = cards.size() == 1;
    const Vec2 place = isAlone ? Vec2{0, 310} : Vec2{column * 160, 420 - static_cast<float>(row) * 200};
    const float size = isAlone ? 1.6f : 1;
    SceneObject& card = cards[index]->Object();
    card.SetActive(true);
    card.SetPosition({0, 20});
    // With no size the card is invisible while it waits for its delay.
    card.SetScale({0, 0});
    Tween::Move(card, place, kFlightSeconds).Delay(delay).SetEase(Ease::OutCubic);
    Tween::Scale(card, {size, size}, kFlightSeconds).Delay(delay).SetEase(Ease::OutBack);
}

void RuneChest::Spin(float seconds) {
    // Divides by one more than the cards, which leaves a pause at the end. Eleven cards in 1.667
    // seconds start about 0.114 apart, and the last is turned at about 1.44.
    const float gap = (seconds - 2 * kHalfTurnSeconds) / static_cast<float>(cards.size() + 1);
    for (size_t i = 0; i < cards.size(); ++i) cards[i]->Turn(gap * static_cast<float>(i));
}

// ---- the veil ----

void RuneChestVeil::Describe(Type<RuneChestVeil>& t) {
    t.Base<Component>();
    t.Field("background", &RuneChestVeil::background);
    t.Field("button", &RuneChestVeil::button);
    t.Field("hint", &RuneChestVeil::hint);
    t.Action("OnTap", &RuneChestVeil::OnTap);
}

void RuneChestVeil::Init() {
    // Closes the veil at once, without a fade. It is also the last step of Hide.
    isOpen = false;
    Tween::Stop(Object());
    background->color.a = 0;
    SetCanClick(false);
    Object().SetActive(false);
}

void RuneChestVeil::Show(float timeOffset) {
    isOpen = true;
    // A second lock beside the button: even when SetCanClick comes early, taps wait for this time.
    timeCanClick = World::Instance().RealTime() + timeOffset + 0.5;
    SetCanClick(false);
    Object().SetActive(true);
    FadeTo(0.8f, 0.3f);
}

void RuneChestVeil::Hide() {
    // The veil counts as closed from here, though it still fades; those who ask isOpen need not
    // wait for Init.
    isOpen = false;
    SetCanClick(false);
    FadeTo(0, 0.2f).OnEnd({this, &RuneChestVeil::Init});
}

Tween& RuneChestVeil::FadeTo(float alpha, float seconds) {
    // One fade at a time may write the alpha. The new one starts from the present value, so a
    // change of direction does not flicker.
    Tween::Stop(Object());
    return Tween::Value(Object(), background->color.a, alpha, seconds,
                        [this](float value) { background->color.a = value; });
}

bool RuneChestVeil::Counts() const {
    return button->isInteractable && World::Instance().RealTime() > timeCanClick;
}

void RuneChestVeil::OnTap() {
    // Calls a copy, because the handler may set OnClick anew while it runs, as
    // RuneSummonPage::Spin does.
    if (Counts()) Action{OnClick}();
}
