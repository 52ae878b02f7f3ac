// A god in a play, in any battle:
//     god 1002 come      his arena takes the map's place, the heroes go to theirs, and he appears
//     god 1002 calm      he casts nothing until he is told to ("enemy 1002 cast 1")
//     god 1002 bar       a hero empties his bar
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/gods/god_base.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/map_controller.h"
#include "battle/ui/ui_manager.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"

static std::string LetGodCome(int id, const std::vector<BaseHero*>& heroes) {
    SceneObject* arena = FindTemplate(PrefabPathUtils::TrialOfGodsMap(id - EnemyIdConstants::ASURA_GOD));
    if (!arena) return "there is no such god";
    SceneObject& map = MapController::Instance()->Object();
    map.SetActive(false);
    arena->Instantiate(*map.Parent());
    const std::vector<SceneObject*> places = Scene().FindTagged(TagConstants::HERO_POINT);
    for (size_t i = 0; i < heroes.size(); ++i)
        heroes[i]->SetPosition(places[i * 4 % places.size()]->WorldPosition());
    FindTemplate("HealthBarGod")->Instantiate(UIManager::Instance()->Object());

    EnemySpawner::Instance()->SetEnemyType(LocalDataType::EnemyGod);
    BaseEnemy* god = PlaceGod(id, Scene().FindTagged("god").at(0)->WorldPosition());
    god->Object().SetActive(true);
    dynamic_cast<Deity&>(*god).Appear();
    for (BaseHero* hero : heroes) hero->StartAutoAttack();
    PostEvent(god, EventID::StartBattle);
    return "";
}

PLAY_STEP(god) {
    int id = 0;
    if (words.size() != 2 || !ParseNumber(words[0], id)) return "needs a god's id, and come, calm or bar";
    if (!HeroSpawner::Instance()) return "there is no battle";
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->GetListHeroActive();
    if (words[1] == "come") return LetGodCome(id, heroes);
    for (const Ref<BaseEnemy>& god : EnemySpawner::Instance()->poolEnemyActive) {
        if (god->id != id) continue;
        if (words[1] == "calm")
            for (const Ref<BaseSkillEnemy>& skill : god->skills) skill->SetReady(false);
        else if (words[1] == "bar" && !heroes.empty())
            god->EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::OTHER, heroes[0], god.Get()});
        else
            return "that cannot be done to him";
        return "";
    }
    return "he is not on the field";
}
