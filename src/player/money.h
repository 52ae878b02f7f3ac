// Everything that the player can spend, and the stars that he has earned.
#pragma once
#include "data/item.h"
#include "player/saved_record.h"

class Money final : public SavedRecord<Money> {
  public:
    Money();
    static void Describe(Type<Money>& t);
    void InitData() override;
    void InsertData(const Money& loaded) override;
    void RefreshData() override;

    // Setting one tells quests and counters what was spent; the caller has it saved.
    double Ruby() const { return ruby; }
    double Topaz() const { return topaz; }
    double RuneKey() const { return runeKey; }
    double Mileage() const { return mileage; }
    int ColosseumCoin() const { return colosseumCoin; }
    int AutoTicket() const { return autoTicket; }
    int RookieMedal() const { return rookieMedal; }
    int ZirozoCoin() const { return zirozoCoin; }
    int BronzeHammer() const { return bronzeHammer; }
    int SilverHammer() const { return silverHammer; }
    int GoldHammer() const { return goldHammer; }
    void SetRuby(double value);
    void SetTopaz(double value);
    void SetRuneKey(double value);
    void SetMileage(double value);
    void SetColosseumCoin(int value);
    void SetAutoTicket(int value);
    void SetRookieMedal(int value);
    void SetZirozoCoin(int value);
    void SetBronzeHammer(int value);
    void SetSilverHammer(int value);
    void SetGoldHammer(int value);
    // The same when he has gained some: from then on he has had his first ones.
    void SetRuneKeyAfterGain(double number);

    // ---- stars: earned in all, and left for upgrades ----
    int Star() const { return star; }
    int NightmareStar() const { return nightmareStar; }
    int HellStar() const { return hellStar; }
    int StarsLeft = 0;
    int NightmareStarsLeft = 0;
    int HellStarsLeft = 0;
    // Counts them anew from the maps and the upgrades.
    void RecountStars();
    // Spent on upgrades.
    int NormalStarsSpent() const;
    int NightmareStarsSpent() const;
    int HellStarsSpent() const;

    bool CanPay(const BaseItem& price) const;
    // The same; who cannot is told so and shown the way to the shop. With a callback it is the callback that
    // opens it: whether he wants to, the tab and the tab within.
    bool RequirePrice(const BaseItem& price, const Callback<bool, int, int>& openShop = {},
                      std::string_view source = {});
    // He could not pay at a place that named itself: that `source`, and the id of the price.
    static inline Signal<std::string_view, int> lacked;

    bool canClaimRewardDiscord = false;
    bool isClaimedRewardDiscord = false;

  private:
    // None for what is no money.
    std::optional<double> GetBalance(ItemType type) const;

    double ruby = 0, topaz = 0, runeKey = 0, mileage = 0;
    bool isInitRuneKey = false;
    int colosseumCoin = 0, autoTicket = 0, rookieMedal = 0, zirozoCoin = 0;
    int bronzeHammer = 0, silverHammer = 0, goldHammer = 0;
    int star = 0, nightmareStar = 0, hellStar = 0;

  public:
    // ---- nobody calls these at present ----
    void SetNightmareStar(int value);
    void SetHellStar(int value);
    void SetMileagePoint(double point);  // nothing was spent
    // What the towers that he has unlocked have asked for.
    int GetHellStarUnlockTowerPurple() const;
};
