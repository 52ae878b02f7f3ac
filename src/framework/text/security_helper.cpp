/*
 * Encrypts texts with AES-128 in CBC mode and, unless the mode is NO_HASH, puts a keyed hash in
 * front. The AesEncryption constructor stretches password and salt into 48 bytes of keys, which
 * the later calls read. DataEncryption::Encrypt enciphers first and seals the Base64 result;
 * Decrypt compares the seal before it deciphers anything. Both sides need the same password, salt
 * and hash mode. Failures come back as an empty optional, apart from a short salt, which throws.
 */
#include "framework/text/security_helper.h"

#include <nettle/aes.h>
#include <nettle/cbc.h>
#include <nettle/hmac.h>
#include <nettle/md5.h>
#include <nettle/memops.h>
#include <nettle/pbkdf2.h>
#include <nettle/sha2.h>
#include <unistd.h>

#include <stdexcept>

#include "engine/core/strings.h"
#include "framework/text/text_codec.h"

namespace SecurityHelper {

namespace {

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string ToHex(const unsigned char* bytes, size_t size) {
    std::string text;
    for (size_t i = 0; i < size; ++i)
        for (int half : {bytes[i] >> 4, bytes[i] & 15}) text += "0123456789abcdef"[half];
    return text;
}

// Runs plain and keyed nettle hashes alike through the same three steps; begin is a parameter of
// its own because the HMAC variants must also set a key there.
template <class Context, size_t kSize>
std::string Digest(auto begin, auto update, auto end, std::string_view input) {
    Context context;
    begin(&context);
    update(&context, input.size(), Bytes(input));
    unsigned char digest[kSize];
    end(&context, kSize, digest);
    return ToHex(digest, kSize);
}

constexpr size_t kBlock = AES_BLOCK_SIZE;
constexpr size_t kSealKeySize = 32;

std::string Encipher(std::string_view plain, const unsigned char* key, const unsigned char* start) {
    struct CBC_CTX(aes128_ctx, kBlock) cipher;
    aes128_set_encrypt_key(&cipher.ctx, key);
    CBC_SET_IV(&cipher, start);
    // Filled up to whole blocks, also when it has them: each byte tells how many there are.
    const size_t filling = kBlock - plain.size() % kBlock;
    // 20 bytes get 12 bytes of value 12 and make 32; 16 bytes get a whole block of 16s, so
    // Decipher can always read the last byte as a count.
    std::string text = std::string(plain) + std::string(filling, static_cast<char>(filling));
    auto* bytes = reinterpret_cast<unsigned char*>(text.data());
    CBC_ENCRYPT(&cipher, aes128_encrypt, text.size(), bytes, bytes);
    return text;
}

// None when it does not fit the key.
Text Decipher(std::string_view input, const unsigned char* key, const unsigned char* start) {
    // CBC works on whole blocks, and an empty input would leave text.back() below without a byte
    // to read.
    if (input.empty() || input.size() % kBlock != 0) return std::nullopt;
    struct CBC_CTX(aes128_ctx, kBlock) cipher;
    aes128_set_decrypt_key(&cipher.ctx, key);
    CBC_SET_IV(&cipher, start);
    std::string text(input.size(), '\0');
    CBC_DECRYPT(&cipher, aes128_decrypt, text.size(), reinterpret_cast<unsigned char*>(text.data()),
                Bytes(input));
    const auto filling = static_cast<unsigned char>(text.back());
    // The count must lie between 1 and 16 and that many equal bytes must end the text; a wrong key
    // mostly fails here.
    if (filling == 0 || filling > kBlock || !text.ends_with(std::string(filling, static_cast<char>(filling))))
        return std::nullopt;
    text.erase(text.size() - filling);
    return text;
}

}  // namespace

std::string HashHelper::HashMD5(std::string_view input) {
    return Digest<md5_ctx, MD5_DIGEST_SIZE>(md5_init, md5_update, md5_digest, input);
}
std::string HashHelper::HashSHA256(std::string_view input) {
    return Digest<sha256_ctx, SHA256_DIGEST_SIZE>(sha256_init, sha256_update, sha256_digest, input);
}

AesEncryption::AesEncryption(std::string_view password, std::string_view saltKey) {
    if (saltKey.size() < 8) throw std::invalid_argument("the salt needs at least 8 bytes");
    constexpr int kRounds = 600000;  // makes guessing slow: about 0.1 s each
    pbkdf2_hmac_sha256(password.size(), Bytes(password), kRounds, saltKey.size(), Bytes(saltKey), keys.size(),
                       keys.data());
}

Text AesEncryption::Encrypt(std::string_view plain) const {
    unsigned char start[kBlock];
    // A fresh random start makes equal plain texts encrypt differently; it goes in front of the
    // cipher text because Decrypt needs it again.
    if (getentropy(start, sizeof start) != 0) return std::nullopt;
    return ToBase64(std::string(reinterpret_cast<char*>(start), sizeof start) +
                    Encipher(plain, keys.data(), start));
}

Text AesEncryption::Decrypt(std::string_view encrypted) const {
    Text bytes = FromBase64(encrypted);
    // The start and at least one block: even an empty plain text gives 16 + 16 bytes.
    if (!bytes || bytes->size() < 2 * kBlock) return std::nullopt;
    return Decipher(std::string_view(*bytes).substr(kBlock), keys.data(), Bytes(*bytes));
}

// Made from the cipher text and a key of its own, so that it tells nothing of the plain text and cannot be
// forged.
std::string DataEncryption::Seal(std::string_view cipherText) const {
    const unsigned char* key = aesEncryption.keys.data() + kBlock;
    if (hashMode == HashMode::MD5)
        return Digest<hmac_md5_ctx, MD5_DIGEST_SIZE>(
            [key](auto* hmac) { hmac_md5_set_key(hmac, kSealKeySize, key); }, hmac_md5_update,
            hmac_md5_digest, cipherText);
    return Digest<hmac_sha256_ctx, SHA256_DIGEST_SIZE>(
        [key](auto* hmac) { hmac_sha256_set_key(hmac, kSealKeySize, key); }, hmac_sha256_update,
        hmac_sha256_digest, cipherText);
}

Text DataEncryption::Encrypt(std::string_view plain) const {
    Text cipherText = aesEncryption.Encrypt(plain);
    if (!cipherText || hashMode == HashMode::NO_HASH) return cipherText;
    return Seal(*cipherText) + delimiter + *cipherText;
}

Text DataEncryption::Decrypt(std::string_view encrypted) const {
    if (hashMode == HashMode::NO_HASH) return aesEncryption.Decrypt(encrypted);
    // The delimiter is no Base64 or hexadecimal character, so a sealed text falls into exactly two
    // pieces and a NO_HASH text into one.
    std::vector<std::string_view> pieces = Split(encrypted, delimiter);
    std::erase(pieces, "");
    if (pieces.size() != 2) return std::nullopt;
    const std::string seal = Seal(pieces[1]);
    // Sizes come first, since memeql_sec reads the same number from both; its time does not depend
    // on where they differ. An MD5 seal has 32 digits, a SHA-256 one 64.
    if (seal.size() != pieces[0].size() || !memeql_sec(seal.data(), pieces[0].data(), seal.size()))
        return std::nullopt;
    return aesEncryption.Decrypt(pieces[1]);
}

std::string DataEncryption::Hash(std::string_view plain) const {
    if (hashMode == HashMode::NO_HASH) return "";
    return hashMode == HashMode::MD5 ? HashHelper::HashMD5(plain) : HashHelper::HashSHA256(plain);
}

}  // namespace SecurityHelper
