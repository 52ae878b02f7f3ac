#include "home/root_scene.h"

REGISTER_COMPONENT(RootScene);

void RootScene::Describe(Type<RootScene>& t) {
    t.Base<SSSceneManager>();
    t.Field("ShieldBg", &RootScene::ShieldBg);
}
