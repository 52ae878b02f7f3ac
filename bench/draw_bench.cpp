// What a frame of sprites costs the main thread, beside the same rectangles given to SDL by hand.
#include "allocations.h"
#include "engine/scene/world.h"
#include "frame.h"

static const char* const kPictures[] = {"Effects/fire", "SoldiersIcons/soldier", "Towers/archer_2_icon",
                                        "Effects/puff", "Effects/arrow",         "SoldiersIcons/guard",
                                        "UI/coin",      "Towers/mage_2_icon"};

// Of the n-th sprite; it wanders a little from frame to frame.
static Vec2 PlaceOf(int n, int frame) {
    // In units of 62.5 pixels from the middle. Sprite 40 in frame 0: 1480 % 1200 = 280 gives x =
    // 4.48 - 9.6 = -5.12, and 2120 % 640 = 200 gives y = 3.2 - 5.1 = -1.9. Only x changes with the
    // frame, by at most 0.07.
    return {static_cast<float>(n * 37 % 1200) / 62.5f - 9.6f + static_cast<float>(frame % 8) * 0.01f,
            static_cast<float>(n * 53 % 640) / 62.5f - 5.1f};
}

// As in a battle, the pictures lie side by side on one page.
struct BattleScreen {
    World world;

    BattleScreen() {
        Screen::Open({1280, 720}, true);
        SharedPages::Open();
        // What is missing in one round is waited for at the start of the next, so this ends when a
        // whole round lacked nothing.
        do {
            BeginFrame();
            for (const char* picture : kPictures) SharedPages::PreparePicture(*Sprite::Find(picture));
        } while (!Pages::IsFrameComplete());
    }
    ~BattleScreen() { SharedPages::Close(); }
};

static void SpriteFrame(benchmark::State& state) {
    BattleScreen screen;
    World& world = screen.world;
    world.Create("camera").Add<Camera>();
    std::vector<SceneObject*> objects;
    for (int i = 0; i < state.range(0); ++i) {
        objects.push_back(&world.Create("sprite"));
        auto& sprite = objects.back()->Add<SpriteRenderer>();
        sprite.sprite = Sprite::Find(kPictures[i % 8]);
        sprite.layer = i % 4 ? SortingLayer::unit : SortingLayer::bullet;
        // Setting the depth once is enough, because y stays the same in all frames.
        objects.back()->SetDepth(PlaceOf(i, 0).y / 10);
    }
    Painter painter;
    int frame = 0;
    auto draw = [&] {
        ++frame;
        for (int i = 0; i < state.range(0); ++i)
            objects[static_cast<size_t>(i)]->SetPosition(PlaceOf(i, frame));
        DrawFrame(painter);
    };
    // Two full rounds of the eight places, so that first-time loading and growing lists come
    // before the count of allocations.
    for (int i = 0; i < 16; ++i) draw();
    CountAllocations counted(state);
    for (auto _ : state) draw();
}

static void RawQuads(benchmark::State& state) {
    BattleScreen screen;
    struct Corner {
        float x, y;
        SDL_Color color;
        float u, v;
    };
    std::vector<Corner> corners(static_cast<size_t>(state.range(0)) * 4);
    std::vector<int> indices;
    // Two triangles a sprite: the second sprite gets 4 5 6 and 6 5 7. They count from the batch's
    // first corner, so the same beginning of the list serves any batch.
    for (int i = 0; i < state.range(0); ++i)
        for (int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(i * 4 + corner);
    // In the order in which the sprites are drawn.
    std::vector<int> order;
    for (int i = 0; i < state.range(0); ++i) order.push_back(i);
    // Shots, which are every fourth sprite, come last. Within each group the higher sprite comes
    // first, so that lower ones cover it.
    std::sort(order.begin(), order.end(), [](int a, int b) {
        bool isShotA = a % 4 == 0, isShotB = b % 4 == 0;
        return isShotA != isShotB ? isShotB : PlaceOf(a, 0).y > PlaceOf(b, 0).y;
    });
    const Sprite* sprites[8];
    for (int i = 0; i < 8; ++i) sprites[i] = Sprite::Find(kPictures[i]);
    int frame = 0;
    auto draw = [&] {
        ++frame;
        PaintOnePixel();
        // There is no page yet, so a first change of page calls send with no corners, which does
        // nothing.
        int first = 0, count = 0, page = -1;
        auto send = [&] {
            if (count > 0)
                SDL_RenderGeometryRaw(Pages::renderer, Pages::Texture(page),
                                      &corners[static_cast<size_t>(first)].x, sizeof(Corner),
                                      &corners[static_cast<size_t>(first)].color, sizeof(Corner),
                                      &corners[static_cast<size_t>(first)].u, sizeof(Corner), count,
                                      indices.data(), count / 4 * 6, sizeof(int));
            first += count;
            count = 0;
        };
        for (int i : order) {
            const Sprite& sprite = *sprites[i % 8];
            // `send` reads `page`, so the old batch must go before the new page is noted.
            if (sprite.page != page) send();
            page = sprite.page;
            Vec2 place = PlaceOf(i, frame);
            // The middle of the screen is at 640, 360, and y turns over because pixels count
            // downwards: a place at y = 2 starts from 360 - 125 = 235.
            float x = 640 + place.x * 62.5f - sprite.pivot.x + sprite.shown.x;
            float y = 360 - place.y * 62.5f + sprite.pivot.y - sprite.shown.Top();
            const Rect &size = sprite.shown, &uv = sprite.uv;
            Corner* corner = &corners[static_cast<size_t>(first + count)];
            const SDL_Color white{255, 255, 255, 255};
            corner[0] = {x, y, white, uv.x, uv.y};
            corner[1] = {x + size.w, y, white, uv.Right(), uv.y};
            corner[2] = {x, y + size.h, white, uv.x, uv.Top()};
            corner[3] = {x + size.w, y + size.h, white, uv.Right(), uv.Top()};
            count += 4;
        }
        // The last batch has no change of page after it.
        send();
        SDL_RenderFlush(Pages::renderer);
    };
    for (int i = 0; i < 16; ++i) draw();
    CountAllocations counted(state);
    for (auto _ : state) draw();
}

BENCHMARK(SpriteFrame)->Arg(100)->Arg(500)->Arg(2000)->Unit(benchmark::kMicrosecond);
BENCHMARK(RawQuads)->Arg(100)->Arg(500)->Arg(2000)->Unit(benchmark::kMicrosecond);
