// The colosseum's exchange: its coins buy pieces of heroes, and looks.
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/player_changed.h"
#include "data/records/colosseum.h"
#include "data/records/gift_tables.h"
#include "data/text/localize_utils.h"
#include "engine/scene/scene_file.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_controller.h"
#include "modes/colosseum/shops/badges.h"
#include "modes/shared/exchange.h"
#include "player/base_user.h"
#include "rewards/sale_goods.h"
#include "shop/screen/shop_item.h"

// What the shared exchange needs to know about this mode. The functions look up the player's
// record on each call, so nothing is read while statics are being built.
static const ModeCoins kColosseumCoins{
    .type = ItemType::ColosseumCurrency,
    .source = AnalyticsConstants::colosseum_exchange,
    .videoSource = AnalyticsConstants::colosseum_exchange_ads,
    .placement = AdsPlacementType::Colosseum,
    .videosToday = [] { return BaseUser::Instance().ColosseumUserData.NumCountWatchVideo(); },
    .countVideo = [] { BaseUser::Instance().ColosseumUserData.AddWatchedVideo(); },
    .changed = [] { NotifyColosseum::Push(ColosseumBadge::Exchange); }};

// Every share is added to the record first; then one popup shows them all together.
static void HandPieces(const std::vector<GiftItem>& shares) {
    for (const GiftItem& share : shares)
        BaseUser::Instance().ColosseumUserData.AddHeroPieces(share.id, share.quantity);
    Popups::ShowGiftPopup(shares);
}

// GetGiftRandom draws the shares, and HandPieces hands them over just as it does for pieces bought
// through the picker.
void RandomPiecesHero::GivePieces(int quantityPieces, int numHeroes, ItemType itemType) {
    HandPieces(GetGiftRandom(quantityPieces, numHeroes, itemType));
}

// Pieces of one hero or of any, or a look.
class ItemExchange final : public BaseItemExchange {
  public:
    int _maxQuantityPiece = 1;  // in units

    static void Describe(Type<ItemExchange>& t) {
        t.Base<BaseItemExchange>();
        t.Field("_maxQuantityPiece", &ItemExchange::_maxQuantityPiece);
    }

    void SetData(const ExchangeItemData& row, CanvasChooseQuantity* quantityPicker) {
        // The row's first item names the hero, while quantity and type come from the row itself. A
        // row with an empty item list makes at() throw.
        GiftItem thing(row.ItemsData.at(0).id, row.quantity, row.type);
        thing.idSkin = row.idSkinHero;
        _price = row.priceItem;
        picker = quantityPicker;
        Show(thing, TitleOf(thing));
        ShowPrice({0, _price, kColosseumCoins.type});
        // Comes last because it may hide the price label that has just been filled.
        SetStateOwner();
    }

    // Coins for the whole price are required before anything opens. A look and random pieces are
    // then sold as they stand, after a question; pieces of a named hero go to the picker, where
    // the quantity is chosen. A negative id stands for random heroes.
    void OnClickBtnExchangeItem() override {
        if (!kColosseumCoins.RequireCoins(_price)) return;
        if (item.type == ItemType::SkinHero)
            Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_SKIN),
                               {0, _price, kColosseumCoins.type}, {item},
                               {this, &ItemExchange::ExchangeSkin});
        else if (item.id < 0)
            Popups::AskAtPrice(LocalizeUtils::GetFormattedText(LocalizeKey::KEY_REQUIRE_EXCHANGE_RANDOM_PIECE,
                                                               {item.quantity}),
                               {0, _price, kColosseumCoins.type}, {item},
                               {this, &ItemExchange::ExchangeRandom});
        else
            picker->Show(kColosseumCoins, item, TitleOf(item), PriceOfUnit(), _maxQuantityPiece,
                         [](const GiftItem& pieces) { HandPieces({pieces}); });
    }

  private:
    // Knows looks and hero pieces. Another type is logged as an error and gets no title, so a new
    // kind of goods needs a branch here.
    static std::string TitleOf(const GiftItem& thing) {
        if (thing.type == ItemType::SkinHero) return LocalizeUtils::GetItemName(thing);
        if (thing.type != ItemType::PieceHero) {
            Log::Error("The item " + ToText(thing.type) + " hasn't logic yet, Update Please!!!");
            Log::Error("Text package hasn't localize yet");
            return "";
        }
        if (thing.id < 0) return LocalizeUtils::GetText(LocalizeKey::COLOSSEUM_RANDOM_PIECE);
        return LocalizeUtils::GetFormattedText(LocalizeKey::COLOSSEUM_HERO_PIECE,
                                               {LocalizeUtils::GetHeroName(thing.id)});
    }

    // A piece costs whole coins, rounded down; but it is never free.
    int PriceOfUnit() const {
        // Whole-number division, so quantity must not be 0. A price of 250 for 100 pieces makes 2
        // per piece, and the result is 200. A price of 50 for 100 pieces would make 0 per piece,
        // so the full 50 is asked instead.
        const int priceCoinPerAPiece = _price / item.quantity;
        return priceCoinPerAPiece > 0 ? priceCoinPerAPiece * item.quantity : _price;
    }

    bool IsOwned() const {
        return item.type == ItemType::SkinHero &&
               BaseUser::Instance().Accessories.HasSkin(item.id, item.idSkin);
    }

    // Closes the card when the look is owned or the pieces have no more use. Random pieces count
    // as complete when no hero is left who could use any. In other cases the card is not touched.
    void SetStateOwner() {
        const bool isComplete = item.type == ItemType::PieceHero &&
                                (item.id < 0 ? RandomPiecesHero::HeroesWithUse(SaleGoods::kAllHeroes).empty()
                                             : RandomPiecesHero::IsComplete(item.id));
        if (!IsOwned() && !isComplete) return;
        // The button is found upwards from its price label, so the label has to stay somewhere
        // inside it.
        Button& button = *_textPrice->Object().GetInParents<Button>();
        button.isInteractable = false;
        SceneObject& words = FindTemplate("Colosseum/UI/textOwner")->Instantiate(button.Object());
        words.name = "owned";
        // An owned look keeps the words of the template; a complete hero gets others.
        if (isComplete) words.Get<Label>()->SetText("hero/complete");
        _textPrice->Object().SetActive(false);
    }

    void ExchangeSkin(bool isSure) {
        // The order matters: Pay stands last, so coins are taken after a yes and for a look not
        // yet owned. The check for ownership also keeps a second answer from paying again or
        // adding the words twice.
        if (!isSure || IsOwned() || !kColosseumCoins.Pay(_price)) return;
        Accessory& worn = BaseUser::Instance().Accessories;
        // The look must be in the record before SetStateOwner runs, since that asks the record
        // whether it is owned.
        worn.AddHeroSkin(item.id, item.idSkin);
        worn.QueueSave();
        PlayerChanged::Run();
        SetStateOwner();
        Popups::ShowGiftPopup(item);
    }

    void ExchangeRandom(bool isSure) {
        // Pay is reached after a yes and must succeed before any pieces are drawn.
        if (isSure && kColosseumCoins.Pay(_price))
            RandomPiecesHero::GivePieces(item.quantity, SaleGoods::kAllHeroes, item.type);
    }

    int _price = 0;
    Ref<CanvasChooseQuantity> picker;
};
REGISTER_COMPONENT(ItemExchange);

class ColosseumExchange final : public SSController {
  public:
    Ref<ExchangeCards> content;
    Ref<CanvasChooseQuantity> picker;

    static void Describe(Type<ColosseumExchange>& t) {
        t.Base<SSController>();
        t.Field("content", &ColosseumExchange::content);
        t.Field("picker", &ColosseumExchange::picker);
    }

    void OnSet(const Data&) override {
        content->Create<ItemExchange>(
            kColosseumCoins, BaseData::Instance().GetTableRows<TableKind::ColosseumExchange>(), picker.Get());
    }
    // The back key goes to the picker, and its answer is passed on as it is.
    bool HandleBackKey() override { return picker->Dismiss(); }
};
REGISTER_COMPONENT(ColosseumExchange);

// ---- nobody uses these names at present ----
using StateOwnerItemExchange = ItemExchange;
