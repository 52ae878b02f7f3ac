// A player who signs in, and a look behind the cloud's back. It is Monday, ten o'clock, in season 81.
#pragma once
#include <set>

#include "cloud/auth.h"
#include "cloud/player_cloud.h"
#include "data/text/localize_utils.h"
#include "framework/scene/scene_manager.h"
#include "home/frame_clock_test.h"
#include "platform/local/cloud_world.h"

struct CloudTest : FrameClockTest {
    void TearDown() override {
        Play::Set("offers due");
        FrameClockTest::TearDown();
    }
    static BaseUser& Player() { return BaseUser::Instance(); }
    static PlayerCloud& Database() { return PlayerCloud::Instance(); }

    // The server's own view, past its rules and switches.
    Json OnServer(const CloudWorld::Work& work) {
        const auto seen = std::make_shared<Json>();  // a slow cloud answers later
        auto hear = [seen](const std::optional<Json>& value) { *seen = value.value(); };
        CloudWorld::Instance().Ask(work, {nullptr, "test", hear});
        Frames(3);
        return *seen;
    }
    Json Stored(const std::string& path) {
        return OnServer([&](CloudTree& file) { return file.Read({path}); });
    }
    void Put(const std::string& path, const Json& value) {
        OnServer([=](CloudTree& file) { return file.Write(path, value), Json(); });
    }

    // Keeps the notices that show meanwhile.
    std::set<std::string> notices;
    void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            world.RunFrame(World::kStep, 1);
            if (SSSceneManager::Instance().IsSceneActive("NotifyPopupScene"))
                notices.insert(Play::ShownText(*SSSceneManager::Instance().GetRoot("NotifyPopupScene")));
        }
    }
    bool WasTold(std::string_view key) { return notices.contains(LocalizeUtils::Translate(key)); }

    void OpenAccount() {
        Open("WorldMap");
        Do("tap player\nuntil BackupRestorePopupScene");
    }
    void SignIn() {
        OpenAccount();
        Do("tap sign_in\nuntil save\nwait 0.5");
    }
};
