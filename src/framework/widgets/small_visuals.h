// Small pieces that many screens share: sets of sprites, texts that fade, objects that remove themselves.
#pragma once
#include "data/item_type.h"
#include "engine/canvas/canvas.h"

// A map that a file of the content can hold.
template <class TKey, class TValue>
using SerializableDictionaryBase = OrderedMap<TKey, TValue>;

// The looks of one thing; of a control, first off, then on.
struct SOSprite {
    std::vector<const Sprite*> _sprites;

    static void Describe(Type<SOSprite>& t);
    const Sprite* GetSprite(bool isOn) const { return GetSprite(isOn ? 1 : 0); }
    // Past the end it is the last one; none in an empty set.
    const Sprite* GetSprite(int index) const;
};

using DictionarySpriteFrameItem = SerializableDictionaryBase<ItemType, const Sprite*>;

// The frame around things of each kind.
struct SOSpriteFrameItemType {
    const Sprite* _frameDefault = nullptr;
    DictionarySpriteFrameItem _spriteFrameItem;

    static void Describe(Type<SOSpriteFrameItemType>& t);
    const Sprite* GetSprite(ItemType itemType) const;
};

// As wide as its text needs, so that every language has room.
class FitsText : public Component {
  public:
    Ref<Label> label;
    float margin = 60;  // for both sides together
    float least = 140;
    float most = 600;

    static void Describe(Type<FitsText>& t);
    void OnEnable() override { Frame(); }
    void Frame() override;
};

// A panel that ends where the content of its scroll view ends; only what is longer than `most` scrolls, which
// is meant for the lowest screens.
class FitsScrollView : public Component {
  public:
    Ref<SceneObject> panel;  // the view on this object stretches with it
    float least = 0;
    float most = 520;

    static void Describe(Type<FitsScrollView>& t);
    void Frame() override;
};

// A picture that leaves no gap in its frame, whatever the screen's shape; the frame's Clip hides the rest.
class FillsFrame : public Component {
  public:
    float focus = 0.5f;  // the height that stays in sight: 0 its foot, 1 its top

    static void Describe(Type<FillsFrame>& t);
    void OnEnable() override { Frame(); }
    void Frame() override;
};

// The picture of a card, which grows into the room that a tall screen leaves above it.
class GrowsWithCard : public Component {
  public:
    Ref<SceneObject> card, picture;
    float drawnHeight = 346;  // of the card, for the lowest screens

    static void Describe(Type<GrowsWithCard>& t);
    void OnEnable() override { Frame(); }
    void Frame() override;
};

// Takes an effect away after its time.
class DestroyMe : public Component {
  public:
    float deathTimer = 10;
    // Whoever keeps effects for their next use takes them back here; false when this one is not theirs.
    static inline std::function<bool(SceneObject&)> ReturnEffect;

    static void Describe(Type<DestroyMe>& t);
    void OnEnable() override { timer = 0; }
    void Step() override;
    void Despawn();

  private:
    float timer = 0;
};

// Fades the label on its object; who shows it also hides it.
class TextFadeOutAnimation : public Component {
  public:
    float _timeLife = 1;

    static void Describe(Type<TextFadeOutAnimation>& t);
    void OnEnable() override;
    void Frame() override;

  private:
    Ref<Label> _text;
    float _alpha = 1;
};

// Marks a text as one that is translated. It has nothing to do: a label looks its key up by itself.
class TextLocalize : public Component {
  public:
    static void Describe(Type<TextLocalize>& t) { t.Base<Component>(); }
};

// Tells in the log when its object wakes and is switched on and off.
class TestActive : public Component {
  public:
    static void Describe(Type<TestActive>& t) { t.Base<Component>(); }
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
};

// ---- nobody uses these names at present ----
using SpriteFrameIconItemExchange = SOSpriteFrameItemType;
