// The enemies of a stage as they will stand in the arena, for the screens before the fight. They come in a
// moment after their screen.
#pragma once
#include "data/map_table.h"
#include "engine/scene/object.h"

// Its children are their figures, in the units of a battle.
class EnemyTeam final : public Component {
  public:
    std::vector<ColosseumMapData> colosseumMapData;
    static void Describe(Type<EnemyTeam>& t) { t.Base<Component>(); }

    // A stage without enemies leaves those of the last one.
    void ShowTeamEnemy(int stageId, int sortingOrder, float offsetX, float offsetY);
    void ReadMapColosseum(const MapFile& text);
    void OnEnable() override { Start(AppearSoon()); }

  private:
    Routine AppearSoon();
    void ShowAll(bool isShown);
    bool areHere = false;
};
