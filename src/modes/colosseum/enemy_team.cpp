/*
 * Shows a stage's enemies as figures under its own object. ShowTeamEnemy reads the stage's map,
 * replaces the figures and sorts them by depth, while AppearSoon hides and reveals them each time
 * the component is enabled. Both share areHere, so figures built during the wait stay hidden until
 * it ends.
 */
#include "modes/colosseum/enemy_team.h"

#include "data/base_data.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "modes/shared/enemy_anim_item.h"
#include "modes/shared/figure_order.h"

REGISTER_COMPONENT(EnemyTeam);

void EnemyTeam::ReadMapColosseum(const MapFile& text) {
    // A text that cannot be read turns into an empty list, which ShowTeamEnemy treats like a stage
    // without enemies.
    colosseumMapData = ReadMapData::ReadMapColosseum(text).value_or(MapTable()).colosseumMapData;
}

void EnemyTeam::ShowTeamEnemy(int stageId, int sortingOrder, float offsetX, float offsetY) {
    ReadMapColosseum(BaseData::Instance().colosseum_map_data.at(static_cast<size_t>(stageId)));
    if (colosseumMapData.empty()) return;
    // Runs backwards, so removing a child cannot shift those still to be visited.
    for (int i = Object().ChildCount(); i-- > 0;) Object().Child(i).Destroy();
    for (const ColosseumMapData& enemy : colosseumMapData) {
        const std::string path = TemplatePaths::UIEnemyColosseum(enemy.enemyId);
        const SceneObject* model = FindTemplate(path);
        if (!model) {
            Log::Error("[Colosseum] there is no template " + path);
            continue;
        }
        SceneObject& figure = model->Instantiate(Object());
        EnemyAnimItem* item = figure.Get<EnemyAnimItem>();
        if (!item) continue;
        item->SetDataEnemy(sortingOrder);
        figure.SetPosition({enemy.x - offsetX, enemy.y - offsetY});
        // Depth grows with the height on the field: y of -5 gives 0.5 and y of 5 gives 1.5. It
        // uses the map's own y, without the offset.
        figure.SetDepth((enemy.y + 10) / 10);
        // Multiplies the template's own scale instead of replacing it.
        figure.SetScale(figure.Scale() * item->scale);
    }
    SortByDepth(Object());
    // New figures take over the present state, or they would pop up before the wait is over.
    ShowAll(areHere);
}

void EnemyTeam::ShowAll(bool isShown) {
    areHere = isShown;
    for (int i = 0; i < Object().ChildCount(); ++i) Object().Child(i).SetActive(isShown);
}

// The wait is in real time, so a changed game speed does not stretch it.
Routine EnemyTeam::AppearSoon() {
    ShowAll(false);
    co_await RealSeconds(0.3f);
    ShowAll(true);
}
