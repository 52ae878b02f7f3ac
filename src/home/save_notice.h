// Tells the player when what he plays is not kept, and when his game was not as he had left it.
#pragma once
#include "engine/scene/world.h"
#include "engine/storage/disk_state.h"

class SaveNotice final : public Referable {
  public:
    static SaveNotice& Instance() { return World::Instance().Service<SaveNotice>(); }
    SaveNotice();

    void ShowOnTitle();
    // Why nothing can be saved now; silent when it can.
    void ShowFault(Action opened = {});

  private:
    void OnFrame();
    void HoldTime();
    void OnClosed();

    DiskState::Fault known = DiskState::Fault::None;
    std::string below;  // the screen over which he is told
    float speed = 0;    // of the battle that waits
};
