// The one place that decides what opens by itself, and how often. A player who comes by twice a day meets one
// gift and at most two other windows; one of these may be an offer, and no offer comes twice a week. An event
// calls him when it begins and on its last day. Only what belongs to a moment of his own waits for none of
// these, and what he was paid neither waits nor counts.
//
// It counts days of the server's clock and saves them: a game that sleeps in a pocket for weeks and one that
// is started anew each hour are treated alike. Only a gift that he has not taken calls again with each start.
// Whatever the player has opened himself counts as well.
#pragma once
#include "framework/rows/world_map_rows.h"

class PopupDirector {
  public:
    static constexpr std::string_view kEndedEvents = "ended_events";
    // The first row that is due now and no more of a nuisance than `most`; it is noted as opened today. None:
    // he is left in peace.
    static const WorldMapPopup* Choose(WorldMapScene& map, PopupKind most = PopupKind::Offer);
    static bool MayOpen(const WorldMapPopup& row);
    // He has come for the first time today.
    static bool IsFirstDay();
    // That scene opens, by itself or because the player wanted it.
    static void Note(std::string_view name);
};
