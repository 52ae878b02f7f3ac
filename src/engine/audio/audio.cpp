#include "engine/audio/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"

// In the order in which they give way when too much is playing; those from `touch` on never do.
ENUM(SoundGroup, shot, blow, death, heavy, touch, gain, hero, alarm, music, air)

namespace {

struct File {
    std::string path;
    std::atomic<Mix_Chunk*> chunk = nullptr;  // once it is read
    bool isRead = false;
    bool isTold = false;  // that it cannot be played
};

}  // namespace

struct Sound::Entry {
    std::string name;
    SoundGroup group{};
    bool isLoop = false;
    std::vector<std::unique_ptr<File>> files;
    double lastTime = -1;
    Mix_Chunk* last = nullptr;
};

namespace {

using Entry = Sound::Entry;

constexpr int kAmbienceChannel = 0, kVoiceChannel = 1, kFirstEffect = 2, kChannels = 34;
constexpr int kMostEffects = 16, kMostAlike = 3;
constexpr int kCrowd = 7;                // where more than these sound together, each of the fight is quieter
constexpr double kLeastDistance = 0.06;  // seconds between two of the same
constexpr int kFade = 12;                // ms in which a sound gives way, so that it does not crack
constexpr int kTuneFade = 300;           // ms in which one tune goes, and then the next one comes

struct Effect {
    const Entry* entry = nullptr;
    uint64_t start = 0;  // ms
    int loop = 0;
    bool isLeaving = false;
};

std::map<std::string, Entry, std::less<>> sounds;
std::mutex reading;  // of files
std::thread reader;
std::atomic<bool> isClosing = false;  // the reader stops early

bool isOpen = false;
bool isLost = false;  // the device; a new one is taken as soon as it is there
float volumes[static_cast<size_t>(AudioLine::Count)] = {1, 1, 1, 1};
Entry* tracks[2] = {};
Mix_Music* music = nullptr;
bool isTuneLeaving = false;
Uint32 tuneHasLeft = 0;  // the event that tells so
std::array<Effect, kChannels> effects;
int lastLoop = 0;

Entry* FindEntry(std::string_view name) {
    if (sounds.empty()) {
        std::string text = Content::Read("sounds/sounds.txt").value_or("");
        for (std::string_view line : Split(text, '\n')) {
            std::vector<std::string_view> words = Words(line);
            int group = 0;
            if (words.size() < 4 || words[0][0] == '#' || !NamesOf(SoundGroup{}).Find(words[1], group))
                continue;
            Entry& entry = sounds[std::string(words[0])];
            entry.name = words[0];
            entry.group = static_cast<SoundGroup>(group);
            entry.isLoop = words[2] == "loop";
            for (size_t i = 3; i < words.size(); ++i) {
                entry.files.push_back(std::make_unique<File>());
                entry.files.back()->path = "sounds/" + std::string(words[i]) + ".ogg";
            }
        }
    }
    auto it = sounds.find(name);
    return it == sounds.end() ? nullptr : &it->second;
}

Mix_Chunk* ReadFile(File& file) {
    if (Mix_Chunk* chunk = file.chunk) return chunk;
    std::lock_guard lock(reading);
    if (!std::exchange(file.isRead, true))
        file.chunk = Mix_LoadWAV_RW(SDL_RWFromFile((Content::folder + "/" + file.path).c_str(), "rb"), 1);
    return file.chunk;
}
void Free(Entry& entry) {
    entry.last = nullptr;
    for (auto& file : entry.files) {
        if (Mix_Chunk* chunk = file->chunk.exchange(nullptr)) Mix_FreeChunk(chunk);
        file->isRead = false;
    }
}

void TellLost(const std::string& path) {
    Log::Error("content/" + path + " is missing or damaged: it stays silent");
}

// Another version than the last time.
Mix_Chunk* Choose(Entry& entry) {
    const int count = static_cast<int>(entry.files.size());
    int index = looks.Whole(0, count);
    if (entry.last && entry.files[static_cast<size_t>(index)]->chunk == entry.last)
        index = (index + 1) % count;
    File& file = *entry.files[static_cast<size_t>(index)];
    entry.last = ReadFile(file);
    if (!entry.last && !std::exchange(file.isTold, true)) TellLost(file.path);
    return entry.last;
}

int ToMixer(AudioLine line) { return static_cast<int>(std::lround(Audio::Volume(line) * MIX_MAX_VOLUME)); }

bool IsPlaying(int channel) { return effects[static_cast<size_t>(channel)].entry && Mix_Playing(channel); }

void GiveWay(int channel) {
    effects[static_cast<size_t>(channel)].isLeaving = true;
    Mix_FadeOutChannel(channel, kFade);
}

// Makes room for one more of these. False when it has to stay unheard.
bool MakeRoom(const Entry& entry) {
    int count = 0, alike = 0, oldestAlike = -1, least = -1;
    auto at = [](int channel) -> Effect& { return effects[static_cast<size_t>(channel)]; };
    for (int i = kFirstEffect; i < kChannels; ++i) {
        if (!IsPlaying(i) || at(i).isLeaving) continue;
        ++count;
        if (at(i).loop) continue;
        if (at(i).entry == &entry) {
            ++alike;
            if (oldestAlike < 0 || at(i).start < at(oldestAlike).start) oldestAlike = i;
        }
        if (at(i).entry->group >= SoundGroup::touch) continue;
        // Shots and blows first, the oldest of them; then deaths, then what is heavy.
        auto rank = [&](int channel) {
            return std::pair(std::max(at(channel).entry->group, SoundGroup::blow), at(channel).start);
        };
        if (least < 0 || rank(i) < rank(least)) least = i;
    }
    if (alike >= kMostAlike) return GiveWay(oldestAlike), true;
    if (count < kMostEffects) return true;
    if (least >= 0) return GiveWay(least), true;
    return entry.group >= SoundGroup::touch;
}

int StartEffect(Entry& entry, int loops) {
    Mix_Chunk* chunk = Choose(entry);
    if (!chunk || !MakeRoom(entry)) return -1;
    for (int i = kFirstEffect; i < kChannels; ++i) {
        if (Mix_Playing(i)) continue;
        const int together =
            entry.group < SoundGroup::touch ? std::max(Audio::Playing() + 1, kCrowd) : kCrowd;
        Mix_Volume(i, ToMixer(AudioLine::Effects) * kCrowd / together);
        if (Mix_PlayChannel(i, chunk, loops) < 0) return -1;
        effects[static_cast<size_t>(i)] = {&entry, SDL_GetTicks64()};
        return i;
    }
    return -1;
}

int FindLoop(int loop) {
    for (int i = kFirstEffect; i < kChannels; ++i)
        if (loop && effects[static_cast<size_t>(i)].loop == loop && IsPlaying(i)) return i;
    return -1;
}

// Wings do not beat over a frozen picture: loops stop with the time, and return with it.
class LoopKeeper : public Target {
  public:
    LoopKeeper() { Scene().On(Turn::Draw).Add({this, &LoopKeeper::Look}); }

  private:
    void Look() {
        const bool isStill = Scene().TimeScale() == 0;
        if (isStill == std::exchange(wasStill, isStill)) return;
        for (int i = kFirstEffect; isOpen && i < kChannels; ++i)
            if (IsPlaying(i) && effects[static_cast<size_t>(i)].loop) isStill ? Mix_Pause(i) : Mix_Resume(i);
    }
    bool wasStill = false;
};

void StartTrack(AudioLine line) {
    Entry* entry = tracks[static_cast<size_t>(line)];
    const int loops = entry && entry->isLoop ? -1 : 0;
    if (line == AudioLine::Ambience) {
        Mix_HaltChannel(kAmbienceChannel);
        Mix_Chunk* chunk = entry ? Choose(*entry) : nullptr;
        if (chunk) Mix_FadeInChannel(kAmbienceChannel, chunk, loops, kTuneFade);
        return;
    }
    // Nobody hears one that is muted go.
    if (Mix_PlayingMusic() && Audio::Volume(line) > 0) {
        isTuneLeaving = true;
        Mix_FadeOutMusic(kTuneFade);
        return;
    }
    isTuneLeaving = false;
    if (music) Mix_FreeMusic(music);
    music = nullptr;
    if (!entry) return;
    const std::string& path = entry->files[0]->path;
    music = Mix_LoadMUS_RW(SDL_RWFromFile((Content::folder + "/" + path).c_str(), "rb"), 1);
    // Tunes begin with the echo of their own end.
    if (!music || Mix_FadeInMusic(music, loops, kTuneFade) < 0) TellLost(path);
}

}  // namespace

Sound::Sound(std::string_view name) : entry(FindEntry(name)) {
    if (!entry) Log::Error("content/sounds/sounds.txt has no \"" + std::string(name) + "\"");
}
std::string_view Sound::Name() const { return entry ? std::string_view(entry->name) : ""; }

bool Value<Sound>::Read(Sound& value, std::string_view text) const {
    Sound::Entry* entry = FindEntry(Trim(text));
    if (!entry && !Trim(text).empty()) return false;
    value.entry = entry;
    return true;
}

void Audio::Open() {
    if (App::isHeadless || isOpen) return;
    FindEntry("");
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) < 0 ||
        Mix_OpenAudioDevice(44100, AUDIO_S16SYS, 2, 1024, nullptr, 0) < 0)
        return Log::Warning(std::string("no sound: ") + SDL_GetError());
    isOpen = true;
    isLost = false;
    Mix_AllocateChannels(kChannels);
    if (!tuneHasLeft) tuneHasLeft = SDL_RegisterEvents(1);
    Mix_HookMusicFinished([] {
        SDL_Event event{};
        event.type = tuneHasLeft;
        SDL_PushEvent(&event);
    });
    for (size_t i = 0; i < static_cast<size_t>(AudioLine::Count); ++i)
        SetVolume(static_cast<AudioLine>(i), volumes[i]);
    for (AudioLine line : {AudioLine::Music, AudioLine::Ambience})
        if (tracks[static_cast<size_t>(line)]) StartTrack(line);

    // One is read here, which sets the decoder up; the others meanwhile, so that no battle waits for them.
    std::vector<File*> files;
    for (auto& [name, entry] : sounds)
        for (auto& file : entry.files)
            if (!entry.isLoop) files.push_back(file.get());
    if (files.empty()) return;
    ReadFile(*files[0]);
    isClosing = false;
    reader = std::thread([files] {
        for (File* file : files)
            if (!isClosing) ReadFile(*file);
        SDL_TLSCleanup();  // what SDL keeps of this thread's errors
    });
}

void Audio::Close() {
    if (!isOpen) return;
    isClosing = true;
    if (reader.joinable()) reader.join();
    isOpen = false;
    Mix_HaltChannel(-1);
    if (music) Mix_FreeMusic(music);
    music = nullptr;
    isTuneLeaving = false;
    for (auto& [name, entry] : sounds) Free(entry);
    effects = {};
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Audio::HandleEvent(const SDL_Event& event) {
    if (event.type == tuneHasLeft && isTuneLeaving && !Mix_PlayingMusic())
        return StartTrack(AudioLine::Music);
    if (event.type != SDL_AUDIODEVICEREMOVED && event.type != SDL_AUDIODEVICEADDED) return;
    if (event.adevice.iscapture) return;
    // Only a device in use is told by its number.
    if (event.type == SDL_AUDIODEVICEREMOVED && event.adevice.which && isOpen && !isLost) {
        isLost = true;
        Log::Warning("the sound device is gone: the game goes on silent until there is another");
    } else if (event.type == SDL_AUDIODEVICEADDED && isLost) {
        Close();
        Open();
    }
}

void Audio::SetVolume(AudioLine line, float volume) {
    volumes[static_cast<size_t>(line)] = Clamp01(volume);
    if (!isOpen) return;
    const int value = ToMixer(line);
    if (line == AudioLine::Music) Mix_VolumeMusic(value);
    if (line == AudioLine::Ambience) Mix_Volume(kAmbienceChannel, value);
    if (line == AudioLine::Voice) Mix_Volume(kVoiceChannel, value);
    if (line == AudioLine::Effects)
        for (int i = kFirstEffect; i < kChannels; ++i) Mix_Volume(i, value);
}
float Audio::Volume(AudioLine line) { return volumes[static_cast<size_t>(line)]; }

void Audio::PlayTrack(AudioLine line, Sound sound) {
    if (sound) asked(sound.Name());
    Entry* before = std::exchange(tracks[static_cast<size_t>(line)], sound.entry);
    if (!isOpen) return;
    StartTrack(line);
    if (line == AudioLine::Ambience && before && before != sound.entry) Free(*before);  // it is long
}
Sound Audio::Track(AudioLine line) {
    Sound sound;
    sound.entry = tracks[static_cast<size_t>(line)];
    return sound;
}

void Audio::Speak(Sound sound) {
    if (!sound) return;
    asked(sound.Name());
    if (!isOpen || IsSpeaking()) return;
    if (Mix_Chunk* chunk = Choose(*sound.entry)) Mix_PlayChannel(kVoiceChannel, chunk, 0);
}
bool Audio::IsSpeaking() { return isOpen && Mix_Playing(kVoiceChannel); }
void Audio::StopSpeaking() {
    if (isOpen) Mix_HaltChannel(kVoiceChannel);
}

void Audio::Play(Sound sound) {
    if (!sound) return;
    asked(sound.Name());
    if (!isOpen || Volume(AudioLine::Effects) == 0) return;
    Entry& entry = *sound.entry;
    const double now = Scene().RealTime();
    if (now >= entry.lastTime && now - entry.lastTime < kLeastDistance) return;
    if (StartEffect(entry, 0) >= 0) entry.lastTime = now;
}

int Audio::PlayLoop(Sound sound) {
    if (!sound) return 0;
    asked(sound.Name());
    const int channel = isOpen ? StartEffect(*sound.entry, -1) : -1;
    if (channel < 0) return 0;
    Scene().Service<LoopKeeper>();
    return effects[static_cast<size_t>(channel)].loop = ++lastLoop;
}
void Audio::StopLoop(int loop) {
    const int channel = FindLoop(loop);
    if (channel >= 0) GiveWay(channel);
}
void Audio::EndLoopAfterRound(int loop) {
    const int channel = FindLoop(loop);
    if (channel < 0) return;
    const uint64_t round = Mix_GetChunk(channel)->alen * 1000ull / (44100 * 4);
    const uint64_t played = SDL_GetTicks64() - effects[static_cast<size_t>(channel)].start;
    if (round > 0) Mix_ExpireChannel(channel, static_cast<int>(round - played % round));
}

int Audio::Playing(Sound sound) {
    int count = 0;
    for (int i = kFirstEffect; isOpen && i < kChannels; ++i)
        if (IsPlaying(i) && !effects[static_cast<size_t>(i)].isLeaving)
            count += !sound || effects[static_cast<size_t>(i)].entry == sound.entry;
    return count;
}
