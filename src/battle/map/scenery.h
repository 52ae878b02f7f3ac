// Where the painted scenery meets those who walk through it and the finger that touches it. None of this
// changes a battle.
#pragma once
#include <vector>

#include "engine/draw/draw.h"
#include "engine/physics/overlap.h"

class BaseEnemy;

// Fades all that is drawn of an object and those below it; nothing else about them changes.
void SetDrawnAlpha(SceneObject& tree, float alpha);
// The same within a moment: they come into sight, or go out of it.
void FadeDrawn(SceneObject& tree, bool isSeen);

// A road begins or ends here, in sight: enemies come out of the dark and vanish in it.
class Doorway : public Component {
  public:
    static void Describe(Type<Doorway>& t) { t.Base<Component>(); }
    void OnStart() override;
    void OnDestroy() override;

  private:
    Routine FadeEachFrame();
    void Fade();
    void HandleNewEnemySpawned(BaseEnemy* enemy);
    std::vector<Ref<BaseEnemy>> around, faded;
    uint64_t nextCheck = 0;  // the step in which `around` is gathered anew
};

// On the picture of what covers walkers: fliers pass above it, and it lets one see who is below.
class Roofs : public Component {
  public:
    static void Describe(Type<Roofs>& t) { t.Base<Component>(); }
    void Frame() override;
};

// Lies on what a picture shows, wherever that is from its pivot.
class PictureArea : public BoxArea {
  public:
    static void Describe(Type<PictureArea>& t);
    Ref<SpriteRenderer> picture;
    void OnWake() override;
};
