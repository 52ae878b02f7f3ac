// A skill of a hero: cast by the player, by the hero himself in place of a blow, or at work all the time.
//
//     Learn -> ReadLevel: its numbers, and what it listens to
//     CastForPlayer -> OnCastBegin -> the hero's clip -> OnCastEvent at its moment -> the hero fights on
//
// What a skill leaves on the field beside the hero (a flying arrow, an area) is a skill object of its own,
// which has a pool and a number.
#pragma once
#include <map>

#include "battle/ui/skill_button_data.h"
#include "battle/units/base_unit.h"
#include "battle/units/clip_needs.h"
#include "data/records/skills.h"
#include "engine/audio/audio.h"

class BaseHero;

ENUM(SkillType, AUTO, CONTROL)        // by the hero himself, by the player
ENUM(AutoSkillType, PASSIVE, ACTIVE)  // reacts to what happens; takes the place of a blow

// How a skill is cast.
struct HeroCast {
    std::string_view animation{};  // once, then idle; none for a skill that is not seen
    std::string_view event{};      // of that clip, at which it acts
    int sound = -1;                // which of its hero's skill sounds
    bool holdsHero = true;         // he begins no attack before its end
    bool startsCooldown = true;    // when its table has one
    bool beginsOnCooldown = false;
    bool isSure = false;               // when another clip cuts it off, it acts at once
    int form = ClipNeeds::kEveryForm;  // the only one of its hero's in which it is cast
};

class BaseSkillHero : public Component, public IAsksForClips {
  public:
    static void Describe(Type<BaseSkillHero>& t);
    BaseSkillHero() = default;

    AutoSkillType myType = AutoSkillType::PASSIVE;
    SkillType typeSkill = SkillType::AUTO;
    Ref<BaseHero> myHero;                      // none: the one on its object or above
    bool needsPlace = true;                    // the player chooses a place for it
    int id = -1;                               // of a skill object; its pool and template
    Sound audioClip;                           // with each cast
    const UnitSkillData* skillData = nullptr;  // its table
    int Level = -1;                            // from 0; -1: not learned
    float range = 0;                           // how far it reaches; 0: any distance
    float tableCooldown = 0;                   // as the table says
    bool IsReady = false;
    Vec2 SkillPosition;  // where it was cast last

    virtual void Learn(int level);
    virtual void SetDataAllLevel(const UnitSkillData* data) { skillData = data; }
    virtual void SetDataAllLevel(const UnitSkillData* data, int level) { skillData = data, Level = level; }
    // Any moment of a living hero's clips.
    virtual void HandleTriggerEvent(std::string_view name);
    virtual bool DecidesToCast();
    virtual void CastForPlayer(Vec2 position, const std::vector<BaseUnit*>& targets);
    virtual void CastByItself();
    virtual SkillButtonData GetSkillButtonData() { return {cooldown(), 1, 0}; }
    virtual void OnCastEnded() {}  // the hero has ended it
    // The hero has begun another clip.
    void Break();
    void AskForClips(ClipNeeds& needs) const override;

    // ---- a skill object ----
    virtual void Init() {}  // it begins
    virtual void Show() {}
    virtual void Stop() {}
    using Component::Stop;
    virtual void Hide();  // back to its pool

    // ---- the wait for the next one ----
    float cooldown() const;  // with what the hero saves
    void StartCooldown() { StartCooldown(cooldown()); }
    virtual void StartCooldown(float seconds);
    virtual void StopCooldown();
    float CooldownRemain() const;
    virtual void BecomeReady() { IsReady = true; }
    void SetReady(bool isReady) { IsReady = isReady; }
    // Takes seconds off the wait that runs, of which 0.2 always stay; its button follows.
    void ShortenCooldown(float cooldown, float cooldownOffset);
    // Makes every later wait shorter.
    void ShortenLaterCooldowns(float valueReduce) {
        if (tableCooldown > 0) tableCooldown -= valueReduce;
    }

    // ---- the hero is busy with it until he rests again, or `timeOut` seconds have passed ----
    void HoldCaster(float timeOut, bool isOrdered);
    void StopHolding();
    void ReleaseFromOthers();
    void EndSkill();

    void OnWake() override;

  protected:
    explicit BaseSkillHero(HeroCast cast) : cast(cast) {}
    // Only for a skill that is learned.
    virtual void ReadLevel() {}
    virtual void OnCastBegin() {}
    virtual void OnCastEvent() {}
    // Death or another clip has cut the cast off before its event. It must not play a clip.
    virtual void OnBroken() {}
    // The clip of the next cast, for skills that have several; and how it is played.
    virtual std::string_view Animation() { return cast.animation; }
    virtual float PlayAnimation(std::string_view clip);  // answers how long it lasts

    // Once, however often it is called.
    template <class T, class... Args>
    void Listen(Signal<Args...>& signal, void (T::*method)(Args...)) {
        const Callback<Args...> handler(static_cast<T*>(this), method);
        signal -= handler;
        signal += handler;
    }
    float Param(std::string_view column) const { return skillData ? skillData->GetParam(column, Level) : 0; }
    float Share(std::string_view column) const {
        return skillData ? skillData->GetParam(column, Level, true) : 0;
    }

  private:
    void Cast(bool isOrdered);
    void HandleAnimationEvent(std::string_view name);
    Routine EndSkillAfter(float timeOut, bool isOrdered);
    void GiveBackHero(bool isOrdered);

    HeroCast cast;
    bool hasCooldown = false;
    bool isCasting = false;  // its event is still to come
    RoutineId casterHold = 0;
    bool holdsForOrder = false;
    double endTimeCooldown = 0;  // game time
};

// The pools of skill objects.
class SkillHeroSpawner : public Component {
  public:
    static void Describe(Type<SkillHeroSpawner>& t) { t.Base<Component>(); }
    static SkillHeroSpawner* Instance() { return instance.Get(); }

    // Inactive; the caller sets it up. None, with a line in the log, when there is no such template.
    BaseSkillHero* TakeSkill(int id);
    void ReturnSkill(BaseSkillHero* skill);
    BaseSkillHero* InstantiateSkill(int id);
    void OnWake() override { instance = this; }

  private:
    static inline Ref<SkillHeroSpawner> instance;
    std::map<int, std::vector<Ref<BaseSkillHero>>> map;  // the first one back is the first one out
};
