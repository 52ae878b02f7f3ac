// The form in which a player's whole record travels to the cloud and back: compressed, with its length in
// front, as Base64 text.
#pragma once
#include <optional>
#include <string>
#include <string_view>

std::string ToBase64(std::string_view bytes);
// None when it is something else. White space between the characters does not matter.
std::optional<std::string> FromBase64(std::string_view text);

struct StringCompressor {
    static constexpr size_t kMostBytes = 32 << 20;  // of a text; a record has less than one million

    static std::string CompressString(std::string_view text);
    // Throws std::runtime_error with the reason when the text is damaged or was cut off.
    static std::string DecompressString(std::string_view compressedText);
};
