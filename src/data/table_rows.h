// The records of one kind of table. They need not all be of one class, and the list answers as a list of any
// class that they are: all tables of the shop can be walked as lists of ShopItemData.
#pragma once
#include <any>
#include <map>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

#include "engine/core/type.h"

class TableRowList {
  public:
    virtual ~TableRowList() = default;
    size_t Count() const { return entries.size(); }
    // The class of the record at that place.
    std::string_view TypeName(size_t index) const { return entries[index].type->name; }
    // Frees the copies that newer ones have replaced.
    virtual void FreeReplaced() = 0;

    // The records in the order of their table; nullptr in the place of one that is no `As`.
    template <class As>
    const std::vector<const As*>& All() const {
        using View = std::vector<const As*>;
        Known& known = views[typeid(As)];
        if (!known.view.has_value()) known.view = View();
        View& view = *std::any_cast<View>(&known.view);
        if (known.changes != changes) {
            view.resize(entries.size());
            for (size_t i = 0; i < entries.size(); ++i) view[i] = entries[i].template Get<As>();
            known.changes = changes;
        }
        return view;
    }

  protected:
    template <class Record>
    void Put(size_t index, const Record* record) {
        if (index == entries.size()) entries.emplace_back();
        entries[index] = {record, &TypeOf<Record>(), &typeid(Record)};
        ++changes;
    }

  private:
    struct Entry {
        const void* record;
        const TypeInfo* type;
        const std::type_info* id;

        template <class As>
        const As* Get() const {
            if (*id == typeid(As)) return static_cast<const As*>(record);
            const std::optional<std::ptrdiff_t> place = type->FindBase(typeid(As));
            return place ? reinterpret_cast<const As*>(static_cast<const char*>(record) + *place) : nullptr;
        }
    };
    struct Known {
        std::any view;
        int changes = 0;
    };
    std::vector<Entry> entries;
    int changes = 0;
    mutable std::map<std::type_index, Known> views;
};

// Each record is a T, or of a class derived from it.
template <class T>
class TableRows final : public TableRowList {
  public:
    std::vector<const T*> all;

    TableRows() = default;
    explicit TableRows(std::vector<T> records) {
        for (T& record : records) Add(std::move(record));
    }
    // Answers the record at its final place, for whoever has more to tell it.
    template <std::derived_from<T> Record>
    Record& Add(Record record) {
        auto kept = std::make_shared<Record>(std::move(record));
        Put(all.size(), kept.get());
        all.push_back(kept.get());
        table.push_back(kept.get());
        owners.push_back(kept);
        return *kept;
    }
    // The record as its table says it, while that is being read.
    T& Unfinished(size_t index) { return *table[index]; }
    // Puts a copy in the place of a record; it is made from what the table says, not from an earlier copy.
    // One that was made for the same state of the player's things stays.
    template <class F>
    void Change(size_t index, int64_t state, F change) {
        Copy& made = copies[index];
        if (made.record && made.state == state) return;
        auto copy = std::make_shared<T>(*table[index]);
        change(*copy);
        Put(index, all[index] = copy.get());
        replaced.push_back(std::exchange(made.record, std::move(copy)));
        made.state = state;
    }
    void FreeReplaced() override { replaced.clear(); }

  private:
    std::vector<T*> table;
    std::vector<std::shared_ptr<const void>> owners;
    struct Copy {
        std::shared_ptr<const T> record;
        int64_t state = 0;
    };
    std::map<size_t, Copy> copies;  // that stand in the place of a record now
    std::vector<std::shared_ptr<const T>> replaced;
};
