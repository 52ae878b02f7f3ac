// One value of any kind, handed to a screen, a popup or an event. Numbers and enums convert into each other.
// A record is also each base that its Describe names; a pointer to one is a pointer to those bases, or a copy
// of them. Asking for anything else than what is inside names both kinds.
#pragma once
#include <any>
#include <stdexcept>
#include <string>

#include "engine/core/ref.h"
#include "engine/core/type.h"

class Data {
  public:
    Data() = default;
    Data(std::nullptr_t) {}
    Data(const char* text) : Data(std::string(text)) {}
    template <class T>
    requires(!std::is_same_v<std::decay_t<T>, Data>) Data(T&& given) : type(TypeName<std::decay_t<T>>()) {
        using V = std::decay_t<T>;
        if constexpr (kIsNumber<V>) {
            number = static_cast<double>(given);
            isNumber = true;
        } else {
            value = std::forward<T>(given);
            if constexpr (kIsRecord<std::remove_pointer_t<V>>) asRecord = &AsRecord<V>;
        }
    }

    bool IsEmpty() const { return !isNumber && !value.has_value(); }
    // What is inside, for messages; empty for nothing.
    std::string KindName() const { return std::string(type); }

    template <class T>
    bool Is() const {
        if constexpr (kIsNumber<T>)
            return isNumber;
        else
            return Find<T>() || FindRecord<T>();
    }
    template <class T>
    T Get() const {
        if constexpr (kIsNumber<T>) {
            if (isNumber) return static_cast<T>(number);
        } else if (const T* found = Find<T>()) {
            return *found;
        } else if (const void* record = FindRecord<T>()) {
            if constexpr (kIsRecordPointer<T>)
                return static_cast<T>(record);
            else
                return *static_cast<const T*>(record);
        }
        throw std::invalid_argument("given " + (IsEmpty() ? "nothing" : KindName()) + ", needed " +
                                    std::string(TypeName<T>()));
    }
    template <class T>
    T GetOr(T otherwise) const {
        return Is<T>() ? Get<T>() : otherwise;
    }

  private:
    template <class T>
    static constexpr bool kIsNumber = std::is_enum_v<T> || std::is_arithmetic_v<T>;
    template <class T>
    static constexpr bool kIsRecord = requires {
        &T::Describe;
    };
    template <class T>
    static constexpr bool kIsRecordPointer = std::is_pointer_v<T>&& std::is_const_v<std::remove_pointer_t<T>>;

    template <class T>
    const T* Find() const {
        return std::any_cast<T>(&value);
    }
    template <class T>
    const void* FindRecord() const {
        using Record = std::remove_pointer_t<T>;
        if constexpr (kIsRecord<Record> && (kIsRecordPointer<T> || !std::is_pointer_v<T>))
            return asRecord ? asRecord(value, typeid(Record), std::is_pointer_v<T>) : nullptr;
        else
            return nullptr;
    }
    // No pointer leads to a record that is held by value: it would end with this Data.
    template <class V>
    static const void* AsRecord(const std::any& held, const std::type_info& wanted, bool isPointerWanted) {
        using Record = std::remove_const_t<std::remove_pointer_t<V>>;
        const Record* record = nullptr;
        if constexpr (std::is_pointer_v<V>)
            record = *std::any_cast<V>(&held);
        else if (!isPointerWanted)
            record = std::any_cast<V>(&held);
        if (!record || wanted == typeid(Record)) return record;
        const std::optional<std::ptrdiff_t> offset = TypeOf<Record>().FindBase(wanted);
        return offset ? reinterpret_cast<const char*>(record) + *offset : nullptr;
    }

    std::any value;
    const void* (*asRecord)(const std::any&, const std::type_info&, bool) = nullptr;
    std::string_view type;
    double number = 0;
    bool isNumber = false;
};
