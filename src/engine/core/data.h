// One value of any kind, handed to a screen, a popup or an event. Numbers and enums convert into each other;
// asking for anything else than what is inside names both kinds.
#pragma once
#include <any>
#include <stdexcept>
#include <string>

#include "engine/core/ref.h"

class Data {
  public:
    Data() = default;
    Data(std::nullptr_t) {}
    Data(const char* text) : Data(std::string(text)) {}
    template <class T>
    requires(!std::is_same_v<std::decay_t<T>, Data>) Data(T&& given) : type(TypeName<std::decay_t<T>>()) {
        using V = std::decay_t<T>;
        if constexpr (std::is_enum_v<V> || std::is_arithmetic_v<V>) {
            number = static_cast<double>(given);
            isNumber = true;
        } else {
            value = std::forward<T>(given);
        }
    }

    bool IsEmpty() const { return !isNumber && !value.has_value(); }
    template <class T>
    bool Is() const {
        if constexpr (std::is_enum_v<T> || std::is_arithmetic_v<T>)
            return isNumber;
        else
            return std::any_cast<T>(&value) != nullptr;
    }
    template <class T>
    T Get() const {
        if constexpr (std::is_enum_v<T> || std::is_arithmetic_v<T>) {
            if (isNumber) return static_cast<T>(number);
        } else if (const T* found = std::any_cast<T>(&value)) {
            return *found;
        }
        throw std::invalid_argument("given " + (IsEmpty() ? "nothing" : std::string(type)) + ", needed " +
                                    std::string(TypeName<T>()));
    }
    template <class T>
    T GetOr(T otherwise) const {
        return Is<T>() ? Get<T>() : otherwise;
    }

  private:
    std::any value;
    std::string_view type;
    double number = 0;
    bool isNumber = false;
};
