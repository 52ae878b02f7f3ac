// Whatever lies on a device and in the cloud when somebody signs in, and whatever he does then: each game is
// still somewhere, he owns what he has paid for, once, and nobody gets what another has paid for. Whoever
// adds a way into an account or out of it adds a row.
#include <nlohmann/json.hpp>

#include "cloud/cloud_test.h"
#include "cloud/ownership.h"
#include "framework/text/text_codec.h"

namespace {

enum class Here { NewGame, Map3, Map30, HisBefore, Ades, BoughtByAde };
enum class There { Nothing, Same, Older, Newer, Another };
struct Way {
    const char* name;
    const char* answer;  // when he is asked which game he wants
    const char* steps;
    bool isHisInTheEnd = true;  // the game in hand
    bool isDeleted = false, isLost = false;
};
void PrintTo(const Way& way, std::ostream* out) { *out << way.name; }
constexpr const char* kHome = "\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1";
const Way kWays[] = {
    {"PlaysOn", "device/go_on", "won 4\nwait 1"},
    {"TakesTheOther", "cloud/go_on", "won 4\nwait 1"},
    {"WantsNeither", "neither", "won 4\nwait 1"},
    {"Saves", "device/go_on", "tap player\nuntil save\nwait 0.3\ntap save\ntap yes\nwait 1\nback"},
    {"Restores", "cloud/go_on", "tap player\nuntil restore\nwait 0.3\ntap restore\ntap yes\nwait 0.2 HOME"},
    {"BringsTheOtherBack", "cloud/go_on", "EARLIER"},
    {"SignsOut", "device/go_on",
     "won 8\nwait 1\ntap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\nwait "
     "0.2 HOME",
     false},
    {"BuysAndSignsOut", "device/go_on",
     "buy ruby1\nwait 1\ntap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\n"
     "wait 0.2 HOME",
     false},
    {"Deletes", "device/go_on", "tap player\nuntil delete\nwait 0.3\ntap delete\ntap yes\nwait 0.5", false,
     true},
    {"LosesTheDevice", "device/go_on", "wait 0.1", true, false, true},
};

struct OwnershipTest : CloudTest, testing::WithParamInterface<std::tuple<Here, There, Way>> {
    static constexpr int kPack = 550;

    static std::string Pack(const Json& copy) {
        return StringCompressor::CompressString(JsonTree::Print(copy));
    }
    // The game in hand, as somebody else might have saved it.
    static Json Copy() {
        Player().Lineage.Update();
        return Json::parse(Player().CopyForCloud());
    }
    static Lineage LineageOf(const std::string& packed) {
        return BaseUser::LineageOf(StringCompressor::DecompressString(packed));
    }
    static void AddPurchase(Json& copy) {
        copy["sh"]["41"]["bought elsewhere"] = "ruby1";
        for (auto [record, count] : {std::pair{"sh", "07"}, {"13", "13"}})
            copy[record][count] = copy[record].value(count, 0) + 1;
        copy["mo"]["g"] = copy["mo"]["g"].get<double>() + kPack;
    }
    void GoHome() { Do(kHome + 1); }
    bool wasAsked = false;
    // Signs in as whoever the games service knows, and answers.
    void SignInAs(const std::string& name, const std::string& answer) {
        Play::Set("account " + name);
        Auth::Instance().SignInGoogle();
        Frames(60);
        wasAsked = SSSceneManager::Instance().IsSceneActive("RequirePopupBackupScene");
        if (wasAsked) Do("tap RequirePopupBackupScene/" + answer + "\nwait 0.5");
        if (SSSceneManager::Instance().IsSceneActive("RequirePopupScene")) Do("tap yes\nwait 0.5");
        Frames(60);
        const SSSceneManager& scenes = SSSceneManager::Instance();
        if (scenes.IsShowLoading() || !scenes.IsSceneActive("WorldMap")) GoHome();
    }
    void SignOut() {
        Do(std::string(
               "tap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\nwait 0.2") +
           kHome);
    }

    std::vector<Lineage> AllGames(const std::string& account) {
        Player().Lineage.Update();
        std::vector<Lineage> games{Player().Lineage};
        for (const std::string& drawer : {std::string(), account})
            if (const std::string copy = BaseUser::CopyInDrawer(drawer); !copy.empty())
                games.push_back(BaseUser::LineageOf(copy));
        for (const Lineage& game : GamesInCloud(account)) games.push_back(game);
        return games;
    }
    std::vector<Lineage> GamesInCloud(const std::string& account) {
        std::vector<Lineage> games;
        for (const char* place : {"/users-backup/", "/users-backup-kept/"}) {
            const Json stored = Stored(place + account);
            const std::string text = stored.is_string() ? stored.get<std::string>() : "";
            for (std::string_view packed : Words(text)) games.push_back(LineageOf(std::string(packed)));
        }
        return games;
    }
    static bool Lives(const Lineage& game, const std::vector<Lineage>& all) {
        return std::ranges::any_of(all, [&](const Lineage& other) {
            const Kin kin = other.To(game);
            return kin == Kin::Same || kin == Kin::Newer;
        });
    }
};

TEST_P(OwnershipTest, EveryGameFindsItsPlayer) {
    const auto& [here, there, way] = GetParam();
    Open("WorldMap");
    Do("set store confirm\nset offers held\nwait 1");
    if (here == Here::Map3) Do("won 3");
    if (here == Here::Map30) Do("won 30\nbuy ruby1\nwait 0.5");
    if (here >= Here::HisBefore) {
        Do("won 3");
        SignInAs(here == Here::HisBefore ? "Ben" : "Ade", "device/go_on");
        Do(here == Here::Ades ? "won 5" : "won 5\nbuy ruby1\nwait 0.5");
        SignOut();
        Do(here == Here::Ades ? "won 6" : "won 6\nbuy ruby1\nwait 0.5");
    }
    const Lineage device = (Copy(), Player().Lineage);

    // What Ben has in the cloud.
    const std::string ben = "u" + [] {
        Play::Set("account Ben");
        uint64_t hash = 14695981039346656037u;
        for (char c : std::string("Ben")) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
        char text[17];
        std::snprintf(text, sizeof text, "%016lx", hash);
        return std::string(text);
    }();
    Json copy = Copy();
    Json& days = copy["13"]["1"];
    if (there == There::Older && !days.empty()) days.erase(std::prev(days.end()));
    if (there == There::Newer) days["elsewhere"] = 1, AddPurchase(copy);
    if (there == There::Another)
        copy["13"]["0"] = "another game", days = {{"elsewhere", 1}}, AddPurchase(copy);
    copy["ui"]["i"] = ben;
    Put("/users-backup/" + ben, there == There::Nothing ? Json("") : Json(Pack(copy)));
    const Lineage cloud = LineageOf(Pack(copy));

    SignInAs("Ben", way.answer);
    Player().Lineage.Update();
    const bool isIn = Auth::IsUserLoggedIn, isPlayed = isIn && Player().Lineage.IsSameGame(device),
               hasBought = Player().Lineage.purchases > device.purchases;
    std::string steps = way.steps;
    if (steps == "EARLIER") {
        Do("tap player\nwait 0.5");
        const bool isShown = Play::FindShown("earlier") != nullptr;
        if (wasAsked) EXPECT_TRUE(isShown) << "it says that the other one is there";
        steps =
            wasAsked ? "tap earlier\nuntil RequirePopupBackupScene\nwait 0.5\ntap cloud/go_on HOME" : "back";
    }
    if (const size_t home = steps.find(" HOME"); home != std::string::npos) steps.replace(home, 5, kHome);
    if (isIn) Do(steps);
    if (way.isDeleted && isIn) {
        if (SSSceneManager::Instance().IsSceneActive("RequirePopupScene"))
            Do("tap no\nwait 0.2");  // the earlier game stays
        GoHome();
    }
    Frames(60);

    const std::vector<Lineage> all = way.isLost ? GamesInCloud(ben) : AllGames(ben);
    const bool isAdopted = Player().Lineage.IsSameGame(device);
    if (!way.isLost || isAdopted) EXPECT_TRUE(Lives(device, all)) << "the game that was on the device";
    if (there != There::Nothing && !way.isDeleted) EXPECT_TRUE(Lives(cloud, all)) << "the game in the cloud";
    EXPECT_EQ(Player().AccountData.token_id, isIn && way.isHisInTheEnd ? ben : "");
    // All rubies were bought.
    const double paid =
        BuildSettings::Instance().InitialGem + kPack * static_cast<double>(Player().ShopData.CountReceived());
    EXPECT_EQ(Player().MoneyData.Ruby(), paid);
    if (isPlayed && !hasBought && here != Here::NewGame && way.name == std::string_view("SignsOut"))
        EXPECT_EQ(Player().Lineage.map, std::max(device.map, 8)) << "it goes on where it was";
    if (here == Here::BoughtByAde && there == There::Nothing) EXPECT_FALSE(isPlayed && isIn);
    if (isIn && way.isHisInTheEnd)
        EXPECT_EQ(Player().ShopData.HasReceived("bought elsewhere"),
                  there == There::Newer || there == There::Another);
}

constexpr const char *kHere[] = {"NewGame", "Map3", "Map30", "HisBefore", "Ades", "BoughtByAde"},
                     *kThere[] = {"Nothing", "Same", "Older", "Newer", "Another"};
INSTANTIATE_TEST_SUITE_P(Each, OwnershipTest,
                         testing::Combine(testing::Values(Here::NewGame, Here::Map3, Here::Map30,
                                                          Here::HisBefore, Here::Ades, Here::BoughtByAde),
                                          testing::Values(There::Nothing, There::Same, There::Older,
                                                          There::Newer, There::Another),
                                          testing::ValuesIn(kWays)),
                         [](const auto& info) {
                             return std::string(kHere[static_cast<int>(std::get<0>(info.param))]) + "And" +
                                    kThere[static_cast<int>(std::get<1>(info.param))] +
                                    std::get<2>(info.param).name;
                         });

}  // namespace
