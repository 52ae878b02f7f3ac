// What the code and the templates name, and which components are used.
#include <filesystem>
#include <pugixml.hpp>

#include "battle/bullets/base_bullet.h"
#include "battle/effects/base_effect.h"
#include "content/absences.h"
#include "content/content_check.h"
#include "content/sources.h"
#include "engine/core/content.h"
#include "engine/draw/draw.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"

namespace {

bool IsOneOf(std::string_view word, std::initializer_list<std::string_view> words) {
    return std::find(words.begin(), words.end(), word) != words.end();
}

// The lists of names and ids whose entries stand for content, once somebody uses them.
using NeedOf = void (*)(Absences&, const std::string& value, const std::string& place);
// The function that makes the path is a parameter of the template, so effects, bullets, hero
// skills and enemies share this one check. A value that is no number, such as the name of a
// variable, asks for nothing.
template <std::string (*PathOf)(int)>
void NeedNumbered(Absences& absences, const std::string& id, const std::string& place) {
    if (int number = 0; ParseNumber(id, number)) absences.NeedTemplate(PathOf(number), place);
}
// Ids complete many keys: after "_", at a "{0}", or as a number right behind the last letter.
void NeedTextOrItsKin(Absences& absences, const std::string& key, const std::string& place) {
    // The fixed part of the key: "quest/day_{0}" gives "quest/day_", and a key without a brace
    // stays whole.
    const std::string start = key.substr(0, key.find('{'));
    // The keys are sorted, so if any key begins with start, the first one not below it does. One
    // look is enough.
    const auto text = TextKeys().lower_bound(start);
    bool isThere = text != TextKeys().end() && text->starts_with(start);
    // A key that claims to be whole needs more than a common start: "enemy/enemy_name" is met by
    // itself or by "enemy/enemy_name7", but not by "enemy/enemy_names". Where the lengths are
    // equal the first comparison already holds, so the next letter is only read when there is one.
    if (isThere && start == key && !IsOneOf(key.substr(key.size() - 1), {"_", "/"}))
        isThere = *text == key || std::isdigit(static_cast<unsigned char>((*text)[key.size()]));
    absences.Need(isThere, "text", key, place);
}
// By the namespace that holds the names, what has to exist for a value from it. ConstantsInCode
// finds the names of these namespaces in the code, so a key must be spelled exactly like its
// namespace.
const std::map<std::string, NeedOf> kConstantLists = {
    {"SceneNameConstants", [](Absences& absences, const std::string& name,
                              const std::string& place) { absences.NeedScene(name, place); }},
    {"EffectIdConstants", NeedNumbered<TemplatePaths::Effect>},
    {"BulletIdConstants", NeedNumbered<TemplatePaths::Bullet>},
    {"SkillHeroIdConstants", NeedNumbered<TemplatePaths::SkillHero>},
    {"EnemyIdConstants", NeedNumbered<TemplatePaths::Enemy>},
    {"LocalizeKey", NeedTextOrItsKin},
};

// These files define the names. They are read for the values and left out when uses are sought, or
// every name would count as used.
bool IsListOfNames(const SourceFile& file) { return file.path.starts_with("src/data/names/"); }

// Whom the word at `at` is the first argument of: "Sound" in Sound("x"), "TakeEffect" in TakeEffect<T>(7).
const std::string& CalledWith(const SourceFile& file, size_t at) {
    // A word that does not directly follow an opening bracket is nobody's first argument; it gets
    // the word past the end of the file, which stands for no caller.
    if (!IsOneOf(file.Word(at - 1), {"(", "{"})) return file.Word(file.tokens.size());
    // With a type in angle brackets the caller stands five words back, otherwise two. Only a type
    // of a single word is recognised.
    return file.Word(file.Word(at - 2) == ">" && file.Word(at - 4) == "<" ? at - 5 : at - 2);
}

// Takes what stands before the first slash; a path without a slash lies in no folder and adds
// nothing.
std::set<std::string> FirstFolders(const std::vector<std::string>& paths) {
    std::set<std::string> folders;
    for (const std::string& path : paths)
        if (size_t slash = path.find('/'); slash != path.npos) folders.insert(path.substr(0, slash));
    return folders;
}

std::set<std::string> FoldersOf(const std::string& top) {
    // The empty ending fits every file. The top folder and its slash are then cut off, so
    // "templates/Enemies/enemy_1.xml" counts for "Enemies" and not for "templates".
    std::vector<std::string> files = ContentFiles(top, "");
    for (std::string& file : files) file.erase(0, top.size() + 1);
    return FirstFolders(files);
}

}  // namespace

// Two passes: the first learns the value of each constant from the lists of names, the second
// follows their uses in the rest of the code. A constant that nobody uses asks for nothing, so its
// content may be missing.
ABSENCE_CHECK(ConstantsInCode) {
    std::map<std::string, std::map<std::string, std::string>> values;  // by list and name
    for (const SourceFile& file : Sources()) {
        std::string list;
        for (size_t i = 0; IsListOfNames(file) && i + 1 < file.tokens.size(); ++i) {
            // The namespace opened last owns the constants that follow: the word before "=" is the
            // name and the one behind it the value.
            if (file.Word(i) == "namespace") list = file.Word(i + 1);
            if (file.Word(i) == "=" && kConstantLists.contains(list))
                values[list][file.Word(i - 1)] = file.tokens[i + 1].text;
        }
    }
    for (const SourceFile& file : Sources()) {
        if (IsListOfNames(file)) continue;
        std::map<std::string, std::string> lists;    // by what stands before "::"
        std::map<std::string, std::string> numbers;  // the file's own constants
        // Each list goes by its own name at first; a shorter name that the file gives it is added
        // below. Both maps are made anew for each file, so such names do not leak into the next.
        for (const auto& entry : kConstantLists) lists[entry.first] = entry.first;
        std::set<std::string> opened;
        for (size_t i = 0; i < file.tokens.size(); ++i) {
            const std::string& word = file.Word(i);
            if (word.empty()) continue;
            if (kConstantLists.contains(word) && file.Word(i + 1) == ";") {
                // From "namespace Fx = EffectIdConstants;" the word two back, Fx, becomes another
                // name of the list, so that Fx::Name is found as well.
                if (file.Word(i - 1) == "=") lists[file.Word(i - 2)] = word;
                // After "using namespace" the constants stand in the code without their list, so
                // each bare word from here on is looked up in it.
                if (file.Word(i - 1) == "namespace") opened.insert(word);
            }
            // Lets TakeEffect(kBlast) be followed to its number when the same file has set kBlast
            // = 12 further up.
            if (word[0] == 'k' && file.Word(i + 1) == "=") numbers[word] = file.Word(i + 2);

            // Looks the word up in one list and, if it is a constant there, runs that list's check
            // on its value. Words that are no constants pass without a fault.
            auto need = [&](const std::string& list) {
                if (auto value = values[list].find(word); value != values[list].end())
                    kConstantLists.at(list)(absences, value->second, file.Place(i));
            };
            if (file.Word(i - 1) != "::")
                for (const std::string& list : opened) need(list);
            else if (auto list = lists.find(file.Word(i - 2)); list != lists.end())
                need(list->second);

            const std::string& called = CalledWith(file, i);
            // The name of the list is made from that of the caller: from its last E or B on,
            // "GetEffect" gives "Effect" and "TakeBullet" gives "Bullet", and "IdConstants"
            // completes it. A new caller has to end in one of these two words, or at() will throw.
            if (called == "GetEffect" || called == "TakeEffect" || called == "TakeBullet")
                kConstantLists.at(called.substr(called.find_last_of("EB")) + "IdConstants")(
                    absences, numbers.contains(word) ? numbers[word] : word, file.Place(i));
        }
    }
}

// Decides for each quoted word what it names, and asks for that. The call around it is the best
// sign; where it says nothing, the look of the word decides: a slash, a capital, a known folder.
// The first branch that fits wins, so their order matters.
ABSENCE_CHECK(QuotedNamesInCode) {
    // Taken from the content itself, so a new folder of templates or group of texts is known
    // without a change here.
    const std::set<std::string> templateFolders = FoldersOf("templates");
    const std::set<std::string> textGroups = FirstFolders({TextKeys().begin(), TextKeys().end()});
    for (const SourceFile& file : Sources()) {
        if (IsListOfNames(file)) continue;
        for (size_t i = 0; i < file.tokens.size(); ++i) {
            const std::string& name = file.tokens[i].text;
            // Names that are put together are checked where their ids are known.
            if (!file.tokens[i].isQuoted || name.empty() || name.find_first_of(" {.%") != name.npos ||
                name.ends_with('_') || name.ends_with('/') || file.Word(i + 1) == "+" ||
                file.Word(i - 1) == "+")
                continue;
            const std::string& called = CalledWith(file, i);
            const std::string place = file.Place(i), folder = name.substr(0, name.find('/'));
            // Without a slash, folder is the whole name, which is how the two are told apart.
            // Paths with a capital are taken for pictures or templates, others only for texts, if
            // their group is known.
            const bool isPath = folder != name, isCapital = std::isupper(static_cast<unsigned char>(name[0]));
            // A scene is known by its caller, or by a capital and the ending "Scene" without a
            // slash. The exceptions keep out names of fields and actions, the bare word "Scene"
            // and names that begin with "On".
            if (IsOneOf(called, {"Screen", "AddScreen", "PopUp", "LoadMenu", "LoadScene"}) ||
                (!isPath && isCapital && name.ends_with("Scene") && !IsOneOf(called, {"Field", "Action"}) &&
                 name != "Scene" && !name.starts_with("On")))
                absences.NeedScene(name, place);
            else if (called == "Sound" || (!called.empty() && file.Word(i - 3) == "Sound") ||
                     (file.Word(i - 1) == "=" && file.Word(i - 3) == "Sound"))
                absences.NeedSound(name, place);
            else if (called == "FindTemplate")
                absences.NeedTemplate(name, place);
            else if (isPath && isCapital && !Sprite::Has(name) && templateFolders.contains(folder))
                absences.Need(Content::Exists("templates/" + name + ".xml"), "picture or template", name,
                              place);
            else if (isPath && isCapital)
                absences.NeedPicture(name, place);
            else if (IsOneOf(called, {"GetText", "GetFormattedText"}) ||
                     (isPath && textGroups.contains(folder) && !Content::Exists("tables/" + name) &&
                      !Content::Exists("tables/" + name + ".csv")))
                absences.NeedText(name, place);
        }
    }
}

// A whole number in a field whose name speaks of an effect or a bullet is the id of its template.
ABSENCE_CHECK(IdsInTemplates) {
    for (const std::string& file : ContentFiles("templates", ".xml")) {
        std::vector<std::string> faults;  // another check tells them
        std::unique_ptr<SceneObject> root = ReadSceneFile(file, faults);
        // A file that gives no object is passed over.
        if (!root) continue;
        root->ForEach<Component>(
            [&](Component& component) {
                for (const FieldInfo& field : component.GetType().info().fields) {
                    // The printer of a field tells its type: only a whole number or a list of them
                    // can hold ids.
                    if (field.value != &ValueOf<int>() && field.value != &ValueOf<std::vector<int>>())
                        continue;
                    std::string name(field.name);
                    // In small letters, "hitEffect" and "EffectId" are both found. The cast is
                    // needed because tolower is not defined for negative values, which a plain
                    // char may have.
                    for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
                    auto speaksOf = [&](const char* word) { return name.find(word) != name.npos; };
                    // With these words in its name a field holds an amount or a limit, and its
                    // number is no id.
                    if (!(speaksOf("effect") || speaksOf("bullet")) || speaksOf("max") || speaksOf("min") ||
                        speaksOf("number") || speaksOf("count"))
                        continue;
                    // Printed, a single number and a list look alike, so both can be split at ";":
                    // "12" gives one id, "12;15" two.
                    const std::string ids = field.value->Print(field.At(&component));
                    for (std::string_view text : Split(ids, ';')) {
                        int id = 0;
                        // 0 and below stand for no template and ask for nothing.
                        if (!ParseNumber(text, id) || id <= 0) continue;
                        // Some areas that hurt are called effects and come from the pool of bullets.
                        const std::string bullet = TemplatePaths::Bullet(id);
                        // A name that speaks of both counts as an effect. For effects either
                        // template will do: with 12 in the field, the bullet 12 is enough, and
                        // only when it is missing is the effect 12 asked for.
                        const bool isBullet = speaksOf("bullet") && !speaksOf("effect");
                        if (isBullet || !Content::Exists("templates/" + bullet + ".xml"))
                            absences.NeedTemplate(isBullet ? bullet : TemplatePaths::Effect(id),
                                                  "content/" + file + ": " + std::string(field.name));
                    }
                }
            },
            true);
    }
}

// One whose number has no pool is made anew for every use, and a shot goes back to the pool that its id
// names.
ABSENCE_CHECK(PoolsOfTemplates) {
    for (const std::string& file : ContentFiles("templates", ".xml")) {
        const std::string name = std::filesystem::path(file).stem().string();
        const bool isEffect = name.starts_with("effect_");
        int id = 0;
        // The number is all that follows the first "_": "effect_12" gives 12. Templates with other
        // names, or with no number there, have no pool to fit.
        if (!(isEffect || name.starts_with("bullet_")) || !ParseNumber(name.substr(name.find('_') + 1), id))
            continue;
        // Only a shot is opened, as its own id matters too; for an effect the number in the file's
        // name is enough.
        const SceneObject* model = isEffect ? nullptr : FindTemplate(TemplatePaths::Bullet(id));
        const BaseBullet* shot = model ? model->Get<BaseBullet>() : nullptr;
        // The condition for a shot is everything behind the colon: a number below the limit, a
        // BaseBullet on the template, and in it the same id as in the name. A missing BaseBullet
        // is told as a fault of the pool.
        absences.Need(isEffect ? id < EffectSpawner::MAX_NUMBER_EFFECT
                               : id < BulletSpawner::MAX_NUMBER_BULLET && shot && shot->id == id,
                      "pool", name, "content/" + file);
    }
}

// A component is used if a template or scene has an element of its name, if code adds it by type,
// or if something used is derived from it. Names are compared as bare words, without their
// namespaces.
ABSENCE_CHECK(UnusedComponents) {
    std::set<std::string> used;
    for (const char* folder : {"templates", "scenes"})
        for (const std::string& file : ContentFiles(folder, ".xml")) {
            pugi::xml_document document;
            document.load_string(Content::Read(file)->c_str());
            for (const pugi::xpath_node& element : document.select_nodes("//*"))
                used.insert(element.node().name());
        }
    std::map<std::string, std::string> declared;
    std::multimap<std::string, std::string> bases;  // what an alias stands for counts as its base
    for (const SourceFile& file : Sources())
        for (size_t i = 0; i < file.tokens.size(); ++i) {
            const std::string &word = file.Word(i), &name = file.Word(i + 1);
            // For a type with a namespace before it, as in Add of Ui::Label, the word behind "::"
            // is taken.
            if (name == "<" && IsOneOf(word, {"Add", "GetOrAdd", "SingletonMonoDontDestroy"}))
                used.insert(file.Word(file.Word(i + 3) == "::" ? i + 4 : i + 2));
            const std::string& next = file.Word(i + 2);
            if ((IsOneOf(word, {"class", "struct"}) && IsOneOf(next, {":", "final"})) ||
                (word == "using" && next == "=")) {
                // The first declaration found gives the place to tell.
                declared.emplace(name, file.Place(i));
                // Every word up to the body counts as a base, even "public" and commas. They do no
                // harm unless a component bears such a name, and arguments of a template base are
                // caught the same way.
                for (size_t j = i + 3; j < file.tokens.size() && !IsOneOf(file.Word(j), {"{", ";"}); ++j)
                    bases.emplace(name, file.Word(j));
            }
        }
    used.erase("T");  // a template's parameter, but also what many a class calls itself for short
    // Spreads use from a class to its bases, and from there to theirs. A name joins the open ones
    // only when it is new in used, so each is handled once and a circle of names comes to an end.
    for (std::vector<std::string> open(used.begin(), used.end()); !open.empty();) {
        auto [base, end] = bases.equal_range(open.back());
        open.pop_back();
        for (; base != end; ++base)
            if (used.insert(base->second).second) open.push_back(base->second);
    }
    // Only registered components are asked for; other classes and aliases in declared serve just
    // to find the way to them.
    for (const ComponentType* type : ComponentType::All())
        if (auto place = declared.find(std::string(type->name));
            place != declared.end())  // else a test's own
            absences.Need(used.contains(place->first), "component", place->first, place->second);
}
