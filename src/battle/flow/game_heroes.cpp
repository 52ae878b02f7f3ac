// How heroes come into a battle, and what is told of them when it ends.
#include "battle/flow/check_condition_service.h"
#include "battle/flow/game_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/ui_manager.h"
#include "data/names/tags_layers.h"
#include "data/records/power_items.h"
#include "framework/events/battle_events.h"

void GameController::PreloadHero(int heroId) {
    if (HeroSpawner* heroes = HeroSpawner::Instance()) heroes->PreloadHero(heroId);
}

void GameController::PreLoadPowerItem() { PreloadHero(PowerUpItemData::HeroId); }

void GameController::HandleFinishLoadHeroData() {
    HeroSpawner* heroes = HeroSpawner::Instance();
    if (!heroes) return;
    const std::vector<SceneObject*> places = Scene().FindTagged(TagConstants::HERO_POINT);
    for (size_t i = 0; i < StartGameData::selectedHeroes.size(); ++i) {
        BaseHero* hero = heroes->GetHero(StartGameData::selectedHeroes[i]);
        EventManager::OnNewHeroSpawned(hero);
        if (!hero) continue;
        if (!places.empty()) hero->SetPosition(places[i < places.size() ? i : 0]->WorldPosition());
        hero->Object().SetActive(true);
        hero->InitHero(true);
    }
}

void GameController::HandleNewHeroSpawned(BaseUnit* unit) {
    auto* hero = dynamic_cast<BaseHero*>(unit);
    if (!hero) return;
    hero->CanAutoAttack = canAutoAttack;
    if (!managerUI) return;
    for (const Ref<HeroButton>& button : managerUI->listBtnHero) {
        if (button->hero) continue;
        button->SetMyHero(hero);
        if (hero->movementModule) hero->movementModule->btnHeroUI = button;
        if (hero->skillModule) hero->skillModule->btnSkillUI = button->mySkill;
        return button->Object().SetActive(true);
    }
}

std::vector<RewardGamePlayData::Hero> GameController::GetHeroesOfBattle() const {
    std::vector<RewardGamePlayData::Hero> heroes;
    if (HeroSpawner* spawner = HeroSpawner::Instance())
        for (int id : StartGameData::selectedHeroes)
            if (const BaseHero* hero = spawner->GetHeroActive(id))
                heroes.push_back({id, static_cast<int>(hero->exp_), hero->level});
    return heroes;
}

// Heroes who come later than the first wave deal damage for no record.
void CheckConditionService::HandleNewWaveStarted(int wave) {
    if (wave != 0) return;
    listHeroDealDamage.clear();
    if (!HeroSpawner::Instance()) return;
    for (BaseHero* hero : HeroSpawner::Instance()->GetListHeroActive()) {
        hero->OnDealDamage -= {this, &CheckConditionService::HandleHeroDealDamage};
        hero->OnDealDamage += {this, &CheckConditionService::HandleHeroDealDamage};
    }
}
