// Beside a list that the cloud fills: what stands there while it has no rows. First an hourglass covers the
// screen, then a sign says why nobody is listed. An answer may still come to who was told that there is none.
#pragma once
#include <optional>

#include "cloud/cloud_wait.h"
#include "engine/scene/object.h"

class AwaitedList final : public Component {
  public:
    Ref<SceneObject> nobodyYet, notReached;
    static void Describe(Type<AwaitedList>& t);
    void OnDisable() override { End(); }

    // Rows that are there stay meanwhile.
    void Begin(bool isEmpty);
    void End();
    bool IsAwaited() const { return wait.has_value(); }
    void Show(bool isEmpty, bool hasFailed);
    // It has rows or a sign.
    bool IsTold() const;

  private:
    void GiveUp();

    std::optional<CloudWait> wait;
    bool hasRows = false;
};
