// The log on the screen, for a player who helps to find a fault. A small button opens and closes it.
#pragma once
#include "engine/canvas/canvas.h"

class LogViewer : public Component {
  public:
    Ref<SceneObject> page;
    Ref<RecycledList> list;
    static void Describe(Type<LogViewer>& t);
    // Opens with the lines of that moment, the newest first.
    void OnClickLog();
};
