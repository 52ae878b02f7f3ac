/*
 * Leads the player from the world map to a topaz battle. The rows at the top add the door, its
 * badge and the hero selection; the scene shows a card, and a touch on it opens the page of
 * difficulties. That page fills its doors from the user's dungeon data and energy, and checks both
 * again when a door is touched. A touch that passes stores the choice in ChosenBattle and opens
 * the hero popup, whose Play answer starts the battle. While the date is missing, the page looks
 * in every frame whether it has come.
 */
#include "modes/daily_dungeon/dungeon_scene.h"

#include "battle/flow/battle_result.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "cloud/game_remote_config.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/names/scene_names.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_service.h"
#include "framework/content/resource_paths.h"
#include "framework/device/connectivity.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "home/daily_badges.h"
#include "home/select_hero_modes.h"
#include "player/base_user.h"
#include "player/energy_wait.h"

REGISTER_COMPONENT(DungeonCardUI);
REGISTER_COMPONENT(DungeonDoorUI);
REGISTER_COMPONENT(DungeonDoors);
REGISTER_COMPONENT(DailyDungeonScene);

static DailyDungeonData& Dungeon() { return BaseUser::Instance().Daily.DailyDungeon; }

static bool HasEnergy() {
    return BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ) > 0;
}
// He has none left for it, and the next comes when the network has told the date.
static bool NeedsNetwork() { return !HasEnergy() && EnergyWait::SecondsToDungeonEnergy() < 0; }

static GiftItem DungeonReward(DifficultyType difficulty) {
    return Settings<BattleSettings>().GetDailyDungeonTopazReward(difficulty);
}

// The entry gets the step that opens the scene and decides whether to take it. Without remote
// settings the schedule is not asked at all and the player goes in; with them the event must be
// open, or a notice appears instead.
static const FeatureRow<WorldMapDoor> kDungeonDoor{{
    .place = DoorPlace::Modes,
    .order = 4,
    .button = "DungeonButton",
    .icon = "UI/dungeon",
    .text = "worldmap/dungeon",
    .badge = BadgeType::DailyDungeon,
    .scene = SceneNameConstants::DailyDungeonScene,
    .entry =
        [](Action enter) {
            // A game that began offline has no schedule, also once its connection is back.
            if (!GameRemoteConfig::Instance().HasSettings() ||
                EventService::Instance().IsEventOpen(EventType::DailyDungeon, true))
                return enter();
            Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::COMING_SOON));
        },
}};
static const FeatureRow<WorldMapBadge> kDungeonBadge{{
    .order = 10,
    .type = BadgeType::DailyDungeon,
    .count =
        [] {
            return DailyBadges::ShowsToday("DungeonButton", Dungeon().CanPlayDungeon(DifficultyType::NORMAL));
        },
}};
static const FeatureRow<SelectHeroMode> kDungeonHeroes{{
    .mode = GameMode::DAILY_DUNGEON_TOPAZ,
    .icon = PathUtils::DailyDungeonTopazIcon,
    .detailsKey = "map/dungeon_details_",
}};

void DungeonCardUI::Describe(Type<DungeonCardUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("uiItemView", &DungeonCardUI::uiItemView);
}

void DungeonCardUI::SetData(const GiftItem& item, Action onClick) {
    uiItemView->SetData(item);
    BaseButtonUI::SetData(std::move(onClick));
}

void DungeonDoorUI::Describe(Type<DungeonDoorUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("textDifficulty", &DungeonDoorUI::textDifficulty);
    t.Field("textClaimed", &DungeonDoorUI::textClaimed);
    t.Field("textRewardTitle", &DungeonDoorUI::textRewardTitle);
    t.Field("lockGo", &DungeonDoorUI::lockGo);
    t.Field("restsGo", &DungeonDoorUI::restsGo);
    t.Field("uiItemView", &DungeonDoorUI::uiItemView);
}

// The lock and the claimed text are set independently of each other. A locked door still gets its
// click, so the receiver of onClick has to turn the player away. restsGo is not touched here; the
// page sets it after this call.
void DungeonDoorUI::SetData(const GiftItem& gift, DifficultyType difficulty, bool canPlay, bool isClaimed,
                            Callback<DifficultyType> onClick) {
    textDifficulty->SetText(LocalizeUtils::GetDifficultyText(difficulty));
    textRewardTitle->SetText(Wording::Named(LocalizeUtils::GetText(LocalizeKey::REWARDS_NAME)));
    lockGo->SetActive(!canPlay);
    textClaimed->Object().SetActive(isClaimed);
    uiItemView->SetActive(!isClaimed);
    uiItemView->SetData(gift);
    // The callback and the difficulty are copied into the click, since it comes long after this
    // call has returned.
    BaseButtonUI::SetData({this, "enter", [onClick, difficulty] { onClick(difficulty); }});
}

// ---- the page ----

void DungeonDoors::Describe(Type<DungeonDoors>& t) {
    t.Base<Component>();
    t.Field("uiButtonExit", &DungeonDoors::uiButtonExit);
    t.Field("baseButton", &DungeonDoors::baseButton);
    t.Field("uiItems", &DungeonDoors::uiItems);
    t.Field("remainUI", &DungeonDoors::remainUI);
    t.Field("clockGo", &DungeonDoors::clockGo);
    t.Action("OnNewDay", &DungeonDoors::OnEnable);
}

// Runs when the page appears, on the OnNewDay action, at the end of the countdown and when the
// date arrives. It therefore rebuilds the whole page and must bear being called again while the
// page is open.
void DungeonDoors::OnEnable() {
    uiButtonExit->SetActive(false);
    baseButton->SetActive(false);
    // The refresh comes before the doors and the clock are filled, as both read this data.
    Dungeon().RefreshData();
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
    for (size_t i = 0; i < uiItems.size(); ++i) {
        // The place in the list is the difficulty, so the doors must be listed in the order of the
        // enum: the first gets value 0, the second value 1.
        const auto difficulty = static_cast<DifficultyType>(i);
        uiItems[i]->SetData(DungeonReward(difficulty), difficulty, Dungeon().IsDifficultyUnlocked(difficulty),
                            false, {this, &DungeonDoors::HandleOnClick});
        uiItems[i]->restsGo->SetActive(!Dungeon().IsEnoughEnergy(difficulty));
    }
    // The new day brings energy only to who has none.
    clockGo->SetActive(!HasEnergy());
    // Stopped before the possible return below, so that a countdown from an earlier call does not
    // run on behind the network text.
    remainUI->StopUpdateTimeRemain();
    // Kept for Frame, which compares it with the present state to notice that the date has
    // arrived.
    needsNetwork = NeedsNetwork();
    if (needsNetwork) return remainUI->SetText(LocalizeUtils::GetText(Connectivity::WhyNoDate().title));
    // Without a network nobody else tells that a new day has begun.
    remainUI->ComesIn(LocalizeKey::REFRESH_IN, EnergyWait::SecondsToDungeonEnergy(),
                      {this, &DungeonDoors::OnEnable});
}

// Gives the screen back the buttons that OnEnable has hidden. The references are tested first
// because the objects may be gone when the whole scene is taken down.
void DungeonDoors::OnDisable() {
    if (remainUI) remainUI->StopUpdateTimeRemain();
    for (const Ref<SceneObject>& object : {baseButton, uiButtonExit})
        if (object) object->SetActive(true);
}

// The network may tell the date a little after it is there.
void DungeonDoors::Frame() {
    // Acts on the change from missing to known. OnEnable then writes the flag anew, so the page is
    // not rebuilt in every following frame.
    if (needsNetwork && !NeedsNetwork()) OnEnable();
}

// The first obstacle found is the one told. A locked door says so even when energy is missing too,
// and a missing date comes before missing energy, because without energy and date the player can
// do something about the network.
void DungeonDoors::HandleOnClick(DifficultyType difficulty) {
    if (!Dungeon().IsDifficultyUnlocked(difficulty))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::notify_dailydungeon));
    if (NeedsNetwork()) {
        const auto [title, hint] = Connectivity::WhyNoDate();
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(title) + "\n" + LocalizeUtils::GetText(hint));
    }
    if (!Dungeon().IsEnoughEnergy(difficulty)) {
        const BaseItem price =
            DataUtils::GetEnergyPlayItem(GameMode::DAILY_DUNGEON_TOPAZ, difficulty).value();
        return Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(
            LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_ITEM_PLAY, {LocalizeUtils::GetItemName(price, true)}));
    }
    // The choice must stand before the popup opens and PlayGame runs. It stays stored even if the
    // popup is closed without playing.
    ChosenBattle::Choose(GameMode::DAILY_DUNGEON_TOPAZ, difficulty, static_cast<int>(difficulty), 0);
    HeroChoiceData choice;
    // Answers other than Play start nothing.
    choice.callback = [](PopupAnswer type) {
        if (type == PopupAnswer::Play) GamePlayUtils::PlayGame(true);
    };
    SSSceneManager::Instance().PopUp(SceneNameConstants::SELECT_HERO, choice);
}

// ---- the screen ----

void DailyDungeonScene::Describe(Type<DailyDungeonScene>& t) {
    t.Base<SSController>();
    t.Field("dungeonCard", &DailyDungeonScene::dungeonCard);
    t.Field("contentsGo", &DailyDungeonScene::contentsGo);
    t.Action("OnClickBack", &DailyDungeonScene::OnClickBack);
}

// The pages begin hidden, so the card is what the player meets first; its click shows the first
// entry of contentsGo, which must therefore exist.
void DailyDungeonScene::OnSet(const Data&) {
    for (const Ref<SceneObject>& page : contentsGo) page->SetActive(false);
    dungeonCard->SetData(DungeonReward(DifficultyType::HELL), {this, &DailyDungeonScene::HandleOnClickTopaz});
}

// Returns true when a page was open and has been closed, which tells the caller that the key is
// used up. At most one page closes for each call.
bool DailyDungeonScene::HandleBackKey() {
    for (const Ref<SceneObject>& page : contentsGo) {
        if (!page->IsSelfActive()) continue;
        page->SetActive(false);
        return true;
    }
    return false;
}

// The button on the screen follows the same path as the key: with a page open the first touch
// returns to the card, and the next closes the scene.
void DailyDungeonScene::OnClickBack() {
    if (!HandleBackKey()) Close();
}
