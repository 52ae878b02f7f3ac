// Who the player is, and his game in the cloud: here he signs in and out, names himself, backs up and
// restores.
#pragma once
#include "framework/scene/scene_controller.h"

class BackupRestorePopupScene : public SSController {
  public:
    Ref<Label> TournamentRanklb, HeroNumberLb, NameUserlb, versionLabel, userIdLabel;
    Ref<Image> CountryImg, rankIcon;
    Ref<SceneObject> btnLogin, btnLogout, btnSave, btnLoad, btnDelete, btnLoadID, btnCopy;
    Ref<SceneObject> LbLoginAndroid, LbLoginIos;
    Ref<Label> hint;  // what the buttons below it are for
    static void Describe(Type<BackupRestorePopupScene>& t);

    void OnEnable() override;
    void OnDisable() override;
    // It opens with what the device knows, so that it is never blank while the cloud takes its time.
    void OnSet(const Data&) override { LoadUI(); }
    void OnShow() override;
    void LoadUI();

    void LoginButton();
    void LogoutButton();
    void DeleteButton();
    void OnClickBackupBtn();
    void OnClickRestorBtn();
    void OnClickLoadIDBtn();
    void OnClickSetNameBtn();
    void CopyToClipboardUID();
    void UpdateDataAfterRestore(const std::string& userName);

  private:
    void ChangeButtonLogin();
    void Refresh(bool);
    void OnLogoutConfirmed(bool isSure);
    void OnSavedForLogout(bool isSaved);
    void OnDeleteConfirmed(bool isSure);
    void OnSignedOut();
    void UpdateUIRestoreComplete();
    bool isDisable = false;
};

// The plain way to restore, for who is signed in to the games service.
class RestorePopupScene : public SSController {
  public:
    Ref<Label> _tournamentRankText, _heroQuantityText, _userNameText;
    Ref<Image> _countryImage;
    static void Describe(Type<RestorePopupScene>& t);

    void OnShow() override;
    void OnRestoreButtonClick();
    void OnReNameButtonClick();
    void LoadUI();
};

struct RequirePopBackupData {
    Callback<bool> callbackBackup;
};

// Sets the game on this device beside the one in the cloud.
class RequirePopupBackupScene : public SSController {
  public:
    Ref<Label> nameDev, nameServ, numRubyDev, numRubyServ, numTopazDev, numTopazServ;
    Ref<Image> countryImgDev, countryImgServ;
    RequirePopBackupData data;
    static void Describe(Type<RequirePopupBackupScene>& t);

    void OnSet(const Data& given) override { data = given.GetOr(RequirePopBackupData{}); }
    void LoadUI();
};
