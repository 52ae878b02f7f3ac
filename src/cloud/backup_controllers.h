// Backing up and restoring by hand: each asks first, may be done only so often a day, and says how it went.
#pragma once
#include "engine/scene/singleton.h"

class BackupController final : public Singleton<BackupController> {
  public:
    // The callback hears of a success. A backup that fails does not count.
    void Backup(Action callback = {});

  private:
    void OnConfirmed(bool isSure);
    Action _callback;
};

class RestoreController final : public Singleton<RestoreController> {
  public:
    // The callback hears when the game of the cloud has taken its place. `showEarlier`, when there are such
    // games: who misses one finds in the cloud only what he is playing.
    void Restore(Action callback, Action showEarlier = {});

  private:
    void OnConfirmed(bool isSure);
    Action _callback, _showEarlier;
};
