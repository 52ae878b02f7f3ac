// What the game can own, give and sell. The numbers stand in tables and in saved records.
#pragma once
#include "engine/core/enum_names.h"

// Lists the types by name, and a name without a number takes the one after its neighbour: Ruby is
// 0, Power 1, Hero 7, Rune 12 and ClearData 28, until StarNormal starts again at 33. Because the
// numbers are stored, a name put in or taken out in the middle would shift all behind it up to the
// next written number, and old records would then mean other things. Order counts too: the
// colosseum loader drops a price row by the range FlashSaleColosseumModeBundle1 to
// FlashSaleColosseumModeBundle8, 195 to 202, so no unrelated type may come between them.
ENUM(ItemType, None = -1, Ruby, Power, SaleBundle, CrystalMineLevel, UpLevelHero, Enemy, Tower, Hero, Quest,
     Topaz, TournamentElo, UnlockEncyclopedia, Rune, TournamentEnergy, RewardVideo, UnlockMap, UnlockMapTo,
     RuneKey, CustomItem, RuneResetTimeFree, RuneClearAll, Invest, Vip, Mileage, ResetNewDay,
     CrystalMineStorage, TimeEndSaleBundleChampion, ResetBackupRestore, ClearData, StarNormal = 33,
     StarNightmare, StarHell, UnlockTowerPurple, UnlockLog, RandomKey = 40, RandomGem, RandomCrystal,
     SetTimeInDaySeconds = 49, HeroSelectedSpecial = 51, LuciusSkin = 57, DaenaSkin, LydiaSkin, GaleSkin,
     LuciusSkinDragon, DaenaSkinDragon, LydiaSkinDragon, GaleSkinDragon, AldrychSkinDragon, AzarishSkinCosmic,
     ZanniaSkinDarkFire, DaenaSkinHalloween, VirenSkinHalloween, ElduinSkinSengoku, ZanniaSkinSengoku,
     AzarishSkinSengoku, GraldurSkinCrimsonKnight, GaleSkinCrimsonKnight, LuciusSkinOrderOfLight,
     AldrychSkinOrderOfLight, MelaenaSkinEternalFrost, GraldurSkinSanta, ElduinSkinCrimsonKnight,
     LydiaSkinKimono, AzarishSkinNewYear, GiftRandom, UnlockLogInit, CampaignEnergy = 94, Stamina,
     SaleBundleHero = 97, Growth, InvestBig, SalePromotion, WeekBundle, BattlePassPremium, StarterPack,
     ExpertPack, DailyDungeonTopazEnergy, Membership, HalloweenEnergy = 132, HalloweenCandy,
     HalloweenBattlePassPremium, HalloweenBundle, BlackFriday, BlackFridayInvestPremium,
     BlackFridayInvestNormal, ShopSkinBundle, ChristmasEnergy, ChristmasCurrency, ChristmasBattlePassPremium,
     ChristmasBundle, NewYearEnergy, NewYearCurrency, NewYearBattlePassPremium, NewYearBundle,
     ColosseumCurrency, PieceHero, SkinHero, ColosseumPassPremium, UnlockAllHero, UnlockAllSkinHero,
     ResetPromoteLevelAllHero, ResetColosseumData, AutoTicket, EventColosseumBundle1 = 158,
     EventColosseumBundle2, EventColosseumBundle3, EventSummerBundle1, EventSummerBundle2, EventSummerBundle3,
     EventSummerBundle4, EventSummerBundle5, EventSummerBundle6, EventSummerSaleSkin,
     EventFlashSaleNewRuneBundle1, EventFlashSaleNewRuneBundle2, EventFlashSaleNewRuneBundle3, RookieMedal,
     EventRookieRushBundleDay1, EventRookieRushBundleDay2, EventRookieRushBundleDay3,
     EventRookieRushBundleDay4, EventRookieRushBundleDay5, EventRookieRushBundleDay6, ZirozoCoin,
     BronzeHammer, SilverHammer, GoldHammer, BronzeChest, SilverChest, GoldChest, ToGBundle1, ToGBundle2,
     ToGBundle3, ToGBundle4, EventRookieRushFlashSale, HeroLevel20, EventToGBundle1, EventToGBundle2,
     EventToGBundle3, HeroSkinOffer, FlashSaleColosseumModeBundle1, FlashSaleColosseumModeBundle2,
     FlashSaleColosseumModeBundle3, FlashSaleColosseumModeBundle4, FlashSaleColosseumModeBundle5,
     FlashSaleColosseumModeBundle6, FlashSaleColosseumModeBundle7, FlashSaleColosseumModeBundle8,
     ReinhardSkinFlashSale, ColosseumPass1Premium, SaleDragonBundle, ArrelySkinSwimSuit1 = 1000,
     ArrelySkinSwimSuit2, ZanniaSkinSwimSuit, DaenaSkinSwimSuit, VirenSkinSwimSuit, ZivadoSkinSwimSuit,
     MelaenaSkinSwimSuit, AzarishSkinSwimSuit, ElduinSkinOrderOfLight, AldrychSkinSwimSuit, GaleSkinSwimSuit,
     ReinhardSkinOrderOfLight, ReinhardSkinOrderOfLightPremium)

// The id of a custom item: a reward that becomes other items when it is given.
ENUM(SpecialItemType, Rune5Star, RandomRune3Star, RandomRune4Star, RandomRune5Star, SelectedRune5Star,
     SelectedRune4Star, ItemPack, Rune3Power3Wisdom = 15, SelectedRune5StarLevel5, SelectedRune5StarLevel10,
     Rune4StarPower, SecretChest, SelectedRune5StarLevel15, RandomRune6Star = 22, SelectedHero,
     SelectedRune6Star, SelectedSkin, SelectedRune6StarLevel20, SelectedHeroLevel20, SelectedHeroPiece,
     SelectedBronzeHammer, SelectedSilverHammer, SelectedGodHammer, None)
