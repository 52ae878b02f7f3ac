/*
 * Fills the parts that ranking rows share and steers the list around them. ShowPlace chooses card,
 * medal and number from the place, while ShowPlayer sets name, flag and own mark. RankingList
 * works with the AwaitedList on the same object: BeginWait hides the pinned row and starts the
 * wait, and ShowRows reports the outcome and reloads the scroller.
 */
#include "modes/shared/rank_row.h"

#include <fmt/format.h>

#include "cloud/auth.h"
#include "data/text/localize_utils.h"
#include "engine/draw/legible.h"
#include "home/account/name_entry.h"
#include "player/base_user.h"

REGISTER_COMPONENT(RankRow);

const Sprite* RankPictures::MedalOfPlace(int64_t number) const {
    // No picture is also the sign by which ShowPlace switches from the medal to the plain number.
    return number >= 1 && number <= places ? Sprite::Find(fmt::format("Rankings/medal_{}", number)) : nullptr;
}

const Sprite* RankPictures::CardOfPlace(int64_t number) const {
    return Sprite::Find(number >= 1 && number <= places ? fmt::format("Rankings/card_{}", number)
                                                        : "UI/card");
}

void RankRow::Describe(Type<RankRow>& t) {
    t.Base<Component>();
    t.Field("frame", &RankRow::frame);
    t.Field("medal", &RankRow::medal);
    t.Field("flag", &RankRow::flag);
    t.Field("place", &RankRow::place);
    t.Field("onMedal", &RankRow::onMedal);
    t.Field("name", &RankRow::name);
    t.Field("ownMark", &RankRow::ownMark);
}

// With 100 listed, 0 gives the unplaced text, 100 still gives its exact number, and 250 gives
// "100+".
std::string RankRow::PlaceText(int number, int listed) {
    return number < 1        ? LocalizeUtils::GetText("social/ranking_unplaced")
           : number > listed ? std::to_string(listed) + "+"
                             : std::to_string(number);
}

std::string RankRow::ShownName(std::string_view name) {
    const std::string shown = LegibleText(name, kLongestName);
    // Tested after LegibleText, so that a name of which nothing is left gets the guest's name,
    // just like an empty one.
    return shown.empty() ? LocalizeUtils::GetText("social/comment_guest") : shown;
}

// An empty id is refused before the comparison, or it would match a user id that is empty too.
bool RankRow::IsOwn(const std::string& uid) { return !uid.empty() && uid == Auth::GetUserId(); }

void RankRow::ShowPlace(int64_t number, const std::string& text, RankPictures sprites) {
    frame->sprite = sprites.CardOfPlace(number);
    medal->sprite = sprites.MedalOfPlace(number);
    // The medal and the plain place take turns, so exactly one of the two is active. Both labels
    // get the text whichever of them shows.
    medal->Object().SetActive(medal->sprite);
    place->Object().SetActive(!medal->sprite);
    place->text = onMedal->text = text;
}

void RankRow::ShowPlayer(std::string_view userName, std::string_view country, bool isOwn) {
    name->text = ShownName(userName);
    if (isOwn && country.empty())
        country = BaseUser::Instance().UserInfoData.country;  // he is not listed yet
    flag->sprite = CountryFlag(country);
    // Tested after the fallback above, so the player's own flag can show even when his entry names
    // no country.
    flag->Object().SetActive(!country.empty());
    ownMark->SetActive(isOwn);
}

// ---- the list ----

void RankingList::Describe(Type<RankingList>& t) {
    t.Base<BaseScrollViewEnhanced>();
    t.Field("ownRow", &RankingList::ownRow);
}

void RankingList::BeginWait() {
    ownRow->SetActive(false);
    // AwaitedList is told whether there are any cells yet, as a list that already has rows may
    // wait differently from an empty one.
    Get<AwaitedList>()->Begin(GetNumberOfCells() == 0);
}

void RankingList::ShowRows(bool hasFailed, bool keepsPlace) {
    // The new rows must be in place before this call, since their number is asked for here and the
    // scroller reloads right after.
    Get<AwaitedList>()->Show(GetNumberOfCells() == 0, hasFailed);
    enhancedScroller().Reload(keepsPlace);
}
