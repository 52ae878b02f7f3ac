// Everything that the player has a number of, to compare before and after a purchase.
#pragma once
#include <map>

#include "data/records/special_item.h"
#include "player/base_user.h"

// The constructor takes a snapshot of the player's counts under text names. Two snapshots can be
// compared whole with operator==, or an earlier one can be moved on with Add and then compared
// with a later one.
struct Holdings {
    std::map<std::string, int> amounts;

    Holdings() {
        const BaseUser& user = BaseUser::Instance();
        const Money& money = user.MoneyData;
        using enum ItemType;
        const std::pair<ItemType, double> counted[] = {
            {Ruby, money.Ruby()},
            {Topaz, money.Topaz()},
            {Mileage, money.Mileage()},
            {RuneKey, money.RuneKey()},
            {AutoTicket, money.AutoTicket()},
            {ColosseumCurrency, money.ColosseumCoin()},
            {ZirozoCoin, money.ZirozoCoin()},
            {BronzeHammer, money.BronzeHammer()},
            {SilverHammer, money.SilverHammer()},
            {GoldHammer, money.GoldHammer()},
            {CampaignEnergy, user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN)},
            {Rune, user.Accessories.Runes.GetNumberRunes()}};
        for (const auto& [type, amount] : counted) amounts[ToText(type)] = static_cast<int>(amount);
        for (const PowerItem& power : user.ProgressData.Powers)
            amounts[NameOf({power.id, 0, Power})] = power.quantity;
    }
    // Powers share one ItemType, so their id is appended to keep them apart. For other types the
    // id is dropped: runes of id 1 and id 3 add to the same count.
    static std::string NameOf(const BaseItem& item) {
        return ToText(item.type) + (item.type == ItemType::Power ? std::to_string(item.id) : "");
    }
    // Throws std::out_of_range for a type that the constructor does not count.
    int Of(ItemType type) const { return amounts.at(ToText(type)); }
    // Heroes, looks and towers are no numbers: they are passed over.
    void Add(const std::vector<GiftItem>& gifts) {
        // Asking contains first matters, because operator[] would create an entry for a hero and
        // the snapshots would then differ by their keys.
        for (const GiftItem& gift : gifts)
            if (amounts.contains(NameOf(gift))) amounts[NameOf(gift)] += gift.quantity;
    }
    bool operator==(const Holdings&) const = default;
    friend void PrintTo(const Holdings& holdings, std::ostream* out) {
        for (const auto& [name, amount] : holdings.amounts) *out << name << '=' << amount << ' ';
    }
};
