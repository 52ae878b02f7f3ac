// What moves in a battle takes its turn here rather than in its own Step(): the battle's controller runs one
// round at the start of each of its steps, always in the order in which the objects first came.
#pragma once
#include "engine/scene/singleton.h"
#include "framework/time/object_table.h"

class IUpdatable {
  public:
    virtual void UpdateManually() = 0;

  protected:
    ~IUpdatable() = default;
};

class UpdateManager final : public Singleton<UpdateManager> {
  public:
    UpdateManager() { modules.Reserve(256), commands.reserve(256); }

    // Both count from the next round on: who joins in a round waits for the next one, who leaves in a round
    // still has its turn in it.
    template <class T>
    void Register(T* updatable) {
        commands.push_back({static_cast<Referable*>(updatable)->GetHandle(), updatable, true});
    }
    template <class T>
    void Unregister(T* updatable) {
        commands.push_back({static_cast<Referable*>(updatable)->GetHandle(), updatable, false});
    }
    // One round.
    void Update();
    // The battle is over: everybody is forgotten.
    void OnDestroy() { modules.Clear(), commands.clear(); }

  private:
    struct Command {
        Handle handle;
        IUpdatable* updatable;
        bool isActive;
    };
    ObjectTable<IUpdatable*> modules;
    std::vector<Command> commands;
};
