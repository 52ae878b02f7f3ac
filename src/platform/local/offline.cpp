// The services of a device without any network: every question is answered, by "not reached".
#include "platform/account.h"
#include "platform/ads.h"
#include "platform/analytics.h"
#include "platform/cloud.h"
#include "platform/store.h"

namespace {

// Listen and NewKey draw on the same counter, so a listener's number never returns within a key:
// after Listen has given 1, NewKey gives "offline2". The count begins anew with each object, and 0
// is never handed out.
struct OfflineDatabase final : CloudDatabase {
    void Read(const Query&, Answer answer) override { Answers::Add(answer, State::Failed, Json()); }
    int Listen(const Query&, Answer answer) override {
        // The number has to stand in the list before the callback looks for it there.
        listening.push_back(++last);
        // The number is copied into the callback because the counter may have moved on by the time
        // it runs.
        Answers::Add(Callback<>(this, "listen", [this, answer, listener = last] {
            // Erasing is also the test: it yields 0 when StopListening has already taken the
            // number out, and then no answer is given. Otherwise the number goes now, so a
            // listener hears of the failure once and is not told again.
            if (std::erase(listening, listener)) answer(State::Failed, Json());
        }));
        return last;
    }
    void StopListening(int listener) override { std::erase(listening, listener); }
    void Update(const Json&, Callback<bool> answer) override { Answers::Add(answer, false); }
    std::string NewKey() override { return "offline" + std::to_string(++last); }

    std::vector<int> listening;
    int last = 0;
};

struct OfflineFunctions final : CloudFunctions {
    void Call(const std::string&, const Json&, Callback<const Result&> answer) override {
        // Only the error is set; the other members of the result keep their defaults.
        Answers::Add(answer, Result{.error = kUnavailable});
    }
};

struct OfflineConfig final : RemoteConfig {
    void Fetch(double, Callback<State> answer) override { Answers::Add(answer, State::Failed); }
    // This answer carries no state, so whoever waits for it goes on just as after a fetch that
    // worked; only Fetch tells of the failure.
    void Activate(Callback<> answer) override { Answers::Add(answer); }
    std::string Text(const std::string&) override { return ""; }
};

struct OfflineDownloads final : Downloads {
    void Get(const std::string&, Callback<const Result&> answer) override {
        Answers::Add(answer, Result{.error = "there is no connection"});
    }
};

struct OfflineAccount final : Account {
    // Agrees with SignIn, which always fails: nobody is ever signed in, and so SignOut has nothing
    // to undo.
    std::optional<User> Current() override { return std::nullopt; }
    void SignIn(Provider, const std::string&, Callback<SignedIn> answer) override {
        Answers::Add(answer, SignedIn::Failed);
    }
    void SignOut() override {}
};

struct OfflineGames final : GamesService {
    void Authenticate(bool, Callback<bool> answer) override { Answers::Add(answer, false); }
    std::optional<Player> LocalPlayer() override { return std::nullopt; }
    void ServerAuthCode(bool, Callback<const std::string&> answer) override {
        Answers::Add(answer, std::string());
    }
    void LoadAchievements(Callback<const std::vector<Achievement>&> answer) override {
        Answers::Add(answer, std::vector<Achievement>());
    }
    void ReportProgress(const std::string&, double, Callback<bool> answer) override {
        Answers::Add(answer, false);
    }
    void ShowAchievements() override {}
};

struct OfflineStore final : Store {
    void Connect(const std::vector<Product>&, Callback<State> answer) override {
        Answers::Add(answer, State::Unavailable);
    }
    // Null for each product, even those passed to Connect, so callers have to check before they
    // use it.
    const Product* Find(const std::string&) override { return nullptr; }
    // There is no callback to answer, so the outcome goes out through the failed signal. The
    // capture copies the id, as the caller's string may be gone when the callback runs.
    void Buy(const std::string& productId) override {
        Answers::Add(
            Callback<>(this, "buy", [=, this] { failed(productId, "the store cannot be reached"); }));
    }
    void Restore(Callback<bool> answer) override { Answers::Add(answer, false); }
};

// Load and Show take no callback, so both report through happened, one event for each call.
// IsReady stays false to match, since no load ever succeeds.
struct OfflineAds final : AdNetwork {
    void Start(const std::string&, Callback<bool> answer) override { Answers::Add(answer, false); }
    void Load(AdFormat format, const std::string& unit) override { Fail(Event::LoadFailed, format, unit); }
    bool IsReady(AdFormat, const std::string&) override { return false; }
    void Show(AdFormat format, const std::string& unit, const std::string&) override {
        Fail(Event::ShowFailed, format, unit);
    }
    void Hide(AdFormat, const std::string&) override {}
    // The event is built with its own copy of the unit before it is queued, so nothing in it
    // depends on the caller's arguments. Load for unit "a" thus ends in one LoadFailed event with
    // unit "a" and kNoNetwork.
    void Fail(Event::Kind kind, AdFormat format, const std::string& unit) {
        const Event event{.kind = kind, .format = format, .unit = unit, .error = kNoNetwork};
        Answers::Add(Callback<>(this, "fail", [=, this] { happened(event); }));
    }
};

// Events and properties are dropped, not stored for a later connection.
struct OfflineAnalytics final : Analytics {
    void Start(Callback<bool> answer) override { Answers::Add(answer, false); }
    void Event(const std::string&, const std::vector<Parameter>&) override {}
    void SetUserId(const std::string&) override {}
    void SetProperty(const std::string&, const std::string&) override {}
    void SetCrashKey(const std::string&, const std::string&) override {}
};

}  // namespace

// The types above are hidden in this file, so these functions are the one way to get them. Each
// call makes a new object, which the caller owns. Another file that defines the same functions
// cannot be linked beside this one.
std::unique_ptr<CloudDatabase> CloudDatabase::Local() { return std::make_unique<OfflineDatabase>(); }
std::unique_ptr<CloudFunctions> CloudFunctions::Local() { return std::make_unique<OfflineFunctions>(); }
std::unique_ptr<RemoteConfig> RemoteConfig::Local() { return std::make_unique<OfflineConfig>(); }
std::unique_ptr<Downloads> Downloads::Local() { return std::make_unique<OfflineDownloads>(); }
std::unique_ptr<Account> Account::Local() { return std::make_unique<OfflineAccount>(); }
std::unique_ptr<GamesService> GamesService::Local() { return std::make_unique<OfflineGames>(); }
std::unique_ptr<Store> Store::Local() { return std::make_unique<OfflineStore>(); }
std::unique_ptr<AdNetwork> AdNetwork::Local() { return std::make_unique<OfflineAds>(); }
std::unique_ptr<Analytics> Analytics::Local() { return std::make_unique<OfflineAnalytics>(); }
