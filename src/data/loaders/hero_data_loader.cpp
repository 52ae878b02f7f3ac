/*
 * Reads the heroes folder by folder, then the skeleton, then the prices of the hero room. A hero's
 * id, its folder number and its position in the table are one and the same, and the reading below
 * keeps them so. The heroes and the hero room are required, while a fault in the skeleton's table
 * only leaves that record blank.
 */
#include "data/loaders/hero_data_loader.h"

#include "data/build_settings.h"
#include "data/records/shop.h"

DATA_LOADER(HeroDataLoader, LoadOrder::Own);

// Ties the columns of the skeleton's table to fields, some of them inherited from BaseUnitData.
// The column names are matched with the table's header, so their spelling must change in both
// places or in neither.
void CalledUnitData::Describe(Type<CalledUnitData>& t) {
    t.Base<BaseUnitData>();
    t.Field("regent_rate", &CalledUnitData::hpRegen);
    t.Field("dame_type", &CalledUnitData::damageType);
    t.Field("dame_ranged_type", &CalledUnitData::rangedDamageType);
    t.Field("move_speed_fast", &CalledUnitData::move_speed_fast);
    t.Field("exp_up_level", &CalledUnitData::exp_up_level);
    t.Field("time_revive", &CalledUnitData::time_revive);
    t.Field("time_cooldown_regent_rate", &CalledUnitData::time_cooldown_regen_rate);
    t.Field("detect_range", &CalledUnitData::detect_range);
}

void HeroDataLoader::LoadData(TableLoad& load) {
    load.ReadRequired([&] { ReadHeroLocalData(load); });
    AldrychSkeleton = load.First<CalledUnitData>("hero/aldrych_skeleton");
    ReadHeroRoomLocalData(load);
}

void HeroDataLoader::ReadHeroLocalData(TableLoad& load) {
    auto heroes = load.Into<TableKind::Hero>();
    for (int id = 0; id < BuildSettings::Instance().LimitNumberHero; ++id) {
        const std::string folder = TableLoad::Numbered("hero/heroes", id) + "/";
        // Remembered so that the check below can tell a wrong id from a row that could not be
        // read.
        const size_t faults = load.faults.size();
        // FirstRow adds one record even after a fault, a blank one, so after folder 3 is read its
        // hero is at position 3 and [id] is in range.
        BaseHeroData& hero = heroes.FirstRow(folder + "hero_base")[id];
        // A blank record has the default id, and complaining about that as well would only hide
        // the real fault.
        if (load.faults.size() == faults && hero.id != id)
            heroes.Fault("id: must be the number of its folder");
        // The upgrade table has the same columns as the base, so its row is a BaseHeroData too,
        // holding what levels add rather than a hero of its own.
        hero.levelUpData =
            std::make_shared<const BaseHeroData>(load.First<BaseHeroData>(folder + "hero_upgrade"));

        // The warrior of a god power has two skills and is never promoted.
        const bool isCalled = id == ConfigStatics::HERO_ID_SKIP;
        for (int skill = 0; skill < (isCalled ? 2 : ConfigStatics::MAX_SKILL_HERO); ++skill)
            hero.skills.emplace_back().ParseData(
                load.Read(TableLoad::Numbered(folder + "hero_skills", skill)));
        if (!isCalled)
            hero.promoteHeroData =
                CSVReader::ReadAndParseData<PromoteHeroData>(load.Read(folder + "hero_promote"));
    }
}

// The hero room cannot do without them, and gives a hero with a map by them.
void HeroDataLoader::ReadHeroRoomLocalData(TableLoad& load) {
    // Two kinds are registered separately: a fault in the first table still lets the second fill
    // its records, though either fault is noted as required.
    load.ReadRequired([&] {
        load.Into<TableKind::ShopExpHero>().Rows("hero/hero_exp").OfType(ItemType::UpLevelHero);
        load.Into<TableKind::ShopUnlockHero>().Rows("hero/hero_unlock").OfType(ItemType::Hero);
    });
}
