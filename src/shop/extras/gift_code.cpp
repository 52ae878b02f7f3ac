/*
 * Carries a typed code from the popup to the cloud and turns the answer into gifts. The popup
 * checks the length and hands the text to GiftCodeRequest, a service that holds the code until the
 * answer comes. There the gifts are given, noted under the code's id and saved, and only then is
 * the code reported to the cloud. That note lets a repeated answer be told from a new one, and it
 * also holds the answer's text, from which GiveAgain gives the gifts once more to a restored
 * player.
 */
#include "shop/extras/gift_code.h"

#include <nlohmann/json.hpp>

#include "cloud/auth.h"
#include "cloud/cloud_calls.h"
#include "cloud/game_remote_config.h"
#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "data/build_settings.h"
#include "data/game_limits.h"
#include "data/later_items.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"
#include "engine/core/strings.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/scene_manager.h"
#include "home/settings.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(GiftCodeScene);

namespace {

// Who has to sign in first touches the door again afterwards.
void OpenGiftCode() {
    // Signed in, the OpenGiftCode setting decides; signed out, only a test setup gets the popup at
    // once. A signed-in player with the setting off sees nothing happen, and the others are asked
    // to sign in.
    if (Auth::IsUserLoggedIn ? BuildSettings::Instance().OpenGiftCode : BuildSettings::Instance().IsTest)
        return SSSceneManager::Instance().PopUp(SceneNameConstants::GIFTCODE);
    if (Auth::IsUserLoggedIn) return;
    auto hear = [](bool isSignedIn) {
        if (isSignedIn) PlayerCloud::Instance().WithUserRecord({});
    };
    PlayerService::RequireSignIn({nullptr, "gift code", hear}, true);
}

const FeatureRow<SettingKind> kGiftCodeDoor{{
    .type = TypeBtnSetting::GiftCode,
    .action = OpenGiftCode,
    .order = 3,
    .button = "gift_code",
    .icon = "UI/gift",
    .text = "settings/gift_code",
    .isShown =
        [] {
            return GameRemoteConfig::Instance().GetValue(GameRemoteConfig::worldmap_setting_gift_code_enable,
                                                         false);
        },
}};

// The code that is on its way. It outlasts the popup: the cloud gives what it holds until it hears that this
// has arrived.
class GiftCodeRequest final : public Referable {
  public:
    GiftCodeRequest() { BaseUser::missesReceipt += {this, &GiftCodeRequest::GiveAgain}; }

    void Send(const std::string& newCode, GiftCodeScene& from) {
        // The exchange reads the old flag and raises it in one step. A second send must not get
        // past here: it would overwrite `code`, which Take still needs for the receipt and the
        // report.
        if (std::exchange(isUnderWay, true))
            return Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/cloud_slow"));
        popup = &from;
        code = newCode;
        SSSceneManager::Instance().ShowLoading(0, 2);
        CloudCalls::Instance().ActivateGiftCode(code, {this, &GiftCodeRequest::OnAnswer});
    }

  private:
    void OnAnswer(const Json& answer) {
        // Lowered before the answer is looked at, so that an error frees the way for the next code
        // too.
        isUnderWay = false;
        SSSceneManager::Instance().HideLoading();
        if (popup) popup->inputField->SetText("");
        if (answer.contains("Result")) Take(answer["Result"]);
        if (answer.contains("Error")) ShowError(answer["Error"].get<int>());
    }

    static bool NeedsUpdate(const Json& result) {
        // One entry of a later version holds back the whole answer, because all its gifts share
        // one receipt.
        return std::ranges::any_of(
            result, [](const Json& entry) { return IsOfLaterVersion(GiftCodeItem::Read(entry).Gift()); });
    }

    // The gifts and the code are written together, so one that comes again is only reported.
    void Take(const Json& result) {
        if (NeedsUpdate(result))  // the cloud keeps it until then
            return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::NOTIFY_UPDATE_CLIENT));
        const std::string id = ShopData::CodeId(code);
        const bool isNew = !BaseUser::Instance().ShopData.HasReceived(id);
        const std::vector<GiftItem> gifts = isNew ? Give(id, result) : std::vector<GiftItem>();
        // The report waits for a successful save; otherwise the cloud could forget a code whose
        // gifts never reached the disk. A repeated answer passes here as well, which makes up for
        // a report that was lost.
        if (AutoSaveData::Instance().SaveToDisk()) CloudCalls::Instance().ReportGiftCode(code);
        if (!isNew) return ShowError(kUsed);
        BaseUser::AskForBackup("[Gift code] Back up when a code was redeemed");
        if (!result.empty()) WorldMapSettingScene::SetCallbackType(PopupAnswer::ReloadWorldMap);
        // The gifts are captured by value, because the popup may run this after Take has returned.
        const Action show{this, "show", [gifts] { Popups::ShowGiftPopup(gifts); }};
        // An open popup closes first and then shows the gifts; if it is gone or inactive, they are
        // shown at once.
        popup && popup->IsActive() ? popup->Close(false, show) : show();
    }

    std::vector<GiftItem> Give(const std::string& id, const Json& result) {
        const OwnLuck luck(id, 0);
        std::vector<GiftItem> gifts;
        for (const Json& entry : result) gifts.push_back(GiftCodeItem::Read(entry).Gift());
        gifts = WithoutOwned(RewardUtils::RollGifts(gifts));
        const Lineage::ChangesWithReceipt comeAlong;
        // Read before the giving, so that the receipt holds the difference the gifts made: 100
        // before and 150 after notes 50.
        const Purse before = Purse::Current();
        RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::GIFT_CODE);
        BaseUser::Instance().ShopData.NoteReceived(id, JsonTree::Print(result), Purse::Current() - before);
        return gifts;
    }

    void GiveAgain(const std::string& id, const std::string& result) {
        // A receipt that is not a gift code's becomes a null Json and is passed over. One that
        // needs a later version is left alone too.
        const Json gifts = id.starts_with(ShopData::CodeId("")) ? JsonTree::Parse(result) : Json();
        if (!gifts.is_null() && !NeedsUpdate(gifts)) Give(id, gifts);
    }

    static constexpr int kUsed = 1;
    static void ShowError(int error) {
        static constexpr std::pair<int, std::string_view> kMessages[] = {
            {kUsed, "giftcode/used"},
            {5, "giftcode/unknown"},
            {10, "giftcode/expired"},
            {14, "giftcode/run_out"},
            {CloudCalls::kNotReached, LocalizeKey::REQUIRE_INTERNET}};
        // An error that is not in the table shows nothing.
        for (const auto& [code, key] : kMessages)
            if (code == error) Popups::ShowNotifyPopup(LocalizeUtils::GetText(key));
    }

    Ref<GiftCodeScene> popup;
    std::string code;
    bool isUnderWay = false;
};
// It hears of restored players from the start.
const FeatureRow<StartStep> kGiftCodes{
    {.moment = StartMoment::DataRead, .run = [] { World::Instance().Service<GiftCodeRequest>(); }}};

}  // namespace

GiftCodeItem GiftCodeItem::Read(const Json& entry) {
    auto number = [&entry](const char* key) {
        int value = 0;
        // A value may come as a number or as text: 5 and "5" both end as 5.
        if (entry.contains(key))
            ParseNumber(entry[key].is_string() ? entry[key].get<std::string>() : JsonTree::Print(entry[key]),
                        value);
        return value;
    };
    return {number("id"), number("number"), number("type"), number("star"), number("level")};
}

void GiftCodeScene::Describe(Type<GiftCodeScene>& t) {
    t.Base<SSController>();
    t.Field("inputField", &GiftCodeScene::inputField);
    t.Action("OnClickBtn", &GiftCodeScene::OnClickBtn);
}

TEXT_VALUE(gift_code_min, ConfigStatics::GIFT_CODE_MIN_LENGTH);
TEXT_VALUE(gift_code_max, ConfigStatics::GIFT_CODE_MAX_LENGTH);

// In UTF-8 every byte after a letter's first has the bits 10 in front, and those are skipped: "é"
// is the bytes C3 A9, of which only C3 counts, so its length is 1.
bool GiftCodeScene::RequireCodeLength(std::string_view giftCode) {
    // Letters, not bytes.
    const auto length =
        std::count_if(giftCode.begin(), giftCode.end(), [](char byte) { return (byte & 0xC0) != 0x80; });
    if (length >= ConfigStatics::GIFT_CODE_MIN_LENGTH && length <= ConfigStatics::GIFT_CODE_MAX_LENGTH)
        return true;
    // An empty field is refused without a word.
    if (length > 0)
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::REWARD_GIFT_CODE_LENGTH_INVALID));
    return false;
}

void GiftCodeScene::OnClickBtn() {
    if (RequireCodeLength(inputField->text))
        World::Instance().Service<GiftCodeRequest>().Send(inputField->text, *this);
}
