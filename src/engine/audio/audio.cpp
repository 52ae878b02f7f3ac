#include "engine/audio/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "engine/audio/sound_stock.h"
#include "engine/core/app.h"
#include "engine/core/background_loading.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/core/worker.h"
#include "engine/scene/world.h"

// In the order in which they give way when too much is playing; those from `touch` on never do.
ENUM(SoundGroup, shot, blow, death, heavy, touch, gain, hero, alarm, music, air)

namespace {

using LoadedSound = std::shared_ptr<const BackgroundLoading::LoadedFile>;

struct File {
    std::string path;
    LoadedSound samples;    // once it is there
    bool isLost = false;    // it cannot be had
    bool isTold = false;    // and the log says so
    uint64_t lastUsed = 0;  // ms
};

}  // namespace

struct Sound::Entry {
    std::string name;
    SoundGroup group{};
    bool isLoop = false;
    std::vector<std::unique_ptr<File>> files;
    double lastTime = -1;
    const File* last = nullptr;
};

namespace {

using Entry = Sound::Entry;

constexpr int kAmbienceChannel = 0, kVoiceChannel = 1, kFirstEffect = 2, kChannels = 34;
constexpr int kMostEffects = 16, kMostAlike = 3;
constexpr int kCrowd = 7;                // where more than these sound together, each of the fight is quieter
constexpr double kLeastDistance = 0.06;  // seconds between two of the same
constexpr int kFade = 12;                // ms in which a sound gives way, so that it does not crack
constexpr int kTuneFade = 300;           // ms in which one tune goes, and then the next one comes
constexpr size_t kMostBytes = 10 << 20;  // of sounds that lie ready

struct Effect {
    Entry* entry = nullptr;
    uint64_t start = 0;  // ms
    int loop = 0;
    bool isLeaving = false;
};

std::map<std::string, Entry, std::less<>> sounds;
size_t readyBytes = 0;

bool isOpen = false;
bool isLost = false;  // the device; a new one is taken as soon as it is there
float volumes[static_cast<size_t>(AudioLine::Count)] = {1, 1, 1, 1};
Entry* tracks[2] = {};
Mix_Music* music = nullptr;
struct Tune {
    const Entry* entry = nullptr;
    LoadedSound loaded;  // which it is read from while it plays
} tune, nextTune;
// To open a tune and to find its beginning takes longer than to draw a frame: that is done beside the game.
Worker tuner;
std::future<Mix_Music*> beginning;
double tuneStart = 0;  // seconds, where it goes on
int underWay = 0;      // sounds that another thread may be reading, for which it needs the device
bool isTuneComing = false;
bool isTuneLeaving = false;
Uint32 tuneHasLeft = 0;  // the event that tells so
std::array<Effect, kChannels> effects;
struct Heard {
    LoadedSound samples;  // as long as it plays
    Mix_Chunk chunk{0, nullptr, 0, MIX_MAX_VOLUME};
    size_t next = 0;  // of the samples that are for both sides
    int length = 0;   // ms
};
std::array<Heard, kChannels> heard;
int lastLoop = 0;

Effect& EffectOn(int channel) { return effects[static_cast<size_t>(channel)]; }
Entry*& TrackOn(AudioLine line) { return tracks[static_cast<size_t>(line)]; }

// Asked for before its file was there.
struct Late {
    Entry* entry;
    uint64_t since;  // ms
    int loop;        // 0: once
    bool isVoice;
};
std::vector<Late> late;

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

size_t BytesOf(const File& file) { return file.samples ? file.samples->bytes.size() : 0; }

void Drop(File& file) {
    readyBytes -= BytesOf(file);
    file.samples = nullptr;
}

void Keep(File& file, const LoadedSound& loaded) {
    file.samples = loaded;
    file.lastUsed = SDL_GetTicks64();
    readyBytes += BytesOf(file);
}

// Gives both sides what is there once. The mixer's own thread may call it.
void CopyToBothSides(int channel, void* stream, int size, void*) {
    Heard& one = heard[static_cast<size_t>(channel)];
    const auto* samples = reinterpret_cast<const int16_t*>(one.samples->bytes.data());
    const size_t count = one.samples->bytes.size() / sizeof(int16_t);
    auto* both = static_cast<int16_t*>(stream);
    for (int i = 0; i < size / 4; ++i) {
        both[2 * i] = both[2 * i + 1] = samples[one.next];
        if (++one.next == count) one.next = 0;
    }
}

bool Start(int channel, const File& file, bool isLoop, int fade = 0) {
    Mix_HaltChannel(channel);
    Mix_UnregisterAllEffects(channel);
    Heard& one = heard[static_cast<size_t>(channel)];
    one.samples = file.samples;
    one.next = 0;
    const std::vector<unsigned char>& bytes = file.samples->bytes;
    const bool isStereo = file.samples->isStereo;
    one.length = static_cast<int>(bytes.size() * 1000 / (44100 * (isStereo ? 4 : 2)));
    one.chunk.abuf = const_cast<Uint8*>(bytes.data());  // the mixer only reads
    one.chunk.alen = static_cast<Uint32>(bytes.size());
    if (!isStereo) Mix_RegisterEffect(channel, CopyToBothSides, nullptr, nullptr);
    // What is there once is over in half of its time, so it is played twice.
    const int loops = isLoop ? -1 : isStereo ? 0 : 1;
    return (fade > 0 ? Mix_FadeInChannel(channel, &one.chunk, loops, fade)
                     : Mix_PlayChannel(channel, &one.chunk, loops)) >= 0;
}

// Those that nobody has heard for the longest time go.
void DropOldest() {
    while (readyBytes > kMostBytes) {
        File* oldest = nullptr;
        for (auto& [name, entry] : sounds)
            for (auto& file : entry.files)
                if (file->samples && (!oldest || file->lastUsed < oldest->lastUsed)) oldest = file.get();
        if (!oldest) return;
        Drop(*oldest);
    }
}

bool IsLate(const Entry& entry) {
    return std::any_of(late.begin(), late.end(), [&](const Late& one) { return one.entry == &entry; });
}

// Only what somebody wants to hear: one line for each file.
void LogMissingFile(File& file) {
    if (file.isLost && !std::exchange(file.isTold, true))
        Log::Error("content/" + file.path + " is missing or damaged: it stays silent");
}

void PlayLate(Entry& entry);
void StartTrack(AudioLine line);

void Ask(Entry& entry, File& file, BackgroundLoading::Priority priority) {
    if (file.samples || file.isLost) return;
    ++underWay;
    BackgroundLoading::Load(Content::folder + "/" + file.path, BackgroundLoading::Kind::Sound, priority,
                            [&entry, &file](const LoadedSound& loaded) {
                                --underWay;
                                file.isLost = !loaded;
                                if (file.isLost && IsLate(entry)) LogMissingFile(file);
                                if (!isOpen || !loaded || file.samples) return;
                                Keep(file, loaded);
                                DropOldest();
                                PlayLate(entry);
                            });
}

// Another version than the last time; none while all are on their way.
const File* Choose(Entry& entry) {
    const int count = static_cast<int>(entry.files.size());
    const int first = otherDice.Whole(0, count);
    File* chosen = nullptr;
    for (int i = 0; i < count; ++i) {
        File& file = *entry.files[static_cast<size_t>((first + i) % count)];
        if (file.samples && (!chosen || chosen == entry.last)) chosen = &file;
    }
    for (int i = 0; i < count; ++i)
        Ask(entry, *entry.files[static_cast<size_t>((first + i) % count)],
            chosen || i > 0 || entry.isLoop ? BackgroundLoading::Priority::Later
                                            : BackgroundLoading::Priority::Now);
    if (!chosen) return LogMissingFile(*entry.files[static_cast<size_t>(first)]), nullptr;
    chosen->lastUsed = SDL_GetTicks64();
    return entry.last = chosen;
}

int ToMixer(AudioLine line) { return static_cast<int>(std::lround(Audio::Volume(line) * MIX_MAX_VOLUME)); }

bool IsPlaying(int channel) { return EffectOn(channel).entry && Mix_Playing(channel); }

void GiveWay(int channel) {
    EffectOn(channel).isLeaving = true;
    Mix_FadeOutChannel(channel, kFade);
}

// Makes room for one more of these. False when it has to stay unheard.
bool MakeRoom(const Entry& entry) {
    int count = 0, alike = 0, oldestAlike = -1, least = -1;
    for (int i = kFirstEffect; i < kChannels; ++i) {
        if (!IsPlaying(i) || EffectOn(i).isLeaving) continue;
        ++count;
        if (EffectOn(i).loop) continue;
        if (EffectOn(i).entry == &entry) {
            ++alike;
            if (oldestAlike < 0 || EffectOn(i).start < EffectOn(oldestAlike).start) oldestAlike = i;
        }
        if (EffectOn(i).entry->group >= SoundGroup::touch) continue;
        // Shots and blows first, the oldest of them; then deaths, then what is heavy.
        auto rank = [&](int channel) {
            return std::pair(std::max(EffectOn(channel).entry->group, SoundGroup::blow),
                             EffectOn(channel).start);
        };
        if (least < 0 || rank(i) < rank(least)) least = i;
    }
    if (alike >= kMostAlike) return GiveWay(oldestAlike), true;
    if (count < kMostEffects) return true;
    if (least >= 0) return GiveWay(least), true;
    return entry.group >= SoundGroup::touch;
}

// Loop 0 is heard once.
int StartEffect(Entry& entry, int loop) {
    const File* file = Choose(entry);
    if (!file) return late.push_back({&entry, SDL_GetTicks64(), loop, false}), -1;
    if (!MakeRoom(entry)) return -1;
    for (int i = kFirstEffect; i < kChannels; ++i) {
        if (Mix_Playing(i)) continue;
        const int together =
            entry.group < SoundGroup::touch ? std::max(Audio::Playing() + 1, kCrowd) : kCrowd;
        Mix_Volume(i, ToMixer(AudioLine::Effects) * kCrowd / together);
        if (!Start(i, *file, loop != 0)) return -1;
        EffectOn(i) = {&entry, SDL_GetTicks64(), loop};
        if (loop && World::Instance().TimeScale() == 0) Mix_Pause(i);
        return i;
    }
    return -1;
}

// In ms. A blow that is heard long after it was seen is worse than a silent one; a horn may come late.
uint64_t LongestDelay(const Late& one) {
    if (one.loop) return ~0ull;
    return one.entry->group < SoundGroup::heavy ? 120 : one.entry->group <= SoundGroup::touch ? 300 : 1500;
}
bool IsTooLate(const Late& one) { return SDL_GetTicks64() - one.since > LongestDelay(one); }

void PlayLate(Entry& entry) {
    const std::vector<Late> asked = std::exchange(late, {});
    for (const Late& one : asked) {
        if (IsTooLate(one)) continue;
        if (one.entry != &entry)
            late.push_back(one);
        else if (!one.isVoice)
            StartEffect(entry, one.loop);
        else if (const File* file = Choose(entry))
            Start(kVoiceChannel, *file, false);
    }
    if (TrackOn(AudioLine::Ambience) == &entry && !Mix_Playing(kAmbienceChannel))
        StartTrack(AudioLine::Ambience);
}

int FindLoop(int loop) {
    for (int i = kFirstEffect; i < kChannels; ++i)
        if (loop && EffectOn(i).loop == loop && IsPlaying(i)) return i;
    return -1;
}

bool IsLate(int loop) {
    return std::any_of(late.begin(), late.end(), [loop](const Late& one) { return one.loop == loop; });
}

// Wings do not beat over a frozen picture: loops stop with the time, and return with it.
class LoopKeeper : public Referable {
  public:
    LoopKeeper() { World::Instance().On(Turn::Draw).Add({this, &LoopKeeper::Look}); }

  private:
    void Look() {
        const bool isStill = World::Instance().TimeScale() == 0;
        if (isStill == std::exchange(wasStill, isStill)) return;
        for (int i = kFirstEffect; isOpen && i < kChannels; ++i)
            if (IsPlaying(i) && EffectOn(i).loop) isStill ? Mix_Pause(i) : Mix_Resume(i);
    }
    bool wasStill = false;
};

// It begins when it has come, and the one before has gone. A tune is large: the pictures of the next screen
// come first, and of those that he hurries past none is read but the first.
void LoadTune() {
    Entry* entry = TrackOn(AudioLine::Music);
    if (!entry || std::exchange(isTuneComing, true)) return;
    BackgroundLoading::Load(Content::folder + "/" + entry->files[0]->path, BackgroundLoading::Kind::Bytes,
                            BackgroundLoading::Priority::Later, [entry](const LoadedSound& loaded) {
                                isTuneComing = false;
                                if (!isOpen) return;
                                if (entry != TrackOn(AudioLine::Music)) return LoadTune();
                                entry->files[0]->isLost = !loaded;
                                if (!loaded) return LogMissingFile(*entry->files[0]);
                                nextTune = {entry, loaded};
                                if (!isTuneLeaving) StartTrack(AudioLine::Music);
                            });
}

void FinishTuneStart() {
    if (!beginning.valid()) return;
    music = beginning.get();
    if (music) return;
    tune.entry->files[0]->isLost = true;
    LogMissingFile(*tune.entry->files[0]);
}

void StartTrack(AudioLine line) {
    Entry* entry = TrackOn(line);
    const bool isLoop = entry && entry->isLoop;
    if (line == AudioLine::Ambience) {
        Mix_HaltChannel(kAmbienceChannel);
        const File* file = entry ? Choose(*entry) : nullptr;
        if (file) Start(kAmbienceChannel, *file, isLoop, kTuneFade);
        return;
    }
    FinishTuneStart();
    if (entry && nextTune.entry != entry) LoadTune();
    // Nobody hears one that is muted go.
    if (Mix_PlayingMusic() && Audio::Volume(line) > 0) {
        isTuneLeaving = true;
        Mix_FadeOutMusic(kTuneFade);
        return;
    }
    isTuneLeaving = false;
    if (music) Mix_FreeMusic(music);
    music = nullptr;
    if (!entry || nextTune.entry != entry) return;
    tune = std::exchange(nextTune, {});
    beginning = tuner.Do([loaded = tune.loaded, isLoop, at = std::exchange(tuneStart, 0)] {
        const auto& bytes = loaded->bytes;
        Mix_Music* begun =
            Mix_LoadMUS_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1);
        // Tunes begin with the echo of their own end.
        if (begun && Mix_FadeInMusicPos(begun, isLoop ? -1 : 0, kTuneFade, at) < 0)
            Mix_FreeMusic(std::exchange(begun, nullptr));
        return begun;
    });
}

void Preload(Entry& entry) {
    if (!isOpen || entry.isLoop) return;
    for (auto& file : entry.files) Ask(entry, *file, BackgroundLoading::Priority::Later);
}

// A device that is only silent would wake the processor many times a second.
void MuteInBackground(bool isAway) {
    static bool wasOpen = false;
    if (isAway) {
        wasOpen = isOpen;
        Audio::Close();
    } else if (std::exchange(wasOpen, false)) {
        Audio::Open();
    }
}

}  // namespace

void SoundStock::Preload(const TypeInfo& type, const void* object) {
    if (!isOpen) return;
    // Fields of a type that holds sounds: one, a list, or a list with a chance.
    static std::unordered_map<const TypeInfo*, std::vector<const FieldInfo*>> known;
    auto [entry, isNew] = known.try_emplace(&type);
    for (const FieldInfo& field : type.fields)
        if (isNew && field.value->Name().find("ound") != std::string::npos) entry->second.push_back(&field);
    for (const FieldInfo* field : entry->second) {
        std::string names = field->value->Print(field->At(object));
        for (char& letter : names)
            if (!std::isalnum(static_cast<unsigned char>(letter)) && letter != '_') letter = ' ';
        for (std::string_view name : Words(names))
            if (Entry* sound = FindEntry(name)) ::Preload(*sound);
    }
}

void SoundStock::Preload(const SceneObject& tree) {
    tree.ForEach<Component>([](Component& one) { Preload(one.GetType().info(), &one); }, true);
}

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
    Mix_ChannelFinished([](int channel) { heard[static_cast<size_t>(channel)].samples = nullptr; });
    if (!tuneHasLeft) tuneHasLeft = SDL_RegisterEvents(1);
    Mix_HookMusicFinished([] {
        SDL_Event event{};
        event.type = tuneHasLeft;
        SDL_PushEvent(&event);
    });
    for (size_t i = 0; i < static_cast<size_t>(AudioLine::Count); ++i)
        SetVolume(static_cast<AudioLine>(i), volumes[i]);
    Mix_Init(MIX_INIT_OGG);  // here, before another thread reads
    for (AudioLine line : {AudioLine::Music, AudioLine::Ambience})
        if (TrackOn(line)) StartTrack(line);
    for (const Late& one : std::exchange(late, {})) StartEffect(*one.entry, one.loop);
    // A button answers at once.
    for (auto& [name, entry] : sounds)
        if (entry.group == SoundGroup::touch) Preload(entry);
    static bool isKnown = false;
    if (!std::exchange(isKnown, true)) App::backgroundChanged += {nullptr, "Audio", MuteInBackground};
}

void Audio::Close() {
    if (!isOpen) return;
#ifndef __EMSCRIPTEN__  // a page reads sounds without the device
    while (underWay > 0 && BackgroundLoading::CountLoading() > 0) {
        SDL_Delay(1);
        BackgroundLoading::DeliverLoaded();
    }
#endif
    underWay = 0;
    FinishTuneStart();
    // What goes on by itself goes on with the next device.
    std::erase_if(late, [](const Late& one) { return !one.loop; });
    for (int i = kFirstEffect; i < kChannels; ++i)
        if (const Effect& effect = EffectOn(i); effect.loop && IsPlaying(i) && !effect.isLeaving)
            late.push_back({effect.entry, 0, effect.loop, false});
    tuneStart =
        music && Mix_PlayingMusic() && !isTuneLeaving ? std::max(0.0, Mix_GetMusicPosition(music)) : 0;
    isOpen = false;
    Mix_HaltChannel(-1);
    if (music) Mix_FreeMusic(music);
    music = nullptr;
    tune = nextTune = {};
    isTuneComing = isTuneLeaving = false;
    for (auto& [name, entry] : sounds) {
        entry.last = nullptr;
        for (auto& file : entry.files) Drop(*file), file->isLost = false;
    }
    effects = {};
    Mix_CloseAudio();
    Mix_Quit();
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
    Entry* before = std::exchange(TrackOn(line), sound.entry);
    if (!isOpen) return;
    if (line == AudioLine::Music) tuneStart = 0;
    StartTrack(line);
    if (line == AudioLine::Ambience && before && before != sound.entry)  // it is long
        for (auto& file : before->files) Drop(*file);
}
Sound Audio::Track(AudioLine line) {
    Sound sound;
    sound.entry = TrackOn(line);
    return sound;
}

void Audio::Speak(Sound sound) {
    if (!sound) return;
    asked(sound.Name());
    if (!isOpen || IsSpeaking()) return;
    if (const File* file = Choose(*sound.entry))
        Start(kVoiceChannel, *file, false);
    else
        late.push_back({sound.entry, SDL_GetTicks64(), 0, true});
}
// Also he whose words are still on their way: nobody may cut in on him then.
bool Audio::IsSpeaking() {
    return isOpen && (Mix_Playing(kVoiceChannel) || std::ranges::any_of(late, [](const Late& one) {
                          return one.isVoice && !IsTooLate(one);
                      }));
}
void Audio::StopSpeaking() {
    std::erase_if(late, [](const Late& one) { return one.isVoice; });
    if (isOpen) Mix_HaltChannel(kVoiceChannel);
}

void Audio::Play(Sound sound) {
    if (!sound) return;
    asked(sound.Name());
    if (!isOpen || Volume(AudioLine::Effects) == 0) return;
    Entry& entry = *sound.entry;
    const double now = World::Instance().RealTime();
    if (now >= entry.lastTime && now - entry.lastTime < kLeastDistance) return;
    if (StartEffect(entry, 0) >= 0) entry.lastTime = now;
}

int Audio::PlayLoop(Sound sound) {
    if (!sound) return 0;
    asked(sound.Name());
    if (!isOpen) return 0;
    World::Instance().Service<LoopKeeper>();
    const int loop = ++lastLoop;
    return StartEffect(*sound.entry, loop) >= 0 || IsLate(loop) ? loop : 0;
}
void Audio::StopLoop(int loop) {
    std::erase_if(late, [loop](const Late& one) { return loop && one.loop == loop; });
    const int channel = FindLoop(loop);
    if (channel >= 0) GiveWay(channel);
}
void Audio::EndLoopAfterRound(int loop) {
    const int channel = FindLoop(loop);
    if (channel < 0) return StopLoop(loop);
    const auto round = static_cast<uint64_t>(heard[static_cast<size_t>(channel)].length);
    const uint64_t played = SDL_GetTicks64() - EffectOn(channel).start;
    if (round > 0) Mix_ExpireChannel(channel, static_cast<int>(round - played % round));
}

int Audio::Playing(Sound sound) {
    int count = 0;
    for (int i = kFirstEffect; isOpen && i < kChannels; ++i)
        if (IsPlaying(i) && !EffectOn(i).isLeaving) count += !sound || EffectOn(i).entry == sound.entry;
    return count;
}
