// The screen of a newcomer's seven days: a tab for each day, its missions, and below them the bar of medals.
#include <fmt/format.h>

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/rookie/rookie_days.h"
#include "events/rookie/rookie_milestones.h"
#include "events/sales/reward_slots.h"
#include "events/sales/sale_popup.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/earning_card.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/tab_bar.h"
#include "framework/widgets/video_sign.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"

// On the tab of a day.
class DayItem final : public Component {
  public:
    // Several labels for the same text; each gets the name of the day.
    std::vector<Ref<Label>> names;
    Ref<SceneObject> _lock;
    Ref<TimeRemainUI> _textConditionUnlock;
    Ref<BadgeUI> _iconNotify;

    static void Describe(Type<DayItem>& t) {
        t.Base<Component>();
        t.Field("names", &DayItem::names);
        t.Field("_lock", &DayItem::_lock);
        t.Field("_textConditionUnlock", &DayItem::_textConditionUnlock);
        t.Field("_iconNotify", &DayItem::_iconNotify);
    }

    // With day 3 current, tabs 1 to 3 are open, tab 4 is locked and may count down, and later tabs
    // are locked without a countdown. The action passed in runs when that countdown ends.
    void SetState(int day, Action unlockDay) {
        const int dayCurrent = RookieDays::Record().dayCurrent;
        for (const Ref<Label>& name : names) name->SetText(GetTextDay(day));
        _lock->SetActive(day > dayCurrent);
        _iconNotify->UpdateBadge(RookieDays::HasClaimableQuestInDay(day));
        SetTextConditionUnlock(day == dayCurrent + 1, std::move(unlockDay));
    }

  private:
    static std::string GetTextDay(int day) { return LocalizeUtils::GetNameOfDay(day); }

    // The next day counts down to midnight, if he has that long.
    void SetTextConditionUnlock(bool isNextDay, Action unlockDay) {
        const TimeManager& clock = TimeManager::Instance();
        const int64_t untilMidnight = clock.EndTimeOfDaySeconds() - clock.SeasonNowInSeconds();
        // Midnight must come strictly before his time ends. With 10800 seconds to midnight and
        // 7200 left to him, the next day would never open, so nothing is promised.
        const bool willOpen =
            isNextDay && RookieDays::IsRunning() && untilMidnight < RookieDays::Record().RookieSecondsLeft();
        _textConditionUnlock->Object().SetActive(willOpen);
        // A tab that counted down before may no longer be the next one. Its old countdown is
        // stopped so that it does not go on to call unlockDay.
        if (!willOpen) return _textConditionUnlock->StopUpdateTimeRemain();
        _textConditionUnlock->ComesIn(LocalizeKey::WILL_OPEN, untilMidnight, std::move(unlockDay));
    }
};
REGISTER_COMPONENT(DayItem);

// The row of a mission.
class ItemViewQuestEventRookieRush final : public Component {
  public:
    Ref<Image> sign;  // of what it asks
    Ref<Label> _textDescribe, _textValueProcess, _textClaim, _textCost;
    Ref<Image> _valueProcess;
    Ref<SceneObject> _transformReward, _goCheck;
    Ref<Button> _btnClaim;

    static void Describe(Type<ItemViewQuestEventRookieRush>& t) {
        using Self = ItemViewQuestEventRookieRush;
        t.Base<Component>();
        t.Field("sign", &Self::sign);
        t.Field("_textDescribe", &Self::_textDescribe);
        t.Field("_textValueProcess", &Self::_textValueProcess);
        t.Field("_textClaim", &Self::_textClaim);
        t.Field("_textCost", &Self::_textCost);
        t.Field("_valueProcess", &Self::_valueProcess);
        t.Field("_transformReward", &Self::_transformReward);
        t.Field("_goCheck", &Self::_goCheck);
        t.Field("_btnClaim", &Self::_btnClaim);
    }

    // Each part is set on every call, so a row can be filled again for another mission or state.
    // The order at the end matters: SetStateButton clears price and reasons, the green look is put
    // on, and only then may SetStateCost lay a price or the video look over it.
    void SetData(const RookieMission& mission, Action claim) {
        Object().name = "mission_" + std::to_string(mission.index);
        sign->sprite = Sprite::Find(SignOf(mission.Row()));
        _textDescribe->SetText(mission.GetNameQuest());
        SetDataReward(mission.Row().listReward);
        _btnClaim->Get<BaseButtonUI>()->SetData(std::move(claim));
        ShowHowFar(mission);
        SetStateButton(mission.State());
        ButtonLook::Dress(_btnClaim->Object(), "ButtonGreen");
        if (mission.State() == QuestState::Cost) SetStateCost(mission.Row().cost);
    }

  private:
    static std::string SignOf(const QuestEventRookieRushData& row) {
        using enum RookieRushQuestType;
        // There is no default, so a compiler can warn when a new type of mission has no sign.
        switch (row.typeQuest) {
            case DailyLogin:
                return "UI/calendar";
            case TodaySpecial:
                return "UI/shop";
            case PlayCampaignMapXxxTimes:
                return "UI/sword";
            case OpenRuneChestXxxTimes:
                return "UI/chest_gold";
            case PlayDailyDungeonXxxTimes:
                return "UI/dungeon";
            case UsePowerUpXxxTimes:
                return "UI/bag";
            case WatchAdsToClaimReward:
                return "UI/video";
            case PlayTournamentXxxTimes:
                return "UI/tournament";
            case UseTowerToPlayCampaignMapXxxTimes:
                // The picture depends on the tower asked for: valueId 3 gives
                // GuideTowers/tower_3_1.
                return fmt::format("GuideTowers/tower_{}_1", row.valueId);
            case PlayColosseumXxxTimes:
                return "UI/colosseum";
            case UseHeroSkillXxxTimes:
                return "UI/skills";
            case EnhanceAnyRuneXxxTimes:
                return "UI/rune";
        }
        return "";
    }
    void SetDataReward(const std::vector<BaseItem>& rewards) {
        Fill<RewardView>(*_transformReward, rewards,
                         [](RewardView& view, const BaseItem& item) { view.SetData(item); });
    }

    void ShowHowFar(const RookieMission& mission) {
        // Capped at the target, so 7 done of 5 reads 5/5. The record itself keeps the full number.
        const int target = mission.Row().count, count = std::min(mission.Saved().timesDone, target);
        _textValueProcess->SetText(mission.Saved().isClaim ? LocalizeUtils::GetText(LocalizeKey::SUCCESS)
                                                           : *Wording::Fill("{0}/{1}", {count, target}));
        // The divisor is at least 1, so a target of 0 gives an empty bar and no division by zero.
        // Such a bar is still green, as its count is not below its target.
        _valueProcess->fill = static_cast<float>(count) / static_cast<float>(std::max(target, 1));
        _valueProcess->sprite = Sprite::Find(count < target ? "UI/bar_blue" : "UI/bar_green");
    }

    // Resets what another state may have left on the button, the video's question and the price
    // among them. A claimed mission loses its button and gets the check; an unfinished one keeps
    // it, with a reason why it gives nothing yet. The claim and cost labels share the button, and
    // just one of them is active.
    void SetStateButton(QuestState state) {
        using enum QuestState;
        Get<Image>()->sprite = EarningCardPicture(state == Claimed, state == Complete);
        ButtonLook& look = ButtonLook::Of(*_btnClaim);
        look.whyNot = state == Incomplete ? LocalizeUtils::GetText(LocalizeKey::NOT_REWARD) : "";
        look.askWhyNot = {};
        _btnClaim->Object().SetActive(state != Claimed);
        PriceButton::Show(_btnClaim->Object(), std::vector<BaseItem>());
        _goCheck->SetActive(state == Claimed);
        _textClaim->Object().SetActive(state != Cost);
        _textCost->Object().SetActive(state == Cost);
    }

    // Expects SetStateButton to have run for the state Cost: that shows the label written here and
    // clears an earlier price.
    void SetStateCost(const CostQuest& cost) {
        if (cost.itemType == ItemType::RewardVideo) {
            _textCost->SetText(VideoSign::Before(LocalizeUtils::GetText(LocalizeKey::WATCH_VIDEO_ADS)));
            ButtonLook::Dress(_btnClaim->Object(), VideoSign::ButtonTemplate());
            // Passed as a question and not as a finished text, because whether a video is to be
            // had can change after the row is drawn.
            ButtonLook::Of(*_btnClaim).askWhyNot = [] {
                return AdsManager::Instance().WhyNoVideo(AdsPlacementType::RookieRushAds);
            };
        } else {
            // The cost of a mission names no particular item, only a kind and a quantity, hence
            // the id 0.
            const BaseItem price(0, cost.quantity, cost.itemType);
            _textCost->SetText(PriceText(price));
            PriceButton::Show(_btnClaim->Object(), price);
        }
        _textCost->outlineColor = _textClaim->outlineColor;
    }
};
REGISTER_COMPONENT(ItemViewQuestEventRookieRush);

// Missions are handled here by place, never by a kept record, and each step reads their state
// afresh. A tap goes to OnClickBtnClaim, which claims or takes payment; payment counts once for
// the mission and comes back to the same method to claim. Every change is followed by filling the
// views again, since they do not follow the record by themselves.
class EventRookieRushScene final : public SalePopup {
  public:
    Ref<TabBar> tabBar;
    // In the order of the days: ShowDays numbers them by their place, from 1.
    std::vector<Ref<DayItem>> _listDayItems;
    Ref<ScrollView> _scrollRectQuestItems;
    Ref<SceneObject> notYetGo;  // in place of the missions of a locked day
    Ref<RookieMilestoneBar> _barProcess;
    Ref<RushOfferUI> _offerUI;

    static void Describe(Type<EventRookieRushScene>& t) {
        using Self = EventRookieRushScene;
        t.Base<SalePopup>();
        t.Field("tabBar", &Self::tabBar);
        t.Field("_listDayItems", &Self::_listDayItems);
        t.Field("_scrollRectQuestItems", &Self::_scrollRectQuestItems);
        t.Field("notYetGo", &Self::notYetGo);
        t.Field("_barProcess", &Self::_barProcess);
        t.Field("_offerUI", &Self::_offerUI);
        t.Action("SetActiveItem", &Self::SetActiveItem);
        t.Action("SetDataBonus", &Self::SetDataBonus);
        t.Action("OpenFlashSale", &Self::OpenFlashSale);
        t.Action("OnClickBtnInfo", &Self::OnClickBtnInfo);
    }

    // Must run with the object active, or UnlockDay returns early and the tabs are not filled. The
    // offer popup is hidden without its animation, in case it was left open last time.
    void OnSet(const Data&) override {
        TakesBackKey = true;
        _offerUI->Hide();
        ShowTime(Record().RookieSecondsLeft());
        UnlockDay();
        _barProcess->UpdateFillBar();
        SetDataBonus();
    }
    // Opening days and claiming here can change what the map's badge has to show.
    void OnHide() override { PostEvent(this, EventID::ReloadBadgeWorldMap); }
    // The offer lies over the screen, so the first press closes that and a later one the screen.
    void OnBackKeyPressed() override {
        _offerUI->Object().IsSelfActive() ? _offerUI->OnClickBtnClose() : Close();
    }

  private:
    static EventRookieRushData& Record() { return RookieDays::Record(); }

    // Runs on opening and again when the next day's countdown ends. Filling the tabs after
    // OpenDueDay gives the following day its own countdown, and then the current day is selected,
    // even if he was looking at another.
    void UnlockDay() {
        // Nothing is lost by returning here: OnSet opens the day that is due when the screen is
        // next shown.
        if (!Object().IsActive()) return;  // a tab's countdown goes on while the screen is closed
        RookieDays::OpenDueDay();
        ShowDays();
        tabBar->SetSelected(Record().dayCurrent);
    }
    void ShowDays() {
        int day = 0;
        for (const Ref<DayItem>& tab : _listDayItems)
            tab->SetState(++day, {this, &EventRookieRushScene::UnlockDay});
    }

    // Sorts once, when the day is chosen. Later refreshes go through ShowMissions, which leaves
    // the order alone.
    void SetActiveItem(int day) {
        missions = RookieMission::OfDay(day);
        std::ranges::sort(missions, {}, &RookieMission::SortKey);
        ShowMissions();
        // Stopped before going back to the top, or the swing of the last scroll would carry the
        // new list away from it.
        _scrollRectQuestItems->StopMoving();
        _scrollRectQuestItems->SetOffset({});
    }
    // In the order in which he has found them: what he claims stays under his finger.
    void ShowMissions() {
        Fill<ItemViewQuestEventRookieRush>(
            *_scrollRectQuestItems->content, missions,
            [this](ItemViewQuestEventRookieRush& row, RookieMission mission) {
                // The mission is captured by value, a day and an index. The tap may come, or a
                // video end, after another tab has replaced the list, and the copy still names the
                // right mission.
                row.SetData(mission, {this, "claim", [this, mission] { OnClickBtnClaim(mission); }});
            });
        // An empty list stands for a day that has not opened.
        notYetGo->SetActive(missions.empty());
    }
    void SetDataBonus() { _barProcess->SetDataBonus(); }

    // Reads the state at the tap, not as the row was drawn. Complete is claimed, Cost is paid for,
    // and the rest do nothing. It is also the last step after a payment: once the count makes the
    // mission complete, the same tap brings the gifts, with no second one needed.
    void OnClickBtnClaim(RookieMission mission) {
        if (mission.State() == QuestState::Complete) return ClaimGifts(mission);
        if (mission.State() != QuestState::Cost) return;
        const CostQuest& cost = mission.Row().cost;
        if (cost.itemType == ItemType::RewardVideo) return WatchVideo(mission);
        // Rubies and videos are the two ways to pay; any other kind is logged, and nothing is
        // taken or counted.
        if (cost.itemType != ItemType::Ruby)
            return Log::Error("Logical at Item cost Quest hasn't update yet!!!");
        // Asked before the question, so that he is not invited to confirm a price he cannot pay.
        if (!RequireRubies(cost.quantity)) return;
        Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::KEY_REQUIRE_UNLOCK_QUEST_SPECIAL_DAY),
                           {0, cost.quantity, ItemType::Ruby}, {},
                           {this, "spend", [this, mission](bool isSure) {
                                if (isSure) SpendRubies(mission);
                            }});
    }

    bool RequireRubies(int price) {
        return BaseUser::Instance().MoneyData.RequirePrice({0, price, ItemType::Ruby},
                                                           SceneUtils::ShopBehind(*this));
    }

    void SpendRubies(RookieMission mission) {
        if (mission.State() != QuestState::Cost) return;  // the question may have been queued twice
        const int rubies = mission.Row().cost.quantity;
        // Checked again, because his rubies may have gone elsewhere while the question stood open.
        if (!RequireRubies(rubies)) return;
        // Paid first and counted after, so by the time the mission is claimed its price has
        // already been taken.
        RewardUtils::PayPrice({0, rubies, ItemType::Ruby}, true, AnalyticsConstants::EVENT_ROOKIE_RUSH);
        mission.CountOne();
        ShowMissions();
        OnClickBtnClaim(mission);
    }

    void WatchVideo(RookieMission mission) {
        AdsManager& ads = AdsManager::Instance();
        // If this refuses, no video starts and the mission stays as it was.
        if (!ads.RequireRest()) return;
        auto watched = [this, mission](bool isFinished) {
            // A video broken off counts for nothing, and the mission remains for sale.
            if (!isFinished) return;
            mission.CountOne();
            EventManager::OnRookieVideoFinished(mission.day);
            // Draws the day that is open now, which need not be the day of the mission; the claim
            // below goes by the mission's own place.
            ShowMissions();
            OnClickBtnClaim(mission);
        };
        ads.ShowRewardAds(AdsPlacementType::RookieRushAds, {this, "video", watched});
    }

    // Gives first and draws after, since all the views read the record. The row changes without
    // moving, the tabs get new badges, and bar and milestones are redrawn because the gifts may
    // include medals.
    void ClaimGifts(RookieMission mission) {
        HudTextManager::Instance().ShowGifts(mission.ClaimGifts());
        ShowMissions();
        ShowDays();
        _barProcess->UpdateFillBar();
        SetDataBonus();
    }

    void OpenFlashSale() {
        // The sale opens from the callback of Close. That callback has no owner and captures
        // nothing, so it does not depend on this screen still being there.
        Close(false, {nullptr, "sale", [] {
                          SSSceneManager::Instance().PopUp(SceneNameConstants::EVENT_ROOKIE_RUSH_FLASH_SALE);
                      }});
    }

    void OnClickBtnInfo() {
        Popups::ShowPageOfText(LocalizeUtils::GetText("event/text_title_event_rookie_rush"),
                               LocalizeUtils::GetText("event/text_rookie_rush_desc"));
    }

    std::vector<RookieMission> missions;  // of the open day, in the order of the rows
};
REGISTER_COMPONENT(EventRookieRushScene);

// ---- nobody uses these names at present ----
using ButtonClaimItemQuestRookieRush = BaseButtonUI;
