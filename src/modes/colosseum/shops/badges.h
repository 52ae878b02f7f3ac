// The red dots of the colosseum. Each has a notifier that finds out whether something waits for the player,
// remembers that and tells whoever listens.
//
//     <Object name="exchange_dot" base="Colosseum/NotifyDot" notify="Exchange"/>
#pragma once
#include "engine/core/enum_names.h"
#include "engine/core/signal.h"

class SceneObject;

ENUM(ColosseumBadge, Exchange, Pass, ColosseumMain, SecondPass)

class BadgeNotifier {
  public:
    explicit BadgeNotifier(bool (*isWaiting)()) : isShow(isWaiting()), isWaiting(isWaiting) {}

    bool isShow;  // as it was last pushed
    Signal<bool> dotChanged{SignalOption::Unique};

    // Looks at the player's record again.
    void PushEvent() { PushEvent(isWaiting()); }
    void PushEvent(bool isShown) { dotChanged(isShow = isShown); }

  private:
    bool (*isWaiting)();
};

struct NotifyFlashSaleModeColosseum {
    // One that can still be bought.
    static bool HasOfferOnSale();
};

struct NotifyColosseum {
    // Once for the run.
    static void Register();
    // None until then.
    static BadgeNotifier* Resolve(ColosseumBadge key);
    static void Push(ColosseumBadge key);
};

// The pulse of a dot.
struct EffectNotify {
    static void ShowDot(SceneObject& dot, bool isShow);
    static void PlayEffectScaleNotify(SceneObject& dot);
    static void PauseEffectScaleNotify(SceneObject& dot);
};

// ---- nobody uses these names at present ----
using NotifyExchange = BadgeNotifier;
using NotifyPass = BadgeNotifier;
using NotifyPass1 = BadgeNotifier;
using NotifyButtonColosseumMain = BadgeNotifier;
