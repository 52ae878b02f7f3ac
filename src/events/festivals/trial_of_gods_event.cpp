// The festival of the gods: three bundles, and quests for fighting them and for the chests that they drop.
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/gods.h"
#include "data/text/localize_utils.h"
#include "events/event_end.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "events/festivals/festival.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "home/world_map.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"
#include "quests/quest_scene.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"

namespace {

// A claim in the scene and the event's end both pass this one name to GiveGifts, so quest gifts
// carry the same source whichever way they reach the player.
constexpr std::string_view kGodsQuestSourceName = "event_trial_of_god_quest";
// What a quest is about goes by its place in the table: fights, then chests, then the size of the team.
constexpr int kFirstChestQuest = 3, kFirstTeamQuest = 12;

// Returns a reference, so what a caller changes lands in the user's own record and not in a copy.
EventTrialOfGodData& GodsRecord() { return BaseUser::Instance().EventData.eventTrialOfGodData; }
QuestList& GodsQuests() { return QuestManager::Instance().ListOf(QuestType::EventTrialOfGodQuest); }
int GodsBundlesBought(int index) { return GodsRecord().QuantityBundlePurchased(index); }

// The cast in `limit` is unchecked: each row of this table must really be a
// FlashSaleEventItemData. Whoever points `table` elsewhere has to change the cast with it.
const SaleRules kGodsSale{
    .event = EventType::EventToG,
    .table = TableKind::FlashSaleEventToG,
    .purchases = GodsBundlesBought,
    .limit = [](const EventOfferRow& row) { return static_cast<const FlashSaleEventItemData&>(row).limited; },
    .slot = "UI/ItemView/ItemView_16"};

// Progress and record are the same object, seen through two of its types. Both are looked up when
// they are called, so building this row at program start does not touch BaseUser. As the list is
// not read at start, RefreshGodsButton and GiveUnclaimedGodsQuests each read it before they use
// it.
const FeatureRow<QuestListSource> kGodsQuestSource{{
    .type = QuestType::EventTrialOfGodQuest,
    .table = TableKind::QuestEventToG,
    .progress = []() -> QuestProgress& { return GodsRecord(); },
    .record = []() -> RecordPart& { return GodsRecord(); },
    .makesEntries = true,
    .isReadAtStart = false,
}};

// Who may not visit the gods yet can do nothing there.
bool CanVisitGods() {
    // Without a season config nobody can visit: the null test comes first and keeps `mapUnlock`
    // from being read through a null pointer.
    const auto* trial = TrialSeason::Config();
    return trial && BaseUser::Instance().ProgressData.IsMapWon(trial->mapUnlock);
}

// Its quests count from the moment that the map shows its button.
WorldMapOffer::State RefreshGodsButton() {
    if (!CanVisitGods()) return {};
    WorldMapOffer::State state = EventButtonState(EventType::EventToG, false);
    // A hidden button returns here, before the quests are read, so looking at the map does not
    // start them while the event is not shown.
    if (!state.isShown) return state;
    // The read has to come before the count, which would otherwise go by the list as it stood
    // earlier.
    QuestManager::Instance().ReadEventTrialOfGodQuest();
    state.badge = GodsQuests().GetCountCanReceive();
    return state;
}

// Does not ask CanVisitGods. It reads the list itself, because the map may not have done so in
// this session, and only then claims what is ready.
EndedEvent GiveUnclaimedGodsQuests() {
    QuestManager::Instance().ReadEventTrialOfGodQuest();
    EndedEvent end{
        std::string(LocalizeKey::KEY_TEXT_TITLE_EVENT_TRIAL_OF_GOD), GodsQuests().ClaimGifts(), {}};
    // The gifts are handed over here, before the result is returned. Whoever receives the
    // EndedEvent must not give them a second time.
    RewardUtils::GiveGifts(end.gifts, true, kGodsQuestSourceName);
    return end;
}
const FeatureRow<EventEnd> kGodsEnd{{EventType::EventToG, GiveUnclaimedGodsQuests}};

// Checks nothing itself: the button's state and the popup's `isDue` both ask CanVisitGods
// beforehand.
void OnClickBtnEventTrialOfGods(WorldMapScene& map) {
    map.Open({.scene = SceneNameConstants::EVENT_TRIAL_OF_GOD, .isPopup = true});
}

const FeatureRow<WorldMapOffer> kTrialOfGodsOffer{{
    .order = 17,
    .button = "TrialEventButton",
    .icon = "Events/sign_trial_of_gods",
    .text = LocalizeKey::KEY_TEXT_TITLE_EVENT_TRIAL_OF_GOD,
    .state = RefreshGodsButton,
    .tap = OnClickBtnEventTrialOfGods,
    .hidesAtEnd = true,
}};

const FeatureRow<WorldMapPopup> kTrialOfGodsPopup{{
    .order = 8,
    .kind = PopupKind::Event,
    .name = SceneNameConstants::EVENT_TRIAL_OF_GOD,
    .event = EventType::EventToG,
    .isDue = [](WorldMapScene&) { return CanVisitGods(); },
    .open = OnClickBtnEventTrialOfGods,
}};

// Its text and its picture.
std::pair<std::string, std::string> GetDescQuest(const BaseQuest& quest) {
    using Texts = LocalizeUtils;
    // The id alone decides the kind: 0 to 2 are fights, 3 to 11 chests, and 12 and above the team.
    // A new row put in the middle of the table shifts these borders, and both constants must move
    // with it.
    if (quest.id < kFirstChestQuest)
        return {Texts::GetFormattedText(LocalizeKey::KEY_TEXT_NAME_QUEST_PLAY_TRIAL_OF_GOD, {quest.Goal()}),
                "UI/trial"};
    // Team quests must leave before the chest part below, which reads the first subject as an item
    // type.
    if (quest.id >= kFirstTeamQuest)
        return {Texts::GetFormattedText(LocalizeKey::KEY_TEXT_NAME_QUEST_USE_HERO, {quest.Goal()}),
                "UI/heroes"};
    // `at` throws if a chest quest has no subject, so each of those rows needs its chest type in
    // first place.
    const auto chest = static_cast<ItemType>(quest.subjects.at(0));
    // A chest that is neither bronze nor silver gets the gold picture, whatever its type.
    return {Texts::GetFormattedText(LocalizeKey::KEY_TEXT_NAME_QUEST_COLLECT_CHEST,
                                    {quest.Goal(), Texts::GetText(LocalizeKey::GetItemNameKey(chest, 0))}),
            chest == ItemType::BronzeChest   ? "UI/chest_bronze"
            : chest == ItemType::SilverChest ? "UI/chest_silver"
                                             : "UI/chest_gold"};
}

}  // namespace

// The festival's screen. FestivalScene gets the sale rules through the constructor and calls back
// for the quests and their dot. The scene keeps only quest ids and finds the quest again for each
// cell and each claim; a claim then posts the events that renew the dots here and on the map.
class EventTrialOfGodScene final : public FestivalScene {
  public:
    Ref<Label> titleEvent;
    EventTrialOfGodScene()
        : FestivalScene({kGodsSale, LocalizeKey::KEY_TEXT_NAME_EVENT_TRIAL_OF_GOD_BUNDLE,
                         "Events/trial_of_gods_bundle_{0}"}) {}
    static void Describe(Type<EventTrialOfGodScene>& t) {
        t.Base<FestivalScene>();
        t.Field("titleEvent", &EventTrialOfGodScene::titleEvent);
    }

    void OnWake() override {
        FestivalScene::OnWake();
        // The same pair of object and method must be given to RemoveListener in OnDestroy. If the
        // two differed, the dispatcher would keep a listener to a destroyed scene.
        EventDispatcher::Instance().RegisterListener(EventID::UpdateEventToGBadge,
                                                     {this, &EventTrialOfGodScene::UpdateBadgeEvent});
    }
    void OnDestroy() override {
        // Undone in the reverse order of OnWake: the listener goes first, while the base is still
        // whole.
        EventDispatcher::Instance().RemoveListener(EventID::UpdateEventToGBadge,
                                                   {this, &EventTrialOfGodScene::UpdateBadgeEvent});
        FestivalScene::OnDestroy();
    }
    void OnSet(const Data& data) override {
        titleEvent->SetText(LocalizeUtils::GetText(LocalizeKey::KEY_TEXT_TITLE_EVENT_TRIAL_OF_GOD));
        FestivalScene::OnSet(data);
    }

  private:
    // Only fits UpdateBadge to the signature of a listener; sender and data are not used.
    void UpdateBadgeEvent(Referable*, const Data&) { UpdateBadge(); }
    void UpdateBadge() override { questBadge->UpdateBadge(GodsQuests().GetCountCanReceive() > 0); }

    void ShowQuests() override {
        // Emptied first, since the ids are appended below and a second call would otherwise list
        // each quest twice.
        _listQuest.clear();
        for (const BaseQuest* quest : QuestScene::SortedQuests(GodsQuests().GetQuests(-1)))
            _listQuest.push_back(quest->id);
        // Both callbacks capture the scene and read `_listQuest` when the list asks, so a later
        // Reload sees the ids as they are then.
        quests->count = [this] { return static_cast<int>(_listQuest.size()); };
        quests->fill = [this](int index, SceneObject& cell) {
            // A quest whose id is no longer found leaves its cell as it was.
            if (const BaseQuest* quest = GodsQuests().Find(_listQuest[static_cast<size_t>(index)]))
                ShowQuest(*cell.Get<EventQuestRow>(), *quest);
        };
        quests->Reload();
    }

    void ShowQuest(EventQuestRow& row, const BaseQuest& quest) {
        auto [text, sign] = GetDescQuest(quest);
        std::vector<GiftItem> gifts = quest.RawGifts();
        // The row has room for one gift: three become one, and none stays none, because `min`
        // keeps `resize` from adding a blank one. Only the picture is cut; HandleClaimQuest gives
        // the full list.
        gifts.resize(std::min<size_t>(gifts.size(), 1));
        // The id travels with the row and is how HandleClaimQuest finds the quest again.
        row.Show({.id = quest.id,
                  .text = text,
                  .progress = {quest.currentCount(), quest.Goal(), quest.IsReceived()},
                  .gifts = gifts,
                  .sign = sign},
                 {this, &EventTrialOfGodScene::HandleClaimQuest});
    }

    // The rows keep their order, so that his finger stays on the next level of the same quest.
    void HandleClaimQuest(QuestItemUI& row) {
        BaseQuest* quest = GodsQuests().Find(row.id);
        // Stands before any change, so a touch on a quest that is gone or not ready has no effect
        // at all.
        if (!quest || !quest->CanReceive()) return;
        // Copied before SetClaimed: the claim moves the quest on to its next level, and its gifts
        // could then be those of that level.
        const std::vector<GiftItem> gifts = quest->RawGifts();
        quest->SetClaimed();
        // The claim is marked and its save queued before the gifts go out.
        GodsRecord().QueueSave();
        RewardUtils::GiveGifts(gifts, true, kGodsQuestSourceName, std::to_string(row.id));
        HudTextManager::Instance().ShowGifts(gifts);
        // Reloads the cells without calling ShowQuests, so `_listQuest` is not sorted anew and
        // each place keeps its id.
        quests->Reload(true);
        PostEvent(this, EventID::ReloadBadgeWorldMap);
        // Comes back to this scene through UpdateBadgeEvent and renews the dot on the quest tab.
        PostEvent(this, EventID::UpdateEventToGBadge);
    }

    std::vector<int> _listQuest;  // their ids: the map makes the quests anew whenever it counts its dots
};
REGISTER_COMPONENT(EventTrialOfGodScene);

// ---- nobody uses these names at present ----
using EventTrialOfGodBundleContent = EventTrialOfGodScene;
using EventTrialOfGodQuestContent = EventTrialOfGodScene;
using EventTrialOfGodItemUi = SaleBundle;
