/*
 * Fills the widget for one reward or price from an item. An item takes one of three shapes:
 * without `image` the label alone speaks, with `description` some kinds become a sentence, and the
 * rest get a picture, a frame and a number. `SetData` makes that choice, `SetPrice` runs it and
 * then writes its own number, and `SetTournamentSeasonReward` goes its own way with a sprite from
 * the caller. A widget can be filled again and again, so `SetData` switches the pieces both on and
 * off.
 */
#include "framework/widgets/reward_item_ui.h"

#include <fmt/format.h>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/text/string_utils.h"
#include "framework/widgets/item_info_button.h"

REGISTER_COMPONENT(RewardItemUI);

void RewardItemUI::Describe(Type<RewardItemUI>& t) {
    t.Base<Component>();
    t.Field("image", &RewardItemUI::image);
    t.Field("frame", &RewardItemUI::frame);
    t.Field("lbQuantity", &RewardItemUI::lbQuantity);
    t.Field("description", &RewardItemUI::description);
    t.Field("isChangeIcon", &RewardItemUI::isChangeIcon);
}

// The name of the icon goes into a sprite tag in front of the number. The sign is dropped, so -50
// and 50 read the same.
std::string PriceText(const BaseItem& price) {
    return fmt::format("<sprite={}> {}", PathUtils::GetIcon(price.type, 0, 0, true)->name,
                       Wording::Number(std::abs(price.quantity)));
}

// Empty for what has a picture and a number.
static std::string SentenceFor(const BaseItem& item) {
    // Both helpers look the key up at once, so the result is finished text and not a key. `with`
    // puts the value behind the words, whatever the language; where the number has to stand inside
    // the sentence, the cases below use a format instead.
    auto text = [](std::string_view key) { return LocalizeUtils::GetText(key); };
    auto with = [&text](std::string_view key, const std::string& value) { return text(key) + " " + value; };
    const std::string quantity = Wording::Number(item.quantity);
    switch (item.type) {
        case ItemType::SaleBundle:
        case ItemType::StarterPack:
        case ItemType::ExpertPack:
            // The bundle is named by its id, not by its quantity.
            return with(LocalizeKey::REWARD_UNLOCK_BUNDLE, std::to_string(item.id));
        case ItemType::CrystalMineLevel:
            return with(LocalizeKey::REWARD_LEVEL_UP_CRYSTAL_MINE_TO, quantity);
        case ItemType::UpLevelHero:
            return with(LocalizeKey::REWARD_LEVEL_UP, LocalizeUtils::GetHeroName(item.id));
        case ItemType::Hero:
            return with(LocalizeKey::REWARD_UNLOCK, LocalizeUtils::GetHeroName(item.id));
        case ItemType::UnlockEncyclopedia:
            return text(LocalizeKey::REWARD_UNLOCK_ENCYCLOPEDIA);
        case ItemType::Rune:
            return LocalizeUtils::GetFormattedText(LocalizeKey::REWARD_ADD_RUNE_FORMAT, {item.quantity});
        case ItemType::TournamentEnergy:
        case ItemType::DailyDungeonTopazEnergy:
            return LocalizeUtils::GetFormattedText(LocalizeKey::REWARD_ENERGY_FORMAT, {item.quantity});
        case ItemType::UnlockMap:
            // Map ids count from 0 and players from 1: id 0 is shown as 1, id 4 as 5.
            return with(LocalizeKey::REWARD_UNLOCK_MAP, std::to_string(item.id + 1));
        case ItemType::UnlockMapTo:
            return with(LocalizeKey::REWARD_UNLOCK_TO_MAP, std::to_string(item.id + 1));
        case ItemType::RuneResetTimeFree:
            return text(LocalizeKey::REWARD_RESET_FREE_RUNE);
        case ItemType::RuneClearAll:
            return text(LocalizeKey::REWARD_CLEAR_ALL_RUNE);
        case ItemType::Invest:
            return text(LocalizeKey::REWARD_UNLOCK_ARRYNS_GIFT);
        case ItemType::Vip:
            return with(LocalizeKey::REWARD_UNLOCK_VIP, quantity);
        case ItemType::ResetNewDay:
            return text(LocalizeKey::REWARD_RESET_NEW_DAY);
        case ItemType::CrystalMineStorage:
            return with(LocalizeKey::REWARD_FILL_CRYSTAL_MINE, quantity);
        case ItemType::ResetBackupRestore:
            return text(LocalizeKey::REWARD_RESET_BACKUP_RESTORE_LIMIT);
        case ItemType::ClearData:
            return text(LocalizeKey::REWARD_CLEAR_DATA);
        case ItemType::UnlockTowerPurple:
            return text(LocalizeKey::REWARD_UNLOCK_TOWER);
        case ItemType::UnlockLog:
            return "unlock log";
        // An empty sentence is the signal to `SetData` to show picture and number. A new kind that
        // has no picture needs its own case here.
        default:
            return "";
    }
}

// Without `image` only the label is written, and description, frame and info button stay as they
// were.
void RewardItemUI::SetData(const GiftItem& item) {
    if (!image)  // a video is watched, not counted, and has its sign from the button
        return lbQuantity->SetText(
            item.type == ItemType::RewardVideo ? std::string(LocalizeKey::WATCH_VIDEO_ADS) : PriceText(item));
    // Only a widget with a description asks for a sentence; without one the same item falls
    // through to its icon.
    const std::string sentence = description ? SentenceFor(item) : "";
    if (description) description->SetText(sentence);
    // Picture and number are visible exactly when there is no sentence. Setting both each time
    // brings them back when a widget that held a sentence gets a thing.
    image->Object().SetActive(sentence.empty());
    lbQuantity->Object().SetActive(sentence.empty());
    auto* info = Get<ItemInfoButton>();
    // This comes before the early return, because an item shown as a sentence gets no new data for
    // its info button.
    if (info) info->Clear();
    if (!sentence.empty()) return;
    if (info) info->SetData(item, image.Get());
    if (isChangeIcon) image->sprite = PathUtils::GetIcon(item);
    if (frame) frame->sprite = PathUtils::ItemFrame(item);
    lbQuantity->SetText(StringUtils::NumberOfThings(item.quantity));
}

void RewardItemUI::SetPrice(const GiftItem& price) {
    SetData(price);
    const int sum = std::abs(price.quantity);
    // This replaces what `SetData` wrote, so it must come after it. A price of -1 becomes 1 here
    // and stays visible; 0 hides the whole object.
    lbQuantity->SetText(Wording::Number(sum));
    SetActive(sum > 0);
}

void RewardItemUI::SetTournamentSeasonReward(const TournamentConfig::Reward& reward, const Sprite* sprite) {
    // The item carries only id and kind, for the info button and the frame. The reward's quantity
    // goes straight to the label below.
    const BaseItem item(reward.id, 0, static_cast<ItemType>(reward.type));
    if (auto* info = Get<ItemInfoButton>()) info->SetData(item, image.Get());
    if (isChangeIcon) image->sprite = sprite;
    if (frame) frame->sprite = PathUtils::ItemFrame(item);
    lbQuantity->SetText(StringUtils::NumberOfThings(reward.quantity));
}
