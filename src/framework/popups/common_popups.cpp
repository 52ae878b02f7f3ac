/*
 * Fills small popups from the records they are opened with and passes the player's answer back.
 * OnSet casts the record to its type, falling back to an empty one, and sizes the popup to its
 * words. Where there are buttons, a click usually just notes the answer and closes; the callback
 * runs from OnDisable or OnHide, so closing in another way is answered too. Every popup can be
 * filled again, which is why OnSet resets the state left from the last time.
 */
#include "framework/popups/common_popups.h"

#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "data/text/description_utils.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/video_sign.h"

REGISTER_COMPONENT(NotifyPopupScene);
REGISTER_COMPONENT(NotifyButtonPopupScene);
REGISTER_COMPONENT(ForceUpdatePopupScene);
REGISTER_COMPONENT(NotifyRequirePopupScene);
REGISTER_COMPONENT(RequirePopupScene);
REGISTER_COMPONENT(RequireBuyItemScene);
REGISTER_COMPONENT(ItemInfoScene);
REGISTER_COMPONENT(NewsFeedScene);

// An empty text in a record means "the usual one", so a caller cannot ask for a blank title or
// button this way.
static std::string TextOr(const std::string& text, std::string_view usualKey) {
    return text.empty() ? LocalizeUtils::GetText(usualKey) : text;
}

// ---- a line that closes itself ----

static constexpr float kNoticeMargin = 60;  // to each side of the screen

void NotifyPopupScene::Describe(Type<NotifyPopupScene>& t) {
    t.Base<SSController>();
    t.Field("lbText", &NotifyPopupScene::lbText);
    t.Field("imgBg", &NotifyPopupScene::imgBg);
    t.Action("Hide", &NotifyPopupScene::Hide);
}

// Measures the words unwrapped first, to learn how wide they want to be, and takes the height
// last, because it depends on both width and wrapping.
void NotifyPopupScene::OnSet(const Data& data) {
    TakesBackKey = true;
    lbText->SetText(data.GetOr<std::string>(""));
    // As large as its words; one line, unless that is wider than the screen.
    constexpr float kAround = 50, kNarrowest = 140;
    // On a screen 1280 wide this is 1160. Words of 400 need 450 and get a box of 450 on one line;
    // words of 1500 need 1550, get 1160 and wrap. The clamp needs a screen at least 260 wide, so
    // that the widest is not below the narrowest.
    const float widest = Canvas::ReferenceSize().x - 2 * kNoticeMargin;
    lbText->wraps = false;
    const float needed = lbText->PreferredSize().x + kAround;
    // The height of 0 stands until the wrapped text has been measured two lines below.
    imgBg->Object().SetSize({std::clamp(needed, kNarrowest, widest), 0});
    lbText->wraps = needed > widest;
    imgBg->Object().SetSize({imgBg->Object().Size().x, lbText->PreferredSize().y + kAround});
    // Ends the countdown of an earlier line, which would otherwise close this one too soon.
    StopAll();
    canHide = true;
    constexpr float kShortest = 2, kReadInASecond = 300;  // in units of the screen
    // Counts the full width, even beyond the screen, so wrapped text stays longer: 450 gives 1.5
    // seconds and is raised to 2, while 1550 gives a little over 5.
    Start(IEHide(std::max(kShortest, needed / kReadInASecond)));
}

// Both the countdown and the action "Hide" end here. The first one takes the flag, so Close is
// called once for each line shown.
void NotifyPopupScene::Hide() {
    if (std::exchange(canHide, false)) Close();
}

// Real time, so a line shown while the game stands still goes away as well.
Routine NotifyPopupScene::IEHide(float seconds) {
    co_await RealSeconds(seconds);
    Hide();
}

// ---- one button ----

void NotifyButtonPopupScene::Describe(Type<NotifyButtonPopupScene>& t) {
    t.Base<SSController>();
    t.Field("lbText", &NotifyButtonPopupScene::lbText);
    t.Field("titleLb", &NotifyButtonPopupScene::titleLb);
    t.Field("btnNameLb", &NotifyButtonPopupScene::btnNameLb);
    t.Action("OnClickBtn", &NotifyButtonPopupScene::OnClickBtn);
}
// The fields and the action come from the base. OnClickBtn is virtual, so the inherited action
// reaches the override of this class, which calls the callback and does not close.
void ForceUpdatePopupScene::Describe(Type<ForceUpdatePopupScene>& t) { t.Base<NotifyButtonPopupScene>(); }

void NotifyButtonPopupScene::OnSet(const Data& data) {
    auto given = data.GetOr<NotifyButtonPopupData>({});
    // No is the answer until the button is pressed, so a popup that closes by another way reports
    // false.
    isOk = false;
    callback = given.callback;
    titleLb->SetText(TextOr(given.Title, LocalizeKey::POPUP_TITLE_REQUIRE));
    btnNameLb->SetText(TextOr(given.ButtonName, LocalizeKey::BUTTON_OK));
    lbText->SetText(given.Content);
}

// Just notes the answer; OnDisable delivers it.
void NotifyButtonPopupScene::OnClickBtn() {
    isOk = true;
    Close();
}

// The callback is moved out of the member before it runs. If it opens this popup again, the new
// callback is stored in an empty member and is not wiped afterwards.
void NotifyButtonPopupScene::OnDisable() { std::exchange(callback, {})(isOk); }

// ---- a long text ----

void NotifyRequirePopupScene::Describe(Type<NotifyRequirePopupScene>& t) {
    t.Base<SSController>();
    t.Field("lbText", &NotifyRequirePopupScene::lbText);
    t.Field("titleLb", &NotifyRequirePopupScene::titleLb);
    t.Field("_scroll", &NotifyRequirePopupScene::_scroll);
}

// Height of a row that holds pictures, before the spacing the record adds.
static constexpr float kPicTextRow = 40;

// Puts a sprite tag in place of each "(plus)". The search goes on from where the tag was put in;
// the tag does not contain the word, so the loop comes to an end.
static std::string WithPictures(std::string text) {
    constexpr std::string_view kPlus = "(plus)";
    for (size_t at = text.find(kPlus); at != text.npos; at = text.find(kPlus, at))
        text.replace(at, kPlus.size(), "<sprite=UI/level_up>");
    return text;
}

void NotifyRequirePopupScene::OnSet(const Data& data) {
    auto given = data.GetOr<LongTextData>({});
    // Must not be zero for a text with pictures, as the line height is divided by it.
    const auto size = static_cast<float>(given.sizeTextContent);
    titleLb->SetText(TextOr(given.title, LocalizeKey::POPUP_TITLE_REQUIRE));
    lbText->size = size;
    // The line height is a multiple of the letter size. With letters of 32 and a spacing of 8, a
    // row of pictures gets (40 + 8) / 32 = 1.5; plain text takes the spacing of the record as it
    // is.
    lbText->lineHeight = given.isPicText ? (kPicTextRow + given.spaceItemPicText) / size : given.lineSpacing;
    lbText->SetText(given.isPicText ? WithPictures(Join(given.listContentPicText, "\n")) : given.content);
    SceneObject& body = lbText->Object();
    // The body grows to the whole text so that there is something to scroll, and so the scroll
    // position is set after it.
    body.SetSize({body.Size().x, lbText->PreferredSize().y});
    _scroll->SetNormalizedPosition({0, 1});
}

// ---- a question ----

void RequirePopupScene::Describe(Type<RequirePopupScene>& t) {
    t.Base<SSController>();
    t.Field("lbBtnExit", &RequirePopupScene::lbBtnExit);
    t.Field("lbBtnOk", &RequirePopupScene::lbBtnOk);
    t.Field("lbTitle", &RequirePopupScene::lbTitle);
    t.Field("lbContent", &RequirePopupScene::lbContent);
    t.Field("panel", &RequirePopupScene::panel);
    t.Field("isForVideo", &RequirePopupScene::isForVideo);
    t.Field("uiListItemView", &RequirePopupScene::uiListItemView);
    t.Action("OnClickOk", &RequirePopupScene::OnClickOk);
    t.Action("OnClickExit", &RequirePopupScene::OnClickExit);
}

void RequirePopupScene::OnSet(const Data& given) {
    // Empty stands for "not answered", which OnDisable tells apart from a pressed no.
    isOk.reset();
    data = given.GetOr<QuestionData>({});
    lbContent->SetText(data.details);
    lbTitle->SetText(TextOr(data.title, LocalizeKey::POPUP_TITLE_QUESTION));
    lbBtnExit->SetText(TextOr(data.btnExitName, LocalizeKey::NO_NAME));
    // An offer of a video has its own wording, and btnOkName is not looked at.
    lbBtnOk->SetText(isForVideo ? VideoSign::Before(LocalizeUtils::GetText(LocalizeKey::WATCH_VIDEO_ADS))
                                : TextOr(data.btnOkName, LocalizeKey::YES_NAME));
    // The label has to lie inside a button, here and for the exit below, since what is found is
    // used without a check.
    auto& yes = *lbBtnOk->Object().GetInParents<Button>();
    yes.isCostly = data.kind != QuestionKind::Plain;
    // The video look comes before the red one, so an offer of a video that also loses something is
    // not red, though it still counts as costly. The exit turns green only beside a video and with
    // a name of its own.
    ButtonLook::Dress(yes.Object(), isForVideo                         ? VideoSign::ButtonTemplate()
                                    : data.kind == QuestionKind::Loses ? "ButtonRed"
                                                                       : "ButtonGreen");
    ButtonLook::Dress(lbBtnExit->Object().GetInParents<Button>()->Object(),
                      isForVideo && !data.btnExitName.empty() ? "ButtonGreen" : "ButtonBlue");
    // Room for what is asked, and some between it and the answers.
    SceneObject& text = lbContent->Object();
    // Moving the text down by half of what it grows keeps its upper edge in place, if it is
    // positioned by its middle. From 120 to 200 it moves down 40; a shorter text later takes it
    // from 200 to 120 and up 40 again, so repeated openings do not drift.
    const float height = std::max(lbContent->PreferredSize().y + 28, 120.0f);
    RectLayout layout = text.Layout();
    layout.position.y -= (height - layout.size.y) / 2;
    layout.size.y = height;
    text.SetLayout(layout);
    // The list and the panel are optional: a layout may leave either out.
    if (uiListItemView) uiListItemView->ShowItems(data.items);
    // Items take 130 more: a text 200 high gives a panel of 380 without them and 510 with them.
    if (panel) panel->SetSize({panel->Size().x, height + (data.items.empty() ? 180.0f : 310.0f)});
}

void RequirePopupScene::OnClickBtn(bool ok) {
    isOk = ok;
    Close();
}

// The record is moved out first, so a callback may open this popup again without its new record
// being cleared.
void RequirePopupScene::OnDisable() {
    const QuestionData asked = std::exchange(data, {});
    // A pressed button sends its answer to the callback. Without one, neither is called if the
    // record has it; if not, the callback hears false.
    isOk || !asked.neither ? asked.callback(isOk.value_or(false)) : asked.neither();
}

// ---- buying ----

void RequireBuyItemScene::Describe(Type<RequireBuyItemScene>& t) {
    t.Base<SSController>();
    t.Field("RequireLb", &RequireBuyItemScene::RequireLb);
    t.Field("layout", &RequireBuyItemScene::layout);
    t.Field("notTodayGo", &RequireBuyItemScene::notTodayGo);
    t.Field("notTodayTick", &RequireBuyItemScene::notTodayTick);
    t.Action("OnClickOk", &RequireBuyItemScene::OnClickOk);
    t.Action("OnClickExit", &RequireBuyItemScene::OnClickExit);
    t.Action("ToggleNotToday", &RequireBuyItemScene::ToggleNotToday);
}

// Things that have nothing to show are switched off, since a reused popup still has them from the
// last record.
void RequireBuyItemScene::OnSet(const Data& given) {
    isOk = false;
    data = given.GetOr<RequireBuyItemData>({});
    RequireLb->SetText(data.require);
    layout->ShowItems(data.items);
    layout->Object().SetActive(!data.items.empty());
    // The layout must contain an object of this name.
    SceneObject& panel = *Object().FindByName("panel");
    // The lower panel is used when there are neither items nor the offer not to ask again; either
    // of them needs the taller one.
    panel.SetSize({panel.Size().x, data.items.empty() && !data.offersNotToday ? 300.0f : 430.0f});
    notTodayGo->SetActive(data.offersNotToday);
    notTodayTick->SetActive(false);
}

void RequireBuyItemScene::OnClickBtn(bool ok) {
    isOk = ok;
    Close();
}

// Tells the answer first and the tick second, whichever button was pressed. The tick's own state
// is read, and OnSet has cleared it, so it is false where the choice was not offered.
void RequireBuyItemScene::OnHide() {
    std::exchange(data.callback, {})(isOk);
    std::exchange(data.onNotAgainToday, {})(notTodayTick->IsSelfActive());
}

// ---- an item ----

void ItemInfoScene::Describe(Type<ItemInfoScene>& t) {
    t.Base<SSController>();
    t.Field("nameTxt", &ItemInfoScene::nameTxt);
    t.Field("descriptionTxt", &ItemInfoScene::descriptionTxt);
    t.Field("itemImg", &ItemInfoScene::itemImg);
    t.Field("typeTxt", &ItemInfoScene::typeTxt);
    t.Field("frame", &ItemInfoScene::frame);
    t.Field("_frameItemPieceHero", &ItemInfoScene::_frameItemPieceHero);
    t.Field("_spriteNormalPieceHero", &ItemInfoScene::_spriteNormalPieceHero);
    t.Field("_spriteRandomPieceHero", &ItemInfoScene::_spriteRandomPieceHero);
}

// Chooses the key of the line that names the kind of a special item; whatever is not listed counts
// as a rune.
static std::string_view KindOf(SpecialItemType item) {
    switch (item) {
        case SpecialItemType::SelectedHero:
        case SpecialItemType::SelectedHeroLevel20:
            return "items/type_hero";
        case SpecialItemType::ItemPack:
            return "items/type_power";
        case SpecialItemType::SecretChest:
        case SpecialItemType::SelectedSkin:
        case SpecialItemType::SelectedHeroPiece:
        case SpecialItemType::SelectedBronzeHammer:
        case SpecialItemType::SelectedSilverHammer:
        case SpecialItemType::SelectedGodHammer:
            return "items/type";
        default:
            return "items/type_rune";
    }
}

// A custom item carries its special kind in its id, so the choice passes to the overload above.
// Unlike there, what is not listed gets the general line.
static std::string_view KindOf(const BaseItem& item) {
    switch (item.type) {
        case ItemType::Hero:
        case ItemType::HeroLevel20:
        case ItemType::HeroSelectedSpecial:
            return "items/type_hero";
        case ItemType::UnlockTowerPurple:
            return "items/type_tower";
        case ItemType::Power:
            return "items/type_power";
        case ItemType::Rune:
            return "items/type_rune";
        case ItemType::CustomItem:
            return KindOf(static_cast<SpecialItemType>(item.id));
        default:
            return "items/type";
    }
}

void ItemInfoScene::OnSet(const Data& data) {
    auto given = data.GetOr<ItemInfoData>({});
    // A copy to work on: the id changed below also decides the frame, the name and the description
    // further down.
    GiftItem item = given.baseItem;
    itemImg->sprite = given.itemSpr;
    switch (item.type) {
        case ItemType::Ruby:
        case ItemType::Topaz:
        case ItemType::RuneKey:
        case ItemType::Mileage:
        case ItemType::CampaignEnergy:
        case ItemType::Stamina:
            item.id = 0;  // one text for all of them
            break;
        default:
            break;
    }
    const bool isPiece = item.type == ItemType::PieceHero;
    _frameItemPieceHero->Object().SetActive(isPiece);
    // A negative id stands for a piece of a random hero. That one keeps the picture of the record,
    // while a piece of a known hero shows the hero's icon instead.
    _frameItemPieceHero->sprite = item.id < 0 ? _spriteRandomPieceHero : _spriteNormalPieceHero;
    if (isPiece && item.id >= 0) itemImg->sprite = PathUtils::GetIcon(ItemType::Hero, item.id, 0, true);
    frame->sprite = PathUtils::ItemFrame(item);
    // Below zero means that the item has no rarity to show, so its kind is named. The check also
    // comes before the cast to an unsigned number.
    const int rarity = SkinRarity(item);
    typeTxt->SetText(rarity < 0 ? std::string(KindOf(item))
                                : DescriptionUtils::GetRarityText(static_cast<size_t>(rarity)));
    descriptionTxt->SetText(given.description.empty() ? LocalizeUtils::GetItemDescription(item)
                                                      : given.description);
    nameTxt->SetText(LocalizeUtils::GetItemName(item));
}

// ---- news ----

void NewsFeedScene::Describe(Type<NewsFeedScene>& t) {
    t.Base<SSController>();
    t.Field("lb", &NewsFeedScene::lb);
    t.Field("empty", &NewsFeedScene::empty);
}

// Starts unseen, so the text does not flash up before OnShow fades it in.
void NewsFeedScene::OnEnable() { lb->color.a = 0; }
// The record is not used: the news is a text of the chosen language, and an empty one switches on
// the object for "none".
void NewsFeedScene::OnSet(const Data&) {
    const std::string news = LocalizeUtils::GetText(LocalizeKey::NEWS_FEED);
    lb->SetText(news);
    empty->SetActive(news.empty());
    SceneObject& body = lb->Object();
    body.SetSize({body.Size().x, lb->PreferredSize().y});
}
void NewsFeedScene::OnShow() { Fade(1); }
void NewsFeedScene::HideContents() { Fade(0); }

// Stops a fade still under way and starts from the alpha reached so far, so turning round halfway
// does not jump: hidden at 0.4, it goes from 0.4 to 0 within a second. The lambda holds the label
// itself and not the popup.
void NewsFeedScene::Fade(float alpha) {
    Ref<Label> text = lb;
    Tween::Stop(text->Object());
    Tween::Value(text->Object(), text->color.a, alpha, 1, [text](float a) { text->color.a = a; }).RealTime();
}
