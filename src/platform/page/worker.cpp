// A page that any server can send has no threads.
#include "engine/core/worker.h"

const bool Worker::isBeside = false;

struct Worker::Thread {};
Worker::Worker() = default;
Worker::~Worker() = default;
void Worker::Take(std::function<void()> task) { task(); }
