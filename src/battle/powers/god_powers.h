// The god powers in the player's bag: each knows its numbers and sends what it does to the chosen place.
#pragma once
#include "data/records/power_items.h"
#include "engine/scene/object.h"

struct Sprite;

namespace Item {  // things that the player owns have the same name

class GodPower : public Component {
  public:
    static void Describe(Type<GodPower>& t);
    int id = 0;  // its PowerType
    std::string myName;
    float cooldown = 0;
    const Sprite* myIcon = nullptr;
    Signal<float> OnCooldownShortened;  // it comes back so many seconds sooner; its button listens

    // Uses it there; the bag takes it out of the player's stock.
    virtual void CallAt(Vec2 /*position*/) {}
    // It may be called on a tower, too.
    virtual bool IsForTowers() const { return false; }
    // A record of another power gives it a name and a cooldown, but no strength.
    void SetData(const PowerUpItemData* data);

  protected:
    const PowerUpItemData* record = nullptr;
};

}  // namespace Item

class JupiterItem final : public Item::GodPower {
  public:
    static void Describe(Type<JupiterItem>& t) { t.Base<GodPower>(); }
    void CallAt(Vec2 position) override;
};
class GlaciaItem final : public Item::GodPower {
  public:
    static void Describe(Type<GlaciaItem>& t) { t.Base<GodPower>(); }
    void CallAt(Vec2 position) override;
};
class SolItem final : public Item::GodPower {
  public:
    static void Describe(Type<SolItem>& t) { t.Base<GodPower>(); }
    void CallAt(Vec2 position) override;
    bool IsForTowers() const override { return true; }
};
// It calls the warrior, each of whose blows brings it back sooner.
class AsuraItem final : public Item::GodPower {
  public:
    static void Describe(Type<AsuraItem>& t) { t.Base<GodPower>(); }
    void CallAt(Vec2 position) override;

  private:
    void HandleOnHeroBeginAttack() {
        if (record) OnCooldownShortened(record->reduceCooldown);
    }
};
class NyxItem final : public Item::GodPower {
  public:
    static void Describe(Type<NyxItem>& t) { t.Base<GodPower>(); }
    void CallAt(Vec2 position) override;
};
