// What the player does not get back when he leaves the battle that runs, or when the game ends in it: its
// price, and the powers and scrolls that he has used.
#pragma once
#include <vector>

#include "data/item.h"
#include "engine/core/signal.h"
#include "engine/scene/world.h"

class BattleLosses final : public Referable {
  public:
    static BattleLosses& Instance() { return World::Instance().Service<BattleLosses>(); }
    std::vector<BaseItem> used;
    bool hasLeft = false;  // he knows what that costs
    Signal<> changed;

    void Begin();
    void Use(const BaseItem& item);
    void Leave();
    std::vector<BaseItem> All() const;
    // Names them in a line of their own; empty when there are none.
    static std::string LineOf(const std::vector<BaseItem>& losses);
};
