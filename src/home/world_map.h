// The map of the world: where the player is at home between two battles. A flag for each stage, and around
// the map the ways to everything else, which the features bring as rows (world_map_rows.h).
#pragma once
#include "battle/flow/battle_result.h"
#include "framework/scene/scene_controller.h"
#include "home/side_map.h"
#include "home/stage_button.h"
#include "home/world_map_buttons.h"
#include "player/progress_record.h"

class WorldMapScene : public SSController {
  public:
    Ref<ScrollView> scroll;
    Ref<LineWorldMapControl> line;
    Ref<SceneObject> stages;  // holds the flags; the place of each is its stage
    // The first child of each is the model of its buttons.
    Ref<SceneObject> menus, modes, folded;
    Ref<WorldMapOffersUI> offers;
    Ref<SceneObject> landCheer;  // the template of what shines behind the last flag of a land that is won
    std::vector<Ref<SideMapBtnUI>> sideMapBtn;
    static void Describe(Type<WorldMapScene>& t);

    // Set by screens that lead the player into an event, while they do.
    static inline bool holdsPopupsBack = false;
    // Set after a battle of the tournament: the next visit goes on to its lobby.
    static inline bool goesOnToTournament = false;
    // A battle of that season was won.
    static inline bool hasWonHalloween = false, hasWonChristmas = false, hasWonNewYear = false;

    void OnWake() override;
    void OnStart() override;
    void OnEnable() override;
    void Frame() override;
    void OnDisable() override;
    // Given the result of a battle, a GameMode to go on to, or nothing.
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnBackKeyPressed() override;

    // Also for the title, which leads here: the map's signs, the land that the player has left, and what the
    // next screens share.
    static void PreloadPictures();
    void ScrollToMapId(int idMap) { Start(IEScrollToMapId(idMap)); }
    // Shows the places beside the road, one after the other.
    Routine IEScrollSideMap(Action callback);
    static constexpr float TIME_OUT_ANIMATION_SIDE_MAP = 2.5f;
    // Chooses the heroes for a battle there.
    void SelectMap(int id, GameMode mode, DifficultyType difficultyType);
    // What the player answered to the choice of his heroes.
    void PlayGame(PopupAnswer type);
    void FollowSettings(PopupAnswer type);
    void OnClickBtnMap(const ButtonMapUI& btn);
    void Open(const WorldMapDoor& door);
    // What the ranked modes ask first: a connection, and that this map is won. Tells what is missing.
    static bool RequireOnlineAndMapWon(int mapUnlock);
    void OnClickBtnSetting();
    // Opens what is due by itself, unless something lies over the map. It waits until what the player has won
    // is where it belongs.
    void OpenDuePopup();
    // The same in the middle of a visit, for what he has been given. It waits for the end of a window.
    void OpenNextPopup();
    // A new day has begun, or the server has told which one it is.
    void OnDayKnown();
    // Badges, offers and doors as they are now.
    void RefreshSigns();
    // What the player has won and not seen yet: the stars land on its flag, the dots of the way light up, and
    // the next flag rises and is in view. A touch hurries it.
    Routine ShowNewStars();

    std::vector<Ref<ButtonMapUI>> listBtnMap;
    std::optional<BattleResult> data;  // of the battle that led here, until the visit's popup is chosen
    std::optional<MapPlayData> lost;   // what he tries again when he has grown stronger

  private:
    void RunSteps(VisitMoment moment);
    // False while it has to wait: what he has won is still on its way, or his finger is.
    bool ShowPopup(PopupKind most);
    void RunSettledSteps() { RunSteps(VisitMoment::Settled); }
    void BeginDueLesson();
    void OpenMode(GameMode mode);
    void Enter(const WorldMapDoor& door);
    void StartBattle();
    void ShowStages();
    // The map so many seconds after he has come home with new stars.
    void ShowWinAt(float time);
    // Of that, the way to the next stage: its dots light up, and the flag rises.
    void ShowWayToNext(float time);
    // The last stage of a land is won: its flags hop, from the first to the last.
    void CelebrateLand();
    // The way of the map's window that brings the flag into view, past the buttons on both sides.
    float WayToShow(const ButtonMapUI& flag) const;
    void BeginPrologueIfDue();
    void RenewEnergy();
    void OnBackgroundChanged(bool isAway);
    void CountTimeOnline();
    void HandleReloadBadgeWorldMap(Referable*, const Data&) { RefreshSigns(); }
    void HandleSelectMapWorldMap(Referable*, const Data& parameter);
    Routine IEScrollToMapId(int mapId);
    Routine IEScrollToPosition(Vec2 offset);

    std::vector<Ref<WorldMapDoorUI>> doors;
    bool hasLessonBegun = false;        // in this visit
    bool isPassingThrough = false;      // the player is only passing through
    int idMapCurrent = 0;               // the last stage that is won
    bool hasShown = false;              // its first visit has begun; after each battle the map is a new one
    bool isShowingWin = false;          // what comes by itself waits for it
    bool isNothingSold = false;         // until he has been elsewhere
    std::string_view openedByItself{};  // the last window that was
    double openedAt = -1;
    static inline double countedUntil = 0;  // until when the time with the game is counted

  public:
    // ---- nobody calls these at present ----
    void ScrollToMapPosition(Vec2 pos) { Start(IEScrollToPosition(pos)); }
};
