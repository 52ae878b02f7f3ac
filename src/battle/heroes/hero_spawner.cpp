/*
 * Heroes move between two lists here, those on the field and those idle. Taking one prefers an
 * idle hero with that id and builds a new one from his template only when there is none; returning
 * him puts him back among the idle, to be taken again.
 */
#include "battle/heroes/hero_spawner.h"

#include <algorithm>

#include "battle/heroes/base_hero.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "player/base_user.h"

REGISTER_COMPONENT(HeroSpawner);

void HeroSpawner::OnWake() { instance = this; }

static auto FindHero(const std::vector<Ref<BaseHero>>& heroes, int id) {
    return std::find_if(heroes.begin(), heroes.end(),
                        [&](const Ref<BaseHero>& hero) { return hero && hero->id == id; });
}

BaseHero* HeroSpawner::TakeHero(int id) {
    BaseHero* hero = nullptr;
    if (auto idle = FindHero(idleHeroes, id); idle != idleHeroes.end()) {
        hero = idle->Get();
        idleHeroes.erase(idle);
    } else {
        hero = InstantiateHero(id);
    }
    if (hero) heroesOnField.push_back(hero);
    return hero;
}

// The skin worn at this moment picks the template. A hero who comes from the idle list skips this
// step, so he keeps the model he was made with.
BaseHero* HeroSpawner::InstantiateHero(int id) {
    const std::string path = TemplatePaths::Hero(id, BaseUser::Instance().Accessories.GetSkinIdCurrent(id));
    SceneObject* model = FindTemplate(path);
    if (!model || !model->Get<BaseHero>()) {
        Log::Error("[Hero] the template " + path + " is missing or holds no BaseHero");
        return nullptr;
    }
    SceneObject& made = model->Instantiate(Object());
    made.SetActive(false);
    return made.Get<BaseHero>();
}

BaseHero* HeroSpawner::HeroOnField(int id) const {
    auto hero = FindHero(heroesOnField, id);
    return hero == heroesOnField.end() ? nullptr : hero->Get();
}

std::vector<BaseHero*> HeroSpawner::LivingHeroes() const {
    std::vector<BaseHero*> heroes;
    for (const Ref<BaseHero>& hero : heroesOnField)
        if (hero && !hero->isDead) heroes.push_back(hero.Get());
    return heroes;
}

// Null, or a hero who is not on the field, is ignored: PreloadHero may pass on a failed TakeHero,
// and nobody becomes idle twice.
void HeroSpawner::ReturnHero(BaseHero* hero) {
    auto active = std::find(heroesOnField.begin(), heroesOnField.end(), hero);
    if (!hero || active == heroesOnField.end()) return;
    heroesOnField.erase(active);
    hero->Object().SetActive(false);
    hero->Object().EndLives();
    hero->SetVisible(true);
    // Otherwise LivingHeroes would pass him over when he is next taken.
    hero->isDead = false;
    idleHeroes.push_back(hero);
}

void HeroSpawner::PreloadHero(int heroId) { ReturnHero(TakeHero(heroId)); }
