/*
 * Writes the summon chances into the popup's labels whenever it is enabled, from row 0 of two
 * config tables; if either row is missing, the labels keep their text.
 */
#include "progression/runes/rune_drop_rate_scene.h"

#include "data/names/loc_keys.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"

REGISTER_COMPONENT(RuneDropRateScene);

void RuneDropRateScene::Describe(Type<RuneDropRateScene>& t) {
    t.Base<SSController>();
    t.Field("lbType", &RuneDropRateScene::lbType);
    t.Field("lbStars", &RuneDropRateScene::lbStars);
}

void RuneDropRateScene::OnEnable() {
    const BaseData& data = BaseData::Instance();
    const auto* kinds = data.GetTableRow<TableKind::RUNE_RATE_TYPE_DATA>(0);
    const auto* summon = data.GetTableRow<TableKind::RuneSummon>(0);
    if (!kinds || kinds->rate.empty() || !summon) return;
    lbType->SetText(
        LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_TYPE_DROP_RATE, {kinds->rate[0] * 100}));
    // The first rate is skipped: label 0 shows rates[1], label 1 shows rates[2]. Labels beyond the
    // last rate are left alone.
    for (size_t i = 0; i < lbStars.size() && i + 1 < summon->rates.size(); ++i)
        lbStars[i]->SetText(Wording::Percent(summon->rates[i + 1]));
}
