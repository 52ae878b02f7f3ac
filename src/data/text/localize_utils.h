// Every text that the player reads, by its key, in the language of the player: content/texts/en.txt and its
// translations.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "data/game_mode.h"
#include "data/item.h"
#include "data/language_type.h"
#include "data/stat_type.h"
#include "engine/core/format.h"

struct SaleBundleItemData;

class LocalizeUtils {
  public:
    // Texts that are on a screen already stay as they are.
    static void SetLanguage(LanguageType language);
    static LanguageType Language();
    // The texts are read anew when they are next asked for.
    static void ClearCachedLocalize();

    // Empty when there is no such text.
    static std::string GetText(std::string_view key);
    // The text with its places filled; empty, with a line in the log, when it asks for more than is given.
    static std::string GetFormattedText(std::string_view key, std::span<const FormatValue> args);
    static std::string GetFormattedText(std::string_view key, std::initializer_list<FormatValue> args) {
        return GetFormattedText(key, std::span(args.begin(), args.size()));
    }
    // For a text whose places are called after what they tell, "{damage}" and "{stack|bolt|bolts}": `tell`
    // writes the value of such a name, and nothing for one that it does not know.
    static std::string GetNamedText(std::string_view key,
                                    const std::function<std::string(std::string_view)>& tell);
    // What a label shows: the text of that key, or what it was given when that is no key.
    static std::string Translate(std::string_view keyOrText);

    static std::string GetHeroName(int id);
    static std::string GetHeroSkinName(int heroId, int skinId);
    static std::string GetEnemyName(int index);
    static std::string GetPowerUpName(int index);
    static std::string GetRuneName(int index);
    static std::string GetTowerName(int id, int index);
    static std::string GetCustomItemName(int id);
    static std::string GetNameGod(int godId);
    static std::string GetDifficultyText(DifficultyType difficulty);
    static std::string GetStatName(StatType stat);
    static std::string GetRuneValueName(StatValueType runeType);
    // "Day 3", in the language's own words and order.
    static std::string GetNameOfDay(int day);

    // ---- items: what they are called, what they are, and what a reward says ----
    // With the quantity: "Rubies x50".
    static std::string GetItemName(const GiftItem& item, bool isShowQuantity = false);
    static std::string GetItemDescription(const GiftItem& item);
    // "50 rubies"; `args` fill further places.
    static std::string GetDescription(const GiftItem& item, const std::vector<FormatValue>& args = {});
    // One line for each gift.
    static std::string GetDescription(const std::vector<GiftItem>& gifts);

    // ---- nobody calls these at present ----
    // "Day 3", or the number first where the language wants it so.
    static std::string GetDateFormat(std::string_view key, int day);
    // What stands on the button of an offer that was bought.
    static std::string GetButtonNameReceived(const SaleBundleItemData& data);
};
