// Somebody who works beside the game: writes to the disk, asks the cloud. He does one thing after the other.
#pragma once
#include <functional>
#include <future>
#include <memory>

class Worker {
  public:
    Worker();
    ~Worker();  // when he has done everything

    // Where a program has one thread only he does it at once, and the caller waits for him.
    static const bool isBeside;

    template <class Work>
    auto Do(Work work) {
        auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
        auto answer = task->get_future();
        Take([task] { (*task)(); });
        return answer;
    }

  private:
    void Take(std::function<void()> task);
    struct Thread;
    std::unique_ptr<Thread> thread;  // begins with the first work
};
