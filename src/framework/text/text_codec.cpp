/*
 * Packs a text as gzip data behind a four-byte length and writes the whole as Base64, and undoes
 * it again. CompressString ends in ToBase64; DecompressString starts with FromBase64, checks the
 * length against kMostBytes and only then inflates. Bad Base64 gives an empty optional, while the
 * compressor turns failures into std::runtime_error.
 */
#include "framework/text/text_codec.h"

#include <nettle/base64.h>
#include <zlib.h>

#include <stdexcept>

std::string ToBase64(std::string_view bytes) {
    std::string text(BASE64_ENCODE_RAW_LENGTH(bytes.size()), '\0');
    base64_encode_raw(text.data(), bytes.size(), reinterpret_cast<const unsigned char*>(bytes.data()));
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    static constexpr std::string_view kDigits =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t group = 0;
    int digits = 0, padding = 0;
    for (char c : text) {
        if (c == ' ' || c == '\n' || c == '\r' || c == '\t') continue;
        const size_t digit = c == '=' ? 0 : kDigits.find(c);
        if (digit == kDigits.npos || (padding && c != '=')) return std::nullopt;
        padding += c == '=';
        // Four digits of 6 bits make 24, given out as three bytes; older bits lie above them and
        // are masked away.
        group = group << 6 | static_cast<uint32_t>(digit);
        if (++digits % 4) continue;
        for (int shift : {16, 8, 0}) bytes += static_cast<char>(group >> shift & 255);
    }
    if (digits % 4 || padding > 2) return std::nullopt;
    // Padding counted as zero digits above, so its bytes go again: TQ== gives three bytes, loses
    // two and leaves M.
    bytes.resize(bytes.size() - static_cast<size_t>(padding));
    return bytes;
}

// 15 asks for the largest window, the added 16 for a gzip header and trailer.
static constexpr int kGzip = 15 + 16;  // as zlib is told of it

std::string StringCompressor::CompressString(std::string_view text) {
    if (text.size() > kMostBytes) throw std::runtime_error("the text is too long for a backup");
    const auto length = static_cast<uint32_t>(text.size());
    std::string bytes;
    // Lowest byte first: a length of 300 is written as 44, 1, 0, 0.
    for (int shift : {0, 8, 16, 24}) bytes += static_cast<char>(length >> shift & 255);

    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("there is no memory to compress a backup");
    // With room for the worst case, the single deflate call below can finish the stream.
    bytes.resize(4 + deflateBound(&stream, length));
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = length;
    stream.next_out = reinterpret_cast<Bytef*>(bytes.data() + 4);
    stream.avail_out = static_cast<uInt>(bytes.size() - 4);
    deflate(&stream, Z_FINISH);
    bytes.resize(4 + stream.total_out);
    deflateEnd(&stream);
    return ToBase64(bytes);
}

std::string StringCompressor::DecompressString(std::string_view compressedText) {
    std::optional<std::string> bytes = FromBase64(compressedText);
    if (!bytes) throw std::runtime_error("the backup is no Base64 text");
    if (bytes->size() < 4) throw std::runtime_error("the backup has no length");
    uint32_t length = 0;
    for (size_t i : {3, 2, 1, 0}) length = length << 8 | static_cast<unsigned char>((*bytes)[i]);
    if (length > kMostBytes) throw std::runtime_error("the backup's length is wrong");

    z_stream stream{};
    if (inflateInit2(&stream, kGzip) != Z_OK) throw std::runtime_error("there is no memory to read a backup");
    stream.next_in = reinterpret_cast<Bytef*>(bytes->data() + 4);
    stream.avail_in = static_cast<uInt>(bytes->size() - 4);
    // Piece by piece, so that a wrong length costs no memory.
    std::string text;
    int status = Z_OK;
    // A text of exactly this length still gets one more turn, in which inflate can reach the
    // stream's end; once the text is longer, nothing more is read.
    while (status == Z_OK && text.size() <= length) {
        char piece[1 << 14];
        stream.next_out = reinterpret_cast<Bytef*>(piece);
        stream.avail_out = sizeof piece;
        status = inflate(&stream, Z_NO_FLUSH);
        text.append(piece, sizeof piece - stream.avail_out);
    }
    inflateEnd(&stream);
    // Inflate could go no further for want of input, before the stream had ended.
    if (status == Z_BUF_ERROR) throw std::runtime_error("the backup was cut off");
    if (status != Z_OK && status != Z_STREAM_END) throw std::runtime_error("the backup is damaged");
    text.resize(length);  // a length that is too large gives zeros at the end
    return text;
}
