// A season's battle, with a hero as its guest. It is paid for only when it is won, and brings its currency.
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "data/base_data.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "events/holidays/holiday_info.h"
#include "framework/content/resource_paths.h"
#include "home/world_map.h"
#include "player/events/holiday_records.h"
#include "rewards/reward_utils.h"

namespace {

// One class serves three game modes. What differs is in Place, which the registrations at the end
// fill in; prices, rewards and the guest come from the season's info and record.
class HolidayMode final : public BattleMode {
  public:
    struct Place {
        EventType season;
        std::string (*map)(int);
        // Names a table of BaseData without reading it, so a mode can be registered before that
        // data is there. ReadTable follows it at each call.
        std::vector<MapFile> BaseData::*tables;
        std::string_view nameKey;  // the map's id follows
        // Points to a static flag of WorldMapScene, which outlives the mode; Save sets it on a
        // victory.
        bool* wasWon;              // tells the map of the world
        bool heroesFightBare = false;
    };
    explicit HolidayMode(const Place& place) : BattleMode(place.map), place(place) {
        heroesFightBare = place.heroesFightBare;
    }

    std::optional<MapTable> ReadTable(int mapId) const override {
        return ReadWaves(BaseData::Instance().*place.tables, mapId);
    }
    std::string MapName(int mapId) const override {
        return LocalizeUtils::GetText(std::string(place.nameKey) + std::to_string(mapId));
    }
    // The season's guest gets row 1, and other heroes get none.
    std::optional<int> TrialRow(HeroType hero) const override {
        return hero == Holiday().hero ? std::optional(1) : std::nullopt;
    }

    // Depends on the difficulty and not on the map. Each difficulty offered needs an energy price,
    // or value() throws.
    std::optional<Price> PriceOf(int, DifficultyType difficulty, bool) const override {
        return Price{DataUtils::GetEnergyPlayItem(Holiday().mode, difficulty).value(), true};
    }
    // Stored before the fight, while the result is still unknown, so a lost battle is remembered
    // as well. It does not hold the battle back.
    bool Begin() override {
        Holiday().SaveDifficulty(ChosenBattle::selectedDifficulty);
        return true;
    }
    // The event is asked first; once it is over, the price is not looked at.
    bool RequireReplay() const override {
        return EventService::RequireEventOn(place.season) && RequireVictoryPrice();
    }

    // A defeat returns before anything is touched, so it costs no energy. A victory pays, gives
    // the reward and then hands the next difficulty to the record, with price and reward booked
    // under the same source.
    void Save(BattleResult& result) override {
        if (!result.IsVictory) return;
        *place.wasWon = true;
        PayVictoryPrice(Holiday().sources.season);
        RewardUtils::GiveGifts(Gift(result, 1), false, Holiday().sources.season);
        Holiday().Record().CountVictory(GamePlayUtils::NextDifficulty(ChosenBattle::selectedDifficulty));
    }

    // A defeat brings nothing, so it shows nothing.
    std::vector<GiftItem> Gift(const BattleResult& result, int multiplier) const override {
        if (!result.IsVictory) return {};
        // The difficulty is the row: difficulty 0 takes battleRewards[0], and one without a row
        // makes at() throw. The reward is a copy, so multiplying it leaves the shared rules alone;
        // a quantity of 20 with a multiplier of 2 gives 40.
        BaseItem reward = Holiday().Record().Rules().battleRewards.at(
            static_cast<size_t>(ChosenBattle::selectedDifficulty));
        reward.quantity *= multiplier;
        return {reward};
    }
    int VideoMultiplier(const BattleResult&) const override { return 0; }

  private:
    const HolidayInfo& Holiday() const { return HolidayInfo::Of(place.season); }
    Place place;
};

}  // namespace

REGISTER_BATTLE_MODE(HALLOWEEN, HolidayMode({EventType::VirenHalloween, TemplatePaths::HalloweenMap,
                                             &BaseData::halloween_map_data, LocalizeKey::halloween_map_name,
                                             &WorldMapScene::hasWonHalloween}));
REGISTER_BATTLE_MODE(CHRISTMAS, HolidayMode({EventType::MerryChristmas, TemplatePaths::ChristmasMap,
                                             &BaseData::christmas_map_data, LocalizeKey::christmas_map_name,
                                             &WorldMapScene::hasWonChristmas}));
// The one registration that sets heroesFightBare; the others leave it false.
REGISTER_BATTLE_MODE(NEWYEAR,
                     HolidayMode({EventType::NewYear, TemplatePaths::NewYearMap, &BaseData::newyear_map_data,
                                  LocalizeKey::newyear_map_name, &WorldMapScene::hasWonNewYear, true}));
