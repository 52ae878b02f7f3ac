/*
 * Fills the tournament's ranking tabs from the cloud. A tab change reaches every list, but only
 * the one whose index matches clears itself and asks its reader for the top; ShowTop numbers the
 * rows, and then shows the player's own row, from the list itself in the group and from a separate
 * request elsewhere. The lists share the static fetchedTab, which says whose content is current,
 * and TournamentRankings::Load resets it before it selects the first tab.
 */
#include "modes/tournament/ranking_lists.h"

#include "cloud/player_cloud.h"
#include "cloud/rankings/tournament_rankings.h"
#include "data/text/wording.h"
#include "framework/content/picture_sets.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/tab_bar.h"

REGISTER_COMPONENT(TournamentItemUI);
REGISTER_COMPONENT(TournamentContentUI);
REGISTER_COMPONENT(TournamentRankings);

// ---- a row ----

void TournamentItemUI::Describe(Type<TournamentItemUI>& t) {
    t.Base<Component>();
    t.Field("waveLb", &TournamentItemUI::waveLb);
    t.Field("scoreLb", &TournamentItemUI::scoreLb);
    t.Field("eloLb", &TournamentItemUI::eloLb);
    t.Field("TierImg", &TournamentItemUI::TierImg);
    t.Field("heroImgs", &TournamentItemUI::heroImgs);
    t.Field("heroesGo", &TournamentItemUI::heroesGo);
    t.Field("seasonGo", &TournamentItemUI::seasonGo);
    t.Field("grandSeasonGo", &TournamentItemUI::grandSeasonGo);
}

void TournamentItemUI::SetData(const TournamentItem& row, int currTab) {
    constexpr int kNoTier = 8, kLastPlace = 9999;
    RankRow& shared = *Get<RankRow>();
    // A guessed place can be very large, so anything above 9999 is passed on as 0 instead of being
    // narrowed to int.
    shared.ShowPlace(row.place,
                     RankRow::PlaceText(row.place > kLastPlace ? 0 : static_cast<int>(row.place), kLastPlace),
                     {.places = 5});
    shared.ShowPlayer(row.player_name, row.country, RankRow::IsOwn(row.uid));
    seasonGo->SetActive(currTab < 2);
    grandSeasonGo->SetActive(currTab >= 2);
    waveLb->text = Wording::Number(row.wave);
    scoreLb->text = eloLb->text = Wording::Number(row.score);
    // Another game may name tiers and heroes that this one does not have.
    TierImg->sprite =
        Sprite::Find(PathUtils::TierIcon(row.tier >= 0 && row.tier < kNoTier ? row.tier : kNoTier));
    // Runs over the pictures, not the heroes: with three heroes and five pictures the last two get
    // -1 and are hidden. heroesGo is read at the same index, so it must be at least as long as
    // heroImgs.
    for (size_t i = 0; i < heroImgs.size(); ++i) {
        const int hero = i < row.used_heroes.size() ? row.used_heroes[i] : -1;
        const bool isKnown = hero >= 0 && Sprite::Has(PathUtils::HeroIcon(hero, 0));
        heroesGo[i]->SetActive(isKnown);
        if (isKnown) heroImgs[i]->sprite = PictureSets::GetHeroImageFromResources(hero, row.GetSkinId(hero));
    }
}

// ---- a list ----

static TournamentItem RowOfEntry(const RankModel& entry, int64_t place) {
    // The values go in by position, so a change in the order of TournamentItem's fields has to be
    // followed here.
    return {entry.uid, place,      entry.username, entry.country,  entry.usedHero,
            entry.elo, entry.wave, entry.tier,     entry.heroSkins};
}

void TournamentContentUI::Describe(Type<TournamentContentUI>& t) {
    t.Base<RankingList>();
    t.Field("index", &TournamentContentUI::index);
    t.Field("noPlace", &TournamentContentUI::noPlace);
}

std::vector<TournamentItem> TournamentContentUI::NumberedRows(const std::vector<RankModel>& entries,
                                                              bool areByTier) {
    std::vector<TournamentItem> rows;
    for (const RankModel& entry : entries)
        if (!entry.uid.empty()) rows.push_back(RowOfEntry(entry, 0));
    // Higher tier first, then higher score: tier 5 with 20 points stands above tier 3 with 100.
    // Equal rows keep the order they came in and still get different places. Without this flag the
    // cloud's order is kept.
    if (areByTier)
        std::stable_sort(rows.begin(), rows.end(), [](const TournamentItem& a, const TournamentItem& b) {
            return std::pair(a.tier, a.score) > std::pair(b.tier, b.score);
        });
    int64_t place = 0;
    for (TournamentItem& row : rows) row.place = ++place;
    return rows;
}

int64_t TournamentContentUI::GuessPlaceAmong(const std::vector<TournamentItem>& rows, int elo) {
    if (elo < 1) return -1;
    float sum = 0;
    for (const TournamentItem& row : rows) sum += static_cast<float>(row.score);
    // Fifteen times the average score divided by his own, but at least one place below the list.
    // Among 100 rows averaging 2000, a score of 100 gives 300, while 500 gives 60 and so 101. The
    // rows must not be empty, as their count is a divisor.
    const float guess = 15 * sum / static_cast<float>(rows.size()) / static_cast<float>(elo);
    return std::max<int64_t>(std::ssize(rows) + 1, static_cast<int64_t>(guess));
}

RankingReader<RankModel>& TournamentContentUI::Reader() const {
    const PlayerCloud& cloud = PlayerCloud::Instance();
    // In the order of the tabs. Index must lie between 0 and 3, and 0 must remain the group, as
    // IsGroup relies on it.
    TournamentRanking* const readers[] = {cloud.groupRankings.get(), cloud.sessionRankings.get(),
                                          cloud.grandRankings.get(), cloud.allGrandRankings.get()};
    return *readers[index];
}

void TournamentContentUI::OnTabBarChanged(int tab) {
    // Choosing the open tab again fetches nothing, but coming back from another one does: tabs 0,
    // 1, 0 make three requests.
    if (tab != index || tab == fetchedTab) return;
    fetchedTab = tab;
    ClearData();
    BeginWait();
    Reader().GetTop({this, &TournamentContentUI::ShowTop});
}

void TournamentContentUI::ShowTop(const std::vector<RankModel>& list) {
    EndWait();
    SetData(NumberedRows(list));
    if (data.empty()) return;
    if (IsGroup()) return ShowOwnerGroupItem(OwnListed());
    // Asked for only now because his place is looked up among the rows, or guessed from them.
    Reader().FetchOwnEntry({this, &TournamentContentUI::ShowOwnEntry});
}

void TournamentContentUI::ShowOwnEntry(const OwnEntry<RankModel>& own) {
    // The list may have been emptied while his entry was under way. Leaving here also keeps the
    // guess from dividing by zero rows.
    if (data.empty() || !own.entry || own.entry->uid.empty()) return ShowOwnerGroupItem(nullptr);
    const TournamentItem* listed = OwnListed();
    // Score and heroes come from his own entry, but a place in the list goes before a guess.
    const TournamentItem row =
        RowOfEntry(*own.entry, listed ? listed->place : GuessPlaceAmong(data, own.entry->elo));
    ShowOwnerGroupItem(&row);
}

// Points into `data`, so it holds only until the list is next filled or cleared.
const TournamentItem* TournamentContentUI::OwnListed() const {
    for (const TournamentItem& row : data)
        if (RankRow::IsOwn(row.uid)) return &row;
    return nullptr;
}

void TournamentContentUI::ShowOwnerGroupItem(const TournamentItem* row) {
    ownRow->SetActive(row);
    if (row) ownRow->Get<TournamentItemUI>()->SetData(*row, index);
}

void TournamentContentUI::SetData(std::vector<TournamentItem> rows) {
    // The rows have to be in place before Show, since the scroller takes its number of cells from
    // them.
    data = std::move(rows);
    Show(Reader().HasTopFailed());
}

void TournamentContentUI::Show(bool hasFailed) {
    // Stays active even when he has a place, because his own row lies over it.
    noPlace->SetActive(!hasFailed);
    ShowRows(hasFailed);
}

void TournamentContentUI::ClearData() {
    data.clear();
    ownRow->SetActive(false);
    // Hidden while waiting, since it is not yet known whether he has a place.
    noPlace->SetActive(false);
    LoadUI();
}

void TournamentContentUI::ReloadUI() {
    if (index == fetchedTab) LoadUI();
}

void TournamentContentUI::SetDataItem(SceneObject& cell, int dataIndex) {
    cell.Get<TournamentItemUI>()->SetData(data[dataIndex], index);
}

// ---- the tabs ----

void TournamentRankings::Describe(Type<TournamentRankings>& t) {
    t.Base<Component>();
    t.Field("tabBar", &TournamentRankings::tabBar);
    t.Field("Contents", &TournamentRankings::Contents);
    t.Action("OnTabBarChanged", &TournamentRankings::OnTabBarChanged);
}

void TournamentRankings::Load() {
    // Must come before the first tab is selected: if it were still noted as fetched from an
    // earlier visit, its list would stay empty.
    TournamentContentUI::ForgetFetchedTab();
    for (const auto& list : Contents) list->ClearData();
    tabBar->SetSelected(0);
}

void TournamentRankings::ReloadUI() {
    for (const auto& list : Contents) list->ReloadUI();
}

void TournamentRankings::ShowFailure() {
    // Hides the notice of having no place in each list, but leaves the rows and his own row as
    // they are.
    for (const auto& list : Contents) list->Show(true);
}

void TournamentRankings::OnTabBarChanged(int tab) {
    for (const auto& list : Contents) list->OnTabBarChanged(tab);
}
