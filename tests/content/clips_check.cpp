// Whatever a unit plays, its figure has to have in every skin, with the event at which the blow lands.
#include <fmt/format.h>

#include "battle/heroes/base_hero.h"
#include "content/content_check.h"
#include "data/data_storage.h"
#include "data/records/heroes.h"
#include "engine/animation/puppet.h"
#include "engine/core/content.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"

namespace {

// What is wrong with a clip of a figure; nothing when all is well.
std::string FaultOfClip(const std::string& name, const std::string& skin, const std::string& clip,
                        const std::vector<std::string>& events) {
    // Skeletons are kept between calls, because the same figure is asked about for many clips,
    // skins and files. Each is read once.
    static std::map<std::string, Skeleton> skeletons;
    const std::string file = "content/puppets/" + name + ".txt";
    if (!Content::Exists("puppets/" + name + ".txt")) return file + " is not there";
    if (!skeletons.contains(name)) skeletons.emplace(name, Skeleton::Read(name, Content::Read));
    const Skeleton& skeleton = skeletons.at(name);
    // An empty skin means the first palette. The palette is settled before the clip, since the
    // clip is looked up for that palette; a missing palette is therefore told in place of its
    // clips.
    const Skeleton::Palette* palette = skin.empty() ? &skeleton.palettes.at(0) : skeleton.FindPalette(skin);
    if (!palette) return fmt::format("{} has no palette \"{}\"", file, skin);
    const Skeleton::NamedClip* play = skeleton.Find(clip, palette);
    if (!play) return fmt::format("{} has no clip \"{}\" in {}", file, clip, palette->name);
    // The events asked for are alternatives: one of them in the clip is enough. An event without a
    // name of its own counts under the name the played clip gives it.
    for (const Skeleton::Event& raised : skeleton.clips[static_cast<size_t>(play->clip)].events)
        if (std::ranges::count(events, raised.name.empty() ? play->event : raised.name) > 0) return {};
    // With no event asked for, it is enough that the clip exists. Otherwise the message below
    // names the first of the alternatives.
    if (events.empty()) return {};
    return fmt::format("{}: the clip \"{}\" raises no event \"{}\" in {}", file, clip, events[0],
                       palette->name);
}

// Crosses what each component wants to play with the looks its unit can take on, and passes every
// pair to FaultOfClip. A component in a unit with two looks can thus tell the same fault twice.
std::vector<std::string> FaultsOfClips(const SceneObject& root, const std::string& file) {
    std::vector<std::string> faults;
    // Fields that a look leaves empty fall back to the figure's own skeleton and skin, so a
    // default look checks the figure as it stands. The prefix goes before the clip's name.
    auto demand = [&](const Component& asker, const Puppet* figure, const ClipNeeds::Look& look,
                      const ClipNeeds::Need& need) {
        const std::string fault =
            figure ? FaultOfClip(look.skeleton.empty() ? figure->SkeletonName() : look.skeleton,
                                 look.skin.empty() ? figure->Skin() : look.skin, look.prefix + need.clip,
                                 need.events)
                   : "there is no figure for the clip \"" + need.clip + "\"";
        if (!fault.empty()) faults.push_back(fmt::format("{}: {}: {}", file, asker.GetType().name, fault));
    };
    auto check = [&](Component& component) {
        // A puppet's first animation is checked even outside a unit, and without events. What
        // follows needs both a component that asks for clips and a unit above it.
        if (auto* figure = dynamic_cast<Puppet*>(&component); figure && !figure->FirstAnimation().empty())
            demand(component, figure, {}, {figure->FirstAnimation()});
        const auto* asker = dynamic_cast<IAsksForClips*>(&component);
        const BaseUnit* unit = component.Object().GetInParents<BaseUnit>();
        if (!asker || !unit) return;
        ClipNeeds own, ofUnit;
        asker->AskForClips(own);
        if (auto* whole = dynamic_cast<const IAsksForClips*>(unit)) whole->AskForClips(ofUnit);
        // A unit that names no looks gets one default look. Without it the loop over looks would
        // run zero times and its needs would pass unchecked.
        if (ofUnit.looks.empty()) ofUnit.looks.emplace_back();
        // The figure the unit names goes first, then a puppet found among its children. If there
        // is neither, demand tells that as the fault.
        const Puppet* figure =
            unit->myAnimSkeleton ? unit->myAnimSkeleton.Get() : unit->Object().GetInChildren<Puppet>(true);
        // A need with its own figure is checked once, on that figure, without the unit's looks.
        // Any other is checked for each look of its form: with looks of forms 0 and 1, a need for
        // form 1 is checked once and one for kEveryForm twice.
        for (const ClipNeeds::Need& need : own.needs) {
            if (need.figure) demand(component, need.figure, {}, need);
            for (const ClipNeeds::Look& look : ofUnit.looks)
                if (!need.figure && (need.form == ClipNeeds::kEveryForm || need.form == look.form))
                    demand(component, figure, look, need);
        }
    };
    root.ForEach<Component>(check, true);
    return faults;
}

std::unique_ptr<SceneObject> ReadTree(const std::string& file) {
    std::vector<std::string> faults;  // another check tells them
    return ReadSceneFile(file, faults);
}

}  // namespace

CONTENT_CHECK(ClipsAndEvents) {
    for (const char* folder : {"templates", "scenes"})
        for (const std::string& file : ContentFiles(folder, ".xml")) {
            // A capital letter marks a base of units, which leaves the figure to those that are made from it.
            const auto root = ReadTree(file);
            // The cast matters, because isupper is undefined for a negative char.
            if (!root || (root->Get<BaseUnit>() && std::isupper(static_cast<unsigned char>(root->name[0]))))
                continue;
            for (std::string& fault : FaultsOfClips(*root, "content/" + file))
                faults.push_back(std::move(fault));
        }
}

// That the figure has the palettes which a hero names is seen with his clips.
CONTENT_CHECK(SkinsOnSale) {
    // The tables have to be loaded before their rows are asked for.
    DataStorage::Instance().LoadData();
    for (const HeroSkinData* sold : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>()) {
        const std::string file = "templates/" + TemplatePaths::Hero(sold->heroId, sold->skinId) + ".xml";
        if (sold->skinId == 0 || !Content::Exists(file)) continue;  // a hero who is absent is told as a whole
        const auto root = ReadTree(file);
        ClipNeeds needs;
        if (root) root->Get<BaseHero>()->AskForClips(needs);
        // Looks are grouped by form in the order the hero gives them, so a skin's id is its index
        // within the group.
        std::map<int, std::vector<std::string>> skinsByForm;
        for (const ClipNeeds::Look& look : needs.looks) skinsByForm[look.form].push_back(look.skin);
        // Skin 0 is the one the others are compared with. For {"lydia", "gale_1"} skin 1 is well,
        // while skin 2 lies past the end; for {"lydia", "lydia"} skin 1 would look just like skin
        // 0 and is told.
        for (const auto& [form, skins] : skinsByForm)
            if (sold->skinId >= std::ssize(skins) || skins[static_cast<size_t>(sold->skinId)] == skins[0])
                faults.push_back(
                    fmt::format("content/{}: the skin {} is on sale, but form {} has no palette for it", file,
                                sold->skinId, form));
    }
}

TEST(Clips, AFigureThatLacksAClipAnEventOrASkinIsTold) {
    World world;
    const auto gale = ReadTree("templates/Heroes/hero_4_0.xml");
    // Gale's skills now play on a figure made for someone else. The skin "lydia" exists there,
    // which brings out the missing clip and event, while "gale_1" already fails at the palette.
    gale->GetInChildren<Puppet>()->SetFigure("heroes/lydia", "");
    gale->Get<HeroSkinComponent>()->skins = {"lydia", "gale_1"};
    const std::vector<std::string> faults = FaultsOfClips(*gale, "gale.xml");
    for (const char* fault : {
             "GaleSkill0: content/puppets/heroes/lydia.txt: the clip \"skill_active\" raises no event "
             "\"skill_1\" in lydia",
             "GaleSkill3: content/puppets/heroes/lydia.txt has no clip \"skill_passive_3\" in lydia",
             "Gale: content/puppets/heroes/lydia.txt has no palette \"gale_1\"",
         })
        EXPECT_GT(std::ranges::count(faults, std::string("gale.xml: ") + fault), 0) << fault;
}
