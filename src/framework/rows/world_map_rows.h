// What features bring to the map of the world: the doors to their screens, their offers and badges, and what
// they do when the player comes by. Each is a FeatureRow in the feature's own source.
#pragma once
#include <functional>
#include <string_view>

#include "data/event_type.h"
#include "data/game_mode.h"
#include "engine/core/signal.h"
#include "framework/events/badge_type.h"
#include "framework/rows/feature_row.h"

class WorldMapScene;

enum class DoorPlace {
    None,    // it has no button of its own
    Menus,   // lower right
    Modes,   // lower left
    Folded,  // in the side menu
};

// The way to a screen, and the button for it.
struct WorldMapDoor {
    DoorPlace place = DoorPlace::None;
    int order = 0;
    std::string_view button{};  // the name of its object
    std::string_view icon{}, text{};
    BadgeType badge = BadgeType::None;
    std::function<bool()> isShown{};  // none: always
    std::function<int()> mapToWin{};  // until then its button wears a lock

    std::string_view scene{};
    bool isPopup = false;
    bool countsTime = false;         // that the player spends there, from the opening on
    GameMode mode = GameMode::NONE;  // who comes home with this mode goes on through the door
    // Calls `enter`, now or after a question, or tells the player why not. None: always open. A door without
    // a scene does all of its opening here.
    std::function<void(Action enter)> entry{};
    std::function<void(WorldMapScene&)> onClosed{};
};

// A button of the left column: an offer or an event, while it lasts.
struct WorldMapOffer {
    struct State {
        bool isShown = false;
        bool hasTime = false;
        int64_t secondsLeft = 0;
        int badge = 0;
    };
    int order = 0;
    std::string_view button{};
    std::string_view icon{}, text{};
    std::function<State()> state{};
    std::function<void(WorldMapScene&)> tap{};
    bool hidesAtEnd = false;  // of its time; else it stays until the next refresh
};

// How much there is to collect or to do behind the buttons with that badge.
struct WorldMapBadge {
    int order = 0;
    BadgeType type = BadgeType::None;
    std::function<int()> count{};
};

enum class VisitMoment {
    Created,
    FirstFrame,
    Enabling,        // each visit, before the badges are counted
    OnlineTimeSent,  // at most every two minutes
    EnergyReloaded,  // each visit, and whenever energy comes back
    Enabled,         // each visit, after all else
    Settled,         // a fifth of a second later
};

struct WorldMapStep {
    VisitMoment moment = VisitMoment::Enabled;
    int order = 0;
    std::function<void(WorldMapScene&)> run{};
};

// The first one that is due begins, shortly after each visit has.
struct WorldMapTutorial {
    int order = 0;
    std::function<bool()> isDue{};
    std::function<void()> begin{};
};

// What a window that opens by itself is to the player, from the most welcome to the least. How often he meets
// one follows from it.
enum class PopupKind {
    Paid,    // what he has bought has arrived
    WayOn,   // what he has just done goes on
    Moment,  // it belongs to what he has just achieved, wherever he is, or to his whole game; once a day
    Notice,  // something has happened to him, or he is asked a question
    Gift,    // it waits for him today
    Event,   // there is something new to play, for a while
    Offer,   // there is something to buy or to join
};

// What opens by itself: in each visit without a tutorial, the first one that is due and that the
// PopupDirector lets in.
struct WorldMapPopup {
    int order = 0;
    PopupKind kind = PopupKind::Offer;
    std::string_view name{};            // of its scene, or a word of its own; its days are remembered by it
    EventType event = EventType::NONE;  // it comes only while that one is open
    std::function<int64_t()> secondsLeft{};        // of an event that runs by a clock of the player's own
    std::function<bool(WorldMapScene&)> isDue{};   // none: as often as its kind may come
    std::function<void(WorldMapScene&)> open{};    // none: it opens elsewhere, after asking the director
    std::function<void(WorldMapScene&)> always{};  // after its turn, whatever has opened
};
