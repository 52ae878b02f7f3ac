/*
 * Shows how a battle ended and passes on what the player chooses next. ResultPopup holds what the
 * result screens share: OnSet takes the BattleResult and fills the best hero's card, and
 * RunSkeleton plays the title and later calls celebrated. RewardPopupScene adds gifts, a video
 * bonus, stars and, after a defeat, the enemies to blame; RewardTrialOfGodPopupScene adds damage
 * and chests. OnSet has to come before OnShow, which reads data. Both screens share isAnswered,
 * which stops a second answer, and isBusy, which holds celebrated back.
 */
#include "battle/ui/result_popup.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/game_play_utils.h"
#include "battle/flow/stars_before_battle.h"
#include "battle/ui/defeat_advice.h"
#include "battle/visuals/victory_stars.h"
#include "data/names/analytics_names.h"
#include "data/names/animation_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/canvas/touch_delay.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/splash_art.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(RewardStateBtn);
REGISTER_COMPONENT(RewardPopupScene);
REGISTER_COMPONENT(RewardTrialOfGodPopupScene);

// ---- what all results share ----

void ResultPopup::Describe(Type<ResultPopup>& t) {
    t.Base<SSController>();
    t.Field("column", &ResultPopup::column);
    t.Field("skeletonWin", &ResultPopup::skeletonWin);
    t.Field("bestHeroCard", &ResultPopup::bestHeroCard);
    t.Field("skeletonHero", &ResultPopup::skeletonHero);
    t.Field("splashArtHero", &ResultPopup::splashArtHero);
    t.Field("mvpName", &ResultPopup::mvpName);
    t.Field("textDamage", &ResultPopup::textDamage);
}

void ResultPopup::OnSet(const Data& given) {
    TakesBackKey = true;
    // Cleared for each battle, or an earlier answer would make the buttons deaf. SetTextData reads
    // data and so must come last.
    isAnswered = isBusy = false;
    SoundManager::Instance().StopBGMMusic();
    data = given.Get<BattleResult>();
    SetTextData();
}

// Halves go to the even neighbour.
static std::string Rounded(float value) { return Wording::Number(std::llrint(value)); }

void ResultPopup::SetTextData() {
    const BattleTally::MVP best = BattleTally::Instance().GetHeroMVP();
    // The card needs a victory and a hero who did something; without it the column moves from -170
    // back to the middle.
    const bool hasCard = data.IsVictory && best.total > 0;
    bestHeroCard->SetActive(hasCard);
    column->SetPosition({hasCard ? -170.0f : 0.0f, 0});
    if (!hasCard) return;
    splashArtHero->SetData(best.heroId, BaseUser::Instance().Accessories.GetSkinIdCurrent(best.heroId));
    Puppet::Prepare(splashArtHero->Object());  // else the map, to which he may go next, comes before him
    mvpName->SetText(LocalizeUtils::GetHeroName(best.heroId));
    // share is a fraction: 0.456 is written as 46%.
    textDamage->SetText(Rounded(best.damage) + " (" + Rounded(best.share * 100) + "%)");
}

static constexpr float kRest = 0.7f;  // he may have touched a skill, the field or the back key just now

void ResultPopup::OnBackKeyPressed() {
    // stoodAt is set in RunSkeleton. Real time is used because the popup itself may set the time
    // scale to 0, and game time would then stand still.
    if (World::Instance().RealTime() - stoodAt > kRest) GoHome();
}

// Touches and the back key both rest for kRest from here on. The title opens after 0.2 seconds;
// after a victory the remaining wait is shortened by the same 0.2, so celebrated is called about
// celebration seconds after the start, unless he has answered or is busy by then.
Routine ResultPopup::RunSkeleton(Ref<SpriteAnimator> title) {
    stoodAt = World::Instance().RealTime();
    TouchDelay::Begin(Object(), kRest);
    if (bestHeroCard->IsSelfActive()) skeletonHero->Play("cheer");
    co_await RealSeconds(0.2f);
    title->Play(Anim::EFFECT_OPEN);  // it goes on to "idle" by itself
    if (!data.IsVictory) co_return;
    co_await RealSeconds(celebration - 0.2f);
    if (!isAnswered && !isBusy) celebrated();
}

// RewardPopupScene stops the time behind it, so whatever comes next would begin frozen without
// this.
void ResultPopup::OnDisable() { TimeManager::SetTimeScale(1); }

// ---- victory and defeat ----

void RewardStateBtn::Describe(Type<RewardStateBtn>& t) {
    t.Base<Component>();
    t.Field("startBtn", &RewardStateBtn::startBtn);
}

void RewardStateBtn::SetData(GameMode gameMode, bool isVictory) {
    // A lost battle may be fought again in any mode, a won one only where the mode's
    // canReplayVictory allows it; otherwise the button is given the reason why not.
    const bool canReplay = !isVictory || BattleMode::Of(gameMode).canReplayVictory;
    ButtonLook::Of(*startBtn).whyNot = canReplay ? "" : LocalizeUtils::GetText("colosseum/fight_again");
}

void RewardPopupScene::Describe(Type<RewardPopupScene>& t) {
    t.Base<ResultPopup>();
    t.Field("popVictory", &RewardPopupScene::popVictory);
    t.Field("popDefeat", &RewardPopupScene::popDefeat);
    t.Field("skeletonStar", &RewardPopupScene::skeletonStar);
    t.Field("skeletonDefeat", &RewardPopupScene::skeletonDefeat);
    t.Field("trophy", &RewardPopupScene::trophy);
    t.Field("stars", &RewardPopupScene::stars);
    t.Field("starSprites", &RewardPopupScene::starSprites);
    t.Field("mapName", &RewardPopupScene::mapName);
    t.Field("rewardPanel", &RewardPopupScene::rewardPanel);
    t.Field("GemGo", &RewardPopupScene::GemGo);
    t.Field("lbGem", &RewardPopupScene::lbGem);
    t.Field("imageCurrency", &RewardPopupScene::imageCurrency);
    t.Field("goRewardMulti", &RewardPopupScene::goRewardMulti);
    t.Field("stateBtn", &RewardPopupScene::stateBtn);
    t.Field("GemBonusGo", &RewardPopupScene::GemBonusGo);
    t.Field("lbBonus", &RewardPopupScene::lbBonus);
    t.Field("textMultiplierReward", &RewardPopupScene::textMultiplierReward);
    t.Field("imageBonus", &RewardPopupScene::imageBonus);
    t.Field("BtnVideoMulti", &RewardPopupScene::BtnVideoMulti);
    t.Field("btnContinueWin", &RewardPopupScene::btnContinueWin);
    t.Field("btnContinueLose", &RewardPopupScene::btnContinueLose);
    t.Field("btnReplayLose", &RewardPopupScene::btnReplayLose);
    t.Field("lentHero", &RewardPopupScene::lentHero);
    t.Field("lentHeroFace", &RewardPopupScene::lentHeroFace);
    t.Field("farewell", &RewardPopupScene::farewell);
    t.Field("winningGuests", &RewardPopupScene::winningGuests);
    t.Field("culprit", &RewardPopupScene::culprit);
    t.Field("culpritFace", &RewardPopupScene::culpritFace);
    t.Field("culpritName", &RewardPopupScene::culpritName);
    t.Field("livesTaken", &RewardPopupScene::livesTaken);
    t.Field("advice", &RewardPopupScene::advice);
    t.Action("OnClickRewardVideoBtn", &RewardPopupScene::OnClickRewardVideoBtn);
    t.Action("OnClickQuit", &RewardPopupScene::OnClickQuit);
    t.Action("OnClickReplay", &RewardPopupScene::OnClickReplay);
    t.Action("OnClickContinue", &RewardPopupScene::OnClickContinue);
}

// Asks the mode for the gift of this result at the given multiple, drops items below 1 and turns
// each of the rest into what he receives. The same call serves the plain reward with 1 and the
// video bonus with multiplier.
std::vector<GiftItem> RewardPopupScene::CreateGift(int times) const {
    std::vector<GiftItem> gifts = BattleMode::Current().Gift(data, times);
    std::erase_if(gifts, [](const BaseItem& item) { return item.quantity < 1; });
    std::ranges::transform(gifts, gifts.begin(), AsReceived);
    return gifts;
}

// Something waits for him in the heroes' room or among the upgrades.
static bool CanGrow() {
    return std::ranges::any_of(FeatureRow<WorldMapBadge>::All(), [](const WorldMapBadge* badge) {
        return (badge->type == BadgeType::HeroRoom || badge->type == BadgeType::Upgrade) &&
               badge->count() > 0;
    });
}

void RewardPopupScene::OnSet(const Data& given) {
    // Comes first, because everything below reads data, and ShowLentHero also asks whether the
    // best hero's card shows.
    ResultPopup::OnSet(given);
    isHurried = false;
    const bool hasWonLand = data.IsVictory && data.IsMapUnlocked && StarsBeforeBattle::HasWonLand();
    celebration = hasWonLand ? kCelebrationOfLand : kCelebration;
    for (const auto& part : popVictory) part->SetActive(data.IsVictory);
    for (const auto& part : popDefeat) part->SetActive(!data.IsVictory);
    for (const auto& star : stars) star->Object().SetActive(false);
    mapName->SetText(BattleMode::Current().MapName(data.MapId));
    stateBtn->SetData(ChosenBattle::selectedMode, data.IsVictory);
    // Green leads on: to what makes him stronger, or else to the next try.
    const bool canGrow =
        CanGrow() && BattleMode::Current().Answer(PopupAnswer::Continue) == PopupAnswer::Continue;
    btnContinueLose->FindByName("label")->Get<Label>()->SetText(canGrow ? "button/get_stronger"
                                                                        : "button/continue");
    ButtonLook::Dress(*btnContinueLose, canGrow ? "ButtonGreen" : "ButtonBlue");
    ButtonLook::Dress(*btnReplayLose, canGrow ? "ButtonBlue" : "ButtonGreen");
    ShowLentHero();
    ShowWinningGuests(canGrow);

    rewardData = CreateGift(1);
    rewardPanel->SetActive(!rewardData.empty());
    goRewardMulti->SetData(rewardData);
    // One kind of item gets the large counter, several get the list, and none hides the whole
    // panel.
    goRewardMulti->Object().SetActive(rewardData.size() > 1);
    GemGo->SetActive(rewardData.size() == 1);
    multiplier = BattleMode::Current().VideoMultiplier(data);
    OfferVideo(multiplier >= 1 && AdsManager::Instance().CanOfferVideo(BattleMode::Current().videoPlacement));
    // Measures only the active parts, so it has to follow the lines that show and hide them.
    FitColumn();
    // A single reward counts up first and stops the time at the end of CountUpReward; otherwise
    // the time stops right away.
    if (rewardData.size() == 1)
        Start(CountUpReward(0, rewardData.front().quantity));
    else
        TimeManager::SetTimeScale(0);
}

// Else he would believe that he has lost his third hero. The prologue is a story: nobody takes its heroes for
// his own.
void RewardPopupScene::ShowLentHero() {
    const std::vector<int>& heroes = ChosenBattle::selectedHeroes;
    // Finds the first chosen hero whom the player does not own. The iterator may be the end, which
    // is why it is read only after lentHero was found active.
    const auto lent = std::find_if(heroes.begin(), heroes.end(),
                                   [](int hero) { return !BaseUser::Instance().ProgressData.HasHero(hero); });
    lentHero->SetActive(bestHeroCard->IsSelfActive() && ChosenBattle::selectedMode == GameMode::CAMPAIGN &&
                        !ChosenBattle::IsPrologue() && lent != heroes.end());
    if (!lentHero->IsSelfActive()) return;
    lentHeroFace->sprite = Sprite::Find(PathUtils::HeroIcon(*lent, 0));
    farewell->SetText(
        LocalizeUtils::GetFormattedText("gameplay/guest_leaves", {LocalizeUtils::GetHeroName(*lent)}));
}

// Behind those who took lives stand others who are still on the field.
void RewardPopupScene::ShowWinningGuests(bool canGrow) {
    if (data.IsVictory) return culprit->SetActive(false);
    // A copy, because the loop below adds to it: indexing with an id that took no lives inserts it
    // with 0 and leaves other counts alone. Say 4 took 2 and 9 took 5, while 4 and 7 are on the
    // field: the order becomes 9, 4, 7. Equal counts stay in order of id, as the map gave them,
    // since the sort is stable.
    std::map<int, int> lives = BattleTally::Instance().livesTaken;
    for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField) lives[enemy->id];
    std::vector<std::pair<int, int>> guests(lives.begin(), lives.end());
    std::ranges::stable_sort(guests, std::greater(), &std::pair<int, int>::second);
    for (size_t i = 0; i < winningGuests.size(); ++i) {
        winningGuests[i]->Object().SetActive(i < guests.size());
        if (i < guests.size())
            winningGuests[i]->sprite = Sprite::Find(PathUtils::GuideEnemyIcon(guests[i].first));
    }
    // An enemy who only stands on the field has 0 and is not blamed, though his face may show
    // among the guests.
    culprit->SetActive(!guests.empty() && guests.front().second > 0);
    if (!culprit->IsSelfActive()) return;
    const auto [id, taken] = guests.front();
    culpritFace->sprite = Sprite::Find(PathUtils::GuideEnemyIcon(id));
    culpritName->SetText(LocalizeUtils::GetEnemyName(id));
    livesTaken->SetText("-" + Wording::Number(taken));
    const DefeatAdvice best = FindDefeatAdvice(id, canGrow);
    // The page advice takes the enemy's own text by id; any other advice has a text named after
    // it.
    advice->SetText(best == DefeatAdvice::page
                        ? std::string(LocalizeKey::ENEMY_NEW_DETAILS) + std::to_string(id)
                        : "gameplay/advice_" + ToText(best));
}

// Who has won and a reward are together more than a wide screen has room for.
void RewardPopupScene::FitColumn() {
    float height = 0;
    for (int i = 0; i < column->ChildCount(); ++i)
        if (const SceneObject& part = column->Child(i); part.IsSelfActive()) height += part.Size().y + 16;
    // Only ever shrinks: parts of 900 in a height of 720 give 0.8, parts of 500 stay at 1. Each
    // active part counts 16 more for the gap.
    const float scale = std::min(1.0f, Object().Size().y / height);
    column->SetScale({scale, scale});
}

// Shows the bonus in the same form as the reward: one item stands beside the counter, which moves
// to -132 to make room, and several get a button of their own. Without an offer the bonus is an
// empty list, so both forms disappear and the counter returns to the middle.
void RewardPopupScene::OfferVideo(bool isOffered) {
    const std::vector<GiftItem> bonus = isOffered ? CreateGift(multiplier) : std::vector<GiftItem>();
    BtnVideoMulti->SetActive(bonus.size() > 1);
    GemBonusGo->SetActive(bonus.size() == 1);
    GemGo->SetPosition({bonus.size() == 1 ? -132.0f : 0.0f, GemGo->Position().y});
    if (bonus.size() != 1) return;
    lbBonus->SetText("+" + Wording::Number(bonus.front().quantity));
    imageBonus->sprite = PathUtils::GetIcon(bonus.front());
    // A multiplier of 1 still offers a bonus, but "X1" would say nothing, so its frame is hidden.
    textMultiplierReward->Object().Parent()->SetActive(multiplier > 1);
    textMultiplierReward->SetText("X" + Wording::Number(multiplier));
}

void RewardPopupScene::OnClickRewardVideoBtn() {
    if (isAnswered) return;
    // Keeps celebrated from being called while the video is on the screen.
    isBusy = true;
    AdsManager::Instance().ShowRewardAds(BattleMode::Current().videoPlacement,
                                         {this, &RewardPopupScene::HandleVideo});
}

// An unfinished video gives nothing and leaves the offer standing. A finished one withdraws the
// offer before the gifts are given, so the same bonus is not offered twice, and then adds it to
// the reward on show: 10 with a bonus of 20 counts from 10 up to 30.
void RewardPopupScene::HandleVideo(bool isFinished) {
    if (!isFinished) return;
    const std::vector<GiftItem> bonus = CreateGift(multiplier);
    OfferVideo(false);
    RewardUtils::GiveGifts(bonus, true,
                           GlobalFunction::Format(BattleMode::Current().videoSource, {multiplier}));
    HudTextManager::Instance().ShowGifts(bonus);
    const int before = rewardData.front().quantity;
    // Pairs the two lists by position, so CreateGift must give the same items in the same order
    // for 1 and for multiplier; at() throws when the bonus is shorter.
    for (size_t i = 0; i < rewardData.size(); ++i) rewardData[i].quantity += bonus.at(i).quantity;
    if (rewardData.size() == 1)
        Start(CountUpReward(before, rewardData.front().quantity));
    else
        goRewardMulti->SetData(rewardData);
    constexpr RewardVideoType kind = RewardVideoType::CampaignBonus;
    PostEvent(this, EventID::RewardVideo, kind);
    GameAnalytics::LogEvent(std::string(AnalyticsConstants::ANALYTICS_EVENT_REWARD_VIDEO) +
                            std::to_string(static_cast<int>(kind)));
}

void RewardPopupScene::ShowCurrency(int amount) {
    lbGem->SetText("+" + Wording::Number(amount));
    imageCurrency->sprite = PathUtils::GetIcon(rewardData.front());
}

// Counts up, never from nothing; then the field behind stands still.
Routine RewardPopupScene::CountUpReward(int from, int amount) {
    SoundManager::Instance().PlayUISound(UI_SOUND::GEM_COUNT);
    // Ten steps of a tenth of a second. For 50 from 0 he sees 1, 5, 10 and so on to 45, and the
    // line after the loop sets the exact 50. A touch cuts the first count short, but not the one
    // after a video, where from is above 0.
    for (int i = 0; i < 10 && (from > 0 || !isHurried); ++i) {
        ShowCurrency(std::max(from + (amount - from) * i / 10, 1));
        co_await RealSeconds(0.1f);
    }
    ShowCurrency(amount);
    TimeManager::SetTimeScale(0);
}

void RewardPopupScene::OnShow() {
    SoundManager::Instance().PlayUISound(data.IsVictory ? UI_SOUND::VICTORY : UI_SOUND::DEFEAT);
    Start(RunSkeleton(data.IsVictory ? skeletonWin : skeletonDefeat));
    ReportResult();
    shown(data);
    if (!data.IsVictory) return;
    // Stars run on through the difficulties: 1 to 3 are the first, 4 to 6 the second, 7 to 9 the
    // third. So 5 gives difficulty 1 and 2 stars. A result of 0 gives difficulty 0 and no star,
    // which ShowStar turns into the trophy.
    const int difficulty = std::clamp((data.Star - 1) / 3, 0, 2);
    ShowStar(data.Star - difficulty * 3, static_cast<size_t>(difficulty));
    if (celebration > kCelebration) Start(CelebrateLand());
}

// More confetti, when that of the victory has begun to fall.
Routine RewardPopupScene::CelebrateLand() {
    // Each pause follows the last, so the bursts start about 2.1, 2.6 and 3.1 seconds after the
    // popup shows.
    for (float pause : {2.1f, 0.5f, 0.5f}) {
        co_await RealSeconds(pause);
        Start(Get<VictoryStars>()->IEShowEffectVictory());
    }
}

void RewardPopupScene::Frame() {
    // One touch is enough and holds until the next OnSet. It speeds up the stars sixfold, except
    // in "shine", and ends the first count of the reward.
    for (const Touch& touch : Touches::All()) isHurried |= touch.wentDown;
    skeletonStar->speed = isHurried && !skeletonStar->IsState("shine") ? 6.0f : 1.0f;
}

void RewardPopupScene::ReportResult() const {
    const char* difficulty = data.Star > 6                     ? "hell"
                             : data.Star > 3                   ? "nightmare"
                             : data.Star < 1 && data.IsVictory ? ""
                                                               : "normal";
    GameAnalytics::WinOrLoseLevel(BaseUser::Instance().ProgressData.LastMapWon(), difficulty, data.IsVictory);
}

void RewardPopupScene::ShowStar(int count, size_t difficulty) {
    // A battle that gives no stars shows no places for them.
    skeletonStar->Object().SetActive(count >= 1);
    trophy->SetActive(count < 1);
    // Counts above 3 have no animation: a Star of 10 would give 4 here and stops before the
    // sprites are chosen.
    if (count < 1 || count > 3) return;
    for (const auto& star : stars) star->sprite = starSprites.at(difficulty);
    skeletonStar->Play("appear_" + std::to_string(count) + "_star");
}

// All the buttons' answers meet here. The mode may exchange the answer for another, and that one
// is carried out and logged. For a replay isAnswered takes what Replay returns, so after a refusal
// the buttons still work; any other answer closes the door before it is handled, so a second touch
// does nothing.
void RewardPopupScene::OnClickBtn(PopupAnswer type) {
    if (isAnswered) return;
    isBusy = true;
    answered();
    type = BattleMode::Current().Answer(type);
    if (type == PopupAnswer::Replay) {
        // Who cannot pay for it hears so, and may still choose something else.
        isAnswered = GamePlayUtils::Replay(&data, true);
    } else {
        isAnswered = true;
        SoundManager::Instance().PlayUISound(UI_SOUND::CONFIRM);
        GamePlayUtils::HandlePopupAnswer(type, &data, true);
    }
    GameAnalytics::LogAction(static_cast<int>(type));
}

// ---- the trial of gods ----

void RewardTrialOfGodPopupScene::Describe(Type<RewardTrialOfGodPopupScene>& t) {
    t.Base<ResultPopup>();
    t.Field("title", &RewardTrialOfGodPopupScene::title);
    t.Field("panel", &RewardTrialOfGodPopupScene::panel);
    t.Field("txtTotalDamage", &RewardTrialOfGodPopupScene::txtTotalDamage);
    t.Field("hpBoss", &RewardTrialOfGodPopupScene::hpBoss);
    t.Field("txtNumberBronzeChest", &RewardTrialOfGodPopupScene::txtNumberBronzeChest);
    t.Field("txtNumberSilverChest", &RewardTrialOfGodPopupScene::txtNumberSilverChest);
    t.Field("txtNumberGodChest", &RewardTrialOfGodPopupScene::txtNumberGodChest);
    t.Field("rewardItems", &RewardTrialOfGodPopupScene::rewardItems);
    t.Action("OnClickBtn", &RewardTrialOfGodPopupScene::OnClickBtn);
}

// ShowNumberChest takes the chests out of data.ListReward, so it must run before ShowReward, which
// shows what is left.
void RewardTrialOfGodPopupScene::OnSet(const Data& given) {
    ResultPopup::OnSet(given);
    ShowTotalDamage();
    ShowNumberChest();
    ShowReward();
}

void RewardTrialOfGodPopupScene::OnShow() {
    SoundManager::Instance().PlayUISound(UI_SOUND::VICTORY);
    Start(RunSkeleton(skeletonWin));
}

void RewardTrialOfGodPopupScene::ShowTotalDamage() {
    const BattleTally& battle = BattleTally::Instance();
    const float dealt = battle.TotalDealDamageGod, bars = battle.GodBarsHealth;
    txtTotalDamage->SetText(*Wording::Fill("{0:0}/{1:0}", {dealt, bars}));
    // The bar is a fraction, so 750 of 3000 fills 0.25; without any bars it stays empty instead of
    // dividing by 0.
    hpBoss->fill = bars > 0 ? dealt / bars : 0;
}

void RewardTrialOfGodPopupScene::ShowNumberChest() {
    // Counts and sorts out in one pass: the predicate runs once for each item, writes a chest's
    // quantity to its label and has the item erased. won is the number of entries removed, not of
    // chests. If a kind came twice, its label would show the last quantity.
    const size_t won = std::erase_if(data.ListReward, [this](const BaseItem& item) {
        Label* count = item.type == ItemType::BronzeChest   ? txtNumberBronzeChest.Get()
                       : item.type == ItemType::SilverChest ? txtNumberSilverChest.Get()
                       : item.type == ItemType::GoldChest   ? txtNumberGodChest.Get()
                                                            : nullptr;
        if (count) count->SetText(Wording::Number(item.quantity));
        return count != nullptr;
    });
    // Nobody loses against a god, but a visit that brings no chest was no victory.
    if (won == 0) title->SetText("trial_of_god/title");
}

void RewardTrialOfGodPopupScene::ShowReward() {
    rewardItems->SetData(data.ListReward);
    // With nothing left but chests, or nothing at all, the panel is set to a height of 264 and
    // keeps its width.
    if (data.ListReward.empty()) panel->SetSize({panel->Size().x, 264});
}

void RewardTrialOfGodPopupScene::OnClickBtn() {
    // Asks and sets in one step, so the callback runs at most once for each OnSet.
    if (std::exchange(isAnswered, true)) return;
    SoundManager::Instance().PlayUISound(UI_SOUND::CONFIRM);
    if (data.callback) data.callback(PopupAnswer::TrialOfGod);
}
