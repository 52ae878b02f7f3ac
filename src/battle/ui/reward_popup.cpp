/*
 * Fills the popup that ends a battle, plays its reward and stars, and passes the player's choice
 * back to the game. OnSet takes the result and must run before OnShow, which reads the same data
 * to choose the sounds, events and stars. The count of a single reward and the landing of the
 * stars are routines that wait in real time, so neither depends on the game's time scale. That
 * count ends by stopping the field, and OnDisable sets it going again. The three button handlers
 * all meet in Answer, which lets one choice through.
 */
#include "battle/ui/reward_popup.h"

#include "battle/effects/victory_stars.h"
#include "battle/flow/check_condition_service.h"
#include "battle/flow/game_play_utils.h"
#include "battle/towers/base_tower.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "framework/content/resource_paths.h"
#include "framework/events/action_events.h"
#include "framework/events/battle_events.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "player/base_user.h"
#include "progression/heroes/splash_art.h"

REGISTER_COMPONENT(RewardPopupScene);

void RewardPopupScene::Describe(Type<RewardPopupScene>& t) {
    t.Base<SSController>();
    t.Field("popVictory", &RewardPopupScene::popVictory);
    t.Field("popDefeat", &RewardPopupScene::popDefeat);
    t.Field("winners", &RewardPopupScene::winners);
    t.Field("column", &RewardPopupScene::column);
    t.Field("textMVP", &RewardPopupScene::textMVP);
    t.Field("splashArtHero", &RewardPopupScene::splashArtHero);
    t.Field("mvpName", &RewardPopupScene::mvpName);
    t.Field("textDamage", &RewardPopupScene::textDamage);
    t.Field("mapName", &RewardPopupScene::mapName);
    t.Field("lbGem", &RewardPopupScene::lbGem);
    t.Field("imageCurrency", &RewardPopupScene::imageCurrency);
    t.Field("goReward", &RewardPopupScene::goReward);
    t.Field("goRewardMulti", &RewardPopupScene::goRewardMulti);
    t.Field("stars", &RewardPopupScene::stars);
    t.Field("starSprites", &RewardPopupScene::starSprites);
    t.Field("starSounds", &RewardPopupScene::starSounds);
    t.Action("OnClickQuit", &RewardPopupScene::OnClickQuit);
    t.Action("OnClickReplay", &RewardPopupScene::OnClickReplay);
    t.Action("OnClickContinue", &RewardPopupScene::OnClickContinue);
}

// The size of this list decides the layout in OnSet: one entry is counted up, two or more fill the
// row. The last case gives one entry even when Gem is 0, so the single reward then reads "+0".
std::vector<GiftItem> RewardPopupScene::CreateGift() const {
    const GameMode mode = StartGameData::selectedMode;
    if (mode == GameMode::DAILY_DUNGEON_TOPAZ)
        return {Settings<GamePlayScriptableObject>().GetDailyDungeonTopazReward(
            StartGameData::selectedDifficulty)};
    if (mode == GameMode::COLOSSEUM) return data.ListReward;
    return {{0, data.Gem, ItemType::Ruby}};
}

void RewardPopupScene::OnSet(const Data& given) {
    CanProcessBackKey = true;  // a battle that is over has to be answered
    isAnswered = false;
    SoundManager::Instance().StopBGMMusic();
    // Data of another type leaves the earlier result in place.
    if (given.Is<RewardGamePlayData>()) data = given.Get<RewardGamePlayData>();
    popVictory->SetActive(data.IsVictory);
    popDefeat->SetActive(!data.IsVictory);
    winners->SetActive(!data.IsVictory);
    // Has to come before the count starts, because ShowCurrency takes its icon from the first
    // entry.
    rewardData = CreateGift();
    goReward->SetActive(rewardData.size() == 1);
    goRewardMulti->SetData(rewardData);
    if (rewardData.size() < 2) goRewardMulti->Object().SetActive(false);
    if (rewardData.size() == 1) Start(IShowEffectGem(rewardData.front().quantity));
    // IShowStar only switches stars on, so those that were not earned have to be hidden here.
    for (const auto& star : stars) star->Object().SetActive(false);
    SetTextData();
}

// Halves go to the even neighbour.
static std::string Rounded(float value) { return std::to_string(std::lrint(value)); }

void RewardPopupScene::SetTextData() {
    const CheckConditionService::MVP best = CheckConditionService::Instance().GetHeroMVP();
    textMVP->SetActive(data.IsVictory && best.total > 0);
    // Reads the state set one line above, so the order matters: the column moves 170 to the left
    // for the card, and stands at 0 after a defeat or when nobody scored.
    column->SetPosition({textMVP->IsSelfActive() ? -170.0f : 0.0f, 0});
    if (best.total > 0) {
        const int skin = BaseUser::Instance().Accessories.GetSkinIdCurrent(best.heroId);
        splashArtHero->SetData(best.heroId, skin);
        mvpName->SetText(LocalizeUtils::GetHeroName(best.heroId));
        // A damage of 1234.4 with a share of 0.256 reads "1234 (26%)".
        textDamage->SetText(Rounded(best.damage) + " (" + Rounded(best.share * 100) + "%)");
    }
    const GameMode mode = StartGameData::selectedMode;
    const bool hasNumber = GameStatic::IsCampaignMode(mode) && data.MapId > 0;
    // The colosseum counts its stages from 0, so MapId 0 is shown as 1. Campaign map 3 gets "3. "
    // before the text of "map/map_name3"; map 0 and other modes get the name alone.
    mapName->SetText(mode == GameMode::COLOSSEUM
                         ? LocalizeUtils::GetText("colosseum/text_stage") + " " +
                               std::to_string(data.MapId + 1)
                         : (hasNumber ? std::to_string(data.MapId) + ". " : "") +
                               LocalizeUtils::GetText("map/map_name" + std::to_string(data.MapId)));
}

void RewardPopupScene::ShowCurrency(int amount) {
    lbGem->SetText("+" + std::to_string(amount));
    imageCurrency->sprite = PathUtils::GetIcon(rewardData.front());
}

// Counts up, then the field behind stands still.
Routine RewardPopupScene::IShowEffectGem(int amount) {
    SoundManager::Instance().PlayUISound(UI_SOUND::GEM_COUNT);
    for (int i = 0; i < 10 && amount > 0; ++i) {
        // The division drops the remainder: 25 runs 0, 2, 4 up to 18 in one second, and the call
        // after the loop sets the exact 25. Below 10 the step is 0, so "+0" stands until then.
        ShowCurrency(i * (amount / 10));
        co_await RealSeconds(0.1f);
    }
    ShowCurrency(amount);
    TimeManager::SetTimeScale(0);
}

void RewardPopupScene::OnShow() {
    // A defeat ends here, so neither the towers used nor a completed map are reported for it.
    if (!data.IsVictory) return SoundManager::Instance().PlayUISound(UI_SOUND::DEFEAT);
    if (GameStatic::IsCampaignMode(StartGameData::selectedMode) && TowerSpawner::Instance())
        for (const Ref<BaseTower>& tower : TowerSpawner::Instance()->TowersActive())
            if (tower && tower->Object().IsActive()) EventGame::InvokeEventUseTowerToCampaign(tower->id);
    EventManager::OnCompleteMap(data.MapId, data.Star);
    SoundManager::Instance().PlayUISound(UI_SOUND::VICTORY);
    // Star holds both difficulty and count, three to each difficulty: 1 to 3 give 0, 4 to 6 give
    // 1, 7 to 9 give 2. A value of 5 gives difficulty 1 and 5 - 3 = 2 stars.
    const int difficulty = std::clamp((data.Star - 1) / 3, 0, 2);
    if (data.Star > 0) Start(IShowStar(data.Star - difficulty * 3, static_cast<size_t>(difficulty)));
}

Routine RewardPopupScene::IShowStar(int count, size_t difficulty) {
    for (size_t i = 0; i < stars.size() && static_cast<int>(i) < count; ++i) {
        Image& star = *stars[i];
        if (difficulty < starSprites.size()) star.sprite = starSprites[difficulty];
        star.Object().SetActive(true);
        star.Object().SetScale({1.6f, 1.6f});
        // Takes as long as the wait below, so each star has landed before the next appears. It
        // runs in real time because the reward count may have stopped the game's clock.
        Tween::Scale(star.Object(), {1, 1}, 0.25f).SetEase(Ease::OutQuad).RealTime();
        SoundManager::Instance().PlayStar(static_cast<int>(i));
        co_await RealSeconds(0.25f);
    }
}

void RewardPopupScene::Answer(PopupCallbackType type) {
    if (isAnswered) return;
    const GameMode mode = StartGameData::selectedMode;
    if (type != PopupCallbackType::Replay && mode == GameMode::HERO_TRIAL)
        type = PopupCallbackType::RewardTrialHero;
    // Comes after the other modes and overrides Replay too, so a colosseum battle never reaches
    // the branch for replays.
    if (mode == GameMode::COLOSSEUM) type = PopupCallbackType::Colosseum;
    SoundManager::Instance().PlayUISound(UI_SOUND::CONFIRM);
    if (type == PopupCallbackType::Replay) {
        // Without energy the player may still choose something else.
        isAnswered = GamePlayUtils::Replay(&data, true);
        if (isAnswered && GameStatic::IsCampaignMode(mode)) EventGame::InvokeEventStartCampaignMap();
        return;
    }
    // Set before the call, so that a second press cannot start another way out.
    isAnswered = true;
    GamePlayUtils::HandleCallBackPlay(type, &data, true);
}

void RewardPopupScene::OnDisable() { TimeManager::SetTimeScale(1); }
