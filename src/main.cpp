// Opens the game and lets its frames run by the display's clock; or plays a script, with or without a window.
#include <SDL.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "battle/flow/robot_player.h"
#include "data/text/localize_utils.h"
#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"
#include "engine/core/app.h"
#include "engine/core/background_loading.h"
#include "engine/core/frames.h"
#include "engine/core/random.h"
#include "engine/core/strings.h"
#include "engine/core/worker.h"
#include "engine/draw/capture.h"
#include "engine/draw/draw.h"
#include "engine/draw/frame_start.h"
#include "engine/draw/pages.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "platform/local/cloud_world.h"
#include "platform/shared/world_keeper.h"

namespace {

constexpr const char* kHelp =
    R"(game [options]
  --headless        no window and no sound; frames run as fast as they can (needs --script)
  --script FILE     plays the file; answers 0, or 1 with the line that failed and the reason
  --player KIND     fights every battle that opens: weak, sensible, strong or random, and his habits after it,
                    as in sensible,towers=AG,buysBestValue=1 (src/battle/flow/robot_player.h lists them)
  --map N           the touch on the title begins that map as the player expected there; nothing is saved
  --data DIR        where the player's record is kept; a script without it plays a new game and keeps nothing
  --cloud FILE      the local cloud's file (cloud.db beside the record); games that share it share a world
  --cloud ADDRESS   the world of friends who play at that address on their phones: https://HOST, or that of its
                    database: postgresql://LOGIN@HOST/NAME
  --keep ADDRESS    no game: ends the seasons of a world in a database and answers its players, until it is stopped
  --set NAME=VALUE  as the step "set" of a play, before the game starts; may be given several times
  --seed N          the random seed
  --size WxH        size of the window, or of the pictures taken without one (1280x720)
)";

struct Options {
    bool isHeadless = false;
    std::string script;
    std::string player;
    std::string data;
    std::string cloud;
    std::string keep;
    std::vector<std::string> switches;  // NAME=VALUE
    int map = -1;
    std::optional<int64_t> seed;
    Vec2 size{1280, 720};
    bool isHelp = false;
};

// Answers what is wrong with them, or nothing.
std::string Read(Options& options, const std::vector<std::string>& words) {
    for (size_t i = 0; i < words.size(); ++i) {
        const std::string& name = words[i];
        if (name == "--headless") {
            options.isHeadless = true;
            continue;
        }
        if (name == "--help") return options.isHelp = true, "";
        static constexpr std::string_view kWithValue[] = {
            "--script", "--player", "--map", "--data", "--seed", "--size", "--set", "--cloud", "--keep"};
        if (std::find(std::begin(kWithValue), std::end(kWithValue), name) == std::end(kWithValue))
            return "there is no option " + name;
        if (i + 1 == words.size()) return name + " needs a value";
        const std::string& value = words[++i];
        if (name == "--script") options.script = value;
        if (name == "--data") options.data = value;
        if (name == "--cloud") options.cloud = value;
        if (name == "--keep") options.keep = value;
        if (name == "--keep" || name == "--cloud") {
            const std::string fault = name == "--keep" ? Postgres::Fault(value) : SharedWorld::Fault(value);
            if (!fault.empty()) return fault;
        }
        if (name == "--set") options.switches.push_back(value);
        if (name == "--player") {
            options.player = value;
            RobotPlayer::Habits habits;
            if (const std::string fault = RobotPlayer::Read(habits, value); !fault.empty())
                return "--player: " + fault;
        }
        if (name == "--seed") {
            int64_t seed = 0;
            if (!ParseNumber(value, seed)) return "--seed needs a whole number, not " + value;
            options.seed = seed;
        }
        if (name == "--map" && (!ParseNumber(value, options.map) || options.map < 0))
            return "--map needs the number of a map, not " + value;
        if (name == "--size") {
            std::vector<std::string_view> parts = Split(value, 'x');
            int w = 0, h = 0;
            if (parts.size() != 2 || !ParseNumber(parts[0], w) || !ParseNumber(parts[1], h) || w < 100 ||
                h < 100 || w > 8192 || h > 8192)
                return "--size needs a width and a height from 100 to 8192, as in 1280x720, not " + value;
            options.size = {static_cast<float>(w), static_cast<float>(h)};
        }
    }
    if (options.isHeadless && options.script.empty()) return "--headless needs a --script to play";
    return "";
}

// A play may begin with the options that it needs; those of the command line come before them, but for the
// folder of its data: a play that names one is about a second device.
std::string ReadWithScript(Options& options, const std::vector<std::string>& words) {
    std::string fault = Read(options, words);
    if (!fault.empty() || options.script.empty()) return fault;
    std::ifstream file(options.script);
    std::string line;
    do {
        if (!std::getline(file, line)) return "";
    } while (line.empty() || line.starts_with('#'));
    if (!line.starts_with("options ")) return "";
    std::vector<std::string_view> parts = Words(std::string_view(line).substr(8));
    const std::string script = options.script;
    options = {};
    fault = Read(options, {parts.begin(), parts.end()});
    if (!fault.empty()) return script + ": " + fault;
    const std::string ownData = options.data;
    Play::writtenFor = options.size;
    fault = Read(options, words);
    if (!ownData.empty()) options.data = ownData;
    return fault;
}

// Where the system keeps what belongs to the player. SDL names no folder that it cannot make, as on a full
// disk: it is named all the same, so that the player can be told, and be helped while he plays.
std::string PlayersFolder() {
    constexpr const char* kName = "tower-defence";
    if (char* folder = SDL_GetPrefPath("", kName)) {
        std::string name = folder;
        SDL_free(folder);
        return name;
    }
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    return (data ? std::string(data) : std::string(home ? home : "") + "/.local/share") + "/" + kName;
}

// It outlives main where the frames are called by a page.
std::optional<World> world;
SDL_threadID mainThread;

// The system may stop the program as soon as its call returns, so this cannot wait for the next frame.
int SDLCALL OnSystemEvent(void*, SDL_Event* event) {
    if (SDL_ThreadID() != mainThread) return 0;
    if (event->type == SDL_APP_WILLENTERBACKGROUND) App::SetInBackground(true);
    if (event->type == SDL_APP_TERMINATING) App::SaveNow();
    return 0;
}

// A window that nobody can see is as good as the background of a phone. What an event tells may be over by
// now: while the window opens, it is hidden once and shown again.
void ApplyWindowChanges(const SDL_WindowEvent& change) {
    static constexpr Uint8 kChanges[] = {SDL_WINDOWEVENT_HIDDEN, SDL_WINDOWEVENT_MINIMIZED,
                                         SDL_WINDOWEVENT_SHOWN, SDL_WINDOWEVENT_RESTORED};
    if (std::ranges::find(kChanges, change.event) == std::end(kChanges)) return;
    const Uint32 state = SDL_GetWindowFlags(SDL_GetWindowFromID(change.windowID));
    App::SetInBackground(state & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED));
}

// Answers whether there were any.
bool HandleEvents(bool takesTouches) {
    SDL_Event event;
    bool hasHappened = false;
    while (SDL_PollEvent(&event)) {
        hasHappened = true;
        if (event.type == SDL_QUIT) App::Quit();
        if (event.type == SDL_WINDOWEVENT) ApplyWindowChanges(event.window);
        if (event.type == SDL_APP_LOWMEMORY) App::lowMemory();
        if (event.type == SDL_APP_DIDENTERFOREGROUND) App::SetInBackground(false);
        Audio::HandleEvent(event);
        if (takesTouches) Touches::HandleEvent(event);
    }
    return hasHappened;
}

// One frame of a game that somebody plays, as long as the time since the one before.
Frames::Next RunFrame() {
    constexpr int kStillFrames = 30, kTick = 15;  // a clock's new picture each second is no motion yet
    static int still = 0;
    static uint64_t last = 0;
    if (HandleEvents(true)) still = 0;
    if (App::IsInBackground() && !App::runsInBackground) return last = 0, Frames::Next::Return;
    const uint64_t now = SDL_GetPerformanceCounter();
    const double passed =
        last ? static_cast<double>(now - last) / static_cast<double>(SDL_GetPerformanceFrequency()) : 0;
    last = now;
    world->RunFrame(ScreenCapture::frameRate > 0 ? 1.0 / ScreenCapture::frameRate : passed);
    const bool isStill = Screen::IsStill();
    still = isStill ? std::min(still + 1, kStillFrames + kTick) : std::max(still - kTick, 0);
    return isStill && still > kStillFrames ? Frames::Next::Change : Frames::Next::Display;
}

// Every frame of a play lasts as long, so that it comes out the same on every machine.
void RunPlayFrame(int steps) {
    uint64_t start = SDL_GetTicks64();
    if (!App::isHeadless) HandleEvents(false);
    if (ScreenCapture::frameRate > 0)
        world->RunFrame(1.0 / ScreenCapture::frameRate);
    else
        world->RunFrame(World::kStep, steps);
    uint64_t passed = SDL_GetTicks64() - start;
    if (!App::isHeadless && passed < 16) SDL_Delay(static_cast<Uint32>(16 - passed));
}

// Answers 0, or what the program ends with.
int Begin(const Options& options) {
    const bool isPlayed = options.script.empty();
    world.emplace();
    Label::translate = LocalizeUtils::Translate;
    if (!isPlayed) {
        DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart);
        DeviceClock::run = "rehearsal";  // one play goes on where another has ended
    }
    // Without a window only the pictures that a play asks for are drawn.
    if (!App::isHeadless) {
        world->On(Turn::Input).Add({nullptr, "frame", [] { FrameStart::at = SDL_GetPerformanceCounter(); }});
        world->On(Turn::Draw).Add({nullptr, "Screen", [] { Screen::Draw(); }});
    }
    world->On(Turn::Draw).Add({nullptr, "Preferences", [] { Preferences::Instance().Write(); }});
    const bool isOwnCloud = options.cloud.empty() && !App::dataFolder.empty();
    CloudWorld::Instance().Open(isOwnCloud ? CloudWorld::OwnFile() : options.cloud,
                                isPlayed && Worker::isBeside);
    for (const std::string& text : options.switches) {
        const std::string fault = Play::Set(ReplaceAll(text, "=", " "));
        if (!fault.empty()) return std::fprintf(stderr, "--set %s: %s\n", text.c_str(), fault.c_str()), 2;
    }
    // With a window the title says it.
    Preferences::Instance();
    if (App::isHeadless && !DiskState::IsRead()) {
        using enum DiskState::Found;
        std::fprintf(stderr, "%s %s\n", DiskState::file.c_str(),
                     DiskState::found == InUse   ? "belongs to a game that is running"
                     : DiskState::found == Later ? "needs a later version of the game"
                                                 : "cannot be opened");
        return 1;
    }
    return LoadScene("Boot", world->Root()) ? 0 : 1;
}

void End() {
    world.reset();
    SDL_DelEventWatch(OnSystemEvent, nullptr);
    Preferences::Close();
    BackgroundLoading::Close();
    Audio::Close();
    Screen::Close();
}

// Stopped in the middle of a job it leaves that to the next keeper.
int RunWorldKeeper(const std::string& address) {
    static std::atomic<Postgres::Clock::time_point> end = Postgres::Clock::time_point::max();
    for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { end = Postgres::Clock::now(); });
    WorldKeeper::RunUntil(address, end);
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    Options options;
    std::string fault = ReadWithScript(options, {argv + 1, argv + argc});
    if (!fault.empty() || options.isHelp) {
        if (!fault.empty()) std::fprintf(stderr, "%s\n\n", fault.c_str());
        std::fputs(kHelp, fault.empty() ? stdout : stderr);
        return fault.empty() ? 0 : 2;
    }
    if (!options.keep.empty()) return RunWorldKeeper(options.keep);

    App::seed = static_cast<uint64_t>(options.seed.value_or(options.script.empty() ? std::time(nullptr) : 1));
    otherDice.Seed(App::seed);
    battleDice.Seed(~App::seed);  // until the first battle takes its own
    App::isHeadless = options.isHeadless;
    App::player = options.player;
    App::map = options.map;
    if (options.map >= 0) {
        // The player who is made up for it must replace neither the real one nor his backup.
        App::dataFolder.clear();
        options.cloud.clear();
        options.switches.insert(options.switches.begin(), "tutorial=off");
    } else if (!options.data.empty()) {
        std::error_code error;
        std::filesystem::create_directories(options.data, error);
        if (error) return std::fprintf(stderr, "%s: %s\n", options.data.c_str(), error.message().c_str()), 1;
        App::dataFolder = options.data;
    } else if (options.script.empty()) {
        App::dataFolder = PlayersFolder();
    }

    Screen::SetSize(options.size);
    const Sprite& icon = *Sprite::Find("UI/app_icon");
    if (!options.isHeadless) Pages::PreloadForFirstFrame("title");
    if (!options.isHeadless && !Screen::Open(options.size, false)) {
        std::fprintf(stderr,
                     "Without a display the game can only play scripts: game --headless --script FILE\n");
        return 1;
    }
    Screen::SetName("Bad Guests", icon);
    Audio::Open();
    mainThread = SDL_ThreadID();
    SDL_AddEventWatch(OnSystemEvent, nullptr);
    // It listens from here on: what the game reports at its start fails a play, too.
    std::optional<Play> play;
    if (!options.script.empty()) play.emplace(RunPlayFrame);
    int result = Begin(options);
    if (result == 0 && !play) {
        Frames::Run(RunFrame, [] { App::SaveNow(), End(); });
        return 0;
    }
    if (result == 0) {
        const std::string failure = play->RunFile(options.script);
        if (!failure.empty()) std::fprintf(stderr, "%s\n", failure.c_str());
        App::SaveNow();
        result = failure.empty() ? 0 : 1;
    }
    play.reset();
    End();
    return result;
}
