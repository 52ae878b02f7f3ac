/*
 * Lays labels, buttons and images on a canvas and checks which faults FindScreenFaults tells. The
 * fixture places the objects, and Found shortens the faults to one line that is compared whole, so
 * their order counts and an extra fault fails the test. The translator and the language are global
 * and are put back after each test.
 */
#include "dev/screen_faults.h"

#include <gtest/gtest.h>

#include "data/text/localize_utils.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/world.h"

namespace {

struct ScreenFaultsTest : testing::Test {
    World world;
    // A reference into world, which therefore has to be declared first.
    SceneObject& canvas = world.Create("screen");

    void SetUp() override {
        Label::translate = LocalizeUtils::Translate;
        canvas.Add<Canvas>();
    }
    void TearDown() override {
        Label::translate = nullptr;
        LocalizeUtils::SetLanguage(LanguageType::en);
    }
    SceneObject& Put(const std::string& name, Rect place) {
        SceneObject& object = canvas.AddChild(name);
        object.SetLayout({.position = {place.x, place.y}, .size = {place.w, place.h}});
        return object;
    }
    void Write(const std::string& name, Rect place, const std::string& text) {
        Put(name, place).Add<Label>().text = text;
    }
    // What it says first of each: "cut: screen/name".
    std::string Found() {
        // Cuts at the first colon, space and quotation mark. Without them find gives npos and the
        // fault stays whole.
        std::string all;
        for (const auto& [fault, place] : FindScreenFaults())
            all += (all.empty() ? "" : ", ") + fault.substr(0, fault.find(": \""));
        return all;
    }
};

TEST_F(ScreenFaultsTest, NamesWhatAPlayerCannotReadOrReach) {
    Write("fits", {0, 0, 300, 40}, "A few words");
    EXPECT_EQ(Found(), "");
    Write("long", {0, 100, 60, 30}, "A few words too many");
    Write("above", {20, 4, 300, 40}, "Others");
    // Its middle lies on the right edge, at 640 of a screen 1280 wide, so half of it is outside.
    Write("edge", {640, 200, 300, 40}, "Half of it");
    Write("key", {0, -100, 400, 40}, "popup/no_such_text");
    Put("button", {-650, -200, 100, 80}).Add<Button>();
    EXPECT_EQ(Found(),
              "cut: screen/long, half hidden: screen/edge, key: screen/key, off the screen: screen/button, "
              "under \"Others\": screen/fits");
    Sprite flag;  // with air around it
    // A fifth of each side is drawn, so the label "long" lies under the frame but not under the
    // picture.
    flag.size = {100, 100}, flag.shown = {0, 0, 20, 20};
    Put("flag", {0, 130, 300, 100}).Add<Image>().sprite = &flag;
    EXPECT_EQ(Found().find("under flag"), std::string::npos);
    Put("curtain", {0, 0, 1280, 720}).Add<Image>();
    EXPECT_EQ(Found(), "off the screen: screen/button") << "what is covered needs no place";
}

TEST_F(ScreenFaultsTest, NamesControlsOfWhichOthersTakeTheTouches) {
    Put("pay", {0, 0, 80, 80}).Add<Button>();
    Put("row", {0, 200, 400, 80}).Add<Button>();
    SceneObject& gift = world.Find("row")->AddChild("gift");
    gift.SetLayout({.size = {60, 60}});
    gift.Add<Button>();
    // From 30 on it overlaps "pay", which ends at 40, by 10 and that is allowed; moved to 50 it
    // overlaps by 30.
    Put("info", {70, 0, 80, 80}).Add<Button>();
    EXPECT_EQ(Found(), "");
    world.Find("info")->SetPosition({50, 0});
    EXPECT_EQ(Found(), "its touches go to info: screen/pay");
}

TEST_F(ScreenFaultsTest, NamesWhatIsLeftInEnglish) {
    LocalizeUtils::SetLanguage(LanguageType::ru);
    Write("english", {0, 0, 300, 40}, "Send");
    Write("glued", {0, 100, 300, 40}, "Level 5");
    Write("translated", {0, 200, 300, 40}, "button/send");
    EXPECT_EQ(Found(), "English: screen/english, in Latin letters: screen/glued");
}

}  // namespace
