// The two sales of one bundle, which a player can have once: the newcomer's, which begins when he has won
// Zivado, and that of Reinhard's new look.
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "events/sales/sale_bundle.h"
#include "events/sales/sale_popup.h"
#include "framework/popups/popups.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/reward_picker.h"

namespace {

// ---- the newcomer's ----

const EventRookieRushData& RookieRecord() { return BaseUser::Instance().EventData.eventRookieRushData; }

// It sells her at that level, so that whoever has brought her there himself has no use for it.
bool HasZivadoGrown() {
    // Whoever bought the bundle has her at that level from it. Without this line his own purchase
    // would make the sale look withdrawn instead of bought.
    if (RookieRecord().isBuyFlashSale) return false;
    const HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(static_cast<int>(HeroType::Zivado));
    // The hero item may be null, so that is tested first. While she is locked her level does not
    // matter, and a level equal to kHeroLevel is already enough.
    return hero && hero->IsUnlocked() && hero->level >= RewardDraw::kHeroLevel;
}

// With no event set, isOver is what ends this sale, at 0 seconds already. The bought flag becomes
// a count of 0 or 1, and without a limit function the row's quantity is the limit.
const SaleRules kRookieSaleRules{.isOver = [] { return RookieRecord().SaleSecondsLeft() <= 0; },
                                 .table = TableKind::RookieRushFlashSale,
                                 .purchases = [](int) -> int { return RookieRecord().isBuyFlashSale; },
                                 .isWithdrawn = HasZivadoGrown};

const FeatureRow<WorldMapOffer> kRookieSaleOffer{{
    .order = 16,
    .button = "RookieSaleButton",
    .icon = "Events/sign_rookie_sale",
    .text = "event/rookie_sale_title",
    .state =
        [] {
            const int64_t left = RookieRecord().SaleSecondsLeft();
            // HasZivadoGrown does not hide the button from a buyer, since it is false for him. The
            // popup below therefore tests the purchase on its own.
            return WorldMapOffer::State{
                .isShown = left > 0 && !HasZivadoGrown(), .hasTime = true, .secondsLeft = left};
        },
    .tap =
        [](WorldMapScene& map) {
            map.Open({.scene = SceneNameConstants::EVENT_ROOKIE_RUSH_FLASH_SALE, .isPopup = true});
        },
    .hidesAtEnd = true,
}};

// Has to stand below kRookieSaleOffer, because it copies that row's tap; popup and button thus
// open the scene in the same way.
const FeatureRow<WorldMapPopup> kRookieFlashSalePopup{{
    .order = 6,
    .name = SceneNameConstants::EVENT_ROOKIE_RUSH_FLASH_SALE,
    .isDue =
        [](WorldMapScene&) {
            return RookieRecord().SaleSecondsLeft() >= 1 && !RookieRecord().isBuyFlashSale &&
                   !HasZivadoGrown();
        },
    .open = kRookieSaleOffer.row.tap,
}};

// ---- Reinhard's ----

bool HasReinhardsNewSkin() {
    constexpr int kLook = 2;
    return BaseUser::Instance().Accessories.HasSkin(HeroType::Reinhard, kLook);
}
bool IsReinhardsNewSkinBought() {
    return BaseUser::Instance().EventData.reinhardSkinFlashSaleData.IsBuyFlashSale;
}
// Says nothing of a purchase: he must have the hero, lack the look, and the event must be open.
// The popup adds the question whether he has bought, the button does not.
bool IsReinhardsNewSkinOffered() {
    return BaseUser::Instance().ProgressData.HasHero(static_cast<int>(HeroType::Reinhard)) &&
           !HasReinhardsNewSkin() &&
           EventService::Instance().IsEventOpen(EventType::EventReinhardSkin, false);
}

// The event ends this sale, so isOver stays empty. isWithdrawn goes by the look itself, so it also
// holds for a player who has it from somewhere else.
const SaleRules kReinhardSaleRules{.event = EventType::EventReinhardSkin,
                                   .table = TableKind::ReinhardSkinFlashSale,
                                   .purchases = [](int) -> int { return IsReinhardsNewSkinBought(); },
                                   .isWithdrawn = HasReinhardsNewSkin};

void OnClickBtnEventReinhardSkin(WorldMapScene& map) {
    map.Open({.scene = SceneNameConstants::EVENT_REINHARD_SKIN, .isPopup = true});
}

const FeatureRow<WorldMapOffer> kReinhardSkinOffer{{
    .order = 19,
    .button = "ReinhardSaleButton",
    .icon = "Events/sign_reinhard_sale",
    .text = "hero/hero_skin_14_2",
    .state =
        [] {
            // While the offer does not hold, the button gets a default State and the event's clock
            // is not asked.
            return IsReinhardsNewSkinOffered() ? EventButtonState(EventType::EventReinhardSkin, false)
                                               : WorldMapOffer::State();
        },
    .tap = OnClickBtnEventReinhardSkin,
    .hidesAtEnd = true,
}};

const FeatureRow<WorldMapPopup> kReinhardSkinPopup{{
    .order = 5,
    .name = SceneNameConstants::EVENT_REINHARD_SKIN,
    .event = EventType::EventReinhardSkin,
    .isDue = [](WorldMapScene&) { return IsReinhardsNewSkinOffered() && !IsReinhardsNewSkinBought(); },
    .open = OnClickBtnEventReinhardSkin,
}};

}  // namespace

class EventRookieRushFlashSaleScene final : public SalePopup {
  public:
    Ref<SaleBundle> bundle;
    Ref<Label> _textProfit;
    static void Describe(Type<EventRookieRushFlashSaleScene>& t) {
        t.Base<SalePopup>();
        t.Field("bundle", &EventRookieRushFlashSaleScene::bundle);
        t.Field("_textProfit", &EventRookieRushFlashSaleScene::_textProfit);
    }

    void OnSet(const Data&) override {
        const float profit = BaseData::Instance().GetTableRow<TableKind::RookieRushFlashSale>(0)->profitValue;
        _textProfit->SetText(Wording::Percent(profit));
        // SaleBundle keeps a pointer to the rules, so they have to be constants of the file and
        // not locals of this method. Row 0 is the one sold, the same whose profit is shown above.
        bundle->SetData(kRookieSaleRules, 0);
        // Passes seconds and not an event, so the clock stays visible even at 0; only an empty
        // optional would hide it.
        ShowTime(RookieRecord().SaleSecondsLeft());
    }
};
REGISTER_COMPONENT(EventRookieRushFlashSaleScene);

class EventReinhardSkinFlashSaleScene final : public SalePopup {
  public:
    Ref<SaleBundle> bundle;
    static void Describe(Type<EventReinhardSkinFlashSaleScene>& t) {
        t.Base<SalePopup>();
        t.Field("bundle", &EventReinhardSkinFlashSaleScene::bundle);
        t.Action("OnClickBtnInfo", &EventReinhardSkinFlashSaleScene::OnClickBtnInfo);
    }

    void OnSet(const Data&) override {
        bundle->SetData(kReinhardSaleRules, 0);
        ShowTime(EventType::EventReinhardSkin);
    }

  private:
    void OnClickBtnInfo() {
        Popups::ShowPageOfText(LocalizeUtils::GetText("hero/hero_skin_14_2"),
                               LocalizeUtils::GetText("event/content_event_reinhard_skin_flash_sale"));
    }
};
REGISTER_COMPONENT(EventReinhardSkinFlashSaleScene);
