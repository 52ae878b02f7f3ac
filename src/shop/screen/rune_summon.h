// The shop's page of runes: one for a key, for rubies, for a video or every few hours for nothing, and many
// at once. What was summoned waits in the shop's record until it is claimed, so a stopped game loses nothing.
#pragma once
#include "engine/audio/audio.h"
#include "framework/scene/scene_controller.h"
#include "player/ads_data.h"
#include "shop/screen/shop_pages.h"

class RuneChest;
class RuneChestVeil;
class TimeRemainUI;
struct RuneItem;
struct RuneSummonItemData;

enum class SummonPayment { Free, Key, Gem, None };
enum class SummonKind { OpenOnce, OpenMulti, None };  // also the row of the summons' table

// A summon, with the cheapest way in which the player can pay for it now.
class RuneShopItemUI : public ShopItemUI {
  public:
    Ref<RuneChestVeil> veil;
    SummonPayment runeOpenType = SummonPayment::None;
    Callback<SummonPayment> OnClickOpen;

    static void Describe(Type<RuneShopItemUI>& t);
    void SetData(const RuneSummonItemData& row);
    void OnClickBtnBuy() override;

  protected:
    void ShowKeysOrGems();
    const RuneSummonItemData* summon = nullptr;
};

class RuneOpenOnceItemUI : public RuneShopItemUI {
  public:
    Ref<TimeRemainUI> timeRemainUI;  // until the free one

    static void Describe(Type<RuneOpenOnceItemUI>& t);
    void ReloadData() override;
};

class RuneOpenMultiItemUI : public RuneShopItemUI {
  public:
    Ref<Label> lbDetails;

    static void Describe(Type<RuneOpenMultiItemUI>& t);
    void ReloadData() override;
};

class RuneSummonPage : public ShopPage {
  public:
    std::vector<Ref<RuneShopItemUI>> Items;  // by SummonKind
    Ref<RuneChest> chest;
    Ref<RuneChestVeil> veil;
    Ref<SceneObject> claimOptions;
    Ref<BaseButtonUI> claimButton, drawAgainButton;
    Ref<Button> watchAdsButton;
    Ref<Label> videosLeft;
    Sound audioOpen, audioSpinOnce, audioSpinMulti;

    static void Describe(Type<RuneSummonPage>& t);
    void OnEnable() override;
    void Frame() override;
    void Load() override;
    void ReloadData() override;

    void ClaimRune();
    // Whoever walks away from an open chest takes its runes along.
    void Leave();
    void DrawForVideo();
    void UpdateWatchAdsButton();
    // A video trades what was bought for another draw: once for each purchase, and so many times a day,
    // whether it was one rune or many.
    void DrawAgain();
    bool CanDrawAgain() const;
    void ShowRuneDropRatePopup();
    void SetActiveClaimPopupOptions(bool active);

  private:
    void OnClickOpenOnce(SummonPayment type) { Buy(SummonKind::OpenOnce, type); }
    void OnClickOpenMulti(SummonPayment type) { Buy(SummonKind::OpenMulti, type); }
    void Buy(SummonKind kind, SummonPayment type);
    void SummonAfterVideo(AdsPlacementType placement, SummonKind kind);
    void Summon(SummonKind kind, std::optional<BaseItem> price);
    void ShowChest(const std::vector<RuneItem>& runes);
    void Spin();
    Routine AllowTouchAfter(float seconds, bool showsOptions);
    void GiveWaitingRunes();
    void PutAwayChest();

    bool isMulti = false;         // what lies in the chest
    bool isOpenRuneFree = false;  // it is one rune for which nothing was paid
    bool isJustBought = false;    // and not drawn again yet
};

// ---- nobody uses these names at present ----
using SummonScene = SSController;
