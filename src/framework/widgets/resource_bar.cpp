/*
 * Copies one snapshot of the player's amounts into whichever counters a screen has. LoadData does
 * the work, on enabling and again through the callback of a running countdown; in between, the bar
 * listens for the resource notification while it is enabled. Energy and auto skill switch between
 * a plain text and a countdown, and the counters that animate gains are told first what time alone
 * has brought.
 */
#include "framework/widgets/resource_bar.h"

#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/device/connectivity.h"
#include "framework/events/notification_center.h"
#include "framework/scene/scene_utils.h"
#include "framework/text/string_utils.h"
#include "framework/widgets/counts_gains.h"
#include "framework/widgets/resource_amounts.h"

REGISTER_COMPONENT(ResourceBar);

void ResourceBar::Describe(Type<ResourceBar>& t) {
    t.Base<Component>();
    t.Field("lbGem", &ResourceBar::lbGem);
    t.Field("lbMileage", &ResourceBar::lbMileage);
    t.Field("lbStar", &ResourceBar::lbStar);
    t.Field("lbStarHard", &ResourceBar::lbStarHard);
    t.Field("starHellLb", &ResourceBar::starHellLb);
    t.Field("crystalLb", &ResourceBar::crystalLb);
    t.Field("runeKeyLb", &ResourceBar::runeKeyLb);
    t.Field("autoScrollLb", &ResourceBar::autoScrollLb);
    t.Field("campaignEnergyLb", &ResourceBar::campaignEnergyLb);
    t.Field("energyNeedsNetwork", &ResourceBar::energyNeedsNetwork);
    t.Field("textDungeonEnergy", &ResourceBar::textDungeonEnergy);
    t.Field("zirozoCoinLb", &ResourceBar::zirozoCoinLb);
    t.Field("bronzeHammerLb", &ResourceBar::bronzeHammerLb);
    t.Field("silverHammerLb", &ResourceBar::silverHammerLb);
    t.Field("goldHammerLb", &ResourceBar::goldHammerLb);
    t.Field("powerUpLbs", &ResourceBar::powerUpLbs);
    // The action bears the same key that OnEnable subscribes to, so both have to change together.
    t.Action(PushKeyConstants::UPDATE_RESOURCE, &ResourceBar::UpdateResource);
    t.Action("OnClickBtnCrystal", &ResourceBar::OnClickBtnCrystal);
    t.Action("OnClickBtnGem", &ResourceBar::OnClickBtnGem);
    t.Action("OnClickBtnStamina", &ResourceBar::OnClickBtnStamina);
    t.Action("OnClickBtnMileage", &ResourceBar::OnClickBtnMileage);
    t.Action("OnClickBtnAutoScroll", &ResourceBar::OnClickBtnAutoScroll);
    t.Action("ShowInfoOfRuneKey", &ResourceBar::ShowInfoOf<ItemType::RuneKey>);
    t.Action("ShowInfoOfGodCoin", &ResourceBar::ShowInfoOf<ItemType::ZirozoCoin>);
    t.Action("ShowInfoOfBronzeHammer", &ResourceBar::ShowInfoOf<ItemType::BronzeHammer>);
    t.Action("ShowInfoOfSilverHammer", &ResourceBar::ShowInfoOf<ItemType::SilverHammer>);
    t.Action("ShowInfoOfGoldHammer", &ResourceBar::ShowInfoOf<ItemType::GoldHammer>);
}

void ResourceBar::OnEnable() {
    NotificationCenter::DefaultCenter().AddObserver(this, PushKeyConstants::UPDATE_RESOURCE);
    // Amounts may have changed while the bar was disabled and not listening, so it reads them at
    // once.
    LoadData();
}
void ResourceBar::OnDisable() {
    NotificationCenter::DefaultCenter().RemoveObserver(this, PushKeyConstants::UPDATE_RESOURCE);
}

void ResourceBar::GoToShop(int index, int subIndex) { SceneUtils::GoToShop(index, subIndex); }

void ResourceBar::LoadData() {
    // Calling an empty std::function would throw. Until somebody has set Read, the labels keep the
    // text they have.
    if (!ResourceAmounts::Read) return;
    const ResourceAmounts amounts = ResourceAmounts::Read();
    // A missing label is skipped, so a screen needs to set only the counters that it shows.
    auto write = [](const Ref<Label>& label, std::string text) {
        if (label) label->SetText(std::move(text));
    };
    // The countdown gets LoadData as its callback, so the bar can read new amounts and start the
    // next countdown from them.
    auto count = [this](TimeRemainUI& label, int64_t seconds, const std::string& format) {
        label.SetTimeRemain(seconds, format, {}, TimeRemainFormatType::HHMMSS, {},
                            {this, &ResourceBar::LoadData});
    };
    auto rest = [](TimeRemainUI& label, std::string text) {
        // A countdown left from an earlier load would otherwise go on writing over the plain text,
        // for instance after the energy has filled up.
        label.StopUpdateTimeRemain();
        label.SetText(std::move(text));
    };
    // The quantity is a running total since the program began, so it replaces the old value
    // instead of being added. Labels outside a CountsGains are passed over.
    auto noteRegained = [](const Component* shown, int quantity) {
        if (CountsGains* counter = shown ? shown->Object().GetInParents<CountsGains>() : nullptr)
            counter->regained = quantity;
    };
    // Both totals are handed over before any label changes, so a counter that sees a higher number
    // already knows which part of it is no gain.
    noteRegained(campaignEnergyLb.Get(), amounts.regainedEnergy);
    noteRegained(textDungeonEnergy.Get(), amounts.regainedDungeonEnergy);
    write(lbGem, StringUtils::PurseToString(amounts.Ruby));
    write(lbMileage, StringUtils::PurseToString(amounts.Mileage));
    write(lbStar, amounts.stars[0]);
    write(lbStarHard, amounts.stars[1]);
    write(starHellLb, amounts.stars[2]);
    write(crystalLb, StringUtils::PurseToString(amounts.Topaz));
    write(runeKeyLb, StringUtils::PurseToString(amounts.RuneKey));
    // Stops at the shorter of the two lists, so surplus labels keep their text and surplus items
    // are not shown.
    for (size_t i = 0; i < powerUpLbs.size() && i < amounts.powerItems.size(); ++i)
        write(powerUpLbs[i], StringUtils::PurseToString(amounts.powerItems[i]));
    if (campaignEnergyLb) {
        std::string energy = Wording::Number(amounts.campaignEnergy);
        // Zero and below show the bare number. With 7 points and 90 seconds to go, the format is
        // "7 ({0})" and the time takes the place of {0}.
        if (amounts.secondsToEnergy <= 0)
            rest(*campaignEnergyLb, energy);
        else
            count(*campaignEnergyLb, amounts.secondsToEnergy, energy + " ({0})");
        // Only a negative time brings up the notice; at 0 it is hidden. A screen that sets
        // campaignEnergyLb must set energyNeedsNetwork too, with a label inside, as neither is
        // checked here.
        energyNeedsNetwork->SetActive(amounts.secondsToEnergy < 0);
        if (amounts.secondsToEnergy < 0)
            energyNeedsNetwork->GetInChildren<Label>()->SetText(std::string(Connectivity::WhyNoDate().title));
    }
    write(textDungeonEnergy, StringUtils::PurseToString(amounts.dungeonEnergy));
    if (autoScrollLb) {
        // The order decides what is shown: owning it for good outranks a rental, and a rental
        // outranks tickets. With 3600 seconds rented and 5 tickets the time is shown, and the
        // tickets appear once less than a second is left.
        if (amounts.hasAutoSkill)
            rest(*autoScrollLb, LocalizeUtils::GetText(LocalizeKey::INFINITE));
        else if (amounts.secondsOfAutoSkill < 1)
            rest(*autoScrollLb, StringUtils::PurseToString(amounts.autoSkillTickets));
        else
            count(*autoScrollLb, amounts.secondsOfAutoSkill, {});
    }
    write(zirozoCoinLb, StringUtils::PurseToString(amounts.zirozoCoins));
    write(bronzeHammerLb, StringUtils::PurseToString(amounts.bronzeHammers));
    write(silverHammerLb, StringUtils::PurseToString(amounts.silverHammers));
    write(goldHammerLb, StringUtils::PurseToString(amounts.goldHammers));
}
