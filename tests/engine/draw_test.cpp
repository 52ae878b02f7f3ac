/*
 * Draws small scenes and checks what comes of them: the colours on the screen, the number of draw
 * calls, or whether the pages of pictures have come. Scenes are XML texts that Load hangs into the
 * fixture's world; Look saves the screen to a file and samples it. Where lateness is the question,
 * a test opens the screen itself, changes a sprite, draws, lets real time pass with SDL_Delay,
 * then has Pages::WaitForAll bring the rest and draws again. Screen, Pages, SharedPages and
 * FrameHold are used without an object, so what a test sets there can reach the next one.
 */
#include "engine/draw/draw.h"

#include <SDL_image.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <set>

#include "engine/canvas/canvas.h"
#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/draw/capture.h"
#include "engine/draw/effects.h"
#include "engine/draw/frame_hold.h"
#include "engine/draw/pages.h"
#include "engine/draw/screen_cover.h"
#include "engine/draw/shared_pages.h"
#include "engine/draw/wait_sign.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "slow_line.h"

namespace {

// A screen of a tenth of the usual size, whose pixels are looked at.
struct DrawTest : testing::Test {
    World world;
    std::string file =
        (std::filesystem::temp_directory_path() / ("draw_test" + std::to_string(getpid()) + ".png")).string();

    void SetUp() override { Screen::SetSize({128, 72}); }
    // Shared pages, margins and sharpness are not put back here. A test that changes one of them
    // has to undo it itself.
    void TearDown() override {
        Screen::Close();
        Screen::SetSize({1280, 720});
        std::filesystem::remove(file);
    }
    // A fault in the text fails the test without stopping it. The tree then belongs to the world,
    // so scenes of several calls stand side by side until Destroy is called on them.
    SceneObject& Load(const char* text) {
        std::vector<std::string> faults;
        auto tree = ReadSceneText("test.xml", text, faults);
        for (auto& fault : faults) ADD_FAILURE() << fault;
        return world.Root().Adopt(std::move(tree));
    }
    // The colours at these points of the reference screen, as "RRGGBB RRGGBB".
    std::string Look(std::initializer_list<Vec2> points) {
        EXPECT_TRUE(Screen::SavePicture(file));
        SDL_Surface* read = IMG_Load(file.c_str());
        SDL_Surface* picture = SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_RGB24, 0);
        std::string seen;
        for (Vec2 point : points) {
            // Points are given on the reference screen of 1280 x 720 while the picture has 128 x
            // 72 pixels, hence the division by ten: {640, 360} reads column 64 of row 36. Rows are
            // pitch bytes apart, which may be more than three bytes a pixel. A point must lie
            // below 1280 and 720, for nothing checks it.
            auto* pixel = static_cast<Uint8*>(picture->pixels) +
                          static_cast<int>(point.y / 10) * picture->pitch +
                          static_cast<int>(point.x / 10) * 3;
            Color color{static_cast<float>(pixel[0]) / 255, static_cast<float>(pixel[1]) / 255,
                        static_cast<float>(pixel[2]) / 255, 1};
            seen += (seen.empty() ? "" : " ") + ValueOf<Color>().Print(&color).substr(0, 6);
        }
        SDL_FreeSurface(picture);
        SDL_FreeSurface(read);
        return seen;
    }
};

// Three beams over the middle of the screen: which one is on top?
TEST_F(DrawTest, LayerThenOrderThenDepthThenTreeDecideWhatCoversWhat) {
    // With all equal the last in the tree wins, then a higher order beats the place in the tree.
    // In the third case the layer of red beats the order of green, and in the fourth even order 9
    // does not lift "map" above a beam without a layer.
    struct {
        const char *red, *green, *blue, *seen;
    } cases[] = {
        {"", "", "", "0000FF"},
        {"", R"(order="1")", "", "00FF00"},
        {R"(layer="Effect")", R"(order="1")", "", "FF0000"},
        {R"(layer="map" order="9")", "", R"(layer="unit")", "00FF00"},
    };
    for (auto& c : cases) {
        auto beam = [](const char* color, const char* more) {
            return std::string(R"(<Object position="-1 0"><Beam end="1 0" width="3" color=")") + color +
                   "\" " + more + "/></Object>";
        };
        SceneObject& scene =
            Load((R"(<Object><Object tag="MainCamera"><Camera/></Object>)" + beam("FF0000", c.red) +
                  beam("00FF00", c.green) + beam("0000FF", c.blue) + "</Object>")
                     .c_str());
        EXPECT_EQ(Look({{640, 360}}), c.seen) << c.red << c.green << c.blue;
        // Without this the beams of one case would still be drawn in the next.
        scene.Destroy();
    }
    // What stands lower on the field is in front, also through the depth of its parent.
    SceneObject& scene = Load(R"(<Object><Object><Camera/></Object>
        <Object depth="-1"><Object position="-1 0"><Beam end="1 0" width="3" color="FF0000"/></Object></Object>
        <Object position="-1 0" depth="-0.5"><Beam end="1 0" width="3" color="00FF00"/></Object></Object>)");
    // Red inherits -1 from its parent and green has -0.5 of its own. The lower one is in front,
    // although green comes later in the tree.
    EXPECT_EQ(Look({{640, 360}}), "FF0000");
    scene.Destroy();
}

TEST_F(DrawTest, CanvasesAreDrawnWithTheirCameraOrOverEverything) {
    Load(R"(<Object><Object name="far" depth="0"><Camera background="111111"/></Object>
        <Object name="near"><Camera depth="1" clears="false" seesWorld="false"/></Object>
        <Object position="-1 0"><Beam end="1 0" width="3" color="FF0000" layer="UI" order="5"/></Object>
        <Object><Canvas camera="#far" order="4"/><Object rect="center 0 0 400 400"><Image color="00FF00"/></Object></Object>
        <Object name="over" active="false"><Canvas camera="#near"/>
          <Object rect="center 0 0 100 100"><Image color="0000FF"/></Object></Object></Object>)");
    // The beam has order 5 and the canvas of "far" order 4, so red covers the green square in the
    // middle. At {640, 200} the beam is too narrow to reach, but the square, 160 to 560 in height,
    // still does. {100, 100} shows only the background.
    EXPECT_EQ(Look({{640, 360}, {640, 200}, {100, 100}}), "FF0000 00FF00 111111");
    world.Find("over")->SetActive(true);
    // The blue square spans 590 to 690 across, so only the middle point changes. The camera "near"
    // clears nothing, which leaves the picture of "far" standing around it.
    EXPECT_EQ(Look({{640, 360}, {640, 200}, {100, 100}}), "0000FF 00FF00 111111");
}

TEST_F(DrawTest, GroupsFadeAndClipsCutWhatLiesBelowThem) {
    Load(R"(<Object><Canvas/>
        <Object rect="left 0 0 200 200"><CanvasGroup alpha="0.5"/>
          <Object rect="fill 0 0 0 0"><CanvasGroup alpha="0.5"/><Image color="FFFFFF"/></Object></Object>
        <Object rect="center 0 0 200 200"><Clip/>
          <Object rect="center 100 0 200 400"><Image color="FFFFFF"/></Object></Object>
        <Object rect="right 0 0 400 100"><Image color="FFFFFF" mode="FilledHorizontal" fill="0.25"/></Object></Object>)");
    // Nested groups multiply: 0.5 * 0.5 of white is 64, or 40 in hex. The clipped child reaches
    // from 640 to 840, but its clip ends at 740 and begins at 260 in height, so of its points only
    // {700, 360} is white. The last image starts at 880, and a quarter of its 400 ends at 980,
    // between 900 and 1100.
    EXPECT_EQ(Look({{100, 360}, {600, 360}, {700, 360}, {800, 360}, {700, 200}, {900, 360}, {1100, 360}}),
              "404040 000000 FFFFFF 000000 000000 FFFFFF 000000");
}

TEST_F(DrawTest, SharedPagesGiveTheSamePictureInOneCall) {
    Load(R"(<Object><Object><Camera/></Object>
        <Object position="-2 -3" scale="6 6"><Puppet skeleton="enemies/hobgoblin"/></Object>
        <Object scale="3 3"><SpriteRenderer sprite="Effects/grave" layer="unit"/></Object>
        <Object position="2 -3" scale="6 6"><Puppet skeleton="heroes/gale" skin="gale_1"/></Object></Object>)");
    auto look = [&] { return Look({{515, 495}, {515, 365}, {645, 325}, {765, 515}, {775, 285}}); };
    // The picture from separate pages is the measure for all that follows. Three objects cost
    // three calls here, and one call once their pictures lie on a shared page.
    const std::string apart = look();
    EXPECT_EQ(Screen::DrawCalls(), 3);

    SharedPages::Open();
    SharedPages::PreloadGroup("Effects", BackgroundLoading::Priority::Soon);
    EXPECT_EQ(look(), apart);
    EXPECT_EQ(Screen::DrawCalls(), 1);
    Screen::Close();  // the device has lost its pictures
    EXPECT_EQ(look(), apart);
    EXPECT_EQ(Screen::DrawCalls(), 1);

    SharedPages::Close();
    EXPECT_EQ(look(), apart);
    EXPECT_EQ(Screen::DrawCalls(), 3);
}

// Each picture fills the whole screen and hides those before it. That does not matter to the
// callers, who look at pages and memory and not at colours.
std::string SceneOf(const std::vector<const Sprite*>& pictures) {
    std::string images;
    for (const Sprite* picture : pictures)
        images += R"(<Object rect="fill 0 0 0 0"><Image sprite=")" + picture->name + R"("/></Object>)";
    return "<Object><Canvas/>" + images + "</Object>";
}

TEST_F(DrawTest, ABattlesPicturesGoToTheDeviceAFewAFrameAndTakeLittleMoreMemoryThanTheyNeed) {
    std::vector<const Sprite*> pictures;
    for (const char* folder : {"Effects/Towers", "Effects/Enemies", "Scenery/map_24"})
        for (const Sprite* picture : Sprite::Below(folder)) pictures.push_back(picture);
    for (const char* name : {"UI/hero_stage", "UI/rays"}) pictures.push_back(Sprite::Find(name));
    Screen::Open({128, 72}, true);
    Screen::Draw();
    SharedPages::Open();
    Load(SceneOf(pictures).c_str());
    std::set<int> pages;
    float needed = 0, taken = 0;
    auto bytes = [](Vec2 size) { return size.x * size.y * 4; };
    // The thousand frames are only a way out should a picture never get to a shared page.
    for (size_t shown = 0, frames = 0; shown < pictures.size() && frames < 1000; ++frames) {
        // All files are read before each frame, so what is measured is the sending to the device
        // and not the reading.
        Pages::WaitForAll();
        Screen::Draw();
        float sent = 0;
        shown = 0;
        for (const Sprite* picture : pictures) {
            // The sprite's page number changes when its picture is moved to a shared page, so it
            // is read anew in every frame.
            if (!Pages::IsShared(picture->page)) continue;
            ++shown;
            const Vec2 page = Pages::Size(picture->page);
            // A page counts once with its full size, at four bytes a pixel, however many pictures
            // lie on it. What they need is summed up separately from their uv parts.
            if (pages.insert(picture->page).second) taken += bytes(page);
            sent += bytes({picture->uv.w * page.x, picture->uv.h * page.y});
        }
        // At this point needed still holds the sum of the frame before, so the difference is what
        // this one frame has added. It must stay below 4 MiB.
        EXPECT_LT(sent - needed, 4 << 20);
        needed = sent;
    }
    EXPECT_TRUE(Pages::IsFrameComplete());
    EXPECT_EQ(pages.size(), 3u);
    EXPECT_LE(taken, 40 << 20) << needed;
    SharedPages::Close();
}

TEST_F(DrawTest, WhatABattleShowsLaterFindsRoomThatWasMadeBefore) {
    Screen::Open({128, 72}, true);
    SharedPages::Open();
    const Sprite* first = Sprite::Find("UI/star_won");
    auto show = [&](const std::vector<const Sprite*>& pictures) {
        Load(SceneOf(pictures).c_str());
        // Pages::IsFrameComplete tells about the frame drawn last. Without the forced first round
        // it would answer for the scene before, and the new one would never be drawn.
        for (int frames = 0; frames == 0 || (!Pages::IsFrameComplete() && frames < 1000); ++frames)
            Pages::WaitForAll(), Screen::Draw();
    };
    show({first});
    SharedPages::AddSpareRoom();
    // The spare page is expected to have the number right after the page of the first picture, so
    // nothing may make another page between the two calls.
    const int spare = first->page + 1;
    EXPECT_EQ(Pages::Size(spare), Vec2(2048, 1024));
    std::set<int> pages;
    const std::vector<const Sprite*> later = Sprite::Below("Effects/Towers");
    show(later);
    for (const Sprite* picture : later) pages.insert(picture->page);
    // The later pictures fill up the first page and the spare one. A third number in the set would
    // mean that a page had to be made in the middle of the battle.
    EXPECT_EQ(pages, (std::set{first->page, spare}));
    SharedPages::Close();
}

TEST_F(DrawTest, APictureThatHasComeLateGoesToTheDeviceInPartsWhileTheLastFrameStays) {
    Load(R"(<Object><Canvas/><Object name="news" active="false" rect="fill 0 0 0 0"><Image color="FF0000"/>
        <Object rect="fill 0 0 0 0"><Image sprite="World/part_0"/></Object></Object></Object>)");
    Screen::Open({128, 72}, true);
    SharedPages::Open();
    SDL_Delay(1100);  // the battle is no longer new
    Screen::Draw();
    {
        const SlowLine line;
        world.Find("news")->SetActive(true);
        // This lasts about 280 ms, less than the 600 ms after which the battle in a test further
        // down is drawn without its late picture.
        for (int frame = 0; frame < 14; ++frame) Screen::Draw(), SDL_Delay(20);
    }
    int frames = 0;
    // The frame drawn last held nothing, so zero calls mean that it still stands: a new frame
    // would count at least the red image. When all has come, red and the picture make two.
    for (Screen::Draw(); !Pages::IsFrameComplete() && frames < 100; Screen::Draw()) {
        ++frames;
        EXPECT_EQ(Screen::DrawCalls(), 0);
        SDL_Delay(300);
    }
    // The test of a battle's pictures allows less than 4 MiB a frame, and at that rate 12 MB take
    // three frames.
    EXPECT_GE(frames, 3) << "12 MB are too much for one";
    EXPECT_EQ(Screen::DrawCalls(), 2);
    SharedPages::Close();
}

TEST_F(DrawTest, APictureThatCouldNotBeHadIsAskedForAgain) {
    const std::string whole = Pages::FileOf(Sprite::Find("UI/panel")->page);
    // The copy gets the ending of the real file, added after ".png", so it is not the file that
    // Look writes.
    const std::filesystem::path late = file + std::filesystem::path(whole).extension().string();
    Pages::RegisterPicturePage(std::filesystem::relative(late, Content::built).string(), {8, 8}, "late");
    const int page = Pages::PagesOfGroup("late").front();
    Sprite picture = *Sprite::Find("UI/panel");
    picture.page = page;
    Load(R"(<Object><Canvas/><Object name="late" rect="fill 0 0 0 0"><Image/></Object></Object>)");
    world.Find("late")->Get<Image>()->sprite = &picture;
    Screen::Open({128, 72}, true);
    // The first Texture asks for the page, WaitForAll lets the reading end, and the second Texture
    // tells whether there is something to draw.
    auto comes = [page] {
        Pages::Texture(page);
        Pages::WaitForAll();
        return Pages::Texture(page) != nullptr;
    };
    EXPECT_FALSE(comes());
    // A page whose reading has failed counts as loaded too. Otherwise a frame that shows it would
    // never be complete.
    EXPECT_TRUE(Pages::IsLoaded(page)) << "nobody waits for it";
    std::filesystem::copy_file(whole, late);
    // The file is there now, but the failure is too fresh for another try. After the 1100 ms below
    // the same call succeeds.
    EXPECT_FALSE(comes()) << "not in every frame";
    Screen::Draw();
    Screen::Draw();
    EXPECT_TRUE(Screen::IsStill());
    SDL_Delay(1100);
    EXPECT_TRUE(comes());
    Screen::Draw();
    EXPECT_FALSE(Screen::IsStill()) << "it is seen at once";
    // TearDown removes only the file of Look.
    std::filesystem::remove(late);
}

TEST_F(DrawTest, TheCanvasFollowsTheShapeOfTheScreenAndItsSafeArea) {
    SceneObject& canvas = Load(R"(<Object><Canvas isInSafeArea="true"/>
        <Object name="corner" rect="top-right 0 0 10 10"><Image/></Object></Object>)");
    // The reference screen keeps 1280 x 720 as its least size and grows on one side. 1024 x 768
    // gives 1280 x 960 at scale 0.8, so the middle of the corner, {1275, 5}, lands on {1020, 4}.
    // 2400 x 1080 gives 1600 x 720 at 1.5; with the margin of 100 the right edge is 2300, and half
    // of 10 * 1.5 less makes 2292.5.
    struct {
        Vec2 screen, reference, corner;
    } cases[] = {
        {{1280, 720}, {1280, 720}, {1275, 5}},
        {{1024, 768}, {1280, 960}, {1020, 4}},
        {{2400, 1080}, {1600, 720}, {2292.5f, 7.5f}},
        {{1680, 720}, {1680, 720}, {1675, 5}},
    };
    for (auto& c : cases) {
        Screen::SetSize(c.screen);
        if (c.screen.x == 2400) Screen::SetMargins(100, 0, 100, 0);
        world.RunFrame(World::kStep);
        EXPECT_EQ(Canvas::ReferenceSize(), c.reference);
        Vec2 corner = canvas.Get<Canvas>()->ToScreen(*world.Find("corner")).origin;
        EXPECT_LT(Distance(corner, c.corner), 0.01f) << corner.x << " " << corner.y;
        Screen::SetMargins(0, 0, 0, 0);
    }
}

TEST_F(DrawTest, PicturesAndLettersReturnWhenTheDeviceHasLostThem) {
    Load(R"(<Object><Canvas/><Object rect="fill 0 0 0 0"><Image sprite="UI/panel"/></Object>
        <Object rect="center 0 0 1200 600"><Label text="W" size="600" color="FF0000"/></Object></Object>)");
    auto look = [&] { return Look({{640, 360}, {620, 300}, {200, 200}, {660, 420}}); };
    std::string before = look();
    // If no point hit the red letter, the comparisons below could not notice that it was lost.
    EXPECT_NE(before.find("FF0000"), before.npos) << before;
    SDL_Event lost{};
    lost.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&lost);
    EXPECT_EQ(look(), before);
    // The game gives them back while nobody sees it.
    App::SetInBackground(true);
    App::SetInBackground(false);
    EXPECT_EQ(look(), before);
    App::lowMemory();
    EXPECT_EQ(look(), before);
}

TEST_F(DrawTest, AFrameIsShownWhenItsPicturesHaveComeAndNobodyWaitsForThem) {
    Load(R"(<Object><Canvas/><Object rect="fill 0 0 0 0"><Image sprite="UI/scene_hall"/></Object></Object>)");
    Screen::Open({1280, 720}, true);
    const int before = Screen::DrawCalls();
    Screen::Draw();
    EXPECT_FALSE(Pages::IsFrameComplete());
    EXPECT_EQ(Screen::DrawCalls(), before);
    int frames = 0;
    while (!Pages::IsFrameComplete() && ++frames < 1000) {
        SDL_Delay(1);
        // WaitForAll is left out on purpose of the loop: the frame has to become complete by
        // delivery alone, while drawing goes on.
        BackgroundLoading::DeliverLoaded();
        Screen::Draw();
    }
    EXPECT_TRUE(Pages::IsFrameComplete());
    EXPECT_EQ(Screen::DrawCalls(), 1);
    App::SetCovered(true), App::SetCovered(false);  // a phone was turned
    Screen::Draw();
    EXPECT_TRUE(Pages::IsFrameComplete());
    auto* image = world.Root().GetInChildren<Image>();
    image->SetEnabled(false);
    // With the image off there is nothing to draw. When the hold is asked for, the old frame and
    // its one call stay; otherwise an empty frame is drawn with none, so the count equals the
    // flag.
    for (const bool isKept : {true, false}) {
        FrameHold::isAsked = isKept;
        Screen::Draw();
        EXPECT_EQ(Screen::DrawCalls(), isKept);
    }
    image->SetEnabled(true);
    Screen::Draw();
    // The old one stays also when the game has stood still before the new one.
    SDL_Delay(600);
    image->sprite = Sprite::Find("UI/scene_title");
    Screen::Draw();
    EXPECT_FALSE(Pages::IsFrameComplete());
    // The one call belongs to the frame with the hall, since the title has not come.
    EXPECT_EQ(Screen::DrawCalls(), 1);
}

TEST_F(DrawTest, AMenuWaitsForWhatComesLateAndABattleGoesOnWithoutIt) {
    Load(R"(<Object><Canvas/><Object rect="fill 0 0 0 0"><Image/></Object></Object>)");
    auto* image = world.Root().GetInChildren<Image>();
    Screen::Open({128, 72}, true);
    for (const bool isBattle : {false, true}) {
        if (isBattle) SharedPages::Open();
        image->sprite = nullptr;
        Screen::Draw();
        SDL_Delay(1100);  // the screen is no longer new
        {
            const SlowLine line;
            image->sprite = Sprite::Find(isBattle ? "World/part_0" : "UI/scene_hall");
            for (int frame = 0; frame < 15; ++frame) Screen::Draw(), SDL_Delay(40);
            // Without a sprite the image is a plain area and makes one call. After 600 ms the menu
            // still shows that old frame, while the battle has drawn a new one in which the late
            // picture is left out.
            EXPECT_EQ(Screen::DrawCalls(), isBattle ? 0 : 1);
        }
        Pages::WaitForAll();
        Screen::Draw();
        EXPECT_EQ(Screen::DrawCalls(), 1);
    }
    SharedPages::Close();
}

TEST_F(DrawTest, ANewScreenIsShownWhenAllOfItHasComeHoweverLongThatTakes) {
    Load(R"(<Object><Canvas/><Object rect="fill 0 0 0 0"><Image sprite="UI/scene_hall"/></Object></Object>)");
    auto* image = world.Root().GetInChildren<Image>();
    Screen::Open({1280, 720}, true);
    const auto hide = [] { App::SetInBackground(true), App::SetInBackground(false); };
    const auto open = [] { FrameHold::isAsked = true, Screen::Draw(); };
    // A screen is new in two ways: when a hold is asked for, and when the game returns from the
    // background. Both must keep the empty frame for the 15 * 80 = 1200 ms below, longer than the
    // battle above waits.
    for (const std::function<void()>& begin : {std::function<void()>(open), {hide}}) {
        image->SetEnabled(false);
        Screen::Draw();
        EXPECT_EQ(Screen::DrawCalls(), 0);
        image->SetEnabled(true);
        begin();
        for (int frame = 0; frame < 15; ++frame) SDL_Delay(80), Screen::Draw();
        EXPECT_EQ(Screen::DrawCalls(), 0) << "its page has not come";
        Pages::WaitForAll();
        Screen::Draw();
        EXPECT_EQ(Screen::DrawCalls(), 1);
    }

    // What the next screen awaits is asked for again when it was let go.
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    Pages::Preload(Sprite::Find("UI/scene_title")->page, BackgroundLoading::Priority::Now);
    hide();
    Pages::WaitForAll();
    // This call does not only tell that something is missing, it also asks for it again. That is
    // why the same question is answered with yes after the next wait.
    EXPECT_FALSE(Pages::LoadUrgent());
    Pages::WaitForAll();
    EXPECT_TRUE(Pages::LoadUrgent());

    // Nobody waits for what cannot be read.
    Pages::RegisterPicturePage("nowhere.qoi", {8, 8}, "nowhere");
    Sprite lost = *image->sprite;
    // A copy of the sprite is bent to the unreadable page, so the real one stays as it is for
    // other tests.
    lost.page = Pages::PagesOfGroup("nowhere").front();
    image->sprite = &lost;
    Pages::Preload(lost.page, BackgroundLoading::Priority::Now);
    open();
    Pages::WaitForAll();
    Screen::Draw();
    EXPECT_TRUE(Pages::IsFrameComplete());
    EXPECT_TRUE(Pages::LoadUrgent());
    App::isHeadless = wasHeadless;
}

TEST_F(DrawTest, WhatRestsIsNotDrawnAgainForALittleThingThatMovesAboveIt) {
    Load(R"(<Object><Canvas/><Object rect="fill 0 0 0 0"><Image sprite="UI/scene_hall"/></Object>
        <Object rect="center 0 0 880 480"><Clip/><Image sprite="UI/panel" mode="Sliced"/>
            <Object rect="center 0 0 900 600"><Label text="Rest" size="200"/></Object>
            <Object rect="center 0 0 1600 90"><Image sprite="UI/heart" color="FFFFFF80"/></Object></Object>
        <Object name="dot" rect="top-right -180 -100 40 40"><Image sprite="UI/dot" color="FFFFFFC0"/></Object></Object>)");
    auto& dot = *world.Find("dot");
    Screen::Open({640, 360}, true);
    Screen::Draw();
    // The pictures must be there before calls are counted, or the full frame would come out too
    // cheap.
    Pages::WaitForAll();
    Bitmap shown(640, 360), whole;
    for (const float sharpness : {1.0f, 0.75f}) {
        Screen::SetSharpness(sharpness);
        Screen::Draw();
        // The first frame after a change of sharpness gives the cost of drawing everything. The
        // frames with the growing dot must stay below it.
        const int all = Screen::DrawCalls();
        for (int frame = 0; frame < 30; ++frame) {
            // The dot grows from 1 to 1.29 times its size. It lies from 1060 to 1100 across, over
            // the panel's right edge at 1080, and it is half transparent like the hearts: painted
            // twice on one place it would come out stronger.
            dot.SetScale(Vec2{1, 1} * (1 + 0.01f * static_cast<float>(frame)));
            Screen::Draw();
        }
        EXPECT_LT(Screen::DrawCalls(), all);
        SDL_RenderReadPixels(Pages::renderer, nullptr, SDL_PIXELFORMAT_RGBA32, shown.pixels.data(), 640 * 4);
        // The comparison includes alpha, so it is made the same throughout before colours are
        // compared.
        for (Bitmap::Pixel& pixel : shown.pixels) pixel.a = 255;
        EXPECT_EQ(ScreenCapture::Read(whole), "");
        EXPECT_TRUE(shown.pixels == whole.pixels) << sharpness;
    }
    Screen::SetSharpness(1);
}

TEST_F(DrawTest, ALoadingScreenShowsBeforeWhatItCoversHasCome) {
    Load(
        R"(<Object><Object><Canvas/><Object rect="fill 0 0 0 0"><Image sprite="World/part_0"/></Object></Object>
        <Object><Canvas order="1"/>
            <Object name="cover" rect="fill 0 0 0 0"><Image color="00FF00"/><CanvasGroup/></Object></Object></Object>)");
    ScreenCover::picture = world.Find("cover")->Get<CanvasGroup>();
    Screen::Open({128, 72}, true);
    {
        const SlowLine line;
        Screen::Draw();
        // Only the green cover is drawn. The page of the picture below it is still missing, which
        // is why the frame does not count as complete.
        EXPECT_EQ(Screen::DrawCalls(), 1);
        EXPECT_FALSE(Pages::IsFrameComplete()) << "it may not go yet";
    }
    Pages::WaitForAll();
    Screen::Draw();
    EXPECT_TRUE(Pages::IsFrameComplete());
    EXPECT_EQ(Look({{640, 360}}), "00FF00");
    ScreenCover::picture->alpha = 0;
    EXPECT_NE(Look({{640, 360}}), "00FF00");
}

TEST_F(DrawTest, WhoWaitsForAScreenIsToldAndTouchesNothingThatHeHasNotSeen) {
    Load(
        R"(<Object><Canvas/><Object rect="fill 0 0 0 0"><Image color="ff0000"/><Button/></Object></Object>)");
    auto* image = world.Root().GetInChildren<Image>();
    Screen::Open({128, 72}, true);
    Screen::Draw();
    // Puts a finger on the button, runs a frame so that the button can notice, and lifts it again.
    // The second frame lets the release arrive, which also sets off the click further down.
    const auto touch = [&] {
        Touches::Move(0, {10, 10}, true);
        world.RunFrame(World::kStep);
        const bool isPressed = world.Root().GetInChildren<Button>()->IsPressed();
        Touches::Move(0, {10, 10}, false);
        world.RunFrame(World::kStep);
        return isPressed;
    };
    {
        const SlowLine line;
        image->sprite = Sprite::Find("UI/scene_hall");
        // The hold marks what comes as a new screen. The sign appears only after the 550 ms, and
        // until the picture is there a touch does nothing.
        FrameHold::isAsked = true;
        Screen::Draw();
        Screen::Draw();
        EXPECT_FALSE(WaitSign::isShown) << "most pictures come within a moment";
        SDL_Delay(550);
        Screen::Draw();
        EXPECT_TRUE(WaitSign::isShown);
        EXPECT_FALSE(touch());
    }
    Pages::WaitForAll();
    Screen::Draw();
    EXPECT_FALSE(WaitSign::isShown);
    EXPECT_TRUE(touch());

    SDL_Delay(1000);
    // The touch just made has to lie well back, or the late picture below would pass for something
    // that it has brought.
    for (int i = 0; i < 60; ++i) world.RunFrame(World::kStep);
    {
        const SlowLine line;
        image->sprite = Sprite::Find("UI/scene_title");
        Screen::Draw();
        SDL_Delay(550);
        Screen::Draw();
        EXPECT_TRUE(WaitSign::isShown);
        EXPECT_TRUE(touch()) << "he has seen this screen: one late picture must not swallow his touch";
    }
    Pages::WaitForAll();
    Screen::Draw();
    {
        const SlowLine line;
        const Action turnPage{nullptr, "page", [&] { image->sprite = Sprite::Find("World/part_0"); }};
        // The click stays for the rest of the test, so a later touch that gets through sets the
        // sprite to part_0 again.
        world.Root().GetInChildren<Button>()->click += turnPage;
        touch();
        Screen::Draw();
        SDL_Delay(550);
        Screen::Draw();
        EXPECT_FALSE(touch()) << "he has not seen yet what his touch has brought";
    }
    Pages::WaitForAll();
    touch();
    // For about half a second the page is drawn and seen. From then on a late picture no longer
    // belongs to the last touch, and the button may be pressed.
    for (int i = 0; i < 30; ++i) {
        SDL_Delay(16);
        world.RunFrame(World::kStep);
        Screen::Draw();
    }
    {
        const SlowLine line;
        image->sprite = Sprite::Find("World/part_1");
        Screen::Draw();
        SDL_Delay(550);
        Screen::Draw();
        EXPECT_TRUE(touch()) << "he has seen it: what comes late now may lie behind a question";
    }
    Pages::WaitForAll();
    Screen::Draw();
}

TEST(Sprite, MissingPicturesAreNamedOnceAndReplaced) {
    std::string lines;
    Log::listener = [&](Log::Level, std::string_view line) { lines += line; };
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Sprite::Find("UI/nowhere")->name, "SpentsIcons/item_unknown");
    Log::listener = nullptr;
    // First and last place are the same only if the name occurs once, or not at all, which the
    // next line rules out.
    EXPECT_EQ(lines.find("UI/nowhere"), lines.rfind("UI/nowhere"));
    EXPECT_NE(lines.find("UI/nowhere"), lines.npos);
}

TEST(Particles, LiveByTheClockOfTheGame) {
    World world;
    SceneObject& object = world.Create("fire");
    auto& fire = object.AddChild("sparks").Add<Particles>();
    auto& smoke = object.Add<Particles>();
    auto run = [&](float seconds) {
        // Steps are counted as sixtieths of a second and rounded, so 0.9 gives 54 although the
        // float lies a little beside it.
        for (int i = 0; i < std::lround(seconds * 60); ++i) world.RunFrame(World::kStep);
    };
    smoke.burst = 3;
    smoke.life = {0.2f, 0.2f};
    fire.rate = 10;
    fire.life = {1, 1};
    smoke.Play();
    run(5);
    // The three puffs live 0.2 s and are long gone. The sparks in the child object, started by the
    // same Play, keep the parent alive.
    EXPECT_TRUE(smoke.IsAlive()) << "its child goes on until it is stopped";
    smoke.Stop();
    run(0.9f);
    EXPECT_TRUE(smoke.IsAlive());
    world.SetTimeScale(0);
    run(5);
    EXPECT_TRUE(smoke.IsAlive()) << "nothing passes in a pause";
    world.SetTimeScale(1);
    // With the 0.9 s before the pause this makes 1.1 s since Stop, more than the one second a
    // spark lives.
    run(0.2f);
    EXPECT_FALSE(smoke.IsAlive());
    smoke.Play();
    smoke.Clear();
    EXPECT_FALSE(smoke.IsAlive());
}

}  // namespace
