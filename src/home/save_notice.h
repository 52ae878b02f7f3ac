// Tells the player when what he plays is not kept, and when his game was not as he had left it.
#pragma once
#include "engine/scene/world.h"
#include "engine/storage/disk_state.h"

class SaveNotice final : public Referable {
  public:
    static SaveNotice& Instance() { return Scene().Service<SaveNotice>(); }
    SaveNotice();

    void TellOnTitle();
    // Why nothing can be saved now; silent when it can.
    void TellFault(Action opened = {}, Action closed = {});

  private:
    void OnFrame();
    void HoldTime();
    void ReleaseTime();

    DiskState::Fault known = DiskState::Fault::None;
    float speed = 1;
};
