// A phone may end a game in the background, or in the middle of a fight. The battle that stood there then
// counts as if the player had quit it at that moment: the next visit to the map of the world pays what that
// brings, and tells him.
#include <nlohmann/json.hpp>

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "home/world_map.h"

namespace {

constexpr std::string_view kNote = "battle_cut_short";     // the battle of this run
constexpr std::string_view kUntold = "battles_cut_short";  // those of earlier ones, until he hears of them

Json NotesToShow() {
    const Json notes = JsonTree::TryParse(Preferences::Instance().GetText(kUntold));
    return notes.is_array() ? notes : Json::array();
}
void SaveNotesToShow(const Json& notes) {
    if (notes.empty()) return Preferences::Instance().Delete(kUntold);
    Preferences::Instance().SetText(kUntold, JsonTree::Print(notes));
}

struct InterruptedBattle final : Referable {
    InterruptedBattle() {
        LoadingBar::battleAwaited += {this, &InterruptedBattle::Note};
        App::backgroundChanged += {this, &InterruptedBattle::OnBackgroundChanged};
        EventManager::BattleStarted += {this, &InterruptedBattle::OnBattle};
        BaseGameController::finished += {this, &InterruptedBattle::OnSaved};
        BattleLosses::Instance().changed += {this, &InterruptedBattle::Note};
        World::Instance().Start(NoteAgainAndAgain());
        const Json note = JsonTree::TryParse(Preferences::Instance().GetText(kNote));
        Preferences::Instance().Delete(kNote);
        if (!note.is_object()) return;
        Json notes = NotesToShow();
        notes.push_back(note);
        SaveNotesToShow(notes);
    }

    // The lessons may have led him straight into the next one. Then he need not hear of what brings nothing.
    void OnBattle() {
        isSaved = false;
        Json telling = Json::array();
        for (const Json& note : NotesToShow())
            if (!note.value("quit", Json()).is_null()) telling.push_back(note);
        SaveNotesToShow(telling);
        Note();
    }
    void OnSaved(const BattleResult&) {
        isSaved = true;
        Note();
    }
    void OnBackgroundChanged(bool) { Note(); }

    // No phone tells that its battery is empty.
    static Routine NoteAgainAndAgain() {
        for (;;) {
            co_await RealSeconds(5);
            World::Instance().Service<InterruptedBattle>().Note();
        }
    }
    // What the player would have to hear if the game ended now.
    void Note() {
        const BattleMode& mode = BattleMode::Current();
        const bool isFought = BaseGameController::Instance() && !isSaved && !BattleLosses::Instance().hasLeft;
        const bool isComing = !LoadingBar::IsNull() && LoadingBar::Instance().isLoading && mode.paid;
        // The first lesson begins anew by itself.
        if ((!isFought && !isComing) || ChosenBattle::IsPrologue())
            return Preferences::Instance().Delete(kNote);
        const Json note = {{"mode", static_cast<int>(ChosenBattle::selectedMode)},
                           {"quit", mode.ResultOfInterruption()}};
        Preferences::Instance().SetText(kNote, JsonTree::Print(note));
    }

    bool isSaved = false;  // what the battle has brought
};
const FeatureRow<StartStep> kWatch{
    {.moment = StartMoment::DataRead, .run = [] { World::Instance().Service<InterruptedBattle>(); }}};

void Tell(WorldMapScene& map) {
    Json notes = NotesToShow();
    if (notes.empty()) return map.OpenNextPopup();
    const Json note = notes[0];
    notes.erase(0);
    SaveNotesToShow(notes);
    const auto mode = static_cast<GameMode>(note.value("mode", 0));
    BattleMode::Of(mode).PayAfterInterruption(note.value("quit", Json()),
                                              {&map, "told", [&map] { map.OpenNextPopup(); }});
}
const FeatureRow<WorldMapPopup> kCutShort{
    {.order = -21,
     .kind = PopupKind::Paid,
     .isDue = [](WorldMapScene&) { return Preferences::Instance().Has(kUntold); },
     .open = Tell}};

}  // namespace
