/*
 * Gives the rest of the game a view of the loaded player without handing out his records. Begin
 * installs two things: one PlayerView object for single questions, and a function that fills the
 * counters of resources. Both go to BaseUser::Instance() each time they are asked and cache
 * nothing, so an answer is as fresh as the records. The questions only read, while gathering the
 * counters may first credit energy that has become due.
 */
#include "player/player_answers.h"

#include "data/player_view.h"
#include "framework/widgets/resource_amounts.h"
#include "player/base_user.h"
#include "player/energy_wait.h"

namespace {

const ProgressRecord& PlayerProgress() { return BaseUser::Instance().ProgressData; }
const ShopData& PlayerShop() { return BaseUser::Instance().ShopData; }

// Has no fields of its own, so one constant object serves everybody, whichever records are loaded.
struct LoadedPlayer final : PlayerView {
    int GetTowerUpgradeLevel(UpgradeType tree) const override {
        return PlayerProgress().GetTowerUpgradeLevel(static_cast<int>(tree));
    }
    int GetTowerUpgradeItemLevel(UpgradeType tree, int index) const override {
        return PlayerProgress().GetTowerUpgrade(static_cast<int>(tree)).GetItemLevel(index);
    }
    int GetTowerUpgradeStarPurpleLevel(UpgradeType tree) const override {
        return PlayerProgress().GetTowerUpgradeStarPurpleLevel(static_cast<int>(tree));
    }
    int GetTowerUpgradePurpleItemLevel(UpgradeType tree, int index) const override {
        return PlayerProgress().GetTowerUpgradePurple(static_cast<int>(tree)).GetItemLevel(index);
    }
    int GetPowerUpItemLevel(int powerItem, int index) const override {
        return PlayerProgress().GetPowerUpUpgrade(powerItem).GetItemLevel(index);
    }

    // A hero missing from the records comes back as a default Hero, not as an error.
    Hero GetHero(int heroId) const override {
        const HeroItem* saved = PlayerProgress().GetHeroItem(heroId);
        if (!saved) return {};
        Hero hero{saved->level, saved->levelPromote, saved->GetSkinSelectedId()};
        // Place 0 takes the active skill and the later places the passive ones, as GetSkill counts
        // them. A place for which he has no skill keeps its default.
        for (int i = 0; i < static_cast<int>(hero.skillLevels.size()); ++i)
            if (const Skill* skill = saved->GetSkill(i))
                hero.skillLevels[static_cast<size_t>(i)] = skill->level;
        return hero;
    }

    // Copies id, star and level, so the caller holds no pointers to the runes themselves.
    std::vector<Rune> GetHeroRunes(int heroId) const override {
        std::vector<Rune> runes;
        for (const RuneItem* rune : BaseUser::Instance().Accessories.Runes.GetHeroRunes(heroId))
            runes.push_back({rune->id, rune->star, rune->level});
        return runes;
    }

    bool HasHero(int heroId) const override { return PlayerProgress().HasHero(heroId); }
    // The hero whom no screen shows and those who come with the game are never in that list, so
    // they cannot make this false.
    bool HasAllHeroes() const override { return PlayerProgress().GetLockedHeroes().empty(); }
    bool HasSkin(ItemType type) const override { return PlayerProgress().HasSkin(type); }
    bool IsMapWon(int mapId) const override { return PlayerProgress().IsMapWon(mapId); }

    bool HasMembership() const override { return PlayerShop().MembershipData.CheckMembershipOpen(); }
    bool HasPurpleTower(int id) const override { return PlayerShop().HasPurpleTower(id); }
    std::optional<GiftItem> GetItemSelected(std::string_view key) const override {
        return PlayerShop().GetItemSelected(std::string(key));
    }
    std::vector<GiftItem> GetBundlePicks(BundleWithPicks bundle) const override {
        // This bundle keeps a list of finished items. The special one keeps bare hero ids, which
        // become items of one hero each, and any other bundle gives the chosen rune order, or
        // nothing while none is chosen.
        if (bundle == BundleWithPicks::Winning) return PlayerShop().ListGiftsSelectedWinning();
        std::vector<GiftItem> picks;
        if (bundle == BundleWithPicks::Special)
            for (int hero : PlayerShop().HeroSelectedSpecial) picks.emplace_back(hero, 1, ItemType::Hero);
        else if (PlayerShop().RuneBattleOrderSelected)
            picks.push_back(*PlayerShop().RuneBattleOrderSelected);
        return picks;
    }
};

ResourceAmounts ReadAmounts() {
    BaseUser& user = BaseUser::Instance();
    const Money& money = user.MoneyData;
    EnergyUserData& energy = user.EnergyUserData;
    // Has to come before the counts are read: when the wait is over, the regained energy is
    // credited first, so the number below already includes it. At the maximum there is no wait to
    // look at.
    if (!energy.IsEnergyMax(EnergyType::CAMPAIGN) && energy.SecondsToNextEnergy(EnergyType::CAMPAIGN) <= 0)
        energy.GiveRegainedEnergy();
    const AutoSkillData& autoSkill = user.ProgressData.autoSkillData;
    ResourceAmounts amounts;
    amounts.Ruby = static_cast<float>(money.Ruby());
    amounts.Topaz = static_cast<float>(money.Topaz());
    amounts.RuneKey = static_cast<float>(money.RuneKey());
    amounts.Mileage = static_cast<float>(money.Mileage());
    amounts.stars = {std::to_string(money.Star()), std::to_string(money.NightmareStar()),
                     std::to_string(money.HellStar())};
    // Keeps the order of the list, so the place of a quantity is the id of its god power.
    for (const PowerItem& item : user.ProgressData.Powers) amounts.powerItems.push_back(item.quantity);
    amounts.campaignEnergy = energy.GetEnergy(EnergyType::CAMPAIGN);
    // Asks for one more than he holds: with 7 in hand, the seconds until the 8th. At the maximum
    // the field keeps its default.
    if (!energy.IsEnergyMax(EnergyType::CAMPAIGN))
        amounts.secondsToEnergy = EnergyWait::SecondsToCampaignEnergy(amounts.campaignEnergy + 1);
    amounts.dungeonEnergy = energy.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ);
    amounts.regainedEnergy = energy.Regained(EnergyType::CAMPAIGN);
    amounts.regainedDungeonEnergy = energy.Regained(EnergyType::DAILY_DUNGEON_TOPAZ);
    amounts.hasAutoSkill = autoSkill.isUnlocked;
    amounts.secondsOfAutoSkill = autoSkill.TimeRemainAuto();
    amounts.autoSkillTickets = money.AutoTicket();
    amounts.zirozoCoins = money.ZirozoCoin();
    amounts.bronzeHammers = money.BronzeHammer();
    amounts.silverHammers = money.SilverHammer();
    amounts.goldHammers = money.GoldHammer();
    return amounts;
}

}  // namespace

void PlayerAnswers::Begin() {
    // Static, because its address is handed on and must stay valid after this method returns.
    static const LoadedPlayer player;
    PlayerView::SetCurrent(&player);
    ResourceAmounts::Read = ReadAmounts;
}
