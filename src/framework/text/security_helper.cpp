#include "framework/text/security_helper.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

#include "engine/core/strings.h"
#include "framework/text/text_codec.h"

namespace SecurityHelper {

namespace {

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string ToHex(const unsigned char* bytes, unsigned size) {
    std::string text;
    for (unsigned i = 0; i < size; ++i)
        for (int half : {bytes[i] >> 4, bytes[i] & 15}) text += "0123456789abcdef"[half];
    return text;
}

std::string Digest(std::string_view input, const EVP_MD* kind) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(input.data(), input.size(), digest, &size, kind, nullptr))
        throw std::runtime_error("this device has no such digest");
    return ToHex(digest, size);
}

constexpr size_t kBlock = 16;

// None when it does not fit the key.
Text Cipher(std::string_view input, const unsigned char* key, const unsigned char* start, bool isEncrypting) {
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(),
                                                                      EVP_CIPHER_CTX_free);
    std::string output(input.size() + kBlock, '\0');
    auto* out = reinterpret_cast<unsigned char*>(output.data());
    int size = 0, rest = 0;
    if (!EVP_CipherInit_ex(cipher.get(), EVP_aes_128_cbc(), nullptr, key, start, isEncrypting) ||
        !EVP_CipherUpdate(cipher.get(), out, &size, Bytes(input), static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(cipher.get(), out + size, &rest))
        return std::nullopt;
    output.resize(static_cast<size_t>(size + rest));
    return output;
}

}  // namespace

std::string HashHelper::HashMD5(std::string_view input) { return Digest(input, EVP_md5()); }
std::string HashHelper::HashSHA256(std::string_view input) { return Digest(input, EVP_sha256()); }

AesEncryption::AesEncryption(std::string_view password, std::string_view saltKey) {
    if (saltKey.size() < 8) throw std::invalid_argument("the salt needs at least 8 bytes");
    constexpr int kRounds = 600000;  // makes guessing slow: about 0.1 s each
    if (!PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), Bytes(saltKey),
                           static_cast<int>(saltKey.size()), kRounds, EVP_sha256(),
                           static_cast<int>(keys.size()), keys.data()))
        throw std::runtime_error("no key can be made from the password");
}

Text AesEncryption::Encrypt(std::string_view plain) const {
    unsigned char start[kBlock];
    if (RAND_bytes(start, sizeof start) != 1) return std::nullopt;
    Text cipherText = Cipher(plain, keys.data(), start, true);
    if (!cipherText) return std::nullopt;
    return ToBase64(std::string(reinterpret_cast<char*>(start), sizeof start) + *cipherText);
}

Text AesEncryption::Decrypt(std::string_view encrypted) const {
    Text bytes = FromBase64(encrypted);
    if (!bytes || bytes->size() < 2 * kBlock) return std::nullopt;
    return Cipher(std::string_view(*bytes).substr(kBlock), keys.data(), Bytes(*bytes), false);
}

// Made from the cipher text and a key of its own, so that it tells nothing of the plain text and cannot be
// forged.
std::string DataEncryption::Seal(std::string_view cipherText) const {
    unsigned char seal[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(hashMode == HashMode::MD5 ? EVP_md5() : EVP_sha256(), aesEncryption.keys.data() + kBlock, 32,
         Bytes(cipherText), cipherText.size(), seal, &size);
    return ToHex(seal, size);
}

Text DataEncryption::Encrypt(std::string_view plain) const {
    Text cipherText = aesEncryption.Encrypt(plain);
    if (!cipherText || hashMode == HashMode::NO_HASH) return cipherText;
    return Seal(*cipherText) + delimiter + *cipherText;
}

Text DataEncryption::Decrypt(std::string_view encrypted) const {
    if (hashMode == HashMode::NO_HASH) return aesEncryption.Decrypt(encrypted);
    std::vector<std::string_view> pieces = Split(encrypted, delimiter);
    std::erase(pieces, "");
    if (pieces.size() != 2) return std::nullopt;
    const std::string seal = Seal(pieces[1]);
    if (seal.size() != pieces[0].size() || CRYPTO_memcmp(seal.data(), pieces[0].data(), seal.size()) != 0)
        return std::nullopt;
    return aesEncryption.Decrypt(pieces[1]);
}

std::string DataEncryption::Hash(std::string_view plain) const {
    if (hashMode == HashMode::NO_HASH) return "";
    return hashMode == HashMode::MD5 ? HashHelper::HashMD5(plain) : HashHelper::HashSHA256(plain);
}

}  // namespace SecurityHelper
