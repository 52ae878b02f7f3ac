// Glacia, goddess of ice: she chills and freezes whoever comes near, towers too, and wraps herself up against
// magic.
#pragma once
#include "battle/enemies/gods/base_god.h"
#include "data/names/animation_names.h"

class GlaciaGod final : public BaseRangedGod {
  public:
    static void Describe(Type<GlaciaGod>& t);
    std::vector<int> myBullet;  // from her sceptre, from her hand
    std::string_view ChooseClip(AnimationType type) override;
};

// A blizzard chills everybody in it, and at its end freezes those who were there all the time.
class GlaciaGodSkill0 final : public GodSkill {
  public:
    static void Describe(Type<GlaciaGodSkill0>& t);
    GlaciaGodSkill0() : GodSkill(Anim::SKILL0_NAME, 0, "powerup") {}
    Ref<RangeCircle> rangeCircle;
    int groundEffect = 0, chillEffect = 0, endEffect = 0;
    void PlaySkill() override;
    void OnWake() override;

  private:
    Number damage = data.value, blizzardTime = data.time, iceTime = data.time1;
    Share slowness{data.ratio};
    float Reach() const override;
    void OnHit() override;
    void HandleInRange(BaseUnit* unit);
    void HandleOutRange(BaseUnit* unit);
    void HandleSlowAndDealDamage(BaseUnit* unit);
    void Fade();
    bool _isActiveSkill = false;
    std::vector<LifeRef<BaseUnit>> _victims;
};

// Ice bursts from the ground: it freezes towers, and hurts and freezes everybody else.
class GlaciaGodSkill1 final : public GodSkill {
  public:
    static void Describe(Type<GlaciaGodSkill1>& t);
    GlaciaGodSkill1() : GodSkill(Anim::SKILL1_NAME, 1) {}
    float radius = 0;
    void PlaySkill() override;
    void Step() override;

  private:
    Number damage = data.value, iceTime = data.time;
    Share attackPart{data.ratio};
    float Reach() const override { return radius; }
    void OnHit() override;
    bool _isActive = false;  // she winds up
};

// Her coat of ice. She puts it on at once when she is stunned or silenced, and is free again.
class GlaciaGodSkill2 final : public GodSkill {
  public:
    GlaciaGodSkill2() : GodSkill(Anim::SKILL2_NAME, 2, "skill_2") {}
    bool CanBeCast() const override { return isReady && !enemy->isDead; }
    void PlaySkill() override;
    void Step() override;

  private:
    Share protection{data.ratio};
    Number coatTime = data.time;
    void ShakeOffDebuffs();
    void OnHit() override { ShowArmorEffect(); }
    void ShowArmorEffect();
    void LetGo() { Caster().isHeld = false; }
};

// Every few of her shots freeze, whomever those before have hit.
class GlaciaGodSkill3 final : public GodPassiveSkill {
  public:
    GlaciaGodSkill3();

  private:
    Number shotsToIce = data.stack, iceTime = data.time;
    void HandleDealDamage(BaseUnit* victim) override;
    float _currStack = 0;
};
