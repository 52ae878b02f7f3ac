/*
 * Runs the hero room: it keeps the card list, the detail panel and the open tab page on one hero,
 * and handles levelling, unlocking and trying him. The shared state is heroId: Select sets it,
 * then UpdateUI redraws the panel through ShowHero and the open page through its SetData. Which
 * page is open is not stored but read from which entry of contents is active. While the room is
 * enabled, change events lead back to UpdateUI. Purchases answer through callbacks that carry the
 * hero's id, and the static GoTo methods pass a small struct that OnSet unpacks.
 */
#include "progression/heroes/hero_scene.h"

#include "battle/flow/chosen_battle.h"
#include "data/build_settings.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/notification_center.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/sound/outcome_sound.h"
#include "framework/widgets/splash_art.h"
#include "home/rating.h"
#include "player/base_user.h"
#include "progression/heroes/hero_skills.h"
#include "progression/heroes/level_up_scene.h"
#include "progression/runes/rune_page.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(HeroScene);

static const FeatureRow<WorldMapDoor> kHeroRoomDoor{{
    .place = DoorPlace::Menus,
    .order = 2,
    .button = "BtnMenuHero",
    .icon = "UI/heroes",
    .text = "worldmap/heroes",
    .badge = BadgeType::HeroRoom,
    .scene = SceneNameConstants::HERO_ROOM,
    .countsTime = true,
}};

// Somebody has a skill to learn, or can be bought. Free runes and purple towers light the shop, where they
// are to be had.
static int CountHeroRoomBadge() {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    // The bool turns into 0 or 1, so two heroes with something to learn still count as 1. The
    // skills are searched only when no new hero asks for the badge. Each listed id must have a
    // record, since the pointer is dereferenced at once.
    return NewHeroWithBadge() >= 0 || std::ranges::any_of(info.GetListHero(), [&](int id) {
               return CanLearnAny(*info.GetHeroItem(id));
           });
}
static const FeatureRow<WorldMapBadge> kHeroRoomBadge{
    {.order = 2, .type = BadgeType::HeroRoom, .count = CountHeroRoomBadge}};

// Whatever changes what the room shows.
static constexpr EventID kChanges[] = {
    EventID::ReloadHeroScene, EventID::RefreshHeroItem, EventID::RuneEquip,  EventID::RuneUnequip,
    EventID::HeroChangeSkin,  EventID::HeroUnlock,      EventID::HeroPromote};

// Members are registered under strings, so renaming one in the class does not change the name it
// is found by.
void HeroScene::Describe(Type<HeroScene>& t) {
    t.Base<SSController>();
    t.Field("_heroList", &HeroScene::_heroList);
    t.Field("heroDetails", &HeroScene::heroDetails);
    t.Field("tabBar", &HeroScene::tabBar);
    t.Field("contents", &HeroScene::contents);
    t.Field("_runeSceneContent", &HeroScene::_runeSceneContent);
    t.Field("heroVoice", &HeroScene::heroVoice);
    t.Field("btnTry", &HeroScene::btnTry);
    t.Field("welcome", &HeroScene::welcome);
    t.Action("OnTabBarChanged", &HeroScene::OnTabBarChanged);
    t.Action("OnClickExit", &HeroScene::OnClickExit);
    t.Action("ClosePage", &HeroScene::ClosePage);
    t.Action("OnBtnUnlockHero", &HeroScene::OnBtnUnlockHero);
    t.Action("OnClickPurchaseUnlockHero", &HeroScene::OnClickPurchaseUnlockHero);
    t.Action("TryHero", &HeroScene::TryHero);
    t.Action("OnClickPrevious", &HeroScene::OnClickPrevious);
    t.Action("OnClickNext", &HeroScene::OnClickNext);
}

void HeroScene::OnWake() {
    SSController::OnWake();
    Instance = this;
}

void HeroScene::OnEnable() {
    // OnDisable removes the same pairs of event and method, so both loops have to run over
    // kChanges. Changes made while the room is disabled are not heard; the redraw below catches up
    // with them.
    for (EventID event : kChanges)
        EventDispatcher::Instance().RegisterListener(event, {this, &HeroScene::OnChanged});
    if (_heroList->items.empty()) return;  // nothing was shown before
    // Back from the shop, which sells heroes too. An open page keeps what was chosen on it, unless it was
    // filled for a hero who was locked then.
    const bool hasJoined = heroDetails->unlock->Object().IsSelfActive() && !LacksHero(heroId);
    // The unlock button is still active from the last drawing, so if the hero is owned by now, he
    // joined in the meantime and the page must be filled again. Otherwise only ShowHero runs,
    // because a page's SetData can reset the choice made on it: the skin page goes back to the
    // worn look.
    hasJoined ? UpdateUI() : ShowHero();
}
void HeroScene::OnDisable() {
    // The ribbon is the parent of the welcome label. It is hidden here too, so that leaving in the
    // middle of CelebrateWelcome does not leave it standing for the next visit.
    welcome->Object().Parent()->SetActive(false);
    for (EventID event : kChanges)
        EventDispatcher::Instance().RemoveListener(event, {this, &HeroScene::OnChanged});
}

// Opens the room at the place where runes are sold.
struct ToSellingPage {};
static void ShowSellingPage();
// And at what a hero can learn.
struct ToSkills {
    int heroId = 0;
};

// The data may be empty, a hero's id, ToSkills or ToSellingPage. The hero is selected before a tab
// is opened, because the page is filled from heroId. Callbacks are set before Select, and an
// earlier page is closed first, so each opening starts on the hero's own tab unless the data asks
// for another.
void HeroScene::OnSet(const Data& data) {
    heroDetails->onLevelUp = {this, &HeroScene::HandleOnLevelUp};
    _heroList->SetData({this, &HeroScene::OnSelect});
    ClosePage();
    MarkNewHeroesSeen();
    // Hero 1 has no card: whoever asks for her sees the first one.
    const int last = BaseData::Instance().configHero.MaxNumberHero - 1;
    const int asked = data.Is<ToSkills>() ? data.Get<ToSkills>().heroId : data.GetOr(0);
    // The inner max keeps the upper bound from falling below the lower one, which std::clamp does
    // not allow: with MaxNumberHero at 0, last is -1 and the range becomes 0 to 0. With
    // MaxNumberHero at 8, an asked 12 ends at 7.
    const int wanted = std::clamp(asked, 0, std::max(last, 0));
    Select(wanted == ConfigStatics::HERO_ID_SKIP ? 0 : wanted);
    // Only a visit without data tries ScrollToMark; when that returns false, or when a hero was
    // asked for, the list goes to the selected card.
    if (!data.IsEmpty() || !_heroList->ScrollToMark()) _heroList->ScrollTo(heroId);
    if (data.Is<ToSellingPage>()) ShowSellingPage();
    if (data.Is<ToSkills>()) OpenSkills();
    using namespace AnyTutorialConstants;
    TutorialManager& tutorial = TutorialManager::Instance();
    if (!tutorial.CheckCompleteGroupTutorial(WEAR_RUNES_GROUP))
        tutorial.LeadOn(FOCUS_HERO_ROOM, FOCUS_RUNE_TAB);
    if (!tutorial.CheckCompleteGroupTutorial(ENHANCE_RUNE_GROUP))
        tutorial.LeadOn(FOCUS_HERO_ROOM_1, FOCUS_RUNE_TAB_2);
}

void HeroScene::OpenSkills() {
    constexpr int kSkills = 3;
    tabBar->SetSelected(kSkills);
}

// Assigns heroId before anything is drawn, since UpdateUI reads it. It does not check whether the
// id is already chosen: HandleOnLevelUp and WelcomeHero use it to redraw the same hero and let him
// speak.
void HeroScene::Select(int id) {
    heroId = id;
    _heroList->UpdateActiveSelect(id);
    UpdateUI();
    if (heroVoice->HasVoice(id)) SoundManager::Instance().PlayVoiceSound(heroVoice->NextVoiceOf(id));
}

void HeroScene::OnSelect(int id) {
    if (id == heroId) {
        if (_runeSceneContent->IsActive()) _runeSceneContent->runePanels->SetData(id);
        return;
    }
    // The former hero is silenced before Select starts the voice of the new one. A touch on the
    // chosen card returned earlier, so it neither cuts a line short nor starts another.
    Audio::StopSpeaking();
    Select(id);
}

void HeroScene::UpdateUI() {
    ShowHero();
    if (ITabContentHeroInfo* page = OpenPage()) page->SetData(heroId);
}

// An id without a record leaves the room as it was. The skill badge is posted from here as well as
// from the skill page, so it follows the chosen hero even when that page is closed.
void HeroScene::ShowHero() {
    const HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(heroId);
    if (!hero) return;
    heroDetails->SetData(heroId);
    _heroList->RefreshHeroList();
    btnTry->SetActive(!hero->IsUnlocked() && hero->SkillPointsLeft() <= 0);
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::HeroSkill, CanLearnAny(*hero));
}

void HeroScene::OnClickScrollBtn(int id) {
    // Only the sign counts: -1 from OnClickPrevious passes false, 1 from OnClickNext passes true,
    // and 0 does nothing.
    if (id != 0) _heroList->ScrollToEnd(id > 0);
}

// ---- pages ----

ITabContentHeroInfo* HeroScene::OpenPage() const {
    // Empty entries are skipped, and the first active page wins. This relies on at most one being
    // active, which holds because OnTabBarChanged hides the old page before it shows another.
    for (const Ref<ITabContentHeroInfo>& page : contents)
        if (page && page->Object().IsSelfActive()) return page.Get();
    return nullptr;
}

void HeroScene::OnTabBarChanged(int index) {
    // The old page goes first: it brings back the panel that the new one replaces.
    HidePage();
    if (index == TabBar::NO_TAB) return;  // the hero's own tab
    // NO_TAB has to be sorted out before this. Any other index without an entry in contents makes
    // at() throw instead of reading past the end.
    ITabContentHeroInfo& page = *contents.at(static_cast<size_t>(index));
    page.SetActive(true);
    page.SetData(heroId);
}

void HeroScene::HidePage() {
    ITabContentHeroInfo* page = OpenPage();
    if (!page) return;
    page->SetActive(false);
    if (page == _runeSceneContent.Get()) heroDetails->SetData(heroId);  // his runes may have grown
}

void HeroScene::ClosePage() {
    HidePage();
    tabBar->Deselect();
}

// First away from the chosen rune, then out of the page, then out of the room.
bool HeroScene::HandleBackKey() {
    // Returns true when the key was used up here and false when the room itself should close;
    // OnClickExit follows the same steps. GoBack is asked only while the rune page is active, and
    // if it had nothing to leave, the page closes in the same press.
    if (!OpenPage()) return false;
    const bool leavesRune = _runeSceneContent->IsActive() && _runeSceneContent->runePanels->GoBack();
    if (!leavesRune) ClosePage();
    return true;
}
void HeroScene::OnClickExit() {
    if (!HandleBackKey()) Close();
}

// ---- stronger ----

void HeroScene::HandleOnLevelUp(int id, const ShopItemData& expHero, int price) {
    BaseUser& user = BaseUser::Instance();
    const HeroItem* hero = user.ProgressData.GetHeroItem(id);
    if (!hero) return;
    // The gift carries the level to reach, not the step: a hero at level 4 gets 5. It is therefore
    // worked out from the record before anything is changed.
    RewardUtils::GiveGifts(BaseItem(id, hero->level + 1, ItemType::UpLevelHero), true,
                           AnalyticsConstants::HERO_UP_LEVEL);
    RewardUtils::PayPrice(BaseItem(0, price, expHero.itemBuyType), true, AnalyticsConstants::HERO_UP_LEVEL);
    PostEvent(this, EventID::HeroLevelUp, *hero);
    OutcomeSound::LevelGained();
    Select(id);
    HudTextManager::Instance().ShowGainOf(heroDetails->imageSplashHero->Object(),
                                          {LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL) + " +1"});
    // The level is read again through the same record after the gift was given, so the question is
    // about the new level. The popup needs both the highest level and the consent of
    // RatingService, which is asked only once the level fits.
    if (hero->level == BuildSettings::Instance().LimitMaxLevelHero &&
        RatingService::Instance().IsMomentToAsk(RatingType::HERO_UP_LEVEL))
        SSSceneManager::Instance().PopUp(SceneNameConstants::HeroLevelUpScene, HeroLevelUpData{{id}, {}});
}

// Where runes are sold.
static void ShowSellingPage() {
    constexpr int kRunes = 2;
    HeroScene::Instance->tabBar->SetSelected(kRunes);
    HeroScene::Instance->_runeSceneContent->runePanels->ShowSellRune();
}

void HeroScene::GoToSellRunes() {
    SSSceneManager& scenes = SSSceneManager::Instance();
    // There are three ways, by where the room is. If it is in use, the tab is switched directly.
    // If it lies in a stack, the current scene is closed and ShowSellingPage goes along as the
    // callback. Otherwise the room is added with ToSellingPage, and OnSet opens the tab after
    // selecting a hero.
    if (scenes.SceneInUse() == SceneNameConstants::HERO_ROOM)
        ShowSellingPage();
    else if (scenes.IsSceneInAnyStack(SceneNameConstants::HERO_ROOM))
        scenes.Close(false, {nullptr, "counter", ShowSellingPage});  // he has come to the shop from there
    else
        scenes.AddScreen(SceneNameConstants::HERO_ROOM, ToSellingPage());
}

void HeroScene::GoToSkillsOf(int heroId) {
    SSSceneManager::Instance().AddScreen(SceneNameConstants::HERO_ROOM, ToSkills{heroId});
}

// ---- new ones ----

bool HeroScene::LacksHero(int id) { return !BaseUser::Instance().ProgressData.HasHero(id); }

void HeroScene::OnBtnUnlockHero() {
    if (!LacksHero(heroId))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::POPUP_NOTIFY_EXIST_UNLOCK_HERO));
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(heroId);
    if (!row || LatePurchases::TellIfPending(*row)) return;
    const BaseItem price = row->PriceInGame();
    if (!BaseUser::Instance().MoneyData.RequirePrice(price)) return;
    // Both callbacks hold the id from the moment of the click. The player may choose another hero
    // while the question or the store is open, and heroId would then name the wrong one.
    auto answer = [this, id = heroId](bool isSure) {
        auto give = [this, id](bool isBought) {
            if (isBought) PayForHero(id);
        };
        if (isSure) ShopService::UnlockHero(id, {this, "UnlockHero", give});
    };
    Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_UNLOCK_HERO), price,
                       {row->GetGiftItem()}, {this, "OnBtnUnlockHero", answer});
}

// Called only after the store has answered yes. The row is looked up again by id, and the backup
// is asked for after both the gift and the payment, so that it follows the whole exchange.
void HeroScene::PayForHero(int id) {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(id);
    if (!row) return;
    const std::string source = std::to_string(row->id);
    RewardUtils::GiveGifts(row->GetGiftItem(), true, AnalyticsConstants::HERO_UNLOCK, source);
    RewardUtils::PayPrice(row->PriceInGame(), true, AnalyticsConstants::HERO_UNLOCK, source);
    BaseUser::AskForBackup("[Hero] Hero unlock: " + std::to_string(id));
    WelcomeHero(id);
}

void HeroScene::OnClickPurchaseUnlockHero() {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(heroId);
    if (!row || RewardUtils::HasHero(heroId)) return;
    // Nothing is paid or given here, unlike in PayForHero: BuyAndAnswer takes the whole row, and
    // the answer only starts the welcome.
    auto hear = [this, id = heroId](bool isBought) {
        if (isBought) WelcomeHero(id);
    };
    ShopService::BuyAndAnswer(*row, {this, "OnClickPurchaseUnlockHero", hear});
}

void HeroScene::WelcomeHero(int id) {
    Select(id);
    OutcomeSound::GiftsReceived();
    Start(CelebrateWelcome(id));
    RatingService::Instance().AskOnMap(RatingType::SUMMON_HERO);  // now he has eyes for the hero only
}

// He has been saved up for: that is worth more than a moment.
Routine HeroScene::CelebrateWelcome(int id) {
    SceneObject& ribbon = *welcome->Object().Parent();
    welcome->SetText(LocalizeUtils::GetFormattedText("hero/joins", {LocalizeUtils::GetHeroName(id)}));
    ribbon.SetActive(true);
    // At most three cheers, 0.8 seconds apart, so the ribbon stays about 2.4 seconds. The hero is
    // compared before each cheer: if another is chosen after 1 second, the wait runs out at 1.6
    // and the ribbon goes without a third cheer.
    for (int cheers = 0; cheers < 3 && heroId == id; ++cheers) {
        heroDetails->imageSplashHero->Celebrate();
        co_await RealSeconds(0.8f);
    }
    ribbon.SetActive(false);
}

void HeroScene::TryHero() {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::TrialHero>(0);
    if (!row) return;
    LoadingBar::Instance().ShowLoadingGamePlay(3, 10, {});
    // The battle is chosen completely before the scene is changed. The hero and the mode stay in
    // ChosenBattle afterwards, where kBackToTriedHero reads them to lead the player back.
    ChosenBattle::ChooseHeroes({heroId});
    ChosenBattle::Choose(GameMode::HERO_TRIAL, DifficultyType::NORMAL, row->mapId, 0);
    ChosenBattle::AllowPowers(1000);
    SSSceneManager::Instance().Screen(SceneNameConstants::GAME_PLAY);
}

// Whoever has tried a hero comes back to her.
static const FeatureRow<WorldMapPopup> kBackToTriedHero{{
    .order = -11,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene&) { return ChosenBattle::selectedMode == GameMode::HERO_TRIAL; },
    .open =
        [](WorldMapScene&) {
            // The plain id is what OnSet takes through GetOr. The list has an entry because
            // TryHero chooses a hero before it sets the trial mode; at() would throw on an empty
            // one.
            SSSceneManager::Instance().AddScreen(SceneNameConstants::HERO_ROOM,
                                                 ChosenBattle::selectedHeroes.at(0));
        },
    .always =
        [](WorldMapScene&) {
            // Puts the mode back to the campaign, so that isDue is false on later visits to the
            // map until another trial. Other modes are left alone.
            if (ChosenBattle::selectedMode == GameMode::HERO_TRIAL)
                ChosenBattle::ChooseMode(GameMode::CAMPAIGN);
        },
}};
