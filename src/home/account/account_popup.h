// Who the player is, and his game in the cloud: here he signs in and out, names himself, backs up and
// restores.
#pragma once
#include "cloud/ownership.h"
#include "framework/scene/scene_controller.h"

class BackupRestorePopupScene : public SSController {
  public:
    Ref<Label> TierLb, HeroNumberLb, NameUserlb, versionLabel, userIdLabel;
    Ref<Image> CountryImg, tierIcon;
    Ref<SceneObject> btnLogin, btnLogout, btnSave, btnLoad, btnDelete, btnLoadID, btnCopy;
    Ref<SceneObject> btnEarlier;  // only while there are other games of his
    Ref<SceneObject> LbLoginAndroid, LbLoginIos;
    Ref<Label> hint;  // what the buttons below it are for
    static void Describe(Type<BackupRestorePopupScene>& t);

    void OnEnable() override;
    void OnDisable() override;
    // It opens with what the device knows, so that it is never blank while the cloud takes its time.
    void OnSet(const Data&) override { LoadUI(); }
    void OnShow() override;
    void LoadUI();

    void StartSignIn();
    void StartSignOut();
    void StartDeletion();
    void OnClickBackupBtn();
    void OnClickRestoreBtn();
    void OnClickLoadIDBtn();
    void OnClickEarlier();
    void OnClickSetNameBtn();
    void CopyToClipboardUID();

  private:
    void ShowAccountButtons();
    void Refresh(bool);
    void SendUnsent(size_t next);
    void AskToSignOut(bool isSaved);
    void AskToDelete(const std::vector<SavedGame>& games);
    void OnSignedOut();
    void LookForEarlierGames();
    void ShowEarlierGames(size_t index, const Action& neither = {});
    std::vector<SavedGame> earlier;
    bool hasDecided = false;  // to sign out, for the game that waits here

  public:
    // ---- nobody calls these at present ----
    void RenameInCloud(const std::string& userName);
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

// Sets the game on this device beside another of his, mostly the one in the cloud.
class RequirePopupBackupScene : public SSController {
  public:
    Ref<Label> nameDev, nameServ, numRubyDev, numRubyServ, numTopazDev, numTopazServ;
    Ref<Image> countryImgDev, countryImgServ;
    Ref<Label> mapDev, mapServ, heroesDev, heroesServ, playedDev, playedServ;
    Ref<Label> titleDev, titleServ, exit, hint;
    GameChoiceData data;
    static void Describe(Type<RequirePopupBackupScene>& t);

    void OnSet(const Data& given) override;
    void OnDisable() override;
    void LoadUI();
    void OnClickDevice() { Answer(true); }
    void OnClickCloud() { Answer(false); }
    void OnClickNeither();

  private:
    void Answer(bool isDevice);
    std::optional<bool> answer;
};
