/*
 * Gathers what is to be rendered into one sorted list of Picture entries, each a source SVG with a
 * name, overriding CSS and geometry. ListPictures walks the plain drawings, which AddPicture turns
 * into one entry each plus one per metadata line, and then the puppet descriptions. ReadPuppet
 * loads a description with its drawing and colour table; for each palette Worn picks the drawn
 * element for every skeleton part, and Style turns that choice into CSS. Worn's result runs
 * parallel to skeleton.parts, so both are indexed with the same i. Errors are thrown rather than
 * collected, so one bad input ends the listing.
 */
#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>
#include <regex>
#include <sstream>
#include <stdexcept>

#include "engine/animation/skeleton.h"
#include "picture.h"
#include "puppet.h"

namespace fs = std::filesystem;

namespace {

constexpr int kLargePortrait = 200;  // such ones are shown as signs too

// Reads how a picture is meant from its root element. Each line of its <metadata> is another picture: a word
// for the end of its name, then the styles that make the difference.
void AddPicture(const std::string& name, const fs::path& source, std::vector<Picture>& pictures) {
    Picture picture;
    picture.name = name;
    picture.source = source;
    picture.isPart = name.starts_with("Scenery/");
    pugi::xml_document document;
    auto result = document.load_file(picture.source.c_str());
    auto root = document.child("svg");
    if (!result || !root)
        throw std::runtime_error(
            fmt::format("{}: is no SVG ({})", picture.source.string(), result.description()));
    // Reading stops at the end of the text or at the first thing that is no number, and only the
    // end sets eof. So for a count of 2, "3 4" passes, while "3 4 x" and "3" both throw.
    auto numbers = [&](const char* mark, size_t count) {
        std::istringstream stream(root.attribute(mark).value());
        std::vector<float> values;
        for (float value; stream >> value;) values.push_back(value);
        if (!stream.eof() || values.size() != count)
            throw std::runtime_error(
                fmt::format("{}: {} takes {} numbers", picture.source.string(), mark, count));
        return values;
    };
    if (root.attribute("data-slice")) {
        auto values = numbers("data-slice", 4);
        std::copy(values.begin(), values.end(), picture.slice.begin());
    }
    picture.isAlone = root.attribute("data-alone").as_bool();
    if (root.attribute("data-scale")) picture.scale = numbers("data-scale", 1)[0];
    if (root.attribute("data-pivot")) {
        auto values = numbers("data-pivot", 2);
        picture.hasPivot = true;
        picture.pivotX = values[0], picture.pivotY = values[1];
    }
    std::istringstream twins(root.attribute("data-twins").value());
    for (std::string twin; twins >> twin;) {
        if (twin != "grey" && twin != "white" && twin != "small")
            throw std::runtime_error(
                fmt::format("{}: a twin is grey, white or small", picture.source.string()));
        picture.twins.push_back(twin);
    }
    std::istringstream variants(root.child("metadata").text().get());
    for (std::string word; variants >> word;) {
        Picture variant;
        variant.name = name + "_" + word;
        variant.source = source;
        // Takes the rest of the line after the word, so a line holding just a word gives a variant
        // with an empty style.
        std::getline(variants, variant.style);
        // Marks each declaration as important so that it beats the drawing's own rules and inline
        // styles: ".a{fill:red;}" becomes ".a{fill:red!important;}". The first group keeps a "}"
        // that directly follows ";" or "}" from getting a mark of its own.
        variant.style = std::regex_replace(variant.style, std::regex("([^;{}])\\s*([;}])"), "$1!important$2");
        // Fields reach a variant only by being copied here, so a new field of Picture that
        // variants should share needs a line too.
        variant.scale = picture.scale, variant.slice = picture.slice, variant.twins = picture.twins;
        variant.hasPivot = picture.hasPivot, variant.pivotX = picture.pivotX, variant.pivotY = picture.pivotY;
        pictures.push_back(std::move(variant));
    }
    // Comes after the loop because the variants copy from picture, which the move empties.
    pictures.push_back(std::move(picture));
}

// The classes that an element uses, and those of the shapes that it repeats.
void AddClasses(pugi::xml_node node, std::set<std::string>& classes, std::set<std::string>& shapes) {
    // Shades are cut to their base name, "coat-l" to "coat", because Style looks classes up by the
    // base name and writes the rules for the shades itself.
    for (auto found : node.select_nodes("descendant-or-self::*/@class")) {
        std::istringstream words(found.attribute().value());
        for (std::string word; words >> word;) classes.insert(word.substr(0, word.find('-')));
    }
    for (auto found : node.select_nodes("descendant-or-self::use/@href")) {
        const std::string id = std::string(found.attribute().value()).substr(1);
        // A shape is followed only when its id is new to the set, which also ends the recursion if
        // shapes refer to each other in a circle.
        if (shapes.insert(id).second)
            AddClasses(node.root().select_node(("//*[@id='" + id + "']").c_str()).node(), classes, shapes);
    }
}

void AddParts(const Puppet& puppet, const Skeleton::Palette& palette, bool isLarge,
              std::vector<Picture>& pictures) {
    const Skeleton& skeleton = puppet.skeleton;
    const auto worn = puppet.Worn(palette);
    for (size_t i = 0; i < worn.size(); i++) {
        // Worn gives null for a part that the palette leaves out or the drawing lacks; such a part
        // yields no picture.
        if (!worn[i] || int(i) == skeleton.gap) continue;
        Picture picture;
        picture.source = puppet.drawing;
        picture.name = skeleton.Folder(palette, isLarge) + "/" + skeleton.parts[i].name;
        // With a single part passed to Style, all other elements that have a pivot are hidden, so
        // the whole drawing serves as source for each part.
        picture.style = puppet.Style(palette, {worn[i]});
        picture.isPart = true;
        if (isLarge) picture.scale = skeleton.large / skeleton.size;
        // Needs the scale set just above. With size 2 and large 4 the scale is 2 and the zoom 4,
        // so a pivot 3 units from the drawing's corner lands at 12.
        picture.zoom = skeleton.size * picture.scale;
        picture.hasPivot = true;
        picture.pivotX = worn[i]->pivot.x * picture.zoom, picture.pivotY = worn[i]->pivot.y * picture.zoom;
        if (!isLarge && skeleton.Find("hit")) picture.twins = {"white"};  // it flashes then
        pictures.push_back(std::move(picture));
    }
}

}  // namespace

Puppet ReadPuppet(const fs::path& content, const std::string& figure) {
    Puppet puppet;
    puppet.skeleton = Skeleton::Read(figure, [&](std::string_view path) { return ReadFile(content / path); });
    // Leaves drawing, colours and drawn unset; callers that loop over the palettes then do
    // nothing.
    if (puppet.skeleton.palettes.empty()) return puppet;  // only a model for others
    // The drawing is named relative to the description's own folder: figure "folk/smith" with
    // picture "smith.svg" gives puppets/folk/smith.svg.
    puppet.drawing = (content / "puppets" / figure).parent_path() / puppet.skeleton.picture;
    std::istringstream colours(ReadFile(content / "pictures/colours.txt"));
    for (std::string line, name; std::getline(colours, line);) {
        // "#" starts a comment here, so tones are written without it and Style puts it in front.
        // Blank and comment lines yield no name and are skipped.
        std::istringstream words(line.substr(0, line.find('#')));
        if (words >> name)
            for (auto& tone : puppet.colours[name]) words >> tone;
    }
    pugi::xml_document document;
    if (auto result = document.load_file(puppet.drawing.c_str()); !result)
        throw std::runtime_error(fmt::format("{}: {}", puppet.drawing.string(), result.description()));
    std::istringstream(document.child("svg").attribute("viewBox").value()) >> puppet.left >> puppet.top;
    for (auto found : document.select_nodes("//*[@data-pivot]")) {
        auto node = found.node();
        DrawnPart part{node.attribute("id").value(), node.attribute("data-part").value()};
        // An element without data-part is the usual drawing of the part named by its id; one with
        // it is an alternative that a palette can wear.
        if (part.part.empty()) part.part = part.id;
        std::istringstream(node.attribute("data-pivot").value()) >> part.pivot.x >> part.pivot.y;
        // Pivots are kept relative to the viewBox's corner, not to the drawing's origin. Code that
        // compares them with a view's coordinates must add left and top again.
        part.pivot.x -= puppet.left, part.pivot.y -= puppet.top;
        if (part.id == "shadow") puppet.foot = part.pivot;
        // A fresh set for each part, so that a shape shared by two parts adds its classes to both.
        std::set<std::string> shapes;
        AddClasses(node, part.classes, shapes);
        puppet.drawn.push_back(part);
    }
    return puppet;
}

// Returns one entry per skeleton part, in the same order, null where nothing is to be shown. The
// pointers lead into drawn, so they hold only while this puppet lives and drawn is not changed.
std::vector<const DrawnPart*> Puppet::Worn(const Skeleton::Palette& palette) const {
    std::vector<const DrawnPart*> worn;
    size_t replaced = 0;
    for (auto& part : skeleton.parts) {
        const DrawnPart *usual = nullptr, *chosen = nullptr;
        for (auto& candidate : drawn) {
            if (candidate.id == part.name) usual = &candidate;
            if (candidate.part == part.name &&
                std::count(palette.wear.begin(), palette.wear.end(), candidate.id))
                chosen = &candidate, replaced++;
        }
        const bool leftOut = std::count(palette.without.begin(), palette.without.end(), part.name);
        worn.push_back(leftOut ? nullptr : chosen ? chosen : usual);
    }
    // Each worn id should have been matched once. Wearing {"cap", "cap"} matches one element, and
    // 1 differs from 2; an id that the drawing lacks falls short in the same way.
    if (replaced != palette.wear.size())
        throw std::runtime_error(
            fmt::format("{}: palette {} wears something twice, or something that {} lacks", skeleton.name,
                        palette.name, drawing.string()));
    return worn;
}

std::string Puppet::Style(const Skeleton::Palette& palette,
                          const std::vector<const DrawnPart*>& shown) const {
    // Hides every part first; the rules by id below show the chosen ones again. Both are
    // important, and an id outranks an attribute selector.
    std::string style = "[data-pivot]{display:none!important}\n";
    for (auto* part : shown)
        if (part) style += fmt::format("#{}{{display:inline!important}}\n", part->id);
    for (auto& [name, colour] : palette.colours) {
        // Parts that a palette leaves as they are have the same style in all palettes, and are rendered once.
        if (std::none_of(shown.begin(), shown.end(),
                         [&name = name](auto* part) { return part && part->classes.count(name); }))
            continue;
        auto tones = colours.find(colour);
        if (tones == colours.end())
            throw std::runtime_error(
                fmt::format("{}: palette {}: content/pictures/colours.txt has no colour \"{}\"",
                            skeleton.name, palette.name, colour));
        auto& [base, line, light, dark] = tones->second;
        // For the name "coat" this writes .coat with the base as fill and the line tone as stroke,
        // then .coat-l with the light and .coat-d with the dark fill. Doubled braces are fmt's way
        // to print one.
        style += fmt::format(
            ".{0}{{fill:#{1}!important;stroke:#{2}!important}}.{0}-l{{fill:#{3}!important}}"
            ".{0}-d{{fill:#{4}!important}}\n",
            name, base, line, light, dark);
    }
    return style;
}

std::vector<Picture> ListPictures(const fs::path& content, const fs::path& painted) {
    std::vector<Picture> pictures;
    for (const fs::path& folder : {content / "pictures", painted})
        for (auto& entry : fs::recursive_directory_iterator(folder)) {
            if (entry.path().extension() != ".svg") continue;
            // The name is the path below the folder, without extension and with forward slashes.
            // The same relative path in both folders therefore ends in the duplicate error below.
            AddPicture(fs::relative(entry.path(), folder).replace_extension().generic_string(), entry.path(),
                       pictures);
        }
    for (auto& entry : fs::recursive_directory_iterator(content / "puppets")) {
        if (entry.path().extension() != ".txt") continue;
        const Puppet puppet = ReadPuppet(
            content,
            entry.path().lexically_relative(content / "puppets").replace_extension().generic_string());
        for (auto& palette : puppet.skeleton.palettes) {
            const auto worn = puppet.Worn(palette);
            AddParts(puppet, palette, false, pictures);
            if (puppet.skeleton.large > 0) AddParts(puppet, palette, true, pictures);
            for (auto& [name, path, parts] : palette.portraits) {
                // A copy, since each portrait blanks out different parts of the same outfit.
                auto shown = worn;
                for (size_t i = 0; i < shown.size(); i++) {
                    const auto& part = puppet.skeleton.parts[i];
                    // A portrait that lists no parts shows all but those attached directly to the
                    // ground; otherwise just the listed ones stay.
                    const bool isShown = parts.empty()
                                             ? part.parent != Skeleton::kGround
                                             : std::count(parts.begin(), parts.end(), part.name) > 0;
                    if (!isShown) shown[i] = nullptr;
                }
                const auto& view = puppet.skeleton.views.at(name);
                Picture picture;
                picture.source = puppet.drawing;
                picture.name = path;
                picture.style = puppet.Style(palette, shown);
                // The cast keeps the division from dropping the fraction. A view 40 wide and 60
                // high at 200 pixels gets zoom 5 and a cut 300 high.
                picture.zoom = float(view.pixels) / view.width;
                // Views are given in the drawing's coordinates, the cut in pixels from its corner:
                // x 20 with left 10 and zoom 5 starts at 50.
                picture.cut = {int((view.x - puppet.left) * picture.zoom),
                               int((view.y - puppet.top) * picture.zoom), view.pixels,
                               int(view.height * picture.zoom)};
                picture.corner = view.corner;
                picture.hasPivot = true;
                // Adding left undoes the shift made in ReadPuppet, and the result counts from the
                // cut's edge: foot 30, left 10, view x 20 and zoom 5 give 100.
                picture.pivotX = (puppet.foot.x + puppet.left - view.x) * picture.zoom;
                picture.pivotY = (puppet.foot.y + puppet.top - view.y) * picture.zoom;
                if (view.corner) picture.twins = {"grey"};
                // Appended after the assignment above, which would otherwise discard it; a large
                // corner portrait gets both twins.
                if (view.pixels >= kLargePortrait) picture.twins.push_back("small");
                pictures.push_back(std::move(picture));
            }
        }
    }
    // Directory iteration has no fixed order, so sorting makes the list repeatable. It also puts
    // equal names side by side, which is why comparing with the previous entry finds all
    // duplicates.
    std::sort(pictures.begin(), pictures.end(), [](auto& a, auto& b) { return a.name < b.name; });
    for (size_t i = 0; i < pictures.size(); i++) {
        if (pictures[i].name.find(' ') != std::string::npos)
            throw std::runtime_error(fmt::format("\"{}\": a picture's name has no spaces", pictures[i].name));
        if (i && pictures[i].name == pictures[i - 1].name)
            throw std::runtime_error(fmt::format("two pictures are called {}", pictures[i].name));
    }
    return pictures;
}
