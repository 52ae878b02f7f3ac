// What the Dragon of the Shelf and her keeper can do.
#pragma once
#include "battle/enemies/sweep_skill.h"
#include "data/names/animation_names.h"

class SpriteAnimator;

// The keeper empties his shovel over everybody near him.
class DragonKeeperSkill0 final : public SweepSkill {
  public:
    DragonKeeperSkill0() : SweepSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}

  private:
    Number damage = data.value;
    void Wound(BaseUnit* unit) override { Attack(unit, damage, DamageType::PHYSICAL); }
};

// He boils over, and strikes faster for a while.
class DragonKeeperSkill1 final : public AnimatedSkill {
  public:
    DragonKeeperSkill1() : AnimatedSkill({.animation = Anim::SKILL2_NAME, .sound = 1}) {}

  private:
    Share haste{data.ratio};
    Number hasteTime = data.time;
    void OnHit() override;
};

// His beard flares up whenever it is due, whatever he is doing: he strikes harder, and his blows may burn.
class DragonKeeperSkill2 final : public PassiveSkill, public IAsksForClips {
  public:
    static void Describe(Type<DragonKeeperSkill2>& t);
    int blazeEffect = 0;  // on him meanwhile
    void ReadRow(const SkillData& dataSkill) override;
    void SetReady() override;
    void PlaySkill() override;
    float GetDurationSkill() const override { return 0; }
    void AskForClips(ClipNeeds& needs) const override;
    void OnDisable() override { ExpireBuff(); }

  private:
    Share strength{data.ratio}, burnPart{data.ratio1}, burnChance{data.ratio2};
    Number blazeTime = data.time, burnTime = data.time1;
    void BeginBuff();
    void TriggerBurn(const Hit& hit);
    void ExpireBuff();
};

// The dragon breathes along one of the two roads. The animation of her fire says when each patch catches.
class ShelfDragonSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<ShelfDragonSkill0>& t);
    ShelfDragonSkill0()
        : AnimatedSkill(
              {.animation = Anim::SKILL1_NAME, .hitAfter = 0, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    Ref<SpriteAnimator> fireAnimator;
    std::vector<Vec2> _listPosImpact1, _listPosImpact2;  // where the patches fall, on the map
    void SpawnImpact();
    // Ends the breath.
    void ResetAttack();
    void OnDisable() override { ResetAttack(); }

  private:
    Number damage = data.value, interval = data.timePerTime, burnTime = data.time;
    void OnHit() override;
    int _indexRandom = 1;  // which road
    size_t _indexPos = 0;
};

// On the dragon's fire, whose animation calls it.
class EventSpawnImpact final : public Component {
  public:
    static void Describe(Type<EventSpawnImpact>& t);
    Ref<ShelfDragonSkill0> objControl;
    void InitImpact();
};

// She marks where somebody stands, and spits a fireball there.
class ShelfDragonSkill1 final : public AnimatedSkill {
  public:
    static void Describe(Type<ShelfDragonSkill1>& t);
    ShelfDragonSkill1()
        : AnimatedSkill({.animation = Anim::SKILL2_NAME,
                         .event = Anim::ATTACK_RANGE2_NAME,
                         .first = FirstCast::AT_ONCE}) {}
    Ref<SceneObject> targetAttack;  // the mark
    float _rangeCircle = 0;         // how far she looks
    void PlaySkill() override;
    void OnCastEnded() override { HideMark(); }
    void OnDisable() override { HideMark(); }

  private:
    Number damage = data.value;
    bool ChoosePlace();
    void OnHit() override;
    void HideMark() { targetAttack->SetActive(false); }
    Vec2 targetPos;
};
