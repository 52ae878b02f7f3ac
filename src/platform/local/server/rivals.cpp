/*
 * Makes up the results of rivals from dice, storing nothing itself: the seed is the rival's id for
 * his name and country, and mode, season and number for the rest. WhoPlayed finds whose plays fall
 * into the asked hours and fills in name, ladder result and team for those. A repeated call throws
 * the same dice, so the order and number of throws are part of every result.
 */
#include "platform/local/server/rivals.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/core/content.h"
#include "engine/core/json.h"

namespace {

constexpr int kRivalPlays = 4;
constexpr size_t kRivalTeam = 3;

const Json& RivalSettings() {
    static const Json settings = JsonTree::Parse(Content::Read("settings/rivals.json").value_or(""));
    return settings;
}

// From 0 to below 1. The same on every machine, which the standard's distributions are not.
class RivalDice {
  public:
    explicit RivalDice(std::string_view seed) {
        // Unsigned, since char is signed on some machines and letters beyond ASCII would give
        // another seed there.
        for (char letter : seed) state = (state ^ static_cast<unsigned char>(letter)) * 0x100000001b3;
    }
    double operator()() {
        uint64_t mixed = state += 0x9e3779b97f4a7c15;
        mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
        // 53 bits are left, as many as a double holds exactly, so the result never rounds up to 1.
        return static_cast<double>((mixed ^ (mixed >> 31)) >> 11) * 0x1p-53;
    }
    size_t Below(size_t count) { return static_cast<size_t>((*this)() * static_cast<double>(count)); }

  private:
    uint64_t state = 0xcbf29ce484222325;
};

// A ladder lists results from the weakest player's to the strongest one's.
std::vector<double> ResultOnLadder(const Json& ladder, double height) {
    const double place = std::clamp(height, 0.0, 1.0) * static_cast<double>(ladder.size() - 1);
    // Height 1 is the far end of the last pair. With 5 rungs, height 0.6 is place 2.4: 0.4 of the
    // way from rung 2 to 3. Fewer than two rungs will not do.
    const size_t rung = std::min(static_cast<size_t>(place), ladder.size() - 2);
    std::vector<double> result;
    for (size_t i = 0; i < ladder[rung].size(); ++i)
        result.push_back(std::lerp(ladder[rung][i].get<double>(), ladder[rung + 1][i].get<double>(),
                                   place - static_cast<double>(rung)));
    return result;
}

void NameRival(Rival& rival, size_t number) {
    const Json &first = RivalSettings().at("firstWords"), &second = RivalSettings().at("secondWords"),
               &countries = RivalSettings().at("countries");
    rival.uid = fmt::format("{}{:03}", Rival::kUidStart, number);
    RivalDice dice(rival.uid);
    // No two share both words.
    const std::string one = first[number % first.size()],
                      two = second[(number * 7 + number / first.size()) % second.size()];
    const size_t manner = dice.Below(4);
    rival.name =
        one + (manner < 2 ? " " : "") + two + (manner == 3 ? std::to_string(2 + dice.Below(97)) : "");
    rival.country = countries[dice.Below(countries.size())];
}

// The heroes are listed in the order in which players come by them.
std::string DrawRivalTeam(double strength, RivalDice& dice) {
    std::vector<int> owned = RivalSettings().at("heroes");
    // Strength 0 draws from the first three heroes alone; of 13 heroes, strength 0.5 opens 3 + 5 =
    // 8.
    owned.resize(kRivalTeam + std::lround(strength * static_cast<double>(owned.size() - kRivalTeam)));
    std::string team;
    for (size_t i = 0; i < kRivalTeam; ++i) {
        // A shuffle that stops after three places, so no place of the list is drawn twice.
        std::swap(owned[i], owned[i + dice.Below(owned.size() - i)]);
        team += fmt::format("{}{}-0", i ? "," : "", owned[i]);
    }
    return team;
}

}  // namespace

std::vector<Rival> Rival::WhoPlayed(const std::string& mode, SeasonTime done, int hour) {
    const Json& settings = RivalSettings().at(mode);
    const Json& ladder = settings.at("ladders")[(done.season - 1) % settings.at("ladders").size()];
    const int count = settings.at("count");
    const double firstShare = settings.at("firstShare");
    std::vector<Rival> rivals;
    for (int number = 0; number < count; ++number) {
        RivalDice dice(fmt::format("{} {} {}", mode, done.season, number));
        // Every other one is there from the first hour, so that no list is ever empty.
        int playedBefore = 0, played = 0;
        for (int play = 0; play < kRivalPlays; ++play) {
            // The dice are thrown for even numbers too, so that all rivals use the same count.
            // Play 1 with a throw of 0.5 falls into hour 62: 1.5 / 4 * 166.
            const double part = play > 0 ? (play + dice()) / kRivalPlays : number % 2 * dice() / 8;
            const int when = static_cast<int>(part * SeasonTime::kLiveHours);
            playedBefore += when <= done.hour;
            played += when <= hour;
        }
        if (played == playedBefore) continue;
        Rival& rival = rivals.emplace_back();
        NameRival(rival, number);
        rival.strength = static_cast<double>(number) / count;
        const double form = std::lerp(rival.strength, dice(), 0.15);
        // With a firstShare of 0.7, the second of four plays reaches 0.8 of his form.
        rival.result =
            ResultOnLadder(ladder, form * std::lerp(firstShare, 1.0, (played - 1.0) / (kRivalPlays - 1)));
        rival.team = DrawRivalTeam(rival.strength, dice);
    }
    return rivals;
}
