/*
 * Fills a popup with a grid of flags and acts on the one that is pressed. OnSet takes the request,
 * OnShow turns its list into cells, and a pressed cell reports its place to SelectLanguage, which
 * finds the code again by that index. One popup serves two requests: a country is only handed to
 * the caller's callback, while a language is stored in the player's settings, passed to the player
 * service and followed by the main menu.
 */
#include "home/select_language.h"

#include "cloud/player_service.h"
#include "data/build_settings.h"
#include "data/names/scene_names.h"
#include "data/records/languages.h"
#include "engine/core/strings.h"
#include "framework/content/resource_paths.h"
#include "framework/device/device.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(LanguageItemItemUI);
REGISTER_COMPONENT(SelectLanguageScene);

// An unknown code gives nullopt instead of a default, so that Init can lock the button while
// SelectLanguage falls back to English.
static std::optional<LanguageType> FindLanguage(const std::string& code) {
    int number = 0;
    if (!NamesOf(LanguageType{}).Find(code, number)) return std::nullopt;
    return static_cast<LanguageType>(number);
}

SelectLanguageData SelectLanguageData::OfThisBuild() {
    SelectLanguageData data;
    data.list = BuildSettings::Instance().GetLanguageList();
    return data;
}

// ---- one flag ----

void LanguageItemItemUI::Describe(Type<LanguageItemItemUI>& t) {
    t.Base<Component>();
    t.Field("_flagImage", &LanguageItemItemUI::_flagImage);
    t.Field("_titleText", &LanguageItemItemUI::_titleText);
    t.Field("_selectGlow", &LanguageItemItemUI::_selectGlow);
    t.Action("OnChooseLanguageButtonClick", &LanguageItemItemUI::OnChooseLanguageButtonClick);
}

void LanguageItemItemUI::Init(const std::string& code, int index, SelectLanguageType type) {
    _index = index;
    const std::optional<LanguageType> language = FindLanguage(code);
    const bool isLanguage = type == SelectLanguageType::SetLanguage;
    // An empty optional equals no language, so an unknown code does not glow. Neither does a
    // country, even when its code reads like that of the current language.
    _selectGlow->SetActive(isLanguage && language == BaseUser::Instance().SettingData.Language());
    if (!isLanguage) {
        _flagImage->sprite = Sprite::Find(PathUtils::CountryImagePath(Lowercase(code)));
        return;
    }
    _flagImage->sprite =
        Sprite::Find(PathUtils::LanguageIcon(static_cast<int>(language.value_or(LanguageType::en))));
    for (const LanguageData* row : BaseData::Instance().GetTableRows<TableKind::Language>())
        if (row->code == code) _titleText->SetText(row->language);
    // One that this platform does not offer is shown all the same.
    const BuildSettings& build = BuildSettings::Instance();
    const auto& offered = DeviceUtils::IsAndroid() ? build.languageOpen : build.languageOpenIOS;
    // The optional is tested first, because it must not be dereferenced for an unknown code.
    Get<Selectable>()->isInteractable =
        language && std::find(offered.begin(), offered.end(), *language) != offered.end();
}

// ---- the popup ----

void SelectLanguageScene::Describe(Type<SelectLanguageScene>& t) {
    t.Base<SSController>();
    t.Field("scroller", &SelectLanguageScene::scroller);
}

void SelectLanguageScene::OnSet(const Data& given) {
    if (given.Is<SelectLanguageData>()) data = given.Get<SelectLanguageData>();
}

void SelectLanguageScene::OnShow() {
    // Without codes or columns there is no grid to lay out, so the popup closes with an error
    // notice instead.
    if (data.list.empty() || data.SplitCount <= 0)
        return Close(false, {nullptr, "error", [] { Popups::ShowNotifyError(); }});
    scroller->columns = data.SplitCount;
    scroller->count = [this] { return static_cast<int>(data.list.size()); };
    // A cell can be filled more than once. Without the Clear before the +=, it would collect
    // handlers and one press would choose several times.
    scroller->fill = [this](int index, SceneObject& cell) {
        auto& item = *cell.Get<LanguageItemItemUI>();
        item.Init(data.list[static_cast<size_t>(index)], index, data.type);
        item.OnClick.Clear();
        item.OnClick += {this, &SelectLanguageScene::SelectLanguage};
    };
    scroller->Reload();
}

void SelectLanguageScene::SelectLanguage(int index) {
    const std::string& code = data.list[static_cast<size_t>(index)];
    if (data.type == SelectLanguageType::SetCountry) {
        data.callback(code);
        return Close();
    }
    // Stored before the close, because the menu opened by the callback below reads the language
    // anew.
    BaseUser::Instance().SettingData.SetLanguage(FindLanguage(code).value_or(LanguageType::en));
    PlayerService::UpdateUserInfoFromLanguage(code);
    GameAnalytics::ButtonClick("language", code, 0);
    Close(false, {nullptr, "main menu", [] {
                      // Opened again, it reads everything in the new language.
                      SSSceneManager& scenes = SSSceneManager::Instance();
                      if (scenes.GetCurrentScreen() == SceneNameConstants::MAIN_MENU)
                          scenes.Reset();
                      else
                          scenes.Screen(SceneNameConstants::MAIN_MENU);
                  }});
}
