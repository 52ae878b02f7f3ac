/*
 * Fills the hero panel, its skill cards, the list of his numbers and the offer to unlock him, and
 * answers their buttons. HeroPanel::SetData is the way in: it keeps the hero's id, hands it to
 * each part, and works out the experience bar and the price of the next level. A touched skill
 * card calls back into the panel, which then sets up all cards again. The price kept there is the
 * one that the level button later asks for and pays through ShopService. CanBuyHero serves the
 * daily badge and rests on the same sale and event rules as the unlock button, so the two agree
 * about who is for sale.
 */
#include "progression/heroes/hero_info.h"

#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/loc_keys.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_service.h"
#include "events/rookie/rookie_days.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/says_name.h"
#include "framework/widgets/splash_art.h"
#include "home/daily_badges.h"
#include "player/base_user.h"
#include "progression/heroes/hero_promotion.h"
#include "progression/runes/rune_page.h"
#include "progression/runes/rune_slots.h"
#include "rewards/price_button.h"
#include "shop/screen/shop_item.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(SkillHeroItemUI);
REGISTER_COMPONENT(HeroNumbers);
REGISTER_COMPONENT(UnlockButtonUI);
REGISTER_COMPONENT(HeroPanel);

static HeroItem* FindHero(int heroId) { return BaseUser::Instance().ProgressData.GetHeroItem(heroId); }
// A text that cannot be filled becomes an empty one, so callers can join the result without
// checking it.
static std::string Format(std::string_view text, std::initializer_list<FormatValue> values) {
    return Wording::Fill(text, values).value_or("");
}

// ---- a skill ----

void SkillHeroItemUI::Describe(Type<SkillHeroItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("imgSkill", &SkillHeroItemUI::imgSkill);
    t.Field("listUpgrade", &SkillHeroItemUI::listUpgrade);
    t.Field("title", &SkillHeroItemUI::title);
    t.Field("check", &SkillHeroItemUI::check);
}

// Has to run before SetData and before a touch: the first reads the index set here, the second
// calls OnChange.
void SkillHeroItemUI::InitData(Callback<int> onChange, int place) {
    OnChange = std::move(onChange);
    index = place;
}

// With a hero or skill that is not found, skill stays null and all the level marks go dark. A
// skill of level 2 lights listUpgrade[0] and [1] and puts out the rest, so cards can be used again
// for another hero.
void SkillHeroItemUI::SetData(int heroId, bool isSelected) {
    const HeroItem* hero = FindHero(heroId);
    const Skill* skill = hero ? hero->GetSkill(index) : nullptr;
    imgSkill->sprite = Sprite::Find(PathUtils::HeroSkillIcon(heroId, index));
    for (size_t i = 0; i < listUpgrade.size(); ++i)
        listUpgrade[i]->SetActive(skill && static_cast<int>(i) < skill->level);
    title->SetText(DataUtils::GetSkillTexts(heroId, index).title);
    check->SetActive(isSelected);
}

void SkillHeroItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    // In the hero panel this leads to ShowSkill, which runs InitData on every card, this one
    // included, while the call is still under way; what is handed over is therefore a copy of the
    // index, not the field.
    OnChange(int(index));
}

// ---- his numbers ----

void HeroNumbers::Describe(Type<HeroNumbers>& t) {
    t.Base<ITabContentHeroInfo>();
    t.Field("list", &HeroNumbers::list);
}

namespace {

// One row of the list, ready to show. The two damage rows share StatType::DAMAGE, and isMelee is
// what tells their icons apart.
struct StatLine {
    StatType stat;
    bool isMelee;
    std::string name;
    std::string value;
};

constexpr const char* kGain = " <color=green>({0})</color>";

// Fills the gain into its own format first and then puts the result in green brackets. A gain of
// zero or below leaves the value bare, so a loss shows only in the total.
std::string WithGain(const std::string& value, float gain, std::string_view gainFormat) {
    return gain > 0 ? value + Format(kGain, {Format(gainFormat, {gain})}) : value;
}
// A total of 120 over a base of 100 reads 120 with a green (+20).
std::string Plain(float total, float base) {
    return WithGain(Format("{0:0.##}", {total}), total - base, "+{0:0.##}");
}
// Takes fractions and shows hundredths: 0.35 over a base of 0.2 reads 35% (+15%). The limit holds
// for the total and the gain separately, so a chance of 1.2 reads 100%.
std::string Percent(float total, float base, float most = 1e9f) {
    return WithGain(Format("{0:0.##}%", {std::min(total * 100, most)}), std::min((total - base) * 100, most),
                    "+{0:0.##}%");
}
// Of a wait, which the hero's gain takes away from.
std::string Shorter(float total, float base) {
    // The sign is put in front by hand, since the reduction is kept as a positive fraction: 0.15
    // over 0.05 reads -15% (-10%). Zero stays 0%, without a minus.
    const std::string value = Format("{0:0.##}%", {total * 100});
    return WithGain(total > 0 ? "-" + value : value, (total - base) * 100, "-{0:0.##}%");
}
// Whether there is a gain is decided by the lower end alone. 12 to 18 over a base of 10 to 15 adds
// (+2-3), while 12 to 17 adds just (+2), as both ends grew alike.
std::string Damage(float least, float most, float baseLeast, float baseMost) {
    if (most <= 0) return "–";  // who never shoots
    std::string value = Format("{0:0.##} - {1:0.##}", {least, most});
    if (least <= baseLeast) return value;
    // The two gains are compared as texts further down, so differences that round to the same two
    // decimals count as equal and are written once.
    const std::string gain = Format("{0:0.##}", {least - baseLeast}),
                      mostGain = Format("{0:0.##}", {most - baseMost});
    return value + Format(kGain, {"+" + (gain == mostGain ? gain : gain + "-" + mostGain)});
}
// Turns the time between two attacks into attacks per second: 0.8 becomes 1.25. An interval of
// zero gives 0 instead of a division by zero.
float PerSecond(float interval) { return interval > 0 ? 1 / interval : 0; }

// Sets the total of all layers against the base layer, so each green gain is what was added to the
// hero's own numbers. The order here is the order of the rows on screen.
std::vector<StatLine> LinesOf(const BaseHeroData& hero) {
    const HeroStatsLayer& total = hero.Total();
    const HeroStatsLayer& base = hero.Layer(StatsLayer::Base);
    // Marks its row as melee, which is why the ranged damage below is written out without this
    // helper.
    auto line = [](StatType stat, std::string value) {
        return StatLine{stat, true, LocalizeUtils::GetStatName(stat), std::move(value)};
    };
    auto word = [](const std::string& text) { return " (" + text + ")"; };
    // Health is rounded before the gain is taken, so that the shown numbers add up: 100.04 over
    // 90.06 reads 100 (+9.9), where the raw values would give 9.98.
    auto tenths = [](float health) { return std::round(health * 10) / 10; };
    // A text with a place for the number. It serves for the respawn time itself and, with a minus
    // in front, for its gain, which is base minus total: 20 seconds cut to 17 count as a gain of
    // 3.
    const std::string seconds = LocalizeUtils::GetText(LocalizeKey::SECONDS);
    // Attack speed compares rates, not intervals, so a shorter attackTime shows as a gain; its
    // word is still chosen by the interval. A hero without attack range gets the word alone, with
    // no number.
    return {
        line(StatType::HEALTH, Plain(tenths(total.health), tenths(base.health))),
        line(StatType::DAMAGE, Damage(total.minDamage, total.maxDamage, base.minDamage, base.maxDamage)),
        {StatType::DAMAGE, false, LocalizeUtils::GetText(LocalizeKey::rangedDamage),
         Damage(total.minRangedDamage, total.maxRangedDamage, base.minRangedDamage, base.maxRangedDamage)},
        line(StatType::ARMOR, Plain(total.armor, base.armor)),
        line(StatType::RESISTANCE, Plain(total.resistance, base.resistance)),
        line(StatType::ATTACK_SPEED, Plain(PerSecond(total.attackTime), PerSecond(base.attackTime)) +
                                         word(DescriptionUtils::GetAttackSpeedText(total.attackTime))),
        line(StatType::ATTACK_RANGE, total.attackRange > 0
                                         ? Plain(total.attackRange, base.attackRange) +
                                               word(DescriptionUtils::GetRangeText(total.attackRange))
                                         : DescriptionUtils::GetRangeText(0)),
        line(StatType::CRIT_RATE, Percent(total.critChance, base.critChance, 100)),
        line(StatType::CRIT_DAMAGE, Percent(total.critDamage, base.critDamage)),
        line(StatType::HP_REGEN, Plain(total.hpRegen, base.hpRegen)),
        line(StatType::LIFE_STEAL, Percent(total.lifeSteal, base.lifeSteal)),
        line(StatType::MOVE_SPEED,
             Plain(total.moveSpeed, base.moveSpeed) + word(DescriptionUtils::GetMoveText(total.moveSpeed))),
        line(StatType::TIME_RESPAWN, WithGain(Format(seconds, {total.respawnTime}),
                                              base.respawnTime - total.respawnTime, "-" + seconds)),
        line(StatType::SKILL_COOLDOWN,
             Shorter(total.cooldownReductionPercent, base.cooldownReductionPercent)),
    };
}

}  // namespace

// An id without a row leaves the list as it was.
void HeroNumbers::SetData(int heroId) {
    const auto* hero = BaseData::Instance().GetTableRow<TableKind::Hero>(heroId);
    if (!hero) return;
    Fill<SceneObject>(*list, LinesOf(*hero), [](SceneObject& row, const StatLine& line) {
        // A row may lack one of these labels, and then that text is skipped. The child "sign" with
        // its Image is not optional: the next step uses it unchecked.
        auto write = [&row](std::string_view part, const std::string& text) {
            if (SceneObject* label = row.FindByName(part)) label->Get<Label>()->SetText(text);
        };
        row.FindByName("sign")->Get<Image>()->sprite =
            Sprite::Find(PathUtils::StatIcon(line.stat, line.isMelee));
        row.name = ToText(line.stat);
        write("name", line.name);
        write("value", line.value);
        if (auto* sign = row.Get<SaysName>()) sign->words = line.name;
    });
}

// ---- how he is won ----

static bool IsForSale(const ShopUnlockHeroItemData& hero) {
    // A negative mapUnlockId means that no map is asked for, and an id without a map does not hold
    // the hero back either. Otherwise the map must have been won.
    const MapItem* map = BaseUser::Instance().ProgressData.GetMap(hero.mapUnlockId);
    return hero.mapUnlockId < 0 || !map || map->HasBeenWon();
}

// The row is tested first because the later conditions read it. A hero without a price in things
// of the game does not count, even if the store sells him, nor does one whom an event gives now.
// Whether the player can pay is asked last.
bool CanBuyHero(int heroId) {
    const BaseUser& user = BaseUser::Instance();
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(heroId);
    return row && !user.ProgressData.HasHero(heroId) && IsForSale(*row) && row->PriceInGame().quantity > 0 &&
           UnlockButtonUI::EventThatGives(*row) == EventType::NONE &&
           user.MoneyData.CanPay(row->PriceInGame());
}

// NewHeroWithBadge and MarkNewHeroesSeen must use the same key, or a badge that was seen would
// keep calling. Hero 7 has the key HeroItem7.
static std::string BadgeKeyOf(int heroId) { return "HeroItem" + std::to_string(heroId); }

// The first match in the order of GetListHero wins, so at most one hero is named at a time.
int NewHeroWithBadge() {
    for (int id : BaseUser::Instance().ProgressData.GetListHero())
        if (DailyBadges::ShowsToday(BadgeKeyOf(id), CanBuyHero(id))) return id;
    return -1;
}

// Marks just those who can be bought at this moment. A hero whom the player cannot pay for yet
// stays unmarked and can still call when he can.
void MarkNewHeroesSeen() {
    for (int id : BaseUser::Instance().ProgressData.GetListHero())
        if (CanBuyHero(id)) DailyBadges::MarkSeen(BadgeKeyOf(id));
}

void UnlockButtonUI::Describe(Type<UnlockButtonUI>& t) {
    t.Base<Component>();
    t.Field("onlyBuyGo", &UnlockButtonUI::onlyBuyGo);
    t.Field("unlockOnlyBuyGo", &UnlockButtonUI::unlockOnlyBuyGo);
    t.Field("priceLb", &UnlockButtonUI::priceLb);
    t.Field("onlyPurchaseGo", &UnlockButtonUI::onlyPurchaseGo);
    t.Field("purchasePriceLb", &UnlockButtonUI::purchasePriceLb);
    t.Field("vipBonusItemUI", &UnlockButtonUI::vipBonusItemUI);
    t.Field("goToEventGo", &UnlockButtonUI::goToEventGo);
    t.Action("OnClickConditionUnlock", &UnlockButtonUI::OnClickConditionUnlock);
    t.Action("OnClickBtnGotoEvent", &UnlockButtonUI::OnClickBtnGotoEvent);
}

// The object's own active state carries the answer to whether there is anything to offer: a row
// exists and the player lacks the hero. The store button is set before the early return, so it
// goes dark together with the rest.
void UnlockButtonUI::SetData(int heroId) {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(heroId);
    Object().SetActive(row && !info.HasHero(heroId));
    onlyPurchaseGo->SetActive(Object().IsSelfActive() && row->purchasePrice > 0);
    if (!Object().IsSelfActive()) return;
    if (row->purchasePrice > 0) purchasePriceLb->SetText(IAPManager::Instance().GetPrice(*row));
    vipBonusItemUI->SetActive(row->vipPoint > 0);
    vipBonusItemUI->SetData(row->vipPoint);
    mapUnlockId = row->mapUnlockId;
    // Closed shows the cover, open shows the price, but an open hero whose price in the game is
    // zero shows neither.
    const bool isOpen = IsForSale(*row);
    const BaseItem price = row->PriceInGame();
    onlyBuyGo->SetActive(isOpen && price.quantity > 0);
    unlockOnlyBuyGo->SetActive(!isOpen);
    priceLb->SetText(PriceText(price));
    PriceButton::Show(priceLb->Object(), price);
    // Has to come after the offers are switched on, because ShowWayToEvent switches them off again
    // when an event gives the hero.
    eventType = EventThatGives(*row);
    ShowWayToEvent();
}

// The event in the row counts only while the rookie days can be entered. Outside them the answer
// is NONE, and the hero is sold like the others.
EventType UnlockButtonUI::EventThatGives(const ShopUnlockHeroItemData& hero) {
    return RookieDays::CanBeEntered() ? static_cast<EventType>(hero.eventType) : EventType::NONE;
}

void UnlockButtonUI::ShowWayToEvent() {
    const bool isInEvent = eventType != EventType::NONE;
    goToEventGo->SetActive(isInEvent);
    if (!isInEvent) return;
    // Nothing here turns the offers on again; the next SetData does that.
    for (const Ref<SceneObject>& other : {onlyBuyGo, unlockOnlyBuyGo, onlyPurchaseGo})
        other->SetActive(false);
}

void UnlockButtonUI::OnClickBtnGotoEvent() {
    if (eventType != EventType::NONE) EventService::GoToEvent(eventType);
}

void UnlockButtonUI::OnClickConditionUnlock() {
    // Map ids count from zero and the player's maps from one, so id 4 is announced as map 5.
    Popups::ShowNotifyPopup(
        LocalizeUtils::GetFormattedText(LocalizeKey::BEAT_MAP_TO_UNLOCK, {mapUnlockId + 1}));
}

// ---- his panel ----

void HeroPanel::Describe(Type<HeroPanel>& t) {
    t.Base<Component>();
    t.Field("textName", &HeroPanel::textName);
    t.Field("textNickName", &HeroPanel::textNickName);
    t.Field("textLevel", &HeroPanel::textLevel);
    t.Field("textMaxLevel", &HeroPanel::textMaxLevel);
    t.Field("lbExpHero", &HeroPanel::lbExpHero);
    t.Field("imgExpHero", &HeroPanel::imgExpHero);
    t.Field("textPower", &HeroPanel::textPower);
    t.Field("imageSplashHero", &HeroPanel::imageSplashHero);
    t.Field("levelUp", &HeroPanel::levelUp);
    t.Field("levelUpPriceLb", &HeroPanel::levelUpPriceLb);
    t.Field("levelUpPriceImg", &HeroPanel::levelUpPriceImg);
    t.Field("unlock", &HeroPanel::unlock);
    t.Field("skillsGo", &HeroPanel::skillsGo);
    t.Field("contentInfoHero", &HeroPanel::contentInfoHero);
    t.Field("swap", &HeroPanel::swap);
    t.Field("skills", &HeroPanel::skills);
    t.Field("skillDetails", &HeroPanel::skillDetails);
    t.Field("listStars", &HeroPanel::listStars);
    t.Field("spriteStars", &HeroPanel::spriteStars);
    t.Field("heroContent", &HeroPanel::heroContent);
    t.Field("runePanels", &HeroPanel::runePanels);
    t.Action("HandleOnClickLevelUp", &HeroPanel::HandleOnClickLevelUp);
    t.Action("ShowSkillsOrNumbers", &HeroPanel::ShowSkillsOrNumbers);
}

// The id is stored first because ShowSkill and ShowExpElement read it from the field. The early
// return also protects ShowExpElement, which uses the hero without a check of its own.
void HeroPanel::SetData(int id) {
    heroId = id;
    const HeroItem* hero = FindHero(heroId);
    if (!hero) return;
    const int most = BuildSettings::Instance().LimitMaxLevelHero;
    textName->SetText(LocalizeUtils::GetHeroName(heroId));
    textNickName->SetText(
        LocalizeUtils::GetText(std::string(LocalizeKey::HERO_NICKNAME) + std::to_string(heroId)));
    // A hero of level 0 is shown as level 1, the same floor that the experience bar and the price
    // use. Below the limit this label shows, from the limit on the other one.
    textLevel->SetText(Format("{0} {1}/{2}", {LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL),
                                              std::max(hero->level, 1), most}));
    textLevel->Object().SetActive(hero->level < most);
    textMaxLevel->Object().SetActive(hero->level >= most);
    textPower->SetText(Wording::Number(DataUtils::GetCombatPowerHero(heroId)));
    imageSplashHero->SetData(heroId, hero->GetSkinSelectedId());
    // Each new filling of the panel goes back to the first skill, whichever was chosen before.
    ShowSkill(0);
    contentInfoHero->SetData(heroId);
    ShowExpElement();
    unlock->SetData(heroId);
    PromotionStars(hero->levelPromote).Show(listStars, spriteStars);
    heroContent->Object().SetActive(hero->IsUnlocked());
    // Runes are worn by unlocked heroes only, so the slots are hidden for the others. What the
    // slots report goes through HandleCallback to the rune panels.
    heroContent->SetData(NO_RUNE, {this, &HeroPanel::HandleCallback}, heroId);
}

void HeroPanel::HandleCallback(RuneReport type, RuneId rune) { runePanels->SetData(type, rune); }

// Gives each card its place before its data, as SetData looks the skill up by that place. The
// panel passes this same method as the callback, so a touch comes back here with the card's index
// and moves the check mark.
void HeroPanel::ShowSkill(int index) {
    for (size_t i = 0; i < skills.size(); ++i) {
        skills[i]->InitData({this, &HeroPanel::ShowSkill}, static_cast<int>(i));
        skills[i]->SetData(heroId, static_cast<int>(i) == index);
    }
    skillDetails->SetText(DataUtils::GetSkillTexts(heroId, index).info);
}

// The next level costs less the more experience the hero has towards it.
void HeroPanel::ShowExpElement() {
    // Experience is kept as a running total, so the bar needs the stretch between two thresholds.
    // With thresholds of 100 and 250 and 160 experience, progress is 60 of 150, the bar is filled
    // to 0.4, and the price is worked out for the remaining 0.6.
    const HeroItem& hero = *FindHero(heroId);
    const int level = std::max(hero.level, 1);
    const bool isHighest = level >= BuildSettings::Instance().LimitMaxLevelHero;
    const float begin = StatsUtils::GetExpHeroUpLevel(level - 1);
    const float way = StatsUtils::GetExpHeroUpLevel(level) - begin;
    // Experience below the threshold of the hero's level gives an empty bar instead of a negative
    // one.
    const float progress = std::max(hero.exp - begin, 0.0f);
    imgExpHero->fill = isHighest ? 1 : progress / way;
    lbExpHero->SetText(isHighest ? "" : Format("{0:0}/{1:0}", {progress, way}));
    // Prices are filed under the level that is reached, hence level + 1. At the highest level
    // there is no row, and the button is hidden below.
    const auto* row =
        isHighest ? nullptr : BaseData::Instance().GetTableRow<TableKind::ShopExpHero>(level + 1);
    if (row) {
        levelUpPrice = StatsUtils::GetHeroUpLevelPrice(row->price, 1 - progress / way);
        levelUpPriceImg->sprite = PathUtils::GetIcon(row->itemBuyType, 0, 0, true);
    }
    levelUpPriceLb->SetText(Wording::Number(levelUpPrice));
    if (row) PriceButton::Show(*levelUp, {0, levelUpPrice, row->itemBuyType});
    levelUp->SetActive(row && hero.IsUnlocked());
}

// Asks at the price that ShowExpElement last worked out, so that has to run whenever level or
// experience change. The purse is checked, then the player is asked, and onLevelUp is called only
// once the shop reports success.
void HeroPanel::HandleOnClickLevelUp() {
    const HeroItem* hero = FindHero(heroId);
    if (!hero) return;
    if (hero->level >= BuildSettings::Instance().LimitMaxLevelHero)
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::POPUP_NOTIFY_MAXLEVELHERO));
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopExpHero>(std::max(hero->level, 1) + 1);
    if (!row || !BaseUser::Instance().MoneyData.RequirePrice({0, levelUpPrice, row->itemBuyType})) return;
    // Id and price are copied because the panel may show another hero by the time the answer
    // comes; the player pays what he was asked for. The row is held by pointer, so the table must
    // outlive the question.
    auto answer = [this, row, id = heroId, price = levelUpPrice](bool isSure) {
        auto give = [this, row, id, price](bool isBought) {
            if (isBought) onLevelUp(int(id), *row, int(price));
        };
        // The purse is checked again, since it may have changed while the question was open.
        if (isSure && BaseUser::Instance().MoneyData.RequirePrice({0, price, row->itemBuyType}))
            ShopService::UpLevelHero(id, price, {this, "UpLevelHero", give});
    };
    Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_UPLEVELHERO),
                       {0, levelUpPrice, row->itemBuyType}, {}, {this, "HandleOnClickLevelUp", answer});
}

// Free below, above and at the right.
static void LeaveMargins(SceneObject& part, float below, float above, float right) {
    // Size and position are relative to a parent that the part is stretched over. With 100 free
    // below, the height shrinks by 100 and the middle moves up by 50, so the upper edge stays
    // where it was.
    RectLayout place = part.Layout();
    place.size = {-right, -below - above};
    place.position = {-right / 2, (below - above) / 2};
    part.SetLayout(place);
}

// Shows skills and numbers together when the parent is higher than 486, and otherwise one of them
// beside a swap button.
void HeroPanel::Frame() {
    constexpr float kNumbers = 238, kSkills = 248, kLower = 14, kSwap = 89;
    const float height = skillsGo->Parent()->Size().y;
    const bool hasRoom = height > kNumbers + kSkills;
    // The swap button's state doubles as the memory of the current layout: it is on exactly when
    // there is no room. Once the two agree, there is nothing to do, so the player's choice between
    // skills and numbers is not undone on each frame.
    if (hasRoom != swap->IsSelfActive()) return;
    swap->SetActive(!hasRoom);
    skillsGo->SetActive(true);
    contentInfoHero->Object().SetActive(hasRoom);
    // At a height of 600 the skills leave 352 free below and keep the upper 248. The numbers leave
    // 376 free above and reach 14 past the lower edge, which makes their 238.
    LeaveMargins(*skillsGo, hasRoom ? height - kSkills : 0, 0, 0);
    LeaveMargins(contentInfoHero->Object(), hasRoom ? -kLower : 0, hasRoom ? height - kNumbers + kLower : 0,
                 hasRoom ? 0 : kSwap);
    // Without room the cards give up 89 at the right for the swap button; moving them by half of
    // that keeps their left edge in place. At least one skill card has to be set.
    SceneObject& cards = *skills.front()->Object().Parent();
    RectLayout place = cards.Layout();
    place.size.x = hasRoom ? 0 : -kSwap;
    place.position.x = place.size.x / 2;
    cards.SetLayout(place);
}

// Takes the skills' state as the truth and sets the numbers to its opposite, so exactly one of
// them shows afterwards.
void HeroPanel::ShowSkillsOrNumbers() {
    const bool showsSkills = !skillsGo->IsSelfActive();
    skillsGo->SetActive(showsSkills);
    contentInfoHero->Object().SetActive(!showsSkills);
}
