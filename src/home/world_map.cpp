/*
 * Runs the world map: it shows the flags and what was just won, opens windows that are due, and
 * leads to battles and other screens. OnEnable subscribes and sets timers for lessons and popups;
 * OnShow starts ShowNewStars, and while isShowingWin holds, those timers have to wait. Popups,
 * doors, badges and lessons are rows of tables, asked in turn whether they are due. A chosen stage
 * goes through SelectMap into ChosenBattle, then the hero choice, PlayGame and StartBattle.
 * StarsBeforeBattle remembers what the player had before, and the difference to his record is the
 * win to show.
 */
#include "home/world_map.h"

#include "battle/flow/game_play_utils.h"
#include "battle/flow/stars_before_battle.h"
#include "data/build_settings.h"
#include "data/game_limits.h"
#include "data/home_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/app.h"
#include "engine/draw/pages.h"
#include "engine/draw/spare_time.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/counts_gains.h"
#include "framework/widgets/growing_list.h"
#include "home/main_menu.h"
#include "home/popup_director.h"
#include "home/root_scene.h"
#include "home/select_hero_scene.h"
#include "home/settings.h"
#include "player/base_user.h"
#include "progression/heroes/hero_info.h"
#include "progression/heroes/hero_scene.h"
#include "progression/heroes/hero_skills.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(WorldMapScene);

namespace Names = SceneNameConstants;

void WorldMapScene::Describe(Type<WorldMapScene>& t) {
    t.Base<SSController>();
    t.Field("scroll", &WorldMapScene::scroll);
    t.Field("line", &WorldMapScene::line);
    t.Field("stages", &WorldMapScene::stages);
    t.Field("menus", &WorldMapScene::menus);
    t.Field("modes", &WorldMapScene::modes);
    t.Field("folded", &WorldMapScene::folded);
    t.Field("offers", &WorldMapScene::offers);
    t.Field("landCheer", &WorldMapScene::landCheer);
    t.Field("sideMapBtn", &WorldMapScene::sideMapBtn);
    t.Action("OnClickBtnSetting", &WorldMapScene::OnClickBtnSetting);
}

// ---- a visit ----

void WorldMapScene::OnWake() {
    TakesBackKey = true;
    for (int i = 0; i < stages->ChildCount(); ++i) {
        auto* button = stages->Child(i).Get<ButtonMapUI>();
        // The place among the children is the number of the stage, with the prologue at 0. The
        // code below looks flags up in listBtnMap by stage number, so their order in the scene
        // must not change.
        button->id = i;
        button->SetData({this, "stage", [this, button] { OnClickBtnMap(*button); }});
        listBtnMap.emplace_back(button);
    }
    // OnDisable does not take this listener away, unlike the badge one: another screen may ask for
    // a stage while the map is not shown.
    EventDispatcher::Instance().RegisterListener(EventID::SelectMapWorldMap,
                                                 {this, &WorldMapScene::HandleSelectMapWorldMap});
    for (auto [place, parent] :
         {std::pair{DoorPlace::Menus, menus}, {DoorPlace::Modes, modes}, {DoorPlace::Folded, folded}})
        Fill<WorldMapDoorUI>(*parent, FeatureRow<WorldMapDoor>::Where(&WorldMapDoor::place, place),
                             [this](WorldMapDoorUI& button, const WorldMapDoor* door) {
                                 button.SetData(*door);
                                 // RefreshSigns goes through this list, so the doors of all three
                                 // places get their dots from one loop.
                                 doors.emplace_back(&button);
                             });
    RunSteps(VisitMoment::Created);
}

// A new player learns the game in a battle before he sees the world.
static bool IsPrologueDue() {
    const BaseUser& user = BaseUser::Instance();
    // Either sign is enough to count as no longer new: a player who has won stage 1 is spared the
    // prologue even if the tutorial was not noted as complete.
    return !user.TutorialData.IsCompleteFirstTutorial() && !user.ProgressData.IsMapWon(1);
}

// What the window shows of the land at this place.
static void PreloadLandAt(float place) {
    constexpr float kLand = 1280;
    const int land = static_cast<int>(place / kLand);
    // The window can lie across two pieces, so the next one is loaded too: place 3000 is in piece
    // 2, and 2 and 3 are fetched. Past the last piece there is no such sprite, and it is skipped.
    for (int near : {land, land + 1}) {
        const std::string name = "World/part_" + std::to_string(near);
        if (Sprite::Has(name)) Pages::Preload(Sprite::Find(name)->page, BackgroundLoading::Priority::Now);
    }
}
// Where he has left the map, with its signs.
static void PreloadLand() {
    for (std::string_view group : {"kit", "map"}) Pages::Preload(group, BackgroundLoading::Priority::Now);
    PreloadLandAt(Preferences::Instance().GetFloat("map_pos_x"));
}
// Who pauses a battle, or has ended it, may be back in a second.
static const FeatureRow<StartStep> kExpectLand{
    {.moment = StartMoment::Boot, .run = [] {
         auto expect = [](Referable*, const Data& opened) {
             const auto scene = opened.Get<std::string>();
             // Both windows can lead back to the map, so its pictures and its scene are loaded
             // while the player still reads them.
             if (scene != Names::PAUSE_POPUP && scene != Names::REWARD_POPUP) return;
             PreloadLand();
             SceneLoader::Preload(Names::WORLD_MAP);
         };
         // It is registered at boot with no owner, since the map need not exist while a battle is
         // on.
         EventDispatcher::Instance().RegisterListener(EventID::ChangeScene, {nullptr, "map", expect});
     }}};

void WorldMapScene::PreloadPictures() {
    // OnEnable sends such a player straight into battle, so the pictures of the battle are wanted
    // and those of the map are not.
    if (IsPrologueDue()) return GamePlayUtils::PreloadPictures();
    PreloadLand();
    for (std::string_view group : {"goods", "heroes"}) Pages::Preload(group);
}

// Other features take part in a visit through rows for a moment, without the map knowing them.
void WorldMapScene::RunSteps(VisitMoment moment) { FeatureRow<WorldMapStep>::Run(moment, *this); }

void WorldMapScene::OnStart() {
    const Preferences& kept = Preferences::Instance();
    const Vec2 place{kept.GetFloat("map_pos_x"), kept.GetFloat("map_pos_y")};
    // A kept place of exactly zero is taken as none, and the map then goes to stage 1.
    Start(place == Vec2{} ? IEScrollToMapId(1) : IEScrollToPosition(place));
    RunSteps(VisitMoment::FirstFrame);
}

void WorldMapScene::OnEnable() {
    // Whatever speed the last screen has left behind ends here.
    TimeManager::SetTimeScale(1);
    EventDispatcher::Instance().RegisterListener(EventID::ReloadBadgeWorldMap,
                                                 {this, &WorldMapScene::HandleReloadBadgeWorldMap});
    PreloadPictures();
    SpareTime::Do([] { Settings<HomeSettings>(); });  // which picture each hero has there
    for (const WorldMapDoor* door : FeatureRow<WorldMapDoor>::Where(&WorldMapDoor::place, DoorPlace::Menus))
        SceneLoader::Preload(door->scene);
    SceneLoader::Preload(Names::SELECT_HERO);
    GamePlayUtils::PreloadTemplates();
    RunSteps(VisitMoment::Enabling);
    // This also sets the timer for its own next call and refreshes the signs, so the doors are up
    // to date from the first frame.
    RenewEnergy();
    CountTimeOnline();
    if (RootScene* root = RootScene::Current())
        root->UpdateSortOrderCanvasHomeScene(scroll->Object().GetInParents<Canvas>()->order);
    ShowStages();
    PostEvent(this, EventID::OnWorldMapActive);
    BaseUser::Instance().AnalyticData.CountDayPlayed();
    // What is added here is taken off in OnDisable. A subscription without its counterpart there
    // would still run while another screen is open.
    App::backgroundChanged += {this, &WorldMapScene::OnBackgroundChanged};
    TimeManager::corrected += {this, &WorldMapScene::RenewEnergy};
    TimeManager::synced += {this, &WorldMapScene::RenewEnergy};
    TimeManager::synced += {this, &WorldMapScene::OnDayKnown};
    Connectivity::changed += {this, &WorldMapScene::RefreshSigns};
    BeginPrologueIfDue();
    // The order of the three times matters: the lesson is decided at 0.3 seconds, and the popup at
    // 0.5 reads hasLessonBegun to stay away from it.
    TimerService::Instance().Invoke(this, &WorldMapScene::RunSettledSteps, 0.2f);
    TimerService::Instance().Invoke(this, &WorldMapScene::BeginDueLesson, 0.3f);
    TimerService::Instance().Invoke(this, &WorldMapScene::OpenDuePopup, 0.5f);
    RunSteps(VisitMoment::Enabled);
}

// The sea goes on below a camera hole: the first flags stand beside the offers on every phone.
void WorldMapScene::Frame() {
    const Vec2 whole = Canvas::ReferenceSize();
    // The safe area is in pixels and the size in canvas units: a hole of 90 pixels at 1.5 pixels a
    // unit makes the window 60 narrower.
    scroll->Object().SetSize({whole.x - Screen::SafeArea().x / Canvas::PixelsPerUnit(), whole.y});
}

void WorldMapScene::OnDisable() {
    // The mercy after a defeat lasts for one visit.
    isNothingSold = false;
    App::backgroundChanged -= {this, &WorldMapScene::OnBackgroundChanged};
    TimeManager::corrected -= {this, &WorldMapScene::RenewEnergy};
    TimeManager::synced -= {this, &WorldMapScene::RenewEnergy};
    TimeManager::synced -= {this, &WorldMapScene::OnDayKnown};
    Connectivity::changed -= {this, &WorldMapScene::RefreshSigns};
    // This timer renews itself at each call, so it has to be stopped here. BeginDueLesson,
    // OpenNextPopup and ShowPopup ask IsActive on their own when theirs run out.
    TimerService::Instance().CancelInvoke(this, &WorldMapScene::RenewEnergy);
    EventDispatcher::Instance().RemoveListener(EventID::ReloadBadgeWorldMap,
                                               {this, &WorldMapScene::HandleReloadBadgeWorldMap});
    scroll->SetZoom(1,
                    scroll->WindowSize().x / 2);  // each visit begins at the size that the place is kept in
    const Vec2 place = scroll->Offset();
    Preferences::Instance().SetFloat("map_pos_x", place.x);
    Preferences::Instance().SetFloat("map_pos_y", place.y);
}

// What is given may be the result of a battle, a mode to go on to, or nothing. Without a result
// `data` keeps what it had; it is cleared when the popups have had their turn, in OpenDuePopup.
void WorldMapScene::OnSet(const Data& given) {
    isPassingThrough = false;
    if (given.Is<BattleResult>()) {
        data = given.Get<BattleResult>();
        TouchDelay::Begin(Object(), 1.2f);  // his finger is still where CONTINUE was
    }
    const GameMode mode = given.GetOr(GameMode::NONE);
    if (mode == GameMode::COLOSSEUM || mode == GameMode::TRIALOFGODS) OpenMode(mode);
    SoundManager::Instance().MuteAmbience(true);
}

void WorldMapScene::OpenMode(GameMode mode) {
    if (!GlobalFunction::RequireConnection()) return;
    const auto found = FeatureRow<WorldMapDoor>::Where(&WorldMapDoor::mode, mode);
    if (found.empty()) return Log::Error("[WorldMap] no door leads to " + ToText(mode));
    // It is set before the door opens, because a window may take a moment to come, and ShowPopup
    // must not put another in its way. The next OnSet clears it.
    isPassingThrough = true;
    Open(*found.front());
}

// The last stage of all, and he has not heard yet what that means.
static bool HasWonAll() {
    const int last = BuildSettings::Instance().LimitNumberMap;
    return StarsBeforeBattle::Map() == last && StarsBeforeBattle::HasWonLand() &&
           BaseUser::Instance().ProgressData.GetMap(last)->star > 0;
}

void WorldMapScene::OnShow() {
    AnalyticsData& counted = BaseUser::Instance().AnalyticData;
    // The number goes up and not down: winning stage 3 again after stage 8 leaves it at 8.
    if (data && data->IsVictory && counted.numberMapCurrent < ChosenBattle::selectedMapId) {
        counted.numberMapCurrent = ChosenBattle::selectedMapId;
        counted.QueueSave();
    }
    SSSceneManager::Instance().HideLoading();
    SoundManager::Instance().PlayMusicMenu(1, data.has_value());
    // This has to stand before hasShown is set, because ShowStages looks for a win to show while
    // that is still false.
    ShowStages();
    // When the same map shows again, as after the settings, the flags are redrawn and the rest is
    // left out.
    if (std::exchange(hasShown, true)) return;
    // Nobody is sold anything after a defeat, or when he has just won the last stage of all.
    const bool hasWon = isShowingWin || (data && data->IsVictory);
    // A win seen from the stars counts even without a battle result. After an ordinary win offers
    // may come; after a defeat, or the win of the last stage, they may not.
    isNothingSold = StarsBeforeBattle::HasNotSeenMapSince() && (!hasWon || HasWonAll());
    Start(ShowNewStars());
}

void WorldMapScene::ShowStages() {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    idMapCurrent = std::max(info.LastMapWon(), 0);
    for (const Ref<ButtonMapUI>& button : listBtnMap) button->ReloadData(idMapCurrent);
    // With stage 4 as the last one won, the way is white up to flag 5. It stops at the limit, even
    // when that stage is won.
    line->open = static_cast<float>(std::min(idMapCurrent + 1, BuildSettings::Instance().LimitNumberMap));
    const MapItem* last = info.GetMap(StarsBeforeBattle::Map());
    // A stage with no more stars than before the battle shows nothing, and neither does one
    // without a record.
    isShowingWin = !hasShown && last && StarsBeforeBattle::Stars() < last->star;
    // The loop above has drawn the new state already. This puts the old one back at once, so that
    // the player does not see the end before the show.
    if (isShowingWin) ShowWinAt(0);
}

// The first four are points in time on one clock, the last two are lengths. Three stars start at
// 0.35 and the third lands at 0.93, before the way lights up from 1.1 to 1.8; then the next flag
// rises until 2.2.
static constexpr float kStarsFall = 0.35f, kWayLights = 1.1f, kFlagRises = 1.8f, kWinShown = 2.2f,
                       kLandCheers = 0.8f, kHisMoment = 1.2f;

// `time` counts seconds from the start of the show. At 0 everything looks as before the win, at
// kWinShown all is done; calls in between have to go forward, because sounds depend on the step
// from the last call.
void WorldMapScene::ShowWinAt(float time) {
    const int won = StarsBeforeBattle::Map();
    listBtnMap.at(static_cast<size_t>(won))->ShowEffect(StarsBeforeBattle::Stars(), time - kStarsFall);
    // The way lights up when the newest stage is won for the first time. More stars on an old
    // stage, or a win at the limit, open nothing.
    if (StarsBeforeBattle::Stars() == 0 && won == idMapCurrent &&
        won < BuildSettings::Instance().LimitNumberMap)
        ShowWayToNext(time);
}

void WorldMapScene::ShowWayToNext(float time) {
    constexpr float kDotsHeard = 6;  // there are more, and they come fast
    const float before = line->open;
    // After stage 4 it goes from 4 to 5, and at 1.45 seconds it is 4.5.
    line->open = static_cast<float>(idMapCurrent) + Clamp01((time - kWayLights) / (kFlagRises - kWayLights));
    // A step sounds each time another sixth of the way is passed. The first call moves the line
    // back from 5 to 4 and is silent.
    if (std::floor(line->open * kDotsHeard) > std::floor(before * kDotsHeard))
        SoundManager::Instance().PlaySound(Sound("road_step"));
    ButtonMapUI& next = *listBtnMap.at(static_cast<size_t>(idMapCurrent) + 1);
    // ShowEffectNew hides the flag while its part is 0, so the sound belongs to the one frame in
    // which it appears.
    const bool wasThere = next.IsActive();
    next.ShowEffectNew(Clamp01((time - kFlagRises) / (kWinShown - kFlagRises)));
    if (next.IsActive() && !wasThere) SoundManager::Instance().PlaySound(Sound("flag_rise"));
}

void WorldMapScene::CelebrateLand() {
    const auto last = static_cast<size_t>(StarsBeforeBattle::Map());
    for (size_t i = 0; i < StarsBeforeBattle::kStagesOfLand; ++i)
        Tween::PunchScale(listBtnMap.at(last + 1 - StarsBeforeBattle::kStagesOfLand + i)->Object(),
                          {0.4f, 0.4f}, 0.4f, 2)
            .Delay(0.1f * static_cast<float>(i))
            .RealTime();
    const SceneObject& flag = listBtnMap.at(last)->Object();
    landCheer->Instantiate(line->Object()).SetWorldPosition(flag.WorldPosition());
    SoundManager::Instance().PlaySound(Sound("promote"));
}

// Gives how far to scroll until the flag is clear of the edges, or 0 when it is already. In a
// window from 0 to 1200 the free part is 300 to 1000: a flag at 1150 gives 150, one at 100 gives
// -200.
float WorldMapScene::WayToShow(const ButtonMapUI& flag) const {
    constexpr float kLeft = 300, kRight = 200;
    const Rect window = scroll->Object().LocalRect();
    const float place = ScrollExtensions::TransformBoundsTo(flag.Object(), scroll->Object()).Center().x;
    return place - std::clamp(place, window.x + kLeft, window.Right() - kRight);
}

Routine WorldMapScene::ShowNewStars() {
    co_await NextFrame();
    co_await NextFrame();  // the window is back at its old place
    // The map needs one flag beyond the last stage that can be won; without it `at` throws here.
    const Ref<ButtonMapUI> next = listBtnMap.at(static_cast<size_t>(idMapCurrent) + 1);
    // Who has been on an older stage stays there.
    const bool goesOn = ChosenBattle::selectedMapId == 0 || ChosenBattle::selectedMapId >= idMapCurrent;
    bool hasWonLand = isShowingWin && StarsBeforeBattle::HasWonLand();
    if (isShowingWin) {
        const Ref<ButtonMapUI> won = listBtnMap.at(static_cast<size_t>(StarsBeforeBattle::Map()));
        // The flag just won comes into view first. The way to the next one is measured from there,
        // so this has to be done before `start` is read.
        scroll->SetOffset(scroll->Offset() + Vec2{WayToShow(*won), 0});
    }
    const float start = scroll->Offset().x, way = goesOn ? WayToShow(*next) : 0;
    // The land at the end of the way is loaded now, before the scroll gets there.
    PreloadLandAt(start + way);
    // With neither a win nor a way to go, the end is 0 and the loop does not run.
    const float end = isShowingWin ? kWinShown : way != 0 ? kFlagRises : 0;
    float haste = 1;
    // Without a win the clock starts where the scroll does, so the player waits 0.7 seconds and
    // not 1.8.
    for (float time = isShowingWin ? 0 : kWayLights; time < end;
         time += World::Instance().FrameTime() * haste) {
        // hasWonLand is used up by the exchange, so the land is cheered once. The clock stands
        // still meanwhile, and the way lights up after it.
        if (time >= kWayLights && std::exchange(hasWonLand, false)) {
            CelebrateLand();
            co_await RealSeconds(kLandCheers / haste);
        }
        if (isShowingWin) ShowWinAt(time);
        const float part = Clamp01((time - kWayLights) / (kFlagRises - kWayLights));
        if (way != 0 && part > 0)
            scroll->SetOffset({start + way * ApplyEase(Ease::InOutQuad, part), scroll->Offset().y});
        co_await NextFrame();
        for (const Touch& touch : Touches::All())
            if (touch.wentDown) haste = 8;
    }
    // The last frame seldom falls on the end exactly. This and the call below put the scroll and
    // the flags where they belong.
    scroll->SetOffset({start + way, scroll->Offset().y});
    if (isShowingWin) ShowWinAt(kWinShown);
    // After the last stage of all the note is left alone: kStoryOver asks HasWonAll too, and
    // writes it when it opens.
    if (!HasWonAll()) StarsBeforeBattle::NoteSeen();
    if (!isShowingWin) co_return ShowStages();
    co_await RealSeconds(kHisMoment);  // before anything else comes
    // hasShown is set by now, so this ends isShowingWin. The popups, which ask again every 0.3
    // seconds, can then come.
    ShowStages();
    // The timer of OnEnable fell into the show and was turned away, so the lesson is asked for
    // again.
    BeginDueLesson();
}

void WorldMapScene::BeginPrologueIfDue() {
    if (!IsPrologueDue()) return;
    // Resetting the choice is what selects the prologue; a touch on flag 0 does the same.
    ChosenBattle::Reset();
    StartBattle();
    hasLessonBegun = true;
}

void WorldMapScene::BeginDueLesson() {
    if (isShowingWin) return;  // it comes when he has seen that
    hasLessonBegun = false;
    if (!IsActive() || BaseUser::Instance().TutorialData.SkipAllTutorial) return;
    hasLessonBegun = IsPrologueDue();  // that has begun already
    for (const WorldMapTutorial* row : FeatureRow<WorldMapTutorial>::All()) {
        // The first lesson that is due begins, and the others wait for another visit.
        if (hasLessonBegun || !row->isDue()) continue;
        row->begin();
        hasLessonBegun = true;
    }
}

// The first answer of the server, or midnight: today's gift may be due only now.
void WorldMapScene::OnDayKnown() {
    TimerService::Instance().Invoke(this, &WorldMapScene::OpenNextPopup, 1);  // after a visit's own window
}

// Rubies still fly to their counter.
static bool IsCountingGains(const WorldMapScene& map) {
    bool isCounting = false;
    map.Object().ForEach<CountsGains>([&](const CountsGains& amount) { isCounting |= amount.IsCounting(); });
    return isCounting;
}

static bool IsMapOnTop() { return SSSceneManager::Instance().GetCurrentScreen() == Names::WORLD_MAP; }

// False means ask again later; true means that the matter is settled, whether or not a window has
// opened. The callers repeat their timers on false.
bool WorldMapScene::ShowPopup(PopupKind most) {
    if (!IsActive()) return true;  // he has gone on to another screen, and nothing waits for him here
    // What he reads or touches must not be covered, nor the window that is just coming by itself.
    if (openedAt + 0.5 > World::Instance().RealTime() ||
        SSSceneManager::Instance().IsSceneInAnyStack(openedByItself) || isShowingWin ||
        IsCountingGains(*this) || !Touches::All().empty() ||
        SSSceneManager::Instance().IsSceneActive(Names::NOTIFY_POPUP))
        return false;
    // Nothing opens over what the player has opened meanwhile.
    if (IsMapOnTop() && !hasLessonBegun && !isPassingThrough)
        if (const WorldMapPopup* row = PopupDirector::Choose(*this, most)) {
            // Name and time are noted before the window opens, so that a timer running meanwhile
            // finds it as on its way.
            openedByItself = row->name;
            openedAt = World::Instance().RealTime();
            row->open(*this);
        }
    return true;
}

void WorldMapScene::OpenNextPopup() {
    if (!IsActive()) return;  // he is elsewhere, and the next visit tells him
    // ShowPopup calls it settled when another window covers the map. A gift must not be lost to
    // that, so the map is asked for first and the timer goes on until it is on top.
    if (!IsMapOnTop() || !ShowPopup(PopupKind::Gift))
        TimerService::Instance().Invoke(this, &WorldMapScene::OpenNextPopup, 0.3f);
}

void WorldMapScene::OpenDuePopup() {
    if (!ShowPopup(isNothingSold ? PopupKind::Event : PopupKind::Offer))
        return TimerService::Instance().Invoke(this, &WorldMapScene::OpenDuePopup, 0.3f);
    // The rows below are then not called either, so `data` is still there for a later try.
    if (holdsPopupsBack) return;
    // It comes after the choice, because rows read `data` in isDue and in open, and one of them
    // clears it here. So a battle is spoken of once.
    for (const WorldMapPopup* row : FeatureRow<WorldMapPopup>::All())
        if (row->always) row->always(*this);
}

// After a win with all stars of its difficulty.
static const MapItem* NextStage(const WorldMapScene& map) {
    // With three stars to a difficulty, a win with 2 proposes nothing and one with 3 does.
    if (!map.data || !map.data->IsVictory || map.data->Star % ConfigStatics::CAMPAIGN_MAX_NUMBER_STAR != 0 ||
        ChosenBattle::selectedMode != GameMode::CAMPAIGN)
        return nullptr;
    const MapItem* next =
        BaseUser::Instance().ProgressData.GetMapNext(map.data->MapId, ChosenBattle::selectedDifficulty);
    // The last flag is left out as a stage to go on to: with flags 0 to 20, the highest proposed
    // is 19.
    return next && next->id < static_cast<int>(map.listBtnMap.size()) - 1 ? next : nullptr;
}

static const FeatureRow<WorldMapPopup> kNextStage{{
    .order = -9,
    .kind = PopupKind::WayOn,
    .isDue = NextStage,
    .open =
        [](WorldMapScene& map) {
            map.SelectMap(NextStage(map)->id, GameMode::CAMPAIGN, ChosenBattle::selectedDifficulty);
        },
    .always = [](WorldMapScene& map) { map.data.reset(); },
}};

static int HeroWhoCanLearn(const std::vector<int>& heroes) {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    // Heroes who were lent for a battle are not his.
    const auto found = std::ranges::find_if(heroes, [&](int id) {
        const HeroItem* hero = info.GetHeroItem(id);
        return hero && CanLearnAny(*hero);
    });
    // The first in the order of the list is taken; -1 says that none can learn.
    return found == heroes.end() ? -1 : *found;
}

// After a defeat: what makes him stronger at once. Who has fought learns first, then upgrades are bought,
// then come the others, and at last a new one. None when there is nothing to learn and to buy.
static std::function<void()> WayToGetStronger(WorldMapScene& map) {
    // An empty function means that there is nothing to do. kGrowStronger tests for that in isDue
    // and makes the function again in open, so nothing has to be kept between the two.
    if (!map.data || map.data->IsVictory) return {};
    // Both tables need a row for upgrades, since front() is taken without asking.
    const auto* upgrades = FeatureRow<WorldMapDoor>::Where(&WorldMapDoor::badge, BadgeType::Upgrade).front();
    const bool canUpgrade =
        FeatureRow<WorldMapBadge>::Where(&WorldMapBadge::type, BadgeType::Upgrade).front()->count() > 0;
    int hero = HeroWhoCanLearn(ChosenBattle::selectedHeroes);
    if (hero < 0 && canUpgrade) return [&map, upgrades] { map.Open(*upgrades); };
    if (hero < 0) hero = HeroWhoCanLearn(BaseUser::Instance().ProgressData.GetListHero());
    if (hero >= 0) return [hero] { HeroScene::GoToSkillsOf(hero); };
    hero = NewHeroWithBadge();
    if (hero < 0) return {};
    return [hero] { SSSceneManager::Instance().AddScreen(Names::HERO_ROOM, hero); };
}

// He has only touched a button, and is to find the way back to his battle.
static void ShowWayBackToBattle(WorldMapScene& map) {
    Popups::ShowNotifyPopup(LocalizeUtils::GetText("worldmap/grow_stronger"));
    const GameMode mode = ChosenBattle::selectedMode;
    // A campaign battle can be found again by stage, difficulty and mode; kTryAgain offers it when
    // the player is back on the map. Other modes get the message alone.
    if (GameStatic::IsCampaignMode(mode))
        map.lost = {ChosenBattle::selectedMapId, ChosenBattle::selectedDifficulty, mode};
}

// A third hero turns more battles than any upgrade. -1 while he can have none.
static int HeroForFreePlace(const WorldMapScene& map) {
    // From three heroes on, there is no free place to fill.
    if (!map.data || map.data->IsVictory || BaseUser::Instance().ProgressData.GetNumberUnlockedHero() > 2)
        return -1;
    const int hero = SelectHeroScene::CheapestNewHero();
    return CanBuyHero(hero) ? hero : -1;
}

static const FeatureRow<WorldMapPopup> kMeetThirdHero{{
    .order = -10,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene& map) { return HeroForFreePlace(map) >= 0; },
    .open =
        [](WorldMapScene& map) {
            // The hero is looked for again here. `data` still holds the defeat, because it is
            // cleared after the popup was opened.
            SSSceneManager::Instance().AddScreen(Names::HERO_ROOM, HeroForFreePlace(map));
            ShowWayBackToBattle(map);
        },
}};

static const FeatureRow<WorldMapPopup> kGrowStronger{{
    .order = -9,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene& map) { return !!WayToGetStronger(map); },
    .open =
        [](WorldMapScene& map) {
            WayToGetStronger(map)();
            ShowWayBackToBattle(map);
        },
}};

static const FeatureRow<WorldMapPopup> kTryAgain{{
    .order = -9,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene& map) { return map.lost.has_value(); },
    .open =
        [](WorldMapScene& map) {
            // `lost` is emptied before the hero choice opens, so closing that does not bring the
            // same offer once more.
            const MapPlayData battle = *std::exchange(map.lost, std::nullopt);
            map.SelectMap(battle.mapId, battle.gameMode, battle.difficultyType);
        },
}};

// Where the stars are that he lacks, in lines of their own; nothing when he has them all.
static std::string StarsThatWait() {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    const int all = info.GetMaxStar();
    // The nightmare stars are asked for first; the challenge ones are mentioned when those are
    // complete.
    if (info.GetNightmareStar() < all) return "\n\n" + LocalizeUtils::GetText("worldmap/story_over_stars");
    if (info.GetChallengeStar() < all)
        return "\n\n" + LocalizeUtils::GetText("worldmap/story_over_purple_stars");
    return "";
}

// The campaign is won.
class StoryOverScene : public SSController {
  public:
    Ref<Label> words;
    static void Describe(Type<StoryOverScene>& t) {
        t.Base<SSController>();
        t.Field("words", &StoryOverScene::words);
    }
    void OnStart() override {
        SSController::OnStart();
        words->SetText(LocalizeUtils::GetText("worldmap/story_over") + StarsThatWait());
    }
};
REGISTER_COMPONENT(StoryOverScene);

static const FeatureRow<WorldMapPopup> kStoryOver{{
    .order = -9,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene&) { return HasWonAll(); },
    .open =
        [](WorldMapScene&) {
            // This is the note that ShowNewStars has left out after the last stage.
            StarsBeforeBattle::NoteSeen();
            SSSceneManager::Instance().PopUp("StoryOverScene");
        },
}};

// Energy that comes back shows at once, and so does what a new day brings.
void WorldMapScene::RenewEnergy() {
    EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    energy.GiveRegainedEnergy();
    int64_t next = TimeManager::Instance().SecondsLeftToday() + 1;
    constexpr int64_t kAskAgain = 30;  // the network may tell the date a little after it is there
    const int64_t wait = energy.SecondsToNextEnergy(EnergyType::CAMPAIGN);
    // With 90 seconds to the next energy and 5000 to midnight, the timer is set to 91. Below 0 the
    // wait is not known, and it asks again in half a minute. With full energy midnight alone
    // counts.
    if (!energy.IsEnergyMax(EnergyType::CAMPAIGN)) next = std::min(next, wait < 0 ? kAskAgain : wait);
    // Calls come from several sides, and each would leave one more timer running without this.
    TimerService::Instance().CancelInvoke(this, &WorldMapScene::RenewEnergy);
    TimerService::Instance().Invoke(this, &WorldMapScene::RenewEnergy, static_cast<float>(next + 1));
    RunSteps(VisitMoment::EnergyReloaded);
    RefreshSigns();  // what a new day brings has its dot
}

// Timers stand still in the background, the clock does not.
void WorldMapScene::OnBackgroundChanged(bool isAway) {
    if (!isAway) RenewEnergy();
}

void WorldMapScene::CountTimeOnline() {
    // Counts from the last visit to this one, so the time in battles and on other screens is in
    // it.
    const double elapsed =
        World::Instance().RealTime() - std::exchange(countedUntil, World::Instance().RealTime());
    AnalyticsData& counted = BaseUser::Instance().AnalyticData;
    counted.timeUserOnline += std::max(elapsed, 0.0);
    // Short stretches are added to the record without a save of their own or a report.
    if (elapsed < 120) return;
    counted.QueueSave();
    GameAnalytics::LogProperty("online_time", std::floor(counted.timeUserOnline));
    RunSteps(VisitMoment::OnlineTimeSent);
}

void WorldMapScene::RefreshSigns() {
    for (const Ref<WorldMapDoorUI>& door : doors) door->Refresh();
    offers->Refresh();
    // Each badge is posted even when its count is 0, so that a sign can go out again.
    for (const WorldMapBadge* badge : FeatureRow<WorldMapBadge>::All())
        NotificationCenter::DefaultCenter().PostNotificationBadge(badge->type, badge->count());
}

void WorldMapScene::OnBackKeyPressed() {
    // An open folded menu takes the key first, and a second press asks about quitting.
    if (folded->IsActive())
        folded->GetInParents<FoldedMenuUI>()->OnClickHideOther();
    else
        AskToQuit();
}

// ---- the map ----

Routine WorldMapScene::IEScrollToMapId(int mapId) {
    // The flags have to be laid out before their distance can be measured.
    co_await EndOfFrame();
    if (mapId >= static_cast<int>(listBtnMap.size())) co_return;
    const float way = WayToShow(*listBtnMap[static_cast<size_t>(std::max(mapId, 0))]);
    if (way != 0)
        ScrollExtensions::ScrollToHorizontal(
            *scroll,
            scroll->NormalizedPosition().x + ScrollExtensions::NormalizeScrollDistance(*scroll, false, way));
}

Routine WorldMapScene::IEScrollToPosition(Vec2 offset) {
    scroll->SetOffset(offset);  // before another land is drawn, and read for that
    co_await EndOfFrame();
    // Set again at the end of the frame, so that the place holds whatever the frame has done to
    // the scroll.
    scroll->SetOffset(offset);
}

void WorldMapScene::OnClickBtnMap(const ButtonMapUI& btn) {
    if (btn.id == 0) {
        ChosenBattle::Reset();
        return StartBattle();
    }
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    const MapItem* map = info.GetMap(btn.id);
    // The limit is asked before the lock. With a limit of 20 and stage 4 won, flag 21 tells of
    // what is to come, flag 7 asks for stage 6, and flag 5 opens.
    if (btn.id > BuildSettings::Instance().LimitNumberMap)
        return Popups::ShowLongText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                                    LocalizeUtils::GetText(LocalizeKey::NOTIFY_LIMIT_MAP) + StarsThatWait());
    if (btn.id > std::max(info.LastMapWon(), 0) + 1)
        return Popups::ShowNotifyPopup(
            LocalizeUtils::GetFormattedText(LocalizeKey::REQUIRE_PASS_MAP, {btn.id - 1}));
    // A stage within the limit but without a record goes on to SelectMap, which finds none either
    // and shows its message.
    if (!map) return SelectMap(btn.id, btn.playType, DifficultyType::NORMAL);
    // Until all challenge stars are there, the stage opens at the difficulty that comes next;
    // after that, the last choice of the player counts.
    const MapPlayData next =
        map->HasAllChallengeStars() ? SelectHeroScene::LastChoice() : map->CalculateNextDifficulty();
    SelectMap(btn.id, next.gameMode, next.difficultyType);
}

void WorldMapScene::SelectMap(int id, GameMode mode, DifficultyType difficultyType) {
    if (!BaseUser::Instance().ProgressData.GetMap(id) || id > BuildSettings::Instance().LimitNumberMap)
        return Popups::ShowLongText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                                    "We are developing new contents. Please wait for new updates!");
    // The choice is written before the window opens, as StartBattle is given no stage and the
    // heroes are picked for this one.
    ChosenBattle::Choose(mode, difficultyType, id, 0);
    HeroChoiceData choice;
    // The answer comes later, when the map may be gone, so it holds a reference that can be tested
    // and not a bare `this`.
    choice.callback = [scene = Ref<WorldMapScene>(this)](PopupAnswer type) {
        if (scene) scene->PlayGame(type);
    };
    SSSceneManager::Instance().PopUp(Names::SELECT_HERO, choice);
}

void WorldMapScene::PlayGame(PopupAnswer type) {
    if (type == PopupAnswer::Play) StartBattle();
    // Who closes the choice looks at the map first.
    if (type == PopupAnswer::Exit) TimerService::Instance().Invoke(this, &WorldMapScene::OpenDuePopup, 1);
}

void WorldMapScene::StartBattle() { GamePlayUtils::PlayGame(true); }

void WorldMapScene::HandleSelectMapWorldMap(Referable*, const Data& parameter) {
    if (!parameter.Is<WorldMapSelectMapData>()) return;
    const auto chosen = parameter.Get<WorldMapSelectMapData>();
    // The window on top is closed first, and the stage is selected when that is done, so that the
    // hero choice is not opened below it or closed with it.
    SSSceneManager::Instance().Close(
        false, {this, "select map",
                [this, chosen] { SelectMap(chosen.MapId, chosen.GameMode, chosen.DifficultyType); }});
}

void WorldMapScene::FollowSettings(PopupAnswer type) {
    if (type == PopupAnswer::GoToMainMenu) SSSceneManager::Instance().Screen(Names::MAIN_MENU);
    if (type != PopupAnswer::ReloadWorldMap) return;
    // The record may have been replaced, so it is read anew before the two calls that draw the
    // map. The empty data leads to no mode, and since hasShown is set, OnShow redraws without a
    // show.
    BaseUser::Instance().RefreshData();
    OnSet({});
    OnShow();
}

// ---- the ways to everything else ----

bool WorldMapScene::RequireOnlineAndMapWon(int mapUnlock) {
    // The connection is asked first, so without one the player is not told about the stage he
    // lacks.
    if (!GlobalFunction::RequireConnection()) return false;
    if (BaseUser::Instance().ProgressData.IsMapWon(mapUnlock)) return true;
    Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(LocalizeKey::REQUIRE_PASS_MAP, {mapUnlock}));
    return false;
}

void WorldMapScene::Open(const WorldMapDoor& door) {
    // An entry gets the opening as a callback and decides when to call it; until then no window
    // comes. The door is copied into it, as the call may come after this method has ended.
    if (door.entry)
        door.entry({this, "enter", [this, door] { Enter(door); }});
    else
        Enter(door);
}

void WorldMapScene::Enter(const WorldMapDoor& door) {
    SSCallBackDelegate onActive, onDeactivated;
    if (door.countsTime)
        onActive = {nullptr, "time", [](SSController&) { TimeManager::Instance().BeginCount(); }};
    // onClosed is copied out of the door, because `door` is a reference and need not live until
    // the window closes.
    if (door.onClosed)
        onDeactivated = {this, "closed",
                         [this, onClosed = door.onClosed](SSController&) { onClosed(*this); }};
    if (door.isPopup)
        SSSceneManager::Instance().PopUp(door.scene, {}, onActive, onDeactivated);
    else
        SSSceneManager::Instance().AddScreen(door.scene, {}, onActive, onDeactivated);
}

void WorldMapScene::OnClickBtnSetting() {
    WorldMapSettingData given;
    // As with the hero choice, the map may be gone when the answer comes, so it is tested.
    given.Callback = [scene = Ref<WorldMapScene>(this)](PopupAnswer type) {
        if (scene) scene->FollowSettings(type);
    };
    SSSceneManager::Instance().PopUp(Names::WORLD_MAP_SETTING, given);
}
