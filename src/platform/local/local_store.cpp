// A store that sells whatever the game lists, at the price that the game proposes, and takes no money.
//
//     set store ask|confirm|cancel|fail|late     ask: he is asked; late: confirmed after the next start
#include <fmt/format.h>

#include <filesystem>

#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "platform/local/cloud_world.h"
#include "platform/local/local_sheet.h"
#include "platform/store.h"

namespace {

struct StoreSwitch : Referable {
    enum { Ask, Confirm, Cancel, Fail, Late };
    int state = Ask;
};

// On the device it keeps what is "pending", paid and not yet taken by the game, and what is "owned" for good.
class LocalStore final : public Store {
  public:
    void Connect(const std::vector<Product>& catalogue, Callback<State> answer) override {
        auto tell = [this, catalogue, answer](bool isReached) {
            if (!isReached) return answer(State::Unavailable);
            // The catalogue is taken over only when the store is reached; until then Find knows no
            // product and a purchase is refused.
            products = catalogue;
            for (Product& product : products) {
                if (product.title.empty()) product.title = product.id;
                product.currency = "USD";
                product.priceText = fmt::format("${:.2f}", product.price);
            }
            answer(products.empty() ? State::NoProducts : State::Ready);
            // Comes after the answer, so the game hears the state of the store before purchases
            // left from earlier arrive.
            DeliverPendingPurchases();
        };
        CloudWorld::Instance().Reach({this, "connect", tell});
    }

    // The pointer leads into products and is good only until the next Connect replaces the list.
    const Product* Find(const std::string& productId) override {
        auto found =
            std::find_if(products.begin(), products.end(), [&](auto& each) { return each.id == productId; });
        return found == products.end() ? nullptr : &*found;
    }

    void Buy(const std::string& productId) override {
        // Sets the flag and tests its old value in one step. It stays set until Pay or Refuse
        // clears it; this early refusal must leave it alone, as it belongs to the purchase that is
        // running.
        if (std::exchange(isBusy, true))
            return Answers::Add(
                Callback<>(this, "busy", [=, this] { failed(productId, "another purchase is running"); }));
        CloudWorld::Instance().Reach(
            {this, "buy", [=, this](bool isReached) { Offer(productId, isReached); }});
    }

    bool IsAsking() const override { return isAsking; }
    bool IsPaymentPending(const std::string& productId) const override {
        const Json pending = Kept("pending");
        for (const auto& [transaction, product] : pending.items()) {
            const std::string payer = BuyerOf(transaction);
            // A payment noted without a buyer counts for whoever is playing; otherwise only the
            // one who paid sees it as pending.
            if (product == productId && (payer.empty() || payer == Buyer())) return true;
        }
        return false;
    }

    void DeliverPendingPurchases() override {
        // A copy, because Deliver erases from the kept object while this loop runs.
        const Json pending = Kept("pending");
        for (const auto& [transaction, product] : pending.items()) Deliver({product, transaction});
    }

    void Restore(Callback<bool> answer) override {
        auto tell = [this, answer](bool isReached) {
            // Here the product is the key and the transaction the value, the reverse of "pending".
            // Deliver hands these to the game again but stops before saving if they are no longer
            // pending.
            const Json owned = isReached ? Kept("owned") : Json::object();
            for (const auto& [product, transaction] : owned.items()) Deliver({product, transaction});
            answer(isReached);
        };
        CloudWorld::Instance().Reach({this, "restore", tell});
    }

  private:
    std::string Buyer() const { return buyer ? buyer() : ""; }
    static std::string BuyerOf(const std::string& transaction) {
        return Kept("buyers").value(transaction, "");
    }
    // Gives a reference into the device's state, so changes through it are kept in memory at once
    // but reach the disk only with SaveDeviceState. A missing or wrongly typed entry becomes an
    // empty object.
    static Json& Kept(const char* name) {
        Json& kept = CloudWorld::Instance().DeviceState()[name];
        if (!kept.is_object()) kept = Json::object();
        return kept;
    }

    void Offer(const std::string& productId, bool isReached) {
        // The switch is read once and captured by decide, so changing it while the sheet is open
        // does not alter this purchase.
        const int state = World::Instance().Service<StoreSwitch>().state;
        const Product* product = Find(productId);
        if (!isReached) return Refuse(productId, "the store cannot be reached");
        if (!product) return Refuse(productId, "the store does not sell it");
        if (Kept("owned").contains(productId)) return Refuse(productId, "it is owned already");
        if (state == StoreSwitch::Fail) return Refuse(productId, "the payment was declined");
        auto decide = [=, this](bool isConfirmed) {
            isAsking = false;
            isConfirmed ? Pay(productId, state == StoreSwitch::Late) : Refuse(productId, kCancelled);
        };
        // Cancel has been asked for by the switch, confirm and late both count as a yes; fail was
        // refused above.
        if (state != StoreSwitch::Ask) return decide(state != StoreSwitch::Cancel);
        isAsking = true;
        LocalSheet::Show(LoadScene("LocalStore", World::Instance().Root()), product->title,
                         product->priceText, {this, "decide", decide});
    }

    void Refuse(const std::string& productId, const std::string& reason) {
        // Cleared before the game is told, so that it may start another purchase from within
        // failed.
        isBusy = false;
        failed(productId, reason);
    }

    // Notes the purchase on the device before the game hears of it. If the game stops in between,
    // the entry in "pending" is still there to be delivered later.
    void Pay(const std::string& productId, bool isLate) {
        Json& state = CloudWorld::Instance().DeviceState();
        // A whole copy, so that a failed save takes back the counter and all the entries together.
        const Json before = state;
        const int number = state.value("purchases", 0) + 1;
        state["purchases"] = number;
        // Two devices may sell something at the same moment.
        const size_t device = std::hash<std::string>()(
            App::dataFolder.empty() ? "" : std::filesystem::absolute(App::dataFolder).string());
        // Time, running number and the lowest 24 bits of the folder's hash, which are at most six
        // hex digits, make up the name.
        const std::string transaction = fmt::format(
            "local-{}-{}-{:x}", CloudWorld::Now().time_since_epoch().count(), number, device & 0xffffff);
        const Purchase purchase{productId, transaction};
        Kept("pending")[transaction] = productId;
        Kept("buyers")[transaction] = Buyer();
        // Only what lasts is noted as owned. Offer refuses what stands there, so a consumable must
        // stay out to be sold again.
        if (const Product* product = Find(productId); product && !product->isConsumable)
            Kept("owned")[productId] = purchase.transactionId;
        if (!CloudWorld::Instance().SaveDeviceState()) {
            state = before;
            return Refuse(productId, "it cannot be noted on this device");
        }
        isBusy = false;
        // A late purchase is left in "pending" and reaches the game with the next
        // DeliverPendingPurchases, which Connect also calls.
        if (!isLate) Deliver(purchase);
    }

    void Deliver(Purchase purchase) {
        const Json order = {{"orderId", purchase.transactionId}, {"productId", purchase.productId}};
        // JSON is packed as text within JSON: the order is the text under "json", and that object
        // is the text under "Payload". A reader has to parse three times to reach the orderId.
        purchase.receipt = Json{{"Payload", Json{{"json", order.dump()}}.dump()}}.dump();
        purchase.buyer = BuyerOf(purchase.transactionId);
        // The order matters: the game is asked first, and only its yes removes the entry. With no
        // handler or a no, the purchase stays pending and is offered again. For one restored and
        // taken long ago the erase finds nothing, and there is nothing to save.
        if (!confirmed || !confirmed(purchase) || !Kept("pending").erase(purchase.transactionId)) return;
        const Product* product = Find(purchase.productId);
        // The buyer of a lasting product is kept, since a later Restore delivers it again and
        // looks him up.
        if (!product || product->isConsumable) Kept("buyers").erase(purchase.transactionId);
        CloudWorld::Instance().SaveDeviceState();
    }

    std::vector<Product> products;
    bool isBusy = false, isAsking = false;
};

}  // namespace

std::unique_ptr<Store> Store::Local() { return std::make_unique<LocalStore>(); }

PLAY_SWITCH(store) {
    std::string reason;
    // As the choice becomes the state, the words must keep the order of the enum.
    World::Instance().Service<StoreSwitch>().state =
        ChooseWord(words[0], {"ask", "confirm", "cancel", "fail", "late"}, reason);
    return reason;
}
