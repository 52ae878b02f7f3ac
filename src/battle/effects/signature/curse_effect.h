// The curse that the totems of Nyx lay on the player's units. It adds up: at one count its victim falls
// silent, at another it dies. Whoever is spared until a curse has run out begins anew.
#pragma once
#include "battle/effects/dynamic_effect.h"

// Somebody whose soul can leave the body. Such a soul is not cursed.
class ICanBeSoul {
  public:
    virtual bool IsSoulState() const = 0;
    virtual void SetSoul(bool value) = 0;
};

// What the skill of Nyx tells her totems and their curses.
struct NyxCurses final : Singleton<NyxCurses> {
    int IdCurseEffect = 404;
    float ratioChanceCurse = 0;  // of each bolt; 1 is always
    int StackSilence = 0;
    float TimeEffectSilence = 0;
    int StackDeath = 0;
    float TimeEffect = 0;  // of each curse

    void SetData(float chance, int stackSilence, float timeSilence, int stackDeath, float time);
    bool RollCurse() const;
    // How often this unit is cursed now.
    int& CountOf(BaseUnit* unit);
    void Clear() { counts.clear(); }

  private:
    std::vector<std::pair<LifeRef<BaseUnit>, int>> counts;
};

class CurseEffect final : public DynamicEffect {
  public:
    static void Describe(Type<CurseEffect>& t);
    const Sprite* _iconCurse = nullptr;  // one for each curse, between these two
    Ref<SceneObject> _start, _end;
    CurseEffect() { myType = EFFECT_TYPE::CURSE; }
    void InitEffect(BaseUnit* unit);
    void UpdateManually() override;

  protected:
    void End() override;

  private:
    void Kill();
    void CreateIconMark(int count);
    std::vector<Ref<SpriteRenderer>> _listMark;
    float _countTime = 0;  // left
};
