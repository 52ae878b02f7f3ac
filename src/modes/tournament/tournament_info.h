// What the tournament tells of itself: its prizes, its rules, and the bonus of its heroes.
#pragma once
#include "data/records/tournament.h"
#include "framework/scene/scene_controller.h"

class BadgeUI;
class ItemViewUI;
class RewardItemUI;
class TabBar;

// One row of the prizes.
class TournamentRewardItemUI final : public Component {
  public:
    using Prizes = std::vector<TournamentConfig::Reward>;
    std::vector<Ref<RewardItemUI>> listGift;
    Ref<Label> TierNameLb;
    Ref<Image> TierImg;
    static void Describe(Type<TournamentRewardItemUI>& t);

    // For a tier.
    void SetData(const Prizes& list, int tier);
    // For a band of places, in percent of all. It begins at -2 for the first, -1 for the best ten, and 0 for
    // those who follow them.
    void SetData(const Prizes& list, int firstPercent, int lastPercent, int tier);
};

class TournamentRewardsScene final : public SSController {
  public:
    Ref<SceneObject> layout;  // its first child is the model of the rows
    Ref<TabBar> tabBar;
    Ref<Label> hint;
    int grandNumberGift = 8;
    static void Describe(Type<TournamentRewardsScene>& t);

    void OnSet(const Data&) override;
    void OnTabBarChanged(int index);

  private:
    void LoadUI();
    void LoadGrandUI();
};

class TournamentRules final : public SSController {
  public:
    Ref<Label> ruleLb;
    Ref<ScrollView> scroll;
    static void Describe(Type<TournamentRules>& t);

    void OnSet(const Data&) override;
    void OnShow() override;
};

// A panel with the heroes who rest and those who have a bonus.
class TournamentHeroUI final : public Component {
  public:
    Ref<BadgeUI> buffHeroBadgeUI;
    std::vector<Ref<ItemViewUI>> heroesBuffUI;
    Ref<Image> statBuffIcon;
    static void Describe(Type<TournamentHeroUI>& t);

    void SetData(Action banned, Action buff);
    void OnClickHeroBanned() { onClickHeroBanned(); }
    void OnClickHeroBuff() { onClickHeroBuff(); }

  private:
    Action onClickHeroBanned, onClickHeroBuff;
};
