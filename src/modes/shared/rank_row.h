// What the rows of all rankings show alike: a place, with a medal and a tinted card for the first few, and a
// player's flag and name. Both come from other people's games, and may be anything.
#pragma once
#include "modes/shared/awaited_list.h"
#include "modes/shared/base_scroll_view_enhanced.h"

struct RankPictures {
    int places = 4;  // so many have pictures of their own

    // None for a place that has no medal.
    const Sprite* MedalOfPlace(int64_t number) const;
    const Sprite* CardOfPlace(int64_t number) const;
};

// On the template Rankings/Row, beside the component that shows what its mode adds.
class RankRow : public Component {
  public:
    static constexpr int kLongestName = 20;
    Ref<Image> frame, medal, flag;
    Ref<Label> place, onMedal, name;
    Ref<SceneObject> ownMark;
    static void Describe(Type<RankRow>& t);

    // "N/A" before the first place, and "100+" behind a list of 100.
    static std::string PlaceText(int number, int listed);
    // kLongestName letters at most. Whoever has none that can be shown is a traveller.
    static std::string ShownName(std::string_view name);

    void ShowPlace(int64_t number, const std::string& text, RankPictures sprites = {});
    // Without a country there is no flag.
    void ShowPlayer(std::string_view userName, std::string_view country, bool isOwn);
    // His own, by the id of an entry.
    static bool IsOwn(const std::string& uid);
};

// The list of a ranking, with the player's own row pinned below it. Beside an AwaitedList.
class RankingList : public BaseScrollViewEnhanced {
  public:
    Ref<SceneObject> ownRow;
    static void Describe(Type<RankingList>& t);

  protected:
    // Covers the screen, and hides all but the rows.
    void BeginWait();
    void EndWait() { Get<AwaitedList>()->End(); }
    bool IsAwaited() const { return Get<AwaitedList>()->IsAwaited(); }
    // From the top, unless he has been reading and they come by themselves.
    void ShowRows(bool hasFailed, bool keepsPlace = false);
};
