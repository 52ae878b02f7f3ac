#include "progression/heroes/level_up_scene.h"

#include "framework/content/resource_paths.h"
#include "framework/time/game_clock.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"

REGISTER_COMPONENT(LevelUpScene);

void LevelUpScene::Describe(Type<LevelUpScene>& t) {
    t.Base<SSController>();
    t.Field("heroGo", &LevelUpScene::heroGo);
    t.Action("OnClickBtnOk", &LevelUpScene::OnClickBtnOk);
}

void LevelUpScene::OnSet(const Data& data) {
    const auto given = data.GetOr(HeroLevelUpData());
    callback = given.Callback;
    Fill<SceneObject>(*heroGo, given.heroes, [](SceneObject& card, int id) {
        const Info& info = BaseUser::Instance().InfoData;
        card.FindByName("picture")->Get<Image>()->sprite =
            Sprite::Find(PathUtils::HeroIcon(id, BaseUser::Instance().Accessories.GetSkinIdCurrent(id)));
        card.FindByName("number")->Get<Label>()->SetText(std::to_string(info.GetLevelHero(id)));
    });
}

void LevelUpScene::OnEnable() {
    timeScale = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
}
void LevelUpScene::OnDisable() {
    TimeManager::SetTimeScale(timeScale);
    std::exchange(callback, {})();
}
