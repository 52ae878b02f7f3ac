// A saved list with an entry for each row of a table: heroes, maps, enemies. What was stored beyond the
// table's end, by a newer game or with a longer table, is out of sight and written back as it came.
#pragma once
#include "engine/core/type.h"

template <class T>
struct TableList : std::vector<T> {
    std::vector<T> beyond;

    void clear() {
        std::vector<T>::clear();
        beyond.clear();
    }
    // `insert(entry, stored)` for each entry that both lists have.
    template <class F>
    void InsertData(const TableList& loaded, F insert) {
        const size_t shared = std::min(this->size(), loaded.size());
        for (size_t i = 0; i < shared; ++i) insert((*this)[i], loaded[i]);
        beyond.assign(loaded.begin() + static_cast<std::ptrdiff_t>(shared), loaded.end());
    }
};

template <class T>
struct Value<TableList<T>> final : ValueType {
    std::string Name() const override { return ValueOf<std::vector<T>>().Name(); }
    bool Parse(void* value, std::string_view text, const ReadContext&) const override {
        return ParseTree(value, text);
    }
    std::string Print(const void* value) const override { return PrintTree(value); }
    void ToJson(const void* value, Json& json) const override {
        const auto& list = *static_cast<const TableList<T>*>(value);
        ValueOf<std::vector<T>>().ToJson(static_cast<const std::vector<T>*>(&list), json);
        for (const T& entry : list.beyond) ValueOf<T>().ToJson(&entry, JsonTree::Add(json));
    }
    bool FromJson(void* value, const Json& json) const override {
        std::vector<T>* entries = static_cast<TableList<T>*>(value);
        return ValueOf<std::vector<T>>().FromJson(entries, json);
    }
    void Copy(void* to, const void* from) const override {
        *static_cast<TableList<T>*>(to) = *static_cast<const TableList<T>*>(from);
    }
};
