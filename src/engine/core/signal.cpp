/*
 * Keeps handlers in the order they were added and stamps each addition and removal with a rising
 * clock. A raise compares the stamps with the clock at its start, so it can tell what changed
 * since. Removal only marks an entry, and RemoveEnded erases the marked ones when no raise is
 * running.
 */
#include "engine/core/signal.h"

AnySignal::AnySignal(SignalOption option) : option(option) {}
AnySignal::AnySignal(const AnySignal&) : AnySignal() {}
AnySignal::~AnySignal() = default;

void AnySignal::Add(AnyCallback handler) {
    if (option == SignalOption::Unique) Remove(handler);
    // Screens that listen and are destroyed would pile up from visit to visit.
    if (entries.size() == entries.capacity()) RemoveLost();
    entries.push_back({std::move(handler), ++clock, kLive});
    ++live;
}

void AnySignal::Remove(const AnyCallback& handler) {
    for (size_t i = entries.size(); i-- > 0;) {
        if (entries[i].removed != kLive || entries[i].handler != handler) continue;
        entries[i].removed = ++clock;
        --live;
        return RemoveEnded();
    }
}

void AnySignal::Reserve(size_t handlers) { entries.reserve(handlers); }

void AnySignal::Clear() {
    // One tick for all of them; a raise that began before it still finds them removed later than
    // its start.
    ++clock;
    for (Entry& entry : entries)
        if (entry.removed == kLive) entry.removed = clock;
    live = 0;
    RemoveEnded();
}

void AnySignal::RemoveLost() {
    for (Entry& entry : entries) {
        if (entry.removed != kLive || entry.handler.IsAlive()) continue;
        entry.removed = ++clock;
        --live;
    }
    RemoveEnded();
}

void AnySignal::RemoveEnded() {
    // Erasing during a raise would shift entries under its index; the outermost raise calls this
    // again when it ends.
    if (depth > 0 || static_cast<size_t>(live) == entries.size()) return;
    std::erase_if(entries, [](const Entry& entry) { return entry.removed != kLive; });
}
