/*
 * Runs tasks in the order taken, on one thread that begins with the first. Take queues them under
 * the mutex, and Run calls each with the mutex free.
 */
#include "engine/core/worker.h"

#include <SDL.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

const bool Worker::isBeside = true;

struct Worker::Thread {
    ~Thread() {
        {
            std::lock_guard lock(mutex);
            isEnding = true;
        }
        changed.notify_one();
        thread.join();
    }
    void Claim(std::function<void()> task) {
        {
            std::lock_guard lock(mutex);
            tasks.push_back(std::move(task));
        }
        changed.notify_one();
    }
    void Run() {
        std::unique_lock lock(mutex);
        while (true) {
            changed.wait(lock, [this] { return !tasks.empty() || isEnding; });
            // The end waits for an empty queue: with 3 tasks left when isEnding is set, all 3
            // still run.
            if (tasks.empty()) return SDL_TLSCleanup();  // what SDL keeps of this thread's errors
            std::function<void()> task = std::move(tasks.front());
            tasks.pop_front();
            lock.unlock();
            task();
            // Frees what the task captured while the mutex is free; a destructor there that calls
            // Claim would otherwise deadlock.
            task = nullptr;
            lock.lock();
        }
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<void()>> tasks;
    bool isEnding = false;
    // Stays last: Run uses the members above at once, so they must be initialized first.
    std::thread thread{&Thread::Run, this};
};

Worker::Worker() = default;
Worker::~Worker() = default;

void Worker::Take(std::function<void()> task) {
    if (!thread) thread = std::make_unique<Thread>();
    thread->Claim(std::move(task));
}
