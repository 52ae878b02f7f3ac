// Opens what the page brings first. The browser can do that only with an older format, which is a third larger.
#include <brotli/decode.h>
#include <emscripten.h>

static BrotliDecoderState* state;
static uint8_t piece[256 << 10];

// The page's: takes the next part of what was packed.
extern void Give(const uint8_t* bytes, size_t size);

EMSCRIPTEN_KEEPALIVE uint8_t* Piece(void) { return piece; }

// The piece has as many bytes. Answers 0 when they make no sense.
EMSCRIPTEN_KEEPALIVE int Open(size_t size) {
    if (!state) state = BrotliDecoderCreateInstance(NULL, NULL, NULL);
    const uint8_t* next = piece;
    BrotliDecoderResult result;
    do {
        size_t room = 0, ready = 0;
        result = BrotliDecoderDecompressStream(state, &size, &next, &room, NULL, NULL);
        const uint8_t* bytes = BrotliDecoderTakeOutput(state, &ready);
        if (ready) Give(bytes, ready);
    } while (result == BROTLI_DECODER_RESULT_NEEDS_MORE_OUTPUT);
    return result != BROTLI_DECODER_RESULT_ERROR;
}
