// A phone may end a game in the background. The battle that stood there then counts as if the player had quit
// it at that moment: the next visit to the map of the world pays what that brings, and tells him.
#include <nlohmann/json.hpp>

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/events/battle_events.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "home/world_map.h"

namespace {

constexpr std::string_view kNote = "battle_cut_short";

// Whoever comes back finds the battle paused, and it may still end there.
Routine IEForgetWhenPlayed(double time) {
    co_await Until([time] { return Scene().GameTime() > time || !BaseGameController::Instance(); });
    Preferences::Instance().Delete(kNote);
}

struct CutShort final : Target {
    CutShort() {
        App::paused += {this, &CutShort::OnPaused};
        EventManager::BattleStarted += {this, &CutShort::OnBattle};
    }

    // The lessons may have led him straight into the next one. Then he need not hear of what brings nothing.
    void OnBattle() {
        const Json note = JsonTree::TryParse(Preferences::Instance().GetText(kNote));
        if (note.is_object() && note.value("quit", Json()).is_null()) Preferences::Instance().Delete(kNote);
    }

    void OnPaused(bool isAway) {
        if (!isAway && Preferences::Instance().Has(kNote))
            Scene().Start(IEForgetWhenPlayed(Scene().GameTime()));
        if (!isAway) return;
        const BattleMode& mode = BattleMode::Current();
        // One that is paid for may still be loading. The first lesson begins anew by itself.
        const bool isFought = BaseGameController::Instance() && !BaseGameController::IsBattleOver();
        if ((!isFought && !mode.paid) || ChosenBattle::IsPrologue()) return;
        const Json note = {{"mode", static_cast<int>(ChosenBattle::selectedMode)}, {"quit", mode.NoteQuit()}};
        Preferences::Instance().SetText(kNote, JsonTree::Print(note));
    }
};
const HomeRow<StartStep> kWatch{
    {.moment = StartMoment::DataRead, .run = [] { Scene().Service<CutShort>(); }}};

void Tell(WorldMapScene& map) {
    const Json note = JsonTree::TryParse(Preferences::Instance().GetText(kNote));
    Preferences::Instance().Delete(kNote);
    const auto mode = static_cast<GameMode>(note.value("mode", 0));
    BattleMode::Of(mode).CountQuit(note.value("quit", Json()),
                                   {&map, "told", [&map] { map.OpenUntoldNews(); }});
}
const HomeRow<WorldMapPopup> kCutShort{
    {.order = -21,
     .kind = PopupKind::Paid,
     .isDue = [](WorldMapScene&) { return Preferences::Instance().Has(kNote); },
     .open = Tell}};

}  // namespace
