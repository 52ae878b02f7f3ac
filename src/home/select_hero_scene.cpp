/*
 * Runs the window before a battle, where the player picks a difficulty and a team and pays for the
 * start. OnSet takes mode, map and difficulty from ChosenBattle, fills the hero list and puts the
 * last team back. A hero button and its place point at each other, and the team is read from the
 * places. A tap on a difficulty may switch between campaign and challenge, and with it the goals,
 * the price and the team. START goes through PlayGame and PayAndChoose to ChooseBattle; NoteChoice
 * stores the choice before payment, and OnDisable hands the answer to whoever opened the window.
 */
#include "home/select_hero_scene.h"

#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/heroes.h"
#include "data/records/maps.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/canvas/touch_delay.h"
#include "engine/draw/shared_pages.h"
#include "engine/storage/preferences.h"
#include "framework/content/resource_paths.h"
#include "framework/device/social_links.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/growing_list.h"
#include "home/comments.h"
#include "home/select_hero_modes.h"
#include "player/base_user.h"
#include "rewards/price_button.h"

REGISTER_COMPONENT(ButtonHeroUI);
REGISTER_COMPONENT(TeamPlaceUI);
REGISTER_COMPONENT(DifficultyButtonUI);
REGISTER_COMPONENT(SelectHeroScene);

static ProgressRecord& Player() { return BaseUser::Instance().ProgressData; }

// A mode without a row throws here, so a new mode needs its row before this window can open for
// it. Of several rows for one mode the first counts.
static const SelectHeroMode& RowOf(GameMode mode) {
    const auto rows = FeatureRow<SelectHeroMode>::Where(&SelectHeroMode::mode, mode);
    if (rows.empty()) throw std::invalid_argument("no heroes are chosen here for " + ToText(mode));
    return *rows.front();
}

// Who signs out comes back through the title as somebody else.
static const FeatureRow<StartStep> kForgetLastTeam{
    {.moment = StartMoment::DataRead, .run = SelectHeroScene::HandleOnRestoreData}};

// The guest of honour of an event, who always comes along.
static bool IsEventHero(int heroId) { return heroId == RowOf(ChosenBattle::selectedMode).eventHero; }
static void Notify(std::string_view key) { Popups::ShowNotifyPopup(LocalizeUtils::GetText(key)); }

// ---- a hero of the list ----

void ButtonHeroUI::Describe(Type<ButtonHeroUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("lbLevel", &ButtonHeroUI::lbLevel);
    t.Field("levelGo", &ButtonHeroUI::levelGo);
    t.Field("img", &ButtonHeroUI::img);
    t.Field("checkGo", &ButtonHeroUI::checkGo);
    t.Field("lockGo", &ButtonHeroUI::lockGo);
}

// Resets the look but not placeTaken, which the caller has to clear itself.
void ButtonHeroUI::SetData(int heroId, int level) {
    id = heroId;
    Object().name = "HeroItem" + std::to_string(id);
    img->sprite =
        Sprite::Find(PathUtils::HeroIcon(id, BaseUser::Instance().Accessories.GetSkinIdCurrent(id)));
    lbLevel->SetText(Wording::Number(level));
    ShowTaken(false);
}

void ButtonHeroUI::ShowTaken(bool isTaken) {
    // A lent hero counts as present while he has a place, so he is neither grey nor locked. Once
    // he loses it, he looks locked again unless the player owns him.
    const bool isHere = isTaken || Player().HasHero(id);
    img->isGrey = !isHere;
    levelGo->SetActive(isHere);
    lockGo->SetActive(!isHere);
    checkGo->SetActive(isTaken);
}

void ButtonHeroUI::OnClickBtn() {
    // Worked out before the toggle, which changes placeTaken.
    const bool isHere = placeTaken || Player().HasHero(id);
    TypeSound = isHere ? UI_SOUND::CLICK : UI_SOUND::POPUP_OPEN;
    if (isHere)
        ToggleSelectHeroButton();
    else
        GoToHeroScene();
    ScrollExtensions::ShowWhole(Object());
    BaseButtonUI::OnClickBtn();
}

void ButtonHeroUI::ToggleSelectHeroButton() {
    TouchDelay::BeginForToggled();
    // Without a place he asks for one through the callback, which may refuse him. The event's hero
    // keeps the place he has.
    if (!placeTaken) return SelectHeroButton();
    if (IsEventHero(id)) return Notify(LocalizeKey::can_not_change_hero);
    placeTaken->Deselect();
}

void ButtonHeroUI::GoToHeroScene() {
    // No way leads back from there to a battle that waits below.
    if (!SceneUtils::IsSceneOpen(SceneNameConstants::WORLD_MAP))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(LocalizeKey::UNLOCK_HERO_NOTICE,
                                                                       {LocalizeUtils::GetHeroName(id)}));
    auto* scene = Object().GetInParents<SelectHeroScene>();
    // The id is copied and the scene does the work, so the answer does not depend on this button.
    Popups::ShowQuestion(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_GOTO_UNLOCK_HERO),
                         {scene, "meet the hero", [scene, id = id](bool isSure) {
                              if (isSure) scene->MeetHero(id);
                          }});
}

// ---- a place in the team ----

void TeamPlaceUI::Describe(Type<TeamPlaceUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("emptyGo", &TeamPlaceUI::emptyGo);
    t.Field("img", &TeamPlaceUI::img);
    t.Field("lbLevel", &TeamPlaceUI::lbLevel);
}

void TeamPlaceUI::Select(ButtonHeroUI& hero) {
    // The link is set on both sides, and Deselect undoes both. The place must be free: a hero
    // already in it would keep pointing here. Picture and level are copied from the button, so
    // SetData has to come first.
    btnHero = &hero;
    hero.placeTaken = this;
    img->sprite = hero.img->sprite;
    lbLevel->SetText(hero.lbLevel->text);
    hero.ShowTaken(true);
    emptyGo->SetActive(false);
    SetActive(true);
}

// Does not ask whether the hero may leave; the click handlers check for the event's hero before
// they call it. On an empty place it merely sets the look again. Switching the object off is what
// makes the place free for ClickBtnHero.
void TeamPlaceUI::Deselect() {
    if (btnHero) {
        btnHero->ShowTaken(false);
        btnHero->placeTaken = nullptr;
    }
    btnHero = nullptr;
    emptyGo->SetActive(true);
    SetActive(false);
}

void TeamPlaceUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    if (btnHero && IsEventHero(btnHero->id)) return Notify(LocalizeKey::can_not_change_hero);
    Deselect();
}

// ---- a difficulty ----

void DifficultyButtonUI::Describe(Type<DifficultyButtonUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("selectGo", &DifficultyButtonUI::selectGo);
    t.Field("deselectGo", &DifficultyButtonUI::deselectGo);
    t.Field("lockGo", &DifficultyButtonUI::lockGo);
}

void DifficultyButtonUI::Select(bool isSelect) {
    selectGo->SetActive(isSelect);
    // The chosen one shows no lock. Taking the choice away leaves the lock as Lock last set it, so
    // Lock has to run before Select.
    if (isSelect) lockGo->SetActive(false);
}
void DifficultyButtonUI::Lock(bool isLock) {
    lockGo->SetActive(isLock);
    deselectGo->SetActive(!isLock);
}

// ---- the popup ----

void SelectHeroScene::Describe(Type<SelectHeroScene>& t) {
    t.Base<SSController>();
    t.Field("tabBar", &SelectHeroScene::tabBar);
    t.Field("imgMap", &SelectHeroScene::imgMap);
    t.Field("lbTitle", &SelectHeroScene::lbTitle);
    t.Field("lbDetailsMap", &SelectHeroScene::lbDetailsMap);
    t.Field("scrollView", &SelectHeroScene::scrollView);
    t.Field("grid", &SelectHeroScene::grid);
    t.Field("starRow", &SelectHeroScene::starRow);
    t.Field("listStarsGo", &SelectHeroScene::listStarsGo);
    t.Field("listSpriteStar", &SelectHeroScene::listSpriteStar);
    t.Field("teamPlaces", &SelectHeroScene::teamPlaces);
    t.Field("difficultyButtons", &SelectHeroScene::difficultyButtons);
    t.Field("_challengeCondition", &SelectHeroScene::_challengeCondition);
    t.Field("listStarsCondition", &SelectHeroScene::listStarsCondition);
    t.Field("energyLb", &SelectHeroScene::energyLb);
    t.Field("imageEnergy", &SelectHeroScene::imageEnergy);
    t.Field("startButton", &SelectHeroScene::startButton);
    t.Field("priceGo", &SelectHeroScene::priceGo);
    t.Field("freeGo", &SelectHeroScene::freeGo);
    t.Field("groupButton", &SelectHeroScene::groupButton);
    t.Action("PlayGame", &SelectHeroScene::PlayGame);
    t.Action("OnClickPlace", &SelectHeroScene::OnClickPlace);
    t.Action("OnClickMode0", &SelectHeroScene::OnClickMode0);
    t.Action("OnClickMode1", &SelectHeroScene::OnClickMode1);
    t.Action("OnClickMode2", &SelectHeroScene::OnClickMode2);
    t.Action("OnTabBarChanged", &SelectHeroScene::OnTabBarChanged);
    t.Action("OnClickPrevious", &SelectHeroScene::OnClickPrevious);
    t.Action("OnClickNext", &SelectHeroScene::OnClickNext);
    t.Action("OnClickBtnAdvice", &SelectHeroScene::OnClickBtnAdvice);
    t.Action("OnClickBtnComment", &SelectHeroScene::OnClickBtnComment);
}

int SelectHeroScene::MapStars() const {
    const MapItem* map = Player().GetMap(idMap);
    // A map without a record counts as no stars. The sum runs over the difficulties together,
    // which is why ShowStarMode takes off those of the easier ones.
    return map ? map->star : 0;
}

// Asks for the battle's scene, the map and the heroes in the skins they wear now, while the player
// is still choosing.
static void PreloadBattle(int map, const std::vector<int>& team) {
    const BattleMode& mode = BattleMode::Current();
    SceneLoader::Preload(mode.scene);
    std::vector<std::string> paths{mode.mapTemplate(map)};
    for (int hero : team)
        paths.push_back(TemplatePaths::Hero(hero, BaseUser::Instance().Accessories.GetSkinIdCurrent(hero)));
    for (const std::string& path : paths) SceneLoader::PreloadTemplate(path);
}

void SelectHeroScene::OnSet(const Data& given) {
    // Closing without START answers Exit; ChooseBattle alone changes this to Play.
    callbackType = PopupAnswer::Exit;
    playType = ChosenBattle::selectedMode;
    onAnswer = given.GetOr(HeroChoiceData()).callback;
    const SelectHeroMode& mode = RowOf(playType);
    idMap = mode.mapId ? mode.mapId() : ChosenBattle::selectedMapId;
    // Needs playType and idMap set, and may change playType to that of the next open difficulty.
    ChooseOpenDifficulty(ChosenBattle::selectedDifficulty);
    const Action forget{nullptr, "last team", HandleOnRestoreData};
    // Taken off before it is put on, so that opening the window again does not leave it there
    // twice.
    EventManager::PlayerRestored -= forget;
    EventManager::PlayerRestored += forget;

    imgMap->sprite = Sprite::Find(mode.icon(idMap));
    // The buttons come first, because ShowLastTeam looks heroes up among them. ShowPlayMode also
    // comes before it, since playType decides whose slots are read.
    ShowHeroListToSelect();
    ShowPlayMode();
    // A mode without difficulties does not pass through TapDifficulty, so its texts and its price
    // are filled in by these calls.
    LoadLocalize();
    ShowEnergy();
    scrollView->SetOffset({0, 0});

    ShowLastTeam();
    SharedPages::Preload(LoadingBar::Instance().Object(), BackgroundLoading::Priority::Now);
    GamePlayUtils::PreloadPictures();
    // Uses lastTeam, which ShowLastTeam has just set.
    PreloadBattle(idMap, lastTeam);
    // It leads out of the game, and lies where CONTINUE was: the next stage's window opens by itself.
    TouchDelay::Begin(*groupButton, 2);
}

void SelectHeroScene::OnDisable() {
    // The callback is emptied before it is called, so being switched off a second time does not
    // answer twice.
    if (auto callback = std::exchange(onAnswer, nullptr)) callback(callbackType);
}

// A difficulty that is not open yet becomes the next one to play.
void SelectHeroScene::ChooseOpenDifficulty(DifficultyType requested) {
    difficultyType = requested;
    const MapItem* map = Player().GetMap(idMap);
    // Other modes, and maps without a record, keep what was requested.
    if (!GameStatic::IsCampaignMode(playType) || !map || map->CheckUnlockDifficulty(requested)) return;
    const MapPlayData next = map->CalculateNextDifficulty();
    difficultyType = next.difficultyType;
    playType = next.gameMode;
}

// ---- heroes ----

static int GetHeroLevel(const HeroItem& hero) {
    if (!IsEventHero(hero.id)) return hero.level;
    const auto* lent = BaseData::Instance().GetTableRow<TableKind::TrialHero>(1);
    // The event's hero fights at the level from row 1 of the trial table, whatever his own is.
    // Without that row his own level is shown.
    return lent ? lent->heroLevel : hero.level;
}

ButtonHeroUI* SelectHeroScene::GetHeroButton(int id) const {
    for (const Ref<ButtonHeroUI>& button : heroButtons)
        if (button->id == id) return button.Get();
    // Also the result for -1, which stands for an empty slot or for no hero left to buy; callers
    // have to check.
    return nullptr;
}

// Those of the last team, then those whom the player has, then those whom he can still win.
void SelectHeroScene::ShowHeroListToSelect() {
    std::vector<int> heroes = Player().GetListHero();
    auto score = [](int id) {
        const bool isChosen =
            std::find(lastBattleHeroes.begin(), lastBattleHeroes.end(), id) != lastBattleHeroes.end();
        // An owned hero 3 of the last team scores 1000 + 500 - 3 = 1497, an owned hero 7 gets 493
        // and a missing hero 2 gets -2. Within a group the lower id comes first. The groups stay
        // apart as long as ids are well below 500.
        return (isChosen ? 1000 : 0) + (Player().HasHero(id) ? 500 : 0) - id;
    };
    std::sort(heroes.begin(), heroes.end(), [&](int a, int b) { return score(a) > score(b); });

    // Two rows of five fill the window; the next ten stand beside them.
    constexpr int kColumns = 5, kRows = 2;
    constexpr float kStepX = 116, kStepY = 106;
    heroButtons = Fill<ButtonHeroUI>(*grid, heroes, [&](ButtonHeroUI& button, int id, int index) {
        button.callback = {this, &SelectHeroScene::ClickBtnHero};
        button.placeTaken = nullptr;
        button.SetData(id, GetHeroLevel(*Player().GetHeroItem(id)));
        // Index 17 is place 7 on page 1: column 1 * 5 + 2 = 7 and row 1, so it stands 812 to the
        // right of the model and 106 below it.
        const int page = index / (kColumns * kRows), place = index % (kColumns * kRows);
        button.Object().SetPosition(grid->Child(0).Position() +
                                    Vec2{static_cast<float>(page * kColumns + place % kColumns) * kStepX,
                                         static_cast<float>(place / kColumns) * -kStepY});
    });
    const int count = static_cast<int>(heroes.size());
    const int onLastPage = count % (kColumns * kRows);
    // With 13 heroes there is one full page and three more: 5 + 3 = 8 columns, a width of 8 * 116
    // + 8 = 936. Few heroes still get the width of five columns.
    const int columns = count / (kColumns * kRows) * kColumns + std::min(onLastPage, kColumns);
    UiExtensions::ResizeWidth(*grid, static_cast<float>(std::max(columns, kColumns)) * kStepX + 8);
}

void SelectHeroScene::ClickBtnHero(ButtonHeroUI& button) {
    // A place is free when its own object is switched off, and the first free one is taken, so a
    // team fills from the front.
    auto free = std::find_if(teamPlaces.begin(), teamPlaces.end(),
                             [](const auto& slot) { return !slot->Object().IsSelfActive(); });
    if (free == teamPlaces.end()) return Notify(LocalizeKey::POPUP_NOTIFY_FULLSLOTHERO);
    // The event's hero gets his place from ShowLastTeam, which sets isPuttingBack; a touch cannot
    // give him one.
    if (!isPuttingBack && IsEventHero(button.id)) return Notify(LocalizeKey::can_not_change_hero);
    (*free)->Select(button);
}

// A free one goes to the next hero of the list. Who has them all with him is led to one whom he lacks.
void SelectHeroScene::OnClickPlace() {
    // The buttons are in the order of the list, so heroes of the last team are offered first. With
    // nobody left to add, the tap goes to a locked button, which asks whether to go and win him.
    // If there is none either, nothing happens.
    const auto next = std::ranges::find_if(heroButtons, [](const Ref<ButtonHeroUI>& button) {
        return !button->placeTaken && Player().HasHero(button->id);
    });
    ButtonHeroUI* hero = next != heroButtons.end() ? next->Get() : GetHeroButton(CheapestNewHero());
    if (hero) hero->OnClickBtn();
}

int SelectHeroScene::CheapestNewHero() {
    const ShopUnlockHeroItemData* cheapest = nullptr;
    // Rows without a positive price are passed over. At equal prices the earlier row stays.
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::ShopUnlockHero>())
        if (!Player().HasHero(row->id) && row->PriceInGame().quantity > 0 &&
            (!cheapest || row->PriceInGame().quantity < cheapest->PriceInGame().quantity))
            cheapest = row;
    return cheapest ? cheapest->id : -1;
}

void SelectHeroScene::MeetHero(int id) {
    // The choice is stored first, so that the window shows it again on return. The way back is
    // made before Close, because it copies onAnswer, which OnDisable empties.
    NoteChoice();
    const Action back = SceneUtils::WayBackTo(*this, AsOpened());
    Close();
    SSSceneManager::Instance().AddScreen(SceneNameConstants::HERO_ROOM, id, {},
                                         {nullptr, "back", [back](SSController&) { back(); }});
}

void SelectHeroScene::ShowSelectedHeroList() {
    // Emptied first, so that each toggle below gives a place instead of taking one away.
    for (const Ref<TeamPlaceUI>& slot : teamPlaces) slot->Deselect();
    for (int id : lastBattleHeroes)
        if (ButtonHeroUI* button = GetHeroButton(id)) button->ToggleSelectHeroButton();
}

std::vector<int> SelectHeroScene::Team() const {
    // Goes by the order of the places and skips gaps. Two teams of the same heroes in another
    // order therefore count as different when compared with lastTeam.
    std::vector<int> team;
    for (const Ref<TeamPlaceUI>& slot : teamPlaces)
        if (slot->btnHero) team.push_back(slot->btnHero->id);
    return team;
}

// That of the mode's last battle; gaps close up. Who has not fought there with heroes of his own brings those
// of the campaign. They also fill up the team of a challenge, for the last one may have wanted fewer, and
// then as many stay as the rules want.
void SelectHeroScene::ShowLastTeam() {
    for (const Ref<TeamPlaceUI>& slot : teamPlaces) slot->Deselect();
    auto add = [this](GameMode mode) {
        for (size_t i = 0; i < teamPlaces.size(); ++i) {
            ButtonHeroUI* button =
                GetHeroButton(BaseUser::Instance().SettingData.GetSlotHeroId(mode, static_cast<SlotType>(i)));
            // Places fill from the front, so a hero in the last one means that the team is full.
            // Without these checks the second pass could seat a hero twice or tell the player that
            // no place is free.
            if (button && !button->placeTaken && !teamPlaces.back()->btnHero) button->SelectHeroButton();
        }
    };
    isPuttingBack = true;
    add(playType);
    // The event's hero does not count here, for he would be there even on the player's first try.
    const bool isNew = std::ranges::none_of(
        teamPlaces, [](const auto& slot) { return slot->btnHero && !IsEventHero(slot->btnHero->id); });
    if (isNew || playType == GameMode::CHALLENGE) add(GameMode::CAMPAIGN);
    isPuttingBack = false;
    // Heroes leave from the back until the rule is kept. If it wants at most two and four have
    // come, the places with index 3 and 2 are emptied. Outside a challenge no rule is broken and
    // nobody leaves.
    for (size_t i = teamPlaces.size(); i-- > 0 && !RuleBrokenByTeam().empty();) teamPlaces[i]->Deselect();
    // Kept so that TapDifficulty can tell whether the player has changed the team since.
    lastTeam = Team();
}

void SelectHeroScene::OnClickScrollBtn(int id) {
    // Above zero goes to the far end, below zero to the beginning; zero does nothing.
    if (id != 0) ScrollExtensions::ScrollToHorizontal(*scrollView, id > 0 ? 1 : 0);
}
Routine SelectHeroScene::IScroll(float position, Ref<ScrollView> scroller, bool isHorizontal,
                                 Action complete) {
    constexpr int kSteps = 10;
    const Vec2 from = scroller->NormalizedPosition();
    Vec2 to = from;
    (isHorizontal ? to.x : to.y) = Clamp01(position);
    // Counts from 1, so the last step has the share 10 / 10 and lands exactly on the target.
    for (int step = 1; step <= kSteps; ++step) {
        scroller->SetNormalizedPosition(Lerp(from, to, static_cast<float>(step) / kSteps));
        co_await NextFrame();
    }
    complete();
}

void SelectHeroScene::OnClickBtnAdvice() {
    SSSceneManager::Instance().PopUp("CommentLikeScene", CommentLikeMapItem{playType, idMap});
}

void SelectHeroScene::OnClickBtnComment() { SocialUtils::OpenFacebookGroup(); }
void SelectHeroScene::OnCloseSelectHeroTutorial() {
    // Goes the same way as a touch by the player, on the first hero in the order of the list.
    if (!heroButtons.empty()) heroButtons.front()->OnClickBtn();
}

// ---- difficulty ----

void SelectHeroScene::ShowPlayMode() {
    const ConfigMap& limits = BaseData::Instance().configMap;
    const auto& next = RowOf(playType).nextDifficulty;
    const bool isCampaign = GameStatic::IsCampaignMode(playType);
    starRow->SetActive(isCampaign);
    const bool hasDifficulties = isCampaign || next;
    for (const Ref<DifficultyButtonUI>& mode : difficultyButtons) mode->HideWithoutChoice(!hasDifficulties);
    // Where there are none, the story has their place.
    constexpr float kFoot = -609;
    SceneObject& facts = *lbDetailsMap->Object().Parent();
    // The foot stays at -609 and the top moves: 190 high above the difficulties, 301 without them.
    // The position allows for the pivot; with 0.5 and a height of 190 it is -609 + 95 = -514.
    const float height = (hasDifficulties ? -419 : -308) - kFoot;
    facts.SetSize({facts.Size().x, height});
    facts.SetPosition({facts.Position().x, kFoot + height * facts.Layout().pivot.y});
    // The campaign opens difficulties by stars, an event by its record. If next() gives NIGHTMARE,
    // the first test passes and the second does not, so the third button alone is locked.
    if (isCampaign)
        UpdateDifficultyState(MapStars() >= limits.MaxNumberStarNormal,
                              MapStars() >= limits.MaxNumberStarNightmare);
    else if (next)
        UpdateDifficultyState(next() > DifficultyType::NORMAL, next() > DifficultyType::NIGHTMARE);
}

void SelectHeroScene::UpdateDifficultyState(bool canPlayNightmare, bool canPlayChallenge) {
    difficultyButtons[0]->Lock(false);
    // Whoever may play the hardest may play the middle one too, even if the first flag is false.
    difficultyButtons[1]->Lock(!canPlayNightmare && !canPlayChallenge);
    difficultyButtons[2]->Lock(!canPlayChallenge);
    // The current difficulty goes through the same checks as a touch. This has to follow the
    // locks, since the chosen button hides its own.
    TapDifficulty(static_cast<int>(difficultyType));
}

void SelectHeroScene::TapDifficulty(int idMode) {
    const ConfigMap& limits = BaseData::Instance().configMap;
    const auto& next = RowOf(playType).nextDifficulty;
    if (GameStatic::IsCampaignMode(playType)) {
        // A refused tap tells the reason and leaves difficulty, mode and team as they were.
        if (idMode == 2 && MapStars() < limits.MaxNumberStarNightmare) {
            Notify(LocalizeKey::POPUP_NOTIFY_CHALLENGE_STAR_REQUIRE);
        } else if (idMode == 1 && MapStars() < limits.MaxNumberStarNormal) {
            Notify(LocalizeKey::POPUP_NOTIFY_REQUIRE_STAR);
        } else {
            const GameMode before = playType;
            playType = idMode == 2 ? GameMode::CHALLENGE : GameMode::CAMPAIGN;
            // The other mode's team comes in only while the player has not touched this one; a
            // team he changed stays. playType is set before, because ShowLastTeam reads the slots
            // and rules by it.
            if (playType != before && Team() == lastTeam) ShowLastTeam();
            ChooseDifficulty(idMode);
        }
        ShowStarMode();
    } else if (next && static_cast<int>(next()) < idMode) {
        Notify("popup/notify_earlier_difficulty");
    } else if (next) {
        ChooseDifficulty(idMode);
    }
    // The price depends on mode and difficulty, both of which may just have changed.
    ShowEnergy();
}

void SelectHeroScene::ChooseDifficulty(int idMode) {
    difficultyType = static_cast<DifficultyType>(idMode);
    for (size_t i = 0; i < difficultyButtons.size(); ++i)
        difficultyButtons[i]->Select(static_cast<int>(i) == idMode);
    // The goals on the card differ by difficulty, so the texts are built anew. playType must be
    // right by now.
    LoadLocalize();
}

void SelectHeroScene::ShowStarMode() {
    const auto place = static_cast<int>(difficultyType);
    // If a difficulty gave at most 3 stars, a map with 4 would light 4 - 3 = 1 at the second and
    // none at the third, where the result is negative. At the first, 4 lights as many as the row
    // holds.
    const int stars = MapStars() - place * ConfigStatics::CAMPAIGN_MAX_NUMBER_STAR;
    for (size_t i = 0; i < listStarsGo.size(); ++i) {
        listStarsGo[i]->sprite = listSpriteStar[static_cast<size_t>(place)];
        listStarsGo[i]->Object().SetActive(static_cast<int>(i) < stars);
    }
}

// ---- texts ----

void SelectHeroScene::LoadLocalize() {
    const bool isCampaign = GameStatic::IsCampaignMode(playType);
    if (isCampaign) {
        // The goals tab is brought back before it can be selected. In the other branch the story
        // is selected first, so that the tab being hidden is not the open one.
        tabBar->RemoveTabHide(GOALS_TAB);
        tabBar->SetSelected(indexTabCurrent);
    } else {
        tabBar->SetSelected(STORY_TAB);
        tabBar->AddTabHide(GOALS_TAB);
    }

    const SelectHeroMode& mode = RowOf(playType);
    // The text gets the wave one higher than the function returns it, and the one for NORMAL at
    // whatever difficulty is chosen. Other modes get 0.
    const int wave = isCampaign ? GetWaveTriggerSideGate(idMap, DifficultyType::NORMAL) + 1 : 0;
    const std::string story(mode.storyKey);
    // A mode with a storyKey tells the same for its maps; otherwise the map's id is put after
    // detailsKey, so map 12 ends the key in 12.
    lbDetailsMap->SetText(LocalizeUtils::GetFormattedText(
        story.empty() ? std::string(mode.detailsKey) + std::to_string(idMap) : story, {wave}));
    lbTitle->SetText(BattleMode::Of(playType).MapName(idMap));
    if (isCampaign) ShowConditions();
}

void SelectHeroScene::ShowConditions() {
    static constexpr std::string_view kStarConditions[] = {
        "map/challenge_condition_type_6", LocalizeKey::CONDITION_2_STAR, LocalizeKey::CONDITION_3_STAR};
    std::vector<ChallengeGoal> goals;
    if (playType == GameMode::CHALLENGE)
        goals = GetChallengeGoals(idMap);
    else
        for (std::string_view key : kStarConditions) goals.push_back({.text = LocalizeUtils::GetText(key)});

    // However many there are, they share the card. Each stands beside the stars that it gives.
    constexpr float kStarStep = 40;
    // A card 324 high leaves 300, so three goals get 100 each, with their middles at -62, -162 and
    // -262. With no goals it divides by 1 instead of 0.
    const float height = (_challengeCondition[0]->Object().Parent()->Size().y - 24) /
                         static_cast<float>(std::max<size_t>(goals.size(), 1));
    // Puts the middle of a part at the given height whatever its pivot is: a pivot of 0 moves it
    // down by half its height, 1 moves it up by as much.
    auto moveTo = [](SceneObject& part, float middle) {
        part.SetPosition({part.Position().x, middle + part.Size().y * (part.Layout().pivot.y - 0.5f)});
    };
    // Runs on from goal to goal, so each takes the next unused star pictures.
    size_t stars = 0;
    for (size_t i = 0; i < _challengeCondition.size(); ++i) {
        SceneObject& line = _challengeCondition[i]->Object();
        line.SetActive(i < goals.size());
        if (i >= goals.size()) continue;
        const float middle = -12 - height * (static_cast<float>(i) + 0.5f);
        _challengeCondition[i]->SetText(goals[i].text);
        line.SetSize({line.Size().x, height - 6});
        moveTo(line, middle);
        // Stars stand one above another around the middle of their line: two at +20 and -20, three
        // at +40, 0 and -40. When the pictures run out, the remaining stars are not drawn.
        for (int star = 0; star < goals[i].stars && stars < listStarsCondition.size(); ++star)
            moveTo(
                listStarsCondition[stars++]->Object(),
                middle + kStarStep * (static_cast<float>(goals[i].stars - 1) / 2 - static_cast<float>(star)));
    }
    for (size_t i = 0; i < listStarsCondition.size(); ++i) {
        listStarsCondition[i]->Object().SetActive(i < stars);
        listStarsCondition[i]->sprite = listSpriteStar[static_cast<size_t>(difficultyType)];
    }
}

void SelectHeroScene::ShowEnergy() {
    const std::optional<BaseItem> price = PriceOfStart();
    priceGo->SetActive(price.has_value());
    freeGo->SetActive(!price);
    PriceButton::Show(*priceGo, price ? std::vector{*price} : std::vector<BaseItem>());
    // Label and icon keep their old content, which lies under the switched-off priceGo.
    if (!price) return;
    energyLb->SetText("-" + Wording::Number(price->quantity));
    imageEnergy->sprite = PathUtils::GetIcon(*price);
}

// ---- start ----

// None when the touch on START takes nothing.
std::optional<BaseItem> SelectHeroScene::PriceOfStart() const {
    const auto price = BattleMode::Of(playType).PriceOf(idMap, difficultyType, false);
    // A price that falls due with victory is neither shown on the button nor asked for at START.
    return price && !price->isForVictory ? std::optional(price->item) : std::nullopt;
}

// The rule of a challenge that this team breaks by its size; none when it keeps them all.
std::string SelectHeroScene::RuleBrokenByTeam() const {
    if (playType != GameMode::CHALLENGE) return "";
    // Before the battle only the number of heroes is known, so rules of other kinds are passed
    // over. The first broken one is returned, and an empty text means that none is.
    const BattleUse use{.heroUse = static_cast<int>(Team().size())};
    for (const ChallengeGoal& goal : GetChallengeGoals(idMap))
        if (goal.rule.conditionType == ChallengeConditionType::HERO_USE && !goal.rule.IsPass(use))
            return goal.text;
    return "";
}

void SelectHeroScene::PlayGame() {
    const std::string rule = RuleBrokenByTeam();
    // An empty team is no reason to ask when the battle lends a hero.
    const bool isAlone = Team().empty() && !ChosenBattle::IsHeroLent(idMap, playType, difficultyType);
    if (rule.empty() && !isAlone) return PayAndChoose();
    auto answer = [this](bool isSure) {
        if (isSure) PayAndChoose();
    };
    // Asks but does not forbid: a yes goes on with the team as it is. If a rule is broken by an
    // empty team, the question about the rule is the one shown.
    Popups::ShowQuestion(rule.empty() ? LocalizeUtils::GetText("popup/nobody_comes")
                                      : LocalizeUtils::GetFormattedText("popup/challenge_team", {rule}),
                         {this, "team", answer});
}

void SelectHeroScene::PayAndChoose() {
    // Noted before paying, for the way may lead through the shop and back to a new window.
    NoteChoice();
    const SelectHeroMode& mode = RowOf(playType);
    // A mode with its own pay takes over here; energy and PriceOfStart are not looked at, and the
    // battle is chosen when it calls back.
    if (mode.pay) return mode.pay({this, &SelectHeroScene::ChooseBattle});
    BaseUser& user = BaseUser::Instance();
    // Energy that has come back by now is credited first, so that the price is held against the
    // present amount.
    user.EnergyUserData.GiveRegainedEnergy();
    const std::optional<BaseItem> price = PriceOfStart();
    if (!price || user.MoneyData.RequirePrice(*price, SceneUtils::ShopBehind(*this, AsOpened())))
        ChooseBattle();
}

static constexpr std::string_view kLastDifficulty = "difficulty_campaign";

// Where no star is left to win.
MapPlayData SelectHeroScene::LastChoice() {
    const auto last = static_cast<DifficultyType>(Preferences::Instance().GetInt(kLastDifficulty));
    // The mode is not stored but follows from the difficulty: HELL is played as CHALLENGE, the
    // others as CAMPAIGN.
    return {0, last, last == DifficultyType::HELL ? GameMode::CHALLENGE : GameMode::CAMPAIGN};
}

void SelectHeroScene::NoteChoice() {
    // Other modes leave the campaign's last difficulty alone.
    if (GameStatic::IsCampaignMode(playType))
        Preferences::Instance().SetInt(kLastDifficulty, static_cast<int>(difficultyType));
    ChosenBattle::ChooseMode(playType);
    Setting& setting = BaseUser::Instance().SettingData;
    lastBattleHeroes.clear();
    for (size_t i = 0; i < teamPlaces.size(); ++i) {
        const Ref<ButtonHeroUI>& hero = teamPlaces[i]->btnHero;
        const int id = hero ? hero->id : -1;
        // An empty place is stored as -1, so that a hero who was there before does not come back.
        // Slots are kept for each mode and may have gaps, while lastBattleHeroes has none.
        setting.SetSlotHeroId(playType, static_cast<SlotType>(i), id);
        if (id >= 0) lastBattleHeroes.push_back(id);
    }
    setting.QueueSave();
    ChosenBattle::ChooseMap(idMap, 0);
    ChosenBattle::ChooseDifficulty(difficultyType);
    ChosenBattle::ChooseHeroes(lastBattleHeroes);
}

void SelectHeroScene::ChooseBattle() {
    // Set before Close, because OnDisable passes it on.
    callbackType = PopupAnswer::Play;
    Close();
}
