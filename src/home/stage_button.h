// The stages on the map of the world, and the way between them.
#pragma once
#include "battle/flow/reward_game_play_data.h"
#include "data/game_mode.h"
#include "framework/widgets/buttons.h"

struct MapItem;

// Asks the world map to begin a battle: the parameter of EventID::SelectMapWorldmap.
struct WorldmapSelectMapData {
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
    // `data` is none past the player's list; `idCompleteCurrent` is the last stage that he has won.
    void SetData(const MapItem* data, int idCompleteCurrent);
    // The same from the player's record; ends what it was playing.
    void ReloadData(int idMapCurrent);
    void SetDeactive() { SetActive(false); }
    // Given the result of a battle with more stars than the record has, it plays the win.
    void ShowEffect(const Data& data) override;
    // One that is hidden appears as the stage that comes next.
    void ShowEffectNew();
    void OnWake() override;

    int id = 0;  // of the stage; its place among the buttons
    GameMode playType = GameMode::CAMPAIGN;

  private:
    void SetImage(int star, bool isToCome, bool isNext);
    void SetImageStar(int star);
    // They hide their own button, so they run on the scene.
    static Routine IShowEffect(Ref<ButtonMapUI> button, std::function<void(PopupCallbackType)> callback);
    static Routine IShowEffectStar(Ref<ButtonMapUI> button);
    static Routine IShowEffectNew(Ref<ButtonMapUI> button);
    void Play(Routine animation);
    std::string AnimationTag() const { return "stage " + std::to_string(id); }
};

// Dots from flag to flag, grey as far as the way is not open yet.
class LineWorldMapControl : public Graphic {
  public:
    Ref<SceneObject> stages;  // holds the flags in their order
    static void Describe(Type<LineWorldMapControl>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;

    int lastOpen = 1;  // the stage where the white dots end

  private:
    struct Dot {
        Vec2 place;
        int stage = 0;  // that it leads to
    };
    void PlaceDots();
    std::vector<Dot> dots;
};
