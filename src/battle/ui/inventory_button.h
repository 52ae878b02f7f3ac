// The bag with the powers of the gods. A touch opens it, the next one takes a power out, and the one after
// that says where on the map it strikes.
#pragma once
#include "battle/powers/god_powers.h"
#include "battle/ui/ui_gameplay.h"
#include "engine/canvas/canvas.h"

class BaseUnit;
class InventoryButton;
class StartWaveButton;

class ItemButton : public Component {
  public:
    static void Describe(Type<ItemButton>& t);

    Ref<Item::GodPower> myItem;
    Ref<InventoryButton> inventoryButton;
    Ref<Image> myImage;
    Ref<Image> face;        // the disc below it
    Ref<Image> mask;        // covers it until the power can be used again
    Ref<Label> quantity;    // of the player's stock
    Ref<Label> cooldownLb;  // in builds for trying things out
    bool isAvailable = true;

    static inline Signal<Item::GodPower*> OnButtonPressed;

    void Init();
    void OnPressed();
    void UseItem();
    // Of a power that comes back sooner.
    void ShortenCooldown(float increment);

    void OnEnable() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void SetInvokeCooldown(float time);
    void BecomeReady();
    void ShowQuantity();
    float Remaining() const;  // seconds

    double readyAt = 0;  // game time
};

class InventoryButton : public Component, public UIGameplay {
  public:
    static void Describe(Type<InventoryButton>& t);
    static InventoryButton* Instance() { return instance.Get(); }

    std::vector<Ref<ItemButton>> myItemButton;  // by the power's number
    Ref<Image> myImage;                         // the power that was taken out
    Ref<SceneObject> book;                      // the closed bag
    Ref<SceneObject> selectedImage;             // around it, while a power is out
    Ref<SceneObject> itemBar;
    Ref<Label> note;           // on a panel that opens in its place while no god helps
    Ref<SceneObject> imgLock;  // until the first wave
    Ref<Label> ItemLb;         // how many more may be used
    Ref<Button> btn;
    bool isSelected = false;
    int selectID = 0;
    int powersLeft = 0;

    void Open() override;
    void Close() override;
    bool IsOpen() const override { return isSelected; }
    UI_STATE GetUIType() const override { return UI_STATE::NORMAL; }
    void OnPressed();
    void OnItemSelected(int id);
    // Whether the power that is out may strike a tower.
    bool IsForTowers() const;
    void EnableButton() { btn->isInteractable = true; }
    SceneObject* GetAsuraButton() const { return &myItemButton[3]->Object(); }

    void OnWake() override { instance = this; }
    void OnStart() override;
    void OnDestroy() override;

  private:
    void ReadData();
    void Init();
    void RestoreState();
    void StopListening();
    void ShowNumberItem();
    std::string_view WhyClosed() const;  // a text; empty when it opens
    void StartWaveButton_WhenStartButtonConfirmed(StartWaveButton*);
    void EventManager_TargetDone(Vec2 point, bool isSuccess, BaseUnit*);

    static inline Ref<InventoryButton> instance;

  public:
    // ---- nobody calls these at present ----
    void DisableButton() { btn->isInteractable = false; }
};
