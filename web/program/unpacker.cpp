// The page's worker: unpacks Ogg Vorbis, which not every browser reads, into what the game's mixer plays
// (44100 a second, two channels of 16 bits).
#include <emscripten.h>
#include <vorbis/vorbisfile.h>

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

}  // namespace

extern "C" EMSCRIPTEN_KEEPALIVE void Unpack(int id, const unsigned char* bytes, size_t size) {
    File file{bytes, size};
    OggVorbis_File sound;
    std::vector<int16_t> both;
    if (ov_open_callbacks(&file, &sound, nullptr, 0, {Read, nullptr, nullptr, nullptr}) == 0) {
        const int channels = ov_info(&sound, -1)->channels;
        char piece[1 << 14];
        int part = 0;
        for (long read; (read = ov_read(&sound, piece, sizeof piece, 0, 2, 1, &part)) > 0;) {
            const auto* samples = reinterpret_cast<const int16_t*>(piece);
            for (long i = 0; i < read / 2; ++i) both.insert(both.end(), channels == 1 ? 2 : 1, samples[i]);
        }
        ov_clear(&sound);
    }
    // clang-format off
    EM_ASM({
        const bytes = $2 ? HEAPU8.slice($1, $1 + $2) : null;
        postMessage({id: $0, bytes, w: 0, h: 0}, bytes ? [bytes.buffer] : []);
    }, id, both.data(), both.size() * sizeof(int16_t));
    // clang-format on
}

int main() {
    // clang-format off
    EM_ASM({
        onmessage = ({data}) => {
            const at = _malloc(data.bytes.length);
            HEAPU8.set(data.bytes, at);
            _Unpack(data.id, at, data.bytes.length);
            _free(at);
        };
        for (const message of Module.early) onmessage(message);
    });
    // clang-format on
}
