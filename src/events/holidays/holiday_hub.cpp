// The screen of a season that leads on to its battle or its quests, its pass, its exchange and its bundles.
#include <fmt/format.h>

#include "battle/flow/battle_result.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "events/holidays/holiday_screen.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "player/base_user.h"

// Works for seasons with a map and for those with quests: an empty mapKey changes the name on the
// play button, and a filled questScene changes where that button leads. OnSet draws what depends
// on the time and the energy, while LoadBadge draws the badges and can run again alone.
class HolidayHub final : public HolidayScreen {
  public:
    Ref<BaseButtonUI> mappingBtn;  // leads to the quests where there is no map
    Ref<TimeRemainUI> timeRemainUI, endsIn;
    Ref<Label> story;
    Ref<BadgeUI> badgeMap, badgeLevelPass, badgeExchange, badgeBundle;

    static void Describe(Type<HolidayHub>& t) {
        t.Base<HolidayScreen>();
        t.Field("mappingBtn", &HolidayHub::mappingBtn);
        t.Field("timeRemainUI", &HolidayHub::timeRemainUI);
        t.Field("endsIn", &HolidayHub::endsIn);
        t.Field("story", &HolidayHub::story);
        t.Field("badgeMap", &HolidayHub::badgeMap);
        t.Field("badgeLevelPass", &HolidayHub::badgeLevelPass);
        t.Field("badgeExchange", &HolidayHub::badgeExchange);
        t.Field("badgeBundle", &HolidayHub::badgeBundle);
        t.Action("OnClickPlay", &HolidayHub::OnClickPlay);
        t.Action("OnClickLevelPass", &HolidayHub::OnClickLevelPass);
        t.Action("OnClickExchange", &HolidayHub::OnClickExchange);
        t.Action("OnClickBundle", &HolidayHub::OnClickBundle);
        t.Action("OnClickExit", &HolidayHub::OnClickExit);
    }

    // Runs again through OnNewDay while the screen stays open, so whatever depends on the day has
    // to be set here. The story is written on the last day alone; before that the label keeps the
    // text it has.
    void OnSet(const Data&) override {
        // With a map, its name stands above a smaller line with the energy left, so 2 energy puts
        // a 2 into that line. Without one, the general word for quests is shown and no energy.
        const std::string name =
            Holiday().mapKey.empty()
                ? LocalizeUtils::GetText("worldmap/quests")
                : fmt::format("{}\n<size=24>{}</size>", LocalizeUtils::GetText(Holiday().mapKey),
                              LocalizeUtils::GetFormattedText(LocalizeKey::daily_bundle_limit, {Energy()}));
        mappingBtn->Object().GetInChildren<Label>()->SetText(name);
        // The price look is for seasons with a map: at 0 energy it is on, at 1 it is off.
        // OnClickPlay checks the energy itself and does not rely on this.
        ButtonLook::Of(*mappingBtn).isTooDear = !Holiday().mapKey.empty() && Energy() < 1;
        endsIn->Object().SetActive(Holiday().Record().TimeRemain() > 0);
        CountDownToTheEnd(*endsIn);
        timeRemainUI->Object().SetActive(!IsLastDay());  // nothing new comes any more
        CountDownTheDay(*timeRemainUI);
        if (IsLastDay()) story->SetText(LocalizeUtils::GetText("event/last_day"));
    }
    void OnShow() override { LoadBadge(); }

  private:
    int Energy() const {
        return BaseUser::Instance().EnergyUserData.GetEnergy(Holiday().Record().Rules().energy);
    }

    // Shared by OnShow and the callback from Visit. It reads the record afresh each time and keeps
    // nothing between runs.
    void LoadBadge() {
        const HolidayRecord& record = Holiday().Record();
        badgeMap->UpdateBadge(Holiday().CanPlayOrClaim());
        badgeLevelPass->UpdateBadge(record.CanReceiveLevelPass());
        badgeExchange->UpdateBadge(record.CanExchange());
        badgeBundle->UpdateBadge(record.CanReceiveBundle());
        BaseUser::Instance().AnalyticData.AddNumberOpen(std::string(Holiday().openKey));
    }

    // The scenes opened here can use up what a badge points to, such as a pass reward, so
    // LoadBadge goes along as their callback.
    void Visit(std::string_view scene) {
        SSSceneManager::Instance().PopUp(scene, {}, {},
                                         {this, "badges", [this](SSController&) { LoadBadge(); }});
    }
    void OnClickExit() { Close(); }
    void OnClickLevelPass() { Visit(Holiday().levelPassScene); }
    void OnClickExchange() { Visit(Holiday().exchangeScene); }
    void OnClickBundle() { Visit(Holiday().bundleScene); }

    // A season with quests leaves at the first line, so all the rest concerns seasons with a map.
    // There the event must be on and at least 1 energy left before anything is chosen.
    void OnClickPlay() {
        if (!Holiday().questScene.empty()) return Visit(Holiday().questScene);
        if (!EventService::RequireEventOn(season)) return;
        const GameMode mode = Holiday().mode;
        if (Energy() < 1) {
            const std::string name =
                LocalizeUtils::GetItemName(BaseItem(0, 1, DataUtils::GetEnergyItemType(mode)));
            return Popups::ShowNotifyPopup(
                LocalizeUtils::GetFormattedText(LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_ITEM_PLAY, {name}));
        }
        // The guest is put into the first slot before the hero screen opens, so that the screen
        // can already find it there.
        BaseUser::Instance().SettingData.SetSlotHeroId(mode, SlotType::SLOT0,
                                                       static_cast<int>(Holiday().hero));
        ChosenBattle::Choose(mode, Holiday().LastDifficulty(), 0, 0);
        HeroChoiceData choice;
        // The battle starts from this callback alone. With an answer other than Play, the hero and
        // difficulty stored above stay, but no battle begins.
        choice.callback = [](PopupAnswer answer) {
            if (answer == PopupAnswer::Play) GamePlayUtils::PlayGame(true);
        };
        SSSceneManager::Instance().PopUp(SceneNameConstants::SELECT_HERO, choice);
    }
};
REGISTER_COMPONENT(HolidayHub);

// ---- nobody uses these names at present ----
using VirenEventInfoPopup = SSController;
