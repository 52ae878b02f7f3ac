// The stages on the map of the world, and the way between them.
#pragma once
#include "data/game_mode.h"
#include "framework/widgets/buttons.h"

struct MapItem;

// Asks the world map to begin a battle: the parameter of EventID::SelectMapWorldMap.
struct WorldMapSelectMapData {
    int MapId = 0;
    ::GameMode GameMode = ::GameMode::CAMPAIGN;
    ::DifficultyType DifficultyType = ::DifficultyType::NORMAL;
};

// A flag. Its colour tells at which difficulty the stage was won, a crown that all stars of it are there.
class ButtonMapUI : public BaseButtonUI {
  public:
    Ref<Image> img;
    Ref<Label> lbIdMap;
    Ref<SceneObject> starsGo;     // a picture for each star
    Ref<SceneObject> newGo;       // points at the stage that comes next
    Ref<SceneObject> lockGo;      // stages before it have to be won first
    Ref<SceneObject> prologueGo;  // in place of a number
    static void Describe(Type<ButtonMapUI>& t);

    using BaseButtonUI::SetData;
    using BaseButtonUI::ShowEffect;
    // `data` is none past the player's list; `idCompleteCurrent` is the last stage that he has won.
    void SetData(const MapItem* data, int idCompleteCurrent);
    // The same from the player's record.
    void ReloadData(int idMapCurrent);
    void Hide() { SetActive(false); }
    // The player sees what he has won, so many seconds after the first star has set out: they land one after
    // the other.
    void ShowEffect(int starsBefore, float time);
    // It rises as the stage that comes next: 0 it is not there yet, 1 it stands.
    void ShowEffectNew(float part);
    void OnWake() override;

    int id = 0;  // of the stage; its place among the buttons
    GameMode playType = GameMode::CAMPAIGN;

  private:
    void SetImage(int star, bool isToCome, bool isNext);
    void SetImageStar(int star);
    int starsHeard = 0;  // of those that land
};

// Dots from flag to flag, grey where the way is not open yet.
class LineWorldMapControl : public Graphic {
  public:
    Ref<SceneObject> stages;  // holds the flags in their order
    static void Describe(Type<LineWorldMapControl>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;

    float open = 1;  // the stage where the white dots end; 1.5 is half way from the first to the second

  private:
    struct Dot {
        Vec2 place;
        float stage = 0;
    };
    void PlaceDots();
    std::vector<Dot> dots;
};
