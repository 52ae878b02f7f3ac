// One kind of question to the cloud's database, such as "who leads the colosseum?". Of two who ask it at the
// same time only the later one hears, and an answer may be kept for a while.
#pragma once
#include "platform/cloud.h"

class CachedQuery final : public Referable {
  public:
    // `isForAll`: the earlier ones hear too.
    explicit CachedQuery(bool isForAll = false) : isForAll(isForAll) {}

    // An answer younger than `keptSeconds` is given again, inside this call, unless path or `season` differ.
    void Ask(const CloudDatabase::Query& query, CloudDatabase::Answer answer, float keptSeconds = 0,
             const std::string& season = {});
    // Whoever waits hears nothing.
    void Cancel() { waiting.clear(); }
    // What is kept, or under way, is out of date.
    void Forget() { subject.clear(); }

  private:
    const bool isForAll;
    std::string subject;
    std::vector<CloudDatabase::Answer> waiting;
    int lastRequest = 0;
    bool isReading = false;
    CloudDatabase::State keptState = CloudDatabase::State::Failed;
    std::shared_ptr<const Json> kept;
    double pivotTime = 0;  // when it came
};
