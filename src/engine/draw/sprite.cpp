/*
 * Reads the list of pictures once, at the first question, and answers by name, by folder or by
 * page. After that `sprites` neither grows nor shrinks, so the pointers handed out and those in
 * `onPage` stay good, even when a picture's page and place change. The Value functions turn names
 * in data into such pointers and back.
 */
#include <set>

#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/draw/draw.h"
#include "engine/draw/pages.h"

// The list of all pictures, read at the first question for one.
struct Atlas {
    // The search by halves needs them sorted by plain character order; nothing sorts them here.
    std::vector<Sprite> sprites;  // in the order of their names, as in the file
    std::vector<std::vector<const Sprite*>> onPage;
    std::set<std::string, std::less<>> missing;
    Sprite blank;  // when even the picture for missing ones is missing

    static Atlas& Get() {
        static Atlas atlas;
        return atlas;
    }

    Atlas() {
        blank.page = -1;
        blank.size = {64, 64};
        std::optional<std::string> text = Content::ReadBuilt("atlas.txt");
        std::vector<std::string_view> lines;
        if (text) lines = Split(*text, '\n');
        if (lines.empty() || Trim(lines[0]) != "atlas 2") {
            Log::Error(Content::built + "/atlas.txt: " + (text ? "is of another format" : "cannot be read") +
                       "; build the target \"pictures\"");
            return;
        }
        sprites.reserve(lines.size());
        for (size_t i = 1; i < lines.size(); ++i)
            if (!Trim(lines[i]).empty() && !Read(lines[i]))
                Log::Error(Content::built + "/atlas.txt:" + std::to_string(i + 1) + ": is no picture");
        // Pointers into the list are taken only now, when it no longer grows.
        for (Sprite& sprite : sprites) {
            onPage[static_cast<size_t>(sprite.page)].push_back(&sprite);
            if (sprite.name.starts_with("Plain/")) Pages::SetWhiteSpot(sprite.page, sprite.uv.Center());
            size_t mark = sprite.name.find('@');
            if (mark == std::string::npos) continue;
            // The member, not Sprite::Find: that would ask Atlas::Get for the static object that
            // is still being made.
            Sprite* plain = Find(std::string_view(sprite.name).substr(0, mark));
            if (!plain) continue;
            // Whatever follows the mark, if it is neither white nor small, counts as grey.
            const std::string_view twin = std::string_view(sprite.name).substr(mark + 1);
            (twin == "white" ? plain->white : twin == "small" ? plain->small : plain->grey) = &sprite;
        }
    }

    std::vector<Sprite>::iterator From(std::string_view name) {
        return std::ranges::lower_bound(sprites, name, {}, &Sprite::name);
    }
    Sprite* Find(std::string_view name) {
        const auto found = From(name);
        return found != sprites.end() && found->name == name ? &*found : nullptr;
    }

    // Pages are numbered from 0 in the order of their lines, so a page has to stand before its
    // pictures; a picture of one not yet read is refused. False leaves the lists unchanged.
    bool Read(std::string_view line) {
        std::vector<std::string_view> words = Words(line);
        Vec2 pageSize;
        if (words.size() == 5 && words[0] == "page") {
            if (!ParseNumber(words[2], pageSize.x) || !ParseNumber(words[3], pageSize.y)) return false;
            Pages::RegisterPicturePage(words[1], pageSize, words[4]);
            onPage.emplace_back();
            return true;
        }
        if (words.size() != 17) return false;
        float n[16];
        for (size_t i = 0; i < 16; ++i)
            if (!ParseNumber(words[i + 1], n[i])) return false;
        auto [page, x, y, w, h, left, top, width, height, scale, s0, s1, s2, s3, pivotX, pivotY] = n;
        if (scale <= 0 || width <= 0 || height <= 0 || page < 0 || page >= static_cast<float>(onPage.size()))
            return false;
        Sprite& sprite = sprites.emplace_back();
        sprite.name = words[0];
        sprite.page = static_cast<int>(page);
        pageSize = Pages::Size(sprite.page);
        sprite.uv = {x / pageSize.x, y / pageSize.y, w / pageSize.x, h / pageSize.y};
        sprite.size = Vec2{width, height} / scale;
        // The file counts from the top, the sprite from below: with height 100, scale 2 and pivotY
        // 30 the pivot lies at 35. `shown` is turned likewise: top 10 and h 60 leave 30 below, so
        // 15.
        sprite.pivot = Vec2{pivotX, height - pivotY} / scale;
        sprite.shown = {left / scale, (height - top - h) / scale, w / scale, h / scale};
        float slice[] = {s0, s1, s2, s3};
        for (int i = 0; i < 4; ++i) sprite.slice[i] = slice[i] / scale;
        return true;
    }
};

// Never null: an unknown name gets the picture for missing ones, or the blank one. Such a name is
// logged only once.
const Sprite* Sprite::Find(std::string_view name) {
    Atlas& atlas = Atlas::Get();
    if (const Sprite* found = atlas.Find(name)) return found;
    if (!atlas.missing.contains(name)) {
        atlas.missing.emplace(name);
        Log::Error("there is no picture \"" + std::string(name) + "\"");
    }
    const Sprite* unknown = atlas.Find("SpentsIcons/item_unknown");
    return unknown ? unknown : &atlas.blank;
}

bool Sprite::Has(std::string_view name) { return Atlas::Get().Find(name) != nullptr; }

std::vector<const Sprite*> Sprite::Below(std::string_view folder) {
    // With the slash, "Fire" does not take in "Fireball/". Names that begin alike stand together
    // in the sorted list, so the first other name ends the search.
    const std::string start = std::string(folder) + "/";
    Atlas& atlas = Atlas::Get();
    std::vector<const Sprite*> found;
    for (auto next = atlas.From(start); next != atlas.sprites.end() && next->name.starts_with(start); ++next)
        found.push_back(&*next);
    return found;
}

// Only for pages of the list: neither -1 nor a shared page has an entry.
const std::vector<const Sprite*>& Sprite::On(int page) {
    return Atlas::Get().onPage[static_cast<size_t>(page)];
}

// An empty text is a valid null. An unknown name is reported, yet the value is set to the picture
// for missing ones and the answer is true.
bool Value<const Sprite*>::Parse(void* value, std::string_view text, const ReadContext& context) const {
    auto& sprite = *static_cast<const Sprite**>(value);
    text = Trim(text);
    if (text.empty()) return sprite = nullptr, true;
    if (!Sprite::Has(text)) context.Fault("there is no picture \"" + std::string(text) + "\"");
    sprite = Sprite::Find(text);
    return true;
}
std::string Value<const Sprite*>::Print(const void* value) const {
    const Sprite* sprite = *static_cast<const Sprite* const*>(value);
    return sprite ? sprite->name : "";
}
// Anything but a text is refused and leaves the value alone.
bool Value<const Sprite*>::FromJson(void* value, const Json& json) const {
    const std::string* text = JsonTree::Text(json);
    return text && Parse(value, *text, {});
}
void Value<const Sprite*>::Copy(void* to, const void* from) const {
    *static_cast<const Sprite**>(to) = *static_cast<const Sprite* const*>(from);
}
