/*
 * Shows what has been levelled up and freezes the game meanwhile. OnSet picks the row by the type
 * of the data, and SetData fills it and keeps the callback and the kind of moment. OnDisable sets
 * time going again and then hands on to the callback or, without one, to the rating question.
 */
#include "progression/heroes/level_up_scene.h"

#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/sound/outcome_sound.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/growing_list.h"
#include "home/rating.h"
#include "player/base_user.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(HeroLevelUpItemUI);
REGISTER_COMPONENT(LevelUpScene);

void HeroLevelUpItemUI::Describe(Type<HeroLevelUpItemUI>& t) {
    t.Base<Component>();
    t.Field("heroImg", &HeroLevelUpItemUI::heroImg);
    t.Field("levelLb", &HeroLevelUpItemUI::levelLb);
}

void HeroLevelUpItemUI::SetData(const HeroItem* hero) {
    // A missing hero leaves the slot as it was.
    if (!hero) return;
    heroImg->sprite = Sprite::Find(PathUtils::HeroIcon(hero->id, hero->GetSkinSelectedId()));
    levelLb->SetText(Wording::Number(hero->level));
}

void LevelUpScene::Describe(Type<LevelUpScene>& t) {
    t.Base<SSController>();
    t.Field("heroGo", &LevelUpScene::heroGo);
    t.Field("runeGo", &LevelUpScene::runeGo);
    t.Action("OnClickBtnOk", &LevelUpScene::OnClickBtnOk);
}

void LevelUpScene::OnSet(const Data& data) {
    // Both rows are hidden first, so data of neither type shows none of them.
    heroGo->SetActive(false);
    runeGo->Object().SetActive(false);
    if (data.Is<HeroLevelUpData>()) SetData(data.Get<HeroLevelUpData>());
    if (data.Is<RuneLevelUpData>()) SetData(data.Get<RuneLevelUpData>());
}

void LevelUpScene::SetData(const HeroLevelUpData& data) {
    heroGo->SetActive(true);
    moment = RatingType::HERO_UP_LEVEL;
    Fill<HeroLevelUpItemUI>(*heroGo, data.heroes, [](HeroLevelUpItemUI& slot, int id) {
        slot.SetData(BaseUser::Instance().ProgressData.GetHeroItem(id));
    });
    callback = data.Callback;
    // After a battle; in the hero's room it was heard as soon as the player had paid.
    if (callback) OutcomeSound::LevelGained();
}

void LevelUpScene::SetData(const RuneLevelUpData& data) {
    runeGo->SetData(data.Runes, {}, false);
    moment = RatingType::RUNE_ENHANCE;
    callback = data.Callback;
}

void LevelUpScene::OnEnable() {
    // Kept so that OnDisable can give back the speed found here, whatever it was.
    timeScale = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
}
void LevelUpScene::OnDisable() {
    // Time runs again before the callback, which is emptied as it is called and so runs once.
    TimeManager::SetTimeScale(timeScale);
    // A battle goes on to its result; elsewhere he may be asked how he likes the game.
    if (callback)
        std::exchange(callback, {})();
    else
        RatingService::Instance().Ask(moment);
}
