// Black Friday sells bundles of its own, and the small and the big plan for less.
#pragma once

struct ShopItemData;

// What is sold for that row of the plans: the row itself, or Black Friday's while that is on.
const ShopItemData& PlanOnOffer(const ShopItemData& plan);
