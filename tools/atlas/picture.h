// A rendered picture on its way to an atlas page.
#pragma once

#include <SDL.h>

#include <array>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

using Surface = std::shared_ptr<SDL_Surface>;

Surface Own(SDL_Surface* surface);
Surface NewSurface(int width, int height);

constexpr int kPage = 2048;  // the largest texture that every phone takes

struct Picture {
    std::string name;              // what the game asks for
    std::filesystem::path source;  // the SVG
    std::string style;             // added to the SVG's own, to show one part or other colours
    float zoom = 1;
    SDL_Rect cut{};              // what is kept of the canvas; all of it when empty
    int corner = 0;              // radius to which the corners of what is kept are rounded
    float scale = 2;             // picture pixels for one on the reference screen
    std::array<int, 4> slice{};  // left, top, right, bottom
    std::vector<std::string> twins;
    bool isPart = false;   // of a figure or of scenery: trimmed, however large its canvas is
    bool isAlone = false;  // on a page of its own, however small it is
    bool hasPivot = false;
    float pivotX = 0, pivotY = 0;  // the point that is placed, and turned about

    int canvasWidth = 0, canvasHeight = 0;
    int offsetX = 0, offsetY = 0;  // of the trimmed pixels on the canvas
    int width = 0, height = 0;     // of the trimmed pixels
    Surface pixels;                // none for a background: its rendered file becomes a page as it is
    std::filesystem::path file;
    std::string look;  // the same for pictures that look the same
    int page = -1, x = 0, y = 0;
};

// Renders a picture, or takes it from the cache, and trims it.
void Render(Picture& picture, const std::filesystem::path& cache);

// Whether a file of the cache is there; it then counts as in use.
bool IsCached(const std::filesystem::path& file);

// Gives clear pixels the colour of their neighbours: scaled drawing mixes them in, and black would leave a
// rim.
void BleedColours(SDL_Surface& surface);

std::string LookOf(const Picture& picture);

// Lists the pictures of content/pictures and content/puppets, and those that were painted from content/maps.
std::vector<Picture> ListPictures(const std::filesystem::path& content, const std::filesystem::path& painted);

// Draws moments of a clip side by side, to look at the motion.
void DrawStrip(const std::filesystem::path& content, const std::filesystem::path& cache,
               const std::string& skeleton, const std::string& palette, const std::string& clip,
               const std::filesystem::path& output);

// A short name for these bytes that no others have.
std::string Digest(std::string_view bytes);
std::string ReadFile(const std::filesystem::path& file);
