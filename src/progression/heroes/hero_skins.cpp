/*
 * Shows the looks of a hero, lets the player preview, wear and buy them, and lists the bonuses
 * they add. SetData gathers the hero's skins, fills the cards and chooses the worn one; a click on
 * a card runs the same HandleOnClick. The choice is kept in _heroSkinSelected, from which
 * ShowChosenSkin draws the picture, bonuses, figure and buttons. Purchases end in Equip, whose
 * event makes the hero room fill its open page again.
 */
#include "progression/heroes/hero_skins.h"

#include "battle/flow/game_play_utils.h"
#include "data/formulas/random_utils.h"
#include "data/home_settings.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/player_changed.h"
#include "data/records/shop.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_service.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/splash_art.h"
#include "player/base_user.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "shop/offers/hero_offers.h"
#include "shop/screen/shop_item.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(StatsUIView);
REGISTER_COMPONENT(BonusStatsUIView);
REGISTER_COMPONENT(SkinItemUI);
REGISTER_COMPONENT(HeroSkinList);
REGISTER_COMPONENT(ContentSkinHero);

static Accessory& PlayerAccessories() { return BaseUser::Instance().Accessories; }
// Owning and wearing go by hero and skinId together, while FindBundle goes by the skin's own id.
// The two kinds of number must not be mixed.
static bool IsOwned(const HeroSkinData& skin) {
    return PlayerAccessories().HasSkin(skin.heroId, skin.skinId);
}
static bool IsWorn(const HeroSkinData& skin) {
    return PlayerAccessories().GetSkinIdCurrent(skin.heroId) == skin.skinId;
}

// The row that sells it; none for the look that a hero comes with.
static const UnlockHeroSkinItemData* FindBundle(const HeroSkinData& skin) {
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        if (row->id == skin.id) return row;
    return nullptr;
}

static size_t RarityOf(const HeroSkinData& skin) {
    GiftItem look(skin.heroId, 1, ItemType::SkinHero);
    look.idSkin = skin.skinId;
    // A negative rarity is raised to 0 before the cast, which would otherwise turn -1 into a huge
    // index for the frames.
    return static_cast<size_t>(std::max(SkinRarity(look), 0));
}

// ---- what a look adds ----

void StatsUIView::Describe(Type<StatsUIView>& t) {
    t.Base<Component>();
    t.Field("textStatName", &StatsUIView::textStatName);
    t.Field("_statsValueText", &StatsUIView::_statsValueText);
}

void StatsUIView::ShowStats(const SkinBonus& stats) {
    textStatName->SetText(Wording::Named(LocalizeUtils::GetStatName(stats.type)));
    _statsValueText->SetText(GetStatsFormat(stats));
}

std::string StatsUIView::GetStatsFormat(const SkinBonus& stats) {
    return DescriptionUtils::GetBonusText(stats.type, stats.value);
}

void BonusStatsUIView::ShowBonusStats(const std::vector<StatsUIView::SkinBonus>& stats) {
    // A look without bonuses hides the whole list, and it comes back with the next look that has
    // some.
    Object().SetActive(!stats.empty());
    Fill<StatsUIView>(Object(), stats,
                      [](StatsUIView& line, const StatsUIView::SkinBonus& stat) { line.ShowStats(stat); });
}

// ---- the cards ----

void SkinItemUI::Describe(Type<SkinItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("_selectObject", &SkinItemUI::_selectObject);
    t.Field("equipGo", &SkinItemUI::equipGo);
    t.Field("heroIcon", &SkinItemUI::heroIcon);
    t.Field("frame", &SkinItemUI::frame);
    t.Field("frames", &SkinItemUI::frames);
}

void SkinItemUI::SetData(const HeroSkinData& skin, Callback<const HeroSkinData&> answer) {
    _heroSkin = skin;
    onClick = std::move(answer);
    Object().name = "SkinItem" + std::to_string(skin.skinId);
    heroIcon->sprite = Sprite::Find(PathUtils::HeroInfoIcon(skin.heroId, skin.skinId));
    // There must be a frame for each rarity that occurs, since at() throws when the list is too
    // short.
    frame->sprite = frames.at(RarityOf(skin));
    equipGo->SetActive(IsWorn(skin));
}

void SkinItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    onClick(_heroSkin);
}

void HeroSkinList::SetData(std::vector<HeroSkinData> skins,
                           const Callback<const HeroSkinData&>& onClickSkin) {
    // The vector was taken by value, so the caller's order stays as it was. Cards follow skinId
    // whatever the order of the table rows.
    std::ranges::sort(skins, {}, &HeroSkinData::skinId);
    _itemViews = Fill<SkinItemUI>(Object(), skins, [&](SkinItemUI& card, const HeroSkinData& skin) {
        card.SetData(skin, onClickSkin);
    });
}

void HeroSkinList::UpdateSelect(const HeroSkinData& skin) {
    // Comparing skinId is enough because the list holds the looks of a single hero; between heroes
    // the number may repeat.
    for (const Ref<SkinItemUI>& card : _itemViews) card->SetSelect(card->SkinId() == skin.skinId);
}

// ---- the page ----

void ContentSkinHero::Describe(Type<ContentSkinHero>& t) {
    t.Base<ITabContentHeroInfo>();
    t.Field("_heroList", &ContentSkinHero::_heroList);
    t.Field("_heroSkinList", &ContentSkinHero::_heroSkinList);
    t.Field("_splashArtImage", &ContentSkinHero::_splashArtImage);
    t.Field("_skinNameText", &ContentSkinHero::_skinNameText);
    t.Field("skinRarity", &ContentSkinHero::skinRarity);
    t.Field("_equipButton", &ContentSkinHero::_equipButton);
    t.Field("_buyButton", &ContentSkinHero::_buyButton);
    t.Field("buttonBuyTopaz", &ContentSkinHero::buttonBuyTopaz);
    t.Field("buttonEvent", &ContentSkinHero::buttonEvent);
    t.Field("_bonusStatsUIView", &ContentSkinHero::_bonusStatsUIView);
    t.Field("_priceText", &ContentSkinHero::_priceText);
    t.Field("topazPrice", &ContentSkinHero::topazPrice);
    t.Field("vipBonus", &ContentSkinHero::vipBonus);
    t.Field("skeletonGraphic", &ContentSkinHero::skeletonGraphic);
    t.Field("textRequireUnlock", &ContentSkinHero::textRequireUnlock);
    t.Field("textEquipped", &ContentSkinHero::textEquipped);
    t.Action("OnClickEquip", &ContentSkinHero::OnClickEquip);
    t.Action("OnClickBuy", &ContentSkinHero::OnClickBuy);
    t.Action("OnClickBuyTopaz", &ContentSkinHero::OnClickBuyTopaz);
    t.Action("HandleOnClickEvent", &ContentSkinHero::HandleOnClickEvent);
}

void ContentSkinHero::OnWake() { LatePurchases::Follow(this, &ContentSkinHero::ShowButtons); }

// He may be back from the shop, with the topaz that he lacked or with the look itself.
void ContentSkinHero::OnEnable() {
    ITabContentHeroInfo::OnEnable();
    ShowChosenSkin();
}

// Whoever leaves without buying sees the hero as he is.
void ContentSkinHero::OnDisable() {
    ITabContentHeroInfo::OnDisable();
    // PlayAttackNowAndThen sets its own next call, so without this it would go on for a page that
    // nobody sees.
    TimerService::Instance().CancelInvoke(this);
    if (_splashArtImage) _splashArtImage->SetData(heroId, PlayerAccessories().GetSkinIdCurrent(heroId));
}

std::vector<HeroSkinData> ContentSkinHero::GetHeroSkins(int heroId) {
    std::vector<HeroSkinData> skins;
    // The rows are copied, so the page and its cards can keep them without pointing into the
    // table.
    for (const auto* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>())
        if (skin->heroId == heroId) skins.push_back(*skin);
    return skins;
}

void ContentSkinHero::SetData(int id) {
    heroId = id;
    const std::vector<HeroSkinData> skins = GetHeroSkins(heroId);
    _heroSkinList->SetData(skins, {this, &ContentSkinHero::HandleOnClick});
    const auto worn = std::ranges::find_if(skins, IsWorn);
    HandleOnClick(worn != skins.end() ? *worn : HeroSkinData{.id = -1, .heroId = heroId});
}

void ContentSkinHero::HandleOnClick(const HeroSkinData& skin) {
    _heroSkinList->UpdateSelect(skin);
    // Stored before drawing, because ShowChosenSkin and ShowButtons take no arguments and read the
    // choice from here.
    _heroSkinSelected = skin;
    ShowChosenSkin();
}

std::vector<StatsUIView::SkinBonus> ContentSkinHero::GetBonusStats(const HeroSkinData& skin) {
    std::vector<StatsUIView::SkinBonus> stats;
    for (const auto& [stat, value] : skin.Bonuses()) stats.push_back({stat, value});
    return stats;
}

// Previews the look on the shared picture without wearing it; OnDisable puts the worn one back.
void ContentSkinHero::ShowChosenSkin() {
    _splashArtImage->SetData(heroId, _heroSkinSelected.skinId);
    _skinNameText->SetText(LocalizeUtils::GetHeroSkinName(heroId, _heroSkinSelected.skinId));
    _bonusStatsUIView->ShowBonusStats(GetBonusStats(_heroSkinSelected));
    ShowRaritySkin();
    ShowButtons();
}

void ContentSkinHero::ShowButtons() {
    const auto* bundle = FindBundle(_heroSkinSelected);
    const bool isOwned = IsOwned(_heroSkinSelected), isWorn = IsWorn(_heroSkinSelected);
    const bool isHeroThere = BaseUser::Instance().ProgressData.HasHero(heroId);
    // Only the first entry decides whether the look belongs to an event; the click on the button
    // later goes through all of them. An owned look is never treated as an event's, so its event
    // button goes away.
    const bool isOfEvent = !isOwned && bundle && !bundle->exclusiveEventType.empty() &&
                           static_cast<EventType>(bundle->exclusiveEventType[0]) != EventType::NONE;
    // Owned, of an event and for sale shut each other out, so the wear, event and buy buttons
    // cannot appear together. A look that is not owned and has no row, or a locked one outside an
    // event, shows none of them.
    const bool isForSale = !isOwned && bundle && !isOfEvent && !bundle->isLock;
    textRequireUnlock->SetActive(isOwned && !isHeroThere);
    textEquipped->SetActive(isWorn && isHeroThere);
    _equipButton->SetActive(isOwned && !isWorn && isHeroThere);
    buttonEvent->SetActive(isOfEvent);
    _buyButton->SetActive(isForSale);
    // A topaz price of 0 leaves just the store button. The row is read only after isForSale is
    // true, which implies that there is one.
    buttonBuyTopaz->SetActive(isForSale && bundle->topazPrice > 0);
    // From here on the row is used without a test, and it may be null for looks that are not for
    // sale.
    if (!isForSale) return;
    _priceText->SetText(IAPManager::Instance().GetPrice(*bundle));
    const BaseItem price(0, bundle->topazPrice, ItemType::Topaz);
    topazPrice->SetText(PriceText(price));
    PriceButton::Show(buttonBuyTopaz->Object(), price);
    vipBonus->SetData(bundle->vipPoint);
}

void ContentSkinHero::ShowRaritySkin() {
    const int skinId = _heroSkinSelected.skinId;
    const ContentSkinHeroItem& figures = *Settings<HomeSettings>().GetSkin(heroId);
    // The skinId serves as the index into the palettes, so each look needs an entry at its own
    // number; at() throws for one without.
    skeletonGraphic->SetFigure(figures.GetAsset(skinId), figures.palettes.at(static_cast<size_t>(skinId)));
    skeletonGraphic->Play(figures.IdleName, true);
    TimerService::Instance().Invoke(this, &ContentSkinHero::PlayAttackNowAndThen, 1);

    skinRarity->SetText(DescriptionUtils::GetRarityText(RarityOf(_heroSkinSelected)));
}

void ContentSkinHero::PlayAttackNowAndThen() {
    const ContentSkinHeroItem& figures = *Settings<HomeSettings>().GetSkin(heroId);
    skeletonGraphic->Play(figures.RollAttackClip(), false);
    // The idle clip is queued behind the attack, so the figure does not freeze on the last frame.
    // The next call is set after a random wait between 10 and 20, which keeps the attacks from
    // falling into a beat.
    skeletonGraphic->Queue(figures.IdleName, true);
    TimerService::Instance().Invoke(this, &ContentSkinHero::PlayAttackNowAndThen,
                                    RandomUtils::RangeFloat(10, 20, otherDice));
}

// ---- wearing and buying ----

// The store may answer when the player looks at another hero: the skin knows whose it is.
void ContentSkinHero::Equip(HeroSkinData skin) {
    // When the accessories refuse the look, nothing is saved or announced. The skin comes by value
    // because the event below can lead to SetData, which overwrites _heroSkinSelected; the copy is
    // not touched by that.
    if (!PlayerAccessories().SetSkinIdCurrent(skin.heroId, skin.skinId)) return;
    PlayerAccessories().QueueSave();
    PlayerChanged::Run();
    PostEvent(this, EventID::HeroChangeSkin, skin.heroId);
}

void ContentSkinHero::OnEquip() {
    PostEvent(this, EventID::ReloadHeroScene);
    _heroList->SelectHero(heroId);
}

void ContentSkinHero::Buy(const HeroSkinData& skin) {
    const auto* bundle = FindBundle(skin);
    if (!bundle || IsOwned(skin)) return ShowButtons();  // it may have arrived since they were shown
    // The skin is captured as a copy, since the choice on the page may have changed before the
    // store answers. It is put on only if its hero is owned; without him it is just kept, and the
    // buttons are drawn again in both cases.
    auto hear = [this, skin](bool isBought) {
        if (!isBought) return;
        if (BaseUser::Instance().ProgressData.HasHero(skin.heroId)) Equip(skin);
        ShowButtons();
    };
    ShopService::BuyAndAnswer(*bundle, {this, "Buy", hear});
}

void ContentSkinHero::BuyTopaz(const HeroSkinData& skin) {
    const auto* bundle = FindBundle(skin);
    if (!bundle || LatePurchases::TellIfPending(*bundle)) return;
    const BaseItem price(0, bundle->topazPrice, ItemType::Topaz);
    // Tested before the question, so nobody is asked about a price he cannot pay, and again in the
    // answer, because the topaz may be gone by then.
    if (!BaseUser::Instance().MoneyData.RequirePrice(price)) return;
    auto answer = [this, skin, price, gifts = bundle->RollGifts()](bool isSure) {
        // It may have come from the store while he was asked.
        if (!isSure || IsOwned(skin) || !BaseUser::Instance().MoneyData.RequirePrice(price)) return;
        RewardUtils::PayPrice(price, true, AnalyticsConstants::skin);
        RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::skin);
        Equip(skin);
    };
    Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_SKIN), price,
                       bundle->RollGifts(), {this, "BuyTopaz", answer});
}

static EventType GetExclusiveEventOpenType(const std::vector<int>& events) {
    // The first open event in the order of the list wins: if the first is closed and the second
    // open, the second is returned. NONE stands for an empty list as well as for one where all are
    // closed.
    for (int number : events) {
        const auto type = static_cast<EventType>(number);
        if (EventService::Instance().IsEventOpen(type, GamePlayUtils::CanOpenOffline(number))) return type;
    }
    return EventType::NONE;
}

void ContentSkinHero::HandleOnClickEvent() {
    const auto* bundle = FindBundle(_heroSkinSelected);
    if (!bundle) return;
    const EventType type = GetExclusiveEventOpenType(bundle->exclusiveEventType);
    // The button depends on the row and not on the calendar, so it can be clicked while no event
    // is open; then a notice takes the place of the journey.
    if (type == EventType::NONE)
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::event_only));
    EventService::GoToEvent(type);
}
