// What a season pays the player in one of its modes: once, and through the first of his devices that asks.
//
// Before a device asks, it writes down what it would get. So nothing is lost with an answer that does not
// arrive, or with a game that ends before it has paid: the prize comes to the map of the world as soon as the
// cloud answers again, whatever his other devices have made of the ranking meanwhile.
#pragma once
#include "cloud/cloud_claim.h"
#include "data/item.h"
#include "engine/core/type.h"

struct SeasonPrize {
    std::string name;              // no other prize of his account has it
    std::string mode;              // the key of its text
    std::vector<GiftItem> gifts;   // with chests that are opened when they are paid
    std::string source, sourceId;  // where analytics count it
    static void Describe(Type<SeasonPrize>& t);

    bool IsPaid() const;
    // What he has not had of it. A clock that ran ahead may have ended the season before, at a worse place;
    // and a game that has been in two accounts may have won in both, but has its prize once.
    std::vector<GiftItem> Unpaid() const;
    // How many prizes whose names begin so this game has had in the account that has brought it most.
    static int MostOfOneAccount(std::string_view kind);
    void Claim(Callback<ClaimHolder> answer) const;
    // Who has it; when this device once took it and heard no answer, it is paid now.
    void PayIfClaimedHere(Callback<ClaimHolder> answer) const;
    // Answers what he gets. The caller has all of it saved to the disk within the same frame.
    std::vector<GiftItem> Give() const;

    // By the same `id` a player always finds the same in them.
    static std::vector<GiftItem> OpenChests(const std::vector<GiftItem>& gifts, const std::string& id);

    // By which this device knows it.
    std::string Id() const;
    std::string Text() const;
};
