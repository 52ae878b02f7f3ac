// Turns the drawings of content/pictures and content/puppets, and those that tools/make_maps has painted,
// into the pages and the list that the game loads: page_N.qoi or .webp, and atlas.txt, written when anything
// has changed.
//   atlas CONTENT PAINTED OUTPUT
//   atlas strip CONTENT FIGURE PALETTE CLIP OUTPUT.png   draws moments of a clip side by side
#include <SDL_image.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <fnmatch.h>
#include <sys/file.h>
#include <unistd.h>
#include <webp/encode.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <fstream>
#include <functional>
#include <map>
#include <span>
#include <sstream>
#include <stdexcept>
#include <thread>
#include <utility>

#include "picture.h"

namespace fs = std::filesystem;

namespace {

constexpr int kFormat = 2;     // of atlas.txt
constexpr int kRecipe = 9;     // raise it when the same drawings give other pages than before
constexpr int kSpot = 4;       // pixels of a plain spot
constexpr int kShared = 1024;  // the sides of a page for several pictures: quickly read, sent in one frame
constexpr int kBorder = 2;     // repeated edge pixels, so that scaled drawing never mixes neighbours in

// Calls the job for every number below count, on all cores; the first failure is passed on.
void Parallel(size_t count, const std::function<void(size_t)>& job) {
    std::atomic<size_t> next = 0;
    std::vector<std::thread> threads;
    std::exception_ptr failure;
    std::atomic_flag failed;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        threads.emplace_back([&] {
            for (size_t n; (n = next++) < count;) try {
                    job(n);
                } catch (...) {
                    if (!failed.test_and_set()) failure = std::current_exception();
                    next = count;
                }
        });
    for (auto& thread : threads) thread.join();
    if (failure) std::rethrow_exception(failure);
}

struct Page {
    std::string group;
    int width = kShared, height = 0;  // used so far
    int limit = kShared;              // of the height
    int shelfX = 0, shelfY = 0, shelfHeight = 0;
};

// Puts a rectangle on the current shelf, or on a new one below it; false when the page is full.
bool Put(Page& page, int width, int height, int& x, int& y) {
    if (page.shelfX + width > page.width || height > page.shelfHeight) {
        if (page.height + height > page.limit) return false;
        page.shelfX = 0;
        page.shelfY = page.height;
        page.shelfHeight = height;
        page.height += height;
    }
    x = page.shelfX, y = page.shelfY;
    page.shelfX += width;
    return true;
}

// Half as large, each pixel mixed from four, for where a large picture is shown as a sign: drawing on the
// screen mixes too few of them.
void Halve(Picture& picture) {
    const Surface whole = picture.pixels;
    const int left = picture.offsetX, top = picture.offsetY;
    picture.scale /= 2, picture.pivotX /= 2, picture.pivotY /= 2;
    picture.canvasWidth = (picture.canvasWidth + 1) / 2,
    picture.canvasHeight = (picture.canvasHeight + 1) / 2;
    picture.offsetX = left / 2, picture.offsetY = top / 2;
    picture.width = (left + picture.width + 1) / 2 - picture.offsetX;
    picture.height = (top + picture.height + 1) / 2 - picture.offsetY;
    picture.pixels = NewSurface(picture.width, picture.height);
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            int sum[3] = {}, cover = 0;
            for (int i = 0; i < 4; i++) {
                const int fromX = 2 * (picture.offsetX + x) + i % 2 - left;
                const int fromY = 2 * (picture.offsetY + y) + i / 2 - top;
                if (fromX < 0 || fromY < 0 || fromX >= whole->w || fromY >= whole->h) continue;
                const Uint8* pixel = static_cast<Uint8*>(whole->pixels) + fromY * whole->pitch + fromX * 4;
                for (int c = 0; c < 3; c++) sum[c] += pixel[c] * pixel[3];
                cover += pixel[3];
            }
            Uint8* pixel = static_cast<Uint8*>(picture.pixels->pixels) + y * picture.pixels->pitch + x * 4;
            for (int c = 0; c < 3 && cover; c++) pixel[c] = Uint8(sum[c] / cover);
            pixel[3] = Uint8(cover / 4);
        }
    BleedColours(*picture.pixels);
}

void Bleach(Picture& picture, bool isWhite) {
    picture.pixels = Own(SDL_DuplicateSurface(picture.pixels.get()));
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            Uint8* pixel = static_cast<Uint8*>(picture.pixels->pixels) + y * picture.pixels->pitch + x * 4;
            const int grey = isWhite ? 255 : (pixel[0] * 77 + pixel[1] * 151 + pixel[2] * 28) / 256;
            pixel[0] = pixel[1] = pixel[2] = Uint8(grey);
        }
}

// Grey and white copies, for what cannot be used and for flashes, and small ones.
void AddTwins(std::vector<Picture>& pictures) {
    const size_t count = pictures.size();
    for (size_t i = 0; i < count; i++)
        for (auto& twin : std::vector<std::string>(pictures[i].twins)) {
            Picture copy = pictures[i];
            copy.name += "@" + twin;
            if (twin == "small")
                Halve(copy);
            else
                Bleach(copy, twin == "white");
            copy.look = LookOf(copy);
            pictures.push_back(std::move(copy));
        }
}

// Pictures that the game asks for under a second name.
void AddNames(std::vector<Picture>& pictures, const fs::path& file) {
    std::ifstream lines(file);
    std::string line;
    for (int number = 1; std::getline(lines, line); number++) {
        std::istringstream stream(line.substr(0, line.find('#')));
        std::string name, equals, from;
        if (!(stream >> name)) continue;
        stream >> equals >> from;
        auto named = [&](const std::string& wanted) {
            return std::find_if(pictures.begin(), pictures.end(), [&](auto& p) { return p.name == wanted; });
        };
        if (equals != "=" || named(from) == pictures.end())
            throw std::runtime_error(
                fmt::format("{}:{}: there is no picture \"{}\"", file.string(), number, from));
        if (named(name) != pictures.end())
            throw std::runtime_error(fmt::format("{}:{}: {} is drawn already", file.string(), number, name));
        for (const char* twin : {"", "@grey", "@white", "@small"}) {
            const auto found = named(from + twin);
            if (found == pictures.end()) continue;
            Picture copy = *found;
            copy.name = name + twin;
            pictures.push_back(std::move(copy));
        }
    }
}

// The things of one map are kept as the parts of one figure are.
bool IsOfFigure(const std::string& name) {
    return name.starts_with("Puppets/") || name.starts_with("Scenery/");
}

// Which pictures lie on a page together, as pages.txt tells it.
class Groups {
  public:
    explicit Groups(const fs::path& file) {
        std::istringstream lines(ReadFile(file));
        for (std::string line, group, pattern; std::getline(lines, line);) {
            std::istringstream words(line.substr(0, line.find('#')));
            for (words >> group; words >> pattern;) patterns.push_back({pattern, group});
        }
    }
    // Its place in the order of the file, and its name. The parts of one palette lie together.
    std::pair<size_t, std::string> Of(const std::string& name) const {
        const std::string folder = name.substr(0, name.rfind('/'));
        if (IsOfFigure(name)) return {patterns.size(), folder};
        const std::string plain = name.substr(0, name.find('@'));
        const bool isSmall = name.ends_with("@small");
        for (size_t i = 0; i < patterns.size(); i++)
            if (Fits(patterns[i].text, name) || (!isSmall && Fits(patterns[i].text, plain)))
                return {i, patterns[i].group};
        return {patterns.size(), folder};
    }

  private:
    static bool Fits(const std::string& pattern, const std::string& name) {
        return fnmatch(pattern.c_str(), name.c_str(), 0) == 0;
    }
    struct Pattern {
        std::string text, group;
    };
    std::vector<Pattern> patterns;
};

// A figure has a small page of its own, so that it can be loaded without any other.
Page PackFigure(const std::string& name, const std::vector<Picture*>& parts, int number) {
    size_t area = 0;
    for (auto* part : parts) area += size_t(part->width) * part->height;
    Page page{name, int(std::sqrt(area) * 1.3), 0, kPage};
    for (auto* part : parts) page.width = std::max(page.width, part->width + 2 * kBorder);
    page.width = std::min(page.width, kPage);
    for (auto* part : parts) {
        if (!Put(page, part->width + 2 * kBorder, part->height + 2 * kBorder, part->x, part->y))
            throw std::runtime_error(fmt::format("{}: the figure is too large for a page", part->name));
        part->page = number;
    }
    return page;
}

// Finds a place for every picture: each group has pages of its own, and so have large pictures. Every shared
// page also gets a plain white spot, so that surfaces without a picture can be drawn from it.
std::vector<Page> Pack(std::vector<Picture>& pictures, const Groups& groups) {
    std::vector<Page> pages;
    std::map<std::string, std::vector<Picture*>> members;
    std::map<std::string, Picture*> same;  // by pixels: what looks the same is stored once
    std::vector<std::pair<Picture*, Picture*>> copies;
    std::vector<std::pair<std::pair<size_t, std::string>, Picture*>> sorted;
    for (auto& picture : pictures) sorted.emplace_back(groups.Of(picture.name), &picture);
    // The first group that shows a picture has it.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](auto& a, auto& b) { return a.first.first < b.first.first; });
    for (auto& [place, picture] : sorted) {
        const std::string& group = place.second;
        auto [found, isNew] = same.emplace((IsOfFigure(picture->name) ? group : "") + picture->look, picture);
        if (!isNew) {
            copies.emplace_back(picture, found->second);
        } else if (!picture->pixels) {
            picture->page = int(pages.size());
            pages.push_back({group, picture->width, picture->height});
        } else {
            members[group].push_back(picture);
        }
    }
    std::vector<int> shared;
    for (auto& [group, inside] : members) {
        std::stable_sort(inside.begin(), inside.end(),
                         [](auto* a, auto* b) { return a->height > b->height; });
        if (IsOfFigure(group + "/")) {
            pages.push_back(PackFigure(group, inside, int(pages.size())));
            continue;
        }
        for (auto* picture : inside) {
            const int width = picture->width + 2 * kBorder, height = picture->height + 2 * kBorder;
            if (picture == inside.front() || !Put(pages.back(), width, height, picture->x, picture->y)) {
                shared.push_back(int(pages.size()));
                const int side = std::max({kShared, width, height + kSpot + 2 * kBorder});
                pages.push_back({group, side, 0, side});
                Put(pages.back(), kSpot + 2 * kBorder, kSpot + 2 * kBorder, picture->x, picture->y);
                Put(pages.back(), width, height, picture->x, picture->y);
            }
            picture->page = int(pages.size()) - 1;
        }
    }
    for (auto& picture : pictures)
        if (picture.pixels) picture.x += kBorder, picture.y += kBorder;
    for (auto& [copy, original] : copies)
        copy->page = original->page, copy->x = original->x, copy->y = original->y;
    for (int number : shared) {
        Picture spot;
        spot.name = fmt::format("Plain/{}", number);
        spot.look = "plain";
        spot.width = spot.height = spot.canvasWidth = spot.canvasHeight = kSpot;
        spot.pixels = NewSurface(kSpot, kSpot);
        SDL_FillRect(spot.pixels.get(), nullptr, 0xffffffff);
        spot.page = number, spot.x = spot.y = kBorder;
        pictures.push_back(std::move(spot));
    }
    return pages;
}

// Pages are kept as QOI, which flat colours suit and which the game reads several times as fast as PNG: a
// battle opens a dozen of them. SDL2_image reads that format but does not write it.
void SavePage(const SDL_Surface& page, const fs::path& file, int number) {
    constexpr int kRun = 0xc0, kColour = 0xfe, kColourAndCover = 0xff, kLongestRun = 62;
    using Pixel = std::array<uint8_t, 4>;
    std::string bytes = "qoif";
    auto add = [&](int byte) { bytes += static_cast<char>(byte); };
    for (int side : {page.w, page.h})
        for (int shift : {24, 16, 8, 0}) add(side >> shift);
    add(4), add(0);
    Pixel seen[64] = {}, before{0, 0, 0, 255};
    int run = 0;
    auto endRun = [&] {
        if (run > 0) add(kRun | (std::exchange(run, 0) - 1));
    };
    for (int y = 0; y < page.h; ++y) {
        const auto* row =
            reinterpret_cast<const Pixel*>(static_cast<const char*>(page.pixels) + y * page.pitch);
        for (const Pixel& pixel : std::span(row, static_cast<size_t>(page.w))) {
            if (pixel == before) {
                if (++run == kLongestRun) endRun();
                continue;
            }
            endRun();
            const int place = (pixel[0] * 3 + pixel[1] * 5 + pixel[2] * 7 + pixel[3] * 11) % 64;
            if (std::exchange(seen[place], pixel) == pixel) {
                add(place);
            } else {
                const bool isSameCover = pixel[3] == before[3];
                add(isSameCover ? kColour : kColourAndCover);
                bytes.append(pixel.begin(), pixel.end() - isSameCover);
            }
            before = pixel;
        }
    }
    endRun();
    bytes.append(7, '\0') += '\1';
    const std::string part = fmt::format("{}.{}.{}", file.string(), getpid(), number);
    if (!(std::ofstream(part, std::ios::binary) << bytes << std::flush))
        throw std::runtime_error(part + " cannot be written");
    fs::rename(part, file);
}

// Backgrounds were half of what a player loads down. What they lose here nobody sees on a phone.
void SaveBackground(const SDL_Surface& picture, const fs::path& file, int number) {
    WebPConfig config;
    WebPPicture pixels;
    WebPMemoryWriter bytes;
    WebPMemoryWriterInit(&bytes);
    const std::string part = fmt::format("{}.{}.{}", file.string(), getpid(), number);
    bool isDone = WebPConfigPreset(&config, WEBP_PRESET_DRAWING, 95) && WebPPictureInit(&pixels);
    if (isDone) {
        config.use_sharp_yuv = pixels.use_argb = 1;  // or thin lines lose their colour
        pixels.width = picture.w, pixels.height = picture.h;
        pixels.writer = WebPMemoryWrite, pixels.custom_ptr = &bytes;
        isDone = WebPPictureImportRGBX(&pixels, static_cast<uint8_t*>(picture.pixels), picture.pitch) &&
                 WebPEncode(&config, &pixels);
        WebPPictureFree(&pixels);
    }
    isDone = isDone && std::ofstream(part, std::ios::binary)
                           .write(reinterpret_cast<char*>(bytes.mem), std::streamsize(bytes.size))
                           .flush();
    WebPMemoryWriterClear(&bytes);
    if (!isDone) throw std::runtime_error(part + " cannot be written");
    fs::rename(part, file);
}

bool IsOpaque(const SDL_Surface& picture) {
    for (int y = 0; y < picture.h; y++) {
        const auto* row = static_cast<Uint8*>(picture.pixels) + y * picture.pitch;
        for (int x = 0; x < picture.w; x++)
            if (row[x * 4 + 3] != 255) return false;
    }
    return true;
}

// The file of a page, among the rendered ones: it is drawn unless it is there from an earlier build.
fs::path DrawPage(int number, const Page& page, const std::vector<Picture>& pictures,
                  const fs::path& rendered) {
    std::string contents = fmt::format("page {} {} {}\n", kRecipe, page.width, page.height);
    for (auto& picture : pictures) {
        if (picture.page != number) continue;
        if (!picture.pixels) {
            for (const char* kind : {".webp", ".clear.qoi"})
                if (const fs::path file = fs::path(picture.file).replace_extension(kind); IsCached(file))
                    return file;
            const Surface loaded = Own(IMG_Load(picture.file.c_str()));
            const Surface pixels = Own(SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0));
            const bool isOpaque = IsOpaque(*pixels);
            const fs::path file = fs::path(picture.file).replace_extension(isOpaque ? ".webp" : ".clear.qoi");
            (isOpaque ? SaveBackground : SavePage)(*pixels, file, number);
            return file;
        }
        contents += fmt::format("{} {} {}\n", picture.look, picture.x, picture.y);
    }
    const fs::path file = rendered / (Digest(contents) + ".qoi");
    if (IsCached(file)) return file;
    Surface surface = NewSurface(page.width, page.height);
    auto at = [](SDL_Surface& from, int x, int y) {
        return reinterpret_cast<Uint32*>(static_cast<Uint8*>(from.pixels) + y * from.pitch) + x;
    };
    for (auto& picture : pictures) {
        if (picture.page != number) continue;
        const int w = picture.width, h = picture.height;
        for (int y = -kBorder; y < h + kBorder; y++)
            for (int x = -kBorder; x < w + kBorder; x++)
                *at(*surface, picture.x + x, picture.y + y) =
                    *at(*picture.pixels, std::clamp(x, 0, w - 1), std::clamp(y, 0, h - 1));
    }
    SavePage(*surface, file, number);
    return file;
}

std::string DigestOfSources(const fs::path& content) {
    std::vector<fs::path> files{content / "../tools/make_maps"};
    for (auto* folder : {"pictures", "puppets", "maps"})
        for (auto& entry : fs::recursive_directory_iterator(content / folder))
            if (entry.is_regular_file()) files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    std::string all = fmt::format("{} {}\n", kFormat, kRecipe);
    for (auto& file : files) all += file.lexically_relative(content).string() + "\n" + ReadFile(file) + "\n";
    return Digest(all);
}

// Rendered pictures are kept for the user, as a compiler cache does: every checkout finds them.
fs::path RenderedFolder() {
    const char* cache = std::getenv("XDG_CACHE_HOME");
    const char* home = std::getenv("HOME");
    fs::path folder = cache ? fs::path(cache) : home ? fs::path(home) / ".cache" : fs::temp_directory_path();
    folder /= "tower-defence-pictures";
    fs::create_directories(folder);
    return folder;
}

void MakeAtlas(const fs::path& content, const fs::path& painted, const fs::path& output) {
    const fs::path cache = output / "cache", stamp = cache / "stamp";
    fs::create_directories(cache);
    // Several build folders share the result: one of them works, the others wait and find it done.
    const int lock = open((cache / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0666);
    flock(lock, LOCK_EX);
    const std::string digest = DigestOfSources(content);
    if (fs::exists(output / "atlas.txt") && fs::exists(stamp) && ReadFile(stamp) == digest) return;
    fs::remove(stamp);

    std::vector<Picture> pictures = ListPictures(content, painted);
    const fs::path rendered = RenderedFolder();
    Parallel(pictures.size(), [&](size_t i) { Render(pictures[i], rendered); });
    AddTwins(pictures);
    AddNames(pictures, content / "pictures/names.txt");
    const std::vector<Page> pages = Pack(pictures, Groups(content / "pictures/pages.txt"));
    std::vector<std::string> files(pages.size());
    Parallel(pages.size(), [&](size_t i) {
        const fs::path drawn = DrawPage(int(i), pages[i], pictures, rendered);
        files[i] = fmt::format("page_{}{}", i, drawn.extension().string());
        fs::copy_file(drawn, output / files[i], fs::copy_options::overwrite_existing);
    });
    for (auto& entry : fs::directory_iterator(output)) {
        const std::string name = entry.path().filename();
        if (name.starts_with("page_") && std::count(files.begin(), files.end(), name) == 0)
            fs::remove(entry.path());
    }

    std::sort(pictures.begin(), pictures.end(), [](auto& a, auto& b) { return a.name < b.name; });
    std::string list = fmt::format("atlas {}\n", kFormat);
    for (size_t i = 0; i < pages.size(); i++)
        list += fmt::format("page {} {} {} {}\n", files[i], pages[i].width, pages[i].height, pages[i].group);
    for (auto& p : pictures)
        list += fmt::format("{} {} {} {} {} {} {} {} {} {} {} {} {} {} {} {} {}\n", p.name, p.page, p.x, p.y,
                            p.width, p.height, p.offsetX, p.offsetY, p.canvasWidth, p.canvasHeight, p.scale,
                            p.slice[0], p.slice[1], p.slice[2], p.slice[3], p.pivotX, p.pivotY);
    std::ofstream(output / "atlas.txt.part") << list;
    fs::rename(output / "atlas.txt.part", output / "atlas.txt");

    for (auto& entry : fs::directory_iterator(rendered)) {
        std::error_code isGone;  // another checkout's build may be renaming it
        const auto used = entry.last_write_time(isGone);
        if (!isGone && fs::file_time_type::clock::now() - used > std::chrono::hours(24 * 30))
            fs::remove(entry.path(), isGone);
    }
    std::ofstream(stamp) << digest;
    fmt::print("{} pictures on {} pages\n", pictures.size(), pages.size());
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() == 3) {
            MakeAtlas(words[0], words[1], words[2]);
        } else if (words.size() == 6 && words[0] == "strip") {
            const fs::path own = fs::temp_directory_path() / fmt::format("atlas.{}", getpid());
            fs::create_directories(own);
            DrawStrip(words[1], own, words[2], words[3], words[4], words[5]);
            fs::remove_all(own);
        } else {
            fmt::print(stderr,
                       "usage: atlas CONTENT PAINTED OUTPUT\n       atlas strip CONTENT FIGURE PALETTE CLIP "
                       "OUTPUT.png\n");
            return 2;
        }
    } catch (const std::exception& error) {
        fmt::print(stderr, "atlas: {}\n", error.what());
        return 1;
    }
    return 0;
}
