// Enumerations that know their names: ENUM(DamageType, PHYSICAL, MAGIC, DIRECT, KO = 3) makes the enum and
// the list that tables, scenes, saved data and messages read.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class EnumNames {
  public:
    struct Entry {
        std::string_view name;
        int value;
    };

    // Reads the list as it stands in the source; values are plain numbers.
    explicit EnumNames(std::string_view list);

    // The values of a list that begins at 0 and skips none: see kCountOf.
    static consteval size_t Count(std::string_view list) {
        if (list.find('=') != list.npos) throw "a list with numbers of its own has no simple count";
        return 1 + static_cast<size_t>(std::ranges::count(list, ','));
    }

    // Empty for a value without a name.
    std::string_view Name(int value) const;
    // Takes a name or a number; false when it is neither.
    bool Find(std::string_view text, int& value) const;
    const std::vector<Entry>& Entries() const { return entries; }

  private:
    std::vector<Entry> entries;
};

#define ENUM(Type, ...)                                                       \
    enum class Type : int { __VA_ARGS__ };                                    \
    consteval size_t CountOf(Type) { return EnumNames::Count(#__VA_ARGS__); } \
    inline const EnumNames& NamesOf(Type) {                                   \
        static const EnumNames names(#__VA_ARGS__);                           \
        return names;                                                         \
    }

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
    NamesOf(e);
};

// The length of an array with a place for each value: std::array<int, kCountOf<RatingType>> reached;
template <NamedEnum E>
inline constexpr size_t kCountOf = CountOf(E{});

// The member name, or the number of a value that has none.
template <NamedEnum E>
std::string ToText(E value) {
    std::string_view name = NamesOf(value).Name(static_cast<int>(value));
    return name.empty() ? std::to_string(static_cast<int>(value)) : std::string(name);
}
