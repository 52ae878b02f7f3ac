// "everything" in a play: this player has been here for years, and screens have to hold what he has.
#include "data/build_settings.h"
#include "data/player_changed.h"
#include "data/records/runes.h"
#include "engine/play/play.h"
#include "player/base_user.h"
#include "progression/enhancement/tower_enhancement.h"
#include "rewards/reward_utils.h"

// Takes the type first, whereas GiftItem wants id, quantity, type.
static void Give(ItemType type, int id, int quantity) {
    RewardUtils::GiveGifts(GiftItem(id, quantity, type), true, "play");
}

// Tops the bag up to the limit and keeps the runes already there. Counting starts at their number,
// so a full bag gets nothing more.
static void FillBag(RuneData& bag) {
    const BuildSettings& limits = BuildSettings::Instance();
    bag.SetBagSize(limits.LimitMaxInventory);
    // Counts the kinds by the value of None, which holds only while None follows all real kinds in
    // the enum.
    constexpr int kKinds = static_cast<int>(RuneType::None);
    for (int i = bag.GetNumberRunes(); i < limits.LimitMaxInventory; ++i) {
        RuneItem rune(GiftItem(i % kKinds, 1, ItemType::Rune));
        rune.star = limits.LimitMaxStarRune;
        // Starting from an empty bag, the first rune of each kind gets the top level, and the rest
        // run through the levels below it: if the limit were 10, rune 23 past the first kinds
        // would get 3.
        rune.level = i < kKinds ? limits.LimitMaxEnhanceRune : i % limits.LimitMaxEnhanceRune;
        bag.AddRune(rune);
    }
}

PLAY_STEP(everything) {
    BaseUser& user = BaseUser::Instance();
    if (!user.IsDataLoaded()) return "the player's record is not loaded yet";
    ProgressRecord& info = user.ProgressData;
    Give(ItemType::UnlockMapTo, static_cast<int>(info.Maps.size()) - 1, 9);
    Give(ItemType::UnlockEncyclopedia, 0, 1);
    for (HeroItem& hero : info.Heroes) {
        if (hero.id == ConfigStatics::HERO_ID_SKIP) continue;
        Give(ItemType::HeroLevel20, hero.id, 1);
        hero.levelPromote = ConfigStatics::MAX_LEVEL_PROMOTE_HERO;
    }
    Give(ItemType::UnlockAllSkinHero, 0, 1);
    for (int tower = 0; tower < static_cast<int>(kCountOf<UnlockTowerPurpleType>); ++tower)
        Give(ItemType::UnlockTowerPurple, tower, 1);
    for (std::vector<Upgrade>* trees :
         {&info.TowerUpgrades, &info.PowerUpUpgrades, &info.TowerUpgradesPurple})
        for (Upgrade& tree : *trees) {
            // Set before the loop, which takes its bound from tree.level.
            tree.level = ConfigStatics::UPGRADE_MAX_LEVEL;
            for (int place = 0; place < tree.level; ++place) tree.SetItemLevel(place, 5);
        }
    for (TowerType type :
         {TowerType::Archer, TowerType::Barrack, TowerType::Mage, TowerType::Golem, TowerType::Dragon}) {
        // Each stage is raised by as many enhance levels as it has entries in Levels.
        for (TowerStage tower : TowerExtensions::TowersOf(type))
            user.UserTowerEnhanceData.EnhanceLevelOf(type, tower.id)
                .RaiseEnhanceLevel(static_cast<int>(TowerExtensions::Levels(tower).size()));
        TowerExtensions::GrantMasterBonus(type);
    }
    FillBag(user.Accessories.Runes);
    // Walks a copy, because giving a power may change info.Powers during the loop.
    for (const PowerItem& power : std::vector<PowerItem>(info.Powers.begin(), info.Powers.end()))
        Give(ItemType::Power, power.id, 999);
    for (ItemType money :
         {ItemType::Ruby, ItemType::Topaz, ItemType::RuneKey, ItemType::ColosseumCurrency,
          ItemType::ZirozoCoin, ItemType::BronzeHammer, ItemType::SilverHammer, ItemType::GoldHammer})
        Give(money, 0, 9876543);
    Give(ItemType::AutoTicket, 0, 1234);
    // Promotions and upgrade trees were written directly, not given as gifts, so the save is asked
    // for here. The notice to the rest of the game comes last, when everything is in place.
    info.QueueSave();
    PlayerChanged::Run();
    return "";
}
