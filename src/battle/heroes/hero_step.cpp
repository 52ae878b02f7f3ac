// Heroes in a play:
//     hero 13 rune 11     from now on he wears a rune of that kind too, of the highest star
//     hero 13 skin 1      he joins the battle in that skin, with all his skills at their last level
//     hero 13 alone 1     the same, but all other heroes leave
//     hero 13 cast 2      he casts that one of his skills now; the player's, 0, at the enemy who came last
//     hero 13 health 30   a hit leaves him so many of a hundred
//     hero 13 stun 3      he can do nothing for so many seconds; also "freeze", and "silence" for his skills
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "data/build_settings.h"
#include "data/names/tags_layers.h"
#include "engine/play/play.h"
#include "engine/scene/world.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

static const char* CallHero(HeroSpawner& heroes, int id, int skin) {
    const std::vector<SceneObject*> places = World::Instance().FindTagged(TagConstants::HERO_POINT);
    BaseHero* hero = places.empty() ? nullptr : heroes.TakeHero(id);
    if (!hero) return "there is no such hero, or no place for him";
    EventManager::OnNewHeroSpawned(hero);
    if (hero->heroSkinComponent) hero->heroSkinComponent->SetId(skin);
    hero->SetPosition(places.back()->WorldPosition());
    hero->Object().SetActive(true);
    hero->LoadData();
    hero->skillModule->ForEachSkill(
        [](BaseSkillHero& skill) { skill.Learn(BuildSettings::Instance().LimitMaxSkillHero - 1); });
    hero->RefreshButtons();
    hero->InitHero(false);
    return hero->SkinId() == skin ? "" : "he has no such skin";
}

static void WearRune(int heroId, int kind) {
    RuneData& bag = BaseUser::Instance().Accessories.Runes;
    bag.AddRune(RuneItem(kind, 1, BuildSettings::Instance().LimitMaxStarRune, 0));
    bag.EquipRune(bag.GetAllRunes().back().uId, heroId, static_cast<int>(bag.GetHeroRunes(heroId).size()));
}

PLAY_STEP(hero) {
    int id = 0, number = 0;
    if (words.size() != 3 || !ParseNumber(words[0], id) || !ParseNumber(words[2], number))
        return "needs a hero's id, rune, skin, alone, cast, health, stun, freeze or silence, and a number";
    if (words[1] == "rune") return WearRune(id, number), "";
    HeroSpawner* heroes = HeroSpawner::Instance();
    if (!heroes) return "there is no battle";
    if (words[1] == "alone")
        for (const Ref<BaseHero>& other : std::vector(heroes->HeroesOnField()))
            heroes->ReturnHero(other.Get());
    if (words[1] == "skin" || words[1] == "alone") return CallHero(*heroes, id, number);
    BaseHero* hero = heroes->HeroOnField(id);
    if (!hero) return "he is not in this battle";
    if (words[1] == "health") {
        const float damage = hero->health - hero->maxHealth * static_cast<float>(number) / 100;
        hero->EventGetAttacked({damage, DamageType::DIRECT, AttackType::OTHER, nullptr, hero});
        return "";
    }
    const float seconds = static_cast<float>(number);
    if (words[1] == "stun") return SkillKit::Stun(hero, seconds), "";
    if (words[1] == "freeze") return SkillKit::Freeze(hero, seconds), "";
    if (words[1] == "silence") return SkillKit::Silence(hero, seconds), "";
    BaseSkillHero* skill = words[1] == "cast" ? hero->skillModule->GetSkill(number) : nullptr;
    if (!skill || skill->Level < 0) return "he has learned no such skill";
    if (number > 0) return skill->CastByItself(), "";
    const auto& enemies = EnemySpawner::Instance()->enemiesOnField;
    if (enemies.empty()) return "there is no enemy to aim at";
    hero->OrderSkill(enemies.back()->Position(), enemies.back().Get());
    return "";
}
