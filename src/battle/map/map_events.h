// What a map does by itself when its battle is ready: the early ones introduce the towers that are new there.
#pragma once
#include "framework/scene/scene_controller.h"

class SpriteAnimator;

// Anywhere in a map's template.
class MapEvent : public Component {
  public:
    static void Describe(Type<MapEvent>& t) { t.Base<Component>(); }
    virtual void Init() {}
};

struct NewTowerData {
    std::string key;  // of what is said about them
    std::vector<const Sprite*> towers;
};

// Shows the new towers at every start, until the map has been won.
class NewTowerEvent : public MapEvent {
  public:
    int map = 0;
    std::string key;
    std::vector<const Sprite*> towers;

    static void Describe(Type<NewTowerEvent>& t);
    void Init() override;

  private:
    void HandleShown(SSController&);   // the popup has come
    void HandleClosed(SSController&);  // and gone
};

class NewTowerScene : public SSController {
  public:
    std::vector<Ref<Image>> towerImage;  // each on a frame; those without a tower are hidden
    Ref<Label> description;
    NewTowerData myData;

    static void Describe(Type<NewTowerScene>& t);
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnHide() override;

  private:
    void OnClickClose() { Close(); }
};

// Something to see when enemies first come by the third gate.
class MapEvent7 : public MapEvent {
  public:
    Ref<SpriteAnimator> myAnim;  // its object is switched off until then

    static void Describe(Type<MapEvent7>& t);
    void Init() override;
    void StopAnim();
    void OnDestroy() override { StopListening(); }

  private:
    void EventManager_NewWaveStarted(int wave);
    void StopListening();
};

// ---- nobody uses these names at present ----
using MapEvent1 = NewTowerEvent;
using MapEvent2 = NewTowerEvent;
using MapEvent3 = NewTowerEvent;
using MapEvent4 = NewTowerEvent;
using MapEvent5 = NewTowerEvent;
