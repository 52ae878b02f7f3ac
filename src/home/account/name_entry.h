// Lets the player choose the name and the flag under which the others see him.
#pragma once
#include "framework/scene/scene_controller.h"

struct TournamentSetNameData {
    std::string languageCode = {};
    Callback<bool> callback = {};  // whether a name was saved
};

// That of no country for a code that is none: codes come from other players too.
const Sprite* CountryFlag(std::string_view code);

// Whether what he has written is neither too short nor too long, as the cloud and the phones' keyboards
// count: in units of 16 bits.
bool HasLength(std::string_view text, int least, int most);

class TournamentSetNameScene : public SSController {
  public:
    Ref<InputField> inputField;
    Ref<Image> countryCodeImg;
    static void Describe(Type<TournamentSetNameScene>& t);

    void OnSet(const Data& data) override;
    void OnHide() override { std::exchange(OnClick, {})(isOk); }
    void OnClickBtnCountry();
    void OnClickBtn(bool isSure);

  private:
    void OnClickOk() { OnClickBtn(true); }
    void OnClickCancel() { OnClickBtn(false); }
    void HandleOnSelectCountryCode(const std::string& code);
    void Save(bool isSignedIn);

    Callback<bool> OnClick;
    bool isOk = false;
    std::string country;
};
