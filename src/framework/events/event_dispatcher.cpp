/*
 * Keeps one signal per event ID, indexed by the enum value, and passes each posted event with its
 * sender and data to the listeners of that ID. A null callback or sender is logged and dropped. An
 * event without listeners is logged the first time and then passed over in silence.
 */
#include "framework/events/event_dispatcher.h"

#include "engine/scene/world.h"

EventDispatcher::EventDispatcher() {
    // Set in advance, so PostEvent skips even the first log line for this event.
    isUnheard[static_cast<size_t>(EventID::NextOnlineSecond)] =
        true;  // it comes whether anybody counts or not
}

EventDispatcher& EventDispatcher::Instance() { return World::Instance().Service<EventDispatcher>(); }

void EventDispatcher::RegisterListener(EventID eventID, Listener callback) {
    if (!callback) return Log::Error("AddListener, event " + ToText(eventID) + ", callback = null !!");
    listeners[static_cast<size_t>(eventID)].Add(std::move(callback));
}

void EventDispatcher::RemoveListener(EventID eventID, const Listener& callback) {
    if (!callback) return Log::Error("RemoveListener, event " + ToText(eventID) + ", callback = null !!");
    auto& list = listeners[static_cast<size_t>(eventID)];
    if (list.IsEmpty())
        return Log::Info("RemoveListener, event : " + ToText(eventID) + ", no listener found");
    list.Remove(callback);
}

void EventDispatcher::PostEvent(Referable* sender, EventID eventID, const Data& param) {
    if (!sender) return Log::Error("PostEvent, event " + ToText(eventID) + ", sender = null !!");
    const auto index = static_cast<size_t>(eventID);
    if (listeners[index].IsEmpty()) {
        if (isUnheard[index]) return;
        // Nothing sets this back, so an event that gains listeners and loses them again stays
        // silent.
        isUnheard[index] = true;
        return Log::Info("PostEvent, event : " + ToText(eventID) + ", no listener for this event");
    }
    listeners[index].RaiseEach(
        [eventID](const std::exception& e) {
            Log::Error("Error when PostEvent : " + ToText(eventID) + ", message : " + e.what());
        },
        sender, param);
}

void EventDispatcher::RemoveRedundancies() {
    for (auto& list : listeners) list.RemoveLost();
}

void EventDispatcher::ClearAllListener() {
    for (auto& list : listeners) list.Clear();
}

int EventDispatcher::ListenerCount() const {
    int count = 0;
    // Adds 0 or 1 per event: three listeners on one event and one on another give 2.
    for (const auto& list : listeners) count += !list.IsEmpty();
    return count;
}
