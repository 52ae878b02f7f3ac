// Texts that only the holder of a password can read, and that show when somebody changed them. Password and
// salt are the caller's; there is none in the game.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/enum_names.h"

namespace SecurityHelper {

using Text = std::optional<std::string>;

ENUM(HashMode, NO_HASH, MD5, SHA256)

struct HashHelper {
    // As lower-case hexadecimal digits.
    static std::string HashMD5(std::string_view input);
    static std::string HashSHA256(std::string_view input);
};

class AesEncryption {
  public:
    // Throws std::invalid_argument for a salt of less than 8 bytes.
    AesEncryption(std::string_view password, std::string_view saltKey);
    // Each time another text, of which nobody can tell whether the plain ones are equal.
    Text Encrypt(std::string_view plain) const;
    // None for a damaged text, and mostly for another password.
    Text Decrypt(std::string_view encrypted) const;

  private:
    friend class DataEncryption;
    std::array<unsigned char, 48> keys;  // 16 bytes for the cipher, 32 for the seal
};

class DataEncryption {
  public:
    DataEncryption(std::string_view password, std::string_view saltKey, HashMode hashMode = HashMode::MD5)
        : hashMode(hashMode), aesEncryption(password, saltKey) {}
    // The seal, ".", and the cipher text; without a hash mode the cipher text alone.
    Text Encrypt(std::string_view plain) const;
    // None when anything is wrong with it, also when it was written in another mode.
    Text Decrypt(std::string_view encrypted) const;

    HashMode hashMode;

  private:
    std::string Seal(std::string_view cipherText) const;
    static constexpr char delimiter = '.';
    AesEncryption aesEncryption;

  public:
    // ---- nobody calls these at present ----
    std::string Hash(std::string_view plain) const;
};

}  // namespace SecurityHelper
