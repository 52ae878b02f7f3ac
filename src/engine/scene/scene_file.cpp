#include "engine/scene/scene_file.h"

#include <map>
#include <pugixml.hpp>
#include <set>

#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/scene/scene_reading.h"

namespace {

// Where a parameter of a template leads: from its root down to an object, then to a field or an own
// attribute.
struct ParamTarget {
    std::vector<int> path;
    std::string component;  // empty: an own attribute of the object
    std::string field;
};

// Where a field that is being read notes the templates to which it refers.
std::vector<std::string>* namedByField = nullptr;

constexpr int kAll = std::numeric_limits<int>::max();  // elements

struct TemplateFile {
    std::unique_ptr<SceneObject> tree;
    std::map<std::string, std::vector<ParamTarget>, std::less<>> params;
    std::vector<int> slot;
};

SceneObject& Follow(SceneObject& root, const std::vector<int>& path) {
    SceneObject* object = &root;
    for (int i : path) object = &object->Child(i);
    return *object;
}

std::vector<int> PathTo(const SceneObject& object, const SceneObject& root) {
    std::vector<int> path;
    for (const SceneObject* o = &object; o != &root; o = o->Parent())
        path.insert(path.begin(), o->SiblingIndex());
    return path;
}

TemplateFile* LoadTemplate(std::string_view path, std::vector<std::string>* faults);
// Reads so many elements of it and counts them down; true when nothing is left, or there is no such template.
bool LoadPart(std::string_view path, int& elements, std::vector<std::string>* faults);

class Reader {
  public:
    Reader(std::string_view file, const std::string& text, std::vector<std::string>& faults)
        : file(file), faults(faults) {
        for (size_t i = text.find('\n'); i != text.npos; i = text.find('\n', i + 1))
            ends.push_back(static_cast<std::ptrdiff_t>(i));
        const pugi::xml_parse_result parsed = document.load_buffer(text.data(), text.size());
        const pugi::xml_node node = document.document_element();
        if (!parsed)
            Fault(parsed.offset, parsed.description());
        else if (std::string_view(node.name()) != "Object")
            Fault(node.offset_debug(), "the file must hold one Object");
        else
            outermost = node;
    }

    // What was read; its tree is none when the file cannot be read.
    TemplateFile result;

    // Reads so many elements more, with those of the templates that they need, and counts them down; true
    // when nothing is left.
    bool GoOn(int& elements) {
        while (elements > 0) {
            if (elements > kAll / 2) named.clear();  // all at once: each is read where it is asked for
            if (!LoadPart(NeededTemplate(), elements, &faults)) return false;
            --elements;
            if (outermost)
                ReadObject(std::exchange(outermost, {}), nullptr);
            else if (!open.empty())
                ReadNext();
            else if (!named.empty())
                named.pop_back();
            // References and actions are found once the whole tree stands.
            else if (declared < declarations.size())
                Declare(declarations[declared++]);
            else if (found < later.size())
                later[found++]();
            else
                return true;
        }
        return false;
    }
    void Finish() {
        for (int all = kAll; !GoOn(all); all = kAll) {
        }
    }

  private:
    void Fault(std::ptrdiff_t offset, std::string_view what) {
        faults.push_back(Place(offset) + ": " + std::string(what));
    }
    std::string Place(std::ptrdiff_t offset) const {
        return file + ":" +
               std::to_string(1 + (std::lower_bound(ends.begin(), ends.end(), offset) - ends.begin()));
    }
    ReadContext Context(pugi::xml_node node, SceneObject& object) {
        return {Place(node.offset_debug()), &object, &later, &faults, &names};
    }
    // By what is read next; empty when that needs none.
    std::string_view NeededTemplate() const {
        const pugi::xml_node next = outermost      ? outermost
                                    : open.empty() ? pugi::xml_node()
                                                   : open.back().next;
        if (std::string_view(next.name()) == "Object") return next.attribute("base").value();
        return open.empty() && !named.empty() ? std::string_view(named.back()) : "";
    }

    void ReadObject(pugi::xml_node node, SceneObject* parent) {
        std::string name = node.attribute("name").as_string("Object");
        TemplateFile* base = nullptr;
        std::unique_ptr<SceneObject> made;
        if (pugi::xml_attribute attribute = node.attribute("base")) {
            base = LoadTemplate(attribute.value(), &faults);
            if (base)
                made = base->tree->Copy();
            else
                Fault(node.offset_debug(), "there is no template \"" + std::string(attribute.value()) + "\"");
        }
        if (!made) made = std::make_unique<SceneObject>();
        SceneObject& object = *made;
        object.name = name;
        names.emplace(name, &object);
        if (parent) {
            parent->Adopt(std::move(made));
        } else {
            result.tree = std::move(made);
            if (base) result.params = base->params, result.slot = base->slot;
        }

        ReadContext context = Context(node, object);
        for (pugi::xml_attribute attribute : node.attributes()) {
            std::string_view key = attribute.name();
            if (key == "name" || key == "base" || key == "pivot") continue;
            if (SetOwn(object, key, attribute.value(), node.attribute("pivot").value(), context)) continue;
            auto param = base ? base->params.find(key) : decltype(base->params.find(key))();
            if (!base || param == base->params.end()) {
                context.Fault("an Object has no \"" + std::string(key) + "\"" +
                              (base ? ", and its template declares no such parameter" : ""));
                continue;
            }
            for (const ParamTarget& target : param->second)
                SetParam(object, target, attribute.value(), context);
        }

        open.push_back({node.first_child(), &object, base ? &Follow(object, base->slot) : &object});
    }

    void ReadNext() {
        const Open last = open.back();
        const pugi::xml_node node = last.next;
        if (!node) return open.pop_back();
        open.back().next = node.next_sibling();
        if (node.type() != pugi::node_element) return;
        const std::string_view kind = node.name();
        if (kind == "Object")
            ReadObject(node, last.inner);
        else if (kind == "Param" || kind == "Slot")
            declarations.emplace_back(node, open.size() == 1);
        else
            ReadComponent(node, *last.object);
    }

    // Attributes that every object has; false for any other.
    bool SetOwn(SceneObject& object, std::string_view key, std::string_view value, std::string_view pivotText,
                const ReadContext& context) {
        auto read = [&](auto& target) {
            const ValueType& type = ValueOf<std::remove_reference_t<decltype(target)>>();
            if (type.Parse(&target, value, context)) return true;
            context.Fault("\"" + std::string(key) + "\" needs a " + type.Name() + ", not \"" +
                          std::string(value) + "\"");
            return false;
        };
        Vec2 point;
        float number = 0;
        bool flag = false;
        if (key == "tag") {
            object.tag = value;
        } else if (key == "layer") {
            read(object.layer);
        } else if (key == "active") {
            if (read(flag)) object.SetActive(flag);
        } else if (key == "position") {
            if (read(point)) object.SetPosition(point);
        } else if (key == "rotation") {
            if (read(number)) object.SetRotation(number);
        } else if (key == "depth") {
            if (read(number)) object.SetDepth(number);
        } else if (key == "scale") {
            if (ParseNumber(value, number))
                object.SetScale({number, number});
            else if (read(point))
                object.SetScale(point);
        } else if (key == "rect") {
            Vec2 pivot{0.5f, 0.5f};
            if (!pivotText.empty() && !ValueOf<Vec2>().Parse(&pivot, pivotText, context))
                context.Fault("\"pivot\" needs two numbers");
            RectLayout layout;
            if (ParseLayout(value, pivot, layout))
                object.SetLayout(layout);
            else
                context.Fault("\"rect\" needs an anchor and four numbers, not \"" + std::string(value) +
                              "\"");
        } else {
            return false;
        }
        return true;
    }

    void SetParam(SceneObject& instance, const ParamTarget& target, std::string_view value,
                  const ReadContext& from) {
        SceneObject& object = Follow(instance, target.path);
        ReadContext context = from;
        context.object = &object;
        if (target.component.empty())
            SetOwn(object, target.field, value, "", context);
        else if (Component* component = FindComponent(object, target.component))
            SetField(*component, target.field, value, context);
    }

    static Component* FindComponent(SceneObject& object, std::string_view type) {
        for (const auto& component : object.Components())
            if (component->GetType().name == type) return component.get();
        return nullptr;
    }

    void ReadComponent(pugi::xml_node node, SceneObject& object) {
        Component* component = FindComponent(object, node.name());
        if (!component) {
            const ComponentType* type = ComponentType::Find(node.name());
            if (!type || !type->create)
                return Fault(node.offset_debug(),
                             "there is no component \"" + std::string(node.name()) + "\"");
            component = &object.Add(*type);
        }
        ReadContext context = Context(node, object);
        for (pugi::xml_attribute attribute : node.attributes())
            SetField(*component, attribute.name(), attribute.value(), context);
        for (pugi::xml_node child : node.children())
            if (child.type() == pugi::node_element)
                Fault(child.offset_debug(), "a component holds no elements, only attributes");
    }

    void SetField(Component& component, std::string_view name, std::string_view value, ReadContext context) {
        context.component = &component;
        std::string type(component.GetType().name);
        const FieldInfo* field = component.GetType().info().FindField(name);
        if (!field || field->isRuntime)
            return context.Fault(type + " has no field \"" + std::string(name) + "\"");
        void* place = field->At(&component);
        // What is found later is written through this place, which a second reading could move.
        if (!written.insert(place).second)
            return context.Fault(type + "." + std::string(name) + " is set twice in this file");
        namedByField = &named;
        if (!field->value->Parse(place, value, context))
            context.Fault(type + "." + std::string(name) + " needs a " + field->value->Name() + ", not \"" +
                          std::string(value) + "\"");
    }

    void Declare(std::pair<pugi::xml_node, bool> declaration) {
        const auto [node, isAtRoot] = declaration;
        SceneObject* root = result.tree.get();
        ReadContext context = Context(node, *root);
        if (!isAtRoot) return context.Fault("Param and Slot stand in the outermost Object only");
        for (std::string_view to : Words(node.attribute("to").value())) {
            std::vector<std::string_view> parts = Split(to, '.');
            SceneObject* object = parts[0] == "#" ? root : ResolveObject(parts[0], context);
            if (!object) continue;
            if (std::string_view(node.name()) == "Slot") {
                result.slot = PathTo(*object, *root);
                continue;
            }
            ParamTarget target{PathTo(*object, *root), "", std::string(parts.back())};
            if (parts.size() == 3) {
                target.component = parts[1];
                Component* component = FindComponent(*object, parts[1]);
                if (!component || !component->GetType().info().FindField(parts[2])) {
                    context.Fault("\"" + std::string(to) + "\" does not exist");
                    continue;
                }
            } else if (parts.size() != 2) {
                context.Fault("\"to\" needs #object.Component.field or #object.attribute");
                continue;
            }
            result.params[node.attribute("name").value()].push_back(std::move(target));
        }
    }

    // An object whose elements are being read, and where its children go.
    struct Open {
        pugi::xml_node next;
        SceneObject *object, *inner;
    };
    std::string file;
    pugi::xml_document document;
    pugi::xml_node outermost;  // until it is read
    std::vector<std::string>& faults;
    std::vector<std::ptrdiff_t> ends;  // of the text's lines: each element is asked where it stands
    std::vector<Open> open;            // from the outermost one inwards
    std::map<std::string, SceneObject*, std::less<>> names;
    std::vector<std::pair<pugi::xml_node, bool>> declarations;  // and whether they stand in the outermost one
    std::vector<std::string> named;                             // templates to which this file refers
    std::vector<std::function<void()>> later;
    size_t declared = 0, found = 0;  // of these two
    std::set<void*> written;
};

struct Template {
    std::unique_ptr<TemplateFile> file;  // none when it cannot be read
    std::vector<std::string> faults;
    std::optional<Reader> reader;  // while there is something to read
    bool isBeingRead = false;
};
std::map<std::string, Template, std::less<>>& Templates() {
    static std::map<std::string, Template, std::less<>> templates;
    return templates;
}

bool LoadPart(std::string_view path, int& elements, std::vector<std::string>* faults) {
    if (path.empty()) return true;
    auto known = Templates().find(path);
    if (known == Templates().end()) {
        const std::string file = "templates/" + std::string(path) + ".xml";
        const std::optional<std::string> text = Content::Read(file);
        if (!text) return true;
        known = Templates().try_emplace(std::string(path)).first;
        known->second.reader.emplace(file, *text, known->second.faults);
    }
    Template& read = known->second;
    if (!read.reader || read.isBeingRead) return true;  // one that builds on itself finds none
    read.isBeingRead = true;
    const bool isWhole = read.reader->GoOn(elements);
    read.isBeingRead = false;
    if (!isWhole) return false;
    if (read.reader->result.tree) read.file = std::make_unique<TemplateFile>(std::move(read.reader->result));
    read.reader.reset();
    for (const std::string& fault : read.faults) faults ? faults->push_back(fault) : Log::Error(fault);
    read.faults.clear();
    return true;
}

TemplateFile* LoadTemplate(std::string_view path, std::vector<std::string>* faults) {
    for (int all = kAll; !LoadPart(path, all, faults); all = kAll) {
    }
    const auto known = Templates().find(path);
    return known == Templates().end() ? nullptr : known->second.file.get();
}

}  // namespace

SceneObject* ResolveObject(std::string_view text, const ReadContext& context) {
    SceneObject* found = nullptr;
    if (text == "#") return context.object;
    if (size_t slash = text.rfind('/'); text.starts_with('#') && slash != text.npos) {
        SceneObject* outer = ResolveObject(text.substr(0, slash), context);
        if (outer) found = outer->FindByName(text.substr(slash + 1));
        if (outer && !found)
            context.Fault("\"" + outer->name + "\" has no part \"" + std::string(text.substr(slash + 1)) +
                          "\"");
    } else if (text.starts_with('#')) {
        std::string_view name = text.substr(1);
        if (context.names) {
            auto own = context.names->find(name);
            if (own != context.names->end()) return own->second;
        }
        // Else it may be a piece of a template that this file builds on.
        SceneObject* top = context.object;
        while (top->Parent()) top = top->Parent();
        found = top->FindByName(name);
        if (!found) context.Fault("no object of this file is named \"" + std::string(text.substr(1)) + "\"");
    } else {
        found = FindTemplate(text);
        if (!found) context.Fault("there is no template \"" + std::string(text) + "\"");
    }
    return found;
}

bool ParseLayout(std::string_view text, Vec2 pivot, RectLayout& layout) {
    std::vector<std::string_view> words = Words(text);
    float n[8];
    if (words.empty() || words.size() != (words[0] == "share" ? 9 : words[0] == "at" ? 7 : 5)) return false;
    for (size_t i = 1; i < words.size(); ++i)
        if (!ParseNumber(words[i], n[i - 1])) return false;
    std::string_view anchor = words[0];
    layout = {};
    layout.pivot = pivot;

    struct Axis {
        float min, max, position, size;
    };
    // Along one axis: at a point of the parent, or stretched between two distances.
    auto at = [](float where, float pivotPart, float offset, float size) {
        return Axis{where, where, offset + (pivotPart - where) * size, size};
    };
    auto stretch = [](float pivotPart, float before, float after) {
        return Axis{0, 1, before * (1 - pivotPart) - after * pivotPart, -before - after};
    };
    Axis x, y;
    if (anchor == "fill") {
        x = stretch(pivot.x, n[0], n[2]);
        y = stretch(pivot.y, n[1], n[3]);
    } else if (anchor == "at") {
        x = at(n[0], pivot.x, n[2], n[4]);
        y = at(n[1], pivot.y, n[3], n[5]);
    } else if (anchor == "share") {
        x = stretch(pivot.x, n[4], n[6]);
        y = stretch(pivot.y, n[5], n[7]);
        x.min = n[0], x.max = n[2];
        y.min = n[1], y.max = n[3];
    } else if (anchor == "fill-top" || anchor == "fill-bottom" || anchor == "fill-middle") {
        x = stretch(pivot.x, n[0], n[2]);
        y = at(anchor == "fill-top" ? 1.0f : anchor == "fill-bottom" ? 0.0f : 0.5f, pivot.y, n[1], n[3]);
    } else if (anchor == "fill-left" || anchor == "fill-right" || anchor == "fill-center") {
        x = at(anchor == "fill-right" ? 1.0f : anchor == "fill-left" ? 0.0f : 0.5f, pivot.x, n[0], n[2]);
        y = stretch(pivot.y, n[1], n[3]);
    } else {
        Vec2 where{0.5f, 0.5f};
        for (std::string_view part : Split(anchor, '-')) {
            if (part == "left")
                where.x = 0;
            else if (part == "right")
                where.x = 1;
            else if (part == "top")
                where.y = 1;
            else if (part == "bottom")
                where.y = 0;
            else if (part != "center")
                return false;
        }
        x = at(where.x, pivot.x, n[0], n[2]);
        y = at(where.y, pivot.y, n[1], n[3]);
    }
    layout.anchorMin = {x.min, y.min};
    layout.anchorMax = {x.max, y.max};
    layout.position = {x.position, y.position};
    layout.size = {x.size, y.size};
    return true;
}

std::unique_ptr<SceneObject> ReadSceneText(std::string_view file, const std::string& text,
                                           std::vector<std::string>& faults) {
    Reader reader(file, text, faults);
    reader.Finish();
    return std::move(reader.result.tree);
}

std::unique_ptr<SceneObject> ReadSceneFile(const std::string& path, std::vector<std::string>& faults) {
    std::optional<std::string> text = Content::Read(path);
    if (text) return ReadSceneText(path, *text, faults);
    faults.push_back(path + ": there is no such file");
    return nullptr;
}

struct SceneReading::File {
    const std::string name;
    std::vector<std::string> faults;
    std::optional<Reader> reader;  // while there is something to read
    std::unique_ptr<SceneObject> tree;
};

SceneReading::SceneReading(std::string_view name) : file(new File{std::string(name)}) {
    const std::string path = "scenes/" + file->name + ".xml";
    if (const std::optional<std::string> text = Content::Read(path))
        file->reader.emplace(path, *text, file->faults);
    else
        file->faults.push_back(path + ": there is no such file");
}
SceneReading::~SceneReading() = default;

bool SceneReading::GoOn(int elements) {
    if (!file->reader) return true;
    if (!file->reader->GoOn(elements)) return false;
    file->tree = std::move(file->reader->result.tree);
    file->reader.reset();
    return true;
}

std::unique_ptr<SceneObject> SceneReading::Finish() {
    while (!GoOn(kAll)) {
    }
    for (const std::string& fault : file->faults) Log::Error(fault);
    if (file->tree) file->tree->name = file->name;
    return std::move(file->tree);
}

SceneObject* LoadScene(std::string_view name, SceneObject& parent) {
    std::unique_ptr<SceneObject> tree = SceneReading(name).Finish();
    return tree ? &parent.Adopt(std::move(tree)) : nullptr;
}

SceneObject* FindTemplate(std::string_view path) {
    TemplateFile* file = LoadTemplate(path, nullptr);
    return file ? file->tree.get() : nullptr;
}

bool ReadTemplatePart(std::string_view path, int elements) { return LoadPart(path, elements, nullptr); }

void ForgetTemplates() { Templates().clear(); }

std::string RefValue::Name() const { return "reference to a " + std::string(typeName); }

bool RefValue::Parse(void* value, std::string_view text, const ReadContext& context) const {
    if (Trim(text).empty()) return PointAt(value, nullptr), true;
    auto resolve = [this, value, text = std::string(Trim(text)), context] {
        SceneObject* object = ResolveObject(text, context);
        if (object && !PointAt(value, object))
            context.Fault("\"" + text + "\" has no " + std::string(typeName));
    };
    if (!context.later) return resolve(), true;
    if (!Trim(text).starts_with('#')) namedByField->emplace_back(Trim(text));
    context.later->push_back(resolve);
    return true;
}

std::string RefValue::Print(const void* value) const {
    const SceneObject* object = ObjectOf(value);
    return object ? "#" + object->name : "";
}

void RefValue::ToJson(const void* value, Json& json) const { JsonTree::SetText(json, Print(value)); }
