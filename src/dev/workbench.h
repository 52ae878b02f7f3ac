// Tools for a scene of one's own: put one in, wire buttons to its actions, and load it with "open NAME".
#pragma once
#include <map>

#include "data/map_table.h"
#include "engine/scene/object.h"

class Puppet;
struct Bitmap;

// Makes up the end of a tournament's season, to see which prizes it pays. They go into the record of the
// signed-in player: the cloud lets him write no other.
class TestRewardEndSeasonTournament final : public Component {
  public:
    static inline Ref<TestRewardEndSeasonTournament> Instance;
    // Where the player stands.
    int rankSeason = 0;
    std::string seasonId, grandId, claimedSessionId;
    // What the server is to have said.
    std::string sessionId, seasonGrandId, prevSessionId;
    bool isLiveSession = false;
    int sessionCount = 0;
    static void Describe(Type<TestRewardEndSeasonTournament>& t);

    void OnWake() override;
    void TestGenRewardSeason();
    // Once more, on the records as the last time has left them.
    void ReGenRewardSeason();

  private:
    bool _isStart = false;
};

// Plays one animation of a figure, and lists all that it has.
class TestHero final : public Component {
  public:
    std::string animationName;
    std::vector<std::string> listAnimations;
    Ref<Puppet> myAnimSkeleton;
    static void Describe(Type<TestHero>& t);
    void OnClickTest();
};

// Turns enemies who were placed by hand into the table of a colosseum's stage.
class ColosseumGenMap final : public Component {
  public:
    Ref<SceneObject> enemyZone;  // they are its children
    std::vector<ColosseumMapData> listEnemies;
    static void Describe(Type<ColosseumGenMap>& t);

    void WriteEnemyTable();
    std::string CreateStringToCSV() const;

    // ---- nobody calls these at present ----
    static float GetFloatValue(const std::map<std::string, std::string>& row, const std::string& key);
};

// Writes an effect frame by frame as pictures with transparency. The screen has to show it twice: over black
// on its left half, over white on its right.
class ScreenShotMovie final : public Component {
  public:
    std::string folder = "ScreenshotFolder";
    int frameRate = 25;
    int framesToCapture = 50;
    bool isAutoFitFolderName = true;  // the folder is named after the effect
    bool isCaptureAnimation = false;
    Ref<SceneObject> battleEffect;
    int frame = 0;  // how many are written; it is never set back
    std::string realFolder;
    bool isRunning = false;
    static void Describe(Type<ScreenShotMovie>& t);

    void StartCapture();
    // Into the folder of an earlier start.
    void CaptureEveryThing();
    void PlayMainAnimation() { PlayBattleEffect(); }
    void PlayBattleEffect();
    void UpdateFrameRate();
    // A new one, beside the project's.
    void CreateFolder(bool isNamedAfterEffect);
    // Half as wide as the screen.
    static Bitmap Separate(const Bitmap& screen);

    void Frame() override;
    void OnDisable() override { End(); }

  private:
    Routine Capture();
    void End();
};
