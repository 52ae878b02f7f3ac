// What would be counted, as lines in a file beside the player's record. Nothing leaves the machine.
#include <fmt/format.h>

#include <fstream>

#include "engine/core/app.h"
#include "engine/core/log.h"
#include "platform/analytics.h"
#include "platform/local/cloud_world.h"

namespace {

// Each call is turned into one line of text and handed to Write, which logs it and appends it to
// the file. The stream stays open between lines and is closed only while the file is cut down.
class LocalAnalytics final : public Analytics {
  public:
    void Start(Callback<bool> answer) override { Answers::Add(answer, true); }

    void Event(const std::string& name, const std::vector<Parameter>& parameters) override {
        std::string line = "event " + name;
        // The visit passes whatever type the parameter holds to Pair, where it becomes Json; a
        // number 3 named level adds " level=3".
        for (const Parameter& parameter : parameters)
            line +=
                std::visit([&](const auto& value) { return Pair(parameter.name, value); }, parameter.value);
        Write(line);
    }
    void SetUserId(const std::string& id) override { Write("user" + Pair("id", id)); }
    void SetProperty(const std::string& name, const std::string& value) override {
        Write("property" + Pair(name, value));
    }
    void SetCrashKey(const std::string& name, const std::string& value) override {
        Write("crash-key" + Pair(name, value));
    }

  private:
    static constexpr size_t kMostBytes = 1 << 20;

    // Texts are quoted, so that a line stays one whatever they hold.
    static std::string Pair(const std::string& name, const Json& value) {
        return " " + name + "=" + JsonTree::Print(value);
    }

    void Write(const std::string& text) {
        Log::Info("[Analytics] " + text);
        // Without a data folder the line goes to the log alone.
        if (App::dataFolder.empty()) return;
        const std::string name = App::dataFolder + "/analytics.txt";
        // The clock counts milliseconds, so the division leaves whole seconds in front of the
        // text.
        const std::string line =
            fmt::format("{} {}\n", CloudWorld::Now().time_since_epoch().count() / 1000, text);
        // Opening with ate puts the position at the end at once, so that tellp below gives the
        // size of what earlier runs wrote. A failed open is tried again with the next line.
        if (!file.is_open()) file.open(name, std::ios::app | std::ios::ate);
        file.clear();  // a disk that was full may have room again
        if (file && static_cast<size_t>(file.tellp()) + line.size() > kMostBytes) KeepNewerHalf(name);
        file << line << std::flush;
    }

    // Reads the last 524288 bytes, drops everything up to the first line break, as the cut most
    // likely falls within a line, and writes the rest back. The text must be read whole before the
    // file is opened with trunc, which empties it. The stream is left open behind the kept text,
    // where Write goes on.
    void KeepNewerHalf(const std::string& name) {
        file.close();
        std::ifstream old(name);
        old.seekg(-static_cast<std::streamoff>(kMostBytes / 2), std::ios::end);
        old.ignore(kMostBytes, '\n');
        const std::string kept(std::istreambuf_iterator<char>(old), {});
        file.open(name, std::ios::trunc);
        file << kept;
    }

    std::ofstream file;
};

}  // namespace

std::unique_ptr<Analytics> Analytics::Local() { return std::make_unique<LocalAnalytics>(); }
