// What was paid for, won or redeemed in another game and comes along to the one in hand.
#pragma once
#include "player/shop/shop_data.h"

// All of it, but of its money no more than is `left` there: what was spent is spent. The answer is how much
// has come. It is noted here, too, and no more may come along from this one.
Purse TakeReceipts(const ShopData& from, const ShopData::Receipts& missing, const Purse& left);

// What a purchase brings, by its product. The shop answers.
struct ProductContents {
    std::set<int> heroes;
    int rubies = 0, rubiesForHero = 0;  // in place of each hero whom he has
};
inline ProductContents (*contentsOfProduct)(const std::string& productId) = nullptr;
