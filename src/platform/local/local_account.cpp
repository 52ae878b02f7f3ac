// Who plays, as the local services have it. Each data folder is a device with a player of its own; a play
// gives it another with "set account NAME". Nobody needs a password: all of it stays on this machine.
#include <fmt/format.h>

#include <filesystem>

#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "platform/account.h"
#include "platform/local/local_sheet.h"
#include "platform/local/local_world.h"

namespace {

constexpr std::string_view kTokenStart = "local:";

// The same on every machine.
uint64_t HashOfName(std::string_view text) {
    uint64_t hash = 14695981039346656037u;
    for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return hash;
}

std::string IdOfName(std::string_view name) { return fmt::format("u{:016x}", HashOfName(name)); }

std::string NameOnThisDevice() {
    Json& name = LocalWorld::Instance().DeviceState()["player"];
    if (!name.is_string()) {
        const std::string folder =
            App::dataFolder.empty() ? "" : std::filesystem::absolute(App::dataFolder).string();
        name = fmt::format("Guest {:06}", HashOfName(folder) % 1000000);
        LocalWorld::Instance().KeepDeviceState();
    }
    return name;
}

class LocalAccount final : public Account {
  public:
    std::optional<User> Current() override {
        const Json& kept = LocalWorld::Instance().DeviceState()["account"];
        if (!kept.is_object()) return std::nullopt;
        const std::string name = kept.value("name", "");
        return User{IdOfName(name), name, "", {kept.value("provider", "")}};
    }

    void SignIn(Provider provider, const std::string& token, Callback<SignedIn> answer) override {
        auto tell = [this, provider, token, answer](bool isReached) {
            if (!isReached || !token.starts_with(kTokenStart)) return answer(SignedIn::Failed);
            Keep({{"name", token.substr(kTokenStart.size())},
                  {"provider", provider == Provider::GamesService ? "local.games" : "local.social"}});
            answer(SignedIn::Done);
        };
        LocalWorld::Instance().Reach({this, "sign in", tell});
    }
    void SignOut() override { Keep(Json()); }

  private:
    void Keep(const Json& account) {
        LocalWorld& world = LocalWorld::Instance();
        if (std::exchange(world.DeviceState()["account"], account) == account) return;
        world.KeepDeviceState();
        Answers::Add(Callback<>(this, "changed", [this] { changed(); }));
    }
};

class LocalGames final : public GamesService {
  public:
    void Authenticate(bool, Callback<bool> answer) override {
        auto tell = [this, answer](bool isReached) {
            if (isReached) player = Player{IdOfName(NameOnThisDevice()), NameOnThisDevice()};
            answer(isReached);
        };
        LocalWorld::Instance().Reach({this, "authenticate", tell});
    }
    std::optional<Player> LocalPlayer() override { return player; }

    void ServerAuthCode(bool, Callback<const std::string&> answer) override {
        auto tell = [this, answer](bool isReached) {
            answer(isReached && player ? std::string(kTokenStart) + player->name : "");
        };
        LocalWorld::Instance().Reach({this, "code", tell});
    }

    void LoadAchievements(Callback<const std::vector<Achievement>&> answer) override {
        auto tell = [answer](const std::optional<Json>& stored) {
            std::vector<Achievement> all;
            if (stored && stored->is_object())
                for (const auto& [id, percent] : stored->items()) all.push_back({id, percent.get<double>()});
            for (const auto& [id, title] : LocalWorld::Settings().at("achievements").items())
                if (stored && !stored->contains(id)) all.push_back({id, 0});
            answer(all);
        };
        LocalWorld::Instance().Ask([path = Path()](CloudFile& file) { return file.Read({OfPlayer(path)}); },
                                   {this, "load", tell});
    }

    void ReportProgress(const std::string& id, double percent, Callback<bool> answer) override {
        auto write = [path = Path(), id, percent](CloudFile& file) {
            const std::string place = OfPlayer(path) + "/" + id;
            if (!CloudDatabase::IsKey(id)) throw LocalWorld::Refused("there is no achievement " + id);
            const Json before = file.Read({place});
            file.Write(place, std::clamp(std::max(percent, before.is_number() ? before.get<double>() : 0),
                                         0.0, 100.0));
            return Json();
        };
        LocalWorld::Instance().AskToWrite(
            write,
            {this, "report", [answer](const std::optional<Json>& result) { answer(result.has_value()); }});
    }

    void ShowAchievements() override { LoadAchievements({this, &LocalGames::ShowList}); }

  private:
    std::string Path() const { return player ? "server/achievements/" + player->id : ""; }
    static const std::string& OfPlayer(const std::string& path) {
        if (path.empty()) throw LocalWorld::Refused("nobody is signed in to the games service");
        return path;
    }

    void ShowList(const std::vector<Achievement>& all) {
        const Json& titles = LocalWorld::Settings().at("achievements");
        auto word = [](const std::string& key) { return Label::translate ? Label::translate(key) : key; };
        std::string lines;
        for (const Achievement& achievement : all)
            lines += fmt::format("{}{}: {:.0f} %", lines.empty() ? "" : "\n",
                                 word(titles.value(achievement.id, achievement.id)), achievement.percent);
        SceneObject* sheet = LoadScene("LocalAchievements", Scene().Root());
        if (sheet) sheet->Get<LocalSheet>()->title->isVerbatim = true;  // a name
        LocalSheet::Show(sheet, player ? player->name : "", lines.empty() ? "local/no_achievements" : lines,
                         {});
    }

    std::optional<Player> player;
};

}  // namespace

std::unique_ptr<Account> Account::Local() { return std::make_unique<LocalAccount>(); }
std::unique_ptr<GamesService> GamesService::Local() { return std::make_unique<LocalGames>(); }

PLAY_SWITCH(account) {
    LocalWorld::Instance().DeviceState()["player"] = Join({words.begin(), words.end()}, " ");
    LocalWorld::Instance().KeepDeviceState();
    return "";
}
