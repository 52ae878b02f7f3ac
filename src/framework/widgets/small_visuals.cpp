/*
 * Holds two sprite lookups and a set of components that each look after one object. The ones that
 * fit sizes measure something else, such as a label, a frame or a card, and derive their own size,
 * scale or letters from it in `Frame`, so they follow a change of text or screen without being
 * told. The ones that fade or remove count time down or up and begin afresh in `OnEnable`, apart
 * from `FadesUnderPopup`, which only moves the alpha that it finds.
 */
#include "framework/widgets/small_visuals.h"

#include "engine/animation/paused_motions.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(FitsText);
REGISTER_COMPONENT(FitsScrollView);
REGISTER_COMPONENT(FillsFrame);
REGISTER_COMPONENT(GrowsWithCard);
REGISTER_COMPONENT(DestroyMe);
REGISTER_COMPONENT(TextFadeOutAnimation);
REGISTER_COMPONENT(TestActive);
REGISTER_COMPONENT(TextLocalize);

void SOSprite::Describe(Type<SOSprite>& t) { t.Field("_sprites", &SOSprite::_sprites); }

const Sprite* SOSprite::GetSprite(int index) const {
    // Without this the upper bound below would be -1, under the lower one, which `std::clamp` does
    // not allow.
    if (_sprites.empty()) return nullptr;
    // With two sprites, index 5 gives the second and -1 the first. A control with a single sprite
    // looks the same off and on.
    return _sprites[static_cast<size_t>(std::clamp(index, 0, static_cast<int>(_sprites.size()) - 1))];
}

void SOSpriteFrameItemType::Describe(Type<SOSpriteFrameItemType>& t) {
    t.Field("_frameDefault", &SOSpriteFrameItemType::_frameDefault);
    t.Field("_spriteFrameItem", &SOSpriteFrameItemType::_spriteFrameItem);
}

// A kind that is listed gets its entry even when that entry is null; the default is only for kinds
// that are not listed.
const Sprite* SOSpriteFrameItemType::GetSprite(ItemType itemType) const {
    const Sprite* const* own = _spriteFrameItem.Find(itemType);
    return own ? *own : _frameDefault;
}

void FitsText::Describe(Type<FitsText>& t) {
    t.Base<Component>();
    t.Field("label", &FitsText::label);
    t.Field("margin", &FitsText::margin);
    t.Field("least", &FitsText::least);
    t.Field("most", &FitsText::most);
}

void FitsText::Frame() {
    if (!label) return;
    // With the default limits a text of 200 gives 260, while one of 50 gives 110 and is raised to
    // 140.
    float width = std::clamp(label->PreferredSize().x + margin, least, most);
    if (width != Object().Size().x) Object().SetSize({width, Object().Size().y});
}

void FitsScrollView::Describe(Type<FitsScrollView>& t) {
    t.Base<Component>();
    t.Field("panel", &FitsScrollView::panel);
    t.Field("least", &FitsScrollView::least);
    t.Field("most", &FitsScrollView::most);
}

void FitsScrollView::Frame() {
    const Vec2 size = panel->Size();
    const SceneObject& content = *Object().Get<ScrollView>()->content;
    // How much higher the view is than its content, negative when content is cut off. A panel of
    // 500 with a view of 400 and content of 300 has 100 to spare and becomes 400. The view shrinks
    // with it to 300, so the next frame finds nothing to change.
    const float spare = Object().Size().y - content.Size().y;
    // What the screen has beyond 720 is added to the limit: at a height of 960 the default `most`
    // of 520 becomes 760.
    const float taller = Canvas::ReferenceSize().y - 720;
    const float height = std::clamp(size.y - spare, least, most + taller);
    // The tolerance keeps rounding from resizing the panel and reloading the list in every frame.
    if (std::abs(height - size.y) <= 0.01f) return;
    panel->SetSize({size.x, height});
    // The gaps of a list depend on how much of it is in sight.
    if (auto* list = content.Get<RecycledList>(); list && list->count) list->Reload(true);
}

void FillsFrame::Describe(Type<FillsFrame>& t) {
    t.Base<Component>();
    t.Field("focus", &FillsFrame::focus);
}

void FillsFrame::Frame() {
    const Sprite* picture = Get<Image>()->sprite;
    if (!picture) return;
    const Vec2 frame = Object().Parent()->Size();
    // The larger ratio covers both sides. A picture of 500 by 500 in a frame of 1000 by 500 is
    // scaled by 2, to 1000 by 1000.
    const Vec2 size = picture->size * std::max(frame.x / picture->size.x, frame.y / picture->size.y);
    Object().SetSize(size);
    // Half of the overhang is the furthest it moves. In the example above, focus 1 gives (500 -
    // 1000) * 0.5 = -250, which lowers the picture until its top is in sight.
    Object().SetPosition({0, (frame.y - size.y) * (focus - 0.5f)});
}

void GrowsWithCard::Describe(Type<GrowsWithCard>& t) {
    t.Base<Component>();
    t.Field("card", &GrowsWithCard::card);
    t.Field("picture", &GrowsWithCard::picture);
    t.Field("drawnHeight", &GrowsWithCard::drawnHeight);
}

void GrowsWithCard::Frame() {
    constexpr float kMost = 1.35f, kBeside = 8;
    const Vec2 room = card->Size(), drawn = picture->Size();
    if (drawn.x <= 0) return;
    // Half of the card's extra height goes to the picture. A card of 300 by 426 with `drawnHeight`
    // 346 has 80 extra, so a picture of 200 by 200 may grow by 40, to 1.2. Its width with 8 on
    // each side would allow 300 / 216, about 1.39, so the height decides.
    const float size = std::min((room.y - drawnHeight) / 2 / drawn.y + 1, room.x / (drawn.x + 2 * kBeside));
    Object().SetScale(Vec2{1, 1} * std::clamp(size, 1.0f, kMost));
}

// Words to be read at leisure, which a tall screen leaves more room.
struct LargerWhenTall final : Component {
    float most = 1.3f;  // as large, on a screen of 4:3
    float drawnSize = 0;

    static void Describe(Type<LargerWhenTall>& t) {
        t.Base<Component>();
        t.Field("most", &LargerWhenTall::most);
    }
    void OnEnable() override { Frame(); }
    void Frame() override {
        Label& words = *Get<Label>();
        // Kept from the first run only; measuring again would enlarge letters that are already
        // enlarged.
        if (drawnSize == 0) drawnSize = words.size;
        // A height of 840 gives 0.5, so with `most` at 1.3 letters of 20 become 23. From 960 on it
        // stays at 1.
        const float taller = std::min((Canvas::ReferenceSize().y - 720) / 240, 1.0f);
        words.size = drawnSize * (1 + (most - 1) * taller);
    }
};
REGISTER_COMPONENT(LargerWhenTall);

// The name below a sign. Under a popup it fades: a high one would leave it half in sight.
struct FadesUnderPopup final : Component {
    static void Describe(Type<FadesUnderPopup>& t) { t.Base<Component>(); }
    void Frame() override {
        constexpr float kFading = 0.2f;  // seconds
        const float part = World::Instance().FrameTime() / kFading;
        float& alpha = Get<Label>()->color.a;
        // Each frame moves the alpha by its share, so a popup that closes halfway through turns
        // the fade round without a jump.
        alpha = Clamp01(alpha + (PausedMotions::Holds(Object()) ? -part : part));
    }
};
REGISTER_COMPONENT(FadesUnderPopup);

void DestroyMe::Describe(Type<DestroyMe>& t) {
    t.Base<Component>();
    t.Field("deathTimer", &DestroyMe::deathTimer);
}

void DestroyMe::Step() {
    timer += World::Instance().DeltaTime();
    if (timer >= deathTimer) Despawn();
}

void DestroyMe::Despawn() {
    // The object is destroyed when nobody has set `ReturnEffect` or when it declines. One that is
    // taken back starts its time again in `OnEnable`.
    if (!ReturnEffect || !ReturnEffect(Object())) Object().Destroy();
}

void TextFadeOutAnimation::Describe(Type<TextFadeOutAnimation>& t) {
    t.Base<Component>();
    t.Field("_timeLife", &TextFadeOutAnimation::_timeLife);
}

void TextFadeOutAnimation::OnEnable() {
    _text = Get<Label>();
    _alpha = 1;
    // The label goes back to the default colour, so a colour has to be set after the object is
    // switched on.
    if (_text) _text->color = {};
}

void TextFadeOutAnimation::Frame() {
    // A life of 0 or less means that the text does not fade, and it keeps the division below from
    // zero.
    if (_timeLife <= 0 || !_text) return;
    _alpha -= World::Instance().DeltaTime() / _timeLife;
    _text->color.a = std::max(0.0f, _alpha);  // colours inside the text fade with it
}

void TestActive::OnWake() { Log::Error("awake"); }
void TestActive::OnEnable() { Log::Error("enable"); }
void TestActive::OnDisable() { Log::Error("disable"); }
