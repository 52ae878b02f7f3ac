// Rewards of events that are no items yet: the player picks one of them, or chance does.
#pragma once
#include "data/item.h"
#include "data/records/runes.h"

// Each opens the popup for choosing; the callback gets his choice, and nothing when he makes none.
struct RewardPicker {
    using Picked = Callback<const GiftItem&>;

    static void SelectRune(SpecialItemType type, Picked callback,
                           const std::vector<RuneType>& runesIgnore = {});
    static void SelectRuneInArray(SpecialItemType type, Picked callback,
                                  const std::vector<RuneType>& runesShow);
    static std::vector<RuneType> RunesBut(const std::vector<RuneType>& runesIgnore);
    // `key` is that of the slot, or the id of its product.
    static void SelectHero(SpecialItemType type, const std::string& key, Picked callback);
    static void SelectHeroLevel20(SpecialItemType type, const std::string& key, Picked callback);
    static void SelectPieceHero(int quantity, Picked callback);
    static void SelectSkinHero(Picked callback, const std::vector<ItemType>& listSkinNotSelect = {});
    static void SelectItemBase(Picked callback, std::vector<GiftItem> listItemSelect);

    // Whom he lacks, and has not picked for that offer yet.
    static std::vector<GiftItem> HeroesToPick(SpecialItemType type, const std::string& key);
    static std::optional<GiftItem> GetItemDataSkinHero(ItemType idItemTypeSkin);
};

struct RewardDraw {
    static constexpr int kHeroLevel = 20;  // of a hero who comes prepared

    // So many runes of any kind, with the star and the level that the item's id stands for.
    static void AddListRewardItemRune(const BaseItem& data, std::vector<GiftItem>& listReward);
    // What a reward of an event gives: runes of any kind are drawn here.
    static std::vector<GiftItem> Draw(const BaseItem& reward);
    static bool IsRandomHeroPiece(const BaseItem& data) {
        return data.type == ItemType::PieceHero && data.id < 0;
    }
    static bool IsItemRandomRune(int id) {
        return ToText(static_cast<SpecialItemType>(id)).starts_with("RandomRune");
    }

    // ---- nobody calls these at present ----
    static void AddListRewardItemHero(const GiftItem& data, std::vector<GiftItem>& listReward,
                                      SpecialItemType type);
};
