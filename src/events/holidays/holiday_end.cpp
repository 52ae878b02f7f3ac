// What a season leaves to the player when it is over: rubies for its currency, the steps of the pass that he
// has reached, and the quests that he has done.
#include "data/records/special_item.h"
#include "events/event_end.h"
#include "events/holidays/holiday_pass.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"
#include "rewards/reward_utils.h"

template <EventType Type>
static EndedEvent GiveUnclaimedOfHoliday() {
    const HolidayInfo& season = HolidayInfo::Of(Type);
    HolidayRecord& record = season.Record();
    EndedEvent end{std::string(season.titleKey), {}, {0, 0, season.Currency()}};
    if (record.Currency() > 0) end.gifts.emplace_back(0, record.Currency(), season.Currency());
    record.SetCurrency(0);
    for (const HolidayPassStep& step : HolidayPassStep::All(season))
        if (step.GetState() == HolidayPassStep::State::Claimable) AppendGifts(end.gifts, step.Claim());
    if (!season.questScene.empty())
        for (QuestType list : {QuestType::NewYearDailyQuest, QuestType::NewYearAchievementQuest})
            AppendGifts(end.gifts, QuestManager::Instance().ListOf(list).ClaimGifts());
    for (const GiftItem& gift : end.gifts)
        if (gift.type == season.Currency()) end.changed.quantity += gift.quantity;
    end.gifts = season.InRubies(std::move(end.gifts));
    RewardUtils::GiveGifts(end.gifts, true, season.sources.season);
    return end;
}
static const FeatureRow<EventEnd> kHolidayEnds[] = {
    FeatureRow<EventEnd>({EventType::VirenHalloween, GiveUnclaimedOfHoliday<EventType::VirenHalloween>}),
    FeatureRow<EventEnd>({EventType::MerryChristmas, GiveUnclaimedOfHoliday<EventType::MerryChristmas>}),
    FeatureRow<EventEnd>({EventType::NewYear, GiveUnclaimedOfHoliday<EventType::NewYear>}),
};
