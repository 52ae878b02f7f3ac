// The summer games: six bundles, quests all over the game, and three swimsuits for one price.
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_end.h"
#include "events/event_service.h"
#include "events/festivals/quest_sale.h"
#include "framework/popups/popups.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/splash_art.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/reward_picker.h"
#include "shop/screen/shop_item.h"
#include "shop/store/shop_service.h"

// Sets up the summer event: a QuestSale object for its quests and bundles, the rows that bring it
// to the map and settle it at the end, and a screen with an extra offer of hero skins. The rows
// are built from SummerQuestSale as the statics are set up, so it has to stand before them. The
// skin offer is a component of its own, which the scene refreshes along with the quest badge. It
// reads its pack from a table and the player's skins from his account each time, and keeps no copy
// of either.
QuestSale SummerQuestSale{
    .scene = SceneNameConstants::EVENT_SUMMER,
    .questTable = TableKind::QuestEventSummer,
    .questSource = "event_summer_quest",
    .bundles = {.event = EventType::EventSummer,
                .table = TableKind::FlashSaleEventSummer,
                .purchases =
                    [](int index) {
                        return BaseUser::Instance().EventData.eventSummerData.QuantityBundlePurchased(index);
                    },
                .runes =
                    [] {
                        return RewardPicker::RunesBut({RuneType::Jupiter, RuneType::Asura});
                    }}};

static const FeatureRow<WorldMapOffer> kSummerOffer(SummerQuestSale.MapButton(
    {.order = 12, .button = "SummerButton", .icon = "Events/sign_summer", .text = "event/summer_title"}));

// Whatever is complete but unclaimed is marked and paid when this function is called, under the
// event's title.
static const FeatureRow<EventEnd> kSummerEnd{
    {EventType::EventSummer, [] { return SummerQuestSale.GiveUnclaimed("event/summer_title"); }}};

static const FeatureRow<WorldMapPopup> kSummerPopup{SummerQuestSale.MapPopup(10)};

// A hero in his swimsuit.
class SummerSkinCard final : public Component {
  public:
    Ref<UISplashArtHero> figure;
    Ref<Label> heroName, skinName;
    static void Describe(Type<SummerSkinCard>& t) {
        t.Base<Component>();
        t.Field("figure", &SummerSkinCard::figure);
        t.Field("heroName", &SummerSkinCard::heroName);
        t.Field("skinName", &SummerSkinCard::skinName);
    }

    void SetData(const BaseItem& skin) {
        // The item's type tells the hero and its id tells which of his skins it is, so both are
        // needed for the picture and the name.
        const int hero = static_cast<int>(GetHeroType(skin.type));
        figure->SetData(hero, skin.id);
        heroName->SetText(LocalizeUtils::GetHeroName(hero));
        skinName->SetText(LocalizeUtils::GetHeroSkinName(hero, skin.id));
    }
};
REGISTER_COMPONENT(SummerSkinCard);

// The pack is only for a player who has none of its looks.
class ContentSaleSkinSummerEvent final : public Component {
  public:
    Ref<SceneObject> skins;  // its first child is their model
    Ref<Label> _textPrice, _textSale;
    Ref<Button> _btnBuy;
    Ref<VipBonusUI> vipBonus;
    static void Describe(Type<ContentSaleSkinSummerEvent>& t) {
        using Self = ContentSaleSkinSummerEvent;
        t.Base<Component>();
        t.Field("skins", &Self::skins);
        t.Field("_textPrice", &Self::_textPrice);
        t.Field("_textSale", &Self::_textSale);
        t.Field("_btnBuy", &Self::_btnBuy);
        t.Field("vipBonus", &Self::vipBonus);
        t.Action("OnClickBtnBuy", &Self::OnClickBtnBuy);
    }

    // Without a pack in the table nothing is filled. The return has to come first, because Skins
    // and the price read through Pack() without checking it.
    void SetData() {
        const SaleBundleItemData* pack = Pack();
        if (!pack) return;
        Fill<SummerSkinCard>(*skins, Skins(),
                             [](SummerSkinCard& card, const BaseItem& skin) { card.SetData(skin); });
        _textSale->SetText("-" + Wording::Percent(pack->bonus));
        vipBonus->SetData(pack->vipPoint);
        SetStateButtonBuy(!IsUserOwnerSkin());
    }

  private:
    // Only the first row of the table is on sale, and an empty table gives null.
    static const SaleBundleItemData* Pack() {
        const auto& packs = BaseData::Instance().GetTableRows<TableKind::SaleSkinEventSummer>();
        return packs.empty() ? nullptr : packs.front();
    }
    // Other items in the pack get no card and do not count as owned looks. Call it only when
    // Pack() is not null.
    static std::vector<BaseItem> Skins() {
        std::vector<BaseItem> looks;
        for (const BaseItem& item : Pack()->itemList)
            if (IsTypeHeroSkin(item.type)) looks.push_back(item);
        return looks;
    }
    static bool CheckOwnedSkin(const BaseItem& skin) {
        return BaseUser::Instance().Accessories.HasSkin(GetHeroType(skin.type), skin.id);
    }
    // One owned skin is enough: a player with one look of three cannot buy the pack.
    static bool IsUserOwnerSkin() { return std::ranges::any_of(Skins(), CheckOwnedSkin); }

    // When it cannot be bought, the price gives way to the word for owned, and the bonus and the
    // discount disappear. The discount is hidden by its parent, so that what surrounds the label
    // goes too.
    void SetStateButtonBuy(bool isCanBuy) {
        _btnBuy->isInteractable = isCanBuy;
        vipBonus->SetActive(isCanBuy);
        _textSale->Object().Parent()->SetActive(isCanBuy);
        _textPrice->SetText(isCanBuy ? IAPManager::Instance().GetPrice(*Pack())
                                     : LocalizeUtils::GetText(LocalizeKey::OWNED));
    }

    void OnClickBtnBuy() {
        // The pack is checked first, as the lines below read through it. The event may have ended
        // while the screen stood open, and RequireEventOn then tells the player.
        if (!Pack() || !EventService::RequireEventOn(EventType::EventSummer)) return;
        // Asked again at the touch, since he may have gained one of the looks after the button was
        // last set.
        if (IsUserOwnerSkin())
            return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::KEY_OWNER_SKIN));
        ShopService::Buy(*Pack(), {this, &ContentSaleSkinSummerEvent::OnBought});
    }
    // A purchase that did not go through leaves the button as it was, so he can try again. After a
    // good one the pack is closed at once, without asking for the skins again.
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
        if (!isBought) return;
        Popups::ShowGiftPopup(gifts);
        SetStateButtonBuy(false);
    }
};
REGISTER_COMPONENT(ContentSaleSkinSummerEvent);

class EventSummerScene final : public QuestSaleScene {
  public:
    Ref<ContentSaleSkinSummerEvent> _contentSkinSale;
    EventSummerScene()
        : QuestSaleScene(SummerQuestSale, "event/summer_bundle_{0}", "Events/summer_bundle_{0}") {}
    static void Describe(Type<EventSummerScene>& t) {
        t.Base<QuestSaleScene>();
        t.Field("_contentSkinSale", &EventSummerScene::_contentSkinSale);
    }

  private:
    // Runs when the screen is set and after a bundle is bought, so the skin offer is renewed at
    // both moments. A claimed quest calls ShowOrHideBadge directly and does not come through here.
    void UpdateBadge() override {
        QuestSaleScene::UpdateBadge();
        _contentSkinSale->SetData();
    }
};
REGISTER_COMPONENT(EventSummerScene);

// ---- nobody uses these names at present ----
using ContentFlashSale = EventSummerScene;
using ScrollContentEventQuestSummer = EventSummerScene;
