#include "framework/time/main_thread.h"

REGISTER_COMPONENT(DoOnMainThread);

// What an action hands over is done at once, too.
void DoOnMainThread::Frame() {
    while (!waitingActions.empty()) {
        Action action = std::move(waitingActions.front());
        waitingActions.pop_front();
        try {
            action();
        } catch (const std::exception& e) {
            Log::Exception(e);
        }
    }
}
