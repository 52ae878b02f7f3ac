// Small utilities that the whole game uses.
#pragma once
#include "engine/core/format.h"
#include "engine/scene/object.h"

struct GlobalFunction {
    static bool IsConnected();
    // Whether it is; when not, the player is told to connect.
    static bool RequireConnection();
    // What he is told then: it may be the date that nobody believes.
    static std::string_view HowToConnect();
    // Why the server has not told something.
    static std::string_view WhyNoAnswer() { return IsConnected() ? "default/no_answer" : HowToConnect(); }

    // A text that cannot be filled comes back as it is, with a line in the log.
    static std::string Format(std::string_view text, std::span<const FormatValue> input);
    static std::string Format(std::string_view text, std::initializer_list<FormatValue> input) {
        return Format(text, std::span(input.begin(), input.size()));
    }

    // Groups for lists that show in pages or rows; no group begins at `maxCount` or behind it.
    template <class T>
    static std::vector<std::vector<T>> SplitList(const std::vector<T>& values, int groupSize,
                                                 int maxCount = -1) {
        std::vector<std::vector<T>> groups;
        const int count = static_cast<int>(values.size());
        if (groupSize <= 0) return groups;
        if (groupSize >= count) maxCount = -1;
        for (int start = 0; start < count && (maxCount < 0 || start < maxCount); start += groupSize)
            groups.emplace_back(values.begin() + start, values.begin() + std::min(start + groupSize, count));
        return groups;
    }

    // ---- nobody calls these at present ----
    template <class T>
    static std::vector<T> ConvertToList(T data) {
        return {std::move(data)};
    }
    // The first one on any of these objects or below it.
    template <class T>
    static T* GetComponentFromObjects(const std::vector<Ref<SceneObject>>& objects) {
        for (const Ref<SceneObject>& object : objects)
            if (T* found = object ? object->template GetInChildren<T>() : nullptr) return found;
        return nullptr;
    }
};
