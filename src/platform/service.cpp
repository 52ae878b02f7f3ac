/*
 * Gathers answers under a lock and tells them during the world's input turn, in the order they
 * were added.
 */
#include "platform/service.h"

#include <mutex>

static std::mutex mutex;
static std::vector<std::function<void()>> waiting;

Answers::Answers() { World::Instance().On(Turn::Input) += {this, &Answers::Tell}; }

void Answers::Add(std::function<void()> tell) {
    std::lock_guard lock(mutex);
    waiting.push_back(std::move(tell));
}

void Answers::Tell() {
    std::vector<std::function<void()>> now;
    {
        // Held only for the swap, so that an answer may itself call Add() without a deadlock.
        std::lock_guard lock(mutex);
        now.swap(waiting);  // what is asked meanwhile is answered in the next frame
    }
    for (const auto& tell : now) {
        // One failing answer does not keep the others from being told.
        try {
            tell();
        } catch (const std::exception& e) {
            Log::Exception(e);
        }
    }
}
