/*
 * Finds the bracket that a place falls into and names its range of places. The rows are plain
 * pointers to gift rows that this struct does not own. The lookups depend on rising ids, since a
 * bracket ends just before the next one begins.
 */
#include "modes/shared/rank_brackets.h"

#include <fmt/format.h>

#include "data/names/loc_keys.h"
#include "data/records/gift_tables.h"
#include "data/text/localize_utils.h"

template <TableKind kind>
static RankBrackets BracketsOfTable() {
    const auto& table = BaseData::Instance().GetTableRows<kind>();
    return {{table.begin(), table.end()}};
}

RankBrackets RankBrackets::Colosseum() { return BracketsOfTable<TableKind::ColosseumRankingGift>(); }
RankBrackets RankBrackets::TrialOfGods() { return BracketsOfTable<TableKind::TrialOfGodsRankingGift>(); }

const RankGiftsRow* RankBrackets::Of(int place) const {
    // BracketOfPlace answers 0 in both of these cases, so they have to be ruled out first.
    return rows.empty() || place < rows[0]->id ? nullptr : rows[BracketOfPlace(place)];
}

int RankBrackets::BracketOfPlace(int place) const {
    // Looks for the first bracket that begins behind the place and steps back by one. With ids 1,
    // 4 and 11, place 7 stops at index 2 and gives 1, place 50 runs to the end and gives 2, and
    // place 0 would give -1 but is raised to 0.
    const auto behind =
        std::find_if(rows.begin(), rows.end(), [place](auto* row) { return row->id > place; });
    return std::max(0, static_cast<int>(behind - rows.begin()) - 1);
}

const RankGiftsRow* RankBrackets::ShownRowOfPlace(int place) const {
    const RankGiftsRow* bracket = Of(place);
    return bracket || rows.empty() ? bracket : rows.back();
}

std::string RankBrackets::NameOfBracket(int index) const {
    // The last bracket has no next one to mark its end, so it gets a fixed text; this also keeps
    // index + 1 below within the rows.
    if (index + 1 == std::ssize(rows)) return LocalizeUtils::GetText(LocalizeKey::TEXT_JOINED);
    const int first = rows[index]->id, last = rows[index + 1]->id - 1;
    const std::string places = first == last ? std::to_string(first) : fmt::format("{} - {}", first, last);
    return LocalizeUtils::GetFormattedText(LocalizeKey::TEXT_RANK_LEADERBOARD, {places});
}
