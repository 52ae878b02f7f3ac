// An enemy or a god as the screens before a battle show him.
#pragma once
#include "engine/scene/object.h"

class Puppet;

class EnemyAnimItem final : public Component {
  public:
    Vec2 scale{1, 1};  // whoever puts him up multiplies his scale by it
    Ref<Puppet> animation;
    static void Describe(Type<EnemyAnimItem>& t);
    void SetDataEnemy(int orderLayer);
};
