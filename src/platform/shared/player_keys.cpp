#include "platform/shared/player_keys.h"

#include <fmt/format.h>
#include <nettle/sha2.h>
#include <unistd.h>

#include "platform/local/device_file.h"

namespace {

constexpr const char* kFileOfKeys = "accounts.json";

std::string HexOf(const unsigned char* bytes, size_t count) {
    std::string text;
    for (size_t i = 0; i < count; ++i) text += fmt::format("{:02x}", bytes[i]);
    return text;
}

// Nobody can make him another key, so nothing but a broken file is put aside.
bool AreKeys(const Json& all) {
    return all.is_object() && std::all_of(all.begin(), all.end(), std::mem_fn(&Json::is_object));
}

}  // namespace

PlayerKey PlayerKey::Of(const std::string& secret) {
    constexpr size_t kBytesOfId = 16;
    unsigned char digest[SHA256_DIGEST_SIZE];
    sha256_ctx sha256;
    sha256_init(&sha256);
    sha256_update(&sha256, secret.size(), reinterpret_cast<const unsigned char*>(secret.data()));
    sha256_digest(&sha256, sizeof digest, digest);
    return {"u" + HexOf(digest, kBytesOfId), secret};
}

PlayerKeys::PlayerKeys() : all(DeviceFile::Read(kFileOfKeys, AreKeys)) {
    for (Json& players : all) players.erase("");  // older games kept the world's own name among them
}

// Whoever has come to a world by its database ("dinner.example.org:5432/dinner"), and comes by its page now,
// is the same player there. No other host is told his secret.
Json PlayerKeys::PlayersOf(const std::string& world) const {
    if (all.contains(world)) return all[world];
    const std::string host = world.substr(0, world.rfind(':')) + ":";
    Json found = Json::object();
    for (const auto& [name, players] : all.items())
        if (name.starts_with(host) && name.find('/') != name.npos) found = players;
    return world.find('/') == world.npos ? found : Json::object();
}

std::optional<PlayerKey> PlayerKeys::Find(const std::string& world, const std::string& player) const {
    const Json players = PlayersOf(world);
    if (!players.contains(player) || !players[player].is_string()) return std::nullopt;
    return PlayerKey::Of(players[player].get<std::string>());
}

std::optional<PlayerKey> PlayerKeys::FindOrMake(const std::string& world, const std::string& player) {
    if (auto known = Find(world, player)) return known;
    unsigned char secret[32];
    if (getentropy(secret, sizeof secret) != 0) return std::nullopt;
    Json more = all;
    more[world] = PlayersOf(world);
    more[world][player] = HexOf(secret, sizeof secret);
    if (!DeviceFile::Write(kFileOfKeys, more)) return std::nullopt;
    all = more;
    return Find(world, player);
}

std::string PlayerKeys::FirstPlayer(const std::string& world) const {
    const Json players = PlayersOf(world);
    return players.empty() ? "" : players.begin().key();
}
