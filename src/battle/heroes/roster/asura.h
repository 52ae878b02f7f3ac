// Asura, the warrior whom a power of the gods calls for a while: he drops from the sky into the crowd, and
// leaves when his time is over or when he falls. He never comes back by himself.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "data/records/power_items.h"

struct Contact;

class Asura final : public BaseHero {
  public:
    static void Describe(Type<Asura>& t);
    float stayTime = 60;                       // seconds that he stays
    int stunEffect = EffectIdConstants::STUN;  // the number of an effect
    int impactEffect = 0;                      // the same, where he lands
    Sound audioAppear, audioDisappear, audioDie;

    void Show(Vec2 position, const AsuraItemData& data);
    void Die() override;
    void Revive() override {}
    bool IsRealHero() const override { return false; }
    bool HasSoul() const override { return false; }
    void AskForClips(ClipNeeds& needs) const override;
    void OnWake() override;
    void OnDisable() override;

  private:
    Routine IShow();
    void ApplyUpgrade(const AsuraItemData& data);
    void HandleOnKillUpgrade(const Hit& hit);
    void HandleOnDealDamageStun(const Hit& hit);
    void DealDamage(BaseUnit* unit);
    void Hide();
    void LeaveBattle();
    void PlaySoundRecall() { soundModule->PlaySound(SoundType::SKILL0); }
    void HandleSelected();
    void EventManager_UIStateChanged();
    void EventManager_TargetDone(Vec2 position, bool isSuccess, BaseUnit* unit);
    const AsuraItemData* data = nullptr;
    bool hasTimeRunOut = false;
};

// Hurts everybody around him.
class AsuraSkill0 : public BaseSkillHero {
  public:
    static void Describe(Type<AsuraSkill0>& t) { t.Base<BaseSkillHero>(); }
    AsuraSkill0() : AsuraSkill0(Anim::SKILL1_NAME, 0) {}

  protected:
    AsuraSkill0(std::string_view clip, int sound)
        : BaseSkillHero({.animation = clip, .event = clip, .sound = sound, .holdsHero = false}) {}
    void ReadLevel() override;
    void OnCastEvent() override;
    virtual void Strike(BaseUnit* unit);
    float damage = 0, region = 0;
};

// The same with a stun.
class AsuraSkill1 final : public AsuraSkill0 {
  public:
    static void Describe(Type<AsuraSkill1>& t) { t.Base<AsuraSkill0>(); }
    AsuraSkill1() : AsuraSkill0(Anim::SKILL2_NAME, 1) {}

  private:
    void ReadLevel() override;
    void Strike(BaseUnit* unit) override;
    float time = 0;
};

// A place that strikes and stuns whoever is in it.
class AsuraReadySkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<AsuraReadySkill0>& t) { t.Base<BaseSkillHero>(); }
    void Init() override;
    void OnWake() override;

  private:
    void Close();
    void OnEnter(const Contact& contact);
    Routine StunNextStep(LifeRef<BaseUnit> unit);
    float value = 0, region = 0, time = 0;
};
