/*
 * Decides which skills a hero may learn and runs the page where he learns them or takes his points
 * back. CanLearn is the one rule, shared by the badges, the button and the learning itself, while
 * WhyNotLearnt puts a refusal into words. The page keeps a hero and a chosen skill, and SetData
 * draws everything from these two and the hero's record. Learning and resetting change the record
 * and then go through SaveAndTell, which saves, redraws and tells the rest of the game.
 */
#include "progression/heroes/hero_skills.h"

#include "data/base_data.h"
#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/player_changed.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"
#include "engine/canvas/touch_delay.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popups.h"
#include "framework/sound/sound_manager.h"
#include "player/base_user.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(ContentSkillHero);

// The argument is the skill as it stands, before the step: level 0 asks for hero level 0, level 1
// for 5, and level 3 for 15.
int LevelToLearn(const Skill& skill) { return 5 * skill.level; }

// An index without a skill gives false. A hero of level 12 with a point left can raise a skill
// from 2, which asks for 10, but not one from 3, which asks for 15.
bool CanLearn(const HeroItem& hero, int index) {
    const Skill* skill = hero.GetSkill(index);
    return skill && hero.SkillPointsLeft() > 0 &&
           skill->level < BuildSettings::Instance().LimitMaxSkillHero && hero.level >= LevelToLearn(*skill);
}

static std::string WhyNotLearnt(const HeroItem& hero, int index) {
    // The skill is dereferenced without a test, so the index must belong to a skill of this hero.
    const Skill& skill = *hero.GetSkill(index);
    if (CanLearn(hero, index)) return "";
    // The order picks the reason that matters: a full skill needs no points, and without points
    // the level does not matter yet. What is left at the end can only be a hero level that is too
    // low. An empty text means that nothing stands in the way.
    if (skill.level >= BuildSettings::Instance().LimitMaxSkillHero)
        return LocalizeUtils::GetText(LocalizeKey::LIMIT_LEVEL);
    if (hero.SkillPointsLeft() < 1) return LocalizeUtils::GetText("hero/no_skill_points");
    return LocalizeUtils::GetFormattedText(LocalizeKey::POPUP_NOTIFY_REQUIRE_LEVEL, {LevelToLearn(skill)});
}

// -1: none.
static int FirstToLearn(const HeroItem& hero) {
    // The first missing skill ends the search, so a hero's skills have to be numbered from 0
    // without a gap.
    for (int i = 0; hero.GetSkill(i); ++i)
        if (CanLearn(hero, i)) return i;
    return -1;
}

bool CanLearnAny(const HeroItem& hero) { return FirstToLearn(hero) >= 0; }

void ContentSkillHero::Describe(Type<ContentSkillHero>& t) {
    t.Base<ITabContentHeroInfo>();
    t.Field("lbSkillPoint", &ContentSkillHero::lbSkillPoint);
    t.Field("skillDetails", &ContentSkillHero::skillDetails);
    t.Field("skillWait", &ContentSkillHero::skillWait);
    t.Field("btnTrain", &ContentSkillHero::btnTrain);
    t.Field("btnResetSkill", &ContentSkillHero::btnResetSkill);
    t.Field("textRequireUnlock", &ContentSkillHero::textRequireUnlock);
    t.Field("listSkill", &ContentSkillHero::listSkill);
    t.Action("LearnSkill", &ContentSkillHero::LearnSkill);
    t.Action("OnClickBtnResetSkill", &ContentSkillHero::OnClickBtnResetSkill);
}

void ContentSkillHero::OnWake() {
    for (size_t i = 0; i < listSkill.size(); ++i)
        listSkill[i]->InitData({this, &ContentSkillHero::OnChange}, static_cast<int>(i));
}

void ContentSkillHero::SetData(int id) {
    const HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(id);
    if (!hero) return;
    // Only a change of hero moves the choice, to the first skill he can learn or else to 0. For
    // the same hero it stays, so a redraw after learning keeps the card chosen. As heroId starts
    // at -1, the first real hero counts as a change.
    if (std::exchange(heroId, id) != id) indexSkill = std::max(FirstToLearn(*hero), 0);
    for (const Ref<SkillHeroItemUI>& card : listSkill) card->SetData(heroId, card->index == indexSkill);
    const DataUtils::SkillTexts chosen = DataUtils::GetSkillTexts(heroId, indexSkill);
    skillWait->SetText(chosen.cooldown.empty()
                           ? ""
                           : LocalizeUtils::GetText(LocalizeKey::skill_cooldown) + " " + chosen.cooldown);
    const int points = hero->SkillPointsLeft();
    const Skill& skill = *hero->GetSkill(indexSkill);
    // Only the missing level is added to the description, since it tells what to work towards. The
    // other reasons are put on the button alone.
    const bool waitsForLevel = points > 0 && hero->level < LevelToLearn(skill) &&
                               skill.level < BuildSettings::Instance().LimitMaxSkillHero;
    const std::string whyNot = WhyNotLearnt(*hero, indexSkill);
    skillDetails->SetText(waitsForLevel ? chosen.info + "\n" + whyNot : chosen.info);
    lbSkillPoint->SetText(LocalizeUtils::GetFormattedText("hero/skill_points", {points}));
    ButtonLook::Of(*btnTrain).whyNot = whyNot;
    // The button stays for a hero without points as long as he can still gain levels, and then
    // carries the reason. It goes once he has neither points nor levels to come.
    btnTrain->SetActive(hero->IsUnlocked() &&
                        (points > 0 || hero->level < BuildSettings::Instance().LimitMaxLevelHero));
    // A hero has as many points as levels above the first when none are spent. At level 10, 9
    // points left means nothing to reset, while 7 means that two are in use.
    ButtonLook::Of(*btnResetSkill).whyNot =
        points < hero->level - 1 ? "" : LocalizeUtils::GetText("popup/nothing_to_reset");
    btnResetSkill->SetActive(hero->IsUnlocked());
    PriceButton::Show(btnResetSkill->Object(), {0, gemResetSkill, ItemType::Ruby});
    textRequireUnlock->SetActive(!hero->IsUnlocked());
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::HeroSkill, CanLearnAny(*hero));
}

void ContentSkillHero::OnChange(int index) {
    // Set before SetData, which leaves the index alone because the hero is the same.
    indexSkill = index;
    SetData(heroId);
}

void ContentSkillHero::LearnSkill() {
    HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(heroId);
    // The rule is tested again at the click, whatever the button showed. It also proves that the
    // skill exists, which the increment below relies on.
    if (!hero || !CanLearn(*hero, indexSkill)) return;
    TouchDelay::BeginForClicked();
    ++hero->GetSkill(indexSkill)->level;
    SoundManager::Instance().PlayUISound(UI_SOUND::SKILL_SELECT);
    SaveAndTell();
}

TEXT_VALUE(reset_skill_price, ContentSkillHero::gemResetSkill);

void ContentSkillHero::OnClickBtnResetSkill() {
    const BaseItem price(0, gemResetSkill, ItemType::Ruby);
    if (!BaseUser::Instance().MoneyData.RequirePrice(price)) return;
    Popups::Ask(QuestionKind::Loses,
                LocalizeUtils::GetText("popup/require_reset_skills") + "\n" + Popups::PriceLine(price),
                {this, &ContentSkillHero::ResetSkills}, LocalizeUtils::GetText("button/reset"));
}

void ContentSkillHero::ResetSkills(bool isSure) {
    const BaseItem price(0, gemResetSkill, ItemType::Ruby);
    HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(heroId);
    // The price is tested a second time because the rubies may have been spent while the question
    // was open. Nothing is reset or paid until the store service answers yes.
    if (!isSure || !hero || !BaseUser::Instance().MoneyData.RequirePrice(price)) return;
    auto reset = [this, hero, price](bool isBought) {
        if (!isBought) return;
        hero->ResetAllLevelSkill();
        RewardUtils::PayPrice(price, true, AnalyticsConstants::hero_reset_skill, std::to_string(heroId));
        SaveAndTell();
    };
    ShopService::ResetSkill(heroId, gemResetSkill, {this, "ResetSkill", reset});
}

void ContentSkillHero::SaveAndTell() {
    BaseUser::Instance().ProgressData.QueueSave();
    PlayerChanged::Run();
    SetData(heroId);
    // HeroScene listens for this event and runs UpdateUI, which redraws the cards and panel and
    // fills the open page once more. The record must therefore be changed before SaveAndTell is
    // called.
    PostEvent(this, EventID::RefreshHeroItem, heroId);
}
