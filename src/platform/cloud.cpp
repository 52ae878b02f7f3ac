/*
 * Tests keys and paths before they reach the database: a path is cut at its slashes and each piece
 * must be a key.
 */
#include "platform/cloud.h"

bool CloudDatabase::IsKey(std::string_view text) {
    constexpr size_t kLongest = 768;
    return !text.empty() && text.size() <= kLongest && text.find_first_of(".#$[]/\x7f") == text.npos &&
           std::none_of(text.begin(), text.end(), [](unsigned char c) { return c < ' '; });
}

bool CloudDatabase::IsPath(std::string_view text) { return std::ranges::all_of(KeysOf(text), IsKey); }

// One leading slash is dropped, so "/users/abc" and "users/abc" give the same keys.
std::vector<std::string_view> CloudDatabase::KeysOf(std::string_view path) {
    return Split(path.substr(path.starts_with('/')), '/');
}
