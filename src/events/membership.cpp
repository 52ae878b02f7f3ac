// The page of the membership: what a member has, its price, and the membership's daily gift, which is energy.
#include "data/names/loc_keys.h"
#include "data/records/heroes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/canvas/touch_delay.h"
#include "events/event_screen.h"
#include "framework/popups/popups.h"
#include "framework/time/time_remain_ui.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/reward_utils.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

// None when that table could not be read.
template <TableKind Table>
static const TableRow<Table>* MembershipRow() {
    const auto& rows = BaseData::Instance().GetTableRows<Table>();
    // Takes the first row and ignores further ones; callers must check for null before they read
    // it.
    return rows.empty() ? nullptr : rows[0];
}

class MembershipBenefitItem final : public Component {
  public:
    // An id serves three ends: the suffix of the text key, the place in listIcons and, plus one,
    // the number shown. A new id therefore needs a text and an icon as well.
    static constexpr int kAll[] = {0, 1, 2, 3, 4, 5};
    std::vector<const Sprite*> listIcons;
    Ref<Image> icon;
    Ref<Label> content, index;

    static void Describe(Type<MembershipBenefitItem>& t) {
        t.Base<Component>();
        t.Field("listIcons", &MembershipBenefitItem::listIcons);
        t.Field("icon", &MembershipBenefitItem::icon);
        t.Field("content", &MembershipBenefitItem::content);
        t.Field("index", &MembershipBenefitItem::index);
    }

    void InitData(int id) {
        idItem = id;
        content->SetText(GetDescBenefit());
        index->SetText(Wording::Number(id + 1));
        icon->sprite = GetIcon();
    }

  private:
    std::string GetDescBenefit() const {
        return LocalizeUtils::GetText("event/event_0_benefit_" + std::to_string(idItem));
    }
    // at() throws when the component was set up with fewer icons than ids, so kAll needs at least
    // six entries in the list.
    const Sprite* GetIcon() const { return listIcons.at(static_cast<size_t>(idItem)); }
    int idItem = 0;
};
REGISTER_COMPONENT(MembershipBenefitItem);

class MembershipContainer final : public EventContainer {
  public:
    Ref<SceneObject> itemBenefitPref, benefitContainer, timeCountdown;
    Ref<Label> lbPrice, lbDays;
    Ref<Button> buyButton;
    Ref<TimeRemainUI> timeRemainUi;
    Ref<ListItemViewUI> gifts;  // what the button gives

    static void Describe(Type<MembershipContainer>& t) {
        t.Base<Component>();
        t.Field("itemBenefitPref", &MembershipContainer::itemBenefitPref);
        t.Field("benefitContainer", &MembershipContainer::benefitContainer);
        t.Field("timeCountdown", &MembershipContainer::timeCountdown);
        t.Field("lbPrice", &MembershipContainer::lbPrice);
        t.Field("lbDays", &MembershipContainer::lbDays);
        t.Field("buyButton", &MembershipContainer::buyButton);
        t.Field("timeRemainUi", &MembershipContainer::timeRemainUi);
        t.Field("gifts", &MembershipContainer::gifts);
        t.Action("OnClickBtnBuy", &MembershipContainer::OnClickBtnBuy);
        t.Action("OnNewDay", &MembershipContainer::OnNewDay);
    }

    void OnWake() override { LatePurchases::Follow(this, &MembershipContainer::OnNewDay); }
    void ShowPage(bool) override {
        ShowBenefit();
        ShowUi();
    }

  private:
    static MembershipData& Member() { return BaseUser::Instance().ShopData.MembershipData; }
    static std::vector<GiftItem> GiftsOfDays() {
        const auto* benefits = MembershipRow<TableKind::MEMBERSHIP_BENEFIT>();
        if (!benefits) return {};
        // With nothing due this still gives one day's amount for the page to show, so Claim has to
        // ask CheckCanClaim before it pays the list. At a bonus of 20, three gifts due make one
        // item of 60, and none due makes 20.
        const int gifts = std::max(Member().GiftsDue(), 1);  // he may have missed some
        return {{0, gifts * static_cast<int>(benefits->shoesBonus), ItemType::CampaignEnergy}};
    }

    void ShowBenefit() {
        Fill<MembershipBenefitItem>(*benefitContainer, *itemBenefitPref, MembershipBenefitItem::kAll,
                                    [](MembershipBenefitItem& row, int id) { row.InitData(id); });
        // If the benefit row is missing, the label keeps the text that it had.
        if (const auto* benefits = MembershipRow<TableKind::MEMBERSHIP_BENEFIT>())
            lbDays->SetText(
                LocalizeUtils::GetFormattedText(LocalizeKey::NUMBER_DAYS, {benefits->lengthInDays}));
    }

    void ShowUi() {
        // Membership and claim are asked separately: should a gift still be due without an open
        // membership, the button offers the claim instead of the price. The countdown's visibility
        // follows the membership alone.
        const bool isMember = Member().CheckMembershipOpen();
        timeCountdown->SetActive(isMember);
        // Disabled in one case, a member with nothing to claim, who then sees the claimed label.
        buyButton->isInteractable = !isMember || Member().CheckCanClaim();
        if (isMember || Member().CheckCanClaim()) {
            lbPrice->SetText(
                LocalizeUtils::GetText(Member().CheckCanClaim() ? LocalizeKey::CLAIM : LocalizeKey::CLAIMED));
            gifts->SetData(GiftsOfDays());
            timeRemainUi->EndsIn(Member().GetTimeRemain());
        } else if (const auto* bundle = MembershipRow<TableKind::MEMBERSHIP_BUNDLE>()) {
            lbPrice->SetText(IAPManager::Instance().GetPrice(*bundle));
            gifts->SetData(bundle->GiftsToShow());
        }
    }

    // It brings new energy, or the end of the membership; a late payment brings its beginning.
    void OnNewDay() {
        ShowUi();
        EventScene::UpdateMembershipEventBadge();
    }

    void OnClickBtnBuy() {
        // The same test as in ShowUi, so that a click does what the label says. A member who has
        // already claimed is stopped inside Claim, and without a bundle row a click buys nothing.
        if (Member().CheckMembershipOpen() || Member().CheckCanClaim()) return Claim();
        if (const auto* bundle = MembershipRow<TableKind::MEMBERSHIP_BUNDLE>())
            ShopService::Buy(*bundle, {this, &MembershipContainer::OnBought});
    }

    void OnBought(bool isBought, const std::vector<GiftItem>& given) {
        // An unsuccessful purchase leaves the page as it is. After a successful one ShowUi reads
        // the membership again, which can turn the price into the claim label.
        if (!isBought) return;
        Popups::ShowGiftPopup(given);
        ShowUi();
    }

    void Claim() {
        const std::vector<GiftItem> gift = GiftsOfDays();
        // An unreadable benefit table gives an empty list, so the claim ends here before anything
        // is marked as taken.
        if (!Member().CheckCanClaim() || gift.empty()) return;
        TouchDelay::BeginForClicked();  // when it is over, its price is there next
        RewardUtils::GiveGifts(gift, true, "membership");
        // The amount in `gift` was fixed above from GiftsDue, so the record may change from here
        // on. The save is queued after both changes to the record.
        Member().NoteGiftsTaken(Member().GiftsDue());
        Member().RefreshNewDay();
        Member().QueueSave();
        HudTextManager::Instance().ShowGifts(gift);
        // Drawn after the record has changed, so that label, button and badge show the state after
        // the claim.
        ShowUi();
        EventScene::UpdateMembershipEventBadge();
    }
};
REGISTER_COMPONENT(MembershipContainer);
