// Who plays, as the local services have it. Each data folder is a device with a player of its own; a play
// gives it another with "set account NAME". Nobody needs a password: on this machine his name is enough, and
// in a shared world he has a key that he never sees.
#include <fmt/format.h>

#include <filesystem>
#include <random>

#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "platform/account.h"
#include "platform/local/cloud_world.h"
#include "platform/local/local_sheet.h"

namespace {

// The first marks a token: ServerAuthCode puts it before the name and SignIn cuts it off again.
// The second is also how a made-up name is known later, so a chosen name that begins with it
// counts as made up too.
constexpr std::string_view kTokenStart = "local:", kMadeUp = "Guest ";

// The same on every machine.
uint64_t HashOfName(std::string_view text) {
    // The cast keeps bytes above 127 from depending on whether char is signed. Ids are built from
    // this number, so a change here would give each player of a local world another id.
    uint64_t hash = 14695981039346656037u;
    for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return hash;
}

// None: a shared world does not know him yet.
std::optional<std::string> IdOfName(const std::string& name) {
    const CloudWorld& world = CloudWorld::Instance();
    if (!world.IsShared()) return fmt::format("u{:016x}", HashOfName(name));
    const std::optional<PlayerKey> key = PlayerKeys::Instance().Find(world.SharedName(), name);
    return key ? std::optional(key->id) : std::nullopt;
}

std::string NameOnThisDevice() {
    CloudWorld& world = CloudWorld::Instance();
    // A reference into the device's state, so the assignment below changes that state, and the
    // name stays the same from then on.
    Json& name = world.DeviceState()["player"];
    if (!name.is_string()) {
        // A player who already has a key for this world is preferred to a new name, because the
        // key goes by the name.
        std::string known = PlayerKeys::Instance().FirstPlayer(world.SharedName());
        // On many machines the folder has the same name.
        const std::string origin = world.IsShared() ? std::to_string(std::random_device()())
                                   : App::dataFolder.empty()
                                       ? ""
                                       : std::filesystem::absolute(App::dataFolder).string();
        // The remainder is filled up to six digits: 42 gives "Guest 000042".
        name = known.empty() ? fmt::format("{}{:06}", kMadeUp, HashOfName(origin) % 1000000) : known;
        world.SaveDeviceState();
    }
    return name;
}

class LocalAccount final : public Account {
  public:
    std::optional<User> Current() override {
        // Null after SignOut, which counts as nobody signed in. The id is not kept but found anew
        // by each call, so in a shared world a name without a key is nobody either.
        const Json& kept = CloudWorld::Instance().DeviceState()["account"];
        if (!kept.is_object()) return std::nullopt;
        const std::string name = kept.value("name", "");
        const std::optional<std::string> id = IdOfName(name);
        if (!id) return std::nullopt;
        return User{*id, name, "", {kept.value("provider", "")}, name.starts_with(kMadeUp)};
    }

    void SignIn(Provider provider, const std::string& token, Callback<SignedIn> answer) override {
        auto tell = [this, provider, token, answer](bool isReached) {
            // The name comes from the token alone: "local:NAME" signs in NAME. A token with
            // another beginning fails just as a missing connection does.
            if (!isReached || !token.starts_with(kTokenStart)) return answer(SignedIn::Failed);
            Keep({{"name", token.substr(kTokenStart.size())},
                  {"provider", provider == Provider::GamesService ? "local.games" : "local.social"}});
            answer(SignedIn::Done);
        };
        CloudWorld::Instance().Reach({this, "sign in", tell});
    }
    void SignOut() override { Keep(Json()); }

  private:
    void Keep(const Json& account) {
        CloudWorld& world = CloudWorld::Instance();
        // The same account again neither writes the file nor tells anybody. Otherwise the state is
        // saved before the signal is queued.
        if (std::exchange(world.DeviceState()["account"], account) == account) return;
        world.SaveDeviceState();
        Answers::Add(Callback<>(this, "changed", [this] { changed(); }));
    }
};

class LocalGames final : public GamesService {
  public:
    void Authenticate(bool, Callback<bool> answer) override {
        auto tell = [this, answer](bool isReached) {
            const std::string name = isReached ? NameOnThisDevice() : "";
            const CloudWorld& world = CloudWorld::Instance();
            // Has to come before IdOfName, which finds no id in a shared world until there is a
            // key for the name.
            if (isReached && world.IsShared()) PlayerKeys::Instance().FindOrMake(world.SharedName(), name);
            const std::optional<std::string> id = isReached ? IdOfName(name) : std::nullopt;
            // Without an id an earlier player stays as he was, though the answer is false.
            if (id) player = Player{*id, name, name.starts_with(kMadeUp)};
            answer(id.has_value());
        };
        CloudWorld::Instance().Reach({this, "authenticate", tell});
    }
    std::optional<Player> LocalPlayer() override { return player; }

    void ServerAuthCode(bool, Callback<const std::string&> answer) override {
        auto tell = [this, answer](bool isReached) {
            answer(isReached && player ? std::string(kTokenStart) + player->name : "");
        };
        CloudWorld::Instance().Reach({this, "code", tell});
    }

    void LoadAchievements(Callback<const std::vector<Achievement>&> answer) override {
        // Stored achievements come first, then those of the settings that are not stored, at 0
        // percent. If the player has none stored yet, `stored` holds null, which contains no id,
        // so all are listed at 0. If the request failed, the list stays empty, and ShowList says
        // that there are none.
        auto tell = [answer](const std::optional<Json>& stored) {
            std::vector<Achievement> all;
            if (stored && stored->is_object())
                for (const auto& [id, percent] : stored->items()) all.push_back({id, percent.get<double>()});
            for (const auto& [id, title] : CloudWorld::Settings().at("achievements").items())
                if (stored && !stored->contains(id)) all.push_back({id, 0});
            answer(all);
        };
        if (!player) return Answers::Add(answer, std::vector<Achievement>());
        CloudWorld::Instance().Read({"server/achievements/" + player->id}, {this, "load", tell});
    }

    void ReportProgress(const std::string& id, double percent, Callback<bool> answer) override {
        if (!player) return Answers::Add(answer, false);
        auto tell = [answer](const std::optional<Json>& result) {
            // A result without `value` counts as not reported, just like a request that failed.
            answer(result && result->contains("value"));
        };
        CloudWorld::Instance().AskServer(
            {{"call", "achievements-report"},
             {"argument", {{"user_id", player->id}, {"id", id}, {"percent", percent}}}},
            Account::User{player->id, player->name}, {this, "report", tell});
    }

    void ShowAchievements() override { LoadAchievements({this, &LocalGames::ShowList}); }

  private:
    void ShowList(const std::vector<Achievement>& all) {
        SceneObject* sheet = LoadScene("LocalAchievements", World::Instance().Root());
        const std::string name = player ? player->name : "";
        // A made-up name is not shown itself: the title then gets the key "social/player" and is
        // not verbatim.
        const bool isNamed = !player || !player->isNameMadeUp;
        if (sheet) {
            sheet->Get<LocalSheet>()->title->isVerbatim = isNamed;
            // One row of the scene is the model, and each achievement gets a copy of it beside the
            // model. The order and the titles are those of the settings, so a stored id that they
            // do not know gets no row.
            SceneObject& model = *sheet->FindByName("achievement");
            for (const auto& [id, title] : CloudWorld::Settings().at("achievements").items()) {
                const auto known = std::ranges::find(all, id, &Achievement::id);
                if (known != all.end()) ShowRow(model.Instantiate(*model.Parent()), title, known->percent);
            }
        }
        LocalSheet::Show(sheet, isNamed ? name : "social/player", all.empty() ? "local/no_achievements" : "",
                         {});
    }

    static void ShowRow(SceneObject& row, const std::string& title, double percent) {
        const std::string words = Label::translate ? Label::translate(title) : title;
        // The first line of the text is the name and the rest is the task. Without a line break
        // the whole text is the name and the task stays empty.
        const size_t end = words.find('\n');
        auto write = [&](std::string_view place, const std::string& text) {
            row.FindByName(place)->Get<Label>()->SetText(text);
        };
        write("name", words.substr(0, end));
        write("task", end == words.npos ? "" : words.substr(end + 1));
        // At 50 the row says "50%" with a pale laurel. From 100 on the number gives way to the
        // `done` mark and the laurel is opaque.
        write("percent", percent < 100 ? fmt::format("{:.0f}%", percent) : "");
        row.FindByName("done")->SetActive(percent >= 100);
        row.FindByName("laurel")->Get<Image>()->color.a = percent < 100 ? 0.45f : 1;
        row.SetActive(true);
    }

    // Set by Authenticate and not saved. Until then achievements come back as an empty list and a
    // report is answered with false.
    std::optional<Player> player;
};

}  // namespace

std::unique_ptr<Account> Account::Local() { return std::make_unique<LocalAccount>(); }
std::unique_ptr<GamesService> GamesService::Local() { return std::make_unique<LocalGames>(); }

PLAY_SWITCH(account) {
    // Several words make one name, joined by spaces. Only the device's player changes: whoever is
    // signed in under `account` stays so until the game authenticates and signs in again.
    CloudWorld::Instance().DeviceState()["player"] = Join({words.begin(), words.end()}, " ");
    CloudWorld::Instance().SaveDeviceState();
    return "";
}
