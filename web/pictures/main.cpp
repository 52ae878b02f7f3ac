// shrink PICTURE RESULT [flat]: writes it as a phone loads it. A painting loses what nobody sees, and is a
// fifth as large; what is smaller without that loses nearly nothing, and no flat colour. With `flat` that
// goes for all.
#include <SDL_image.h>
#include <webp/encode.h>

#include <cstdio>
#include <fstream>
#include <string>
#include <string_view>

namespace {

std::string Pack(const SDL_Surface& pixels, bool isExact) {
    WebPConfig config;
    WebPConfigPreset(&config, WEBP_PRESET_DRAWING, 82);
    config.use_sharp_yuv = 1;  // else red and blue run over the outlines
    if (isExact) WebPConfigLosslessPreset(&config, 3), config.near_lossless = 60;
    WebPPicture picture;
    WebPPictureInit(&picture);
    picture.use_argb = 1;
    picture.width = pixels.w, picture.height = pixels.h;
    WebPMemoryWriter written;
    WebPMemoryWriterInit(&written);
    picture.writer = WebPMemoryWrite, picture.custom_ptr = &written;
    const bool isPacked =
        WebPPictureImportRGBA(&picture, static_cast<const uint8_t*>(pixels.pixels), pixels.pitch) &&
        WebPEncode(&config, &picture);
    std::string bytes;
    if (isPacked) bytes.assign(reinterpret_cast<const char*>(written.mem), written.size);
    WebPPictureFree(&picture);
    WebPMemoryWriterClear(&written);
    return bytes;
}

}  // namespace

int main(int count, char** words) {
    const bool isFlat = count == 4 && words[3] == std::string_view("flat");
    if (count != 3 && !isFlat) return std::fprintf(stderr, "usage: shrink PICTURE RESULT [flat]\n"), 2;
    SDL_Surface* read = IMG_Load(words[1]);
    SDL_Surface* pixels = read ? SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_RGBA32, 0) : nullptr;
    if (!pixels) return std::fprintf(stderr, "%s: %s\n", words[1], SDL_GetError()), 1;
    std::string packed = Pack(*pixels, isFlat);
    constexpr int kSmall = 300'000;  // larger ones are paintings
    if (!isFlat && pixels->w * pixels->h < kSmall)
        if (std::string exact = Pack(*pixels, true); exact.size() < packed.size()) packed = std::move(exact);
    if (packed.empty()) return std::fprintf(stderr, "%s: cannot be packed\n", words[1]), 1;
    std::ofstream file(words[2], std::ios::binary);
    file << packed;
    return file.flush() ? 0 : 1;
}
