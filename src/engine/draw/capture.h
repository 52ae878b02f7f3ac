// What the screen shows, as pixels to work on.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

struct Bitmap {
    struct Pixel {
        uint8_t r = 0, g = 0, b = 0, a = 0;
        bool operator==(const Pixel&) const = default;
    };
    Bitmap() = default;
    Bitmap(int width, int height)
        : width(width), height(height), pixels(static_cast<size_t>(width * height)) {}
    Pixel& At(int x, int y) { return pixels[static_cast<size_t>(y * width + x)]; }
    const Pixel& At(int x, int y) const { return pixels[static_cast<size_t>(y * width + x)]; }

    int width = 0, height = 0;
    std::vector<Pixel> pixels;  // from the upper left corner
};

struct ScreenCapture {
    // Above 0, so many frames make a second of the game, however long each of them takes.
    static inline int frameRate = 0;
    // Both answer why they failed, or nothing. Reading opens a hidden window when there is none.
    static std::string Read(Bitmap& picture);
    static std::string Write(const Bitmap& picture, const std::string& pngFile);
};
