// Every type of item can be given, unless it only names something; and it can be kept and shown.
#include "content/absences.h"
#include "framework/content/resource_paths.h"
#include "rewards/grant.h"
#include "rewards/item_view.h"

// Offers and random ranges, which turn into other items before anything is given, and what only sorts the
// rows of tables: enemies, quests, stars.
static bool IsNeverGiven(int type) {
    constexpr std::pair<int, int> kRanges[] = {
        {2, 2},     {5, 6},     {8, 8},     {10, 10},   {14, 14},   {22, 22},   {33, 35},   {40, 42},
        {51, 51},   {97, 104},  {106, 106}, {135, 139}, {143, 143}, {147, 147}, {150, 152}, {158, 166},
        {168, 170}, {172, 177}, {185, 189}, {191, 193}, {195, 202}, {204, 205}};
    return std::any_of(std::begin(kRanges), std::end(kRanges),
                       [type](const auto& range) { return type >= range.first && type <= range.second; });
}

ABSENCE_CHECK(GrantsOfItemTypes) {
    for (const auto& entry : NamesOf(ItemType{}).Entries())
        absences.Need(IsNeverGiven(entry.value) || Grant::Find(static_cast<ItemType>(entry.value)), "grant",
                      std::string(entry.name), "src/data/item_type.h");
}

ABSENCE_CHECK(LayoutsOfItems) {
    for (const auto& entry : NamesOf(ItemViewType{}).Entries())
        if (entry.value >= 0)
            absences.NeedTemplate(PathUtils::ItemViewPath(entry.value), "src/rewards/item_view.h");
    absences.Need(ComponentType::Find("ChoiceLayout") != nullptr, "layout", "ChoiceLayout",
                  "src/rewards/item_view.h");
}
