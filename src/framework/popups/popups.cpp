/*
 * Turns a request for a popup into the data its scene reads and hands both to the scene manager
 * through the local `Open`. Several methods share a scene and differ in what they fill in: the
 * questions all open `REQUIRE_POPUP`, both forms of `AskToBuy` open `REQUIRE_BUY_ITEM_POPUP`.
 * Answers arrive later through the callbacks in the data, while the two optional actions travel
 * beside it. `PriceLine` and `NotEnoughText` just build text and open nothing. Apart from the item
 * infos, which are remembered for the whole run, no state is kept here.
 */
#include "framework/popups/popups.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"

namespace {

void Open(std::string_view sceneName, Data data, Action onActive = {}, Action onDeactivated = {}) {
    // Copies the action into the delegate, because the popup may call it long after this function
    // has returned; an empty one becomes a default delegate.
    auto forController = [](const Action& action) {
        return action ? SSCallBackDelegate(nullptr, "popup", [action](SSController&) { action(); })
                      : SSCallBackDelegate();
    };
    SSSceneManager::Instance().PopUp(sceneName, std::move(data), forController(onActive),
                                     forController(onDeactivated));
}

}  // namespace

void Popups::ShowNotifyPopup(std::string text) {
    // Comes with every notice opened here, so `ShowNotifyError` and `ShowNotEnough` get it too and
    // need not call it themselves.
    OutcomeSound::Refused();
    Open(SceneNameConstants::NOTIFY_POPUP, std::move(text));
}

std::string Popups::NotEnoughText(const BaseItem& price, double held) {
    // What is held is rounded down, so that a shortage never looks like enough: 49.9 held against
    // a price of 50 gives 49 and 50, not 50 and 50. The price may be negative, as its sign is
    // dropped.
    const std::string lacking = LocalizeUtils::GetItemName(price, false) + " " +
                                *Wording::Fill("{0}/{1}", {std::floor(held), std::abs(price.quantity)});
    return LocalizeUtils::GetFormattedText(LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_ITEM, {lacking});
}

void Popups::ShowNotifyError() { ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_ERROR)); }

void Popups::ShowNotifyButtonPopup(std::string value, std::string title, std::string btnName,
                                   Callback<bool> callback, Action onActive, Action onDeactivated) {
    NotifyButtonPopupData data{std::move(title), std::move(btnName), std::move(value), std::move(callback)};
    Open(SceneNameConstants::NotifyButtonPopupScene, std::move(data), onActive, onDeactivated);
}

void Popups::ShowForceUpdatePopup(std::string value, std::string title, std::string btnName,
                                  Callback<bool> callback, Action onActive, Action onDeactivated) {
    NotifyButtonPopupData data{std::move(title), std::move(btnName), std::move(value), std::move(callback)};
    Open(SceneNameConstants::ForceUpdatePopupScene, std::move(data), onActive, onDeactivated);
}

void Popups::ShowLongText(std::string title, std::string value, Action onActive, Action onDeactivated) {
    // Text size, line spacing and the picture lines keep the defaults of `LongTextData`.
    LongTextData data{std::move(title), std::move(value)};
    Open(SceneNameConstants::NOTIFY_REQUIRE_POPUP, std::move(data), onActive, onDeactivated);
}

void Popups::ShowPageOfText(std::string title, std::string value) {
    LongTextData data{std::move(title), std::move(value)};
    Open(SceneNameConstants::NotifyRequireLargePopupScene, std::move(data));
}

void Popups::ShowQuestion(std::string question, Callback<bool> callback, std::string title,
                          std::string btnExitName, std::string btnOkName) {
    // The struct wants OK before exit, the parameters have them the other way round. The kind
    // stays `Plain`, with no items.
    QuestionData data{std::move(question), std::move(title), std::move(btnOkName), std::move(btnExitName),
                      std::move(callback)};
    Open(SceneNameConstants::REQUIRE_POPUP, std::move(data));
}

void Popups::Ask(QuestionKind kind, std::string question, Callback<bool> callback, std::string btnOkName,
                 std::vector<GiftItem> items) {
    // The two empty strings are the title and the exit button, which therefore get their usual
    // wording.
    QuestionData data{std::move(question), "",  std::move(btnOkName), "", std::move(callback),
                      std::move(items),    kind};
    Open(SceneNameConstants::REQUIRE_POPUP, std::move(data));
}

void Popups::AskAtPrice(std::string question, const BaseItem& price, std::vector<GiftItem> things,
                        Callback<bool> callback) {
    question += "\n" + PriceLine(price);
    // Must be read before `things` is moved into the data below. A single thing lends the popup
    // its name as title; with none or several the title is empty, and the usual one appears.
    std::string name = things.size() == 1 ? LocalizeUtils::GetItemName(things[0]) : "";
    QuestionData data{std::move(question), std::move(name),     "", "", std::move(callback),
                      std::move(things),   QuestionKind::Spends};
    Open(SceneNameConstants::REQUIRE_POPUP, std::move(data));
}

std::string Popups::PriceLine(const BaseItem& price, std::string_view text) {
    // The icon is written as a sprite tag by its name, so the price needs an item whose icon can
    // be found. A quantity of -50 is shown as 50.
    const std::string sum = fmt::format("<sprite={}> {}", PathUtils::GetIcon(price.type, price.id)->name,
                                        Wording::Number(std::abs(price.quantity)));
    return LocalizeUtils::GetFormattedText(text, {sum});
}

void Popups::AskForFasterBattle(Callback<bool> callback) {
    QuestionData data;
    data.details = LocalizeUtils::GetText(LocalizeKey::double_speed_ads);
    data.callback = std::move(callback);
    Open(SceneNameConstants::FASTER_BATTLE_QUESTION, std::move(data));
}

void Popups::AskToSignIn(Callback<bool> callback) {
    Open(SceneNameConstants::REQUIRE_POPUP_LOGIN, RequirePopLoginData{std::move(callback)});
}

void Popups::AskToBuy(std::string question, std::vector<GiftItem> items, Callback<bool> callback) {
    // The empty braces stand for `onNotAgainToday`, and `offersNotToday` keeps its false, so this
    // form never offers to stop asking.
    RequireBuyItemData data{std::move(question), std::move(callback), {}, std::move(items)};
    Open(SceneNameConstants::REQUIRE_BUY_ITEM_POPUP, std::move(data));
}

// What has no picture of its own: the one item is its price.
void Popups::AskToBuy(std::string question, const GiftItem& item, Callback<bool> callback,
                      Callback<bool> onNotAgainToday) {
    // Taken before the callback is moved away below, after which testing it would tell nothing
    // reliable. Without a second callback the offer not to ask again is left out.
    const bool canSkip = static_cast<bool>(onNotAgainToday);
    question += "\n" + PriceLine(item);
    RequireBuyItemData data{
        std::move(question), std::move(callback), std::move(onNotAgainToday), {}, canSkip};
    Open(SceneNameConstants::REQUIRE_BUY_ITEM_POPUP, std::move(data));
}

void Popups::ShowSelectItemPopup(Data data) { Open(SceneNameConstants::SELECT_ITEM_POPUP, std::move(data)); }
void Popups::ShowDetailItemShopPopup(Data data) {
    Open(SceneNameConstants::SHOP_DETAIL_ITEM, std::move(data));
}

void Popups::ShowGiftPopup(Data data, Action onActive, Action onDeactivated) {
    Open(SceneNameConstants::REWARD_GIFT_POPUP, std::move(data), onActive, onDeactivated);
}
void Popups::ShowGiftPopup(ItemType itemType, int id, int quantity) {
    ShowGiftPopup(BaseItem(id, quantity, itemType));
}

void Popups::OpenPopupInfoItem(const GiftItem& item, const Sprite* icon, std::string description) {
    static std::map<std::string, ItemInfoData> known;
    // The skin is part of the key, so two skins of one item keep separate entries. `try_emplace`
    // leaves an existing entry alone.
    auto [info, isNew] = known.try_emplace(item.GetKeyCheckSame() + "_" + std::to_string(item.idSkin));
    // Without a given icon the usual one is looked up, once per key. The sprite is kept as a bare
    // pointer, so it must live as long as the run.
    if (isNew) info->second = {item, icon ? icon : PathUtils::GetIcon(item, true)};
    // A copy, so that this call's description does not stay in the remembered entry and turn up
    // the next time.
    ItemInfoData shown = info->second;
    shown.description = std::move(description);
    Open(SceneNameConstants::ITEM_INFO_POPUP, std::move(shown));
}
