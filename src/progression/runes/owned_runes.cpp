/*
 * Gives the screens one way to the player's runes, read from and changed in the same record of
 * BaseUser, and has changes saved through Save.
 */
#include "progression/runes/owned_runes.h"

#include "data/names/analytics_names.h"
#include "data/player_changed.h"
#include "data/records/runes.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

RuneData& OwnedRunes::Record() { return BaseUser::Instance().Accessories.Runes; }
RuneItem* OwnedRunes::Find(RuneId rune) { return Record().GetRune(rune); }

std::vector<RuneItem> OwnedRunes::WornBy(int heroId) {
    std::vector<RuneItem> worn;
    for (const RuneItem* rune : Record().GetHeroRunes(heroId)) worn.push_back(*rune);
    return worn;
}

int OwnedRunes::GetEmptySlot(int heroId) {
    // Tries slots 0 to 5, so the lowest free one wins.
    for (int slot = 0; slot < RuneConstants::MAX_RUNE_EQUIPPED; ++slot)
        if (!Record().CheckExistsRuneEquip(heroId, slot)) return slot;
    return -1;
}

// The rune must be one that the player owns.
void OwnedRunes::PutRuneOn(RuneId rune, int heroId, int slotIndex, std::string_view logPrefix) {
    Record().EquipRune(rune, heroId, slotIndex);
    // Saves and refreshes the heroes first, so those who hear OnRuneEquipped meet the new state.
    Save(true);
    const auto kind = static_cast<RuneType>(Find(rune)->id);
    EventManager::OnRuneEquipped(heroId, slotIndex, Find(rune));
    GameAnalytics::LogEvent(std::string(logPrefix) + std::string(AnalyticsConstants::EVENT_EQUIP_RUNE) +
                            ToText(kind));
}

void OwnedRunes::Save(bool changesHeroes) {
    BaseUser::Instance().Accessories.QueueSave();
    if (changesHeroes) PlayerChanged::Run();
}
