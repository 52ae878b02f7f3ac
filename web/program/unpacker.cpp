// The page's worker. It unpacks sounds, which not every browser reads, into what the game's mixer plays
// (44100 samples of 16 bits a second, for one side or two), and pictures into their pixels: browsers do that
// through a canvas, which loses colours, and some of them keep each picture in the graphics' memory for good.
#include <emscripten.h>
#include <vorbis/vorbisfile.h>
#include <webp/decode.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <vector>

namespace {

struct File {
    const unsigned char* bytes;
    size_t size, at = 0;
};

size_t Read(void* to, size_t size, size_t count, void* source) {
    File& file = *static_cast<File*>(source);
    const size_t read = std::min(size * count, file.size - file.at);
    std::memcpy(to, file.bytes + file.at, read);
    file.at += read;
    return size ? read / size : 0;
}

// What nobody sees has lost its colour. Beside an edge it takes that of its neighbour, since a picture that
// is drawn smaller or turned mixes them; elsewhere it becomes alike, so that the game can keep it in little
// room.
void ClearUnseen(std::vector<uint32_t>& pixels, int width) {
    constexpr uint32_t kColour = 0xffffff;
    const int size = static_cast<int>(pixels.size());
    for (int i = 0; i < size; ++i) {
        if (pixels[i] & ~kColour) continue;
        uint32_t clearest = 0;
        for (int row : {-width, 0, width})
            for (int near = i + row - 1; near <= i + row + 1; ++near)
                if (near >= 0 && near < size && pixels[near] >> 24 > clearest >> 24) clearest = pixels[near];
        pixels[i] = clearest & kColour;
    }
}

// Half as wide and high. What is clear has no say in the colour.
void Halve(std::vector<uint32_t>& pixels, int& width, int& height) {
    const int w = (width + 1) / 2, h = (height + 1) / 2;
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            const int left = x * width / w, top = y * height / h;
            uint32_t sums[4] = {}, alpha = 0;
            for (int row : {top, std::min(top + 1, height - 1)})
                for (int column : {left, std::min(left + 1, width - 1)}) {
                    const uint32_t pixel = pixels[row * width + column], weight = (pixel >> 24) * 64 + 1;
                    alpha += pixel >> 24;
                    for (int i = 0; i < 3; ++i) sums[i] += (pixel >> 8 * i & 255) * weight;
                    sums[3] += weight;
                }
            uint32_t mean = (alpha + 2) / 4 << 24;
            for (int i = 0; i < 3; ++i) mean |= (sums[i] + sums[3] / 2) / sums[3] << 8 * i;
            pixels[y * w + x] = mean;  // nobody needs what was there any more
        }
    width = w, height = h;
    pixels.resize(static_cast<size_t>(w) * static_cast<size_t>(h));
}

void Send(int id, const void* bytes, size_t size, int w, int h, bool isStereo = false) {
    // clang-format off
    EM_ASM({
        const bytes = $2 ? HEAPU8.slice($1, $1 + $2) : null;
        postMessage({id: $0, bytes, w: $3, h: $4, isStereo: $5}, bytes ? [bytes.buffer] : []);
    }, id, bytes, size, w, h, isStereo);
    // clang-format on
}

}  // namespace

extern "C" {

EMSCRIPTEN_KEEPALIVE void UnpackPicture(int id, const unsigned char* bytes, size_t size, bool isCoarse) {
    WebPDecoderConfig config;
    WebPInitDecoderConfig(&config);
    int w = 0, h = 0;
    std::vector<uint32_t> pixels;
    if (WebPGetFeatures(bytes, size, &config.input) == VP8_STATUS_OK) {
        w = config.input.width, h = config.input.height;
        // The largest, such as a battle's ground, have nothing clear: they never take the room of the whole.
        const bool isHalved = isCoarse && !config.input.has_alpha;
        if (isHalved) w = (w + 1) / 2, h = (h + 1) / 2;
        config.options.use_scaling = isHalved;
        config.options.scaled_width = w, config.options.scaled_height = h;
        pixels.resize(static_cast<size_t>(w) * static_cast<size_t>(h));
        config.output.colorspace = MODE_RGBA;
        config.output.is_external_memory = 1;
        config.output.u.RGBA = {reinterpret_cast<uint8_t*>(pixels.data()), w * 4, pixels.size() * 4};
        if (WebPDecode(bytes, size, &config) != VP8_STATUS_OK) {
            pixels.clear();
        } else if (!isHalved) {
            ClearUnseen(pixels, w);
            if (isCoarse) Halve(pixels, w, h);
        }
    }
    Send(id, pixels.data(), pixels.size() * 4, w, h);
}

EMSCRIPTEN_KEEPALIVE void UnpackSound(int id, const unsigned char* bytes, size_t size) {
    File file{bytes, size};
    OggVorbis_File sound;
    std::vector<char> samples;
    int channels = 0;
    if (ov_open_callbacks(&file, &sound, nullptr, 0, {Read, nullptr, nullptr, nullptr}) == 0) {
        channels = ov_info(&sound, -1)->channels;
        char piece[1 << 14];
        int part = 0;
        for (long read; (read = ov_read(&sound, piece, sizeof piece, 0, 2, 1, &part)) > 0;)
            samples.insert(samples.end(), piece, piece + read);
        ov_clear(&sound);
    }
    Send(id, samples.data(), samples.size(), 0, 0, channels == 2);
}

}  // extern "C"

int main() {
    // clang-format off
    EM_ASM({
        onmessage = ({data}) => {
            const at = _malloc(data.bytes.length);
            HEAPU8.set(data.bytes, at);
            (data.isPicture ? _UnpackPicture : _UnpackSound)(data.id, at, data.bytes.length, data.isCoarse);
            _free(at);
        };
        for (const message of Module.early) onmessage(message);
    });
    // clang-format on
}
