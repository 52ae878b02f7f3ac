// Beside a touched gate: who comes through it next, and how many.
#pragma once
#include "data/map_table.h"
#include "engine/canvas/canvas.h"

class WaveInfoUnit : public Component {
  public:
    static void Describe(Type<WaveInfoUnit>& t);
    int id = 0;  // of the enemy
    Ref<Image> icon;
    Ref<Label> quantity;
    void Init(int enemyId, int count);
    void Reset() { Object().SetActive(false); }
};

class WaveInfoManager : public Component {
  public:
    static void Describe(Type<WaveInfoManager>& t);

    Ref<WaveInfoUnit> unitTemplate;           // copied for each kind of enemy
    std::vector<Ref<WaveInfoUnit>> listUnit;  // those that are shown
    // Enemies of the next wave and their number, in the order in which the wave first brings them.
    using Quantities = std::vector<std::pair<int, int>>;

    void ShowWaveInfo(const std::vector<int>& gates);
    Quantities GetEnemyQuantities(const std::vector<int>& gates) const;

  private:
    void ShowKinds(const Quantities& kinds);

  public:
    // ---- nobody calls these at present ----
    // Of one gate alone, in the order of their ids.
    void ShowWaveInfo(int gate);
};
