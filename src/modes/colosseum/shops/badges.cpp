/*
 * Decides which red dots of the colosseum show and animates them. A notifier per badge keeps the
 * last result; Push makes it check again and tell its listeners, among them the dots on screen.
 * The main badge is worked out from the stored results of the other three, so those have to be
 * pushed first to count. Register must run before a notifier is used, and may run again without
 * harm to those already there.
 */
#include "modes/colosseum/shops/badges.h"

#include <map>

#include "data/records/colosseum.h"
#include "engine/animation/tween.h"
#include "engine/scene/world.h"
#include "framework/rows/world_map_rows.h"
#include "home/daily_badges.h"
#include "modes/colosseum/shops/colosseum_pass_info.h"
#include "player/base_user.h"

namespace {

// Listens for claimed rewards, so the dot of that pass is checked again at once, with no screen
// having to ask.
struct Notifiers : Referable {
    Notifiers() { ColosseumUserData::passClaimed += {this, &Notifiers::OnClaimed}; }
    void OnClaimed(ColosseumPassId pass) { NotifyColosseum::Push(ColosseumPassInfo::Of(pass).badge); }
    std::map<ColosseumBadge, BadgeNotifier> s_dictionaryNotify;
};
auto& AllNotifiers() { return World::Instance().Service<Notifiers>().s_dictionaryNotify; }

bool IsVideoLeft() {
    // The first row that offers a video decides, by its daily limit; later ones are not looked at.
    // Without such a row there is nothing to wait for.
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::ColosseumExchange>())
        if (row->type == ItemType::RewardVideo)
            return BaseUser::Instance().ColosseumUserData.NumCountWatchVideo() < row->limitNumberInDay;
    return false;
}

bool IsAnyDotShown() {
    using enum ColosseumBadge;
    return AllNotifiers().at(Pass).isShow || AllNotifiers().at(Exchange).isShow ||
           AllNotifiers().at(SecondPass).isShow;
}

// Gives 1 or 0. The push refreshes the main badge alone, from what the others last stored. A
// waiting pass reward shows at the door directly, while the main badge, which also covers the
// exchange, goes through the daily rule.
int CountForDoor() {
    using enum ColosseumBadge;
    NotifyColosseum::Register();
    NotifyColosseum::Push(ColosseumMain);
    return AllNotifiers().at(Pass).isShow || AllNotifiers().at(SecondPass).isShow ||
           DailyBadges::ShowsAfterFirstDay("BtnColosseum", AllNotifiers().at(ColosseumMain).isShow);
}
const FeatureRow<WorldMapBadge> kDoorBadge{
    {.order = 20, .type = BadgeType::Colosseum, .count = CountForDoor}};

}  // namespace

// One offer that can still be bought is enough; with no opened offers the answer is no.
bool NotifyFlashSaleModeColosseum::HasOfferOnSale() {
    for (const auto& [type, bundle] : BaseUser::Instance().ColosseumUserData.OpenedOffers)
        if (bundle.CanPurchase()) return true;
    return false;
}

void NotifyColosseum::Register() {
    // A key already present is left as it is, with its listeners and its last result.
    auto& all = AllNotifiers();
    all.try_emplace(ColosseumBadge::Exchange, IsVideoLeft);
    all.try_emplace(ColosseumBadge::Pass,
                    [] { return ColosseumPassInfo::Of(ColosseumPassId::FirstPass).HasReward(); });
    all.try_emplace(ColosseumBadge::SecondPass,
                    [] { return ColosseumPassInfo::Of(ColosseumPassId::SecondPass).HasReward(); });
    // Has to come last: a notifier runs its check while it is built, and this check looks up the
    // other three with at(), which throws for a missing key.
    all.try_emplace(ColosseumBadge::ColosseumMain, IsAnyDotShown);
}

BadgeNotifier* NotifyColosseum::Resolve(ColosseumBadge key) {
    const auto found = AllNotifiers().find(key);
    return found == AllNotifiers().end() ? nullptr : &found->second;
}

void NotifyColosseum::Push(ColosseumBadge key) {
    // Before Register there is no notifier, and the push is quietly dropped.
    if (BadgeNotifier* notifier = Resolve(key)) notifier->PushEvent();
}

void EffectNotify::ShowDot(SceneObject& dot, bool isShow) {
    isShow ? PlayEffectScaleNotify(dot) : PauseEffectScaleNotify(dot);
}

void EffectNotify::PlayEffectScaleNotify(SceneObject& dot) {
    // Ends a pulse that may still be running, so two never work on the same dot.
    Tween::Stop(dot);
    dot.SetActive(true);
    dot.SetScale({1, 1});  // else each pulse would be smaller than the one before
    // Swings between 1 and 1.2 without end, in real time, so it goes on while the game is paused.
    Tween::Scale(dot, {1.2f, 1.2f}, 1).Repeat(-1).Yoyo().RealTime();
}

void EffectNotify::PauseEffectScaleNotify(SceneObject& dot) {
    Tween::Stop(dot);
    dot.SetActive(false);
}

// A dot that follows its notifier, and has it look again whenever it comes into view.
class ColosseumDotUI final : public Component {
  public:
    ColosseumBadge notify = ColosseumBadge::Exchange;
    Ref<SceneObject> dot;

    static void Describe(Type<ColosseumDotUI>& t) {
        t.Base<Component>();
        t.Field("notify", &ColosseumDotUI::notify);
        t.Field("dot", &ColosseumDotUI::dot);
    }

    void OnEnable() override {
        // Without this Resolve could give null, which the next line would dereference.
        NotifyColosseum::Register();
        BadgeNotifier& notifier = *NotifyColosseum::Resolve(notify);
        notifier.dotChanged += {this, &ColosseumDotUI::SetStateNotify};
        // Comes after the subscription, so this dot hears the result and sets itself right.
        notifier.PushEvent();
    }

  private:
    void SetStateNotify(bool isShow) { EffectNotify::ShowDot(*dot, isShow); }
};
REGISTER_COMPONENT(ColosseumDotUI);
