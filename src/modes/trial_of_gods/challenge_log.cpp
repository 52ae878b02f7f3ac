/*
 * Draws the season's fights as rows of cells. The scene parses the damage text that the season's
 * record keeps, and fills its panel with a row for each fight. A row hands its heroes and towers
 * to cells that stand in its template already, and sums the damage of both groups. Heroes and
 * towers differ in their picture and in what the number beside it means, and then share one way of
 * being shown.
 */
#include "modes/trial_of_gods/challenge_log.h"

#include "data/text/wording.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "framework/text/string_utils.h"
#include "framework/widgets/growing_list.h"
#include "modes/trial_of_gods/trial_season.h"

REGISTER_COMPONENT(ItemUnitLogUi);
REGISTER_COMPONENT(ItemChallengeLogUi);
REGISTER_COMPONENT(TrialOfGodChallengeLogScene);

void ItemUnitLogUi::Describe(Type<ItemUnitLogUi>& t) {
    t.Base<Component>();
    t.Field("icon", &ItemUnitLogUi::icon);
    t.Field("lbInfo", &ItemUnitLogUi::lbInfo);
    t.Field("lbTotalDamage", &ItemUnitLogUi::lbTotalDamage);
}

void ItemUnitLogUi::SetDataHero(const FighterDamage& entry) {
    // He may have fought with a later version of the game, which has more of them.
    const std::string picture = PathUtils::HeroIcon(entry.id, entry.skinId);
    Show(Sprite::Has(picture) ? picture : "EventsIcons/piece_random", entry.level, entry.totalDamage);
}

void ItemUnitLogUi::SetDataTower(const FighterDamage& entry) {
    Show(PathUtils::GuideTowerIcon(entry.id, entry.level), entry.numberBuild, entry.totalDamage);
}

void ItemUnitLogUi::Show(const std::string& picture, int info, float damage) {
    // HideIcon may have switched this cell off, so it is switched on again for its new entry.
    Object().SetActive(true);
    icon->sprite = Sprite::Find(picture);
    lbInfo->SetText(Wording::Number(info));
    lbTotalDamage->SetText(StringUtils::ConvertBigNumberToString(damage));
}

void ItemChallengeLogUi::Describe(Type<ItemChallengeLogUi>& t) {
    t.Base<Component>();
    t.Field("listHeroes", &ItemChallengeLogUi::listHeroes);
    t.Field("listTowers", &ItemChallengeLogUi::listTowers);
    t.Field("lbTotalDamage", &ItemChallengeLogUi::lbTotalDamage);
}

void ItemChallengeLogUi::SetData(const Entries& heroes, const Entries& towers) {
    float total = 0;
    // The sum runs over the entries and the drawing over the cells, since the two can differ in
    // number. With 5 cells and 6 entries of 100 damage each, 5 are drawn and the total grows by
    // 600. With fewer entries than cells, the spare cells are hidden.
    auto show = [&total](const std::vector<Ref<ItemUnitLogUi>>& cells, const Entries& entries, auto setData) {
        for (const FighterDamage& entry : entries) total += entry.totalDamage;
        for (size_t i = 0; i < cells.size(); ++i)
            i < entries.size() ? std::invoke(setData, *cells[i], entries[i]) : cells[i]->HideIcon();
    };
    show(listHeroes, heroes, &ItemUnitLogUi::SetDataHero);
    show(listTowers, towers, &ItemUnitLogUi::SetDataTower);
    lbTotalDamage->SetText(StringUtils::ConvertBigNumberToString(total));
}

void TrialOfGodChallengeLogScene::Describe(Type<TrialOfGodChallengeLogScene>& t) {
    t.Base<SSController>();
    t.Field("itemLogTemplate", &TrialOfGodChallengeLogScene::itemLogTemplate);
    t.Field("itemLogPanel", &TrialOfGodChallengeLogScene::itemLogPanel);
    t.Field("emptyGo", &TrialOfGodChallengeLogScene::emptyGo);
}

std::vector<TrialOfGodsFightLog> TrialOfGodChallengeLogScene::ParseData() {
    return TrialOfGodsFightLog::Parse(TrialSeason::Record().LogDamage());
}

void TrialOfGodChallengeLogScene::ShowUi(const std::vector<TrialOfGodsFightLog>& fights) {
    // Set both ways, so that the notice also goes away when there are fights to show.
    emptyGo->SetActive(fights.empty());
    Fill<ItemChallengeLogUi>(*itemLogPanel, *itemLogTemplate, fights,
                             [](ItemChallengeLogUi& row, const TrialOfGodsFightLog& fight) {
                                 row.SetData(fight.heroes, fight.towers);
                             });
}
