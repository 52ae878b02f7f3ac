// Stops a version of the game that the cloud no longer serves, behind a popup that only leads to the store.
// Without an answer nobody is stopped.
#pragma once
#include "engine/scene/singleton.h"

class ForcedUpdate final : public SingletonMonoDontDestroy<ForcedUpdate> {
  public:
    static void Describe(Type<ForcedUpdate>& t) { t.Base<Component>(); }
    void OnStart() override { Start(IECheckUpdate()); }

    bool IsForceUpdate() const { return _isForceUpdate; }
    Routine IECheckUpdate();
    // The lowest version that may be played, as BuildSettings::GetVersionToInt counts.
    void StopGameIfOlder(int versionCheck);
    // This version is of no more use to him.
    void StopGame();
    // Of a stopped version; a change of screens takes every popup away.
    void KeepPopupOpen();

  private:
    bool _isForceUpdate = false;
};
