// How heroes come into a battle, and what is told of them when it ends.
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/ui_manager.h"
#include "data/build_settings.h"
#include "data/names/tags_layers.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

// Keeps experience and level of the chosen heroes, for HeroesAtMaxLevel to compare with later. It
// has to run before the battle changes the saved values. An id without a HeroItem is left out.
void BaseGameController::NoteHeroes() {
    heroesPrevious.clear();
    for (int id : ChosenBattle::selectedHeroes)
        if (const HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(id))
            heroesPrevious.push_back({id, static_cast<int>(hero->exp), hero->level});
}

void BaseGameController::SaveHeroData(const BattleResult& data) {
    for (const BattleResult::Hero& fought : data.ListHero) {
        // A hero who was only lent learns nothing for later.
        if (BattleMode::Current().TrialRow(static_cast<HeroType>(fought.id))) continue;
        HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(fought.id);
        if (!hero) continue;
        // Saved values only rise, and each is compared for itself: a saved level 8 stays if the
        // battle reports 6.
        hero->exp = std::max(hero->exp, static_cast<float>(fought.Exp));
        hero->level = std::max(hero->level, fought.Level);
    }
}

// Picks who reached the highest level in this battle. If that is 10, a hero who went from 9 to 10
// is in, and one who began at 10 is not. The saved level must have arrived there too, so this
// belongs after SaveHeroData.
std::vector<BattleResult::Hero> BaseGameController::HeroesAtMaxLevel(
    const std::vector<BattleResult::Hero>& listHero) const {
    const int highest = BuildSettings::Instance().LimitMaxLevelHero;
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    std::vector<BattleResult::Hero> risen;
    for (const BattleResult::Hero& hero : listHero) {
        const auto before = std::ranges::find(heroesPrevious, hero.id, &BattleResult::Hero::id);
        // The first battle only lends that level.
        if (before != heroesPrevious.end() && before->Level < hero.Level && hero.Level == highest &&
            info.HasHero(hero.id) && info.GetLevelHero(hero.id) == highest)
            risen.push_back(hero);
    }
    return risen;
}

// The hero's index among the chosen ones. An id that was not chosen gives the size of the list,
// which PlaceHeroes has to expect.
size_t BaseGameController::HeroPoint(const BaseHero& hero) const {
    const std::vector<int>& chosen = ChosenBattle::selectedHeroes;
    return static_cast<size_t>(std::find(chosen.begin(), chosen.end(), hero.id) - chosen.begin());
}

void BaseGameController::PlaceHeroes() {
    const std::vector<SceneObject*> places = World::Instance().FindTagged(TagConstants::HERO_POINT);
    for (int id : ChosenBattle::selectedHeroes) {
        BaseHero* hero = HeroSpawner::Instance()->TakeHero(id);
        // Listeners are told before the null check and before the hero is placed or initialised,
        // so they must not rely on his position. HandleNewHeroSpawned bears a null, because the
        // cast then gives null as well.
        EventManager::OnNewHeroSpawned(hero);
        if (!hero) continue;
        const size_t point = HeroPoint(*hero);
        // With three places, a fourth hero has index 3 and shares place 0. On a map without places
        // he stays where the spawner left him.
        if (!places.empty()) hero->SetPosition(places[point < places.size() ? point : 0]->WorldPosition());
        hero->Object().SetActive(true);
        hero->InitHero(true);
        OnHeroPlaced(*hero);
    }
}

void BaseGameController::HandleNewHeroSpawned(BaseUnit* unit) {
    auto* hero = dynamic_cast<BaseHero*>(unit);
    if (!hero) return;
    hero->isHunting = startsHunting;
    if (!managerUI) return;
    for (const Ref<HeroButton>& button : managerUI->listBtnHero) {
        // The first button without a hero is taken. If all are taken, the hero fights without one.
        if (button->hero) continue;
        button->SetMyHero(hero);
        // The modules get the button in return, so hero and button can reach each other.
        if (hero->movementModule) hero->movementModule->btnHeroUI = button;
        if (hero->skillModule) hero->skillModule->btnSkillUI = button->mySkill;
        return button->Object().SetActive(true);
    }
}

// Follows the order of selectedHeroes and leaves out who is not on the field. Experience is cut to
// a whole number.
std::vector<BattleResult::Hero> BaseGameController::GetHeroesOfBattle() const {
    std::vector<BattleResult::Hero> heroes;
    if (HeroSpawner* spawner = HeroSpawner::Instance())
        for (int id : ChosenBattle::selectedHeroes)
            if (const BaseHero* hero = spawner->HeroOnField(id))
                heroes.push_back({id, static_cast<int>(hero->experience), hero->level});
    return heroes;
}

// Heroes who come later than the first wave deal damage for no record.
void BattleTally::HandleNewWaveStarted(int wave) {
    // The lowest gold so far moves to leastGoldBefore, and the new low starts from the gold in
    // hand at this moment.
    leastGoldBefore = std::exchange(leastGold, GamePlay::BattleState::Instance().Gold());
    if (wave != 0) return;
    listHeroDealDamage.clear();
    if (!HeroSpawner::Instance()) return;
    for (BaseHero* hero : HeroSpawner::Instance()->LivingHeroes()) {
        // Removed before it is added, so that a hero who is already listened to does not have his
        // damage counted twice.
        hero->OnDealDamage -= {this, &BattleTally::HandleHeroDealDamage};
        hero->OnDealDamage += {this, &BattleTally::HandleHeroDealDamage};
    }
}
