// The third branch of each of the four towers: for stars of the hardest battles, or from the store.
#include "battle/towers/base_tower.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_controller.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/buttons.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "shop/offers/tower_badges.h"
#include "shop/screen/shop_item.h"
#include "shop/store/shop_service.h"

static constexpr int kPurpleRow = PathUtils::UNLOCK_PURPLE_TOWER_LEVEL;

// Offers a tower in two ways: the free one compares the player's stars with what the row asks, and
// the other goes through the store. Both lead to Refresh, which shows the card anew and updates
// the badges. The ice dragon has neither of these buttons but one that opens a scene for it.
class UnlockTowerPurpleUI final : public ShopItemUI {
  public:
    Ref<Label> stateLb, priceLb;
    Ref<SceneObject> buyFreeGo, purchaseGo;
    Ref<SceneObject> unlockGo;  // in their place for the last dragon, which comes for quests

    static void Describe(Type<UnlockTowerPurpleUI>& t) {
        t.Base<ShopItemUI>();
        t.Field("stateLb", &UnlockTowerPurpleUI::stateLb);
        t.Field("priceLb", &UnlockTowerPurpleUI::priceLb);
        t.Field("buyFreeGo", &UnlockTowerPurpleUI::buyFreeGo);
        t.Field("purchaseGo", &UnlockTowerPurpleUI::purchaseGo);
        t.Field("unlockGo", &UnlockTowerPurpleUI::unlockGo);
        t.Action("OnClickBtnUnlock", &UnlockTowerPurpleUI::OnClickBtnUnlock);
        t.Action("OnClickBtnUnlockForFree", &UnlockTowerPurpleUI::OnClickBtnUnlockForFree);
        t.Action("OnClickBtnPurchase", &UnlockTowerPurpleUI::OnClickBtnPurchase);
    }
    void OnClickBtnUnlock() {
        SSSceneManager::Instance().PopUp(SceneNameConstants::UNLOCK_DRAGON_TOWER_SCENE, &Row());
    }
    void OnClickBtnUnlockForFree();
    void OnClickBtnPurchase();

  private:
    // The cast is to a reference, so a row of another kind throws std::bad_cast; data must be set
    // before this is called.
    const ShopUnlockHeroItemData& Row() const { return dynamic_cast<const ShopUnlockHeroItemData&>(*data); }
    bool IsOwned() const { return RewardUtils::CheckUnlockTower(data->id); }
    bool HasStars() const { return BaseUser::Instance().MoneyData.HellStar() >= data->itemBuyQuantity; }
    // It decides what Show displays and is asked again by both ways of unlocking, so a tap on a
    // card that is out of date does nothing for a tower already owned.
    bool IsBuyable() const { return Row().IsReleased() && !IsOwned(); }
    void Show() override;
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
    void Refresh();
};
REGISTER_COMPONENT(UnlockTowerPurpleUI);

void UnlockTowerPurpleUI::Show() {
    ShowOffer(LocalizeUtils::GetTowerName(data->id, kPurpleRow), PathUtils::ShopTowerIcon(data->id),
              "tower_");
    // The state label sits inside a button, and it is that whole button which makes room when the
    // tower can be bought.
    stateLb->Object().GetInParents<Button>()->Object().SetActive(!IsBuyable());
    // Ownership is asked first, so an owned tower that is not released reads as owned and not as
    // coming soon.
    stateLb->SetText(LocalizeUtils::GetText(IsOwned() ? LocalizeKey::OWNED : LocalizeKey::COMING_SOON));
    // The three parts below exclude the state button, and the dragon's button excludes the other
    // two, so the card never offers it both ways at once.
    const bool isDragon = Row().GetUnlockTowerPurpleType() == UnlockTowerPurpleType::IceDragon;
    unlockGo->SetActive(IsBuyable() && isDragon);
    buyFreeGo->SetActive(IsBuyable() && !isDragon);
    purchaseGo->SetActive(IsBuyable() && !isDragon);
    priceLb->SetText("<sprite=UI/star_challenge> " + Wording::Number(data->price));
    ButtonLook::Of(*buyFreeGo).isTooDear = !HasStars();
    lbPrice->SetText(IAPManager::Instance().GetPrice(*data));
}

// The stars are only counted, not spent.
void UnlockTowerPurpleUI::OnClickBtnUnlockForFree() {
    if (!IsBuyable()) return;
    if (!HasStars())
        return Popups::ShowNotifyPopup(
            LocalizeUtils::GetText(LocalizeKey::NOTICE_CANNOT_UNLOCK_PURPLE_TOWER));
    RewardUtils::AddUnlockTowerPurpleData(&Row(), false);
    Refresh();
}

void UnlockTowerPurpleUI::OnClickBtnPurchase() {
    if (IsBuyable()) ShopService::Buy(*data, {this, &UnlockTowerPurpleUI::OnBought});
}

void UnlockTowerPurpleUI::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    // The card is refreshed before the gift popup opens, so what lies behind the popup is up to
    // date.
    Refresh();
    Popups::ShowGiftPopup(gifts);
}

void UnlockTowerPurpleUI::Refresh() {
    ReloadData();
    PostTowerBadges();
}

// What such a tower is and learns. Given its UnlockTowerPurpleType.
class NotifyUnlockTowerPurpleScene final : public SSController {
  public:
    Ref<Label> towerNameLb, towerDescriptionLb;

    static void Describe(Type<NotifyUnlockTowerPurpleScene>& t) {
        t.Base<SSController>();
        t.Field("towerNameLb", &NotifyUnlockTowerPurpleScene::towerNameLb);
        t.Field("towerDescriptionLb", &NotifyUnlockTowerPurpleScene::towerDescriptionLb);
    }
    void OnSet(const Data& data) override;
};
REGISTER_COMPONENT(NotifyUnlockTowerPurpleScene);

void NotifyUnlockTowerPurpleScene::OnSet(const Data& data) {
    const int type = data.Get<int>();
    // The key joins the type and the row with an underscore: type 2 gives "2_" followed by
    // kPurpleRow. The texts of the tower and of its skills are all looked up by it.
    const std::string tower = std::to_string(type) + "_" + std::to_string(kPurpleRow);
    std::string text = "\n" + LocalizeUtils::GetText(std::string(LocalizeKey::TOWER_DESCRIPTION) + tower) +
                       "\n" + LocalizeUtils::GetText("tower/tower_skill_unlock_details_" + tower);
    // Models of another row than kPurpleRow are passed over. If none fits, the text ends after the
    // description and the unlock details.
    for (const BaseTower* model : TowersAssets::TemplatesOf(static_cast<TowerType>(type))) {
        if (model->RowOfType() != kPurpleRow) continue;
        // Two skills are read, with "_0" and "_1" added to the tower's key. The model must have
        // both, since at() throws std::out_of_range for a missing one.
        for (size_t s = 0; s < 2; ++s) {
            const std::string skill = tower + "_" + std::to_string(s);
            text += "\n\n<b>" + LocalizeUtils::GetText(std::string(LocalizeKey::TOWER_SKILL_NAME) + skill) +
                    "</b>\n" +
                    model->mySkills.at(s).skill->GetUnlockDetails(
                        std::string(LocalizeKey::TOWER_SKILL_DETAILS) + skill);
        }
    }
    towerNameLb->SetText(LocalizeUtils::GetTowerName(type, kPurpleRow));
    towerDescriptionLb->SetText(text + "\n");
}
