// Lets the player choose his language, or a country, from their flags.
//
//     SSSceneManager::Instance().PopUp(SceneNameConstants::SELECT_LANGUAGE,
//     SelectLanguageData::OfThisBuild());
#pragma once
#include "framework/scene/scene_controller.h"

enum class SelectLanguageType { SetLanguage, SetCountry };

struct SelectLanguageData {
    std::vector<std::string> list;  // codes of languages, or of countries
    int SplitCount = 3;             // in a row
    SelectLanguageType type = SelectLanguageType::SetLanguage;
    Callback<const std::string&> callback;  // told the chosen country

    static SelectLanguageData OfThisBuild();
};

// One flag, with the language's own name for itself.
class LanguageItemItemUI : public Component {
  public:
    Ref<Image> _flagImage;
    Ref<Label> _titleText;
    Ref<SceneObject> _selectGlow;
    Event<int> OnClick;  // the place in the list
    static void Describe(Type<LanguageItemItemUI>& t);

    void Init(const std::string& code, int index, SelectLanguageType type);
    void OnChooseLanguageButtonClick() { OnClick(_index); }

  private:
    int _index = 0;
};

class SelectLanguageScene : public SSController {
  public:
    Ref<RecycledList> scroller;
    static void Describe(Type<SelectLanguageScene>& t);

    void OnSet(const Data& data) override;
    void OnShow() override;
    void SelectLanguage(int index);

  private:
    SelectLanguageData data;
};
