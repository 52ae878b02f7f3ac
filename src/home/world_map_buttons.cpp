#include "home/world_map_buttons.h"

#include "data/names/scene_names.h"
#include "framework/content/resource_paths.h"
#include "framework/device/device.h"
#include "framework/events/battle_events.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(WorldmapOtherItemUI);
REGISTER_COMPONENT(UserInfoUI);

void WorldmapOtherItemUI::Describe(Type<WorldmapOtherItemUI>& t) {
    t.Base<Component>();
    t.Field("otherGo", &WorldmapOtherItemUI::otherGo);
    t.Field("items", &WorldmapOtherItemUI::items);
    t.Field("btnDownGo", &WorldmapOtherItemUI::btnDownGo);
    t.Action("OnClickShowOther", &WorldmapOtherItemUI::OnClickShowOther);
    t.Action("OnClickHideOther", &WorldmapOtherItemUI::OnClickHideOther);
}

void WorldmapOtherItemUI::OnStart() { Show(false); }

void WorldmapOtherItemUI::Show(bool isOpen) {
    bool hasItems = false;
    for (int i = 0; i < items->ChildCount(); ++i) hasItems |= items->Child(i).IsSelfActive();
    otherGo->SetActive(isOpen && hasItems);
    btnDownGo->SetActive(!isOpen && hasItems);
}

void UserInfoUI::Describe(Type<UserInfoUI>& t) {
    t.Base<Component>();
    t.Field("nameLb", &UserInfoUI::nameLb);
    t.Field("countryImg", &UserInfoUI::countryImg);
    t.Action("OnClickBtnBackupRestore", &UserInfoUI::OnClickBtnBackupRestore);
}

void UserInfoUI::OnEnable() {
    Refresh();
    EventManager::OnUserInfoChange += {this, &UserInfoUI::Refresh};
}
void UserInfoUI::OnDisable() { EventManager::OnUserInfoChange -= {this, &UserInfoUI::Refresh}; }

void UserInfoUI::Refresh() {
    const UserInfo& user = BaseUser::Instance().UserInfoData;
    nameLb->SetText(!user.name.empty()          ? user.name
                    : !user.google_name.empty() ? user.google_name
                                                : Device::Instance().Name());
    const std::string flag = PathUtils::CountryImagePath(user.country);
    countryImg->Object().SetActive(Sprite::Has(flag));
    if (Sprite::Has(flag)) countryImg->sprite = Sprite::Find(flag);
}

void UserInfoUI::OnClickBtnBackupRestore() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::BACKUP_RESTORE_POPUP);
}
