// The switches and documents by which the game is tuned from afar. They are fetched once a run, as soon as
// the service answers; until then everybody gets the default that he names.
//
//     GameRemoteConfig::Instance().GetValue(GameRemoteConfig::switchRating, true)
#pragma once
#include "data/records/tournament.h"
#include "engine/scene/singleton.h"
#include "platform/remote_config.h"

class GameRemoteConfig final : public SingletonMonoDontDestroy<GameRemoteConfig> {
  public:
    static constexpr const char* gameplay_skip_tut = "gameplay_skip_tut";
    static constexpr const char* skip_all_tut = "skip_all_tut";
    static constexpr const char* shop_home_expert_pack_index = "shop_home_expert_pack_index";
    static constexpr const char* shop_home_starter_pack_index = "shop_home_starter_pack_index";
    static constexpr const char* force_update = "force_update";
    static constexpr const char* event_config = "event_config";
    static constexpr const char* worldmap_setting_gift_code_enable = "worldmap_setting_gift_code_enable";
    static constexpr const char* shop_flash_sale = "shop_flash_sale_";  // and the promotion's id
    static constexpr const char* switchRating = "switch_rating";
    static constexpr const char* MileageShop = "bl_shop_mileage";
    static constexpr const char* SaleBundleShop = "bl_shop_sale_bundle";
    static constexpr const char* HeroBundleShop = "bl_hero_bundle";
    static constexpr const char* EventBundle = "bl_event_bundle";
    static constexpr const char* testTapToPlay = "test_tap_to_play";
    static constexpr const char* HeroSkinOffer = "bl_hero_skin_offer";

    static void Describe(Type<GameRemoteConfig>& t) { t.Base<Component>(); }
    void OnStart() override { Start(FetchWhenReady()); }

    // The tournament's document has been looked at: whether there was one that could be read.
    static inline Signal<bool> tournamentConfigRead;
    TournamentConfig tournament;  // what it said; empty until one has come

    bool HasSettings() const { return hasSettings; }
    // A flag or a whole number. One that is something else is logged.
    template <class T>
    T GetValue(const std::string& key, T defaultValue) const;
    // A whole document; empty when there is none.
    std::string Document(const std::string& key) const {
        return hasSettings ? RemoteConfig::Instance().Text(key) : "";
    }

  private:
    Routine FetchWhenReady();
    void FetchDataAsync();
    void OnFetched(RemoteConfig::State state);
    void OnActivated();
    void ParseData();
    Routine LoadEvent();
    void ChooseShopVariants();
    bool hasSettings = false;
};
