/*
 * Shows a popup in which the player edits a name and picks a flag, and stores both once the cloud
 * has accepted them. OnSet fills in what is known of him, and the list of countries reports back
 * to HandleOnSelectCountryCode. OK leads through the sign-in to Save, which checks the length and
 * asks the cloud for the new name. Cancel closes at once. Either way OnHide hands isOk to whoever
 * opened the popup, so isOk has to be set before Close.
 */
#include "home/account/name_entry.h"

#include "cloud/cloud_wait.h"
#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "data/game_limits.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/core/strings.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "home/select_language.h"
#include "player/base_user.h"

REGISTER_COMPONENT(TournamentSetNameScene);

const Sprite* CountryFlag(std::string_view code) {
    const std::string flag = PathUtils::CountryImagePath(Lowercase(code));
    // Only a code of two characters with a picture of its own gets that picture: "DE" is looked up
    // as "de", while "deu" or an empty code ends at the unknown flag.
    return Sprite::Find(code.size() == 2 && Sprite::Has(flag) ? flag : "CountryImage/unknown");
}

bool HasLength(std::string_view text, int least, int most) {
    int units = 0;
    // A character above 0xFFFF takes a surrogate pair in UTF-16 and so counts twice: "ab" with one
    // emoji behind it makes 4 units, not 3. Both limits are themselves allowed.
    for (size_t at = 0; at < text.size();) units += NextCharacter(text, at) > 0xFFFF ? 2 : 1;
    return units >= least && units <= most;
}

void TournamentSetNameScene::Describe(Type<TournamentSetNameScene>& t) {
    t.Base<SSController>();
    t.Field("inputField", &TournamentSetNameScene::inputField);
    t.Field("countryCodeImg", &TournamentSetNameScene::countryCodeImg);
    t.Action("OnClickOk", &TournamentSetNameScene::OnClickOk);
    t.Action("OnClickCancel", &TournamentSetNameScene::OnClickCancel);
    t.Action("OnClickBtnCountry", &TournamentSetNameScene::OnClickBtnCountry);
}

void TournamentSetNameScene::OnSet(const Data& data) {
    isOk = false;
    OnClick = data.GetOr(TournamentSetNameData{}).callback;
    const UserInfo& info = BaseUser::Instance().UserInfoData;
    HandleOnSelectCountryCode(info.country.empty() ? UserInfo::countryCode : info.country);
    inputField->SetText(info.name);
}

void TournamentSetNameScene::OnClickBtnCountry() {
    SelectLanguageData choice;
    for (const auto& [code, name] : BaseData::Instance().countries) choice.list.push_back(code);
    choice.SplitCount = ConfigStatics::COUNTRY_MAX_NUMBER_PER_LINE;
    choice.type = SelectLanguageType::SetCountry;
    choice.callback = {this, &TournamentSetNameScene::HandleOnSelectCountryCode};
    SSSceneManager::Instance().PopUp(SceneNameConstants::SELECT_COUNTRY, choice);
}

void TournamentSetNameScene::HandleOnSelectCountryCode(const std::string& code) {
    // An empty code changes neither the flag nor the stored country, so the two stay in step.
    if (code.empty()) return;
    country = code;
    countryCodeImg->sprite = CountryFlag(code);
}

void TournamentSetNameScene::OnClickBtn(bool isSure) {
    if (!isSure) return Close();
    PlayerService::RequireSignIn({this, &TournamentSetNameScene::Save}, true);
}

void TournamentSetNameScene::Save(bool isSignedIn) {
    if (!isSignedIn) return;
    // Blanks around the name are cut before it is measured, so they neither help to reach the
    // least length nor get sent.
    const std::string name(Trim(inputField->text));
    constexpr int kLeast = ConfigStatics::TOURNAMENT_NAME_MIN_LENGTH,
                  kMost = ConfigStatics::TOURNAMENT_NAME_MAX_LENGTH;
    if (!HasLength(name, kLeast, kMost))
        return Popups::ShowNotifyPopup(
            LocalizeUtils::GetFormattedText(LocalizeKey::REQUIRE_INPUT_LENGTH, {kLeast, kMost}));

    const std::string language = ToText(BaseUser::Instance().SettingData.Language());
    // A name that the cloud takes late is his all the same, also when this popup is gone.
    auto hear = [name, language, chosen = country, popup = Ref<TournamentSetNameScene>(this),
                 wait = CloudWait(0, 10)](bool isDone) {
        wait.End();
        if (isDone) {
            // The local record changes only after the cloud has agreed, and takes the values
            // captured when he pressed OK, not what the popup holds by now.
            UserInfo& info = BaseUser::Instance().UserInfoData;
            info.name = name;
            info.country = chosen;
            info.language = language;
            info.QueueSave();
            EventManager::UserInfoChanged();
        }
        if (popup) {
            popup->isOk = isDone;
            popup->Close();
        }
        if (!isDone) Popups::ShowNotifyError();
    };
    PlayerCloud::Instance().Rename(name, country, language, {nullptr, "name", hear});
}
