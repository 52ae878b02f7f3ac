#include "framework/widgets/reward_item_ui.h"

#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/item_info_button.h"

REGISTER_COMPONENT(RewardItemUI);

void RewardItemUI::Describe(Type<RewardItemUI>& t) {
    t.Base<Component>();
    t.Field("image", &RewardItemUI::image);
    t.Field("lbQuantity", &RewardItemUI::lbQuantity);
    t.Field("description", &RewardItemUI::description);
    t.Field("isChangeIcon", &RewardItemUI::isChangeIcon);
}

// Empty for what has a picture and a number.
static std::string SentenceFor(const BaseItem& item) {
    auto text = [](std::string_view key) { return LocalizeUtils::GetText(key); };
    auto with = [&text](std::string_view key, const std::string& value) { return text(key) + " " + value; };
    const std::string quantity = std::to_string(item.quantity);
    switch (item.type) {
        case ItemType::SaleBundle:
        case ItemType::StarterPack:
        case ItemType::ExpertPack:
            return with("reward/unlock_bundle", std::to_string(item.id));
        case ItemType::CrystalMineLevel:
            return with("reward/level_up_crystal_mine_to", quantity);
        case ItemType::UpLevelHero:
            return with("reawrd/level_up", LocalizeUtils::GetHeroName(item.id));
        case ItemType::Hero:
            return with("reward/unlock", LocalizeUtils::GetHeroName(item.id));
        case ItemType::UnlockEncylopedia:
            return text("reward/unlock_encyclopedia");
        case ItemType::Rune:
            return LocalizeUtils::GetFormattedText("reward/add_rune_format", {item.quantity});
        case ItemType::TournamentEnergy:
        case ItemType::DailyDungeonTopazEnergy:
            return LocalizeUtils::GetFormattedText("reward/add_energy_format", {item.quantity});
        case ItemType::UnlockMap:
            return with("reward/unlock_map", std::to_string(item.id + 1));
        case ItemType::UnlockMapTo:
            return with("reward/unlock_to_map", std::to_string(item.id + 1));
        case ItemType::RuneResetTimeFree:
            return text("reward/reset_free_rune");
        case ItemType::RuneClearAll:
            return text("reward/clear_all_rune");
        case ItemType::Invest:
            return text("reward/unlock_rodir's_gift");
        case ItemType::Vip:
            return with("reward/unlock_vip", quantity);
        case ItemType::ResetNewDay:
            return text("reward/reset_new_day");
        case ItemType::CrystalMineStorage:
            return with("reward/fill_crystal_mine", quantity);
        case ItemType::ResetBackupRestore:
            return text("reward/reset_backup_restore_limit");
        case ItemType::ClearData:
            return text("reward/clear_data");
        case ItemType::UnlockTowerPurple:
            return text("reward/unlock_tower");
        case ItemType::UnlockLog:
            return "unlock log";
        default:
            return "";
    }
}

void RewardItemUI::SetData(const GiftItem& item) {
    const std::string sentence = description ? SentenceFor(item) : "";
    if (description) description->SetText(sentence);
    image->Object().SetActive(sentence.empty());
    lbQuantity->Object().SetActive(sentence.empty());
    auto* info = Get<ItemInfoButton>();
    if (info) info->Clear();
    if (!sentence.empty()) return;
    if (info) info->SetData(BaseItem(item.id, 0, item.type), image.Get());
    if (isChangeIcon) image->sprite = PathUtils::GetIcon(item);
    lbQuantity->SetText(std::to_string(std::abs(item.quantity)));
}

void RewardItemUI::SetTournamentSeasonReward(const TournamentConfig::Reward& reward, const Sprite* sprite) {
    if (auto* info = Get<ItemInfoButton>())
        info->SetData(BaseItem(reward.id, 0, static_cast<ItemType>(reward.type)), image.Get());
    if (isChangeIcon) image->sprite = sprite;
    lbQuantity->SetText(std::to_string(std::abs(reward.quantity)));
}
