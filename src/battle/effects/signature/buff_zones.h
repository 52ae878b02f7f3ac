// Circles that do good for a while to those who stood in them in their first moment.
#pragma once
#include "battle/bullets/base_bullet.h"
#include "engine/physics/overlap.h"

class BuffZone : public BaseBullet {
  public:
    static void Describe(Type<BuffZone>& t);
    Ref<CircleArea> myCircle;  // none: the one on its object
    void Init();
    void OnWake() override;

  protected:
    void SetData(float time, float radius, int layer, Vec2 position);
    // From the moment when the circle has closed.
    virtual Routine ActOnTargets() = 0;
    void StopActing();

    float liveTime = 0;
    std::vector<LifeRef<BaseUnit>> targets;

  private:
    void OnEnter(const Contact& contact);
    Routine GatherThenAct();
    float region = 0;
    RoutineId routine = 0;
};

// Takes their debuffs away and keeps new ones off.
class RemoveDebuff final : public BuffZone {
  public:
    static void Describe(Type<RemoveDebuff>& t);
    int effect = 0;  // the number of what shows it on them; 0 for nothing
    using BuffZone::SetData;
    void OnDisable() override { StopRefusing(); }

  private:
    Routine ActOnTargets() override;
    void HandleOnNewEffectAdded(DynamicEffect* newcomer);
    void StopRefusing();
    std::vector<Ref<BaseUnit>> heard;  // also those who went to their pool meanwhile
};

// Gives them armour and resistance. Afterwards they have at least what is their own.
class CircleBuff final : public BuffZone {
  public:
    void SetData(float time, float radius, float armor, float resistance, int layer, Vec2 position,
                 Action onEnd);
    // Before its time; whoever calls it returns it to its pool.
    void Expire();
    void OnDisable() override { RemoveBuff(); }

  private:
    Routine ActOnTargets() override;
    void RemoveBuff();
    float armorBuff = 0, resistanceBuff = 0;
    bool isGiven = false;
    Action onComplete;
};
