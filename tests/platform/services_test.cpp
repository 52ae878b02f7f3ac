#include <gtest/gtest.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include <thread>

#include "engine/core/app.h"
#include "framework/device/file_utils.h"
#include "platform/account.h"
#include "platform/ads.h"
#include "platform/analytics.h"
#include "platform/cloud.h"
#include "platform/local/cloud_world.h"
#include "platform/remote_config.h"
#include "platform/store.h"

namespace {

struct ServicesTest : Referable, testing::Test {
    World world;
    std::string heard;

    void Frame() { world.RunFrame(World::kStep); }
    std::string Heard() { return std::exchange(heard, ""); }
    // Notes a name when the answer comes.
    template <class... Args>
    Callback<Args...> Note(const char* name) {
        return {this, name, [this, name](Args...) { (heard += name) += " "; }};
    }
    CloudDatabase::Answer NoteState(const char* name) {
        return {this, name, [this, name](CloudDatabase::State state, const Json&) {
                    heard += name + std::to_string(static_cast<int>(state)) + " ";
                }};
    }
    void AskAgain(CloudDatabase::State, const Json&) {
        heard += "asked ";
        CloudDatabase::Instance().Read({"/again"}, {this, &ServicesTest::AskAgain});
    }
};

TEST_F(ServicesTest, AnswersComeInTheNextFrameAndInOrder) {
    std::thread([this] {
        Answers::Add([this] { heard += "thread "; });
    }).join();  // heard as soon as anybody asks
    CloudDatabase::Instance().Read({"/a"}, NoteState("a"));
    CloudDatabase::Instance().Read({"/again"}, {this, &ServicesTest::AskAgain});
    Answers::Add([] { throw std::runtime_error("a failing answer does not stop the others"); });
    {
        struct Screen : Referable {
            void OnAnswer(bool) { ADD_FAILURE() << "a closed screen hears nothing"; }
        } closed;
        CloudDatabase::Instance().Update({{"/a", 1}}, {&closed, &Screen::OnAnswer});
    }
    CloudFunctions::Instance().Call("time", {}, Note<const CloudFunctions::Result&>("function"));
    EXPECT_EQ(Heard(), "");
    Frame();
    EXPECT_EQ(Heard(), "thread ");
    Frame();
    EXPECT_EQ(Heard(), "a1 asked function ");
    Frame();
    EXPECT_EQ(Heard(), "asked ");
}

TEST_F(ServicesTest, OfflineEveryQuestionIsAnsweredOnce) {
    CloudWorld::Instance().hasNetwork = false;
    auto& database = CloudDatabase::Instance();
    const int listener = database.Listen({"/a"}, NoteState("listen"));
    database.StopListening(database.Listen({"/a"}, NoteState("stopped")));
    RemoteConfig::Instance().Fetch(0, Note<RemoteConfig::State>("config"));
    Account::Instance().SignIn(Account::Provider::GamesService, "", Note<Account::SignedIn>("account"));
    GamesService::Instance().Authenticate(true, Note<bool>("games"));
    Store::Instance().Connect({{"gems"}}, Note<Store::State>("store"));
    Store::Instance().failed += Note<const std::string&, const std::string&>("refused");
    Store::Instance().Buy("gems");
    AdNetwork::Instance().happened += Note<const AdNetwork::Event&>("no-ad");
    AdNetwork::Instance().Show(AdFormat::RewardedVideo, "video", "gift");
    Analytics::Instance().Start(Note<bool>("analytics"));
    world.Start(FileUtils::IDownloadFile("http://localhost/map", nullptr, [this](const std::string& reason) {
        heard += "(" + reason + ") ";
    }));
    Frame(), Frame();
    EXPECT_EQ(Heard(),
              "no-ad analytics (there is no connection) listen2 config account games store refused ");
    Frame();
    EXPECT_EQ(Heard(), "");
    database.StopListening(listener);
}

TEST_F(ServicesTest, APackageIsFetchedOnceForEachVersion) {
    struct Server final : Downloads {
        int asked = 0;
        void Get(const std::string& address, Callback<const Result&> answer) override {
            Answers::Add(answer, GetNow(address));
        }
        Result GetNow(const std::string& address) override {
            return {address != "gone", std::to_string(++asked)};
        }
    };
    Downloads::Use(std::make_unique<Server>());
    App::dataFolder = std::filesystem::temp_directory_path() / ("packages" + std::to_string(getpid()));
    for (const char* address : {"maps", "gone"})
        world.Start(FileUtils::IDownAssetBundle(
            7, address, "1", [this](int index) { heard += std::to_string(index) + " "; },
            [this](const std::string& reason) { heard += reason; }));
    Frame();
    EXPECT_EQ(Heard(), "7 Download Error: gone");
    EXPECT_EQ(FileUtils::LoadAssetBundle("maps", "1"), "1");
    EXPECT_EQ(FileUtils::LoadAssetBundle("maps", "2"), "3");
    FileUtils::SafeDeleteDir(std::exchange(App::dataFolder, ""));
    Downloads::Use(nullptr);
}

}  // namespace
