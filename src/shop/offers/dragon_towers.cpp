// The four dragons: each comes for its quests, or from the store.
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"
#include "quests/quest_widgets.h"
#include "rewards/reward_utils.h"
#include "shop/offers/tower_badges.h"
#include "shop/screen/shop_item.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

static std::string DragonName(const ShopItemData& row) {
    constexpr int kForms[] = {0, 3, 4, 5};  // level and branch, by the group of quests
    // The group of quests is the index, so group 2 gives form 4. It is not checked here:
    // TowerOfBundle has to answer 0 to 3 for each row that gets this far.
    return LocalizeUtils::GetTowerName(4, kForms[UnlockDragonQuest::TowerOfBundle(row.id)]);
}

// A dragon's card. It is owned, not yet released, or on offer; on offer it shows a price, or the
// word for unlocking once the quests are done.
class UnlockDragonTowerUI final : public ShopItemUI {
  public:
    Ref<Label> stateLb;
    Ref<SceneObject> unlockGo, notice;

    static void Describe(Type<UnlockDragonTowerUI>& t) {
        t.Base<ShopItemUI>();
        t.Field("stateLb", &UnlockDragonTowerUI::stateLb);
        t.Field("unlockGo", &UnlockDragonTowerUI::unlockGo);
        t.Field("notice", &UnlockDragonTowerUI::notice);
        t.Action("UnlockOnClick", &UnlockDragonTowerUI::UnlockOnClick);
    }
    void UnlockOnClick() {
        // The popup is handed a pointer of exactly the type that its OnSet asks for; with any
        // other it would close at once.
        SSSceneManager::Instance().PopUp(SceneNameConstants::UNLOCK_DRAGON_TOWER_SCENE, &Row());
    }

  private:
    // A cast to a reference throws std::bad_cast when the row is of another type, so this card
    // must be given dragon rows only.
    const ShopUnlockHeroItemData& Row() const { return dynamic_cast<const ShopUnlockHeroItemData&>(*data); }
    void Show() override {
        const bool isOwned = BaseUser::Instance().ShopData.CheckUnlockTowerDragon(data->id);
        ShowOffer(DragonName(*data), PathUtils::ShopTowerIcon(data->id), "tower_");
        // The label sits inside a button, and the whole button is switched. Its condition is the
        // exact opposite of unlockGo's below, so one of the two is always shown and never both.
        stateLb->Object().GetInParents<Button>()->Object().SetActive(isOwned || !Row().IsReleased());
        stateLb->SetText(LocalizeUtils::GetText(isOwned ? LocalizeKey::OWNED : LocalizeKey::COMING_SOON));
        unlockGo->SetActive(!isOwned && Row().IsReleased());
        const bool isEarned = QuestManager::Instance().Dragons().CheckCanUnlockByBundleId(data->id);
        notice->SetActive(isEarned);
        ShowPrice(IAPManager::Instance().GetPrice(*data));
        // Has to follow ShowPrice, whose text it replaces.
        if (isEarned) lbPrice->SetText(LocalizeUtils::GetText("button/unlock"));
        // The offer price and the VIP bonus belong to a purchase with money; an owned, unreleased
        // or earned dragon shows neither.
        const bool costsMoney = unlockGo->IsSelfActive() && !isEarned;
        lbOfferPrice->Object().SetActive(costsMoney);
        if (!costsMoney) bonusVipPoint->SetActive(false);
    }
};
REGISTER_COMPONENT(UnlockDragonTowerUI);

// One of its quests.
class ItemQuestUnlockDragonTower final : public Component {
  public:
    Ref<Image> sign;
    Ref<Label> desc;
    Ref<SceneObject> checkbox;

    static void Describe(Type<ItemQuestUnlockDragonTower>& t) {
        t.Base<Component>();
        t.Field("sign", &ItemQuestUnlockDragonTower::sign);
        t.Field("desc", &ItemQuestUnlockDragonTower::desc);
        t.Field("checkbox", &ItemQuestUnlockDragonTower::checkbox);
    }
    // `indexQuest` is the quest's place in its dragon's list; together with the dragon it picks
    // the text.
    void InitItem(int indexQuest, const BaseQuest& quest) {
        sign->sprite = Sprite::Find(QuestItemUI::SignOf(quest));
        checkbox->SetActive(quest.IsComplete());
        desc->color = Color::FromHex(quest.IsComplete() ? 0x8F5A38 : 0x5A3526);
        desc->SetText(Description(indexQuest, quest));
    }

  private:
    static std::string Description(int index, const BaseQuest& quest);
};
REGISTER_COMPONENT(ItemQuestUnlockDragonTower);

std::string ItemQuestUnlockDragonTower::Description(int index, const BaseQuest& quest) {
    // The order has to match both kKeys and the numbers in IdTower, since the group is used
    // directly as an index.
    enum { Baby, Fire, Nature, Ice };
    constexpr const char* kKeys[] = {"quest/quest_unlock_baby_dragon_", "quest/quest_unlock_fire_dragon_",
                                     "quest/quest_unlock_nature_dragon_", "quest/quest_unlock_ice_dragon_"};
    // The cast is not checked: the quest must come from the table of dragon quests.
    const int group = static_cast<const QuestUnlockDragonItemData*>(quest.tableRow)->IdTower;
    // Leaves before kKeys could be read outside its four entries.
    if (group < Baby || group > Ice) return "";

    auto is = [&](int dragon, int place) { return group == dragon && index == place; };
    auto number = [&](int value) {
        // The second quest of Nature has its numbers written in the short form for big ones.
        return is(Nature, 1) ? StringUtils::ConvertBigNumberToString(static_cast<float>(value))
                             : Wording::Number(value);
    };
    // Progress stops at the goal: a count of 12 for a goal of 10 ends the line with (10/10).
    const std::string target = number(quest.Goal()),
                      progress = number(std::min(quest.currentCount(), quest.Goal()));
    const std::string victim = quest.subjects.empty() ? "" : std::to_string(quest.subjects.front());
    // The first value of these three texts is the quest's first subject instead of its goal. The
    // second value is that subject in every text, and is empty if the quest has none.
    const bool namesPlace = is(Baby, 0) || is(Fire, 4) || is(Ice, 3);
    const std::string text = LocalizeUtils::GetFormattedText(kKeys[group] + std::to_string(index),
                                                             {namesPlace ? victim : target, victim});
    return Wording::Fill("{0} ({1}/{2})", {text, progress, target}).value();
}

// Given the dragon's row.
class UnlockDragonTowerPopup final : public SSController {
  public:
    Ref<Label> titleLb, txtPrice;
    Ref<Image> towerImg;
    Ref<VipBonusUI> vipBonus;
    Ref<SceneObject> layoutQuest;  // its first child is the model of a quest
    Ref<SceneObject> buyBtn, unlockBtn;

    static void Describe(Type<UnlockDragonTowerPopup>& t);
    // A purchase that arrives late changes the buttons too. It may come before OnSet has given a
    // row, which is why UpdateUnlockTowerStatus tests for one.
    void OnWake() override { LatePurchases::Follow(this, &UnlockDragonTowerPopup::UpdateUnlockTowerStatus); }
    void OnSet(const Data& data) override;
    void BuyTowerOnClick() { ShopService::Buy(*row, {this, &UnlockDragonTowerPopup::OnTowerBought}); }
    // The way without the store: the quests have paid, so the gifts are added directly and the end
    // is the same as after a purchase.
    void UnlockTowerOnClick() { OnTowerBought(true, RewardUtils::AddUnlockTowerPurpleData(row, false)); }

  private:
    void CreateQuest();
    void UpdateUnlockTowerStatus();
    void DisableAllButton() { buyBtn->SetActive(false), unlockBtn->SetActive(false); }
    void OnTowerBought(bool isWon, const std::vector<GiftItem>& gifts);
    // Borrowed from what OnSet receives and not owned here; null until then.
    const ShopUnlockHeroItemData* row = nullptr;
};
REGISTER_COMPONENT(UnlockDragonTowerPopup);

void UnlockDragonTowerPopup::Describe(Type<UnlockDragonTowerPopup>& t) {
    t.Base<SSController>();
    t.Field("titleLb", &UnlockDragonTowerPopup::titleLb);
    t.Field("txtPrice", &UnlockDragonTowerPopup::txtPrice);
    t.Field("towerImg", &UnlockDragonTowerPopup::towerImg);
    t.Field("vipBonus", &UnlockDragonTowerPopup::vipBonus);
    t.Field("layoutQuest", &UnlockDragonTowerPopup::layoutQuest);
    t.Field("buyBtn", &UnlockDragonTowerPopup::buyBtn);
    t.Field("unlockBtn", &UnlockDragonTowerPopup::unlockBtn);
    t.Action("BuyTowerOnClick", &UnlockDragonTowerPopup::BuyTowerOnClick);
    t.Action("UnlockTowerOnClick", &UnlockDragonTowerPopup::UnlockTowerOnClick);
}

void UnlockDragonTowerPopup::OnSet(const Data& data) {
    // Without a dragon's row there is nothing to show, and the methods below would read a null
    // pointer.
    if (!data.Is<const ShopUnlockHeroItemData*>()) return Close();
    row = data.Get<const ShopUnlockHeroItemData*>();
    titleLb->SetText(DragonName(*row));
    towerImg->sprite = Sprite::Find(PathUtils::ShopTowerIcon(row->id));
    txtPrice->SetText(IAPManager::Instance().GetPrice(*row));
    vipBonus->SetData(row->vipPoint);
    // Needs `row`, so it comes after that is set.
    CreateQuest();
}

void UnlockDragonTowerPopup::CreateQuest() {
    const std::vector<BaseQuest*> quests = QuestManager::Instance().Dragons().GetListQuestByBundleId(row->id);
    Fill<ItemQuestUnlockDragonTower>(
        *layoutQuest, quests,
        [](ItemQuestUnlockDragonTower& line, const BaseQuest* quest, int i) { line.InitItem(i, *quest); });
    // Sets the buttons as soon as the quests are listed, so an earned dragon offers its unlocking
    // at once.
    UpdateUnlockTowerStatus();
}

void UnlockDragonTowerPopup::UpdateUnlockTowerStatus() {
    // With no row, or with a dragon the player already has, both buttons go. Otherwise exactly one
    // stays: unlocking if the quests are done, buying if not.
    if (!row || BaseUser::Instance().ShopData.CheckUnlockTowerDragon(row->id)) return DisableAllButton();
    const bool isEarned = QuestManager::Instance().Dragons().CheckCanUnlockByBundleId(row->id);
    buyBtn->SetActive(!isEarned);
    unlockBtn->SetActive(isEarned);
}

// Where both ways end, the store's and the quests'. A purchase that failed changes nothing, and
// the popup stays open for another try.
void UnlockDragonTowerPopup::OnTowerBought(bool isWon, const std::vector<GiftItem>& gifts) {
    if (!isWon) return;
    // Hidden first, so that no second tap can buy or unlock again while the popup closes.
    DisableAllButton();
    PostEvent(this, EventID::ReloadShopTower);
    PostTowerBadges();
    // Closed before the gifts are shown, so that their popup is not opened on top of this one.
    Close();
    Popups::ShowGiftPopup(gifts);
}
