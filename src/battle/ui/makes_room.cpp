#include <algorithm>

#include "battle/ui/field_below.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/world.h"

// What stands in a line over the field makes room for a hero behind it, so that one sees him and reads it,
// and closes up again when he has been away for a while. The sides of its rectangle are as far as it goes.
class MakesRoom final : public Component {
  public:
    std::vector<Ref<SceneObject>> parts;  // from left to right; what begins at one place moves together
    Ref<SceneObject> next;                // while this shows, the line ends there
    Ref<SceneObject> ring;                // of buttons that may open over the line; there it makes room, too
    static void Describe(Type<MakesRoom>& t) {
        t.Base<Component>();
        t.Field("parts", &MakesRoom::parts);
        t.Field("next", &MakesRoom::next);
        t.Field("ring", &MakesRoom::ring);
    }
    void OnWake() override {
        for (const Ref<SceneObject>& part : parts) words.push_back({part.Get(), part->Get<CanvasGroup>()});
    }
    void Frame() override {
        for (Word& word : words)
            if (word.object->IsActive()) Move(word);
        // Nobody comes or goes in a few frames.
        if (Scene().FrameCount() % 8 == 0) LookForHeroes();
    }

  private:
    // How narrow it makes itself: 0 not at all, 1 without the empty end of its plates, then smaller and
    // smaller.
    static constexpr int kNarrowest = 5;
    static float SizeOf(int narrow) { return 1 - 0.1f * static_cast<float>(std::max(narrow - 1, 0)); }
    // From side to side, on the reference screen.
    struct Span {
        float left = 0, right = 0;
    };
    struct Word {
        SceneObject* object;
        CanvasGroup* group;
        Vec2 home{}, put{};  // where it belongs, and where it was put last
        float aside = 0, asideWanted = 0;
    };
    struct Column {
        float home = 0, place = 0, best = 0;  // of its left side: its own, and beside the heroes
        float whole = 0, letters = 0;         // its widths
        std::vector<Word*> words{};
        float Width(int narrow) const { return narrow ? letters * SizeOf(narrow) : whole; }
    };

    void LookForHeroes();
    bool AddRing(Rect row);
    void Measure();
    bool IsFree(float left, float width) const;
    void MakeWay(bool isFree);
    void Push(bool toRight, int newNarrow);
    void Move(Word& word) const;

    std::vector<Word> words;
    std::vector<Column> columns;
    std::vector<Span> heroes;  // and whatever else it makes room for
    Span line;
    int narrow = 0;  // at their new places, and how far they have to go there together
    float way = 0;
    double heroSeenAt = -100, freeAt = 0, movedAt = -100;
};
REGISTER_COMPONENT(MakesRoom);

static Rect OnReference(const SceneObject& element, Rect place) {
    const Rect seen = element.GetInParents<Canvas>()->ToScreen(element).Around(place);
    const float unit = Canvas::PixelsPerUnit();
    return {seen.x / unit, seen.y / unit, seen.w / unit, seen.h / unit};
}

void MakesRoom::LookForHeroes() {
    // Who fights moves to and fro, and nobody wants to look for his gold all the time.
    constexpr double kMoment = 0.5, kAWhile = 5;
    const auto first = std::ranges::find_if(words, [](const Word& word) { return word.object->IsActive(); });
    if (first == words.end()) return;
    const Rect all = OnReference(Object(), Object().LocalRect()),
               row = OnReference(*first->object, first->object->LocalRect());
    line = {all.x, next && next->IsActive() ? OnReference(*next, next->LocalRect()).x : all.Right()};
    heroes.clear();
    const float unit = Canvas::PixelsPerUnit();
    for (const Rect& hero : HeroesBehind({all.x * unit, row.y * unit, all.w * unit, row.h * unit}, false))
        heroes.push_back({hero.x / unit, hero.Right() / unit});
    const bool isBelowRing = ring && ring->IsActive() && AddRing(row);
    if (!heroes.empty()) Measure();

    const double now = Scene().RealTime();
    bool isHomeFree = true, isFree = true;
    for (const Column& column : columns) {
        isHomeFree &= IsFree(column.home, column.letters);
        isFree &= IsFree(column.place, column.Width(narrow));
    }
    if (!isHomeFree) heroSeenAt = now;
    if (isFree) freeAt = now;
    if (now - heroSeenAt > kAWhile) {
        narrow = 0;
        for (Word& word : words) word.asideWanted = 0;
    } else if (isFree ? now - movedAt > kAWhile : isBelowRing || now - freeAt > kMoment) {
        MakeWay(isFree);
    }
}

// Its line and its buttons, where they cross that row.
bool MakesRoom::AddRing(Rect row) {
    const size_t before = heroes.size();
    const auto add = [&](const SceneObject& part) {
        const Rect box = OnReference(part, part.LocalRect());
        if (part.IsActive() && box.y < row.Top() && row.y < box.Top()) heroes.push_back({box.x, box.Right()});
    };
    add(*ring);
    for (int i = 0; i < ring->ChildCount(); ++i) add(ring->Child(i));
    return heroes.size() > before;
}

void MakesRoom::Measure() {
    columns.clear();
    for (Word& word : words) {
        const SceneObject& object = *word.object;
        if (!object.IsActive()) continue;
        constexpr float kGap = 8;
        const Rect box = OnReference(object, object.LocalRect());
        const Label* label = word.object->GetInChildren<Label>();
        const bool isRagged = label && label->align == TextAlign::Left;
        const float end =
            isRagged ? OnReference(label->Object(), label->LettersPlace()).Right() : box.Right();
        const float home = box.x - word.aside, size = object.Scale().x;
        auto column = std::ranges::find_if(
            columns, [&](const Column& other) { return std::abs(other.home - home) < 1; });
        if (column == columns.end()) column = columns.insert(column, {home, home + word.asideWanted});
        column->whole = std::max(column->whole, box.w / size);
        column->letters = std::max(column->letters, (end - box.x) / size + kGap);
        column->words.push_back(&word);
    }
}

bool MakesRoom::IsFree(float left, float width) const {
    return left + width < line.right + 1 && std::ranges::none_of(heroes, [&](const Span& hero) {
               constexpr float kTouch = 8;
               return left < hero.right - kTouch && hero.left + kTouch < left + width;
           });
}

// As wide as there is room for, and then as near as it can be. Who stands free already does not move for
// little.
void MakesRoom::MakeWay(bool isFree) {
    constexpr float kLittle = 80, kNone = 1e9f;
    for (int newNarrow = 0; newNarrow <= kNarrowest; ++newNarrow) {
        float shortest = kNone;
        for (const bool beginsRight : {false, true}) {
            for (Column& column : columns) column.place = column.home;
            Push(beginsRight, newNarrow);
            Push(!beginsRight, newNarrow);
            const Column& last = columns.back();
            const float end = last.place + last.Width(newNarrow);
            if (columns.front().place < line.left - 1 || end > line.right + 1) continue;
            float newWay = 0;
            for (const Column& column : columns) newWay += std::abs(column.place - column.home);
            if (newWay >= shortest) continue;
            shortest = newWay;
            for (Column& column : columns) column.best = column.place;
        }
        if (shortest == kNone) continue;
        if (isFree && newNarrow >= narrow && shortest > way - kLittle) return;
        narrow = newNarrow;
        way = shortest;
        movedAt = Scene().RealTime();
        for (const Column& column : columns)
            for (Word* word : column.words) word->asideWanted = column.best - column.home;
        return;
    }
}

// Each goes on to that side until it stands free of the one before it and of every hero.
void MakesRoom::Push(bool toRight, int newNarrow) {
    const float toSpare = newNarrow ? 8 : 20;  // so that he can move without sending them on at once
    float edge = toRight ? line.left : line.right;
    for (size_t place = 0; place < columns.size(); ++place) {
        Column& column = columns[toRight ? place : columns.size() - 1 - place];
        const float width = column.Width(newNarrow);
        float& left = column.place;
        left = toRight ? std::max(left, edge) : std::min(left, edge - width);
        for (size_t i = 0; i < heroes.size(); ++i)  // one may send it on to another
            for (const Span& hero : heroes)
                if (left < hero.right + toSpare && hero.left - toSpare < left + width)
                    left = toRight ? hero.right + toSpare : hero.left - toSpare - width;
        edge = toRight ? left + width : left;
    }
}

// It fades at one place and comes back at the other: on its way it would cross his face.
void MakesRoom::Move(Word& word) const {
    SceneObject& object = *word.object;
    const float size = SizeOf(narrow);
    const bool isNew = object.Position() != word.put;  // its list has arranged it
    if (isNew) word.home = object.Position();
    const bool isThere = word.aside == word.asideWanted && object.Scale().x == size;
    if (!isNew && isThere && word.group->alpha == 1) return;
    const float most = 7 * Scene().FrameTime();
    word.group->alpha = Clamp01(word.group->alpha + (isThere ? most : -most));
    if (word.group->alpha == 0) {
        word.aside = word.asideWanted;
        object.SetScale({size, size});
    }
    // Its left side stays while it shrinks.
    const float lost = object.Layout().pivot.x * object.Size().x * (1 - object.Scale().x);
    word.put = word.home + Vec2{word.aside - lost, 0};
    object.SetPosition(word.put);
}
