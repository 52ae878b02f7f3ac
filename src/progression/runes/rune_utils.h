// The rules of runes that several screens share: drawing new ones, the lines that tell what they do, what a
// hero gains and loses when he changes them, and more room in the bag.
#pragma once
#include "data/stat_bonus.h"
#include "engine/core/math.h"
#include "player/rune_data.h"

struct RuneUtils {
    // `rates` are the chances of the highest stars in per cent, the highest last.
    static int RandomRuneStar(const std::vector<float>& rates);
    static int RuneStar(const std::vector<float>& rates, float drawn);
    // New runes; they get their place in the bag when they are given to the player.
    static std::vector<RuneItem> SummonRune(int numberRune);
    static std::vector<RuneItem> SummonRune(int numberRune, int star);

    // ---- lines; with a colour such as "#607C11" the number has it ----
    static std::string GetDetails(const StatValueItem& stat, std::string_view valueColor = "");
    static std::string GetEnhanceDetails(const StatValueItem& stat, std::string_view valueColor = "");
    static std::string GetDetailsSet(const StatValueItem& stat);
    // Those of gods.
    static std::string GetEnhanceDetailsRunePassive(int runeId, const StatValueItem& stat,
                                                    std::string_view valueColor = "");
    static std::string GetDetailsCodexRunePassive(int runeId, const StatValueItem& stat,
                                                  std::string_view valueColor = "");

    // Whether so many more runes fit.
    static bool FitsInBag(int requireNumber);
    static std::optional<BaseItem> PriceOfLargerBag();  // none when it cannot get any larger
    // He is asked before one of those goes.
    static bool IsPrecious(const RuneItem& rune);
    // Offers more room; the callback learns whether the bag grew. With `isFull` it is full, and the player
    // may sell runes instead.
    static void ExpandRuneBag(Callback<bool> callback, bool isFull);
};

// What changes for a hero who wore `before` and wears `after`.
struct HeroRuneSetStats {
    using Runes = std::vector<RuneItem>;
    static std::vector<StatValueItem> GetRuneStats(const Runes& runes);
    static std::vector<StatValueItem> GetRuneStatsChange(const Runes& before, const Runes& after);
    // Only the step of a set that was reached, or left.
    static std::vector<StatValueItem> GetRuneSetStatsChange(const Runes& before, const Runes& after);
    // As coloured lines: the first, the second under its heading, and both.
    static std::string GetRuneStatsFormat(const Runes& before, const Runes& after, Color increase,
                                          Color decrease);
    static std::string GetRuneSetStatsFormat(const Runes& before, const Runes& after, Color increase,
                                             Color decrease);
    static std::string GetStatsFormat(const Runes& before, const Runes& after, Color increase,
                                      Color decrease);
};
