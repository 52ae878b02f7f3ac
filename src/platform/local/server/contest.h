// One mode as the server runs it, season after season. All of it happens within a transaction.
#pragma once
#include <array>

#include "platform/local/cloud_tree.h"
#include "platform/local/server/rivals.h"

class Contest {
  public:
    static constexpr int kSessionsOfGrand = 4;
    static constexpr size_t kHallPlaces = 10;

    virtual ~Contest() = default;
    static const Contest &Tournament(), &Colosseum(), &Trial();
    static std::array<const Contest*, 3> All() { return {&Tournament(), &Colosseum(), &Trial()}; }

    const std::string name;                // of its rivals' settings, and of its own notes in the file
    const std::vector<std::string> trees;  // the first keys of all its paths
    const std::string results;             // the tree into which players write
    const size_t entryDepth;               // keys in the path of one player's result

    virtual void Begin(CloudTree& file, int season) const = 0;
    virtual void AddRivalResult(CloudTree& file, int season, const Rival& rival) const = 0;
    virtual void End(CloudTree& file, int season) const = 0;
    // Removes what nobody will read again, or a part of it.
    virtual void Forget(CloudTree&, int /*season*/) const {}
    // The same for a season that was begun long before its time.
    virtual void RemovePlannedSeason(CloudTree& file, int season) const { Forget(file, season); }
    // Whether the results below this key are of that season, should it come a second time. Where a player has
    // a single entry, with which his last prize waits, his own game sends what is missing.
    virtual bool IsListOf(int /*season*/, const std::string& /*list*/) const { return false; }
    // Whether players have been sent to the results below this key. Whoever enters others himself could have
    // as many as he likes.
    virtual bool IsOpen(CloudTree&, const std::string& /*list*/) const { return true; }
    // A player has changed his entry, whose path has these keys. False when that is too late.
    virtual bool RankResult(CloudTree& file, SeasonTime now, const std::vector<std::string>& keys,
                            const Json& before, const Json& after) const = 0;

  protected:
    Contest(std::string name, std::vector<std::string> trees, size_t entryDepth)
        : name(std::move(name)), trees(std::move(trees)), results(this->trees[0]), entryDepth(entryDepth) {}

    // Games leave an entry that they cannot read out of their lists. If it were ranked, everybody behind it
    // would be paid for a worse place than he has seen. So it is refused.
    static void RefuseUnless(const Json& entry, std::initializer_list<const char*> keys,
                             bool (*fits)(const Json&));
    static bool IsWholeNumber(const Json& value);
    // Players write what they like: 0 for all that is no whole number from 0 to the greatest int.
    static int Count(const Json& value);
    static Json Field(const Json& entry, const char* key);
    // The best entries of a list, each with its place as "rank".
    static void WriteHall(CloudTree& file, const std::string& hall, const std::string& list,
                          const std::vector<std::string>& best);
};
