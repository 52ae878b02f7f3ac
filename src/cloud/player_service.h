// Makes sure that the player is signed in before he does something online, and tells the cloud who he is.
//
//     PlayerService::RequireSignIn({this, &Lobby::Enter}, false);
#pragma once
#include "engine/scene/singleton.h"
#include "framework/popups/popup_data.h"
#include "framework/scene/scene_controller.h"

struct PlayerService {
    struct ParamUserInfo {
        std::string name, country, language;
    };
    // Answers at once for a player who is signed in; anybody else is asked to. With `showPopupError` he is
    // told that it does not go without.
    static void RequireSignIn(Callback<bool> callback, bool showPopupError);
    static void UpdateUserInfo(const std::string& name, const std::string& country,
                               const std::string& language, Callback<bool> callback = {});
    static void UpdateUserInfoFromLanguage(const std::string& code);
};

// The same gate for the games service alone, without the cloud's account.
class LoginController final : public Singleton<LoginController> {
  public:
    // Runs the action as soon as he is signed in there.
    void Login(Action action);
    void Callback() { callback(); }

  private:
    void OnAnswer(bool isSure);
    void OnLogin(bool isDone);
    Action callback;
};

class RequirePopupLoginScene : public SSController {
  public:
    Ref<SceneObject> googleLogin, appleLogin;
    Ref<Label> text;
    static void Describe(Type<RequirePopupLoginScene>& t);

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnSet(const Data& given) override;
    void LoginGG();
    void LoginApple();
    void OnClose() { Close(); }

  private:
    void OnSignedIn(bool isGoingOn);
    RequirePopLoginData data;
    bool isOk = false;

  public:
    // ---- nobody calls these at present ----
    void LoginFB() {}
    void LoginGP() {}
};

// In a build for testing: puts any player's backup on this device.
class LoadUserByIDScene : public SSController {
  public:
    Ref<InputField> inputField;
    static void Describe(Type<LoadUserByIDScene>& t);
    void OnClickBtn();
};
