/*
 * Keeps which looks each hero owns and wears, and the seed of the player's luck. OwnLuck derives a
 * state for the shared `otherDice` from that seed and puts the earlier state back when it ends, so
 * the same chance gives the same draws.
 */
#include "player/accessory.h"

#include "data/names/pref_keys.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "engine/play/play.h"
#include "player/base_user.h"

void HeroSkin::Describe(Type<HeroSkin>& t) {
    t.Field("list", &HeroSkin::list).Json("00");
    t.Field("skinSelected", &HeroSkin::skinSelected).Json("01");
}
bool HeroSkin::HasSkin(int skinId) const { return std::find(list.begin(), list.end(), skinId) != list.end(); }
void HeroSkin::AddSkin(int skinId) {
    if (!HasSkin(skinId)) list.push_back(skinId);
}
// The comma makes the result true also for skin 0, where the assignment alone would give false.
bool HeroSkin::SetSkinSelected(int skinId) { return HasSkin(skinId) && (skinSelected = skinId, true); }

Accessory::Accessory() : SavedRecord(PlayerPrefsConstants::ACCESSORIES_DATA) {}

void Accessory::Describe(Type<Accessory>& t) {
    t.Field("rune", &Accessory::Runes).Json("0");
    t.Field("heroSkin", &Accessory::heroSkin).Json("01");
    t.Field("luck", &Accessory::luck).Json("02");
    t.Field("chestsOpened", &Accessory::chestsOpened).Json("03");
    t.Field("largeChestsOpened", &Accessory::largeChestsOpened).Json("04");
}

void Accessory::RefreshData() {
    if (luck != 0) return;
    Random dice = otherDice;  // what comes next on the screens stays as it was
    // Adding 1 keeps a draw of 0 from looking like a luck that is not drawn yet.
    luck = 1 + dice.Next();
    QueueSave();
}

// The state is copied before anything is seeded. With luck 5, "ab" makes 5 * 31 + 97 = 252, then
// 252 * 31 + 98 = 7910; the third chance is seeded with 7910 * 1000003 + 3 = 7910023733. The sums
// are unsigned, so an overflow wraps around in the same way each time.
OwnLuck::OwnLuck(std::string_view what, int64_t which) : before(otherDice) {
    if (Play::isLuckChosen) return;
    auto seed = static_cast<uint64_t>(BaseUser::Instance().Accessories.luck);
    for (const char letter : what) seed = seed * 31 + static_cast<unsigned char>(letter);
    otherDice.Seed(seed * 1'000'003 + static_cast<uint64_t>(which));
}

// Several that live at once must end in reverse order, as scopes do, or an inner state would be
// left behind.
OwnLuck::~OwnLuck() {
    if (!Play::isLuckChosen) otherDice = before;
}

// Creates the entry for a hero who has none, and makes sure that it holds look 0.
HeroSkin& Accessory::GetOrCreateHeroSkin(int heroId) {
    HeroSkin& skin = heroSkin[heroId];
    skin.AddSkin(0);
    return skin;
}
int Accessory::GetSkinIdCurrent(int heroId) const {
    const HeroSkin* skin = heroSkin.Find(heroId);
    if (!skin) return 0;
    // One of a later version of the game stays chosen, but he cannot wear it here.
    const auto& looks = BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>();
    // Hero and look must both match a row. Otherwise 0 is answered, while the saved choice stays
    // untouched.
    const bool isKnown = std::ranges::any_of(looks, [&](const HeroSkinData* look) {
        return look->heroId == heroId && look->skinId == skin->skinSelected;
    });
    return isKnown ? skin->skinSelected : 0;
}
bool Accessory::HasSkin(int heroId, int skinId) const {
    const HeroSkin* skin = heroSkin.Find(heroId);
    return skinId == 0 || (skin && skin->HasSkin(skinId));
}
bool Accessory::HasSkin(ItemType skinType) const {
    return IsTypeHeroSkin(skinType) && HasSkin(GetHeroType(skinType), GetSkinId(skinType, 0));
}
