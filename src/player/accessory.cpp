#include "player/accessory.h"

#include "data/names/pref_keys.h"
#include "data/records/shop.h"

void HeroSkin::Describe(Type<HeroSkin>& t) {
    t.Field("list", &HeroSkin::list).Json("00");
    t.Field("skinSelected", &HeroSkin::skinSelected).Json("01");
}
bool HeroSkin::CheckOwnerSkin(int skinId) const {
    return std::find(list.begin(), list.end(), skinId) != list.end();
}
void HeroSkin::AddSkin(int skinId) {
    if (!CheckOwnerSkin(skinId)) list.push_back(skinId);
}
bool HeroSkin::SetSkinSelected(int skinId) { return CheckOwnerSkin(skinId) && (skinSelected = skinId, true); }

Accessory::Accessory() : SavedRecord(PlayerPrefsConstants::ACCESSORIES_DATA) {}

void Accessory::Describe(Type<Accessory>& t) {
    t.Field("rune", &Accessory::Runes).Json("0");
    t.Field("heroSkin", &Accessory::heroSkin).Json("01");
}

HeroSkin& Accessory::GetOrCreateHeroSkin(int heroId) {
    HeroSkin& skin = heroSkin[heroId];
    skin.AddSkin(0);
    return skin;
}
int Accessory::GetSkinIdCurrent(int heroId) const {
    const HeroSkin* skin = heroSkin.Find(heroId);
    return skin ? skin->skinSelected : 0;
}
bool Accessory::CheckSkinOwner(int heroId, int skinId) const {
    const HeroSkin* skin = heroSkin.Find(heroId);
    return skinId == 0 || (skin && skin->CheckOwnerSkin(skinId));
}
bool Accessory::CheckSkinOwner(ItemType skinType) const {
    return IsTypeHeroSkin(skinType) && CheckSkinOwner(GetHeroType(skinType), GetSkinId(skinType, 0));
}
