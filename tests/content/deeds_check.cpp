// What somebody waits for has to happen: an event that is heard is told somewhere. A quest whose deed nobody
// tells would stand at 0 for good.
#include "content/absences.h"
#include "content/content_check.h"
#include "content/sources.h"

namespace {

// Events by the names that code has for them: "EventManager::BattleStarted", "EventID::RuneEquip".
class HeardAndTold {
  public:
    // The manager's files are read in a pass of their own, before the others. Tell follows what
    // raised holds, and ReadSignals asks it whether a name is a method, so both would miss things
    // if raised were still incomplete.
    explicit HeardAndTold(const std::vector<SourceFile>& files) {
        for (const SourceFile& file : files)
            if (IsManager(file)) ReadManager(file);
        for (const SourceFile& file : files) {
            if (IsManager(file)) continue;
            ReadSignals(file);
            ReadPosts(file);
        }
    }
    // With the first place that hears each.
    std::map<std::string, std::string> NotesToShow() const {
        // Subtracted only at the end, so it does not matter whether a file that hears an event is
        // read before or after the one that tells it.
        std::map<std::string, std::string> untold = heard;
        std::erase_if(untold, [this](const auto& event) { return told.contains(event.first); });
        return untold;
    }

  private:
    static bool IsManager(const SourceFile& file) {
        return file.path.starts_with("src/framework/events/event_manager.");
    }
    // Looks two words back, which is why the loops that call it begin at 2: a smaller index would
    // wrap around.
    static bool IsPaidBy(const char* home, const SourceFile& file, size_t at) {
        return file.Word(at - 2) == home && file.Word(at - 1) == "::";
    }

    // Its methods, and what each of them raises, itself or through another.
    void ReadManager(const SourceFile& file) {
        // The method read last. Calls and event ids that follow are put down to it until the next
        // name behind "void" or "EventManager::". From "void OnSung() { Sung(); }" comes
        // raised["EventManager::OnSung"] = {"EventManager::Sung"}.
        std::string method;
        for (size_t at = 2; at < file.tokens.size(); ++at) {
            const std::string name = "EventManager::" + file.Word(at);
            if (IsPaidBy("EventID", file, at))
                raised[method].insert("EventID::" + file.Word(at));
            else if (file.Word(at + 1) != "(")
                continue;
            else if (file.Word(at - 1) == "void" || IsPaidBy("EventManager", file, at))
                raised[method = name];
            else
                raised[method].insert(name);
        }
    }

    // Marks a name as told and, through raised, all that follows from it: Feasted tells OnSung,
    // which tells Sung. A name that was told before ends the walk, so methods that call each other
    // in a circle do not recurse for ever.
    void Tell(const std::string& name) {
        if (!told.insert(name).second || !raised.contains(name)) return;
        for (const std::string& event : raised[name]) Tell(event);
    }

    void ReadSignals(const SourceFile& file) {
        for (size_t at = 2; at < file.tokens.size(); ++at) {
            if (!IsPaidBy("EventManager", file, at)) continue;
            const std::string name = "EventManager::" + file.Word(at);
            // A known method counts as telling even when it is only named, without a call. Any
            // other name counts as told when "(" follows, and as heard otherwise, as in
            // Listen(EventManager::Sung, add).
            if (raised.contains(name) || file.Word(at + 1) == "(")
                Tell(name);
            else
                heard.emplace(name, file.Place(at));
        }
    }

    // What a feature's row names is told by whoever reads the rows; a file that takes what it posts out of a
    // row of its own tells whatever it names.
    void ReadPosts(const SourceFile& file) {
        // Kept back until the end of the file, since a later PostEvent may still show that the
        // file posts from its rows.
        std::map<std::string, std::string> others;
        bool isPosting = false, isRow = false, namesEvent = false, postsRows = false;
        for (size_t at = 2; at < file.tokens.size(); ++at) {
            if (file.Word(at) == "PostEvent") isPosting = true, namesEvent = false;
            if (file.Word(at) == "FeatureRow" && file.Word(at - 1) == "const") isRow = true;
            if (file.Word(at) == ";") {
                // A statement with PostEvent but no EventID takes its event from elsewhere, such
                // as row.event. One such statement is enough to make the whole file count as
                // posting its rows.
                postsRows |= std::exchange(isPosting, false) && !namesEvent;
                isRow = false;
            }
            if (!IsPaidBy("EventID", file, at)) continue;
            namesEvent = true;
            const std::string name = "EventID::" + file.Word(at);
            if (isPosting || isRow)
                Tell(name);
            else
                others.emplace(name, file.Place(at));
        }
        for (const auto& [name, place] : others)
            if (postsRows)
                Tell(name);
            else
                heard.emplace(name, place);
    }

    // By method, the signals, methods and event ids in its body. A method that raises nothing has
    // an empty set, so that it is still known as a method.
    std::map<std::string, std::set<std::string>> raised;
    std::map<std::string, std::string> heard;
    std::set<std::string> told;
};

}  // namespace

ABSENCE_CHECK(Deeds) {
    // NotesToShow returns a map of its own, so the loop does not depend on the HeardAndTold
    // object, which may be gone by then.
    for (const auto& [event, place] : HeardAndTold(Sources()).NotesToShow())
        absences.Need(false, "event", event, place);
}

// Wine and Sung are told through Feasted, Cake by a direct post, Waltz by a const FeatureRow and
// Speech by a file that posts its rows. Snore and Danced stay untold because nobody calls Slept or
// OnDanced, and Toast is named by its listener alone.
TEST(HeardAndTold, NamesWhatNobodyTells) {
    const HeardAndTold found(
        {{"src/framework/events/event_manager.h",
          "static inline Signal<> Sung, Danced; static void OnSung() { Sung(); }\n"
          "static void OnDanced() { Danced(); }\n"
          "static void Feasted() { OnSung(); Post(EventID::Wine); }\n"
          "static void Slept() { Post(EventID::Snore); }"},
         {"src/quest.cpp",
          "Listen(EventManager::Sung, add);\nListen(EventManager::Danced, add);\n"
          "for (EventID event : {EventID::Wine, EventID::Snore, EventID::Cake, EventID::Speech, "
          "EventID::Toast, EventID::Waltz})"
          "Listen(event, add);"},
         {"src/waltz.cpp", "static const FeatureRow<Dance> kWaltz{Dance(EventID::Waltz)};"},
         {"src/feast.cpp", "EventManager::Feasted(); PostEvent(this, EventID::Cake, 3);"},
         {"src/speeches.cpp", "Row row{EventID::Speech}; void Begin() { PostEvent(this, row.event); }"}});
    EXPECT_EQ(found.NotesToShow(),
              (std::map<std::string, std::string>{{"EventID::Snore", "src/quest.cpp:3"},
                                                  {"EventID::Toast", "src/quest.cpp:3"},
                                                  {"EventManager::Danced", "src/quest.cpp:2"}}));
}
