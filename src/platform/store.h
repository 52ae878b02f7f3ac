// The platform's store, where players buy with money.
#pragma once
#include "platform/service.h"

struct Store : Service<Store> {
    struct Product {
        std::string id;
        bool isConsumable = true;
        // From here on the store's own words; a store that has none of its own takes title and price as they
        // are given.
        std::string title = {}, priceText = {}, currency = {};
        double price = 0;
    };
    struct Purchase {
        std::string productId, transactionId;
        std::string receipt = {};  // the store's own proof
        std::string buyer = {};    // as `buyer` said when he paid; empty: nobody knows
    };
    enum class State { Ready, Unavailable, NoProducts, UnknownApp };
    static std::unique_ptr<Store> Local();

    virtual void Connect(const std::vector<Product>& catalogue, Callback<State> answer) = 0;
    // None until the store is ready, and for what it does not sell.
    virtual const Product* Find(const std::string& productId) = 0;
    // Ends with `confirmed` or with `failed`.
    virtual void Buy(const std::string& productId) = 0;
    // Whose game it is that is played. The store keeps the answer with each payment.
    std::function<std::string()> buyer;
    // This buyer has paid for it, and the game has not taken it yet.
    virtual bool IsPaymentPending(const std::string&) const { return false; }
    // Its question lies over the game: the player has not decided yet.
    virtual bool IsAsking() const { return false; }
    // Brings back what was bought for good: each comes as confirmed.
    virtual void Restore(Callback<bool> answer) = 0;

    // True when the player has received it. The store delivers all others again: after a restart, or when the
    // game asks.
    std::function<bool(const Purchase&)> confirmed;
    virtual void DeliverPendingPurchases() = 0;
    static constexpr const char* kCancelled = "the player cancelled it";
    // The product and the reason.
    Signal<const std::string&, const std::string&> failed{SignalOption::Isolated};
};
