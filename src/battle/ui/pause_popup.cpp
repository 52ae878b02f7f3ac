/*
 * Stops the battle's time while the popup is enabled and carries out the player's choice when it
 * is disabled. Quitting and replaying first ask a question through Popups::Ask, and the answer
 * comes back as isSure to a second handler. A confirmed quit is noted in popupCallbackType and the
 * popup closes; OnDisable then restores the time scale and hands the noted answer to
 * GamePlayUtils::HandlePopupAnswer. A confirmed replay goes another way: it is handed over at
 * once, without closing the popup here. ReplayPriceTag is a component of its own and shows what
 * such a replay costs.
 */
#include "battle/ui/pause_popup.h"

#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_play_utils.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "rewards/price_button.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(PausePopupScene);

// Stands on every button that begins the battle again.
class ReplayPriceTag final : public Component {
  public:
    Ref<SceneObject> tag;  // gone when the touch takes nothing
    Ref<Image> icon;
    Ref<Label> amount;

    static void Describe(Type<ReplayPriceTag>& t) {
        t.Base<Component>();
        t.Field("tag", &ReplayPriceTag::tag);
        t.Field("icon", &ReplayPriceTag::icon);
        t.Field("amount", &ReplayPriceTag::amount);
    }

    // The word makes room for it.
    void OnEnable() override {
        const std::optional<BattleMode::Price> price = BattleMode::Current().ChosenPrice(true);
        // A price marked isForVictory counts as no price on the tag; the question in
        // OnClickRestart still names it, with words of its own.
        const bool isShown = price && !price->isForVictory;
        // The word moves only when the tag changes its state, so enabling the button again with
        // the same price does not push it further. A label at y 0 goes to 16 when the tag appears,
        // stays at 16 at the next enabling and returns to 0 when the tag goes. The test must
        // therefore come before the SetActive below.
        if (tag->IsSelfActive() != isShown) {
            constexpr float kHalfLine = 16;
            SceneObject& word = *Object().GetInParents<Button>()->Object().FindByName("label");
            RectLayout layout = word.Layout();
            layout.position.y += isShown ? kHalfLine : -kHalfLine;
            word.SetLayout(layout);
        }
        tag->SetActive(isShown);
        PriceButton::Show(*tag, isShown ? std::vector{price->item} : std::vector<BaseItem>());
        if (!isShown) return;
        icon->sprite = PathUtils::GetIcon(price->item);
        amount->SetText("-" + Wording::Number(price->item.quantity));
    }
};
REGISTER_COMPONENT(ReplayPriceTag);

void PausePopupScene::Describe(Type<PausePopupScene>& t) {
    t.Base<SSController>();
    t.Field("lowQuality", &PausePopupScene::lowQuality);
    t.Field("mediumQuality", &PausePopupScene::mediumQuality);
    t.Field("highQuality", &PausePopupScene::highQuality);
    t.Field("replayButton", &PausePopupScene::replayButton);
    t.Field("ratingButton", &PausePopupScene::ratingButton);
    t.Action("OnClickExit", &PausePopupScene::OnClickExit);
    t.Action("OnClickQuit", &PausePopupScene::OnClickQuit);
    t.Action("OnClickRestart", &PausePopupScene::OnClickRestart);
    t.Action("OnQualitySettingsChanged", &PausePopupScene::OnQualitySettingsChanged);
}

void PausePopupScene::OnSet(const Data&) { popupCallbackType = PopupAnswer::Exit; }

void PausePopupScene::OnEnable() {
    // A scale below 1, even the 0 of a battle that already stands still, is remembered as 1, so
    // OnDisable does not bring back a frozen battle; a speed of 2 comes back as 2. It must be read
    // before the next line sets 0.
    previousTimeScale = std::max(TimeManager::GetTimeScale(), 1.0f);
    TimeManager::SetTimeScale(0);
    replayButton->SetActive(!BattleMode::Current().quitEndsBattle);
    ratingButton->SetActive(BaseUser::Instance().EventData.CanRate());
    Refresh();
}

std::array<Toggle*, 3> PausePopupScene::QualityButtons() const {
    return {lowQuality.Get(), mediumQuality.Get(), highQuality.Get()};
}

void PausePopupScene::Refresh() {
    const auto quality = QualityButtons();
    // A negative level becomes a huge size_t, and one above 2 matches no index either: all three
    // toggles are then set off.
    const auto level = static_cast<size_t>(BaseUser::Instance().SettingData.QualityLevel());
    for (size_t i = 0; i < quality.size(); ++i) quality[i]->SetOn(i == level, false);
}

// Stores the index of the toggle that is on. A call with isOn false changes nothing, so the old
// level holds until a toggle goes on.
void PausePopupScene::OnQualitySettingsChanged(bool isOn) {
    const auto quality = QualityButtons();
    for (size_t i = 0; i < quality.size(); ++i)
        if (isOn && quality[i]->isOn) BaseUser::Instance().SettingData.SetQualityLevel(static_cast<int>(i));
}

void PausePopupScene::OnClickExit() {
    popupCallbackType = PopupAnswer::Exit;
    Close();
}

void PausePopupScene::OnClickQuit() {
    const BattleMode& mode = BattleMode::Current();
    if (mode.quitEndsBattle)
        return Popups::Ask(QuestionKind::Loses, LocalizeUtils::GetText(LocalizeKey::NOTIFY_EXIT_BATTLE),
                           {this, &PausePopupScene::QuitTrialOfGods}, LocalizeUtils::GetText("button/quit"));
    // The map of the world asks the same before it ends the game: here he hears what he loses.
    std::string question = LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_EXIT) + "\n" +
                           LocalizeUtils::GetText("popup/battle_will_not_count") +
                           BattleLosses::LineOf(BattleLosses::Instance().All());
    Popups::Ask(QuestionKind::Loses, std::move(question), {this, &PausePopupScene::HandleOnClickQuit},
                LocalizeUtils::GetText("button/quit"));
}

// Saves even when he changes his mind, but reports and leaves only when he is sure. ReportQuit
// runs before the saves are queued, and the answer is set before Close because OnDisable is what
// delivers it.
void PausePopupScene::HandleOnClickQuit(bool isSure) {
    if (isSure) BattleMode::Current().ReportQuit();
    SaveData();
    if (!isSure) return;
    BattleLosses::Instance().Leave();
    popupCallbackType = PopupAnswer::Quit;
    Close();
}

// Here a refusal saves nothing, and ExitBattle is posted only after the answer is set and the
// popup told to close.
void PausePopupScene::QuitTrialOfGods(bool isSure) {
    if (!isSure) return;
    SaveData();
    popupCallbackType = PopupAnswer::Quit;
    Close();
    PostEvent(this, EventID::ExitBattle);
}

void PausePopupScene::OnClickRestart() {
    if (!BattleMode::Current().RequireReplay()) return;
    const Callback<bool> answer(this, &PausePopupScene::HandleOnClickRestart);
    std::string question = LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_REPLAY);
    const std::optional<BattleMode::Price> price = BattleMode::Current().ChosenPrice(true);
    if (price)
        question += "\n" + Popups::PriceLine(price->item,
                                             price->isForVictory ? "popup/price_of_victory" : "popup/price");
    // A replay names only the losses in used, while quitting names those of All().
    question += BattleLosses::LineOf(BattleLosses::Instance().used);
    Popups::Ask(QuestionKind::Loses, std::move(question), answer, LocalizeUtils::GetText("button/replay"));
}

// It stays open until the new battle comes: who cannot pay for that one finds his own paused.
void PausePopupScene::HandleOnClickRestart(bool isSure) {
    SaveData();
    if (!isSure) return;
    GameAnalytics::ButtonClick("stage", "replay", ChosenBattle::selectedMapId);
    // popupCallbackType stays Exit, since this answer does not travel through OnDisable.
    GamePlayUtils::HandlePopupAnswer(PopupAnswer::Replay, nullptr, false);
}

void PausePopupScene::SaveData() {
    BaseUser& user = BaseUser::Instance();
    user.AnalyticData.QueueSave();
    user.GuideData.QueueSave();
    user.ProgressData.QueueSave();
    user.Achievements.QueueSave();
}

void PausePopupScene::OnDisable() {
    TimeManager::SetTimeScale(previousTimeScale);
    // Takes the answer and puts Exit back before acting on it, so that a Quit is not delivered
    // again the next time the popup is disabled.
    const PopupAnswer answer = std::exchange(popupCallbackType, PopupAnswer::Exit);
    GamePlayUtils::HandlePopupAnswer(answer, nullptr, false);
}
