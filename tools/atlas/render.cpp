/*
 * Turns a picture's SVG source into a PNG in the cache folder by running rsvg-convert, and from
 * that into pixels ready for use. The PNG is named by a digest of what went into it, so Render
 * starts the program only when no such file exists. Loaded pixels are then cut, rounded, trimmed
 * and bled in that order, and their final state is digested into the picture's look. Big pictures
 * that need no work on their pixels stay on disk, and only their size is read. Failures leave as
 * exceptions.
 */
#include <SDL_image.h>
#include <fmt/format.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <stdexcept>

#include "picture.h"

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error(fmt::format("{}: cannot be read", file.string()));
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Runs two different 64-bit hashes over the same bytes, the first of them FNV-1a, and joins them
// to 32 hex digits. Cache names come from here: any change to the arithmetic makes every cached
// picture be rendered anew.
std::string Digest(std::string_view bytes) {
    uint64_t a = 0xcbf29ce484222325, b = 0x9e3779b97f4a7c15;
    for (unsigned char byte : bytes) {
        a = (a ^ byte) * 0x100000001b3;
        b = (b + byte) * 0xff51afd7ed558ccd;
        b ^= b >> 29;
    }
    return fmt::format("{:016x}{:016x}", a, b);
}

Surface Own(SDL_Surface* surface) {
    if (!surface) throw std::runtime_error(SDL_GetError());
    return {surface, SDL_FreeSurface};
}

Surface NewSurface(int width, int height) {
    // RGBA32 lays the bytes out as red, green, blue, alpha on every machine. The functions below
    // count on that when they take byte 3 of a pixel for its alpha.
    Surface surface = Own(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32));
    SDL_SetSurfaceBlendMode(surface.get(), SDL_BLENDMODE_NONE);
    return surface;
}

namespace {

void Rasterise(const Picture& picture, const fs::path& target) {
    static std::atomic<int> count;  // two pictures may look alike and be rendered at once
    // Lies beside the target, so that the rename at the end stays within one folder and puts the
    // whole file in place in one step. Nobody finds a half-written PNG under the cached name.
    const std::string part = fmt::format("{}.{}.{}", target.string(), getpid(), ++count);
    std::vector<std::string> words{"rsvg-convert", "--zoom", fmt::format("{}", picture.zoom), "--output",
                                   part};
    const std::string sheet = part + ".css";
    if (!picture.style.empty()) {
        // The stream is a temporary: it closes at the end of this statement, before the program
        // that reads the sheet is started.
        std::ofstream(sheet) << picture.style;
        words.insert(words.end(), {"--stylesheet", sheet});
    }
    words.push_back(picture.source.string());
    std::vector<char*> arguments;
    // These pointers reach into the strings of `words`, so nothing may be added to it from here
    // on.
    for (auto& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t child = 0;
    if (posix_spawnp(&child, "rsvg-convert", nullptr, nullptr, arguments.data(), environ) != 0)
        throw std::runtime_error("rsvg-convert cannot be run: install the package librsvg2-bin");
    int status = 0;
    waitpid(child, &status, 0);
    if (!picture.style.empty()) fs::remove(sheet);
    // The raw status is zero only when the program ended by itself with exit code 0; a signal
    // counts as a failure too.
    if (status != 0)
        throw std::runtime_error(
            fmt::format("{}: rsvg-convert could not render it", picture.source.string()));
    fs::rename(part, target);
}

// Keeps what is drawn and one clear pixel around it, so that turned pictures have smooth edges.
void Trim(Picture& picture) {
    SDL_Surface& canvas = *picture.pixels;
    // The box starts inside out, so that the first visible pixel sets all four sides. If `right`
    // is still -1 afterwards, there was none.
    int left = canvas.w, top = canvas.h, right = -1, bottom = -1;
    for (int y = 0; y < canvas.h; y++) {
        auto* row = static_cast<Uint8*>(canvas.pixels) + y * canvas.pitch;
        for (int x = 0; x < canvas.w; x++) {
            if (!row[x * 4 + 3]) continue;
            left = std::min(left, x), right = std::max(right, x);
            top = std::min(top, y), bottom = std::max(bottom, y);
        }
    }
    if (right < 0) throw std::runtime_error(fmt::format("{}: nothing is drawn in it", picture.name));
    left = std::max(left - 1, 0), top = std::max(top - 1, 0);
    // From here on `right` and `bottom` lie just past the box: one for that, one for the clear
    // pixel. Columns 10 to 19 of 100 give left 9 and right 21, so 12 columns are kept. At the
    // canvas's own edge there is no room for the clear pixel.
    right = std::min(right + 2, canvas.w), bottom = std::min(bottom + 2, canvas.h);
    SDL_Rect box{left, top, right - left, bottom - top};
    Surface trimmed = NewSurface(box.w, box.h);
    SDL_BlitSurface(&canvas, &box, trimmed.get(), nullptr);
    picture.pixels = std::move(trimmed);
    picture.offsetX = left;
    picture.offsetY = top;
}

void RoundCorners(SDL_Surface& surface, float radius) {
    for (int y = 0; y < surface.h; y++)
        for (int x = 0; x < surface.w; x++) {
            // How far the pixel's centre lies within a corner's square, zero along the straight
            // sides. With radius 10, pixel (2, 3) has dx 7.5 and dy 6.5, is 9.92 from the arc's
            // centre and keeps 0.575 of its alpha: 255 becomes 146.
            const float dx = std::max({radius - x - 0.5f, x + 0.5f - surface.w + radius, 0.f});
            const float dy = std::max({radius - y - 0.5f, y + 0.5f - surface.h + radius, 0.f});
            const float inside = std::clamp(radius - std::hypot(dx, dy) + 0.5f, 0.f, 1.f);
            Uint8& alpha = static_cast<Uint8*>(surface.pixels)[y * surface.pitch + x * 4 + 3];
            alpha = Uint8(alpha * inside);
        }
}

// Reads the size from the PNG's header without unpacking it: width at byte 16, height at byte 20,
// highest byte first. A file that cannot be read gives 0 by 0.
std::pair<int, int> SizeOf(const fs::path& png) {
    unsigned char head[24] = {};
    std::ifstream(png, std::ios::binary).read(reinterpret_cast<char*>(head), sizeof head);
    auto number = [&](int at) { return head[at + 2] * 256 + head[at + 3]; };  // never above 65535
    return {number(16), number(20)};
}

}  // namespace

// Gives clear pixels that touch visible ones the mean colour of those, and leaves their alpha at
// 0. Smooth scaling mixes neighbouring colours, and would otherwise draw a false rim. Only visible
// pixels are read and only clear ones written, so it works in place and in any order.
void BleedColours(SDL_Surface& surface) {
    auto at = [&](int x, int y) { return static_cast<Uint8*>(surface.pixels) + y * surface.pitch + x * 4; };
    for (int y = 0; y < surface.h; y++)
        for (int x = 0; x < surface.w; x++) {
            Uint8* pixel = at(x, y);
            if (pixel[3]) continue;
            int sum[3] = {}, count = 0;
            for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, surface.h - 1); ny++)
                for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, surface.w - 1); nx++) {
                    Uint8* near = at(nx, ny);
                    if (!near[3]) continue;
                    for (int i = 0; i < 3; i++) sum[i] += near[i];
                    count++;
                }
            for (int i = 0; i < 3 && count; i++) pixel[i] = Uint8(sum[i] / count);
        }
}

// Asks and marks in one step: setting the time fails when the file is missing, and otherwise
// renews it. A cached file's time therefore tells when it was last wanted, not when it was made.
bool IsCached(const fs::path& file) {
    std::error_code isMissing;
    fs::last_write_time(file, fs::file_time_type::clock::now(), isMissing);
    return !isMissing;
}

void Render(Picture& picture, const fs::path& cache) {
    // Cut, corner and slice are left out of the name because they are applied after loading:
    // pictures that differ only in these share one PNG.
    const std::string name =
        Digest(fmt::format("{}\n{}\n{}", ReadFile(picture.source), picture.style, picture.zoom));
    picture.file = cache / (name + ".png");
    if (!IsCached(picture.file)) Rasterise(picture, picture.file);
    // Whoever leaves here gets no pixels from this function, only sizes, a pivot and the cache
    // name as look.
    if (auto [width, height] = SizeOf(picture.file);
        picture.isAlone || (!picture.cut.w && !picture.isPart && std::max(width, height) > kPage / 2)) {
        picture.canvasWidth = picture.width = width;
        picture.canvasHeight = picture.height = height;
        if (!picture.hasPivot) picture.pivotX = width / 2.f, picture.pivotY = height / 2.f;
        picture.look = name;
        return;
    }
    Surface loaded = Own(IMG_Load(picture.file.c_str()));
    SDL_Rect cut = picture.cut.w ? picture.cut : SDL_Rect{0, 0, loaded->w, loaded->h};
    picture.canvasWidth = cut.w;
    picture.canvasHeight = cut.h;
    // The pivot is measured on the untrimmed canvas. Trim changes the picture's size but not this;
    // its offsets lead from one to the other.
    if (!picture.hasPivot) picture.pivotX = cut.w / 2.f, picture.pivotY = cut.h / 2.f;
    picture.pixels = NewSurface(cut.w, cut.h);
    // A plain copy: blending onto the empty surface would darken half-clear pixels.
    SDL_SetSurfaceBlendMode(loaded.get(), SDL_BLENDMODE_NONE);
    SDL_BlitSurface(loaded.get(), &cut, picture.pixels.get(), nullptr);
    if (picture.corner) RoundCorners(*picture.pixels, float(picture.corner));
    if (picture.slice == std::array<int, 4>{}) Trim(picture);
    // Comes after rounding, which makes further pixels clear, and before LookOf, which has to see
    // the final bytes.
    BleedColours(*picture.pixels);
    picture.width = picture.pixels->w;
    picture.height = picture.pixels->h;
    picture.look = LookOf(picture);
}

// The width stands in front because the bytes alone do not tell the shape: 4 by 2 and 2 by 4
// pixels both take 32 bytes. Needs the pixels and the sizes that Render sets just before.
std::string LookOf(const Picture& picture) {
    return fmt::format(
        "{} {}", picture.width,
        Digest({static_cast<char*>(picture.pixels->pixels), size_t(picture.pixels->pitch) * picture.height}));
}
