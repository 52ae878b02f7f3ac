/*
 * Holds the lists of records by kind and takes care of what happens when they are replaced. A
 * replaced list waits in old until FreeOldData, so pointers into it stay good up to that call.
 * Whenever the player's heroes change, the hook at the end renews the stats of all of them.
 */
#include "data/base_data.h"

#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "data/records/units.h"

BaseData::BaseData() = default;
BaseData::~BaseData() = default;

bool BaseData::IsEnemy(int id) const {
    return std::ranges::any_of(GetTableRows<TableKind::EnemyNormal>(),
                               [id](const BaseEnemyData* row) { return row->id == id; });
}

int BaseData::CountTableRows(TableKind kind) const {
    const TableRowList* list = List(kind);
    return list ? static_cast<int>(list->Count()) : 0;
}

void BaseData::SetTableData(TableKind kind, std::unique_ptr<TableRowList> records) {
    auto& place = lists[static_cast<size_t>(kind)];
    // Moved away first, since the assignment below would destroy the old list at once, with the
    // records others still point to.
    if (place) old.push_back(std::move(place));
    place = std::move(records);
}

void BaseData::FreeOldData() {
    old.clear();
    for (const auto& list : lists)
        if (list) list->FreeReplaced();
}

void BaseData::LogWrongType(TableKind kind, int index, std::string_view needed) const {
    Log::Error("[CastType] Cast type exception: " + ToText(kind) +
               "\nindex current: " + std::to_string(index) + " is " +
               std::string(List(kind)->TypeName(static_cast<size_t>(index))) + ", not " +
               std::string(needed));
}

void BaseData::RenewHeroStats(int heroId) {
    const PlayerView& player = PlayerView::Current();
    const int upgrade = player.GetTowerUpgradeLevel(UpgradeType::Hero);
    const int purple = player.GetTowerUpgradeStarPurpleLevel(UpgradeType::Hero);
    const auto& heroes = GetTableRows<TableKind::Hero>();
    for (size_t i = 0; i < heroes.size(); ++i) {
        // heroId is a position in the table, whereas the player's level, runes and promotion are
        // looked up by the record's own id.
        if (heroId >= 0 && i != static_cast<size_t>(heroId)) continue;
        const int id = heroes[i]->id;
        const PlayerView::Hero saved = player.GetHero(id);
        heroes[i]->RenewLayers(saved.level, upgrade, purple, player.GetHeroRunes(id), saved.promoteLevel);
    }
}
static void UpdateAllHeroes() { BaseData::Instance().RenewHeroStats(-1); }
ON_PLAYER_CHANGED(Heroes, UpdateAllHeroes);
