/*
 * Hands the numbers of a stored record to an effect at the place the player chose. SetData keeps
 * the record only if its id is the component's own. CallAt then takes a zone from the bullet
 * spawner, moves it there and starts it, or in one case fetches a hero and listens to his blows.
 * Without a kept record CallAt does nothing.
 */
#include "battle/powers/god_powers.h"

#include "battle/heroes/hero_spawner.h"
#include "battle/heroes/roster/asura.h"
#include "battle/powers/god_zones.h"
#include "data/names/pool_ids.h"

REGISTER_COMPONENT(JupiterItem);
REGISTER_COMPONENT(GlaciaItem);
REGISTER_COMPONENT(SolItem);
REGISTER_COMPONENT(AsuraItem);
REGISTER_COMPONENT(NyxItem);

void Item::GodPower::Describe(Type<GodPower>& t) {
    t.Base<Component>();
    t.Field("id", &GodPower::id);
    t.Field("myIcon", &GodPower::myIcon);
}

void Item::GodPower::SetData(const PowerUpItemData* data) {
    // Cleared first, so that null or a record with another id also drops what an earlier call had
    // kept.
    record = nullptr;
    if (!data) return;
    cooldown = data->cooldown;
    myName = data->MyName();
    if (data->id == id) record = data;
}

// Null if there is no record or no bullet to be had, so callers who test the result may read
// record unchecked. The zone is moved before its Init, because some of them launch from their own
// Position().
template <class T>
static T* Take(int bullet, Vec2 position, const PowerUpItemData* record) {
    T* zone = record ? BulletSpawner::Instance()->TakeBullet<T>(bullet) : nullptr;
    if (zone) zone->Object().SetWorldPosition(position);
    return zone;
}

void JupiterItem::CallAt(Vec2 position) {
    if (auto* storm = Take<Jupiter>(BulletIdConstants::JUPITER_STORM, position, record))
        storm->Init(position, record->numOfMeteor, record->damage, record->damageBonusPerKill,
                    DamageType::MAGIC, record->killPercent);
}

void GlaciaItem::CallAt(Vec2 position) {
    auto* nova = Take<FrostNova>(BulletIdConstants::GLACIA_NOVA, position, record);
    if (!nova) return;
    nova->Object().SetScale({record->areaOfEffect, record->areaOfEffect});
    nova->Init(record->slowTime, record->slowTimeStun, record->slowPercent, record->frozenTime,
               record->damagePerSec, record->extraWhileStunned, false);
}

void SolItem::CallAt(Vec2 position) {
    if (auto* ward = Take<SolWard>(BulletIdConstants::SOL_WARD, position, record))
        ward->Init(record->areaOfEffect, record->duration, record->damagePercent, record->attackSpeedPercent,
                   record->bonusRange);
}

void AsuraItem::CallAt(Vec2 position) {
    HeroSpawner* heroes = HeroSpawner::Instance();
    BaseHero* called = record && heroes ? heroes->TakeHero(PowerUpItemData::HeroId) : nullptr;
    auto* asura = dynamic_cast<Asura*>(called);
    if (!asura) return;
    asura->stayTime = record->timeExpire;
    asura->Object().SetActive(true);
    asura->Show(position, *record);
    // Removed before it is added: the same hero may be taken again, and a second handler would
    // shorten the cooldown twice for one blow.
    asura->OnHeroBeginAttackNormal -= {this, &AsuraItem::HandleOnHeroBeginAttack};
    asura->OnHeroBeginAttackNormal += {this, &AsuraItem::HandleOnHeroBeginAttack};
}

void NyxItem::CallAt(Vec2 position) {
    if (auto* strike = Take<NyxStrikes>(BulletIdConstants::NYX_POWER, position, record))
        strike->Init(record->range, 7, record->delayTime, record->damage, record->number,
                     record->doubleDamagePercent, record->reduceDamagePercent, record->reduceTime);
}
