// From the tree of objects to the painter: what is visible, in which order.
#include "engine/canvas/canvas.h"
#include "engine/draw/draw.h"
#include "engine/draw/presence.h"
#include "engine/draw/screen_cover.h"
#include "engine/draw/shared_pages.h"
#include "engine/scene/world.h"

namespace {

// When something is drawn: by its key, then by its place in the tree.
struct DrawTurn {
    uint64_t key;
    uint32_t place;
    bool operator<(const DrawTurn& o) const { return key != o.key ? key < o.key : place < o.place; }
};
struct CanvasItem : DrawTurn {
    Canvas* canvas;
    Camera* camera;
};
struct VisualItem {
    Visual* visual;
    Matrix toWorld;
    float alpha;
};
// What an object hands down to all that is drawn below it.
struct Inherited {
    float depth = 0;
    float alpha = 1;
    const Matrix* posed = nullptr;  // from where it is in the world to where it is drawn
    const CanvasItem* canvas = nullptr;
    bool isLingering = false;  // switched off, and drawn as it was
};

// First the sorting layer, then the order within it, then what lies deeper.
uint64_t Key(SortingLayer layer, int order, float depth) {
    auto ordered = static_cast<uint64_t>(std::clamp(order, -0x800000, 0x7fffff) + 0x800000);
    auto bits = std::bit_cast<uint32_t>(depth + 0.0f);
    bits = bits & 0x80000000 ? bits : ~(bits | 0x80000000);
    return static_cast<uint64_t>(layer) << 56 | ordered << 32 | bits;
}

// What is active in the tree. Kept from frame to frame, so that nothing is allocated.
struct ActiveVisuals {
    std::vector<Camera*> cameras;
    std::vector<VisualItem> visuals;  // in the order of the tree
    std::vector<DrawTurn> order;      // of the visuals
    std::vector<CanvasItem> canvases;
    int cover = -1;  // the canvas that hides all cameras and what comes before it, or none

    void Collect() {
        cameras.clear();
        visuals.clear();
        order.clear();
        canvases.clear();
        Visit(World::Instance().Root(), {});
        for (const Ref<Presence>& presence : Presence::Lingering()) {
            const SceneObject* parent = presence ? presence->Object().Parent() : nullptr;
            if (parent && parent->IsActive() && !presence->Object().IsActive())
                Visit(presence->Object(), {.depth = parent->WorldDepth(), .isLingering = true});
        }
        // Few, and of one depth in the order of the tree.
        for (size_t i = 1; i < cameras.size(); ++i)
            for (size_t k = i; k > 0 && cameras[k]->depth < cameras[k - 1]->depth; --k)
                std::swap(cameras[k], cameras[k - 1]);
        Sort();
        std::sort(canvases.begin(), canvases.end());
        cover = static_cast<int>(canvases.size()) - 1;
        while (cover >= 0 && !Covers(canvases[static_cast<size_t>(cover)])) --cover;
    }
    // Nothing of what lies below a camera that paints over everything can be seen, or touched.
    std::vector<Camera*>::const_iterator FirstSeen() const {
        auto first = cameras.begin();
        for (auto camera = first; camera != cameras.end(); ++camera)
            if ((*camera)->clears) first = camera;
        return first;
    }

  private:
    static bool Covers(const CanvasItem& item) {
        const CanvasGroup* picture = ScreenCover::picture.Get();
        return picture && picture->IsActive() && picture->alpha >= 1 && !item.camera &&
               picture->Object().IsInside(item.canvas->Object());
    }
    // Little changes from one frame to the next: begun from the last order, few have to move.
    void Sort() {
        if (last.size() == order.size()) {
            spare.resize(order.size());
            for (size_t i = 0; i < order.size(); ++i) spare[i] = order[last[i]];
            order.swap(spare);
        }
        size_t moves = 0;
        const size_t most = order.size() * 4;
        for (size_t i = 1; i < order.size() && moves < most; ++i) {
            const DrawTurn turn = order[i];
            size_t k = i;
            for (; k > 0 && turn < order[k - 1] && moves < most; --k, ++moves) order[k] = order[k - 1];
            order[k] = turn;
        }
        if (moves >= most) std::sort(order.begin(), order.end());
        last.resize(order.size());
        for (size_t i = 0; i < order.size(); ++i) last[i] = order[i].place;
    }
    std::vector<uint32_t> last;
    std::vector<DrawTurn> spare;

    // Lays the object's presence, if it has one, over what it inherits; `posed` is room for that.
    static void ApplyPresence(const SceneObject& object, Inherited& above, Matrix& posed) {
        for (const auto& component : object.Components()) {
            if (component->GetType().drawn != Drawn::Presence) continue;
            const auto& presence = static_cast<const Presence&>(*component);
            const DrawnPose pose = presence.Pose();
            above.alpha *= pose.alpha;
            above.depth -= presence.near;
            if (pose == DrawnPose{.alpha = pose.alpha}) return;
            above.depth += pose.offset.y / 10;  // whoever is drawn lower stands in front
            const Vec2 place = object.WorldPosition();
            posed = Matrix::Make(place + pose.offset, pose.turn, pose.scale) * Matrix{{1, 0}, {0, 1}, -place};
            if (above.posed) posed = *above.posed * posed;
            above.posed = &posed;
        }
    }

    void Visit(const SceneObject& object, Inherited above) {
        Matrix posed;
        if (!above.canvas) ApplyPresence(object, above, posed);  // what lies on a canvas is drawn with it
        if (above.isLingering && above.alpha <= 0) return;
        above.depth += object.Depth();
        const CanvasItem*& outer = above.canvas;
        CanvasItem own{};
        for (const auto& component : object.Components()) {
            Drawn kind = component->GetType().drawn;
            if (kind == Drawn::Never) continue;
            if (above.isLingering ? kind != Drawn::Visual || !component->IsEnabled() : !component->IsActive())
                continue;
            if (kind == Drawn::Visual && !outer) {
                auto& visual = static_cast<Visual&>(*component);
                order.push_back(
                    {Key(visual.layer, visual.order, above.depth), static_cast<uint32_t>(visuals.size())});
                visuals.push_back({&visual, above.posed ? *above.posed * visual.ToWorld() : visual.ToWorld(),
                                   above.alpha * visual.pose.alpha});
            } else if (kind == Drawn::Canvas) {
                auto& canvas = static_cast<Canvas&>(*component);
                Camera* camera = canvas.camera.Get();
                if (camera && !camera->IsActive()) camera = nullptr;
                if (!camera && outer) camera = outer->camera;
                own = {{Key(canvas.layer, canvas.order, 0), static_cast<uint32_t>(canvases.size())},
                       &canvas,
                       camera};
                canvases.push_back(own);
                outer = &own;
            } else if (kind == Drawn::Camera) {
                cameras.push_back(&static_cast<Camera&>(*component));
            }
        }
        for (int i = 0; i < object.ChildCount(); ++i)
            if (const SceneObject& child = object.Child(i);
                above.isLingering ? child.IsSelfActive() : child.IsActive())
                Visit(child, above);
    }
};

ActiveVisuals activeVisuals;

// The next push of a list or a map may show it.
void PreloadNearby(const Component& graphic, const Matrix& toScreen, const Rect& rect) {
    const auto* image = dynamic_cast<const Image*>(&graphic);
    if (!image || !image->sprite) return;
    const Rect place = toScreen.BoundsOf(rect);
    const Vec2 screen = Screen::Size(), reach = screen / 2;
    if (place.x < screen.x + reach.x && place.Right() > -reach.x && place.y < screen.y + reach.y &&
        place.Top() > -reach.y)
        SharedPages::Preload(*image->sprite);
}

// An element of a canvas, then what lies on it.
void DrawElement(Painter& painter, const SceneObject& object, const Matrix& fromWorld, const Canvas& canvas) {
    const float alphaBefore = painter.alpha;
    bool isClipped = false;
    for (const auto& component : object.Components()) {
        Drawn kind = component->GetType().drawn;
        if (kind == Drawn::Never || !component->IsActive()) continue;
        if (kind == Drawn::Canvas && component.get() != &canvas) return;  // it has its own turn
        if (kind == Drawn::Group) painter.alpha *= Clamp01(static_cast<CanvasGroup&>(*component).alpha);
        if (kind == Drawn::Clip && !isClipped) {
            painter.BeginClip((fromWorld * object.Transform()).BoundsOf(object.LocalRect()));
            isClipped = true;
        }
    }
    if (painter.alpha > 0) {
        for (const auto& component : object.Components()) {
            Drawn kind = component->GetType().drawn;
            if ((kind != Drawn::Graphic && kind != Drawn::Visual) || !component->IsActive()) continue;
            if (kind == Drawn::Visual) {
                auto& visual = static_cast<Visual&>(*component);
                const float alpha = std::exchange(painter.alpha, painter.alpha * visual.pose.alpha);
                visual.Draw(painter, fromWorld * visual.ToWorld());
                painter.alpha = alpha;
                continue;
            }
            Matrix toScreen = fromWorld * object.Transform();
            // Letters and shadows may reach a little out of their rectangle.
            Rect rect = object.LocalRect();
            if (rect.w > 0 && rect.h > 0 &&
                !painter.Shows(toScreen, {rect.x - 16, rect.y - 16, rect.w + 32, rect.h + 32})) {
                PreloadNearby(*component, toScreen, rect);
                continue;
            }
            static_cast<Graphic&>(*component).Draw(painter, toScreen);
        }
        for (int i = 0; i < object.ChildCount(); ++i)
            if (object.Child(i).IsActive()) DrawElement(painter, object.Child(i), fromWorld, canvas);
    }
    if (isClipped) painter.EndClip();
    painter.alpha = alphaBefore;
}

void DrawCanvas(Painter& painter, const Canvas& canvas) {
    painter.alpha = 1;
    for (const SceneObject* o = canvas.Object().Parent(); o; o = o->Parent())
        if (auto* group = o->Get<CanvasGroup>(); group && group->IsActive())
            painter.alpha *= Clamp01(group->alpha);
    DrawElement(painter, canvas.Object(), canvas.FromWorld(), canvas);
    painter.alpha = 1;
}

void DrawCamera(Painter& painter, const Camera& camera) {
    if (camera.clears) painter.background = camera.background;
    const Matrix view = camera.ToScreen();
    auto canvas = activeVisuals.canvases.begin();
    auto drawCanvases = [&](uint64_t below) {
        for (; canvas != activeVisuals.canvases.end() && canvas->key < below; ++canvas)
            if (canvas->camera == &camera) DrawCanvas(painter, *canvas->canvas);
    };
    for (const DrawTurn& turn : activeVisuals.order) {
        if (!camera.seesWorld) break;
        if (canvas != activeVisuals.canvases.end() && canvas->key < turn.key) drawCanvases(turn.key);
        const VisualItem& item = activeVisuals.visuals[turn.place];
        painter.alpha = item.alpha;
        item.visual->Draw(painter, view * item.toWorld);
        painter.alpha = 1;
    }
    drawCanvases(~uint64_t{0});
}

void DrawCameras(Painter& painter) {
    auto camera = activeVisuals.FirstSeen();
    for (; camera != activeVisuals.cameras.end(); ++camera) DrawCamera(painter, **camera);
}

// Those that lie over everything, from the first one to before the last one.
void DrawCanvases(Painter& painter, int first, int last) {
    for (int i = first; i < last; ++i)
        if (const CanvasItem& item = activeVisuals.canvases[static_cast<size_t>(i)]; !item.camera)
            DrawCanvas(painter, *item.canvas);
}

}  // namespace

void DrawScene(Painter& painter) {
    activeVisuals.Collect();
    painter.background = {0, 0, 0, 1};
    if (activeVisuals.cover < 0) DrawCameras(painter);
    DrawCanvases(painter, std::max(activeVisuals.cover, 0), static_cast<int>(activeVisuals.canvases.size()));
}

void ScreenCover::AskForHidden() {
    if (activeVisuals.cover < 0) return;
    static Painter hidden;
    hidden.Clear();
    DrawCameras(hidden);
    DrawCanvases(hidden, 0, activeVisuals.cover);
    hidden.AskForPages();
}

const std::vector<Canvas*>& Canvas::FromBackToFront() {
    static std::vector<Canvas*> sorted;
    sorted.clear();
    activeVisuals.Collect();
    for (auto camera = activeVisuals.FirstSeen(); camera != activeVisuals.cameras.end(); ++camera)
        for (const CanvasItem& item : activeVisuals.canvases)
            if (item.camera == *camera) sorted.push_back(item.canvas);
    for (const CanvasItem& item : activeVisuals.canvases)
        if (!item.camera) sorted.push_back(item.canvas);
    return sorted;
}
