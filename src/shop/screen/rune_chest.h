// What a summon shows over the shop: a chest that bursts open, the cards that fly out of it and turn face up,
// and the veil behind them that takes the player's touches.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/scene/object.h"

class Tween;
struct RuneItem;

// A summoned rune on its card. The back already tells whether it is a rare one.
class ClaimRuneItemUI : public Component {
  public:
    Ref<Image> back, border, icon, typeIcon, starBar;
    Ref<Label> nameLb;
    std::vector<const Sprite*> spritesBack, spritesBorder;  // ordinary, five stars and more

    static void Describe(Type<ClaimRuneItemUI>& t);
    // Face down.
    void SetData(const RuneItem& rune);
    void Turn(float delay);

  private:
    void ShowFace();
};

class RuneChest : public Component {
  public:
    Ref<SceneObject> chest, rays;
    Ref<Image> shut, open;
    std::vector<const Sprite*> spritesShut, spritesOpen;  // for one rune, for many
    Ref<SceneObject> cardsGo;                             // its first child is the model of a card

    static void Describe(Type<RuneChest>& t);
    // Both are over after so many seconds.
    void Open(const std::vector<RuneItem>& runes, float seconds);
    void Spin(float seconds);

  private:
    Routine OpenAfterFall(float seconds);
    void FlyOut(size_t index, float delay);
    std::vector<Ref<ClaimRuneItemUI>> cards;
};

class RuneChestVeil : public Component {
  public:
    Ref<Image> background;
    Ref<Button> button;
    Ref<SceneObject> hint;    // shows while a touch counts
    bool hasButtons = false;  // which say what to touch in its place
    Action OnClick;
    bool isOpen = false;

    static void Describe(Type<RuneChestVeil>& t);
    void Frame() override { hint->SetActive(Counts() && !hasButtons); }
    void Init();
    // Touches count from half a second after that time, once SetCanClick has allowed them.
    void Show(float timeOffset);
    void SetCanClick(bool can = true) { button->isInteractable = can; }
    void Hide();

  private:
    bool Counts() const;
    void OnTap();
    Tween& FadeTo(float alpha, float seconds);
    double timeCanClick = 0;
};
