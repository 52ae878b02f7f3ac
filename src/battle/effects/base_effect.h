// What a battle shows for a moment: flashes, impacts, rising numbers. Each is taken from the pool by its
// number, set up, started with Init(), and goes back by itself after its time.
#pragma once
#include <set>

#include "engine/draw/draw.h"
#include "engine/scene/object.h"
#include "engine/scene/singleton.h"

class BaseUnit;
class Particles;
class Presence;
class Puppet;
class SpriteAnimator;

inline constexpr float UNTIL_REMOVED = -1;  // until its owner ends it

class BaseEffect : public Component {
  public:
    static void Describe(Type<BaseEffect>& t);

    int id = 0;          // the number of its template and its pool
    float liveTime = 0;  // seconds after Init; 0 or less: until somebody returns it
    bool isSingleton = false;
    bool hasFadeAnim = false;
    // None: the first on its object or below.
    Ref<SpriteAnimator> myAnim;
    Ref<SpriteRenderer> myRenderer;
    Ref<Particles> particle;
    bool isInPool = false;  // it lies in its pool

    // Before each use: clears what the last one left.
    virtual void PoolReset() {}
    virtual void Init(Vec2 position);
    virtual void Init();
    // It ends so many seconds from now, whatever its `liveTime`.
    void EndIn(float seconds);
    virtual void ReturnEffect();
    virtual void SetSize(float size);
    virtual void SetSize(float x, float y) { Object().SetScale({x, y}); }
    virtual void SetPosition(Vec2 position);
    virtual void SetDirection(bool isMirrored);
    virtual void SetTime(float time) { liveTime = time; }
    void SetData(float time, Vec2 position, bool isMirrored, float size);
    void Mirror(bool flip);
    void SetRotation(float degrees) { Object().SetRotation(degrees); }
    void ReturnToPool() { ReturnEffect(); }
    void Fade();
    void OnWake() override;
    void OnDisable() override;

  protected:
    // As far beside its place and in front as the unit that it hangs on, and smaller in a crowd if it may be.
    void DrawWith(const BaseUnit& unit);

  private:
    Ref<Presence> presence;
    bool _isMirrored = false;

  public:
    // ---- nobody calls these at present ----
    virtual void DelayPushEffect();  // after a second
    bool IsMirrored() const { return _isMirrored; }
    void SetVisible(bool visible);
};

// The pool of all effects of a battle.
class EffectSpawner : public Component {
  public:
    static constexpr int MAX_NUMBER_EFFECT = 500;
    static EffectSpawner* Instance() { return instance.Get(); }

    // Ready to be set up. Where a template does not exist, the log names it, and an effect without a look
    // does the work.
    BaseEffect* TakeEffect(int id) { return Take(id, ComponentTypeOf<BaseEffect>()); }
    // The same as the class that the caller expects; none, with a line in the log, when it is another.
    template <class T>
    T* TakeEffect(int id) {
        BaseEffect* effect = Take(id, ComponentTypeOf<T>());
        if (T* found = dynamic_cast<T*>(effect)) return found;
        ReportKind(id, TypeName<T>());
        ReturnEffect(effect);
        return nullptr;
    }
    void ReturnEffect(BaseEffect* effect);

    void OnWake() override;

  private:
    BaseEffect* Take(int id, const ComponentType& kind);
    static void ReportKind(int id, std::string_view wanted);
    static inline Ref<EffectSpawner> instance;
    std::vector<std::vector<BaseEffect*>> poolEffect;  // who came back first goes first
    int numberEffect = 0;                              // out of the pool
    std::set<int> missing;                             // the log has named them

  public:
    // ---- nobody calls these at present ----
    void PushAllEffectActive();
};
