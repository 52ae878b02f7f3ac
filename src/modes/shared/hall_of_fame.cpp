/*
 * Fills the rows of a season's best players from whichever kind of entry the scene is given. OnSet
 * tries the three entry types in turn, and Show does nothing unless the data holds a vector of its
 * own type, so at most one of them fills the rows. Each row then goes through the SetData overload
 * for its entry, which hands name and numbers to the common ShowUi and, where the mode needs it,
 * adjusts order, signs, colours or wording afterwards.
 */
#include "modes/shared/hall_of_fame.h"

#include "cloud/rankings/season_records.h"
#include "cloud/tournament_records.h"
#include "data/text/wording.h"
#include "framework/text/string_utils.h"
#include "framework/time/time_manager.h"
#include "modes/shared/rank_row.h"

REGISTER_COMPONENT(HallOfFameItem);
REGISTER_COMPONENT(HallOfFameScene);

void HallOfFameItem::Describe(Type<HallOfFameItem>& t) {
    t.Base<Component>();
    t.Field("goDamage", &HallOfFameItem::goDamage);
    t.Field("goScore", &HallOfFameItem::goScore);
    t.Field("goWave", &HallOfFameItem::goWave);
    t.Field("lbDamage", &HallOfFameItem::lbDamage);
    t.Field("lbScore", &HallOfFameItem::lbScore);
    t.Field("lbWave", &HallOfFameItem::lbWave);
    t.Field("scoreSign", &HallOfFameItem::scoreSign);
    t.Field("waveSign", &HallOfFameItem::waveSign);
}

template <class Entry>
void HallOfFameItem::ShowUi(const Entry& entry, const std::string& name, float damage, int64_t score,
                            int wave) {
    RankRow& row = *Get<RankRow>();
    row.ShowPlace(entry.place, std::to_string(entry.place));
    row.ShowPlayer(name, entry.country, RankRow::IsOwn(entry.uid));
    // A block shows only with a value above zero, so a mode passes 0 for what it does not rank.
    goDamage->SetActive(damage > 0);
    goScore->SetActive(score >= 1);
    goWave->SetActive(wave >= 1);
    lbDamage->text = StringUtils::ConvertBigNumberToString(damage);
    lbScore->text = Wording::Number(score);
    lbWave->text = Wording::Number(wave);
}

void HallOfFameItem::SetData(const RankModel& entry) {
    ShowUi(entry, entry.username, 0, entry.elo, entry.wave);
    goScore->SetSiblingIndex(0);
    scoreSign->sprite = Sprite::Find("UI/tournament");
    waveSign->sprite = Sprite::Find("UI/wave");
}

void HallOfFameItem::SetData(const ColosseumUserDataRDB& entry) {
    ShowUi(entry, entry.userName, 0, entry.totalTimeClear, entry.stageClear);
    // Has to follow ShowUi, which has just written the same time here as a plain number.
    lbScore->text = TimeManager::TimeTaken(entry.totalTimeClear);
    // What ranks first comes first, in red.
    goWave->SetSiblingIndex(0);
    lbWave->color = lbDamage->color;
    lbScore->color = Color::FromHex(0x5A3526);
    scoreSign->sprite = Sprite::Find("UI/cooldown");
    waveSign->sprite = Sprite::Find("UI/colosseum");
}

void HallOfFameItem::SetData(const TrialOfGodUserDataRDB& entry) {
    ShowUi(entry, entry.userName, entry.highestDamage, 0, 0);
}

void HallOfFameScene::Describe(Type<HallOfFameScene>& t) {
    t.Base<SSController>();
    t.Field("listRankings", &HallOfFameScene::listRankings);
}

template <class Entry>
void HallOfFameScene::Show(const Data& data) {
    if (!data.Is<std::vector<Entry>>()) return;
    const auto best = data.Get<std::vector<Entry>>();
    // With 3 entries and 5 rows, rows 0 to 2 are filled and rows 3 and 4 go off; entries beyond
    // the last row are ignored.
    for (size_t i = 0; i < listRankings.size(); ++i) {
        listRankings[i]->Object().SetActive(i < best.size());
        if (i < best.size()) listRankings[i]->SetData(best[i]);
    }
}

void HallOfFameScene::OnSet(const Data& data) {
    Show<RankModel>(data);
    Show<ColosseumUserDataRDB>(data);
    Show<TrialOfGodUserDataRDB>(data);
}
