// What can be heard. Sounds are named by their lines in content/sounds/sounds.txt; a name with several files
// stands for one sound that never comes twice alike. Without a device, and headless, the game asks and plays
// on just the same.
#pragma once
#include <string>
#include <string_view>

#include "engine/core/type.h"

union SDL_Event;

// One line of the list; scene files and settings set such fields by name: attackSound="sword".
class Sound {
  public:
    struct Entry;

    Sound() = default;
    // None, with the reason in the log, when the list has no such name.
    explicit Sound(std::string_view name);

    std::string_view Name() const;
    explicit operator bool() const { return entry != nullptr; }
    bool operator==(const Sound&) const = default;

  private:
    friend class Audio;
    friend struct Value<Sound>;
    Entry* entry = nullptr;
};

template <>
struct Value<Sound> final : PlainValue<Sound> {
    std::string Name() const override { return "name in content/sounds/sounds.txt"; }
    bool Read(Sound& value, std::string_view text) const override;
    std::string Write(const Sound& value) const override { return std::string(value.Name()); }
};

enum class AudioLine { Music, Ambience, Voice, Effects, Count };

class Audio {
  public:
    // Hears the name of each sound that the game asks for, also of those that stay unheard.
    static inline Signal<std::string_view> asked;

    static void Open();
    static void Close();
    // Devices come and go: headphones, a television.
    static void HandleEvent(const SDL_Event& event);

    // Everything on that line, from 0 to 1. At 0 it goes on unheard.
    static void SetVolume(AudioLine line, float volume);
    static float Volume(AudioLine line);

    // The music or the ambience: one sound at a time, from its start, in a loop where the list says so. None
    // ends it.
    static void PlayTrack(AudioLine line, Sound sound);
    static Sound Track(AudioLine line);

    // Nothing while somebody speaks.
    static void Speak(Sound sound);
    static bool IsSpeaking();
    static void StopSpeaking();

    // An effect, once. In a crowd the ear needs few of them: there are at most 3 of the same, 60 ms apart,
    // and 16 in all. The oldest shots and blows give way, never alarms, heroes and what answers the player's
    // finger.
    static void Play(Sound sound);
    // Until it is stopped, or its present round ends. None has the number 0.
    static int PlayLoop(Sound sound);
    static void StopLoop(int loop);
    static void EndLoopAfterRound(int loop);

    // How many effects are playing; of one sound, when it is given.
    static int Playing(Sound sound = {});
};
