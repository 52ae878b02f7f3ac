// What stands around the map of the world.
#pragma once
#include "engine/canvas/canvas.h"

// The folded menu at the right edge, with what one needs less often.
class WorldmapOtherItemUI : public Component {
  public:
    Ref<SceneObject> otherGo;    // the open menu
    Ref<SceneObject> items;      // in it
    Ref<SceneObject> btnDownGo;  // opens it
    static void Describe(Type<WorldmapOtherItemUI>& t);
    void OnStart() override;
    void OnDisable() override { OnClickHideOther(); }
    void OnClickShowOther() { Show(true); }
    void OnClickHideOther() { Show(false); }

  private:
    void Show(bool isOpen);
};

// The player's name and flag.
class UserInfoUI : public Component {
  public:
    Ref<Label> nameLb;
    Ref<Image> countryImg;
    static void Describe(Type<UserInfoUI>& t);
    void OnEnable() override;
    void OnDisable() override;
    void OnClickBtnBackupRestore();

  private:
    void Refresh();
};
