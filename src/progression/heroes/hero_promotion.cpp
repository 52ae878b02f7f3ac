/*
 * Shows a hero's stars and numbers beside those of his next promotion, and carries the promotion
 * out. ContentPromotion finds the next step from the hero's current promotion level each time it
 * is needed, so raising that level moves the whole page on. A touch on the button goes through
 * PromoteClick and the price question to Promote, which takes the price, raises the level, saves,
 * and posts an event for the room to show him again. A flag set there lets the following SetData
 * animate the new star once.
 */
#include "progression/heroes/hero_promotion.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/core/format.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/text/string_utils.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/splash_art.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(VfxStarPromoteController);
REGISTER_COMPONENT(PromoteInfoUi);
REGISTER_COMPONENT(ContentPromotion);

// The step that leads up from that level.
static const PromoteHeroData* FindPromotion(int heroId, int level) {
    // Steps are filed under the level they start from: entry 0 leads from level 0 to 1. Null means
    // there is no step, be it for an unknown hero, a level outside the range, or a list that ends
    // early.
    const auto* hero = BaseData::Instance().GetTableRow<TableKind::Hero>(heroId);
    if (!hero || level < 0 || level >= ConfigStatics::MAX_LEVEL_PROMOTE_HERO) return nullptr;
    const auto step = static_cast<size_t>(level);
    return step < hero->promoteHeroData.size() ? &hero->promoteHeroData[step] : nullptr;
}

// ---- the stars ----

void PromotionStars::Show(const std::vector<Ref<Image>>& stars,
                          const std::vector<const Sprite*>& spritesOfTiers) const {
    // Level 5 is tier 0 with five stars, level 6 is tier 1 with one, and level 0 shows none. The
    // list of sprites must have an entry for the tier, even when no star is lit, because at()
    // throws otherwise.
    for (size_t i = 0; i < stars.size(); ++i) {
        stars[i]->Object().SetActive(static_cast<int>(i) < count);
        stars[i]->sprite = spritesOfTiers.at(static_cast<size_t>(tier));
    }
}

void VfxStarPromoteController::Describe(Type<VfxStarPromoteController>& t) {
    t.Base<Component>();
    t.Field("effectStars", &VfxStarPromoteController::effectStars);
}

// The number picks the effect by tier, not the star: each star has its own controller. The effect
// is put out again after 1.5 seconds.
void VfxStarPromoteController::PlayVfx(int indexStar) {
    ShowOnly(indexStar);
    TimerService::Instance().Invoke(this, &VfxStarPromoteController::HideEffect, 1.5f);
}

// An index that no entry has, like the -1 of HideEffect, turns all of them off. Empty entries are
// skipped.
void VfxStarPromoteController::ShowOnly(int tier) {
    for (size_t i = 0; i < effectStars.size(); ++i)
        if (effectStars[i]) effectStars[i]->SetActive(static_cast<int>(i) == tier);
}

// ---- one step ----

void PromoteInfoUi::Describe(Type<PromoteInfoUi>& t) {
    t.Base<Component>();
    t.Field("listStars", &PromoteInfoUi::listStars);
    t.Field("effectStar", &PromoteInfoUi::effectStar);
    t.Field("spriteStars", &PromoteInfoUi::spriteStars);
    t.Field("txtMeleeDamage", &PromoteInfoUi::txtMeleeDamage);
    t.Field("txtRangeDamage", &PromoteInfoUi::txtRangeDamage);
    t.Field("txtHp", &PromoteInfoUi::txtHp);
    t.Field("txtArmorDamage", &PromoteInfoUi::txtArmorDamage);
    t.Field("txtResistance", &PromoteInfoUi::txtResistance);
}

// The flag has to be stored before ShowStar, which reads it. For the next level, currLvPromote is
// the level that would be reached, not the one the hero has.
void PromoteInfoUi::SetData(int heroId, int currLvPromote, bool isNextLevel, bool isRefresh) {
    _isRefresh = isRefresh;
    if (isNextLevel)
        ShowStatNextLevel(heroId, currLvPromote);
    else
        ShowCurrStat(heroId);
    ShowStar(currLvPromote);
}

// An empty step adds nothing, so both views share one way of writing the numbers.
void PromoteInfoUi::ShowCurrStat(int heroId) { ShowStats(heroId, {}); }

// Goes back by one to find the step: level 8 is reached by the step that starts at 7. Without such
// a step the labels keep their text.
void PromoteInfoUi::ShowStatNextLevel(int heroId, int lvlPromote) {
    if (const PromoteHeroData* step = FindPromotion(heroId, lvlPromote - 1)) ShowStats(heroId, *step);
}

// Adds the gain to the hero's total from all layers. The hero must have a row in the table, as it
// is used unchecked.
void PromoteInfoUi::ShowStats(int heroId, const PromoteHeroData& gain) {
    const HeroStatsLayer& total = BaseData::Instance().GetTableRow<TableKind::Hero>(heroId)->Total();
    auto one = [](float value) { return *Wording::Fill("{0:0.##}", {value}); };
    // The gain raises both ends alike: 10 to 15 with 3 more reads 13 - 18. Whoever has no such
    // damage gets a dash, whatever the step would add.
    auto both = [](float least, float most, float more) {
        return most > 0 ? *Wording::Fill("{0:0.##} - {1:0.##}", {least + more, most + more}) : "–";
    };
    txtHp->SetText(one(total.health + gain.hpIncrement));
    txtMeleeDamage->SetText(both(total.minDamage, total.maxDamage, gain.meleeAtkIncrement));
    txtRangeDamage->SetText(both(total.minRangedDamage, total.maxRangedDamage, gain.rangedAtkIncrement));
    txtArmorDamage->SetText(one(total.armor + gain.armorIncrement));
    txtResistance->SetText(one(total.resistance + gain.resistanceIncrement));
}

void PromoteInfoUi::ShowStar(int level) {
    const PromotionStars stars(level);
    stars.Show(listStars, spriteStars);
    // Without a new star there is nothing to play. The bounds also cover level 0, where no star is
    // lit and the index below would be -1.
    if (!_isRefresh || stars.count < 1 || stars.count > static_cast<int>(effectStar.size())) return;
    const auto last = static_cast<size_t>(stars.count - 1);
    effectStar[last]->PlayVfx(stars.tier);
    SceneObject& star = listStars[last]->Object();
    // The star starts at more than double size and shrinks to its own; OutBack carries it a little
    // past the goal before it settles.
    star.SetScale({2.2f, 2.2f});
    Tween::Scale(star, {1, 1}, 0.35f).SetEase(Ease::OutBack).RealTime();
}

// ---- the page ----

void ContentPromotion::Describe(Type<ContentPromotion>& t) {
    t.Base<ITabContentHeroInfo>();
    t.Field("uiSplashArtHero", &ContentPromotion::uiSplashArtHero);
    t.Field("currPromoteInfoUi", &ContentPromotion::currPromoteInfoUi);
    t.Field("nextPromoteInfoUi", &ContentPromotion::nextPromoteInfoUi);
    t.Field("avatarHero", &ContentPromotion::avatarHero);
    t.Field("txtPieceReq", &ContentPromotion::txtPieceReq);
    t.Field("txtRubyReq", &ContentPromotion::txtRubyReq);
    t.Field("btnPromote", &ContentPromotion::btnPromote);
    t.Field("arrow", &ContentPromotion::arrow);
    t.Field("price", &ContentPromotion::price);
    t.Field("completeGo", &ContentPromotion::completeGo);
    t.Field("s_promote", &ContentPromotion::s_promote);
    t.Action("PromoteClick", &ContentPromotion::PromoteClick);
}

// Hands out the player's own record, so Promote can raise the level through it. The id must belong
// to a hero whom the progress data knows.
HeroItem& ContentPromotion::Hero() const { return *BaseUser::Instance().ProgressData.GetHeroItem(_heroId); }
const PromoteHeroData* ContentPromotion::NextStep() const {
    return FindPromotion(_heroId, Hero().levelPromote);
}

// Refreshes just what depends on the purse and the pieces; stars, numbers and splash art wait for
// SetData.
void ContentPromotion::OnEnable() {
    ITabContentHeroInfo::OnEnable();
    ShowMaterialRequire();
    ShowStatusBtnPromote();
}

// The flag is cleared last, after ShowInfoPromote has passed it on, so a later filling of the page
// does not play the star again.
void ContentPromotion::SetData(int heroId) {
    _heroId = heroId;
    ShowInfoPromote();
    ShowSplashArtHero();
    ShowMaterialRequire();
    ShowStatusBtnPromote();
    _isRefreshUi = false;
}

void ContentPromotion::ShowInfoPromote() {
    const int level = Hero().levelPromote;
    // After the last step the right side and the arrow disappear, and the hero's present state
    // stands alone.
    const bool hasNext = NextStep() != nullptr;
    nextPromoteInfoUi->Object().SetActive(hasNext);
    arrow->SetActive(hasNext);
    currPromoteInfoUi->SetData(_heroId, level, false, _isRefreshUi);
    if (hasNext) nextPromoteInfoUi->SetData(_heroId, level + 1, true, _isRefreshUi);
}

void ContentPromotion::ShowSplashArtHero() {
    uiSplashArtHero->SetData(_heroId, BaseUser::Instance().Accessories.GetSkinIdCurrent(_heroId));
    avatarHero->SetData(BaseItem(_heroId, 0, ItemType::PieceHero), false, true, "");
}

void ContentPromotion::ShowMaterialRequire() {
    const BaseUser& user = BaseUser::Instance();
    const PromoteHeroData* step = NextStep();
    price->SetActive(step);
    completeGo->SetActive(!step);
    if (!step) return;
    // Part of a ruby does not count: with 99.7 the player is shown 99, not a rounded 100.
    txtRubyReq->SetText(StringUtils::PurseOfPrice(std::floor(user.MoneyData.Ruby()), step->rubyRequire));
    txtPieceReq->SetText(StringUtils::PurseOfPrice(user.ColosseumUserData.GetQuantityPiecesHero(_heroId),
                                                   step->heroPieceRequire));
}

// An empty text means that he may be promoted, and CanPromote relies on that. The missing step is
// tested first, because the count of pieces reads it. Rubies are left out, so a lack of them does
// not appear as a reason here.
std::string ContentPromotion::WhyNotPromoted() const {
    const PromoteHeroData* step = NextStep();
    if (!step) return LocalizeUtils::GetText(LocalizeKey::LIMIT_LEVEL);
    if (!Hero().IsUnlocked())
        return LocalizeUtils::GetFormattedText(LocalizeKey::UNLOCK_HERO_NOTICE,
                                               {LocalizeUtils::GetHeroName(_heroId)});
    const int pieces = BaseUser::Instance().ColosseumUserData.GetQuantityPiecesHero(_heroId);
    return pieces >= step->heroPieceRequire
               ? ""
               : Popups::NotEnoughText({_heroId, step->heroPieceRequire, ItemType::PieceHero}, pieces);
}

void ContentPromotion::ShowStatusBtnPromote() {
    const PromoteHeroData* step = NextStep();
    ButtonLook::Of(*btnPromote).whyNot = WhyNotPromoted();
    // Without a next step the price is zero, which keeps the null step from being read.
    PriceButton::Show(btnPromote->Object(), {0, step ? step->rubyRequire : 0, ItemType::Ruby});
}

void ContentPromotion::PromoteClick() {
    // This check also guarantees that NextStep is not null in the payment below.
    if (!CanPromote()) return;
    PriceButton::Pay({0, NextStep()->rubyRequire, ItemType::Ruby}, LocalizeUtils::GetText("hero/promote"),
                     {this, &ContentPromotion::Promote});
}

void ContentPromotion::Promote() {
    // Checked anew, since this runs as a callback and pieces or level may have changed after the
    // touch.
    if (!CanPromote()) return;
    // The step must be fetched before the level goes up; afterwards NextStep would give the
    // following one and the wrong price would be taken.
    const PromoteHeroData& step = *NextStep();
    for (const BaseItem& price : {BaseItem(0, step.rubyRequire, ItemType::Ruby),
                                  BaseItem(_heroId, step.heroPieceRequire, ItemType::PieceHero)})
        RewardUtils::PayPrice(price, true, AnalyticsConstants::hero_ascend, std::to_string(_heroId));
    ++Hero().levelPromote;
    BaseUser::Instance().ProgressData.QueueSave();
    PlayerChanged::Run();
    // Set before the event is posted, so that a SetData called in answer to it finds the flag and
    // animates the star.
    _isRefreshUi = true;
    PostEvent(this, EventID::HeroPromote, _heroId);  // the room shows him anew
    uiSplashArtHero->Celebrate();
    SoundManager::Instance().PlaySound(s_promote);
    // The level is already raised here, so no next step means that the last one was just taken.
    if (!NextStep()) ExchangeSparePieces();
}

void ContentPromotion::ExchangeSparePieces() {
    // Taking the pieces and counting the coins is one call. When it yields nothing, neither a gift
    // nor a floating text follows.
    const BaseItem coins(0, BaseUser::Instance().ColosseumUserData.TakeSparePieces(),
                         ItemType::ColosseumCurrency);
    if (coins.quantity < 1) return;
    RewardUtils::GiveGifts(coins, true, AnalyticsConstants::hero_ascend, std::to_string(_heroId));
    HudTextManager::Instance().ShowGainOf(uiSplashArtHero->Object(),
                                          {LocalizeUtils::GetItemName(coins, true)});
}
