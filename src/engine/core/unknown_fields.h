// Parts of saved data that this version of the game does not know. A later one has put them there, and finds
// them again: they are written back where they stood, unchanged. Those who read the types see to it, so
// whoever has something to save only describes it.
//
//     const UnknownFields later =
//         UnknownFields::CollectWhile(IsOfLaterVersion, [&] { fits = FromJson(value, stored); });
//     ...
//     later.AddTo(written);
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/json.h"

class TypeInfo;

class UnknownFields {
    struct Part;

  public:
    // Knows a whole thing, such as a rune, that only a later version has.
    using IsOfLaterVersion = bool (*)(const Json& thing);
    // What is passed over while `read` runs.
    static UnknownFields CollectWhile(IsOfLaterVersion isOfLaterVersion, const std::function<void()>& read);
    void AddTo(Json& written) const;

    // What an earlier version would misread begins with this key, and names the first version that does not.
    static constexpr std::string_view kNeeds = "needs";
    // Whether that text holds something which is not for this version.
    static bool NeedsUpdate(std::string_view saved);
    static bool IsEarlier(std::string_view version, std::string_view than);

    // ---- for readers. Nothing is passed over without a CollectWhile() ----
    // The value that is read while it lives: below that key, or an entry of a list.
    class Inside {
      public:
        Inside(std::string_view key, const Json& value) : Inside(key, 0, value, false) {}
        Inside(size_t index, const Json& value) : Inside({}, index, value, true) {}
        ~Inside() {
            if (outer) inside = outer;
        }
        Inside(const Inside&) = delete;
        // Whether only a later version has such a thing.
        bool IsOfLaterVersion() const { return outer && isOfLaterVersion(value); }
        void Pass();
        // For a map, of which `written` is all that has been read: the others are kept by names that only a
        // later version knows. False when there are none.
        bool PassNameless(const Json& written);

      private:
        friend class UnknownFields;
        Inside(std::string_view key, size_t index, const Json& value, bool isEntry)
            : outer(inside), key(key), index(index), value(value), isEntry(isEntry) {
            if (outer) inside = this;
        }
        Part& Own();

        Inside* const outer;
        const std::string_view key;
        const size_t index;
        const Json& value;
        const bool isEntry;
        const TypeInfo* type = nullptr;  // that reads it
        Part* part = nullptr;            // once something was passed over in it
    };
    // The value is read by that type.
    static void SetType(const TypeInfo& type);
    // Its members that no field of the type has.
    static void PassUnknown(const Json& object, const TypeInfo& type);

  private:
    static constinit thread_local Inside* inside;
    static constinit thread_local IsOfLaterVersion isOfLaterVersion;
    std::shared_ptr<const Part> all;  // none, nearly always
};
