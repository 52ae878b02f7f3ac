/*
 * Opens the game's popups in a small world and works them as a player would, with touches at
 * screen positions and the back key. Time passes in Frames alone, where thirty frames are half a
 * second, so the counts stand for waits: for a popup to open, to leave, or for its time to run
 * out. Answers arrive through one shared callback that appends to a string, which the tests
 * compare and empty. Many popups use the same scene, so the tests also watch that a late close or
 * touch doesn't hit the next one.
 */
#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "framework/popups/common_popups.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "player/rune_data.h"
#include "rewards/item_view.h"

namespace {

// A manager that opens nothing at the start, so the current screen is "" until a test opens a
// popup.
struct EmptyGame : SSSceneManager {
    static void Describe(Type<EmptyGame>& t) { t.Base<SSSceneManager>(); }
    void OnFirstSceneLoad() override {}
};

// The popups as they are in the game, touched by a finger.
struct PopUpsTest : testing::Test {
    World world;
    // Answers add up with a space after each, so a popup that answered twice would show as "yes
    // yes ".
    std::string answers;
    Callback<bool> answer{nullptr, "answer", [this](bool isOk) { answers += isOk ? "yes " : "no "; }};

    void SetUp() override {
        // Fixed, because some touches are given as plain positions on a screen of this size.
        Screen::SetSize({1280, 720});
        world.Create("Boot").Add<EmptyGame>();
        // One frame lets the manager start before its loading overlay is taken away.
        Frames(1);
        SSSceneManager::Instance().HideLoading();
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) world.RunFrame(World::kStep);
    }
    // Presses and releases in the middle of the control, both before the next frame, then lets
    // frames pass, by default enough for a popup to leave. A failed ASSERT ends this method but
    // not the test that called it.
    void Tap(const char* name, int frames = 40) {
        SceneObject* control = world.Find(name);
        ASSERT_TRUE(control) << name;
        ASSERT_TRUE(control->IsActive()) << name;
        // The rectangle is in the control's own space; its canvas turns the centre into a place on
        // the screen.
        Vec2 place = control->GetInParents<Canvas>()->ToScreen(*control).Apply(control->LocalRect().Center());
        Touches::Move(0, place, true);
        Touches::Move(0, place, false);
        Frames(frames);
    }
    std::string TextOf(const char* name) {
        const SceneObject* label = world.Find(name);  // none between two popups
        return label ? label->Get<Label>()->Text() : "";
    }
};

TEST_F(PopUpsTest, AnswerOnceWhenTheyHaveGone) {
    struct Case {
        const char* name;
        std::function<void()> open;
        const char* button;  // none: the back key
        const char* answers;
    } cases[] = {
        {"question", [&] { Popups::ShowQuestion("Really?", answer); }, "yes", "yes "},
        {"question", [&] { Popups::ShowQuestion("Really?", answer); }, "no", "no "},
        {"question", [&] { Popups::ShowQuestion("Really?", answer); }, nullptr, "no "},
        {"notice", [&] { Popups::ShowNotifyButtonPopup("So it is.", "", "", answer); }, "ok", "yes "},
        {"notice", [&] { Popups::ShowNotifyButtonPopup("So it is.", "", "", answer); }, nullptr, "no "},
        {"buying", [&] { Popups::AskToBuy("Buy?", BaseItem(0, 3, ItemType::Ruby), answer); }, "yes", "yes "},
    };
    for (const Case& c : cases) {
        c.open();
        Frames(40);
        // Opening alone must not answer.
        EXPECT_EQ(answers, "") << c.name;
        if (c.button) Tap(c.button);
        // Pressed in every case: without a button it's what closes the popup, and after a button
        // it must not add a second answer.
        Touches::PressBack();
        Frames(40);
        // Emptied in the same step, so that the next case starts without answers.
        EXPECT_EQ(std::exchange(answers, ""), c.answers) << c.name;
        EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), "") << c.name;
    }
}

TEST_F(PopUpsTest, WhatIsLostIsRedAndNoSecondTouchInHastePays) {
    struct Case {
        QuestionKind kind;
        const char* face;
        const char* answers;  // of a finger that touches the same place again after half a second
    } cases[] = {{QuestionKind::Loses, "UI/button_red_face", ""},
                 {QuestionKind::Spends, "UI/button_green_face", ""},
                 {QuestionKind::Plain, "UI/button_green_face", "yes "}};
    auto touch = [&](Vec2 place) {
        Touches::Move(0, place, true);
        Touches::Move(0, place, false);
        Frames(1);
    };
    for (const Case& c : cases) {
        constexpr Vec2 kYes{773, 432};
        // The first touch, before the question is there. The one after the thirty frames stands
        // for the same finger tapping on: Loses and Spends ignore it, Plain takes it as a yes.
        touch(kYes);
        Popups::Ask(c.kind, "Really?", answer);
        Frames(30);
        EXPECT_EQ(world.Find("yes")->FindByName("face")->Get<Image>()->sprite->name, c.face);
        touch(kYes);
        Frames(100);
        EXPECT_EQ(std::exchange(answers, ""), c.answers) << c.face;
        // Closes the question where the touch was ignored. That answers no, which isn't part of
        // the case, hence the clear below.
        Touches::PressBack();
        Frames(100);
        answers.clear();
    }
}

TEST_F(PopUpsTest, AVideoIsOfferedAsOnAllButtons) {
    Popups::AskForFasterBattle(answer);
    Frames(30);
    SceneObject& yes = *world.Find("yes");
    // Blue sets a video apart from the green of Plain and Spends and the red of Loses.
    EXPECT_EQ(yes.FindByName("face")->Get<Image>()->sprite->name, "UI/button_blue_face");
    EXPECT_EQ(yes.FindByName("label")->Get<Label>()->Text(), "<sprite=UI/video> Watch");
}

TEST_F(PopUpsTest, BetweenTwoOfThemNothingBelowCanBeTouched) {
    // The answer to the first question opens the second, so there's a gap between the two.
    const Callback<bool> ask(nullptr, "ask", [&](bool) { Popups::ShowQuestion("Sure?", answer); });
    Popups::ShowQuestion("Really?", ask);
    Frames(60);
    // A single frame, so that the loop below sees the gap from its beginning.
    Tap("yes", 1);
    int frames = 0;
    for (; TextOf("text") != "Sure?" && frames < 60; ++frames) {
        // A corner away from the popup: what catches a touch here has to cover the whole screen.
        EXPECT_TRUE(Touches::IsOverInterface({10, 10})) << "frame " << frames;
        Frames(1);
    }
    // The loop also ends after 60 frames, so this tells that the second question really came.
    EXPECT_LT(frames, 60);
}

TEST_F(PopUpsTest, TheBackKeyClosesWhatIsStillOpening) {
    const Callback<bool> ask(nullptr, "ask", [&](bool) { Popups::ShowQuestion("Sure?", answer); });
    // The round with the key comes last because it leaves its question open.
    for (const bool isByKey : {false, true}) {
        Popups::ShowQuestion("Really?", ask);
        Frames(60);
        isByKey ? Touches::PressBack() : Tap("yes", 1);
        for (int i = 0; i < 60 && TextOf("text") != "Sure?"; ++i) Frames(1);
        // Three frames after the new text appears the popup is still moving in, which IsBusy
        // confirms.
        Frames(3);
        EXPECT_TRUE(SSSceneManager::Instance().IsBusy());
        Touches::PressBack();
        Frames(60);
        // After a tap the key is pressed for the first time and closes the second question with a
        // no. After a key press it's the second one in a short time and is ignored.
        EXPECT_EQ(std::exchange(answers, ""), isByKey ? "" : "no ")
            << "a second press in haste closes nothing";
    }
}

TEST_F(PopUpsTest, ANoticeClosesItselfAndNothingElse) {
    // Game time stands still, so the notice has to count real time.
    world.SetTimeScale(0);
    Popups::ShowNotifyPopup("Not now.");
    Frames(30);
    EXPECT_LT(world.Find("line")->Size().x, 200) << "a short word on a wide plate";
    Popups::ShowQuestion("Really?", answer);
    // The notice runs out while the question lies on top, and must take away itself and not the
    // topmost popup.
    Frames(130);
    EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), "RequirePopupScene");
    EXPECT_FALSE(SSSceneManager::Instance().IsSceneInAnyStack("NotifyPopupScene"));
    EXPECT_EQ(answers, "");
}

TEST_F(PopUpsTest, ALongNoticeBreaksItsLinesAndStaysOnTheScreen) {
    std::string text;
    // Twelve sentences, far too much for one line on a screen 1280 wide.
    for (int i = 0; i < 12; ++i) text += "The gate is still shut. ";
    Popups::ShowNotifyPopup(text);
    Frames(30);
    EXPECT_LT(world.Find("line")->Size().x, 1280);
    const SceneObject& words = *world.Find("text");
    const Vec2 needed = words.Get<Label>()->PreferredSize();
    // The text needs no more room than its box has, in width and in height.
    EXPECT_LE(needed.x, words.Size().x);
    EXPECT_LE(needed.y, words.Size().y);
    // A short notice is gone after 160 frames, as the test above shows; this one must still be
    // there after 330 and gone 600 later, so the time grows with the text.
    Frames(60 * 5);
    EXPECT_TRUE(world.Find("NotifyPopupScene")) << "nobody has read it yet";
    Frames(60 * 10);
    EXPECT_FALSE(world.Find("NotifyPopupScene"));
}

TEST_F(PopUpsTest, ASecondCloseLeavesTheNextOfTheSameNameOpen) {
    Popups::ShowQuestion("First?", answer);
    Popups::ShowQuestion("Second?", answer);
    Frames(40);
    // The popup is told to close twice before a frame passes. A second close that went by the
    // scene's name would hit the waiting question, which uses the same scene.
    world.FindComponent<RequirePopupScene>()->OnClickOk();
    Touches::PressBack();
    Frames(90);
    EXPECT_EQ(answers, "yes ");
    EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), "RequirePopupScene");
    Tap("no");

    Popups::ShowNotifyPopup("First.");
    Popups::ShowNotifyPopup("Second.");
    Frames(115);  // its time is up while it leaves
    world.FindComponent<NotifyPopupScene>()->Hide();
    Frames(30);
    EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), "NotifyPopupScene");
    EXPECT_EQ(TextOf("text"), "Second.");
}

TEST_F(PopUpsTest, AForcedUpdateStays) {
    Popups::ShowForceUpdatePopup("There is a new version.", "", "", answer);
    // Neither the button nor the back key takes this popup away, though the button still gives its
    // answer.
    Frames(40);
    Tap("ok");
    Touches::PressBack();
    Frames(40);
    EXPECT_EQ(SSSceneManager::Instance().GetCurrentScreen(), "ForceUpdatePopup");
    EXPECT_EQ(answers, "yes ");
}

TEST_F(PopUpsTest, ServerFaultsAreToldInWords) {
    // The text is chosen by the code; the message that came with it isn't shown.
    Popups::ShowNotifyError<ServerMessageKey>(R"({"code": 29, "message": "duplicate"})");
    Frames(30);
    EXPECT_EQ(TextOf("text"), ServerMessages::GetServerMessage(ServerMessageKey::PLAYER_DUPLICATED_NAME));
    // Long enough for the first notice to leave, so that the text read next belongs to the second.
    Frames(140);
    // A reply that isn't JSON must end in the default words and not in a failure.
    Popups::ShowNotifyError<ServerMessageKey>("<html>502</html>");
    Frames(30);
    EXPECT_EQ(TextOf("text"), ServerMessages::DefaultMessage());
}

TEST_F(PopUpsTest, ALoadingEndsWhenItWasSaidTo) {
    LoadingBar& loading = LoadingBar::Instance();
    int ended = 0;
    Action count{nullptr, "ended", [&] { ++ended; }};
    // Begins a loading from inside a callback, at the moment when another one is ending.
    Action again{nullptr, "again", [&] { loading.ShowLoadingGamePlay(3, 10, count); }};
    world.SetTimeScale(0);
    loading.ShowLoadingGamePlay(3, 1, again);
    Frames(110);                                // a second for the bar, one to see it full
    loading.ShowLoadingGamePlay(3, 10, count);  // the first one's end does not touch this one
    Frames(60);
    EXPECT_TRUE(loading.isLoading);
    loading.progress = 100;
    loading.EndLoadingIn(1);
    Frames(60 + 60 + 20);
    EXPECT_EQ(ended, 1);
    EXPECT_TRUE(loading.IsShowLoading());  // the next loading, begun by the end of this one
    // Longer than the ten seconds given to the loading that was begun by again, so its end is
    // counted too.
    Frames(60 * 12);
    EXPECT_EQ(ended, 2);
    EXPECT_FALSE(loading.IsShowLoading());
    EXPECT_FALSE(loading.isLoading);
}

TEST_F(PopUpsTest, ANoticeEndsWithItsTextAndOnlyALongOneScrolls) {
    for (const int lines : {40, 2, 5}) {
        std::string text = "Rules";
        // Starts at 1 because "Rules" is the first line: the text has exactly as many lines as the
        // case says.
        for (int i = 1; i < lines; ++i) text += "\nand more";
        Popups::ShowLongText("", text);
        Frames(40);
        auto& notice = *world.Find("NotifyRequirePopupScene")->GetInChildren<NotifyRequirePopupScene>();
        // The height of the text beyond the window. A long text leaves much to scroll; for a short
        // one the window is as high as the text, and the difference is about 0.
        const float hidden = notice.lbText->PreferredSize().y - notice._scroll->WindowSize().y;
        if (lines == 40)
            EXPECT_GT(hidden, 500);
        else
            EXPECT_NEAR(hidden, 0, 0.1f) << lines;
        notice.Close();
        Frames(40);
    }
}

TEST_F(PopUpsTest, GiftsKeepTheirPlacesAndEachCardShowsItsOwn) {
    // The two gifts of rubies become one card with 5 + 7 = 12 at the place of the first, so four
    // gifts give three cards.
    Popups::ShowGiftPopup(std::vector<GiftItem>{
        RuneItem(3, 1, 0, 0), {0, 5, ItemType::Ruby}, RuneItem(3, 1, 5, 0), {0, 7, ItemType::Ruby}});
    Frames(40);
    SceneObject& row = world.Find("RewardGiftPopupScene")->GetInChildren<ListItemViewUI>()->Object();
    ASSERT_EQ(row.ChildCount(), 4) << "the model and three gifts";
    EXPECT_EQ(row.Child(2).FindByName("number")->Get<Label>()->Text(), "12");
    // Child 0 is the model, so the cards start at 1: the runes are at 1 and 3, the rubies between
    // them.
    for (auto [place, picture] : {std::pair(1, "RunesIcons/rune_new_0"), {3, "RunesIcons/rune_new_5"}}) {
        // The cards share one name and Tap looks for a name, so the card in question gets its own
        // for the moment of the touch.
        row.Child(place).name = "touched";
        Tap("touched");
        row.Child(place).name = "item";
        auto* card = world.Find("ItemInfoScene")->GetInChildren<ItemInfoScene>();
        EXPECT_EQ(card->itemImg->sprite, Sprite::Find(picture));
        card->Close();
        Frames(40);
    }
}

}  // namespace
