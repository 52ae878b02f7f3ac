/*
 * Tools that a scene's buttons drive: one writes a season's end into the player's records and
 * enters the session, one plays and lists a puppet's animations, one turns placed enemies into
 * rows and those into CSV text, and one captures an effect as pictures. The first three finish
 * within the call. Capturing goes on over frames: a start sets isRunning, Frame() then starts one
 * Capture() routine a frame, and End() clears the flag once enough are counted or the component is
 * disabled.
 */
#include "dev/workbench.h"

#include <fmt/format.h>

#include <filesystem>

#include "battle/enemies/base_enemy.h"
#include "cloud/player_cloud.h"
#include "engine/animation/puppet.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/draw/capture.h"
#include "modes/tournament/tournament_cloud.h"

REGISTER_COMPONENT(TestRewardEndSeasonTournament);
REGISTER_COMPONENT(TestHero);
REGISTER_COMPONENT(ColosseumGenMap);
REGISTER_COMPONENT(ScreenShotMovie);

// ---- the end of a season ----

void TestRewardEndSeasonTournament::Describe(Type<TestRewardEndSeasonTournament>& t) {
    using T = TestRewardEndSeasonTournament;
    t.Base<Component>();
    t.Field("rankSeason", &T::rankSeason);
    t.Field("seasonId", &T::seasonId);
    t.Field("grandId", &T::grandId);
    t.Field("claimedSessionId", &T::claimedSessionId);
    t.Field("sessionId", &T::sessionId);
    t.Field("seasonGrandId", &T::seasonGrandId);
    t.Field("prevSessionId", &T::prevSessionId);
    t.Field("isLiveSession", &T::isLiveSession);
    t.Field("sessionCount", &T::sessionCount);
    // Actions are looked up by this string, so it has to stay as it is when the method is renamed,
    // or the buttons that use it find nothing.
    t.Action("TestGenRewardSeason", &T::TestGenRewardSeason);
    t.Action("ReGenRewardSeason", &T::ReGenRewardSeason);
}

void TestRewardEndSeasonTournament::OnWake() {
    // The first to wake takes the place and is marked persistent. A later one finds Instance taken
    // and leaves both as they are.
    if (Instance) return;
    Instance = this;
    Object().isPersistent = true;
}

void TestRewardEndSeasonTournament::TestGenRewardSeason() {
    UserRecord& user = PlayerCloud::Instance().userRecord;
    // Group and claims are emptied on the first call alone. Later calls keep what earlier rounds
    // have claimed and only write the fields below anew, so the outcome of a second press can
    // differ from the first.
    if (!std::exchange(_isStart, true)) {
        user.currGroup.clear();
        user.claims.clear();
        user.ResetClaim();
    }
    user.tier = rankSeason;
    user.currSession = user.playedSession = seasonId;
    user.currGrand = grandId;
    user.SetClaimedSessionId(claimedSessionId);
    CurrSessionModel& session = PlayerCloud::Instance().currDataSession;
    session.sessionId = sessionId;
    session.grandSessionId = seasonGrandId;
    session.prevSessionId = prevSessionId;
    session.isLiveSession = isLiveSession;
    session.sessionCount = sessionCount;
    // Last, since entering the session works on the records that were filled in above.
    ReGenRewardSeason();
}

void TestRewardEndSeasonTournament::ReGenRewardSeason() {
    TournamentCloud::Instance().EnterSessionAsKnown({});
}

// ---- a figure's animations ----

void TestHero::Describe(Type<TestHero>& t) {
    t.Base<Component>();
    t.Field("animationName", &TestHero::animationName);
    t.Field("myAnimSkeleton", &TestHero::myAnimSkeleton);
    t.Action("OnClickTest", &TestHero::OnClickTest);
}

void TestHero::OnClickTest() {
    // An empty name skips the playing, so the button can also be used just to fill the list.
    if (!animationName.empty()) myAnimSkeleton->Play(animationName, false);
    listAnimations.clear();
    // Read here apart from the puppet, which keeps its own skeleton to itself; the list therefore
    // holds the clips of the whole skeleton, in the order of the file.
    const Skeleton skeleton = Skeleton::Read(myAnimSkeleton->SkeletonName(), Content::Read);
    for (const Skeleton::Clip& clip : skeleton.clips) listAnimations.push_back(clip.name);
}

// ---- a stage of the colosseum ----

void ColosseumGenMap::Describe(Type<ColosseumGenMap>& t) {
    t.Base<Component>();
    t.Field("enemyZone", &ColosseumGenMap::enemyZone);
    t.Action("WriteEnemyTable", &ColosseumGenMap::WriteEnemyTable);
}

void ColosseumGenMap::WriteEnemyTable() {
    listEnemies.clear();
    // Only direct children are looked at, and one without a BaseEnemy is passed over. Positions
    // are those in the world, so moving the zone moves every row with it. The increments of a row
    // keep their defaults.
    for (int i = 0; i < enemyZone->ChildCount(); ++i) {
        const SceneObject& placed = enemyZone->Child(i);
        const Vec2 place = placed.WorldPosition();
        if (const auto* enemy = placed.Get<BaseEnemy>())
            listEnemies.push_back(
                {.enemyId = enemy->id, .x = place.x, .y = place.y, .z = placed.WorldDepth()});
    }
}

std::string ColosseumGenMap::CreateStringToCSV() const {
    // The order of these ten columns has to match the ten values in the format below. Each row
    // brings its line break in front, so an empty list gives the heading alone and the text never
    // ends in a break.
    std::string text =
        "enemy_id,pos_x,pos_y,pos_z,health_increment,damage_increment,armor_increment,resistance_increment,"
        "move_speed_increment,range_auto_attack";
    for (const ColosseumMapData& row : listEnemies)
        text += fmt::format("\n{},{},{},{},{},{},{},{},{},{}", row.enemyId, row.x, row.y, row.z,
                            row.hpIncrement, row.damageIncrement, row.armorIncrement, row.resistanceIncrement,
                            row.moveSpeedIncrement, row.rangeAutoAttack);
    return text;
}

float ColosseumGenMap::GetFloatValue(const std::map<std::string, std::string>& row, const std::string& key) {
    const auto cell = row.find(key);
    float value = 0;
    // A missing key and a cell that is no number both give 0, so a caller cannot tell them from a
    // cell that says 0.
    return cell != row.end() && ParseNumber(cell->second, value) ? value : 0;
}

// ---- an effect's pictures ----

void ScreenShotMovie::Describe(Type<ScreenShotMovie>& t) {
    using T = ScreenShotMovie;
    t.Base<Component>();
    // The fields frame, realFolder and isRunning are not listed: they are the state of a capture,
    // not its settings.
    t.Field("folder", &T::folder);
    t.Field("frameRate", &T::frameRate);
    t.Field("framesToCapture", &T::framesToCapture);
    t.Field("isAutoFitFolderName", &T::isAutoFitFolderName);
    t.Field("isCaptureAnimation", &T::isCaptureAnimation);
    t.Field("battleEffect", &T::battleEffect);
    t.Action("StartCapture", &T::StartCapture);
    t.Action("CaptureEveryThing", &T::CaptureEveryThing);
    t.Action("PlayMainAnimation", &T::PlayMainAnimation);
    t.Action("PlayBattleEffect", &T::PlayBattleEffect);
    t.Action("UpdateFrameRate", &T::UpdateFrameRate);
}

void ScreenShotMovie::StartCapture() {
    if (!isCaptureAnimation) return;
    // Rate and folder come before isRunning, for from then on Frame() writes into realFolder.
    UpdateFrameRate();
    CreateFolder(isAutoFitFolderName);
    isRunning = true;
}

void ScreenShotMovie::CaptureEveryThing() {
    // A folder is made only if there is none yet, so repeated calls add to the same one. Unlike
    // StartCapture() this asks nothing of isCaptureAnimation and leaves the capture's frame rate
    // as it is.
    if (realFolder.empty()) CreateFolder(isAutoFitFolderName);
    isRunning = true;
    PlayBattleEffect();
}

void ScreenShotMovie::PlayBattleEffect() {
    // Switching it off first makes the switching on a real change, which starts the effect over.
    battleEffect->SetActive(false);
    battleEffect->SetActive(true);
}

void ScreenShotMovie::UpdateFrameRate() { ScreenCapture::frameRate = frameRate; }

void ScreenShotMovie::CreateFolder(bool isNamedAfterEffect) {
    namespace fs = std::filesystem;
    // Each parent_path() drops one part: from /work/game/content this comes to /work, and an
    // effect called fire gets /work/fire.
    const std::string base = fs::path(Content::folder).parent_path().parent_path() /
                             (isNamedAfterEffect ? battleEffect->name : folder);
    Log::Info("[Path] Path: " + base);
    realFolder = base;
    std::error_code error;  // told with the first picture
    // Counts up to the first free name: fire, then fire (1), then fire (2). An error while looking
    // answers false and so ends the search as well.
    for (int i = 1; fs::exists(realFolder, error); ++i) realFolder = fmt::format("{0} ({1})", base, i);
    fs::create_directories(realFolder, error);
}

void ScreenShotMovie::Frame() {
    if (isRunning) Start(Capture());
}

void ScreenShotMovie::End() {
    // Disabling comes here too; the exchange keeps an idle component from resetting a frame rate
    // that it has not set.
    if (std::exchange(isRunning, false)) ScreenCapture::frameRate = 0;
}

Routine ScreenShotMovie::Capture() {
    // With 50 to capture, the values 0 to 49 each get a picture and the next call ends it. As the
    // count stays, a further start ends at once unless framesToCapture is raised.
    if (frame >= framesToCapture) {
        End();
        co_return;
    }
    // The number is the world's frame count, taken before the wait so that it names the frame
    // which began the capture: 123 gives "0123 shot.png".
    const std::string path = fmt::format("{0}/{1:04} shot.png", realFolder, World::Instance().FrameCount());
    co_await EndOfFrame();
    std::error_code error;
    std::filesystem::create_directories(realFolder, error);
    Bitmap screen;
    std::string fault = ScreenCapture::Read(screen);
    // Written only if reading went well; either fault ends up in the same message. A failed
    // picture still counts as a frame, so a full disk cannot keep the capture running for ever.
    if (fault.empty()) fault = ScreenCapture::Write(Separate(screen), path);
    if (!fault.empty())
        Log::Error(fmt::format("SafeWriteAllBytes failed! path = {0} with err = {1}", path, fault));
    Log::Info(fmt::format("Frame {}", frame));
    ++frame;
}

// Over white a pixel is lighter than over black by as much as it lets through.
Bitmap ScreenShotMovie::Separate(const Bitmap& screen) {
    Bitmap effect(screen.width / 2, screen.height);
    for (int y = 0; y < effect.height; ++y)
        for (int x = 0; x < effect.width; ++x) {
            const Bitmap::Pixel &left = screen.At(x, y), &right = screen.At(effect.width + x, y);
            // A red of 200 that is half opaque shows about 100 over black and 227 over white: 100
            // - 227 + 255 = 128. Red alone decides. The upper limit catches a left side that is
            // lighter than the right.
            const int alpha = std::min(left.r - right.r + 255, 255);
            // Nothing is drawn here, and the division below would be by zero.
            if (alpha == 0) continue;
            auto whole = [alpha](int part) {
                // Over black the colour was darkened by its alpha; this takes it back: 100 * 255 /
                // 128 = 199. Rounding on the screen can push it past 255, hence the limit.
                return static_cast<uint8_t>(std::min(part * 255 / alpha, 255));
            };
            effect.At(x, y) = {whole(left.r), whole(left.g), whole(left.b), static_cast<uint8_t>(alpha)};
        }
    return effect;
}
