// One list of fields for each type. Scenes, templates, table rows, saved records, settings and the content
// check all read the same list, so a field is named once and nowhere else.
//
//     static void Describe(Type<MapItem>& t) {
//         t.Base<BaseItem>();
//         t.Field("star", &MapItem::star).Json("s");
//     }
#pragma once
#include <bit>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <optional>
#include <typeinfo>
#include <utility>

#include "engine/core/enum_names.h"
#include "engine/core/json.h"
#include "engine/core/math.h"
#include "engine/core/signal.h"
#include "engine/core/strings.h"

class SceneObject;

// Where a value is read from, for messages; and what has to wait until the whole tree stands.
struct ReadContext {
    std::string place;              // "menu.xml:12", "enemy.csv:7"
    SceneObject* object = nullptr;  // the object whose component is being read
    std::vector<std::function<void()>>* later = nullptr;
    std::vector<std::string>* faults = nullptr;
    const std::map<std::string, SceneObject*, std::less<>>* names = nullptr;  // the objects of this file
    char separator = ';';                                                     // between the parts of a list
    const void* component = nullptr;  // whose field it is: it does not answer its own events

    void Fault(std::string_view what) const;
};

// How one C++ type is read, written and copied.
class ValueType {
  public:
    virtual ~ValueType() = default;
    // What it is called in messages: "number", "colour (RRGGBB or RRGGBBAA)".
    virtual std::string Name() const = 0;
    // Leaves the value as it is and answers false when the text does not fit.
    virtual bool Parse(void* value, std::string_view text, const ReadContext& context) const = 0;
    virtual std::string Print(const void* value) const = 0;
    virtual void ToJson(const void* value, Json& json) const = 0;
    virtual bool FromJson(void* value, const Json& json) const = 0;
    // Copies between two objects of one type; what points into the copied tree points into the copy
    // afterwards.
    virtual void Copy(void* to, const void* from) const = 0;

  protected:
    // For types that are written as a tree: its text is their text.
    bool ParseTree(void* value, std::string_view text) const;
    std::string PrintTree(const void* value) const;
};

// Specialise it to teach all readers a further type.
template <class T>
struct Value;

template <class T>
[[gnu::noinline]] const ValueType& ValueOf() {
    static const Value<T> value;
    return value;
}

struct FieldInfo {
    std::string_view name;
    std::string_view json;  // the stored key
    const ValueType* value = nullptr;
    std::ptrdiff_t offset = 0;
    bool isPercent = false;    // tables hold it times 100
    bool isRequired = false;   // a table without this column is broken
    bool isLenient = false;    // an empty cell leaves the field's default
    bool isWriteOnly = false;  // saved, but not read back
    bool isRuntime = false;    // no file sets it; a copied object takes it along

    void* At(void* object) const { return static_cast<char*>(object) + offset; }
    const void* At(const void* object) const { return static_cast<const char*>(object) + offset; }

    FieldInfo& Json(std::string_view key) { return json = key, *this; }
    FieldInfo& Percent() { return isPercent = true, *this; }
    FieldInfo& Required() { return isRequired = true, *this; }
    FieldInfo& Lenient() { return isLenient = true, *this; }
    FieldInfo& WriteOnly() { return isWriteOnly = true, *this; }
    FieldInfo& Runtime() { return isRuntime = true, *this; }
};

// A method that scene files call by name. `parameter` tells apart OnClick(), OnToggle(bool), ...
struct ActionInfo {
    std::string_view name;
    std::string_view parameter;
    void (Referable::*method)();
};

class TypeInfo {
  public:
    // What is the same for all types is compiled once, here, and not in each of the many that describe
    // themselves.
    TypeInfo(std::string_view name, void (*describe)(TypeInfo&));
    ~TypeInfo();
    void AddBase(const TypeInfo& base, const std::type_info& type, std::ptrdiff_t shift);
    FieldInfo& AddField(std::string_view fieldName, const ValueType& value, std::ptrdiff_t offset);
    void AddAction(const ActionInfo& action);

    std::string_view name;
    std::deque<FieldInfo> fields;  // bases first
    std::deque<ActionInfo> actions;
    struct BaseInfo {
        const std::type_info* type;
        std::ptrdiff_t offset;
    };
    std::vector<BaseInfo> bases;  // also those of its bases

    // Where in an object that base begins; none when it is no base.
    std::optional<std::ptrdiff_t> FindBase(const std::type_info& base) const;
    const FieldInfo* FindField(std::string_view fieldName) const;
    const ActionInfo* FindAction(std::string_view actionName) const;

    void ToJson(const void* object, Json& json) const;
    Json ToJson(const void* object) const;
    // Missing keys leave their fields as they are. False when the text is no object or a value does not fit;
    // what fits is read all the same.
    bool FromJson(void* object, const Json& json) const;
    void Copy(void* to, const void* from) const;
};

template <class T>
const TypeInfo& TypeOf();

template <class T, auto Getter>
struct ComputedValue;

template <class T>
class Type {
  public:
    explicit Type(TypeInfo& info) : info(info) {}

    template <class B>
    requires std::is_base_of_v<B, T>
    void Base() {
        const T* probe = reinterpret_cast<const T*>(0x10000);
        std::ptrdiff_t shift = reinterpret_cast<const char*>(static_cast<const B*>(probe)) -
                               reinterpret_cast<const char*>(probe);
        info.AddBase(TypeOf<B>(), typeid(B), shift);
    }

    template <class C, class M>
    requires std::is_base_of_v<C, T> FieldInfo& Field(std::string_view name, M C::*member) {
        M T::*own = member;
        return info.AddField(name, ValueOf<M>(), std::bit_cast<std::ptrdiff_t>(own));
    }

    // A field of a base, for a type that reads it in another way.
    FieldInfo& Inherited(std::string_view name) { return const_cast<FieldInfo&>(*info.FindField(name)); }

    // What a method answers is saved under that name and never read back. It looks at its own object only.
    //     t.Computed<&UserInfo::IsInChina>("IsInChina");
    template <auto Getter>
    void Computed(std::string_view name) {
        static const ComputedValue<T, Getter> value;
        info.AddField(name, value, 0).WriteOnly();
    }

    template <class C, class... Args>
    requires std::is_base_of_v<C, T>
    void Action(std::string_view name, void (C::*method)(Args...)) {
        auto erased = static_cast<void (Referable::*)(Args...)>(method);
        info.AddAction({name, kTypeName<void(Args...)>, reinterpret_cast<void (Referable::*)()>(erased)});
    }

  private:
    TypeInfo& info;
};

template <class T>
concept Described = requires(Type<T>& t) {
    T::Describe(t);
};

template <class F>
struct DescribedBase;
template <class B>
struct DescribedBase<void (*)(Type<B>&)> {
    using type = B;
};

template <class T>
[[gnu::noinline]] const TypeInfo& TypeOf() {
    static const TypeInfo info(kTypeName<T>, []([[maybe_unused]] TypeInfo& made) {
        if constexpr (Described<T>) {
            Type<T> type(made);
            T::Describe(type);
        } else if constexpr (requires { &T::Describe; }) {  // no fields of its own: those of its base
            Type<T>(made).template Base<typename DescribedBase<decltype(&T::Describe)>::type>();
        }
    });
    return info;
}

template <Described T>
auto ToJson(const T& object) {  // a Json
    return TypeOf<T>().ToJson(&object);
}
template <Described T>
bool FromJson(T& object, const Json& json) {
    return TypeOf<T>().FromJson(&object, json);
}

// A map that keeps the order in which its keys came, also through saving and loading. Entries stay where they
// are: a reference to one, or a loop over all, outlasts the coming and going of others.
template <class K, class V>
class OrderedMap {
  public:
    using Entry = std::pair<K, V>;

    OrderedMap() = default;
    OrderedMap(const OrderedMap& other) : entries(other.entries) {
        for (auto it = entries.begin(); it != entries.end(); ++it) index.emplace(it->first, it);
    }
    OrderedMap(OrderedMap&&) = default;
    OrderedMap& operator=(const OrderedMap& other) { return *this = OrderedMap(other); }
    OrderedMap& operator=(OrderedMap&&) = default;

    V* Find(const K& key) {
        auto it = index.find(key);
        return it == index.end() ? nullptr : &it->second->second;
    }
    const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Contains(const K& key) const { return index.contains(key); }
    // Appends a default value for a new key.
    V& operator[](const K& key) {
        if (V* known = Find(key)) return *known;
        index.insert({key, entries.insert(entries.end(), Entry(key, V{}))});
        return entries.back().second;
    }
    bool Remove(const K& key) {
        auto it = index.find(key);
        if (it == index.end()) return false;
        entries.erase(it->second);
        index.erase(it);
        return true;
    }
    void Clear() { entries.clear(), index.clear(); }
    size_t Count() const { return entries.size(); }
    bool IsEmpty() const { return entries.empty(); }
    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

  private:
    std::list<Entry> entries;
    std::map<K, typename std::list<Entry>::iterator> index;
};

// ---- the types that every reader knows ----

// Types whose text form is their only form.
template <class T>
class PlainValue : public ValueType {
  public:
    bool Parse(void* value, std::string_view text, const ReadContext&) const override {
        return Read(*static_cast<T*>(value), text);
    }
    std::string Print(const void* value) const override { return Write(*static_cast<const T*>(value)); }
    void ToJson(const void* value, Json& json) const override { JsonTree::SetText(json, Print(value)); }
    bool FromJson(void* value, const Json& json) const override {
        const std::string* text = JsonTree::Text(json);
        return text && Read(*static_cast<T*>(value), *text);
    }
    void Copy(void* to, const void* from) const override {
        *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
    virtual bool Read(T& value, std::string_view text) const = 0;
    virtual std::string Write(const T& value) const = 0;
};

#define PLAIN_VALUE(T, title)                                        \
    template <>                                                      \
    struct Value<T> final : PlainValue<T> {                          \
        std::string Name() const override { return title; }          \
        bool Read(T& value, std::string_view text) const override;   \
        std::string Write(const T& value) const override;            \
        void ToJson(const void* value, Json& json) const override;   \
        bool FromJson(void* value, const Json& json) const override; \
    };
PLAIN_VALUE(bool, "true or false")
PLAIN_VALUE(int, "whole number")
PLAIN_VALUE(int64_t, "whole number")
PLAIN_VALUE(float, "number")
PLAIN_VALUE(double, "number")
PLAIN_VALUE(std::string, "text")
PLAIN_VALUE(Vec2, "two numbers")
PLAIN_VALUE(Rect, "four numbers")
PLAIN_VALUE(Color, "colour (RRGGBB or RRGGBBAA)")
#undef PLAIN_VALUE

// Files may give the name or the number; saved data holds the number.
template <NamedEnum E>
struct Value<E> final : PlainValue<E> {
    std::string Name() const override {
        std::string text = "one of";
        for (const auto& entry : NamesOf(E{}).Entries()) (text += ' ') += entry.name;
        return text;
    }
    bool Read(E& value, std::string_view text) const override {
        int number = 0;
        if (!NamesOf(E{}).Find(Trim(text), number)) return false;
        value = static_cast<E>(number);
        return true;
    }
    std::string Write(const E& value) const override { return ToText(value); }
    void ToJson(const void* value, Json& json) const override {
        JsonTree::SetNumber(json, static_cast<int>(*static_cast<const E*>(value)));
    }
    bool FromJson(void* value, const Json& json) const override {
        int64_t number = 0;
        if (JsonTree::Number(json, number)) return *static_cast<E*>(value) = static_cast<E>(number), true;
        return PlainValue<E>::FromJson(value, json);
    }
};

// Types that are a tree wherever they are written.
template <class T>
struct TreeValue : ValueType {
    bool Parse(void* value, std::string_view text, const ReadContext&) const override {
        return ParseTree(value, text);
    }
    std::string Print(const void* value) const override { return PrintTree(value); }
    void Copy(void* to, const void* from) const override {
        *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
};

// A nested record.
template <class T>
struct RecordValue : TreeValue<T> {
    std::string Name() const override { return std::string(TypeName<T>()); }
    void ToJson(const void* value, Json& json) const override {
        JsonTree::MakeObject(json);
        TypeOf<T>().ToJson(value, json);
    }
    bool FromJson(void* value, const Json& json) const override { return TypeOf<T>().FromJson(value, json); }
};
template <Described T>
struct Value<T> final : RecordValue<T> {};

// Its "field" is the whole object.
template <class T, auto Getter>
struct ComputedValue final : ValueType {
    using Answer = std::decay_t<std::invoke_result_t<decltype(Getter), const T&>>;
    std::string Name() const override { return ValueOf<Answer>().Name(); }
    bool Parse(void*, std::string_view, const ReadContext&) const override { return false; }
    std::string Print(const void* object) const override { return PrintTree(object); }
    void ToJson(const void* object, Json& json) const override {
        const Answer& answer = (static_cast<const T*>(object)->*Getter)();
        ValueOf<Answer>().ToJson(&answer, json);
    }
    bool FromJson(void*, const Json&) const override { return false; }
    void Copy(void*, const void*) const override {}
};

template <class A, class B>
struct Value<std::pair<A, B>> final : TreeValue<std::pair<A, B>> {
    using Pair = std::pair<A, B>;
    std::string Name() const override { return ValueOf<A>().Name() + " and " + ValueOf<B>().Name(); }
    void ToJson(const void* value, Json& json) const override {
        JsonTree::MakeObject(json);
        ValueOf<A>().ToJson(&static_cast<const Pair*>(value)->first, JsonTree::Member(json, "Item1"));
        ValueOf<B>().ToJson(&static_cast<const Pair*>(value)->second, JsonTree::Member(json, "Item2"));
    }
    bool FromJson(void* value, const Json& json) const override {
        Pair& pair = *static_cast<Pair*>(value);
        bool fits = true;
        const bool isObject = JsonTree::ForEachMember(json, [&](const std::string& key, const Json& item) {
            if (key == "Item1") fits &= ValueOf<A>().FromJson(&pair.first, item);
            if (key == "Item2") fits &= ValueOf<B>().FromJson(&pair.second, item);
        });
        return isObject && fits;
    }
};

// Nothing is saved as null.
template <class T>
struct Value<std::optional<T>> final : TreeValue<std::optional<T>> {
    std::string Name() const override { return ValueOf<T>().Name() + " or nothing"; }
    void ToJson(const void* value, Json& json) const override {
        const auto& held = *static_cast<const std::optional<T>*>(value);
        held ? ValueOf<T>().ToJson(&*held, json) : JsonTree::SetNull(json);
    }
    bool FromJson(void* value, const Json& json) const override {
        auto& held = *static_cast<std::optional<T>*>(value);
        if (JsonTree::IsNull(json)) return held.reset(), true;
        T read{};
        return ValueOf<T>().FromJson(&read, json) && (held = std::move(read), true);
    }
};

// Written in one attribute or cell as parts between ";".
template <class T>
struct Value<std::vector<T>> final : ValueType {
    using List = std::vector<T>;
    std::string Name() const override { return "list of " + ValueOf<T>().Name(); }
    bool Parse(void* value, std::string_view text, const ReadContext& context) const override {
        auto& target = *static_cast<List*>(value);
        std::vector<std::string_view> parts;
        if (!Trim(text).empty()) parts = Split(text, context.separator);
        List list(parts.size());
        target = std::move(list);  // first, since references are filled in later, at their final place
        for (size_t i = 0; i < parts.size(); ++i)
            if (!ReadElement(target, i, parts[i], context)) return false;
        return true;
    }
    std::string Print(const void* value) const override {
        std::vector<std::string> parts;
        for (const T& element : *static_cast<const List*>(value))
            parts.push_back(ValueOf<T>().Print(&element));
        return Join(parts, ";");
    }
    void ToJson(const void* value, Json& json) const override {
        JsonTree::MakeList(json);
        for (const T& element : *static_cast<const List*>(value))
            ValueOf<T>().ToJson(&element, JsonTree::Add(json));
    }
    bool FromJson(void* value, const Json& json) const override {
        List list;
        bool fits = true;
        bool isList = JsonTree::ForEachItem(json, [&](const Json& item) {
            T element{};
            fits &= ValueOf<T>().FromJson(&element, item);
            list.push_back(std::move(element));
        });
        if (isList) *static_cast<List*>(value) = std::move(list);
        return isList && fits;
    }
    void Copy(void* to, const void* from) const override {
        const auto& source = *static_cast<const List*>(from);
        auto& target = *static_cast<List*>(to);
        target.resize(source.size());
        if constexpr (std::is_same_v<T, bool>)
            target = source;
        else
            for (size_t i = 0; i < source.size(); ++i) ValueOf<T>().Copy(&target[i], &source[i]);
    }

  private:
    static bool ReadElement(List& list, size_t i, std::string_view text, const ReadContext& context) {
        if constexpr (std::is_same_v<T, bool>) {
            bool element = false;
            return ValueOf<bool>().Parse(&element, text, context) && (list[i] = element, true);
        } else {
            return ValueOf<T>().Parse(&list[i], text, context);
        }
    }
};

template <class K, class V>
struct Value<OrderedMap<K, V>> final : TreeValue<OrderedMap<K, V>> {
    using Map = OrderedMap<K, V>;
    std::string Name() const override { return "map to " + ValueOf<V>().Name(); }
    void ToJson(const void* value, Json& json) const override {
        JsonTree::MakeObject(json);
        for (const auto& [key, element] : *static_cast<const Map*>(value))
            ValueOf<V>().ToJson(&element, JsonTree::Member(json, ValueOf<K>().Print(&key)));
    }
    bool FromJson(void* value, const Json& json) const override {
        Map map;
        bool fits = true;
        bool isObject = JsonTree::ForEachMember(json, [&](const std::string& text, const Json& item) {
            K key{};
            fits &= ValueOf<K>().Parse(&key, text, {}) && ValueOf<V>().FromJson(&map[key], item);
        });
        if (isObject) *static_cast<Map*>(value) = std::move(map);
        return isObject && fits;
    }
};
