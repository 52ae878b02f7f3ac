// A phone may end a game in the background, or in the middle of a fight. The battle that stood there then
// counts as if the player had quit it at that moment: the next visit to the map of the world pays what that
// brings, and tells him.
#include <nlohmann/json.hpp>

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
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

// Whoever comes back finds the battle paused, and it may still end there.
Routine ForgetWhenPlayed(double time) {
    co_await Until([time] { return World::Instance().GameTime() > time || !BaseGameController::Instance(); });
    Preferences::Instance().Delete(kNote);
}

struct InterruptedBattle final : Referable {
    InterruptedBattle() {
        App::backgroundChanged += {this, &InterruptedBattle::OnBackgroundChanged};
        EventManager::BattleStarted += {this, &InterruptedBattle::OnBattle};
        BaseGameController::finished += {this, &InterruptedBattle::OnSaved};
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
        if (BattleMode::Current().quitEndsBattle) World::Instance().Start(NoteFight());
    }
    void OnSaved(const BattleResult&) {
        isSaved = true;
        Preferences::Instance().Delete(kNote);
    }

    void OnBackgroundChanged(bool isAway) {
        const BattleMode& mode = BattleMode::Current();
        if (!isAway && Preferences::Instance().Has(kNote) && !mode.quitEndsBattle)
            World::Instance().Start(ForgetWhenPlayed(World::Instance().GameTime()));
        // One that is paid for may still be loading. The first lesson begins anew by itself.
        if (isAway && (IsFought() || mode.paid) && !ChosenBattle::IsPrologue())
            Note(mode.ResultOfInterruption());
    }

    // Where leaving pays: no phone tells that its battery is empty.
    static Routine NoteFight() {
        co_await RealSeconds(5);
        while (World::Instance().Service<InterruptedBattle>().IsFought()) {
            if (const Json quit = BattleMode::Current().ResultOfInterruption(); !quit.is_null()) Note(quit);
            co_await RealSeconds(5);
        }
    }
    static void Note(const Json& quit) {
        const Json note = {{"mode", static_cast<int>(ChosenBattle::selectedMode)}, {"quit", quit}};
        Preferences::Instance().SetText(kNote, JsonTree::Print(note));
    }
    bool IsFought() const { return BaseGameController::Instance() && !isSaved; }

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
